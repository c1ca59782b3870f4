// Dispatch or loading lines by order line, with what remains of it from document to document.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/dispatch/engine/reports/statements.h"
#include "module/dispatch/screens/reports/shipping_report_forms.h"

namespace {
// The form's choices, copied into the thread when it starts. RaporBtn1Click sets the two flags for
// dispatched rows only.
struct TShippingReportOptions {
    TShippingRows rows;
    bool withLoadings, withOpenOrders;
    QString variantCondition;
};

// ReadMore collects loadings and waiting orders beforehand, WriteOpening chooses the titles,
// WriteRecord adds one dispatch or loading line, and WriteClosing appends the waiting orders.
// Titles and cells are built in different methods and must agree in number and order.
class TSevkYuklemeThread : public TFaturaRaporThread {
public:
    TSevkYuklemeThread(TRaporForm& form, const TShippingReportOptions& chosen)
        : TFaturaRaporThread(form), options(chosen)
    {}

private:
    using TCells = std::vector<TFreeCell>;
    struct TLoading {
        QString number, note;
        double quantity;
    };
    QString Statement() const override
    {
        return ShippingReportStatement(RapFrm.Data, options.rows, options.variantCondition);
    }
    void ReadMore() override;
    void ReadLoadings();
    void DeclareColumns() override {}
    void WriteOpening() override;
    void WriteRecord() override;
    void WriteClosing() override;
    void WriteTitles(std::initializer_list<int> own);
    void WriteDispatchLine(TCells cells);
    TCells FirstCells(TXQuery& row) const;
    static TFreeCell Linked(TKorLinkAction record, const QString& key) { return {key, ndstNone, LinkTo(record, key)}; }
    static TFreeCell OrderCell(TXQuery& row);
    TFreeCell Quantity(const char* field) const { return {Field(field).AsFloat(), ndstMiktar}; }
    TFreeCell Text(const char* field) const { return {Field(field).AsString()}; }

    const TShippingReportOptions options;
    // Adds two columns both in FirstCells and in WriteTitles; changing one alone would shift the
    // titles against the cells.
    const bool variants = NeededSession().Company().EsnekYap;
    std::map<std::pair<QString, int>, std::vector<TLoading>> loadings;  // by dispatch line
    std::vector<TCells> openOrders;
    std::pair<QString, int> orderLine;
    // Carried from row to row within one order line: what is still to be delivered before the next
    // row.
    long double remaining = 0;
};

// Takes the row as a parameter because both the main query and the one for waiting orders use it.
// Gives 7 cells, or 9 with variants.
TSevkYuklemeThread::TCells TSevkYuklemeThread::FirstCells(TXQuery& row) const
{
    const auto text = [&](const char* field) { return row.FieldByName(field).AsString(); };
    TCells cells{{DateText(row.FieldByName("TARIH").AsDateTime())}, Linked(ActCasabit, text("CARI_KODU")),
        {text("CARI_ISIM")}, Linked(ActCasabit, text("TES_CARI_KODU")), {text("TES_CARI_ISIM")},
        Linked(ActStsabit, text("STOK_KODU")), {text("STOK_ADI")}};
    if (variants)
        cells.insert(cells.end(), {Linked(ActYapilandirma, text("YAPKOD")), {text("YAPACIK")}});
    return cells;
}

// An order is found by number and customer together. The link keeps its own copy of both, as the
// query has moved on by the time it is followed.
TSevkYuklemeThread::TFreeCell TSevkYuklemeThread::OrderCell(TXQuery& row)
{
    const QStringList key{row.FieldByName("SIPARISNO").AsString(), row.FieldByName("CARI_KODU").AsString()};
    return {key[0], ndstNone, [key] { return TKorFormlinkFactory::GetKorLink(ActMSip, key); }};
}

void TSevkYuklemeThread::ReadLoadings()
{
    QStringList dispatches;
    for (; !StQuery->Eof(); StQuery->Next())
        dispatches += Field("BELGENO").AsString();
    // Back to the first row, or the report would find nothing left to write.
    StQuery->First();
    dispatches.removeDuplicates();
    TXQuery q;
    // A loading line names its dispatch line in SIPNO and SIPKONT, which WriteDispatchLine looks
    // up by BELGENO and SIRA. The sort order is the order in which the loadings are printed.
    q.RecSQL(Sql("Select SIPNO, SIPKONT, BELGENO, ACIK1, MIKTAR From TBLSEVKTRA Where TIP = 3 And SIPNO In %1"
                 " Order By BELGENO, SIRA",
        dispatches));
    for (; !q.Eof(); q.Next())
        loadings[{q.Fields(0).AsString(), q.Fields(1).AsInteger()}].push_back(
            {q.Fields(2).AsString(), q.Fields(3).AsString(), q.Fields(4).AsFloat()});
}

void TSevkYuklemeThread::ReadMore()
{
    if (options.withLoadings)
        ReadLoadings();
    if (!options.withOpenOrders)
        return;
    TXQuery q;
    q.RecSQL(ShippingReportStatement(RapFrm.Data, TShippingRows::ReadyToDispatch, options.variantCondition));
    for (; !q.Eof(); q.Next()) {
        TCells& cells = openOrders.emplace_back(FirstCells(q));
        // These three cells belong under the three titles that WriteClosing passes.
        cells.insert(cells.end(),
            {OrderCell(q), {q.FieldByName("SIPKN").AsString()},
                {q.FieldByName("SIPARIS_MIKTAR").AsFloat(), ndstMiktar}});
    }
}

void TSevkYuklemeThread::WriteTitles(std::initializer_list<int> own)
{
    std::vector<int> titles{2199, 943, 1122, 1967, 2239, 500, 923};
    if (variants)
        titles.insert(titles.end(), {3129, 3130});
    titles.insert(titles.end(), own);
    TCells cells;
    for (const int title : titles)
        cells.push_back({InvoiceText(title)});
    WriteFreeLine(cells, rlTitle);
}

void TSevkYuklemeThread::WriteOpening()
{
    if (options.withOpenOrders)
        WriteFreeLine({{Msg(5410, "Dispatch orders")}}, rlTotal);
    // WriteRecord follows the same three cases: 8 own cells for lines ready to load, 12 where
    // loadings are shown, 8 for plain dispatches.
    if (options.rows == TShippingRows::ReadyToLoad)
        WriteTitles({2209, 2210, 2217, 1621, 2216, 992, 2237, 2207});
    else if (options.rows == TShippingRows::Loaded || options.withLoadings)
        WriteTitles({2209, 2210, 2214, 2217, 1621, 992, 2237, 2207, 2238, 2208, 993, 994});
    else
        WriteTitles({2209, 2210, 2214, 2217, 1621, 992, 2237, 2207});
}

// Its first loading stands in the dispatch line's own row, each further one below.
void TSevkYuklemeThread::WriteDispatchLine(TCells cells)
{
    // Counted from the end, so that the variant columns don't matter. Of 19 cells, 10 is the note
    // and 15 the loading's number; with variants it is 12 and 17 of 21.
    const size_t note = cells.size() - 9, number = cells.size() - 4;
    const std::vector<TLoading>& ofLine = loadings[{Field("BELGENO").AsString(), Field("SIRA").AsInteger()}];
    // A dispatch line that was never loaded still gets its row, with the loading's number left
    // blank.
    if (ofLine.empty())
        WriteFreeLine(cells);
    for (const TLoading& loading : ofLine) {
        cells[note] = {loading.note};
        cells[number] = Linked(ActYuklemeEmri, loading.number);
        cells[number + 1] = {loading.quantity, ndstMiktar};
        // Once the full row is written, cells becomes a blank row of the same width, so further
        // loadings show just note, number and quantity.
        WriteFreeLine(std::exchange(cells, TCells(cells.size())));
    }
}

void TSevkYuklemeThread::WriteRecord()
{
    TCells cells = FirstCells(*StQuery);
    const auto add = [&](std::initializer_list<TFreeCell> more) { cells.insert(cells.end(), more); };
    const QString number = Field("BELGENO").AsString();
    // Lines ready to load have no running remainder, so they are written and left here.
    if (options.rows == TShippingRows::ReadyToLoad) {
        add({Text("KOD1"), Text("KOD2"), Text("SEVKACIK"), OrderCell(*StQuery), Text("SIPKN"),
            Quantity("SIPARIS_MIKTAR"), Linked(ActSevkEmri, number), Quantity("SEVK_MIKTARI")});
        return WriteFreeLine(cells);
    }
    const std::pair line(Field("SIPARISNO").AsString(), Field("SIPKN").AsInteger());
    // A new order line starts from the ordered quantity less EARLIER; the same one goes on with
    // the remainder. This needs rows of an order line to be adjacent.
    if (std::exchange(orderLine, line) != line)
        remaining = Field("SIPARIS_MIKTAR").AsFloat() - Field("EARLIER").AsFloat();
    const bool loaded = options.rows == TShippingRows::Loaded;
    // Shows the remainder before this row, and the last cell further down the one after it. With
    // 10 ordered, none earlier and 6 delivered, the row reads 10 and 4, and the next one begins at
    // 4. A loading names its dispatch in SIPNO, while a dispatch is BELGENO itself.
    add({Text("KOD1"), Text("KOD2"), Text("KAMYONNO"), Text("SEVKACIK"), OrderCell(*StQuery),
        {double(remaining), ndstMiktar}, Linked(ActSevkEmri, loaded ? Field("SIPNO").AsString() : number),
        Quantity("SEVK_MIKTARI")});
    remaining -= Field("TESLIM_MIKTARI").AsFloat();
    // For dispatches the loading's number stays empty here; WriteDispatchLine fills it in.
    if (loaded || options.withLoadings)
        add({Linked(ActYuklemeEmri, loaded ? number : QString()), Quantity("YUKLEME_MIKTARI"),
            Quantity("TESLIM_MIKTARI"), {double(remaining), ndstMiktar}});
    options.withLoadings ? WriteDispatchLine(cells) : WriteFreeLine(cells);
}

void TSevkYuklemeThread::WriteClosing()
{
    // Also empty when waiting orders weren't asked for, so the section and its heading are left
    // out.
    if (openOrders.empty())
        return;
    SkipLine();
    WriteFreeLine({{Msg(5409, "Orders that wait")}}, rlTotal);
    WriteTitles({1621, 2216, 992});
    for (const TCells& cells : openOrders)
        WriteFreeLine(cells);
}
}

TfrmSevkYukRaporu::TfrmSevkYukRaporu(TComponent* owner)
    : TfrmSevkYukOnsorgu(owner, "frmSevkYukRaporu", 32511, "A41D9E07-52C6-4B39-8E1F-6C7B03D5F962")
{
    OfferCustomerFields();
}

void TfrmSevkYukRaporu::BelgeTipiChange(TComponent* sender)
{
    TfrmSevkYukOnsorgu::BelgeTipiChange(sender);
    for (TCheckBox* option : {&*YuklemeDetay, &*cbSevkEmirSiparisBas, &*cbSadeceSevkEmirleri}) {
        // The first two options are for dispatches, the third for loadings: the comparison turns
        // the result around for that one. The next line also unchecks what is disabled, so a
        // hidden choice can't reach the report.
        option->SetEnabled(SevkMi() != (option == cbSadeceSevkEmirleri));
        option->SetChecked(option->Checked() && option->Enabled());
    }
}

void TfrmSevkYukRaporu::RaporBtn1Click(TComponent*)
{
    // The kind of document decides first; the check box for dispatches alone counts only when
    // loadings are chosen.
    const TShippingReportOptions options{.rows = SevkMi() ? TShippingRows::Dispatched
            : cbSadeceSevkEmirleri->Checked()             ? TShippingRows::ReadyToLoad
                                                          : TShippingRows::Loaded,
        .withLoadings = SevkMi() && YuklemeDetay->Checked(),
        .withOpenOrders = SevkMi() && cbSevkEmirSiparisBas->Checked(),
        .variantCondition = Variants()};
    TRaporThread::Start(std::make_unique<TSevkYuklemeThread>(NewRaporForm(), options));
}
