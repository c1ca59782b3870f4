/*
 * Prints the picking list and the shipment list of a loading, and holds the forms that start them.
 * A form turns its fields into a statement or a wish and hands it to a report thread. The thread
 * reads stock measures or goods first, then gets the rows one by one and writes a new heading
 * whenever the loading or the document changes. Totals build up in members between rows and are
 * written by the closing step. Both lists therefore need rows of one group to follow each other.
 */
#include "module/dispatch/screens/reports/loading_lists.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/dispatch/engine/reports/statements.h"
#include "module/dispatch/rules/measures.h"
#include "module/dispatch/rules/settings.h"
#include "module/reports/screens/module_report.h"

const TPickerDef LoadingOrders{"SEVKMAS",
    {{"BELGENO", "#1802"}, {"TARIH", "#503"}, {"KOD1", "#2524"}, {"KOD2", "#2525"}, {"ACIK1", "#731"}}, "#2987",
    "TIP = 3"};

// Walks through the rows once to collect their stocks, then goes back to the first one, so the
// caller can still read them all from the start.
static TStockMeasures MeasuresOfRows(TXQuery& rows)
{
    QStringList stocks;
    for (; !rows.Eof(); rows.Next())
        stocks += rows.FieldByName("STOK_KODU").AsString();
    rows.First();
    return TStockMeasures(stocks);
}

// The quantity's column is a parameter because the two lists name it differently: YUKLEME_MIKTARI
// when picking, MIKTAR for shipped goods.
static TLoad LoadOfRow(const TStockMeasures& measures, TXQuery& row, const char* quantity)
{
    return measures.OfLine(row.FieldByName("STOK_KODU").AsString(), row.FieldByName("OLCUBR").AsInteger(),
        row.FieldByName("CEVRIM").AsFloat(), row.FieldByName(quantity).AsFloat());
}

namespace {
class TTruckList : public TFaturaRaporThread {  // blocks with a head and a foot, in place of one table
public:
    using TFaturaRaporThread::TFaturaRaporThread;

protected:
    void DeclareColumns() override {}
    // The date is written above the first truck only; later blocks of the same report start with
    // the plate.
    void WriteTruck(const QString& plate, const QString& loading)
    {
        if (!std::exchange(dated, true))
            WriteFreeLine({{Msg(503, "Date")}, {DateText(Today())}}, rlTotal);
        WriteFreeLine({{Msg(2386, "Plate")}, {plate, ndstNone, LinkTo(ActKamyonSabit, plate)}}, rlTotal);
        WriteFreeLine({{Msg(2238, "Loading no")}, {loading, ndstNone, LinkTo(ActYuklemeEmri, loading)}}, rlTotal);
    }
    void WriteTitles(std::initializer_list<int> titles)
    {
        std::vector<TFreeCell> cells;
        for (const int title : titles)
            cells.push_back({InvoiceText(title)});
        WriteFreeLine(cells, rlTitle);
    }
    void WriteLoad()
    {
        WriteFreeLine({{Msg(2363, "Total weight")}, {load.weight, ndstMiktar}}, rlTotal);
        WriteFreeLine({{Msg(32554, "Total volume")}, {load.volume, ndstMiktar}}, rlTotal);
    }
    // Filled by the derived lists and printed by WriteLoad, which doesn't clear it: a list with
    // several blocks has to do so itself.
    TLoad load;

private:
    bool dated = false;
};

class TMalAyirLisThread : public TTruckList {
public:
    TMalAyirLisThread(TRaporForm& form, const QString& statement, bool equivalents)
        : TTruckList(form), statement(statement), equivalents(equivalents)
    {}

private:
    QString Statement() const override { return statement; }
    // WriteRecord dereferences measures, so they must be read before the first row is written.
    void ReadMore() override { measures = MeasuresOfRows(*StQuery); }
    void WriteRecord() override;
    void WriteClosing() override;
    double Ratio(const char* unit, const char* pay, const char* payda) const;
    const QString statement;
    const bool equivalents;
    std::optional<TStockMeasures> measures;
    QString loading;
    TPickedUnits sums;
};

// Gives 0 for a unit that has no name or a zero divisor, which also avoids dividing by zero. With
// PAY_1 = 1 and PAYDA_1 = 12 it gives 1/12, the boxes per piece.
double TMalAyirLisThread::Ratio(const char* unit, const char* pay, const char* payda) const
{
    const bool exists = !Field(unit).AsString().trimmed().isEmpty() && Field(payda).AsFloat() != 0;
    return exists ? Field(pay).AsFloat() / Field(payda).AsFloat() : 0;
}

void TMalAyirLisThread::WriteRecord()
{
    const auto text = [&](const char* field) { return Field(field).AsString(); };
    if (text("YUKLEMENO") != loading) {
        // Writes the foot of the block before. On the very first row loading is still empty, and
        // nothing is written.
        WriteClosing();
        loading = text("YUKLEMENO");
        WriteTruck(text("KAMYONNO"), loading);
        WriteTitles({500, 923, 32555, 32556, 32557, 32558, 32559, 32560, 32561, 32562, 32563});
    }
    const double quantity = Field("YUKLEME_MIKTARI").AsFloat();
    // Checked after the heading, so a loading whose rows are all zero still gets its head and
    // foot.
    if (quantity <= 0)
        return;
    const TPickedUnits units = InUnits(
        quantity, Ratio("OLCU_BR2", "PAY_1", "PAYDA_1"), Ratio("OLCU_BR3", "PAY2", "PAYDA2"), equivalents);
    const TLoad own = LoadOfRow(*measures, *StQuery, "YUKLEME_MIKTARI");
    // Added before the row is written: its last two cells are the row's own weight and the running
    // weight with this row included.
    load += own;
    sums = {sums.third + units.third, sums.second + units.second, sums.first + units.first};
    WriteFreeLine({{text("STOK_KODU"), ndstNone, LinkTo(ActStsabit, text("STOK_KODU"))}, {text("STOK_ADI")},
        {text("RAF")}, {units.third, ndstMiktar}, {text("OLCU_BR3")}, {units.second, ndstMiktar}, {text("OLCU_BR2")},
        {units.first, ndstMiktar}, {text("OLCU_BR1")}, {own.weight, ndstMiktar}, {load.weight, ndstMiktar}});
}

void TMalAyirLisThread::WriteClosing()  // of a block
{
    if (loading.isEmpty())
        return;
    // The last two columns end on the same figure, since the running weight is the sum of the
    // single ones.
    WriteFreeLine({{}, {}, {}, {sums.third, ndstMiktar}, {}, {sums.second, ndstMiktar}, {}, {sums.first, ndstMiktar},
                      {}, {load.weight, ndstMiktar}, {load.weight, ndstMiktar}},
        rlTotal);
    WriteLoad();
    // The next loading starts from zero; without this its totals would include the trucks before
    // it.
    sums = {};
    load = {};
}

class TSevkiyatLisThread : public TTruckList {
public:
    TSevkiyatLisThread(TRaporForm& form, const TShipmentWish& wish) : TTruckList(form), wish(wish) {}

private:
    QString Statement() const override { return ShipmentStatement(wish); }
    void ReadMore() override;
    void WriteRecord() override;
    void WriteClosing() override;
    // Takes the subtotal and sets it to zero in one step, ready for the next document.
    void WriteSubtotal() { WriteFreeLine({{}, {}, {}, {}, {double(std::exchange(subtotal, 0)), ndstTutar}}, rlTotal); }
    const TShipmentWish wish;
    QString document;  // kind and number
    long double subtotal = 0, total = 0;
};

// The list's own rows are amounts by due date, so the goods come from a second statement. Their
// whole load is added up before the first row and printed at the end.
void TSevkiyatLisThread::ReadMore()
{
    TXQuery goods;
    goods.RecSQL(ShipmentGoodsStatement(wish));
    for (const TStockMeasures measures = MeasuresOfRows(goods); !goods.Eof(); goods.Next())
        load += LoadOfRow(measures, goods, "MIKTAR");
}

// A document may have several rows, one per amount and due date. Its heading is written when the
// key changes, and the subtotal of the one before it goes first.
void TSevkiyatLisThread::WriteRecord()
{
    const auto text = [&](const char* field) { return Field(field).AsString(); };
    // The kind is part of the key, so two documents of different kinds with the same number stay
    // apart.
    if (const QString own = text("FTIRSIP") + text("FATIRS_NO"); own != document) {
        // No document yet means the first row: the truck and the titles are written once, from
        // that row.
        if (document.isEmpty()) {
            WriteTruck(text("PLAKANO"), text("YUKLEMENO"));
            WriteTitles({943, 32564, 32565, 32566, 32567});
        } else
            WriteSubtotal();
        document = own;
        WriteFreeLine({{text("CARI_KODU"), ndstNone, LinkTo(ActCasabit, text("CARI_KODU"))}, {text("CARI_ISIM")},
            {text("FATIRS_NO"), ndstNone, DocumentLink()()}, {text("BOLGE")}, {text("KOD1")}});
    }
    const double amount = Field("TUTAR").AsFloat();
    subtotal += amount;
    total += amount;
    WriteFreeLine({{}, {}, {}, {DateText(Field("VADETARIHI").AsDateTime())}, {amount, ndstTutar}});
}

void TSevkiyatLisThread::WriteClosing()
{
    if (document.isEmpty())
        return;
    // The last document has no successor to trigger its subtotal, so it is written here.
    WriteSubtotal();
    WriteFreeLine({{Msg(32568, "Total amount")}, {double(total), ndstTutar}}, rlTotal);
    WriteLoad();
}
}

// ---- Picking

TfrmTopMalAyir::TfrmTopMalAyir(TComponent* owner)
    : TOnePageReportForm(owner, "frmTopMalAyir", 32569, "8F64C069-833A-45FF-AA8D-6BBE49FDFC2B", fsNone)
{}

void TfrmTopMalAyir::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(TabSheet1);
    TabSheet1->SetCaption(Msg(1256, "General restrictions"));
}

// An empty field may be left. A number that isn't found among the TIP = 3 documents brings the
// focus back. The cast needs the handler to be bound to TKorEdit fields.
void TfrmTopMalAyir::YukNoExit(TComponent* edit)
{
    auto* field = static_cast<TKorEdit*>(edit);
    if (!field->Text().isEmpty()
        && !TXQuery().RecSQL(Sql("Select BELGENO From TBLSEVKMAS Where TIP = 3 And BELGENO = %1", field->Text())))
        FocusLater(field);
}

void TfrmTopMalAyir::RaporBtn1Click(TComponent*)
{
    // The fields and the check box are read here, before the thread starts, which then works on
    // its own copies.
    const QString statement = PickingStatement(YukNo__1->Code(), YukNo__2->Code());
    TRaporThread::Start(std::make_unique<TMalAyirLisThread>(NewRaporForm(), statement, chkOlcuBr->Checked()));
}

// Puts one number into both ends of the range, so the list would cover that loading alone. The
// report isn't started; the user still does that.
TfrmTopMalAyir& ShowPickingList(TComponent* owner, const QString& loading)
{
    auto* form = TForm::New<TfrmTopMalAyir>(owner);
    form->Show();  // a kept draft must not replace the number
    form->YukNo__1->SetText(loading);
    form->YukNo__2->SetText(loading);
    return *form;
}

// ---- Shipments

TfrmSevkiyat::TfrmSevkiyat(TComponent* owner)
    : TOnePageReportForm(owner, "frmSevkiyat", 32512, "E7B2C418-0D95-4F6A-B3C8-29A1F45E6D72", fsNone)
{
    RaporBtn1->SetPopupMenu(nullptr);  // of one loading: nothing that runs every night
}

void TfrmSevkiyat::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(TabSheet1);
    TabSheet1->SetCaption(Msg(1256, "General restrictions"));
}

// Needs a loading number. Without one no report starts, and the user is taken to the tab and field
// where it is missing; the document range may stay empty.
void TfrmSevkiyat::RaporBtn1Click(TComponent*)
{
    const TShipmentWish wish{YukNo__1->Code(), FatNo1->Code(), FatNo2->Code()};
    if (!wish.loading.isEmpty()) {
        TRaporThread::Start(std::make_unique<TSevkiyatLisThread>(NewRaporForm(), wish));
        return;
    }
    OnSorguPCont->SetActivePage(TabSheet1);
    FocusLater(YukNo__1);
}
