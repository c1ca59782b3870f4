// From the rows of the parameter tables to the record of each kind of document.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// The refresh belongs to the update: without it GetFatParam would go on answering from the rows
// that were read before.
static void Set(const char* sql)
{
    NeededSession().Connection().run(sql);
    RefreshFatParams();
}

// Works on a test database, changes the parameter rows step by step and reads the records again.
// The steps build on each other, since no update is undone. The count of failed checks is the exit
// code.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());

    // Kept through the updates that follow, to show later that a record already handed out doesn't
    // change with them.
    const PARAM before = GetFatParam(afSFat);
    CHECK(before.MAL_BAZI_ISKONTOSU == 'E' && before.ISKONTO3_TANIM == "Genel İskonto" && before.KDV_DH == 'E'
        && before.tutarondalik == 2);
    CHECK(before.MikOndHane == 3 && before.FiyatlarListeden == 'E' && before.EFATBIRIMKOD == "GIB"
        && before.EFATUYGULANSIN == 'H');
    CHECK(before.KKEGKDVOTVSINIR == 140000 && before.Betekmi == 'H' && before.GIBEArsiv == 'H'
        && before.OKOD1_ALMUHKODD.isNull());
    CHECK(GetFatParam(afAIrs).OKOD1_ALMUHKODD == 'H' && GetFatParam(afAIrs).ALIS_KODU_1 == ' ');

    // Empty columns take their own defaults.
    Set("update tblsfatuprm set iskonto3=null, siparisfifo=null, olcubirimkodu=null, kapalifaturacari=null, "
        "tutarondalik=null, kkegmasraforan=100, kademeli=null");
    PARAM prm = GetFatParam(afSFat);
    // One field for each default: null, 'H', 'G', '0' and the number 0.
    CHECK(prm.ISKONTO3.isNull() && prm.SIPARISFIFO == 'H' && prm.OlcuBirimKodu == 'G' && prm.KAPALIFATURACARI == '0'
        && prm.tutarondalik == 0);
    // what a document holds stays as it was
    CHECK(prm.KKEGMASRAFORAN == 30 && prm.KADEMELI == 0 && before.ISKONTO3 == 'E');

    // Columns under other names, codes that stand for numbers, arrays.
    Set("update tblsfatuprm set kademeli='E', c_yedek12='E', c_yedek10='E', mustmalbazifiat='E', "
        "ozel_kod1_secim11='a', ozel_kod1_secim12='b',"
        " ozel_kod1_secim42='h', aciklar16='SON', konverhes=7, yukguntescari='E', faztesoran=12.5");
    prm = GetFatParam(afSFat);
    CHECK(prm.KADEMELI == 3 && prm.Yuvarlama == 4 && prm.KDVFARKLIKOD == 'E' && prm.OZELKOD1_TABLODANMI == 'E'
        && prm.OZEL_KOD1_SECIM[1] == 'a');
    // Column 42 is element 8: (8+1)/2 = 4 and (8+1)%2+1 = 2.
    CHECK(prm.OZEL_KOD1_SECIM[2] == 'b' && prm.OZEL_KOD1_SECIM[8] == 'h' && prm.Ek_Aciklamalar[16] == "SON"
        && prm.KonaklamaVergisiHesabi == 7);
    CHECK(prm.TeslimCariBaziYuklemeGunu && prm.FazTesOran == 12.5);
    Set("update tblsfatuprm set kademeli='2', c_yedek12='3'");
    // Digits are taken as they stand; only 'E' turns into 3 or 4.
    CHECK(GetFatParam(afSFat).KADEMELI == 2 && GetFatParam(afSFat).Yuvarlama == 3);

    // Switches that others decide.
    Set("update tblsfatuprm set irssaklansin='E', irsaliyeparcalama='E', irskn='H', irs_cari='H'");
    // IRSKN is 'H' in the row, but allowing parts of a waybill forces it on.
    CHECK(GetFatParam(afSIrs).IrsaliyeParcalama == 'E' && GetFatParam(afSIrs).IRSKN == 'E');
    Set("update tblsfatuprm set irs_cari='E'");
    // IRS_CARI forbids parts, so nothing forces IRSKN any more and its own 'H' shows again.
    CHECK(GetFatParam(afSIrs).IrsaliyeParcalama == 'H' && GetFatParam(afSIrs).IRSKN == 'H');
    Set("update tblsfatuprm set irssaklansin='H'; update tblefatprm set irsaliye='E', ihracat='E', efatenteg='H'; "
        "update tblearsivprm set earsiventeg='E', gibearsiv='E'");
    // The row says 'H', yet e-waybills keep the waybill for sales; purchases aren't touched.
    // Export waits for the integration, and GIBEARSIV gives way to EARSIVENTEG.
    CHECK(GetFatParam(afSFat).IrsSaklansin == 'E' && GetFatParam(afAFat).IrsSaklansin == 'H'
        && !GetFatParam(afSFat).EFATIHRACAT && GetFatParam(afSFat).GIBEArsiv == 'H');
    Set("update tblefatprm set efatenteg='E'");
    CHECK(GetFatParam(afSFat).EFATIHRACAT);
    return failures;
}
