/*
 * Shows the widgets of one dashboard tab in a browser control while each is read on a thread of
 * its own. A reading thread does not touch the board: it posts the card's place to a window
 * handle, and Hear takes the result over from there. Page and data may come in either order;
 * whichever comes last, DocumentComplete or TakeData, draws the card. Links and chart pictures
 * also pass through the handle, their text waiting in a string meanwhile.
 */
#include "module/ui/dashboards/windows/widget_board.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/ui/dashboards/windows/visuals_window.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/database/cancel.h"
#include "platform/system/files.h"
#include "platform/ui/dialogs.h"
#include <QScopeGuard>

namespace {
enum TBoardMessage : unsigned { DataCame = WM_USER, CommandCame, ImageCame };  // to the board's own handle

class TWebPageFrm : public TVisualsWindow {
public:
    explicit TWebPageFrm(const TGorsel& widget) : TVisualsWindow("WebPageFrm", {.width = 1000, .height = 640})
    {
        SetCaption(widget.BASLIK);
        Browser->NavigateToURL(widget.VERISETI.WebAddress);
    }
private:
    Ctl<TKorWebBrowser> Browser{this, "Browser", {.align = alClient}};
};
}

// The thread writes AddWidget and ExportDataList without a lock, so they may be read only after
// Wait has returned. The thread member stands last: it starts when the members it writes to exist,
// and it is destroyed before them.
class TCustomDataThread {
public:
    TCustomDataThread(TDWEngine& engine, int sekmeId, int graphId, std::function<void()> ended)
        : thread([=, this, &engine] {
              id = std::this_thread::get_id();
              // Tells the board also when the reading raises; otherwise the card would show as
              // loading for good. The message can arrive before the thread has quite ended, so
              // TakeData still waits.
              const QScopeGuard tell(ended);
              AddWidget = engine.AddWidgetStr(sekmeId, graphId, ExportDataList);
          })
    {}
    ~TCustomDataThread()
    {
        thread.Stop();
        while (!thread.Finished()) {  // again and again: the statement may not have begun yet
            // Until the thread has stored its id, this passes the default id, which stands for no
            // thread.
            db::CancelStatementOf(id);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }
    void Wait() { thread.Wait(); }  // raises what the reading raised
    QString AddWidget;
    TExportList ExportDataList;
private:
    std::atomic<std::thread::id> id;
    TCoreThread thread;
};

// The browser's events want a component as their receiver.
class TWidgetBoard::TEvents : public TComponent {
public:
    explicit TEvents(TWidgetBoard& board) : TComponent(nullptr), board(board) {}
    // The page never leaves: its links are commands, which run once the engine has got its answer.
    void BeforeNavigate(TComponent*, const QString& address, bool& cancel)
    {
        cancel = true;
        // An address that ends in /Export_12 leaves the command Export_12. It is posted and not
        // run here, because a command may open a modal window and this event has to return first.
        board.command = address.section('/', -1);
        PostMessage(board.handle, CommandCame);
    }
    void DocumentComplete(TComponent*)
    {
        if (!board.drawsCharts)
            return;
        board.pageReady = true;  // perhaps still the page of an earlier board: then ours follows, and is filled too
        for (const TCard& card : board.cards)
            board.browser.ExecScript(board.engine.InitWidgetStr(board.sekmeId, card.number));
        // Cards without a thread already have their data or error. The others are drawn by
        // TakeData, which finds pageReady set from now on.
        for (const TCard& card : board.cards)
            if (!card.thread)
                board.ShowWidget(card);
    }
    void NoEngine(TComponent*, const QString&)
    {
        board.drawsCharts = false;
        board.ShowLists();
    }
private:
    TWidgetBoard& board;
};

TWidgetBoard::TWidgetBoard(TKorWebBrowser& shownIn, TDWEngine& source, int tab)
    : browser(shownIn), engine(source), sekmeId(tab),
      handle(AllocateHWnd([this](TMessage& message) { Hear(message); })), events(new TEvents(*this)),
      drawsCharts(Desktop && !browser.EngineFailed() && ChartScriptInstalled())
{
    browser.OnBeforeNavigate2 = Method(events, &TEvents::BeforeNavigate);
    browser.OnDocumentComplete = Method(events, &TEvents::DocumentComplete);
    browser.OnErrorOccurred = Method(events, &TEvents::NoEngine);
    for (const int number : engine.WidgetsOf(sekmeId)) {
        // A number listed twice gets one card, since commands look a widget up by its number: 7,
        // 9, 7 gives two cards.
        if (std::ranges::count(cards, number, &TCard::number))
            continue;
        // The place is the size before the push, so the first card has 0. It stays right because
        // cards is neither reordered nor shortened later.
        const auto ended = [to = handle, place = intptr_t(cards.size())] { PostMessage(to, DataCame, place); };
        cards.push_back({number, std::make_unique<TCustomDataThread>(engine, sekmeId, number, ended)});
    }
    if (drawsCharts)
        browser.LoadFromString(TDWEngine::GetCustomDataHtml());
    else
        ShowLists();
}

TWidgetBoard::~TWidgetBoard()
{
    // The handle goes first, so that no more messages reach Hear. The browser lives on, so its
    // handlers are cleared before events is freed. The threads may still run here; they are
    // cancelled and waited for when cards is destroyed after this body.
    DeallocateHWnd(handle);
    browser.OnBeforeNavigate2 = {};
    browser.OnDocumentComplete = {};
    browser.OnErrorOccurred = {};
    events->Free();
}

bool TWidgetBoard::Busy() const
{
    // A thread leaves its card only in TakeData, so a reading that is over still counts until its
    // message has been handled.
    return std::ranges::any_of(cards, [](const TCard& card) { return bool(card.thread); });
}

void TWidgetBoard::Hear(TMessage& message)
{
    switch (message.Msg) {
    case DataCame: return TakeData(cards.at(size_t(message.WParam)));
    // The text is taken out first, so that a link clicked while this command runs can leave its
    // own.
    case CommandCame: return RunCommand(std::exchange(command, {}));
    case ImageCame: return SaveImage(std::exchange(*image, {}));
    }
}

// A widget that fails tells why in its own place; the others go on.
void TWidgetBoard::TakeData(TCard& card)
{
    // Moved out at once: the card counts as read from here on, also when it failed, and the thread
    // object goes at the end of this method.
    const std::unique_ptr<TCustomDataThread> thread = std::move(card.thread);
    try {
        thread->Wait();
        card.script = thread->AddWidget;
        ExportDataList.merge(thread->ExportDataList);
    } catch (const std::exception& error) {
        card.error = QString::fromUtf8(error.what());
    }
    if (!drawsCharts)
        ShowLists();
    else if (pageReady)
        ShowWidget(card);
}

static QString ShownAs(const TWidgetRows& rows, const QString& field)
{
    const db::ColumnType type = rows.Type(rows.Field(field));
    return type == db::ColumnType::Number ? "amount" : type == db::ColumnType::Integer ? "count" : "text";
}

void TWidgetBoard::ShowWidget(const TCard& card)
{
    const QString key = ScriptText(QString::number(card.number));
    if (!card.error.isEmpty())
        return browser.ExecScript("FailWidget(" + key + ',' + ScriptText(card.error) + ')');
    // The page hears of the fields before the card's script runs. A widget without an export list
    // goes straight to its script.
    if (const auto list = ExportDataList.find(ExportKey(sekmeId, card.number)); list != ExportDataList.end()) {
        const TWidgetRows& rows = engine.GetGorsel(card.number)->VERISETI.Dataset;
        QStringList fields;
        for (const QString& name : list->second.SutunIsim)
            fields += "{name:" + ScriptText(name) + ",type:" + ScriptText(ShownAs(rows, name)) + '}';
        browser.ExecScript("DescribeFields(" + key + ",[" + fields.join(',') + "])");
    }
    browser.ExecScript(card.script);
}

// --- without charts

static QString HtmlRow(const char* cell, const QStringList& texts, const QStringList& alignments)
{
    QString html = "<tr>";
    // There must be an alignment for each text. One call fills in all three places, so a %1 inside
    // a cell's text stays as it is.
    for (qsizetype i = 0; i < texts.size(); i++)
        html += QString("<%1 align=%2>%3</%1>").arg(cell, alignments[i], texts[i].toHtmlEscaped());
    return html + "</tr>";
}

// The order of the cases matters: data are looked at only when the thread has gone and left no
// error, and a web page gets its link before the rows are counted.
QString TWidgetBoard::ListHtml(const TCard& card)
{
    constexpr size_t mostRows = 200;  // the link opens all
    if (card.thread)
        return "<p>Yükleniyor..</p>";
    if (!card.error.isEmpty())
        return "<p style='color:#b3261e'>" + card.error.toHtmlEscaped() + "</p>";
    const TGorsel& widget = *engine.GetGorsel(card.number);
    const auto link = [&](const char* command, const QString& text) {
        return QString("<p><a href='%1_%2'>%3</a></p>")
            .arg(command, QString::number(card.number), text.toHtmlEscaped());
    };
    if (widget.GORSELTIPI == gtWebPage)
        return link("Open", Msg(29009, "Open the page"));
    if (!widget.VERISETI.Dataset.Count())
        return "<p>" + Msg(-6586, "There are no data to show.").toHtmlEscaped() + "</p>";

    const auto list = ExportDataList.find(ExportKey(sekmeId, card.number));
    if (list == ExportDataList.end()) {  // one value
        // The count above makes sure of row 0. Of several fields in SAHALAR1 the first is taken:
        // A,B gives A.
        const TWidgetRows& rows = widget.VERISETI.Dataset;
        return "<h1>" + FormatAmount(rows.Number(0, rows.Field(widget.SAHALAR1.section(',', 0, 0)))) + "</h1>";
    }
    const auto& [titles, rows] = list->second;
    QStringList alignments;
    for (const QString& title : titles)
        alignments += ShownAs(widget.VERISETI.Dataset, title) == "text" ? "left" : "right";
    QString html =
        "<table width=100% cellspacing=0 cellpadding=4 border=1 style='border-collapse:collapse;border-color:#d5d9e0'>"
        + HtmlRow("th", titles, alignments);
    // Of 350 rows the table shows 200, while the link below names 350.
    for (const QStringList& row : std::span(rows).first(std::min(rows.size(), mostRows)))
        html += HtmlRow("td", row, alignments);
    return html + "</table>" + link("Export", QString("Dışa Aktar (%1)").arg(rows.size()));
}

void TWidgetBoard::ShowLists()
{
    QString html = "<!doctype html><body style='font-family:Inter,sans-serif;font-size:13px'>";
    for (const TCard& card : cards)
        html += "<h3>" + engine.GetGorsel(card.number)->BASLIK.toHtmlEscaped() + "</h3>" + ListHtml(card);
    browser.LoadFromString(html);
}

// --- commands of the page

void TWidgetBoard::RunCommand(const QString& text)
{
    // Export_12 gives export and 12; a text without a number gives 0.
    const QString verb = text.section('_', 0, 0).toLower();
    const int number = text.section('_', 1).toInt();
    if (!std::ranges::count(cards, number, &TCard::number))
        return;
    if (verb == "export") {
        const auto list = ExportDataList.find(ExportKey(sekmeId, number));
        ShowGridData(list == ExportDataList.end() ? TGridData_Rec() : list->second);
    } else if (verb == "imageexport") {
        // The answer is only posted on, so that the dialog of SaveImage runs outside this
        // callback.
        browser.ExecScript(
            QString("ExportChartImage('%1')").arg(number), [to = handle, image = image](const QString& address) {
                *image = address;
                PostMessage(to, ImageCame);
            });
    } else if (verb == "open") {
        const TOwnedWindow window(TForm::New<TWebPageFrm>(*engine.GetGorsel(number)));
        window->ShowModal();
    }
}

void TWidgetBoard::SaveImage(const QString& address)
{
    const QByteArray picture = Base64ToPng(QString(address).remove("data:image/png;base64,"));
    auto* dialog = new TSaveDialog(nullptr);
    const QScopeGuard free([&] { dialog->Free(); });
    dialog->Filter = "PNG Files (*.png)|*.png";
    dialog->DefaultExt = "png";
    dialog->Options = {ofOverwritePrompt};
    dialog->Title = Msg(-6605, "Save the chart");
    if (!dialog->Execute())
        return;
    WriteWholeFile(dialog->FileName, picture);
    ShowMessageDialog(GetModuleMessageText(-1644), mkNotice);
}

QByteArray Base64ToPng(const QString& text)
{
    // A character outside the alphabet fails here instead of being skipped. An empty text decodes
    // to nothing and then fails at the PNG signature.
    const auto decoded = QByteArray::fromBase64Encoding(text.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (!decoded || !decoded.decoded.startsWith("\x89PNG\r\n\x1a\n"))
        RaiseWarning(Msg(29010, "The picture of the chart could not be made."));
    return decoded.decoded;
}

void ShowGridData(const TGridData_Rec& list)
{
    // The width is 130 for each column within bounds: 2 columns give 400, 5 give 650, 9 give 1100.
    TKorGridBoxParams box{.Caption = Msg(-6584, "Data of the chart"),
        .ListSource = list.SutunDeger,
        .ReturnRow = true,
        .Width = std::clamp(130 * int(list.SutunIsim.size()), 400, 1100),
        .Height = 400,
        .ColumnMoving = true};
    const QString variantCode = GetModuleMessageText(-2228);
    for (int i = 0; i < list.SutunIsim.size(); i++) {
        // The field name is the column's index, so two columns with the same title stay apart.
        TGridColumn& column = AddGridBoxColumn(box.Columns, list.SutunIsim[i], ftString, QString::number(i), 90);
        column.Visible = list.SutunIsim[i] != variantCode || NeededSession().Company().EsnekYap;
    }
    if (list.SutunDeger.empty() || !ShowKorGridBox(box))
        ShowMessageDialog(Msg(-6586, "There are no data to show."), mkNotice);
}
