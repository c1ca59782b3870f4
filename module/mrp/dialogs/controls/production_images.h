// Pictures of the tool bars and menus of production screens. Those of disabled buttons are greyed where they are drawn.
#pragma once
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/picture.h"

class TuiDM : public TImageList {  // one for each kind of button
public:
    explicit TuiDM(TComponent* owner, const char* name = "") : TImageList(owner, name)
    {
        for (const TKorButtonType type : Kinds)
            AddMasked(IconOf(type));
    }
    static int IndexOf(TKorButtonType type) { return int(std::ranges::find(Kinds, type) - Kinds); }

private:
    static constexpr TKorButtonType Kinds[] = {
        kbtnShowReport, kbtnAddRow, kbtnDeleteRow, kbtnExportXls, kbtnProcess, kbtnRefresh, kbtnPrint, kbtnEdit};
};
