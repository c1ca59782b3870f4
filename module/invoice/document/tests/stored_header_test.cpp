// The stored header: every column comes back, documents are saved, corrected and deleted, and refusals say why.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include <thread>

// Saves, loads, corrects and deletes document headers through a TGnlFat and compares the outcome
// with what plain SQL finds in the tables. TDocument ties a document to its own error list and
// commits after a successful write, so that another TDocument or a query can see the result; Said
// looks for the reason of a refusal. The tests share one database and run in a fixed order, since
// later ones build on rows that earlier ones left. Rights, for instance, loads the header that
// SaveAndCorrect stored.
struct TDocument {  // with its error list
    explicit TDocument(TAltFat kind = afSFat, const PARAM& prm = GetFatParam(afSFat))
        : fat(&errors, prm, kind, false, &stocks)
    {}
    // The controller may replace the number when it is taken, so callers read Ust.FatIrs_No
    // afterwards. The comma makes the commit part of the result: it runs after a successful write
    // and is skipped otherwise.
    bool Save(const char* number, const char* customer = "120001")
    {
        fat.Ust.FatIrs_No = number;
        fat.Ust.Cari.Kod = customer;
        TFaturaDocNumber controller(&errors);
        return fat.HeaderRows.UstBilgileriKaydet(true, nullptr, &controller) && (CommitTransaction(), true);
    }
    bool Correct() { return fat.HeaderRows.UstBilgileriDuzelt(true, nullptr) && (CommitTransaction(), true); }
    // With an empty customer the number alone has to find the document.
    bool Load(const char* number, const char* customer = "")
    {
        return fat.BulVeGetir(fat.FAltFat, number, customer, true, false, false);
    }
    bool Said(const char* text) { return errors.HataMesajiGetir().contains(text); }
    // The document gets pointers to these two, so they stand before it: members are built in this
    // order and destroyed in reverse.
    TXQuery stocks;
    THataForm errors;
    TGnlFat fat;
};

// Gives the first column of the first row as text; "none" keeps a missing row apart from an empty
// value.
static QString Stored(const QString& sql)
{
    TXQuery q;
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString("none");
}

// A row with another value in each column is loaded, and written again from the fields.
static void EveryColumn()
{
    TXQuery row;
    row.TableName = "TBLFATUIRS";
    row.AfterInsertOpr = aiNone;
    // The condition is never true, so the query brings the columns without a row, and the blank
    // row is filled by type below.
    row.RecSQL("select * from tblfatuirs where 1=2");
    row.Insert();
    for (int i = 0; i < row.FieldCount(); i++) {
        TField& field = row.Fields(i);
        // Values come from the column's position, so that two columns swapped on the way show up:
        // position 3 gives 4 January, 4, 3.125, D or "3", depending on the type. Integers start at
        // 1, and .125 is exact in binary.
        switch (field.DataType()) {
        case ftDateTime:
        case ftDate: field.Set(DateOf(2025, 1, 1).addDays(i)); break;
        case ftSmallint:
        case ftInteger: field.Set(i + 1); break;
        case ftFloat:
        case ftFMTBcd: field.Set(i + 0.125); break;
        // A field of one character cannot hold a number such as 12, so it gets a letter; letters
        // repeat after 26 columns.
        default: field.Set(field.Size() == 1 ? QString(QChar('A' + i % 26)) : QString::number(i));
        }
    }
    // These columns get fixed values after the loop, among them the number K1 that Load looks for
    // and a customer that exists, since loading fails for an unknown one.
    for (const auto& [column, value] : {std::pair("FTIRSIP", "1"), {"TIPI", "2"}, {"CARI_KODU", "120001"},
             {"FATIRS_NO", "K1"}, {"KDV_DAHILMI", "E"}, {"EHODBS", "E"}, {"EBELGETIP", "1"}, {"EXPORTTYPE", "7"},
             {"HALFAT", "3"}, {"SARJFAT", "2"}, {"ILACFAT", "1"}})
        row.FieldByName(column).Set(value);
    row.DefaultDBValues.Add("Sube_Kodu=0");
    row.Post();

    TDocument loaded;
    CHECK(loaded.Load("K1"));
    // This query is filled from the document's fields, so a column that was not loaded, or is not
    // written, differs from the row above.
    const auto written = loaded.fat.HeaderRows.CreateHeaderQuery();
    // Columns of other kinds, those that follow from others, those that the database layer fills, and the marks of who
    // counts the goods now.
    static const QStringList elsewhere{"C_YEDEK6", "YEDEK22", "I_YEDEK8", "FATURALASMAYACAK", "ODEMETARIHI", "EBELGE",
        "SURUM", "KAYITTARIHI", "KAYITYAPANKUL", "DUZELTMETARIHI", "DUZELTMEYAPANKUL", "KONTROLEDEN", "KONTROLKOD2"};
    for (int i = 0; i < row.FieldCount(); i++) {
        const QString column = row.Fields(i).FieldName().toUpper();
        if (!elsewhere.contains(column) && written->FieldByName(column).AsString() != row.Fields(i).AsString())
            std::printf("%s: %s came back as %s\n", qPrintable(column), qPrintable(row.Fields(i).AsString()),
                qPrintable(written->FieldByName(column).AsString())),
                failures++;
    }
    CHECK(loaded.fat.Flagler == TFlagler{fgDuzeltme} && loaded.fat.Ust.Cari.Isim == "Demo Müşteri A.Ş."
        && loaded.fat.Ust.Entegre_Trh == loaded.fat.Ust.Siparis_Test);
}

static void SaveAndCorrect()
{
    TDocument mine;
    CHECK(mine.Save("A00000000000007"));
    CHECK(Stored("select update_kodu from fatuirs where fatirs_no='A00000000000007'") == "Y"
        && mine.fat.Ust.FatIrs_No == "A00000000000007");
    // Saving also moves the stored counter of the series to the number used.
    CHECK(Stored("select numara from fatuno where tip='1'") == "A00000000000007");
    mine.fat.Ust.Aciklama = "İlk";
    CHECK(mine.Correct() && mine.Correct());  // typing goes on: the header follows each line

    // Both copies are loaded before either is corrected. The first correction wins, and the second
    // must be refused because the row has changed since it was read.
    TDocument theirs, later;
    CHECK(theirs.Load("A00000000000007", "120001") && later.Load("A00000000000007"));
    theirs.fat.Ust.Aciklama = "Onların";
    later.fat.Ust.Kod1 = 'L';
    CHECK(theirs.Correct() && !later.Correct() && later.Said("başka bir kullanıcı"));
    // The dash stands for a kod1 that is still null: nothing of the refused correction got
    // through.
    CHECK(Stored("select aciklama||coalesce(kod1,'-') from fatuirs where fatirs_no='A00000000000007'") == "Onların-");
    CHECK(!CurrentConnection()->inTransaction());

    // What a rolled-back save wrote is forgotten.
    CHECK(theirs.fat.HeaderRows.UstBilgileriDuzelt(true, nullptr));
    // If the document kept the state of the undone write as the stored one, its next correction
    // would be taken for a clash with another user.
    RollbackTransaction();
    CHECK(theirs.Correct());

    // The number is part of what finds the stored row, so a correction under a changed number has
    // nothing to update and must say so.
    theirs.fat.Ust.FatIrs_No = "A00000000000099";
    CHECK(!theirs.Correct() && theirs.Said("bulunamadı"));
    TDocument untyped;
    untyped.fat.Ust.Tipi = ftBos;
    CHECK(!untyped.Save("A00000000000008") && untyped.Said("tipi"));
    // The header is inserted directly with a customer that does not exist. Loading it raises
    // EAbort and names the code, whereas a number that is not there just returns false and leaves
    // the document new.
    TDocument unknown;
    CurrentConnection()->run(
        "insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu) values (0,'1','YOK','999')");
    CHECK_RAISES(EAbort, unknown.Load("YOK"));
    CHECK(unknown.Said("999") && !unknown.Load("HİÇ") && unknown.fat.IsYeni());
}

static void Numbers()
{
    TDocument second;
    CHECK(second.Save("A00000000000007") && second.fat.Ust.FatIrs_No == "A00000000000008");  // the next free one
    TDocument fixed;
    // With this off a taken number is refused and named in the message, not moved on to the next
    // free one.
    fixed.fat.FKayitliNoOtomatikGuncellensin = false;
    CHECK(!fixed.Save("A00000000000007") && fixed.Said("A00000000000007"));
    // The same number is accepted from two suppliers and stays as typed, so for purchases it has
    // to be unique per supplier.
    for (const char* customer : {"120001", "120002"}) {  // numbers of suppliers
        TDocument purchase(afAFat);
        CHECK(purchase.Save("S1", customer) && purchase.fat.Ust.FatIrs_No == "S1");
    }

    TXQuery q;
    TGnlFatNo number;
    // With next false the last number comes back, with next true the one after it. A series
    // without numbers starts from zeros, so B offers 1 first, while A goes on after the 7 and 8
    // saved above.
    const struct {
        QChar series;
        bool inUse, next;
        TAltFat kind;
        const char* number;
    } series[] = {{'A', false, true, afSFat, "A00000000000009"}, {' ', true, false, afSSip, "000000000000000"},
        {' ', true, true, afSSip, "000000000000001"}, {'B', true, true, afSFat, "B00000000000001"},
        {'7', true, false, afSIrs, "700000000000000"}};
    for (const auto& s : series) {
        GetLastFaturaNo(q, s.series, s.inUse, number, s.next, s.kind);
        if (number != s.number)
            std::printf("series %c: %s\n", s.series.toLatin1(), qPrintable(number)), failures++;
    }
    // The two kinds count apart although they share the letter: afAmbarC stands at C5, so its next
    // is C6, while the C6 in the row without alttip is the one given for afDepo.
    CHECK(UpdateFaturaNo(q, 'C', true, "C5", afAmbarC) && UpdateFaturaNo(q, 'C', true, "C6", afDepo));
    GetLastFaturaNo(q, 'C', true, number, true, afAmbarC);
    CHECK(number == "C6" && Stored("select numara from fatuno where seri='C' and alttip is null") == "C6");

    // Just the digits at the end count up, and a text without them stays as it is. The run may
    // grow, X999 to X1000, but at fifteen characters a leading zero makes room: 0000000000000A9
    // becomes 000000000000A10.
    const std::pair<const char*, const char*> next[] = {{"A00000000000123", "A00000000000124"},
        {"IRS-0099", "IRS-0100"}, {"X999", "X1000"}, {"999", "1000"}, {"FAT-A", "FAT-A"}, {"", ""}, {"12A7", "12A8"},
        {"0000000000000A9", "000000000000A10"}};
    for (const auto& [before, after] : next)
        CHECK(IncBelgeNo15(before) == after);
    // 9007199254740993 is 2^53 + 1, which a double cannot hold, so counting through floating point
    // would give a wrong number.
    CHECK(IncBelgeNo16("ABC2024000000009") == "ABC2024000000010"
        && IncBelgeNo16("9007199254740993") == "9007199254740994");
    // Fifteen characters, all the digits nines and no leading zero to drop: the carry has no room,
    // and an exception comes instead of a cut number.
    CHECK_RAISES(EKorvanWarning, IncBelgeNo15("AB9999999999999"));
}

// Rows beside the header, and the deletion of exactly this document.
static void Extras()
{
    PARAM prm = GetFatParam(afSFat);
    prm.SATISTAEK = 'E';
    prm.MuhtelifCariKaydet = true;
    TDocument walkIn(afSFat, prm);
    walkIn.fat.Ek.Acik[16] = "Son not";
    walkIn.fat.Ust.Cari.Isim = "Ahmet Yılmaz";
    walkIn.fat.Ust.Cari.Il = "İzmir";
    CHECK(walkIn.Save("E_1", "000000000000000"));
    // A second document is used so that the note, name and city must come from the database and
    // not from memory.
    TDocument again(afSFat, prm);
    CHECK(again.Load("E_1") && again.fat.Ek.Acik[16] == "Son not" && again.fat.Ust.Cari.Isim == "Ahmet Yılmaz"
        && again.fat.Ust.Cari.Il == "İzmir");
    // Loading sets the old copy of the notes equal to the current one, so a difference afterwards
    // means that the user changed something.
    CHECK(!FatEkAciklamaDegisti(again.fat.Ek, again.fat.EskiEk));
    again.fat.Ek.Acik[1] = "İlk not";
    CHECK(again.Correct() && Stored("select acik1||acik16 from fatuek where fatirsno='E_1'") == "İlk notSon not");

    // The first two rows belong to the document E_1 and go with it. The third has X where the
    // underscore is, which a LIKE pattern would match as a wildcard, and the last merely begins
    // with the same key; these two must stay.
    CurrentConnection()->run("insert into evrak (tablotipi,kod) values "
                             "(11,'1E_1000000000000000'),(29,'1E_1000000000000000_5'),(29,'1EX1000000000000000_5'),(29,"
                             "'1E_10000000000000001')");
    CHECK(again.fat.HeaderRows.UstBilgileriSil(true, nullptr));
    CommitTransaction();
    CHECK(!again.Load("E_1") && Stored("select count(*) from fatuek") == "0"
        && Stored("select count(*) from evrak") == "2");
}

static void OtherKinds()
{
    TDocument order(afSSip, GetFatParam(afSSip));
    order.fat.Ust.Tipi = ftYurtici;
    CHECK(order.Save("P1"));
    order.fat.Ust.SipIrsFatFlag = 'P';  // partly closed: any branch may deliver the rest
    // Once the first correction has moved the row to branch -1, the next correction, the loading
    // and the deletion must still find it there.
    CHECK(order.Correct() && Stored("select sube_kodu from tblsipamas") == "-1" && order.Correct() && order.Load("P1")
        && order.Correct() && order.fat.HeaderRows.UstBilgileriSil(true, nullptr));
    CommitTransaction();
    // Walks the kinds by their numeric values from afSFat to afAKProforma, each with its own
    // parameters.
    for (int kind = afSFat; kind <= afAKProforma; kind++) {
        const auto prm = GetFatParam(TAltFat(kind));
        TDocument saved(TAltFat(kind), prm), loaded(TAltFat(kind), prm);
        const bool slip = saved.fat.IsDepoBelgesi();
        saved.fat.Ust.Yedek = kind == afAmbarG || kind == afAmbarC ? QChar('X')
            : kind == afLokalDepo                                  ? QChar('D')
                                                                   : QChar();
        saved.fat.Ust.Tipi = saved.fat.IsSiparis() || saved.fat.IsTalepTeklif() ? ftYurtDisi : ftAcik;
        saved.fat.Ust.AmbHarTur = 'B';
        saved.fat.Ust.DovizTip = 0;
        // The chain stops at the first step that fails. Warehouse slips are saved without a
        // customer, and the deletion at the end is confirmed by a load that finds nothing.
        const bool stored = saved.Save("T0001", slip ? "" : "120001") && loaded.Load("T0001")
            && loaded.fat.Ust.FtIrSip == kind && loaded.fat.Ust.Tipi == saved.fat.Ust.Tipi && loaded.Correct()
            && loaded.fat.HeaderRows.UstBilgileriSil(false, nullptr) && !loaded.Load("T0001");
        if (!stored)
            std::printf("kind %d: %s %s\n", kind, qPrintable(saved.errors.HataMesajiGetir()),
                qPrintable(loaded.errors.HataMesajiGetir())),
                failures++;
    }
}

// Eight users take the number that the series offers and save: no number twice, none left out.
static void ManyUsers(const db::Login& login)
{
    enum { Users = 8, Documents = 25 };
    std::vector<std::thread> users;
    // The threads capture by reference, which holds because they are joined before this function
    // returns. Each logs in for itself and works under its own session.
    for (int user = 0; user < Users; user++)
        users.emplace_back([&] {
            const auto session = LogIn({"demo", "demo"}, login);
            const SessionScope inForce(session.get());
            PARAM prm = GetFatParam(afSFat);
            prm.FATURADA_SERI_VARMI = 'E';
            TDocument document(afSFat, prm);
            for (int i = 0; i < Documents; i++) {
                document.fat.Yenile();
                TGnlFatNo next;
                // Another user may save the offered number before this one does; Save then has to
                // move on to the next free one instead of failing.
                GetLastFaturaNo(document.stocks, 'Z', true, next, true, afSFat);
                if (!document.Save(next.toUtf8()))
                    std::printf("%s\n", qPrintable(document.errors.HataMesajiGetir())), failures++;
            }
        });
    for (std::thread& user : users)
        user.join();
    // 8 users with 25 documents make 200. A number left out would push the highest past 200 and
    // lower the count within the range.
    CHECK(
        Stored("select count(*) from fatuirs where fatirs_no between 'Z00000000000001' and 'Z00000000000200'") == "200"
        && Stored("select max(fatirs_no) from fatuirs") == "Z00000000000200");
    TXQuery q;
    TGnlFatNo last;
    GetLastFaturaNo(q, 'Z', true, last, false, afSFat);
    CHECK(last == "Z00000000000200");
}

// Any call to the server may fail, once: the user is told, nothing is half written, and the next try succeeds.
static void FailingServer()
{
    PARAM prm = GetFatParam(afSFat);
    prm.SATISTAEK = 'E';
    prm.FATURADA_SERI_VARMI = 'E';
    // The sum over the three tables changes if a failed save leaves a row in one of them.
    const QString kRows =
        "select (select count(*) from tblfatuirs)+(select count(*) from tblfatuek)+(select count(*) from tbldocnumber)";
    size_t calls = 0;
    // Round n lets the n-th call to the server fail. The loop ends once a save goes through, which
    // happens when it needs fewer than n calls.
    for (int n = 1; n <= 100; n++) {
        TDocument document(afSFat, prm);
        const QString before = Stored(kRows);
        {
            // The block ends the failing before the checks below, so these and the second try
            // reach a working server.
            const db::ServerCalls server(n);
            bool saved = false;
            try {
                saved = document.Save("F00000000000001");
            } catch (const EKorDataBaseError&) {  // of the commit
                // A failing commit arrives as an exception, outside the error list, so an entry is
                // added here for the check that the user was told.
                document.errors.Ekle(false, 0, 0, THataTip::htIkaz, "commit");
            }
            calls = server.texts.size();
            if (saved)
                break;
        }
        CHECK(!document.errors.HataMesajiGetir().isEmpty() && !CurrentConnection()->inTransaction());
        if (const QString after = Stored(kRows); after != before)
            std::printf("call %d: %s rows before, %s after\n", n, qPrintable(before), qPrintable(after)), failures++;
        // The same document object is tried again, so nothing left in it by the failure may hinder
        // the save. Deleting it frees the number for the next round.
        if (!document.Save("F00000000000001") || !document.fat.HeaderRows.UstBilgileriSil(true, nullptr)) {
            std::printf("call %d, next try: %s\n", n, qPrintable(document.errors.HataMesajiGetir())), failures++;
            continue;
        }
        CommitTransaction();
    }
    // More than 5 calls shows that there were steps to fail at, and the limit of 16 catches added
    // round trips. As printf returns a positive count, its negation keeps the check false after
    // printing the number.
    CHECK((calls > 5 && calls <= 16) || !std::printf("%zu calls\n", calls));
}

static void Rights(const db::Login& login)
{
    const auto clerk = LogIn({"memur", "memur"}, login);
    const SessionScope inForce(clerk.get());
    const ProgramScope program(KindProgram(afSFat));
    TDocument document;
    CHECK(document.Load("A00000000000007"));
    document.errors.HataMesajiGetir();
    // The period is narrowed after the document is loaded, so the refusals concern correcting and
    // deleting, not reading. Neither may leave a transaction open.
    clerk->SetWorkingPeriod(DateOf(2020, 1, 1), DateOf(2020, 12, 31));
    CHECK(!document.Correct() && document.Said("2020") && !document.fat.HeaderRows.UstBilgileriSil(true, nullptr)
        && !CurrentConnection()->inTransaction());
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The order matters: Numbers expects 8 and 9 after the 7 saved by SaveAndCorrect, and
    // ManyUsers expects its own Z numbers to be the highest in the table.
    EveryColumn();
    SaveAndCorrect();
    Numbers();
    Extras();
    OtherKinds();
    FailingServer();
    ManyUsers(database.login());
    Rights(database.login());
    return failures;
}
