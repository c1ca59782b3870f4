#include "module/ui/tools/tags.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/errors.h"
#include "platform/ui/list.h"
#include <QJsonDocument>
#include <QJsonObject>

QString TKorvanTagDetailItem::TaggedData() const { return TagType == nttData ? JoinKeyValues(key) : key.value(0); }

static std::vector<db::Cell> Place(const TKorvanTagDetailItem& item)
{
    return {std::to_string(item.program.module), std::to_string(item.program.program), item.TagType == nttMenu ? "M" : "D", item.TaggedData().toStdString()};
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
    return Texts(*NeededSession().Connection().run("select tag from hashtag where modulid = $1 and programid = $2 and tagtype = $3 and taggeddata = $4 order by tag", Place(item)));
}

QStringList TagsInUse() { return Texts(*NeededSession().Connection().run("select tag from tblhashtagmas order by tag")); }

void AddTag(const TKorvanTagDetailItem& item, const QString& tag)
{
    const QString text = tag.trimmed().left(100);
    const QStringList present = GetTags(item);
    if (text.isEmpty() || std::ranges::any_of(present, [&](const QString& one) { return SameCode(one, text); }))
        return;
    const QStringList all = TagsInUse();                // the same word is one tag, however it is written
    const auto known = std::ranges::find_if(all, [&](const QString& one) { return SameCode(one, text); });
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    const db::Cell name = (known == all.end() ? text : *known).toStdString();
    const QJsonObject shown{{"DisplayText", item.key.join(' ')}};
    std::vector<db::Cell> values = Place(item);
    values.insert(values.end(), {name, QJsonDocument(shown).toJson(QJsonDocument::Compact).toStdString()});
    connection.run("insert into tblhashtagmas (tag) values ($1) on conflict do nothing", {name});
    const auto row = connection.run("insert into tblhashtagtra (modulid, programid, tagtype, taggeddata, paramvalue, tagid) "
                                    "select $1::int, $2::int, $3, $4, $6, tagid from tblhashtagmas where tag = $5 on conflict do nothing returning inckeyno", values);
    if (item.TagType == nttData && row->rows())
        connection.run("insert into tblhashtagtratableview (tagtraid, tablename, viewname) select $1::int, tablename, viewname from hashtagtableview_mapping "
                       "where modul_no = $2 and program_no = $3 and tablename is not null", {db::Cell(*row->text(0, 0)), values[0], values[1]});
}

void DeleteTag(const TKorvanTagDetailItem& item, const QString& tag)
{
    std::vector<db::Cell> values = Place(item);
    values.push_back(tag.toStdString());
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    connection.run("with gone as (delete from tblhashtagtra t using tblhashtagmas m where m.tagid = t.tagid and t.modulid = $1 and t.programid = $2 "
                   "and t.tagtype = $3 and t.taggeddata = $4 and m.tag = $5 returning t.inckeyno) "
                   "delete from tblhashtagtratableview where tagtraid in (select inckeyno from gone)", values);
    connection.run("delete from tblhashtagmas m where tag = $1 and not exists (select from tblhashtagtra t where t.tagid = m.tagid)", {values.back()});
}

namespace {
class TfrmTagWizard : public TKorForm {                 // what it shows is stored at once
public:
    explicit TfrmTagWizard(const TKorvanTagDetailItem& shown) : TKorForm(nullptr, "frmTagWizard", {.tag = -6133, .width = 420, .height = 320, .border = bsSizeToolWin}), item(shown)
    {
        Position = poMainFormCenter;
        edtEtiket->Items.AddStrings(TagsInUse());
        btnEkle->Default = true;
        btnKapat->Cancel = true;
        btnKapat->ModalResult = mrCancel;
        Show(GetTags(item));
    }
    bool NeedsFormNavigator() const override { return false; }
private:
    void Show(const QStringList& tags)
    {
        lstEtiket->Items.SetText(tags.join('\n'));
        btnSil->SetEnabled(!tags.isEmpty());
        lstEtiket->SetItemIndex(tags.isEmpty() ? -1 : 0);
    }
    void btnEkleClick(TComponent*)
    {
        AddTag(item, edtEtiket->Text());
        edtEtiket->SetText({});
        Show(GetTags(item));
        KorFormFocus(edtEtiket);
    }
    void btnSilClick(TComponent*)
    {
        if (lstEtiket->ItemIndex() < 0)
            return;
        DeleteTag(item, lstEtiket->Items[lstEtiket->ItemIndex()]);
        Show(GetTags(item));
    }
    Ctl<TComboBox> edtEtiket{this, "edtEtiket", {.label = -6134, .chars = 24, .max = 100}};
    Ctl<TListBox> lstEtiket{this, "lstEtiket", {.label = -5015}};
    Ctl<TKorBitButton> btnEkle{this, "btnEkle", {.msg = -9541, .click = ON(btnEkleClick)}};
    Ctl<TKorBitButton> btnSil{this, "btnSil", {.msg = -9542, .click = ON(btnSilClick)}};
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
