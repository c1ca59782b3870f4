// A row of a workbook on its way into a form, and the columns that such rows have.
#pragma once
#include "platform/base/value_types.h"
#include "platform/ui/control.h"

enum TImportDataStatus : uint8_t { dsInitial, dsFail, dsSuccess, dsImporting, dsImportSuccess, dsImportFail, dsIgnore };

struct TKorFieldProperties {   // one column
    QString Title{};           // empty: the name of the field
    bool Optional = false;     // it may stay without a column, and its cells empty
    bool Hidden = false;       // it is not offered
    QString RefControlName{};  // the control of the form that it fills
    TRef<TWinControl> Control{};
    QString MatchingName{};  // another heading under which a workbook may have it
    QString ControlPropName{};
    TNDSType NDSType = ndstNone;
};

class TBaseExcel {
public:
    virtual ~TBaseExcel() = default;
    TImportDataStatus Status() const { return status; }
    void SetDurum(TImportDataStatus now)
    {
        status = now;
        Ignore = now == dsIgnore;
    }
    bool CanImport() const { return status == dsInitial && !Ignore; }
    static int GetDurumMessage(TImportDataStatus of)  // number of the common text that names a state
    {
        constexpr int messages[] = {-4756, -188, -5289, -6033, -6032, -6040, -6181};
        return messages[of];
    }

    QString StatusMessage;
    int ListIndex = 0;
    bool Ignore = false;
private:
    TImportDataStatus status = dsFail;  // until it was checked
};

using TImportRows = std::vector<TBaseExcel*>;
using TImportProgress = std::function<void(const TBaseExcel& done)>;
