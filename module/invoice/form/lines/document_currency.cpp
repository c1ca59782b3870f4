// Rates of another day for the lines of the document.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/vat_in_price.h"

TListPrice ListedPrice(TListPrices& prices, const TGnlKalem& line, int list, const QDateTime& day)
{
    const TListPrice price =
        NeededSession().Company().FiatSistemi == 'E' ? prices.InLists(line, list, day, line.STra_DOVTIP) : TListPrice();
    return price ? price : prices.OnCard(line, list, day);
}

double ForeignFor(const TGnlFat& document, double lira, double rate)
{
    return RoundToDecimals(lira / rate, document.NDSVal[ndstDovFiyat]);
}

static double AskedOf(const TGnlKalem& line, const TListPrice& listed)
{
    return listed.price * (1 + (line.STra_KDV == 0 ? VatInPrice(line) : 0) / 100);
}

bool CostsAsListed(const TGnlFat& document, const TGnlKalem& line, const TListPrice& listed)
{
    const double asked = AskedOf(line, listed);
    if (!line.STra_DOVTIP || (listed.currency && listed.currency != line.STra_DOVTIP) || line.STra_DOVFIAT == 0)
        return document.FiyatYuvarla(line.STra_BF) == document.FiyatYuvarla(asked);
    return listed.currency ? document.FiyatYuvarla(line.STra_DOVFIAT) == document.FiyatYuvarla(asked)
                           : line.STra_BF != 0
            && ForeignFor(document, asked, line.STra_BF / line.STra_DOVFIAT)
                == ForeignFor(document, line.STra_DOVFIAT, 1);
}

TCustomerPrices::TAsked::TAsked(TGnlFatFrm& form)
    : header(form.GnlFat->Ust), prm(*form.GnlPrm), list(form.PriceListNumber(0, 0, true)),
      prices(prm, PriceSide(header), header.Cari, StocksOf(form.GnlFat->FGnlKalemler))
{}

// What is bought costs what was paid last, unless a list has it.
TListPrice TCustomerPrices::TAsked::Of(const TGnlKalem& line)
{
    const bool onCard = PriceSide(header) == 'S' || prm.ALIS_FIATI == 'E';
    if (onCard)
        return prices.ListPriceOf(line, list, PriceDate(header));
    return NeededSession().Company().FiatSistemi == 'E' ? prices.InLists(line, list, PriceDate(header)) : TListPrice();
}

TCustomerPrices::TCustomerPrices(TGnlFatFrm& form) : form(form)
{
    if (OriginOf(*form.GnlFat) == Origin::ByHand && !form.ConditionsApply())  // other documents have agreed on theirs
        before.emplace(form);
}

void TCustomerPrices::Follow()
{
    if (!before || form.ConditionsApply())
        return;
    const TGnlFat& document = *form.GnlFat;
    const QDateTime day = IsZeroDate(document.Ust.DovBazTar) ? document.Ust.Tarih : document.Ust.DovBazTar;
    TAsked now(form);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        const TListPrice was = before->Of(*line);
        TListPrice price = now.Of(*line);
        if (!was || !price || (price.price == was.price && price.currency == was.currency) || line->Koli_Inc != 0
            || !line->KalemDetay.IadeFaturaNo.isEmpty() || !CostsAsListed(document, *line, was))
            continue;
        price.price = AskedOf(*line, price);
        const int own = line->STra_DOVTIP;
        if (!price.currency && own && KeepsCurrency(document.Ust.Cari))
            if (const double rate = form.RateOn(day, own); rate > 0)
                price = {ForeignFor(document, price.price, rate), own};
        if (const double rate = price.currency ? form.RateOn(day, price.currency) : 1; rate > 0)
            GivePrice(*line, price, rate);
    }
}

TLiraPrices::TLiraPrices(TGnlFatFrm& form, const TUstBilgiler& priced) : document(*form.GnlFat), day(PriceDate(priced))
{
    if (!KeepsCurrency(priced.Cari) || OriginOf(document) != Origin::ByHand)  // other documents have agreed on dollars
        return;
    list = form.PriceListNumber(form.ConditionsApply() ? form.Kosul->FKosulGenel.ListeFiyat : 0, 0, true);
    prices.emplace(*form.GnlPrm, PriceSide(priced), priced.Cari, StocksOf(document.FGnlKalemler));
}

std::optional<double> TLiraPrices::Of(const TGnlKalem& line)
{
    if (!prices || !line.STra_DOVTIP || !line.KalemDetay.IadeFaturaNo.isEmpty())
        return {};
    const TListPrice listed = ListedPrice(*prices, line, list, day);
    if (!listed || listed.currency || !CostsAsListed(document, line, listed))
        return {};
    return AskedOf(line, listed);
}

double TLiraPrices::ForeignAt(const TGnlKalem& line, double rate)
{
    const std::optional<double> lira = Of(line);
    return lira ? ForeignFor(document, *lira, rate) : line.STra_DOVFIAT;
}

// What the foreign-trade program has recorded for the way of the goods, in their currency.
static double SumImportExtraCosts(TXQuery& q, const TUstBilgiler& waybill)
{
    q.RecSQL(Sql("Select Sum(DOVTUT) From TBLITHEKMALIYET Where FATIRS_NO = %1 And CARI_KOD = %2 And DOSYANO = %3"
                 " And FTIRSIP = %4",
        QString(waybill.FatIrs_No), QString(waybill.Cari.Kod), QString(waybill.Exportrefno),
        AltFatKod[waybill.FtIrSip]));
    return q.Fields(0).AsFloat();
}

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
    TUstBilgiler& header = GnlFat->Ust;
    const bool imported = FDisTicBelgesi && AltFat == afAIrs && (header.Tipi == ftIhracat || header.Tipi == ftYurtDisi);
    if (imported && ShowMessageDialog(Msg(5727, "The prices and extra costs of the import"), mkYesNo) != mrYes)
        return;
    if (std::ranges::any_of(rates, [](const auto& rate) { return rate.second <= 0; }))
        return Report(Msg(22005, "There is no exchange rate for that day:"));
    TLiraPrices listed(*this, header);
    Edit->Change([&] {
        header.DovBazTar = *day;
        const int currency = lines.front()->STra_DOVTIP;
        if (imported && currency && GetCachedParamQuery(PRM_DISTICARET_ITH)->IsOn("EKMALGUNCELLE"))
            header.Fat_AltM[1] = GnlFat->TutarYuvarla(SumImportExtraCosts(*Query2, header) * rates[currency]);
        for (const TGnlKalemPtr& line : lines) {
            if (!line->STra_DOVTIP)
                continue;
            const double rate = rates[line->STra_DOVTIP];
            line->STra_DOVFIAT = listed.ForeignAt(*line, rate);
            line->STra_BF = line->Yed_Bf = GnlFat->FiyatYuvarla(ForeignPriceOf(*GnlFat, *line) * rate);
            if (line->Kul_Mik != 0 && IsGumusTevkifatDovizliOzelFiyat())
                line->Stra_OTVFiyat = line->KalemDetay.DovOtvFiyat * rate;
        }
        return true;
    });
}
