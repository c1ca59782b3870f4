#include "module/ui/controls/typed_names.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/definition_form.h"
#include "module/ui/framework/form_services.h"
#include "platform/base/turkish.h"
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

// Every word stands in the code or in the name.
static TTableCondition HoldsWords(const QStringList& words, const QString& code, const QString& name)
{
    const bool patterns = NeededSession().Connection().kind() == dtPostgreSQL;
    TTableCondition condition;
    for (const QString& word : words)
        condition.And(code + (patterns ? " ~ $1 OR " : " LIKE $1 OR ") + name + (patterns ? " ~ $1" : " LIKE $1"),
            {patterns ? SearchPattern(word) : '%' + word + '%'});
    return condition;
}

// The code as its card has it, though it was typed in other letters: "kaya", or "istanbul" for ISTANBUL. Nothing where
// it stands so already, or no card has it. A new card may be KIR beside KİR.
static QString StoredCode(const QString& table, const QString& codes, const QString& typed, bool mayBeNew)
{
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    const std::string select = QString("select %2 from %1 where %2").arg(table, codes).toStdString();
    if (connection.kind() != dtPostgreSQL  // the others compare without regard to case
        || connection.run(select + "=$1 limit 1", {typed.toStdString()})->rows())
        return {};
    const auto plain = [&](const QString& code) {
        return mayBeNew ? code.toUpper() : UpperCaseForDB(code).replace(u'İ', u'I');
    };
    const auto found = connection.run(select + " ~ $1", {('^' + SearchPattern(typed) + '$').toStdString()});
    QString stored;
    for (size_t row = 0; row < found->rows(); row++) {
        const QString code = QString::fromStdString(std::string(found->text(row, 0).value()));
        if (SameCode(code, typed))
            return code;
        if (plain(code) == plain(typed))
            stored = code;
    }
    return stored;
}

// A definition may begin a new record with the code in this field.
static bool MayBeginRecord(TForm& form, TTextControl& field)
{
    return dynamic_cast<TTanimFrm*>(&form) && !(field.DataLink() && field.DataLink()->Field());
}

// Every field that takes a card's code: of customers, stocks, accounts, projects, salespeople and groups.
static bool TakeStoredCode(TForm& form)
{
    // Other keys are numbers, as those of depots and branches.
    static const QStringList cards{"CARI_KOD", "STOK_KODU", "HESAP_KODU", "PROJE_KODU", "PLASIYER_KODU", "GRUP_KOD"};
    auto* field = dynamic_cast<TTextControl*>(form.ActiveControl());
    if (!field || !field->Parent() || field->ReadOnly() || !field->Modified)
        return false;
    const QString typed = field->Text().trimmed();
    const TRehberBtn* picker =
        std::ranges::any_of(typed, [](QChar c) { return c.isLetter(); }) ? PickerOf(*field) : nullptr;
    if (!picker || picker->MultipleChoice || picker->LUReturnFieldId > 1 || picker->LUTableName.isEmpty()
        || picker->LUFields.empty() || !cards.contains(QLatin1StringView(picker->LUFields[0].field)))
        return false;
    const QString stored = StoredCode(
        picker->LUTableName, picker->LUFields[0].field, typed, MayBeginRecord(form, *field));
    if (!stored.isEmpty())
        SetControlText(field, stored);
    return !stored.isEmpty();
}

static TTypedName Find(TForm& form, bool beginnings)
{
    if (TakeStoredCode(form))
        return TTypedName::Taken;
    auto* field = dynamic_cast<TTextControl*>(form.ActiveControl());
    const QString typed = field && field->Parent() && !field->ReadOnly() ? field->Text().trimmed() : QString();
    if (typed.size() < 2 || (!beginnings && !LooksLikeName(typed)))
        return TTypedName::None;
    if (MayBeginRecord(form, *field))
        return TTypedName::None;
    const TRehberBtn* picker = PickerOf(*field);
    if (!picker || !picker->Enabled() || picker->MultipleChoice || picker->LUReturnFieldId > 1
        || picker->LUFields.size() < 2
        || !(picker->LUTableName.startsWith("CASABIT") || picker->LUTableName == u"STSABIT"
            || picker->LUTableName == u"STOKREHBER"))
        return TTypedName::None;
    const QString table = picker->LUTableName, codes = picker->LUFields[0].field, names = picker->LUFields[1].field;
    const QString upper = UpperCaseForDB(typed);
    const auto known = NeededSession().Connection().run(
        QString("select count(*) from %1 where %2=$1 or %2 %3 $2")
            .arg(table, codes, beginnings ? "=" : "like")
            .toStdString(),
        {typed.toStdString(), (beginnings ? upper : upper + '%').toStdString()});
    if (known->text(0, 0) != "0")  // a code, or the beginning of a range of them
        return TTypedName::None;
    TTableSearch search(table, {codes, names},
        HoldsWords(typed.simplified().split(' '), codes, names)
            .And(picker->LURestriction.text, picker->LURestriction.values));
    const auto found = search.Find({}, 2);  // the database looks for them, and stops at the third
    if (found.empty())
        return TTypedName::None;
    QString chosen = search.Text(found[0], 0);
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
