// The closing of open items: its rules, its screen from the menu and after an invoice, and two users at once.
#include "module/banking/dialogs/open_items/closing_form.h"
#include "module/banking/engine/open_items/closings.h"
#include "module/banking/engine/open_items/document_link.h"
#include "module/banking/engine/open_items/in_use_marks.h"
#include "module/banking/engine/payments/tests/sample_receipts.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/banking/screens/open_items/tests/open_item_accounts.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "platform/database/test_database.h"
#include <QScopedValueRollback>
#include <latch>
#include <list>

// What the program said or asked since the last Heard. Main prints what is left when a test has
// failed.
static QStringList told;
// The reply to every question. A test that changes it sets it back, because the following tests
// rely on mrYes.
static int answer = mrYes;
// Plays the user in a window that is run through the prepared answers; forms opened from the menu
// are driven directly instead.
static std::function<void(TForm&)> inWindow;

// Empties the list whatever the outcome, so the next call judges only what was said after this
// one.
static bool Heard(const char* words) { return std::exchange(told, {}).join('\n').contains(words); }

// Pairs are written as debit-credit:amount, with the credit's own amount behind a slash where the
// two differ, as in 1-2:50/1500. The second query holds the rule between the tables: the closed
// amount of a movement equals the sum of its pairs, counted in the debit's amount for a debit and
// in the credit's for a credit.
static void ExpectPairs(const char* expected)
{
    Expect("pairs",
        "select coalesce(string_agg(borcno||'-'||alacakno||':'||tutar::float8||case when tutar <> tutar_alacak then"
        " '/'||tutar_alacak::float8 else '' end, ' ' order by borcno, alacakno), '') from tblozelhesap",
        expected);
    Expect("closed amounts",
        "select count(*) from tblcahar where coalesce(kapatilmis_tutar, 0) <> (select coalesce(sum(case when borcno ="
        " inc_key_number then tutar else tutar_alacak end), 0) from tblozelhesap where inc_key_number in (borcno, "
        "alacakno))",
        "0");
}

static void Matching()
{
    // The first case shows the order: debit 1 of 100 takes 80 from credit 3 and 20 from credit 4,
    // then debit 2 takes its 50 from credit 4, of which 30 stay open.
    const struct {
        std::vector<TSampleMovement> rows;
        // The days between due dates are averaged by the amounts closed. With 50 at 0 days and 50
        // at 20 days the average is 10, which is still allowed; with 49 and 51 it is 10.2, which
        // is refused. The full 500 of the last credit does not count.
        TClosingRules rules;
        const char* result;  // the pairs, or words of the refusal
    } cases[] = {{{{100}, {50}, {-80}, {-80}}, {}, "1-3:80 1-4:20 2-4:50"},
        {{{0.3}, {-0.1}, {-0.2}, {-5}}, {}, "1-2:0.1 1-3:0.2"},  // no pair of what binary fractions leave
        {{{100, 0, "P1"}, {-40, 0, "p1"}, {-60, 0, "P2"}}, {}, "1-2:40 1-3:60"},
        {{{100, 0, "P1"}, {-40, 0, "p1"}, {-60}}, {.ByProject = true}, "Proje"},
        {{{100}, {-4000, 0, "", 100}}, {}, "Döviz"}, {{{100}, {-100, 10}}, {.OptionDays = 10}, "1-2:100"},
        {{{100}, {-100, 11}}, {.OptionDays = 10}, "opsiyon"},
        {{{100}, {-50, 0}, {-500, 20}}, {.OptionDays = 10}, "1-2:50 1-3:50"},  // weighted by what is closed
        {{{100}, {-49, 0}, {-500, 20}}, {.OptionDays = 10}, "opsiyon"}};
    for (const auto& [movements, rules, result] : cases) {
        SetMovements("120201", movements);
        // The picked rows below are bare pointers into these two lists, which therefore have to
        // live until the pairs are saved.
        const TOpenRows debits = ListCustomerRows({{"120201"}}, true), credits = ListCustomerRows({{"120201"}}, false);
        TPickedRows driving, others;
        for (const TOpenRows* side : {&debits, &credits})
            for (const auto& row : *side)
                (row->IsDebit() ? driving : others).push_back(row.get());
        try {
            SaveClosings(ListeleriEsle(driving, others, rules));
            ExpectPairs(result);
        } catch (const EKorvanWarning& refusal) {
            // Catches an unexpected refusal as well, since its message does not contain the
            // expected pairs.
            CHECK(QString(refusal.what()).contains(result));
        }
    }
}

static void OptionDays()
{
    // Writes the choice next to a fixed number of 7 days and returns what the rules make of it for
    // customer 120200.
    const auto days = [](const char* choice) {
        Run(Sql("delete from tblcariparam; insert into tblcariparam (ozhes_opsiyon, ozhes_sabitgun) values (%1, 7)",
            choice));
        // Parameters that were read before would otherwise answer for the new row.
        ForgetParamQueries();
        return TClosingRules::Of("120200").OptionDays;
    };
    Run("update tblcasabitek set l_yedek1 = 12, kull1s = 'çok'");
    // "0" means no option days and "1" the fixed number. A column name takes the customer's value
    // from tblcasabitek, and an empty column counts as 0.
    CHECK(!days("0") && days("1") == 7 && days("L_YEDEK1") == 12 && days("I_YEDEK1") == 0);
    // A column that holds a word instead of a number is refused, and so is anything that is not a
    // column's name.
    CHECK_RAISES(EKorvanWarning, days("KULL1S"));
    CHECK_RAISES(EKorvanWarning, days("(select 5)"));
}

static void Lists()
{
    SetMovements("120201", {{100, 5, "P1"}, {4000, 0, "P2", 100}, {70, 9}, {-70, 0, "P1"}, {-30}, {-30, 0, "P2"}});
    // Leaves 0.004 of the 70 open. That is less than a cent, so row 3 has to count as closed in
    // the cases below.
    SaveClosings({{3, 4, 69.996, 69.996}});
    // Joins the keys without a separator, which is clear as long as they have one digit, and so
    // compares the order of the rows too.
    const auto keys = [](const TOpenRows& rows) {
        QString text;
        for (const auto& row : rows)
            text += QString::number(row->IncKeyNo);
        return text;
    };
    // Without a filter the rows come by due date: key 2 is due on 1 March, key 1 on the 6th and
    // key 3 on the 10th. The range starts on the 6th and includes it. By recording date all are
    // equal, and the keys decide.
    const std::pair<TCustomerRowFilter, const char*> cases[] = {{{}, "213"}, {{.State = TBalanceState::Open}, "21"},
        {{.State = TBalanceState::Closed}, "3"}, {{.SortedBy = TRowDate::Recorded}, "123"},
        {{.Range = {DateOf(2026, 3, 6), {}}}, "13"}, {{.Currencies = {"0"}}, "13"}, {{.Currencies = {"1"}}, "2"},
        {{.Projects = {"P1", "P2"}}, "21"}, {{.Restriction = "BORC < 90 Or BORC > 900", .Order = "BORC"}, "32"}};
    for (auto [filter, expected] : cases) {
        filter.Customers = {"120201"};
        CHECK(keys(ListCustomerRows(filter, true)) == expected);
    }
    // Row 2 comes first. Its balance is in its own currency, 100, and not the 4,000 lira it is
    // worth.
    CHECK(ListCustomerRows({{"120201"}}, true).at(0)->Bakiye == 100);  // dollars

    const TDocumentRows document{"120201", true, {1}};
    // Credit 4 is missing because it was used up by the closing above.
    CHECK(keys(ListCounterRows(document, ListDocumentRows(document))) == "56");
    // Once the document's row carries a baglanti_no, only credits with the same number are
    // offered: 6 stays and 5, without one, drops out.
    Run("update tblcahar set baglanti_no = 9 where inc_key_number in (1, 6)");
    CHECK(keys(ListCounterRows(document, ListDocumentRows(document))) == "6");

    TSampleDocument difference;
    difference.Head("A00000000000009", "120201");
    difference.Line("STK-001", 1, 100);
    // The saved invoice adds a fourth debit. Marked as fgKurFarkiFat, it is no longer listed.
    CHECK(difference.Save() && ListCustomerRows({{"120201"}}, true).size() == 4);
    Run("update tblfatuirs set externalrefid = 'fgKurFarkiFat'");
    CHECK(keys(ListCustomerRows({{"120201"}}, true)) == "213");

    // An account in lira counts the dollars of an invoice as lira, also where each currency is closed by itself.
    Run("update tblcariparam set ozhes_dovtip = 'E'");
    ForgetParamQueries();
    SetMovements("120200", {{4230, 0, "", 100}, {-1000}, {-423, 0, "", 10}});
    const TDocumentRows invoice{"120200", true, {1}};
    CHECK(keys(ListCounterRows(invoice, ListDocumentRows(invoice))) == "23");
}

static void Documents()
{
    // This row is what makes 0615P a payment below, while 0615X, which has none, is a collection.
    Run("insert into tblodeme (sube_kodu, entegrefkey) values (0, '0615P')");
    // The kind of movement, its key and its text, and the document they lead to; empty braces mean
    // that there is none. Kind and text matter as much as the key: 011N7 gives nothing for kind A,
    // and the text YADESY 5 takes the voucher away from a key that has one without it.
    const std::tuple<char, const char*, const char*, TMovementSource> cases[] = {{'A', "011N7", "", {}},
        {'B', "011N7C", "Satış faturası", {ActSatFat, {"GD7", "C"}}},
        {'C', "012N7C", "İade Alış faturası", {ActAlisFat, {"GD7", "C"}}},
        {'B', "016N7C", "Müşteri siparişi", {ActMSip, {"GD7", "C"}}},
        {'B', "017N7C", "Satıcı siparişi", {ActSSip, {"GD7", "C"}}},
        {'K', "11000000GD00000007", "", {ActGenelDekont, {"GD", "7"}}},
        {'K', "11000000FT00000007", "", {ActGenelGiderCariHesapFatura, {"FT", "00000007"}}},
        {'K', "11000000GD00000007", "YADESY 5", {}}, {'D', "0615X", "", {ActHizliTahsilat, {"GD7", "C", "5"}}},
        {'D', "0615P", "", {ActHizliOdeme, {"GD7", "C", "5"}}},
        {'D', "06170000000001", "", {ActHizliOdeme, {"GD7", "C", "0"}}}, {'D', "011N7K", "", {ActSatFat, {"GD7", "C"}}},
        {'D', "06KG26030112345678", "", {ActKasaKayit, {"", "G", "K", "12345678"}}},
        {'G', "09X", "", {ActMcekDevir, {"GD7"}}}, {'K', "37014X", "", {}}, {'B', "X", "", {}}};
    for (const auto& [kind, key, text, expected] : cases)
        CHECK(SourceOfMovement({.IncKeyNo = 5,
                  .CariKod = "C",
                  .BelgeNo = "GD7",
                  .Aciklama = text,
                  .EntRefKey = key,
                  .HareketTuru = kind})
            == expected);
}

// A cash invoice of 4,800 lira, or 120 dollars at 40, and what its payments close: of the debit/of the credit.
static void PaidAtOnce()
{
    // All are worth 4,800 lira or half of it at a rate of 40, so that only the currencies differ
    // between the cases.
    const TTahsilatList lira{.Tutar = 4800}, dollars{.DovTip = 1, .DovTutar = 120, .Kur = 40, .Tutar = 4800},
        halfLira{.Tutar = 2400}, halfDollars{.DovTip = 1, .DovTutar = 60, .Kur = 40, .Tutar = 2400};
    // Each side is closed in its own currency: 60/2400 means 60 dollars of the invoice against
    // 2,400 lira of a payment. An empty list of payments still expects the invoice to be closed in
    // full.
    const struct {
        bool foreign;
        std::vector<TTahsilatList> payments;
        const char* closed;
    } cases[] = {{false, {lira}, "4800/4800"}, {true, {dollars}, "120/120"}, {true, {lira}, "120/4800"},
        {true, {halfDollars, halfLira}, "60/60 60/2400"}, {true, {halfLira, halfDollars}, "60/2400 60/60"},
        {false, {dollars}, "4800/120"}, {false, {}, "4800/4800"}, {true, {}, "120/120"}};
    Run("update doviz set dov_alis=40, dov_satis=40, eff_alis=40, eff_satis=40 where sira=1");
    // The running number gives every case an invoice number of its own.
    for (int number = 0; const auto& c : cases) {
        Run("delete from tblozelhesap; delete from tblcahar");
        TSampleDocument d;
        d.fat.Prm.KAPALIFATURACARI = d.fat.Prm.DOVIZ_TAKIP = 'E';
        d.fat.Prm.HIZLITAHSILAT = c.payments.empty() ? 'H' : 'E';
        d.Head(qPrintable(QString("T%1").arg(++number, 14, 10, QChar('0'))), "120201");
        d.fat.Ust.Tipi = ftKapali;
        d.Line("STK-001", 1, 4000);
        if (c.foreign) {
            // Line and header both have to name the currency; 100 dollars here become the 120 of
            // the total.
            d.fat.FGnlKalemler.GetKalem(0)->STra_DOVTIP = d.fat.Ust.DovizTip = 1;
            d.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT = 100;
        }
        TKartListe payments{.Satirlar = c.payments};
        // The closing follows the save, whose movements it pairs. Tell is reached only if one of
        // the two fails.
        CHECK((d.Save(c.payments.empty() ? nullptr : &payments) && d.fat.Accounts.OzelHesapKapat(nullptr)) || d.Tell());
        const QString what = QString("paid at once, %1").arg(number);
        // Ordered by the credit's key, so the amounts stand in the order in which the payments
        // were given.
        Expect(qPrintable(what),
            "select string_agg(tutar::float8||'/'||tutar_alacak::float8, ' ' order by alacakno) from ozelhesap",
            c.closed);
    }
}

// 1,200 lira, paid with 700 and 500: closed by the first save, by a correction that concerns no money, and when the 500
// become 300 and 200. Movements that did not change may stay as they are, and then their pairs do.
static void PaidAndCorrected()
{
    // Sales and purchases, each with CariEditSilme on E, where unchanged movements stay, and on H.
    for (const auto& [kind, stays] : {std::pair(afSFat, 'E'), {afSFat, 'H'}, {afAFat, 'E'}, {afAFat, 'H'}}) {
        const ProgramScope program(1, kind == afSFat ? 1 : 2);
        const bool sale = kind == afSFat;
        const auto save = [&](TSampleDocument& d, std::vector<TTahsilatList> ways) {
            TKartListe list{.Satirlar = std::move(ways)};
            // An empty list is passed as no list at all, which stands for a correction that leaves
            // the money as it was. A sale takes its payments as the first argument, a purchase as
            // the second.
            TKartListe* const paid = list.Satirlar.empty() ? nullptr : &list;
            CHECK((d.Save(sale ? paid : nullptr, sale ? nullptr : paid) && d.fat.Accounts.OzelHesapKapat(nullptr))
                || d.Tell());
        };
        const auto set = [&](PARAM& prm) {
            prm.KAPALIFATURACARI = prm.HIZLITAHSILAT = prm.HIZLIODEME = 'E';
            prm.CariEditSilme = stays;
        };
        // Looks at the pairs, largest first, and at what is still open over all movements: 1,200 +
        // 700 + 500 less the 2,400 closed on both sides gives 0.
        const auto closed = [&](const char* when, const char* pairs) {
            Expect(qPrintable(QString("%1 %2, movements stay: %3").arg(sale ? "sale" : "purchase", when).arg(stays)),
                "select string_agg(tutar::float8::text, ' ' order by tutar desc)||', open '||(select"
                " sum(borc+alacak-kapatilmis_tutar)::float8 from tblcahar) from ozelhesap",
                pairs);
        };
        Run("delete from tblozelhesap; delete from tblcahar");
        // Kind and setting are part of the number, so the four rounds do not meet in one document.
        const QByteArray number = QByteArray("C") + char('0' + kind) + stays + "000000000001";
        TSampleDocument d(kind);
        set(d.fat.Prm);
        d.Head(number, "120201");
        d.fat.Ust.Tipi = ftKapali;
        d.Line("STK-001", 1, 1000);
        save(d, {{.Tutar = 700}, {.Tutar = 500}});
        closed("saved", "700 500, open 0");
        const QString keys = Value("select string_agg(borcno||'-'||alacakno, ' ' order by tutar) from ozelhesap");

        // Loaded anew from the database, as a user would open it for a correction.
        TSampleDocument again(kind);
        set(again.fat.Prm);
        CHECK(again.Load(number));
        again.fat.FGnlKalemler.GetKalem(0)->Ekalan = "note";
        save(again, {});
        closed("corrected", "700 500, open 0");
        // Holds both ways: with E the pairs keep their keys, and with H the movements are written
        // again and the keys have to differ.
        CHECK((Value("select string_agg(borcno||'-'||alacakno, ' ' order by tutar) from ozelhesap") == keys)
            == (stays == 'E'));
        save(again, {{.Tutar = 700}, {.Tutar = 300}, {.Tutar = 200}});
        closed("paid in another way", "700 300 200, open 0");
    }
}

// What the user has closed with a collection stays closed while the collection is the same.
static void CollectedAndCorrected()
{
    Run("delete from tblozelhesap; delete from tblcahar");
    TSampleDocument d;
    d.fat.Prm.CariEditSilme = 'E';
    d.Head("C00000000000009", "120201");
    d.fat.Ust.AcikFaturaTahsilat = true;
    d.Line("STK-001", 1, 1000);
    TKartListe part{.Satirlar = {{.Tutar = 500}}};
    CHECK(d.Save(&part) || d.Tell());
    // The user closes 400 of the 500 collected, an amount that the program would not choose by
    // itself, so a pair made anew would show.
    SaveClosings({{Value("select inc_key_number from cahar where borc > 0").toInt(),
        Value("select inc_key_number from cahar where alacak > 0").toInt(), 400, 400}});
    // The empty list of keys says that the second save has nothing to close again.
    CHECK((d.Save() && !d.fat.Accounts.FCariIncKeyList.size()) || d.Tell());
    Expect("the user's pair", "select string_agg(tutar::float8::text, ' ') from ozelhesap", "400");
}

// 100 dollars that are worth 4,230 lira, paid in three equal parts: nothing is left over.
static void PaidInThirds()
{
    SetMovements("120201", {{4230, 0, "", 100}, {-1410}, {-1410}, {-1410}});
    // Three times 33.33 would leave a cent of the 100 dollars open, so one part has to be 33.34.
    CloseByPayments({{1, {2, 3, 4}}});
    ExpectPairs("1-2:33.33/1410 1-3:33.34/1410 1-4:33.33/1410");
    // Closing the same payments again must give the same pairs, not add to them.
    CloseByPayments({{1, {2, 3, 4}}});
    ExpectPairs("1-2:33.33/1410 1-3:33.34/1410 1-4:33.33/1410");
}

// ---- The screen

static void Press(TCOzelFormEx& form, TButton* button)
{
    try {
        // Warnings are kept in told for Heard; an EAbort ends the click silently.
        form.Event([&] { button->Click(); });
    } catch (const EKorvanWarning& warning) {
        told += warning.what();
    } catch (const EAbort&) {
    }
}

static void Mark(TCOzelFormEx& form, std::initializer_list<int> keys)
{
    // Marks in the order of the keys given, on whichever side a key is found. A key that is not
    // shown is passed over without a failure.
    for (const int key : keys)
        for (auto* side : {&form.Borc, &form.Alacak})
            for (const auto& row : side->Rows)
                if (row->IncKeyNo == key)
                    form.Event([&] { form.MarkRow(*side, *row); });
}

static TCOzelFormEx& FromMenu(const char* customer, bool several = false)
{
    // 5 and 14 are the numbers under which the form is registered in the menu.
    InvoiceModule()->OpenModulProgram(NeededSession(), 5, 14);
    auto& form = dynamic_cast<TCOzelFormEx&>(*Screen().ActiveForm());
    form.Type(customer);
    form.Type("\n");
    form.CokKapat->SetChecked(several);
    // Lists the rows. A warning or question on the way ends up in told, and the form is returned
    // all the same; main closes it after the test.
    Press(form, form.btnIleri);
    return form;
}

static void APair()
{
    SetMovements("120200", {{100}, {30, 1}, {-90}, {-20, 1}, {-50, 2}});
    TCOzelFormEx& form = FromMenu("120200");
    // 130 of debits less 160 of credits.
    CHECK(form.BakiyeEdit->AsFloat() == -30);
    Mark(form, {1, 3});
    // The smaller of the two amounts, 90, is proposed for both sides.
    CHECK(form.BorcBakiye->AsFloat() == 90 && form.AlacakBakiye->AsFloat() == 90);
    const auto save = [&](double debit, double credit) {
        Mark(form, {1, 3});
        form.BorcBakiye->SetFloat(debit);
        form.AlacakBakiye->SetFloat(credit);
        Press(form, form.KaydetBtn);
    };
    // 95 is more than the credit of 90 has, so the cursor goes to the credit's amount and nothing
    // is saved.
    save(95, 95);
    CHECK(form.ActiveControl() == form.AlacakBakiye);
    save(60, 50);
    CHECK(Heard("eşit"));
    // Two closings of the same movements add up to one pair of 90.
    save(60, 60);
    save(30, 30);
    ExpectPairs("1-3:90");

    Mark(form, {2});  // passes over the credit that is too small
    Press(form, form.btnFIFO);
    Press(form, form.KaydetBtn);
    ExpectPairs("1-3:90 2-5:30");
    // Debit 1 has 10 left and debit 2 nothing, so no single debit covers the credit of 20.
    Mark(form, {4});
    Press(form, form.btnFIFO);
    CHECK(Heard("tek başına") && !form.KaydetBtn->Enabled());
}

static void TwoCurrencies()
{
    SetMovements("120201", {{3000, 0, "", 100}, {-2000}});
    // Without a rate, dollars and lira cannot be compared. Mark lets the warning through, whereas
    // Press collects it, hence the two ways of checking.
    Run("delete from doviz");
    TCOzelFormEx& form = FromMenu("120201");
    CHECK_RAISES(EKorvanWarning, Mark(form, {1, 2}));
    Press(form, form.KaydetBtn);
    CHECK(Heard("01.03.2026 tarihinde"));
    Run("insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values ('2026-03-01', 1, 30, 30, "
        "30, 30)");
    // Debit 1 is still marked from the refused attempt. At 30 lira the 2,000 are worth 66.67
    // dollars.
    Mark(form, {2});
    CHECK(form.BorcBakiye->AsFloat() == 66.67 && form.AlacakBakiye->AsFloat() == 2000);
    // The amount is changed in the field that has the focus; the credit then follows it with 50 ×
    // 30 = 1,500.
    form.FocusControl(form.BorcBakiye);
    form.BorcBakiye->SetFloat(50);
    Press(form, form.KaydetBtn);
    ExpectPairs("1-2:50/1500");
    // The lira side carries the rate 1.
    Expect("rates", "select kurborc::float8||' '||kuralacak::float8 from tblozelhesap", "30 1");
}

static void AllOfOneCurrency()
{
    SetMovements("120201", {{50}, {3000, 1, "", 100}, {20, 2}, {-500}});
    TCOzelFormEx& form = FromMenu("120201", true);
    // Selecting all of a side takes the rows of one currency: 50 and 20 in lira, without the
    // dollars that stand between them.
    form.Event([&] { form.TumSecKaldir(form.Borc, true); });
    CHECK(form.BorcBakiye->AsFloat() == 70);
    Press(form, form.btnFIFO);
    Press(form, form.KaydetBtn);
    ExpectPairs("1-4:50 3-4:20");
}

static void TwoCustomers()
{
    SetMovements("120200", {{100}, {-80}});
    // Gives the credit to another customer, so the first one has no credits until the second is
    // named too.
    Run("update tblcahar set cari_kod = '120201' where inc_key_number = 2");
    TCOzelFormEx& form = FromMenu("120200");
    CHECK(form.Alacak.Rows.empty());
    form.OzelHesapPControl->SelectPage(form.CariTSheet);
    form.Carikod_2->SetText("120201");
    Press(form, form.btnIleri);
    // The second customer has to be marked as in use as well, since his movements are about to be
    // closed.
    CHECK(form.BakiyeEdit->AsFloat() == 20 && TInUseMark::Of("120201"));
    Mark(form, {1, 2});
    Press(form, form.KaydetBtn);
    ExpectPairs("1-2:80");
}

static void ManyAndUndo()
{
    SetMovements("120200", {{100}, {300, 61}, {-130}, {-250, 1}, {-40, 2}, {-10, 3}});
    TCOzelFormEx& form = FromMenu("120200", true);
    form.Event([&] { form.TumSecKaldir(form.Borc, true); });
    // The mean due date is weighted by amount: 300 of 400 at 61 days give 45.75, of which the
    // whole 45 days count from 1 March.
    CHECK(form.BorcBakiye->AsFloat() == 400 && form.edtOrtVBorc->Text() == "15.04.2026");
    Press(form, form.btnFIFO);
    // 130, 250 and 40 are the first credits that cover the 400; the last one of 10 is not needed.
    CHECK(form.AlacakBakiye->AsFloat() == 420);
    Press(form, form.KaydetBtn);
    ExpectPairs("1-3:100 2-3:30 2-4:250 2-5:20");

    inWindow = [](TForm& box) {  // ticks the first of the three credits, which also closes the other debit
        for (TWinControl* part : box.TabOrderList())
            if (auto* grid = dynamic_cast<TGridControl*>(part))
                box.FocusControl(grid), box.Key(VK_SPACE);
        dynamic_cast<TButton&>(*box.FindComponent("btnTamam")).Click();
    };
    // Opens the closings of debit 2. Credit 3 is taken back from it, but keeps its pair with debit
    // 1.
    form.Event([&] { form.KapatilmisHareketlerAc(*form.Borc.Rows[1]); });
    ExpectPairs("1-3:100 2-4:250 2-5:20");
    Mark(form, {2});
    // Removes every pair of the marked debit and leaves that of debit 1 alone.
    Press(form, form.SilBtnBorc);
    ExpectPairs("1-3:100");

    Mark(form, {2, 4});
    SaveClosings({{2, 4, 1, 1}});  // somebody else
    Press(form, form.KaydetBtn);
    // The refused save also reads the rows again: 300 less the 1 that was closed meanwhile.
    CHECK(Heard("başka biri") && form.Borc.Rows[1]->Bakiye == 299);
    ExpectPairs("1-3:100 2-4:1");
}

static void BehindAnInvoice()
{
    SetMovements("120200", {{-60}, {-30, 1}, {-40, 2}, {-20, 3}});
    int shown = 0;
    inWindow = [&](TForm& window) {
        auto* form = dynamic_cast<TCOzelFormEx*>(&window);
        // Other windows that saving the invoice brings up are simply confirmed.
        if (!form)
            return void(window.ModalResult = mrOk);
        shown++;
        // The invoice's total of 120 is already chosen when the window opens, and its customer is
        // in use.
        CHECK(form->BorcBakiye->AsFloat() == 120 && !form->edtPlas->Enabled() && TInUseMark::Of("120200"));
        Mark(*form, {1});
        Press(*form, form->KaydetBtn);
        // 60 of the 120 are still open, so leaving is a question, and the answer No keeps the
        // window.
        answer = mrNo;
        CHECK(!form->CloseQuery() && Heard("açık kalıyor"));
        answer = mrYes;
        // With this setting even the answer Yes does not let the user out before everything is
        // closed.
        WriteSetting("CARI", "OZELHESAPZORUNLU", "");
        CHECK(!form->CloseQuery() && Heard("çıkılamaz"));
        // The remaining 60 take 30 from credit 2 and 30 from credit 3, and credit 4 is not touched
        // although it was marked first.
        Mark(*form, {4, 3, 2});  // they count as they are shown
        Press(*form, form->KaydetBtn);
        CHECK(form->ModalResult == mrOk);
        RemoveSetting("CARI", "OZELHESAPZORUNLU");
    };
    TTypingUser user{NeededSession()};
    user.Open(1);
    user.Header("A00000000000001", "120200");
    user.Line("STK-001", "1", "100");
    user.Totals();
    user.Confirm();
    // Lets queued messages run before the pairs are read.
    ProcessMessages();
    // SetMovements puts the sequence at 100, so the invoice's movement has the key 101.
    ExpectPairs("101-1:60 101-2:30 101-3:30");
    CHECK(shown == 1 && !TInUseMark::Of("120200"));
    // Both calls succeed without a window, as the count of windows shown stays at 1.
    CHECK(OzelHesapKapat("120200", true, 101) && OzelHesapKapat("120001", true, 101) && shown == 1);
    // Nothing is open against credit 4: the call fails with a message and leaves no mark on the
    // customer.
    CHECK(!OzelHesapKapat("120200", false, 4) && Heard("açık hareketi yok") && !TInUseMark::Of("120200"));
    CHECK(!OzelHesapKapat("120200", true, -1, QStringList()) && Heard("hareket yok"));

    TSampleDocument cancelled;
    // Cancelling the invoice undoes its closings too.
    CHECK(cancelled.Load("A00000000000001") && cancelled.fat.Iptal(nullptr, false, false, true, fiDefault));
    ExpectPairs("");
}

static void InUse()
{
    SetMovements("120200", {{100}, {-100}});
    inWindow = [](TForm& form) { form.ModalResult = mrCancel; };
    // Marks the customer and then hands the mark to user 2, as if another user were at work.
    FlagAt({"120200"});
    Run("update tblozhesap_temp set ssouserid = 2");
    CHECK(!OzelHesapKapat("120200", true, 1) && Heard("başka bir pencerede"));
    // The refusal to take over leaves the form without rows; with Yes the next attempt lists them.
    answer = mrNo;
    TCOzelFormEx& form = FromMenu("120200");
    CHECK(Heard("MEMUR") && form.Borc.Rows.empty());
    answer = mrYes;
    Press(form, form.btnIleri);
    Mark(form, {1, 2});
    // The mark is looked at again when saving, so rows listed earlier do not help once somebody
    // else holds it.
    Run("update tblozhesap_temp set ssouserid = 2");  // and he takes it back
    Press(form, form.KaydetBtn);
    CHECK(Heard("devraldı"));
    ExpectPairs("");

    // A mark whose session is no longer alive does not keep anybody out.
    Run("update tblozhesap_temp set oturum = '1/1'");  // his program was killed
    WriteSetting("OZELHES", "KLASIKFORM", "");
    CHECK(OzelHesapKapat("120200", true, 1) && Heard("çıkılsın mı"));
    RemoveSetting("OZELHES", "KLASIKFORM");
}

static void WhoMayOnlyLook()
{
    SetMovements("120200", {{100}, {-100}});
    SaveClosings({{1, 2, 10, 10}});
    Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (-1, -1, 5, 14, "
        "'E')");
    // The right to look only is tested with a plain user. The rollback puts the administrator's
    // state back when the test ends, also after an exception.
    TSessionState state = NeededSession().State();
    state.AdminKullanici = false;
    const QScopedValueRollback plainUser(const_cast<TSessionState&>(NeededSession().State()), state);
    TCOzelFormEx& form = FromMenu("120200");
    Mark(form, {1, 2});
    for (TButton* button : {form.KaydetBtn.get(), form.SilBtnBorc.get()}) {
        Press(form, button);
        // Saving and deleting must both say something and leave the pair of 10 as it was.
        CHECK(!std::exchange(told, {}).isEmpty());
        ExpectPairs("1-2:10");
    }
}

static void EightAtOnce()
{
    SetMovements("120200", {{100}, {-60}, {-60}});
    // Holds the threads until all eight have arrived, so that they really compete.
    std::latch ready(8);
    std::atomic<int> saved = 0;
    std::list<TCoreThread> users;
    for (int i = 0; i < 8; i++)
        users.emplace_back([&, i] {
            ready.arrive_and_wait();
            try {
                // Half of the users name the pairs the other way round, which would end in a
                // deadlock if rows were locked in the order given.
                SaveClosings({{1, 2 + i % 2, 20, 20}, {1, 3 - i % 2, 20, 20}});
                saved++;
            } catch (const EOpenItemsChanged&) {
            }
        });
    for (TCoreThread& user : users)
        user.Wait();
    // Each closing takes 40 of the debit's 100: two make 80 and a third would need 120. The six
    // others get EOpenItemsChanged.
    CHECK(saved == 2);
    ExpectPairs("1-2:40 1-3:40");

    // Credit 3 may now have nothing but 40 closed, so a change to it fails after other work is
    // done, and the whole closing has to be given back.
    RunAsProgram(
        "alter table tblcahar add check (inc_key_number <> 3 or kapatilmis_tutar = 40)");  // the last step fails
    CHECK_RAISES(std::exception, SaveClosings({{1, 2, 5, 5}, {1, 3, 5, 5}}));
    CHECK_RAISES(std::exception, UndoClosingsBetween({.IncKeyNo = 1}, {2, 3}));
    ExpectPairs("1-2:40 1-3:40");
}

// ---- A cancellation beside a closing

// Each makes a credit of 60, and takes it back.
struct TCreditDeed {
    const char* name;
    // Returns the number by which cancel finds the document again.
    QString (*make)();
    void (*cancel)(const QString& number);
};

static const TCreditDeed kCreditDeeds[] = {
    {"a transfer",
        [] {
            return SaveNewTransfer(SampleTransfer({.Tutar = 60, .KarsiHesKod = "120200"}, {.Gelen = true}))
                .Kayit.ReferansNo;
        },
        [](const QString& number) { CancelTransfer(number); }},
    {"a voucher",
        [] {
            // The customer's credit and a ledger account's debit of the same amount, so that the
            // voucher balances.
            std::vector<TDekotraItem> lines{{.C_M = "C", .KOD = "120200", .B_A = "A", .TUTAR = 60},
                {.C_M = "M", .KOD = "770-03-001", .B_A = "B", .TUTAR = 60}};
            for (TDekotraItem& line : lines)
                line.TARIH = line.VALORTRH = Today();
            return QString::number(SaveNewVoucher("GD", lines));
        },
        [](const QString& number) {
            if (const TDeletedReceiptResult result = DekontSil("GD", number, {}); !result.IsDeleted)
                RaiseWarning(result.Description);
        }},
    {"a receipt",
        [] {
            // The same number is used for cancelling, where the receipt is saved again with no
            // payments.
            TQuickReceipt receipt = Collection("77", "120200");
            receipt.Save({InCash(60)});
            return receipt.Header().BelgeNo;
        },
        [](const QString& number) { Collection(number, "120200").Save({}); }}};

static void UntilAllWaitOrEnd(const std::list<TCoreThread>& users)
{
    for (;; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        // Inside a transaction PostgreSQL keeps showing the activity it read first; without this
        // the loop would not see later waits.
        Run("select pg_stat_clear_snapshot()");
        const int waiting = Value("select count(*) from pg_stat_activity where datname = current_database() and "
                                  "wait_event_type = 'Lock'")
                                .toInt();
        // A thread that has ended no longer waits for a lock, so both are counted. Otherwise the
        // loop would not end for a user who got through.
        if (waiting + std::ranges::count_if(users, &TCoreThread::Finished) >= std::ssize(users))
            return;
    }
}

// A third user holds one of the rows that both need until both are on their way: whoever came first, and wherever he
// was stopped, both get through, and the debit is open again.
static void ACancellationBesideAClosing()
{
    // One encounter: 20 of the credit are closed beforehand, then one user cancels its document
    // while another closes 20 more or undoes the first 20.
    const auto meet = [](const TCreditDeed& deed, bool undo, const char* gate, bool closingFirst) {
        SetMovements("120200", {{100}});
        const QString number = deed.make();
        // The credit just made has the highest key.
        const int credit = Value("select max(inc_key_number) from tblcahar").toInt();
        SaveClosings({{1, credit, 20, 20}});
        const std::function<void()> cancel = [&] { deed.cancel(number); };
        const std::function<void()> close = [&] {
            try {
                // If the cancellation came first, the refusal is a proper outcome.
                undo ? UndoClosingsBetween({.IncKeyNo = credit}, {1}) : SaveClosings({{1, credit, 20, 20}});
            } catch (const EOpenItemsChanged&) {
            }
        };
        std::list<TCoreThread> users;
        // Declared after the threads and so destroyed before them: an exception ends this
        // transaction, and with it the lock, while the threads still exist.
        db::Transaction third(Database());
        // The gate is a piece of SQL and not a value; its %1, where it has one, becomes the
        // credit's key.
        Run(Sql("select 1 from %1 for update", SqlPiece{QString(gate).replace("%1", QString::number(credit))}));
        for (const auto& work : {closingFirst ? close : cancel, closingFirst ? cancel : close}) {
            users.emplace_back(work);
            // The second user starts only when the first is blocked or done, which makes the order
            // certain.
            UntilAllWaitOrEnd(users);
        }
        third.commit();
        for (TCoreThread& user : users)
            user.Wait();
        ExpectPairs("");
        // Only the debit is left, with nothing closed.
        Expect("left",
            "select string_agg(inc_key_number||' '||coalesce(kapatilmis_tutar, 0)::float8, ',') from tblcahar", "1 0");
    };
    // 3 deeds, 3 gates, closing or undoing, and either one first: 36 encounters. An exception is
    // counted and the rest still run.
    for (const TCreditDeed& deed : kCreditDeeds)
        for (const char* gate : {"tblcasabit where cari_kod = '120200'", "tblcahar where inc_key_number = 1",
                 "tblcahar where inc_key_number = %1"})
            for (const bool undo : {false, true})
                for (const bool closingFirst : {false, true})
                    try {
                        meet(deed, undo, gate, closingFirst);
                    } catch (const std::exception& error) {
                        std::printf("%s, %s, %s, %s first: %s\n", deed.name, gate, undo ? "undone" : "closed",
                            closingFirst ? "closing" : "cancellation", error.what());
                        failures++;
                    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Form = [](TForm& window) { return inWindow(window), true; },
        .Question = [](const QString& text, int kind) { return told += text, IsQuestion(kind) ? answer : mrOk; }});
    AddOpenItemCustomers();
    for (const auto& test : {Matching, OptionDays, Lists, Documents, PaidAtOnce, PaidAndCorrected,
             CollectedAndCorrected, PaidInThirds, APair, TwoCurrencies, AllOfOneCurrency, TwoCustomers, ManyAndUndo,
             BehindAnInvoice, InUse, WhoMayOnlyLook}) {
        const int before = failures;
        {
            // Undoes what the test wrote at the end of this block. The forms are closed before
            // that, while their rows still exist.
            const db::TestCase undone(database);
            test();
            InvoiceModule()->CloseForms(*session);
            ProcessMessages();
        }
        if (failures > before)
            std::printf("told: %s\n", qPrintable(told.join(" | ")));
        told.clear();
        // Parameters read during the test no longer fit the restored database.
        ForgetParamQueries();
    }
    // These two run outside a TestCase, because their users work at the same time and have to see
    // what the others have committed.
    EightAtOnce();
    // Nothing else takes back the check that EightAtOnce added.
    RunAsProgram("alter table tblcahar drop constraint tblcahar_check");
    ACancellationBesideAClosing();
    return failures;
}
