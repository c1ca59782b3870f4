// Unit codes of documents: three letters that every computer of the authority writes alike.
#pragma once
#include "platform/ui/controls/edit.h"

inline void FoldUnitCode(TTextControl& field)  // while it is typed
{
    QString code = field.Text();
    for (const auto& [turkish, plain] :
        {std::pair{u'Ç', u'C'}, {u'Ğ', u'G'}, {u'İ', u'I'}, {u'Ö', u'O'}, {u'Ş', u'S'}, {u'Ü', u'U'}})
        code.replace(QChar(turkish), QChar(plain));
    if (code == field.Text())
        return;
    field.SetText(code);
    field.SetSelStart(int(code.size()));
}

inline bool IsEInvoiceUnit(const QString& code) { return code == "FYS" || code == "GIB" || code == "OTP"; }
// As a company's own series is made, F after two letters: with another one its numbers begin anew.
inline bool IsOwnEInvoiceUnit(const QString& code)
{
    const auto isLetter = [](QChar letter) { return letter >= u'A' && letter <= u'Z'; };
    return code.size() == 3 && std::ranges::all_of(code, isLetter) && code[2] == 'F';
}
