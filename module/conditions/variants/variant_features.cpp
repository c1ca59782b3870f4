/*
 * Reads the features of a stock with their values, numbers the combinations without storing them,
 * and finds those that have a code. Values in a TVaryant stand in the order of Ozellikler, so
 * ReadKnownVariants needs the same features that the combinations were made with.
 * CodesOfStockCondition decides for both reads which codes count as the stock's.
 */
#include "module/conditions/variants/variant_features.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

// The pointer leads into Kalemler and is good only until that list changes.
const TEsnOzKalemRec* TEsnOzellik::Kalem(const QString& value) const
{
    const auto found = std::ranges::find(Kalemler, value, &TEsnOzKalemRec::DegerKod);
    return found == Kalemler.end() ? nullptr : &*found;
}

QString TEsnOzellik::NameOf(const QString& value) const
{
    const TEsnOzKalemRec* known = Kalem(value);
    return known && !known->DegerAcik.isEmpty() ? known->DegerAcik : value;
}

static const TSpecialParam variantsOfStockOnly{
    "ESNEKYAP", "SADECE_STOK", 43807, "The window of variants counts those of the stock alone"};

// A code without a stock is shared. The brackets are needed because the callers join this
// condition to others with AND.
static QString CodesOfStockCondition(const QString& stock)  // over ESNYAPMAS M
{
    const bool shared = SharedVariants.IsOn() && !variantsOfStockOnly.IsOn();
    return Sql(shared ? "(M.YPLNDRSTOKKOD = %1 OR M.YPLNDRSTOKKOD IS NULL)" : "M.YPLNDRSTOKKOD = %1", stock);
}

static const TSpecialParam usedFeaturesOnly{"STOK", "YAPKOD_URUNGIRISI_MEVCUTKAYITFILTRE", 43808,
    "Only values that occur in a variant of the stock are offered."};

bool TEsnOzellikler::StokKodunaGoreOzellikOku(const QString& stock)
{
    const bool onlyUsed = usedFeaturesOnly.IsOn() || OnlyKnownVariants.IsOn();
    // This goes into the ON part of the left join. A feature whose values are all unused thus
    // still comes as a row with an empty value; in the WHERE part it would disappear from the
    // list.
    const QString used = " AND EXISTS (SELECT 1 FROM ESNYAPTRA T INNER JOIN ESNYAPMAS M ON M.YAPKOD = T.YAPKOD"
                         " WHERE T.OZKOD = TRA.OZKOD AND T.DEGERKOD = TRA.DEGERKOD AND "
        + CodesOfStockCondition(stock) + ')';
    TXQuery rows;
    rows.RecSQL(
        Sql("SELECT PROF.OZKOD, PROF.C_YEDEK1 SUTUN, MAS.OZACIK, MAS.OLCUBR, MAS.DEGERTIP, MAS.C_YEDEK1 DINAMIK,"
            " TRA.DEGERKOD, TRA.DEGERACIK, TRA.ONDEGERMI"
            " FROM ESNYAPPROF PROF INNER JOIN ESNOZMAS MAS ON MAS.OZKOD = PROF.OZKOD"
            " LEFT JOIN ESNOZTRA TRA ON TRA.OZKOD = PROF.OZKOD%1"
            " WHERE PROF.STOK_KODU = %2 ORDER BY PROF.SIRANO, PROF.OZKOD, TRA.DEGERKOD",
            SqlPiece{onlyUsed ? used : QString()}, stock));
    Ozellikler.clear();
    const auto text = [&](const char* column) { return rows.FieldByName(column).AsString(); };
    for (; !rows.Eof(); rows.Next()) {
        // Rows of one feature follow each other, so a comparison with the last one is enough. An
        // empty DEGERTIP counts as Text.
        if (Ozellikler.empty() || Ozellikler.back().Kod != text("OZKOD"))
            Ozellikler.push_back({.Kod = text("OZKOD"),
                .Aciklama = text("OZACIK"),
                .OlcuBR = text("OLCUBR"),
                .VeriTipi = text("DEGERTIP").isEmpty() ? int(TEsnOzellik::Text) : text("DEGERTIP").toInt(),
                .Dinamik = text("DINAMIK") == "E",
                .Sutun = text("SUTUN") == "E"});
        if (!text("DEGERKOD").isEmpty())
            Ozellikler.back().Kalemler.push_back({text("DEGERKOD"), text("DEGERACIK"), text("ONDEGERMI") == "E"});
    }
    return !Ozellikler.empty();
}

qint64 TEsnOzellikler::ToplamOzellikSayisi() const
{
    constexpr qint64 Most = 1'000'000'000;
    // Starts with 1 if there are features and with 0 if not. Features with 3, 4 and 5 values give
    // 60; one without values makes it 0 for good.
    qint64 count = !Ozellikler.empty();
    for (const TEsnOzellik& feature : Ozellikler)
        count = std::min(count * std::ssize(feature.Kalemler), Most);
    return count;
}

// Reads the number like digits, from the last feature to the first. With 2 and 3 values, number 4
// gives 4 % 3 = 1 for the second feature and 4 / 3 = 1 for the first, so the second value of both.
// The number must be below ToplamOzellikSayisi; that also rules out a feature without values, by
// whose count this could not divide.
TVaryant TEsnOzellikler::Kombinasyon(qint64 number) const
{
    TVaryant values;
    for (auto feature = Ozellikler.rbegin(); feature != Ozellikler.rend(); ++feature) {
        values.prepend(feature->Kalemler[size_t(number % std::ssize(feature->Kalemler))].DegerKod);
        number /= std::ssize(feature->Kalemler);
    }
    return values;
}

TKnownVariants ReadKnownVariants(const QString& stock, const TEsnOzellikler& features, int depot)
{
    TXQuery rows;
    // The stock's own codes are sorted before the shared ones, and emplace below keeps the first
    // code for the same values. So an own code wins over a shared one.
    rows.RecSQL(Sql(
        "SELECT T.YAPKOD, T.OZKOD, T.DEGERKOD, B.TOP_GIRIS_MIK - B.TOP_CIKIS_MIK - COALESCE(B.STOK_DAGITIM, 0)"
        " FROM ESNYAPMAS M INNER JOIN ESNYAPTRA T ON T.YAPKOD = M.YAPKOD"
        " LEFT JOIN TBLSTOKPH B ON B.STOK_KODU = %1 AND B.SUBE_KODU = %2 AND B.DEPO_KODU = %3 AND B.YAPKOD = M.YAPKOD"
        " WHERE %4 ORDER BY CASE WHEN M.YPLNDRSTOKKOD IS NULL THEN 1 ELSE 0 END, T.YAPKOD",
        stock, NeededSession().Branch(), depot, SqlPiece{CodesOfStockCondition(stock)}));
    const std::vector<TEsnOzellik>& list = features.Ozellikler;
    TKnownVariants known;
    while (!rows.Eof()) {
        // Copied before the inner loop, which moves on to the next code. That loop takes all rows
        // of this code, so the outer one does not call Next itself.
        const TKnownVariant variant{rows.Fields(0).AsString(), rows.Fields(3).AsFloat()};
        TVaryant values(std::ssize(list));
        for (; !rows.Eof() && rows.Fields(0).AsString() == variant.YapKod; rows.Next())
            if (const auto feature = std::ranges::find(list, rows.Fields(1).AsString(), &TEsnOzellik::Kod);
                feature != list.end())
                values[feature - list.begin()] = rows.Fields(2).AsString();
        // A place still empty means that the code has no value for that feature, and such a code
        // is left out. Features that are not in the list were passed over above.
        if (!values.contains(QString()))
            known.emplace(values, variant);  // of two codes for the same values the first one counts
    }
    return known;
}
