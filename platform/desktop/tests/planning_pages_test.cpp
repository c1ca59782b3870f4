// The pages of planning in the real browser engine: their charts are drawn, names stay texts, and clicks lead on.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/mrp/dialogs/pages/capacity_pages.h"
#include "module/mrp/dialogs/pages/mps_chart.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/web/engine_sanitizer.h"
#include "platform/ui/form.h"
#include <QApplication>
#include <QDeadlineTimer>

// Loads chart pages into a browser control and questions them by script until they show what is
// expected. Until, which the other waits rest on, runs events until its condition holds, or
// returns false at the limit, a minute by default; the engine works beside the program, so nothing
// can be read right after loading. TPageForm builds Ask and Shows on it. Schedule and then
// Capacity use one form, within the session that main opens.
static bool Until(const std::function<bool()>& done, int milliseconds = 60'000)
{
    for (const QDeadlineTimer limit(milliseconds); !done();) {
        if (limit.hasExpired())
            return false;
        QApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
    }
    return true;
}

class TPageForm : public TForm {
public:
    TPageForm() : TForm(nullptr, "PageForm") { SetBounds(0, 0, 1200, 700); }
    Ctl<TKorWebBrowser> Sayfa{this, "Sayfa", {.align = alClient}};

    QString Ask(const QString& script)  // a page that goes away meanwhile does not answer
    {
        // Shared with the callback, which may still come after Ask has given up at two seconds and
        // returned an empty text.
        const auto answer = std::make_shared<std::optional<QString>>();
        Sayfa->ExecScript(script, [answer](const QString& text) { *answer = text; });
        Until([&] { return answer->has_value(); }, 2'000);
        return answer->value_or(QString());
    }
    // Asks again until the answer fits, as the page may still be loading or drawing. The script
    // has to be a single expression; String() makes a list "a,b", so lists can be compared as
    // texts.
    bool Shows(const QString& script, const QString& expected)
    {
        return Until([&] { return Ask("String(" + script + ")") == expected; });
    }
};

// Counts the charts that hold a canvas, that is, those really drawn and not just laid out.
static const char* const drawnCharts =
    "[...document.querySelectorAll('.chart')].filter(chart => chart.querySelector('canvas')).length";

// Two weeks; the first station has a machine that is overloaded in the second one.
static TCapacityModel Plan()
{
    TCapacityModel plan;
    // Both days are Mondays, and each period runs for seven days to its Sunday.
    for (const int day : {5, 12}) {
        const QDate monday(2026, 1, day);
        plan.Periods.push_back({GetPeriodNoOfDate(ptWeek, monday), monday, monday.addDays(6)});
    }
    // Tags and quotes stand in the names on purpose: they must come out as letters and break
    // neither the page nor its links.
    plan.AddCenter({.MachineId = 1, .ItemName = "<b>PRES</b>", .StationId = "A/1 <b>'\"", .StationName = "Şase"});
    plan.AddCenter({.MachineId = 2, .ItemName = "PRES-2", .StationId = "A/1 <b>'\"", .StationName = "Şase"});
    plan.AddCenter({.MachineId = 3, .ItemName = "BOYA", .StationId = "BOYA", .StationName = "Boyahane"});
    plan.MakeContainers();
    // A row for each machine, a column for each week. With a capacity of 100 the numbers are
    // percentages: PRES reaches 134 in the second week, while its station has 134 + 30 of 200, or
    // 82.
    const double used[][2] = {{50, 134}, {20, 30}, {0, 84}};
    for (int center = 0; center < 3; center++)
        for (int week = 0; week < 2; week++) {
            plan.Container(center, week).TotalCapacity = 100;
            plan.Container(center, week).UsedCapacity = used[center][week];
        }
    return plan;
}

static void Capacity(TPageForm& form)
{
    const TCapacityModel plan = Plan();
    std::vector<TCapacityPlace> places;
    TCapacityPages pages(*form.Sayfa, plan, ptWeek);
    pages.OnPlace = [&](const TCapacityPlace& place) { places.push_back(place); };
    // Clicks a week's point, counted from 0, and tells whether OnPlace reported a new place. The
    // point's position within the canvas is added to the canvas's place on the page. The braces
    // keep the script's names local, so it can run again.
    const auto clickPoint = [&](int point) {  // of the last chart, where it is drawn
        const size_t before = places.size();
        form.Ask(QString("{ const at = periodChart.series[0].gridData[%1], canvas = periodChart.eventCanvas._elem;"
                         " const {left, top} = canvas.offset();"
                         " canvas.trigger($.Event('click', {pageX: left + at[0], pageY: top + at[1]})); }")
                     .arg(point));
        return Until([&] { return places.size() > before; });
    };

    pages.Show(TCapacityPages::TView::Charts);
    // No b element in the headings means that the name's tag was shown as text.
    CHECK(form.Shows(drawnCharts, "3") && form.Shows("document.querySelectorAll('th b').length", "0"));
    CHECK(form.Shows("document.querySelectorAll('.warn').length", "0"));  // its other machine has time left
    // The last chart is that of the whole plant, so the place names no station; point 1 is the
    // second week.
    CHECK(clickPoint(1) && places.back().Station < 0 && places.back().Periods.first == 1);

    form.Ask("document.querySelector('[href=IstasyonDetail_0]').click()");
    CHECK(form.Shows("document.querySelector('h1').textContent", "A/1 <b>'\" İstasyonu Kapasite Raporu"));
    CHECK(form.Shows(drawnCharts, "3") && form.Shows("document.querySelectorAll('.warn').length", "1"));
    // Sorted as texts, so "%134" comes before "%50".
    CHECK(form.Shows("$('#chart0 .jqplot-point-label').get().map(label => label.textContent).sort()", "%134,%50"));
    CHECK(clickPoint(0) && places.back().Station == 0 && places.back().Periods.last == 0);
    // Emptied so that the link must report exactly one place: machine 0, without a week.
    places.clear();
    form.Ask("document.querySelector('[href=MakineDetail_0]').click()");
    CHECK(Until([&] { return places.size() == 1; }) && places[0].Center == 0 && places[0].Periods.last < 0);
    form.Ask("document.querySelector('[href=Geri]').click()");
    CHECK(form.Shows("document.querySelector('h1').textContent", "Kapasite Raporu"));

    pages.Show(TCapacityPages::TView::Table);
    // For each row the number of cells and the text of the last one, run together: "4BOYA" is four
    // cells ending in "BOYA".
    const QString corners =
        "[...document.querySelector('table').rows].map(row => row.cells.length + row.lastChild.innerText)";
    CHECK(form.Shows(corners, "4BOYA,4%0,00,4%84,00") && form.Shows("typeof capacityTable", "function"));
    form.Ask("document.querySelector('#turn').click()");
    // Turned, the weeks are columns. The second one has 248 of 300 in total, 82,67, then 164 of
    // 200 for the first station and 84 of 100 for the other.
    CHECK(form.Shows(corners, "312.01.2026,3%82,67,3%82,00,3%84,00"));

    pages.Show(TCapacityPages::TView::Charts);
    // Stands in for the loss of the engine; the control must then be given the table in place of
    // the charts.
    form.Sayfa->Failed("the engine is gone");
    CHECK(Until([&] { return form.Sayfa->Given().contains("class=\"capacityTable\""); }));  // needs no script
}

static void Schedule(TPageForm& form)
{
    mps::TMPSEngine engine({}, QDate(2026, 1, 1), QDate(2026, 3, 31), {});
    mps::TStockItem& stock = engine.AddStock({engine.Ids.Of("MAS-001"), 0});
    // The periods get 10.5, 21 and 31.5 in turn, the same for both figures, so the values can be
    // found again in the chart.
    for (int month = 0; mps::TPeriodItem & period : stock.Periods)
        period.MPS = period.CumulatedATP = 10.5 * ++month;
    const QString shown = "periodChart.series.flatMap(series => series.show ? series.label : [])";
    // The same page opens with another series in view, depending on what it is made for.
    for (const bool forOrder : {false, true}) {
        form.Sayfa->LoadFromString(CreateChart(engine, stock.Key, forOrder));
        CHECK(form.Shows("document.querySelectorAll('#PeriodChart canvas').length > 8", "true"));
        CHECK(form.Shows(shown, forOrder ? "CATP" : "MPS"));
    }
    // Series 7 is hidden on this second page, yet it has its data and can be switched on.
    CHECK(form.Shows("periodChart.series[7].data.map(point => point[1])", "10.5,21,31.5"));
    // With everything hidden first, the two series named next are the ones left in view.
    form.Ask("hideAll(8, false); hideSerie([0, 7])");
    CHECK(form.Shows(shown, "FCT,MPS"));
}

int main(int argc, char** argv)
{
    // Qt takes this attribute only before the application object is made.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    InstallDesktop();
    // Declared before the session, so it is destroyed after it.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    auto* form = TForm::New<TPageForm>();
    form->Show();
    SettleDesktop();
    Schedule(*form);
    Capacity(*form);
    form->Free();
    // Widgets marked for later deletion wait for an event loop, and none runs from here on; they
    // are deleted now, while the application still exists.
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return failures;
}
