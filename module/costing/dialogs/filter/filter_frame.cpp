/*
 * Lets the user restrict the invoices and movements of a cost distribution, and turns the fields
 * into a filter and back. The constructor creates the repeated fields, and LoadComponentValues
 * then fills the lists; it has to run before SetFilter, which looks stored choices up in them.
 * Filter reads the fields into one value, from which both the SQL condition and the document
 * picker are made. SetFilter goes the other way and starts from cleared fields. fTarih remembers
 * the first day, so that leaving its field unchanged does not move the last one.
 */
#include "module/costing/dialogs/filter/filter_frame.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"

// Entry i serves Stok_Kodlari[i]; the constructor pairs the two with its titles by index, so the
// three orders must agree.
static const TPickerDef kStockCodes[] = {cards::StockCodes1, cards::StockCodes2,
    {"STOKKOD3", {{"GRUP_KOD", "#2265"}, {"GRUP_ISIM", "#731"}}, "#2265"},
    {"STOKKOD4", {{"GRUP_KOD", "#2266"}, {"GRUP_ISIM", "#731"}}, "#2266"},
    {"STOKKOD5", {{"GRUP_KOD", "#2267"}, {"GRUP_ISIM", "#731"}}, "#2267"}};

// ---- Its fields

TFrameMaliyetFilter::TFrameMaliyetFilter(TComponent* owner, const char* name) : TFrame(owner, name)
{
    // Nothing can be typed into these two, so their state is the index of an entry, and that index
    // is what the filter stores.
    for (TKorComboBox* box : {BelgeTipi.get(), Tipi.get()})
        box->SetStyle(csDropDownList);
    for (size_t i = 0; i < aciklama.size(); i++) {
        aciklama[i] = new TKorEdit(this, qPrintable(QString("aciklama%1").arg(i + 1)));
        SetupControl(aciklama[i], tsUstEkKisitlar, {.text = "Açıklama", .chars = 24, .max = 100}, nullptr);
    }

    constexpr int titles[] = {1190, 1191, 2265, 2266, 2267};
    // AddCodes puts its fields on the stock page, which holds for CariSaticiKod as well, although
    // that one looks customers up.
    Stok_Grup = AddCodes("Stok_Grup", "Stok_Grup_R", 862, cards::StockGroups);
    for (size_t i = 0; i < Stok_Kodlari.size(); i++) {
        const QString name = QString("Stok_Kod%1").arg(i + 1);
        Stok_Kodlari[i] = AddCodes(qPrintable(name), qPrintable(name + "_R"), titles[i], kStockCodes[i]);
    }
    CariSaticiKod = AddCodes("CariSaticiKod", "CariSaticiKod_R", 3591, cards::Customers);

    Stok_Kull = AddKullRows(*tsUstStokKisitlari, "Stok_Kull");
    Cari_Kull = AddKullRows(*tsUstCariKisitlari, "Cari_Kull");
    tbbUstFilterTemizle->SetKorButtonType(kbtnCancelRap);
    tbbUstFilterCalistir->SetKorButtonType(kbtnRun);
    // The document numbers get their own click, because their picker depends on what else is
    // filled in at that moment.
    Picker(*BelgeNo).OnClick = Method(this, &TFrameMaliyetFilter::BelgeNo_RClick);
    Picker(*BelgeNo2).OnClick = Method(this, &TFrameMaliyetFilter::BelgeNo2_RClick);
}

// Finds the button through its name, that of the field with "_R" added. The field must have been
// set up with a button of that name before; Stok_Grup, for instance, needs Stok_Grup_R.
TRehberBtn& TFrameMaliyetFilter::Picker(const TKorEdit& field)
{
    return static_cast<TRehberBtn&>(*FindComponent(field.Name() + "_R"));
}

TKorEdit* TFrameMaliyetFilter::AddCodes(const char* name, const char* button, int title, const TPickerDef& lookup)
{
    auto* codes = new TKorEdit(this, name);
    SetupControl(codes, tsUstStokKisitlari,
        {.label = title, .chars = 18, .max = 35, .button = button, .lookup = &lookup}, nullptr);
    // Works only after SetupControl, which is given the name of the button that Picker looks for.
    Picker(*codes).MultipleChoice = true;
    Picker(*codes).OnClick = Method(this, &TFrameMaliyetFilter::CodesPicked);
    return codes;
}

// Creates three pairs of a field list and a value in a box of their own. The names are built from
// the one passed in: Stok_Kull gives gbStok_Kull, and its first row cbStok_Kull1T and
// cbStok_Kull1V.
std::array<TFrameMaliyetFilter::TKullRow, 3> TFrameMaliyetFilter::AddKullRows(TWinControl& page, const QString& name)
{
    auto* box = new TGroupBox(this, qPrintable("gb" + name));
    SetupControl(box, &page, {.msg = 3439}, nullptr);
    std::array<TKullRow, 3> rows;
    std::vector<std::vector<TControl*>> table;
    for (size_t i = 0; i < rows.size(); i++) {
        const QString field = QString("cb%1%2").arg(name).arg(i + 1);
        rows[i] = {new TKorComboBox(this, qPrintable(field + 'T')), new TKorEdit(this, qPrintable(field + 'V'))};
        SetupControl(rows[i].field, box, {.chars = 10}, nullptr);
        SetupControl(rows[i].value, box, {.chars = 10}, nullptr);
        rows[i].field->SetStyle(csDropDownList);
        // The six lists of both pages share this handler, which finds its row by the sender.
        rows[i].field->OnExit = Method(this, &TFrameMaliyetFilter::KullaniciTanimliSahaExit);
        table.push_back({rows[i].field, rows[i].value});
    }
    // Arranged once, when the rows are complete.
    ArrangeTable(*box, table);
    return rows;
}

// ---- What they offer

static bool DocumentsHaveNotes()
{
    // One 'E' among the four flags is enough: the sales and the purchase parameters are both asked
    // for both directions.
    const PARAM sales = GetFatParam(afSFat), purchases = GetFatParam(afAFat);
    return sales.SATISTAEK == 'E' || purchases.SATISTAEK == 'E' || sales.ALISTAEK == 'E' || purchases.ALISTAEK == 'E';
}

// Users name their fields in the parameters of the stocks and of the customers. The table tells which field a title
// belongs to.
static void OfferKullFields(const std::array<TFrameMaliyetFilter::TKullRow, 3>& rows, const char* parameters)
{
    // The titles are not numbered like the fields: title 5 names KULL1S, and title 9 goes back to
    // KULL5N. The final letter matters later, as N makes the value a number.
    static const std::pair<int, const char*> kFields[] = {{1, "KULL1N"}, {2, "KULL2N"}, {3, "KULL3N"}, {4, "KULL4N"},
        {9, "KULL5N"}, {10, "KULL6N"}, {11, "KULL7N"}, {12, "KULL8N"}, {5, "KULL1S"}, {6, "KULL2S"}, {7, "KULL3S"},
        {8, "KULL4S"}, {13, "KULL5S"}, {14, "KULL6S"}, {15, "KULL7S"}, {16, "KULL8S"}};
    TXQuery titles;
    const bool found = titles.RecSQL(Sql("Select * From %1", SqlPiece{parameters}));
    // Items and Values grow together, so that an index means the same in both. Entry 0 has an
    // empty value and stands for no restriction.
    QStringList items{Msg(3413, "Not chosen")}, values{QString()};
    // A field without a title is not offered. If there is no parameter record, every title is
    // empty and just entry 0 remains.
    for (const auto& [title, field] : kFields)
        if (const QString text = found ? titles.FieldByName("BASLIK" + QString::number(title)).AsString() : QString();
            !text.isEmpty()) {
            items += text;
            values += field;
        }
    for (const TFrameMaliyetFilter::TKullRow& row : rows) {
        row.field->Items.AddStrings(items);
        row.field->Values.AddStrings(values);
        row.field->SetItemIndex(0);
    }
}

void TFrameMaliyetFilter::LoadComponentValues()
{
    const QString all = Msg(3413, "Not chosen");
    pcUstKisitlar->SetActivePage(tsUstGenelKisitlar);
    // The positions are stored in filters and read by LinkLabels' handler, 0 being no choice, 1
    // sales and 2 purchase. A new entry in between would change the meaning of stored filters.
    BelgeTipi->Items.AddStrings({all, Msg(1746, "Sales invoice"), Msg(1747, "Purchase invoice")});
    Tipi->Items.AddStrings({all, Msg(538, "Closed"), Msg(539, "Open"), Msg(540, "Miscellaneous"), Msg(541, "Return"),
        Msg(542, "Damaged return")});
    BelgeTipi->SetItemIndex(0);
    Tipi->SetItemIndex(0);
    SetDefaultDates();
    // The visibility of this tab also decides in SqlFilter whether the notes restrict anything.
    tsUstEkKisitlar->SetTabVisible(DocumentsHaveNotes());
    for (size_t i = 0; i < aciklama.size(); i++)
        LabelOf(*aciklama[i])->SetCaption(Msg(40301, "Note %1").arg(i + 1));
    tbbUstFilterCalistir->SetHint(Msg(3428, "Lists what fits"));
    tbbUstFilterTemizle->SetHint(Msg(3430, "Takes all restrictions away"));
    OfferKullFields(Cari_Kull, "CARIPARAM");
    OfferKullFields(Stok_Kull, "STOKPARAM");
    LinkLabels();
}

void TFrameMaliyetFilter::LinkLabels()
{
    LinkLabelOf(*BelgeNo, {1, 1}, "Numara");
    LabelOf(*BelgeNo)->OnKorlinkExecute = Method(this, &TFrameMaliyetFilter::BelgeNo_LKorlinkExecute);
    LinkLabelOf(*Stok_Kod, {4, 16}, "STOK_KODUDB");
    LinkLabelOf(*Stok_Grup, {4, 22}, "grup_kod");
    // Program i opens the cards of Stok_Kodlari[i], in the same order as the titles in the
    // constructor.
    constexpr int programs[] = {24, 26, 328, 329, 330};
    for (size_t i = 0; i < Stok_Kodlari.size(); i++)
        LinkLabelOf(*Stok_Kodlari[i], {4, programs[i]}, "grup_kod");
    for (TKorEdit* customer : {CariSaticiKod, CariKod.get(), BagliCariKod.get()})
        LinkLabelOf(*customer, {5, 2}, "CARI_KOD");
    LinkLabelOf(*CariGrup, {5, 3}, "grup_kod");
}

void TFrameMaliyetFilter::BelgeNo_LKorlinkExecute(TComponent*)
{
    // Set at the click, since the kind may have changed after the label was linked. With no kind
    // chosen the link goes to program 1, as for sales.
    LabelOf(*BelgeNo)->KorFormLink().ProgramNo = BelgeTipi->ItemIndex() == 2 ? 2 : 1;
}

// ---- Its state

void TFrameMaliyetFilter::SetDefaultDates()
{
    // The year is that of the session's work date, not of today's date, so work in a past year
    // starts with its full range.
    const int year = YearOfDate(NeededSession().WorkDate());
    SetDates(DateOf(year, 1, 1), DateOf(year, 12, 31));
}

void TFrameMaliyetFilter::SetDates(const QDateTime& first, const QDateTime& last)
{
    Tarih->SetDateTime(first);
    Tarih2->SetDateTime(last);
    // Read back from the field, so that TarihExit compares like with like and does not take a
    // range set by the program for a change by the user.
    fTarih = Tarih->Date();
}

// Goes through the whole tree below the control. Pages and lists return to their first entry,
// which for the lists means no choice, and the search then continues inside, whatever the control
// was.
static void ClearControls(TControl* control)
{
    if (auto* pages = dynamic_cast<TPageControl*>(control))
        pages->SetActivePageIndex(0);
    else if (auto* box = dynamic_cast<TComboBox*>(control))
        box->SetItemIndex(0);
    else if (auto* edit = dynamic_cast<TKorEdit*>(control))
        edit->SetText(QString());
    if (const TWinControl* window = control->AsWindow())
        for (TControl* part : window->Controls())
            ClearControls(part);
}

void TFrameMaliyetFilter::Clear()
{
    ClearControls(this);
    // Comes after the clearing, so that the range is that of the work year whatever happened to
    // the date fields before.
    SetDefaultDates();
}

// Switches the innermost controls. Containers are entered but not switched themselves, while a
// field counts as one piece even if it has parts.
static void EnableFields(const TWinControl& container, bool on)
{
    for (TControl* part : container.Controls()) {
        TWinControl* window = part->AsWindow();
        if (window && !window->IsField())
            EnableFields(*window, on);
        else
            part->SetEnabled(on);
    }
}

void TFrameMaliyetFilter::SetControlsEnabled(bool on)
{
    EnableFields(*pcUstKisitlar, on);
    // This button is named separately, outside the pages handled above; the one that runs the
    // filter is left as it is.
    tbbUstFilterTemizle->SetEnabled(on);
}

// ---- As values

static TXMLFilterType::TKullFields KullFieldsOf(const std::array<TFrameMaliyetFilter::TKullRow, 3>& rows)
{
    TXMLFilterType::TKullFields fields;
    // Index 0 is no choice and -1 an empty list; either leaves the entry of that row at its
    // default, so rows keep their positions.
    for (size_t i = 0; i < rows.size(); i++)
        if (rows[i].field->ItemIndex() > 0) {
            const QString column = rows[i].field->Value();
            // The last letter of the column decides: KULL3N is compared as a number, KULL3S as
            // text.
            fields[i] = {column, column.endsWith('N') ? udftInteger : udftString, rows[i].value->Text()};
        }
    return fields;
}

// Takes the fields as they stand, hidden ones included; SqlFilter decides what to leave out. Both
// dates are cut to the start of their day, so the last one is the midnight at which that day
// begins.
TXMLFilterType TFrameMaliyetFilter::Filter() const
{
    TXMLFilterType filter;
    filter.FatuIrs = {.BelgeTipi = BelgeTipi->ItemIndex(),
        .Tipi = Tipi->ItemIndex(),
        .BelgeNo = {BelgeNo->Text(), BelgeNo2->Text()},
        .CariKod = {CariKod->Text(), CariKod2->Text()},
        .Kod1 = Kod1->Text(),
        .Kod2 = Kod2->Text(),
        .CariGrupKod = CariGrup->Text(),
        .Tarih = {Tarih->Date().startOfDay(), Tarih2->Date().startOfDay()},
        .BagliCariKodu = BagliCariKod->Text()};
    for (size_t i = 0; i < aciklama.size(); i++)
        filter.FatuEk[i] = aciklama[i]->Text();
    filter.StSabit.StokKod = {Stok_Kod->Text(), Stok_Kod_2->Text()};
    filter.StSabit.StokGrup = Stok_Grup->Text();
    for (size_t i = 0; i < Stok_Kodlari.size(); i++)
        filter.StSabit.StokKodlari[i] = Stok_Kodlari[i]->Text();
    filter.StSabit.CariSaticiKod = CariSaticiKod->Text();
    filter.StSabit.Kull = KullFieldsOf(Stok_Kull);
    filter.CaSabit.Kull = KullFieldsOf(Cari_Kull);
    return filter;
}

void TFrameMaliyetFilter::SetFilter(const TXMLFilterType& filter)
{
    // Needed because what the stored filter leaves empty must not keep its former restriction.
    Clear();
    pcUstKisitlar->SetActivePage(tsUstGenelKisitlar);
    const auto& invoice = filter.FatuIrs;
    const auto& stock = filter.StSabit;
    // An index beyond the list selects nothing: with three kinds, 2 is kept and 3 becomes -1.
    BelgeTipi->SetItemIndex(invoice.BelgeTipi < BelgeTipi->Items.Count() ? invoice.BelgeTipi : -1);
    Tipi->SetItemIndex(invoice.Tipi < Tipi->Items.Count() ? invoice.Tipi : -1);
    for (const auto& [field, text] :
        {std::pair{CariKod.get(), invoice.CariKod.Baslangic}, {BelgeNo.get(), invoice.BelgeNo.Baslangic},
            {BelgeNo2.get(), invoice.BelgeNo.Bitis}, {CariKod2.get(), invoice.CariKod.Bitis},
            {Kod1.get(), invoice.Kod1}, {Kod2.get(), invoice.Kod2}, {CariGrup.get(), invoice.CariGrupKod},
            {BagliCariKod.get(), invoice.BagliCariKodu}, {Stok_Kod.get(), stock.StokKod.Baslangic},
            {Stok_Kod_2.get(), stock.StokKod.Bitis}, {Stok_Grup, stock.StokGrup}, {CariSaticiKod, stock.CariSaticiKod}})
        field->SetText(text);
    begins[0].Hold(invoice.BelgeNo.Baslangic);
    begins[1].Hold(invoice.CariKod.Baslangic);
    begins[2].Hold(stock.StokKod.Baslangic);
    // Replaces the work year that Clear has just set, and updates fTarih along with the fields.
    SetDates(invoice.Tarih.Baslangic, invoice.Tarih.Bitis);
    for (size_t i = 0; i < aciklama.size(); i++)
        aciklama[i]->SetText(filter.FatuEk[i]);
    for (size_t i = 0; i < Stok_Kodlari.size(); i++)
        Stok_Kodlari[i]->SetText(stock.StokKodlari[i]);
    for (const auto& [rows, fields] : {std::pair{&Stok_Kull, &stock.Kull}, {&Cari_Kull, &filter.CaSabit.Kull}})
        for (size_t i = 0; i < rows->size(); i++)
            ShowKull((*rows)[i], (*fields)[i]);
}

// A field that users no longer have restricts nothing; its value still shows.
void TFrameMaliyetFilter::ShowKull(const TKullRow& row, const TXMLFilterType::TKull& stored)
{
    int place = 0;
    // Starts behind the entry for no choice. A name that is not found, or an empty one, leaves
    // place at 0.
    for (int i = 1; i < row.field->Values.Count(); i++)
        if (!stored.FieldName.compare(row.field->Values[i], Qt::CaseInsensitive))
            place = i;
    row.field->SetItemIndex(place);
    // The kind follows the list entry selected just before, and must be settled before the text is
    // put in. A stored value without a field name is dropped.
    ShowValueKind(row);
    row.value->SetText(stored.FieldName.isEmpty() ? QString() : stored.FieldVal);
}

void TFrameMaliyetFilter::SetConfiguration(const QString& xml)
{
    // SetFilter clears too, but GetFilter runs before it: if the text cannot be read, the fields
    // are left empty instead of showing the previous filter.
    Clear();
    SetFilter(GetFilter(xml));
}

void TFrameMaliyetFilter::LoadConfiguration(const QString& xml)
{
    // A warning becomes a message and the form stays usable, with the fields cleared; other
    // exceptions pass on to the caller.
    try {
        SetConfiguration(xml);
    } catch (const EKorvanWarning& fault) {
        ShowMessageDialog(fault.what(), mkWarning);
    }
}

QString TFrameMaliyetFilter::SqlFilter() const
{
    // A form that hides the first date gets a condition without dates, though Filter still reports
    // them.
    return FilterSql(Filter(), {.dates = Tarih->Visible(), .notes = tsUstEkKisitlar->TabVisible()});
}

// ---- What the user does

// A new first day asks for its month. Who only passes by keeps his range.
void TFrameMaliyetFilter::TarihExit(TComponent*)
{
    const QDate first = Tarih->Date();
    // The exchange stores the new day and compares the old one in a single step. Changing
    // 01.01.2026 to 15.02.2026 sets the last day to 28.02.2026; leaving the field again changes
    // nothing.
    if (std::exchange(fTarih, first) != first)
        Tarih2->SetDate({first.year(), first.month(), first.daysInMonth()});
}

// Several codes are marked as a list; one stands as it is.
void TFrameMaliyetFilter::CodesPicked(TComponent* button)
{
    const auto& picker = static_cast<TRehberBtn&>(*button);
    QStringList codes;
    for (const TPickedRow& row : picker.Rows)
        codes += row.Key();
    // The carriage returns at both ends set a list apart from a typed code. With one row picked,
    // the text is not touched here.
    if (codes.size() > 1)
        picker.LUCustomEdit->SetText('\r' + MultiValueToSqlList(codes) + '\r');
}

void TFrameMaliyetFilter::ShowValueKind(const TKullRow& row)
{
    // Without a choice the value counts as text, whatever was chosen before.
    const bool number = row.field->ItemIndex() > 0 && row.field->Value().endsWith('N');
    row.value->TypeOfField = number ? taDouble : taString;
    row.value->NDSType = number ? ndstTutar : ndstNone;
    // Called after both properties are set, so that the field takes them up together.
    row.value->Loaded();
}

void TFrameMaliyetFilter::KullaniciTanimliSahaExit(TComponent* list)
{
    // Both pages are searched for the list that was left. Going back to no choice also empties the
    // value, which would otherwise stay beside a field that restricts nothing.
    for (const auto* rows : {&Stok_Kull, &Cari_Kull})
        for (const TKullRow& row : *rows)
            if (row.field == list) {
                ShowValueKind(row);
                if (row.field->ItemIndex() <= 0)
                    row.value->SetText(QString());
            }
}

// Invoices of the kind and type that are chosen: for costs those with something left to be spread.
TPickerRequest TFrameMaliyetFilter::DocumentRequest() const
{
    const QString document = DocumentConditions(Filter()).join(" AND ");
    // This view names its columns without the prefix, so a condition on FATUIRS_CARI_KODU has to
    // become one on CARI_KODU. The form is not asked for a kind of cost in this case.
    if (OfGoods)
        return {.table = "FATREHBER",
            .columns = {{"FATIRS_NO", "#1047"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
                {"ACIKLAMA", "#731"}},
            .restriction = {QString(document).remove("FATUIRS_"), {}},
            .caption = "#1802"};
    const TMaliyetDagitimAnahtarTipi kind = OnGetMaliyetStharViewType();
    // The kind picks the view and, for premiums, the column shown as the note. Rounding keeps out
    // rests below half a cent: 0.004 counts as spread, 0.01 does not. Rows that agree in the
    // columns shown appear once.
    return {.table = MasrafGorunumu[kind],
        .columns = {{"FATUIRS_FATIRS_NO", "#1047"}, {"FATUIRS_CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"},
            {"FATUIRS_TARIH", "#503"}, {kind == mdatHizmetPrim ? "PRIMBILGISI" : "FATUIRS_ACIKLAMA", "#731"}},
        .restriction = {document + " AND ROUND(KALANMASRAF, 2) > 0", {}},
        .caption = "#1802",
        .distinct = true};
}

void TFrameMaliyetFilter::PickDocumentNumber(TKorEdit& target)
{
    // Without a picked row the number already in the field stays, and so does the focus.
    const auto row = ShowTablePicker(DocumentRequest());
    if (!row)
        return;
    target.SetText(row->Key());
    target.SetFocus();
}
