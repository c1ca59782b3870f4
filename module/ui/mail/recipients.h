// Who gets a mail or an SMS: the contacts of a customer (CARIEMAIL), or the users who asked to hear of a deed
// (KULEMAIL).
#pragma once
#include "module/ui/mail/operation_kinds.h"
#include <vector>

struct TMailList {  // one recipient; several addresses or numbers are parted by ";"
    QString ToAdr, CCAdr, PhoneNumber, AuthorizedPerson, ToName;
    QString SSOUserID, MobilNotifSSOUserID;
    QString DizaynBilgileri;                // XML: design_choice.h
    bool DosyaEkOlarakGonderilsin = false;  // the files that are archived with the document go along
    bool AsPrinted = false;                 // with the first design for mails, where there is one
    bool FromCard = false;                  // nobody named him for this: he is written to on request
};
inline const QString kMobileSeparator = "¨$~";  // in ToAdr: the users after it are told on their telephones

enum TKontrolTipi : uint8_t { tipEposta, tipSMS };

TMailList GetUserMailInfo(int user);                                        // empty for an unknown one
QString ResolveUserRecipients(const QString& users, TKontrolTipi channel);  // "3;7" gives their addresses or numbers
TMailList GetNotificationRecipients(TIcIslemTipi kind);
QString GetNotifiedUsers(TIcIslemTipi kind);  // its SSOUserID alone, for which no statement is sent

// The first active contact that takes the kind; empty without one.
TMailList GetCariEmailAddresses(const QString& customer, TDisIslemTipi kind, TKontrolTipi channel = tipEposta);
// All of them; none for e-mail while that is switched off.
std::vector<TMailList> GetCariEmailAddressesForDesign(
    const QString& customer, TDisIslemTipi kind, TKontrolTipi channel = tipEposta);
QString GetCariPdfPassword(const QString& customer);

// The files archived with a record, parted by ";". Those that lie in the database are put into temporary files;
// others must lie in the folder that the machine's setting "mail/attachments" names.
QString GetEvrakFileNames(const QString& key, int tableKind);
