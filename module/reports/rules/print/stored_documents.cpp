/*
 * Loads stored trade documents with their lines and totals, and prints them one by one, many in a
 * job, or as the PDF of an approval. LoadInto does the common work: it finds the header, has
 * PrepareForPrinting read the lines and calculate the totals, and adds the waybills of a sales
 * invoice. What goes wrong there is raised as a warning, which PrintStoredDocuments catches for
 * each document so that the others still get printed. A loaded document then goes to
 * TFaturaBasimObj, which does the printing.
 */
#include "module/reports/rules/print/stored_documents.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/one_run.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/rules/print/print_object.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/mail/send.h"
#include "platform/base/errors.h"
#include <QScopeGuard>

static CachedRows PrintRows(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

// Calculates the totals anew, but lets the stored ones win where they differ. It tries the plain
// calculation, then one with the stored VAT and total as if typed, and at last puts the stored
// header back. The result is the VAT as the lines give it, whichever of these was kept.
double CalculateStoredTotals(TGnlFat& document)
{
    TUstBilgiler& u = document.Ust;
    // A copy, because ToplamOlustur writes its results into the same header.
    const TUstBilgiler stored = u;
    // The difference is rounded as amounts of the document are. With two decimals 100.004 agrees
    // with 100.00, while 100.01 does not.
    const auto holds = [&](double TUstBilgiler::*total) {
        return document.TutarYuvarla(u.*total - stored.*total) == 0;
    };
    // Without the rates that it was saved with, the lines alone say what their VAT is.
    const auto back = qScopeGuard(
        [&document, rates = std::exchange(document.EskiUst.KdvOranlari, {})] { document.EskiUst.KdvOranlari = rates; });
    document.ToplamOlustur({.first = false});
    // Must be taken before the second calculation, which can replace this VAT with the typed one.
    const double ofLines = u.KDV;
    if (!document.Onaylandimi() && stored.BrutTutar == 0 && stored.GenelToplam == 0)  // nobody has confirmed any yet
        return ofLines;
    if (holds(&TUstBilgiler::KDV) && holds(&TUstBilgiler::GenelToplam))
        return ofLines;

    // Somebody typed the VAT, as the supplier's paper had it for example. Of the document's currency the total is kept.
    const long double foreignVat = (long double)u.DovizKdvTut + stored.DovizTut - u.DovizTut;
    // The foreign VAT takes up the whole difference of the foreign totals. With a calculated VAT
    // of 20 and total of 120, and a stored total of 121, it becomes 20 + 121 - 120 = 21.
    TEkranToplamlari typed{.AktifPara = {stored.KDV, stored.GenelToplam},
        .DovizPara = {RoundToDecimals(foreignVat, document.NDSVal[ndstDovTutar]), stored.DovizTut}};
    document.ToplamOlustur({.first = false, .screen = &typed});
    if (holds(&TUstBilgiler::GenelToplam))
        return ofLines;

    // Neither calculation meets the stored total, so the stored header returns. The four fields
    // below and the VAT details are carried over from the calculation, as the design would
    // otherwise get them as they were before it.
    const TUstBilgiler calculated = std::exchange(u, stored);
    for (const auto unstored : {&TUstBilgiler::GekapTutar, &TUstBilgiler::DovizBrutToplam, &TUstBilgiler::DovizKdvTut,
             &TUstBilgiler::DovizOtvTut})
        u.*unstored = calculated.*unstored;
    u.KDVDetay = calculated.KDVDetay;
    return ofLines;
}

// The lines must be there before the totals, which are made from them. If they cannot be read the
// header stays untouched.
bool PrepareForPrinting(TGnlFat& document)
{
    if (!document.KalemleriGetir(false))
        return false;
    CalculateStoredTotals(document);
    return true;
}

// Lists the waybills of the same customer whose S_YEDEK1 holds the number of this invoice, each as
// number and date.
static void ReadInvoicedWaybills(TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    const CachedRows waybills = PrintRows(
        Sql("Select FATIRS_NO, TARIH From TBLFATUIRS Where SUBE_KODU = %1 And FTIRSIP = '3'"
            " And CARI_KODU = %2 And S_YEDEK1 = %3 Order By FATIRS_NO",
            u.Sube, QString(u.Cari.Kod), QString(u.FatIrs_No)));
    // In a bulk job the same object serves one invoice after another, and the waybills of the
    // previous one would stay in the list.
    document.Waybills.EskiIrsListe.clear();
    for (int i = 0; i < waybills.RowCount(); i++)
        document.Waybills.EskiIrsListe += waybills.Text("FATIRS_NO", i) + ' ' + DateText(waybills.Date("TARIH", i));
}

static void LoadInto(TGnlFat& document, TAltFat kind, const TStoredDocument& key)
{
    if (!document.BulVeGetir(kind, key.Number, key.Customer, false, false, false))
        RaiseWarning(Msg(2970, "The document was not found."));
    if (!PrepareForPrinting(document))
        RaiseWarning(Msg(2969, "The lines of the document could not be read."));
    if (kind == afSFat)
        ReadInvoicedWaybills(document);
}

// The caller owns the document. One that is not found or has unreadable lines ends in a warning,
// not in a null pointer.
std::unique_ptr<TGnlFat> LoadForPrinting(TAltFat kind, const TStoredDocument& key)
{
    auto document = std::make_unique<TGnlFat>(nullptr, GetFatParam(kind), kind, true, nullptr);
    LoadInto(*document, kind, key);
    return document;
}

// Adds a document to the job. One object serves all documents of the session's own branch.
static bool PrintStoredDocument(TAltFat kind, const TStoredDocument& key, TGnlFat& ofOwnBranch)
{
    // A negative branch stands for the session's own. For another branch a separate document is
    // made, and the scope must last until Print has returned, since loading and printing both ask
    // the session for its branch.
    if (key.Branch >= 0 && key.Branch != NeededSession().Branch()) {
        const BranchScope branch(key.Branch);
        return TFaturaBasimObj(*LoadForPrinting(kind, key)).Print();
    }
    // The object still holds the previous document, so it is renewed before the next is loaded.
    ofOwnBranch.Yenile();
    LoadInto(ofOwnBranch, kind, key);
    return TFaturaBasimObj(ofOwnBranch).Print();
}

// While GoOn runs the user may work in other windows: they find their own branch, and print by themselves.
TBulkPrintResult PrintStoredDocuments(const TBulkPrintRequest& request)
{
    TBulkPrintResult result;
    const TOneRun run;
    TBulkPrint job;
    TGnlFat document(nullptr, GetFatParam(request.Kind), request.Kind, true, nullptr);
    for (size_t done = 0; const TStoredDocument& key : request.Documents) {
        bool goOn = true;
        // GoOn gets the number of documents handled before this one: 0 for the first, 1 for the
        // second, failed ones included. Without GoOn nothing can stop the run here.
        if (request.GoOn)
            job.Pause([&] { goOn = request.GoOn(done++); });
        try {
            // A refusal by GoOn or by Print ends the run before Finish is reached. The failures so
            // far are handed back, the count of documents is not.
            if (!goOn || !PrintStoredDocument(request.Kind, key, document))
                return {.Failures = result.Failures, .Stopped = true};
            result.Documents++;
        } catch (const std::runtime_error& error) {
            // One bad document does not stop the job; its number and the reason are kept for the
            // user.
            result.Failures += key.Number + ' ' + error.what();
        }
    }
    // Finish comes once, after the last document. Its failure concerns the whole job and is
    // therefore put before those of single documents.
    try {
        result.Printed = job.Finish(request.PdfFile);
    } catch (const EKorvanWarning& reason) {  // no printer, a full disk
        result.Failures.prepend(reason.what());
    }
    return result;
}

// An approval knows the module and program but not the kind of document, so the kinds are gone
// through until one with that program has a header with this approval number in the session's
// branch. The result is null if none has, or if the number is not positive.
std::unique_ptr<TGnlFat> LoadDocumentOfApproval(int approval)
{
    const CachedRows step = PrintRows(
        Sql("Select MODULNO, PROGRAMNO From WORKFLOWTRA Where ONAYNUMARASI = %1", approval));
    for (int k = afSFat; approval > 0 && step.Found() && k <= afSatTeklif; k++) {
        const TAltFat kind = TAltFat(k);
        const TProgramNo program = KindProgram(kind);
        if (kind == afSSIrs || kind == afSAIrs || program.module != step.Integer("MODULNO")
            || program.program != step.Integer("PROGRAMNO"))
            continue;
        // Requests and offers of both sides share their programs.
        const CachedRows header = PrintRows(
            Sql("Select FATIRS_NO, CARI_KODU From %1 Where SUBE_KODU = %2 And FTIRSIP = %3 And ONAYNUM = %4",
                SqlPiece{AltFatUstTablo[kind]}, NeededSession().Branch(), AltFatKod[kind], approval));
        if (header.Found())
            return LoadForPrinting(kind, {header.Text("FATIRS_NO"), header.Text("CARI_KODU")});
    }
    return nullptr;
}

// Goes from the key of a workflow row to its approval number and from there to the document. The
// result is the path of the PDF, or empty if the approval has no document.
QString PdfOfApprovalRow(int row, int design)
{
    const auto document = LoadDocumentOfApproval(
        PrintRows(Sql("Select ONAYNUMARASI From WORKFLOWTRA Where INCKEYNO = %1", row)).Integer("ONAYNUMARASI"));
    if (!document)
        return {};
    TFaturaBasimObj print(*document);
    // StreamSupport together with a PDFPath makes DizaynBasim write a PDF and leave its path in
    // HTMLContent. Both must be set before Print.
    print.StreamSupport = true;
    print.GlbDizaynId = design;
    print.PDFPath = NewAttachmentPath(document->Ust.FatIrs_No + ".pdf");
    print.Print();
    return print.HTMLContent;
}
