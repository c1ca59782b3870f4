/*
 * Finds out whom a mail or SMS reaches and what goes with it. For the company's own users, the
 * subscriptions of a deed give user numbers, which are resolved to addresses and phones. For
 * customers, ContactsOf tries the contacts of the kind, then those under the older code, and for
 * mail at last the customer's card. The remaining functions fetch the password for PDFs and the
 * paths of archived documents.
 */
#include "module/ui/mail/recipients.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/mail/design_choice.h"
#include "module/ui/mail/send.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/registry.h"
#include "platform/system/secrets.h"
#include <QDir>

TMailList GetUserMailInfo(int user)
{
    // A user without a row of this branch is reached as he is elsewhere.
    TXQuery q;
    // The Case puts a row of the session's branch first, and only the first record is read. An
    // unknown number gives an empty card.
    if (!q.RecSQL(Sql("Select EMAIL, CEPTEL, ISIM_SOYAD, SSOUSERID From KULLANP Where KULLANICI_NO = %1"
                      " Order By Case When SUBE_KODU = %2 Then 0 Else 1 End",
            user, NeededSession().Branch())))
        return {};
    return {.ToAdr = q.Fields(0).AsString(),
        .PhoneNumber = q.Fields(1).AsString(),
        .ToName = q.Fields(2).AsString(),
        .SSOUserID = q.Fields(3).AsString()};
}

// Takes user numbers parted by ";" and gives addresses or phones parted the same way. Users
// without one leave no gap: for "3;7;9", where 7 has no address, two addresses come back.
QString ResolveUserRecipients(const QString& users, TKontrolTipi channel)
{
    QStringList found;
    for (const QString& user : users.split(';', Qt::SkipEmptyParts)) {
        const TMailList card = GetUserMailInfo(LocalStrToInt(user.trimmed()));
        found += channel == tipSMS ? card.PhoneNumber : card.ToAdr;
    }
    found.removeAll("");
    return found.join(';');
}

// Every save asks, so the rows are kept like parameters: a change holds from the next login on.
static QString Subscribers(TIcIslemTipi kind, const char* column)
{
    const TBasisClass& session = NeededSession();
    const auto rows = GetCachedParamQueryBySQL("TBLKULEMAIL");
    // The first row with the kind's code wins, and its branch matters only if the company has
    // branches. Kinds that share a code read the same row.
    for (int i = 0; i < rows->RowCount(); i++)
        if (rows->Text("ISLEMTIPI", i) == CodeOf(kind)
            && (!HasBranches() || rows->Integer("SUBE_KODU", i) == session.Branch()))
            return rows->Text(column, i);
    return {};
}

QString GetNotifiedUsers(TIcIslemTipi kind) { return Subscribers(kind, "NOTIF_SSO_USERID"); }

TMailList GetNotificationRecipients(TIcIslemTipi kind)
{
    TMailList users{.ToAdr = ResolveUserRecipients(Subscribers(kind, "EMAILKULID"), tipEposta),
        .CCAdr = ResolveUserRecipients(Subscribers(kind, "CCMAILKULID"), tipEposta),
        .PhoneNumber = ResolveUserRecipients(Subscribers(kind, "SMSKULID"), tipSMS),
        .SSOUserID = GetNotifiedUsers(kind),
        .MobilNotifSSOUserID = Subscribers(kind, "MOBIL_SSO_USERID")};
    // The mobile ids travel in ToAdr behind the separator. Even without a mail address ToAdr is
    // then not empty, so code that needs plain addresses has to cut at the separator.
    if (!users.MobilNotifSSOUserID.isEmpty() && IsMobileErpSystem())
        users.ToAdr += kMobileSeparator + users.MobilNotifSSOUserID;
    return users;
}

// Older contacts have one code for both sides of a trade: that of the purchase.
static TDisIslemTipi OlderKindOf(TDisIslemTipi kind)
{
    // A kind returned unchanged tells ContactsOf that there is no older code to try. A sales
    // invoice, for example, falls back from "T" to "C".
    switch (kind) {
    case disitMusSiparis: return disitSatSiparis;
    case disitSatIrsaliye: return disitAlIrsaliye;
    case disitSatFatura: return disitAlFatura;
    case disitSatisTalep: return disitSatAlTalep;
    case disitSatisTeklif: return disitSatAlTeklif;
    default: return kind;
    }
}

// Their page is the message; slips, transfers and receipts tell it in the mail itself.
static bool IsTradeDocument(TDisIslemTipi kind)
{
    switch (kind) {
    case disitMusSiparis:
    case disitSatSiparis:
    case disitSatIrsaliye:
    case disitAlIrsaliye:
    case disitSatFatura:
    case disitAlFatura:
    case disitSatisTalep:
    case disitSatAlTalep:
    case disitSatisTeklif:
    case disitSatAlTeklif: return true;
    default: return false;
    }
}

// On success q stands on the first contact, lowest INCKEYNO first. Each kind has a one-letter
// code, so a search within the column is enough: disitSatFatura looks for "%T%", and "Z" alone
// stands for all kinds. For mail, a contact also counts if his design settings mention the kind.
static bool OpenContacts(TXQuery& q, const QString& customer, TDisIslemTipi kind, TKontrolTipi channel)
{
    const QString code = CodeOf(kind);
    const QString takes = channel == tipSMS
        ? Sql("SMSISLEMTIPI Like %1 Or SMSISLEMTIPI = 'Z'", QString('%' + code + '%'))
        : Sql("ISLEMTIPI Like %1 Or ISLEMTIPI = 'Z' Or DIZAYNBILGILERI Like %2", QString('%' + code + '%'),
            QString("%<TIP>" + code + "</TIP>%"));
    return q.RecSQL(Sql("Select * From CARIEMAIL Where CARI_KOD = %1 And AKTIF = 1 And (%2) Order By INCKEYNO",
        customer, SqlPiece{takes}));
}

// A customer for whom nobody has named contacts is reached as his card says.
static std::vector<TMailList> CardOf(const QString& customer)
{
    // Any active contact rules the card out, even one who does not take this kind. FromCard marks
    // the entry so that a print job can leave it out.
    TXQuery q;
    if (!q.RecSQL(Sql("Select EMAIL From CASABIT Where CARI_KOD = %1 And EMAIL Is Not Null"
                      " And Not Exists (Select 1 From CARIEMAIL Where CARI_KOD = %1 And AKTIF = 1)",
            customer)))
        return {};
    return {{.ToAdr = q.Fields(0).AsString(), .AsPrinted = true, .FromCard = true}};
}

static std::vector<TMailList> ContactsOf(const QString& customer, TDisIslemTipi kind, TKontrolTipi channel)
{
    TXQuery q;
    // The older code is asked for only if the kind's own code finds nobody and the two differ. The
    // card holds just a mail address, so for SMS the search ends with an empty list.
    const bool older = !OpenContacts(q, customer, kind, channel);
    if (older && (OlderKindOf(kind) == kind || !OpenContacts(q, customer, OlderKindOf(kind), channel)))
        return channel == tipEposta ? CardOf(customer) : std::vector<TMailList>();
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    if (older && text("TIP_UPDATE").startsWith('E'))
        return {};
    // Attachments and design are judged by the kind itself, even for a contact found through the
    // older code. The test for an empty code is needed because contains("") is true. AsPrinted
    // marks trade documents for which the contact has no settings.
    std::vector<TMailList> contacts;
    for (; !q.Eof(); q.Next())
        if (!older || !text("TIP_UPDATE").startsWith('E'))  // who chose purchases alone hears nothing of sales
            contacts.push_back({.ToAdr = text("EMAIL"),
                .CCAdr = text("CCMAIL"),
                .PhoneNumber = text("CEPTEL"),
                .AuthorizedPerson = text("YETKILIKISI"),
                .DizaynBilgileri = text("DIZAYNBILGILERI"),
                .DosyaEkOlarakGonderilsin = !CodeOf(kind).isEmpty() && text("EKDOSYAISLEMTIPI").contains(CodeOf(kind)),
                .AsPrinted = IsTradeDocument(kind) && !FindModulSettings(kind, text("DIZAYNBILGILERI"))});
    return contacts;
}

// Gives the first contact only, or an empty entry if there is none. Unlike the function below it
// does not ask whether mail is switched on.
TMailList GetCariEmailAddresses(const QString& customer, TDisIslemTipi kind, TKontrolTipi channel)
{
    const std::vector<TMailList> contacts = ContactsOf(customer, kind, channel);
    return contacts.empty() ? TMailList() : contacts.front();
}

std::vector<TMailList> GetCariEmailAddressesForDesign(const QString& customer, TDisIslemTipi kind, TKontrolTipi channel)
{
    // The mail switch does not touch SMS: those contacts are looked up even while mail is off.
    return channel == tipSMS || IsMailOn() ? ContactsOf(customer, kind, channel) : std::vector<TMailList>();
}

// Contacts are entered outside this module, and other programs protect their files with the same password: it stays as
// it was entered there. One that this program enciphered once is given back to them.
QString GetCariPdfPassword(const QString& customer)
{
    // Of the active contacts that have a password, the one with the lowest INCKEYNO decides for
    // the customer.
    TXQuery q;
    if (!q.RecSQL(Sql("Select PDFPASSWORD, INCKEYNO From CARIEMAIL"
                      " Where CARI_KOD = %1 And AKTIF = 1 And PDFPASSWORD Is Not Null Order By INCKEYNO",
            customer)))
        return {};
    const QString stored = q.Fields(0).AsString();
    if (!IsEncipheredSecret(stored))
        return stored;
    const QString entered = DecipherSecret(stored);
    // The old value in the condition keeps a password that somebody has entered since the read
    // from being overwritten. The caller gets the deciphered one either way.
    Database().run("update tblcariemail set pdfpassword = $1 where inckeyno = $2 and pdfpassword = $3",
        {entered.toStdString(), q.Fields(1).AsString().toStdString(), stored.toStdString()});
    return entered;
}

// A row without content names a file, which could be any of the sender's: only the company's archive counts.
static QString ArchivedFile(const QString& name)
{
    // canonicalFilePath resolves links and ".." before the comparison and is empty for a file that
    // does not exist, which therefore raises the warning too. The "/" at the end keeps a folder
    // whose name merely begins like the archive's from matching.
    const QString folder = MachineSetting("mail/attachments"), file = QFileInfo(name).canonicalFilePath();
    if (folder.isEmpty() || !file.startsWith(QDir(folder).canonicalPath() + '/'))
        RaiseWarning(Msg(26069, "The attached file does not lie in the folder").arg(name));
    return file;
}

// Gives the paths in the order of KAYITNO, parted by ";". A single file outside the archive raises
// a warning and ends the whole call.
QString GetEvrakFileNames(const QString& key, int tableKind)
{
    const auto rows = Database().run(
        "Select DOSYAADI, BILGI From EVRAK Where KOD = $1 And TABLOTIPI = $2 Order By KAYITNO",
        {key.toStdString(), std::to_string(tableKind)});
    QStringList files;
    for (size_t i = 0; i < rows->rows(); i++) {
        QString file = QString::fromUtf8(rows->text(i, 0).value_or("")).remove('"');
        if (const auto content = rows->text(i, 1)) {
            // Only the last part of the stored name is used, whichever slashes it has:
            // "docs\2\offer.pdf" becomes "offer.pdf" in a new place, where the content from the
            // row is written.
            file = NewAttachmentPath(file.replace('\\', '/').section('/', -1));
            WriteWholeFile(file, QByteArray(content->data(), qsizetype(content->size())));
        } else
            file = ArchivedFile(file);
        files += file;
    }
    return files.join(';');
}
