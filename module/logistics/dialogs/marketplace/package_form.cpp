#include "module/logistics/dialogs/marketplace/package_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/logistics/engine/marketplace/cargo_sending.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

namespace marketplace {
GRID_FIELDS(TPackageInfo, GRID_FIELD(PackageNo, .msg = -1499, .width = 90),
    GRID_FIELD(Deci, .msg = 37511, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Weight, .msg = 37513, .width = 90, .nds = ndstMiktar), GRID_FIELD(Barcode, .msg = 9694, .width = 150),
    GRID_FIELD(ProductID, .msg = 37514, .width = 150),
    GRID_FIELD(Description, .msg = 731, .width = 200, .hidden = true))
}

// First, prior, next, last, insert, delete, post, cancel.
static constexpr TButtonSet kEditOnly{0, 0, 0, 0, 0, 0, 1, 1}, kBrowse{1, 1, 1, 1, 1, 0, 0, 0},
    kBrowseAndDelete{1, 1, 1, 1, 1, 1, 0, 0}, kEditing{1, 1, 1, 1, 0, 1, 1, 1};

TfrmCargoPackageInfo::TfrmCargoPackageInfo(TComponent* aOwner, marketplace::TCargo& aCargo)
    : TKorForm(aOwner, "frmCargoPackageInfo", {.tag = 37510, .width = 760, .height = 420, .catalogue = 1}),
      fPackageInfo(*aCargo.PackageInfoList), cargo(aCargo), barcodeBase(aCargo.CargoKey + '_')
{
    Position = poMainFormCenter;
}

void TfrmCargoPackageInfo::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    EnableDbNavigationMenu();
    edtPackageNo->SetEnabled(false);
    edtBarcode->SetEnabled(false);
    SetButtons(kEditOnly);
    grdPackageView->OnCellDblClick = Method(this, &TfrmCargoPackageInfo::grdPackageViewCellDblClick);
    ReadSavedPackages();
    std::ranges::stable_sort(fPackageInfo, {}, [](const auto& package) { return package->PackageNo; });
    grdPackageView->BindToList(fPackageInfo);
}

void TfrmCargoPackageInfo::ReadSavedPackages()
{
    const CachedRows saved(Database().run(
        Sql("Select P.PAKETNO, P.DESI, P.AGIRLIK, P.BARKOD, P.URUNKODU, P.ACIKLAMA From TBLPAZARYERIKARGOPAKET P"
            " Join TBLPAZARYERIKARGODURUM D On D.INCKEYNO = P.KARGOID"
            " Where D.SUBE_KODU = %1 And D.FTIRSIP = %2 And D.FATIRS_NO = %3 And D.CARI_KODU = %4",
            NeededSession().Branch(), marketplace::CargoKindCode(cargo.DocType), cargo.DocNo, cargo.CustomerCode)
            .toStdString()));
    for (int row = 0; row < saved.RowCount(); row++)
        fPackageInfo.push_back(std::make_unique<TPackageInfo>(TPackageInfo{.PackageNo = saved.Integer("PAKETNO", row),
            .Weight = saved.Float("AGIRLIK", row),
            .Deci = saved.Float("DESI", row),
            .Barcode = saved.Text("BARKOD", row),
            .ProductID = saved.Text("URUNKODU", row),
            .Description = saved.Text("ACIKLAMA", row),
            .FromDB = true}));
}

void TfrmCargoPackageInfo::Activate()
{
    TKorForm::Activate();
    SetButtons(tmpKorDbButtons);
    NewPackage();
}

// The list has a package once its last field is left; without it the shipment would go out incomplete.
bool TfrmCargoPackageInfo::CloseQuery()
{
    if (IsTyping() && ShowMessageDialog(Msg(-6269, "The changes are not saved"), mkYesNoLoss) != mrYes)
        return false;
    return TKorForm::CloseQuery();
}

void TfrmCargoPackageInfo::DoClose(TCloseAction& action)
{
    std::erase_if(fPackageInfo, [](const auto& package) { return package->FromDB; });
    TKorForm::DoClose(action);
}

void TfrmCargoPackageInfo::SetButtons(const TButtonSet& buttons)
{
    tmpKorDbButtons = buttons;
    Record.SetCustomDS(buttons);
}

void TfrmCargoPackageInfo::EnableFields(bool on)
{
    for (TKorEdit* field : {edtDeci.get(), edtWeight.get(), edtProductID.get(), edtDescription.get()})
        field->SetEnabled(on);
}

// ---- One package

TfrmCargoPackageInfo::TPackageInfo* TfrmCargoPackageInfo::Numbered(int number) const
{
    const auto found = std::ranges::find(fPackageInfo, number, [](const auto& package) { return package->PackageNo; });
    return found == fPackageInfo.end() ? nullptr : found->get();
}

void TfrmCargoPackageInfo::NewPackage()
{
    currentState = dsInsert;
    int next = 1;
    for (const auto& package : fPackageInfo)
        next = std::max(next, package->PackageNo + 1);
    ShowPackage({.PackageNo = next, .Barcode = barcodeBase + QString::number(next)});
    EnableFields(true);
    FocusLater(edtDeci);
    edtDeci->SelectAll();
    SetButtons(kBrowse);
}

void TfrmCargoPackageInfo::ShowPackage(const TPackageInfo& package)
{
    edtPackageNo->SetText(QString::number(package.PackageNo));
    edtDeci->SetFloat(package.Deci);
    edtWeight->SetFloat(package.Weight);
    edtBarcode->SetText(package.Barcode);
    edtProductID->SetText(package.ProductID);
    edtDescription->SetText(package.Description);
}

// Without a product there is no package: the field is asked for again.
bool TfrmCargoPackageInfo::Complete()
{
    if (edtDescription->Text().trimmed().isEmpty())
        edtDescription->SetText(Msg(-1499, "Package no") + ':' + edtPackageNo->Text());
    if (!edtProductID->Text().trimmed().isEmpty())
        return true;
    FocusLater(edtProductID);
    return false;
}

void TfrmCargoPackageInfo::FillFromEdits(TPackageInfo& package) const
{
    package = {.PackageNo = edtPackageNo->AsInteger(),
        .Weight = TextToFloat(edtWeight->Text()),
        .Deci = TextToFloat(edtDeci->Text()),
        .Barcode = edtBarcode->Text(),
        .ProductID = edtProductID->Text().trimmed(),
        .Description = edtDescription->Text().trimmed()};
}

bool TfrmCargoPackageInfo::IsTyping() const
{
    TPackageInfo typed;
    FillFromEdits(typed);
    const TPackageInfo* listed = currentState == dsInsert ? nullptr : Numbered(typed.PackageNo);
    if (typed.ProductID.isEmpty() || (listed && listed->FromDB))
        return false;
    const auto content = [](const TPackageInfo& package) {
        return std::tie(package.Weight, package.Deci, package.ProductID, package.Description);
    };
    return !listed || content(typed) != content(*listed);
}

void TfrmCargoPackageInfo::Store()
{
    if (!Complete())
        return;
    if (currentState == dsInsert) {
        auto package = std::make_unique<TPackageInfo>();
        FillFromEdits(*package);
        fPackageInfo.push_back(std::move(package));
        grdPackageView->ApplyChanges();
        return NewPackage();
    }
    if (TPackageInfo* package = Numbered(edtPackageNo->AsInteger()); package && !package->FromDB)
        FillFromEdits(*package);
    grdPackageView->ApplyChanges();
}

void TfrmCargoPackageInfo::DeletePackage()
{
    if (const TPackageInfo* package = Numbered(edtPackageNo->AsInteger()))
        std::erase_if(fPackageInfo, [&](const auto& each) { return each.get() == package; });
    grdPackageView->ApplyChanges();
    NewPackage();
}

// ---- The list

void TfrmCargoPackageInfo::MoveTo(int row)
{
    const int rows = grdPackageView->View().RowCount();
    if (!rows)
        return;
    grdPackageView->FocusRow(std::clamp(row, 0, rows - 1));
    if (const TPackageInfo* package = Focused()) {
        ShowPackage(*package);
        EnableFields(!package->FromDB);
    }
    currentState = dsEdit;
    SetButtons(kBrowseAndDelete);
}

void TfrmCargoPackageInfo::grdPackageViewCellDblClick(TComponent*, int record, TGridCol*)
{
    const TPackageInfo* package = grdPackageView->GetItem<TPackageInfo>(record);
    if (!package)
        return;
    ShowPackage(*package);
    currentState = dsEdit;
    EnableFields(!package->FromDB);
    SetButtons(package->FromDB ? kBrowse : kEditing);
}

void TfrmCargoPackageInfo::KorDSMes(TNavAction action)
{
    switch (action) {
    case naFirst: return MoveTo(0);
    case naLast: return MoveTo(INT_MAX);
    case naNext: return MoveTo(grdPackageView->FocusedRow() + 1);
    case naPrior: return MoveTo(grdPackageView->FocusedRow() - 1);
    case naInsert: return NewPackage();
    case naPost: currentState = dsEdit; return Store();
    case naCancel:
        for (TKorEdit* field : {edtProductID.get(), edtDescription.get()})
            field->SetText({});
        edtDeci->SetFloat(0);
        edtWeight->SetFloat(0);
        FocusLater(edtDeci);
        return SetButtons(kBrowseAndDelete);
    case naDelete: return DeletePackage();
    }
}

void EditCargoPackages(TComponent* owner, marketplace::TCargo& cargo)
{
    if (!cargo.PackageInfoList)
        cargo.PackageInfoList.emplace();
    marketplace::EnsureCargoRecord(cargo);
    ShowModalForm<TfrmCargoPackageInfo>(owner, cargo);
}
