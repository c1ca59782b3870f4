/*
 * Checks one way to pay of a receipt, field by field, against the stored definitions, and answers
 * the first fault with its field. Check goes through the fields in a fixed order and asks FaultOf,
 * which turns to a rule of its own for the code, the instalments and the card number. These rules
 * depend on the kind of receipt: a payment uses a card of the company, a collection a contract for
 * customers' cards. When nothing is wrong, Check enters the contract and terms in the row.
 */
#include "module/banking/engine/payments/way_checks.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/settings/declared_params.h"
#include "module/core/text/card_number.h"

// A missing start or end leaves that side open, and both days themselves count. MeansOf and
// TermsOf share this condition, so they look among the same contracts.
QString ValidContracts(const QDateTime& day)
{
    return Sql("(BASTAR is null or BASTAR <= %1) and (BITTAR is null or BITTAR >= %1)", day);
}

// Empty when the register, card or contract is not defined, and for the ways that are neither cash
// nor credit card.
std::optional<TPaymentMeans> TWayChecks::MeansOf(const TTahsilatList& line) const
{
    const auto read = [](const QString& sql) { return CachedRows(Database().run(sql.toStdString())); };
    if (line.TahTipi == ttNakit) {
        const CachedRows box = read(Sql("select * from kasamas where ksmas_kod=%1", line.KasaKod));
        // The currency of a register counts only when it is marked as one for foreign money;
        // otherwise it is 0.
        const int currency = box.IsOn("DOVIZLI") ? box.Integer("DOVIZTIPI") : 0;
        return box.Found() ? std::optional(TPaymentMeans{box.Text("KSMAS_NAME"), currency}) : std::nullopt;
    }
    if (line.TahTipi != ttKrediKarti)
        return {};
    // A company card is found even without a bank account or a description of its own, because
    // these are joined loosely. A contract without its bank account is not found. Of several valid
    // contracts the newest counts, and one without a start comes last.
    const CachedRows card = read(payment
            ? Sql("select coalesce(m.aciklama,k.aciklama) ad, b.doviztipi, k.krtnumara, k.c_yedek1 puan"
                  " from krtmasfirma k left join krtmas m on m.krtkodu=k.krtkodu"
                  " left join bnkhessabit b on b.korheskodu=k.kredikartbankahes where k.krtkodu=%1",
                line.SozKodu)
            : Sql("select m.aciklama ad, b.doviztipi, '' krtnumara, 'H' puan from krtsozmas m join bnkhessabit b"
                  " on b.korheskodu=m.bankakorheskodu where m.sozkod=%1 and %2 order by m.bastar desc nulls last",
                line.SozKodu, SqlPiece{ValidContracts(header.KsTarihi)}));
    if (!card.Found())
        return {};
    return TPaymentMeans{
        card.Text("AD"), card.Integer("DOVIZTIPI"), KartNoKodla(card.Text("KRTNUMARA")), card.IsOn("PUAN")};
}

// Of the newest contract that knows this number of instalments.
std::optional<TWayChecks::TTerms> TWayChecks::TermsOf(const TTahsilatList& line) const
{
    // An older contract can win: if the newest has terms for 1 to 3 instalments and the one before
    // for 1 to 12, then 6 instalments get the older one.
    const CachedRows terms(Database().run(
        Sql("select m.inckeyno sozlesme, t.inckeyno from krtsozmas m join krtsoztra t on t.krtsozmasinckeyno=m.inckeyno"
            " where m.sozkod=%1 and %2 and %3 between t.taksitbas and t.taksitbit"
            " order by m.bastar desc nulls last, t.inckeyno",
            line.SozKodu, SqlPiece{ValidContracts(header.KsTarihi)}, line.TaksitSay)
            .toStdString()));
    return terms.Found() ? std::optional(TTerms{terms.Integer("SOZLESME"), terms.Integer("INCKEYNO")}) : std::nullopt;
}

QString TWayChecks::CodeFault(const TTahsilatList& line) const
{
    if (line.TahTipi == ttNakit)
        return {};
    if (line.SozKodu.isEmpty())
        return line.TahTipi != ttKrediKarti ? Msg(34260, "This field must be filled.")
            : payment                       ? Msg(34901, "Choose the card of the company")
                                            : Msg(34900, "Choose the card contract");
    // Ways with a record of their own are decided here, by whether that record is free for this
    // receipt and customer; they do not reach MeansOf.
    if (KendiKaydiVar(line.TahTipi))
        return FreeReceipt(line.TahTipi, line.SozKodu, header.CariKod, header.Entegrefkey)
            ? QString()
            : WhyNotFree(line.TahTipi, line.SozKodu, header.Entegrefkey);
    const auto means = MeansOf(line);
    if (!means)
        return payment ? Msg(34261, "%1 is not defined.").arg(line.SozKodu)
                       : Msg(34262, "No card contract %1 is valid on this date.").arg(line.SozKodu);
    // A company card with currency 0 may pay in any currency. For a collection 0 has to match like
    // any other.
    const bool anyCurrency = payment && means->currency == 0;
    return anyCurrency || means->currency == line.DovTip
        ? QString()
        : Msg(34263, "The card's bank account has another currency.");
}

QString TWayChecks::InstalmentFault(const TTahsilatList& line) const
{
    // Points and every way but a credit card must have 0 instalments.
    if (line.TahTipi != ttKrediKarti || line.PuanKullan)
        return line.TaksitSay ? Msg(34264, "This way to pay has no instalments.") : QString();
    // A payment takes any number above 0, while a collection needs terms that cover it.
    const bool known = payment ? line.TaksitSay > 0 : TermsOf(line).has_value();
    return known ? QString() : Msg(34265, "The card has no terms for %1 instalments.").arg(line.TaksitSay);
}

static const TSpecialParam cardNumberUnchecked{
    "BANKA", "KREDIKARTIKONTROLETME", 44016, "The number of a credit card is not checked."};

QString TWayChecks::CardNumberFault(const TTahsilatList& line) const
{
    if (line.TahTipi != ttKrediKarti)
        return {};
    if (payment && line.KartNo.isEmpty())
        return Msg(34260, "This field must be filled.");
    // The number known before is accepted as it stands. It is compared only when there is one, or
    // else an empty number would equal it and pass. The setting is asked last, when both
    // comparisons have failed.
    const bool sound = (!knownNumber.isEmpty() && line.KartNo == knownNumber) || KrediKartNoDogrula(line.KartNo)
        || cardNumberUnchecked.IsOn();
    return sound ? QString() : Msg(34266, "The card number is not valid.");
}

// An empty code is a fault only where the field is needed; one that is filled in must exist even
// where it is optional.
static QString DefinitionFault(const char* definitions, const QString& code, bool needed)
{
    if (code.isEmpty())
        return needed ? Msg(34260, "This field must be filled.") : QString();
    return ReadRows(definitions, {TextCell(code)}).Found() ? QString() : Msg(34261, "%1 is not defined.").arg(code);
}

QString TWayChecks::FaultOf(TWayField field, const TTahsilatList& line) const
{
    const TBasisClass& session = NeededSession();
    const auto filled = [](bool is) { return is ? QString() : Msg(34260, "This field must be filled."); };
    switch (field) {
    case TWayField::Register:
        return line.TahTipi != ttNakit || MeansOf(line)
            ? QString()
            : Msg(34261, "%1 is not defined.").arg(line.KasaKod);
    case TWayField::Code: return CodeFault(line);
    case TWayField::Instalments: return InstalmentFault(line);
    case TWayField::CardNumber: return CardNumberFault(line);
    case TWayField::Currency:
        return line.DovTip
            ? DefinitionFault("select 1 from korvan.kur where sira=$1", QString::number(line.DovTip), true)
            : QString();
    // Only zero counts as empty, so a negative amount, which is money given back, passes.
    case TWayField::Amount: return filled(line.Tutar != 0);
    case TWayField::ForeignAmount: return filled(!line.DovTip || line.DovTutar != 0);
    case TWayField::Project:
        return DefinitionFault("select 1 from proje where tur='M' and proje_kodu=$1", line.ProjeKodu,
            session.State().ProjeUygulamasiVar == 'E');
    case TWayField::Salesperson:
        return DefinitionFault("select 1 from cariplasiyer where plasiyer_kodu=$1", line.PlasiyerKodu,
            session.Company().PlasiyerVar == 'E');
    case TWayField::Reference:
        return DefinitionFault("select 1 from muharef where grup_kod=$1", line.ReferansKodu, false);
    }
    return {};
}

// The row is changed only when it has no fault.
std::optional<TWayFault> TWayChecks::Check(TTahsilatList& line) const
{
    using enum TWayField;
    // The order decides which fault is told when there are several, so the code is judged before
    // the instalments that depend on it.
    for (const TWayField field :
        {Register, Code, Instalments, CardNumber, Currency, Amount, ForeignAmount, Project, Salesperson, Reference})
        if (const QString reason = FaultOf(field, line); !reason.isEmpty())
            return TWayFault{field, reason};
    const auto terms = !payment && line.TahTipi == ttKrediKarti ? TermsOf(line) : std::nullopt;
    // Both keys are also set to 0 where there are no terms, so a row that was switched from a card
    // to cash keeps nothing of its old contract.
    line.KrtSozMasIncKeyNo = terms ? terms->contract : 0;
    line.KrtSozTraIncKeyNo = terms ? terms->terms : 0;
    return {};
}
