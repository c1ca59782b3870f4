// A window with a list from which one row is chosen or several are ticked. Callers describe rows and columns, and read
// the chosen rows afterwards:
//     TKorGridBoxParams box{.Caption = "Kullanıcılar", .SQL = "SELECT KULLANICI_NO, KULLANICI_ISIM FROM KULLANP",
//     .Columns = {...}, .ReturnField = "KULLANICI_NO"}; if (ShowKorGridBox(box) && box.ReturnValue == 1) ...
//     box.ResultList ...
#pragma once
#include "module/ui/controls/table_picker.h"
#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/grid_rows.h"

enum TPropType : uint8_t { ptString, ptDate, ptInteger, ptDouble, ptLink };
enum TGridColumnFooterKind : uint8_t { fkNone, fkSum, fkMin, fkMax, fkCount, fkAvarage };

struct TGridColumn {
    QString Caption{};  // empty: the name of the field; "#n" names a message
    QString FieldName;
    TFieldType FieldType = ftString;
    int Width = 80;
    std::optional<TAlignment> Alignment{};  // none: numbers to the right, texts to the left
    bool Visible = true;
    TPropType PropertiesType = ptString;
    bool Edit = false;
    TNDSType NDSType = ndstNone;
    TGridColumnFooterKind FooterKind = fkNone;
    int GroupIndex = -1;
    TEvent<int, TCellLook&> DrawCell{};  // record
    std::optional<TCellLook> Styles{};   // of all its cells
    TEvent<int> CellClick{};             // record
};

struct TGridFilter {  // asked for before the rows are read
    QString FieldName, Caption;
    TNotifyEvent OnRehberCall{};  // a picker beside the field; it writes into the field itself
    QString FilterValue{};        // what the user typed
};

struct TKorGridBoxParams {
    TComponent* AOwner = nullptr;
    QString Caption{};
    QString SQL{};                          // where the rows come from; empty: ListSource
    std::vector<QStringList> ListSource{};  // one text a column
    std::vector<TGridColumn> Columns{};
    bool AutoCreateColumns = false;  // with SQL: one for each field
    std::vector<TGridFilter> Filters{};
    QString ReturnField{};
    bool ReturnRow = false;  // all columns come back, not only ReturnField

    bool SelectionField = false;  // rows are ticked
    bool SelectionFieldDefaultValueForAll = false;
    QStringList PreSelectedList{};  // values of ReturnField
    int MaxAllowedSelection = -1;
    bool NotCloseWithoutSelection = false;
    QString SelectableInfoFieldName{}, SelectableInfoTrueValue{};  // only rows with this value may be ticked

    int Width = 620, Height = 500;  // also as the user left them
    TBorderStyle FormBorderStyle = bsSizeable;
    bool ShowButtons = true, DblClkOk = true, FilterRow = false, GroupByBox = false, ColumnMoving = false,
         ApplyBestFit = true, ColumnAutoWidth = true;
    int SelectionFieldWidth = 0;        // of the column of the ticks; 0: as usual
    bool FilterSelectionField = false;  // the filter row also looks for ticked rows
    bool ShowModal = true;              // false: it stays open beside the others, and what is chosen comes with
    std::function<void(const TKorGridBoxParams&)> OnClosed{};  // this, as often as it is shown
    TEvent<> SentToExcel{};                                    // in place of the export to a spreadsheet
    bool CellAutoHeight = false;                               // long texts wrap, and the rows grow to show them
    int KorvanProgramNo = -1;                                  // -1: the session's

    int ReturnValue = 0;  // 1 confirmed, -1 left
    std::vector<TPickedRow> ResultList{};
};

// The new column or filter, for what else is to be said of it; the next one that is added moves it.
TGridColumn& AddGridBoxColumn(
    std::vector<TGridColumn>& columns, const QString& caption, TFieldType type, const QString& field, int width = 80);
TGridFilter& AddGridBoxFilter(
    std::vector<TGridFilter>& filters, const QString& field, const QString& caption, const TNotifyEvent& picker = {});

bool ShowKorGridBox(TKorGridBoxParams& params);           // false: it has no columns, or nothing to read
bool ExportKorGridBoxToExcel(TKorGridBoxParams& params);  // without showing it
