/*
 * Stores the tags of records and menu entries and shows the window that edits them. A text is kept
 * once in tblhashtagmas, and tblhashtagtra ties it to a place made of program, type and tagged
 * data. Saving adds the text when needed, and removing the last use deletes it again. The wizard
 * keeps no list to save at the end: its editor events call TKorvanTag directly for each tag added
 * or removed.
 */
#include "module/ui/tools/tags.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/errors.h"
#include "platform/system/json.h"
#include "platform/ui/controls/tag_editor.h"
#include "platform/database/joined_transaction.h"

// A data tag is bound to all key parts joined, a menu tag to the first part only. Without any part
// the latter gives an empty text.
QString TKorvanTagDetailItem::TaggedData() const { return TagType == nttData ? JoinKeyValues(key) : key.value(0); }
QString TKorvanTagDetailItem::ParamVal() const { return TJsonObject{{"DisplayText", key.join(' ')}}.Text(); }

// The four values that identify a tagged place, in the order of $1 to $4 in the queries here.
// Changing the order breaks all of them.
static std::vector<db::Cell> Place(const TKorvanTagDetailItem& item)
{
    return {std::to_string(item.program.module), std::to_string(item.program.program),
        item.TagType == nttMenu ? "M" : "D", item.TaggedData().toStdString()};
}

static QStringList Texts(const db::Result& rows)
{
    QStringList texts;
    for (size_t row = 0; row < rows.rows(); row++)
        texts += QString::fromUtf8(rows.text(row, 0).value_or(""));
    return texts;
}

QStringList TKorvanTagList::GetTags(const TKorvanTagDetailItem& item)
{
    return Texts(*Database().run("select tag from hashtag where modulid = $1 and programid = $2 and "
                                 "tagtype = $3 and taggeddata = $4 order by tag",
        Place(item)));
}

TQuestion<bool> TKorvanTagList::HasTags(const TKorvanTagDetailItem& item)
{
    // Hands back the query together with the function that reads its answer. One row is enough,
    // hence the limit.
    return {db::Bound{"select 1 from tblhashtagtra where modulid = $1 and programid = $2 and tagtype = $3 and "
                      "taggeddata = $4 limit 1",
                Place(item)},
        [](const CachedRows& tags) { return tags.Found(); }};
}

QStringList TKorvanTagList::GetTags() { return Texts(*Database().run("select tag from tblhashtagmas order by tag")); }

// The same word is one tag, however it is written.
static QString KnownTag(const QString& tag)
{
    // The text is trimmed and cut to 100 characters before the comparison, so a longer one is
    // looked up in the form in which it would be stored.
    const QString text = tag.trimmed().left(100);
    const QStringList all = TKorvanTagList::GetTags();
    const auto known = std::ranges::find_if(all, [&](const QString& one) { return SameCode(one, text); });
    // The spelling stored first wins: with "Acil" known, "ACİL" comes back as "Acil". An unknown
    // text comes back trimmed.
    return known == all.end() ? text : *known;
}

void TKorvanTag::SaveOrUpdate(const TKorvanTagDetailItem& item) const
{
    const db::Cell name = KnownTag(TagValue).toStdString();
    // A blank text is ignored rather than stored.
    if (name->empty())
        return;
    std::vector<db::Cell> values = Place(item);
    // Makes the name $5 and the display text $6, after the four values of Place.
    values.insert(values.end(), {name, item.ParamVal().toStdString()});
    db::JoinedTransaction saving(Database());
    // The update locks the text's row: nobody takes it away as unused meanwhile.
    Database().run("insert into tblhashtagmas (tag) values ($1) on conflict (tag) do update set tag = $1", {name});
    // On a conflict the row is updated rather than skipped, so that inckeyno is returned for an
    // existing tag too. The next statement needs it.
    const auto row = Database().run(
        "insert into tblhashtagtra (modulid, programid, tagtype, taggeddata, paramvalue, tagid)"
        " select $1::int, $2::int, $3, $4, $6, tagid from tblhashtagmas where tag = $5"
        " on conflict (tagid, modulid, programid, tagtype, taggeddata) do update set paramvalue = $6"
        " returning inckeyno",
        values);
    // Only data tags are tied to tables and views. The old rows are replaced, so saving a tag
    // twice does not pile them up.
    if (item.TagType == nttData)
        Database().run("with old as (delete from tblhashtagtratableview where tagtraid = $1::int)"
                       " insert into tblhashtagtratableview (tagtraid, tablename, viewname)"
                       " select $1::int, tablename, viewname from hashtagtableview_mapping"
                       " where modul_no = $2 and program_no = $3 and tablename is not null",
            {db::Cell(*row->text(0, 0)), values[0], values[1]});
    saving.commit();
}

// An empty tag stands for all.
static void TakeTagFrom(const TKorvanTagDetailItem& item, const QString& tag)
{
    std::vector<db::Cell> values = Place(item);
    values.push_back(tag.toStdString());
    // Removes the uses and their view rows in one statement and collects the ids of the texts
    // concerned. An empty $5 becomes null, and coalesce then compares m.tag with itself, which
    // fits every tag of the place.
    const auto gone = Database().run(
        "with gone as (delete from tblhashtagtra t using tblhashtagmas m"
        "  where m.tagid = t.tagid and t.modulid = $1 and t.programid = $2 and t.tagtype = $3 and t.taggeddata = $4"
        "  and m.tag = coalesce(nullif($5, ''), m.tag) returning t.inckeyno, t.tagid),"
        " shown as (delete from tblhashtagtratableview where tagtraid in (select inckeyno from gone))"
        " select array_agg(tagid) from gone",
        values);
    const auto tags = gone->text(0, 0);
    // array_agg over no rows is null: nothing was removed, so no text can have become unused.
    if (!tags)
        return;
    // Who gives one of these texts to another record just now finishes first; the second statement then sees his row.
    db::JoinedTransaction taking(Database());
    // Locking in the order of tagid keeps two removals that share several texts from waiting for
    // each other.
    Database().run(
        "select from tblhashtagmas where tagid = any($1::int[]) order by tagid for update", {db::Cell(*tags)});
    // A text that another record still uses stays.
    Database().run("delete from tblhashtagmas m where tagid = any($1::int[])"
                   " and not exists (select from tblhashtagtra t where t.tagid = m.tagid)",
        {db::Cell(*tags)});
    taking.commit();
}

void TKorvanTag::Delete(const TKorvanTagDetailItem& item) const
{
    // Without this check an empty tag would take away all tags of the item, as TakeTagFrom reads
    // it that way.
    if (!TagValue.isEmpty())
        TakeTagFrom(item, TagValue);
}

void TKorvanTagList::Delete(const TKorvanTagDetailItem& item) { TakeTagFrom(item, {}); }

namespace {
class TfrmTagWizard : public TKorForm {  // what it shows is stored at once
public:
    explicit TfrmTagWizard(const TKorvanTagDetailItem& shown)
        : TKorForm(nullptr, "frmTagWizard", {.tag = -6133, .width = 420, .height = 260, .border = bsSizeToolWin}),
          item(shown)
    {
        Position = poMainFormCenter;
        if (item.TagType == nttData)
            SetCaption(GetModuleMessageText(-9531));
        edtEtiketler->SetMultiLine(true);
        edtEtiketler->SpaceAccepts = false;  // a tag may have several words
        // The stored tags are loaded before the handlers are attached, so that filling the editor
        // cannot write them back.
        edtEtiketler->Tags.SetText(TKorvanTagList::GetTags(item).join('\n'));
        edtEtiketler->OnBeforeAccept = Method(this, &TfrmTagWizard::BeforeAccept);
        edtEtiketler->OnTagAdded = Method(this, &TfrmTagWizard::Added);
        edtEtiketler->OnTagRemoved = Method(this, &TfrmTagWizard::Removed);
        btnKapat->Cancel = true;
        btnKapat->ModalResult = mrCancel;
    }
    bool NeedsFormNavigator() const override { return false; }
protected:
    void DoShow() override
    {
        TKorForm::DoShow();
        edtEtiketler->SetFocus();
    }
private:
    // Replaces the typed text by the known spelling before the editor takes it, so the editor
    // shows what will be stored.
    void BeforeAccept(TComponent*, QString& text, void*&) { text = KnownTag(text); }
    void Added(TComponent*, int, const QString& tag) { TKorvanTag{tag}.SaveOrUpdate(item); }
    void Removed(TComponent*, int, const QString& tag) { TKorvanTag{tag}.Delete(item); }
    Ctl<TLabel> lblAciklama{this, "lblAciklama", {.msg = -6134}};
    Ctl<TTagEditor> edtEtiketler{this, "edtEtiketler"};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = -9540}};
    // A copy, so the handlers do not depend on the caller's object while the window is open.
    const TKorvanTagDetailItem item;
};
}

void ShowTagWizard(const TKorvanTagDetailItem& item)
{
    // Viewing must be allowed by the date lock of the program, which is asked before the form is
    // created.
    if (!CheckDateLockForDate(item.program, poView))
        RaiseWarning(GetModuleMessageText(-7587));
    auto* form = TForm::New<TfrmTagWizard>(item);
    // The form is released through Free, also when ShowModal ends with an exception.
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(form, [](TForm* f) { f->Free(); });
    form->ShowModal();
}
