/*
 * Turns the text of a design into a TDesign, one line after another. ReadDesign cuts each line
 * into words and hands them to a DesignReader, which takes them as page, font, band or a
 * statement. The reader remembers the open band, the last grid and the font size, so the order of
 * lines matters: a band comes before what is printed in it, a grid before its rows. Whatever is
 * not understood raises a warning, which ends the reading and gets the name of the design and the
 * line.
 */
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "suite/designs/design.h"
#include <QRegularExpression>

// The line is in the message for the reader and also in the exception as a number, by which the
// editor selects it.
void RaiseDesignFault(const QString& design, int line, const std::exception& fault)
{
    throw EDesignFault(Msg(26022, "Design %1, line %2: %3").arg(design, QString::number(line), fault.what()), line);
}

namespace {
[[noreturn]] void RefuseWord(const QString& word) { RaiseWarning(Msg(26023, "Not understood:") + ' ' + word); }

double LengthOf(const QString& word)
{
    bool good = false;
    const double number = word.toDouble(&good);
    if (!good || !(number >= 0 && number <= 5000))
        RefuseWord(word);
    return number;
}

TInk InkOf(const QString& word)
{
    bool good = false;
    const TInk ink = word.toUInt(&good, 16);
    // The length is checked because toUInt would also take a shorter number: ff0000 is good, f00
    // is not.
    if (!good || word.size() != 6)
        RefuseWord(word);
    return ink;
}

// Callers turn the place into an enum value or a case number, so the order of each list must stay
// that of its enum or switch.
qsizetype PlaceAmong(const QString& word, const QStringList& known)
{
    if (!known.contains(word))
        RefuseWord(word);
    return known.indexOf(word);
}

// Words and quoted texts, up to a remark.
QStringList WordsOfLine(const QString& line)
{
    // A quoted text is one word, and a backslash keeps the quote after it from ending the text. A
    // '#' begins a remark only at the start of a word: "No #1" bold # note gives two words.
    static const QRegularExpression word(R"("(?:[^"\\]++|\\.)*+"|\S+)");
    QStringList words;
    for (const QRegularExpressionMatch& found : word.globalMatch(line)) {
        if (found.captured().startsWith('#'))
            break;
        words += found.captured();
    }
    return words;
}

TGridCell GridCellOf(QString word)
{
    TGridCell cell;
    // The letter for the alignment is cut off before the width is read: 30r is 30 wide and set
    // right, *c has width 0 and is centred.
    if (word.endsWith('r') || word.endsWith('c')) {
        cell.Align = word.endsWith('r') ? TTextAlign::Right : TTextAlign::Center;
        word.chop(1);
    }
    cell.Width = word == "*" ? 0 : LengthOf(word);
    return cell;
}

void TakeSetting(TStatement& statement, const QString& key, const QString& value)
{
    switch (PlaceAmong(key, {"size", "pad", "height", "color", "fill", "if", "unless", "group", "each"})) {
    case 0: statement.Font.Size = std::max(1.0, LengthOf(value)); break;
    case 1: statement.Padding = LengthOf(value); break;
    case 2: statement.Height = LengthOf(value); break;
    case 3: statement.Font.Color = InkOf(value); break;
    case 4: statement.Fill = InkOf(value); break;
    case 5: statement.If = value.toStdString(); break;
    case 6: statement.Unless = value.toStdString(); break;
    case 7: statement.Group = int(LengthOf(value)); break;
    default: statement.Each = value.toStdString();
    }
}

void TakeWord(TStatement& statement, const QString& word)
{
    const QHash<QString, bool*> switches{{"bold", &statement.Font.Bold}, {"italic", &statement.Font.Italic},
        {"frame", &statement.Framed}, {"always", &statement.Always}};
    // Quoted texts are tested first, so that an equals sign inside one does not make it a setting.
    // The length test keeps a lone quote from counting as both its beginning and its end.
    if (word.size() > 1 && word.startsWith('"') && word.endsWith('"'))
        statement.Texts.emplace_back(word.mid(1, word.size() - 2));
    else if (word.contains('='))
        TakeSetting(statement, word.section('=', 0, 0), word.section('=', 1));
    else if (statement.Kind == TStatement::Grid)
        statement.Cells.push_back(GridCellOf(word));
    else if (word[0].isDigit())
        statement.Numbers.push_back(LengthOf(word));
    else if (switches.contains(word))
        *switches[word] = true;
    else
        statement.Align = TTextAlign(PlaceAmong(word, {"left", "right", "center"}));
}

class DesignReader {
public:
    TDesign design;

    void Read(const QStringList& words, int line)
    {
        if (words[0] == "page")
            ReadPage(words);
        else if (words[0] == "font")
            fontSize = std::max(1.0, LengthOf(words.value(1)));
        else if (words[0] == "band")
            BeginBand(words, line);
        else
            Add(StatementOf(words, line), words.join(' '));
    }
private:
    void ReadPage(const QStringList& words)
    {
        int i = 1;
        // The six lengths stand in this order and none may be left out: a missing one is read as
        // an empty word and refused.
        for (double* length : {&design.Width, &design.Height, &design.Left, &design.Top, &design.Right, &design.Bottom})
            *length = LengthOf(words.value(i++));
        // The margins must leave some room on the page in both directions.
        if (design.Left + design.Right >= design.Width || design.Top + design.Bottom >= design.Height)
            RefuseWord(words.join(' '));
    }

    void BeginBand(const QStringList& words, int line)
    {
        // The band is remembered as a pointer into design, so statements go straight to their
        // place. Naming a band a second time adds to it.
        TBand* const bands[] = {&design.Head, &design.Line, &design.Carried, &design.Closing, &design.Foot};
        band = bands[PlaceAmong(words.value(1), {"head", "line", "carried", "closing", "foot"})];
        // The line band also needs the name of the list it repeats for; the others take nothing
        // more.
        if (words.size() != (band == &design.Line ? 3 : 2))
            RefuseWord(words.join(' '));
        if (band == &design.Line) {
            design.List = words[2].toStdString();
            design.ListLine = line;
        }
    }

    TStatement StatementOf(QStringList words, int line) const
    {
        TStatement statement{
            .Kind = TStatement::TKind(PlaceAmong(words.takeFirst(),
                {"column", "below", "grid", "row", "text", "rule", "space", "barcode", "picture", "value"})),
            .Line = line};
        statement.Font.Size = fontSize;
        if (statement.Kind == TStatement::Barcode)
            statement.Code = TBarcodeKind(
                PlaceAmong(words.value(0), {"code128", "code39", "ean13", "ean8", "qr", "datamatrix"}));
        // The first word is the kind of the barcode or the name of the value, and is taken out so
        // that TakeWord does not meet it.
        if (statement.Kind == TStatement::Barcode || statement.Kind == TStatement::Value)
            statement.Tag = words.isEmpty() ? QString() : words.takeFirst();
        for (const QString& word : words)
            TakeWord(statement, word);
        return statement;
    }

    // A grid holds for the rows after it, also in later bands: each row takes its own copy.
    void Add(TStatement statement, const QString& source)
    {
        using enum TStatement::TKind;
        const TStatement::TKind kind = statement.Kind;
        // Two numbers for a column, barcode or picture, one for a space, none for the rest.
        const size_t numbers = kind == Column || kind == Barcode || kind == Picture ? 2 : kind == Space;
        // After a grid of three cells a row needs exactly three texts. The comparison with Barcode
        // relies on barcode, picture and value being the last kinds.
        const size_t texts = kind == Row ? grid.size() : kind == Text || kind >= Barcode;
        if (statement.Numbers.size() != numbers || statement.Texts.size() != texts
            || (!band && kind != Value && kind != Grid))
            RefuseWord(source);
        if (kind == Grid) {
            grid = statement.Cells;
            return;
        }
        // Anything but a row gets a single cell with default values.
        statement.Cells = kind == Row ? grid : std::vector<TGridCell>(1);
        (kind == Value ? design.Values : *band).push_back(std::move(statement));
    }

    TBand* band = nullptr;
    std::vector<TGridCell> grid;
    // Holds until a font line changes it, and then for the statements after that line.
    double fontSize = 8.5;
};
}

TDesign ReadDesign(const QString& name, const QString& text)
{
    DesignReader reader;
    reader.design.Name = name;
    int number = 0;
    for (const QString& line : text.split('\n')) {
        // Blank lines and remarks count too, so that the number agrees with the line in the
        // editor.
        number++;
        try {
            if (const QStringList words = WordsOfLine(line); !words.isEmpty())
                reader.Read(words, number);
        } catch (const EKorvanWarning& fault) {
            RaiseDesignFault(name, number, fault);
        }
    }
    // A member of a local object is not moved by itself on return; without this the whole design
    // would be copied.
    return std::move(reader.design);
}
