// The window of a lookup: one tab a list, none when there is only one.
#pragma once
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/item_frame.h"

class TfrmRehber : public TBasisKorForm {
public:
    explicit TfrmRehber(const TKorvanRehberType& definition);  // raises when no list of it can be shown
    static TfrmRehber* RehberCreate(const QString& RehberXML);
    bool MultipleValue = false;  // of the chosen row, as in TRehberAnswer
    QStringList GeriyeDonus;     // empty until one is chosen
    Ctl<TPageControl> pcRehber{this, "pcRehber", {.align = alClient}};
    Ctl<TStatusBar> BilgiSB{this, "BilgiSB"};
protected:
    void DoShow() override;
    void DoHide() override;
private:
    void Chosen(const TRehberAnswer& answer);
    void pcRehberChange(TComponent*);
    void Refreshed(TComponent* item) { BilgiSB->SetPanel(0, static_cast<TfrmRehItem*>(item)->RowsText()); }
    std::vector<TfrmRehItem*> items;
};
