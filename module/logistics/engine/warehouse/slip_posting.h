// Posts the warehouse slips of a month, or of one day, to the ledger (1/21): the goods leave or reach the account of
// their stock, against the account that the slip names. A voucher a branch.
#pragma once
#include "module/logistics/engine/warehouse/period_posting.h"
#include "module/logistics/rules/warehouse/posting_period.h"
class TXQuery;

class TKorXAmbMuhFis {
public:
    explicit TKorXAmbMuhFis(TOrtam Ortam) : FOrtam(Ortam) {}

    QString FIntAy, FIntYil;                         // as typed
    int FIntGun = 0;                                 // 0: the whole month
    QString FAciklama;                               // of the lines of a summary
    QString FGrupKod1, FGrupKod2, FFisNo1, FFisNo2;  // ranges; an empty end is open
    bool FAmbFisNoKirilimliAktar = false;            // lines by slip, at their costs; else a summary at net prices
    bool FSubelerDahil = false;                      // the other branches too
    THesapTipi FHesapTipi = htAlHes;
    TTurKisitlamasi FTurKisit = tkHepsi;
    bool MamulParcalamaDahil = false;  // products that were taken apart too

    // Replaces what an earlier run posted, and offers to do so for other months whose slips have changed since. By slip
    // a branch that fails leaves the others alone; the user reads why. A summary ends there. Without a user every
    // failure is raised.
    void Calistir();
    const std::vector<TEntFisRec>& MuhFisList() const { return FMuhFisList; }  // of the last run
    bool Failed() const { return failed; }                                     // a branch was left out
    const QStringList& Told() const { return told; }                           // what a user reads of it
private:
    using TLines = std::vector<Enteg_rec>;
    static constexpr uint8_t OwnTextOfSlips = 133;  // for GetCariMuhAciklama
    void PostBranch(int branch, const TPostingPeriod& period);
    TLines LinesOf(int branch, const TPostingPeriod& period);
    void Tell(const QString& text);
    bool WithProjects() const;
    void SetForeignAmount(Enteg_rec& line, double amount) const;
    QString SlipsOfPeriod(int branch, const TPostingPeriod& period) const;
    QString SlipConditions(int branch, const TPostingPeriod& period) const;
    QString LinesWithoutCost(int branch, const TPostingPeriod& period) const;  // a sentence that names them
    QString DisassemblyConditions(int branch, const TPostingPeriod& period) const;

    // slip_lines.cpp
    QString StatementBySlip(int branch, const TPostingPeriod& period) const;
    TLines LinesBySlip(int branch, const TPostingPeriod& period);
    QString DescriptionBySlip(TXQuery& row) const;
    QString ReferenceBySlip(TXQuery& row) const;
    // slip_summary.cpp
    QString SummaryStatement(int branch, const TPostingPeriod& period) const;
    TLines SummaryLines(int branch, const TPostingPeriod& period);

    const TOrtam FOrtam;
    std::vector<TEntFisRec> FMuhFisList;
    QStringList told;
    bool failed = false, moved = false;  // moved: the branch has movements in the period
};
