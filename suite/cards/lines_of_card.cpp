// A card with lines: fields above, lines below, all records beside them. One transaction writes it all.
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/writing/bulk_loader.h"
#include "module/ui/definitions/branches_follow.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include "suite/cards/card_form.h"
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <ranges>

void TCardForm::AddLines()
{
    if (card.lines.empty())
        return;
    Liste->SetAlign(alRight);
    Liste->SetWidth(280);
    auto* pages = dynamic_cast<TPageControl*>(FindComponent("Sayfalar"));
    // Noted before a page control may be made below: only what is added here gets its tab order at
    // the end, while pages that the form already had keep theirs.
    const bool below = !pages;
    // A single set of lines without a title stands on the form itself, as in the price list.
    // Several sets, or one with a title, get pages.
    if (below && (card.lines.size() > 1 || card.lines[0].title))
        SetupControl(pages = new TPageControl(this, "Sayfalar"), this, {.align = alClient}, nullptr);
    for (const TCardLinesDef& def : card.lines) {
        const QByteArray name = "Satirlar" + QByteArray::number(lines.size() + 1);
        TWinControl* parent = this;
        if (pages)
            SetupControl(parent = new TTabSheet(this, name + "Sayfasi"), pages, {.msg = def.title}, nullptr);
        auto* one = new TCardLines(this, name, def);
        SetupControl(one, parent, {.align = alClient}, nullptr);
        one->OnChanged = Method(this, &TCardForm::LinesChanged);
        one->OnDone = Method(this, &TCardForm::LinesDone);
        lines.push_back(one);
    }
    if (below)
        (pages ? static_cast<TWinControl*>(pages) : lines[0])->SetTabOrder(UstPnl->TabOrder() + 1);
}

// A card with an id has that one value as its key; the others have the values of their key fields.
// The order is that of KeyParts, and the keys in the lines' definition have to match it.
TCardLines::TKey TCardForm::KeyValues()
{
    if (card.id)
        return {Tanim->FieldByName(card.id).Value()};
    TCardLines::TKey values;
    for (const TPart& part : KeyParts())
        values.push_back(Field(part).Value());
    return values;
}

void TCardForm::ReadLines()
{
    // A new record, or an empty table, has no lines to read yet, so no key is handed over.
    const bool stored = Tanim->State() != dsInsert && !Tanim->IsEmpty();
    for (TCardLines* one : lines)
        one->Read(stored ? std::optional(KeyValues()) : std::nullopt);
}

void TCardForm::LinesChanged(TComponent*)
{
    if (Tanim->State() == dsEdit)
        return;
    Tanim->Edit();
    Field(parts[0]).Set(Field(parts[0]).Value());  // else a move to another record would drop the change
}

void TCardForm::LinesDone(TComponent* sender)
{
    const auto done = std::ranges::find(lines, sender);
    // The sender has to be one of the lines. After the last of them the base class is called
    // directly, since the override below would lead back to the first lines.
    done + 1 == lines.end() ? TTanimFrm::FieldsTyped() : done[1]->Start();
}

void TCardForm::FieldsTyped() { lines.empty() ? TTanimFrm::FieldsTyped() : lines[0]->Start(); }

void TCardForm::KeyDown(uint16_t& key, unsigned shift)
{
    // F7 belongs to the lines only while the focus is inside one of them. The key is then used up,
    // so the base class does not act on it as well.
    const auto here = std::ranges::find_if(lines, [&](TCardLines* one) { return one->Contains(ActiveControl()); });
    if (key == VK_F7 && !shift && here != lines.end()) {
        key = 0;
        return (*here)->RemoveLine();
    }
    TTanimFrm::KeyDown(key, shift);
}

// The row is only kept here; WriteWhole runs it inside its transaction. Rows that were gathered
// before a save begins are dropped by the clear() there.
void TCardForm::SetWithRow(const char* column, const QString& value, const db::Bound& row)
{
    Field(column).Set(value);
    along.emplace_back(column, row);
}

void TCardForm::WriteWhole(TXKorSet&)
{
    // While the work below is going on, a post that leads back here must not start it again.
    if (writing)
        return;
    along.clear();
    Check();
    // During an import the question is put once, and the answer holds for the other cards of the
    // workbook. A save outside an import forgets it, so the next workbook asks again.
    const bool follow = card.branchesFollow
        && (ImportDataFlag && followsWorkbook ? *followsWorkbook : AskWhetherBranchesFollow());
    followsWorkbook = ImportDataFlag ? std::optional(follow) : std::nullopt;
    if (lines.empty() && along.empty() && !card.written && !follow)
        return;  // it is but its own row
    // Such a card exists only through its lines; with none of them, nothing would be stored.
    if (card.IsItsLines() && std::ranges::all_of(lines, [](const TCardLines* one) { return one->Count() == 0; }))
        RaiseWarning(Msg(30804, "It has no lines yet."));
    // The id must be there before KeyValues is read, because the lines are written under it.
    if (card.id && Tanim->FieldByName(card.id).AsInteger() <= 0)
        Tanim->FieldByName(card.id).Set(GetNextIdentity(QString::fromStdString(db::CatalogueOf(card.table)->sequence)));
    const TCardLines::TKey key = KeyValues();
    // Taken now, since Cancel below discards the fields, and OpenRecord needs the key after that.
    const TCardKey typed = TypedKey();
    const QScopedValueRollback inner(writing, true);
    // If anything throws before the commit, the rows in along are not stored, and the fields that
    // point to them are cleared. Being declared before the transaction, this guard runs after the
    // transaction has ended. Fields can be cleared only while the record is being edited.
    auto emptyAgain = qScopeGuard([this] {
        if (Tanim->State() >= dsEdit)
            for (const auto& [column, row] : along)
                Field(column).Clear();
    });
    db::Transaction whole(Tanim->DataBase());
    // Set up before the first write and followed after the last one, still inside the transaction.
    // Without following, its list of tables is empty.
    const TFollowingBranches others(follow ? std::vector{std::string("TBL") + card.table} : std::vector<std::string>());
    // These rows go first, as the record refers to them through the columns that SetWithRow
    // filled.
    for (const auto& [column, row] : along)
        Tanim->DataBase().run(row);
    for (TCardLines* one : lines)
        one->Write(key);
    // A card that is its lines has been stored by the loop above; a post would add a row of its
    // own.
    if (!card.IsItsLines())
        Tanim->Post();
    if (card.written)
        card.written(*this);
    others.Follow();
    // The guard is dismissed only after the commit, because a commit can fail too.
    whole.commit();
    emptyAgain.dismiss();
    if (!card.IsItsLines())
        return;
    // Cancel drops the record that was typed but never posted, and opening it by its key reads
    // what the lines have stored. AfterPost is called by hand, since no post does it here.
    Tanim->Cancel();
    OpenRecord(typed);
    Liste->Refresh();  // no post has told it of a new one
    Tanim->AfterPost(*Tanim);
}

void TCardForm::DeleteLines()
{
    for (TCardLines* one : std::views::reverse(lines))  // those below others first
        TXQuery().Execute(
            Sql("DELETE FROM %1 WHERE %2", SqlPiece{one->Def().table}, SqlPiece{one->Condition(KeyValues(), true)}));
}

// Each row of the workbook is a line; those of a card stand together, and are written or refused together.
void TCardForm::ImportLines(const TImportRows& rows, const TOnImportProgressDone& done)
{
    QStringList open;  // the key of the card whose lines are gathered
    std::vector<int> waiting;
    // All rows gathered for a card get the same outcome. The exchange empties waiting for the next
    // card.
    const auto finish = [&](const QString& why) {
        for (const int i : std::exchange(waiting, {})) {
            rows[size_t(i)]->SetDurum(why.isEmpty() ? dsImportSuccess : dsImportFail, why);
            done(i);
        }
    };
    const auto refusal = [&](const std::function<void()>& work) {
        try {
            // A lost connection is passed on and ends the import. Its handler has to stand before
            // the general one, which would turn it into the refusal of one row.
            work();
        } catch (const EConnectionError&) {
            throw;
        } catch (const std::runtime_error& why) {
            return QString::fromUtf8(why.what());
        }
        return QString();
    };
    const auto write = [&] {
        // No row was gathered for the open record, so it is dropped without a post.
        if (waiting.empty())
            return Tanim->Cancel();
        const QString why = refusal([&] { Tanim->Post(); });
        if (!why.isEmpty())
            Tanim->Cancel();
        finish(why);
    };
    for (int i = 0; i < int(rows.size()); i++) {
        TBaseExcel& row = *rows[size_t(i)];
        if (!row.CanImport())
            continue;
        const QString why = refusal([&] {
            const TCardKey key = KeyInRow(row);
            if (key.Texts() != open) {
                write();
                // Cleared before the record is opened: if OpenRecord throws, the next row with the
                // same key opens it again and is not added to a card that is not there.
                open.clear();
                OpenRecord(key);
                open = key.Texts();
            }
            // An existing record never gets a row into waiting, so this holds for its further rows
            // as well.
            if (onlyNewRecords && Tanim->State() != dsInsert && waiting.empty())
                return row.SetDurum(dsIgnore, Msg(30175, "The record exists, and was left as it is."));
            // The counter moves on with each call of next, so it has to be called for every field
            // in order, even where the text is not used. With three key fields, column is 4 after
            // the first field beyond them, and only from there on are values taken; KeyInRow has
            // already read the keys.
            qsizetype column = 0;  // fields that nobody types have none
            const auto next = [&](const TCardField& field) {
                const qsizetype at = field.readOnly ? -1 : column++;
                return at >= 0 && row.Cells[at].isValid() ? std::optional(TextAt(row, at)) : std::nullopt;
            };
            for (const TPart& part : parts)
                if (const auto text = next(*part.def); text && column > std::ssize(card.keys))
                    TakeValue(part, *text);
            // There is one entry for each field, empty for those that nobody types, so the places
            // match the fields of the definition.
            std::vector<std::optional<QString>> texts;
            for (const TCardField& field : card.lines[0].fields)
                texts.push_back(next(field));
            const auto isTyped = [](const std::optional<QString>& text) { return text && !text->isEmpty(); };
            if (card.IsItsLines() || std::ranges::any_of(texts, isTyped))  // a card may stand there without lines
                lines[0]->Take(texts);
            // This comes last, so a row that was refused on the way is not in waiting. Such a row
            // is reported right below, the others by finish when their card is written.
            waiting.push_back(i);
        });
        if (!why.isEmpty())
            row.SetDurum(dsImportFail, why);
        if (waiting.empty() || waiting.back() != i)
            done(i);
    }
    // No further key follows the last card, so it is written here.
    write();
}
