/*
 * Goes through the SQL texts that the program has registered and tries the variants on the
 * database each is meant for. The SQL Server and Oracle variants are searched for words of other
 * dialects, and the whole statements among them are gathered in one buffer, which a Python script
 * gets on its standard input at the end. The PostgreSQL variant is prepared at once on the test
 * connection. A bad text is printed and counted in failures, which becomes the exit code, so the
 * run goes on past it.
 */
#include "module/data/writing/doc_number.h"
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/sql_text.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include <QProcess>
#include <QRegularExpression>

// Words of one database in the text for another.
static void CheckWords(const char* text, const char* refused)
{
    // Quoted literals are cut out before the search, so 'LIMIT' as a string value is no finding.
    static const QRegularExpression literals("'[^']*'");
    if (const auto found = QRegularExpression(refused, QRegularExpression::CaseInsensitiveOption)
                               .match(QString(text).remove(literals));
        found.hasMatch()) {
        std::printf("%s\n    does not know %s\n", text, qPrintable(found.captured()));
        failures++;
    }
}

static bool IsStatement(const char* text)
{
    // Fragments, such as a lone condition, cannot be parsed by themselves; they and null give
    // false.
    static const QRegularExpression first(
        "^\\s*(SELECT|INSERT|UPDATE|DELETE|MERGE|WITH)\\b", QRegularExpression::CaseInsensitiveOption);
    return text && first.match(text).hasMatch();
}

// Every text of the program: whole statements are parsed as their database would, and PostgreSQL prepares its own on
// the real tables.
int main()
{
    CHECK(GetNumberPrefix("AB12") == "AB");  // the module is loaded, and with it the texts
    CHECK(SqlText::All().size() >= 2);
    const db::TestDatabase database;
    const db::TestCase test(database);
    TKorvanBaseDbConnection& connection = *CurrentConnection();
    QByteArray parsed;
    for (const SqlText* text : SqlText::All()) {
        CHECK(text->mssql && text->oracle);
        CheckWords(text->mssql, "\\b(NVL|ROWNUM|DUAL|SYSDATE|LIMIT|RETURNING)\\b|::");
        CheckWords(text->oracle, "\\b(NOLOCK|LIMIT|GETDATE)\\b|\\bISNULL\\(|\\bSELECT\\s+TOP\\b|::");
        // A record is dialect, tab, text and a closing NUL, because the text itself may hold tabs
        // and line breaks.
        if (IsStatement(text->mssql))
            parsed += QByteArray("tsql\t") + text->mssql + '\0';
        if (IsStatement(text->oracle))
            parsed += QByteArray("oracle\t") + text->oracle + '\0';
        if (const char* own = text->For(dtPostgreSQL); IsStatement(own))
            try {
                // Preparing resolves tables and columns without running the statement. The name is
                // reused, so it has to be deallocated before the next text.
                connection.run("prepare k_text as " + PgRewrite(own));
                connection.run("deallocate k_text");
            } catch (const EKorDataBaseError& error) {
                std::printf("%s\n    %s\n", own, error.what());
                failures++;
            }
    }
    QProcess parser;
    parser.setProcessChannelMode(QProcess::ForwardedChannels);
    parser.start("/usr/bin/python3", {SuiteFolder() + "../module/entry/tests/sql_texts_test.py"});
    parser.write(parsed);
    // The script sees the end of its input only once this channel is closed.
    parser.closeWriteChannel();
    CHECK(parser.waitForFinished() && parser.exitCode() == 0);
    return failures;
}
