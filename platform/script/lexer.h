// The words and signs of a script.
#pragma once
#include "platform/script/value.h"

namespace script {
struct Token {
    enum Kind { Word, Bracketed, Sign, Literal, NewLine, End } kind;  // Bracketed: [any name], never a keyword
    QString key;                                                      // of a word in small letters; a sign as it stands
    QString spelled;
    TScriptValue value;
    TScriptPlace place;
    bool spaced;  // a blank stands before it: "Show .Name" is no "Show.Name"
};
std::vector<Token> Tokens(const QString& text);  // ends with End
}
