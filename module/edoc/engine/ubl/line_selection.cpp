/*
 * Decides which document lines an electronic invoice shows and reads the rows stored beside them,
 * such as tracking labels, drug records, incentive machines and the customer's own item codes. The
 * loaders first gather the wanted lines by their key, run one query for all of them and hand each
 * row back with its line. Drugs and machines are looked for in their detail table first and then,
 * for lines still without a record, among the serial numbers. The last functions turn the loaded
 * records into item identifications and warn when required tracking data is missing.
 */
#include "module/edoc/engine/ubl/line_selection.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

// Which lines are shown

bool IsSubCostLine(const TGnlKalem& line) { return line.KalemDetay.IsCostOfExport(); }

// The codes count as levies only where the settings have zone levies switched on. Otherwise such a
// line is shown like any other.
bool IsOsbLevyLine(const TGnlKalem& line, const TEDocSettings& settings)
{
    static const QStringList levies{"8002", "4071", "8004", "8005"};
    return settings.ZoneLevies && levies.contains(line.KalemDetay.LevyCode());
}

// A line has one VAT rate: parcels whose goods bear another one than their own are told by those goods.
static QSet<int> ParcelsOfOtherRates(const TGnlFat& document)
{
    QSet<int> parcels;
    const TFatTip type = document.Ust.Tipi;
    // Export and foreign invoices, and documents that are not invoices, never have their parcels
    // opened for this reason.
    if (!document.IsFatura() || type == ftIhracat || type == ftYurtDisi)
        return parcels;
    QHash<int, double> rates;
    // The rates of all parcels are collected before any goods are compared, so the order of the
    // lines does not matter.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->IsParcel())
            rates[line->IncKeyNo] = line->STra_KDV;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->IsInParcel() && line->STra_KDV != rates.value(line->Koli_Inc, line->STra_KDV))
            parcels.insert(line->Koli_Inc);
    return parcels;
}

bool HasQuantity(const TGnlKalem& line)
{
    return line.STra_GCMIK + line.STra_GCMIK2 + line.STra_MALFISK + line.KKMalF + line.Stra_Exportmik != 0;
}

// The result is never 0: a line without a quantity, or one of kind E, counts as a single piece.
double MainQuantityOf(const TGnlFat& document, const TGnlKalem& line)
{
    const double quantity = line.KoliStok ? line.STra_GCMIK2 + line.KKMalF : document.FGnlKalemler.HesMik(line);
    return quantity == 0 || line.STra_HTUR == 'E' ? 1 : quantity;
}

// Shows a parcel either as itself or by its goods, never both. Each entry pairs the position in
// the document, from 0, with the number on the invoice, from 1. For a parcel, its goods and a
// plain line, this gives (0,1) and (2,2), or (1,1) and (2,2) when goods are shown.
std::vector<TKalemSiraInfo> CollectLineInfo(const TGnlFat& document, const TEDocConversion& conversion)
{
    std::vector<TKalemSiraInfo> shown;
    const bool goodsOfAll = conversion.Design.PrintPackageComponents();
    // If the design prints the goods of all parcels, the rates need not be compared.
    const QSet<int> byGoods = goodsOfAll ? QSet<int>() : ParcelsOfOtherRates(document);
    for (int i = 0; const TGnlKalem* line = document.FGnlKalemler.GetKalem(i); i++) {
        // A parcel is looked up by its own key and goods by the key of their parcel, so both sides
        // get the same answer and exactly one of them is shown.
        const bool goods = goodsOfAll || byGoods.contains(line->IsParcel() ? line->IncKeyNo : line->Koli_Inc);
        if ((goods ? !line->IsParcel() : !line->IsInParcel()) && !IsOsbLevyLine(*line, conversion.Settings)
            && !IsSubCostLine(*line))
            shown.push_back({i, int(shown.size()) + 1});
    }
    return shown;
}

// Rows beside the lines

namespace {
using TLinesByKey = QHash<int, const TGnlKalem*>;
enum TStockRegulation { srDrug = 7, srMedicalDevice = 8, srIncentiveMachine = 9 };  // StokMevzuat

// The map points into the document, which must stay unchanged while the map is used.
TLinesByKey LinesWhere(const TGnlFat& document, const auto& wanted)
{
    TLinesByKey lines;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (wanted(*line))
            lines[line->IncKeyNo] = line.get();
    return lines;
}

void ForEachRowOf(const TLinesByKey& lines, const QString& statement, const char* keyColumn, const auto& take)
{
    const CachedRows rows(Database().run(statement.toStdString()));
    // The key of each row is taken to be in the map: a missing one would give a null pointer. The
    // statement must therefore select only rows of these lines.
    for (int i = 0; i < rows.RowCount(); i++)
        take(*lines[rows.Integer(keyColumn, i)], rows, i);
}

void ForEachDetailRow(const TGnlFat& document, const char* table, const TLinesByKey& lines, const auto& take)
{
    // Without lines there is nothing to ask, and a list without keys would not make a valid
    // condition. The type of document is part of the condition as well as the line keys.
    if (!lines.isEmpty())
        ForEachRowOf(lines,
            Sql("Select * From %1 Where TABLOTIPI = %2 And REFINCKEYNO In %3 Order By INCKEYNO", SqlPiece{table},
                BelgeTipiGrubu(AltFatKod[document.Ust.FtIrSip]), SqlPiece{KeyList(lines.keys())}),
            "REFINCKEYNO", take);
}

void ForEachSerialRow(const TGnlFat& document, const TLinesByKey& lines, const auto& take)
{
    // Only companies that track serial numbers are asked for them.
    if (!lines.isEmpty() && NeededSession().Company().SeriTakibi == 'E')
        ForEachRowOf(lines,
            Sql("Select * From TBLSERITRA Where KAYIT_TIPI = 'A' And STRA_INC In %1"
                " And BELGENO = %2 Order By INCKEYNO",
                SqlPiece{KeyList(lines.keys())}, QString(document.Ust.FatIrs_No)),
            "STRA_INC", take);
}

// The sales parameters name the field of a serial number in which a company keeps a value.
QString SerialFieldNamedBy(const char* parameter) { return GetCachedParamQuery(PRM_SFATURA)->Text(parameter); }

QString SerialText(const CachedRows& rows, int row, const char* parameter)
{
    const QString field = SerialFieldNamedBy(parameter);
    // A parameter may be empty or name a field that the rows do not have. Both count as a missing
    // value.
    return rows.HasField(field) ? rows.Text(field, row) : QString();
}

QString SerialDate(const CachedRows& rows, int row, const char* parameter)  // yymmdd
{
    const QString text = SerialText(rows, row, parameter);
    // A text such as 301231 already has the wanted form and must not go through ParseDate, which
    // might read it differently. Anything else is converted if it can be parsed and otherwise
    // returned unchanged.
    const bool asWanted = QDate::fromString(text, "yyMMdd").isValid();
    const std::optional<QDateTime> date = asWanted || text.isEmpty() ? std::nullopt : ParseDate(text);
    return date ? DateToYMDText(*date) : text;
}

bool IsDrugOrDevice(const TGnlKalem& line) { return line.StokMevzuat == srDrug || line.StokMevzuat == srMedicalDevice; }

// Both kinds need a product and a batch number. Beyond that, a drug needs a serial number and an
// expiry date, and a device a production date. The message names the stock code, so that the user
// finds the line.
void CheckDrugRecord(const TIlacInfo& record, const TGnlKalem& line)
{
    const bool drug = line.StokMevzuat == srDrug;
    const auto refuse = [&](const QString& text) { RaiseWarning(text + " (" + line.STra_KOD + ')'); };
    if (record.FUrunNo.isEmpty())
        refuse(Msg(5800, "The product number"));
    if (record.FPartiNo.isEmpty())
        refuse(Msg(5801, "The batch number"));
    if (drug && record.FSiraNo.isEmpty())  // a device may have none
        refuse(Msg(5802, "The serial number"));
    if (drug && record.FSonKulTar.isEmpty())
        refuse(Msg(5803, "The expiry date"));
    if (!drug && record.FUretTar.isEmpty())
        refuse(Msg(5804, "The production date"));
}
}

TRecordsByLine<TIDISInfo> LoadIdisDetails(const TGnlFat& document)
{
    TRecordsByLine<TIDISInfo> details;
    // All lines are asked for, whatever their regulation. A line without rows has no entry in the
    // result.
    ForEachDetailRow(document, "TBLIDISDETAY", LinesWhere(document, [](const TGnlKalem&) { return true; }),
        [&](const TGnlKalem& line, const CachedRows& rows, int i) {
            details[line.IncKeyNo].push_back({rows.Text("SEVKIYATNO", i), rows.Text("ETIKETNO", i)});
        });
    return details;
}

// Keeps the order of the lines and drops empty and repeated numbers: A, nothing, A, B becomes A,
// B.
QStringList IdisShipmentNumbers(const TGnlFat& document, const TRecordsByLine<TIDISInfo>& details)
{
    QStringList numbers;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        for (const TIDISInfo& detail : details.value(line->IncKeyNo))
            numbers += detail.fSevkiyatNo;
    numbers.removeAll(QString());
    numbers.removeDuplicates();
    return numbers;
}

TRecordsByLine<TIlacInfo> LoadDrugDetails(const TGnlFat& document)
{
    TRecordsByLine<TIlacInfo> details;
    // A zero date becomes an empty text, so CheckDrugRecord sees it as missing.
    const auto yymmdd = [](const QDateTime& date) { return IsZeroDate(date) ? QString() : DateToYMDText(date); };
    ForEachDetailRow(document, "TBLEFATILACDETAY", LinesWhere(document, IsDrugOrDevice),
        [&](const TGnlKalem& line, const CachedRows& rows, int i) {
            const TIlacInfo record{rows.Text("URUNNO", i), rows.Text("PARTINO", i), rows.Text("SIRANO", i),
                yymmdd(rows.Date("SONKULTAR", i)), yymmdd(rows.Date("URETTAR", i))};
            CheckDrugRecord(record, line);
            details[line.IncKeyNo].push_back(record);
        });
    // The entry form does not ask for the rows of goods whose serial numbers hold the same.
    const auto bySerials = [&](const TGnlKalem& line) {
        // Only lines that got no record from the detail table qualify, so the first query must be
        // finished before this is evaluated. Without a field named for the product number, the
        // serial numbers cannot help.
        return line.SeriTakibi == 'E' && !details.contains(line.IncKeyNo) && !SerialFieldNamedBy("URUNNO").isEmpty();
    };
    ForEachSerialRow(
        document, LinesWhere(document, bySerials), [&](const TGnlKalem& line, const CachedRows& rows, int i) {
            const TIlacInfo record{SerialText(rows, i, "URUNNO"), SerialText(rows, i, "PARTINO"),
                SerialText(rows, i, "SIRANO"), SerialDate(rows, i, "SONKULTAR"), SerialDate(rows, i, "URETTAR"),
                int(rows.Float("MIKTAR", i))};
            // Any tracked line may come this way, not just drugs and devices, and the required
            // fields are asked of those two alone.
            if (IsDrugOrDevice(line))
                CheckDrugRecord(record, line);
            details[line.IncKeyNo].push_back(record);
        });
    return details;
}

TRecordsByLine<TYatirimTesvikInfo> LoadIncentiveMachines(const TGnlFat& document)
{
    TRecordsByLine<TYatirimTesvikInfo> machines;
    const auto isMachine = [](const TGnlKalem& line) { return line.StokMevzuat == srIncentiveMachine; };
    ForEachDetailRow(document, "TBLYATTESVIKDETAY", LinesWhere(document, isMachine),
        [&](const TGnlKalem& line, const CachedRows& rows, int i) {
            machines[line.IncKeyNo].push_back({rows.Text("MAKINEID", i), rows.Text("MAKINESIRANO", i)});
        });
    // As with drugs, serial numbers stand in only for lines that have no detail rows. The
    // regulation is not tested here, so the check for a named field is what keeps the query away
    // from companies that do not use it.
    const auto bySerials = [&](const TGnlKalem& line) {
        return line.SeriTakibi == 'E' && !machines.contains(line.IncKeyNo)
            && !SerialFieldNamedBy("YTBMAKINEID").isEmpty();
    };
    ForEachSerialRow(
        document, LinesWhere(document, bySerials), [&](const TGnlKalem& line, const CachedRows& rows, int i) {
            machines[line.IncKeyNo].push_back(
                {SerialText(rows, i, "YTBMAKINEID"), SerialText(rows, i, "YTBMAKINESIRANO")});
        });
    return machines;
}

QStringList StockCodesOf(const TGnlFat& document)
{
    QStringList stocks;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    // A stock sold on several lines is asked for once.
    stocks.removeDuplicates();
    return stocks;
}

QHash<QString, QString> CustomerItemCodes(const TGnlFat& document)
{
    // Rows without a start date come first and the others follow by date. Since later rows
    // overwrite earlier ones, an undated code serves only when the stock has no dated one.
    const CachedRows rows(Database().run(
        Bind("Select STOK_KODU, CARISTOK_KODU From CARISTOK Where CARI_KOD = %1 And STOK_KODU = Any(%2::text[])"
             " And CARISTOK_KODU Is Not Null Order By Case When BASTAR Is Null Then 0 Else 1 End, BASTAR",
            document.Ust.Cari.Kod, ArrayCell(StockCodesOf(document)))));
    QHash<QString, QString> codes;
    for (int i = 0; i < rows.RowCount(); i++)  // the newest row counts
        codes[rows.Text("STOK_KODU", i)] = rows.Text("CARISTOK_KODU", i);
    return codes;
}

// Identifications of an item

static void AddItemIdentification(UblNode item, const QString& id, const QString& scheme)
{
    item.add("AdditionalItemIdentification").setId("ID", id, scheme);
}

// The tag number is written for every market invoice. The owner of the goods is named only on that
// of a ftSatici, and only as far as name and tax number are filled.
void AddMarketIdentifications(UblNode item, const TGnlKalem& line, THalFatTip kind)
{
    const TGnlKalemDetay& detail = line.KalemDetay;
    AddItemIdentification(item, detail.KunyeNo, "KUNYENO");
    if (kind != THalFatTip::ftSatici)
        return;
    if (!detail.MalSahibi.isEmpty())
        AddItemIdentification(item, detail.MalSahibi, "MALSAHIBIADSOYADUNVAN");
    if (!detail.MalSahibiTCKNO.isEmpty())
        AddItemIdentification(item, detail.MalSahibiTCKNO, "MALSAHIBIVKNTCKN");
}

void AddDrugIdentifications(UblNode item, const TGnlKalem& line, const std::vector<TIlacInfo>& records)
{
    if (records.empty() && IsDrugOrDevice(line))
        RaiseWarning(Msg(5791, "Enter the tracking details"));
    // A line that is neither a drug nor a device may have no records. It gets one general
    // identification instead.
    if (records.empty())
        AddItemIdentification(item, "1111111111", "DIGER");
    for (const TIlacInfo& r : records) {
        // A device without a serial number leaves out the whole part, prefix included. For a drug
        // the number is always written, as CheckDrugRecord asks for it.
        const QString serial = r.FSiraNo.isEmpty() ? QString() : "(SNO)" + r.FSiraNo;
        // Each record gives one identification. A drug with product 1, batch 2, serial 3 and
        // expiry 301231 reads (GTIN)1(BN)2(SN)3(XD)301231. Everything that is not a drug takes the
        // device form.
        if (line.StokMevzuat == srDrug)
            AddItemIdentification(
                item, "(GTIN)" + r.FUrunNo + "(BN)" + r.FPartiNo + "(SN)" + r.FSiraNo + "(XD)" + r.FSonKulTar, "ILAC");
        else
            AddItemIdentification(
                item, "(UNO)" + r.FUrunNo + "(LNO)" + r.FPartiNo + serial + "(URT)" + r.FUretTar, "TIBBICIHAZ");
    }
}

void SetIdisIdentifications(UblNode item, const std::vector<TIDISInfo>& records)
{
    if (records.empty())
        RaiseWarning(Msg(5915, "Enter a label number"));
    // Labels replace the identifications written earlier for the item, so this has to run after
    // them.
    item.remove("AdditionalItemIdentification");
    for (const TIDISInfo& record : records)
        AddItemIdentification(item, record.fEtiketNo, "ETIKETNO");
}

void BuildAdditionalItemIdentification(UblNode item, const TDesignValues& design, int line, bool isTechnologySupport)
{
    const QString id = design.Line(2029, line), scheme = design.Line(2058, line);
    // An empty ID normally means there is nothing to write. Under technology support a scheme
    // alone is enough to go on, so that a phone without its number is noticed.
    if (id.isEmpty() && (!isTechnologySupport || scheme.isEmpty()))
        return;
    // Compared in capitals, so the design may spell the scheme either way. Other schemes pass
    // without a number, and their identification is written with an empty ID.
    if (id.isEmpty() && scheme.toUpper() == u"TELEFON")
        RaiseWarning("Teknoloji destek kapsamında TELEFON satışında AdditionalItemIdentification alanına IMEI bilgisi "
                     "girilmelidir.");
    UblNode identification = item.add("AdditionalItemIdentification").set("ID", id);
    if (!scheme.isEmpty())
        identification.setAttribute("ID", "schemeID", scheme);
}
