// A stock movement as cost vouchers see it, with its invoice, customer, project and stock: a row of HIZMETSTHAR or
// HIZMETMASRAFSTHAR.
#pragma once
#include <QDateTime>
#include <vector>
class TField;
class TXQuery;

struct THizmetSthar {
    // the movement
    int StharIncKeyNo = 0, StharSubeKodu = 0, StharDepoKodu = 0, StharFirmaDovTip = 0;
    QDateTime StharTarih;
    QChar StharHTur, StharEkalanNeden;
    double StharNF = 0, StharBF = 0, StharIAF = 0, StharMiktar1 = 0, StharMiktar2 = 0, StharMiktar3 = 0,
           StharNetTut = 0, StharBrutTut = 0, StharCevrim = 0, StharFirmaDovTut = 0, StharFirmaDovMal = 0,
           StharMalFIsk = 0, StharFatMiktar = 0, StharMalFazlasi = 0;
    QString StharPlasiyerKodu, StharEkalan, StharProjeKodu, StharEkalan2, StharMuhKodu, StharSipNum;
    // the customer and the project
    QString CariIsim, CariGrup, ProjeAciklama;
    // the invoice
    int FatuirsTipi = 0;
    QDateTime FatuirsTarih;
    QChar FatuirsFtIrsIp, FatuirsKod1, FatuirsKod2, FatuirsKDVDahil;
    double FatuirsBrutTutar = 0, FatuirsNetTutar = 0, FatuirsGenelToplam = 0, FatuirsSatIskT = 0, FatuirsMFazIskT = 0,
           FatuirsGenIsk1T = 0, FatuirsGenIsk2T = 0, FatuirsGenIsk3T = 0, FatuirsKDV = 0, FatuirsAltM1 = 0,
           FatuirsAltM2 = 0, FatuirsOTV = 0;
    QString FatuirsFatuNo, FatuirsCariKodu, FatuirsAciklama;
    // its notes
    QString FatuekAcik1, FatuekAcik2, FatuekAcik3, FatuekAcik4, FatuekAcik5, FatuekAcik6, FatuekAcik7, FatuekAcik8,
        FatuekAcik9, FatuekAcik10, FatuekAcik11, FatuekAcik12, FatuekAcik13, FatuekAcik14;
    // the stock's card
    double StSabitBirimAgirlik = 0;
    QString StSabitUreticiKodu, StSabitStokAdi, StSabitGrupKodu, StSabitIngIsim, StSabitOlcuBr1, StSabitOlcuBr2,
        StSabitOlcuBr3, StSabitStokKodu, StSabitKod1, StSabitKod2, StSabitKod3, StSabitKod4, StSabitKod5;

    // 'G' comes in, 'C' goes out, by the kind of the document; 'C' for a movement that was never read.
    QChar GetStharGCKod() const;
};

// Reads many rows of one query, whose columns may have a prefix. Raises for a missing column.
class THizmetStharReader {
public:
    explicit THizmetStharReader(TXQuery& rows, const QString& prefix = {});
    THizmetSthar Read() const;  // the current row
    void ReadInto(THizmetSthar& movement) const;
    // For a statement that joins such a view: "HS.STHAR_INCKEYNO AS HS_STHAR_INCKEYNO, ..."
    static QString Columns(const QString& table, const QString& prefix);
private:
    std::vector<TField*> fields;
};
