// The movements of a period that earn a premium. The user chooses whose and when, reads them, may leave some out, and
// has the premium calculated (premium_calculation.h) and paid (premium_invoice.h).
#pragma once
#include "module/costing/rules/premium/premium_calculation.h"

class TPrimHareketManager {
public:
    explicit TPrimHareketManager(const QString& PremiumCode) : PrimTanim(NeededPrimTanim(PremiumCode)) {}

    const TPrimTanim PrimTanim;
    QDateTime BaslangicTarih, BitisTarih;
    QString CustomerCode;     // whose movements count, and who the premium is for
    SqlPiece CustomerChoice;  // a condition on CASABIT: the movements of all those count. Empty: his alone
    std::vector<TPrimeEsasKalem> Kalemler;

    // Without those that the definition leaves out because they earned another premium
    void LoadData();
    void LoadData(const std::vector<int>& excluded);
    TPrimHareketManager ReadAgain() const;  // as it is now, without the movements that the user left out
    void KeepChoice(const std::vector<TPrimeEsasKalem>& before);  // leaves out what was left out of those
    // Refuses a customer whom the definition is not for
    void CheckCustomer() const;
private:
    void Read(const std::vector<int>& excluded);
    std::optional<std::vector<int>> given;  // the caller's own choice of what to leave out
};
