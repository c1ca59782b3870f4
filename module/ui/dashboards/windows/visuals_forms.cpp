#include "module/ui/dashboards/windows/visuals_forms.h"

TfrmFormBazindaGorsel::TfrmFormBazindaGorsel(TFilterDic filters)
    : TKorForm(nullptr, "frmFormBazindaGorsel", {.tag = -6514, .width = 1100, .height = 660}),
      Engine(std::move(filters))
{
    Position = poScreenCenter;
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
    TKorForm::FormCreate(sender);
    if (browsers.empty())
        return;
    pgMain->SetActivePageIndex(0);
    pgMainChange(this);
}

void TfrmFormBazindaGorsel::pgMainChange(TComponent*)
{
    const int tab = Engine.SekmeList.at(size_t(pgMain->ActivePageIndex())).INCKEYNO;
    boards.try_emplace(tab, CurrentBrowser(), Engine, tab);
}

bool TfrmFormBazindaGorsel::Busy() const
{
    return std::ranges::any_of(boards, [](const auto& board) { return board.second.Busy(); });
}

bool TfrmFormBazindaGorsel::DialogKey(uint16_t key, unsigned shift)
{
    if (key != VK_ESCAPE)
        return TKorForm::DialogKey(key, shift);
    Close();
    return true;
}

void TfrmFormBazindaGorsel::BeforeDestruction()
{
    boards.clear();
    TKorForm::BeforeDestruction();
}

TFrmCustomGrafik::TFrmCustomGrafik(TDWEngine engine)
    : TKorForm(nullptr, "FrmCustomGrafik", {.tag = -6546, .width = 820, .height = 520}), Engine(std::move(engine))
{
    Position = poScreenCenter;
}

void TFrmCustomGrafik::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    board.emplace(*CustomBrowser, Engine, Engine.YerlesimList.front().Sekme);
}

bool TFrmCustomGrafik::DialogKey(uint16_t key, unsigned shift)
{
    if (key != VK_ESCAPE)
        return TKorForm::DialogKey(key, shift);
    Close();
    return true;
}

void TFrmCustomGrafik::BeforeDestruction()
{
    board.reset();
    TKorForm::BeforeDestruction();
}

void ShowFormVisuals(TFilterDic filters)
{
    TOwnedWindow(TForm::New<TfrmFormBazindaGorsel>(std::move(filters)))->ShowModal();
}

void ShowCustomChart(const TYerlesim& entry, const TFilterDic& filters)
{
    TOwnedWindow(TForm::New<TFrmCustomGrafik>(filters.empty() ? TDWEngine(entry) : TDWEngine(filters)))->ShowModal();
}
