// The windows of the marketplace's cargo as a user goes through them: from the menu, and from a document.
#include "module/core/session/login.h"
#include "module/entry/exports.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/logistics/dialogs/marketplace/cargo_form.h"
#include "module/logistics/dialogs/marketplace/package_form.h"
#include "module/logistics/dialogs/marketplace/status_form.h"
#include "module/logistics/engine/marketplace/tests/shippable_documents.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QCoreApplication>
#include <QTemporaryDir>
#include <QThread>

using marketplace::TCargo;

// Plays three scenarios against a test database and a played marketplace: sending from the menu,
// closing during a send, and opening the windows from a document. No user is there, so main
// prepares the answers: a window that opens is handed to inWindow, and the text of a question or
// notice is added to told. Each scenario must set inWindow before the step that opens a window.
// The order of the scenarios matters too: the last one finds F1 shipped because the first one sent
// it.
static QStringList told;
static std::function<void(TForm&)> inWindow;

// Also moves the focus to the row, since the cell button is pressed for the focused record
// afterwards. A missing number throws, as there is no row to return a reference to.
static TCargo& Row(TfrmMarketPlaceCargoInfo& form, const char* number)
{
    TKorvanCxGrid& grid = *form.grdOrderView;
    for (int row = 0; row < grid.RowCount(); row++)
        if (TCargo* cargo = grid.GetItem<TCargo>(row); cargo->DocNo == number) {
            grid.FocusRow(row);
            return *cargo;
        }
    throw std::runtime_error(std::string("not listed: ") + number);
}

// Two packages are typed; the second without a product waits for one.
static void TypePackages(TForm& window)
{
    auto& form = dynamic_cast<TfrmCargoPackageInfo&>(window);
    const auto type = [&](const char* product, const char* description) {
        // The focus goes to edtGolge last, because entering it stores whatever the other edits
        // hold at that moment.
        form.Event([&] {
            form.edtDeci->SetText("2,5");
            form.edtWeight->SetText("1,25");
            form.edtProductID->SetText(product);
            form.edtDescription->SetText(description);
            form.edtGolge->SetFocus();
        });
        ProcessMessages();
    };
    type("STK-001", "Lamba");
    // The first package is stored, and the edits already offer number 2 with its own barcode.
    CHECK(form.edtPackageNo->Text() == "2" && form.edtBarcode->Text().endsWith("_2"));
    type("", "");
    // Without a product nothing is stored: the focus goes back to the product, and the list still
    // has one package.
    CHECK(form.ActiveControl() == form.edtProductID && form.grdPackageView->RowCount() == 1);
    type("STK-002", "");
    CHECK(form.grdPackageView->RowCount() == 2);
    form.Event([&] { form.KorDSMes(naLast); });
    // An empty description was filled in from the package number, and the typed "2,5" is read as
    // 2.5.
    CHECK(form.edtDescription->Text() == "Paket No:2" && form.edtDeci->AsFloat() == 2.5);
    form.Event([&] { form.KorDSMes(naDelete); });
    // With package 2 deleted, its number is free and offered again.
    CHECK(form.grdPackageView->RowCount() == 1 && form.edtPackageNo->Text() == "2");
    // Emptied so that the size checked below counts just what closing the window asks.
    told.clear();
    form.edtProductID->SetText("STK-003");
    form.Close();
    CHECK(told.size() == 1 && told[0].contains("kaydedilmedi"));  // the answer is yes
}

static void FromTheMenu()
{
    const TPlayedMarketplace service;
    InvoiceModule()->OpenModulProgram(NeededSession(), 1, 174);
    auto& form = dynamic_cast<TfrmMarketPlaceCargoInfo&>(*Screen().ActiveForm());
    // The text is put together from the carrier row that main inserts: firm "Kargo", branch "k".
    CHECK(!form.edtDocNo__1->Enabled() && form.cmbCargoFirms->Text().startsWith("Kargo - k"));
    form.dtpDocDate__1->SetDate(DateOf(2026, 1, 1));
    form.dtpDocDate__2->SetDate(DateOf(2026, 12, 31));
    form.Key(VK_F5);
    CHECK(form.grdOrderView->RowCount() == 5);
    // Nothing is selected yet, so this must end in a message and send nothing.
    form.btnSendCargo->Click();
    CHECK(told.join(' ').contains("Seçili belge yok"));

    TCargo& invoice = Row(form, "F1");
    inWindow = TypePackages;
    form.Event([&] {
        form.grdOrderView->OnCellButton(form.grdOrderView, form.grdOrderView->FocusedRecord(),
            form.grdOrderView->GetColumnByPropName("PackageInfoName"));
    });
    // One package is left of three typed: the second was deleted, and the third was given up on
    // closing. Leaving the window has also given the cargo its key.
    CHECK(invoice.PackageInfoList && invoice.PackageInfoList->size() == 1 && !invoice.CargoKey.isEmpty());

    form.btnSelectAll->Click();
    CHECK(form.btnGetCargoStatus->Enabled());
    QStringList results;
    inWindow = [&](TForm& window) {
        // The window of results is reached through its component name. Column 3 holds the document
        // number and column 7 the outcome.
        auto& grid = dynamic_cast<TGridControl&>(*window.FindComponent("Grd"));
        for (int row = 0; row < grid.View().RowCount(); row++)
            results += grid.View().Text(row, grid.View().Cols(3)) + ' ' + grid.View().Text(row, grid.View().Cols(7));
        window.Close();
    };
    form.btnSendCargo->Click();
    // The grid is locked while the job works on its rows; the check after the job expects it to be
    // open again.
    CHECK(!form.grdOrderView->Enabled());
    // The window of results has come and gone by the time this returns, so the list can be
    // compared right away.
    form.bgWorker->WaitFor();
    // Packages were typed for F1 alone, and it alone succeeds. If the lists differ, printf shows
    // the real one; it returns a nonzero count, so the negation is false and the check still
    // fails.
    CHECK(results.join(',') == "F1 Başarılı,F2 Başarısız,W1 Başarısız,T1 Başarısız,W2 Başarısız"
        || !std::printf("%s\n", qPrintable(results.join(','))));
    // One key at the service means that the four failed documents did not reach it.
    CHECK(service.Keys().size() == 1 && invoice.CargoCount == 1 && form.grdOrderView->Enabled());

    inWindow = [](TForm& window) {
        auto& status = dynamic_cast<TfrmKargoDurum&>(window);
        CHECK(status.grdStatusView->RowCount() == 1);
        status.btnGetCargoStatus->Click();
        status.bgWorker->WaitFor();
        CHECK(status.grdStatusView->GetItem<marketplace::TCargoInfo>(0)->LastStatus.startsWith("Yolda T"));
        status.Close();
    };
    form.btnGetCargoStatus->Click();

    // What has gone out is shown beside the next shipment, and is not part of it.
    inWindow = [](TForm& window) {
        auto& packages = dynamic_cast<TfrmCargoPackageInfo&>(window);
        // The package that went out fills the one row, and the edits are ready for number 2.
        CHECK(packages.grdPackageView->RowCount() == 1 && packages.edtPackageNo->Text() == "2");
        packages.Event([&] { packages.KorDSMes(naFirst); });
        // Moving to the shipped package shows its data with the fields disabled.
        CHECK(!packages.edtDeci->Enabled() && packages.edtBarcode->Text().endsWith("_1"));
        packages.Close();
    };
    Row(form, "F1");
    // No column is given this time, and the window of packages opens all the same.
    form.Event(
        [&] { form.grdOrderView->OnCellButton(form.grdOrderView, form.grdOrderView->FocusedRecord(), nullptr); });
    CHECK(invoice.PackageInfoList->empty());
    form.Close();
    ProcessMessages();
}

// The marketplace keeps silent, and the user does not wait.
static void ClosedWhileSending()
{
    const TPlayedMarketplace silent([](const QString&) { return THttpReply{TLoopbackHttp::kKeepSilent}; });
    InvoiceModule()->OpenModulProgram(NeededSession(), 1, 174);
    auto& form = dynamic_cast<TfrmMarketPlaceCargoInfo&>(*Screen().ActiveForm());
    form.dtpDocDate__1->SetDate(DateOf(2026, 1, 1));
    form.dtpDocDate__2->SetDate(DateOf(2026, 12, 31));
    form.btnGetDocs->Click();
    // Put in directly, so that no window is needed to type a package.
    Row(form, "F1").PackageInfoList.emplace().push_back(std::make_unique<marketplace::TPackageInfo>());
    form.btnSelectAll->Click();
    form.btnSendCargo->Click();
    // The form must be closed while the service holds the request. Closing before it arrives would
    // test a send that had not begun.
    while (silent.Keys().isEmpty())
        QThread::msleep(5);
    QStringList results;
    inWindow = [&](TForm& window) {
        auto& grid = dynamic_cast<TGridControl&>(*window.FindComponent("Grd"));
        for (int row = 0; row < grid.View().RowCount(); row++)
            results += grid.View().Text(row, grid.View().Cols(3)) + ' ' + grid.View().Text(row, grid.View().Cols(8));
        window.Close();
    };
    form.Close();
    ProcessMessages();
    // Just the document that was under way is reported, and its outcome is told as unknown because
    // no answer came.
    CHECK(results.size() == 1 && results[0].startsWith("F1 ") && results[0].contains("bilinmiyor"));
}

static void FromADocument()
{
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    document.Ust.FtIrSip = afSFat;
    document.Ust.FatIrs_No = "F1";
    document.Ust.Cari.Kod = "120001";
    int opened = 0;
    inWindow = [&](TForm& window) {
        opened++;
        // The window opened from a document must already carry the document's type and number.
        if (auto* form = dynamic_cast<TfrmMarketPlaceCargoInfo*>(&window))
            CHECK(form->cmbDocType->ItemIndex() == 3 && form->edtDocNo__1->Text() == "F1");
        window.Close();
    };
    OpenScreen(TDocScreen::MarketplaceCargo, {nullptr, document});
    // Both screens have opened a window by now, hence two.
    CHECK(OpenScreen(TDocScreen::CargoStatus, {nullptr, document}) && opened == 2);
    document.Ust.FatIrs_No = "F2";
    // F2 failed to go out in the first scenario, so the answer is false and the count of windows
    // stays at two.
    CHECK(!OpenScreen(TDocScreen::CargoStatus, {nullptr, document}) && opened == 2);
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir data;
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The form answer runs inWindow as it is set at that moment, and returns true. Questions are
    // answered with yes and mere notices with OK, so no dialog waits for a user.
    const TPreparedAnswers answers({.Form = [](TForm& window) { return inWindow(window), true; },
        .Question = [](const QString& text, int kind) { return told += text, IsQuestion(kind) ? mrYes : mrOk; }});
    AddShippableDocuments();
    // FromTheMenu expects this firm to be preselected in the cargo window.
    Run("insert into tblpazaryerikargofirma (sube_kodu, kargofirma, kargosube, korsubeler, varsayilan, aktif)"
        " values (0, 'Kargo', 'k', '0', 'E', 'E')");
    FromTheMenu();
    ClosedWhileSending();
    FromADocument();
    return failures;
}
