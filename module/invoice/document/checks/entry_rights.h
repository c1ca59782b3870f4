// What the user may do in the entry programs.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/invoice/document/document.h"

// Asks for the right, the date and a lock on the record (Anahtar; empty: none). Module -1 is the session's program.
// Where there is a list, it says why not, with the description after it.
bool CheckUserRight(int Modul, int Program, TProgramOperation Islem, const QString& Anahtar, const QString& Aciklama,
    const QDateTime& Tarih, THataForm* Hata);
// What the right is that somebody needs to change or delete the document: until its totals are confirmed he is still
// entering it, whatever he takes back, and whoever began it.
TProgramOperation RightFor(const TGnlFat& document, TProgramOperation deed);
QDateTime PostingDayOf(const TUstBilgiler& header);  // its own day, where it has no other
// For a document, on every day that it stands in the books: its own and the one on which it is posted. Those of a
// confirmed document are asked as they are stored, too, since it is taken out there. Whoever writes or deletes one asks
// here, and not for a single day. Changes and deletions are those of RightFor.
bool CheckDocumentRight(const TGnlFat& document, TProgramOperation Islem, const QString& Anahtar, THataForm* Hata,
    TProgramNo program = {-1, 0});
bool CheckDocumentRight(const TGnlFat& document, const TUstBilgiler& header, TProgramOperation Islem,
    const QString& Anahtar, THataForm* Hata, TProgramNo program = {-1, 0});  // with another header than its own
// For one that follows another deed by itself: nobody's right is asked, only those days.
bool CheckDocumentDays(const TGnlFat& document);
// Programs of module 1 that are rights of their own. Other products of the suite than the full one have none of them.
bool CheckRight110(TProgramOperation Islem, const QDateTime& Tarih = {});  // official numbers are not typed
bool CheckRight119(TProgramOperation Islem, const QDateTime& Tarih = {});  // copying customer orders
bool CheckRight120(TProgramOperation Islem, const QDateTime& Tarih = {});  // copying supplier orders
bool CheckRight137(TProgramOperation Islem, const QDateTime& Tarih = {});  // cancelling sent e-invoices
