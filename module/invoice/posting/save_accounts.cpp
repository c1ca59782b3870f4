// The customer's side of a save: movements on the account, due dates.
#include "module/core/containers/record_tree.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/data/procedure_call.h"
#include "module/data/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/posting_key.h"
#include "module/invoice/posting/save_steps.h"

static bool OneOf(TAltFat kind, std::initializer_list<TAltFat> kinds) { return std::ranges::find(kinds, kind) != kinds.end(); }
static bool OnAccount(TFatTip type) { return type == ftAcik || type == ftIade || type == ftZIade || type == ftIhracat; }

// Merged export waybills have a key of their own where they are posted as export.
static bool HasWaybillKey(const TUstBilgiler& header) { return header.FtIrSip == afSBirIrs && ReadSettingBool("FATURA", "IRS_IHR_CARI_ISLE"); }
// RemoveOldMovements builds this key from the earlier header and PostCurrentAccount from the
// current one. Both must go on using the same form, cut to 50 characters, or old movements are no
// longer found.
static QString WaybillKey(const TUstBilgiler& header) { return ("013" + header.FatIrs_No + header.Cari.Kod).left(50); }

// ---- Earlier movements

static bool SameTerms(const TUstBilgiler& a, const TUstBilgiler& b)
{
    // Compares what a movement shows: amount, number, customer, dates, type, salesman and project
    // codes, and collection. A field newly written to movements belongs here too, or a change in
    // it alone leaves the old movement standing.
    return a.GenelToplam == b.GenelToplam && a.FatIrs_No == b.FatIrs_No && a.Cari.Kod == b.Cari.Kod && a.Tarih == b.Tarih && a.OdemeTarihi == b.OdemeTarihi && a.Tipi == b.Tipi
        && a.Pla_Kodu == b.Pla_Kodu && a.Proje_Kodu == b.Proje_Kodu && a.AcikFaturaTahsilat == b.AcikFaturaTahsilat;
}

void DocumentSave::RemoveOldMovements()
{
    const TUstBilgiler& old = fat.EskiUst;
    const TAltFat kind = old.FtIrSip;
    const PARAM& prm = fat.Prm;
    // Movements are taken back once, in the first pass and only for a document that was posted
    // before. On this return both rewrite flags stay as they are.
    if (!posted || pass)
        return;
    const bool waybill = OneOf(kind, {afSIrs, afAIrs, afSBirIrs}) && prm.IRS_CARI == 'E' && !Has(fgIrsdenFata) && IsIrsIhrCariIsle(old.Tipi, kind);
    const bool order = OneOf(kind, {afASip, afSSip}) && old.Yedek == 'S';
    const bool transfer = fat.IsDepoBelgesi() && prm.DEP_TRANS_CARIYE == 'E' && !Has(fgIrsdenFata);
    const bool freight = IsSalesWaybillOption(prm, kind);
    if (!OneOf(kind, {afSFat, afAFat}) && !waybill && !order && !transfer && !freight)
        return;

    // Where nothing changed that the movements show, they may stay.
    const bool keeps = prm.CariEditSilme == 'E' && SameTerms(old, fat.Ust);
    // PostCurrentAccount reads this flag too. Removing and posting have to be skipped together, or
    // the account would hold the document twice or not at all.
    rewriteAccount = !keeps;
    // Cash needs more than equal terms to stay: posting date and cash box must match as well. A
    // closed document that was paid by credit card has no cash movement taken back here.
    rewriteCash = !(keeps && old.Entegre_Trh == fat.Ust.Entegre_Trh && old.KasaKodu == fat.Ust.KasaKodu) && !(old.Tipi == ftKapali && (fat.KrediKartiVar(old) || fat.FirmaKrediKartiVar(old)));
    if (rewriteAccount) {
        const auto remove = [&](const QString& key, const TCariKodu& customer) { Require(CaharDbOp(fat.FKSPCall, key, customer), 1550, 1549); };
        remove(PostingKey(old), freight && !old.TesCari.Kod.isEmpty() ? old.TesCari.Kod : old.Cari.Kod);
        // An order was posted twice, so its second movement, under the "S" key on the order
        // account, has to go as well.
        if (order)
            remove(PostingKey(old, old.Siparis.ChKod, "S"), old.Siparis.ChKod);
        if (HasWaybillKey(old))
            remove(WaybillKey(old), old.Cari.Kod);
    }
    // Cash is not deleted but booked again with the opposite sign, against the old cash box and
    // number: an earlier 500 is offset by -500.
    if (rewriteCash && IsInvoice() && (old.Tipi == ftKapali || old.Tipi == ftMuhtelIf))
        Require(fat.KasaHareketiIsle(old.KasaKodu, QChar(AltFatKod[kind]), old.FatIrs_No, -old.GenelToplam, false), 1551, 1552);
}

// ---- New movements

bool DocumentSave::PostsToAccount() const
{
    // Decides from the current document, not the earlier one. A change of type can therefore
    // remove a movement in RemoveOldMovements without a new one taking its place.
    const TFatTip type = u.Tipi;
    const TAltFat kind = fat.FAltFat;
    return (kind == afDepo && fat.Prm.DEP_TRANS_CARIYE == 'E' && pass == 0) || (IsInvoice() && OnAccount(type) && !Has(fgSeriBakma)) || fat.KapaliFaturaCariyeYaz()
        || fat.SiparisCariyeIslenirMi() || (Has(fgIrsdenFata) && type != ftKapali)
        || (fat.Prm.IRS_CARI == 'E' && OneOf(kind, {afSIrs, afAIrs, afSBirIrs}) && type != ftKapali && IsIrsIhrCariIsle(type, kind)) || IsSalesWaybillOption(fat.Prm, kind);
}

void DocumentSave::PostCurrentAccount()
{
    const TProfiled timing("GnlFat.HesaplaraIsle.CaridenSilindi");
    const TUstBilgiler& old = fat.EskiUst;
    if (!rewriteAccount || u.Update_Kodu == 'Y' || !PostsToAccount())
        return;
    const PARAM& prm = fat.Prm;
    const QString key = PostingKey(fat.Ust);
    TGnlFatNo waybill;
    // When a waybill becomes an invoice, the earlier header is still the waybill's and gives its
    // number. Otherwise an invoice takes the number from its first line, and it stays empty when
    // there are no lines.
    if ((Has(fgIrsdenFata) && OneOf(old.FtIrSip, {afSIrs, afAIrs})) || (Has(fgDekIhrIth) && old.FtIrSip == afSBirIrs))
        waybill = old.FatIrs_No;
    else if (const TGnlKalem* first = fat.FGnlKalemler.IlkKalem(); first && IsInvoice())
        waybill = first->Irsaliyeno;

    const bool order = fat.SiparisCariyeIslenirMi();
    // Taxes are posted apart only when one of the document's two codes equals the configured one.
    // A blank configured code matches nothing, and orders stay out of this.
    if (prm.KDV_AYRILSIN == 'E' && prm.KDV_OZEL_KODU > ' ' && (prm.KDV_OZEL_KODU == u.Kod1 || prm.KDV_OZEL_KODU == u.Kod2) && !order) {
        PostSeparateTaxes(key, waybill);
        return;
    }
    // A copy, because the amounts below are changed for the movement only. The document keeps its
    // own totals, which later steps such as WriteDueDates still read.
    TUstBilgiler header = pass ? u : fat.Ust;
    if (fat.IsExportInvoice() && (header.Exporttype == ftIhrKayit || header.Exporttype == ftIhrKurFarki)) {      // no tax is paid
        header.GenelToplam -= header.KDV + header.OTV;
        header.DovizTut -= header.DovizKdvTut + header.DovizOtvTut;
    }
    if (Has(fgTopluFat) && Has(fgIthalat))
        header.GenelToplam = header.Ithalat.TLFob;
    const auto post = [&](const QString& under) { Require(fat.CariyeIsle(under, waybill, header, {}, true, false, false), 1553, 1554); };
    // A total of zero normally makes no movement. The exceptions are documents that need one all
    // the same and gifts with points, since MarkLoyaltyPoints can only update a movement that
    // exists.
    if (header.GenelToplam != 0 || CariHareketGerekli(fat) || (fat.Hediye && fat.PuanToplami(true) != 0)) {
        if (order) {                                    // from the customer to his account for orders
            // An order of 500 posts -500 to the customer under the plain key, then +500 to the
            // order account under the "S" key. The sign must be turned back before the second
            // posting.
            header.GenelToplam = -header.GenelToplam;
            post(key);
            header.GenelToplam = -header.GenelToplam;
            header.Cari.Kod = u.Siparis.ChKod;
            post(PostingKey(fat.Ust, u.Siparis.ChKod, "S"));
        } else if (pass && Has(fgTransIrs)) {
            if (GetCachedParamQuery(PRM_SFATURA)->IsOn("IRS_CARI"))
                post(PostingKey(u));
        } else
            post(HasWaybillKey(old) ? WaybillKey(fat.Ust) : key);
    }
    if (IsInvoice())
        MarkLoyaltyPoints(key);
}

// Net amount, VAT and special consumption tax are owed apart.
void DocumentSave::PostSeparateTaxes(const QString& key, const TGnlFatNo& waybill)
{
    const bool withOtv = fat.Prm.Otv_Ayrilsin == 'E';
    const TNDSVal& decimals = fat.NDSVal;
    TUstBilgiler header = fat.Ust;
    // The extra amount joins the VAT before its foreign share is worked out and before the net is
    // taken, so that the parts still add up to the total.
    header.KDV += header.Fat_AltM[2];
    // The foreign VAT is the same share of the foreign total as the VAT is of the total: 200 of
    // 1200 with a foreign total of 120 gives 20. The test for zero guards the division.
    if (header.DovizTut != 0 && header.GenelToplam != 0)
        header.DovizKdvTut = RoundToDecimals((long double)header.KDV / header.GenelToplam * header.DovizTut, decimals[ndstDovTutar]);
    const TCariKodu vatAccount = fat.KdvCariHesapKodu();
    const auto post = [&](double amount, double foreign, const TCariKodu& customer, bool net, bool vat) {
        header.GenelToplam = RoundToDecimals(amount, decimals[ndstTutar]);
        header.DovizTut = foreign;
        if (header.GenelToplam != 0)
            Require(fat.CariyeIsle(key, waybill, header, customer, true, net, vat), 1553, 1554);
    };
    // When the consumption tax is not posted apart, zero is subtracted for it and it stays inside
    // the net amount.
    const double otv = withOtv ? u.OTV : 0, foreignOtv = withOtv ? header.DovizOtvTut : 0;
    // The net goes first, because post overwrites the total and foreign total in the header this
    // line reads. The later calls use only the tax fields, which post leaves alone. With a total
    // of 1200 and VAT of 200, it posts 1000 here and 200 next.
    post(header.GenelToplam - header.KDV - otv, header.DovizTut - header.DovizKdvTut - foreignOtv, {}, true, false);
    if (!fat.IsExportInvoice() || (header.Exporttype != ftIhrKayit && header.Exporttype != ftIhrKurFarki))
        post(header.KDV, header.DovizKdvTut, vatAccount, true, true);
    if (withOtv)
        post(header.OTV, header.DovizOtvTut, vatAccount, false, false);
}

void DocumentSave::MarkLoyaltyPoints(const QString& key)
{
    const double points = fat.PuanToplami(fat.Hediye);
    if (points == 0)
        return;
    // Points count as spent on a sales invoice that is a gift, and on another kind of invoice that
    // is not. In the two remaining cases they are added.
    const bool spent = (fat.FAltFat == afSFat) == fat.Hediye;
    const QString quoted = QuotedSQLStr(key);
    // Several movements can share one key, as with separate taxes. Only the one with the lowest
    // number carries the points, so they are not counted more than once.
    fat.FQuery2.Execute("Update CAHAR Set F_YEDEK1 = " + FloatToSQLStr(spent ? -points : points) + " Where INC_KEY_NUMBER In (Select Min(INC_KEY_NUMBER) From CAHAR Where ENT_REF_KEY = " + quoted + ')');
}

// ---- Due dates of documents without a movement

void DocumentSave::WriteDueDates()
{
    const TProfiled timing("GnlFat.HesaplaraIsle.VadeIslemleri");
    const TAltFat kind = fat.FAltFat;
    const bool waybill = OneOf(kind, {afSIrs, afAIrs})
        && ((fat.Prm.IRS_CARI == 'H' && u.Tipi != ftKapali) || (fat.Prm.IRS_CARI == 'E' && IsIrsIhrCariIsle(u.Tipi, kind)));
    if (!waybill && !(fat.IsSiparis() && !fat.SiparisCariyeIslenirMi()) && !fat.IsTalepTeklif())
        return;
    const double total = fat.Ust.GenelToplam;
    fat.fEnableBatchInsUpd = true;                      // all rows in one block
    const auto write = [&](TFatuVade row, bool counterpart) {
        // Each row gets its part of the foreign total: 300 of 1200 with a foreign total of 120
        // gives 30. Dividing by the absolute total keeps the sign of the row's amount, and a zero
        // total gives zero.
        row.DovTutar = total != 0 ? row.Tutar * fat.Ust.DovizTut / std::abs(total) : 0;
        fat.FatuVadeInsert(fat.FQuery2, row, counterpart);
    };
    // A detailed schedule takes precedence, with its amounts used as they are. Without one, the
    // header's up to 30 shares are used, and the first share of zero ends the list.
    if (fat.VadeTop->Count()) {
        int number = 0;
        fat.VadeTop->InKeyOrder([&](const QString&, const TVadeProje& due) {
            write({.SiraNo = ++number, .OdemeGun = int16_t(due.VadeGunu), .Oran = total > 0 ? due.Tutar / total : 0, .Tutar = due.Tutar, .RaporKod = due.RaporKodu, .PrjKod = due.ProjeKodu}, pass > 0);
        });
    } else {
        // Shares that add up to the total are amounts, others weights; then the first row takes what rounding leaves over.
        const long double sum = fat.BolorToplam();
        const int decimals = fat.NDSVal[ndstTutar];
        const auto exact = [&](int i) { return fat.Ust.Bolor[i] / sum * total; };
        // Weights 1, 1, 1 on a total of 100 with two decimals give 33.33 each and leave 0.01, so
        // the first row becomes 33.34 and the rows again add up to 100.
        long double left = 0;
        for (int i = 1; sum != total && i <= 30 && fat.Ust.Bolor[i] != 0; i++)
            left += exact(i) - RoundToDecimals(exact(i), decimals);
        for (int i = 1; i <= 30 && fat.Ust.Bolor[i] != 0; i++) {
            const double amount = sum == total ? fat.Ust.Bolor[i] : RoundToDecimals(RoundToDecimals(exact(i), decimals) + (i == 1 ? left : 0), decimals);
            write({.SiraNo = i, .OdemeGun = int16_t(fat.Ust.Gunler[i]), .Oran = double(fat.Ust.Bolor[i] / sum), .Tutar = amount, .RaporKod = QString(fat.Ust.RaporKodu[i]), .PrjKod = fat.Ust.VProjeKodu[i]}, false);
        }
    }
    // Sends the collected rows. The returns above leave before batching is switched on, so they
    // have nothing to send.
    batch.Execute(500);
}
