// What the files of the card object share.
#pragma once
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "platform/base/errors.h"

// A failure tells first in which step it happened.
void CardStep(const QString& step, const auto& work)
{
    try {
        work();
    } catch (const EAbort&) {
        throw;
    } catch (const std::exception& error) {
        RaiseWarning(step + "\r\n" + QString::fromUtf8(error.what()));
    }
}

inline CachedRows ReadRows(const std::string& sql, std::initializer_list<db::Cell> values)
{
    return CachedRows(Database().run(sql, values));
}
inline db::Cell DayCell(const QDateTime& day) { return TextCell(FormatDateStr(day)); }

inline std::shared_ptr<const CachedRows> CardParameters()  // of the branch
{
    auto parameters = GetCachedParamQuery(PRM_BANKA_SUBE);
    if (!parameters->Found())
        RaiseWarning(Msg(37, 2235, "The branch has no bank parameters."));
    return parameters;
}

// Holds a cash register until the commit if it has limits. False: it has none.
inline bool LockLimitedRegister(const QString& code)
{
    return ReadRows("select 1 from tblkasamas where sube_kodu=$1 and ksmas_kod=$2 and kontrolturu in ('E','L','G')"
                    " for no key update",
        {WholeCell(NeededSession().Branch()), TextCell(code)})
        .Found();
}

// The keys of the rows that were just written under a posting key, in their order. `rows` is a view and its condition.
inline std::vector<int> NewestKeys(const std::string& rows, const QString& key, size_t count)
{
    const CachedRows found = ReadRows("select inckeyno from " + rows + " order by inckeyno desc", {TextCell(key)});
    std::vector<int> keys;
    for (int i = int(count) - 1; i >= 0; i--)
        keys.push_back(found.Integer("INCKEYNO", i));
    return keys;
}
