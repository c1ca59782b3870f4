/*
 * Holds the helpers that the conversion screens have in common, built on naming: a field's label
 * and picker are found in its owner by the field's name and a suffix, so no form has to pass them
 * in. Other functions keep and restore drafts through a report library that may be absent, or show
 * a document to the user before it is saved. The carrier dialog always works on a document; the
 * overload for a whole run wraps its data in a temporary one. Nothing is kept here between calls.
 */
#include "module/orders/screens/conversion/run_fields.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/series_number.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/programs.h"
#include "module/ui/reports/book/draft_print.h"
#include "module/ui/reports/prequery/saved_fields.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/list.h"
#include <QScopeGuard>

namespace run_fields {
const TPickerDef Customers{"CASABIT",
    {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}, {"CARI_IL", "#32256"}, {"CARI_ILCE", "#32257"},
        {"CARI_TEL", "#32258"}},
    "#1804"};
const TPickerDef Orders{"SIPREHBER",
    {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
    "#1047"};
const TPickerDef Projects{"PROJE", {{"PROJE_KODU", "#447"}, {"PROJE_ACIKLAMA", "#448"}}, "#224", "TUR='M'"};
const TPickerDef Salespersons{"CARIPLASIYER", {{"PLASIYER_KODU", "#518"}, {"PLASIYER_ACIKLAMA", "#2763"}}, "#2980"};

// The lookup goes by name alone and the cast is unchecked, so a component named like a part must
// really be a control. For "edtX" and "_L" it looks for "edtX_L".
static TControl* PartOf(const TWinControl& field, const char* suffix)
{
    return static_cast<TControl*>(field.Owner()->FindComponent(field.Name() + suffix));
}

TRehberBtn* PickerOf(const TWinControl& field) { return static_cast<TRehberBtn*>(PartOf(field, "Btn")); }

void Enable(TWinControl& field, bool on)
{
    field.SetEnabled(on);
    EnableLabelOf(field);
    if (TRehberBtn* picker = PickerOf(field))
        picker->SetEnabled(on);
}

// Parts that the field lacks are skipped, so a field without a picker or label can be passed too.
void Show(TWinControl& field, bool on)
{
    for (TControl* part : {static_cast<TControl*>(&field), PartOf(field, "_L"), PartOf(field, "Btn")})
        if (part)
            part->SetVisible(on);
}

// The field must have a picker. The text in more is appended to the condition as it stands, so it
// has to begin with its own " and ".
void OfferOrders(const TWinControl& field, TAltFat kind, const QString& more)
{
    PickerOf(field)->LURestriction = {
        "FTIRSIP=$1 and SUBE_KODU=$2" + more, {QChar(AltFatKod[kind]), QString::number(NeededSession().Branch())}};
}

void PadNumber(TKorEdit& field)
{
    // A blank field stays blank instead of becoming a number made of zeros.
    if (const QString typed = field.Text().trimmed(); !typed.isEmpty())
        field.SetText(NewNumber(typed));
}

void LinkLabel(TWinControl& field, int module, int program, const QString& control)
{
    auto* label = dynamic_cast<TKorLabel*>(PartOf(field, "_L"));
    if (!label)
        return;
    // The link holds a pointer to the field rather than its present text, so the field must live
    // as long as the label can be clicked.
    label->KorFormLink() = {
        .ModulNo = module, .ProgramNo = program, .Controls = {{.CtrlName = control, .RefCtrlName = &field}}};
    label->SetKorFormLinkEnabled(HasProgram(module, program));
}

void FillChoices(TComboBox& box, std::initializer_list<int> messages, int chosen)
{
    box.SetStyle(csDropDownList);
    box.Items.Clear();
    for (const int message : messages)
        box.Items.Add(InvoiceText(message));
    box.SetItemIndex(chosen);
}

// Looks only at direct children of each group; fields inside a nested panel are found only if that
// panel is passed as a group itself.
TControls ValueControls(const TControls& groups, const TControls& except)
{
    TControls controls;
    for (const TWinControl* group : groups)
        for (TControl* child : group->Controls()) {
            TWinControl* control = child->AsWindow();
            const bool holdsValue = control && (control->IsField() || dynamic_cast<TCheckBox*>(control));
            if (holdsValue && !std::ranges::count(except, control))
                controls.push_back(control);
        }
    return controls;
}

// Without the library function nothing is saved and nothing is reported; LoadFields then returns
// false.
void SaveFields(const QString& formId, const TControls& fields)
{
    if (const auto save = GetModuleDLLProc<TOnSorguAlanSakla>(ReportExtensionLibrary, "OnSorguAlanSakla"))
        save(NeededSession(), formId, fields);
}

bool LoadFields(const QString& formId, const TControls& fields)
{
    const auto load = GetModuleDLLProc<TOnSorguAlanOku>(ReportExtensionLibrary, "OnSorguAlanOku");
    return load && load(NeededSession(), formId, fields);
}

// The flag print goes in as the first state of the box and comes out changed only if the user
// confirms.
bool ConfirmInEntryForm(TComponent& owner, TGnlFat& document, bool& print)
{
    TGnlFatFrm* entry = TGnlFatFrm::TopluFormOlustur(&owner, document);
    const auto free = qScopeGuard([&] { entry->Free(); });
    entry->Toplamlar->Basim->SetChecked(print);
    if (entry->ShowModal() != mrOk)
        return false;
    // Read before the guard frees the form on return.
    print = entry->Toplamlar->Basim->Checked();
    return true;
}

bool MayAskCarrier() { return HasScreen(TDocScreen::CarrierDetails); }

void AskCarrier(TComponent& owner, TGnlFat& document)
{
    // The window works on the document itself, so a copy is needed to undo what was typed when it
    // is not confirmed.
    const TEIrsEkBilgiler before = document.EIrsEkBilgiler;
    if (!OpenScreen(TDocScreen::CarrierDetails, {.owner = &owner, .document = document}))
        document.EIrsEkBilgiler = before;
}

// If the user cancels, the other overload restores the sample's data, so the carrier is copied
// back unchanged.
void AskCarrier(TComponent& owner, TEIrsEkBilgiler& carrier)
{
    TGnlFat sample(nullptr, GetFatParam(afSIrs), afSIrs, true, nullptr);
    sample.Ust.EBelgeKont = 1;
    sample.EIrsEkBilgiler = carrier;
    AskCarrier(owner, sample);
    carrier = sample.EIrsEkBilgiler;
}
}
