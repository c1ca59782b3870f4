// What makes the variants of a configurable stock: its features with their values, and the variants that have a code.
#pragma once
#include <QStringList>
#include <map>
#include <vector>

struct TEsnOzKalemRec {
    QString DegerKod, DegerAcik;
    bool OnDegerMi = false;  // proposed
};

struct TEsnOzellik {
    enum TVeriTipi { Letter, Text, Whole, Number };
    QString Kod, Aciklama, OlcuBR;
    int VeriTipi = Text;
    bool Dinamik = false;  // values are typed, too
    bool Sutun = false;    // its values are the columns of a matrix
    std::vector<TEsnOzKalemRec> Kalemler;

    const TEsnOzKalemRec* Kalem(const QString& value) const;  // null: it has no such value
    QString NameOf(const QString& value) const;               // its description, else the value itself
};

using TVaryant = QStringList;  // one value for each feature, in their order

// Combinations are counted from 0 and worked out when they are asked for; the last feature varies fastest.
struct TEsnOzellikler {
    // Features in the order of the stock's profile. Settings may keep only the values that its codes use. False: none.
    bool StokKodunaGoreOzellikOku(const QString& stock);
    qint64 ToplamOzellikSayisi() const;  // of combinations; stops counting far beyond what a list can show
    TVaryant Kombinasyon(qint64 number) const;
    std::vector<TEsnOzellik> Ozellikler;
};

struct TKnownVariant {
    QString YapKod;
    double Bakiye = 0;
};
using TKnownVariants = std::map<TVaryant, TKnownVariant>;
// The variants of the stock that have a code, with their balances in a warehouse (0: in all). Where the company shares
// codes among stocks those count too, after the stock's own.
TKnownVariants ReadKnownVariants(const QString& stock, const TEsnOzellikler& features, int depot = 0);
