// The book of a report. Rows, columns and sheets go to it as they come: how they count is the book's matter.
#include "module/ui/reports/book/book_view.h"
#include "module/ui/reports/book/formulas.h"
#include "module/ui/scripting/wrappers/wrappers.h"

namespace {
constexpr int MostSheets = 1000;

class TKeptCellFormat : public TScriptObject {  // from GetCellFormat, for SetCellFormat
public:
    explicit TKeptCellFormat(TCellFormat taken) : format(std::move(taken)) {}
    const TScriptMembers& Members() const override
    {
        static const TScriptMembers members("IKorTObject", {{"ObjClassName", [] { return "TCellFormat"; }}});
        return members;
    }
    const TCellFormat format;
};

IRaporBook& BookOf(const KorTComponent& wrapper) { return wrapper.As<TBookView>().Book(); }

thread_local std::vector<TRef<TBookView>> writtenBooks;

IRaporBook& BookToWrite(const KorTComponent& wrapper)
{
    TBookView& view = wrapper.As<TBookView>();
    if (std::ranges::none_of(writtenBooks, [&](const TRef<TBookView>& known) { return known.get() == &view; }))
        writtenBooks.emplace_back(&view);
    return view.Book();
}

IRaporBook& BookToRead(const KorTComponent& wrapper, int row, int col)  // a formula in that cell has its value
{
    if (const TBookCell* cell = BookOf(wrapper).Cell(row, col); cell && cell->kind == TBookCell::Formula)
        RecalculateWrittenBooks();
    return BookOf(wrapper);
}

void SetNumSheets(IRaporBook& book, int count)
{
    const int current = std::min(book.Sheet(), std::max(count, 1));
    book.SetSheet(ListIndex(count, MostSheets));
    book.Sheets.resize(size_t(std::max(count, 1)));
    book.SetSheet(current);
}

double NumberOfCell(IRaporBook& book, int row, int col)
{
    const double number = book.GetNumberRC(row, col);
    if (std::isnan(number))
        script::Raise(script::TypeMismatch, book.GetTextRC(row, col));
    return number;
}

// "=ROUND(A1*1,5;2)", as a Turkish user writes it. Quoted texts stay.
QString WithSigns(QString formula, const QString& from, const QString& to)
{
    bool quoted = false;
    for (QChar& c : formula)
        if (c == '"')
            quoted = !quoted;
        else if (const qsizetype sign = quoted ? -1 : from.indexOf(c); sign >= 0)
            c = to[sign];
    return formula;
}

void SetSelectionsNumberFormat(IRaporBook& book, const QString& pattern)
{
    book.SetNumberFormat(pattern);
    book.ChangeFormat([&](TCellFormat& format) { format.NumberFormat = pattern; });
}

void ChangeDefaultFormat(IRaporBook& book, const std::function<void(TCellFormat&)>& change)
{
    TCellFormat format = book.Format(book.Current().format);
    change(format);
    book.Current().format = book.IdOf(format);
}

// A member of the selection's format.
#define SELECTION(name, Member, Type, value) \
    { \
        name, [](T& o) { return Type(BookOf(o).GetCellFormat().Member); }, [](T& o, Type given) { \
            BookOf(o).ChangeFormat([checked = value](TCellFormat& format) { format.Member = checked; }); \
        } \
    }

const TScriptMembers& BookFormatMembers()
{
    using T = KorTComponent;
    static const TScriptMembers members("",
        {SELECTION("FontName", FontName, QString, given),
            SELECTION("FontSize", FontSize, int, std::clamp(given, 1, 400)),
            SELECTION("FontBold", FontBold, bool, given), SELECTION("FontItalic", FontItalic, bool, given),
            SELECTION("FontStrikeOut", FontStrikeout, bool, given),
            SELECTION("FontUnderLine", FontUnderline, bool, given),
            SELECTION("FontColor", FontColor, int, TColor(given)),
            SELECTION("HAlign", AlignHorizontal, int, THAlign(ListIndex(given, haDistributed + 1))),
            SELECTION("VAlign", AlignVertical, int, TVAlign(ListIndex(given, vaDistributed + 1))),
            {"NumberFormat", [](T& o) { return BookOf(o).GetCellFormat().NumberFormat; },
                [](T& o, QString pattern) { SetSelectionsNumberFormat(BookOf(o), pattern); }},
            {"DefaultFontName", [](T& o) { return BookOf(o).Format(BookOf(o).Current().format).FontName; },
                [](T& o, QString name) { ChangeDefaultFormat(BookOf(o), [&](TCellFormat& f) { f.FontName = name; }); }},
            {"DefaultFontSize", [](T& o) { return BookOf(o).Format(BookOf(o).Current().format).FontSize; },
                [](T& o, uint8_t size) { ChangeDefaultFormat(BookOf(o), [&](TCellFormat& f) { f.FontSize = size; }); }},
            {"SetSelection",
                [](T& o, int row1, int col1, int row2, int col2) { BookOf(o).SetSelection(row1, col1, row2, col2); }},
            SCRIPT_GET(T, "GetCellFormat", new TKeptCellFormat(BookOf(o).GetCellFormat())),
            {"SetCellFormat", [](T& o, TKeptCellFormat& kept) { BookOf(o).SetCellFormat(kept.format); }}},
        nullptr, &WinControlMembers());
    return members;
}
#undef SELECTION

const TScriptMembers& BookMembers()
{
    using T = KorTComponent;
    static const TScriptMembers members("IKorRaporBook",
        {{"Sheet", [](T& o) { return BookOf(o).Sheet(); },
             [](T& o, int number) { BookOf(o).SetSheet(ListIndex(number, MostSheets)); }},
            {"NumSheet", [](T& o) { return BookOf(o).NumSheets(); }, [](T& o, int n) { SetNumSheets(BookOf(o), n); }},
            {"SheetSelected", [](T& o, int i) { return BookOf(o).GetSheetSelected(i); },
                [](T& o, int i, bool on) { BookOf(o).SetSheetSelected(ListIndex(i, BookOf(o).NumSheets() + 1), on); }},
            {"SheetName", [](T& o, int i) { return BookOf(o).GetSheetName(i); },
                [](T& o, int i, QString name) { BookOf(o).SetSheetName(i, name); }},
            {"RowText", [](int) { return ""; }, [](int, QString) {}},  // rows are named by their numbers
            {"TextRC", [](T& o, int row, int col) { return BookToRead(o, row, col).GetTextRC(row, col); },
                [](T& o, int row, int col, QString text) { BookToWrite(o).SetTextRC(row, col, text); }},
            {"NumberRC", [](T& o, int row, int col) { return NumberOfCell(BookToRead(o, row, col), row, col); },
                [](T& o, int row, int col, double number) { BookToWrite(o).SetNumberRC(row, col, number); }},
            {"FormulaRC", [](T& o, int row, int col) { return BookOf(o).GetFormulaRC(row, col); },
                [](T& o, int row, int col, QString formula) { BookToWrite(o).SetFormulaRC(row, col, formula); }},
            {"FormulaLocalRC",
                [](T& o, int row, int col) { return WithSigns(BookOf(o).GetFormulaRC(row, col), ",.", ";,"); },
                [](T& o, int row, int col, QString text) {
                    BookToWrite(o).SetFormulaRC(row, col, WithSigns(text, ",;", ".,"));
                }},
            {"ColWidth", [](T& o, int16_t col) { return BookOf(o).GetColWidth(col); },
                [](T& o, int16_t col, uint16_t width) { BookOf(o).SetColWidth(col, width); }},
            {"TopRow", [](T& o) { return BookOf(o).Current().topRow; },
                [](T& o, int row) {
                    BookOf(o).Current().topRow = std::clamp(row, 1, BookOf(o).MaxRow);
                    BookOf(o).Refresh();
                }},
            {"MaxRow", [](T& o) { return BookOf(o).MaxRow; },
                [](T& o, int row) { BookOf(o).MaxRow = std::clamp(row, 1, TWorkbook::MostRows); }},
            {"MaxCol", [](T& o) { return BookOf(o).MaxCol; },
                [](T& o, int col) { BookOf(o).MaxCol = std::clamp(col, 1, TWorkbook::MostColumns); }},
            {"LastRow", [](T& o) { return BookOf(o).LastRow(); }, [](int) {}},
            {"LastCol", [](T& o) { return BookOf(o).LastCol(); }, [](int) {}},
            {"Control", [](T& o) { return TScriptValue(&o); }, [](TScriptValue) {}},
            SCRIPT_FIELD(T, "ShowZeroValues", BookOf(o).ShowZeroValues), SCRIPT_FIELD(T, "Title", BookOf(o).Title),
            SCRIPT_GET(T, "IsFormulaOne", BookOf(o).IsFormulaOne())},
        nullptr, &BookFormatMembers());
    return members;
}
}

void RecalculateWrittenBooks()
{
    for (const TRef<TBookView>& view : std::exchange(writtenBooks, {}))
        if (view) {
            for (TBookSheet& sheet : view->Book().Sheets)
                RecalculateFormulas(sheet);
            view->Outdated();
        }
}

const TScriptMembers* ReportBookMembers(TComponent& component)
{
    return dynamic_cast<TBookView*>(&component) ? &BookMembers() : nullptr;
}
