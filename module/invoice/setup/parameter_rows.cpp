/*
 * Lays out the sales and the purchase parameter screens as data: arrays of rows that name a page,
 * a card or a control with its message numbers, its column and its rule. TParametreFrm takes the
 * joined list of its side and makes the controls in exactly that order. So a control goes into the
 * last group before it and a group onto the last page before it, even if these stand in another
 * array. Rules refer to controls by their names, not by their columns. The arrays are constant,
 * and each call of the two functions at the end answers a fresh copy.
 */
#include "module/invoice/setup/parameter_rows.h"

// ---- what lists offer

static constexpr TParamItem Risk[] = {{"H", 5250}, {"E", 5251}, {"C", 5252}};
// "H" stands first here. TParamCombo falls back to "H" for a value it does not know, and a closed
// list shows its first item, so both cases look alike.
static constexpr TParamItem UnitSource[] = {{"H", 2783}, {"E", 2784}, {"D", 2785}};
// Without an "H" in the list, a value that is not among these codes shows as the first item, "G".
static constexpr TParamItem UnitGroup[] = {
    {"G", 2262}, {"1", 2263}, {"2", 2264}, {"3", 2265}, {"4", 2266}, {"5", 2267}, {"6", 500}};
// The rules on Dimensions ask for "EkalanKul=E", so the code "E" has to stay; "H" and "B" both
// close those controls.
static constexpr TParamItem ExtraField[] = {{"H", 2786}, {"E", 2309}, {"B", 2310}};
// NameCosts adds the company's cost names by position, so item 1 must stay cost 1, item 2 cost 2
// and item 3 cost 3, with "0" in front. A new item in between would shift the names.
static constexpr TParamItem Stopaj[] = {{"0", 5170}, {"1", 717}, {"2", 721}, {"3", 5077}};
// Bound to the same positions as Stopaj. The rules of the controls below it list the codes "123",
// so a further code would leave them closed until it is added there.
static constexpr TParamItem Accommodation[] = {{"0", 5468}, {"1", 717}, {"2", 721}, {"3", 5077}};
static constexpr TParamItem SalesAccount[] = {{"0", -2084}, {"1", 9695}, {"2", 9696}, {"3", 9697}, {"4", 9698},
    {"5", 9699}, {"6", 9700}, {"7", 9701}, {"8", 9702}};
// KeepEntrySorting works with two of these codes: it accepts "M" and otherwise stores "G" where
// lines must keep their order. Both have to stay in this list and in the one for purchases.
static constexpr TParamItem SalesOrder[] = {{"G", 859}, {"K", 860}, {"U", 861}, {"R", 862}, {"O", 863}, {"D", 864},
    {"I", 865}, {"T", 2135}, {"P", 2147}, {"1", 2167}, {"2", 1907}, {"4", 2850}, {"5", 1058}, {"6", 1575}, {"M", 5012}};
// The sales list without "P", "5" and "6". If the purchase row held one of these, the list would
// show "G", as it has no "H" to fall back to.
static constexpr TParamItem PurchaseOrder[] = {{"G", 859}, {"K", 860}, {"U", 861}, {"R", 862}, {"O", 863}, {"D", 864},
    {"I", 865}, {"T", 2135}, {"1", 2167}, {"2", 1907}, {"4", 2850}, {"M", 5012}};
// Text number 0 makes the list show the third value as it is written. The stored code is the
// position and not the number: choosing 100 stores "3".
static constexpr TParamItem Divisor[] = {{"1", 0, "1"}, {"2", 0, "10"}, {"3", 0, "100"}, {"4", 0, "1000"}};
// Here code and shown number are the same. KacIskonto gives Yes("3"), so an old "E" in its column
// is shown as 3.
static constexpr TParamItem Steps[] = {
    {"1", 0, "1"}, {"2", 0, "2"}, {"3", 0, "3"}, {"4", 0, "4"}, {"5", 0, "5"}, {"6", 0, "6"}};
// The code counts the digits of the shown number: "4" is 1000. With Yes("4") on kacdijityuvarlama
// an old "E" shows as 1000.
static constexpr TParamItem Rounding[] = {
    {"1", 0, "1"}, {"2", 0, "10"}, {"3", 0, "100"}, {"4", 0, "1000"}, {"5", 0, "10000"}, {"6", 0, "100000"}};
static constexpr TParamItem RateKind[] = {{"1", 855}, {"2", 856}, {"3", 857}, {"4", 858}};
// The rule of CariEditSilme on the sales screen asks for "caribol=H", so it is open for the first
// item and closed for the other two.
static constexpr TParamItem Split[] = {{"H", 2805}, {"E", 804}, {"K", 2806}};
// "K" must remain the last item: OfferDueDateByCondition removes the last one when conditions are
// not applied, and adds "K" at the end again when they are.
static constexpr TParamItem OrderDue[] = {{"E", 1085}, {"H", 1086}, {"K", 5260}};
// "H" is an ordinary code in this list, the eighth. Because TParamCombo looks for "H" first, a
// value it does not know shows as that item and not as "A". "E" is a code as well, so a row with
// this list must not set Yes.
static constexpr TParamItem CostKind[] = {{"A", 866}, {"B", 867}, {"C", 868}, {"D", 869}, {"E", 870}, {"F", 871},
    {"G", 872}, {"H", 873}, {"I", 874}, {"J", 875}, {"K", 876}, {"L", 877}, {"M", 878}, {"N", 879}, {"O", 880},
    {"P", 881}, {"Q", 882}, {"R", 883}, {"S", 884}, {"T", 885}};
// These four show the same messages as the items "H" to "K" of CostKind, but are stored as "1" to
// "4", so the two lists cannot stand in for each other.
static constexpr TParamItem SalesPrice[] = {{"1", 873}, {"2", 874}, {"3", 875}, {"4", 876}};
static constexpr TParamItem PurchasePrice[] = {{"1", 3012}, {"2", 3013}, {"3", 3014}, {"4", 3015}};
static constexpr TParamItem GrossNet[] = {{"B", 1074}, {"N", 1075}};
// "0" is the value without a place: the rules "gbKosGrp=123" leave it out, and Off("0") stores it
// when conditions are switched off.
static constexpr TParamItem GroupPlace[] = {{"0", 3023}, {"1", 3024}, {"2", 3025}, {"3", 3026}};
// "B" is also what Off stores in gbIskPolitika while the group conditions are closed, so the code
// has to stay.
static constexpr TParamItem GroupPolicy[] = {{"B", 3031}, {"K", 3032}};
static constexpr TParamItem VariantField[] = {{"1", 4482}, {"2", 4483}, {"3", 4484}, {"4", 4485}};
// Serves two lists that have no column of their own: cmbCariBaziTev and cmbAmbalajUygulamasi. Each
// shares the name of its setting with the box that opens it.
static constexpr TParamItem UserField[] = {
    {"1", 4486}, {"2", 4487}, {"3", 4488}, {"4", 4489}, {"5", 4490}, {"6", 4491}, {"7", 4492}, {"8", 4493}};
// The codes of the two sides do not overlap: sales have 1, 3 and 6, purchases 2, 4 and 7. Both
// sides use the control name cbSatirAc, and a choice there makes FollowUp call ShowNotes.
static constexpr TParamItem SalesKinds[] = {{"1", 18}, {"3", 22}, {"6", 30}};
static constexpr TParamItem PurchaseKinds[] = {{"2", 20}, {"4", 24}, {"7", 32}};
// Fields of a serial number that may hold what medicines and machines need.
static constexpr TParamItem SerialFieldOrStock[] = {{"", -2084}, {"STOK_KODU", 500}, {"SERI_NO", 9690}, {"ACIK1", 9691},
    {"SERI_NO_3", 9692, "", 4}, {"SERI_NO_4", 9693, "", 8}, {"ACIK2", 1593}, {"ACIK3", 1594},
    {"ACIKLAMA_4", 1595, "", 16}, {"ACIKLAMA_5", 1596, "", 32}, {"BARKOD", 9694, "", 64},
    {"SON_KULLANMA_TARIHI", 5784, "", 2}};
// The list above without STOK_KODU. The fourth value is a bit of OPSIYONEL_SAHALAR: with 6 (2 + 4)
// the items SON_KULLANMA_TARIHI and SERI_NO_3 are offered, while those with 8, 16, 32 and 64 are
// left out. Items without a bit are always there. A field added to one list usually belongs in the
// other as well, with the same bit.
static constexpr TParamItem SerialField[] = {{"", -2084}, {"SERI_NO", 9690}, {"ACIK1", 9691},
    {"SERI_NO_3", 9692, "", 4}, {"SERI_NO_4", 9693, "", 8}, {"ACIK2", 1593}, {"ACIK3", 1594},
    {"ACIKLAMA_4", 1595, "", 16}, {"ACIKLAMA_5", 1596, "", 32}, {"BARKOD", 9694, "", 64},
    {"SON_KULLANMA_TARIHI", 5784, "", 2}};

// The pickers stand before the rows that use them, since objects of one file are initialised from
// top to bottom. The last text is a condition on the table: only depots whose SUBE_KODU equals
// k_sube() qualify.
static const TPickerDef Depots{
    "STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#694"}}, "#9244", "SUBE_KODU = k_sube()"};
// Shared by the account fields of several arrays. AGM='M' narrows the choice for all of them, so a
// change here reaches waybills, returns and export accounts alike.
static const TPickerDef Accounts{"MUPLAN", {{"HESAP_KODU", "#1341"}, {"HS_ADI", "#1342"}}, "#9251", "AGM='M'"};
static const TPickerDef References{"MUHAREF", {{"GRUP_KOD", "#2762"}, {"GRUP_ISIM", "#731"}}, "#1931"};

// ---- groups that both screens have

static constexpr TParamRow Units[] = {Group("BirimGrp", 9622),
    Check("FARKLI_BIRIMDEN_GIRIS", 746, "FARKLI_BIRIMDEN_GIRI").OnSales(),
    Check("FARKLI_BIRIMDEN_GIRIS", 759, "FARKLI_BIRIMDEN_GIRI").OnPurchases(),
    List("olcubirimi", 9623, UnitSource, "OLCUBIRIMITABLODAN").When("FARKLI_BIRIMDEN_GIRIS"),
    List("cbGrupKod", 2562, UnitGroup, "OLCUBIRIMKODU").When("FARKLI_BIRIMDEN_GIRIS"),
    Check("Fiyatbirimisor", 2231).When("FARKLI_BIRIMDEN_GIRIS !FiyatOlcuBr"), Check("FarkFiyatDeg", 839, "C_YEDEK9"),
    Check("FiyatOlcuBr", 4886).When("FarkFiyatDeg !Fiyatbirimisor")};
// Needs leaves chkBarkodSeri out altogether in a company without serial numbers, whereas When
// would show it closed. FATURADA_SERI_VARMI is also part of the rule of KosulKoduFatseri on
// ConditionPage, a page further on.
static constexpr TParamRow Serials[] = {Group("SeriGrp", 9624), Check("BARKODDOSYADANMI", 767),
    Check("chkBarkodSeri", 5287, "BARKODSERIDENMI").Needs("@Serials"), Check("FATURADA_SERI_VARMI", 771)};
// Both lower boxes follow URET_RECETE. They have no Keeps, so unticking it unticks them too, and
// ticking it again does not bring the ticks back.
static constexpr TParamRow Recipes[] = {Group("ReceteGrp", 9625), Check("URET_RECETE", 764),
    Check("c_yedek4", 1382).Unticked("").When("URET_RECETE"),
    Check("bakiyekadargetir", 2303).Unticked("").When("URET_RECETE")};
// Each box names a setting with Setting instead of a column of the parameter table. They have no
// rules among themselves: chkEnterHepsi neither ticks nor closes the others.
static constexpr TParamRow EnterStops[] = {Group("EnterGrp", 22330), Check("chkEnterDepo", 22331).Setting("ENTERDEPO"),
    Check("chkEnterBirim", 22332).Setting("ENTERBIRIM"), Check("chkEnterEkAlan", 22333).Setting("ENTEREKALAN"),
    Check("chkEnterMalFazlasi", 22334).Setting("ENTERMALFAZLASI"),
    Check("chkEnterIskonto", 22335).Setting("ENTERISKONTO"), Check("chkEnterDoviz", 22336).Setting("ENTERDOVIZ"),
    Check("chkEnterKdv", 22337).Setting("ENTERKDV"), Check("chkEnterTarih", 22338).Setting("ENTERTARIH"),
    Check("chkEnterFiyatGec", 22345).Setting("ENTERFIYATGEC"),
    Check("chkEnterHepsi", 22339).Setting("ENTERHEPSI").Hint(22340)};
// Without c_yedek1 the list cbo_Stopaj is not just closed: Off("0") stores "0". hizmetdepo has no
// Off and keeps its number. On the purchase screen the group grpBinekOto, on another page, depends
// on c_yedek1 as well, so the box must not be renamed here alone.
static const TParamRow Services[] = {Group("HizmetGrp", 9626), Check("c_yedek1", 1364),
    Number("hizmetdepo", 1365).When("c_yedek1 @LocalDepots").Picks("reh_hizmetdepo", Depots).Opens(4, 70, "DEPO"),
    Check("HizmetMuhDetay", 5513).When("c_yedek1 @LocalDepots"),
    List("cbo_Stopaj", 5169, Stopaj, "STOPAJUYGULAMASI").When("c_yedek1").Off("0")};
// Changing EkalanKul from "E" to "B" unticks the boxes that depend on it; the divisor list only
// shows its first item and keeps what is stored. Two boxes clash with others elsewhere:
// EBAT_GIRILECEK with mussatsip, which WhyNot refuses, and IKINCI_MIKTAR_GIRILSIN with
// ISKONTO5_HESAPLANSINMI, where FollowUp unticks the former.
static constexpr TParamRow Dimensions[] = {Group("EkAlanGrp", 9628), List("EkalanKul", 1058, ExtraField, "EK_ALAN"),
    Check("EBAT_GIRILECEK", 774).When("EkalanKul=E"), Check("EBAT_TUTULSUN", 776).When("EkalanKul=E"),
    Check("MIKTARNETLESTIRILSIN", 2168).When("EkalanKul=E").OnPurchases(),
    List("cbo_EBATLAR_KACA_BOLUNSUN", 775, Divisor, "EBATLAR_KACA_BOLUNSU").When("EkalanKul=E"),
    Check("EBATHACIM", 5511, "EBATHACIMHESAPLA"), Check("c_yedek2", 1367),
    Check("IKINCI_MIKTAR_GIRILSIN", 782, "IKINCI_MIKTAR_GIRILS")};
// FARKLI_TESLIM_YERI also opens TeslimCariYuklemeGunuHesapla on OrderPage. That one is not
// indented, because the box it depends on stands in another card.
static constexpr TParamRow DeliveryPlace[] = {Group("TeslimGrp", 9632), Check("FARKLI_TESLIM_YERI", 791),
    Check("SATIRBAZITESLIMCARI", 2175).When("FARKLI_TESLIM_YERI")};
// Choosing "0" in cbo_Konaklama stores "0" in KONVERORAN through Off. The two account lists have
// no Off: they show their first item while closed and come back with the stored account.
static constexpr TParamRow Accommodations[] = {Group("KonaklamaGrp", 9635),
    List("cbo_Konaklama", 5466, Accommodation, "KONAKLAMA"),
    Number("KONVERORAN", 5467).When("cbo_Konaklama=123").Off("0").Between(0, 100, 5469),
    List("KonaklamaVergiHesabi", 5772, SalesAccount, "KONVERHES").When("cbo_Konaklama=123"),
    List("KonaklamaVergiIadeHesabi", 5773, SalesAccount, "KONVERIADEHES").When("cbo_Konaklama=123")};
// The five lists need both the box cbIlac and a company with serial numbers. Without them the
// stored fields stay as they are, since the lists have no Off. The second group in this array
// holds boxes that depend on nothing.
static constexpr TParamRow Medicines[] = {Group("IlacGrp", 9636), Check("cbIlac", 5780, "ILACFATURASI"),
    List("cmbIlacUrunNumarasi", 5781, SerialFieldOrStock, "URUNNO").When("cbIlac @Serials"),
    List("cmbIlacLotNo", 5782, SerialFieldOrStock, "PARTINO").When("cbIlac @Serials"),
    List("cmbIlacSeriNo", 5783, SerialFieldOrStock, "SIRANO").When("cbIlac @Serials"),
    List("cmbIlacSKT", 5784, SerialFieldOrStock, "SONKULTAR").When("cbIlac @Serials"),
    List("cmbIlacUretTarihi", 5785, SerialFieldOrStock, "URETTAR").When("cbIlac @Serials"), Group("UygulamaGrp", 9637),
    Check("dbHalFat", 5071, "HALFATURASI"), Check("dbGekap", 5092, "GEKAP"),
    Check("dbSarjUygulamasi", 5680, "SARJFATURASI")};
// The list needs no Off: while DOVIZ_TAKIP is not ticked it shows "1" and the column keeps the
// kind chosen before.
static constexpr TParamRow Currencies[] = {Group("DovizGrp", 9638), Check("DOVIZ_TAKIP", 799),
    List("cbo_Doviz_takibi", 800, RateKind, "DOVIZ_TAKIP_HANGISI").When("DOVIZ_TAKIP")};
// On the sales screen SalesAccounts follows and starts with a box before its first group, so that
// box, DBCheckBox1, stands in VadeGrp too.
static constexpr TParamRow DueDates[] = {
    Group("VadeGrp", 9639), Check("VADE_GUN", 801), Check("VADE_TAR", 802).When("VADE_GUN")};
// Has no group of its own on purpose of its place: these fields fall into the last group of the
// array before, SatisEkSorgu for sales and AlisEkSorgu for purchases. The rule of that group
// closes them, and as they have no rule themselves, their texts are kept.
static constexpr TParamRow FieldNames[] = {Text("SAT_ACIKLAR1", 1372, "ACIKLAR1"),
    Text("SAT_ACIKLAR2", 1373, "ACIKLAR2"), Text("SAT_ACIKLAR3", 1374, "ACIKLAR3"),
    Text("SAT_ACIKLAR4", 1375, "ACIKLAR4"), Text("SAT_ACIKLAR5", 1376, "ACIKLAR5"),
    Text("SAT_ACIKLAR6", 1377, "ACIKLAR6"), Text("SAT_ACIKLAR7", 1378, "ACIKLAR7"),
    Text("SAT_ACIKLAR8", 1379, "ACIKLAR8"), Text("aciklar9", 1380), Text("aciklar10", 1381), Text("aciklar11", 3958),
    Text("aciklar12", 3959), Text("aciklar13", 3960), Text("aciklar14", 3961), Text("aciklar15", 3962),
    Text("aciklar16", 3963)};
// In a company without ledger references the first box is closed and unticked. RefKod comes after
// it, so the same pass of ApplyRules already finds it unticked and closes the field, whose code is
// kept.
static const TParamRow ReferenceCodes[] = {Group("ReferansGrp", 9669),
    Check("Referans", 1904, "C_YEDEK11").When("@LedgerReferences"),
    Text("RefKod", 1344).When("Referans").Picks("MuhRefKodRehBtn", References).Opens(12, 6, "grup_kod")};

// ---- pages that both screens have

static constexpr TParamRow SharedPages[] = {Page("TabSheet4", 2565, 9605).OnSales(),
    Page("TabSheet3", 2565, 9605).OnPurchases(), Group("SatirAciklamaGrp", 9646), Check("c_yedek3", 1370),
    Group("satirekgrup", 2566).When("c_yedek3"), Choice("cbSatirAc", 1257, SalesKinds).OnSales(),
    Choice("cbSatirAc", 1257, PurchaseKinds).OnPurchases(), Note("aciklama1", 917), Note("aciklama2", 918),
    Note("aciklama3", 919), Note("aciklama4", 2567), Note("aciklama5", 2568), Note("aciklama6", 2569),
    Note("aciklama7", 2570), Note("aciklama8", 2571), Note("aciklama9", 2572), Note("aciklama10", 2573),

    Page("Tab_iskonto", 709), Group("GenelIskontoGrp", 9647), Check("GENEL_ISKONTO1", 708, "ISKONTO3"),
    Text("ISKONTO3_TANIM", 0).Beside().When("GENEL_ISKONTO1"), Check("GENEL_ISKONTO2", 710, "ISKONTO4"),
    Text("ISKONTO4_TANIM", 0).Beside().When("GENEL_ISKONTO2"), Check("GENEL_ISKONTO3", 712, "ISKONTO5"),
    Text("ISKONTO5_TANIM", 0).Beside().When("GENEL_ISKONTO3"),
    Check("ISKONTO5_HESAPLANSINMI", 714, "ISKONTO5_HESAPLANSI").When("GENEL_ISKONTO3").Told(848),
    Check("BOLGF_HERSATIR", 840).When("GENEL_ISKONTO3"), Check("BFISK_ILK", 715).When("GENEL_ISKONTO3"),
    Group("SatirIskontoGrp", 9648), Check("MAL_BAZI_ISKONTOSU", 704),
    List("KacIskonto", 2120, Steps, "KADEMELI").Yes("3").When("MAL_BAZI_ISKONTOSU"),
    Check("YUZDE_SORULSUN", 705).When("MAL_BAZI_ISKONTOSU"),
    Check("ADET_ISKONTOSU", 706).When("MAL_BAZI_ISKONTOSU").Told(847).OnSales(),
    Check("IskFarkliHesap", 2169, "ISKFARKLIHESAP"), Group("MalFazlasiGrp", 9649),
    Check("MAL_FAZLASI_ISKONTOSU", 700, "MAL_FAZLASI_ISKONTO"),
    Check("MAL_FAZLASI_KDVSI", 701).When("MAL_FAZLASI_ISKONTOSU"),
    Check("MAL_FAZLASI_KDVSI_BRUT_NET", 702, "MALFAZKDVSIBRUTNET")
        .When("MAL_FAZLASI_ISKONTOSU")
        .Keeps()
        .Ticked("B")
        .Unticked("N"),

    Page("Tab_EkMaliyet", 711), Group("EkMaliyet1Grp", 717), Check("FAT_ALTM1_VARMI", 717),
    Text("Fat_altm1_tanim", 0).Beside().When("FAT_ALTM1_VARMI"),
    Check("FAT_ALTM1_HESAPLANSINMI", 719, "FAT_ALTM1_HESAPLANSI").When("FAT_ALTM1_VARMI"),
    Number("FAT_ALTM1_HESAPLA_KDV_ORANI", 720, "NAKLIYE_KDV_ORANI").When("FAT_ALTM1_VARMI").Between(0, 100),
    Group("EkMaliyet2Grp", 721), Check("FAT_ALTM2_VARMI", 721),
    Text("FAT_ALTM2_TANIM", 0).Beside().When("FAT_ALTM2_VARMI"),
    Check("FAT_ALTM2_HESAPLANSINMI", 723, "FAT_ALTM2_HESAPLANSI").When("FAT_ALTM2_VARMI"),
    Number("SIGORTA_FON_ORANI", 724).When("FAT_ALTM2_VARMI").Between(0, 1000),
    List("fon_brut_net", 1073, GrossNet).When("FAT_ALTM2_VARMI"),
    Number("SIGORTA_FON_KDV_ORANI", 726, "SIGORTA_FON_KDV_ORAN").When("FAT_ALTM2_VARMI").Between(0, 100),
    Group("EkMaliyet3Grp", 5077), Check("FAT_ALTM3_VARMI", 5077),
    Text("FAT_ALTM3_TANIM", 0).Beside().When("FAT_ALTM3_VARMI"),
    Number("FAT_ALTM3_KDVORAN", 5750).When("FAT_ALTM3_VARMI").Between(0, 100), Group("TevkifatGrp", 9651),
    Number("tevkifatPay", 2162, "TEVKIFATORANIPAY").Between(0, 100),
    Number("TevkifatPayda", 0, "TEVKIFATORANIPAYDA").Beside().Between(0, 100),
    Check("chbCariBaziTev", 3930).Setting("TEVKIFATCARIBAZINDA").OnSales(),
    List("cmbCariBaziTev", 9652, UserField).Setting("TEVKIFATCARIBAZINDA").When("chbCariBaziTev").OnSales(),
    Check("TEV_KDV_KOD_DEGIS", 4936), Link("BtnKdvKod", 4935).When("TEV_KDV_KOD_DEGIS"),
    Check("TEV_RISKEDAHILETME", 5271).When("cmbRisk=EC").OnSales(), Group("YuvarlamaGrp", 9653),
    List("kacdijityuvarlama", 1813, Rounding, "C_YEDEK12").Yes("4"), Number("FAT_ALT_LIMIT", 3304).AtLeast(0).Amount(),
    Number("SINIRYILI", 21993).Between(0, 2999).Hint(21994), Number("FAT_ALT_LIMIT_ONCEKI", 21995).AtLeast(0).Amount(),
    Check("OTV", 2109, "C_YEDEK13").OnPurchases(),

    Page("Tab_ozelKod", 713), Group("OzelKod1Grp", 9734), Check("OZEL_KOD1", 728),
    Check("Ozelkod1_tablodanmi", 1950, "MUSTMALBAZIFIAT").When("OZEL_KOD1"),
    Group("Pnl_OzelKod1", 888).When("OZEL_KOD1"), Text("OZEL_KOD1_SECIM11", 9655),
    List("cbo_fiyat1", 0, SalesPrice, "OZEL_KOD1_SECIM12").Beside().OnSales(),
    List("cbo_fiyat1", 0, PurchasePrice, "OZEL_KOD1_SECIM12").Beside().OnPurchases(), Text("OZEL_KOD1_SECIM21", 9655),
    List("cbo_fiyat2", 0, SalesPrice, "OZEL_KOD1_SECIM22").Beside().OnSales(),
    List("cbo_fiyat2", 0, PurchasePrice, "OZEL_KOD1_SECIM22").Beside().OnPurchases(), Text("OZEL_KOD1_SECIM31", 9655),
    List("cbo_fiyat3", 0, SalesPrice, "OZEL_KOD1_SECIM32").Beside().OnSales(),
    List("cbo_fiyat3", 0, PurchasePrice, "OZEL_KOD1_SECIM32").Beside().OnPurchases(), Text("OZEL_KOD1_SECIM41", 9655),
    List("cbo_fiyat4", 0, SalesPrice, "OZEL_KOD1_SECIM42").Beside().OnSales(),
    List("cbo_fiyat4", 0, PurchasePrice, "OZEL_KOD1_SECIM42").Beside().OnPurchases(), Group("OzelKod2Grp", 9735),
    Check("OZEL_KOD2", 729), Check("ozelkod2_tablodanmi", 1906, "C_YEDEK15").When("OZEL_KOD2"),
    Check("KOD2_ZORLASIN", 730, "KOD2_ZORLANSIN").When("OZEL_KOD2"), Group("AciklamaGrp", 731),
    Check("ACIKLAMA_CB", 731, "ACIKLAMA"), Check("ACIK_ZORLANSIN", 732).When("ACIKLAMA_CB"),
    Check("dbMusSipAcikTekrar", 733, "ACIK_TEKRAR").When("ACIKLAMA_CB").Keeps().OnSales(),

    Page("Tab_FaturaKDV", 718), Group("KdvGrp", 9658), Check("KDV_DH", 734), Check("KDV_SORULSUN", 735),
    Check("KDVDEGIS", 742), Check("KDV_DAHILDE_ONCE_KDV_DUSULSUN", 739, "KDVDAHILONCEKDVDUSUL"),
    Check("KDVHARICBRUTNET", 5051), Check("KDVEKLENSIN", 838), Group("KdvCariGrp", 9659), Check("KDV_AYRILSIN", 736),
    Check("KDV_VADE_TAR", 738).When("KDV_AYRILSIN"), Text("KDV_OZEL_KODU", 737).When("KDV_AYRILSIN").OnSales(),
    Text("KDV_OZEL_KODU", 727).When("KDV_AYRILSIN").OnPurchases(), Text("KdvCKodMaske", 2282).When("KDV_AYRILSIN"),
    Check("DBCheckBox13", 2809, "OTV_AYRILSIN"), Check("KdvFarkAy", 1903, "C_YEDEK10"), Group("KdvSifirlamaGrp", 9660),
    Check("GECICI_KDV_SIFIRLAMA", 740), Text("KOD2_SKOD", 741).Opens(1, 43, "ozelkod"),
    Check("GEC_KDV_SIF_EKMAL", 5751).When("GECICI_KDV_SIFIRLAMA")};

// SSIPMAZ and ASIPMAZ carry the same caption but are two controls, each with its own row
// IADETESMIK. Ticking SIPARISFIFO makes FollowUp tick SIPDEPOKODKULLAN as well; unticking takes
// both away. SipOnayAcilsin stands on a different column on each side: the sales column C_YEDEK18
// belongs to mussatsip. FARKLISUBESIPSEVK has Keeps, so it stays ticked even where the branch is
// no head office of depots and the box is closed.
static constexpr TParamRow OrderPage[] = {Page("Tab_FaturaSiparis", 722), Group("SiparisTakipGrp", 9662),
    Check("FAT_SIPARIS_TAKIBI", 743), Check("SSIPMAZ", 745).OnSales(),
    Check("IADETESMIK", 4925).When("SSIPMAZ").OnSales(), Check("ASIPMAZ", 745).OnPurchases(),
    Check("IADETESMIK", 5863).When("ASIPMAZ").OnPurchases(), Check("irsfatengelle", 2066), Check("SIPARISFIFO", 754),
    Check("SIPDEPOKODKULLAN", 5774).When("SIPARISFIFO"), Check("chkSipAcKapaAcilsin", 4933, "SIPKAPA"),
    Check("SIPLIERSALIYEDE_MUDAHALE_ETME", 750, "SIP_IRS_MUDAHALE_ETM"), Check("SIPKURGUNCELLE", 3060).OnSales(),
    Check("SIPKURGUNCELLE", 753).OnPurchases(), List("cmbSiparisVade", 1940, OrderDue, "C_YEDEK20"),
    Group("FazlaTeslimatGrp", 9663), Check("c_yedek6", 1410),
    Number("FazTesOran", 2575).When("c_yedek6").Between(0, 1000), Check("FazTesOranKont", 5918).When("c_yedek6"),
    Group("SiparisKayitGrp", 9664), Check("STOK_AYIR", 744).OnSales(), Check("SIPKN", 748), Check("SIPHERTES", 749),
    Check("DBCheckBox8", 2576, "SIPMALIYET"), Check("mussatsip", 549, "C_YEDEK18").Told(3372).OnSales(),
    Check("SipOnayAcilsin", 1961, "ALISLAR_BASILSIN").OnSales(),
    Check("SipOnayAcilsin", 1961, "C_YEDEK18").OnPurchases(), Group("SevkiyatGrp", 9665),
    Check("TeslimCariYuklemeGunuHesapla", 5456, "YUKGUNTESCARI").When("FARKLI_TESLIM_YERI"),
    Check("YuklemeGunuFirmaTakvimeGoreHesapla", 5457, "YUKGUNFIRMATAK"),
    Check("FARKLISUBESIPSEVK", 9666).When("@HeadOfficeOfDepots").Keeps().OnSales()};

// Unticking Kosul_uygula runs down the page: satirbazikosul is unticked and closes
// KosulKoduFatseri, gbKosGrp goes to "0", and so gbIskPolitika goes to "B" and cbGrupMalF is
// unticked. The radio groups are cards of their own beside KosulGrp. kosuldegis follows
// Kosul_uygula for sales only.
static constexpr TParamRow ConditionPage[] = {Page("tsKosul", 3029), Group("KosulGrp", 9678),
    Check("Kosul_uygula", 1902, "C_YEDEK16"), Check("satirbazikosul", 2564).When("Kosul_uygula"),
    Check("KosulKoduFatseri", 2275).When("satirbazikosul FATURADA_SERI_VARMI"),
    Check("kosuldegis", 2434, "KOSULDEGISMESIN").When("Kosul_uygula").OnSales(),
    Check("kosuldegis", 2434, "KOSULDEGISMESIN").OnPurchases(),
    Radio("gbKosGrp", 3027, GroupPlace, "KOSGRUPUYGULAMAYERI").When("Kosul_uygula").Off("0"),
    Radio("gbIskPolitika", 3030, GroupPolicy, "GRPKOSISKPOLITIKA").When("Kosul_uygula gbKosGrp=123").Off("B"),
    Group("GrupKosulGrp", 9679), Check("cbGrupMalF", 3028, "GRPKOSMALFBAG").When("Kosul_uygula gbKosGrp=123")};

// chkTecTer exists on the purchase screen only. Holds passes over names it cannot find, so for
// sales the word "chkTecTer" closes nothing. The buttons repeat it beside their own box, because
// that box has Keeps: it stays ticked when chkTecTer is taken away and would leave the button
// open. OpenWindow knows the buttons by these names, and the captions 2581 and 2582 change places
// between the two sides.
static const TParamRow AccountGroups[] = {Group("TecilTerkinGrp", 9674),
    Check("chkTecTer", 3964, "TECTERKULLAN").OnPurchases(),
    Text("TecTerKdvKodu", 2580).When("chkTecTer").Picks("tecterrehbtn", Accounts).Opens(12, 2, "HESAP_KODU"),
    Text("TecTerOTVKodu", 2307).When("chkTecTer").Picks("RehberBtn1", Accounts).Opens(12, 2, "HESAP_KODU"),
    Check("chbTecilTerkin", 5392, "TECTERDETAY").When("chkTecTer").Keeps(),
    Link("btnTecilTerkin", 9650).When("chkTecTer chbTecilTerkin"), Group("IhracKayitliGrp", 9675),
    Text("BorcluKdvKodu", 3969)
        .When("chkTecTer")
        .Picks("borclukdvrehbtn", Accounts)
        .Opens(12, 2, "HESAP_KODU")
        .OnSales(),
    Text("BorcluKdvKodu", 3965)
        .When("chkTecTer")
        .Picks("borclukdvrehbtn", Accounts)
        .Opens(12, 2, "HESAP_KODU")
        .OnPurchases(),
    Text("BorcluOtvKodu", 2308).When("chkTecTer").Picks("RehberBtn2", Accounts).Opens(12, 2, "HESAP_KODU").OnSales(),
    Text("BorcluOtvKodu", 3966)
        .When("chkTecTer")
        .Picks("RehberBtn2", Accounts)
        .Opens(12, 2, "HESAP_KODU")
        .OnPurchases(),
    Check("chbIhrKdvDet", 5396, "IHRKDVDETAY").When("chkTecTer").Keeps().OnSales(),
    Check("chbIhrKdvDet", 5397, "IHRKDVDETAY").When("chkTecTer").Keeps().OnPurchases(),
    Link("btnIhrKdvDet", 9650).When("chkTecTer chbIhrKdvDet"), Group("KurFarkiGrp", 9676),
    Text("KDVBorcKodu", 2581).When("chkTecTer").Picks("RehberBtn4", Accounts).Opens(12, 2, "HESAP_KODU").OnSales(),
    Text("KDVBorcKodu", 2582).When("chkTecTer").Picks("RehberBtn4", Accounts).Opens(12, 2, "HESAP_KODU").OnPurchases(),
    Check("chbIhrKurBorcDet", 5393, "IHRKURKDVBORCDET").When("chkTecTer").Keeps(),
    Link("btnIhrKurKDVBorc", 9650).When("chkTecTer chbIhrKurBorcDet"),
    Text("KDValacakkodu", 2582).When("chkTecTer").Picks("RehberBtn3", Accounts).Opens(12, 2, "HESAP_KODU").OnSales(),
    Text("KDValacakkodu", 2581)
        .When("chkTecTer")
        .Picks("RehberBtn3", Accounts)
        .Opens(12, 2, "HESAP_KODU")
        .OnPurchases(),
    Check("chbIhrKurAlDet", 5394, "IHRKURKDVALDET").When("chkTecTer").Keeps(),
    Link("btnIhrKurAlacak", 9650).When("chkTecTer chbIhrKurAlDet")};

// ---- the screens

static constexpr TParamRow SalesStart[] = {Page("Tab_Genel1", 842, 9600), Group("StokBakiyeGrp", 9620),
    Check("EKSI_BAKIYE_GOSTERIM", 755), Check("EKSIDE_CIKMA", 770).When("EKSI_BAKIYE_GOSTERIM"),
    Check("TarihselBakiye", 5411).When("EKSI_BAKIYE_GOSTERIM"), Group("RiskGrp", 9621),
    List("cmbRisk", 5253, Risk, "MUSTERI_RISK_UYARISI"),
    Check("musteri_risk_borcalac", 1860, "C_YEDEK13").Unticked("").When("cmbRisk=EC")};
// Ends with a page row, so that Dimensions, which is joined next, opens Tab_Genel2.
static constexpr TParamRow SalesLists[] = {Group("ListeGrp", 9627),
    List("cbo_Siralama", 763, SalesOrder, "SIRALAMA_TURU"), Check("siralamasor", 2563, "SIRALAMASORULSUN"),
    Check("STOK_LOKAL_DEPO", 769), Check("IRS_ODEME_GUN_TAKIBI", 762),

    Page("Tab_Genel2", 843, 9601)};
// IrsParcala needs kept waybills that are not posted: ticking IRS_CARI or unticking IrsSakla
// unticks it. IRSKN has the same rule and is cleared likewise, although it is never seen. WhyNot
// may refuse to untick IrsSakla. The last group lies on Tab_Genel3, where the next four arrays
// continue.
static constexpr TParamRow SalesWaybills[] = {Group("IrsaliyeGrp", 9629), Check("IRS_CARI", 785),
    Check("IrsSakla", 2081, "IRSSAKLANSIN"), Check("IrsParcala", 2313, "IRSALIYEPARCALAMA").When("IrsSakla !IRS_CARI"),
    Check("IRSKN", 2330).When("IrsSakla !IRS_CARI").Hidden(), Group("KayitGrp", 9630), Check("GETIRME_SIRASI", 2030),
    Check("SATIS_DEPO_KODU", 780), Check("BRUT_GECSIN", 784).Told(852),

    Page("Tab_Genel3", 844, 9602), Group("FiyatGrp", 9631), Check("SATIR_BAZI_FIAT", 788),
    Check("SATISTA_FIATA_MUDAHALE_ETME", 795, "SAT_FIATA_MUD_ETME"),
    Check("ISK_VADE_MUDAHALE", 796).When("SATISTA_FIATA_MUDAHALE_ETME"), Check("FIAT_KONTROLU", 792),
    Number("FIAT_ORANI_DUSUK", 794).When("FIAT_KONTROLU").Between(0, 100),
    Number("FIAT_ORANI_YUKSEK", 793).When("FIAT_KONTROLU").Between(0, 100)};
// cbHizliTahVadeliOdeTip needs both boxes, but its indent comes from the first word of the rule
// alone. Another order of the words would change the place only if the first one stood in another
// card or further down.
static constexpr TParamRow SalesCollections[] = {Group("FaturalamaGrp", 9633), Check("BAZTSOR", 787),
    Check("IRS_TARIHI_KALSIN", 790), Check("TOPLU_DEPO", 797), Check("DBCheckBox6", 2311, "OZELHESAPKONTROL"),
    Check("kaplama", 783).Told(1899), Group("TahsilatGrp", 9634), Check("cbKplFatCari", 3114, "KAPALIFATURACARI"),
    Check("cbHizliTahsilat", 3115, "HIZLITAHSILAT"),
    Check("cbHizliTahVadeliOdeTip", 5270, "HIZTAHODETIPKULLAN").When("cbHizliTahsilat cbKplFatCari"),
    Check("cbMuhtelifHizliTahsilat", 5472, "MUHTELIFHIZLITAHSILAT")};
// A single page row in an array of its own, because Currencies and DueDates, which both screens
// share, have to stand between it and SalesAccounts.
static constexpr TParamRow SalesFourth[] = {Page("Tab_genel4", 845, 9603)};
// CariEditSilme is open only while caribol is "H" and KDV_AYRILSIN, a box of SharedPages, is not
// ticked. Ticking either way out unticks it. SatisEkSorgu must remain the last group, because
// FieldNames is joined right behind and fills it.
static constexpr TParamRow SalesAccounts[] = {Check("DBCheckBox1", 1160, "ALIS_PRM_AYRI"), Group("MiktarGrp", 9640),
    Check("FIAT_DEGISIM", 806), Check("TUTARDAN_BIRIM_FIATA", 757), Check("BENZIN", 810),
    Check("MIKTAR_BIR_GELSIN", 798), Group("CariGrp", 9641), List("caribol", 9642, Split, "CARIDE_BOLUNSUN"),
    Check("CariEditSilme", 1864, "C_YEDEK14").When("caribol=H !KDV_AYRILSIN").Hint(1863), Check("SABISKMALBAZ", 812),
    Check("C_YEDEK8", 1466), Check("cbAlisIadeDetayli", 5671, "ALISIADEDET"),
    Check("cbMuhtelifCariKaydet", 5736, "MUHTELIFCARIKAYDET"), Group("TesvikGrp", 9643),
    Check("cbYatirimTesvik", 9644, "YATIRIMTESVIK"),
    List("cmbYTBMakineID", 5899, SerialField, "YTBMAKINEID").When("cbYatirimTesvik @Serials"),
    List("cmbYTBMakineSiraNo", 5900, SerialField, "YTBMAKINESIRANO").When("cbYatirimTesvik @Serials"),
    Check("cbIDIS", 5912, "IDISFATURASI"),

    Page("TabSheet1", 674, 9604), Group("EkSahaGrp", 9645), Check("SATISTAEK", 807), Check("asgariazami", 2060),
    Check("BarkodluIslem", 2276), List("cbAsortiSakla", 4291, VariantField).Setting("ASORTISAHA").When("@Variants"),
    Group("SatisEkSorgu", 3957).When("SATISTAEK")};
// The field is not made at all in a company without several VAT rates, so code that looks for it
// has to expect null. TevkifatIade also hangs on KDVDEGIS without a rule: WhyNot refuses it while
// KDVDEGIS is not ticked, and FollowUp unticks it when KDVDEGIS goes.
static const TParamRow SalesReturns[] = {Group("TevkifatIadeGrp", 9661), Check("TevkifatIade", 5296),
    Text("TevkifatIadeKDVKod", 5297)
        .Needs("@SeveralVat")
        .When("TevkifatIade")
        .Required()
        .Picks("TevkifatIadeKDVRehBtn", Accounts)
        .Opens(12, 2, "HESAP_KODU")};
// Opens the page on which ReferenceCodes and the first groups of SalesApplications stand as well.
static constexpr TParamRow SalesMore[] = {Page("Tab_fatEk2", 846), Group("KontrolGrp", 9667),
    Check("SIPTE_STOK_KONT", 830), Check("SF_FIAT0", 833), Check("MINKONT", 837, "MIKKONT"),
    Check("FACIK_KUL", 835).Told(886), Check("AMBNO_TAKIBI1", 1859, "AMBNO_TAKIBI"),
    Check("DBCheckBox12", 2800, "CARIYE_ISK_YAZILSIN"), Group("MaliyetFiyatGrp", 9668), Check("SATISFIAT_DOVFIAT", 815),
    Check("DBCheckBox3", 1939, "C_YEDEK19"), Check("DBCheckBox9", 2577, "IRSMALIYET")};
// Column names are no guide to the meaning here: chbZRaporu is stored in TRANSIT_IRS, and
// lokaldepoonay in ISKONTO3_ORANLANSIN. The box and the list for packaging share the setting
// AMBALAJUYGULAMASI. The page row at the end is filled by AccountGroups and SalesExports, which
// follow.
static constexpr TParamRow SalesApplications[] = {Group("OtvGrp", 9670), Check("Otv_Sifir", 2279, "OTV_SIFIRLAMA"),
    Text("OtvSifir", 2280, "OTV_SIFIR_KOD2").Opens(1, 43, "ozelkod"), Check("IHR_OTV", 4013, "IHR_OTV_HESAPLA"),
    Text("IHROTVHESAP", 4014, "IHR_OTV_HESAP_KOD2").Opens(1, 43, "ozelkod"), Group("OzelUygulamaGrp", 9637),
    Check("DBCheckBox2", 829, "OZEL_NAKLIYE"), Check("DBCheckBox5", 2332, "KONSINYE"),
    Check("DBCheckBox7", 2347, "KERESTE"), Check("DBCheckBox11", 809, "ALTIN"),
    Check("chbZRaporu", 4421, "TRANSIT_IRS"), Check("DBCheckBox14", 4437, "OKCBILGI"),
    Check("chbAmbalajUygulamasi", 4927).Setting("AMBALAJUYGULAMASI"),
    List("cmbAmbalajUygulamasi", 4928, UserField).Setting("AMBALAJUYGULAMASI").When("chbAmbalajUygulamasi"),

    Page("TabSheet2", 1905), Group("TransferGrp", 9671), Check("DEP_TRANS_CARIYE", 760), Check("DEPODA_ISKONTO", 766),
    Check("c_yedek7", 1465), Check("DEP_SIPNO", 747), Check("DAT_TESAYRI", 3062).When("DEP_SIPNO"),
    Check("DBCheckBox10", 2579, "DATMALIYET"), List("cbo_MaliyetTipi", 761, CostKind, "MALIYET_TIPI").Hint(21985),
    Number("MALIYETYILI", 21987).Between(0, 2999).Hint(21988), List("MALIYET_TIPI_ONCEKI", 21989, CostKind),
    Group("TransferOnayGrp", 9672), Check("DEP_TRANS_ONAYLI", 765).Told(849),
    Check("lokaldepoonay", 2578, "ISKONTO3_ORANLANSIN").When("DEP_TRANS_ONAYLI"), Group("AmbarFisGrp", 9673),
    Check("AMBARCIKISTAKODEGISSIN", 805, "AMBARCIKISTAKODDEGIS"), Check("ambar_acik_kul", 1882, "C_YEDEK17"),
    Check("LOKAL_MUH", 768),

    Page("TabSheet3", 2119)};
// The purchases do not use this array. They have these two columns in PurchaseForeign, under other
// control names and captions.
static constexpr TParamRow SalesExports[] = {
    Group("IhracatGrp", 9677), Check("IhrFatKul", 2342, "IHREXPORTMIK"), Check("chkExportRef", 3994, "IHREXPORTREF")};

// Stands apart so that the shared arrays from EnterStops to Services come onto the first page of
// the purchases.
static const TParamRow PurchaseStart[] = {Page("Tab_Genel2", 842, 9606)};
// KayitGrp still lies on the page that PurchaseStart opened; the page row comes after it. The
// later group with the same caption is called KayitKuralGrp, because a name can lead to one part
// only. CARIDE_BOLUNSUN is a plain box here, while sales have the list caribol on that column.
static const TParamRow PurchaseWaybills[] = {Group("KayitGrp", 9630), Check("STOK_LOKAL_DEPO", 769),
    Check("TUTARDAN_BIRIM_FIATA", 757), Check("ALIS_FIATI", 777), Check("ALISLAR_BASILSIN", 778),
    Check("AMBNO_TAKIBI", 758),

    Page("Tab_Genel3", 843, 9607), Group("IrsaliyeGrp", 9629), Check("IRS_CARI", 785), Check("IRS_TARIHI_KALSIN", 790),
    Check("IrsMuhlastir", 5641),
    Text("IrsMuhKod", 5642).When("IrsMuhlastir").Required().Picks("Reh_IrsMuhKod", Accounts).Opens(12, 2, "HESAP_KODU"),
    Group("KayitKuralGrp", 9630), Check("GETIRME_SIRASI", 2030), Check("SATIS_DEPO_KODU", 780),
    Check("BRUT_GECSIN", 784).Told(852), Check("BAZTSOR", 787), Check("CARIDE_BOLUNSUN", 9736),
    Group("IthalatKayitGrp", 9682), Check("ithmuhyazma", 1401), Check("IhrFatKul", 2342, "IHREXPORTMIK")};
// Separates Currencies, which closes the page before, from DueDates and the arrays behind it.
static constexpr TParamRow PurchaseThird[] = {Page("Tab_genel4", 844, 9608)};
// The limits in grpBinekOto have no rules of their own. Unticking c_yedek1 closes them through
// their group, and their numbers stay stored. Rates are held between 0 and 100, amounts only to 0
// or more.
static constexpr TParamRow PurchasePayments[] = {Group("MiktarGrp", 9640), Check("SATIR_BAZI_FIAT", 788),
    Check("BENZIN", 810), Check("MIKTAR_BIR_GELSIN", 798), Check("AF_FIAT0", 833), Check("MIKKONT", 837),
    Check("DBCheckBox2", 1939, "C_YEDEK19"), Check("DBCheckBox9", 2577, "IRSMALIYET"), Group("CariGrp", 9641),
    Check("SABISKMALBAZ", 812), Check("DBCheckBox12", 2800, "CARIYE_ISK_YAZILSIN"), Check("TRANSIT_IRS", 813),
    Check("AlistanSatisBelge", 4912), Group("OdemeGrp", 9680), Check("cbKplFatCari", 3114, "KAPALIFATURACARI"),
    Check("cbHizliTahsilat", 4292, "HIZLITAHSILAT"), Check("cbhizliodeme", 5150, "HIZLIODEME"),
    Check("cbMuhtelifHizliTahsilat", 5473, "MUHTELIFHIZLITAHSILAT"), Group("grpBinekOto", 9681).When("c_yedek1"),
    Number("txtKKEGOran", 5068, "KKEGMASRAFORAN").Between(0, 100),
    Number("txtKiraUstSinir", 5069, "KKEGKIRASINIR").AtLeast(0).Amount(),
    Number("txtKDVOTVSinir", 5070, "KKEGKDVOTVSINIR").AtLeast(0).Amount(),
    Number("KKEGKIRASINIR_ONCEKI", 21996).AtLeast(0).Amount(),
    Number("KKEGKDVOTVSINIR_ONCEKI", 21997).AtLeast(0).Amount()};
// AlisEkSorgu must stay last, since FieldNames puts its fields into it.
static constexpr TParamRow PurchaseFields[] = {Page("TabSheet1", 845, 9604), Group("EkSahaGrp", 9645),
    Check("ALISTAEK", 807), Check("FACIK_KUL", 835).Told(886), Check("Barkodlu", 2284, "BARKODLUISLEM"),
    Check("DBCheckBox6", 2311, "OZELHESAPKONTROL"), Check("cbYatirimTesvik", 9644, "YATIRIMTESVIK"),
    Group("AlisEkSorgu", 3957).When("ALISTAEK")};
// Begins a new page behind FieldNames, so that ReferenceCodes does not end up beside the extra
// fields.
static constexpr TParamRow PurchaseFifth[] = {Page("TabGenel5", 674, 9609)};
// CariEditSilme asks for "!CARIDE_BOLUNSUN", the counterpart of "caribol=H" for sales. IrsSakla
// tells message 2089 as soon as it is ticked; for sales FollowUp shows that message when
// EBAT_GIRILECEK is ticked while waybills are kept.
static constexpr TParamRow PurchaseOrdering[] = {Group("IrsFaturaGrp", 9633),
    Check("IrsSakla", 2081, "IRSSAKLANSIN").Told(2089),
    Check("IrsParcala", 2313, "IRSALIYEPARCALAMA").When("IrsSakla !IRS_CARI"),
    Check("IRSKN", 2330).When("IrsSakla !IRS_CARI").Hidden(), Check("AMBNO_TAKIBI1", 1858, "AMBNO_TAKIBI"),
    Check("DBCheckBox5", 1160, "ALIS_PRM_AYRI"), Group("ListeGrp", 9627),
    List("cbo_Siralama", 763, PurchaseOrder, "SIRALAMA_TURU"), Check("DBCheckBox3", 3169, "SIRALAMASORULSUN"),
    Group("OtvGrp", 9670), Check("Otv_Sifir", 2279, "OTV_SIFIRLAMA"),
    Text("OtvSifir", 2280, "OTV_SIFIR_KOD2").Opens(1, 43, "ozelkod"), Group("DigerGrp", 9667),
    Check("CariEditSilme", 1864, "C_YEDEK14").When("!CARIDE_BOLUNSUN !KDV_AYRILSIN").Hint(1863),
    Check("cbMuhtelifCariKaydet", 5736, "MUHTELIFCARIKAYDET"), Check("SATISFIAT_DOVFIAT", 2054),
    Check("asgariazami", 2060), Check("DBCheckBox7", 2347, "KERESTE"),
    List("cbAsortiSakla", 4291, VariantField).Setting("ASORTISAHA").When("@Variants")};
// The two cost lists share CostKind but not a value: MALIYET_TIPI_ONCEKI is a column of its own
// beside MALIYET_TIPI. Neither list has a rule, so both stay open at all times.
static constexpr TParamRow PurchaseSlips[] = {Page("TabSheet2", 1905), Group("AmbarFisGrp", 9673),
    List("cbo_MaliyetTipi", 3476, CostKind, "MALIYET_TIPI").Hint(21986),
    Number("MALIYETYILI", 21987).Between(0, 2999).Hint(21988), List("MALIYET_TIPI_ONCEKI", 21989, CostKind),
    Check("DBCheckBox1", 1882, "C_YEDEK17"), Check("DBCheckBox10", 2579, "DATMALIYET"), Check("LOKAL_MUH", 768)};
// Only the page. Its cards come from AccountGroups and PurchaseForeign, which is why the three
// have to stay together in PurchaseParameters.
static constexpr TParamRow PurchaseImports[] = {Page("Ithalat", 1811)};
// chkExportmik is bound to IHREXPORTMIK, as is IhrFatKul in PurchaseWaybills: two boxes on
// different pages stand for one stored value.
static constexpr TParamRow PurchaseForeign[] = {Group("IthalatGrp", 9682), Check("chkExportmik", 4293, "IHREXPORTMIK"),
    Check("chkExportRef", 3993, "IHREXPORTREF")};

// Strings the arrays together in the order given and drops the rows of the other side. A row
// without a side goes to both, so a setting that differs between the sides can have two rows with
// one name and still appears once on each screen.
static std::vector<TParamRow> Joined(char side, std::initializer_list<std::span<const TParamRow>> parts)
{
    std::vector<TParamRow> rows;
    // The rows are copied, so a caller may change its list without touching the arrays. The spans
    // are used only during the call.
    for (const auto& part : parts)
        std::ranges::copy_if(
            part, std::back_inserter(rows), [&](const TParamRow& row) { return !row.side || row.side == side; });
    return rows;
}

std::vector<TParamRow> SalesParameters()
{
    // The order is the layout. Arrays that begin with a group continue the page opened before
    // them, so moving one takes its cards to another page. FieldNames has to follow SalesAccounts,
    // and SalesReturns has to follow SharedPages to stand on the VAT page beside KDVDEGIS.
    return Joined('S',
        {SalesStart, EnterStops, Units, Serials, Recipes, Services, SalesLists, Dimensions, SalesWaybills,
            DeliveryPlace, SalesCollections, Accommodations, Medicines, SalesFourth, Currencies, DueDates,
            SalesAccounts, FieldNames, SharedPages, SalesReturns, OrderPage, SalesMore, ReferenceCodes,
            SalesApplications, AccountGroups, SalesExports, ConditionPage});
}

std::vector<TParamRow> PurchaseParameters()
{
    // Uses the shared arrays in an order of its own: Dimensions comes before Units, and
    // ConditionPage stands before the imports instead of at the end. FieldNames must come right
    // after PurchaseFields, and AccountGroups after PurchaseImports, to reach the right card and
    // page.
    return Joined('A',
        {PurchaseStart, EnterStops, Dimensions, Units, Serials, Recipes, Services, PurchaseWaybills, Currencies,
            PurchaseThird, DueDates, DeliveryPlace, PurchasePayments, Accommodations, Medicines, PurchaseFields,
            FieldNames, PurchaseFifth, ReferenceCodes, PurchaseOrdering, SharedPages, OrderPage, PurchaseSlips,
            ConditionPage, PurchaseImports, AccountGroups, PurchaseForeign});
}
