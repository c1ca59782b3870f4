// Changes of the recipes by which products are usually made. What the stocks' cards say follows: whether a stock is a
// product, or a part of one. Each change is whole by itself or a part of the open transaction, and looks at the recipes
// as they are once nobody else changes them.
#pragma once
#include <QString>
#include <vector>

void ReceteSil(const QString& MamKod, const QString& MamYapKod, bool fSuperRecete = false);  // true: in all variants
void ReceteKalemSil(int IncKeyNo);
void ReceteKalemleriKaydet(const std::vector<int>& AltRecIncKeyNo);  // lines of an alternative join the usual recipe

struct TReceteUstBilgi {
    QString MamKod, MamYapKod{};
    double ReceteToplami = 1;  // for so many products, in their first unit, the recipe has its quantities
    QString OtoRec{};          // E: is made together with what needs it; H; empty: stays as it is
    QString OlcuBr{};          // in which unit it is produced; empty: the first one
};
void KaydetUstBilgiler(const TReceteUstBilgi& header);
