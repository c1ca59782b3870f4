// Readers and writers around the datasets: two tables as one row, customers, procedures, plain queries, bulk rows.
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/base_query.h"
#include "module/data/writing/bulk_loader.h"
#include "module/data/cards/customer.h"
#include "module/data/writing/procedure_call.h"
#include "module/data/writing/voucher_keys.h"
#include "module/data/value_lists.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

// Exercises the readers and writers that work beside or on top of TXQuery, by doing something with
// the helper and then reading the tables back with a plain query. The tests stand alone and share
// nothing but the database and the session that main puts in force; several count on the demo
// customers 120001 and 120002. Values are checked in the database rather than in the helper that
// wrote them wherever a write could be lost or go to the wrong table.
static void TwoTables()
{
    TXQuery q;
    q.TableName = "CASABIT";
    q.SuppTableName = "CASABITEK";
    q.MasterFields.Add("CARI_KOD");
    // GECICI is a column of neither table and lives in memory. The second entry names a real
    // column, and is therefore not treated as an extra one.
    q.ExtraFields = "GECICI;CASABIT.CARI_ISIM";
    q.RightChecking = q.DeleteWarning = false;
    q.AfterInsertOpr = aiNone;
    q.AfterUpdateOpr = auNone;
    q.RecSQL("select * from casabit");
    CHECK(q.FindKey({"120002"}) && q.FieldByName("CASABITEK.CARI_KOD").AsString() == "120002"
        && q.FieldByName("CARI_ISIM").AsString().startsWith("Deneme"));
    CHECK(q.IsExtraField("GECICI") && !q.IsExtraField("CASABIT.CARI_ISIM"));
    q.FieldByName("CASABITEK.KULL1S").Set("ek");
    q.FieldByName("CASABIT.CARI_IL").Set("Bursa");
    q.FieldByName("GECICI").Set("yalnızca bellekte");
    // One Post has to split the row into an update for each table, and leave GECICI out of both.
    q.Post();
    q.Insert();
    q.FieldByName("CASABIT.CARI_KOD").Set("YENİ");
    // The key is typed for CASABIT alone. The join below finds the new row, so Post has given the
    // same key to the second table.
    q.FieldByName("CASABITEK.KULL1S").Set("yeni ek");
    q.Post();
    TXQuery check;
    CHECK(check.RecSQL("select 1 from casabit c join casabitek e on e.cari_kod=c.cari_kod where c.cari_kod='120002' "
                       "and cari_il='Bursa' and kull1s='ek'"));
    CHECK(check.RecSQL("select 1 from casabit c join casabitek e on e.cari_kod=c.cari_kod where c.cari_kod='YENİ' and "
                       "kull1s='yeni ek'"));
    q.Delete();
    CHECK(!check.RecSQL("select 1 from casabit where cari_kod='YENİ'")
        && !check.RecSQL("select 1 from casabitek where cari_kod='YENİ'"));
}

static void Customers()
{
    TXQuery q;
    TCariMas card;
    // The code of zeros counts as existing although it has no card.
    CHECK(CariKodVarMi("120001", q) && !CariKodVarMi("YOK", q) && CariKodVarMi("000000000000000", q));
    CHECK(!CariBilgiGetir("YOK", card, q));
    // Set beforehand, so that the check below proves that loading clears what an earlier customer
    // left in the card.
    card.Baglanti = true;
    q.Execute("update tblsubeler set vno='3333333333' where sube_kodu=0");
    q.Execute("update tblcasabit set vergi_numarasi='2222222222' where cari_kod='120002'");
    // The later mailbox is inserted first for both tax numbers, so that the order of rows cannot
    // give the right date by chance. The earliest dates are 2020-05-01 for the customer and
    // 2021-01-01 for the company; the later of these two, 2021-01-01, is the expected
    // EFaturaTarih.
    q.Execute("insert into tblefatcari (identifier,alias,tarih,profileid) values "
              "('2222222222','pk2','2023-05-01',1),('3333333333','pk2','2022-01-01',null),"
              "('2222222222','pk','2020-05-01',1),('3333333333','pk','2021-01-01',null)");
    q.Execute("insert into tblcaribarkod (cari_kod,barkod) values ('120002','BARKOD1')");
    CHECK(CariBilgiGetir("120002", card, q));
    CHECK(card.Kod == "120002" && card.M_KOD == "120-01-001" && card.VADE_GUNU == 30 && card.ISKONTO_ORANI == 5
        && card.Tip == 'A' && !card.Kilit && !card.Baglanti && !card.GekapCari);
    // not before the company itself; later mailboxes change nothing
    CHECK(
        card.EFaturaCari && card.EFatTicariMi && card.EFaturaTarih.date() == QDate(2021, 1, 1) && !card.EIrsaliyeCari);
    // A barcode is accepted in place of the code, and the card still carries the real code.
    CHECK(CariBilgiGetir("BARKOD1", card, q) && card.Kod == "120002");
    // This customer has no e-invoice mailbox: the flag is cleared, and the date is that of the
    // company.
    CHECK(CariBilgiGetir("120001", card, q) && !card.EFaturaCari && card.EFaturaTarih.date() == QDate(2021, 1, 1));
    // who has no card has nothing of the customer before him
    CHECK(CariBilgiGetir("000000000000000", card, q) && card.Isim == "MUHTELIF" && card.M_KOD.isEmpty()
        && card.VADE_GUNU == 0);
}

static void Procedures()
{
    TKSPCall call;
    const char* const movement[] = {"$120001", "$2026-02-03", "$", "$B'1", "$Açıklama $1", "$A", "#12.5", "#0", "#0",
        "#0", "$", "", "%", "#0", "#0", "#0", "#30", "$", "$1B1120001", "$", "#0", "$I"};
    // The values and the name are set again for a second call, because Run empties the parameters.
    const auto fill = [&] {
        for (int i = 0; i < int(std::size(movement)); i++)
            call.SetParams(i, movement[i]);
        call.ProcedureName = "KSP_CAHAR_DBOP";
    };
    fill();
    call.FXQuery.GetLastRecordId = true;
    call.FXQuery.SequenceName = "CAHAR_SEQ";
    call.Run();
    TXQuery q;
    CHECK(call.FXQuery.LastRecordId > 0
        && q.RecSQL("select * from cahar where inc_key_number=" + QString::number(call.FXQuery.LastRecordId)));
    // The $1 inside the description is data and must not be replaced by parameter 1.
    CHECK(q.FieldByName("BORC").AsFloat() == 12.5 && q.FieldByName("ACIKLAMA").AsString() == "Açıklama $1"
        && q.FieldByName("VADE_TARIHI").IsNull());
    CHECK(call.GetParams(0).isEmpty());
    call.FXQuery.GetLastRecordId = false;
    fill();
    // Number parameters go into the statement without quotes, so text that is not a number is
    // refused with an exception of its own kind.
    call.SetParams(6, "#1;drop table tblcahar");
    CHECK_RAISES(std::invalid_argument, call.Run());
    // Undoes the movement written above, found by its reference key and customer.
    CHECK(CaharDbOp(call, "1B1120001", "120001") && !q.RecSQL("select 1 from cahar where ent_ref_key='1B1120001'"));
    call.ProcedureName = "YOK";
    // An unknown procedure is an error from the database, while an empty name is refused as a
    // warning to the user.
    CHECK_RAISES(EKorDataBaseError, call.Run());
    call.ProcedureName.clear();
    CHECK_RAISES(EKorvanWarning, call.Run());
}

static void PlainQueries()
{
    TXQuery owner;
    // A temporary table is visible on its own connection only, so the queries below are built on
    // owner to share it.
    owner.Execute("create temp table belge (no int, icerik bytea, tarih timestamp(0))");
    TKorvanBaseDbQuery q(owner);
    // The names after -- stand in a comment and must not be taken for parameters.
    q.SQL.SetText("insert into belge values (:NO, null, :TARIH) -- :YOK ':NO'");
    // A list runs the statement once per value, three rows here, and the single TARIH is used for
    // each. Case does not matter in the name.
    q.Param("No", QList<QVariant>{1, 2, 3});
    q.Param("TARIH", QDateTime(QDate(2026, 2, 3), QTime(4, 5, 6)));
    q.ExecSQLTraced();
    // The length is given because the text begins with a zero byte, at which a C string would end.
    // The quote and backslash test the escaping.
    const QByteArray content("\0\xFF'\\ ikili", 10);
    WriteBlobField(owner, "belge", "icerik", "no=2", content);
    CHECK(ReadBlobField(owner, "belge", "icerik", "no=2") == content
        && ReadBlobField(owner, "belge", "icerik", "no=3").isEmpty());
    TKorvanBaseDbQuery read(owner);
    // The double colon is a cast and must not be read as the start of a parameter.
    read.SQL.SetText("select no,tarih::text from belge where no>=:EN and tarih::date=date '2026-02-03' order by no");
    read.Param("EN", 2);
    int sum = 0;
    // Appending digits checks order as well as content: 2, then 2 * 10 + 3 = 23.
    for (read.Open(); !read.Eof(); read.Next())
        sum = sum * 10 + read.FieldByName("NO").AsInteger();
    CHECK(sum == 23);
}

static void BulkRows()
{
    TKorSqlBulkInsertEngine engine("TBLSTHAR");
    // Values in a row follow the order of these names.
    engine.DestinationColumnMappings = "INCKEYNO;SUBE_KODU;FISNO;STHAR_GCMIK;STHAR_TARIH";
    // The keys in the rows are kept instead of being numbered anew.
    engine.KeepIdentity = true;
    // The tab and the backslash must survive the load as plain characters, and number and date are
    // in Turkish notation.
    engine.AddRow({"900001", "0", "TOPLU\t\\1", "1.234,5", "03.02.2026"});
    for (const char* value : {"900002", "0", "", "", ""})
        engine.AddRowField(value);
    engine.SaveRow();
    engine.BulkInsertFromFile();
    TXQuery q;
    // A load empties the engine, so it can be filled again.
    CHECK(engine.RowCount() == 0 && q.RecSQL("select * from sthar where inckeyno=900001")
        && q.FieldByName("FISNO").AsString() == "TOPLU\t\\1");
    CHECK(q.FieldByName("STHAR_GCMIK").AsFloat() == 1234.5
        && q.FieldByName("STHAR_TARIH").AsDateTime().date() == QDate(2026, 2, 3));
    // Empty values arrive as null, and the sequence goes on after the highest key loaded, 900002.
    CHECK(q.RecSQL("select 1 from sthar where inckeyno=900002 and fisno is null and sthar_gcmik is null")
        && GetNextIdentity("STHAR_SEQ") == 900003);
    engine.AddRow({"900004", "0", "X", "on", ""});
    CHECK_RAISES(EKorvanWarning, engine.BulkInsertFromFile());
    // The last value is a list in brackets between carriage returns, with a doubled quote inside
    // its first entry; 120002 in it exists.
    CHECK(CheckFilterValueExists("CASABIT", "CARI_KOD", "120001") && !CheckFilterValueExists("CASABIT", "CARI_KOD", "")
        && CheckFilterValueExists("CASABIT", "CARI_KOD", "\r('X''','120002')\r"));
}

static void OldVoucherKeys()
{
    RunAsProgram("create table old_keys as select '11é0001' entegrefkey");
    const auto key = [] { return std::string(*Database().run("select entegrefkey from old_keys")->text(0, 0)); };
    EnsureDekontRefKeyUpdate(false);
    CHECK(key() == "11$0001");
    // The old sign is put back by hand: if the second call did any work, the key would change to $
    // again.
    Database().run("update old_keys set entegrefkey = 'é'");
    EnsureDekontRefKeyUpdate(true);  // it is done: nobody is asked, nothing runs
    CHECK(key() == "é");
}

int main()
{
    const db::TestDatabase database;
    const auto company = std::make_shared<TG_VClass>();
    company->IsletmeKodu = 1;
    TBasisClass session({.KorvanUserName = "DENEME"}, company, {}, database.login());
    SessionScope inForce(&session);
    for (const auto test : {TwoTables, Customers, Procedures, PlainQueries, BulkRows, OldVoucherKeys}) {
        // Ends after its test, so that changes to the shared demo customers do not reach the next
        // one.
        const db::TestCase testCase(database);
        test();
    }
    return failures;
}
