/*
 * Finds the values that a design names and turns them and the words around them into text.
 * TFieldText takes a text apart once, when it is built, and Expand then fills it for whatever
 * scope it gets. A lookup goes from the innermost row outwards and ends in a warning when no scope
 * knows the name. Values that are functions are called when they are tested or written, so one
 * expansion may call the same function twice.
 */
#include "suite/designs/fields.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"

[[noreturn]] static void RefuseField(const std::string& name)
{
    RaiseWarning(Msg(26020, "Unknown field:") + ' ' + QString::fromStdString(name));
}

const TDesignValue& TFieldScope::operator[](const std::string& name) const
{
    // The inner row is searched before the outer ones, so a field of a list's row hides one of the
    // same name in the document.
    for (const TDesignField& field : Values)
        if (field.Name == name)
            return field.Value;
    if (!Outer)
        RefuseField(name);
    return (*Outer)[name];
}

const std::vector<TDesignRow>& ListOf(const TDesignData& data, const std::string& name)
{
    const auto list = data.Lists.find(name);
    if (list == data.Lists.end())
        RefuseField(name);
    return list->second;
}

bool IsFilled(const TDesignValue& value)
{
    if (const auto* read = std::get_if<TDesignRead>(&value))
        return IsFilled((*read)({}));
    // Tested as it would be rounded for print: 0.004 with two decimals counts as empty. Where no
    // decimals are set, eight are taken.
    if (const auto* number = std::get_if<TDesignNumber>(&value))
        return RoundToDecimals(number->Value, number->Decimals < 0 ? 8 : number->Decimals) != 0;
    if (const auto* date = std::get_if<QDateTime>(&value))
        return !IsZeroDate(*date);
    return !QStringView(std::get<QString>(value)).trimmed().isEmpty();
}

QString FormatField(const TDesignValue& value, const QString& format)
{
    // The format goes to the function, which may choose its value by it; the result is then
    // written without one.
    if (const auto* read = std::get_if<TDesignRead>(&value))
        return FormatField((*read)(format), {});
    if (const auto* number = std::get_if<TDesignNumber>(&value)) {
        if (format == u"blank" && !IsFilled(value))
            return {};
        // One digit overrides the number's own decimals: {N:1} writes 1234.5 as 1.234,5.
        const int decimals = format.size() == 1 && format[0].isDigit() ? format.toInt() : number->Decimals;
        return FormatAmount(number->Value, {.decimals = decimals, .fixed = decimals >= 0});
    }
    if (const auto* date = std::get_if<QDateTime>(&value)) {
        if (format == u"time" && IsFilled(value))
            return date->toString("HH:mm");
        return format == u"datetime" ? DateTimeText(*date) : DateText(*date);
    }
    return format == u"upper" ? UpperCaseForDB(std::get<QString>(value)) : std::get<QString>(value);
}

TFieldText::TFieldText(const QString& text)
{
    const auto refuse = [&] { RaiseWarning(Msg(26021, "A bracket is not closed:") + ' ' + text); };
    for (qsizetype at = 0; at < text.size(); at++) {
        // Fetched anew for every character, because the pushes below can move the pieces in
        // memory.
        TPiece& piece = parts.back().pieces.back();
        // A backslash makes the next bracket or brace an ordinary character, and \n a line break.
        // At the very end of the text it stands for itself.
        if (text[at] == '\\' && at + 1 < text.size()) {
            piece.words += text[++at] == 'n' ? QChar('\n') : text[at];
        } else if (text[at] == (parts.back().optional ? ']' : '[')) {
            // Plain and optional parts alternate, so brackets do not nest: a [ inside an optional
            // part is an ordinary character.
            parts.push_back({.optional = !parts.back().optional});
        } else if (text[at] == '{') {
            const qsizetype end = text.indexOf('}', at);
            if (end < 0)
                refuse();
            const QString field = text.mid(at + 1, end - at - 1);
            piece.field = field.section(':', 0, 0).toStdString();
            piece.format = field.section(':', 1);
            // The words after a field need a piece of their own; HasFields relies on this when it
            // looks for more than one piece.
            parts.back().pieces.emplace_back();
            at = end;
        } else {
            piece.words += text[at];
        }
    }
    if (parts.back().optional)
        refuse();
}

bool TFieldText::HasFields() const
{
    return std::ranges::any_of(parts, [](const TPart& part) { return part.pieces.size() > 1; });
}

QString TFieldText::Expand(const TFieldScope& scope, bool& filled) const
{
    QString all;
    for (const TPart& part : parts) {
        // An optional part without fields is dropped too, since nothing in it can be filled.
        // `filled` is raised here but not lowered, so the caller chooses its starting value.
        const bool partFilled = std::ranges::count_if(
            part.pieces, [&](const TPiece& piece) { return !piece.field.empty() && IsFilled(scope[piece.field]); });
        filled |= partFilled;
        if (part.optional && !partFilled)
            continue;
        for (const TPiece& piece : part.pieces) {
            all += piece.words;
            if (!piece.field.empty())
                all += FormatField(scope[piece.field], piece.format);
        }
    }
    return all;
}
