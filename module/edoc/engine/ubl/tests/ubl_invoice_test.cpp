// Saved invoices of every profile, type and tax before the authority's schemas and rules and the judge of sums.
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/engine/ubl/tests/ubl_sample.h"
#include "module/edoc/rules/model/tests/judges.h"
#include "module/invoice/engine/export/export_data.h"
#include <random>

namespace {
using S = TUblSample;

struct TCase {
    const char* name;
    std::function<void(S&)> make;
    const char* kind;  // profile/type
    double payable;
    QString shows = {};
    std::map<QString, double> departures = {};
    QStringList known = {};  // findings of the authority's rules
};

void Run(const char* sql) { Database().run(sql); }

// Pieces of cases

void FirstExample(S& s)
{
    s.Add("STK-001", 10, 100, 10);
    s.Add("STK-002", 4, 250);
    s.Add("STK-003", 5, 80);
    s.ust.Gen_Isk[1].Oran = 5;
}

void Bill(S& s, const char* customer)
{
    CHECK(CariBilgiGetir(customer, s.ust.Cari, s.stocks));
    if (s.ust.Cari.EFaturaCari)
        return;
    s.ust.FatIrs_No = "DMA" + s.ust.FatIrs_No.mid(3);  // the other series is for registered customers
    s.ust.Gib_Fatirs_No = "DMA" + s.ust.Gib_Fatirs_No.mid(3);
}

void Code(S& s, int exemption)  // a saved document keeps it in its lines
{
    for (const TGnlKalemPtr& line : s.fat.FGnlKalemler.KlmList())
        line->KalemDetay.ExemptionCode = exemption;
}

TGnlKalem& Ten(S& s, const char* stock) { return s.Add(stock, 10, 100); }  // as the lamps
int KeyOf(S& s, int line) { return s.fat.FGnlKalemler.GetKalem(line)->IncKeyNo; }

void Archive(S& s)
{
    s.converter.IsEArsiv = true;
    Bill(s, "120101");
}

void Exempt(S& s, int code)
{
    s.Lamps().STra_KDV = 0;
    Code(s, code);
}

void Return(S& s)
{
    s.ust.Tipi = ftIade;
    TGnlKalemDetay& detail = s.fat.FGnlKalemler.SonKalem()->KalemDetay;
    detail.IadeFaturaNo = "ORF2026000000007";
    detail.IadeFaturaTarihi = DateOf(2026, 3, 5);
}

void Withheld(S& s)  // nine tenths
{
    s.ust.Kod2 = 'T';
    s.Withhold();
}

void ChangesShare(S& s, bool byLine)  // of 200 five tenths were withheld; the code has seven once the invoice is saved
{
    const auto now = [](int part) {
        TXQuery().Execute(Sql("update tbltevkifatkod set pay = %1 where ozelkod = 'D'", part));
    };
    now(5);
    if (byLine)
        s.Set("SATIRBAZITEVKIFAT", "KOD_1", "FATURA");
    else
        s.ust.Kod2 = 'D';
    Ten(s, "TEV-DEGISEN");
    s.Withhold();
    s.whenKeyed = [=] { now(7); };
}

void FreightWithheld(S& s)  // two tenths of 100
{
    s.prm.NAKLIYE_KDV_ORANI = 20;
    s.ust.Fat_AltM[1] = 500;
    s.ust.NakTevKod = 'N';
    s.Withhold();
}

void WithheldReturn(S& s)
{
    Ten(s, "MAKINE").KalemDetay.KdvTutar = 200;
    s.ust.TevkifatIade = 1;
    Return(s);
}

TGnlKalem& WithOtv(S& s) { return Ten(s, "OTV"); }  // 10 a piece

TGnlKalem& Stay(S& s, double price = 100)  // ten nights, 2 % of 100 each
{
    s.prm.KONAKLAMA = 3;
    s.prm.KONVERORAN = 2;
    s.ust.Konaklama = 1;
    TGnlKalem& line = s.Add("STK-003", 10, price);
    line.Stra_OTVFiyat = 100;
    return line;
}

void Charging(S& s, TSarjTip type)
{
    s.ust.SarjFaturasi = type;
    TGnlKalem& line = Ten(s, "SARJ");
    line.KalemDetay.SarjSeri = "ESU-0017";
    s.Design(1067, "05.03.2026"), s.Design(1137, "10:15"), s.Design(1068, "05.03.2026"), s.Design(1138, "10:45:30");
    s.Set("SARJPLAKA", "1"), s.Set("ESURAPORID", "2"), s.Set("ESURAPORTARIHI", "3");
    s.fat.Ek.Acik[1] = "34ABC123";
    s.fat.Ek.Acik[2] = "0A1B2C3D-0000-4000-8000-000000000001";
    s.fat.Ek.Acik[3] = "05.03.2026";
}

void Market(S& s, THalFatTip type)
{
    s.prm.HALFATURASI = true;
    s.ust.HalFaturasi = type;
    TGnlKalemDetay& detail = s.Lamps().KalemDetay;
    detail.KunyeNo = "1234567890123456789";
    detail.MalSahibi = "Hasan Çiftçi";
    detail.MalSahibiTCKNO = "10000000146";
}

void Incentive(S& s, int exemption = 0)
{
    s.ust.YatirimTesvik = true;
    s.fat.Ek.EbelgeDetayJson = R"({"YTBNo":"123456","YTBTarih":"05.02.26"})";
    TGnlKalem& line = s.fat.FGnlKalemler.KalemAdedi() ? *s.fat.FGnlKalemler.IlkKalem() : Ten(s, "MAKINE");
    line.KalemDetay.ExemptionCode = exemption;
    s.whenKeyed = [&] {
        TXQuery().Execute(Sql("delete from tblyattesvikdetay; insert into tblyattesvikdetay (tablotipi, refinckeyno, "
                              "makineid, makinesirano) values (1, %1, 'M-1', '7')",
            KeyOf(s, 0)));
    };
}

void Drugs(S& s)
{
    s.ust.IlacFaturasi = TIlacTip::ftIlac;
    Ten(s, "ILAC"), Ten(s, "CIHAZ"), s.Lamps();
    s.whenKeyed = [&] {
        TXQuery().Execute(
            Sql("delete from tblefatilacdetay; insert into tblefatilacdetay (tablotipi, refinckeyno, urunno, partino, "
                "sirano, sonkultar, urettar) values (1, %1, '08690000000017', 'P1', 'S1', '2027-12-31', null), "
                "(1, %2, '08690000000024', 'P2', null, null, '2026-01-05')",
                KeyOf(s, 0), KeyOf(s, 1)));
    };
}

void TrackedSteel(S& s)
{
    s.ust.IDIS = true;
    s.Lamps();
    s.whenKeyed = [&] {
        TXQuery().Execute(Sql("delete from tblidisdetay; insert into tblidisdetay (tablotipi, refinckeyno, sevkiyatno, "
                              "etiketno) values (1, %1, 'SE-0000017', 'CV0000001'), (1, %1, 'SE-0000017', 'CV0000002')",
            KeyOf(s, 0)));
    };
}

void CashRegister(S& s)
{
    s.Lamps();
    s.fat.Flagler += fgOkcBilgi;
    s.fat.Ek.OKCSeriNo = "JH20001234";
    s.fat.Ek.OKCFisno = "17";
    s.fat.Ek.OKCFisTip = "E-FATURA";
    s.fat.Ek.ZRaporNo = "204";
    s.fat.Ek.OKCTarih = QDateTime(QDate(2026, 3, 5), QTime(14, 30));
}

void Classified(S& s)  // the first group has no value for the line
{
    Bill(s, "120300");
    s.Lamps();
    s.Design(1087, "TR330006100519786457841326"), s.Design(1088, "TRY"), s.Design(1090, "42");
    s.Design(2027, "DE", 0), s.Design(2028, "Almanya", 0), s.Design(2011, "", 0, 1);
    s.Design(2011, "31521000", 0, 2), s.Design(2025, "CPV", 0, 2), s.Design(2026, "2008", 0, 2);
}

void Tobacco(S& s)  // a pack of 120 by the carton's price, less 6 a piece, beside lamps
{
    s.Set("SIGARA_KDV", "E", "FATURA"), s.Set("SIGARA_CARI", "KULL1S", "FATURA"),
        s.Set("SIGARA_STOK", "KULL1S", "FATURA");
    Bill(s, "120500");
    s.ust.KDV_Dahilmi = true;
    TGnlKalem& packs = s.Add("SIGARA", 10, 120, 6);
    packs.Isk_Flag = itTutar;
    packs.KartonBF = 120;
    s.Add("STK-001", 1, 120);
}

void Export(S& s)
{
    s.converter.Ihracat = true;
    Bill(s, "120200");
    s.ust.Tipi = ftIhracat;
    s.ust.Exporttype = ftFob;
    Code(s, 301);
    for (const TGnlKalemPtr& line : s.fat.FGnlKalemler.KlmList())
        line->STra_KDV = 0;
    TIhracatEfatObj data(s.fat);
    TXQuery().Execute(Sql("insert into tblihrnakliyetra (dosyano, fatirs_no, ftirsip, cari_kod, nakliyetipi) values "
                          "(%1, %1, '1', '120200', '3'); insert into tblihrakredatif (dosyano, fatirs_no, ftirsip, "
                          "cari_kod, odeme_sekli) values (%1, %1, '1', '120200', 1)",
        data.DosyaNo));
}

void Registered(S& s, int code)
{
    s.Lamps().KalemDetay.AliciDIIBNO = "26001234001";
    s.ust.Tipi = ftIhracat;
    s.ust.Exporttype = ftIhrKayit;
    Code(s, code);
}

void Dollars(S& s)
{
    s.InDollars(s.Add("STK-001", 3, 12.5, 10));
    s.InDollars(s.Add("STK-003", 7, 2.15));
}

void Parcel(S& s)  // two parcels of three lamps and two bottles
{
    TGnlKalem& parcel = s.Add("STK-002", 0, 460);
    parcel.KoliStok = true;
    parcel.Koli_Inc = -1;
    parcel.IncKeyNo = 1;
    parcel.STra_GCMIK2 = 2;
    s.Add("STK-001", 6, 100).Koli_Inc = 1;
    s.Add("STK-001", 4, 80).Koli_Inc = 1;
    s.ust.Gen_Isk[1].Oran = 10;
}

#define LINE "InvoiceLine/"
#define TAX "TaxTotal/TaxSubtotal/"
#define CODE "TaxCategory/TaxScheme/TaxTypeCode"
#define REASON "TaxCategory/TaxExemptionReasonCode"
#define TOTAL "LegalMonetaryTotal/"
#define WITHHELD "WithholdingTaxTotal/TaxSubtotal/"

const std::map<QString, double> kFreight{// of 500, which no line tells of
    {"sum of lines", 500}, {"VAT base of the lines at 20", 500}, {"VAT of the lines at 20", 100}};

// clang-format off
const TCase kProfilesAndTypes[] = {
    {"the first example", [](S& s) { FirstExample(s), s.prm.CHANGEPROFILEID = true, s.fat.Ek.PROFILEID = 2, s.fat.Ek.Acik[1] = "Kapıda teslim"; },
        "TICARIFATURA/SATIS", 2584,
        TOTAL "LineExtensionAmount=2400.00; " TOTAL "AllowanceTotalAmount=215.00; " TAX "TaxAmount=361.00|38.00; "
        "AllowanceCharge/AllowanceChargeReason=SATIR ISK.|GENEL ISK.1; " LINE "LineExtensionAmount=855.00|950.00|380.00; "
        LINE "AllowanceCharge/AllowanceChargeReason=[10 + 5]|[ + 5]|[ + 5]; "
        LINE "AllowanceCharge/MultiplierFactorNumeric=0.145|0.05|0.05; "
        "AccountingCustomerParty/Party/Contact/ElectronicMail=muhasebe@ortak.example"},
    {"basic", [](S& s) { s.Lamps(); }, "TEMELFATURA/SATIS", 1200},
    {"return", [](S& s) { s.Lamps(), Return(s), s.Lamps(), Return(s), s.prm.CHANGEPROFILEID = true, s.fat.Ek.PROFILEID = 2; }, "TEMELFATURA/IADE", 2400,
        "BillingReference/InvoiceDocumentReference/ID=ORF2026000000007"},
    {"exemption", [](S& s) { Exempt(s, 350); }, "TEMELFATURA/ISTISNA", 1000, TAX REASON "=350; " TAX "Percent=0"},
    {"exemptions by line", [](S& s) { Exempt(s, 0), s.fat.FGnlKalemler.IlkKalem()->KalemDetay.ExemptionCode = 311, s.Add("STK-004", 1, 250).KalemDetay.ExemptionCode = 302; },
        "TEMELFATURA/ISTISNA", 1250, LINE TAX REASON "=311|302"},
    {"no VAT and no exemption", [](S& s) { Exempt(s, 351); }, "TEMELFATURA/SATIS", 1000},
    {"special base", [](S& s) { Exempt(s, 812); }, "TEMELFATURA/OZELMATRAH", 1000},
    {"free of the check of rates", [](S& s) { s.Lamps().KalemDetay.ExemptionReason = "Masraf yansıtma", Code(s, 555); },
        "TEMELFATURA/SATIS", 1200, "Note=Masraf yansıtma"},
    {"of a difference in price", [](S& s) { s.ust.Yedek = 'M', s.Add("STK-001", 0, 50); }, "TEMELFATURA/SATIS", 60,
        "Note=Fiyat farkı faturasıdır."},
    {"registered for export", [](S& s) { Registered(s, 701); }, "TEMELFATURA/IHRACKAYITLI", 1000, "", {{"PayableAmount", -200}}},
    {"what the rate has changed of it", [](S& s) { Registered(s, 701), s.ust.Exporttype = ftIhrKurFarki; }, "TEMELFATURA/IHRACKAYITLI", 1000, "", {{"PayableAmount", -200}}},
    {"inward processing", [](S& s) { Registered(s, 702), s.fat.FGnlKalemler.IlkKalem()->KalemDetay.DIIBNO = "26009876001"; },
        "TEMELFATURA/IHRACKAYITLI", 1000,
        LINE "Delivery/Shipment/TransportHandlingUnit/CustomsDeclaration/IssuerParty/PartyIdentification/ID=26009876001|26001234001",
        {{"PayableAmount", -200}}},
    {"social security", [](S& s) { Bill(s, "120400"), s.Lamps(), s.Design(1066, "SAGLIK_ECZ"); }, "TEMELFATURA/SGK", 1200},
    {"public administration", [](S& s) { Bill(s, "120300"), s.Lamps(); }, "KAMU/SATIS", 1200,
        "PaymentMeans/PayeeFinancialAccount/ID=TR650006200000000006290001; BuyerCustomerParty/Party/PartyIdentification/ID=9876543217"},
    {"goods classified for it", Classified, "KAMU/SATIS", 1200,
        LINE "Item/CommodityClassification/ItemClassificationCode=31521000; " LINE "Item/CommodityClassification/ItemClassificationCode@listName=CPV; "
        LINE "Item/OriginCountry/IdentificationCode=DE"},
    {"a cash register's receipt", CashRegister, "TEMELFATURA/SATIS", 1200,
        "BillingReference/AdditionalDocumentReference/IssuerParty/EndpointID=JH20001234; "
        "BillingReference/AdditionalDocumentReference/ValidityPeriod/StartTime=14:30:00"},
    {"charging", [](S& s) { Charging(s, TSarjTip::ftSarj); }, "ENERJI/SARJ", 1200, "InvoicePeriod/EndTime=10:45:30"},
    {"instant charging", [](S& s) { Charging(s, TSarjTip::ftSarjAnlik); }, "ENERJI/SARJANLIK", 1200, LINE "Item/ItemInstance/SerialID=ESU-0017"},
    {"market seller", [](S& s) { Market(s, THalFatTip::ftSatici); }, "HKS/SATIS", 1200,
        LINE "Item/AdditionalItemIdentification/ID@schemeID=KUNYENO|MALSAHIBIADSOYADUNVAN|MALSAHIBIVKNTCKN"},
    {"market agent", [](S& s) {
            Market(s, THalFatTip::ftHalKomisyon), s.prm.FAT_ALTM3_VARMI = true, s.ust.Fat_AltM[3] = -96;
            TGnlFatHalEk& fees = s.fat.FatHalEkBilgiler;
            fees.HKSKOMISYONORAN = 8, fees.HKSKOMISYONTUTAR = 80, fees.HKSKOMISYONKDVORAN = 20, fees.HKSKOMISYONKDVTUTAR = 16;
        }, "HKS/KOMISYONCU", 1104, "AllowanceCharge/AllowanceChargeReason=HKSKOMISYON|HKSKOMISYONKDV", {{"PayableAmount", -96}}},
    {"drugs", Drugs, "ILAC_TIBBICIHAZ/SATIS", 3600,
        LINE "Item/AdditionalItemIdentification/ID=(GTIN)08690000000017(BN)P1(SN)S1(XD)271231|(UNO)08690000000024(LNO)P2(URT)260105|1111111111"},
    {"tracked steel", TrackedSteel, "IDIS/SATIS", 1200,
        "AccountingSupplierParty/Party/PartyIdentification/ID=1234567890|SE-0000017; " LINE "Item/AdditionalItemIdentification/ID=CV0000001|CV0000002"},
    {"incentive", [](S& s) { Incentive(s); }, "YATIRIMTESVIK/SATIS", 1200,
        "ContractDocumentReference/IssueDate=2026-02-05; " LINE "Item/ItemInstance/SerialID=M-1; " LINE "Item/ModelName=Masa lambası"},
    {"incentive without VAT", [](S& s) { Incentive(s, 308); }, "YATIRIMTESVIK/ISTISNA", 1000,
        LINE TAX "CalculationSequenceNumeric=-1; " LINE TAX "TaxAmount=200.00", {{"line 1 TaxTotal", -200}}},
    {"withheld return", WithheldReturn, "TEMELFATURA/TEVKIFATIADE", 1200},
    {"export", [](S& s) { Dollars(s), Export(s), s.converter.DovizliDegerBasilsin = true; }, "IHRACAT/ISTISNA", 48.80,
        LINE "Delivery/Shipment/GoodsItem/RequiredCustomsID=940529000000|150920000000; PaymentMeans/PaymentMeansCode=42"},

    {"e-archive", [](S& s) { Archive(s), s.Lamps(), s.converter.EpostaBas = true; }, "EARSIVFATURA/SATIS", 1200,
        "AdditionalDocumentReference/DocumentType=0|ELEKTRONIK|XSLT"},
    {"e-archive return", [](S& s) { Archive(s), s.Lamps(), Return(s); }, "EARSIVFATURA/IADE", 1200},
    {"technology support", [](S& s) { Archive(s), s.Lamps(), s.converter.TeknolojiDestek = true, s.Design(2058, "TELEFON", 0), s.Design(2029, "356938035643809", 0); },
        "EARSIVFATURA/TEKNOLOJIDESTEK", 1200},
    {"e-archive market seller", [](S& s) { Archive(s), Market(s, THalFatTip::ftSatici); }, "EARSIVFATURA/HKSSATIS", 1200},
    {"e-archive market agent", [](S& s) { Archive(s), Market(s, THalFatTip::ftHalKomisyon); }, "EARSIVFATURA/HKSKOMISYONCU", 1200},
    {"e-archive incentive", [](S& s) { Archive(s), Incentive(s); }, "EARSIVFATURA/YTBSATIS", 1200},
    {"e-archive incentive without VAT", [](S& s) { Archive(s), Incentive(s, 308); }, "EARSIVFATURA/YTBISTISNA", 1000, "", {{"line 1 TaxTotal", -200}}},
    {"e-archive incentive returned", [](S& s) { Archive(s), Incentive(s), Return(s); }, "EARSIVFATURA/YTBIADE", 1200},
    {"e-archive incentive withheld", [](S& s) { Archive(s), Incentive(s), Withheld(s); }, "EARSIVFATURA/YTBTEVKIFAT", 1020},
    {"e-archive incentive, withheld return", [](S& s) { Archive(s), WithheldReturn(s), Incentive(s); }, "EARSIVFATURA/YTBTEVKIFATIADE", 1200},
};

const TCase kTaxes[] = {
    {"withholding", [](S& s) { s.Lamps(), s.Add("STK-003", 5, 80), Withheld(s); }, "TEMELFATURA/TEVKIFAT", 1424,
        "WithholdingTaxTotal/TaxAmount=216.00; WithholdingTaxTotal/TaxSubtotal/Percent=90; WithholdingTaxTotal/TaxSubtotal/" CODE "=606; "
        "TaxTotal/TaxAmount=24.00; " LINE "TaxTotal/TaxAmount=20.00|4.00"},
    {"a price difference that withholds by the code of its invoice", [](S& s) {
            s.Lamps(), Withheld(s);
            s.ust.Kod2 = 'F', s.ust.ExternalRefId = R"({"CorrectedCode2":"T"})";
        }, "TEMELFATURA/TEVKIFAT", 1020, "WithholdingTaxTotal/TaxSubtotal/" CODE "=606"},
    {"withholding by line", [](S& s) {
            s.Set("SATIRBAZITEVKIFAT", "KOD_1", "FATURA");
            Ten(s, "TEV-9"), s.Add("TEV-5", 2, 250), s.Add("STK-003", 5, 80), s.Withhold();
        }, "TEMELFATURA/TEVKIFAT", 2010,
        "WithholdingTaxTotal/TaxSubtotal/TaxAmount=180.00|50.00; WithholdingTaxTotal/TaxSubtotal/" CODE "=606|604; "
        LINE "WithholdingTaxTotal/TaxSubtotal/Percent=90|50"},
    {"a share that changed since", [](S& s) { ChangesShare(s, false); }, "TEMELFATURA/TEVKIFAT", 1100,
        WITHHELD "TaxableAmount=200.00; " WITHHELD "Percent=50; " LINE WITHHELD "TaxAmount=100.00; " LINE WITHHELD "Percent=50"},
    {"a line's share that changed since", [](S& s) { ChangesShare(s, true); }, "TEMELFATURA/TEVKIFAT", 1100,
        WITHHELD "TaxableAmount=200.00; " WITHHELD "Percent=50; " LINE WITHHELD "TaxAmount=100.00; " LINE WITHHELD "Percent=50"},
    {"freight withheld alone", [](S& s) { s.Lamps(), FreightWithheld(s); }, "TEMELFATURA/TEVKIFAT", 1780,
        WITHHELD "TaxableAmount=100.00; " WITHHELD "TaxAmount=20.00; " WITHHELD "Percent=20; " WITHHELD CODE "=624; " LINE WITHHELD "TaxAmount=", kFreight},
    {"freight withheld alone, by line", [](S& s) { s.Set("SATIRBAZITEVKIFAT", "KOD_1", "FATURA"), s.Lamps(), FreightWithheld(s); },
        "TEMELFATURA/TEVKIFAT", 1780,
        WITHHELD "TaxableAmount=100.00; " WITHHELD "TaxAmount=20.00; " WITHHELD "Percent=20; " WITHHELD CODE "=624; " LINE WITHHELD "TaxAmount=", kFreight},
    {"freight that bears another rate of VAT since", [](S& s) {
            s.Lamps(), FreightWithheld(s);
            s.whenKeyed = [&s] { s.prm.NAKLIYE_KDV_ORANI = 10; };
        }, "TEMELFATURA/TEVKIFAT", 1780,
        TAX "TaxAmount=300.00; " WITHHELD "TaxableAmount=100.00; " WITHHELD "Percent=20", kFreight},
    {"freight withheld beside goods", [](S& s) { s.Lamps(), Withheld(s), FreightWithheld(s); }, "TEMELFATURA/TEVKIFAT", 1600,
        WITHHELD "TaxableAmount=200.00|100.00; " WITHHELD "TaxAmount=180.00|20.00; " WITHHELD "Percent=90|20; " WITHHELD CODE "=606|624; "
        LINE WITHHELD "TaxAmount=180.00", kFreight},
    {"freight withheld beside goods, by line and in dollars", [](S& s) {
            s.Set("SATIRBAZITEVKIFAT", "KOD_1", "FATURA"), s.InDollars(Ten(s, "TEV-9")), s.converter.DovizliDegerBasilsin = true;
            FreightWithheld(s);
        }, "TEMELFATURA/TEVKIFAT", 1034.50,
        WITHHELD "TaxableAmount=200.00|2.50; " WITHHELD "TaxAmount=180.00|0.50; " WITHHELD "Percent=90|20; " LINE WITHHELD "TaxAmount=180.00",
        {{"sum of lines", 12.5}, {"VAT base of the lines at 20", 12.5}, {"VAT of the lines at 20", 2.5}}},
    {"seven rates", [](S& s) {
            for (const int rate : {1, 2, 5, 8, 10, 18, 20})
                s.Add("STK-001", 1, 100).STra_KDV = rate;
        }, "TEMELFATURA/SATIS", 764, TAX "Percent=1|2|5|8|10|18|20"},
    {"special consumption tax", [](S& s) { s.Set("KALEMOTVBAS"), WithOtv(s), s.Add("STK-003", 5, 80); }, "TEMELFATURA/SATIS", 1760,
        TAX CODE "=0015|0015|0074; " TAX "TaxAmount=220.00|40.00|100.00; " LINE "TaxTotal/TaxAmount=320.00|40.00"},
    {"its base has the packaging contribution of its own lines", [](S& s) { s.Add("STK-003", 5, 80).KalemDetay.GEKAPTutar = 7, WithOtv(s); },
        "TEMELFATURA/SATIS", 1767.70, TAX "TaxableAmount=407.00|1100.00|1000.00; AllowanceCharge/ChargeIndicator=true; "
        "AllowanceCharge/AllowanceChargeReason=GERİ KAZANIM KATILIM PAYI; AllowanceCharge/Amount=7.00"},
    {"withheld consumption tax", [](S& s) { Ten(s, "OTV-TEV"), s.ust.OTVTevTutar = -100; }, "TEMELFATURA/TEVKIFAT", 1220,
        TAX CODE "=0015|0074|4171", {{"TaxTotal", -100}, {"TaxInclusiveAmount", -200}}},
    {"its bands are those of lira", [](S& s) { s.InDollars(Ten(s, "OTV-BANT")), s.converter.DovizliDegerBasilsin = true; }, "TEMELFATURA/SATIS", 1800,
        TAX "Percent=20|50; " TAX "TaxAmount=300.00|500.00"},
    {"goods go back in the list that their supplier has named", [](S& s) {
            TGnlKalem& line = Ten(s, "LISTESIZ");
            line.OtvFlag = 2, line.OTVKod = "0073", line.OtvDilimleri = "0 1000000 10";
            Return(s);
        }, "TEMELFATURA/IADE", 1320, TAX CODE "=0015|0073; " TAX "Percent=20|10"},
    {"communication tax", [](S& s) { s.Set("OZELILETISIMVERGISI", "E", "FATURA"), s.Set("KALEMOTVBAS"), WithOtv(s); }, "TEMELFATURA/SATIS", 1300,
        TAX CODE "=0015|4080; " LINE TAX "TaxAmount=200.00|100.00"},
    {"stoppage", [](S& s) { s.Set("STOPAJTUMSTOKLAR", "E", "FATURA"), s.prm.STOPAJUYGULAMASI = 1, s.Lamps().KalemDetay.StopajOran = 20; },
        "TEMELFATURA/SATIS", 1000, TAX CODE "=0015|0003; " LINE "TaxTotal/TaxAmount=400.00; " TOTAL "TaxInclusiveAmount=1200.00",
        {{"TaxInclusiveAmount", -200}, {"PayableAmount", -200}}},
    {"accommodation", [](S& s) { Stay(s); }, "TEMELFATURA/SATIS", 1120, TAX CODE "=0015|0059; " TAX "TaxAmount=100.00|20.00", {{"line 1 TaxTotal", -20}}},
    {"diplomats", [](S& s) { Stay(s), Code(s, 1); }, "TEMELFATURA/ISTISNA", 1100, TAX REASON "=001"},
    {"accommodation tax alone", [](S& s) { s.prm.SF_FIAT0 = 'E', Stay(s, 0).STra_KDV = 0, Code(s, 351); }, "TEMELFATURA/KONAKLAMAVERGISI", 20,
        LINE "Price/PriceAmount=100.00", {{"line 1 TaxTotal", -20}, {"sum of lines", -1000}, {"VAT base of the lines at 0", -1000}}},
    {"levies of a zone", [](S& s) {
            s.Set("OSB", "X;DEMO"), s.Lamps();
            TGnlKalemDetay& levy = s.Add("STK-001", 1, 10).KalemDetay;
            levy.LevyCode() = "8002", levy.LevyRate() = "1";
        }, "TEMELFATURA/SATIS", 1212, TAX "TaxCategory/TaxScheme/Name=KDV|ENERJİ FONU; " LINE "ID=1; " LINE "TaxTotal/TaxAmount=",
        {{"sum of lines", 10}, {"TaxInclusiveAmount", -10}, {"VAT base of the lines at 20", 1010}, {"VAT of the lines at 20", 202}}},
    {"tobacco", [](S& s) { s.converter.SigaraFatOlus = true, s.ust.KDV_Dahilmi = true, s.Add("STK-001", 10, 120); }, "TEMELFATURA/OZELMATRAH", 1200,
        TAX REASON "=806; " TOTAL "TaxExclusiveAmount=1200.00"},
    {"tobacco and its packaging", [](S& s) {
            s.converter.SigaraFatOlus = true, s.ust.KDV_Dahilmi = true, s.Add("STK-001", 10, 120).KalemDetay.GEKAPTutar = 7;
        }, "TEMELFATURA/OZELMATRAH", 1208.40, TOTAL "ChargeTotalAmount=7.00; " TOTAL "TaxExclusiveAmount=1208.40",
        {{"sum of lines", 1.40}}},  // the VAT of the charge
    {"tobacco and other goods", Tobacco, "TEMELFATURA/OZELMATRAH", 1260,
        LINE "LineExtensionAmount=1140.00|120.00; " TAX "Percent=0|20; TaxTotal/TaxAmount=0.00", {{"TaxTotal", -24}, {"TaxInclusiveAmount", -24}}},
};

const TCase kFigures[] = {
    {"dollars shown in lira", [](S& s) { Dollars(s); }, "TEMELFATURA/SATIS", 2282.20,
        "DocumentCurrencyCode=TRY; PricingExchangeRate/SourceCurrencyCode=TRY; PricingExchangeRate/CalculationRate=40; " LINE "Price/PriceAmount=500.00|86.00"},
    {"dollars", [](S& s) { Dollars(s), s.converter.DovizliDegerBasilsin = true; }, "TEMELFATURA/SATIS", 57.06,
        "DocumentCurrencyCode=USD; PricingExchangeRate/TargetCurrencyCode=TRY; PricingExchangeRate/CalculationRate=40; "
        TAX "TaxAmount=6.75|1.51; " LINE "Price/PriceAmount@currencyID=USD|USD"},
    {"dollars withheld", [](S& s) { s.InDollars(s.Lamps()), s.prm.FAT_ALT_LIMIT = 5000, Withheld(s), s.converter.DovizliDegerBasilsin = true; },
        "TEMELFATURA/TEVKIFAT", 1020, "WithholdingTaxTotal/TaxAmount=180.00"},
    {"dollars with taxed freight", [](S& s) { s.InDollars(s.Lamps()), s.prm.NAKLIYE_KDV_ORANI = 10, s.ust.Fat_AltM[1] = 2000, s.converter.DovizliDegerBasilsin = true; },
        "TEMELFATURA/SATIS", 1255, TAX "TaxAmount=200.00|5.00; AllowanceCharge/Amount=50.00",
        {{"sum of lines", 50}, {"VAT base of the lines at 10", 50}, {"VAT of the lines at 10", 5}}},
    {"prices with VAT", [](S& s) { s.ust.KDV_Dahilmi = true, s.Add("STK-001", 70000, 0.1); }, "TEMELFATURA/SATIS", 7000, LINE "LineExtensionAmount=5833.33"},
    {"prices with VAT, and a discount", [](S& s) { s.ust.KDV_Dahilmi = true, s.Add("STK-001", 10, 120), s.Add("STK-003", 10, 110), s.ust.Gen_Isk[1].Oran = 10; },
        "TEMELFATURA/SATIS", 2070, LINE "Price/PriceAmount=100.00|100.00; " LINE "AllowanceCharge/Amount=100.00|100.00; " LINE "AllowanceCharge/BaseAmount=1000.00|1000.00; "
        TOTAL "AllowanceTotalAmount=200.00; " TOTAL "LineExtensionAmount=2000.00"},
    {"prices with VAT, and a lamp that comes back for a dearer one", [](S& s) { s.ust.KDV_Dahilmi = true, s.Add("STK-001", -1, 120, 10), s.Add("STK-001", 1, 180, 20); },
        "TEMELFATURA/SATIS", 36, LINE "InvoicedQuantity=-1|1; " LINE "Price/PriceAmount=100.00|150.00; " LINE "LineExtensionAmount=-90.00|120.00; "
        LINE "AllowanceCharge/Amount=-10.00|30.00"},
    {"free goods", [](S& s) { s.Lamps().STra_MALFISK = 3; }, "TEMELFATURA/SATIS", 1200, LINE "InvoicedQuantity=13; " LINE "AllowanceCharge/Amount=300.00"},
    {"another unit", [](S& s) {
            TGnlKalem& line = s.Add("IKI-BIRIM", 24, 100, 10);
            s.prm.FARKLI_BIRIMDEN_GIRI = 'E', line.Olcubr = 2, line.CEVRIM = 0.25;
        }, "TEMELFATURA/SATIS", 2592,
        LINE "InvoicedQuantity=6; " LINE "InvoicedQuantity@unitCode=KGM; " LINE "Price/PriceAmount=400.00; " LINE "AllowanceCharge/BaseAmount=2400.00"},
    {"the unit of the price", [](S& s) {
            TGnlKalem& line = s.Add("IKI-BIRIM", 24, 100);
            s.Set("FIYAT_OLCUBIRIMI"), line.Olcubr = 1, line.Stra_FiyatBirimi = 2;
        }, "TEMELFATURA/SATIS", 2880, LINE "InvoicedQuantity=6; " LINE "InvoicedQuantity@unitCode=KGM; " LINE "Price/PriceAmount=400.00"},
    {"net prices", [](S& s) { s.Set("NET_FIYAT"), FirstExample(s); }, "TEMELFATURA/SATIS", 2584,
        LINE "Price/PriceAmount=85.50|237.50|76.00; " TOTAL "AllowanceTotalAmount=0.00"},
    {"amounts before discounts", [](S& s) { s.converter.SatirIskDikkateAlinmasin = true, s.Add("STK-001", 10, 100, 10); }, "TEMELFATURA/SATIS", 1080,
        "", {{"line 1 amount", 100}, {"sum of lines", -100}}},
    {"amounts that give way to the stored ones", [](S& s) { s.Set("KALEMFIYATYUVARLA"), s.Add("STK-001", 10, 100, 0.03), s.Add("STK-001", 10, 100, 0.06); },
        "TEMELFATURA/SATIS", 2398.92, LINE "LineExtensionAmount=1000.00|999.40", {{"line 1 amount", 0.3}, {"sum of lines", -0.3}}},
    {"a tax that no kind names", [](S& s) { s.Lamps().SpecialTaxOfPiece = 3; }, "TEMELFATURA/SATIS", 1200, LINE TAX "TaxAmount=200.00"},
    {"the billed customer's rule of withholding", [](S& s) {
            s.Set("SATIRBAZITEVKIFAT", "KOD_1", "FATURA"), s.Set("TEVKIFATCARIBAZINDA", "2", "FATURA"), Bill(s, "120500");
            s.prm.FAT_ALT_LIMIT = 1e6, s.InDollars(Ten(s, "TEV-9")), s.Withhold();
            s.ust.Cari_Kod2 = s.ust.TesCari.Kod = "120100", s.converter.TeslimCariKullan = s.converter.DovizliDegerBasilsin = true;
        }, "TEMELFATURA/TEVKIFAT", 1020, LINE "WithholdingTaxTotal/TaxAmount=180.00"},
    {"VAT that was typed", [](S& s) { s.Lamps(), s.typedVat = 0.01; }, "TEMELFATURA/SATIS", 1200.01, TAX "TaxAmount=200.01"},
    {"VAT that was typed, in dollars", [](S& s) { s.InDollars(s.Lamps()), s.typedVat = 0.4, s.converter.DovizliDegerBasilsin = true; },
        "TEMELFATURA/SATIS", 1200.01, TAX "TaxAmount=200.01"},
    {"free goods whose VAT counts", [](S& s) { s.Lamps().STra_MALFISK = 2, s.prm.MAL_FAZLASI_KDVSI = 'E', s.prm.MALFAZKDVSIBRUTNET = 'B'; },
        "TEMELFATURA/SATIS", 1240, LINE TAX "TaxableAmount=1200.00; " LINE TAX "TaxAmount=240.00; " TAX "TaxAmount=240.00"},
    {"whole lira", [](S& s) { s.Add("STK-001", 1, 1028.67), s.prm.Yuvarlama = 2, s.ust.Yuvarlama = -0.4; }, "TEMELFATURA/SATIS", 1234,
        TOTAL "TaxInclusiveAmount=1234.40; " TOTAL "PayableRoundingAmount=-0.40"},
    {"no VAT, and a discount", [](S& s) { s.Add("STK-001", 10, 100, 10).STra_KDV = 0, Code(s, 351); }, "TEMELFATURA/SATIS", 900,
        TAX "TaxableAmount=900.00"},
    {"like lines as one", [](S& s) {
            s.converter.KalemKumule = true, s.Add("STK-001", 3, 10, 10), s.Add("STK-003", 1, 80);
            s.Add("STK-001", 7, 10, 10), s.Add("STK-001", 7, 10);
        }, "TEMELFATURA/SATIS", 280,
        LINE "InvoicedQuantity=10|1|7; " LINE "ID=1|2|3; " LINE "LineExtensionAmount=90.00|80.00|70.00"},
    {"like lines of which income tax is withheld", [](S& s) {
            s.Set("STOPAJTUMSTOKLAR", "E", "FATURA"), s.prm.STOPAJUYGULAMASI = 1, s.converter.KalemKumule = true;
            for (int i = 0; i < 3; i++)
                s.Add("STK-001", 1, 1.67).KalemDetay.StopajOran = 20;
        }, "TEMELFATURA/SATIS", 5.02, LINE "InvoicedQuantity=3; " TAX "TaxAmount=1.00|0.99; " TOTAL "TaxInclusiveAmount=6.01",
        {{"line 1 tax 0003 at 20", -0.012}, {"TaxInclusiveAmount", -0.99}, {"PayableAmount", -0.99}}},
    {"a parcel", Parcel, "TEMELFATURA/SATIS", 993.60, LINE "InvoicedQuantity=2; " LINE "LineExtensionAmount=828.00"},
    {"a carton of two", [](S& s) {
            Parcel(s), s.prm.FARKLI_BIRIMDEN_GIRI = 'E';
            TGnlKalem& parcel = *s.fat.FGnlKalemler.IlkKalem();
            parcel.STra_KOD = "IKI-BIRIM", parcel.Olcubr = 2, parcel.BrCevrim[1] = 0.5;
        }, "TEMELFATURA/SATIS", 993.60, LINE "InvoicedQuantity=1; " LINE "LineExtensionAmount=828.00"},
    {"goods of two VAT rates in a parcel", [](S& s) { Parcel(s), s.fat.FGnlKalemler.SonKalem()->STra_KDV = 1; }, "TEMELFATURA/SATIS", 938.88,
        LINE "InvoicedQuantity=6|4; " LINE TAX "TaxAmount=108.00|2.88"},
    {"the goods in a parcel", [](S& s) { Parcel(s), s.design = "BILESENBAS#-1#-1#0#$True"; }, "TEMELFATURA/SATIS", 993.60, LINE "ID=1|2; " LINE "InvoicedQuantity=6|4"},
    {"freight spread over the lines", [](S& s) { s.converter.EkMalKalemler = true, s.Lamps(), s.Lamps(), s.Lamps(), s.ust.Fat_AltM[1] = 100; },
        "TEMELFATURA/SATIS", 3700, LINE "LineExtensionAmount=1033.34|1033.33|1033.33",
        {{"line 1 amount", 33.34}, {"line 2 amount", 33.33}, {"line 3 amount", 33.33}, {"sum of lines", -100}, {"TaxExclusiveAmount", -100}, {"TaxInclusiveAmount", 100}}},
    {"the discount of an export's first line, which is not shown", [](S& s) {
            s.Add("STK-004", 1, 250, 10).KalemDetay.SetCostOfExport(true), s.Lamps(), Export(s);
        }, "IHRACAT/ISTISNA", 1225, LINE "AllowanceCharge/Amount=25.00; " LINE "LineExtensionAmount=975.00", {{"sum of lines", 250}, {"VAT base of the lines at 0", 250}}},
    {"export with freight", [](S& s) { s.Lamps(), s.prm.NAKLIYE_KDV_ORANI = 20, s.ust.Fat_AltM[1] = 400, Export(s); }, "IHRACAT/ISTISNA", 1400,
        TOTAL "TaxExclusiveAmount=1400.00; " TOTAL "TaxInclusiveAmount=1400.00", {{"sum of lines", 400}}},
    {"a free export", [](S& s) { s.Lamps(), Export(s), s.converter.BedelsizIhracat = true; }, "IHRACAT/ISTISNA", 0, "", {{"PayableAmount", -1000}}},
};
// clang-format on

// A card like another one; `own` and `extension` are JSON objects of the columns in which it differs.
void CopyCard(const QString& table, const QString& key, const char* from, const char* code, const char* own,
    const char* extension)
{
    for (const auto& [name, changes] : {std::pair{table, own}, std::pair{table + "ek", extension}})
        TXQuery().Execute(
            Sql("insert into %1 select (jsonb_populate_record(t, cast(%2 as jsonb) || jsonb_build_object(%3, %4))).* "
                "from %1 t where %5 = %6",
                SqlPiece{name}, QString(changes), key, QString(code), SqlPiece{key}, QString(from)));
}

void AddStocks()
{
    Run("update tblstsabit set gumruktarifekodu = case stok_kodu when 'STK-003' then '150920000000' else "
        "'940529000000' end");
    Run("update tblstsabitek set s_yedek1 = '0077'");
    const auto lamp = [](const char* code, const char* own, const char* extension = "{}") {
        CopyCard("tblstsabit", "stok_kodu", "STK-001", code, own, extension);
    };
    lamp("OTV", "{}", R"({"b_yedek1": 1, "f_yedek1": 10})");
    lamp("OTV-TEV", "{}", R"({"b_yedek1": 1, "f_yedek1": 10, "otvtevkifat": "E"})");
    lamp("OTV-BANT", "{}", R"({"b_yedek1": 1, "otvkod": "B"})");
    lamp("LISTESIZ", "{}", R"({"s_yedek1": ""})");
    lamp("SIGARA", "{}", R"({"kull1s": "SIGARA"})");
    lamp("ILAC", "{}", R"({"stokmevzuat": 7})");
    lamp("CIHAZ", "{}", R"({"stokmevzuat": 8})");
    lamp("MAKINE", "{}", R"({"stokmevzuat": 9})");
    lamp("SARJ", R"({"olcu_br1": "KW"})");
    lamp("TEV-9", R"({"kod_1": "T"})");
    lamp("TEV-5", R"({"kod_1": "Y"})");
    lamp("TEV-DEGISEN", R"({"kod_1": "D"})");
    lamp("IKI-BIRIM", R"({"olcu_br2": "KG", "payda_1": 4})");
    Run("insert into tblstokotvkodtra (otvkod, altlimit, ustlimit, oran) values ('B', 0, 999, 10), ('B', 1000, 99999, "
        "50)");
}

void AddCustomers()
{
    const auto customer = [](const char* code, const char* own, const char* extension = "{}") {
        CopyCard("tblcasabit", "cari_kod", "120100", code, own, extension);
    };
    customer("120200",
        R"({"cari_isim": "Licht GmbH", "vergi_numarasi": "DE123456789", "cari_il": "Berlin", "ulke_kodu": "DE"})");
    customer("120300", "{}", R"({"muhasebat": "E"})");
    customer("120400", R"({"vergi_numarasi": "7750409379"})");
    customer("120500", "{}", R"({"kull1s": "SIGARA", "kull2s": "E"})");
}

void AddCards()
{
    Run("update tblparam set karma_koli = 'E', satis_fatura_ent = 'H'");  // the demo's ledger lacks accounts for rare
                                                                          // taxes
    NeededSession().ParamDoldur();
    Run("insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu, pay, payda, i_yedek3) values "
        "('T', -1, -1, '136-01-001', 9, 10, 606), ('Y', -1, -1, '136-01-001', 5, 10, 604), "
        "('D', -1, -1, '136-01-001', 5, 10, 604), ('N', -1, -1, '136-01-001', 2, 10, 624)");
    Run("insert into tblefatozelkod (tip, kod, aciklama) values (3, 806, 'Tütün mamulleri'), (3, 812, 'İkinci el') "
        "on conflict do nothing");
    Run("update tblefatcari set profileid = 0");
    AddStocks();
    AddCustomers();
}

void Judge(TJudges& judges, const TCase& each)
try {
    S sample;
    sample.saved = true;
    sample.prm.SATISTAEK = 'E';  // the header's extension is stored
    each.make(sample);
    const QByteArray xml = sample.Convert();
    const QString kind = each.kind;
    CHECK(Shows(each.name, xml,
        "ProfileID=" + kind.section('/', 0, 0) + "; InvoiceTypeCode=" + kind.section('/', 1) + "; " + each.shows));
    CHECK(NoFindings(each.name, SumFindings(xml, {each.payable, each.departures})));
    judges.Submit(each.name, xml, each.known);
} catch (const std::exception& fault) {
    CHECK(NoFindings(each.name, {fault.what()}));
}

// Whatever people type, the sums hold and the invoice asks for what the document says.
void RandomInvoices()
{
    std::mt19937 random(17);
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    for (int n = 0; n < 150; n++) {
        S s;
        s.saved = n % 3 == 0;
        const bool dollars = below(3) == 0, byLine = below(4) == 0;
        if (byLine)
            s.Set("SATIRBAZITEVKIFAT", "KOD_1", "FATURA");
        const double rate = 30 + below(150000) / 10000.0;
        const bool exempt = below(6) == 0, otv = !dollars && below(3) == 0, amounts = below(5) == 0;
        if (below(6) == 0)
            Archive(s);
        s.converter.KalemKumule = below(5) == 0;
        s.ust.KDV_Dahilmi = below(3) == 0;
        s.prm.KDVDAHILONCEKDVDUSUL = below(2) ? 'E' : 'H';
        s.prm.MAL_FAZLASI_KDVSI =
            below(3) ? 'H' : 'E';  // free goods bear VAT, of their price before or after discounts
        s.prm.MALFAZKDVSIBRUTNET = below(2) ? 'B' : 'N';
        s.prm.KDVHARICBRUTNET = below(5) ? 'H' : 'E';  // discounts leave the VAT as it was
        s.typedVat = exempt || below(3) ? 0 : (below(9) - 4) / 100.0;
        if (below(2))
            s.Set("KALEMOTVBAS");
        for (int lines = n == 40 ? 300 : 1 + below(12); lines > 0; lines--) {
            const char* const stocks[] = {"STK-001", "STK-003", "STK-005", "TEV-9", "TEV-5"};
            const double quantity = below(2) ? 1 + below(500) : (100 + below(90000)) / 100.0;
            const char* const stock = otv && !below(3) ? "OTV" : stocks[below(5)];
            TGnlKalem& line = s.Add(stock, quantity, (200 + below(200000)) / 100.0);
            line.Isk_Flag = amounts ? itTutar : itOran;
            line.STra_SatIsk = below(2) ? below(amounts ? 200 : 4000) / 100.0 : 0;
            line.STra_SatIsk2 = amounts || below(4) ? 0 : below(10);
            line.STra_MALFISK = below(5) ? 0 : 1 + below(3);
            if (exempt)
                line.STra_KDV = 0;
            if (dollars)
                s.InDollars(line, rate);
        }
        const double rounding = s.fat.FGnlKalemler.KalemAdedi() / 100.0;  // a kurus a line
        s.typedVat = std::clamp(s.typedVat, -rounding, rounding);
        const bool gift = below(6) == 0;
        if (gift) {
            s.prm.SF_FIAT0 = 'E';
            TGnlKalem& line = s.Add("STK-001", 1 + below(5), 0);
            line.STra_KDV = exempt ? 0 : 20;
            if (dollars)
                s.InDollars(line, rate);
        }
        if (exempt || gift)
            Code(s, 351);
        for (int k = 1; k <= 3; k++)
            s.ust.Gen_Isk[k].Oran = below(k + 1) ? 0 : below(1500) / 100.0;
        s.ust.Fat_AltM[1] = below(5) ? 0 : (100 + below(50000)) / 100.0;  // freight, which no line tells of
        s.prm.NAKLIYE_KDV_ORANI = below(2) ? 20 : 0;
        s.converter.DovizliDegerBasilsin = dollars && below(2);
        if (byLine)
            s.Withhold();
        else if (!exempt && below(4) == 0)
            Withheld(s);
        s.fat.ToplamOlustur({.first = !s.saved});
        if (below(3) == 0) {  // to whole lira
            s.prm.Yuvarlama = 2;
            s.ust.Yuvarlama = RoundToDecimals(RoundToDecimals(s.ust.GenelToplam, 0) - s.ust.GenelToplam, 2);
            s.fat.ToplamOlustur({.first = false});
        }
        const QString name = QString("random invoice %1").arg(n);
        const QByteArray xml = s.Convert();
        const double total = s.converter.DovizliDegerBasilsin ? RoundToDecimals(s.ust.DovizTut, 2) : s.ust.GenelToplam;
        std::map<QString, double> departures;
        for (const UblNode& entry : UblNode::FromXml(xml).all("AllowanceCharge"))
            if (const double freight = entry.number("Amount"); entry.flag("ChargeIndicator") && s.prm.NAKLIYE_KDV_ORANI)
                departures = {{"sum of lines", freight}, {"VAT base of the lines at 20", freight},
                    {"VAT of the lines at 20", freight * 0.2}};
            else if (entry.flag("ChargeIndicator"))
                departures = {{"TaxExclusiveAmount", -freight}, {"TaxInclusiveAmount", freight}};
        CHECK(NoFindings(name, SumFindings(xml, {.payable = total, .departures = departures, .typedVat = s.typedVat})));
        if (!s.saved)
            continue;
        s.converter.UBLVersion = 0;  // under the older rules it asks for the same
        const QByteArray older = s.Convert();
        CHECK(Shows(name + ", older rules", older,
            "LegalMonetaryTotal/PayableAmount=" + UblNode::FromXml(xml).text("LegalMonetaryTotal/PayableAmount")));
        if (!AuthorityFolder().isEmpty())
            CHECK(NoFindings(name + ", older rules", AuthoritySchemaFindings(XmlDocument(older).root())));
    }
}
}

int main()
{
    const TTwoCompanies companies;
    AddCards();
    TJudges judges;
    for (const std::span<const TCase> cases : {std::span<const TCase>(kProfilesAndTypes), {kTaxes}, {kFigures}})
        for (const TCase& each : cases)
            Judge(judges, each);
    RandomInvoices();
    CHECK(judges.Verdict());
    Run("update tblstsabitek set s_yedek1 = '' where stok_kodu = 'OTV'");  // the authority would refuse it
    S nameless;
    nameless.saved = true;
    WithOtv(nameless);
    CHECK(nameless.Refusal().contains("ÖTV Listesi"));
    return failures != 0;
}
