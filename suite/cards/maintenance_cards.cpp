// What maintenance orders begin with: templates with their operations, the machines that they are for, contracts,
// states.
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "suite/cards/card_form.h"

// Serves as the check of the contract card below. That card marks both dates as required, so they
// are compared without a test for an empty one, unlike the card contracts in the money cards,
// where the last day may be open. If BITTAR ever becomes optional, a test for null has to come
// first.
static void CheckContract(TCardForm& card)
{
    // Equal dates pass, so a contract may last a single day: 10 March to 10 March is accepted, 10
    // March to 9 March is refused at BITTAR.
    if (card.Field("BITTAR").AsDateTime() < card.Field("BASTAR").AsDateTime())
        card.RefuseValue("BITTAR", Msg(30700, "Lies before the first day."));
}

// A worker costs what his card says, unless the template says otherwise.
static void CheckTemplate(TCardForm& card)
{
    // The number is the place in .lines of the template card, counted from 0: operations,
    // machines, materials, workers. Putting another list before the workers, or changing the
    // order, means changing it here too, because PERINCKEYNO and BIRIMUCRET are columns of the
    // fourth list.
    TCardLines& workers = card.Lines(3);
    // An empty rate and a typed 0 both read as 0, so both take the worker's BIRIMMALIYET: with 25
    // on his card, 0 becomes 25 while 30 stays 30. The rate is tested before the query, which
    // spares a read for lines that have one. Where no worker is found, the line stays as it was.
    for (int line = 0; line < workers.Count(); line++)
        if (TXQuery q; workers.Value(line, "BIRIMUCRET").toDouble() == 0
            && q.RecSQL(Sql(
                "SELECT BIRIMMALIYET FROM MRPISCI WHERE INCKEYNO = %1", workers.Value(line, "PERINCKEYNO").toInt())))
            workers.Complete(line, "BIRIMUCRET", q.Fields(0).Value());
}

// The first two lists of the template hold its number, in REFINCKEYNO and BKMSBINCKEYNO; materials
// and workers hang below an operation through REF_ISLEM_ID. Fields with label 0 fill columns that
// the user is not asked for, and their initial values have to agree with .kind: REFTIP starts as 1
// under "REFTIP = 1", MAKTIP as 0 under "MAKTIP = 0". Otherwise a new row would fall outside the
// condition of its own list. The .usedIn joins lead from a stored INCKEYNO back to the code that
// is the key of the card.
std::vector<TCardDef> MaintenanceCards()
{
    using namespace lookups;
    // These are static because the definitions keep their addresses after this function has
    // returned. Each has an id beside its key: the user sees the key, such as SICILNO, while the
    // line stores INCKEYNO, which is what CheckTemplate searches by. The condition of operations
    // repeats the .kind of the first list, so that both speak of the same rows of BKMSBIS.
    static constexpr TCardLookup kinds{.table = "BKMTIP", .key = "TIPKODU", .name = "ACIKLAMA", .id = "INCKEYNO"},
        machines{.table = "MRPMAKINE", .key = "DEMIR_KODU", .name = "DEMIR_ISMI", .id = "INCKEYNO"},
        contracts{.table = "BKMSOZMAS", .key = "SOZLESMENO", .name = "ACIKLAMA", .id = "INCKEYNO"},
        workers{.table = "MRPISCI", .key = "SICILNO", .name = "ISIM", .id = "INCKEYNO"},
        operations{.table = "BKMSBIS",
            .key = "ACIKLAMA",
            .name = "SIRANO",
            .condition = "REFTIP = 1",
            .group = "REFINCKEYNO",
            .id = "INCKEYNO"};
    // clang-format off
    return {
        {.program = {43, 1}, .name = "BakimSablonFrm", .title = 30672, .table = "BKMSB", .id = "INCKEYNO",
            .keys = {{.column = "BKMKODU", .label = 30197, .linkName = "SABLONKODU"}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "BKMTIPI", .label = 41023, .choices = {{"1", 30673}, {"2", 30674}}, .initial = "1"},
                {.column = "AKTIF", .label = 30037, .tick = true, .initial = "E"}}}},
            .usedIn = {{"TBLBKMTRA R JOIN TBLBKMSB S ON S.INCKEYNO = R.BKMSBINCKEYNO", "S.BKMKODU"}},
            .check = CheckTemplate,
            .lines = {{.title = 30675, .table = "BKMSBIS", .keys = {"REFINCKEYNO"}, .fields = {
                {.column = "ACIKLAMA", .label = 41026, .chars = 40, .required = true, .found = true},
                {.column = "BKMTIPINCKEYNO", .label = 30686, .required = true, .lookup = &kinds, .named = true},
                {.column = "REFTIP", .label = 0, .initial = "1"}}, .kind = "REFTIP = 1", .number = "SIRANO",
                .usedIn = {{"TBLBKMSBISSTOKTRA", "REF_ISLEM_ID"}, {"TBLBKMSBISPERTRA", "REF_ISLEM_ID"}}},
                {.title = 30676, .table = "MAKBKM", .keys = {"BKMSBINCKEYNO"}, .fields = {
                {.column = "MAKINCKEYNO", .label = 41023, .required = true, .lookup = &machines, .once = true, .named = true},
                {.column = "SOZINCKEYNO", .label = 30677, .lookup = &contracts, .named = true, .repeat = true},
                {.column = "MAKTIP", .label = 0, .initial = "0"}}, .kind = "MAKTIP = 0"},
                {.title = 30496, .table = "BKMSBISSTOKTRA", .fields = {
                {.column = "REF_ISLEM_ID", .label = 41026, .chars = 26, .required = true, .lookup = &operations, .found = true, .repeat = true},
                {.column = "STOKKODU", .label = 41031, .required = true, .lookup = &Stocks, .found = true, .named = true},
                {.column = "MIKTAR", .label = 41034, .chars = 12, .nds = ndstMiktar, .required = true},
                {.column = "HAREKETTIPI", .label = 41033, .chars = 22, .choices = {{"3", 41015}, {"1", 41013}, {"2", 41014}, {"0", 41016}},
                    .initial = "3"},
                {.column = "BIRIMFIYAT", .label = 0, .initial = "-1"}},  // what it costs
                .number = "SIRANO", .below = &operations},
                {.title = 41048, .table = "BKMSBISPERTRA", .fields = {
                {.column = "REF_ISLEM_ID", .label = 41026, .chars = 26, .required = true, .lookup = &operations, .found = true, .repeat = true},
                {.column = "PERINCKEYNO", .label = 41039, .required = true, .lookup = &workers, .found = true, .named = true},
                {.column = "BIRIMUCRET", .label = 41041, .chars = 12, .nds = ndstFiyat}},
                .number = "SIRANO", .below = &operations}}},
        {.program = {43, 992}, .name = "BakimSozlesmeFrm", .title = 30678, .table = "BKMSOZMAS",
            .keys = {{.column = "SOZLESMENO", .label = 30677}},
            .groups = {{0, 0, {
                {.column = "CARIKOD", .label = 41044, .required = true, .lookup = &Customers},
                {.column = "ACIKLAMA", .label = 30196, .chars = 40},
                {.column = "BASTAR", .label = 30584, .chars = 12, .required = true},
                {.column = "BITTAR", .label = 30713, .chars = 12, .required = true},
                {.column = "AKTIF", .label = 30037, .tick = true, .initial = "E"}}}},
            .usedIn = {{"TBLMAKBKM M JOIN TBLBKMSOZMAS S ON S.INCKEYNO = M.SOZINCKEYNO", "S.SOZLESMENO"}},
            .check = CheckContract},
        {.program = {43, 993}, .name = "BakimDurumFrm", .title = 30679, .table = "BKMDURUM",
            .keys = {{.column = "DRMKODU", .label = 30197}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "ISDEFAULT", .label = 30680, .tick = true, .single = true},
                {.column = "AKTIF", .label = 30037, .tick = true, .initial = "E"}}}},
            .usedIn = {{"TBLBKMTALEP T JOIN TBLBKMDURUM D ON D.INCKEYNO = T.DRMINCKEYNO", "D.DRMKODU"}}}};
    // clang-format on
}
