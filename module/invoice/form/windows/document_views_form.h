// The documents of each kind in lists that can be searched, sorted and acted upon; further lists of the installation's
// own.
#pragma once
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/item_frame.h"
#include "platform/base/timer.h"
#include "platform/ui/controls/tool_bar.h"

class TNLDVForm : public TFormChild {
public:
    explicit TNLDVForm(TComponent* owner);
    TfrmRehItem* Item(int page) const;  // made when its page is first shown; null before that

    Own<TPopupMenu> PopUpEkRehber{this, "PopUpEkRehber"};
    Own<TImageList> ImageList1{this, "ImageList1"};
    Own<TTimer> Timer1{this, "Timer1"};
    Ctl<TToolBar> ToolBar1{this, "ToolBar1"};
    Ctl<TToolButton> btnRefresh{ToolBar1, "btnRefresh", {.msg = -2384, .click = ON(btnRefreshClick)}};
    Ctl<TToolButton> btnEkrehber{ToolBar1, "btnEkrehber", {.msg = -5707}};
    Ctl<TToolButton> ToolButton3{ToolBar1, "ToolButton3", {.msg = -1451, .click = ON(ToolButton3Click)}};
    Ctl<TPageControl> PcSettings{this, "PcSettings", {.align = alClient}};
    Ctl<TTabSheet> TsMain{PcSettings, "TsMain"};
    Ctl<TPageControl> PcMain{TsMain, "PcMain", {.align = alClient}};
    Ctl<TTabSheet> TsSetting{PcSettings, "TsSetting"};
    Ctl<TCheckBox> chkKaydet{TsSetting, "chkKaydet", {.msg = -5704}};
    Ctl<TCheckBox> chkAutoRehfesh{TsSetting, "chkAutoRehfesh", {.msg = -5705, .click = ON(chkAutoRehfeshClick)}};
    Ctl<TKorEdit> neMin{TsSetting, "neMin", {.label = -5706, .chars = 6, .max = 5}};
    Ctl<TButton> btnKaydet{TsSetting, "btnKaydet", {.msg = -44, .click = ON(btnKaydetClick)}};
    Ctl<TStatusBar> stBar{this, "stBar"};
protected:
    void FormCreate(TComponent* sender) override;
    void DoClose(TCloseAction& action) override;
    void KeyDown(uint16_t& key, unsigned shift) override;
private:
    struct TPage {
        TTabSheet* sheet;
        std::shared_ptr<TRehberType> list;
        TfrmRehItem* item;
    };
    void ReadSettings();
    void UseRate();  // of the automatic refresh
    TKorvanRehberType StoredLists() const;
    TPage* AddPage(const std::shared_ptr<TRehberType>& list);  // null: this user may not see it
    void FillOwnLists();
    void Refresh(TPage& page);
    TPage* ActivePage();
    void btnRefreshClick(TComponent*);
    void ToolButton3Click(TComponent*) { PcSettings->SetActivePage(TsSetting); }
    void btnKaydetClick(TComponent*);
    void chkAutoRehfeshClick(TComponent*) { neMin->SetEnabled(chkAutoRehfesh->Checked()); }
    void PcMainChange(TComponent*);
    void Timer1Timer(TComponent*);
    void EkRehberClick(TComponent* sender);
    void ItemRefreshed(TComponent* sender);
    void ItemAction(const TAksiyonType& action, const QStringList& values);
    void OpenDocument(const TAksiyonType& action, const QStringList& values, bool isNew);
    void PrintDocument(const TAksiyonType& action, const QStringList& values);
    void ChangeDocument(const TAksiyonType& action, const QStringList& values);  // its number, its customer, or a copy
    TKorvanRehberType lists;  // also those that this user may not see: they are stored again
    std::vector<TPage> pages;
};
