/*
 * Posts the slips of each branch as a voucher and afterwards looks for other months whose slips
 * have changed. Calistir drives the run: it clears the results, follows late costs and calls
 * PostBranch for each branch, where TPeriodPosting replaces the voucher with the lines that
 * LinesOf builds, by slip or as a summary. Both kinds of lines and the list of lines without a
 * cost share the conditions at the end, so they look at the same slips. Results gather in told,
 * failed and FMuhFisList over the whole run, while moved speaks only of the branch and month read
 * last.
 */
#include "module/logistics/engine/warehouse/slip_posting.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/links/moved_costs.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

static constexpr TProgramNo slipPosting{1, 21};

void TKorXAmbMuhFis::Tell(const QString& text)
{
    told += text;
    if (FOrtam == otInternal)
        ShowMessageDialog(text, mkNotice);
}

bool TKorXAmbMuhFis::WithProjects() const { return NeededSession().State().ProjeUygulamasiVar == 'E'; }

void TKorXAmbMuhFis::SetForeignAmount(Enteg_rec& line, double amount) const
{
    // On the early return the line keeps what NewPeriodLine gave it. Both kinds of lines hand in a
    // positive amount for a positive quantity and rate, whichever side of the voucher the line is
    // on.
    const TBasisClass& session = NeededSession();
    if (!session.State().DovizliMuhasebeVar || session.State().KorvanUrunNumarasi != 0)
        return;
    line.Doviz_Tipi = session.Company().FirmaDovTipi;
    line.DovTut = amount;
}

void TKorXAmbMuhFis::Calistir()
{
    FMuhFisList.clear();
    told.clear();
    failed = false;
    const TPostingPeriod period = TPostingPeriod::Of(FIntYil, FIntAy, FIntGun);
    if (FOrtam == otExternal)  // a form has asked before
        NeedUnlockedPeriod(slipPosting, period.Son);
    // Only a run without a day, a kind or a range goes on to compare other months. LinesOf would
    // apply the same filters to those months, and their lines would be incomplete.
    const bool all = period.Gun.isEmpty() && FTurKisit == tkHepsi
        && (FGrupKod1 + FGrupKod2 + FFisNo1 + FFisNo2).trimmed().isEmpty();
    // What was sold or issued late changes the cost of what has left since, in the months before as well. After a
    // whole month the user is asked about those.
    const TFollowedCosts followed = FollowCosts({}, OpenSince(slipPosting, period));
    if (const QStringList notes = all ? followed.kept : followed.kept + followed.posted; !notes.isEmpty())
        Tell(notes.join('\n'));
    for (const int branch : PeriodBranches(FSubelerDahil))
        try {
            PostBranch(branch, period);
        } catch (const EAbort&) {
            // A question in PostBranch that is answered with neither yes nor no ends the whole
            // run. Caught below, it would count as a failed branch, and the next one would be
            // posted.
            throw;
        } catch (const std::exception& error) {
            if (FOrtam == otExternal || !FAmbFisNoKirilimliAktar)
                throw;
            failed = true;
            Tell(Msg(306, "The warehouse slips of this branch were not posted:") + ' ' + QString::number(branch) + '\n'
                + QString::fromUtf8(error.what()));
        }
    for (const int branch : all ? PeriodBranches(FSubelerDahil) : std::vector<int>()) {
        const BranchScope there(branch);
        // The callback itself posts nothing, it only builds the lines of a month. It also changes
        // moved, which PostBranch therefore sets back.
        const std::vector<TPostingPeriod> changed = ChangedMonths(
            slipPosting, period, SlipsOf(branch), {branch}, [&](const TPostingPeriod& month) {
                return std::vector<TPeriodPosting::TVoucher>{{branch, LinesOf(branch, month)}};
            });
        const bool again = FOrtam == otInternal && ArePostedAgain(changed);
        for (const TPostingPeriod& month : changed)
            if (again)
                PostBranch(branch, month);
            else if (FOrtam == otExternal)
                Tell(PostAgain(month));
    }
}

TKorXAmbMuhFis::TLines TKorXAmbMuhFis::LinesOf(int branch, const TPostingPeriod& period)
{
    return FAmbFisNoKirilimliAktar ? LinesBySlip(branch, period) : SummaryLines(branch, period);
}

static const TSpecialParam slipsAddRows{
    "FATURA", "AMBARMUHYENIKAYIT", 43752, "Warehouse slips are posted as rows to be transferred, however"};

void TKorXAmbMuhFis::PostBranch(int branch, const TPostingPeriod& period)
{
    const bool rowsOnly = slipsAddRows.IsOn();
    const QString ending = SlipsOf(branch);
    CheckPostingsBeside(period.KeysBeside(ending), {branch}, FOrtam == otInternal);
    TPeriodPosting posting(
        period.Keys(ending), {branch}, rowsOnly ? TPeriodPosting::RowsOnly : TPeriodPosting::AsCompanyPosts);
    if (FOrtam == otInternal && posting.WasPosted() && SlipsPostedAgain.IsOn()) {
        const int answer = ShowMessageDialog(
            Msg(4898, "This period was posted before").replace("%s", QString::number(branch)), mkYesNo);
        if (answer != mrYes && answer != mrNo)
            throw EAbort();
        // Yes lets the earlier posting be replaced, No keeps it.
        posting.KeepsEarlier = answer == mrNo;
    }
    // Another branch or month may have been read before. Its answer must not reach WhyNothing if
    // the callback below does not run.
    moved = false;
    bool posted = false;
    QString worthless;
    {
        const BranchScope there(branch);
        std::vector<TEntFisRec> written = posting.Replace([&] {
            TLines lines = LinesOf(branch, period);
            // Has to be read before the lines are moved into the voucher. It can be false while
            // moved is true: there were slips, but their amounts came to zero.
            posted = !lines.empty();
            // Slip by slip, what was not asked for stays as it was posted.
            if (FAmbFisNoKirilimliAktar && !moved)
                posting.KeepsEarlier |= TXQuery().RecSQL(WithPostedDocuments(period) + "Select 1 From TBLSTHARTAMAM H"
                    + SlipsOfPeriod(branch, period) + " Limit 1");
            return std::vector<TPeriodPosting::TVoucher>{{branch, std::move(lines)}};
        });
        worthless = LinesWithoutCost(branch, period);
        for (TEntFisRec& voucher : written) {
            voucher.Aciklama = Msg(686, "Ledger voucher of warehouse slips");
            FMuhFisList.push_back(std::move(voucher));
        }
    }
    const QString done = posted ? Msg(1253, "The operation is complete.") : posting.WhyNothing(moved),
                  waiting = WaitingForApproval(Moved::Slips, {branch}, period);
    QStringList texts{done, worthless, waiting};
    // A null QString equals an empty one, so both go, and the message gets no blank lines.
    texts.removeAll(QString());
    if (!texts.isEmpty())
        Tell(texts.join('\n'));
}

// Used before their purchase was entered, they were worth nothing, and so they are missing in the ledger.
QString TKorXAmbMuhFis::LinesWithoutCost(int branch, const TPostingPeriod& period) const
{
    constexpr int most = 10;
    TXQuery q;
    QStringList lines;
    for (q.RecSQL(WithPostedDocuments(period)
             + "Select Distinct H.FISNO, H.STOK_KODU From TBLSTHARTAMAM H Join TBLSTSABIT S On S.STOK_KODU = "
               "H.STOK_KODU Join TBLSTSABITEK E On E.STOK_KODU = H.STOK_KODU"
             + SlipConditions(branch, period)
             + Sql(" And H.STHAR_GCMIK <> 0 And Coalesce(H.STHAR_NF, 0) = 0 And Coalesce(H.STHAR_IAF, 0) = 0 And "
                   "H.STOK_KODU Not Like 'HIZ%' Order By 1, 2 Limit %1",
                 most + 1));
         !q.Eof(); q.Next())
        lines += lines.size() == most ? "..." : q.Fields(0).AsString() + ' ' + q.Fields(1).AsString();
    return lines.isEmpty() ? QString() : Msg(37216, "These lines have no cost and are missing").arg(lines.join(", "));
}

// ---- What both kinds of lines are read by

static const TSpecialParam receiptsArePosted{
    "FATURA", "AMBARGIRIS", 43750, "Posted by slip, the ledger gets receipts of the warehouse, too"};

// A summary takes all that slips gave to a cost centre or brought back. One by one only production and miscellaneous
// slips are posted, beside the parts that maintenance hands out (kind A); no services, which leave no stock.
QString TKorXAmbMuhFis::SlipConditions(int branch, const TPostingPeriod& period) const
{
    // The text opens with Where, so callers add only And after it. The group ranges need
    // TBLSTSABIT joined as S; the check in PostBranch joins no card and uses SlipsOfPeriod alone.
    QString conditions = SlipsOfPeriod(branch, period) + StockKindCondition(FTurKisit).text;
    // With receipts switched off, kinds C, D and A pass as issues only. With receipts switched on,
    // C and D pass both ways, but A still only as an issue. With projects, D drops out in either
    // case.
    if (FAmbFisNoKirilimliAktar)
        conditions += Sql(" And (H.STHAR_HTUR In %1 Or H.STHAR_HTUR = 'A' And H.STHAR_GCKOD = 'C')%2 And H.STOK_KODU "
                          "Not Like 'HIZ%'",
            WithProjects() ? QStringList{"C"} : QStringList{"C", "D"},
            SqlPiece{receiptsArePosted.IsOn() ? "" : " And H.STHAR_GCKOD = 'C'"});
    const auto add = [&](const char* condition, const QString& value) {
        if (!value.trimmed().isEmpty())
            conditions += Sql(condition, value);
    };
    add(" And S.GRUP_KODU >= %1", FGrupKod1);
    add(" And S.GRUP_KODU <= %1", FGrupKod2);
    add(" And H.FISNO >= %1", FFisNo1);
    add(" And H.FISNO <= %1", FFisNo2);
    return conditions;
}

QString TKorXAmbMuhFis::SlipsOfPeriod(int branch, const TPostingPeriod& period) const
{
    return Sql(" Where H.SUBE_KODU = %1 And %2 And H.STHAR_HTUR In ('A', 'B', 'C', 'D', 'E', 'F') And H.STHAR_SIP_TURU "
               "= 'M' And %3",
        branch, period.Condition(), GoWithPeriod());
}

// Products that were taken apart, and what came out of them. Ranges do not narrow these.
QString TKorXAmbMuhFis::DisassemblyConditions(int branch, const TPostingPeriod& period) const
{
    return Sql(" Where H.SUBE_KODU = %1 And %2 And H.STHAR_HTUR = 'A' And H.STHAR_BGTIP In ('U', 'V')%3", branch,
        period.Condition(), StockKindCondition(FTurKisit));
}
