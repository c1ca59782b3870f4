// Fees of the wholesale produce market.
#include "module/core/format/numbers.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"

// A fee without a rate keeps the amount that was typed. Transport is shown, but neither counted nor reset.
void TGnlFat::HalEkMalOlustur(bool Sifirla)
{
    TGnlFatHalEk& f = FatHalEkBilgiler;
    struct Fee {
        double &rate, &vatRate, &amount, &vat;
        bool counts = true;
    };
    const Fee fees[] = {{f.HKSKOMISYONORAN, f.HKSKOMISYONKDVORAN, f.HKSKOMISYONTUTAR, f.HKSKOMISYONKDVTUTAR},
        {f.HKSNAVLUNORAN, f.HKSNAVLUNKDVORAN, f.HKSNAVLUNTUTAR, f.HKSNAVLUNKDVTUTAR},
        {f.HKSHAMMALIYEORAN, f.HKSHAMMALIYEKDVORAN, f.HKSHAMMALIYETUTAR, f.HKSHAMMALIYEKDVTUTAR},
        {f.HKSGELIRVERGORAN, f.HKSGELIRVERKDVORAN, f.HKSGELIRVERTUTAR, f.HKSGELIRVERKDVTUTAR},
        {f.HKSBAGTEVGORAN, f.HKSBAGTEVKDVORAN, f.HKSBAGTEVTUTAR, f.HKSBAGTEVKDVTUTAR},
        {f.HKSRUSUMORAN, f.HKSRUSUMKDVORAN, f.HKSRUSUMTUTAR, f.HKSRUSUMKDVTUTAR},
        {f.HKSTICBORSASI, f.HKSTICBORSASIKDVORAN, f.HKSTICBORSASITUTAR, f.HKSTICBORSASIKDVTUTAR},
        {f.HKSMILLISAVUNMAFON, f.HKSMILLISAVUNMAFONKDVORAN, f.HKSMILLISAVUNMAFONTUTAR, f.HKSMILLISAVUNMAFONKDVTUTAR},
        {f.HKSNAKLIYE, f.HKSNAKLIYEKDVORAN, f.HKSNAKLIYETUTAR, f.HKSNAKLIYEKDVTUTAR, false},
        {f.HKSDIGERFON, f.HKSDIGERKDVORAN, f.HKSDIGERTUTAR, f.HKSDIGERKDVTUTAR}};
    const bool reset = Sifirla || Ust.HalFaturasi == THalFatTip::ftSatici;
    const int decimals = NDSVal[ndstTutar];
    long double amounts = 0, vats = 0;
    for (const Fee& fee : fees) {
        if (reset && fee.counts)
            fee.rate = fee.vatRate = fee.amount = fee.vat = 0;
        else if (!reset && fee.rate != 0) {
            fee.amount = RoundToDecimals((long double)Ust.BrutTutar * fee.rate / 100, decimals);  // as each is printed
            fee.vat = RoundToDecimals((long double)fee.amount * fee.vatRate / 100, decimals);
        }
        if (fee.counts) {
            amounts += fee.amount;
            vats += fee.vat;
        }
    }
    f.MasrafToplamTutar = double(amounts);
    f.MasrafToplamKDVTutar = double(vats);
    if (!reset)
        Ust.Fat_AltM[3] = double(-(amounts + vats));
}
