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

const TGroup kMrpPlan{
    {.name = "BaslangicTarihi", .type = valdatetime, .value = "@today", .caption = 1063},
    {.name = "BitisTarihi", .type = valdatetime, .value = "@today", .caption = 1064},
    {.name = "PlanlamaTipi", .type = valinteger, .value = "0", .caption = 1065, .choices = &PlanKinds},
    {.name = "BazTarihi", .type = valdatetime, .value = "@today", .caption = 1066},
    {.name = "BaslangicOncesiSipTarih", .type = valdatetime, .value = "@today", .caption = 1067},
    {.name = "UrunTipi", .type = valinteger, .value = "1", .caption = 1068, .choices = &ProductKinds},
    {.name = "Aciklama", .type = valstring, .caption = 1051},
    {.name = "SadeceOnayliSiparisler", .type = valBoolean, .value = "false", .caption = 1069},
    {.name = "SiparisBazindaAyrim", .type = valBoolean, .value = "true", .caption = 1070, .rule = Never},
    {.name = "BaslangicSiparisNo", .type = valstring, .caption = 1071},
    {.name = "BitisSiparisNo", .type = valstring, .caption = 1072},
    {.name = "FabrikaKodu", .type = valstring, .value = "00000", .caption = 1073, .rule = OtherFactories},
    {.name = "Siparis", .type = valinteger, .value = "0", .caption = 1074, .choices = &OrderKinds},
    {.name = "SiparisRevizyonTutSaha", .type = valinteger, .value = "0", .caption = 1075},
};

const TGroup kMrpRun{
    {.name = "BASTAR", .type = valdatetime, .value = "@today", .caption = 1063},
    {.name = "BITTAR", .type = valdatetime, .value = "@today", .caption = 1064},
    {.name = "MinStokBak", .type = valBoolean, .value = "false", .caption = 1076},
    {.name = "BakKont", .type = valBoolean, .value = "false", .caption = 1077},
    {.name = "MamKont", .type = valBoolean, .value = "false", .caption = 1078},
    {.name = "IsEmriKont", .type = valBoolean, .value = "false", .caption = 1079},
    {.name = "SipKont", .type = valBoolean, .value = "false", .caption = 1080},
    {.name = "TalepKontrol", .type = valBoolean, .value = "false", .caption = 1081},
    {.name = "GnlYapKodDestek", .type = valBoolean, .value = "false", .caption = 1082, .rule = Variants},
    {.name = "YapKodKontrol", .type = valBoolean, .value = "false", .caption = 1083, .rule = Variants},
    {.name = "EslesenMevcutBelgeMiktarArttir", .type = valBoolean, .value = "false", .caption = 1084},
    {.name = "IleriTarihliBelgelerledeEsles", .type = valBoolean, .value = "false", .caption = 1085},
    {.name = "IsEmriRecetesiKontrolEdilsin", .type = valBoolean, .value = "false", .caption = 1086},
    {.name = "BaslangicTarihindenOncekiBelgelerDahilEdilsin", .type = valBoolean, .value = "false", .caption = 1087},
    {.name = "PlanliSiparisIcinIsEmriAcilmasin", .type = valBoolean, .value = "false", .caption = 1088},
    {.name = "BelgeEslesmedeKumulasyonKontrol", .type = valBoolean, .value = "false", .caption = 1089},
    {.name = "KapasiteKullanimlariKontrolEdilsin", .type = valBoolean, .value = "false", .caption = 1090},
    {.name = "KapasiteDengelemeYapilsin", .type = valBoolean, .value = "true", .caption = 1091},
    {.name = "KapasiteIhtiyaclariBolunsun", .type = valinteger, .value = "3", .caption = 1092, .choices = &Splittings},
    {.name = "VardiyaPlanNo", .type = valstring, .caption = 1093},
    {.name = "FazlaMesaiKullanilsin", .type = valBoolean, .value = "true", .caption = 1094},
    {.name = "FabrikaKodu", .type = valstring, .value = "00000", .caption = 1073, .rule = OtherFactories},
    {.name = "Detayli", .type = valBoolean, .value = "true", .text = "Detaylı", .rule = Never},
    {.name = "IsEmrHaricNoBas", .type = valstring, .caption = 1095, .rule = Never},
    {.name = "IsEmrHaricNoBit", .type = valstring, .caption = 1096, .rule = Never},
};

const TGroup kStockCosts{
    {.name = "BasTarih", .type = valdatetime, .value = "@today", .caption = 1063},
    {.name = "BitTarih", .type = valdatetime, .value = "@today", .caption = 1064},
    {.name = "YillikIslemYapilacak", .type = valBoolean, .value = "true", .caption = 1097},
    {.name = "SubelerDahil", .type = valBoolean, .value = "false", .caption = 1098},
    {.name = "SubeBazMaliyetHesapla", .type = valBoolean, .value = "false", .caption = 1099},
    {.name = "MaliyetMerkezSubeKodu", .type = valinteger, .value = "0", .caption = 1100},
    {.name = "DonguSayisi", .type = valinteger, .value = "1", .caption = 1101},
    {.name = "SatIadeDonemORtFiyDegerlen", .type = valBoolean, .value = "false", .caption = 1102},
    {.name = "EkMaliyetDagitim", .type = valBoolean, .value = "true", .caption = 1103},
    {.name = "SerbestDagitimlarDahilEdilmesin", .type = valBoolean, .value = "false", .caption = 1104},
    {.name = "YapKodBazindaMaliyet", .type = valBoolean, .value = "false", .caption = 1105, .rule = Variants},
    {.name = "StokKodu", .type = valstring, .caption = 1030},
    {.name = "GrupKodu", .type = valstring, .caption = 1106},
    {.name = "Kod_1", .type = valstring, .caption = 1107},
    {.name = "Kod_2", .type = valstring, .caption = 1108},
    {.name = "SQLWhereCaluse", .type = valstring, .text = "SQLWhereCaluse"},
    {.name = "TurKisitlamasi", .type = valinteger, .value = "0", .caption = 1109, .choices = &CostLimits},
    {.name = "ProjeBazindaMaliyet", .type = valBoolean, .value = "false", .caption = 1110, .rule = Projects},
    {.name = "OncekiDonem", .type = valBoolean, .value = "false", .caption = 1111},
};

const TGroup kCostAccounting{
    {.name = "AyKodu", .type = valinteger, .value = "@month", .caption = 1028},
    {.name = "YilKodu", .type = valinteger, .value = "@year", .caption = 1112},
    {.name = "YillikIslemYapilacak", .type = valBoolean, .value = "false", .caption = 1097},
    {.name = "HazirlikYapilacak", .type = valBoolean, .value = "true", .caption = 1113},
    {.name = "MahsupOlusturulacak", .type = valBoolean, .value = "false", .caption = 1114},
    {.name = "FarkMahsupOlusturulacak", .type = valBoolean, .value = "false", .caption = 1115},
    {.name = "FarkMahsupAyKodu", .type = valinteger, .value = "1", .caption = 1116},
    {.name = "PaylastirmaHasTutar", .type = valinteger, .value = "0.000001", .caption = 1117},
    {.name = "GenelSafhaSayisi", .type = valinteger, .value = "5", .caption = 1118},
};

const TGroup kRates{
    {.name = "DovizTarihi", .type = valdatetime, .value = "@today", .caption = 1119},
    {.name = "GununTarihiniKullan", .type = valBoolean, .value = "true", .caption = 1120},
};

const TGroup kStockCheck{
    {.name = "BaslangicStokKodu",
        .type = valstring,
        .caption = 1121,
        .picker = &Stock,
        .control = "STOK_KODU__1",
        .property = "Text"},
    {.name = "BitisStokKodu",
        .type = valstring,
        .caption = 1122,
        .picker = &Stock,
        .control = "STOK_KODU__2",
        .property = "Text"},
};

const TGroup kProductionPlan{
    {.name = "IsEmriTeslimTarihiAralikAlt",
        .type = valdatetime,
        .value = "@today",
        .caption = 1123,
        .control = "dtpIsemriTesTarBas",
        .property = "DateTime"},
    {.name = "IsEmriTeslimTarihiAralikUst",
        .type = valdatetime,
        .value = "@today",
        .caption = 1124,
        .control = "dtpIsemriTesTarBit",
        .property = "DateTime"},
    {.name = "BaslangicTarihi", .type = valDate, .value = "@today", .caption = 1063},
    {.name = "BaslangicSaati", .type = valTime, .value = "@time", .caption = 1125},
    {.name = "ModelAdi",
        .type = valstring,
        .value = "Varsayılan Model",
        .caption = 1126,
        .control = "cbb1",
        .property = "Value"},
    {.name = "FabrikaKodu",
        .type = valstring,
        .value = "00000",
        .caption = 1073,
        .rule = OtherFactories,
        .control = "PlantControl",
        .property = "lPlantCode.Text"},
    {.name = "TamamiTransferEdilmisIslerGetirilsin",
        .type = valBoolean,
        .value = "false",
        .caption = 1127,
        .control = "chkRezerveGetir",
        .property = "Checked"},
    {.name = "UAKKaydiBulunanIslerGetirilsin",
        .type = valBoolean,
        .value = "false",
        .caption = 1128,
        .control = "chkUAKliIsemriGetir",
        .property = "Checked"},
    {.name = "SqlKisit", .type = valstring, .caption = 1129, .control = "vwkstInv", .property = "FullData"},
    {.name = "IsEmriKaynagiTipi", .type = valinteger, .value = "0", .caption = 1130, .choices = &WorkSources},
    {.name = "MrpSonucGuncelle", .type = valBoolean, .value = "false", .caption = 1131},
};

const TGroup kBoxDates{
    {.name = "BasTarih", .type = valdatetime, .value = "@today", .caption = 1063, .control = "dtFatBegin"},
    {.name = "BitTarih", .type = valdatetime, .value = "@today", .caption = 1064, .control = "dtFatEnd"},
};

const TGroup kBoxes{
    {.name = "BelgeBoxType", .type = valinteger, .value = "2", .text = "Tip", .rule = Never},
    {.name = "TumSubeler", .type = valBoolean, .value = "false", .caption = 1132, .control = "chbTumSubeler"},
};

const TGroup kAccountCheck{
    {.name = "CariKod",
        .type = valstring,
        .caption = 1048,
        .picker = &Account,
        .control = "CariKodControl",
        .property = "Text"},
};

const TGroup kIndexes{
    {.name = "TableName", .type = valstring, .caption = 1133},
    {.name = "UpdateStats", .type = valBoolean, .value = "true", .caption = 1134},
};

const TGroup kJournalCheck{
    {.name = "SubeDahil", .type = valBoolean, .value = "false", .caption = 1098},
    {.name = "YilKodu", .type = valinteger, .value = "@companyYear", .caption = 1112},
};

const TGroup kVersionCheck{
    {.name = "Download", .type = valBoolean, .value = "false", .caption = 1135},
};

const TGroup kBankCodes{
    {.name = "BankaAnaKodu", .type = valstring, .caption = 1056, .picker = &Bank},
    {.name = "BankaSubeKodu",
        .type = valstring,
        .caption = 1058,
        .picker = &BankBranch,
        .filter = "BankaAnaKodu",
        .filterField = "BANKAKODU"},
};

const TGroup kAnonymising{
    {.name = "KayitTipi", .type = valinteger, .value = "2", .caption = 1136, .choices = &PersonKinds},
    {.name = "Kod", .type = valstring, .caption = 1137},
    {.name = "Kilitlensin",
        .type = valBoolean,
        .value = "false",
        .caption = 1138,
        .control = "cbKilit",
        .property = "Checked"},
};

const TGroup kCostPrices{
    {.name = "StokKodu",
        .type = valstring,
        .caption = 1030,
        .picker = &Stock,
        .control = "STOK_KODU__1",
        .property = "Text"},
    {.name = "GrupKodu", .type = valstring, .caption = 1106},
    {.name = "Tarih1", .type = valdatetime, .value = "@yearStart", .caption = 1063},
    {.name = "Tarih2", .type = valdatetime, .value = "@yearEnd", .caption = 1064},
    {.name = "SubelerDahilEdilsin", .type = valBoolean, .value = "false", .caption = 1098},
    {.name = "KOD1", .type = valstring, .text = "Kod-1"},
    {.name = "KOD2", .type = valstring, .text = "Kod-2"},
};

const TGroup kSupplierOrders{
    {.name = "FabrikaKodu", .type = valstring, .value = "00000", .caption = 1073, .rule = OtherFactories},
    {.name = "Oturum", .type = valstring, .caption = 1139},
    {.name = "SaticiKoduKisit", .type = valstring, .caption = 1140, .picker = &Account},
    {.name = "SaticiIleriKisit", .type = valstring, .caption = 1141},
    {.name = "IhtiyaclarinTumSaticilariGetirilsin", .type = valBoolean, .value = "false", .caption = 1142},
    {.name = "SaticiKoduBosIhtiyaclar", .type = valinteger, .value = "0", .caption = 1143, .choices = &SupplierGaps},
    {.name = "MrpIleriKisit", .type = valstring, .caption = 1144},
    {.name = "StokIleriKisit", .type = valstring, .caption = 1145},
    {.name = "SiparisBaslangicNo", .type = valstring, .caption = 1071},
    {.name = "SiparisKayitTarihi", .type = valDate, .value = "@today", .caption = 1146},
    {.name = "SiparisleriBildirimTarihineAc", .type = valBoolean, .value = "false", .caption = 1147},
    {.name = "StokKodu", .type = valstring, .caption = 1030, .picker = &Stock},
    {.name = "YapKod", .type = valstring, .caption = 1148},
    {.name = "SaticiKodu", .type = valstring, .caption = 1149, .picker = &Account},
    {.name = "StokDepoKullan", .type = valBoolean, .value = "false", .caption = 1150},
    {.name = "StokDepoKodu", .type = valinteger, .value = "0", .caption = 1151},
    {.name = "MevcutMrpYedeklensin", .type = valBoolean, .value = "false", .caption = 1152},
    {.name = "GruplamaSecenegi", .type = valinteger, .value = "0", .caption = 1153, .choices = &OrderGroups},
    {.name = "GrupDetaySure", .type = valinteger, .value = "0", .caption = 1154},
    {.name = "GrupDetaySureTipi", .type = valinteger, .value = "0", .caption = 1155, .choices = &PeriodUnits},
};

const TGroup kWorkOrders{
    {.name = "FabrikaKodu", .type = valstring, .value = "00000", .caption = 1073, .rule = OtherFactories},
    {.name = "Oturum", .type = valstring, .caption = 1139},
    {.name = "StokKodu", .type = valstring, .caption = 1030, .picker = &Stock},
    {.name = "StokIleriKisit", .type = valstring, .caption = 1145},
    {.name = "YapKod", .type = valstring, .caption = 1148},
    {.name = "MrpIleriKisit", .type = valstring, .caption = 1144},
    {.name = "IsEmriSeriKodu", .type = valstring, .value = "I", .caption = 1156},
    {.name = "FasonSeriKodu", .type = valstring, .value = "F", .caption = 1157},
    {.name = "KayitTarihi", .type = valDate, .value = "@today", .caption = 1158},
    {.name = "ReceteSaklansin", .type = valBoolean, .value = "false", .caption = 1159},
    {.name = "GirisDepoKodu", .type = valinteger, .value = "0", .caption = 1160},
    {.name = "GirisIcinStokDepoKullan", .type = valBoolean, .value = "false", .caption = 1161},
    {.name = "CikisDepoKodu", .type = valinteger, .value = "0", .caption = 1162},
    {.name = "CikisIcinStokDepoKullan", .type = valBoolean, .value = "false", .caption = 1163},
    {.name = "MevcutMrpYedeklensin", .type = valBoolean, .value = "false", .caption = 1152},
    {.name = "IhtiyacCikarilmayanBelgelerKapatilsin", .type = valBoolean, .value = "false", .caption = 1164},
    {.name = "IsEmriGruplamaSecenegi",
        .type = valinteger,
        .value = "0",
        .caption = 1153,
        .rule = TopWorkOrders,
        .choices = &WorkGroups},
};

const TGroup kLedgerConversion{
    {.name = "YilKodu", .type = valinteger, .value = "@year", .caption = 1112},
    {.name = "AyKoduBas", .type = valinteger, .value = "@month", .caption = 1165},
    {.name = "AyKoduBit", .type = valinteger, .value = "@month", .caption = 1166},
    {.name = "BazTarihi", .type = valDate, .value = "@today", .caption = 1066},
    {.name = "SubelerDahil", .type = valBoolean, .value = "false", .caption = 1098},
};

const TGroup kBillAnalysis{
    {.name = "BaslangicMamul", .type = valstring, .caption = 1167, .picker = &Stock},
    {.name = "BitisMamul", .type = valstring, .caption = 1168, .picker = &Stock},
    {.name = "RevizyonNo", .type = valstring, .caption = 1062, .picker = &PlanRevision},
    {.name = "BilesenSirasi", .type = valinteger, .value = "0", .caption = 1169, .choices = &PartOrders},
};

const TGroup kFromApi{
    {.name = "ApiAratabloMu", .type = valBoolean, .value = "false", .caption = 1170},
};

const TGroup kByMail{
    {.name = "GonderimSekliEPosta", .type = valBoolean, .value = "false", .caption = 1171},
};

const TGroup kInternet{
    {.name = "InternetTipliFatura", .type = valBoolean, .value = "false", .caption = 1172},
};

const TGroup kInvoiceKinds{
    {.name = "EFatBelgeTip", .type = valinteger, .value = "0", .caption = 1173, .choices = &InvoiceKinds},
    {.name = "DisTicaretModulunden", .type = valBoolean, .value = "false", .caption = 1174},
};

const TGroup kWaybillKinds{
    {.name = "EIrsBelgeTip", .type = valinteger, .value = "0", .caption = 1173, .choices = &WaybillKinds},
    {.name = "FaturalanmisIrsaliyeler", .type = valBoolean, .value = "false", .caption = 1175},
};

const TGroup kReceiptKinds{
    {.name = "EMustBelgeTip", .type = valinteger, .value = "0", .caption = 1173, .choices = &ReceiptKinds},
};

const TGroup kInvoiceNumbers{
    {.name = "BasBelgeNo", .type = valstring, .caption = 1176, .picker = &Invoice},
    {.name = "BitBelgeNo", .type = valstring, .caption = 1177, .picker = &Invoice},
};

const TGroup kWaybillNumbers{
    {.name = "BasBelgeNo", .type = valstring, .caption = 1176, .picker = &Waybill},
    {.name = "BitBelgeNo", .type = valstring, .caption = 1177, .picker = &Waybill},
};

const TGroup kReceiptNumbers{
    {.name = "BasBelgeNo", .type = valstring, .caption = 1176, .picker = &ProducerReceipt},
    {.name = "BitBelgeNo", .type = valstring, .caption = 1177, .picker = &ProducerReceipt},
};

const TGroup kDocumentRanges{
    {.name = "BasTarihi", .type = valdatetime, .value = "@today", .caption = 1063},
    {.name = "BitTarihi", .type = valdatetime, .value = "@today", .caption = 1064},
    {.name = "BasCariKod", .type = valstring, .caption = 1178, .picker = &MainAccount},
    {.name = "BitCariKod", .type = valstring, .caption = 1179, .picker = &MainAccount},
    {.name = "BasProjeKodu", .type = valstring, .caption = 1180, .rule = Projects, .picker = &Project},
    {.name = "BitProjeKodu", .type = valstring, .caption = 1181, .rule = Projects, .picker = &Project},
};

const TGroup kBranches{
    {.name = "SubelerDahil", .type = valBoolean, .value = "false", .caption = 1098, .rule = HeadOffice},
};

const TGroup kCumulated{
    {.name = "KalemlerKumule", .type = valBoolean, .value = "false", .caption = 1182},
};

const TGroup kArchiveLines{
    {.name = "SatirdaIskDikkatAlma", .type = valBoolean, .value = "false", .caption = 1183},
};

const TGroup kInvoiceLines{
    {.name = "SatirdaIskDikkatAlma", .type = valBoolean, .value = "@ignoresLineDiscounts", .caption = 1183},
    {.name = "SiparisBas", .type = valBoolean, .value = "false", .caption = 1184},
    {.name = "BedelsizIhracat", .type = valBoolean, .value = "false", .caption = 1185},
};

const TGroup kWaybillLines{
    {.name = "SiparisBas", .type = valBoolean, .value = "false", .caption = 1184},
    {.name = "FiyatBilgiBas", .type = valBoolean, .value = "false", .caption = 1186},
};

const TGroup kDeliveryAccount{
    {.name = "TeslimCari", .type = valBoolean, .value = "false", .caption = 1187, .rule = DeliveryAccounts},
};

const TGroup kArchiveDesign{
    {.name = "DizaynNo", .type = valstring, .caption = 1054, .picker = &ArchiveDesign},
};

const TGroup kInvoiceDesign{
    {.name = "DizaynNo", .type = valstring, .caption = 1054, .picker = &InvoiceDesign},
};

const TGroup kWaybillDesign{
    {.name = "DizaynNo", .type = valstring, .caption = 1054, .picker = &WaybillDesign},
};

const TGroup kReceiptDesign{
    {.name = "DizaynNo", .type = valstring, .caption = 1054, .picker = &ReceiptDesign},
};

const TGroup kForeignAmounts{
    {.name = "DovizliDegerBas", .type = valBoolean, .value = "true", .caption = 1188},
};

const TGroup kCostRun{
    {.name = "BaslangicTarihi", .type = valdatetime, .value = "@today", .caption = 1063},
    {.name = "BitisTarihi", .type = valdatetime, .value = "@today", .caption = 1064},
    {.name = "SatIadeIgnore", .type = valBoolean, .value = "false", .caption = 1189, .rule = AverageCosts},
    {.name = "SubeDahil", .type = valBoolean, .value = "false", .caption = 1098, .rule = HasBranches},
    {.name = "SafhaAdedi", .type = valstring, .value = "1", .caption = 1118},
    {.name = "StokKodu", .type = valstring, .caption = 1030, .picker = &Stock, .property = "Text"},
    {.name = "GrupKodu", .type = valstring, .caption = 1106},
    {.name = "KOD1", .type = valstring, .text = "Kod-1"},
    {.name = "KOD2", .type = valstring, .text = "Kod-2"},
    {.name = "KOD3", .type = valstring, .text = "Kod-3"},
    {.name = "KOD4", .type = valstring, .text = "Kod-4"},
    {.name = "KOD5", .type = valstring, .text = "Kod-5"},
};

const TGroup kSlipPosting{
    {.name = "Ay", .type = valstring, .value = "01", .caption = 1028},
    {.name = "Yil", .type = valstring, .value = "@year", .caption = 1112},
    {.name = "Gun", .type = valinteger, .value = "1", .caption = 1026},
    {.name = "Aciklama", .type = valstring, .caption = 1051},
    {.name = "GrupKod1", .type = valstring, .caption = 1190},
    {.name = "GrupKod2", .type = valstring, .caption = 1191},
    {.name = "FisNo1", .type = valstring, .caption = 1192},
    {.name = "FisNo2", .type = valstring, .caption = 1193},
    {.name = "KirilimliAktar", .type = valBoolean, .value = "false", .caption = 1194},
    {.name = "SubelerDahil", .type = valBoolean, .value = "false", .caption = 1098, .rule = HasBranches},
    {.name = "MamParDahil", .type = valBoolean, .value = "false", .caption = 1195},
    {.name = "HesapTipi", .type = valinteger, .value = "0", .caption = 1196, .choices = &AccountKinds},
    {.name = "TurKisit", .type = valinteger, .value = "2", .caption = 1109, .choices = &SlipLimits},
};

const TGroup kTransferPosting{
    {.name = "Yil", .type = valstring, .value = "@year", .caption = 1112},
    {.name = "Ay", .type = valstring, .value = "01", .caption = 1028},
    {.name = "TurKisit", .type = valinteger, .value = "2", .caption = 1109, .choices = &SlipLimits},
    {.name = "MuhTipi", .type = valinteger, .value = "0", .text = "Muhasebeleştirme Tipi", .choices = &PostingKinds},
    {.name = "MuhtelifTipHarDahEt", .type = valBoolean, .value = "false", .caption = 1197},
    {.name = "EntBilMerkezdeOlus", .type = valBoolean, .value = "false", .caption = 1198},
    {.name = "FarkTransferMuhKodu", .type = valstring, .caption = 1199},
    {.name = "CikisHesapTipi", .type = valinteger, .value = "0", .caption = 1200, .choices = &AccountKinds},
    {.name = "AlisHesapTipi", .type = valinteger, .value = "0", .caption = 1201, .choices = &AccountKinds},
};

const TGroup kBankCheck{
    {.name = "BnkHesKod", .type = valstring, .caption = 1061, .picker = &BankAccount, .property = "Text"},
};

const TGroup kIndicator{
    {.name = "GostergeKodu", .type = valstring, .caption = 1202},
};

const TGroup kReservations{
    {.name = "FabrikaKodu", .type = valstring, .value = "00000", .caption = 1073, .rule = OtherFactories},
    {.name = "DatFisNo", .type = valstring, .caption = 1203},
    {.name = "DatTarih", .type = valdatetime, .value = "@today", .caption = 1204},
    {.name = "DatFiiliTarih", .type = valdatetime, .value = "@today", .caption = 1205},
    {.name = "KendiDeposunaRezerveEt", .type = valBoolean, .value = "false", .caption = 1206},
    {.name = "GirisDepoListesiKisit", .type = valstring, .caption = 1207},
    {.name = "CikisDepoListesiKisit", .type = valstring, .caption = 1208},
    {.name = "SipNoMask", .type = valstring, .caption = 1209},
    {.name = "SipTeslimTarBaslangic", .type = valdatetime, .value = "@today", .caption = 1210},
    {.name = "SipTeslimTarBitis", .type = valdatetime, .value = "@today", .caption = 1211},
    {.name = "StokKoduKisit", .type = valstring, .caption = 1212},
    {.name = "StokIleriKisit", .type = valstring, .caption = 1145},
};

const TGroup kPolicies{
    {.name = "basay", .type = valinteger, .value = "@month", .caption = 1165},
    {.name = "basyil", .type = valinteger, .value = "@year", .caption = 1213},
    {.name = "bitay", .type = valinteger, .value = "@month", .caption = 1166},
    {.name = "bityil", .type = valinteger, .value = "@year", .caption = 1214},
    {.name = "carikod", .type = valstring, .caption = 1048},
    {.name = "PoliceNo", .type = valstring, .caption = 1215},
    {.name = "YenilemeNo", .type = valinteger, .caption = 1216},
    {.name = "ProjeKoduPoliceden", .type = valBoolean, .value = "false", .caption = 1217},
    {.name = "ProjeKodu", .type = valstring, .caption = 1050},
    {.name = "ReferansKoduPoliceden", .type = valBoolean, .value = "false", .caption = 1218},
    {.name = "ReferansKodu", .type = valstring, .caption = 1219},
    {.name = "PlasiyerKoduPoliceden", .type = valBoolean, .value = "false", .caption = 1220},
    {.name = "PlasiyerKodu", .type = valstring, .caption = 1221},
    {.name = "DekontSerisi", .type = valstring, .caption = 1222},
    {.name = "Aciklama", .type = valstring, .caption = 1051},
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
