/*
 * Describes the columns of the e-document lists and writes the SELECT statements that fill them.
 * The two halves meet in the field names: a column's field has to be a name or alias that the
 * matching statement selects. Codes become words inside the SQL, through the lists of texts at the
 * top. The main statement wraps a list query built elsewhere as L and, if asked, joins the lines
 * as K, so the names in both must stay in step.
 */
#include "module/edoc/engine/documents/document_list.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/records/texts.h"

// ---- Codes

TCodeTexts ScenarioTexts(bool waybills)
{
    // The codes are kept as text because TextOfCode compares them with a column cast to VARCHAR.
    const auto row = [](TEDocProfile profile, const QString& text) {
        return TCodeText{QString::number(profile), text};
    };
    if (waybills)
        return {row(epWaybill, Msg(4559, "Basic waybill")), row(epMarket, InvoiceText(5102)),
            row(epIdis, InvoiceText(5917))};
    return {row(epBasic, Msg(3722, "Basic invoice")), row(epCommercial, Msg(3723, "Commercial invoice")),
        row(epExport, Msg(4560, "Export invoice")), row(epMarket, InvoiceText(5085)), row(epPublic, InvoiceText(5427)),
        row(epEnergy, InvoiceText(5686)), row(epDrugs, InvoiceText(5787)), row(epIncentive, InvoiceText(5905)),
        row(epIdis, InvoiceText(5906))};
}

// The empty code has the text 3775, which ShownColumns also passes as the fallback, so an empty
// and a NULL state read the same.
TCodeTexts AnswerStateTexts(bool waybills)
{
    TCodeTexts texts{{"0", AnswerText("0")}, {"1", AnswerText("1")}, {"", InvoiceText(3775)}, {"2", AnswerText("2")}};
    // Position 2 lies between "1" and the empty code, so the waybill order is 0, 1, 3, empty, 2.
    if (waybills)
        texts.insert(texts.begin() + 2, {"3", AnswerText("3")});
    return texts;
}

// Ordinary invoices are left out on purpose: a type not listed here falls back to purchase or sale
// of goods in ShownColumns.
static TCodeTexts InvoiceTypeTexts()
{
    return {{QString::number(eftIade), Msg(541, "Return")},
        {QString::number(eftIhracat), Msg(-4983, "Registered for export")},
        {QString::number(eftTevkifat), Msg(4562, "Withholding")},
        {QString::number(eftOzelMatrah), Msg(4563, "Special base")},
        {QString::number(eftIstisna), Msg(-3911, "Exempt")}, {QString::number(eftSgk), Msg(31961, "Social security")},
        {QString::number(eftKomisyoncu), Msg(31962, "Commission agent")},
        {QString::number(eftKonaklama), Msg(31963, "Accommodation tax")},
        {QString::number(eftSarj), Msg(31964, "Charging")}};
}

// Turns a code column into its text. For L.DURUM with the one row 0 = X and otherwise Y it gives
// CASE CAST(L.DURUM AS VARCHAR(10)) WHEN '0' THEN 'X' ELSE 'Y' END. NULL equals no WHEN and so
// takes the ELSE. The column is put in as it stands, so it must be a plain column name. The result
// is an SqlPiece, to be set into a larger statement as SQL and not as a quoted text.
static SqlPiece TextOfCode(const char* column, const TCodeTexts& texts, const QString& otherwise)
{
    QString cases = QString("CASE CAST(%1 AS VARCHAR(10))").arg(column);
    for (const TCodeText& row : texts)
        cases += Sql(" WHEN %1 THEN %2", row.code, row.text);
    return {cases + Sql(" ELSE %1 END", otherwise)};
}

// ---- Columns

std::vector<TListColumn> DocumentListColumns(TDocumentListKind kind)
{
    const bool waybills = kind.waybills;
    // Both lists begin with these columns; a waybill list then adds a short tail and returns, an
    // invoice list goes on with amounts and taxes. The branch depends on HasBranches().
    std::vector<TListColumn> columns{{"GIB_FATIRS_NO", InvoiceText(waybills ? 4835 : 3739), 160},
        {"FATIRS_NO", InvoiceText(waybills ? 4839 : 3745), kind.received ? 190 : 144}, {"TARIH", InvoiceText(503), 96},
        {"KAYITTARIHI", Msg(-1551, "Date of record"), 110}, {"CARI_KOD", Msg(943, "Customer code"), 90},
        {"SENDERNAME", kind.received ? Msg(-1532, "Sender") : Msg(1122, "Customer name"), 210},
        {"SENDERVNO", InvoiceText(4358), 144}, {"SUBE", Msg(669, "Branch"), 120, ndstNone, HasBranches()}};
    const auto add = [&](TListColumn column) { columns.push_back(std::move(column)); };
    // Both lists use these five, but at different places, so they are made once and added where
    // each list needs them.
    const TListColumn state{"DURUM", InvoiceText(3744), 126}, printed{"BASIM", InvoiceText(3743), 126},
        recorder{"ZARFKAYITYAPANKUL", GetModuleMessageText(-6121), 100, ndstNone, false},
        key{"EFATINCKEYNO", "EFATINCKEYNO", 60, ndstNone, false}, header{"INCKEYNO", "INCKEYNO", 60, ndstNone, false};
    if (waybills) {
        for (const TListColumn& column : {state, printed, TListColumn{"CUST_CARI_ILCE", InvoiceText(3741), 100},
                 TListColumn{"CUST_CARI_IL", Msg(31500, "City"), 100},
                 TListColumn{"PROFILEID", InvoiceText(3720), 120, ndstNone, false}, recorder, key, header})
            add(column);
        return columns;
    }
    add({"PROFILEID", InvoiceText(3720), 120});
    add(state);
    add(printed);
    add({"KULLANICI_ISIM", InvoiceText(3746), 120});
    add({"KONTROLDURUM", InvoiceText(3747), 126});
    add({"KONTROLACIKLAMA", Msg(731, "Description"), 140});
    add({"CARI_ILCE", InvoiceText(3741), 100});
    add({"CARI_IL", Msg(31500, "City"), 100});
    add({"DOVTIPISIM", Msg(513, "Currency"), 96});
    add({"DOVIZTUTAR", Msg(31501, "Foreign amount"), 120, ndstDovTutar, false});
    add({"GENELTOPLAM", Msg(824, "Total"), 126, ndstTutar});
    add({"TAXKDV", Msg(507, "VAT"), 100, ndstTutar});
    add({"OTV", Msg(2108, "Special tax"), 90, ndstTutar});
    add({"OIV", Msg(3996, "Communication tax"), 90, ndstTutar, false});
    add({"TIPI", Msg(530, "Type"), 110});
    add({"YEDEK7", Msg(4972, "Cancelled outside on"), 150, ndstNone, false});
    add(recorder);
    add(key);
    add(header);
    return columns;
}

// DocumentListStatement also selects these fields, each with K. before it. A field added here must
// therefore be selected by kWaybillLines or kInvoiceLines too, or the joined statement fails. Only
// kind.waybills is read, so the caller there can leave the rest of the kind out.
std::vector<TListColumn> DocumentLineColumns(TDocumentListKind kind)
{
    const TListColumn stock{"STOK_KODU", Msg(500, "Stock code"), 120}, name{"STOK_ADI", Msg(1575, "Stock name"), 220},
        quantity{"STRA_GCMIK", Msg(501, "Quantity"), 80, ndstMiktar}, unit{"OLCUBR", Msg(522, "Unit"), 80};
    if (kind.waybills)
        return {stock, name, quantity, unit, {"SIPARISNO", Msg(1052, "Order"), 120},
            {"SIPARIS_TARIH", Msg(528, "Order date"), 130}};
    return {stock, name, {"DOVTIPISIMK", Msg(513, "Currency"), 96},
        {"STRA_DOVFIAT", Msg(515, "Foreign price"), 110, ndstDovFiyat}, {"STRA_BF", Msg(933, "Price"), 90, ndstFiyat},
        quantity, unit, {"KDVORANI", Msg(3560, "VAT rate"), 106, ndstOran},
        {"ISKTUT", Msg(3734, "Discount"), 116, ndstTutar}, {"SATIRTUTARI", Msg(961, "Amount"), 100, ndstTutar},
        {"IRSALIYENO", Msg(2065, "Waybill no"), 120}, {"IRSALIYE_TARIH", Msg(31502, "Waybill date"), 130},
        {"URETICI_KODU", Msg(861, "Maker's code"), 120}, {"ALICI_STOK_KODU", Msg(3735, "Buyer's stock code"), 140}};
}

// The fields are those that DocumentTaxesStatement selects.
std::vector<TListColumn> DocumentTaxColumns()
{
    return {{"NAME", Msg(3729, "Tax"), 76}, {"TAXTYPECODE", Msg(3733, "Tax code"), 96},
        {"TAXABLEAMOUNT", Msg(3730, "Tax base"), 84, ndstTutar}, {"TAXAMOUNT", Msg(3731, "Tax amount"), 108, ndstTutar},
        {"TAXPERCENT", Msg(3732, "Tax rate"), 100, ndstOran}, {"TAXEXEMPTIONREASON", Msg(731, "Description"), 140}};
}

// ---- Statements

static const char* const kWaybillLines =
    "SELECT EIRSMASINC, STOK_KODU, STOK_ADI, STRA_GCMIK, OLCUBR, SIPARISNO, SIPARIS_TARIH, SIRA FROM TBLEIRSKALEM";

// A unit that is not matched is shown as the sender has it.
static const char* const kInvoiceLines =
    "SELECT K.EFATMASINC, K.STOK_KODU, K.STOK_ADI, K.STRA_DOVFIAT, K.STRA_BF, K.STRA_GCMIK, "
    "COALESCE(K.S_YEDEK2, K.OLCUBR) OLCUBR, K.KDV KDVORANI, K.ISKTUT, K.F_YEDEK1 SATIRTUTARI, K.IRSALIYENO, "
    "K.IRSALIYE_TARIH, K.URETICI_KODU, K.ALICI_STOK_KODU, COALESCE(KUR.ISIM, 'TL') DOVTIPISIMK, K.SIRA "
    "FROM TBLEFATKALEM K LEFT OUTER JOIN KUR ON KUR.SIRA = K.STRA_DOVTIP";

// The document that it stands for. A purchase that waits for its user is not in the books, and says so.
static SqlPiece OwnNumber(bool received)
{
    // An unmatched document has NULL as its own number and shows the text 3774 instead.
    const QString number = Sql("COALESCE(CAST(L.FATIRS_NO AS VARCHAR(100)), %1)", InvoiceText(3774));
    if (!received)
        return {number};
    // Number, branch, customer and type must all fit, because two suppliers may use the same
    // number. A waiting purchase A1 reads "Unfinished: A1", a booked one just A1. With a NULL
    // number the EXISTS finds nothing, so the ELSE gives the text for unmatched ones. The number
    // is already SQL and goes in as an SqlPiece.
    return {Sql("CASE WHEN EXISTS (SELECT 1 FROM TBLFATUIRS F WHERE F.SUBE_KODU = L.SUBE_KODU AND F.FTIRSIP IN ('2', "
                "'4') AND F.FATIRS_NO = L.FATIRS_NO AND F.CARI_KODU = L.CARI_KOD AND F.UPDATE_KODU = 'Y') "
                "THEN %1 || ' ' || L.FATIRS_NO ELSE %2 END",
        Msg(31975, "Unfinished:"), SqlPiece{number})};
}

static QString ShownColumns(bool waybills, bool received)
{
    // Ends with a comma, so both branches below have to add at least one column.
    const QString common = Sql(
        "L.EFATINCKEYNO, L.INCKEYNO, L.GIB_FATIRS_NO, %1 FATIRS_NO, L.TARIH, "
        "L.KAYITTARIHI, L.CARI_KOD, L.SENDERNAME, %2 DURUM, CASE L.BASIM WHEN 'E' THEN %3 END BASIM, "
        "L.ZARFKAYITYAPANKUL, (SELECT B.UNVAN FROM TBLSUBELER B WHERE B.SUBE_KODU = L.SUBE_KODU) SUBE, ",
        OwnNumber(received), TextOfCode("L.DURUM", AnswerStateTexts(waybills), InvoiceText(3775)),
        Msg(3776, "Printed"));
    // TRIM and NULLIF turn a blank tax number into NULL, so that COALESCE goes on to TCKIMLIKNO
    // for a sent waybill. A received one shows the sender's number as it is.
    if (waybills)
        return common + (received ? "L.SENDERVNO" : "COALESCE(NULLIF(TRIM(L.SENDERVNO), ''), L.TCKIMLIKNO) SENDERVNO")
            + Sql(", L.CUST_CARI_ILCE, L.CUST_CARI_IL, %1 PROFILEID",
                TextOfCode("L.PROFILEID", ScenarioTexts(true), Msg(4559, "Basic waybill")));
    return common
        + Sql("L.SENDERVNO, %1 PROFILEID, L.KULLANICI_ISIM, CASE L.KONTROLDURUM WHEN 0 THEN %2 ELSE %3 END "
              "KONTROLDURUM, L.KONTROLACIKLAMA, L.CARI_ILCE, L.CARI_IL, COALESCE(L.DOVTIPISIM, %4) DOVTIPISIM, "
              "L.DOVIZTUTAR, L.GENELTOPLAM, L.TAXKDV, L.OTV, L.OIV, %5 TIPI, L.YEDEK7",
            TextOfCode("L.PROFILEID", ScenarioTexts(false), {}), Msg(1086, "No"), Msg(1085, "Yes"), Msg(4561, "TL"),
            TextOfCode(
                "L.TIPI", InvoiceTypeTexts(), received ? Msg(1104, "Purchase of goods") : Msg(1105, "Sale of goods")));
}

QString DocumentListStatement(const TEFatKisit& filter, bool withLines)
{
    const bool waybills = filter.Irsaliye;
    const QString list = waybills ? BuildEWaybillListSql(filter) : BuildEDocumentListSql(filter);
    // The list is sorted by the same date that it is filtered by: the date of record for kind "1",
    // else that of the document.
    const QString date = filter.TarihKisitTipi == "1" ? "L.KAYITTARIHI" : "L.TARIH";
    // An ftirsip of "1" is a sent document; any other value is treated as received.
    QString columns = ShownColumns(waybills, filter.ftirsip != "1"), lines;
    if (withLines) {
        for (const TListColumn& column : DocumentLineColumns({.waybills = waybills}))
            columns += QString(", K.") + column.field;
        // The outer join keeps documents that have no lines. One with three lines comes back as
        // three rows that repeat the header, so its totals must not be summed over the rows.
        lines = QString(" LEFT OUTER JOIN (%1) K ON K.%2 = L.INCKEYNO")
                    .arg(waybills ? kWaybillLines : kInvoiceLines, waybills ? "EIRSMASINC" : "EFATMASINC");
    }
    // The order of the inner list is cut off, since the outer statement sets its own. Searching
    // from the end spares an ORDER BY in a subquery; if none is found, left(-1) keeps the whole
    // text. The key after the date separates documents of one day and keeps the lines of each
    // together, so that K.SIRA can order them.
    return "SELECT " + columns + " FROM (" + list.left(list.lastIndexOf("ORDER BY")) + ") L" + lines + " ORDER BY "
        + date + " DESC, L.EFATINCKEYNO DESC" + (withLines ? ", K.SIRA" : "");
}

// The key is the INCKEYNO of the header copy, not EFATINCKEYNO. The constants end without a WHERE,
// so they can be extended here and also serve as the joined subquery of DocumentListStatement.
QString DocumentLinesStatement(TDocumentListKind kind, int headerKey)
{
    return Sql(kind.waybills ? "%1 WHERE EIRSMASINC = %2 ORDER BY SIRA" : "%1 WHERE K.EFATMASINC = %2 ORDER BY K.SIRA",
        SqlPiece{kind.waybills ? kWaybillLines : kInvoiceLines}, headerKey);
}

// Takes the same header key as the lines of an invoice. Sorting by INCKEYNO gives the taxes a
// fixed order.
QString DocumentTaxesStatement(int headerKey)
{
    return Sql("SELECT NAME, TAXTYPECODE, TAXABLEAMOUNT, TAXAMOUNT, TAXPERCENT, TAXEXEMPTIONREASON FROM TBLEFATMASTAX "
               "WHERE EFATMASINC = %1 ORDER BY INCKEYNO",
        headerKey);
}
