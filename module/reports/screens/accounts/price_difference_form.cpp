/*
 * Makes documents for the price differences of existing ones, in two steps. TamamBtnClick checks
 * the options, keeps them in accepted and fills sources; ListSources shows these, and the user
 * marks rows. BitBtn1Click then makes documents from the marked rows with the accepted options,
 * not with what the fields say by then, and ShowResult lists them on a sheet and prints them if
 * asked. Grid row n stands for sources[n - 1], so the two must change together; a change of kind
 * empties both.
 */
#include "module/reports/screens/accounts/price_difference_form.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/params.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/reports/screens/module_report.h"

namespace {
// Has no query: it writes the documents it was given, cell by cell. Options and documents are held
// by value, so the sheet does not depend on what the form does next.
class TFiyatFarkiSonucu : public TRaporThread {
public:
    TFiyatFarkiSonucu(TRaporForm& form, const TFiyatFarkiSecenekleri& chosen, std::vector<TFiyatFarkiBelgesi> made)
        : TRaporThread(form), options(chosen), documents(std::move(made))
    {}
private:
    void FormatReport() override;
    void WriteLine(const TFiyatFarkiBelgesi& document, const TFiyatFarkiBelgesi::TLine& line);
    const TFiyatFarkiSecenekleri options;
    const std::vector<TFiyatFarkiBelgesi> documents;
    // The row being written. WriteLine does not raise it but passes it to NewSheetControl after
    // the last cell.
    int SatirNo = 1;
};

void TFiyatFarkiSonucu::FormatReport()
{
    // Nine titles here and five from the texts below make fourteen, in the order in which
    // WriteLine fills its cells. A new column has to be added in both places.
    QStringList titles{IsInvoice(options.Altfat) ? "Fatura No" : "İrsaliye No", "Tarih", "Cari Kodu", "Cari Adı",
        "Teslim Cari Kodu", "Teslim Cari Adı", "Stok Kodu", "Stok Adı", "Miktar"};
    for (int number = 5501; number <= 5505; number++)
        titles += InvoiceText(number);
    for (int col = 1; const QString& title : titles)
        RapFrm.RaporBas(title, SatirNo, {.col = col++, .countsRecord = false});
    RapFrm.StyleRow(SatirNo++, rlTitle);
    // Rows come from lines, so a document without lines leaves no trace on the sheet; if it
    // failed, the message of ShowResult still names it.
    for (const TFiyatFarkiBelgesi& document : documents)
        for (const auto& line : document.lines)
            WriteLine(document, line);
    RapFrm.RapFormat();
}

void TFiyatFarkiSonucu::WriteLine(const TFiyatFarkiBelgesi& d, const TFiyatFarkiBelgesi::TLine& line)
{
    int col = 1;
    // Each call takes the next column, so the order of the calls below is the order of the
    // columns. The link captures copies, as it may be followed long after this method has
    // returned. An empty value gets no link.
    const auto text = [&](const QString& value, TKorLinkAction record = ActNone, const QStringList& more = {}) {
        TRaporHucre cell{.col = col++};
        if (record != ActNone && !value.isEmpty())
            cell.link = [=] { return TKorFormlinkFactory::GetKorLink(record, QStringList{value} + more); };
        RapFrm.RaporBas(value, SatirNo, cell);
    };
    const auto number = [&](double value, TNDSType kind) {
        RapFrm.RaporBas(value, SatirNo, {.col = col++, .nds = kind});
    };
    // Indexed by the kind of the document that was made, which can differ from the kind of its
    // sources; the order has to be that of TAltFat.
    const TKorLinkAction program = std::array{ActSatFat, ActAlisFat, ActSatIrs, ActAlisIrs}[options.YeniAltFat()];
    const bool failed = !d.failure.isEmpty();
    // A failed document shows a message in place of its number. Neither it nor a run for the
    // report alone gets a link to a document.
    text(failed ? "Belge Oluşturulamadı!" : d.number, failed || options.RaporAmacli ? ActNone : program, {d.customer});
    text(DateText(options.Tarih));
    text(d.customer, ActCasabit);
    text(d.name);
    text(d.deliveryCustomer, ActCasabit);
    text(d.deliveryName);
    text(line.stock, ActStsabit);
    text(line.name);
    number(line.quantity, ndstMiktar);
    number(line.sourcePrice, ndstFiyat);
    // With a quantity of 5, a source price of 10 and a difference of 10, the row shows 50 as the
    // source amount and, two columns on, 2 as the difference per unit.
    number(line.sourcePrice * line.quantity, ndstTutar);
    number(line.price, ndstFiyat);
    number(line.difference / line.quantity, ndstFiyat);
    number(line.difference, ndstTutar);
    RapFrm.NewSheetControl(SatirNo);
}
}

const TPickerDef TFiyatFarkiOlusturma::Customers{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#943"};
const TPickerDef TFiyatFarkiOlusturma::Stocks{"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#923"}}, "#500"};

TFiyatFarkiOlusturma::TFiyatFarkiOlusturma(TComponent* owner)
    : TFormChild(owner, "FiyatFarkiOlusturma", {.tag = 28037, .width = 1040, .height = 600})
{
    for (TKorMaskEdit* day : {&*mskTar1, &*mskTar2, &*Tarih, &*fiyatTarihi}) {
        day->SetEditMask(GetDateEditMask());
        day->SetDate(QDate::currentDate().startOfDay());
    }
    // The position in this list is cast to TAltFat elsewhere, so the texts have to keep the order
    // of that type.
    for (int kind = 1746; kind <= 1749; kind++)
        Belge_Tipi->Items.Add(InvoiceText(kind));
    for (int text = 1; text <= 8; text++)
        StokEk->Items.Add(QString("%1 %2").arg(Msg(547, "User text")).arg(text));
    for (TComboBox* choice : {&*Belge_Tipi, &*StokEk}) {
        choice->SetStyle(csDropDownList);
        choice->SetItemIndex(0);
    }
    sb->SetSimplePanel(true);
    sgListe->SetFixedCols(0);
    sgListe->SetColCount(1);
    sgListe->RowSelect = true;
    // The same six columns, in the same order, as the values that ListSources puts in a row.
    for (const auto& [title, width] :
        {std::pair{1580, 140}, {1115, 100}, {943, 120}, {1122, 280}, {1148, 200}, {28023, 130}})
        sgListe->AddColumn(InvoiceText(title), width);
    EFatCariGetir->SetVisible(GetCachedParamQuery(PRM_EFAT)->IsOn("EFATENTEG") && !IsNumaraKontrolYapma());
    // A number is proposed only where sales invoices carry no series.
    if (GetFatParam(afSFat).FATURADA_SERI_VARMI == 'H') {
        TXQuery q;
        TGnlFatNo next;
        GetLastFaturaNo(q, ' ', false, next, true, afSFat);
        Numara->SetText(next);
    }
    fiyatTarihi->SetEnabled(NeededSession().Company().FiatSistemi == 'E' || GetFatParam(afSFat).Kosul_Uygula == 'E'
        || GetFatParam(afAFat).Kosul_Uygula == 'E');  // only lists and conditions have dates
    SayfaKontrol->SetActivePage(tsOnsorgu);
    // Comes last, since it reads the choices filled above and sets the fields, the empty list and
    // the first page to fit them.
    KindChange(nullptr);
}

// What was found belongs to the former kind, so changing the kind throws it away and a new search
// is needed.
void TFiyatFarkiOlusturma::KindChange(TComponent*)
{
    const auto kind = TAltFat(Belge_Tipi->ItemIndex());
    // Options reads this box even while it is disabled, so it is cleared as well for anything but
    // an invoice.
    cbIadeHesapKullan->SetEnabled(IsInvoice(kind));
    if (!IsInvoice(kind))
        cbIadeHesapKullan->SetChecked(false);
    ResmiBelgeNumarasi->SetEnabled(EFatCariGetir->Checked() && kind == afAFat);
    sources.clear();
    ListSources();
}

// Serves both buttons: RehberBtn2 fills the first bound, the other one the last. The picker offers
// only documents of the chosen kind.
void TFiyatFarkiOlusturma::PickNumber(TComponent* button)
{
    const TPickerRequest request{.table = "FATREHBER",
        .columns = {{"FATIRS_NO", "#1114"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        .restriction = {"FTIRSIP = $1", {QString(QChar(AltFatKod[Belge_Tipi->ItemIndex()]))}},
        .caption = Msg(1047, "Document picker")};
    if (const auto row = ShowTablePicker(request))
        (button == RehberBtn2 ? edtNo1 : edtNo2)->SetText(row->Key());
}

void TFiyatFarkiOlusturma::NumaraChange(TComponent*)
{
    // The number belongs to the document to be made, so its kind decides, not that of the sources.
    const TAltFat kind = Options().YeniAltFat();
    TXQuery q;
    GetNextFaturaNo(*Numara, GetFatParam(kind).FATURADA_SERI_VARMI, q, kind);
}

// Both FirstBoundExit and Options go through this table, so a pair of fields added here is copied
// and searched without further code. The dates are not in it; Options adds them itself.
std::vector<std::tuple<const char*, TKorEdit*, TKorEdit*>> TFiyatFarkiOlusturma::Ranges()
{
    return {{"FATIRS_NO", edtNo1, edtNo2}, {"CARI_KODU", edtCari1, edtCari2}, {"CARI_KOD2", edtTesCari1, edtTesCari2},
        {"KOD1", Kod1__1, Kod1__2}, {"KOD2", Kod2__1, Kod2__2}};
}

// Leaving the first bound copies it to an empty last one, so a single code makes a range of one. A
// last bound that is already there is kept.
void TFiyatFarkiOlusturma::FirstBoundExit(TComponent* edit)
{
    for (const auto& [column, first, last] : Ranges())
        if (first == edit && last->Text().trimmed().isEmpty())
            last->SetText(first->Text());
}

TFiyatFarkiSecenekleri TFiyatFarkiOlusturma::Options()
{
    // With nothing chosen the index is -1, which would be no valid kind; it counts as the first
    // one.
    const auto kind = TAltFat(std::max(Belge_Tipi->ItemIndex(), 0));
    const QString stock = StokKodu->Text().trimmed();
    // What is billed back for the goods themselves goes off the accounts that they were posted to, as a return does.
    const bool givesBack = IsInvoice(kind) && chbFiyatArtis->Checked() && stock.isEmpty();
    // The number is filled up with zeros on the left to 15 characters: 42 becomes thirteen zeros
    // and 42. The official number is passed only while its field is enabled, and StokEk counts
    // from 1 where the list counts from 0.
    TFiyatFarkiSecenekleri options{.Altfat = kind,
        .EFatCari = EFatCariGetir->Checked(),
        .RaporAmacli = chbRaporAmacli->Checked(),
        .FiyatArtis = chbFiyatArtis->Checked(),
        .IadeHesapKullan = givesBack || cbIadeHesapKullan->Checked(),
        .BForm = chbBForm->Checked(),
        .Tarih = Tarih->Date(),
        .FiyatTarihi = fiyatTarihi->Date(),
        .Numara = Numara->Text().trimmed().rightJustified(15, '0'),
        .ResmiNumara = ResmiBelgeNumarasi->Enabled() ? ResmiBelgeNumarasi->Text().trimmed() : QString(),
        .StokKodu = stock,
        .StokEk = StokEk->ItemIndex() + 1};
    options.ranges.push_back({"TARIH", FormatDateStr(mskTar1->Date()), FormatDateStr(mskTar2->Date())});
    for (const auto& [column, first, last] : Ranges())
        options.ranges.push_back({column, first->Text().trimmed(), last->Text().trimmed()});
    return options;
}

// Callers have no return after it: they rely on RaiseWarning to leave the handler. The page comes
// first, since the field may be on one that is not in front.
void TFiyatFarkiOlusturma::Refuse(TWinControl* field, const QString& reason)
{
    SayfaKontrol->SetActivePage(tsOnsorgu);
    FocusLater(field);
    RaiseWarning(reason);
}

void TFiyatFarkiOlusturma::TamamBtnClick(TComponent*)
{
    // Read once, so that the checks, the search and the later run work on the same values.
    const TFiyatFarkiSecenekleri options = Options();
    for (TKorMaskEdit* day : {&*mskTar1, &*mskTar2, &*Tarih, &*fiyatTarihi})
        if (!day->Date().isValid())
            Refuse(day, Msg(28038, "Enter a date."));
    if (!options.StokKodu.isEmpty()
        && !TXQuery().RecSQL(Sql("select 1 from stsabit where stok_kodu = %1", options.StokKodu)))
        Refuse(StokKodu, Msg(28039, "There is no such stock."));
    if (ResmiBelgeNumarasi->Enabled() && options.ResmiNumara.size() != 16)
        Refuse(ResmiBelgeNumarasi, Msg(28040, "An official number has 16"));
    const TNumberFault fault = PriceDifferenceNumberFault(options);
    // Set before a refusal, so that the user finds the proposed number in the field along with the
    // reason. Without a proposal the number appears filled up with its zeros.
    Numara->SetText(fault.proposal.isEmpty() ? options.Numara : fault.proposal);
    if (!fault.reason.isEmpty())
        Refuse(Numara, fault.reason);
    // Reached only when every check has passed; a refused search leaves the earlier options and
    // list as they were.
    accepted = options;
    sources = PriceDifferenceSources(accepted);
    ListSources();
    if (sources.empty())
        ShowMessageDialog(Msg(28004, "No document fits"), mkWarning);
}

void TFiyatFarkiOlusturma::ListSources()
{
    sgListe->SetRowColor(0, cpDisable);
    sgListe->ClearAllLines();
    // One row is kept even when nothing was found, so the grid may hold a row that stands for no
    // source.
    sgListe->SetDataRowCount(std::max(int(sources.size()), 1));
    // Rows count from 1, below the headings. Marking and collecting count the same way.
    for (int row = 1; const TFiyatFarkiKaynagi& s : sources)
        sgListe->SetRows(row++, {s.number, DateText(s.day), s.customer, s.name, s.description, s.deliveryCustomer});
    tsListe->SetTabVisible(!sources.empty());
    btnTumu->SetEnabled(!sources.empty());
    BitBtn1->SetEnabled(!sources.empty());
    SayfaKontrol->SetActivePage(sources.empty() ? &*tsOnsorgu : &*tsListe);
}

void TFiyatFarkiOlusturma::sgListeDblClick(TComponent*)
{
    // With cpCheck the call only tells whether the row is marked. That answer then picks the
    // opposite state, so a second double click takes the mark away.
    sgListe->SetRowColor(sgListe->Row(), sgListe->SetRowColor(sgListe->Row(), cpCheck) ? cpDisable : cpEnable);
}

void TFiyatFarkiOlusturma::MarkAllClick(TComponent*)
{
    // Goes by the number of sources and not by the rows of the grid, which has a blank one when
    // there are none.
    for (int row = 1; row <= int(sources.size()); row++)
        sgListe->SetRowColor(row, cpEnable);
}

void TFiyatFarkiOlusturma::BitBtn1Click(TComponent*)
{
    std::vector<TFiyatFarkiKaynagi> marked;
    for (int row = 1; const TFiyatFarkiKaynagi& source : sources)
        if (sgListe->SetRowColor(row++, cpCheck))
            marked.push_back(source);
    if (marked.empty())
        RaiseWarning(InvoiceText(IsInvoice(accepted.Altfat) ? 2439 : 3639));
    // The one option taken afresh: the user may first run for the report alone, then clear the box
    // and make the documents from the same list.
    accepted.RaporAmacli = chbRaporAmacli->Checked();
    const std::vector<TFiyatFarkiBelgesi> documents = MakePriceDifferences(
        accepted, marked, [this](const QString& step) { sb->SetSimpleText(step); });
    sb->SetSimpleText(Msg(2813, "The operation is complete."));
    if (!accepted.RaporAmacli) {  // the next run begins at the first page, with the next number
        // Failed documents are passed over, so the last one that was made sets the number. If all
        // failed, the field keeps what it had.
        for (const TFiyatFarkiBelgesi& document : documents)
            if (document.failure.isEmpty())
                Numara->SetText(IncBelgeNo15(document.number));
        // ShowResult needs only the documents and the accepted options, so the sources can go
        // before it.
        sources.clear();
        ListSources();
    }
    ShowResult(documents);
}

void TFiyatFarkiOlusturma::ShowResult(const std::vector<TFiyatFarkiBelgesi>& documents)
{
    TRaporForm* sheet = TForm::New<TRaporForm>(this);
    sheet->SetCaption(InvoiceText(IsInvoice(accepted.Altfat) ? 3085 : 3638));
    sheet->Show();
    TRaporThread::Start(std::make_unique<TFiyatFarkiSonucu>(*sheet, accepted, documents));
    QStringList faults;
    // No PDF file is named, so the job goes to the preview or the printer.
    TBulkPrintRequest print{accepted.YeniAltFat(), {}};
    // Each document goes one of two ways: made ones into the print job, failed ones into the
    // message with their customer and reason.
    for (const TFiyatFarkiBelgesi& document : documents)
        if (document.failure.isEmpty())
            print.Documents.push_back({document.number, document.customer, NeededSession().Branch()});
        else
            faults += document.customer + ": " + document.failure;
    // Nothing is printed after a run for the report alone or when no document was made. Failures
    // in printing join those in making, so the user gets a single message.
    if (basimyap->Checked() && !accepted.RaporAmacli && !print.Documents.empty())
        faults += PrintStoredDocuments(print).Failures;
    if (!faults.isEmpty())
        ShowMessageDialog(faults.join('\n'), mkWarning);
}
