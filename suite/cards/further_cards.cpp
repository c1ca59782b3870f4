// What documents, collections and maintenance look up beside the main cards, and fields of a company's own.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "suite/cards/card_form.h"
#include <QRegularExpression>

// Describes the smaller cards as data and supplies the few rules that data cannot express.
// FurtherCards() returns one TCardDef per card, naming its table, keys, fields, often a list of
// lines below them, and the places where its code is used. A definition may carry two hooks, both
// handed the open TCardForm: .check reads the values and refuses, doubts or fills some, while
// .written acts on what the database holds. MarkParcel counts stored rows, so it needs the lines
// of the card written before it runs.
static void CheckAgreedRate(TCardForm& card)
{
    // An empty last day leaves the rate open-ended and is not compared. A rate for a single day,
    // with both dates equal, passes.
    if (!card.Field("BITTARIH").IsNull() && card.Field("BITTARIH").AsDateTime() < card.Field("BASTARIH").AsDateTime())
        card.RefuseValue("BITTARIH", Msg(30700, "Lies before the first day."));
}

// Check of DepoStokSinirFrm, where the limits are kept per stock and depot.
static void CheckStockLimits(TCardForm& card)
{
    // A greatest stock of 0 means that there is no upper limit, so it is not compared. Example:
    // least 10 and greatest 5 is refused, least 10 and greatest 0 passes.
    if (card.Field("AZAMI_STOK").AsFloat() && card.Field("AZAMI_STOK").AsFloat() < card.Field("ASGARI_STOK").AsFloat())
        card.RefuseValue("AZAMI_STOK", Msg(30035, "Is less than the least stock."));
}

// Check of the tax band card. It compares the two limits within a line and marks each line that
// fails, so several can be refused in one run; lines are not compared with one another.
static void CheckTaxBands(TCardForm& card)
{
    // An empty limit counts as 0, so a band without ALTLIMIT begins at 0. Example: from 100 to 50
    // is refused, from 100 to 100 passes.
    for (int line = 0; line < card.Lines().Count(); line++)
        if (card.Lines().Value(line, "USTLIMIT").toDouble() < card.Lines().Value(line, "ALTLIMIT").toDouble())
            card.Lines().Refuse(line, "USTLIMIT", Msg(30063, "Is less than where it begins."));
}

// Parcels count only where the company uses them. What is sold in variants names one: nobody could tell which leaves.
static void CheckParcel(TCardForm& card)
{
    // Just a doubt: the parcel can be described before the company turns KarmaKoli on. The text of
    // 42130 is put into the message for %1.
    if (NeededSession().Company().KarmaKoli != 'E')
        card.Doubt("KOLISTOK_KODU", Msg(30091, "A sale takes nothing of it from the stock").arg(InvoiceText(42130)));
    // Without EsnekYap variants play no part, so the rest of the check, which is about missing
    // variant codes alone, is skipped.
    if (!NeededSession().Company().EsnekYap)
        return;
    // Gathers the components entered without a variant code. Whether that is an omission depends
    // on the stock, which the query below answers for all of them at once instead of line by line.
    QStringList stocks;
    for (int line = 0; line < card.Lines().Count(); line++)
        if (card.Lines().Value(line, "BILESENYAPKOD").toString().isEmpty())
            stocks += card.Lines().Value(line, "BILESENSTOK_KODU").toString();
    TXQuery q;
    // With no such component there is nothing to ask, and an empty list is kept out of the IN
    // condition. Stocks come back if YAPILANDIR is E, which marks those that need a variant; if
    // none does, the parcel is in order as far as this check goes.
    if (stocks.isEmpty()
        || !q.RecSQL(Sql("Select STOK_KODU From STSABIT Where YAPILANDIR = 'E' And STOK_KODU In %1", stocks)))
        return;
    // Goes over the lines again, because the query gives a stock code and the refusal needs line
    // numbers. The first stock found is the one dealt with: every line that has it without a
    // variant is marked, while a line that has the same stock with a variant is left alone. If two
    // stocks lack variants, the second turns up once the first has been completed.
    for (int line = 0; line < card.Lines().Count(); line++)
        if (card.Lines().Value(line, "BILESENSTOK_KODU").toString() == q.Fields(0).AsString()
            && card.Lines().Value(line, "BILESENYAPKOD").toString().isEmpty())
            card.Lines().Refuse(line, "BILESENYAPKOD", Msg(3253, "The variant code must be entered."));
}

// Check of KargoFirmaFrm. It refuses nothing and just fills in a missing value.
static void CheckCargoFirm(TCardForm& card)
{
    // The branch depends on who is working, so it cannot stand as a fixed .initial in the
    // definition. In branch 3 an empty KORSUBELER becomes the text 3; a value already there is
    // kept.
    if (card.Field("KORSUBELER").IsNull())  // its own branch alone
        card.Field("KORSUBELER").Set(QString::number(NeededSession().Branch()));
}

// It becomes a column.
static void CheckOwnField(TCardForm& card)
{
    // One capital from A to Z, then up to 29 more capitals or digits, which makes 30 characters at
    // most, the same limit that .most sets for ALANADI in the definition. Keep the two in step.
    // The expression is static so that it is compiled once.
    static const QRegularExpression column("^[A-Z][A-Z0-9]{0,29}$");
    // contains() would be content with a part of the name; the anchors in the expression make it
    // cover the whole. Example: ALAN1 passes, while 1ALAN, alan, ALAN_1 and ÖLÇÜ are refused.
    if (!card.Field("ALANADI").AsString().contains(column))
        card.RefuseValue("ALANADI", Msg(30036, "Capitals without Turkish ones, and digits."));
    // ALANTIPI holds the number of the kind as it stands in the choices of KullaniciSahaFrm; a new
    // choice there needs a look at the limit below.
    const int kind = card.Field("ALANTIPI").AsInteger(), length = card.Field("UZUNLUK").AsInteger();
    // Kind 0 allows one character. Kind 1 allows UZUNLUK characters, or 100 if that is 0. The
    // other kinds allow 255 whatever UZUNLUK says. Example: kind 1 with length 20 gives 20, kind 3
    // with length 20 gives 255.
    const int most = kind == 0 ? 1 : kind == 1 ? (length ? length : 100) : 255;  // a letter, a text
    // The lines hold the values offered for the field, and each must fit into it. One that fills
    // the length exactly passes: with a limit of 20, 20 characters are accepted and 21 refused.
    for (int line = 0; line < card.Lines().Count(); line++)
        if (card.Lines().Value(line, "DEGER").toString().size() > most)
            card.Lines().Refuse(line, "DEGER", Msg(30498, "Is longer than the field."));
}

// Documents take a stock for a parcel by this mark.
static void MarkParcel(TCardForm& card)
{
    // The code is the key of the parcel card and also the stock code of the parcel itself, so one
    // value serves both the count and the row to update.
    const QString code = card.Field("KOLISTOK_KODU").AsString();
    // The inner LIMIT 1 turns the count into a mark of 0 or 1: a parcel with 12 components gives
    // 1, one without any gives 0. Taking out the last component therefore clears the mark by the
    // same statement that sets it. The rows must be stored already, as the count reads the table
    // and not the form. The empty select list is PostgreSQL's; no column is needed to count a row.
    TXQuery().Execute(Sql("UPDATE TBLSTSABIT SET B_YEDEK7 = (SELECT COUNT(*) FROM (SELECT FROM TBLSTOKKOLI"
                          " WHERE KOLISTOK_KODU = %1 LIMIT 1) L) WHERE STOK_KODU = %1",
        code));
}

// Builds a new vector at each call and returns it by value, so whatever the definitions point to
// must outlive the call: the lookups and the names are static or literals. A card with .groups =
// {{}} has no fields of its own beside the key and keeps its content in .lines, whose .keys repeat
// the columns that tie a line to the card. Where a card shares its program, table and key with a
// lookup, as TaxBands and RiskyMaterials do, it takes them from there, so that the two cannot
// drift apart.
std::vector<TCardDef> FurtherCards()
{
    using namespace lookups;
    // Shared by the AKTIF column of the contacts and the seven day columns of DagitimGunFrm. These
    // store 0 or 1, unlike the .tick fields, whose initial value is E where one is given.
    static const std::vector<TCardChoice> oneOrNone{{"0", 30760}, {"1", 30761}};
    // The definitions keep the addresses of these lookups, so they have to be static: an ordinary
    // local would be gone once the function returns. The program numbers in regions and packages
    // are the same as those of DagitimBolgeFrm and GekapUrunFrm further down, the cards of the
    // same tables. Here they are written out twice, so a change has to be made in both places.
    static constexpr TCardLookup mailed{"GIDENBELGETURLERI", "TUR", "ACIKLAMA"},
        regions{"DAGBOLGESABIT", "KOD", "ACIKLAMA", {1, 999}}, packages{"GEKAPURUNLER", "KOD", "AD", {4, 987}, "KOD"};
    // ownFields offers the fields with TIP 4 alone, which goes with the initial 4 of TIP in the
    // lines of KullaniciSahaYeriFrm. KullaniciSahaFrm, the card where such fields are defined,
    // takes its program and table from this lookup but lists every TIP, having it as the first
    // part of its key. places names no program, unlike the others that have a card here.
    static constexpr TCardLookup ownFields{"URTYENIALAN", "ALANADI", "BASLIK", {1, 997}, "ALANADI", "TIP = 4"},
        places{"SAHATABLOLARI", "TABLOADI", "ACIKLAMA"};
    // Makes the definition of a plain list: a code as key and one mandatory text of 40 characters.
    // It serves three cards below. A list that needs more, such as an account or a key of limited
    // width, is written out in full. Example: the call for DAGBOLGESABIT gives a card with the key
    // KOD and the text ACIKLAMA.
    static const auto codeList = [](TProgramNo program, const char* name, int title, const char* table, const char* key,
                                     const char* text, std::vector<TCardColumn> usedIn = {}) {
        // The pointers to names and columns are passed on as they are, so callers must hand in
        // literals or other text that lasts. usedIn was received by value and can be moved instead
        // of copied; left out, it is empty and the card names no places of use.
        return TCardDef{.program = program,
            .name = name,
            .title = title,
            .table = table,
            .keys = {{.column = key, .label = 30197}},
            .groups = {{0, 0, {{.column = text, .label = 30196, .chars = 40, .required = true}}}},
            .usedIn = std::move(usedIn)};
    };
    // Hook for .written on the cards of own fields, of the places where they appear, and of cargo
    // firms. What was remembered from parameter queries is dropped after such a card is written,
    // or the old rows would go on being used. The lambda captures nothing, which lets it convert
    // to the plain function pointer declared here, with the same signature as MarkParcel. A card
    // added here whose table is read through those queries needs this hook too.
    static void (*const known)(TCardForm&) = [](TCardForm&) { ForgetParamQueries(); };  // from the next document on
    // clang-format off
    return {
        {.program = {1, 994}, .name = "OzelKod1Frm", .title = 30026, .table = "OZELKOD1",
            .keys = {{.column = "OZELKOD", .label = 30197, .chars = 4}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "HESAP_KODU", .label = 30129, .lookup = &Accounts}}}},
            .usedIn = {{"TBLFATUIRS", "KOD1"}, {"TBLSIPAMAS", "KOD1"}}},
        {.program = {1, 995}, .name = "OzelKod2Frm", .title = 30027, .table = "OZELKOD2",
            .keys = {{.column = "OZELKOD", .label = 30197, .chars = 4}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "HESAP_KODU", .label = 30129, .lookup = &Accounts}}}},
            .usedIn = {{"TBLFATUIRS", "KOD2"}, {"TBLSIPAMAS", "KOD2"}}},
        {.program = {11, 1}, .name = "DekontSeriFrm", .title = 30028, .table = "DEKSERI",
            .keys = {{.column = "SERI_NO", .label = 30197, .chars = 4, .linkName = "grup_kod"}},
            .groups = {{0, 0, {{.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true}}}},
            .usedIn = {{"TBLDEKOMAS", "SERI_NO"}}},
        {.program = {12, 6}, .name = "ReferansFrm", .title = 30252, .table = "MUHAREF",
            .keys = {{.column = "GRUP_KOD", .label = 30197, .linkName = "grup_kod"}},
            .groups = {{0, 0, {
                {.column = "GRUP_ISIM", .label = 30196, .chars = 40, .required = true},
                {.column = "SUBE_KODU", .label = 30807, .chars = 8, .required = true, .initial = "-1"}}}},
            .usedIn = {{"TBLSTHAR", "S_YEDEK1"}, {"TBLSIPATRA", "S_YEDEK1"}}},
        {.program = {5, 995}, .name = "CariBarkodFrm", .title = 30682, .table = "CARIBARKOD",
            .keys = {{.column = "CARI_KOD", .label = 30106, .lookup = &Customers}},
            .groups = {{}},
            .lines = {{.table = "CARIBARKOD", .keys = {"CARI_KOD"}, .fields = {
                {.column = "BARKOD", .label = 30683, .chars = 40, .required = true, .once = true}}}}},
        {.program = {18, 990}, .name = "CariKurFrm", .title = 30029, .table = "CARIKUR",
            .keys = {{.column = "CARI_KOD", .label = 30106, .lookup = &Customers},
                {.column = "DOVIZ_TIPI", .label = 30132, .chars = 8, .lookup = &Currencies}, {.column = "BASTARIH", .label = 30584}},
            .groups = {{0, 0, {
                {.column = "BITTARIH", .label = 30713},
                {.column = "DOV_ALIS", .label = 30256, .chars = 12, .nds = ndstKur, .required = true},
                {.column = "DOV_SATIS", .label = 30257, .chars = 12, .nds = ndstKur, .required = true},
                {.column = "EFF_ALIS", .label = 30258, .chars = 12, .nds = ndstKur},
                {.column = "EFF_SATIS", .label = 30259, .chars = 12, .nds = ndstKur}}}},
            .check = CheckAgreedRate},
        {.program = {4, 995}, .name = "DepoStokSinirFrm", .title = 30030, .table = "STOK_MADABC", .ofBranch = true,
            .keys = {{.column = "STOK_KODU", .label = 30174, .lookup = &Stocks},
                {.column = "DEPO_KODU", .label = 30334, .chars = 8, .lookup = &Depots}},
            .groups = {{0, 0, {
                {.column = "ASGARI_STOK", .label = 30031, .chars = 12, .nds = ndstMiktar},
                {.column = "AZAMI_STOK", .label = 30032, .chars = 12, .nds = ndstMiktar}}}},
            .check = CheckStockLimits},
        {.program = {4, 996}, .name = "KarmaKoliFrm", .title = 30064, .table = "STOKKOLI",
            .keys = {{.column = "KOLISTOK_KODU", .label = 30065, .lookup = &Stocks}},
            .groups = {{}},
            .check = CheckParcel,
            .lines = {{.table = "STOKKOLI", .keys = {"KOLISTOK_KODU"}, .fields = {
                {.column = "BILESENSTOK_KODU", .label = 30174, .required = true, .lookup = &Stocks, .once = true, .named = true},
                {.column = "MIKTAR", .label = 34842, .chars = 10, .nds = ndstMiktar, .required = true},
                {.column = "ORAN", .label = 30066, .chars = 10, .nds = ndstOran, .most = 100},
                {.column = "MALFAZLASI", .label = 30067, .chars = 10, .nds = ndstMiktar},
                {.column = "BILESENYAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "BILESENSTOK_KODU", .once = true},
                {.column = "KOLIYAPKOD", .label = 30477, .chars = 12, .lookup = &Variants, .groupField = "KOLISTOK_KODU", .once = true},
                {.column = "ISKORAN", .label = 30834, .chars = 10, .nds = ndstOran, .most = 100},
                {.column = "BILESENISKONTO", .label = 30450, .chars = 8, .tick = true},
                {.column = "BILESENOZELFIYAT", .label = 30451, .chars = 8, .tick = true, .initial = "E"},
                {.column = "BILESENKOSULUYGULA", .label = 30453, .chars = 8, .tick = true},
                {.column = "KOLIKDV", .label = 30454, .chars = 8, .tick = true},
                {.column = "BILGIAMACLI", .label = 30452, .chars = 8, .tick = true},
                {.column = "PROJE_KODU", .label = 1588, .lookup = &Projects}}}},
            .written = MarkParcel},
        {.program = TaxBands.program, .name = "OtvDilimFrm", .title = 30068, .table = TaxBands.table,
            .keys = {{.column = TaxBands.key, .label = 30197, .linkName = TaxBands.control}},
            .groups = {{}},
            .check = CheckTaxBands,
            .lines = {{.table = "STOKOTVKODTRA", .keys = {"OTVKOD"}, .fields = {
                {.column = "ALTLIMIT", .label = 30069, .chars = 14, .nds = ndstFiyat, .once = true},
                {.column = "USTLIMIT", .label = 30070, .chars = 14, .nds = ndstFiyat, .required = true},
                {.column = "ORAN", .label = 30071, .chars = 10, .nds = ndstOran}}}}},
        {.program = {5, 996}, .name = "CariKisiFrm", .title = 30379, .table = "CARIEMAIL",
            .keys = {{.column = "CARI_KOD", .label = 30106, .lookup = &Customers, .linkName = "CARI_KOD"}},
            .groups = {{}},
            .lines = {{.table = "CARIEMAIL", .keys = {"CARI_KOD"}, .fields = {
                {.column = "YETKILIKISI", .label = 30380, .chars = 26, .required = true, .found = true},
                {.column = "EMAIL", .label = 30902, .chars = 30},
                {.column = "ISLEMTIPI", .label = 30383, .chars = 20, .lookup = &mailed, .several = true, .initial = "Z"},
                {.column = "CCMAIL", .label = 30381, .chars = 26},
                {.column = "EKDOSYAISLEMTIPI", .label = 30385, .chars = 16, .lookup = &mailed, .several = true},
                {.column = "CEPTEL", .label = 30382, .chars = 16},
                {.column = "CEPTEL2", .label = 30463, .chars = 16},
                {.column = "SMSISLEMTIPI", .label = 30384, .chars = 16, .lookup = &mailed, .several = true},
                {.column = "TAHSILATEMAIL", .label = 30386, .chars = 26},
                {.column = "AKTIF", .label = 30037, .chars = 8, .choices = oneOrNone, .initial = "1"},
                {.column = "TIP_UPDATE", .label = 0, .initial = "E"}}}}},
        {.program = {5, 998}, .name = "CariKilitFrm", .title = 30464, .table = "KILITDETAY",
            .keys = {{.column = "CARI_KODU", .label = 30106, .lookup = &Customers}},
            .groups = {{}},
            .lines = {{.table = "KILITDETAY", .keys = {"CARI_KODU"}, .fields = {
                {.column = "MODUL_NO", .label = 30465, .chars = 12, .required = true, .once = true, .repeat = true},
                {.column = "PROGRAM_NO", .label = 30466, .chars = 12, .required = true, .once = true}}}}},
        {.program = {1, 987}, .name = "MustahsilKesintiFrm", .title = 30467, .table = "MUSTOZELKESINTI", .ofBranch = true,
            .keys = {{.column = "INCKEYNO", .label = 30197, .chars = 8, .required = true}},
            .groups = {{0, 0, {
                {.column = "KESINTI_ADI", .label = 30196, .chars = 35, .required = true},
                {.column = "ORAN", .label = 30071, .chars = 10, .nds = ndstOran, .required = true},
                {.column = "ORANTIPI", .label = 30468, .choices = {{"1", 30469}, {"2", 30470}}, .initial = "1"},
                {.column = "KESINTI_TIPI", .label = 30471, .chars = 26, .choices = {{"1", 30472}, {"2", 30473}}, .initial = "1"},
                {.column = "KESINTI_TAVAN", .label = 30474, .nds = ndstTutar},
                {.column = "MUHASEBE_KODU", .label = 30129, .required = true, .lookup = &Accounts}}}}},
        {.program = {5, 997}, .name = "DagitimGunFrm", .title = 30387, .table = "DAGCARI",
            .keys = {{.column = "CARI_KOD", .label = 30106, .lookup = &Customers}},
            .groups = {{0, 0, {
                {.column = "BOLGEKOD", .label = 30388, .required = true, .lookup = &regions},
                {.column = "GUN1", .label = 30630, .choices = oneOrNone, .initial = "0"},
                {.column = "GUN2", .label = 30631, .choices = oneOrNone, .initial = "0"},
                {.column = "GUN3", .label = 30632, .choices = oneOrNone, .initial = "0"},
                {.column = "GUN4", .label = 30633, .choices = oneOrNone, .initial = "0"},
                {.column = "GUN5", .label = 30634, .choices = oneOrNone, .initial = "0"},
                {.column = "GUN6", .label = 30635, .choices = oneOrNone, .initial = "0"},
                {.column = "GUN7", .label = 30636, .choices = oneOrNone, .initial = "0"}}}}},
        {.program = {4, 987}, .name = "GekapUrunFrm", .title = 30389, .table = "GEKAPURUNLER",
            .keys = {{.column = "KOD", .label = 30197}},
            .groups = {{0, 0, {
                {.column = "AD", .label = 30196, .chars = 40, .required = true},
                {.column = "GRUP", .label = 30772},
                {.column = "TUTAR", .label = 30395, .chars = 12, .nds = ndstFiyat, .required = true},
                {.column = "FIYATBIRIM", .label = 30392, .chars = 12, .choices = {{"TL", 30394}, {"KR", 30393}}, .initial = "TL"},
                {.column = "OLCUBIRIM", .label = 30229, .chars = 12, .initial = "AD"},
                {.column = "CARPAN", .label = 30391, .chars = 12, .nds = ndstMiktar, .initial = "1"},
                {.column = "DEPOZITO", .label = 30390, .chars = 12, .nds = ndstFiyat}}}},
            .usedIn = {{"TBLGEKAPSTOK", "KOD"}}},
        {.program = {4, 984}, .name = "GekapStokFrm", .title = 30774, .table = "GEKAPSTOK",
            .keys = {{.column = "STOK_KODU", .label = 30174, .lookup = &Stocks}},
            .groups = {{0, 0, {
                {.column = "KOD", .label = 30773, .required = true, .lookup = &packages},
                {.column = "OLCUBR", .label = 30229, .choices = {{"1", 30230}, {"2", 30231}, {"3", 30232}}, .initial = "1"},
                {.column = "DEPOZITO", .label = 30396}}}}},
        {.program = RiskyMaterials.program, .name = "RiskliMalzemeFrm", .title = 30397, .table = RiskyMaterials.table,
            .keys = {{.column = RiskyMaterials.key, .label = 30197, .linkName = RiskyMaterials.control}},
            .groups = {{0, 0, {
                {.column = RiskyMaterials.name, .label = 30398, .chars = 60, .required = true},
                {.column = "DIZAYNKODU", .label = 30399, .chars = 12}}},
                {0, 30440, {
                {.column = "ALIS_IRS", .label = 30441, .tick = true},
                {.column = "SATIS_IRS", .label = 30442, .tick = true},
                {.column = "DAT", .label = 30443, .tick = true},
                {.column = "AMBAR_GF", .label = 30444, .tick = true},
                {.column = "AMBAR_CF", .label = 30445, .tick = true}}}},
            .usedIn = {{"TBLSTSABITEK", "RISKLIMALKODU"}}},
        {.program = {4, 985}, .name = "DepoHucreFrm", .title = 30446, .table = "DEPHUCRE", .ofBranch = true,
            .keys = {{.column = "HUCREKODU", .label = 30197}},
            .groups = {{0, 0, {
                {.column = "DEPO_KODU", .label = 30334, .chars = 12, .required = true, .lookup = &Depots},
                {.column = "ACIKLAMA", .label = 30196, .chars = 40}}}},
            .usedIn = {{"TBLDEPHAR", "HUCREKODU"}}},
        {.program = {16, 995}, .name = "FabrikaFrm", .title = 30447, .table = "URMSUBEDEPO",
            .keys = {{.column = "FABRIKA_KODU", .label = 30769}},
            .groups = {{}},
            .lines = {{.table = "URMSUBEDEPO", .keys = {"FABRIKA_KODU"}, .fields = {
                {.column = "SUBEDEPO", .label = 30449, .choices = {{"0", 30448}, {"1", 30770}}, .initial = "1", .once = true, .repeat = true},
                {.column = "SDKOD", .label = 30771, .chars = 12, .once = true}}}}},
        codeList({4, 998}, "MaliAnaGrupFrm", 30072, "MALIANAG", "ANAKOD", "ANAISMI"),
        codeList({4, 999}, "MaliGrupFrm", 30073, "MALIGRUP", "GRUPKOD", "ISIM"),
        {.program = {48, 990}, .name = "IhracatMasrafFrm", .title = 30074, .table = "IHRMASRAFTIP",
            .keys = {{.column = "KOD", .label = 30197}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "MUH_KOD", .label = 30129, .lookup = &Accounts},
                {.column = "GRUP", .label = 30772}}}}},
        codeList({1, 999}, "DagitimBolgeFrm", 30075, "DAGBOLGESABIT", "KOD", "ACIKLAMA"),
        {.program = {9, 990}, .name = "KaraListeFrm", .title = 30076, .table = "KARALISTE",
            .keys = {{.column = "ISIM", .label = 30107}},
            .groups = {{0, 0, {{.column = "TCKIMLIKNO", .label = 30077}, {.column = "VERGI_NUMARASI", .label = 30078}}}}},
        {.program = {43, 990}, .name = "ArizaKoduFrm", .title = 30033, .table = "UAKARIZASABIT",
            .keys = {{.column = "ARIZAKODU", .label = 30197}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "SUREDAHIL", .label = 30776, .tick = true, .initial = "E"},
                {.column = "AKTIF", .label = 30037, .tick = true, .initial = "E"}}}}},
        {.program = {43, 991}, .name = "BakimTipiFrm", .title = 30034, .table = "BKMTIP",
            .keys = {{.column = "TIPKODU", .label = 30197}},
            .groups = {{0, 0, {{.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true}}}}},

        {.program = ownFields.program, .name = "KullaniciSahaFrm", .title = 30038, .table = ownFields.table,
            .keys = {{.column = "TIP", .label = 30039, .chars = 4}, {.column = "ALANADI", .label = 30040, .most = 30}},
            .groups = {{0, 0, {
                {.column = "BASLIK", .label = 30041, .chars = 40, .required = true},
                {.column = "ALANTIPI", .label = 30042, .choices = {{"1", 30043}, {"2", 30044}, {"3", 30045}, {"5", 30046},
                    {"0", 30047}}, .initial = "1"},
                {.column = "COMPONENTTIP", .label = 30048, .choices = {{"1", 30049}, {"0", 30050}, {"2", 30051}, {"3", 30052},
                    {"4", 30053}, {"5", 30054}}, .initial = "1"},
                {.column = "UZUNLUK", .label = 30055, .chars = 8, .most = 1000},
                {.column = "ONDEGER", .label = 30056, .chars = 26}}}},
            .usedIn = {{"TBLURTYENIALANTABLO", "TIP ALANADI"}},
            .check = CheckOwnField,
            .lines = {{.table = "URTYENIALANDEGER", .keys = {"TIP", "ALANADI"}, .fields = {
                {.column = "GOSTERSIRASI", .label = 30057, .chars = 8, .required = true, .once = true},
                {.column = "DEGER", .label = 30058, .chars = 40, .required = true}}}},
            .written = known},
        {.program = {1, 996}, .name = "KargoFirmaFrm", .title = 30079, .table = "PAZARYERIKARGOFIRMA", .ofBranch = true,
            .keys = {{.column = "INCKEYNO", .label = 30197, .chars = 8, .required = true}},
            .groups = {{0, 0, {
                {.column = "KARGOFIRMA", .label = 30080, .chars = 40, .required = true},
                {.column = "KARGOSUBE", .label = 30081, .chars = 40, .required = true},
                {.column = "KORSUBELER", .label = 30082, .chars = 26},
                {.column = "VARSAYILAN", .label = 30011, .tick = true},
                {.column = "AKTIF", .label = 30037, .tick = true, .initial = "E"}}}},
            .usedIn = {{"TBLPAZARYERIKARGODURUM", "KARGOSAGLAYICIID"}},
            .check = CheckCargoFirm, .written = known},
        {.program = {1, 998}, .name = "KullaniciSahaYeriFrm", .title = 30059, .table = "URTYENIALANTABLO",
            .keys = {{.column = "TABLOADI", .label = 30060, .lookup = &places}},
            .groups = {{}},
            .lines = {{.table = "URTYENIALANTABLO", .keys = {"TABLOADI"}, .fields = {
                {.column = "ALANADI", .label = 30040, .chars = 26, .required = true, .lookup = &ownFields, .once = true, .named = true},
                {.column = "TIP", .label = 30039, .chars = 4, .required = true, .initial = "4"},
                {.column = "GOSTERSIRASI", .label = 30057, .chars = 8, .required = true},
                {.column = "ZORUNLU", .label = 30061, .chars = 8, .tick = true},
                {.column = "AKTIF", .label = 30037, .chars = 8, .tick = true, .initial = "E"},
                {.column = "GRUPBASLIK", .label = 30062, .chars = 26, .repeat = true}}}},
            .written = known}};
    // clang-format on
}
