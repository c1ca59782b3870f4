/*
 * Builds the edit, insert and format menus of a sheet with their tool buttons, and ties the items
 * to operations of the book. Add stores the action of an item under the item itself, and one
 * common handler looks it up on a click; Tool also puts a button on the bar. Actions that change
 * the sheet are mostly wrapped by Editing, which asks for the right to edit. The actions refer to
 * this object and its book, so both must live as long as the items can be clicked.
 */
#include "module/ui/reports/book/sheet_menus.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/small_windows.h"
#include "platform/ui/clipboard.h"

TMenuItem& TSheetMenus::Add(TMenuItems& menu, const char* name, const QString& caption, TAction action)
{
    TMenuItem& item = *menu.Add(new TMenuItem(Owner(), name));
    item.Caption = caption;
    // The hint is the caption without its shortcut mark: "Cu&t" gives "Cut". A copy is made
    // because remove() works in place.
    item.Hint = QString(caption).remove('&');
    // Heads of submenus come without an action and get no handler, so ItemClick is never connected
    // without a stored action to find.
    if (action) {
        actions.insert(&item, std::move(action));
        item.OnClick = Method(this, &TSheetMenus::ItemClick);
    }
    return item;
}

void TSheetMenus::ItemClick(TComponent* item) { actions.value(item)(); }

TMenuItem& TSheetMenus::Tool(
    TMenuItems& menu, const char* name, const QString& caption, const char* icon, TAction action)
{
    TMenuItem& item = Add(menu, name, caption, std::move(action));
    item.ImageIndex = tools.Images()->AddMasked(icon);
    // The button is named after its item with the first two letters exchanged: "mnAlignLeft" gives
    // "tbAlignLeft". Names passed here must therefore begin with a prefix of two letters.
    auto* button = new TToolButton(Owner(), QByteArray(name).replace(0, 2, "tb"));
    button->SetParent(&tools);
    // The button works through the menu item, so it needs no action of its own.
    button->SetMenuItem(&item);
    return item;
}

void TSheetMenus::Line(TMenuItems& menu)
{
    menu.Add("-");
    auto* line = new TToolButton(Owner());
    line->SetStyle(tbsSeparator);
    line->SetParent(&tools);
}

TSheetMenus::TAction TSheetMenus::Editing(TAction action) const
{
    // The right is read at each click, not when the menu is built, so it may change in between.
    // The action is held by copy, as the closure outlives this call.
    return [this, action] {
        if (book.AllowInCellEditing)
            action();
        // Some actions change the sheet's rows, columns or breaks directly and do not tell the
        // view, so it is refreshed here for all of them.
        book.Refresh();
    };
}

void TSheetMenus::AddEditMenu(TMenuItems& bar)
{
    TMenuItem& edit = Add(bar, "mnDuzen", Msg(-336, "Edit"));
    // Cut, copy and paste are not wrapped, because the book checks its own rights for each of
    // them.
    Add(edit, "mnKes1", Msg(-337, "Cut"), [this] { book.EditCut(); });
    Add(edit, "mnKopyala1", Msg(-339, "Copy"), [this] { book.EditCopy(); });
    Add(edit, "mnYaptr1", Msg(-341, "Paste"), [this] { book.EditPaste(); });
    edit.Add("-");
    TMenuItem& clear = Add(edit, "mnTemizle", Msg(-1279, "Clear"));
    Add(clear, "Hepsi1", Msg(-182, "All"), Editing([this] { book.EditClear(ctAll); }));
    Add(clear, "Biimler1", Msg(-1280, "Formats"), Editing([this] { book.EditClear(ctFormats); }));
    Add(clear, "erikler1", Msg(-1281, "Contents"), Editing([this] { book.EditClear(ctValues); }));
    Add(clear, "Pano1", Msg(-1282, "Clipboard"), Editing([] { TClipboard::SetAsText({}); }));
    // The kind of book is asked once, while the menu is built; the spreadsheet book gets neither
    // of these submenus.
    if (book.IsClassic()) {
        TMenuItem& breaks = Add(edit, "Kesmeyi1", Msg(-1283, "Remove page break"));
        Add(breaks, "SatrKesmesi2", Msg(-1284, "Row break"), Editing([this] { book.RemoveRowPageBreak(book.Row()); }));
        Add(breaks, "StunKesmesi2", Msg(-1285, "Column break"),
            Editing([this] { book.Current().colBreaks.erase(book.Col()); }));
        TMenuItem& remove = Add(edit, "Sil1", Msg(-782, "Delete"));
        Add(remove, "Satr3", Msg(-1286, "Row"), Editing([this] { book.DeleteRows(); }));
        Add(remove, "Stun3", Msg(-1287, "Column"), Editing([this] { book.DeleteColumns(); }));
    }
    edit.Add("-");
    // Searching is open without the right to edit; replacing is not.
    Add(edit, "Bul", Msg(-343, "Find"), [this] { book.FindDlg(); });
    Add(edit, "Replace", Msg(-345, "Replace"), Editing([this] { book.ReplaceDlg(); }));
}

static std::optional<int> AskNumber(const QString& caption, int now, int least, int most)
{
    const QVariant answer = ShowInputBox({.caption = caption,
        .type = iInteger,
        .warning = QString("%1 - %2").arg(least).arg(most),
        .initial = now,
        .maxLength = 7,
        .validate = [=](const QVariant& number) { return number.toInt() >= least && number.toInt() <= most; }});
    // No value means that the box gave no valid answer. 0 is an answer like any other, so callers
    // test whether there is a value and not whether it is zero.
    return answer.isValid() ? std::optional(answer.toInt()) : std::nullopt;
}

void TSheetMenus::AddSizeItems(TMenuItems& menu)
{
    // Serves both units: just under 128 digits as a width, about 1638 points as a height.
    constexpr int largest = 32767;
    // Works on the rows directly because the selection counts from 1, while SetRowHidden shifts
    // its numbers by Origin(). In a book that counts from 0, selected row 1 would hide row 2.
    const auto hideRows = [this](bool hidden) {
        for (int row = book.Selection().row1; row <= std::min(book.Selection().row2, book.LastRow()); row++)
            book.Current().Row(row).hidden = hidden;
    };
    const auto hideColumns = [this](bool hidden) {
        for (int col = book.Selection().col1; col <= std::min(book.Selection().col2, book.LastCol()); col++)
            book.Current().Column(col).hidden = hidden;
    };
    TMenuItem& rows = Add(menu, "Satr1", Msg(-1286, "Row"));
    Add(rows, "Ykseklik1", Msg(-52, "Height"), [this] {
        // The box starts with the height of the active row, but the answer goes to all selected
        // rows. Entering 0 has the same effect as the best fit below.
        if (const auto height = AskNumber(Msg(-52, "Height"), book.RowHeight(book.Current(), book.Row()), 0, largest))
            book.SetRowHeight(book.Selection().row1, book.Selection().row2, *height);
    });
    Add(rows, "EnUygun1", Msg(-1290, "Best fit"),
        [this] { book.SetRowHeight(book.Selection().row1, book.Selection().row2, 0); });
    Add(rows, "Gster1", Msg(-1291, "Show"), Editing([=] { hideRows(false); }));
    Add(rows, "Sakla1", Msg(-1278, "Hide"), Editing([=] { hideRows(true); }));
    TMenuItem& columns = Add(menu, "Stun1", Msg(-1287, "Column"));
    Add(columns, "Genilk1", Msg(-54, "Width"), [this] {
        // Read from the sheet by its own numbering, as GetColWidth would shift the column by
        // Origin().
        if (const auto width = AskNumber(Msg(-54, "Width"), book.Current().ColumnAt(book.Col()).width, 0, largest))
            book.SetColWidth(book.Selection().col1, book.Selection().col2, *width);
    });
    // Both row numbers are below 1, which makes the fit look at all rows and not just the selected
    // ones.
    Add(columns, "EnUygun2", Msg(-1290, "Best fit"),
        [this] { book.SetColWidthAuto(-1, book.Selection().col1, 0, book.Selection().col2); });
    Add(columns, "Gster2", Msg(-1291, "Show"), Editing([=] { hideColumns(false); }));
    Add(columns, "Sakla2", Msg(-1278, "Hide"), Editing([=] { hideColumns(true); }));
}

void TSheetMenus::AddFormatMenu(TMenuItems& bar)
{
    TMenuItem& format = Add(bar, "mnBicim", "Biçim");
    Add(format, "Hcreler1", Msg(-1289, "Format cells"), Editing([this] { book.FormatCellsDlg(); }));
    AddSizeItems(format);
    AddViewItems(format, "mnYaknlatr1", "mnFreeze");
    Line(format);
    const auto align = [this](THAlign across, TVAlign down) {
        // SetAlignment always writes word wrap, so the active cell's setting is read at the click
        // and passed along; the whole selection takes it over. The direction that is not set stays
        // as it is in each cell.
        return Editing([=, this] { book.SetAlignment(across, book.GetCellFormat().WordWrap, down); });
    };
    Tool(format, "mnAlignLeft", Msg(-1266, "Left"), "format-justify-left", align(haLeft, vaNotSet));
    Tool(format, "mnAlignCenter", Msg(-1267, "Centre"), "format-justify-center", align(haCenter, vaNotSet));
    Tool(format, "mnAlignRight", Msg(-1268, "Right"), "format-justify-right", align(haRight, vaNotSet));
    Tool(format, "mnAlignVtop", Msg(-1269, "Top"), "format-align-vertical-top", align(haNotSet, vaTop));
    Tool(format, "mnAlignVCenter", Msg(-1270, "Middle"), "format-align-vertical-center", align(haNotSet, vaCenter));
    Tool(format, "mnAlignVBottom", Msg(-1271, "Bottom"), "format-align-vertical-bottom", align(haNotSet, vaBottom));
}

void TSheetMenus::AddInsertMenu(TMenuItems& bar)
{
    TMenuItem& insert = Add(bar, "mnEkle", "Ekle");
    Add(insert, "Satr2", Msg(-1286, "Row"), Editing([this] { book.InsertRow(); }));
    Add(insert, "Stun2", Msg(-1287, "Column"), Editing([this] { book.InsertColumn(); }));
    if (!book.IsClassic())
        return;
    TMenuItem& breaks = Add(insert, "Kesme1", Msg(-1294, "Page break"));
    Add(breaks, "SatrKesmesi1", Msg(-1284, "Row break"), [this] { book.AddRowPageBreak(book.Row()); });
    // The book has an operation for row breaks only, so column breaks go straight into the sheet's
    // set.
    Add(breaks, "StunKesmesi1", Msg(-1285, "Column break"), [this] { book.Current().colBreaks.insert(book.Col()); });
}

// The names come from the caller because the freeze item is later found by its name, which must be
// unique within the owner. The closure keeps only the pointer, so the text has to outlive the
// menu, as a literal does.
void TSheetMenus::AddViewItems(TMenuItems& menu, const char* zoomName, const char* freezeName)
{
    Tool(menu, zoomName, Msg(-46, "Zoom"), "zoom-in", [this] { ShowZoom(book); });
    Tool(menu, freezeName, Msg(-1258, "Freeze panes"), "object-locked", [this, freezeName] {
        // The check mark itself holds the state. The item is looked up at the click because it
        // does not exist yet when this action is made.
        bool& frozen = static_cast<TMenuItem*>(Owner()->FindComponent(freezeName))->Checked;
        frozen = !frozen;
        // The first click freezes what lies above and left of the active cell, the next one
        // releases it.
        book.FreezePanel(frozen);
    });
}
