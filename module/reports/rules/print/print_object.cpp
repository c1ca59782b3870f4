/*
 * Fills in the steps of a print or mail job for one trade document: it hands choices to the design
 * library, has the pages or the mail made, and finds recipients and subject. The routines of the
 * library are looked up by name at each use, and a missing one is passed over or makes the step
 * fail. Results go into members of the job: HTMLContent holds either text or the path of a PDF,
 * and GorselMi tells which of them a mail has. The document is held by reference and must outlive
 * the object.
 */
#include "module/reports/rules/print/print_object.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/reports/rules/print/document_fields.h"
#include "module/reports/rules/print/mail_body.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/mail/send.h"
#include "platform/system/paths.h"
#include <QFile>

int TFaturaBasimObj::GetModulID() const { return DesignModuleOf(document); }
QString TFaturaBasimObj::GetDLLName() const { return kDesignLibrary; }
QString TFaturaBasimObj::PdfPassword() const { return GetCariPdfPassword(document.Ust.Cari.Kod); }

void TFaturaBasimObj::BasimHazirlik()
{
    // With -1 no design was chosen, and the library is left to its own choice.
    if (const auto choose = GetProcFromDLL<void(int)>("GlobalDizaynNumarasiAktar"); choose && GlbDizaynId != -1)
        choose(GlbDizaynId);
    // A printer index alone is not enough: the document must also bear the flag fgDorbex.
    if (const auto choose = GetProcFromDLL<void(int)>("GlobalPrinterIndexAktar");
        choose && PrinterIndex != -1 && document.Flagler.contains(fgDorbex))
        choose(PrinterIndex);
    if (const auto weigh = GetProcFromDLL<void(int, const QString&)>("KantarAyarla"))
        weigh(0, PlakaNo);
}

// StreamSupport and PDFPath choose the way: without a path the pages come back as text, with one
// as a PDF, and without StreamSupport they are printed.
bool TFaturaBasimObj::DizaynBasim()
{
    const TDesignData data = DesignDataOf(document);
    const auto asText = GetProcFromDLL<TDizaynBasimWithStream>("DizaynBasimWithStream");
    const auto asPdf = GetProcFromDLL<TDizaynBasimWithStreamPDF>("DizaynBasimWithStreamPDF");
    const auto print = GetProcFromDLL<TDizaynBasim>("DizaynBasim");
    if (StreamSupport && PDFPath.isEmpty() && asText)
        HTMLContent = asText(NeededSession(), GetModulID(), data);
    else if (StreamSupport && !PDFPath.isEmpty() && asPdf)
        HTMLContent = asPdf(NeededSession(), GetModulID(), data, PDFPath);
    else
        return print && print(NeededSession(), GetModulID(), data);
    // The stream routines report no success of their own here, so an empty result counts as
    // failure.
    return !HTMLContent.isEmpty();
}

// HTMLContent is the text of the mail itself here, not a path, hence GorselMi is off.
void TFaturaBasimObj::StandartEPosta()
{
    GorselMi = false;
    HTMLContent = StandardMailBody(document, EPostaKonu, EPostaKalem);
}

static const TSpecialParam attachmentNameRandom{
    "FATURA", "GUIDDOSYAADI", 44213, "The PDF in a mail does not bear the number of the document."};

// A design that is not visual yields the HTML of the mail. A visual one yields a PDF in the
// temporary folder, and HTMLContent becomes its path.
void TFaturaBasimObj::DizaynEPosta()
{
    GorselMi = IsVisualDesign(EPostaDizaynId);
    const TDesignData data = DesignDataOf(document, EPostaKalem);
    if (const auto asHtml = GetProcFromDLL<TEPostaBasim>("EPostaBasim"); asHtml && !GorselMi)
        HTMLContent = asHtml(NeededSession(), GetModulID(), data, EPostaDizaynId);
    const auto asPdf = GetProcFromDLL<TEPostaBasimWithPDF>("EPostaBasimWithPDF");
    if (!asPdf || !GorselMi)
        return;
    HTMLContent = asPdf(NeededSession(), GetModulID(), data, EPostaDizaynId, GetTempFolder());
    // The file keeps the name that the library gave it, which does not show the number.
    if (attachmentNameRandom.IsOn())
        return;
    // Blanks are removed from the file name before the path is made, so a folder with blanks in
    // its name stays intact.
    const QString named = NewAttachmentPath(
        QString(document.Ust.FatIrs_No + Msg(2545, "No. Document") + ".pdf").remove(' '));
    // QFile::rename does not overwrite a file. If it fails, HTMLContent still points to the PDF
    // under its first name, and the mail can go out with that.
    if (QFile::rename(HTMLContent, named))
        HTMLContent = named;
}

// Both warehouse transfers share disitDAT, and both afAmbar kinds share disitAmbar. A kind that is
// not in the map gives disitNone, with which FindContacts looks for nobody.
TDisIslemTipi DisIslemTipiOf(TAltFat kind)
{
    static const std::map<TAltFat, TDisIslemTipi> kinds{{afSFat, disitSatFatura}, {afAFat, disitAlFatura},
        {afSIrs, disitSatIrsaliye}, {afAIrs, disitAlIrsaliye}, {afDepo, disitDAT}, {afLokalDepo, disitDAT},
        {afASip, disitSatSiparis}, {afSSip, disitMusSiparis}, {afAmbarG, disitAmbar}, {afAmbarC, disitAmbar},
        {afAlTalep, disitSatAlTalep}, {afAlTeklif, disitSatAlTeklif}, {afSatTalep, disitSatisTalep},
        {afSatTeklif, disitSatisTeklif}, {afSProforma, disitIhrPro}};
    return kinds.contains(kind) ? kinds.at(kind) : disitNone;
}

// Also empty when the warehouse cannot be read.
QString OwnerOfWarehouse(int warehouse)
{
    TXQuery q;
    return ReadDepot(q, "CARI_KODU", warehouse) ? q.Fields(0).AsString() : QString();
}

// Chooses between two sorts of recipients: with an internal operation, those who are notified of
// it; otherwise the contacts of the customer. The subject is made in both cases.
void TFaturaBasimObj::EPostaHazirlik()
{
    // FindContacts sets the names only if a contact wants the files, so those of an earlier
    // preparation would remain.
    FileAttachmentNames.clear();
    // A slip concerns a customer only if its CikisYeri is 'F'; other kinds do so anyway.
    const bool toCustomer = !IsSlip(document.Ust.FtIrSip) || document.Ust.CikisYeri == 'F';
    if (EPostaIcIslemTipi != icitNone)
        AdrList = GetNotificationRecipients(EPostaIcIslemTipi);
    else if (!ForIcIslem && toCustomer)
        FindContacts();
    EPostaKonu = Subject();
}

static const TSpecialParam mailsReceiverToo{
    "EPOSTA", "TESLIMCARI", 44214, "Documents are mailed to the delivery customer too."};

// Fills AdrList with plain addresses and IrtibatList with the contacts by design, both for the
// kind of the document.
void TFaturaBasimObj::FindContacts()
{
    const TUstBilgiler& u = document.Ust;
    EPostaDisIslemTipi = DisIslemTipiOf(u.FtIrSip);
    if (EPostaDisIslemTipi == disitNone)
        return;
    // The receiver is the owner of the warehouse that the line goes to. Without a line there is no
    // such warehouse to ask for.
    if (u.FtIrSip == afLokalDepo && EPostaKalem)
        AdrList = GetCariEmailAddresses(OwnerOfWarehouse(EPostaKalem->Gir_Depo_Kodu), disitDAT);
    IrtibatList = GetCariEmailAddressesForDesign(u.Cari.Kod, EPostaDisIslemTipi);
    // With the same code for both customers the contacts would be listed twice.
    if (!u.TesCari.Kod.isEmpty() && u.TesCari.Kod != u.Cari.Kod && mailsReceiverToo.IsOn())
        IrtibatList.push_back(GetCariEmailAddresses(u.TesCari.Kod, EPostaDisIslemTipi));
    // One contact who wants attachments is enough to look up the files. Their key is joined from
    // the letter of the kind, the number and the customer's code, in this order.
    if (std::ranges::any_of(IrtibatList, &TMailList::DosyaEkOlarakGonderilsin))
        FileAttachmentNames = GetEvrakFileNames(QChar(AltFatKod[u.FtIrSip]) + u.FatIrs_No + u.Cari.Kod,
            IsOrder(u.FtIrSip)                ? 12
                : IsRequestOrOffer(u.FtIrSip) ? 13
                                              : 11);
}

static QString KindInSubject(TAltFat kind)
{
    static const std::map<TAltFat, int> messages{{afSFat, 18}, {afAFat, 20}, {afSIrs, 22}, {afAIrs, 24}, {afDepo, 34},
        {afLokalDepo, 1582}, {afASip, 32}, {afSSip, 30}, {afAmbarG, 36}, {afAmbarC, 50}, {afSProforma, 4964},
        {afAProforma, 4965}, {afAKProforma, 4966}};
    // The messages of requests and offers follow the order of the enum: afAlTalep takes 7, the
    // kind after it 8. A kind inserted between them would shift the texts.
    if (IsRequestOrOffer(kind))
        return GetModuleMessageText(kind - afAlTalep + 7, 40);
    return messages.contains(kind) ? InvoiceText(messages.at(kind)) : QString();
}

// What was done to the document, for the users who hear of it.
static QString WithDeed(const QString& subject, TIcIslemTipi deed)
{
    const auto is = [&](std::initializer_list<TIcIslemTipi> deeds) { return std::ranges::count(deeds, deed) > 0; };
    // The mark is taken by value, since remove changes it in place. "&Cancel" is a menu text with
    // its shortcut sign and becomes "[Cancel]".
    const auto marked = [&](QString mark) { return subject + " [" + mark.remove('&') + ']'; };
    if (deed == icitBakiyeDusme)
        return marked(Msg(1729, "is left in stock: the balance becomes"));
    if (is({icitAlFatSil, icitMusSipSil, icitSatSipSil, icitSatFatSil, icitAlIrsSil, icitSatIrsSil, icitDATSil,
            icitAmbGirSil, icitAmbCikSil}))
        return marked(Msg(1922, "&Cancel"));
    if (is({icitMusSipYeni, icitSatSipYeni, icitAlFatYeni, icitSatFatYeni, icitAlIrsYeni, icitSatIrsYeni,
            icitAmbGirYeni, icitAmbCikYeni}))
        return marked(GetModuleMessageText(-226));
    if (is({icitMusSipDuzelt, icitSatSipDuzelt, icitAlFatDuzelt, icitSatFatDuzelt, icitAlIrsDuzelt, icitSatIrsDuzelt,
            icitAmbGirDuzelt, icitAmbCikDuzelt}))
        return marked(Msg(-541, "Change"));
    if (is({icitMusSipOnay, icitSatSipOnay}))
        return Msg(5507, "Approved:") + subject;
    if (is({icitMusSipOnayIptal, icitSatSipOnayIptal}))
        return Msg(5508, "Approval withdrawn:") + subject;
    // Other operations, and icitNone for a mail to a customer, leave the subject as it is.
    return subject;
}

static const TSpecialParam mailTellsCorrection{
    "FATURA", "EPOSTA_KONU_DETAYLANDIRILSIN", 44215, "The subject of a mail tells whether the document is new"};

// Joins the kind, the number and the customer's name with " / ", then lets WithDeed mark the
// operation.
QString TFaturaBasimObj::Subject() const
{
    QString subject = KindInSubject(document.Ust.FtIrSip);
    if (!subject.isEmpty()) {
        // A document that is not yet confirmed is told as new, a confirmed one as a correction.
        if (mailTellsCorrection.IsOn())
            subject += " - " + (!document.Onaylandimi() ? Msg(-2714, "New") : Msg(4975, "Correction"));
        // The shortcut sign is removed before the name is added, so a customer called "A & B"
        // keeps the ampersand.
        subject = subject.remove('&') + " / " + document.Ust.FatIrs_No + " / " + document.Ust.Cari.Isim;
    }
    return WithDeed(subject, EPostaIcIslemTipi);
}
