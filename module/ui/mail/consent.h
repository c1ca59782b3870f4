// The register of the data protection law (KVKK): who has agreed to mail and SMS, and who has refused.
#pragma once
#include "module/ui/mail/recipients.h"
#include <QStringList>

class TIletisimIzinKontrol {
public:
    // Addresses are parted by ";". With `consentNeeded` one that the register does not know is blocked.
    TIletisimIzinKontrol(TKontrolTipi channel, const QString& to, const QString& cc, bool consentNeeded)
        : NewAdressStr(to), NewCCAdressStr(cc), channel(channel), consentNeeded(consentNeeded)
    {}
    void GetKontrolSonuc();  // reads the register; the texts then hold the permitted addresses

    QString NewAdressStr, NewCCAdressStr;
    QStringList InhibitedAdressList, InhibitedCCAdressList, GlobalInhibitedAdressList;
private:
    const TKontrolTipi channel;
    const bool consentNeeded;
};
