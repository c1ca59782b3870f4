// What the tables hold, for tests: settings are changed there, and rows are compared as text.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "platform/base/check.h"

inline void Set(const std::string& sql)  // of the company: the session reads its settings again
{
    Database().run(sql);
    ForgetParamQueries();
    NeededSession().ParamDoldur();
}

inline QString Rows(const QString& columns, const QString& from, const QString& order = "1")
{
    const QString sql = "select string_agg(concat_ws(' '," + columns + "), '; ' order by " + order + ") r from " + from;
    return CachedRows(Database().run(sql.toStdString())).Text("R");
}

#define SAME(got, expected) \
    if (const QString text = (got); text != QString(expected)) \
    std::printf( \
        "%d: got      %s\n%d: expected %s\n", __LINE__, qPrintable(text), __LINE__, qPrintable(QString(expected))), \
        failures++
