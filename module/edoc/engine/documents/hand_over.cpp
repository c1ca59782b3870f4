/*
 * Assigns received invoices to a user and mails them as pages. The user is looked up first, and
 * his number and branch are then written to the invoice headers in one statement. Mailing is a
 * separate step that takes any address and treats each invoice on its own, so one that fails does
 * not hold back the rest.
 */
#include "module/edoc/engine/documents/hand_over.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/engine/showing/rendering.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/ui/mail/send.h"
#include "platform/system/error_log.h"
#include "platform/system/files.h"
#include "platform/ui/controls/web_view.h"

std::optional<TReceivingUser> FindReceivingUser(int number, bool everyBranch)
{
    // False sorts before true, so the row of the session's branch comes first and then the lowest
    // branch. With the session in branch 3 and the user in 1, 3 and 5, the row of 3 is taken.
    // Numbers of 0 and below are never found.
    const CachedRows user = edoc::Read(
        "select kullanici_no, sube_kodu, isim_soyad, email from kullanp "
        "where kullanici_no = $1 and kullanici_no > 0 and ($2 = 1 or sube_kodu = $3) "
        "order by sube_kodu <> $3, sube_kodu limit 1",
        {number, int(everyBranch), NeededSession().Branch()});
    if (!user.Found())
        return std::nullopt;
    return TReceivingUser{
        user.Integer("kullanici_no"), user.Integer("sube_kodu"), user.Text("isim_soyad"), user.Text("email")};
}

void HandOverInvoices(const std::vector<TEDocumentRow>& invoices, const TReceivingUser& user)
{
    std::vector<int> keys;
    for (const TEDocumentRow& invoice : invoices)
        keys.push_back(invoice.EFatIncKeyNo);  // their headers may be made anew meanwhile
    // The headers are found by the key of TBLEFATURA, not by their own, which would miss a header
    // that was made again.
    edoc::Run("update tblefatmas set i_yedek2 = $1, kulsubekodu = $2 where efatinckeyno in " + KeyList(keys),
        {user.KullaniciNo, user.SubeKodu});
}

static QString SubjectOf(const TEDocumentRow& invoice)
{
    // A matched invoice is named by its own document number, sender and customer code; any other
    // by the official number after "GibNo: ".
    const QString title = Msg(3764, "An e-invoice for you") + " - ";
    return invoice.IsMatched() ? title + invoice.FatirsNo + " - " + invoice.SenderName + " (" + invoice.CariKod + ')'
                               : title + "GibNo: " + invoice.GibFatirsNo + " - " + invoice.SenderName;
}

static bool MailInvoice(const TEDocumentRow& invoice, const QString& address, const QString& note)
{
    // Rendering, writing the page and sending all lie within the try, so a failure in any of them
    // is logged and counts as not sent.
    try {
        const QString page = NewAttachmentPath(HarmlessFileName(invoice.GibFatirsNo) + ".html");
        WriteWholeFile(page, FinishedPage(EDocumentHtml(StoredXml(ebEFatura, invoice.EFatIncKeyNo))).toUtf8());
        return SendEPosta(
            {.To = address, .Subject = SubjectOf(invoice), .Files = page, .Body = note, .HtmlSupport = false});
    } catch (const std::exception& error) {  // the others still go out
        LogError("E-invoice " + invoice.GibFatirsNo, QString::fromUtf8(error.what()));
        return false;
    }
}

QStringList MailInvoices(const std::vector<TEDocumentRow>& invoices, const QString& address, const QString& note)
{
    // Lives until the function returns, and so spans all the mails of the loop.
    const TMailBatch together;
    QStringList failed;
    for (const TEDocumentRow& invoice : invoices)
        if (!MailInvoice(invoice, address, note))
            failed << invoice.GibFatirsNo;
    return failed;
}
