// A stored document gets another number or another customer: its rows move, and it is posted again under its new key.
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/storage/customer_bonds.h"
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

namespace {
class KeyChangeRun {
public:
    KeyChangeRun(TGnlFat& document, const TKeyChange& change)
        : fat(document), wanted(change), old(document.EskiUst.FatIrs_No.isEmpty() ? document.Ust : document.EskiUst),
          changed(old)
    {}
    bool WorkOutNewHeader();
    bool Allowed();
    void MoveAndPost();
    void CloseAccounts();
private:
    bool Renumbered() const { return changed.FatIrs_No != old.FatIrs_No; }
    bool Reassigned() const { return account != oldAccount; }
    bool IsOtherContract() const { return changed.BaglantiNo != old.BaglantiNo; }
    bool IsOtherOfficial() const { return changed.Gib_Fatirs_No != old.Gib_Fatirs_No; }
    bool IsDeliveredElsewhere() const { return changed.Cari_Kod2 != old.Cari_Kod2; }
    bool RefuseUnknown(const QString& code) const;
    bool TakeCustomer();
    bool TakeDeliveryCustomer();
    bool EDocumentForbids() const;
    void NeedFreeNumber();
    void MoveReceivingSide();
    void PostAgain();
    void TellNewTotal(double total) const;
    std::unique_ptr<TGnlFat> UnderNewKey() const;
    void FollowNewCustomer(TGnlFat& moved) const;
    void KeepSeries();
    TGnlFat& fat;
    const TKeyChange& wanted;
    std::unique_ptr<TGnlFat> posted;  // under its new key
    const TUstBilgiler old;
    TUstBilgiler changed;
    QString oldAccount, account;  // of slips also longer codes than the header holds
};
}

bool KeyChangeRun::WorkOutNewHeader()
{
    const TAltFat kind = old.FtIrSip;
    oldAccount = IsSlip(kind) && !old.TempUzunKod.isEmpty() ? QString(old.TempUzunKod) : QString(old.Cari.Kod);
    account = wanted.customer.isEmpty() ? oldAccount : QString(wanted.customer);
    if (!wanted.number.isEmpty())
        changed.FatIrs_No = wanted.number.rightJustified(15, '0');
    changed.BaglantiNo = wanted.contract.value_or(Reassigned() ? 0 : old.BaglantiNo);
    if ((Reassigned() && !TakeCustomer()) || !TakeDeliveryCustomer())
        return false;
    const bool officialNumberIsSuppliers = OneOf(kind, {afAIrs, afAmbarG})
        && IsEIrsaliyeRecord(old.FatIrs_No, old.Cari.Kod, kind, old.CikisYeri, old.TesCari.Kod);
    if (!wanted.official.isEmpty())
        changed.Gib_Fatirs_No = wanted.official;
    else if (Renumbered() && !officialNumberIsSuppliers)
        changed.Gib_Fatirs_No = OfficialNumber(fat, changed);
    return Renumbered() || Reassigned() || IsOtherContract() || IsOtherOfficial() || IsDeliveredElsewhere()
        || Refuse(fat, Msg(21977, "Nothing was changed."));
}

bool KeyChangeRun::RefuseUnknown(const QString& code) const
{
    return Refuse(fat, code + ' ' + Msg(3235, "is not the code of a customer."));
}

bool KeyChangeRun::TakeCustomer()
{
    if (IsSlip(old.FtIrSip) && old.CikisYeri != 'F')
        changed.Cari.Kod = account;
    else if (!CariBilgiGetir(account, changed.Cari, fat.FQuery2))
        return RefuseUnknown(account);
    changed.EHODBS = changed.EHODBS && changed.Cari.EHODBSCarisi;  // only a customer who has agreed is debited directly
    return true;
}

// A new customer takes the goods himself, unless somebody else is named or they go where they went.
bool KeyChangeRun::TakeDeliveryCustomer()
{
    if (fat.Prm.FARKLI_TESLIM_YERI != 'E' || fat.IsDepoBelgesi())
        return true;
    const TCariKodu delivery = !wanted.delivery.isEmpty() ? wanted.delivery
        : wanted.keepDelivery || !Reassigned()
        ? TCariKodu(old.Cari_Kod2)
        : TCariKodu(account);
    if (!delivery.isEmpty() && delivery != old.Cari_Kod2
        && !CariBilgiGetir(delivery, changed.TesCari, fat.FQuery2, {.deliveryCustomer = delivery != account}))
        return RefuseUnknown(delivery);
    changed.Cari_Kod2 = delivery;
    return true;
}

// ---- Whether it may

bool KeyChangeRun::Allowed()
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
        return !IsOtherContract() || WhyCustomerStays(old).isEmpty()
            || Refuse(fat, Msg(21978, "Other documents belong to this one. Its contract"));
    if (IsTransfer(kind))  // their accounts are those of the branches
        return Refuse(fat, Msg(9751, "The account of a transfer is that of the"));
    if (!IsSlip(kind) && IsCariKilitli(fat.FQuery2, account, 1, kind, 0))
        return Refuse(fat, account + ' ' + GetModuleMessageText(1369, 255));
    const QString bond = WhyCustomerStays(old);
    return bond.isEmpty() || Refuse(fat, bond);
}

static bool IsSameTaxpayer(const TCariMas& one, const TCariMas& other)
{
    const auto same = [](const QString& number, const QString& same) {
        return !number.isEmpty() && number == same && number != QString(11, '1');  // of buyers who name none
    };
    return same(one.Vergi_Numarasi, other.Vergi_Numarasi) || same(one.TCKimlikNo, other.TCKimlikNo);
}

// What the tax office has keeps its number, its buyer and who gets the goods, whoever asks. An invoice may move between
// the accounts of its buyer.
bool KeyChangeRun::EDocumentForbids() const
{
    return !EfatDurumKontrol(fat, poChange).text.isEmpty()
        && (Renumbered() || IsOtherOfficial()
            || (Reassigned() ? !fat.IsFatura() || !IsSameTaxpayer(old.Cari, changed.Cari) : IsDeliveredElsewhere()));
}

// ---- The rows move, and are posted again

// No other document has the new number, nor is anybody typing one with it.
void KeyChangeRun::NeedFreeNumber()
{
    TUstBilgiler asked = changed;
    TFaturaDocNumber number(fat.FHata);
    number.SetUstBilgiler(&asked);
    if ((Renumbered() || (IsCariKeyedKind(changed.FtIrSip) && Reassigned()))
        && number.GetUniqueNumber() != changed.FatIrs_No)
        RaiseWarning(changed.FatIrs_No + ' ' + Msg(3644, "is the number of another document."));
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

// An e-document says what the invoice costs.
static bool IsStatedElsewhere(const TGnlFat& invoice)
{
    const TUstBilgiler& header = invoice.Ust;
    return IsEfaturaRecord(header.FatIrs_No, header.Cari.Kod, header.FtIrSip, false, header.TesCari.Kod)
        || IsEArsivRecord(header.FatIrs_No, header.FtIrSip, true);
}

// The document as it is stored by now, with what takes back its postings under the old key.
std::unique_ptr<TGnlFat> KeyChangeRun::UnderNewKey() const
{
    auto read = std::make_unique<TGnlFat>(fat.FHata, fat.Prm, old.FtIrSip, false, nullptr, fat.FSube_Kodu);
    TGnlFat& moved = *read;
    for (QChar PARAM::*asks :  // about payments, never: it stays paid as it was
        {&PARAM::HIZLITAHSILAT, &PARAM::HIZLIODEME, &PARAM::MuhtelifHizliTahsilat, &PARAM::ALISIADEDET})
        moved.Prm.*asks = 'H';
    if (!moved.BulVeGetir(old.FtIrSip, changed.FatIrs_No, changed.Cari.Kod, true, false, false)
        || !moved.KalemleriGetir(false))
        RaiseWarning(Msg(3182, "The document could not be read under its"));
    moved.EskiUst = old;
    moved.Ust.OzelNakTutar = old.OzelNakTutar;
    moved.Flagler += fgDorbex;
    moved.Flagler += fgIgnoreEPosta;
    moved.Waybills.AnsweredPapers = wanted.papers;
    return read;
}

// The new customer's prices and terms apply, unless the document is paid, or an e-document says what it costs.
void KeyChangeRun::FollowNewCustomer(TGnlFat& moved) const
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

// Once the totals are known.
static void SettleDueDates(TGnlFat& moved, bool otherTerms, bool instalmentsStay)
{
    if (otherTerms && IsDueWithLines(moved) && !moved.DueDates.VadeDegistirilmis) {
        moved.Ust.OdemeGunu = int16_t(moved.FGnlKalemler.OrtVadeGun());
        moved.Ust.OdemeTarihi = DueDateOf(moved);
    }
    if (instalmentsStay)
        VadeleriUsteYaz(moved);
    else
        TakeOwnInstalments(moved);
}

void KeyChangeRun::TellNewTotal(double total) const
{
    if (total != old.GenelToplam && fat.FHata)
        fat.FHata->Ekle(false, 22367, 0, THataTip::htBilgi,
            Msg(22367, "The total was %1, and is %2")
                .arg(FormatNDSValue(old.GenelToplam, fat.NDSVal[ndstTutar]),
                    FormatNDSValue(total, fat.NDSVal[ndstTutar])));
}

void KeyChangeRun::PostAgain()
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
    // Lines with their own terms need no stored instalments.
    if (moved.DueDates.CarideBolunsun && moved.Prm.vade_gun != 'E' && moved.Prm.vade_tar != 'E')
        FatuVadeOku(moved);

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
    SettleDueDates(moved, otherTerms, instalmentsStay);

    if (!TrySaveMade(moved, {.road = Road::AnotherKey, .hasTotals = true}))
        Abort();
    TellNewTotal(moved.Ust.GenelToplam);
    if (old.EHODBS)
        moved.HeaderRows.SaveEHODBSInfo();
    posted = std::move(again);
}

// The new movements on the accounts are open. The document is changed by now, whatever becomes of that.
void KeyChangeRun::CloseAccounts()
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

// Locks the waybills of an invoice, or the lines of an order or offer, in the order that billing and delivery use.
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

void KeyChangeRun::MoveAndPost()
{
    // An order is held before its deliveries, and returns and invoices before what they name: the order of locks in
    // module/invoice/posting/README.md.
    const bool lockBeforeThoseThatName = fat.IsSiparis() || fat.IsTalepTeklif();
    if (!lockBeforeThoseThatName)
        MakeStaleThoseThatName(old);
    if (old.FtIrSip == afAIrs)
        HoldInvoicesThatBill(changed, wanted.papers);  // the right number may be one that they name
    LockStoredDocument(fat, old);
    if (lockBeforeThoseThatName)
        MakeStaleThoseThatName(old);
    HoldWaybillsAndLines(fat, old);
    NeedFreeNumber();
    MoveDocumentKey(fat, old, changed);
    if (fat.IsFatura() && Reassigned())  // its payments are held by now
        TahsilatCariKontrol(PostingKey(changed), oldAccount, account);
    if (IsTransfer(old.FtIrSip))
        MoveReceivingSide();
    PostAgain();
    if (Renumbered() && !IsCariKeyedKind(old.FtIrSip))
        KeepSeries();
}

// The receipt of a transfer has its number.
void KeyChangeRun::MoveReceivingSide()
{
    const TUstBilgiler kept = std::exchange(fat.Ust, old);
    const TUstBilgiler slip = fat.KarsiUst();
    fat.Ust = kept;
    TUstBilgiler moved = slip;
    moved.FatIrs_No = changed.FatIrs_No;
    moved.Gib_Fatirs_No = changed.Gib_Fatirs_No;
    MoveDocumentKey(fat, slip, moved);
}

// The next document goes on from the highest number that there is, also when a mistyped one was corrected. Each series
// has its last number stored; those of e-documents, which begin with three letters, have a store of their own.
void KeyChangeRun::KeepSeries()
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
    GetLastFaturaNo(fat.FQuery2, changed.FatIrs_No[0], series, last, false, old.FtIrSip);
    if (GetNumberPrefix(last) == GetNumberPrefix(changed.FatIrs_No) && last < changed.FatIrs_No)
        StoreFaturaNo(changed.FatIrs_No[0], series, old.FtIrSip, changed.FatIrs_No);

    // So does a series of e-documents. Its store keeps the higher number by itself.
    if (NumberedAsEDocument(fat, old.FtIrSip))
        UpdateEfatNoTek(changed.FatIrs_No.left(3), old.FtIrSip, changed.FatIrs_No);
}

bool ChangeDocumentKey(TGnlFat& document, const TKeyChange& change)
{
    const TProfiled timing("TGnlFat.KodNumaraDegistir");
    const BranchScope there(document.FSube_Kodu);
    KeyChangeRun run(document, change);
    if (!run.WorkOutNewHeader() || !run.Allowed())
        return false;
    if (!change.ownTransaction) {
        run.MoveAndPost();
        return true;
    }
    if (!BeginDocTransaction(document.FQuery))
        return Refuse(document, Msg(1546, "The transaction could not be started."));
    try {
        run.MoveAndPost();
        CommitTransaction(&document.FQuery.DataBase());
    } catch (const std::exception& error) {
        RollbackTransaction(&document.FQuery.DataBase());
        return !dynamic_cast<const EAbort*>(&error) && Refuse(document, QString::fromUtf8(error.what()));
    }
    run.CloseAccounts();
    return true;
}

// A stored document asks for no new number: the controller has nothing to do.
bool TGnlFat::KodNumaraDegistir(TFaturaDocNumber*, uint8_t, TGnlFatNo& FatNo, TCariKodu& Carikod,
    const TCariKodu& BagliCariKod, bool BagliCarikodDegissin, bool TeslimCariDegismesin, bool EkalanDegissin,
    bool StartTransac)
{
    return ChangeDocumentKey(*this,
        {.number = FatNo,
            .customer = Carikod,
            .delivery = BagliCarikodDegissin ? BagliCariKod : TCariKodu(),
            .keepDelivery = TeslimCariDegismesin,
            .allLineTexts = EkalanDegissin,
            .ownTransaction = StartTransac});
}
