// The packages of a document's next shipment. Those that have gone out are shown beside them, and stay as they are.
#pragma once
#include "module/logistics/engine/marketplace/records.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"

// Typed values live in the edits until Store takes them, and the grid lists the packages. The form
// holds references to the package list and to the cargo, so both must outlive it.
class TfrmCargoPackageInfo : public TKorForm {
public:
    TfrmCargoPackageInfo(TComponent* aOwner, marketplace::TCargo& aCargo);  // with its record, and a list of packages
    bool CloseQuery() override;
    void KorDSMes(TNavAction action) override;

    // clang-format off
    Ctl<TPanel> pnlFields{this, "pnlFields", {.align = alTop}};
    Ctl<TKorEdit> edtPackageNo{pnlFields, "edtPackageNo", {.label = -1499, .chars = 6}};
    Ctl<TKorEdit> edtDeci{pnlFields, "edtDeci", {.label = 37511, .chars = 12, .max = 24, .nds = ndstMiktar}};
    Ctl<TKorEdit> edtWeight{pnlFields, "edtWeight", {.label = 37512, .chars = 12, .max = 24, .nds = ndstMiktar}};
    Ctl<TKorEdit> edtProductID{pnlFields, "edtProductID", {.label = 37514, .chars = 24, .max = 100}};
    Ctl<TKorEdit> edtBarcode{pnlFields, "edtBarcode", {.label = 9694, .chars = 24, .max = 100}};
    Ctl<TKorEdit> edtDescription{pnlFields, "edtDescription", {.label = 731, .chars = 40, .max = 250}};
    // Needs no typing: when it takes the focus, its enter handler calls Store, so moving on to it
    // stores the package without a button.
    Ctl<TKorEdit> edtGolge{pnlFields, "edtGolge", {.chars = -1, .enter = ON(edtGolgeEnter)}};
    Ctl<TKorvanCxGrid> grdPackageView{this, "grdPackageView", {.align = alClient}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void DoClose(TCloseAction& action) override;
private:
    using TPackageInfo = marketplace::TPackageInfo;
    void ReadSavedPackages();
    void SetButtons(const TButtonSet& buttons);
    void EnableFields(bool on);
    TPackageInfo* Numbered(int number) const;  // the first one
    // Follows the grid's focused row, not the number that stands in edtPackageNo.
    TPackageInfo* Focused() const { return grdPackageView->GetItem<TPackageInfo>(grdPackageView->FocusedRecord()); }
    void NewPackage();
    void ShowPackage(const TPackageInfo& package);
    void MoveTo(int row);
    bool Complete();
    void FillFromEdits(TPackageInfo& package) const;
    bool IsTyping() const;  // something that is not in the list
    void Store();
    void DeletePackage();
    void edtGolgeEnter(TComponent*) { Store(); }
    void grdPackageViewCellDblClick(TComponent*, int record, TGridCol*);

    // Bound by reference, so a package added or removed here is changed in that list itself, not
    // in a copy.
    marketplace::TPackageInfoList& fPackageInfo;
    const marketplace::TCargo& cargo;
    // Fixed once the form is built, so the packages share it; the number comes behind it, and the
    // barcode of package 2 ends in "_2".
    const QString barcodeBase;
    TButtonSet tmpKorDbButtons{};
    // Starts as an insert, because the window opens ready for a new package.
    TDataSetState currentState = dsInsert;
};

void EditCargoPackages(TComponent* owner, marketplace::TCargo& cargo);
