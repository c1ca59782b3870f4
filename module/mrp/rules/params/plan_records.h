// How each stock is planned and supplied: the rows of ESNSTMAS and CARISTOK, read once for a run.
#pragma once
#include "module/mrp/rules/params/ids.h"
#include "platform/database/connection.h"
#include <QDate>
#include <QStringList>
#include <span>
#include <vector>

struct TEsnStmasRecord {   // a stock in one variant; the values of one without a row
    bool VAR = false;      // it has a row of its own
    bool MAMULMU = false;  // a product, which is made and not bought
    bool STOK_PLANLANACAK = false;
    bool OTOREC = false;               // produced together with what needs it
    double FORMUL_TOPLAMI = 1;         // pieces for which the quantities of its recipe hold
    double FIRE_ORANI = 0;             // 1.05 for a scrap of 5 percent
    double DAGITIM_ORANI_TOPLAMI = 0;  // the shares of all its suppliers
    TTextId STOK_SATICI_KODU = 0;      // who supplies what no other one does
};

struct TCariStokRecord {  // terms of a supplier for a stock; of a stock with all, or of a supplier for all stocks
    TStockKey stock;
    TTextId CARI_KOD = 0;
    double DAGITIM_ORANI = 100;  // percent
    double LOT_SIZE = 0, MINSIPARISMIKTARI = 0;
    double ASGARI_STOK = 0, AZAMI_STOK = 0;
    char SIPARIS_POLITIKA = 'K';
    int NAKLIYE_SURESI = 0;  // days
    char YUKLEME_PERIYOD_TIPI = 'G';
    int YUKLEME_GUNU = 0;
    QString EXTRAINFO;  // loading days as XML
    char HABER_PERIYOD_TIPI = 'G';
    double TEDARIK_SURESI = 0, TEDARIK_MIKTARI = 0;
    QDate BASTAR;  // from which day they hold
    int ONCELIK = 0;
    char KAPASITEPERYOTTIPI = 'A';
    double KAPASITE = 0;
    bool FASON = false, FASON_ISEMRI = false;
};

class TPlanKayitlariEngine {
public:
    using TRows = std::span<const TCariStokRecord* const>;

    // "ids" outlives it. ForIUP: for the plan of the machines, to which what is produced takes no time. With a list of
    // codes only these stocks are read, and the terms that hold for all stocks.
    TPlanKayitlariEngine(TTextIds& ids, bool ForIUP = false, const std::optional<QStringList>& StokKodlari = {});
    TEsnStmasRecord getEsnStmasRec(TStockKey stock) const;
    TRows getDetailRecord(TStockKey stock, TTextId CariKod) const;  // in all states that they had since BASTAR
    TRows getMasRecord(TStockKey stock);                            // its own terms; the usual ones when it has none
    TRows getCariList(TStockKey stock);                             // those of all its suppliers, and its own
    // ASGARI_STOK or AZAMI_STOK: as its own terms say, else those beside an account. Without a day the newest ones.
    double Limit(TStockKey stock, double TCariStokRecord::*limit, QDate day = {}) const;

private:
    struct TSupplyKey {
        TStockKey stock;
        TTextId account = 0;
        bool operator==(const TSupplyKey&) const = default;
    };
    struct THash {
        size_t operator()(const TSupplyKey& key) const noexcept
        {
            return std::hash<TStockKey>()(key.stock) * 31 + key.account;
        }
    };
    void ReadStocks(TTextIds& ids, const db::Cell& codes);
    void ReadTerms(TTextIds& ids, const db::Cell& codes, bool ForIUP);
    void Keep(TCariStokRecord record);

    std::unordered_map<TStockKey, TEsnStmasRecord> stocks;
    std::deque<TCariStokRecord> terms;
    std::unordered_map<TSupplyKey, std::vector<const TCariStokRecord*>, THash> bySupplier;
    std::unordered_map<TStockKey, std::vector<const TCariStokRecord*>> byStock;
};
