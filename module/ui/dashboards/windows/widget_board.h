// One tab of a dashboard in a browser control. Each widget reads its data in a thread of its own, and is drawn when
// they come. Where no script can run, or the chart script is not installed, the page holds the widgets' lists.
#pragma once
#include "module/ui/dashboards/engine/dashboard.h"
#include "platform/ui/controls/web_view.h"

class TCustomDataThread;

class TWidgetBoard {
public:
    // Begins to load. The engine and the browser must outlive the board.
    TWidgetBoard(TKorWebBrowser& browser, TDWEngine& engine, int sekmeId);
    ~TWidgetBoard();  // cancels what is still being read, and waits for the threads
    bool Busy() const;
private:
    struct TCard {
        int number;
        std::unique_ptr<TCustomDataThread> thread;  // until the data have come
        QString script, error;
    };
    void Hear(TMessage& message);
    void TakeData(TCard& card);
    void ShowWidget(const TCard& card);
    void ShowLists();
    QString ListHtml(const TCard& card);
    void RunCommand(const QString& command);
    void SaveImage(const QString& address);

    class TEvents;
    TKorWebBrowser& browser;
    TDWEngine& engine;
    const int sekmeId;
    const THandle handle;
    TEvents* const events;
    std::vector<TCard> cards;
    TExportList ExportDataList;
    QString command;
    const std::shared_ptr<QString> image = std::make_shared<QString>();  // the page may answer after the board has gone
    bool drawsCharts, pageReady = false;
};

void ShowGridData(const TGridData_Rec& list);
QByteArray Base64ToPng(const QString& text);  // the bytes of the file; raises when they are no PNG picture
