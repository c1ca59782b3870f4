// The cost price that a line starts with: transfers, warehouse slips, requests and offers.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

static const TSpecialParam noCostAsPrice{
    "FATURA", "BRMALFIYGETIRME", 43632, "Slips, transfers and offers do not take the cost of the goods"};

// A price that was there stays where no cost is known.
static void TakeCost(TGnlFatFrm& f, bool ofNewStock)
{
    const QChar way = f.GnlPrm->MALIYET_TIPI;
    const bool offer = f.AltFat >= afAlTalep && f.AltFat <= afSatTeklif;
    if (way <= ' ' || way == 'U'
        || !(offer || (f.AltFat >= afDepo && f.AltFat <= afLokalDepo) || f.AltFat == afAmbarG || f.AltFat == afAmbarC)
        || noCostAsPrice.IsOn() || !f.PriceUpdateAllowed(false))
        return;
    const TEditedRow row{*f.KalemQ};
    TGnlKalem& line = f.FGnlKalem;
    const bool listed = NeededSession().Company().FiatSistemi == 'E', foreignCost = way == 'P' || way == 'Q';
    const int currency = foreignCost || (listed && way >= 'G' && way <= 'O') ? row.Integer("STHAR_DOVTIP") : 0;
    if (foreignCost && !currency)  // of a price in another currency nothing follows for one in lira
        return;
    const auto cost = [&](double quantity) {
        const double price = GetStokPhBakiye({.Fat = *f.GnlFat, .Kalem = line, .Miktar = quantity, .DovTip = currency});
        return price != 0 && !currency && offer && listed ? OfFirstUnit(line, price) : price;
    };
    const char* const column = currency ? "STHAR_DOVFIAT" : "STHAR_BF";
    const double shown = row.Number(column);
    if (!ofNewStock && shown != 0) {  // it stood there before the quantity, and may have been typed
        const bool byLots = way == 'C' || way == 'D';
        const int decimals = f.GnlFat->NDSVal[currency ? ndstDovFiyat : ndstFiyat];
        if (!byLots || RoundToDecimals(cost(f.QuantityAsEntered), decimals) != RoundToDecimals(shown, decimals))
            return;
    }
    if (const double price = cost(row.Number("STHAR_GCMIK")); price != 0)
        row.Set(column, price);
}

void TGnlFatFrm::FillLineCostPrice() { TakeCost(*this, false); }
void TakeCostOfStock(TGnlFatFrm& f) { TakeCost(f, true); }
