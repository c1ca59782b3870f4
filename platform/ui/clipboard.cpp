#include "platform/ui/clipboard.h"
#include "platform/ui/questions.h"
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
