/*
 * Puts the texts of a form and of the components it owns into the user's language, taking each Tag
 * as a message number in one catalogue. TranslateForm handles the form's own caption and hint,
 * then TranslateParts walks down the owned components and hands them to Translate. DoMakeUpperCase
 * is a separate pass over captions that already stand, so it has to run after the translation,
 * which would otherwise overwrite its work.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/translate.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/data_controls.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/grid/string_grid.h"

namespace {
// Texts that explain the caption whose number stands before theirs. After most captions stands something else.
constexpr intptr_t kHints[] = {1863, 3474, 3633, 5413, 22340, 31924};

struct TTexts {
    int catalogue;
    // Zero is the Tag of a component without a message, so it is ruled out before the catalogue is
    // asked.
    bool Has(intptr_t number) const { return number && HasModuleMessageText(int(number), catalogue); }
    QString Text(intptr_t number) const { return GetModuleMessageText(int(number), catalogue); }
    QString Plain(intptr_t number) const { return Text(number).remove('&'); }
    QString Hint(intptr_t tag) const
    {
        // Numbers are counted away from zero. Tag 1862 looks at 1863, which kHints lists, and gets
        // that text as its hint; tag 1863 looks at 1864 and gets none.
        const intptr_t next = tag < 0 ? tag - 1 : tag + 1;
        return std::ranges::find(kHints, next) != std::end(kHints) && Has(next) ? Plain(next) : QString();
    }
};

void TranslateItems(TStrings& items, const TTexts& texts, intptr_t first, int step)
{
    // With first = 102 and step = 2 the items take messages 102, 104 and 106. An item whose number
    // has no message keeps its words.
    for (int i = 0; i < items.Count(); i++)
        if (texts.Has(first + i * step))
            items.Set(i, texts.Text(first + i * step));
}

void Translate(TComponent& component, const TTexts& texts)
{
    const intptr_t tag = component.Tag;
    if (auto* item = dynamic_cast<TMenuItem*>(&component)) {
        item->Caption = texts.Has(tag) ? texts.Text(tag) : InLanguage(item->Caption);
        return;
    }
    auto* control = dynamic_cast<TControl*>(&component);
    if (control && !tag)  // a constructor may have given it words
        control->SetCaption(InLanguage(control->Caption()));
    if (!control || !tag)
        return;
    // List boxes and combo boxes return here, so their caption and hint stay untouched.
    if (auto* list = dynamic_cast<TListBox*>(control))
        return TranslateItems(list->Items, texts, tag, 1);
    if (auto* combo = dynamic_cast<TComboBox*>(control))
        return TranslateItems(combo->Items, texts, tag + 2, 1);
    // Tag 100 gives a radio group the items 102, 104, 106, where a combo box takes 102, 103, 104.
    // The group goes on to get its caption below.
    if (auto* group = dynamic_cast<TDBRadioGroup*>(control))
        TranslateItems(group->Items, texts, tag + 2, 2);
    const bool speed = dynamic_cast<TSpeedButton*>(control), tool = dynamic_cast<TToolButton*>(control);
    // An existing caption survives when its number has no message. A speed button keeps its
    // caption and shows the text as a hint; a tool button gets both.
    if (!speed && (texts.Has(tag) || control->Caption().isEmpty()))
        control->SetCaption(texts.Text(tag));
    if (speed || tool)
        control->SetHint(texts.Plain(tag));
    else if (const QString hint = texts.Hint(tag); !hint.isEmpty())
        control->SetHint(hint);
}

void TranslateParts(TComponent& owner, const TTexts& texts)
{
    for (int i = 0; i < owner.ComponentCount(); i++) {
        TComponent& part = *owner.Components(i);
        if (dynamic_cast<TRehberBtn*>(&part))
            continue;  // makes its own hint
        Translate(part, texts);
        // A radio group or an owned form is translated itself, but its own components are not
        // entered.
        if (!dynamic_cast<TRadioGroup*>(&part) && !dynamic_cast<TForm*>(&part))
            TranslateParts(part, texts);
    }
}
}

void TranslateForm(TForm& form, int catalogue)
{
    const TTexts texts{catalogue};
    if (texts.Has(form.Tag)) {
        form.SetCaption(texts.Plain(form.Tag));
        // The class is tested by name, which spares this file its declaration. Other forms lose an
        // old hint when Hint returns nothing.
        if (!form.InheritsFrom("TFrmBeyannameBase"))
            form.SetHint(texts.Hint(form.Tag));
    } else {
        form.SetCaption(InLanguage(form.Caption()));
    }
    TranslateParts(form, texts);
}

void DoMakeUpperCase(TComponent& owner)
{
    const QLocale language(
        CurrentSession() && CurrentSession()->State().AktifKorvanDilNo == 1 ? QLocale::English : QLocale::Turkish);
    const auto upper = [&](QString text) {
        // The dotted capital is put in by hand, so the result does not depend on how toUpper
        // treats 'i': "Liste" becomes "LİSTE" in Turkish and "LISTE" in English.
        return language.toUpper(language.language() == QLocale::Turkish ? text.replace('i', u'İ') : text);
    };
    for (int i = 0; i < owner.ComponentCount(); i++) {
        TComponent* part = owner.Components(i);
        if (auto* page = dynamic_cast<TTabSheet*>(part))
            page->SetCaption(upper(page->Caption()));
        else if (auto* list = dynamic_cast<TStringGrid*>(part))
            for (int col = 0; list->FixedRows() && col < list->ColCount(); col++)
                list->SetCells(col, 0, upper(list->Cells(col, 0)));
        else if (auto* grid = dynamic_cast<TGridControl*>(part))
            for (int col = 0; col < grid->View().ColCount(); col++)
                grid->View().Cols(col).Caption = upper(grid->View().Cols(col).Caption);
        else if (dynamic_cast<TFrame*>(part))
            DoMakeUpperCase(*part);
    }
}
