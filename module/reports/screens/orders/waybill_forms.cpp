/*
 * Two report windows list waybill lines: one those already invoiced, the other those still
 * waiting. A click on the report button collects the common choices through Options(), the
 * invoiced or waiting window adds its own, and Run hands them with a fresh report form to
 * TRaporThread. The report keeps its own copy of the options, and they decide the statement, the
 * columns and which records become lines. WriteRecord sets firstOfGroup before it writes a line,
 * and the column functions read that flag, so this order has to stay.
 */
#include "module/reports/screens/orders/line_forms.h"
#include "module/core/text/text.h"

namespace {
// Rows of one invoice, or of one waiting waybill, are a group: only its first row names the customer.
class TWaybillLinesReport : public TOrderReport {
public:
    TWaybillLinesReport(TRaporForm& form, const TWaybillLineOptions& chosen) : TOrderReport(form), options(chosen) {}
private:
    QString Statement() const override { return WaybillLinesStatement(options); }
    void DeclareColumns() override;
    TLinkValue LinkToDocument(TKorLinkAction kind, const char* number) const;
    void WriteRecord() override;
    const TWaybillLineOptions options;
    QStringList group;
    bool firstOfGroup = false;
};

void TWaybillLinesReport::DeclareColumns()
{
    // This is read again for each line, not when the columns are declared, so it follows what
    // WriteRecord has just set.
    const TShown first = [this] { return firstOfGroup; };
    RapFrm.SetCaption(InvoiceText(options.invoiced ? 2085 : 5415));
    LinkedColumn(Msg(1121, "Customer code"), TextOf("STHAR_ACIKLAMA"), ActCasabit, first);
    TextColumn(Msg(1122, "Customer name"), Only(first, TextOf("CARI_ISIM")));
    if (options.invoiced) {
        TextColumn(Msg(523, "Invoice no"), Only(first, TextOf("FATURANO")),
            LinkToDocument(options.sales ? ActSatFat : ActAlisFat, "FATURANO"));
        TextColumn(Msg(937, "Invoice date"), Only(first, DateOf("FAT_TARIH")));
    }
    TextColumn(
        Msg(524, "Waybill no"), TextOf("FISNO"), LinkToDocument(options.sales ? ActSatIrs : ActAlisIrs, "FISNO"));
    TextColumn(Msg(529, "Dispatch date"), DateOf("STHAR_TARIH"));
    if (options.summary)
        return;
    LinkedColumn(Msg(500, "Stock code"), TextOf("STOK_KODU"), ActStsabit);
    TextColumn(Msg(923, "Stock name"), GoodsName());
    VariantColumns();
    NumberColumn(Msg(501, "Quantity"), ndstMiktar, NumberOf(options.invoiced ? "FAT_MIKTAR" : "STHAR_GCMIK"));
}

// This works in two stages. The outer function reads number and customer from the current record;
// the inner one keeps those two strings, so the link still points to its own row after the report
// has moved on.
TWaybillLinesReport::TLinkValue TWaybillLinesReport::LinkToDocument(TKorLinkAction kind, const char* number) const
{
    return [kind, number = TextOf(number), customer = TextOf("STHAR_ACIKLAMA")] {
        return [kind, key = QStringList{number(), customer()}] { return TKorFormlinkFactory::GetKorLink(kind, key); };
    };
}

void TWaybillLinesReport::WriteRecord()
{
    const QStringList key{
        Field(options.invoiced ? "FATURANO" : "FISNO").AsString(), Field("STHAR_ACIKLAMA").AsString()};
    // The exchange stores the new key and returns the old one. Keys A, A, B give true, false,
    // true; the empty list at the start differs from a real key, so the first record opens a
    // group. Records of one group have to come next to each other: A, B, A would open A twice.
    firstOfGroup = std::exchange(group, key) != key;
    // Only the summary of waiting waybills drops the rows after the first. Rows of an invoice are
    // written even in a summary, because its key leaves out FISNO and one group can hold several
    // waybills.
    if (firstOfGroup || options.invoiced || !options.summary)
        WriteLine();
}

// The order of the columns counts: the first gives the picked value, and the picker of official
// numbers overwrites the last. A new column belongs between them.
TPickerRequest DocumentsOfKind(QChar kind, const char* numberTitle)
{
    return {.table = "FATREHBER",
        .columns = {{"FATIRS_NO", numberTitle}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        .restriction = {"FTIRSIP = $1", {kind}},
        .caption = Msg(1047, "Document picker")};
}
}

TWaybillLinesForm::TWaybillLinesForm(
    TComponent* owner, const char* name, int caption, const QString& reportUnqId, bool ofInvoices)
    : TLineRangesForm(owner, name, caption, reportUnqId, fsInvoices), invoiced(ofInvoices)
{
    OfferChoices(*belge_tipi, {1260, 1261}, 0);
    JoinRange(*irsaliye_nosu__1, *irsaliye_nosu__2);
    RehBtnIrs1->LUCustomEdit = irsaliye_nosu__1.get();
    RehBtnIrs2->LUCustomEdit = irsaliye_nosu__2.get();
}

TWaybillLineOptions TWaybillLinesForm::Options() const
{
    return {.invoiced = invoiced,
        .sales = Sales(),
        .summary = icmal_l->Checked(),
        .waybills = RangeOf(irsaliye_nosu__1, irsaliye_nosu__2),
        .customers = RangeOf(cari_kodu__1, cari_kodu__2),
        .stocks = RangeOf(stok_kodu__1, Stok_kodu__2),
        .cards = CardRanges(),
        .firstDay = DayOf(*Tarih__1),
        .lastDay = DayOf(*tarih__2),
        .variantCondition = VariantCondition(*FrYapKod, "FATIRSSTHAROTR.YAPKOD")};
}

void TWaybillLinesForm::Run(const TWaybillLineOptions& options)
{
    TRaporThread::Start(std::make_unique<TWaybillLinesReport>(NewRaporForm(), options));
}

void TWaybillLinesForm::RehBtnIrs1Click(TComponent* button)
{
    // The invoiced window looks under A for sales and B for purchases, the waiting one under 3 and
    // 4. Purchases in the invoiced window take kinds[1], which is B.
    const char* kinds = invoiced ? "AB" : "34";
    PickInto(button, DocumentsOfKind(kinds[Sales() ? 0 : 1], "#524"));
}

// --- invoiced

TFaturalanmisIrsRaporu::TFaturalanmisIrsRaporu(TComponent* owner)
    : TWaybillLinesForm(owner, "FaturalanmisIrsRaporu", 2085, "EE8891F6-E68E-4D77-B2AF-FF32E5C768EA", true)
{
    JoinRange(*fatura_nosu__1, *fatura_nosu__2);
    JoinRange(*Resmifatra_nosu__1, *Resmifatra_nosu__2);
    RehBtnFat1->LUCustomEdit = fatura_nosu__1.get();
    RehBtnFat2->LUCustomEdit = fatura_nosu__2.get();
    RehBtnResmiFat1->LUCustomEdit = Resmifatra_nosu__1.get();
    RehBtnResmiFat2->LUCustomEdit = Resmifatra_nosu__2.get();
}

void TFaturalanmisIrsRaporu::RehBtnFat1Click(TComponent* button)
{
    PickInto(button, DocumentsOfKind(Sales() ? '1' : '2', "#523"));
}

void TFaturalanmisIrsRaporu::RehBtnResmiFat1Click(TComponent* button)
{
    TPickerRequest request = DocumentsOfKind(Sales() ? '1' : '2', "#523");
    // ACIKLAMA gives way to the official number, and the rotation then moves that from fifth place
    // to first while the other four keep their order.
    request.columns.back() = {"GIB_FATIRS_NO", "#3739"};
    std::ranges::rotate(request.columns, request.columns.end() - 1);  // the first one is picked
    request.caption = Msg(-5229, "Official document number");
    PickInto(button, request);
}

void TFaturalanmisIrsRaporu::ResmifatraExit(TComponent* edit)
{
    auto& field = *static_cast<TKorEdit*>(edit);
    // "123" becomes thirteen zeros and 123. A blank field stays blank, as padding it would turn an
    // open end of the range into a number.
    if (const QString number = field.Text().trimmed(); !number.isEmpty())
        field.SetText(PadLeftChar(number, 16, '0'));
}

void TFaturalanmisIrsRaporu::RaporBtn1Click(TComponent*)
{
    TWaybillLineOptions options = Options();
    options.invoices = RangeOf(fatura_nosu__1, fatura_nosu__2);
    options.officialNumbers = RangeOf(Resmifatra_nosu__1, Resmifatra_nosu__2);
    options.byInvoice = cbFaturayaGoreGrupla->Checked();
    Run(options);
}

// --- waiting

TFaturalanmamisIrsaliyeler::TFaturalanmamisIrsaliyeler(TComponent* owner)
    : TWaybillLinesForm(owner, "FaturalanmamisIrsaliyeler", 5415, "920EA877-8AE9-4A8F-9C65-E6BC74C1003E", false)
{
    chkFaturalasmayacak->SetChecked(true);
}

void TFaturalanmamisIrsaliyeler::belge_tipiChange(TComponent*)
{
    // For purchases the box is cleared as well as disabled, since RaporBtn1Click reads Checked()
    // whether the box is enabled or not. Going back to sales enables it but does not tick it
    // again.
    chkFaturalasmayacak->SetEnabled(Sales());
    if (!Sales())
        chkFaturalasmayacak->SetChecked(false);
}

void TFaturalanmamisIrsaliyeler::RaporBtn1Click(TComponent*)
{
    TWaybillLineOptions options = Options();
    options.withoutNeverInvoiced = chkFaturalasmayacak->Checked();
    Run(options);
}
