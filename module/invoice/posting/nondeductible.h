// Non-deductible expenses and the packaging contribution of one document.
#pragma once
#include "module/invoice/document/document.h"
struct TNDSVal;

class TKKEGManager {
public:
    explicit TKKEGManager(TGnlFat& gnlFat) : fat(gnlFat) {}
    bool IsMaliyetKalemFaturasi();                                                      // cost-item invoice
    bool IsGetAddKdvReflist(int index);                                                 // line qualifies
    void AddNormalKDV(int index, double KDVTutar);                                      // line's VAT
    void SetKKEGNormalKdv(int index, double value);                                     // changes it
    void AddAndCheckKalem(const QString& key, double fiyat, int kalemIndex, const TNDSVal& aNdsVal);// computes a line
    double GetGekapTutar() const;                                                       // packaging contribution
    double GetGekapAmbTutar() const;                                                    // its packaging part
    void GetGekapSatisMuhKod(QString& Hesap);                                           // its account: sales
    void GetGekapSatisIadeMuhKod(QString& Hesap);                                       // sales returns
    void GetGekapAlisMuhKod(QString& Hesap);                                            // purchases
    void GetGekapAlisIadeMuhKod(QString& Hesap);                                        // purchase returns
    void GetGekapSatisAmbMuhKod(QString& Hesap);                                        // packaging, sales
    void GetGekapSatisIadeAmbMuhKod(QString& Hesap);                                    // packaging, sales returns
    void GetGekapAlisAmbMuhKod(QString& Hesap);                                         // packaging, purchases
    void GetGekapAlisIadeAmbMuhKod(QString& Hesap);                                     // packaging, purchase returns
    QString GetNazimMuhKod(QChar Taraf) const;                                          // memorandum account, 'B' or 'A'
    double GetKKEGKDVsizToplam(int index) const;                                        // non-deductible amount without VAT
    double GetKKEGKdv(int index) const;                                                 // its VAT
    double GetKKEGNormalKdv(int index) const;                                           // full VAT of the line
    double GetKKEGOTVToplam() const;                                                    // special tax, document
    double GetKKEGOtv(int index) const;                                                 // special tax, line
private:
    [[maybe_unused]] TGnlFat& fat;
};
