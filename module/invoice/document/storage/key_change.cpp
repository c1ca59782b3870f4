// A stored document gets another number or another customer: its rows move, and it is posted again under its new key.
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/key_and_copy.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/conditions/customer_terms.h"
#include "module/core/containers/record_tree.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/instalments.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/storage/document_key.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/paid_in_cash.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/referring_lines.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/vat_in_price.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/save/made_document.h"
#include "platform/base/errors.h"

QString OfficialNumber(const TGnlFat& fat, const TUstBilgiler& u)
{
    QString official = u.FatIrs_No;
    if (fat.IsFatura() || IsIhracatKayitli(fat))
        GetGibFatIrsNo(u.FtIrSip, fat.Prm, u.Cari, official, false, u.Exporttype, u.Tipi, u.FatIrs_No, u.Tarih);
    else if (u.FtIrSip == afSProforma)
        GetGibFatIrsNo(u.FtIrSip, fat.Prm, u.Cari, official, false, ftBosTip, ftIhracat, u.FatIrs_No, u.Tarih);
    else if (OneOf(u.FtIrSip, {afSIrs, afDepo, afLokalDepo, afAmbarC}) && u.EBelgeKont == 1)
        GibNoYilSonuKontrol(u.FatIrs_No, official, u.Tarih);
    else if (u.Gib_Fatirs_No.isEmpty())  // a plain waybill or order needs none
        return {};
    if (official.isEmpty())  // suppliers number their invoices themselves
        return u.FtIrSip == afAFat ? QString(u.Gib_Fatirs_No) : QString(u.FatIrs_No);
    return official;
}

namespace {
class KeyChange {
public:
    KeyChange(TGnlFat& document, const TKeyChange& change, TFaturaDocNumber* number)
        : fat(document), wanted(change), controller(number),
          old(document.EskiUst.FatIrs_No.isEmpty() ? document.Ust : document.EskiUst), u(old)
    {}
    bool Prepare();
    bool Allowed();
    void Run();
    void CloseAccounts();
private:
    bool Renumbered() const { return u.FatIrs_No != old.FatIrs_No; }
    bool Reassigned() const { return account != oldAccount; }
    bool IsOtherContract() const { return u.BaglantiNo != old.BaglantiNo; }
    bool TakeCustomer();
    bool EDocumentForbids() const;
    struct TBond {
        const char* table;
        QString lines;
        int message, module = 1;
    };
    std::vector<TBond> BondsToCustomer() const;
    bool IsBoundToCustomer() const;
    void TakeNumber();
    void MoveReceivingSide();
    void PostAgain();
    std::unique_ptr<TGnlFat> UnderNewKey() const;
    void FollowNewCustomer(TGnlFat& moved) const;
    void KeepSeries();
    TGnlFat& fat;
    const TKeyChange& wanted;
    TFaturaDocNumber* const controller;
    std::unique_ptr<TGnlFat> posted;  // under its new key
    const TUstBilgiler old;
    TUstBilgiler u;               // under the new key
    QString oldAccount, account;  // of slips also longer codes than the header holds
};
}

// The header under its new key.
bool KeyChange::Prepare()
{
    const TAltFat kind = old.FtIrSip;
    oldAccount = IsSlip(kind) && !old.TempUzunKod.isEmpty() ? QString(old.TempUzunKod) : QString(old.Cari.Kod);
    account = wanted.customer.isEmpty() ? oldAccount : QString(wanted.customer);
    if (!wanted.number.isEmpty())
        u.FatIrs_No = wanted.number.rightJustified(15, '0');
    u.BaglantiNo = wanted.contract.value_or(Reassigned() ? 0 : old.BaglantiNo);
    if (Reassigned() && !TakeCustomer())
        return false;
    const bool suppliers = OneOf(kind, {afAIrs, afAmbarG})
        && IsEIrsaliyeRecord(old.FatIrs_No, old.Cari.Kod, kind, old.CikisYeri, old.TesCari.Kod);
    if (!wanted.official.isEmpty())
        u.Gib_Fatirs_No = wanted.official;
    else if (Renumbered() && !suppliers)
        u.Gib_Fatirs_No = OfficialNumber(fat, u);
    return Renumbered() || Reassigned() || IsOtherContract() || u.Gib_Fatirs_No != old.Gib_Fatirs_No
        || Refuse(fat, Msg(4046, "There is a document of this number"));
}

bool KeyChange::TakeCustomer()
{
    const auto unknown = [&](const QString& code) {
        return Refuse(fat, code + ' ' + Msg(3235, "is not the code of a customer."));
    };
    if (IsSlip(old.FtIrSip) && old.CikisYeri != 'F')
        u.Cari.Kod = account;
    else if (!CariBilgiGetir(account, u.Cari, fat.FQuery2))
        return unknown(account);
    u.EHODBS = u.EHODBS && u.Cari.EHODBSCarisi;  // only a customer who has agreed is debited directly
    if (fat.Prm.FARKLI_TESLIM_YERI != 'E' || fat.IsDepoBelgesi())
        return true;
    const TCariKodu delivery = !wanted.delivery.isEmpty() ? wanted.delivery
        : wanted.keepDelivery                             ? TCariKodu(old.Cari_Kod2)
                                                          : TCariKodu(account);
    if (!delivery.isEmpty() && delivery != old.Cari_Kod2
        && !CariBilgiGetir(delivery, u.TesCari, fat.FQuery2, {.deliveryCustomer = delivery != account}))
        return unknown(delivery);
    u.Cari_Kod2 = delivery;
    return true;
}

// ---- Whether it may

bool KeyChange::Allowed()
{
    const TAltFat kind = old.FtIrSip;
    if (!IsStored(fat))
        return Refuse(fat, Msg(2830, "The document is new. Save it first."));
    if (!(kind <= afAmbarC || fat.IsTalepTeklif() || kind == afSProforma))
        return Refuse(fat, Msg(2831, "This cannot be done with documents of"));
    if (!CheckDocumentRight(fat, old, poChange, GetDocumentKeyText(fat), fat.FHata))
        return false;
    if (fat.DepoOnay())
        return Refuse(fat, Msg(9753, "An approved transfer cannot change."));
    if (EDocumentForbids())
        return Refuse(fat, old.FatIrs_No + ' ' + Msg(9752, "was sent to the tax office. Its number"));
    if (!Reassigned())  // what belongs together has one contract
        return !IsOtherContract() || !IsBoundToCustomer();
    if (IsTransfer(kind))  // their accounts are those of the branches
        return Refuse(fat, Msg(9751, "The account of a transfer is that of the"));
    if (!IsSlip(kind) && IsCariKilitli(fat.FQuery2, account, 1, kind, 0))
        return Refuse(fat, account + ' ' + GetModuleMessageText(1369, 255));
    return !IsBoundToCustomer();
}

static bool IsSameTaxpayer(const TCariMas& one, const TCariMas& other)
{
    const auto same = [](const QString& number, const QString& same) {
        return !number.isEmpty() && number == same && number != QString(11, '1');  // of buyers who name none
    };
    return same(one.Vergi_Numarasi, other.Vergi_Numarasi) || same(one.TCKimlikNo, other.TCKimlikNo);
}

// What the tax office has keeps its number and its buyer, whoever asks. An invoice may move between his accounts.
bool KeyChange::EDocumentForbids() const
{
    return !EfatDurumKontrol(fat, poChange).text.isEmpty()
        && (Renumbered() || u.Gib_Fatirs_No != old.Gib_Fatirs_No
            || (Reassigned() && (!fat.IsFatura() || !IsSameTaxpayer(old.Cari, u.Cari))));
}

// Lines that tie the document to others of its customer, with what the user is told.
std::vector<KeyChange::TBond> KeyChange::BondsToCustomer() const
{
    const TAltFat kind = old.FtIrSip;
    const QString branch = AndBranchOfLines(old);
    const QString own = Sql("STHAR_FTIRSIP = %1 And FISNO = %2", AltFatKod[kind], old.FatIrs_No) + branch,
                  customers = Sql(" And STHAR_ACIKLAMA = %1", old.Cari.Kod);
    if (fat.IsFatura() || IsWaybill(kind)) {
        const QStringList aside =
            GoesOut(kind) ? SetAsideKinds(true) + QStringList{QChar(AltFatKod[afSBirIrs])} : SetAsideKinds(false);
        const SqlPiece namesIt{fat.IsFatura() ? "IRSALIYE_NO" : "FISNO"};
        return {{"TBLSTHAR", own + customers + " And STHAR_SIPNUM Is Not Null And STRA_SIPKONT > 0", 2086},  // ordered
            {"TBLSTHAR", Sql("STHAR_FTIRSIP In %1 And %2 = %3", aside, namesIt, old.FatIrs_No) + customers + branch,
                9750},  // a waybill and its invoice
            {"TBLSTHAR",
                own + customers
                    + " And INCKEYNO In (Select REFINCKEYNO From TBLKALEMDETAY Where TABLOTIPI = 1 And IADEFATURANO Is "
                      "Not Null)",
                9750}};  // returned
    }
    if (fat.IsSiparis())
        return {{"TBLSIPATRA", own + " And AMBAR_KABULNO Is Not Null And STRA_IRSKONT > 0", 143, 40},
            {"TBLSIPATRA", own + " And IRSALIYE_NO Is Not Null And I_YEDEK8 > 0", 144, 40},
            {"TBLSIPATRA", own + " And FIRMA_DOVTUT <> 0", 2087}};
    if (OneOf(kind, {afAlTeklif, afSatTeklif}))
        return {{"TBLTEKLIFTRA", own + " And AMBAR_KABULNO Is Not Null And STRA_IRSKONT > 0", 143, 40},
            {"TBLTEKLIFTRA", own + " And FIRMA_DOVTUT <> 0", 145, 40}};
    if (OneOf(kind, {afAlTalep, afSatTalep})) {
        const TAltFat offer = kind == afSatTalep ? afSatTeklif : afAlTeklif;
        return {{"TBLTEKLIFTRA", own + " And FIRMA_DOVTUT <> 0", 145, 40},
            {"TBLTEKLIFTRA", Sql("AMBAR_KABULNO = %1 And STHAR_FTIRSIP = %2", old.FatIrs_No, AltFatKod[offer]) + branch,
                146, 40}};
    }
    return {};
}

bool KeyChange::IsBoundToCustomer() const
{
    for (const auto& [table, lines, message, module] : BondsToCustomer())
        if (fat.FQuery2.RecSQL("Select 1 From " + QString(table) + " Where " + lines))
            return !Refuse(fat, GetModuleMessageText(message, module));
    return fat.IsFatura() && !ReturnsOf(old).isEmpty() && !Refuse(fat, GetModuleMessageText(9750, 1));
}

// ---- Its rows

// Nobody else has the number, nor is anybody typing a document with it.
void KeyChange::TakeNumber()
{
    TFaturaDocNumber own(fat.FHata);
    TFaturaDocNumber& number = controller ? *controller : own;
    TUstBilgiler asked = u;
    number.SetUstBilgiler(&asked);
    const bool keyedByCustomer = IsCariKeyedKind(u.FtIrSip);
    if ((Renumbered() || (keyedByCustomer && Reassigned())) && number.GetUniqueNumber() != u.FatIrs_No)
        RaiseWarning(u.FatIrs_No + ' ' + Msg(3644, "is the number of another document."));
}

void GiveLinesToAccount(TGnlFat& slip, const TSlipAccount& from, const TSlipAccount& to, bool allLineTexts)
{
    const auto ledgerOf = [&](const TSlipAccount& account) {
        QString ledger;
        if (account.place == 'M')
            GetMasrafAciklama(slip.FQuery2, 'M', account.code, false, ledger);
        return ledger;
    };
    const QString before = ledgerOf(from), ledger = ledgerOf(to);
    for (const TGnlKalemPtr& line : slip.FGnlKalemler.KlmList()) {
        if (allLineTexts || line->Ekalan == from.code)
            line->Ekalan = to.code;
        if (line->MuhasebeKodu == before)
            line->MuhasebeKodu = ledger;
    }
}

// Instalments that somebody typed belong to the sale: they stay, unless the new customer has a payment plan. Those of a
// plan, and the term of the card, belong to the customer.
static bool KeepsInstalments(const TGnlFat& moved, const TUstBilgiler& before)
{
    const bool hasPlan = !before.OdeKod.isEmpty() || !moved.Ust.OdeKod.isEmpty();
    const auto& dues = moved.DueDates.VadeTop;
    const QDateTime ofCard = QuietDueDate(before.Cari.Kod, before.Cari.VADE_GUNU, before.Tarih);
    return !hasPlan && dues.Count() && (dues.Count() > 1 || before.Tarih.addDays(dues.At(0).value.VadeGunu) != ofCard);
}

// Its e-document says what it costs.
static bool IsStatedElsewhere(const TGnlFat& invoice)
{
    const TUstBilgiler& u = invoice.Ust;
    return IsEfaturaRecord(u.FatIrs_No, u.Cari.Kod, u.FtIrSip, false, u.TesCari.Kod)
        || IsEArsivRecord(u.FatIrs_No, u.FtIrSip, true);
}

// As it is stored by now, with what takes back its postings under the old key.
std::unique_ptr<TGnlFat> KeyChange::UnderNewKey() const
{
    auto read = std::make_unique<TGnlFat>(fat.FHata, fat.Prm, old.FtIrSip, false, nullptr, fat.FSube_Kodu);
    TGnlFat& moved = *read;
    for (QChar PARAM::*asks :  // about payments, never: it stays paid as it was
        {&PARAM::HIZLITAHSILAT, &PARAM::HIZLIODEME, &PARAM::MuhtelifHizliTahsilat, &PARAM::ALISIADEDET})
        moved.Prm.*asks = 'H';
    if (!moved.BulVeGetir(old.FtIrSip, u.FatIrs_No, u.Cari.Kod, true, false, false) || !moved.KalemleriGetir(false))
        RaiseWarning(Msg(3182, "The document could not be read under its"));
    moved.EskiUst = old;
    moved.Ust.OzelNakTutar = old.OzelNakTutar;
    moved.Flagler += fgDorbex;
    moved.Flagler += fgIgnoreEPosta;
    moved.Waybills.AnsweredPapers = wanted.papers;
    return read;
}

// He pays his own prices and terms, unless the document is paid, or an e-document says what it costs.
void KeyChange::FollowNewCustomer(TGnlFat& moved) const
{
    if (moved.IsFatura())
        FollowBuyer(moved.Ust);
    // What was collected with an open invoice is a part of what its customer owes.
    const bool isPaid = (IsPaidInCash(old) && IsPaidInCash(moved.Ust))
        || (moved.Cards.KrediKartiVar() && !moved.Ust.AcikFaturaTahsilat) || moved.Cards.FirmaKrediKartiVar();
    TUstBilgiler before = old;
    TakeTermsOfContract(before);
    TakeTermsOfContract(moved.Ust);
    TCustomerTerms terms(moved, before);
    const bool costStays = isPaid || IsStatedElsewhere(moved);
    terms.Follow(costStays);
    if (!costStays) {
        terms.FollowDiscounts();
        terms.GiveGifts();
    }
    // Whose terms a paid document keeps. That is forgotten when it returns to him.
    if (const QString first = HeaderJson(moved.Ust)[PaidOnTermsOf].toString(old.Cari.Kod);
        isPaid && TakesHeaderJson(moved.Ust))
        SetHeaderJson(moved.Ust, PaidOnTermsOf, moved.Ust.Cari.Kod == first ? QJsonValue() : QJsonValue(first));
    if (KeepsCurrency(moved.Ust.Cari))  // what he owes stands on his account in that one
        for (const TGnlKalemPtr& line : moved.FGnlKalemler.KlmList())
            if (!FarkliDovizKontrol(moved, moved.Ust, *line, true, line->STra_DOVTIP))
                Abort();
}

void RenewExemption(TGnlFat& moved, bool hadExemptGoods)
{
    if (hadExemptGoods && HasNeedlessExemptionCode(moved))
        SetExemptionCode(moved, 0);
    else if (const int code = MissingExemptionCode(moved))
        SetExemptionCode(moved, code);
}

void KeyChange::PostAgain()
{
    std::unique_ptr<TGnlFat> again = UnderNewKey();
    TGnlFat& moved = *again;
    if (moved.Ust.Update_Kodu == 'Y')  // its user has not finished it: nothing is posted
        return;
    TakeVatOutOfPrices(moved);
    if (IsSlip(old.FtIrSip) && Reassigned()) {
        moved.Ust.TempUzunKod = account;
        GiveLinesToAccount(moved, {old.CikisYeri, oldAccount}, {old.CikisYeri, account}, wanted.allLineTexts);
    }
    if (moved.DueDates.CarideBolunsun && moved.Prm.vade_gun != 'E' && moved.Prm.vade_tar != 'E')
        FatuVadeOku(moved);  // else the lines say what is due when

    const bool otherTerms = (Reassigned() || IsOtherContract()) && !IsSlip(old.FtIrSip),
               hadExemptGoods = IstisnaGerekli(moved);
    if (otherTerms)
        FollowNewCustomer(moved);
    const bool instalmentsStay = !otherTerms || KeepsInstalments(moved, old);
    if (!instalmentsStay)
        moved.DueDates.VadeTop.Clear();
    moved.ToplamOlustur({.first = false});
    RenewRounding(moved, old);
    if (otherTerms)
        RenewExemption(moved, hadExemptGoods);
    if (otherTerms && IsDueWithLines(moved) && !moved.DueDates.VadeDegistirilmis) {
        moved.Ust.OdemeGunu = int16_t(moved.FGnlKalemler.OrtVadeGun());
        moved.Ust.OdemeTarihi = DueDateOf(moved);
    }
    if (instalmentsStay)
        VadeleriUsteYaz(moved);
    else
        TakeOwnInstalments(moved);

    if (!TrySaveMade(moved, {.road = Road::AnotherKey, .number = controller, .hasTotals = true}))
        Abort();
    if (const double now = moved.Ust.GenelToplam; now != old.GenelToplam && fat.FHata)
        fat.FHata->Ekle(false, 22367, 0, THataTip::htBilgi,
            Msg(22367, "The total was %1, and is %2")
                .arg(FormatNDSValue(old.GenelToplam, fat.NDSVal[ndstTutar]),
                    FormatNDSValue(now, fat.NDSVal[ndstTutar])));
    if (old.EHODBS)
        moved.HeaderRows.SaveEHODBSInfo();
    posted = std::move(again);
}

// Its new movements are open. The document is changed by now, whatever becomes of that.
void KeyChange::CloseAccounts()
{
    try {
        if (posted)
            posted->Accounts.OzelHesapKapat(nullptr);
    } catch (const EAbort&) {
    } catch (const std::exception& error) {
        Tell(fat, THataTip::htBilgi,
            Msg(9164, "The document is saved, but a later step") + ' ' + QString::fromUtf8(error.what()));
    }
}

// After its own header the waybills of an invoice, or the lines of an order or offer, in the order in which whoever
// bills or delivers them holds them.
static void HoldWaybillsAndLines(const TGnlFat& document, const TUstBilgiler& stored)
{
    const TAltFat kind = stored.FtIrSip;
    const QString branch = AndBranchOfLines(stored);
    if (IsInvoice(kind)) {
        QStringList linked;
        TXQuery q;
        for (q.RecSQL(
                 Sql("select fatirs_no from tblfatuirs where s_yedek1=%1 and cari_kodu=%2 and ftirsip in ('3','4')",
                     stored.FatIrs_No, stored.Cari.Kod)
                 + branch);
             !q.Eof(); q.Next())
            linked += q.Fields(0).AsString();
        HoldWaybills(document, linked);
    } else if (IsOrder(kind) || IsRequestOrOffer(kind))
        Database().run((Sql("select 1 from %1 where sthar_ftirsip=%2 and fisno=%3", SqlPiece{KalemTablosu(kind)},
                            AltFatKod[kind], stored.FatIrs_No)
            + branch + " order by inckeyno for update")
                           .toStdString());
}

void KeyChange::Run()
{
    // An order is held before its deliveries, and returns and invoices before what they name.
    const bool heldFirst = fat.IsSiparis() || fat.IsTalepTeklif();
    if (!heldFirst)
        MakeStaleThoseThatName(old);
    if (old.FtIrSip == afAIrs)
        HoldInvoicesThatBill(u, wanted.papers);  // the right number may be one that they name
    LockStoredDocument(fat, old);
    if (heldFirst)
        MakeStaleThoseThatName(old);
    HoldWaybillsAndLines(fat, old);
    TakeNumber();
    MoveDocumentKey(fat, old, u);
    if (fat.IsFatura() && Reassigned())  // its payments are held by now
        TahsilatCariKontrol(PostingKey(u), oldAccount, account);
    if (IsTransfer(old.FtIrSip))
        MoveReceivingSide();
    PostAgain();
    if (Renumbered() && !IsCariKeyedKind(old.FtIrSip))
        KeepSeries();
}

// It has the number of its transfer.
void KeyChange::MoveReceivingSide()
{
    const TUstBilgiler kept = std::exchange(fat.Ust, old);
    const TUstBilgiler slip = fat.KarsiUst();
    fat.Ust = kept;
    TUstBilgiler moved = slip;
    moved.FatIrs_No = u.FatIrs_No;
    moved.Gib_Fatirs_No = u.Gib_Fatirs_No;
    MoveDocumentKey(fat, slip, moved);
}

// The next document goes on from the highest number that there is, also when a mistyped one was corrected. Each series
// has its last number stored; those of e-documents, which begin with three letters, have a store of their own.
void KeyChange::KeepSeries()
{
    struct Numbers : TFaturaDocNumber {
        using TFaturaDocNumber::TFaturaDocNumber;
        using TFaturaDocNumber::GetLastNumber;
    } numbers(fat.FHata);
    const bool series = fat.Prm.FATURADA_SERI_VARMI == 'E';

    // Where the old number was the highest, its series goes on from the one below it.
    TUstBilgiler given = old;
    numbers.SetUstBilgiler(&given);
    if (const QString highest = numbers.GetLastNumber(); !highest.isEmpty() && highest < old.FatIrs_No)
        GiveUpFaturaNo(old.FatIrs_No[0], series, old.FtIrSip, old.FatIrs_No, highest);

    // Where the new number is the highest, its series goes on from it.
    TGnlFatNo last;
    GetLastFaturaNo(fat.FQuery2, u.FatIrs_No[0], series, last, false, old.FtIrSip);
    if (GetNumberPrefix(last) == GetNumberPrefix(u.FatIrs_No) && last < u.FatIrs_No)
        StoreFaturaNo(u.FatIrs_No[0], series, old.FtIrSip, u.FatIrs_No);

    // So does a series of e-documents. Its store keeps the higher number by itself.
    if (NumberedAsEDocument(fat, old.FtIrSip))
        UpdateEfatNoTek(u.FatIrs_No.left(3), old.FtIrSip, u.FatIrs_No);
}

bool ChangeDocumentKey(TGnlFat& document, const TKeyChange& change, TFaturaDocNumber* controller)
{
    const TProfiled timing("TGnlFat.KodNumaraDegistir");
    const BranchScope there(document.FSube_Kodu);
    KeyChange work(document, change, controller);
    if (!work.Prepare() || !work.Allowed())
        return false;
    if (change.ownTransaction && !BeginDocTransaction(document.FQuery))
        return Refuse(document, Msg(1546, "The transaction could not be started."));
    try {
        work.Run();
        if (change.ownTransaction)
            CommitTransaction(&document.FQuery.DataBase());
    } catch (const std::exception& error) {
        if (!change.ownTransaction)
            throw;
        RollbackTransaction(&document.FQuery.DataBase());
        if (!dynamic_cast<const EAbort*>(&error))
            Refuse(document, QString::fromUtf8(error.what()));
        return false;
    }
    if (change.ownTransaction)
        work.CloseAccounts();
    return true;
}

bool TGnlFat::KodNumaraDegistir(TFaturaDocNumber* DN, uint8_t, TGnlFatNo& FatNo, TCariKodu& Carikod,
    const TCariKodu& BagliCariKod, bool BagliCarikodDegissin, bool TeslimCariDegismesin, bool EkalanDegissin,
    bool StartTransac)
{
    TKeyChange change{.number = FatNo,
        .customer = Carikod,
        .delivery = BagliCarikodDegissin ? BagliCariKod : TCariKodu(),
        .keepDelivery = TeslimCariDegismesin,
        .allLineTexts = EkalanDegissin,
        .ownTransaction = StartTransac};
    return ChangeDocumentKey(*this, change, DN);
}
