/*
 * Answers the small questions that checks of maintenance orders ask of the database, and writes
 * back two links of a stock line. The checks build on HasRow, which only asks whether a query
 * finds a row. Operations hang on their owner by reftip and refinckeyno together, and the queries
 * on bkmsbis keep to that pair.
 */
#include "module/maintenance/rules/lookups.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/maintenance/rules/records.h"
#include <QRegularExpression>

QString BakimParamStr(const QString& name) { return GetCachedParamQuery(PRM_BAKIM)->Text(name); }

QChar BakimParamChar(const QString& name)
{
    const QString value = BakimParamStr(name);
    return value.isEmpty() ? QChar() : value[0];
}

// A parameter that is missing or empty counts as yes, as does E; another letter switches the
// demand off.
bool MasrafSozlesmeIster()
{
    const QChar contract = BakimParamChar("SOZLESMEKONTROL");
    return contract.isNull() || contract == 'E';
}

static bool HasRow(const QString& sql) { return Database().run(sql.toStdString())->rows(); }

bool BakimEmriNoVarMi(const QString& No) { return HasRow(Sql("select 1 from bkmtalep where belgeno = %1", No)); }

// The table name enters the SQL as a piece of its text, not as a value, so it must come from the
// code and not from input.
static bool HasKey(const char* table, int key)
{
    return HasRow(Sql("select 1 from %1 where inckeyno = %2", SqlPiece{table}, key));
}

bool MakineKaynakVarMi(int key, TMakTip kind) { return HasKey(MakineTablosu(kind), key); }
bool PersonelVarMi(int key) { return HasKey("mrpisci", key); }
bool BakimTipiVarMi(int key) { return HasKey("bkmtip", key); }

// No result means that there is no such template, which differs from a template whose kind is 0.
// Keys up to 0 are answered without a query.
std::optional<int> KindOfTemplate(int templateKey)
{
    if (templateKey <= 0)
        return {};
    const CachedRows row(
        Database().run("select bkmtipi from bkmsb where inckeyno = $1", {std::to_string(templateKey)}));
    return row.Found() ? std::optional(row.Integer("BKMTIPI")) : std::nullopt;
}

// Both numbers of the pair matter: order 12 and maintenance record 12 may both exist, and only
// reftip tells their operations apart. Records are found through tlpinckeyno, so the order's key
// is enough.
bool EmirIslemVarMi(int orderKey)
{
    return HasRow(Sql("select 1 from bkmsbis where reftip = %1 and refinckeyno = %3"
                      " or reftip = %2 and refinckeyno in (select inckeyno from bkmtra where tlpinckeyno = %3) limit 1",
        int(mbrtBakimEmir), int(mbrtBakimKayit), orderKey));
}

SqlPiece EmirIslemRefKosulu(const TBakimEmri& order)
{
    // The outer brackets are needed because callers join this with "and", which binds tighter than
    // "or". Without them EmirIslemSiraNoVarMi would find any operation of the order itself,
    // whatever its sirano.
    return {Sql("(reftip = %1 and refinckeyno = %2 or reftip = %3 and refinckeyno = %4)", int(mbrtBakimKayit),
        order.FBakimTraId, int(mbrtBakimEmir), order.FInckeyNo)};
}

bool EmirIslemSiraNoVarMi(const TBakimEmri& order, const QString& SiraNo)
{
    return HasRow(Sql("select 1 from bkmsbis where sirano = %1 and %2", SiraNo, EmirIslemRefKosulu(order)));
}

bool IslemStoguSiraNoVarMi(const TBakimEmriIslemi& operation, const QString& SiraNo)
{
    return HasRow(
        Sql("select 1 from bkmsbisstoktra where ref_islem_id = %1 and sirano = %2", operation.FInckeyNo, SiraNo));
}

QString MakineMasrafKodu(int machineKey)
{
    return CachedRows(
        Database().run("select masrafkodu from mrpmakine where inckeyno = $1", {std::to_string(machineKey)}))
        .Text("MASRAFKODU");
}

QString NoCostCentre()
{
    return Msg(43, 380, "The machine has no cost centre") + ' '
        + Msg(41247, "Parts are issued to machines alone, whose card");
}

void IslemStoguHareketIdYaz(int lineKey, int movementKey)
{
    TXQuery().Execute(Sql("UPDATE TBLBKMSBISSTOKTRA SET HAREKET_ID = %1 WHERE INCKEYNO = %2", movementKey, lineKey));
}

// Document number and DURUMU change in one statement, so no reader sees the one without the other.
void IslemStoguBelgeNoYaz(int lineKey, const QString& documentNo)
{
    TXQuery().Execute(
        Sql("UPDATE TBLBKMSBISSTOKTRA SET BELGENO = %1, DURUMU = 1 WHERE INCKEYNO = %2", documentNo, lineKey));
}

QString BasimMetni(const QString& text)
{
    static const QRegularExpression breaks("[\t\r\n]");
    // Breaks and tabs inside the text are removed, not replaced by a blank: "Ali\tCan" becomes
    // "ALICAN". Capitals can lengthen a text, so callers cut it to size afterwards.
    QString result = text.trimmed();
    if (Database().kind() != dtOracle)
        result = result.toUpper();
    return result.remove(breaks);
}
