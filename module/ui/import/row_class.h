// What a row of an import looks like. A row class tells once which of its members are columns:
//
//     struct TSeriExcelData : TFormExcelData { QString SeriNo; double Miktar = 0; };
//     IMPORT_FIELDS(TSeriExcelData, IMPORT_FIELD(SeriNo, .TitleDilKodu = 1003, .TitleDilModul = 4),
//         IMPORT_FIELD(Miktar, .Title = "Miktar", .Optional = true, .NDSType = ndstMiktar))
#pragma once
#include "module/ui/framework/control_values.h"
#include "module/ui/framework/import_row.h"
#include "platform/ui/grid/grid_rows.h"
#include <QJsonObject>

enum TImportKind : uint8_t { ikText, ikInteger, ikFloat, ikDate, ikTime };  // a time is the fraction of a day

struct TImportField {
    QString Name;
    TImportKind Kind = ikText;
    void (*Set)(TBaseExcel& row, const QVariant& value) = nullptr;  // null: the value stands in the row's cells alone
    TKorFieldProperties Properties{};
    QJsonObject Extra{};  // of a column that the caller adds to those of the class: its element of "Controls"

    QString DisplayTitle() const;  // with "(*)" where it is required
};

struct TImportColumns : std::vector<TImportField> {};

struct TImportRowClass {
    QString Name;  // templates are kept under it
    std::function<std::unique_ptr<TBaseExcel>()> Create;
    std::vector<TImportField> Fields;
};

class TFormExcelData : public TBaseExcel {  // the form that opened the wizard imports it
public:
    std::vector<TControlValue> ControlValues() const;  // the filled cells that name a control, as one would type them
    QString JsonData() const;                          // the same as a link carries them
};

QVariant ImportCell(const TBaseExcel& row, const QString& field);  // nothing: empty, or not offered
QJsonObject ExJSon(const TBaseExcel& row);  // the extra columns as they were described, with "RefControlValue"
QString ImportCellText(const QVariant& value, const TImportField& field);  // as one would type it

template <class V> constexpr TImportKind ImportKindOf()
{
    constexpr TGridColKind kind = GridKindOf<V>();
    return kind == gcInteger ? ikInteger : kind == gcFloat ? ikFloat : kind == gcDate ? ikDate : ikText;
}
#define IMPORT_FIELD(member, ...) \
    TImportField \
    { \
        #member, ImportKindOf<decltype(Row::member)>(), \
            [](TBaseExcel& row, const QVariant& value) { SetGridValue(static_cast<Row&>(row).member, value); }, \
        { \
            __VA_ARGS__ \
        } \
    }
#define IMPORT_FIELDS(RowClass, ...) \
    inline TImportRowClass ImportClassOf(const RowClass*) \
    { \
        using Row = RowClass; \
        return {#RowClass, [] { return std::make_unique<Row>(); }, {__VA_ARGS__}}; \
    }
template <class Row> TImportRowClass ImportClass() { return ImportClassOf(static_cast<const Row*>(nullptr)); }
