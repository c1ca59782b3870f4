// Receipts of issue slips, approved and reversed transfers, and the depot control, on the tables and with two users.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/engine/warehouse/depot_control.h"
#include "module/logistics/engine/warehouse/receipt_of_issue.h"
#include "module/logistics/engine/warehouse/transfer_approval.h"
#include "module/logistics/engine/warehouse/transfer_reversal.h"
#include "module/stock/serials/serial_balances.h"
#include "platform/base/errors.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/test_database.h"

// Runs warehouse operations on a test database and then reads the tables to see what they left.
// Documents are built with TSampleDocument and stored through Save; the operation runs under its
// own ProgramScope, and rows, balances and marks are compared with fixed texts. The tests share
// one database and nothing is cleared between them, so the order in main counts: Reversal asks
// about a transfer that Approvals made, TwoUsers expects the marks Control left, and Parcels and
// Sizes need the settings and the second login that main prepares last.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }
// Pads to the fifteen characters of a document number: "77" becomes 000000000000077.
static QString Number(const char* number) { return QString(number).rightJustified(15, '0'); }

static void Save(TSampleDocument& d)
{
    // The program of the document's kind is in force for the save only; the test then opens the
    // one it is about.
    const ProgramScope program(KindProgram(d.fat.FAltFat));
    CHECK(d.Save() || d.Tell());
}

static QString StockOf(const char* stock, int branch, int depot)
{
    // In minus out, as text. trim_scale drops trailing zeros, so that 4.000 compares equal to "4".
    return Value(Sql("select trim_scale(top_giris_mik - top_cikis_mik) from tblstokph where stok_kodu = %1"
                     " and sube_kodu = %2 and depo_kodu = %3",
        stock, branch, depot));
}

// ---- Slips

static void GiveSerials(TGnlKalem& line, std::initializer_list<const char*> serials)
{
    TSeriListesi list;
    for (const char* serial : serials)
        list.push_back({.SeriNo = serial, .Miktar = 1});
    // A fresh list for each call, so that two lines do not share one.
    line.Seriler = std::make_shared<TSeriListesi>(list);
}

static void MakeSlip(TAltFat kind, const char* number)
{
    TSampleDocument slip(kind);
    slip.Head(number);
    slip.fat.Ust.Cari = {};
    slip.fat.Ust.CikisYeri = 'F';
    slip.fat.Ust.Cari.Kod = QString("120001");
    // Two lines of the same stock, with serials of their own, show whether a copy keeps them
    // apart. 2 x 100 + 1 x 100 + 5 x 60 gives the 600 that Receipts expects.
    slip.Line("TKP-001", 2, 100);
    slip.Line("TKP-001", 1, 100);
    slip.Line("STK-001", 5, 60);
    GiveSerials(*slip.fat.FGnlKalemler.GetKalem(0), {"S1", "S2"});
    GiveSerials(*slip.fat.FGnlKalemler.GetKalem(1), {"S3"});
    for (const TGnlKalemPtr& line : slip.fat.FGnlKalemler.KlmList()) {
        line->Ekalan = QString("120001");
        // Only the issue slip names an order, so that Receipts can see that the receipt made from
        // it does not carry the order on.
        line->STra_SIPNUM = kind == afAmbarC ? "M00000000000001" : "";
        line->STra_SIPKONT = kind == afAmbarC;
    }
    Save(slip);
}

static void Receipts()
{
    // The receipt goes first: it brings in the goods and the serials S1 to S3 that the issue slip
    // takes out again.
    MakeSlip(afAmbarG, "G00000000000001");
    MakeSlip(afAmbarC, "C00000000000001");
    const auto goods = FindIssueSlip("C00000000000001");
    CHECK(goods && goods->date == Today() && goods->depot == 1 && !FindIssueSlip("C00000000000002"));

    const ProgramScope program(1, 47);
    THataForm errors;
    // An issue slip that does not exist gives an empty number and a message in errors, not an
    // exception.
    CHECK(MakeReceiptOfIssue({.issue = "C00000000000009", .receipt = "1"}, errors).isEmpty());
    CHECK(errors.HataMesajiGetir().contains("çıkış fişi yok"));
    const QString made = MakeReceiptOfIssue(
        {.issue = "C00000000000001", .receipt = "77", .date = Today().addDays(-1), .depot = 2}, errors);
    if (made != Number("77"))
        std::printf("%s: %s\n", qPrintable(made), qPrintable(errors.HataMesajiGetir())), failures++;
    Expect("receipt",
        Sql("select concat_ws(' ', ftirsip, yedek, tarih = current_date - 1, trim_scale(bruttutar)) from tblfatuirs"
            " where fatirs_no = %1",
            made),
        "9 X t 600");
    // Each line has its own serials, and no line of an order was delivered by them.
    Expect("its lines",
        Sql("select string_agg(concat_ws(' ', stok_kodu, sthar_gckod, trim_scale(sthar_gcmik), depo_kodu, sthar_sipnum,"
            " (select string_agg(seri_no || gckod, '+' order by seri_no) from tblseritra where stra_inc = l.inckeyno)),"
            " ', ' order by sira) from tblsthar l where fisno = %1",
            made),
        "TKP-001 G 2 2 S1G+S2G, TKP-001 G 1 2 S3G, STK-001 G 5 2");
}

// ---- Transfers

static void MakeTransfer(TAltFat kind, const char* number, const char* order = nullptr)
{
    TSampleDocument transfer(kind);
    transfer.Head(number);
    TUstBilgiler& header = transfer.fat.Ust;
    header.Cari = {};
    header.AmbHarTur = 'B';
    // Only a transfer to the other branch names branches and accounts: out of 0, into 1. A local
    // one stays in its branch and goes to depot 2, as the lines below say.
    if (kind == afDepo) {
        header.GirisCikisKod = {.Cikis = 0, .Giris = 1};
        header.Cari.Kod = QString("120001");
        header.Cari_Kod2 = QString("120002");
    }
    // 4 x 100 + 6 x 50 = 700, the total that Reversal looks for.
    transfer.Line("STK-002", 4, 100);
    transfer.Line("STK-003", 6, 50);
    for (const TGnlKalemPtr& line : transfer.fat.FGnlKalemler.KlmList()) {
        line->Gir_Depo_Kodu = kind == afDepo ? 1 : 2;
        if (order) {
            line->STra_SIPNUM = order;
            line->STra_SIPKONT = 1;
        }
    }
    Save(transfer);
}

static void Approvals()
{
    Run("update tblsfatuprm set dep_trans_onayli = 'E', iskonto3_oranlansin = 'E'");
    ForgetParamQueries();
    MakeTransfer(afDepo, "D00000000000001");
    MakeTransfer(afLokalDepo, "D00000000000002");
    const TReceivedTransfer fromOther{.number = "D00000000000001", .account = "120002"},
        local{.local = true, .number = "D00000000000002", .account = {}};
    // Branch, type and mark of each side: "08X 19X" is the outgoing document in branch 0 and the
    // incoming one in branch 1, both marked X.
    const auto states = [](const char* number) {
        return Value(Sql("select string_agg(concat(sube_kodu, ftirsip, update_kodu), ' ' order by ftirsip) from"
                         " tblfatuirs where fatirs_no = %1",
            number));
    };
    const ProgramScope program(1, 46);
    {
        // Approval of a transfer from the other branch is done by the branch that receives it, so
        // this block works as branch 1; the local one below runs after the block, back in its own
        // branch.
        const BranchScope receiver(1);
        // The receiving depot may have no balance row for this stock yet, or one that is zero;
        // either way nothing has arrived.
        CHECK(StockOf("STK-002", 1, 1) == "0" || StockOf("STK-002", 1, 1) == "none");
        Refused("saklanmış", [&] { CheckTransferApproval(fromOther, false); });
        // The number alone does not find a transfer: the account must be the one the receiver
        // knows it by, here 120002, not the other account of the header.
        Refused("yok", [] { CheckTransferApproval({.number = "D00000000000001", .account = "120001"}, true); });
        // An ordinary slip of the same number has nothing to do with it.
        Run("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, c_yedek6, stok_kodu, sthar_gckod,"
            " sthar_gcmik, depo_kodu) values (1, '9', 'D00000000000001', '120002', 'X', 'STK-001', 'G', 9, 1)");

        // Eight users at once: it happens for one of them.
        CHECK(AtOnce([&] { SetTransferApproval(fromOther, true); }) == 1 && states("D00000000000001") == "08X 19X");
        // The 9 of STK-001 come from the row inserted above. They stay 9 through approval and
        // reversal, which shows that neither touches that slip.
        CHECK(StockOf("STK-002", 1, 1) == "4" && StockOf("STK-003", 1, 1) == "6" && StockOf("STK-001", 1, 1) == "9");
        Refused("onaylanmış", [&] { CheckTransferApproval(fromOther, true); });
        // Its month was posted meanwhile (1/54), and has the goods that go back.
        Run(Sql("insert into tblmuhagec (sube_kodu, entegrefkey, kayittipi) values (0, %1, 1)",
            "01" + Today().toString("yyyyMM") + "2DEPTRANSMUH"));
        // A posted month does not stop the reversal. The returned text names the month, such as
        // 03.2026, and the balances below show that the goods went back all the same.
        CHECK(SetTransferApproval(fromOther, false).contains(Today().toString("MM.yyyy")));
        Run("delete from tblmuhagec where entegrefkey like '%DEPTRANSMUH'");
        CHECK(StockOf("STK-002", 1, 1) == "0" && StockOf("STK-001", 1, 1) == "9");
        CHECK(states("D00000000000001") == "08 19");
    }
    SetTransferApproval(local, true);
    // Both sides lie in branch 0 here, and only the outgoing one gets the mark, unlike the
    // transfer between branches.
    CHECK(states("D00000000000002") == "08X 09" && StockOf("STK-002", 0, 2) == "4");
    SetTransferApproval(local, false);
    CHECK(states("D00000000000002") == "08 09" && StockOf("STK-002", 0, 2) == "0");
    // Puts the parameters back, so that the transfers in Reversal are made without waiting for
    // approval.
    Run("update tblsfatuprm set dep_trans_onayli = 'H', iskonto3_oranlansin = 'H'");
    ForgetParamQueries();
}

// A laptop that is still on its way cannot be sold where it goes; once it is sold there, it does not go back.
static void OnTheirWay()
{
    Run("update tblsfatuprm set iskonto3_oranlansin = 'E', eksi_bakiye_gosterim = 'E', ekside_cikma = 'E'");
    Run("update tblstokparam set gir_ipt_eksibakiyekontrol = 'E'");
    Run("update tblstokdp set c_yedek2 = 'E', eksibakiye = 'E'");
    // Copies the card of TKP-001 in both tables: jsonb_populate_record replaces the stock code and
    // keeps the other columns of the row.
    for (const char* table : {"tblstsabit", "tblstsabitek"})
        Run(Sql("insert into %1 select (jsonb_populate_record(t, '{\"stok_kodu\": \"TKP-009\"}')).* from %1 t"
                " where stok_kodu = 'TKP-001'",
            SqlPiece{table}));
    Run("update tblstsabit set seri_bak = 'E', seri_mik = 'E' where stok_kodu = 'TKP-009'");
    RefreshFatParams();
    ForgetParamQueries();
    // Saves a document for the one serial W1 and returns an empty text when it worked. A refusal
    // may come as false or as an exception; both end up as a message, so the callers need only
    // look at the text.
    const auto move = [](TAltFat kind, const char* number, int depot) {
        TSampleDocument d(kind);
        d.Head(number, kind == afAIrs ? "320001" : "120001");
        if (kind == afLokalDepo)
            d.fat.Ust.Cari = {};
        d.Line("TKP-009", 1, 100);
        TGnlKalem& line = *d.fat.FGnlKalemler.IlkKalem();
        line.DEPO_KODU = int16_t(depot);
        line.Gir_Depo_Kodu = 2;
        GiveSerials(line, {"W1"});
        const ProgramScope program(KindProgram(kind));
        bool saved = false;
        try {
            saved = d.Save();
        } catch (const std::exception& error) {
            d.errors.Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        }
        return saved ? QString() : d.errors.HataMesajiGetir();
    };
    // How often W1 is in the balance of the depot: 1 if it is there, 0 if not.
    const auto there = [](int depot) {
        return std::ranges::count(ReadSerialBalances({.StokKodu = "TKP-009", .Depo = depot}), "W1",
            [](const TSeriBakiye& each) { return each.serial.SeriNo; });
    };
    CHECK(move(afAIrs, "W00000000000001", 1).isEmpty() && there(1) == 1);
    CHECK(move(afLokalDepo, "W00000000000002", 1).isEmpty());
    // Between dispatch and approval the serial is in neither depot, so the sale from depot 2 that
    // follows must fail.
    CHECK(there(1) == 0 && there(2) == 0);
    CHECK(!move(afSIrs, "W00000000000003", 2).isEmpty());

    const ProgramScope program(1, 46);
    const TReceivedTransfer transfer{.local = true, .number = "W00000000000002", .account = {}};
    SetTransferApproval(transfer, true);
    CHECK(there(2) == 1);
    SetTransferApproval(transfer, false);
    CHECK(there(2) == 0);
    SetTransferApproval(transfer, true);
    // The sale refused above, under the same number: the failed attempt left nothing behind that
    // would block it.
    CHECK(move(afSIrs, "W00000000000003", 2).isEmpty() && there(2) == 0);
    // The one piece is sold, so taking the transfer back would bring depot 2 to -1.
    Refused("TKP-009, depo 2: bakiye -1", [&] { SetTransferApproval(transfer, false); });
    // With these parameters off the refusal has another text: it now comes from the serials, not
    // from the balance of the depot.
    Run("update tblsfatuprm set iskonto3_oranlansin = 'H', eksi_bakiye_gosterim = 'H', ekside_cikma = 'H'");
    RefreshFatParams();
    Refused("SERI KAYITLARI", [&] { SetTransferApproval(transfer, false); });  // the card still says so
}

static void Reversal()
{
    // A unit weight of 3 makes 12 for the four pieces of STK-002. That is the toolam figure
    // expected below; the pieces of both lines would add up to 10.
    Run("update tblstsabit set birim_agirlik = 3 where stok_kodu = 'STK-002'");
    MakeTransfer(afLokalDepo, "D00000000000005", "M00000000000001");
    CHECK(IsLocalTransfer("D00000000000005") && !IsLocalTransfer("D00000000000001"));  // that one left the branch
    const ProgramScope program(1, 53);
    THataForm errors;
    // A transfer that left the branch is not reversed: the number comes back empty and the message
    // names it.
    CHECK(ReverseLocalTransfer("D00000000000001", Today(), errors).isEmpty());
    CHECK(errors.HataMesajiGetir().contains("D00000000000001"));
    const QString made = ReverseLocalTransfer("D00000000000005", Today().addDays(-2), errors);
    if (made != "D00000000000006")
        std::printf("%s: %s\n", qPrintable(made), qPrintable(errors.HataMesajiGetir())), failures++;
    Expect("reversed",
        Sql("select concat_ws(' ', yedek, tarih = current_date - 2, trim_scale(toplam_mik), trim_scale(bruttutar)) from"
            " tblfatuirs where ftirsip = '8' and fatirs_no = %1",
            made),
        "D t 12 700");
    // "C2" is out of depot 2 and "G1" into depot 1, the way back of the transfer. The outgoing
    // lines come first, then the incoming ones, and none carries the order of the original.
    Expect("its lines",
        Sql("select string_agg(concat_ws(' ', stok_kodu, sthar_gckod || depo_kodu, trim_scale(sthar_gcmik),"
            " sthar_sipnum), ', ' order by inckeyno) from tblsthar where fisno = %1",
            made),
        "STK-002 C2 4, STK-003 C2 6, STK-002 G1 4, STK-003 G1 6");

    // What went out with an e-waybill comes back with the next one of its series.
    Run("insert into tbleirsseri (seri) values ('TRF')");
    MakeTransfer(afLokalDepo, "TRF000000000001");
    // The mark of an e-waybill and the second account are written straight into the saved row; the
    // reversal must take over both.
    Run("update tblfatuirs set ebelge = 1, cari_kod2 = '120001' where fatirs_no = 'TRF000000000001'");
    const QString electronic = ReverseLocalTransfer("TRF000000000001", Today(), errors);
    Expect("as an e-waybill",
        Sql("select concat_ws(' ', fatirs_no, ebelge, cari_kod2) from tblfatuirs where ftirsip = '8' and fatirs_no = "
            "%1",
            electronic),
        "TRF000000000002 1 120001");
}

// ---- The depot control

struct TWaybillLine {
    const char* stock;
    // The free pieces are part of quantity: 10 with 2 free is stored as 8 and 2 free.
    double quantity, price, free = 0;
    // The line of order M00000000000009 that this one delivers; zero means it belongs to no order.
    int ofOrder = 0;
};

static void MakeWaybill(const char* number, std::initializer_list<TWaybillLine> lines, const char* customer = "120001")
{
    TSampleDocument waybill(afSIrs);
    waybill.Head(number, customer);
    waybill.fat.Ust.Kod2 = 'Z';
    for (const TWaybillLine& line : lines) {
        waybill.Line(line.stock, line.quantity - line.free, line.price);
        waybill.fat.FGnlKalemler.SonKalem()->STra_MALFISK = line.free;
        if (line.ofOrder) {
            waybill.fat.FGnlKalemler.SonKalem()->STra_SIPNUM = QString("M00000000000009");
            waybill.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = line.ofOrder;
        }
    }
    Save(waybill);
}

static QStringList Take(TDepotControl& control, const QString& customer = "120001")
{
    // The list owns the waybills and the control gets bare pointers, so the list has to live until
    // Take returns. What comes back are the numbers that could not be taken.
    const auto open = ListOpenWaybills(afSIrs, {}, customer);
    std::vector<TOpenWaybill*> all;
    for (const auto& waybill : open)
        all.push_back(waybill.get());
    return control.Take(afSIrs, all);
}

// One word for each waybill: last digit, kod2, then k once the control is accepted (-1) or i while
// somebody counts (above zero). "1Zk" is an accepted first waybill. Numbers ending in the same
// digit look alike, so the tests that use two-digit numbers run after those that read this.
static QString Marks()
{
    return Value(
        "select string_agg(concat(right(fatirs_no, 1), kod2, case when kontroleden = -1 then 'k' when kontroleden > 0"
        " then 'i' end), ' ' order by fatirs_no) from tblfatuirs where ftirsip = '3' and fatirs_no like 'R%'");
}

static void CountAll(TDepotControl& control)
{
    const auto count = [&](const char* code, int pieces, TCount expected) {
        if (control.Count(code, pieces) != expected)
            std::printf("%s x %d\n", code, pieces), failures++;
    };
    count("STK-001", 9, TCount::Done);    // the first line has room for ten
    // A count is not split over lines. The first has one place left and the second four, so all
    // three go to the second, and each has one place left. That is why the next two find no room.
    count("STK-001", 3, TCount::Done);    // the second takes them
    count("STK-001", 2, TCount::NoRoom);  // and has one place left
    // Taken off the first line, which goes from 9 to 8, as the accepted quantities in Control
    // show.
    count("STK-001", -1, TCount::Done);   // one too many
    count("YOK", 1, TCount::UnknownStock);
    count("STK-004", 1, TCount::UnknownStock);  // there is one, but not here
    count("8690000000777", 1, TCount::Done);    // a carton of twelve
    count("STK-005", 1, TCount::Done);
}

static void Control()
{
    TSampleDocument order(afSSip);
    order.Head("M00000000000009");
    order.fat.Ust.Siparis_Test = order.fat.Ust.FiiliTarih = order.fat.Ust.Tarih;
    order.Line("STK-001", 20, 100);
    order.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = 1;
    Save(order);
    Run("insert into tblstokbar (barkod, stok_kodu, i_yedek1) values ('8690000000777', 'STK-003', 2);");
    // One to twelve: a single scan of that barcode counts 12 pieces, half of the 24 chairs on the
    // first waybill.
    Run("update tblstsabit set pay_1 = 1, payda_1 = 12 where stok_kodu = 'STK-003'");
    MakeWaybill("R00000000000001", {{"STK-001", 10, 100, 2, 1}, {"STK-002", 4, 250}, {"STK-003", 24, 80}});
    // The order has a freight of 40 for twenty lamps, and this waybill carries 20 of it for its
    // ten.
    Run("update tblsipamas set fat_altm1 = 40; update tblfatuirs set fat_altm1 = 20 where fatirs_no like 'R%1'");
    MakeWaybill("R00000000000002", {{"STK-001", 4, 100}, {"STK-005", 1, 10}});
    MakeWaybill("R00000000000003", {{"STK-002", 7, 250}});
    // What the order line counts as delivered. It includes the free pieces: 8 + 2 gives 10.
    const auto delivered = [] {
        return Value("select trim_scale(firma_dovtut) from tblsipatra where fisno like 'M%9'");
    };
    CHECK(delivered() == "10" && Marks() == "1Z 2Z 3Z");

    const ProgramScope program(1, 55);
    TDepotControl control;
    // 3 + 2 + 1 lines. The marks turn to i in the table, and from then on the waybills are no
    // longer offered as open.
    CHECK(Take(control).isEmpty() && control.Lines().size() == 6 && Marks() == "1Zi 2Zi 3Zi");
    CHECK(ListOpenWaybills(afSIrs, {}, "120001").empty());
    // Giving up restores the marks and empties the control, which can then take the same waybills
    // again.
    control.Release();
    CHECK(Marks() == "1Z 2Z 3Z" && control.Lines().empty());

    CHECK(Take(control).isEmpty());
    // Read while the waybills are booked in full, so that the difference after Accept is just what
    // did not go.
    const QString before = StockOf("STK-001", 0, 1);
    CountAll(control);
    control.Accept();
    CHECK(Marks() == "1Zk 2Zk" && control.Lines().empty());  // nothing of the third was there
    Expect("lines",
        "select string_agg(concat_ws(' ', right(fisno, 1), stok_kodu, trim_scale(sthar_gcmik), "
        "trim_scale(sthar_malfisk)),"
        " ', ' order by fisno, sira) from tblsthar where sthar_ftirsip = '3' and fisno like 'R%'",
        "1 STK-001 8 0, 1 STK-003 12 0, 2 STK-001 3 0, 2 STK-005 1 0");
    // 8 x 100 + 12 x 80 = 1760, and 3 x 100 + 1 x 10 = 310: the totals follow the counted
    // quantities.
    Expect("totals",
        "select string_agg(trim_scale(bruttutar) || '+' || trim_scale(kdv), ' ' order by fatirs_no) from tblfatuirs "
        "where"
        " ftirsip = '3' and fatirs_no like 'R%'",
        "1760+256 310+60.1");
    // 40 x 8 / 20 = 16.
    Expect("freight of eight lamps of twenty",
        "select trim_scale(fat_altm1) from tblfatuirs where fatirs_no like 'R%1'", "16");
    // Fourteen lamps were booked out on the two waybills and eleven went, so three return to
    // stock. The order falls from 10 to 8.
    CHECK(delivered() == "8" && StockOf("STK-001", 0, 1).toDouble() == before.toDouble() + 3);
    CHECK(ListOpenWaybills(afSIrs, {}, "120001").empty());
}

static void SerialsComeShort()
{
    const auto save = [](TAltFat kind, const char* number) {
        TSampleDocument document(kind);
        document.Head(number, "320001");
        document.Line("TKP-001", 3, 100);
        GiveSerials(*document.fat.FGnlKalemler.GetKalem(0), {"K1", "K2", "K3"});
        Save(document);
    };
    // The receipt brings in the serials that the waybill then sends out.
    save(afAIrs, "R00000000000010");
    save(afSIrs, "R00000000000011");
    const ProgramScope program(1, 55);
    TDepotControl control;
    CHECK(Take(control, "320001").isEmpty() && control.Count("TKP-001", 2) == TCount::Done);
    int asked = 0;
    // The callback leaves all three serials for a count of two, so the choice fails and Accept is
    // not reached.
    CHECK(!control.ChooseSerials([&](const TSeriKalemi&, TSeriListesi&) { asked++; }));  // he goes back to the count
    const auto withoutSecond = [&](const TSeriKalemi& line, TSeriListesi& serials) {
        CHECK(line.Miktar == 2 && line.Depo == 1 && line.Gc == 'C' && serials.size() == 3);
        serials.erase(serials.begin() + 1);
        asked++;
    };
    // The first call asks and gets two serials for two pieces; the second finds the choice made
    // and does not ask again. With the call above that makes two questions.
    CHECK(control.ChooseSerials(withoutSecond) && control.ChooseSerials(withoutSecond) && asked == 2);
    control.Accept();
    Expect("serials that went",
        "select string_agg(seri_no, ' ' order by seri_no) from tblseritra s join tblsthar l on l.inckeyno = stra_inc"
        " where fisno = 'R00000000000011'",
        "K1 K3");
}

static void CellsComeShort()
{
    MakeWaybill("R00000000000012", {{"STK-003", 8, 80}}, "320001");
    Run("insert into tbldephucre (sube_kodu, depo_kodu, hucrekodu) values (0, 1, 'H1'), (0, 1, 'H2')");
    // Nine pieces went into each cell, and 5 from H1 and 3 from H2 make up the 8 of the waybill.
    // Only the outgoing rows are tied to its line, through stharinc.
    Run("insert into tbldephar (stokkodu, hucrekodu, gc, netmiktar, stharinc) select 'STK-003', cell, gc, quantity,"
        " case gc when 'C' then inckeyno end from tblsthar, (values ('H1', 'G', 9), ('H2', 'G', 9), ('H1', 'C', 5),"
        " ('H2', 'C', 3)) m (cell, gc, quantity) where fisno = 'R00000000000012'");
    const ProgramScope program(1, 55);
    TDepotControl control;
    CHECK(Take(control, "320001").isEmpty() && control.Count("STK-003", 6) == TCount::Done);
    control.Accept();
    // Six of eight were counted. The two missing come off H2, from 3 to 1, and H1 keeps its 5:
    // "H15" is cell H1 with 5.
    Expect("cells",
        "select string_agg(hucrekodu || trim_scale(netmiktar), ' ' order by hucrekodu) from tbldephar where gc = 'C'",
        "H15 H21");
}

static void TwoUsers()
{
    MakeWaybill("R00000000000004", {{"STK-002", 5, 250}}, "120002");
    MakeWaybill("R00000000000005", {{"STK-002", 2, 250}}, "120002");
    const ProgramScope program(1, 55);
    // Must outlive the pointers in both, which are used until the end of the test, by the other
    // threads too.
    const auto listed = ListOpenWaybills(afSIrs, {}, "120002");
    const std::vector<TOpenWaybill*> both{listed[0].get(), listed[1].get()};
    TDepotControl control;
    TCoreThread([&] {
        // Not released on purpose: the thread ends with the mark still in the table, as when a
        // program dies.
        TDepotControl other;
        CHECK(other.Take(afSIrs, {both[0]}).isEmpty() && other.Lines().size() == 1);
        TCoreThread([&] {  // the first user still counts
            CHECK(ListOpenWaybills(afSIrs, {}, "120002").size() == 1);
            TDepotControl late;
            // Taking is not all or nothing: the waybill in use is returned by number and the other
            // one is taken. It is released again, so that only the fourth stays marked.
            CHECK(late.Take(afSIrs, both) == QStringList{"R00000000000004"} && late.Lines().size() == 1);
            late.Release();
        })
            .Wait();
    }).Wait();
    // His program is gone, and nobody released anything. The server needs a moment to see it.
    while (
        Value("select count(*) from pg_stat_activity where pid = (select kontroleden from tblfatuirs where fatirs_no ="
              " 'R00000000000004')")
        != "0")
        std::this_thread::yield();
    // The fourth still has its i, but the server process whose number it holds is gone, so it is
    // offered again and the next Take gets it.
    CHECK(Marks() == "1Zk 2Zk 4Zi 5Z" && ListOpenWaybills(afSIrs, {}, "120002").size() == 2);
    CHECK(control.Take(afSIrs, both).isEmpty());
    CHECK(control.Count("STK-002", 5) == TCount::Done && control.Count("STK-002", 2) == TCount::Done);

    // The line shrinks from 2 to 1 after it was taken and counted. Accept notices, names the stock
    // and writes nothing, not even for the waybill that did not change.
    Run("update tblsthar set sthar_gcmik = 1 where fisno = 'R00000000000005'");
    Refused("STK-002", [&] { control.Accept(); });
    CHECK(Marks() == "1Zk 2Zk 4Zi 5Zi" && control.Lines().size() == 2);  // nothing of it, and the count is still there
    // Here the claim itself is lost: the mark no longer belongs to this control, and the refusal
    // names the waybill.
    Run("update tblfatuirs set kontroleden = 0 where fatirs_no = 'R00000000000005'");
    Refused("R00000000000005", [&] { control.Accept(); });
    control.Release();
    CHECK(Marks() == "1Zk 2Zk 4Z 5Z");
}

// Two lamps and three chairs in each.
static void AddParcels(TGnlFat& document, double parcels, double free)
{
    TGnlKalem line;
    CHECK(document.KalemBulVeGetir("KOLI", 1, true, line, nullptr) && line.KoliStok);
    // A parcel line keeps its quantity and free pieces in fields of its own; the query in Parcels
    // reads those for rows with l_yedek9 = -1 and the ordinary ones for the contents.
    line.STra_GCMIK2 = parcels;
    line.KKMalF = free;
    line.STra_BF = line.Yed_Bf = 100;
    line.DEPO_KODU = 1;
    document.Parcels.KarmaKoliIsle(line, true, afSSip);
}

static void Parcels()
{
    TSampleDocument waybill(afSIrs);
    waybill.Head("R00000000000007", "320001");
    AddParcels(waybill.fat, 5, 1);
    AddParcels(waybill.fat, 2, 0);
    Save(waybill);
    const ProgramScope program(1, 55);
    TDepotControl control;
    // Six rows are stored, but only the two parcel lines are there to count; the stocks inside are
    // unknown to the control, as the next check shows.
    CHECK(Take(control, "320001").isEmpty() && control.Lines().size() == 2);
    CHECK(control.Count("STK-001", 1) == TCount::UnknownStock && control.Count("KOLI", 5) == TCount::Done);
    CHECK(control.Count("KOLI", 2) == TCount::Done);  // the first line lacks its free one only
    control.Accept();
    // The contents follow the parcels counted: 5 x 2 = 10 and 5 x 3 = 15, then 2 x 2 = 4 and 2 x 3
    // = 6.
    Expect("parcels",
        "select string_agg(concat_ws(' ', stok_kodu, trim_scale(case l_yedek9 when -1 then sthar_gcmik2 else "
        "sthar_gcmik"
        " end), trim_scale(case l_yedek9 when -1 then kkmalf else sthar_malfisk end)), ', ' order by sira) from "
        "tblsthar"
        " where fisno = 'R00000000000007'",
        "KOLI 5 0, STK-001 10 0, STK-002 15 0, KOLI 2 0, STK-001 4 0, STK-002 6 0");
}

// The barcode of a size counts that one.
static void Sizes()
{
    MakeWaybill("R00000000000008", {{"STK-002", 10, 100}, {"STK-002", 5, 100}}, "320001");
    // The quantities tell the two lines apart: the ten become size L, the five size M.
    Run("update tblsthar set yapkod = case sthar_gcmik when 10 then 'L' else 'M' end where fisno = 'R00000000000008'");
    Run("insert into tblstokbar (barkod, stok_kodu, yapkod) values ('8690000000791', 'STK-002', 'M'),"
        " ('8690000000792', 'STK-002', 'S')");
    const ProgramScope program(1, 55);
    TDepotControl control;
    CHECK(Take(control, "320001").isEmpty() && control.Lines().size() == 2);
    int row = -1;
    CHECK(control.Count("8690000000791", 3, &row) == TCount::Done && control.Lines()[size_t(row)]->YapKod == "M");
    // M has 2 of its 5 places left. The ten of L are free, but a barcode with a size does not
    // spill over to another one.
    CHECK(control.Count("8690000000791", 3) == TCount::NoRoom);
    CHECK(control.Count("8690000000792", 1) == TCount::UnknownStock);  // none came
    // The plain stock code names no size and goes to the first line with room, the L one; row is
    // its index in Lines.
    CHECK(control.Count("STK-002", 2, &row) == TCount::Done && row == 0);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddBranch();
    // Depot 2 of branch 0 is where the receipt and the local transfers go; an existing one is kept
    // as it is.
    Run("insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye, c_yedek2) values"
        " (0, 2, 'İkinci', 'H', 'E', 'E') on conflict do nothing");
    Receipts();
    Approvals();
    Reversal();
    Control();
    TwoUsers();
    SerialsComeShort();
    CellsComeShort();
    OnTheirWay();

    Run("update tblparam set karma_koli = 'E'; update tblstokparam set esnekyap = 'E'");
    // KOLI becomes a copy of the STK-001 card in both tables, with b_yedek7 set; its contents
    // follow in tblstokkoli, two of STK-001 and three of STK-002.
    for (const char* table : {"tblstsabit", "tblstsabitek"})
        Run(Sql(
            "insert into %1 select (jsonb_populate_record(t, '{\"stok_kodu\": \"KOLI\", \"b_yedek7\": 1}')).* from %1 t"
            " where stok_kodu = 'STK-001'",
            SqlPiece{table}));
    Run("insert into tblstokkoli (kolistok_kodu, bilesenstok_kodu, miktar, oran, bilesenozelfiyat) values"
        " ('KOLI', 'STK-001', 2, 25, 'E'), ('KOLI', 'STK-002', 3, 75, 'E')");
    // Logged in after the parameters changed, so that Parcels and Sizes work in a session that
    // began with them.
    const auto withParcels = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope instead(withParcels.get());
    Parcels();
    Sizes();
    return failures;
}
