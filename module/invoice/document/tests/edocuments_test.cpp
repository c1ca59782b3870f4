// E-documents: which one a document has or will be, their series and numbers, and the year around which the company
// changes.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/booked.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/year_transfer.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <thread>

static void Run(const char* sql) { NeededSession().Connection().run(sql); }

struct TSetting {  // for the length of a case
    TSetting(const char* group, const char* key, const char* value = "E") : group(group), key(key)
    {
        WriteSetting(group, key, value);
    }
    ~TSetting() { RemoveSetting(group, key); }
    const char *const group, *const key;
};

static void Records()
{
    Run("insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu,gib_fatirs_no,yedek4,durum,zarfid,uuid) values "
        "(0,'1','E1','120001','ABC2026000000001',null,1,null,'u1'),"
        " (0,'3','W1','120001',null,3,1,'z1','u2'), (0,'3','W2','120001',null,null,2,'z2','u3'), "
        "(0,'3','W3','120001',null,3,2,'z3','u4')");
    Run("insert into tblefatzarf (sube_kodu,zarfid,profileid) values (0,'z1',4), (0,'z3',4)");
    Run("insert into tblearsiv (sube_kodu,ftirsip,fatirs_no,tip) values (0,'1','A1',null), (0,'1','A2','1')");
    Run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,ebelge) values (0,'3','W1','120001',1), "
        "(0,'3','W3','120001',1)");
    CHECK(
        IsEfaturaRecord("E1", "120001", afSFat, false, "") && IsEfaturaRecord("E1", "120002", afSFat, true, "120001"));
    CHECK(!IsEfaturaRecord("E1", "120002", afSFat, false, "") && !IsEfaturaRecord("E1", "120001", afASip, false, ""));
    CHECK(IsEfaturaRecord("W2", "120001", afSIrs, false, "") && !IsEfaturaRecord("W1", "120001", afSIrs, false, ""));
    CHECK(IsEIrsaliyeRecord("W1", "120001", afSIrs, "", "") && !IsEIrsaliyeRecord("W2", "120001", afSIrs, "", ""));
    CHECK(IsEArsivRecord("A1", afSFat, true) && IsEArsivRecord("A2", afSFat, false)
        && !IsEArsivRecord("A2", afSFat, true) && !IsEArsivRecord("A3", afSFat, false));
    CHECK(GetEfatZarfDurum("W1", afSIrs) == 1 && GetEfatZarfDurum("W3", afSIrs) == 2
        && GetEfatZarfDurum("W2", afSIrs) == 0);
    CHECK(EfatZarfsizKayitVar("E1", afSFat) && !EfatZarfsizKayitVar("W3", afSIrs)
        && GibNoEfaturadaVar(afSFat, "ABC2026000000001") && GetEnvelopeKey("z1") > 0 && GetEnvelopeKey("none") == 0);

    // What the customer received, of the waybill and of a line.
    QString state;
    const auto answer = [&](int line) {
        return line ? GetEIrsYanitKalemDurum("W1", "120001", line, state) : GetEIrsDurum("W1", "120001", state), state;
    };
    PARAM prm;
    const auto against = [&](int line) { return AnswerMessage("W1", "120001", prm, line); };
    CHECK(answer(0) == "R" && !against(0));  // not yet
    prm.IRSKABUL = true;
    CHECK(against(0) == 5225);
    Run("update tblefatzarf set durum=1300, tarih=current_date-8 where zarfid='z1'");
    CHECK(answer(0) == "K");
    Run("insert into tblefatyanit (yanitid,refzarfid,zarfid) values ('y1','u2','z9')");
    InsertEIrsYanitKalem("y1",
        {{.FSiraNo = 1, .FStokKod = "STK-001", .FIrsaliyeMiktar = 5, .FReceivedQuantity = 5, .FDurum = 0},
            {.FSiraNo = 2, .FStokKod = "STK-002", .FRejectedQuantity = 3, .FDurum = 1}});
    // The waybill's first line was deleted before it was sent: the others keep their numbers. One is invoiced in part.
    Run("insert into tblsthar (sube_kodu,sthar_ftirsip,fisno,sthar_aciklama,sira,stra_irskont,sthar_gckod) values "
        "(0,'3','W1','120001',2,2,'C'), (0,'A','W1','120001',2,2,'C'), (0,'3','W1','120001',3,3,'C')");
    CHECK(answer(0) == "P" && answer(2) == "K" && answer(3) == "R" && answer(7) == "P");
    CHECK(against(0) == 5226 && against(2) == 0 && against(3) == 5225);
    const TAnswerMessages all("W1", "120001", prm);
    CHECK(all.Of(0) == 5226 && all.Of(2) == 0 && all.Of(3) == 5225 && all.Of(7) == 5226);
    prm.IRSKABUL = false;  // refused is refused
    CHECK(against(0) == 0 && against(3) == 5225);
    TSampleDocument waybill(afSIrs);
    waybill.fat.Ust.FatIrs_No = "W1";
    waybill.fat.Ust.Cari.Kod = "120001";
    CHECK(!EfatDurumKontrol(waybill.fat, poDelete));
    Run("update tbleirsyanitkalem set durum=1");
    CHECK(answer(0) == "R" && EfatDurumKontrol(waybill.fat, poDelete));  // the goods came back
    GetEIrsDurum("W9", "120001", state);
    CHECK(state.isEmpty());
}

static void Series()
{
    Run("insert into tblefatseri (seri,c_yedek1,c_yedek2) values ('EFA',null,null), ('IHR',null,'I'), "
        "('ARS','A',null), ('NET','A','E')");
    Run("insert into tbleirsseri (seri,c_yedek1) values ('IRS',null), ('YNT','E')");
    PARAM prm;
    prm.EFATBIRIMKOD = "ABC";
    const struct {
        const char* number;
        bool archive, second, exported, expected;
    } cases[] = {{"abc000000000001", false, false, false, true}, {"EFA000000000001", false, false, false, true},
        {"IHR000000000001", false, false, false, false}, {"IHR000000000001", false, false, true, true},
        {"ABC000000000001", false, false, true, false}, {"ARS000000000001", true, false, false, true},
        {"NET000000000001", true, false, false, false}, {"NET000000000001", true, true, false, true},
        {"A00000000000001", false, false, false, false}, {"A00000000000001", true, false, false, false}};
    for (const auto& c : cases)
        if (IsEfatSeri(prm, c.number, nullptr, c.archive, c.second, c.exported, false) != c.expected)
            std::printf("series of %s, archive %d, export %d\n", c.number, c.archive, c.exported), failures++;
    {
        const TSetting off("EFATURA", "NUMARAKONTROLYAPMA", qPrintable("X;" + NeededSession().State().DatabaseName));
        CHECK(IsEfatSeri(prm, "A1", nullptr, true, false, false, false));
    }
    CHECK(IsEIrsSeri("IRS000000000001", nullptr) && !IsEIrsSeri("YNT000000000001", nullptr)
        && IsEIrsYanitSeri("YNT2026000000001"));
    QString answers;
    GetEIrsYanitSeri(answers);
    CHECK(answers == "YNT");
}

static void OfficialNumbers()
{
    const QDateTime day = DateOf(2024, 5, 1);
    QString number;
    GibFatIrsNoKontrol("ABC000100000123", "ABC", true, number, false, day);
    CHECK(number == "ABC2024000000123");
    GibFatIrsNoKontrol("xyz000000000123", "ABC", true, number, true, day);
    CHECK(number == "GIB2024000000123");
    GibFatIrsNoYilKontrol("ars000000000123", "", true, number, day);
    CHECK(number == "ARS2024000000123");
    {
        const TSetting nine("FATURA", "GIBFATIRSNOYILSONKAR");
        GibNoYilSonuKontrol("abc000100000123", number, day);
        CHECK(number == "abc2024100000123");
    }

    // Who is registered: the customer, and on this side the branch.
    CHECK(!GetEfatCariTarih("120001", day));
    Run("update tblcasabit set vergi_numarasi='1111111111' where cari_kod='120001'");
    Run("insert into tblefatcari (identifier,alias,tarih) values ('1111111111','pk','2024-02-01'), "
        "('9999999999','pk','2024-04-01')");
    CHECK(GetEfatCariTarih("120001", day) && GetEfatVergiTarih("1111111111", DateOf(2024, 2, 1))
        && !GetEfatCariTarih("120001", DateOf(2024, 1, 31)) && !GetEfatVergiTarih("", day));
    Run("update tblsubeler set vno='9999999999' where sube_kodu=0");
    CHECK(GetEfatCariTarih("120001", day) && !GetEfatCariTarih("120001", DateOf(2024, 3, 1)));
    Run("insert into tblefatcari (identifier,alias,tarih) values ('1111111111','pk2','2024-06-01')");
    CHECK(GetEfatCariTarih("120001", day) && GetEfatVergiTarih("1111111111", day));  // another mailbox changes nothing
    Run("insert into tblefatcari (identifier,alias,tarih) values ('9999999999','pk2','2024-06-01')");
    CHECK(GetEfatCariTarih("120001", day));

    PARAM prm;
    const auto official = [&](TAltFat kind, const char* code, const char* own, TFatTip type = ftAcik) {
        TCariMas customer;
        customer.Kod = code;
        customer.Vergi_Numarasi = "1111111111";  // which only a passer-by is known by
        GetGibFatIrsNo(kind, prm, customer, number, false, ftBosTip, type, own, day);
        return number;
    };
    CHECK(official(afSFat, "120001", "A1") == "A1" && official(afSIrs, "120001", "A1").isEmpty());
    prm.EFATUYGULANSIN = prm.EARSIVUYGULANSIN = 'E';
    prm.EFATIHRACAT = true;
    CHECK(official(afSFat, "120001", "EFA000000000007") == "EFA2024000000007"
        && official(afSFat, "120002", "ARS000000000007") == "ARS2024000000007"
        && official(afSFat, qPrintable(kWalkIn), "EFA000000000007") == "EFA2024000000007");
    CHECK(official(afAFat, "120001", "X1").isEmpty()
        && official(afSIrs, "120002", "IHR000000000007", ftIhracat) == "IHR2024000000007");

    Run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,gib_fatirs_no,ebelge) values "
        "(0,'1','EFA000000000007','120001','EFA2024000000007',0), (0,'8','IRS1','120001','IRS2024000000001',1)");
    CHECK(GibFatIrsNoVar(afSFat, "EFA2024000000007", false)
        && !GibFatIrsNoVar(afSFat, "EFA2024000000007", false, "EFA000000000007")
        && !GibFatIrsNoVar(afSProforma, "EFA2024000000007", false));
    CHECK(GibNoKullanilmis(afSIrs, "IRS2024000000001", false) && !GibNoKullanilmis(afSIrs, "IRS2024000000001", true)
        && !GibNoKullanilmis(afSFat, "IRS2024000000001", false));
}

static void LastNumbers()
{
    TXQuery q;
    TGnlFatNo number;
    const auto next = [&](const char* series) {
        return GetLastEfatNo(q, series, afSFat, number, true), QString(number);
    };
    CHECK(next("QQQ") == "QQQ000000000001" && UpdateEfatNo(q, "QQQ", afSFat, "QQQ000000000009")
        && next("QQQ") == "QQQ000000000010");
    // a saver that was slower
    CHECK(UpdateEfatNoTek("QQQ", afSFat, "QQQ000000000004") && next("QQQ") == "QQQ000000000010");
    {
        const TSetting shared("EFATURA", "EFATNOSUBELERDEORTAK", "7");
        CHECK(next("QQQ") == "QQQ000000000001" && GetEfatNoSubeKodu() == 7);
    }
    QString answer;
    GetEIrsYanitNo("YNT", true, "IRS2025000000004", answer);
    CHECK(answer == "YNT2025000000001" && UpdateEIrsYanitNo(q, "YNT", afAIrs, answer));
    GetEIrsYanitNo("YNT", true, "IRS2025000000004", answer);
    CHECK(answer == "YNT2025000000002");
    Run("update tbleirsyanitno set sube_kodu=7 where seri='YNT'");  // another branch answers in the same series
    GetEIrsYanitNo("YNT", true, "IRS2025000000004", answer);
    CHECK(answer == "YNT2025000000002");
    GetEIrsYanitNo("YNT", true, "IRS2026000000004", answer);
    CHECK(answer == "YNT2026000000001");
}

static void Gaps()
{
    const auto gap = [](const char* number, int document, TAltFat kind = afSFat) {
        QString missing;
        return BelgeTarihKontrol(number, missing, document, kind, DateOf(2024, 6, 10)) ? QString() : missing;
    };
    Run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,tarih) values "
        "(0,'1','GAP000000000001','1','2024-05-01'), (0,'1','GAP000000000002','1','2024-06-01'), "
        "(0,'1','GAP000000000003','1','2024-06-09')");
    CHECK(gap("GAP000000000005", ebEFatura).isEmpty());  // not followed
    Run("insert into tblefatprm (sube_kodu,efatbelgekont,efatbelgekontgun) values (0,1,5) on conflict (sube_kodu) do "
        "update set efatbelgekont=1, efatbelgekontgun=5");
    RefreshParamQuery(PRM_EFAT);
    CHECK(gap("GAP000000000005", ebEFatura) == "GAP000000000004" && gap("GAP000000000004", ebEFatura).isEmpty()
        && gap("NEW000000000001", ebEFatura).isEmpty() && gap("GAP000000000005", ebEArsiv).isEmpty());
    Run("delete from tblfatuirs where fatirs_no='GAP000000000002'");  // before the days that count
    CHECK(gap("GAP000000000004", ebEFatura) == "GAP000000000002");
    Run("update tblefatprm set efatbelgekontgun=0");
    RefreshParamQuery(PRM_EFAT);
    CHECK(gap("GAP000000000004", ebEFatura).isEmpty());
}

static void Incoming()
{
    Run("insert into tblefatura (sube_kodu,gib_fatirs_no,uuid,zarfid,sendervno,sendername) values "
        "(0,'SUP2026000000001','u9','z9','5555555555','Satıcı A.Ş.')");
    Run("insert into tblefatmas (efatinckeyno) select inckeyno from tblefatura where uuid='u9'");
    TSampleDocument d(afAFat);
    d.Head("S1");
    d.fat.fFatnoLinkedEfatnoId = Value("select inckeyno from tblefatura where uuid='u9'").toInt();
    d.Line("STK-001", 1, 10);
    {
        const ProgramScope purchases(1, 2);
        CHECK(d.Save() || d.Tell());
        UpdateEfaturaNo(d.fat);
        Expect("linked",
            "select e.fatirs_no||' '||e.cari_kodu||' '||f.gib_fatirs_no from tblefatura e join fatuirs f on "
            "f.fatirs_no=e.fatirs_no and f.ftirsip=e.ftirsip where uuid='u9'",
            "0000000000000S1 120001 SUP2026000000001");
        CHECK(!EfatDurumKontrol(d.fat, poDelete));  // it is released first

        // It was the wrong one: with another official number the document lets go of it
        const auto save = [](const QString& official) {
            TSampleDocument corrected(afAFat);
            CHECK(corrected.fat.BulVeGetir(afAFat, "0000000000000S1", "120001", true, false, false));
            CHECK(corrected.fat.KalemleriGetir(false));
            corrected.fat.Ust.Gib_Fatirs_No = official;
            CHECK(corrected.Save() || corrected.Tell());
        };
        const auto waiting = [] {
            return Value("select concat_ws(' ',e.fatirs_no,e.cari_kodu,m.fatirs_no,m.carikod) from tblefatura e "
                         "join tblefatmas m on m.efatinckeyno=e.inckeyno where e.uuid='u9'");
        };
        save("SUP2026000000001");
        CHECK(waiting().startsWith("0000000000000S1 120001"));
        save("SUP2026000000002");
        CHECK(waiting() == "SUP2026000000001 5555555555");
        Expect("its number", "select gib_fatirs_no from fatuirs where ftirsip='2'", "SUP2026000000002");
        UpdateEfaturaNo(d.fat);
        const TPreparedAnswers answers({.Question = [](const QString&, int) { return int(mrOk); }});
        ReleaseEfaturaRecord(d.fat);
        Expect("released",
            "select coalesce(e.fatirs_no,'-')||' '||m.fatirs_no||' '||m.carikod||' '||m.cari_isim from tblefatura e "
            "join tblefatmas m on m.efatinckeyno=e.inckeyno where e.uuid='u9'",
            "- SUP2026000000001 5555555555 Satıcı A.Ş.");
    }
}

static void Years()
{
    CHECK(YilDevirKontrol().DevirDurum == eddOK && YilDevirKontrol().UyariMesaji().isEmpty());
    const std::string company = NeededSession().State().DatabaseName.toStdString();
    TKorvanBaseDbConnection& database = *ConnectionFor(db::ProgramsOwn(NeededSession().Login()));
    const auto chain = [&](const char* before, const char* after) {
        database.run("delete from korvan.sirketler30 where sirket in ($1,'ONCE')", {company});
        database.run("insert into korvan.sirketler30 (sirket,devsirket,sirketyili) values ($1,$2,2024)",
            {company, *after ? db::Cell(after) : db::Cell()});
        if (*before)
            database.run(
                "insert into korvan.sirketler30 (sirket,devsirket,sirketyili) values ('ONCE',$1,2023)", {company});
    };
    chain("", "SONRA");
    CHECK(YilDevirKontrol(DateOf(2024, 12, 31)).DevirDurum == eddOK);
    const TEfaturaDevirManager over = YilDevirKontrol(DateOf(2025, 1, 1));
    CHECK(over.DevirDurum == eddDevirYapilmis && over.UyariMesaji().count("SONRA") == 2
        && over.DonemBaslangicTarihi == DateOf(2024, 1, 1));
    chain("ONCE", "");
    CHECK(YilDevirKontrol(DateOf(2023, 12, 31)).DevirDurum == eddMaliBaslangic
        && YilDevirKontrol(DateOf(2023, 12, 31)).UyariMesaji().contains("ONCE")
        && YilDevirKontrol(DateOf(2025, 6, 1)).DevirDurum == eddOK);
    Run("update tblmuhaprm set basay=7");
    CHECK(YilDevirKontrol(DateOf(2023, 7, 1)).DevirDurum == eddOK
        && YilDevirKontrol(DateOf(2023, 6, 30)).DonemBaslangicTarihi == DateOf(2023, 7, 1));
}

// Many users save e-invoices of one series: each gets its number, official number too, and none is left out.
static void ManySavers(const db::Login& login)
{
    enum { Users = 6, Documents = 8 };
    std::vector<std::thread> users;
    for (int user = 0; user < Users; user++)
        users.emplace_back([&] {
            const auto session = LogIn({"demo", "demo"}, login);
            const SessionScope inForce(session.get());
            const ProgramScope invoices(1, 1);
            for (int i = 0; i < Documents; i++) {
                TSampleDocument d;
                d.fat.Prm.EFATUYGULANSIN = 'E';
                d.fat.EFaturaVar = true;
                d.fat.Prm.EFATBIRIMKOD = "SAV";
                TGnlFatNo next;
                GetLastEfatNo(d.stocks, "SAV", afSFat, next, true);
                d.Head(next.toUtf8());
                GetGibFatIrsNo(afSFat, d.fat.Prm, d.fat.Ust.Cari, static_cast<QString&>(d.fat.Ust.EfatOzelKodAciklama),
                    false, ftBosTip, ftAcik, next, d.fat.Ust.Tarih);
                d.fat.Ust.Gib_Fatirs_No = std::exchange(d.fat.Ust.EfatOzelKodAciklama, {});
                d.Line("STK-001", 1, 10);
                if (!d.Save())
                    d.Tell(), failures++;
            }
        });
    for (std::thread& user : users)
        user.join();
    Expect("numbers",
        "select count(distinct fatirs_no)||' '||count(distinct gib_fatirs_no)||' '||max(fatirs_no) from fatuirs where "
        "fatirs_no like 'SAV%'",
        "48 48 SAV000000000048");
    Expect("last number", "select numara from tblefatuno where seri='SAV'", "SAV000000000048");
}

// Branches may share a series. An e-archive invoice keeps its number when it is cancelled and its sale deleted.
static void CancelledInAnotherBranch()
{
    Run("insert into tblearsiv (sube_kodu,ftirsip,fatirs_no,tip) values (1,'1','KES000000000007','1')");
    TSampleDocument sale;
    sale.Head("KES000000000007");
    sale.Line("STK-001", 1, 10);
    CHECK(sale.Save() || sale.Tell());
    Expect("its number stays", "select fatirs_no from fatuirs where fatirs_no like 'KES%'", "KES000000000008");
}

// A supplier's paper is not entered twice. Of long numbers the official one keeps eight digits, which others have, too.
static void PapersAreBookedOnce()
{
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, gib_fatirs_no, tipi, tarih) values"
        " (1, '2', '000510012345678', '320001', '0002024012345678', 2, '2024-05-01'),"
        " (1, '2', '000000000000123', '320001', '0002024000000123', 2, '2024-05-01')");
    for (const auto& [number, booked] : {std::pair("000510012345678", true), {"000520012345678", false},
             {"000000000000123", true}, {"000000000000124", false}}) {
        TUstBilgiler own;
        own.FatIrs_No = number;
        own.Cari.Kod = "320001";
        own.Tarih = DateOf(2024, 5, 1);
        own.Gib_Fatirs_No = "00020240" + QString(number).right(8);
        const bool found = Ask(BookedAlready({own.Gib_Fatirs_No, own.Cari.Kod, {}, "2", &own})).has_value();
        if (found != booked)
            std::printf("%s: %d\n", number, found), failures++;
    }
    Run("delete from tblfatuirs where tarih='2024-05-01'");
}

int main()
{
    const db::TestDatabase database;
    {
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        const ProgramScope invoices(1, 1);
        Records();
        Series();
        OfficialNumbers();
        PapersAreBookedOnce();
        LastNumbers();
        Gaps();
        Incoming();
        Years();
        Run("insert into tblefatseri (seri) values ('SAV')");
        Run("update tblefatcari set tarih='2020-01-01'");
        ManySavers(database.login());
        CancelledInAnotherBranch();
    }
    return failures;
}
