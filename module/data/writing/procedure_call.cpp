/*
 * Builds a stored procedure call from marked parameters and runs it. ValueOf turns a marked text
 * into a value or NULL, and CallText adds the syntax of the database. For PostgreSQL, Call binds
 * the values beside the text; for the others it takes Text, which writes them in as literals. Run
 * checks database and procedure name before it sends what Call returns.
 */
#include "module/data/writing/procedure_call.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

TKSPCall::TKSPCall() { FXQuery.SetLogIfEnabled(true); }

void TKSPCall::SetParams(int index, const QString& marked)
{
    // Gaps are filled with empty texts, which count as NULL: index 2 on an empty list leaves 0 and
    // 1 empty. The index must not be negative.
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

static db::Cell ValueOf(const QString& marked)
{
    if (marked.isEmpty() || marked == "%")
        return {};
    // Text writes what follows "#" without quotes, so it has to be a number: "#-1.5" passes, "#1a"
    // throws.
    if (!marked.startsWith('$') && !(marked.startsWith('#') && IsNumber(QStringView(marked).mid(1))))
        throw std::invalid_argument("not a parameter of a procedure: " + marked.toStdString());
    return marked.sliced(1).toStdString();
}

static QString CallText(const QString& procedure, const QString& list, TDataBaseType kind)
{
    switch (kind) {
    case dtMsSQL: return "EXEC " + procedure + ' ' + list;
    case dtOracle: return "Begin " + procedure + '(' + list + "); End;";
    default: return "CALL " + procedure.toLower() + '(' + list + ')';
    }
}

qsizetype TKSPCall::Count() const
{
    qsizetype count = parameters.size();
    // "$a", "", "#3", "" counts 3: the gap in the middle keeps its place as NULL. A "%" at the end
    // is not empty and stays.
    while (count && parameters[count - 1].isEmpty())
        count--;
    return count;
}

db::Bound TKSPCall::Call(TDataBaseType kind) const
{
    if (kind != dtPostgreSQL)  // the driver cannot tell a number from a text
        return {Text(kind).toStdString()};
    db::Bound call;
    std::string places;
    for (qsizetype i = 0; i < Count(); i++) {
        // Three parameters give the places "$1,$2,$3", in the order of the values.
        call.values.push_back(ValueOf(parameters[i]));
        (places += i ? ",$" : "$") += std::to_string(i + 1);
    }
    call.sql = CallText(ProcedureName, QString::fromStdString(places), kind).toStdString();
    return call;
}

QString TKSPCall::Text(TDataBaseType kind) const
{
    QStringList list;
    for (qsizetype i = 0; i < Count(); i++) {
        const db::Cell value = ValueOf(parameters[i]);
        list += !value ? "NULL"
            : parameters[i].startsWith('#')
            ? parameters[i].sliced(1)
            : QuotedSQLStr(parameters[i].sliced(1));
    }
    return CallText(ProcedureName, list.join(','), kind);
}

void TKSPCall::Run()
{
    // The destructor runs on each way out, also when a check below raises, so the next call does
    // not inherit old parameters.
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
    FXQuery.Execute(Call(kind));
}
