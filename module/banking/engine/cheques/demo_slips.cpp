/*
 * Fills the demo company with slips by way of the ordinary saving and completion calls.
 * AddDemoSlip saves the papers of one slip, completes it and returns their numbers in the order
 * given; AddDemoSlips then uses those numbers to move some papers on through Became. Dates are
 * counted from today, so some papers are already overdue whenever it is run.
 */
#include "module/banking/engine/cheques/demo_slips.h"
#include "module/banking/engine/cheques/completion.h"
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/engine/cheques/saving.h"
#include "module/banking/rules/accounts/daily_rate.h"
#include "module/banking/rules/cheques/givers.h"
#include "module/banking/rules/cheques/numbers.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

namespace {
// A negative number of days means overdue. The amount is in the given currency, and in lira if
// that is 0.
struct TDemoPaper {
    int days;  // until it falls due
    double amount;
    const char *serial, *bank;
    int currency = 0;
};
}

// The numbers of its cheques or notes.
static QStringList AddDemoSlip(int mdl, const char* customer, int daysAgo, std::initializer_list<TDemoPaper> papers)
{
    const auto giver = VerenBul(customer);
    // Without the customer there is no slip, and the empty list tells the caller so.
    if (!giver)
        return {};
    const QDateTime day = Today().addDays(-daysAgo);
    const QString proposed = CekSenetNumaralari(mdl).alb_no;
    QString slip;
    QStringList numbers;
    for (const TDemoPaper& paper : papers) {
        // The amount in lira is the foreign one times the rate: 1000 at a rate of 30 is saved as
        // TUTAR 30000 and DOVTUT 1000. Lira has the rate 1 and leaves DOVTIP and DOVTUT unset.
        const double rate = paper.currency ? GunlukKurOku(paper.currency, Today(), CevrimSecilsin, giver->Kod).Kur : 1;
        const QDateTime due = Today().addDays(paper.days);
        TSatirDegerleri row{{"SC_ALB_NO", slip.isEmpty() ? proposed : slip}, {"SC_GIRTRH", day},
            {"SC_VERENK", giver->Kod}, {"VADETRH", due}, {"SC_ODETRH", due}, {"SC_YERI", "P"}, {"SC_SONDUR", "B"},
            {"AS_C", "A"}, {"SC_ABORCLU", giver->Isim}, {"GIRILDIGIYER", EnteredOnSlip}, {"TUTAR", paper.amount * rate},
            {"CEKSERI", paper.serial}, {"YERI", paper.bank}};
        if (paper.currency) {
            row["DOVTIP"] = paper.currency;
            row["DOVTUT"] = paper.amount;
        }
        // Only the first paper brings the proposed number along. The number that this save returns
        // is the one the later papers join, so they stay on one slip even if it is not the
        // proposed one.
        const TKayitNo saved = CekSenetEkle(mdl, row, slip.isEmpty() ? std::optional(proposed) : std::nullopt);
        slip = saved.BordroNo;
        numbers += saved.ScNo;
    }
    // Once and after the last paper, so that completion finds the whole slip.
    BordroTamamlamaIsle(BordroVarsayilanlari(mdl, slip));
    return numbers;
}

// Other programs of the suite do these. ISLEM of the log:
enum { endorsed = 2, atBank = 3, protested = 6 };
static void Became(int mdl, const QString& number, int operation, const QString& values)
{
    TXQuery q;
    // The update goes first because the log row copies SC_VERILENK from the changed paper: an
    // endorsed cheque is logged with its new holder. The values go into the statement as raw SQL,
    // so they must be constants from this code.
    q.Execute(Sql("Update %1 Set %2 Where SC_NO = %3", SqlPiece{CekSenetTabloAdi(mdl)}, SqlPiece{values}, number));
    q.Execute(Sql("Insert Into TBLCEKSENLOG (SUBE_KODU, TURU, SC_NO, SC_ALB_NO, ISLEM, TARIH, KOD)"
                  " Select SUBE_KODU, %1, SC_NO, SC_ALB_NO, %2, %3, SC_VERILENK From %4 Where SC_NO = %5",
        CekSenLogTuru(mdl), operation, Today(), SqlPiece{CekSenetTabloAdi(mdl)}, number));
    // Only an unpaid paper is charged back to an account, and by now it already has its new state.
    if (operation == protested)
        KarsiliksizBorclandir(mdl, number, Today());
}

void AddDemoSlips()
{
    const QString toBank = "SC_YERI = 'T', SC_VERILENK = 'GAR-TL', SC_VERYCM = 'B', SC_CIKTRH = Current_Date - 3";
    {
        // The inner block ends the scope for cheques before the one for notes begins.
        const ProgramScope program(mdMusteriCek, 3);
        AddDemoSlip(mdMusteriCek, "120001", 12,
            {{20, 7500, "0451201", "0062/Garanti"}, {50, 7500, "0451202", "0062/Garanti"},
                {80, 9000, "0451203", "0062/Garanti"}});
        const QStringList given = AddDemoSlip(mdMusteriCek, "120002", 40,
            {{15, 4000, "7710034", "0046/Akbank"}, {25, 6000, "7710035", "0046/Akbank"},
                {-5, 3500, "7710036", "0046/Akbank"}});
        // The indexes follow the order of the papers above, so the third is the one overdue by
        // five days. A missing customer gives an empty list, which must not be indexed.
        if (given.size() == 3) {
            Became(mdMusteriCek, given[0], endorsed,
                "SC_YERI = 'C', SC_VERILENK = '320001', SC_VERYCM = 'C', SC_CIKTRH = Current_Date - 20");
            Became(mdMusteriCek, given[1], atBank, toBank);
            Became(mdMusteriCek, given[2], protested, "SC_SONDUR = 'P'");
        }
        AddDemoSlip(mdMusteriCek, "120003", 5, {{45, 1000, "USD00917", "0062/Garanti", 1}});
    }
    const ProgramScope program(mdMusteriSenet, 3);
    const QStringList notes = AddDemoSlip(
        mdMusteriSenet, "120001", 45, {{-10, 2500, "", ""}, {20, 2500, "", ""}, {50, 2500, "", ""}});
    if (notes.size() == 3)
        Became(mdMusteriSenet, notes[0], protested, "SC_SONDUR = 'P'");
}
