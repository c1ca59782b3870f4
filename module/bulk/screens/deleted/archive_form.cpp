/*
 * Shows the archived deletions, with a page and a grid for each document kind, and lets the marked
 * row be viewed or restored. The constructor builds pages and grids from kinds in one pass, so the
 * index of the active page finds both the kind and its grid. A tick runs MarksChanged, which
 * settles the selected row and then the buttons. The click handlers use that row without testing
 * it and count on their buttons being disabled while there is none. Restore asks for rights, lets
 * a dialog collect the new numbers, writes the document and opens it through its link.
 */
#include "module/bulk/screens/deleted/archive_form.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/invoice/document/form_helpers.h"
#include "module/ui/framework/control_values.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/programs.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/tools/record_tools.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// Secim is the one editable column: the user can mark an archived row but change nothing else in
// it.
GRID_FIELDS(TSilinenKayit, GRID_FIELD(Secim, .msg = -6140, .width = 50, .editable = true),
    GRID_FIELD(SilenKullanici, .msg = -6141, .width = 130), GRID_FIELD(SilinmeTarihi, .msg = -6142, .width = 140),
    GRID_FIELD(BelgeNo, .msg = 1114, .width = 140), GRID_FIELD(CariKodu, .msg = 943, .width = 120),
    GRID_FIELD(Tarih, .msg = 2318, .width = 116), GRID_FIELD(ResmiNo, .msg = -5229, .width = 180))

static void NeedArchiveRight(TProgramNo program, TProgramOperation operation, const QDateTime& date)
{
    // The callers test no result, so a refusal has to leave them by way of RaiseWarning.
    if (const Verdict verdict = CheckDateLockForDate(program, operation, date); !verdict)
        RaiseWarning(verdict.reason);
}

TForm* TfrmSilinenBelgelerFatura::SilinenBelgelerFormOlustur(TComponent& owner)
{
    // Tested before the form is made, so a company without an archive gets the notice and no empty
    // window.
    if (IsSilinenKayitlarAktif({1, -1}))
        return OpenProgram<TfrmSilinenBelgelerFatura>(owner);
    ShowMessageDialog(Msg(-6138, "Deleted documents are not archived in this company."), mkNotice);
    return nullptr;
}

TfrmSilinenBelgelerFatura::TfrmSilinenBelgelerFatura(TComponent* owner)
    : TFormChild(owner, "frmSilinenBelgeler", {.tag = 4980, .width = 920, .height = 480, .catalogue = 1}),
      kinds(OpenArchive(1))
{
    // Taken by reference: the grid is bound to the list inside this element, the same list that
    // Restore erases from.
    for (TSilinenBelgeDesteklenenProgram& kind : kinds)
        AddPage(kind);
    // Visibility is settled once, here, and needs both an active log and the right to view it.
    // Whether the button is enabled changes with the mark.
    miLogKaydi->SetVisible(NeededSession().State().LogSystemActive == 'E' && CheckDateLockForDate({27, 3}, poView));
    UpdateButtons(this);
}

void TfrmSilinenBelgelerFatura::AddPage(TSilinenBelgeDesteklenenProgram& kind)
{
    // ApplyLinkValues looks the page up by this name, so both places must build it alike: program
    // 5 gives ts_5, and its grid is cxgrid_ts_5.
    const QByteArray name = "ts_" + QByteArray::number(kind.program.program);
    auto* page = new TTabSheet(this, name);
    SetupControl(page, pcgSilinenBelgeProgramlari, {}, nullptr);
    page->SetCaption(kind.ProgramAdi);
    auto* grid = grids.emplace_back(new TMarkingGrid(this, "cxgrid_" + name));
    SetupControl(grid, page, {.align = alClient}, nullptr);
    grid->BindToList(kind.SilinenKayitList);
    grid->MarksChanged = [this] { MarksChanged(); };
}

void TfrmSilinenBelgelerFatura::MarksChanged()
{
    // Must come first, because UpdateButtons reads the selected row that is settled here.
    Kind().UpdateSelected();
    ActiveGrid().ApplyChanges();
    UpdateButtons(this);
}

void TfrmSilinenBelgelerFatura::UpdateButtons(TComponent*)
{
    // Runs on a change of page too, since each kind has a selected row of its own.
    for (TKorBitButton* button : {miLogKaydi.get(), btnBelgeIzleme.get(), btnBelgeyiGeriAl.get()})
        button->SetEnabled(Selected());
}

void TfrmSilinenBelgelerFatura::miLogAcClick(TComponent*) { LogAc(Kind().program, Selected()->Keys); }

void TfrmSilinenBelgelerFatura::Preview(TComponent*)
{
    NeedArchiveRight(Kind().program, poView, Selected()->SilinmeTarihi);
    FaturaDetayGosterFat(SilinenFaturaGetir(*Selected())->Fat(), false);
}

void TfrmSilinenBelgelerFatura::Restore(TComponent*)
{
    // The row belongs to the list that is thinned out below, so nothing after the erase may use
    // it. The program is copied for the link at the end.
    const TSilinenKayit& row = *Selected();
    const TProgramNo program = Kind().program;
    // The right in this form's own program is asked for today, those in the document's program for
    // the day of the deletion. All three come before the question, so nobody confirms a restore
    // that is then refused.
    NeedArchiveRight({KorMdlNo, KorPrgNo}, poRecord, Today());
    NeedArchiveRight(program, poRecord, row.SilinmeTarihi);
    NeedArchiveRight(program, poChange, row.SilinmeTarihi);
    if (ShowMessageDialog(Msg(-6150, "Restore the document?"), mkYesNo) != mrYes)
        return;
    const auto document = SilinenFaturaGetir(row);
    {
        const auto dialog = NewDialog<TGnlFatGeriAl>(document->Fat());
        if (dialog->ShowModal() != mrOk)
            return;
        // The dialog has already padded the document number, so only the official one is trimmed.
        // A cancelled dialog returns above, before anything is renumbered or restored.
        document->Renumber(dialog->edtYeniBelgeNo->Text(), dialog->ResmiBelgeNo->Text().trimmed());
    }
    RestoreDocument(row, *document);
    std::erase_if(Kind().SilinenKayitList, [](const auto& each) { return each->Secim; });
    // Needed right after the erase: until UpdateSelected runs, fSelectedKayit still refers to the
    // row that has gone.
    MarksChanged();
    // Read after Renumber, so the link opens the document under its new number.
    const TUstBilgiler& header = document->Fat().Ust;
    TKorFormlinkFactory::GetKorLink(
        TKorFormlinkFactory::GetLinkAction(program.module, program.program), {header.FatIrs_No, header.Cari.Kod})
        .LinkExecute();
}

// "XProgramNo" names the page, "KEY1" and "KEY2" the document, "SilinmeTarihi" which of its deletions.
void TfrmSilinenBelgelerFatura::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    QHash<QString, QString> given;
    for (const TControlValue& value : values)
        given[value.Name] = value.Value.trimmed();
    // An unknown or absent program number finds no page, and the search goes on in the page that
    // is active.
    if (auto* page = dynamic_cast<TTabSheet*>(FindComponent("ts_" + given["XProgramNo"])))
        pcgSilinenBelgeProgramlari->SetActivePage(page);
    // A missing or unreadable time gives an invalid date, and then the first row with the right
    // keys is taken. Otherwise a second of difference is allowed, as the text has no milliseconds:
    // 10:15:30.640 arrives as 10:15:30 and is 640 ms off.
    const QDateTime deleted = QDateTime::fromString(given["SilinmeTarihi"], "dd.MM.yyyy HH:mm:ss");
    for (int rec = 0; !kinds.empty() && rec < ActiveGrid().RowCount(); rec++) {
        TSilinenKayit& row = *ActiveGrid().GetItem<TSilinenKayit>(rec);
        // Without KEY2 the row's own second key stands in for it and compares equal, so the number
        // alone decides.
        if (row.BelgeNo == given["KEY1"] && row.Keys.value(1) == given.value("KEY2", row.Keys.value(1))
            && (!deleted.isValid() || std::abs(deleted.msecsTo(row.SilinmeTarihi)) <= 1000)) {
            row.Secim = true;
            ActiveGrid().FocusGridRow(rec);
            return MarksChanged();
        }
    }
    // No row matched, but the page may have changed, so the buttons still have to follow.
    UpdateButtons(this);
}
