#include "suite/scripts/stored_scripts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/definitions/own_program.h"
#include "module/ui/reports/result/base_report_form.h"
#include "platform/base/errors.h"
#include "platform/database/listener.h"

static const std::string kScriptChannel = "korvan_scripts";

namespace {
// Scripts are kept in memory: what an administrator saves at another desk makes this one read them again.
class TScriptWatcher : public TComponent {
public:
    explicit TScriptWatcher(TComponent& owner) : TComponent(&owner, "ScriptWatcher") {}
private:
    const db::Listener listener{
        NeededSession().Login(), kScriptChannel, [](const std::string&) { ForgetParamQueries(); }};
};
}

void WatchScripts(TBasisClass& session, TComponent& owner)
{
    if (session.State().KorvanScriptSystemActive || ScriptIsSwitchedOn(ConditionScriptName))
        new TScriptWatcher(owner);
}

QString ScriptNameOf(const TForm& form)
{
    const TBasisKorForm* one = dynamic_cast<const TBasisRaporForm*>(&form);
    one = one ? one : SharesItsClass(&form);
    return form.ClassName() + (one ? QString(" %1/%2").arg(one->KorMdlNo).arg(one->KorPrgNo) : QString());
}

QStringList FormScriptNames()
{
    const CachedRows rows(Database().run("select formadi from tblformscript order by formadi"));
    QStringList names;
    for (int row = 0; row < rows.RowCount(); row++)
        names += rows.Text("FORMADI", row);
    return names;
}

QString CachedFormScript(const QString& name)
{
    const auto rows = GetCachedParamQueryBySQL("TBLFORMSCRIPT");
    for (int row = 0; row < rows->RowCount(); row++)
        if (rows->Text("FORMADI", row) == name)
            return rows->Text("VBSCRIPT", row);
    return {};
}

QString StoredScript(const QString& name)
{
    const bool ofConditions = name == ConditionScriptName;
    const CachedRows row(ofConditions
            ? Database().run("select vbscript from tblkosscript")
            : Database().run("select vbscript from tblformscript where formadi=$1", {name.toStdString()}));
    const QString text = row.Text("VBSCRIPT").remove('\r');
    return ofConditions ? QString(text).replace("<br>", "\n", Qt::CaseInsensitive) : text;
}

void CheckMayEditScripts()
{
    if (!IsStillAdministrator())
        RaiseWarning(Msg(38004, "Only administrators can edit scripts."));
}

// Without a text the switch goes off: conditions would give no price any more.
static void WriteConditionScript(const std::string& text)
{
    if (text.empty()) {
        Database().run("delete from tblkosscript");
        Database().run("update tblcariparam set c_yedek3='H'");
        return;
    }
    Database().run("update tblkosscript set vbscript=$1", {text});
    Database().run("insert into tblkosscript select $1 where not exists (select 1 from tblkosscript)", {text});
}

static void WriteFormScript(const std::string& name, const std::string& text)
{
    if (text.empty())
        Database().run("delete from tblformscript where formadi=$1", {name});
    else
        Database().run("insert into tblformscript (formadi, vbscript) values ($1, $2)"
                       " on conflict (formadi) do update set vbscript=$2",
            {name, text});
}

bool SaveScript(const QString& name, const QString& read, const QString& text)
{
    CheckMayEditScripts();
    db::Transaction saving(Database());
    Database().run("lock table tblformscript, tblkosscript in exclusive mode");  // there may be no row to lock yet
    if (StoredScript(name) != read)
        return false;
    const std::string written = text.trimmed().isEmpty() ? "" : text.toStdString();
    if (name == ConditionScriptName)
        WriteConditionScript(written);
    else
        WriteFormScript(name.toStdString(), written);
    Database().run("select pg_notify($1, 'saved')", {kScriptChannel});
    saving.commit();
    ForgetParamQueries();
    return true;
}

bool ScriptIsSwitchedOn(const QString& name)
{
    return name == ConditionScriptName
        ? CachedRows(Database().run("select 1 from tblcariparam where c_yedek3='E'")).Found()
        : NeededSession().State().KorvanScriptSystemActive;
}

void SwitchScriptOn(const QString& name)
{
    CheckMayEditScripts();
    Database().run(name == ConditionScriptName
            ? "update tblcariparam set c_yedek3='E', c_yedek4='E'"  // 4: also for lines without further conditions
            : "update tblparam set scriptsystem='E'");
    ForgetParamQueries();
    NeededSession().ParamDoldur();
}
