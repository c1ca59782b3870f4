/*
 * Decides whether a dispatch or loading line may hold a quantity or be deleted, and cuts
 * quantities down to a balance. The checks return a code, which KontrolHataEkle turns into a
 * warning. The cuts return a new TQuantity, and CutTo writes one into a line. Comparisons with a
 * limit go through Exceeds.
 */
#include "module/dispatch/rules/quantities.h"
#include "module/core/settings/declared_params.h"
#include "module/core/format/numbers.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/error_list.h"
#include <cmath>

static constexpr int kQuantityDigits = 8;  // as the tables keep them

QString KontrolHataMetni(TKontrolHataTipi Tip)
{
    // Indexed by the enum's value, so the order must follow TKontrolHataTipi.
    static const char* const texts[] = {"", "Sipariş miktarı aşıldı.", "Sevk miktarı daha önce yüklenen miktardan az.",
        "Sevk emrinin miktarı aşıldı.", "Yükleme emri oluşturulmuş.", "Yükleme emrinin faturası oluşturulmuş.",
        "Fazla teslimat oranı aşıldı."};
    return texts[Tip];
}

void KontrolHataEkle(THataForm& HataForm, TKontrolHataTipi Tip)
{
    HataForm.Ekle(false, 0, 0, THataTip::htIkaz, KontrolHataMetni(Tip));
}

// In doubles 0.1 + 0.2 passes 0.3 by a tiny remainder; rounding the difference makes it 0, and
// reaching the limit exactly is allowed.
bool Exceeds(long double quantity, long double limit) { return RoundToDecimals(quantity - limit, kQuantityDigits) > 0; }

static const TSpecialParam dispatchQuantityFree{
    "SEVKYUKLEME", "MIKTAR_KONTROL_ETME", 44331, "Dispatches and loadings may pass the quantities of the order."};

TKontrolHataTipi SevkYukMiktarKontrol(TSevkTip Tip, double Miktar, const TLineFacts& facts)
{
    if (dispatchQuantityFree.IsOn())
        return khtBasarili;
    // The others must not include this line, as its quantity is added here. With 100 ordered, 60
    // elsewhere and a rate of 5, 45 reaches 105 and passes; 46 does not.
    if (Exceeds(facts.others + Miktar, facts.source * (100.0L + facts.rate) / 100)) {
        if (facts.rate > 0)
            return khtFazlaTeslimatOraniAsildi;
        return Tip == stSevk ? khtSiparisMiktariAsildi : khtSevkMiktariAsildi;
    }
    if (facts.invoiced)
        return khtFaturasiKesildi;
    return Exceeds(facts.loaded, Miktar) ? khtYuklemeMiktariFazla : khtBasarili;
}

TKontrolHataTipi SevkYukSilmeKontrol(const TLineFacts& facts)
{
    if (dispatchQuantityFree.IsOn())
        return khtBasarili;
    if (facts.hasLoadings)
        return khtYuklemeEmriOlusturulmus;
    return facts.invoiced ? khtFaturasiKesildi : khtBasarili;
}

// Wanted 10 with 2 free, balance 9: the free 2 go and 8 remain, though 9 would fit.
TQuantity CutToBalance(TQuantity wanted, double balance)
{
    if (!Exceeds(wanted.all, balance))
        return wanted;
    return {.all = std::max(std::min(wanted.all - wanted.free, balance), 0.0)};
}

TQuantity CutToWholeUnits(TQuantity wanted, double balance, double ratio)
{
    // CutToBalance would drop free goods entirely, so a line of nothing else passes them as paid
    // and gets them back at the end.
    const bool onlyFree = wanted.all == wanted.free;
    const TQuantity cut = CutToBalance({wanted.all, onlyFree ? 0 : wanted.free}, balance);
    double whole = cut.all;
    // At 1/12, 30 pieces are 2.5 units, cut to 2, which is 24. The 6 lost come off the free goods
    // first: 8 become 2. The inner rounding keeps a product just below a whole number from losing
    // a unit.
    if (ratio > 0 && whole == std::floor(whole))
        whole = RoundToDecimals(std::floor(RoundToDecimals(whole * ratio, kQuantityDigits)) / ratio, kQuantityDigits);
    return {whole, onlyFree ? whole : std::max(cut.free - (cut.all - whole), 0.0)};
}

void CutTo(TQuantity left, TSevkTra& line)
{
    // Needs the old MIKTAR, so it comes before the assignment: 10 cut to 8 turns a second quantity
    // of 5 into 4.
    if (line.MIKTAR > 0 && left.all != line.MIKTAR)
        line.F_YEDEK1 = RoundToDecimals(line.F_YEDEK1 * left.all / line.MIKTAR, kQuantityDigits);
    line.MIKTAR = left.all;
    line.MALFISK = left.free;
}

// Unlike CutToBalance this fills the balance: 10 with 2 free against 9 gives 9 with 2 free. Free
// goods larger than the balance become 0.
TQuantity AllocateFrom(TQuantity wanted, double balance)
{
    if (balance <= 0)
        return {};
    if (!Exceeds(wanted.all, balance))
        return wanted;
    return {balance, wanted.free > balance ? 0 : wanted.free};
}
