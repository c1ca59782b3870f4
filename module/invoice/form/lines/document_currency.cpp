// Rates of another day for the lines of the document.
#include "module/conditions/customer_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"

// What the foreign-trade program has recorded for the way of the goods, in their currency.
static double SumImportExtraCosts(TXQuery& q, const TUstBilgiler& waybill)
{
    q.RecSQL(Sql("Select Sum(DOVTUT) From TBLITHEKMALIYET Where FATIRS_NO = %1 And CARI_KOD = %2 And DOSYANO = %3"
                 " And FTIRSIP = %4",
        QString(waybill.FatIrs_No), QString(waybill.Cari.Kod), QString(waybill.Exportrefno),
        AltFatKod[waybill.FtIrSip]));
    return q.Fields(0).AsFloat();
}

void TGnlFatFrm::UpdateExchangeRates(bool all)
{
    const std::optional<QDateTime> day = ParseDate(DovBTar->Text());
    if (!day)
        return;
    Edit->LoadLines();
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    TUstBilgiler& header = GnlFat->Ust;
    const auto follows = [&](const TGnlKalem& line) {  // what comes back keeps the rate of its sale
        return GoesByRate(*GnlFat, line) && !ReturnsGoodsOfInvoice(*GnlFat, line)
            && (all
                || !(IsAgreedElsewhere(*GnlFat, line)
                    || HasTypedRate(*GnlFat, line, Rate->On(RateDayOf(header), line.STra_DOVTIP))));
    };
    std::vector<TGnlKalem*> following;
    std::map<int, double> rates;  // by currency
    for (const TGnlKalemPtr& line : lines)
        if (follows(*line)) {
            following.push_back(line.get());
            for (const int currency : {line->STra_DOVTIP, SaidPrice(*GnlFat, *line).currency})
                if (currency && !rates.contains(currency))
                    rates[currency] = Rate->On(*day, currency);
        }
    if (rates.empty())
        return;
    const bool imported = FDisTicBelgesi && AltFat == afAIrs && (header.Tipi == ftIhracat || header.Tipi == ftYurtDisi);
    const bool wanted = ShowMessageDialog(Msg(2061, "Update the prices in foreign currency"), mkYesNo) == mrYes
        && (!imported || ShowMessageDialog(Msg(5727, "The prices and extra costs of the import"), mkYesNo) == mrYes);
    const bool known = std::ranges::all_of(rates, [](const auto& rate) { return rate.second > 0; });
    if (wanted && !known)
        Report(Msg(22005, "There is no exchange rate for that day:"));
    if (!wanted || !known)
        return Put(DovBTar, RateDayOf(header));  // prices that stay keep their day
    Edit->Change([&] {
        TCustomerTerms given(*GnlFat, header);
        header.DovBazTar = *day;
        const int currency = lines.front()->STra_DOVTIP;
        if (imported && currency && GetCachedParamQuery(PRM_DISTICARET_ITH)->IsOn("EKMALGUNCELLE"))
            header.Fat_AltM[1] = GnlFat->TutarYuvarla(SumImportExtraCosts(*Query2, header) * rates[currency]);
        for (TGnlKalem* line : following)
            GiveRates(*GnlFat, *line, line->STra_DOVTIP, [&](int of) { return rates[of]; });
        given.FollowPrices();
        return true;
    });
}
