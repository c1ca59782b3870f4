/*
 * Sets up three bulk print screens, for e-invoices, e-waybills and e-archive invoices, on top of a
 * common print form. Each constructor hands the base its grid, date fields, printed column and
 * picker, then fills the choices and the columns. ListSql reads the rows, and CellText turns
 * stored codes into words only for drawing, so the other methods still compare the raw codes they
 * get through Cell. Invoices and waybills share one class and are told apart by def.kind, while
 * e-archive invoices build their own query. Showing and printing take their keys from hidden
 * columns of the list.
 */
#include "module/edoc/screens/printing/bulk_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/texts.h"
#include "module/edoc/engine/showing/stored_documents.h"

// The titles carry catalogue numbers after the #: TARIH has #503, the same number that Msg(503,
// "Date") uses for that column in the lists below.
static const TPickerDef kEnvelopedDocuments{"EFATREHBER",
    {{"FATIRS_NO", "#4174"}, {"GIB_FATIRS_NO", "#3739"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"},
        {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
    "#1047"};
static const TPickerDef kArchiveInvoices{"EARSIVREHBER",
    {{"FATIRS_NO", "#4174"}, {"GIB_FATIRS_NO", "#3739"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"},
        {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
    "#1047"};

// A hidden column is loaded but not displayed, so that Cell can still find it by its field name.
// Removing one makes Cell return empty text, and a key read from it becomes 0.
static TStrColumn2 Hidden(const char* field) { return {.DataField = field, .ColVisible = false}; }
static TStrColumn2 Amount(const QString& title, const char* field)
{
    // ndstTutar marks the column as an amount, so money columns made here share one number type
    // and width.
    return {.Title = title, .DataField = field, .Width = 110, .NDSType = ndstTutar};
}

// ---- Invoices and waybills

TEnvelopedPrintForm::TEnvelopedPrintForm(TComponent* owner, const TDef& given) : TEDocPrintForm(owner, given) {}

// Reads the controls anew at each call, so the query and the number picker both follow what is on
// the screen at that moment.
TListedEDocuments TEnvelopedPrintForm::Listed() const
{
    // The position decides the direction, not the text: item 0 has to stay the received or
    // purchase entry in both constructors. The date kind, by contrast, is passed on as the text
    // that was chosen.
    return {.waybills = def.kind == ebEIrsaliye,
        .received = cbDocType->ItemIndex() == 0,
        .allBranches = true,
        .dateKind = cbTarihKisitTuru->Text(),
        .dates = Dates(),
        .numbers = xBelge_no.Codes(),
        .customers = xCari_kodu.Codes(),
        .taxNumbers = xVergi_no.Codes()};
}

// Gets the trimmed stored value and returns what is drawn. The value in the list does not change,
// which is why MayBegin and ShowDocument can compare DURUM with "1".
QString TEnvelopedPrintForm::CellText(int record, const QString& column, const QString& stored) const
{
    const bool waybills = def.kind == ebEIrsaliye;
    if (column == "FATIRS_NO" && stored.isEmpty())
        return Msg(3774, "Not booked");
    // A sender without a tax number is shown by the identity number, which the waybill list loads
    // as a hidden column.
    if (column == "SENDERVNO" && stored.isEmpty())
        return Cell(record, "TCKIMLIKNO");
    // The scenario number is put into words by document kind, so the waybill flag goes along. Text
    // that is no number becomes 0 through toInt.
    if (column == "PROFILEID")
        return ScenarioText(stored.toInt(), waybills);
    // An empty answer means that none has come yet, which differs from the refusal stored as "1".
    if (column == "DURUM")
        return stored.isEmpty() ? Msg(3775, "Without an answer") : AnswerText(stored);
    if (column == "BASIM")
        return stored == "E" ? Msg(3776, "Printed") : QString();
    if (column == "KONTROLDURUM")
        return stored == "1" ? Msg(1085, "Yes") : QString();
    if (column == "DOVTIPISIM" && stored.isEmpty())
        return Msg(4561, "TL");
    // Types 1 to 5 lead to texts 538 to 542, for example "3" to 537 + 3 = 540. Anything else, also
    // empty text, which toInt reads as 0, leaves the cell blank.
    if (column == "TIPI2")
        return stored.toInt() >= 1 && stored.toInt() <= 5 ? InvoiceText(537 + stored.toInt()) : QString();
    return stored;
}

// Only the first question can stop the run. It comes after the reprint question in ChosenRecords,
// so the count holds just the records that are left.
bool TEnvelopedPrintForm::MayBegin(const std::vector<int>& records)
{
    const QString question = QString::number(records.size()) + ' ' + Msg(4635, "documents are going to be printed.");
    if (ShowMessageDialog(question, mkYesNo) != mrYes)
        return false;
    // Refused documents are printed all the same; the user is merely told once, however many there
    // are.
    if (std::ranges::any_of(records, [this](int record) { return Cell(record, "DURUM") == "1"; }))
        ShowMessageDialog(Msg(3990, "Some of the chosen documents were refused."), mkNotice);
    return true;
}

// Printing uses the key of the stored document, EFATINCKEYNO, and not the envelope key
// FATINCKEYNO. ShowDocument reads the same key.
TEDocToPrint TEnvelopedPrintForm::DocumentIn(int record) const
{
    return {.Key = Cell(record, "EFATINCKEYNO").toInt(), .Number = Cell(record, "GIB_FATIRS_NO")};
}

void TEnvelopedPrintForm::ShowDocument(int record)
{
    const int key = Cell(record, "EFATINCKEYNO").toInt();
    // The stored XML is looked up by kind and key, and the envelope and document identifiers go
    // along to get the content out of it. If the result is empty, no viewer opens.
    const QByteArray xml = GetDocumentContent(
        QString::fromUtf8(StoredXml(def.kind, key)), Cell(record, "ZARFID"), Cell(record, "UUID"));
    // Only a refusal, DURUM "1", makes approved false, so a document that has no answer yet counts
    // as approved here.
    if (!xml.isEmpty())
        ShowEDocument(this,
            {.xml = xml,
                .kind = def.kind == ebEIrsaliye ? rkWaybill : rkInvoice,
                .documentKey = key,
                .envelopeKey = Cell(record, "FATINCKEYNO").toInt(),
                .approved = Cell(record, "DURUM") != "1"});
    // Asked after the viewer call, so a print mark set by then reaches the row without reloading
    // the list. The mark is only ever added here, never taken away.
    if (IsEInvoicePrinted(key))
        SetCell(record, "BASIM", "E");
}

void TEnvelopedPrintForm::cbDocTypeChange(TComponent* sender)
{
    // Adding the bool gives 1 for sales invoices, 2 for purchase invoices, 3 for sent waybills and
    // 4 for received ones. The link is set before the base handler runs.
    const TListedEDocuments listed = Listed();
    xBelge_no.LinkLabel(1, (listed.waybills ? 3 : 1) + listed.received, "Numara");  // the program of that document
    TEDocPrintForm::cbDocTypeChange(sender);
}

// BASIM is given as the printed column, so it must also stand in StrColumns; otherwise Cell finds
// nothing and every document counts as not yet printed.
TTopluEfaturaBasimi::TTopluEfaturaBasimi(TComponent* owner)
    : TEnvelopedPrintForm(owner,
        {"TopluEfaturaBasimi", 30600, ebEFatura, "dtBaslangic", "dtBitis", "cxzarf2", "BASIM", &kEnvelopedDocuments})
{
    cbDocType->Items.AddStrings({Msg(21, "Purchase invoices"), Msg(19, "Sales invoices")});
    cbTarihKisitTuru->Items.AddStrings({Msg(4584, "Day of record"), Msg(4585, "Day of the invoice")});
    // A choice must stand before the form is shown, because DoShow runs cbDocTypeChange, which
    // reads the chosen item through Listed.
    cbDocType->SetItemIndex(0);
    cbTarihKisitTuru->SetItemIndex(0);
    List->StrColumns = {{Msg(1111, "Branch code"), "SUBE_KODU", 60, taLeftJustify, false},
        {Msg(3739, "E-document no"), "GIB_FATIRS_NO", 160}, {Msg(3745, "Own document no"), "FATIRS_NO", 150},
        {Msg(503, "Date"), "TARIH", 90}, {Msg(-1551, "Date of record"), "KAYITTARIHI", 130},
        {Msg(943, "Customer code"), "CARI_KOD", 100}, {Msg(-1532, "Sender"), "SENDERNAME", 200},
        {Msg(2940, "Tax number"), "SENDERVNO", 100}, {Msg(3720, "Scenario"), "PROFILEID", 110},
        {Msg(3744, "State of the answer"), "DURUM", 120}, {Msg(3743, "Printing"), "BASIM", 70},
        {Msg(3746, "User"), "KULLANICI_ISIM", 100}, {Msg(3747, "Checked"), "KONTROLDURUM", 90},
        {Msg(731, "Description"), "KONTROLACIKLAMA", 120}, {Msg(3741, "District"), "CARI_ILCE", 90},
        {Msg(31113, "City"), "CARI_IL", 90}, {Msg(513, "Currency"), "DOVTIPISIM", 70},
        Amount(Msg(31114, "Amount in currency"), "DOVIZTUTAR"), Amount(Msg(961, "Amount"), "GENELTOPLAM"),
        Amount(Msg(507, "VAT"), "TAXKDV"), Amount(Msg(2108, "Special tax"), "OTV"),
        Amount(Msg(3996, "Communication tax"), "OIV"), {Msg(-6121, "Recorded by"), "KAYITYAPANKUL", 90},
        {Msg(530, "Type"), "TIPI2", 80, taLeftJustify, false}, Hidden("ZARFID"), Hidden("INCKEYNO"),
        Hidden("FATINCKEYNO"), Hidden("EFATINCKEYNO"), Hidden("UUID"), Hidden("FTIRSIP")};
}

TTopluEIrsaliyeBasimi::TTopluEIrsaliyeBasimi(TComponent* owner)
    : TEnvelopedPrintForm(owner,
        {"TopluEIrsaliyeBasimi", 30601, ebEIrsaliye, "dtFatBegin", "dtFatEnd", "cxzarf2", "BASIM",
            &kEnvelopedDocuments})
{
    // The received kind comes first here too, because Listed takes item 0 as received.
    cbDocType->Items.AddStrings({Msg(5165, "Received e-waybills"), Msg(5166, "Sent e-waybills")});
    cbTarihKisitTuru->Items.AddStrings({Msg(4584, "Day of record"), Msg(4851, "By waybill date")});
    cbDocType->SetItemIndex(0);
    cbTarihKisitTuru->SetItemIndex(0);
    // TCKIMLIKNO is loaded for CellText, which puts it in place of an empty SENDERVNO. The other
    // hidden keys serve showing and printing as they do for invoices.
    List->StrColumns = {{Msg(4835, "E-waybill no"), "GIB_FATIRS_NO", 160}, {Msg(4839, "Own waybill"), "FATIRS_NO", 150},
        {Msg(503, "Date"), "TARIH", 90}, {Msg(-1551, "Date of record"), "KAYITTARIHI", 130},
        {Msg(943, "Customer code"), "CARI_KOD", 100}, {Msg(-1532, "Sender"), "SENDERNAME", 200},
        {Msg(4358, "Tax or identity number"), "SENDERVNO", 110}, {Msg(3744, "State of the answer"), "DURUM", 120},
        {Msg(3743, "Printing"), "BASIM", 70}, {Msg(3741, "District"), "CUST_CARI_ILCE", 90},
        {Msg(31113, "City"), "CUST_CARI_IL", 90}, {Msg(3720, "Scenario"), "PROFILEID", 120}, Hidden("ZARFID"),
        Hidden("INCKEYNO"), Hidden("FATINCKEYNO"), Hidden("EFATINCKEYNO"), Hidden("UUID"), Hidden("FTIRSIP"),
        Hidden("TCKIMLIKNO")};
}

// ---- E-archive invoices

TTopluEArsivBasimi::TTopluEArsivBasimi(TComponent* owner)
    : TEDocPrintForm(owner,
        {"TopluEArsivBasimi", 30602, ebEArsiv, "dtBaslangic", "dtBitis", "cxEArsiv", "YEDEK1", &kArchiveInvoices})
{
    // This screen has one kind of document, so the choice is hidden and stays without items.
    // ListSql and ListedDocuments do not read it.
    ShowField(*cbDocType, false);
    cbTarihKisitTuru->Items.AddStrings({Msg(4584, "Day of record"), Msg(4585, "Day of the invoice")});
    cbTarihKisitTuru->SetItemIndex(0);
    xBelge_no.LinkLabel(1, 1, "Numara");
    // YEDEK1 holds the printed mark here, in the role that BASIM has in the other two lists.
    List->StrColumns = {{Msg(1111, "Branch code"), "SUBE_KODU", 60}, {Msg(2782, "Document no"), "FATIRS_NO", 150},
        {Msg(3739, "E-document no"), "GIB_FATIRS_NO", 160}, {Msg(530, "Type"), "TIP", 90},
        {Msg(943, "Customer code"), "CARI_KODU", 100}, {Msg(1122, "Customer name"), "CARI_ISIM", 200},
        {Msg(503, "Date"), "TARIH", 90}, {Msg(3743, "Printing"), "YEDEK1", 70}, {Msg(4479, "Delivery"), "YEDEK2", 90},
        {Msg(4480, "Sold over the internet"), "YEDEK3", 90}, {Msg(3801, "State"), "RESPONSEDESC", 160},
        {Msg(1119, "Description"), "YEDEK10", 120}, {Msg(4470, "Document UUID"), "UUID", 240},
        {Msg(-6121, "Recorded by"), "KAYITYAPANKUL", 90}, {Msg(937, "Invoice date"), "FATTARIH", 90}, Hidden("DURUM"),
        Hidden("EARSIVID"), Hidden("RESPONSECODE"), Hidden("INCKEYNO")};
}

// One that was cancelled or objected to has a second record with its UUID, and is not printed from here.
QString TTopluEArsivBasimi::ListSql() const
{
    // The switch changes only the table that customers are joined from. Both are joined under the
    // name CS, so the rest of the query stays the same.
    const bool allCustomers = DeliveryCustomersApart.IsOn();
    // The first date that is not null wins: proforma, then invoice, then the e-archive record. One
    // expression serves both the FATTARIH column and the date filter, so the user filters by the
    // date he sees.
    const QString invoiceDate = "COALESCE(PROFORMAMAS.TARIH, FATUIRS.TARIH, TBLEARSIVMAS.TARIH)";
    // The joins are outer ones, so a document without a customer card or invoice row stays in the
    // list, and COALESCE then takes its name from TBLEARSIVMAS.
    QString sql = "SELECT EARSIV.INCKEYNO, EARSIV.SUBE_KODU, EARSIV.GIB_FATIRS_NO, EARSIV.FTIRSIP, EARSIV.TIP, "
                  "EARSIV.FATIRS_NO, EARSIV.CARI_KODU, EARSIV.TARIH, EARSIV.DURUM, EARSIV.UUID, EARSIV.RESPONSECODE, "
                  "EARSIV.RESPONSEDESC, EARSIV.EARSIVID, EARSIV.YEDEK1, EARSIV.YEDEK10, EARSIV.YEDEK2, EARSIV.YEDEK3, "
                  "EARSIV.KAYITTARIHI, EARSIV.KAYITYAPANKUL, COALESCE(CS.CARI_ISIM, TBLEARSIVMAS.CARI_ISIM) CARI_ISIM, "
        + invoiceDate
        + " FATTARIH, COALESCE(CS.VERGI_NUMARASI, TBLEARSIVMAS.CARI_VERGINUMARASI) VERGI_NUMARASI FROM EARSIV"
          " LEFT OUTER JOIN "
        + (allCustomers ? "TBLCASABIT" : "CASABIT")
        + " CS ON CS.CARI_KOD = EARSIV.CARI_KODU"
          " LEFT OUTER JOIN FATUIRS ON FATUIRS.FTIRSIP = EARSIV.FTIRSIP AND FATUIRS.FATIRS_NO = EARSIV.FATIRS_NO"
          " AND EARSIV.CARI_KODU IN (FATUIRS.CARI_KODU, FATUIRS.CARI_KOD2)"
          " LEFT OUTER JOIN PROFORMAMAS ON PROFORMAMAS.FTIRSIP = EARSIV.FTIRSIP"
          " AND PROFORMAMAS.FATIRS_NO = EARSIV.FATIRS_NO AND PROFORMAMAS.CARI_KODU = EARSIV.CARI_KODU"
          " LEFT OUTER JOIN TBLEARSIVMAS ON TBLEARSIVMAS.EARSINCKEYNO = EARSIV.INCKEYNO"
          " WHERE EARSIV.RESPONSECODE IS NOT NULL AND EARSIV.EARSIVID IS NOT NULL AND EARSIV.DURUM = 2"
          " AND EARSIV.TIP IN ('0', '3') AND NOT EXISTS (SELECT 1 FROM TBLEARSIV A WHERE A.UUID = EARSIV.UUID"
          " AND A.INCKEYNO <> EARSIV.INCKEYNO AND A.TIP <> '0')";
    // SqlPiece puts the column or expression into the statement as SQL, while the dates are passed
    // as values. Item 0 filters by the day of record, the other item by the invoice date.
    sql += Sql(" AND %1 BETWEEN %2 AND %3",
        SqlPiece{cbTarihKisitTuru->ItemIndex() == 0 ? "EARSIV.KAYITTARIHI" : invoiceDate}, Dates().from, Dates().to);
    // Each end is optional: with a first number and no last one only the >= condition is added,
    // and with both empty the column is not restricted.
    const auto range = [&](const char* column, const TTextBounds& codes) {
        if (!codes.from.isEmpty())
            sql += Sql(" AND %1 >= %2", SqlPiece{column}, codes.from);
        if (!codes.to.isEmpty())
            sql += Sql(" AND %1 <= %2", SqlPiece{column}, codes.to);
    };
    range("EARSIV.FATIRS_NO", xBelge_no.Codes());
    range("EARSIV.CARI_KODU", xCari_kodu.Codes());
    range("CS.VERGI_NUMARASI", xVergi_no.Codes());
    // The highest key comes first, so the latest records stand at the top.
    return sql + " ORDER BY EARSIV.INCKEYNO DESC";
}

QString TTopluEArsivBasimi::CellText(int, const QString& column, const QString& stored) const
{
    // The cancel text is borrowed from a button, so its & for the shortcut key has to go. Types
    // other than "1" and "3", also an empty one, read as a sale of goods.
    if (column == "TIP")
        return stored == "1" ? Msg(-25, "&Cancel").remove('&')
            : stored == "3"  ? Msg(5830, "Receipt for services")
                             : Msg(1105, "Sale of goods");
    // Other values pass unchanged, because ShowDocument writes the words for "not printed"
    // straight into this cell.
    if (column == "YEDEK1")
        return stored == "E" ? Msg(4710, "Printed") : stored;
    // Everything except "E" counts as paper, also an empty value.
    if (column == "YEDEK2")
        return stored == "E" ? Msg(-1962, "E-mail") : Msg(4658, "On paper");
    if (column == "YEDEK3")
        return stored == "1" ? Msg(1085, "Yes") : Msg(1086, "No");
    return stored;
}

// Repeats the fixed conditions of ListSql on state, type, EARSIVID and RESPONSECODE, so a change
// to one belongs in the other as well. The picker is narrower: it keeps to this branch and to
// FTIRSIP '1'.
TTableCondition TTopluEArsivBasimi::ListedDocuments() const
{
    return cards::OfThisBranch().And("FTIRSIP = '1' And DURUM = 2 And TIP In ('0', '3') And EARSIVID Is Not Null And "
                                     "RESPONSECODE Is Not Null");
}

// The checks run from left to right, so the question is put only when no PDF is asked for and the
// desktop is not web style.
bool TTopluEArsivBasimi::MayBegin(const std::vector<int>& records)
{
    return cbPDFBas->Checked() || IsWebStyleDesktop()
        || ShowMessageDialog(
               QString::number(records.size()) + ' ' + Msg(4659, "documents:") + ' ' + Msg(3781, "print now?"), mkYesNo)
        == mrYes;
}

// Unlike the enveloped documents, these also hand over their own number beside the e-document
// number.
TEDocToPrint TTopluEArsivBasimi::DocumentIn(int record) const
{
    return {.Key = Cell(record, "INCKEYNO").toInt(),
        .Number = Cell(record, "GIB_FATIRS_NO"),
        .OwnNumber = Cell(record, "FATIRS_NO")};
}

void TTopluEArsivBasimi::ShowDocument(int record)
{
    const int key = Cell(record, "INCKEYNO").toInt();
    ShowEArchiveDocument(this, key);
    // The mark is set both ways here. ChosenRecords compares with "E", so a row holding the words
    // counts as unprinted.
    SetCell(record, "YEDEK1", IsEArchivePrinted(key) ? "E" : Msg(4711, "Not printed"));
}
