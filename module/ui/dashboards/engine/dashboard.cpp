/*
 * Loads widgets and their data set definitions from the database and holds them by tab and place.
 * The constructors for a user and for given filters first enter bare widget numbers in
 * YerlesimList, and ReadWidgets then fills these entries with one query. GetGorsel hands out
 * pointers into the engine's own lists, so the rows that a widget reads stay with the engine
 * between calls. PrepareGorselList adds the stored widgets that have no place, and GetGorsel finds
 * them from then on.
 */
#include "module/ui/dashboards/engine/dashboard.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/links/link_actions.h"

// The movements of an account, or of goods, are as closed here as in the programs that list them.
static bool MayReadRowsOf(const QString& object)
{
    if (object == "CAHAR")
        return CheckDateLockForDate({5, 9}, poView).allowed;
    // An object other than these two passes; STHAR needs both document rights, one is not enough.
    return object != "STHAR" || (MayReadDocuments("1") && MayReadDocuments("2"));
}

static TGorsel GorselFromRow(TDataSet& row)
{
    const auto text = [&](const char* column) { return row.FieldByName(column).AsString(); };
    const auto number = [&](const char* column) { return row.FieldByName(column).AsFloat(); };
    const auto whole = [&](const char* column) { return row.FieldByName(column).AsInteger(); };
    // INCKEYNO in the row is the data set's, from V.*, and is null when the join found none;
    // YetkiVar is then false and Refresh raises instead of reading. The '0' appended to YATAYCUBUK
    // gives front() a character when the column is empty.
    TGorsel widget{.INCKEYNO = whole("GORSELID"),
        .VERISETI = {.INCKEYNO = whole("VERISETIID"),
            .YetkiVar = !row.FieldByName("INCKEYNO").IsNull() && MayReadRowsOf(text("VTOBJADI"))},
        .GORSELTIPI = TGorselTipi(whole("GORSELTIPI")),
        .BASLIK = text("BASLIK"),
        .SAHALAR1 = text("SAHALAR1"),
        .SAHALAR2 = text("SAHALAR2"),
        .BASLIK_SAHASI = text("BASLIK_SAHASI"),
        .GOSTERGE_MAKSDEGER = number("GOSTERGE_MAKSDEGER"),
        .GOSTERGE_MINSDEGER = number("GOSTERGE_MINSDEGER"),
        .GOSTERGE_YESILDEGER1 = number("GOSTERGE_YESILDEGER1"),
        .GOSTERGE_YESILDEGER2 = number("GOSTERGE_YESILDEGER2"),
        .GOSTERGE_SARIDEGER1 = number("GOSTERGE_SARIDEGER1"),
        .GOSTERGE_SARIDEGER2 = number("GOSTERGE_SARIDEGER2"),
        .GOSTERGE_KIRMIZIDEGER1 = number("GOSTERGE_KIRMIZIDEGER1"),
        .GOSTERGE_KIRMIZIDEGER2 = number("GOSTERGE_KIRMIZIDEGER2"),
        .YATAYCUBUK = (text("YATAYCUBUK") + '0').front(),
        .XSAHABASLIK = text("XSAHABASLIK"),
        .YSAHABASLIK = text("YSAHABASLIK"),
        .GORSELSURE = whole("SURE")};
    widget.VERISETI.Prepare(row);
    return widget;
}

// Widgets with their data sets, in one statement.
static std::map<int, TGorsel> StoredWidgets(const QString& condition)
{
    std::map<int, TGorsel> widgets;
    TXQuery query;
    // The condition goes in as SQL and not as a value, so callers must pass a finished piece of
    // SQL.
    query.RecSQL(Sql("SELECT G.INCKEYNO GORSELID, VERISETIID, GORSELTIPI, BASLIK, SAHALAR1, SAHALAR2, BASLIK_SAHASI,"
                     " GOSTERGE_MAKSDEGER, GOSTERGE_MINSDEGER, GOSTERGE_YESILDEGER1, GOSTERGE_YESILDEGER2,"
                     " GOSTERGE_SARIDEGER1, GOSTERGE_SARIDEGER2, GOSTERGE_KIRMIZIDEGER1, GOSTERGE_KIRMIZIDEGER2,"
                     " YATAYCUBUK, XSAHABASLIK, YSAHABASLIK, SURE, V.*"
                     " FROM DWGORSEL G LEFT JOIN DWVERISETI V ON V.INCKEYNO = G.VERISETIID WHERE %1",
        SqlPiece{condition}));
    for (; !query.Eof(); query.Next())
        widgets.emplace(query.FieldByName("GORSELID").AsInteger(), GorselFromRow(query));
    return widgets;
}

// Replaces the widget of each entry and leaves its tab and place. A number that is not stored
// keeps the default widget, a single value without a field, for which BuildWidgetData gives
// nothing.
void TDWEngine::ReadWidgets()
{
    QStringList numbers;
    for (const TYerlesim& entry : YerlesimList)
        numbers += QString::number(entry.Gorsel.INCKEYNO);
    if (numbers.isEmpty())
        return;
    const std::map<int, TGorsel> stored = StoredWidgets(Sql("G.INCKEYNO IN %1", numbers));
    for (TYerlesim& entry : YerlesimList)
        if (const auto found = stored.find(entry.Gorsel.INCKEYNO); found != stored.end())
            entry.Gorsel = found->second;
}

TDWEngine::TDWEngine(int SSOUID)
{
    TXQuery query;
    query.RecSQL(Sql("SELECT S.INCKEYNO, S.BASLIK, Y.GORSELID, Y.SIRANO FROM DWSEKME S"
                     " LEFT JOIN DWYERLESIM Y ON Y.SEKMEID = S.INCKEYNO"
                     " WHERE S.SSOUSERID = %1 ORDER BY S.SIRA, S.INCKEYNO, Y.SIRANO",
        SSOUID));
    for (; !query.Eof(); query.Next()) {
        const int tab = query.FieldByName("INCKEYNO").AsInteger();
        // The order of the query keeps the rows of a tab together, so comparing with the last tab
        // is enough. A tab without widgets comes as one row with a null GORSELID and stays as an
        // empty tab.
        if (SekmeList.empty() || SekmeList.back().INCKEYNO != tab)
            SekmeList.push_back({tab, query.FieldByName("BASLIK").AsString()});
        if (const TField& widget = query.FieldByName("GORSELID"); !widget.IsNull())
            YerlesimList.push_back({{.INCKEYNO = widget.AsInteger()}, tab, query.FieldByName("SIRANO").AsInteger()});
    }
    ReadWidgets();
}

// The widget is taken as it is: nothing is read from the database, and SekmeList stays empty.
TDWEngine::TDWEngine(TYerlesim yerlesim) { YerlesimList.push_back(std::move(yerlesim)); }

TDWEngine::TDWEngine(TFilterDic given) : filters(std::move(given))
{
    constexpr int perTab = 4;
    for (const auto& [number, lines] : filters) {
        // The map is sorted, so places follow the widget numbers. The fifth widget has count 4:
        // tab 4 / 4 + 1 = 2, place 4 % 4 + 1 = 1, and it opens "Sekme-2".
        const int count = int(YerlesimList.size()), tab = count / perTab + 1;
        if (count % perTab == 0)
            SekmeList.push_back({tab, "Sekme-" + QString::number(tab)});
        YerlesimList.push_back({{.INCKEYNO = number}, tab, count % perTab + 1});
    }
    ReadWidgets();
}

std::vector<int> TDWEngine::WidgetsOf(int sekmeId) const
{
    std::vector<int> numbers;
    for (const TYerlesim& entry : YerlesimList)
        if (entry.Sekme == sekmeId)
            numbers.push_back(entry.Gorsel.INCKEYNO);
    return numbers;
}

// A widget that stands on two tabs is found at its first entry, so both use the same rows. The
// pointer outlives additions at the end, because a deque does not move its elements then.
TGorsel* TDWEngine::GetGorsel(int number)
{
    for (TYerlesim& entry : YerlesimList)
        if (entry.Gorsel.INCKEYNO == number)
            return &entry.Gorsel;
    const auto found = std::ranges::find(unplaced, number, &TGorsel::INCKEYNO);
    return found == unplaced.end() ? nullptr : &*found;
}

QString TDWEngine::PrepareDefaultGraphList() const
{
    QString text;
    int tab = -1;
    for (const TYerlesim& entry : YerlesimList) {
        // The exchange gives the tab of the entry before and stores this one. Widget 10 on tab 3
        // finds -1 and starts "3_10", 11 finds 3 and adds ",11", and 12 on tab 4 starts "#4_12".
        // Tabs without widgets do not appear.
        if (std::exchange(tab, entry.Sekme) == entry.Sekme)
            text += ',';
        else
            text += (text.isEmpty() ? "" : "#") + QString::number(tab) + '_';
        text += QString::number(entry.Gorsel.INCKEYNO);
    }
    return text;
}

QStringList TDWEngine::PrepareGorselList()
{
    QStringList list;
    for (auto& [number, widget] : StoredWidgets("V.INCKEYNO IS NOT NULL")) {
        list += QString::number(number) + '=' + widget.BASLIK;
        // GetGorsel also looks through unplaced, so a second call adds nothing twice. The title
        // must be read before the widget is moved away.
        if (!GetGorsel(number))
            unplaced.push_back(std::move(widget));
    }
    return list;
}

// The engine is a temporary, so the widget is copied out of it. One filter entry gives one place,
// which makes front() valid even for an unknown number.
TDWEngineForTest::TDWEngineForTest(int gorselId)
    : Yerlesim{.Gorsel = TDWEngine(TFilterDic{{gorselId, {}}}).YerlesimList.front().Gorsel}
{}

QStringList TDWEngineForTest::GetFields()
{
    Yerlesim.Gorsel.VERISETI.Refresh();
    return Yerlesim.Gorsel.VERISETI.Dataset.FieldNames();
}

QString ExportKey(int sekmeId, int graphId) { return QString("%1_%2").arg(sekmeId).arg(graphId); }

TGraphTypeCode GraphTypeCode(const TGorsel& widget)
{
    switch (widget.GORSELTIPI) {
    case gtSabit: return wcValue;
    case gtGauge: return wcGauge;
    case gtPie: return wcPie;
    case gtDonut: return wcDonut;
    case gtTablo: return wcTable;
    case gtWebPage: return wcWebPage;
    case gtCubukCizgi:
        // This comes before the fields: horizontal bars stay so even when SAHALAR2 is filled.
        if (widget.YATAYCUBUK == '1')
            return wcHorizontalBars;
        if (!widget.SAHALAR2.isEmpty())
            return widget.SAHALAR1.isEmpty() ? wcLine : wcBarsAndLine;
        // "A,B" gives groups; "A" gives plain bars, and so does an empty text.
        return widget.SAHALAR1.contains(',') ? wcBarGroups : wcBars;
    // gtTrMap and gtRadar end here, and BuildWidgetData then leaves their source unread.
    default: return wcNoChart;
    }
}
