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
    return text.isEmpty() || text == QString::number(number) ? QString::fromUtf8(turkish) : text;
}

QLocale Speech() { return QLocale(Word(9217, "tr")); }

// A letter opens the item that has it marked. Any other goes to the next one that begins with it, as in lists.
class TLetterMenu : public QMenu {
public:
    using QMenu::QMenu;
protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        QMenu::keyPressEvent(event);
        const QString typed = event->text();
        if (event->isAccepted() || typed.size() != 1 || !typed[0].isLetterOrNumber())
            return;
        TStrings captions;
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
    menu.clear();
    bool line = false;  // lines only between items that are shown
    for (TMenuItem* item : items.Items()) {
        if (item->Caption == "-") {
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
        const TRef<TMenuItem> shown(item);
        QObject::connect(menu, &QMenu::aboutToShow, [menu, shown, owner] {
            if (owner && shown)
                owner->Guard([&] { shown->OnPopup(shown); });
            if (shown)
                Fill(*menu, *shown, owner);
        });
    }
}

void ShowMenu(TMenuItems& items, QPoint onScreen)
{
    TLetterMenu menu;
    auto* popup = dynamic_cast<TPopupMenu*>(&items);
    auto* asker = popup ? dynamic_cast<TControl*>(popup->PopupComponent.get()) : nullptr;
    Fill(menu, items, asker ? asker->Form() : nullptr);
    if (!menu.isEmpty())
        menu.exec(onScreen);
}

static void ShowEditMenu(TTextControl& edit, QPoint onScreen)
{
    TLetterMenu menu;
    const TRef<TTextControl> text(&edit);
    const auto add = [&](const QString& caption, bool enabled, auto work) {
        QObject::connect(menu.addAction(caption), &QAction::triggered, [text, work] {
            if (text && text->Form())
                text->Form()->Guard([&] { work(*text); });
        });
        menu.actions().back()->setEnabled(enabled);
    };
    const bool chosen = edit.SelLength(), writable = !edit.ReadOnly();
    add(Word(9211, "&Geri Al") + "\tCtrl+Z", edit.CanUndo(), [](TTextControl& t) { t.Undo(); });
    menu.addSeparator();
    add(Word(9212, "Ke&s") + "\tCtrl+X", chosen && writable, [](TTextControl& t) { t.CutToClipboard(); });
    add(Word(9213, "&Kopyala") + "\tCtrl+C", chosen, [](TTextControl& t) { t.CopyToClipboard(); });
    add(Word(9214, "&Yapıştır") + "\tCtrl+V", writable && TClipboard::HasText(),
        [](TTextControl& t) { t.PasteFromClipboard(); });
    add(Word(9215, "Si&l") + "\tDel", chosen && writable, [](TTextControl& t) { t.DeleteText(true); });
    menu.addSeparator();
    add(Word(9216, "&Tümünü Seç") + "\tCtrl+A", !edit.DisplayText().isEmpty(), [](TTextControl& t) { t.SelectAll(); });
    menu.exec(onScreen);
}

void ShowContextMenu(TControl& control, QPoint at, QPoint onScreen)
{
    auto* grid = dynamic_cast<TCustomGrid*>(&control);
    TPopupMenu* const ofPlace = grid ? grid->MenuAt(at.x(), at.y()) : nullptr;
    bool handled = false;
    std::as_const(control).Rare().OnContextPopup(&control, at.x(), at.y(), handled);
    if (handled && !ofPlace)
        return;
    if (TPopupMenu* menu = ofPlace ? ofPlace : PopupMenuOf(&control)) {
        menu->PopupComponent = TRef<TComponent>(&control);
        menu->Popup(onScreen.x(), onScreen.y());
    } else if (auto* edit = dynamic_cast<TTextControl*>(&control)) {
        ShowEditMenu(*edit, onScreen);
    } else if (TPopupMenu* menu = control.Form() ? control.Form()->SystemMenu.get() : nullptr) {
        menu->PopupComponent = TRef<TComponent>(&control);
        menu->Popup(onScreen.x(), onScreen.y());
    }
}
