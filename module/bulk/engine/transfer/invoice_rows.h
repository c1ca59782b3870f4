// The invoices that a bulk export, import or cancellation works on, and what became of each.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/invoice/document/kinds.h"

enum TExportImportStatus : uint8_t {
    ieBeklemede,
    ieHatali,
    ieAktarildi,
    ieTamamlanmamis,
    ieCariBulunamadi,  // from here on a row cannot be chosen
    ieDepoKoduTanimsiz,
    ieProjeKoduTanimsiz,
    iePlasiyerTanimsiz,
    ieOzelKod1Tanimsiz,
    ieOzelKod2Tanimsiz,
    ieDeleted
};

struct TFaturaData {
    bool Secim = false;
    TAltFat Tip = afSFat;
    QString FatirsNo, CariKodu, CariIsim;
    QDateTime Tarih;
    double GenelToplam = 0;
    bool EFaturaCarisi = false;
    QString Durum{}, TipDisplay{}, CariTipDisplay{};  // as the lists show them
    QString KorvanBelgeNo{};                          // of the invoice that an import made
    QStringList FatHataList{};
    TExportImportStatus StatusFlag = ieBeklemede;

    bool Secilebilir() const { return StatusFlag < ieCariBulunamadi; }
    void SetStatus(TExportImportStatus status);  // only a row that waits or failed stays chosen
};
using TFaturaDataList = std::vector<std::unique_ptr<TFaturaData>>;

struct TInvoiceChoice {
    TAltFat kind = afSFat;
    TTextBounds numbers{}, customers{};
    TDateBounds dates{};
    QString restriction{};  // on FATANA, from the restriction builder
    bool withExports = true;
};
TFaturaDataList ListInvoices(const TInvoiceChoice& choice);  // of the session's branch, by date

struct TBulkCancellation {
    int successfulCount = 0, failCount = 0;
};
// Cancels the chosen ones, each in its own transaction. "goOn" hears of each beforehand, by its place.
TBulkCancellation DeleteDocuments(TFaturaDataList& invoices, const std::function<bool(int place)>& goOn);
