#pragma once
#include "platform/base/value_types.h"
#include <QStringList>
#include <functional>

// What a user may type or paste to find a document. Its own number has a place less.
inline constexpr int OfficialNumberLength = 16;

// As the books have it, whoever typed it and wherever: gib 2026 000000123 is GIB2026000000123.
QString AsOfficial(const QString& typed);
struct TOfficialNumber : TText<OfficialNumberLength> {
    TOfficialNumber() = default;
    TOfficialNumber(const QString& typed) : TText(AsOfficial(typed)) {}
    TOfficialNumber& operator=(const QString& typed)
    {
        TText::operator=(AsOfficial(typed));
        return *this;
    }
};

// The numbers of the documents that the tax authority knows as, say, GIB2026000000123, and last the one that such a
// document usually bears. Empty for what is no official number.
QStringList NumbersOfOfficial(const QString& typed);

// The number that a user means by 16, M16 or GIB2026000000123: "listed" says whether there is one. It has 15
// characters; empty stays empty.
QString WholeDocumentNumber(const QString& typed, const std::function<bool(const QString& number)>& listed);
