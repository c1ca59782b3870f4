// Assortments (asorti): sets of variants that are sold together. A set has one value of a first feature (A, a colour)
// and so many pieces of each value of a second one (B, the sizes).
#pragma once
#include <QDateTime>
#include <map>
#include <vector>

struct TBozdeger {
    QString Bozdeger, BozdegerAciklama, BozdegerKod, BozdegerKodAciklama;  // feature and value
    double SetMiktari = 0;                                                 // in one set
    double miktar = 0;                                                     // in all that were ordered
    QString Yapkod;                                                        // empty: this A value does not come in it
};

struct TAozdeger {
    QString Aozdeger, AozdegerAciklama, AozdegerKod, AozdegerKodAciklama;
    int fSetmik = 0;
    double ffiyat = 0, fDepoBakiye = 0;
    std::vector<TBozdeger> fbozdegerArr;  // one for each B value of the assortment, in the same order in all rows
    void UpdateMiktar();                  // after fSetmik was changed
};

struct TStokAsortiYapkod {
    TStokAsortiYapkod(const QString& stock, const QString& assortment);  // one statement
    void ReadBalances(int depot);                                        // in whole sets

    QString fStok_kodu, fAsorti_kodu;
    std::vector<TAozdeger> fAozdegerList;
};

class TAsortiHelperClass {  // reads each assortment of a document once
public:
    const TStokAsortiYapkod& Get(const QString& stock, const QString& assortment);
private:
    std::map<std::pair<QString, QString>, TStokAsortiYapkod> read;
};

// The sets that the warehouse holds after so many went out ('C') or came in.
double GetAsortiBakiye(
    const QString& stock, QChar direction, const QString& assortment, double sets, const QString& value, int depot);
