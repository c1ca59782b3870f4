// An order is approved, partly delivered, re-priced, closed and opened again.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/dispatch/engine/tests/sample_orders.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/orders/dialogs/states/order_closing_form.h"
#include "module/orders/engine/revision/order_revision.h"
#include "module/orders/engine/states/repricing.h"
#include "module/orders/screens/states/approval_form.h"
#include "module/orders/screens/states/range_closing_form.h"
#include "module/orders/screens/states/repricing_form.h"
#include "platform/database/test_database.h"

// The SQL below compares with the stored number, which is padded, while the forms are given the
// short "1" and have to pad it themselves.
static const QString kOrder = PaddedNumber("1");

// The header, the lines, and the movements that delivered them.
static void ExpectStates(const char* what, const char* expected)
{
    Expect(what,
        Sql("select tipi||' '||(select string_agg(sthar_htur, '' order by stra_sipkont) from tblsipatra where fisno = "
            "%1)"
            "||' '||coalesce((select string_agg(sthar_sip_turu, '' order by stra_sipkont) from tblsthar"
            " where sthar_sipnum = %1), '-') from tblsipamas where fatirs_no = %1",
            kOrder),
        expected);
}

static void Approval(TMenuUser& user)
{
    // Type 3 is an order that waits for approval; approving turns it into 2.
    RunSql("update tblsipamas set tipi = 3; update tblsfatuprm set musteri_risk_uyarisi = 'E', alislar_basilsin = 'E'");
    RunSql("delete from tblcarisk; update tblcasabit set cm_borct = 0, cm_alact = 0");
    RunSql("insert into tblcarisk (carikod, risklimiti, siprisko, sipriskdavran) values ('120001', 191, 100, 2)");
    // The parameters are held in memory, so a direct update of tblsfatuprm counts for the forms
    // after this call.
    RefreshFatParams();
    auto& form = user.Open<TSipOnay_form>(49);
    // The number is typed first, then meanwhile changes the database, and then the button is
    // clicked. This plays another user at work while the form is open, so the form has to check
    // again at the click.
    const auto confirm = [&](int operation, const std::function<void()>& meanwhile) {
        form.Islem_Tipi->SetItemIndex(operation);
        CHECK(TypeInto("SiparisNumarasi", "1\n"));
        meanwhile();
        form.Click(*form.tamam);
    };
    confirm(0, [] {});
    user.Heard("Cari Riskli");  // 160 and VAT make 192
    ExpectStates("risky", "3 HHH -");
    // The limit was 191 against a risk of 192 and the order was refused. Raised to exactly 192
    // after the number was typed, it lets the order pass: the limit itself is still allowed, and
    // it is read at the click.
    confirm(0, [] { RunSql("update tblcarisk set risklimiti = 192"); });
    ExpectStates("approved", "2 HHH -");
    // Operation 1 takes the approval back. The deliveries arrive after the number was typed, so
    // the refusal shows that movements are looked for at the click; the header stays 2.
    confirm(1, [] {
        DeliverOrderLine(kOrder, 1, 3);
        DeliverOrderLine(kOrder, 2, 1);
    });
    user.Heard("onayı geri alınamaz");
    ExpectStates("delivered meanwhile", "2 HHH SS");
    form.Close();
    // The later steps run in the same database and must not meet the risk warning.
    RunSql("update tblsfatuprm set musteri_risk_uyarisi = 'H', alislar_basilsin = 'H'");
    RefreshFatParams();
}

static void Repricing(TMenuUser& user)
{
    // Each line gives its price and delivered quantity, followed by the order's total. The 3 and 1
    // come from the deliveries in Approval and must survive a price change. trim_scale drops
    // trailing zeros, so 10.00 compares as 10.
    const QString prices = Sql(
        "select string_agg(trim_scale(sthar_bf)||'/'||trim_scale(coalesce(firma_dovtut, 0)), ' ' order"
        " by stra_sipkont)||' '||(select trim_scale(geneltoplam) from tblsipamas where fatirs_no = %1)"
        " from tblsipatra where fisno = %1",
        kOrder);
    WriteSetting("FATURA", "TESLIMKONTROL", "1");
    auto& form = user.Open<Tsipirsfiyatduzenleme>(15);
    form.belgetipi->UserSelect(2);
    form.Click(*form.tamambtn);
    user.Heard("sayısı: 1");
    Expect("delivered lines keep their price", prices, "10/3 10/1 250/0 768");
    RemoveSetting("FATURA", "TESLIMKONTROL");
    // Now the delivered lines change too: 10*100 + 4*100 + 2*250 = 1900, with VAT 2280.
    form.Click(*form.tamambtn);
    Expect("all lines", prices, "100/3 100/1 250/0 2280");
    user.told.clear();
    // The prices already match, so a second run has to count no line as changed.
    form.Click(*form.tamambtn);
    user.Heard("sayısı: 0");
    SaveOrder("M00000000000005", {{"STK-003", 6}});
    CHECK(TypeInto("BelgeNo__1", "m5\n") && form.BelgeNo.To->Text() == "M00000000000005");
    RunSql("delete from tblsipatra where fisno like 'M%'");
    RunSql("delete from tblsipamas where fatirs_no like 'M%'");
    form.Close();

    RunSql("update tblsipatra set sthar_dovtip = 1, sthar_dovfiat = 5 where stra_sipkont = 3");
    RunSql("update tblsfatuprm set doviz_takip = 'E', doviz_takip_hangisi = 2");
    RunSql("insert into doviz (tarih, sira, dov_alis, dov_satis) values ('2001-06-01', 1, 1, 2)");
    RefreshFatParams();
    TRepricingRun wanted;
    wanted.kind = afSSip;
    wanted.priceKind = pkLineCurrency;
    // No rate exists on or before 31 May, so the run reports one problem and leaves the prices
    // alone.
    wanted.rateDate = DateOf(2001, 5, 31);
    CHECK(Reprice(wanted).problems.size() == 1);
    Expect("no rate", prices, "100/3 100/1 250/0 2280");
    // 2 June has no rate of its own and takes that of 1 June. The selling rate makes 5*2 = 10, and
    // the total 1000 + 400 + 20 = 1420, with VAT 1704.
    wanted.rateDate = DateOf(2001, 6, 2);
    CHECK(Reprice(wanted).problems.isEmpty());
    Expect("at the rate", prices, "100/3 100/1 10/0 1704");
}

static void ByHand(TMenuUser& user)
{
    auto& form = user.Open<TSipAcKapa_Form>(22);
    const auto change = [&](int operation, std::initializer_list<int> rows) {
        form.Islem_Tipi->SetItemIndex(operation);
        CHECK(TypeInto("SiparisNumarasi", "1\n"));
        for (const int row : rows)
            form.SiparisListesi->ToggleMark(row);
        form.Click(*form.tamam);
    };
    // Nothing is marked and the order is open already, so the form answers with a message.
    change(0, {});
    user.Heard("Sipariş Açık !...");
    change(1, {0, 1});
    ExpectStates("two lines closed", "2 KKH KK");
    // The header turns to 1 when the last open line closes, not before.
    change(1, {2});
    ExpectStates("all closed", "1 KKK KK");
    change(0, {1});
    ExpectStates("one of two lines of a stock opened", "2 KHK KS");

    // The answer to the dialog has to be in place before the clicks, because a modal box would
    // otherwise wait. The cast to a reference throws if a different dialog appears.
    user.inDialog = [](TForm& box) { box.Click(*dynamic_cast<TFrmSipKisit&>(box).btnTamam); };
    form.Islem_Tipi->SetItemIndex(0);
    form.Click(*form.chkTumSiparisler);
    form.Click(*form.tumsi);
    form.Click(*form.tamam);
    ExpectStates("all orders opened", "2 HHH SS");
    form.Close();
}

static void ByRanges(TMenuUser& user)
{
    // 7 and 3 lamps are open, and 3 are left in the warehouse; there are no chairs.
    RunSql("insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_gckod, sthar_gcmik, depo_kodu) values (0, "
           "'STK-001', 'G1', 'G', 7, 1)");
    auto& form = user.Open<TfrmOtomatikSiparisAcKapat>(70);
    const auto run = [&](int operation, bool byStock) {
        form.Islem_Tipi->SetItemIndex(operation);
        form.SipStok->SetChecked(byStock);
        form.Click(*form.OkBtn);
    };
    run(1, true);
    ExpectStates("what the stock cannot cover", "2 KHK KS");
    run(1, false);
    ExpectStates("everything", "1 KKK KK");
    // Header and lines must be renumbered together, since the lines find their header by number.
    // Movements keep the old one, so the order has to be named back before ExpectStates reads it.
    const auto number = [](const QString& from, const QString& to) {
        RunSql(Sql("update tblsipamas set fatirs_no = %2 where fatirs_no = %1", from, to));
        RunSql(Sql("update tblsipatra set fisno = %2 where fisno = %1", from, to));
    };
    WriteSetting("IHRACAT", "PROFORMASIPKALSIN", "E");
    number(kOrder, "PRFM00000000001");
    // With the setting on, a number beginning with PRFM is left out of the opening, so the order
    // is still closed once it has its old number again.
    run(0, false);
    number("PRFM00000000001", kOrder);
    ExpectStates("a proforma", "1 KKK KK");
    RunSql("update tblsipamas set c_yedek6 = 'E'");
    form.StokKodu.To->SetText("STK-001");
    run(0, false);
    ExpectStates("the lamps of an export order", "6 HHK SS");
    // Closing every line would normally make the header 1, but an order waiting for approval keeps
    // its 3.
    RunSql("update tblsipamas set tipi = 3");
    run(1, false);
    ExpectStates("waiting for approval", "3 KKK KK");
}

// Their purpose is what the ledger takes them by.
static void ExpenseSlips()
{
    RunSql(Sql("insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_ftirsip, c_yedek6, sthar_gckod, sthar_gcmik,"
               " sthar_sipnum, stra_sipkont, sthar_sip_turu) values (0, 'STK-002', 'C1', '8', 'X', 'C', 1, %1, 3, 'M')",
        kOrder));
    // SetOrderLinesState takes the record keys of the lines, not their line numbers.
    const std::vector<int> lines{
        Value(Sql("select inckeyno from tblsipatra where fisno = %1 and stra_sipkont = 3", kOrder)).toInt()};
    for (const TStateChange change : {TStateChange::Open, TStateChange::Close, TStateChange::Open}) {
        SetOrderLinesState(afSSip, lines, change);
        Expect("its purpose", "select sthar_sip_turu from tblsthar where fisno = 'C1'", "M");
    }
}

// A revision has taken the place of the order: opened again, its goods would leave twice.
static void Revised(TMenuUser& user)
{
    TSampleDocument order(afSSip);
    // closedLines carries closed lines into the revision as well. If loading or revising fails,
    // Tell is called in the same check.
    CHECK((order.Load(qPrintable(kOrder)) && ReviseOrder(order.fat, {.number = "S00000000000002", .closedLines = true}))
        || order.Tell());
    // The replaced order yields no lines at all, which is what keeps the opening by ranges below
    // from reaching it.
    CHECK(ReadOrderLineStates(afSSip, OfOrder(kOrder)).empty());
    auto& form = user.Open<TfrmOtomatikSiparisAcKapat>(70);
    form.Islem_Tipi->SetItemIndex(0);
    form.Click(*form.OkBtn);
    Expect("open", "select string_agg(distinct fisno, ' ') from tblsipatra where sthar_htur = 'H'", "S00000000000002");
}

// The steps share one order and each starts from the state the one before it left, so their order
// matters and none can be run alone. Locals are destroyed in reverse, so the scopes end before the
// session and the session before the database.
int main()
{
    // Unbuffered output is not lost if the test crashes.
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 7);
    SaveOrder("1", {{"STK-001", 10}, {"STK-001", 4}, {"STK-002", 2}});
    RunSql("update tblsipatra set sthar_sip_turu = 'S'");
    TMenuUser user;
    Approval(user);
    Repricing(user);
    ByHand(user);
    ByRanges(user);
    ExpenseSlips();
    Revised(user);
    TFaturaMainForm::End(*session);
    return failures;
}
