/*
 * Turns the suppliers chosen for one stock on one day into proposals, and gathers those of all
 * days in one list. Ekle works out the dates of each choice, lets Split divide its quantity among
 * the plan lines that need it, and appends the parts, or has Add merge them where a supplier was
 * chosen twice. Al moves the list out, so it belongs after the last Ekle. The input, the suppliers
 * and the details are held by reference and must outlive the object.
 */
#include "module/mrp/rules/run/proposals.h"
#include <unordered_map>

namespace mrp {

TOneriler::TOneriler(const TGirdi& Girdi, const TSaticiSecimi& Saticilar, const TDetaylar& Detaylar)
    : input(Girdi), suppliers(Saticilar), planLines(Detaylar)
{}

void TOneriler::Ekle(const TMRP& Gun, const TSecilenler& Secilenler, double PlanPayi, std::span<const TDetail> Detaylar)
{
    const TAyarlar& settings = input.Ayarlar;
    const TStokMas& stock = input.Stoklar[size_t(Gun.Stok)];
    // Merging begins at this place, so proposals of earlier calls are never changed.
    const size_t firstOfDay = proposals.size();
    for (const TSecilen& chosen : Secilenler) {
        const TStokCari& supplier = *chosen.Cari;
        // Looks only at the choices before this one. With suppliers A, B, A just the third is
        // asked again, which spares the search in Add for the others. The address serves as the
        // end because begin() gives a plain pointer here.
        const bool isAskedAgain = std::any_of(Secilenler.begin(), &chosen, [&](const TSecilen& before) {
            return before.Cari->CariKodu == supplier.CariKodu && before.Cari->SipIsEmri == supplier.SipIsEmri;
        });
        // What is made together with its product needs no work order of its own.
        const bool ownOnly = supplier.SipIsEmri && stock.OtomatikUretim && !settings.OtoRecIsemriUret;
        // Of 100 with a PlanPayi of 0.3, 30 stay for the stock's own plan lines; the other 70 are
        // made together with the products.
        const double quantity = chosen.Miktar * (ownOnly ? PlanPayi : 1);
        if (!VarMi(quantity))
            continue;
        TMrpSip proposal{.Stok = Gun.Stok,
            .Tarih = suppliers.YuklemeTarihi(stock, supplier, Gun.Tarih),
            .Satici_Kodu = supplier.CariKodu,
            .Sip_Isemri = supplier.SipIsEmri ? 'I'
                : settings.TalepOlustur      ? 'T'
                                             : 'S',
            .SipTar = Gun.Tarih};
        // Goods that leave on the 10th and travel 3 days arrive on the 13th. A work order has no
        // journey.
        proposal.TesTar = proposal.Tarih.addDays(supplier.SipIsEmri ? 0 : supplier.Yukleme.NakliyeSuresi);
        proposal.HaberTar = suppliers.HaberTarihi(stock, supplier, proposal.Tarih, quantity);
        proposal.YukleGec = proposal.Tarih < settings.BasTar;
        proposal.HaberGec = proposal.HaberTar < settings.BasTar;
        for (const TTepe& top : Split(supplier, Detaylar, ownOnly, quantity)) {
            proposal.Tepe = top.line;
            proposal.TepeSipKont = top.orderLine;
            proposal.SipMik = top.quantity;
            if (isAskedAgain)
                Add(proposal, firstOfDay);
            else
                proposals.push_back(proposal);
        }
    }
}

// By what each plan line has of the day's receipts. Suppliers with a capacity get whole pieces for each of them.
std::vector<TOneriler::TTepe> TOneriler::Split(
    const TStokCari& supplier, std::span<const TDetail> of, bool ownOnly, double quantity) const
{
    const TAyarlar& settings = input.Ayarlar;
    if (!(supplier.SipIsEmri ? settings.IsemMamul : settings.SatMusSip))
        return {{-1, 0, quantity}};
    const bool byLine = supplier.SipIsEmri ? settings.SipSatir : settings.SatMusSipSatir;

    std::vector<TTepe> tops;
    std::unordered_map<int, size_t> places;  // of the plan lines; there can be thousands
    double sum = 0;
    for (const TDetail& detail : of) {
        // With ownOnly the quantity was already cut down to the stock's own share, so details of
        // other products must not take part in dividing it.
        if (!VarMi(detail.IsEmMik) || (ownOnly && detail.Ham != detail.Mam))
            continue;
        const int line = planLines.Tepe(detail.Tepe, byLine);
        const auto [place, isNew] = places.try_emplace(line, tops.size());
        if (isNew)
            tops.push_back({line, byLine ? input.Plan[size_t(line)].SipKont : 0, 0});
        tops[place->second].quantity += detail.IsEmMik;
        sum += detail.IsEmMik;
    }
    // No detail fits, so the whole quantity is proposed without a plan line instead of being lost.
    if (tops.empty())
        return {{-1, 0, quantity}};
    double left = quantity;
    for (TTepe& top : tops) {
        const double share = top.quantity / sum * quantity;
        // The last line takes what is left, so the parts add up to the quantity: 10 for needs of
        // 1, 1 and 2 in whole pieces gives 2, 2 and 6. The minimum keeps rounding from handing out
        // too much: 3 for five equal lines gives 1, 1, 1, 0 and 0, where the last would otherwise
        // get -1.
        top.quantity =
            &top == &tops.back() ? left : std::min(left, settings.KapasiteyeGoreSatici ? std::nearbyint(share) : share);
        left -= top.quantity;
    }
    std::erase_if(tops, [&](const TTepe& top) { return !VarMi(top.quantity, quantity); });
    return tops;
}

// To what is proposed to the same supplier already.
void TOneriler::Add(const TMrpSip& proposal, size_t firstOfDay)
{
    for (size_t i = firstOfDay; i < proposals.size(); i++) {
        TMrpSip& known = proposals[i];
        // The stock needs no comparison, as one call has only one.
        if (known.Satici_Kodu == proposal.Satici_Kodu && known.Sip_Isemri == proposal.Sip_Isemri
            && known.Tarih == proposal.Tarih && known.Tepe == proposal.Tepe) {
            known.SipMik += proposal.SipMik;
            return;
        }
    }
    proposals.push_back(proposal);
}

}  // namespace mrp
