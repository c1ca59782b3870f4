// The result of a draft, as a web report.
#include "module/core/messages/catalogue.h"
#include "module/data/report_columns.h"
#include "module/ui/reports/book/sheet_menus.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/result/base_report_form.h"
#include "module/ui/reports/web/publishing.h"
#include "module/ui/reports/web/web_client.h"
#include "platform/ui/loss_question.h"

// A text is a date if the whole of it has the form dd.MM.yyyy: "15.05.2024" is one, while
// "15.05.2024 10:30" remains a string.
static TFieldType TypeOf(const TBookCell& cell)
{
    if (cell.IsNumber())
        return ftFloat;
    return QDate::fromString(cell.text, "dd.MM.yyyy").isValid() ? ftDateTime : ftString;
}

// What all of its values are.
static TFieldType TypeOfColumn(const IRaporBook& book, int col)
{
    TFieldType type = ftUnknown;
    // Row 1 holds the titles. Empty cells do not count; the first value sets the type, and a
    // differing one makes the column a string, which ends the search. A column without values
    // stays ftUnknown.
    for (int row = 2; row <= book.LastRow() && type != ftString; row++)
        if (const TBookCell* cell = book.Cell(row, col); !book.ValueText(cell).isEmpty())
            type = type == ftUnknown || type == TypeOf(*cell) ? TypeOf(*cell) : ftString;
    return type;
}

// By the report's own columns. A title that none of them has stands for itself.
QJsonArray TBasisRaporForm::DescribeColumns(bool detailed) const
{
    // Columns are matched by title, so those without a caption are no use here.
    std::vector<TReportColumn> report;
    for (const TPreQueryColumn& column : Data.columns)
        if (!column.caption.isEmpty())
            report.push_back({column.caption, column.Field(), column.type});
    std::vector<TShownColumn> shown;
    for (int col = 1; col <= RaporBook->LastCol(); col++) {
        const QString title = RaporBook->GetTextRC(1, col);
        shown.push_back({title});
        // Titles unknown to the report, such as a user's own columns, are typed by their cells. An
        // untitled column 3 gets the name "C3".
        if (FindReportColumnDataType(report, title) == ftUnknown)
            report.push_back(
                {title, title.isEmpty() ? 'C' + QString::number(col) : title, TypeOfColumn(*RaporBook, col)});
    }
    return GetReportColumnsJson(report, shown, detailed);
}

void TBasisRaporForm::BuildWebReportMenu(TSheetMenus& menus, TMenuItem& report)
{
    // Read for each command: somebody else may have published or withdrawn it.
    const auto draft = [this](bool published) {
        // The wanted state is a parameter: publishing needs a draft that is not published yet, the
        // other three commands need one that is.
        if (draftNo <= 0)
            RaiseWarning(Msg(33722, "There is no draft of this report."));
        TRaporTaslakBilgi found = TRaporTaslakEngine::AuthorisedDraft(draftNo);
        if (found.WebNavigatorReport() != published)
            RaiseWarning(
                published ? Msg(33716, "The draft is not published.") : Msg(33717, "The draft is published already."));
        return found;
    };
    // The right is tested whenever data is fetched, not when the menu is built.
    const auto data = [this] {
        if (!HasExcelExportRight({KorMdlNo, KorPrgNo}))
            RaiseWarning(Msg(27583, "You may not export this report."));
        return RaporBook->ExportToWebNavigatorData();
    };
    TMenuItem& web = menus.Add(report, "mnWebRapor", Msg(33701, "&Web report"));
    // The commands run long after this method has returned, so they hold copies of `draft` and
    // `data`; capturing these by reference would leave them dangling.
    menus.Add(web, "mnWebYayinla", Msg(33702, "&Publish"), [=, this] {
        TRaporTaslakBilgi own = draft(false);
        PublisAsNavigatorReport(own, RaporBook->ExportToWebNavigatorTemplate(), data());
    });
    menus.Add(web, "mnWebYenile", Msg(33703, "&Refresh its data"), [=] {
        const TRaporTaslakBilgi own = draft(true);
        if (!own.IsMine())  // another user's result may hold other rows
            RaiseWarning(Msg(33712, "Only its owner can publish or withdraw a draft."));
        // A failed refresh comes back as a verdict, because the same function serves runs without
        // a user. Here somebody is waiting, so it is turned into a warning.
        if (const Verdict sent = UpdateNavigatorReport(own, data()); !sent)
            RaiseWarning(sent.reason);
        ShowMessageDialog(Msg(33718, "The web report has its new data."), mkNotice);
    });
    menus.Add(web, "mnWebAc", Msg(33704, "&Open in the browser"),
        [=] { TWebNavigatorClient::GetNewClient().OpenWebReport(draft(true).WebNavigatorRaportId); });
    menus.Add(web, "mnWebKaldir", Msg(33705, "&Withdraw"), [=] {
        // The owner is not checked here, since DeleteNavigatorReport does that before it calls the
        // service. The copy is not const because its report number is reset there.
        TRaporTaslakBilgi own = draft(true);
        if (ShowMessageDialog(Msg(33719, "Delete the web report?"), mkYesNoLoss) != mrYes)
            return;
        DeleteNavigatorReport(own);
        ShowMessageDialog(Msg(33720, "The web report is withdrawn."), mkNotice);
    });
}
