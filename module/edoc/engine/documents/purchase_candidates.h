// Received e-invoices that may become purchases: those that stand for nothing yet, were not refused, and cannot be
// refused any more.
#pragma once
#include <QDateTime>
#include <memory>
#include <vector>

struct TPurchaseCandidate {
    bool Secim = false;
    QString Goster;  // the words of the link that shows it
    QString GibFatirsNo;
    QString CariKodu;  // the supplier that the user has chosen; none: his tax number finds him
    QDateTime Tarih;
    QString SenderName, SenderVNo, Durum, ZarfId, Basim;
    int IncKeyNo = 0;  // of TBLEFATURA
    int SubeKodu = 0;
};
using TPurchaseCandidates = std::vector<std::unique_ptr<TPurchaseCandidate>>;

struct TPurchaseFilter {
    QDate first, last;
    QString officialNumber, taxNumber, name;  // the name may be a part of it
    bool everyBranch = false;
};
TPurchaseCandidates ListPurchaseCandidates(const TPurchaseFilter& filter);

QString PrintedText(int key);
// Empty when the card has that tax or identity number.
QString ObjectionToSupplier(const QString& customer, const QString& taxNumber);
