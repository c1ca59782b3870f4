// Windows of other areas that work on one document. The entry form knows when each applies and what follows it, and
// offers it from the moment that its area has entered it here:
//
//     static const TScreenEntry carbon{TDocScreen::CarbonFootprint, [](const TScreenCall& call) { ...; return false;
//     }};
#pragma once
#include "module/invoice/document/document.h"
struct TLineProposals;

enum class TDocScreen : uint8_t {
    None,

    // These may change the document in memory, and answer true when they did. After false the form takes back whatever
    // they left in it.
    CashRegisterReceipt,  // the receipt's fields of Ek
    MarketExpenses,       // FatHalEkBilgiler
    CarrierDetails,       // EIrsEkBilgiler
    IncentiveDetails,     // of Ek
    LinePackaging,        // the line's two GEKAP amounts
    LineTariffCode,
    LineTradeDetails,  // weights, descriptions and the FOB or CIF price in the line's detail
    ExchangeRate,      // of an exchange-difference invoice
    EDocumentChoice,   // fFatnoLinkedEfatnoId: the received e-document that this one stands for

    // These change nothing, and answer in the proposals of the call (line_proposals.h).
    LinesOfOthers,
    BulkUpdate,
    Recipe,
    MasterPlan,

    // These keep records of their own, or only show.
    ReturnMatching,  // fills "refunds", which go to the save
    QuickPayment,    // fills "payments", which go to the save; false: the user went back
    CustomsDetails,  // payment type, transport and packing list
    MachineDetails,  // of a line that has its row
    MedicineFromFile,
    MedicineFromTable,
    MedicineDetails,
    ShipmentDetails,
    OrderRevision,
    LineRevisions,
    LinkDetails,  // of the line, or without one of all
    OrderFulfilment,
    ProductionPlan,
    ImportPackaging,
    CarbonFootprint,
    DocumentFlow,  // key 'S' or 'Y': the header only names a dispatch or a loading order, with its delivery customer
    PriceDifference,
    CostDistribution,
    DuePrediction,
    CargoStatus,  // false: there is nothing to show
    MarketplaceCargo,
    ECollection,
    EArchiveView,    // key: of TBLEARSIV
    EDocumentView,   // key: of TBLEFATURA
    EWaybillAnswer,  // key: of the waybill's row in TBLEFATURA
    EWaybillDrafts,
    SendEDocument,
};

struct TScreenCall {
    TComponent* owner;  // after a save the form closes: this is then the form's owner
    TGnlFat& document;
    TGnlKalem* line = nullptr;  // the chosen one, from the menus of the lines
    bool editable = true;
    bool wanted = false;  // by the user, not by a step of the form: he sees the list whatever it holds
    int key = 0;
    TKartListe* refunds = nullptr;
    TLineProposals* proposals = nullptr;
    TKartListe* payments = nullptr;
    QStringList* done = nullptr;  // what the user reads after a save, in a sentence each
};
using TDocumentScreen = bool (*)(const TScreenCall&);

struct TScreenEntry {
    TScreenEntry(TDocScreen screen, TDocumentScreen open);  // null takes it out
};
bool HasScreen(TDocScreen screen);                            // true for None
bool OpenScreen(TDocScreen screen, const TScreenCall& call);  // false for one that is not there
