#include "module/invoice/document/totals/typed_vat.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"

double VatOfRates(const TGnlFat& document)
{
    long double sum = 0;
    for (const TKdvDetay& vat : document.Ust.KDVDetay.items)
        sum += vat.Tutar;
    return document.TutarYuvarla(double(sum));
}

bool IsMoreThanRounding(const TGnlFat& document, long double difference)
{
    const TUstBilgiler& u = document.Ust;
    const long double rate = u.DovizBrutToplam > 0 ? u.BrutTutar / u.DovizBrutToplam : 1,
                      ofLine = 0.01L * std::max(rate, 1.0L);
    return std::fabs(difference) > ofLine * document.FGnlKalemler.KalemAdedi() + 0.0001L;
}
