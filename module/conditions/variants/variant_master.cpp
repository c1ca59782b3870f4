/*
 * Loads, checks and deletes one variant with its values, and makes codes for many combinations at
 * once. SaveConfCodes leads the making: under a lock it reads the known variants, has
 * UnusedVariantCodes choose codes for the missing ones and InsertVariants write them in one
 * transaction. It answers in the order of the request, with old and new codes together.
 */
#include "module/conditions/variants/variant_master.h"
#include "module/core/accounting/auto_code.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/xquery.h"
#include "platform/database/app_lock.h"
#include <QSet>

// YapKod must be set before; the other fields change only when the code is found. Each feature
// gets the chosen value as its only one, so OzList stands for exactly one combination.
bool TEsnYapMas::LoadWholeConfig()
{
    TXQuery q;
    if (!q.RecSQL(Sql("SELECT M.*, T.OZKOD, T.DEGERKOD, O.OZACIK, D.DEGERACIK FROM ESNYAPMAS M"
                      " LEFT JOIN ESNYAPTRA T ON T.YAPKOD = M.YAPKOD LEFT JOIN ESNOZMAS O ON O.OZKOD = T.OZKOD"
                      " LEFT JOIN ESNOZTRA D ON D.OZKOD = T.OZKOD AND D.DEGERKOD = T.DEGERKOD"
                      " WHERE M.YAPKOD = %1 ORDER BY T.OZKOD",
            YapKod)))
        return false;
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    YapAd = text("YAPACIK");
    GenAcik = text("GEN_ACIK");
    YapStKod = text("YPLNDRSTOKKOD");
    BasTar = q.FieldByName("GECBASTAR").AsDateTime();
    BitTar = q.FieldByName("GECBITTAR").AsDateTime();
    OzList = {};
    // A master without values still comes as one row through the left join, with an empty OZKOD,
    // and must not become a feature.
    for (; !q.Eof() && !text("OZKOD").isEmpty(); q.Next())
        OzList.Ozellikler.push_back(
            {.Kod = text("OZKOD"), .Aciklama = text("OZACIK"), .Kalemler = {{text("DEGERKOD"), text("DEGERACIK")}}});
    return true;
}

void TEsnYapMas::DeleteConfRecord() const
{
    // The values refer to the master by its code, so they are deleted before it.
    const std::string both[] = {Sql("DELETE FROM TBLESNYAPTRA WHERE YAPKOD = %1", YapKod).toStdString(),
        Sql("DELETE FROM TBLESNYAPMAS WHERE YAPKOD = %1", YapKod).toStdString()};
    Database().runMany(both);
}

void TEsnYapMas::ValidationControl() const
{
    // Equal dates pass; InsertVariants writes today into both.
    if (BasTar > BitTar)
        throw EsnekYapilandirmaHatasi(Msg(16, 1137, "The validity cannot begin after"));
}

namespace {
constexpr int VariantCodeLength = 15;

// The codes of its values, as many as fit into 50 characters.
QString ShortVariantName(const TVaryant& values)
{
    // A value that does not fit is passed over, but a shorter one after it can still get in.
    QString name;
    for (const QString& value : values)
        if (name.size() + value.size() <= 50)
            name += name.isEmpty() ? value : ", " + value;
    return name;
}

// Of its values; where another stock has that already, after the stock's own code or the beginning of it.
QStringList ReadableCodes(const QString& stock, const TVaryant& values)
{
    // For stock TSHIRT-COTTON and values K and 42 the first choice is "K-42". It leaves 15 - 4 - 1
    // = 10 characters for the stock, so the second is "TSHIRT-COT-K-42". If the values alone are
    // longer than 15, the list stays empty.
    const QString code = values.join('-');
    QStringList codes{code};
    if (const qsizetype left = VariantCodeLength - code.size() - 1; left > 0)
        codes += stock.left(left) + '-' + code;
    codes.removeIf([](const QString& each) { return each.size() > VariantCodeLength; });
    return codes;
}

// From the stock's numbering. Without one the values tell enough, and where they are too long or taken a number serves.
QStringList UnusedVariantCodes(const QString& stock, const std::vector<TVaryant>& variants)
{
    // An empty entry is a variant that still needs a code. Each round fills the empty ones, then
    // clears those that the table already has, until none is left.
    QStringList codes(std::ssize(variants));
    // Holds every code proposed so far. This keeps two variants of one batch from getting the same
    // code, and a code found taken from being proposed again.
    QSet<QString> tried;
    qint64 number = QDateTime::currentMSecsSinceEpoch();
    bool numbered = true;
    while (codes.contains(QString())) {
        for (qsizetype i = 0; i < codes.size(); i++)
            while (codes[i].isEmpty()) {
                QString code = numbered ? GenerateAutoCode(TAutoCode::Variant, stock) : QString();
                // Once the numbering gives nothing it is not asked again, also not in later
                // rounds.
                numbered = !code.isEmpty();
                if (code.size() > VariantCodeLength)
                    throw EsnekYapilandirmaHatasi(
                        Msg(25001, "The numbering of variants makes codes that are too long").arg(code));
                if (!numbered) {
                    const QStringList readable = ReadableCodes(stock, variants[size_t(i)]);
                    const auto free = std::ranges::find_if(
                        readable, [&](const QString& c) { return !tried.contains(c); });
                    code = free == readable.end() ? QString::number(number++) : *free;
                }
                // With a code that was tried before, the entry stays empty and the inner loop goes
                // for another.
                if (!tried.contains(code))
                    tried += codes[i] = code;
            }
        // One statement checks the whole batch, over the codes of all stocks, as YAPKOD is looked
        // up without a stock.
        TXQuery taken;
        for (taken.RecSQL(Sql("SELECT YAPKOD FROM TBLESNYAPMAS WHERE YAPKOD IN %1", codes)); !taken.Eof(); taken.Next())
            codes[codes.indexOf(taken.Fields(0).AsString())].clear();
    }
    return codes;
}

void InsertVariants(const QString& stock, const TEsnOzellikler& features, const std::vector<TVaryant>& variants,
    const QStringList& codes)
{
    using TRows = std::vector<std::vector<db::Cell>>;
    TRows masters, values;
    QSet<QString> typed;
    const db::Cell today = TextCell(FormatDateStr(Today()));
    for (size_t v = 0; v < variants.size(); v++) {
        const db::Cell code = TextCell(codes[qsizetype(v)]);
        QStringList names;
        for (const TEsnOzellik& feature : features.Ozellikler) {
            // The number of names so far is the index of this feature, so the value must be read
            // before its name is added.
            const QString& value = variants[v][names.size()];
            names += feature.NameOf(value);
            values.push_back({code, TextCell(feature.Kod), TextCell(value)});
            // The set keeps one statement for a new value that occurs in many variants. NOT EXISTS
            // is needed because the features may have been read with used values only: a value
            // missing from the list can still be in the table.
            if (!feature.Kalem(value))
                typed += Sql("INSERT INTO TBLESNOZTRA (OZKOD,DEGERKOD,DEGERACIK) SELECT %1,%2,%2 FROM TBLESNOZMAS "
                             "WHERE OZKOD = %1"
                             " AND NOT EXISTS (SELECT 1 FROM TBLESNOZTRA WHERE OZKOD = %1 AND DEGERKOD = %2)",
                    feature.Kod, value);
        }
        masters.push_back({code, WholeCell(-1), TextCell(ShortVariantName(variants[v])),
            TextCell(names.join(", ").left(255)), TextCell(stock), today, today});
    }
    std::vector<std::string> newValues;
    for (const QString& statement : typed)
        newValues.push_back(statement.toStdString());
    if (!newValues.empty())
        Database().runMany(newValues);
    // The order of the names must match that of the cells in each row above.
    const std::string masterColumns[] = {
        "yapkod", "sube_kodu", "yapacik", "gen_acik", "yplndrstokkod", "gecbastar", "gecbittar"};
    const std::string valueColumns[] = {"yapkod", "ozkod", "degerkod"};
    // Masters go in before the values that refer to them.
    Database().insertMany("tblesnyapmas", masterColumns, masters);
    Database().insertMany("tblesnyaptra", valueColumns, values);
}
}

QStringList SaveConfCodes(const QString& stock, const TEsnOzellikler& features, const std::vector<TVaryant>& variants)
{
    if (variants.empty())
        return {};
    // Must be held before the known variants are read. Otherwise two sessions could both find the
    // same variant missing and each make a code for it.
    const db::AppLock oneAtATime(Database(), "variant codes");
    TKnownVariants known = ReadKnownVariants(stock, features);
    std::vector<TVaryant> missing;
    // An entry without a code is put in for each missing variant, so a repeated one is found the
    // second time. A request of A, A, B with B known leaves just one A to be made.
    for (const TVaryant& variant : variants)
        if (known.emplace(variant, TKnownVariant()).second)
            missing.push_back(variant);
    if (!missing.empty()) {
        // Asked only when something is missing, so a user without this right still gets codes that
        // exist.
        if (const Verdict may = CheckDateLockForDate({4, 341}, poRecord, NeededSession().WorkDate()); !may)
            throw EsnekYapilandirmaHatasi(Msg(16, 1136, "You may not make variant codes") + '\n' + may.reason);
        db::Transaction all(Database());
        const QStringList made = UnusedVariantCodes(stock, missing);
        InsertVariants(stock, features, missing, made);
        all.commit();
        // Fills the entries that were added without a code, so that the loop below finds one for
        // every variant, repeated ones included.
        for (size_t i = 0; i < missing.size(); i++)
            known[missing[i]].YapKod = made[qsizetype(i)];
    }
    QStringList codes;
    for (const TVaryant& variant : variants)
        codes += known[variant].YapKod;
    return codes;
}
