#include "module/reports/rules/print/run_mails.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/document.h"
#include "module/reports/rules/print/print_object.h"
#include "module/ui/mail/send.h"
#include "platform/ui/questions.h"

// The save has mailed it, unless it was told to leave that to the run.
static bool ReachesNobody(const TGnlFat& document)
{
    TFaturaBasimObj mail(document, true);
    if (document.Flagler.contains(fgIgnoreEPosta))
        return mail.DoEPostaOperations() && mail.MailedTo.isEmpty();
    return !document.OnayUygulanirMi() && document.BildirimGonderilsin() && !mail.HasRecipient();
}

void TRunMails::Send(const TGnlFat& document)
{
    if (IsMailOn() && ReachesNobody(document))
        unreached += document.Ust.FatIrs_No + ' ' + document.Ust.Cari.Isim;
}

void TRunMails::NameUnreached()
{
    if (const QStringList documents = std::exchange(unreached, {}); !documents.isEmpty())
        ShowMessageDialog(Msg(26108, "Not mailed, since") + "\r\n" + documents.join("\r\n"), mkWarning);
}
