/*
 * Decides what the session's user may do in a program and on which dates. Rows of rights are read
 * nearest first, the user's own before his group's and everybody's, and become a mask of
 * operations and a range of days. Rights lent by somebody who is away are added to these.
 * Administrators pass without rows, except for the programs given by name. The answers are read
 * from the database through the session in force, so one is needed.
 */
#include "module/core/rights/program_rights.h"
#include "module/core/rights/posting_way.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/administrator.h"
#include "module/core/rights/program_choice.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include <set>

namespace {
// The outbox of e-invoices is 1/115 elsewhere. Whose rights say nothing about 1/965 has those to that one.
bool IsOutbox(TProgramNo program) { return program.module == 1 && program.program == 965; }

// Users, groups and everybody share the column kullanici_no: users are above 0, groups below -1,
// and everybody is -1.
struct TPerson {
    int number, group;
};

// Who was switched off, or taken out of the branch, has none, not even of somebody else.
db::Bound RightsQuestion(const TPerson& person, TProgramNo program)
{
    // The rights looked up are those of person, but the check for H always concerns the session's
    // user, even when person is a lender. If he has no row for his home branch or for all
    // branches, the comparison with H is null and no rights come back. For user 5 in group -3 at
    // branch 2 the order is 5 at 2, 5 at -1, -3 at 2, -3 at -1, then everybody.
    const TBasisClass& session = NeededSession();
    return {std::string(
                "select * from tblkullanprogp where kullanici_no in ($1,$2,-1) and sube_kodu in (-1,$3) and"
                " modul_no=$4 and program_no=$5 and (select coalesce(aktif,'E') from tblkullanp where kullanici_no=$6"
                " and sube_kodu in (-1,$7) order by sube_kodu desc limit 1) <> 'H' order by ")
            + NearestRightFirst,
        {std::to_string(person.number), std::to_string(person.group), std::to_string(session.Branch()),
            std::to_string(program.module), std::to_string(program.program), std::to_string(session.User()),
            std::to_string(session.HomeBranch())}};
}
CachedRows RightsOf(const TPerson& person, TProgramNo program)
{
    CachedRows rows(NeededSession().Connection().run(RightsQuestion(person, program)));
    // One row for 1/965 is enough to stop the detour, even if it grants nothing. The second call
    // asks for 1/115, which is no outbox, so the recursion ends there. Without std::move the
    // conditional expression would copy the rows.
    return rows.Found() || !IsOutbox(program) ? std::move(rows) : RightsOf(person, {1, 115});
}
TPerson Oneself() { return {NeededSession().User(), NeededSession().State().KorvanGroupId}; }
CachedRows OwnRights(TProgramNo program) { return RightsOf(Oneself(), program); }

int Mask(const CachedRows& rights)
{
    // Only the first row, the nearest, is read; rows are not added up. A user whose own row has
    // just SORGU on gets prView, even if his group's row has SILME on.
    return !rights.Found() ? 0
                           : (rights.IsOn("SORGU") ? prView : 0) | (rights.IsOn("KAYIT") ? prRecord : 0)
            | (rights.IsOn("DUZELTME") ? prChange : 0) | (rights.IsOn("SILME") ? prDelete : 0);
}

// A range with one end missing, or with its ends reversed, counts as not given.
bool Complete(const TDateLimits& limits)
{
    return !IsZeroDate(limits.first) && !IsZeroDate(limits.last) && limits.first <= limits.last;
}

TDateLimits Limits(const CachedRows& rights)
{
    // Unlike the mask, the days may come from a farther row: if the user's own row has no complete
    // range, that of his group is taken.
    for (int i = 0; i < rights.RowCount(); i++)
        if (const TDateLimits limits{rights.Date("YEDEK5", i), rights.Date("YEDEK6", i)}; Complete(limits))
            return limits;
    return {};
}

bool Covers(const TDateLimits& limits, const QDateTime& date)
{
    // A zero end is open, so two zero dates cover every day. Only days are compared, so a time
    // late on the last day still counts.
    return (IsZeroDate(limits.first) || date.date() >= limits.first.date())
        && (IsZeroDate(limits.last) || date.date() <= limits.last.date());
}

// Whoever stands in for somebody may do what that one may by now, where he works, while he is away and for the days of
// that time. Who was switched off has nothing left to lend.
struct TLender {
    TPerson person;
    bool administrator;
    // First and last day of the absence; what is lent never reaches beyond them.
    TDateLimits away;
};
std::optional<TLender> Lender()
{
    const TBasisClass& session = NeededSession();
    if (!session.State().KulHakDevir)
        return {};
    const CachedRows lender(session.Connection().run(
        "select u.kullanici_no, u.adminmi, d.yedek5, d.yedek6, (select min(g.kullanici_no) from tblkullanp g where"
        " g.kullanici_no < -1 and u.grupkodu in (g.kullanici_isim, g.kullanici_no::text)) grup_no"
        " from tblkulhakdevirprogp d join tblkullanp u on u.kullanici_no = d.veren"
        " where d.kullanici_no = $1 and u.sube_kodu in (-1, $2) and u.aktif is distinct from 'H' and current_date "
        "between d.yedek5 and d.yedek6 limit 1",
        {std::to_string(session.User()), std::to_string(session.Branch())}));
    if (!lender.Found())
        return {};
    return TLender{{lender.Integer("KULLANICI_NO"), lender.Integer("GRUP_NO")}, lender.IsOn("ADMINMI"),
        {lender.Date("YEDEK5"), lender.Date("YEDEK6")}};
}

struct TLentRight {
    int mask = 0;
    TDateLimits days;
};
TLentRight LentRight(TProgramNo program)
{
    const std::optional<TLender> lender = IsGivenByName(program) ? std::nullopt : Lender();
    if (!lender)
        return {};
    if (lender->administrator)
        return {prView | prRecord | prChange | prDelete, lender->away};
    const CachedRows rights = RightsOf(lender->person, program);
    // The days lent are those common to both ranges: away from the 10th to the 20th with rights
    // from the 15th to the 31st leaves the 15th to the 20th. Ranges that do not meet end up
    // reversed, for instance 10 to 5, and Covers then accepts no day.
    TDateLimits days = lender->away;
    if (const TDateLimits his = Limits(rights); Complete(his))
        days = {std::max(days.first, his.first), std::min(days.last, his.last)};
    return {Mask(rights), days};
}

QString OperationName(TProgramOperation operation)
{
    return operation == poRecord ? "Kayıt"
        : operation == poChange  ? "Düzeltme"
        : operation == poDelete  ? "İptal"
                                 : "İzleme";
}

// What he has to ask for. A right that has no name in the list of rights is given to nobody.
QString WhoGivesIt(TProgramNo program)
{
    if (IsForAdministrators(program))
        return '\n' + Msg(33602, "Only an administrator may do this.");
    const QString name = GetProgramName(program).remove('&');
    return name.isEmpty() ? QString() : '\n' + Msg(42061, "An administrator gives the right").arg(name);
}
}

bool IsForAdministrators(TProgramNo program)
{
    return program.module == 22 && (program.program == 991 || program.program == 992);
}

bool IsGivenByName(TProgramNo program)
{
    return program.module == 1
        && (program.program == 145 || program.program == 146 || program.program == 147 || program.program == 159);
}

std::vector<TProgramNo> OfferedPrograms(const std::vector<TProgramNo>& programs)
{
    const TBasisClass& session = NeededSession();
    if (IsAdministrator())
        return programs;
    std::set<std::pair<int, int>> viewed;
    const auto addOf = [&](const TPerson& person) {
        // The inner select keeps the nearest row of each program, and only then is SORGU tested.
        // Testing it inside would let a group's permission win over the user's own refusal.
        // PostgreSQL wants the columns of distinct on to lead the order.
        const CachedRows rights(session.Connection().run(
            std::string("select modul_no, program_no from (select distinct on (modul_no, program_no) * from"
                        " tblkullanprogp where kullanici_no in ($1,$2,-1) and sube_kodu in (-1,$3)"
                        " order by modul_no, program_no, ")
                + NearestRightFirst + ") nearest where sorgu='E'",
            {std::to_string(person.number), std::to_string(person.group), std::to_string(session.Branch())}));
        for (int i = 0; i < rights.RowCount(); i++)
            viewed.emplace(rights.Integer("MODUL_NO", i), rights.Integer("PROGRAM_NO", i));
    };
    addOf(Oneself());
    const std::optional<TLender> lender = Lender();
    if (lender)
        addOf(lender->person);
    std::vector<TProgramNo> offered;
    std::ranges::copy_if(programs, std::back_inserter(offered), [&](TProgramNo program) {
        // The programs for administrators are left out first, so a lender who is an administrator
        // does not open them. The outbox needs a question of its own, because its rights may stand
        // under 1/115, which the collected set does not translate.
        return !IsForAdministrators(program)
            && (viewed.contains({program.module, program.program}) || (lender && lender->administrator)
                || (IsOutbox(program) && CheckDateLock(program) & prView));
    });
    return offered;
}

int CheckDateLock(TProgramNo program)
{
    if (IsAdministrator() && !IsGivenByName(program))
        return prView | prRecord | prChange | prDelete;
    if (IsForAdministrators(program))
        return 0;
    // Own and lent rights are joined: prView of one's own and prChange lent give both. Dates play
    // no part here.
    return Mask(OwnRights(program)) | LentRight(program).mask;
}

static QString ClosedDay(const QDateTime& date, const TDateLimits& open)
{
    return Msg(1566, "Date:") + ' ' + DateText(date) + '\n' + Msg(1568, "Dates that may be used:") + ' '
        + DateText(open.first) + '-' + DateText(open.last) + '\n'
        + Msg(1569, "You have no right to work on this date.");
}

// The rights of others are read each time, too. Whoever has begun a transaction has asked.
Verdict CheckDateLockForDate(TProgramNo program, TProgramOperation operation, const QDateTime& date)
{
    const TBasisClass& session = NeededSession();
    // For a user who logged in as administrator no rows are read, so a loss of that standing would
    // go unnoticed without asking again. For others RightsQuestion checks the user each time.
    // Viewing and open transactions skip this.
    if (operation != poView && session.State().AdminKullanici && !session.Login().database.empty()
        && !session.Connection().inTransaction())
        AskAboutUser();
    return CheckKnownRight(program, operation, date);
}

Verdict CheckKnownRight(TProgramNo program, TProgramOperation operation, const QDateTime& date)
{
    const TBasisClass& session = NeededSession();
    if (IsAdministrator() && !IsGivenByName(program))
        return {};
    // poOther falls into the last case and needs the right to view.
    const int needed = operation == poRecord ? prRecord
        : operation == poChange              ? prChange
        : operation == poDelete              ? prDelete
                                             : prView;
    const CachedRows own = OwnRights(program);
    const bool owned = Mask(own) & needed;
    std::optional<TLentRight> lent;  // asked for only when the own rights do not suffice
    // May be called twice below; the first answer is kept, so the lender is looked up once at
    // most.
    const auto isLent = [&] {
        if (!lent)
            lent = LentRight(program);
        return (lent->mask & needed) != 0;
    };
    // When the user owns the right, the lender is not asked about here, which saves queries in the
    // common case.
    if (IsForAdministrators(program) || (!owned && !isLent()))
        return {false,
            Msg(1565, "Operation:") + ' ' + OperationName(operation) + '\n'
                + Msg(1570, "You have no right to this operation.") + WhoGivesIt(program)};
    if (IsZeroDate(date))
        return {};

    // Without a complete range of his own the company's period applies. A lent right is not held
    // to that period, only to the days lent.
    TDateLimits period = Limits(own);
    if (!Complete(period))
        period = {session.State().KilitBaslangicTarih, session.State().KilitBitisTarih};
    if (owned && Covers(period, date))
        return {};
    // A lent right can help on a day when the user's own does not. With January open for himself
    // and 1 to 10 February lent, 5 February passes. On 15 February the refusal names the lent
    // days, since period was replaced.
    if (isLent()) {
        period = lent->days;
        if (Covers(period, date))
            return {};
    }
    return {false, Msg(1565, "Operation:") + ' ' + OperationName(operation) + '\n' + ClosedDay(date, period)};
}

Verdict CheckOpenDay(TProgramNo program, const QDateTime& date)
{
    const TBasisClass& session = NeededSession();
    // No operation is asked about, only the day: a lent right of any kind is enough to use its
    // days.
    TDateLimits period = Limits(OwnRights(program));
    if (!Complete(period))
        period = {session.State().KilitBaslangicTarih, session.State().KilitBitisTarih};
    if (IsAdministrator() || Covers(period, date))
        return {};
    const TLentRight lent = LentRight(program);
    return lent.mask && Covers(lent.days, date) ? Verdict() : Verdict{false, ClosedDay(date, period)};
}

// Zero dates come back when no complete range is set; the company's period is not filled in.
TDateLimits GetDateLockRange(TProgramNo program) { return Limits(OwnRights(program)); }

std::optional<TDateLimits> GetTransferredDateLimits(TProgramNo program)
{
    const TLentRight lent = LentRight(program);
    // Empty means that nothing is lent, which differs from a lent right and its days.
    return lent.mask ? std::optional(lent.days) : std::nullopt;
}

static bool HasFlag(TProgramNo program, const char* column)
{
    const CachedRows rights = OwnRights(program);
    return rights.Found() && rights.IsOn(column);
}

static bool HasOrIsLent(TProgramNo program, const char* column)
{
    if (IsAdministrator() || HasFlag(program, column))
        return true;
    const std::optional<TLender> lender = Lender();
    // The lender's nearest row decides for this column, whatever his mask says.
    return lender && (lender->administrator || RightsOf(lender->person, program).IsOn(column));
}
bool HasExcelExportRight(TProgramNo program) { return HasOrIsLent(program, "EXCEL_AKTARIM"); }
bool CanPrintByUserRight(TProgramNo program) { return HasOrIsLent(program, "FIS_BASIM"); }

// A row of the user or group decides; without one the company's way counts.
static TPostingWay WayBy(const CachedRows& rights)
{
    // An empty column is treated like a missing row: with YEDEK3 empty and LedgerOnline on, atOnce
    // is true.
    const auto flag = [&](const char* column, bool ofCompany) {
        return rights.Found() && !rights.Text(column).isEmpty() ? rights.IsOn(column) : ofCompany;
    };
    const auto& company = NeededSession().State();
    return {flag("YEDEK3", company.LedgerOnline), flag("YEDEK4", company.LedgerReverseRecord)};
}
TPostingWay PostingWayOf(TProgramNo program) { return WayBy(OwnRights(program)); }
TQuestion<TPostingWay> PostingWayQuestion(TProgramNo program)
{
    // One question cannot make the detour to 1/115. Only for the outbox without rows does the
    // reader ask again, through PostingWayOf.
    return {RightsQuestion(Oneself(), program), [program](const CachedRows& rights) {
                return rights.Found() || !IsOutbox(program) ? WayBy(rights) : PostingWayOf(program);
            }};
}

bool GetUserProgramYedek3Flag(TProgramNo program) { return PostingWayOf(program).atOnce; }
bool HasOnlinePostingRight(TProgramNo program)
{
    // For others than administrators the company's way is not enough; the user's nearest row must
    // have YEDEK3 on. With no row and LedgerOnline on, GetUserProgramYedek3Flag says true and this
    // says false.
    return GetUserProgramYedek3Flag(program) && (IsAdministrator() || HasFlag(program, "YEDEK3"));
}
bool GetUserProgramYedek4Flag(TProgramNo program) { return PostingWayOf(program).reverses; }
