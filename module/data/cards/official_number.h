#pragma once
#include <QStringList>
#include <functional>

// What a user may type or paste to find a document. Its own number has a place less.
inline constexpr int OfficialNumberLength = 16;

// The numbers of the documents that the tax authority knows as, say, GIB2026000000123, and last the one that such a
// document usually bears. Empty for what is no official number.
QStringList NumbersOfOfficial(const QString& typed);

// The number that a user means by 16, M16 or GIB2026000000123: "listed" says whether there is one. It has 15
// characters; empty stays empty.
QString WholeDocumentNumber(const QString& typed, const std::function<bool(const QString& number)>& listed);
