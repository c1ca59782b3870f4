/*
 * Posts the stock movements of a period to the ledger in place of what an earlier run left there,
 * and finds out what stands there already. TPeriodPosting remembers the state of its keys when it
 * is made. Replace compares that state under the lock, reads and balances the movements, checks
 * their accounts, takes back the old records and writes the new ones in one transaction.
 * ChangedMonths sets the amounts that stand against those the movements give now. Both rely on
 * signed amounts, debits positive and credits negative, so that a balanced voucher sums to zero.
 */
#include "module/logistics/engine/warehouse/period_posting.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/ledger/ledger_period.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/posting/ledger/staged_provider.h"
#include "module/invoice/posting/ledger/voucher_balance.h"
#include "module/logistics/rules/warehouse/posting_period.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include <QSet>

Enteg_rec NewPeriodLine(const QDateTime& Tarih)
{
    Enteg_rec line;
    InitPostingRecord(line);
    line.MGecDK = "DD";
    line.Tarih = Tarih;
    SetPostingRecordEntered(line);
    return line;
}

void NeedUnlockedPeriod(TProgramNo program, const QDateTime& day)
{
    if (const Verdict open = CheckDateLockForDate(program, poRecord, day); !open)
        RaiseWarning(Msg(2840, "The period is locked.") + ' ' + open.reason);
}

std::vector<int> PeriodBranches(bool all)
{
    // The session's branch goes in first and is skipped in the loop, so it is never there twice:
    // in branch 3, a list of 1, 3, 5 gives 3, 1, 5.
    std::vector<int> branches{NeededSession().Branch()};
    if (all)
        for (const int branch : NeededSession().Company().SubeListesi)
            if (branch != branches.front())
                branches.push_back(branch);
    return branches;
}

// What the postings under these keys come to, by branch and account. One that stands may come to nothing; of one that
// was taken back each line has its reversal.
static CachedRows StandingAmounts(const std::vector<int>& branches, const db::Cell& keys)
{
    // Both tables are brought to one form: "place" is branch, blank, account, and TBLMUHFIS gets
    // its sign from BA. The Having counts lines and not amounts: two lines with two reversals
    // ('T') give 0 and drop out, while two lines of +50 and -50 give 2 and stay with a sum of 0.
    return CachedRows(Database().run(Bind(
        "select entegrefkey,place,sum(tutar) tutar from (select entegrefkey,kayitsekli,case yedek5 when 'E' then"
        " yedek9 else sube_kodu end||' '||heskod place,tutar from tblmuhagec where sube_kodu in %1 and"
        " entegrefkey=any(%2::text[]) and kayittipi in (1,2,4) union all select entegrefkey,kayitsekli,"
        "sube_kodu||' '||hes_kod,case ba when '1' then tutar else -tutar end from tblmuhfis where sube_kodu in %1"
        " and entegrefkey=any(%2::text[])) l group by 1,2 having sum(case kayitsekli when 'T' then -1 else 1 end)>0",
        SqlPiece{KeyList(branches)}, keys)));
}

void CheckPostingsBeside(const QStringList& keys, const std::vector<int>& branches, bool asks)
{
    if (!StandingAmounts(branches, ArrayCell(keys)).Found())
        return;
    if (!asks)
        RaiseWarning(Msg(37215, "Movements of this period were posted with another choice"));
    if (ShowMessageDialog(Msg(37205, "Movements of this period were posted with another choice, too"), mkYesNo)
        != mrYes)
        throw EAbort();
}

static constexpr int kMonthsAround = 12;  // what the year's end finds is put right in any month of it

static bool IsOpen(TProgramNo program, const TPostingPeriod& month)
{
    // Both locks must be open, the one on the program's dates and the one on the ledger, and both
    // are asked for the period's Son only.
    return CheckDateLockForDate(program, poRecord, month.Son) && IsLedgerPeriodOpen(month.Son);
}

QDate OpenSince(TProgramNo program, const TPostingPeriod& posted)
{
    // The first month that is not open ends the walk, so the span has no gap. With March posted,
    // February and January open and December locked it begins in January, even if November is
    // open. With February locked it is March's own first day.
    QDate since = posted.Ilk.date();
    for (int months = 1; months <= kMonthsAround; months++) {
        // Counted from the posted period and not from the last step, because addMonths cuts off
        // days that a month lacks: 31 March less one month is the end of February, less two it is
        // 31 January again.
        const TPostingPeriod month = posted.MovedBy(posted.Ilk, posted.Ilk.addMonths(-months));
        if (!IsOpen(program, month))
            break;
        since = month.Ilk.date();
    }
    return since;
}

std::vector<TPostingPeriod> ChangedMonths(TProgramNo program, const TPostingPeriod& posted, const QString& ending,
    const std::vector<int>& branches,
    const std::function<std::vector<TPeriodPosting::TVoucher>(const TPostingPeriod&)>& read)
{
    // A month may have several keys. They all lead to it here, so that one query serves all months
    // and the amounts can be put together by the month's name below.
    std::map<QString, TPostingPeriod> byKey;
    for (int months = -kMonthsAround; months <= kMonthsAround; months++)
        if (const TPostingPeriod month = posted.MovedBy(posted.Ilk, posted.Ilk.addMonths(months));
            months && IsOpen(program, month))
            for (const QString& key : month.Keys(ending))
                byKey.emplace(key, month);
    const CachedRows standing = StandingAmounts(
        branches, ArrayCell(byKey, [](const auto& each) { return each.first; }));
    std::map<QString, std::map<QString, double>> amounts;  // by month, branch and account
    for (int row = 0; row < standing.RowCount(); row++)
        amounts[byKey.at(standing.Text("ENTEGREFKEY", row)).Name()][standing.Text("PLACE", row)] += standing.Float(
            "TUTAR", row);
    std::vector<TPostingPeriod> changed;
    // Runs in the order of the keys, so the result is not in calendar order. A month under which
    // nothing stands is passed over before "read" is called for it.
    for (const auto& [key, month] : byKey) {
        const auto found = amounts.find(month.Name());
        if (found == amounts.end())
            continue;
        // Begins at one, so that some rounding is allowed even where the month has no movements
        // left.
        size_t lines = 1;
        for (const TPeriodPosting::TVoucher& voucher : read(month))
            for (const Enteg_rec& line : voucher.Satirlar) {
                // The branch is chosen as in StandingAmounts, and the text below must look like
                // its "place". If either changed alone, nothing would cancel out and each posted
                // month would seem changed.
                const int branch = line.Yedek5 == 'E' ? int(line.Yedek9) : voucher.Sube;
                // An account that did not stand there begins at zero and goes to minus the new
                // amount, so new accounts count as a difference just as vanished ones do.
                found->second[QString::number(branch) + ' ' + line.Kod] -= line.Tutar;
                lines++;
            }
        // A hundredth for each line and one more: nine lines allow 0.10, so a difference of 0.08
        // on an account passes and one of 0.12 makes the month a changed one.
        const double rounding = 0.01 * double(lines);
        if (std::ranges::any_of(found->second, [&](const auto& left) { return std::fabs(left.second) > rounding; }))
            changed.push_back(month);
        // The month's other keys find nothing after this, so it is read once and listed once at
        // most.
        amounts.erase(found);
    }
    return changed;
}

bool ArePostedAgain(const std::vector<TPostingPeriod>& months)
{
    QStringList names;
    for (const TPostingPeriod& month : months)
        names += month.Name();
    return !names.isEmpty()
        && ShowMessageDialog(
               Msg(37217, "Documents of %1 have changed since it was posted").arg(names.join(", ")), mkYesNo)
        == mrYes;
}

// The literals are how the keys in WithPostedDocuments begin, '01' and then FTIRSIP. The brackets
// let the Not of AllGoWithPeriod reach both halves.
static SqlPiece AnyIsPosted() { return {Sql("(%1 Or %2)", IsPosted("'018'", false), IsPosted("'019'", false))}; }

// A transfer stands in the ledger once, under the key of the side that sends. Where the header was cleared away (1/133)
// the number tells it: no other document gets that while its lines are there. Mostly there is none, and nothing to ask.
QString WithPostedDocuments(const TPostingPeriod& period)
{
    // Bool_Or is null, not false, where no header matches, and only then does Coalesce go on to
    // the test by number. A slip ('X') needs the header of its own kind and branch. The lines of a
    // transfer, on either side, look for the header of kind '8' whose two branches include theirs.
    return Sql("With POSTED As Materialized (Select * From (Select Distinct SUBE_KODU, STHAR_FTIRSIP, FISNO, C_YEDEK6"
               " From TBLSTHAR H Where %1) H Where %2 And Coalesce((Select Bool_Or(%3) From TBLFATUIRS U"
               " Where U.FTIRSIP In ('8', '9') And U.FATIRS_NO = H.FISNO"
               " And Coalesce(U.YEDEK, ' ') = Coalesce(H.C_YEDEK6, ' ')"
               " And Case U.YEDEK When 'X' Then U.FTIRSIP = H.STHAR_FTIRSIP And U.SUBE_KODU = H.SUBE_KODU"
               " Else U.FTIRSIP = '8' And H.SUBE_KODU In (U.GELSUBE_KODU, U.GITSUBE_KODU) End),"
               " Length(H.FISNO) = 15 And %4, False)) ",
        period.Condition(), AnyIsPosted(),
        IsPosted("Left('01' || U.FTIRSIP || U.FATIRS_NO || Coalesce(U.CARI_KODU, ''), 50)"),
        IsPosted("('01' || Case H.C_YEDEK6 When 'X' Then H.STHAR_FTIRSIP Else '8' End || H.FISNO)", false));
}

// Is Not Distinct From treats two nulls as equal. With a plain = a posted document without
// C_YEDEK6 would not be found in POSTED, and would go to the ledger a second time.
static const SqlPiece kNotPostedYet{
    "Not Exists (Select From POSTED P Where P.SUBE_KODU = H.SUBE_KODU And P.FISNO = H.FISNO"
    " And P.STHAR_FTIRSIP Is Not Distinct From H.STHAR_FTIRSIP And P.C_YEDEK6 Is Not Distinct From H.C_YEDEK6)"};

SqlPiece GoWithPeriod() { return {kNotPostedYet.text + " And " + Approved("H").text}; }
// Does without POSTED, so the statement need not begin with WithPostedDocuments.
SqlPiece AllGoWithPeriod() { return {"Not " + AnyIsPosted().text + " And " + Approved("H").text}; }

QString WaitingForApproval(Moved which, const std::vector<int>& branches, const TPostingPeriod& period)
{
    if (!NeededSession().State().DeskhubVarmi)
        return {};
    // One row more than this is read, only to learn whether there are more: of 14 waiting
    // documents ten are named, and the eleventh row becomes "...".
    constexpr int most = 10;
    const auto waiting = Database().run((WithPostedDocuments(period)
        + Sql("Select Distinct H.FISNO From TBLSTHAR H Where %1 And H.SUBE_KODU In %2 And H.STHAR_FTIRSIP In"
              " ('8', '9') And Coalesce(H.C_YEDEK6, ' ') %3 'X' And %4 And Not %5 Order By 1 Limit %6",
            period.Condition(), SqlPiece{KeyList(branches)}, SqlPiece{which == Moved::Slips ? "=" : "<>"},
            kNotPostedYet, Approved("H"), most + 1))
                                            .toStdString());
    QStringList numbers;
    for (int row = 0; row < int(waiting->rows()); row++)
        numbers += row == most ? "..." : QString::fromUtf8(*waiting->text(row, 0));
    return numbers.isEmpty() ? QString()
                             : Msg(37218, "These wait for their approval and were not posted").arg(numbers.join(", "));
}

// State() reads keys and branches, which are set by then because members are initialised in the
// order of their declaration. "seen" must stay declared after them.
TPeriodPosting::TPeriodPosting(QStringList keys, std::vector<int> branches, TWay way)
    : keys(std::move(keys)), branches(std::move(branches)), way(way), seen(State())
{}

// Every posting changes it: rows that wait for the ledger have rising numbers, and lines of vouchers name the
// transaction that wrote them.
QString TPeriodPosting::State() const
{
    // Without any rows this is "0/0", which WasPosted looks for. If the highest SIRA was 5120 and
    // somebody posts up to 5127, "5120/0" has become "5127/0" and Replace refuses.
    const QString statement = Sql(
        "Select (Select Coalesce(Max(SIRA), 0) From TBLMUHAGEC Where ENTEGREFKEY In %1 And "
        "SUBE_KODU In %2 And KAYITTIPI In (1, 2, 4))||'/'||(Select "
        "Coalesce(Max(xmin::text::bigint), 0) From TBLMUHFIS Where ENTEGREFKEY In %1 And "
        "SUBE_KODU In %2)",
        keys, SqlPiece{KeyList(branches)});
    return QString::fromUtf8(*Database().run(statement.toStdString())->text(0, 0));
}

// Groups of movements are rounded one by one: the largest line takes what that leaves. Beyond it the two sides of the
// movements themselves differ, which the ledger evens out as far as the company allows.
static void BalancePeriodVoucher(std::vector<Enteg_rec>& lines)
{
    const int decimals = GetNDSVal()[ndstTutar];
    long double sum = 0;
    Enteg_rec* largest = nullptr;
    for (Enteg_rec& line : lines) {
        sum += line.Tutar;
        if (!largest || std::fabs(line.Tutar) > std::fabs(largest->Tutar))
            largest = &line;
    }
    const double left = RoundToDecimals(sum, decimals);
    if (left == 0)
        return;
    // Half of the last decimal for each line. With two decimals and six lines that is 0.03: a
    // remainder of 0.02 is taken off the largest line, one of 0.05 leaves the lines alone and is
    // held against EnCok.
    const double rounding = RoundToDecimals(0.5L * std::pow(10.0L, -decimals) * lines.size(), decimals);
    if (std::fabs(left) <= rounding)
        largest->Tutar = RoundToDecimals((long double)largest->Tutar - left, decimals);
    else if (std::fabs(left) > ReadBalanceRule().EnCok)
        RaiseWarning(GetModuleMessageText(-6316).replace(
            "%s", FormatAmount(std::fabs(left), {.decimals = decimals, .fixed = true})));
}

static void NeedPeriodAccounts(const std::vector<TPeriodPosting::TVoucher>& vouchers)
{
    QSet<QString> wanted;
    for (const TPeriodPosting::TVoucher& voucher : vouchers)
        for (const Enteg_rec& line : voucher.Satirlar)
            wanted += line.Kod;
    const auto found = Database().run(Sql(
        "Select HESAP_KODU From MUPLAN Where AGM = 'M' And HESAP_KODU In %1", QStringList(wanted.begin(), wanted.end()))
                                          .toStdString());
    for (size_t i = 0; i < found->rows(); i++)
        wanted -= QString::fromUtf8(*found->text(i, 0));
    if (wanted.isEmpty())
        return;
    // The set knows only codes. The lines are walked again because they carry the text that tells
    // where an account comes from, which is all there is to show when the code is empty. The first
    // such line is the one named.
    for (const TPeriodPosting::TVoucher& voucher : vouchers)
        for (const Enteg_rec& line : voucher.Satirlar)
            if (wanted.contains(line.Kod))
                RaiseWarning(Msg(37200, "This ledger account is missing or takes no postings:") + ' '
                    + (line.Kod.isEmpty() ? QString(line.CustomErrorDesc)
                                          : line.Kod + " (" + line.CustomErrorDesc + ')'));
}

QString TPeriodPosting::WhyNothing(bool moved) const
{
    // "replaced" is set by Replace, so this makes sense only after it. "moved" tells whether there
    // were movements at all, since movements without amounts also leave nothing to write.
    if (moved)
        return Msg(37202, "The movements of the period have no amounts: nothing was posted.")
            + (replaced ? '\n' + Msg(37208, "The earlier posting was taken back.") : QString());
    return replaced ? Msg(37206, "The period has no movements any more: its earlier posting was taken back.")
                    : QString();
}

std::vector<TEntFisRec> TPeriodPosting::Replace(const std::function<std::vector<TVoucher>()>& read)
{
    db::Transaction whole(Database());
    // The lock comes before the comparison. The other way round somebody could post between the
    // two, and this run would not notice.
    HoldPeriod(keys.first());
    if (State() != seen)
        RaiseWarning(Msg(37201, "Somebody else has just posted this period."));
    std::vector<TVoucher> vouchers = read();
    // Vouchers without lines must go before the rest: the date of a written voucher is taken from
    // its first line.
    std::erase_if(vouchers, [](const TVoucher& voucher) { return voucher.Satirlar.empty(); });
    for (TVoucher& voucher : vouchers)
        BalancePeriodVoucher(voucher.Satirlar);
    // Accounts and balance are checked before anything is taken back.
    NeedPeriodAccounts(vouchers);

    // The provider that took back a branch's old records also writes its new ones, so it is kept
    // by branch until the second loop.
    std::map<int, std::unique_ptr<TBaseARProvider>> providers;  // each finds what its branch has
    replaced = false;
    for (const int branch : branches) {
        const BranchScope there(branch);
        TBaseARProvider& provider = *(providers[branch] = way == RowsOnly
                ? std::make_unique<TLegacyProvider>()
                : createARProvider({.NewVoucher = branches.size() > 1}));  // the old one may be that of another, too
        // All keys are taken back in all branches before the first new line is written. With
        // KeepsEarlier the list is empty and "replaced" stays false.
        for (const QString& key : KeepsEarlier ? QStringList() : keys) {
            provider.ProcessOldRecord(key);
            // Gathered with |=, so that a key without an earlier record does not undo the find of
            // one before it.
            replaced |= provider.GetOldRecFound();
        }
    }
    std::vector<TEntFisRec> written;
    for (TVoucher& voucher : vouchers) {
        const BranchScope there(voucher.Sube);
        // at() throws for a branch that was not given to the constructor, so "read" may return
        // vouchers of those branches only.
        TBaseARProvider& provider = *providers.at(voucher.Sube);
        for (Enteg_rec& line : voucher.Satirlar) {
            line.EntegrefKey = keys.first();
            // Holds for the run as a whole: if only branch 1 had an earlier posting, the lines of
            // branch 2 are ktDegisen as well.
            line.KayitTipi = replaced ? ktDegisen : ktYeni;
            provider.AddToAccList(line);
        }
        provider.ProcessNewRecord(QString::number(voucher.Sube));
        if (!provider.GetFisNo().isEmpty())
            written.push_back({.FisNo = provider.GetFisNo(),
                .Yil = provider.FPrintYilKodu,
                .Ay = provider.FPrintAyKodu,
                .Tarih = voucher.Satirlar.front().Tarih});
    }
    // Any exception before this leaves without a commit, and the old posting stands as it did.
    whole.commit();
    return written;
}
