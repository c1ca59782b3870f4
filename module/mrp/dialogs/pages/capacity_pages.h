// What a capacity plan came to, in a browser control: all stations as charts or as a table, and from there the machines
// of a station.
#pragma once
#include "module/mrp/rules/capacity/model.h"
#include "platform/ui/controls/web_view.h"

struct TReportPeriod {  // what the pages show as one: a period of the plan, or several
    TPeriodRange periods;
    TPeriodNo no;
    QDate day;  // its first one
};
std::vector<TReportPeriod> ReportPeriods(const TCapacityModel& model, TPeriodType fRaporPeriodType);

struct TCapacityPlace {  // what the user points at; -1: all of them
    int Station = -1, Center = -1;
    TPeriodRange Periods{0, -1};  // none: the whole horizon
};

class TCapacityPages {
public:
    // The model and the browser outlive the pages, and the model changes only before the next call.
    TCapacityPages(TKorWebBrowser& browser, const TCapacityModel& model, TPeriodType fRaporPeriodType);
    ~TCapacityPages();
    TCapacityPages(const TCapacityPages&) = delete;

    enum class TView { Charts, Table, Station };
    void Show(TView view, int station = -1);  // charts and table begin anew: the way back from a station leads to them
    TView View() const { return trail.back().view; }
    int Station() const { return trail.back().station; }

    std::function<void(const TCapacityPlace&)>
        OnPlace;  // a machine, or a period of a machine, a station or the factory

private:
    struct TPage {
        TView view = TView::Charts;
        int station = -1;
    };
    void Load();
    void Follow(const QString& command);

    class TEvents;
    TKorWebBrowser& browser;
    const TCapacityModel& model;
    const TPeriodType reportType;
    const THandle handle;
    TEvents* const events;
    QString command;
    std::vector<TPage> trail;
};

// The pages themselves. Their links are commands, and name stations, machines and periods by their places in the model:
//     IstasyonDetail_2, MakineDetail_5, MakineChartClick_14_5, IstasyonChartClick_14_2, FabrikaChartClick_14, Geri,
//     Yenile
QString CreateHTMLForSonuc(const TCapacityModel& model, TPeriodType fRaporPeriodType);   // charts
QString CreateHTMLForSonuc2(const TCapacityModel& model, TPeriodType fRaporPeriodType);  // table
QString CreateHTMLForIstasyonDetail(const TCapacityModel& model, TPeriodType fRaporPeriodType, int station);
