/*
 * Tells the configured recipients by mail, SMS and notification what happened to a maintenance
 * order or a failure request. BakimEmriBildir and TalepBildir put the three senders off until
 * after the commit. Each sender checks for itself whether it has anything to do, finds its
 * recipients through the operation that OperationOf assigns to the notice, and looks up the names
 * behind the record's keys. Mails are built as a page with a table, while SMS and notifications
 * share the sentence from ShortText.
 */
#include "module/maintenance/engine/notices.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/maintenance/rules/records.h"
#include "module/maintenance/rules/requests.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/mail/html_page.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/notify/notification.h"
#include "module/ui/services/after_commit.h"

// ---- What happened

static TIcIslemTipi OperationOf(TBakimBildirimi notice)
{
    // The notice's value is the index, so the order here has to follow the declaration of
    // TBakimBildirimi, and a new notice needs its own entry. One operation stands twice: those two
    // notices reach the same recipients.
    static constexpr TIcIslemTipi operations[] = {icitBkmEmirAcildi, icitBkmEmirDurumKapandi, icitBkmEmirSilindi,
        icitBkmTalepKayit, icitBkmTalepOnayRed, icitBkmTalepOnayRed, icitBkmTalepSilindi};
    return operations[notice];
}

static QString StateOf(const TBakimEmri& order, TBakimBildirimi notice)
{
    // A deletion is told from the notice; otherwise the text is the state that the record carries
    // at that moment.
    return notice == bbEmirSilindi ? Msg(43, 525, "Deleted") : BakimEmriDurumuMetni(order.FBakimEmriDurumu);
}

static QString StateOf(TBakimBildirimi notice)  // of a request
{
    switch (notice) {
    case bbTalepOnaylandi: return Msg(43, 527, "Failure request approved");
    case bbTalepReddedildi: return Msg(43, 528, "Failure request rejected");
    case bbTalepSilindi: return Msg(43, 529, "Failure request deleted");
    default: return Msg(43, 526, "New failure request");
    }
}

// ---- Names of what the records refer to

// The columns of the first row that say something; empty without a row.
static QString NamesOf(const char* sql, const QString& key, const char* separator = " ")
{
    const auto found = Database().run(sql, {key.toStdString()});
    QStringList names;
    // Null and empty columns are left out together with their separator: "AB", null and "Press"
    // joined by " - " give "AB - Press". Only the first row counts, so a query that can find
    // several needs an order of its own.
    for (size_t column = 0; found->rows() && column < found->columns().size(); column++)
        if (const auto name = found->text(0, column); name && !name->empty())
            names += QString::fromUtf8(name->data(), qsizetype(name->size()));
    return names.join(separator);
}

static QString MachineName(int key, TMakTip kind)
{
    // The key alone does not tell which table it belongs to, so the kind has to come from the same
    // record as the key.
    return NamesOf(kind == mtKaynak ? "select sirketkodu, kaynak_kodu, kaynak_ismi from uretkaynak where inckeyno = $1"
                                    : "select sirketkodu, demir_kodu, demir_ismi from mrpmakine where inckeyno = $1",
        QString::number(key), " \\ ");
}

static QString WorkerName(int key)
{
    return NamesOf("select isim from mrpisci where inckeyno = $1", QString::number(key));
}

static QString FailureName(const QString& code)
{
    // A code that is no longer active gives an empty name; the callers show the code itself beside
    // it.
    return NamesOf("select aciklama from uakarizasabit where arizakodu = $1 and aktif = 'E'", code);
}

static QString StateName(int key)
{
    return NamesOf("select drmkodu, aciklama from bkmdurum where inckeyno = $1", QString::number(key), " - ");
}

static QString OwnerName(const QString& user)
{
    // The number is compared as text because the owner is kept as text, so an owner that is no
    // number finds nothing instead of failing in a conversion. A user with rows in several
    // branches is named from the lowest one.
    return NamesOf(
        "select kullanici_isim, isim_soyad from kullanp where kullanici_no::text = $1 order by sube_kodu limit 1",
        user);
}

// Whoever reported the failure hears of its order.
static QString OwnerAddress(const TBakimEmri& order)
{
    // Only for this kind of reference is FRefId the key of a failure request; for another kind the
    // same number would find a stranger's request.
    if (order.FBakimEmriRefTip != mbrtBakimTalep)
        return {};
    const QString owner = NamesOf(
        "select owner from failureprequisition where inckeyno = $1", QString::number(order.FRefId));
    return GetUserMailInfo(owner.toInt()).ToAdr;
}

static QString MomentText(const QDateTime& moment) { return moment.toString("dd.MM.yyyy  HH:mm"); }

// ---- Mail

static const TSpecialParam noMaintenanceMails{"MAKBKM", "EPOSTA_GONDERILMESIN", 44103, "Maintenance sends no mails."};

// SendSms asks this as well, so the parameter silences SMS together with mails. Notifications do
// not depend on it.
static bool MayWrite() { return !noMaintenanceMails.IsOn(); }

namespace {
// The constructor opens the page and the table, and Send closes them and sends. The rows therefore
// belong between the two, and Send is called once, at the end.
class TBakimSayfasi : public THTML {  // one table of facts
public:
    explicit TBakimSayfasi(const QString& title)
    {
        InitPage(title);
        Wrt(htBreak, hoStart);
        Wrt(htCenter, hoStart);
        OpenTable();
    }
    // A row without label and value sets the state apart from the details.
    void EmptyRow() { Fact({}, {}); }
    void FactIfAny(const QString& label, const QString& value)
    {
        if (!value.isEmpty())
            Fact(label, value);
    }
    // The further address comes first: those at the end of the list may be told on their telephones.
    void Send(const TMailList& users, const QString& furtherAddress, const QString& subject)
    {
        // The table and the centring are closed in the reverse order of their opening, before the
        // page is finished.
        Wrt(htTable, hoStop);
        Wrt(htCenter, hoStop);
        Wrt(htBreak, hoStart);
        DonePage();
        SendIt({.To = furtherAddress.isEmpty() ? users.ToAdr : furtherAddress + ';' + users.ToAdr,
            .CC = users.CCAdr,
            .Subject = NeededSession().State().SirketAdi + ' ' + subject});
    }
};
}

void BakimEmriEPostaGonder(const TBakimEmri& emir, TBakimBildirimi bildirim)
{
    // A mail also needs a responsible worker, whereas SMS and notification are content with a
    // machine.
    if (!IsMailOn() || !MayWrite() || emir.FMakKayId <= 0 || emir.FPersonelId <= 0)
        return;
    const TMailList users = GetNotificationRecipients(OperationOf(bildirim));
    // Without a main recipient no mail goes out, even if there are addresses for copies or for
    // whoever reported the failure. Leaving here also spares the queries for the names.
    if (users.ToAdr.isEmpty())
        return;
    const QString orderNo = Msg(43, 91, "Maintenance order number"), state = StateOf(emir, bildirim);
    // Order 42 that was deleted gives "Maintenance order number | 42 - Deleted".
    const QString subject = orderNo + " | " + emir.FBakimEmriNo.trimmed() + " - " + state;
    TBakimSayfasi page(subject);
    page.Fact(Msg(43, 149, "State"), state);
    page.EmptyRow();
    page.Fact(orderNo, emir.FBakimEmriNo);
    page.Fact(Msg(43, 432, "Category"), BakimEmriKategorisiMetni(emir.FBakimEmriKategorisi));
    page.Fact(Msg(43, 113, "Responsible worker"), WorkerName(emir.FPersonelId));
    page.Fact(Msg(43, 481, "Machine or resource"), MachineName(emir.FMakKayId, emir.FMakTip));
    page.Fact(Msg(43, 84, "Note on the maintenance"), emir.FBakimAciklama);
    page.Fact(Msg(43, 297, "Note on the order"), emir.FEmirAciklama);
    page.Fact(Msg(43, 465, "Request number"), emir.FTalepNo);
    page.Send(users, OwnerAddress(emir), subject);
}

void TalepEPostaGonder(const TTalep& talep, TBakimBildirimi bildirim)
{
    if (!IsMailOn() || !MayWrite() || talep.MAKINCKEYNO <= 0)
        return;
    const TMailList users = GetNotificationRecipients(OperationOf(bildirim));
    if (users.ToAdr.isEmpty())
        return;
    const QString subject = StateOf(bildirim) + " | " + talep.CODE.trimmed();
    TBakimSayfasi page(subject);
    page.Fact(Msg(255, 1839, "Priority"), TalepOncelikMetni(talep.ONCELIK));
    page.Fact(Msg(255, 790, "State"), StateOf(bildirim));
    page.EmptyRow();
    page.Fact(Msg(43, 465, "Request number"), talep.CODE);
    page.Fact(Msg(43, 432, "Category"), BakimEmriKategorisiMetni(BakimEmriKategorisiOf(talep.KATEGORI)));
    page.Fact(Msg(43, 375, "Reported by"), OwnerName(talep.OWNER));
    page.Fact(Msg(43, 481, "Machine or resource"), MachineName(talep.MAKINCKEYNO, MakTipOf(talep.MAKTIP)));
    page.FactIfAny(Msg(43, 193, "Department"), talep.DEPARTMAN);
    page.Fact(Msg(43, 198, "Request date"), MomentText(talep.PREQDATE));
    // Without a code both rows are missing and no name is looked up.
    if (!talep.ARIZAKODU.isEmpty()) {
        page.Fact(Msg(43, 257, "Failure code"), talep.ARIZAKODU);
        page.Fact(Msg(43, 482, "Failure"), FailureName(talep.ARIZAKODU));
    }
    page.Fact(Msg(43, 376, "What is wrong"), talep.DESCRIPTION);
    page.Fact(Msg(43, 469, "Note on the decision"), talep.KONTROL_ACIKLAMA);
    // No further address here: unlike the mail about an order, this one goes to the configured
    // recipients alone.
    page.Send(users, {}, subject);
}

// ---- SMS and notifications say the same

static QString LabelledIfAny(const QString& label, const QString& value)
{
    // The comma comes with the text, so callers append the result without a separator and an empty
    // value leaves no trace.
    return value.isEmpty() ? QString() : ", " + label + " : " + value;
}

static QString FailureText(const QString& code)
{
    // The code is tested here because the joined text holds at least " - " and would never count
    // as empty.
    return code.isEmpty() ? QString() : LabelledIfAny(Msg(43, 109, "Failure"), code + " - " + FailureName(code));
}

static QString ShortText(const TBakimEmri& order, const QString& state)
{
    QString text = Msg(255, 2180, "Dear customer") + ", " + Msg(43, 574, "Order number") + " :"
        + order.FBakimEmriNo.trimmed() + " - " + state + ", " + BakimEmriKategorisiMetni(order.FBakimEmriKategorisi)
        + ", " + WorkerName(order.FPersonelId) + ", " + MachineName(order.FMakKayId, order.FMakTip);
    // A key of 0 means that no state of its own was chosen, so nothing is looked up or added.
    if (order.FDurumId)
        text += ", " + StateName(order.FDurumId);
    return text + FailureText(order.FArizaKodu)
        + LabelledIfAny(Msg(43, 84, "Note on the maintenance"), order.FBakimAciklama)
        + LabelledIfAny(Msg(43, 297, "Note on the order"), order.FEmirAciklama);
}

static QString ShortText(const TTalep& request, const QString& state)
{
    QString text = Msg(255, 2180, "Dear customer") + ", " + Msg(43, 698, "Failure request") + " :" + request.CODE
        + " - " + state + ", " + BakimEmriKategorisiMetni(BakimEmriKategorisiOf(request.KATEGORI)) + ", "
        + request.OWNER + ", " + MachineName(request.MAKINCKEYNO, MakTipOf(request.MAKTIP));
    if (!request.DEPARTMAN.isEmpty())
        text += ", " + request.DEPARTMAN;
    // FailureText and LabelledIfAny bring their own commas, so none is written before them.
    return text + ", " + Msg(43, 198, "Request date") + " : " + MomentText(request.PREQDATE) + ", "
        + Msg(255, 1839, "Priority") + " : " + TalepOncelikMetni(request.ONCELIK) + FailureText(request.ARIZAKODU)
        + LabelledIfAny(Msg(43, 376, "What is wrong"), request.DESCRIPTION);
}

// Serves orders and requests alike: the type of the record picks the matching ShortText. The
// session must have SMS switched on.
template <class Record>
static void SendSms(const Record& record, const QString& number, const QString& state, TBakimBildirimi notice)
{
    const TSessionState& session = NeededSession().State();
    if (!session.SmsAcik || !MayWrite())
        return;
    // The numbers are fetched first, because composing the message runs several queries that would
    // be wasted without a recipient.
    const QString phones = GetNotificationRecipients(OperationOf(notice)).PhoneNumber;
    if (!phones.isEmpty())
        SendSmsByLibrary({.Numbers = phones,
            .Message = ShortText(record, state),
            .Reference = number,
            .PersonName = session.KorvanUserName});
}

template <class Record>
static void Notify(const Record& record, const QString& title, TBakimBildirimi notice, const TKorFormLink* link)
{
    // The title also takes the place of the state within the text, so both name the same event. As
    // with SMS, nothing is composed unless somebody is to be notified.
    if (!GetNotifiedUsers(OperationOf(notice)).isEmpty())
        BuildNotificationMessage(title, ShortText(record, title), OperationOf(notice), ntOperation, link);
}

void BakimEmriSmsGonder(const TBakimEmri& emir, TBakimBildirimi bildirim)
{
    if (emir.FMakKayId > 0)
        SendSms(emir, emir.FBakimEmriNo, StateOf(emir, bildirim), bildirim);
}

void TalepSmsGonder(const TTalep& talep, TBakimBildirimi bildirim)
{
    if (talep.MAKINCKEYNO > 0)
        SendSms(talep, talep.CODE, StateOf(bildirim), bildirim);
}

void BakimEmriBildirimGonder(const TBakimEmri& emir, TBakimBildirimi bildirim)
{
    if (emir.FMakKayId <= 0)
        return;
    // Whatever is neither new nor closed is announced as deleted, so this function is for the
    // three notices about orders and not for those about requests.
    const QString title = bildirim == bbYeniEmir ? Msg(43, 710, "New maintenance order")
        : bildirim == bbEmirKapandi
        ? Msg(43, 711, "Maintenance order closed")
        : Msg(43, 712, "Maintenance order deleted");
    const TKorFormLink link = TKorFormlinkFactory::GetKorLink(ActMakBkmBakimEmirleri, {emir.FBakimEmriNo});
    // A deleted order gets no link, since there is nothing left to open. Otherwise the pointer
    // leads to a local variable, which lives until Notify has returned.
    Notify(emir, title, bildirim, bildirim == bbEmirSilindi ? nullptr : &link);
}

void TalepBildirimGonder(const TTalep& talep, TBakimBildirimi bildirim)
{
    if (talep.MAKINCKEYNO <= 0)
        return;
    const TKorFormLink link = TKorFormlinkFactory::GetKorLink(ActMakBkmTalepKayitlari, {talep.CODE});
    // As with orders, a deleted request is announced without a link.
    Notify(talep, StateOf(bildirim), bildirim, bildirim == bbTalepSilindi ? nullptr : &link);
}

// ---- All three: none stops the others

void BakimEmriBildir(const TBakimEmri& emir, TBakimBildirimi bildirim)
{
    // The lambda copies the order, because it runs after the commit, when the caller's record may
    // be gone. The names are looked up only then, from what was committed. A sender added to this
    // list needs the same signature as the others.
    for (const auto send : {BakimEmriEPostaGonder, BakimEmriSmsGonder, BakimEmriBildirimGonder})
        AfterCommit([=] { send(emir, bildirim); });
}

void TalepBildir(const TTalep& talep, TBakimBildirimi bildirim)
{
    // The request is copied at this point, so it has to be complete when this is called: what the
    // caller changes afterwards does not reach the messages.
    for (const auto send : {TalepEPostaGonder, TalepSmsGonder, TalepBildirimGonder})
        AfterCommit([=] { send(talep, bildirim); });
}
