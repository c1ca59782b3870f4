// The key of a card: what stands in its fields, and the record that it finds or begins.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_values.h"
#include <QRegularExpression>
#include <QScopedValueRollback>

QStringList TCardForm::TCardKey::Texts() const
{
    QStringList texts;
    for (const auto& [part, text] : *this)
        texts += text;
    return texts;
}

// A column that is no key gives an empty text, the same as a key that was left empty.
QString TCardForm::TCardKey::Of(const char* column) const
{
    const auto found = std::ranges::find_if(
        *this, [&](const TKeyText& one) { return qstrcmp(one.part->def->column, column) == 0; });
    return found == end() ? QString() : found->text;
}

const TCardForm::TPart* TCardForm::TCardKey::Missing() const
{
    for (const auto& [part, text] : *this)
        if (text.isEmpty() && !part->def->optional)
            return part;
    return nullptr;
}

// Asks for each text once, in the order of the keys; KeyInRow counts its columns by that. The
// result points into parts and must not outlive the form.
TCardForm::TCardKey TCardForm::KeyOf(const std::function<QString(const TPart&)>& text) const
{
    TCardKey key;
    for (const TPart& part : KeyParts())
        key.push_back({&part, text(part)});
    return key;
}

// Still names the record that was read while another key is being typed; locks and the search for
// documents go by it.
TCardForm::TCardKey TCardForm::StoredKey() const
{
    return KeyOf([](const TPart& part) { return part.stored; });
}

TCardForm::TCardKey TCardForm::TypedKey() const
{
    return KeyOf([](const TPart& part) { return TypedIn(*part.control); });
}

// ShowKey writes this form and KeyExit compares with it. If the two differed, merely passing
// through a date key would look like a new key.
static QString ShownText(const TField& field)
{
    return IsDateFieldType(field.DataType()) ? DateText(field.AsDateTime()) : field.AsString();
}

void TCardForm::ShowKey()
{
    for (const TPart& part : KeyParts()) {
        part.control->SetText(ShownText(Field(part)));
        static_cast<TKorEdit*>(part.control)->SelectAll();  // the next key is typed over it
    }
}

// In the letters of its card, and a variant by its values. What the check of the record will refuse stays as it is.
TCardForm::TCardKey TCardForm::KeyAsStored(TCardKey key)
{
    QSet<QString> known;
    // code is a reference into the copy of the key, so CodeFault corrects it in place. Its answer
    // is dropped on purpose, and a group that stands earlier in the key is used in its corrected
    // form.
    for (auto& [part, code] : key) {
        const TCardField& def = *part->def;
        if (def.lookup && !code.isEmpty() && !IsNumericFieldType(Field(*part).DataType()))
            CodeFault(def, code, def.groupField ? key.Of(def.groupField) : QString(), known);
    }
    return key;
}

TCardForm::TCardKey TCardForm::WholeKey(const TCardKey& key)
{
    if (const TPart* missing = key.Missing())
        RefuseValue(*missing, Msg(22, 167, "Must not be empty"));
    return KeyAsStored(key);
}

// Builds the WHERE text for one record: a stock STK-001 without its optional second key becomes
// one equality and one IS NULL, joined by AND. Values are written by the type of their field.
QString TCardForm::KeyCondition(const TCardKey& key, bool inAllBranches)
{
    QStringList conditions;
    for (const auto& [part, text] : key) {
        // An equality with NULL matches no row in SQL, so an empty key part needs its own test.
        if (text.isEmpty()) {
            conditions += Sql("%1 IS NULL", SqlPiece{part->def->column});
            continue;
        }
        const TFieldType type = Field(*part).DataType();
        const std::optional<QDateTime> day = ParseDate(text);
        // A date field needs a text that can be read as a date, a numeric one a whole number: 12
        // passes and 12a is refused before any SQL is built.
        if (IsDateFieldType(type) ? !day : IsNumericFieldType(type) && !IsIntegerText(text))
            RefuseValue(*part, Msg(-9502, "This value is not valid: %1").arg(text));
        const QString value = IsDateFieldType(type) ? SqlValue(*day)
            : IsNumericFieldType(type)              ? SqlValue(LocalStrToInt(text))
                                                    : SqlValue(text);
        conditions += Sql("%1 = %2", SqlPiece{part->def->column}, SqlPiece{value});
    }
    // The same code may stand in several branches, so the search keeps to the session's branch
    // unless the caller asks for all.
    if (card.ofBranch && !inAllBranches)
        conditions += BranchCondition(NeededSession().Branch());
    return conditions.join(" AND ");
}

bool TCardForm::IsStored(const TCardKey& key, const QString& table, bool inAllBranches)
{
    return TXQuery().RecSQL(
        Sql("SELECT 1 FROM %1 WHERE %2", SqlPiece{table}, SqlPiece{KeyCondition(key, inAllBranches)}));
}

void TCardForm::KeyExit(TComponent*)
{
    // ShowRecord reads this flag and then leaves the focus where the user has gone. It is reset
    // even if the key is refused.
    const QScopedValueRollback leaving(leavingKey, true);
    const TCardKey key = TypedKey();
    const bool same = std::ranges::all_of(
        key, [&](const TKeyText& one) { return one.text == ShownText(Field(*one.part)); });
    // Passing through an unchanged key must not load the record again while it is being changed or
    // begun.
    if (same && Tanim->State() >= dsEdit)
        return;
    if (!key.Missing())
        OpenRecord(KeyAsStored(key));
    else if (Tanim->State() != dsInsert)
        BeginRecord(key);
}

// As it is stored now: somebody else may have changed it since the form read it.
void TCardForm::OpenRecord(const TCardKey& key)
{
    if (!IsStored(key, card.table))
        return BeginRecord(key);
    if (Tanim->State() == dsInsert && std::ranges::any_of(lines, &TCardLines::Changed))  // they would be lost
        RefuseValue(parts[0], Msg(30777, "%1 exists. Give it another code").arg(key.Shown()));
    // Changes to the record being left are saved, with their checks, before another is looked for;
    // if they are refused, the form stays on it. A new record that was begun is dropped.
    if (Tanim->State() == dsEdit)
        Tanim->Post();
    Tanim->Cancel();
    Tanim->ReFresh();
    // The pattern matches only an empty text, so an optional key left empty is searched as #Null#
    // and the others stay as they are.
    Tanim->FindKey(key.Texts().replaceInStrings(QRegularExpression("^$"), "#Null#"));
    ShowRecord();
}

void TCardForm::BeginRecord(const TCardKey& key)
{
    if (Tanim->State() != dsInsert)
        Tanim->Insert();
    // Set after Insert, because showing a record makes ShowKey overwrite the key controls.
    for (const auto& [part, text] : key)
        part->control->SetText(text);
    // An incomplete key stays in the controls only. The fields and initial values follow once the
    // rest is typed and this runs again.
    if (key.Missing())
        return;
    TakeKey(key);
    SetInitialValues();
}

void TCardForm::TakeKey(const TCardKey& key)
{
    for (const auto& [part, text] : key) {
        TakeValue(*part, text);
        // Shown again from the field, so that the control holds the very form that KeyExit
        // compares with.
        part->control->SetText(ShownText(Field(*part)));
    }
}

void TCardForm::SetInitialValues()
{
    for (TPart& part : parts) {
        // A mark that only one record may have goes to the new record if nobody holds it yet;
        // otherwise a tick starts as H. An initial value in the definition wins over both.
        const char* const unticked = part.def->single && HolderOf(*part.def).isEmpty() ? "E" : "H";
        const char* initial = part.def->tick && !part.def->initial ? unticked : part.def->initial;
        // Only null fields are filled, so a second run, such as the one from CheckKey, does not
        // overwrite what was typed.
        if (!initial || !Field(part).IsNull())
            continue;
        Field(part).Set(initial);
        // The initial value counts as stored, so OfferToSave does not take an untouched new record
        // for one with typed values.
        part.stored = Field(part).AsString();
    }
    OfferDays(nullptr);
}

// A link that brings more than the code proposes a new record; it changes no stored one.
void TCardForm::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    TCardKey key = KeyOf([](const TPart&) { return QString(); });
    std::vector<std::pair<const TPart*, QString>> proposed;
    for (const TControlValue& value : values) {
        const QString text = value.Value.trimmed();
        const auto part = std::ranges::find_if(parts, [&](const TPart& one) {
            const QString column = QString(one.def->column).remove('_');
            // The name in a link may be the link name of the field, or its column without
            // underscores in any letter case: SubeKodu finds SUBE_KODU.
            return value.Name == one.def->linkName || value.Name.compare(column, Qt::CaseInsensitive) == 0;
        });
        if (part == parts.end() || text.isEmpty())
            continue;
        // The keys stand first in parts, so a position below the size of the key is a key part.
        // Other values wait until the record is known.
        if (const size_t place = size_t(part - parts.begin()); place < key.size())
            key[place].text = text;
        else
            proposed.push_back({&*part, text});
    }
    // A whole key finds or begins its record, part of one begins a new record, and a link without
    // any key leaves the current record in place.
    if (!key.Missing())
        OpenRecord(key);
    else if (!key.Texts().join(QString()).isEmpty())
        BeginRecord(key);
    for (const auto& [part, text] : proposed)
        if (Tanim->State() == dsInsert)
            TakeValue(*part, Field(*part).DataType() == ftString ? text.left(Field(*part).Size()) : text);
}
