// The window of the import: the source, its columns, the preview. Callers use data_import.h.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/import/import_table.h"
#include "module/ui/import/import_template.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/grid_control.h"
#include <QElapsedTimer>

bool WorkbookReaderAtHand(const QString& file);  // false, and the user is told: an .xls without LibreOffice

// A form of three pages in which each step fills what the next one needs: ExcelSheets from the
// file, fields and settings for the matching, table for the preview. It works in two ways, fixed
// at construction by the class of the rows: form data is imported by the wizard itself, while
// other rows are handed back to the caller after it closes.
class TfrmKorExcelImport : public TKorForm {
public:
    TfrmKorExcelImport(TComponent* owner, TImportRowClass rowClass, TImportEvents events, const QString& extraColumns);
    static TfrmKorExcelImport* Open();  // of this thread; null: none
    bool IsFormDataMode() const { return formData; }
    // Fills in the file name, and for form data also reads the file at once.
    void StartWith(const QString& file);
    // To be called after the wizard has ended with mrOk. It gives nothing for form data, or if
    // rows failed under AllOrNothing; otherwise the good rows are taken out of the table.
    std::optional<TReturnList> HandBack();
    const TImportTable& Table() const { return table; }
    // The window cannot be closed while an import runs, because the import still works on its
    // rows.
    bool CloseQuery() override { return !running && TKorForm::CloseQuery(); }
    bool NeedsFormNavigator() const override { return false; }

    // The values are compared with the item index of cbHataliKayitlar, so its items must stand in
    // this order.
    enum TPolicy : uint8_t { SkipFailedRows, AllOrNothing };
    // The columns before the fields. FirstField is 3, their number, and has to stay last.
    enum TLeadingColumn : uint8_t { colPlace, colStatus, colRefused, FirstField };

    // clang-format off
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    // Controls are built in the order they are declared. A parent such as this one must stand
    // before the pages and controls that name it.
    Ctl<TPageControl> pcMain{this, "pcMain", {.align = alClient}};

    Ctl<TTabSheet> tsFileSelection{pcMain, "tsFileSelection", {.msg = -5275}};
    Ctl<TRadioGroup> rgSelection{tsFileSelection, "rgSelection", {.msg = 30005, .click = ON(rgSelectionClick)}};
    // Every change of the text runs FollowState, which opens the button only when the text names
    // an existing workbook.
    Ctl<TEdit> txtFileName{tsFileSelection, "txtFileName", {.label = -5273, .chars = 64, .button = "FileNameBtn",
        .change = ON(FollowState)}};
    Ctl<TLabel> lblDropTarget{tsFileSelection, "lblDropTarget", {.msg = -5274}};
    Ctl<TALinkLabel> lblTemplate{tsFileSelection, "lblTemplate", {.msg = 30006, .click = ON(lblTemplateClick)}};

    Ctl<TTabSheet> tsFileSettings{pcMain, "tsFileSettings", {.msg = -5276}};
    Ctl<TComboBox> cbExcelSheets{tsFileSettings, "cbExcelSheets", {.label = -5278, .chars = 36,
        .change = ON(MatchExcelFields)}};
    // Like a change of the sheet, this matches the fields anew, since the names of the columns
    // depend on it.
    Ctl<TCheckBox> chkHeadingRow{tsFileSettings, "chkHeadingRow", {.msg = -5277, .click = ON(MatchExcelFields)}};
    Ctl<TComboBox> cbHataliKayitlar{tsFileSettings, "cbHataliKayitlar", {.label = -5279, .chars = 36}};
    Ctl<TCheckBox> chkOnlyNewRecord{tsFileSettings, "chkOnlyNewRecord", {.msg = -6180}};
    Ctl<TLabel> lblExcelEslesmeleri{tsFileSettings, "lblExcelEslesmeleri", {.msg = -5280}};
    Ctl<TGridControl> grdAssign{tsFileSettings, "grdAssign"};
    Ctl<TKorBitButton> btnSablonYukle{tsFileSettings, "btnSablonYukle", {.msg = -6309,
        .click = ON(btnSablonYukleClick)}};
    Ctl<TKorBitButton> btnSablonSakla{tsFileSettings, "btnSablonSakla", {.msg = -6308,
        .click = ON(btnSablonSaklaClick)}};

    Ctl<TTabSheet> tsPreview{pcMain, "tsPreview", {.msg = -2063}};
    // A click only calls ShowRows; the rows themselves stay in the table.
    Ctl<TCheckBox> chkOnlyRefused{tsPreview, "chkOnlyRefused", {.msg = 30007, .click = ON(ShowRows)}};
    Ctl<TGridControl> grdPreview{tsPreview, "grdPreview"};
    Ctl<TProgressBar> ProgressBar{tsPreview, "ProgressBar"};
    Ctl<TKorBitButton> btnAddRow{tsPreview, "btnAddRow", {.msg = 30008, .click = ON(btnAddRowClick)}};
    Ctl<TKorBitButton> btnDelRow{tsPreview, "btnDelRow", {.msg = 30009, .click = ON(btnDelRowClick)}};
    Ctl<TKorBitButton> KorBitButton1{tsPreview, "KorBitButton1", {.msg = -341, .click = ON(PasteFromClipboard)}};

    Ctl<TLabel> lblInfo{pnlAlt, "lblInfo", {.msg = -5523}};
    // One button for all the pages: FollowState gives it the caption "Next" or "Import", and
    // btnIleriClick decides by the active page what it does.
    Ctl<TKorBitButton> btnIleri{pnlAlt, "btnIleri", {.msg = -2722, .click = ON(btnIleriClick)}};

    Own<TPopupMenu> PopupSayfaKolonSecimi{this, "PopupSayfaKolonSecimi"};
    MenuItem btnEsletirmeleriTemizle{PopupSayfaKolonSecimi, "btnEsletirmeleriTemizle", {.msg = -6097,
        .click = ON(btnEsletirmeleriTemizleClick)}};
    // This item and the next share one handler, which can tell them apart only by its sender.
    MenuItem Sec1{PopupSayfaKolonSecimi, "Sec1", {.msg = -6234, .click = ON(SelectFields)}};
    MenuItem Kaldr1{PopupSayfaKolonSecimi, "Kaldr1", {.msg = -6057, .click = ON(SelectFields)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void DoClose(TCloseAction& action) override;
    void BeforeDestruction() override;
    void RehberValueYaz(const QString& chosen) override;
private:
    // wizard.cpp: the way through the pages, and the source
    TImportSource Source() const { return TImportSource(rgSelection->ItemIndex()); }
    // Null if the owner is no such form, or if there is no owner.
    TBasisKorForm* OwnerForm() const { return dynamic_cast<TBasisKorForm*>(Owner()); }
    void ShowPage(TTabSheet* page);
    // The default argument lets it serve both as an event handler and as a plain call.
    void FollowState(TComponent* = nullptr);
    void pcMainChanging(TComponent*, bool& allow);
    void btnIleriClick(TComponent*);
    void rgSelectionClick(TComponent*);
    void FileNameBtnClick(TComponent*);
    void WMDropFiles(const QStringList& files);
    void lblTemplateClick(TComponent*);
    void LoadXLS();

    // wizard_columns.cpp
    void SetUpFieldList();
    void LoadClassFieldTitles();
    const TReadSheet* Sheet() const;
    void MatchExcelFields(TComponent* = nullptr);
    void CheckColumnPage();
    QStringList UnusedColumns() const;  // that have a heading
    void grdAssignTEditing(TComponent*, int field, TGridCol* column, bool& allow);
    void colSelCustomDrawCell(int field, const TGridCol* column, TCellLook& look);
    void btnEsletirmeleriTemizleClick(TComponent*);
    void SelectFields(TComponent* sender);
    void btnSablonSaklaClick(TComponent*);
    void btnSablonYukleClick(TComponent*);
    void Apply(const TImportTemplate& kept);

    // wizard_preview.cpp
    void SetUpPreview();
    void PreparePreview();
    void AddPreviewColumns();
    void AddNewPreviewRow();
    void ShowRows(TComponent* = nullptr);
    QString Summary() const;
    void btnAddRowClick(TComponent*);
    void btnDelRowClick(TComponent*);
    void PasteFromClipboard(TComponent*);
    void grdPreviewTKeyDown(TComponent*, uint16_t& key, unsigned shift);
    void grdPreviewTEditing(TComponent*, int row, TGridCol*, bool& allow);
    // A corrected cell can change the number of failed rows, and with it the summary and whether
    // the import may start.
    void grdPreviewTEditValueChanged(TComponent*, int, TGridCol*) { FollowState(); }
    void CustomDrawCell(int row, const TGridCol* column, TCellLook& look);
    void RunImport();
    void ImportProgressDone(int index);

    // The order of the members counts here: formData is found by calling Create of ReturnType, and
    // table is built from ReturnType and events, so both must come first.
    const TImportRowClass ReturnType;
    const TImportEvents events;
    const QString ExJSonData;
    // True if the rows derive from TFormExcelData. It decides who imports, whether fast entry is
    // offered and whether the window stays on top.
    const bool formData;
    // Replaced as a whole by each workbook that is read; a failed read leaves it as it was.
    std::vector<TReadSheet> ExcelSheets;
    TImportColumns fields;
    std::vector<std::unique_ptr<TSettingsGridRow>> settings;  // one for each of the fields
    TObjectRows settingRows;
    TImportTable table{ReturnType, events};
    std::unique_ptr<TGridRows> previewRows;
    // While it is true the button is disabled, dropped files are ignored and the window refuses to
    // close.
    bool running = false;
    QElapsedTimer sincePainted;
};
