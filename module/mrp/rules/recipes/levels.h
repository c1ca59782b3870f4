// The one reader of recipes, for planning, capacity and documents. All products of a level are read with one statement,
// then the parts that are products themselves, until no recipe is missing.
#pragma once
#include "module/core/sql/literals.h"
#include "module/mrp/rules/params/ids.h"
#include "platform/database/connection.h"
#include <QDate>
#include <map>
#include <set>
#include <vector>

enum TInckeynoSource : uint8_t { isIsEmriRec, isStokUrm, isAltRec };  // of a work order, of the product, an alternative
enum TOprBilType : uint8_t { obtBilesen, obtOperasyon, obtHepsi, obtBilesenAndYanUrun };

struct TReceteKey {
    TStockKey product;
    int AltRecNo = 0;
    TTextId IsemriNo = 0;
    int UstReceteId = 0;  // of a work order: the line that brought the product in
    TTextId RevNo = 0;
    auto operator<=>(const TReceteKey&) const = default;
};

struct TCapacityReceteKalem {
    int IncKeyNo = 0;
    TTextId Mamul_Kodu = 0, MamYapKod = 0, MamAdi = 0, MamYapAcik = 0;
    TTextId ReceteYapKod = 0;  // the variant whose recipe it is; none: that of all
    TTextId Ham_Kodu = 0, HamYapKod = 0, HamAdi = 0, HamYapAcik = 0;  // a part, or an operation
    double Miktar = 0;                                                // for as many products as MamulFormulToplami
    char OprBil = 'B';                                                // B part, O operation, Y by-product
    double MamulFormulToplami = 1;
    bool MiktarSabitle = false;  // the same for any number of products
    TTextId OpNo = 0, MAM_OLCUBR1 = 0, HAM_OLCUBR1 = 0;
    bool MamulMu = false, OtoRec = false;  // the part has a recipe; it is made by itself when it is needed
    TTextId GEC_SON_SETNO = 0;             // the last revision of the line
    QDate GecTar{};                        // its day; none: it has none
    char GEC_SON_DURUM = 'E';
    double FireMik = 0, SabitFireMik = 0;
    char ALTERNATIF_POLITIKASI_MRP = 'H', DATPolitika = 'H', ACFPolitika = 'H', USKPolitika = 'H';
    double PLANLAMA_ORANI = 0;
    int ONCELIK = 0;
    bool OncelikDegissin = false;  // a document may ask for another priority
    int AltRecNo = 0, BILESEN_ALTERNATIF_KODU = 0, UstReceteId = 0;
    TTextId RevNo = 0;
    char StokMaliyet = 'S';
    TInckeynoSource InckeynoSource = isStokUrm;
    double MALIYET_YUZDESI = 0, PARENT_MALIYET_YUZDESI = 0;  // shares: 0.2 is a fifth of the first product
    TTextId ReceteSeviyesi = 0;                              // "1.2.3"
    double Opmik = 0, Setupsure = 0, Uretsure = 0, Gecissure = 0;
    TTextId Istkodu = 0;
    double IscilikMal = 0, DigerMal = 0, GenelMal = 0, OverlapMik = 0;
    TTextId Aciklama = 0, GecSonBilYapkod = 0, Gec_Son_Bilesen = 0;
    double Gec_Son_Miktar = 0;
    TTextId Opkodu = 0;
    int Kayit_Tarihi = 0;
    TTextId SarfMamul_Kodu = 0, Operasyon_Uak = 0, Son_Operasyon = 0;
    bool OnemliStok = true;
    double Istasyon_Kapasite = 0;
    int IsEmriRec_DepoKodu = 0;  // where a work order takes it from, and which serial
    TTextId IsEmriRec_SeriNo = 0;
    bool FiktifMi = false;  // the product is a phantom

    TStockKey Part() const { return {Ham_Kodu, HamYapKod}; }
    TStockKey Product() const { return {Mamul_Kodu, MamYapKod}; }
    TStockKey RecipeOf() const { return {Mamul_Kodu, ReceteYapKod}; }  // what is defined for that holds for it, too
};

struct TReceteQueueItem {  // a product whose recipe is to be read
    TReceteKey recipe;
    TTextId ReceteSeviyesi = 0;  // and the share of the line that brought it in; none: it stands at the top
    double MALIYET_YUZDESI = 0;
};

struct TReceteOptions {
    TOprBilType fReceteEngineOprBilType = obtHepsi;
    bool fReceteyeHammaddeGetir = true;  // parts without a recipe, too
    bool fRevizyonKontrol = false;       // lines as they are in the revision of their recipe
    QDate Gun{};                         // as they are on this day; none: lines that are to come are left out,
    bool ToCome = false;                 // unless their days are wanted, too
    bool OnlyAutomatic = false;          // goes on only to parts that are made by themselves
    bool OneLevel = false;
    bool Names = true;  // with names, notes, costs and the place in the tree: a run over thousands needs none of them
};

class TReceteSeviyeleri {
public:
    TReceteSeviyeleri(TTextIds& pIds, TReceteOptions pOptions) : ids(pIds), options(pOptions) {}
    void Clear();

    // What is known already is not read again. Parts of alternative recipes and of work orders that are made by their
    // usual recipe wait for the next reading of isStokUrm.
    void ReceteSeviyeGetir(TInckeynoSource table, std::vector<TReceteQueueItem> products);
    void ReceteSeviyeGetir(TInckeynoSource table, const SqlPiece& planned);  // sources.h

    using TLines = std::vector<TCapacityReceteKalem>;
    const TLines* Find(const TReceteKey& recipe) const;  // null: not read; empty: there is no such recipe
    const std::map<TReceteKey, TLines>& All() const { return recipes; }
    const std::set<TStockKey>& Products() const { return products; }
    bool IsInOrjinalReceteMamulleriList(TStockKey product) const { return usual.contains(product); }

private:
    void Queue(TReceteQueueItem product);
    void ReadQueue(TInckeynoSource table);
    void ReadLevel(TInckeynoSource table, const SqlPiece& source, const std::vector<db::Cell>& values);
    QString ReceteSQLHazirla(TInckeynoSource table, const SqlPiece& source) const;
    void PlaceInTree(TCapacityReceteKalem& line, int number) const;
    void Enter(TInckeynoSource table, TStockKey product);
    void Follow(TInckeynoSource table, const TCapacityReceteKalem& line);

    TTextIds& ids;
    const TReceteOptions options;
    std::map<TReceteKey, TLines> recipes;
    std::set<TStockKey> products, usual;           // with a recipe that was read; and not for an alternative alone
    std::vector<TReceteQueueItem> queue, waiting;  // of the next level; for the usual recipes
};
