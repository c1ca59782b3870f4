/*
 * Builds Qt menus from the forms' menu items and decides which menu a control gets.
 * ShowContextMenu chooses between the grid's menu for a place, the control's own, the text menu
 * and the form's system menu. For popup menus it notes the control in PopupComponent, where
 * ShowMenu looks to put clipboard commands above the form's items. Menus in the bar are filled
 * when they open, so they show the items' state at that moment. Actions hold references that can
 * run empty, and run their work inside the form's Guard when there is a form.
 */
#include "platform/desktop/menus.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>

QString Word(int number, const char* turkish)
{
    const QString text = CommonText(number);
    // A number without a text may come back empty or as its own digits: "9213" for 9213 gives the
    // Turkish word instead.
    return text.isEmpty() || text == QString::number(number) ? QString::fromUtf8(turkish) : text;
}

// The locale's name is itself one of the common texts, so it changes along with the language of
// the menus.
QLocale Speech() { return QLocale(Word(9217, "tr")); }

// A letter opens the item that has it marked. Any other goes to the next one that begins with it, as in lists.
class TLetterMenu : public QMenu {
public:
    using QMenu::QMenu;
protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        // Qt goes first with arrows and marked letters; what it accepts is not searched for again.
        QMenu::keyPressEvent(event);
        const QString typed = event->text();
        if (event->isAccepted() || typed.size() != 1 || !typed[0].isLetterOrNumber())
            return;
        TStrings captions;
        // Disabled and hidden items stay in as empty texts, so that an index found here is also
        // the index in actions(). Without an active item the search starts from -1.
        for (const QAction* item : actions())
            captions.Add(item->isEnabled() && item->isVisible() ? item->text().remove('&') : QString());
        const int from = int(actions().indexOf(activeAction()));
        if (const int found = search.Find(captions, from, typed[0].unicode()); found >= 0)
            setActiveAction(actions()[found]);
    }
private:
    TLineSearch search;
};

static void Fill(QMenu& menu, const TMenuItems& items, TForm* form);

static void FillAction(QAction& action, TMenuItem& item, TForm* form)
{
    // the form runs the shortcut, not Qt
    action.setText(item.ShortCut.isEmpty() ? item.Caption : item.Caption + '\t' + item.ShortCut);
    action.setEnabled(item.Enabled);
    action.setVisible(item.Visible);
    action.setCheckable(item.Checked);
    action.setChecked(item.Checked);
    if (item.Default) {
        QFont font = action.font();
        font.setWeight(QFont::DemiBold);
        action.setFont(font);
    }
    // The action can outlive the item or the form, so it holds references and tests them at the
    // click. Without a form the click runs unguarded.
    const TRef<TMenuItem> chosen(&item);
    const TRef<TForm> where(form);
    QObject::connect(&action, &QAction::triggered, [chosen, where] {
        const auto click = [&] {
            if (chosen)
                chosen->Click();
        };
        where ? where->Guard(click) : click();
    });
}

static void Fill(QMenu& menu, const TMenuItems& items, TForm* form)
{
    bool line = false;  // lines only between items that are shown
    for (TMenuItem* item : items.Items()) {
        if (item->Caption == "-") {
            // A line is just remembered here and drawn before the next visible item, so none
            // stands first, last or doubled. "-", A, "-", a hidden item, "-", C, "-" gives A, one
            // line, C.
            line = !menu.isEmpty();
        } else if (item->Visible) {
            if (std::exchange(line, false))
                menu.addSeparator();
            if (item->Items().empty()) {
                FillAction(*menu.addAction(QString()), *item, form);
            } else {
                auto* inner = new TLetterMenu(item->Caption, &menu);
                menu.addMenu(inner);
                inner->menuAction()->setEnabled(item->Enabled);
                Fill(*inner, *item, form);
            }
        }
    }
}

void FillMenuBar(QMenuBar& bar, TMenuItems* items, TForm& form)
{
    std::vector<TMenuItem*> shown;
    if (items)
        std::ranges::copy_if(items->Items(), std::back_inserter(shown), &TMenuItem::Visible);
    const QList<QAction*> actions = bar.actions();
    // If captions and kinds still match in order, the bar keeps its actions and menus and takes
    // over just the enabled states. Text after a tab is the shortcut and is left out:
    // "Save\tCtrl+S" counts as "Save". Null items count as an empty list.
    if (std::ranges::equal(actions, shown, [](QAction* action, TMenuItem* item) {
            return action->text().section('\t', 0, 0) == item->Caption && !action->menu() == item->Items().empty();
        })) {
        for (size_t i = 0; i < shown.size(); i++)
            actions[qsizetype(i)]->setEnabled(shown[i]->Enabled);
        return;
    }
    bar.clear();
    const TRef<TForm> owner(&form);
    for (TMenuItem* item : shown) {
        if (item->Items().empty()) {
            FillAction(*bar.addAction(QString()), *item, &form);
            continue;
        }
        auto* menu = new TLetterMenu(item->Caption, &bar);
        bar.addMenu(menu);
        menu->menuAction()->setEnabled(item->Enabled);
        // Inside the loop this name hides the vector of shown items; the handler below needs the
        // single item.
        const TRef<TMenuItem> shown(item);
        QObject::connect(menu, &QMenu::aboutToShow, [menu, shown, owner] {
            // OnPopup runs before the filling, as it may change the items, and it may even remove
            // this one, so shown is tested again afterwards.
            if (owner && shown)
                owner->Guard([&] { shown->OnPopup(shown); });
            menu->clear();
            if (shown)
                Fill(*menu, *shown, owner);
        });
    }
}

static void AddCommand(
    QMenu& menu, TControl& of, const QString& caption, bool enabled, const std::function<void()>& work)
{
    // The work passed in holds its control by plain reference, so it may run only after this
    // reference has shown that the control still exists.
    const TRef<TControl> control(&of);
    QAction* const action = menu.addAction(caption);
    action->setEnabled(enabled);
    QObject::connect(action, &QAction::triggered, [control, work] {
        if (control && control->Form())
            control->Form()->Guard(work);
    });
}

static bool MayWrite(const TTextControl& edit)
{
    const auto* list = dynamic_cast<const TComboBox*>(&edit);
    // A combo that merely offers choices takes no typed text, even when it is not read-only.
    return !edit.ReadOnly() && (!list || list->Editable());
}

static void AddClipboardCommands(QMenu& menu, TTextControl& edit)
{
    // Text behind a password character cannot be cut or copied, though pasting over it stays
    // possible.
    const bool chosen = edit.SelLength() && edit.PasswordChar().isNull(), writes = MayWrite(edit);
    AddCommand(menu, edit, Word(9212, "Ke&s") + "\tCtrl+X", chosen && writes, [&] { edit.CutToClipboard(); });
    AddCommand(menu, edit, Word(9213, "&Kopyala") + "\tCtrl+C", chosen, [&] { edit.CopyToClipboard(); });
    AddCommand(menu, edit, Word(9214, "&Yapıştır") + "\tCtrl+V", writes && TClipboard::HasText(),
        [&] { edit.PasteFromClipboard(); });
}

// Of the cell in use, as by their keys.
static void AddClipboardCommands(QMenu& menu, TCustomGrid& grid)
{
    AddCommand(menu, grid, Word(9213, "&Kopyala") + "\tCtrl+C", true, [&] { grid.Form()->Key('C', ssCtrl); });
    // A cell that takes no text gets no paste command at all; one that does gets it greyed while
    // the clipboard has no text.
    if (grid.CellTakesText())
        AddCommand(menu, grid, Word(9214, "&Yapıştır") + "\tCtrl+V", TClipboard::HasText(),
            [&] { grid.Form()->Key('V', ssCtrl); });
}

// What can be done with the text there stands above what its form offers.
void ShowMenu(TMenuItems& items, QPoint onScreen)
{
    TLetterMenu menu;
    auto* popup = dynamic_cast<TPopupMenu*>(&items);
    // Null if the items are no popup menu or no control asked for it. Then there are no clipboard
    // commands, and the items run without a form.
    auto* asker = popup ? dynamic_cast<TControl*>(popup->PopupComponent.get()) : nullptr;
    TForm* const form = asker ? asker->Form() : nullptr;
    if (auto* edit = dynamic_cast<TTextControl*>(asker))
        AddClipboardCommands(menu, *edit);
    else if (auto* grid = dynamic_cast<TCustomGrid*>(asker);
             grid && (popup == PopupMenuOf(grid) || popup == form->SystemMenu))  // a title has a menu of its own
        AddClipboardCommands(menu, *grid);
    // Must come before Fill: at this point the menu holds just the clipboard commands, and the
    // form's items have to keep their marked letters.
    for (QAction* action : menu.actions())
        action->setText(action->text().remove('&'));  // the letters are those of the form
    menu.addSeparator();
    Fill(menu, items, form);
    // QMenu::isEmpty does not count separators, so the one added above does not bring up a menu
    // without items.
    if (!menu.isEmpty())
        menu.exec(onScreen);
}

static void ShowEditMenu(TTextControl& edit, QPoint onScreen)
{
    TLetterMenu menu;
    AddCommand(menu, edit, Word(9211, "&Geri Al") + "\tCtrl+Z", edit.CanUndo(), [&] { edit.Undo(); });
    menu.addSeparator();
    AddClipboardCommands(menu, edit);
    AddCommand(
        menu, edit, Word(9215, "Si&l") + "\tDel", edit.SelLength() && MayWrite(edit), [&] { edit.DeleteText(true); });
    menu.addSeparator();
    AddCommand(
        menu, edit, Word(9216, "&Tümünü Seç") + "\tCtrl+A", !edit.DisplayText().isEmpty(), [&] { edit.SelectAll(); });
    menu.exec(onScreen);
}

void ShowContextMenu(TControl& control, QPoint at, QPoint onScreen)
{
    auto* grid = dynamic_cast<TCustomGrid*>(&control);
    TPopupMenu* const ofPlace = grid ? grid->MenuAt(at.x(), at.y()) : nullptr;
    bool handled = false;
    // The event runs even when the grid has a menu for this place, but its handled then has no
    // effect.
    std::as_const(control).Rare().OnContextPopup(&control, at.x(), at.y(), handled);
    if (handled && !ofPlace)
        return;
    if (TPopupMenu* menu = ofPlace ? ofPlace : PopupMenuOf(&control)) {
        // Set before Popup, because ShowMenu finds the control through it.
        menu->PopupComponent = TRef<TComponent>(&control);
        menu->Popup(onScreen.x(), onScreen.y());
    } else if (auto* edit = dynamic_cast<TTextControl*>(&control)) {
        ShowEditMenu(*edit, onScreen);
    } else if (TPopupMenu* menu = control.Form() ? control.Form()->SystemMenu.get() : nullptr) {
        menu->PopupComponent = TRef<TComponent>(&control);
        menu->Popup(onScreen.x(), onScreen.y());
    }
}
