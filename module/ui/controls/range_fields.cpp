/*
 * Works the fields of a range. Leaving a TRangeEdit completes its code, may check it against the
 * picker's table and may pass it on to the end field through FollowBegin, which spares an end that
 * somebody typed. TRangeBegin is stricter: a new code at the beginning replaces the end whatever
 * it was. TCodeRangeFields and TDateRangeFields build such pairs under one name and read or set
 * both ends together.
 */
#include "module/ui/controls/range_fields.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/data/cards/official_number.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/number_typing.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/links/label_link.h"
#include "platform/base/turkish.h"

TKorLabel* LabelOf(const TControl& field)
{
    return dynamic_cast<TKorLabel*>(field.Owner()->FindComponent(LabelNameOf(field.Name())));
}

void ShowField(TControl& field, bool on, const char* button)
{
    field.SetVisible(on);
    if (TKorLabel* label = LabelOf(field))
        label->SetVisible(on);
    if (auto* picker = button ? dynamic_cast<TControl*>(field.Owner()->FindComponent(button)) : nullptr)
        picker->SetVisible(on);
}

static bool PickerLists(const TPickerDef& picker, const QString& code, const QString& table)
{
    // An empty restriction would leave empty brackets behind And, which is no valid SQL.
    const QString restriction = *picker.restriction ? picker.restriction : "1 = 1";
    return TXQuery().RecSQL(Sql("Select %1 From %2 Where %1 = %3 And (%4)", SqlPiece{picker.columns[0].field},
        SqlPiece{table}, code, SqlPiece{restriction}));
}

// A picker that asks by itself has no table here: then any document counts.
bool TRangeEdit::Lists(const QString& number) const
{
    // The table set at the button goes before that of the definition.
    if (Def.lookup)
        return PickerLists(*Def.lookup, number, Picker ? Picker->LUTableName : Def.lookup->table);
    return TXQuery().RecSQL(Sql("Select 1 From FATUIRS Where FATIRS_NO = %1 Union All Select 1 From SIPAMAS"
                                " Where FATIRS_NO = %1",
        number));
}

QString TRangeEdit::Code() const
{
    // The number is completed by trying it against Lists, so asking for a padded code can query
    // the database.
    return Def.padded ? WholeDocumentNumber(Text(), [this](const QString& number) { return Lists(number); })
                      : Text().trimmed();
}

void TNumberRangeEdit::Declare(const TDef& def)
{
    TDef whole = def;
    whole.max = OfficialNumberLength;
    TRangeEdit::Declare(whole);
    Def.lookup = def.lookup;
    Def.padded = true;
    SetCharCase(ecUpperCase);
}

void TNumberRangeEdit::JoinWith(TNumberRangeEdit& end)
{
    Upper = &end;
    // DoExit needs both Upper and this flag before it copies.
    Def.copied = true;
}

// One that followed does so again, unless it has become the end of a range.
void FollowBegin(const QString& begin, TTextControl& end, QString& copy)
{
    // With "100" copied to the end, a beginning of "200" moves the end to "200", while "050"
    // leaves it and makes a real range.
    if (const QString last = end.Text().trimmed();
        last.isEmpty() || (last == copy && (begin.isEmpty() || ComesBefore(last, begin))))
        end.SetText(copy = begin);
}

void TRangeBegin::Leave(const QString& begin, TTextControl& end, bool clears)
{
    // left takes the new code even when the end stays, so the next exit compares with this one.
    const QString code = begin.trimmed(), before = std::exchange(left, code), last = end.Text().trimmed();
    // From "A" to "B" an end "Z" becomes "B". Clearing the beginning then empties an end that is
    // still "B", but keeps "C" unless clears is set.
    if (last.isEmpty() || (code != before && (clears || !code.isEmpty() || last == before)))
        end.SetText(code);
}

void TRangeEdit::DoExit()
{
    const QString code = Code();
    if (Def.padded)
        SetText(code);
    // A checked field must have a lookup. A refused code ends the exit here, before it is copied
    // and before the inherited exit runs.
    if (!code.isEmpty() && Def.checked && !PickerLists(*Def.lookup, code, Def.lookup->table)) {
        SetFocus();
        return;
    }
    if (Upper && Def.copied)
        FollowBegin(code, *Upper, copy);
    TKorEdit::DoExit();
}

static TDef RangeFieldDef(const TRangeDef& def, const std::string& button, bool first)
{
    return {.label = first ? def.label : 0,
        .text = first ? def.text : nullptr,
        .chars = short(def.padded ? 16 : 10),
        .max = short(def.padded ? OfficialNumberLength : def.max),
        .nds = def.nds,
        .button = def.lookup ? button.c_str() : nullptr,
        .lookup = def.lookup};
}

// names is declared before From and To and so exists first; their definitions point into its
// strings.
TCodeRangeFields::TCodeRangeFields(TWinControl* parent, const char* name, const TRangeDef& def)
    : names{name + std::string("__1"), name + std::string("__2"), name + std::string("__1Rhb"),
        name + std::string("__2Rhb")},
      From(parent, names[0].c_str(), RangeFieldDef(def, names[2], true)),
      To(parent, names[1].c_str(), RangeFieldDef(def, names[3], false))
{
    for (TRangeEdit* edit : {From.get(), To.get()}) {
        edit->Def = def;
        edit->SetCharCase(ecUpperCase);
        edit->Picker = dynamic_cast<TRehberBtn*>(edit->Owner()->FindComponent(edit->Name() + "Rhb"));
    }
    From->Upper = To.get();
}

TNumberBounds TCodeRangeFields::Numbers() const
{
    // An empty field means an open bound, not zero.
    const auto number = [](const QString& text) {
        return text.isEmpty() ? std::nullopt : std::optional(TextToFloat(text));
    };
    return {number(From->Code()), number(To->Code())};
}

void TCodeRangeFields::Restrict(const TTableCondition& condition)
{
    // Needs a definition with a lookup, as both buttons are used here.
    From->Picker->LURestriction = To->Picker->LURestriction = condition;
}

void TCodeRangeFields::SetVisible(bool on)
{
    ShowField(*From, on, names[2].c_str());
    ShowField(*To, on, names[3].c_str());
}

void TCodeRangeFields::SetEnabled(bool on)
{
    for (TRangeEdit* edit : {From.get(), To.get()}) {
        edit->SetEnabled(on);
        if (edit->Picker)
            edit->Picker->SetEnabled(on);
    }
}

void TCodeRangeFields::LinkLabel(int module, int program, const char* control)
{
    LinkLabelOf(*From, {module, program}, control);
}

TDateRangeFields::TDateRangeFields(TWinControl* parent, const char* name, int label)
    : names{name + std::string("__1"), name + std::string("__2")},
      From(parent, names[0].c_str(), {.label = label, .chars = 10}), To(parent, names[1].c_str(), {.chars = 10})
{
    From->SetEditMask(GetDateEditMask());
    To->SetEditMask(GetDateEditMask());
}

void TDateRangeFields::SetDates(const TDateBounds& dates)
{
    From->SetDate(dates.from);
    To->SetDate(dates.to);
}

void TDateRangeFields::SetYearOf(const QDateTime& day)
{
    SetDates({DateOf(YearOfDate(day), 1, 1), DateOf(YearOfDate(day), 12, 31)});
}
