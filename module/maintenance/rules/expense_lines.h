// Lines of purchase invoices that are booked as expenses of a maintenance order. The engine lists them
// (TBakimEmriKayitEngine::GetBakimEmriMasrafFaturaList), the user ticks some, and ApplyChanges stores what changed.
#pragma once
#include <QDateTime>
#include <QString>
#include <vector>

struct TBakimEmriMasrafFaturasi {
    explicit TBakimEmriMasrafFaturasi(bool pSecim) : FSecim(pSecim), fSecimOrg(pSecim) {}
    int FLocalId = 0;        // place in the list, from 1
    bool FSecim, fSecimOrg;  // ticked now, and as it is stored
    QString FFaturaNo;
    int FFaturaSiraNo = 0;
    QDateTime FTarih;
    QString FCariKodu, FCariIsmi, FStokKodu, FStokIsmi, FYapKod, FYapAcik;
    double FTutar = 0;
    int FInckeyno = -1;  // of the stored row; -1: none
};

class TBakimEmriMasrafFaturasiList {
public:
    explicit TBakimEmriMasrafFaturasiList(int pBKMTALEP_ID) : fBKMTALEP_ID(pBKMTALEP_ID) {}
    std::vector<TBakimEmriMasrafFaturasi> fList;
    void ChangeAllSelection(bool pSelection);
    // All or nothing. It raises when a line is an expense of another order by now. Read the list again afterwards.
    void ApplyChanges();
private:
    int fBKMTALEP_ID;
};
