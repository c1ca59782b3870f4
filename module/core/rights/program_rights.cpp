#include "module/core/rights/program_rights.h"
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

// Who was switched off has none.
CachedRows RightRows(const char* table, TProgramNo program)
{
    const TBasisClass& session = NeededSession();
    CachedRows rows(session.Connection().run(std::string("select * from ") + table
            + " where kullanici_no in ($1,$2,-1) and sube_kodu in (-1,$3) and modul_no=$4 and program_no=$5"
              " and (select aktif from tblkullanp where kullanici_no=$1 and sube_kodu in (-1,$3) order by sube_kodu "
              "desc "
              "limit 1) is distinct from 'H' order by "
            + NearestRightFirst,
        {std::to_string(session.User()), std::to_string(session.State().KorvanGroupId),
            std::to_string(session.Branch()), std::to_string(program.module), std::to_string(program.program)}));
    return rows.Found() || !IsOutbox(program) ? std::move(rows) : RightRows(table, {1, 115});
}
CachedRows OwnRights(TProgramNo program) { return RightRows("tblkullanprogp", program); }

// Whoever stands in for somebody has his rights while he is away, whatever day they are for.
constexpr char LentToday[] = "(select * from tblkulhakdevirprogp where current_date between"
                             " coalesce(yedek5, '-infinity') and coalesce(yedek6, 'infinity')) lent";
CachedRows LentRights(TProgramNo program) { return RightRows(LentToday, program); }

int Mask(const CachedRows& rights)
{
    return !rights.Found() ? 0
                           : (rights.IsOn("SORGU") ? prView : 0) | (rights.IsOn("KAYIT") ? prRecord : 0)
            | (rights.IsOn("DUZELTME") ? prChange : 0) | (rights.IsOn("SILME") ? prDelete : 0);
}

bool Complete(const TDateLimits& limits)
{
    return !IsZeroDate(limits.first) && !IsZeroDate(limits.last) && limits.first <= limits.last;
}

TDateLimits Limits(const CachedRows& rights)
{
    for (int i = 0; i < rights.RowCount(); i++)
        if (const TDateLimits limits{rights.Date("YEDEK5", i), rights.Date("YEDEK6", i)}; Complete(limits))
            return limits;
    return {};
}

bool Covers(const TDateLimits& limits, const QDateTime& date)
{
    return (IsZeroDate(limits.first) || date.date() >= limits.first.date())
        && (IsZeroDate(limits.last) || date.date() <= limits.last.date());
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
    const auto addFrom = [&](const std::string& table) {
        const CachedRows rights(session.Connection().run(
            "select modul_no, program_no from (select distinct on (modul_no, program_no) * from " + table
                + " where kullanici_no in ($1,$2,-1) and sube_kodu in (-1,$3) order by modul_no, program_no, "
                + NearestRightFirst + ") nearest where sorgu='E'",
            {std::to_string(session.User()), std::to_string(session.State().KorvanGroupId),
                std::to_string(session.Branch())}));
        for (int i = 0; i < rights.RowCount(); i++)
            viewed.emplace(rights.Integer("MODUL_NO", i), rights.Integer("PROGRAM_NO", i));
    };
    addFrom("tblkullanprogp");
    if (session.State().KulHakDevir)
        addFrom(LentToday);
    std::vector<TProgramNo> offered;
    std::ranges::copy_if(programs, std::back_inserter(offered), [&](TProgramNo program) {
        return !IsForAdministrators(program)
            && (viewed.contains({program.module, program.program})
                || (IsOutbox(program) && CheckDateLock(program) & prView));
    });
    return offered;
}

int CheckDateLock(TProgramNo program)
{
    const TBasisClass& session = NeededSession();
    if (IsAdministrator() && !IsGivenByName(program))
        return prView | prRecord | prChange | prDelete;
    if (IsForAdministrators(program))
        return 0;
    const int lent = session.State().KulHakDevir && !IsGivenByName(program) ? Mask(LentRights(program)) : 0;
    return Mask(OwnRights(program)) | lent;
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
    const int needed = operation == poRecord ? prRecord
        : operation == poChange              ? prChange
        : operation == poDelete              ? prDelete
                                             : prView;
    const CachedRows own = OwnRights(program);
    const bool owned = Mask(own) & needed;
    std::optional<CachedRows> lent;  // asked for only when the own rights do not suffice
    const auto isLent = [&] {
        if (!lent && session.State().KulHakDevir && !IsGivenByName(program))
            lent.emplace(LentRights(program));
        return lent && Mask(*lent) & needed;
    };
    if (IsForAdministrators(program) || (!owned && !isLent()))
        return {false,
            Msg(1565, "Operation:") + ' ' + OperationName(operation) + '\n'
                + Msg(1570, "You have no right to this operation.") + WhoGivesIt(program)};
    if (IsZeroDate(date))
        return {};

    TDateLimits period = Limits(own);
    if (!Complete(period))
        period = {session.State().KilitBaslangicTarih, session.State().KilitBitisTarih};
    if (owned && Covers(period, date))
        return {};
    if (isLent()) {
        const TDateLimits limits = Limits(*lent);
        if (Complete(limits))
            period = limits;
        if (Covers(period, date))
            return {};
    }
    return {false, Msg(1565, "Operation:") + ' ' + OperationName(operation) + '\n' + ClosedDay(date, period)};
}

Verdict CheckOpenDay(TProgramNo program, const QDateTime& date)
{
    const TBasisClass& session = NeededSession();
    TDateLimits period = Limits(OwnRights(program));
    if (!Complete(period))
        period = {session.State().KilitBaslangicTarih, session.State().KilitBitisTarih};
    if (IsAdministrator() || Covers(period, date))
        return {};
    return {false, ClosedDay(date, period)};
}

TDateLimits GetDateLockRange(TProgramNo program) { return Limits(OwnRights(program)); }

std::optional<TDateLimits> GetTransferredDateLimits(TProgramNo program)
{
    if (!NeededSession().State().KulHakDevir)
        return {};
    const TDateLimits limits = Limits(LentRights(program));
    return Complete(limits) ? std::optional(limits) : std::nullopt;
}

static bool HasFlag(TProgramNo program, const char* column)
{
    const CachedRows rights = OwnRights(program);
    return rights.Found() && rights.IsOn(column);
}

bool HasExcelExportRight(TProgramNo program) { return IsAdministrator() || HasFlag(program, "EXCEL_AKTARIM"); }
bool CanPrintByUserRight(TProgramNo program) { return IsAdministrator() || HasFlag(program, "FIS_BASIM"); }

// A row of the user or group decides; without one the company's way counts.
static bool PostingFlag(TProgramNo program, const char* column, bool ofCompany)
{
    const CachedRows rights = OwnRights(program);
    return rights.Found() && !rights.Text(column).isEmpty() ? rights.IsOn(column) : ofCompany;
}

bool GetUserProgramYedek3Flag(TProgramNo program)
{
    return PostingFlag(program, "YEDEK3", NeededSession().State().LedgerOnline);
}
bool HasOnlinePostingRight(TProgramNo program)
{
    return GetUserProgramYedek3Flag(program) && (IsAdministrator() || HasFlag(program, "YEDEK3"));
}
bool GetUserProgramYedek4Flag(TProgramNo program)
{
    return PostingFlag(program, "YEDEK4", NeededSession().State().LedgerReverseRecord);
}
