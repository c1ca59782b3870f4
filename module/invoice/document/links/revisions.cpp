/*
 * Copies a document into a closed backup with a number of its own and records it in TBLFATUREV, so
 * that its older states can be paged through. MakeRevision hands CopyDocument the new number, a
 * step that adapts the copy and a step that writes the record. The number passed to it has to be
 * one above that of LastRevision, or a warning is raised.
 */
#include "module/invoice/document/links/revisions.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

static const TSpecialParam revisionsAreBackups{
    "BELGEREVIZYON", "ALTERNATIF", 44404, "A revision keeps the old state of a document as a backup"};

bool RevisionsAreBackups() { return revisionsAreBackups.IsOn(); }

// Ends inside a Where clause, so callers go on with And. The customer is part of the key: the same
// document number under another customer has revisions of its own.
static SqlPiece RevisionsOfCustomer(const TUstBilgiler& document)
{
    return {
        Sql("FATUREV Where FTIRSIP = %1 And CARI_KODU = %2", AltFatKod[document.FtIrSip], QString(document.Cari.Kod))};
}

TRevision LastRevision(const TUstBilgiler& document)
{
    TXQuery q;
    if (!q.RecSQL(Sql("Select REVNO, REVACIK From %1 And FATIRS_NO = %2 Order By REVNO Desc",
            RevisionsOfCustomer(document), QString(document.FatIrs_No))))
        return {};
    return {q.Fields(0).AsInteger(), q.Fields(1).AsString()};
}

static QString NextBackupNumber(TAltFat kind)
{
    TXQuery q;
    TGnlFatNo last;
    GetLastFaturaNo(q, 'R', true, last, false, kind);
    // The width is fixed so that text order is number order for Max and Between: a rest of 41
    // gives REV000000000041. If the table already goes up to REV000000000057, counting goes on
    // from there instead.
    const QString first = "REV" + QString(last).mid(3).rightJustified(12, '0');
    q.RecSQL(Sql("Select Max(FATIRS_NO) From %1 Where FTIRSIP = %2 And FATIRS_NO Between %3 And 'REV999999999999'",
        SqlPiece{AltFatUstTablo[kind]}, AltFatKod[kind], first));
    return q.Fields(0).IsNull() ? first : QString(IncBelgeNo15(q.Fields(0).AsString()));
}

// A backup is finished and closed: it asks for no goods, and takes nothing of a request or a contract.
static void CloseAsBackup(TGnlFat& backup, const TGnlFat& source)
{
    backup.Save.StaysUnfinished = false;
    backup.Save.Sonnoyazma = true;  // no series goes on from its number
    backup.Ust.Tipi = ftKapali;
    backup.Ust.Update_Kodu = QChar();
    backup.Ust.BaglantiNo = 0;
    // Lines are paired by position, so the copy must hold the lines of its source in the same
    // order.
    for (int i = 0; TGnlKalem* line = backup.FGnlKalemler.GetKalem(i); i++) {
        line->STra_KDV = source.FGnlKalemler.GetKalem(i)->STra_KDV;
        line->STra_HTUR = 'K';
        line->Ambarkabulno.clear();
        line->Stra_IrsKont = line->BaglantiNo = 0;
    }
}

QString MakeRevision(TGnlFat& document, int number, const QString& note)
{
    const TUstBilgiler& header = document.Ust;
    const auto record = [&](const TGnlFat& backup) {  // the document is locked by now
        const TRevision last = LastRevision(header);
        // Read again behind the lock: if two people both start revision 3, the second finds 3 as
        // the last one here and gets the warning, not a second record 3.
        if (last.number + 1 != number)
            RaiseWarning(Msg(23302, "Somebody else has revised the document"));
        const QString notes = (last.number ? last.notes + "\n" : QString())
            + QString("\nRev:%1 Rev.Tar:%2\n").arg(number).arg(DateText(Today())) + note;
        TXQuery().Execute(Sql("Insert Into TBLFATUREV (SUBE_KODU, FTIRSIP, FATIRS_NO, CARI_KODU, REVNO, REVTARIH, "
                              "REVACIK, REVFATIRS_NO) Values (%1, %2, %3, %4, %5, %6, %7, %8)",
            int(header.Sube), AltFatKod[header.FtIrSip], QString(header.FatIrs_No), QString(header.Cari.Kod), number,
            Today(), notes, QString(backup.Ust.FatIrs_No)));
    };
    TDocumentCopy copy{.number = NextBackupNumber(header.FtIrSip), .adapt = CloseAsBackup, .beside = record};
    return CopyDocument(document, copy) ? QString(copy.number) : QString();
}

QString RevisionBeside(const TUstBilgiler& document, bool next)
{
    const QString number = document.FatIrs_No;
    const SqlPiece revisions = RevisionsOfCustomer(document);
    TXQuery q;
    // The inner query finds the document, whether it was given itself or one of its backups; the
    // outer one lists its whole history.
    if (!q.RecSQL(Sql("Select REVFATIRS_NO, FATIRS_NO From %1 And FATIRS_NO In (Select FATIRS_NO From %1 And "
                      "(FATIRS_NO = %2 Or REVFATIRS_NO = %2)) Order By REVNO",
            revisions, number)))
        return {};
    const QString current = q.Fields(1).AsString();
    QStringList history;
    for (; !q.Eof(); q.Next())
        history += q.Fields(0).AsString();
    // With backups REV1 and REV2 of T5 the list is REV1, REV2, T5. Next from REV2 gives T5; the
    // one before REV1 has index -1, for which value() gives an empty string.
    history += current;
    return history.value(history.indexOf(number) + (next ? 1 : -1));
}
