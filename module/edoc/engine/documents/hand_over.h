// A received e-invoice is handed to a user of the company, who may get it by mail.
#pragma once
#include "module/edoc/engine/documents/document_row.h"
#include <QStringList>
#include <vector>

struct TReceivingUser {
    int KullaniciNo = 0, SubeKodu = 0;
    QString IsimSoyad, EPosta;
};
std::optional<TReceivingUser> FindReceivingUser(int number, bool everyBranch);  // else of the session's branch

void HandOverInvoices(const std::vector<TEDocumentRow>& invoices, const TReceivingUser& user);  // all or none
// One mail each, with the invoice as a page. Answers the numbers of those that did not go out.
QStringList MailInvoices(const std::vector<TEDocumentRow>& invoices, const QString& address, const QString& note);
