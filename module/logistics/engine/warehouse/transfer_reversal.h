// A transfer between two depots of the branch, the other way round.
#pragma once
#include <QDateTime>
class THataForm;

QString LocalTransfers();  // of this branch: a condition on TBLFATUIRS
bool IsLocalTransfer(const QString& number);
// Saves it under the next number of the same series, which is the answer. Empty: it was not saved, and the list says
// why. The transfer itself stays as it is.
QString ReverseLocalTransfer(const QString& number, const QDateTime& day, THataForm& errors);
