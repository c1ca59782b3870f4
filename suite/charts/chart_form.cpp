// "Grafik Hazırla": a chart of a grid or a report. The user chooses the column of the labels, those of the values and
// the kind; rows with one label are added up.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/dashboards/windows/widget_board.h"
#include "module/ui/dashboards/windows/visuals_window.h"
#include "module/ui/reports/book/report_book.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/string_grid.h"
#include <numeric>

namespace {
// One column of the source. Texts and numbers grow together in Add, so one index means the same
// row in both, and in the other columns too.
struct TChartColumn {
    QString title;
    QStringList texts;
    std::vector<double> numbers;
    bool hasNumber = false, hasText = false;
    bool addsUp = false;  // to the total below it: a rate or a number of days doesn't
    // A cell without a number still adds a 0, which keeps the two lists equally long. An empty
    // cell sets neither flag, so gaps don't spoil a column of numbers.
    void Add(const QString& text, std::optional<double> number)
    {
        texts += text.trimmed();
        numbers.push_back(number.value_or(0));
        hasNumber |= number.has_value();
        hasText |= !number && !texts.back().isEmpty();
    }
    // A single text among the numbers is enough to keep the column out of the values.
    bool Numeric() const { return hasNumber && !hasText; }
};
using TChartColumns = std::vector<TChartColumn>;

// The first column holds the labels, in the order in which they first come.
std::shared_ptr<TOwnResult> SumsByLabel(const TChartColumn& labels, const std::vector<const TChartColumn*>& values)
{
    // The hash has no order of its own, so the labels are also listed as they come. Labels A, B, A
    // with the values 10, 5, 7 give A 17, then B 5.
    QStringList order;
    QHash<QString, std::vector<long double>> sums;
    for (qsizetype row = 0; row < labels.texts.size(); row++) {
        std::vector<long double>& sum = sums[labels.texts[row]];
        // An empty vector marks a label not seen before. This needs at least one value column:
        // with none the vector would stay empty and the label would be listed again on each row.
        // Draw calls only with ticked columns.
        if (sum.empty())
            order += labels.texts[row];
        sum.resize(values.size());
        for (size_t i = 0; i < values.size(); i++)
            sum[i] += values[i]->numbers[size_t(row)];
    }
    const auto result = std::make_shared<TOwnResult>();
    QStringList taken;
    // The names are later joined with commas into one field list, so a comma inside one would
    // split it. Three columns titled Total become Total, Total' and Total''; names that differ
    // only in case count as equal.
    const auto addField = [&](QString name, db::ColumnType type) {  // names differ, and hold no comma
        for (name = name.replace(',', ' ').simplified(); taken.contains(name, Qt::CaseInsensitive);)
            name += '\'';
        taken += name;
        result->names.push_back({.name = name.toStdString(), .type = type});
    };
    addField(labels.title, db::ColumnType::Text);
    for (const TChartColumn* column : values)
        addField(column->title, db::ColumnType::Number);
    for (const QString& label : order) {
        std::vector<db::Cell>& row = result->cells.emplace_back(1, label.toStdString());
        // Fixed notation with 8 decimals, so that a large sum is not written with an exponent.
        for (const long double sum : sums[label])
            row.emplace_back(QByteArray::number(double(sum), 'f', 8).toStdString());
    }
    return result;
}

// FormCreate fills the lists once, and Draw builds a new engine and board after each choice. The
// pointers in numeric lead into columns, which is const and so never moves its elements.
class TGrafikFrm : public TVisualsWindow {
public:
    TGrafikFrm(const QString& title, TChartColumns data)
        : TVisualsWindow("GrafikFrm", {.tag = -2494, .width = 1100, .height = 640}), title(title),
          columns(std::move(data))
    {}
private:
    // Draw casts the index of cmbTip to this type, so the order must be that of the items added in
    // FormCreate.
    enum TKind { Bars, HorizontalBars, Line, Pie, Donut };
    void FormCreate(TComponent* sender) override;
    void BeforeDestruction() override
    {
        // The board is built on Browser and engine, so it goes before the base class begins to
        // take the window down.
        board.reset();
        TVisualsWindow::BeforeDestruction();
    }
    void Draw(TComponent*);

    Ctl<TPanel> pnlSecim{this, "pnlSecim", {.align = alTop}};
    Ctl<TComboBox> cmbTip{pnlSecim, "cmbTip", {.label = 29030, .chars = 30, .change = ON(Draw)}};
    Ctl<TComboBox> cmbBaslik{pnlSecim, "cmbBaslik", {.label = 29031, .chars = 30, .change = ON(Draw)}};
    Ctl<TCheckListBox> lstDegerler{this, "lstDegerler", {.at = {0, 0, 200, 0}, .align = alLeft}};
    Ctl<TKorWebBrowser> Browser{this, "Browser", {.align = alClient}};
    const QString title;
    const TChartColumns columns;
    std::vector<const TChartColumn*> numeric;  // as lstDegerler lists them
    std::optional<TDWEngine> engine;
    std::optional<TWidgetBoard> board;
};

void TGrafikFrm::FormCreate(TComponent* sender)
{
    TVisualsWindow::FormCreate(sender);
    cmbTip->SetStyle(csDropDownList);
    cmbTip->Items.AddStrings({Msg(29032, "Bars"), Msg(29033, "Horizontal bars"), Msg(29034, "Line"), Msg(29035, "Pie"),
        Msg(29036, "Doughnut")});
    cmbTip->SetItemIndex(Bars);
    cmbBaslik->SetStyle(csDropDownList);
    for (const TChartColumn& column : columns) {
        cmbBaslik->Items.Add(column.title);
        // The first column that holds any text gives the labels. Where all are pure numbers, the
        // line after the loop falls back to the first column.
        if (column.hasText && cmbBaslik->ItemIndex() < 0)
            cmbBaslik->SetItemIndex(cmbBaslik->Items.Count() - 1);
        if (column.Numeric()) {
            numeric.push_back(&column);
            lstDegerler->Items.Add(column.title);
        }
    }
    cmbBaslik->SetItemIndex(std::max(cmbBaslik->ItemIndex(), 0));
    // ShowChartOf opens no window without a numeric column; with an empty list this subtraction
    // would wrap around.
    size_t drawn = numeric.size() - 1;  // the total mostly stands last
    // The last column that adds up wins over the last one: with Amount adding up and Days after
    // it, Amount is ticked. Columns from ShowGridChart never have addsUp set, so there the last
    // stays.
    for (size_t i = 0; i < numeric.size(); i++)
        if (numeric[i]->addsUp)
            drawn = i;
    lstDegerler->SetChecked(int(drawn), true);
    lstDegerler->OnClickCheck = Method(this, &TGrafikFrm::Draw);
    Draw(this);
}

// Upright bars show all ticked columns, the other kinds the first.
void TGrafikFrm::Draw(TComponent*)
{
    std::vector<const TChartColumn*> ticked;
    for (size_t i = 0; i < numeric.size(); i++)
        if (lstDegerler->Checked(int(i)))
            ticked.push_back(numeric[i]);
    const TKind kind = TKind(cmbTip->ItemIndex());
    TGorsel widget{.INCKEYNO = 1,
        .GORSELTIPI = kind == Pie ? gtPie
            : kind == Donut       ? gtDonut
                                  : gtCubukCizgi,
        .BASLIK = title,
        .YATAYCUBUK = kind == HorizontalBars ? '1' : '0'};
    // With nothing ticked the widget is drawn without data.
    if (!ticked.empty()) {
        widget.VERISETI.GivenRows = SumsByLabel(columns.at(size_t(cmbBaslik->ItemIndex())), ticked);
        // Read back from the result, not taken from the titles, because SumsByLabel may have
        // changed them. The first name is the label, the rest are the values.
        const QStringList fields = TWidgetRows(widget.VERISETI.GivenRows).FieldNames();
        widget.BASLIK_SAHASI = fields.front();
        (kind == Line ? widget.SAHALAR2 : widget.SAHALAR1) = fields.mid(1).join(',');
    }
    // The old board was built on the old engine, so it must be gone before emplace destroys that
    // engine.
    board.reset();
    engine.emplace(TYerlesim{.Gorsel = std::move(widget)});
    board.emplace(*Browser, *engine, 0);
}

void ShowChartOf(const QString& title, TChartColumns columns)
{
    // Empty columns go before the window is made, so the indexes of its label list and of its
    // columns agree.
    std::erase_if(columns, [](const TChartColumn& column) { return !column.hasNumber && !column.hasText; });
    if (std::ranges::none_of(columns, &TChartColumn::Numeric))
        RaiseWarning(Msg(29037, "There is no column of numbers to draw."));
    TOwnedWindow(TForm::New<TGrafikFrm>(title, std::move(columns)))->ShowModal();
}

void ShowGridChart(TBasisClass&, TStringGrid& grid)
{
    TChartColumns columns;
    for (int col = 0; col < grid.ColCount(); col++) {
        // Columns without width are hidden from the user and are left out of the chart too.
        if (grid.ColWidths(col) <= 0)
            continue;
        // Of several heading rows the lowest one names the column. An empty heading is replaced by
        // the column's letters, which count from 1 while col counts from 0.
        const QString title = grid.FixedRows() ? grid.Cells(col, grid.FixedRows() - 1).trimmed() : QString();
        TChartColumn& column = columns.emplace_back(title.isEmpty() ? ColumnLetters(col + 1) : title);
        for (int row = grid.FixedRows(); row < grid.RowCount(); row++) {
            const QString text = grid.Cells(col, row).trimmed();
            column.Add(text, !text.isEmpty() && IsFloatText(text) ? std::optional(ParseAmount(text)) : std::nullopt);
        }
    }
    ShowChartOf(grid.Form() ? grid.Form()->Caption() : QString(), std::move(columns));
}

// The rows with numbers, of the selection where it spans several, and the last total. Totals are bold, and would add
// every amount twice. Where there is nothing else the report is summed up, and those that begin with a name are its
// lines.
std::pair<std::vector<int>, int> ChartRowsOf(const IRaporBook& book)
{
    const TCellRange selection = book.Selection();
    const bool selected = selection.RowCount() > 1;
    std::vector<int> lines, named, totals;
    // A selection of a single row counts as none, and the whole book is read. A selection that
    // reaches past the last row is cut there.
    for (int row = selected ? selection.row1 : 1;
         row <= std::min(book.LastRow(), selected ? selection.row2 : book.LastRow()); row++)
        for (int col = 1; col <= book.LastCol() && !book.Current().RowHidden(row); col++)
            if (const TBookCell* cell = book.Cell(row, col); cell && cell->IsNumber()) {
                // The first number in a row decides for the whole row, and the break keeps a row
                // from being listed twice.
                const bool isTotal = book.Format(cell->format).FontBold;
                (isTotal ? totals : lines).push_back(row);
                if (isTotal && !book.GetTextRC(row, 1).isEmpty())
                    named.push_back(row);
                break;
            }
    // Rows count from 1, so 0 can stand for no total. With plain rows 5 and 6 and a bold row 7,
    // the result is rows 5 and 6 with total 7.
    const int total = totals.empty() ? 0 : totals.back();
    return {std::move(!lines.empty() ? lines : !named.empty() ? named : totals), total};
}

void ShowBookChart(TBasisClass&, IRaporBook& book)
{
    const auto [rows, total] = ChartRowsOf(book);
    TChartColumns columns;
    for (int col = 1; col <= book.LastCol(); col++) {
        if (book.Current().ColumnAt(col).hidden)
            continue;
        const QString title = book.GetTextRC(std::max(book.TitleRows(), 1), col).trimmed();
        TChartColumn& column = columns.emplace_back(title.isEmpty() ? ColumnLetters(col) : title);
        for (const int row : rows) {
            const TBookCell* cell = book.Cell(row, col);
            // Dates are numbers in the book too; a format with a year marks them, and they are
            // passed on as text so that they can serve as labels but not as values.
            const bool amount = cell && cell->IsNumber() && !std::isnan(cell->number)
                && !book.Format(cell->format).NumberFormat.contains("yy");
            column.Add(book.ShownText(cell), amount ? std::optional(cell->number) : std::nullopt);
        }
        const TBookCell* below = total ? book.Cell(total, col) : nullptr;
        const double sum = std::accumulate(column.numbers.begin(), column.numbers.end(), 0.0);
        // The tolerance grows with the rows, as each amount may be rounded. Three rows allow less
        // than 0.04: a sum of 100.02 over a total of 100.00 adds up, while days of 30, 45 and 60
        // over an average of 45 don't.
        column.addsUp = below && below->IsNumber() && std::abs(sum - below->number) < 0.01 * double(rows.size() + 1);
    }
    ShowChartOf(book.Title, std::move(columns));
}

// The comma expression runs both registrations while the module loads; the constant itself only
// gives them a place to run.
const bool chartsRegistered = (RegisterExport("Grafik", "ShowBookChart", ShowBookChart),
    RegisterExport("Grafik", "ShowGridChart", ShowGridChart), true);
}
