// What production and maintenance work with, and the features of configurable stocks.
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"

// Defines the cards for stations, operations, machines, staff and the features of stocks. Most of
// it is data that PremiumCards-style tables would hold, with two helpers that build the longer
// field lists: ShiftFields for a station and TripFields for the lines of a machine. The seven day
// columns named here are shared by TripFields, which makes a tick of each, and CheckTrips, which
// requires one of them to be set. Their order matters, because a column's position also picks its
// label.
static constexpr const char* LeavingDays[] = {
    "GIDIS_GUN1", "GIDIS_GUN2", "GIDIS_GUN3", "GIDIS_GUN4", "GIDIS_GUN5", "GIDIS_GUN6", "GIDIS_GUN7"};

// Builds four pairs of columns, one pair per shift. The limit of 24 applies to the first column of
// each pair, and only the first shift starts with a value in its second column, so the other three
// begin empty.
static std::vector<TCardField> ShiftFields()
{
    return {{.column = "VARDIYA1SURE", .label = 30553, .chars = 8, .nds = ndstMiktar, .most = 24},
        {.column = "STD_VARDIYA1_ESZAMAN_OP", .label = 30554, .chars = 8, .nds = ndstMiktar, .initial = "1"},
        {.column = "VARDIYA2SURE", .label = 30555, .chars = 8, .nds = ndstMiktar, .most = 24},
        {.column = "STD_VARDIYA2_ESZAMAN_OP", .label = 30554, .chars = 8, .nds = ndstMiktar},
        {.column = "VARDIYA3SURE", .label = 30557, .chars = 8, .nds = ndstMiktar, .most = 24},
        {.column = "STD_VARDIYA3_ESZAMAN_OP", .label = 30554, .chars = 8, .nds = ndstMiktar},
        {.column = "VARDIYA4SURE", .label = 30559, .chars = 8, .nds = ndstMiktar, .most = 24},
        {.column = "STD_VARDIYA4_ESZAMAN_OP", .label = 30554, .chars = 8, .nds = ndstMiktar}};
}

// The trips of a subcontractor: on which days of the week goods leave, and when they are back.
static std::vector<TCardField> TripFields()
{
    std::vector<TCardField> fields;
    // The label is counted up from 30630, so the seven messages have to be consecutive and in the
    // order of LeavingDays: day 3 gives GIDIS_GUN4 with message 30633. None of the ticks is marked
    // as required, since one of the seven is enough; CheckTrips enforces that.
    for (int day = 0; day < 7; day++)
        fields.push_back({.column = LeavingDays[day], .label = 30630 + day, .chars = 6, .tick = true, .found = true});
    fields.push_back(
        {.column = "GIDIS_ZAMANI", .label = 30482, .chars = 8, .time = true, .required = true, .found = true});
    // The order here is that of the list on screen, not of the codes: 22 follows 15, and 1 to 7
    // come last. Codes 1 to 7 use the same messages as the ticks above, so code 4 and GIDIS_GUN4
    // both read 30633. The codes are what a row holds, so renumbering them would change the
    // meaning of existing rows.
    fields.push_back({.column = "DONUS_GUNU",
        .label = 30483,
        .chars = 15,
        .choices = {{"8", 30484}, {"9", 30485}, {"10", 30486}, {"11", 30487}, {"12", 30488}, {"13", 30489},
            {"14", 30490}, {"15", 30491}, {"22", 30492}, {"1", 30630}, {"2", 30631}, {"3", 30632}, {"4", 30633},
            {"5", 30634}, {"6", 30635}, {"7", 30636}},
        .initial = "9"});
    fields.push_back({.column = "DONUS_ZAMANI", .label = 30493, .chars = 8, .time = true, .required = true});
    return fields;
}

// A machine without trips passes, because the loop then has nothing to look at.
static void CheckTrips(TCardForm& card)
{
    TCardLines& trips = card.Lines();
    // A set tick reads as "E", and anything else, an empty value included, counts as not set. A
    // trip with "E" in GIDIS_GUN3 alone passes. The refusal is placed on the first day column
    // because the rule concerns all seven and the message needs one place to appear.
    for (int trip = 0; trip < trips.Count(); trip++)
        if (std::ranges::none_of(LeavingDays, [&](const char* day) { return trips.Value(trip, day) == "E"; }))
            trips.Refuse(trip, LeavingDays[0], Msg(30494, "Choose a day on which the goods leave."));
}

// Stations and Features supply program, table and key to their own cards, so those cards and the
// fields that choose from the same lookups stay in step. Where other tables refer to a machine by
// INCKEYNO, usedIn joins back to the code that the card is known by. The MAKTIP = 0 in that join
// is needed because resources use the same MAKINCKEYNO column with MAKTIP = 1; without it, a
// resource with an equal number would make a machine look used. A feature value has two keys, so
// its usedIn names both columns.
std::vector<TCardDef> ProductionCards()
{
    using namespace lookups;
    // Shared by machines and staff, whose DURUM both start at "A"; that code must stay in the
    // list.
    static const std::vector<TCardChoice> works{{"A", 30561}, {"P", 30562}};
    // Static because the MASRAFKODU field of the machine card keeps its address after this
    // function has returned.
    static constexpr TCardLookup costCentres{"MASRAF", "MKOD", "ACIKLAMA", {1, 18}, "MKod"};
    // clang-format off
    return {
        {.program = Stations.program, .name = "IstasyonFrm", .title = 30540, .table = Stations.table,
            .keys = {{.column = Stations.key, .label = 30197, .linkName = Stations.control}},
            .groups = {{0, 0, {
                {.column = "ISTISIM", .label = 30196, .chars = 40, .required = true},
                {.column = "DEPARTMAN", .label = 41220, .chars = 26}}},
                {0, 30552, ShiftFields()}},
            .usedIn = {{"TBLMRPMAKINE", "ISTKODU"}, {"TBLMRPISCI", "ISTKODU"}}},
        {.program = {16, 51}, .name = "OperasyonFrm", .title = 30718, .table = "OPERATIONS_KATALOG",
            .keys = {{.column = "OPKODU", .label = 30197}},
            .groups = {{0, 0, {{.column = "OPISIM", .label = 30196, .chars = 40, .required = true}}}},
            .usedIn = {{"TBLSTOKURM", "OPKODU"}, {"TBLISEMRIREC", "OPKODU"}, {"TBLALTREC", "OPKODU"}, {"TBLUAKMAS", "OPKODU"}}},
        {.program = {30, 12}, .name = "MakineFrm", .title = 30541, .table = "MRPMAKINE", .id = "INCKEYNO",
            .keys = {{.column = "DEMIR_KODU", .label = 30197, .linkName = "MAKINEKODU"}},
            .groups = {{0, 0, {
                {.column = "DEMIR_ISMI", .label = 30196, .chars = 40, .required = true},
                {.column = "ISTKODU", .label = 39864, .lookup = &Stations},
                {.column = "DURUM", .label = 30510, .choices = works, .initial = "A"},
                {.column = "MAKINETIPI", .label = 30563, .chars = 26, .choices = {{"1", 30564}, {"2", 30565}, {"3", 30566},
                    {"4", 30567}, {"5", 30568}, {"6", 30569}, {"7", 30570}, {"8", 30571}, {"9", 30572}}, .initial = "1"},
                {.column = "MAKINESAYISI", .label = 30573, .chars = 8, .required = true, .initial = "1"},
                {.column = "ISLEMCISAYISI", .label = 30574, .chars = 8, .required = true, .initial = "1"},
                {.column = "MASRAFKODU", .label = 30749, .lookup = &costCentres},
                {.column = "MAKSERINO", .label = 30375},
                {.column = "ACIKLAMA", .label = 30462, .chars = 40}}},
                {0, 30566, {
                {.column = "CARI_KOD", .label = 30106, .lookup = &Customers},
                {.column = "URETMIKTARI", .label = 30575, .chars = 12, .nds = ndstMiktar}}}},
            .usedIn = {{"TBLUAKMAS R JOIN TBLMRPMAKINE M ON M.INCKEYNO = R.MRPMAKINENO", "M.DEMIR_KODU"},
                {"TBLBKMTALEP T JOIN TBLMRPMAKINE M ON M.INCKEYNO = T.MAKINCKEYNO AND T.MAKTIP = 0", "M.DEMIR_KODU"}},
            .check = CheckTrips,
            .lines = {{.title = 30481, .table = "URETFASONLOJISTIK", .keys = {"MACHINE_ID"}, .fields = TripFields()}}},
        {.program = {30, 13}, .name = "PersonelFrm", .title = 30542, .table = "MRPISCI",
            .keys = {{.column = "SICILNO", .label = 41039, .linkName = "PERSONELKODU"}},
            .groups = {{0, 0, {
                {.column = "ISIM", .label = 41040, .chars = 40, .required = true},
                {.column = "ISTKODU", .label = 39864, .lookup = &Stations},
                {.column = "BIRIMMALIYET", .label = 30576, .chars = 12, .nds = ndstFiyat},
                {.column = "DURUM", .label = 30510, .choices = works, .initial = "A"}}}},
            .usedIn = {{"TBLBKMTALEP T JOIN TBLMRPISCI W ON W.INCKEYNO = T.PERINCKEYNO", "W.SICILNO"}}},

        {.program = Features.program, .name = "OzellikFrm", .title = 30543, .table = Features.table,
            .keys = {{.column = Features.key, .label = 30197, .linkName = Features.control}},
            .groups = {{0, 0, {
                {.column = "OZACIK", .label = 30196, .chars = 40, .required = true},
                {.column = "OLCUBR", .label = 30229, .chars = 8},
                {.column = "DEGERTIP", .label = 30596, .choices = {{"0", 30597}, {"1", 30598}, {"2", 30599}, {"3", 30701}},
                    .initial = "1"},
                {.column = "C_YEDEK1", .label = 30577, .tick = true}}}},
            .usedIn = {{"TBLESNOZTRA", "OZKOD"}, {"TBLESNYAPPROF", "OZKOD"}, {"TBLESNYAPTRA", "OZKOD"}}},
        {.program = {4, 991}, .name = "OzellikDegerFrm", .title = 30544, .table = "ESNOZTRA",
            .keys = {{.column = "OZKOD", .label = 30578, .lookup = &Features}, {.column = "DEGERKOD", .label = 30579}},
            .groups = {{0, 0, {
                {.column = "DEGERACIK", .label = 30196, .chars = 40, .required = true},
                {.column = "ONDEGERMI", .label = 30580, .tick = true}}}},
            .usedIn = {{"TBLESNYAPTRA", "OZKOD DEGERKOD"}}},
        {.program = {4, 992}, .name = "StokOzellikFrm", .title = 30545, .table = "ESNYAPPROF",
            .keys = {{.column = "STOK_KODU", .label = 30174, .lookup = &Stocks},
                {.column = "OZKOD", .label = 30578, .lookup = &Features}},
            .groups = {{0, 0, {
                {.column = "SIRANO", .label = 30581, .chars = 8, .required = true},
                {.column = "C_YEDEK1", .label = 30702, .tick = true},
                {.column = "C_YEDEK2", .label = 30703, .tick = true}}}},
            .check = [](TCardForm& card) { AskAboutVariants(card, "SIRANO"); }}};
    // clang-format on
}
