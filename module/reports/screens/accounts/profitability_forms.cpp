/*
 * Collects the choices of the profitability forms and turns them into a report of cost, sales and
 * profit. A form fills one options structure through CostOptions, adds its own choices and starts
 * the report thread with a fresh result form. The thread runs one statement for the documents and
 * reads their lines separately into a hash, so the hash must be filled before the first record is
 * written. WriteRecord then joins the two by document key. The orders and byLine options let one
 * report class serve invoices, orders and the line by line listing.
 */
#include "module/reports/screens/accounts/profitability_forms.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/reports/screens/module_report.h"

namespace {
class TKarlilikRaporu : public TFaturaRaporThread {
public:
    // The options are copied into a const member, so what the user does on the form afterwards
    // cannot change a report that is already running.
    TKarlilikRaporu(TRaporForm& form, const TKarlilikSecenekleri& chosen, const QString& caption)
        : TFaturaRaporThread(form), options(chosen)
    {
        form.SetCaption(caption);
    }
private:
    QString Statement() const override
    {
        return ProfitDocuments(RapFrm.Data, options).Text("TARIH, FATIRS_NO, CARI_KODU");
    }
    void ReadMore() override
    {
        // The reader gets a callback and not a value, so it can ask again during a long read
        // whether the run has been ended.
        lines = ReadProfitLines(RapFrm.Data, options, [this] { return Terminated(); });
    }
    void DeclareColumns() override;
    void DeclareCustomer();
    void DeclareGoods();
    void WriteRecord() override;
    void CompleteTotals(std::vector<TFreeCell>& totals) override;
    const TKarlilikSecenekleri options;
    // Keyed by ProfitDocumentKey; WriteRecord takes each entry out as it reaches the document.
    QHash<QString, std::vector<TKarSatiri>> lines;
    // The columns read their values from here at the moment a row is written, so it must be filled
    // before WriteLine.
    TKarSatiri shown;
    // Holds summed cost and sales for the whole report; the total percentage is worked out from
    // these two.
    TKar total;
};

void TKarlilikRaporu::DeclareColumns()
{
    const bool official = options.common.ResmiBelgeGosterilsin;
    TextColumn(Msg(503, "Date"), DateOf("TARIH"));
    // The heading for orders wins over the one for official numbers, while the number shown still
    // follows the official option.
    TextColumn(InvoiceText(options.orders ? 525 : official ? -5229 : 523), DocumentNumber(official), DocumentLink());
    DeclareCustomer();
    if (options.byLine)
        DeclareGoods();
    SumColumn(Msg(1224, "Cost"), ndstTutar, [this] { return double(shown.Maliyet); });
    SumColumn(Msg(1225, "Sales"), ndstTutar, [this] { return double(shown.Satis); });
    SumColumn(Msg(1226, "Profit"), ndstTutar, [this] { return shown.Kar(); });
    // A line without positive sales shows 0 and is not passed to Yuzde: cost 50 with sales 0 gives
    // 0. A whole document does go to Yuzde, and an empty result becomes 0.
    NumberColumn(Msg(1220, "Profit %"), ndstOran,
        [this] { return options.byLine && shown.Satis <= 0 ? 0 : shown.Yuzde(options.KarAl).value_or(0); });
    if (options.byLine) {
        NumberColumn(Msg(1217, "Purchase term"), ndstNone, [this] { return shown.purchaseDays; });
        NumberColumn(Msg(1218, "Sales term"), ndstNone, [this] { return shown.salesDays; });
    }
    TextColumn(Msg(1588, "Project code"), TextOf("PROJE_KODU"), CardLink(ActProje, "PROJE_KODU"));
    if (options.common.SubeDahil)
        BranchColumns();
}

void TKarlilikRaporu::DeclareCustomer()
{
    // The delivery customer replaces the document's own one only when the option is on and
    // CARI_KOD2 is filled. Code, link and name all use this one test, so a row never mixes the
    // code of one customer with the name of the other.
    const auto delivered = [this] { return options.TesCariBas && !Field("CARI_KOD2").AsString().isEmpty(); };
    // The helper is captured by value because the column functions are called long after this
    // method has returned.
    const auto code = [this, delivered] { return Field(delivered() ? "CARI_KOD2" : "CARI_KODU").AsString(); };
    TextColumn(Msg(1121, "Customer code"), code, [code] { return LinkTo(ActCasabit, code()); });
    TextColumn(Msg(1122, "Customer name"),
        [this, delivered, own = CustomerName()] { return delivered() ? Field("TESLIM_ISIM").AsString() : own(); });
}

void TKarlilikRaporu::DeclareGoods()
{
    TextColumn(
        Msg(500, "Stock code"), [this] { return shown.stock; }, [this] { return LinkTo(ActStsabit, shown.stock); });
    TextColumn(Msg(923, "Stock name"), [this] { return shown.name; });
    if (NeededSession().Company().EsnekYap) {
        TextColumn(
            Msg(3129, "Variant code"), [this] { return shown.variant; },
            [this] { return LinkTo(ActYapilandirma, shown.variant); });
        TextColumn(Msg(3130, "Variant description"), [this] { return shown.variantName; });
    }
    NumberColumn(Msg(501, "Quantity"), ndstMiktar, [this] { return shown.Miktar; });
    if (options.Miktar2Bas)
        NumberColumn(Msg(502, "Quantity 2"), ndstMiktar, [this] { return shown.Miktar2; });
    NumberColumn(Msg(1219, "Net price"), ndstFiyat, [this] { return shown.Net_Fiyat; });
}

void TKarlilikRaporu::WriteRecord()
{
    TKar document;
    // Taking the entry frees its memory as the report proceeds and keeps a repeated key from being
    // counted twice. A document without lines yields an empty vector: the line report then writes
    // nothing for it, the document report a row of zeros.
    for (const TKarSatiri& line : lines.take(ProfitDocumentKey(*StQuery))) {
        document.Maliyet += line.Maliyet;
        document.Satis += line.Satis;
        if (options.byLine) {
            shown = line;
            WriteLine();
        }
    }
    // Added up in both modes, so the same invoices give the same total with or without the line
    // detail.
    total.Maliyet += document.Maliyet;
    total.Satis += document.Satis;
    if (!options.byLine) {
        // Replaces only the TKar part of the row; the stock and term fields stay at their
        // defaults, and no column declared in this mode reads them. Lines with cost 60 and 40 and
        // sales 90 and 50 become one row with cost 100 and sales 140.
        static_cast<TKar&>(shown) = document;
        WriteLine();
    }
}

void TKarlilikRaporu::CompleteTotals(std::vector<TFreeCell>& totals)
{
    totals.front().value = Msg(1130, "Total");
    // The percentage comes from the summed amounts, not from adding or averaging the rows:
    // documents of 100/140 and 300/310 are judged as cost 400, sales 450. The search result is
    // used without an end test, which relies on DeclareColumns declaring the ndstOran column in
    // each mode. If Yuzde gives no value the cell stays as it was.
    if (const auto percent = total.Yuzde(options.KarAl))
        std::ranges::find(totals, ndstOran, &TFreeCell::kind)->value = *percent;
}
}

TKarlilikForm::TKarlilikForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode)
    : TFaturaRap_OnSorguForm(owner, name, caption, reportUnqId, mode)
{
    RangesFollowFirst = CustomerFollowsFirst = true;
    OfferCustomerFields();
    OfferDocumentFields();
    // The position in this list is cast to TCostMethod in CostOptions, so the order must stay in
    // step with that enumeration.
    for (const int method : {1222, 1223, 866, 867, 872, 3289, 3290, 884})
        Maliyet_tipi->Items.Add(InvoiceText(method));
    Maliyet_tipi->SetItemIndex(0);
    cbEkMaliyet->SetCaption(Msg(4, 2547, "With distributed extra costs"));
    cbEkMaliyet->SetChecked(true);
}

TKarlilikSecenekleri TKarlilikForm::CostOptions()
{
    const bool stored = chkMaliyeFiyatiBazAlinsin->Checked();
    // The dialog is left out when FromRaporCalistir is set.
    if (stored && !FromRaporCalistir)
        ShowMessageDialog(Msg(5413, "The cost prices stored in the lines"), mkWarning);
    // An empty selection has index -1, which is raised to 0 and so means the first method. The
    // method is filled in even when stored cost prices are chosen.
    return {.common = Secenekler(),
        .method = TCostMethod(std::max(Maliyet_tipi->ItemIndex(), 0)),
        .EkMaliyetVar = cbEkMaliyet->Checked() ? emvYes : emvNo,
        .MaliyetFiyatiBazAlinsin = stored,
        .KarAl = CbKar->Checked()};
}

QString TKarlilikForm::ResultCaption(int report) const
{
    const QString method = chkMaliyeFiyatiBazAlinsin->Checked()
        ? Msg(5414, "Cost price")
        : Maliyet_tipi->Items[std::max(Maliyet_tipi->ItemIndex(), 0)];
    // Both texts go in with one arg call, so a percent sign with a digit inside the first text is
    // not taken for a place to fill.
    return QString("%1 (%2)").arg(InvoiceText(report), method);
}

TFatura_Siparis_Karlilik::TFatura_Siparis_Karlilik(TComponent* owner, bool orders)
    : TKarlilikForm(owner, "Fatura_Siparis_Karlilik", orders ? 1964 : 92,
        orders ? "A1D9A583-B2BF-4911-A746-40BC7664DC08" : "92C64498-58CA-4518-A11D-EFA5D793BAE9",
        orders ? fsOrders : fsInvoices),
      FSip(orders)
{
    chk_ResmiBelgeGosterilsin->SetVisible(false);
    TesCariBas->SetVisible(orders);
    if (!orders)
        return;
    // Orders replace the inherited choices with their own three and start on the second, the open
    // ones. The order of the texts matters to RaporBtn1Click, which reads the index.
    Tipi->Items.Clear();
    Tipi->Items.AddStrings({Msg(538, "Closed"), Msg(539, "Open"), Msg(1175, "All")});
    Tipi->SetItemIndex(1);
}

void TFatura_Siparis_Karlilik::RaporBtn1Click(TComponent*)
{
    TKarlilikSecenekleri options = CostOptions();
    options.orders = FSip;
    if (FSip) {
        options.TesCariBas = TesCariBas->Checked();
        // Index 0 gives K for closed and 1 gives H for open. Index 2, and -1 for no selection, lie
        // outside the list and give an empty string.
        options.orderLineKind = QStringList{"K", "H"}.value(Tipi->ItemIndex());
    }
    TRaporThread::Start(std::make_unique<TKarlilikRaporu>(NewRaporForm(), options, ResultCaption(FSip ? 1964 : 92)));
}

const TPickerDef TMal_Detayli_karlilik_Rap::Stocks{"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#923"}}, "#500"};
// The position in the array equals the SIRA value of its filter: entry 0 serves the group code and
// entries 1 to 5 the codes KOD_1 to KOD_5. The header picks entries by this index.
const TPickerDef TMal_Detayli_karlilik_Rap::StockCodes[6]{
    {"KULLANILANSTOKKODLARI", {{"KOD", "#1590"}}, "#1189", "SIRA=0"},
    {"KULLANILANSTOKKODLARI", {{"KOD", "#1590"}}, "#1190", "SIRA=1"},
    {"KULLANILANSTOKKODLARI", {{"KOD", "#1590"}}, "#1191", "SIRA=2"},
    {"KULLANILANSTOKKODLARI", {{"KOD", "#1590"}}, "#2265", "SIRA=3"},
    {"KULLANILANSTOKKODLARI", {{"KOD", "#1590"}}, "#2266", "SIRA=4"},
    {"KULLANILANSTOKKODLARI", {{"KOD", "#1590"}}, "#2267", "SIRA=5"}};

TMal_Detayli_karlilik_Rap::TMal_Detayli_karlilik_Rap(TComponent* owner)
    : TKarlilikForm(owner, "Mal_Detayli_karlilik_Rap", 94, "200AA5F6-1798-436B-BD6F-59179EF1C706", fsInvoices)
{
    LandScape->SetItemIndex(1);  // upright, so many columns would be too small to read
}

// The one list of stock ranges, used both for copying bounds and for building the options; a new
// pair of fields takes effect in both once it is added here.
std::vector<std::tuple<const char*, TKorEdit*, TKorEdit*>> TMal_Detayli_karlilik_Rap::Ranges()
{
    return {{"STOK_KODU", stokkodu1, stokkodu2}, {"GRUP_KODU", stok_grupkod1, stok_grupkod2},
        {"KOD_1", stok_kod1_1, stok_kod1_2}, {"KOD_2", stok_kod2_1, stok_kod2_2}, {"KOD_3", stok_kod3_1, stok_kod3_2},
        {"KOD_4", stok_kod4_1, stok_kod4_2}, {"KOD_5", stok_kod5_1, stok_kod5_2}};
}

void TMal_Detayli_karlilik_Rap::FirstBoundExit(TComponent* edit)
{
    // Fills the upper bound only while it is blank: A10 with nothing beside it becomes A10 to A10,
    // but an upper bound of A20 is kept. Changing the lower bound later does not move an upper
    // bound that is already filled.
    for (const auto& [column, first, last] : Ranges())
        if (first == edit && last->Text().trimmed().isEmpty())
            last->SetText(first->Text());
}

void TMal_Detayli_karlilik_Rap::OnSorguPContChange(TComponent* sender)
{
    TKarlilikForm::OnSorguPContChange(sender);
    // Even positions in the document type list count as sales, odd ones as purchases. With no
    // selection the index is -1, whose remainder is -1, so the purchase parameters are read.
    const bool sales = xBelgeTipi->ItemIndex() % 2 == 0;
    chbMiktar2->SetVisible(GetCachedParamQuery(sales ? PRM_SFATURA : PRM_AFATURA)->IsOn("IKINCI_MIKTAR_GIRILS"));
}

void TMal_Detayli_karlilik_Rap::RaporBtn1Click(TComponent*)
{
    TKarlilikSecenekleri options = CostOptions();
    options.byLine = true;
    options.MiktarsizGoster = chbMiktarsiz->Checked();
    options.Miktar2Bas = chbMiktar2->Checked();
    // All seven ranges are handed on, blank ones included, with the spaces around the bounds
    // removed.
    for (const auto& [column, first, last] : Ranges())
        options.stockRanges.push_back({column, first->Text().trimmed(), last->Text().trimmed()});
    TRaporThread::Start(std::make_unique<TKarlilikRaporu>(NewRaporForm(), options, ResultCaption(94)));
}
