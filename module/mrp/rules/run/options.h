// What a user chooses for a run of material planning. A screen fills it, or reads it back from the JSON text in which
// it was remembered, and hands it to TMRP1Process.
#pragma once
#include <QDate>
#include <QString>
#include <QStringList>
#include <optional>
struct TCapacityOptions;

enum TCumulationType : uint8_t { ctDay, ctWeek, ctMonth };
enum TIsemriPolitika : uint8_t { prmMiktarDegistirme, prmMiktarDusme };  // the quantity changes, or only becomes less
enum TMrpProcessSourceType : uint8_t { mpstMrp, mpstIUP, mpstDorbex };  // the planning screen, machines, other programs

struct TMRPProcessBaseOptions {  // of one kind of documents
    TCumulationType NewDocCumulationType = ctDay;
    int NewDocCumulationLength = 0;
    bool IhtiyacTarihiBuyuklerideGetir = false;  // also documents that are due after the need
    bool BelgeEslesmedeKumulasyonKontrol = false;
};
struct TMRPProcessSiparisOptions : TMRPProcessBaseOptions {};
struct TMRPProcessTalepOptions : TMRPProcessBaseOptions {};

struct TMRPProcessIsemriOptions : TMRPProcessBaseOptions {
    static TMRPProcessIsemriOptions Load();  // with the policies of the company's production

    bool IsemriTarihPolitika = false;
    TIsemriPolitika IsemriMiktarPolitika = prmMiktarDegistirme;
    bool RezervasyonBakiyeTakip = false;           // of materials that are reserved for a work order
    bool YayimlandiIsemrMiktarDegismesin = false;  // a published work order keeps its quantity, or its date
    bool YayimlandiIsemrTarihDegismesin = false;
    QStringList IsemriList;
    bool IsemirleriListedenGetirilsin = false;
};

struct TMRPProcessOptions {
    static TMRPProcessOptions Load();  // a new run, as the company's settings want it
    QString Serialize() const;
    // Nothing for an empty text and for null. Raises a warning for what is no JSON object.
    static std::optional<TMRPProcessOptions> Deserialize(const QString& AJsonString);

    // What the run itself looks at.
    QDate BasTar, Bittar;                   // none: from the first, or to the last need
    QString PlantCode;                      // none: all factories
    QString SecSirketListText;              // companies, one a line, whose balances count, too
    bool DetayliRapor = false;              // keeps for which product each material is needed
    bool MinStokBak = false;                // the least that is kept of a stock is needed, too
    bool MaxStokTamamla = false;            // and whoever is below it is filled up to the most
    bool BakKont = false, MamKont = false;  // what lies in depots counts: of materials, of planned products
    bool SipKont = false, IsEmKontrolCB = false, TalepKontrol = false;  // open orders, work orders, requests count
    QString IsEmNo__1, IsEmNo__2, IsEmHaricNo__1, IsEmHaricNo__2;       // only these work orders, and without these
    bool HasFamilySupport = false;                                      // plans a stock for all its variants at once
    bool YapKodKontrolEdilmesin = false;                                // and leaves out plans of single variants

    // What programs want that compare the proposals with existing documents. The run keeps some of it in its header.
    TMRPProcessSiparisOptions SiparisOptions;
    TMRPProcessTalepOptions TalepOptions;
    TMRPProcessIsemriOptions IsemriOptions;
    bool MamulIsemriMusSipKontrol = false, MamulSiparisMusSipKontrol = false, MamulTalepMusSipKontrol = false;
    bool YariMamulIsemriMusSipKontrol = false, YariMamulSiparisMusSipKontrol = false;
    bool YariMamulTalepMusSipKontrol = false;
    bool HammaddeIsemriMusSipKontrol = false, HammaddeSiparisMusSipKontrol = false;
    bool HammaddeTalepMusSipKontrol = false;
    bool MevcutYariMamulIsemriGuncelle = false, MevcutMamulIsemriGuncelle = false;
    bool MevcutSiparisGuncelle = false, MevcutTalepGuncelle = false;
    bool SiparisDengelemeVar = false, IsEmriDengelemeVar = false;
    bool EslesenMevcutBelgeMiktarlariArtirilsin = false;
    bool IsEmriRecKontrolEdilsin = false, IsemriRecMiktarArttirilsin = false;
    bool BaslangicTarihiOncesiBelgelerDahilEdilsin = false;
    bool PlanliMusSip = false;
    bool PreprocessMrp = false;
    double MrpId = 0;
    bool MrpPlanlariListedenGetirilsin = false;
    TMrpProcessSourceType MrpProcessSourceType = mpstMrp;
    bool CheckSupplierCode = false;
    bool HammaddeNdsMiktarValueDikkateAlinsin = false;
    const TCapacityOptions* CapacityOptions = nullptr;  // capacity is planned with it; the text does not hold them
};
