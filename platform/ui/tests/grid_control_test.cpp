#include "platform/ui/grid/grid_control.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/tick_list.h"

struct TProbeForm : TForm {
    TProbeForm() : TForm(nullptr, "Probe") {}
    Ctl<TEdit> Before{this, "Before"};
    Ctl<TGridControl> Grid{this, "Grid"};
    void Editing(TComponent*, int rec, TGridCol*, bool& allowed) { allowed = rec != 2; }
    void Edited(TComponent*, int rec, TGridCol* col) { log += QString("%1.%2 ").arg(rec).arg(col->Field); }
    void Button(TComponent*, int rec, TGridCol*) { log += QString("button%1 ").arg(rec); }
    QString log;
};

struct TPasteForm : TForm {
    TPasteForm() : TForm(nullptr, "Paste") {}
    Ctl<TGridControl> Grid{this, "Grid"};
    void Editing(TComponent*, int rec, TGridCol*, bool& allowed) { allowed = rec != 3; }
    void Validate(TComponent*, int, TGridCol* col, QVariant& value)
    {
        if (col->Field == "TUTAR" && value.toDouble() > 9000)
            RaiseWarning("too much");
    }
    void AddRows(TComponent*, int count)
    {
        const int last = Grid->View().Rows().Count() + count - 1;
        Grid->View().SetValue(last, Grid->View().Cols(0), QString());
        Grid->View().Refresh();
    }
    void Pasted(TComponent*) { pasted++; }
    int pasted = 0;
};

// All that was pasted stands in the grid, or the user reads what could not be taken and the grid is as it was.
static void Pasting()
{
    auto* form = TForm::New<TPasteForm>();
    TGridControl& grid = *form->Grid;
    TGridView& view = grid.View();
    grid.SetBounds(0, 0, 600, 400);
    view.AddCol({.Field = "KOD", .Caption = "Kod", .Width = 100, .Editable = true});
    view.AddCol({.Field = "AD", .Caption = "Ad", .Width = 100});
    view.AddCol({.Field = "TUTAR", .Caption = "Tutar", .Kind = gcFloat, .Width = 100, .Editable = true, .Decimals = 2});
    view.AddCol({.Field = "GUN", .Caption = "Gün", .Kind = gcInteger, .Width = 100, .Editable = true});
    view.AddCol({.Field = "SEC", .Caption = "Seç", .Kind = gcCheck, .Width = 100, .Editable = true});
    for (int rec = 0; rec < 4; rec++) {
        view.SetValue(rec, view.Cols(0), QString(QChar('A' + rec)));
        view.SetValue(rec, view.Cols(1), QString("ad"));
        view.SetValue(rec, view.Cols(2), 500.0);
    }
    grid.OnEditing = Method(form, &TPasteForm::Editing);
    grid.OnValidate = Method(form, &TPasteForm::Validate);
    grid.OnPasted = Method(form, &TPasteForm::Pasted);
    CommonText = [](int number) { return QString::number(number) + ":%1/%2/%3"; };
    QStringList told;
    const TPreparedAnswers user({.Question = [&](const QString& text, int) { return told += text, int(mrOk); }});
    const auto shown = [&] {
        QStringList rows;
        for (int rec = 0; rec < view.Rows().Count(); rec++) {
            QStringList row;
            for (int col = 0; col < view.ColCount(); col++)
                row += view.Text(rec, view.Cols(col));
            rows += row.join(' ').trimmed();
        }
        return rows.join(" | ");
    };
    const struct {
        int row, col;
        const char *text, *after;  // what the grid holds, or what the refusal names
    } cases[] = {
        {0, 2, "1.000,00\n2 000,00\n₺4.000,00 \n", "A ad 1.000,00 | B ad 2.000,00 | C ad 4.000,00 | D ad 500,00"},
        {0, 2, "1\nabc\n", "!2/Tutar/abc"}, {0, 3, "2,7", "!1/Gün/2,7"}, {0, 3, "99999999999", "!1/Gün/99999999999"},
        {0, 4, "belki", "!1/Seç/belki"}, {0, 4, "E\tfazla", "!1/9731:%1/%2/%3/fazla"},
        {1, 2, "1\n2\n3\n", "!3/Tutar/3"},                                                 // the last row is closed
        {2, 2, "1\n500,00\n", "A ad 1.000,00 | B ad 2.000,00 | C ad 1,00 | D ad 500,00"},  // and has this already
        {0, 2, "7\n9.001\n", "!too much"}, {2, 0, "X\nD\nE\n", "!9727:3"},
        {0, 0, "K1\tad\t5\t30\tE\n", "K1 ad 5,00 30 true | B ad 2.000,00 | C ad 1,00 | D ad 500,00"}};
    form->Show();
    for (const auto& one : cases) {
        const QString before = shown();
        grid.SetFocus();
        grid.FocusRow(one.row);
        grid.FocusCol(&view.Cols(one.col));
        TClipboard::SetAsText(one.text);
        QString refusal;
        try {
            form->Key('V', ssCtrl);
        } catch (const EKorvanWarning& why) {
            refusal = why.what();
        }
        const QString expected = one.after;
        if (expected.startsWith('!') ? !refusal.contains(expected.mid(1)) || shown() != before
                                     : !refusal.isEmpty() || shown() != expected)
            std::printf("%s: %s; %s\n", one.text, qPrintable(refusal), qPrintable(shown())), failures++;
    }
    CHECK(told.isEmpty() && form->pasted == 3);

    // Who is typing in a cell pastes all the same, the form makes room, and a name that differs is told.
    grid.OnAddRows = Method(form, &TPasteForm::AddRows);
    grid.OnEditing = {};
    grid.FocusRow(3);
    grid.FocusCol(&view.Cols(0));
    CHECK(grid.BeginEdit());
    TClipboard::SetAsText("P\tad\t1\nR\tbaşka\t2\nS\t\t3");
    form->Key('V', ssCtrl);
    CHECK(!grid.Editing() && shown().endsWith("| P ad 1,00 | R  2,00 | S  3,00"));
    CHECK(told.size() == 1 && told[0].contains("Ad"));
    form->Free();
}

int main()
{
    Pasting();
    auto* form = TForm::New<TProbeForm>();
    TGridControl& grid = *form->Grid;
    TGridView& view = grid.View();
    grid.SetBounds(0, 0, 400, 24 + 22 * 5 + 24);  // titles, five rows, totals
    TGridCol& code = view.AddCol({.Field = "KOD", .Caption = "Kod", .Width = 100, .Editable = true});
    TGridCol& price = view.AddCol({.Field = "FIYAT",
        .Caption = "Fiyat",
        .Kind = gcFloat,
        .Width = 100,
        .Editable = true,
        .Decimals = 2,
        .Total = gtSum});
    TGridCol& tick = view.AddCol({.Field = "SEC", .Caption = "Seç", .Kind = gcCheck, .Width = 40, .Editable = true});
    TGridCol& button = view.AddCol({.Field = "GIT", .Caption = "Git", .Kind = gcButton, .Width = 60});
    for (int i = 0; i < 20; i++) {
        view.SetValue(i, code, QString("K%1").arg(20 - i));
        view.SetValue(i, price, i + 0.5);
    }
    grid.OnEditing = Method(form, &TProbeForm::Editing);
    grid.OnEdited = Method(form, &TProbeForm::Edited);
    grid.OnCellButton = Method(form, &TProbeForm::Button);

    // The mouse finds rows, ticks and buttons; keys move and scroll.
    grid.SetFocus();
    grid.Press(50, 24 + 22 + 5, 0);
    CHECK(grid.FocusedRecord() == 1 && grid.FocusedCol() == &code && grid.Selected(1));
    grid.Press(220, 24 + 5, 0);
    CHECK(view.Value(0, tick).toBool());
    grid.Press(220, 24 + 2 * 22 + 5, 0);  // refused
    grid.Press(270, 24 + 5, 0);
    CHECK(form->log == "0.SEC button0 " && button.Width == 60);
    form->Key(VK_NEXT);
    form->Key(VK_DOWN);
    CHECK(grid.FocusedRow() == 6 && grid.Vertical().first == 2);
    form->Key(VK_HOME, ssCtrl);

    // A cell that is only passed keeps what its text rounds.
    view.SetValue(0, price, 1.23456);
    grid.FocusCol(&price);
    form->log.clear();
    CHECK(grid.BeginEdit());
    form->Key(VK_RETURN);
    CHECK(view.Value(0, price) == 1.23456 && form->log.isEmpty());
    view.SetValue(0, price, 0.5);
    form->Key(VK_HOME, ssCtrl);

    // A number is typed in the user's form; a text that is none keeps the editor; Esc changes nothing.
    grid.FocusCol(&price);
    form->log.clear();
    CHECK(grid.BeginEdit());
    form->Type("12,75\n");
    CHECK(!grid.Editing() && view.Value(0, price) == QVariant(12.75) && form->log == "0.FIYAT "
        && grid.FocusedCol() == &tick);

    // An arrow stores as well, and goes to the row that it leads to.
    grid.FocusCol(&price);
    CHECK(grid.BeginEdit());
    form->Type("8");
    form->Key(VK_DOWN);
    CHECK(!grid.Editing() && view.Value(0, price) == QVariant(8.0) && grid.FocusedRow() == 1
        && grid.FocusedCol() == &price);
    form->Key(VK_UP);
    CHECK(grid.BeginEdit());
    form->Type("12,75\n");

    // Then Tab passes what is right already, in the next rows too, and leaves the grid after the last cell.
    form->Key(VK_TAB);
    form->Key(VK_TAB);
    CHECK(grid.FocusedRow() == 1 && grid.FocusedCol() == &price && grid.Focused());
    form->Key(VK_TAB, ssShift);
    CHECK(grid.FocusedCol() == &code);
    grid.FocusRow(19);
    grid.FocusCol(&tick);
    form->Key(VK_TAB);
    CHECK(!grid.Focused());
    grid.SetFocus();  // where nothing was typed it leaves at once
    grid.FocusRow(0);
    form->Key(VK_TAB);
    CHECK(!grid.Focused());
    grid.SetFocus();
    grid.FocusCol(&price);
    CHECK(grid.BeginEdit());
    form->Type("-");
    CHECK_RAISES(EKorvanWarning, form->Key(VK_RETURN));
    CHECK(grid.Editing());
    form->Key(VK_ESCAPE);
    CHECK(!grid.Editing() && view.Value(0, price) == QVariant(12.75) && grid.Focused());
    grid.BeginEdit();
    form->Type("5");
    form->Before->SetFocus();  // leaving stores
    CHECK(!grid.Editing() && view.Value(0, price) == QVariant(5.0) && form->Before->Focused());
    grid.FocusRow(2);
    CHECK(!grid.BeginEdit(&code));

    // A double click opens a cell; a click drops a list, in which Enter chooses before it leaves the cell.
    grid.FocusRow(0);
    grid.Press(50, 24 + 5, 0);
    grid.DoublePress(50, 24 + 5);
    CHECK(grid.Editing());
    form->Key(VK_ESCAPE);
    code.Kind = gcDropDown;
    code.Choices = {"K20", "K21"};
    grid.Press(50, 24 + 5, 0);
    for (const uint16_t key : {VK_DOWN, VK_RETURN, VK_RETURN})
        form->Key(key);
    CHECK(!grid.Editing() && view.Text(0, code) == "K21");
    code.Kind = gcText;
    view.SetValue(0, code, "K20");

    // The current record stays current while its row moves; the filter row filters while a user types.
    grid.FocusGridRow(3);
    view.SortBy(price, true);
    CHECK(grid.FocusedRecord() == 3 && grid.FocusedRow() == 17);
    grid.SetFilterRow(true);
    grid.Press(50, 30, 0);
    form->Type("k1");
    CHECK(view.RowCount() == 11 && code.Filter == "k1");
    form->Key(VK_ESCAPE);
    CHECK(grid.FocusGridRow(12) && view.RowCount() == 20);  // K8 was filtered away

    grid.MultiSelect = true;
    grid.SetFocus();
    form->Key(VK_HOME, ssCtrl);
    form->Key(VK_DOWN, ssShift);
    form->Key(VK_DOWN, ssShift);
    CHECK(grid.SelectedRecords() == std::vector<int>({19, 18, 17}) && grid.SelectedIndex() == 19);

    // A title that is dragged onto the group box groups, one that is only pressed sorts.
    grid.SetFilterRow(false);
    grid.SetGroupBox(true);
    grid.Press(230, 40, 0);
    grid.Drag(100, 10);
    grid.Lift(100, 10);
    CHECK(tick.GroupPlace == 0 && view.RowCount() == 2);
    grid.Press(20, 10, 0);
    grid.Drag(20, 45);
    grid.Lift(20, 45);
    CHECK(tick.GroupPlace < 0);
    grid.Press(50, 40, 0);
    grid.Lift(50, 40);
    CHECK(code.SortPlace == 0 && price.SortPlace < 0);

    // The mark of a title opens the list of its values: a tick shows only these, the search finds a part of them.
    grid.SetGroupBox(false);
    grid.Press(95, 10, 0);
    grid.Lift(95, 10);
    auto* list = dynamic_cast<TTickList*>(form->ActiveControl()->Parent());
    CHECK(list && list->Liste->Items.Count() == 20 && list->Liste->Items[0] == "K1");
    form->Type("k2");
    CHECK(list->Liste->Items.Count() == 2 && list->Liste->Items[1] == "K20");
    form->Key(VK_DOWN);
    form->Key(VK_SPACE);
    form->Key(VK_DOWN);
    form->Key(VK_SPACE);
    CHECK(view.RowCount() == 2 && code.OneOf == QStringList({"K2", "K20"}));
    form->Key(VK_ESCAPE);
    CHECK(!list->Visible() && grid.Focused());

    // Its menu adds totals, keeps columns at the left and hides them; the list of columns brings them back.
    const auto choose = [&](int x, const char* caption) { grid.MenuAt(x, 10)->Find(caption)->Click(); };
    CommonText = [](int number) { return QString::number(number); };
    choose(50, "9717");
    CHECK(view.RowCount() == 20 && !grid.MenuAt(50, 24 + 5));
    choose(150, "9713");
    CHECK(view.Total(price) == "1,50");
    choose(150, "9707");
    CHECK(grid.HitTest(10, 10).col == &price);
    choose(10, "9709");
    CHECK(!price.Visible && grid.HitTest(10, 10).col == &code);
    choose(10, "9710");
    form->Type("fiyat");
    form->Key(VK_DOWN);
    form->Key(VK_SPACE);
    form->Key(VK_ESCAPE);
    CHECK(price.Visible);
    price.Fixed = false;
    price.Total = gtSum;

    // Rows go to a spreadsheet and come back: a field may hold a line end.
    grid.ClearSelection();
    grid.FocusRow(0);
    grid.FocusCol(&price);
    grid.SetFocus();
    form->Key('C', ssCtrl);
    CHECK(TClipboard::AsText() == "19,50");
    form->Key(VK_DOWN, ssShift);
    form->Key('C', ssCtrl);
    CHECK(TClipboard::AsText().startsWith("K1\t19,50\tH\n"));
    grid.FocusRow(0);
    grid.FocusCol(&code);
    TClipboard::SetAsText("\"bir\niki\"\t1.250,5\tE\r\n\r\nüç\r\n");
    CHECK(grid.PasteCells() == 4 && view.Text(19, code) == "bir\niki" && view.Value(19, price) == QVariant(1250.5)
        && view.Value(19, tick).toBool());

    int cells = 0;
    grid.Draw([&](const TBounds&, const TCellLook& look) {
        cells += look.role == TCellRole::Total && look.text == "1.435,50";
    });
    CHECK(cells == 1);
    form->Free();
    return failures;
}
