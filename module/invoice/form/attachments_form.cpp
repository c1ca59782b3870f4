#include "module/invoice/form/attachments_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/data/base_query.h"
#include "module/invoice/document/document_checks.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_record.h"
#include "platform/base/errors.h"
#include "platform/ui/dialogs.h"
#include <QFile>
#include <QFileInfo>

static const QStringList kPictures{"jpg", "jpeg", "bmp", "png", "tif", "tiff", "gif"};
static bool IsPicture(const QString& file) { return kPictures.contains(QFileInfo(file).suffix().toLower()); }

TfrmBelgeEkleme::TfrmBelgeEkleme(TComponent* owner, const QString& recordCode, int type)
    : TKorForm(owner, "frmBelgeEkleme", {.tag = 9104, .width = 640, .height = 420, .border = bsDialog, .catalogue = 1}), code(recordCode), tableType(type)
{
    Position = poScreenCenter;
    Dosyalar->SetBounds({0, 0, 240, 300});
    Resim->SetProportional(true);
    Resim->SetStretch(true);
    Resim->SetCenter(true);
    btnekle->SetKorButtonType(kbtnAddFile);
    btnkaydet->SetKorButtonType(kbtnOpenFile);
    btnsil->SetKorButtonType(kbtnDeleteFile);
    btnok->SetKorButtonType(kbtnOk);
    btnok->Default = btnok->Cancel = true;
}

void TfrmBelgeEkleme::DoShow()
{
    TKorForm::DoShow();
    ReadFiles(0);
}

void TfrmBelgeEkleme::ReadFiles(int chosen)
{
    const TBasisClass& current = NeededSession();
    const CachedRows files(current.Connection().run("select kayitno,dosyaadi,aciklama from evrak where tablotipi=$1 and kod=$2 order by kayitno", {std::to_string(tableType), code.toStdString()}));
    keys.clear();
    Dosyalar->Items.Clear();
    for (int i = 0; i < files.RowCount(); i++) {
        keys.push_back(files.Integer("KAYITNO", i));
        Dosyalar->Items.Add(files.Text("DOSYAADI", i));
    }
    Dosyalar->SetItemIndex(std::min(chosen, files.RowCount() - 1));
    FileChosen(nullptr);
}

QByteArray TfrmBelgeEkleme::Content() const
{
    TXQuery q;
    return ReadBlobField(q, "EVRAK", "BILGI", "KAYITNO = " + QString::number(keys[size_t(Dosyalar->ItemIndex())]));
}

void TfrmBelgeEkleme::FileChosen(TComponent*)
{
    const int at = Dosyalar->ItemIndex(), rights = CheckDateLock({NeededSession().Module(), NeededSession().Program()});
    Resim->SetPicture(at >= 0 && IsPicture(Dosyalar->Items[at]) ? Content() : QByteArray());
    btnekle->SetEnabled(rights & prRecord);
    btnkaydet->SetEnabled(at >= 0);
    btnsil->SetEnabled(at >= 0 && rights & prDelete);
}

void TfrmBelgeEkleme::AddClick(TComponent*)
{
    TOpenDialog dialog(nullptr);
    dialog.Options = {ofAllowMultiSelect, ofFileMustExist};
    if (!dialog.Execute())
        return;
    for (const QString& name : dialog.Files.isEmpty() ? QStringList(dialog.FileName) : dialog.Files) {
        QFile file(name);
        if (!file.open(QIODevice::ReadOnly))
            RaiseWarning(name + ": " + file.errorString());
        const QByteArray content = file.readAll();
        TKorvanBaseDbQuery insert(NeededSession().Connection());
        insert.SQL.SetText("insert into evrak (tablotipi,kod,evraktipi,dosyaadi,kayittar,kulid,bilgiboyut,bilgi) values (:TIP,:KOD,:TUR,:AD,:TARIH,:KUL,:BOYUT,:BILGI)");
        insert.Param("TIP", tableType);
        insert.Param("KOD", code);
        insert.Param("TUR", IsPicture(name) ? 0 : 1);
        insert.Param("AD", QFileInfo(name).fileName());
        insert.Param("TARIH", QDateTime::currentDateTime());
        insert.Param("KUL", NeededSession().User());
        insert.Param("BOYUT", int(content.size()));
        insert.Param("BILGI", content);
        insert.ExecSQLTraced();
    }
    ReadFiles(INT_MAX);
}

void TfrmBelgeEkleme::SaveClick(TComponent*)
{
    TSaveDialog dialog(nullptr);
    dialog.FileName = Dosyalar->Items[Dosyalar->ItemIndex()];
    if (!dialog.Execute())
        return;
    const QByteArray content = Content();
    QFile file(dialog.FileName);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush())
        RaiseWarning(dialog.FileName + ": " + file.errorString());
}

void TfrmBelgeEkleme::DeleteClick(TComponent*)
{
    const int at = Dosyalar->ItemIndex();
    if (ShowMessageDialog(Dosyalar->Items[at] + '\n' + GetModuleMessageText(9105, 1), mkYesNo) != mrYes)
        return;
    NeededSession().Connection().run("delete from evrak where kayitno=$1", {std::to_string(keys[size_t(at)])});
    ReadFiles(at);
}

void TfrmBelgeEkleme::btnokClick(TComponent*)
{
    OkKapat = true;
    Close();
}

void ShowLineAttachments(TComponent* owner, const TGnlFat& Fat, const TGnlKalem& Kalem)
{
    const int type = Fat.GetProformaMi() ? 0 : KalemEvrakTipi(Fat.Ust.FtIrSip);
    if (!type)
        return;
    auto* form = TForm::New<TfrmBelgeEkleme>(owner, BelgeEvrakKodu(Fat.Ust) + '_' + QString::number(Kalem.IncKeyNo), type);
    form->ShowModal();
    form->Free();
}
