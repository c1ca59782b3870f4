/*
 * Ties a received e-invoice to the record that was typed in for it, loosens that tie, and cancels
 * invoices outside the system. The callers hand over a row that was read earlier, so the changes
 * made here compare the stored values with that row and raise when they differ. YEDEK10 holds a
 * voucher link as a JSON object, which several of the functions take apart. Work that spans
 * several statements runs inside edoc::Atomically, and a warning raised there leaves the block
 * before its later steps.
 */
#include "module/edoc/engine/documents/matches.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/incoming/links.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/ui/asking_between.h"
#include <QJsonDocument>
#include <QJsonObject>

[[noreturn]] static void RaiseChanged()
{
    RaiseWarning(Msg(31511, "This cannot be done any more: the e-document has changed."));
}

// ---- Matching

// Two rows are enough to know that the match is not certain. Vouchers of the series SM are not of suppliers.
static CachedRows CandidatesFor(const TEDocumentRow& invoice)
{
    // The sender's tax number gives the customer codes, and the official number must stand in the
    // record. Credit lines of one voucher are grouped, so a voucher with three of them is still
    // one candidate. A cash record of tip M counts without a look at its customer, one of tip F
    // only with a code of the sender; a null gecerli counts as valid. Union all keeps equal rows,
    // so two records are never taken for one.
    return edoc::Read(
        "with own as (select korcari from efatcariekr where efatvergi = $2 and korcari is not null) "
        "select 'F' kind, fatirs_no number, null series, cari_kodu customer, 0 line from fatuirs "
        "where gib_fatirs_no = $1 and ftirsip = '2' and cari_kodu in (select korcari from own) "
        "union all select 'D', dekont_no::text, seri_no, min(kod), 0 from dekotra "
        "where fisno = $1 and c_m = 'C' and seri_no <> 'SM' and kod in (select korcari from own) "
        "group by seri_no, dekont_no "
        "union all select 'K', fisno, null, bformcarikodu, sira from kasa where fisno = $1 and io = 'C' "
        "and coalesce(gecerli, 'E') <> 'H' "
        "and (tip = 'M' or tip = 'F' and bformcarikodu in (select korcari from own)) limit 2",
        {invoice.GibFatirsNo, invoice.SenderVNo});
}

bool MatchEInvoice(const TEDocumentRow& invoice)
{
    // The search and the linking both run in the branch of the invoice, whatever the session's
    // branch is.
    const BranchScope there(invoice.SubeKodu);
    const CachedRows found = CandidatesFor(invoice);
    // Either 0 or 2 rows come here as uncertain; 2 may stand for more, because of the limit.
    if (found.RowCount() != 1)
        return false;
    const QString kind = found.Text("kind"), number = found.Text("number"), customer = found.Text("customer");
    // Only the link to a purchase can answer that it was not made, by a null pointer. The other
    // two count as done once they return.
    if (kind == "F")
        return LinkIncomingEInvoiceToPurchase(number, customer, invoice.EFatIncKeyNo) != nullptr;
    if (kind == "D")
        LinkIncomingEInvoiceToVoucher(found.Text("series"), number, customer, invoice.EFatIncKeyNo, false);
    else
        LinkIncomingEInvoiceToDocument(number, customer, invoice.EFatIncKeyNo, found.Integer("line"), false);
    return true;
}

// The copy of its header shows the e-document's own values again.
void UndoDocumentMatch(const TEDocumentRow& document, bool waybill)
{
    edoc::Atomically([&] {
        // The number that was read must still be stored. A null number equals nothing in SQL, so a
        // document that is no longer matched changes no row and raises. Clearing yedek2 also makes
        // FTIRSIP its kind again.
        if (!edoc::Run("update tblefatura set fatirs_no = null, cari_kodu = null, yedek10 = null, yedek2 = null "
                       "where inckeyno = $1 and fatirs_no = $2",
                {document.EFatIncKeyNo, document.FatirsNo}))
            RaiseChanged();
        // The result is not checked, since a document may have no header yet. The two header
        // tables name the column of the customer's name differently.
        edoc::Run(QString("update %1 m set fatirs_no = e.gib_fatirs_no, carikod = e.sendervno, %2 = e.sendername "
                          "from tblefatura e where e.inckeyno = $1 and m.efatinckeyno = e.inckeyno")
                      .arg(GetSourceLinkTable(waybill), waybill ? "supp_cari_isim" : "cari_isim"),
            {document.EFatIncKeyNo});
        edoc::Run("update tblefatzarf set cari_kodu = null where inckeyno = $1 and tip = 2", {document.FatInckeyNo});
    });
}

QString VoucherOf(const TEDocumentRow& invoice)
{
    // Text that is not a JSON object gives an empty object and so an empty answer.
    // {"FDekSeri":"GD","FDekNo":1} gives "GD/1"; toVariant reads the number whether it is stored
    // as a number or as a string.
    const QJsonObject link = QJsonDocument::fromJson(invoice.Yedek10.toUtf8()).object();
    return link.isEmpty() ? QString() : link["FDekSeri"].toString() + '/' + link["FDekNo"].toVariant().toString();
}

// ---- Cancelled outside

QDateTime GetFirstResponseDate(const TEDocumentRow& invoice)
{
    // An answer may refer to the envelope or to the document itself, so both identifiers are
    // searched. The aggregate gives one row even without answers, with a null date.
    return edoc::Read(
        "select min(tarih) first from tblefatyanit where refzarfid in ($1, $2)", {invoice.ZarfId, invoice.UUID})
        .Date("first");
}

static void DeleteLinkedVoucher(const TEDocumentRow& invoice)
{
    // Three outcomes are kept apart: no JSON object means a cash record, an object without series
    // or number counts as changed, and a deletion that reports failure raises with its
    // description.
    const QJsonObject link = QJsonDocument::fromJson(invoice.Yedek10.toUtf8()).object();
    if (link.isEmpty())
        RaiseWarning(Msg(31532, "The e-invoice stands for a cash record, which only the cash book can delete."));
    const QString series = link["FDekSeri"].toString(), number = link["FDekNo"].toVariant().toString();
    if (series.isEmpty() || number.isEmpty())
        RaiseChanged();
    if (const TDeletedReceiptResult deleted = DekontSil(series, number, {}); !deleted.IsDeleted)
        RaiseWarning(Msg(202, "The record could not be deleted:") + ' ' + deleted.Description);
}

static std::unique_ptr<TGnlFat> LoadLinkedDocument(const TEDocumentRow& invoice, TAltFat kind, THataForm& errors)
{
    // The document is given the address of the error list, so the list must outlive it.
    auto document = std::make_unique<TGnlFat>(&errors, GetFatParam(kind), kind, false, nullptr);
    if (!document->BulVeGetir(kind, invoice.FatirsNo, invoice.CariKod, true, false, false))
        RaiseWarning(invoice.FatirsNo + ' ' + Msg(4968, "is not there any more."));
    if (!document->KalemleriGetir(false))
        RaiseWarning(invoice.FatirsNo + ' ' + Msg(4969, "has no lines that could be read."));
    return document;
}

// Those who asked for it hear of it. It is done, whatever becomes of the notice.
static void TellOfDeletion(TGnlFat& document)
{
    // This runs after the cancellation has been completed, so an exception let through here would
    // report finished work as failed.
    try {
        AfterSaveActions(document, false, document.IslemTipiKodu(true), true);
    } catch (const std::exception& error) {
        LogError("Notice of deletion " + document.Ust.FatIrs_No, QString::fromUtf8(error.what()));
    }
}

void DeleteVoucherOf(const TEDocumentRow& invoice)
{
    // The date lock is asked first, before a row is locked or anything is deleted.
    if (const Verdict right = CheckDateLockForDate({11, 2}, poDelete); !right)
        RaiseWarning(right.reason);
    const BranchScope there(invoice.SubeKodu);
    edoc::Atomically([&] {
        // The row stays locked until the transaction ends, so nobody can link the invoice
        // elsewhere between this check and the deletion. A link that differs from the one read
        // finds no row.
        if (!edoc::Read("select 1 from tblefatura where inckeyno = $1 and yedek10 = $2 for update",
                {invoice.EFatIncKeyNo, invoice.Yedek10})
                 .Found())
            RaiseChanged();
        DeleteLinkedVoucher(invoice);
    });
}

void CancelOutsideInvoice(const TEDocumentRow& invoice, const QDateTime& date, TOwnDocument fate)
{
    const BranchScope there(invoice.SubeKodu);
    const bool booked = !invoice.Yedek10.isEmpty(), deletes = fate == TOwnDocument::IsDeleted;
    // The kind under which it was entered goes first: an invoice with FTIRSIP 2 that was entered
    // as a waybill has BelgeTipi 4 and gives afAIrs, not afAFat.
    const TAltFat kind = invoice.BelgeTipi == "4" ? afAIrs : invoice.IsReceived() ? afAFat : afSFat;
    // Declared before the document that points to it, and therefore destroyed after it.
    THataForm errors;
    std::unique_ptr<TGnlFat> document;
    const auto cancel = [&] {
        // The document is locked before the e-invoice is touched. The update then demands that no
        // cancellation date is stored yet, so a second cancellation raises, and "is not distinct
        // from" lets two null numbers agree where "=" would not.
        if (document)
            LockStoredDocument(*document, document->Ust);
        // While the invoice stands for a document, that document cannot be deleted.
        if (!edoc::Run("update tblefatura set yedek7 = $2, fatirs_no = null, cari_kodu = null, yedek10 = null "
                       "where inckeyno = $1 and yedek7 is null and fatirs_no is not distinct from $3",
                {invoice.EFatIncKeyNo, date, invoice.FatirsNo}))
            RaiseChanged();
        // The link comes from the row in memory, as the stored one has just been cleared.
        if (deletes && booked)
            DeleteLinkedVoucher(invoice);
        TFaturaDocNumber number(&errors);
        const ProgramScope ofTheKind(KindProgram(kind));  // whose rights and open days count
        // There is a document only when one is to be deleted; for a voucher, or when the own
        // record stays, this is passed over.
        if (document && !document->Iptal(&number, true, false, false, fiDefault))
            RaiseWarning(Msg(1684, "The document could not be cancelled.") + '\n' + errors.HataMesajiGetir());
        // The number and customer cleared above are put back, so that the invoice still names what
        // it stood for. The voucher link returns only if the voucher stays.
        edoc::Run("update tblefatura set fatirs_no = $2, cari_kodu = $3, yedek10 = $4 where inckeyno = $1",
            {invoice.EFatIncKeyNo, invoice.FatirsNo, invoice.CariKod, deletes ? QString() : invoice.Yedek10});
    };
    // Since this block may run again after a question, each run empties the messages and loads the
    // document anew instead of going on with one that is half cancelled.
    AskingBetween([&] {
        errors.HataMesajiGetir();  // of what was taken back for a question
        if (deletes && !booked)
            document = LoadLinkedDocument(invoice, kind, errors);
        edoc::Atomically(cancel);
    });
    if (document)
        TellOfDeletion(*document);
}
