// The third page: the rows as they will go in, their correction, and the run.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/import/sheet_columns.h"
#include "module/ui/import/wizard.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/grid/left_out.h"
#include "platform/ui/screen.h"
#include <QScopeGuard>

static bool IsRefused(const TBaseExcel& row) { return row.Status() == dsFail || row.Status() == dsImportFail; }

namespace {
// Every cell is a text, so that one that is no value can be shown and typed over.
class TPreviewRows : public TGridRows {
public:
    explicit TPreviewRows(TImportTable& shown) : table(shown) {}
    int Count() const override { return table.Count(); }
    QVariant Get(int rec, const TGridCol& col) const override
    {
        const TBaseExcel& row = *table[rec].object;
        switch (col.Tag) {
        case TfrmKorExcelImport::colPlace: return table[rec].place ? QString::number(table[rec].place) : QString();
        case TfrmKorExcelImport::colStatus: return row.StatusMessage;
        case TfrmKorExcelImport::colRefused: return QString(IsRefused(row) ? "E" : "H");
        }
        const TImportField& field = table.Columns()[size_t(FieldOf(col))];
        const QVariant& value = row.Cells[FieldOf(col)];
        if (value.typeId() == QMetaType::Double && field.Properties.NDSType != ndstNone)
            return FormatAmount(value.toDouble());
        return ImportCellText(value, field);
    }
    void Set(int rec, const TGridCol& col, const QVariant& value) override
    {
        table.Edit(rec, FieldOf(col), value.toString());
    }
    bool Delete(int) override { return false; }
    static int FieldOf(const TGridCol& col) { return int(col.Tag) - TfrmKorExcelImport::FirstField; }
private:
    TImportTable& table;
};

constexpr TColor RGBToColor(int red, int green, int blue) { return TColor(blue << 16 | green << 8 | red); }
struct TCellColours {
    TColor background, text;
};
constexpr TCellColours Failed{RGBToColor(255, 213, 214), RGBToColor(254, 101, 101)},
    Succeeded{RGBToColor(212, 241, 195), RGBToColor(73, 139, 33)},
    Importing{RGBToColor(255, 255, 200), RGBToColor(254, 101, 101)},
    Ignored{RGBToColor(240, 199, 94), RGBToColor(0, 0, 0)};

std::optional<TCellColours> ColoursOf(TImportDataStatus status, bool formData)
{
    if (!formData)
        return status == dsInitial || status == dsSuccess ? Succeeded : Failed;
    switch (status) {
    case dsInitial: return {};
    case dsFail:
    case dsImportFail: return Failed;
    case dsImporting: return Importing;
    case dsIgnore: return Ignored;
    default: return Succeeded;
    }
}
}

void TfrmKorExcelImport::SetUpPreview()
{
    previewRows = std::make_unique<TPreviewRows>(table);
    grdPreview->View().SetRows(previewRows.get());
    grdPreview->Adjustable = false;
    grdPreview->OnKeyDown = Method(this, &TfrmKorExcelImport::grdPreviewTKeyDown);
    grdPreview->OnEditing = Method(this, &TfrmKorExcelImport::grdPreviewTEditing);
    grdPreview->OnEdited = Method(this, &TfrmKorExcelImport::grdPreviewTEditValueChanged);
    grdPreview->OnCellLook = Method(this, &TfrmKorExcelImport::CustomDrawCell);
    ProgressBar->SetVisible(formData);
    btnAddRow->SetKorButtonType(kbtnAddRow);
    btnDelRow->SetKorButtonType(kbtnDeleteRow);
    KorBitButton1->SetKorButtonType(kbtnPaste);
}

void TfrmKorExcelImport::PreparePreview()
{
    const bool workbook = Source() == isExcel;
    if (workbook)
        CheckColumnPage();
    const TBusyCursor busy;
    for (size_t i = 0; i < fields.size(); i++)
        fields[i].Properties.InculededField =
            workbook ? !settings[i]->ExcelColumnName.isEmpty() : settings[i]->Selected;
    grdPreview->View().ClearCols();
    table.Begin(fields);
    grdPreview->View().Refresh();
    AddPreviewColumns();
    if (workbook) {
        const QStringList names = ColumnNames(*Sheet(), chkHeadingRow->Checked());
        std::vector<int> sources;
        for (const auto& row : settings)
            sources.push_back(int(names.indexOf(row->ExcelColumnName)));
        table.Load(*Sheet(), chkHeadingRow->Checked(), sources);
        if (events.OnExcelBeforePrintPreviewEvent)
            events.OnExcelBeforePrintPreviewEvent(table.Objects());
    } else
        AddNewPreviewRow();
    chkOnlyRefused->ShowState(cbUnchecked);
    ProgressBar->SetPosition(0);
    ShowPage(tsPreview);
    ShowRows();
    for (int i = FirstField; i < grdPreview->View().ColCount() && grdPreview->View().RowCount() > 1; i++)
        grdPreview->BestFit(&grdPreview->View().Cols(i));
    FocusLater(grdPreview);
}

void TfrmKorExcelImport::AddPreviewColumns()
{
    TGridView& view = grdPreview->View();
    const auto add = [&](TGridCol column) {
        column.CanSort = column.CanMove = false;
        column.Tag = view.ColCount();
        view.AddCol(std::move(column));
    };
    add({.Caption = Msg(-9571, "Row"), .Width = 56, .Visible = Source() == isExcel});
    add({.Caption = Msg(-5195, "State"), .Width = 300});
    add({.Caption = Msg(-188, "Error"), .Visible = false});
    for (const TImportField& field : fields)
        add({.Field = field.Name,
            .Caption = field.DisplayTitle(),
            .Width = 100,
            .Visible = field.Properties.InculededField,
            .Editable = true});
}

void TfrmKorExcelImport::ShowRows(TComponent*)
{
    TGridView& view = grdPreview->View();
    if (!view.ColCount())
        return;
    view.SetFilter(view.Cols(colRefused), chkOnlyRefused->Checked() ? "E" : "");
    grdPreview->ScrollVertically(grdPreview->Vertical().first);  // fewer rows may end above the first that was seen
    FollowState();
}

QString TfrmKorExcelImport::Summary() const
{
    const int refused = table.CountOf(dsFail) + table.CountOf(dsImportFail);
    const int imported = table.CountOf(dsImportSuccess), leftOut = table.CountOf(dsIgnore);
    QString text = Msg(30014, "%1 rows, %2 of them wrong.").arg(table.Count()).arg(refused);
    if (imported || leftOut)
        text += ' ' + Msg(30015, "%1 were imported, %2 left out.").arg(imported).arg(leftOut);
    if (const QStringList unused = UnusedColumns(); !unused.isEmpty())
        text += ' ' + Msg(30019, "Columns that no field takes: %1").arg(unused.join(", "));
    return text;
}

// --- rows and cells

void TfrmKorExcelImport::AddNewPreviewRow()
{
    QStringList defaults;
    for (const auto& row : settings)
        defaults += row->DefValue;
    table.AddDefaults(defaults);
}

void TfrmKorExcelImport::btnAddRowClick(TComponent*)
{
    constexpr int mostAtOnce = 50;
    const int count = ShowInputBox({.caption = Msg(-6318, "Rows to add"), .type = iInteger, .initial = 1}).toInt();
    if (count <= 0)
        return;
    for (int i = 0; i < std::min(count, mostAtOnce); i++)
        AddNewPreviewRow();
    chkOnlyRefused->ShowState(cbUnchecked);
    ShowRows();
    grdPreview->FocusGridRow(table.Count() - 1);
}

void TfrmKorExcelImport::btnDelRowClick(TComponent*)
{
    grdPreview->EndEdit(false);
    if (const int row = grdPreview->FocusedRecord(); row >= 0)
        table.Delete(row);
    ShowRows();
}

void TfrmKorExcelImport::PasteFromClipboard(TComponent*)
{
    grdPreview->EndEdit(true);
    const auto rows = TClipboard::Rows();
    const auto columns = std::ranges::count_if(
        fields, [](const TImportField& field) { return field.Properties.InculededField; });
    TLeftOut leftOut;
    for (size_t row = 0; row < rows.size(); row++)
        for (const QString& cell : rows[row].mid(columns))
            if (!cell.isEmpty())
                leftOut.Cell(row, {}, cell);
    table.Paste(rows);
    ShowRows();
    if (!leftOut.Empty())
        ShowMessageDialog(leftOut.Text(true), mkNotice);
}

void TfrmKorExcelImport::grdPreviewTKeyDown(TComponent* sender, uint16_t& key, unsigned shift)
{
    if (key != 'V' || shift != ssCtrl)
        return;
    key = 0;
    PasteFromClipboard(sender);
}

// A row that went in would go in again once it was changed.
void TfrmKorExcelImport::grdPreviewTEditing(TComponent*, int row, TGridCol*, bool& allow)
{
    allow = table[row].object->Status() != dsImportSuccess;
}

void TfrmKorExcelImport::RehberValueYaz(const QString& chosen)
{
    const TGridCol* column = grdPreview->FocusedCol();
    if (!column || !grdPreview->Editing())
        return TKorForm::RehberValueYaz(chosen);
    grdPreview->EndEdit(false);
    const int field = TPreviewRows::FieldOf(*column);
    if (!ReadImportCell(chosen, fields[size_t(field)]))
        RaiseWarning(Msg(-9502, "This value is not valid: %1").arg(chosen));
    table.Edit(grdPreview->FocusedRecord(), field, chosen);
    ShowRows();
}

void TfrmKorExcelImport::CustomDrawCell(int row, const TGridCol* column, TCellLook& look)
{
    std::optional<TCellColours> colours;
    if (column->Tag == colStatus)
        colours = ColoursOf(table[row].object->Status(), formData);
    else if (column->Tag >= FirstField) {
        const int field = TPreviewRows::FieldOf(*column);
        if (const TImportKind kind = table.Columns()[size_t(field)].Kind; kind == ikInteger || kind == ikFloat)
            look.alignment = taRightJustify;
        if (table[row].failed.contains(field))
            colours = Failed;
    }
    if (!colours)
        return;
    look.background = colours->background;
    look.color = colours->text;
    look.selected = false;  // the colour tells more than the mark of the row
}

// --- the run

void TfrmKorExcelImport::RunImport()
{
    TBasisKorForm* owner = OwnerForm();
    if (!owner || !events.OnImportPrgress)
        return;
    table.ResetImportStatus();
    const TBusyCursor busy;
    running = true;
    for (TControl* closed : std::initializer_list<TControl*>{pcMain, btnIleri})
        closed->SetEnabled(false);
    owner->SetImportDataFlag(true);
    const auto ended = qScopeGuard([&] {
        owner->SetImportDataFlag(false);
        running = false;
        pcMain->SetEnabled(true);
        chkOnlyRefused->ShowState(table.CountOf(dsImportFail) ? cbChecked : cbUnchecked);
        ShowRows();
        btnIleri->SetEnabled(table.CountOf(dsImportSuccess) < table.Count());  // the reason may be mended elsewhere
        FocusLater(grdPreview);
    });
    sincePainted.start();
    const TImportRows rows = table.Objects();
    const TOnImportProgressDone done = [this](int index) { ImportProgressDone(index); };
    const auto flags = chkOnlyNewRecord->Checked() ? TDataImportPolicyFlags{fgOnlyNewRecord} : TDataImportPolicyFlags();
    owner->Event([&] {
        owner->BeforeDataImportProgress(rows, done, flags);
        events.OnImportPrgress(rows, done);
    });
}

void TfrmKorExcelImport::ImportProgressDone(int index)
{
    TBaseExcel& row = *table[index].object;
    const TImportDataStatus status = row.Status();
    // the owner may tell more than the state
    if (row.StatusMessage.isEmpty()
        || row.StatusMessage == GetModuleMessageText(TBaseExcel::GetDurumMessage(dsInitial)))
        row.StatusMessage = GetModuleMessageText(TBaseExcel::GetDurumMessage(status));
    if (status == dsImportSuccess || status == dsIgnore)
        ProgressBar->SetPosition(int((index + 1LL) * 100 / table.Count()));
    if (!sincePainted.hasExpired(100))  // painting each row would take longer than importing it
        return;
    grdPreview->View().Refresh();
    grdPreview->ScrollVertically(index);
    Application().ProcessMessages();
    sincePainted.start();
}
