/*
 * Runs a print or mail job around the steps that a derived class supplies. For mail, Address has
 * the recipients filled in, DoEPostaOperations goes through them, Serve picks the first printed
 * design, the contact's design or the standard body, and Send attaches the files and hands the
 * mail over. AdrList is the contact being served and HTMLContent what was made for him; both
 * change from one contact to the next.
 */
#include "module/ui/mail/print_job.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/mail/design_choice.h"
#include "module/ui/mail/send.h"
#include "platform/base/errors.h"
#include "platform/printing/pdf.h"
#include "platform/system/files.h"
#include <QDir>

namespace {
// Take registers a file whose folder stays; New also registers the folder made for it. rmdir
// removes only empty folders, so one that holds several files goes with the last of them.
class MadeFiles {  // for one mail; they go with it
public:
    ~MadeFiles()
    {
        for (const QString& file : files) {
            QFile::remove(file);
            if (folders.contains(QFileInfo(file).path()))
                QDir().rmdir(QFileInfo(file).path());
        }
    }
    QString Take(const QString& file) { return files.emplace_back(file); }
    QString New(const QString& name)
    {
        folders += QFileInfo(Take(NewAttachmentPath(name))).path();
        return files.back();
    }
private:
    QStringList files, folders;
};

// "Fatura - A/1" gives "Fatura-A_1".
QString FileNameOfSubject(const QString& subject)
{
    return ReplaceFileNameChars(QString(subject).remove('\t').remove('\n').remove('\r')).remove(' ').left(110);
}
}

bool IsVisualDesign(int design)
{
    return TXQuery().RecSQL(Sql("Select 1 From TBLDIZAYNSABIT Where DIZAYNNO = %1 And GRSDZN = 'E'", design));
}

// Each job begins here, as one object may serve several jobs and must not carry over the
// recipients of the last.
void TDizaynBasimObj::Reset()
{
    EPostaDisIslemTipi = disitNone;
    AdrList = {};
    IrtibatList.clear();
    EPostaDizaynId = -1;
    HTMLContent.clear();
    EPostaKonu.clear();
    MailedTo.clear();
}

bool TDizaynBasimObj::Print() { return EPostaMi ? DoEPostaOperations() : DoBasimOperations(); }

bool TDizaynBasimObj::DoBasimOperations()
{
    Reset();
    BasimHazirlik();
    return DizaynBasim();
}

void TDizaynBasimObj::Address()
{
    Reset();
    EPostaHazirlik();
    if (OnRequest)
        return;
    // Unless the mail was asked for, addresses taken from the customer's card are dropped and only
    // named contacts remain.
    std::erase_if(IrtibatList, [](const TMailList& contact) { return contact.FromCard; });
    if (AdrList.FromCard)
        AdrList = {};
}

bool TDizaynBasimObj::HasRecipient()
{
    Address();
    // Puts the single recipient among the contacts so that one search covers both. The next job's
    // Reset clears the list again.
    IrtibatList.push_back(AdrList);
    return std::ranges::any_of(IrtibatList, [](const TMailList& contact) { return !contact.ToAdr.isEmpty(); });
}

bool TDizaynBasimObj::DoEPostaOperations()
{
    if (!IsMailOn())
        return Reset(), true;
    RunProfiled("Dizayn.Basim.EPostaOperations.EPostaHazirlik");
    Address();
    if (EPostaIcIslemTipi == icitRiskLimitiAsildi)
        EPostaKonu += " - " + Msg(-4708, "Risk limit exceeded");
    // A single recipient may come with a design already chosen by EPostaHazirlik. Contacts of a
    // list get false instead, so each has his own settings looked at.
    if (IrtibatList.empty())
        return Serve(EPostaDizaynId != -1);
    const TMailBatch results;
    bool all = true;
    std::exception_ptr fault;
    for (const TMailList& contact : IrtibatList) {
        AdrList = contact;
        try {
            // &= still calls Serve after an earlier failure, so the remaining contacts are served.
            all &= Serve(false);
        } catch (const EKorvanWarning& reason) {  // one contact's broken design or file costs the others nothing
            WriteMailLog({.To = contact.ToAdr, .CC = contact.CCAdr, .Subject = EPostaKonu}, reason.what());
            fault = std::current_exception();
        }
    }
    // Only the last warning is kept and raised once everybody has had his turn; each one is in the
    // mail log. Errors of other types end the loop at once.
    if (fault)
        std::rethrow_exception(fault);
    return all;
}

bool TDizaynBasimObj::Serve(bool designGiven)
{
    // Nobody to write to counts as success, not as a mail that failed.
    if (AdrList.ToAdr.isEmpty())
        return true;
    // Emptied so that Send can tell when nothing was made for this contact, instead of mailing him
    // the previous one's page.
    HTMLContent.clear();
    if (const int first = AdrList.AsPrinted && SupportOzelDizayn ? FirstEPostaDesign(GetModulID()) : -1; first != -1) {
        EPostaDizaynId = first;
        BasimHazirlik();
        DizaynEPosta();
        return Send(true);
    }
    const auto settings = FindModulSettings(EPostaDisIslemTipi, AdrList.DizaynBilgileri);
    if (!settings || !settings->EPOSTADIZAYN || !SupportOzelDizayn) {
        StandartEPosta();
        return Send(false);
    }
    if (!designGiven)
        EPostaDizaynId = ChooseEPostaDesign(GetModulID(), settings);
    // No design was chosen or found, so no mail goes out and the job reports false.
    if (EPostaDizaynId == -1)
        return false;
    BasimHazirlik();
    DizaynEPosta();
    return Send(settings->EKOLARAKGONDERILSIN || (!IrtibatList.empty() && IsWebStyleDesktop()));
}

bool TDizaynBasimObj::Send(bool asAttachment)
{
    if (HTMLContent.isEmpty())
        return false;
    // Must live until SendEPosta has returned, because its destructor deletes the files.
    MadeFiles made;
    QString body = HTMLContent;
    QStringList files;
    if (AdrList.DosyaEkOlarakGonderilsin)
        files = FileAttachmentNames.split(';', Qt::SkipEmptyParts);
    if (GorselMi || asAttachment) {
        // With GorselMi the content is already a file's path. Otherwise the page is written to a
        // new file, which is last in the list and so is files.back().
        files += GorselMi ? made.Take(HTMLContent) : made.New(FileNameOfSubject(EPostaKonu) + ".html");
        if (!GorselMi)
            WriteWholeFile(files.back(), HTMLContent.toUtf8());
        body = EPostaKonu.toHtmlEscaped() + "<BR>\r\n" + Msg(-2669, "The document is attached.");
    }
    const QString password = files.isEmpty() ? QString() : PdfPassword();
    for (QString& file : files)
        if (!password.isEmpty() && file.endsWith(".pdf", Qt::CaseInsensitive)) {
            // The list now names the protected copy under the same file name, while the open file
            // serves only as its source.
            const QString open = std::exchange(file, made.New(QFileInfo(file).fileName()));
            ProtectPdf(open, password, file);
        }
    const bool sent = SendEPosta(
        {.To = AdrList.ToAdr, .CC = AdrList.CCAdr, .Subject = EPostaKonu, .Files = files.join(';'), .Body = body});
    RunProfiled("Dizayn.Basim.EPostaOperations.MailGonderildi");
    // Keeps the mail addresses and cuts off the mobile ids that may follow the separator.
    if (sent)
        MailedTo += AdrList.ToAdr.section(kMobileSeparator, 0, 0);
    return sent;
}
