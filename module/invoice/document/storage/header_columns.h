// Header and its companion records to and from database rows.
#pragma once
#include "module/invoice/document/document.h"
#include <QJsonObject>
struct TCariMas;

// Header row. Reading also decodes the kind and the type; with Yedekkontrol the mark tells slips and transfers apart.
void ReadUstRecord(TXQuery& q, TUstBilgiler& Ust, bool Yedekkontrol);
TFatTip StoredType(TAltFat kind, int stored, QChar abroad);  // of TIPI and C_YEDEK6
void WriteUstRecord(TXQuery& q, TUstBilgiler& Ust, const TGnlFat& document);
void ReadFatuEkRecord(TXQuery& q, TGnlFatEk& Ek);  // notes row
void WriteFatuEkRecord(TXQuery& q, const TGnlFatEk& Ek, const TUstBilgiler& Ust);
void ReadEIrsEkRecord(TXQuery& q, TEIrsEkBilgiler& e);  // e-waybill row
void WriteEIrsEkRecord(TXQuery& q, const TEIrsEkBilgiler& e, const TUstBilgiler& Ust);
void ReadEIrsSablonRecord(TXQuery& q, TEIrsEkBilgiler& e);  // its template row

// What the row of an e-waybill and a template share: "column" gets each name with its member.
template <class Rec, class F> void CarrierColumns(Rec& e, const F& column)
{
#define COLUMN(name) column(#name, e.name)
    COLUMN(LICENSEPLATEID);
    COLUMN(CARRIERVKN);
    COLUMN(CARRIERNAME);
    COLUMN(CARRIERSUBCITY);
    COLUMN(CARRIERCITY);
    COLUMN(CARRIERCOUNTRY);
    COLUMN(CARRIERPOSTAL);
    COLUMN(DPERSON1FIRSTNAME);
    COLUMN(DPERSON1FAMILYNAME);
    COLUMN(DPERSON1TITLE);
    COLUMN(DPERSON1NID);
    COLUMN(DPERSON2FIRSTNAME);
    COLUMN(DPERSON2FAMILYNAME);
    COLUMN(DPERSON2TITLE);
    COLUMN(DPERSON2NID);
    COLUMN(DPERSON3FIRSTNAME);
    COLUMN(DPERSON3FAMILYNAME);
    COLUMN(DPERSON3TITLE);
    COLUMN(DPERSON3NID);
    COLUMN(DORSEPLAKA1);
    COLUMN(DORSEPLAKA2);
    COLUMN(DORSEPLAKA3);
#undef COLUMN
}

void ReadHalEkRecord(TXQuery& q, TGnlFatHalEk& h);  // produce-exchange row
void WriteHalEkRecord(TXQuery& q, const TGnlFatHalEk& h, const TUstBilgiler& Ust);
void ReadMuhtelifCari(TXQuery& q, TCariMas& Cari);  // customer without a card
void WriteMuhtelifCari(TXQuery& q, const TUstBilgiler& Ust);
// A field of the company's own has a column for each kind of document, which ends with the kind's letter: what came
// from another kind moves into that of this one.
QJsonObject OwnFieldsOfKind(QJsonObject fields, TAltFat kind);
void KulTanimSahaJsonAnahtarYaz(TUstBilgiler& Ust);  // puts the document's key into its user-field JSON
