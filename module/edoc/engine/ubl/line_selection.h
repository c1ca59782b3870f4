// Which lines of a document its e-document shows, and what stands beside them in other tables.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"

bool IsSubCostLine(const TGnlKalem& line);  // freight, insurance and the like, entered as a line: it becomes a charge
bool IsOsbLevyLine(const TGnlKalem& line, const TEDocSettings& settings);  // it becomes a tax

bool HasQuantity(const TGnlKalem& line);  // a price difference or a service may have none
// In the main unit, with the free goods; of a parcel's own line the parcels; 1 for a line that has only an amount.
double MainQuantityOf(const TGnlFat& document, const TGnlKalem& line);

struct TKalemSiraInfo {
    int fKalemIndex = 0;  // in the document, from 0
    int fEfatIndex = 0;   // in the e-document, from 1
};
std::vector<TKalemSiraInfo> CollectLineInfo(const TGnlFat& document, const TEDocConversion& conversion);  // those shown

// Each of these reads for all lines with one statement, or two; the keys are the lines' IncKeyNo.
template <class Record> using TRecordsByLine = QHash<int, std::vector<Record>>;

struct TIDISInfo {
    QString fSevkiyatNo, fEtiketNo;
};
TRecordsByLine<TIDISInfo> LoadIdisDetails(const TGnlFat& document);
QStringList IdisShipmentNumbers(const TGnlFat& document, const TRecordsByLine<TIDISInfo>& details);  // each once

struct TIlacInfo {
    QString FUrunNo, FPartiNo, FSiraNo;
    QString FSonKulTar, FUretTar;  // expiry and production, yymmdd
    int fAdet = 1;
};
TRecordsByLine<TIlacInfo> LoadDrugDetails(const TGnlFat& document);  // raises for a record that lacks a field

struct TYatirimTesvikInfo {
    QString fMakineID, fMakineSeriNo;
};
TRecordsByLine<TYatirimTesvikInfo> LoadIncentiveMachines(const TGnlFat& document);

QStringList StockCodesOf(const TGnlFat& document);                   // each once
QHash<QString, QString> CustomerItemCodes(const TGnlFat& document);  // the customer's own codes, by stock code

// Identifications of an Item, for invoices and e-waybills alike. Each raises when the line lacks what it needs.
void AddMarketIdentifications(UblNode item, const TGnlKalem& line, THalFatTip kind);  // tag number and owner
void AddDrugIdentifications(UblNode item, const TGnlKalem& line, const std::vector<TIlacInfo>& records);
void SetIdisIdentifications(UblNode item, const std::vector<TIDISInfo>& records);  // in the place of all others
void BuildAdditionalItemIdentification(UblNode item, const TDesignValues& design, int line, bool isTechnologySupport);
