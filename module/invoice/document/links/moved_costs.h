// Slips and transfers move goods at what these cost, and customers give them back at what their sale had cost. All that
// follows when this changes: a purchase comes late, is put right or deleted, or bears other expenses. What somebody has
// typed stays (IsMovedAtCost, TGnlKalemDetay::IadeMaliyeti).
#pragma once
#include <QDate>
#include <QStringList>
class TGnlFat;
class THataForm;

struct TFollowedCosts {  // for the user
    QStringList kept;    // documents that keep their costs, as their month is closed, and why
    QStringList posted;  // months that want to be posted again
};

// After the commit of whatever has changed the costs of these stocks from that day on. Each slip and transfer is saved
// by itself. Sales and issues change them, too, where another cost was mixed with that of older goods: who posts slips
// has those of all stocks follow before (without a stock).
TFollowedCosts FollowCosts(const QStringList& stocks, const QDate& since);
TFollowedCosts FollowCostsOf(const QList<int>& movements);  // rows of TBLSTHAR that cost something else by now
// For whoever writes or deletes rows of TBLSTHAR that belong to no document: inside his transaction, while they are
// there. The costs follow as soon as it is committed, once for all that it has changed, and the user is told.
void LetCostsFollow(const QString& rows);

// For whoever saves or deletes a document.
class TCostChange {
public:
    explicit TCostChange(TGnlFat& document);  // before it is written
    // After that; the costs follow as soon as it is committed, from the day of the "waybills" on that it bills beside
    // its lines.
    void Follow(const QStringList& waybills = {});
private:
    void Begin(const QDateTime& day);

    TGnlFat& document;
    QStringList stocks;
    QDate since;
};

// What a document's error list tells of that, for whoever saves it without its entry form.
QStringList CostsToldOf(const THataForm& errors);
