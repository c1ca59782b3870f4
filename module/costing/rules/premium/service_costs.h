// What a document paid for, above all the premium of a customer and a period: HIZMETMALIYETMAS, with a line for each
// group of products and the stock movements that earned it.
#pragma once
#include "module/costing/rules/distribution/operation_control.h"
#include "module/costing/rules/premium/premium_definition.h"

struct THizmetMaliyetTra {
    int IncKeyNo = 0;
    QString Kisit;  // the group in words
    double Tutar = 0;
    QString StokHareketList;  // "1201,-1305", see MovementKeys
};

struct THizmetMaliyetMas {
    int IncKeyNo = 0;
    QString PrimKodu, PrimAciklama, CariKodu, CariIsim;
    QDateTime BasTarih, BitTarih;
    // The document that pays it; of an order that was invoiced, its invoice
    QString KaynakFatura;
    TAltFat KaynakFaturaTipi = afSFat;
    double Tutar = 0;
    std::vector<THizmetMaliyetTra> Kalemler;

    double ToplamKalemTutari() const;
    // In the caller's transaction. It takes the place of what was calculated for the same premium, customer and period,
    // and is refused while the document of that one stands. Answers its key.
    int Insert() const;
    static void DeleteById(int key);  // with its lines
    static void DeleteOfDocument(const QString& number, const QString& customer, TAltFat kind);
    static void DeleteUnlessUsed(int key);  // all of it in one transaction; see RefuseWhileUsed

    // The movements behind the premiums that an invoice pays, itself or by its order: all but returns, and returns
    static std::vector<int> GetIadeHaricStokHareketList(const QString& invoice, const QString& customer, TAltFat kind);
    static std::vector<int> GetIadeStokHareketList(const QString& invoice, const QString& customer, TAltFat kind);
};

// Lists of movements are texts: keys with commas between them, those of returns with a minus.
std::vector<int> MovementKeys(const QString& list);  // returns are negative
QString MovementList(const std::vector<int>& keys);

struct TDonemAraligi {
    QDateTime BaslangicTarih, BitisTarih;
    bool EndOfTerm = true;  // there is no further period, and no dates
};

// The premiums of a definition that were calculated for a customer before, the newest first
class TOncekiPrimler {
public:
    // An empty selection (a condition on CASABIT): for this customer alone. Else for all of the selection, where his
    // movements took part, or anybody's when no customer is given.
    TOncekiPrimler(const TPrimTanim& definition, const QString& customer, const SqlPiece& selection = {});

    std::vector<THizmetMaliyetMas> Donemler;  // without their movements
    double ToplamKalemTutari() const;
    bool GetCalculationDateExistsInList(const QDateTime& day) const;
    TDonemAraligi NextDonemAraligi() const;
    TDonemAraligi GetNextDonemAraligiFromBasisStartDate(const QDateTime& first) const;
private:
    TPrimTanim definition;
};

// The other premiums of these days whose movements this one leaves out, if its definition wants that
std::vector<THizmetMaliyetMas> HaricTutulacakPrimler(const TPrimTanim& definition, const QString& customer,
    const QDateTime& first, const QDateTime& last, const SqlPiece& selection = {});

// What was calculated of a premium for any of these days, for whomever
std::vector<THizmetMaliyetMas> KesisenPrimler(const QString& premium, const QDateTime& first, const QDateTime& last);

bool GetPrimHesaplamasiYapilmis(const QString& premium);
// Why such a record cannot be deleted; without objections it can.
THizmetMaliyetMasOperationControlHistory DeleteControl(int key);
void RefuseWhileUsed(int key);                                                            // raises them, as one text
bool IsInvoiceTypeReturn(const QString& invoice, const QString& customer, TAltFat kind);  // it pays a premium
