// One file of the catalogue: number, Turkish and English text a line, divided by tabs. "\n" stands for a new line, "#"
// begins a remark.
#pragma once
#include <QHash>
#include <QString>

struct TMessageLine {
    QString turkish, english;
};
using TMessageTable = QHash<int, TMessageLine>;

// A line that cannot be read, or whose number stands above already, is named in `damaged` and left out.
TMessageTable ReadMessages(const QByteArray& content, QStringList& damaged);
