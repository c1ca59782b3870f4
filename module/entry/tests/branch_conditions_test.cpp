#include "platform/base/check.h"
#include "platform/database/schema.h"
#include "platform/system/paths.h"
#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>

// Every branch has these: the same codes, and totals of its own.
static const char* const ofEachBranch[] = {"tblstokdp", "tblstokph", "tblstmuhdetay", "tblbnkhessabit", "tblbnkhestra",
    "tblkasa", "tblkasamas", "tbltevkifatkod", "tblkulemail", "tblefatuno"};

static const QStringList rightWithout{
    "banking/rules/vouchers/voucher_deletion.cpp tblbnkhestra",   // the condition names the branch,
    "conditions/group_conditions.cpp stokph",                     // the statement around it
    "invoice/form/lines/price.cpp stokph",                        // or its next line
    "mrp/rules/production/balance.cpp tblstokph",                 // of the places of production
    "invoice/document/totals/withholding_codes.cpp tevkifatkod",  // who asks has the code alone
    "invoice/lines/stock_lookup.cpp stmuhdetay",                  // all are read, the branch's is taken
    "invoice/lines/warehouse_reads.cpp tblstokdp",                // a number is one for the company
    "logistics/engine/transport/cash_payment.cpp tblkasa",        // a key that nobody may have
    "cards/money_cards.cpp tblbnkhessabit",                       // an account of the ledger that no branch uses
    "cards/money_cards.cpp tblkasamas",                           // the same
    "cards/stock_card.cpp tblstokph",                             // the card is one for all of them
};

static QRegularExpression Pattern(const QString& text)
{
    return QRegularExpression(text, QRegularExpression::CaseInsensitiveOption);
}

// The tables, and the views that show the rows of all branches; each with the key that finds one row.
static QHash<QString, QString> Names()
{
    QHash<QString, QString> names;
    for (const char* name : ofEachBranch) {
        const db::Table& table = *db::CatalogueOf(name);
        const QString key = table.identity.empty() ? "sube" : QString::fromStdString(table.identity);
        names[name] = key;
        if (table.shows == db::Table::All && !table.view.empty())
            names[QString::fromStdString(table.view)] = key;
    }
    return names;
}

// A statement in the sources begins as an argument, and ends with the next one or with the C++ statement.
static QStringList Statements(const QString& file)
{
    QFile source(file);
    CHECK(source.open(QIODevice::ReadOnly));
    const QString text = QString::fromUtf8(source.readAll());
    if (file.endsWith(".sql"))
        return QString(text).remove(Pattern("--[^\n]*")).split(Pattern("(?=\\b(?:select|update|delete)\\b)"));
    return QString(text)
        .remove(Pattern("(?<![:\"])//[^\n]*"))
        .split(Pattern(";\\s*\n|(?=[({,]\\s*\"\\s*(?:select|update|delete|with)\\b)"));
}

int main()
{
    const QHash<QString, QString> names = Names();
    const QRegularExpression reads = Pattern("\\b(?:from|join|update)\\s+(" + QStringList(names.keys()).join('|')
                                 + ")\\b(?!\\s+where\\s+1\\s*=\\s*2)"),
                             branch = Pattern("sube|branch");
    int seen = 0;
    for (const char* folder : {"../module/", "../suite/"}) {
        const QString root = SuiteFolder() + folder;
        for (QDirIterator files(root, {"*.cpp", "*.sql"}, QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();) {
            const QString file = files.next(), name = file.sliced(root.size());
            if (name.contains(Pattern("tests/|_test\\.cpp|schema/(?!views|routines)")))
                continue;
            for (const QString& statement : Statements(file))
                for (const QRegularExpressionMatch& found : reads.globalMatch(statement)) {
                    const QString table = found.captured(1).toLower();
                    seen++;
                    if (statement.contains(branch) || statement.contains(names[table], Qt::CaseInsensitive)
                        || rightWithout.contains(name + ' ' + table))
                        continue;
                    std::printf("%s reads %s of all branches\n", qPrintable(name), qPrintable(table));
                    failures++;
                }
        }
    }
    CHECK(seen > 50);
    return failures;
}
