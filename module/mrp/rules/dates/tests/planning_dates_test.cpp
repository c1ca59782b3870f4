// Days and quantities of planning: when goods are loaded, on which days people work, how much is ordered.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/dates/loading_days.h"
#include "module/mrp/rules/dates/order_policy.h"
#include "module/mrp/rules/dates/work_calendars.h"
#include "module/mrp/rules/params/parameters.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

static void Run(const char* sql) { Database().run(sql); }
// Numbers outside the month simply run on: June(-6) is the 25th of May.
static QDate June(int day) { return QDate(2026, 6, 1).addDays(day - 1); }  // the 1st is a Monday, 0 the 31st of May

// All days get the same hour, as only their numbers matter to the search.
static std::vector<TExtraInfoGunType> Days(std::initializer_list<int> numbers)
{
    std::vector<TExtraInfoGunType> days;
    for (int number : numbers)
        days.push_back({number, "08:30"});
    return days;
}

// Checks the search by a table of rules, then the XML in both directions, and last that faulty
// rules are refused.
static void LoadingDays()
{
    // The expected day is that of arrival, not of loading: with 3 days on the way, a load of the
    // 15th shows as the 18th.
    const struct {
        char kind;
        int day;
        std::initializer_list<int> several;
        int needed, travelling, expected;
    } cases[] = {
        {'G', 0, {}, 18, 3, 18},                            // any day
        {'H', 2, {}, 18, 0, 15},                            // the Monday before
        {'H', 2, {}, 21, 0, 15},                            // a Sunday begins its week, but nothing moves forwards
        {'H', 1, {}, 21, 0, 21}, {'H', 2, {}, 18, 3, 18},   // loaded on Monday the 15th
        {'H', 2, {}, 17, 3, 11},                            // on Sunday it is too late
        {'H', 0, {}, 18, 0, 13}, {'H', 0, {}, 20, 0, 13},   // no day: the Saturday before
        {'A', 15, {}, 20, 0, 15}, {'A', 31, {}, 20, 0, 0},  // May has a 31st
        {'A', 31, {}, 30, 0, 30},                           // June has none: its last day
        {'C', 0, {1, 3}, 16, 0, 15},                        // Mondays and Wednesdays
        {'C', 0, {3, 1}, 21, 0, 17}, {'C', 0, {}, 21, 0, 21}, {'X', 0, {31, 15}, 20, 0, 15},
        {'X', 0, {15, 31}, 30, 0, 15},                           // a day that the month lacks gives way
        {'X', 0, {31}, 30, 0, 30}, {'X', 0, {5, 25}, 4, 0, -6},  // the 25th of May
    };
    // A mismatch is printed with its rule and counted, and the remaining cases still run.
    for (const auto& each : cases) {
        const TYuklemeKurali rule{each.travelling, QChar(each.kind), each.day, {Days(each.several)}};
        if (const QDate found = UygunTarihBul(June(each.needed), rule); found != June(each.expected))
            std::printf("%c %d needed on %d: %s\n", each.kind, each.day, each.needed, qPrintable(found.toString())),
                failures++;
    }

    // The exact text is compared, because stored terms have this form; reading it back must give
    // the same day and hour without the mark of damage.
    const QString text = NewEKBILGILER(Days({4}));
    CHECK(text
        == "<EKBILGILER><YUKLEMEGUNLERI><GUNLUK><GUN><DEGER>4</DEGER><SAAT>08:30</SAAT></GUN></GUNLUK>"
           "</YUKLEMEGUNLERI></EKBILGILER>");
    const TYuklemeGunleri read = GetEKBILGILER(text);
    CHECK(read.Gunler.size() == 1 && read.Gunler[0].Deger == 4 && read.Gunler[0].Saat == "08:30" && !read.Okunamadi);

    // The first four have numbers just outside their range: 0 and 8 for single days, 7 for a
    // weekday counted from 0, and 0 for a day of the month. The other three are damaged texts: one
    // is cut off after a good day, one has a word for a number, and one has an hour but no day.
    const TYuklemeKurali faulty[] = {{0, 'A', 0}, {0, 'H', 8}, {0, 'C', 0, {Days({7})}}, {0, 'X', 0, {Days({0})}},
        {0, 'C', 0, GetEKBILGILER("<EKBILGILER><GUN><DEGER>1</DEGER>")},
        {0, 'X', 0, GetEKBILGILER("<EKBILGILER><GUN><DEGER>Salı</DEGER></GUN></EKBILGILER>")},
        {0, 'X', 0, GetEKBILGILER("<EKBILGILER><GUN><SAAT>08:30</SAAT></GUN></EKBILGILER>")}};
    for (const TYuklemeKurali& rule : faulty)
        try {
            // This must raise. The next line is reached only if it does not, and counts the
            // failure.
            UygunTarihBul(June(18), rule, {"STK-001", "", "120001"});
            std::printf("%c %d is taken\n", rule.YuklemePeriyodu.toLatin1(), rule.YuklemeGunu), failures++;
        } catch (const EKorvanWarning& warning) {
            // The variant is empty here and must leave no gap between the two codes.
            CHECK(QString(warning.what()).contains("STK-001 / 120001"));
        }
}

// One damaged row leaves the others usable; a newer row takes the place of an older one.
static void LoadingDaysOfCustomers()
{
    // The first three rows are one pair of stock and customer at different times, of which the one
    // from 2026 is in force in June. The next ones are for a customer alone and for stocks alone.
    // STK-003 changes to a kind without several days, and the text of 120002 is never closed.
    Run("insert into tblcaristok (stok_kodu, cari_kod, bastar, yukleme_periyod_tipi, extrainfo) values"
        " ('STK-001', '120001', '2020-01-01', 'C', '<EKBILGILER><GUN><DEGER>1</DEGER></GUN></EKBILGILER>'),"
        " ('STK-001', '120001', '2026-01-01', 'C', '<EKBILGILER><GUN><DEGER>2</DEGER></GUN></EKBILGILER>'),"
        " ('STK-001', '120001', '2027-01-01', 'C', '<EKBILGILER><GUN><DEGER>3</DEGER></GUN></EKBILGILER>'),"
        " (null, '120001', '2020-01-01', 'C', '<EKBILGILER><GUN><DEGER>4</DEGER></GUN></EKBILGILER>'),"
        " ('STK-002', null, '2020-01-01', 'C', '<EKBILGILER><GUN><DEGER>5</DEGER></GUN></EKBILGILER>'),"
        " ('STK-003', null, '2020-01-01', 'C', '<EKBILGILER><GUN><DEGER>1</DEGER></GUN></EKBILGILER>'),"
        " ('STK-003', null, '2026-01-01', 'G', null),"
        " (null, '120002', '2020-01-01', 'C', '<EKBILGILER>')");
    // The damaged row of 120002 is read here, too, and must not raise yet.
    const auto engine = TExtraInfoYuklemeGunuEngine::Load(June(1));
    // Saturday is the day of the rule itself. The 20th is a Saturday, so a result of June(20)
    // shows that no agreed days were found.
    const TYuklemeKurali rule{0, 'C', 0, {Days({6})}};
    const auto day = [&](const char* stock, const char* customer) {
        return UygunTarihBul(June(20), rule, {stock, "", customer}, &engine);
    };
    // The small letters test that keys ignore case. A Wednesday, the 17th, would mean that the row
    // of 2027 was taken too early.
    CHECK(day("stk-001", "120001") == June(16));  // Tuesdays
    CHECK(day("STK-002", "120001") == June(18));  // the customer's Thursdays go before those of the stock
    // This customer has no terms, so the Fridays of the stock count.
    CHECK(day("STK-002", "320001") == June(19));
    // The older Mondays of this stock would give the 15th; its newest row must hide them.
    CHECK(day("STK-003", "320001") == June(20));
    // The warning comes only now, when the damaged days are used.
    CHECK_RAISES(EKorvanWarning, day("STK-003", "120002"));
}

// Checks order quantities against the least order, lots and capacity, and then the lead times that
// grow with the batches.
static void Lots()
{
    // A capacity of 0 sets no limit. In the last case 2.2 is room for 7 lots of 0.3, and the least
    // order of 2.1 must count as 7 as well; without the tolerance it would be 8, and nothing would
    // be ordered.
    const struct {
        double needed, least, lot;
        char policy;
        double capacity, ordered;
    } cases[] = {
        {0, 10, 4, 'S', 0, 0},
        {7, 10, 4, 'S', 0, 12},
        {7, 10, 4, 'S', 11, 0},  // 12 do not fit, 8 are too few
        {7, 10, 4, 'S', 5, 0},   // the least order does not fit
        {7, 10, 4, 's', 0, 10},  // another policy
        {7, 0, 4, 'K', 0, 7},
        {8, 0, 4, 'S', 0, 8},
        {9, 0, 4, 'S', 11, 8},
        {9, 0, 4, 'S', 12, 12},
        {20, 0, 4, 'S', 11, 8},
        {20, 0, 4, 'K', 11, 11},
        {7, 0, 0, 'S', 0, 7},
        {2.1, 0, 0.3, 'S', 0, 2.1},  // doubles make 7.000000000000001 lots of it
        {0.6, 0, 0.2, 'S', 0, 0.6},  // and 2.9999999999999996 of this
        {5, 2.1, 0.3, 'S', 2.2, 2.1},
    };
    // The results are products of doubles, so they are compared within 1e-9.
    for (const auto& each : cases)
        if (const double ordered = SipVerPolitika(
                each.needed, {each.least, each.lot, QChar(each.policy)}, each.capacity);
            std::abs(ordered - each.ordered) > 1e-9)
            std::printf("%g in lots of %g, at least %g, at most %g: %g\n", each.needed, each.lot, each.least,
                each.capacity, ordered),
                failures++;
    // An end product keeps its 7, although the least order and the lots would make it 12.
    CHECK(SipVerPolitika(7, {.MinSipMiktar = 10, .LotSize = 4, .SiparisPolitika = 'S', .MpsTepeMamul = true}) == 7);

    const TTeslimSuresi twoDaysForTen{2, 10};
    // 25 begins a third batch and 20 fills exactly two. Without a batch size the quantity does not
    // matter.
    CHECK(twoDaysForTen.Gun(25) == 6 && twoDaysForTen.Gun(20) == 4 && TTeslimSuresi{2}.Gun(25) == 2);
    // The plain quotient is a little over 7 and would begin an eighth batch.
    CHECK((TTeslimSuresi{1, 0.3}.Gun(2.1)) == 7);
}

// Checks the steps over two weeks whose Saturdays and Sundays are holidays, and what happens at
// the ends of the calendar.
static void FactoryCalendar()
{
    const TFabrikaTakvimi june(June(1), June(14), {June(6), June(7), June(13), June(14)});
    // Halves go to the even number, so 1.5 and 2.5 days both count as 2 and lead from Friday the
    // 5th to Tuesday the 9th. A negative count does not move at all. From the 8th, 5.5 days count
    // as 6 and run into the last weekend, so 5 plain calendar days are taken from the start: the
    // 13th.
    const struct {
        int from;
        TTakvimYon way;
        double days;
        int reached;
    } cases[] = {{5, tkIleri, 1, 8}, {6, tkIleri, 0, 8}, {8, tkGeri, 1, 5}, {7, tkGeri, 0, 5}, {5, tkIleri, 1.5, 9},
        {5, tkIleri, 2.5, 9}, {5, tkIleri, 5, 12}, {1, tkGeri, 2, -1},  // no holidays are known before
        {5, tkIleri, -3, 5}, {12, tkIleri, 1, 13},                      // the calendar ends before the next working day
        {8, tkIleri, 5.5, 13}};
    for (const auto& each : cases)
        if (const QDate reached = june.After(June(each.from), each.way, each.days); reached != June(each.reached))
            std::printf("%g days from %d: %s\n", each.days, each.from, qPrintable(reached.toString())), failures++;
    // A calendar without holidays makes even a Saturday a working day.
    CHECK(TFabrikaTakvimi().After(June(5), tkIleri, 1) == June(6));
}

static void SupplierCalendar()
{
    // Calendar 1 lists the 6th twice: its first entry counts for the calendar itself, while the
    // second, being fixed, makes the day a holiday for everybody. The 10th is fixed in calendars 2
    // and 3 with different directions, and the one of calendar 2 must win. Supplier 320002 points
    // to a calendar that has no days.
    const TSaticiTkvmEng calendars(
        {{1, June(5), false, 1}, {1, June(6), false, 0}, {1, June(7)}, {1, June(8)}, {1, June(6), true, 1},
            {1, June(20), false, 2}, {2, June(10), true, 1}, {3, June(10), true, 0}},
        {{"320001", 1}, {"320002", 9}});
    // When the holiday decides, the 5th leads back to the 4th and the 6th forwards to the 9th,
    // while the 20th names neither way and stays. Supplier 320001 may use the 10th, since the
    // common holidays do not apply beside a calendar of its own; 320003 has none and must avoid
    // the 6th.
    const struct {
        const char* supplier;
        int asked;
        TTakvimYon way;
        int later, found;
    } cases[] = {{"320001", 5, tkIleri, 0, 9}, {"320001", 5, tkGeri, 0, 4}, {"320001", 5, tkTatilinYonu, 0, 4},
        {"320001", 6, tkTatilinYonu, 0, 9}, {"320001", 20, tkTatilinYonu, 0, 20}, {"320001", 1, tkIleri, 3, 4},
        {"320001", 1, tkIleri, 4, 9}, {"320001", 10, tkIleri, 0, 10}, {"320003", 5, tkIleri, 0, 5},
        {"320003", 6, tkIleri, 0, 7}, {"", 10, tkTatilinYonu, 0, 9}, {"320002", 10, tkIleri, 0, 10}};
    for (const auto& each : cases)
        if (const QDate found = calendars.UygunTarihBul(each.supplier, June(each.asked), each.way, each.later);
            found != June(each.found))
            std::printf("%s on %d: %s\n", each.supplier, each.asked, qPrintable(found.toString())), failures++;
    // One day after the 4th is the 5th, a holiday, and the next working day is the 9th.
    CHECK(calendars.After("320001", June(4), tkIleri, 1) == June(9));
    CHECK(calendars.After("320001", June(9), tkGeri, 2) == June(3));

    // More than two years of holidays in a row: the search must give up with a warning instead of
    // running on.
    std::vector<TTakvimMasItem> always;
    for (int day = 1; day < 800; day++)
        always.push_back({1, June(day)});
    CHECK_RAISES(EKorvanWarning, TSaticiTkvmEng(always, {{"320001", 1}}).UygunTarihBul("320001", June(1), tkIleri));
}

// Checks the choice of calendars by the parameters, with rows read from the database.
static void CalendarsOfARun()
{
    Run("delete from korvan.takvimtra");
    Run("insert into korvan.takvimmas values (7, 'Tedarikçi') on conflict do nothing");
    // Calendar 7 has the 5th; the 10th under code 0 is for everybody.
    Run("insert into korvan.takvimtra (kod, tarih) values (7, '2026-06-05'), (0, '2026-06-10')");
    Run("insert into tblcasabit (cari_kod) values ('320777'), ('320778')");
    Run("insert into tblcasabitek (cari_kod, l_yedek1) values ('320777', 7)");
    Run("delete from tblgenel_takvim");
    // The 8th is listed with two shifts, so it must count as a working day.
    Run("insert into tblgenel_takvim values ('2026-06-06', 0), ('2026-06-07', 0), ('2026-06-08', 2)");
    TMrpPar par;
    // With fresh parameters no calendar is loaded. Plain days count, and the extra 4 days are left
    // out.
    const TPlanTakvimleri none(par, June(1), June(30));
    CHECK(!none.HasSupplierCalendars());
    CHECK(none.LeadTimeDateByFactoryCalendar(tkIleri, June(5), {1}, 1, 4) == June(6));
    // Backwards, a day and a half takes two whole days.
    CHECK(none.LeadTimeDateByFactoryCalendar(tkGeri, June(5), {1.5}, 1) == June(3));

    par.MGPOlusturmadaIsEmirleriIcinFabrikaTakvimiKontrolEdilsin = true;
    par.MGPOlusturmadaSaticiSiparisleriIcinFirmaTakvimiKontrolEdilsin = true;
    par.SiparisBazindaRezervasyonSistemi = true;
    // The parameters are read in the constructor, so a new object is needed after they change.
    const TPlanTakvimleri both(par, June(1), June(30));
    // The 6th and 7th are holidays; the extra day of the next check then leads on to the 9th.
    CHECK(both.LeadTimeDateByFactoryCalendar(tkIleri, June(5), {1}, 1) == June(8));
    CHECK(both.LeadTimeDateByFactoryCalendar(tkIleri, June(5), {1}, 1, 1) == June(9));
    CHECK(both.LeadTimeDateBySupplierCalendar("320777", tkIleri, June(4), {1}, 1) == June(6));
    // 320777 has a calendar of its own and may use the 10th; 320778 has none and moves on to the
    // 11th.
    CHECK(both.LeadTimeDateBySupplierCalendar("320777", tkIleri, June(9), {1}, 1) == June(10));
    CHECK(both.LeadTimeDateBySupplierCalendar("320778", tkIleri, June(9), {1}, 1) == June(11));

    // Fills the whole range that is loaded, a year on either side of June, because one working day
    // in it would prevent the warning.
    Run("insert into tblgenel_takvim select d, 0 from generate_series('2025-06-01'::date, '2027-06-30', '1 day') d"
        " on conflict (tarih) do update set vardiyasayi = 0");
    CHECK_RAISES(EKorvanWarning, TPlanTakvimleri(par, June(1), June(30)));
}

int main()
{
    // The session needs the database, and the scope needs the session; they are released in the
    // opposite order.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    LoadingDays();
    LoadingDaysOfCustomers();
    Lots();
    FactoryCalendar();
    SupplierCalendar();
    // Stays last, as it leaves the factory calendar without a working day.
    CalendarsOfARun();
    // The exit code is the number of failures, so 0 means that everything passed.
    return failures;
}
