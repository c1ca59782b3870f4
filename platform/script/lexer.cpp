/*
 * Cuts the text of a script into tokens in one pass. All alternates SkipBlanks, which marks where
 * the next token starts and whether blanks came before it, with Next, which picks a reader by the
 * first character. The readers move at past what they take, and their errors carry the place where
 * the token started. Comments and continued line ends leave no token, and an End token closes the
 * list.
 */
#include "platform/script/lexer.h"
#include "platform/script/formats.h"
#include "platform/script/operators.h"

namespace script {
namespace {
class Lexer {
public:
    explicit Lexer(const QString& source) : text(source) {}

    std::vector<Token> All()
    {
        for (SkipBlanks(); at < text.size(); SkipBlanks())
            Next();
        Add(Token::End);
        return std::move(tokens);
    }
private:
    // Gives 0 past the end, so loops over digits, letters or blanks stop there without a check of
    // their own.
    char16_t Peek(qsizetype ahead = 0) const { return at + ahead < text.size() ? text[at + ahead].unicode() : 0; }
    static bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }
    static bool IsBreak(char16_t c) { return c == '\r' || c == '\n'; }
    // Line breaks are spaces to Qt as well, but must be kept out here because they become tokens.
    static bool IsBlank(char16_t c) { return !IsBreak(c) && (QChar::isSpace(c) || c == 0xFEFF); }
    bool AtLineEnd() const { return at >= text.size() || IsBreak(Peek()); }
    QString Taken() const { return text.mid(start, at - start); }
    TScriptPlace Place() const { return {line, int(start - lineStart) + 1}; }
    [[noreturn]] void Fail(Error error) const { RaiseAt(error, Place()); }

    void Add(Token::Kind kind, const QString& spelled = {}, TScriptValue value = {})
    {
        tokens.push_back({kind, Key(spelled), spelled, std::move(value), Place(), spaced});
    }

    void SkipBlanks()
    {
        const qsizetype before = at;
        while (IsBlank(Peek()))
            at++;
        // Blanks right after a continued line end do not count: the first token of the next line
        // has spaced false however far it is indented.
        spaced = at > before && !std::exchange(continued, false);
        start = at;
    }

    void SkipBreak()
    {
        at += Peek() == '\r' && Peek(1) == '\n' ? 2 : 1;
        line++;
        lineStart = at;
    }

    void SkipComment()
    {
        while (!AtLineEnd())
            at++;
    }

    void Next()
    {
        const char16_t c = Peek();
        continued = false;
        // The token is added before SkipBreak moves line and lineStart, or its place would be on
        // the next line.
        if (IsBreak(c)) {
            Add(Token::NewLine);
            SkipBreak();
        } else if (c == '\'')
            SkipComment();
        else if (c == '_')
            Continuation();
        else if (QChar::isLetter(c))
            Word();
        else if (IsDigit(c) || (c == '.' && IsDigit(Peek(1))))
            Number();
        else if (c == '"')
            Text();
        else if (c == '#')
            Date();
        else if (c == '[')
            Add(Token::Bracketed, Until(']', ExpectedBracket));
        else if (c != '&' || !Radix())
            Sign();
    }

    void Continuation()
    {
        for (at++; IsBlank(Peek());)
            at++;
        if (!IsBreak(Peek()))
            Fail(InvalidCharacter);
        SkipBreak();
        continued = true;
    }

    void Word()
    {
        while (QChar::isLetterOrNumber(Peek()) || Peek() == '_')
            at++;
        if (at - start > 255)
            Fail(IdentifierTooLong);
        // After a point, Rem is the name of a member and not the start of a comment.
        const bool member = !tokens.empty() && tokens.back().kind == Token::Sign && tokens.back().key == u".";
        if (!member && Key(Taken()) == u"rem")
            SkipComment();
        else
            Add(Token::Word, Taken());
    }

    void Number()
    {
        const auto digits = [&] {
            while (IsDigit(Peek()))
                at++;
        };
        digits();
        const qsizetype wholeEnd = at;
        if (Peek() == '.') {
            at++;
            digits();
        }
        // An e without digits behind it is left for the next token: "2else" is 2 and the word
        // else.
        const bool sign = Peek(1) == '+' || Peek(1) == '-';
        if ((Peek() == 'e' || Peek() == 'E') && IsDigit(Peek(1 + sign))) {
            at += 1 + sign;
            digits();
        }
        bool good = false;
        const double value = Taken().toDouble(&good);
        if (!good)
            Fail(InvalidNumber);
        // Only plain digits up to 2147483647 go to Widened; 5.0, 5e0 and 2147483648 stay doubles.
        Add(Token::Literal, {}, at == wholeEnd && value <= INT32_MAX ? Widened(int64_t(value), vbInteger) : value);
    }

    // &HFFFF is the Integer -1; &HFFFF& is a Long.
    bool Radix()
    {
        const char32_t letter = QChar::toUpper(Peek(1));
        const int base = letter == 'H' ? 16 : 8;
        const QStringView digits = QStringView(u"0123456789ABCDEF").left(base);
        const auto isDigit = [&](char16_t c) { return digits.contains(QChar(c).toUpper()); };
        // Returns before at has moved, so that Next can still read the & as a sign, as in a
        // &Horse.
        if ((letter != 'H' && letter != 'O') || !isDigit(Peek(2)))
            return false;
        for (at += 2; isDigit(Peek());)
            at++;
        bool good = false;
        const uint value = Taken().mid(2).toUInt(&good, base);
        if (!good)
            Fail(InvalidNumber);
        const bool isLong = Peek() == '&';
        at += isLong;
        // Up to &HFFFF the value wraps at 16 bits unless a closing & follows: &H8000 is -32768,
        // &H8000& is 32768. Larger ones wrap at 32 bits.
        Add(Token::Literal, {},
            isLong || value > UINT16_MAX ? TScriptValue(int32_t(value))
                                         : TScriptValue::Whole(vbInteger, int16_t(value)));
        return true;
    }

    // Starts on the opening mark and ends past the closing one, which must stand on the same line.
    QString Until(char16_t closing, Error missing)
    {
        const qsizetype first = ++at;
        for (; Peek() != closing; at++)
            if (AtLineEnd())
                Fail(missing);
        return text.mid(first, at++ - first);
    }

    void Text()
    {
        QString value = Until('"', UnterminatedString);
        // A quote straight after the closing one stands for a quote in the text: "a""b" holds a"b.
        while (Peek() == '"')
            value += '"' + Until('"', UnterminatedString);
        Add(Token::Literal, {}, value);
    }

    void Date()  // month before day, whoever reads the script
    {
        // The pointer is followed at once, so en-us must stay in the table of locales. A date
        // without a year gets the year in which the script is read, not run.
        const auto date = ParseDate(Until('#', SyntaxError), *TScriptLocale::Find("en-us"));
        if (!date)
            Fail(SyntaxError);
        Add(Token::Literal, {}, TScriptValue::Real(vbDate, *date));
    }

    void Sign()
    {
        static constexpr std::pair<const char*, const char*> pairs[] = {
            {"<=", "<="}, {">=", ">="}, {"<>", "<>"}, {"=<", "<="}, {"=>", ">="}, {"><", "<>"}};
        // Pairs are tried first, or "<=" would become two signs. The other spellings are stored as
        // the usual one: "=<" becomes "<=".
        for (const auto& [written, meant] : pairs)
            if (Peek() == char16_t(written[0]) && Peek(1) == char16_t(written[1])) {
                at += 2;
                return Add(Token::Sign, meant);
            }
        if (!QStringView(u"+-*/\\^&=<>(),.:").contains(Peek()))
            Fail(InvalidCharacter);
        at++;
        Add(Token::Sign, Taken());
    }

    // Only a reference, so the source must outlive the lexer.
    const QString& text;
    std::vector<Token> tokens;
    qsizetype at = 0, start = 0, lineStart = 0;
    int line = 1;
    bool spaced = false, continued = false;
};
}

std::vector<Token> Tokens(const QString& text) { return Lexer(text).All(); }
}
