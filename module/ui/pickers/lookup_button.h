// The button beside a field whose lookup has a statement of its own, or several lists.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/pickers/picker_definition.h"

class TKorLookupEx : public TKorSpeedButton {
public:
    explicit TKorLookupEx(TComponent* owner, const char* name = "");
    // one more list, with a name of its own
    TRehberType& AddLookup(const QString& sql, std::vector<TKolonType> columns, const QString& returnColumn = {});
    void Click() override;  // shows the lists, writes into the field, then OnClick; nothing of it when none was chosen

    TKorvanRehberType LUpList;
    TRef<TWinControl> LUCustomEdit;
    TNotifyEvent OnBeforeLaunch;  // may still change the lists
    QString ResultStr;            // the chosen value; a whole row parted by ";" where no column comes back
};
