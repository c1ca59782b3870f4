// A company of one's own: what an invoice needs to know of it, and its first user.
#pragma once
#include "module/core/session/login.h"
#include <QString>

struct TNewCompany {
    QString ShortName;  // as the login lists it; its schema bears the same name in small letters
    QString Title, TaxNumber, TaxOffice, Address, District, City, Phone, Email;
    QByteArray Logo;  // a PNG or JPEG file; empty: none
    QString Series = "A";
    QString EDocumentSeries;  // two letters, to which the kind of document adds a third; empty: it sends no e-documents
    QString User, Password;   // the administrator
};

// "Çınar Gıda A.Ş." gives "CINAR_GIDA": letters, digits and underscores, which need no care in any statement.
QString ShortNameOf(const QString& title);
struct TNewCompanyFault {
    QString TNewCompany::*where;
    QString why;
};
std::optional<TNewCompanyFault> FaultOf(const TNewCompany& company);  // the first thing that is missing or wrong
// Where companies have their books already, the next is opened by an administrator of one of them: EKorvanWarning for
// everybody else. The demo companies do not count, since their passwords are known.
void DemandCompanyRight(const TLoginRequest& who, const db::Login& database);
// In the database of the login. EKorvanWarning when it cannot be made; nothing of it stays then.
void CreateCompany(const TNewCompany& company, const db::Login& database);
QByteArray ReadLogo(const QString& file);  // EKorvanWarning for one that no print design could show
