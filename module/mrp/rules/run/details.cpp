/*
 * Traces each netted day back to the plan lines it serves. Ekle makes one detail of a plan need,
 * while AddMaterial splits a material need over the details of its product's row. Equal entries
 * are then merged and get their receipts. The shares stored with them are what AddMaterial reads
 * later for the materials, so a product's row has to be entered before its parts.
 */
#include "module/mrp/rules/run/details.h"
#include <map>

namespace mrp {

TDetaylar::TDetaylar(const TGirdi& Girdi, const std::vector<TMRP>& MRP) : rows(MRP), begins{0}
{
    if (Girdi.Ayarlar.IsDetayli()) {  // there are many: place that is never used costs less than moving them
        details.reserve(1 << 18);
        shares.reserve(1 << 18);
    }
    using TKey = std::tuple<int, QDate, TTextId, int>;
    std::map<TKey, int> lines, orders;
    for (int i = 0; const TPlanSatiri& line : Girdi.Plan) {
        byLine.push_back(lines.try_emplace({line.Stok, line.Tarih, line.SipNo, line.SipKont}, i).first->second);
        byOrder.push_back(orders.try_emplace({line.Stok, line.Tarih, line.SipNo, 0}, i).first->second);
        i++;
    }
}

std::span<const TDetail> TDetaylar::Gunun(int Satir) const
{
    // begins has one entry more than there are rows, so the end of the last row can be read like
    // any other.
    return std::span(details).subspan(begins[size_t(Satir)], begins[size_t(Satir) + 1] - begins[size_t(Satir)]);
}

void TDetaylar::Ekle(const TStokNetleme& Netleme, const TMRP& Gun, double Giris, TIhtiyaclar Ihtiyaclar)
{
    day.clear();
    for (const TIhtiyac& need : Ihtiyaclar) {
        TDetail detail{.Ham = need.Stok, .HamTar = Gun.Tarih, .Hata = need.Tarih < Gun.Tarih ? need.Tarih : QDate()};
        if (!need.IsPlan()) {
            AddMaterial(need, detail);
            continue;
        }
        detail.Mam = need.Stok;
        detail.MamTar = Gun.Tarih;
        detail.HamMik = detail.MamMik = need.Miktar;
        detail.Tepe = Tepe(need.Ust.Plan, true);
        day.push_back({detail, need.Recete, need.Miktar, need.StoktanDus});
    }
    MergeEquals();

    const std::vector<double> receipts = Paylastir(Netleme, Gun, Giris, day);
    sums.clear();
    for (size_t i = 0; i < day.size(); i++) {
        day[i].detail.IsEmMik = receipts[i];
        details.push_back(day[i].detail);
        // Open work orders go to the first need.
        shares.push_back({day[i].recipe, receipts[i] + (i == 0 ? Gun.DevIsEm : 0)});
        TSum& sum = SumOf(day[i].recipe);
        sum.received += shares.back().share;
        sum.needed += day[i].Miktar;
    }
    // A second pass, as the sums are complete only after the first. Receipts of 30 and 10 for one
    // recipe become shares of 0.75 and 0.25.
    for (size_t i = begins.back(); i < details.size(); i++) {
        const TSum& sum = SumOf(shares[i].recipe);
        if (sum.received > 0)
            shares[i].share /= sum.received;
        else  // another recipe brings what is there for these
            shares[i].share = sum.needed > 0 ? details[i].HamMik / sum.needed : 1;
    }
    begins.push_back(details.size());
}

TDetaylar::TSum& TDetaylar::SumOf(int recipe)
{
    const auto known = std::ranges::find(sums, recipe, &TSum::recipe);
    return known != sums.end() ? *known : sums.emplace_back(TSum{recipe});
}

// In the order of the plan. A product can need a material in several operations.
void TDetaylar::MergeEquals()
{
    const auto key = [](const TEntry& entry) {
        const TDetail& of = entry.detail;
        return std::tuple(of.Tepe, of.Mam, of.MamTar, of.Ham, entry.recipe);
    };
    std::ranges::stable_sort(day, {}, key);
    size_t kept = 0;
    for (size_t i = 0; i < day.size(); i++) {
        // After sorting, equals are neighbours, so comparing with the last one kept is enough.
        // Quantities of 5 and 3 become one entry of 8.
        if (!kept || key(day[kept - 1]) != key(day[i])) {
            day[kept++] = day[i];
            continue;
        }
        day[kept - 1].Miktar += day[i].Miktar;
        day[kept - 1].detail.HamMik += day[i].detail.HamMik;
        day[kept - 1].detail.MamMik += day[i].detail.MamMik;
    }
    day.resize(kept);
}

// A material is needed for what its product is needed for.
void TDetaylar::AddMaterial(const TIhtiyac& need, TDetail detail)
{
    const size_t row = size_t(need.Ust.Satir);
    detail.Mam = rows[row].Stok;
    detail.MamTar = rows[row].Tarih;
    // Only details made by the recipe that asked for the material take part. A need of 100 for 50
    // of the product, with a share of 0.75, gives a HamMik of 75 and a MamMik of 37.5.
    for (size_t i = begins[row]; i < begins[row + 1]; i++) {
        const double share = shares[i].recipe == need.Ust.Recete ? shares[i].share : 0;
        if (share <= 0)
            continue;
        detail.Tepe = details[i].Tepe;
        detail.HamMik = need.Miktar * share;
        detail.MamMik = need.Ust.Miktar * share;
        day.push_back({detail, need.Recete, detail.HamMik, need.StoktanDus});
    }
}

}  // namespace mrp
