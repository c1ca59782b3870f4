/*
 * Hands PgRewrite statements in the dialects of SQL Server and Oracle, among others, and compares
 * the result with the text meant for PostgreSQL. No server is needed, since only strings are
 * compared. The comparison is exact, blanks and line ends included, so a change of the rewriting
 * that merely moves a blank shows up too. After the table come very deep statements, of which only
 * the end of the work and the length of the result are checked.
 */
#include "platform/base/check.h"
#include "platform/database/sql_text.h"

// Each row stands alone, so their order doesn't matter. Where a word is taken out, the blanks
// around it may stay, as in "SELECT  STHAR_KDV". Limits are worked out: ROWNUM<2 becomes LIMIT 1,
// while ROWNUM <= 5 becomes LIMIT 5. Rows whose two sides are equal guard what must stay
// untouched, such as quoted strings and the bodies between dollar signs.
static const struct {
    const char *given, *expected;
} cases[] = {
    {"select stok_kodu from stsabit where stok_adi='begin TOP 5 -- #x'",
        "select stok_kodu from stsabit where stok_adi='begin TOP 5 -- #x'"},
    {"Begin;\rUpdate T Set A=1; Update U Set B=2;\rEnd;", "\rUpdate T Set A=1; Update U Set B=2;\r"},
    {"begin update t set a=case when b=1 then 2 end; end;", "update t set a=case when b=1 then 2 end; "},
    {"SELECT TOP 1 STHAR_KDV FROM SIPATRA ORDER BY SIRA", "SELECT  STHAR_KDV FROM SIPATRA ORDER BY SIRA\nLIMIT 1"},
    {"Select a,(SELECT TOP (1) b FROM t ORDER BY c) x from u",
        "Select a,(SELECT  b FROM t ORDER BY c\nLIMIT 1) x from u"},
    {"SELECT A FROM T WHERE B=1 AND ROWNUM<2 ORDER BY C -- last",
        "SELECT A FROM T WHERE B=1  ORDER BY C -- last\nLIMIT 1"},
    {"SELECT A FROM T WHERE ROWNUM <= 5 AND B=1", "SELECT A FROM T WHERE B=1\nLIMIT 5"},
    {"SELECT A FROM MPSMAS  WHERE ROWNUM = 1 ", "SELECT A FROM MPSMAS\nLIMIT 1   "},
    {"SET ROWCOUNT 250\nselect * from stsabit\nSET ROWCOUNT 0", "\nselect * from stsabit\nLIMIT 250\n"},
    {"SELECT * FROM STHAR WITH (NOLOCK) WHERE A=1", "SELECT * FROM STHAR  WHERE A=1"},
    {"Select Count(*) From T (UPDLOCK, ROWLOCK) WHERE A=1", "Select Count(*) From T  WHERE A=1"},
    {"DELETE FROM PERLOGIN WHERE TARIH < SYSDATE", "DELETE FROM PERLOGIN WHERE TARIH < LOCALTIMESTAMP"},
    {"select CAHAR_SEQ.CURRVAL from dual", "select currval('CAHAR_SEQ') from dual"},
    {"CREATE TABLE X(A NVARCHAR(5),B NUMBER(28,8),C VARCHAR(MAX))",
        "CREATE TABLE X(A VARCHAR(5),B NUMERIC(28,8),C TEXT)"},
    {"Replace(Convert(VarChar, F.TARIH, 103), '/','.')", "Replace(to_char( F.TARIH,'DD/MM/YYYY'), '/','.')"},
    {"SELECT CONVERT(varchar(240), COALESCE(A,B)) X", "SELECT CAST(( COALESCE(A,B)) AS varchar(240)) X"},
    {"select * from KORVAN..PRGOZELPRM,\"KORVAN\".public.KUR,korvan.doviz",
        "select * from KORVAN.PRGOZELPRM,KORVAN.KUR,korvan.doviz"},
    {"SELECT DBO.EFATDURUM(1,2)", "SELECT EFATDURUM(1,2)"},
    {"SELECT A INTO #GECICI FROM T; INSERT INTO #GECICI SELECT * FROM tempdb..#B",
        "SELECT A INTO TEMP GECICI FROM T; INSERT INTO GECICI SELECT * FROM B"},
    {"IF OBJECT_ID('tempdb..#T') is not null drop table #T", "DROP TABLE IF EXISTS T"},
    {"IF OBJECT_ID('tempdb..#T') is null create table #T (A int)", "CREATE TEMP TABLE IF NOT EXISTS T (A int)"},
    {"EXEC KSP_MRP 1,'a;b', NULL ", "CALL KSP_MRP(1,'a;b', NULL)"},
    {"EXEC dbo.KSP_X", "CALL KSP_X()"},
    {"WHERE DATEDIFF(DAY,TARIH,GETDATE())<8 AND DATEPART(year,T)=2024",
        "WHERE DATEDIFF('DAY',TARIH,GETDATE())<8 AND DATEPART('year',T)=2024"},
    {"do $$ begin perform 1; end $$", "do $$ begin perform 1; end $$"},
};

int main()
{
    for (const auto& [given, expected] : cases)
        if (const std::string found = PgRewrite(given); found != expected) {
            // Printed in full instead of by CHECK, so that the texts can be compared by eye. The
            // loop goes on, and one run shows all rows that differ.
            std::printf("given    %s\nexpected %s\nfound    %s\n\n", given, expected, found.c_str());
            failures++;
        }
    for (const char* part : {"convert(int, ", "exec a "}) {  // deep ones end, too
        std::string deep = "select ";
        for (int i = 0; i < 20'000; i++)
            deep += part;
        // First with the brackets left open, then with 20,000 closing ones. "convert(int, " has 13
        // characters, which makes 260,007 with "select ", so more than 130,003 must come back.
        // Half is enough, as rewriting may shorten the text, but a result that lost most of it
        // fails.
        CHECK(PgRewrite(deep + "1").size() > deep.size() / 2);
        CHECK(PgRewrite(deep + '1' + std::string(20'000, ')')).size() > deep.size() / 2);
    }
    return failures;
}
