#include "module/core/accounting/defaults.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/login.h"
#include "module/core/session/sister_modules.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({.user = "memur", .password = "memur"}, database.login());
    const SessionScope inForce(session.get());
    TKorvanBaseDbConnection& connection = session->Connection();

    TSessionState state{.LookUpType = 1};
    TPG_VClass site("MERKEZ", 0);
    site.ParamDoldur(state, connection);  // nobody has set the site up
    CHECK(site.ParamLoaded && !site.MerkezMi && state.TamParaBr == "TL" && state.LookUpType == 1);
    connection.run(
        "insert into tblsirket (isyeri, unvan, merkez, simdikiyil) values ('MERKEZ', 'Örnek A.Ş.', 'E', 2026)");
    connection.run(
        "insert into tblkodprm (isyeri, hizlirehberkullan, muhenteg, tamsayiparabr) values ('MERKEZ', 'Q', 1, 'AZN')");
    site.ParamDoldur(state, connection);
    CHECK(site.MerkezMi && state.SirketAdi == "Örnek A.Ş." && state.LookUpType == 2 && state.LedgerIntegration
        && !state.LedgerOnline && state.TamParaBr == "AZN");
    site.InitNDSVals(2004, false);
    CHECK(site.NDSVal[ndstFiyat] == 0 && site.NDSVal[ndstMiktar] == 2);
    site.InitNDSVals(2004, true);
    CHECK(site.NDSVal[ndstFiyat] == 5);

    // A branch reads what is meant for it or for all; its head office everything of the unit.
    connection.run(
        "insert into tblheskodesles (sira, isletme_kodu, sube_kodu, islemtipi, kaynakheskod, hedefheskod) values (901, "
        "-1, -1, 'A', '120.?', '320.?'), (902, 1, 7, 'B', 'x', 'y'), (903, 2, -1, 'C', 'x', 'y')");
    connection.run("insert into tblsubeler (sube_kodu, isletme_kodu, merkezmi) values (5, 1, 'E'), (6, 1, 'H')");
    TDG_VClass assets("DEMO");
    assets.FillIslemHesKodlari(database.login(), 6);
    CHECK(assets.IslemHesKodlari.size() == 1 && assets.IslemHesKodlari[0].Hedef == "320.?");
    assets.FillIslemHesKodlari(database.login(), 5);
    CHECK(assets.IslemHesKodlari.size() == 2);

    connection.run("delete from tblmuplan where hesap_kodu in ('698', '253', '253.01')");
    connection.run("insert into tblmuplan (hesap_kodu, agm, calis_bag, enf_fark_heskod) values ('698', 'A', 'F', "
                   "null), ('253', 'A', null, '698'), ('253.01', 'M', null, null)");
    CHECK(GetEnfFarkHesKod("253.01") == "698" && GetEnfFarkHesKod("770") == "770" && GetEnfFarkHesKod("").isEmpty());
    CHECK(BuildAccountTypeCodes({'A', 'M', "120", "C1"})->type == "SA"
        && BuildAccountTypeCodes({'B', 'C', "120", "C1"})->code == "C1");
    CHECK(!BuildAccountTypeCodes({.side = 'A', .recordKind = 'M', .accountGiven = false}));

    // A refused right can be asked for once, where the company allows it.
    QStringList told;
    const TPreparedAnswers answers({.Question = [&](const QString& text, int kind) {
        told += text;
        return kind == mkYesNo ? int(mrYes) : int(mrOk);
    }});
    TellRefusal({1, 990}, {false, "Yetkiniz yok."});
    CHECK(told == QStringList("Yetkiniz yok.") && !connection.run("select 1 from kullanhaktalep")->rows());
    connection.run("update tblparam set yetkitalepsis = 'E'");
    session->ParamDoldur();
    TellRefusal({1, 990}, {false, "Yetkiniz yok."});
    TellRefusal({1, 990}, {false, "Yetkiniz yok."});
    CHECK(told.size() == 3 && told[1] != told[2]
        && connection.run("select 1 from kullanhaktalep where talepedenkullanici = 2 and program_no = 990")->rows()
            == 1);
    return failures;
}
