// Cancelling restores what was there before, whatever the document was and wherever the company posts. What stands
// against it, and what stays.
#include "module/banking/rules/cards/card_records.h"
#include "module/bulk/engine/transfer/archive.h"
#include "module/bulk/engine/transfer/revived_document.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

// One kind of document with all that surrounds it; Restores plays it through. The braces in
// Cases() fill the members by position, so a new member belongs at the end, and an empty pair of
// braces leaves one out.
struct TCase {
    const char* what;
    TAltFat kind;
    std::function<void(TSampleDocument&)> typed = {};  // after two lines
    // Goes into the Prm of each document object that Restores makes for the case, its sources
    // included, because every object has settings of its own.
    std::function<void(PARAM&)> settings = {};
    // rows that are there before, and what other programs do with the saved document
    std::vector<const char*> given = {}, later = {};
    // Gets the total only after it has been worked out, since the payments have to add up to it.
    std::function<TKartListe(double total)> paid = {};
    std::vector<TAltFat> sources = {};  // documents W1, W2 ... that it is made of
    // Makes the document K00000000000001 from the first source, which is loaded by then. A case
    // that has this isn't typed in, so its sources can't be empty.
    std::function<bool(TGnlFat& source, TFaturaDocNumber& next)> made = {};
};

static void Run(const char* sql) { NeededSession().Connection().run(sql); }

// K1 stands for the number of the document, L1 for the key of its first line.
static void RunFor(TAltFat kind, const std::vector<const char*>& statements)
{
    // The replacement is plain text and works inside longer keys too: '1K1120001' becomes
    // '1K00000000000001120001', which is kind, number and customer in one. A statement must
    // therefore not contain K1 or L1 in any other sense. The key of the line is read only now
    // because the database gives it when the document is saved.
    const QString line = Value(
        QString("select min(inckeyno)::text from %1 where fisno='K00000000000001'").arg(KalemTablosu(kind)));
    for (const char* sql : statements)
        Run(qPrintable(QString(sql).replace("K1", "K00000000000001").replace("L1", line)));
}

// Goods that move within the company have no customer, so the one that was typed in is taken out
// again. The target is a branch for the head and a warehouse for each line: 0 and 2 stay in the
// branch, 1 and 1 leave it.
static void Transfer(TSampleDocument& d, int16_t to, int16_t warehouse)
{
    d.fat.Ust.Cari = {};
    d.fat.Ust.GirisCikisKod = {0, to};
    for (const auto& line : d.fat.FGnlKalemler.KlmList())
        line->Gir_Depo_Kodu = warehouse;
}
static void Slip(TSampleDocument& d)
{
    d.fat.Ust.CikisYeri = 'M';
    for (const auto& line : d.fat.FGnlKalemler.KlmList())
        line->MuhasebeKodu = "770-01-010";
}
// Three instalments, due after 10, 20 and 30 days. The slots are counted from 1.
static void Instalments(TSampleDocument& d)
{
    d.fat.DueDates.CarideBolunsun = true;
    for (int i = 1; i <= 3; i++)
        d.fat.Ust.Bolor[i] = 1, d.fat.Ust.Gunler[i] = 10 * i;
}
// Sets every line that is there at the time. Restores calls such a function again after a
// correction, so the line that was added gets its currency and price as well.
static void Dollars(TSampleDocument& d)
{
    for (const auto& line : d.fat.FGnlKalemler.KlmList())
        line->STra_DOVTIP = 1, line->STra_DOVFIAT = 10;
}
// One note on the document and one on each line, with letters beyond ASCII. The cases that use it
// also set c_yedek3.
static void Notes(TSampleDocument& d)
{
    d.fat.Ek.Acik[1] = "Kapıda teslim";
    for (const auto& line : d.fat.FGnlKalemler.KlmList())
        line->KalemSatirAc.Aciklamalar[1] = "kırılır";
}
// The type is captured by value because the function that is returned lives on in the static list
// of cases. Only the two types named here get a cash desk; for the others it is emptied.
static auto OfType(TFatTip type)
{
    return [=](TSampleDocument& d) {
        d.fat.Ust.Tipi = type, d.fat.Ust.KasaKodu = type == ftKapali || type == ftMuhtelIf ? "00" : "";
    };
}

static const QDateTime kToday = QDate::currentDate().startOfDay();
// The kind of the waybill decides what it becomes: a sales waybill a sales invoice, any other a
// purchase invoice. One function thus serves both directions.
static bool FromWaybill(TGnlFat& waybill, TFaturaDocNumber& next)
{
    TGnlFatNo number = "K00000000000001";
    return waybill.Irs_Fat(number, waybill.FAltFat == afSIrs ? afSFat : afAFat, &next, kToday, kToday, false, 0);
}
// Two of the three pieces that stand in the first line, and the whole second line of the other waybill.
static bool FromParts(TGnlFat& waybill, TFaturaDocNumber& next)
{
    // The second source was typed in as W2 and is stored with zeros in front, up to 15 characters;
    // Load needs the full form.
    TSampleDocument other(afSIrs);
    waybill.FGnlKalemler.GetKalem(0)->STra_GCMIK = 2;
    CHECK(other.Load("0000000000000W2"));
    // The lines change places instead of being copied, so each still belongs to exactly one
    // document. The first waybill's own second line ends up in the other object and isn't
    // invoiced.
    std::swap(waybill.FGnlKalemler.KlmList().at(1), other.fat.FGnlKalemler.KlmList().at(1));
    TGnlFatNo number = "K00000000000001", slip;
    TXQuery q;
    TSampleDocument invoice;  // the user confirms its totals
    return waybill.IrsParcali_Fat(afSFat, number, &next, kToday, slip, q) && invoice.Load("K00000000000001")
        && invoice.Save();
}
// Waybills go into one for the export. It has lines of its own.
static bool FromMerged(TGnlFat&, TFaturaDocNumber&)
{
    // Neither parameter is needed: the new waybill is typed in by hand, and its sources are named
    // by their numbers below.
    TSampleDocument all(afSIrs);
    all.Head("K00000000000001");
    all.fat.Ust.Tipi = ftIhracat;
    all.fat.Ust.Exporttype = ftFob;
    all.Line("STK-001", 6, 10);
    if (!all.Save())
        return all.Tell();
    // Parking comes after the save, when the waybill that stands for the two exists. Its 6 pieces
    // are the 3 of STK-001 from each source. The check that follows wants just these 6: the 3 and
    // 4 pieces that each source had taken from the warehouse no longer count.
    WaybillParking(all.fat, WaybillParking::Merged).ParkWaybills({"0000000000000W1", "0000000000000W2"});
    Expect("merged", "select trim_scale(sum(top_cikis_mik))::text from stokph where depo_kodu=1", "6");
    return true;
}
static bool FromOrder(TGnlFat& order, TFaturaDocNumber& next)
{
    TXQuery q;
    // Two of the three ordered pieces, so the order is delivered only in part and cancelling has
    // to give back a part. As with the parts of waybills, the invoice is then loaded and saved
    // once more.
    order.FGnlKalemler.GetKalem(0)->STra_GCMIK = 2;
    TSampleDocument invoice;
    return order.Sip_IrsFat(afSFat, "K00000000000001", &next, kToday, {}, q, true) && invoice.Load("K00000000000001")
        && invoice.Save();
}

// A part in cash, the rest by card.
static TKartListe Paid(double total, double cash, const char* contract)
{
    // The keys are looked up at the time of the call because the database hands them out. With a
    // total of 100 and 20 in cash, the list has 80 by card in three instalments and 20 in cash.
    const auto key = [](const char* sql) { return Value(sql).toInt(); };
    TKartListe list{
        .Satirlar = {{.SozKodu = contract,
            .TaksitSay = 3,
            .Tutar = total - cash,
            .KartNo = "4543601234567890",
            .KrtSozMasIncKeyNo = key("select inckeyno from tblkrtsozmas where sozkod='POS'"),
            .KrtSozTraIncKeyNo = key("select t.inckeyno from tblkrtsoztra t join tblkrtsozmas m on "
                                     "m.inckeyno=t.krtsozmasinckeyno where sozkod='POS' and taksitbit=3"),
            .TahTipi = ttKrediKarti}}};
    // Without cash there is no second payment, rather than one of zero.
    if (cash)
        list.Satirlar.push_back({.Tutar = cash, .TahTipi = ttNakit});
    return list;
}

// Built at the first call and kept, since it is walked once for each way of posting. The functions
// in it touch the database only when Restores calls them, with a session in force.
static const std::vector<TCase>& Cases()
{
    static const auto account = [](PARAM& p) { p.IRS_CARI = 'E'; };
    static const auto notes = [](PARAM& p) { p.c_yedek3 = 'E'; };
    static const std::vector<TCase> cases{
        {"sale", afSFat},
        {"purchase", afAFat},
        {"return", afSFat, OfType(ftIade)},
        {"purchase returned", afAFat,
            [](TSampleDocument& d) {
                d.fat.Ust.Tipi = ftIade;
                for (const auto& line : d.fat.FGnlKalemler.KlmList())
                    line->STra_IAF = 9;
            }},
        {"export", afSFat, [](TSampleDocument& d) { d.fat.Ust.Tipi = ftIhracat, d.fat.Ust.Exporttype = ftFob; }},
        {"cash sale", afSFat, OfType(ftKapali)},
        {"cash purchase", afAFat, OfType(ftKapali)},
        {"cash sale on the account", afSFat, OfType(ftKapali), [](PARAM& p) { p.KAPALIFATURACARI = 'E'; },
            {"update tblcasabit set hesaptutmasekli='K'"}},
        {"sale by card", afSFat, OfType(ftKapali), [](PARAM& p) { p.HIZLITAHSILAT = 'E'; }, {}, {},
            [](double total) { return Paid(total, 20, "POS"); }},
        {"purchase by card", afAFat, OfType(ftKapali), [](PARAM& p) { p.HIZLIODEME = 'E'; }, {}, {},
            [](double total) { return Paid(total, 0, "FKART"); }},
        {"walk-in customer", afSFat, OfType(ftMuhtelIf)},
        {"instalments", afSFat, Instalments},
        {"dollars", afSFat, Dollars, [](PARAM& p) { p.DOVIZ_TAKIP = 'E'; }},
        {"withholding", afSFat, {},
            [](PARAM& p) {
                p.FAT_ALTM2_VARMI = 'E', p.FAT_ALTM2_TANIM = "TEVKİFAT", p.TevkifatOraniPay = 5,
                p.TevkifatOraniPayda = 10;
            }},
        {"VAT apart", afSFat, [](TSampleDocument& d) { d.fat.Ust.Kod1 = 'K'; },
            [](PARAM& p) { p.KDV_AYRILSIN = 'E', p.KDV_OZEL_KODU = 'K', p.KdvCkodMaske = "120002"; }},
        {"notes and files", afSFat, Notes, notes, {},
            {"insert into tblevrak (tablotipi,kod,dosyaadi) values (11,'1K1120001','a.pdf')",
                "insert into tblevrak (tablotipi,kod,dosyaadi) values (29,'1K1120001_L1','b.pdf')"}},
        {"what hangs on the lines", afSFat, {}, {},
            {"insert into tblseritra (sube_kodu,inckeyno,kayit_tipi,seri_no,miktar,init_miktar,aktarilan_miktar) "
             "values (0,901,'A','S1',5,5,0)"},
            {"insert into tblseritra (sube_kodu,kayit_tipi,seri_no,stra_inc,miktar,parent_id) values "
             "(0,'A','S1',L1,2,901)",
                "update tblseritra set miktar=3, aktarilan_miktar=2 where inckeyno=901",
                "insert into tblidisdetay (tablotipi,refinckeyno) values (1,L1)",
                "insert into tblyattesvikdetay (tablotipi,refinckeyno) values (1,L1)",
                "insert into tblfatkalemiliski (kalemyeri,satirinckeyno,tip) values ('3',L1,'K')",
                "insert into tblfatkalemiliski (kalemyeri,satirinckeyno,tip,anahtar) values ('3',-1,'F','K11120001')",
                "insert into tblkalemdetaydiibno (refinckeyno,tablotipi) select inckeyno,1 from tblkalemdetay where "
                "refinckeyno=L1"}},
        {"what hangs on the document", afSFat,
            [](TSampleDocument& d) {
                // The empty row in tblkurfaturasi is there before and gets the document's number
                // later, so cancelling has to empty it again, not delete it. The entries with the
                // key FARK come later and have to go, the one in the ledger too, while the opening
                // entry of 7 stays.
                d.fat.Ust.ExternalRefId = "fgKurFarkiFat";
                d.fat.Flagler += fgKurFarkiFat;
            },
            {},
            {"insert into tblkurfaturasi values (null)",
                "insert into tblcahar (sube_kodu,cari_kod,hareket_turu,belge_no,borc,ent_ref_key) values "  // an
                                                                                                            // opening
                "(0,'120001','A','K1',7,'11A00000000000001')"},
            {"update tblkurfaturasi set kurfarkifatirsno='K1'",
                "insert into tblcahar (sube_kodu,cari_kod,hareket_turu,belge_no,borc,ent_ref_key) values "
                "(0,'120001','A','K1',5,'FARK')",
                "insert into tblmuhagec "
                "(sube_kodu,entegrefkey,kayittipi,tutar,heskod,tarih,mgecdk,islemsirano,guid,kayitsekli) values "
                "(0,'FARK',1,5,'120-01-001',current_date,'DD',1,'F','D')",
                "insert into tblfaturasurdurulebilirlik (fatirs_no,ftirsip,cari_kod) values ('K1','1','120001')",
                "insert into tblgekapbelgeler (inckeyno,tip,belgeno,cari_kodu) values (901,2,'K1','120001')",
                "insert into tblgekapkalemler (inckeyno,belgeid) values (901,901)",
                "insert into tblgekapambalaj (kalemid) values (901)",
                "insert into tblhashtagmas (tagid,tag) values (901,'acil')",
                "insert into tblhashtagtra (tagid,modulid,programid,tagtype,taggeddata) values "
                "(901,1,1,'D','K1#$$#120001')"}},
        {"waybill", afSIrs, Notes, notes,
            {"insert into tbltartimblg (ilk,son,cari_kodu) values (1,2,'120001'), (2,1,'120001')"},
            {"update tbltartimblg set irsaliye_kesildi='E', irsaliye_no='K1' where son>ilk",
                "insert into tblnakliyebelgelink (sube_kodu,nakliyeno,belgetipi,belgeno,cari_kod) values "
                "(0,'N1','3','K1','120001')"}},
        {"e-waybill", afSIrs,
            [](TSampleDocument& d) {
                // The series K00 that is entered beforehand is how the number K00000000000001
                // begins.
                d.fat.Ust.EBelgeKont = 1;
                d.fat.EIrsEkBilgiler.LICENSEPLATEID = "34 ABC 1";
            },
            [](PARAM& p) { p.EIRSALIYE = true; }, {"insert into tbleirsseri (seri) values ('K00')"}},
        {"direct debit", afSFat, [](TSampleDocument& d) { d.fat.Ust.EHODBS = d.fat.Ust.Cari.EHODBSCarisi = true; }, {},
            {}, {"insert into tblehodbs (sube_kodu,fatura_no,cari_kodu,dbs_durum) values (0,'K1','120001',0)"}},
        {"produce", afSFat,
            [](TSampleDocument& d) {
                d.fat.Ust.HalFaturasi = THalFatTip::ftHalKomisyon;
                for (const auto& line : d.fat.FGnlKalemler.KlmList())
                    line->KalemDetay.KunyeNo = "1";
            },
            [](PARAM& p) { p.HALFATURASI = true; }},
        {"waybill on the account", afSIrs, Instalments, account},
        {"purchase waybill", afAIrs},
        {"goods that go straight on", afAIrs,
            [](TSampleDocument& d) {
                // The document itself comes from the supplier 320001. The customer who gets the
                // goods is named apart, and their data has to be loaded into TesCari as well,
                // because setting the code alone doesn't fill it.
                d.fat.Flagler += fgTransIrs;
                d.fat.Ust.Cari_Kod2 = "120002";
                CHECK(CariBilgiGetir("120002", d.fat.Ust.TesCari, d.stocks));
            },
            [](PARAM& p) { p.TRANSIT_IRS = 'E'; }},
        {"customer order", afSSip, Notes, notes},
        {"order on the account", afSSip,
            [](TSampleDocument& d) {
                // The order is typed in for 120001 but names 120002 with its account. The rows
                // given beforehand put both customers under the same M1.
                d.fat.Ust.Yedek = 'S', d.fat.Ust.Siparis = {"120002", "120-01-001"};
            },
            {}, {"insert into tblcarialtkod values ('M1','120001',3), ('M1','120002',4)"}},
        {"supplier order for a customer's", afASip,
            [](TSampleDocument& d) {
                // Each line points to the customer's order S1. Only its row for STK-001 is changed
                // later and must get its old ekalan back; the row for STK-004, which this document
                // doesn't contain, already has an O and must keep it.
                for (const auto& line : d.fat.FGnlKalemler.KlmList())
                    line->STra_SIPNUM = "S1";
            },
            {},
            {"insert into tblsipatra (sube_kodu,sthar_ftirsip,fisno,stok_kodu,ekalan) values "
             "(0,'6','S1','STK-001','E320001'), (0,'6','S1','STK-004','E320001        O')"},
            {"update tblsipatra set ekalan='E320001         O   ' where fisno='S1' and stok_kodu='STK-001'"}},
        {"invoice of a waybill", afSFat, {}, {}, {}, {}, {}, {afSIrs}, FromWaybill},
        {"invoice of a waybill on the account", afSFat, {}, [](PARAM& p) { p.IRS_CARI = 'E'; }, {}, {}, {}, {afSIrs},
            FromWaybill},
        {"purchase of a waybill", afAFat, {}, {}, {}, {}, {}, {afAIrs}, FromWaybill},
        {"invoice of parts of waybills", afSFat, {}, {}, {}, {}, {}, {afSIrs, afSIrs}, FromParts},
        {"invoice of an order", afSFat, {}, {}, {}, {}, {}, {afSSip}, FromOrder},
        {"export waybill of several", afSIrs, {}, {}, {}, {}, {}, {afSIrs, afSIrs}, FromMerged},
        {"waybill of a loading order", afSIrs,
            [](TSampleDocument& d) {
                // The note on the document and the one on its first line together name the row Y1,
                // 7 of tblsevktra. Cancelling has to clear the flag of that row alone: Y1, 8 and
                // Y2, 7 share one half of the key each and stay flagged.
                d.fat.Ek.Acik[9] = "Y1";
                d.fat.FGnlKalemler.GetKalem(0)->KalemSatirAc.Aciklamalar[10] = "7";
            },
            [](PARAM& p) { p.c_yedek3 = p.SATISTAEK = 'E'; },
            {"insert into tblsevktra (tip,belgeno,sira,irsflag) values (3,'Y1',7,0), (3,'Y1',8,1), (3,'Y2',7,1)"},
            {"update tblsevktra set irsflag=1 where belgeno='Y1' and sira=7"}},
        {"transfer", afLokalDepo, [](TSampleDocument& d) { Transfer(d, 0, 2); }, {}, {},
            {"insert into tblisemrirezervestok (belgeno,sira,belgetipi) values ('K1',1,'U')"}},
        {"transfer to a branch", afDepo, [](TSampleDocument& d) { Transfer(d, 1, 1); }},
        {"issue slip", afAmbarC, Slip, {},
            {"insert into tblbkmsbisstoktra (harekettipi,hareket_id,miktar) values (1,0,5), (2,0,5)"},
            {"update tblbkmsbisstoktra set belgeno='K1', durumu=1, hareket_id=L1 where harekettipi=2"}},
        {"receipt slip", afAmbarG, Slip},
        {"sales request", afSatTalep},
        {"purchase request", afAlTalep},
        {"offer", afAlTeklif},
        {"proforma", afSProforma},
    };
    return cases;
}

// A way of posting. The three numbers go into the company's settings as they are; made says that
// the test itself turns rows into vouchers after each step, as if that had happened between the
// user's actions.
static const struct TLedger {
    const char* name;
    int integration, atOnce, reversed;
    bool made;
} kLedgers[] = {{"rows", 0, 0, 0, false}, {"vouchers at once", 1, 1, 0, false}, {"vouchers later", 1, 0, 1, false},
    {"vouchers made meanwhile, reversed", 1, 0, 1, true}, {"vouchers at once, reversed", 1, 1, 1, false}};

// As the program does that makes vouchers of the rows.
static void MakeVouchers()
{
    // The amount of a voucher line is never negative, so the sign moves into the side: 100 with an
    // mgecdk that ends in B goes to side 2, and -100 with the same ending to side 1.
    Run("insert into tblmuhfis (yil_kodu, ay_kodu, fisno, sira, sube_kodu, hes_kod, tarih, ba, tutar, doviztip, "
        "doviztut, entegrefkey, islemsirano, guid, kayitsekli, mgecdk)"
        " select extract(year from tarih), extract(month from tarih), '000000000000001', sira, sube_kodu, heskod, "
        "tarih, case when (tutar>0)=(mgecdk like '%B') then '2' else '1' end, abs(tutar), doviztipi, abs(dovtut),"
        " entegrefkey, islemsirano, guid, kayitsekli, mgecdk from tblmuhagec where kayittipi in (1,2)");
    // Rows that have been taken over are marked, so a further call makes vouchers only of what was
    // added since. This has to follow the insert, which picks the rows by the old mark.
    Run("update tblmuhagec set kayittipi=4 where kayittipi in (1,2)");
}

// Takes a picture of all tables, saves the case's document, lets other programs add to it,
// corrects it if asked, cancels it and compares with the picture. Every step works on a document
// object of its own, loaded from the database, so only what was really stored can help the
// cancellation.
static void Restores(const TLedger& ledger, const TCase& c, bool corrected)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // The settings are written first and then read anew, both those of the session and those kept
    // from earlier queries. Documents made before that would still follow the previous way of
    // posting.
    database.run("update tblparam set depo_trans_ent='E', sat_hes_kod3='153-01-001', muhenteg=$1, muhcevrimici=$2, "
                 "muhterskayit=$3",
        {std::to_string(ledger.integration), std::to_string(ledger.atOnce), std::to_string(ledger.reversed)});
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
    const ProgramScope program(KindProgram(c.kind));
    const std::string step = std::string(c.what) + (corrected ? ", corrected, " : ", ") + ledger.name;
    // Has to be applied before loading or saving. It returns the document so that the call can
    // stand in front of Load or Head.
    const auto document = [&](TSampleDocument& d) -> TSampleDocument& {
        if (c.settings)
            c.settings(d.fat.Prm);
        return d;
    };
    // Purchases, their waybills and supplier orders go to 320001, all others to 120001. The kind
    // is a parameter because sources are typed in here too, and they differ in kind from the
    // document of the case.
    const auto typed = [&](TAltFat kind, const char* number) {
        auto d = std::make_unique<TSampleDocument>(kind);
        document(*d).Head(number, kind == afAFat || kind == afAIrs || kind == afASip ? "320001" : "120001");
        d->Line("STK-001", 3, 10);
        d->Line("STK-003", 4, 10, 5);
        return d;
    };
    // The payments depend on the total, so it is worked out before Save gets them. A sale takes
    // the list as what is collected, the first argument; a purchase takes it as what is paid, the
    // second.
    const auto save = [&](TSampleDocument& document) {
        if (!c.paid)
            return document.Save();
        document.fat.ToplamOlustur();
        TKartListe paid = c.paid(document.fat.Ust.GenelToplam);
        return c.kind == afSFat ? document.Save(&paid) : document.Save(nullptr, &paid);
    };
    // Names the step and the way of posting in the message and hands the result back, so that the
    // caller can leave where nothing is left to work on.
    const auto done = [&](const char* what, bool ok, TSampleDocument& document) {
        if (!ok)
            std::printf("%s, not %s: ", step.c_str(), what), failures += !document.Tell();
        return ok;
    };
    for (const char* sql : c.given)
        Run(sql);
    // Each source is saved under the program of its own kind, not under that of the case. There
    // are names for two sources; a third would get the number of the second.
    for (size_t i = 0; i < c.sources.size(); i++) {
        const ProgramScope its(KindProgram(c.sources[i]));
        const auto source = typed(c.sources[i], i ? "W2" : "W1");
        done("prepared", source->Save(), *source);
    }
    // This has to come after the given rows and the sources, which must survive the cancellation,
    // and before the document, which must not.
    const TState before = Tables();
    if (c.made) {
        TSampleDocument source(c.sources[0]);
        TFaturaDocNumber next(&source.errors);
        // With 'E' a waybill stays when it is invoiced, so it is still there to be set free when
        // the invoice is cancelled.
        document(source).fat.Prm.IrsSaklansin = 'E';
        if (!done("made", source.Load("0000000000000W1") && c.made(source.fat, next), source))
            return;
    } else {
        const auto d = typed(c.kind, "K00000000000001");
        if (c.typed)
            c.typed(*d);
        if (!done("saved", save(*d), *d))
            return;
        d->fat.Accounts.OzelHesapKapat(nullptr);
    }
    // These rows aren't in the picture, so cancelling has to remove what they insert and take back
    // what they update.
    RunFor(c.kind, c.later);
    if (ledger.made)
        MakeVouchers();
    if (corrected) {
        TSampleDocument again(c.kind);
        if (!done("loaded", document(again).Load("K00000000000001"), again))
            return;
        // One line is changed from 3 pieces to 5, the second goes and a new one comes, so
        // cancelling has to undo the corrected state and not the one that was first saved. The
        // case's own typing is repeated last so that it reaches the new line.
        again.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 5;
        again.fat.FGnlKalemler.KalemSil(1);
        again.Line("STK-002", 1, 10);
        if (c.typed)
            c.typed(again);
        done("corrected", save(again), again);
        if (ledger.made)
            MakeVouchers();
    }
    TSampleDocument last(c.kind);
    // For a document that was made of others, fiFromDorbex is given in place of the default. Its
    // sources are in the picture and must stand as before.
    done("cancelled",
        document(last).Load("K00000000000001")
            && last.fat.Iptal(nullptr, true, false, true, c.made ? fiFromDorbex : fiDefault),
        last);
    // What remains where vouchers are taken back by opposite lines is nothing on every account.
    if (ledger.made)
        MakeVouchers();
    // Where vouchers are reversed, the original and the opposite lines both remain, so the tables
    // that begin with tblmuh can't be the same as before. They are left out here, and the balance
    // below answers for them.
    ExpectSame(
        step.c_str(), before, [&](const std::string& table) { return ledger.reversed && table.starts_with("tblmuh"); });
    // Side 1 adds and the other side subtracts, in both currencies: 12 on side 1 and 12 on side 2
    // make nothing. The answer lists the accounts that are left with something, so an empty text
    // is right.
    Expect(step.c_str(),
        "select coalesce(string_agg(hes_kod,' '),'') from (select hes_kod from tblmuhfis group by hes_kod having "
        "sum(case ba when '1' then tutar else -tutar end)<>0 or sum(case ba when '1' then doviztut else -doviztut "
        "end)<>0) a",
        "");
}

// What later work made of the document keeps it; the user learns why, and nothing has changed.
static void Refused(const db::TestDatabase& database)
{
    // The reason is a piece of the message that the user gets, compared without regard to case; K1
    // in it stands for the document's number. It has to be the right one: the two e-archive cases
    // differ only in earsivid, and without it the message must speak of a draft.
    const struct {
        const char* what;
        TAltFat kind;
        std::vector<const char*> later;
        const char* reason;
        std::function<void(PARAM&)> settings = {};
    } cases[] = {
        {"answered e-invoice", afAFat,
            {"insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu) values (0,'2','K1','320001')"}, "K1"},
        {"drafted e-archive invoice", afSFat,
            {"insert into tblearsiv (sube_kodu,ftirsip,fatirs_no,cari_kodu,durum) values (0,'1','K1','120001',1)"},
            "taslağı", [](PARAM& p) { p.EARSIVUYGULANSIN = 'E'; }},
        {"sent e-archive invoice", afSFat,
            {"insert into tblearsiv (sube_kodu,ftirsip,fatirs_no,cari_kodu,durum,earsivid) "
             "values (0,'1','K1','120001',1,'A')"},
            "e-arşiv", [](PARAM& p) { p.EARSIVUYGULANSIN = 'E'; }},
        {"work order", afSSip, {"insert into tblisemri (isemrino,siparis_no) values ('I1','K1')"}, "iş emri"},
        {"production's slip", afAmbarG,
            {"update tblurmpar set firedepokullan='E'", "insert into tblstokurs (ambarfisno) values ('K1')"}, "üretim"},
        {"cells of the warehouse", afSIrs, {"insert into tbldephar (depoharfisno,stharinc) values ('K1',L1)"}, "depo"},
        {"inspected goods", afAIrs,
            {"insert into tblkkmas (irsaliyeno,sthar_aciklama,v_yedek10) values ('K1','320001','I')"}, "kalite"},
        {"closed movement", afSFat,
            {"update tblcahar set kapatilmis_tutar=1", "update tblcasabit set hesaptutmasekli='K'"}, "kapat",
            [](PARAM& p) { p.OzelhesapKontrol = 'E'; }},
        {"delivered order", afSSip,
            {"insert into tblsthar "
             "(sube_kodu,fisno,sthar_ftirsip,sthar_gckod,sthar_sipnum,stra_sipkont,stok_kodu,sthar_gcmik,depo_kodu,"
             "sthar_aciklama,sthar_htur,c_yedek6) values "
             "(0,'T1','8','C','K1',1,'STK-001',1,1,'000000000000000','B','D')"},
            "teslim"},
        {"order that another branch delivered", afSSip,
            {"update tblsipamas set sube_kodu=-1, kapatilmis='P'", "update tblsipatra set sube_kodu=1, firma_dovtut=1"},
            "teslim"},
        {"revised order", afSSip,
            {"insert into tblsipamas (sube_kodu,ftirsip,fatirs_no,cari_kodu,s_yedek1) values "
             "(0,'6','S2','120001','K1')"},
            "oluşturulmuş"},
        {"request with an offer", afSatTalep,
            {"insert into tbltekliftra (sube_kodu,sthar_ftirsip,fisno,ambar_kabulno,stok_kodu) values "
             "(0,'H','O1','K1','STK-001')"},
            "teklif"},
        {"closed order", afSSip, {"update tblsipamas set tipi=1"}, "Kapatılmış"},
        {"locked customer", afSFat, {"update tblcasabit set c_yedek1='C'"}, "kilitli"},

    };
    for (const auto& c : cases) {
        // Takes back all that the round does when it ends, so each case starts from the same
        // books.
        const db::TestCase undone(database);
        ForgetParamQueries();
        const ProgramScope program(KindProgram(c.kind));
        TSampleDocument d(c.kind), last(c.kind);
        d.Head("K00000000000001", c.kind == afAFat || c.kind == afAIrs ? "320001" : "120001");
        d.Line("STK-001", 3, 10);
        CHECK(d.Save() || d.Tell());
        RunFor(c.kind, c.later);
        // The statements may have changed settings that were already read for the save, such as
        // firedepokullan, so these are forgotten before the cancellation.
        ForgetParamQueries();
        // Here the picture is taken after the later rows, other than in Restores: a refused
        // cancellation must leave the document and also what was made of it.
        const TState before = Tables();
        if (c.settings)
            c.settings(last.fat.Prm);
        // The case's settings are in this object only; the document was saved without them.
        const bool cancelled = last.Load("K00000000000001") && last.fat.Iptal(nullptr, true, false, true, fiFromDorbex);
        const QString reason = last.errors.HataMesajiGetir();
        // Two things count as a failure: that the document was cancelled after all, and that it
        // was refused for another reason than the expected one.
        if (cancelled || !reason.contains(QString(c.reason).replace("K1", "K00000000000001"), Qt::CaseInsensitive))
            std::printf("%s: %s\n", c.what, cancelled ? "cancelled" : qPrintable(reason)), failures++;
        ExpectSame(c.what, before);
    }
}

// Goods that go from the supplier to a customer leave with a sales waybill. Without the mark there is none.
static void StraightOn()
{
    const ProgramScope program(KindProgram(afAIrs));
    // Puts the lines of all sales waybills into one text, followed by the number of their headers.
    // 'KT0000000000001 120002 STK-001 3 1' is one line of 3 pieces and one header; without any
    // waybill a blank and 0 remain.
    const QString sold =
        "select coalesce((select string_agg(concat_ws(' ',fisno,sthar_aciklama,stok_kodu,trim_scale(sthar_gcmik)),',' "
        "order by sira) from sthar where sthar_ftirsip='3'),'')||' '||(select count(*) from fatuirs where ftirsip='3')";
    TSampleDocument d(afAIrs), again(afAIrs);
    d.fat.Prm.TRANSIT_IRS = again.fat.Prm.TRANSIT_IRS = 'E';
    d.Head("K00000000000001", "320001");
    d.fat.Flagler += fgTransIrs;
    d.fat.Ust.Cari_Kod2 = "120002";
    CHECK(CariBilgiGetir("120002", d.fat.Ust.TesCari, d.stocks));
    d.Line("STK-001", 3, 10);
    CHECK(d.Save() || d.Tell());
    // The sales waybill takes its number from the purchase: K00000000000001 gets a T as its second
    // character.
    Expect("sold", sold, "KT0000000000001 120002 STK-001 3 1");
    CHECK(again.Load("K00000000000001"));
    // The next three saves go through the same object. The sale has to follow each time under its
    // old number: first the quantity, then the customer, and at last it disappears with the mark.
    again.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 5;
    CHECK(again.Save() || again.Tell());
    Expect("corrected", sold, "KT0000000000001 120002 STK-001 5 1");
    again.fat.Ust.Cari_Kod2 = "120001";
    CHECK(CariBilgiGetir("120001", again.fat.Ust.TesCari, again.stocks));
    CHECK(again.Save() || again.Tell());
    Expect("to another", sold, "KT0000000000001 120001 STK-001 5 1");
    again.fat.Flagler -= fgTransIrs;
    CHECK(again.Save() || again.Tell());
    Expect("not sold", sold, " 0");
    // Loaded once more to see that the mark is gone from the database too, and not just from the
    // object.
    CHECK(again.Load("K00000000000001") && !again.fat.Flagler.contains(fgTransIrs));
    CHECK(again.fat.Iptal(nullptr, false, false, true, fiDefault) || again.Tell());
}

// The sale is invoiced while the user is asked whether the purchase may go: both stay. A purchase that is saved again
// makes no second sale of it, whether the company keeps invoiced waybills or not.
static void StraightOnAndInvoiced()
{
    const ProgramScope program(KindProgram(afAIrs));
    // Counts all pieces that go out. The purchase of 3 is sold once, so 3 is right; a second sale
    // would make it 6.
    const QString gone = "select trim_scale(sum(sthar_gcmik)) from sthar where sthar_gckod='C'";
    // Each round cancels all that it has saved, so the second can use the same numbers again.
    for (const QChar kept : {'E', 'H'}) {
        TSampleDocument d(afAIrs), again(afAIrs);
        d.Head("K00000000000001", "320001");
        d.fat.Flagler += fgTransIrs;
        d.fat.Ust.Cari_Kod2 = "120002";
        CHECK(CariBilgiGetir("120002", d.fat.Ust.TesCari, d.stocks));
        d.Line("STK-001", 3, 10);
        CHECK(d.Save() || d.Tell());
        // Runs in the middle of the cancellation, at the moment when the user is asked: it
        // invoices the sale under its own program and then answers yes. What Iptal found out
        // before the question no longer holds when it goes on.
        const TPreparedAnswers user({.Question = [&](const QString&, int) {
            const ProgramScope sales(KindProgram(afSIrs));
            TSampleDocument sale(afSIrs);
            sale.fat.Prm.IrsSaklansin = kept;
            TFaturaDocNumber next(&sale.errors);
            TGnlFatNo number = "A00000000000001";
            const QDateTime today = sale.fat.Ust.Tarih;
            CHECK((sale.Load("KT0000000000001") && sale.fat.Irs_Fat(number, afSFat, &next, today, today, false, 0))
                || sale.Tell());
            return int(mrYes);
        }});
        // The third argument is true only here, and this is the call that gets the prepared
        // answer. Despite the yes it has to refuse, and the message names the waybill that was
        // invoiced.
        CHECK(again.Load("K00000000000001") && !again.fat.Iptal(nullptr, false, true, true, fiDefault));
        CHECK(again.errors.HataMesajiGetir().contains("KT0000000000001 numaralı irsaliye faturalandı"));
        Expect("invoiced", gone, "3");
        TSampleDocument saved(afAIrs), invoice;
        CHECK((saved.Load("K00000000000001") && saved.Save()) || saved.Tell());
        Expect("saved again", gone, "3");
        // The invoice goes first, because the purchase is refused as long as its sale is invoiced.
        // After that the purchase takes the sale with it, and the final check finds both by the K
        // at the start of their numbers.
        CHECK((invoice.Load("A00000000000001") && invoice.fat.Iptal(nullptr, false, false, true, fiFromDorbex))
            || invoice.Tell());
        TSampleDocument last(afAIrs);
        CHECK((last.Load("K00000000000001") && last.fat.Iptal(nullptr, false, false, true, fiDefault)) || last.Tell());
        Expect("nothing left", "select count(*) from sthar where fisno like 'K%'", "0");
    }
}

static void ShippedOrder()
{
    const ProgramScope program(KindProgram(afSSip));
    TSampleDocument order(afSSip);
    order.First("S00000000000001");
    // Ties the order to the two approval rows with 77. The row with 78 belongs to something else
    // and must not change.
    order.fat.Ust.OnayNum = 77;
    CHECK(order.Save() || order.Tell());
    Run("insert into tblsevktra (sipno,tip) values ('S00000000000001',1)");
    Run("insert into tblworkflowtra (sube_kodu,onaynumarasi,durumu) values (0,77,'B'),(0,77,'O'),(0,78,'B')");
    // Used twice on the same object: first with the shipping record in place, then without it. A
    // refusal must leave the order fit to be cancelled later.
    const auto cancel = [&] { return order.fat.Iptal(nullptr, false, false, true, fiDefault); };
    CHECK(!cancel() && order.errors.HataMesajiGetir().contains("Siparişin sevk kaydı var"));
    Expect("approvals of a refused cancellation", "select string_agg(durumu,'' order by inckeyno) from tblworkflowtra",
        "BOB");
    Run("delete from tblsevktra");
    // Of the three rows B, O, B only the first changes, to S: the second has the right approval
    // number but isn't at B, and the third has another number.
    CHECK(cancel() || order.Tell());
    Expect("approvals", "select string_agg(durumu,'' order by inckeyno) from tblworkflowtra", "SOB");
}

// The invoice goes with its waybills, but not with one that the tax office knows, or that somebody has locked.
static void SentWaybill()
{
    const QDateTime today = QDate::currentDate().startOfDay();
    for (const bool sent : {false, true}) {
        {
            // The inner block ends the waybill's program before the invoice is loaded, which is to
            // run under the one that main has set.
            const ProgramScope program(KindProgram(afSIrs));
            TSampleDocument waybill(afSIrs);
            waybill.First("W00000000000001");
            // The waybill has to outlive its invoicing, or there would be nothing for the
            // cancellation to delete or to spare.
            waybill.fat.Prm.IrsSaklansin = 'E';
            CHECK(waybill.Save() || waybill.Tell());
            TFaturaDocNumber next(&waybill.errors);
            TGnlFatNo number = "A00000000000001";
            CHECK(
                (waybill.Load("W00000000000001") && waybill.fat.Irs_Fat(number, afSFat, &next, today, today, false, 0))
                || waybill.Tell());
        }
        if (sent)
            Run("insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu,yedek4) values "
                "(0,'3','W00000000000001','120001',3)");
        TSampleDocument invoice;
        invoice.fat.Prm.EIRSALIYE = true;
        // Locks the waybill, not the invoice, by its number and customer in one key.
        Run("insert into tbllockeddatamas (modul_no, program_no, keydata, kilitlenecek_islem) values"
            " (1, 3, 'W00000000000001#$$#120001', 2)");
        // Tried only in the round in which the waybill wasn't sent: there it would be deleted
        // along with the invoice, so its lock has to stop the whole cancellation.
        CHECK(
            sent || (invoice.Load("A00000000000001") && !invoice.fat.Iptal(nullptr, false, false, true, fiDeleteAll)));
        Run("delete from tbllockeddatamas");
        CHECK((invoice.Load("A00000000000001") && invoice.fat.Iptal(nullptr, false, false, true, fiDeleteAll))
            || invoice.Tell());
        // The invoice is gone in both rounds. A sent waybill stays with its 3 lines and their
        // goods, one header in all; otherwise nothing is left.
        Expect("waybills",
            "select count(*)||' '||(select count(*) from sthar where sthar_ftirsip='3' and sthar_gcmik>0) from fatuirs",
            sent ? "1 3" : "0 0");
    }
}

// Another branch has billed waybills to the same customer, by an invoice of the same number. The archive still says to
// which one this invoice was tied.
static void Namesake(const db::TestDatabase& database)
{
    const db::TestCase undone(database);
    Run("delete from prgozelprm where anahtar='IRSBAGLAVESIL'");  // waybills keep their goods
    RemoveSetting("FATURA", "IRSBAGLAVESIL");
    {
        const ProgramScope program(KindProgram(afSIrs));
        TSampleDocument waybill(afSIrs);
        waybill.First("W00000000000001");
        CHECK(waybill.Save() || waybill.Tell());
    }
    TSampleDocument invoice, last;
    invoice.First();
    // Ties the waybill to the invoice when it is saved. This is the list that has to come back out
    // of the archive.
    invoice.fat.Waybills.YeniIrsListe = {"W00000000000001"};
    CHECK(invoice.Save() || invoice.Tell());
    // A line of branch 1 that names the same invoice number and customer. A search that left out
    // the branch would tie W00000000000009 to this invoice too.
    Run("insert into tblsthar (sube_kodu,sthar_ftirsip,fisno,irsaliye_no,sthar_aciklama,stok_kodu,sthar_gcmik) values "
        "(1,'A','W00000000000009','A00000000000001','120001','STK-001',0)");
    // The archive is switched on for module 1 and program 1, the pair that main has put in force
    // for invoices. It has to happen before the cancellation, which is what fills it.
    Run("insert into silinenkayitlarparam values (1,'E')");
    Run("insert into silinenkayitlar_belgetipi (modul_no,program_no,aktif,gun_limiti) values (1,1,'E',9)");
    CHECK((last.Load("A00000000000001") && last.fat.Iptal(nullptr, false, false, true, fiDefault)) || last.Tell());
    QStringList tied;
    // Each archived record is made into a document again, and the waybills it names are gathered.
    // Exactly one may come out, the one of this branch.
    for (const auto& kind : OpenArchive(1))
        for (const auto& row : kind.SilinenKayitList)
            tied += SilinenFaturaGetir(*row)->Fat().Waybills.YeniIrsListe;
    CHECK(tied == QStringList{"W00000000000001"});
}

// Whoever wants the same customer or stocks waits from the lock of the header to the commit.
static void HoldsOthersShortly()
{
    TSampleDocument d, last;
    d.First();
    CHECK(d.Save() || d.Tell());
    CHECK(last.Load("A00000000000001"));
    // Listens from here on, after the invoice has been loaded, so only the calls of the
    // cancellation are counted.
    const db::ServerCalls heard;
    CHECK(last.fat.Iptal(nullptr, false, false, true, fiFromDorbex) || last.Tell());
    const auto lock = std::ranges::find_if(
        heard.texts, [](const std::string& text) { return text.ends_with("for update"); });
    // Counts from the first locking call to the last call of all, the lock included: with 12 calls
    // and the lock as the eighth it is 5. Without any lock it is 0, which fails the lower bound;
    // the upper one limits how long others wait.
    const auto trips = heard.texts.end() - lock;
    if (trips < 2 || trips > 8)
        std::printf("%ld trips\n", long(trips)), failures++;
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    // Has to come before the cases, because one of them transfers goods to another branch.
    AddBranch();
    for (const TLedger& ledger : kLedgers) {
        const db::TestCase cases(database);
        for (const TCase& c : Cases())
            for (const bool corrected : {true, false}) {
                // Cancelling without a correction is tried only where the ledger stays in rows.
                // The other ways of posting run with a correction, which includes the
                // cancellation.
                if (!corrected && ledger.integration)
                    continue;
                Restores(ledger, c, corrected);
                // Takes back one case, its settings in the database included, and keeps the
                // starting point for the next.
                cases.Undo();
            }
    }
    // This and the next test undo their own work. Those after them share one database, so their
    // order matters: SentWaybill counts all headers and needs the earlier tests to have left none,
    // and it leaves a sent waybill behind that StraightOn would find among the sales.
    Refused(database);
    Namesake(database);
    StraightOn();
    StraightOnAndInvoiced();
    ShippedOrder();
    SentWaybill();
    HoldsOthersShortly();
    return failures;
}
