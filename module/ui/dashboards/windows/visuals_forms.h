// The windows that show widgets. Closing one cancels what its widgets are still reading.
#pragma once
#include "module/ui/dashboards/windows/widget_board.h"
#include "module/ui/dashboards/windows/visuals_window.h"
#include "platform/ui/controls/container.h"

class TfrmFormBazindaGorsel : public TVisualsWindow {  // the visuals of a form, four to a tab
public:
    explicit TfrmFormBazindaGorsel(TFilterDic filters);
    bool Busy() const;
    TKorWebBrowser& CurrentBrowser() const { return *browsers.at(size_t(pgMain->ActivePageIndex())); }
    Ctl<TPageControl> pgMain{this, "pgMain", {.align = alClient}};
protected:
    void FormCreate(TComponent* sender) override;
    void BeforeDestruction() override;
private:
    void pgMainChange(TComponent*);  // a tab is loaded when it is first shown
    TDWEngine Engine;
    std::vector<TKorWebBrowser*> browsers;
    std::map<int, TWidgetBoard> boards;
};

class TFrmCustomGrafik : public TVisualsWindow {  // one widget, to try it out
public:
    explicit TFrmCustomGrafik(TDWEngine engine);
    bool Busy() const { return board->Busy(); }
    Ctl<TKorWebBrowser> CustomBrowser{this, "CustomBrowser", {.align = alClient}};
protected:
    void FormCreate(TComponent* sender) override;
    void BeforeDestruction() override;
private:
    TDWEngine Engine;
    std::optional<TWidgetBoard> board;
};

// Both are modal.
void ShowFormVisuals(TFilterDic filters);
void ShowCustomChart(const TYerlesim& entry, const TFilterDic& filters = {});
