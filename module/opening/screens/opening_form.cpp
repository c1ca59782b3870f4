/*
 * Shows one opening voucher with its lines on four pages (customers, stocks, banks, cash) and has
 * it checked, stored, posted, taken back or deleted. The grids edit the voucher's lines directly,
 * while the header texts are copied into it on saving or posting, so unsaved work is known from a
 * flag together with a comparison of the header. Typing, pasting and importing change lines, have
 * them checked and then renew rows, buttons and totals in one place. Pages, grids, line lists and
 * sums share the order of TOpeningKind. The grids must be bound before the first voucher is shown.
 */
#include "module/opening/screens/opening_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/stock/serials/serial_rules.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/programs.h"
#include "module/ui/import/data_import.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include <QScopeGuard>
#include <set>

static const TPrograms openingProgram(
    110, {{11, 990, "Finans_Mi", "AcilisFisleri__11__990", 34840, OpenProgram<TAcilisFisiFrm>}});

// One list of columns serves the four pages; HasOpeningColumn hides what a page does not use.
// Isim, Hata and Tutar are not editable, as they result from the other fields.
GRID_FIELDS(TOpeningLine, GRID_FIELD(Kod, .msg = 30197, .width = 130, .editable = true, .as = gcButtonEdit),
    GRID_FIELD(Isim, .msg = 34858, .width = 210), GRID_FIELD(Hata, .msg = 34848, .width = 260),
    GRID_FIELD(Depo, .msg = 30334, .width = 60, .editable = true),
    GRID_FIELD(YapKod, .msg = 30589, .width = 110, .editable = true),
    GRID_FIELD(SeriNo, .msg = 34841, .width = 120, .editable = true),
    GRID_FIELD(SKT, .msg = 34827, .width = 112, .editable = true),
    GRID_FIELD(Miktar, .msg = 34842, .width = 90, .editable = true, .nds = ndstMiktar, .total = gtSum),
    GRID_FIELD(Maliyet, .msg = 34843, .width = 110, .editable = true, .nds = ndstFiyat),
    GRID_FIELD(Borc, .msg = 30331, .width = 110, .editable = true, .nds = ndstDovTutar),
    GRID_FIELD(Alacak, .msg = 30332, .width = 110, .editable = true, .nds = ndstDovTutar),
    GRID_FIELD(Doviz, .msg = 34844, .width = 76, .editable = true),
    GRID_FIELD(Kur, .msg = 34845, .width = 80, .editable = true, .nds = ndstKur),
    GRID_FIELD(Tutar, .msg = 34846, .width = 120, .nds = ndstTutar, .total = gtSum),
    GRID_FIELD(Vade, .msg = 30330, .width = 100, .editable = true),
    GRID_FIELD(BelgeNo, .msg = 30329, .width = 120, .editable = true),
    GRID_FIELD(Aciklama, .msg = 34847, .width = 180, .editable = true))

struct TOpeningExcelData : TBaseExcel, TOpeningLine {};
// Kod, Miktar, Maliyet and Borc are not optional, but DataImportWizardShow first removes the
// fields that the page lacks. So a customer workbook needs no quantity and a stock workbook no
// Borc. Borc is also found under the heading "Bakiye".
IMPORT_FIELDS(TOpeningExcelData, IMPORT_FIELD(Kod, .TitleDilKodu = 30197, .MaxLength = 35),
    IMPORT_FIELD(Depo, .TitleDilKodu = 30334, .Optional = true),
    IMPORT_FIELD(YapKod, .TitleDilKodu = 30589, .Optional = true, .MaxLength = 15),
    IMPORT_FIELD(SeriNo, .TitleDilKodu = 34841, .Optional = true, .MaxLength = 50),
    IMPORT_FIELD(SKT, .TitleDilKodu = 5784, .Optional = true),
    IMPORT_FIELD(Miktar, .TitleDilKodu = 34842, .NDSType = ndstMiktar),
    IMPORT_FIELD(Maliyet, .TitleDilKodu = 34843, .NDSType = ndstFiyat),
    IMPORT_FIELD(Borc, .TitleDilKodu = 30331, .MatchingName = "Bakiye", .NDSType = ndstDovTutar),
    IMPORT_FIELD(Alacak, .TitleDilKodu = 30332, .Optional = true, .NDSType = ndstDovTutar),
    IMPORT_FIELD(Doviz, .TitleDilKodu = 34844, .Optional = true, .MaxLength = 20),
    IMPORT_FIELD(Kur, .TitleDilKodu = 34845, .Optional = true, .NDSType = ndstKur),
    IMPORT_FIELD(Vade, .TitleDilKodu = 30330, .Optional = true),
    IMPORT_FIELD(BelgeNo, .TitleDilKodu = 30329, .Optional = true, .MaxLength = 15),
    IMPORT_FIELD(Aciklama, .TitleDilKodu = 34847, .Optional = true, .MaxLength = 50))

const TPickerDef TAcilisFisiFrm::Vouchers{
    "ACILISMAS", {{"FISNO", "#34830"}, {"TARIH", "#34706"}, {"ACIKLAMA", "#30196"}, {"ISLENDI", "#34849"}}, "#34840"};
const TPickerDef TAcilisFisiFrm::Accounts{
    "MUPLAN", {{"HESAP_KODU", "#1341"}, {"HS_ADI", "#1342"}}, "#34831", "AGM='M'"};

// What a kind of line has beside its code, amount and description.
static bool HasOpeningColumn(TOpeningKind kind, const QString& field)
{
    // The grids and the import both ask here, so a column that a page does not show is not asked
    // of its workbook either.
    const TG_VClass& company = NeededSession().Company();
    if (field == "YapKod")
        return kind == okStocks && company.EsnekYap;
    if (field == "SeriNo")
        return kind == okStocks && company.SeriTakibi == 'E';
    if (field == "SKT")
        return kind == okStocks && company.SeriTakibi == 'E' && SerialFieldInUse(ssSKT);
    if (field == "Depo" || field == "Miktar" || field == "Maliyet")
        return kind == okStocks;
    if (field == "Vade" || field == "BelgeNo")
        return kind == okCustomers;
    // Customers and banks can stand on either side and cash has Borc alone. Stocks have neither:
    // their amount comes from Miktar and Maliyet, as 10 at 12.5 gives 125.
    if (field == "Alacak")
        return kind == okCustomers || kind == okBanks;
    if (field == "Borc" || field == "Doviz" || field == "Kur")
        return kind != okStocks;
    // Kod, Isim, Hata, Tutar and Aciklama end here. A new grid field without a rule above would
    // show on all four pages.
    return true;
}

TAcilisFisiFrm::TAcilisFisiFrm(TComponent* owner)
    : TFormChild(owner, "AcilisFisiFrm", {.tag = 34840, .width = 1180, .height = 620, .catalogue = 1})
{}

void TAcilisFisiFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    btnKapat->Cancel = true;
    FisNo->TypeOfField = taInteger;
    lblToplam->SetAutoSize(false);
    lblToplam->SetWidth(1100);
    // The controls are looked up by name at run time, so one that is renamed must be renamed here
    // too.
    for (const char* part : {"KarsiHesap", "KarsiHesap_L", "KarsiHesapRehBtn"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(NeededSession().Company().MhHesEnt == 'E');
    // Binding comes before ShowOpening, because ShowLines looks up the Hata column of each grid
    // and refreshes the grid.
    for (int kind = 0; kind < OpeningKinds; kind++)
        SetUpGrid(TOpeningKind(kind));
    SetAcceptDroppedFiles(1);
    ShowOpening(NewOpening());
}

void TAcilisFisiFrm::SetUpGrid(TOpeningKind kind)
{
    TKorvanCxGrid& grid = Grid(kind);
    // The grid is bound once to the list inside the voucher member, and ShowOpening does not bind
    // again. Whoever adds or removes lines therefore has to end with ApplyChanges, directly or
    // through ShowLines.
    grid.BindToList(LinesOf(kind));
    for (int i = 0; i < grid.View().ColCount(); i++) {
        TGridCol& column = grid.View().Cols(i);
        column.Visible = column.Listed = HasOpeningColumn(kind, column.Field);
    }
    grid.OnEdited = Method(this, &TAcilisFisiFrm::CellEdited);
    grid.OnAddRows = Method(this, &TAcilisFisiFrm::AddLines);
    grid.OnPasted = Method(this, &TAcilisFisiFrm::LinesPasted);
    grid.OnCellButton = Method(this, &TAcilisFisiFrm::CellButton);
}

// ---- What is shown

void TAcilisFisiFrm::ShowOpening(TOpeningVoucher shown)
{
    // Nothing is asked here, so a caller that could lose typed work has to go through MayLeave
    // first, as FisNoExit does.
    voucher = std::move(shown);
    changed = false;
    // Changed() compares the header fields with the voucher, so they have to be filled from it
    // whenever another one is shown.
    FisNo->SetText(QString::number(voucher.FisNo));
    Tarih->SetDateTime(voucher.Tarih);
    Aciklama->SetText(voucher.Aciklama);
    KarsiHesap->SetText(voucher.KarsiHesap);
    // This comes before the focusing, as it gives each page of an open voucher at least one row to
    // stand on.
    ShowLines();
    for (int kind = 0; kind < OpeningKinds; kind++)
        Grid(kind).FocusGridRow(0);
}

// Of the line that is being typed it is no fault that its amounts come last.
void TAcilisFisiFrm::ShowLines(const TOpeningLine* typed)
{
    for (int kind = 0; kind < OpeningKinds; kind++) {
        TOpeningLines& lines = LinesOf(kind);
        // The spare row is added only if the list is empty or its last line is filled, so repeated
        // calls do not pile up empty rows. Three filled lines show as four rows; a posted voucher
        // gets no spare one.
        if (!voucher.Islendi && (lines.empty() || !lines.back()->IsEmpty()))
            lines.push_back(std::make_unique<TOpeningLine>());
        Grid(kind).Editable = !voucher.Islendi;
        TGridCol& faults = *Grid(kind).GetColumnByPropName("Hata");
        // A fault of the typed line alone does not open the column while Isim is filled: a known
        // code without an amount stays quiet, one without a name shows at once. Inside the test
        // faults.Visible still has its former value, so an open column stays open until no line
        // has a fault.
        faults.Visible = std::ranges::any_of(lines, [&](const auto& line) {
            return !line->Hata.isEmpty() && (faults.Visible || line.get() != typed || line->Isim.isEmpty());
        });
        Grid(kind).ApplyChanges();
    }
    for (TWinControl* open :
        std::initializer_list<TWinControl*>{Tarih, Aciklama, KarsiHesap, btnExcel, btnSatirSil, btnKaydet, btnIsle})
        open->SetEnabled(!voucher.Islendi);
    btnGeriAl->SetEnabled(voucher.Islendi);
    // Surum is zero until the voucher has been stored, so there is nothing to delete before that.
    // A posted voucher has to be taken back first.
    btnSil->SetEnabled(voucher.Surum && !voucher.Islendi);
    ShowTotals();
}

void TAcilisFisiFrm::ShowTotals()
{
    // The sums are rounded after adding and just for display; the Tutar of a line goes in as it
    // is.
    std::array<long double, OpeningKinds> sums{};
    for (int kind = 0; kind < OpeningKinds; kind++)
        for (const auto& line : LinesOf(kind))
            sums[size_t(kind)] += line->Tutar;
    const auto amount = [decimals = GetNDSVal()[ndstTutar]](long double value) {
        return FormatNDSValue(RoundToDecimals(value, decimals), decimals);
    };
    const QString state = voucher.Islendi ? Msg(34850, "Posted.") : Msg(34851, "Not posted.");
    // The counter account is the negated sum of the four pages: customers 5,000.50 and stocks 125
    // give -5,125.50.
    lblToplam->SetCaption(state + "   "
        + Msg(34852, "Customers %1   Stocks %2   Banks %3   Cash %4   Counter account %5")
              .arg(amount(sums[0]), amount(sums[1]), amount(sums[2]), amount(sums[3]),
                  amount(-(sums[0] + sums[1] + sums[2] + sums[3]))));
}

bool TAcilisFisiFrm::StandAt(int kind, const std::function<bool(const TOpeningLine&)>& wanted)
{
    const TOpeningLines& lines = LinesOf(kind);
    const auto found = std::ranges::find_if(lines, [&](const auto& line) { return wanted(*line); });
    // Without a match the page and the focus stay as they were, which lets ShowFirstRefusal try
    // one kind after the other.
    if (found == lines.end())
        return false;
    // The tab is turned first, because the row and the focus belong to a grid that stands on it.
    Sayfalar->SetActivePageIndex(kind);
    Grid(kind).FocusGridRow(int(found - lines.begin()));
    FocusLater(&Grid(kind));
    return true;
}

// To the first line that cannot be posted.
void TAcilisFisiFrm::ShowFirstRefusal()
{
    // This reads the Hata that the last check left and checks nothing itself, so a check has to
    // come before it.
    for (int kind = 0; kind < OpeningKinds; kind++)
        if (StandAt(kind, [](const TOpeningLine& line) { return !line.Hata.isEmpty(); }))
            return;
}

// The voucher, and the customer or stock whose movement has led here.
void TAcilisFisiFrm::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    // FisNoExit reads the number from the field, so the link's number must stand there by now. If
    // the user prefers to stay with unsaved work, the old voucher remains and the search below
    // runs on that one.
    FisNoExit(nullptr);
    // The second value is named after the column that its code came from; a name other than
    // STOK_KODU is looked up among the customers.
    if (values.size() > 1)
        StandAt(values[1].Name == "STOK_KODU" ? okStocks : okCustomers,
            [&](const TOpeningLine& line) { return line.Kod == values[1].Value; });
}

// ---- Typing

// The number of a new voucher is only proposed: somebody else may have saved one meanwhile.
void TAcilisFisiFrm::TakeHeader()
{
    // This does nothing if leaving the field has taken the date already. It covers a click that
    // came without that.
    TakeDate(nullptr);
    voucher.Aciklama = Aciklama->Text().trimmed();
    voucher.KarsiHesap = KarsiHesap->Text().trimmed();
    // If 5 was proposed and somebody stored a voucher 5 meanwhile, this one becomes 6. Once it is
    // stored, Surum is set and the number stays.
    if (!voucher.Surum)
        FisNo->SetText(QString::number(voucher.FisNo = NewOpening().FisNo));
}

void TAcilisFisiFrm::TakeDate(TComponent*)
{
    // Only the day is compared, so a time of day in voucher.Tarih does not count as a change.
    if (voucher.Islendi || Tarih->Date() == voucher.Tarih.date())
        return;
    changed = true;
    // The lines move with the date: a rate that came from the day is renewed, a typed one stays.
    // So a USD line goes to the 30 of the new day, but a typed 36 is kept.
    MoveOpening(voucher, Tarih->Date().startOfDay());
    ShowLines();
}

bool TAcilisFisiFrm::Changed()
{
    // Ending the edit keeps what was typed and can run CellEdited, which sets the flag. That is
    // why it comes before the flag is read.
    Grid(Page()).EndEdit(true);  // the window may close from within it
    // Typing in the header texts does not set the flag, so they are compared here, trimmed as
    // TakeHeader would store them.
    return changed || Tarih->Date() != voucher.Tarih.date() || Aciklama->Text().trimmed() != voucher.Aciklama
        || KarsiHesap->Text().trimmed() != voucher.KarsiHesap;
}

// Enter opens the cell that it meets; after what was typed it goes on to the next one.
void TAcilisFisiFrm::KeyDown(uint16_t& key, unsigned shift)
{
    TKorvanCxGrid& grid = Grid(Page());
    if (key != VK_RETURN || shift || !grid.Focused())
        return TFormChild::KeyDown(key, shift);
    // Isim and Tutar cannot be edited; from such a column Enter goes to the code of the row.
    if (!grid.FocusedCol() || !grid.FocusedCol()->Editable)
        grid.FocusCol(grid.GetColumnByPropName("Kod"));
    // A zeroed key counts as used up. Where no cell opens, as in a posted voucher, it is left as
    // it was.
    if (grid.BeginEdit())
        key = 0;
}

bool TAcilisFisiFrm::MayLeave()
{
    return !Changed()
        || ShowMessageDialog(Msg(34853, "Leave the voucher without saving what was typed?"), mkYesNoLoss) == mrYes;
}

// The base form is asked first; if it refuses, the question about unsaved work does not come up.
bool TAcilisFisiFrm::CloseQuery() { return TFormChild::CloseQuery() && MayLeave(); }

// A number that is stored shows its voucher; any other begins one.
void TAcilisFisiFrm::FisNoExit(TComponent*)
{
    const int number = FisNo->AsInteger();
    // Walking through the field must not load the same voucher again, as that would drop lines not
    // yet saved.
    if (number == voucher.FisNo)
        return;
    if (number <= 0 || !MayLeave())
        return FisNo->SetText(QString::number(voucher.FisNo));
    // However the method ends from here on, the field shows the number of the voucher on the
    // screen: the new one after success, the old one if ReadOpening raises.
    const auto back = qScopeGuard([this] { FisNo->SetText(QString::number(voucher.FisNo)); });  // there may be none
    // With 5 as the next free number, 3 is read from the database, while 5 and 999 both begin
    // voucher 5. The shown voucher is not replaced until the reading has succeeded.
    TOpeningVoucher next = NewOpening();
    if (number < next.FisNo)
        next = ReadOpening(number);
    ShowOpening(std::move(next));
}

// Another account has its own currency, and another currency its own rate.
void TAcilisFisiFrm::CellEdited(TComponent*, int record, TGridCol* col)
{
    const TOpeningKind kind = Page();
    TOpeningLine& line = *LinesOf(kind).at(size_t(record));
    // CellButton passes no column, which stands for a changed code.
    const QString field = col ? col->Field : QString("Kod");
    if (field == "Kod" && (kind != okCustomers || line.DovizTipi == line.KartDovizi))
        line.Doviz.clear();  // but a customer may owe something in another one
    // This has to follow the clearing of Doviz, which it tests. A zero rate lets the check put in
    // that of the day: EUR typed over USD turns 30 into 35 if those are the day's rates.
    if (field == "Doviz" || line.Doviz.isEmpty())
        line.Kur = 0;
    // Set before the return below, since LinesPasted does not set it.
    changed = true;
    if (Grid(kind).Pasting())
        return;                             // LinesPasted asks for all cards at once
    if (kind == okBanks || kind == okCash)  // each line must know the others
        CheckOpeningPage(voucher, kind);
    else
        CheckOpeningLines(kind, {&line}, voucher.Tarih);
    // ShowLines may add a row, but the pointer stays valid: the list owns its lines through
    // unique_ptr, so growing moves the pointers and not the lines.
    ShowLines(&line);
}

void TAcilisFisiFrm::AddLines(TComponent*, int count)
{
    while (count--)
        LinesOf(Page()).push_back(std::make_unique<TOpeningLine>());
    // Empty lines change no total and need no check, so refreshing the grid is enough here.
    Grid(Page()).ApplyChanges();
}

void TAcilisFisiFrm::LinesPasted(TComponent*)
{
    // One check of the page stands in for those that CellEdited skipped cell by cell during the
    // paste.
    CheckOpeningPage(voucher, Page());
    ShowLines();
}

void TAcilisFisiFrm::CellButton(TComponent*, int record, TGridCol*)
{
    static const TPickerDef banks{"BNKHESSABIT", {{"KORHESKODU", "#30197"}, {"ACIKLAMA", "#30196"}}, "#34834"},
        registers{"KASAMAS", {{"KSMAS_KOD", "#30197"}, {"KSMAS_NAME", "#30196"}}, "#34835"};
    const TOpeningKind kind = Page();
    // The index is the kind, so this order must remain that of TOpeningKind.
    const TPickerDef& cards = *std::array{&cards::Customers, &cards::Stocks, &banks, &registers}[kind];
    const auto row = ShowTablePicker({.table = cards.table, .columns = cards.columns, .caption = cards.caption});
    // The picker opens for a posted voucher as well, but nothing is taken from it.
    if (!row || voucher.Islendi)
        return;
    // The open editor is discarded, or its half-typed text could replace the picked code.
    Grid(kind).EndEdit(false);
    LinesOf(kind).at(size_t(record))->Kod = row->Key();
    CellEdited(nullptr, record, nullptr);
}

void TAcilisFisiFrm::btnSatirSilClick(TComponent*)
{
    TKorvanCxGrid& grid = Grid(Page());
    grid.EndEdit(false);
    const int record = grid.FocusedRecord();
    if (record < 0)
        return;
    LinesOf(Page()).erase(LinesOf(Page()).begin() + record);
    CheckOpeningPage(voucher, Page());  // one that stood there twice may be right now
    changed = true;
    ShowLines();
}

void TAcilisFisiFrm::DataImportWizardShow(const QString& file)
{
    if (voucher.Islendi)
        return;
    const TOpeningKind kind = Page();
    TImportRowClass rowClass = ImportClass<TOpeningExcelData>();
    // The fields differ from page to page, so the name does too: it ends in 0 for customers and in
    // 1 for stocks.
    rowClass.Name += QString::number(kind);
    std::erase_if(rowClass.Fields, [&](const TImportField& field) { return !HasOpeningColumn(kind, field.Name); });
    const auto sheet = ShowExcelImport(rowClass, file, this);
    if (!sheet)
        return;
    TOpeningLines lines;
    // The cast copies the TOpeningLine part of the row and leaves the TBaseExcel part behind.
    for (const auto& row : *sheet)
        lines.push_back(std::make_unique<TOpeningLine>(static_cast<TOpeningExcelData&>(*row)));
    TakeImported(std::move(lines));
}

static bool HasBalance(const TOpeningLine& line, TOpeningKind kind)
{
    // Rounding comes first, so with two decimals 0.004 counts as no balance. A stock line is
    // judged by its quantity alone; a cost of zero does not drop it.
    const TNDSVal decimals = GetNDSVal();
    return kind == okStocks ? RoundToDecimals(line.Miktar, decimals[ndstMiktar]) != 0
                            : RoundToDecimals(line.Borc, decimals[ndstDovTutar]) != 0
            || RoundToDecimals(line.Alacak, decimals[ndstDovTutar]) != 0;
}

// The lines from this one on that stand before it already. A workbook may have several alike.
static std::set<const TOpeningLine*> LinesTakenBefore(const TOpeningLines& lines, size_t first)
{
    const auto typed = [](const TOpeningLine& line) {
        // The tuple holds references, so the lines must outlive it. Hata is left out on purpose of
        // the comparison: a line that was refused earlier and is right now still counts as the
        // same line.
        return std::tie(line.Kod, line.Depo, line.YapKod, line.SeriNo, line.SKT, line.Miktar, line.Maliyet, line.Borc,
            line.Alacak, line.DovizTipi, line.Kur, line.Vade, line.BelgeNo, line.Aciklama);
    };
    // Inside decltype lines[0] is not evaluated, so an empty list does no harm.
    std::multiset<decltype(typed(*lines[0]))> standing;
    std::set<const TOpeningLine*> again;
    for (size_t i = 0; i < lines.size(); i++)
        if (i < first)
            standing.insert(typed(*lines[i]));
        else if (const auto same = standing.find(typed(*lines[i])); same != standing.end()) {
            // A standing line accounts for one repetition. If two equal lines stand there and the
            // workbook brings three, two are reported and the third is new. Rows that are alike
            // within the workbook alone are not reported.
            standing.erase(same);
            again.insert(lines[i].get());
        }
    return again;
}

// A workbook that was corrected, or whose missing cards are there now, is read again as a whole.
void TAcilisFisiFrm::TakeImported(TOpeningLines lines)
{
    const TOpeningKind kind = Page();
    const auto without = std::erase_if(lines, [&](const auto& line) { return !HasBalance(*line, kind); });
    TOpeningLines& all = LinesOf(kind);
    // The spare row goes before the size is taken, so that first is the index of the first
    // imported line.
    std::erase_if(all, [](const auto& line) { return line->IsEmpty(); });
    const size_t first = all.size();
    std::ranges::move(lines, std::back_inserter(all));
    // The check has to come before the comparison: it settles the currency and the rate, which the
    // workbook may leave open and the standing lines already have.
    CheckOpeningPage(voucher, kind);
    // Repeated lines with a fault are dropped without a question. again.erase removes the pointer
    // in the same step, so the set keeps none to a deleted line. A second GAR-TL with 70 goes this
    // way; one with 80 is no repetition and stays with its fault.
    auto again = LinesTakenBefore(all, first);
    // a bank account has one balance: whoever could not post a line a second time is not asked about it
    const auto standing = std::erase_if(
        all, [&](const auto& line) { return !line->Hata.isEmpty() && again.erase(line.get()); });
    changed = true;
    // The lines are shown before the question, so the user can see what is being asked about.
    ShowLines();
    if (!again.empty()
        && ShowMessageDialog(
               Msg(34825, "%1 of these lines stand in the voucher already. Add them once more?").arg(again.size()),
               mkYesNoLoss)
            != mrYes) {
        std::erase_if(all, [&](const auto& line) { return again.contains(line.get()); });
        ShowLines();
    }
    // Counted after the answer, and over the whole page, so faulty lines from before the import
    // are included.
    const auto refused = std::ranges::count_if(all, [](const auto& line) { return !line->Hata.isEmpty(); });
    QStringList told;
    if (standing)
        told += Msg(34828, "%1 rows stand in the voucher already and were left out.").arg(standing);
    if (without)
        told += Msg(34826, "%1 rows without a balance were left out.").arg(without);
    if (refused) {
        ShowFirstRefusal();
        told += Msg(34823, "%1 lines cannot be posted: their column \"Error\" says why.").arg(refused);
    }
    if (!told.isEmpty())
        ShowMessageDialog(told.join('\n'), refused ? mkWarning : mkNotice);
}

// ---- Deeds

void TAcilisFisiFrm::btnKaydetClick(TComponent*)
{
    TakeHeader();
    // A new voucher needs a change to a line or to the date; a text in the header alone does not
    // set the flag.
    if (!changed && !voucher.Surum)
        RaiseWarning(Msg(34818, "The voucher has no lines."));
    const auto shown = qScopeGuard([this] { ShowLines(); });  // the empty ones go, even if it is refused
    // No check is asked for here, so a voucher with an unknown code can be kept and put right
    // later. Posting is where the lines must be correct.
    StoreOpening(voucher);
    // Not reached if storing raises, so the work then still counts as unsaved.
    changed = false;
}

void TAcilisFisiFrm::btnIsleClick(TComponent*)
{
    TakeHeader();
    // True means that lines were refused. This branch does not return: PostOpening below raises
    // the warning once the first faulty line is in view.
    if (CheckOpening(voucher)) {
        ShowLines();
        ShowFirstRefusal();
    } else {
        // An opening in another voucher outranks movements before this day, and the plain question
        // is left for when neither is found.
        const int again = CodesOpenedBefore(voucher), used = CodesUsedBefore(voucher);
        const QString question = again
            ? Msg(34854,
                "%1 of these codes have an opening balance in another voucher already. Post this one all the same?")
                  .arg(again)
            : used ? Msg(34859, "%1 of these codes have movements before this day").arg(used)
                   : Msg(34855, "Post the opening balances?");
        if (ShowMessageDialog(question, mkYesNo) != mrYes)
            return;
    }
    const auto shown = qScopeGuard([this] { ShowLines(); });
    PostOpening(voucher);
    changed = false;
}

void TAcilisFisiFrm::btnGeriAlClick(TComponent*)
{
    if (ShowMessageDialog(Msg(34856, "Take back all that this voucher has posted? Its lines stay."), mkYesNoLoss)
        != mrYes)
        return;
    TakeBackOpening(voucher);
    // This unlocks the fields again and gives each page its spare row.
    ShowLines();
    FocusLater(&Grid(Page()));  // its lines are put right next
}

void TAcilisFisiFrm::btnSilClick(TComponent*)
{
    if (ShowMessageDialog(Msg(34857, "Delete this opening voucher?"), mkYesNoLoss) != mrYes)
        return;
    DeleteOpening(voucher);
    ShowOpening(NewOpening());
}
