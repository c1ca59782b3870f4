// Dispatch orders from the menu: built from marked rows, typed, closed and opened.
#include "module/core/session/login.h"
#include "module/dispatch/dialogs/quick_delete_form.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/tests/sample_orders.h"
#include "module/dispatch/rules/risk.h"
#include "module/dispatch/screens/dispatch_form.h"
#include "module/dispatch/screens/state_forms.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "platform/database/test_database.h"

static void ExpectLines(const char* number, const char* expected)
{
    Expect(number,
        Sql("select max(updatekodu)||' '||string_agg(right(siparisno, 1)||'.'||sipkn||'='||trim_scale(sevk_miktar)"
            "||coalesce(sevkhartur, ''), ' ' order by sira) from yuklemeview where fisno = %1",
            PaddedNumber(number)),
        expected);
}

static void EnterHeader(TfrmSevk& form, const char* number)
{
    form.dbNo->SetText(number);
    form.Click(*form.btnIleri);
    CHECK(form.pcSevk->ActivePage() == form.tsKalem);
}

// Order and line number each end with Enter, which moves the focus on towards the quantity; F5
// then stores the line. The focus check at the start proves that the step before has left the form
// ready for another line.
static void TypeLine(TfrmSevk& form, const char* order, const char* line, const char* quantity)
{
    CHECK(form.ActiveControl() == form.dbSipNO);
    form.Type(qPrintable(QString("%1\n%2\n").arg(order, line)));
    CHECK(TypeInto("dbMik", quantity));
    form.Key(VK_F5);
}

// An order is named as in the entry form, and brings its dates once. The second number follows the first one.
static void NamedOrders(TMenuUser& user)
{
    TfrmSevk& form = user.Open<TfrmSevk>(59);
    CHECK(TypeInto("neNo__1", "2\n") && form.neNo.To->Text() == PaddedNumber("2"));
    CHECK(TypeInto("neNo__1", "m7\n") && form.neNo.To->Text() == "M00000000000007");
    form.Type("\n");
    CHECK(form.neTesTar.Dates().to == Today());
    // A date the user has changed must survive a second walk through the number fields, or his own
    // range would be lost.
    form.neTesTar.To->SetDate(Today().addDays(9));
    form.neNo.From->SetFocus();
    form.Type("\n\n");
    CHECK(form.neTesTar.Dates().to == Today().addDays(9));
    // Once the second number differs from the first by the user's own hand, a new first number no
    // longer pulls it along.
    form.neNo.To->SetText("M00000000000009");
    CHECK(TypeInto("neNo__1", "M00000000000008\n") && form.neNo.To->Text() == "M00000000000009");
    form.Close();
}

static void MarkedRows(TMenuUser& user)
{
    TfrmSevk& form = user.Open<TfrmSevk>(59);
    // With his customer blocked, order 2 drops out and the user is told; the two rows that remain
    // are the lines of order 1.
    RunSql("update tblcasabit set c_yedek1 = 'B' where cari_kod = '120002'");
    form.Click(*form.btnGetir);
    user.Heard("120002-");
    CHECK(form.sgSipDetay->RowCount() == 2 && !form.btnOlustur->Enabled());
    RunSql("update tblcasabit set c_yedek1 = null");
    form.Click(*form.btnGetir);
    form.Click(*form.btnHepsi);
    // All three open lines are marked and the first, 1.1, is taken out again, which leaves 1.2 and
    // 2.1 for document 11.
    form.sgSipDetay->ToggleMark(0);
    form.Click(*form.btnOlustur);
    EnterHeader(form, "11");
    ExpectLines("11", "Y 1.2=4 2.1=6");

    user.inDialog = [](TForm& box) {
        box.Type("120002\n");
        box.Click(*dynamic_cast<Tcarikodfrm&>(box).BtOk);
    };
    form.Event([&] { form.Kayitsil->Click(); });
    form.Click(*form.btnSevkTumSakla);
    ExpectLines("11", "E 1.2=4");
    // Only 1.2 has gone out, so 1.1 and 2.1 are listed as open again.
    CHECK(form.pcSevk->ActivePage() == form.tsSip && form.sgSipDetay->RowCount() == 2);
    form.Close();
}

static void TypedLines(TMenuUser& user)
{
    WriteSetting("CARI", "TESLIMCARIGOSTERME", "1");  // the order's own customer still takes his goods
    TfrmSevk& form = user.Open<TfrmSevk>(59);
    form.Click(*form.btnYeni);
    EnterHeader(form, "12");
    TypeLine(form, "1", "1", "11");
    user.Heard("Sipariş miktarı aşıldı.");
    CHECK(form.ActiveControl() == form.dbMik);
    Expect("no header yet", "select count(*) from tblsevkmas where belgeno like '%12'", "0");
    form.dbMik->SetText("3");
    CHECK(TypeInto("dbSipNO"));
    TypeLine(form, "1", "1", "2");
    form.Event([&] { form.KorDSMes(naFirst); });
    // Two lines may draw on the same order line: 8 here beside the 2 of the other use up exactly
    // the 10 ordered.
    form.dbMik->SetText("8");
    form.Click(*form.btnSevkTumSakla);
    ExpectLines("12", "E 1.1=8 1.1=2");

    // A document that is left unfinished goes with its lines.
    form.Click(*form.btnYeni);
    EnterHeader(form, "13");
    TypeLine(form, "2", "1", "1");
    ExpectLines("13", "Y 2.1=1");
    form.Close();
    Expect("unfinished", "select count(*) from tblsevktra where belgeno like '%13'", "0");
}

static void WholeOrders(TMenuUser& user)
{
    // The first line of order 3 is delivered in full, so only 3.2 with its 2 pieces is still open.
    DeliverOrderLine(SaveOrder("3", {{"STK-001", 1}, {"STK-002", 2}}), 1, 1);
    WriteSetting("SEVKYUKLEME", "KUMULE", "1");
    TfrmSevk& form = user.Open<TfrmSevk>(59);
    form.Click(*form.btnGetir);
    form.Click(*form.btnHepsi);
    form.Click(*form.btnOlustur);
    EnterHeader(form, "11");
    user.Heard("ona eklensin mi");
    ExpectLines("11", "E 1.2=4 2.1=6 3.2=2");
    form.Close();
}

static void ClosingAndOpening(TMenuUser& user)
{
    // One character per document in the order of the numbers, '-' where nothing is set: "-K" means
    // 11 open and 12 closed.
    const char* const headers = "select string_agg(coalesce(c_yedek1, '-'), '' order by belgeno) from tblsevkmas";
    auto& byLine = user.Open<TSevkAcKapa_Form>(63);
    // The second line is closed first and the header stays open; only when the first line follows
    // is the whole document closed.
    for (const auto& [row, lines, closed] : {std::tuple(1, "E 1.1=8 1.1=2K", "--"), {0, "E 1.1=8K 1.1=2K", "-K"}}) {
        CHECK(TypeInto("SevkNo", "12\n"));
        byLine.SevkListesi->ToggleMark(row);
        byLine.Click(*byLine.tamam);
        ExpectLines("12", lines);
        Expect("headers", headers, closed);
    }
    byLine.Close();

    auto& byRange = user.Open<TfrmOtomatikSevkAcKapat>(71);
    byRange.Islem_Tipi->SetItemIndex(0);
    byRange.Click(*byRange.btnHepsi);
    // Of the two documents only 12 is closed, so it is the one row offered for opening.
    CHECK(byRange.SevkListesi->RowCount() == 1);
    byRange.Click(*byRange.OkBtn);
    ExpectLines("12", "E 1.1=8 1.1=2");
    Expect("opened", headers, "--");
}

// Five boards of 120 x 80 cm are 4.8 square metres, also after somebody has added a note.
static void Boards(TMenuUser& user)
{
    RunSql("update tblstsabit set olcu_br1 = 'M2' where stok_kodu = 'STK-001'");
    RunSql("update tblsfatuprm set ebat_girilecek = 'E', ebatlar_kaca_bolunsu = '3', miktarnetlestirilsin = 'H'");
    RefreshFatParams();
    SaveOrder("5", {{"STK-001", 100}, {"STK-002", 7}});
    RunSql("update tblsipatra set sthar_gcmik2 = 0.123456 where stok_kodu = 'STK-002'");
    TfrmSevk& form = user.Open<TfrmSevk>(59);
    form.Click(*form.btnYeni);
    EnterHeader(form, "15");
    form.Type("5\n1\n");
    CHECK(TypeInto("Ekalan", "120X80\n") && TypeInto("dbMik", "5\n"));
    form.Key(VK_F5);
    ExpectLines("15", "Y 5.1=4.8");
    // Storing the line again must not convert it again: 4.8 taken times 0.96 once more would give
    // 4.608.
    form.Event([&] { form.KorDSMes(naFirst); });
    form.dbSipNO->SetFocus();
    CHECK(TypeInto("dbKAcik1", "not"));
    form.Key(VK_F5);
    ExpectLines("15", "Y 5.1=4.8");
    form.Key(VK_F5);  // no further line
    ExpectLines("15", "E 5.1=4.8");

    form.Click(*form.btnYeni);
    EnterHeader(form, "16");
    form.Type("5\n2\n");
    form.Key(VK_F5);
    Expect("a second quantity that was not typed",
        "select trim_scale(f_yedek1) from tblsevktra where stokkodu = 'STK-002' order by inckeyno desc", "0,123456");

    // Three of ten chairs in two cases.
    SaveOrder("7", {{"STK-002", 10}});
    RunSql("update tblsipatra set sthar_gcmik2 = 2 where fisno like '%7'");
    form.Type("7\n1\n");
    // The second quantity follows the typed one in proportion: 3 of 10 pieces, with 2 cases for
    // all, give 3 * 2 / 10 = 0.6.
    CHECK(TypeInto("dbMik", "3\n") && form.Gcmik2->AsFloat() == 0.6);
    form.Key(VK_F5);
    Expect("a part", "select trim_scale(f_yedek1) from tblsevktra order by inckeyno desc", "0,6");
    form.Close();

    // Ten lamps in two cases: four of them went out with one, and what is left is in 1.2.
    DeliverOrderLine(SaveOrder("6", {{"STK-001", 10}}), 1, 4);
    RunSql("update tblsipatra set sthar_gcmik2 = 2 where fisno like '%6'");
    TShippingOrder rest(stSevk, GetFatParam(afSSip));
    rest.Open(PaddedNumber("17"));
    TRiskListesi noRisk({}, rest.Prm, rest.Tip);
    rest.AddLines(LinesOfOrders({PaddedNumber("6")}, nullptr), noRisk);
    // The open 6 of 10 pieces take their share of the 2 cases, 6 * 2 / 10 = 1.2.
    CHECK(rest.Lines().size() == 1 && rest.Lines()[0].MIKTAR == 6 && rest.Lines()[0].F_YEDEK1 == 1.2);
}

// The tests share one database and build on each other, so their order matters: WholeOrders adds
// to document 11 from MarkedRows, and ClosingAndOpening works on document 12 from TypedLines.
int main()
{
    // Without buffering, what was printed is not lost if the program crashes.
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const auto session = LogIn({.user = "memur", .password = "memur"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 7);
    SaveOrder("1", {{"STK-001", 10}, {"STK-002", 4}});
    SaveOrder("2", {{"STK-003", 6}}, "120002");
    TMenuUser user;
    SaveOrder("M00000000000007", {{"STK-003", 6}});
    NamedOrders(user);
    // The order with the letter would otherwise add a row to the counts in MarkedRows.
    RunSql("delete from tblsipatra where fisno like 'M%'");
    MarkedRows(user);
    TypedLines(user);
    WholeOrders(user);
    ClosingAndOpening(user);
    Boards(user);
    TFaturaMainForm::End(*session);
    return failures;
}
