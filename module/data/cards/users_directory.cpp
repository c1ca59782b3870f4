/*
 * Fills lists from the database for forms to show, tick and search: users or groups, and programs
 * with their rights. TKullanPEngine holds one kind at a time; Read appends to List, Switch empties
 * it first, and some searches ask the database after a miss when the source is lazy. TModuleEngine
 * reads its programs once in the constructor, and its methods then work on List alone. The lists
 * own their entries through unique pointers, so a user that a search returned keeps his address
 * while the list grows, but not after Switch.
 */
#include "module/data/cards/users_directory.h"
#include "module/core/modules/module_table.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"

TKullanPEngine::TKullanPEngine(const TUserSource& from) : source(from)
{
    if (!source.lazy)
        Switch(ktUser);
}

// Deletes the entries held so far, so pointers from earlier searches must not be used afterwards.
// It reads the whole kind even when the source is lazy.
void TKullanPEngine::Switch(TKullanpTip newKind)
{
    List.clear();
    kind = newKind;
    Read(kind, {});
}

void TKullanPEngine::Read(TKullanpTip wanted, const QString& condition)
{
    TXQuery q;
    // Across branches the rows of one person are grouped into one, so the columns outside the
    // grouping need MAX, the branch is null, and the single sign-on number stands in for
    // KULLANICI_NO.
    const QString columns = source.everyBranch
        ? QString("SSOUSERID KULLANICI_NO,KULLANICI_ISIM,ISIM_SOYAD,MAX(GRUP_KODU) GRUP_KODU,SSOUSERID,NULL "
                  "SUBEISYERI,MAX(EMAIL) EMAIL,"
                  "MAX(GRUP_ISIM) GRUP_ISIM,MAX(CEPTEL) CEPTEL FROM REHKULLANPALL")
        : QString("KULLANICI_NO,KULLANICI_ISIM,ISIM_SOYAD,GRUP_KODU,SSOUSERID,SUBE_KODU "
                  "SUBEISYERI,EMAIL,GRUP_ISIM,CEPTEL FROM REHKULLANP");
    // KULLANICI_NO here is the column of the table, not the alias in the list above, so the sign
    // still tells users from groups when all branches are read.
    q.SQL.Add("SELECT " + columns + " WHERE " + (wanted == ktUser ? "KULLANICI_NO>0" : "KULLANICI_NO<-1"));
    if (!source.everyBranch)
        q.SQL.Add("AND" + q.WhereXValue());
    // The condition goes into the statement as it stands, so callers must quote texts in it
    // themselves.
    if (!condition.isEmpty())
        q.SQL.Add("AND " + condition);
    if (source.everyBranch)
        q.SQL.Add("GROUP BY KULLANICI_ISIM,ISIM_SOYAD,SSOUSERID");
    q.SQL.Add("ORDER BY KULLANICI_ISIM");
    for (q.Open(); !q.Eof(); q.Next()) {
        const auto text = [&](const char* name) { return q.FieldByName(name).AsString(); };
        List.push_back(std::make_unique<TKullanP>(TKullanP{.KULLANICI_NO = q.FieldByName("KULLANICI_NO").AsInteger(),
            .KULLANICI_ISIM = text("KULLANICI_ISIM"),
            .ISIM_SOYAD = text("ISIM_SOYAD"),
            .GRUPKODU = text("GRUP_KODU"),
            .GRUP_ISIM = text("GRUP_ISIM"),
            .EMAIL = text("EMAIL"),
            .CEPTEL = text("CEPTEL"),
            .SSOUSERID = q.FieldByName("SSOUSERID").AsInteger(),
            .SUBEISYERI = text("SUBEISYERI")}));
    }
}

bool TKullanPEngine::CheckControl() const
{
    return Find([](const TKullanP& user) { return user.SECIM; });
}

void TKullanPEngine::SelectAll(bool on)
{
    for (const auto& user : List)
        user->SECIM = on;
}

// The pointer belongs to List; the caller may change the entry but must not delete it.
TKullanP* TKullanPEngine::Find(const std::function<bool(const TKullanP&)>& fits) const
{
    const auto found = std::ranges::find_if(List, [&](const auto& user) { return fits(*user); });
    return found == List.end() ? nullptr : found->get();
}

// The condition must select in SQL what fits accepts in memory, because the rows read are searched
// with fits again. They are added at the end of List and are of the current kind only. A miss is
// not remembered, so the same search asks the database again.
TKullanP* TKullanPEngine::FindOrRead(const std::function<bool(const TKullanP&)>& fits, const QString& condition)
{
    TKullanP* found = Find(fits);
    if (found || !source.lazy)
        return found;
    Read(kind, condition);
    return Find(fits);
}

TKullanP* TKullanPEngine::FindUserByKulNo(int number, const QString& branch)
{
    const QString ofBranch = branch.isEmpty() ? QString() : " AND SUBE_KODU=" + QString::number(branch.toInt());
    return FindOrRead(
        [&](const TKullanP& user) {
            // Without a branch the first entry with this number is taken, whatever its branch.
            return user.KULLANICI_NO == number && (branch.isEmpty() || SameCode(user.SUBEISYERI, branch));
        },
        (source.everyBranch ? "SSOUSERID=" : "KULLANICI_NO=") + QString::number(number) + ofBranch);
}

TKullanP* TKullanPEngine::FindUserByKorvanUserName(const QString& name)
{
    return FindOrRead([&](const TKullanP& user) { return SameCode(user.KULLANICI_ISIM, name); },
        "KULLANICI_ISIM=" + QuotedSQLStr(UpperCaseForDB(name)));
}

// Looks only through the entries already read, so with a lazy source it does not ask the database.
TKullanP* TKullanPEngine::FindUserBySSOUserId(int number) const
{
    return Find([&](const TKullanP& user) { return user.SSOUSERID == number; });
}

std::vector<TKullanP*> TKullanPEngine::GetUsersByGrupId(const QString& group) const
{
    std::vector<TKullanP*> users;
    for (const auto& user : List)
        if (SameCode(user->GRUPKODU, group))
            users.push_back(user.get());
    return users;
}

// Asks the table directly, without regard to List or its kind, so it finds users and groups alike.
QString TKullanPEngine::GetGrupKodById(int number)
{
    TXQuery q;
    return q.RecSQL("SELECT KULLANICI_ISIM FROM KULLANP WHERE KULLANICI_NO=" + QString::number(number))
        ? q.Fields(0).AsString()
        : QString();
}

// --- programs

TModuleEngine::TModuleEngine(const std::function<bool(int, int)>& offered, bool logged)
{
    TXQuery q;
    q.SQL.Add("SELECT P.MODUL_NO,P.PROGRAM_NO FROM PROGRAM P");
    // EXISTS keeps a program to one row even if several log mappings name it; a join would repeat
    // it.
    if (logged)
        q.SQL.Add("WHERE EXISTS (SELECT 1 FROM KORVANLOG_MAPPING L WHERE L.MODUL_NO=P.MODUL_NO AND "
                  "L.PROGRAM_NO=P.PROGRAM_NO)");
    q.SQL.Add("ORDER BY P.MODUL_NO,P.PROGRAM_NO");
    for (q.Open(); !q.Eof(); q.Next()) {
        const int module = q.Fields(0).AsInteger(), program = q.Fields(1).AsInteger();
        if (!offered || offered(module, program))
            List.push_back(std::make_unique<TWidgetRights>(TWidgetRights{.ModNo = module,
                .ProgNo = program,
                .ModName = GetModuleName(module),
                .ProgName = GetProgramName({module, program})}));
    }
}

QString TModuleEngine::ProgramName(int module, int program) const
{
    const auto found = std::ranges::find_if(
        List, [&](const auto& one) { return one->ModNo == module && one->ProgNo == program; });
    return found == List.end() ? QString() : (*found)->ProgName;
}

bool TModuleEngine::CheckControl() const
{
    return std::ranges::any_of(
        List, [](const auto& one) { return one->Kayit || one->Silme || one->Duzeltme || one->Operasyon; });
}

void TModuleEngine::SelectRow(bool on, int row)
{
    // A row outside the list throws std::out_of_range; a negative one becomes a huge index and
    // does the same.
    TWidgetRights& one = *List.at(size_t(row));
    one.Kayit = one.Silme = one.Duzeltme = one.Operasyon = on;
}

void TModuleEngine::SelectAll(bool on)
{
    for (int row = 0; row < int(List.size()); row++)
        SelectRow(on, row);
}

void TModuleEngine::SelectCol(bool on, const QString& column)
{
    static const QHash<QString, bool TWidgetRights::*> columns = {{"Kayit", &TWidgetRights::Kayit},
        {"Silme", &TWidgetRights::Silme}, {"Duzeltme", &TWidgetRights::Duzeltme},
        {"Operasyon", &TWidgetRights::Operasyon}};
    // The name must match exactly, case included. For an unknown one the lookup gives a null
    // member pointer, and no tick changes.
    if (const auto member = columns.value(column, nullptr))
        for (const auto& one : List)
            (*one).*member = on;
}
