/*
 * Runs a change to the document as one step that either stays or is undone. Change first gets the
 * lines into memory, copies document and form state into a TBefore, runs the work, and then hands
 * the copy to Keep or TakeBack. Both redraw the list through ShowLines and, if the line query is
 * active, refill the editor through ShowEditor. The open flag marks the time in which the work
 * itself runs, and a nested Change sees it and takes no copy of its own.
 */
#include "module/invoice/form/document_edit.h"
#include "module/conditions/general_discounts.h"
#include "module/conditions/group_conditions.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/vat_in_price.h"
#include "module/invoice/posting/save/typed_document.h"
#include "module/ui/framework/message_numbers.h"

struct TDocumentEdit::TBefore {
    explicit TBefore(const TGnlFatFrm& f) : form(f)
    {
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
            lines.emplace_back(line.get(), *line);
        for (const TGnlKalemPtr& copy : document.FGnlKalemler.YedKlmList())
            copies.push_back(std::make_unique<TGnlKalem>(*copy));
        // The row is copied only while it is being edited or inserted. Otherwise it stays empty,
        // and TakeBack then has nothing typed to put back.
        for (int i = 0; f.KalemQ->State() >= dsEdit && i < f.KalemQ->FieldCount(); i++)
            row.push_back(f.KalemQ->Fields(i).Value());
    }

    // Must stay the first member, with document next: the initialisers below read from both, and
    // members are initialised in the order of their declaration.
    const TGnlFatFrm& form;
    const TGnlFat& document = *form.GnlFat;
    const TUstBilgiler header = document.Ust;
    const TGnlFatEk notes = document.Ek;
    const TGnlFatHalEk expenses = document.FatHalEkBilgiler;
    const TEIrsEkBilgiler carrier = document.EIrsEkBilgiler;
    const TFlagler flags = document.Flagler;
    const QSet<int> deleted = document.FGnlKalemler.SilinenSatirlar;
    std::vector<std::pair<const TGnlKalem*, TGnlKalem>> lines;  // where each stood, and what it held
    TKalemListesi copies;

    const bool corrected = form.FDegistirildi, added = form.YeniKalemEklendi;
    const TDiscountBases discountsFor = form.DiscountsFor;
    const QMap<QString, QString> warnings = form.Balance->Warnings;
    // Afterwards this is only compared and never followed, since the work may delete the line. The
    // place to return to is therefore kept as an index in active.
    const TGnlKalem* const shown = form.FAktifKalem;
    const int active = document.FGnlKalemler.KalemIndex(shown);
    const bool offered = form.Offered;
    const TGnlKalem typed = form.FGnlKalem;
    std::vector<QVariant> row;  // of the editor
};

void TDocumentEdit::LoadLines()
{
    // The count below is tested only after the loader has finished, so lines it has brought are
    // not fetched a second time.
    form.Loader->WaitFor();
    if (!IsStored(*GnlFat) || form.KalemSayisi())
        return;
    form.KalemListesi->ClearAllLines();
    GnlFat->KalemleriGetir(false);
    LinesCame();
}

void TDocumentEdit::LinesCame()
{
    TakeVatOutOfPrices(*GnlFat);
    ForgetSharesOfTyped(*GnlFat);
    form.DiscountsFor = DiscountBasesOf(*GnlFat);
    form.Kosullar->NoteTurnover();
    form.FGrpIskYansitildi = GnlFat->Onaylandimi() || HasGroupTerms(*GnlFat);
}

bool TDocumentEdit::Change(const std::function<bool()>& work)
{
    // An inner change that returns false undoes nothing itself. The outer work has to return false
    // too if everything is to go back.
    if (open)
        return work();
    LoadLines();
    // Taken after LoadLines: a copy made earlier would hold no lines, and TakeBack would then
    // empty the list of a stored document.
    TBefore before(form);
    bool done = false;
    try {
        open = true;
        done = work();
        open = false;
        if (done)
            FitAllContents(*GnlFat, before.lines);
        if (done && form.LinesAreStored() && form.KalemSayisi())
            RewriteTypedDocument(*GnlFat);
    } catch (...) {
        // If the work threw, the flag is still up. Left so, the next Change would run as a nested
        // one, without a copy to return to.
        open = false;
        TakeBack(before);
        HataForm->Kontrol();
        throw;
    }
    done ? Keep(before) : TakeBack(before);
    return done;
}

void TDocumentEdit::Keep(const TBefore& before)
{
    form.MarkCorrected();
    // Can only fall here, once the last group terms are gone; LinesCame is what raises it.
    form.FGrpIskYansitildi = form.FGrpIskYansitildi && HasGroupTerms(*GnlFat);
    ShowLines();
    const QString number = GnlFat->Ust.FatIrs_No;
    if (form.KalemQ->Active()) {
        form.KalemQ->Cancel();
        if (form.LinesAreStored())
            form.OpenLineQuery();  // the rows were written past it
        const TGnlKalem* const shown = form.FAktifKalem;
        ShowEditor(GnlFat->FGnlKalemler.KalemIndex(shown));
        // ShowEditor may have reset Offered, so it is restored if the editor still has the same
        // line as before.
        form.Offered = form.Offered || (before.offered && shown == before.shown);
    }
    if (number != before.header.FatIrs_No)
        form.TellNewNumber(before.header.FatIrs_No);
}

void TDocumentEdit::TakeBack(TBefore& before)
{
    GnlFat->Ust = before.header;
    GnlFat->Ek = before.notes;
    GnlFat->FatHalEkBilgiler = before.expenses;
    GnlFat->EIrsEkBilgiler = before.carrier;
    GnlFat->Flagler = before.flags;
    form.FDegistirildi = before.corrected;
    form.YeniKalemEklendi = before.added;
    form.DiscountsFor = before.discountsFor;
    form.Balance->Warnings = before.warnings;

    // Lines that are still there keep their addresses.
    TGnlKalemler& lines = GnlFat->FGnlKalemler;
    // Suppose A and B stood here, and the work deleted B and added C. A gets its old values in
    // place, B is made anew at another address, and C stays in this map and is destroyed on
    // return.
    std::map<const TGnlKalem*, TGnlKalemPtr> left;
    for (TGnlKalemPtr& line : std::exchange(lines.KlmList(), {}))
        left[line.get()] = std::move(line);
    QHash<const TGnlKalem*, const TGnlKalem*> places;
    for (const auto& [place, values] : before.lines) {
        TGnlKalemPtr line = left[place] ? std::move(left[place]) : std::make_unique<TGnlKalem>();
        *line = values;
        places[place] = line.get();
        lines.KlmList().push_back(std::move(line));
    }
    // The copies still point to the old addresses, so B's copy is led to the new B. One whose line
    // was not in the list gets null.
    for (const TGnlKalemPtr& copy : before.copies)
        copy->GercekKalem = places.value(copy->GercekKalem);
    lines.YedKlmList() = std::move(before.copies);
    lines.SilinenSatirlar = before.deleted;

    ShowLines();
    if (!form.KalemQ->Active())
        return;
    ShowEditor(before.active);
    form.Offered = before.offered;
    if (before.typed.STra_KOD.isEmpty() || before.row.empty())
        return;
    form.FGnlKalem = before.typed;
    // What was typed goes in after ShowEditor, on top of the line that it has loaded.
    for (int i = 0; i < int(before.row.size()); i++)
        form.KalemQ->Fields(i).Set(before.row[size_t(i)]);
    Put(form.Isim, before.typed.MALADI);
    form.KalemOkumalari(true);
    form.PriceFields->ShowAmount();
}

void TDocumentEdit::ShowLines()
{
    if (form.IsBulkDocument())
        return;
    TStrGrid& list = *form.KalemListesi;
    const int row = list.Row();
    list.ClearAllLines();
    while (list.DataRowCount() < form.KalemSayisi())
        list.AddNewLine();
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
        form.KalemiGrideYaz(line.get(), false, form.LineRowText(*line), false);
    // The cursor keeps its row if that still exists: from row 7, with a RowCount of 6, it goes to
    // row 5.
    list.MoveTo(1, std::min(row, list.RowCount() - 1));
    if (form.KalemQ->Active())
        PostMessage(form.Handle(), ToEntryForm::RefreshStatus);
}

// The line at that place, or a new one.
void TDocumentEdit::ShowEditor(int index)
{
    if (index >= 0 && form.KalemGetir(index, true))
        return;
    form.StartNewLine();
    form.KalemOkumalari(false);
}
