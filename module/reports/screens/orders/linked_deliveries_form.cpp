/*
 * Lists order lines together with their deliveries, and holds the form that collects the many
 * choices for it. Each row of the statement goes through a TDeliveryWalk, which decides whether
 * the row gives a line and keeps the figures to show and the totals. The columns are declared once
 * with references into that walk, so they pick up its current figures whenever a line is written.
 * At the end the walk's totals replace those in the frame's line of totals.
 */
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/reports/engine/orders/linked_deliveries.h"
#include "module/reports/screens/orders/line_forms.h"

namespace {
class TLinkedDeliveriesReport : public TOrderReport {
public:
    TLinkedDeliveriesReport(TRaporForm& form, const TLinkedDeliveryOptions& chosen)
        : TOrderReport(form), options(chosen)
    {}
private:
    QString Statement() const override { return LinkedDeliveriesStatement(options); }
    void DeclareColumns() override;
    void LineColumns();
    void NumberColumns();
    using TStage = TOrderPart TDeliveryWalk::TColumns::*;
    // The stage picks a part of the walk's columns and the measure a number in that part. The same
    // pair of pointers addresses the figure in walk.shown and in walk.totals.
    void PartColumn(int title, TStage stage, long double TOrderPart::*measure);
    void WriteRecord() override
    {
        // Take has to see each row once and in order, because the walk carries state such as
        // firstOfLine from row to row.
        if (walk.Take(*StQuery))
            WriteLine();
    }
    void CompleteTotals(std::vector<TFreeCell>& cells) override;
    const TLinkedDeliveryOptions options;
    // Must be declared after options, from which it is built: members are initialised in the order
    // of their declaration.
    TDeliveryWalk walk{options};
    // The pointers lead into walk, a member of the same object, so they stay valid and show the
    // final sums when the totals are written.
    std::map<size_t, const long double*> totals;  // by the places of their columns
};

void TLinkedDeliveriesReport::DeclareColumns()
{
    RapFrm.SetCaption(Msg(88, "Order lines with their deliveries"));
    LineColumns();
    NumberColumns();
    TextColumn(Msg(1122, "Customer name"), ShownCustomerName());
    LinkedColumn(Msg(1588, "Project code"), TextOf("KALEM_PROJE"), ActProje);
    if (options.producer)
        TextColumn(Msg(861, "Maker's code"), TextOf("URETICI_KODU"));
    BranchColumns();
}

void TLinkedDeliveriesReport::LineColumns()
{
    // Asked again for each line. An order line that is listed with three deliveries shows its
    // order number and date on the first of them only, while the delivery cells are filled on all
    // three.
    const TShown first = [this] { return walk.firstOfLine; };
    LinkedColumn(Msg(1121, "Customer code"), ShownCustomer(), ActCasabit, first);
    TextColumn(Msg(525, "Order number"), Only(first, TextOf("FISNO")), DocumentLink());
    TextColumn(Msg(1192, "Delivery document"), TextOf("HAR_FISNO"), MovementLink());
    TextColumn(Msg(3240, "Delivered on"), DateOf("HAR_TARIH"));
    LinkedColumn(Msg(500, "Stock code"), TextOf("STOK_KODU"), ActStsabit);
    const bool cardNames = options.lines.OwnSideHas("EK_ALAN");  // then the line's text is no name
    // Both sources are captured, and the choice is made line by line: the order's own text on the
    // first line, the name from the stock card on the others or when cardNames is set.
    TextColumn(Msg(923, "Stock name"), [first, cardNames, own = GoodsName(), card = TextOf("STOK_ADI")] {
        return first() && !cardNames ? own() : card();
    });
    VariantColumns(first);
    TextColumn(Msg(528, "Order date"), Only(first, DateOf("STHAR_TARIH")));
    if (options.deliveryDates) {
        TextColumn(Msg(2055, "Agreed date"), DateOf("ISTTAR"));
        TextColumn(Msg(1608, "Promised date"), DateOf("TESTAR"));
    }
}

void TLinkedDeliveriesReport::NumberColumns()
{
    struct TTitles {
        TStage stage;
        int quantity, amount, currency;
    };
    // The order of this list is the order of the columns.
    std::vector<TTitles> stages{{&TDeliveryWalk::TColumns::before, 992, 1228, 1986},
        {&TDeliveryWalk::TColumns::delivered, 993, 1186, 1987}, {&TDeliveryWalk::TColumns::returned, 4945, 4948, 4944},
        {&TDeliveryWalk::TColumns::remaining, 1188, 1227, 1988}};
    // Removes the returned stage by its position, 2, so a stage inserted before it in the list
    // would shift what is erased.
    if (!options.lines.CountsReturns())
        stages.erase(stages.begin() + 2);
    for (const TTitles& titles : stages) {
        PartColumn(titles.quantity, titles.stage, &TOrderPart::quantity);
        if (options.amounts)
            PartColumn(titles.amount, titles.stage, &TOrderPart::amount);
    }
    if (!options.currency)
        return;
    LinkedColumn(Msg(513, "Currency"), TextOf("STHAR_DOVTIP"), ActDovizIsim);
    // A second pass, so that the currency amounts stand together behind the currency they are in.
    for (const TTitles& titles : stages)
        PartColumn(titles.currency, titles.stage, &TOrderPart::currency);
}

void TLinkedDeliveriesReport::PartColumn(int title, TStage stage, long double TOrderPart::*measure)
{
    const bool quantity = measure == &TOrderPart::quantity;
    // The amounts of the stage before delivery appear on the first line of an order line and are
    // blank on the rest; the quantity of that stage appears on each.
    const bool onceALine = !quantity && stage == &TDeliveryWalk::TColumns::before;
    const TNDSType kind = quantity ? ndstMiktar : measure == &TOrderPart::amount ? ndstTutar : ndstDovTutar;
    // Has to come before SumColumn: the count is then still the index of the column about to be
    // added.
    totals[ColumnCount()] = &(walk.totals.*stage.*measure);
    // Captured by reference, since a copy would keep the figure from the time of declaration.
    SumColumn(InvoiceText(title), kind, [this, onceALine, &value = walk.shown.*stage.*measure] {
        return onceALine && !walk.firstOfLine ? Blank : double(value);
    });
}

// The base goes first, because its values are then overwritten. Only the value of a cell changes,
// so its kind and its link stay, and the cells must still be in the places of the columns.
void TLinkedDeliveriesReport::CompleteTotals(std::vector<TFreeCell>& cells)
{
    TOrderReport::CompleteTotals(cells);
    for (const auto& [place, total] : totals)
        cells[place].value = double(*total);
}
}

const TPickerDef TTeslim_Baglantili_siparis_Rap::Depots{"STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#731"}},
    "#508", "SUBE_KODU IN (SELECT SUBE_KODU FROM RAPORSUBELER)"};
const TPickerDef TTeslim_Baglantili_siparis_Rap::Projects{
    "PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#731"}}, "#1588", "TUR = 'M'"};

TTeslim_Baglantili_siparis_Rap::TTeslim_Baglantili_siparis_Rap(TComponent* owner)
    : TLineRangesForm(owner, "Teslim_Baglantili_siparis_Rap", 88, "FC6A98C6-962D-4232-A14A-C82717AE666E", fsNone)
{
    const bool ordersAreApproved = GetCachedParamQuery(PRM_SFATURA)->IsOn("ALISLAR_BASILSIN")
        || GetCachedParamQuery(PRM_AFATURA)->IsOn("C_YEDEK18");
    // The base constructor has already placed TabSheet2, so its index can be built upon.
    TabSheet3->SetPageIndex(TabSheet2->PageIndex() + 1);
    FillOrderKinds(*belge_tipi);
    FillOrderStates(*xtipi);
    // The enumerators serve as item indexes, so the three titles must keep the order of
    // TOrderApproval. Approved is preset if either of the two parameters is on.
    OfferChoices(*xOnay, {1175, 3295, 3296}, int(ordersAreApproved ? TOrderApproval::Approved : TOrderApproval::Any));
    OfferChoices(*xKesinPlan, {1175, 3070, 3650}, int(TDeliveryPlan::Any));
    FillUnits(*olcu_birimi);
    SpanThisYear(*testar__1, *testar__2);
    JoinRange(*siparis_nosu__1, *Siparis_nosu__2);
    // PickInto writes the picked number through this pointer, so each button needs it before its
    // first click.
    xReh_Sip_Kod_1->LUCustomEdit = siparis_nosu__1.get();
    xReh_Sip_Kod_2->LUCustomEdit = Siparis_nosu__2.get();
    chk_tutar_Basilsin->SetChecked(true);
    EnableParts(*this, {"projekod1__1", "ProjeRehberi1", "projekod1__2", "ProjeRehberi2"},
        NeededSession().State().ProjeUygulamasiVar == 'E');
}

TOrderLineOptions TTeslim_Baglantili_siparis_Rap::LineOptions() const
{
    return {.customerOrders = Sales(),
        .state = ChoiceOf(xtipi, TOrderState::Any),
        .unit = olcu_birimi->ItemIndex(),
        .transfersDeliver = chkDatKayitlariTeslim->Checked(),
        .differencesOnly = chbFarkVerenler->Checked()};
}

void TTeslim_Baglantili_siparis_Rap::belge_tipiChange(TComponent*)
{
    EnableParts(*this, {"tescarikod__1", "tescarireh1", "tescarikod__2", "tescarireh2"},
        LineOptions().OwnSideHas("FARKLI_TESLIM_YERI"));
}

// An order's type says either that it is closed, or how its approval stands.
void TTeslim_Baglantili_siparis_Rap::xtipiChange(TComponent*)
{
    xOnay->SetEnabled(LineOptions().state != TOrderState::Closed);
    // RaporBtn1Click reads the box even while it is disabled, so an earlier choice would go on
    // restricting closed orders.
    if (!xOnay->Enabled())
        xOnay->SetItemIndex(int(TOrderApproval::Any));
}

void TTeslim_Baglantili_siparis_Rap::xReh_Sip_KodClick(TComponent* button)
{
    // The kind is read at the click, so the picker offers orders of the kind that is chosen now.
    PickInto(button,
        {.table = "SIPREHBER",
            .columns = {{"FATIRS_NO", "#525"}, {"TARIH", "#528"}, {"CARI_KODU", "#943"}},
            .restriction = {"FTIRSIP = $1", {LineOptions().Kind()}},
            .caption = Msg(525, "Order number")});
}

void TTeslim_Baglantili_siparis_Rap::RaporBtn1Click(TComponent*)
{
    const auto numbers = [](const TKorEdit* first, const TKorEdit* last) {
        return TNumberRange{first->AsFloat(), last->AsFloat()};
    };
    // DayOf raises while the options are being built, so a missing first or last day ends the
    // click before a report form is made.
    const TLinkedDeliveryOptions options{.lines = LineOptions(),
        .approval = ChoiceOf(xOnay, TOrderApproval::Waiting),
        .plan = ChoiceOf(xKesinPlan, TDeliveryPlan::Firm),
        .numbers = RangeOf(siparis_nosu__1, Siparis_nosu__2),
        .customers = RangeOf(cari_kodu__1, cari_kodu__2),
        .stocks = RangeOf(stok_kodu__1, Stok_kodu__2),
        .producers = RangeOf(Uretici_kodu__1, Uretici_kodu__2),
        .projects = RangeOf(projekod1__1, projekod1__2),
        .deliveryCustomers = RangeOf(tescarikod__1, tescarikod__2),
        .cards = CardRanges(),
        .firstDay = DayOf(*Tarih__1),
        .lastDay = DayOf(*tarih__2),
        .firstDelivery = testar__1->Date(),
        .lastDelivery = testar__2->Date(),
        .firstDepot = Depokodu__1->Text().toInt(),
        .lastDepot = depokodu__2->Text().toInt(),
        .variantCondition = VariantCondition(*FrYapKod, "SIPATRA.YAPKOD"),
        .before = numbers(Siparis_Miktari__1, Siparis_Miktari__2),
        .delivered = numbers(Teslim_miktari__1, Teslim_miktari__2),
        .remaining = numbers(Bakiye_Miktari__1, Bakiye_Miktari__2),
        .remainingAmount = numbers(Bakiye_tutari__1, Bakiye_tutari__2),
        .amounts = chk_tutar_Basilsin->Checked(),
        .currency = chk_doviz_basilsin->Checked(),
        .afterDiscounts = chbIskontoDusulsun->Checked(),
        .deliveryDates = siparistestar->Checked(),
        .deliveryCustomer = TesCariBas->Checked(),
        .producer = chkUreticiKodu->Checked()};
    TRaporThread::Start(std::make_unique<TLinkedDeliveriesReport>(NewRaporForm(), options));
}
