// What the user set on the wizard's second page, kept under a name for the next workbook of the kind.
#pragma once
#include <QString>
#include <optional>
#include <vector>

enum TImportSource : uint8_t { isExcel, isFastEntry };

struct TSettingsGridRow {
    QString ColumnName;         // the title of the field, "(*)" included
    QString ExcelColumnName{};  // empty: none
    bool Selected = false;      // of fast entry: the field is entered ...
    QString DefValue{};         // ... and new rows begin with this
};

struct TImportTemplate {
    QString Name;
    TImportSource Source = isExcel;
    bool HasHeader = false;
    QString Sheet{};
    int InCorrectRecordsPolicy = 0;
    bool OnlyNewRecords = false;
    std::vector<TSettingsGridRow> SettingsGridRows{};
    QString ClassName{};

    QString Serialize() const;
    static std::optional<TImportTemplate> DeSerialize(const QString& json);
    void Save() const;
    static std::optional<TImportTemplate> Read(int key);
};
