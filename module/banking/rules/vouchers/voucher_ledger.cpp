/*
 * Turns one voucher line into its ledger records: the line's own account first, then an order's
 * advance, VAT, withheld income tax and withheld VAT. TVoucherJournal keeps one working record;
 * Begin fills what all have in common, each step overwrites what differs, and Add puts a copy in
 * the list. What a step leaves in the record is therefore seen by the next one, so the order of
 * steps matters. Accounts come from TVoucherCards, and an amount without an account is refused
 * with a warning.
 */
#include "module/banking/rules/vouchers/voucher_ledger.h"
#include "module/banking/rules/vouchers/voucher_texts.h"
#include "module/conditions/order_references.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/posting/accounts/customer_movement.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "platform/base/errors.h"

// The same test makes WriteVoucherLines write the movements collected so far, so the advance is
// reckoned with them.
bool NamesOrder(const TDekotraItem& line)
{
    return KindOf(line) == TVoucherLineKind::Customer && !line.RAPOR_KODU2.trimmed().isEmpty();
}

// Such a line changes the value of the stock and not its quantity. A quantity of 0 counts so only
// where the voucher's parameters ask for quantities.
bool IsValueOnly(const TGenelDekont& stockLine)
{
    return stockLine.DekontPrm->IsOn("MIKTAR") && stockLine.DekoTra.MIKTAR == 0;
}

namespace {
// One record goes through all steps: each changes what differs and adds a copy.
class TVoucherJournal {
public:
    // Line and cards are kept as references, so both must outlive the journal.
    TVoucherJournal(const TGenelDekont& line, const TVoucherCards& cards) : line(line), row(line.DekoTra), cards(cards)
    {}
    std::vector<Enteg_rec> Make(uint8_t KayitTipi);
private:
    void Begin(uint8_t KayitTipi);
    void NameDocument();
    void Approve();
    void LedgerLine();
    void StockLine();
    void BankLine();
    void CustomerLine();
    void OrderAdvance();
    void Vat();
    QString VatAccount() const;
    void WithheldIncomeTax();
    void WithheldVat();
    void BeginTax(const QString& account, TVoucherText source, const char* tag);
    void AddProjects(bool withReference, const std::function<double(const TVoucherProject::TAmounts&)>& amountOf);
    void Add(double amount);

    void TakeVoucherCurrency(double amount);
    void TakeReference(bool wanted) { record.MuhRefKod = wanted ? row.REFERANS : QString(); }
    void TakeProject(const QString& code);
    // The first project is the line itself, so a split needs at least two, and only a new line can
    // have one.
    bool IsSplit() const { return line.islem == dsInsert && line.prkalemleri.size() > 1; }
    bool DeductsWithheldVatApart() const
    {
        // LedgerLine, Vat and WithheldVat all ask this, and must go on agreeing: the amount that
        // the first two leave out is the one that WithheldVat books on TEVMUHKOD.
        return DekontTevkifatUygulanir(*line.DekontPrm, row.TEV_TUTAR) && !row.TEVMUHKOD.isEmpty();
    }
    double Rounded(double amount) const { return RoundToDecimals(amount, decimals[ndstTutar]); }

    const TGenelDekont& line;
    const TDekotraItem& row;
    const TVoucherCards& cards;
    const TNDSVal decimals = GetNDSVal({11, 2});
    Enteg_rec record;
    std::vector<Enteg_rec> records;
};

std::vector<Enteg_rec> TVoucherJournal::Make(uint8_t KayitTipi)
{
    // The line's own account must be added before the taxes, because Vat may fall back on the
    // first record's account.
    Begin(KayitTipi);
    switch (KindOf(row)) {
    case TVoucherLineKind::Ledger: LedgerLine(); break;
    case TVoucherLineKind::Stock: StockLine(); break;
    case TVoucherLineKind::Bank: BankLine(); break;
    case TVoucherLineKind::Customer: CustomerLine(); break;
    }
    if (int(row.KDV_ORAN) > 0 && row.YEDEK3 > 0)
        Vat();
    if (line.stopaj_deger > 0 && !IsSplit())
        WithheldIncomeTax();
    if (row.TEV_TUTAR > 0)
        WithheldVat();
    // The list is moved out, so a journal can be used for one call only.
    return std::move(records);
}

void TVoucherJournal::Begin(uint8_t KayitTipi)
{
    record = cards.EmptyRecord();
    record.MGecDK = "DD";
    record.KayitTipi = KayitTipi;
    // YEDEK6 chooses the day at work as the posting date; the document date stays that of the
    // voucher.
    record.Tarih = line.DekontPrm->IsOn("YEDEK6") ? NeededSession().WorkDate() : row.TARIH;
    record.EvrakTarihi = row.TARIH;
    record.EntegrefKey = line.enrefkey;
    record.RefKod = line.IslemTipi;
    // A series of one letter gets a space in front: A and 17 give " A17".
    record.yedek1 = row.SERI_NO.rightJustified(2) + QString::number(row.DEKONT_NO);
    record.Miktar = row.MIKTAR;
    record.Doviz_Tipi = uint8_t(row.DOVTIP);
    record.DovTut = row.DOVTUT;
    TakeProject(row.PROJE_KODU);
    if (SubeGirilebilir() && row.SUBEGIRILECEK.trimmed() == "E") {
        record.Yedek5 = 'E';
        record.Yedek9 = row.YEDEK9;
    }
    // The record of a bank account goes without approval, while BeginTax adds it for the taxes of
    // the same line.
    if (KindOf(row) != TVoucherLineKind::Bank)
        Approve();
    NameDocument();
}

void TVoucherJournal::Approve()
{
    if (line.OnayNum <= 0)
        return;
    record.OnayNum = line.OnayNum;
    record.OnayTipi = line.OnayTip;
}

static const TSpecialParam voucherKindMayLack{
    "EDEFTER", "DEKONT_BELGE_TURU_BOS_KALABILSIN", 43706, "The kind of a voucher may stay empty in the e-ledger."},
    voucherDateCounts{"EDEFTER", "DEKONT_ISLEM_TARIHI_KULLANILSIN", 43707,
        "The e-ledger takes the date of a voucher, not its value date."};

// For the electronic ledger.
void TVoucherJournal::NameDocument()
{
    const QString& series = row.SERI_NO;
    record.Odeme_Turu = row.ODEME_TURU;
    record.KaynakDovKurBilgisi = series == "IH" ? "İhracat Sözleşmesi"
        : series == "IT"                        ? "İthalat Sözleşmesi"
                                                : GetDovizKurTipi(afAIrs);  // as for all that is no invoice
    // The kind given on the line wins, then the two series that imply one. Where the kind may stay
    // empty, the method ends here, and document date and number stay as they were in the blank
    // record.
    if (!row.BELGE_TIPI.isEmpty())
        record.Belge_Tipi = row.BELGE_TIPI;
    else if (series == "FT")
        record.Belge_Tipi = "Fatura";
    else if (series == "SM")
        record.Belge_Tipi = "Serbest Meslek Makbuzu";
    else if (voucherKindMayLack.IsOn())
        return;
    else
        record.Belge_Tipi = "Dekont";
    // The value date counts unless the setting forbids it or the line has none.
    const bool byValueDate = !voucherDateCounts.IsOn() && !IsZeroDate(row.VALORTRH);
    record.Belge_Tarih = byValueDate ? row.VALORTRH : row.TARIH;
    record.Belge_No = row.BELGE_TIPI == "İcmal Listesi" || row.FISNO.isEmpty() ? row.DocumentNo() : row.FISNO;
}

void TVoucherJournal::TakeProject(const QString& code)
{
    // In a company without projects the record keeps the code it has.
    if (NeededSession().State().ProjeUygulamasiVar == 'E')
        record.proje_kodu = code;
}

void TVoucherJournal::TakeVoucherCurrency(double amount)
{
    // Serves lines kept in lira: with a rate of 30, an amount of 3000 gives 100. Without a type or
    // a rate the record's currency fields stay untouched.
    if (line.ydtip <= 0 || line.ydkur <= 0)
        return;
    record.Doviz_Tipi = uint8_t(line.ydtip);
    record.DovTut = RoundToDecimals((long double)amount / line.ydkur, decimals[ndstDovTutar]);
}

void TVoucherJournal::Add(double amount)
{
    // An amount of 0 may pass without an account, which a withheld tax without its fund relies on.
    if (amount != 0 && record.Kod.trimmed().isEmpty())
        RaiseWarning(Msg(11, 251, "A ledger line has no account") + ' ' + row.StockDocumentNo() + '/'
            + QString::number(row.SIRA_NO));
    record.Tutar = amount;
    records.push_back(record);
}

// The further projects of the line that was added last, each under the key of a following line.
void TVoucherJournal::AddProjects(
    bool withReference, const std::function<double(const TVoucherProject::TAmounts&)>& amountOf)
{
    if (!IsSplit())
        return;
    // The further projects have had no posting before, so their records are new ones.
    record.KayitTipi = ktYeni;
    const Enteg_rec first = record;
    for (int i = 1; i < int(line.prkalemleri.size()); i++) {
        const TVoucherProject& project = line.prkalemleri[size_t(i)];
        record.EntegrefKey = VoucherLineKey(row, row.SIRA_NO + i);
        record.DovTut = amountOf(project.Foreign);
        record.MuhRefKod = withReference ? project.RefKodu : QString();
        TakeProject(project.ProjeKodu);
        Add(row.Signed(amountOf(project.Local)));
    }
    // Puts back key, project, reference and currency amount, so that the taxes that follow belong
    // to the line itself again.
    record = first;
}

// ---- The line's own account

void TVoucherJournal::LedgerLine()
{
    record.Kod = row.KOD;
    record.Aciklama = VoucherLedgerText(line, TVoucherText::Ledger);
    if (row.DOVTIP == 0)
        record.VadeGunu = int16_t(row.VALORGUN);
    TakeReference(line.ReferansVar);
    // On a debit of 1800 with 900 withheld, 900 is booked here and WithheldVat books the other 900
    // on TEVMUHKOD.
    const bool reduced = row.IsDebit() && row.KOD.startsWith("191") && DeductsWithheldVatApart();  // deductible VAT
    Add(row.Signed(row.TUTAR - (reduced ? row.TEV_TUTAR : 0)));
    // A line with a VAT rate takes the projects' taxed amounts, one without it their plain ones,
    // as its VAT is booked apart.
    AddProjects(line.ReferansVar, [&](const auto& part) { return int(row.KDV_ORAN) > 0 ? part.Taxed : part.Plain; });
}

void TVoucherJournal::StockLine()
{
    // The sides of a change in value are turned round, unless the company says otherwise.
    const bool straight = ValueSidesStraight.IsOn();
    // The two conditions turn each other round. An ordinary debit takes the purchase account with
    // a plus; a debit that only changes the value takes the sales account with a minus, unless the
    // sides stay straight.
    const bool purchase = row.IsDebit() != (IsValueOnly(line) && !straight);
    record.Kod = cards.StockAccount(row.KOD, purchase);
    record.Aciklama = VoucherLedgerText(line, TVoucherText::Ledger);
    if (IsValueOnly(line) && straight)
        record.DovTut = row.Signed(row.DOVTUT);
    TakeReference(cards.NeedsReference(record.Kod));
    // A line with a currency of its own keeps it; only a lira line takes the voucher's.
    if (row.DOVTIP == 0)
        TakeVoucherCurrency(row.TUTAR);
    Add(Rounded(purchase ? row.TUTAR : -row.TUTAR));
}

void TVoucherJournal::BankLine()
{
    record.Kod = cards.BankAccount(row.KOD);
    record.Aciklama = VoucherLedgerText(line, TVoucherText::Ledger);
    TakeReference(cards.NeedsReference(record.Kod));
    if (row.DOVTIP == 0)
        TakeVoucherCurrency(row.TUTAR);
    Add(Rounded(row.Signed(row.TUTAR)));
}

void TVoucherJournal::CustomerLine()
{
    record.Kod = cards.CustomerAccount(row.KOD);
    record.Aciklama = VoucherLedgerText(line, TVoucherText::CustomerLedger);
    record.VadeGunu = int16_t(row.VALORGUN);
    TakeReference(line.ReferansVar);
    if (row.DOVTIP == 0)
        TakeVoucherCurrency(row.TUTAR);
    Add(row.Signed(row.TUTAR));
    // Comes after the customer's record, since the advance writes its own accounts into the same
    // working record.
    if (NamesOrder(row))
        OrderAdvance();
}

// What is paid before the order is invoiced, and the VAT in it, each between a pair of accounts.
void TVoucherJournal::OrderAdvance()
{
    const TOrderReference order{row.RAPOR_KODU2.trimmed(), row.KOD, QChar(row.B_A == "A" ? 'G' : 'C')};
    // The two sides differ only in the last flag and give the two accounts between which an amount
    // moves.
    const TVoucherSide first{order.Direction, line.SipIadeMi, false}, second{order.Direction, line.SipIadeMi, true};
    if (AmountAccountCode(first).isEmpty() && AmountAccountCode(second).isEmpty())
        return;  // the company keeps no advances: the code is one for its reports
    // Each pair adds up to zero, so an advance never disturbs the balance of the voucher. A base
    // of 1000 with VAT of 200 gives +1000, -1000, +200 and -200.
    const auto addPair = [&](double amount, QString (*accountOf)(const TVoucherSide&)) {
        if (amount == 0)
            return;
        record.Kod = accountOf(first);
        Add(amount);
        record.Kod = accountOf(second);
        Add(-amount);
    };
    // The amount is rounded before the VAT is reckoned from it, so both pairs rest on the same
    // base.
    const double base = Rounded(
        UkrCoveredNetAmount(order, {line.enrefkey, row.TUTAR, row.TARIH, line.SipIadeMi, line.SipTipi}));
    addPair(base, AmountAccountCode);
    addPair(Rounded(OrderLineVatAmount(order, base, line.SipIadeMi)), VatAccountCode);
}

// ---- Taxes

void TVoucherJournal::BeginTax(const QString& account, TVoucherText source, const char* tag)
{
    // Quantity is cleared, as it belongs to the line's own account. The currency fields are not
    // touched, so each tax has to see to them itself.
    record.Kod = account;
    record.Aciklama = VoucherLedgerText(line, source, tag);
    record.Miktar = 0;
    TakeReference(cards.NeedsReference(account));
    Approve();
}

// That of the line's rate, else that of the company's first rate. Empty: it has neither.
QString TVoucherJournal::VatAccount() const
{
    const TFatura_entegre& company = NeededSession().Company().Ent_F;
    const auto& accounts = row.IsDebit() ? company.DiscountedVATAccCode : company.PromiseVATAccCode;
    // Places run from 1 to 7, and 8 after the loop means that no rate matched. A matching place
    // with an empty account also falls back on place 1.
    int place = 1;
    while (place <= 7 && company.VATRatio[place] != row.KDV_ORAN)
        place++;
    const QString own = place <= 7 ? accounts[place].trimmed() : QString();
    return own.isEmpty() ? accounts[1].trimmed() : own;
}

void TVoucherJournal::Vat()
{
    const QString account = VatAccount();
    // Without any VAT account the tax goes to the account of the line itself.
    BeginTax(account.isEmpty() ? QString(records.front().Kod) : account, TVoucherText::Vat, " KDV.");
    // Asked before the account of the month takes its place below, so that the line and its
    // further projects are treated alike.
    const bool withReference = cards.NeedsReference(record.Kod);
    if (!account.isEmpty() && GetCachedParamQuery(row.IsDebit() ? PRM_AFATURA : PRM_SFATURA)->IsOn("C_YEDEK10")) {
        QString ofMonth;
        AyliHesapKodu(account, ofMonth, row.TARIH);
        record.Kod = ofMonth;
    }
    // The step before may have put the voucher's currency into the record, so the line's own is
    // set again first.
    record.Doviz_Tipi = uint8_t(row.DOVTIP);
    record.DovTut = row.KDVDOVIZ;
    TakeVoucherCurrency(row.YEDEK3);
    // With VAT of 180 and 90 withheld, 90 is booked here and 90 on TEVMUHKOD; where nothing is
    // booked apart, all 180 stand here.
    Add(row.Signed(row.YEDEK3 - (DeductsWithheldVatApart() ? row.TEV_TUTAR : 0)));
    AddProjects(withReference, [](const auto& part) { return part.Vat; });
}

void TVoucherJournal::WithheldIncomeTax()
{
    // Both records are in lira alone, so the currency of the step before has to be cleared.
    record.Doviz_Tipi = 0;
    record.DovTut = 0;
    BeginTax(line.stopaj_heskod, TVoucherText::Withholding, " STOPAJ");
    // Withheld amounts stand on the side opposite to the line, hence the minus; the same holds for
    // the fund and for withheld VAT.
    Add(-row.Signed(line.stopaj_deger));
    BeginTax(line.ssdf_heskod, TVoucherText::Fund, " SSDF.");
    Add(-row.Signed(line.ssdf_deger));
}

void TVoucherJournal::WithheldVat()
{
    BeginTax(row.TEV_HESAP_KODU, TVoucherText::Withholding, " TEVKİFAT");
    TakeVoucherCurrency(row.TEV_TUTAR);
    Add(-row.Signed(row.TEV_TUTAR));
    if (!DeductsWithheldVatApart())
        return;
    record.Kod = row.TEVMUHKOD;
    // Keeps the text and currency of the record just added and differs from it in account and
    // sign, so the two cancel out. It makes up for the amount that the VAT record has left out.
    Add(row.Signed(row.TEV_TUTAR));
}
}

// Each line gets a journal of its own, so nothing in the working record passes from one line to
// the next.
std::vector<Enteg_rec> VoucherLedgerLines(const TGenelDekont& line, const TVoucherCards& cards, uint8_t KayitTipi)
{
    return TVoucherJournal(line, cards).Make(KayitTipi);
}
