// Where the lines of a document stand, and the statement that reads them.
#pragma once
#include "module/invoice/document/document.h"
#include "platform/database/connection.h"

const char* KalemGorunumu(TAltFat AltFat);       // view of the lines of a kind: the session's branch, except transfers
const char* KalemTablosu(TAltFat AltFat);        // the table below it: all branches
const char* KalemSahaEkTablosu(TAltFat AltFat);  // user-defined fields of lines; null: the kind has none

struct TKalemSorgusu {
    TAltFat AltFat = afSFat;
    TGnlFatNo No;
    TCariKodu CariKod;
    QChar Yedek;                 // document mark; none: any, for transfers any but X
    QString Secim = "*";         // columns, unless Tam is set
    QString Sube;                // none: as the view or table gives them
    QChar GCKod;                 // only lines of this side; none: all
    bool Tam = false;            // the whole line with stock card, notes, lock and warehouse name
    bool KalemDetay = false;     // with the line details
    bool SahaEk = false;         // with the user-defined fields
    bool FizikiTablo = false;    // all branches
    bool SubeFiltresiz = false;  // no branch for sales invoices, orders and offers
    bool Yalin = false;          // the line table alone
    bool IlkSatir = false;       // the first row only
    bool SadeceSart = false;     // only the condition, from " Where " on
};

// A whole line is read even when its stock card is missing. Columns that two of its tables have stand there a second
// time, with the prefix of their table: LineRow finds the right one.
void BuildKalemSelect(const TKalemSorgusu& Sorgu, QString& Sql);
// The same with its values beside it, between two pieces of text: "delete from X" and the condition, or a sort order.
db::Bound BoundLines(const TKalemSorgusu& wanted, const QString& before = {}, const QString& after = {});

// " And SUBE_KODU = n" for what belongs to the lines of a document; nothing where these stand in several branches.
bool IsForBranches(const TUstBilgiler& Ust);  // an order or offer for several of them
QString AndBranchOfLines(const TUstBilgiler& Ust);

inline constexpr char StockPrefix[] = "ST_", DetailPrefix[] = "KD_", NotesPrefix[] = "SA_";
