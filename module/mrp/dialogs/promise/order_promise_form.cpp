/*
 * Places an order line, or a stock chosen by the user, on the master schedule and shows for each
 * period what is booked, what this order takes and what can still be promised. Leaving a box leads
 * to LoadSchedule, which gathers the question in asked, gets the plan from PlaceNewOrder and has
 * FillScheduleGrid draw it. The grid calls back for the look of a cell and for the orders behind
 * an underlined one. For an order line, btnOnayClick puts the chosen deliveries into OrderList,
 * and ProposeDeliveries hands them to the calling document.
 */
#include "module/mrp/dialogs/promise/order_promise_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/mrp/dialogs/progress/schedule_progress.h"
#include "module/mrp/rules/schedule/periods.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"
#include <QElapsedTimer>

// Row numbers of the grid. The titles and values in FillScheduleGrid and the colours in CellLook
// are laid out in this order, so a new row has to be added in all of them.
enum TPromiseRow : uint8_t { Titles, Booked, ThisOrder, Promise, PromiseUpTo, Planned };

// ---- The grid

void TPromiseGrid::UserClick(int col, int row)
{
    TStrGrid::UserClick(col, row);
    // The underline that CellLook sets is also the mark of a cell that can be clicked. Taking off
    // the fixed columns turns the column into a period index: with one fixed column, column 3 is
    // period 2.
    if (Look(col, row).underline)
        OnOrdersAsked(col - FixedCols());
}

TCursor TPromiseGrid::CursorAt(int x, int y) const
{
    int col = 0, row = 0;
    // MouseToCell has to come first, as it fills col and row for Look; outside the cells Look is
    // not asked.
    return MouseToCell(x, y, col, row) && Look(col, row).underline ? crHandPoint : TStrGrid::CursorAt(x, y);
}

// ---- Opening and closing

TfrmMPSSiparis::TfrmMPSSiparis(TComponent* owner, const mps::TMPSSiparisSorgusu& line)
    : TKorForm(owner, "frmMPSSiparis", {.tag = 3783, .width = 860, .height = 330, .catalogue = 16}),
      ofOrder(!line.StokKodu.isEmpty()), fHasAmount(line.Miktar > 0), asked(line)
{}

void TfrmMPSSiparis::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    Position = poScreenCenter;
    dedtTeslimTarihi->SetEditMask(GetDateEditMask());
    edtStokAdi->SetEnabled(false);
    EsnekYap1->SetStokKoduCtrl(edtStok_Kodu, false);
    EsnekYap1->OnExit = Method(this, &TfrmMPSSiparis::EsnekYap1Exit);
    btnOnay->SetKorButtonType(kbtnOk);
    btnOnay->SetAnchors({akRight, akTop});
    imgMessageError->SetPicture("dialog-warning");
    pnlAlt->SetVisible(ofOrder);
    grdMPS->OnCellLook = Method(this, &TfrmMPSSiparis::CellLook);
    grdMPS->OnOrdersAsked = Method(this, &TfrmMPSSiparis::ShowOrders);
    static_cast<TRehberBtn*>(FindComponent("Stok_Kodu_Reh"))
        ->Lookup({"STSABIT", {{"STOK_KODU", "#-9104"}, {"STOK_ADI", "#-9105"}}, "#-9354"});
    edtStok_Kodu->SetText(asked.StokKodu);
    edtMiktar->SetFloat(asked.Miktar);
    // Read back from the box, so that the layout SetFloat gives the number does not count as
    // something typed in edtMiktarExit.
    shownQuantity = edtMiktar->Text();
    if (asked.TeslimTarihi.isValid())  // what is overdue can be delivered today at the earliest
        dedtTeslimTarihi->SetDate(std::max(asked.TeslimTarihi, Today().date()).startOfDay());
    // Called with the form as sender: with the box as sender the stock would equal asked.StokKodu,
    // and the handler would return before it reads the name.
    edtStok_KoduExit(this);
    if (!ofOrder)
        return;
    for (const char* part : {"edtStok_Kodu", "Stok_Kodu_Reh", "EsnekYap1"})
        static_cast<TControl*>(FindComponent(part))->SetEnabled(false);
    EsnekYap1->SetYapKod(asked.YapKod);
    LoadSchedule();
}

void TfrmMPSSiparis::DoClose(TCloseAction& action)
{
    // A window that is not modal has nobody waiting for it and frees itself. A modal one must
    // outlive its closing, since ProposeDeliveries still reads OrderList and then frees it.
    if (!Modal())
        action = caFree;
    TKorForm::DoClose(action);
}

// ---- What is asked

// Another stock has another schedule, which is read once a quantity or a date is given.
void TfrmMPSSiparis::edtStok_KoduExit(TComponent* sender)
{
    const QString stock = edtStok_Kodu->Text().trimmed();
    // Leaving the box with the same stock keeps the plan that is shown.
    if (sender == edtStok_Kodu && stock == asked.StokKodu)
        return;
    TXQuery card;
    const bool known = card.RecSQL(Sql("SELECT STOK_ADI FROM STSABIT WHERE STOK_KODU = %1", stock));
    edtStokAdi->SetText(known ? card.Fields(0).AsString() : QString());
    if (!ofOrder)
        EsnekYap1->Refresh();
    // An unknown stock empties the code. LoadSchedule then returns at once, and FillScheduleGrid
    // can tell the user that there is no such stock.
    asked.StokKodu = known ? stock : QString();
    plan.reset();
    // Together with the missing plan this means "not looked for yet"; true without a plan means
    // that no schedule was found.
    isLoaded = false;
    FillScheduleGrid();
}

void TfrmMPSSiparis::edtMiktarExit(TComponent*)
{
    if (edtMiktar->Text().trimmed().isEmpty())
        edtMiktar->SetText("0");
    const double quantity = TextToFloat(edtMiktar->Text());
    // Compared as text with what the program itself put there. If the plan offered 120 and the
    // user only passes through the box, 120 does not become his own quantity. Typing 0 goes back
    // to asking for as much as can be promised.
    const bool typed = edtMiktar->Text() != shownQuantity;
    // A negative quantity leaves the shown plan as it is. An untouched box still loads the
    // schedule when there is none yet, as after a change of stock.
    if (quantity < 0 || (!typed && plan))
        return;
    if (typed)
        fHasAmount = quantity > 0;
    LoadSchedule();
}

void TfrmMPSSiparis::RefuseDate(const QString& why)
{
    ShowMessageDialog(why, mkNotice);
    dedtTeslimTarihi->SetDate({});
    // LoadSchedule can come here out of FormCreate, when the box may not be ready to take the
    // focus.
    if (dedtTeslimTarihi->CanFocus())
        dedtTeslimTarihi->SetFocus();
}

void TfrmMPSSiparis::dedtTeslimTarihiExit(TComponent*)
{
    const QDate day = dedtTeslimTarihi->Date().date();
    if (day.isValid() && day < Today().date())
        RefuseDate(Msg(16, 3899, "The delivery date has passed."));
    // The box is read again instead of using day, because RefuseDate may just have emptied it; the
    // plan is then made without a date.
    if (!plan || dedtTeslimTarihi->Date().date() != asked.TeslimTarihi)
        LoadSchedule();
}

void TfrmMPSSiparis::EsnekYap1Exit(TComponent*)
{
    if (EsnekYap1->GetYapKod() != asked.YapKod)
        LoadSchedule();
}

// ---- What can be promised

void TfrmMPSSiparis::LoadSchedule()
{
    if (asked.StokKodu.isEmpty())
        return;
    // For an order line the variant stays the one the line came with.
    if (!ofOrder)
        asked.YapKod = EsnekYap1->GetYapKod();
    // 0 stands for "no quantity given", even when the box shows the amount that the last plan
    // offered.
    asked.Miktar = fHasAmount ? edtMiktar->AsFloat() : 0;
    asked.TeslimTarihi = dedtTeslimTarihi->Date().date();
    try {
        // The window belongs to the try block, so it is already freed when the handler below opens
        // its message, also after an exception.
        const std::unique_ptr<TfrmScheduleProgress, void (*)(TfrmScheduleProgress*)> steps(
            New<TfrmScheduleProgress>(), [](TfrmScheduleProgress* window) { window->Free(); });
        steps->SetCaption(Msg(16, 3544, "The order is placed on the schedule"));
        if (slow)
            steps->Show();
        steps->WriteMessage({Msg(16, 3730, "The schedule is calculated"), edtStokAdi->Text()});
        QElapsedTimer since;
        since.start();
        plan = mps::PlaceNewOrder(asked);
        // Decides about the window of the next run: after 120 ms it stays hidden, after 450 ms it
        // is shown. A run that throws leaves the old value.
        slow = since.elapsed() > 300;
        isLoaded = true;
    } catch (const EKorvanWarning& outside) {  // the schedule does not reach that day: the first possible one is shown
        // Ends the recursion. RefuseDate empties the box, so the repeated call asks without a
        // date; if that raises a warning too, it goes on to the caller instead of starting another
        // round.
        if (!asked.TeslimTarihi.isValid())
            throw;
        RefuseDate(QString::fromUtf8(outside.what()));
        return LoadSchedule();
    }
    // Shows the offered amount but leaves fHasAmount false, so a later change of date asks for the
    // most again and not for this number.
    if (plan && !fHasAmount)
        edtMiktar->SetFloat(plan->Miktar);
    shownQuantity = edtMiktar->Text();
    FillScheduleGrid();
}

// The new order is one of those that are due, but it is not booked.
double TfrmMPSSiparis::BookedIn(int period) const
{
    double booked = 0;
    // Needs a plan. The new order is known by its empty SipNo: with 30 and 20 booked in the period
    // and a new order of 70, the result is 50.
    for (const mps::TOrderItem& order : plan->Stok.CustomerOrders)
        if (order.PeriodRef == period && !order.SipNo.isEmpty())
            booked += order.Amount;
    return booked;
}

void TfrmMPSSiparis::FillScheduleGrid()
{
    const int periods = plan ? int(plan->Stok.Periods.size()) : 0;
    TStrGrid& grid = *grdMPS;
    const QString titles[] = {{}, Msg(16, 1949, "Customer orders"), Msg(16, 3522, "This order"),
        Msg(16, 3782, "Available to promise"), Msg(16, 3639, "Available to promise up to here"),
        Msg(16, 3651, "Master schedule")};
    // One column for the titles and at least one beside it: 2 without a plan, 13 for twelve
    // periods.
    grid.SetColCount(std::max(periods, 1) + 1);
    grid.SetRowCount(int(std::size(titles)));
    int width = 0;
    for (int row = 0; row < int(std::size(titles)); row++) {
        grid.SetRows(row, {titles[row]});
        width = std::max(width, TextWidth(titles[row], true));
    }
    grid.SetColWidths(0, width + 16);
    const int decimals = edtMiktar->Decimal;
    for (int i = 0; i < periods; i++) {
        const mps::TPeriodItem& period = plan->Stok.Periods[size_t(i)];
        const QString title = mps::PeriodTitle(plan->Stok.Params.PeriodType, period.No);
        grid.SetCells(i + 1, Titles, title);
        grid.SetColWidths(i + 1, std::max(TextWidth(title) + 16, 78));
        // In the order of the rows from Booked on: values[3], the cumulated amount, lands in row
        // Booked + 3, which is PromiseUpTo.
        const double values[] = {BookedIn(i), plan->BuSiparis[size_t(i)], period.ATP, period.CumulatedATP, period.MPS};
        for (int row = 0; row < int(std::size(values)); row++)
            grid.SetCells(i + 1, Booked + row, FormatNDSValue(values[row], decimals));
    }
    // A negative first period means there is none to go to; otherwise 1 is added for the column of
    // titles.
    if (const int first = plan ? plan->FirstPeriod() : -1; first >= 0)
        grid.MoveTo(first + 1, ThisOrder);
    const QString title = Msg(16, 3792, "State of the stock");
    // The code was emptied although the box holds text, so edtStok_KoduExit did not find the
    // stock.
    const bool unknown = asked.StokKodu.isEmpty() && !edtStok_Kodu->Text().trimmed().isEmpty();
    const QString missing = unknown ? Msg(1, 1779, "There is no such stock.")
        : !plan && isLoaded         ? Msg(39501, "No schedule was saved for the stock.")
                                    : QString();
    lblStokDurumu->SetCaption(missing.isEmpty() ? title : title + ": " + missing);
    const bool overbooked = plan && plan->PlanYetersiz;
    imgMessageError->SetVisible(overbooked);
    lblMessageError->SetVisible(overbooked);
    // Without a proposal there would be nothing to put into the order line.
    btnOnay->SetEnabled(plan && !plan->Oneriler.empty());
}

void TfrmMPSSiparis::CellLook(int col, int row, TCellLook& look)
{
    // Written blue, green, red, these are colours of the lines in MpsChartSeries: 0x9CA100 is
    // #00a19c, that of COR. The first entry only fills the place of the title row, which returns
    // before it is used.
    static constexpr TColor colours[] = {clDefault, 0x9CA100, 0x990040, 0xA86300, 0x004FFD, 0xEAC14E};
    if (row == Titles || row > Planned)
        return;
    if (col == 0) {
        look.background = colours[row];
        look.color = row == Planned ? clBlack : clWhite;
        return;
    }
    look.alignment = taRightJustify;
    // Column 1 is period 0, so the last valid column equals the number of periods. The empty
    // column shown without a plan ends here as well.
    if (!plan || size_t(col) > plan->BuSiparis.size())
        return;
    look.underline = row == Booked && BookedIn(col - 1) > 0;
    if (row == ThisOrder && plan->BuSiparis[size_t(col - 1)] > 0) {
        look.bold = true;
        look.color = clRed;
    }
}

// The orders that are due in a period.
void TfrmMPSSiparis::ShowOrders(int index)
{
    const auto day = [](QDate date) { return date.isValid() ? DateText(date.startOfDay()) : QString(); };
    const bool variants = NeededSession().Company().EsnekYap,
               projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    const mps::TStockItem& stock = plan->Stok;
    std::vector<QStringList> rows;
    for (const mps::TOrderItem& order : stock.CustomerOrders) {
        // The same choice as in BookedIn, so the list holds just the orders that make up the
        // clicked figure.
        if (order.PeriodRef != index || order.SipNo.isEmpty())
            continue;
        const TPeriodNo& period = stock.Periods[size_t(index)].No;
        // The values stand in the order in which the columns are added below, so a field has to be
        // added at the same place in both.
        rows.push_back({QString::number(period.year), QString::number(period.number), day(order.DocumentDate),
            day(order.AdjLoadDate), day(order.DeliveryDate), order.SipNo, QString::number(order.SipKont),
            asked.StokKodu, edtStokAdi->Text(), asked.YapKod, order.ProjectCode, order.CurrAccCode, order.CurrAccName,
            FormatAmount(order.Amount, {.thousands = false})});
    }
    if (rows.empty())
        return;
    TKorGridBoxParams box{.AOwner = this,
        .Caption = grdMPS->Cells(index + 1, Titles) + ' ' + Msg(16, 3646, "Orders"),
        .ListSource = std::move(rows),
        .Width = 1000,
        .Height = 400,
        .ShowButtons = false,
        .DblClkOk = false,
        .ColumnAutoWidth = false};
    const auto column = [&](const QString& title, const char* field, bool shown = true) {
        box.Columns.push_back({.Caption = title, .FieldName = field, .Width = 100, .Visible = shown});
    };
    column(Msg(16, 593, "Year"), "YIL");
    column(Msg(16, 1421, "Period"), "PERIOD_NO");
    column(Msg(-4916, "Document date"), "BELGE_TARIHI");
    column(Msg(-5063, "Loading date"), "YUKLEME_TARIHI");
    column(Msg(16, 153, "Delivery date"), "TESLIM_TARIHI");
    column(Msg(16, 154, "Order number"), "SIPARIS_NO");
    column(Msg(16, 1468, "Order line"), "SIPKONT");
    column(Msg(16, 65, "Stock code"), "STOK_KODU");
    column(Msg(16, 363, "Stock name"), "STOK_ADI");
    // A column that is not wanted is hidden, not left out, so the values after it keep their
    // places.
    column(Msg(-2228, "Variant code"), "YAPKOD", variants);
    column(Msg(16, 580, "Project code"), "PROJE_KODU", projects);
    column(Msg(16, 368, "Customer code"), "CARI_KODU");
    column(Msg(16, 2938, "Customer name"), "CARI_ADI");
    box.Columns.push_back({.Caption = Msg(16, 508, "Quantity"),
        .FieldName = "MIKTAR",
        .FieldType = ftFloat,
        .Width = 100,
        .NDSType = ndstMiktar,
        .FooterKind = fkSum});
    ShowKorGridBox(box);
}

// ---- Into the order

void TfrmMPSSiparis::btnOnayClick(TComponent*)
{
    const TPlannedDelivery wish{edtMiktar->AsFloat(), dedtTeslimTarihi->Date()};
    std::vector<TPlannedDelivery> offered;
    for (const mps::TMPSOneri& part : plan->Oneriler)
        offered.push_back({part.Miktar, part.TeslimTarihi.startOfDay()});
    // Only a single delivery with the very date and quantity wished for passes without a question.
    // For 100 wished and 60 and 40 offered the user is asked: yes takes the two parts, no keeps
    // the 100 on his date.
    const bool asWished = offered.size() == 1 && offered[0].date == wish.date && offered[0].quantity == wish.quantity;
    const int answer = asWished || !wish.date.isValid()  // without a date there is no other way
        ? int(mrYes)
        : ShowMessageDialog(Msg(16, 3786, "The schedule proposes other deliveries"), mkYesNo);
    // Any other answer leaves the window open and OrderList as it was.
    if (answer != mrYes && answer != mrNo)
        return;
    OrderList = answer == mrYes ? offered : std::vector{wish};
    ModalResult = mrOk;
}

// What the same order has been promised already. Nobody else counts lines of an order that is being typed.
static std::vector<mps::TOrderItem> TypedBeside(const TGnlKalem& asked, TGnlFat& document)
{
    std::vector<mps::TOrderItem> typed;
    for (const auto& line : document.FGnlKalemler.KlmList()) {
        // A line with a key in a finished document is taken as booked and left out here, or its
        // quantity would count twice.
        const bool booked = line->IncKeyNo && StageOf(document) == Stage::Finished;
        if (booked || line->STra_KOD != asked.STra_KOD || line->Yapkod != asked.Yapkod)
            continue;
        mps::TOrderItem& order = typed.emplace_back();
        order.SipNo = document.Ust.FatIrs_No;
        order.SipKont = line->STra_SIPKONT;
        order.Amount = line->STra_GCMIK;
        order.DocumentDate = document.Ust.Tarih.date();
        order.DeliveryDate = line->STra_testar.date();
        // A line without a loading date is taken to load on its delivery date.
        order.AdjLoadDate = (IsZeroDate(line->Irsaliyetar) ? line->STra_testar : line->Irsaliyetar).date();
        order.CurrAccCode = document.Ust.Cari.Kod;
    }
    return typed;
}

static bool ProposeDeliveries(const TScreenCall& call)
{
    const TGnlKalem& line = *call.line;
    const std::unique_ptr<TfrmMPSSiparis, void (*)(TfrmMPSSiparis*)> window(
        TForm::New<TfrmMPSSiparis>(call.owner,
            mps::TMPSSiparisSorgusu{line.STra_KOD, line.Yapkod, line.STra_GCMIK, line.Irsaliyetar.date(),
                TypedBeside(line, call.document)}),
        [](TfrmMPSSiparis* form) { form->Free(); });
    // Without mrOk the proposals of the caller stay untouched.
    if (window->ShowModal() != mrOk)
        return false;
    call.proposals->deliveries = window->OrderList;
    return true;
}

// Defined for its construction alone: nothing else here uses the name, yet it ties the MasterPlan
// screen to ProposeDeliveries.
static const TScreenEntry masterPlan{TDocScreen::MasterPlan, ProposeDeliveries};
