// The page of a dashboard, which carries no data, and the calls that fill it. Its script is suite/res/dashboard.js.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/dashboards/engine/dashboard.h"
#include "platform/system/resources.h"

// Writes the page of a dashboard and the script calls that put widgets on it. GetCustomDataHtml
// gives the empty page, InitWidgetStr announces a widget without reading its source, and
// AddWidgetStr reads it through BuildWidgetData and sends the rows along. Titles, column names and
// axis texts enter a call through ScriptText, which puts a backslash before quotes and backslashes
// and turns control characters into spaces, so that a text cannot end its literal early: a'b
// becomes 'a\'b'.
QString ScriptText(const QString& text)
{
    QString literal = "'";
    for (const QChar letter : text)
        if (letter == '\'' || letter == '\\')
            literal += QString('\\') + letter;
        else
            literal += letter < QChar(' ') ? QChar(' ') : letter;
    return literal + '\'';
}

// jqplot is a plugin of jQuery, so one without the other draws nothing.
bool ChartScriptInstalled() { return !ResourceFile("jqplot.js").isEmpty() && !ResourceFile("jquery.js").isEmpty(); }

QString TDWEngine::GetCustomDataHtml()
{
    // The script finds these texts and number signs by the id of a hidden input, so an id changed
    // here must change there too.
    const std::pair<const char*, QString> texts[] = {{"changeList", {}},
        {"widgetNoDataText", Msg(-6586, "There are no data to show.")}, {"TarihText", GetModuleMessageText(-1935)},
        {"KodText", GetModuleMessageText(-1935)}, {"DegerText", GetModuleMessageText(-1703)}, {"imageExport", {}},
        {"openText", Msg(29009, "Open the page")}, {"decimalSign", NumberSigns().decimal},
        {"thousandsSign", NumberSigns().thousands}};
    QString inputs;
    // Both markers are filled in one step, so a "%1" inside a text is left alone. A quote in the
    // text would end the attribute if it were not escaped.
    for (const auto& [id, text] : texts)
        inputs += QString(R"(<input type="hidden" id="%1" value="%2">)").arg(id, text.toHtmlEscaped());
    // The policy admits scripts from res: alone, so inline script and anything from the network
    // stay blocked; images must be data addresses.
    return QString(R"(<!doctype html>
<html>
  <head>
    <meta charset="utf-8">
    <meta http-equiv="Content-Security-Policy"
          content="default-src 'none'; script-src res:; style-src res: 'unsafe-inline'; img-src data:">
    <link rel="stylesheet" href="res:jqplot.css">
    <link rel="stylesheet" href="res:dashboard.css">
  </head>
  <body>
    %1
    <section class="demo"><div class="grid"></div></section>
    <template class="grid-item-template">
      <div class="card">
        <header>
          <div class="chart-title"></div>
          <button class="export-image">Grafik Kaydet</button>
          <button class="export-link">Dışa Aktar</button>
          <button class="card-remove">Kapat</button>
        </header>
        <div class="state-container"><p class="notice">Yükleniyor..</p></div>
      </div>
    </template>
    <script src="res:jquery.js"></script>
    <script src="res:jqplot.js"></script>
    <script src="res:dashboard.js"></script>
  </body>
</html>
)")
        .arg(inputs);
}

// The bracket stays open: the caller adds the remaining arguments and closes it.
static QString CallHead(const char* function, const TGorsel& widget)
{
    return QString("%1('%2',%3,%4")
        .arg(function, QString::number(widget.INCKEYNO), ScriptText(widget.BASLIK),
            QString::number(GraphTypeCode(widget)));
}

QString TDWEngine::InitWidgetStr(int, int graphId)
{
    const TGorsel* widget = GetGorsel(graphId);
    // Widget 10 with the title Stock and plain bars gives InitWidget('10','Stock',2,true,['']).
    return widget ? CallHead("InitWidget", *widget) + ",true,[''])" : QString();
}

QString TDWEngine::AddWidgetStr(int sekmeId, int graphId, TExportList& exports, bool refresh)
{
    const TGorsel* widget = GetGorsel(graphId);
    if (!widget)
        return {};
    // This must run before the look into exports below, because it enters the column names there.
    const QString data = ",[" + BuildWidgetData(sekmeId, graphId, exports) + ']';
    // A refresh carries no title, columns or axis texts, only the number, the kind and the new
    // data.
    if (refresh)
        return QString("RefreshWidget('%1',%2").arg(graphId).arg(GraphTypeCode(*widget)) + data + ')';

    const QString call = CallHead("AddWidget", *widget) + data;
    if (widget->GORSELTIPI == gtTablo) {
        QStringList columns;
        // Without a list for this widget the call still goes out, with no columns.
        if (const auto list = exports.find(ExportKey(sekmeId, graphId)); list != exports.end())
            for (const QString& name : list->second.SutunIsim)
                columns += '[' + ScriptText(name) + ",70,false,true]";
        return call + ", [" + columns.join(',') + "])";
    }
    // Other kinds get two empty texts, which keep the later argument in its position.
    const bool axes = widget->GORSELTIPI == gtCubukCizgi;
    return call + ",'','',[" + ScriptText(axes ? widget->XSAHABASLIK : "") + ','
        + ScriptText(axes ? widget->YSAHABASLIK : "") + ",''])";
}
