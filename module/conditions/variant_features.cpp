/*
 * Reads the features of a configurable stock, spreads their values into combinations, and finds or
 * makes the code for one combination. A combination is a bare list of values whose positions mean
 * nothing without the feature list it was made with, so the same list in the same order has to go
 * through all the calls. VaryantKodu looks among the codes that VaryantKodlari collects and writes
 * to the database only when the combination is not there.
 */
#include "module/conditions/variant_features.h"
#include "module/core/accounting/auto_code.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

// The rows come sorted by feature, so a feature begins where OZKOD differs from the last one
// added. With rows (F1, A), (F1, B) and (F2, null) the result is F1 with two values and F2 with
// none: the left join keeps a feature that has no values.
std::vector<TEsnOzellik> StokOzellikleri(const QString& stock)
{
    TXQuery rows;
    rows.RecSQL("SELECT PROF.OZKOD, MAS.OZACIK, MAS.C_YEDEK1 DINAMIK, TRA.DEGERKOD, TRA.DEGERACIK, TRA.ONDEGERMI FROM "
                "ESNYAPPROF PROF"
                " INNER JOIN ESNOZMAS MAS ON MAS.OZKOD = PROF.OZKOD LEFT JOIN ESNOZTRA TRA ON TRA.OZKOD = PROF.OZKOD"
                " WHERE PROF.STOK_KODU = "
        + QuotedSQLStr(stock) + " ORDER BY PROF.SIRANO, PROF.OZKOD, TRA.DEGERKOD");
    std::vector<TEsnOzellik> features;
    for (; !rows.Eof(); rows.Next()) {
        const QString code = rows.FieldByName("OZKOD").AsString(), value = rows.FieldByName("DEGERKOD").AsString();
        if (features.empty() || features.back().Kod != code)
            features.push_back(
                {code, rows.FieldByName("OZACIK").AsString(), rows.FieldByName("DINAMIK").AsString() == "E", {}});
        if (!value.isEmpty())
            features.back().Degerler.push_back(
                {value, rows.FieldByName("DEGERACIK").AsString(), rows.FieldByName("ONDEGERMI").AsString() == "E"});
    }
    return features;
}

// Lengthens every list begun so far by each value of the next feature. Features with values A, B
// and 1, 2 go from one empty list to [A], [B], then to [A,1], [A,2], [B,1], [B,2].
std::vector<TVaryant> OzellikKombinasyonlari(const std::vector<TEsnOzellik>& features)
{
    std::vector<TVaryant> all;
    // The loops can only extend what is there, so one empty list has to start them. Without
    // features nothing is put in, and the result is no variant rather than one without values.
    if (!features.empty())
        all.emplace_back();
    for (const TEsnOzellik& feature : features) {
        std::vector<TVaryant> longer;
        for (const TVaryant& begun : all)
            for (const TEsnOzDeger& value : feature.Degerler)
                longer.push_back(begun + QStringList(value.DegerKod));
        // A feature without values leaves this empty, and from then on there is nothing to extend:
        // the stock then has no combinations at all.
        all = std::move(longer);
    }
    return all;
}

std::map<TVaryant, QString> VaryantKodlari(const QString& stock, const std::vector<TEsnOzellik>& features)
{
    TXQuery rows;
    rows.RecSQL("SELECT T.YAPKOD, T.OZKOD, T.DEGERKOD FROM ESNYAPTRA T INNER JOIN ESNYAPMAS M ON M.YAPKOD = T.YAPKOD "
                "WHERE M.YPLNDRSTOKKOD = "
        + QuotedSQLStr(stock) + " ORDER BY T.YAPKOD");
    std::map<TVaryant, QString> codes;
    QString current;
    // An empty string marks a feature for which the current code has given no value yet.
    TVaryant values(int(features.size()));
    const auto finish = [&] {
        // A code that lacks a value for one of the features is left out. The test of current
        // covers the first call, made before any code was read.
        if (!current.isEmpty() && !values.contains(QString()))
            codes.emplace(values, current);  // of two codes for the same values the first one counts
        values.fill(QString());
    };
    for (; !rows.Eof(); rows.Next()) {
        if (const QString code = rows.FieldByName("YAPKOD").AsString(); code != current) {
            // Has to come before current changes, because the values gathered so far belong to the
            // code before.
            finish();
            current = code;
        }
        const QString feature = rows.FieldByName("OZKOD").AsString();
        for (size_t i = 0; i < features.size(); i++)
            if (features[i].Kod == feature)
                values[int(i)] = rows.FieldByName("DEGERKOD").AsString();
    }
    // No further row follows the last code to close it, so it is stored here.
    finish();
    return codes;
}

static bool Exists(const QString& code)
{
    TXQuery codes;
    return codes.RecSQL("SELECT YAPKOD FROM ESNYAPMAS WHERE YAPKOD = " + QuotedSQLStr(code));
}

// The condition 1 = 2 selects no row: the statement only brings the columns of the table, and the
// new row is then begun on that empty result. The keys are column names separated by line breaks.
static TXQuery& NewRow(TXQuery& query, const QString& table, const QString& keys)
{
    query.TableName = table;
    query.MasterFields.SetText(keys);
    query.RecSQL("SELECT * FROM " + table + " WHERE 1 = 2");
    query.Insert();
    return query;
}

// Expects one value for each feature, at the same index. A known code is returned before rights
// are looked at; the date lock counts only when a new code has to be made.
QString VaryantKodu(const QString& stock, const std::vector<TEsnOzellik>& features, const TVaryant& values)
{
    const auto codes = VaryantKodlari(stock, features);
    if (const auto known = codes.find(values); known != codes.end())
        return known->second;
    constexpr TProgramNo variants{4, 341};
    if (const Verdict may = CheckDateLockForDate(variants, poRecord, Today()); !may)
        RaiseWarning(may.reason);

    QStringList names;
    db::Transaction all(NeededSession().Connection());
    QString code = GenerateAutoCode(TAutoCode::Variant, stock);
    // Values K and 42 give "K-42". Longer ones are cut at 15 characters, so two combinations can
    // come to the same code; the check below then stops the second.
    if (code.isEmpty())
        code = values.join('-').left(15);  // no numbering for this stock: the values tell enough
    if (Exists(code))
        RaiseWarning(QString("\"%1\" yapılandırma kodu kullanılmış. Stok için bir numara tanımı girin.").arg(code));
    for (size_t i = 0; i < features.size(); i++) {
        const TEsnOzellik& feature = features[i];
        const QString& value = values[int(i)];
        // A value that is not in the list has no description, and one in the list may have an
        // empty one; in both cases the value itself goes into the name.
        const auto known = std::ranges::find(feature.Degerler, value, &TEsnOzDeger::DegerKod);
        names += known == feature.Degerler.end() || known->DegerAcik.isEmpty() ? value : known->DegerAcik;
        if (known == feature.Degerler.end()) {  // typed: from now on it can be chosen
            TXQuery typed;
            NewRow(typed, "ESNOZTRA", "OZKOD\nDEGERKOD");
            typed.FieldByName("OZKOD").Set(feature.Kod);
            typed.FieldByName("DEGERKOD").Set(value);
            typed.FieldByName("DEGERACIK").Set(value);
            typed.Post();
        }
        TXQuery chosen;
        NewRow(chosen, "ESNYAPTRA", "YAPKOD\nOZKOD");
        chosen.FieldByName("YAPKOD").Set(code);
        chosen.FieldByName("OZKOD").Set(feature.Kod);
        chosen.FieldByName("DEGERKOD").Set(value);
        chosen.Post();
    }
    // The master row needs the names of all features, which are complete only after the loop. The
    // commit follows it, so that the typed values, the chosen values and the master are confirmed
    // together.
    TXQuery master;
    NewRow(master, "ESNYAPMAS", "YAPKOD");
    master.FieldByName("YAPKOD").Set(code);
    master.FieldByName("SUBE_KODU").Set(-1);  // of all branches
    master.FieldByName("YAPACIK").Set(names.join(", ").left(255));
    master.FieldByName("GEN_ACIK").Set(names.join(", ").left(255));
    master.FieldByName("YPLNDRSTOKKOD").Set(stock);
    master.Post();
    all.commit();
    return code;
}
