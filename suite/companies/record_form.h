// A list of records at the left, the chosen one at the right. Nobody leaves what he has typed without a question.
#pragma once
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"

class TYonetimFrm : public TFormChild {
public:
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override { return MayLeave() && TFormChild::CloseQuery(); }
    Ctl<TKorvanCxGrid> Liste{this, "Liste", {.at = {0, 0, 330, 0}, .align = alLeft}};
    Ctl<TSplitter> Ayrac{this, "Ayrac", {.align = alLeft}};
    Ctl<TScrollBox> SagPnl{this, "SagPnl", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TStatusBar> YapilanSB{this, "YapilanSB", {.align = alBottom}};  // what was done last
protected:
    TYonetimFrm(TComponent* owner, const char* name, const TFormDef& def);
    virtual int Count() const = 0;  // of the list
    virtual int KeyOf(int record) const = 0;
    virtual void ShowRecord(int record) = 0;  // -1: a new one
    virtual bool Changed() = 0;
    virtual void Save() = 0;  // raises when it is refused
    void Choose(int record);  // -1: a new one
    void ChooseKey(int key);
    bool MayLeave();
    void SaveClick(TComponent*);
    void CloseClick(TComponent*) { Close(); }
    bool DialogKey(uint16_t key, unsigned shift) override;
private:
    void ListFocused(TComponent*);
    void ListClicked(TComponent*, int record, TGridCol*) { GoTo(record); }  // also where the mark stands already
    void GoTo(int record);
    void Mark(int record);
    int chosen = -1, marked = -1;
    bool marking = false;
};
