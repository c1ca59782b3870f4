// Files of a record: added, shown, described, listed, opened and deleted, as far as the user may.
#include "module/ui/controls/document_images.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/dropped_files.h"
#include "platform/ui/questions.h"
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

// A form around one image control that remembers what it hears: previews go to seen as
// name/description, files dropped on the form to imported. The preview handler is set in the
// constructor body, when Belge already exists.
struct TKartFrm : TKorForm {
    TKartFrm() : TKorForm(nullptr, "KartFrm") { Belge->OnImagePreview = Method(this, &TKartFrm::Preview); }
    Ctl<TKorImage> Belge{this, "Belge"};
    QStringList seen, imported;
    void Import(const QStringList& files) { imported = files; }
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
// What the document service reads in a link.
static QJsonObject ReadByService(const QString& link)
{
    // openssl wants key and vector in hexadecimal: sixteen characters become the 32 digits of a
    // 128-bit key, while the vector is passed as the settings hold it.
    const QString key = QByteArray("Tr7wQz4Hn2Xk9VbM").toHex();
    QProcess service;
    // -A makes openssl read the base64 as one unbroken line, which is how it stands in a link.
    service.start("openssl",
        {"enc", "-d", "-aes-128-cbc", "-K", key, "-iv", NeededSession().Settings().Text("DOKUMAN", "VEKTOR"), "-A",
            "-base64"});
    service.write(QByteArray::fromPercentEncoding(link.section("?code=", 1).toLatin1()));
    // openssl reads until its input ends; with the channel left open, the wait below, which has no
    // time limit, would not return.
    service.closeWriteChannel();
    CHECK(service.waitForFinished(-1) && service.exitCode() == 0);
    return QJsonDocument::fromJson(service.readAllStandardOutput()).object();
}

// In the place of the browser stands a program that writes down what it was asked to open.
static QString Opened(const std::function<void()>& press)
{
    const QTemporaryDir folder;
    const QString program = folder.filePath("xdg-open"), seen = folder.filePath("seen");
    QFile script(program);
    CHECK(script.open(QIODevice::WriteOnly));
    // The link is written under another name and then renamed, so that seen exists only once it is
    // complete. The loop below waits for the file to exist and could otherwise read half a link.
    script.write(("#!/bin/sh\nprintf %s \"$1\" >" + seen + ".part && mv " + seen + ".part " + seen + "\n").toUtf8());
    script.close();
    script.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    // The folder goes in front, so that its xdg-open is found first; the rest stays, because the
    // script itself needs mv.
    qputenv("PATH", folder.path().toUtf8() + ':' + path);
    press();
    qputenv("PATH", path);
    QFile link(seen);
    // The program runs on its own, so its result is awaited for up to 2000 times 10 ms, 20
    // seconds. After that an empty string goes back.
    for (int i = 0; i < 2000 && !link.exists(); i++)
        QThread::msleep(10);
    return link.open(QIODevice::ReadOnly) ? QString::fromUtf8(link.readAll()) : QString();
}

struct THost : IHost {
    QStringList delivered;
    void Deliver(const QString& file, const QString& verb) override
    {
        // The content is read at once and kept with the verb and the bare name, as in "open
        // not.txt Sözleşme"; a question mark stands for a file that cannot be opened.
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

// A company with the web document service: its page opens in the browser, and knows the record again.
static void WebArchive(const db::Login& login)
{
    const auto session = LogIn({.user = "demo", .password = "demo"}, login);
    const SessionScope inForce(session.get());
    Database().run("update tblparam set dokuman = 3");
    session->ParamDoldur();
    auto* form = TForm::New<TKartFrm>();
    form->Show();
    form->Belge->SetTableType(ttStok);
    form->Belge->SetCode("YENİ");
    CHECK(!form->Open(4) && form->Open(11));
    CHECK_RAISES(EKorvanWarning, form->Press(11));  // it has no address yet
    CHECK(!form->Belge->Founded());
    Database().run("update tblparam set dokumanservisadres = 'belge.example:8080/'");
    RefreshParamQuery(PRM_GENEL);
    const QString link = Opened([&] { form->Press(11); });
    CHECK(link.startsWith("http://belge.example:8080/ui/directory?code="));
    const QJsonObject request = ReadByService(link);
    CHECK(request["integrationInfo"] == "KORVAN" && request["operationType"] == 1 && request["recordType"] == ttStok
        && request["guid"].toString().size() == 36 && request["periodNo"] == YearOfDate(Today()));
    CHECK(form->Belge->Founded());  // the row that keeps the mark
    CHECK(ReadByService(Opened([&] { form->Press(11); }))["guid"] == request["guid"]);
    form->Free();
}

int main()
{
    db::TestDatabase database;
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1, .AktifProgramNo = 1},
        std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    THost host;
    // Host points at a local object, hence the reset to null before main returns.
    Host = &host;
    QString description = "ilk";
    int answer = mrNo;
    QStringList chosen;
    // The answers hold references to description, answer and chosen, so a later assignment decides
    // what the next form, question or file dialog gets. The newline typed after the description
    // stands for Enter.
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
    // Files added under this code are found again below under O'STOK, without the spaces. The
    // quote would end an SQL string early if it were not escaped.
    form->Belge->SetCode(" O'STOK ");
    CHECK(form->Open(4) && !form->Belge->Founded() && !form->Open(6));
    chosen = {NewFile("resim.PNG", "picture"), NewFile("not.txt", "Sözleşme")};
    form->Press(4);
    CHECK(form->Belge->Founded() && form->Belge->Hint().contains("not.txt") && form->Belge->Hint().contains("ilk"));
    // The file added last is the one shown, a text, so there is no preview until the first button
    // goes back to the picture.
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
    // Here the typed text chooses among the files: resim finds resim.PNG, and Enter shows it.
    description = "resim";
    form->Press(7);
    CHECK(form->Belge->Picture() == "picture");

    chosen = {NewFile("kur.html", "rm")};  // what somebody attached never runs by itself
    form->Press(4);
    form->Press(9);
    CHECK(host.delivered.last() == "download kur.html rm");
    // answer is still mrNo, so the file stays; the same press after mrYes removes it and leaves
    // the other two.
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

    // Files that are dropped on it are added; the form, which would import them, sees only what falls beside it.
    const QStringList dropped{NewFile("fatura.pdf", "pdf")};
    form->OnDropFiles = Method(form, &TKartFrm::Import);
    // The drop counts as taken, so the form's Import does not get it, yet a read-only control adds
    // nothing.
    CHECK(DropFiles(*form->Belge->Resim, &dropped) && !form->Belge->Founded());  // it is closed
    form->Belge->SetReadOnly(false);
    CHECK(DropFiles(*form->Belge->Resim, &dropped) && form->Belge->Hint().contains("fatura.pdf"));
    CHECK(form->imported.isEmpty() && DropFiles(*form, &dropped) && form->imported == dropped);
    form->Free();
    WebArchive(database.login());
    Host = nullptr;
    return failures;
}
