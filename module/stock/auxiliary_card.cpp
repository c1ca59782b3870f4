/*
 * Adds a priced copy of a stock card to the database and lists the copies of a main card. A copy
 * has kodturu 'M' and names its main card in uretici_kodu. Both functions find copies by this pair
 * of columns, so what one writes there decides what the other reads.
 */
#include "module/stock/auxiliary_card.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"

QString CreateMuavinKart(const TMuavinKart& Kart)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // Length is compared before text, so that ABC100 ranks above ABC99 and the highest number is
    // the one continued.
    const CachedRows last(database.run("select stok_kodu from stsabit where uretici_kodu=$1 and kodturu='M' order by "
                                       "length(stok_kodu) desc, stok_kodu desc limit 1",
        {Kart.AnaKod.toStdString()}));
    const QString number = last.Text("STOK_KODU").mid(Kart.AnaKod.size());
    // The width of the last number is kept: 009 gives 010, while 99 gives 100 and grows by a
    // digit. An empty suffix reads as 0 and gives 1.
    const QString code = Kart.AnaKod + QString::number(number.toInt() + 1).rightJustified(number.size(), '0');
    const int decimals = GetNDSVal()[ndstFiyat];
    // Fiyat includes VAT: 110 at 10% is 100 net, and an Iskonto of 20 then makes satis_fiat4 80.
    const long double net = Kart.Fiyat / (1 + Kart.KdvOrani / 100.0L);
    const auto price = [&](long double value) { return FloatToSQLStr(RoundToDecimals(value, decimals)); };
    // The values are pieces of SQL, so text is quoted here while localtimestamp stays bare. The
    // keys are in lower case because column names are lowered before the lookup.
    const std::map<QString, QString> own = {{"stok_kodu", QuotedSQLStr(code)}, {"satis_fiat1", price(net)},
        {"satis_fiat2", price(Kart.Fiyat)}, {"satis_fiat4", price(net * (1 - Kart.Iskonto / 100.0L))},
        {"alis_fiat1", price((long double)Kart.Fiyat * Kart.AlisKatsayisi)},
        {"sonraki_kod", QuotedSQLStr(Kart.SonrakiKod)}, {"kodturu", "'M'"}, {"uretici_kodu", QuotedSQLStr(Kart.AnaKod)},
        {"kayittarihi", "localtimestamp"},
        {"kayityapankul", QuotedSQLStr(NeededSession().State().KorvanUserName.left(12))}};
    try {
        std::vector<std::string> statements;
        for (const char* table : {"tblstsabit", "tblstsabitek"}) {
            QStringList columns, values;
            // A column without an entry in own selects itself from the main card's row, so the
            // copy follows the catalogue and needs no column list here.
            for (const db::Column& column : db::CatalogueOf(table)->columns) {
                const QString name = QString::fromStdString(column.name).toLower();
                const auto changed = own.find(name);
                columns += name;
                values += changed == own.end() ? name : changed->second;
            }
            statements.push_back(QString("insert into %1 (%2) select %3 from %1 where stok_kodu=%4")
                                     .arg(table, columns.join(','), values.join(','), QuotedSQLStr(Kart.AnaKod))
                                     .toStdString());
        }
        database.runMany(statements);  // both, or none
    } catch (const EKorDataBaseError& error) {
        RaiseWarning("Muavin Kart Açılamadı\n" + QString::fromUtf8(error.what()));
    }
    return code;
}

std::vector<TMuavinSatir> ReadMuavinKartlar(const QString& AnaKod, bool Alis)
{
    // For a SONRAKI_KOD written as dd.mm.yyyy the order is year, then month; the day takes no
    // part, and the stock code settles ties.
    const CachedRows cards(Database().run(
        "select k.*, (select sum(top_giris_mik-top_cikis_mik-coalesce(stok_dagitim,0)) from tblstokph p"
        " where p.sube_kodu=k_sube() and p.stok_kodu=k.stok_kodu and p.depo_kodu=0) bakiye from stsabit k where "
        "uretici_kodu=$1 and kodturu='M'"
        " order by right(sonraki_kod,4), substr(sonraki_kod,4,2), stok_kodu",
        {AnaKod.toStdString()}));
    std::vector<TMuavinSatir> listed;
    // Reserved goods are already subtracted: 10 in, 7 out and 3 reserved leave 0, which hides the
    // card from a sale but not from a purchase.
    for (int row = 0; row < cards.RowCount(); row++)
        if (Alis || cards.Float("BAKIYE", row) > 0)
            listed.push_back({cards.Text("STOK_KODU", row), cards.Text("SONRAKI_KOD", row), cards.Float("BAKIYE", row),
                cards.Float("SATIS_FIAT4", row), cards.Float("SATIS_FIAT1", row), cards.Float("MIKTAR", row),
                cards.Float("MAL_FAZLASI", row)});
    return listed;
}
