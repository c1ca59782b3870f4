/*
 * Prepares the HTML of an e-document for screen and paper. The watermark is picked first, from the
 * records of an e-archive or from the draft and approval flags, and AdaptedPage then writes it
 * into the page, changes some styles and seals the result. WithLayoutFix is a separate step on the
 * same kind of text, for which NeedsLayoutFix is the test.
 */
#include "module/edoc/engine/showing/page_marks.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/edoc/rules/routines/on_paper.h"
#include "platform/ui/controls/web_view.h"

// The first state that applies wins. With ArchiveDraftsUnmarked on, a draft is still looked up and
// can come out as Cancelled or Objected.
TWatermark WatermarkOfEArchive(int key, bool draft)
{
    const bool marksDrafts = !ArchiveDraftsUnmarked.IsOn();
    if (draft && marksDrafts)
        return TWatermark::Draft;
    if (FindEArchiveKeyTip1(key))
        return TWatermark::Cancelled;
    if (FindEArchiveKeyTip2(key))
        return TWatermark::Objected;
    // What is no draft but has not been reported is marked as one too.
    return marksDrafts && !IsEArchiveReported(key) ? TWatermark::Draft : TWatermark::None;
}

static const TSpecialParam rejectedUnmarked{
    "EFATURA", "DIZAYNRETBASMA", 43928, "Rejected e-invoices are printed without that mark."};

// Draft goes before Rejected. With DraftsUnmarked on, a draft is judged by its approval like the
// rest.
TWatermark WatermarkOf(bool draft, bool approved)
{
    if (draft && !DraftsUnmarked.IsOn())
        return TWatermark::Draft;
    return approved || rejectedUnmarked.IsOn() ? TWatermark::None : TWatermark::Rejected;
}

static QString WatermarkHtml(TWatermark mark)
{
    // Indexed by the value of TWatermark, so the words must keep the order of the enum: Rejected
    // is 4 and gives "RET".
    static constexpr const char* words[] = {"", "TASLAK", "IPTAL", "ITIRAZ", "RET"};
    if (mark == TWatermark::None)
        return {};
    // A fixed box is repeated on each printed page. The top margin of -135px is half the height
    // and centres it vertically.
    return QString("<div style=\"position:fixed;left:%1;top:50%;margin:-135px 0 0 -375px;width:700px;height:270px;"
                   "z-index:999;color:red;font-size:200px;font-weight:bold; text-decoration:underline overline;"
                   "-ms-filter:'progid:DXImageTransform.Microsoft.Alpha(Opacity=20)';filter:alpha(opacity=20);"
                   "-moz-opacity:0.2;opacity:0.2;\">%2</div>")
        .arg(mark == TWatermark::Rejected ? "570px" : "50%", words[int(mark)]);
}

// Most senders' sheets descend from the authority's, whose table of lines prints badly as it stands.
QString AdaptedPage(QString html, TWatermark mark)
{
    // The texts are matched exactly, case and spaces included. The rule for #lineTable goes in
    // front of the sheet's own, so a later rule of the same weight still wins.
    html.replace("<head>", R"(<head><meta http-equiv="X-UA-Compatible" content="IE=edge,chrome=1" />)")
        .replace(R"(<style type="text/css">)", R"(<style type="text/css">#lineTable td {border: 1px solid #000;})")
        .replace("border-style: inset;", " ")
        .replace("border-spacing:0px;", " ")
        .replace("</body>", WatermarkHtml(mark) + "</body>");
    return SealedPage(html);  // a sheet can have one of these put in front of its seal
}

static const TSpecialParam layoutFixOfSender{
    "EFATURA", "YERLESIMDUZELT", 43929, "Tax number of the sender whose e-invoices are shown", TSpecialParam::Text};

// Without a tax number in the setting no query is run.
bool NeedsLayoutFix(int invoiceKey)
{
    const QString sender = layoutFixOfSender.Value();
    return !sender.isEmpty()
        && TXQuery().RecSQL(
            Sql("Select INCKEYNO From TBLEFATURA Where INCKEYNO = %1 And FTIRSIP = '2' And SENDERVNO = %2", invoiceKey,
                sender));
}

// In standards mode a browser drops a length such as left:30, as only 0 may stand without a unit.
// The last pair adds position:relative, so that absolute positions inside that box count from it.
QString WithLayoutFix(QString html)
{
    // clang-format off
    static constexpr std::pair<const char*, const char*> styles[] = {
        {"position:absolute;top:7;left:30;width:150pt;",
            "position:absolute;top:7px;left:30px;width:150pt;"},
        {"position:absolute;top:0;left:85;font:13px;font-weight:bold",
            "position:absolute;top:0pt;left:85px;font:13px;font-weight:bold"},
        {"position:absolute;top:7;left:520;width:150pt;",
            "position:absolute;top:7px;left:520px;width:150pt;"},
        {"position:absolute;top:0pt;left:100pt;font-weight:normal",
            "position:absolute;top:0px;left:100pt;font-weight:normal"},
        {"position:absolute;top:25;left:30;width:150pt;",
            "position:absolute;top:25px;left:30px;width:150pt;"},
        {"position:absolute;top:0;left:85;font-weight:normal",
            "position:absolute;top:0px;left:85px;font-weight:normal"},
        {"position:absolute;top:25;left:520;width:150pt;",
            "position:absolute;top:25px;left:520px;width:150pt;"},
        {"position:absolute;top:0;left:100;font-weight:normal",
            "position:absolute;top:0px;left:100px;font-weight:normal"},
        {"position:absolute;top:43;left:30;width:150pt;",
            "position:absolute;top:43px;left:30px;width:150pt;"},
        {"width:760px;size:20;color:black",
            "width:760px;size:20px;color:black"},
        {"position:absolute;top:0;left:30;width:150;font-weight:bold;font-size:12px",
            "position:absolute;top:0px;left:30px;width:150px;font-weight:bold;font-size:12px"},
        {"position:absolute;top:0;left:665;font-weight:normal",
            "position:absolute;top:0px;left:665px;font-weight:normal"},
        {"position:absolute; top:90; left:30; width:550pt; height:300pt",
            "position:absolute; top:90px; left:30px; width:550pt; height:300pt"},
        {"position:absolute;top:160;left:30;font-size:12px;font-weight:bold",
            "position:absolute;top:160px;left:30px;font-size:12px;font-weight:bold"},
        {"position:absolute;top:160;left:665;font-weight:normal",
            "position:absolute;top:160px;left:665px;font-weight:normal"},
        {"width:750pt; height:800pt; padding:0; margin:0",
            "width:750pt; height:800pt; padding:0; margin:0; position: relative;"},
    };
    // clang-format on
    const QString attribute = " style=\"%1\">";
    // The whole attribute up to the bracket is matched, so a style that goes on after the listed
    // text stays as it is. No result is matched by another pair: their order does not matter.
    for (const auto& [written, meant] : styles)
        html.replace(attribute.arg(written), attribute.arg(meant));
    return html;
}
