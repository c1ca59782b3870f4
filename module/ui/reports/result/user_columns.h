// Columns that a user adds to a report: keys are taken from cells of the finished book, his query looks data up by
// them, and its fields are written after the report's own columns. A set belongs to a report draft.
#pragma once
#include "platform/base/value_types.h"
#include <functional>
#include <memory>
class TRaporForm;

enum TRuleOperand : uint8_t { rEqual, rNotEqual, rLike };
enum TValuationType : uint8_t { vCellValue, vUpForward };  // the cell itself; carried down from a row above

struct TDefinedColumnsRule {
    int Column = 0;  // of the book; 0: no rule
    TRuleOperand Operand = rEqual;
    QString Value;
    bool CompareValue(const QString& input) const;
    bool operator==(const TDefinedColumnsRule&) const = default;
};
struct TResultField {
    int Id = -1;
    QString FieldName, Caption;
    QString Color = "000000";  // RRGGBB
    bool Bold = false, Italic = false;
    TNDSType NDSType = ndstNone;
    bool Rule = false;  // the two rules count
    TDefinedColumnsRule CaptionRule, DataRule;
    bool operator==(const TResultField&) const = default;
};
struct TUserDefinedKeyField {
    int Id = -1;
    int ColumnUsedQuery = -1;
    TValuationType ValuationType = vCellValue;
    TRuleOperand SearchOperand = rEqual;  // which rows begin a carried value, and where it stands in them
    QString SearchValue;
    int ReturnValueColumn = -1;
    bool operator==(const TUserDefinedKeyField&) const = default;
};

class TUserDefinedReportFieldsManager {
public:
    static constexpr int MostKeys = 10;
    std::vector<TUserDefinedKeyField> UserDefinedKeyFieldList;
    std::vector<TResultField> ResultFields;
    QString QueryText;
    std::function<void()> OnSaveItem, OnDeleteItem;  // the user finished the wizard; he threw the set away
    bool isEmpty() const { return QueryText.isEmpty() || ResultFields.empty() || UserDefinedKeyFieldList.empty(); }
    void ClearItems();

    QString Serialize(bool base64) const;
    // null for an empty text; raises for one that is no set
    static std::shared_ptr<TUserDefinedReportFieldsManager> Deserialize(const QString& text, bool base64);

    bool ShowWizard();
    QStringList QueryFields() const;  // raises when the query cannot be opened, or would write
    bool ValidateSql() const;
    void WriteResults(TRaporForm& form) const;  // its key rows are gone afterwards, however it ends
};

QString KeyColumnPrefix();  // before the names of the columns of TBLANAHTARSAHALAR: "XANAHTAR1"
