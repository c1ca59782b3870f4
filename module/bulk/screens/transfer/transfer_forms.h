// Invoices into a file and out of one (1/141), and their cancellation in bulk (1/148).
#pragma once
#include "module/bulk/engine/transfer/transfer_file.h"
#include "module/bulk/screens/transfer/invoice_list.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/framework/base_form.h"

class TfrmFatImportExport : public TFormChild {
public:
    explicit TfrmFatImportExport(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // Declared above the controls, so it is destroyed after the grid that is bound to its list.
    TImportFatManager ImportMan;

    // clang-format off
    Ctl<TPageControl> pcImportExport{this, "pcImportExport", {.align = alClient}};
    // A control names its parent in its initialiser, and members are built in order of
    // declaration, so a parent has to stand above its children.
    Ctl<TTabSheet> tsExport{pcImportExport, "tsExport", {.text = "Dışarı Aktar"}};
    Ctl<TPanel> pnlExport{tsExport, "pnlExport", {.align = alTop}};
    // The .button name is the one the constructor and BrowseClick compare against; renaming it
    // here means renaming it there.
    Ctl<TEdit> edtExpFilePath{pnlExport, "edtExpFilePath", {.text = "Dosya Yolu", .chars = 70, .button = "expFileAc"}};
    Ctl<TInvoiceList> Invoices{tsExport, "Invoices", {.align = alClient}};
    Ctl<TMemo> memExport{tsExport, "memExport", {.align = alBottom}};
    Ctl<TTabSheet> tsImport{pcImportExport, "tsImport", {.text = "İçeri Aktar"}};
    Ctl<TPanel> pnlImport{tsImport, "pnlImport", {.align = alTop}};
    // Editing the path empties the grid, so the rows have to be fetched again before an import.
    Ctl<TEdit> edtImportEdit{pnlImport, "edtImportEdit", {.text = "Dosya Yolu", .chars = 70, .button = "impFileAc",
        .change = ON(ImportGridTemizle)}};
    Ctl<TMarkingGrid> cxGridImportFat{tsImport, "cxGridImportFat", {.align = alClient}};
    Ctl<TPanel> tbImport{tsImport, "tbImport", {.align = alBottom}};
    Ctl<TKorBitButton> btnImpKayitGetir{tbImport, "btnImpKayitGetir", {.text = "Kayıtları Getir", .click = ON(ImportGridDoldur)}};
    Ctl<TKorBitButton> btnImpSelectAll{tbImport, "btnImpSelectAll", {.text = "Tümünü Seç", .click = ON(MarkAllClick)}};
    Ctl<TKorBitButton> btnImpDiscardAll{tbImport, "btnImpDiscardAll", {.text = "Tümünü Kaldır", .click = ON(MarkAllClick)}};
    Ctl<TKorBitButton> btnImpDosyaKaydet{tbImport, "btnImpDosyaKaydet", {.text = "Belge Kaydet", .click = ON(ImportClick)}};
    Ctl<TMemo> memoSatisAlma{tsImport, "memoSatisAlma", {.align = alBottom}};
    // clang-format on
private:
    void BrowseClick(TComponent* button);
    bool ExportPathServes();
    void ExportClick(TComponent*);
    void ImportGridTemizle(TComponent*);
    void ImportGridDoldur(TComponent*);
    // Serves both marking buttons: it marks when the sender is btnImpSelectAll and unmarks
    // otherwise.
    void MarkAllClick(TComponent* button) { cxGridImportFat->MarkAll(button == btnImpSelectAll); }
    void ImportClick(TComponent*);
    void ImportCellLook(int rec, const TGridCol* col, TCellLook& look);
    void ImportCellClick(TComponent*, int rec, TGridCol* col);
};

// The caller reads Seri and the check box after ShowModal has returned mrOk, so the dialog must
// outlive those reads.
class TGnlFatNumara : public TKorForm {  // asks for the series of the imported invoices
public:
    TGnlFatNumara(TAltFat kind, bool EFaturaCarisi);
    // clang-format off
    Ctl<TEdit> Seri{this, "Seri", {.text = "Fatura Serisi", .chars = 6, .max = 3, .button = "SeriReh"}};
    Ctl<TCheckBox> chbKaynakBelgeNoKullan{this, "chbKaynakBelgeNoKullan", {.text = "Öncelikle Kaynak Belge Numarasını ve Serisini Kullan"}};
    Ctl<TKorBitButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    void BirimKodlariClick(TComponent*);
    void TamamBtnClick(TComponent*);
    const TAltFat kind;
    // Decides whether the picker shows, which lengths pass and on which side of the series check
    // the entry must fall. It is fixed for the life of the dialog.
    const bool electronic;
};

// A run goes from btnDeleteClick through Work and Feedback to Complete, and running carries the
// rows along the way.
class TfrmTopluBelgeSil : public TFormChild {
public:
    explicit TfrmTopluBelgeSil(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    void KorDSMes(TNavAction action) override;
    bool CloseQuery() override;

    Ctl<TInvoiceList> Invoices{this, "Invoices", {.align = alClient}};
    Ctl<TStatusBar> statusBar{this, "statusBar", {.align = alBottom, .click = ON(ShowOutcomes)}};
    // Declared above running and counts, so it is destroyed after them. CloseQuery therefore ends
    // a run in progress before the form may close.
    Own<TKorBackgroundWorker> Worker{this, "Worker"};
private:
    void ShowCounts();
    void btnDeleteClick(TComponent*);
    void Work(TKorBackgroundWorker& worker);
    void Feedback(TKorBackgroundWorker&, int, int place);
    void Complete(TKorBackgroundWorker&, bool cancelled);
    void ShowOutcomes(TComponent*);
    // Filled before the worker starts and moved into the list by Complete. Its order must not
    // change during a run, because Feedback looks up the same place in the listed rows.
    TFaturaDataList running;                  // the worker's own copy of the rows
    // Empty before a run, during it, after one that broke off and after a change to the list;
    // ShowOutcomes then does nothing.
    std::optional<TBulkCancellation> counts;  // once a run has ended
};
