// The two grids of the closing screen, and the panel that shows what their marks would close.
#include "module/banking/dialogs/open_items/closing_form.h"
#include "module/banking/engine/open_items/document_link.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/data/cards/exchange_rates.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// SetUpGrid and CellLink name these fields in strings, so a field renamed here has to be renamed
// there. Secim is the one editable column.
GRID_FIELDS(TGridKayit, GRID_FIELD(Secim, .msg = 34531, .width = 52, .editable = true),
    GRID_FIELD(VadeTarihi, .msg = -619, .width = 105), GRID_FIELD(BelgeNo, .msg = -1353, .width = 150, .as = gcLink),
    GRID_FIELD(BelgeTipi, .msg = -4726, .width = 95), GRID_FIELD(Borc, .msg = 34525, .width = 105, .nds = ndstTutar),
    GRID_FIELD(Alacak, .msg = 34526, .width = 105, .nds = ndstTutar),
    GRID_FIELD(KapatilmisTutarGosterim, .msg = -6327, .width = 130, .as = gcLink),
    GRID_FIELD(IncKeyNo, .msg = 34529, .width = 55), GRID_FIELD(Aciklama, .msg = -201, .width = 150),
    GRID_FIELD(Bakiye, .msg = 34532, .width = 105, .nds = ndstTutar), GRID_FIELD(ProjeKodu, .msg = -1851, .width = 100),
    GRID_FIELD(DovIsim, .msg = -193, .width = 95), GRID_FIELD(Tarih, .msg = -198, .width = 90),
    GRID_FIELD(RaporKodu2, .msg = -1996, .width = 115), GRID_FIELD(PlasiyerKodu, .msg = -4257, .width = 115),
    GRID_FIELD(VadeGunu, .msg = -2105, .width = 100), GRID_FIELD(SubeKodu, .msg = -783, .width = 55))

namespace {
// MenuClick goes by Tag, which SetUpMenu counts up from 0 over its captions. rcLine holds the
// place of the separator, so that rcMarkAll is 3.
enum TRowCommand : uint8_t { rcClosedRows, rcDocument, rcLine, rcMarkAll, rcUnmarkAll };  // by place in the menu
enum TParityDate : uint8_t { pdDebit, pdCredit, pdToday };

// The marks of one side are added up, so they are in one currency.
bool SharesCurrency(const TPickedRows& marked, const TGridKayit& row)
{
    // The first mark can stand for all, since MarkRow and TumSecKaldir add no row of another
    // currency to it. Without marks any row fits.
    return marked.empty() || marked.front()->DovTip == row.DovTip;
}
}

TPickedRows TCOzelFormEx::TSide::Shown() const
{
    TPickedRows shown;
    // Records() holds places in Rows, in the order on the screen and without what the filter
    // hides. Of rows A, B and C, sorted backwards with B filtered out, it holds 2 and 0, and the
    // result is C, A.
    for (const int record : Grid.View().Records())
        shown.push_back(Rows[size_t(record)].get());
    return shown;
}

void TCOzelFormEx::TSide::SetMarked(TPickedRows rows)
{
    // The old ticks are cleared before the new ones are set, so a row that is in both lists ends
    // up ticked.
    for (TGridKayit* row : Marked)
        row->Secim = false;
    Marked = std::move(rows);
    for (TGridKayit* row : Marked)
        row->Secim = true;
    Grid.ApplyChanges();
}

TCOzelFormEx::TSide& TCOzelFormEx::SideOf(const TComponent* part)
{
    // Takes a grid, an amount field or a delete button; whatever is not one of the debit side's
    // three comes out as Alacak.
    return part == &Borc.Grid || part == &Borc.Bakiye || part == &Borc.Sil ? Borc : Alacak;
}

// ---- The grids

void TCOzelFormEx::SetUpGrid(TSide& side)
{
    const TG_VClass& company = NeededSession().Company();
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    TKorvanCxGrid& grid = side.Grid;
    // The grid is bound to the list object itself, so HareketleriGetir can move new rows into it
    // without binding again.
    grid.BindToList(side.Rows);
    for (const auto& [field, shown] : {std::pair{"Borc", side.Debit}, {"Alacak", !side.Debit}, {"ProjeKodu", projects},
             {"RaporKodu2", company.Crapkod == 'E'}, {"PlasiyerKodu", company.PlasiyerVar == 'E'}}) {
        TGridCol& column = *grid.GetColumnByPropName(field);
        column.Visible = column.Listed = shown;
    }
    // Sorts by amount; as text, 10 would come before 9.
    grid.GetColumnByPropName("KapatilmisTutarGosterim")->SortAs = saNumber;
    grid.OnCellDblClick = Method(this, &TCOzelFormEx::CellDblClick);
    grid.OnEdited = Method(this, &TCOzelFormEx::CellTicked);
    grid.OnCellButton = Method(this, &TCOzelFormEx::CellLink);
    SetUpMenu(side);

    for (TEdit* shown : {&side.No, &side.Aciklama, &side.Proje, &side.Vade, &side.DovIsim}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    side.Proje.SetVisible(projects);
    side.Vade.SetVisible(OzelHesapOpsiyonKontrol());
    side.Bakiye.TypeOfField = taDouble;
    side.Bakiye.Comma = true;
    side.Bakiye.SetAlignment(taRightJustify);
    side.Bakiye.Decimal = OpenItemDecimals();
}

void TCOzelFormEx::SetUpMenu(TSide& side)
{
    auto* menu = new TPopupMenu(this, side.Debit ? "BorcGridPopupMenu" : "AlacakGridPopupMenu");
    const QString captions[] = {Msg(-6338, "Closed movements"), Msg(34534, "Go to the document"), "-",
        Msg(34535, "Mark all"), Msg(34536, "Unmark all")};
    for (int command = 0; const QString& caption : captions)
        menu->Add(caption, Method(this, &TCOzelFormEx::MenuClick))->Tag = command++;
    menu->OnPopup = Method(this, &TCOzelFormEx::MenuPopup);
    side.Grid.Rare().PopupMenu = menu;
}

void TCOzelFormEx::MenuPopup(TComponent* sender)
{
    auto& menu = dynamic_cast<TPopupMenu&>(*sender);
    menuSide = Borc.Grid.Rare().PopupMenu == &menu ? &Borc : &Alacak;
    // The row commands act on the row marked last, not on the one under the mouse. Without a mark
    // they are disabled, which is why MenuClick can call back() without a test.
    const TGridKayit* row = menuSide->Marked.empty() ? nullptr : menuSide->Marked.back();
    menu.Items()[rcClosedRows]->Enabled = row && row->KapatilmisTutar > 0;
    menu.Items()[rcDocument]->Enabled = row;
    // Two marks on the other side switch this command off, though single rows can still be marked
    // by hand.
    menu.Items()[rcMarkAll]->Enabled = CokluKapatma() && Other(*menuSide).Marked.size() <= 1;
    menu.Items()[rcUnmarkAll]->Enabled = CokluKapatma();
}

void TCOzelFormEx::MenuClick(TComponent* item)
{
    switch (item->Tag) {
    case rcClosedRows: return KapatilmisHareketlerAc(*menuSide->Marked.back());
    case rcDocument: return BelgeDetayAc(*menuSide->Marked.back());
    default: return TumSecKaldir(*menuSide, item->Tag == rcMarkAll);
    }
}

void TCOzelFormEx::CellLink(TComponent* grid, int record, TGridCol* column)
{
    // at() throws for a record outside Rows instead of reading past the end.
    const TGridKayit& row = *SideOf(grid).Rows.at(size_t(record));
    column->Field == "BelgeNo" ? BelgeDetayAc(row) : KapatilmisHareketlerAc(row);
}

void TCOzelFormEx::BelgeDetayAc(const TGridKayit& row)
{
    const TMovementSource source = SourceOfMovement(row);
    if (source.Action == ActNone)
        RaiseWarning(Msg(34537, "This movement has no document that can be opened."));
    source.Link().LinkExecute();
}

// ---- Marking

void TCOzelFormEx::CellDblClick(TComponent* grid, int record, TGridCol* column)
{
    // A negative record stands for no row. On the tick column CellTicked acts, and acting here as
    // well would change the mark twice.
    if (TSide& side = SideOf(grid); record >= 0 && (!column || column->Kind != gcCheck))  // a tick needs one click
        MarkRow(side, *side.Rows.at(size_t(record)));
}

// The grid has turned the tick already; whether it may is decided here.
void TCOzelFormEx::CellTicked(TComponent* grid, int record, TGridCol*)
{
    TSide& side = SideOf(grid);
    TGridKayit& row = *side.Rows.at(size_t(record));
    // Turns the tick back, so that Secim says again what the row was before the click and the
    // lines below decide from there.
    row.Secim = !row.Secim;
    // A marked row in single closing needs this branch: MarkRow starts from an empty list there
    // and would mark it again.
    if (row.Secim && !CokluKapatma())
        TumSecKaldir(side, false);
    else
        MarkRow(side, row);
}

void TCOzelFormEx::MarkRow(TSide& side, TGridKayit& row)
{
    // With several marks allowed the row is toggled: erase finds it and it goes, or finds nothing
    // and it is added. In single closing the list starts empty, so the row replaces the former
    // mark. A row of another currency leaves the marks as they were.
    TPickedRows marked = CokluKapatma() ? side.Marked : TPickedRows();
    if (!std::erase(marked, &row) && SharesCurrency(marked, row))
        marked.push_back(&row);
    side.SetMarked(std::move(marked));
    SecimPaneliniGuncelle();
}

// Marks that the grid's filter hides stay. Rows in another currency than the first mark's are passed over.
void TCOzelFormEx::TumSecKaldir(TSide& side, bool mark)
{
    TPickedRows marked = side.Marked;
    for (TGridKayit* row : side.Shown())
        if (!mark)
            row->Secim = false;
        else if (!row->Secim && SharesCurrency(marked, *row))
            marked.emplace_back(row)->Secim = true;
    // Shown rows have had their flags switched, and whatever has lost its flag is dropped here.
    // With A and B marked and B hidden, unmarking all takes A and leaves B.
    std::erase_if(marked, [](const TGridKayit* row) { return !row->Secim; });
    side.SetMarked(std::move(marked));
    SecimPaneliniGuncelle();
}

// Takes the rows of the other side as they are shown: the oldest first, unless the user has sorted them.
void TCOzelFormEx::btnFIFOClick(TComponent*)
{
    // A further press keeps the side chosen first. If a credit was marked and debits were found
    // for it, both sides have marks by now, and choosing anew would let the debits drive. In
    // single closing one side alone is marked, so the choice is clear.
    if (!driving || driving->Marked.empty() || !CokluKapatma())
        driving = Borc.Marked.empty() ? &Alacak : &Borc;
    const TClosingRules rules{.ByProject = ClosesByProject(), .Decimals = OpenItemDecimals()};
    const TGridKayit& driver = *driving->Marked.back();
    TSide& other = Other(*driving);
    // The total of all marks is to be covered, though only the last marked row is handed over as
    // the driver. The rows found replace the marks of the other side.
    if (CokluKapatma())
        other.SetMarked(RowsToCover(driver, OpenTotalOf(driving->Marked), other.Shown(), rules));
    else if (TGridKayit* found = RowToClose(driver, other.Shown(), rules))
        other.SetMarked({found});
    else
        ShowMessageDialog(Msg(5, 2894, "No movement of the other side can close this one alone."), mkNotice);
    SecimPaneliniGuncelle();
    if (KaydetBtn->Enabled())
        FocusLater(KaydetBtn);
}

// ---- The panel

bool TCOzelFormEx::FarkliDovTipKapama() const
{
    return !CokluKapatma() && !Borc.Marked.empty() && !Alacak.Marked.empty()
        && Borc.Marked[0]->DovTip != Alacak.Marked[0]->DovTip;
}

void TCOzelFormEx::SecimPaneliniGuncelle()
{
    // Each comparison gives 0 or 1, so the sum is the number of sides that have marks.
    const int sides = !Borc.Marked.empty() + !Alacak.Marked.empty();
    btnFIFO->SetEnabled(CokluKapatma() ? sides > 0 : sides == 1);
    KaydetBtn->SetEnabled(sides == 2);
    // ShowSide has to run first: it writes the open totals and sets the rates to 0, and
    // ProposeAmounts builds on both.
    ShowSide(Borc);
    ShowSide(Alacak);
    if (!CokluKapatma() && sides > 0)
        ProposeAmounts();
}

void TCOzelFormEx::ShowSide(TSide& side)
{
    const bool any = !side.Marked.empty();
    // An empty row stands in when nothing is marked and clears the texts. The details are those of
    // the last mark; due date and amount are worked out over all of them.
    const TGridKayit last = any ? *side.Marked.back() : TGridKayit();
    side.No.SetText(any ? QString::number(last.IncKeyNo) : QString());
    side.Aciklama.SetText(last.Aciklama);
    side.Proje.SetText(last.ProjeKodu);
    side.Vade.SetText(DateText(AverageDueDate(side.Marked)));
    side.DovIsim.SetText(any ? CurrencyNameOf(last.DovTip) : QString());
    side.Bakiye.SetFloat(OpenTotalOf(side.Marked));
    side.Kur = 0;
    side.Sil.SetEnabled(
        std::ranges::any_of(side.Marked, [](const TGridKayit* row) { return row->KapatilmisTutar != 0; }));
}

// Each side proposes the smaller of the two balances, in its own currency.
void TCOzelFormEx::ProposeAmounts()
{
    // With one side marked, the other takes over its amount and currency until a partner is
    // chosen.
    if (Borc.Marked.empty() || Alacak.Marked.empty()) {
        TSide &marked = Borc.Marked.empty() ? Alacak : Borc, &other = Other(marked);
        other.Bakiye.SetText(marked.Bakiye.Text());
        other.DovIsim.SetText(marked.DovIsim.Text());
        return;
    }
    const double debit = Borc.Marked[0]->Bakiye, credit = Alacak.Marked[0]->Bakiye;
    // With a zero balance there is nothing to propose: the figures of ShowSide stay, and so do the
    // rates of 0.
    if (debit == 0 || credit == 0)
        return;
    if (!FarkliDovTipKapama()) {
        // 300 against 500 puts 300 on both sides.
        for (TSide* side : {&Borc, &Alacak})
            side->Bakiye.SetFloat(std::min(debit, credit));
        return;
    }
    // Both rates are needed before Convert. If RateOf warns, at least one stays 0, and AmountExit
    // then converts nothing.
    for (TSide* side : {&Borc, &Alacak})
        side->Kur = RateOf(*side->Marked[0]);
    const long double difference = static_cast<long double>(debit) * Borc.Kur
        - static_cast<long double>(credit) * Alacak.Kur;
    // The side worth less is closed in full. A debit of 100 at a rate of 30 is worth 3000, a
    // credit of 2500 at 1 is worth 2500: the credit keeps its 2500, and the debit gets 2500 * 1 /
    // 30, which is 83.33 with two decimals.
    difference > 0 ? Convert(Alacak, credit) : Convert(Borc, debit);
}

double TCOzelFormEx::RateOf(const TGridKayit& row) const
{
    // Currency 0 is lira, in which the other rates are expressed, so it needs no lookup.
    if (row.DovTip == 0)
        return 1;
    const int choice = cmbParite->ItemIndex();
    // Both sides are valued on the same day. It can come from either row of the pair, so both
    // sides must have a mark before this is called.
    const QDateTime day = choice == pdToday ? Today() : (choice == pdCredit ? Alacak : Borc).Marked[0]->Tarih;
    const double rate = GetKurFromQuery(row.DovTip, row.CariKod, day);
    // Must stop here, as Convert divides by the rate.
    if (rate <= 0)
        RaiseWarning(Msg(34538, "There is no rate of %1 on %2.").arg(CurrencyNameOf(row.DovTip), DateText(day)));
    return rate;
}

void TCOzelFormEx::Convert(const TSide& from, double amount)
{
    TSide& to = Other(from);
    to.Bakiye.SetFloat(
        RoundToDecimals(static_cast<long double>(amount) * from.Kur / to.Kur, GetNDSVal()[ndstDovTutar]));
}

void TCOzelFormEx::AmountEnter(TComponent* sender) { enteredAmount = SideOf(sender).Bakiye.AsFloat(); }

void TCOzelFormEx::AmountExit(TComponent* sender)
{
    const TSide& side = SideOf(sender);
    const double amount = side.Bakiye.AsFloat();
    // exchange stores the new figure while it is compared with the old one. An amount that was
    // only passed through must not be converted: 83.33 at 30 would turn the credit of 2500 into
    // 2499.90. Rates of 0 mean a pair in one currency, where each side keeps what was typed.
    if (std::exchange(enteredAmount, amount) != amount && amount != 0 && Borc.Kur > 0 && Alacak.Kur > 0)
        Convert(side, amount);
}
