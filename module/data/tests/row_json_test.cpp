/*
 * Checks three conversions: the current row of a query to JSON and back, a plain struct to JSON
 * text and back, and a list of report columns to JSON objects that describe them. The steps run in
 * order in main, with a session in force on a test database before the query is made. The row read
 * in the first part is the one written to and read again in the second. The exit code is the
 * number of failed checks.
 */
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/report_columns.h"
#include "module/data/dataset/row_json.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// One member of each kind that has to survive the way to JSON text and back.
struct TSatir {
    int No = 0;
    QString Ad;
    double Tutar = 0;
    QDateTime Tarih;
    bool Secim = false;
};
GRID_FIELDS(TSatir, GRID_FIELD(No), GRID_FIELD(Ad), GRID_FIELD(Tutar), GRID_FIELD(Tarih), GRID_FIELD(Secim))

int main()
{
    const db::TestDatabase database;
    TBasisClass session({.KorvanUserName = "DENEME"}, std::make_shared<TG_VClass>(), {}, database.login());
    const SessionScope inForce(&session);
    TXQuery q;
    q.Execute("create table tbldeneme (kod varchar(10) primary key, ad varchar(30), miktar integer, tutar numeric, "
              "tarih timestamp, gun timestamp)");
    q.Execute("insert into tbldeneme values ('A', 'Çelik \"vida\"', 3, 12.5, '2026-02-05 14:30', null)");
    q.TableName = "tbldeneme";
    // The key, which JSON must not change: KOD arrives below as B, yet the row is still found
    // under A.
    q.MasterFields.SetText("kod");
    CHECK(q.RecSQL("select * from tbldeneme"));

    // Names come out in capitals, a date as ISO text with seconds, and a null field such as gun is
    // left out altogether.
    const QJsonObject row = QueryFieldsToJson(q);
    CHECK(row["AD"] == "Çelik \"vida\"" && row["MIKTAR"] == 3 && row["TUTAR"] == 12.5
        && row["TARIH"] == "2026-02-05T14:30:00" && !row.contains("GUN"));
    // A name that the query lacks is skipped without an error, so two names give one entry.
    CHECK(QueryFieldsToJson(q, {"AD", "yok"}).size() == 1 && !HasBlobField(q));
    CHECK(QJsonDocument::fromJson(QueryFieldsToJsonText(q).toUtf8()).object() == row);

    // Back into the row: neither its key nor what is no date.
    JsonToQueryFields(q,
        {{"KOD", "B"}, {"ad", "yeni"}, {"miktar", 7}, {"tutar", 0.1}, {"tarih", "abc"}, {"gun", "2026-01-31"},
            {"yok", 1}});
    // Names match in either case. After this tarih keeps its old value because abc is no date, gun
    // holds midnight of the day given, and yok is dropped.
    q.Post();
    CHECK(q.RecSQL("select * from tbldeneme where kod='A' and ad='yeni' and miktar=7 and tutar=0.1 and "
                   "tarih='2026-02-05 14:30' and gun='2026-01-31'"));

    const TSatir line{5, "Ölçü", 1.25, QDateTime(QDate(2026, 1, 2), QTime(3, 4)), true};
    const auto copy = TJsonUtilGenerics::UnMarshal<TSatir>(TJsonUtilGenerics::Marshal(line));
    CHECK(
        copy && copy->No == 5 && copy->Ad == "Ölçü" && copy->Tutar == 1.25 && copy->Tarih == line.Tarih && copy->Secim);
    // Neither an empty text nor an array is an object, so the result is empty instead of a struct
    // with default values.
    CHECK(!TJsonUtilGenerics::UnMarshal<TSatir>("") && !TJsonUtilGenerics::UnMarshal<TSatir>("[1]"));

    // Captions are compared without regard to Turkish letters: Urun Adi finds Ürün Adı. For an
    // unknown caption the type is ftUnknown, while asking for its name raises.
    const std::vector<TReportColumn> report = {{"Ürün Adı", "stok_adi", ftString}, {"Miktar", "miktar", ftFloat}};
    CHECK(
        FindReportColumnName(report, "Urun Adi") == "STOK_ADI" && FindReportColumnDataType(report, "Yok") == ftUnknown);
    CHECK_RAISES(std::runtime_error, FindReportColumnName(report, "Yok"));
    // Elle is not in the report: it keeps its place, with Index 2, and takes its own field name in
    // capitals.
    const QJsonArray columns = GetReportColumnsJson(
        report, {{"Ürün Adı"}, {"Miktar", "", "Adet"}, {"Elle", "x1"}}, true);
    CHECK(columns.size() == 3 && columns[1]["Caption"] == "Adet" && columns[1]["FieldType"] == "System.Double"
        && columns[1]["FieldName"] == "MIKTAR" && columns[2]["Index"] == 2 && columns[2]["FieldName"] == "X1");
    CHECK(GetReportColumnsJson(report, {{"Miktar"}}, false).at(0)["type"] == "Double");
    return failures;
}
