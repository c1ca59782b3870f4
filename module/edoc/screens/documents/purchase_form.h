// Program 86: purchase invoices of received e-invoices, as many at once as the user marks.
#pragma once
#include "module/edoc/engine/documents/purchase_candidates.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
class TGnlFat;

// One row of the second page, copied from the header of the new document, because that document is
// gone once Convert returns.
struct TMadePurchase {
    QDateTime Tarih;
    QString FatirsNo, CariKod, CariIsim;
    double GenelToplam = 0;
    QChar FtirSip;
    // Not a grid column: a double click compares it with the session's branch before it opens the
    // purchase.
    int SubeKodu = 0;
    QString Durum;  // what it still lacks
};

// The form keeps two lists, each bound to a grid, and moves work from the first to the second.
// Marks and codes live in the candidates themselves, so the grid and the methods see the same
// values.
class TfrmEfat2Afat : public TFormChild {
public:
    explicit TfrmEfat2Afat(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // Reads Waiting anew from the current filters; clearMade also empties the results of earlier
    // runs.
    void RefreshEFaturaList(bool clearMade);

    TPurchaseCandidates Waiting;
    // A grid record number is used as the index here, so the order must stay that of the grid's
    // binding. Call ApplyChanges on LvAfatList after a change.
    std::vector<std::unique_ptr<TMadePurchase>> Made;
    // clang-format off
    Ctl<TPageControl> pcMain{this, "pcMain", {.align = alClient}};
    Ctl<TTabSheet> TabEFat{pcMain, "TabEFat", {.msg = 31550}};
    Ctl<TPanel> pnlKisit{TabEFat, "pnlKisit", {.at = {0, 0, 0, 64}, .align = alTop}};
    Ctl<TDateTimePicker> dtFatBegin{pnlKisit, "dtFatBegin", {.label = 4329}};
    Ctl<TDateTimePicker> dtFatEnd{pnlKisit, "dtFatEnd", {.label = 4330}};
    Ctl<TKorEdit> txtGibNo{pnlKisit, "txtGibNo", {.label = 4331, .chars = 18, .max = 16}};
    Ctl<TKorEdit> txtVergiNo{pnlKisit, "txtVergiNo", {.label = 31552, .chars = 12, .max = 11}};
    Ctl<TKorEdit> txtUnvan{pnlKisit, "txtUnvan", {.label = 31553, .chars = 24, .max = 100}};
    Ctl<TPanel> pnlTuslar{TabEFat, "pnlTuslar", {.align = alTop}};
    Ctl<TKorBitButton> btnSorgula{pnlTuslar, "btnSorgula", {.msg = 31508, .click = ON(RefreshClick)}};
    Ctl<TKorBitButton> tbSelectAll{pnlTuslar, "tbSelectAll", {.msg = 31555, .click = ON(tbSelectAllClick)}};
    Ctl<TKorBitButton> tbClearAll{pnlTuslar, "tbClearAll", {.msg = 31556, .click = ON(tbClearAllClick)}};
    Ctl<TKorBitButton> btnTumSubeler{pnlTuslar, "btnTumSubeler", {.msg = 31558, .click = ON(btnTumSubelerClick)}};
    Ctl<TKorBitButton> btnAssignCurrent{pnlTuslar, "btnAssignCurrent", {.msg = 31559, .click = ON(btnAssignCurrentClick)}};
    Ctl<TKorBitButton> TbProcess{pnlTuslar, "TbProcess", {.msg = 31557, .click = ON(TbProcessClick)}};
    Ctl<TMarkingGrid> ncgEFat{TabEFat, "ncgEFat", {.align = alClient}};
    Ctl<TProgressBar> ProgressBar{TabEFat, "ProgressBar", {.at = {0, 0, 0, 14}, .align = alBottom}};
    Ctl<TTabSheet> TabAFat{pcMain, "TabAFat", {.msg = 31551}};
    Ctl<TKorvanCxGrid> LvAfatList{TabAFat, "LvAfatList", {.align = alClient}};
    // clang-format on

private:
    void FormCreate(TComponent* sender) override;
    void pcMainChange(TComponent*);
    // A search by hand also discards the list of made purchases.
    void RefreshClick(TComponent*) { RefreshEFaturaList(true); }
    void tbSelectAllClick(TComponent*) { ncgEFat->MarkAll(true); }
    void tbClearAllClick(TComponent*) { ncgEFat->MarkAll(false); }
    void btnTumSubelerClick(TComponent*);
    void btnAssignCurrentClick(TComponent*);
    void TbProcessClick(TComponent*);
    // Has to run whenever the marks or Waiting change; MarksChanged and RefreshEFaturaList see to
    // that.
    void UpdateAssignCurrentButton();
    QString SharedTaxNumber() const;  // of all that are marked; empty: they have none in common
    // Serves two columns: the link in Goster opens the invoice, any other button opens the
    // customer picker.
    void CellButton(TComponent*, int record, TGridCol* column);
    // May change value to its trimmed form, and refuses a code by leaving with an exception, so
    // callers must store value only after it returns.
    void CheckCariKodu(TComponent*, int record, TGridCol* column, QVariant& value);
    void ShowInvoice(TPurchaseCandidate& candidate);
    // Returns without a new row in Made when the manager gives no document; warnings thrown on the
    // way are collected by TbProcessClick.
    void Convert(const TPurchaseCandidate& candidate);
    void LvAfatListDblClick(TComponent*, int record, TGridCol*);
    // False lists one branch, true all of them; only btnTumSubelerClick flips it.
    bool FTumSubeler = false;
};

// One supplier for all marked e-invoices of one sender.
class TTaxToCurrent : public TKorForm {
public:
    // The tax number is fixed for the life of the dialog: it narrows the picker and is what each
    // entered code is checked against.
    TTaxToCurrent(TComponent* owner, const QString& taxNumber);
    bool NeedsFormNavigator() const override { return false; }
    // Shared by all instances, so the tax number is not part of it; the constructor sets that
    // restriction on the button.
    static const TPickerDef Suppliers;
    // clang-format off
    Ctl<TLabel> lblTaxNo{this, "lblTaxNo"};
    Ctl<TKorEdit> CariKodu{this, "CariKodu", {.label = 943, .chars = 17, .max = 15, .button = "RehberBtn1", .lookup = &Suppliers, .exit = ON(CariKoduExit)}};
    Ctl<TKorEdit> CariIsim{this, "CariIsim", {.label = 1122, .chars = 34}};
    Ctl<TKorBitButton> btnOk{this, "btnOk", {.msg = 1015, .click = ON(btnOkClick)}};
    Ctl<TKorBitButton> btnCancel{this, "btnCancel", {.msg = 1029}};
    // clang-format on
private:
    void CariKoduExit(TComponent*);
    void btnOkClick(TComponent*);
    const QString taxNumber;
};
