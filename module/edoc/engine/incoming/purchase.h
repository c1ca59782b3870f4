// The steps that the imports of invoices and of waybills have in common.
#pragma once
#include "module/edoc/engine/incoming/import.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/edoc/rules/codes/stock_units.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/posting/save/made_document.h"

struct TReceivedDocument {
    bool isEArchive = false;
    int key = 0;
    QString envelopeId, officialNumber, uuid, senderTaxNumber;
    UblNode root;
};
// None: there is no such row. Raises for a document of another kind.
std::optional<TReceivedDocument> ReadReceived(const QString& envelopeId, int key, bool isEArchive, UblKind kind);

// It has all that the entry form would ask for; else `missing` tells the user what to add.
bool CanSaveEDocComplete(TGnlFat& purchase, QString& missing);
bool ProjeKoduExists(const QString& project);
bool OzelKod1Exists(const PARAM& prm, const QString& code);

class TPurchaseInMaking {
public:
    // With its number, its dates and the codes that settings propose.
    TPurchaseInMaking(const TIncomingImport& job, const TReceivedDocument& received, TAltFat kind);
    TGnlFat& Document() const { return *purchase; }

    // These answer false after they have put the reason into the error list.
    bool Refuse(const QString& reason) const;
    bool TakeSupplier(const QString& code) const;  // but this one says nothing
    bool AcceptSupplier() const;                   // he may be locked; his salesperson is the purchase's
    bool ReadCards(const QStringList& stocks);

    TGnlKalem NewLine(const QString& stock, const TIncomingItem& item, const QString& variant) const;  // that was read
    // What nobody can count yet keeps the code as UnknownUnit, until somebody names its goods or their unit.
    TStatedUnit TakeUnit(const QString& code, TGnlKalem& line);
    double RateOf(int currency) const { return rateOf(currency); }  // as his paper names it, else of its day
    void TakeOwedCurrency(TGnlKalem& line) const { TakeCustomersCurrency(*purchase, line, rateOf); }
    void AddLine(TGnlKalem& line) const;
    // After everything that goes by the sender's lines: a mixed parcel is one of them. Ours holds lines for its goods,
    // too, which share its price. True: the totals are to be calculated again.
    bool OpenParcels() const;
    bool IsClosedParcel(const TGnlKalem& line) const;
    void CalculateTotals() const;
    // With a reason why it cannot be booked as it is, or without something that the form asks for, it waits for the
    // user. "before", "after" and "links" of what goes with it run beside the steps for its e-document.
    std::unique_ptr<TGnlFat> Save(QString missing, const TMadeDocument& with = {});
    std::unique_ptr<TGnlFat> Unsaved() { return std::move(purchase); }

private:
    void AddParcel(TGnlKalem& parcel) const;
    void LockReceived() const;
    void WriteBack() const;

    const TIncomingImport& job;
    const TReceivedDocument& received;
    std::unique_ptr<TGnlFat> purchase;
    QHash<QString, TGnlKalem> cards;  // an empty line for each stock
    const TRateOf rateOf;
    const TUnitCodeList units;
    QStringList unknownUnits;  // of their stocks
};
