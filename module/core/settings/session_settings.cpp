#include "module/core/settings/session_settings.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"

// No other session shares them. They change in place: whoever has called the script may still hold a reference.
static SpecialParams& OwnSettings() { return const_cast<SpecialParams&>(NeededSession().Settings()); }

void SetSessionSetting(const QString& group, const QString& key, const QString& value)
{
    SpecialParams& settings = OwnSettings();
    QHash<QString, QString> all;
    for (const QString& name : settings.Names())
        all[name] = settings.Text(name.section('/', 0, 0), name.section('/', 1));
    all[(group + '/' + key).toUpper()] = value;
    settings = SpecialParams(std::move(all));
}

void ReloadSettings()
{
    const TBasisClass& session = NeededSession();
    const std::string statement = SpecialParams::Statement(QuotedSQLStr(session.State().DatabaseName).toStdString(),
        std::to_string(session.Company().IsletmeKodu), session.Branch());
    OwnSettings() = SpecialParams(CachedRows(session.Connection().run(statement)));
}
