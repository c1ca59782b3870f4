// A dashboard in memory: tabs ("sekme"), and on each its widgets ("görsel") in their places ("yerleşim").
// Several threads may build data at once, each for another widget.
#pragma once
#include "module/ui/dashboards/engine/data_set.h"
#include <deque>
#include <map>

enum TGorselTipi : uint8_t {
    gtSabit,  // one value
    gtGauge,
    gtPie,
    gtCubukCizgi,  // bars or a line
    gtTrMap,
    gtTablo,
    gtRadar,
    gtDonut,
    gtWebPage
};

struct TGorsel {  // a row of DWGORSEL
    int INCKEYNO = 0;
    TVeriSeti VERISETI;
    TGorselTipi GORSELTIPI = gtSabit;
    QString BASLIK;
    QString SAHALAR1, SAHALAR2;  // value fields of the bars and of the line, parted by commas
    QString BASLIK_SAHASI;       // the field of the labels
    double GOSTERGE_MAKSDEGER = 0, GOSTERGE_MINSDEGER = 0;      // ends of a gauge
    double GOSTERGE_YESILDEGER1 = 0, GOSTERGE_YESILDEGER2 = 0;  // its green, yellow and red bands
    double GOSTERGE_SARIDEGER1 = 0, GOSTERGE_SARIDEGER2 = 0;
    double GOSTERGE_KIRMIZIDEGER1 = 0, GOSTERGE_KIRMIZIDEGER2 = 0;
    QChar YATAYCUBUK = '0';  // '1': horizontal bars
    QString XSAHABASLIK, YSAHABASLIK;
    int GORSELSURE = 0;  // refresh period
};

struct TSekme {
    int INCKEYNO;
    QString BASLIK;
};
struct TYerlesim {
    TGorsel Gorsel;
    int Sekme = 0, SiraNo = 0;
};

struct TGridData_Rec {  // the data of a widget as a list
    QStringList SutunIsim;
    std::vector<QStringList> SutunDeger;
};
using TExportList = std::map<QString, TGridData_Rec>;  // by ExportKey
QString ExportKey(int sekmeId, int graphId);

using TFilterDic = std::map<int, QStringList>;  // lines of TFilterLine, by widget

enum TGraphTypeCode : int {  // as the page's script knows them
    wcNoChart = 0,
    wcPie = 1,
    wcBars = 2,
    wcHorizontalBars = 3,
    wcDonut = 4,
    wcTable = 5,
    wcValue = 6,
    wcLine = 8,
    wcBarsAndLine = 9,
    wcGauge = 10,
    wcBarGroups = 11,
    wcWebPage = 12
};
TGraphTypeCode GraphTypeCode(const TGorsel& widget);

class TDWEngine {
public:
    explicit TDWEngine(int SSOUID);          // the saved dashboard of a user
    explicit TDWEngine(TYerlesim yerlesim);  // around one widget that is filled in
    explicit TDWEngine(TFilterDic filters);  // these widgets, four to a tab

    std::vector<TSekme> SekmeList;
    std::deque<TYerlesim> YerlesimList;  // by tab, then by place
    std::vector<int> WidgetsOf(int sekmeId) const;
    TGorsel* GetGorsel(int number);           // null: unknown
    QString PrepareDefaultGraphList() const;  // "3_10,11#4_12"
    QStringList PrepareGorselList();          // "number=title" of all stored widgets, which it knows afterwards

    // The page, and the calls of its script; empty for an unknown widget (widget_calls.cpp).
    static QString GetCustomDataHtml();
    QString InitWidgetStr(int sekmeId, int graphId);
    QString AddWidgetStr(int sekmeId, int graphId, TExportList& exports, bool refresh = false);
    // Reads the widget's source. Empty when its definition lacks a field (widget_data.cpp).
    QString BuildWidgetData(int sekmeId, int graphId, TExportList& exports);
private:
    void ReadWidgets();
    TFilterDic filters;
    std::deque<TGorsel> unplaced;
};

struct TDWEngineForTest {  // one stored widget, while its restrictions are written
    explicit TDWEngineForTest(int gorselId);
    QStringList GetFields();  // of its data, which it reads for that
    TYerlesim Yerlesim;
    TFilterDic FilterDic;
};

QString ScriptText(const QString& text);  // as a literal of the page's script
bool ChartScriptInstalled();
