// From one user's window, or a saved document, to another user's shell and telephone. Real commits: shells are woken by
// them.
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/found_services.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/mail/send.h"
#include "module/ui/notify/mobile_notification.h"
#include "module/ui/notify/notification_form.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include "suite/mail/tests/smtp_server.h"
#include "suite/notifications/list_form.h"
#include <QCoreApplication>
#include <QTemporaryDir>

// Filled by the prepared answers and the registered export, and read by the checks afterwards.
static QString told, opened;
// Owned by a local of main, which outlives the tests.
static TBasisClass* memur;
// Keeps the last text only, and says yes to whatever is asked.
static int Tell(const QString& text, int) { return told = text, mrYes; }
static QDateTime Now() { return QDateTime::currentDateTime(); }

// The wake-up reaches the window as a posted message, so messages must be handled while waiting.
// Idle, 6000 rounds of 10 ms come to about a minute; after that the check fails instead of the
// test hanging.
static void WaitUntil(const std::function<bool()>& done)
{
    for (int i = 0; i < 6000 && !done(); i++)
        if (!ProcessMessages())
            WaitMessage(10);
    CHECK(done());
}

struct TShellWindow : TForm {
    TShellWindow() : TForm(nullptr, "ShellWindow")
    {
        // Fetched by name from the library, as another module would do it. The button exists by
        // now, because members are built before the constructor's body.
        GetModuleDLLProc<void(TBasisClass&, TButton&)>("Bildirim", "BildirimleriIzle")(*session, *Button);
    }
    Ctl<TButton> Button{this, "Button"};
};

// The sender's side. Of the two names typed only the known one may stay, put in capitals. The
// quotes and the %1 in the message must reach the reader unchanged.
static void Write(TfrmNotificationInput& form)
{
    form.FocusControl(form.EdRecipients);
    form.Type("kimse,memur,");
    CHECK(form.EdRecipients->Text() == "MEMUR");
    form.EdTitle->SetText("Fiyatlar");
    form.EdMessage->SetText("Ekteki 'liste' %1");
    form.btnAddFile->Click();
    // The first text is no link and must add nothing: Read expects just the file and A1.
    for (const QString& json :
        {QString("bozuk"), TKorFormlinkFactory::GetKorLink(ActSatFat, {"A1", "120001"}).ToJsonFull()}) {
        TClipboard::SetAsText("KorvanApp://" + json.toUtf8().toBase64());
        form.btnPasteLink->Click();
    }
    form.btnSend->Click();
}

// The recipient's side, where the same form must not allow sending.
static void Read(TfrmNotificationInput& form)
{
    CHECK(form.LvFiles->Items.Text() == "liste.sh\nA1" && form.EdMessage->Text() == "Ekteki 'liste' %1"
        && !form.btnSend->Enabled());
    form.FocusControl(form.LvFiles);
    form.LvFiles->SetItemIndex(0);
    // Must have no effect here: the next double click still finds the script at index 0.
    form.Key(VK_DELETE);
    form.LvFiles->DblClick();  // a script is saved, not run
    form.LvFiles->SetItemIndex(1);
    form.LvFiles->DblClick();
}

// The whole path in one process: demo writes, the shell of memur is woken, he opens the message
// from his list and its count goes away again. It needs real commits, since PostgreSQL sends no
// notification before one.
static void FromUserToUser()
{
    const QString attached = NewAttachmentPath("liste.sh"), saved = NewTempFile("saved");
    WriteWholeFile(attached, "echo ş");
    const TPreparedAnswers answers({.Form =
                                        [](TForm& form) {
                                            // Both sides use the same form class; the enabled send
                                            // button tells the writer from the reader.
                                            auto& input = dynamic_cast<TfrmNotificationInput&>(form);
                                            input.btnSend->Enabled() ? Write(input) : Read(input);
                                            return true;
                                        },
        .Question = Tell,
        .Dialog =
            [&](TCommonDialog& dialog) {
                // The open dialog chooses the file to attach, any other one the place where the
                // reader saves it.
                dynamic_cast<TFileDialog&>(dialog).FileName = dynamic_cast<TOpenDialog*>(&dialog) ? attached : saved;
                return mrOk;
            }});
    // Records the program's number and its values instead of opening a form.
    RegisterExport<void(TBasisClass&, int, int, QString)>("FormKoprusu", "DoExecuteKorvanForm",
        [](TBasisClass&, int, int program, QString values) { opened = QString::number(program) + values; });
    TShellWindow* shell = [] {
        // The watcher takes its user when it is built, so memur's session must be in force just
        // then. Afterwards demo's is in force again.
        const SessionScope his(memur);
        return TForm::New<TShellWindow>();
    }();

    CHECK(TNotificationMessage::NewMessage().ShowUI(false));
    WaitUntil([&] { return shell->Button->Caption() == "Bildirimler (1)"; });
    // "2 true false" reads: user 2, received, not read.
    const char* const stamps =
        "select ssouserid||' '||(recipientdate is not null)||' '||(readdate is not null) from tblrecipients";
    Expect("received", stamps, "2 true false");
    // The arrival stamp is set by now, and a message that somebody has received can no longer be
    // deleted.
    CHECK_RAISES(
        EKorvanWarning, TNotificationMessage::GetNotificationList("select id from tblnotifications").at(0).Delete());

    shell->Event([&] { shell->Button->Click(); });
    auto& list = dynamic_cast<TBildirimlerFrm&>(*Screen().ActiveForm());
    // The first column, the date, is left out because it changes with each run.
    CHECK(list.Liste->Rows(1).mid(1).join('|') == "DEMO|Mesaj|Fiyatlar|2|Okunmadı");
    // Opens the message and so runs Read, which fills the saved file and the recorded link checked
    // next.
    list.Key(VK_RETURN);
    CHECK(ReadWholeFile(saved) == "echo ş" && opened.startsWith('1') && opened.contains("A1"));
    Expect("read", stamps, "2 true true");
    WaitUntil([&] { return shell->Button->Caption() == "Bildirimler"; });

    // With nothing due the watcher must rest on its listener: ten minutes of timers may not bring
    // regular queries.
    const db::ServerCalls idle;
    AdvanceTimers(10 * 60 * 1000);
    CHECK(idle.texts.size() <= 1);  // a wake-up may still have been under way
    shell->Free();
}

static void LaterAndDeleted()
{
    // Has neither title nor recipients: the title becomes "Bildirim", and both users of the
    // database are entered.
    TNotificationMessage message{.RealeseDate = Now().addDays(1), .SsoUserID = 1};
    message.AddNewAttacment().Data = "https://demo.example/";
    message.DoSend();  // to everybody
    // A message for tomorrow is not counted, but its date is reported so that a timer can be set.
    const TInboxNews today = ReceiveNotifications(2, Now());
    CHECK(today.unread == 0 && today.nextRelease.date() == message.RealeseDate.date());
    CHECK(ListNotifications(2, TInboxFolder::Received, Now(), 10).empty());

    // Looked up anew each time, because sending a stored message again replaces it under a new id.
    const auto stored = [] {
        return TNotificationMessage::GetNotificationMessageById(
            ListNotifications(1, TInboxFolder::Sent, Now(), 10).at(0).id);
    };
    message = stored();
    CHECK(message.Title == "Bildirim" && message.RecipentList.size() == 2);
    CHECK(TNotificationMessage::Deserialize(message.Serialize()).Serialize() == message.Serialize());
    message.Title = "Yarın";
    message.DoSend();
    // A second title in the joined text would show that the old message was still there.
    Expect("replaced", "select string_agg(title, ',') from tblnotifications", "Yarın");
    stored().Delete();
    Expect("nothing is left",
        "select (select count(*) from tblrecipients) + (select count(*) from tblnotifyattachment)", "0");

    // What is sent inside a transaction must vanish with it. The second call names a user who does
    // not exist, so it may not leave a message without recipients.
    db::Transaction undone(Database());
    SendNotification("a", "b", "2");
    Database().rollback();
    SendNotification("a", "b", "-1");
    Expect("rolled back, or for nobody", "select count(*) from tblnotifications", "0");
}

static void FromElsewhere()
{
    // The title is UTF-8 that was read one byte per character: "İ" is the bytes C4 B0, which
    // appear as "Ä°". After storing and loading it must be whole again.
    TNotificationMessage message{.Title = "Ä°ndirim baÅŸladÄ±", .NotifyTYPE = ntOtherProduct};
    message.AttachmentList = {AttachmentOfLink(TKorFormlinkFactory::GetKorLink(ActSatFat, {"A1", "120001"}))};
    message.DoSend();
    message = TNotificationMessage::GetNotificationList("select id from tblnotifications").at(0);
    CHECK(message.Title == "İndirim başladı");
    // The link now belongs to a company other than the session's, so opening it must raise a
    // warning and start no program.
    message.Company = "ORTAK";

    // An earlier test may have left a value here, which would spoil the check below.
    opened.clear();
    auto* form = TForm::New<TfrmNotificationInput>(message, true);
    form->LvFiles->SetItemIndex(0);
    CHECK_RAISES(EKorvanWarning, form->Event([&] { form->LvFiles->DblClick(); }));
    CHECK(opened.isEmpty());
    form->Free();
}

static void HostileAttachments()
{
    // A local file, a script, a bare path and a network share must be refused, whereas
    // LaterAndDeleted uses an ordinary web address.
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "/bin/sh", "smb://host/x"})
        CHECK_RAISES(EKorvanWarning, TNotificationAttachment{.Data = address}.Execute());
    // The path may be only 36 characters longer than the folder's, so nothing of this extension
    // gets into it.
    CHECK(
        TNotificationAttachment{.AttacmentExtension = "/../../x"}.DecodeToFile().size() == GetTempFolder().size() + 36);
    const QString file = NewTempFile("large");
    TNotificationAttachment attachment;
    // 5 * 1024 * 1024 = 5,242,880 bytes is the largest file accepted; one byte more is refused.
    WriteWholeFile(file, QByteArray(5'242'880, 'x'));
    attachment.InsertFile(file, TNotificationAttachmentType::Binaryfile);
    WriteWholeFile(file, QByteArray(5'242'881, 'x'));
    CHECK_RAISES(EKorvanWarning, attachment.InsertFile(file, TNotificationAttachmentType::Binaryfile));
}

static THttpReply Taken(const THttpRequest&) { return {200, {}, "{}"}; }

static void DocumentsAndMail()
{
    // Must come before the document is saved, since its constructor points the session's mail at
    // this server.
    TTestSmtpServer smtp;
    const TLoopbackHttp mobile(Taken);
    WriteSetting("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM", "1");
    WriteSetting("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS", mobile.Url(""));
    // The first row has one user for mail, one for notifications and two for the telephone; the
    // second has two for notifications only. Several numbers are parted by semicolons.
    Database().run(
        "delete from tblcariemail; insert into tblkulemail (sube_kodu, islemtipi, emailkulid, notif_sso_userid,"
        " mobil_sso_userid) values (0, '43', '1', '2', '12;15'), (0, '45', null, '2;1', null)");
    ForgetParamQueries();
    TSampleDocument d;
    d.First();
    CHECK((d.Save() || d.Tell()) && d.fat.Iptal(nullptr, true, false, true, fiDefault));
    // Sorted by message and then by user: the report of the mail for 1, the saved invoice for 2,
    // and the cancellation for 2 and 1 from the second row.
    Expect("who hears what",
        "select string_agg(r.ssouserid||' '||type||' '||title, ', ' order by n.id, r.ssouserid) from tblnotifications n"
        " join tblrecipients r on r.notificationid = n.id",
        "1 205 E-posta gönderildi, 2 204 Satış Faturası [ DEMO ], 1 204 Belge İptal Edildi [ DEMO ], 2 204 Belge İptal "
        "Edildi [ DEMO ]");
    const db::ServerCalls unasked;
    BuildNotificationMessage("a", "b", icitAlFatYeni);
    CHECK(unasked.texts.empty());  // a deed that nobody wants to hear of costs nothing
    const auto posts = mobile.Requests();
    // One post each for 12 and 15, so the one at index 1 is for 15.
    CHECK(posts.size() == 2 && smtp.Take().size() == 1);
    const QJsonValue last = ParseJson(posts.at(1).Body);
    CHECK(posts.at(1).Url == "/api/v1.0/notifications/sendNotification"
        && !posts.at(1).Headers.Value("Trustedkey").isEmpty());
    // The post carries no document, only the name of a PDF that must lie in the data folder.
    CHECK(last["SSOUSERID"] == "15" && last["TYPE"] == 5 && last["PRIORITY"] == 1 && last["DOCUMENT"].isUndefined());
    CHECK(QFile::exists(DataFolder() + "MobilBildirim/" + last["PDF_FILENAME"].toString() + ".pdf"));

    // Nothing is expected to answer on port 1. The mail must still count as sent, while the
    // failure of the mobile service is told to the user.
    WriteSetting("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS", "http://127.0.0.1:1");
    CHECK(SendEPosta({.To = "a@demo.example¨$~12"}) && told.contains("Mobil bildirim"));
}

// Neither service answers anything that counts, so any text will do as a reply.
static void FailingServices()
{
    const auto answered = QString("taken");
    CheckServiceFaults(
        Taken,
        [&](const TLoopbackHttp& server, TServiceFault) {
            WriteSetting("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS", server.Url(""));
            TMobilNotificationMessage().DoSend();
            return answered;
        },
        answered);
    WriteSetting("NOTIFICATION", "HOST", "127.0.0.1");
    CheckServiceFaults(
        Taken,
        [&](const TLoopbackHttp& server, TServiceFault fault) -> QString {
            if (fault == TServiceFault::WrongCertificate)  // it speaks plain HTTP
                return "sertifika";
            // The request arrives one port above the written one: for a server on 40001, 40000 is
            // written.
            WriteSetting("NOTIFICATON", "PORT", QString::number(std::max(1, server.Port() - 1)));
            TNotificationMessage{.Protocol = useWebApi}.DoSend();
            CHECK(server.Requests().at(0).Url == "/api/Notification/Post");
            return answered;
        },
        answered);
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir settings;
    // Set before the first login, so that files go to a folder that is removed at the end.
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    // Two users on one database, so that one can write to the other.
    const auto other = LogIn({"memur", "memur"}, database.login()), session = LogIn({"demo", "demo"}, database.login());
    memur = other.get();
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Question = Tell});
    SetTrustedKey();
    for (const auto& test :
        {FromUserToUser, LaterAndDeleted, FromElsewhere, HostileAttachments, DocumentsAndMail, FailingServices}) {
        // Each test counts or lists whole tables and therefore needs them empty.
        RunAsProgram("truncate tblnotifications, tblrecipients, tblnotifyattachment");
        test();
    }
    // Zero when no check failed, which is the exit code for success.
    return failures;
}
