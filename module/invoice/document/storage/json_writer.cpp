/*
 * Turns a document with its lines and serial numbers into JSON text, and dates into day counts and
 * back. Lists such as HeaderMembers and LineMembers hand named fields to a TWriter, which converts
 * them through the ToValue overloads and collects them in an object. TextOfStored completes a
 * stored document first, then FaturaToJson builds the tree with ToJson, passes it to the
 * after-serialize handler and prints it.
 */
#include "module/conditions/line_relations.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/waybill_rest.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/storage/json_members.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_companions.h"
#include "module/invoice/lines/line_list.h"
#include <QJsonArray>

// ---- Dates

static constexpr qint64 kFirstDay = 2415019;  // 30 December 1899 as a Julian day
static constexpr double kDay = 24 * 60 * 60 * 1000;

// The time of day is the fraction: 1 January 1900 at 18:00 gives 2 + 64800000 / 86400000 = 2.75.
// Midnight of the first day gives 0, the same as an invalid date.
double JsonDate(const QDateTime& date)
{
    return date.isValid() ? double(date.date().toJulianDay() - kFirstDay) + date.time().msecsSinceStartOfDay() / kDay
                          : 0;
}

QDateTime DateOfJson(double days)
{
    // Negated so that NaN, which fails both comparisons, is turned away too. 0 comes back as an
    // invalid date.
    if (!(days > 0 && days < 2958466))  // the year 10000
        return {};
    const double whole = std::floor(days);
    // Rounding can reach 86400000, which is no valid time of day, so the last millisecond of the
    // same day is the limit.
    return {QDate::fromJulianDay(kFirstDay + qint64(whole)),
        QTime::fromMSecsSinceStartOfDay(std::min(int(std::lround((days - whole) * kDay)), int(kDay) - 1))};
}

// ---- The members

namespace {
QJsonValue ToValue(const QString& text) { return text; }
QJsonValue ToValue(QChar letter) { return QString(letter); }
QJsonValue ToValue(bool value) { return value; }
// JSON has no NaN or infinity, so these are written as 0.
QJsonValue ToValue(double value) { return std::isfinite(value) ? value : 0; }
QJsonValue ToValue(const QDateTime& date) { return JsonDate(date); }
// Enums go out as their number. Without its own overload a bool would match here and become 0 or
// 1.
template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
QJsonValue ToValue(T value)
{
    return int(value);
}
QJsonValue ToValue(std::optional<int> value) { return value.value_or(-1); }
QJsonValue ToValue(const QStringList& texts) { return QJsonArray::fromStringList(texts); }
template <class T, int N> QJsonValue ToValue(const Numbered<T, N>& values)
{
    QJsonArray array;
    for (const T& value : values.items)
        array += ToValue(value);
    return array;
}

struct TWriter {
    QJsonObject json;
    template <class T> void operator()(const char* name, const T& value)
    {
        json[QLatin1StringView(name)] = ToValue(value);
    }
    // Here both Kept and Always write just as the plain call does.
    template <class T> void Kept(const char* name, const T& value) { (*this)(name, value); }
    template <class T> void Always(const char* name, const T& value) { (*this)(name, value); }
    template <class F> void Object(const char* name, const F& members)
    {
        TWriter inner;
        members(inner);
        json[QLatin1StringView(name)] = inner.json;
    }
    template <class L, class F> void Objects(const char* name, const L& list, const F& members)
    {
        // An empty list still gets its member, as an empty array.
        QJsonArray array;
        for (const auto& each : list) {
            TWriter inner;
            members(inner, each);
            array += inner.json;
        }
        json[QLatin1StringView(name)] = array;
    }
};

using TSerials = QHash<int, QJsonArray>;  // by line
}

bool TGnlFat::SeriTakibiVarmi() const
{
    return !IsSiparis() && !IsTalepTeklif() && NeededSession().Company().SeriTakibi == 'E';
}

// Of all lines at once.
static TSerials SerialsOf(const TGnlFat& document)
{
    QStringList keys;
    const TGnlKalemler& lines = document.FGnlKalemler;
    for (const TKalemListesi* list : {&lines.KlmList(), &lines.YedKlmList()})
        for (const TGnlKalemPtr& line : *list)
            if (line->IncKeyNo > 0)
                keys += QString::number(line->IncKeyNo);
    TSerials serials;
    // With no keys the condition would be IN (), which is not valid SQL.
    if (keys.isEmpty() || !document.SeriTakibiVarmi())
        return serials;
    keys.removeDuplicates();
    TXQuery q;
    // A row with MIKTAR 0 counts only if AKTARILAN_MIKTAR is 0 or null. The order by INCKEYNO
    // carries over into each line's array, since rows are appended as they come.
    q.RecSQL(TXQuery::SQLWithNoLock(
        "SELECT "
        "STRA_INC,SERI_NO,MIKTAR,MIKTAR2,ACIK1,ACIK2,ACIK3,GCKOD,YEDEK1,YEDEK4,SERI_NO_3,SERI_"
        "NO_4,ACIKLAMA_4,ACIKLAMA_5,SON_KULLANMA_TARIHI,BARKOD FROM SERITRA WHERE STRA_INC IN ("
        + keys.join(',') + ") AND (MIKTAR <> 0 OR COALESCE(AKTARILAN_MIKTAR, 0) = 0) ORDER BY INCKEYNO"));
    for (; !q.Eof(); q.Next()) {
        QJsonObject row;
        for (const char* text : {"SERI_NO", "ACIK1", "ACIK2", "ACIK3", "GCKOD", "YEDEK1", "SERI_NO_3", "SERI_NO_4",
                 "ACIKLAMA_4", "ACIKLAMA_5", "BARKOD"})
            row[QLatin1StringView(text)] = q.FieldByName(text).AsString();
        row["MIKTAR"] = q.FieldByName("MIKTAR").AsFloat();
        row["MIKTAR2"] = q.FieldByName("MIKTAR2").AsFloat();
        row["YEDEK4"] = q.FieldByName("YEDEK4").AsString().toInt();
        if (const QDateTime expiry = q.FieldByName("SON_KULLANMA_TARIHI").AsDateTime(); !IsZeroDate(expiry))
            row["SON_KULLANMA_TARIHI"] = DateText(expiry);
        serials[q.FieldByName("STRA_INC").AsInteger()] += row;
    }
    return serials;
}

static QJsonObject LineObject(const TGnlKalem& line, const TSerials& serials, bool withSerials)
{
    TWriter writer;
    LineMembers(writer, line);
    writer.json["EsnekMi"] = line.Yapilandir == 'E';
    if (withSerials) {
        // A line without rows gets an empty array and the count 0; without serial tracking both
        // members are left out.
        const QJsonArray rows = serials.value(line.IncKeyNo);
        writer.json["KalemSeriList"] = rows;
        writer.json["SeriSayisi"] = rows.size();
    }
    return writer.json;
}

std::unique_ptr<JsonObject> TGnlFat::ToJson(TJsonContext*)
{
    auto root = std::make_unique<JsonObject>();
    root->insert("FatirsNo", QString(Ust.FatIrs_No));
    root->insert("CariKod", QString(Ust.Cari.Kod));
    root->insert("FtIrSip", int(Ust.FtIrSip));
    TWriter header, extension;
    HeaderMembers(header, Ust);
    // Set after HeaderMembers, so that the letter stands whatever that wrote. The root keeps the
    // number under the same name.
    header.json["FtIrSip"] = QString(QChar(AltFatKod[Ust.FtIrSip]));
    ExtensionMembers(extension, Ek);
    root->insert("Ust", header.json);
    root->insert("Fatuek", extension.json);
    TWriter beside;
    RecordsBeside(beside, *this);
    for (auto record = beside.json.begin(); record != beside.json.end(); ++record)
        root->insert(record.key(), *record);

    const TSerials serials = SerialsOf(*this);
    const bool withSerials = SeriTakibiVarmi();
    QJsonArray lines, copies;
    for (int i = 0; i < FGnlKalemler.KalemAdedi(); i++) {
        lines += LineObject(*FGnlKalemler.GetKalem(i), serials, withSerials);
        // Lines without a copy add nothing, so positions can differ from Kalem: if only the third
        // line has a copy, it stands at index 0.
        if (const TGnlKalem* copy = FGnlKalemler.GetYedekKalem(i))
            copies += LineObject(*copy, serials, withSerials);
    }
    root->insert("Kalem", lines);
    root->insert("YedekKalem", copies);
    return root;
}

QString TGnlFat::FaturaToJson(bool KarakterModu)
{
    const std::unique_ptr<JsonObject> root = ToJson(nullptr);
    if (KarakterModu) {
        root->remove("FtIrSip");
        root->insert("Ftirsip", QString(QChar(AltFatKod[Ust.FtIrSip])));
    }
    JsonObject* written = root.get();  // a handler may put another one in its place
    FOnAfterSerialize(written);
    // root still owns the first tree, which is printed if the handler leaves null.
    return JsonText(written ? *written : *root);
}

// The header must be read already, as its kind decides the first step. The steps change the
// document in memory, so FaturaToJson has to come last. Empty text means that the lines could not
// be read.
QString TextOfStored(TGnlFat& document, bool letters)
{
    if (!document.KalemleriGetir(false))
        return {};
    if (IsWaybill(document.Ust.FtIrSip))  // invoices may hold a part
        CalculateOpenPart(document);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        KeepDiscountRates(*line, document.Ust);
    ReadDetailRows(document);
    KeepFreeGoodsLinked(document.Ust, document);
    if (document.DueDates.CarideBolunsun) {
        FatuVadeOku(document);
        VadeleriUsteYaz(document);
    }
    return document.FaturaToJson(letters);
}
