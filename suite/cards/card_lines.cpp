/*
 * Keeps the rows of one card in memory as lines and carries them back to their table. Read loads
 * the rows and remembers their text. A typed value enters through Accept and an imported row
 * through Take, and both change an existing line through PutValue, which decides whether it keeps
 * its stored row. Removed rows are noted by row number and wait for Write, which reads the table
 * again under a lock, compares, and then updates, deletes and inserts. Check belongs before Write,
 * since Write itself tests neither required fields nor duplicate codes.
 */
#include "suite/cards/card_lines.h"
#include "module/core/accounting/account_codes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/audit.h"
#include "module/data/writing/batch.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_values.h"

// The definition is held by reference, so it has to outlive the frame.
TCardLines::TCardLines(TComponent* owner, const char* name, const TCardLinesDef& of) : TFrame(owner, name), def(of)
{
    Satirlar->TableName = def.table;
    Satirlar->PacketSize = 0;                                   // a card is read whole
    Satirlar->RightChecking = Satirlar->DeleteWarning = false;  // the card has asked
    Satirlar->SetLogIfEnabled(true);
    Satirlar->AfterInsertOpr = aiNone;
    Satirlar->AfterUpdateOpr = auNone;
    Satirlar->AfterDeleteOpr = adNone;
    for (const char* key : def.keys)
        Satirlar->MasterFields.Add(key);
    for (const TCardField& field : def.fields)
        if (field.once)
            Satirlar->MasterFields.Add(field.column);
    for (const TCardField& field : def.fields)
        if (!qstrcmp(field.column, "SUBE_KODU"))
            Satirlar->DefDBValExceptions = field.column;
    SetUpGrid();
}

void ShowPageOf(TControl* part)
{
    for (; part; part = part->Parent())
        if (auto* page = dynamic_cast<TTabSheet*>(part))
            page->PageControl()->SetActivePage(page);
}

// The index found here serves def.fields and the values of a line alike, as both have the same
// order. An unknown column throws instead of returning a number that would reach past the values.
size_t TCardLines::FieldAt(const char* column) const
{
    for (size_t i = 0; i < def.fields.size(); i++)
        if (!qstrcmp(def.fields[i].column, column))
            return i;
    throw std::logic_error(std::string("the lines have no field ") + column);
}

const QVariant& TCardLines::Value(int line, const char* column) const
{
    return lines[size_t(line)].values[FieldAt(column)];
}

// Unlike PutValue, this leaves the line on its stored row even when the column is marked once, and
// it does not call OnChanged. An equal value does not mark the card as changed.
void TCardLines::Complete(int line, const char* column, const QVariant& value)
{
    QVariant& held = lines[size_t(line)].values[FieldAt(column)];
    changed = changed || held != value;
    held = value;
}

// --- reading and writing

// Which lines of another page are the card's.
QString TCardLines::LinesAbove(const TKey& key) const
{
    return Sql("%1 = %2 AND %3", SqlPiece{def.below->group}, key[0].toInt(), SqlPiece{def.below->condition});
}

// Needs a key value for each entry of def.keys, in the same order. A null or empty value becomes
// IS NULL, because "=" matches no NULL in SQL: keys A and B with 5 and nothing give a test for A =
// 5 and B IS NULL. With "all", def.condition is dropped but def.kind still applies.
QString TCardLines::Condition(const TKey& key, bool all) const
{
    QStringList conditions;
    if (def.below)
        conditions += Sql("%1 IN (SELECT %2 FROM %3 WHERE %4)", SqlPiece{def.fields[0].column}, SqlPiece{def.below->id},
            SqlPiece{def.below->table}, SqlPiece{LinesAbove(key)});
    for (size_t i = 0; i < def.keys.size(); i++) {
        const QVariant& value = key[i];
        const bool isDay = value.typeId() == QMetaType::QDateTime || value.typeId() == QMetaType::QDate;
        if (value.isNull() || value.toString().isEmpty())
            conditions += Sql("%1 IS NULL", SqlPiece{def.keys[i]});
        else
            conditions += Sql("%1 = %2", SqlPiece{def.keys[i]},
                SqlPiece{isDay ? SqlValue(value.toDateTime()) : SqlValue(value.toString())});
    }
    if (*def.kind)
        conditions += def.kind;
    if (*def.condition && !all)
        conditions += def.condition;
    return conditions.join(" AND ");
}

// One text of all rows and fields, used to compare two reads of the card. It covers columns that
// no field shows, so a change to one of those is noticed too.
QString TCardLines::StoredRows() const
{
    QString all;
    for (int row = 0; row < Satirlar->RowCount(); row++)
        for (int field = 0; field < Satirlar->FieldCount(); field++)
            all += Satirlar->RowText(row, field) + '\t';
    return all;
}

void TCardLines::Read(const std::optional<TKey>& key)
{
    GiveUpCell();
    // Without a key the query finds no row, but the dataset still gets its fields, which the loop
    // below and FieldOf rely on.
    Satirlar->RecSQL(Sql("SELECT * FROM %1 WHERE %2", SqlPiece{def.table}, SqlPiece{key ? Condition(*key) : "1 = 2"}));
    card = key.value_or(TKey{0});
    asRead = StoredRows();
    // One more than there are rows: the extra one is the empty line, which Count leaves out.
    lines.assign(size_t(Satirlar->RowCount()) + 1, {std::vector<QVariant>(def.fields.size())});
    removed.clear();
    byMarks.clear();
    known.clear();
    changed = false;
    for (size_t i = 0; i < def.fields.size(); i++) {
        int place = 0;
        // RowValue and RowText take a position in the dataset, while the definition knows just
        // column names, so the position is found by comparing the field objects.
        while (&Satirlar->Fields(place) != &FieldOf(def.fields[i]))
            place++;
        QStringList codes;
        for (int row = 0; row < Satirlar->RowCount(); row++) {
            lines[size_t(row)].values[i] = Satirlar->RowValue(row, place);
            codes += Satirlar->RowText(row, place);
        }
        LearnNames(i, codes);
    }
    for (size_t line = lines.size() - 1; line-- > 0;) {  // the last one in is the first one found
        lines[line].stored = int(line);
        byMarks.insert(MarksOf(lines[line]), line);
    }
    ShowLines();
    Izgara->MoveTo(Izgara->FixedCols(), Izgara->FixedRows() + Count());  // where further ones are typed
}

// Somebody else may have written lines of this card since it was read; then nothing is written.
void TCardLines::Write(const TKey& key)
{
    if (!changed)
        return;
    const QString condition = Condition(key);
    // Taken before the rows are read again. Otherwise two writers of one card could both find it
    // unchanged and both write. Two cards with the same hash merely wait for each other.
    Satirlar->DataBase().run("select pg_advisory_xact_lock(hashtextextended(current_schema||$1,0))",
        {(def.table + condition).toStdString()});  // a new card has no rows to hold
    Satirlar->RecSQL(Sql("SELECT * FROM %1 WHERE %2", SqlPiece{def.table}, SqlPiece{condition}), def.table, condition);
    // For a new card asRead is empty, so rows that somebody else has saved under the same key
    // meanwhile count as a change as well.
    if (StoredRows() != asRead)
        RaiseWarning(Msg(30801, "Another user has changed the lines meanwhile."));

    // New lines go on from the highest stored number, gaps are not filled: after 1, 2 and 5 comes
    // 6. Rows about to be removed still count.
    int number = 0;
    for (int row = 0; def.number && row < Satirlar->RowCount(); row++, Satirlar->Next(true))
        number = std::max(number, Satirlar->FieldByName(def.number).AsInteger());
    TKorBatchInsertUpdate batch;
    const auto goTo = [&](int row) { Satirlar->MoveBy(row - Satirlar->RowIndex()); };
    const auto set = [&](const TLine& line) {
        for (size_t i = 0; i < def.fields.size(); i++)
            if (TField& field = FieldOf(def.fields[i]); field.Value() != line.values[i])
                field.Set(line.values[i]);
    };
    // Updates come before the deletions, while the stored row numbers still fit the dataset. The
    // empty line has stored = -1 and is passed over.
    for (const TLine& line : lines)
        if (line.stored >= 0) {
            goTo(line.stored);
            set(line);
            batch.GetFromXQuery(*Satirlar, false, dsEdit);
        }
    // From the last row to the first, since a deletion moves up the rows behind it. With rows 1
    // and 3 to go, deleting 1 first would leave the old row 3 at position 2.
    std::ranges::sort(removed, std::greater());
    for (const int row : removed) {
        goTo(row);
        // Tests the row the dataset stands on, so it has to follow goTo and precede Delete.
        NeedUnused();
        Satirlar->Delete();
    }
    for (const TLine& line : std::span(lines).first(lines.size() - 1))
        if (line.stored < 0) {
            Satirlar->Insert();
            // The key comes from the argument and not from "card", which for a new card holds just
            // a 0.
            for (size_t i = 0; i < def.keys.size(); i++)
                Satirlar->FieldByName(def.keys[i]).Set(key[i]);
            if (def.number) {
                TField& counted = Satirlar->FieldByName(def.number);
                const QString text = QString::number(++number);
                // A text column is filled with zeros to its full size, so that its order as text
                // is that of the numbers: 7 in a column of size 4 becomes 0007.
                counted.Set(counted.DataType() == ftString ? text.rightJustified(counted.Size(), '0') : text);
            }
            set(line);
            batch.GetFromXQuery(*Satirlar, false, dsInsert);
        }
    SendLogInformation(*Satirlar, Satirlar->DataBase());
    batch.Execute();
}

// --- what is typed

static QString NamePlace(const TCardField& field, const QString& code)
{
    return QString(field.lookup->table) + ' ' + code;
}

// Fetches names for the values not met before, in a single query. A field marked "named" must have
// a lookup, as it is used without a test. Values the table does not have are not remembered and
// are asked for again next time.
void TCardLines::LearnNames(size_t of, const QStringList& values)
{
    const TCardField& field = def.fields[of];
    if (!field.named && !(field.lookup && field.lookup->id))
        return;
    // What a line holds is the id where the lookup has one, else the code itself. Both hashes are
    // keyed by this held value, so codeOf leads from a stored id back to the code.
    const char* held = field.lookup->id ? field.lookup->id : field.lookup->key;
    QStringList unknown;
    for (const QString& code : values)
        if (!code.isEmpty() && !names.contains(NamePlace(field, code)))
            unknown += code;
    if (unknown.isEmpty())
        return;
    unknown.removeDuplicates();
    TXQuery q;
    q.PacketSize = 0;
    for (q.RecSQL(Sql("SELECT %1, %2, %3 FROM %4 WHERE %1 IN %5", SqlPiece{held}, SqlPiece{field.lookup->name},
             SqlPiece{field.lookup->key}, SqlPiece{field.lookup->table}, unknown));
         !q.Eof(); q.Next()) {
        const QString place = NamePlace(field, q.Fields(0).AsString());
        names[place] = q.Fields(1).AsString();
        codeOf[place] = q.Fields(2).AsString();
    }
}

// Turns text into the value a line holds. For a lookup with an id that is the id found for the
// typed code, and no value means there is no such code. Codes of def.below are sought among the
// lines of the card as it was read, so lines not yet saved there are not found.
std::optional<QVariant> TCardLines::Typed(const TCardField& field, const QString& text)
{
    if (text.isEmpty() || !field.lookup || !field.lookup->id)
        return TypedValue(field, FieldOf(field).DataType(), text);
    TXQuery q;
    if (!q.RecSQL(
            Sql("SELECT %1 FROM %2 WHERE %3 = %4 AND %5", SqlPiece{field.lookup->id}, SqlPiece{field.lookup->table},
                SqlPiece{field.lookup->key}, text, SqlPiece{field.lookup == def.below ? LinesAbove(card) : "1 = 1"})))
        return {};
    return q.Fields(0).Value();
}

QString TCardLines::NotValid(const TCardField& field, const QString& text) const
{
    return field.lookup && field.lookup == def.below
        ? Msg(30495, "The card has no such line, or is not saved yet: %1").arg(text)
        : Msg(-9502, "This value is not valid: %1").arg(text);
}

// The group column may be one of the line's own fields; if not, it is read from the card's form,
// which then has to be a TCardForm.
QString TCardLines::GroupOf(const TCardField& field, const TLine& line)
{
    if (!field.groupField)
        return {};
    for (size_t i = 0; i < def.fields.size(); i++)
        if (!qstrcmp(def.fields[i].column, field.groupField))
            return line.values[i].toString();
    return dynamic_cast<TCardForm&>(*Form()).Field(field.groupField).AsString();
}

// Returns the reason against a value, or an empty text. It may also rewrite the value, to a
// formatted account code for instance, so callers have to store what comes back. Codes with an id
// skip the last test, since Typed has already looked them up.
QString TCardLines::Fault(const TCardField& field, QVariant& value, const TLine& line)
{
    const TFieldType type = FieldOf(field).DataType();
    if (IsEmptyValue(field, type, value))
        return {};  // the whole line is asked for what it needs
    if (QString account = value.toString(); field.lookup == &lookups::Accounts && FormatAccountCode(account))
        value = account;
    if (const QString why = ValueFault(field, type, value); !why.isEmpty() || !field.lookup || field.lookup->id)
        return why;
    QString codes = value.toString();
    const QString why = CodeFault(field, codes, GroupOf(field, line), known);
    if (codes != value.toString())
        value = codes;
    return why;
}

QVariant TCardLines::InitialOf(const TCardField& field)
{
    if (field.begins)
        return field.begins();
    const QVariant initial = field.initial ? field.initial : field.tick ? "H" : QVariant();
    return field.initial && IsNumericFieldType(FieldOf(field).DataType()) ? QVariant(initial.toDouble()) : initial;
}

// The dataset has to stand on the row in question. The search in the other tables is by the row's
// identity column, so def.table must have an entry in the catalogue.
void TCardLines::NeedUnused()
{
    const db::Table& table = *db::CatalogueOf(def.table);
    for (const auto& [other, column] : def.usedIn)
        if (TXQuery().RecSQL(Sql("SELECT 1 FROM %1 WHERE %2 = %3 LIMIT 1", SqlPiece{other}, SqlPiece{column},
                Satirlar->FieldByName(QString::fromStdString(table.identity)).AsString())))
            RaiseWarning(
                Msg(30171, "%1 cannot be deleted: it has movements, or")
                    .arg(InvoiceText(def.fields[0].label).remove('&') + ' ' + FieldOf(def.fields[0]).AsString()));
}

// What is typed first into the empty line makes it one of the lines.
void TCardLines::Accept(size_t at, size_t field, const QVariant& value)
{
    if (at + 1 == lines.size()) {
        // Set before the loop because GroupOf reads the line while it is being filled. Another
        // group column counts only if it stands earlier in def.fields than the field that repeats.
        lines[at].values[field] = value;
        for (size_t i = 0; i < def.fields.size(); i++) {
            const TCardField& one = def.fields[i];
            const bool again = one.repeat && at && GroupOf(one, lines[at]) == GroupOf(one, lines[at - 1]);
            if (i != field)
                lines[at].values[i] = again ? lines[at - 1].values[i] : InitialOf(one);
        }
        lines.push_back({std::vector<QVariant>(def.fields.size())});
    }
    PutValue(lines[at], field, value);
    LearnNames(field, {value.toString()});
}

void TCardLines::PutValue(TLine& line, size_t field, const QVariant& value)
{
    // A new code on a stored line means deleting the old row and inserting another. Where other
    // tables refer to the rows (usedIn), the row stays and is updated, so those references hold.
    // The comparison is by text, so 5 and "5" are the same. With stored at -1, a row cannot get
    // into "removed" twice.
    if (def.fields[field].once && line.stored >= 0 && def.usedIn.empty()
        && line.values[field].toString() != value.toString()) {  // another thing's line from now on
        removed.push_back(line.stored);
        line.stored = -1;
    }
    line.values[field] = value;
}

// The tab after each code keeps "AB", "C" apart from "A", "BC". Blank codes still give tabs, so
// the result is empty only when no field counts. Beyond the first field, those marked once count
// only while def.detailed is unset or returns true.
QString TCardLines::CodesOf(const TLine& line) const
{
    QString codes;
    for (size_t i = 0; i < def.fields.size(); i++)
        if (def.fields[i].once && (!i || !def.detailed || def.detailed()))
            codes += line.values[i].toString() + '\t';
    return codes;
}

QString TCardLines::MarksOf(const TLine& line) const
{
    QString marks = CodesOf(line);
    for (size_t i = 0; i < def.fields.size(); i++)
        if (def.fields[i].found)
            marks += line.values[i].toString() + '\t';
    return marks;
}

void TCardLines::Touch()
{
    changed = true;
    OnChanged(this);
}

// Never returns: an import gets an exception with the text, a user gets the message, the page and
// the cell, and then Abort. Grid rows and columns are one higher than the indexes here, for the
// heading and the line number.
void TCardLines::Refuse(int line, const char* column, const QString& why)
{
    const size_t field = FieldAt(column);
    const QString text = Msg(30802, "Line %1, %2: %3")
                             .arg(QString::number(line + 1), InvoiceText(def.fields[field].label).remove('&'), why);
    const auto* form = dynamic_cast<TBasisKorForm*>(Form());
    if (form && form->ImportDataFlag)
        RaiseWarning(text);
    ShowMessageDialog(text, mkWarning);
    ShowPageOf(this);
    const auto col = std::ranges::find_if(columns, [&](const TColumn& one) { return one.field == field; });
    Izgara->SelectAndFocusCell(line + 1, int(col - columns.begin()) + 1);
    Abort();
}

// Stops at the first fault through Refuse. Values may be rewritten on the way, as Fault can put
// codes into another form.
void TCardLines::Check()
{
    Izgara->ClearActiveControl();
    if (Izgara->ActiveControl())  // what stands there was refused
        Abort();
    QHash<QString, int> places;
    for (int line = 0; line < Count(); line++) {
        TLine& one = lines[size_t(line)];
        for (size_t i = 0; i < def.fields.size(); i++) {
            const TCardField& field = def.fields[i];
            if (field.required && IsEmptyValue(field, FieldOf(field).DataType(), one.values[i]))
                Refuse(line, field.column, Msg(22, 167, "Must not be empty"));
            // Values without a group do not depend on other fields and are not tested again here.
            // Nor are the codes that identify a stored line.
            if (!field.groupField || (field.once && one.stored >= 0))
                continue;
            QVariant code = one.values[i];  // the line may have got another group since it was typed
            if (const QString why = Fault(field, code, one); !why.isEmpty())
                Refuse(line, field.column, why);
            one.values[i] = code;
        }
        const QString codes = CodesOf(one);
        if (const int other = places.value(codes, -1); !codes.isEmpty() && other >= 0)
            Refuse(line, std::ranges::find_if(def.fields, &TCardField::once)->column,
                Msg(30803, "Stands in line %1 already.").arg(other + 1));
        places[codes] = line;
    }
}

void TCardLines::RemoveLine()
{
    const int line = Izgara->Row() - 1;
    // The empty line lies at Count() and cannot be removed.
    if (line < 0 || line >= Count() || ShowMessageDialog(Msg(4607, "Delete the line?"), mkYesNoLoss) != mrYes)
        return;
    GiveUpCell();
    // A line that was never stored just disappears; a stored one leaves its row number for Write.
    if (lines[size_t(line)].stored >= 0)
        removed.push_back(lines[size_t(line)].stored);
    lines.erase(lines.begin() + line);
    ShowLines();
    Izgara->SelectAndFocusCell(line + 1, Izgara->FixedCols());
    Touch();
}

// Needs one entry per field, in the order of def.fields. Everything is tested in "wanted" first,
// so a refused row changes no line. The grid is not drawn again here.
void TCardLines::Take(const std::vector<std::optional<QString>>& texts)
{
    TLine wanted{std::vector<QVariant>(def.fields.size())};
    for (size_t i = 0; i < def.fields.size(); i++) {
        const TCardField& field = def.fields[i];
        // Fields without a text take their initial value, which also goes into the marks the line
        // is sought by.
        wanted.values[i] = InitialOf(field);
        if (!texts[i])
            continue;
        std::optional<QVariant> value = Typed(field, *texts[i]);
        const QString why = value ? Fault(field, *value, wanted) : NotValid(field, *texts[i]);
        if (!why.isEmpty())
            RaiseWarning(InvoiceText(field.label).remove('&') + ": " + why);
        wanted.values[i] = *value;
    }
    const QString marks = MarksOf(wanted);
    const bool once = !CodesOf(wanted).isEmpty();
    if (const auto same = marks.isEmpty() ? byMarks.end() : byMarks.find(marks); same != byMarks.end()) {
        for (size_t i = 0; i < texts.size(); i++)
            if (texts[i])
                PutValue(lines[*same], i, wanted.values[i]);
        // Lines without codes of their own are used up one by one: with two lines of equal marks,
        // the first two such rows take one each and a third is added.
        if (!once)
            byMarks.erase(same);  // the next such row has a line of its own
    } else {
        // The index is taken before the insertion, when the empty line still has the place the new
        // one gets. A later row with the same codes then goes into this line.
        if (once)
            byMarks.insert(marks, lines.size() - 1);
        lines.insert(lines.end() - 1, std::move(wanted));
    }
    Touch();
}
