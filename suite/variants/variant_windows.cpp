/*
 * Offers two windows on product variants to the rest of the suite: one shows the feature values of
 * a variant, the other lets the user tick values and answers with the matching condition. Both
 * read their rows as text through FeatureRows and hand them to a picker. The registration at the
 * end makes them available under the name GenelServis.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/table_picker.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"

namespace {
std::vector<QStringList> FeatureRows(const QString& statement)
{
    std::vector<QStringList> rows;
    TXQuery q;
    for (q.RecSQL(statement); !q.Eof(); q.Next()) {
        rows.emplace_back();
        for (int i = 0; i < q.FieldCount(); i++)
            rows.back() += q.Fields(i).AsString();
    }
    return rows;
}

void ShowVariantValues(TBasisClass&, const QString& code)
{
    const auto rows = FeatureRows(Sql(
        "SELECT ROZKOD, ROZACIK, RDEGERKOD, RDEGERACIK FROM ESNYAPMASOTR WHERE RYAPKOD = %1 ORDER BY ROZKOD", code));
    if (rows.empty())
        RaiseWarning(Msg(25008, "There is no variant code").arg(code));
    ShowTablePicker(
        {.columns = {{"OZKOD", "#-2242"}, {"OZACIK", "#-2264"}, {"DEGERKOD", "#-2267"}, {"DEGERACIK", "#-2268"}},
            .caption = Msg(-1878, "Variant code") + ": " + code,
            .rows = rows});
}

// A variant passes with one of the ticked values of every feature that has a tick. The answer names the values, then
// after an escape the condition over ESNYAPMASOTR: the codes that pass.
QString PickVariantFeatures(TBasisClass&)
{
    // The picker shows the first three columns; the last two come back with each ticked row. The
    // first joins feature and value, so that a value code used by two features still gives two
    // different keys.
    const auto rows = FeatureRows(
        "SELECT CONCAT(D.OZKOD, '=', D.DEGERKOD), O.OZACIK, D.DEGERACIK, D.OZKOD, D.DEGERKOD"
        " FROM ESNOZTRA D INNER JOIN ESNOZMAS O ON O.OZKOD = D.OZKOD ORDER BY D.OZKOD, D.DEGERKOD");
    if (rows.empty())
        return {};
    const auto ticked = ShowMultiPicker(
        {.columns = {{"ANAHTAR", "#-2267"}, {"OZACIK", "#-2264"}, {"DEGERACIK", "#-2268"}},
            .returnColumns = {"OZKOD", "DEGERKOD"},
            .caption = "#-9450",
            .rows = rows,
            .noneAllowed = true});
    // Cancelling gives an empty answer. Ticking nothing gives just the escape, so the caller can
    // tell the two apart.
    if (!ticked)
        return {};
    QStringList words;
    std::map<QString, QStringList> values;
    for (const TPickedRow& row : *ticked) {
        words += row.Key();
        values[row["OZKOD"]] += row["DEGERKOD"];
    }
    const QString shown = words.join("; ") + QChar(27);
    if (values.empty())
        return shown;
    // The condition that is always true lets each feature simply append its AND.
    QString passing = "SELECT YAPKOD FROM ESNYAPMAS WHERE 1 = 1";
    // Two ticks in one feature and one in another give two subqueries: a variant needs either of
    // the first two values and also the third.
    for (const auto& [feature, ofFeature] : values)
        passing += Sql(
            " AND YAPKOD IN (SELECT YAPKOD FROM ESNYAPTRA WHERE OZKOD = %1 AND DEGERKOD IN %2)", feature, ofFeature);
    QStringList codes{QString()};  // no code at all is a list too
    for (const QStringList& row : FeatureRows(passing))
        codes += row[0];
    return shown + Sql("RYAPKOD IN %1", codes);
}

const bool variantWindowsOffered = [] {
    RegisterExport("GenelServis", "ShowYapilandirmaInfo", ShowVariantValues);
    RegisterExport("GenelServis", "EsnekYapilandirmaRehberiAc", PickVariantFeatures);
    return true;
}();
}
