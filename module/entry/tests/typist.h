// Somebody who changes every field of a form, for tests.
#pragma once
#include "module/core/format/numbers.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// Filled by the answers below with messages that are not questions. Change clears it before it
// types and takes an empty list after Tab as consent.
inline QStringList told;  // what he was shown

inline QString ValueOf(const TWinControl& field)
{
    if (const auto* box = dynamic_cast<const TCheckBox*>(&field))
        return box->Checked() ? "on" : "off";
    if (const auto* group = dynamic_cast<const TRadioGroup*>(&field))
        return QString::number(group->ItemIndex());
    const QString text = field.Text().trimmed();
    // Amounts are parsed and formatted anew, so two spellings of one number compare as equal.
    return IsFloatText(text) ? FormatAmount(ParseAmount(text)) : text;
}

// Somebody who types. What a field refuses he takes back, and goes on.
class TTypist {
public:
    TTypist(TForm& window, std::function<bool(const QString& field)> leaves) : form(&window), leaves(std::move(leaves))
    {}

    // The first record of an empty table.
    void BeginWhereNothingIs()
    {
        // A check box has a state even where there is no record, so it proves nothing. On a form
        // without linked fields none has a value either, and F8 is pressed there too.
        const auto hasValue = [](TWinControl* field) {
            return field->DataLink() && !dynamic_cast<TCheckBox*>(field) && !field->Text().trimmed().isEmpty();
        };
        if (std::ranges::none_of(form->TabOrderList(), hasValue))
            Press(VK_F8);
    }

    void ChangeAll(const TWinControl* within = nullptr)  // none: the whole form, page by page
    {
        std::vector<TWinControl*> all = form->TabOrderList();
        if (within)
            std::erase_if(all, [&](const TWinControl* field) { return !within->Contains(field); });
        const std::vector<TRef<TWinControl>> fields(all.begin(), all.end());  // a change may make others anew
        const auto linked = [](TWinControl* field) { return field->DataLink() != nullptr; };
        const bool ofRecord = std::ranges::any_of(all, linked);  // then the others are its key
        for (const TRef<TWinControl>& field : fields) {
            if (!Open())
                return;
            // An unlinked field beside linked ones is changed only while it is empty. If it shows
            // a code, typing over it could lead to another record.
            const bool key = field && ofRecord && !linked(field.get());  // of a record that is there already, or begins
            if (!field || field->Chars < 0 || leaves(field->Name()) || (key && !field->Text().trimmed().isEmpty()))
                continue;
            // With a page given, the caller has to have it in front; fields that are not showing
            // are passed over.
            if (!within)
                ShowPageOf(*field);
            if (field->Showing() && field->Usable())
                Change(field);
        }
    }
    QMap<QString, QString> Shown() const
    {
        // Values are read at the time of the call, since a later change may have altered an
        // earlier field. Fields that no longer exist are skipped.
        QMap<QString, QString> values;
        for (const TRef<TWinControl>& field : changed)
            if (field)
                values[field->Name()] = ValueOf(*field);
        return values;
    }
    // Of what a refused save leads to: that field, or the one before it that made it necessary. Empty: neither changed.
    QString Culprit() const
    {
        if (!Open() || !form->ActiveControl())
            return {};
        // Looks for the changed field with the highest tab position that is not beyond the focus.
        // With changes at 3, 5 and 9 and the focus at 7, it is the one at 5.
        const int stop = form->TabPosition(form->ActiveControl());
        const TWinControl* nearest = nullptr;
        for (const TRef<TWinControl>& field : changed)
            if (field && form->TabPosition(field.get()) <= stop
                && (!nearest || form->TabPosition(field.get()) > form->TabPosition(nearest)))
                nearest = field.get();
        return nearest ? nearest->Name() : QString();
    }
    bool Open() const { return form && form->Visible(); }
    void Press(uint16_t key)
    {
        if (Open())
            form->Guard([&] { form->Key(key); });
        // The key may start background work, so the form's workers are waited for before anybody
        // looks at the result. The form is asked again in the loop because the key may have closed
        // it.
        ProcessMessages();
        for (int i = 0; form && i < form->ComponentCount(); i++)
            if (auto* worker = dynamic_cast<TKorBackgroundWorker*>(form->Components(i)))
                worker->WaitFor();
    }
private:
    void ShowPageOf(const TWinControl& field)
    {
        // Climbs from the field outwards, since a tab sheet can lie within another; each visible
        // one on the way is brought to the front.
        for (TWinControl* around = field.Parent(); around; around = around->Parent())
            if (auto* page = dynamic_cast<TTabSheet*>(around);
                page && page->TabVisible() && page->PageControl()->ActivePage() != page)
                form->Guard([&] { page->PageControl()->SelectPage(page); });
    }

    void Change(const TRef<TWinControl>& field)
    {
        // The raw text is kept for putting back, the normalised value for telling whether anything
        // changed.
        const QString before = field->Text(), value = ValueOf(*field);
        told.clear();
        if (!Enter(*field) || (field && ValueOf(*field) == value))
            return;
        Press(VK_TAB);
        // Only a change that brought no message is remembered, so Shown and Culprit know nothing
        // of refused ones.
        if (told.isEmpty())
            return changed.push_back(field);
        if (!field || !Open() || !dynamic_cast<TCustomEdit*>(field.get()))
            return;
        // The old text is followed by another Tab, so the field is left once more, now with the
        // value it had before.
        form->Guard([&] { form->FocusControl(field.get()); });
        form->Guard([&] { field->SetTextFromOutside(before); });
        Press(VK_TAB);
    }

    // False: there is nothing that it would take.
    bool Enter(TWinControl& field)
    {
        if (auto* box = dynamic_cast<TCheckBox*>(&field)) {
            form->Guard([&] { form->Click(*box); });
            return true;
        }
        auto* list = dynamic_cast<TComboBox*>(&field);
        if (auto* group = dynamic_cast<TRadioGroup*>(&field); group || list) {
            const int count = list ? list->Items.Count() : group->Items.Count();
            // Takes the next item and wraps round: of three items, index 2 leads to 0, and so does
            // -1, where nothing is chosen. The divisor is at least 1, so an empty list does not
            // divide by zero.
            const int next = ((list ? list->ItemIndex() : group->ItemIndex()) + 1) % std::max(count, 1);
            form->Guard([&] { list ? list->UserSelect(next) : group->UserSelect(next); });
            return count > 1;
        }
        if (auto* date = dynamic_cast<TDateTimePicker*>(&field)) {
            form->Guard([&] { date->UserPick(date->DateTime().addDays(-1)); });
            return true;
        }
        auto* edit = dynamic_cast<TCustomEdit*>(&field);
        if (!edit || edit->ReadOnly())
            return false;
        form->Guard([&] { form->FocusControl(edit); });
        if (!Open() || !edit->Focused())
            return false;
        // A made-up code may name no record, so a field with a usable picker gets its value from
        // there; PickOrLeave chooses the row.
        if (TRehberBtn* picker = PickerOf(*edit)) {
            form->Guard([&] { form->Click(*picker); });
            return true;
        }
        edit->SelectAll();
        auto* mask = dynamic_cast<TCustomMaskEdit*>(edit);
        // The eight digits make a valid date whether the day or the month comes first.
        form->Guard([&] { form->Type(mask && mask->IsDateMask() ? "05012027" : "7"); });
        return true;
    }

    TRehberBtn* PickerOf(const TWinControl& field) const
    {
        for (int i = 0; i < form->ComponentCount(); i++)
            if (auto* picker = dynamic_cast<TRehberBtn*>(form->Components(i));
                picker && picker->LUCustomEdit == &field && picker->Usable())
                return picker;
        return nullptr;
    }

    const TRef<TForm> form;
    const std::function<bool(const QString& field)> leaves;
    std::vector<TRef<TWinControl>> changed;
};

// Of a picker the second row, which is not what the field begins with.
inline bool PickOrLeave(TForm& form)
{
    // Down moves from the first row to the second, and Return takes it.
    if (form.ClassName() == "TabloRehberFrm") {
        form.Key(VK_DOWN);
        form.Key(VK_RETURN);
    }
    // No result yet means that nothing was chosen or that this is some other form. It is closed,
    // or the modal loop would go on waiting.
    if (!form.ModalResult)
        form.Close();
    return true;
}

inline TAnswers TypistsAnswers()
{
    return {.Form = PickOrLeave,
        .Question =
            [](const QString& text, int kind) {
                // A question is answered with yes and not noted, because it is no refusal.
                if (!IsQuestion(kind))
                    told += text;
                return IsQuestion(kind) ? int(mrYes) : int(mrOk);
            },
        .Dialog = [](TCommonDialog&) { return int(mrCancel); }};
}
