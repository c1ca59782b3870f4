// The four kinds of cheques and notes. A kind is known by its module: 7 notes received, 8 own notes, 9 cheques
// received, 10 own cheques.
#pragma once
#include "module/core/sql/literals.h"

enum : int { mdMusteriSenet = 7, mdBorcSenet = 8, mdMusteriCek = 9, mdBorcCek = 10 };

// GIRILDIGIYER: how a cheque or note came here. The forms of slips leave those alone that were carried over.
constexpr int CarriedOver = 1, EnteredOnSlip = 2;

constexpr bool SenetMi(int mdl) { return mdl == mdMusteriSenet || mdl == mdBorcSenet; }  // else a cheque
QString CekSenetTabloAdi(int mdl);                // "MCEK"; empty for another module
QString ParcalamaTabloAdi(int mdl);               // "MCEKPARCA"
QString CekSenetTablosu(const QString& ModulNo);  // "TBLMCEK", of all branches
int CekSenLogTuru(int mdl);                       // TURU of CEKSENLOG: 1 MCEK, 2 MSEN, 3 BCEK, 4 BSEN
QChar CariHareketTuru(int mdl);                   // E, F, G, H: what the customer's movement is
// What happened, for the movements' descriptions: 1 to 4 for notes, 5 to 8 for cheques; 3 and 7 speak of a slip.
QString IslemTipiAciklama(int IslemTipi, const QString& Yoksa = {});

// Keys of what they post. Everything that a received slip writes begins with its first 18 characters, whoever gave it.
QString BordroAnahtari(int mdl, const QString& BordroNo, const QString& VerenKod);
QString BordroAnahtarBasi(int mdl, const QString& BordroNo);
SqlPiece BordroAnahtariGibi(int mdl, const QString& BordroNo);   // "Like ...", after a column of keys
SqlPiece BordroHareketKosulu(int mdl, const QString& BordroNo);  // on TBLCAHAR: its movements in the session's branch
// On the table of the kind as P: its slip has credited the customer with it, by itself or with all of the slip, and
// that is approved.
SqlPiece AlacakYazmisKosulu(int mdl, const QString& CariKod);
QString CekSenetAnahtari(int mdl, const QString& ScNo, const QString& VerenKod);  // of a single one
