// The menu and the tool bar of a result.
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/switches.h"
#include "module/ui/reports/book/page_setup.h"
#include "module/ui/reports/book/sheet_menus.h"
#include "module/ui/reports/result/base_report_form.h"
#include "module/ui/reports/result/saved_results.h"
#include "module/ui/reports/result/user_columns.h"
#include "platform/system/suite_libraries.h"

static constexpr TProgramNo ReportSaveOptionsProgram{14, 75};

using TChartOfBook = void(TBasisClass&, IRaporBook&);
static TChartOfBook* ChartFunction() { return GetModuleDLLProc<TChartOfBook>("Grafik", "ShowBookChart"); }
void TBasisRaporForm::PrepareChart() { ChartFunction()(*session, *RaporBook); }

TMenuItem* TBasisRaporForm::Item(const char* name) const { return dynamic_cast<TMenuItem*>(FindComponent(name)); }

void TBasisRaporForm::BuildMenus()
{
    auto& menus = *new TSheetMenus(*this, *RaporBook, *tbRapor);
    TMenuItem& report = menus.Add(*mnRaporMain, "mnRapSec", Msg(-252, "Report options"));
    if (isSerbestReport)
        BuildFreeReportMenu(menus, report);
    else
        BuildResultMenu(menus, report);
    menus.Line(report);
    menus.Tool(
        report, "mnOzelSakla", Msg(-1420, "Keep privately"), "archive-insert", [this] { CallExtension("RaporSakla"); });
    menus.Tool(report, "mnOzelOku", Msg(-1421, "Read a private result"), "archive-extract",
        [this] { CallExtension("RaporOku"); });
    menus.Tool(report, "mnSonucuKaydet", Msg(-6611, "Keep the result"), "view-history", [this] { AskAndSaveResult(); });
    menus.Tool(report, "mnTaslakAyar", Msg(-1422, "Draft print settings"), "configure",
        [this] { CallExtension("TaslakGoster"); });
    menus.Tool(report, "mnEPosta", Msg(-1381, "Send by e-mail"), "mail-message-new",
        [this] { CallExtension("RaporPostala"); });
    menus.Tool(report, "mnPrepGraph", Msg(-2494, "Prepare a chart"), "office-chart-bar", [this] { PrepareChart(); });
    menus.Tool(
        report, "mnCustomColWizard", Msg(27013, "User-defined columns"), "edit-table-insert-column-right", [this] {
            if (customColumns->ShowWizard())
                ShowMessageDialog(Msg(27018, "The columns are written from the next run of this draft on."), mkNotice);
        });
    BuildWebReportMenu(menus, report);
    menus.AddEditMenu(*mnRaporMain);
    if (isSerbestReport) {
        menus.AddFormatMenu(*mnRaporMain);
        menus.AddInsertMenu(*mnRaporMain);
    }
    if (!IsWebStyleDesktop())
        Menu = TRef<TMainMenu>(mnRaporMain.get());
}

void TBasisRaporForm::BuildResultMenu(TSheetMenus& menus, TMenuItem& report)
{
    menus.Tool(report, "mnYaz", Msg(-2367, "Print"), "document-print", [this] { PrintReport(); });
    menus.Tool(report, "mnOnIzle", Msg(-56, "Print preview"), "document-print-preview", [this] { Preview(); });
    menus.Tool(report, "mnSayfaDuzeni", Msg(-103, "Page setup"), "document-properties",
        [this] { ShowPageSetup(*RaporBook, Caption(), ReportUnqId); });
    menus.Add(report, "mnPrinterSettings", Msg(-134, "Printer settings"), [this] { RaporBook->FilePrintSetupDlg(); });
    menus.Line(report);
    menus.Tool(report, "mnKaydet", Msg(-36, "&Save"), "document-save", [this] { SaveAs(); });
    menus.Tool(report, "mnSendToExcel", Msg(-5961, "Send to Excel"), "table", [this] { SendToExcel(); });
    menus.Add(report, "mnSaklaSec", Msg(27014, "Report save options"), ShowReportSaveOptions);
    menus.Line(report);
    menus.Tool(report, "mnBul", Msg(-343, "Find"), "edit-find", [this] { RaporBook->FindDlg(); });
    menus.Tool(report, "mnDegistir", Msg(-345, "Replace"), "edit-find-replace", [this] { RaporBook->ReplaceDlg(); });
    menus.Tool(
        report, "mnHucreBic", Msg(-1289, "Format cells"), "format-text-bold", [this] { RaporBook->FormatCellsDlg(); });
    menus.AddViewItems(report, "mnYakin", "mnDondur");
}

void TBasisRaporForm::BuildFreeReportMenu(TSheetMenus& menus, TMenuItem& report)
{
    menus.Tool(report, "mnYaz", Msg(-2367, "Print"), "document-print", [this] { PrintReport(); });
    menus.Tool(report, "mnOnIzle", Msg(-56, "Print preview"), "document-print-preview", [this] { Preview(); });
    menus.Add(report, "mnSayfaDuzeni", Msg(-103, "Page setup"),
        [this] { ShowPageSetup(*RaporBook, Caption(), ReportUnqId); });
    menus.Add(report, "mnPrinterSettings", Msg(-134, "Printer settings"), [this] { RaporBook->FilePrintSetupDlg(); });
    menus.Line(report);
    menus.Tool(report, "mnKaydet", Msg(-1929, "Save as"), "document-save-as", [this] { SaveAs(); });
    menus.Tool(report, "mnSendToExcel", Msg(-5961, "Send to Excel"), "table", [this] { SendToExcel(); });
    menus.Add(report, "mnSaklaSec", Msg(27014, "Report save options"), ShowReportSaveOptions);
}

// A command that cannot act is not offered.
void TBasisRaporForm::ShowCommands()
{
    const auto show = [this](const char* name, bool visible, bool enabled = true) {
        if (TMenuItem* item = Item(name)) {
            item->Visible = visible;
            item->Enabled = enabled;
        }
    };
    const bool classic = RaporBook->IsClassic(), desktop = !IsWebStyleDesktop(), mayEdit = RaporBook->AllowCopy;
    const bool extension = HasSuiteLibrary(ReportExtensionLibrary), named = !ReportUnqId.isEmpty() || fromReportModule;
    for (const char* menu : {"mnRapSec", "mnDuzen", "mnBicim", "mnEkle"})
        show(menu, true, Bitti);
    show("mnOnIzle", desktop);
    show("mnPrinterSettings", desktop);
    show("mnSayfaDuzeni", desktop && classic && mayEdit);
    show("mnSaklaSec", Bitti && desktop && CheckDateLockForDate(ReportSaveOptionsProgram, poView));
    show("mnHucreBic", mayEdit);
    show("mnDegistir", mayEdit);
    show("mnOzelSakla", extension && mayEdit, named && !incomplete);
    show("mnOzelOku", extension && mayEdit, named);
    show("mnTaslakAyar", extension && mayEdit && classic && desktop, named);
    show("mnEPosta", extension && session->State().EPostaSistemiVar == 'E', !incomplete);
    show("mnPrepGraph", classic && ChartFunction());
    show("mnWebRapor", !isSerbestReport, draftNo > 0 && !incomplete);
    show("mnCustomColWizard", !isSerbestReport, bool(customColumns));
    const auto parameters = Bitti ? GetCachedParamQuery(PRM_GENEL) : nullptr;
    show("mnSonucuKaydet", parameters && parameters->IsOn("RAPORSONUCLARI") && !parameters->Integer("RAPORSAYISI"),
        !incomplete);
    for (TControl* control : tbRapor->Controls())
        if (auto* button = dynamic_cast<TToolButton*>(control); button && button->MenuItem())
            button->SetMenuItem(button->MenuItem());
    tbRapor->SetVisible(Bitti);
    Changed(TChange::Look);
}
