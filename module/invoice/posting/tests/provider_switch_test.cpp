// A company changes how its vouchers are made: documents posted the former way are corrected and cancelled, and nothing
// of them stays. Each month of the ledger has what its documents say, whatever their numbers had been before.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <random>

// Saves, corrects and cancels sales while the company's way of posting changes between the steps,
// and compares the ledger with what the sales amount to. First each pair of ways is tried in a
// fixed course: Choose sets the way, Save and Cancel act on the document, and Owes sums up posted
// and waiting rows. Then Walk takes random steps over a few numbers and months and keeps its own
// record of the sales, from which it works out what each month should hold. Walk takes no step if
// something has failed before it.
struct TWay {
    const char* name;
    int integration, atOnce, reversed;
    char days;
};
static constexpr TWay ways[] = {{"rows", 0, 0, 0, 'H'}, {"rows for a ledger", 1, 0, 0, 'H'},
    {"rows, reversed", 1, 0, 1, 'H'}, {"at once", 1, 1, 0, 'H'}, {"vouchers of a day", 1, 1, 0, 'E'},
    {"at once, reversed", 1, 1, 1, 'H'}, {"vouchers of a day, reversed", 1, 1, 1, 'E'}};

// The flags lie in two tables, and the session is reloaded after both are written; otherwise the
// next save could still go by the former way.
static void Choose(const TWay& way)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("update tblparam set muhenteg=$1, muhcevrimici=$2, muhterskayit=$3",
        {std::to_string(way.integration), std::to_string(way.atOnce), std::to_string(way.reversed)});
    database.run("update tblmuhaprm set gunbazaktarim=$1", {std::string(1, way.days)});
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

// The ledger with what waits for it: each side adds up, and the customer owes the amount of the document.
static void Owes(const std::string& when, const char* amount)
{
    // Brings both tables to one sign, with debts of the customer positive. In tblmuhfis ba '1'
    // counts as plus; in tblmuhagec the sign turns where mgecdk ends in B, so -84 under "CB"
    // becomes 84. Rows there of types other than 1 and 2 are left out.
    const QString ledger =
        "(select hes_kod account, case ba when '1' then tutar else -tutar end amount from tblmuhfis union all"
        " select heskod, case when mgecdk like '%B' then -tutar else tutar end from tblmuhagec where kayittipi in "
        "(1,2)) l";
    // Gives two figures, the balance of the 120 accounts and that of all accounts. "84 0" means
    // that the customer owes 84 and the whole is even.
    Expect(when.c_str(),
        "select trim_scale(coalesce(sum(amount) filter (where account like '120%'),0))||' "
        "'||trim_scale(coalesce(sum(amount),0)) from "
            + ledger,
        QString(amount) + " 0");
}

static void Save(TSampleDocument& document, const std::string& when, const char* amount)
{
    CHECK(document.Save() || document.Tell());
    Owes(when, amount);
}

static void Cancel(TSampleDocument& document, const std::string& when)
{
    CHECK(document.fat.Iptal(nullptr, false, false, true, fiDefault) || document.Tell());
    Owes(when, "0");
}

// ---- Numbers are given up and used again, by documents of other months

using TMonths = std::map<QString, double>;  // what customers owe

static TMonths LedgerMonths()
{
    // Keys look like 202603, the same form as "yyyyMM" in Walk, so that the two maps can be
    // compared directly. Posted rows count in the month of their voucher, waiting ones in that of
    // their date. Months that come to zero are left out, as they are absent from the expected map
    // too.
    TMonths months;
    TXQuery q;
    for (q.RecSQL(
             "select month, sum(amount) from (select yil_kodu*100+ay_kodu as month, case ba when '1' then tutar else "
             "-tutar end amount from tblmuhfis where hes_kod like '120%' union all select extract(year from "
             "tarih)*100+extract(month from tarih), case when mgecdk like '%B' then -tutar else tutar end from "
             "tblmuhagec where kayittipi in (1,2) and heskod like '120%') l group by month having sum(amount)<>0");
         !q.Eof(); q.Next())
        months[q.Fields(0).AsString()] = q.Fields(1).AsFloat();
    return months;
}

// What the ledger should know of a sale. The price is 10 throughout, so day and quantity are
// enough to work out the debt.
struct TStoredSale {
    QDateTime day;
    double quantity;
};

static void Walk(unsigned seed, int steps)
{
    // The same seed and work date give the same steps, so a failure can be repeated. The walk ends
    // at the first one.
    std::mt19937 chance(seed);
    const auto one = [&](int of) { return int(chance() % unsigned(of)); };
    std::map<QString, TStoredSale> sales;
    // Picks one of three numbers that is in use, or one that is free, and gives an empty text if
    // there is none. With so few numbers, one that was given up soon serves another sale.
    const auto number = [&](bool used) {
        QStringList numbers;
        for (int i = 1; i <= 3; i++)
            if (const QString no = "R0000000000000" + QString::number(i); sales.contains(no) == used)
                numbers += no;
        return numbers.isEmpty() ? QString() : numbers[one(int(numbers.size()))];
    };
    // Up to two months and one day back from the work date, so that sales fall into different
    // months.
    const auto anyDay = [&] { return CurrentSession()->WorkDate().addMonths(-one(3)).addDays(-one(2)); };
    QStringList story;
    for (int i = 0; i < steps && !failures; i++) {
        const TWay& way = ways[one(int(std::size(ways)))];
        Choose(way);
        const QString stored = number(true), free = number(false);
        // 0 types a new sale, 1 cancels, 2 renumbers, 3 corrects day and quantity, and 4 the
        // quantity alone. With nothing stored a sale must be typed; a renumbering without a free
        // number becomes a correction of the quantity.
        const int deed = stored.isEmpty() ? 0 : one(5);
        TSampleDocument d;
        bool done = true;
        if (!deed && free.isEmpty())
            continue;
        if (!deed) {
            const TStoredSale sale = sales[free] = {anyDay(), 1.0 + one(9)};
            story += QString("%1: %2 typed").arg(way.name, free);
            d.Head(qPrintable(free));
            d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = sale.day;
            d.Line("STK-001", sale.quantity, 10);
            done = d.Save();
        } else {
            CHECK(d.Load(qPrintable(stored)));
            // Inserting sales[free] leaves this reference valid, as std::map does not move its
            // elements. Erasing the stored number ends it, so the renumbering copies the sale
            // first.
            TStoredSale& sale = sales[stored];
            if (deed == 1) {
                story += QString("%1: %2 cancelled").arg(way.name, stored);
                done = d.fat.Iptal(nullptr, false, false, true, fiDefault);
                sales.erase(stored);
            } else if (deed == 2 && !free.isEmpty()) {
                story += QString("%1: %2 becomes %3").arg(way.name, stored, free);
                TGnlFatNo next = free;
                TCariKodu customer = d.fat.Ust.Cari.Kod;
                done = d.fat.KodNumaraDegistir(nullptr, 1, next, customer, {}, false, false, false, true);
                sales[free] = sale;
                sales.erase(stored);
            } else {
                story += QString("%1: %2 corrected").arg(way.name, stored);
                if (deed == 3)
                    d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = d.fat.Ust.Siparis_Test = sale.day = anyDay();
                d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = sale.quantity = 1 + one(9);
                done = d.Save();
            }
        }
        CHECK(done || d.Tell());
        TMonths owed;
        // Each piece costs 10 and 20% VAT, so quantities of 3 and 5 in one month come to 96.
        for (const auto& [no, sale] : sales)
            owed[sale.day.toString("yyyyMM")] += sale.quantity * 12;
        // Counts vouchers whose two sides differ or that hold a line dated in another month than
        // their own; sums by month alone would not show either.
        const QString astray = Value(
            "select count(*)::text from (select 1 from tblmuhfis group by yil_kodu, ay_kodu, fisno "
            "having sum(case ba when '1' then tutar else -tutar end)<>0 or "
            "bool_or(extract(month from tarih)<>ay_kodu)) v");
        if (LedgerMonths() == owed && astray == "0")
            continue;
        std::printf("%s\n    vouchers that are uneven or hold another month: %s\n", qPrintable(story.join('\n')),
            qPrintable(astray));
        for (const auto& [month, amount] : LedgerMonths())
            std::printf("    %s: %g\n", qPrintable(month), amount);
        for (const auto& [month, amount] : owed)
            std::printf("    %s should be %g\n", qPrintable(month), amount);
        failures++;
    }
}

int main(int count, char** words)  // another seed, and how many steps
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    for (const TWay& before : ways)
        for (const TWay& now : ways) {
            const std::string pair = std::string(before.name) + ", then " + now.name;
            // The first round ends with a cancellation under the former way, after going there and
            // back; the second cancels under the new way what the former one posted.
            for (const bool corrected : {true, false}) {  // in the end the number has been posted twice
                Choose(before);
                TSampleDocument d;
                d.Head("L00000000000001");
                d.Line("STK-001", 3, 10);
                d.Line("STK-002", 4, 10);
                // 3 and 4 pieces at 10 are 70, with 20% VAT 84. With 5 pieces in the first line it
                // is 108, and with 1 it is 60.
                Save(d, pair + ": saved", "84");
                Choose(now);
                if (corrected) {
                    d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 5;
                    Save(d, pair + ": corrected", "108");
                    Choose(before);
                    d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 1;
                    Save(d, pair + " and back: corrected", "60");
                }
                Cancel(d, pair + ": cancelled");
            }
            // Owes sums up the whole ledger, so what one pair leaves there would be counted for
            // the next.
            for (const char* table : {"muhagec", "muhfis", "muhfisek", "muhmas"})
                NeededSession().Connection().run("delete from tbl" + std::string(table));
        }
    // Without arguments the walk has seed 1 and 100 steps.
    Walk(count > 1 ? unsigned(std::atoi(words[1])) : 1, count > 2 ? std::atoi(words[2]) : 100);
    return failures;
}
