/*
 * Gives access letters in two steps. Collect walks the whole form and gathers the letters in use
 * and the buttons without one; then MarkButtons gives each of these a letter that is still free.
 * Letters must all be known before the first is given out.
 */
#include "module/ui/framework/access_keys.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/form.h"

static bool NeedsLetter(const TControl& control)
{
    // Tab reaches a button with a tab stop, so it needs no letter.
    if (const auto* button = dynamic_cast<const TButton*>(&control))
        return !button->TabStop;
    return dynamic_cast<const TToolButton*>(&control)
        || (dynamic_cast<const TSpeedButton*>(&control) && !dynamic_cast<const TRehberBtn*>(&control));
}

static void Collect(const TWinControl& parent, std::u16string& taken, std::vector<TControl*>& buttons)
{
    // Letters of the buttons directly in this parent, whereas `taken` runs through the whole form.
    std::u16string here;
    for (TControl* control : parent.Controls()) {
        const char16_t letter = AccessKey(control->Caption());
        const bool button = letter && dynamic_cast<TButton*>(control);
        if (button && here.find(letter) != here.npos) {  // the one beside it would take every press
            control->SetCaption(QString(control->Caption()).remove('&'));
            buttons.push_back(control);
        } else if (letter)
            taken += letter;
        else if (NeedsLetter(*control))
            buttons.push_back(control);
        if (button)
            here += letter;
        if (const TWinControl* window = control->AsWindow())
            Collect(*window, taken, buttons);
    }
}

void MarkButtons(TForm& form)
{
    std::u16string taken;
    std::vector<TControl*> buttons;
    Collect(form, taken, buttons);
    for (TControl* button : buttons) {
        const QString caption = button->Caption();
        // The first free letter of the caption wins: with K taken and A free, "Kaydet" becomes
        // "K&aydet". A caption without a free letter stays as it is.
        for (qsizetype i = 0; i < caption.size(); i++) {
            const char16_t letter = FoldedKey(caption[i].unicode());
            if (letter < 'A' || letter > 'Z' || taken.find(letter) != taken.npos)
                continue;
            taken += letter;
            button->SetCaption(QString(caption).insert(i, '&'));
            break;
        }
    }
}
