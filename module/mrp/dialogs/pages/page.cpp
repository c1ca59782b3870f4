#include "module/mrp/dialogs/pages/page.h"

QString PlanningPage(const char* function, const TJson& data, const QString& body)
{
    static const QString page = R"(<!doctype html>
<html>
  <head>
    <meta charset="utf-8">
    <meta http-equiv="Content-Security-Policy" content="default-src 'none'; script-src res:; style-src res: 'unsafe-inline'">
    <link rel="stylesheet" href="res:jqplot.css">
    <link rel="stylesheet" href="res:planning.css">
  </head>
  <body class="%1">
%3
    <script id="data" type="application/json">%2</script>
    <script src="res:jquery.js"></script>
    <script src="res:jqplot.js"></script>
    <script src="res:planning.js"></script>
  </body>
</html>
)";
    // a name may hold the beginning of a tag or of a comment, which would end the data
    return page.arg(function, data.Text().replace('<', "\\u003c"), body);
}
