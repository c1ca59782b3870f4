#include "module/core/messages/message_file.h"

TMessageTable ReadMessages(const QByteArray& content, QStringList& damaged)
{
    TMessageTable table;
    int lineNumber = 0;
    for (const QByteArray& raw : content.split('\n')) {
        lineNumber++;
        const QByteArray line = raw.trimmed();
        if (line.isEmpty() || line.startsWith('#'))
            continue;
        const QList<QByteArray> parts = line.split('\t');
        bool isNumber = false;
        const int number = parts[0].toInt(&isNumber);
        const auto text = [&](int i) { return QString::fromUtf8(parts.value(i)).trimmed().replace("\\n", "\n"); };
        const TMessageLine texts{text(1), text(2)};
        if (!isNumber || number <= 0 || parts.size() > 3 || texts.turkish.isEmpty())
            damaged.append(QString("line %1: not number, Turkish and English text").arg(lineNumber));
        else if (table.contains(number))
            damaged.append(QString("line %1: number %2 stands twice").arg(lineNumber).arg(number));
        else
            table.insert(number, texts);
    }
    return table;
}
