// The body of a mail, line by line, within the company's frame. Texts are escaped; the details of a tag are the
// caller's.
#pragma once
#include "module/ui/mail/send.h"
#include <QStringList>

enum THTMLTag : uint8_t {
    htBold,
    htCenter,
    htTable,
    htTRow,
    htTCol,
    htTHead,
    htLink,
    htFont,
    htLine,
    htBreak,
    htFontColor,
    htStrike
};
enum THTMLOp : uint8_t { hoStart, hoStop };

class THTML {
public:
    bool NotForEPosta = false;  // neither the company's name above nor its link below
    bool HtmlSupport = true, WriteToLog = true;

    void InitPage(const QString& title);
    void Wrt(THTMLTag tag, THTMLOp op, const QString& detail = {});
    void Txt(const QString& line, bool findLinks = false);
    void Element(THTMLTag tag, const QString& text, const QString& detail = {});  // start, text, end
    void OpenTable() { Wrt(htTable, hoStart, "Width=\"100%\""); }
    void Fact(const QString& label, const QString& value);  // a row of a table
    void Link(const QString& address, const QString& text, const QString& detail = {});
    void DonePage();

    QString GetHtmlText() const { return lines.join("\r\n"); }
    bool SendIt(TEPosta mail) const;  // with the page as its body
    bool WriteToFile() const;         // "test.html" beside the program
private:
    void ReadCompany();
    QStringList lines;
    QStringList company;  // title, link, words of the link
};
