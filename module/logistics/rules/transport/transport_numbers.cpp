/*
 * Looks up the transport numbers of the session's branch and derives the next one of a series. The
 * lookups through FoundNumber serve both the proposal for a new transport and the controller that
 * checks the number at saving.
 */
#include "module/logistics/rules/transport/transport_numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/conditions.h"

// The first argument goes into the statement as SQL, so it must be a column or an expression from
// the code and no typed text.
static QString FoundNumber(const QString& what, const TFilterConditions& conditions)
{
    return CachedRows(Database().run(Sql("Select %1 N From TBLNAKLIYE Where SUBE_KODU = %2 And %3", SqlPiece{what},
                          NeededSession().Branch(), conditions.Text())
                                         .toStdString()))
        .Text("N");
}

bool TransportExists(const QString& number)
{
    return !FoundNumber("NAKLIYENO", TFilterConditions().Equal("NAKLIYENO", number)).isEmpty();
}

static QString HighestOfSeries(const QString& series, TFilterConditions conditions = {})
{
    // Max compares text; this finds the highest number because all have the same length.
    return FoundNumber("Max(NAKLIYENO)", conditions.Add(Sql("NAKLIYENO Like %1", series + '%')));
}

// Both directions share the numbers. Who is offered one that is in use would open that transport in place of a new one.
QString ProposedTransportNumber(QChar series, bool incoming)
{
    // A blank series starts from fifteen zeros, series A from A and fourteen zeros.
    const QChar first = series == ' ' ? QChar('0') : series;
    const QString start = first + QString(14, '0'),
                  ofDirection = series == ' '
        ? QString()
        : HighestOfSeries(first, TFilterConditions().Equal("GIRISCIKIS", incoming ? "G" : "C")),
                  next = NextNumber(ofDirection.isEmpty() ? start : ofDirection);
    // Say incoming ends at A...7 and outgoing at A...8. The next incoming one would be A...8,
    // which is in use, so the highest of both directions counts and A...9 is proposed.
    return TransportExists(next) ? NextNumber(HighestOfSeries(first)) : next;
}

TTransportNumber::TTransportNumber(const QString& number)
    : TDocNumberController(number, "NAKLIYE " + QString::number(NeededSession().Branch()))
{}

db::Bound TTransportNumber::UsedQuestion(const QString& number)
{
    return {"select 1 from tblnakliye where sube_kodu=$1 and nakliyeno=$2",
        {std::to_string(NeededSession().Branch()), number.toStdString()}};
}

// The first character is the series, and the direction plays no part.
QString TTransportNumber::GetLastNumber() { return HighestOfSeries(Number.left(1)); }
