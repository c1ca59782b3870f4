#include "module/ui/controls/typed_names.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/definition_form.h"
#include "module/ui/framework/form_services.h"
#include "platform/ui/form.h"

// Codes have digits and no blanks, so that most are known without a look into the table.
static bool LooksLikeName(const QString& text)
{
    const auto has = [&](auto is) { return std::ranges::any_of(text, is); };
    return has([](QChar c) { return c.isLetter(); })
        && (text.contains(' ') || !has([](QChar c) { return c.isDigit(); }));
}

static const TRehberBtn* PickerOf(const TWinControl& field)
{
    for (TControl* beside : field.Parent()->Controls())
        if (const auto* button = dynamic_cast<TRehberBtn*>(beside); button && button->LUCustomEdit == &field)
            return button;
    return nullptr;
}

static TTypedName Find(TForm& form, bool beginnings)
{
    auto* field = dynamic_cast<TTextControl*>(form.ActiveControl());
    const QString typed = field && field->Parent() && !field->ReadOnly() ? field->Text().trimmed() : QString();
    if (typed.size() < 2 || (!beginnings && !LooksLikeName(typed)))
        return TTypedName::None;
    // a definition may begin a new record with this code
    if (dynamic_cast<TTanimFrm*>(&form) && !(field->DataLink() && field->DataLink()->Field()))
        return TTypedName::None;
    const TRehberBtn* picker = PickerOf(*field);
    if (!picker || !picker->Enabled() || picker->MultipleChoice || picker->LUReturnFieldId > 1
        || picker->LUFields.size() < 2
        || !(picker->LUTableName.startsWith("CASABIT") || picker->LUTableName == u"STSABIT"
            || picker->LUTableName == u"STOKREHBER"))
        return TTypedName::None;
    const db::Cell text = typed.toStdString(), upper = UpperCaseForDB(typed).toStdString();
    if (NeededSession()
            .Connection()
            .run((QString("select 1 from %1 where %2 in ($1,$2)").arg(picker->LUTableName, picker->LUFields[0].field))
                     .toStdString(),
                {text, upper})
            ->rows())
        return TTypedName::None;
    TTableSearch search(
        picker->LUTableName, {picker->LUFields[0].field, picker->LUFields[1].field}, picker->LURestriction);
    const auto found = search.Find(typed, 2);
    if (found.empty())
        return TTypedName::None;
    const QString code = search.Text(found[0], 0);
    if (!beginnings && code.startsWith(typed, Qt::CaseInsensitive))  // it begins a range of codes
        return TTypedName::None;
    QString chosen = code;
    if (found.size() > 1) {
        const auto row = ShowTablePicker({.table = picker->LUTableName,
            .columns = picker->LUFields,
            .restriction = picker->LURestriction,
            .caption = picker->LUFormCaption,
            .text = typed});
        if (!row)
            return TTypedName::GivenUp;
        chosen = row->Key();
    }
    SetControlText(field, chosen);
    return TTypedName::Taken;
}

TTypedName TakeTypedName(TForm& form) { return Find(form, false); }
TTypedName FindTypedCode(TForm& form) { return Find(form, true); }
