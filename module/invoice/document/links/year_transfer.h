// A new company begins with each fiscal year. E-documents that come around its first day belong to one of the two.
#pragma once
#include <QDateTime>

// eddDevirYapilmis: this company's year is over; eddMaliBaslangic: it has not begun
enum TEfatDevirDurum : uint8_t { eddOK, eddDevirYapilmis, eddMaliBaslangic };
struct TEfaturaDevirManager {
    QString LoginSirket, DevirHedef, DevirKaynak;  // this company, the one after it, the one before it
    TEfatDevirDurum DevirDurum = eddOK;
    QDateTime DonemBaslangicTarihi;
    QString UyariMesaji() const;  // for the user; empty when all is well
};
TEfaturaDevirManager YilDevirKontrol(const QDateTime& Simdi = QDateTime::currentDateTime());
