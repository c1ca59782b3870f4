// Invoices under the demo company's sales conditions, typed: terms of a line, a further condition, ranges, free goods,
// another condition for a saved invoice, and a turnover budget that runs out. All figures are worked out by hand.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/tests/demo_user.h"

static void ExpectLines(const char* number, const char* expected)  // stock, paid + free, price, discount, days
{
    TSampleDocument stored;
    CHECK(stored.Load(number));
    QStringList lines;
    for (const TGnlKalemPtr& line : stored.fat.FGnlKalemler.KlmList())
        lines += QString("%1 %2+%3 at %4 -%5 in %6")
                     .arg(line->STra_KOD)
                     .arg(line->STra_GCMIK)
                     .arg(line->STra_MALFISK)
                     .arg(line->STra_BF)
                     .arg(line->STra_SatIsk)
                     .arg(line->STra_ODEGUN);
    if (lines.join(", ") != expected)
        std::printf("%s: %s\n instead of %s\n", number, qPrintable(lines.join(", ")), expected), failures++;
}

static void Start(TTypingUser& user, const char* number, const char* condition)
{
    user.Open(1);
    user.Header(number);
    user.Enter("Kosul_Kodu", QString(condition) + '\n');
}

static void Line(TTypingUser& user, const char* stock, const char* quantity)
{
    user.Enter("Kod", QString(stock) + '\n');
    user.Enter("Miktar", QString(quantity) + '\n');
    user.Enter("Kod");
}

static void Finish(TTypingUser& user)
{
    user.Totals();
    user.Confirm();
}

static void Dealer(TTypingUser& user)
{
    Start(user, "1", "YOK");
    CHECK(user.Form()->Kosullar->Kosul_Kodu->Focused() && !user.Form()->UstSB->SimpleText().isEmpty());
    user.Enter("Kosul_Kodu", "BAYI\n");
    user.Enter("Kod");
    CHECK(user.told.last().contains("KAMPANYA"));
    Line(user, "STK-001", "10");
    Line(user, "STK-001", "30");
    Line(user, "STK-002", "5");
    Finish(user);
    ExpectLines("000000000000001",
        "STK-001 10+1 at 100 -5 in 45, STK-001 30+3 at 100 -8 in 45, STK-002 5+0 at 250 -15 in 75, STK-001 0+1 at 100 "
        "-0 in 75");
    Expect("header", "select concat_ws(' ',kosulkodu,odemegunu,trim_scale(gen_isk1o)) from fatuirs",
        "BAYI 52 2");  // (3,710 x 45 + 1,062.50 x 75) / 4,772.50 days
    Expect("the free lamp knows its chairs",
        "select string_agg(a.sira || '-' || b.sira, ' ' order by a.sira) from fatkalemiliski r join sthar a on "
        "a.inckeyno=r.satirinckeyno"
        " join sthar b on b.inckeyno=r.relinckeyno where r.tip='Z'",
        "3-4");
}

static void AnotherCondition(TTypingUser& user)
{
    Start(user, "2", "BAYI");
    Line(user, "STK-001", "4");
    Line(user, "STK-002", "2");
    Finish(user);
    const char* const before = "STK-001 4+0 at 100 -5 in 45, STK-002 2+0 at 250 -15 in 75";
    for (const bool confirmed : {false, true}) {
        user.Open(1)->Type("2\n");
        user.Enter("Kosul_Kodu", "PESIN\n");
        user.Enter("Kod");
        ExpectLines("000000000000002", before);
        if (confirmed)
            Finish(user);
    }
    ExpectLines("000000000000002", "STK-001 4+0 at 100 -15 in 7, STK-002 2+0 at 250 -20 in 7");
    // (340 + 400) x 1.2, without the dealer's general discount
    Expect("repriced",
        "select concat_ws(' ',kosulkodu,odemegunu,trim_scale(geneltoplam)) from fatuirs where fatirs_no like '%2'",
        "PESIN 7 888");
}

static void Turnover(TTypingUser& user)  // fifteen pieces, a tenth of a line at most
{
    const auto sell = [&](const char* number) {
        Start(user, number, "CIRO");
        Line(user, "STK-003", "100");
        Finish(user);
    };
    for (const char* number : {"3", "4", "5"})
        sell(number);
    ExpectLines("000000000000003", "STK-003 90+10 at 80 -0 in 30");
    ExpectLines("000000000000004", "STK-003 95+5 at 80 -0 in 30");
    ExpectLines("000000000000005", "STK-003 100+0 at 80 -0 in 30");
    TSampleDocument first;
    TFaturaDocNumber name(&first.errors);
    CHECK(first.Load("000000000000003") && first.fat.Iptal(&name, true, false, true, fiDefault));
    Start(user, "6", "CIRO");
    user.Enter("Kod", "STK-003\n");
    user.Enter("Miktar", "100");
    user.Totals();  // F5 stores the line, and its price was never passed
    Finish(user);
    ExpectLines("000000000000006", "STK-003 90+10 at 80 -0 in 30");
}

// Where orders draw on the budget: an open one has its ten free pieces, a closed one the five that were delivered, and
// the backup of a revision none.
static void TurnoverOfOrders(TTypingUser&)
{
    Database().run("insert into tblsipatra (sube_kodu, fisno, sthar_ftirsip, kosulkodu, sthar_aciklama, sthar_tarih,"
                   " sthar_gcmik, sthar_malfisk, sthar_htur, firma_dovtut, firma_dovmal) select 0, number, '6', 'CIRO',"
                   " '120001', current_date, 100, 10, state, delivered, free from (values ('C1', 'H', 0, 0),"
                   " ('C2', 'K', 50, 5), ('REV1', 'K', 0, 0)) o (number, state, delivered, free)");
    Expect("drawn",
        "select trim_scale(ciroiskontobul('120001', 'CIRO', '2020-01-01', '2020-01-01', 0, 0, 0, 1, 1, 0, ''))", "15");
}

// The budget of 15 as a discount. It runs out under its own condition: a line that has another one gets nothing of it.
static void TurnoverAsDiscount(TTypingUser& user)
{
    WriteSetting("SIPARIS", "CIROTUTARISK", "E");
    Parameter("satirbazikosul='E', mal_bazi_iskontosu='E', yuzde_sorulsun='E'");
    const auto sell = [&](const char* number, const char* condition) {
        Start(user, number, "CIRO");
        user.Enter("Kod", "STK-003\n");
        user.Enter("Stra_Kosul", QString(condition) + '\n');
        user.Enter("Miktar", "10\n");
        user.Enter("Kod");
        Finish(user);
    };
    sell("7", "PESIN");
    sell("8", "CIRO");
    sell("9", "CIRO");
    ExpectLines("000000000000007", "STK-003 10+0 at 80 -0 in 30");
    ExpectLines("000000000000008", "STK-003 10+0 at 80 -1.5 in 30");
    ExpectLines("000000000000009", "STK-003 10+0 at 80 -0 in 30");
}

int main()
{
    return WorkInDemo(
        {[](TTypingUser&) { Parameter("c_yedek16='E', mal_fazlasi_iskonto='E', vade_gun='E'"); },  // terms of a line
            Dealer, AnotherCondition, Turnover, TurnoverOfOrders, TurnoverAsDiscount});
}
