/*
 * Imports bank transfers from a workbook into BNKLOGTRA, row by row. The import dialog first has
 * each row checked by building its transfer; on import the transfer is built afresh, compared with
 * what is stored, and then saved, ignored or marked as failed. One TTransferRun lives through an
 * import run and carries the matched and written numbers, and the user's single answer about
 * repeats, from row to row. The caller hears of each saved transfer and, at the end, of the last
 * one.
 */
#include "module/banking/dialogs/transfer_import/import_wizard.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/import/data_import.h"
#include "platform/database/errors.h"
#include "platform/ui/loss_question.h"

// The transfer built here is thrown away; only a refusal matters, and its text becomes the row's
// status. Other exceptions pass through to the caller.
static void CheckTransferRow(TBaseExcel& row, const TTransferImport& import)
{
    try {
        TransferOfRow(static_cast<const TBnkHavaleExcelData&>(row), import);
    } catch (const EKorvanWarning& refusal) {
        row.SetDurum(dsFail, QString::fromUtf8(refusal.what()));
    }
}

// The rules of an approval read the record as a row.
static QString AskTransferApprovalPath(const THavaleKaydi& record)
{
    if (!NeededSession().State().DeskhubVarmi)
        return {};
    TXQuery row;
    // The condition is never true, so this fetches the columns without any record, and Insert then
    // opens a blank row to fill.
    row.RecSQL("Select * From BNKLOGTRA Where 1 = 2");
    row.Insert();
    PutTransfer(record, row);
    const QString path = ShowWorkflowPath(TransferProgram(record.IslemTipi), "BNKLOGTRA", row, true);
    // The row only carried values to the approval rules, so it is dropped instead of posted.
    row.Cancel();
    return path;
}

// So a workbook that names its numbers can be imported twice without harm. Another transfer under the number refuses.
static bool WasImportedBefore(const THavaleKaydi& record)
{
    const auto stored = ReadTransfer(record.ReferansNo);
    if (!stored)
        return false;
    // The amount is rounded to the configured decimals before comparing: with two decimals, 10.004
    // in the workbook still matches a stored 10.00.
    if (stored->KorHesKodu != record.KorHesKodu || stored->KarsiHesKod != record.KarsiHesKod || stored->BA != record.BA
        || stored->Tutar != RoundToDecimals(record.Tutar, GetNDSVal()[ndstTutar]))
        RaiseWarning(record.ReferansNo + ' ' + Msg(34736, "is the number of another transfer"));
    return true;
}

namespace {
struct TTransferRun {
    QSet<QString> known{};        // transfers that have their row: it wrote them, or is the same
    // Empty until the first repeat turns up, so the question comes at most once per run.
    std::optional<bool> again{};  // the user wants those once more that are there already
};
}

// A workbook without numbers of its own may come a second time. It may also have several rows alike.
static bool StandsAlready(const THavaleKaydi& record, TTransferRun& run)
{
    // The fixed order makes alike rows pair off with stored transfers one by one. With two stored
    // and three alike in the workbook, the first two rows each claim one and the third finds none
    // left, so it is posted as new.
    const CachedRows alike(Database().run(
        Bind("Select REFERANSNO From BNKLOGTRA Where KORHESKODU = %1 And BA = %2 And KARSIHESKOD = %3"
             " And BNKOPTARIH = %4 And TUTAR = %5 And Coalesce(DEKONTNO, '') = %6 And Coalesce(TERSREFERANSNO, '') = ''"
             " Order By REFERANSNO",
            record.KorHesKodu, record.BA, record.KarsiHesKod, record.BnkOpTarih,
            NumberCell(RoundToDecimals(record.Tutar, GetNDSVal()[ndstTutar])), record.DekontNo)));
    for (int i = 0; i < alike.RowCount(); i++) {
        if (run.known.contains(alike.Text("REFERANSNO", i)))
            continue;
        // Claimed whatever the answer is, so the next alike row must find another stored transfer.
        run.known += alike.Text("REFERANSNO", i);
        if (!run.again)
            run.again = ShowMessageDialog(
                            Msg(34739, "Some of these transfers are there already. Post them once more?"), mkYesNoLoss)
                == mrYes;
        return !*run.again;
    }
    return false;
}

// The row is judged again: the cards may have changed since.
static std::optional<THavaleSonucu> SaveTransferRow(TBaseExcel& row, const TTransferImport& import, TTransferRun& run)
{
    const auto& cells = static_cast<const TBnkHavaleExcelData&>(row);
    try {
        const THavaleKaydi record = TransferOfRow(cells, import);
        // If the record kept the number from the cells, that number decides; otherwise the
        // transfer's contents are compared.
        if (record.ReferansNo == cells.ReferansNo ? WasImportedBefore(record) : StandsAlready(record, run)) {
            row.SetDurum(dsIgnore, Msg(30175, "The record exists, and was left as it is."));
            return {};
        }
        const THavaleSonucu saved = SaveNewTransfer(record, AskTransferApprovalPath(record));
        // Without this, a later alike row of the same workbook would take the transfer just
        // written for one that was there before.
        run.known += saved.Kayit.ReferansNo;
        row.SetDurum(dsImportSuccess);
        return saved;
    } catch (const EConnectionError&) {
        throw;  // every further row would fail too
    } catch (const std::exception& refusal) {
        row.SetDurum(dsImportFail, QString::fromUtf8(refusal.what()));
        return {};
    }
}

void ShowTransferImport(
    TBasisKorForm& form, const QString& file, const TTransferImport& import, const TTransferImportEvents& events)
{
    const auto run = [import, events](const TImportRows& rows, const TOnImportProgressDone& done) {
        TTransferRun progress;
        std::optional<THavaleKaydi> last;
        for (int i = 0; i < int(rows.size()); i++) {
            if (!rows[size_t(i)]->CanImport())
                continue;
            const auto saved = SaveTransferRow(*rows[size_t(i)], import, progress);
            // Reported for ignored and failed rows too, by position in the list; rows that cannot
            // be imported are passed over unreported.
            done(i);
            if (!saved)
                continue;
            last = saved->Kayit;
            if (events.Saved)
                events.Saved(*saved);
        }
        if (last && events.Done)
            events.Done(*last);
    };
    ShowExcelImport(TransferImportColumns(import), file, &form,
        {.OnExcelValidationRequired = [import](TBaseExcel& row) { CheckTransferRow(row, import); },
            .OnImportPrgress = run});
}
