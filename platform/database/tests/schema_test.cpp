/*
 * Damages an up-to-date test database in several ways, calls db::BringUpToDate and compares the
 * result with what was there before. A text of the whole catalogue serves for the structure, and
 * queries for the rows. The upgrade runs because the "version" row in korvan.schema_files is
 * renamed or deleted first. The tests share one database, and each must leave it up to date, since
 * the next may take its state as the model. Reading table files and looking up names are checked
 * beside this.
 */
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"
#include <QFile>
#include <QTemporaryDir>

// Describes columns, indexes and triggers as sorted lines, so that two states can be compared as
// texts. The position of a column is left out, because one that is dropped and added again moves
// to the end. Of a view only the columns are seen: a changed condition inside it goes unnoticed
// here.
static std::string Everything(TKorvanBaseDbConnection& connection)
{
    // The default needs its coalesce: joined to a null, the whole line would become null.
    const auto lines = connection.run(
        "select n.nspname||' '||c.relname||' '||c.relkind::text||' '||a.attname||' "
        "'||format_type(a.atttypid,a.atttypmod)||a.attnotnull::text||a.attidentity::text||coalesce(pg_get_expr(d.adbin,"
        "d.adrelid),'') "
        "from pg_class c join pg_namespace n on n.oid=c.relnamespace join pg_attribute a on a.attrelid=c.oid and "
        "a.attnum>0 and not a.attisdropped "
        "left join pg_attrdef d on d.adrelid=c.oid and d.adnum=a.attnum where n.nspname in ('demo','korvan','public') "
        "and c.relkind in ('r','v') "
        "union all select indexdef from pg_indexes where schemaname in ('demo','korvan') "
        "union all select tgrelid::regclass::text||tgname from pg_trigger where not tgisinternal order by 1");
    std::string text;
    for (size_t i = 0; i < lines->rows(); i++)
        (text += lines->text(i, 0).value_or("NULL")) += '\n';
    return text;
}

// A database from before the last changes becomes like a new one, and keeps its rows.
static void Upgrade(const db::Login& login)
{
    const auto connection = db::Connect(login);
    connection->set("k.sube", "0");
    // Must be taken before the changes below, as it is the model for the upgraded state.
    const std::string fresh = Everything(*connection);
    connection->run("insert into sthar (stok_kodu,fisno,sthar_gcmik,sthar_gckod) values ('STK-001','F1',2.5,'C')");
    connection->run("delete from tblcasabit where cari_kod='120002'");
    // The changes stand for different kinds of age: missing views, a missing trigger, missing
    // columns, a missing table, and columns with a shorter or smaller type.
    for (const char* change :
        {"drop view sthar cascade", "drop view faturastsabit cascade", "drop trigger k_stock_insert on tblsthar",
            "alter table tblsthar drop column ekalan1 cascade, drop column sube_kodu cascade",
            "drop table tblstokfiat cascade", "drop view stsabit cascade",
            "drop view sevksiparis, sevktraekr, yuklemeview, teklifkalemleri cascade",
            "alter table tblstsabit alter stok_adi type varchar(40), alter muh_detaykodu type smallint"})
        connection->run(change);
    // The names of the indexes are looked up, so that this goes on working when tblcahar gets
    // another one. The primary key stays.
    connection->run("do $$ declare name text; begin for name in select indexrelid::regclass from pg_index where "
                    "indrelid='tblcahar'::regclass and not indisprimary "
                    "loop execute 'drop index '||name; end loop; end $$");
    // With its own version on record the program would find nothing to do. Any other name after
    // "version " makes the database look old.
    connection->run("update korvan.schema_files set file='version of last month' where file like 'version %'");
    db::BringUpToDate(login);
    const std::string upgraded = Everything(*connection);
    CHECK(upgraded == fresh);
    // sube_kodu was dropped with its values, so the 0 found here was filled in by the upgrade; the
    // quantity is the one written before it.
    CHECK(connection->run("select 1 from sthar where fisno='F1' and sthar_gcmik=2.5 and sube_kodu=0")->rows() == 1);
    // what users deleted does not come back
    CHECK(connection->run("select 1 from tblcasabit where cari_kod='120002'")->rows() == 0);
    // A second run on a database that is now up to date must pass without an exception.
    db::BringUpToDate(login);
}

// Shift plans learn the place and the shifts that their card shows.
static void OlderShiftPlans(const db::Login& login)
{
    const auto connection = db::Connect(login);
    // Both columns go with their values, so what is read below can only come from the upgrade.
    connection->run("alter table tbluretvardiyaplani drop yer cascade, drop vardiyalar cascade");
    connection->run("update korvan.schema_files set file='version of last month' where file like 'version %'");
    db::BringUpToDate(login);
    // The three shifts named in the list must agree with the three rows counted in the table of
    // shifts.
    const auto plan = connection->run(
        "select yer||' '||vardiyalar||' '||(select count(*) from tbluretvardiyaplanivardiya"
        " where vardiyaplani_id=p.inckeyno) from tbluretvardiyaplani p"
        " where ilgitipi='M' and haftaningunu=1");
    CHECK(plan->rows() == 1 && plan->text(0, 0) == "M-FIRIN GUNDUZ;AKSAM;GECE 3");
}

// What stood under an older name is found under the new one, and a later upgrade leaves it as the users made it.
static void RenamedColumns(const db::Login& login)
{
    const auto connection = db::Connect(login);
    // Makes the database look old, upgrades it and returns what branch 7 has in one line.
    // concat_ws leaves out a null part, so a value that was not carried over shortens the line and
    // the comparison fails.
    const auto upgrade = [&] {
        connection->run("update korvan.schema_files set file='version of last month' where file like 'version %'");
        db::BringUpToDate(login);
        const auto found = connection->run(
            "select concat_ws(' ', (select string_agg(sozkod||taksitbas||'-'||taksitbit, ' ' order by t.inckeyno)"
            " from tblkrtsozmas m join tblkrtsoztra t on t.krtsozmasinckeyno=m.inckeyno where m.sube_kodu=7),"
            " (select krtkodu from tblkrtmas where sube_kodu=7), (select yedek6 from tblbnkparamsube where "
            "sube_kodu=7))");
        return std::string(*found->text(0, 0));
    };
    // Puts back the older form: one column for the code, one number of instalments in place of a
    // range, and two tables whose rows are now looked for elsewhere. The trigger goes first,
    // before the columns of its table are changed.
    for (const char* change : {"drop trigger k_contract_terms on tblkrtsoztra",
             "alter table tblkrtsozmas add sozkodu varchar(15), drop sozkod cascade",
             "alter table tblkrtsoztra add taksitsay integer, drop taksitbas cascade, drop taksitbit cascade",
             "insert into tblkrtsozmas (inckeyno,sube_kodu,sozkodu) values (70,7,'ESKI')",
             "insert into tblkrtsoztra (krtsozmasinckeyno,taksitsay) values (70,1), (70,6)",
             "insert into tblkrtmasfirma (sube_kodu,krtkodu) values (7,'KART')",
             "create table tblbankaparam as select 7 sube_kodu, 'H' yedek1, 1 yedek6, 'E' krtmsrfent, 'E' "
             "krtmsrftopluent"})
        connection->run(change);
    // The single number becomes a range: 1 turns into 0-1 and 6 into 6-6. Both lines show the code
    // ESKI of their contract.
    CHECK(upgrade() == "ESKI0-1 ESKI6-6 KART 1");
    // These are changes a user could make after the first upgrade. If the second one copied the
    // old values again, ESKI and 6-6 would return.
    connection->run("update tblkrtsozmas set sozkod='YENI' where inckeyno=70");
    connection->run("update tblkrtsoztra set taksitbit=9 where taksitbas=6");
    CHECK(upgrade() == "YENI0-1 YENI6-9 KART 1");
}

// New rows for every company leave alone what is there, whoever wrote it.
static void RowsOfEveryCompany(const db::Login& login)
{
    const auto connection = db::Connect(login);
    connection->set("k.sube", "0");
    // Takes the contents of the listed tables as one text. Each table is sorted by its whole row,
    // because an updated row may come back from PostgreSQL in another place.
    const auto rows = [&] {
        const auto all = connection->run(
            "select string_agg(query_to_xml(format('select * from %s t order by t::text', name), true, true, "
            "'')::text, '')"
            " from unnest(array['tblparam', 'tblsfatuprm', 'tblafatuprm', 'tblteklifprm', 'tblstokparam', 'tblmuplan',"
            " 'tblefatozelkod', 'tblstokdp', 'tblkasamas', 'tblsubeler', 'dwgorsel', 'formgorsel', 'tbldizaynsabit', "
            "'kur',"
            " 'korvan.program', 'tblkullanprogp']) name");
        return std::string(*all->text(0, 0));
    };
    // Two values that differ from those delivered; they are part of the state that must come back
    // unchanged.
    connection->run("update tblmuplan set hs_adi='Bizim kasa' where hesap_kodu='100-01-001'");
    connection->run("update tblparam set kdv_oran_1=18");
    const std::string before = rows();
    connection->run("delete from tblmuplan where hesap_kodu='782'");  // as if it were new
    // Without this number on the connection the delete in the next line would be refused, as
    // NewerProgram shows.
    connection->set("k.schema", std::to_string(db::SchemaNumber()));
    // The "company/" rows must go too, so that the files with the rows of a company count as not
    // yet run.
    connection->run("delete from korvan.schema_files where file like 'company/%' or file like 'version %'");
    db::BringUpToDate(login);
    // One comparison covers three things: account 782 is back, the changed values are kept, and no
    // row was added twice.
    CHECK(rows() == before);
}

// A newer program has been here: this one would not see its locks, and make its views older.
static void NewerProgram(const db::Login& login)
{
    const auto connection = db::Connect(login);
    const std::string before = Everything(*connection);
    // True only for a database error with the sentence about a newer version. Success and other
    // database errors give false, so a failure for another reason does not pass as a refusal.
    const auto refused = [](const std::function<void()>& work) {
        try {
            work();
            return false;
        } catch (const EKorDataBaseError& error) {
            return std::string_view(error.what()).find("daha yeni bir sürüm") != std::string_view::npos;
        }
    };
    connection->run("update korvan.schema_files set file='version of next year' where file like 'version %'");
    // The row belongs to 'other', not to the company that logs in: one newer generation anywhere
    // in the database is enough to refuse.
    connection->run("insert into korvan.schema_files values ('other','generation 1000')");
    CHECK(refused([&] { db::BringUpToDate(login); }));
    // How programs began that did not know the number.
    CHECK(
        refused([&] { connection->run("delete from korvan.schema_files where file like 'version %' and file<>'x'"); }));
    // The refusal must come before the first change to the structure.
    CHECK(Everything(*connection) == before);
    // With the higher number this connection may delete the row. After that the upgrade runs
    // again, although the version on record is still the one of next year.
    connection->set("k.schema", "1000");
    connection->run("delete from korvan.schema_files where file='generation 1000'");
    db::BringUpToDate(login);
}

// A common column gets longer, under the views of a company that is behind: they stay as they are.
static void CommonColumnUnderViews(const db::Login& login)
{
    const auto connection = db::Connect(login);
    connection->set("k.sube", "0");
    const std::string fresh = Everything(*connection);
    // PostgreSQL does not change the type of a column that a view uses, so these views have to go
    // before the column can be made shorter.
    connection->run("drop view ilcesabitotr, sehirsabitotr cascade");
    connection->run("alter table korvan.sehirsabit alter sehiradi type varchar(20)");
    // A view upon a view: to lengthen the column, the upgrade must take both away and put them
    // back in the right order. This schema is no company that the login works in, so nothing else
    // would make them again.
    connection->run("create schema behind");
    connection->run("create view behind.cities as select * from korvan.sehirsabit");
    connection->run(
        "create view behind.names as select sehiradi as name from behind.cities where sehirkodu is not null");
    const auto names = [&] { return connection->run("select name from behind.names")->rows(); };
    const size_t before = names();
    connection->run("update korvan.schema_files set file='version of last month' where file like 'version %'");
    db::BringUpToDate(login);
    // The count before must not be zero, or an empty view would prove nothing.
    CHECK(before && names() == before);
    connection->run("drop schema behind cascade");
    CHECK(Everything(*connection) == fresh);
}

// Needs no database: it looks up the program's own catalogue and reads small table files written
// on the spot.
static void TableFiles()
{
    // The name of the view and that of the table lead to the same entry, in capitals or not; the
    // pointers are compared to show it.
    const db::Table* lines = db::CatalogueOf("StHar");
    CHECK(lines && lines == db::CatalogueOf("TBLSTHAR") && lines->identity == "inckeyno"
        && lines->sequence == "sthar_seq");
    // An unknown column gives a null pointer, not an exception.
    CHECK(lines && lines->column("Stok_Kodu")->size == 35 && lines->column("INCKEYNO")->autoInc
        && lines->column("inckeyno")->inKey && !lines->column("none"));
    CHECK(!db::CatalogueOf("none") && db::CatalogueOf("FATUIRS")->column("FATIRS_NO")->inKey);

    const QTemporaryDir folder;
    // Each call writes T.tbl anew. It is closed before it is read, so that nothing is left in the
    // buffer.
    const auto read = [&](const char* text) {
        QFile file(folder.filePath("T.tbl"));
        if (file.open(QIODevice::WriteOnly))
            file.write(text);
        file.close();
        return db::ReadTable(file.fileName());
    };
    // A and audit stand here twice and are accepted, as the second A has the same type and size.
    // Names come out in small letters.
    const db::Table table = read("table TBLT # note\nview T branch\nkey ID identity T_SEQ\nID int32\nA text(5)\nA "
                                 "text(5)   # wanted twice\naudit\naudit\nSUBE_KODU int16");
    CHECK(table.columns.size() == 7 && table.key.size() == 1 && table.columns.back().name == "sube_kodu");
    // Refused are a column given twice with different sizes, a text of length 1, an unknown type,
    // and a key that names no column.
    for (const char* wrong :
        {"table T\nA text(5)\nA text(6)", "table T\nA text(1)", "table T\nA words", "table T\nkey B\nA int32"})
        CHECK_RAISES(std::runtime_error, read(wrong));
}

// A letter that is the outcome of a "case" or of a routine is a text. A column of letters that is compared with one is
// read as a text, too, and no index serves: each line of a report would read the whole table.
static void ViewsComeByTheIndexes(const db::Login& login)
{
    // PostgreSQL writes the cast into the definition it keeps, so a comparison like "(m.x)::text =
    // " can be found by pattern. Only the name of the indexed column is matched, not its table.
    // Each hit is printed with the cast that avoids it and counts as a failure.
    const auto views = db::Connect(login)->run(
        "select distinct viewname||': '||attname from pg_index join pg_attribute on attrelid=indrelid and "
        "attnum=any(indkey)"
        " join pg_views on definition ~ ('\\w\\.'||attname||'\\)::text =\\s') where atttypid='bpchar'::regtype");
    for (size_t i = 0; i < views->rows(); i++)
        std::printf("%s = (...)::bpchar\n", std::string(*views->text(i, 0)).c_str()), failures++;
}

// The views are examined first, while the database is as it was created. The test case comes last,
// because it provides the current connection for the lookups below it.
int main()
{
    TableFiles();
    const db::TestDatabase database;
    ViewsComeByTheIndexes(database.login());
    Upgrade(database.login());
    RenamedColumns(database.login());
    OlderShiftPlans(database.login());
    RowsOfEveryCompany(database.login());
    NewerProgram(database.login());
    CommonColumnUnderViews(database.login());
    const db::TestCase test(database);
    TKorvanBaseDbConnection& connection = *CurrentConnection();
    // Tables and views are both found, whatever the case of the name.
    CHECK(db::TableExists(connection, "TBLSTHAR") && db::TableExists(connection, "sthar")
        && db::TableExists(connection, "KUR") && !db::TableExists(connection, "TBLYOK"));
    CHECK(db::ColumnExists(connection, "STHAR", "Fisno") && !db::ColumnExists(connection, "STHAR", "YOK"));
    return failures;
}
