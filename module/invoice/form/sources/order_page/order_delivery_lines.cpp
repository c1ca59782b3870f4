// Which lines of the picked documents go into the new one, and how much of each.
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/conditions/line_relations.h"
#include "module/conditions/terms_now.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/lines/open_quantities.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/approval/process.h"
#include "platform/base/errors.h"
#include <cmath>

bool TSipOnaylama::SipKalemleriYukle(const std::vector<TPickedDocument>& picks)
{
    const auto refuse = [&](const QString& text) {
        return source.FHata->Ekle(true, 0, 0, THataTip::htAcik, text), false;
    };
    TKalemListesi taken;
    TSharedTerms terms;
    bool belowLimit = false;  // one of them withholds VAT however little it is
    lines.clear();
    for (const TPickedDocument& pick : picks) {
        if (!source.BulVeGetir(source.FAltFat, pick.number, pick.customer, true, false, false)
            || !source.KalemleriGetir(false))
            continue;
        if (const int why = taken.empty() ? 0 : WhyApart(terms, SharedTermsOf(source.Ust), AltFat < afDepo))
            return refuse(FormText(why) + '\n' + Msg(2002, "They cannot go into one document."));
        terms = SharedTermsOf(source.Ust);
        belowLimit |= source.Ek.LimitAltiTevkifatHesaplandi;
        TakeOpenLines(pick, taken);
    }
    source.FGnlKalemler.KlmList() = std::move(taken);
    source.Ek.LimitAltiTevkifatHesaplandi = belowLimit;
    YeniCari->SetText(source.Ust.Cari.Kod);
    OfferNumberInSeries();
    ShowLines();
    ProposeOfficialNumber();
    if (!lines.empty())
        return true;
    const QString approval = WFObjProcess::MarkOf(source.Ust.OnayTipi, source.Ust.OnayNum);
    return refuse(
        approval.isEmpty() ? Msg(2000, "No line is left to take over.") : source.Ust.FatIrs_No + ": " + approval);
}

// The user has picked it, with its parcel or with all lines, and nobody has locked its stock for what is made.
bool TSipOnaylama::MayGo(const TPickedDocument& pick, const TGnlKalem& line) const
{
    const bool sale = AltFat == afSFat || AltFat == afSIrs;
    const bool picked = pick.lines.isEmpty() || pick.lines.contains(line.IncKeyNo)
        || pick.lines.contains(line.Koli_Inc);
    const bool goesThere = pick.places.isEmpty() || pick.places.contains(line.STra_CARI_KOD);
    return picked && goesThere && line.Kilit != 'E' && !(sale && line.SatisKilit == 'E')
        && !(IsReceived() && line.SatinAlmaKilit == 'E');
}

// Of the document that was loaded. Waybills go as a whole, all else with what is left of it.
void TSipOnaylama::TakeOpenLines(const TPickedDocument& pick, TKalemListesi& taken)
{
    TKalemListesi all = std::exchange(source.FGnlKalemler.KlmList(), {});
    std::erase_if(all, [&](const TGnlKalemPtr& line) { return !MayGo(pick, *line); });
    if (!IsOfWaybills())
        KeepOpenLines(pick, all);
    const bool mayExceed = !IsOfWaybills() && source.Prm.OrdersMayBeExceeded();
    QHash<QString, double> rates;
    if (mayExceed) {
        QStringList stocks;
        for (const TGnlKalemPtr& line : all)
            stocks += line->STra_KOD;
        rates = GetFazTesOranlari(query, source.Ust.Cari.Kod, stocks, source.Prm, source.Ust.Tarih);
    }
    for (TGnlKalemPtr& line : all) {
        const double rate = rates.value(line->STra_KOD);
        const bool anyQuantity = mayExceed && rate == 0;
        if (OfferRest(pick.number, *line, anyQuantity ? std::nullopt : std::optional(rate)))
            taken.push_back(std::move(line));
    }
}

// With what was delivered of each.
void TSipOnaylama::KeepOpenLines(const TPickedDocument& pick, TKalemListesi& all)
{
    QHash<int, TSipKalanKalem> open;
    for (const TSipKalanKalem& line :
        source.Sources.SipTesKalMikGetir({.GnlSipNo = pick.number,
        .SipAltFat = source.FAltFat,
        .MasterBilesen = true,
        .CariKod = pick.customer,
        .Local_Depo = TransferKinds.contains(AltFat) || SlipKinds.contains(AltFat)}))
        open[line.IncKeyNo] = line;
    std::erase_if(all, [&](const TGnlKalemPtr& line) { return !open.contains(line->IncKeyNo); });
    for (const TGnlKalemPtr& line : all) {
        line->TesMik = open[line->IncKeyNo].Delivered();
        line->TesMFMik = open[line->IncKeyNo].DeliveredFree();
    }
}

// "surplus": by how many per cent the order may be exceeded; none: by any quantity, as where goods are weighed. A
// company may keep orders open for their surplus (FAZTESORANKONT): then one more piece is proposed at a time.
//    ordered  delivered  surplus    proposed  at most
//        100         98        5           2        7
//        100        102        5           1        3    nothing, where orders don't stay open for that
//        100         98     none           2      any
TSipOnaylama::TRest TSipOnaylama::RestOf(const TGnlKalem& line, std::optional<double> surplus) const
{
    const double ordered = Goods(line), rest = RoundQuantity(ordered - line.TesMik),
                 most = RoundQuantity(ordered * (1 + surplus.value_or(0) / 100) - line.TesMik);
    return {.proposed = rest > 0        ? rest
            : source.Prm.FAZTESORANKONT ? std::clamp(most, 0.0, 1.0)
                                        : 0,
        .most = surplus ? std::max(most, 0.0) : HUGE_VAL,
        .free = std::max(FreeGoods(line) - line.TesMFMik, 0.0)};
}

// False: nothing is left of it.
bool TSipOnaylama::OfferRest(const QString& number, TGnlKalem& line, std::optional<double> surplus)
{
    const TRest rest = RestOf(line, surplus);
    if (rest.proposed <= 0 && rest.free <= 0)
        return false;
    KeepDiscountRates(line, source.Ust);
    if (line.IsInParcel())  // it goes with its parcel, which the user sees
        return true;
    lines.push_back(std::make_unique<TLineToDeliver>(TLineToDeliver{.BelgeNo = number,
        .KN = IsOfWaybills() ? line.Stra_IrsKont : line.STra_SIPKONT,
        .StokKodu = line.STra_KOD,
        .StokAdi = line.MALADI,
        .YapKod = line.Yapkod,
        .Acik = rest.proposed,
        .Miktar = rest.proposed,
        .MalFazlasi = rest.free,
        .BirimFiyat = line.STra_BF,
        .SipTuru = line.STra_SIP_TURU > ' ' ? QString(line.STra_SIP_TURU) : QString(),
        .most = rest.most,
        .mostFree = rest.free,
        .line = &line}));
    return true;
}

// ---- What the user makes of it

void TSipOnaylama::ShowLines()
{
    TGridView& view = SipKalemListesi->View();
    view.FindCol("MalFazlasi")->Visible = std::ranges::any_of(
        lines, [](const auto& line) { return line->mostFree > 0; });
    view.FindCol("YapKod")->Visible = std::ranges::any_of(
        lines, [](const auto& line) { return !line->YapKod.isEmpty(); });
    SipKalemListesi->ApplyChanges();
    SipKalemListesi->FocusRow(0);  // who comes with Tab types the first quantity
    SipKalemListesi->FocusCol(view.FindCol("Miktar"));
}

void TSipOnaylama::CheckQuantity(TComponent*, int record, TGridCol* column, QVariant& value)
{
    TLineToDeliver& line = *lines.at(size_t(record));
    const double typed = value.toDouble(), most = column->Field == "Miktar" ? line.most : line.mostFree;
    if (typed < 0 || typed > most)
        RaiseWarning(
            Msg(9848, "At most %s can be taken over.").replace("%s", FormatNDSValue(most, source.NDSVal[ndstMiktar])));
    line.typed = true;
    if (column->Field == "MalFazlasi")
        line.freeTyped = true;
    else
        TakeFreeGoodsOf(line, typed);
}

// What its condition gives for so many of the line, here or in lines of its own; the last part has the rest. What
// somebody had typed as free goes with the first part.
void TSipOnaylama::TakeFreeGoodsOf(TLineToDeliver& row, double goods)
{
    const std::vector<TGnlKalem*> gifts = GiftsOf(source, *row.line);
    std::optional<TOffer> offer;
    if (goods > 0 && goods < row.Acik && (row.mostFree > 0 || !gifts.empty())) {
        TGnlKalem part = *row.line;
        Goods(part) = goods;
        offer = TTermsNow(source).IfAny(part);
    }
    double here = offer ? FreeGoods(offer->terms) : 0, apart = offer ? offer->gifts : 0;
    for (const auto& free : lines) {
        const bool isGift = std::ranges::count(gifts, free->line) > 0;
        if ((free.get() != &row && !isGift) || free->freeTyped)
            continue;
        const bool isOffered = offer && WhoSaid(*free->line, LineTerm::FreeGoods) == SaidBy::Offer;
        double& given = isGift ? apart : here;
        free->MalFazlasi = goods <= 0 ? 0 : isOffered ? std::min(given, free->mostFree) : free->mostFree;
        given -= free->MalFazlasi;
        free->typed = true;
    }
}

bool TSipOnaylama::AnythingGoes()
{
    return std::ranges::any_of(lines, [](const auto& row) { return row->HasGoods(); })
        || Refuse(SipKalemListesi, Msg(2000, "No line is left to take over."));
}

QSet<int> TSipOnaylama::LeftOut() const
{
    QSet<int> keys;
    for (const auto& row : lines)
        if (!row->HasGoods())
            keys += row->line->IncKeyNo;
    return keys;
}

bool TSipOnaylama::IsWithin(const QSet<int>& keys, const TGnlKalem& line)
{
    return keys.contains(line.IncKeyNo) || keys.contains(line.Koli_Inc);
}

// Nobody is sent back after it: the rows that were left out have no line any more.
void TSipOnaylama::TakeQuantities()
{
    for (const auto& row : lines) {
        TGnlKalem& line = *row->line;
        const bool restOfParcels = line.KoliStok && line.TesMik + line.TesMFMik > 0;  // they share their price anew
        if (!row->HasGoods() || (!row->typed && !restOfParcels))
            continue;
        if (line.KoliStok)
            TakeParcels(line, *row);
        else
            TakePieces(line, row->Miktar, row->MalFazlasi);
        line.TesMik = line.TesMFMik = 0;
    }
    std::erase_if(source.FGnlKalemler.KlmList(),
        [leftOut = LeftOut()](const TGnlKalemPtr& line) { return IsWithin(leftOut, *line); });
}

void TSipOnaylama::TakeParcels(TGnlKalem& parcel, const TLineToDeliver& row)
{
    const TGnlKalem ordered = parcel;
    parcel.STra_GCMIK2 = row.Miktar;
    parcel.KKMalF = row.MalFazlasi;
    FitContents(source, parcel, ordered);
    for (const TGnlKalemPtr& part : source.FGnlKalemler.KlmList())
        if (part->Koli_Inc == parcel.IncKeyNo)
            part->TesMik = part->TesMFMik = 0;
}
