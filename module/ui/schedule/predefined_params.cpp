#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/scope.h"
#include "module/ui/schedule/predefined_table.h"

namespace predefined {
static QString Caption(int number) { return GetModuleMessageText(number, 38); }

static bool Holds(TRule rule)
{
    const TBasisClass& session = NeededSession();
    switch (rule) {
    case TRule::Always: return true;
    case TRule::Never: return false;
    case TRule::OtherFactories:
        return Database().run("Select 1 From URMSUBEDEPO Where FABRIKA_KODU <> '00000'")->rows();
    case TRule::Variants: return session.Company().EsnekYap;
    case TRule::Projects: return session.State().ProjeUygulamasiVar == 'E';
    case TRule::HeadOffice: return session.Company().MerkezMi;
    case TRule::TopWorkOrders: return GetCachedParamQuery(PRM_URETIM)->IsOn("USTISEMRIKULLANIMI");
    case TRule::DeliveryAccounts: return GetCachedParamQuery(PRM_SFATURA)->IsOn("FARKLI_TESLIM_YERI");
    case TRule::AverageCosts: return !QString("FL").contains(GetCachedParamQuery(PRM_STOK)->Flag("C_YEDEK3", 'A'));
    case TRule::HasBranches: return session.Company().MerkezMi && HasBranches();
    }
    return false;
}

static QString DefaultValue(const QString& written)
{
    if (!written.startsWith('@'))
        return written;
    const QDateTime now = QDateTime::currentDateTime();
    const int year = now.date().year();
    const QHash<QString, QString> values{{"@today", DateText(now)}, {"@time", now.toString("HH:mm")},
        {"@month", QString::number(now.date().month())}, {"@year", QString::number(year)},
        {"@yearStart", DateText(DateOf(year, 1, 1))}, {"@yearEnd", DateText(DateOf(year, 12, 31))},
        {"@companyYear", QString::number(NeededSession().State().SirketYili)},
        {"@ignoresLineDiscounts", EDocumentNetLines.IsOn() ? "True" : "False"}};
    return values.value(written);
}

static TLookUpParam LookUpOf(const TPicker& picker)
{
    TLookUpParam lookUp{.TableName = picker.table, .Restriction = picker.restriction};
    if (picker.ownBranch)
        lookUp.Restriction += " AND " + WhereXValue();
    for (const auto& [field, caption] : picker.columns)
        lookUp.AddLookUpColumn(field, Caption(caption));
    return lookUp;
}

static TScheduleTaskParam ParamOf(const QString& prefix, const TParam& row)
{
    TScheduleTaskParam param{.KEY = prefix + row.name,
        .VALUE = DefaultValue(row.value),
        .VCLControlName = row.control,
        .ValueType = row.type,
        .Description = row.caption ? Caption(row.caption) : row.text,
        .ENABLED = Holds(row.rule),
        .VCLControlPropName = row.property,
        .FilterParam = row.filter ? prefix + row.filter : QString(),
        .FilterFieldName = row.filterField};
    if (row.choices)
        for (const auto& [value, caption] : *row.choices)
            param.DefaultValues.emplace_back(QString::number(value), Caption(caption));
    if (row.choices == &InvoiceKinds && !GetCachedParamQuery(PRM_EFAT)->IsOn("IHRACAT"))
        param.DefaultValues.pop_back();
    if (row.picker)
        param.LookupParam = LookUpOf(*row.picker);
    return param;
}
}

void TScheduleTaskSettings::SetDefaultParams(int taskType, std::vector<TScheduleTaskParam>& params)
{
    const auto job = predefined::kJobs.find(taskType);
    if (job == predefined::kJobs.end())
        return;
    for (const predefined::TGroup* group : job->second.groups)
        for (const predefined::TParam& row : *group)
            params.push_back(predefined::ParamOf(job->second.prefix, row));
}
