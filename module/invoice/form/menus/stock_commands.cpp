// Commands about the stock of a line: its serials, its balances, and finding it.
#include "module/core/session/session.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/lines/line_rules.h"
#include "module/stock/dialogs/serial_pickers.h"
#include "module/stock/dialogs/stock_pickers.h"
#include "module/stock/risky_material.h"

static void GiveOldestSerials(TMenuContext& d)
{
    if (!d.form.LeaveLine() || !d.LineCount())
        return;
    if (!d.form.LinesAreStored() && d.form.HasUnsavedChanges())  // the serials follow the stored quantities
        return d.form.Report(9781);
    const auto give = [&] { FifoSeriOlustur(d.document, *d.form.Query2); };
    if (d.form.LinesAreStored())
        WriteTypedDocument(d.document, give);
    else {
        db::Transaction transaction(Database());
        LockStoredDocument(d.document, d.document.EskiUst);
        give();
        transaction.commit();
    }
    if (int left = 0; !d.document.GoodsChecks.HesapOncesiSeriKontrol(left))
        ShowMessageDialog(
            Msg(2107, "Line without serial numbers") + ':' + d.document.FGnlKalemler.GetKalem(left)->STra_KOD,
            mkNotice);
}

// The window stays open while the user goes on: each stock asks again whether lines may be added.
static void SearchStocks(TMenuContext& d)
{
    d.form.Extras->ShowQuickStockSearch([&form = d.form](const QString& stock) {
        if (form.KalemTS->Showing() && TMenuContext(form).LinesOpen() && form.LeaveLine())
            form.Feed->Add({{stock, 1}});
    });
}

static void ShowWarehouseBalances(TMenuContext& d)
{
    ShowDepoRehberi(d.Stock(), d.line && d.line->STra_KOD == d.Stock() ? d.line->MALADI : d.form.FGnlKalem.MALADI);
}

static const TFormActions stockActions{{"FFOyagreseriolutur1", GiveOldestSerials},
    {"RiskliMalzemeEtiketBasm1", [](TMenuContext& d) { PrintRiskliMalzemeEtiket(d.Stock()); }},
    {"SeriBakIz", [](TMenuContext& d) { ShowSerialBalanceList(d.Stock()); }}};

static const TFormCommands stockCommands{TMenuOf::LineEditor,
    {{.name = "tbFullSearch", .text = "Hızlı Stok Arama", .shown = WHEN(d.LinesOpen()), .action = SearchStocks},
        {.name = "DepoBakiyeleri",
            .text = "Stok Bakiye",
            .enabled = WHEN(!d.Stock().isEmpty()),
            .action = ShowWarehouseBalances}}};
