// Serial numbers of stock movements.
#pragma once
#include <QHash>
#include <QString>
#include <vector>

// movement that it came with, and its row there; 0: none yet
struct TSeri_Rec {
    QString SeriNo;
    double Miktar = 0;
    int IrsInc = 0, SiraNo = 0;
};
class TSeriListesi : public std::vector<TSeri_Rec> {};
struct TSeriMiktar : QHash<QString, double> {};  // by serial number

TSeriListesi SerileriOku(int HareketKey);  // of a movement
// The oldest serials that its warehouse still has, until the quantity is reached. Returns what they cover
double SeriFifoAta(int HareketKey);
void SerileriKopyala(int KaynakKey, int HedefKey);  // to the other side of a transfer
