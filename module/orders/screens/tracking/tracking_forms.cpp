/*
 * Looks up orders for two screens. The first turns its fields into line conditions, checks that at
 * least one line fits, and starts a report on those same conditions. The second lists the fitting
 * order headers in a grid and opens the detail of a double-clicked row. That double click relies
 * on what the last listing left behind: the cells of the grid and the kind in xTip.
 */
#include "module/orders/screens/tracking/tracking_forms.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/invoice/document/form_helpers.h"
#include "module/reports/engine/report_query.h"
#include "module/reports/screens/orders/order_report.h"
#include "platform/ui/questions.h"

// ---- One order

namespace {
class TSingleOrderReport : public TOrderReport {
public:
    // Options and conditions are held by value, since the locals of RaporBtn1Click that they come
    // from are gone once it returns.
    TSingleOrderReport(
        TRaporForm& form, const TOrderLineOptions& options, const TFilterConditions& lines, bool allOrders)
        : TOrderReport(form), options(options), lines(lines), allOrders(allOrders)
    {}
private:
    QString Statement() const override
    {
        // The inner join leaves out lines whose STOK_KODU has no row in TBLSTSABIT. Sorting by
        // customer code after the number keeps orders of different customers apart when they share
        // a number.
        return Sql(
            "Select L.*, L.FISNO As FATIRS_NO, L.STHAR_FTIRSIP As FTIRSIP, L.STHAR_ACIKLAMA As CARI_KODU, "
            "' ' As YEDEK, K.GRUP_KODU, K.KOD_1, K.KOD_2 From %1 L Join TBLSTSABIT K On K.STOK_KODU = L.STOK_KODU "
            "Order By L.FISNO, L.STHAR_ACIKLAMA, L.SIRA",
            OrderLinesTable(options, lines));
    }
    void DeclareColumns() override
    {
        if (allOrders)
            TextColumn(Msg(525, "Order number"), TextOf("FISNO"), DocumentLink());
        LinkedColumn(Msg(500, "Stock code"), TextOf("STOK_KODU"), ActStsabit);
        TextColumn(Msg(923, "Stock name"), GoodsName());
        VariantColumns();
        LinkedColumn(Msg(862, "Group"), TextOf("GRUP_KODU"), ActStokGrupKod);
        LinkedColumn(Msg(863, "Code 1"), TextOf("KOD_1"), ActStokKod1);
        LinkedColumn(Msg(864, "Code 2"), TextOf("KOD_2"), ActStokKod2);
        QuantityColumns(options.CountsReturns(), Msg(1188, "Balance"), [] { return 1.0; });
    }
    bool HasTotalLine() const override { return false; }
    const TOrderLineOptions options;
    const TFilterConditions lines;
    const bool allOrders;
};
}

TTek_Siparis_isleme::TTek_Siparis_isleme(TComponent* owner)
    : TFaturaRap_OnSorguForm(owner, "Tek_Siparis_isleme", 90, "0F1E4CC8-9F57-4B6B-8F7A-60B170C03B7E", fsNone)
{
    // KindCode reads the first choice as '6' and anything else, no choice included, as '7', so the
    // order of these items matters.
    FillOrderKinds(*belge_tipi);
    for (TTabSheet* page : {GenelKisit0.get(), KisitTabSheet.get(), SiralamaTabSheet.get()})
        page->SetTabVisible(false);
}

void TTek_Siparis_isleme::FormCreate(TComponent* sender)
{
    TFaturaRap_OnSorguForm::FormCreate(sender);
    OnSorguPCont->SetActivePage(TabSheet1);
}

void TTek_Siparis_isleme::siparis_nosuExit(TComponent*) { PadDocumentNumber(*siparis_nosu); }

void TTek_Siparis_isleme::SipRehberbtnClick(TComponent*)
{
    // The restriction follows the chosen kind: with the first choice it is FTIRSIP = '6'. If no
    // row comes back, the field keeps its text.
    if (const auto row = ShowTablePicker({.table = "SIPREHBER",
            .columns = {{"FATIRS_NO", "#525"}, {"ACIKLAMA", "#731"}, {"TARIH", "#503"}, {"CARI_KODU", "#943"}},
            .restriction = {"FTIRSIP = $1", {QString(KindCode())}},
            .caption = Msg(525, "Order number")}))
        siparis_nosu->SetText(row->Key());
}

void TTek_Siparis_isleme::RaporBtn1Click(TComponent*)
{
    // Pads the number here too, so that the search does not depend on the field having been left
    // first.
    siparis_nosuExit(nullptr);
    const QString number = siparis_nosu->Text().trimmed();
    TFilterConditions lines;
    // An empty number adds no condition: the report then covers all orders of the kind and gets a
    // column for their numbers.
    if (!number.isEmpty())
        lines.Add(Sql("SIPATRA.FISNO = %1", number));
    // Without MerkezMi, a session in branch 3 gets the lines of branches -1 and 3.
    if (!NeededSession().Company().MerkezMi)
        lines.Add(Sql("SIPATRA.SUBE_KODU In (-1, %1)", NeededSession().Branch()));
    const TOrderLineOptions options{.customerOrders = KindCode() == '6', .state = TOrderState::Any};
    // Asks for a single row before NewRaporForm is called, so that a search without a result opens
    // no report.
    if (!TXQuery().RecSQL(Sql("Select 1 From %1 L Fetch First 1 Rows Only", OrderLinesTable(options, lines)))) {
        ShowMessageDialog(Msg(1168, "There is no such order."), mkNotice);
        return FocusAndSelect(siparis_nosu, true);
    }
    TRaporThread::Start(std::make_unique<TSingleOrderReport>(NewRaporForm(), options, lines, number.isEmpty()));
}

// ---- The list of orders

TSiparis_izleme::TSiparis_izleme(TComponent* owner)
    : TFaturaRap_OnSorguForm(owner, "Siparis_izleme", 4029, "AB2F0C87-66DB-476D-93F5-8AA592937BBA", fsOrders)
{
    RangesFollowFirst = true;
    OfferCustomerFields();
    FillOrderKinds(*xBelgeTipi);
    for (const char* part : {"Tipi", "Tipi_L", "chk_ResmiBelgeGosterilsin", "tbRaporTuru"})
        static_cast<TControl*>(FindComponent(part))->Hide();
    PrintTabSheet->SetTabVisible(false);
    tsOlcek->SetTabVisible(false);
    RaporBtn1->SetPopupMenu(nullptr);
    StatusBarInfo->SetSimplePanel(true);
    StatusBarInfo->SetVisible(true);
    FaturaListesi->CustomColumnsEnabled = false;
    // The double click finds its cells by these field names. SUBE_KODU is hidden but has to stay,
    // as the branch of the order is read from it.
    FaturaListesi->StrColumns = {{Msg(1142, "Document number"), "FATIRS_NO", 150}, {Msg(503, "Date"), "TARIH", 100},
        {Msg(943, "Customer code"), "CARI_KODU", 130}, {Msg(2904, "Customer name"), "CARI_ISIM", 280},
        {.Title = Msg(824, "Total"), .DataField = "GENELTOPLAM", .Width = 140, .NDSType = ndstTutar},
        {.Title = Msg(32826, "Branch"), .DataField = "SUBE_KODU", .ColVisible = false}};
    FaturaListesi->InitGrid2();
    FaturaListesi->OnCellDblClick = Method(this, &TSiparis_izleme::FaturaListesiDblClick);
}

void TSiparis_izleme::RaporBtn1Click(TComponent*)
{
    KolayKisitlar();
    const QString columns = "SELECT SIPANA.FATIRS_NO, SIPANA.TARIH, SIPANA.CARI_KODU, SIPANA.CARI_ISIM, "
                            "SIPANA.GENELTOPLAM, SIPANA.SUBE_KODU FROM SIPANA";
    const TReportQuery query = TReportQuery(Data, columns, "SIPANA").Of(Secenekler());
    // The check wraps the same query that fills the grid. Returning here leaves xTip alone as
    // well, so it still matches the rows on show.
    if (!TXQuery().RecSQL(Sql("Select 1 From (%1) L Fetch First 1 Rows Only", SqlPiece{query.Unordered()})))
        return StatusBarInfo->SetSimpleText(Msg(1168, "There is no such order."));  // the last list stays
    FaturaListesi->SQL.SetText(query.Text("SIPANA.FATIRS_NO"));
    FaturaListesi->Refresh();
    // Remembered with the list, because the choice on the form can change while the old rows are
    // still shown.
    xTip = KindCode();
    FaturaListesi->FocusRow(0);
    OnSorguPCont->SetActivePage(Faturalar);
    SetActiveControl(FaturaListesi);
    StatusBarInfo->SetSimpleText(Msg(1028, "Ready"));
}

void TSiparis_izleme::FaturaListesiDblClick(TComponent*, int record, TGridCol*)
{
    if (record < 0)
        return;
    const auto cell = [&](const char* column) {
        return FaturaListesi->View().Value(record, *FaturaListesi->GetColumnByPropName(column));
    };
    const int branch = cell("SUBE_KODU").toInt();
    // The detail opens under the branch of the order, and the scope lasts until the function ends.
    // In a session of branch 2, an order of branch 5 opens under 5, while one marked -1 opens
    // under 2.
    const BranchScope there(branch < 0 ? NeededSession().Branch() : branch);
    FaturaDetayGoster(xTip, cell("FATIRS_NO").toString(), cell("CARI_KODU").toString(), false, -1, -1, nullptr);
}
