// Printing, labels and mail from the menus of the entry form.
#include "module/core/diagnostics/profiler.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/rules/print/labels.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/reports/rules/print/document_fields.h"
#include "platform/base/errors.h"

std::optional<TBasimKey> TGnlFatFrm::BasimListesi()
{
    return GnlFat ? std::optional(TBasimKey{DesignModuleOf(*GnlFat), PrintKeyOf(*GnlFat)}) : std::nullopt;
}

namespace {
// What goes out is a copy: the stored document, or the one being typed with its totals as they are now. On the empty
// form after a save it is what was saved.
std::unique_ptr<TGnlFat> DocumentToSend(TMenuContext& d)
{
    if (const TLastSaved* last = d.LastSaved())
        return LoadForPrinting(last->Kind, {last->Number, last->Customer});
    // Paper and mail would differ from what the user sees.
    if (d.saved && d.form.HasUnsavedChanges())
        RaiseWarning(Msg(9781, "The document has unsaved changes. Save it first."));
    if (d.saved)
        return LoadForPrinting(d.kind, {d.header.FatIrs_No, d.header.Cari.Kod});
    auto copy = std::make_unique<TGnlFat>(nullptr, d.prm, d.kind, true, nullptr);
    copy->Assign(d.document);
    copy->FSurum = d.document.FSurum;     // as far as the document is
    if (copy->FGnlKalemler.KalemAdedi())  // else they are read for the print, with their totals
        copy->ToplamOlustur();
    return copy;
}

void BetweenPrintEvents(TMenuContext& d, const std::function<void(TGnlFat&)>& work)
{
    const auto document = DocumentToSend(d);
    RunProfiled("TGnlFatFrm.Basim.ToplamOlustur");
    try {
        d.form.FOnBeforePrint(&d.form);
        work(*document);
    } catch (...) {
        d.form.FOnAfterPrint(&d.form);
        throw;
    }
    d.form.FOnAfterPrint(&d.form);
}

void BasmYap1Click(TMenuContext& d)
{
    BetweenPrintEvents(d, [&](TGnlFat& document) {
        if (d.LastSaved() && d.form.Locks->RefusesPrinted(document))
            RaiseWarning(Msg(3151, "A printed document cannot be changed."));
        BelgeYazdir(document, {}, -1, -1);
    });
    RunProfiled("TGnlFatFrm.Basim.BasimYap");
}

void EPostaGnder1Click(TMenuContext& d)
{
    if ((d.LastSaved() ? d.LastSaved()->Kind : d.kind) != afLokalDepo)
        BetweenPrintEvents(d, SendDocumentOnRequest);
}

template <TLabelOf kind> void PrintLabelOfLine(TMenuContext& d)
{
    if (const int line = d.document.FGnlKalemler.KalemIndex(d.line); line >= 0)
        PrintLineLabels(d.document, line, kind);
}

void Basm1Click(TMenuContext& d)
{
    const int line = d.document.FGnlKalemler.KalemIndex(d.line);
    if (line >= 0 && !PrintLineLabels(d.document, line, TLabelOf::Depot))
        ShowMessageDialog(Msg(2548, "The label was not printed."), mkWarning);
}

template <TLabelOf kind> void PrintAllLabels(TMenuContext& d) { PrintLineLabels(d.document, -1, kind); }

static const TSpecialParam labelsOfLines{
    "FATURA", "DEPOETIKETBASIM", 44207, "The menu of the lines prints labels for the warehouse."};

const TFormCommands depotLabel{TMenuOf::LineList,
    {{.name = "Basm1",
        .text = "&Basim",
        .shown = WHEN(d.line && d.line->IncKeyNo && labelsOfLines.IsOn()),
        .action = Basm1Click}}};

const TFormActions printActions{{"BasmYap1", BasmYap1Click}, {"EPostaGnder1", EPostaGnder1Click},
    {"ekliBasm1", PrintLabelOfLine<TLabelOf::Line>}, {"SeriEtiketiBasm1", PrintLabelOfLine<TLabelOf::Serials>},
    {"opluBasm1", PrintAllLabels<TLabelOf::Line>}, {"opluSeriEtiketiBasm1", PrintAllLabels<TLabelOf::Serials>}};
}
