/*
 * Shows the capacity pages in a browser and turns their links into actions. A click is stopped as
 * navigation, its command is stored and a message is posted to a hidden window, whose handler
 * calls Follow. Follow loads another page or reports the place that was clicked to the host
 * through OnPlace. `trail` holds the views that lead to the present one, and Load shows the last
 * of them.
 */
#include "module/mrp/dialogs/pages/capacity_pages.h"
#include "platform/base/window_messages.h"

// The browser's events want a component as their receiver.
class TCapacityPages::TEvents : public TComponent {
public:
    explicit TEvents(TCapacityPages& pages) : TComponent(nullptr), pages(pages) {}
    // The page never leaves: its links are commands, which run once the browser has got its answer.
    void BeforeNavigate(TComponent*, const QString& address, bool& cancel)
    {
        cancel = true;
        // What follows the last slash is the command, so an address ending in /IstasyonDetail_3
        // gives IstasyonDetail_3.
        pages.command = address.section('/', -1);
        PostMessage(pages.handle, WM_USER);
    }
    void NoEngine(TComponent*, const QString&)  // nothing draws charts
    {
        // Loading again is enough: Load sees that the engine failed and takes the table instead of
        // the charts.
        pages.command = "Yenile";
        PostMessage(pages.handle, WM_USER);
    }

private:
    TCapacityPages& pages;
};

TCapacityPages::TCapacityPages(TKorWebBrowser& shownIn, const TCapacityModel& plan, TPeriodType fRaporPeriodType)
    : browser(shownIn), model(plan), reportType(fRaporPeriodType),
      handle(AllocateHWnd([this](TMessage&) { Follow(std::exchange(command, {})); })), events(new TEvents(*this)),
      trail{{}}
{
    browser.OnBeforeNavigate2 = Method(events, &TEvents::BeforeNavigate);
    browser.OnErrorOccurred = Method(events, &TEvents::NoEngine);
}

TCapacityPages::~TCapacityPages()
{
    // The window goes first, so that no posted command reaches an object half taken down. The
    // browser then lets go of the handlers before their receiver is freed.
    DeallocateHWnd(handle);
    browser.OnBeforeNavigate2 = {};
    browser.OnErrorOccurred = {};
    events->Free();
}

void TCapacityPages::Show(TView view, int station)
{
    // A station is put on top of the view it was opened from; the other views start the trail
    // anew.
    if (view != TView::Station)
        trail.clear();
    trail.push_back({view, station});
    Load();
}

void TCapacityPages::Load()
{
    const auto [view, station] = trail.back();
    if (view == TView::Station)
        browser.LoadFromString(CreateHTMLForIstasyonDetail(model, reportType, station));
    else if (view == TView::Charts && !browser.EngineFailed())
        browser.LoadFromString(CreateHTMLForSonuc(model, reportType));
    else  // the table needs no script
        browser.LoadFromString(CreateHTMLForSonuc2(model, reportType));
}

void TCapacityPages::Follow(const QString& text)
{
    const QString verb = text.section('_', 0, 0);
    if (verb == "Yenile")
        return Load();
    if (verb == "Geri") {
        // The first view stays, since Load needs an entry to show.
        if (trail.size() > 1)
            trail.pop_back();
        return Load();
    }

    // Periods stand before machines and stations. A number that the model does not have is no command of ours.
    const auto number = [&](int word, size_t count) {
        // Gives -1 for a word that is missing, no number or out of range.
        bool isNumber = false;
        const int place = text.section('_', word, word).toInt(&isNumber);
        return isNumber && place >= 0 && size_t(place) < count ? place : -1;
    };
    if (verb == "IstasyonDetail") {
        if (const int station = number(1, model.Stations.size()); station >= 0)
            Show(TView::Station, station);
        return;
    }
    TCapacityPlace place;
    const bool ofPeriod = verb != "MakineDetail";
    // The machine is the second number in MakineChartClick_7_2, but the first in MakineDetail_2,
    // which names no period.
    if (verb.startsWith("Makine"))
        place.Center = number(ofPeriod ? 2 : 1, model.Centers.size());
    if (verb.startsWith("Istasyon"))
        place.Station = number(2, model.Stations.size());
    // The number must be the first period of a span as the report groups them now; otherwise no
    // span is set.
    if (ofPeriod)
        for (const TReportPeriod& period : ReportPeriods(model, reportType))
            if (period.periods.first == number(1, model.Periods.size()))
                place.Periods = period.periods;
    if (OnPlace && (place.Center >= 0 || place.Periods.last >= 0))
        OnPlace(place);
}
