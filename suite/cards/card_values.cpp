/*
 * Turns the text in a card's controls into database values and back, and gives the reason when a
 * value or code is refused. TypedIn fetches the text and TypedValue makes a value of it, where
 * null stands for an empty field and nullopt for text that does not fit. ValueFault judges
 * emptiness and range, CodeFault looks codes up and rewrites them as stored, and ShownValue goes
 * the other way. CodeFault remembers the codes it has found in a set that its caller owns.
 */
#include "suite/cards/card_values.h"
#include "module/core/format/dates.h"
#include "module/core/format/day_names.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/text/code_spellings.h"
#include "module/data/value_lists.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/variant_search.h"
#include "suite/cards/card_lookups.h"

QString TypedIn(const TWinControl& field)
{
    const auto* date = dynamic_cast<const TCustomMaskEdit*>(&field);
    if (!date || !date->IsDateMask())
        return field.Text().trimmed();
    const auto day = CompleteDate(date->EditText(), Today());
    // Text that makes no day is passed on instead of dropped, because TypedValue would read an
    // empty text as a null value.
    return day ? DateText(*day) : date->IsBlank() ? QString() : date->Text().trimmed();
}

// Ticks, choices and times are tried before the column type, so a numeric column with choices
// takes a label as well as its value.
std::optional<QVariant> TypedValue(const TCardField& field, TFieldType type, const QString& text)
{
    const auto isOneOf = [&](const QStringList& words) { return words.contains(text, Qt::CaseInsensitive); };
    if (text.isEmpty())
        return QVariant();
    if (field.tick) {
        const bool yes = isOneOf({"E", "Evet", "1"});
        // HAYIR stands beside Hayır because ignoring case does not make a dotless ı equal to I.
        return yes || isOneOf({"H", "Hayır", "HAYIR", "0"}) ? std::optional<QVariant>(yes ? "E" : "H") : std::nullopt;
    }
    if (!field.choices.empty()) {
        const auto choice = std::ranges::find_if(field.choices,
            [&](const TCardChoice& one) { return text == one.value || SameCode(text, InvoiceText(one.label)); });
        return choice == field.choices.end() ? std::nullopt : std::optional<QVariant>(choice->value);
    }
    if (field.time) {
        const QTime time = QTime::fromString(text, "H:m");
        return time.isValid() ? std::optional<QVariant>(QDateTime(QDate(2000, 1, 1), time)) : std::nullopt;
    }
    if (IsDateFieldType(type)) {
        const std::optional<QDateTime> day = ParseDate(text);
        return day ? std::optional<QVariant>(*day) : std::nullopt;
    }
    // A day name gives its place in the week list, counted from 1. Other text goes on to the
    // numeric test, so in a numeric column the number itself can be typed too.
    if (field.dayOf) {
        const QStringList week = DayNames(true);
        const auto day = std::ranges::find_if(week, [&](const QString& name) { return SameCode(text, name); });
        if (day != week.end())
            return int(day - week.begin()) + 1;
    }
    if (IsNumericFieldType(type)) {
        const bool good = type == ftFloat ? IsFloatText(text) : IsIntegerText(text);
        return good ? std::optional<QVariant>(TextToFloat(text)) : std::nullopt;
    }
    if (field.grouped)
        return QString(text).remove(' ').toUpper();
    return text;
}

QString ShownValue(const TCardField& field, TFieldType type, const QVariant& value, int decimals)
{
    if (value.isNull())
        return {};
    if (field.tick)
        return value.toString() == "E" ? Msg(1085, "Yes") : Msg(1086, "No");
    for (const TCardChoice& choice : field.choices)
        if (value.toString() == choice.value)
            return InvoiceText(choice.label);
    if (field.time)
        return value.toDateTime().toString("HH:mm");
    if (IsDateFieldType(type))
        return DateText(value.toDateTime());
    return type == ftFloat ? FormatNDSValue(value.toDouble(), decimals) : value.toString();
}

// Zero in a numeric column counts as empty, except where the field has choices, since 0 may be one
// of them.
bool IsEmptyValue(const TCardField& field, TFieldType type, const QVariant& value)
{
    return value.toString().trimmed().isEmpty()
        || (IsNumericFieldType(type) && value.toDouble() == 0 && field.choices.empty());
}

QString ValueFault(const TCardField& field, TFieldType type, const QVariant& value)
{
    if (IsEmptyValue(field, type, value))
        return field.required ? Msg(22, 167, "Must not be empty") : QString();
    // The initial value passes without a range check, so a numeric field that starts at -1 keeps
    // it while -2 is refused.
    if (!IsNumericFieldType(type) || value.toString() == field.initial)
        return {};
    if (value.toDouble() < 0)
        return Msg(30168, "Must not be negative.");
    return field.most && value.toDouble() > field.most ? Msg(30169, "At most %1.").arg(field.most) : QString();
}

QString CodeFault(const TCardField& field, QString& codes, const QString& group, QSet<QString>& known)
{
    // Only codes that exist are remembered, so a missing one is looked up again the next time.
    const auto isKnown = [&](const QString& code) {
        const QString place = QStringList{field.lookup->table, group, code}.join(' ');
        const bool exists = known.contains(place) || CodeExists(*field.lookup, code, group);
        if (exists)
            known += place;
        return exists;
    };
    const QStringList typed = field.several ? FilterValues(codes) : QStringList{codes};
    QStringList stored;
    for (const QString& code : typed) {
        const QStringList spellings = CodeSpellings(code);
        if (const auto found = std::ranges::find_if(spellings, isKnown); found != spellings.end())
            stored += *found;
        else if (field.lookup != &lookups::Variants)
            return Msg(30170, "%1 is not defined.").arg(code);
        else if (const QString variant = VariantCodeOf(code, CodesWithin(*field.lookup, group)); !variant.isEmpty())
            stored += variant;
        else
            return Msg(34804, "The stock has no variant \"%1\".").arg(code);
    }
    if (stored != typed)
        codes = stored.join(';');
    return {};
}

// Columns are split at spaces and paired with the key values by position, the count of conditions
// so far being the index. The key needs at least as many values as there are columns.
SqlPiece NamesCard(const TCardColumn& there, const QStringList& key)
{
    QStringList conditions;
    for (const QString& column : QString(there.columns).split(' '))
        conditions += Sql("%1 = %2", SqlPiece{column}, key[conditions.size()]);
    return {conditions.join(" AND ")};
}
