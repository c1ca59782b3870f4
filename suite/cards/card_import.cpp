// Records out of a workbook. Each is found or begun by its key and written as a typed one, with the same rights and
// checks; a refused row does not stop the others. An empty cell leaves its field as it is.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_values.h"

// NeedColumns runs before the preview, so a workbook that cannot work is marked before ImportRows
// touches the dataset.
void TCardForm::DataImportWizardShow(const QString& file)
{
    ShowExcelImport(RowClass(), file, this,
        {.OnExcelBeforePrintPreviewEvent = [this](const TImportRows& rows) { NeedColumns(rows); },
            .OnImportPrgress =
                [this](const TImportRows& rows, const TOnImportProgressDone& done) { ImportRows(rows, done); }});
}

static TImportKind ImportKindOf(TFieldType type)
{
    // Float is tested before the general numeric test, which would otherwise make it an integer
    // column.
    return IsDateFieldType(type) ? ikDate : type == ftFloat ? ikFloat : IsNumericFieldType(type) ? ikInteger : ikText;
}

// The columns follow the order of parts, keys first, and then the fields of the lines. KeyInRow
// and ImportRow count on the keys taking the first columns.
TImportRowClass TCardForm::RowClass()
{
    TImportRowClass rows{card.name, [] { return std::make_unique<TFormExcelData>(); }, {}};
    for (const TPart& part : parts) {
        const TCardField& def = *part.def;
        const bool worded = def.tick || !def.choices.empty() || def.dayOf;  // "Evet", or the words of a choice
        rows.Fields.push_back({.Name = def.column,
            .Kind = worded ? ikText : ImportKindOf(Field(part).DataType()),
            .Properties = {.TitleDilKodu = def.label,
                .Optional = def.optional || rows.Fields.size() >= card.keys.size(),
                .Hidden = def.readOnly,
                .MatchingName = def.heading,
                .NDSType = def.nds,
                .MaxLength = worded || def.shortened ? 0 : Field(part).Size()}});
    }
    // Only the first table of lines takes part. Its columns can be required only when the card is
    // nothing but its lines.
    for (const TCardField& field : lines.empty() ? std::vector<TCardField>() : card.lines[0].fields) {
        const bool worded = field.tick || field.time || !field.choices.empty() || (field.lookup && field.lookup->id);
        const TField& stored = lines[0]->FieldOf(field);
        rows.Fields.push_back({.Name = field.column,
            .Kind = worded ? ikText : ImportKindOf(stored.DataType()),
            .Properties = {.TitleDilKodu = field.label,
                .Optional = !card.IsItsLines() || !field.required || field.initial,
                .Hidden = field.readOnly,
                .MatchingName = field.heading,
                .NDSType = field.nds,
                .MaxLength = worded ? 0 : stored.Size()}});
    }
    return rows;
}

// Turns text into a value of the field's type and refuses what cannot be read. A shortened field
// of size 30 takes the first 30 letters of 40. Typed keys and link values pass through here too.
void TCardForm::TakeValue(const TPart& part, const QString& text)
{
    const std::optional<QVariant> value = TypedValue(
        *part.def, Field(part).DataType(), part.def->shortened ? text.left(Field(part).Size()) : text);
    if (!value)
        RefuseValue(part, Msg(-9502, "This value is not valid: %1").arg(text));
    Field(part).Set(*value);
}

void TCardForm::BeforeDataImportProgress(const TImportRows&, const TOnImportProgressDone&, TDataImportPolicyFlags flags)
{
    onlyNewRecords = flags.contains(fgOnlyNewRecord);
    knownCodes.clear();
    // A stored record under change is saved first, with its checks, and a refusal stops the import
    // here. A new record that was begun is dropped by Cancel.
    if (Tanim->State() == dsEdit)
        Tanim->Post();
    Tanim->Cancel();
}

void TCardForm::ImportRows(const TImportRows& rows, const TOnImportProgressDone& done)
{
    if (!lines.empty())
        return ImportLines(rows, done);
    for (int i = 0; i < int(rows.size()); i++) {
        TBaseExcel& row = *rows[size_t(i)];
        if (!row.CanImport())
            continue;
        try {
            ImportRow(row);
        } catch (const EConnectionError&) {
            throw;  // every further row would fail too
        } catch (const std::runtime_error& refusal) {
            row.SetDurum(dsImportFail, QString::fromUtf8(refusal.what()));
            // Drops the half-filled record, so that the next row does not find its values.
            // Progress is reported for a refused row too, but not for one that was skipped.
            Tanim->Cancel();
        }
        done(i);
    }
}

QString TCardForm::TextAt(const TBaseExcel& row, qsizetype column)
{
    return ImportCellText(row.Cells[column], (*row.Columns)[size_t(column)]);
}

// Refuses the row if a needed key cell is empty, and brings codes into their stored form, so that
// the search finds the same record as a typed key would.
TCardForm::TCardKey TCardForm::KeyInRow(const TBaseExcel& row)  // its first columns
{
    qsizetype column = 0;
    return WholeKey(KeyOf([&](const TPart&) { return TextAt(row, column++); }));
}

// A workbook that names no card that is there, and has no column for what every new one needs: nothing of it could go
// in.
void TCardForm::NeedColumns(const TImportRows& rows)
{
    const TPart* missing = nullptr;
    for (size_t column = 0; const TPart& part : parts)
        if (!part.def->readOnly && !rows.empty() && !(*rows[0]->Columns)[column++].Properties.InculededField
            && part.def->required && !part.def->initial)
            missing = missing ? missing : &part;
    const auto isStored = [&](TBaseExcel* row) { return row->CanImport() && IsStored(KeyInRow(*row), card.table); };
    // One row that names a stored card is enough to let the workbook through; the other rows are
    // then judged one by one.
    if (missing && std::ranges::none_of(rows, isStored))
        for (TBaseExcel* row : rows)
            row->SetDurum(dsFail, InvoiceText(missing->def->label) + ": " + Msg(22, 167, "Must not be empty"));
}

void TCardForm::ImportRow(TBaseExcel& row)
{
    const TCardKey key = KeyInRow(row);
    if (onlyNewRecords && IsStored(key, card.table))
        return row.SetDurum(dsIgnore, Msg(30175, "The record exists, and was left as it is."));
    OpenRecord(key);
    // OpenRecord leaves either a stored record or a new one. The stored one still has to be put
    // into edit before its fields can be set.
    if (Tanim->State() != dsInsert)
        Tanim->Edit();
    // Starts after the keys, which OpenRecord has dealt with. Fields are found by column name,
    // since hidden columns shift the positions.
    for (qsizetype i = std::ssize(key); i < row.Cells.size(); i++)
        if (row.Cells[i].isValid())
            TakeValue(PartOf((*row.Columns)[size_t(i)].Name.toLatin1()), TextAt(row, i));
    // Doubt fills the list while the record is checked, so it must be emptied before the Post and
    // read after it.
    doubts.clear();
    Tanim->Post();
    row.SetDurum(dsImportSuccess, doubts.join('\n'));
}
