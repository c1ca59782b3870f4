// Sql() with its values beside the text: for statements that are sent often, which the server then keeps.
//     Database().run(Bind("delete from tblfatuek where fatirsno = %1 and ckod = %2", number, customer))
// A piece stands in the text as it is, a list is for "in (%1)"; one that may be long goes as an array (array_values.h),
// for "= any(%1::text[])", and leaves the text the same. A value that the text does not name is left out.
#pragma once
#include "module/core/sql/literals.h"
#include "module/core/sql/questions.h"

struct TBoundPart {
    std::vector<db::Cell> values;
    QString piece = {};  // in their place
};
inline TBoundPart BoundPart(const SqlPiece& piece) { return {{}, piece.text}; }
inline TBoundPart BoundPart(const db::Cell& value) { return {{value}}; }
inline TBoundPart BoundPart(const QString& text) { return {{text.toStdString()}}; }
inline TBoundPart BoundPart(const char* text) { return {{text}}; }
inline TBoundPart BoundPart(QChar letter) { return {{QString(letter).toStdString()}}; }
inline TBoundPart BoundPart(char letter) { return {{std::string(1, letter)}}; }
inline TBoundPart BoundPart(const QDateTime& day)
{
    const QString text = FormatDateStr(day);
    return {{text.isEmpty() ? db::Cell() : db::Cell(text.toStdString())}};
}
inline TBoundPart BoundPart(const QStringList& list)
{
    TBoundPart part{{}, "null"};  // fits nothing
    for (const QString& text : list)
        part.values.push_back(text.toStdString());
    return part;
}
TBoundPart BoundPart(std::integral auto number) { return {{std::to_string(number)}}; }

db::Bound BindParts(const QString& text, const std::vector<TBoundPart>& parts);
db::Bound Bind(const QString& text, const auto&... values) { return BindParts(text, {BoundPart(values)...}); }
