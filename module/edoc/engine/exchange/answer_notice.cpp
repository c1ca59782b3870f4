/*
 * Spreads the answer to a received e-invoice in two ways: first a mail with the invoice's facts in
 * a table, then a notification message. Acceptance and refusal have separate notification kinds,
 * and the kind decides who gets the mail.
 */
#include "module/edoc/engine/exchange/answer_notice.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/texts.h"
#include "module/ui/mail/html_page.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/notify/notification.h"

static void MailAnswer(const TEmailItem& invoice, const QString& answer, const TMailList& users)
{
    const QString title = Msg(5512, "Answer to a received e-invoice");
    THTML page;
    page.InitPage(title);
    page.OpenTable();
    page.Fact(Msg(523, "Invoice no"), invoice.GibNo);
    page.Fact(Msg(2940, "Tax number"), invoice.SenderTaxNumber);
    page.Fact(Msg(33480, "Sender"), invoice.SenderName);
    page.Fact(Msg(151, "Date"), DateText(invoice.Date));
    page.Fact(Msg(31391, "Answer"), answer);
    page.Wrt(htTable, hoStop);
    page.DonePage();
    page.SendIt({.To = users.ToAdr, .CC = users.CCAdr, .Subject = title + " / " + invoice.GibNo});
}

void SendAppResponseNotification(const TEmailItem& invoice, bool refused)
{
    const TIcIslemTipi kind = refused ? icitGelenEFatRet : icitGelenEFatOnay;
    const QString answer = AnswerText(refused ? "1" : "0");
    // The mail needs somebody in To; recipients in CC alone do not cause one. The message below
    // does not depend on the mail settings or on this list.
    if (const TMailList users = GetNotificationRecipients(kind); IsMailOn() && !users.ToAdr.isEmpty())
        MailAnswer(invoice, answer, users);
    BuildNotificationMessage(Msg(3606, "E-invoice"), invoice.GibNo + ": " + answer, kind);
}
