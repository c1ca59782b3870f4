// Maintenance orders are read, checked, saved and deleted here, and documents are made of the stocks that they use.
//
// No operation shows anything or raises for what the user can mend: its result tells what is wrong, and by its reason
// which field. A list holds what was read last, and follows what is saved and deleted; it is in the order of numbers.
// Give a copy of its records to save, never the records themselves.
#pragma once
#include "module/core/sql/literals.h"
#include "module/maintenance/rules/expense_lines.h"
#include "module/maintenance/rules/records.h"
#include "platform/base/value_types.h"
#include <functional>
class TUretKulTanSaha;

enum TBakimEmriKayitResultType : uint8_t { bekrtOk, bekrtNotOk };
enum TKayitResultMessageReasonType : uint8_t {
    rmrtNone,
    rmrtError,
    rmrtUnsuccessfulDBOpr,
    rmrtBakimEmriNo,
    rmrtMakKayKod,
    rmrtPerKod,
    rmrtIslemSayisi,
    rmrtBakimTipiDuruslu,
    rmrtBakBasTar,
    rmrtBakBitTar,
    rmrtIslemSiraNo,
    rmrtIslemKodu,
    rmrtIslemBitTar,
    rmrtIslemStoguSiraNo,
    rmrtIslemStoguStokKodu,
    rmrtIslemStoguBelgeAcilmis,
    rmrtIslemStoguMiktar,
    rmrtIslemStoguBirimFiyat,
    rmrtIslemPersoneliSiraNo,
    rmrtIslemPersoneliPersonelKodu,
    rmrtIslemStoguStokHarTipUyumu,
    rmrtIslemStoguStokHarStokDurumu,
    rmrtIslemStoguStokHarStokBakiye,
    rmrtKulTanSahaHata,
    rmrtEksikYetki
};

struct TBakimEmriKayitBelgesi {  // a document that was made
    TBakimEmriIslemStoguHareketTipi FBelgeTipi = shtBilgi;
    QString FBelgeNo, FStokKodu;
    double FMiktar = 0;
    QString FAciklama;
};

struct [[nodiscard]] TBakimEmriKayitResult {
    TBakimEmriKayitResultType FKayitResultType = bekrtOk;
    QString FMessageString;
    TKayitResultMessageReasonType FMessageReasonType = rmrtNone;
    std::vector<TBakimEmriKayitBelgesi> FKayitResultList;
    explicit operator bool() const { return FKayitResultType == bekrtOk; }
};

class TBakimEmriKayitEngine {
public:
    TBakimEmriKayitEngine();
    std::vector<TBakimEmri> BakimEmriList;
    std::vector<TBakimEmriIslemi> BakimIslemList;                      // of one order
    std::vector<TBakimEmriIslemStogu> BakimIslemStoklariList;          // of one operation
    std::vector<TBakimEmriIslemPersoneli> BakimIslemPersonelleriList;  // of one operation
    const bool CizelgelemeVarMi;                                       // work centres have a schedule
    // Off: the caller has a transaction, and rolls it back when a result is not good. For a new order he holds
    // TBakimNumaraKilidi, too.
    bool KorTransaction = true;
    bool AsksToDelete = true;  // off: the caller has a right of his own, as whoever rejects a request does
    const TUretKulTanSaha* KullaniciTanimliSaha = nullptr;  // the company's own fields, read with the orders
    std::function<bool(const TUretCustCtrlItemArray&)> OnKullaniciTanimliSahaBeforePost;  // false: they are not good

    void PrepareBakimEmriList(const SqlPiece& restriction = {});  // a condition on BE, the orders; empty: all
    void PrepareBakimIslemList(const TBakimEmri& pBakimEmri);
    void PrepareBakimIslemStoklariList(const TBakimEmriIslemi& pBakimIslemi);
    void PrepareBakimIslemPersonelleriList(const TBakimEmriIslemi& pBakimIslemi);

    // Null, or -1: it is not in the list.
    const TBakimEmri* FindBakimEmriByBakimEmriNo(const QString& pBakimEmriNo) const;
    int FindBakimEmriIndexByBakimEmriNo(const QString& pBakimEmriNo) const;
    int FindBakimEmriById(int pEmirId) const;
    const TBakimEmriIslemi* FindBakimIslemiBySiraNo(const QString& pSiraNo) const;
    int FindBakimIslemiIndexBySiraNo(const QString& pSiraNo) const;
    int FindBakimIslemStoguIndexBySiraNo(const QString& pSiraNo) const;
    int FindBakimIslemPersoneliIndexBySiraNo(const QString& pSiraNo) const;

    QString MyFloatToStr(double pValue) const;  // a quantity as the user reads it
    QString MyFiyatToStr(double pValue) const;  // a price

    // A record gets its key and its whole number when it is saved, and stays as it was when it is refused.
    TBakimEmriKayitResult BakimEmriKaydet(TBakimEmri& pBakimEmri);
    TBakimEmriKayitResult BakimEmriSil(const TBakimEmri& pBakimEmri);  // with all that belongs to it
    TBakimEmriKayitResult BakimIslemiKaydet(const TBakimEmri& pBakimEmri, TBakimEmriIslemi& pBakimIslemi);
    TBakimEmriKayitResult BakimIslemiSil(const TBakimEmri& pBakimEmri, const TBakimEmriIslemi& pBakimIslemi);
    TBakimEmriKayitResult BakimIslemStoguKaydet(
        const TBakimEmri& pBakimEmri, const TBakimEmriIslemi& pBakimIslemi, TBakimEmriIslemStogu& pBakimIslemStogu);
    TBakimEmriKayitResult BakimIslemStoguSil(
        const TBakimEmri& pBakimEmri, const TBakimEmriIslemStogu& pBakimIslemStogu);
    TBakimEmriKayitResult BakimIslemPersoneliKaydet(const TBakimEmri& pBakimEmri, const TBakimEmriIslemi& pBakimIslemi,
        TBakimEmriIslemPersoneli& pBakimIslemPersoneli);
    TBakimEmriKayitResult BakimIslemPersoneliSil(
        const TBakimEmri& pBakimEmri, const TBakimEmriIslemPersoneli& pBakimIslemPersoneli);
    // Of all operations in the list.
    TBakimEmriKayitResult UpdateBakimEmriIslemDurumu(const TBakimEmri* pBakimEmri, TBakimEmriIslemDurumu durum);

    // A document for each of the order's stock lines, all or none. They get its number.
    TBakimEmriKayitResult IslemStoguSatinAlmaTalebiAc(
        const TBakimEmri& pBakimEmri, std::vector<TBakimEmriIslemStogu>& pIslemStoguList);
    TBakimEmriKayitResult IslemStoguStokHareketiOlustur(
        const TBakimEmri& pBakimEmri, std::vector<TBakimEmriIslemStogu>& pIslemStoguList);
    // "STOCK: 2", of all that its operations are to take and is still in the warehouse
    QStringList CikisiYapilmayanStoklar(const TBakimEmri& pBakimEmri) const;

    // The lines of purchase invoices that can be booked as expenses of the order; those that are, are ticked. With a
    // day the others are of invoices that are no older, or of the same one.
    TBakimEmriMasrafFaturasiList GetBakimEmriMasrafFaturaList(
        const TBakimEmri& pBakimEmri, const QDateTime& since = {}) const;
private:
    const TNDSVal NDSVal;
    const TNDSOndalikTipi FNDSOndalikTipi;
};
