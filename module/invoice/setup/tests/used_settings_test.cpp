// Each setting of a parameter screen is read by somebody, and nobody reads a column that its table lacks.
#include "module/invoice/setup/parameter_rows.h"
#include "platform/base/check.h"
#include "platform/database/schema.h"
#include "platform/system/paths.h"
#include "suite/companies/parameters.h"
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>

using TSources = std::map<QString, QString>;  // by their names within the checkout

// Every check here reads from this one map, which is filled on the first call and kept for the
// whole run. The keys are paths relative to the checkout, and lookups such as
// at("module/invoice/params/params.cpp") throw when a source is moved or renamed.
static const TSources& Sources()
{
    static const TSources sources = [] {
        TSources found;
        // The two strings are joined without a separator, so SuiteFolder() has to end with one.
        const QDir checkout(SuiteFolder() + "..");
        for (const char* house : {"module", "suite"})
            for (QDirIterator file(
                     checkout.filePath(house), {"*.h", "*.cpp", "*.sql"}, QDir::Files, QDirIterator::Subdirectories);
                 file.hasNext();) {
                const QString name = file.next();
                QFile source(name);
                // Tests are left out because a column that only a test mentions would otherwise
                // count as read.
                if (!name.contains("/tests/") && !name.endsWith("_test.cpp") && source.open(QIODevice::ReadOnly))
                    found[checkout.relativeFilePath(name)] = QString::fromUtf8(source.readAll());
            }
        return found;
    }();
    return sources;
}

// ---- Settings

// Nothing says what these are to do, or they belong to what the program no longer has.
static const QMap<QString, const char*> kWithoutUse{
    {"ADET_ISKONTOSU", "an amount a second unit: companies of years before 2005 had it"},
    {"IRS_ODEME_GUN_TAKIBI", "bulk invoices keep the payment days of their waybills in any case"},
    {"TOPLU_DEPO", "a waybill of an order keeps the warehouses of its lines; SATIS_DEPO_KODU gives all of them one"},
    {"TEV_RISKEDAHILETME", "the totals that count for the risk are what customers owe, without the VAT they withhold"},
    {"MIKONDHANE", "its screen writes the setting NDS/MIKTAR beside it, by which numbers go"},
    {"ESLDEKGOSTERME", "vouchers do not offer the e-invoices that they may book"},
};

// How the parameters of documents name a column: {"GEKAP", &PARAM::GEKAPUYGULAMASI}, prm.Refkod = row.Text("REFKOD"),
// or SAME(vade_gun).
static QMultiMap<QString, QString> MembersOfColumns()
{
    // The order of the patterns matters to the loop below, since the column is the first capture
    // in the first two and the second in the third. There, [^;]*? keeps the match inside one
    // statement and takes the first quoted word after the equals sign.
    static const QRegularExpression forms[] = {QRegularExpression(R"re(\{"(\w+)", &PARAM::(\w+)\})re"),
        QRegularExpression(R"re(SAME\((\w+)\))re"), QRegularExpression(R"re(prm\.(\w+) = [^;]*?"(\w+)")re")};
    QMultiMap<QString, QString> members;
    const QString& reader = Sources().at("module/invoice/params/params.cpp");
    for (int form = 0; form < 3; form++)
        for (const auto& match : forms[form].globalMatch(reader)) {
            // Keys are stored in capitals because IsRead looks them up that way, while the member
            // keeps its own spelling. So prm.Refkod = row.Text("REFKOD") gives REFKOD with the
            // member Refkod, and SAME(vade_gun) gives VADE_GUN with vade_gun.
            const QString first = match.captured(1), second = match.captured(2);
            form == 0       ? members.insert(first.toUpper(), second)
                : form == 1 ? members.insert(first.toUpper(), first)
                            : members.insert(second.toUpper(), first);
        }
    // ACIKLAR1 to ACIKLAR16 share one member, so a single use of Ek_Aciklamalar counts as reading
    // all sixteen. The eight columns of OZEL_KOD1_SECIM below work the same way.
    for (int n = 1; n <= 16; n++)
        members.insert("ACIKLAR" + QString::number(n), "Ek_Aciklamalar");
    for (const char* place : {"11", "12", "21", "22", "31", "32", "41", "42"})
        members.insert(QString("OZEL_KOD1_SECIM") + place, "OZEL_KOD1_SECIM");
    return members;
}

// The folders that declare, load or edit settings name every column themselves. If they counted as
// readers, no setting could ever be found unused.
static bool IsReader(const QString& file)
{
    return !file.startsWith("module/invoice/params/") && !file.startsWith("module/invoice/setup/")
        && !file.startsWith("module/edoc/screens/setup/") && !file.startsWith("suite/companies/");
}

// A column counts as read if a reader uses one of the members it is loaded into, or writes its
// name after a quote, dot, underscore or space. The member must match in case, the column name
// need not.
static bool IsRead(const QString& column)
{
    static const QMultiMap<QString, QString> members = MembersOfColumns();
    const QStringList names = members.values(column.toUpper());
    // With no names the group would be empty and the pattern would match nearly any member access,
    // hence the isEmpty test below. A column that ends in an underscore gets no word boundary,
    // because its number may follow directly, as in X_3 for X_.
    const QRegularExpression member("(\\.|->|PARAM::)(" + names.join('|') + ")\\b"),
        quoted("[\"'._ ]" + column + (column.endsWith('_') ? "" : "\\b"), QRegularExpression::CaseInsensitiveOption);
    return std::ranges::any_of(Sources(), [&](const auto& source) {
        return IsReader(source.first)
            && ((!names.isEmpty() && source.second.contains(member)) || source.second.contains(quoted));
    });
}

static void Settings()
{
    // Names are gathered from the sales and purchase rows, the fields of the two e-document
    // screens and the company parameters. The set drops those that occur in several places.
    QSet<QString> shown;
    for (const auto& rows : {SalesParameters(), PurchaseParameters()})
        for (const TParamRow& row : rows)
            if (row.kind != TParamKind::Note && (row.column || row.setting))
                shown += QString(row.column ? row.column : row.setting).toUpper();
    // Only a field written directly after .source = dsEfatPrm is taken, so controls bound to
    // another source stay out.
    static const QRegularExpression field(R"re(\.source = dsEfatPrm,\s*\.field = "(\w+)")re");
    for (const char* screen : {"invoice_parameters.h", "archive_parameters.h"})
        for (const auto& match : field.globalMatch(Sources().at(QString("module/edoc/screens/setup/") + screen)))
            shown += match.captured(1);
    // The lookbehind leaves the underscore in place: X_18 becomes X_, while ACIKLAR12 keeps its
    // number.
    static const QRegularExpression place("(?<=_)[0-9]+$");  // of a rate, which the sources append
    for (const TParameterGroup& group : Parameters())
        for (const TParameter& parameter : group.parameters)
            shown += QString(parameter.column).remove(place);
    // Without a lower bound, a pattern that no longer matches would leave little to test and the
    // loop would pass.
    CHECK(shown.size() > 300);
    // Equality catches both errors: a column that is read although listed as without use, and one
    // that is neither read nor listed. An entry in kWithoutUse must therefore go as soon as a
    // reader appears.
    for (const QString& column : std::as_const(shown))
        if (IsRead(column) == kWithoutUse.contains(column)) {
            std::printf("%s: %s\n", qPrintable(column),
                kWithoutUse.contains(column) ? "is read by now" : "is stored, and nobody reads it");
            failures++;
        }
}

// ---- Columns

static QString TableOf(const QString& kind)  // as the cache of parameter rows reads it
{
    // The table is the first one named after the case label of the kind, and a call of offers(
    // stands for tblteklifprm. An unknown kind gives an empty name.
    const QString& cache = Sources().at("module/core/settings/param_rows.cpp");
    const qsizetype at = cache.indexOf("case PRM_" + kind + ':');
    static const QRegularExpression from(R"re(from (tbl\w+)|offers\()re");
    const auto match = from.match(cache, at);
    return at < 0 ? QString() : match.hasCaptured(1) ? match.captured(1) : QString("tblteklifprm");
}

static void Columns()
{
    // The first string has two groups, kind and table, of which one is filled, and the second has
    // one, the column. Excluding ; { } and + keeps a match within one call and skips names put
    // together at run time.
    const QString get = R"re(GetCachedParamQuery(?:BySQL)?\((?:PRM_(\w+)|"(\w+)")[^;{}+]*?\))re",
                  read = R"re((?:Flag|Text|IsOn|Integer|Float|Date|IsNull)\("(\w+)")re";
    const QRegularExpression atOnce(get + R"re(\s*->\s*)re" + read), kept(R"re(\b(\w+)\s*[=(]\s*)re" + get);
    int found = 0;
    const auto check = [&](const QString& file, const auto& source, const QString& column) {
        const QString table = source.captured(1).isEmpty() ? source.captured(2) : TableOf(source.captured(1));
        // A name is tried as written first and then with tbl before it, so calls may use either
        // form.
        const db::Table* known = db::CatalogueOf(table.toStdString());
        if (!known)
            known = db::CatalogueOf("tbl" + table.toStdString());
        found++;
        const bool ofTwo = table == "tblafatuprm" && column.startsWith("ALIS_KODU");  // read with those of TBLPARAM
        if (!known || (!known->column(column.toLower().toStdString()) && !ofTwo))
            std::printf("%s reads %s of %s\n", qPrintable(file), qPrintable(column), qPrintable(table)), failures++;
    };
    for (const auto& [file, text] : Sources()) {
        for (const auto& match : atOnce.globalMatch(text))
            check(file, match, match.captured(3));
        for (const auto& match : kept.globalMatch(text)) {
            // The comma or bracket after the quoted name leaves out columns that are completed by
            // appending something.
            const QRegularExpression use(R"re(\b)re" + match.captured(1) + R"re((?:->|\.))re" + read + R"re([,)])re");
            // up to the end of the function, which a brace at the start of a line is
            struct Source {
                // Capture 1 of kept is the variable, so kind and table sit one place later than in
                // atOnce. This type offers them under the numbers that check asks for.
                QString kind, table;
                QString captured(int n) const { return n == 1 ? kind : table; }
            } source{match.captured(2), match.captured(3)};
            const qsizetype from = match.capturedEnd(), end = text.indexOf("\n}", from);
            for (const auto& each : use.globalMatch(text.mid(from, end - from)))
                check(file, source, each.captured(1));
        }
    }
    // As with the settings, too few matches mean that the patterns have lost touch with the
    // sources.
    CHECK(found > 200);
}

// The number of findings is the exit code, so zero means success.
int main()
{
    Settings();
    Columns();
    return failures;
}
