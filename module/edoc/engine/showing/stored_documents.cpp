/*
 * Reads stored e-documents and records that they were printed. The kind of document picks the
 * table and the key picks the row, for the XML, the name and the printed mark alike. The two
 * logging functions first ask whether prints are logged at all, then read the name and hand it to
 * LogPrint, which builds the entry.
 */
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/edoc/engine/records/rows.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/ui/reports/result/print_log.h"

// Any kind but the first two is looked for in tblefatura. The name is joined into the SQL text, so
// it must stay one of these constants; the key travels as a parameter.
static QString TableOfKind(TEBelge kind)
{
    return kind == ebEArsiv ? "tblearsiv" : kind == ebEMustahsil ? "tblemustahsil" : "tblefatura";
}

QByteArray StoredXml(TEBelge kind, int key)
{
    return edoc::ReadXml("select xmlveri from " + TableOfKind(kind) + " where inckeyno=$1", {key});
}

TStoredDocumentName NameOfStored(TEBelge kind, int key)
{
    const CachedRows row = edoc::Read(
        "select gib_fatirs_no, cari_kodu, ftirsip from " + TableOfKind(kind) + " where inckeyno=$1", {key});
    const QString letter = row.Text("FTIRSIP");
    return {row.Text("GIB_FATIRS_NO"), row.Text("CARI_KODU"), letter == "2" || letter == "4"};
}

static const TSpecialParam asksBeforeReprint{"EBELGE", "TEKRARLIBASIMSORULSUN", 43930,
    "Asks before an e-document is printed again. The value lists", TSpecialParam::Text};

// The setting lists the kinds, counted from 1; 0 means all.
bool ConfirmReprint(TEBelge kind)
{
    // Whole entries are compared: "1;3" stands for the kinds with the values 0 and 2, and "10"
    // does not count as "1". An empty setting gives one empty entry and matches nothing.
    const QStringList kinds = asksBeforeReprint.Value().split(';');
    return kind < ebYok && (kinds.contains("0") || kinds.contains(QString::number(kind + 1)));
}

static void MarkPrinted(TEBelge kind, int key)
{
    edoc::Run("update " + TableOfKind(kind) + " set yedek1='E' where inckeyno=$1", {key});
}

void MarkEArchivePrinted(int key) { MarkPrinted(ebEArsiv, key); }
void MarkProducerReceiptPrinted(int key) { MarkPrinted(ebEMustahsil, key); }

static void LogPrint(
    const TStoredDocumentName& name, int type, int designNo, const QString& printer, const QString& error)
{
    WriteDznBasimLog({.key = PrintLogKeyTag(plYerKodu, "0") + PrintLogKeyTag(plTip, QString::number(type))
            + PrintLogKeyTag(plNo, name.officialNumber) + PrintLogKeyTag(plCari, name.customer),
        .printer = printer.trimmed(),
        .error = error,
        .designType = 99,
        .designNo = designNo,
        .pages = 1});
}

// Either setting is enough. Callers ask this before NameOfStored, so no row is read in vain.
static bool LogsPrints() { return LogsEInvoicePrints.IsOn() || GetCachedParamQuery(PRM_LOG)->IsOn("BASIMLOG"); }

void LogEDocumentPrint(TEBelge kind, int key, const QString& printer)
{
    if (!LogsPrints())
        return;
    const TStoredDocumentName name = NameOfStored(kind, key);
    // The type serves as the design number too: 2 for an e-invoice or e-archive with an official
    // number, otherwise 1.
    const int type = (kind == ebEFatura || kind == ebEArsiv) && !name.officialNumber.isEmpty() ? 2 : 1;
    LogPrint(name, type, type, printer, {});
}

void LogPrintOfRun(TEBelge kind, int key, const QString& printer, const QString& error)
{
    if (!LogsPrints())
        return;
    const TStoredDocumentName name = NameOfStored(kind, key);
    // Here the type stays 1 and the design number tells received documents (2) from the others
    // (1).
    LogPrint(name, 1, name.isReceived ? 2 : 1, printer, error);
}
