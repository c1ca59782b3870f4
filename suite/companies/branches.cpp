/*
 * Reads branches, and creates or changes one together with the business unit it belongs to.
 * SaveBranch does this in one transaction: it takes the locks, reads the stored branches again,
 * settles which one is the head office and checks the card. For a new branch it then creates the
 * unit if needed, the row of the branch and all that Equip copies or begins for it. WriteBranch
 * fills in the card by updates alone, so the rows of unit and branch must exist before it runs.
 * The log and the news to the session follow after the commit.
 */
#include "suite/companies/branches.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/edocument_start.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/tax_number.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include "platform/system/suite_libraries.h"
#include "suite/companies/accounts.h"
#include "suite/companies/parameters.h"

std::vector<TBranchCard> ReadBranches()
{
    // The left joins keep a branch whose unit or province is not found; the city is then the
    // stored code. SaveBranch relies on the order: the last row has the highest number, the first
    // is the model for a new unit.
    const CachedRows rows(Database().run(
        "select s.*, i.adi, i.logo, coalesce(c.sehiradi, s.sehirkodu) il from "
        "tblsubeler s left join tblisletmeler i using"
        " (isletme_kodu) left join sehirsabit c on c.sehirkodu = s.sehirkodu where "
        "s.sube_kodu >= 0 order by s.sube_kodu"));
    std::vector<TBranchCard> branches;
    for (int i = 0; i < rows.RowCount(); i++) {
        const auto text = [&](const char* column) { return rows.Text(column, i).simplified(); };  // as it is typed
        // The tax number comes from VNO or, when that is empty, from TCNO; WriteBranch fills one
        // of them and empties the other.
        branches.push_back({.Number = rows.Integer("SUBE_KODU", i),
            .Unit = rows.Integer("ISLETME_KODU", i),
            .UnitTitle = text("ADI"),
            .Logo = rows.Text("LOGO", i),
            .Title = text("UNVAN"),
            .TaxNumber = text("VNO").isEmpty() ? text("TCNO") : text("VNO"),
            .TaxOffice = text("VDAIRE"),
            .Address = text("ADRES"),
            .District = text("ILCE"),
            .City = text("IL"),
            .Phone = text("TELEFON"),
            .Email = text("EMAIL"),
            .Website = text("WEBADRESI"),
            .RegisterNo = text("TICARETSICILINO"),
            .RegisterAddress = text("TICARETSICILIADRESI"),
            .HeadOffice = rows.IsOn("MERKEZMI", i),
            .Active = rows.IsOn("AKTIF", i)});
    }
    return branches;
}

QString CityCode(TKorvanBaseDbConnection& connection, const QString& city)
{
    // Only codes of exactly two digits are provinces here. A name that matches none ends in a
    // warning, so SaveBranch does not reach its commit.
    const CachedRows cities(
        connection.run("select sehirkodu, sehiradi from sehirsabit where sehirkodu ~ '^[0-9]{2}$'"));
    for (int i = 0; i < cities.RowCount(); i++)
        if (SearchText(cities.Text("SEHIRADI", i)) == SearchText(city))
            return cities.Text("SEHIRKODU", i);
    RaiseWarning(QString("\"%1\" adında bir il yok.").arg(city));
}

void WriteBranch(TKorvanBaseDbConnection& connection, const TBranchCard& branch)
{
    // This changes title and logo for every branch of the unit.
    connection.run("update tblisletmeler set adi = $2, logo = $3 where isletme_kodu = $1",
        {WholeCell(branch.Unit), TextCell(branch.UnitTitle), TextCell(branch.Logo)});
    // A person's identity number has 11 digits, a company's tax number 10: 12345678901 goes to
    // tcno and empties vno, 1234567890 goes to vno and empties tcno.
    const bool person = branch.TaxNumber.size() == 11;
    connection.run("update tblsubeler set isletme_kodu = $2, unvan = $3, vno = $4, tcno = $5, vdaire = $6, adres = $7,"
                   " ilce = $8, sehirkodu = $9, ulkekodu = coalesce(ulkekodu, 'TR'), telefon = $10, email = $11,"
                   " webadresi = $12, ticaretsicilino = $13, ticaretsiciliadresi = $14, merkezmi = $15,"
                   " aktif = $16 where sube_kodu = $1",
        {WholeCell(branch.Number), WholeCell(branch.Unit), TextCell(branch.Title),
            TextCell(person ? QString() : branch.TaxNumber), TextCell(person ? branch.TaxNumber : QString()),
            TextCell(branch.TaxOffice), TextCell(branch.Address), TextCell(branch.District),
            TextCell(CityCode(connection, branch.City)), TextCell(branch.Phone), TextCell(branch.Email),
            TextCell(branch.Website), TextCell(branch.RegisterNo), TextCell(branch.RegisterAddress),
            branch.HeadOffice ? "E" : "H", branch.Active ? "E" : "H"});
}

// --- a new branch

static void Copy(const char* table, const char* key, int from, int to)
{
    // jsonb_populate_record returns the row with the key column alone replaced, so the other
    // columns need not be named: from 0 to 3, each row of branch 0 is inserted again as one of
    // branch 3. Rows that conflict with existing ones are left out. Table and key become part of
    // the statement's text, so they must be names from the code, not input.
    const std::string column = key;
    Database().run("insert into " + std::string(table) + " select (jsonb_populate_record(t, jsonb_build_object('"
            + column + "', $2::int))).* from " + table + " t where " + column + " = $1::int on conflict do nothing",
        {WholeCell(from), WholeCell(to)});
}

// Two branches with one series would give the same numbers.
static QString NextLetters(const QString& used)
{
    // Needs at least two characters, which the counting below takes for letters from A to Z.
    QString letters = used.left(2);
    const auto taken = [&] {
        return Database()
                   .run(
                       "select 1 from tblefatprm where left(birimkod, 2) = $1 union all select 1 from tblefatseri where"
                       " left(seri, 2) = $1 union all select 1 from tbleirsseri where left(seri, 2) = $1 limit 1",
                       {TextCell(letters)})
                   ->rows()
            > 0;
    };
    // The pair counts as a number in base 26: AB is 1 and becomes 2, AC; AZ is 25 and becomes 26,
    // BA; after ZZ comes AA. The limit of 676 steps is one full round, so the loop ends in any
    // case.
    for (int i = 0; i < 26 * 26 && taken(); i++) {
        const int next = (letters[0].unicode() - 'A') * 26 + letters[1].unicode() - 'A' + 1;
        letters = QString(QChar('A' + next / 26 % 26)) + QChar('A' + next % 26);
    }
    return letters;
}

static void Equip(const TBranchCard& branch, int office)
{
    // The copies come first: statements below correct the warehouses in them, and the code for
    // e-documents is read from the copied row of tblefatprm.
    for (const char* table : {"tblparam", "tblsfatuprm", "tblafatuprm", "tblteklifprm", "tblefatprm", "tblearsivprm",
             "tblemustahsilprm", "tblmustprm", "tblmustprmek", "tbllogparam", "tblbnkparamsube", "tblbkmprm",
             "tblprgprm", "tblmcekpar", "tblmsenpar", "tblbcekpar", "tblbsenpar", "tblfatuisk", "tbltecilterkin",
             "tbltevkifatkdvkod", "tblozelkod2kdvhesap", "tblstmuhdetay", "tblkulemail", "tblkullanprogp"})
        Copy(table, "sube_kodu", office, branch.Number);
    // The row of the new branch is in tblsubeler already. The search for a branch that a user
    // lacks leaves it out by "<> $2", otherwise nobody would count as working in every branch.
    const db::Cell number = WholeCell(branch.Number), from = WholeCell(office), title = TextCell(branch.Title);
    // Groups, administrators, and whoever works in every branch until now.
    Database().run(
        "insert into tblkullanp select (jsonb_populate_record(u, jsonb_build_object('sube_kodu', $2::int))).*"
        " from tblkullanp u where u.sube_kodu = $1::int and (u.kullanici_no < 0 or u.adminmi = 'E' or not exists"
        " (select from tblsubeler s where s.sube_kodu >= 0 and s.sube_kodu <> $2::int and not exists"
        " (select from tblkullanp o where o.kullanici_no = u.kullanici_no and o.sube_kodu = s.sube_kodu)))"
        " on conflict do nothing",
        {from, number});
    // The branches can send each other goods, unless somebody has said no on a warehouse's card.
    Database().run("insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye, i_yedek1)"
                   " select $1::int, max(depo_kodu) + 1, left($2, 45) || ' depo', 'H', 'E', 1 from tblstokdp",
        {number, title});
    // Only where nothing was set; another value stays.
    Database().run("update tblstokdp set i_yedek1 = 1 where sube_kodu = $1::int and i_yedek1 is null", {from});
    // The copied parameters still name a warehouse of the office. Where one is set, the new
    // branch's own replaces it; 0 or null stays, as no warehouse was chosen there.
    for (const auto& [table, column] : {std::pair("tblsfatuprm", "hizmetdepo"), {"tblafatuprm", "hizmetdepo"},
             {"tblteklifprm", "hizmetdepo"}, {"tblefatprm", "ebelgedepokodu"}, {"tblbkmprm", "depo_kodu"}})
        Database().run(QString("update %1 set %2 = (select max(depo_kodu) from tblstokdp where sube_kodu = $1::int)"
                               " where sube_kodu = $1::int and %2 > 0")
                           .arg(table, column)
                           .toStdString(),
            {number});
    // Takes the register with the lowest code whose dovizli is not E, under the same code but with
    // the branch's title as its name. If the office has none, nothing is inserted here or by the
    // next statement, which reads this row.
    Database().run(
        "insert into tblkasamas (sube_kodu, ksmas_kod, ksmas_name, muh_kod, dovizli)"
        " select $1::int, ksmas_kod, left($3, 45) || ' kasa', muh_kod, 'H' from tblkasamas where sube_kodu = $2::int"
        " and coalesce(dovizli, 'H') <> 'E' order by ksmas_kod limit 1",
        {number, from, title});
    Database().run("insert into tblkasanum (sube_kodu, ksmas_kod, io, tip)"
                   " select sube_kodu, ksmas_kod, 'G', 'F' from tblkasamas where sube_kodu = $1::int",
        {number});
    // For the letter A the first number is A00000000000001, the letter and 14 digits, in all three
    // columns.
    for (const auto& [table, letter] :
        {std::pair("tblmcekno", "A"), {"tblmsenno", "S"}, {"tblbcekno", "B"}, {"tblbsenno", "D"}})
        Database().run(std::string("insert into ") + table
                + " (sube_kodu, seri, sira_no, alb_no, verb_no)"
                  " select $1::int, $2, no, no, no from (select $2 || '00000000000001') first (no)",
            {number, letter});
    // The inner query does not depend on the row, so all types of the branch get one letter, the
    // first from A to Z that no branch uses: with A and B in use, C. When none is free, the
    // office's letter stays.
    Database().run(
        "insert into tblfatuseri (sube_kodu, tip, defseri) select $1::int, tip, coalesce((select min(chr(c))"
        " from generate_series(65, 90) c where chr(c) not in (select defseri from tblfatuseri where defseri is not"
        " null)), defseri) from tblfatuseri where sube_kodu = $2::int",
        {number, from});
    const CachedRows edocuments(
        Database().run("select birimkod from tblefatprm where sube_kodu = $1 and efatenteg = 'E'", {number}));
    const QString series = edocuments.Text("BIRIMKOD");
    // The rest is for branches with e-documents, whose code has three characters.
    if (series.size() != 3)
        return;
    // The numbers written below take their letter from tblfatuseri, filled above. Branch 3 with
    // the letter C gets C00000003000000; the remainder by 100 keeps the branch's share within
    // eight digits, 99000000 at most.
    GiveEDocumentSeries(Database(), branch.Number, NextLetters(series));
    // The authority's number repeats the last eight digits, whatever the series: a million for each branch.
    Database().run("insert into tblfatuno (sube_kodu, tip, seri, numara) select sube_kodu, kind, defseri,"
                   " defseri || lpad((sube_kodu % 100 * 1000000)::text, 14, '0') from tblfatuseri"
                   " join (values ('0', '1'), ('2', '3')) document (no, kind) on no = tip where sube_kodu = $1::int",
        {number});
}

bool HasGoods(int branch)
{
    // Only rows with depo_kodu 0 count, and null is zero. 5 in and 5 out are no goods; 5 in and 7
    // out count, as the two differ.
    return Database()
               .run("select 1 from tblstokph where sube_kodu = $1 and depo_kodu = 0"
                    " and coalesce(top_giris_mik, 0) <> coalesce(top_cikis_mik, 0) limit 1",
                   {WholeCell(branch)})
               ->rows()
        > 0;
}

// Another taxpayer has mailboxes of its own.
static void NameOwnMailboxes(int branch)
{
    // The row copied from the office bears the labels of its taxpayer, so they are emptied before
    // BeginEDocuments. The update returns a row only for a branch with e-documents; for others
    // nothing begins.
    const CachedRows edocuments(Database().run(
        "update tblefatprm set birimetiket = null, irsbirimetiket = null where sube_kodu = $1 and efatenteg = 'E'"
        " returning birimkod",
        {WholeCell(branch)}));
    if (edocuments.Found())
        BeginEDocuments(Database(), branch, edocuments.Text("BIRIMKOD").left(2));
}

// --- saving

static void CheckBranchCard(const TBranchCard& branch)
{
    // The first rule that is not fulfilled gives the message, so their order matters. SaveBranch
    // settles HeadOffice before this check, hence the only branch of a unit cannot be closed
    // either.
    const std::pair<bool, QString> rules[] = {
        {!branch.UnitTitle.isEmpty() && !branch.Title.isEmpty(), Msg(42030, "Type the titles of company and branch.")},
        {TaxNumberIsValid(branch.TaxNumber), Msg(42031, "This tax number is not valid.")},
        {!branch.TaxOffice.isEmpty() && !branch.Address.isEmpty() && !branch.District.isEmpty()
                && !branch.City.isEmpty(),
            Msg(42032, "Invoices need the tax office and the address with district and province.")},
        {branch.Email.isEmpty() || IsValidEmail(branch.Email),
            Msg(-9502, "This value is not valid: %1").arg(branch.Email)},
        {branch.Active || !branch.HeadOffice, Msg(42033, "The head office cannot be closed.")},
        {branch.Active || branch.Number != NeededSession().Branch(), Msg(42034, "You work in this branch now.")}};
    for (const auto& [fulfilled, refusal] : rules)
        if (!fulfilled)
            RaiseWarning(refusal);
}

static void BeginUnit(int unit, int from, bool shareCards)
{
    // A unit that exists keeps its settings, whatever "shareCards" says.
    if (Database().run("select 1 from tblisletmeler where isletme_kodu = $1", {WholeCell(unit)})->rows())
        return;
    for (const char* table : {"tblisletmeler", "tblmuhaprm", "tbldekoprm"})
        Copy(table, "isletme_kodu", from, unit);
    // The copied row has the setting of the unit it came from. WriteBranch replaces the title and
    // logo that came with it.
    Database().run("update tblisletmeler set kartayri = $2 where isletme_kodu = $1",
        {WholeCell(unit), std::string(shareCards ? "H" : "E")});
}

int SaveBranch(const TBranchCard& card, const TBranchCard& asRead, bool shareCards)
{
    TBranchCard branch = card;
    db::Transaction whole(Database());
    // This mode shuts out other writers and a second save, but not plain reads. Without it two new
    // branches could get the same number, and the comparison with "asRead" could be outdated
    // before the commit.
    Database().run("lock table tblsubeler in share row exclusive mode");
    // Refuses whoever is not an administrator, and keeps the accounts as they are while Equip
    // copies them.
    HoldAccounts();
    const std::vector<TBranchCard> stored = ReadBranches();
    const bool begins = card.Number < 0;
    // A difference in any field of the card counts, also in the title or logo of the unit, which
    // may have been changed through another branch.
    if (!begins && std::ranges::find(stored, asRead) == stored.end())
        RaiseWarning(Msg(42023, "Somebody else has changed %1 meanwhile.").arg(asRead.Title));
    const TBranchCard* office = nullptr;  // of its unit, beside it
    // The first other branch of the unit is taken, and a later one replaces it only if it is the
    // head office. Null means that the branch is alone in its unit.
    for (const TBranchCard& other : stored)
        if (other.Unit == branch.Unit && other.Number != branch.Number && (!office || other.HeadOffice))
            office = &other;
    // A branch that is alone is the head office, whatever was typed.
    branch.HeadOffice |= !office;
    CheckBranchCard(branch);
    // The unit would have no head office. A stored branch may not leave it so; when a new one is
    // added, the branch found beside it takes the role.
    if (office && !office->HeadOffice && !branch.HeadOffice) {
        if (!begins)
            RaiseWarning(Msg(42035, "Choose another head office first."));
        Database().run("update tblsubeler set merkezmi = 'E' where sube_kodu = $1", {WholeCell(office->Number)});
    }
    bool ownTaxpayer = false;
    if (begins) {
        // A new unit is modelled on the branch with the lowest number, so at least one must be
        // stored.
        const TBranchCard& model = office ? *office : stored.front();
        BeginUnit(branch.Unit, model.Unit, shareCards);
        // Gaps are not filled: after 0, 1 and 4 comes 5.
        branch.Number = stored.back().Number + 1;
        Database().run("insert into tblsubeler (sube_kodu, isletme_kodu) values ($1, $2)",
            {WholeCell(branch.Number), WholeCell(branch.Unit)});
        Equip(branch, model.Number);
        // Only noted here, as the mailboxes are dealt with after WriteBranch has stored the new
        // tax number.
        ownTaxpayer = branch.TaxNumber != model.TaxNumber;
        if (shareCards) {
            // Moves the cards of the model branch alone; those under other numbers stay where they
            // are.
            for (const char* table : {"tblcasabit", "tblstsabit"})
                Database().run(std::string("update ") + table + " set sube_kodu = -1 where sube_kodu = $1",
                    {WholeCell(model.Number)});
            WriteSpecialParams({{&CardsAreShared, "1"}});  // those to come, too
        }
    }
    // Takes the mark from the whole unit, then WriteBranch gives it to this branch. The other way
    // round the branch would lose its own.
    if (branch.HeadOffice)
        Database().run("update tblsubeler set merkezmi = 'H' where isletme_kodu = $1 and merkezmi = 'E'",
            {WholeCell(branch.Unit)});
    WriteBranch(Database(), branch);
    if (ownTaxpayer)
        NameOwnMailboxes(branch.Number);
    whole.commit();
    // From here on the branch is stored; a save that was refused leaves no entry and tells nobody.
    WriteInternalLog("SUBELER", QString::number(branch.Number) + ' ' + branch.Title);
    NeededSession().ParamDoldur();
    // Looked up by name while the program runs, and left out when it is not found.
    if (const auto tell = GetModuleDLLProc<void()>("Kabuk", "SirketAdiDegisti"))
        tell();
    return branch.Number;
}
