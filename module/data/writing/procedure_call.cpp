#include "module/data/writing/procedure_call.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

TKSPCall::TKSPCall() { FXQuery.SetLogIfEnabled(true); }

void TKSPCall::SetParams(int index, const QString& marked)
{
    while (parameters.size() <= index)
        parameters.append(QString());
    parameters[index] = marked;
}

QString TKSPCall::GetParams(int index) const { return parameters.value(index); }

static bool IsNumber(QStringView text)
{
    const auto isDigit = [](QChar c) { return c >= '0' && c <= '9'; };
    if (!text.isEmpty() && std::ranges::all_of(text, isDigit))
        return true;
    bool number = false;  // with a sign, a point or an exponent
    std::ignore = text.toDouble(&number);
    return number && !text.contains('n', Qt::CaseInsensitive);
}

static void AppendLiteral(QString& list, const QString& marked)
{
    const QStringView value = QStringView(marked).mid(1);
    if (marked.startsWith('$'))
        list += QuotedSQLStr(value.toString());
    else if (marked.isEmpty() || marked == "%")
        list += "NULL";
    else if (marked.startsWith('#') && IsNumber(value))
        list += value;
    else
        throw std::invalid_argument("not a parameter of a procedure: " + marked.toStdString());
}

QString TKSPCall::Text(TDataBaseType kind) const
{
    qsizetype count = parameters.size();
    while (count && parameters[count - 1].isEmpty())
        count--;
    QString list;
    list.reserve(count * 12);
    for (qsizetype i = 0; i < count; i++) {
        if (i)
            list += ',';
        AppendLiteral(list, parameters[i]);
    }
    switch (kind) {
    case dtMsSQL: return "EXEC " + ProcedureName + ' ' + list;
    case dtOracle: return "Begin " + ProcedureName + '(' + list + "); End;";
    default: return "CALL " + ProcedureName.toLower() + '(' + list + ')';
    }
}

void TKSPCall::Run()
{
    struct Cleared {
        QStringList& all;
        ~Cleared() { all.clear(); }
    } cleared{parameters};
    if (!CompanyName.isEmpty() && CompanyName.compare(FXQuery.DataBaseName(), Qt::CaseInsensitive) != 0)
        FXQuery.SwitchMultiLogin(CompanyName);
    const TDataBaseType kind = FXQuery.DataBaseType();
    if (kind != dtOracle && FXQuery.DataBaseName().isEmpty())
        RaiseWarning(GetModuleMessageText(-1409));
    if (ProcedureName.trimmed().isEmpty())
        RaiseWarning(GetModuleMessageText(-1415));
    FXQuery.DDLStatement = true;  // the values are in place: a "$1" among them is text
    FXQuery.Execute(Text(kind));
}
