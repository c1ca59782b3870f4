// The chart is one SVG picture. Its script draws the arrows, so that they follow a box that is dragged.
#include "module/bulk/dialogs/flow/flow_chart.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include <QPoint>

namespace {
constexpr int BoxWidth = 150, BoxHeight = 52, ColumnStep = 210, RowStep = 120;

constexpr const char* FlowPage = R"(<!DOCTYPE html><html lang="en"><meta charset="utf-8">
<style>
html, body, svg { margin: 0; width: 100%; height: 100%; overflow: hidden; user-select: none }
.item { cursor: pointer } .item:hover { opacity: .7 }
#divToolbar { position: fixed; right: 24px; bottom: 10px }
button { width: 32px; height: 32px; font-size: 17px; color: #444; background: #fff; border: 1px solid #bbb; border-radius: 4px }
</style>
<body translate="no">
<svg xmlns="http://www.w3.org/2000/svg" font-family="Inter, sans-serif" font-size="12" text-anchor="middle">
<marker id="tip" viewBox="0 0 10 10" refX="10" refY="5" markerWidth="12" markerHeight="12" orient="auto">
<path d="M0 0 10 5 0 10z" fill="#D53880"/></marker>
<g id="diagram">%1</g><text id="lblTitle" x="50%" y="24" font-size="14" fill="dimgray">%2</text></svg>
<div id="divToolbar">
<button id="div_save" title="Kaydet">&#10515;</button> <button id="div_zoomout" title="Uzaklaş">&minus;</button>
<button id="div_zoomin" title="Yakınlaş">+</button> <button id="div_ok" title="Yeniden Yükle">&#8635;</button></div>
<script>
const svg = document.querySelector('svg'), tell = text => chrome.webview.postMessage(text);
const placeOf = item => item.transform.baseVal[0].matrix, view = {x: 0, y: 0, zoom: 1};

// Where the way to the other item leaves the shape of this one.
function edge(item, other) {
    const at = placeOf(item), dx = placeOf(other).e - at.e, dy = placeOf(other).f - at.f, size = item.getBBox();
    const x = Math.abs(2 * dx / size.width), y = Math.abs(2 * dy / size.height);
    const share = 1 / Math.max(item.classList.contains('circle') ? Math.hypot(x, y) : Math.max(x, y), 1);
    return [at.e + dx * share, at.f + dy * share];
}
function draw() {
    for (const link of svg.querySelectorAll('.link')) {
        const from = svg.getElementById(link.dataset.from), to = svg.getElementById(link.dataset.to);
        const [[x1, y1], [x2, y2]] = [edge(from, to), edge(to, from)];
        const far = Math.abs(x2 - x1) > %3 ? Math.abs(x2 - x1) / 3 : 0;  // it bends round the columns between
        link.setAttribute('d', `M${x1} ${y1} Q${(x1 + x2) / 2} ${(y1 + y2) / 2 - far} ${x2} ${y2}`);
    }
    diagram.setAttribute('transform', `translate(${view.x} ${view.y}) scale(${view.zoom})`);
}
function zoomBy(step, x = innerWidth / 2, y = innerHeight / 2) {
    const zoom = Math.min(Math.max(view.zoom + step, .4), 4), factor = zoom / view.zoom;
    Object.assign(view, {zoom, x: x - (x - view.x) * factor, y: y - (y - view.y) * factor});
    draw();
}
function fit() {
    const all = diagram.getBBox(), zoom = Math.max(Math.min((innerWidth - 40) / all.width, 1), .4);
    Object.assign(view, {zoom, x: innerWidth / 2 - (all.x + all.width / 2) * zoom,
        y: innerHeight / 2 - (all.y + all.height / 2) * zoom});
    draw();
}
svg.onmousedown = down => {
    const item = down.target.closest('.item');
    let last = down, dragged = false;
    onmousemove = move => {
        const dx = move.x - last.x, dy = move.y - last.y;
        if (!(dragged ||= Math.hypot(dx, dy) > 3))
            return;
        if (item)
            placeOf(item).e += dx / view.zoom, placeOf(item).f += dy / view.zoom;
        else
            view.x += dx, view.y += dy;
        last = move;
        draw();
    };
    onmouseup = () => {
        onmousemove = onmouseup = null;
        if (item && !dragged)
            tell(item.id.replace('Item', 'Node'));
    };
};
svg.onwheel = wheel => zoomBy(wheel.deltaY > 0 ? -.4 : .4, wheel.x, wheel.y);
div_zoomin.onclick = () => zoomBy(.4);
div_zoomout.onclick = () => zoomBy(-.4);
div_ok.onclick = () => tell('ResetChart');
div_save.onclick = () => {
    const size = {width: innerWidth, height: innerHeight}, copy = svg.cloneNode(true), picture = new Image;
    Object.entries(size).forEach(([side, length]) => copy.setAttribute(side, length));
    picture.onload = () => {
        const canvas = Object.assign(document.createElement('canvas'), size), pen = canvas.getContext('2d');
        pen.fillStyle = 'white';
        pen.fillRect(0, 0, size.width, size.height);
        pen.drawImage(picture, 0, 0);
        tell('Save_' + canvas.toDataURL('image/jpeg', .92).split(',')[1]);
    };
    picture.src = 'data:image/svg+xml,' + encodeURIComponent(new XMLSerializer().serializeToString(copy));
};
(onresize = fit)();
</script></html>)";

QString FlowBox(const TBelgeAkisItem& item, size_t place, QPoint at)
{
    const uint rgb = item.Renk();
    const bool light = 299 * (rgb >> 16) + 587 * (rgb >> 8 & 0xFF) + 114 * (rgb & 0xFF) > 150'000;
    const QString hint = QString("Belge Türü: %1\nBelge No: %2\nCari Kodu: %3\nTarih: %4")
                             .arg(item.BelgeTipTitle(), item.BelgeNo, item.CariKodu, DateText(item.Tarih));
    const QString shape = place == 0
        ? QString(R"(ellipse rx="%1" ry="%2")").arg(BoxWidth / 2 + 6).arg(BoxHeight - 8)
        : QString(R"(rect x="-%1" y="-%2" width="%3" height="%4" rx="3")")
              .arg(BoxWidth / 2)
              .arg(BoxHeight / 2)
              .arg(BoxWidth)
              .arg(BoxHeight);
    return QString(
        R"*(<g id="Item_%1" class="item%2" transform="translate(%3 %4)" fill="%5"><title>%6</title>)*"
        R"(<%7 fill="%8" stroke="black" stroke-opacity=".25"/><text y="-3" font-weight="bold">%9</text><text y="14">%10</text></g>)")
        .arg(QString::number(place + 1), place == 0 ? " circle" : "", QString::number(at.x()), QString::number(at.y()),
            light ? "black" : "white", hint.toHtmlEscaped(), shape, QString::asprintf("#%06X", rgb),
            item.BelgeNo.toHtmlEscaped(), item.BelgeTipTitle().toHtmlEscaped());
}
}

QString BuildFlowPage(const TDocumentFlow& flow)
{
    QString picture;
    for (const TLinkItem& link : flow.Links)
        picture += QString(R"*(<path class="link" data-from="Item_%1" data-to="Item_%2" fill="none" stroke="#D53880")*"
                           R"*( marker-end="url(#tip)"/>)*")
                       .arg(link.from_ + 1)
                       .arg(link._to + 1);
    const std::vector<int> ranks = flow.Ranks();
    std::map<int, int> placed;  // by column; each is centred
    for (size_t i = 0; i < flow.Items.size(); i++) {
        const int row = placed[ranks[i]]++, rows = int(std::ranges::count(ranks, ranks[i]));
        picture += FlowBox(flow.Items[i], i, {ranks[i] * ColumnStep, row * RowStep - (rows - 1) * RowStep / 2});
    }
    const QString title =
        Msg(5612, "Flow of the document %1 (%2)").arg(flow.Items[0].BelgeNo, flow.Items[0].BelgeTipTitle());
    return QString(FlowPage).arg(picture, title.toHtmlEscaped(), QString::number(ColumnStep));
}
