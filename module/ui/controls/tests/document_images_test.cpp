// Files of a record: added, shown, described, listed, opened and deleted, as far as the user may.
#include "module/ui/controls/document_images.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/questions.h"
#include <QFile>

struct TKartFrm : TKorForm {
    TKartFrm() : TKorForm(nullptr, "KartFrm") { Belge->OnImagePreview = Method(this, &TKartFrm::Preview); }
    Ctl<TKorImage> Belge{this, "Belge"};
    QStringList seen;
    void Preview(TComponent*, int, const QString& name, const QString& description)
    {
        seen << name + '/' + description;
    }
    void Press(int button) { static_cast<TControl*>(Belge->FindComponent("Dugme" + QString::number(button)))->Click(); }
    bool Open(int button)
    {
        return static_cast<TControl*>(Belge->FindComponent("Dugme" + QString::number(button)))->Enabled();
    }
};
struct THost : IHost {
    QStringList delivered;
    void Deliver(const QString& file, const QString& verb) override
    {
        QFile content(file);
        delivered << verb + ' ' + file.section('/', -1) + ' '
                + (content.open(QIODevice::ReadOnly) ? QString::fromUtf8(content.readAll()) : "?");
    }
};

static QString NewFile(const QString& name, const QByteArray& content)
{
    const QString path = NewTempFile(name);
    QFile file(path);
    CHECK(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
    return path;
}

int main()
{
    db::TestDatabase database;
    TBasisClass session({.KorvanUserId = 7, .AdminKullanici = true, .AktifModulNo = 1, .AktifProgramNo = 1},
        std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    THost host;
    Host = &host;
    QString description = "ilk";
    int answer = mrNo;
    QStringList chosen;
    TPreparedAnswers answers({.Form =
                                  [&](TForm& form) {
                                      form.Type((description + '\n').toUtf8());
                                      return true;
                                  },
        .Question = [&](const QString&, int) { return answer; },
        .Dialog =
            [&](TCommonDialog& dialog) {
                static_cast<TFileDialog&>(dialog).Files = chosen;
                return int(mrOk);
            }});

    auto* form = TForm::New<TKartFrm>();
    form->Show();
    form->Belge->SetTableType(ttStok);
    CHECK(!form->Open(4));  // no record, no files
    form->Belge->SetCode(" O'STOK ");
    CHECK(form->Open(4) && !form->Belge->Founded() && !form->Open(6));
    chosen = {NewFile("resim.PNG", "picture"), NewFile("not.txt", "Sözleşme")};
    form->Press(4);
    CHECK(form->Belge->Founded() && form->Belge->Hint().contains("not.txt") && form->Belge->Hint().contains("ilk"));
    CHECK(form->Belge->Picture() != "picture" && form->seen.isEmpty());
    form->Press(0);
    CHECK(form->Belge->Picture() == "picture" && form->seen == QStringList{"resim.PNG/ilk"});
    form->Press(2);
    form->Press(2);  // the last one stays
    form->Press(9);
    CHECK(host.delivered == QStringList{"open not.txt Sözleşme"});
    description = "yeni";
    form->Press(5);
    CHECK(form->Belge->Hint().contains("yeni"));
    description = "resim";
    form->Press(7);
    CHECK(form->Belge->Picture() == "picture");

    chosen = {NewFile("kur.html", "rm")};  // what somebody attached never runs by itself
    form->Press(4);
    form->Press(9);
    CHECK(host.delivered.last() == "download kur.html rm");
    form->Press(6);
    CHECK(form->Belge->Hint().contains("kur.html"));
    answer = mrYes;
    form->Press(6);
    CHECK(!form->Belge->Hint().contains("kur.html") && form->Belge->Founded());
    form->Belge->SetReadOnly(true);
    CHECK(!form->Open(4) && !form->Open(5) && !form->Open(6) && form->Open(9));
    form->Belge->SetCode("YENI", "O'STOK");  // its files stand under an older code
    CHECK(form->Belge->Founded() && form->Belge->Code() == "O'STOK");
    form->Belge->SetCode("BAŞKA");
    CHECK(!form->Belge->Founded() && form->Belge->Picture().isEmpty());
    form->Free();
    Host = nullptr;
    return failures;
}
