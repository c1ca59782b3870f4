// Where the two kinds of book differ. The classic one is IRaporBook as it stands.
#include "module/core/settings/number_settings.h"
#include "module/ui/reports/book/book_files.h"
#include "module/ui/reports/book/report_book.h"

namespace {
class TRaporBookFormulaOne final : public IRaporBook {
public:
    explicit TRaporBookFormulaOne(TWinControl& owner) : IRaporBook(owner) {}
    bool IsClassic() const override { return true; }
};

// Formats reach only cells that are there; a number takes the format of its column as it is written; the header has
// three separate parts; single columns, hidden ranges, formulas and sheet names count from 0.
class TRaporBookDevX final : public IRaporBook {
public:
    // Builds the default pattern from the configured number of decimals: 2 gives #,###,0.00 and 0
    // gives #,###,0 without a point.
    explicit TRaporBookDevX(TWinControl& owner) : IRaporBook(owner)
    {
        MaxRow = MostRows;
        const int decimals = GetNDSVal()[ndstTutar];
        numberFormat = decimals > 0 ? "#,###,0." + QString(decimals, '0') : QString("#,###,0");
    }
    bool IsClassic() const override { return false; }

    // Gives the cell its number format and leaves storing the value to the base class. Rows and
    // columns below 1 are moved to 1, and OnColumnNumberFormat, if set, takes precedence over the
    // default pattern.
    void SetNumberRC(int row, int col, double number) override
    {
        row = std::max(row, 1);
        col = std::max(col, 1);
        const QString pattern = OnColumnNumberFormat ? OnColumnNumberFormat(col) : numberFormat;
        TBookCell& cell = Current().Touch(row, col);
        // The remembered pair holds while both the cell's old format and the pattern match. A
        // column of 1000 fresh cells with one pattern therefore needs a single IdOf; a cell with
        // another format replaces the pair.
        if (cell.format != last.before || pattern != Format(last.after).NumberFormat) {
            TCellFormat format = Format(cell.format);
            format.NumberFormat = pattern;
            last = {cell.format, IdOf(format)};
        }
        cell.format = last.after;
        IRaporBook::SetNumberRC(row, col, number);
    }
    QString NumberFormat() const override { return numberFormat; }
    // An empty pattern is ignored and the previous one stays in force.
    void SetNumberFormat(const QString& pattern) override
    {
        if (!pattern.isEmpty())
            numberFormat = pattern;
    }
    // Does nothing in this kind of book, so callers need not ask for the kind first.
    void SetBorder(int, int, int, int, int) override {}
    void ResetAllCellFormat() override {}
    // Sets the break and answers the row to continue with: from row 40 it is 41.
    int NextRowPageBreak(int row) override
    {
        AddRowPageBreak(row + 1);
        return row + 1;
    }

    QString PrintHeader() const override { return PrintHeaderLeft + PrintHeaderCenter + PrintHeaderRight; }
    void SetPrintHeader(const QString&) override {}
    QString CodedHeader() const override
    {
        // In header codes & introduces a command such as &L, so a literal one is doubled: A & B
        // becomes A && B.
        const auto plain = [](QString text) { return text.replace('&', "&&"); };
        return "&L" + plain(PrintHeaderLeft) + "&C" + plain(PrintHeaderCenter) + "&R" + plain(PrintHeaderRight);
    }
    QString GetSaveDialogFilter() const override
    {
        return "Excel (*.xlsx)|*.xlsx|Excel Şablonu (*.xltx)|*.xltx|Excel 97-2003 (*.xls)|*.xls|"
               "Excel 97-2003 Şablonu (*.xlt)|*.xlt|CSV (*.csv)|*.csv|Metin (*.txt)|*.txt|HTM (*.htm)|*.htm|"
               "HTML (*.html)|*.html|XML (*.xml)|*.xml|Pdf Document (*.Pdf)|*.Pdf|";
    }
protected:
    int Origin() const override { return 0; }
    TMissing MissingCells() const override { return TMissing::Skip; }
    // The format number is ignored; the file's ending decides.
    void WriteAs(const QString& file, int) override { WriteBookByEnding(*this, Current(), file); }
private:
    QString numberFormat;
    struct {
        TFormatId before = 0, after = 0;
    } last;  // most numbers are formatted as the one before them
};
}

std::unique_ptr<IRaporBook> CreateRaporBook(TWinControl& owner, bool classic)
{
    if (classic)
        return std::make_unique<TRaporBookFormulaOne>(owner);
    return std::make_unique<TRaporBookDevX>(owner);
}

// Returns a reference, so callers can read and set the choice. Each thread has its own, which
// starts as true and is not inherited from the thread that started it.
bool& UseFormulaOneReport()
{
    static thread_local bool classic = true;
    return classic;
}
