/*
 * Changes lines in memory after their document has been read, and writes nothing to the database
 * itself. One function turns a billed quantity and its prices into a unit that the card knows, and
 * tells by its result whether it did. The other goes through a whole stored transfer: it reads the
 * lists for all stocks first, prices line by line, flags what it changed and rebuilds the totals
 * last. A line for which no unit or no usable price is found stays as it was.
 */
#include "module/invoice/lines/priced_when_opened.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/exchange_rates.h"
#include "module/edoc/rules/codes/stock_units.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/as_sent.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"

bool CountAsBilled(const TGnlFat& purchase, TGnlKalem& line)
{
    if (!WaitsForUnit(purchase, line))
        return false;
    const TStatedUnit unit = StatedUnit(line, line.KalemDetay.UnknownUnit(), TUnitCodeList());
    if (!unit.Number)
        return false;
    // Goods that are held back stand in Stra_Exportmik, so both quantities have to change to the
    // same unit.
    for (double* quantity : {&line.STra_GCMIK, &line.Stra_Exportmik})
        *quantity = unit.Quantity(*quantity);
    // The prices go the opposite way to the quantity, so that the amount of the line stays.
    if (IsInvoice(purchase.FAltFat) || line.KalemDetay.GelenFiyat != 0)  // else a piece costs what its card says
        for (double* price : {&line.STra_BF, &line.Yed_Bf, &line.STra_NF, &line.STra_DOVFIAT})
            *price = unit.Price(*price);
    CountSentGoods(line.KalemDetay, unit.Pieces);
    if (purchase.Prm.FARKLI_BIRIMDEN_GIRI == 'E')
        line.Olcubr = uint8_t(unit.Number);
    // Comes last because StatedUnit needs the unknown unit. Moving it keeps what the supplier
    // wrote and leaves nothing to convert again.
    line.KalemDetay.GelenBirim = std::exchange(line.KalemDetay.UnknownUnit(), {});
    return true;
}

static const TSpecialParam transferListPrices{
    "FATURA", "TRANSFERLISTEFIYATI", 43623, "Transfers show list prices on their lines when they are opened."};

void RepriceTransfer(TGnlFat& fat)
{
    const TUstBilgiler& u = fat.Ust;
    if (!IsTransfer(u.FtIrSip) || !IsStored(fat) || u.Kod2 == 'K' || NeededSession().Company().FiatSistemi != 'E'
        || !transferListPrices.IsOn())
        return;
    const auto question = [&](const QString& group) {
        return TFiyatSorgusu{.CariKodu = u.Cari.Kod,
            .Tarih = u.Tarih,
            .FiyatNo = u.Cari.LISTE_FIATI,
            .FiyatGrubu = group,
            .FiyatGrubuKullan = true,
            .SubeKodu = fat.FSube_Kodu};
    };
    const TFiyatSorgusu asked = question(u.Cari.FIYATGRUBU);
    const QStringList stocks = StocksOf(fat.FGnlKalemler);
    // Two reads serve the whole document: prices of the customer's group, and those without a
    // group to fall back on.
    const QHash<QString, TStokFiyati> ofGroup = GetStockPrices(asked, stocks),
                                      ofAll = GetStockPrices(question({}), stocks);
    std::vector<const TGnlKalem*> all;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        all.push_back(line.get());
    TFeatureCosts features(all);
    // Rates are fetched once for each currency; 0 is the own one and is worth 1.
    std::map<int, double> rates{{0, 1}};
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        // The choice is made stock by stock: a group price of 0 counts as none.
        TListPrice price = PriceForLine(
            *line, (ofGroup.value(line->STra_KOD).Fiyat != 0 ? ofGroup : ofAll).value(line->STra_KOD));
        if (price)
            price = features.In(price, *line, asked);
        if (price && !rates.contains(price.currency))
            rates[price.currency] = GetKurFromQuery(price.currency, KurCariKoduGetir(u), u.Tarih);
        // The price is tested first, so no currency of an empty one is looked up.
        if (!price || rates[price.currency] <= 0)  // no list names it, or nobody knows what that is worth
            continue;
        GivePrice(*line, price, rates[price.currency], fat.Prm.DOVIZ_TAKIP == 'E');
        line->KalemFlag += kfGuncelle;
    }
    fat.ToplamOlustur();
}
