// The pages of planning. The class of the body names the page, and the element "data" holds what its charts show. Names
// in it are texts, never HTML.
'use strict';

const escaped = text => $('<i>').text(text).html();
const quantityText = value => value.toLocaleString('tr-TR', {minimumFractionDigits: 2, maximumFractionDigits: 2});
const dayOf = text => new Date(text + 'T00:00').getTime();
const font = {fontFamily: 'Inter, sans-serif', fontSize: '8pt', textColor: '#497190'};

const timeAxis = more => ({renderer: $.jqplot.DateAxisRenderer, tickRenderer: $.jqplot.CanvasAxisTickRenderer,
                           tickOptions: {...font, formatString: '%d.%m.%Y', showMark: false}, ...more});
const tooltip = textOf => ({show: true, sizeAdjust: 8, tooltipLocation: 'ne', tooltipOffset: 9,
                            tooltipContentEditor: (text, series, point) => textOf(series, point)});

// --- the master schedule

let periodChart;  // the one drawn last; the host shows and hides its lines

function redraw() {
    periodChart.replot({resetAxes: true, clear: true});
    periodChart.resetZoom();
}

function hideSerie(params) {
    for (const index of params)
        periodChart.series[index].show = !periodChart.series[index].show;
    redraw();
}

function hideAll(idx, value) {
    periodChart.series.slice(0, idx).forEach(series => { series.show = value; });
    redraw();
}

function schedule({periods, series, periodText, valueText}) {
    if (!periods.length)
        return;
    const lines = series.map(({values}) => values.map((value, i) => [dayOf(periods[i].start), value]));
    periodChart = $.jqplot('PeriodChart', lines, {
        seriesColors: series.map(({color}) => color),
        series: series.map(({code, show}) => ({label: code, show})),
        seriesDefaults: {shadow: false, markerOptions: {shadow: false}},
        cursor: {show: true, zoom: true, clickReset: true, showTooltip: false},
        highlighter: tooltip((i, point) => `${escaped(series[i].name)}<br>${escaped(periodText)} : ` +
            `${escaped(periods[point].label)}<br>${escaped(valueText)} : ${quantityText(series[i].values[point])}`),
        grid: {shadow: false, background: '#f4f9fd', gridLineColor: '#badbf2', borderColor: '#f1f1f1', borderWidth: 0.5},
        axes: {xaxis: timeAxis({min: dayOf(periods[0].start) - 40 * 24 * 3600 * 1000}),
               yaxis: {padMin: 0, rendererOptions: {forceTickAt0: true}, tickRenderer: $.jqplot.CanvasAxisTickRenderer, tickOptions: {...font, showMark: false}}}});
    $(window).on('resize', redraw);
}

// --- stations and machines

function capacity({charts, min, max, periodText, dateText}) {
    $('.chart').each((row, place) => {
        const {points, color} = charts[row];
        if (!points.length)
            return;
        place.id = 'chart' + row;
        const label = ({ratio}) => `<span style="color:${ratio > 100 ? '#fc0001' : '#498b21'}">%${Math.ceil(ratio)}</span>`;
        periodChart = $.jqplot(place.id, [points.map(point => [dayOf(point.day), point.ratio, label(point)])], {
            seriesColors: [color],
            seriesDefaults: {shadow: false, markerOptions: {shadow: false}, pointLabels: {show: true, escapeHTML: false}},
            highlighter: tooltip((series, i) => `${escaped(dateText)} : ${points[i].day.split('-').reverse().join('.')}<br>` +
                `${escaped(periodText)} : ${escaped(points[i].label)}`),
            gridPadding: {top: 8, left: 36, right: 36},
            grid: {shadow: false, drawGridlines: false, drawBorder: false, background: '#ffffff'},
            axes: {xaxis: timeAxis({min: dayOf(min), max: dayOf(max)}),
                   yaxis: {min: 0, max: 1.25 * Math.max(100, ...points.map(({ratio}) => ratio)), showTicks: false}}});
        $(place).on('jqplotDataClick', (event, series, i) => { location.href = points[i].link; });
    });
}

function capacityTable() {
    $('#turn').on('click', () => {
        const table = document.querySelector('table'), rows = [...table.rows].map(row => [...row.cells]);
        $(table).toggleClass('turned').empty().append(rows[0].map((_, i) => $('<tr>').append(rows.map(cells => cells[i]))));
    });
}

({schedule, capacity, capacityTable})[document.body.className](JSON.parse($('#data').text()));
