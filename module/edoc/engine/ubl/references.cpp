/*
 * Names in an e-document the other documents it rests on: orders, waybills, returned invoices,
 * receipts and whatever a design adds. The two classes read what they need from the database in
 * their constructors, and their methods then answer for the whole document or for one line from
 * what was read. Values of the design generally go before those stored with the lines. The
 * remaining functions write their references straight into the node they are given, through
 * AddDocumentReference.
 */
#include "module/edoc/engine/ubl/references.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/returns/sent_back.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "platform/base/errors.h"

// The schema asks for a date wherever a document is named.
static QDateTime DateOrEmptyDate(const QDateTime& date) { return date.isValid() ? date : DateOf(1900, 1, 1); }
// An empty text gives an invalid date instead of reaching DesignDate; MakeOrderReference later
// writes an invalid date as 1 January 1900.
static QDateTime DesignDateIfAny(const QString& text) { return text.isEmpty() ? QDateTime() : DesignDate(text); }

// Orders

UblNode MakeOrderReference(const QString& orderNumber, const QDateTime& issueDate)
{
    return UblNode::Part("OrderReference").set("ID", orderNumber).set("IssueDate", DateOrEmptyDate(issueDate));
}

UblNode MakeOrderLineReference(const QString& lineId, const UblNode& orderReference)
{
    UblNode reference = UblNode::Part("OrderLineReference").set("LineID", lineId);
    reference.attach("OrderReference", orderReference);
    return reference;
}

// Gathers the order numbers of the lines and reads their dates at once. Only references to the
// document and the design are kept, so both must outlive this object, and the lines are read again
// at each lookup.
TOrderReferences::TOrderReferences(const TGnlFat& document, const TDesignValues& design)
    : document(document), design(design)
{
    QStringList numbers;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!line->STra_SIPNUM.isEmpty())
            numbers += line->STra_SIPNUM;
    // With no numbers there is nothing to put in the In list; the map stays empty and every lookup
    // finds nothing.
    if (numbers.isEmpty())
        return;
    numbers.removeDuplicates();
    // The statement selects by number alone, so orders of other customers with the same number may
    // come back. The customer in the map's key keeps them apart.
    const CachedRows orders(
        Database().run(Sql("Select CARI_KODU, FATIRS_NO, TARIH From SIPAMAS Where FTIRSIP = %1 And FATIRS_NO In %2",
            AltFatKod[afSSip], numbers)
                           .toStdString()));
    for (int i = 0; i < orders.RowCount(); i++)
        dates[{orders.Text("CARI_KODU", i), orders.Text("FATIRS_NO", i)}] = orders.Date("TARIH", i);
}

std::optional<QDateTime> TOrderReferences::DateOf(int lineIndex) const
{
    // The index must be that of an existing line, as the pointer is followed without a test.
    const TGnlKalem& line = *document.FGnlKalemler.GetKalem(lineIndex);
    const auto found = dates.find({line.STra_ACIK, line.STra_SIPNUM});  // a sales line notes its customer
    return found == dates.end() ? std::nullopt : std::optional(found->second);
}

// A given date goes before the stored one, but the order must have been found first: a number that
// is not in the map yields a false node whatever the date.
UblNode TOrderReferences::FindLineOrderReference(int lineIndex, const QDateTime& issueDate) const
{
    const std::optional<QDateTime> stored = DateOf(lineIndex);
    if (!stored)
        return {};
    const QString number = document.FGnlKalemler.GetKalem(lineIndex)->STra_SIPNUM;
    return MakeOrderReference(number, IsZeroDate(issueDate) ? *stored : issueDate);
}

// The design's order counts only with both a number and a date. Otherwise the first line with an
// order number decides, and the search ends there: with lines "", "A1", "A2" it is A1 that is
// looked up, and the answer is none if A1 was not found.
UblNode TOrderReferences::OfDocument(const QDateTime& lineDate) const
{
    const QString number = design.Header(1004);
    const QDateTime date = DesignDateIfAny(design.Header(1005));
    if (!number.isEmpty() && !IsZeroDate(date))
        return MakeOrderReference(number, date);
    // GetKalem answers null past the last line, which ends the loop.
    for (int i = 0; const TGnlKalem* line = document.FGnlKalemler.GetKalem(i); i++)
        if (!line->STra_SIPNUM.isEmpty())
            return FindLineOrderReference(i, lineDate);
    return {};
}

UblNode TOrderReferences::OfInvoice() const { return OfDocument({}); }
// The date comes from the first line of the design, even when a later line of the document
// supplies the order number.
UblNode TOrderReferences::OfDespatch() const { return OfDocument(DesignDateIfAny(design.Line(2030, 0))); }

// Tries the design's order first, then the one stored with the line, and last an empty element for
// the kinds of document that must have it.
UblNode TOrderReferences::OfLine(int lineIndex, bool enabled) const
{
    const TGnlKalem& line = *document.FGnlKalemler.GetKalem(lineIndex);
    const QDateTime headerDate = DesignDateIfAny(design.Header(1005));
    const QDateTime lineDate = DesignDateIfAny(design.Line(2030, lineIndex));
    const QString ownNumber = design.Line(2052, lineIndex);
    // The date goes with the source of the number: a number of the line's own takes the line's
    // date, the header's number takes the header's date.
    const QString number = ownNumber.isEmpty() ? design.Header(1004) : ownNumber;
    // Without a line id in the design the lines are counted from one, so index 0 becomes "1".
    if (enabled && !number.isEmpty() && !IsZeroDate(headerDate))
        return MakeOrderLineReference(design.LineOr(2031, lineIndex, QString::number(lineIndex + 1)),
            MakeOrderReference(number, ownNumber.isEmpty() ? headerDate : lineDate));
    // The line id here is the one stored with the line. The order reference inside may be a false
    // node when the order was not found.
    if (enabled && !line.STra_SIPNUM.isEmpty())
        return MakeOrderLineReference(QString::number(line.STra_SIPKONT), FindLineOrderReference(lineIndex, lineDate));
    // The line of an e-waybill must have the element.
    const bool shipped = OneOf(document.Ust.FtIrSip, {afSIrs, afDepo, afLokalDepo, afAmbarC, afSSIrs, afSPSIrs});
    // This step does not ask for enabled, so these kinds get the empty element even when order
    // references are switched off.
    return shipped ? MakeOrderLineReference({}, {}) : UblNode();
}

// Waybills

UblNode MakeDespatchLineReference(int lineId, const QString& waybill, const QDateTime& date)
{
    UblNode reference = UblNode::Part("DespatchLineReference").set("LineID", QString::number(lineId));
    AddDocumentReference(reference, "DocumentReference", {waybill, DateOrEmptyDate(date)});
    return reference;
}

// Read in two ways: AddTo asks whether it is on, and ShortenDocumentNumber takes its text as the
// count of digits to keep.
static const TSpecialParam shortWaybillNumbers{"EFATURA", "SIFIRLARITEMIZLE", 43952,
    "E-invoices name waybills by the last digits of their numbers.", TSpecialParam::Whole};

// With a setting of 6, "ABC2024000000123" becomes "000123". A count outside 1 to 14 leaves the
// number whole, and so does a number that is no longer than the count. A setting that is not an
// integer raises.
QString ShortenDocumentNumber(const QString& number)
{
    const QString setting = shortWaybillNumbers.Value();
    bool isNumber = false;
    const int digits = setting.toInt(&isNumber);
    if (!isNumber)
        RaiseWarning(QString("'%1' is not a valid integer value").arg(setting));
    return digits >= 1 && digits <= 14 ? number.right(digits) : number;
}

// The line of an export waybill that was set aside for an invoice notes the key of the invoice's line.
static QHash<int, TDespatchReferences::TWaybillLine> ExportWaybillLines(const TGnlFat& document)
{
    QStringList keys;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!line->Irsaliyeno.isEmpty())
            keys += QString::number(line->IncKeyNo);
    // The statement is run only for an export invoice with at least one line that notes a waybill;
    // otherwise the constructor falls back on what the lines hold themselves.
    if (document.Ust.Tipi != ftIhracat || keys.isEmpty())
        return {};
    const CachedRows rows(Database().run(
        Sql("Select EKALAN, FISNO, STHAR_TARIH, STRA_IRSKONT From STHAR"
            " Where STHAR_FTIRSIP = %1 And STHAR_ACIKLAMA = %2 And EKALAN In %3 And FISNO Is Not Null",
            AltFatKod[afSBirIrs], QString(document.Ust.Cari.Kod), keys)
            .toStdString()));
    QHash<int, TDespatchReferences::TWaybillLine> lines;
    // Going backwards lets the first row win when several share a key: if rows 0 and 2 both have
    // key 7, row 2 is stored first and row 0 then replaces it.
    for (int i = rows.RowCount() - 1; i >= 0; i--)
        lines[rows.Integer("EKALAN", i)] = {
            rows.Text("FISNO", i), rows.Date("STHAR_TARIH", i), rows.Integer("STRA_IRSKONT", i)};
    return lines;
}

// The buyer has received them under these. What an invoice holds whole has its header set aside, where waybills stay;
// what was sent of it does in any case.
static QHash<QString, QString> OfficialNumbersOfWaybills(const TGnlFat& document, const QStringList& numbers)
{
    QHash<QString, QString> official;
    if (numbers.isEmpty())
        return official;
    // The comparisons in Order By put rows that do not match before those that do, and the
    // customer weighs more than the branch. If "A1" exists for another customer and for this one,
    // this customer's row is read later and its official number replaces the other.
    const CachedRows rows(Database().run(Sql(
        "Select FATIRS_NO, GIB_FATIRS_NO From (Select FATIRS_NO, GIB_FATIRS_NO, CARI_KODU, SUBE_KODU From TBLEFATURA"
        " Where FTIRSIP = '3' And YEDEK4 = 3 And FATIRS_NO In %2 Union All Select FATIRS_NO, GIB_FATIRS_NO, CARI_KODU,"
        " SUBE_KODU From TBLFATUIRS Where FTIRSIP In %1 And FATIRS_NO In %2) W"
        " Where GIB_FATIRS_NO <> '' Order By CARI_KODU = %3, SUBE_KODU = %4",
        SetAsideKinds(true) + QStringList{QChar(AltFatKod[afSIrs]), QChar(AltFatKod[afSBirIrs])}, numbers,
        QString(document.Ust.Cari.Kod), document.FSube_Kodu)
                                             .toStdString()));
    for (int i = 0; i < rows.RowCount(); i++)  // those of customer and branch come last, and stay
        official[rows.Text("FATIRS_NO", i)] = rows.Text("GIB_FATIRS_NO", i);
    return official;
}

// Builds one entry for each line, in the order of the lines, and then replaces stored numbers by
// official ones. Unlike TOrderReferences it keeps no hold on the document or the design.
TDespatchReferences::TDespatchReferences(const TGnlFat& document, const TDesignValues& design)
{
    const QHash<int, TWaybillLine> exported = ExportWaybillLines(document);
    for (int i = 0; const TGnlKalem* line = document.FGnlKalemler.GetKalem(i); i++) {
        const QString given = design.Line(2019, i);
        // An entry is added even when the line has no waybill at all, since OfLine finds entries
        // by the index of the line. For an export line the waybill that was read goes before the
        // line's own fields.
        if (given.isEmpty()) {
            waybills.push_back(
                exported.value(line->IncKeyNo, {line->Irsaliyeno, line->Irsaliyetar, line->Stra_IrsKont}));
            continue;
        }
        bool isNumber = false;
        const int lineId = design.Line(2018, i).toInt(&isNumber);
        // A date that is missing or can't be read becomes the date of the document, and a line id
        // that is not a number becomes the one stored with the line.
        waybills.push_back({.Number = given,
            .Date = ParseDesignDateTime(design.Line(2020, i)).value_or(document.Ust.Tarih),
            .LineId = isNumber ? lineId : line->Stra_IrsKont,
            .OfDesign = true});
    }
    QStringList numbers;
    // Numbers from the design are written as given, so they are neither looked up here nor
    // replaced below.
    for (const TWaybillLine& waybill : waybills)
        if (!waybill.OfDesign && !waybill.Number.isEmpty())
            numbers += waybill.Number;
    numbers.removeDuplicates();
    const QHash<QString, QString> official = OfficialNumbersOfWaybills(document, numbers);
    // A waybill without an official number keeps the number it has.
    for (TWaybillLine& waybill : waybills)
        if (!waybill.OfDesign)
            waybill.Number = official.value(waybill.Number, waybill.Number);
}

// Names each waybill once, in the order of the lines and with the date of the first line that has
// it. Numbers that differ only in case count as the same.
void TDespatchReferences::AddTo(UblNode invoice) const
{
    const bool shortened = shortWaybillNumbers.IsOn();
    QSet<QString> named;
    for (const TWaybillLine& waybill : waybills) {
        if (waybill.Number.isEmpty() || named.contains(waybill.Number.toUpper()))
            continue;
        // The full number is remembered, not the shortened one. With six digits kept, "A000123"
        // and "B000123" are two waybills and give two references, both written as "000123".
        named += waybill.Number.toUpper();
        const QString number = shortened && !waybill.OfDesign ? ShortenDocumentNumber(waybill.Number) : waybill.Number;
        AddDocumentReference(invoice, "DespatchDocumentReference", {number, DateOrEmptyDate(waybill.Date)});
    }
}

UblNode TDespatchReferences::OfLine(int lineIndex) const
{
    // An index out of range throws; a negative one becomes a huge size_t and throws as well. The
    // number is written in full here, as the shortening belongs to AddTo alone.
    const TWaybillLine& waybill = waybills.at(size_t(lineIndex));
    return waybill.Number.isEmpty()
        ? UblNode()
        : MakeDespatchLineReference(waybill.LineId, waybill.Number, waybill.Date);
}

// Invoices and receipts

static void AddCashRegisterReceipt(UblNode invoice, const TGnlFatEk& receipt)
{
    const QDateTime issued = DateOrEmptyDate(receipt.OKCTarih);
    UblNode reference = AddDocumentReference(invoice.add("BillingReference"), "AdditionalDocumentReference",
        {.ID = receipt.OKCFisno, .IssueDate = issued, .Type = "OKCBilgiFisi", .TypeCode = "OKCBF"});
    // Set directly, so that the description is written even when it is empty; AddDocumentReference
    // would leave it out.
    reference.set("DocumentDescription", receipt.OKCFisTip);
    reference.set("Attachment/ExternalReference/URI", receipt.ZRaporNo);
    reference.set("ValidityPeriod/StartDate", issued).set("ValidityPeriod/StartTime", issued);

    // The register is known by its serial number alone, but no party may lack an identification and an address.
    UblNode issuer = reference.make("IssuerParty").set("EndpointID", receipt.OKCSeriNo);
    issuer.set("PartyIdentification/ID", "");
    issuer.make("PostalAddress").set("CitySubdivisionName", "").set("CityName", "").set("Country/Name", "");
}

static void AddInvoiceReference(UblNode invoice, const TUblReference& reference)
{
    AddDocumentReference(invoice.add("BillingReference"), "InvoiceDocumentReference", reference);
}

// Adds one BillingReference for each returned invoice, however many lines go back to it. The date
// is that of the first such line.
static void AddReturnedInvoices(UblNode invoice, const TGnlFat& document)
{
    const QHash<QString, QString> official = OfficialNumbersOfReturned(document);
    QSet<QString> named;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        // A number that has no official counterpart gives an empty text here, and the line is
        // passed over.
        const QString number = official.value(line->KalemDetay.IadeFaturaNo);
        if (number.isEmpty() || named.contains(number.toUpper()))
            continue;
        named += number.toUpper();
        AddInvoiceReference(invoice,
            {.ID = number,
                .IssueDate = DateOrEmptyDate(line->KalemDetay.IadeFaturaTarihi),
                .Type = "İade Edilen Fatura",
                .TypeCode = "İADE"});
    }
}

// The three sources don't exclude one another: a return that also has a cash register receipt gets
// a BillingReference for each.
void FillBillingReferences(UblNode invoice, const TGnlFat& document, const TDesignValues& design)
{
    if (document.Flagler.contains(fgOkcBilgi))
        AddCashRegisterReceipt(invoice, document.Ek);
    if (IsReturn(document.Ust.Tipi))
        AddReturnedInvoices(invoice, document);
    const QString number = design.Header(1094), date = design.Header(1095), type = design.Header(1096);
    // The design's invoice is named only when number, date and type are all present, so
    // DesignDateTime is not given an empty text.
    if (!number.isEmpty() && !date.isEmpty() && !type.isEmpty())
        AddInvoiceReference(invoice, {.ID = number, .IssueDate = DesignDateTime(date), .TypeCode = type});
}

// What a design adds

static QDateTime ReferenceDate(const char* element, const QString& text)
{
    // An absent date means today here, unlike the references to orders and waybills, which fall
    // back on 1 January 1900. A text that can't be read as a date raises, and names the element
    // and the text.
    const std::optional<QDateTime> date = text.isEmpty() ? Today() : ParseDesignDateTime(text);
    if (!date)
        RaiseWarning(QString("%1 IssueDate is not Valid [ %2 ]").arg(element, text));
    // Relies on RaiseWarning not returning, as the optional is empty in that case.
    return *date;
}

void AddDesignDocumentReferences(UblNode invoice, const TDesignValues& design, bool isEArsiv)
{
    const char* const element = "AdditionalDocumentReference";
    for (const int group : design.Groups({1046})) {
        const auto value = [&](int tag) { return design.Header(tag, group); };
        // A group without an id is passed over; for an e-archive invoice the type must be there as
        // well.
        if (value(1046).isEmpty() || (isEArsiv && value(1047).isEmpty()))
            continue;
        AddDocumentReference(invoice, element,
            {.ID = value(1046),
                .IssueDate = ReferenceDate(element, value(1049)),
                .SchemeID = value(1098),
                .Type = value(1047),
                .TypeCode = value(1048),
                .Description = value(1070)});
    }
}

void AddEArchiveReferences(UblNode invoice, const TEDocOptions& options)
{
    const char* const element = "AdditionalDocumentReference";
    // In both references the ID says which property is meant and the DocumentType carries its
    // value; the date is merely today's.
    AddDocumentReference(
        invoice, element, {.ID = "faturaIptal", .IssueDate = Today(), .Type = options.Iptal ? "1" : "0"});
    AddDocumentReference(invoice, element,
        {.ID = "gonderimSekli", .IssueDate = Today(), .Type = options.EpostaBas ? "ELEKTRONIK" : "KAGIT"});
}

// The tags of type, type code and date follow that of the number.
static void AddReferencesOfTag(UblNode document, const char* element, const TDesignValues& design, int tag)
{
    // Tag 1050 takes its type from 1051, its type code from 1052 and its date from 1053, all of
    // the same group. Any other tag passed in must have its neighbours laid out in this way.
    for (const int group : design.Groups({tag}))
        if (const QString id = design.Header(tag, group); !id.isEmpty())
            AddDocumentReference(document, element,
                {.ID = id,
                    .IssueDate = ReferenceDate(element, design.Header(tag + 3, group)),
                    .Type = design.Header(tag + 1, group),
                    .TypeCode = design.Header(tag + 2, group)});
}

void AddPlainDesignReferences(UblNode document, const TDesignValues& design)
{
    AddReferencesOfTag(document, "AdditionalDocumentReference", design, 1046);
}

void BuildReceiptDocumentReferences(UblNode invoice, const TDesignValues& design)
{
    AddReferencesOfTag(invoice, "ReceiptDocumentReference", design, 1050);
}
