// The customer's side of a save: movements on the account, due dates.
#include "module/banking/rules/cards/card_refunds.h"
#include "module/core/containers/record_tree.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/literals.h"
#include "module/data/writing/procedure_call.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/paid_in_cash.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/cash.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/posting/posting_key.h"
#include "module/invoice/posting/save/save_steps.h"

static bool OnAccount(TFatTip type) { return type == ftAcik || IsReturn(type) || type == ftIhracat; }

// Merged export waybills have a key of their own where they are posted as export.
static bool HasWaybillKey(const TUstBilgiler& header)
{
    return header.FtIrSip == afSBirIrs && ExportsReachAccount.IsOn();
}
static QString WaybillKey(const TUstBilgiler& header) { return ("013" + header.FatIrs_No + header.Cari.Kod).left(50); }
static QStringList AccountKeys(const TUstBilgiler& header)
{
    return header.FtIrSip == afSBirIrs
        ? QStringList{PostingKey(header), WaybillKey(header)}
        : QStringList{PostingKey(header)};
}

// ---- Earlier movements

// What the movements show of a header. They show more where the account is split by due dates, taxes or projects.
static bool SameTerms(const TGnlFat& fat)
{
    const TUstBilgiler &a = fat.EskiUst, &b = fat.Ust;
    return a.GenelToplam == b.GenelToplam && a.FatIrs_No == b.FatIrs_No && a.Cari.Kod == b.Cari.Kod
        && a.Tarih == b.Tarih && a.OdemeTarihi == b.OdemeTarihi && a.Tipi == b.Tipi && a.Pla_Kodu == b.Pla_Kodu
        && a.Proje_Kodu == b.Proje_Kodu && a.AcikFaturaTahsilat == b.AcikFaturaTahsilat && a.DovizTut == b.DovizTut
        && a.DovizTip == b.DovizTip && a.BaglantiNo == b.BaglantiNo && a.Kod1 == b.Kod1 && a.Kod2 == b.Kod2
        && a.KosulKodu == b.KosulKodu && a.Aciklama == b.Aciklama && !fat.DueDates.CarideBolunsun
        && fat.Prm.KDV_AYRILSIN != 'E' && NeededSession().State().ProjeUygulamasiVar != 'E';
}

// The customer, and who takes his VAT, before the save and after it.
QStringList DocumentSave::PostedCustomers() const
{
    QStringList customers{fat.Ust.Cari.Kod, fat.Accounts.KdvCariHesapKodu()};
    if (posted) {
        customers += fat.EskiUst.Cari.Kod;
        if (fat.Prm.KDV_AYRILSIN == 'E')
            for (fat.FQuery2.RecSQL(
                     Sql("Select Distinct CARI_KOD From CAHAR Where ENT_REF_KEY = %1", PostingKey(fat.EskiUst)));
                 !fat.FQuery2.Eof(); fat.FQuery2.Next())
                customers += fat.FQuery2.Fields(0).AsString();
    }
    customers.removeAll(QString());
    customers.removeDuplicates();
    return customers;
}

// Several customers are held in one order before the first of them is posted to, so that users do not block each other.
// The payments of a purchase are measured against the refunds that its returns bring: whoever writes either holds the
// supplier, and looks again.
void DocumentSave::HoldCustomer()
{
    if (IsCounterpart() || fat.FQuery.DataBaseType() != dtPostgreSQL)
        return;
    // Returns may have been refunded while the purchase was still open.
    const bool refundable = posted && (fat.Cards.FirmaKrediKartiVar(fat.EskiUst) || fat.Cards.FirmaKrediKartiVar());
    if (const QStringList customers = PostedCustomers(); customers.size() > 1 || refundable || entered.refunded)
        HoldCustomers(customers);
    if (refundable && entered.paid)
        NeedRefundsWithinPayment(fat.BelgeEntegrefkey());
}

// Two documents of a customer may have been checked at the same time. Now he is held, and what he owes holds this one.
void DocumentSave::KeepWithinLimit() const
{
    const TUstBilgiler &now = fat.Ust, &old = fat.EskiUst;
    const bool order = fat.FAltFat == afSSip, returned = IsReturn(now.Tipi),
               grows = !posted || IsPaidInCash(old) || now.Cari.Kod != old.Cari.Kod
        || now.GenelToplam > old.GenelToplam;
    if (!OneOf(fat.FAltFat, {afSFat, afSIrs, afSSip}) || IsPaidInCash(now) || (returned && fat.IsFatura()) || !grows
        || fat.Risk.FRiskOnay || Has(fgYukToIrs) || SaveLeavesUnfinished(fat)
        || !IsCariRisk(fat.Prm.MUSTERI_RISK_UYARISI, {}, now.Cari.RiskCari)
        || fat.FQuery.DataBaseType() != dtPostgreSQL)
        return;
    const TQuestion<bool> beyond{
        Sql("Select RISKLIMITI, CARISKBUL('E','TOP',CARIKOD,%2,%3,%4) + %5 - %8 POSITION From CARISK Where CARIKOD = %6"
            " And %1 In (0, 2)"  // those who refuse, or ask for an approval
            " And Not Exists (Select From KOSGENEL Where KOSUL_KOD = %7 And RISKSIZICINVADE > 0)",
            SqlPiece{fat.IsFatura() ? "FATRISKDAVRAN"
                    : order         ? "SIPRISKDAVRAN"
                                    : "IRSRISKDAVRAN"},
            IsZeroDate(now.Entegre_Trh) ? now.Tarih : now.Entegre_Trh, order ? "S" : "", now.FatIrs_No,
            SqlPiece{order ? Sql("DINAMIKSIPIRSCARISKBUL('E','SIP',CARIKOD,Null,'S',%1)", now.FatIrs_No) : "0"},
            now.Cari.Kod, order ? QString() : QString(now.KosulKodu), BilledInRisk(fat)),
        [&](const CachedRows& limit) {
            const double more = RiskLimitTutar(fat.FAltFat, now.Cari.kull6n, limit.Float("RISKLIMITI"));
            return limit.Found() && limit.Float("POSITION") - more > 0.005;
        }};
    if (std::get<1>(AskTogether(HeldCustomers({now.Cari.Kod}), beyond)))
        Refuse(Msg(969, "The customer's risk limit is exceeded."));
}

// Two users may have been told that enough is there. Now the totals are held, and hold what both have taken.
void DocumentSave::KeepStocksAboveZero()
{
    for (std::optional<TItemBalance>* taken : {&stock.leaving, &stock.unkept}) {
        if (!*taken || (*taken)->Empty())
            continue;
        (*taken)->GetBalances(false);
        if (QString shortfalls; !(*taken)->CheckBalances(false, shortfalls))
            Refuse(shortfalls);
    }
    KeepDeliveriesWithinStock();
}

// Whoever delivers orders without typing gives them what the stock has, where SIPTE_STOK_KONT says so, before anybody
// is held. Some of it may have left since.
void DocumentSave::KeepDeliveriesWithinStock() const
{
    const bool automatic = entered.road == Road::AutomaticWaybills;
    if (fat.Prm.SIPTE_STOK_KONT != 'E' || !GoesOut(fat.FAltFat)
        || (fat.Save.Converts != Origin::Orders && entered.road != Road::Loading))
        return;
    std::vector<TBakiyeSorgusu> places;
    for (const TGnlKalemPtr& line : given) {
        const bool reserved = line->STra_SIP_TURU == 'S' && (entered.road == Road::Loading || fat.Prm.STOK_AYIR == 'E');
        if (MovesStock(fat, *line) && line->STra_GCMIK + line->STra_MALFISK > 0
            && !(automatic && reserved))  // these may go out as a whole
            places.push_back({.StokKod = line->STra_KOD,
                .YapKod = line->Yapkod,
                .SubeKod = branch,
                .DepoKod = line->DEPO_KODU,
                .StokAyirma = reserved,
                .Tarih = fat.Prm.TarihselBakiye == 'E' ? fat.Ust.Tarih : QDateTime()});
    }
    TXQuery q;
    for (size_t i = 0; const double left : StokBakiyeleriGetir(q, places)) {
        const TBakiyeSorgusu& place = places[i++];
        if (RoundToDecimals(left, fat.NDSVal[ndstMiktar]) < 0
            && (automatic || GetDepoEksiBakiye(place.DepoKod, q, branch)))
            Refuse(Msg(32838, "The stock of %1 has changed meanwhile. Start again.").arg(place.StokKod));
    }
}

// Requests, offers and orders that only order post nothing.
static bool MayHavePosted(const TUstBilgiler& old)
{
    return IsOrder(old.FtIrSip) ? old.Yedek == 'S' : !IsRequestOrOffer(old.FtIrSip) && old.FtIrSip != afSProforma;
}

// Movements that new ones follow, or that a cash row goes with, wait until their customers are held.
bool DocumentSave::RenewsAccount() const
{
    const TUstBilgiler& old = fat.EskiUst;
    return IsInvoice() || IsOrder(old.FtIrSip) || PostsToAccount() || PostingKey(old) != PostingKey(fat.Ust);
}

// An open invoice without cards, whose movements always make room for new ones: nobody is held before their customer.
bool DocumentSave::ConcernsOneCustomer() const
{
    const TUstBilgiler& old = fat.EskiUst;
    return IsInvoice() && old.Tipi == ftAcik && !old.AcikFaturaTahsilat && fat.Prm.CariEditSilme != 'E'
        && fat.Prm.KDV_AYRILSIN != 'E' && old.Cari.Kod == fat.Ust.Cari.Kod && !entered.refunded
        && !IsSalesWaybillOption(fat.Prm, old.FtIrSip);
}

// What the company posts no longer, but did when the document was saved last, goes with its lines.
void DocumentSave::TakeBackFormerPostings()
{
    const TUstBilgiler& old = fat.EskiUst;
    if (!posted || IsCounterpart() || !MayHavePosted(old))
        return;
    former.accountGone = !RenewsAccount() || (ConcernsOneCustomer() && !StocksFollow());
    if (former.accountGone)
        for (const QString& key : AccountKeys(old))
            Execute(MovementsGone(key, old.Cari.Kod));
    if (fat.Prm.CariEditSilme == 'E')
        AskWithLines({Sql("select 1 from cahar where ent_ref_key=%1 limit 1", PostingKey(old)),
                         [](const CachedRows& rows) { return rows.Found(); }},
            former.onAccount);
    former.inLedger = NeededSession().Company().MhHesEnt == 'E' && PostsToLedger();
    if (former.inLedger || fat.FAltFat == afLokalDepo || (fat.IrsaliyeMi() && old.Yedek != 'F'))
        return;
    AskWithLines(IsOrder(old.FtIrSip) ? PostedQuestion(OrderTransferKey(old), false) : PostedQuestion(PostingKey(old)),
        former.inLedger);
}

void DocumentSave::RemoveOldMovements()
{
    const TUstBilgiler& old = fat.EskiUst;
    const TAltFat kind = old.FtIrSip;
    const PARAM& prm = fat.Prm;
    if (!posted || IsCounterpart() || !MayHavePosted(old) || !RenewsAccount())
        return;
    GiveUpCards();

    // Where nothing changed that the movements show, they may stay.
    const bool keeps = prm.CariEditSilme == 'E' && SameTerms(fat) && former.onAccount == PostsToAccount();
    former.accountStays = keeps;
    former.cashStays = keeps && old.Entegre_Trh == fat.Ust.Entegre_Trh && old.KasaKodu == fat.Ust.KasaKodu;
    if (former.accountGone)
        Note(InvoiceText(1550));
    else if (!former.accountStays) {
        const auto remove = [&](const QString& key, const TCariKodu& customer) {
            Require(CaharDbOp(fat.FKSPCall, key, customer), 1550, 1549);
        };
        const bool freight = IsSalesWaybillOption(prm, kind) && !old.TesCari.Kod.isEmpty();
        for (const QString& key : AccountKeys(old))
            remove(key, freight ? old.TesCari.Kod : kind == afDepo ? TCariKodu() : old.Cari.Kod);
        if (IsOrder(kind))
            remove(OrderTransferKey(old), {});
    }
    if (!former.cashStays && IsInvoice() && IsPaidInCash(old))
        former.cash = TakeBackCash(fat);
}

// ---- New movements

bool DocumentSave::PostsToAccount() const
{
    const TFatTip type = u.Tipi;
    const TAltFat kind = fat.FAltFat;
    return (kind == afDepo && TransferCariyeIslenir(fat.Prm, u) && !IsCounterpart())
        || (IsInvoice() && OnAccount(type) && !IsPaidInCash(u) && !Has(fgSeriBakma))
        || fat.Accounts.KapaliFaturaCariyeYaz() || fat.Accounts.SiparisCariyeIslenirMi()
        || (fat.Save.Converts == Origin::Waybills && type != ftKapali)
        || (fat.Prm.IRS_CARI == 'E' && OneOf(kind, {afSIrs, afAIrs, afSBirIrs}) && type != ftKapali
            && IsIrsIhrCariIsle(type, kind))
        || IsSalesWaybillOption(fat.Prm, kind);
}

// That a movement names beside its document.
TGnlFatNo DocumentSave::WaybillOfMovement() const
{
    const TUstBilgiler& old = fat.EskiUst;
    if ((fat.Save.Converts == Origin::Waybills && OneOf(old.FtIrSip, {afSIrs, afAIrs}))
        || (Has(fgDekIhrIth) && old.FtIrSip == afSBirIrs))
        return old.FatIrs_No;
    const TGnlKalem* first = IsInvoice() ? fat.FGnlKalemler.IlkKalem() : nullptr;
    return first ? TGnlFatNo(first->Irsaliyeno) : TGnlFatNo();
}

// The header with what is owed of it: no taxes that are deferred, and of an import its value alone.
TUstBilgiler DocumentSave::OwedHeader() const
{
    TUstBilgiler header = IsCounterpart() ? u : fat.Ust;
    if (IsIhracKayitli(fat)) {
        header.GenelToplam = OdenecekTutar(fat);
        header.DovizTut = fat.Ust.GenelToplam != 0
            ? RoundToDecimals(
                (long double)header.GenelToplam / fat.Ust.GenelToplam * header.DovizTut, fat.NDSVal[ndstDovTutar])
            : 0;
    }
    if (Has(fgTopluFat) && Has(fgIthalat))
        header.GenelToplam = header.Ithalat.TLFob;
    return header;
}

void DocumentSave::PostWhole(const QString& key, const TGnlFatNo& waybill)
{
    TUstBilgiler header = OwedHeader();
    if (header.GenelToplam == 0 && !CariHareketGerekli(fat) && !(fat.Hediye && fat.Accounts.PuanToplami(true) != 0))
        return;
    const auto post = [&](const QString& under) {
        Require(fat.Accounts.CariyeIsle(under, waybill, header, {}, true, false, false), 1553, 1554);
    };
    if (fat.Accounts.SiparisCariyeIslenirMi()) {  // from the customer to his account for orders
        header.GenelToplam = -header.GenelToplam;
        post(key);
        header.GenelToplam = -header.GenelToplam;
        header.Cari.Kod = u.Siparis.ChKod;
        post(PostingKey(fat.Ust, u.Siparis.ChKod, "S"));
    } else if (IsCounterpart() && Has(fgTransIrs)) {
        if (GetCachedParamQuery(PRM_SFATURA)->IsOn("IRS_CARI"))
            post(PostingKey(u));
    } else
        post(HasWaybillKey(fat.EskiUst) ? WaybillKey(fat.Ust) : key);
}

void DocumentSave::PostCurrentAccount()
{
    const TProfiled timing("GnlFat.HesaplaraIsle.CaridenSilindi");
    if (former.accountStays || u.Update_Kodu == 'Y' || !PostsToAccount())
        return;
    const QString key = PostingKey(fat.Ust);
    KdvAyriIslenir(fat) ? PostSeparateTaxes(key, WaybillOfMovement()) : PostWhole(key, WaybillOfMovement());
    if (IsInvoice())
        MarkLoyaltyPoints(key);
}

// Net amount, VAT and special consumption tax are owed apart. Withheld VAT is not owed.
void DocumentSave::PostSeparateTaxes(const QString& key, const TGnlFatNo& waybill)
{
    const TUstBilgiler& whole = fat.Ust;
    const TCariKodu taxAccount = fat.Accounts.KdvCariHesapKodu();
    const long double vat = whole.KDV + (fat.Prm.FAT_ALTM2_TANIM == "TEVKİFAT" ? whole.Fat_AltM[2] : 0),
                      otv = fat.Prm.Otv_Ayrilsin == 'E' ? whole.OTV : 0;
    const auto foreign = [&](long double amount) {
        return whole.GenelToplam != 0
            ? RoundToDecimals(amount / whole.GenelToplam * whole.DovizTut, fat.NDSVal[ndstDovTutar])
            : 0;
    };
    TUstBilgiler part = whole;
    part.KDV = RoundToDecimals(vat, fat.NDSVal[ndstTutar]);
    const auto post = [&](long double amount, double inForeign, const TCariKodu& customer, bool net, bool ofVat) {
        part.GenelToplam = RoundToDecimals(amount, fat.NDSVal[ndstTutar]);
        part.DovizTut = inForeign;
        if (part.GenelToplam != 0)
            Require(fat.Accounts.CariyeIsle(key, waybill, part, customer, false, net, ofVat), 1553, 1554);
    };
    post(whole.GenelToplam - vat - otv, whole.DovizTut - foreign(vat + otv), {}, true, false);
    post(vat, foreign(vat), taxAccount, true, true);
    post(otv, foreign(vat + otv) - foreign(vat), taxAccount, false, false);
}

void DocumentSave::MarkLoyaltyPoints(const QString& key)
{
    const double points = fat.Accounts.PuanToplami(fat.Hediye);
    if (points == 0)
        return;
    const bool spent = (fat.FAltFat == afSFat) == fat.Hediye;
    const QString quoted = QuotedSQLStr(key);
    HoldMovements("ENT_REF_KEY = " + quoted);
    fat.FQuery2.Execute("Update CAHAR Set F_YEDEK1 = " + FloatToSQLStr(spent ? -points : points)
        + " Where INC_KEY_NUMBER In (Select Min(INC_KEY_NUMBER) From CAHAR Where ENT_REF_KEY = " + quoted + ')');
}

// ---- Due dates

// Those of documents that are not on the account as a whole; the others bring theirs along.
bool DocumentSave::WritesDueDates() const
{
    const TAltFat kind = fat.FAltFat;
    if (IsInvoice())  // while it is typed, and where its taxes are owed apart
        return fat.DueDates.CarideBolunsun
            && (u.Update_Kodu == 'Y'
                || (KdvAyriIslenir(fat) && PostsToAccount()
                    && (fat.DueDates.BolorToplam() != 0 || fat.Prm.vade_gun == 'E' || fat.Prm.vade_tar == 'E'
                        || fat.Risk.RiskAsanlariVadele())));
    const bool waybill = OneOf(kind, {afSIrs, afAIrs})
        && ((fat.Prm.IRS_CARI == 'H' && u.Tipi != ftKapali)
            || (fat.Prm.IRS_CARI == 'E' && IsIrsIhrCariIsle(u.Tipi, kind)));
    return waybill || (fat.IsSiparis() && !fat.Accounts.SiparisCariyeIslenirMi()) || fat.IsTalepTeklif();
}

void DocumentSave::RemoveOldDueDates()
{
    if (stored)
        Execute(Bind("delete from tblfatuvade where sube_kodu=%1 and fkod=%2 and fatirsno=%3 and ckod=%4",
            u.Sube == -1 ? -1 : int(fat.FSube_Kodu), AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod));
}

void DocumentSave::WriteDueDates(TGnlFat& document)
{
    const TProfiled timing("GnlFat.HesaplaraIsle.VadeIslemleri");
    if (!WritesDueDates())
        return;
    const double total = document.Ust.GenelToplam;
    long double written = 0;
    const auto foreign = [&] {
        return total != 0 ? RoundToDecimals(written / std::abs(total) * document.Ust.DovizTut, fat.NDSVal[ndstDovTutar])
                          : 0;
    };
    const auto write = [&](TFatuVade row, bool counterpart) {
        const double before = foreign();
        written += row.Tutar;
        row.DovTutar = RoundToDecimals(foreign() - before, fat.NDSVal[ndstDovTutar]);  // the parts add up
        fat.DueDates.FatuVadeInsert(fat.FQuery2, row, counterpart);
    };
    int number = 0;
    if (document.DueDates.VadeTop.Count()) {
        document.DueDates.VadeTop.InKeyOrder([&](const QString&, const TVadeProje& due) {
            write({.SiraNo = ++number,
                      .OdemeGun = int16_t(due.VadeGunu),
                      .Oran = total > 0 ? due.Tutar / total : 0,
                      .Tutar = due.Tutar,
                      .RaporKod = due.RaporKodu,
                      .PrjKod = due.ProjeKodu},
                IsCounterpart());
        });
        return;
    }
    const double sum = document.DueDates.BolorToplam();
    for (const auto& [i, amount] : VadeTutarlari(document.Ust, std::abs(total), fat.NDSVal[ndstTutar])) {
        write({.SiraNo = i,
                  .OdemeGun = int16_t(document.Ust.Gunler[i]),
                  .Oran = document.Ust.Bolor[i] / sum,
                  .Tutar = amount,
                  .RaporKod = QString(document.Ust.RaporKodu[i]),
                  .PrjKod = document.Ust.VProjeKodu[i]},
            false);
    }
}
