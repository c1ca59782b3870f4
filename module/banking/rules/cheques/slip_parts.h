// A slip that is shared out among several customers: its parts, as MCEKPARCA and its like hold them.
#pragma once
#include <QDateTime>
#include <optional>
#include <vector>

inline const QString SharedOutCode = "PARCA";  // RAP_KOD of its cheques that have no report code of their own

struct TParcalama {
    QString CariKod{}, Aciklama{};
    QChar Tip = 'T';  // T in lira, D in a foreign currency
    int DovTip = 0;
    double DovTut = 0, Tutar = 0;
    QString Proje_Kodu{};
    QString CekSenNo{};   // the cheque or note that it belongs to, if any
    QDateTime VadeTrh{};  // and when that falls due
    QString Cari_Acik{};  // description of the customer's movement
    QString Plasiyer_Kodu{};
    bool operator==(const TParcalama&) const = default;
};
using TParcalamaList = std::vector<TParcalama>;

// Of the session's branch, in their order.
TParcalamaList ParcalamaYukle(int mdl, const QString& BordroNo);
bool ParcalamaVarMi(int mdl, const QString& BordroNo);
void ParcalamaSil(int mdl, const QString& BordroNo);
QString ParcalamaSilme(int mdl, const QString& BordroNo);  // its statement, for a caller's own batch
void ParcalamaEkle(int mdl, const QString& BordroNo, const TParcalamaList& Parcalar);

struct TParcalanacak {  // a slip that can be shared out
    int mdl = 9;
    QString belgeno{};
    bool SadeceTL = false;  // its kind is kept in lira alone
    int DovTip = 0;         // currency of all its cheques, 0 lira
    double Tutar = 0, DovTut = 0;
};
std::optional<TParcalanacak> ParcalanacakBordro(int mdl, const QString& BordroNo);  // nothing: of several currencies
