// One cheque or note. Each member is the column of its name; the tables tell what they mean (suite/schema/tables).
#pragma once
#include <QDateTime>
#include <vector>
class CachedRows;

struct TCekSenetSatiri {
    QString SC_NO{}, SC_ALB_NO{}, SC_VERB_NO{};
    QDateTime SC_GIRTRH{}, SC_CIKTRH{}, VADETRH{};
    QString SC_VERENK{};
    QChar SC_YERI = 'P', SC_SONDUR = 'B';
    double TUTAR = 0;
    int DOVTIP = 0;
    double DOVTUT = 0;
    int YEDEK3 = 0;
    double FIRMADOVTUT = 0;
    QString PROJE_KODU{}, PLASIYER_KODU{}, RAPOR_KODU{}, RAP_KOD{}, REFKOD{}, CEKSERI{}, YEDEK5{};
    int YEDEK9 = 0;
    QChar GIRIS_BORDRO = 'H', ONAYTIPI = 'A';
    int ONAYNUM = 0;

    double Tutari() const { return YEDEK3 > 0 ? FIRMADOVTUT : TUTAR; }  // what accounts are credited with
};

std::vector<TCekSenetSatiri> CekSenetSatirlari(const CachedRows& Satirlar);
