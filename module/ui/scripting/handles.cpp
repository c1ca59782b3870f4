/*
 * Stands between scripts and things they must not hold directly: components become numbers, window
 * messages are limited to a short list, and settings are read through a filter on their names.
 */
#include "module/ui/scripting/handles.h"
#include "module/core/settings/found_services.h"
#include "module/core/settings/special_params.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/base/component.h"
#include "platform/base/window_messages.h"
#include "platform/script/error.h"
#include <QRegularExpression>

static thread_local std::map<int, TRef<TComponent>> handedOut;

// A living component keeps its number and a number is not used twice: the first two get 1 and 2,
// and after the first is gone the next new one gets 3. Numbers are valid only on their own thread.
int HandleForScript(TComponent& component)
{
    static thread_local int last = 0;
    std::erase_if(handedOut, [](const auto& entry) { return !entry.second; });
    for (const auto& [handle, known] : handedOut)
        if (known == &component)
            return handle;
    handedOut.emplace(++last, &component);
    return last;
}

unsigned PlainMessage(int message)
{
    constexpr int FirstFree = 0x8000, LastFree = 0x8EFF;  // free: for the scripts' own use
    // 0x8000 and 0x8EFF are both allowed and 0x8F00 is not. WM_BynGridDegerYaz, 3117, carries an
    // address and lies below the free range.
    if (message != WM_CLOSE && message != ToForm::Navigate && (message < FirstFree || message > LastFree))
        script::Raise(script::PermissionDenied, QString::number(message));
    return unsigned(message);
}

bool HasSetting(const QString& group, const QString& key)
{
    return NeededSession().Settings().Has(group, key) || FoundSetting(group, key);
}

QString ReadableSetting(const QString& group, const QString& key)
{
    static const QRegularExpression secret(
        "SIFRE|ŞİFRE|PAROLA|PASSW|PWD|SECRET|TOKEN|APIKEY", QRegularExpression::CaseInsensitiveOption);
    if (key.contains(secret))
        return {};
    const SpecialParams& settings = NeededSession().Settings();
    // A stored value wins over a found one, even when it is empty.
    return settings.Has(group, key) ? settings.Text(group, key) : FoundSetting(group, key).value_or(QString());
}

void RaiseGone() { script::Raise(script::ObjectNotSet); }
