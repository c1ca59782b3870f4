// The documents behind the approvals that wait for the session's user: people know them by number, customer and amount.
#pragma once
#include <QHash>
#include <QString>

struct TWaitingDocument {
    QString Description;       // as the approval describes its record
    QString Number, Customer;  // empty: it is no document, but a slip, a transfer or the like
    double Amount = 0;
};
QHash<int, TWaitingDocument> WaitingDocuments(int user);  // by the number of the approval; one statement
