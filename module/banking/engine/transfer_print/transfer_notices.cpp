/*
 * Tells users and customers of a transfer by mail, SMS and notifications in the program.
 * ReadTransferNotice copies what is to be told out of the record, so that a cancellation can still
 * be announced when the record is gone. The two Announce functions put their work into AfterCommit
 * with a copy of that notice, and look up the recipients when it runs. HavaleSmsGonder keeps just
 * the number and reads the record after the commit, since it tells of a transfer that stays.
 */
#include "module/banking/engine/transfer_print/transfer_notices.h"
#include "module/banking/engine/transfer_print/transfer_rows.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/mail/html_page.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/notify/notification.h"
#include "module/ui/services/after_commit.h"

// Up to two decimals: 100.5 is written as 100,5.
static QString WithoutEndZeros(double value) { return FormatNDSValue(value, 2, notSifirGosterme); }

static QString LocalAmountText(const CachedRows& record)
{
    return FormatNDSValue(record.Float("TUTAR"), 2) + ' ' + NeededSession().State().TamParaBr;
}

// The blank keeps the amount from reading as part of the year.
static QString OnValueDate(const CachedRows& record, const QString& amount)
{
    return DateText(record.Date("EFFEKTIFTARIH")) + ' ' + amount;
}

TTransferNotice ReadTransferNotice(const QString& ReferansNo, const QString& caption)
{
    const CachedRows record = ReadTransferRow(ReferansNo);
    // The empty notice has no ReferansNo, and by that both Announce functions know that there is
    // nothing to tell.
    if (!record.Found())
        return {};
    TTransferNotice notice{caption, ReferansNo, record.Text("KORHESKODU")};
    const auto add = [&](int label, const QString& value) {
        notice.Details.emplace_back(GetModuleMessageText(label, 37), value);
    };
    add(354, ReferansNo);
    add(201, notice.Account + ' ' + record.Text("H_ACIKLAMA"));
    add(251, DateText(record.Date("EFFEKTIFTARIH")));
    add(307, record.Text("DEKONTNO"));
    add(217, record.Text("ACIKLAMA"));
    add(182, QString::number(record.Integer("DOVIZTIPI")));
    add(183, WithoutEndZeros(record.Float("DOVIZTUTAR")));
    add(708, FormatNDSValue(record.Float("TUTAR"), 0));
    // The two deposit kinds get maturity and interest rate as well, so a notice has ten details
    // for them and eight otherwise.
    if (const int kind = record.Integer("ISLEMTIPI"); kind == dtVadeliHesAc || kind == dtSpotHesAc) {
        add(255, DateText(record.Date("VADETARIH")));
        add(257, WithoutEndZeros(record.Float("FAIZORAN")));
    }
    // The line is worded for a reversal. AnnounceCancellation does not use it and builds its text
    // from Details.
    notice.Summary = Msg(37, 2072, "Reverse entry") + ' ' + ReferansNo + ", " + notice.Account + " - "
        + record.Text("H_ACIKLAMA") + ", " + OnValueDate(record, LocalAmountText(record));
    return notice;
}

static void MailTransferNotice(
    const TTransferNotice& notice, TIcIslemTipi deed, const QString& title, const QString& subject)
{
    // Recipients in copy alone are not enough: without a main address no mail is sent.
    const TMailList users = GetNotificationRecipients(deed);
    if (!IsMailOn() || users.ToAdr.isEmpty())
        return;
    THTML page;
    page.InitPage(title);
    page.Wrt(htBreak, hoStart);
    page.Wrt(htCenter, hoStart);
    page.OpenTable();
    for (const auto& [label, value] : notice.Details)
        page.Fact(label, value);
    page.Wrt(htTable, hoStop);
    page.Wrt(htCenter, hoStop);
    page.Wrt(htBreak, hoStart);
    page.DonePage();
    page.SendIt({.To = users.ToAdr, .CC = users.CCAdr, .Subject = subject});
}

void AnnounceReversal(const TTransferNotice& notice)
{
    if (notice.ReferansNo.isEmpty())
        return;
    // The notice is captured by value, because the block may run after the caller's own has gone.
    AfterCommit([notice] {
        const TSessionState& session = NeededSession().State();
        const QString subject = notice.Caption + " [Ters İşlem]";
        MailTransferNotice(
            notice, icitBnkTersIslem, notice.Caption + " [" + GetModuleMessageText(2256, 37) + ']', subject);
        if (const QString numbers = GetNotificationRecipients(icitBnkTersIslem).PhoneNumber;
            session.SmsAcik && !numbers.isEmpty())
            SendSmsByLibrary({numbers, notice.Summary, notice.ReferansNo, notice.Account, session.KorvanUserName});
        // Built whether or not a mail or an SMS went out; the notification depends on neither
        // switch here.
        BuildNotificationMessage(subject, notice.Summary, icitBnkTersIslem);
    });
}

void AnnounceCancellation(const TTransferNotice& notice)
{
    if (notice.ReferansNo.isEmpty())
        return;
    AfterCommit([notice] {
        const QString subject = notice.Caption + " [İptal]";
        MailTransferNotice(notice, icitBnkHavaleIptal, subject, subject);
        QString text;
        for (const auto& [label, value] : notice.Details)
            text += label + ':' + value + "\r\n";
        BuildNotificationMessage(subject, text, icitBnkHavaleIptal);
    });
}

// Names the account that the money went to. Empty: its bank is not known.
static QString CustomerTransferText(const CachedRows& record)
{
    // With 'B' the money came to our account, so the H_ columns name it; otherwise it went to the
    // customer's and the counterpart's columns are read. For H1 this gives "Akbank, Konak, 880123,
    // IBAN : TR23, 05.03.2026 1.234,56 TL".
    const bool incoming = record.Text("BA") == "B";
    if (record.IsNull(incoming ? "H_KOD" : "K_SUBEKODU"))
        return {};
    const auto of = [&](const char* ours, const char* his) { return record.Text(incoming ? ours : his); };
    // A transfer in foreign money is told in that money, with the first three characters of the
    // currency's name.
    const QString amount = record.Integer("DOVIZTIPI") > 0
        ? WithoutEndZeros(record.Float("DOVIZTUTAR")) + ' ' + record.Text("DOVIZISMI").left(3)
        : LocalAmountText(record);
    return Msg(-2180, "Dear customer") + ',' + Msg(37, 2065, "transfer to") + ' '
        + QStringList{of("H_TCMBBANKA", "CLC_BANKAADI"), of("H_TCMBSUBE", "CLC_SUBEADI"),
            of("H_HESAPNO", "KARSIBANKAHESNO"), "IBAN : " + of("H_IBAN", "KARSIIBANNO"), OnValueDate(record, amount)}
              .join(", ");
}

void HavaleSmsGonder(const QString& ReferansNo)
{
    if (!NeededSession().State().SmsAcik)
        return;
    AfterCommit([ReferansNo] {
        const CachedRows record = ReadTransferRow(ReferansNo);
        const QString customer = record.Text("KARSIHESKOD"), text = CustomerTransferText(record);
        // Both halves of a reversed pair name each other in TERSREFERANSNO, so neither is told.
        // The kind is checked because KARSIHESKOD holds a bank account's code in a transfer
        // between own accounts.
        if (record.Integer("ISLEMTIPI") != dtCariHvl || !record.Text("TERSREFERANSNO").isEmpty() || customer.isEmpty()
            || text.isEmpty())
            return;
        const TMailList contact = GetCariEmailAddresses(customer, disitCariHvl, tipSMS);
        if (!contact.PhoneNumber.isEmpty())
            SendSmsByLibrary({contact.PhoneNumber, text, record.Text("DEKONTNO"), customer, contact.AuthorizedPerson});
    });
}
