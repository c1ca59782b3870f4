// The configurator of the production library: opened and shown again for a line, whose product may get another code.
#include "module/conditions/variants/configuration.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/lines/line_list.h"
#include "module/mrp/dialogs/configuration/code_change_form.h"
#include "platform/system/suite_libraries.h"

// Connects the menu of the entry form with the product configurator in the library Uretim.
// CallKonfigAc looks up KonfigAc by name at each call and passes the header and line to it, to
// configure the line in the editor or to view a stored one. Changing a stored line's code takes
// another path: ChangeConfiguredCode opens a window, and its answer comes back later to
// TakeProduct, which writes the product into the line through form.Edit.
static int CallKonfigAc(TGnlFatFrm& form, const TGnlKalem& line, bool viewOnly)
{
    // The compiler cannot compare this signature with the library's function, so both have to
    // change together. viewOnly arrives as mode: 0 configures, 1 views.
    const auto open = GetModuleDLLProc<int(TBasisClass&, int lineKey, const QString& number, int order, int kind,
        const QString& customer, TComponent* form, const QString& stock, int mode, const QString& variant)>(
        "Uretim", "KonfigAc");
    if (!open)
        RaiseWarning("KonfigAc Methodu  bulunamadı");
    const TUstBilgiler& header = form.GnlFat->Ust;
    return open(NeededSession(), line.IncKeyNo, header.FatIrs_No, line.Sira, form.AltFat, header.Cari.Kod, &form,
        line.STra_KOD, viewOnly, line.Yapkod);
}

static const TSpecialParam deliveredStaysOpen{
    "KONFIG", "TESLIMATKONTROLYAPMA", 43814, "Lines that were delivered can still be configured."};

// For the line in the editor.
static void OpenConfigurator(TGnlFatFrm& form)
{
    const TEditedRow row{*form.KalemQ};
    // FIRMA_DOVTUT is read here as what was delivered of the line. A new row has no delivery yet
    // and is not tested.
    if (!row.IsNew() && row.Number("FIRMA_DOVTUT") > 0 && !deliveredStaysOpen.IsOn())
        RaiseWarning(GetModuleMessageText(form.AltFat == afSSip ? -4906 : form.AltFat == afSatTeklif ? -4914 : -4922));
    // Works on a copy, so the record of the editor stays as it is; stock and variant come from
    // what the field and the row show now.
    TGnlKalem line = form.FGnlKalem;
    line.STra_KOD = TextOf(form.Kod);
    line.Yapkod = row.Text("YAPKOD");
    // A new line has no place yet and gets the one after the last: 8 after 7, or 1 in an empty
    // document.
    if (const TGnlKalem* last = form.GnlFat->FGnlKalemler.SonKalem(); row.IsNew())
        line.Sira = last ? last->Sira + 1 : 1;
    form.Configuration = CallKonfigAc(form, line, false);
    FocusAndSelect(form.Kod, false);
}

// The document may have changed since the window was opened.
static void TakeProduct(TGnlFatFrm& form, int lineKey, const TConfiguredProduct& product)
{
    const TKalemListesi& lines = form.GnlFat->FGnlKalemler.KlmList();
    // Searched by key, as a pointer or place kept from the opening of the window could mean
    // another line by now.
    const auto found = std::ranges::find(lines, lineKey, [](const TGnlKalemPtr& line) { return line->IncKeyNo; });
    if (found == lines.end())
        return form.Report(Msg(39500, "The line is no longer in the document."));
    form.Edit->Change([&] {
        TGnlKalem& line = **found;
        if (line.STra_KOD == "KONFIG") {  // the product stood in the extra text
            line.Ekalanneden = QChar();
            line.Ekalan.clear();
            line.MALADI = product.StokAdi;
        }
        line.STra_KOD = product.StokKodu;
        line.Yapkod = product.YapKod;
        return true;
    });
    form.BringToFront();
    FocusAndSelect(form.Kod, false);
}

// The window stays open beside the document.
static void ChangeConfiguredCode(TGnlFatFrm& form, const TGnlKalem& line)
{
    // The key is copied because the line may be gone when the answer comes. The form is held by
    // reference, so the window must not outlive it.
    const int key = line.IncKeyNo;
    TForm::New<TKonfigKodDegistirFrm>(
        &form, form.AltFat, key, [&form, key](const TConfiguredProduct& product) { TakeProduct(form, key, product); });
}

// Kinds without configuration pass at once; the others depend on FitsConfiguration. The third
// argument is not used.
bool TGnlFatFrm::LoadConfiguredItem(TAltFat kind, const QString& stock, const QString&, int lineKey)
{
    return !BelgedeKonfigurasyonVarmi(kind) || FitsConfiguration(kind, lineKey, stock);
}

// The first and last action dereference d.line and need a selected line; the second works on the
// editor.
static const TFormActions configuratorActions{
    {"KonfigurasyonKoduDegistir", [](TMenuContext& d) { ChangeConfiguredCode(d.form, *d.line); }},
    {"mnUrunKonfiguratoru", [](TMenuContext& d) { OpenConfigurator(d.form); }},
    {"KonfigurasyonIzleme", [](TMenuContext& d) { CallKonfigAc(d.form, *d.line, true); }}};
