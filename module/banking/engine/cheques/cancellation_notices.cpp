#include "module/banking/engine/cheques/cancellation_notices.h"
#include "module/banking/rules/cheques/paper_lists.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/notify/notification.h"
#include "module/ui/services/after_commit.h"

static QString CancellationTitle(int mdl)
{
    switch (mdl) {
    case mdBorcSenet: return Msg(8, 1200, "Cancelled slip of own notes");
    case mdBorcCek: return Msg(10, 1201, "Cancelled slip of own cheques");
    default: return GetModuleMessageText(1261, mdl);
    }
}

TBordroIptalHaberi BordroIptalHaberi(int mdl, const QString& BordroNo)
{
    TBordroIptalHaberi news{mdl, BordroNo, {}};
    if (GetNotificationRecipients(icitCekSenetIptal).ToAdr.isEmpty())  // some hear of it also while mail is off
        return news;
    news.Sayfa.InitPage(CancellationTitle(mdl) + ' ' + BordroNo);
    TXQuery rows;
    rows.RecSQL(Sql("Select * From %1 Where SC_ALB_NO = %2 Order By SC_NO", SqlPiece{CekSenetTabloAdi(mdl)}, BordroNo));
    CekSenetHtmlTablosu(news.Sayfa, rows, 7);
    news.Sayfa.DonePage();
    return news;
}

static QString CancellationText(const TBordroIptalHaberi& news)
{
    return news.BordroNo + ' ' + Msg(9, 1237, "no.") + ' ' + Msg(9, 1057, "Slip received") + ' '
        + (SenetMi(news.mdl) ? Msg(9, 1060, "Note") : Msg(9, 1059, "Cheque")) + ' ' + Msg(7, 1219, "was cancelled");
}

void BordroIptaliDuyur(const TBordroIptalHaberi& Haber)
{
    AfterCommit([Haber] {
        const ProgramScope program(Haber.mdl, 3);
        const QString title = "Senet/Çek İptali", text = CancellationText(Haber);
        WriteInternalLog(CekSenetTabloAdi(Haber.mdl), Haber.BordroNo + ' ' + GetModuleMessageText(897, Haber.mdl));
        const TMailList users = GetNotificationRecipients(icitCekSenetIptal);
        if (!users.ToAdr.isEmpty() && !Haber.Sayfa.GetHtmlText().isEmpty())
            Haber.Sayfa.SendIt({.To = users.ToAdr, .CC = users.CCAdr, .Subject = title});
        if (const TSessionState& session = NeededSession().State(); session.SmsAcik && !users.PhoneNumber.isEmpty())
            SendSmsByLibrary({users.PhoneNumber, text, Haber.BordroNo, {}, session.KorvanUserName});
        BuildNotificationMessage(title, text, icitCekSenetIptal);
    });
}
