// The cards of a dashboard page. The module calls InitWidget for an empty card, then AddWidget, RefreshWidget or
// FailWidget; the page answers by going to "Export_7", "ImageExport_7" or "Open_7". Data never become HTML unescaped.
'use strict';

const Kind = {pie: 1, bars: 2, horizontalBars: 3, donut: 4, table: 5, value: 6, line: 8, barsAndLine: 9, gauge: 10,
              barGroups: 11, webPage: 12};
const Colours = ['#2f6fd6', '#f08c2e', '#2fa36b', '#d64550', '#8661c5', '#1aa3b8', '#c9a227', '#d9659f', '#7a8599'];
const MostTableRows = 1000;  // the list behind the card's button has all
const widgets = new Map();

const pageText = id => document.getElementById(id).value;
const escaped = text => $('<i>').text(text).html();

function numberText(value, minimumFractionDigits = 0, maximumFractionDigits = 2) {
    const signs = {',': pageText('thousandsSign'), '.': pageText('decimalSign')};
    return Number(value).toLocaleString('en-US', {minimumFractionDigits, maximumFractionDigits})
        .replace(/[,.]/g, sign => signs[sign]);
}

// --- charts

const look = () => ({seriesColors: Colours, negativeSeriesColors: Colours,
                     grid: {background: '#ffffff', borderWidth: 0, shadow: false, gridLineColor: '#e6e9ee'}});
const legend = show => show ? {show, placement: 'outsideGrid', location: 'e', escapeHtml: true} : {};

function axis(title, more, angle = 0) {
    const font = {fontFamily: 'Inter, sans-serif', fontSize: '9pt', textColor: '#475063'};
    return $.extend(true, {label: title || undefined, labelRenderer: $.jqplot.CanvasAxisLabelRenderer, labelOptions: font,
                           tickRenderer: $.jqplot.CanvasAxisTickRenderer, tickOptions: {...font, angle}}, more);
}

// From zero, in round steps.
function valueAxis(title, values) {
    const low = values.reduce((a, b) => Math.min(a, b), 0), high = values.reduce((a, b) => Math.max(a, b), 0);
    const rough = (high - low || 1) / 5, unit = 10 ** Math.floor(Math.log10(rough));
    const step = unit * [1, 2, 5, 10].find(factor => factor * unit >= rough);
    const ticks = [];
    for (let n = Math.floor(low / step); n <= Math.floor(high / step) + 1; n++)
        ticks.push(n * step);
    return axis(title, {ticks, tickOptions: {formatter: (format, value) => numberText(value)}});
}

// Of many labels only every so many are written.
function labelAxis(title, labels, room, upright) {
    const every = Math.ceil(labels.length / Math.max(room / 20, 1));
    const ticks = labels.map((label, i) => i % every || !label ? ' ' : label.length > 24 ? label.slice(0, 23) + '…' : label);
    const crowded = upright && ticks.reduce((most, tick) => Math.max(most, tick.length), 0) * 7 * ticks.length > room * 0.8;
    return axis(title, {renderer: $.jqplot.CategoryAxisRenderer, ticks, tickOptions: {showGridline: false}}, crowded ? -35 : 0);
}

function seriesChart(widget, place) {
    const {kind, data, axes, fields} = widget;
    const across = kind === Kind.horizontalBars;
    const series = kind === Kind.bars ? [data] : across ? [data[0].map(([value, label]) => [label, value]).reverse()] : data;
    const labels = series[0].map(item => item[0]);
    const values = series.map(items => items.map(item => item[1]));
    const room = across ? place.height() : place.width();
    const barWidth = Math.max(1, Math.min(56, room * 0.55 / labels.length / (kind === Kind.barGroups ? series.length : 1)));
    const bars = {renderer: $.jqplot.BarRenderer, fillToZero: true,
                  rendererOptions: {barDirection: across ? 'horizontal' : 'vertical', barWidth, barPadding: 1, fillToZero: true}};
    const isLine = i => kind === Kind.line || (kind === Kind.barsAndLine && i === 1);
    place.on('jqplotDataHighlight', (event, s, i) => place.attr('title', labels[i] + ': ' + numberText(values[s][i])));
    return [across ? values.map(list => list.map((value, i) => [value, i + 1])) : values, {
        seriesDefaults: {shadow: false, markerOptions: {shadow: false}},
        series: series.map((items, i) => ({label: fields[i + 1]?.name, ...(isLine(i) ? {} : bars)})),
        legend: legend(series.length > 1),
        gridPadding: across ? {right: 48} : {},  // for the last number
        axes: across ? {xaxis: valueAxis(axes[0], values.flat()), yaxis: labelAxis(axes[1], labels, room, false)}
                     : {xaxis: labelAxis(axes[0], labels, room, true), yaxis: valueAxis(axes[1], values.flat())}}];
}

function roundChart({kind, data}, place) {
    place.on('jqplotDataHighlight', (event, s, i) => place.attr('title', data[i][0] + ': ' + numberText(data[i][1])));
    return [[data], {
        seriesDefaults: {renderer: kind === Kind.pie ? $.jqplot.PieRenderer : $.jqplot.DonutRenderer, shadow: false,
                         rendererOptions: {showDataLabels: true, startAngle: -90, padding: 8}},
        legend: {...legend(true), placement: 'insideGrid'}}];
}

function gaugeChart({data: [value, title, min, max, ...tops]}) {
    const bands = tops.map((top, i) => ({top, colour: ['#2fa36b', '#e9c230', '#d64550'][i]}))
        .filter(band => band.top > min).sort((a, b) => a.top - b.top);
    const options = {label: escaped(title + ' ' + numberText(value)), labelPosition: 'bottom', ringColor: '#d5d9e0'};
    if (max > min)
        Object.assign(options, {min, max, ticks: [0, 1, 2, 3, 4].map(n => min + (max - min) * n / 4)});
    if (bands.length)
        Object.assign(options, {intervals: bands.map(band => band.top), intervalColors: bands.map(band => band.colour)});
    return [[[value]], {seriesDefaults: {renderer: $.jqplot.MeterGaugeRenderer, rendererOptions: options}}];
}

// --- tables: a click on a title sorts

const numberOf = text => Number(text.replace(',', '.'));
const sortText = text => text.replace(/^(\d\d)\.(\d\d)\.(\d{4})/, '$3$2$1');  // dates by their year

function table(widget) {
    const {data, columns, fields} = widget;
    const numeric = fields.map(field => field.type !== 'text');
    const shown = (text, i) => text && fields[i]?.type === 'amount' ? numberText(numberOf(text), 2, 8) : text;
    const cell = (tag, text, i) => $(tag).text(text).toggleClass('number', Boolean(numeric[i]));
    const sortBy = i => {
        const direction = widget.sortedBy === i ? -1 : 1;
        const key = row => (numeric[i] ? numberOf : sortText)(row[i + 1]);
        data.sort((a, b) => direction * (numeric[i] ? key(a) - key(b) : key(a).localeCompare(key(b), 'tr')));
        widget.sortedBy = direction === 1 ? i : -1;
        draw(widget);
    };
    const rows = data.slice(0, MostTableRows)
        .map(row => $('<tr>').append(row.slice(1).map((text, i) => cell('<td>', shown(text, i), i))));
    if (data.length > MostTableRows)
        rows.push($('<tr>').append($('<td>').attr('colspan', columns.length).text(`… ${MostTableRows} / ${data.length}`)));
    return $('<table class="rows">')
        .append($('<tr>').append(columns.map((column, i) => cell('<th>', column[0], i).on('click', () => sortBy(i)))), rows);
}

// --- cards

function draw(widget) {
    const {card, kind, data, id} = widget;
    if (!data)
        return;
    widget.plot?.destroy();
    widget.plot = null;
    const body = card.find('.state-container').empty();
    const empty = !data.length || data[0].length === 0;
    if (kind === Kind.webPage) {
        body.append($('<p class="notice">').append($('<button>').text(pageText('openText')).on('click', () => command('Open', id))));
    } else if (empty) {
        body.append($('<p class="notice">').text(pageText('widgetNoDataText')));
    } else if (kind === Kind.value) {
        body.append($('<p class="value">').text(data[0]));
    } else if (kind === Kind.table) {
        body.append(table(widget));
    } else {
        const place = $('<div class="plot">').attr('id', 'plot' + id).appendTo(body);
        const chart = kind === Kind.gauge ? gaugeChart : kind === Kind.pie || kind === Kind.donut ? roundChart : seriesChart;
        try {
            const [series, options] = chart(widget, place);
            widget.plot = $.jqplot('plot' + id, series, {...look(), ...options});
        } catch (error) {
            FailWidget(id, String(error.message || error));
        }
    }
    card.find('.export-image').toggle(Boolean(widget.plot));
    card.find('.export-link').toggle(!empty && kind !== Kind.value && kind !== Kind.gauge);
}

const drawAll = () => widgets.forEach(draw);
const command = (name, id) => { location.href = name + '_' + id; };

function InitWidget(id, title, kind) {
    if (widgets.has(id))
        return;
    const card = $(document.querySelector('.grid-item-template').content.firstElementChild.cloneNode(true));
    card.attr('data-id', id).appendTo('.grid').find('.chart-title').text(title);
    card.find('.export-image').hide().on('click', () => command('ImageExport', id));
    card.find('.export-link').hide().on('click', () => command('Export', id));
    card.find('.card-remove').on('click', () => {
        card.remove();
        widgets.delete(id);
        document.getElementById('changeList').value = [...widgets.keys()].join(',');
        drawAll();
    });
    widgets.set(id, {id, card, kind, fields: [], axes: [], columns: []});
    drawAll();  // the others have less room now
}

function update(id, members) {
    if (widgets.has(id))  // else the user has closed it
        draw(Object.assign(widgets.get(id), members));
}

function DescribeFields(id, fields) { update(id, {fields}); }  // of its list: names and types
function AddWidget(id, title, kind, data, columns, unused, axes) { update(id, {kind, data, columns, axes: axes || []}); }
function RefreshWidget(id, kind, data) { update(id, {kind, data}); }

function FailWidget(id, reason) {
    update(id, {data: null});
    widgets.get(id)?.card.find('.state-container').empty().append($('<p class="notice failed">').text(reason));
}

function ExportChartImage(id) {
    return document.getElementById('imageExport').value = $('#plot' + id).jqplotToImageStr({}) || '';
}

let resizing;
window.addEventListener('resize', () => {
    clearTimeout(resizing);
    resizing = setTimeout(drawAll, 100);
});
