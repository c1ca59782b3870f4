// Finds a setting by its caption on forms with many pages: a form that has a panel "pnlParamSearch" gets the search in
// it once it is shown.
#pragma once
#include "module/ui/controls/picker.h"
#include "platform/base/timer.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/list.h"

class TSmartComboBox : public TComboBox {  // offers the items that hold every typed word
public:
    explicit TSmartComboBox(TComponent* owner, const char* name = "");
    void SetStoredItems(const QStringList& all);
    bool PopupKey(uint16_t key, unsigned shift) override;  // Enter takes the marked item, else the first
    TNotifyEvent OnFind;
protected:
    void Change() override;
private:
    QStringList stored;
};

class TfrmParamSearchFrame : public TFrame {
public:
    TfrmParamSearchFrame(TForm& form, TWinControl& panel);
    // shows its page, moves the focus there and marks the caption until the next search; false: no such caption
    bool FindControl(const QString& caption);
    Ctl<TLabel> SearchCombo_L{this, "SearchCombo_L", {.at = {12, 7, 96, 18}}};
    Ctl<TSmartComboBox> SearchCombo{this, "SearchCombo", {.at = {110, 4, 300, 24}}};
    Ctl<TKorSpeedButton> btnParamSearch{this, "btnParamSearch", {.at = {411, 4, 26, 24}, .click = ON(SearchComboFind)}};
    Own<TTimer> Timer1{this, "Timer1"};
private:
    void Collect(TWinControl& box);
    void SearchComboFind(TComponent*) { FindControl(SearchCombo->Text()); }
    void Timer1Timer(TComponent*);
    struct TParamControlInfo {
        QString caption;
        TRef<TControl> control;
    };
    std::vector<TParamControlInfo> controls;
    TRef<TControl> blinking;
    int ticks = 0;
};
void AddParamSearchPanel(TForm& form);
