// What each transport costs, spread over the goods that travelled on it by their weight.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/logistics/screens/transport/report_forms.h"
#include "module/reports/screens/module_report.h"
#include "module/reports/screens/orders/order_report.h"

namespace {
// Writes free lines instead of declared columns. Each record is compared with the group remembered
// from the one before, and a change closes the old group and opens the next. The rows must
// therefore come sorted by transport, and within it by document or by goods, or a group would
// appear in pieces.
class TNakMalBazGidDagRapor : public TFaturaRaporThread {
public:
    TNakMalBazGidDagRapor(TRaporForm& form, const TDagilimSecimi& chosen) : TFaturaRaporThread(form), wanted(chosen) {}
private:
    enum TLevel { OfDocument, OfTitles, OfTransport };  // each in a colour of its own
    // The values index RapFrm.Agg_Genel: WriteShares marks its amounts with them, and
    // WriteTransportTotals reads and clears the same slots.
    enum TSumSlot { Freight = 1, Extra, Total };        // running totals of the result form
    QString Statement() const override { return FreightSharesStatement(wanted); }
    void DeclareColumns() override {}
    void WriteRecord() override;
    void WriteClosing() override;
    void BeginTransport();
    void BeginDocument();
    void WriteTitles();
    void WriteMovement(const TNakliyePayi& share);
    void WriteStock();  // what was summed up of one
    void WriteShares(std::vector<TFreeCell> cells, const TNakliyePayi& share, TNDSType weightKind);
    void WriteTransportTotals();
    QString Text(const char* field) const { return Field(field).AsString(); }

    const TDagilimSecimi wanted;
    // Adds two cells to each movement, so titles, movements and totals must all heed it to stay in
    // line.
    const bool variants = NeededSession().Company().EsnekYap;
    // Empty until the first record, which tells BeginTransport that no totals are due yet.
    QString transport;
    // Type, number and customer, in the order BeginDocument takes them apart.
    QStringList document;
    // Goods still being summed up; an empty code means that nothing waits to be written.
    QString stock, stockName;
    TNakliyePayi ofStock;
};

void TNakMalBazGidDagRapor::WriteRecord()
{
    // Must come before BeginTransport, which writes the totals: otherwise the last goods of the
    // old transport would be printed under the new one and counted there.
    if (wanted.byStock && (Text("NAKLIYENO") != transport || Text("STOK_KODU") != stock))
        WriteStock();
    if (Text("NAKLIYENO") != transport)
        BeginTransport();
    // The number alone does not make a document: another type or customer under the same number
    // starts a new heading.
    if (const QStringList key{Text("BELGETIPI"), Text("BELGENO"), Text("CARI_KOD")};
        !wanted.byStock && key != document) {
        document = key;
        BeginDocument();
        WriteTitles();
    }
    const auto number = [&](const char* field) { return Field(field).AsFloat(); };
    // The weight of a row is its unit weight times its quantity, so 10 pieces of 2 weigh 20,
    // measured against the weight of the whole transport.
    const TNakliyePayi share = FreightShare(number("BIRIMAGIRLIK") * number("STHAR_GCMIK"), number("TOPLAMAGIRLIK"),
        {.freight = number("TASIMANETMALIYET"), .extra = number("TOPLAMEKMALIYET"), .total = number("TOPLAMMALIYET")});
    if (!wanted.byStock)
        return WriteMovement(share);
    stock = Text("STOK_KODU");
    stockName = Text("STOK_ADI");
    ofStock += share;
}

void TNakMalBazGidDagRapor::BeginTransport()
{
    if (!transport.isEmpty())
        WriteTransportTotals();
    transport = Text("NAKLIYENO");
    // Forgetting the document makes one that goes on in the next transport get its heading again
    // there.
    document.clear();
    WriteFreeLine(
        {{Msg(2368, "Transport:")}, {transport, ndstNone, LinkTo(ActNakliye, transport)}}, rlTitle, OfTransport);
    // By goods there are no document headings to bring the titles, so they are written once per
    // transport.
    if (wanted.byStock)
        WriteTitles();
}

void TNakMalBazGidDagRapor::BeginDocument()
{
    const QString kind = document[0], number = document[1], customer = document[2];
    // A code of zeros only means no named customer: the heading then shows neither code nor link.
    const bool walkIn = customer == u"000000000000000";
    const TKorLinkAction program = DocumentLinkAction(kind, {});
    const QStringList key{number, walkIn && program == ActDAT ? QString() : customer};  // a transfer has none
    // Looks the type up in a string of two: "1" and "2" are invoices, "3" and "4" waybills, "8"
    // and "9" DAT. Another type leaves the name empty.
    const QString kindName = QString("12").contains(kind) ? Msg(685, "Invoice")
        : QString("34").contains(kind)                    ? Msg(2378, "Waybill")
        : QString("89").contains(kind)
        ? Msg(2379, "DAT")
        : QString();
    // The link is made later, when it is wanted, so the lambda keeps copies of the program and the
    // key.
    WriteFreeLine({{Msg(2375, "Document:")},
                      {number, ndstNone, [program, key] { return TKorFormlinkFactory::GetKorLink(program, key); }},
                      {Msg(2376, "Customer:")},
                      {walkIn ? QString() : customer, ndstNone, LinkTo(ActCasabit, walkIn ? QString() : customer)},
                      {Msg(2377, "Kind:")}, {kindName}},
        rlTitle, OfDocument);
}

void TNakMalBazGidDagRapor::WriteTitles()
{
    std::vector<TFreeCell> titles;
    const auto add = [&](std::initializer_list<int> messages) {
        for (const int message : messages)
            titles.push_back({InvoiceText(message)});
    };
    // By document the line has 7 titles, or 9 with variants; by goods it has 6. Cells added here
    // need their match in WriteMovement or WriteStock, and in WriteTransportTotals.
    if (!wanted.byStock)
        add({2380});
    add({2369, 2370});
    if (!wanted.byStock && variants)
        add({3129, 3130});
    add({2371, 2372, 2373, 2374});
    WriteFreeLine(titles, rlTitle, OfTitles);
}

void TNakMalBazGidDagRapor::WriteShares(std::vector<TFreeCell> cells, const TNakliyePayi& share, TNDSType weightKind)
{
    // The weight has no sum slot, so the totals line shows amounts only.
    cells.insert(cells.end(),
        {{share.weight, weightKind}, {.value = share.freight, .kind = ndstTutar, .sumSlot = Freight},
            {.value = share.extra, .kind = ndstTutar, .sumSlot = Extra},
            {.value = share.total, .kind = ndstTutar, .sumSlot = Total}});
    WriteFreeLine(cells);
}

void TNakMalBazGidDagRapor::WriteMovement(const TNakliyePayi& share)
{
    std::vector<TFreeCell> cells{{DateText(Field("STHAR_TARIH").AsDateTime())},
        {Text("STOK_KODU"), ndstNone, LinkTo(ActStsabit, Text("STOK_KODU"))}, {Text("STOK_ADI")}};
    if (variants)
        cells.insert(
            cells.end(), {{Text("YAPKOD"), ndstNone, LinkTo(ActYapilandirma, Text("YAPKOD"))}, {Text("CLC_YAPACIK")}});
    WriteShares(cells, share, ndstMiktar);
}

void TNakMalBazGidDagRapor::WriteStock()
{
    // Taking the code and the sums out also resets them, so the next goods start from zero and a
    // second call writes nothing.
    if (!stock.isEmpty())
        WriteShares({{std::exchange(stock, {})}, {stockName}}, std::exchange(ofStock, {}), ndstTutar);
}

void TNakMalBazGidDagRapor::WriteTransportTotals()
{
    // Empty cells push the three totals under their columns: 3 + 3 makes the 6 of goods, 4 + 3 the
    // 7 of documents, 6 + 3 the 9 with variants.
    std::vector<TFreeCell> cells(wanted.byStock ? 3 : variants ? 6 : 4);
    // Each slot is set back to 0 as it is read, so the next transport counts only its own amounts.
    for (const TSumSlot slot : {Freight, Extra, Total})
        cells.push_back({double(std::exchange(RapFrm.Agg_Genel[slot][0], 0)), ndstTutar});
    WriteFreeLine(cells, rlTotal, OfTransport);
    SkipLine();
}

void TNakMalBazGidDagRapor::WriteClosing()
{
    // The last goods have no following record to push them out, and must be written before the
    // totals that include them.
    WriteStock();
    WriteTransportTotals();
}
}

TfrmNakMalBazGidDagRapor::TfrmNakMalBazGidDagRapor(TComponent* owner)
    : TNakliyeRaporForm(owner, "frmNakMalBazGidDagRapor", 37103, "F961F160-584A-4864-9A6E-00D9CF23CE97")
{
    SetHeaderTable("NAKLIYEVIEW");
    // The position in this list is cast to TTasinanBelge, so its order must follow that enum.
    OfferChoices(*BelgeTipi, {684, 2379, 685, 1175}, 0);
    OfferChoices(*DetayTipi, {2801, 2802}, 0);
}

void TfrmNakMalBazGidDagRapor::RaporBtn1Click(TComponent*)
{
    TDagilimSecimi wanted{Secim()};
    // With nothing chosen the index is -1, which is raised to 0, the first choice.
    wanted.kind = TTasinanBelge(std::max(BelgeTipi->ItemIndex(), 0));
    wanted.document1 = BelgeNo__1->Text().trimmed();
    wanted.document2 = BelgeNo__2->Text().trimmed();
    wanted.byStock = DetayTipi->ItemIndex() == 1;
    // The report keeps its own copy of the selection, so later changes in the form do not reach
    // it.
    TRaporThread::Start(std::make_unique<TNakMalBazGidDagRapor>(NewRaporForm(), wanted));
}
