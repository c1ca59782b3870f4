// A failure request (arıza talebi): somebody reports that a machine or a resource needs maintenance. TTalepEngine
// (engine/requests.h) saves it, and makes an order of it.
#pragma once
#include "module/conditions/fields/own_fields.h"
#include "module/maintenance/rules/kinds.h"
#include "platform/base/dataset.h"

enum TTalepOnayi : uint8_t { toKontrolEdilmedi, toOnaylandi, toReddedildi };

struct TTalep {
    int INCKEYNO = 0;  // 0: new
    int ISLETME_KODU = 0, SUBE_KODU = 0;
    QString CODE;                      // its number; no other has it
    QString OWNER;                     // number of the user who reports it
    QString DESCRIPTION, STATUS{"0"};  // 0 no order, 1 an order, 2 its work is done
    QDateTime PREQDATE;
    QString KAYITYAPANKUL, DUZELTMEYAPANKUL;
    QDateTime KAYITTARIHI, DUZELTMETARIHI;
    QString CYEDEK1, CYEDEK2, STRYEDEK1, STRYEDEK2;
    int IYEDEK1 = 0, IYEDEK2 = 0;  // the second one is the template that its order will follow; 0: none
    double FYEDEK1 = 0, FYEDEK2 = 0;
    QDateTime DYEDEK1, DYEDEK2;
    int MAKINCKEYNO = 0, MAKTIP = mtMakine;
    QString DEPARTMAN;
    int KATEGORI = bekAriza, ONCELIK = 0;
    QString ARIZAKODU;
    int PERINCKEYNO = 0;  // the worker who reports it

    // Read alone: its order, names, and what was decided.
    QString CLC_EMIRBELGENO, CLC_BKM_ACIKLAMA;
    QDateTime CLC_BKMBASTARIH, CLC_BKMBITTARIH;
    QString CLC_DEMIR_KODU, CLC_DEMIR_ISMI, CLC_DURUM_KODU, CLC_DURUM_ACIKLAMA, CLC_ARIZA_ACIKLAMA, CLC_SICILNO,
        CLC_ISIM, CLC_OWNERNAME;
    int ONAY_DURUM = toKontrolEdilmedi;
    QString KONTROL_ACIKLAMA;
    QDateTime KONTROL_TARIHI;

    bool SELECTED = false;  // marked for a decision; not stored
    TUretCustCtrlItemArray KullaniciTanimliSahalar;

    static TTalep SatirdanOku(TDataSet& row);  // of FAILUREPREQUISITIONEKR
    void SatiraYaz(TDataSet& row) const;       // of TBLFAILUREPREQUISITION
};

QString TalepOncelikMetni(int priority);  // 0 to 2; empty for a number that is none

// The company's usual state of new maintenance orders; 0: it has none.
int GetVarsayilanBakimDurumu();

constexpr int ArizaTalepProgrami = 22, TalepKontrolProgrami = 24;  // who may open the second one decides on requests
