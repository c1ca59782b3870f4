/*
 * Runs the grid box with a scripted user in place of a person and checks what it hands back:
 * chosen rows, ticks, filters, exports, and the same grid over a plain list. Show opens one box
 * and lets a callback press its keys and buttons; main gathers the notices and counts failures. A
 * params object carries both the request and the result, so cases that use one again build on what
 * earlier ones set.
 */
#include "module/core/settings/special_params.h"
#include "module/core/session/session.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/grids/str_grid.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/tests/form_check.h"
#include "platform/ui/screen.h"
#include <QFileInfo>

// Shows the box to a user who does this.
static bool Show(TKorGridBoxParams& box, const std::function<void(TForm&, TKorvanCxGrid&)>& user)
{
    // The question handler in force is passed on, so that notices given while the box is open
    // still reach the list in main.
    const TPreparedAnswers answers({.Form =
                                        [&](TForm& form) {
                                            form.Realign();
                                            user(form, *dynamic_cast<TKorvanCxGrid*>(form.FindComponent("Grd")));
                                            return true;
                                        },
        .Question = TAnswers::Mine().Question});
    return ShowKorGridBox(box);
}
static void Press(TForm& form, const char* button) { form.Click(*dynamic_cast<TControl*>(form.FindComponent(button))); }

int main()
{
    db::TestDatabase database;
    db::TestCase rolledBack(database);
    TBasisClass session(
        {.KorvanUserId = 1, .AdminKullanici = true}, std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    QStringList notices;
    const TPreparedAnswers heard({.Question = [&](const QString& text, int) {
        notices += text;
        return int(mrOk);
    }});
    // Takes the notices out as it looks, so each call sees just what came since the last one.
    const auto told = [&](const char* text) { return std::exchange(notices, {}).join('|').contains(text); };

    // One row out of a list: a double click or Enter takes it.
    TKorGridBoxParams one{.Caption = "Aylar",
        .ListSource = {{"1", "Ocak", "1,5"}, {"2", "Şubat", ""}, {"3", "Mart", "7"}},
        .Columns = {{.FieldName = "NO", .FieldType = ftInteger}, {.FieldName = "AD"},
            {.FieldName = "TUTAR", .FieldType = ftFloat, .FooterKind = fkSum}},
        .ReturnField = "AD"};
    CHECK(Show(one, [&](TForm& form, TKorvanCxGrid& grid) {
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
        // 1,5 and 7 make 8,5; the empty amount adds nothing.
        CHECK(grid.View().RowCount() == 3 && grid.View().Total(grid.View().Cols(2)) == "8,5");
        grid.FocusRow(1);
        form.Key(VK_RETURN);
    }));
    // 1 means that a row was taken, not which: at the end of main Ocak, the first row, gives 1
    // too. Key holds the return field, here AD.
    CHECK(one.ReturnValue == 1 && one.ResultList.size() == 1 && one.ResultList[0].Key() == "Şubat");
    one.ReturnRow = true;
    Show(one, [](TForm& form, TKorvanCxGrid& grid) {
        grid.OnCellDblClick(&grid, grid.View().Record(0), &grid.View().Cols(0));
        CHECK(form.ModalResult == mrOk);
    });
    // With ReturnRow the other columns come along, and their names are found in either case.
    CHECK(one.ResultList.at(0)["no"] == "1" && one.ResultList[0]["TUTAR"] == "1,5");
    Show(one, [](TForm& form, TKorvanCxGrid&) { form.Key(VK_ESCAPE); });
    // Escape also empties the result that the run before left in the same box.
    CHECK(one.ReturnValue == -1 && one.ResultList.empty());

    // Numbers come back as they were given, however they are shown.
    TKorGridBoxParams numbers{.ListSource = {{"7", "1"}, {"12345", "1234,56789"}},
        .Columns = {{.FieldName = "NO", .FieldType = ftInteger},
            {.FieldName = "TUTAR", .FieldType = ftFloat, .NDSType = ndstTutar}},
        .ReturnField = "NO",
        .SelectionField = true,
        .PreSelectedList = {"12345"}};
    numbers.ReturnRow = true;
    // The tick comes from PreSelectedList, so OK alone returns the second row, with all five
    // decimals of its amount.
    Show(numbers, [](TForm& form, TKorvanCxGrid&) { Press(form, "btnTamam"); });
    CHECK(numbers.ResultList.size() == 1 && numbers.ResultList[0]["NO"] == "12345"
        && numbers.ResultList[0]["TUTAR"] == "1234,56789");

    // Ticks: some rows cannot be chosen, hidden ones count, too many are refused.
    session.Connection().run(
        "CREATE TEMP TABLE docs AS SELECT 'B' || i AS no, CASE WHEN i % 2 = 0 THEN 'E' ELSE 'H' END AS acik, i * 10.25 "
        "AS tutar, date '2026-01-01' + i AS tarih FROM generate_series(1, 10) i");
    TKorGridBoxParams many{.Caption = "Belgeler",
        .SQL = "SELECT NO, ACIK, TUTAR, TARIH FROM DOCS -- hepsi",
        .Columns = {{.FieldName = "NO"}, {.FieldName = "ACIK"}, {.FieldName = "TUTAR", .FieldType = ftFloat},
            {.FieldName = "TARIH", .FieldType = ftDate}},
        .ReturnField = "NO",
        .SelectionField = true,
        .PreSelectedList = {"B4"},
        .MaxAllowedSelection = 3,
        .NotCloseWithoutSelection = true,
        .SelectableInfoFieldName = "ACIK",
        .SelectableInfoTrueValue = "E"};
    const auto chosen = [&] {
        QStringList keys;
        for (const TPickedRow& row : many.ResultList)
            keys += row.Key();
        return keys.join(' ');
    };
    CHECK(Show(many, [&](TForm& form, TKorvanCxGrid& grid) {
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
        // Column 0 holds the ticks, so NO is column 1 here; record 3, counted from 0, is B4.
        CHECK(grid.View().Value(3, grid.View().Cols(0)).toBool());
        Press(form, "btnTumunuKaldir");
        Press(form, "btnTamam");
        CHECK(!form.ModalResult && told("En az bir"));
        // Ticking all takes the five rows that can be chosen, which is over the limit of 3.
        Press(form, "btnTumunuSec");
        Press(form, "btnTamam");
        CHECK(!form.ModalResult && told("Maksimum 3 seçim"));
        Press(form, "btnTumunuKaldir");
        grid.View().SetFilter(grid.View().Cols(1), "B1");
        // Of the pasted keys b10 finds B10 in spite of its case; B3 cannot be chosen, and the
        // blank line and yok match nothing.
        TClipboard::SetAsText("b10\r\nB3\r\n\r\nyok");
        PopupMenuOf(&grid)->Find("Seçimleri Yapıştır")->Click();
        // Now B10 is hidden but stays ticked, and ticking all reaches the shown B2 alone.
        grid.View().SetFilter(grid.View().Cols(1), "B2");
        Press(form, "btnTumunuSec");
        Press(form, "btnTamam");
    }));
    // The keys come in the order of the rows, not of the ticking.
    CHECK(chosen() == "B2 B10");

    // What is typed before the rows are read restricts them, whatever it says.
    many.Filters = {{.FieldName = "NO", .Caption = "Belge No"}, {.FieldName = "TUTAR", .Caption = "Tutar"},
        {.FieldName = "YOK", .Caption = "Yok"}};
    many.PreSelectedList.clear();
    CHECK(Show(many, [&](TForm& form, TKorvanCxGrid& grid) {
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
        auto& no = *dynamic_cast<TEdit*>(form.FindComponent("txtNO"));
        auto& pages = *dynamic_cast<TPageControl*>(form.FindComponent("pgcKorGridBox"));
        // Nothing is read until the filter page is left, and YOK, which is no column of the box,
        // gets no field.
        CHECK(grid.View().RowCount() == 0 && !form.FindComponent("txtYOK"));
        // b7 finds B7. The texts with quotes or a placeholder are taken as values and match no
        // row, and an empty one leaves all ten.
        for (const auto& [text, rows] : {std::pair{"b7", 1}, {"' OR '1'='1", 0}, {"$1", 0}, {"", 10}}) {
            pages.SetActivePageIndex(0);
            no.SetText(text);
            Press(form, "btnNextToTable");
            CHECK(grid.View().RowCount() == rows);
        }
        pages.SetActivePageIndex(0);
        dynamic_cast<TEdit*>(form.FindComponent("txtTUTAR"))->SetText("20,5");
        Press(form, "btnNextToTable");
        Press(form, "btnTumunuSec");
        Press(form, "btnTamam");
    }));
    CHECK(chosen() == "B2");

    TKorGridBoxParams nothing{.Columns = {{.FieldName = "A"}}};
    // With neither rows nor SQL there is nothing to show: the value is 0, as against -1 for a
    // cancelled box.
    CHECK(!ShowKorGridBox(nothing) && nothing.ReturnValue == 0 && told("Gösterilecek"));
    TKorGridBoxParams wrong{.SQL = "SELECT YOK FROM YOK", .AutoCreateColumns = true};
    CHECK_RAISES(EKorvanWarning, ShowKorGridBox(wrong));

    struct THostProbe : IHost {
        void Deliver(const QString& name, const QString&) override { file = name; }
        QString file;
    } host;
    Host = &host;
    // The host receives the name of the finished file, which the test has to delete itself.
    CHECK(ExportKorGridBoxToExcel(one) && host.file.endsWith(".xlsx") && QFileInfo(host.file).size() > 1000);
    QFile::remove(host.file);
    Show(one, [&](TForm& form, TKorvanCxGrid& grid) {
        PopupMenuOf(&grid)->Find("HTML")->Click();
        QFile page(host.file);
        CHECK(host.file.endsWith(".html") && page.open(QFile::ReadOnly) && page.readAll().contains("Şubat"));
        page.remove();
        form.Key(VK_ESCAPE);
    });
    // Host points to a local object, so it is cleared before that goes.
    Host = nullptr;

    // Any list hands its rows over, to be grouped, filtered and sorted: days by the calendar.
    TStrGrid list(nullptr);
    list.AddColumn("Ad", 100);
    list.AddColumn("Tarih", 100);
    const char* const sales[][2] = {
        {"Ocak", "01.01.2027"}, {"Aralık", "05.12.2026"}, {"Kasım", "10.11.2026"}, {"Açık", ""}};
    // Row 0 is the heading, so the data begins in row 1.
    list.SetRowCount(1 + int(std::size(sales)));
    for (int row = 1; const auto& [name, day] : sales) {
        list.SetCells(1, row, name);
        list.SetCells(2, row++, day);
    }
    QStringList sorted;
    {
        const TPreparedAnswers answers({.Form = [&](TForm& form) {
            TGridView& view = dynamic_cast<TKorvanCxGrid&>(*form.FindComponent("Grd")).View();
            view.SortBy(view.Cols(1), false);
            for (const int record : view.Records())
                sorted += view.Text(record, view.Cols(0)) + ' ' + view.Text(record, view.Cols(1));
            form.Key(VK_ESCAPE);
            return true;
        }});
        ShowSmartGrid(list);
    }
    // Sorted as text, 01.01.2027 would come before 10.11.2026. The empty day comes first.
    CHECK(sorted == QStringList({"Açık ", "Kasım 10.11.2026", "Aralık 05.12.2026", "Ocak 01.01.2027"}));

    // One that stays open tells what was chosen when it is closed.
    one.ShowModal = false;
    QString closed;
    one.OnClosed = [&](const TKorGridBoxParams& box) {
        closed = QString::number(box.ReturnValue) + (box.ResultList.empty() ? QString() : box.ResultList[0]["AD"]);
    };
    // The call returns while the box is still open, and the result arrives through OnClosed. That
    // writes to closed, which therefore has to outlive the box.
    CHECK(ShowKorGridBox(one) && closed.isEmpty());
    Press(*Screen().ActiveForm(), "btnTamam");
    CHECK(closed == "1Ocak");
    return failures;
}
