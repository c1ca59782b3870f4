/*
 * Builds the popup menu of a form's window and brings it up to date each time it opens. The
 * constructor adds fixed entries, the tools of the record, the tools registered through
 * AddFormTool and the library functions that can be found; States then sets what is visible,
 * enabled or checked. Entries that share a click handler carry a kind or a table index in Tag, and
 * the handler finds its target by it. A tool must be registered before a menu is constructed, or
 * that menu will lack it.
 */
#include "module/ui/framework/window_menu.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/navigator.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/tools/record_tools.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/clipboard.h"

static constexpr int ScriptTool = -2443;
static constexpr struct {
    int message;
    const char *library, *function;
} Tools[] = {{-2444, "MiretDB.DLL", "OpenDesigner"},  // the form's own design for this customer
    {ScriptTool, "Script", "OpenScriptDesigner"}, {-4425, "AkilliKod", "OpenRuntime"}};  // smart codes
using TToolCall = void(TBasisClass&, TForm&);

// Asked while the menu is being built, so a later change of these flags shows only in menus made
// afterwards.
static bool EditsScripts()
{
    const TSessionState& state = NeededSession().State();
    return state.KorvanScriptSystemActive && state.AdminKullanici;
}

static bool HasPrintList(TBasisKorForm& form)
{
    // The form is asked last, and only when the library is there and the date check passes.
    return HasSuiteLibrary("MiretDB.DLL") && CheckDateLockForDate({3, 6}, poView) && form.BasimListesi();
}

static void ShowPrintListOf(TBasisKorForm& form)
{
    if (const auto key = form.BasimListesi())
        ShowPrintList(key->DizaynTipi, key->DizaynKey);
}

static std::vector<TFormTool>& FormTools()
{
    // A local static is built at the first call, so AddFormTool can be used from static
    // initialisers of other files whatever their order.
    static std::vector<TFormTool> tools{{.message = -1968, .offered = HasPrintList, .run = ShowPrintListOf}};
    return tools;
}

// The constant result lets a call serve as the initialiser of a static variable. Tools are only
// appended, because menu items hold indexes into the list.
bool AddFormTool(const TFormTool& tool)
{
    FormTools().push_back(tool);
    return true;
}

TPencereMenu::TPencereMenu(TBasisKorForm& owner) : TPopupMenu(&owner), form(owner)
{
    SetName("PencereMenu");
    gezgin = Entry("GezginMenu", -9560, &TPencereMenu::GezginClick);
    ortakIslemTipi = Entry("OrtakIslemTipi", -7228, &TPencereMenu::OrtakIslemTipiClick);
    Entry("DovizRehberi", -9108, &TPencereMenu::DovizRehberiClick);
    Entry("EtiketMenu", -6133, &TPencereMenu::EtiketClick);
    for (int kind = nkLog; kind < nkCount; kind++) {  // the tools of the record, also where its navigator is hidden
        // Tag keeps the kind, which States and ToolClick cast back to TNavKind.
        TMenuItem* item = Add(TKorvanFormNavigator::HintOf(TNavKind(kind)), Method(this, &TPencereMenu::ToolClick));
        item->Tag = kind;
        tools.push_back(item);
    }
    for (const TFormTool& tool : FormTools()) {
        formTools.push_back(Add(GetModuleMessageText(tool.message), Method(this, &TPencereMenu::FormToolClick)));
        // The distance from the start of the vector is the index: the built-in print list gets 0,
        // the first tool added gets 1. An index stays good when the vector grows and moves its
        // elements, which a pointer would not.
        formTools.back()->Tag = &tool - FormTools().data();
    }
    baglanti = Entry("BaglantiMenu", -9561, &TPencereMenu::BaglantiClick);
    // Entries whose function cannot be found are never added, and States does not look at these
    // again.
    for (const auto& tool : Tools)
        if (GetModuleDLLProc<TToolCall>(tool.library, tool.function) && (tool.message != ScriptTool || EditsScripts()))
            Add(GetModuleMessageText(tool.message), Method(this, &TPencereMenu::LibraryClick))->Tag = &tool - Tools;
    duzen = Entry("DuzenMenu", -9562, &TPencereMenu::DuzenClick);
    OnPopup = Method(this, &TPencereMenu::States);
}

TMenuItem* TPencereMenu::Entry(const char* name, int message, void (TPencereMenu::*click)(TComponent*))
{
    TMenuItem* item = Add(GetModuleMessageText(message), Method(this, click));
    item->SetName(name);
    return item;
}

void TPencereMenu::States(TComponent*)
{
    form.SetActive(true);  // the tools work on the active window, and not every desktop makes it so at a right click
    const TKorvanFormNavigator* navigator = form.FormNavigator();
    TFormRecord& record = form.Record;
    // Without a navigator the entry still appears if GlobInQ allows it; GezginClick then calls
    // EnableDbNavigationMenu instead of switching visibility.
    gezgin->Visible = form.NeedsFormNavigator() && !form.Modal() && (navigator || record.GlobInQ());
    gezgin->Checked = navigator && navigator->Visible();
    // The shared type goes before the form's own. The caption is rebuilt from the message, so that
    // the part in brackets does not pile up from one opening to the next.
    const QString type = SharedOperationType().isEmpty() ? form.OrtakIslemTipi : SharedOperationType();
    ortakIslemTipi->Caption = GetModuleMessageText(-7228) + (type.isEmpty() ? QString() : " (" + type + ')');
    // Has to come before the buttons are asked for their state below.
    record.RefreshTools();
    for (TMenuItem* item : tools) {
        item->Visible = record.ButtonVisible(TNavKind(item->Tag));
        item->Enabled = record.ButtonEnabled(TNavKind(item->Tag));
    }
    for (TMenuItem* item : formTools)
        item->Visible = FormTools()[size_t(item->Tag)].offered(form);
    baglanti->Visible = TClipboard::AsText().startsWith("korvanapp://");
    duzen->Enabled = form.CanDoSaveFormLayout;
}

void TPencereMenu::GezginClick(TComponent*)
{
    if (TKorvanFormNavigator* navigator = form.FormNavigator())
        navigator->SetVisible(!navigator->Visible());
    else
        form.EnableDbNavigationMenu();
}

void TPencereMenu::ToolClick(TComponent* item) { form.Record.NavButtonClick(TNavKind(item->Tag)); }

void TPencereMenu::OrtakIslemTipiClick(TComponent*) { ShowSharedOperationTypePicker(); }

void TPencereMenu::DovizRehberiClick(TComponent*)
{
    // Taken before the picker opens, since the focus may be elsewhere once it closes. Without a
    // choice the field is left as it was.
    const TRef<TWinControl> field(form.ActiveControl());
    if (const auto row = ShowCurrencyPicker())
        FillField(field, row->Key());
}

void TPencereMenu::EtiketClick(TComponent*) { ShowTagEditor(form, nttMenu); }
void TPencereMenu::BaglantiClick(TComponent*) { OpenLinkText(TClipboard::AsText()); }
void TPencereMenu::DuzenClick(TComponent*) { form.ForgetLayout(); }

void TPencereMenu::FormToolClick(TComponent* item) { FormTools()[size_t(item->Tag)].run(form); }

void TPencereMenu::LibraryClick(TComponent* item)
{
    const auto& tool = Tools[item->Tag];
    // The function is looked up again at the click, and nothing happens when it is not found.
    if (const auto call = GetModuleDLLProc<TToolCall>(tool.library, tool.function))
        call(NeededSession(), form);
}

void TPencereMenu::BuildCustomMenu(const QStringList& items, const TNotifyEvent& click)
{
    // The old submenu goes first, so there is at most one, and an empty list simply removes it.
    RemoveCustomMenu();
    if (items.isEmpty())
        return;
    custom = Add(GetModuleMessageText(-16));
    // The right side of an assignment is evaluated first, so the size is read before Add: the
    // first item gets Tag 0, the third Tag 2.
    for (const QString& item : items)
        custom->Add(item, click)->Tag = intptr_t(custom->Items().size());
}

void TPencereMenu::RemoveCustomMenu()
{
    // The member is cleared before the item is freed, so custom does not point at a dead item and
    // a second call does nothing.
    if (custom)
        std::exchange(custom, nullptr)->Free();
}
