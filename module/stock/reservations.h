// What production has set aside of a stock, and the work orders that documents serve.
#pragma once
#include <QStringList>
#include <map>

// there, less what work orders wait for
double GetUretimSerbestMiktar(const QString& StokKodu, const QString& YapKod, int DepoKodu);
// What is there for a line of a customer order: its own goods, and the free ones where the company lets orders take
// them
double MusSipRezerveMamulBakiye(
    const QString& StokKodu, const QString& YapKod, const QString& SipNo, int DepoKodu, int SipKont);
QString GetMgpMasId();  // of the last run of material planning; empty: there was none
// statement that gives up what a document, or one of its lines, has set aside for work orders
std::string IsEmriRezervSil(const QString& BelgeNo, int Sira = 0);

// ---- One work order

enum TIsEmriDurumu {
    iedUretim,      // how far it is produced, as far as the receipt has a say in it (I_YEDEK2)
    iedUretimHep,   // the same, whatever the receipt
    iedRezervasyon  // how far its materials are reserved
};
void UpdateIsEmriStatus(
    const QString& IsEmriNo, TIsEmriDurumu Durum = iedRezervasyon, const QString& UretSonFisNo = {});
double GetIsEmriKalanMiktar(const QString& StokKodu, const QString& YapKod, const QString& IsEmriNo);  // still to make
double GetIsEmriRezervKalan(const QString& StokKodu, const QString& YapKod, const QString& IsEmriNo);  // of a material

// The same for many materials at once, by stock and variant. What is missing is 0.
using TMaterialAmounts = std::map<std::pair<QString, QString>, double>;
TMaterialAmounts GetIsEmriRezervKalanlari(const QString& IsEmriNo);
TMaterialAmounts GetUretimSerbestMiktarlari(const QStringList& StokKodlari, int DepoKodu);

struct TSetMiktarSorgusu {
    QString IsEmriNo, StokKodu, YapKod{};  // the work order and its product
    int DepoKodu = -1;                     // -1: the depots of production
    bool EnAz = false;                     // as many as all materials allow; else the one that allows the most
    bool YoldakiDahil = true;              // with materials that are on their way
    bool TuketilenDus = true;              // less what was used and issued
};
double CalcIsEmriSetMiktar(const TSetMiktarSorgusu& Sorgu);  // products for which its materials are reserved
// Documents are held to these sets: URETIM / KONTROLSETMIKTAR names this company.
bool DocumentsCountSets();
