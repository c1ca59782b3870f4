// From the fields of the form to a run, and what follows it: printing, opening, the list again.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/dispatch/rules/settings.h"
#include "module/dispatch/screens/documents/loading_documents_form.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/errors.h"
#include <QScopeGuard>

// Turns the form into documents in three steps: RunOfFields reads and checks the fields, Run picks
// the keys of the marked lines, and MakeDocuments passes both to the engine and prints what comes
// back. A field that fails its check ends the whole click through Need, before anything is made.
// Documents are reported one at a time as they are saved, so a failure halfway still leaves a list
// of those that exist. Run uses that list to decide whether the form must be renewed, and to open
// the documents if that was asked for.
void TYukToIrsFrm::Need(bool filled, TWinControl* field)
{
    if (filled)
        return;
    // The focus is requested before Abort, which leaves by exception. Callers count on that: code
    // after a failed Need does not run.
    FocusLater(field);
    Abort();
}

TLoadingRun TYukToIrsFrm::RunOfFields()
{
    // Checks a code and returns it trimmed. An unknown code stops the run even where the field is
    // optional; needed adds that it may not be empty.
    const auto known = [&](TKorEdit* field, bool needed) {
        Need(IsKnown(*field) && !(needed && field->Text().trimmed().isEmpty()), field);
        return field->Text().trimmed();
    };
    // The initialisers run from top to bottom, so the codes checked inside them come before the
    // number and the dates. With an unknown payment code and an empty number, the focus goes to
    // OdemeKodu.
    TLoadingRun run{.kind = Kind(),
        .number = IrsNo->Text().trimmed(),
        .date = IrsTar->Date(),
        .postingDate = Enttar->Enabled() ? Enttar->Date() : IrsTar->Date(),
        .container = konteynerno->Text(),
        .note = ekAciklama->Text(),
        .paymentCode = known(OdemeKodu, false),
        .reference = RefKod->Enabled() ? known(RefKod, true) : QString(),
        .breaks = {.condition = cbKosKirilim->Checked(),
            .description = cbAcikKirilim->Checked(),
            .order = cbDATKirilim->Checked(),
            .loading = cbYukNoKirilim->Checked(),
            .project = cbProjeKirilim->Checked(),
            .stockCode = cbRaporKod->Checked() ? cmbRaporKod->ItemIndex() : -1,
            .mostLines = cbEvrakNo->Checked() ? std::max(1, StrToIntNoSeparators(edtKalemNo->Text())) : 0},
        .customersCondition = KosulChk->Checked(),
        .withholding = cbTevkifat->Checked()};
    // Run later takes the first character of this number, so an empty one must not get past here.
    Need(!run.number.isEmpty(), IrsNo);
    Need(run.date.isValid(), IrsTar);
    Need(run.postingDate.isValid(), Enttar);
    if (chbEirsaliye->Checked())
        run.eWaybill = FEIrsEkBilgiler;
    if (run.kind == afDepo) {
        Need(GidDepo->ItemIndex() >= 0, GidDepo);
        run.toBranch = GidDepo->Text().toInt();
        run.counterAccount = known(DCariKodu, true);
        run.toWarehouse = known(edtdepo, false).toInt();
    } else if (run.kind == afLokalDepo) {
        if (DCariKodu->Enabled())
            run.counterAccount = known(DCariKodu, chbEirsaliye->Checked());
        run.toWarehouse = known(girisdepokodu, true).toInt();
    }
    return run;
}

// What was saved is printed, also when a later document fails. A print that fails stops nothing.
void TYukToIrsFrm::MakeDocuments(const std::vector<int>& keys, const TLoadingRun& run, std::vector<TKorFormLink>& made)
{
    std::optional<TBulkPrint> job;
    if (BasimCheck->Checked())
        job.emplace();
    QStringList report;
    // Keeps printing apart from making: a failure becomes a line of the report and the next
    // document goes on. Without a job the work is not called, so job-> inside it is never reached
    // on an empty optional.
    const auto printing = [&](const auto& work) {
        try {
            if (job)
                work();
        } catch (const std::exception& failure) {
            report += Msg(3211, "The document was not printed.") + ' ' + failure.what();
        }
    };
    // Both kinds of transfer fall through to ActDAT.
    const TKorLinkAction program = run.kind == afSFat ? ActSatFat : run.kind == afSIrs ? ActSatIrs : ActDAT;
    std::exception_ptr failure;
    try {
        // Lives inside the try block, so the wait window is gone before Finish and the message
        // below.
        const TWaitDialog wait(Msg(3670, "The documents are being made"));
        const TLoadingResult result = MakeDocumentsOfLoadings(keys, run, [&](TGnlFat& document) {
            memFat->SetText(memFat->Text() + "\r\n" + document.Ust.FatIrs_No);
            made.push_back(TKorFormlinkFactory::GetKorLink(program, {document.Ust.FatIrs_No, document.Ust.Cari.Kod}));
            printing([&] { BelgeYazdir(document, {}, -1, -1); });
        });
        // Put in front because printing may already have added lines while the documents were
        // being made.
        report.prepend(result.documents ? Msg(3278, "Documents made:").arg(result.documents)
                                        : Msg(32550, "No document was made."));
        if (result.linesLeftOut)
            report += Msg(32551, "%1 marked lines were left out").arg(result.linesLeftOut);
    } catch (const std::exception&) {
        // Held back rather than thrown at once, so that the job is finished and the report shown
        // for the documents already saved. Run receives it at the end.
        failure = std::current_exception();
    }
    printing([&] { job->Finish(); });
    if (!report.isEmpty())
        ShowMessageDialog(report.join("\r\n"), mkNotice);
    if (failure)
        std::rethrow_exception(failure);
}

void TYukToIrsFrm::Run(bool eInvoices)
{
    const TLoadingRun run = RunOfFields();
    // With this on, each button takes its own share of the marked lines. Of three lines with
    // eInvoice false, true and true, IrsOlusBtn takes the first and btnEfatura the other two. With
    // it off, or for a transfer, either button takes all three.
    const bool byRegistration = IsEFaturaSevkYukleme() && !IsTransfer(run.kind);
    std::vector<int> keys;
    for (const TLoadedLine* line : Marked())
        if (!byRegistration || line->eInvoice == eInvoices)
            keys.push_back(line->key);
    if (keys.empty())
        return void(ShowMessageDialog(Msg(32552, "None of the marked lines"), mkNotice));

    std::vector<TKorFormLink> made;
    // The next number comes from the series just used: after "b0012" the letter asked for is 'B'.
    const auto renew = [&] {
        FillList();
        ProposeNumber(NextFaturaNo(run.kind, run.number.front().toUpper()));
    };
    FIslemBasladi = true;
    MarksChanged();
    memFat->SetText(Msg(3670, "The documents are being made"));
    try {
        // Declared inside the try block so that the flag is down again before the handler below,
        // or Close, runs.
        const auto ended = qScopeGuard([this] {
            FIslemBasladi = false;
            MarksChanged();
        });
        MakeDocuments(keys, run, made);
    } catch (const std::exception&) {
        // Lines already turned into documents must not stay on offer, nor a used number stay
        // proposed. If nothing was saved, the list and its marks are left for another attempt.
        if (!made.empty())
            renew();
        throw;
    }
    if (!cbFisac->Checked() && !chbScrOpen->Checked())
        return Close();
    renew();
    if (cbFisac->Checked())
        for (const TKorFormLink& document : made)
            document.LinkExecute();
}

static const TSpecialParam loadingKeepsKind{
    "EFATURA", "SEVKBELGESECIM", 44302, "The e-document of a loading keeps the kind that was chosen"};

void TYukToIrsFrm::btnEfaturaClick(TComponent*)
{
    // Unless the setting keeps the chosen kind, any kind but afSIrs is replaced before the run.
    // The handler is called by hand so that the dependent fields follow before RunOfFields reads
    // them.
    if (!loadingKeepsKind.IsOn() && Kind() != afSIrs) {
        BelgeTipi->SetItemIndex(1);
        BelgeTipiChange(nullptr);
    }
    Run(true);
}
