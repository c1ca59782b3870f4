/*
 * Leads the user from the source over the matching of columns to the preview. btnIleriClick
 * chooses the step by the active page: LoadXLS reads a workbook and goes on to
 * LoadClassFieldTitles, where fast entry starts at once, and PreparePreview follows. On the
 * preview the wizard either runs the import itself, when the rows are form data, or ends with
 * mrOk, after which HandBack gives the rows out. FollowState derives tabs, captions and the button
 * from the current state, so it has to be called after changes that affect them.
 */
#include "module/ui/import/wizard.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"
#include "platform/system/office.h"
#include "platform/system/workbook.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/screen.h"
#include <QFileInfo>
#include <QStandardPaths>

// Each thread has its own. FormCreate sets it and DoClose clears it, so Open() does not give a
// wizard that has closed.
static thread_local TRef<TfrmKorExcelImport> openWizard;
static const QString LastFile = "ExcelAktarimDosyaPath";

// Module 5 has the key "5.0", under which its last file is kept.
static QString KeyOfModule(int module) { return QString("%1.0").arg(module); }

static bool NamesWorkbook(const QString& file)
{
    return QStringList{"xls", "xlsx", "xlsm", "csv"}.contains(QFileInfo(file).suffix(), Qt::CaseInsensitive);
}

static bool CheckFile(const QString& file) { return NamesWorkbook(file) && QFileInfo(file).isFile(); }

bool WorkbookReaderAtHand(const QString& file)
{
    // ".xlsx" does not end with ".xls", so only the old format asks for LibreOffice.
    if (!file.endsWith(".xls", Qt::CaseInsensitive) || OfficeWrites("xlsx"))
        return true;
    ShowMessageDialog(Msg(-6214, "LibreOffice is needed to read"), mkError);
    return false;
}

// Programs whose records are found by a code: cards of customers, stocks, accounts, banks and of production.
static bool OffersOnlyNewRecords(int module, int program)
{
    constexpr std::pair<int, int> programs[] = {{5, 2}, {5, 6}, {5, 82}, {37, 9}, {12, 2}, {4, 360}, {4, 16}, {16, 12},
        {16, 42}, {16, 1}, {16, 15}, {16, 51}, {30, 47}, {30, 45}, {30, 12}, {28, 2}};
    return std::ranges::count(programs, std::pair(module, program));
}

// Whether the rows are form data is found by making one sample row, testing its type and dropping
// it again. This needs ReturnType to be set first, which the order of the members in the class
// ensures.
TfrmKorExcelImport::TfrmKorExcelImport(
    TComponent* owner, TImportRowClass rowClass, TImportEvents given, const QString& extraColumns)
    : TKorForm(owner, "frmKorExcelImport", {.tag = -5284, .width = 900, .height = 620, .catalogue = 1}),
      ReturnType(std::move(rowClass)), events(std::move(given)), ExJSonData(extraColumns),
      formData(dynamic_cast<TFormExcelData*>(ReturnType.Create().get()))
{
    Position = poMainFormCenter;
    FormStyle = formData ? fsStayOnTop : fsNormal;
    OnDropFiles = Method(this, &TfrmKorExcelImport::WMDropFiles);
    pcMain->OnChanging = Method(this, &TfrmKorExcelImport::pcMainChanging);
    pcMain->OnChange = Method(this, &TfrmKorExcelImport::FollowState);
    auto* browse = static_cast<TRehberBtn*>(FindComponent("FileNameBtn"));
    browse->SetKorButtonType(kbtnOpenFile);
    browse->OnClick = Method(this, &TfrmKorExcelImport::FileNameBtnClick);
    btnIleri->SetKorButtonType(kbtnNext);
    lblInfo->SetAutoSize(false);
    lblInfo->SetWidth(640);
    rgSelection->Items.AddStrings({Msg(-1761, "Excel"), Msg(-6303, "Fast entry")});
    rgSelection->SetColumns(2);
    rgSelection->ShowItemIndex(isExcel);
    rgSelection->SetVisible(formData);
    SetUpFieldList();
    SetUpPreview();
}

TfrmKorExcelImport* TfrmKorExcelImport::Open() { return openWizard.get(); }

void TfrmKorExcelImport::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    openWizard = this;
    chkOnlyNewRecord->SetVisible(formData && OffersOnlyNewRecords(KorMdlNo, KorPrgNo));
    // The last file is proposed only if it is still there and has the suffix of a workbook.
    if (const QString last = TUserValues::Read(KeyOfModule(KorMdlNo), LastFile); CheckFile(last))
        txtFileName->SetText(last);
    ShowPage(tsFileSelection);
}

void TfrmKorExcelImport::DoClose(TCloseAction& action)
{
    openWizard = {};
    // A wizard that is not modal frees itself on closing. A modal one stays, so its rows can still
    // be fetched.
    if (!Modal())
        action = caFree;
    TKorForm::DoClose(action);
}

void TfrmKorExcelImport::BeforeDestruction()
{
    for (TGridControl* grid : {grdAssign.get(), grdPreview.get()}) {  // they outlive the members that hold their rows
        // An open editor is closed without taking its text, while the rows it edits still exist.
        grid->EndEdit(false);
        grid->View().SetRows(&grid->Memory());
    }
    TKorForm::BeforeDestruction();
}

// --- the pages

void TfrmKorExcelImport::StartWith(const QString& file)
{
    // For form data the file is read at once, as if it had been dropped; otherwise only its name
    // is filled in.
    txtFileName->SetText(file);
    if (formData)
        WMDropFiles({file});
}

void TfrmKorExcelImport::ShowPage(TTabSheet* page)
{
    // The tab is shown before it is activated, and FollowState then hides the tabs that do not
    // belong to the new page.
    page->SetTabVisible(true);
    pcMain->SetActivePage(page);
    FollowState();
}

// The pages after the active one are closed, and the button is open where the way goes on.
void TfrmKorExcelImport::FollowState(TComponent*)
{
    const TTabSheet* page = pcMain->ActivePage();
    tsPreview->SetTabVisible(page == tsPreview);
    // Also visible from the preview, so that the user can go back by its tab.
    tsFileSettings->SetTabVisible(page != tsFileSelection);
    btnIleri->SetCaption(page == tsPreview ? Msg(-2112, "&Import") : Msg(-2722, "&Next"));
    lblInfo->SetCaption(page == tsPreview ? Summary()
            : page == tsFileSettings      ? Msg(-5523, "(*) Required field")
                                          : QString());
    bool goesOn = true;
    if (page == tsFileSelection)
        goesOn = Source() == isFastEntry || CheckFile(txtFileName->Text().trimmed());
    else if (page == tsPreview) {
        // Of 10 rows with 2 failed and 3 imported, 5 are open. The import may then go on if failed
        // rows are skipped, but not under AllOrNothing until both are corrected. With no open row
        // it never goes on.
        const int failed = table.CountOf(dsFail), open = table.Count() - failed - table.CountOf(dsImportSuccess);
        goesOn = open > 0 && (!failed || cbHataliKayitlar->ItemIndex() == SkipFailedRows);
    }
    btnIleri->Default = page != tsPreview;  // there Enter belongs to the cells
    btnIleri->SetEnabled(goesOn && !running);
}

void TfrmKorExcelImport::pcMainChanging(TComponent*, bool& allow)
{
    // Any answer but yes keeps the user on the preview.
    if (pcMain->ActivePage() == tsPreview)
        allow = ShowMessageDialog(Msg(-5287, "The changes in the preview will be lost."), mkYesNoLoss) == mrYes;
}

void TfrmKorExcelImport::btnIleriClick(TComponent*)
{
    if (pcMain->ActivePage() == tsFileSelection)
        Source() == isExcel ? LoadXLS() : LoadClassFieldTitles();
    else if (pcMain->ActivePage() == tsFileSettings)
        PreparePreview();
    else if (formData)
        RunImport();
    else
        ModalResult = mrOk;
}

std::optional<TReturnList> TfrmKorExcelImport::HandBack()
{
    // Form data is imported by RunImport and is not handed back. Under AllOrNothing a single
    // failed row holds back all the others.
    if (formData || (table.CountOf(dsFail) && cbHataliKayitlar->ItemIndex() == AllOrNothing))
        return {};
    return table.TakeGoodRows();
}

// --- the source

void TfrmKorExcelImport::rgSelectionClick(TComponent*)
{
    const bool workbook = Source() == isExcel;
    // Fast entry needs no file, so the file controls are disabled, and FollowState opens the
    // button without one.
    txtFileName->SetEnabled(workbook);
    static_cast<TControl*>(FindComponent("FileNameBtn"))->SetEnabled(workbook);
    lblTemplate->SetVisible(workbook);
    FollowState();
}

void TfrmKorExcelImport::FileNameBtnClick(TComponent*)
{
    TOpenDialog dialog(nullptr);
    dialog.Filter = "Excel File|*.xls;*.xlsx|CSV|*.csv";
    dialog.InitialDir = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    if (dialog.Execute())
        txtFileName->SetText(dialog.FileName);
}

void TfrmKorExcelImport::WMDropFiles(const QStringList& files)
{
    // A new file would replace the sheets under the running import.
    if (running)
        return;
    if (files.size() != 1)
        ShowMessageDialog(Msg(-5271, "Drop one file at a time."), mkNotice);
    else if (!NamesWorkbook(files[0]))
        ShowMessageDialog(Msg(-5272, "Only Excel files can be imported."), mkNotice);
    else {
        // The source is switched as well, since fast entry may have been chosen before the drop.
        rgSelection->SetItemIndex(isExcel);
        txtFileName->SetText(files[0]);
        LoadXLS();
    }
}

void TfrmKorExcelImport::LoadXLS()
{
    const QString file = txtFileName->Text().trimmed();
    if (!WorkbookReaderAtHand(file))
        return;
    try {
        // Lives only inside the try block, so the normal cursor is back before the message
        // appears.
        const TBusyCursor busy;
        // If reading throws, nothing is assigned and the sheets read earlier stay.
        ExcelSheets = ReadWorkbook(file);
    } catch (const EKorvanWarning& unreadable) {
        ShowMessageDialog(Msg(-5270, "The workbook cannot be read") + " - " + unreadable.what(), mkWarning);
        return;
    }
    // Reached only after a successful read, so an unreadable file is not remembered. An unchanged
    // path is not written again.
    if (TUserValues::Read(KeyOfModule(KorMdlNo), LastFile) != file)
        TUserValues::Write(KeyOfModule(KorMdlNo), LastFile, file);
    LoadClassFieldTitles();
}

// An empty workbook whose first row holds the titles.
void TfrmKorExcelImport::lblTemplateClick(TComponent*)
{
    TSheet sheet{.name = "Sayfa1", .columns = {}, .value = {}};
    // The titles carry "(*)" on required fields; HeadingKey removes it when the filled workbook
    // comes back. A column is as wide as its title plus 24, but at least 90.
    for (const TImportField& field : OfferedColumns(ReturnType, events, ExJSonData))
        sheet.columns.push_back({field.DisplayTitle(), std::max(TextWidth(field.DisplayTitle(), true) + 24, 90)});
    TSaveDialog dialog(nullptr);
    dialog.Filter = "Excel Dosyası|*.xlsx";
    dialog.DefaultExt = "xlsx";
    dialog.Options += ofOverwritePrompt;
    if (sheet.columns.empty() || !dialog.Execute())
        return;
    const QString file = dialog.FileName + (dialog.FileName.endsWith(".xlsx", Qt::CaseInsensitive) ? "" : ".xlsx");
    WriteWorkbook(file, sheet);
    if (Host)
        Host->Deliver(file, "open");
}
