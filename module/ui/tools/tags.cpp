#include "module/ui/tools/tags.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/tag_editor.h"
#include <QJsonDocument>
#include <QJsonObject>

QString TKorvanTagDetailItem::TaggedData() const { return TagType == nttData ? JoinKeyValues(key) : key.value(0); }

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

QStringList GetTags(const TKorvanTagDetailItem& item)
{
    return Texts(*NeededSession().Connection().run("select tag from hashtag where modulid = $1 and programid = $2 and "
                                                   "tagtype = $3 and taggeddata = $4 order by tag",
        Place(item)));
}

QStringList TagsInUse()
{
    return Texts(*NeededSession().Connection().run("select tag from tblhashtagmas order by tag"));
}

// The same word is one tag, however it is written.
static QString KnownTag(const QString& tag)
{
    const QString text = tag.trimmed().left(100);
    const QStringList all = TagsInUse();
    const auto known = std::ranges::find_if(all, [&](const QString& one) { return SameCode(one, text); });
    return known == all.end() ? text : *known;
}

void AddTag(const TKorvanTagDetailItem& item, const QString& tag)
{
    const db::Cell name = KnownTag(tag).toStdString();
    if (name->empty())
        return;
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    const QJsonObject shown{{"DisplayText", item.key.join(' ')}};
    std::vector<db::Cell> values = Place(item);
    values.insert(values.end(), {name, QJsonDocument(shown).toJson(QJsonDocument::Compact).toStdString()});
    connection.run("insert into tblhashtagmas (tag) values ($1) on conflict do nothing", {name});
    const auto row = connection.run(
        "insert into tblhashtagtra (modulid, programid, tagtype, taggeddata, paramvalue, tagid) "
        "select $1::int, $2::int, $3, $4, $6, tagid from tblhashtagmas where tag = $5 on conflict do nothing returning "
        "inckeyno",
        values);
    if (item.TagType == nttData && row->rows())
        connection.run("insert into tblhashtagtratableview (tagtraid, tablename, viewname) select $1::int, tablename, "
                       "viewname from hashtagtableview_mapping "
                       "where modul_no = $2 and program_no = $3 and tablename is not null",
            {db::Cell(*row->text(0, 0)), values[0], values[1]});
}

// An empty tag stands for all.
static void Delete(const TKorvanTagDetailItem& item, const QString& tag)
{
    std::vector<db::Cell> values = Place(item);
    values.push_back(tag.toStdString());
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    const auto gone = connection.run(
        "with gone as (delete from tblhashtagtra t using tblhashtagmas m where m.tagid = "
        "t.tagid and t.modulid = $1 and t.programid = $2 "
        "and t.tagtype = $3 and t.taggeddata = $4 and m.tag = coalesce(nullif($5, ''), "
        "m.tag) returning t.inckeyno, t.tagid), "
        "shown as (delete from tblhashtagtratableview where tagtraid in (select inckeyno "
        "from gone)) select string_agg(tagid::text, ',') from gone",
        values);
    if (const std::string tags(gone->text(0, 0).value_or("")); !tags.empty())
        connection.run("delete from tblhashtagmas m where tagid in (" + tags
            + ") and not exists (select from tblhashtagtra t where t.tagid = m.tagid)");
}
void DeleteTag(const TKorvanTagDetailItem& item, const QString& tag) { Delete(item, tag); }
void DeleteTags(const TKorvanTagDetailItem& item) { Delete(item, {}); }

namespace {
class TfrmTagWizard : public TKorForm {  // what it shows is stored at once
public:
    explicit TfrmTagWizard(const TKorvanTagDetailItem& shown)
        : TKorForm(nullptr, "frmTagWizard", {.tag = -6133, .width = 420, .height = 260, .border = bsSizeToolWin}),
          item(shown)
    {
        Position = poMainFormCenter;
        edtEtiketler->SetMultiLine(true);
        edtEtiketler->SpaceAccepts = false;  // a tag may have several words
        edtEtiketler->Tags.SetText(GetTags(item).join('\n'));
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
    void BeforeAccept(TComponent*, QString& text, void*&) { text = KnownTag(text); }
    void Added(TComponent*, int, const QString& tag) { AddTag(item, tag); }
    void Removed(TComponent*, int, const QString& tag) { DeleteTag(item, tag); }
    Ctl<TLabel> lblAciklama{this, "lblAciklama", {.msg = -6134}};
    Ctl<TTagEditor> edtEtiketler{this, "edtEtiketler"};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = -9540}};
    const TKorvanTagDetailItem item;
};
}

void ShowTagWizard(const TKorvanTagDetailItem& item)
{
    if (!CheckDateLockForDate(item.program, poView))
        RaiseWarning(GetModuleMessageText(-7587));
    auto* form = TForm::New<TfrmTagWizard>(item);
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(form, [](TForm* f) { f->Free(); });
    form->ShowModal();
}
