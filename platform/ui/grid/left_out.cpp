/*
 * Gathers, while rows are pasted, what the grid did not take, and turns it into one message: the
 * first remarks, a count of the rest, then the columns.
 */
#include "platform/ui/grid/left_out.h"
#include "platform/ui/questions.h"

void TLeftOut::Cell(size_t row, const QString& title, const QString& text)
{
    // Rows count from 0 here but from 1 in the message.
    parts += CommonText(9726).arg(row + 1).arg(title.isEmpty() ? CommonText(9731) : title, text.simplified().left(40));
}

void TLeftOut::RowsFrom(size_t row, bool listEnds) { parts += CommonText(listEnds ? 9727 : 9728).arg(row + 1); }

void TLeftOut::Column(const QString& title)
{
    if (!columns.contains(title))
        columns += title;
}

QString TLeftOut::Text(bool othersTaken) const
{
    constexpr qsizetype most = 8;
    QStringList lines{CommonText(othersTaken ? 9725 : 9724)};
    lines += parts.first(std::min(parts.size(), most));
    // Of 11 remarks 8 are shown, and this line gets the other 3.
    if (parts.size() > most)
        lines += CommonText(9729).arg(parts.size() - most);
    if (!columns.isEmpty())
        lines += ColumnsText();
    return lines.join('\n');
}

QString TLeftOut::ColumnsText() const { return CommonText(9730).arg(columns.join(", ")); }
