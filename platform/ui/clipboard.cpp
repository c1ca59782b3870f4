#include "platform/ui/clipboard.h"
#include "platform/ui/questions.h"
#include <QRegularExpression>
#include <mutex>

static std::mutex mutex;
static QString memory;

QString TClipboard::AsText()
{
    if (Desktop) {
        QString text;
        InDisplayThread([&] { text = Desktop->ClipboardText(); });
        return text;
    }
    std::lock_guard lock(mutex);
    return memory;
}

void TClipboard::SetAsText(const QString& text)
{
    if (Desktop)
        return InDisplayThread([&] { Desktop->SetClipboardText(text); });
    std::lock_guard lock(mutex);
    memory = text;
}

// Fields end at tabs, rows at line ends. A field in quotes may hold both, and doubled quotes.
std::vector<QStringList> TClipboard::Rows()
{
    const QString text = AsText();
    std::vector<QStringList> rows;
    QStringList row;
    QString field;
    bool quoted = false;
    const auto endRow = [&] {
        row += std::exchange(field, {}).trimmed();
        if (std::any_of(row.begin(), row.end(), [](const QString& one) { return !one.isEmpty(); }))
            rows.push_back(row);
        row.clear();
    };
    for (qsizetype i = 0; i < text.size(); i++) {
        const QChar c = text[i];
        if (c == '"' && (quoted || field.isEmpty())) {
            if (quoted && text.mid(i + 1, 1) == "\"")
                field += text[++i];
            else
                quoted = !quoted;
        } else if (c == '\t' && !quoted)
            row += std::exchange(field, {}).trimmed();
        else if (c == '\n' && !quoted)
            endRow();
        else
            field += c;
    }
    endRow();
    return rows;
}

bool TClipboard::HoldsCells()
{
    const auto rows = Rows();
    return rows.size() > 1 || (rows.size() == 1 && rows[0].size() > 1);
}

QString TClipboard::NumberIn(const QString& cell)
{
    static const QRegularExpression form(
        R"(^(-?) ?(?:[\p{Sc}%]|\p{L}{2,3}(?= ))? ?)"
        R"((-?[0-9.,]+|-?[0-9]{1,3}(?: [0-9]{3})+(?:[.,][0-9]*)?) ?[\p{L}\p{Sc}%]{0,4}$)");
    const QRegularExpressionMatch match = form.match(cell.simplified());  // makes blanks of all kinds one
    return match.captured(1) + match.captured(2).remove(' ');
}
