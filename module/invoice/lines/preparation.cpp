// What a line takes over from the header before it is written, the header of the counterpart document, and the keys of
// stored lines.
#include "module/core/containers/record_tree.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/vat_in_price.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

// Asked of the target where the codes and dates of the written row are meant, and of the
// document's own kind where header fields are taken over; in the second pass the two answers may
// differ.
static bool IsOrderRequestOrOffer(TAltFat kind)
{
    return OneOf(kind, {afASip, afSSip, afAlTalep, afAlTeklif, afSatTalep, afSatTeklif});
}
static bool IsProforma(TAltFat kind) { return OneOf(kind, {afSProforma, afAProforma, afAKProforma}); }

static const TSpecialParam linesTakeSalesperson{
    "FATURA", "KALEMPLASIYER", 43535, "Lines without a salesperson take that of the document in bulk"};

namespace {
// One line on its way into the tables. "real" is the document's own header, "target" that of the record being written:
// in the second pass the two differ.
struct TLinePreparation {
    // The steps are const and still change the line, because it is held by reference. It is also
    // the only thing that one step hands on to the next.
    TGnlFat& fat;
    TGnlKalem& line;
    const TUstBilgiler &real, &target;
    const bool second;
    const PARAM& prm = fat.Prm;
    const TAltFat kind = real.FtIrSip;
    bool Has(TFlag flag) const { return fat.Flagler.contains(flag); }

    // Unless each line has days of its own, they come with the totals that finish the document.
    bool DaysFollow() const
    {
        // While this holds, Dates leaves STra_ODEGUN alone and Terms sets no Vadetar. Both have to
        // ask it, or a line would get a due date that belongs to days it has not got yet.
        return prm.vade_gun != 'E' && target.Update_Kodu == 'Y' && fat.Save.Converts != Origin::Orders;
    }

    // Comes before the other steps: PriceOnly decides by the STra_GC set here, Sources fills
    // STra_KOD2 only where this leaves it blank, and Dates may replace STra_TAR.
    void Codes() const
    {
        if (!(IsOrderRequestOrOffer(target.FtIrSip) && line.STra_HTUR == 'K'))  // a closed line stays closed
            line.STra_HTUR = GetStharHtur(target.FtIrSip, target.Tipi, target.AmbHarTur);
        line.STra_FTIRSIP = QChar(AltFatKod[target.FtIrSip]);
        line.STra_GC = QChar(AltFatGC[target.FtIrSip]);
        line.STra_BGTIP = QChar(AltFatBGTip[target.FtIrSip]);
        line.Stra_Exporttype = int16_t(target.Exporttype);
        line.STra_FATIRSNO = target.FatIrs_No;
        // The document's own kind decides whether C_Yedek6 is written, but the value is that of
        // the target. Orders, requests, offers and sales proformas keep what the line has.
        if (!IsOrderRequestOrOffer(kind) && kind != afSProforma)
            line.C_Yedek6 = target.Tipi == ftIhracat || target.Tipi == ftYurtDisi ? QChar('I') : target.Yedek;
        line.STra_TAR = target.Tarih;
        line.STra_KOD1 = target.Kod1;
        line.STra_KOD2 = target.Kod2;
    }

    void People() const
    {
        // A salesperson on the line is kept. With fgTopluFat or fgDorbex an empty one stays empty
        // unless the parameter is on.
        if (line.Plasiyer_Kodu.isEmpty() && ((!Has(fgTopluFat) && !Has(fgDorbex)) || linesTakeSalesperson.IsOn()))
            line.Plasiyer_Kodu = target.Pla_Kodu;
        // The line's own customer survives only where SATIRBAZITESLIMCARI is 'E' and one is given;
        // otherwise the second customer of the header goes before the first, if FARKLI_TESLIM_YERI
        // allows it. Sources and Transit may still replace the result.
        if (prm.SATIRBAZITESLIMCARI != 'E' || line.STra_CARI_KOD.isEmpty())
            line.STra_CARI_KOD = prm.FARKLI_TESLIM_YERI == 'E' && !target.Cari_Kod2.isEmpty()
                ? QString(target.Cari_Kod2)
                : QString(target.Cari.Kod);
        // Documents of warehouses take the second customer whatever the parameters above say, so
        // this has to follow them.
        if (fat.IsDepoBelgesi() && !target.Cari_Kod2.isEmpty())
            line.STra_CARI_KOD = target.Cari_Kod2;
    }

    void Sources() const
    {
        if (!IsOrderRequestOrOffer(kind) && !IsProforma(kind)) {
            if (prm.AMBNO_TAKIBI == 'E')
                line.Ambarkabulno = target.AmbFisNo;
            if (IsWaybill(kind)) {
                line.Irsaliyetar = target.Tarih;
                line.Irsaliyeno = target.FatIrs_No;
            }
        }
        // The comparison with a blank takes a null character for empty, too. Codes has just put
        // the header's code here, so the order type fills in only where the header has none.
        if (line.STra_KOD2 <= ' ' && line.STra_SIP_TURU > ' ' && !IsSlip(kind))  // there it says where goods go
            line.STra_KOD2 = line.STra_SIP_TURU;
        // Overrides the customer that People has chosen, and only where both records are slips.
        if (IsSlip(target.FtIrSip) && IsSlip(kind) && prm.AMBNO_TAKIBI != 'E')
            line.STra_CARI_KOD = line.Ekalan;  // what the goods were for
    }

    // Settles the term and the date that Terms later counts the due date from. For that an invalid
    // Vadetar means "work it out", which is why it is emptied here instead of being calculated.
    void Dates() const
    {
        if (prm.vade_gun != 'E' && !DaysFollow()) {
            // Has to be found out before STra_ODEGUN is overwritten. With 30 days in the saved
            // header and on the line, and 45 in the header now, the date is emptied, the days
            // become 45 and Terms adds those.
            const bool followed = IsStored(fat) && line.STra_ODEGUN == fat.EskiUst.OdemeGunu;
            if (followed && target.OdemeGunu != line.STra_ODEGUN && prm.vade_tar != 'E')
                line.Vadetar = {};  // goes by the new term
            line.STra_ODEGUN = target.OdemeGunu;
        }
        const bool hasInstalments = fat.DueDates.VadeTop.Count()
            || fat.DueDates.BolorToplam() != 0;  // returns have none
        // Instalments replace the header's term by their average, but only while neither the days
        // nor the dates are kept by line; hence it comes after the assignment above.
        if (fat.DueDates.CarideBolunsun && hasInstalments && prm.vade_gun == 'H' && prm.vade_tar == 'H') {
            line.STra_ODEGUN = int16_t(fat.DueDates.ortalamavade());
            if (fat.Ust.Bolor[1] != 0)
                line.Vadetar = {};
        }
        // The goods left on the day of the waybill.
        if (line.Irsaliyetar.isValid() && !line.Irsaliyeno.isEmpty() && fat.Save.Converts != Origin::Orders
            && IsInvoice(kind) && prm.IRS_TARIHI_KALSIN == 'E')
            line.STra_TAR = line.Irsaliyetar;
    }

    // A line without any quantity only corrects a price. It stands on the receiving side, with the opposite sign where
    // the document gives out goods.
    void PriceOnly() const
    {
        // Sales orders, requests and offers keep such a line as it is, with its sign and
        // direction.
        if (!CorrectsAPrice(line) || kind == afSSip || IsRequestOrOffer(kind))
            return;
        // YedekGetir knows a document that only corrects prices by this 'E' on its first line.
        line.STra_HTUR = 'E';
        // Reads the direction that Codes took from the target, so it must be tested before 'G'
        // replaces it. A net price of 5 on the giving side is written as -5 on the receiving one.
        if (line.STra_GC == 'C') {
            line.STra_NF = -line.STra_NF;
            line.STra_DOVFIAT = -std::abs(line.STra_DOVFIAT);
        }
        line.STra_GC = 'G';
    }

    void Prices() const
    {
        // Yed_Bf is the gross price to start from; where VAT is added below, both are raised
        // together so that they stay equal.
        line.STra_BF = line.Yed_Bf;
        // TakeVatOutOfPrices reverses this block when a stored document is worked on again, so a
        // price that is raised here has to be lowered there under the same condition.
        if (PutsVatIntoPrices(fat) && IsInvoice(kind)) {  // VAT is part of the cost
            const double withVat = 1 + line.STra_KDV / 100;
            line.STra_NF *= withVat;
            line.KalemDetay.STHAR_DOVNF *= withVat;
            if (!real.KDV_Dahilmi) {  // else the gross price holds it already
                line.STra_DOVFIAT *= withVat;
                line.Yed_Bf = line.STra_BF *= withVat;
            }
            PutVatIntoPrice(line);
        }
        // The net price must be saved before the gross one replaces it. Without a currency, gross
        // 100 and net 90 leave 90 in STra_DOVFIAT and 100 in STra_NF; with a currency STra_DOVFIAT
        // keeps the foreign price.
        if (prm.BRUT_GECSIN == 'E') {
            if (!line.STra_DOVTIP)  // else it is the foreign price
                line.STra_DOVFIAT = line.STra_NF;
            line.STra_NF = line.STra_BF;
        }
        // Stands last so that samples get 'F' even where Codes or PriceOnly has chosen another
        // type.
        if (target.Numune)
            line.STra_HTUR = 'F';
    }

    void Warehouses() const
    {
        // The row of the receiving side has its own warehouse in DEPO_KODU. The text below must
        // allow for this exchange.
        if (second && IsTransfer(kind))
            std::swap(line.DEPO_KODU, line.Gir_Depo_Kodu);
        // Outside local transfers between two known warehouses STra_ACIK names what a slip was
        // for, or else the customer; CheckKKKabul looks up inspections by it.
        if (kind != afLokalDepo || line.DEPO_KODU <= 0 || line.Gir_Depo_Kodu <= 0)
            line.STra_ACIK = IsSlip(kind) ? QString(line.Ekalan) : QString(target.Cari.Kod);
        else if (second && prm.Konsinye == 'E' && (!ConsignmentSeries.IsOn() || target.AmbHarTur == 'F'))
            line.STra_ACIK = target.Cari_Kod2;
        else {  // issuing warehouse first
            // Undoes the exchange for the text, so that both rows say the same. From 1 to 2 the
            // first pass has 1 and 2; the second has 2 and 1, reads them the other way round and
            // writes "1-2" again.
            const int16_t from = second ? line.Gir_Depo_Kodu : line.DEPO_KODU,
                          to = second ? line.DEPO_KODU : line.Gir_Depo_Kodu;
            line.STra_ACIK = QString("%1-%2").arg(from).arg(to);
        }
    }

    // The sales waybill beside a purchase waybill whose goods go straight on to another customer.
    void Transit() const
    {
        // The line has been prepared as one of the purchase until here. Its VAT rate, customer,
        // text and prices are now replaced by those of the sale, and the direction is set again
        // because PriceOnly may have turned it.
        line.STra_KDV = line.SatisKDVOran;
        line.STra_GC = QChar(AltFatGC[target.FtIrSip]);
        line.STra_CARI_KOD = target.Cari_Kod2.isEmpty() ? QString(target.Cari.Kod) : QString(target.Cari_Kod2);
        line.STra_ACIK = target.Cari.Kod;
        line.Listeno.clear();  // one of purchases
        // Currency 0 is the own one and needs no rate. The others are taken at the line's date,
        // which Dates may have moved to that of a waybill.
        const auto rate = [&](int currency) {
            return currency
                ? NeedRate(GetKurFromQuery(currency, KurCariKoduGetir(target), line.STra_TAR), line.STra_KOD)
                : 1;
        };
        // A percentage on top of the price. It is applied only where no list names a price; a
        // listed one is taken as it stands.
        const double freight = 1 + target.TesCari.NAKLIYE_KATSAYISI / 100;
        const TFiyatSorgusu asked{.A_S = target.Tipi == ftIade ? 'A' : 'S',
            .StokKodu = line.STra_KOD,
            .CariKodu = target.Cari.Kod,
            .Tarih = target.Tarih,
            .FiyatNo = target.Cari.LISTE_FIATI,
            .FiyatGrubu = target.Cari.FIYATGRUBU,
            .SubeKodu = NeededSession().Branch()};
        const TListPrice listed = PriceInLists(line, asked);
        // Three sources in this order: the customer's list, the foreign price with freight, which
        // then also gives the price in own currency, and last the gross price with freight.
        if (listed)
            GivePrice(line, listed, rate(listed.currency), prm.DOVIZ_TAKIP == 'E');
        else if (freight != 1 && line.STra_DOVTIP && line.STra_DOVFIAT != 0)
            GivePrice(line, {line.STra_DOVFIAT * freight, line.STra_DOVTIP}, rate(line.STra_DOVTIP));
        else
            line.STra_BF *= freight;
        // Net equals gross only because the six discounts are emptied right after this; keep the
        // two together.
        line.STra_NF = line.STra_BF;
        for (double* discount : {&line.STra_SatIsk, &line.STra_SatIsk2, &line.STra_SatIsk3, &line.STra_SatIsk4,
                 &line.STra_SatIsk5, &line.STra_SatIsk6})  // the supplier's
            *discount = 0;
        line.STra_SIPNUM.clear();
    }

    void Terms() const
    {
        // The receiving side holds all goods back until the transfer is approved. Rows count free ones in the quantity,
        // which so becomes 0.
        if (second && NeedsApproval(real) && real.Update_Kodu != 'X') {
            // The sum must be taken before the quantity changes. For 10 paid and 2 free pieces 12
            // are held back and STra_GCMIK becomes -2, so that the row, which adds the 2, counts
            // 0.
            line.Stra_Exportmik = line.STra_GCMIK + line.STra_MALFISK;
            line.Stra_Exporttype = 1;
            line.STra_GCMIK = -line.STra_MALFISK;
        }
        // Overwrites the waybill date as well: for these kinds Irsaliyetar carries the header's
        // delivery date. With SIPHERTES at 'E' the line keeps its own dates.
        if (IsOrderRequestOrOffer(target.FtIrSip) && prm.SIPHERTES != 'E') {
            line.STra_testar = line.Irsaliyetar = target.Siparis_Test;
            line.Stra_FiiliTar = target.FiiliTarih;
        }
        if (IsSlip(kind)) {
            if (prm.AMBARCIKISTAKODDEGIS == 'E')
                line.STra_ACIK = line.Ekalan;
            line.STra_SIP_TURU = target.CikisYeri;
        }
        if (prm.ISKONTO5_HESAPLANSI == 'E' && OneOf(target.FtIrSip, {afSFat, afSIrs, afAIrs, afSSip}))
            line.STra_GCMIK2 = line.BolgFarr;
        line.Stra_KosTar = target.KosulTarihi;
        line.Stra_FiyatTar = target.FiyatTarihi;
        // A date that is still valid is kept. Otherwise a line of 1 March with 30 days falls due
        // on 31 March; both values come from Dates, or from Transit's caller having run it first.
        if (prm.vade_tar != 'E' && !line.Vadetar.isValid() && !DaysFollow())
            line.Vadetar = line.STra_TAR.addDays(line.STra_ODEGUN);
        if (line.Stra_KosulK.trimmed().isEmpty())
            line.Stra_KosulK = target.KosulKodu;
        // The old header is asked, too, so that a link taken off the document is also taken off
        // its lines. Where there was none before or now, the line's own number stays.
        if (real.BaglantiNo > 0 || fat.EskiUst.BaglantiNo > 0)  // or none any more
            line.BaglantiNo = real.BaglantiNo;
        // Goods count as cleared where customs hold none at all, or on a sales invoice that is
        // registered for export or has fgDekIhrIth.
        const bool cleared = !CustomsHoldGoods(prm)
            || (kind == afSFat && (fat.Ust.Exporttype == ftIhrKayit || Has(fgDekIhrIth)));
        // Moves the held quantity instead of copying it: 0 delivered and 40 held become 40 and 0.
        // If it stayed in Stra_Exportmik, the goods would be counted twice.
        if (cleared && ConvertsWaybills(fat) && fat.Ust.Tipi == ftIhracat)
            line.STra_GCMIK += std::exchange(line.Stra_Exportmik, 0);
        // Units count from 1 and the factors from 0, so unit 3 takes BrCevrim[2]. The first unit
        // needs no conversion, and numbers outside 2 to 5 must not reach the array; both give 0.
        line.CEVRIM = line.Olcubr >= 2 && line.Olcubr <= 5 ? line.BrCevrim[line.Olcubr - 1] : 0;
        line.Stra_OnayTipi = real.OnayTipi;
        line.Stra_OnayNum = real.OnayNum;
    }
};
}

// Reverses what Prices did to the lines of a stored invoice, so that they show net prices and a
// VAT rate again. Without it the next save would add VAT to prices that hold it already.
void TakeVatOutOfPrices(TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    if (document.Prm.KDVEKLENSIN != 'E' || !IsInvoice(u.FtIrSip) || u.TevkifatIade == 1)  // that one has typed VAT
        return;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        // A line with a rate of its own was not converted, or has been taken back already; so a
        // second call changes nothing.
        if (line->STra_KDV != 0 || VatInPrice(*line) == 0)
            continue;
        // Puts the rate back and empties its hiding place in one go. At 20 percent the divisor is
        // 1.2, and a stored 120 becomes 100; eight decimals cut off what the division leaves
        // behind.
        line->STra_KDV = std::exchange(line->KalemDetay.VatInPrice, 0);
        const long double withVat = 1 + line->STra_KDV / 100.0L;
        const auto takeOut = [&](double& price) { price = RoundToDecimals(price / withVat, 8); };
        takeOut(line->STra_NF);
        takeOut(line->KalemDetay.STHAR_DOVNF);
        if (!document.EskiUst.KDV_Dahilmi) {  // as it was saved: the header may have changed since
            takeOut(line->STra_DOVFIAT);
            takeOut(line->STra_BF);
            // Has to follow the gross price, since Prices starts from Yed_Bf at the next save.
            line->Yed_Bf = line->STra_BF;
        }
    }
}

// Works on a copy made for one attempt: signs, warehouses and quantities change with each call.
void TGnlFat::KalemiHazirla(
    TGnlKalem& Kalem, const TUstBilgiler& GercekUst, const TUstBilgiler& DegismisUst, bool IkinciKayit)
{
    // The order matters. Codes sets what Sources and PriceOnly read, Dates sets what Terms counts
    // from, and Transit replaces results of Prices and Warehouses, so it can only follow them.
    const TLinePreparation step{*this, Kalem, GercekUst, DegismisUst, IkinciKayit};
    step.Codes();
    step.People();
    step.Sources();
    step.Dates();
    step.PriceOnly();
    step.Prices();
    step.Warehouses();
    // Only the second record of these two purchase kinds is a sale; the first pass keeps the
    // supplier's prices.
    if (IkinciKayit && OneOf(GercekUst.FtIrSip, {afAIrs, afSAIrs}))
        step.Transit();
    step.Terms();
}

// Documents of one kind that are numbered apart carry a mark.
QChar TGnlFat::YedekGetir(TXQuery* q)
{
    // The later a rule stands, the stronger it is: a sample's mark gives way to 'M', and both give
    // way to those of slips, transfers and posted purchases.
    if (IsSiparis() && Ust.Yedek == 'S')
        return 'S';
    QChar mark;
    if (IsTalepTeklif())
        return mark;
    if (Ust.Numune)
        mark = Ust.YurtDisi ? '1' : '2';
    // The comparison relies on the order of the kinds in their enumeration; a kind inserted there
    // changes who is tested.
    if (FAltFat <= afAIrs) {  // a first line without quantity makes the document one that only corrects prices
        // With a query its current row is judged, so it has to stand on the first line; without
        // one the first line in memory is.
        if (q) {
            const auto value = [&](const char* column) { return q->FieldByName(column).AsFloat(); };
            // STHAR_GCMIK2 is a quantity only for parcels and what they hold. On other lines Terms
            // may have put BolgFarr there, which must not make a line look as if it moved goods.
            const bool parcel = value("L_YEDEK9") == -1 || value("L_YEDEK9") > 0;
            if (value("STHAR_GCMIK") + value("STHAR_MALFISK") + value("EXPORTMIK")
                    + (parcel ? value("STHAR_GCMIK2") : 0)
                == 0)
                mark = 'M';
        } else if (const TGnlKalem* first = FGnlKalemler.IlkKalem())
            if (first->STra_HTUR == 'E' || (!first->KoliStok && FGnlKalemler.GCMFMik(*first) == 0))
                mark = 'M';
    }
    if (IsSlip(FAltFat))
        return 'X';
    if (IsTransfer(FAltFat))
        return FAltFat == afLokalDepo ? 'D' : ' ';
    const bool posted = Ust.Yedek == 'F';  // purchase waybills that went to the ledger, and their invoices
    if ((FAltFat == afAIrs && Flagler.contains(fgAlisIrsMuh))
        || (FAltFat == afAFat && posted && ConvertsWaybills(*this))
        || (OneOf(FAltFat, {afAIrs, afAFat}) && posted && Flagler.contains(fgDuzeltme)))
        return 'F';
    return mark;
}

// Works on a copy, so the document's own header stays as it is. What comes back serves as the
// target of the second pass; kinds without a counterpart get their own header unchanged.
TUstBilgiler TGnlFat::KarsiUst()
{
    TUstBilgiler other = Ust;
    if (IsTransfer(FAltFat)) {
        other.FtIrSip = afAmbarG;
        other.AmbHarTur = GetStharHtur(FAltFat, Ust.Tipi, Ust.AmbHarTur);
        // A local transfer stays in its branch, and other transfers are received in the branch
        // they go to.
        other.Sube = FAltFat == afLokalDepo ? int16_t(FSube_Kodu) : Ust.GirisCikisKod.Giris;
        if (FAltFat == afLokalDepo)
            other.Cari.Kod = QString(15, '0');
        else {
            // Both codes are read from Ust, not from the copy, so neither is lost in the exchange:
            // the receiver sees the sender as its second customer.
            other.Cari.Kod = Ust.Cari_Kod2;
            other.Cari_Kod2 = Ust.Cari.Kod;
            std::swap(other.GirisCikisKod.Cikis, other.GirisCikisKod.Giris);
        }
    } else if (Flagler.contains(fgTransIrs)) {
        other.Cari = Ust.TesCari;
        other.FtIrSip = afSIrs;
        other.OdemeGunu = int16_t(Ust.TesCari.VADE_GUNU);
        // Kept in Waybills, so that later calls return the same number. "A123" is filled up to
        // "00000000000A123" and marked as "0T000000000A123".
        if (Waybills.FYeniIrsNo.isEmpty()) {  // its own number, marked
            Waybills.FYeniIrsNo = Ust.FatIrs_No.rightJustified(15, '0');
            Waybills.FYeniIrsNo[1] = 'T';
        }
        other.FatIrs_No = Waybills.FYeniIrsNo;
    }
    return other;
}

// Orders are found in any branch, other documents in that of the query or of this object.
static TKalemSorgusu StoredLines(const TGnlFat& fat, const TXQuery& q, TAltFat kind, const TGnlFatNo& number,
    const TCariKodu& customer, QChar mark, const QString& columns)
{
    const bool anyBranch = kind == afASip || kind == afSSip || fat.SubeFiltresiz()
        || (kind == fat.Ust.FtIrSip && AndBranchOfLines(fat.Ust).isEmpty());
    // The branch set on the query goes before that of the object, so a query that writes for
    // another branch also finds its rows there.
    const QString own = q.DefaultDBValues.Values("SUBE_KODU");
    return {.AltFat = kind,
        .No = number,
        .CariKod = customer,
        .Yedek = mark,
        .Secim = columns,
        .Sube = anyBranch   ? QString()
            : own.isEmpty() ? QString::number(fat.FSube_Kodu)
                            : own,
        .Yalin = true};
}

int TLineRows::IncKeyNoAl(
    TXQuery& q, TAltFat AltFat, const TGnlFatNo& GnlFatNo, const TCariKodu& CariKod, QChar Yedek, int Sira)
{
    QString sql;
    // The condition on SIRA is appended to the finished text, so the select must end within its
    // WHERE clause.
    BuildKalemSelect(StoredLines(document, q, AltFat, GnlFatNo, CariKod, Yedek, "INCKEYNO"), sql);
    sql += "And SIRA = " + QString::number(Sira);
    // The row does not exist yet, so the select goes into the batch and fills a variable there.
    // -9999 only stands for that and is no key; without a batch, -1 says that no row was found.
    if (document.batchInsUpd && document.fEnableBatchInsUpd) {  // known once the batch runs
        document.batchInsUpd->AddToExpressionList("SET " + document.batchInsUpd->fVarForInckeyNO + "=(" + sql + ')');
        return -9999;
    }
    return q.RecSQL(TXQuery::SQLWithNoLock(sql)) ? q.Fields(0).AsInteger() : -1;
}

void TLineRows::GetAllInckeyNo(
    TXQuery& q, TAltFat AltFat, const TGnlFatNo& GnlFatNo, const TCariKodu& CariKod, QChar Yedek, bool aDatKarsi)
{
    TKalemSorgusu lines = StoredLines(document, q, AltFat, GnlFatNo, CariKod, Yedek, "INCKEYNO,SIRA");
    // Matches KarsiUst: the counterpart of a transfer between branches is stored in the receiving
    // one. Local transfers carry the mark 'D' and stay with the usual branch.
    if (aDatKarsi && AltFat == afAmbarG && Yedek <= ' ' && !document.SubeFiltresiz())
        lines.Sube = QString::number(Ust.GirisCikisKod.Giris);
    q.RecSQL(BoundLines(lines));
}

// Details of waybill lines go over to the invoice lines made from them, once.
static void CarryOver(TXQuery& q, const QString& table, const QString& columns, const QString& lineTable, int tableType,
    const QString& number, const QString& more = {})
{
    // Waybill and invoice lines meet by waybill number and STRA_IRSKONT. Rows that have details of
    // the target type are passed over, so a repeated call adds nothing, while several details of
    // one line still go over together. "MAKINEID,MAKINESIRANO" is read as
    // "D.MAKINEID,D.MAKINESIRANO".
    q.Execute(QString("INSERT INTO %1 (TABLOTIPI,REFINCKEYNO,%2) SELECT %3,F.INCKEYNO,D.%4 FROM %1 D"
                      " INNER JOIN STHAR I ON (D.REFINCKEYNO = I.INCKEYNO)"
                      " INNER JOIN %5 F ON (I.FISNO = F.IRSALIYE_NO AND I.STRA_IRSKONT = F.STRA_IRSKONT)"
                      " WHERE D.TABLOTIPI = 1 AND F.FISNO = %6 AND I.STHAR_FTIRSIP IN ('3','A','Z','E')"
                      " AND NOT EXISTS (SELECT 1 FROM %1 X WHERE X.REFINCKEYNO = F.INCKEYNO AND X.TABLOTIPI = %3)%7")
                  .arg(table, columns, QString::number(tableType), QString(columns).replace(",", ",D."), lineTable,
                      QuotedSQLStr(number), more));
}

void TLineRows::YatirimTesvikIrs2Fat(const QString& aDestFatNo)
{
    if (Ust.YatirimTesvik)
        CarryOver(FQuery, "TBLYATTESVIKDETAY", "MAKINEID,MAKINESIRANO", "STHAR", 1, aDestFatNo);
}

void IlacBilgiIrs2Fat(TGnlFat& invoice)
{
    if (invoice.Ust.IlacFaturasi == TIlacTip::ftIlac)
        CarryOver(invoice.FQuery, "TBLEFATILACDETAY", "URUNNO,PARTINO,SIRANO,SONKULTAR,URETTAR", "STHAR", 1,
            invoice.Ust.FatIrs_No);
}

void TLineRows::IDISBilgiIrs2Fat(const QString& aDestFatNo, bool isProforma, bool isParcali)
{
    // Narrows the copy to waybill lines without quantity whose SIRA no other row of that number
    // shares.
    const QString split = " AND I.STHAR_GCMIK = 0 AND NOT EXISTS (SELECT 1 FROM STHAR P WHERE P.FISNO = I.FISNO AND "
                          "P.SIRA = I.SIRA AND P.INCKEYNO <> I.INCKEYNO)";
    // Proforma lines live in a table of their own, whose keys may equal those of STHAR; type 4
    // keeps their details apart from type 1.
    if (Ust.IDIS)
        CarryOver(FQuery, "TBLIDISDETAY", "SEVKIYATNO,ETIKETNO", isProforma ? "PROFORMATRA" : "STHAR",
            isProforma ? 4 : 1, aDestFatNo, isParcali ? split : QString());
}

void TLineRows::IDISBilgiSil(const QString& aKalemInckey)
{
    // Text that is no number becomes 0, so nothing but a number gets into the statement.
    if (Ust.IDIS)
        FQuery.Execute("DELETE FROM TBLIDISDETAY WHERE REFINCKEYNO = " + QString::number(aKalemInckey.toInt()));
}
