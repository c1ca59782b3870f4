/*
 * Reads the stock card and the settings that govern serials, and turns some of them into SQL for
 * other queries. Settings that hold a condition or an order are checked against the columns of
 * tblseritra before they are handed out, and anything else ends in a warning.
 */
#include "module/stock/serials/serial_rules.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/plain_condition.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include <QRegularExpression>

bool SerialFieldInUse(TSeriSaha field)
{
    // ssAlways is 0 and would fail every mask, so it is asked first. A setting of 6 has the bits 2
    // and 4: ssSKT and ssSeriNo3 are in use.
    return field == ssAlways || GetCachedParamQuery(PRM_SERI)->Integer("OPSIYONEL_SAHALAR") & field;
}

bool SerialParameter(const char* column) { return GetCachedParamQuery(PRM_SERI)->IsOn(column); }

QDateTime TSeriKarti::GetRiskExpiry(const QDateTime& received) const
{
    if (shelfLife <= 0)
        return {};
    // Months follow the calendar: 31 January plus 1 month is the last day of February. 2 HF are 14
    // days, and an unknown or empty unit counts as days.
    if (shelfLifeUnit == "AY")
        return received.addMonths(shelfLife);
    return received.addDays(shelfLifeUnit == "HF" ? 7 * shelfLife : shelfLife);
}

TSeriKarti ReadSerialCard(const QString& stock)
{
    const CachedRows card(Database().run("select * from stsabit where stok_kodu=$1", {stock.toStdString()}));
    return {.single = card.IsOn("SERI_MIK"),
        .keepsBalance = card.IsOn("SERI_BAK"),
        .atReceipt = card.IsOn("GIRIS_SERI"),
        .prefixEditable = card.IsOn("C_YEDEK5"),
        .automaticIn = card.IsOn("SERI_GIR_OT"),
        .automaticOut = card.IsOn("SERI_CIK_OT"),
        .barcodeRequired = card.IsOn("SERIBARKOD"),
        .prefix = card.Text("SERI_BASLANGIC"),
        .shelfLife = card.Integer("RISK_SURESI"),
        .shelfLifeUnit = card.Text("ZAMAN_BIRIMI")};
}

static const TSpecialParam serialsOfProject{
    "GENEL", "FIFOSERIPROJE", 43842, "Serials that are taken by themselves are those"};

bool IsFifoProjectSerial() { return serialsOfProject.IsOn() || SerialParameter("FIFOPROJE"); }

bool IsSerialBalanceStock(const QString& stock) { return ReadSerialCard(stock).keepsBalance; }

QString CountedSerials(const QStringList& stocks)
{
    // Receipts whose line stands in tblyolda are left out. Without coalesce, a receipt that has no
    // line would compare as null and could drop out too.
    return Sql("kayit_tipi in ('A','D') and not (gckod='G' and coalesce(stra_inc,0) in"
               " (select inckeyno from tblyolda where stok_kodu in %1))",
        stocks);
}

double GetLotSize(const QString& stock, const QString& variant)
{
    // An empty variant fits every record of the stock, and the one without a variant comes first.
    // A given variant fits its own record alone.
    return CachedRows(Database().run("select lot_size from caristok where stok_kodu=$1 and cari_kod is null"
                                     " and $2 in ('', yapkod) order by yapkod nulls first",
                          {stock.toStdString(), variant.toStdString()}))
        .Float("LOT_SIZE");
}

static bool IsSerialColumn(const QString& name)
{
    return std::ranges::any_of(db::CatalogueOf("tblseritra")->columns, [&](const db::Column& column) {
        return name.compare(QString::fromStdString(column.name), Qt::CaseInsensitive) == 0;
    });
}

[[noreturn]] static void RefuseSerialSetting(const QString& text)
{
    RaiseWarning(Msg(24000, "A setting for serials may only name").arg(text));
}

static const TSpecialParam serialRestriction{"FATURA", "SERIKISIT", 43843,
    "Condition for the serials that are offered, as in SERI_NO <> 'X'.", TSpecialParam::Text};

QString SerialRestriction()
{
    const QString condition = serialRestriction.Value().trimmed();
    if (!condition.isEmpty() && !IsPlainCondition(condition, IsSerialColumn))
        RefuseSerialSetting(condition);
    return condition;
}

static const TSpecialParam serialOrder{"FATURA", "SERISIRALA", 43844,
    "Order in which serials are taken by themselves (names of columns).", TSpecialParam::Text};

QString SerialPickOrder()
{
    QString order =
        serialOrder.IsOn() ? serialOrder.Value().trimmed() : GetCachedParamQuery(PRM_SERI)->Text("FIFOSIRA").trimmed();
    if (order.isEmpty())
        return {};
    // Settings may say SIRA_NO for the row number, which is INCKEYNO in the table. The replacement
    // comes before the check, so that the check sees the final names.
    static const QRegularExpression rowNumber("\\bSIRA_NO\\b", QRegularExpression::CaseInsensitiveOption);
    order.replace(rowNumber, "INCKEYNO");
    static const QRegularExpression term(
        R"(^\s*(?:SERITRA\.)?(\w+)(?:\s+(?:ASC|DESC))?\s*$)", QRegularExpression::CaseInsensitiveOption);
    // A term that does not match captures nothing, and an empty name is no column. So an empty
    // term, as after a trailing comma, is refused as well. "SERITRA.SIRA_NO desc, TARIH" passes as
    // "SERITRA.INCKEYNO desc, TARIH"; the prefix stays, so the query that uses it must know the
    // table by that name.
    for (const QString& part : order.split(','))
        if (!IsSerialColumn(term.match(part).captured(1)))
            RefuseSerialSetting(order);
    return order;
}
