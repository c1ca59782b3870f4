/*
 * Reads and writes the users and groups, with their rights, deputies and passwords. An account has
 * one row in tblkullanp for each of its branches, all with the same number: above zero for people,
 * below zero for groups. SaveAccount checks the input, then opens a transaction, calls
 * HoldAccounts and writes account, rights and deputy in that order, because a new account gets its
 * number in the first step. A warning raised on the way stops the work before the commit. The log
 * is written after it.
 */
#include "suite/companies/accounts.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/program_choice.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"

std::vector<TAccount> ReadAccounts()
{
    // "distinct on" folds the rows of an account into the one with the lowest branch, and subeler
    // gathers all its branches, as in "1 3 7". Its expressions have to lead the "order by"; the
    // first puts people before groups. The group is looked up by name or by number, since grupkodu
    // may hold either.
    const CachedRows rows(Database().run(
        "select distinct on (u.kullanici_no < 0, u.kullanici_isim, u.kullanici_no) u.*,"
        " (select string_agg(b.sube_kodu::text, ' ' order by b.sube_kodu) from tblkullanp b"
        " where b.kullanici_no = u.kullanici_no) subeler,"
        " (select min(g.kullanici_no) from tblkullanp g where g.kullanici_no < -1"
        " and u.grupkodu in (g.kullanici_isim, g.kullanici_no::text)) grup_no, d.*"
        " from tblkullanp u left join lateral (select kullanici_no vekil, yedek5 vekil_ilk, yedek6 vekil_son"
        " from tblkulhakdevirprogp where veren = u.kullanici_no limit 1) d on true where u.kullanici_no <> -1"
        " order by u.kullanici_no < 0, u.kullanici_isim, u.kullanici_no, u.sube_kodu"));
    std::vector<TAccount> accounts;
    for (int i = 0; i < rows.RowCount(); i++) {
        TAccount& account = accounts.emplace_back(TAccount{.Number = rows.Integer("KULLANICI_NO", i),
            .Name = rows.Text("KULLANICI_ISIM", i),
            .FullName = rows.Text("ISIM_SOYAD", i),
            .Email = rows.Text("EMAIL", i),
            .Phone = rows.Text("CEPTEL", i),
            .Group = rows.Integer("GRUP_NO", i),
            .Administrator = rows.IsOn("ADMINMI", i),
            .Active = rows.Flag("AKTIF", 'E', i) == 'E',
            .Deputy = rows.Integer("VEKIL", i),
            .AwayFrom = rows.Date("VEKIL_ILK", i),
            .AwayUntil = rows.Date("VEKIL_SON", i)});
        account.IsGroup = account.Number < 0;
        for (const QString& branch : rows.Text("SUBELER", i).split(' '))
            account.Branches.push_back(branch.toInt());
    }
    return accounts;
}

static void CheckPassword(const QString& password)
{
    if (password.size() < ShortestPassword)
        RaiseWarning(Msg(42020, "A password has at least %1 characters.").arg(ShortestPassword));
}

static void CheckAccount(const TAccount& account)
{
    if (account.Name.isEmpty())
        RaiseWarning(Msg(42021, "Type a name."));
    if (!account.Email.isEmpty() && !IsValidEmail(account.Email))
        RaiseWarning(Msg(-9502, "This value is not valid: %1").arg(account.Email));
    // Groups need no ticks: WriteAccount gives them all branches of tblsubeler.
    if (!account.IsGroup && account.Branches.empty())
        RaiseWarning(Msg(42022, "Tick the branches that he works in."));
}

// Needs an open transaction, as the lock lasts until its end. The mode conflicts with itself and
// with other writes to the table, so a second save waits, while plain reads go on. The user's own
// right is checked after the lock, so it can't be withdrawn between the check and the commit.
void HoldAccounts()
{
    Database().run("lock table tblkullanp in share row exclusive mode");
    if (!Database()
             .run("select 1 from tblkullanp where kullanici_no = $1 and adminmi = 'E' and coalesce(aktif, 'E') = 'E'",
                 {WholeCell(NeededSession().User())})
             ->rows())
        RaiseWarning(Msg(33602, "Only an administrator may do this."));
}

static void Tell(const QString& deed) { WriteInternalLog("KULLANP", deed); }

// People count upwards and groups downwards: with -3, -1, 1 and 7 in use the next are 8 and -4. In
// an empty table they are 1 and -2, as greatest and least skip nulls. Call it under the lock, or
// two accounts could get one number.
static int NextNumber(bool group)
{
    const CachedRows used(Database().run("select greatest(max(kullanici_no), 0) + 1 as kullanici,"
                                         " least(min(kullanici_no), -1) - 1 as grup from tblkullanp"));
    return used.Integer(group ? "GRUP" : "KULLANICI");
}

// Writes one account under the lock of HoldAccounts and returns its number, which is new where
// account.Number is 0.
static int WriteAccount(const TAccount& account, const TAccount& asRead, const QString& passwordHash)
{
    const std::vector<TAccount> stored = ReadAccounts();
    // asRead is the account as it was before editing. If no stored account equals it any more,
    // saving would overwrite another user's change.
    if (account.Number && std::ranges::find(stored, asRead) == stored.end())
        RaiseWarning(Msg(42023, "Somebody else has changed %1 meanwhile.").arg(asRead.Name));
    const QString name = UpperCaseForDB(account.Name);
    // Users and groups share one set of names, because a group may be referred to by its name.
    for (const TAccount& other : stored)
        if (other.Number != account.Number && SameCode(other.Name, name))
            RaiseWarning(Msg(42024, "There is a user or a group called %1.").arg(name));

    const db::Cell number = WholeCell(account.Number ? account.Number : NextNumber(account.IsGroup));
    QStringList places;
    for (const int branch : account.Branches)
        places += QString::number(branch);
    // A query of the wanted branches, used in three statements below. Ticks at 1 and 3 give select
    // unnest('{1,3}'::int[]).
    const std::string branches = account.IsGroup
        ? "select sube_kodu from tblsubeler"
        : "select unnest('{" + places.join(',').toStdString() + "}'::int[])";
    // A new account starts with a single row at its lowest branch; the update fills it, and the
    // copy further down makes the rows of the other branches.
    if (!account.Number)
        Database().run("insert into tblkullanp (kullanici_no, sube_kodu, ssouserid) select $1::int, min(sube_kodu),"
                       " case when $1::int > 0 then (select greatest(max(ssouserid), 0) + 1 from tblkullanp) end from ("
                + branches + ") place (sube_kodu)",
            {number});
    // Has no condition on the branch, so all rows of the account stay alike. A null $9 keeps the
    // stored password.
    Database().run("update tblkullanp set kullanici_isim = $2, isim_soyad = $3, email = $4, ceptel = $5, grupkodu = $6,"
                   " adminmi = $7, aktif = $8, sifre = coalesce($9, sifre) where kullanici_no = $1",
        {number, TextCell(name), TextCell(account.FullName), TextCell(account.Email), TextCell(account.Phone),
            account.Group ? WholeCell(account.Group) : db::Cell(), account.Administrator ? "E" : "H",
            account.Active ? "E" : "H", TextCell(passwordHash)});
    // By now the group may have a new name, so members that refer to the old one are switched to
    // the number, or they would lose their group.
    if (account.Number && account.IsGroup)  // older records name their group
        Database().run("update tblkullanp set grupkodu = $1 where grupkodu = $2", {number, TextCell(asRead.Name)});
    // Copies the row with the lowest branch to each wanted branch, changing only sube_kodu; rows
    // that exist already are left as they are.
    Database().run("insert into tblkullanp select (jsonb_populate_record(one, jsonb_build_object('sube_kodu',"
                   " place.sube_kodu))).* from tblkullanp one cross join ("
            + branches
            + ") place (sube_kodu) where one.kullanici_no = $1 and one.sube_kodu ="
              " (select min(sube_kodu) from tblkullanp where kullanici_no = $1) on conflict do nothing",
        {number});
    // Only after the copy: for an account that moves from branch 1 to branch 2, deleting first
    // would leave no row to copy from.
    Database().run("delete from tblkullanp where kullanici_no = $1 and sube_kodu not in (" + branches + ")", {number});
    // Asked after the writes, so that it sees their effect: there must still be an active
    // administrator with a password in an active branch.
    if (!Database()
             .run("select 1 from tblkullanp u join tblsubeler s using (sube_kodu) where kullanici_no > 0 and adminmi ="
                  " 'E' and coalesce(u.aktif, 'E') = 'E' and s.aktif = 'E' and sifre is not null limit 1")
             ->rows())
        RaiseWarning(Msg(42025, "At least one administrator has to stay."));
    return std::stoi(*number);
}

// Replaces the account's own row for one program. An account without any right here gets a row
// full of H if its group has a row for the program, and no row at all if nobody above it has one.
static void WriteRight(int account, int group, const TProgramRights& right)
{
    const auto yes = [](bool on) { return db::Cell(on ? "E" : "H"); };
    const auto day = [](const QDateTime& date) {
        return IsZeroDate(date) ? db::Cell() : db::Cell(date.toString("yyyy-MM-dd").toStdString());
    };
    const bool anyFirst = IsZeroDate(right.First), anyLast = IsZeroDate(right.Last);
    // Either both days are given or neither.
    if (anyFirst != anyLast || (!anyFirst && right.Last < right.First))
        RaiseWarning(Msg(42099, "%1: type both days, the first not after the last.")
                         .arg(GetProgramName({right.Module, right.Program}).remove('&')));
    const std::vector<db::Cell> key{WholeCell(account), WholeCell(right.Module), WholeCell(right.Program)};
    // The old row goes first, so the insert below can't meet it; whether there was one matters
    // only for the warning about days.
    const bool known =
        Database()
            .run("delete from tblkullanprogp where kullanici_no = $1 and modul_no = $2 and program_no = $3"
                 " returning 1",
                key)
            ->rows();
    // No right at all is kept only where it forbids what his group or everybody may do.
    if (!right.Any()
        && !Database()
                .run(
                    "select 1 from tblkullanprogp where kullanici_no in ($1, $4) and modul_no = $2 and program_no = $3",
                    {WholeCell(group), key[1], key[2], WholeCell(account == Everybody ? 0 : Everybody)})
                ->rows()) {
        // Days without any right say nothing, so they are refused, except where a stored row has
        // just been removed: then taking the right away was the point.
        if (!known && !(IsZeroDate(right.First) && IsZeroDate(right.Last)))
            RaiseWarning(Msg(42093, "Days limit a right").arg(right.Module).arg(right.Program));
        return;
    }
    // Branch -1 makes the right hold in all branches, as ReadRights looks for -1 beside the
    // current branch.
    Database().run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme,"
                   " silme, excel_aktarim, fis_basim, yedek3, yedek4, yedek5, yedek6)"
                   " values ($1, -1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13)",
        {key[0], key[1], key[2], yes(right.View), yes(right.Record), yes(right.Change), yes(right.Delete),
            yes(right.Excel), yes(right.Print), TextCell(right.PostAtOnce), TextCell(right.Reverse), day(right.First),
            day(right.Last)});
}

// For whom and when: what the deputy may do is asked of the lender's rights (program_rights.cpp).
static void WriteDeputy(const TAccount& account, int number)
{
    const auto run = [](const QString& sql) { return Database().run(sql.toStdString()); };
    // Clearing first leaves one deputy at most, and saving without a deputy ends the arrangement.
    run(Sql("delete from tblkulhakdevirprogp where veren = %1", number));
    if (!account.Deputy)
        return;
    if (account.Deputy == number || IsZeroDate(account.AwayFrom) || account.AwayUntil < account.AwayFrom)
        RaiseWarning(Msg(42094, "The deputy is somebody else"));
    // A deputy stands in for one account at a time. This account's own entry is deleted already,
    // so saving the same deputy again is not refused.
    if (run(Sql("select 1 from tblkulhakdevirprogp where kullanici_no = %1 limit 1", account.Deputy))->rows())
        RaiseWarning(Msg(42095, "This deputy stands in for somebody else"));
    run(Sql("insert into tblkulhakdevirprogp (kullanici_no, sube_kodu, modul_no, program_no, yedek5, yedek6, veren)"
            " values (%1, -1, 0, 0, date %2, date %3, %4)",
        account.Deputy, account.AwayFrom, account.AwayUntil, number));
}

int SaveAccount(
    const TAccount& account, const TAccount& asRead, const QString& password, const std::vector<TProgramRights>& rights)
{
    int number = account.Number;
    // True for groups as well. Everybody has rights but no account to check or write.
    const bool person = number != Everybody;
    if (person)
        CheckAccount(account);
    // A new user needs a password, a group doesn't, and for an existing account an empty one means
    // no change.
    if (!password.isEmpty() || (!number && !account.IsGroup))
        CheckPassword(password);
    const QString hash = password.isEmpty() ? QString() : PasswordHash(password);  // slow: before the lock
    db::Transaction whole(Database());
    HoldAccounts();
    // From here on number is the real one, also for a new account, and the rights and the deputy
    // are stored under it.
    if (person)
        number = WriteAccount(account, asRead, hash);
    for (const TProgramRights& right : rights)
        WriteRight(number, account.Group, right);
    if (!account.IsGroup)
        WriteDeputy(account, number);
    // What he, or somebody of the group, has asked for is answered.
    Database().run("update tblkullanhaktalep set durum = 'K' where durum = 'B' and talepedenkullanici in"
                   " (select kullanici_no from tblkullanp where kullanici_no = $1::int or grupkodu = $1::int::text)",
        {WholeCell(number)});
    whole.commit();
    // Gives for example "7 NAME ADMIN * 12": number, name, administrator, a star for a new
    // password, and how many rights were handed over.
    Tell(QString("%1 %2%3%4 %5")
             .arg(number)
             .arg(account.Name, account.Administrator ? " ADMIN" : "", password.isEmpty() ? "" : " *")
             .arg(rights.size()));
    return number;
}

void DeleteGroup(int group)
{
    // The deletes below touch only numbers under -1, so a user's number removes nothing. With
    // groups -2 and -3, deleting -3 makes NextNumber give -3 again, which is why its rights must
    // go too.
    db::Transaction whole(Database());
    HoldAccounts();
    for (const TAccount& account : ReadAccounts())
        if (account.Group == group)
            RaiseWarning(Msg(42026, "%1 is in this group.").arg(account.Name));
    // The next group may get its number.
    for (const char* table : {"tblkullanprogp", "tblkulhakdevirprogp", "tblefatkisit", "tblkullanp"})
        Database().run(
            std::string("delete from ") + table + " where kullanici_no = $1 and kullanici_no < -1", {WholeCell(group)});
    whole.commit();
    Tell(QString("- %1").arg(group));
}

QString ApprovalPathsOf(int user)
{
    // An aggregate without "group by" gives one row even when nothing matches, so there is a row
    // to read for a user without paths.
    return CachedRows(Database().run("select string_agg(distinct pathkodu, ', ') as yollar from tblworkpathtra where"
                                     " kullanicino = $1",
                          {WholeCell(user)}))
        .Text("YOLLAR");
}

QString TasksOf(int user)
{
    // Only tasks that have a next time are listed; the titles come out of the JSON text of each
    // task.
    return CachedRows(Database().run("select string_agg(taskjson::json->>'TITLE', ', ' order by id) as gorevler from"
                                     " tblschedulertask where kullanicino = $1 and nexttime is not null",
                          {WholeCell(user)}))
        .Text("GOREVLER");
}

// --- rights

std::vector<TProgramRights> ReadRights(const TAccount& account)
{
    // For each program the rows of the account, its group and -1 compete, and "distinct on" keeps
    // the first in the order of NearestRightFirst. That constant is pasted in as the tail of the
    // "order by", so it must stay a list of sort terms.
    const CachedRows rows(Database().run(
        std::string("select distinct on (modul_no, program_no) * from tblkullanprogp where kullanici_no in ($1, $2, -1)"
                    " and sube_kodu in (-1, $3) order by modul_no, program_no, ")
            + NearestRightFirst,
        {WholeCell(account.Number), WholeCell(account.Group), WholeCell(NeededSession().Branch())}));
    std::vector<TProgramRights> rights;
    for (int i = 0; i < rows.RowCount(); i++)
        rights.push_back({.Module = rows.Integer("MODUL_NO", i),
            .Program = rows.Integer("PROGRAM_NO", i),
            .View = rows.IsOn("SORGU", i),
            .Record = rows.IsOn("KAYIT", i),
            .Change = rows.IsOn("DUZELTME", i),
            .Delete = rows.IsOn("SILME", i),
            .Excel = rows.IsOn("EXCEL_AKTARIM", i),
            .Print = rows.IsOn("FIS_BASIM", i),
            .PostAtOnce = rows.Text("YEDEK3", i),
            .Reverse = rows.Text("YEDEK4", i),
            .First = rows.Date("YEDEK5", i),
            .Last = rows.Date("YEDEK6", i),
            .From = rows.Integer("KULLANICI_NO", i)});
    return rights;
}

void DropOwnRights(const TAccount& account)
{
    db::Transaction whole(Database());
    HoldAccounts();
    // Afterwards ReadRights finds only what the group and the -1 rows give.
    Database().run("delete from tblkullanprogp where kullanici_no = $1", {WholeCell(account.Number)});
    whole.commit();
    Tell(account.Name + ": 0");
}

void ChangeOwnPassword(const QString& old, const QString& wanted)
{
    CheckPassword(wanted);
    const db::Cell user = WholeCell(NeededSession().User());
    // Hashing is slow, so it is done before the row is locked.
    const QString hash = PasswordHash(wanted);
    db::Transaction whole(Database());
    // Any user may do this for himself, so HoldAccounts with its question for an administrator is
    // not called. The row lock makes a second change wait, and the old password is compared with
    // what is stored at that moment.
    const CachedRows own(Database().run("select sifre from tblkullanp where kullanici_no = $1 for update", {user}));
    if (!PasswordFits(old, own.Text("SIFRE").toStdString()))
        RaiseWarning(Msg(42027, "The old password is wrong."));
    Database().run("update tblkullanp set sifre = $2 where kullanici_no = $1", {user, TextCell(hash)});
    whole.commit();
}

// Reads from the connection it is given, not from that of the session. An administrator has a row
// for each branch, hence the distinct.
QStringList AdministratorsOf(TKorvanBaseDbConnection& company)
{
    const CachedRows rows(company.run(
        "select distinct kullanici_isim from tblkullanp where kullanici_no > 0 and adminmi"
        " = 'E' and coalesce(aktif, 'E') = 'E' order by kullanici_isim"));
    QStringList names;
    for (int i = 0; i < rows.RowCount(); i++)
        names += rows.Text("KULLANICI_ISIM", i);
    return names;
}

void GiveNewPassword(TKorvanBaseDbConnection& company, const QString& administrator, const QString& password)
{
    CheckPassword(password);
    for (const QString& name : AdministratorsOf(company))
        if (SameCode(name, administrator.trimmed())) {
            // Uses the name as stored, not as typed, because the SQL comparison is exact. The
            // condition on the number keeps groups out.
            company.run("update tblkullanp set sifre = $2 where kullanici_no > 0 and kullanici_isim = $1",
                {TextCell(name), TextCell(PasswordHash(password))});
            return;
        }
    RaiseWarning(Msg(42406, "There is no administrator called %1.").arg(administrator));
}
