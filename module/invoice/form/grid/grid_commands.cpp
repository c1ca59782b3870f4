// The choice between the two views of the lines, and the menu of the grid.
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/stock/dialogs/stock_restriction.h"
#include "module/ui/framework/neighbours.h"

static void ChangeLineView(TMenuContext& d)
{
    if (!d.form.CloseQuery())
        return;
    TLineGrid::SaveLineViewChoice(d.form, !d.form.IsLineGridActive());
    d.form.FormReFresh(nullptr);
}

static void ListRestrictedStocks(TMenuContext& d)
{
    if (const QString stocks = AskStockRestriction(); !stocks.isEmpty())
        d.form.Grid->AddStockRows("STOK_KODU In (" + stocks + ')');
}

static bool HasGridStock(TMenuContext& d) { return !d.form.Grid->Stock().isEmpty(); }

static const TFormActions lineViewActions{{"GridGrnmDeitir1", ChangeLineView}};

// clang-format off
static const TFormCommands gridCommands{TMenuOf::Grid, {
    {.name = "KalemKopyala1", .text = "Kalem Kopyala", .shown = WHEN(d.form.Grid),
        .enabled = WHEN(d.line ? d.form.Menus->Offered("KalemKopyala") : HasGridStock(d) && d.LinesOpen()),
        .action = [](TMenuContext& d) { d.form.Grid->CopyRow(); }},
    {.name = "StokKartzleme2", .text = "Stok Kartı İzleme", .shown = WHEN(d.form.Grid && HasCardWindow("ShowStokKart")),
        .enabled = HasGridStock, .action = [](TMenuContext& d) { ShowStokKart(d.form.Grid->Stock()); }},
    {.name = "CariKartzleme2", .text = "Cari Kartı İzleme", .shown = WHEN(d.form.Grid && ShowsCustomerCard(d)),
        .action = ShowCustomerCard},
    {.name = "StokHareketzleme1", .text = "Stok Hareket İzleme", .shown = WHEN(d.form.Grid && HasMovementsWindow(d)),
        .enabled = HasGridStock,
        .action = [](TMenuContext& d) { ShowStokHareket(d.form.Grid->Stock(), d.header.Cari.Kod); }},
    {.name = "SatcStoklarGelimi1", .text = "Sa&tıcı Stokları (Gelişmiş) ", .shown = WHEN(d.form.Grid && d.LinesOpen()),
        .action = ListRestrictedStocks},
    {.name = "okluKalemEkran1", .text = "Çoklu &Kalem Ekranı", .shown = WHEN(d.form.Grid && d.LinesOpen()),
        .action = [](TMenuContext& d) { d.form.Menus->Run("tbFullSearch"); }},
    {.name = "CokluStokGiris1", .text = "Çoklu Kalem Girişi",
        .shown = WHEN(d.form.Grid && d.form.Menus->Offered("CokluStokGiris")),
        .action = [](TMenuContext& d) { d.form.Menus->Run("CokluStokGiris"); }},
}};
// clang-format on
