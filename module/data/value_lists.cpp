#include "module/data/value_lists.h"
#include "module/core/sql/literals.h"
#include "module/data/xquery.h"

static const QString kOpen = "\r(", kClose = ")\r";

bool IsMultiValueText(const QString& text) { return text.contains(kOpen) && text.contains(kClose); }

QString StripMultiValueMarks(const QString& text)
{
    QString plain = text;
    for (const QString& mark : {kOpen, kClose})
        if (const qsizetype at = plain.indexOf(mark); at >= 0)
            plain.remove(at, mark.size());
    return plain;
}

QString QuoteUnlessValueList(const QString& text) { return IsMultiValueText(text) ? text : QuotedSQLStr(text); }
