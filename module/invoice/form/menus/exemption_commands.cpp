// The code of a document stands in the detail of each of its lines.
#include "module/invoice/form/menus/exemption_commands.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/dialogs/details/short_questions.h"
#include "module/invoice/dialogs/export/special_code_dialog.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/framework/modal.h"

// Puts an exemption code on a whole document or on a single line. PickExemptionCode asks for the
// code, and 0 means that none was chosen. SetExemption writes it to all lines and brings the
// totals up to date, while SetLineExemption fills a separate field, KALEMISTISNA, of the current
// line. Both set fgKalemDetay in the flags of the document, and both take a code back by writing
// 0.
constexpr int NoExemption = 351, NoRateCheck = 555;

int PickExemptionCode(TComponent* owner, const TGnlFat& document)
{
    // This export type has a dialog of its own, and its code returns without the check for
    // exporters below.
    if (document.Ust.Exporttype == ftIhrKayit) {
        const auto dialog = NewDialog<TfrmEfatOzelKod>(owner, &document);
        return dialog->ShowModal() == mrOk ? dialog->EfatOzelKod : 0;
    }
    const auto row = ShowTablePicker({.table = "EFATOZELKODEKR",
        .columns = {{"KOD", "Kod"}, {"ACIKLAMA", "Açıklama"}, {"TIPACK", "Tip"}},
        .restriction = {"TIP<>4", {}},
        .caption = "E-Devlet Özel/İstisna Tip Rehberi"});
    const int code = row ? row->Key().toInt() : 0;
    const bool exporters = code >= 701 && code <= 704;  // who owe no taxes of what they buy
    // With code 702 a document that has VAT or OTV gets the warning unless it is IhracKayitli;
    // with both taxes at 0 it doesn't.
    if (exporters && (document.Ust.KDV != 0 || document.Ust.OTV != 0) && !IsIhracKayitli(document))
        RaiseWarning("Hata Kod:" + Msg(31979, "A code of sales to exporters (%1) is chosen").arg(code));
    return code;
}

// Some codes take the VAT out of the totals.
static void SetExemption(TMenuContext& d, int code, const QString& reason = {})
{
    // Asked before the lines change, because the new code may end the state. Taking a code back
    // can turn true into false, and the totals need recalculating then just as in the other
    // direction.
    const bool counted = d.document.Totals.DiplomatikFat() || d.header.YatirimTesvik;
    d.ChangeLines([&](TGnlKalem& line) {
        line.KalemDetay.ExemptionCode = code;
        // Written along with the code, so a code set without a reason clears the one left from
        // before.
        line.KalemDetay.ExemptionReason = reason;
    });
    d.document.Flagler += fgKalemDetay;
    d.form.ExemptionChosen = true;
    if (counted || d.document.Totals.DiplomatikFat())
        d.form.Toplamlar->Recalculate();
    d.form.Toplamlar->ShowLabels();
    if (code != NoRateCheck)
        ShowMessageDialog("İşlem Tamamlandı.", mkNotice);
}

static void AssignExemption(TMenuContext& d)
{
    // Leaving the picker changes nothing; a code is removed only by the command that sets 0.
    if (const int code = PickExemptionCode(&d.form, d.document))
        SetExemption(d, code);
}

static void ExplainRate(TMenuContext& d)
{
    // The first line can speak for all, since SetExemption gives each the same reason. There must
    // be a line, which the menu ensures through LineCount.
    const QString before = d.document.FGnlKalemler.IlkKalem()->KalemDetay.ExemptionReason;
    const auto dialog = NewDialog<TfrmDescription>(&d.form);
    dialog->Description = before;
    dialog->DescriptionRequired = true;
    // An unchanged text writes nothing, not even the code.
    if (dialog->ShowModal() == mrOk && dialog->Description != before)
        SetExemption(d, NoRateCheck, dialog->Description);
}

// A code that says "no exemption" can be taken back where no line is free of VAT any more.
static bool TakesExemption(TMenuContext& d)
{
    // This way out comes first, so it is open even where the tests below, such as that for a
    // settled document, would refuse.
    if (d.kind == afSFat && GetLineExemptionCode(d.document, -1) == NoExemption && !IstisnaGerekli(d.document))
        return true;
    return IsEArsivDocument(d.document) && !d.EInvoiced() && !d.Settled() && d.HasChangeRight()
        && !(IsWithheld(d) && d.header.Fat_AltM[2] < 0);
}

QString LineExemptionCaption(TMenuContext& d)
{
    // With code 301 the caption ends in "-301"; with 0 nothing is added.
    const int code = d.line->KalemDetay.KALEMISTISNA;
    return Msg(5429, "Assign exemption code") + (code ? '-' + QString::number(code) : QString());
}

static void SetLineExemption(TMenuContext& d, int code)
{
    // Only the line in hand is changed, and the document's own code in ExemptionCode stays as it
    // is.
    d.Change([&] {
        d.line->KalemDetay.KALEMISTISNA = code;
        d.document.Flagler += fgKalemDetay;
        return true;
    });
}

void AssignLineExemption(TMenuContext& d)
{
    if (const int code = PickExemptionCode(&d.form, d.document))
        SetLineExemption(d, code);
}

void ClearLineExemption(TMenuContext& d) { SetLineExemption(d, 0); }

// clang-format off
static const TFormCommands exemptionCommands{TMenuOf::Totals, {
    {.name = "EfaturazelstisnaTipleri1", .text = "E-Devlet Özel Matrah/İstisna Tipleri",
        .shown = WHEN(d.LineCount() && d.TotalsOpen() && TakesExemption(d))},
    {.name = "stisnaTipAtama1", .text = "Özel Matrah/İstisna Tip Atama", .parent = "EfaturazelstisnaTipleri1",
        .action = AssignExemption},
    {.name = "stisnaOlmayanMuafiyetSebebi1", .text = "İstisna Olmayan Muafiyet Sebebi",
        .parent = "EfaturazelstisnaTipleri1", .action = [](TMenuContext& d) { SetExemption(d, NoExemption); }},
    {.name = "istisnaKDVOranKontrol", .text = "KDV Oran Kontrolüne Tabi Olmayan Satış / Açıklama",
        .parent = "EfaturazelstisnaTipleri1", .shown = WHEN(!IsWithheld(d) || d.header.Fat_AltM[2] >= 0),
        .action = ExplainRate},
    {.name = "stisnaTipptal1", .text = "Özel Matrah/İstisna Tip İptali", .parent = "EfaturazelstisnaTipleri1",
        .action = [](TMenuContext& d) { SetExemption(d, 0); }},
}, 20};
// clang-format on
