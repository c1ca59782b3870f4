// What planning reads: forecasts, who works when, and on which days.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"

// Year and number tell the period; its days follow, and the plan reaches from the first to the last.
static void CheckForecast(TCardForm& card)
{
    // The letter's position in the string is cast to the enum, so A becomes 2. The string must
    // therefore follow the order in which TPeriodType declares its values, and a new kind of
    // period needs its letter both here and among the choices of PERIYOTTIP.
    const auto kind = TPeriodType(QString("YCAHG").indexOf(card.Field("PERIYOTTIP").AsString()));
    TCardLines& lines = card.Lines();
    // Both stay null when the forecast has no lines, and the header then receives null dates.
    QDateTime first, last;
    for (int line = 0; line < lines.Count(); line++) {
        const int year = lines.Value(line, "YILKODU").toInt(), number = lines.Value(line, "PERIYOT_NO").toInt();
        // An empty or unreadable year arrives here as 0 from toInt and is refused by the same
        // test, with 0 shown in the message.
        if (year < 2000 || year > 2999)
            lines.Refuse(line, "YILKODU", Msg(-9502, "This value is not valid: %1").arg(year));
        const QDateTime begins = PeriodStartDate(kind, year, number), ends = PeriodEndDate(kind, year, number);
        // A number that is too high is recognised by its start: a period that begins on or after
        // the first day of next year's period 1 does not belong to this year. This needs no table
        // of how many periods each kind has, but it relies on PeriodStartDate counting on past the
        // end of the year.
        if (begins >= PeriodStartDate(kind, year + 1, 1))
            lines.Refuse(line, "PERIYOT_NO", Msg(30604, "The year has no such period."));
        // The user can't type into the two date columns of a line, which are read-only, so this is
        // where they get their values from year and number.
        lines.Complete(line, "BASLAMA_TARIHI", begins);
        lines.Complete(line, "BITIS_TARIHI", ends);
        // The first line sets both bounds as they are, since a null date is nothing to compare
        // with; min and max work from the second line on. The lines may stand in any order: 1 to
        // 31 March followed by 1 to 31 January gives a plan from 1 January to 31 March.
        first = line ? std::min(first, begins) : begins;
        last = line ? std::max(last, ends) : ends;
    }
    // The header dates are read-only too and come from the lines alone. OfferToSchedules copies
    // these same columns, so a plan offered to schedules has the span worked out here.
    card.Field("BASLAMA_TARIHI").Set(first);
    card.Field("BITIS_TARIHI").Set(last);
}

// Schedules choose among their own plans; a forecast stands there until it has a copy of its own.
static void OfferToSchedules(TCardForm&)
{
    TXQuery q;
    // Both statements work on the whole table and not just on the card at hand, whose parameter
    // has no name. This one removes the rows whose forecast is gone; TEMPLATE = 0 limits it to
    // rows of the kind inserted below, so other plans stay even without a forecast of that number.
    q.Execute("DELETE FROM TBLFORECASTMAS_MPS WHERE TEMPLATE = 0 AND INCKEYNO NOT IN (SELECT INCKEYNO FROM "
              "TBLFORECASTMAS)");
    // A forecast without a row gets one, and an existing row is brought up to date. The last WHERE
    // protects the others: if forecast 7 meets a row 7 whose TEMPLATE is 1, nothing is changed.
    // PLANNO is written on insert only, and ON CONFLICT needs a unique index on INCKEYNO.
    q.Execute("INSERT INTO TBLFORECASTMAS_MPS (INCKEYNO, PLANNO, ACIKLAMA, PERIYOTTIP, BASLAMA_TARIHI, BITIS_TARIHI, "
              "TEMPLATE) SELECT INCKEYNO, PLANNO, ACIKLAMA, PERIYOTTIP, BASLAMA_TARIHI, BITIS_TARIHI, 0 FROM "
              "TBLFORECASTMAS ON CONFLICT (INCKEYNO) DO UPDATE SET ACIKLAMA = EXCLUDED.ACIKLAMA, PERIYOTTIP = "
              "EXCLUDED.PERIYOTTIP, BASLAMA_TARIHI = EXCLUDED.BASLAMA_TARIHI, BITIS_TARIHI = EXCLUDED.BITIS_TARIHI "
              "WHERE TBLFORECASTMAS_MPS.TEMPLATE = 0");
}

// An empty last day is accepted and leaves the line open-ended. A last day equal to the first is
// accepted as well, so a plan may cover a single day.
static void CheckShiftPlan(TCardForm& card)
{
    for (int line = 0; line < card.Lines().Count(); line++)
        if (const QVariant& end = card.Lines().Value(line, "BITTARIHI");
            !end.isNull() && end.toDateTime() < card.Lines().Value(line, "BASTARIHI").toDateTime())
            card.Lines().Refuse(line, "BITTARIHI", Msg(30700, "Lies before the first day."));
}

// The column names are plain strings which the checks above repeat, so a column renamed here still
// compiles while CheckForecast or CheckShiftPlan asks for the old one. Table names stand without
// the TBL that the SQL and usedIn spell out. The station calendar uses one table for both card and
// lines: a card is simply all rows that share an ISTKODU, which is why its group of fields is
// empty.
std::vector<TCardDef> PlanningCards()
{
    using namespace lookups;
    // Static because the fields below keep the addresses of these lookups, which have to outlive
    // the call. The shift card also takes its program, table, key and name column from shifts, so
    // the card and the list that shift plans choose from can't drift apart.
    static constexpr TCardLookup shifts{"URETVARDIYA", "VARDIYA_KOD", "VARDIYA_ISIM", {30, 995}, "VARDIYA_KOD"},
        places{"VARDIYAYERLERI", "YER", "ACIKLAMA"};
    // The codes are text, and the initial "0" of SONRAKIGUN and TAMGUN has to remain one of them.
    static const std::vector<TCardChoice> yesNo{{"0", 1086}, {"1", 1085}};
    // clang-format off
    return {
        {.program = {30, 994}, .name = "TahminPlaniFrm", .title = 30605, .table = "FORECASTMAS", .id = "INCKEYNO",
            .keys = {{.column = "PLANNO", .label = 39703}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "PERIYOTTIP", .label = 39803, .chars = 12, .choices = {{"Y", 30607}, {"C", 30608}, {"A", 30609}, {"H", 30610}, {"G", 30611}},
                    .initial = "A"},
                {.column = "BASLAMA_TARIHI", .label = 30584, .chars = 12, .readOnly = true},
                {.column = "BITIS_TARIHI", .label = 30713, .chars = 12, .readOnly = true}}}},
            .usedIn = {{"TBLMPSMAS S JOIN TBLFORECASTMAS F ON F.INCKEYNO = S.FORECASTMASID", "F.PLANNO"}},
            .check = CheckForecast,
            .lines = {{.table = "FORECAST", .keys = {"PLANID"}, .fields = {
                {.column = "STOK_KODU", .label = 30174, .required = true, .lookup = &Stocks, .once = true, .named = true},
                {.column = "YILKODU", .label = 30607, .chars = 8, .required = true, .once = true, .repeat = true},
                {.column = "PERIYOT_NO", .label = 30612, .chars = 8, .required = true, .once = true},
                {.column = "MIKTAR", .label = 39728, .chars = 12, .nds = ndstMiktar, .required = true},
                {.column = "YAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "STOK_KODU", .once = true, .repeat = true},
                {.column = "BASLAMA_TARIHI", .label = 39733, .chars = 12, .readOnly = true},
                {.column = "BITIS_TARIHI", .label = 39734, .chars = 12, .readOnly = true}}}},
            .written = OfferToSchedules},
        {.program = shifts.program, .name = "VardiyaFrm", .title = 30613, .table = shifts.table,
            .keys = {{.column = shifts.key, .label = 30197}},
            .groups = {{0, 0, {{.column = shifts.name, .label = 30196, .chars = 40, .required = true}}}},
            .usedIn = {{"TBLURETVARDIYAPLANIVARDIYA", "VARDIYA_KOD"}},
            .lines = {{.table = "URETVARDIYAETKINLIK", .keys = {"VARDIYA_KOD"}, .fields = {
                {.column = "BASSAATI", .label = 30614, .chars = 10, .time = true, .required = true, .found = true},
                {.column = "BITSAATI", .label = 30615, .chars = 10, .time = true, .required = true},
                {.column = "ETKINLIK_TIPI", .label = 30623, .choices = {{"A", 30616}, {"B", 30617}, {"C", 30618}, {"D", 30619}, {"E", 30620}}, .initial = "A"},
                {.column = "ACIKLAMA", .label = 30196, .chars = 26},
                {.column = "SONRAKIGUN", .label = 30621, .chars = 8, .choices = yesNo, .initial = "0"},
                {.column = "TAMGUN", .label = 30622, .chars = 8, .choices = yesNo, .initial = "0"}}}}},
        {.program = {30, 49}, .name = "VardiyaPlaniFrm", .title = 30624, .table = "URETVARDIYAPLANITASLAK", .id = "INCKEYNO",
            .keys = {{.column = "ACIKLAMA", .label = 30625, .chars = 40}},
            .groups = {{0, 0, {{.column = "VARSAYILAN", .label = 30626, .tick = true, .single = true}}}},
            .check = CheckShiftPlan,
            .lines = {{.table = "URETVARDIYAPLANI", .keys = {"VARDIYAPLANITASLAK_ID"}, .fields = {
                {.column = "YER", .label = 30627, .required = true, .lookup = &places, .once = true, .named = true},
                {.column = "VARDIYALAR", .label = 30613, .chars = 26, .required = true, .lookup = &shifts, .several = true, .repeat = true},
                {.column = "HAFTANINGUNU", .label = 30629, .chars = 12, .choices = {{"8", 30637}, {"1", 30630}, {"2", 30631}, {"3", 30632}, {"4", 30633},
                    {"5", 30634}, {"6", 30635}, {"7", 30636}}, .initial = "8", .once = true},
                {.column = "BASTARIHI", .label = 30584, .chars = 12, .required = true, .once = true, .repeat = true},
                {.column = "BITTARIHI", .label = 30713, .chars = 12, .repeat = true}}}}},
        {.program = {30, 996}, .name = "FabrikaTakvimiFrm", .title = 30639, .table = "GENEL_TAKVIM",
            .keys = {{.column = "TARIH", .label = 30255, .chars = 12}},
            .groups = {{0, 0, {
                {.column = "VARDIYASAYI", .label = 30640, .chars = 8, .most = 4},
                {.column = "ACIKLAMA", .label = 30196, .chars = 40}}}}},
        {.program = {30, 997}, .name = "IstasyonTakvimiFrm", .title = 30641, .table = "ISTASYON_GENEL_TAKVIM",
            .keys = {{.column = "ISTKODU", .label = 39864, .lookup = &Stations}},
            .groups = {{}},
            .lines = {{.table = "ISTASYON_GENEL_TAKVIM", .keys = {"ISTKODU"}, .fields = {
                {.column = "TARIH", .label = 30255, .chars = 12, .required = true, .once = true},
                {.column = "VARDIYASAY", .label = 30640, .chars = 8, .most = 4, .repeat = true},
                {.column = "TIP", .label = 30642, .choices = {{"0", 30643}, {"1", 30644}}, .initial = "0", .repeat = true}}}}},
        {.program = {30, 48}, .name = "KaynakFrm", .title = 30645, .table = "URETKAYNAK",
            .keys = {{.column = "KAYNAK_KODU", .label = 30197, .linkName = "KAYNAKKODU"}},
            .groups = {{0, 0, {
                {.column = "KAYNAK_ISMI", .label = 30196, .chars = 40, .required = true},
                {.column = "ISTKODU", .label = 39864, .lookup = &Stations},
                {.column = "KAYNAKTIPI", .label = 30646, .choices = {{"D", 30648}, {"P", 30647}}, .initial = "D"}}}},
            .usedIn = {{"TBLBKMTALEP T JOIN TBLURETKAYNAK K ON K.INCKEYNO = T.MAKINCKEYNO AND T.MAKTIP = 1", "K.KAYNAK_KODU"}}}};
    // clang-format on
}
