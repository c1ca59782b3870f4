/*
 * Adds up the base, VAT and uncounted VAT of a document by rate and returns them as compact JSON.
 * Base and VAT come from the header's VAT details, while the lines add zero-rated bases and the
 * part of limited expenses that may not be deducted.
 */
#include "module/invoice/posting/save/vat_by_rate.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/journal/nondeductible.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

QString VatByRate(const TGnlFat& document, const TKalemListesi& calculated)
{
    struct TOfRate {
        long double base = 0, vat = 0, unclaimed = 0;
    };
    // Rate 0 is there from the start, so the search for the largest VAT below finds an entry even
    // when the header has no details.
    std::map<double, TOfRate> rates{{0, {}}};
    const TUstBilgiler& u = document.Ust;
    const bool typed = u.TevkifatIade == 1, partOfCost = VatIsCost(document);
    long double typedOver = partOfCost ? 0 : u.KDV;
    for (const TKdvDetay& vat : u.KDVDetay.items) {
        TOfRate& sum = rates[partOfCost || (typed && vat.Oran == 99) ? 0 : vat.Oran];
        // VAT that is a cost moves into the base of rate 0: 100 with 20 VAT gives a base of 120
        // and no VAT.
        sum.base += vat.Matrah + (partOfCost ? vat.Tutar : 0);
        sum.vat += partOfCost ? 0 : vat.Tutar;
        typedOver -= partOfCost ? 0 : vat.Tutar;
    }
    // What the header's VAT has beyond its details goes to the rate with the most VAT. A header of
    // 399 with details of 398.99 adds 0.01 there, so the entries add up to the header.
    std::ranges::max_element(rates, {}, [](const auto& rate) { return rate.second.vat; })->second.vat += typedOver;
    for (const TGnlKalemPtr& line : calculated) {
        if (line->KoliStok && IsGeneralParamOn())  // its price stands on the goods in it
            continue;
        const double quantity = line->STra_HTUR == 'E' ? 1 : document.FGnlKalemler.HesMik(*line);
        if (line->STra_KDV == 0 && !typed)
            rates[0].base += (long double)line->STra_NF * quantity;
        else if (IsLimitedExpense(document, *line) && !partOfCost)
            rates[line->STra_KDV].unclaimed += line->SatirKdvTutari
                - DeductibleVat(ExpenseLimitsOf(document, *line), *line, line->SatirKdvTutari, quantity);
    }

    QJsonArray list;
    for (const auto& [rate, sum] : rates) {
        QJsonObject entry{{"oran", rate}};
        const auto put = [&](const char* name, long double amount) {
            if (const double rounded = document.TutarYuvarla(double(amount)); rounded != 0)
                entry[name] = rounded;
        };
        put("matrah", sum.base);
        put("kdv", sum.vat);
        put("haric", IsIhracKayitli(document) ? sum.vat : sum.unclaimed);
        // The rate itself is one member, so an entry without a nonzero amount is left out.
        if (entry.size() > 1)
            list += entry;
    }
    return list.isEmpty() ? QString() : QString::fromUtf8(QJsonDocument(list).toJson(QJsonDocument::Compact));
}
