// Cancelling a received slip: its cheques or notes go with all that was posted for them.
#pragma once
#include <QString>

// One transaction, or a part of the caller's. Mails and notices follow the commit. EKorvanWarning: one of them has left
// the portfolio, the day is closed, the customer is locked, or the slip has another number of rows than the user saw.
void AlindiBordroSil(int mdl, const QString& BordroNo, int GorulenSatir = -1);
