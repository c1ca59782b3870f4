// A row of a workbook on its way into a form, and the columns that such rows have (../import/README.md).
#pragma once
#include "platform/base/value_types.h"
#include "platform/ui/control.h"
#include <QVariant>

enum TImportDataStatus : uint8_t { dsInitial, dsFail, dsSuccess, dsImporting, dsImportSuccess, dsImportFail, dsIgnore };
enum TKorFieldPropertiesCalendarType : uint8_t { kfcdDate, kfcdDateTime };

struct TKorFieldProperties {   // one column
    QString Title{};           // empty: the name of the field
    int TitleDilKodu = 0;      // message of the title, in the place of a text; negative: a common one
    int TitleDilModul = 1;     // its catalogue
    bool Optional = false;     // it may stay without a column, and its cells empty
    bool Hidden = false;       // it is not offered
    QString RefControlName{};  // the control of the form that it fills
    TRef<TWinControl> Control{};
    QString MatchingName{};  // another heading under which a workbook may have it
    QString ControlPropName{};
    TKorFieldPropertiesCalendarType CalendarType = kfcdDate;
    TNDSType NDSType = ndstNone;
    int MaxLength = 0;           // of a text; 0: any
    bool InculededField = true;  // the user gave it a column, or enters it
};

struct TImportColumns;

class TBaseExcel {
public:
    virtual ~TBaseExcel() = default;
    TImportDataStatus Status() const { return status; }
    void SetDurum(TImportDataStatus now)
    {
        status = now;
        Ignore = now == dsIgnore;
    }
    void SetDurum(TImportDataStatus now, const QString& message)
    {
        SetDurum(now);
        StatusMessage = message;
    }
    bool CanImport() const { return status == dsInitial && !Ignore; }
    static int GetDurumMessage(TImportDataStatus of)  // number of the common text that names a state
    {
        constexpr int messages[] = {-4756, -188, -5289, -6033, -6032, -6040, -6181};
        return messages[of];
    }

    QString StatusMessage;
    int ListIndex = 0;  // names the row as long as its wizard is open
    bool Ignore = false;
    std::shared_ptr<const TImportColumns> Columns;  // those that the wizard offered (import/row_class.h)
    QVariantList Cells;                             // one for each of them; nothing: it was left empty
private:
    TImportDataStatus status = dsFail;  // until it was checked
};

using TImportRows = std::vector<TBaseExcel*>;
using TOnImportProgressDone = std::function<void(int index)>;  // the row at this place has another state
enum TDataImportPolicyFlag : uint8_t { fgOnlyNewRecord };
using TDataImportPolicyFlags = TSetOf<TDataImportPolicyFlag>;
