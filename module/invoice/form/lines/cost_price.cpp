// The cost price that a line starts with: transfers, warehouse slips, requests and offers.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

// A price that was there stays where no cost is known.
void TGnlFatFrm::FillLineCostPrice()
{
    const QChar way = GnlPrm->MALIYET_TIPI;
    const bool offer = AltFat >= afAlTalep && AltFat <= afSatTeklif;
    if (way <= ' ' || way == 'U'
        || !(offer || (AltFat >= afDepo && AltFat <= afLokalDepo) || AltFat == afAmbarG || AltFat == afAmbarC)
        || ReadSettingBool("FATURA", "BRMALFIYGETIRME") || !PriceUpdateAllowed(false))
        return;
    const TEditedRow row{*KalemQ};
    TGnlKalem& line = FGnlKalem;
    const bool listed = NeededSession().Company().FiatSistemi == 'E', foreignCost = way == 'P' || way == 'Q';
    const int currency = foreignCost || (listed && way >= 'G' && way <= 'O') ? row.Integer("STHAR_DOVTIP") : 0;
    if (foreignCost && !currency)  // of a price in another currency nothing follows for one in lira
        return;
    double price = GetStokPhBakiye(
        {.Fat = *GnlFat, .Kalem = line, .Miktar = row.Number("STHAR_GCMIK"), .DovTip = currency});
    if (price != 0 && currency)
        row.Set("STHAR_DOVFIAT", price);
    else if (price != 0) {
        row.Set("STHAR_BF", offer && listed ? OfFirstUnit(line, price) : price);
    }
}
