/*
 * Works out the expenses of a produce market invoice from its gross amount and writes their sum,
 * as a deduction, to Ust.Fat_AltM[3]. MarketFees hands out references into the extension record,
 * so whatever is assigned to a fee lands in the record itself. HalEkMalOlustur first clears or
 * calculates the fees, and SumMarketFees then adds up what they hold.
 */
#include "module/invoice/posting/journal/market_fees.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"

void TMarketFee::ApplyRates(double gross, int decimals) const
{
    amount = RoundToDecimals((long double)gross * rate / 100, decimals);
    // Taken from the amount after its rounding, so the two figures agree: with two decimals,
    // 1000.55 at 8 per cent gives 80.04, and 20 per cent of that gives 16.01.
    vat = RoundToDecimals((long double)amount * vatRate / 100, decimals);
}

std::vector<TMarketFee> MarketFees(TGnlFatHalEk& f)
{
    // The record must outlive the list. Each entry is ordered rate, VAT rate, amount, VAT; all are
    // doubles, so a swap would compile unnoticed.
    return {{"Komisyon", f.HKSKOMISYONORAN, f.HKSKOMISYONKDVORAN, f.HKSKOMISYONTUTAR, f.HKSKOMISYONKDVTUTAR},
        {"Navlun", f.HKSNAVLUNORAN, f.HKSNAVLUNKDVORAN, f.HKSNAVLUNTUTAR, f.HKSNAVLUNKDVTUTAR},
        {"Hammaliye", f.HKSHAMMALIYEORAN, f.HKSHAMMALIYEKDVORAN, f.HKSHAMMALIYETUTAR, f.HKSHAMMALIYEKDVTUTAR},
        {"Gelir Vergisi Tevkifatı", f.HKSGELIRVERGORAN, f.HKSGELIRVERKDVORAN, f.HKSGELIRVERTUTAR,
            f.HKSGELIRVERKDVTUTAR},
        {"Bağkur Tevkifatı", f.HKSBAGTEVGORAN, f.HKSBAGTEVKDVORAN, f.HKSBAGTEVTUTAR, f.HKSBAGTEVKDVTUTAR},
        {"Hal Rüsumu", f.HKSRUSUMORAN, f.HKSRUSUMKDVORAN, f.HKSRUSUMTUTAR, f.HKSRUSUMKDVTUTAR},
        {"Ticaret Borsası", f.HKSTICBORSASI, f.HKSTICBORSASIKDVORAN, f.HKSTICBORSASITUTAR, f.HKSTICBORSASIKDVTUTAR},
        {"Milli Savunma Fonu", f.HKSMILLISAVUNMAFON, f.HKSMILLISAVUNMAFONKDVORAN, f.HKSMILLISAVUNMAFONTUTAR,
            f.HKSMILLISAVUNMAFONKDVTUTAR},
        {"Diğer Masraflar", f.HKSDIGERFON, f.HKSDIGERKDVORAN, f.HKSDIGERTUTAR, f.HKSDIGERKDVTUTAR}};
}

void SumMarketFees(TGnlFatHalEk& record)
{
    long double amounts = 0, vats = 0;
    for (const TMarketFee& fee : MarketFees(record)) {
        amounts += fee.amount;
        vats += fee.vat;
    }
    record.MasrafToplamTutar = double(amounts);
    record.MasrafToplamKDVTutar = double(vats);
}

// A fee without a rate keeps the amount that was typed. Transport is shown, but neither counted nor reset.
void TDocumentLedger::HalEkMalOlustur(bool Sifirla)
{
    TGnlFatHalEk& f = document.FatHalEkBilgiler;
    const bool reset = Sifirla || Ust.HalFaturasi == THalFatTip::ftSatici;
    const int decimals = document.NDSVal[ndstTutar];
    for (const TMarketFee& fee : MarketFees(f))
        if (reset)
            fee.rate = fee.vatRate = fee.amount = fee.vat = 0;
        else if (fee.rate != 0)
            fee.ApplyRates(Ust.BrutTutar, decimals);
    // Has to follow the loop, since it reads the amounts just written there. After a reset it
    // brings both totals to zero.
    SumMarketFees(f);
    if (reset)
        return;
    const TMarketFee transport{"Nakliye", f.HKSNAKLIYE, f.HKSNAKLIYEKDVORAN, f.HKSNAKLIYETUTAR, f.HKSNAKLIYEKDVTUTAR};
    if (transport.rate != 0)
        transport.ApplyRates(Ust.BrutTutar, decimals);
    // Negative because fees reduce the invoice: amounts of 80.04 with VAT of 16.01 give -96.05.
    Ust.Fat_AltM[3] = -RoundToDecimals((long double)f.MasrafToplamTutar + f.MasrafToplamKDVTutar, decimals);
}
