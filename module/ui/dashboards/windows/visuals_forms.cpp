/*
 * Shows widgets in modal windows, either a form's visuals on tabs or a single one on trial. The
 * constructors prepare the engine, and boards are attached to the browsers only once FormCreate
 * runs. Both windows drop their boards before the base class is taken down.
 */
#include "module/ui/dashboards/windows/visuals_forms.h"

TfrmFormBazindaGorsel::TfrmFormBazindaGorsel(TFilterDic filters)
    : TVisualsWindow("frmFormBazindaGorsel", {.tag = -6514, .width = 1100, .height = 660}), Engine(std::move(filters))
{
    pgMain->OnChange = Method(this, &TfrmFormBazindaGorsel::pgMainChange);
    for (const TSekme& tab : Engine.SekmeList) {
        auto* page = new TTabSheet(this);
        SetupControl(page, pgMain, {}, nullptr);
        page->SetCaption(tab.BASLIK);
        browsers.push_back(new TKorWebBrowser(this));
        SetupControl(browsers.back(), page, {.align = alClient}, nullptr);
    }
}

void TfrmFormBazindaGorsel::FormCreate(TComponent* sender)
{
    TVisualsWindow::FormCreate(sender);
    // Without tabs there is no active page to load.
    if (browsers.empty())
        return;
    pgMain->SetActivePageIndex(0);
    // Called directly so that the first tab loads even if setting the index raises no change
    // event.
    pgMainChange(this);
}

void TfrmFormBazindaGorsel::pgMainChange(TComponent*)
{
    const int tab = Engine.SekmeList.at(size_t(pgMain->ActivePageIndex())).INCKEYNO;
    // Does nothing for a tab that already has a board, so returning to it does not load it again.
    boards.try_emplace(tab, CurrentBrowser(), Engine, tab);
}

bool TfrmFormBazindaGorsel::Busy() const
{
    return std::ranges::any_of(boards, [](const auto& board) { return board.second.Busy(); });
}

void TfrmFormBazindaGorsel::BeforeDestruction()
{
    boards.clear();
    TVisualsWindow::BeforeDestruction();
}

TFrmCustomGrafik::TFrmCustomGrafik(TDWEngine engine)
    : TVisualsWindow("FrmCustomGrafik", {.tag = -6546, .width = 820, .height = 520}), Engine(std::move(engine))
{}

void TFrmCustomGrafik::FormCreate(TComponent* sender)
{
    TVisualsWindow::FormCreate(sender);
    board.emplace(*CustomBrowser, Engine, Engine.YerlesimList.front().Sekme);
}

void TFrmCustomGrafik::BeforeDestruction()
{
    board.reset();
    TVisualsWindow::BeforeDestruction();
}

void ShowFormVisuals(TFilterDic filters)
{
    TOwnedWindow(TForm::New<TfrmFormBazindaGorsel>(std::move(filters)))->ShowModal();
}

void ShowCustomChart(const TYerlesim& entry, const TFilterDic& filters)
{
    // Given filters decide the content; the entry is used only when there are none.
    TOwnedWindow(TForm::New<TFrmCustomGrafik>(filters.empty() ? TDWEngine(entry) : TDWEngine(filters)))->ShowModal();
}
