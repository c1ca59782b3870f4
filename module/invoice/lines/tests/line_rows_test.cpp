// Lines on the demo company: the statement that reads them, stock cards into lines, rows written and read back.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/row_columns.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Checks line reading and writing against a test database, with main logged in as the demo user.
// The tests reach the server through the session that main's scope puts in force, each inside a
// TestCase of its own. They cover the select statements alone, then the stock cards, ledger
// accounts and inspection records found for a line, and a line written to three tables and read
// back by one such statement. Parameter rows and ledger accounts stay in memory once read, so a
// test that changes parameters must drop the old copies before it asks again.
static void EveryKindHasItsStatement()
{
    TXQuery q;
    for (int kind = afSFat; kind <= afAKProforma; kind++)
        for (int options = 0; options < 32; options++) {
            // The five low bits of options switch one part of the request each, so 0 to 31 covers
            // every combination. The quote in the number breaks any statement that does not escape
            // it.
            TKalemSorgusu wanted{.AltFat = TAltFat(kind),
                .No = "F'1",
                .CariKod = "120001",
                .Yedek = options & 1 ? 'M' : QChar(),
                .Sube = "0",
                .Tam = bool(options & 2),
                .KalemDetay = bool(options & 4),
                .SahaEk = bool(options & 8),
                .Yalin = bool(options & 16)};
            QString sql;
            BuildKalemSelect(wanted, sql);
            try {
                // No such document exists, so the query must run and find no row. Sorting by SIRA
                // also demands that every form of the statement offers that column.
                CHECK(!q.RecSQL(sql + " Order By SIRA"));
                // The column check is for full statements that are not lean. Options 6 must bring
                // KD_INCKEYNO along with the stock card, options 2 must bring the card without it,
                // and options 22 only has to run.
                if (options & 2 && !(options & 16))
                    CHECK(q.FindField("STOK_ADI") && q.FindField("ST_STOK_KODU")
                        && bool(q.FindField("KD_INCKEYNO")) == bool(options & 4));
            } catch (const std::exception& error) {
                // Stops at the first statement the server refuses, so that one SQL text is printed
                // and not a long run of similar ones.
                std::printf("kind %d, options %d: %s\n%s\n", kind, options, error.what(), qPrintable(sql));
                failures++;
                return;
            }
        }
}

static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static void StockIntoLine()
{
    // With fiat_birimi 2 the card's prices belong to the second unit, and 1/12 is its ratio to the
    // first. A line in the first unit therefore gets 110 / 12, about 9.17, from list 2.
    Run("update tblstsabit set alis_fiat1=70, satis_fiat2=110, alis_kdv_kodu=10, pay_1=1, payda_1=12, fiat_birimi=2, "
        "olcu_br2='KL', cikis_seri='E' where stok_kodu='STK-001'");
    Run("update tblstsabit set satiskilit='E' where stok_kodu='STK-002'");
    Run("update tblstsabit set kilit='E' where stok_kodu='STK-003'");
    // STK-005 has one locked agreement with this customer. STK-004 has a locked one from 2020 and
    // an open one from 2021, which shows that the later start date decides.
    Run("insert into tblcaristok (stok_kodu,cari_kod,bastar,kilit) values "
        "('STK-005','120001','2020-01-01','E'),('STK-004','120001','2020-01-01','E'),('STK-004','120001','2021-01-01','"
        "H')");
    // One row is a request and what the line must hold afterwards. List 9, which has no price,
    // falls back to the first list's 100 / 12, and without the check the price stays 0 while VAT
    // is still filled in. A sales return takes price and VAT from the purchase side but keeps the
    // serial tracking of a sale. A refusal need not leave the line empty: STK-002 is turned down
    // with its 250 and 20 already in place, whereas STK-003 leaves zeros.
    struct Case {
        TAltFat kind;
        TFatTip type;
        int list;
        bool check, isNew;
        const char* stock;
        bool found;
        double price, vat;
        char serial;
    } cases[] = {// the card's price is that of a box of twelve
        {afSFat, ftAcik, 1, true, true, "STK-001", true, 100. / 12, 20, 'E'},
        {afSFat, ftAcik, 2, true, true, "STK-001", true, 110. / 12, 20, 'E'},
        {afSFat, ftAcik, 9, true, true, "STK-001", true, 100. / 12, 20, 'E'},
        {afSFat, ftAcik, 1, false, true, "STK-001", true, 0, 20, 'E'},
        {afAFat, ftAcik, 1, true, true, "STK-001", true, 70. / 12, 10, 'H'},
        {afSFat, ftIade, 1, true, true, "STK-001", true, 70. / 12, 10, 'E'},  // goods go back as they came
        {afSFat, ftAcik, 1, true, true, "STK-002", false, 250, 20, 'H'},
        {afSFat, ftAcik, 1, true, false, "STK-002", true, 250, 20,
            'H'},  // a saved document opens with its locked stocks
        {afAFat, ftAcik, 1, true, true, "STK-002", true, 0, 20, 'H'},
        {afSFat, ftAcik, 1, true, false, "STK-003", false, 0, 0, 0},
        {afSFat, ftAcik, 1, false, false, "STK-003", true, 0, 10, 'H'},
        {afSFat, ftAcik, 1, true, true, "STK-004", true, 250, 0, 'H'},  // the newer agreement freed it
        {afSFat, ftAcik, 1, true, true, "STK-005", false, 10, 1, 'H'},
        {afSFat, ftAcik, 1, true, true, "YOK'", false, 0, 0, 0}};
    for (const Case& c : cases) {
        THataForm errors;
        TGnlFat document(&errors, GetFatParam(c.kind), c.kind, false, nullptr);
        // The agreements above are with this customer; under another code they would not apply to
        // STK-004 and STK-005.
        document.Ust.Cari.Kod = "120001";
        document.Ust.Tipi = c.type;
        // Together these fields make the document pass for one already stored. That lets the sales
        // lock of STK-002 through, but not the general lock of STK-003, which gives way only when
        // the check is off.
        if (!c.isNew) {
            document.FSurum = std::make_shared<int>(1);
            document.EskiUst = document.Ust;
            document.EskiUst.FatIrs_No = "S1";
            document.EskiUst.Update_Kodu = QChar();
        }
        TGnlKalem line;
        const bool found = document.KalemBulVeGetir(c.stock, uint8_t(c.list), c.check, line, nullptr);
        // The price is compared with a tolerance because a twelfth has no exact binary form. A
        // serial of 0 in the table stands for a null QChar, the state of a line that was never
        // filled.
        if (found != c.found || std::abs(line.STra_BF - c.price) > 1e-12 || line.STra_KDV != c.vat
            || line.SeriTakibi != (c.serial ? QChar(c.serial) : QChar())) {
            std::printf("kind %d, type %d, list %d, %s: found %d, price %.17g, VAT %g, serial %c\n", c.kind, c.type,
                c.list, c.stock, found, line.STra_BF, line.STra_KDV, line.SeriTakibi.toLatin1());
            failures++;
        }
        // A refusal must explain itself: either the line is marked as having no stock card, as for
        // YOK', or the error list holds a message.
        CHECK(found || line.StokKartiYok || !errors.HatalariGetir(true, THataTip::htBilgi).isEmpty());
    }
}

static void LedgerAccountsOfStocks()
{
    // Code 2 exists in branches 0 and 5 with different accounts, code 9 only in branch 5. Code 7
    // has nothing but a purchase account, and code 8 has a distinct letter in each of its four, so
    // that a mix-up shows.
    Run("insert into tblstmuhdetay (sube_kodu,muh_detaykod,satis_hesabi,satis_diger_3) values "
        "(0,2,'600-01-002','600-03'),(5,2,'600-05-002',null),(5,9,'600-05-009',null);"
        "insert into tblstmuhdetay (sube_kodu,muh_detaykod,alis_hesabi) values (0,7,'770-01-010');"
        "insert into tblstmuhdetay (sube_kodu,muh_detaykod,alis_hesabi,alistan_iade,satis_hesabi,satistan_iade) values"
        " (0,8,'A','AI','S','SI')");
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    TXQuery q;
    q.SQL.SetText("select * from tblstmuhdetay where sube_kodu in (0,5)");
    TSDetay accounts;
    // Each call overwrites the same accounts record, so the fields have to be looked at before the
    // next read in the same condition.
    const auto read = [&](int code, int branch, int type = 0) {
        return document.FGnlKalemler.StokDetayOku(q, accounts, code, branch, type);
    };
    // This read comes before the recorder below because it is the one that may go to the server.
    // The later ones must find both branches in memory.
    CHECK(read(1, 0) && accounts.Satis_Kodu == "600-01-001" && accounts.Alis_Iade == "153-01-001");
    const db::ServerCalls heard;  // read once a document
    // Branch -1 gives the accounts of branch 0 here, and naming branch 5 switches to its own row
    // of the same code.
    CHECK(read(2, -1) && accounts.Satis_Kodu == "600-01-002" && accounts.Sat_Hes_Kod[3] == "600-03" && read(2, 5)
        && accounts.Satis_Kodu == "600-05-002");
    CHECK(read(7, 0) && accounts.Alis_Iade == "770-01-010" && accounts.Satis_Iade.isEmpty());  // an expense
    // Code 9 is not borrowed from branch 5. The failed read also empties the record, so the
    // accounts of code 7 do not linger in it.
    CHECK(!read(9, 0) && accounts.Satis_Kodu.isEmpty() && heard.texts.empty());

    // A return takes the return account of the opposite side: a purchase return gets SI, a sales
    // return AI. Code 7 has no account for returned purchases, so its sales return falls back to
    // the purchase account.
    const struct {
        TAltFat kind;
        TFatTip type;
        int detail;
        const char* account;
    } services[] = {{afAFat, ftAcik, 8, "A"}, {afAFat, ftIade, 8, "SI"}, {afSFat, ftAcik, 8, "S"},
        {afSFat, ftIade, 8, "AI"}, {afSFat, ftIade, 7, "770-01-010"}};
    for (const auto& each : services) {
        TGnlFat invoice(nullptr, GetFatParam(each.kind), each.kind, false, nullptr);
        invoice.Prm.HizmetMuhDetay = 'E';
        invoice.Ust.Tipi = each.type;
        CHECK(AccountOfService(invoice, each.detail) == each.account);
    }
}

static void InspectedPurchases()
{
    TXQuery q;
    TGnlKalem line;
    // These values are the keys by which the inspection record inserted further down is matched to
    // the line; a difference in one of them would leave the line without a record.
    line.STra_KOD = "STK-001";
    line.STra_ACIK = line.STra_CARI_KOD = "120001";
    line.Irsaliyeno = "I1";
    line.DEPO_KODU = 1;
    line.IncKeyNo = 7;
    CHECK(CheckKKKabul(line, 0, false) && GetKKParam(q, afAIrs, ftAcik));  // quality control is not in use
    Run("insert into tblkkparam values ('K','H','E')");
    // The parameter row is held in memory after the first question, so each change to the table
    // needs this call or the next check answers from the old row.
    ForgetParamQueries();
    CHECK(CheckKKKabul(line, 0, false) && !GetKKParam(q, afAIrs, ftAcik) && GetKKParam(q, afAFat, ftIade)
        && GetKKParam(q, afSFat, ftIade));
    Run("insert into tblkkdep (kod,departmantipi,depokodu) values ('D','SA',1)");
    CHECK(CheckKKKabul(line, 0, false));  // inspected, but nobody waits for it
    // Now the control is compulsory and the line has no inspection record, so the same line that
    // passed before is refused.
    Run("update tblkkparam set irs_kkont_zorunlu='E'");
    ForgetParamQueries();
    CHECK(!CheckKKKabul(line, 0, false));
    Run("update tblkkparam set irs_kkont_zorunlu='H'");
    ForgetParamQueries();
    // A second way to make inspection compulsory. The table's own switch was set back to 'H'
    // first, so the refusal below can only come from this parameter, which ParamDoldur loads into
    // the session. A return passes all the same.
    Run("insert into prgozelprm (paketno,sirket_kodu,grupkod,anahtar,deger) values "
        "(0,'DEMO','FATURA','KALITE_ZORUNLU','1')");
    NeededSession().ParamDoldur();
    CHECK(!CheckKKKabul(line, 0, false) && CheckKKKabul(line, ftIade, false) && GetKKNoForIrsaliye(q, "I1", 7));
    // With a matching record the line is accepted. GetKKNoForIrsaliye is true when no record is
    // found, hence false for key 7 and true for key 8.
    Run("insert into tblkkmas "
        "(kkno,irsaliyeno,stokkodu,sthar_aciklama,sthar_htur,sthar_gckod,inckeyno,kabulmiktar,tum_parti_kabul_red) "
        "values ('K1','I1','STK-001','120001','H','G',7,5,'E')");
    CHECK(CheckKKKabul(line, 0, false) && !GetKKNoForIrsaliye(q, "I1", 7) && GetKKNoForIrsaliye(q, "I1", 8));
    line.STra_KOD = "SUT%4";  // a code that looks like a place in the statement
    // The record is renamed along with the line, so acceptance proves that the code reached the
    // server unchanged. QString::arg would take %4 inside a value for a place still to be filled.
    Run("update tblkkmas set stokkodu='SUT%4'");
    CHECK(CheckKKKabul(line, 0, false));
    line.STra_KOD = "STK-001";
    Run("delete from tblkkmas; insert into tblkkcaristokmuayene (stokkodu,depkodu,aktif,c_yedek1) values "
        "('STK-001','D','E','E')");
    CHECK(CheckKKKabul(line, 0, false));  // this stock needs none
    ForgetParamQueries();
}

// Gives every field a value of its own, as long as its text may be.
struct Filler {
    // A reference, so the count runs on through all the column groups of a line and swapped
    // columns show up as different values.
    int& n;
    // An eighth is exact in binary, so the number can be compared for equality after the round
    // trip.
    void operator()(const QString&, double& field, const char*) const { field = ++n + 0.125; }
    void operator()(const QString&, QDateTime& field, const char*) const
    {
        field = QDateTime(QDate(2026, 1, 1).addDays(++n), QTime(0, 0));
    }
    void operator()(const QString&, QChar& field, const char*) const { field = QChar('A' + ++n % 26); }
    template <int N> void operator()(const QString&, TText<N>& field, const char*) const
    {
        // The number stands in front so that it survives when the text is cut to N. The letter is
        // outside ASCII, which tests the encoding as well as the length.
        field = QString::number(++n) + QString(N, QChar(u'ğ'));
    }
    template <std::integral I> void operator()(const QString&, I& field, const char*) const { field = I(++n % 200); }
};
struct Comparer {
    const std::map<QString, QVariant>& expected;
    void operator()(const QString& column, const auto& field, const char*) const
    {
        // at() throws for a column that was never kept, so a mismatch between the column lists
        // cannot pass unnoticed.
        if (expected.at(column) != QVariant::fromValue(field)) {
            std::printf("%s came back as %s\n", qPrintable(column), qPrintable(QVariant::fromValue(field).toString()));
            failures++;
        }
    }
};
struct Keeper {
    std::map<QString, QVariant>& values;
    void operator()(const QString& column, const auto& field, const char*) const
    {
        values[column] = QVariant::fromValue(field);
    }
};

static void RowsComeBackEqual()
{
    const PARAM prm = GetFatParam(afSFat);
    for (const TIskTipi discount : {itOran, itTutar}) {
        TGnlFat document(nullptr, prm, afSFat, false, nullptr);
        TGnlKalemler& lines = document.FGnlKalemler;
        TGnlKalem line;
        int n = 0;
        LineColumns(Filler{n}, line);
        PriceColumns(Filler{n}, line);
        SourceColumns(Filler{n}, line);
        NoteColumns(Filler{n}, line.KalemSatirAc);
        DetailColumns(Filler{n}, line.KalemDetay);
        // From here the filler's values are replaced where they must mean something: the stock has
        // to exist, and kind, number and customer have to match the select below. Set any earlier,
        // they would be overwritten by the filling.
        line.STra_KOD = "STK-001";
        line.STra_FTIRSIP = '1';
        line.STra_GC = 'C';
        line.STra_BGTIP = 'F';
        line.STra_FATIRSNO = "F00000000000001";
        line.STra_ACIK = "120001";
        line.Stra_SubeKodu = 0;
        line.STra_GCMIK = 3.5;
        line.STra_MALFISK = 1;
        line.STra_GCMIK2 = 7;
        line.Isk_Flag = discount;
        line.STra_SatIsk = discount == itTutar ? 0.0005 : 7;  // an amount smaller than any rate
        line.C_Yedek6 = 'Q';

        TXQuery row;
        const auto insert = [&](const char* table, const char* keys, auto write) {
            row.TableName = table;
            row.MasterFields.Clear();
            for (const QString& key : QString(keys).split(';'))
                row.MasterFields.Add(key);
            row.RightChecking = row.DeleteWarning = false;
            // The condition is never true, so this fetches only the table's columns, which Insert
            // needs for its new row.
            row.RecSQL(QString("select * from %1 where 1=2").arg(table));
            row.Insert();
            write();
            row.Post();
        };
        // The line goes first because the server gives it its key. That key is then read back as
        // the highest one, and the detail row refers to it.
        insert("TBLSTHAR", "INCKEYNO", [&] { lines.KalemYaz(row, line, prm); });
        TXQuery q;
        CHECK(q.RecSQL("select max(inckeyno) from tblsthar"));
        line.IncKeyNo = q.Fields(0).AsInteger();
        insert("KALEMDETAY", "SUBE_KODU;TABLOTIPI;REFINCKEYNO", [&] { lines.KalemDetayYaz(row, line); });
        insert("SSATIRAC", "SUBE_KODU;BGTIP;FATNO;CKOD;SIRANO", [&] { lines.AciklamaYaz(row, line); });

        // As a document loads its lines: one statement brings all of it.
        QString sql;
        BuildKalemSelect(
            {.AltFat = afSFat, .No = line.STra_FATIRSNO, .CariKod = "120001", .Tam = true, .KalemDetay = true}, sql);
        CHECK(q.RecSQL(sql) && q.RowCount() == 1);
        TGnlKalem read;
        // The stock card is taken from the joined row in q. It has to come before KalemDoldur,
        // whose stored values then win over those of the card.
        CHECK(document.KalemBulVeGetir(q.FieldByName("STOK_KODU").AsString(), 0, false, read, &q) && read.STMUHDKOD == 1
            && read.SatisKDVOran == 20);
        read.KalemFlag += kfOkunuyor;
        lines.KalemDoldur(q, read, false);
        lines.AciklamaDoldur(q, read.KalemSatirAc, true);
        lines.KalemDetayDoldur(q, read.KalemDetay, true, true);
        std::map<QString, QVariant> expected;
        LineColumns(Keeper{expected}, line);
        PriceColumns(Keeper{expected}, line);
        SourceColumns(Keeper{expected}, line);
        LineColumns(Comparer{expected}, read);
        PriceColumns(Comparer{expected}, read);
        SourceColumns(Comparer{expected}, read);
        // Emptied so that each group is compared with its own columns and not with leftovers of
        // the one before.
        expected.clear();
        NoteColumns(Keeper{expected}, line.KalemSatirAc);
        NoteColumns(Comparer{expected}, read.KalemSatirAc);
        expected.clear();
        DetailColumns(Keeper{expected}, line.KalemDetay);
        DetailColumns(Comparer{expected}, read.KalemDetay);
        CHECK(read.STra_GCMIK == 3.5 && read.STra_MALFISK == 1 && read.STra_GCMIK2 == 7 && read.C_Yedek6 == 'Q'
            && read.IncKeyNo == line.IncKeyNo);
        CHECK(read.Isk_Flag == discount && read.STra_SatIsk == line.STra_SatIsk && read.Yed_Bf == line.STra_BF
            && read.KalemDetay.REFINCKEYNO == line.IncKeyNo);

        // Rows from elsewhere do not name the kind of the discount. A line whose stock card is gone is read all the
        // same.
        q.Execute("update tblsthar set isktipi=null, sthar_satisk=0.0001, stok_kodu='YOK'");
        CHECK(q.RecSQL(sql) && !document.KalemBulVeGetir("YOK", 0, false, read, &q) && read.StokKartiYok
            && read.STra_KOD == "YOK");
        lines.KalemDoldur(q, read, false);
        // The column holds 0.0001 and the line shows 10, a hundred thousand times as much: without
        // a stored kind, so small a value counts as a rate. Above, 0.0005 with its kind stored
        // stayed an amount.
        CHECK(read.Isk_Flag == itOran && read.STra_SatIsk == 10 && read.STra_GCMIK == 3.5);
        // The second discount kind runs on the same tables, and its select must again find exactly
        // one row.
        q.Execute("delete from tblsthar; delete from tblkalemdetay; delete from tblssatirac");
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    // NeededSession looks here for the current session, so the scope must be in place before the
    // first test. Declared last of the three, it also ends before the session and the database do.
    const SessionScope scope(session.get());
    for (const auto& test :
        {EveryKindHasItsStatement, StockIntoLine, RowsComeBackEqual, LedgerAccountsOfStocks, InspectedPurchases}) {
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
