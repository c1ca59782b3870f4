/*
 * Reads the tracking identifiers and machine numbers of received invoice lines and turns them into
 * serial records or rows of detail tables. TrackedUnitsOf does the parsing for both SerialsOf and
 * WriteDrugDeviceDetails. The two writers share WriteRowsBesideLines, which pairs invoice lines
 * with purchase lines by position and gathers the rows before it loads them in one go. A bad date
 * therefore raises before that table gets a row. The purchase must have its line keys by then,
 * since the rows refer to them.
 */
#include "module/edoc/engine/incoming/tracking.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/data/writing/bulk_loader.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"
#include <QRegularExpression>

// "(GTIN)869(BN)A1": what stands between a tag and the next bracket.
static QString TaggedValue(const QString& identifier, const QString& tag)
{
    // With the tag (GTIN) the example gives at = 0, the slice "869(BN)A1" and so "869". A missing
    // tag gives an empty text, and a value ends at its first opening bracket.
    const qsizetype at = identifier.indexOf(tag);
    return at < 0 ? QString() : identifier.sliced(at + tag.size()).section('(', 0, 0);
}

// yymmdd. On packs the day 00 means the end of the month.
static QDate TaggedDate(const QString& text)
{
    // "260200" becomes 28 February 2026, while "260230" is no valid date and raises, as does an
    // empty text. The pattern is needed besides isValid: the five digits "26021" would otherwise
    // be read as 21 February 2026.
    static const QRegularExpression sixDigits("^[0-9]{6}$");
    const QDate first(2000 + text.left(2).toInt(), text.mid(2, 2).toInt(), 1);
    const int day = text.right(2).toInt();
    const QDate date(first.year(), first.month(), day ? day : first.daysInMonth());
    if (!sixDigits.match(text).hasMatch() || !date.isValid())
        RaiseWarning(Msg(5792, "The date of a drug or device") + " (" + text + ')');
    return date;
}

std::vector<TTrackedUnit> TrackedUnitsOf(const UblNode& item)
{
    std::vector<TTrackedUnit> units;
    // Once a unit is found, identifiers of other schemes are passed over; before that, the first
    // of them ends the search with an empty list.
    for (const UblNode& id : item.all("AdditionalItemIdentification/ID")) {
        const QString scheme = id.attribute({}, "schemeID");
        const auto part = [text = id.text()](const char* tag) { return TaggedValue(text, tag); };
        if (scheme == "ILAC")
            units.push_back({true, part("(GTIN)"), part("(BN)"), part("(SN)"), TaggedDate(part("(XD)"))});
        else if (scheme == "TIBBICIHAZ")
            units.push_back({false, part("(UNO)"), part("(LNO)"), part("(SNO)"), TaggedDate(part("(URT)"))});
        else if (units.empty())  // a list that begins otherwise is about something else
            break;
    }
    return units;
}

static void SetSerialRecordField(TSeri_Rec& serial, const QString& field, const QString& value)
{
    static const QHash<QString, QString TSeri_Rec::*> texts{{"SERI_NO", &TSeri_Rec::SeriNo},
        {"ACIK1", &TSeri_Rec::SeriAcik}, {"SERI_NO_3", &TSeri_Rec::SeriNo3}, {"SERI_NO_4", &TSeri_Rec::SeriNo4},
        {"ACIK2", &TSeri_Rec::SeriAciklama1}, {"ACIK3", &TSeri_Rec::SeriAciklama2},
        {"ACIKLAMA_4", &TSeri_Rec::Aciklama4}, {"ACIKLAMA_5", &TSeri_Rec::Aciklama5}, {"BARKOD", &TSeri_Rec::Barkod}};
    // An unknown field name yields a null member pointer. A name that is not the expiry field
    // either, such as an empty parameter, drops the value without an error.
    if (const auto text = texts.value(field))
        serial.*text = value;
    else if (field == "SON_KULLANMA_TARIHI")
        serial.SKT = ParseDate(value).value_or(QDateTime());
}

TSeriListesi SerialsOf(const std::vector<TTrackedUnit>& units)
{
    const auto fields = GetCachedParamQuery(PRM_AFATURA);
    TSeriListesi serials;
    for (const TTrackedUnit& unit : units) {
        // One record per unit, so three packs on a line give three records of quantity 1. If two
        // parameters name the same field, the later call below wins.
        TSeri_Rec& serial = serials.emplace_back(TSeri_Rec{.Miktar = 1, .GcKodu = 'G'});
        SetSerialRecordField(serial, fields->Text("URUNNO"), unit.product);
        SetSerialRecordField(serial, fields->Text("PARTINO"), unit.batch);
        SetSerialRecordField(serial, fields->Text("SIRANO"), unit.serial);
        SetSerialRecordField(
            serial, fields->Text(unit.isDrug ? "SONKULTAR" : "URETTAR"), DateText(unit.date.startOfDay()));
    }
    return serials;
}

using TRowsOfItem = std::vector<QStringList> (*)(const UblNode& item);

static void WriteRowsBesideLines(
    const TGnlFat& purchase, const UblNode& invoice, const char* table, const QString& columns, TRowsOfItem rowsOf)
{
    TKorSqlBulkInsertEngine loader(table);
    // The cells that rowsOf returns must stand in the order of columns, after the two that are put
    // before each row here.
    loader.DestinationColumnMappings = "TABLOTIPI;REFINCKEYNO;" + columns;
    for (int i = 0; const UblNode& line : invoice.all("InvoiceLine")) {
        // The index moves on for each invoice line, also for one that yields no rows; otherwise
        // later rows would get the key of the wrong purchase line.
        const QStringList ofLine{"1", QString::number(purchase.FGnlKalemler.GetKalem(i++)->IncKeyNo)};
        for (const QStringList& row : rowsOf(line.find("Item")))
            loader.AddRow(ofLine + row);
    }
    if (loader.RowCount())
        loader.BulkInsertFromFile();
}

void WriteDrugDeviceDetails(const TGnlFat& purchase, const UblNode& invoice)
{
    WriteRowsBesideLines(
        purchase, invoice, "TBLEFATILACDETAY", "URUNNO;PARTINO;SIRANO;SONKULTAR;URETTAR", [](const UblNode& item) {
            std::vector<QStringList> rows;
            for (const TTrackedUnit& unit : TrackedUnitsOf(item)) {
                // Both kinds of unit carry one date: a drug fills SONKULTAR, a device URETTAR, and
                // the other cell stays empty.
                const QString date = DateText(unit.date.startOfDay());
                rows.push_back(
                    {unit.product, unit.batch, unit.serial, unit.isDrug ? date : "", unit.isDrug ? "" : date});
            }
            return rows;
        });
}

void WriteIncentiveMachines(const TGnlFat& purchase, const UblNode& invoice)
{
    WriteRowsBesideLines(purchase, invoice, "TBLYATTESVIKDETAY", "MAKINEID;MAKINESIRANO", [](const UblNode& item) {
        std::vector<QStringList> rows;
        for (const UblNode& machine : item.all("ItemInstance"))
            rows.push_back({machine.text("SerialID"), machine.text("ProductTraceID")});
        return rows;
    });
}
