/*
 * Lists invoices or waybills, one line a document, in a detailed or a folded form, and can end
 * with totals by currency. RaporBtn1Click collects the options and starts a TIcmalRaporu, whose
 * run is steered by the base class: the statement is opened, ReadMore and DeclareColumns follow,
 * then WriteRecord for the rows and WriteClosing at the end. WriteRecord refreshes the member
 * document, from which the amount columns read when WriteLine prints them. The prequery form also
 * keeps its list of tax offices, its free export box and its number edits in order.
 */
#include "module/reports/screens/invoice_summary_form.h"
#include "module/core/session/session.h"
#include "module/reports/engine/invoice_summary.h"
#include "module/reports/screens/module_report.h"

namespace {
class TIcmalRaporu : public TFaturaRaporThread {
public:
    TIcmalRaporu(TRaporForm& form, const TIcmalSecenekleri& chosen) : TFaturaRaporThread(form), options(chosen) {}
private:
    QString Statement() const override { return IcmalStatement(RapFrm.Data, options); }
    void ReadMore() override;
    void DeclareColumns() override;
    void DeclareAmounts();
    void WriteRecord() override;
    void WriteClosing() override;
    const TIcmalSecenekleri options;
    // Pairs an amount in document with the field that fills it. The pointers lead into this object
    // and into the open query, so they serve only while rows are being read.
    std::vector<std::pair<double*, const TField*>> amountFields;
    const TField *type = nullptr, *currency = nullptr;
    TIcmalTutarlari document;
    // Keyed by the row index in the statement; an entry takes the place of the amounts read from
    // that row. It stays empty for invoices, whose BelgeTipi is below 2.
    std::map<int, TIcmalTutarlari> openParts;
    std::vector<TIcmalDovizToplami> currencies;
};

void TIcmalRaporu::ReadMore()
{
    if (options.common.BelgeTipi >= 2)
        openParts = OpenPartsOf(*StQuery);
}

void TIcmalRaporu::DeclareColumns()
{
    const bool official = options.common.ResmiBelgeGosterilsin, waybills = options.common.BelgeTipi >= 2;
    RapFrm.SetCaption(InvoiceText(options.Ozet ? (waybills ? 1214 : 1213) : (waybills ? 1272 : 1271)));
    TextColumn(official ? Msg(-5229, "Official document number") : Msg(1114, "Document no"), DocumentNumber(official),
        DocumentLink());
    TextColumn(Msg(503, "Date"), DateOf("TARIH"));
    TextColumn(
        Msg(943, "Customer code"), [code = TextOf("CARI_KODU")] { return code() + ' '; },
        CardLink(ActCasabit, "CARI_KODU"));
    TextColumn(Msg(1122, "Customer name"), CustomerName());
    // The identity number stands in when the tax number is NULL; the test is not for empty text.
    TextColumn("VKN/TCKN", [&tax = Field("VERGI_NUMARASI"), &identity = Field("TCKIMLIKNO")] {
        return (tax.IsNull() ? identity : tax).AsString();
    });
    DeclareAmounts();
    if (options.DovizBasilsin) {
        // A number without a kind, so ModifyColumns enters it in WholeColumns. In the folded form
        // it is column 11, after 5 text columns and 5 amounts.
        NumberColumn(Msg(513, "Currency"), ndstNone, NumberOf("DOVIZTIP"), CardLink(ActDovizIsim, "DOVIZTIP"));
        NumberColumn(
            Msg(1991, "Gross in currency"), ndstDovTutar, [this] { return document.InCurrency(document.gross); });
        NumberColumn(Msg(4877, "VAT in currency"), ndstDovTutar, [this] { return document.InCurrency(document.vat); });
        NumberColumn(Msg(1992, "Total in currency"), ndstDovTutar, [this] { return document.foreignTotal; });
    }
    TextColumn(Msg(1588, "Project code"), TextOf("PROJE_KODU"), CardLink(ActProje, "PROJE_KODU"));
    TextColumn(Msg(2939, "Tax office"), TextOf("VERGI_DAIRESI"));
    if (options.common.SubeDahil)
        BranchColumns();
    if (NeededSession().State().DeskhubVarmi)
        TextColumn(Msg(2964, "Approval"), [&state = Field("ONAYTIPI"), mark = Msg(33096, "Not approved")] {
            const QString letter = state.AsString();
            return letter == "I" || letter == "U" ? mark : QString();
        });
}

// Must run before the first WriteRecord, because type and currency are null until then, and with
// the query open, because it looks up the fields.
void TIcmalRaporu::DeclareAmounts()
{
    TIcmalTutarlari& d = document;
    type = &Field("TIPI");
    currency = &Field("DOVIZTIP");
    // WriteRecord refreshes just the amounts listed here. A new amount that is missing from the
    // list would print a stale value in its column.
    amountFields = {{&d.gross, &Field("BRUTTUTAR")}, {&d.net, &Field("NETTUTAR")}, {&d.vat, &Field("KDV")},
        {&d.specialTax, &Field("OTV")}, {&d.total, &Field("GENELTOPLAM")}, {&d.foreignTotal, &Field("DOVIZTUT")},
        {&d.discounts[0], &Field("MFAZ_ISKT")}, {&d.discounts[1], &Field("SAT_ISKT")},
        {&d.discounts[2], &Field("GEN_ISK1T")}, {&d.discounts[3], &Field("GEN_ISK2T")},
        {&d.discounts[4], &Field("GEN_ISK3T")}, {&d.costs[0], &Field("FAT_ALTM1")}, {&d.costs[1], &Field("FAT_ALTM2")},
        {&d.costs[2], &Field("FAT_ALTM3")}};
    // The column keeps a reference to the amount itself and reads it anew for each line. Pass a
    // member of document, not a temporary; computed amounts such as Discounts() need a callable of
    // their own, as below.
    const auto amount = [this](const QString& title, const double& value) {
        SumColumn(title, ndstTutar, [&value] { return value; });
    };
    amount(Msg(820, "Gross amount"), d.gross);
    // The folded form ends after 5 totalled columns, while the detailed one goes on to 13.
    // SumColumn throws when its slots run out, so mind the count before adding more.
    if (options.Ozet) {
        SumColumn(Msg(1215, "Discounts"), ndstTutar, [&d] { return d.Discounts(); });
        SumColumn(Msg(1216, "Extra costs"), ndstTutar, [&d] { return d.Costs(); });
        amount(Msg(823, "VAT"), d.vat);
        SumColumn(Msg(824, "Total"), ndstTutar, [&d] { return d.FoldedTotal(); });
        return;
    }
    amount(Msg(1264, "Free goods"), d.discounts[0]);
    amount(Msg(1265, "Line discounts"), d.discounts[1]);
    amount(Msg(1266, "Discount 1"), d.discounts[2]);
    amount(Msg(1267, "Discount 2"), d.discounts[3]);
    amount(Msg(1268, "Discount 3"), d.discounts[4]);
    amount(Msg(1269, "Extra cost 1"), d.costs[0]);
    amount(Msg(1270, "Extra cost 2"), d.costs[1]);
    amount(Msg(5354, "Extra cost 3"), d.costs[2]);
    amount(Msg(2108, "Special tax"), d.specialTax);
    SumColumn(Msg(1129, "Net amount"), ndstTutar, [&d] { return d.Net(); });
    amount(Msg(823, "VAT"), d.vat);
    amount(Msg(824, "Total"), d.total);
}

void TIcmalRaporu::WriteRecord()
{
    document.type = type->AsInteger();
    document.currency = currency->AsInteger();
    for (const auto& [amount, field] : amountFields)
        *amount = field->AsFloat();
    // An open part replaces the whole document, type and currency included, and so has to come
    // after the fields are read. It is copied into the same object because the columns and
    // amountFields refer to that one.
    if (const auto open = openParts.find(StQuery->RowIndex()); open != openParts.end())
        document = open->second;
    // Adds the amounts after the replacement, so the currency totals agree with the printed lines.
    // They are gathered even when DovizBasilsin is off and WriteClosing prints none.
    AddToCurrencyTotals(currencies, document);
    WriteLine();
}

// Runs from FormatReport, when the fields of the query can no longer be read, and therefore works
// from currencies alone. Returning before SkipLine leaves the cursor where it was, which tells
// FormatReport that nothing was added.
void TIcmalRaporu::WriteClosing()
{
    if (!options.DovizBasilsin)
        return;
    SkipLine();
    WriteFreeLine({{Msg(2259, "Currency")}, {Msg(2260, "Gross in currency")}, {Msg(4878, "VAT in currency")},
                      {Msg(2261, "Total in currency")}},
        rlTitle);
    for (const TIcmalDovizToplami& sum : currencies)
        WriteFreeLine({{sum.currency, ndstNone, LinkTo(ActDovizIsim, QString::number(sum.currency))},
            {double(sum.gross), ndstDovTutar}, {double(sum.vat), ndstDovTutar}, {double(sum.total), ndstDovTutar}});
}
}

TFatura_irsaliye_icmali::TFatura_irsaliye_icmali(TComponent* owner, bool ozet)
    : TFaturaRap_OnSorguForm(owner, "Fatura_irsaliye_icmali", ozet ? 76 : 27590,
        ozet ? "CB47360B-DF8D-450C-A402-6FF86F150072" : "67940999-95DA-449F-BF2A-63D23818B18D", fsInvoices),
      FOzet(ozet)
{
    RangesFollowFirst = true;
    OfferCustomerFields();
    OfferDocumentFields();
    // This style takes no free text, so the office is picked from the entries that
    // OnSorguPContChange loads.
    txtVergiDairesi->SetStyle(csDropDownList);
    LandScape->SetItemIndex(1);  // upright, so many columns would be too small to read
}

void TFatura_irsaliye_icmali::RaporBtn1Click(TComponent*)
{
    // Secenekler supplies the choices of the base form; the others come from the controls of this
    // one.
    const TIcmalSecenekleri options{.common = Secenekler(),
        .Ozet = FOzet,
        .DovizBasilsin = chk_doviz_basilsin->Checked(),
        .BedelsizHaric = chkBedelsiz->Checked(),
        .TCNo_1 = txtTCNo__1->Text(),
        .TCNo_2 = txtTCNo__2->Text(),
        .VKN_1 = txtVKN__1->Text(),
        .VKN_2 = txtVKN__2->Text(),
        .VergiDairesi = txtVergiDairesi->Text()};
    TRaporThread::Start(std::make_unique<TIcmalRaporu>(NewRaporForm(), options));
}

void TFatura_irsaliye_icmali::OnSorguPContChange(TComponent* sender)
{
    TFaturaRap_OnSorguForm::OnSorguPContChange(sender);
    if (OnSorguPCont->ActivePage() != TabSheet1)
        return;
    // Clearing the items would lose the choice, so its text is kept and put back. The blank entry
    // comes first, so that a choice can be undone.
    const QString chosen = txtVergiDairesi->Text();
    txtVergiDairesi->Items.Clear();
    txtVergiDairesi->Items.AddStrings(QStringList("") + TaxOfficesInUse());
    txtVergiDairesi->SetText(chosen);
}

// Only invoices are free exports, and only where exports are listed: by themselves, or among all types.
void TFatura_irsaliye_icmali::xBelgeTipiChange(TComponent*)
{
    chkBedelsiz->SetEnabled(xBelgeTipi->ItemIndex() <= 1 && Tipi->ItemIndex() >= 5);
    // RaporBtn1Click reads Checked without asking whether the box is enabled, so a disabled box
    // has to lose its tick as well.
    if (!chkBedelsiz->Enabled())
        chkBedelsiz->SetChecked(false);
}

// An edit left empty passes, and blanks around the text are not counted. Just the length is
// tested: 10 characters where 11 are expected bring the warning and put the focus back. The cast
// is unchecked, so this may be wired to a TKorEdit only.
static void CheckNumberLength(TComponent* sender, int length, const QString& warning)
{
    auto& edit = *static_cast<TKorEdit*>(sender);
    if (const qsizetype typed = edit.Text().trimmed().size(); typed != 0 && typed != length) {
        ShowMessageDialog(warning, mkWarning);
        edit.SetFocus();
    }
}

void TFatura_irsaliye_icmali::txtTCNoExit(TComponent* edit)
{
    CheckNumberLength(edit, 11, Msg(4905, "An identity number has 11 digits."));
}

void TFatura_irsaliye_icmali::txtVKNExit(TComponent* edit)
{
    CheckNumberLength(edit, 10, Msg(4906, "A tax number has 10 digits."));
}
