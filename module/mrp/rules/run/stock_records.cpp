/*
 * Builds the planning record of a stock from its card and the terms agreed with suppliers. Kur
 * finds the card that counts, takes the limits and production times from it, and has Suppliers put
 * those who can deliver in order, each made by Entry. What their shares leave open then goes to
 * own production or to the usual supplier. Whether suppliers are chosen by share or by capacity is
 * read once in the constructor and changes who is listed and in which order.
 */
#include "module/mrp/rules/run/stock_records.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/rules/params/rows.h"
#include <algorithm>

namespace mrp {

// Only K means capacity; without a setting it is O, and shares decide.
bool KapasiteyeGoreMi() { return GetCachedParamQuery(PRM_MRP)->Flag("SATICISECMEYONTEMI", 'O') == 'K'; }

TStokKayitlari::TStokKayitlari(const TGirdiKaynagi& Kaynak)
    : records(Kaynak.Ids, Kaynak.Secenekler.MrpProcessSourceType == mpstIUP), ids(Kaynak.Ids),
      byCapacity(KapasiteyeGoreMi()),
      fallsBack(Kaynak.Secenekler.HasFamilySupport || Kaynak.Secenekler.YapKodKontrolEdilmesin),
      family(Kaynak.Ids.Of(FamilyVariant))
{
    if (!byCapacity)  // shares tell who supplies
        return;
    // Accounts of type A that have terms. The set stays empty when shares decide, so Suppliers
    // then leaves nobody out because of it.
    const auto result = Database().run("select c.cari_kod from casabit c where c.cari_tip = 'A' and exists"
                                       " (select from tblcaristok t where t.cari_kod = c.cari_kod)");
    for (TRowReader row(*result); row.Next();)
        customers.insert(row.Code(Kaynak.Ids));
}

// Terms that were changed have several rows, of which the newest one holds.
const TCariStokRecord* TStokKayitlari::Newest(TStockKey stock, TTextId supplier) const
{
    const auto rows = records.getDetailRecord(stock, supplier);
    return rows.empty() ? nullptr : rows[0];
}

// A variant without a card of its own may be planned like all of them together.
TStockKey TStokKayitlari::WithTerms(TStockKey stock) const
{
    const TStockKey all{stock.stock, family};
    return fallsBack && !records.getEsnStmasRec(stock).VAR && records.getEsnStmasRec(all).VAR ? all : stock;
}

// Gives nothing for a stock that is not to be planned. The record keeps the key that was asked
// for, even when its values come from the card of all variants.
std::optional<TStokMas> TStokKayitlari::Kur(TStockKey Stok)
{
    const TStockKey from = WithTerms(Stok);
    const TEsnStmasRecord card = records.getEsnStmasRec(from);
    if (!card.STOK_PLANLANACAK)
        return {};
    const TCariStokRecord& own = *records.getMasRecord(from)[0];
    TStokMas record{.Stok = Stok,
        .MAMULMU = card.MAMULMU,
        .OtomatikUretim = card.OTOREC && card.MAMULMU,
        .FORMUL_TOPLAMI = card.FORMUL_TOPLAMI ? card.FORMUL_TOPLAMI : 1,
        .ASGARI_STOK = records.Limit(from, &TCariStokRecord::ASGARI_STOK),
        .AZAMI_STOK = records.Limit(from, &TCariStokRecord::AZAMI_STOK),
        .Uretim = {.Sure = own.TEDARIK_SURESI, .BazMiktar = own.TEDARIK_MIKTARI},
        .CariList = Suppliers(from, card)};

    // What no supplier has a share in is made by the company itself, or comes from the usual supplier of the card.
    const double rest = RoundToDecimals(100 - card.DAGITIM_ORANI_TOPLAMI, 8);  // 40.3, 23.9 and 35.8 leave none
    // A product has none, so the search below finds nobody and the rest goes to own production.
    const TTextId usualSupplier = card.MAMULMU ? 0 : card.STOK_SATICI_KODU;
    const auto listed = std::ranges::find_if(
        record.CariList, [&](const TStokCari& each) { return usualSupplier && each.CariKodu == usualSupplier; });
    if (listed != record.CariList.end())
        listed->Oran += std::max(0., rest);
    else if (rest > 0 || record.CariList.empty()) {
        // Shares of 100 without the usual supplier add nobody, but an empty list always gets one
        // entry, so that there is someone to ask.
        TStokCari entry = Entry(Newest(from, usualSupplier), from, usualSupplier, card.MAMULMU);
        entry.Oran = rest;
        entry.SipIsEmri = card.MAMULMU;
        entry.Fason = false;
        // Who stands last takes what exceeds the capacity of the others: own production, where there is one.
        record.CariList.insert(
            byCapacity && card.MAMULMU ? record.CariList.end() : record.CariList.begin(), std::move(entry));
    }
    return record;
}

// By priority, then the newest terms. Where capacity decides, the age of terms does not.
std::vector<TStokCari> TStokKayitlari::Suppliers(TStockKey stock, const TEsnStmasRecord& card)
{
    // Compared field by field in this order, so the fields may not be rearranged. Smaller numbers
    // come first; a supplier without general terms counts as priority 0.
    struct TPlace {
        int ofStock = 0, ofSupplier = 0;      // priorities
        qint64 stockSince = 0, allSince = 0;  // negative days: the newest first
        auto operator<=>(const TPlace&) const = default;
    };
    std::vector<std::pair<TPlace, const TCariStokRecord*>> rows;
    for (const TCariStokRecord* terms : records.getCariList(stock)) {
        // Older rows of the same supplier are passed over, so he is listed once.
        if (!terms->CARI_KOD || terms != Newest(stock, terms->CARI_KOD))
            continue;
        // Who has a share or a capacity, or is the usual supplier of the card, stays in the list
        // even if he is among the customers.
        const bool supplies = terms->DAGITIM_ORANI || terms->KAPASITE || terms->CARI_KOD == card.STOK_SATICI_KODU;
        if (!supplies && customers.contains(terms->CARI_KOD))
            continue;
        const TCariStokRecord* ofSupplier = Newest({}, terms->CARI_KOD);
        TPlace place{terms->ONCELIK, ofSupplier ? ofSupplier->ONCELIK : 0};
        const auto since = [](const TCariStokRecord* row) {
            // Without a starting day it is 0, which sorts behind each dated row of the same
            // priority.
            return row && row->BASTAR.isValid() ? -row->BASTAR.toJulianDay() : 0;
        };
        if (!byCapacity) {
            place.stockSince = since(terms);
            place.allSince = since(ofSupplier);
        }
        rows.emplace_back(place, terms);
    }
    std::ranges::sort(rows, [&](const auto& a, const auto& b) {
        // Equal places are settled by the text of the code, descending, so the order doesn't
        // depend on how ids were given out.
        return a.first != b.first ? a.first < b.first : ids.Text(a.second->CARI_KOD) > ids.Text(b.second->CARI_KOD);
    });
    std::vector<TStokCari> suppliers;
    for (const auto& [place, terms] : rows)
        suppliers.push_back(Entry(terms, stock, terms->CARI_KOD, card.MAMULMU));
    return suppliers;
}

static bool TellsLoadingDays(const TCariStokRecord& terms)
{
    // C and X need their list of days; without it the next terms are asked. For A, G and H the
    // type is enough.
    switch (terms.YUKLEME_PERIYOD_TIPI) {
    case 'A':
    case 'G':
    case 'H': return true;
    case 'C':
    case 'X': return !terms.EXTRAINFO.isEmpty();
    default: return false;
    }
}

// Each value stands with the terms of the supplier for this stock; else with his own, else with those of the stock.
TStokCari TStokKayitlari::Entry(const TCariStokRecord* ofStock, TStockKey stock, TTextId supplier, bool isProduct) const
{
    // From the most special to the most general. For own production only the last one counts.
    const TCariStokRecord* const terms[] = {
        supplier ? ofStock : nullptr, supplier ? Newest({}, supplier) : nullptr, Newest(stock, 0)};
    const auto first = [&](auto tells) -> const TCariStokRecord& {
        // Stands in when no terms tell the value, so the defaults of the record hold. Static,
        // because a reference to it is returned.
        static const TCariStokRecord none;
        for (const TCariStokRecord* each : terms)
            if (each && tells(*each))
                return *each;
        return none;
    };
    const auto with = [&](auto field) -> const TCariStokRecord& {
        return first([field](const TCariStokRecord& each) { return each.*field != 0; });
    };
    // Unlike the other values, it is enough that any of the three asks for lots.
    const auto wantsLots = [](const TCariStokRecord* each) { return each && each->SIPARIS_POLITIKA == 'S'; };
    const TCariStokRecord& loading = first(TellsLoadingDays);
    // Only whole units count: 2.7 becomes 2, and 0.5 is as good as none. The terms of the stock
    // are accepted even with 0, so that the type of period comes from them.
    const TCariStokRecord& notice = first(
        [&](const TCariStokRecord& each) { return int(each.TEDARIK_SURESI) != 0 || &each == terms[2]; });
    // Quantity and period are taken from the same row, since one means nothing without the other.
    const TCariStokRecord& capacity = first(
        [](const TCariStokRecord& each) { return each.KAPASITE != 0 && each.KAPASITEPERYOTTIPI > ' '; });
    const bool severalDays = loading.YUKLEME_PERIYOD_TIPI == 'C' || loading.YUKLEME_PERIYOD_TIPI == 'X';
    const bool getsWorkOrders = terms[0] && terms[0]->FASON_ISEMRI;
    return {.CariKodu = supplier,
        .Oran = terms[0] ? terms[0]->DAGITIM_ORANI : 100,
        .Kural = {.MinSipMiktar = with(&TCariStokRecord::MINSIPARISMIKTARI).MINSIPARISMIKTARI,
            .LotSize = with(&TCariStokRecord::LOT_SIZE).LOT_SIZE,
            .SiparisPolitika = std::ranges::any_of(terms, wantsLots) ? 'S' : 'K'},
        .Yukleme = {.NakliyeSuresi = with(&TCariStokRecord::NAKLIYE_SURESI).NAKLIYE_SURESI,
            .YuklemePeriyodu = loading.YUKLEME_PERIYOD_TIPI,
            .YuklemeGunu = loading.YUKLEME_GUNU,
            .Gunler = severalDays ? GetEKBILGILER(loading.EXTRAINFO) : TYuklemeGunleri()},
        .SipIsEmri = isProduct && getsWorkOrders,
        .Fason = terms[0] && terms[0]->FASON,
        .Fason_Isemri = getsWorkOrders,
        .HaberPer = notice.HABER_PERIYOD_TIPI,
        .Haber = {.Sure = double(int(notice.TEDARIK_SURESI)), .BazMiktar = notice.TEDARIK_MIKTARI},
        .PeryotTipi = capacity.KAPASITEPERYOTTIPI,
        .Kapasite = capacity.KAPASITE};
}

}  // namespace mrp
