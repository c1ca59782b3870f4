// Rates of another day for the lines of the document.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/lines/line_list.h"

void TGnlFatFrm::UpdateExchangeRates()
{
    const std::optional<QDateTime> day = ParseDate(DovBTar->Text());
    if (!day)
        return;
    Edit->LoadLines();
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    std::map<int, double> rates;  // by currency
    for (const TGnlKalemPtr& line : lines)
        if (line->STra_DOVTIP && !rates.contains(line->STra_DOVTIP))
            rates[line->STra_DOVTIP] = RateOn(*day, line->STra_DOVTIP);
    if (rates.empty() || ShowMessageDialog(Msg(2061, "Update the prices in foreign currency"), mkYesNo) != mrYes)
        return;
    if (std::ranges::any_of(rates, [](const auto& rate) { return rate.second <= 0; }))
        return Report(Msg(22005, "There is no exchange rate for that day:"));
    Edit->Change([&] {
        GnlFat->Ust.DovBazTar = *day;
        for (const TGnlKalemPtr& line : lines) {
            if (!line->STra_DOVTIP)
                continue;
            const double rate = rates[line->STra_DOVTIP];
            line->STra_BF = line->Yed_Bf = GnlFat->FiyatYuvarla(line->STra_DOVFIAT * rate);
            if (line->Kul_Mik != 0 && IsGumusTevkifatDovizliOzelFiyat())
                line->Stra_OTVFiyat = line->KalemDetay.DovOtvFiyat * rate;
        }
        return true;
    });
}
