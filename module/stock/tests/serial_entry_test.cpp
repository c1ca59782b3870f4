// Which serials a line may take, and which it is given.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/stock/dialogs/serial_form.h"
#include "module/stock/dialogs/serial_import.h"
#include "module/stock/serials/serial_numbers.h"
#include "module/stock/serials/serial_writer.h"
#include "module/ui/import/import_table.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <barrier>
#include <thread>

// Follows serials from the entry of a line to their rows in TBLSERITRA: what is picked, what is
// refused, and what is left when several users write at once. Picking, Checks and RangesAndFiles
// work on a TSeriGirisi in memory, while the later tests mostly create stock lines with Movement
// and write serials to them. The tests run in a fixed order on one database and nothing is undone
// between them, so the rows of Receive are the stock for those that follow. Parameters also stay
// as they were set until a statement puts them back.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }
static void Parameter(const char* setting)
{
    // The text goes into the statement as it stands, so one call can set several columns. The
    // refresh makes the session read the new values.
    Run(QString("update tblseriparam set ") + setting), RefreshParamQuery(PRM_SERI);
}

static void Same(const char* what, const TSeriListesi& serials, const QString& expected)
{
    QStringList found;
    for (const TSeri_Rec& serial : serials)
        found += serial.SeriNo + '=' + FormatAmount(serial.Miktar);
    // Compared as one text, so the order of the rows counts as well as their quantities. Fractions
    // have a decimal comma, as in OLD=0,5.
    if (found.join(' ') != expected)
        std::printf("%s: %s instead of %s\n", what, qPrintable(found.join(' ')), qPrintable(expected)), failures++;
}

static TSeriKalemi Line(const char* stock, double quantity, char direction)
{
    return {.StokKodu = stock, .Miktar = quantity, .Gc = QChar(direction), .Tarih = DateOf(2026, 6, 1), .Depo = 1};
}

// Lots by receipt: OLD 4 (no date), MID 4 (2028), NEW 4 (2027). GONE is used up, LATE comes after the document.
static void Receive()
{
    // MID is 3 + 2 - 1 = 4, but the 1 leaves in July, after the date that Line gives, so it is 5
    // on that day. OVER has only left and never came, and AWAY lies in warehouse 2.
    Run("insert into tblseritra "
        "(sube_kodu,kayit_tipi,stok_kodu,seri_no,gckod,miktar,depokod,tarih,son_kullanma_tarihi) "
        "select 0,'A',* from (values ('TKP-002','NEW','G',4,1,date '2026-03-01',date '2027-01-01'),"
        " ('TKP-002','MID','G',3,1,'2026-02-01','2028-01-01'), ('TKP-002','MID','G',2,1,'2026-04-01','2028-01-01'),"
        " ('TKP-002','MID','C',1,1,'2026-07-01',null), ('TKP-002','OLD','G',4,1,'2026-01-01',null),"
        " ('TKP-002','GONE','G',2,1,'2025-01-01',null), ('TKP-002','GONE','C',2,1,'2025-02-01',null),"
        " ('TKP-002','LATE','G',9,1,'2026-09-01',null), ('TKP-002','AWAY','G',9,2,'2025-01-01',null),"
        " ('TKP-001','S1','G',1,1,'2026-01-01',null), ('TKP-001','OVER','C',1,1,'2026-01-01',null)) v");
}

static void Picking()
{
    // Fifo goes by the first receipt, Fefo by expiry with undated lots last. Asking for 20 gives
    // the 12 that are there, without a refusal. In the last case 3 are missing: OLD is first in
    // turn and gives its remaining 2, MID gives 1, and NEW stays at 1. Rows that were given keep
    // their places.
    const struct {
        double quantity;
        TPickOrder order;
        TSeriListesi given;
        const char* expected;
    } cases[] = {{10, TPickOrder::Fifo, {}, "OLD=4 MID=4 NEW=2"}, {10, TPickOrder::Fefo, {}, "NEW=4 MID=4 OLD=2"},
        {20, TPickOrder::Fifo, {}, "OLD=4 MID=4 NEW=4"}, {0.5, TPickOrder::Fifo, {}, "OLD=0,5"},
        {10, TPickOrder::Fifo, {{"MID", 4}}, "MID=4 OLD=4 NEW=2"}, {4, TPickOrder::Fifo, {{"NEW", 4}}, "NEW=4"},
        // what is left of a lot that is on the line already comes first
        {10, TPickOrder::Fefo, {{"NEW", 1}}, "NEW=4 MID=4 OLD=2"},
        {6, TPickOrder::Fifo, {{"NEW", 1}, {"OLD", 2}}, "NEW=1 OLD=4 MID=1"}};
    for (const auto& each : cases) {
        TSeriGirisi entry(Line("TKP-002", each.quantity, 'C'), each.given);
        entry.Pick(each.order);
        Same("picked", entry.Filled(), each.expected);
    }
    // Makes a new entry for each call, so it picks under the parameters of that moment and starts
    // without rows.
    const auto fifo = [] {
        TSeriGirisi entry(Line("TKP-002", 9, 'C'), {});
        entry.Pick(TPickOrder::Fifo);
        return entry.Filled();
    };
    // Balances now count on the day of the line, so the 1 of MID that leaves in July is still
    // there: 4 + 5 = 9.
    Parameter("tarihsel='E'");
    Same("at the date", fifo(), "OLD=4 MID=5");
    Parameter("tarihsel='H', fifosira='SERITRA.SERI_NO desc'");
    // The setting is a condition on the lots that may be picked. By number downwards NEW would
    // stand between OLD and MID; without it only 8 of the 9 are found.
    WriteSetting("FATURA", "SERIKISIT", "SERI_NO <> 'NEW'");
    Same("the company's own", fifo(), "OLD=4 MID=4");
    // Text that goes beyond a condition ends in a warning and is not run: the lots are still there
    // for the checks below.
    WriteSetting("FATURA", "SERIKISIT", "1=1); delete from tblseritra; --");
    CHECK_RAISES(EKorvanWarning, fifo());
    RemoveSetting("FATURA", "SERIKISIT");
    Parameter("fifosira='SIRA_NO desc'");  // the rows as they were written, the last one first
    Same("by row", fifo(), "OLD=4 MID=4 NEW=1");
    // An order that calls a function is refused as well.
    Parameter("fifosira='pg_sleep(9)'");
    CHECK_RAISES(EKorvanWarning, fifo());
    // Back to the usual order, which RunFifoSerialRecord needs in Writing.
    Parameter("fifosira=null");
}

static void Checks()
{
    // An empty refusal means that the serial is taken. GONE has come once and lacks a balance,
    // while AWAY never came into this warehouse, so the two get different texts. s1 is found as
    // S1, and BIG has more than the 5 of the line.
    const struct {
        const char* stock;
        char direction;
        TSeri_Rec serial;
        const char* refusal;
    } cases[] = {{"TKP-001", 'C', {"s1", 1}, ""}, {"TKP-001", 'C', {"S2", 1}, "girişi yok"},
        {"TKP-001", 'C', {"OVER", 1}, "girişi yok"}, {"TKP-001", 'G', {"S2", 2}, "tek adetlik"},
        {"TKP-002", 'C', {"MID", 4}, ""}, {"TKP-002", 'C', {"MID", 4.4}, "bakiyesi"},
        {"TKP-002", 'C', {"GONE", 1}, "bakiyesi"}, {"TKP-002", 'C', {"AWAY", 1}, "girişi yok"},
        {"TKP-002", 'G', {"O'NEIL", 5}, ""}, {"TKP-002", 'G', {"BIG", 6}, "aşıyor"},
        {"TKP-002", 'G', {QString(51, 'X'), 1}, "50 karakter"}, {"TKP-002", 'G', {"NONE", 0}, "miktar olmalıdır"}};
    for (const auto& each : cases) {
        TSeriGirisi entry(Line(each.stock, 5, each.direction), {});
        const QString refusal = entry.Add({each.serial})[0].text;
        // Every text contains an empty one, so contains alone would let an unexpected refusal
        // pass. The last part checks that a refused serial leaves no row and an accepted one does.
        if (!refusal.contains(each.refusal) || refusal.isEmpty() != !*each.refusal
            || refusal.isEmpty() == entry.Rows.empty())
            std::printf("%s: %s\n", qPrintable(each.serial.SeriNo), qPrintable(refusal)), failures++;
    }

    TSeriGirisi lots(Line("TKP-002", 6, 'C'), {{}, {}, {}});
    // An answer that is true is a refusal. The blank before MID is dropped, and the row gets the
    // whole balance of 4 and the lot's expiry.
    CHECK(!lots.SetSerial(0, " MID") && lots.Rows[0].Miktar == 4 && lots.Rows[0].SKT == DateOf(2028, 1, 1));
    CHECK(lots.SetSerial(1, "MID") && lots.SetQuantity(1, 1) && lots.CloseCheck(false));
    // OLD has 4, but the row gets only the 2 that are missing from the line's 6.
    CHECK(!lots.SetSerial(1, "OLD") && lots.Rows[1].Miktar == 2 && !lots.CloseCheck(true));
    lots.Rows = {{"OLD", 1}, {"NEW", 5}};  // the second row is checked too
    // The quantities add up to 6, so the check with false passes. Only with true are the balances
    // looked at, and NEW has 4, not 5.
    CHECK(!lots.CloseCheck(false) && lots.CloseCheck(true).text.startsWith("NEW"));
    // 3 + 3 fills the line, so the sum is no reason to refuse: one lot has a date in one row and
    // none in the other.
    lots.Rows = {
        {.SeriNo = "L", .Miktar = 3, .SKT = DateOf(2027, 1, 1)}, {.SeriNo = "L", .Miktar = 3, .SeriAcik = "2"}};
    CHECK(lots.CloseCheck(false).text.contains("iki farklı son kullanma"));

    // A number that is put right keeps the date that was typed for it; a known one has its own, and takes it along.
    TSeriGirisi typed(Line("TKP-002", 6, 'G'), {{.SeriNo = "P9", .Miktar = 6, .SKT = DateOf(2027, 3, 31)}});
    CHECK(!typed.SetSerial(0, "P1") && typed.Rows[0].SKT == DateOf(2027, 3, 31));
    CHECK(!typed.SetSerial(0, "MID") && typed.Rows[0].SKT == DateOf(2028, 1, 1));
    CHECK(!typed.SetSerial(0, "P1") && IsZeroDate(typed.Rows[0].SKT));
}

static void RangesAndFiles()
{
    // Leading zeros are kept while counting, from 0098 to 0100. S1 is in stock since Receive, so
    // it is reported as used and S2 is still added.
    TSeriGirisi singles(Line("TKP-001", 6, 'G'), {});
    CHECK(
        singles.AddRange({"A", "0098", 3}).used.isEmpty() && singles.AddRange({"S", "1", 2}).used == QStringList{"S1"});
    // Four of 6 are taken and three more do not fit. The range is refused as a whole, so the rows
    // below show no B1.
    CHECK_RAISES(EKorvanWarning, singles.AddRange({"B", "1", 3}));
    Same("ranges", singles.Rows, "A0098=1 A0099=1 A0100=1 S2=1");
    const auto again = singles.AddRange({"A", "0100", 2}).answers;  // who typed one of them hears what is left out
    CHECK(again.size() == 2 && again[0].text.startsWith("A0100") && !again[1]);
    CHECK_RAISES(EKorvanWarning, TSeriGirisi(Line("TKP-001", 0, 'G'), {}).AddRange({"B", "1", 1'000'000}));

    TSeriGirisi lots(Line("TKP-002", 25, 'G'), {});
    CHECK_RAISES(EKorvanWarning, lots.AddRange({"P", "1", 1, 0.0}));
    // The last lot takes what is left: 25 becomes 10, 10 and 5, though the range names a count of
    // 1.
    lots.AddRange({"P", "1", 1, 10.0});
    Same("lots", lots.Rows, "P1=10 P2=10 P3=5");
    CHECK_RAISES(EKorvanWarning, lots.AddRange({"P", "4", 1, 10.0}));
    TSeriGirisi small(Line("TKP-002", 0.5, 'G'), {});
    small.AddRange({"P", "1", 1, 0.2});
    Same("lots of less than one", small.Rows, "P1=0,2 P2=0,2 P3=0,1");

    lots.Rows.clear();
    // A row without a quantity counts as 1. The second A and the row without a serial add nothing.
    lots.Paste({{"A"}, {"B", "", "2,5", "note", "", "31.12.2027"}, {"A"}, {"", "x"}});
    const TImportRowClass rowClass = SerialImportClass();
    const TImportEvents events;
    TImportTable table(rowClass, events);
    table.Begin(OfferedColumns(rowClass, events, {}));
    // For each offered column its place in the rows of the file, or -1 where the file has none.
    std::vector<int> sources;
    for (const TImportField& field : table.Columns())
        sources.push_back(int(QStringList{"SeriNo", "Miktar"}.indexOf(field.Name)));
    // C has no readable quantity, and the 99 of E are more than the line's 25, so only D joins the
    // pasted rows.
    table.Load({{}, {{"C", "üç"}, {"D", "3"}, {"E", "99"}}}, false, sources);
    ImportSerials(lots, table.Objects(), [](int) {});
    Same("pasted and imported", lots.Rows, "A=1 B=2,5 D=3");
    CHECK(lots.Rows[1].SKT == DateOf(2027, 12, 31) && table.CountOf(dsFail) == 1 && table.CountOf(dsImportFail) == 1);

    TSeriGirisi automatic(Line("TKP-003", 2, 'G'), {});
    automatic.Generate(true);
    Same("automatic", automatic.Rows, "BO2026000001=1 BO2026000002=1");
}

// Writes a line without serials straight into TBLSTHAR and returns its key, by which the serial
// functions find it.
static int Movement(const char* stock, char direction, double quantity)
{
    return QString::fromUtf8(
        *Database()
             .run("insert into tblsthar (sube_kodu,depo_kodu,sthar_tarih,sthar_htur,sthar_ftirsip,fisno,stok_kodu,"
                  "sthar_gckod,sthar_gcmik) values (0,1,'2026-06-01','J','1','F1',$1,$2,$3) returning inckeyno",
                 {stock, std::string(1, direction), std::to_string(quantity)})
             ->text(0, 0))
        .toInt();
}

static void Writing()
{
    const int issue = Movement("TKP-002", 'C', 5.4);
    {
        // The rows are read while this transaction is still open, so it is the refused call itself
        // that leaves none, not even the 1 of OLD that would have fitted.
        db::Transaction callers(Database());
        CHECK_RAISES(EKorvanWarning, CopyLineSerials({{"OLD", 1}, {"MID", 4.4}}, issue));
        Same("refused", LoadLineSerials(issue), "");
    }
    CHECK(RunFifoSerialRecord(issue) == 5.4);
    TSeriListesi stored = LoadLineSerials(issue);
    stored[0].SeriAciklama1 = "note";
    // More than there is, yet not refused: the line has serials already, and without invoicing in
    // parts only the notes are taken over.
    stored[0].Miktar = 99;
    Run("update tblsfatuprm set irsaliyeparcalama='H'");
    RefreshParamQuery(PRM_SFATURA);
    CopyLineSerials(stored, issue);
    Same("only notes change", LoadLineSerials(issue), "MID=1,4 OLD=4");
    CHECK(LoadLineSerials(issue)[0].SeriAciklama1 == "note");

    const int receipt = Movement("TKP-002", 'G', 2);
    CopyLineSerials({{"GONE", 2}}, receipt);
    Parameter("urun_bazinda='E'");
    CHECK_RAISES(EKorvanWarning, ReplaceLineSerials({{receipt, {{"GONE", 2}}}}));
    Parameter("urun_bazinda='H'");
    // Takes the 2 that the receipt brought. If the receipt then had OTHER in place of GONE, GONE
    // would stand at -2, which the check below expects to be refused.
    CopyLineSerials({{"GONE", 2}}, Movement("TKP-002", 'C', 2));
    WriteSetting("FATURA", "SERIBAKKONT", "");
    CHECK_RAISES(EKorvanWarning, ReplaceLineSerials({{receipt, {{"OTHER", 2}}}}));
    RemoveSetting("FATURA", "SERIBAKKONT");
}

static void ProductionTree()
{
    Run("insert into tblseritra (sube_kodu,kayit_tipi,belgetip,miktar,stok_kodu,seri_no,gckod,haracik,karsiseri) "
        "select "
        "0,'A','C',1,* from (values ('PC','P1','G',null,'P1'), ('BOARD','B1','C','PC','P1'), "
        "('DISK','D1','C','PC','P1'),"
        " ('BOARD','B1','G',null,'B1'), ('CPU','C1','C','BOARD','B1'), ('CPU','C2','C','BOARD','B2')) v");
    // Only the lowest parts come back: C1 stands in for the board B1 that it went into. C2 went
    // into B2, which is no part of P1.
    const auto parts = ReadProductionTree("PC", "P1");
    CHECK(parts.size() == 2 && parts[0].SeriNo == "D1" && parts[1].SeriNo == "C1");
}

static void EightUsers()
{
    std::vector<QStringList> drawn(8);
    std::atomic<int> sold = 0, received = 0, told = 0;
    std::barrier start(8);
    const TBasisClass& first = NeededSession();
    {
        std::vector<std::jthread> users;
        // ForWorker runs in the starting thread, where a session is in force. The new thread has
        // none until its own SessionScope.
        for (QStringList& numbers : drawn)
            users.emplace_back([&, session = first.ForWorker()] {
                const SessionScope own(session.get());
                start.arrive_and_wait();
                for (int i = 0; i < 10; i++)
                    numbers += NextSerialNumber({.prefix = "Z", .date = Today()});
                for (const auto& [direction, serial, count] : {std::tuple{'C', "S1", &sold}, {'G', "S9", &received}}) {
                    const int line = Movement("TKP-001", direction, 1);
                    // Each user has a line by now, so all eight try to write the same serial at
                    // the same moment.
                    start.arrive_and_wait();
                    try {
                        ReplaceLineSerials({{line, {{serial, 1}}}});
                        ++*count;
                    } catch (const EKorvanWarning& refusal) {
                        told += QString(refusal.what()).startsWith(serial);
                    }
                }
            });
    }
    QSet<QString> distinct;
    for (const QStringList& numbers : drawn)
        distinct += QSet<QString>(numbers.begin(), numbers.end());
    // One S1 can be sold and one S9 received, so 7 users are refused each time: 14 warnings that
    // begin with the serial. The threads were joined at the end of the block above, so the counts
    // are final.
    CHECK(distinct.size() == 80 && sold == 1 && received == 1 && told == 14);
}

static void ByProject()
{
    const int receipt = Movement("TKP-002", 'G', 2), issue = Movement("TKP-002", 'C', 3);
    ReplaceLineSerials({{receipt, {{"OURS", 2}}}});
    Run(QString("update tblsthar set proje_kodu='P1' where inckeyno in ") + KeyList({receipt, issue}));
    // Of the 3 wanted only the 2 of the project are given, though NEW and MID still have stock.
    Parameter("fifoproje='E'");
    RunFifoSerialRecord(issue);
    Same("of the project", LoadLineSerials(issue), "OURS=2");
    Parameter("fifoproje='H'");
}

static void ScannedWithoutWindow()
{
    TSeriListesi serials;
    // OVER never came in. With no window to show that, the refusal has to reach the caller as an
    // exception.
    CHECK_RAISES(
        EKorvanWarning, OpenSerialEntry(Line("TKP-001", 1, 'C'), serials, {.BarkodSeriNo = "OVER", .Show = false}));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    for (const auto test : {Receive, Picking, Checks, RangesAndFiles, Writing, ProductionTree, EightUsers, ByProject,
             ScannedWithoutWindow})
        test();
    return failures;
}
