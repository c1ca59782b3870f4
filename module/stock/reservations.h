// What production has set aside of a stock, and the work orders that documents serve.
#pragma once
#include <QString>

// there, less what work orders wait for
double GetUretimSerbestMiktar(const QString& StokKodu, const QString& YapKod, int DepoKodu);
// What is there for a line of a customer order: its own goods, and the free ones where the company lets orders take
// them
double MusSipRezerveMamulBakiye(
    const QString& StokKodu, const QString& YapKod, const QString& SipNo, int DepoKodu, int SipKont);
QString GetMgpMasId();  // of the last run of material planning; empty: there was none
// statement that gives up what a document, or one of its lines, has set aside for work orders
std::string IsEmriRezervSil(const QString& BelgeNo, int Sira = 0);
void IsEmriRezervasyonGuncelle(const QString& IsEmriNo);  // reads anew how far its materials are reserved
