// Tells the users who asked for it that a received e-invoice was accepted or refused. Call it once the answer is sent.
#pragma once
#include <QDateTime>

struct TEmailItem {
    QString GibNo, SenderTaxNumber, SenderName;
    QDateTime Date;
};
void SendAppResponseNotification(const TEmailItem& invoice, bool refused);
