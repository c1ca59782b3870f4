/*
 * Builds two reports that list orders stock by stock, one over the customers and one for a single
 * customer, and the forms that start them. A click on the report button turns the controls into an
 * options struct, of which the report keeps a const copy, so its thread never has to touch a
 * control. Both reports switch off the frame's line of totals. The first writes a subtotal where a
 * group of rows ends, and the second closes with the amounts and the account balance of its
 * customer.
 */
#include "module/reports/screens/orders/item_forms.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"

// The controls used here are members of this class and so exist before this body runs. Those of a
// derived form do not exist yet, so their setup belongs in the derived constructor.
TOrderItemForm::TOrderItemForm(
    TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode)
    : TOnePageReportForm(owner, name, caption, reportUnqId, mode)
{
    FillOrderKinds(*belge_tipi);
    FillOrderStates(*xtipi);
    FillReservations(*rdg_stok);
}

void TOrderItemForm::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(TabSheet1);
}

// The check box is a parameter because each derived form declares its own. Item 0 of belge_tipi
// means customer orders, and another index, -1 included, does not. The unit is left at its
// default; the form of one customer sets it afterwards.
TOrderLineOptions TOrderItemForm::LineOptions(const TCheckBox& differencesOnly) const
{
    return {.customerOrders = belge_tipi->ItemIndex() == 0,
        .state = ChoiceOf(xtipi, TOrderState::Any),
        .reservation = ChoiceOf(rdg_stok, TReservation::Any),
        .differencesOnly = differencesOnly.Checked()};
}

// --- of all customers

namespace {
struct TItemReportOptions {
    TOrderLineOptions lines;
    TTextBounds stocks;
    QString variantCondition;
    // When set, the balance is a column of each line and no subtotals are written; otherwise it
    // stands in the subtotal.
    bool cumulative;
};

class TOrdersByItemReport : public TOrderReport {
public:
    TOrdersByItemReport(TRaporForm& form, const TItemReportOptions& chosen) : TOrderReport(form), options(chosen) {}
private:
    QString Statement() const override
    {
        return OrdersByItemStatement(options.lines, options.stocks, options.variantCondition, options.cumulative);
    }
    // WriteSubtotal sets the sums back to 0, so a grand total taken from them would cover only the
    // rows since the last subtotal.
    bool HasTotalLine() const override { return false; }
    void DeclareColumns() override;
    void WriteRecord() override;
    void WriteSubtotal();
    const TItemReportOptions options;
    size_t firstQuantity = 0;  // its place among the columns
};

void TOrdersByItemReport::DeclareColumns()
{
    RapFrm.SetCaption(Msg(1210, "Orders by stock") + " ( " + options.stocks.from + " ) ");
    LinkedColumn(Msg(1039, "Stock code"), TextOf("STOK_KODU"), ActStsabit);
    TextColumn(Msg(1575, "Stock name"), GoodsName());
    VariantColumns();
    LinkedColumn(Msg(1121, "Customer code"), TextOf("CARI_KODU"), ActCasabit);
    TextColumn(Msg(1122, "Customer name"), CustomerName());
    // Must stay directly before QuantityColumns: the count of columns declared so far is the index
    // of the next one, and WriteSubtotal aligns its sums by it.
    firstQuantity = ColumnCount();
    QuantityColumns(options.lines.CountsReturns(), Msg(1246, "Difference"), [] { return 1; });
    // This column would follow the quantities, which WriteSubtotal expects to come last; that does
    // no harm because no subtotal is written in this mode.
    if (options.cumulative)
        NumberColumn(Msg(1188, "Balance"), ndstMiktar, NumberOf("STOK_MIK"));
}

void TOrdersByItemReport::WriteRecord()
{
    if (!options.lines.differencesOnly || RemainingQuantity() != 0)
        WriteLine();
    // Checked for rows without a line too. If the last row of a group has no remaining quantity
    // and is filtered out, the group still gets its subtotal.
    if (!options.cumulative && Field("GRUP_SONU").AsInteger())
        WriteSubtotal();
}

// The quantities are this report's only sums, and its last columns.
void TOrdersByItemReport::WriteSubtotal()
{
    std::vector<TFreeCell> cells{
        {Msg(1188, "Balance")}, {Field("STOK_MIK").AsFloat(), ndstMiktar}, {Msg(934, "Total")}};
    // Pads with empty cells up to the first quantity. A firstQuantity below 3 would cut off the
    // titles set above.
    cells.resize(firstQuantity);
    // Slots start at 1 and follow the order of the columns: with firstQuantity 4 and 7 columns,
    // slots 1 to 3 fill cells 4 to 6. The exchange also clears each sum, so that the next group
    // starts from 0.
    for (size_t slot = 1; cells.size() < ColumnCount(); slot++)
        cells.push_back({double(std::exchange(RapFrm.Agg_Genel[slot][0], 0)), ndstMiktar});
    WriteFreeLine(cells, rlTotal);
}
}

TMal_Bazinda_siparis::TMal_Bazinda_siparis(TComponent* owner)
    : TOrderItemForm(owner, "Mal_Bazinda_siparis", 1210, "D7416CE9-919D-462B-8D9B-685DE2E49D7C", fsNone)
{
    FrYapKod->SetVisible(NeededSession().Company().EsnekYap);
}

void TMal_Bazinda_siparis::RaporBtn1Click(TComponent*)
{
    // The condition names SIPATRA.YAPKOD, so it fits only a statement that has SIPATRA among its
    // tables.
    const TItemReportOptions options{.lines = LineOptions(*chk_fark_siparis),
        .stocks = RangeOf(STOK_kodu__1, STOK_kodu__2),
        .variantCondition = VariantCondition(*FrYapKod, "SIPATRA.YAPKOD"),
        .cumulative = kumule->Checked()};
    TRaporThread::Start(std::make_unique<TOrdersByItemReport>(NewRaporForm(), options));
}

// --- of one customer

namespace {
struct TCustomerReportOptions {
    TOrderLineOptions lines;
    QString customer, stockGroup;
    bool allBranches;
};

// Serves the form as a test that the customer exists and ReadMore as the source of name and
// balance, which are read by position. A NULL counts as 0: debit 500 and credit 800 give -300.
QString CustomerCardStatement(const QString& code)
{
    return Sql(
        "SELECT CARI_ISIM, COALESCE(CM_BORCT, 0) - COALESCE(CM_ALACT, 0) FROM CASABIT WHERE CARI_KOD = %1", code);
}

class TOrdersOfCustomerReport : public TOrderReport {
public:
    TOrdersOfCustomerReport(TRaporForm& form, const TCustomerReportOptions& chosen)
        : TOrderReport(form), options(chosen)
    {}
private:
    QString Statement() const override
    {
        return OrdersOfCustomerStatement(options.lines, options.customer, options.stockGroup, options.allBranches);
    }
    bool HasTotalLine() const override { return false; }
    void ReadMore() override;
    void DeclareColumns() override;
    void WriteRecord() override;
    void WriteClosing() override;
    const TCustomerReportOptions options;
    QString name;
    double balance = 0;                                    // of his account; above 0 he owes
    long double ordered = 0, delivered = 0, returned = 0;  // with VAT; also of the stocks that are not listed
};

// Has to run before DeclareColumns, which puts the name into the caption. If no card is found, the
// name stays empty, the balance stays 0 and the report goes on.
void TOrdersOfCustomerReport::ReadMore()
{
    if (TXQuery card; card.RecSQL(CustomerCardStatement(options.customer))) {
        name = card.Fields(0).AsString();
        balance = card.Fields(1).AsFloat();
    }
}

void TOrdersOfCustomerReport::DeclareColumns()
{
    // remove() changes the string it is called on, hence the copy; WriteClosing prints the name
    // with its '&'.
    RapFrm.SetCaption(Msg(100, "Orders of a customer") + " ( " + QString(name).remove('&') + " ) ");
    LinkedColumn(Msg(500, "Stock code"), TextOf("STOK_KODU"), ActStsabit);
    TextColumn(Msg(923, "Stock name"), GoodsName());
    VariantColumns();
    // A function and not a number, so each line is converted with the BIRIM_ORANI of its own row:
    // 24 at a factor of 0.5 shows 12.
    const TNumberValue factor = NumberOf("BIRIM_ORANI");
    QuantityColumns(options.lines.CountsReturns(), Msg(1246, "Difference"), factor);
    for (const auto& [title, field] : {std::pair{1000, "SATICI_MIK"}, {1001, "MUSTERI_MIK"}, {1002, "STOK_MIK"}})
        SumColumn(
            InvoiceText(title), ndstMiktar, [factor, quantity = NumberOf(field)] { return quantity() * factor(); });
}

void TOrdersOfCustomerReport::WriteRecord()
{
    // Added ahead of the filter below. A row with 100 ordered and 100 delivered may get no line,
    // but both closing amounts still grow by 100.
    ordered += Field("SIPARIS_TUTAR").AsFloat();
    delivered += Field("TESLIM_TUTAR").AsFloat();
    returned += Field("IADE_TUTAR").AsFloat();
    if (!options.lines.differencesOnly || Field("SIPARIS_MIK").AsFloat() != Field("TESLIM_MIK").AsFloat())
        WriteLine();
}

void TOrdersOfCustomerReport::WriteClosing()
{
    std::vector<TFreeCell> titles, amounts;
    const auto add = [&](const QString& title, long double amount) {
        titles.push_back({title});
        amounts.push_back({double(amount), ndstTutar});
    };
    add(Msg(1205, "Order amount"), ordered);
    add(Msg(1204, "Delivered amount"), delivered);
    if (options.lines.CountsReturns())
        add(Msg(4949, "Returned amount"), returned);
    // For example, 1000 ordered, 700 delivered and 50 returned leave 350.
    add(Msg(1203, "Remaining amount"), ordered - delivered + returned);
    // One signed balance fills two cells: -300 gives a debit of 0 and a credit of 300.
    add(Msg(1202, "Debit balance"), std::max(0.0, balance));
    add(Msg(1201, "Credit balance"), std::max(0.0, -balance));
    SkipLine();
    WriteFreeLine({{options.customer, ndstNone, LinkTo(ActCasabit, options.customer)}, {name}}, rlTotal);
    WriteFreeLine(titles, rlTotal);
    WriteFreeLine(amounts, rlTotal);
}
}

TMusteri_Bazinda_siparis::TMusteri_Bazinda_siparis(TComponent* owner)
    : TOrderItemForm(owner, "Musteri_Bazinda_siparis", 100, "02D7C230-7221-4B78-8609-262D3C34C00E", fsOrders)
{
    FillUnits(*olcu_birimi);
    LandScape->SetItemIndex(1);  // upright, so many columns would be too small to read
}

void TMusteri_Bazinda_siparis::RaporBtn1Click(TComponent*)
{
    TCustomerReportOptions options{.lines = LineOptions(*chk_fark_siparis),
        .customer = txtCari_kodu->Text().trimmed(),
        .stockGroup = xMal_grup_kod->Text().trimmed(),
        .allBranches = chk_subeler_dahil->Checked()};
    // LineOptions of the base does not know this form's unit, so it is added here, and the options
    // cannot be const.
    options.lines.unit = olcu_birimi->ItemIndex();
    if (TXQuery().RecSQL(CustomerCardStatement(options.customer))) {
        TRaporThread::Start(std::make_unique<TOrdersOfCustomerReport>(NewRaporForm(), options));
        return;
    }
    // Page and focus are set before the warning, because raising it leaves the method.
    OnSorguPCont->SetActivePage(TabSheet1);
    FocusLater(txtCari_kodu);
    RaiseWarning(Msg(30170, "%1 is not defined.")
                     .arg(options.customer.isEmpty() ? Msg(943, "Customer code") : options.customer));
}
