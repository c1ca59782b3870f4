/*
 * Tells people by notification, SMS and mail that a dispatch or loading order was saved, changed
 * or deleted. SevkYukBildirimGonder is the way in: it serves the subscribed users first, then the
 * distinct delivery customers found in the lines. All texts come from the one TShippingNotice that
 * is handed down: a title with a few facts for messages and SMS, an HTML page for mails. The
 * operation worked out from order type and deed picks both the title and the subscribers.
 */
#include "module/dispatch/engine/notices.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/dispatch/engine/printing.h"
#include "module/ui/mail/html_page.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/mail/send.h"
#include "platform/ui/questions.h"
#include "module/ui/notify/notification.h"

// The deed is added to the first operation of the order type, so a deleted loading order gives
// icitYuklemeEmriKayit + 2. This holds only while TShippingDeed keeps its order and the operations
// of one type follow each other in that same order.
static TIcIslemTipi OperationOf(const TShippingNotice& notice)
{
    return TIcIslemTipi((notice.tip == stSevk ? icitSevkEmriKayit : icitYuklemeEmriKayit) + int(notice.deed));
}

static QString NoticeTitle(const TShippingNotice& notice)
{
    // Three titles for dispatch orders, then three for loading orders. The index is the distance
    // from icitSevkEmriKayit, so icitYuklemeEmriKayit has to lie three above it: a changed loading
    // order then takes index 3 + 1 = 4, which is 5747.
    constexpr int titles[] = {5744, 5745, 5746, 2500, 5747, 5748};
    return InvoiceText(titles[OperationOf(notice) - icitSevkEmriKayit]);
}

// The date belongs to the whole order and comes from the header; the other facts are those of the
// one line passed in.
static QString NoticeFacts(const TShippingNotice& notice, const TSevkTra& line)
{
    const QStringList facts{Msg(151, "Date") + ':' + DateText(notice.header.TARIH),
        Msg(1967, "Delivery customer") + ':' + line.TESCARI, Msg(500, "Stock code") + ':' + line.STOKKODU,
        Msg(525, "Order number") + ':' + line.SiparisNo};
    return facts.join("\r\n");
}

static QString SevkYukSmsMetni(const TShippingNotice& notice, const TSevkTra& line)
{
    return NoticeTitle(notice) + "\r\n" + NoticeFacts(notice, line);
}

// ---- The page of a mail

static void WriteHeaderFacts(THTML& page, const TSevkMas& header)
{
    // A fact without a value gets no row, so unused notes leave no gaps in the table.
    const auto fact = [&](const QString& caption, const QString& value) {
        if (value.isEmpty())
            return;
        page.Wrt(htTRow, hoStart);
        page.Element(htTHead, caption, "align=\"left\"");
        page.Element(htTCol, value, "align=\"left\"");
        page.Wrt(htTRow, hoStop);
    };
    page.Wrt(htTable, hoStart, "Width=\"50%\"");
    fact(Msg(1114, "Document no"), header.BELGENO);
    fact(Msg(151, "Date"), DateText(header.TARIH));
    fact(Msg(2773, "Driver"), header.SOFORISIM);
    // Notes count from 1 and their captions run along with them: note 1 takes text 1372, note 10
    // takes text 1381.
    for (int note = 1; note <= 10; note++)
        fact(InvoiceText(1371 + note), header.ACIK[note]);
    page.Wrt(htTable, hoStop);
}

// A deleted line is struck through in red, a changed one bold and blue.
static void WriteLineRow(THTML& page, const TShippingNotice& notice, const TSevkTra& line)
{
    const bool deleted = notice.deed == TShippingDeed::Deleted;
    // The last column depends on the order type. SevkYukHtmlOlustur picks its heading by the same
    // test, so both have to change together.
    const QString last = notice.tip == stSevk ? DateText(line.TesTar) : FormatAmount(line.MIKTAR);
    page.Wrt(htTRow, hoStart);
    // The cells stand in the order of the headings that SevkYukHtmlOlustur writes.
    for (const QString& cell : {line.SiparisNo, line.TESCARI, line.STOKKODU, FormatAmount(line.SevkMiktar), last}) {
        page.Wrt(htTCol, hoStart, "align=\"left\"");
        if (notice.concerned.contains(line.INCKEYNO)) {
            page.Wrt(deleted ? htStrike : htBold, hoStart);
            page.Element(htFont, cell, deleted ? "color=\"red\"" : "color=\"blue\"");
            page.Wrt(deleted ? htStrike : htBold, hoStop);
        } else
            page.Txt(cell);
        page.Wrt(htTCol, hoStop);
    }
    page.Wrt(htTRow, hoStop);
}

QString SevkYukHtmlOlustur(const QString& title, const TShippingNotice& notice, const QString& customer)
{
    THTML page;
    page.InitPage(title);
    page.Wrt(htBreak, hoStart);
    WriteHeaderFacts(page, notice.header);
    page.Wrt(htBreak, hoStart);
    page.Wrt(htCenter, hoStart);
    page.OpenTable();
    page.Wrt(htTRow, hoStart);
    for (const int caption : {525, 1967, 500, 2207, notice.tip == stSevk ? 519 : 2208})
        page.Element(htTHead, InvoiceText(caption), "align=\"left\"");
    page.Wrt(htTRow, hoStop);
    // An empty customer lets all lines through; that is the page the subscribers get.
    for (const TSevkTra& line : notice.lines)
        if (customer.isEmpty() || SameCode(line.TESCARI, customer))
            WriteLineRow(page, notice, line);
    page.Wrt(htTable, hoStop);
    page.Wrt(htCenter, hoStop);
    page.Wrt(htBreak, hoStart);
    page.DonePage();
    return page.GetHtmlText();
}

// ---- Sending

static void TellSubscribers(const TShippingNotice& notice)
{
    const TSessionState& state = NeededSession().State();
    const TMailList users = GetNotificationRecipients(OperationOf(notice));
    // front() needs at least one line; SevkYukBildirimGonder has returned before this when there
    // is none.
    const TSevkTra& first = notice.lines.front();
    const QString& number = notice.header.BELGENO;
    // Subscribers get one message for the whole order, with the facts of its first line only. It
    // is built whatever the SMS setting says.
    BuildNotificationMessage(NoticeTitle(notice),
        Msg(1142, "Document number") + ':' + number + "\r\n" + NoticeFacts(notice, first), OperationOf(notice));
    if (state.SmsAcik && !users.PhoneNumber.isEmpty())
        SendSmsByLibrary({.Numbers = users.PhoneNumber,
            .Message = SevkYukSmsMetni(notice, first),
            .Reference = first.SiparisNo,
            .AccountCode = number,
            .PersonName = state.KorvanUserName});
    if (!users.ToAdr.isEmpty()) {  // those on the mobile service hear of it also while mail is off
        constexpr int deeds[] = {226, 32000, 1636};
        // The three values go in with a single arg call, so a percent sign inside a document
        // number is not taken for a placeholder. The result serves as mail subject and as page
        // title.
        const QString subject =
            QString("%1 / %2 / [%3]").arg(ShippingOrderName(notice.tip), number, InvoiceText(deeds[int(notice.deed)]));
        SendEPosta(
            {.To = users.ToAdr, .CC = users.CCAdr, .Subject = subject, .Body = SevkYukHtmlOlustur(subject, notice)});
    }
}

static void TellCustomer(const TShippingNotice& notice, const QString& customer)
{
    if (IsMailOn()) {
        TSvYkBasimObj mail({.SevkMi = notice.tip == stSevk, .BelgeNo = notice.header.BELGENO, .CariKodu = customer});
        // StandartEPosta hands out this page, also when the PDF export cannot be found, so it is
        // filled before Print.
        mail.StandartEpostaHTML = SevkYukHtmlOlustur(mail.Subject(), notice, customer);
        // A design reads the tables, where deleted lines are no more.
        mail.SupportOzelDizayn = notice.deed != TShippingDeed::Deleted;
        mail.Print();
    }
    // SMS has its own switch and does not depend on the mail above.
    if (!NeededSession().State().SmsAcik)
        return;
    const TMailList contact = GetCariEmailAddresses(customer, notice.tip == stSevk ? disitSevk : disitYukleme, tipSMS);
    if (contact.PhoneNumber.trimmed().isEmpty())
        return;
    // The customer gets one SMS for each of his lines: three lines make three messages, each with
    // its own order number as reference.
    for (const TSevkTra& line : notice.lines)
        if (line.TESCARI == customer)
            SendSmsByLibrary({.Numbers = contact.PhoneNumber,
                .Message = SevkYukSmsMetni(notice, line),
                .Reference = line.SiparisNo,
                .AccountCode = customer,
                .PersonName = contact.AuthorizedPerson});
}

void SevkYukBildirimGonder(const TShippingNotice& notice)
{
    if (notice.lines.empty())
        return;
    QStringList customers;
    for (const TSevkTra& line : notice.lines)
        customers += line.TESCARI;
    // A customer with several lines is told once; his lines are gathered again in TellCustomer.
    customers.removeDuplicates();
    // The first exception ends the round: whoever has not been reached by then is left out, and
    // the dialog shows the reason.
    try {
        const TMailBatch failuresTogether;
        TellSubscribers(notice);
        for (const QString& customer : customers)
            TellCustomer(notice, customer);
    } catch (const std::exception& failure) {
        ShowMessageDialog(Msg(32003, "The document is saved, but") + '\n' + failure.what(), mkNotice);
    }
}
