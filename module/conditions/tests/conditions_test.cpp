// What sales conditions give a line and a document: discounts, ranges, free goods, prices and terms, worked out by
// hand.
#include "module/conditions/line_terms.h"
#include "module/conditions/stored_filter.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/params.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

static QDateTime Day(int month, int day) { return QDateTime(QDate(2026, month, day), QTime(0, 0)); }
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

// A document of customer 120001 on 5 February, and a line of 10 pieces at 100.
struct Document : TGnlFat {
    Document() : TGnlFat(nullptr, GetFatParam(afSFat), afSFat, false, nullptr)
    {
        Ust.Cari.Kod = "120001";
        Ust.Tarih = Day(2, 5);
    }
    TGnlKalem Line(const char* stock = "STK-001", double quantity = 10)
    {
        TGnlKalem line;
        KalemBulVeGetir(stock, 1, true, line, nullptr);
        line.STra_GCMIK = quantity;
        return line;
    }
};

static TKosulDetay Evaluate(TKosul& engine, const TGnlKalem& line, int days = 0)
{
    TKosulDetay detail;
    engine.DetayVer({.Kalem = &line,
                        .OdemeGun = days,
                        .Tarih = Day(2, 5),
                        .VarsayilanFiyatTarihi = Day(2, 5),
                        .VarsayilanListeFiyat = 1},
        detail);
    return detail;
}

static QString Shown(const TIskontolar& discounts)
{
    QStringList all;
    for (double discount : discounts.items)
        all += QString::number(discount, 'g', 12);
    while (!all.isEmpty() && all.last() == "0")
        all.removeLast();
    return all.join(' ');
}

static void Terms()
{
    Run("update tblstsabit set kod_1='A', birim_agirlik=2 where stok_kodu in ('STK-001','STK-002')");
    Run("insert into tblkosulmas (kosul_kod,kosraporkodu) values "
        "('STOK',0),('GRUP',2),('TUTAR',0),('AGIRLIK',0),('LIRA',0),('MAL',0),('NET',0),('FIYAT',0),('VADE',0),('SINIR'"
        ",0),"
        "('FILTRE',8),('TOPLA',0),('KADEME',0),('YAZ',0),('EK',0),('EK2',0)");
    Run("update tblkosulmas set kostabfiatnetles='E' where kosul_kod='NET'");
    Run("update tblkosulmas set kostabgirdegfiat='E' where kosul_kod='FIYAT'");
    Run("update tblkosulmas set fiyattandusulsun='E' where kosul_kod='VADE'");
    Run("update tblkosulmas set urunkisitla='E', pesiskhangisatisk=2 where kosul_kod='SINIR'");
    Run("update tblkosulmas set ekkosultopla='E' where kosul_kod in ('TOPLA','KADEME')");
    Run("update tblkosulmas set ekkosulusteyaz='E' where kosul_kod='YAZ'");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,bitistarihi,stokkodu,raporkodu,degeri,iskoran2,kapatilmis) "
        "values"
        " ('STOK','2026-01-01',null,'STK-001',null,10,5,'H'),('STOK','2026-02-01',null,'STK-001',null,12,4,'H'),('STOK'"
        ",'2026-02-04',null,'STK-001',null,60,0,'E'),"
        " ('STOK','2026-03-01',null,'STK-001',null,50,0,'H'),('STOK','2026-02-01','2026-02-04','STK-001',null,70,0,'H')"
        ","
        " ('GRUP','2026-01-01',null,null,'A',7,0,'H'),('GRUP','2025-01-01',null,'STK-002',null,9,0,'H'),"
        " ('NET','2026-01-01',null,'STK-001',null,10,20,'H'),('SINIR','2026-01-01',null,'STK-001',null,10,20,'H'),"
        " ('TOPLA','2026-01-01',null,'STK-001',null,10,0,'H'),('KADEME','2026-01-01',null,'STK-001',null,10,0,'H'),('"
        "YAZ','2026-01-01',null,'STK-001',null,10,0,'H'),"
        " ('EK','2026-01-01',null,'STK-001',null,10,5,'H')");
    Run("insert into tblkosdetay "
        "(kosul_kod,baslangictarihi,stokkodu,degeri,rangeisk,miktut,hangiisk,deger1,isk1,deger2,isk2,deger3,isk3) "
        "values"
        " ('TUTAR','2026-01-01','STK-001',10,'E','T',2,500,3,1000,6,0,99),('AGIRLIK','2026-01-01','STK-001',10,'E','M',"
        "1,20,15,40,18,60,21)");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,orantutar,degeri) values "
        "('LIRA','2026-01-01','STK-001','T',2.5),('FIYAT','2026-01-01','STK-001','T',85)");
    Run("insert into tblkosdetay "
        "(kosul_kod,baslangictarihi,stokkodu,malfstokkodu,malfmiktar1,malfazlasi1,malfmiktar2,malfazlasi2) values "
        "('MAL','2026-01-01','STK-001','STK-002',10,1,50,8)");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,vadegunu,pesiskoran,gecikmekatsayi) values "
        "('VADE','2026-01-01','STK-001',30,0.1,0.05)");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,raporkodu,stokiliski,degeri) values "
        "('FILTRE','2026-01-01','X','KOD_1 = ''A'' and  not (STOK_KODU like ''%2'' or KDV_ORANI < 5)',11)");
    // What is added to the conditions above for customer 120001.
    Run("insert into tblkosulek (kosul_kod,kodturu,kod,baslangictar,hangibilgiler,ilavesekli,isktoplamsekli) values "
        "('EK',5,'TOPLA','2026-01-01',3,4,2),('EK',5,'KADEME','2026-01-01',2,4,1),"
        "('EK',5,'YAZ','2026-01-01',2,1,1),('EK2',1,'120002','2026-01-01',2,4,1)");

    struct Case {
        const char *code, *stock;
        double quantity;
        int days;
        const char* discounts;
        double price;
    } cases[] = {{"STOK", "STK-001", 10, 0, "12 4", 100},  // the newest row that is valid and open
        {"STOK", "STK-002", 10, 0, "", 250}, {"YOK", "STK-001", 10, 0, "", 100}, {"GRUP", "STK-001", 10, 0, "7", 100},
        {"GRUP", "STK-002", 10, 0, "9", 250},  // a row of its own comes first, however old
        {"GRUP", "STK-003", 10, 0, "", 80},
        {"TUTAR", "STK-001", 10, 0, "0 6", 100},  // 1000 reaches the second range exactly
        {"TUTAR", "STK-001", 5, 0, "0 3", 100}, {"TUTAR", "STK-001", 4.99, 0, "10", 100},
        {"AGIRLIK", "STK-001", 20, 0, "18", 100},   // 20 pieces weigh 40
        {"AGIRLIK", "STK-001", -20, 0, "18", 100},  // so many come back
        {"AGIRLIK", "STK-001", 9, 0, "10", 100}, {"LIRA", "STK-001", 10, 0, "2.5", 100},
        {"NET", "STK-001", 10, 0, "", 72},                                           // 100 less 10 % less 20 %
        {"FIYAT", "STK-001", 10, 0, "", 85}, {"VADE", "STK-001", 10, 20, "", 99},    // 10 days early at 0.1 % a day
        {"VADE", "STK-001", 10, 30, "", 100}, {"VADE", "STK-001", 10, 50, "", 101},  // 20 days late at 0.05 %
        {"SINIR", "STK-001", 10, 0, "10", 100},  // the second slot is kept for the cash discount
        {"FILTRE", "STK-001", 10, 0, "11", 100}, {"FILTRE", "STK-002", 10, 0, "", 250},
        {"TOPLA", "STK-001", 10, 0, "20 5", 100}, {"KADEME", "STK-001", 10, 0, "19 5", 100},  // 10 on what 10 left
        {"YAZ", "STK-001", 10, 0, "10 5", 100}};
    for (const Case& c : cases) {
        Document document;
        TKosul engine(document);
        engine.Hazirla(c.code, document);
        const TGnlKalem line = [&] {
            TGnlKalem l = document.Line(c.stock, c.quantity);
            return l;
        }();
        const TKosulDetay detail = Evaluate(engine, line, c.days);
        TIskontolar discounts;
        engine.IskontolariVer(line, discounts);
        if (Shown(discounts) != c.discounts || std::abs(detail.KalemBrutFiyat - c.price) > 1e-9) {
            std::printf("%s for %g of %s: discounts %s, price %.12g\n", c.code, c.quantity, c.stock,
                qPrintable(Shown(discounts)), detail.KalemBrutFiyat);
            failures++;
        }
    }

    Document document;
    TKosul engine(document);
    engine.Hazirla("MAL", document);
    const TKosulDetay free = Evaluate(engine, document.Line());
    CHECK(free.MalFazlasi.StokKod == "STK-002" && free.KalemMFBrutFiyat == 250);
    for (const auto& [quantity, gift] : {std::pair{9., 0.}, {10., 1.}, {25., 2.}, {50., 8.}, {120., 16.}})
        CHECK(KosulMalFazlasi(free.MalFazlasi, quantity, 3) == gift);

    engine.Hazirla("SINIR", document);
    CHECK_RAISES(EKorvanWarning, Evaluate(engine, document.Line("STK-005")));
    // The line's own condition goes before that of the document, unless the caller wants the document's.
    engine.Hazirla("STOK", document);
    TGnlKalem line = document.Line();
    line.Stra_KosulK = "GRUP";
    CHECK(Evaluate(engine, line).IskOranlari[1] == 7);
    TKosulDetay detail;
    engine.DetayVer({.Kalem = &line, .Tarih = Day(2, 5), .AnaKosulKullan = true}, detail);
    CHECK(detail.IskOranlari[1] == 12 && engine.GenelKontrol(false, "STOK", Day(2, 5))
        && !engine.GenelKontrol(false, "STOK", Day(1, 5)));

    // Texts from tables run only when the restriction builder could have written them.
    Run("update tblkosdetay set stokiliski='1=1); delete from tblkosdetay; --' where kosul_kod='FILTRE'");
    engine.Hazirla("FILTRE", document);
    CHECK_RAISES(EKorvanWarning, Evaluate(engine, document.Line()));
    for (const char* bad : {"STOK_KODU = STOK_KODU", "STOK_KODU in (select 1)", "pg_sleep(5) = 1", "STOK_KODU = 'a' --",
             "KOD_1 = 'a' or", "(KOD_1 = 'a'", "KOD_1 = 'a'; select 1", "GIZLI = 1"})
        CHECK(!IsStoredFilter(bad, "STSABITKOSILISKI"));
    for (const char* good : {"KOD_1 = 'it''s' and  not (MAS.KDV_ORANI between 1 and 8.5 or KOD_2 is null)",
             "STOK_KODU in ('A','B') or KOD_1 is not null", "KDV_ORANI <> -1"})
        CHECK(IsStoredFilter(good, "STSABITKOSILISKI"));
}

static void Documents()
{
    Run("insert into tblkosulmas (kosul_kod,ekkosultopla,vadeiskveyafaiz) values ('ANA','E','H'),('EK','H','H')");
    Run("insert into tblkosgenel "
        "(kosul_kod,baslangictar,kapatilmis,iskorani,iskorani2,vadegunu,listefiati,rangeisk,miktut,hangiisk,deger1,"
        "isk1,deger2,isk2) values"
        " ('ANA','2025-01-01','H',50,0,0,1,'H','T',0,0,0,0,0),('ANA','2026-01-01','H',5,1,45,2,'E','T',3,1000,2,3500,4)"
        ",('EK','2026-01-01','H',2,0,15,1,'H','T',0,0,0,0,0)");
    Run("insert into tblkosulek (kosul_kod,kodturu,kod,baslangictar,hangibilgiler,ilavesekli,isktoplamsekli) values "
        "('EK',1,'120001','2026-01-01',1,4,1)");
    Document document;
    for (const char* stock : {"STK-001", "STK-002"}) {
        TGnlKalem line = document.Line(stock);  // 1000 and 2500
        document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    }
    TKosul engine(document);
    CHECK(engine.Hazirla("ANA", document) && engine.FKosulGenel.VadeGunu == 60 && engine.FKosulGenel.ListeFiyat == 2);
    TIskontolar discounts;
    engine.GenelIskontolariVer(document, discounts);
    CHECK(Shown(discounts) == "7 1 4");  // 5 and 2, 1, and the range that 3500 reaches exactly
    Run("update tblkosgenel set kapatilmis='E' where kosul_kod='ANA' and iskorani=5");
    // no older row takes its place
    CHECK(engine.Hazirla("ANA", document) && engine.FKosulGenel.IskOran[1] == 2
        && engine.GenelKontrol(true, "ANA", Day(2, 5)));
}

// 500 lira in 60 days and 2500 in 30 are due in 35 on average: who pays after 5 has 1.5 % off, after 50 nothing.
static void PaidEarly()
{
    Run("insert into tblkosulmas (kosul_kod,vadeiskveyafaiz) values ('ERKEN','E')");
    Run("insert into tblkosgenel (kosul_kod,baslangictar,pesiskoran) values ('ERKEN','2026-01-01',1.5)");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,vadegunu) values "
        "('ERKEN','2026-01-01','STK-001',60),('ERKEN','2026-01-01','STK-002',30)");
    Document document;
    document.Ust.KosulKodu = "ERKEN";
    document.Ust.KosulTarihi = document.Ust.FiyatTarihi = document.Ust.Tarih;
    TGnlKalem half = document.Line(), whole = document.Line("STK-002");  // 10 at 100, 10 at 250
    half.STra_SatIsk = 50;
    for (TGnlKalem* line : {&half, &whole})
        document.FGnlKalemler.KalemEkleDuzelt(*line, nullptr, true);
    TKosul engine(document);
    engine.Hazirla("ERKEN", document);
    document.Ust.OdemeGunu = 5;
    CHECK(Shown(engine.DiscountsOf(document)) == "1.5");
    document.Ust.OdemeGunu = 50;
    CHECK(Shown(engine.DiscountsOf(document)).isEmpty());
}

// What the condition gives goes through the totals into the tables and comes back.
static void InvoiceUnderConditions()
{
    Run("update tblsfatuprm set mal_fazlasi_iskonto='E'");
    RefreshFatParams();
    Run("insert into tblkosulmas (kosul_kod,vadeiskveyafaiz) values ('ANA','H')");
    Run("insert into tblkosgenel (kosul_kod,baslangictar,iskorani,vadegunu,listefiati) values "
        "('ANA','2026-01-01',5,45,1)");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,degeri,iskoran2,malfmiktar1,malfazlasi1) values "
        "('ANA','2026-01-01','STK-001',12,4,10,1)");
    THataForm errors;
    TXQuery stocks;
    TGnlFat document(&errors, GetFatParam(afSFat), afSFat, false, &stocks);
    CHECK(CariBilgiGetir("120001", document.Ust.Cari, stocks));
    document.Ust.FatIrs_No = document.Ust.Gib_Fatirs_No = "K00000000000001";
    document.Ust.KosulKodu = "ANA";
    document.Ust.Kod2 = 'X';  // a trial: nothing goes to the ledger
    TKosul engine(document);
    engine.Hazirla("ANA", document);
    TGnlKalem line;
    CHECK(document.KalemBulVeGetir("STK-001", 1, true, line, nullptr));
    line.STra_GCMIK = 10;
    line.DEPO_KODU = 1;
    TKosulDetay detail;
    engine.DetayVer({.Kalem = &line, .Tarih = document.Ust.Tarih, .VarsayilanFiyatTarihi = document.Ust.Tarih}, detail);
    TIskontolar discounts;
    engine.IskontolariVer(line, discounts);
    line.STra_BF = line.Yed_Bf = detail.KalemBrutFiyat;
    line.STra_SatIsk = discounts[1];
    line.STra_SatIsk2 = discounts[2];
    line.STra_MALFISK = KosulMalFazlasi(detail.MalFazlasi, line.STra_GCMIK, document.NDSVal[ndstMiktar]);
    document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    engine.GenelIskontolariVer(document, discounts);
    document.Ust.Gen_Isk[1].Oran = discounts[1];
    document.Ust.OdemeGunu = engine.FKosulGenel.VadeGunu;

    // 11 pieces at 100 less one free: 1000; less 12 %: 880; less 4 %: 844.80; less 5 %: 802.56; VAT 20 %: 160.51.
    document.ToplamOlustur();
    TFaturaDocNumber number(&errors);
    const bool saved = document.HesapOncesiKontroller() && document.HesaplaraIsle(&number);
    if (!saved)
        std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), failures++;
    TXQuery q;
    CHECK(q.RecSQL("select bruttutar,kdv,geneltoplam from fatuirs") && q.Fields(0).AsFloat() == 1100
        && q.Fields(1).AsFloat() == 160.51 && q.Fields(2).AsFloat() == 963.07);
    CHECK(q.RecSQL("select sthar_gcmik,sthar_malfisk,kosulkodu,sthar_odegun from sthar where "
                   "vade_tarihi=sthar_tarih+interval '45 days'")
        && q.Fields(0).AsFloat() == 11 && q.Fields(1).AsFloat() == 1 && q.Fields(2).AsString() == "ANA"
        && q.Fields(3).AsInteger() == 45);
    TGnlFat again(&errors, GetFatParam(afSFat), afSFat, false, &stocks);
    if (!again.BulVeGetir(afSFat, "K00000000000001", "", true, false, false) || !again.KalemleriGetir(false)) {
        CHECK(!"the invoice opens again");
        return;
    }
    const TGnlKalem& read = *again.FGnlKalemler.GetKalem(0);
    CHECK(read.STra_GCMIK == 10 && read.STra_MALFISK == 1 && read.STra_SatIsk == 12 && read.STra_SatIsk2 == 4
        && read.Isk_Flag == itOran && read.STra_BF == 100);
    again.ToplamOlustur();
    CHECK(again.Ust.GenelToplam == 963.07);
}

static void ScriptDecides()
{
    Run("insert into tblkosulmas (kosul_kod,ekkosultopla) values ('ANA','E'),('EK','H')");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,degeri,iskoran2) values "
        "('ANA','2026-01-01','STK-001',10,0),('EK','2026-01-01','STK-001',10,5)");
    Run("insert into tblkosulek (kosul_kod,kodturu,baslangictar,hangibilgiler,ilavesekli,isktoplamsekli) values "
        "('EK',7,'2026-01-01',2,4,1)");
    Run("update tblcariparam set c_yedek3='E'");
    Run(R"(insert into tblkosscript values ('Set first = KosulDetaylar.Detay(0)<BR>
        If KosulDetaylar.DetaySayisi <> 1 Or first.IskOranlari(2) <> 5 Or SonucDetay.BelgeTipi <> "1" Then Err.Raise 1
        On Error Resume Next
        first.Kod = "X" : refused = Err.Number <> 0 : Err.Clear
        x = SonucDetay.IskOranlari(7) : refused = refused And Err.Number <> 0 : Err.Clear
        Set x = KosulDetaylar.Detay(1) : refused = refused And Err.Number <> 0
        KorDB.RecSQL "select nothing from nowhere"
        On Error GoTo 0
        If Not refused Then Err.Raise 2
        KorDB.RecSQL "select kdv_orani from stsabit where stok_kodu = " & KorvanCore.KorLibDB.Trnk(SonucDetay.KalemStokKodu)
        SonucDetay.Kod = "0123456789"
        SonucDetay.IskOranlari(6) = KorDB.Fields(0).AsFloat + SonucDetay.KalemMiktar + 3
        SonucDetay.MalFazlasi.Miktarlar(2) = 12'))");
    ForgetParamQueries();
    Document document;
    TKosul engine(document);
    engine.Hazirla("ANA", document);
    const TKosulDetay detail = Evaluate(engine, document.Line());
    CHECK(detail.Kod == "01234567" && detail.IskOranlari[1] == 10 && detail.IskOranlari[6] == 33
        && detail.MalFazlasi.Miktarlar[2] == 12);
}

// A lamp is 100, and 90 from the eleventh on; nobody has said what it is from the 21st on. By the case it is 85 since
// February.
static void PricesOfQuantityAndUnit()
{
    Run("insert into tblkosulmas (kosul_kod,kosraporkodu) values ('ADET',0)");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,listefiati,miktar1,miktar2,miktar3) values"
        " ('ADET','2026-01-01','STK-001',1,10,20,30)");
    Run("delete from tblstokfiat where stokkodu='STK-001'");
    Run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyat2,fiyatdoviztipi,olcubr) values"
        " ('STK-001','S','2026-02-01',-1,85,85,0,2), ('STK-001','S','2026-01-01',-1,100,90,0,1),"
        " ('STK-001','S','2026-02-02',7,1,1,0,1)");
    auto company = std::make_shared<TG_VClass>(NeededSession().Company());
    company->DetayliFiatListesi = 'E';
    TBasisClass session(NeededSession().State(), company, NeededSession().Settings(), NeededSession().Login());
    const SessionScope scope(&session);
    Document document;
    document.Ust.KosulKodu = "ADET";
    document.Ust.KosulTarihi = document.Ust.FiyatTarihi = document.Ust.Tarih;
    TKosul engine(document);
    engine.Hazirla("ADET", document);
    for (const auto& [quantity, unit, price] :
        {std::tuple{10, 1, 100.0}, {15, 1, 90}, {25, 1, 100}, {15, 0, 90}, {15, 2, 85}, {5, 2, 85}}) {
        TGnlKalem line = document.Line("STK-001", quantity);
        line.STra_BF = 80;  // agreed before
        line.Olcubr = uint8_t(unit);
        ApplyConditionToLine(engine, TermsOf(engine, document.Ust, line), document, {.Price = true}, line);
        if (line.STra_BF != price)
            std::printf("%d in unit %d: %g\n", quantity, unit, line.STra_BF), failures++;
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    for (const auto test :
        {Terms, Documents, PaidEarly, InvoiceUnderConditions, ScriptDecides, PricesOfQuantityAndUnit}) {
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
