/*
 * Loads and stores the one setting row that belongs to a path, a user and a decision letter within
 * the session's branch. Reading, deleting and rewriting all build on the same From and Where text,
 * so they address the same row. The enum positions are shifted by one on the way in and out, and
 * codes outside the enums fall back to a default.
 */
#include "module/ui/approval/behaviour.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"

// Positions 0 to 3 exist here; a bare cast of anything else would give a value that no case of a
// switch handles.
TWFDelegationType GetWFDelegationType(int position)
{
    return position >= 0 && position <= wfDelegateToDefine ? TWFDelegationType(position) : wfDelegateToNext;
}

TWFMailType GetWFMailType(int position)
{
    return position >= 0 && position <= wfmailRecordOwner ? TWFMailType(position) : wfmailNext;
}

// The text begins with From so that it can follow either a Select list or a Delete.
static QString OperatorRow(const QString& path, int user, QChar status)
{
    return Sql(
        "From TBLWORKPATHOPERATOR Where SUBE_KODU = %1 And MASPATHCODE = %2 And MASUSERCODE = %3 And STATUS = %4",
        NeededSession().Branch(), path, user, status);
}

QString TOperationalBehavior::Statement(const QString& path, int user, QChar status)
{
    return "Select * " + OperatorRow(path, user, status);
}

TOperationalBehavior TOperationalBehavior::Read(const QString& path, int user, QChar status)
{
    return FromRow(CachedRows(Database().run(Statement(path, user, status).toStdString())));
}

// The stored codes are the positions less one.
TOperationalBehavior TOperationalBehavior::FromRow(const CachedRows& rows, int row)
{
    // No row at this index gives the defaults of the struct.
    if (row >= rows.RowCount())
        return {};
    // A stored -1 becomes position 0, wfDelegateToNext, and a stored 2 becomes 3,
    // wfDelegateToDefine. A stored 3 would be position 4 and falls back to wfDelegateToNext.
    return {.MasPathCode = rows.Text("MASPATHCODE", row),
        .MasUsercode = rows.Integer("MASUSERCODE", row),
        .Status = rows.Flag("STATUS", ' ', row),
        .DelegationType = GetWFDelegationType(rows.Integer("DELEGATIONTYPE", row) + 1),
        .DelegatedUser = rows.Integer("DELEGATEDUSER", row),
        .Email = rows.IsOn("EMAIL", row),
        .EmailType = GetWFMailType(rows.Integer("EMAILTYPE", row) + 1),
        .EmailReceiver = rows.Integer("EMAILRECEIVER", row),
        .EmailDesign = rows.IsOn("EMAILDESIGN", row),
        .EmailDesignID = rows.Text("EMAILDESIGNID", row)};
}

void TOperationalBehavior::DoDeleteObjectFromDB() const
{
    Database().run(("Delete " + OperatorRow(MasPathCode, MasUsercode, Status)).toStdString());
}

void TOperationalBehavior::WriteObjectToDB() const
{
    // Subtracting one reverses the shift made in FromRow; both must change together. An empty
    // design id is stored as null.
    const QString insert = Sql("Insert Into TBLWORKPATHOPERATOR (SUBE_KODU, MASPATHCODE, MASUSERCODE, STATUS,"
                               " DELEGATIONTYPE, DELEGATEDUSER, EMAIL, EMAILTYPE, EMAILRECEIVER, EMAILDESIGN,"
                               " EMAILDESIGNID) Values (%1, %2, %3, %4, %5, %6, %7, %8, %9, %10, NullIf(%11, ''))",
        NeededSession().Branch(), MasPathCode, MasUsercode, Status, DelegationType - 1, DelegatedUser,
        Email ? 'E' : 'H', EmailType - 1, EmailReceiver, EmailDesign ? 'E' : 'H', EmailDesignID);
    // The delete has to come first: after the insert it would remove the new row too, as both have
    // the same key.
    const std::string statements[] = {
        ("Delete " + OperatorRow(MasPathCode, MasUsercode, Status)).toStdString(), insert.toStdString()};
    Database().runMany(statements);
}
