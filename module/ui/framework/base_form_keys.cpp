// The field that has the focus, and what keys do whatever field that is.
#include "module/ui/framework/base_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/typed_names.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/framework/window_menu.h"
#include "module/ui/tools/screen_dump.h"
#include "platform/ui/closed_field.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/grid/grid_rows.h"
#include "platform/ui/screen.h"

// --- focus: the label of the field in use stands out

void TBasisKorForm::Colour(TWinControl* field, bool focused)
{
    if (!field || !field->Owner())
        return;
    // The label is found by a name derived from the field's, within the same owner, so fields of a
    // frame find the labels of that frame. A label with the keyword -999 keeps its colour.
    if (auto* label = dynamic_cast<TLabel*>(field->Owner()->FindComponent(LabelNameOf(field->Name())));
        label && label->Rare().HelpKeyword != "-999")
        label->SetFontColor(focused ? clHighlight : clDefault);
}

// As it was typed, before anything follows from it
static QDateTime DocumentDayIn(const TWinControl* field)
{
    // An invalid date means that there is nothing to ask about: the field holds no document day,
    // or its text was not changed or is no date.
    if (!field || !field->DocumentDay)
        return {};
    if (const auto* picker = dynamic_cast<const TDateTimePicker*>(field))
        return picker->DateTime();
    const auto* edit = dynamic_cast<const TCustomMaskEdit*>(field);
    return edit && edit->Modified ? CompleteDate(edit->EditText(), Today()).value_or(QDateTime()) : QDateTime();
}

void TBasisKorForm::FocusChanged(TWinControl* old, TWinControl* now)
{
    TForm::FocusChanged(old, now);
    Colour(marked.get(), false);  // not old: a handler may have moved the focus on before anybody saw it there
    Colour(now, true);
    marked = TRef<TWinControl>(now);
    // The day on arrival. CompleteField compares with it, so a day that was merely passed through
    // raises no question.
    documentDay = DocumentDayIn(now);
    // Each visible grid that the form owns hears which field has the focus now; when nothing has
    // it, none is told.
    for (int i = 0; now && i < ComponentCount(); i++)
        if (auto* grid = dynamic_cast<TCustomGrid*>(Components(i)); grid && grid->Visible())
            grid->Perform(ToGrid::FieldFocused, 0, reinterpret_cast<intptr_t>(now));
    OnChangedFocus(this, old ? old : now, now);
}

// --- keys

bool TBasisKorForm::CompleteField()
{
    // False keeps the user in the field: DialogKey then swallows the key.
    if (TakeTypedName(*this) == TTypedName::GivenUp)
        return false;
    const QDateTime day = DocumentDayIn(ActiveControl());
    // Asked before the focus moves, so that a refused day can be corrected on the spot.
    if (day.isValid() && day != documentDay && !ConfirmDistantDate(day)) {
        if (auto* edit = dynamic_cast<TCustomEdit*>(ActiveControl()))
            edit->SelectAll();
        else if (auto* picker = dynamic_cast<TDateTimePicker*>(ActiveControl())) {
            picker->AwaitFirstClick();  // he begins with the day again
            picker->ClickPart(0);
        }
        return false;
    }
    // The accepted day becomes the new measure, and another Enter on the same day does not ask
    // again.
    documentDay = day;
    return true;
}

bool TBasisKorForm::DialogKey(uint16_t key, unsigned shift)
{
    // Just plain Enter and Tab complete the field; with Shift or another modifier the key passes
    // without these checks.
    if (!shift && (key == VK_RETURN || key == VK_TAB) && !CompleteField())
        return true;
    if (TForm::DialogKey(key, shift))
        return true;
    const auto* memo = dynamic_cast<const TMemo*>(ActiveControl());
    // A memo that wants returns keeps Enter for its text.
    if (key == VK_RETURN && !shift && ActiveControl() && !(memo && memo->WantReturns)) {
        if (ActiveControl()->InheritsFrom("TCustomGrid")) {  // opens the row, as a double click does
            const bool opens(ActiveControl()->OnDblClick);
            if (opens)  // else it would begin to edit a cell
                ActiveControl()->DblClick();
            return opens;
        }
        // Leaving a field runs its handlers, and one of them may destroy the form. This is
        // therefore tested before ActiveControl is asked again below.
        const TRef<TBasisKorForm> alive(this);
        const TWinControl* from = ActiveControl();
        TWinControl* next = FindNext(from, true);
        // The comparison with `from` ends the search when it comes round to the field without
        // finding anything but links.
        while (dynamic_cast<TALinkLabel*>(next) && next != from)  // the next Enter would open it; Tab leads there
            next = FindNext(next, true);
        return FocusControl(next) || !alive || ActiveControl() != from;  // a field may move the focus on by itself
    }
    // Escape closes any form except the main one.
    if (key == VK_ESCAPE && !shift && Application().MainForm != this) {
        Close();
        return true;
    }
    return false;
}

// The program after this one among those that are open, round and round.
static void ActivateNextProgram(const TBasisKorForm& from)
{
    // Open programs share an owner, so they are found among its components. A form without an
    // owner finds none, and nothing happens.
    const TComponent* home = from.Owner();
    std::vector<TBasisKorForm*> open;
    for (int i = 0; home && i < home->ComponentCount(); i++)
        if (auto* form = dynamic_cast<TBasisKorForm*>(home->Components(i)); form && form->Visible())
            open.push_back(form);
    // With A, B and C open, A leads to B and C back to A. A form that is alone shows itself.
    if (const auto own = std::ranges::find(open, &from); own != open.end())
        (own + 1 == open.end() ? open.front() : own[1])->Show();
}

// The command stands in the menu of each list.
static bool PrintList(TWinControl& list)
{
    bool handled = false;
    if (!list.InheritsFrom("TCustomGrid"))
        return false;
    // The handler runs first, as for a right click, so that the menu is searched in the state the
    // user would see.
    list.Rare().OnContextPopup(&list, 0, 0, handled);
    TMenuItem* print = list.PopupMenu() ? list.PopupMenu()->Find(Msg(-2367, "Print")) : nullptr;
    if (print)
        print->Click();
    // Tells whether the list has the command, not whether anything was printed. On false, Ctrl+P
    // goes on to the form's print button.
    return print;
}

static bool PressButtonOf(const TForm& form, TKorButtonType type)
{
    // The first in tab order that can take the focus is pressed; a hidden or disabled one is
    // passed over.
    for (TWinControl* control : form.TabOrderList())
        if (auto* button = dynamic_cast<TKorBitButton*>(control);
            button && button->KorButtonType() == type && button->CanFocus()) {
            button->Click();
            return true;
        }
    return false;
}

bool TBasisKorForm::ControlKey(uint16_t key)
{
    TWinControl* field = ActiveControl();
    // Ctrl+F4 and Ctrl+F6 are left unhandled in a modal window and in the main form.
    const bool isProgram = !Modal() && Application().MainForm != this;
    switch (key) {
    case VK_F2: return TriggerSpeedButton(*this);
    case 'K': return OpenSabitKartForText({});
    case 'G': return SelectGridComponent(*this);
    // The conditions stand in order: without a field or a session the date lock is not asked, and
    // without its consent nothing opens.
    case 'J': return field && session && CheckDateLockForDate({5, 2}, poView) && OpenSmartCode(*this);
    case 'P': return field && (PrintList(*field) || PressButtonOf(*this, kbtnPrint));
    case VK_F4:
        if (isProgram)
            Close();
        return isProgram;
    case VK_F6:
        if (isProgram)
            ActivateNextProgram(*this);
        return isProgram;
    case VK_RETURN:
        if (!field || dynamic_cast<TMemo*>(field))
            return false;
        // A field for one to four characters cannot hold a code of five, so the key is used up and
        // the text stays. A MaxLength of 0 does not count as a limit.
        if (const auto* edit = dynamic_cast<TTextControl*>(field); edit && edit->MaxLength && edit->MaxLength < 5)
            return true;  // no code
        // "42" becomes "00042"; a text of five characters or more is left alone.
        if (const QString code = field->Text().trimmed(); code.size() < 5)
            FillField(field, PadLeftChar(code, 5, '0'));
        return true;
    // In a text field Ctrl+Left belongs to the cursor, so the host hears of it just from other
    // controls.
    case VK_LEFT:
        if (Host && !dynamic_cast<TTextControl*>(field))
            Host->KeyPressed(THostKey::Back, 1);
        return false;
    default:
        // The digit chooses which lookup fills the field. The key still counts as unhandled.
        if (key >= '0' && key <= '9')
            FillField(field, OzelRehber(key - '0'));
        return false;
    }
}

void TBasisKorForm::KeyDown(uint16_t& key, unsigned shift)
{
    TForm::KeyDown(key, shift);
    const TRef<TBasisKorForm> alive(this);
    // Kept because `key` is set to 0 once it is handled, while the data module below is to hear
    // what was pressed.
    const uint16_t pressed = key;
    if (shift == ssCtrl) {
        if (ControlKey(key))
            key = 0;
    } else if (shift == (ssCtrl | ssShift) && key == VK_F12) {
        CreateTestFileIfRequested(*this);
        return;
    } else if (Host && shift == ssAlt && key >= '0' && key <= '9')
        Host->KeyPressed(THostKey::Program, key - '0');
    else if (Host && shift == (ssCtrl | ssAlt) && key == 'M')
        Host->KeyPressed(THostKey::Menu, 0);
    else if (Host && !shift && key == VK_F4) {
        key = 0;  // a combo box would open, and take what is typed into the host's search
        Host->KeyPressed(THostKey::Back, 0);
    } else if (!shift && key == VK_F5 && Modal() && !NeedsFormNavigator() && PressButtonOf(*this, kbtnOk))
        return;  // a window that only asks has no record to save
    // The key may have closed and destroyed this form, and GetMainForm belongs to it, so `alive`
    // is tested first. The module also hears of keys that were handled above, except where a
    // branch has returned.
    if (TBasGFrmDM* module = alive ? GetMainForm() : nullptr)
        module->OnChildFormKeyDown(pressed, shift, *this);
}
