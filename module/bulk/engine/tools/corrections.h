// What may be changed in a saved document without posting it again.
#pragma once
#include "module/invoice/document/kinds.h"
#include <QDateTime>

struct TCorrectedDocument {
    TAltFat kind;
    QString number, customer, description;
    QDateTime date;
    int type;  // TIPI
    QString PostingKey() const;
    QString IntegrationKey() const { return IsInvoice(kind) ? PostingKey() : QString(); }
};

// Of the session's branch. Purchase documents need their supplier; the number may lack its leading zeros.
std::optional<TCorrectedDocument> FindCorrectedDocument(
    TAltFat kind, const QString& number, const QString& supplier = {});
bool IsSalesperson(const QString& code);

// EKorvanWarning says why not: it is gone or locked, its day or its voucher's month is closed, there is no such
// salesperson.
void ChangeDescription(const TCorrectedDocument& document, const QString& description);
void ChangeSalesperson(const TCorrectedDocument& document, const QString& code);  // an empty one takes him away
