// A message session: add messages, then send them. Whoever adds one has checked the consent of its receiver.
#pragma once
#include "module/ui/sms/sms_bridge.h"

struct TSMSSending {
    bool VTKaydet = true;  // the messages get rows; answers are logged in any case
    bool ShowFrm = false;  // a window counts them
};

class SMSKopru {
public:
    SMSKopru(int module, int program, const QString& reference);
    // A date after the beginning of today is when the service is to send. Without an account: the branch's.
    void yeniMesajOturumu(const QDateTime& sendDate = {}, const std::optional<TSMSAccount>& account = {});
    void MesajOturumuAyarla(const QString& sessionId, const std::optional<TSMSAccount>& account = {});
    void ReferansEkle(const QString& key, const QString& value);
    // Adds nothing without a text or a number; raises for a number of another country.
    void MesajEkle(const QString& content, const QString& destination, int orderNo, const QString& code,
        const QString& person, QChar userType = {});

    // Sends what waits. Raises when one was not accepted, with the reasons; the next call sends those that were refused
    // or not reached. Inside a transaction the messages are handed on, and go out after its commit.
    void MesajlariGonder(TSMSSending how = {});
    // Writes the service's delivery reports of that time into SMSTRA, and answers their number.
    int MesajDurumSorgulaEx(const QDateTime& first, const QDateTime& last) const;
    int KontorSayisiAl() const;  // the credit that is left
private:
    void Send(TSMSSending how);
    void WriteRows(const QString& serviceSession);
    QString reference, sessionID;
    QDateTime sendDate;
    TSMSAccount account;
    TSMSBucket bucket;
};
