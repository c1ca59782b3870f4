// Who hears that a slip was cancelled.
#pragma once
#include "module/ui/mail/html_page.h"

struct TBordroIptalHaberi {
    int mdl = 9;
    QString BordroNo{};
    THTML Sayfa{};  // the mail: a table of its cheques or notes
};
TBordroIptalHaberi BordroIptalHaberi(int mdl, const QString& BordroNo);  // while its rows are there
void BordroIptaliDuyur(const TBordroIptalHaberi& Haber);  // log, mail, SMS and notification, after the commit
