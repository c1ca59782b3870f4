// A maintenance order (bakım emri): work on one machine or resource. Its operations (işlem) use stocks and workers.
//
// Records write their own rows, inside the caller's transaction, and raise what goes wrong. They check nothing:
// TBakimEmriKayitEngine (engine/orders.h) does, and is what screens and other engines save through.
#pragma once
#include "module/conditions/fields/own_fields.h"
#include "module/maintenance/rules/design_record.h"
#include "module/maintenance/rules/kinds.h"

struct TBakimEmri {
    int FInckeyNo = 0;  // 0: new
    QString FBakimEmriNo;
    TMakTip FMakTip = mtMakine;
    QString FKodu, FIsmi;  // of the machine or resource; read, never written
    int FMakKayId = 0;
    QString FBakimKodu;                    // of the template; read
    int FBakimId = 0;                      // the template that it follows; 0: none
    int FBakimTraId = 0;                   // the record that ties it to the template
    QString FPersonelKodu, FPersonelIsmi;  // read
    int FPersonelId = 0;                   // the worker who is responsible
    TBakimEmriDurumu FBakimEmriDurumu = bedrmIlkEmir;
    QDateTime FEmirTalepTarihi = QDateTime::currentDateTime();
    QDateTime FBakimBasTar, FBakimBitTar;
    QDateTime FPlanlananBasTar, FPlanlananBitTar;  // of its plan; read
    bool FDuruslu = false;                         // the machine stands still
    QString FArizaKodu, FArizaAciklama;            // the second one is read
    TBakimEmriKategorisi FBakimEmriKategorisi = bekDuzelticiOnleyici;
    QString FDurumKodu, FDurumAciklama;  // read
    int FDurumId = 0;                    // the company's own state
    QString FEmirAciklama, FBakimAciklama;
    TMakineBakimRefTip FBakimEmriRefTip = mbrtNone;  // what it was made from
    int FRefId = 0;
    TUretCustCtrlItemArray FKullaniciTanimliSahalar;  // the company's own fields
    int FOnayNum = 0;
    QString FTalepNo;      // the failure request behind it; read
    QChar FOnayTip = 'A';  // A: approved; read

    // The approval path that saving takes, which the user may have to choose: ask before the transaction begins. Empty:
    // nothing has to be approved.
    QString OnayYolu(bool silent) const;
    void SaveToDB(const QString& approvalPath = {});  // raises when somebody has deleted it
    void DeleteFromDB() const;
    QStringList GetLogKeyData() const { return {FBakimEmriNo}; }  // names it in locks and logs
    TMakBkmDnzRec GetMakBkmDesignRecord() const;                  // for its print
};

struct TBakimEmriIslemi {  // an operation
    int FInckeyNo = 0;
    QString FSiraNo;
    QString FIslemKodu, FIslemIsmi;  // read
    int FIslemId = 0;                // kind of work
    QDateTime FBasTarihi, FBitTarihi;
    TBakimEmriIslemDurumu FBakimEmriIslemDurumu = idAcik;
    QString FAciklama;
    TMakineBakimRefTip FRefTip = mbrtBakimEmir;
    int FRefId = 0;  // the order, or its maintenance record

    void SaveToDB();
    void DeleteFromDB() const;
};

struct TBakimEmriIslemStogu {  // a stock that an operation uses
    int FInckeyNo = 0;
    bool FSecim = true;  // chosen for a document
    QString FSiraNo;
    QString FStokKodu, FStokAdi;
    TBakimEmriIslemStoguHareketTipi FHareketTipi = shtBilgi;
    double FMiktar = 0, FBirimFiyat = 0;  // price -1: what it costs
    double FBakiye = 0, FAsgariStok = 0;  // in the warehouse of maintenance; read
    int FRefId = 0;                       // the operation
    QString FBelgeNo;                     // the document that was made of it; read
    QString FMasrafKodu;                  // cost centre of the machine, once a document was asked for

    void SaveToDB();
    void DeleteFromDB() const;
    void PrepareBakiyeAndAsgariStokInfo();  // reads balance and least stock
};

struct TBakimEmriIslemPersoneli {  // a worker
    int FInckeyNo = 0;
    QString FSiraNo;
    QString FPersonelKodu, FPersonelAdi;  // read
    int FPersonelId = 0;
    double FSaatlikBirimUcret = 0;
    int FRefId = 0;  // the operation

    void SaveToDB();
    void DeleteFromDB() const;
};
