// Header and its companion records to and from database rows.
#pragma once
#include "module/invoice/document/document.h"

void ReadFatuEkRecord(TXQuery& q, TGnlFatEk& Ek);                                       // notes row
void WriteFatuEkRecord(TXQuery& q, const TGnlFatEk& Ek, const TUstBilgiler& Ust);       // notes row
// Header row
void WriteUstRecord(TXQuery& q, TUstBilgiler& Ust, TFlagler Flagler, const TGnlKalemler& Kalemler);
void ReadEIrsEkRecord(TXQuery& q, TEIrsEkBilgiler& e);                                  // e-waybill row
void ReadEIrsSablonRecord(TXQuery& q, TEIrsEkBilgiler& e);                              // its template row
void ReadHalEkRecord(TXQuery& q, TGnlFatHalEk& h);                                      // produce-exchange row
void KulTanimSahaJsonAnahtarYaz(TUstBilgiler& Ust);                                     // puts the document's key into its user-field JSON
