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

static QString Literal(const QString& marked)
{
    const QString value = marked.mid(1);
    if (marked.startsWith('$'))
        return QuotedSQLStr(value);
    if (marked.isEmpty() || marked == "%")
        return "NULL";
    bool number = false;
    value.toDouble(&number);
    if (!marked.startsWith('#') || !number || value.contains('n', Qt::CaseInsensitive))
        throw std::invalid_argument("not a parameter of a procedure: " + marked.toStdString());
    return value;
}

QString TKSPCall::Text(TDataBaseType kind) const
{
    qsizetype count = parameters.size();
    while (count && parameters[count - 1].isEmpty())
        count--;
    QStringList values;
    for (qsizetype i = 0; i < count; i++)
        values.append(Literal(parameters[i]));
    const QString list = values.join(',');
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
