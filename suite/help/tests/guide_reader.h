// A reader of the guide at the keyboard, for its examples and pictures. What he types is written as he reads it:
// {Enter}, {F5} or {Ctrl+F2} are keys, [Hepsi] is a click on what bears that name, a cell or a line of a list too,
// [Kod rehberi] one on the magnifier beside that field, [Çalıştır 2.] one on the second that is called so, [Satış
// Faturası/Hepsi] one on the cell of that row below that title, and two brackets make it a double click. {Evet},
// {Hayır} and {Tamam} answer a box. {Sağ tık: Yenile} is a command of the menu where he stands. {Bugün}, {Dün}, {Geçen
// ay 3}, {20 gün sonra} and {Ocak} are dates: the last is the fifth of next January.
#pragma once
#include "module/ui/controls/picker.h"
#include "platform/base/window_messages.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QDate>
#include <QRegularExpression>

class TGuideReader {
public:
    QStringList Faults;  // what came otherwise than the guide says

    void Type(const QString& typed)
    {
        Expect(typed);
        while (!parts.isEmpty())
            Step();
    }
    void Expect(const QString& typed)  // typed into the next window that opens
    {
        static const QRegularExpression part("\\{[^}]+\\}|\\[\\[[^]]+\\]\\]|\\[[^]]+\\]|[^{[]+");
        parts.clear();
        for (const auto& found : part.globalMatch(typed))
            parts += found.captured();
    }
    // He goes on typing in the windows that open, until they close.
    TAnswers Answers()
    {
        TAnswers answers;
        answers.Form = [this](TForm& window) {
            if (const auto* text = dynamic_cast<TWinControl*>(window.FindComponent("memAciklama"))) {
                window.ModalResult = Answer(text->Text(), mkNotice);
                return true;
            }
            ProcessMessages();
            while (!window.ModalResult && !parts.isEmpty())
                Step();
            for (int i = 0; i < 600 && !window.ModalResult && (WaitMessage(100) || WorksStill(window)); i++)
                ProcessMessages();
            if (!window.ModalResult) {
                Faults += "the window \"" + window.Caption() + "\" stays open: " + VisibleText(window);
                window.ModalResult = mrCancel;
            }
            return true;
        };
        answers.Question = [this](const QString& text, int kind) { return Answer(text, kind); };
        return answers;
    }
    static QString VisibleText(const TForm& form)
    {
        QStringList texts;
        for (TWinControl* control : form.TabOrderList())
            if (const auto* grid = dynamic_cast<const TCustomGrid*>(control))
                grid->Draw([&](const TBounds&, const TCellLook& cell) { texts += cell.text; });
            else
                texts += control->Text();
        return texts.join('\n').simplified();
    }
private:
    static bool WorksStill(const TForm& window)
    {
        for (const TWinControl* control : window.TabOrderList())
            if (control->CanFocus() && control->TabStop)
                return false;
        return true;
    }

    int Answer(const QString& text, int kind)
    {
        if (QDate::currentDate().dayOfYear() == 1 && text.contains("başka bir yıla geçti"))
            return mrYes;  // then alone {Dün} is of another year
        static const std::pair<QString, int> answers[] = {{"{Evet}", mrYes}, {"{Hayır}", mrNo}, {"{Tamam}", mrOk}};
        for (const auto& [part, result] : answers)
            if (!parts.isEmpty() && parts[0] == part && IsQuestion(kind) == (result != mrOk)) {
                parts.removeFirst();
                return result;
            }
        Faults += "a box says \"" + text.simplified() + '"';
        return IsQuestion(kind) ? mrYes : mrOk;
    }

    void Step()
    {
        const QString part = parts.takeFirst();
        TForm* form = Screen().ActiveForm();
        if (!form)
            Faults += part + " meets no window";
        else if (part.startsWith("[["))
            ClickOn(*form, part.mid(2, part.size() - 4), true);
        else if (part[0] == '[')
            ClickOn(*form, part.mid(1, part.size() - 2), false);
        else if (part[0] != '{')
            form->Type(part.toUtf8());
        else if (const QDate day = DayOf(part); day.isValid())
            form->Type(day.toString("dd.MM.yyyy").toUtf8());
        else if (part.startsWith("{Sağ tık: "))
            RightClick(*form, part.sliced(10).chopped(1));
        else if (!Press(*form, part.mid(1, part.size() - 2)))
            Faults += part + " finds no box";
        ProcessMessages();
    }

    static QDate DayOf(const QString& part)
    {
        const QDate today = QDate::currentDate(), lastMonth = today.addMonths(-1);
        if (part.startsWith("{Geçen ay "))
            return {lastMonth.year(), lastMonth.month(), part.section(' ', 2).chopped(1).toInt()};
        if (part.endsWith(" gün sonra}"))  // a day of its own, near enough to be believed
            return today.addDays(part.sliced(1).section(' ', 0, 0).toInt());
        return part == "{Bugün}" ? today
            : part == "{Dün}"    ? today.addDays(-1)
            : part == "{Ocak}"   ? QDate(today.year() + 1, 1, 5)
                                 : QDate();
    }

    static bool Press(TForm& form, const QString& name)
    {
        static const std::pair<QString, uint16_t> keys[] = {{"Enter", VK_RETURN}, {"Tab", VK_TAB}, {"Esc", VK_ESCAPE},
            {"Delete", VK_DELETE}, {"PgUp", VK_PRIOR}, {"PgDn", VK_NEXT}, {"Yukarı", VK_UP}, {"Aşağı", VK_DOWN},
            {"Sol", VK_LEFT}, {"Sağ", VK_RIGHT}, {"Home", VK_HOME}, {"End", VK_END}, {"Boşluk", VK_SPACE}};
        const QString key = name.section('+', -1);
        unsigned shift = 0;
        for (const auto& [held, flag] : {std::pair("Ctrl+", ssCtrl), {"Alt+", ssAlt}, {"Shift+", ssShift}})
            shift |= name.contains(held) ? unsigned(flag) : 0u;
        const auto* named = std::ranges::find(keys, key, &std::pair<QString, uint16_t>::first);
        if (named != std::end(keys))
            form.Key(named->second, shift);
        else if (key.size() > 1 && key[0] == 'F' && key.mid(1).toInt())
            form.Key(uint16_t(VK_F1 + key.mid(1).toInt() - 1), shift);
        else if (key.size() == 1 && shift)
            form.Key(key[0].unicode(), shift);
        else
            return false;
        return true;
    }

    void RightClick(TForm& form, const QString& command)
    {
        TPopupMenu* const menu = PopupMenuOf(form.ActiveControl());
        if (menu)
            menu->Open(form.ActiveControl());
        TMenuItem* const item = menu ? menu->Find(command) : nullptr;
        if (item && item->Visible && item->Enabled)
            form.Event([&] { item->Click(); });
        else
            Faults += "no menu offers \"" + command + "\" in \"" + form.Caption() + '"';
    }

    static bool InUse(const TControl& control)  // false while something works in the background
    {
        return control.Enabled() && (!control.Parent() || InUse(*control.Parent()));
    }

    static int Choice(const TRadioGroup& group, const QString& name)
    {
        QStringList items = group.Items.Lines();
        return int(items.replaceInStrings("&", "").indexOf(name));
    }

    // A line of a list, or a cell of a grid: that of a row and a title, where both are named.
    static bool ClickInside(TForm& form, const QString& name, bool twice)
    {
        const QString row = name.section('/', 0, 0), title = name.section('/', 1);
        for (TWinControl* control : form.TabOrderList()) {
            if (auto* list = dynamic_cast<TCheckListBox*>(control))
                if (const int line = int(list->Items.Lines().indexOf(name)); line >= 0 && list->CanFocus()) {
                    form.Press(*list), form.Event([&] { list->UserSelect(line), list->UserCheck(line); });
                    return true;
                }
            auto* grid = dynamic_cast<TCustomGrid*>(control);
            if (!grid || !grid->CanFocus())
                continue;
            int x = -1, y = -1;
            grid->Draw([&](const TBounds& at, const TCellLook& cell) {
                if (cell.role == TCellRole::Title ? !title.isEmpty() && cell.text == title
                                                  : cell.text == row && title.isEmpty())
                    x = at.x + at.w / 2;
                if (cell.role != TCellRole::Title && cell.text == row)
                    y = at.y + at.h / 2;
            });
            if (x < 0 || y < 0)
                continue;
            form.Press(*grid);
            form.Event([&] { grid->Press(x, y, 0), grid->Lift(x, y); });
            if (twice)
                form.Event([&] { grid->DoublePress(x, y); });
            return true;
        }
        return false;
    }

    // The button that stands right behind a field.
    static TControl* Magnifier(const TControl& field)
    {
        for (TControl* other : field.Parent()->Controls())
            if (const int gap = other->Left() - field.Left() - field.Width(); dynamic_cast<TSpeedButton*>(other)
                && other->Visible() && gap >= 0 && gap < 8 && std::abs(other->Top() - field.Top()) < 8)
                return other;
        return nullptr;
    }

    // A button, a box, the tab of a page, or the field beside a text.
    void ClickOn(TForm& form, QString name, bool twice)
    {
        const bool looksUp = name.endsWith(" rehberi");
        const int nth = name.size() > 3 && name.endsWith('.') ? name.mid(name.size() - 3, 2).toInt() : 0;
        name.chop(looksUp ? 8 : nth ? 3 : 0);
        QStringList others;
        int met = 0;
        bool closed = false;
        const std::function<TControl*(TWinControl&)> search = [&](TWinControl& box) -> TControl* {
            for (TControl* child : box.Controls()) {
                auto* sheet = dynamic_cast<TTabSheet*>(child);
                const bool open = sheet && sheet->PageControl()->ActivePage() == sheet;  // perhaps one without a tab
                if (!(sheet ? open || sheet->TabVisible() : child->Visible()))
                    continue;
                const bool picture = child->Caption().isEmpty()
                    && (dynamic_cast<TToolButton*>(child)
                        || (dynamic_cast<TSpeedButton*>(child) && !dynamic_cast<TRehberBtn*>(child)));
                const QString caption = picture
                    ? child->Hint().section(" (", 0, 0)
                    : QString(child->Caption()).remove('&').remove(">>").trimmed();
                if (caption == name && (InUse(*child) || (closed && dynamic_cast<TLabel*>(child))) && ++met >= nth)
                    return child;
                if (!caption.isEmpty() && !child->AsWindow())
                    others += caption;
                if (auto* group = dynamic_cast<TRadioGroup*>(child); group && Choice(*group, name) >= 0)
                    return child;
                if (TWinControl* inner = child->AsWindow(); inner && (!sheet || open))
                    if (TControl* found = search(*inner))
                        return found;
            }
            return nullptr;
        };
        TControl* found = search(form);
        for (int i = 0; i < 50 && !found; i++) {  // he waits for what works in the background
            if (ClickInside(form, name, twice))
                return;
            WaitMessage(100);
            ProcessMessages();
            others.clear();
            met = 0;
            found = search(form);
        }
        if (!found) {  // he clicks on a closed field, too
            closed = true;
            met = 0;
            found = search(form);
        }
        if (!found) {
            Faults += "nothing is called \"" + name + "\" in \"" + form.Caption() + "\", but " + others.join(", ")
                + "; he stands in " + (form.ActiveControl() ? form.ActiveControl()->Name() : QString("nothing"));
            return;
        }
        if (auto* sheet = dynamic_cast<TTabSheet*>(found))
            form.Event([&] { sheet->PageControl()->SelectPage(sheet); });
        else if (auto* group = dynamic_cast<TRadioGroup*>(found); group && Choice(*group, name) >= 0)
            form.Press(*group), form.Event([&] { group->SetItemIndex(Choice(*group, name)); });
        else if (auto* label = dynamic_cast<TLabel*>(found); label && label->FocusControl)
            if (TControl* button = looksUp ? Magnifier(*label->FocusControl) : nullptr)
                form.Click(*button);
            else
                form.Press(*label->FocusControl);
        else
            form.Click(*found);
    }

    QStringList parts;
};
