/*
 * Checks the module's core services one after another against a test database and a logged-in
 * session that main puts in force. The groups share that database, so what one writes stays there
 * for the next, and inside a group the order matters: a default is checked first, then a row or
 * setting is written and the changed answer is checked. A failed check does not travel back by a
 * return value; main ends with failures as the exit code.
 */
#include "module/core/accounting/auto_code.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/calendar.h"
#include "module/core/modules/module_table.h"
#include "module/core/modules/version.h"
#include "module/core/plugins/services.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/one_run.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

static void Defaults(TBasisClass& session)
{
    const auto run = [&](const char* sql) { session.Connection().run(sql); };
    run("delete from tblkasamas");
    CHECK(GetDefaultCashRegisterCode() == "00");
    // '00A' sorts before '01' but belongs to branch 9, so the answer "01" proves that the branch
    // is respected as well as the order.
    run("insert into tblkasamas (sube_kodu, ksmas_kod) values (0, '02'), (0, '01'), (9, '00A')");
    CHECK(GetDefaultCashRegisterCode() == "01");
    {
        // While this object lives, the first answer is kept: "01" is still expected after its row
        // was deleted. A SessionScope opened inside sees the table as it is, "02", and the old
        // answer does not come back when that scope closes.
        const TOneRun documents;
        CHECK(GetDefaultCashRegisterCode() == "01");
        run("delete from tblkasamas where ksmas_kod='01'");
        CHECK(GetDefaultCashRegisterCode() == "01");
        {
            const SessionScope window(&session);  // that works in between
            CHECK(GetDefaultCashRegisterCode() == "02");
        }
        CHECK(GetDefaultCashRegisterCode() == "02");
    }

    // Null in a condition column fits everything, and the row with more matching conditions is
    // expected to win. Customer 120 with stock S1 fits all four rows and gets P2; customer 121
    // with S1 fits the first and the last and gets R3.
    run("insert into tblrefproje values (null, null, null, 'R0', 'P0'), ('120', null, null, 'R1', 'P1'), ('120', null, "
        "'S1', null, 'P2'), (null, null, 'S1', 'R3', 'P3')");
    CHECK(GetRefProjeKodu({.customer = "120"}).ProjeKodu == "P1"
        && GetRefProjeKodu({.customer = "120", .stock = "S1"}).ProjeKodu == "P2");
    CHECK(GetRefProjeKodu({.customer = "121", .stock = "S1"}).ReferansKodu == "R3"
        && GetRefProjeKodu({.customer = "121"}).ReferansKodu == "R0");

    // The backslash keeps the two question marks and the quote after them from being read as a
    // trigraph.
    run("insert into tblheskodesles values (1, -1, -1, 'IHR', '120.??.??\?', '320.??.??\?'), (2, 1, 0, 'IHR', "
        "'600.01', '601.01'), (3, 2, -1, 'YTD', '600.01', '602.01')");
    CHECK(ApplyIslemHesKodu("120.05.001", "IHR") == "120.05.001");  // the company does not work so
    run("update tblparam set isltipbazheskoddegisim='E'");
    // The session must read its parameters again, or the update above would not count for it.
    session.ParamDoldur();
    CHECK(ApplyIslemHesKodu("120.05.001", "ıhr") == "320.05.001" && ApplyIslemHesKodu("600.01", "IHR") == "601.01");
    CHECK(ApplyIslemHesKodu("120.05", "IHR") == "120.05" && ApplyIslemHesKodu("600.01", "YTD") == "600.01"
        && ApplyIslemHesKodu("600.01", "") == "600.01");
}

static void Codes(TBasisClass& session)
{
    session.Connection().run(
        "insert into tblotoserinum (yapnumkod, aktif, sd, baslangickarekter, sonnumara, uzunluk, c_yedek2) values"
        " ('A', 'H', 'S', 'X', 1, 9, null), ('B', 'E', 'S', 'i($StokKodu)', 7, 9, '1'), ('C', 'E', 'S', 'S', 98, 3, "
        "null), ('D', 'E', 'D', 'select', 1, 9, null)");
    session.Connection().run("insert into tblotoserinumstok values ('B', 'K1')");
    // The prefix becomes İK1, three characters, so six digits are left of the length 9: 000007.
    // The row keeps the next number, hence 000008 on the second call.
    CHECK(GenerateAutoCode(TAutoCode::Serial, "K1") == "İK1000007"
        && GenerateAutoCode(TAutoCode::Serial, "K1") == "İK1000008");
    CHECK(GenerateAutoCode(TAutoCode::Serial, "K2") == "S98" && GenerateAutoCode(TAutoCode::Serial, {}, "C") == "S99"
        && GenerateAutoCode(TAutoCode::Variant).isEmpty());
    // The number after S99 is 100, and S100 has four characters where the row allows three, so a
    // warning is raised instead of a longer code.
    CHECK_RAISES(EKorvanWarning, GenerateAutoCode(TAutoCode::Serial, {}, "C"));
    CHECK_RAISES(EKorvanWarning, GenerateAutoCode(TAutoCode::Serial, {}, "D"));
}

static void Modules()
{
    // Places count from 0 and follow the order of the table, not the size of the numbers.
    CHECK(ModuleTableIndex(255) == 23 && ModulNoTable[65] == 450 && ModulNoTable[72] == 455
        && ModuleTableIndex(1000) == 95);
    CHECK_RAISES(EKorvanWarning, ModuleTableIndex(2));
    CHECK(GetModuleName(1) == "Fatura" && GetProgramName({1, 1}) == "Satış Faturası"
        && GetProgramName({1, 9998}).isEmpty());
    CHECK(GetModuleName(4) == "Stok"
        && GetProgramName({1, 59}) == "Sevk Emri");  // not the invoices' texts of those numbers
    // Release 64 satisfies 40 within 9.0, while 9.1 fails because the minor number is compared
    // before the release.
    CHECK(ModulNoText(7) == "07" && ModulNoText(255) == "255" && FormatVersion() == "9.0.64"
        && IsVersionAtLeast(9, 0, 40) && !IsVersionAtLeast(9, 1));
    CHECK(LocalizationConvert::GetLocalMonthName(2) == "Şubat"
        && LocalizationConvert::GetLastDayDateOfMonth(DateOf(2024, 2, 3)) == DateOf(2024, 2, 29));
}

static void Switches()
{
    CHECK(!IsWebStyleDesktop() && !IsPlainGridProgram({1, 1}) && GetNotificationPort() == 2024
        && !IsSilinenKayitlarAktif({1, 1}) && !IsTezgahCizelgeActive());
    // The defaults had to be checked before these writes. The grid setting lists module_program
    // pairs parted by semicolons, so 1_7 covers {1, 7} and leaves {1, 2} out.
    WriteSetting("NOTIFICATON", "PORT", "3000");
    WriteSetting("PERFORMANS", "GRID", "1_1;1_7");
    CHECK(GetNotificationPort() == 3000 && IsPlainGridProgram({1, 7}) && !IsPlainGridProgram({1, 2}));
}

// Static, so that the lambda below can write to it without a capture.
static QString printed;
static void Services()
{
    // This has to run before RegisterExport, since afterwards the service counts as installed.
    CHECK(FisBasim("1", 2, 2026).reason == "Fiş dizaynları kurulu değil." && GetWorkflowUserName(1) == "DEMO"
        && GetWorkflowUserName(99).isEmpty());
    // The signature repeats what Ask in services.cpp forms from the arguments of FisBasim: the
    // session, then QString, int and int by value.
    RegisterExport<void(TBasisClass&, QString, int, int)>(
        "Dizayn", "FisBasim", [](TBasisClass&, QString voucher, int, int) { printed = voucher; });
    CHECK(FisBasim("000010305000001", 2, 2026) && printed == "000010305000001");
}

int main()
{
    // Locals end in reverse order: the scope goes before the session it points to, and the session
    // before the test case and the database.
    const db::TestDatabase database;
    const db::TestCase rolledBack(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Defaults(*session);
    Codes(*session);
    Modules();
    Switches();
    Services();
    return failures;
}
