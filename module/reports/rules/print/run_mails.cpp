#include "module/reports/rules/print/run_mails.h"
#include "module/invoice/document/links/document_approval.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/document.h"
#include "module/reports/rules/print/print_object.h"
#include "module/ui/mail/send.h"
#include "platform/ui/questions.h"

// The save has mailed it to the customer's contacts, unless it was told to leave that to the run. Whoever bills many at
// once wants each to get his invoice, also where nobody has named contacts.
static bool ReachesNobody(const TGnlFat& document)
{
    TFaturaBasimObj mail(document, true);
    const bool left = document.Flagler.contains(fgIgnoreEPosta);
    if (!left && (document.Approval.OnayUygulanirMi() || !document.BildirimGonderilsin() || mail.HasRecipient()))
        return false;
    mail.OnRequest = true;
    return mail.DoEPostaOperations() && mail.MailedTo.isEmpty();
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
