// Program 78: spreads expenses over stock movements, and keeps that as a voucher. Above stand the expenses, from
// invoices or typed; below the movements that bear the chosen one.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/costing/dialogs/distribution/cost_grids.h"
#include "module/costing/dialogs/filter/filter_frame.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/framework/base_form.h"

// Form that pairs expenses with stock movements. The pairing lives in fEslestirmeYapi, a list of
// expenses that each hold their own movements, and the grids show it. Two expense grids share one
// place, one for invoice lines and one for typed rows; IsFree tells which is in use, and
// ActiveList, CostOfRow and CurrentCost lead from its row to the expense. Selecting an expense
// fills the lower grid, edits go back into the expense through the grid handlers, and Distribute
// writes the shares into its movements.
enum TActiveMode : uint8_t { amInsert, amReadOnly };      // a new voucher, or a saved one
enum TOpenMode : uint8_t { omNormal, omWithHeaderInfo };  // from the menu, or from an invoice

QString DagitimTipiAdi(TDagitimTipi way);

namespace cost_columns {
// Column numbers of the invoice expenses. They start at 1 because column 0 holds the row pointer,
// and they must follow the order in which SetUpExpenseList adds the columns and ShowCosts fills
// the cells: ecAmount is 12, the twelfth entry in both. A column added in one place alone shifts
// the values after it.
enum TExpense {
    ecShow = 1,
    ecKind,
    ecType,
    ecNumber,
    ecCustomer,
    ecCustomerName,
    ecDate,
    ecStock,
    ecStockName,
    ecGross,
    ecSpread,  // earlier
    ecAmount,  // now
    ecSpreading,
    // StharIncKeyNo of the invoice line. CostOfRow finds the expense by it, and an empty cell or 0
    // means that the row has none.
    ecKey,
    // The way of spreading as a number, kept beside its name for the combo box; -1 while none is
    // chosen.
    ecSpreadingValue,
    ecKindValue,
    ecRun
};
// Columns of the typed expenses, in the order of SetUpFreeList and of the cells in ShowCosts.
enum TFree {
    fcKind = 1,
    fcNumber,
    fcCustomer,
    fcCustomerName,
    fcAmount,
    fcSpreading,
    fcSpreadingValue,
    fcKindValue,
    fcRun,
    // SiraNo of the expense. Empty until an amount is typed, since the row has no expense before
    // that.
    fcPlace
};
// Columns of the movements. The first nine match those of TExpense, because InvoiceCells fills
// both lists and ReadInvoice reads both with the same numbers.
enum TMovement {
    mcShow = 1,
    mcKind,
    mcType,
    mcNumber,
    mcCustomer,
    mcCustomerName,
    mcDate,
    mcStock,
    mcStockName,
    mcQuantity,
    mcGross,
    mcNet,
    mcWeight,
    // Holds "E" or "H", which MovementLook draws as a tick.
    mcTakesPart,
    mcLeft,  // after returns
    mcShare,
    mcKey,
    mcKindValue
};
}

// Pointers to expenses are not kept in a field: handlers look them up again from the row, as the
// list may have been replaced or shortened meanwhile.
class TfrmMaliyetDagitim : public TFormChild, public IIntegration {
public:
    explicit TfrmMaliyetDagitim(TComponent* owner, TOpenMode mode = omNormal);
    bool NeedsFormNavigator() const override { return false; }
    TActiveMode ActiveMode() const { return fActiveMode; }
    bool CloseQuery() override;
    void SetActiveMode(TActiveMode mode);
    const TOpenMode OpenMode;
    // The expenses of this invoice
    void InitializeWithMasrafInfo(const QString& invoice, const QString& customer, TAltFat kind, const QDateTime& date);

    // Locking stops the deletion of the voucher and leaves the other controls as they are.
    void SetChangeLocked(bool locked) override { btnFisSil->SetEnabled(!locked); }
    QString IntegrationKey() const override;
    bool IsIntegrated() const override { return true; }

    // clang-format off
    Ctl<TGroupBox> gbFisNo{this, "gbFisNo", {.msg = 3420, .align = alTop}};
    // C++ initialises members in the order of their declaration, and each control here is given
    // its parent when it is built. A parent must therefore stay above its children.
    Ctl<TKorEdit> FisNo{gbFisNo, "FisNo", {.label = 1758, .chars = 16, .max = 15, .button = "FisNo_R",
        .lookup = &Vouchers, .exit = ON(FisNoExit)}};
    Ctl<TKorComboBox> DagitimAnahtar{gbFisNo, "DagitimAnahtar", {.label = 3396, .chars = 34,
        .exit = ON(DagitimAnahtarExit)}};
    Ctl<TDateTimePicker> Tarih{gbFisNo, "Tarih", {.label = 3018, .documentDay = true}};
    Ctl<TKorBitButton> btnFisSil{gbFisNo, "btnFisSil", {.msg = 3419, .click = ON(btnFisSilClick)}};

    Ctl<TPanel> sbUst{this, "sbUst", {.align = alTop}};
    Ctl<TGroupBox> gbDagitilacakMasraflar{sbUst, "gbDagitilacakMasraflar", {.msg = 3394, .align = alClient}};
    Ctl<TPanel> sbUstFilter{gbDagitilacakMasraflar, "sbUstFilter", {.align = alLeft}};
    Ctl<TFrameMaliyetFilter> FrmMaliyetFilterMasraf{sbUstFilter, "FrmMaliyetFilterMasraf", {.align = alClient}};
    Ctl<TSplitter> spUstFilter{gbDagitilacakMasraflar, "spUstFilter", {.align = alLeft}};
    Ctl<TPanel> pnlUst{gbDagitilacakMasraflar, "pnlUst", {.align = alClient}};
    Ctl<TFrmMaliyetGrid> FrmMaliyetGridMasraf{pnlUst, "FrmMaliyetGridMasraf", {.align = alClient}};
    // Editor of the ecAmount cells: ExpenseGet fills it from the cell and ExpenseSet reads it
    // back, capped at what is left to spread.
    Ctl<TKorEdit> neDagitilacakTutar{FrmMaliyetGridMasraf, "neDagitilacakTutar", {.at = {0, 0, 100, 22}, .max = 24,
        .nds = ndstTutar}};
    Ctl<TComboBox> cbDagitimTipi{FrmMaliyetGridMasraf, "cbDagitimTipi", {.at = {0, 0, 100, 22}}};
    MenuItem miDagit{FrmMaliyetGridMasraf->pmActions, "miDagit", {.msg = 4445, .text = "Seçili Satırı Dağıt",
        .click = ON(miDagitClick)}};
    // Stands in the same panel as the invoice grid. Its visibility is what IsFree goes by.
    Ctl<TFrmMaliyetSerbestGrid> FrmMaliyetSerbestGridMasraf{pnlUst, "FrmMaliyetSerbestGridMasraf",
        {.align = alClient}};
    Ctl<TComboBox> cbBelgeTip{FrmMaliyetSerbestGridMasraf, "cbBelgeTip", {.at = {0, 0, 100, 22}}};
    Ctl<TKorEdit> neBelgeNo{FrmMaliyetSerbestGridMasraf, "neBelgeNo", {.at = {0, 0, 100, 22}, .max = 50}};
    // The editor of a customer cell is this panel, so that the code box and its lookup button fit
    // in one cell. The text itself goes through neCariKodu.
    Ctl<TPanel> pnlCariKodu{FrmMaliyetSerbestGridMasraf, "pnlCariKodu", {.at = {0, 0, 100, 22}}};
    Ctl<TKorSpeedButton> rhbCariKodu{pnlCariKodu, "rhbCariKodu", {.align = alRight, .click = ON(rhbCariKoduClick)}};
    Ctl<TKorEdit> neCariKodu{pnlCariKodu, "neCariKodu", {.max = 15, .align = alClient, .exit = ON(neCariKoduExit)}};
    Ctl<TKorEdit> neSerbestTutar{FrmMaliyetSerbestGridMasraf, "neDagitilacakTutar", {.at = {0, 0, 100, 22}, .max = 24,
        .nds = ndstTutar}};
    Ctl<TComboBox> cbSerbestDagitimTipi{FrmMaliyetSerbestGridMasraf, "cbDagitimTipi",
        {.at = {0, 0, 100, 22}}};
    MenuItem miDagit2{FrmMaliyetSerbestGridMasraf->pmActions, "miDagit2", {.msg = 4445, .text = "Seçili Satırı Dağıt",
        .click = ON(miDagitClick)}};

    Ctl<TSplitter> spMasraflar{this, "spMasraflar", {.align = alTop}};
    Ctl<TPanel> sbAlt{this, "sbAlt", {.align = alClient}};
    Ctl<TGroupBox> gbDagitmaYapilacakHareketler{sbAlt, "gbDagitmaYapilacakHareketler", {.msg = 3395,
        .align = alClient}};
    Ctl<TPanel> sbAltFilter{gbDagitmaYapilacakHareketler, "sbAltFilter", {.align = alLeft}};
    Ctl<TPanel> pnlAltFilterPrimEsasHareketler{sbAltFilter, "pnlAltFilterPrimEsasHareketler", {.align = alTop}};
    // Counts for premiums only: ListMovements then takes the movements belonging to the invoice
    // and leaves the filter aside.
    Ctl<TCheckBox> cbAltFilterPrimeEsasHareketler{pnlAltFilterPrimEsasHareketler, "cbAltFilterPrimeEsasHareketler",
        {.msg = 3421, .click = ON(cbAltFilterPrimeEsasHareketlerClick)}};
    // Enabled by ShowReturnLink when the current premium has returns.
    Ctl<TALinkLabel> iadeLifo_Lbl{pnlAltFilterPrimEsasHareketler, "iadeLifo_Lbl", {.msg = 3632,
        .click = ON(iadeLifo_LblClick)}};
    Ctl<TFrameMaliyetFilter> FrmMaliyetFilterHareket{sbAltFilter, "FrmMaliyetFilterHareket", {.align = alClient}};
    Ctl<TSplitter> spAltFilter{gbDagitmaYapilacakHareketler, "spAltFilter", {.align = alLeft}};
    Ctl<TPanel> pnlAlt{gbDagitmaYapilacakHareketler, "pnlAlt", {.align = alClient}};
    Ctl<TPanel> pnlActiveMasrafBilgi{pnlAlt, "pnlActiveMasrafBilgi", {.align = alTop}};
    Ctl<TLabel> lblActiveMasrafBilgi{pnlActiveMasrafBilgi, "lblActiveMasrafBilgi", {.align = alClient}};
    Ctl<TFrmMaliyetGrid> FrmMaliyetGridHareket{pnlAlt, "FrmMaliyetGridHareket", {.align = alClient}};

    Ctl<TPanel> pnlIslemler{this, "pnlIslemler", {.align = alBottom}};
    Ctl<TKorBitButton> tbbKaydet{pnlIslemler, "tbbKaydet", {.msg = 9710, .click = ON(tbbKaydetClick)}};
    Ctl<TKorBitButton> tbbKapat{pnlIslemler, "tbbKapat", {.msg = 9712, .click = ON(tbbKapatClick)}};
    // clang-format on
    static const TPickerDef Vouchers;
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
private:
    // Goes by the position in the key box, so the premium entry has to stay second. With nothing
    // chosen the answer is false.
    bool IsPremium() const { return DagitimAnahtar->ItemIndex() == 1; }
    bool IsFree() const { return FrmMaliyetSerbestGridMasraf->Visible(); }
    TMaliyetGridFrame& ActiveList();

    // Columns and controls (distribution_lists.cpp)
    void SetUpExpenseList();
    void SetUpFreeList();
    void SetUpMovementList();

    // The voucher (distribution_form.cpp)
    void FillKeys();
    void PrepareNewVoucher();
    void ShowVoucher(const QString& number);
    void ChooseKey();
    void ShowFreeList(bool on);
    void EnableMovementFilter();
    void Demand(TProgramOperation operation) const;  // the right to it

    // Its expenses and their movements (distribution_work.cpp)
    TMaliyetFisTra* CostOfRow(int row);  // null: an empty row
    // Null on a blank row, so callers test it before use.
    TMaliyetFisTra* CurrentCost() { return CostOfRow(ActiveList().grid->Row()); }
    void ShowCosts();
    void ShowMovements(const TMaliyetFisTra* cost);
    void ShowShares(const TMaliyetFisTra& cost);
    void ShowLeftAfterReturns(const TMaliyetFisTra& cost);
    void ShowCostInfo(const TMaliyetFisTra* cost);
    void ShowReturnLink(const TMaliyetFisTra* cost);
    void ShowLeftColumn(bool on);
    void SetAmount(TMaliyetFisTra& cost, double amount);
    void SetSpreading(TMaliyetFisTra& cost, int way);
    void ForgetShares(TMaliyetFisTra& cost);
    void ListMovements(TMaliyetFisTra& cost);
    void Distribute();

    void ComeForward(TComponent*) { Show(); }  // an invoice that was saved opens the next one
    void FisNoExit(TComponent*);
    void FisNo_RClick(TComponent*);
    void DagitimAnahtarDropDown(TComponent*) { FillKeys(); }
    void DagitimAnahtarExit(TComponent*) { ChooseKey(); }
    void DagitimAnahtarMouseEnter(TComponent*) { DagitimAnahtar->SetHint(DagitimAnahtar->Text()); }
    void DagitimAnahtar_LKorlinkExecute(TComponent*);
    void btnFisSilClick(TComponent*);
    void tbbKaydetClick(TComponent*);
    // A saved voucher is read-only and never counts as unsaved, however many expenses it lists.
    bool HasUnsavedCosts() const { return fActiveMode == amInsert && !fEslestirmeYapi.Masraflar.empty(); }
    bool MayClose() const;
    void tbbKapatClick(TComponent*);
    void FilterResize(TComponent* pane);
    void cbAltFilterPrimeEsasHareketlerClick(TComponent*) { EnableMovementFilter(); }
    void iadeLifo_LblClick(TComponent*);
    void miDagitClick(TComponent*) { Distribute(); }
    void ExpensesRunClick(TComponent*);
    void MovementsRunClick(TComponent*);

    void ExpenseDblClick(TComponent*);
    void ExpenseInvoice(TBelgeBilgi& invoice);
    void ExpenseDelete(int row);
    void CostSelected(int row);
    void ExpenseExcluded(int column, bool& excluded);
    // Serves both expense grids, as they share one list. The movements go with their expenses.
    void DeleteAllCosts() { fEslestirmeYapi.Masraflar.clear(); }
    void NoCost() { FrmMaliyetGridHareket->ClearGrid(); }
    // Editing a cell takes three handlers: the check allows it, the get handler loads the editor,
    // and the set handler stores the value and hands back the text for the cell through its
    // reference.
    void ExpenseGet(TComponent*, int column, int row, const QString& text);
    void ExpenseSet(TComponent*, int column, int row, QString& text);
    void ExpenseCheck(TComponent*, int column, int row, bool& allowed);
    void ExpenseLook(int column, int row, TCellLook& look);

    void FreeDblClick(TComponent*);
    void FreeDelete(int row);
    void FreeExcluded(int column, bool& excluded);
    void FreeCheck(TComponent*, int column, int row, bool& allowed);
    void FreeGet(TComponent*, int column, int row, const QString& text);
    void FreeSet(TComponent*, int column, int row, QString& text);
    void FreeLook(int column, int row, TCellLook& look);
    void TakeFreeAmount(int row, QString& text);
    QString CustomerName(const QString& code) const;
    void rhbCariKoduClick(TComponent*);
    void neCariKoduExit(TComponent*);

    void MovementDblClick(TComponent*);
    void MovementInvoice(TBelgeBilgi& invoice);
    void MovementDelete(int row);
    void MovementExcluded(int column, bool& excluded);
    void MovementSelectCell(int column, int row, bool& allowed);
    void DeleteAllMovements();
    void MovementLook(int column, int row, TCellLook& look);

    // Cells can be edited and movements ticked only while this is amInsert.
    TActiveMode fActiveMode = amInsert;
    // The voucher being worked on. What a grid handler changes has to be changed here too, or it
    // is lost when the grid is filled again.
    TMaliyetFisMas fEslestirmeYapi;
    // Decimals by kind of number, indexed with ndstTutar or ndstMiktar. Zero until filled, which
    // would round amounts to whole numbers.
    TNDSVal fNDS{};
    QString fFisNo, fAnahtar;  // voucher and key as they were last left
    QStringList DagitimKod;    // of each entry of the key box
};
