// What keeps a document from being saved, and the risk of its customer.
#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/conversion/transport_terms.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

// Bends one thing at a time in a sample document and compares whether the checks before saving let
// it pass and which text they leave. The later functions save documents and turn them into others,
// to see that a customer's debt is counted once and against his limit. All of them share one
// database and nothing is rolled back between them, so each sets or deletes the rows it depends
// on. The order in main matters too: the risk control that TwoAtOnce switches on is still in force
// for OwedOnce.
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static void Findings()
{
    using Change = void (*)(TGnlFat&);
    const auto first = [](TGnlFat& d) -> TGnlKalem& { return *d.FGnlKalemler.GetKalem(0); };
    // The changes are plain function pointers, so their lambdas cannot capture anything. A static
    // reference may be used inside them without a capture.
    static const auto& line = first;
    const struct {
        const char* name;
        TAltFat kind;
        Change change;
        // The whole text that is expected, line ends included. An empty one means that the
        // document has to pass.
        const char* text;
    } cases[] = {{"complete", afSFat, [](TGnlFat&) {}, ""},
        {"no official number", afSFat, [](TGnlFat& d) { d.Ust.Gib_Fatirs_No.clear(); },
            "Resmi Evrak Numarası Girilmelidir!\r\n"},
        {"waybill without one", afSIrs, [](TGnlFat& d) { d.Ust.Gib_Fatirs_No.clear(); }, ""},
        {"offer", afSatTeklif, [](TGnlFat& d) { line(d).DEPO_KODU = 0; }, ""},
        {"late waybill", afSFat,
            [](TGnlFat& d) {
                line(d).Irsaliyeno = "I1";
                line(d).Irsaliyetar = d.Ust.Tarih.addDays(1);
            },
            "İrsaliye tarihi fatura tarihinden sonra olamaz.\r\n"},
        {"no price, once", afSFat,
            [](TGnlFat& d) {
                d.Prm.SF_FIAT0 = 'H';
                // All lines are without a price, and still the text may come only once.
                for (auto& each : d.FGnlKalemler.KlmList())
                    each->STra_BF = 0;
            },
            "Fiyatı sıfır olan kalem var.\r\n"},
        {"bulk invoicing", afSFat,
            [](TGnlFat& d) {
                d.Prm.SF_FIAT0 = 'H';
                d.Flagler += fgTopluFat;
                line(d).STra_BF = 0;
                // In bulk invoicing the text names the waybill, so that the user can find the line
                // among many documents.
                line(d).Irsaliyeno = "I7";
                line(d).Irsaliyetar = d.Ust.Tarih;
            },
            "I7 numaralı irsaliyede fiyatı sıfır olan kalem var.\r\n"},
        {"no warehouse", afSFat, [](TGnlFat& d) { line(d).DEPO_KODU = 0; }, "Depo kodu girilmemiş kalem var.\r\n"},
        {"return without cost", afAFat, [](TGnlFat& d) { d.Ust.Tipi = ftIade; },
            "İade kaleminin maliyet fiyatı girilmelidir.\r\n"},
        {"orders only", afSFat,
            [](TGnlFat& d) {
                d.Prm.FAT_SIPARIS_TAKIBI = d.Prm.irsfatengelle = 'E';
                // Only the first line gets an order. The text comes once for each of the others,
                // unlike that for missing prices.
                line(d).STra_SIPNUM = "S1";
            },
            "Siparişi olmayan kalem var.\r\nSiparişi olmayan kalem var.\r\n"},
        {"drugs", afSFat,
            [](TGnlFat& d) {
                d.Prm.ILACUYGULAMASI = true;
                // The sample goods are no drugs, so marking the invoice as one for drugs is enough
                // to have it refused.
                d.Ust.IlacFaturasi = TIlacTip::ftIlac;
            },
            "İlaç faturasında en az bir ilaç kalemi olmalıdır.\r\n"},
        {"bought for export", afAFat,
            [](TGnlFat& d) {
                d.Ust.Tipi = ftIhracat;
                d.Ust.Exporttype = ftIhrKayit;
                d.Ust.KDV = 200;
            },
            "İhraç kayıtlı alışta satıcı KDV'yi tahsil etmez. Alış faturası parametrelerinde \"Tecil - Terkin "
            "Hesapları Kullanılsın\" kutusunu işaretleyip hesaplarını girin, sonra yeniden kaydedin.\r\n"},
        {"its VAT has accounts", afAFat,
            [](TGnlFat& d) {
                d.Ust.Tipi = ftIhracat;
                d.Ust.Exporttype = ftIhrKayit;
                d.Ust.KDV = 200;
                // The same purchase as above. This parameter alone decides whether its VAT is an
                // obstacle.
                d.Prm.TECTERKULLAN = true;
            },
            ""},
        {"produce", afSFat,
            [](TGnlFat& d) {
                d.Prm.HALFATURASI = true;
                d.Ust.HalFaturasi = THalFatTip::ftHalKomisyon;
            },
            "Künye numarası girilmelidir.\r\n"}};
    for (const auto& c : cases) {
        TSampleDocument d(c.kind);
        d.First();
        c.change(d.fat);
        const bool passed = d.fat.HesapOncesiKontroller();
        const QString found = d.errors.HataMesajiGetir();
        // Both are compared, the answer and the text: a refusal without a reason is as wrong as a
        // text from a check that passed.
        if (passed != !*c.text || found != c.text)
            std::printf("%s: %d %s\n", c.name, passed, qPrintable(found)), failures++;
    }

    Run("update tblstsabit set kod_5 = 'OFIS' where stok_kodu = 'STK-001'");
    Run("update tblkosdetay set islemtipi = 'G' where kosul_kod = 'OFISGRP'");
    TSampleDocument d;  // a condition on a group of lines has to be spread over them
    d.First();
    d.fat.Prm.KOSGRUPUYGULAMAYERI = '3';
    // The argument has three states: the group discount was spread, was not spread, or nothing is
    // said about it.
    const auto grouped = [&](std::optional<bool> spread) {
        return d.fat.HesapOncesiKontroller({.serials = false, .groupConditions = true, .groupDiscount = spread});
    };
    // As long as the document has no condition, it does not matter whether anything was spread.
    CHECK(grouped(false) && grouped({}));
    d.fat.Ust.KosulKodu = "OFISGRP";
    d.fat.Ust.KosulTarihi = d.fat.Ust.Tarih;
    // With the group condition only a discount that was spread passes. An unknown state is refused
    // just like a plain no.
    CHECK(grouped(true) && !grouped(false) && !grouped({}) && d.errors.HataMesajiGetir().contains("Grup koşulu"));
}

// Whether the receiver of an e-waybill takes such ones is asked where the company wants it.
static void RegisteredReceivers()
{
    for (const auto& [wanted, registered, refused] :
        {std::tuple{"H", false, false}, {"E", false, true}, {"E", true, false}}) {
        NeededSession().Connection().run("update tblefatprm set eirsmukkont=$1", {std::string(wanted)});
        // The row was changed behind the back of the loaded parameters, so they are read again
        // before the next document is made.
        RefreshParamQuery(PRM_EFAT);
        TSampleDocument d(afSIrs);
        d.First("DMI000000000001");
        d.fat.Prm.EIRSALIYE = true;
        d.fat.Ust.EBelgeKont = 1;
        d.fat.Ust.Cari.EIrsaliyeCari = registered;
        d.fat.HesapOncesiKontroller();
        // Only this one text is looked for. Whether the waybill passes as a whole may depend on
        // other checks and is not asked.
        CHECK(d.errors.HataMesajiGetir().contains("mükellefi değil") == refused);
    }
}

// The limit is 3000; the customer owes 1000 already.
static void Risk()
{
    // The column fatriskdavran says what happens beyond the limit. The cases below write their own
    // value into it: 0 refuses, 2 asks for approval and 4 lets everything pass.
    Run("insert into tblcarisk (carikod,risklimiti,fatriskdavran,sipriskdavran) values ('120001',3000,0,2)");
    Run("update tblcasabit set cm_borct=1000 where cari_kod='120001'");
    const struct {
        const char* name;
        TAltFat kind;
        // How the document follows the risk: 'E' does, 'H' does not, and 'C' leaves it to the
        // customer's card.
        QChar mode;
        double total;
        int behaviour;
        // Approval is no pass: the check still answers no and leaves a text, but it also sets
        // FRiskOnay.
        bool passes, approval;
        // Null leaves the withholding fields alone. Otherwise the total of 1900 is already without
        // the 200: 1000 + 1900 stays below 3000, while adding them back would give 3100 and a
        // refusal.
        QChar withheldOut = {};  // 200 of VAT are withheld: nobody will owe them
    } cases[] = {{"within", afSFat, 'E', 2000, 0, true, false}, {"beyond", afSFat, 'E', 2000.01, 0, false, false},
        {"not followed", afSFat, 'H', 9000, 0, true, false}, {"by the card's flag", afSFat, 'C', 9000, 0, true, false},
        {"no control", afSFat, 'E', 9000, 4, true, false}, {"approval", afSFat, 'E', 9000, 2, false, true},
        {"purchase", afAFat, 'E', 9000, 0, true, false}, {"withheld VAT", afSFat, 'E', 1900, 0, true, false, 'H'},
        {"without withheld VAT", afSFat, 'E', 1900, 0, true, false, 'E'}};
    for (const auto& c : cases) {
        NeededSession().Connection().run("update tblcarisk set fatriskdavran=$1", {std::to_string(c.behaviour)});
        TSampleDocument d(c.kind);
        d.Head("R00000000000001");
        d.fat.Prm.MUSTERI_RISK_UYARISI = c.mode;
        d.fat.Ust.GenelToplam = c.total;
        if (!c.withheldOut.isNull()) {
            d.fat.Prm.FAT_ALTM2_VARMI = 'E';
            d.fat.Prm.FAT_ALTM2_TANIM = "TEVKİFAT";
            d.fat.Prm.TEV_RISKEDAHILETME = c.withheldOut;
            d.fat.Ust.Fat_AltM[2] = -200;
        }
        const bool passed = d.fat.Risk.MusteriRiskKontrol(true, false, d.fat.Ust.Cari.Kod, ftBos, false);
        if (passed != c.passes || d.fat.Risk.FRiskOnay != c.approval || passed != d.errors.HataMesajiGetir().isEmpty())
            std::printf("risk %s: %d, approval %d\n", c.name, passed, d.fat.Risk.FRiskOnay), failures++;
    }
    TSampleDocument changed;  // from a customer whose sales are approved to one without control
    changed.Head("R00000000000001", "120002");
    changed.fat.Prm.MUSTERI_RISK_UYARISI = 'C';
    // Left over from the customer before. The check has to clear it and not only refrain from
    // setting it.
    changed.fat.Risk.FRiskOnay = true;
    CHECK(changed.fat.Risk.MusteriRiskKontrol(true, false, "120002", ftBos, false) && !changed.fat.Risk.FRiskOnay);
    TSampleDocument unknown;
    unknown.Head("R00000000000001", "120002");
    // This customer has no risk record. Where the risk is followed that is a refusal, and not a
    // limit without end.
    unknown.fat.Prm.MUSTERI_RISK_UYARISI = 'E';
    CHECK(!unknown.fat.Risk.MusteriRiskKontrol(true, false, "120002", ftBos, false)
        && unknown.errors.HataMesajiGetir().startsWith("120002 kodlu carinin risk kaydı yok."));

    // Half of an open order of 600 counts, unless it is the one that is asked about: 1000 + 300 - 3000.
    Run("update tblcarisk set siprisko=50");
    Run("insert into tblsipamas (sube_kodu,ftirsip,fatirs_no,cari_kodu,tipi,geneltoplam) values "
        "(0,'6','S1','120001',2,600)");
    Expect("open orders",
        "select trim_scale(cariskbul('E','TOP','120001','2026-01-01',null,null))||' '||"
        "trim_scale(cariskbul('E','TOP','120001','2026-01-01','S','S1'))",
        "-1700 -2000");
    // Of both only what is open: 6 of 10 ordered pieces, 1 of 10 that a waybill had.
    const char* const risk = "select trim_scale(cariskbul('E','TOP','120001','2026-01-02',null,null))";
    // With lines present the order counts by its open pieces: 4 of 10 are delivered, so 360 of the
    // 600 are open. Half of that is 180, and 1000 + 180 - 3000 gives -1820.
    Run("insert into tblsipatra (sube_kodu,sthar_ftirsip,fisno,sthar_aciklama,stra_sipkont,stok_kodu,sthar_gcmik,"
        "sthar_nf,firma_dovtut,sthar_htur) values (0,'6','S1','120001',1,'STK-001',10,50,4,'H')");
    Expect("delivered in part", risk, "-1820");
    // A closed line adds nothing, although its six pieces were never delivered.
    Run("update tblsipatra set sthar_htur='K'");
    Expect("closed", risk, "-2000");
    Run("update tblcarisk set irsrisko=100");
    Run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,tarih,geneltoplam) values "
        "(0,'3','W1','120001','2026-01-01',1200)");
    // Nine of ten pieces have gone into an invoice and one is left, so 120 of the 1200 count, in
    // full this time: 1000 + 120 - 3000 is -1880. The closed order adds nothing.
    Run("insert into tblsthar (sube_kodu,sthar_ftirsip,fisno,sthar_aciklama,stok_kodu,sthar_gcmik,f_yedek3,sthar_nf) "
        "values (0,'3','W1','120001','STK-001',1,0,100),(0,'A','W1','120001','STK-001',0,9,100)");
    Expect("invoiced in part", risk, "-1880");
    // The made-up orders and waybills have to go, or they would count as debt for the invoices
    // that are really saved from here on.
    for (const char* table : {"tblsipamas", "tblsipatra", "tblfatuirs", "tblsthar"})
        NeededSession().Connection().run(std::string("delete from ") + table);

    // A saved invoice counts once: only what it grows by is new.
    Run("update tblcarisk set fatriskdavran=0, risklimiti=4000");
    {
        TSampleDocument d;
        d.fat.Prm.MUSTERI_RISK_UYARISI = 'E';
        d.First("R00000000000001");
        CHECK(d.Save() || d.Tell());
    }
    // The unchanged invoice is saved with this setting in place, and the two corrections further
    // down without it.
    WriteSetting("FATURA", "DINAMIKRISK", "FAT");
    TSampleDocument unchanged;
    unchanged.fat.Prm.MUSTERI_RISK_UYARISI = 'E';
    CHECK(unchanged.Load("R00000000000001") && (unchanged.Save() || unchanged.Tell()));
    RemoveSetting("FATURA", "DINAMIKRISK");
    TSampleDocument again;
    again.fat.Prm.MUSTERI_RISK_UYARISI = 'E';
    CHECK(again.Load("R00000000000001"));
    again.fat.FGnlKalemler.GetKalem(2)->STra_GCMIK = 9;
    CHECK(again.Save() || again.Tell());
    // The same object is changed again after a successful save, so its growth is measured from
    // what was stored a moment ago.
    again.fat.FGnlKalemler.GetKalem(2)->STra_GCMIK = 20;
    CHECK(!again.Save()
        && again.errors.HataMesajiGetir().startsWith("120001 Demo Müşteri A.Ş.: Müşteri risk limiti aşıldı."));
}

static void FreightAndFees()
{
    // Two rows for one customer: one for this product with the days of transport, and one for all
    // products with the day of the week on which he takes goods.
    Run("insert into tblcaristok (cari_kod,stok_kodu,bastar,nakliye_suresi,teslimat_periyod_tipi) values "
        "('120001','STK-001','2020-01-01',3,'G')");
    Run("insert into tblcaristok (cari_kod,stok_kodu,bastar,nakliye_suresi,teslimat_periyod_tipi,teslimat_gunu) values "
        "('120001',null,'2020-01-01',5,'H',2)");
    TSampleDocument d(afSSip);
    d.Head("S1");
    QString type, info;
    int day = 0;
    // The answer is put together from both rows. The 3 days come from the product's row, the
    // weekly type and day 2, a Monday, from the general one.
    CHECK(d.fat.Transport.NakliyeSuresi(type, day, info, "120001", "STK-001") == 3 && type == "H" && day == 2);
    // he takes goods on Mondays; three days before the 7th
    CHECK(d.fat.Transport.BelgeYuklemeTarihi("120001", "STK-001", DateOf(2030, 1, 10)) == DateOf(2030, 1, 4)
        && !d.fat.Transport.BelgeYuklemeTarihi("120001", "STK-001", {}).isValid());
    // The transport rows above belong to 120001, and 120002 brings in its factor. Three days times
    // 0.9 are 2.7; cut down to 2 they would give the 5th and not the 4th.
    Run("update tblcasabit set nakliye_katsayisi=0.9 where cari_kod='120002'");
    d.fat.Prm.SATIRBAZITESLIMCARI = 'E';  // 2.7 days take three
    CHECK(d.fat.Transport.BelgeYuklemeTarihi("120002", "STK-001", DateOf(2030, 1, 10)) == DateOf(2030, 1, 4));
    d.fat.Prm.SATIRBAZITESLIMCARI = 'H';
    // The delivery customer takes goods on Wednesdays, a day away.
    Run("insert into tblcasabit (cari_kod,sube_kodu,isletme_kodu,nakliye_suresi,teslimat_periyod_tipi,teslimat_gunu) "
        "values ('TES-1',-1,-3,1,'H',4)");
    WriteSetting("CARI", "TESLIMCARIGOSTERME", "1");
    d.fat.Ust.TesCari.Kod = "TES-1";
    // Naming a delivery customer is not enough: the Monday still rules until the parameter below
    // hands the choice of the day to him. Then it is Wednesday the 9th, less one day.
    CHECK(d.fat.Transport.BelgeYuklemeTarihi("120001", "STK-001", DateOf(2030, 1, 10)) == DateOf(2030, 1, 4));
    d.fat.Prm.TeslimCariBaziYuklemeGunu = true;
    CHECK(d.fat.Transport.BelgeYuklemeTarihi("120001", "STK-001", DateOf(2030, 1, 10)) == DateOf(2030, 1, 8));
    d.fat.Prm.TeslimCariBaziYuklemeGunu = false;
    RemoveSetting("CARI", "TESLIMCARIGOSTERME");
    // Without a day it is the Saturday before, the 5th.
    Run("update tblcaristok set teslimat_gunu=0 where cari_kod='120001' and stok_kodu is null");
    // Three days of transport before Saturday the 5th lead to the 2nd.
    CHECK(d.fat.Transport.BelgeYuklemeTarihi("120001", "STK-001", DateOf(2030, 1, 10)) == DateOf(2030, 1, 2));

    TSampleDocument market;
    market.fat.Ust.BrutTutar = 1000;
    market.fat.FatHalEkBilgiler.HKSKOMISYONORAN = 8;
    market.fat.FatHalEkBilgiler.HKSKOMISYONKDVORAN = 20;
    market.fat.FatHalEkBilgiler.HKSNAKLIYE = 5;
    market.fat.FatHalEkBilgiler.HKSHAMMALIYETUTAR = 7;
    market.fat.Ledger.HalEkMalOlustur(false);
    // Commission of 80, its VAT of 16 and the porters' 7 make 103, which the invoice takes off as
    // a negative amount. The freight of 5 percent is worked out as 50, but is not part of that
    // sum.
    CHECK(market.fat.Ust.Fat_AltM[3] == -103 && market.fat.FatHalEkBilgiler.HKSNAKLIYETUTAR == 50);
    // Each amount is rounded before it is added: 9.876 becomes 9.88 and its VAT of 1.976 becomes
    // 1.98, so with the 7 it is 18.86.
    market.fat.Ust.BrutTutar = 123.45;  // 9.88 and 1.98, as they are printed
    market.fat.Ledger.HalEkMalOlustur(false);
    CHECK(market.fat.Ust.Fat_AltM[3] == -18.86 && market.fat.FatHalEkBilgiler.HKSKOMISYONTUTAR == 9.88);
    market.fat.Ust.BrutTutar = 1000;
    market.fat.Ledger.HalEkMalOlustur(false);
    // Called with true it clears the total of the charges but keeps the freight and the deduction.
    // That the deduction is -103 again also shows that each call replaces the former amount and
    // does not add to it.
    market.fat.Ledger.HalEkMalOlustur(true);
    CHECK(market.fat.FatHalEkBilgiler.MasrafToplamTutar == 0 && market.fat.FatHalEkBilgiler.HKSNAKLIYETUTAR == 50
        && market.fat.Ust.Fat_AltM[3] == -103);
}

// Two sales of 2,584 are checked at the same time, and 3,000 may be owed: the second one is refused. The same with
// waybills and orders, which count for the risk as well.
static void TwoAtOnce()
{
    // Invoices, waybills and orders all refuse beyond the limit, and open waybills and orders
    // count in full.
    Run("delete from tblcarisk; insert into tblcarisk (carikod,risklimiti,fatriskdavran,irsriskdavran,sipriskdavran,"
        "irsrisko,siprisko) values ('120001',3000,0,0,0,100,100)");
    Run("update tblsfatuprm set musteri_risk_uyarisi='E'");
    RefreshFatParams();
    for (const TAltFat kind : {afSFat, afSIrs, afSSip}) {
        // Puts the balance back to zero, as each kind of document needs the whole 3000 for its
        // first one.
        Run("update tblcasabit set cm_borct=0, cm_alact=0");
        const ProgramScope program(KindProgram(kind));
        TSampleDocument first(kind), second(kind);
        TFaturaDocNumber number(&first.errors);
        for (auto* d : {&first, &second}) {
            d->First(d == &first ? "L00000000000001" : "L00000000000002");
            // These two dates are set by hand before the checks run.
            d->fat.Ust.Siparis_Test = d->fat.Ust.FiiliTarih = d->fat.Ust.Tarih;
            d->fat.ToplamOlustur();
            // Both pass, because neither is stored yet and each one fits into the limit on its
            // own.
            CHECK(d->fat.HesapOncesiKontroller() || d->Tell());
        }
        CHECK(first.fat.HesaplaraIsle(&number) || first.Tell());
        // The limit is asked again while the document is being posted. By now the first one is
        // stored, and 2,584 twice is 5,168.
        CHECK(!second.fat.HesaplaraIsle(&number) && second.errors.HataMesajiGetir().contains("risk limiti"));
        TSampleDocument smaller(kind);  // he is beyond his limit now, and still may owe less
        // The limit drops below what he owes already. A correction that lowers the debt has to
        // pass all the same, or nobody could put such a document right.
        Run("update tblcarisk set risklimiti=1000");
        CHECK(smaller.Load("L00000000000001"));
        smaller.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 9;
        CHECK(smaller.Save() || smaller.Tell());
        Run("update tblcarisk set risklimiti=3000");
        // Deleted with the old limit back in place, so that the next kind does not start with this
        // debt.
        CHECK(smaller.fat.Iptal(nullptr, true, false, true, fiDefault) || smaller.Tell());
    }
}

// An order of 2,584 becomes a waybill, and that an invoice. He owes it once all the while, and 3,000 may be owed.
static void OwedOnce()
{
    Run("delete from tblcarisk; insert into tblcarisk (carikod,risklimiti,fatriskdavran,irsriskdavran,sipriskdavran,"
        "irsrisko,siprisko) values ('120001',3000,0,0,0,100,100)");
    Run("update tblcasabit set cm_borct=0, cm_alact=0");
    const QDateTime today = QDate::currentDate().startOfDay();
    {
        const ProgramScope program(KindProgram(afSSip));
        TSampleDocument order(afSSip);
        order.First("O00000000000001");
        order.fat.Ust.Siparis_Test = order.fat.Ust.FiiliTarih = order.fat.Ust.Tarih;
        CHECK(order.Save() || order.Tell());
        TSampleDocument made(afSIrs);  // by a run over many orders
        made.First("W00000000000001");
        // The line names the order it comes from. Order and waybill together would be 5,168, so
        // the check passes only if the order is not counted beside the waybill.
        made.fat.FGnlKalemler.IlkKalem()->STra_SIPNUM = "O00000000000001";
        made.fat.Save.Converts = Origin::Orders;
        made.fat.ToplamOlustur();
        CHECK(made.fat.Risk.MusteriRiskKontrol(true, false, "120001", ftBos, false) || made.Tell());
        // The origin is taken back, so now the flag alone has to tell that the goods were owed
        // before.
        made.fat.Save.Converts = Origin::ByHand;
        made.fat.Flagler += fgYukToIrs;  // or of what was loaded
        CHECK(made.fat.Risk.MusteriRiskKontrol(true, false, "120001", ftBos, false) || made.Tell());
        TSampleDocument again(afSSip);
        TFaturaDocNumber next(&again.errors);
        TXQuery q;
        // The document above was only asked about and never saved. This is the conversion that
        // really stores the waybill.
        CHECK((again.Load("O00000000000001")
                  && again.fat.Sip_IrsFat(afSIrs, "W00000000000001", &next, today, {}, q, true))
            || again.Tell());
    }
    const ProgramScope program(KindProgram(afSIrs));
    // Lowering the waybill to one piece gives nine back to the order. Raising it to ten again
    // takes them from there, so the debt moves between the two and does not grow by nine pieces.
    for (const double delivered : {10, 1, 10}) {  // put right, the order has the others meanwhile
        TSampleDocument waybill(afSIrs);
        CHECK(waybill.Load("W00000000000001"));
        waybill.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = delivered;
        CHECK(waybill.Save() || waybill.Tell());
    }
    // Loads the waybill anew and tries to bill it. An empty refusal means that the invoice has to
    // be made; otherwise the message must begin with the given text.
    const auto bill = [&](const char* refusal) {
        TSampleDocument waybill(afSIrs);
        TFaturaDocNumber next(&waybill.errors);
        TGnlFatNo number = "O00000000000002";
        CHECK(waybill.Load("W00000000000001"));
        const bool made = waybill.fat.Irs_Fat(number, afSFat, &next, today, today, false, 0);
        const QString told = waybill.errors.HataMesajiGetir();
        if (made == bool(*refusal) || (!made && !told.startsWith(refusal)))
            std::printf("limit for an invoice: %d %s\n", made, qPrintable(told)), failures++;
    };
    Run("update tblcarisk set risklimiti=2500");
    // 2,584 is more than 2,500 even when it is counted once. The refused attempt must leave the
    // waybill as it was, since the next call bills the same one.
    bill("120001 Demo Müşteri A.Ş.: Müşteri risk limiti aşıldı.");
    Run("update tblcarisk set risklimiti=3000");
    // Here 3,000 is enough for the amount once, but not for waybill and invoice side by side.
    bill("");
}

// Ten lamps at 100 and a freight of 120 are 1,344 with VAT, however often they are looked at before they are saved.
// From then on each lamp costs 112, and what a correction adds comes on top.
static void SpecialFreight()
{
    TSampleDocument d(afSIrs);
    d.fat.Prm.OZEL_NAKLIYE = 'E';
    d.fat.Prm.MUSTERI_RISK_UYARISI = 'H';
    d.fat.Prm.NAKLIYE_KDV_ORANI = 20;
    d.Head("000000000000F01");
    d.Line("STK-001", 10, 100);
    // What is entered as freight for one save, and what must be stored after it. An amount of 0
    // keeps the freight that is already in the price.
    const struct {
        double added;
        const char *line, *total, *carrier;
    } saves[] = {
        {120, "112", "1344", "144"}, {0, "112", "1344", "144"}, {50, "117", "1404", "204"}, {0, "117", "1404", "204"}};
    for (const auto& [added, line, total, carrier] : saves) {
        d.fat.Ust.Fat_AltM[1] = added;
        // Calculating and checking twice before the save must not put the freight into the price
        // twice.
        for (int again = 0; again < 2; again++) {
            d.fat.ToplamOlustur();
            CHECK(d.fat.HesapOncesiKontroller() && d.fat.Ust.GenelToplam == QString(total).toDouble());
        }
        CHECK(d.Save() || d.Tell());
        Expect("price with freight", "select trim_scale(sthar_bf)::text from tblsthar where fisno='000000000000F01'",
            line);
        Expect("waybill with freight",
            "select trim_scale(geneltoplam)::text from tblfatuirs where fatirs_no='000000000000F01'", total);
        Expect("carrier", "select trim_scale(sum(alacak))::text from cahar where belge_no='000000000000F01'", carrier);
    }
}

// Of an invoice of 1,200 a customer with 1,000 left within his limit pays that much 20 days later. The check knows it.
static void LongerWithinLimit()
{
    // The limit is 1000 and the invoice comes to 1,200, so it is 200 beyond. The condition grants
    // 20 more days for the part that is within the limit.
    Run("delete from tblcarisk; insert into tblcarisk (carikod,risklimiti,fatriskdavran) values ('120002',1000,0);"
        "insert into tblkosgenel (kosul_kod,risksizicinvade) values ('RSK',20)");
    TSampleDocument d(afSFat);
    d.fat.Prm.MUSTERI_RISK_UYARISI = 'E';
    d.Head("A00000000000071", "120002");
    d.Line("STK-001", 10, 100);
    d.fat.Ust.Tipi = ftAcik;
    d.fat.Ust.KosulKodu = "RSK";
    d.fat.ToplamOlustur();
    // Passes although the total is higher than the limit, because the part beyond it is split off
    // with a due date of its own.
    CHECK(d.fat.HesapOncesiKontroller() || d.Tell());
    QStringList dues;
    for (const auto& due : d.fat.DueDates.VadeTop)
        dues += QString("%1 %2").arg(due.value.VadeGunu - d.fat.Ust.OdemeGunu).arg(due.value.Tutar);
    CHECK(dues.join(',') == "20 1000,0 200");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    Database().run(
        "delete from korvan.prgozelprm where anahtar = 'MALIYETSIFIRGECILSIN'");  // a new company begins with it
    // The session was logged in before the row was deleted, so its parameters are filled again
    // before the first document is checked.
    session->ParamDoldur();
    Findings();
    RegisteredReceivers();
    Risk();
    TwoAtOnce();
    OwedOnce();
    FreightAndFees();
    SpecialFreight();
    LongerWithinLimit();
    return failures;
}
