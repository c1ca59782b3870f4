#include "platform/system/code_page.h"

// Latin-1, with six Turkish letters for the Icelandic ones and signs in the place of the upper control codes.
const QString& AnsiCharacters()
{
    static const QString characters = [] {
        QString all;
        for (int code = 0; code < 256; code++)
            all += QChar(code);
        all.replace(0x80, 32, "€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008D\u008E\u008F\u0090‘’“”•–—˜™š›œ\u009D\u009EŸ");
        const QString icelandic = "ÐÝÞðýþ", turkish = "ĞİŞğış";
        for (int i = 0; i < turkish.size(); i++)
            all.replace(icelandic[i], turkish[i]);
        return all;
    }();
    return characters;
}

QByteArray ToAnsi(const QString& text)
{
    QByteArray bytes;
    for (const QChar c : text) {
        const qsizetype code = AnsiCharacters().indexOf(c);
        bytes += code < 0 ? '?' : char(code);
    }
    return bytes;
}

QString FromAnsi(const QByteArray& bytes)
{
    QString text;
    for (const char byte : bytes)
        text += AnsiCharacters()[uchar(byte)];
    return text;
}
