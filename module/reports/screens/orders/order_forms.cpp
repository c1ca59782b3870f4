/*
 * Three request forms gather the user's choices, and the report button of each packs them into an
 * options value and starts a report with it on a new report form. The base form fills the shared
 * lists and turns its controls into line options; two of the derived forms also lend it a pair of
 * edits for a difference range. A report supplies its SQL statement, declares its columns once as
 * closures, and then writes records, the closures reading whatever row or member is current. The
 * summary alone reads the whole result first, may post balances from it, and then goes through the
 * rows again.
 */
#include "module/reports/screens/orders/order_forms.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/reports/engine/orders/order_summary.h"

TOrderHeaderForm::TOrderHeaderForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId)
    : TFaturaRap_OnSorguForm(owner, name, caption, reportUnqId, fsOrders)
{
    RangesFollowFirst = true;
    OfferCustomerFields();
    OfferDocumentFields();
    FillOrderKinds(*xBelgeTipi);
    FillOrderStates(*Tipi);
    LandScape->SetItemIndex(1);
}

TOrderLineOptions TOrderHeaderForm::LineOptions() const
{
    // Only kind code '6' means customer orders; any other code puts the report on the supplier
    // side, with its own captions and no balances posted.
    return {.customerOrders = KindCode() == '6',
        .state = ChoiceOf(Tipi, TOrderState::Any),
        .differencesOnly = chk_fark_siparis->Checked()};
}

// Call it from the derived constructor's body: the edits are members of the derived form and do
// not exist while the base constructor runs. Only their addresses are kept.
void TOrderHeaderForm::SetDifferenceRange(TKorEdit& first, TKorEdit& last)
{
    // The default range starts at 1, so a remainder of 0.5 lies below it until the user lowers the
    // first bound.
    first.SetFloat(1);
    last.SetFloat(99'999'999'999'999);
    differenceRange = {&first, &last};
    // Brings both edits in line with the check box at once; the handler ignores its argument, so
    // null will do.
    chk_fark_siparisClick(nullptr);
}

TNumberRange TOrderHeaderForm::DifferenceRange() const
{
    // Needs an earlier SetDifferenceRange, since front() and back() of an empty vector are
    // undefined. The bounds are read even while the edits are disabled; differencesOnly in the
    // line options tells whether they were asked for.
    return {differenceRange.front()->AsFloat(), differenceRange.back()->AsFloat()};
}

void TOrderHeaderForm::chk_fark_siparisClick(TComponent*)
{
    // A form that set no range has an empty list here, so the shared check box works there without
    // any edits to switch.
    for (TKorEdit* bound : differenceRange)
        bound->SetEnabled(chk_fark_siparis->Checked());
}

// --- the summary

namespace {
// Amounts come from the orders list and the other columns from the query's current row, so the two
// must advance together: ReadMore fills the list in row order and WriteRecord takes one entry for
// each record.
class TOrderSummaryReport : public TOrderReport {
public:
    TOrderSummaryReport(TRaporForm& form, const TOrderSummaryOptions& chosen) : TOrderReport(form), options(chosen) {}
private:
    // A posting run also changes balances halfway through, so it does not ask for a single
    // snapshot.
    bool ReadsOneSnapshot() const override { return !options.posting; }
    QString Statement() const override { return OrderSummaryStatement(RapFrm.Data, options); }
    void ReadMore() override;
    void DeclareColumns() override;
    void AmountColumns(const TOrderAmounts& amounts, TNDSType kind, const std::array<int, 4>& titles);
    void WriteRecord() override;
    // A copy, so that later changes on the form do not reach a report that is already running.
    const TOrderSummaryOptions options;
    std::vector<TOrderBalance> orders;  // one for each row
    size_t next = 0;
    // The amount columns hold references into this member, so a new row must be assigned over it
    // in place.
    TOrderBalance order;
};

void TOrderSummaryReport::ReadMore()
{
    // Every row becomes an entry, even an order that will not be listed, and posting receives that
    // whole list.
    for (; !StQuery->Eof(); StQuery->Next())
        orders.push_back(ReadOrderBalance(*StQuery, options));
    // The loop left the query at its end; rewinding lets the records be written from the row that
    // belongs to orders[0].
    StQuery->First();
    if (options.posting && !Terminated())  // orders to suppliers post nothing: they only take the last posting back
        PostOrderBalances(options.lines.customerOrders ? orders : std::span<TOrderBalance>(), Today());
}

// The titles stand for ordered, delivered, returned and remaining, in that order; the third is
// passed even when returns are not counted and is then skipped. The closures outlive this call and
// refer to the caller's object, so amounts must be a member such as order.lira, never a temporary.
void TOrderSummaryReport::AmountColumns(const TOrderAmounts& amounts, TNDSType kind, const std::array<int, 4>& titles)
{
    SumColumn(InvoiceText(titles[0]), kind, [&amounts] { return amounts.ordered; });
    SumColumn(InvoiceText(titles[1]), kind, [&amounts] { return amounts.delivered; });
    if (options.lines.CountsReturns())
        SumColumn(InvoiceText(titles[2]), kind, [&amounts] { return amounts.returned; });
    SumColumn(InvoiceText(titles[3]), kind, [&amounts] { return amounts.Remaining(); });
}

void TOrderSummaryReport::DeclareColumns()
{
    RapFrm.SetCaption(InvoiceText(options.lines.customerOrders ? 1231 : 3380));
    OrderColumns(Msg(927, "Order no"));
    TextColumn(Msg(503, "Date"), DateOf("TARIH"));
    TextColumn(Msg(519, "Delivery date"), DateOf("SIPARIS_TEST"));
    AmountColumns(order.lira, ndstTutar, {1241, 1240, 541, 1246});
    // The same two conditions under which ReadMore hands the orders over for posting; in other
    // runs these columns are left out.
    if (options.posting && options.lines.customerOrders) {
        NumberColumn(Msg(1234, "Credit balance"), ndstTutar, [this] { return order.credit; });
        SumColumn(Msg(-621, "Net balance"), ndstTutar, [this] { return order.net; });
    }
    TextColumn(Msg(521, "Due date"), DateOf("ODEMETARIHI"));
    if (options.currency) {
        LinkedColumn(Msg(513, "Currency"), TextOf("DOVIZTIP"), ActDovizIsim);
        AmountColumns(order.currency, ndstDovTutar, {1986, 1987, 4944, 1988});
    }
    LinkedColumn(Msg(1588, "Project code"), TextOf("PROJE_KODU"), ActProje);
    if (options.common.SubeDahil)
        BranchColumns();
}

void TOrderSummaryReport::WriteRecord()
{
    // The index moves on before the listed test, because a skipped order still uses up its row.
    // With A, B and C where B is not listed, C still takes entry 2; advancing only for written
    // lines would give it B's amounts. at() throws if there are more records than entries.
    order = orders.at(next++);
    if (order.listed)
        WriteLine();
}

// Asked twice, when the box is ticked and when the report starts, and both times for the session's
// work date.
Verdict MayPostOrderBalances() { return CheckDateLockForDate({1, 27}, poRecord, NeededSession().WorkDate()); }
}

TSiparis_icmali::TSiparis_icmali(TComponent* owner)
    : TOrderHeaderForm(owner, "Siparis_icmali", 28500, "6F402736-251C-41E6-B0B0-9248FDEDB103")
{
    // The summary's range is an amount, while the form with lines sets a quantity range through
    // the same call.
    SetDifferenceRange(*fark_tutari__1, *fark_tutari__2);
    cari_bakiye->SetWordWrap(true);
    cari_bakiye->SetVisible(false);
}

void TSiparis_icmali::Cariye_isleClick(TComponent*)
{
    // A refused tick is taken back before the message appears. Should that raise the click again,
    // the inner call finds the box unticked and merely hides the label.
    if (Cariye_isle->Checked())
        if (const Verdict may = MayPostOrderBalances(); !may) {
            Cariye_isle->SetChecked(false);
            ShowMessageDialog(may.reason, mkWarning);
        }
    // Reads the box afresh, so the label stays hidden after a refusal.
    cari_bakiye->SetVisible(Cariye_isle->Checked());
}

void TSiparis_icmali::RaporBtn1Click(TComponent*)
{
    const TOrderSummaryOptions options{.common = Secenekler(),
        .lines = LineOptions(),
        .remaining = DifferenceRange(),
        .posting = Cariye_isle->Checked(),
        .currency = chk_doviz_basilsin->Checked(),
        .deliveryCustomer = TesCariBas->Checked(),
        .currencyAfterDiscounts = chkDovTesTutIskontolu->Checked()};
    // The work date or the lock may have changed since the box was ticked. Without posting, a
    // default Verdict stands in and has to count as consent.
    if (const Verdict may = options.posting ? MayPostOrderBalances() : Verdict(); !may)
        RaiseWarning(may.reason);
    // The report is handed over as a unique_ptr, so the form keeps no hold on it after this call.
    TRaporThread::Start(std::make_unique<TOrderSummaryReport>(NewRaporForm(), options));
}

// --- with lines

namespace {
// Works row by row, one order line at a time, with nothing carried over between records.
class TDetailedOrdersReport : public TOrderReport {
public:
    TDetailedOrdersReport(TRaporForm& form, const TOrderDetailOptions& chosen) : TOrderReport(form), options(chosen) {}
private:
    QString Statement() const override { return DetailedOrdersStatement(RapFrm.Data, options); }
    void DeclareColumns() override;
    void AmountColumns(const char* price, TNDSType kind, const QString& whole, const QString& remaining);
    void WriteRecord() override
    {
        // The range is compared with the quantity before the unit factor: 7 left at a factor of 12
        // is tested as 7, though its column shows 84.
        if (!options.lines.differencesOnly || options.remaining.Holds(RemainingQuantity()))
            WriteLine();
    }
    const TOrderDetailOptions options;
};

void TDetailedOrdersReport::DeclareColumns()
{
    RapFrm.SetCaption(InvoiceText(options.lines.customerOrders ? 1229 : 3677));
    OrderColumns(Msg(927, "Order no"));
    TextColumn(Msg(503, "Date"), DateOf("TARIH"));
    TextColumn(Msg(519, "Delivery date"), DateOf("STHAR_TESTAR"));
    LinkedColumn(Msg(500, "Stock code"), TextOf("STOK_KODU"), ActStsabit);
    TextColumn(Msg(923, "Stock name"), GoodsName());
    VariantColumns();
    // The unit factor goes to the quantity columns only; the amounts below multiply the price by
    // unconverted quantities.
    QuantityColumns(options.lines.CountsReturns(), Msg(994, "Open"), NumberOf("BIRIM_ORANI"));
    AmountColumns("STHAR_NF", ndstTutar, Msg(1228, "Order amount"), Msg(1227, "Remaining amount"));
    if (options.currency) {
        LinkedColumn(Msg(513, "Currency"), TextOf("STHAR_DOVTIP"), ActDovizIsim);
        AmountColumns(
            "STHAR_DOVFIAT", ndstDovTutar, Msg(1986, "Ordered in currency"), Msg(1990, "Remaining in currency"));
    }
    LinkedColumn(Msg(1588, "Project code"), TextOf("KALEM_PROJE"), ActProje);
    if (options.common.SubeDahil)
        BranchColumns();
}

// A parcel is counted in a quantity that its price is not for: no amount remains of it.
void TDetailedOrdersReport::AmountColumns(
    const char* price, TNDSType kind, const QString& whole, const QString& remaining)
{
    // Holds the price as a closure, so it is read anew for each row and not when the columns are
    // declared. At a price of 2.5, with 10 ordered, 4 delivered and 1 returned, the remaining
    // amount is 2.5 * 7 = 17.5.
    const auto times = [each = NumberOf(price)](double quantity) { return double((long double)each() * quantity); };
    SumColumn(whole, kind, [times, quantity = NumberOf("STHAR_GCMIK")] { return times(quantity()); });
    SumColumn(remaining, kind,
        [this, times, parcel = NumberOf("KOLI")] { return parcel() ? 0 : times(RemainingQuantity()); });
}
}

TSiparis_icmali_Detayli::TSiparis_icmali_Detayli(TComponent* owner)
    : TOrderHeaderForm(owner, "Siparis_icmali_Detayli", 28501, "969023BD-A168-4169-A037-41AD8A3AE736")
{
    SetDifferenceRange(*fark_miktari__1, *fark_miktari__2);
    FillReservations(*rdg_stok);
    FillUnits(*olcu_birimi);
}

void TSiparis_icmali_Detayli::RaporBtn1Click(TComponent*)
{
    // Not const, because LineOptions fills only what all order forms share; reservation, unit and
    // transfers come from this form's own controls and are added below.
    TOrderDetailOptions options{.common = Secenekler(),
        .lines = LineOptions(),
        .deliveryCustomer = TesCariBas->Checked(),
        .currency = chk_doviz_basilsin->Checked(),
        .remaining = DifferenceRange()};
    options.lines.reservation = ChoiceOf(rdg_stok, TReservation::Any);
    // Passed on as a position: 0, 1 or 2 for the items "1", "2" and "3".
    options.lines.unit = olcu_birimi->ItemIndex();
    options.lines.transfersDeliver = chkDatKayitlariTeslim->Checked();
    TRaporThread::Start(std::make_unique<TDetailedOrdersReport>(NewRaporForm(), options));
}

// --- with deliveries

namespace {
// Writes one row for each movement of an order line and keeps a running remainder between rows.
// The statement must therefore deliver the rows of a line next to each other and in the order in
// which they are to be counted down.
class TDeliveryDetailsReport : public TOrderReport {
public:
    TDeliveryDetailsReport(TRaporForm& form, const TOrderDetailOptions& chosen) : TOrderReport(form), options(chosen) {}
private:
    QString Statement() const override { return DeliveryDetailsStatement(RapFrm.Data, options); }
    bool HasTotalLine() const override { return false; }
    void DeclareColumns() override;
    void MovementColumns();
    QString MovementKind() const;
    void WriteRecord() override;
    const TOrderDetailOptions options;
    // KALEM_NO of the previous row. It starts at 0, so the first record opens a new line as long
    // as its key is not 0.
    int line = 0;
    bool firstOfLine = false;
    long double before = 0, moved = 0;  // in the chosen unit; a return moves backwards
};

void TDeliveryDetailsReport::DeclareColumns()
{
    // Evaluated while a row is being written, so WriteRecord has to set firstOfLine before it
    // calls WriteLine.
    const TShown first = [this] { return firstOfLine; };
    RapFrm.SetCaption(Msg(87, "Orders with their deliveries"));
    OrderColumns(Msg(525, "Order number"), first);
    LinkedColumn(Msg(500, "Stock code"), TextOf("STOK_KODU"), ActStsabit, first);
    TextColumn(Msg(923, "Stock name"), Only(first, GoodsName()));
    VariantColumns(first);
    TextColumn(Msg(528, "Order date"), Only(first, DateOf("STHAR_TARIH")));
    if (options.deliveryDates) {
        TextColumn(Msg(2055, "Agreed date"), Only(first, DateOf("KALEM_TERMIN")));
        TextColumn(Msg(1608, "Promised date"), Only(first, DateOf("STHAR_TESTAR")));
    }
    // On a line's first row this is the full order; on later rows it is what the movements above
    // have left open.
    NumberColumn(Msg(992, "Ordered"), ndstMiktar, [this] { return double(before); });
    SumColumn(Msg(993, "Delivered"), ndstMiktar, [this] { return double(moved); });
    // What is left of a line stands on each of its rows, and counts once.
    SumColumn(
        Msg(1246, "Difference"), ndstMiktar, [this] { return double(before - moved); },
        [this] { return double((firstOfLine ? before : 0) - moved); });
    MovementColumns();
    LinkedColumn(Msg(1588, "Project code"), TextOf("KALEM_PROJE"), ActProje);
    if (options.common.SubeDahil)
        BranchColumns();
}

void TDeliveryDetailsReport::MovementColumns()
{
    // An order line without movements still has a row, with HAR_NO null.
    const TShown any = [&movement = Field("HAR_NO")] { return !movement.IsNull(); };
    if (options.deliveryDates)
        TextColumn(Msg(2058, "Delivered on"), DateOf("HAR_FIILI"));
    else
        TextColumn(Msg(519, "Delivery date"), Only(any, DateOf("STHAR_TESTAR")));
    // Affects the shown text only: MovementLink opens the document by HAR_FISNO even where the
    // official number is displayed.
    const auto number = [this, &official = Field("HAR_RESMI_NO"), &own = Field("HAR_FISNO")] {
        return (options.common.ResmiBelgeGosterilsin && !official.IsNull() ? official : own).AsString();
    };
    TextColumn(Msg(1192, "Delivery document"), number, MovementLink());
    // MovementKind names one of four kinds whatever the fields hold, so rows without a movement
    // must be kept away from it.
    TextColumn(Msg(530, "Type"), Only(any, [this] { return MovementKind(); }));
    TextColumn(Msg(529, "Dispatch date"), DateOf("HAR_TARIH"));
}

QString TDeliveryDetailsReport::MovementKind() const
{
    const bool waybill = Field("HAR_BGTIP").AsString() == u"I";
    if (Field("HAR_IADE").AsInteger())
        return waybill ? Msg(2018, "Return waybill") : Msg(897, "Return invoice");
    return waybill ? Msg(684, "Waybill") : Msg(685, "Invoice");
}

void TDeliveryDetailsReport::WriteRecord()
{
    const long double factor = Field("BIRIM_ORANI").AsFloat();
    const int key = Field("KALEM_NO").AsInteger();
    firstOfLine = std::exchange(line, key) != key;
    // Must run before moved is overwritten, as it subtracts the previous row's movement. Order 10,
    // deliver 4, take back 1, deliver 5: before is 10, 6, 7 and moved is 4, -1, 5, so the
    // difference shows 6, 7, 2. Its sum takes 10 - 4, then 1, then -5, which gives the same final
    // 2.
    before = firstOfLine ? Field("SIPARIS_MIK").AsFloat() * factor : before - moved;
    moved = Field("HAR_MIK").AsFloat() * (Field("HAR_IADE").AsInteger() ? -factor : factor);
    WriteLine();
}
}

// Sets no difference range and so must not call DifferenceRange; the shared check box only sets
// differencesOnly here.
TTeslim_Detayli_sip_icm::TTeslim_Detayli_sip_icm(TComponent* owner)
    : TOrderHeaderForm(owner, "Teslim_Detayli_sip_icm", 87, "37C12469-09AE-4A69-B020-C7154FB5C1FF")
{
    FillReservations(*rdg_stok);
    FillUnits(*olcu_birimi);
    testar__1->SetEditMask(GetDateEditMask());
    testar__2->SetEditMask(GetDateEditMask());
    chk_ResmiBelgeGosterilsin->SetVisible(true);
}

void TTeslim_Detayli_sip_icm::FormCreate(TComponent* sender)
{
    TOrderHeaderForm::FormCreate(sender);
    // Called by hand so that the delivery customer edits suit the kind of order the form opens
    // with, before the user changes anything.
    xBelgeTipiChange(sender);
}

void TTeslim_Detayli_sip_icm::xBelgeTipiChange(TComponent*)
{
    // Disabling the edits also drops their contents from the report, since RangeOf gives no bounds
    // for a disabled edit.
    EnableParts(*this, {"tescarikod__1", "tescarireh1", "tescarikod__2", "tescarireh2"},
        LineOptions().OwnSideHas("FARKLI_TESLIM_YERI"));
}

void TTeslim_Detayli_sip_icm::RaporBtn1Click(TComponent*)
{
    TOrderDetailOptions options{.common = Secenekler(),
        .lines = LineOptions(),
        .deliveryCustomer = TesCariBas->Checked(),
        .deliveryDates = siparistestar->Checked(),
        .byDeliveryDate = chkOrderSipTesTar->Checked(),
        .deliveryCustomers = RangeOf(tescarikod__1, tescarikod__2),
        .firstDelivery = testar__1->Date(),
        .lastDelivery = testar__2->Date()};
    options.lines.reservation = ChoiceOf(rdg_stok, TReservation::Any);
    options.lines.unit = olcu_birimi->ItemIndex();
    options.lines.transfersDeliver = chkDatKayitlariTeslim->Checked();
    TRaporThread::Start(std::make_unique<TDeliveryDetailsReport>(NewRaporForm(), options));
}
