// The serial numbers or lots of one line.
#pragma once
#include "module/core/sql/key_list.h"
#include <QDateTime>
#include <QHash>
#include <QString>
#include <vector>
class CachedRows;

struct TSeri_Rec {
    QString SeriNo{};
    double Miktar = 0;
    QString SeriAcik{}, SeriNo3{}, SeriNo4{};  // further numbers: the second one tells rows of one serial apart
    double Miktar2 = 0;
    QString SeriAciklama1{}, SeriAciklama2{}, Aciklama4{}, Aciklama5{};
    QDateTime SKT{};  // son kullanma tarihi: expiry date
    QString Barkod{};
    QString HucreKodu{};   // cell of the warehouse
    QChar GcKodu{};        // G in, C out
    int Yedek4 = 0;        // the waybill line that gets it back when the invoice goes
    int IrsInc = 0;        // the line that it was read from
    int SiraNo = 0;        // its row there; 0: none yet
    double Aktarilan = 0;  // what went on to an invoice; it isn't here any more
    bool operator==(const TSeri_Rec&) const = default;
};

class TSeriListesi : public std::vector<TSeri_Rec> {
public:
    using vector::vector;
    double Toplam() const;
};
TSeriListesi TakeSerials(TSeriListesi& from, double quantity);  // the first ones go; a lot is divided
struct TSeriMiktar : QHash<QString, double> {};                 // by serial number

TSeriListesi LoadLineSerials(int IncKeyNo);                         // by serial number
QHash<int, TSeriListesi> LoadLineSerials(const QList<int>& lines);  // one read; lines without serials are left out
TSeri_Rec SerialOfRow(const CachedRows& rows, int row);             // of a row with all columns of TBLSERITRA
