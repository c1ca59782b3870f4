/*
 * Fills the four menus with items once and lets them act on the form in use, which is looked up
 * afresh for each click. An item's Tag tells its handler what is meant: a record button, an
 * arrangement or a row of the table of functions. Opening the tools or the record menu first runs
 * States, which brings visibility and enabling up to date. A click on a record button or a
 * function then shows the form and runs within its Event.
 */
#include "module/ui/framework/module_menus.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/key_help.h"
#include "module/ui/framework/navigator.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/tools/record_tools.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/grid/string_grid.h"
#include "platform/ui/screen.h"

enum TArrangement : uint8_t { taRows, taColumns, taCascade };

// An empty click suits items that only open a further menu. The name matters beyond looks: States
// tells the quick view from the other functions by it.
static TMenuItem* Menu(
    TMenuItems& menu, const char* name, int message, const TNotifyEvent& click = {}, const QString& key = {})
{
    TMenuItem* item = menu.Add(GetModuleMessageText(message), click, key);
    item->SetName(name);
    return item;
}

// The four menus are const members, so they are made in the initialiser list, in the order of
// their declaration, which is also the order in which they are added to the main menu. The body
// adds the items in the order in which they appear.
TModulMenuleri::TModulMenuleri(TBasGFrmDM& owner, TMainMenu& menu)
    : TComponent(&owner), Araclar(Menu(menu, "mnAracla", -264)), Veritabani(Menu(menu, "Veritabani_Mi", -349)),
      Pencere(Menu(menu, "Pencere_Mi", -271)), Yardim(Menu(menu, "Yardim_Mi", -8))
{
    SetName("ModulMenuleri");
    AddFunctions();
    Araclar->Add("-");
    // Runs to nkCount, so a kind added at the end of the enumeration gets its entry here without a
    // change to this loop.
    for (int kind = nkLog; kind < nkCount; kind++)
        NavEntry(*Araclar, TNavKind(kind));
    Araclar->Add("-");
    Menu(*Araclar, "mnCalismaTarihi", -9771, Method(this, &TModulMenuleri::CalismaTarihiClick), "Ctrl+T");
    Menu(*Araclar, "mnOrtakIslemTipi", -7228, Method(this, &TModulMenuleri::OrtakIslemTipiClick), "Ctrl+R");
    baglanti = Menu(*Araclar, "mnBaglanti", -9561, Method(this, &TModulMenuleri::BaglantiClick));

    // Relies on the order of TNavKind: the lines fall before nkInsert and before nkPost, which
    // sets moving, changing and saving apart.
    for (int kind = nkFirst; kind <= nkCancel; kind++) {
        if (kind == nkInsert || kind == nkPost)
            Veritabani->Add("-");
        NavEntry(*Veritabani, TNavKind(kind));
    }

    Menu(*Pencere, "YatayDose_Mi", -273, Method(this, &TModulMenuleri::DoseClick))->Tag = taRows;
    Menu(*Pencere, "DikeyDose_Mi", -275, Method(this, &TModulMenuleri::DoseClick))->Tag = taColumns;
    Menu(*Pencere, "Basamakla_Mi", -277, Method(this, &TModulMenuleri::DoseClick))->Tag = taCascade;
    Menu(*Yardim, "mnYardim", 33750, Method(this, &TModulMenuleri::YardimClick), "F1");
    Menu(*Yardim, "mnTuslar", -20006, Method(this, &TModulMenuleri::TuslarClick));
    Menu(*Yardim, "mnHakkinda", -20007, Method(this, &TModulMenuleri::HakkindaClick));
    // The items of the other two menus do not depend on the form in use, so only these two are
    // renewed when they open.
    for (TMenuItem* one : {Araclar, Veritabani})
        one->OnPopup = Method(this, &TModulMenuleri::States);
}

// Each entry is also kept in "records", where States finds it again; its Tag is what NavClick
// passes on. The caption is the hint of the navigator's button, so both read the same.
void TModulMenuleri::NavEntry(TMenuItem& menu, TNavKind kind)
{
    records.push_back(menu.Add(TKorvanFormNavigator::HintOf(kind), Method(this, &TModulMenuleri::NavClick)));
    records.back()->Tag = kind;
}

// The first visible form of the module in the screen's list; foreign forms are passed over. Null
// when none is visible, so every caller has to check.
static TBasisKorForm* FormInUse()
{
    for (TForm* form : Screen().Forms())
        if (auto* own = dynamic_cast<TBasisKorForm*>(form); own && own->Visible())
            return own;
    return nullptr;
}

// What works on the form in use. Tools of the suite's other libraries are offered where these are installed.
static constexpr struct {
    const char* name;
    int caption;
    const char* library;  // null: the module's own
    // Called by FunctionClick within the Event of the form, after the form was shown.
    void (*run)(TBasisKorForm& form);
} Functions[] = {{"mnHizliBakis", -852, nullptr, [](TBasisKorForm& form) { form.Key(VK_DOWN, ssCtrl); }},
    {"mnPrepGraphForClipBoard", -2494, "Grafik",
        [](TBasisKorForm& form) {
            // The active control is asked for only after SelectGridComponent has succeeded. If
            // that fails, or the active control is no string grid, the notice is shown instead.
            if (auto* grid = SelectGridComponent(form) ? dynamic_cast<TStringGrid*>(form.ActiveControl()) : nullptr)
                LoadChartFunction(*grid);
            else
                ShowMessageDialog(Msg(-20008, "This form has no list."), mkNotice);
        }},
    {"mnSCodeRunTime", -4425, "AkilliKod", [](TBasisKorForm& form) { OpenSmartCode(form); }}};

// Called before the first line is added to the tools, so the functions stand at the top of that
// menu.
void TModulMenuleri::AddFunctions()
{
    TMenuItem* menu = Menu(*Araclar, "mnBasGFonk", -1722);
    NavEntry(*menu, nkLastValue);
    for (const auto& function : Functions)
        if (!function.library || HasSuiteLibrary(function.library)) {
            functions.push_back(
                Menu(*menu, function.name, function.caption, Method(this, &TModulMenuleri::FunctionClick)));
            // The Tag is the row in the table, not the place in "functions", because rows can be
            // left out. With "AkilliKod" installed and "Grafik" not, the two items carry the Tags
            // 0 and 2.
            functions.back()->Tag = &function - Functions;
        }
}

void TModulMenuleri::FunctionClick(TComponent* item)
{
    if (TBasisKorForm* form = FormInUse()) {
        form->Show();
        form->Event([&] { Functions[item->Tag].run(*form); });
    }
}

void TModulMenuleri::YardimClick(TComponent*) { ShowHelpForActiveForm(); }
void TModulMenuleri::TuslarClick(TComponent*) { ShowKeyHelp(); }

void TModulMenuleri::HakkindaClick(TComponent*)
{
    ShowMessageDialog(Msg(-20009, "Korvan invoices").arg(FormatVersion()), mkNotice);
}

void TModulMenuleri::States(TComponent*)
{
    TBasisKorForm* form = FormInUse();
    // The record renews its states first, since the loop below reads them through ButtonVisible
    // and ButtonEnabled.
    if (form)
        form->Event([&] { form->Record.RefreshTools(); });
    for (TMenuItem* item : records) {
        const auto kind = TNavKind(item->Tag);
        // Kinds before nkLog stay in the menu and are only greyed; from nkLog on they disappear
        // when the record does not show them. Without a form nkPost is visible but disabled, while
        // nkLock is hidden.
        item->Visible = kind < nkLog || (form && form->Record.ButtonVisible(kind));
        item->Enabled = form && form->Record.ButtonEnabled(kind);
    }
    // Null also when there is no form or its active control is of another type; the quick view is
    // then disabled.
    const auto* field = form ? dynamic_cast<TDBKEdit*>(form->ActiveControl()) : nullptr;
    for (TMenuItem* item : functions)  // only some fields have a quick view
        item->Enabled = item->Name() == "mnHizliBakis" ? field && !field->QTables.isEmpty() : form != nullptr;
    // Judged when the menu opens. BaglantiClick reads the clipboard again, so it opens what is
    // there at the click.
    baglanti->Visible = TClipboard::AsText().startsWith("korvanapp://");
}

// Ends in the same NavButtonClick as the button of the navigator, so both ways behave alike.
void TModulMenuleri::NavClick(TComponent* item)
{
    TBasisKorForm* form = FormInUse();
    if (!form)
        return;
    form->Show();  // binds its dataset
    form->Event([&] { form->Record.NavButtonClick(TNavKind(item->Tag)); });
}

void TModulMenuleri::CalismaTarihiClick(TComponent*) { ShowIntegrationDate(); }
void TModulMenuleri::OrtakIslemTipiClick(TComponent*) { ShowSharedOperationTypePicker(); }
void TModulMenuleri::BaglantiClick(TComponent*) { OpenLinkText(TClipboard::AsText()); }

// Side by side, up to three in a row and then in a square; or one behind the other, so that every title can be read.
void TModulMenuleri::DoseClick(TComponent* item)
{
    // Height left free above each form for its title, and also the step from one form to the next
    // in the cascade.
    constexpr int title = 32;
    std::vector<TBasisKorForm*> forms;
    for (TForm* form : Screen().Forms())
        if (auto* own = dynamic_cast<TBasisKorForm*>(form);
            own && own->Visible() && !own->Modal() && own->WindowState() != wsMinimized)
            forms.push_back(own);
    // Sorted by handle, since the order of the screen's list may change with use; arranging twice
    // leaves each form in its place.
    std::ranges::sort(forms, {}, [](TBasisKorForm* form) { return form->Handle(); });
    const int count = int(forms.size()), width = Screen().Width(), height = Screen().Height();
    // Five forms: the root of 5 is 2.24, so three along, and (5 + 2) / 3 = 2 across. The maximum
    // with 1 keeps the division valid when there is no form.
    const int along = count <= 3 ? std::max(count, 1) : int(std::ceil(std::sqrt(count))),
              across = (count + along - 1) / along;
    for (int i = 0; i < count; i++) {
        // The cascade starts again at the corner after eight forms: the eighth is shifted by 7 *
        // 32 = 224, the ninth by 0.
        TBounds place{title * (i % 8), title * (i % 8), width * 3 / 4, height * 3 / 4};
        if (item->Tag != taCascade) {
            const bool rows = item->Tag == taRows;
            // For taRows "along" counts downwards, for taColumns to the right. Five forms on 1920
            // x 1080 as rows get 960 x 360 each, and the last one (i = 4) lies at 4 / 3 * 960 =
            // 960 and 4 % 3 * 360 = 360.
            const int w = width / (rows ? across : along), h = height / (rows ? along : across);
            place = {(rows ? i / along : i % along) * w, (rows ? i % along : i / along) * h, w, h};
        }
        // A maximised form goes back to its normal state before it gets its bounds.
        forms[size_t(i)]->SetWindowState(wsNormal);
        forms[size_t(i)]->SetBounds(place.x, place.y + title, place.w, place.h - title);
        // Shown in turn, so that each form covers the one before it and leaves that one's title
        // free.
        if (item->Tag == taCascade)
            forms[size_t(i)]->Show();
    }
}
