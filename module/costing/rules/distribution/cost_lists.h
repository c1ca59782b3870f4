// What a cost voucher chooses from, the latest first. A filter is a condition on the columns of the view.
#pragma once
#include "module/core/sql/literals.h"
#include "module/costing/rules/distribution/cost_voucher.h"

enum TMaliyetDagitimAnahtarTipi : uint8_t { mdatHizmetPrim, mdatOther };  // premiums, or all services
inline const char* const MasrafGorunumu[] = {"HIZMETPRIMMASRAFSTHAR", "HIZMETMASRAFSTHAR"};

// Expenses that are not wholly spread, each with its rest to be spread
std::vector<TMaliyetFisTra> DagitilabilirMasraflar(TMaliyetDagitimAnahtarTipi kind, const SqlPiece& filter = {});
// Goods movements, which all take part and have no share yet
std::vector<TMaliyetFisSthar> DagitimHareketleri(const SqlPiece& filter);

struct TDagitimFisi {
    QString FisNo;
    QDateTime Tarih;
};
// The vouchers that spread a line of this invoice
std::vector<TDagitimFisi> BelgeyeAitDagitimFisleri(const QString& invoice, TAltFat kind, const QString& customer);
