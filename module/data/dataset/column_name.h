// A column's name as a literal: a QString without its heap, for those who name the columns of thousands of rows.
#pragma once
#include <QString>
#include <concepts>

class ColumnName {
public:
    template <size_t N> ColumnName(const char (&literal)[N]) : name(QString::fromRawData(letters, N - 1))
    {
        static_assert(N <= sizeof letters / sizeof *letters);
        std::copy(literal, literal + N, letters);
    }
    ColumnName(const QString& text) : name(text) {}
    template <std::same_as<const char*> Text> ColumnName(const Text& text) : name(text) {}
    ColumnName(const ColumnName&) = delete;
    operator const QString&() const { return name; }
private:
    QChar letters[32];
    const QString name;
};
