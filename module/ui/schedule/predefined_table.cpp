// The parameters of the suite's jobs, as data. Captions are messages of the workflow module.
#include "module/ui/schedule/predefined_table.h"

namespace predefined {
using enum TRule;

const TChoices PlanKinds{{0, 1000}, {1, 1001}};
const TChoices ProductKinds{{0, 1002}, {1, 1003}, {2, 1004}, {3, 1005}};
const TChoices OrderKinds{{0, 1005}, {1, 1006}, {2, 1007}};
const TChoices Splittings{{0, 1008}, {1, 1009}, {2, 1010}, {3, 1011}};
const TChoices CostLimits{{0, 1005}, {1, 1012}, {2, 1013}};
const TChoices SlipLimits{{0, 1012}, {1, 1013}, {2, 1005}};
const TChoices WorkSources{{0, 1014}, {2, 1015}};
const TChoices PersonKinds{{0, 1016}, {1, 1017}, {2, 1005}};
const TChoices SupplierGaps{{0, 1018}, {1, 1019}, {2, 1020}};
const TChoices OrderGroups{{0, 1021}, {1, 1022}, {2, 1023}, {3, 1024}, {4, 1025}};
const TChoices WorkGroups{{0, 1021}, {1, 1023}, {2, 1008}, {3, 1009}, {4, 1010}, {5, 1025}};
const TChoices PeriodUnits{{0, 1026}, {1, 1027}, {2, 1028}};
const TChoices PartOrders{{0, 1029}, {1, 1030}};
const TChoices InvoiceKinds{{0, 1006}, {1, 1031}, {2, 1032}};
const TChoices WaybillKinds{{0, 1033}, {4, 1031}, {5, 1032}, {1, 1034}, {2, 1035}, {3, 1036}};
const TChoices ReceiptKinds{{0, 1005}, {1, 1037}, {2, 1038}, {3, 1039}};
const TChoices AccountKinds{{0, 1040}, {1, 1041}, {2, 1042}, {3, 1043}, {4, 1044}};
const TChoices PostingKinds{{0, 1045}, {1, 1046}};

const TPicker Stock{"STSABIT", {{"STOK_KODU", 1030}, {"STOK_ADI", 1047}}};
const TPicker Account{"CASABIT", {{"CARI_KOD", 1048}, {"CARI_ISIM", 1049}}};
const TPicker MainAccount{"CARIANA", {{"CARI_KOD", 1048}, {"CARI_ISIM", 1049}}};
const TPicker Project{"PROJE", {{"PROJE_KODU", 1050}, {"PROJE_ACIKLAMA", 1051}}, "TUR = 'M'"};
// "TARIH " is known with its blank; the picker reads over it.
const TPicker Invoice{"FATREHBER",
    {{"FATIRS_NO", 1052}, {"CARI_KODU", 1048}, {"CARI_ISIM", 1049}, {"TARIH ", 1053}, {"ACIKLAMA", 1051}},
    "FTIRSIP='1'", true};
const TPicker Waybill{"FATREHBER",
    {{"FATIRS_NO", 1052}, {"CARI_KODU", 1048}, {"CARI_ISIM", 1049}, {"TARIH ", 1053}, {"ACIKLAMA", 1051}},
    "EBELGE='1' and FTIRSIP in ('3','8')", true};
const TPicker ProducerReceipt{
    "MUSTAHSI", {{"FATIRS_NO", 1052}, {"CARI_KODU", 1048}, {"CARI_ISIM", 1049}, {"TARIH ", 1053}}, "EBELGE='1'"};
const TPicker InvoiceDesign{
    "DIZAYNSABITREHBER", {{"DIZAYNNO", 1054}, {"DZNADI", 1055}, {"DZNACIK", 1051}}, "DIZAYNTIPI='99'"};
const TPicker ArchiveDesign{"DIZAYNSABITREHBER", {{"DIZAYNNO", 1054}, {"DZNADI", 1055}, {"DZNACIK", 1051}},
    "DIZAYNTIPI BETWEEN '100' AND '101'"};
const TPicker WaybillDesign{
    "DIZAYNSABITREHBER", {{"DIZAYNNO", 1054}, {"DZNADI", 1055}, {"DZNACIK", 1051}}, "DIZAYNTIPI='104'"};
const TPicker ReceiptDesign{
    "DIZAYNSABITREHBER", {{"DIZAYNNO", 1054}, {"DZNADI", 1055}, {"DZNACIK", 1051}}, "DIZAYNTIPI='105'"};
const TPicker Bank{"TCMBANASABIT", {{"BANKAKODU", 1056}, {"BANKAADI", 1057}}, "BANKAKODU<>'*****'"};
const TPicker BankBranch{"TCMBSUBESABITOTR",
    {{"SUBEKODU", 1058}, {"SUBEADI", 1059}, {"BANKAKODU", 1056}, {"BANKAADI", 1057}, {"DURUMACIK", 1060}},
    "SUBEKODU<>'*****'"};
const TPicker BankAccount{"BNKHESSABITOTR", {{"KORHESKODU", 1061}}};
const TPicker PlanRevision{"PLANLANAN_BILDEG", {{"REVIZYONNO", 1062}, {"PLANLANAN_TARIH", 1053}}};

// ---- Parameters, by their type. What is usual for it is left out.

namespace {
struct TCaption {
    TCaption(int message) : number(message) {}
    TCaption(const char* plain) : text(plain) {}
    int number = 0;
    const char* text = "";
};
struct TMore {
    const char* value = nullptr;  // other than the usual one
    TRule rule = Always;
    const TChoices* choices = nullptr;
    const TPicker* picker = nullptr;
    const char *control = "", *property = "", *filter = nullptr, *filterField = "";
};
}

static auto Typed(TScheduleTaskParamValueType type, const char* usual)
{
    return [=](const char* name, const TCaption& caption, const TMore& more = {}) {
        return TParam{.name = name,
            .type = type,
            .value = more.value ? more.value : usual,
            .caption = caption.number,
            .text = caption.text,
            .rule = more.rule,
            .choices = more.choices,
            .picker = more.picker,
            .control = more.control,
            .property = more.property,
            .filter = more.filter,
            .filterField = more.filterField};
    };
}
const auto Text = Typed(valstring, ""), Whole = Typed(valinteger, "0"), Flag = Typed(valBoolean, "false"),
           Day = Typed(valDate, "@today"), Time = Typed(valTime, "@time"), Moment = Typed(valdatetime, "@today");

const TGroup kMrpPlan{
    Moment("BaslangicTarihi", 1063),
    Moment("BitisTarihi", 1064),
    Whole("PlanlamaTipi", 1065, {.choices = &PlanKinds}),
    Moment("BazTarihi", 1066),
    Moment("BaslangicOncesiSipTarih", 1067),
    Whole("UrunTipi", 1068, {.value = "1", .choices = &ProductKinds}),
    Text("Aciklama", 1051),
    Flag("SadeceOnayliSiparisler", 1069),
    Flag("SiparisBazindaAyrim", 1070, {.value = "true", .rule = Never}),
    Text("BaslangicSiparisNo", 1071),
    Text("BitisSiparisNo", 1072),
    Text("FabrikaKodu", 1073, {.value = "00000", .rule = OtherFactories}),
    Whole("Siparis", 1074, {.choices = &OrderKinds}),
    Whole("SiparisRevizyonTutSaha", 1075),
};

const TGroup kMrpRun{
    Moment("BASTAR", 1063),
    Moment("BITTAR", 1064),
    Flag("MinStokBak", 1076),
    Flag("BakKont", 1077),
    Flag("MamKont", 1078),
    Flag("IsEmriKont", 1079),
    Flag("SipKont", 1080),
    Flag("TalepKontrol", 1081),
    Flag("GnlYapKodDestek", 1082, {.rule = Variants}),
    Flag("YapKodKontrol", 1083, {.rule = Variants}),
    Flag("EslesenMevcutBelgeMiktarArttir", 1084),
    Flag("IleriTarihliBelgelerledeEsles", 1085),
    Flag("IsEmriRecetesiKontrolEdilsin", 1086),
    Flag("BaslangicTarihindenOncekiBelgelerDahilEdilsin", 1087),
    Flag("PlanliSiparisIcinIsEmriAcilmasin", 1088),
    Flag("BelgeEslesmedeKumulasyonKontrol", 1089),
    Flag("KapasiteKullanimlariKontrolEdilsin", 1090),
    Flag("KapasiteDengelemeYapilsin", 1091, {.value = "true"}),
    Whole("KapasiteIhtiyaclariBolunsun", 1092, {.value = "3", .choices = &Splittings}),
    Text("VardiyaPlanNo", 1093),
    Flag("FazlaMesaiKullanilsin", 1094, {.value = "true"}),
    Text("FabrikaKodu", 1073, {.value = "00000", .rule = OtherFactories}),
    Flag("Detayli", "Detaylı", {.value = "true", .rule = Never}),
    Text("IsEmrHaricNoBas", 1095, {.rule = Never}),
    Text("IsEmrHaricNoBit", 1096, {.rule = Never}),
};

const TGroup kStockCosts{
    Moment("BasTarih", 1063),
    Moment("BitTarih", 1064),
    Flag("YillikIslemYapilacak", 1097, {.value = "true"}),
    Flag("SubelerDahil", 1098),
    Flag("SubeBazMaliyetHesapla", 1099),
    Whole("MaliyetMerkezSubeKodu", 1100),
    Whole("DonguSayisi", 1101, {.value = "1"}),
    Flag("SatIadeDonemORtFiyDegerlen", 1102),
    Flag("EkMaliyetDagitim", 1103, {.value = "true"}),
    Flag("SerbestDagitimlarDahilEdilmesin", 1104),
    Flag("YapKodBazindaMaliyet", 1105, {.rule = Variants}),
    Text("StokKodu", 1030),
    Text("GrupKodu", 1106),
    Text("Kod_1", 1107),
    Text("Kod_2", 1108),
    Text("SQLWhereCaluse", "SQLWhereCaluse"),
    Whole("TurKisitlamasi", 1109, {.choices = &CostLimits}),
    Flag("ProjeBazindaMaliyet", 1110, {.rule = Projects}),
    Flag("OncekiDonem", 1111),
};

const TGroup kCostAccounting{
    Whole("AyKodu", 1028, {.value = "@month"}),
    Whole("YilKodu", 1112, {.value = "@year"}),
    Flag("YillikIslemYapilacak", 1097),
    Flag("HazirlikYapilacak", 1113, {.value = "true"}),
    Flag("MahsupOlusturulacak", 1114),
    Flag("FarkMahsupOlusturulacak", 1115),
    Whole("FarkMahsupAyKodu", 1116, {.value = "1"}),
    Whole("PaylastirmaHasTutar", 1117, {.value = "0.000001"}),  // a fraction, whatever its type says
    Whole("GenelSafhaSayisi", 1118, {.value = "5"}),
};

const TGroup kRates{Moment("DovizTarihi", 1119), Flag("GununTarihiniKullan", 1120, {.value = "true"})};
const TGroup kStockCheck{
    Text("BaslangicStokKodu", 1121, {.picker = &Stock, .control = "STOK_KODU__1", .property = "Text"}),
    Text("BitisStokKodu", 1122, {.picker = &Stock, .control = "STOK_KODU__2", .property = "Text"})};

const TGroup kProductionPlan{
    Moment("IsEmriTeslimTarihiAralikAlt", 1123, {.control = "dtpIsemriTesTarBas", .property = "DateTime"}),
    Moment("IsEmriTeslimTarihiAralikUst", 1124, {.control = "dtpIsemriTesTarBit", .property = "DateTime"}),
    Day("BaslangicTarihi", 1063),
    Time("BaslangicSaati", 1125),
    Text("ModelAdi", 1126, {.value = "Varsayılan Model", .control = "cbb1", .property = "Value"}),
    Text("FabrikaKodu", 1073,
        {.value = "00000", .rule = OtherFactories, .control = "PlantControl", .property = "lPlantCode.Text"}),
    Flag("TamamiTransferEdilmisIslerGetirilsin", 1127, {.control = "chkRezerveGetir", .property = "Checked"}),
    Flag("UAKKaydiBulunanIslerGetirilsin", 1128, {.control = "chkUAKliIsemriGetir", .property = "Checked"}),
    Text("SqlKisit", 1129, {.control = "vwkstInv", .property = "FullData"}),
    Whole("IsEmriKaynagiTipi", 1130, {.choices = &WorkSources}),
    Flag("MrpSonucGuncelle", 1131),
};

const TGroup kBoxDates{
    Moment("BasTarih", 1063, {.control = "dtFatBegin"}), Moment("BitTarih", 1064, {.control = "dtFatEnd"})};
const TGroup kBoxes{Whole("BelgeBoxType", "Tip", {.value = "2", .rule = Never}),
    Flag("TumSubeler", 1132, {.control = "chbTumSubeler"})};
const TGroup kAccountCheck{
    Text("CariKod", 1048, {.picker = &Account, .control = "CariKodControl", .property = "Text"})};
const TGroup kIndexes{Text("TableName", 1133), Flag("UpdateStats", 1134, {.value = "true"})};
const TGroup kJournalCheck{Flag("SubeDahil", 1098), Whole("YilKodu", 1112, {.value = "@companyYear"})};
const TGroup kVersionCheck{Flag("Download", 1135)};
const TGroup kBankCodes{Text("BankaAnaKodu", 1056, {.picker = &Bank}),
    Text("BankaSubeKodu", 1058, {.picker = &BankBranch, .filter = "BankaAnaKodu", .filterField = "BANKAKODU"})};

const TGroup kAnonymising{
    Whole("KayitTipi", 1136, {.value = "2", .choices = &PersonKinds}),
    Text("Kod", 1137),
    Flag("Kilitlensin", 1138, {.control = "cbKilit", .property = "Checked"}),
};

const TGroup kCostPrices{
    Text("StokKodu", 1030, {.picker = &Stock, .control = "STOK_KODU__1", .property = "Text"}),
    Text("GrupKodu", 1106),
    Moment("Tarih1", 1063, {.value = "@yearStart"}),
    Moment("Tarih2", 1064, {.value = "@yearEnd"}),
    Flag("SubelerDahilEdilsin", 1098),
    Text("KOD1", "Kod-1"),
    Text("KOD2", "Kod-2"),
};

const TGroup kSupplierOrders{
    Text("FabrikaKodu", 1073, {.value = "00000", .rule = OtherFactories}),
    Text("Oturum", 1139),
    Text("SaticiKoduKisit", 1140, {.picker = &Account}),
    Text("SaticiIleriKisit", 1141),
    Flag("IhtiyaclarinTumSaticilariGetirilsin", 1142),
    Whole("SaticiKoduBosIhtiyaclar", 1143, {.choices = &SupplierGaps}),
    Text("MrpIleriKisit", 1144),
    Text("StokIleriKisit", 1145),
    Text("SiparisBaslangicNo", 1071),
    Day("SiparisKayitTarihi", 1146),
    Flag("SiparisleriBildirimTarihineAc", 1147),
    Text("StokKodu", 1030, {.picker = &Stock}),
    Text("YapKod", 1148),
    Text("SaticiKodu", 1149, {.picker = &Account}),
    Flag("StokDepoKullan", 1150),
    Whole("StokDepoKodu", 1151),
    Flag("MevcutMrpYedeklensin", 1152),
    Whole("GruplamaSecenegi", 1153, {.choices = &OrderGroups}),
    Whole("GrupDetaySure", 1154),
    Whole("GrupDetaySureTipi", 1155, {.choices = &PeriodUnits}),
};

const TGroup kWorkOrders{
    Text("FabrikaKodu", 1073, {.value = "00000", .rule = OtherFactories}),
    Text("Oturum", 1139),
    Text("StokKodu", 1030, {.picker = &Stock}),
    Text("StokIleriKisit", 1145),
    Text("YapKod", 1148),
    Text("MrpIleriKisit", 1144),
    Text("IsEmriSeriKodu", 1156, {.value = "I"}),
    Text("FasonSeriKodu", 1157, {.value = "F"}),
    Day("KayitTarihi", 1158),
    Flag("ReceteSaklansin", 1159),
    Whole("GirisDepoKodu", 1160),
    Flag("GirisIcinStokDepoKullan", 1161),
    Whole("CikisDepoKodu", 1162),
    Flag("CikisIcinStokDepoKullan", 1163),
    Flag("MevcutMrpYedeklensin", 1152),
    Flag("IhtiyacCikarilmayanBelgelerKapatilsin", 1164),
    Whole("IsEmriGruplamaSecenegi", 1153, {.rule = TopWorkOrders, .choices = &WorkGroups}),
};

const TGroup kLedgerConversion{
    Whole("YilKodu", 1112, {.value = "@year"}),
    Whole("AyKoduBas", 1165, {.value = "@month"}),
    Whole("AyKoduBit", 1166, {.value = "@month"}),
    Day("BazTarihi", 1066),
    Flag("SubelerDahil", 1098),
};

const TGroup kBillAnalysis{
    Text("BaslangicMamul", 1167, {.picker = &Stock}),
    Text("BitisMamul", 1168, {.picker = &Stock}),
    Text("RevizyonNo", 1062, {.picker = &PlanRevision}),
    Whole("BilesenSirasi", 1169, {.choices = &PartOrders}),
};

const TGroup kFromApi{Flag("ApiAratabloMu", 1170)};
const TGroup kByMail{Flag("GonderimSekliEPosta", 1171)};
const TGroup kInternet{Flag("InternetTipliFatura", 1172)};
const TGroup kInvoiceKinds{Whole("EFatBelgeTip", 1173, {.choices = &InvoiceKinds}), Flag("DisTicaretModulunden", 1174)};
const TGroup kWaybillKinds{
    Whole("EIrsBelgeTip", 1173, {.choices = &WaybillKinds}), Flag("FaturalanmisIrsaliyeler", 1175)};
const TGroup kReceiptKinds{Whole("EMustBelgeTip", 1173, {.choices = &ReceiptKinds})};
const TGroup kInvoiceNumbers{
    Text("BasBelgeNo", 1176, {.picker = &Invoice}), Text("BitBelgeNo", 1177, {.picker = &Invoice})};
const TGroup kWaybillNumbers{
    Text("BasBelgeNo", 1176, {.picker = &Waybill}), Text("BitBelgeNo", 1177, {.picker = &Waybill})};
const TGroup kReceiptNumbers{
    Text("BasBelgeNo", 1176, {.picker = &ProducerReceipt}), Text("BitBelgeNo", 1177, {.picker = &ProducerReceipt})};

const TGroup kDocumentRanges{
    Moment("BasTarihi", 1063),
    Moment("BitTarihi", 1064),
    Text("BasCariKod", 1178, {.picker = &MainAccount}),
    Text("BitCariKod", 1179, {.picker = &MainAccount}),
    Text("BasProjeKodu", 1180, {.rule = Projects, .picker = &Project}),
    Text("BitProjeKodu", 1181, {.rule = Projects, .picker = &Project}),
};

const TGroup kBranches{Flag("SubelerDahil", 1098, {.rule = HeadOffice})};
const TGroup kCumulated{Flag("KalemlerKumule", 1182)};
const TGroup kArchiveLines{Flag("SatirdaIskDikkatAlma", 1183)};

const TGroup kInvoiceLines{
    Flag("SatirdaIskDikkatAlma", 1183, {.value = "@ignoresLineDiscounts"}),
    Flag("SiparisBas", 1184),
    Flag("BedelsizIhracat", 1185),
};

const TGroup kWaybillLines{Flag("SiparisBas", 1184), Flag("FiyatBilgiBas", 1186)};
const TGroup kDeliveryAccount{Flag("TeslimCari", 1187, {.rule = DeliveryAccounts})};
const TGroup kArchiveDesign{Text("DizaynNo", 1054, {.picker = &ArchiveDesign})};
const TGroup kInvoiceDesign{Text("DizaynNo", 1054, {.picker = &InvoiceDesign})};
const TGroup kWaybillDesign{Text("DizaynNo", 1054, {.picker = &WaybillDesign})};
const TGroup kReceiptDesign{Text("DizaynNo", 1054, {.picker = &ReceiptDesign})};
const TGroup kForeignAmounts{Flag("DovizliDegerBas", 1188, {.value = "true"})};

const TGroup kCostRun{
    Moment("BaslangicTarihi", 1063),
    Moment("BitisTarihi", 1064),
    Flag("SatIadeIgnore", 1189, {.rule = AverageCosts}),
    Flag("SubeDahil", 1098, {.rule = HasBranches}),
    Text("SafhaAdedi", 1118, {.value = "1"}),
    Text("StokKodu", 1030, {.picker = &Stock, .property = "Text"}),
    Text("GrupKodu", 1106),
    Text("KOD1", "Kod-1"),
    Text("KOD2", "Kod-2"),
    Text("KOD3", "Kod-3"),
    Text("KOD4", "Kod-4"),
    Text("KOD5", "Kod-5"),
};

const TGroup kSlipPosting{
    Text("Ay", 1028, {.value = "01"}),
    Text("Yil", 1112, {.value = "@year"}),
    Whole("Gun", 1026, {.value = "1"}),
    Text("Aciklama", 1051),
    Text("GrupKod1", 1190),
    Text("GrupKod2", 1191),
    Text("FisNo1", 1192),
    Text("FisNo2", 1193),
    Flag("KirilimliAktar", 1194),
    Flag("SubelerDahil", 1098, {.rule = HasBranches}),
    Flag("MamParDahil", 1195),
    Whole("HesapTipi", 1196, {.choices = &AccountKinds}),
    Whole("TurKisit", 1109, {.value = "2", .choices = &SlipLimits}),
};

const TGroup kTransferPosting{
    Text("Yil", 1112, {.value = "@year"}),
    Text("Ay", 1028, {.value = "01"}),
    Whole("TurKisit", 1109, {.value = "2", .choices = &SlipLimits}),
    Whole("MuhTipi", "Muhasebeleştirme Tipi", {.choices = &PostingKinds}),
    Flag("MuhtelifTipHarDahEt", 1197),
    Flag("EntBilMerkezdeOlus", 1198),
    Text("FarkTransferMuhKodu", 1199),
    Whole("CikisHesapTipi", 1200, {.choices = &AccountKinds}),
    Whole("AlisHesapTipi", 1201, {.choices = &AccountKinds}),
};

const TGroup kBankCheck{Text("BnkHesKod", 1061, {.picker = &BankAccount, .property = "Text"})};
const TGroup kIndicator{Text("GostergeKodu", 1202)};

const TGroup kReservations{
    Text("FabrikaKodu", 1073, {.value = "00000", .rule = OtherFactories}),
    Text("DatFisNo", 1203),
    Moment("DatTarih", 1204),
    Moment("DatFiiliTarih", 1205),
    Flag("KendiDeposunaRezerveEt", 1206),
    Text("GirisDepoListesiKisit", 1207),
    Text("CikisDepoListesiKisit", 1208),
    Text("SipNoMask", 1209),
    Moment("SipTeslimTarBaslangic", 1210),
    Moment("SipTeslimTarBitis", 1211),
    Text("StokKoduKisit", 1212),
    Text("StokIleriKisit", 1145),
};

const TGroup kPolicies{
    Whole("basay", 1165, {.value = "@month"}),
    Whole("basyil", 1213, {.value = "@year"}),
    Whole("bitay", 1166, {.value = "@month"}),
    Whole("bityil", 1214, {.value = "@year"}),
    Text("carikod", 1048),
    Text("PoliceNo", 1215),
    Whole("YenilemeNo", 1216, {.value = ""}),
    Flag("ProjeKoduPoliceden", 1217),
    Text("ProjeKodu", 1050),
    Flag("ReferansKoduPoliceden", 1218),
    Text("ReferansKodu", 1219),
    Flag("PlasiyerKoduPoliceden", 1220),
    Text("PlasiyerKodu", 1221),
    Text("DekontSerisi", 1222),
    Text("Aciklama", 1051),
};

const std::map<int, TJob> kJobs{
    {1, {"MrpParam.", {&kMrpPlan}}},
    {2, {"MRP.", {&kMrpRun}}},
    {3, {"Stokmaliyet.", {&kStockCosts}}},
    {4, {"MaliyetMuhasebesi.", {&kCostAccounting}}},
    {5, {"Doviz.", {&kRates}}},
    {6, {"StokHareketKontrol.", {&kStockCheck}}},
    {7, {"Iup.", {&kProductionPlan}}},
    {8, {"EBelge.", {&kBoxDates, &kBoxes}}},
    {11, {"CariHareketKontrol.", {&kAccountCheck}}},
    {12, {"DbIndexMaintance.", {&kIndexes}}},
    {14, {"YevmiyeKontrol.", {&kJournalCheck}}},
    {15, {"VersionCheck.", {&kVersionCheck}}},
    {16, {"BankaKodGunc.", {&kBankCodes}}},
    {18, {"KVKKAnonimlestirme.", {&kAnonymising}}},
    {19, {"stkmal.", {&kCostPrices}}},
    {20, {"SipPrm.", {&kSupplierOrders}}},
    {21, {"IsEmPrm.", {&kWorkOrders}}},
    {22, {"MuhasebeDovizCevrim.", {&kLedgerConversion}}},
    {24, {"AcikReceteAnalizi.", {&kBillAnalysis}}},
    {25, {"EBelge.", {&kBoxDates}}},
    {26, {"EBelge.", {&kBoxDates, &kBoxes}}},
    {29,
        {"eArPrm.",
            {&kFromApi, &kByMail, &kInternet, &kInvoiceNumbers, &kDocumentRanges, &kBranches, &kCumulated,
                &kArchiveLines, &kDeliveryAccount, &kArchiveDesign, &kForeignAmounts}}},
    {30, {"eArPrm.", {&kFromApi, &kInternet, &kInvoiceNumbers, &kDocumentRanges, &kDeliveryAccount}}},
    {31,
        {"eInvPrm.",
            {&kFromApi, &kInvoiceKinds, &kInvoiceNumbers, &kDocumentRanges, &kBranches, &kInvoiceLines, &kCumulated,
                &kDeliveryAccount, &kInvoiceDesign, &kForeignAmounts}}},
    {32, {"eInvPrm.", {&kFromApi, &kInvoiceKinds, &kInvoiceNumbers, &kDocumentRanges, &kBranches, &kDeliveryAccount}}},
    {33,
        {"eDisPrm.",
            {&kFromApi, &kWaybillKinds, &kWaybillNumbers, &kDocumentRanges, &kBranches, &kWaybillLines, &kCumulated,
                &kDeliveryAccount, &kWaybillDesign, &kForeignAmounts}}},
    {34, {"eDisPrm.", {&kFromApi, &kWaybillKinds, &kWaybillNumbers, &kDocumentRanges, &kBranches, &kDeliveryAccount}}},
    {35,
        {"eProPrm.",
            {&kReceiptNumbers, &kDocumentRanges, &kBranches, &kReceiptKinds, &kCumulated, &kReceiptDesign,
                &kForeignAmounts}}},
    {36, {"eProPrm.", {&kReceiptNumbers, &kDocumentRanges, &kReceiptKinds, &kBranches}}},
    {38, {"prmMal.", {&kCostRun}}},
    {39, {"prmMuh.", {&kSlipPosting}}},
    {40, {"prmMuh.", {&kTransferPosting}}},
    {41, {"prmBnkHarKont.", {&kBankCheck}}},
    {42, {"prmGosterge.", {&kIndicator}}},
    {45, {"MamRez.", {&kReservations}}},
    {46, {"", {&kPolicies}}},
};
}
