/*
 * Tells the users of an approval path by mail, and on mobile systems by a notice, what became of a
 * record. It starts from one row of WORKFLOWTRA, which gives the path, the approval number and the
 * user who closed it. The recipients follow from the kind of mail and are split: those with a
 * personal link get a mail each, the others share one. Each mail is built as a page of facts,
 * state and links, with the printed document attached. The document is made once and used again,
 * and the notices wait until all mails are out.
 */
#include "module/ui/approval/approval_mail.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/ui/approval/document_exports.h"
#include "module/ui/mail/html_page.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/notify/mobile_notification.h"
#include "platform/system/suite_libraries.h"
#include <QUrl>

namespace {
CachedRows ApprovalRows(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

// Without a site the mails have no web links. The second setting does more than add the sender: it
// also uses the branch's address as the origin and names the first and previous users.
static const TSpecialParam workflowSite{
    "WORKFLOW", "URL", 44419, "Address of the site to which mails of approvals link. Without", TSpecialParam::Text},
    approvalMailToSender{"WORKFLOW", "GONDERENMAILSIRKETPARAMETRELERINDEN", 44420,
        "The sender gets a copy of the mail about an approval."};

// Serves one mail and is then dropped. It keeps a reference to the TApprovalMail, which must live
// until Send returns.
class ApprovalMailer {
public:
    // The row is read here, and path, approval and closer are taken from it before anyone knows
    // whether it exists; Send checks that first.
    explicit ApprovalMailer(const TApprovalMail& m)
        : mail(m), row(ApprovalRows(Sql("Select * From WORKFLOWTRA Where INCKEYNO = %1", mail.Row))),
          path(row.Text("PATHKODU")), approval(row.Integer("ONAYNUMARASI")), closer(row.Integer("KAPKULLANICINO"))
    {}

    void Send()
    {
        if (!row.Found() || !IsMailOn())
            return;
        const TMailBatch results;
        QList<int> common;
        std::vector<std::pair<int, TApprovalLink>> personal;
        // Personal links are only for users whose row has the status 'B', and only if the caller
        // gave a function that makes them. That function may still refuse a user, who then falls
        // back to the common mail. With users 4, 7 and 9 and a link for 7 alone, one mail goes to
        // 4 and 9 and another to 7.
        const QList<int> online = mail.OnlineLink ? OthersWhere("DURUMU = 'B'") : QList<int>();
        for (const int user : Recipients())
            if (const auto link = online.contains(user) ? mail.OnlineLink(user) : std::nullopt)
                personal.emplace_back(user, *link);
            else
                common += user;
        // Called even when the list is empty, because the sender's copy goes with this mail only.
        SendTo(common, nullptr);
        for (const auto& [user, link] : personal)
            SendTo({user}, &link);
        for (const TMobilNotificationMessage& notice : notices)  // last: a service that is down costs no mail
            notice.DoSend();
    }
private:
    // The query has to return KULLANICINO. Its order is kept, and a user found several times is
    // taken once.
    static QList<int> UsersOf(const QString& sql)
    {
        const CachedRows rows = ApprovalRows(sql);
        QList<int> users;
        for (int i = 0; i < rows.RowCount(); i++)
            if (const int user = rows.Integer("KULLANICINO", i); !users.contains(user))
                users += user;
        return users;
    }

    // Gives the text of the query, so that it can run by itself or stand inside another one. The
    // condition goes in as SQL, not as a value, so it must be a fixed piece of code. The user who
    // closed the row is left out.
    QString OtherRows(const char* condition) const
    {
        return Sql("Select KULLANICINO From WORKFLOWTRA Where KULLANICINO <> %1 And PATHKODU = %2 And ONAYNUMARASI = "
                   "%3 And %4",
            closer, path, approval, SqlPiece{condition});
    }
    QList<int> OthersWhere(const char* condition) const { return UsersOf(OtherRows(condition)); }

    QList<int> Recipients() const
    {
        // The owner is the user of the first row, the one without a predecessor. If he closed the
        // row himself, nobody is found.
        if (mail.EmailType == wfmailRecordOwner)
            return OthersWhere("ONCEKIINCKEYNO = 0");
        // Only users with a row of status 'B' in this approval are considered, the highest step
        // first. StepFilter narrows them further.
        return UsersOf(Sql("Select KULLANICINO From WORKPATHTRA Where PATHKODU = %1 And KULLANICINO In (%2) %3 Order "
                           "By SIRA Desc, KULLANICINO",
            path, SqlPiece{OtherRows("DURUMU = 'B'")}, SqlPiece{StepFilter()}));
    }

    // Counted from the step of the user who closed the row. The next ones are whoever waits now.
    QString StepFilter() const
    {
        // A user may stand at several steps, and the lowest counts. If he is not on the path at
        // all there is no filter, whatever the kind of mail.
        const CachedRows own = ApprovalRows(
            Sql("Select SIRA From WORKPATHTRA Where PATHKODU = %1 And KULLANICINO = %2 Order By SIRA", path, closer));
        if (!own.Found())
            return {};
        const int step = own.Integer("SIRA");
        // For a closer at step 3, wfmailPreEveryone takes steps 1 and 2. For wfmailDefine the
        // receiver is itself the number of a step.
        switch (mail.EmailType) {
        case wfmailFirst: return "And SIRA = 1";
        case wfmailPreEveryone: return Sql("And SIRA < %1", step);
        case wfmailDefine: return Sql("And SIRA = %1", mail.EmailReceiver);
        default: return {};
        }
    }

    // Builds and sends one mail to all given users. A link makes it personal, with buttons instead
    // of the links to the site.
    void SendTo(const QList<int>& users, const TApprovalLink* link)
    {
        QStringList addresses;
        for (const int user : users)
            addresses += GetUserMailInfo(user).ToAdr;
        // Only the common mail is copied to the sender, as a personal one has links by which its
        // receiver decides.
        if (senderCopy && !link)
            addresses += GetUserMailInfo(NeededSession().User()).ToAdr;
        // Users without an address give an empty text. If nothing is left, the method ends before
        // the document or a mobile notice is made.
        addresses.removeAll("");
        addresses.removeDuplicates();
        if (addresses.isEmpty())
            return;
        const QString subject = Msg(38, 74, "Approval notice");
        THTML page;
        page.InitPage(subject);
        page.Wrt(htBreak, hoStart);
        page.Wrt(htCenter, hoStart);
        WriteFacts(page);
        page.Wrt(htLine, hoStart);
        WriteState(page);
        // The links appear while the path goes on and the mail is about an approval, a refusal or
        // a delay. A finished path has nothing left to decide.
        const bool open = !mail.PathFinished
            && (mail.ProcessType == wfProOnay || mail.ProcessType == wfProRed || mail.ProcessType == wfProDelayed);
        if (open || mail.FromDorbex)
            link ? WriteButtons(page, *link) : WriteWebLinks(page);
        page.Wrt(htCenter, hoStop);
        page.DonePage();

        // An empty path is kept as well, so a document that cannot be made is not tried again for
        // the next mail. A file given by the caller goes before a printed one.
        if (!pdf)
            pdf = mail.PdfPath.isEmpty() ? GetWorkflowDocumentPdf(mail.Row, mail.FromRestService) : mail.PdfPath;
        // Stays empty unless the sender gets copies; then it is the address of the branch.
        const QString sender = senderCopy
            ? ApprovalRows(Sql("Select EMAIL From TBLSUBELER Where SUBE_KODU = %1", NeededSession().Branch()))
                  .Text("EMAIL")
            : QString();
        page.SendIt({.To = addresses.join(';'), .Subject = subject, .Files = *pdf, .KimdenMail = sender});
        // Goes through the users and not the addresses, so the sender's copy brings no notice.
        if (IsMobileErpSystem())
            for (const int user : users)
                AddMobileNotice(user, page);
    }

    // It names the user's own row, on which he can decide from his telephone.
    void AddMobileNotice(int user, const THTML& page)
    {
        // A user can have several rows in one approval, and the highest number is his latest.
        const QString own = ApprovalRows(
            Sql("Select Max(INCKEYNO) As SON From WORKFLOWTRA Where ONAYNUMARASI = %1 And KULLANICINO = %2", approval,
                user))
                                .Text("SON");
        // The attached file is made from the page of this mail and not from the printed document.
        // The notice is only queued here; Send delivers it at the end.
        notices.push_back({.SSOUSERID = GetUserMailInfo(user).SSOUserID,
            .DESCRIPTION = row.Text("ILKACIKLAMA"),
            .NOTIF_TYPE = TNotificationType::Workflow,
            .PDF_FILENAME = MakeMobileNotificationPdf(page.GetHtmlText()),
            .DOCUMENT = TNotificationDocument{own, own, Msg(38, 302, "Workflow")}});
    }

    void WriteFacts(THTML& page) const
    {
        // If no row matches, the user number is 0, and the name is looked up for that.
        const auto nameOfRow = [](const QString& condition) {
            return GetWorkflowUserName(UsersOf("Select KULLANICINO From WORKFLOWTRA Where " + condition).value(0));
        };
        page.OpenTable();
        page.Fact(Msg(38, 3, "Approval path"),
            path + '/' + ApprovalRows(Sql("Select ACIKLAMA From WORKPATH Where PATHKODU = %1", path)).Text("ACIKLAMA"));
        page.Fact(Msg(38, 75, "Record"), row.Text("ILKACIKLAMA"));
        if (!row.Text("ACIKLAMA").isEmpty())
            page.Fact(Msg(38, 76, "Note"), row.Text("ACIKLAMA"));
        page.Fact(Msg(38, 77, "Date"), DateText(row.Date("CIKISZAMANI")));
        if (senderCopy) {
            page.Fact(Msg(38, 303, "First user"), nameOfRow(Sql("ONAYNUMARASI = %1 And ONCEKIINCKEYNO = 0", approval)));
            page.Fact(Msg(38, 304, "Previous user"), nameOfRow(Sql("INCKEYNO = %1", row.Integer("ONCEKIINCKEYNO"))));
        }
        page.Wrt(htTable, hoStop);
    }

    // A path may keep the name of who decided to itself.
    QString CloserName() const
    {
        // The rule differs for approval ('O') and refusal ('R'). The name is left out only if a
        // rule exists and its EMAIL is off; without a rule it is shown.
        const CachedRows rule = ApprovalRows(
            Sql("Select EMAIL From WORKPATHOPERATOR Where MASPATHCODE = %1 And STATUS = %2 And MASUSERCODE = -1", path,
                mail.ProcessType == wfProOnay ? 'O' : 'R'));
        return rule.Found() && !rule.IsOn("EMAIL") ? QString() : GetWorkflowUserName(closer);
    }

    void WriteState(THTML& page) const
    {
        const QString record = Msg(38, 78, "The record above") + ' ';
        // Only four kinds of event have a sentence of their own. The line about the finished path
        // is added to any of them, or stands alone.
        if (mail.ProcessType == wfProOnay || mail.ProcessType == wfProRed) {
            page.Txt(record + CloserName() + ' '
                + (mail.ProcessType == wfProOnay ? Msg(38, 79, "has been approved.")
                                                 : Msg(38, 184, "has been refused.")));
            page.Txt(Msg(38, 174, "For your information."));
        } else if (mail.ProcessType == wfProDelayed) {
            page.Txt(record + Msg(38, 205, "is overdue."));
        } else if (mail.ProcessType == wfProBackAssignment) {
            page.Txt(Msg(38, 203, "The record was handed back to you."));
        }
        if (mail.PathFinished)
            page.Txt(Msg(38, 175, "The approval path is complete."));
    }

    static void WriteButtons(THTML& page, const TApprovalLink& link)
    {
        // The place for the colour is filled for each button: green to approve, red to refuse.
        const QString style =
            " style=\"background-color: #%1; border: none; color: white; padding: 15px 32px; text-align: center;"
            " text-decoration: none; display: inline-block; font-size: 16px; margin: 4px 2px; cursor: pointer;\"";
        page.Wrt(htBreak, hoStart);
        page.Wrt(htLine, hoStart);
        page.Link(link.ApproveLink, "Onaylamak için tıklayınız", style.arg("4CAF50"));
        page.Wrt(htLine, hoStart);
        page.Link(link.RedLink, "Reddetmek için tıklayınız", style.arg("f44336"));
    }

    void WriteWebLinks(THTML& page) const
    {
        // Without a site there is no address to build, so the mail goes out without links.
        const QString site = workflowSite.Value();
        if (site.isEmpty())
            return;
        const TBasisClass& session = NeededSession();
        // The database name is percent-encoded, since a character such as & would otherwise end
        // the parameter early.
        const QString which = "?sirket=" + QUrl::toPercentEncoding(session.State().DatabaseName)
            + "&onaynum=" + QString::number(approval);
        const QString where = QString("&Isl=%1&Sube=%2&").arg(session.Company().IsletmeKodu).arg(session.Branch());
        // Puts the common part last. For approval 12, company 1 and branch 0 the link to approve
        // ends in &onaynum=12&accept=1&Isl=1&Sube=0&, and the one to refuse has accept=0.
        const auto link = [&](const QString& address, const char* text) {
            page.Wrt(htBreak, hoStart);
            page.Link(site + address + where, text);
        };
        link("/WorkList.aspx" + which, "Detay");
        link("/OutPage.aspx" + which + "&accept=1", "Onay");
        link("/OutPage.aspx" + which + "&accept=0", "Red");
    }

    const TApprovalMail& mail;
    // Must stay above path, approval and closer: members are initialised in the order of
    // declaration, and these three are read from the row.
    const CachedRows row;
    const QString path;
    const int approval, closer;
    const bool senderCopy = approvalMailToSender.IsOn();
    std::vector<TMobilNotificationMessage> notices;
    std::optional<QString> pdf;  // made for the first mail
};
}

void SendWorkflowApprovalMail(const TApprovalMail& mail) { ApprovalMailer(mail).Send(); }

QString GetWorkflowDocumentPdf(int row, bool fromRestService)
{
    // The design belongs to the path, so the row leads to its path first.
    const int design = ApprovalRows(
        Sql("Select DZNKOD From WORKPATH Where PATHKODU In (Select PATHKODU From WORKFLOWTRA Where INCKEYNO = %1)",
            row))
                           .Integer("DZNKOD");
    const auto print = GetModuleDLLProc<approval_documents::PDFPath>(approval_documents::Library, "PDFPath");
    // Gives an empty path, not an error, when the library has no such operation, the path has no
    // design, the call comes from the REST service or the product number is 2 or more. The mail
    // then goes out without a document.
    return print && design > 0 && !fromRestService && NeededSession().State().KorvanUrunNumarasi < 2
        ? print(NeededSession(), row, design)
        : QString();
}
