// Mixed parcels (karma koli). A parcel is a line of the document, and so is each of its goods: these name it by its row
// (Koli_Inc; -1: a parcel itself) and share its price, but for those that have one of their own. What a parcel holds
// and costs is said here once, for typed lines, made documents and what comes back.
#pragma once
#include "module/invoice/lines/line_list.h"
#include <optional>
class TGnlFat;
class TXQuery;

// A line that was copied gets a row of its own. What a parcel holds names it by the old key, until the save gives it a
// new one.
inline void ForgetRow(TGnlKalem& line)
{
    if (!line.IsParcel())
        line.IncKeyNo = 0;
}

// Parcels are counted as such, in members of their own.
inline double& Goods(TGnlKalem& line) { return line.KoliStok ? line.STra_GCMIK2 : line.STra_GCMIK; }
inline double& FreeGoods(TGnlKalem& line) { return line.KoliStok ? line.KKMalF : line.STra_MALFISK; }
inline double Goods(const TGnlKalem& line) { return line.KoliStok ? line.STra_GCMIK2 : line.STra_GCMIK; }
inline double FreeGoods(const TGnlKalem& line) { return line.KoliStok ? line.KKMalF : line.STra_MALFISK; }

// An amount is taken off the free pieces of a line, too: each paid one becomes cheaper by so many times the amount.
inline double PiecesPerPaid(const TGnlKalem& line)
{
    const double paid = line.STra_GCMIK + line.Stra_Exportmik;
    return paid > 0 ? (paid + line.STra_MALFISK) / paid : 1;
}
// The amount was agreed for other pieces: each paid one costs as much as it did there, however many free ones go along.
void ShareAmount(TGnlKalem& line, double piecesPerPaid);
void TakePieces(TGnlKalem& line, double goods, double freeGoods);  // a part of what the line holds

bool IsOfVariants(const TGnlKalem& line);  // a parcel holds other goods in each of them

// Its price is a part of the parcel's, and follows that one.
inline bool SharesPriceOfParcel(const TGnlKalem& line) { return line.IsInParcel() && line.KoliPayi >= 0; }
bool EarnsTerms(const TGnlKalem& line);  // by its own quantity and price: goods in a parcel where the company wants it

struct TParcelPart {  // in one parcel; free: goods that come on top, beside those of free parcels
    double quantity = 0, free = 0;
};
TParcelPart PartOfParcel(const TGnlKalem& part, const TGnlKalem& parcel);
// The parcel is another one than before, when it held the right goods at the right prices: they go with its quantity,
// price, currency and discounts. Anew: as if it were typed now, so that lists and customer say again what goods of
// their own price cost, and how much of the parcel's price the others bear, unless its card does. Lists and cards are
// read once for all parcels of the document, when the first one needs them.
class TParcelFitter {
public:
    explicit TParcelFitter(TGnlFat& document);
    ~TParcelFitter();
    void Fit(const TGnlKalem& parcel, const TGnlKalem& before, bool anew = false) { Fit(parcel, before, anew, {}); }
    // Its price was changed apart from what it holds, which somebody may have corrected.
    void FitAgain(const TGnlKalem& parcel, bool isCorrected) { Fit(parcel, parcel, false, isCorrected); }
private:
    void Fit(const TGnlKalem& parcel, const TGnlKalem& before, bool anew, std::optional<bool> isCorrected);
    TGnlFat& document;
    std::unique_ptr<struct TParcelsRead> read;
};
void FitContents(TGnlFat& document, const TGnlKalem& parcel, const TGnlKalem& before);  // of one
// Somebody has priced the lines, each for itself. Where that has parted parcels from what they hold, it fits again.
void FitAllContents(TGnlFat& document, const std::vector<std::pair<const TGnlKalem*, TGnlKalem>>& before);
// What a parcel holds has got other prices, each at its own VAT: the parcel costs as much more, and each has its share
// of that.
struct TContentPrice {
    TGnlKalem* line;
    double before = 0;
};
void CostAsContents(TGnlKalem& parcel, const TGnlKalem& before, const std::vector<TContentPrice>& contents);
// The parcel of another document of this branch, and after it what it holds, at the prices of that one as this one
// says them; those of an invoice with what price differences have changed since.
struct TAgreedParcel {
    std::vector<TGnlKalem> lines;
    bool heldVat = false;  // its document's prices
};
TAgreedParcel AgreedParcel(TGnlFat& document, TAltFat kind, int key);
// What goods that come back had cost on that day: one piece of them, or one parcel with all that it holds.
double ReturnCost(TGnlFat& document, const TGnlKalem& line, const QDateTime& day, double quantity, int issue = 0);

// The state of an entry form whose editor holds a parcel: its contents go through the same editor.
struct TKarmaKoliForm {
    bool &FKalemEditeGirme, &FTranBaslatma;  // true while the contents are stored
    TGnlKalem &FGnlKalem, &FEskiKalem;       // the line in the editor, and as it was
    TGnlKalem*& FAktifKalem;                 // the line of the document; null: a new one
    TXQuery& EkrQ;                           // the rows of the lines
};

// New lines that are stored together or not at all; the row of the first is open already, and where that is the row of
// a line, it takes its place. The flag for a parcel is that of whoever stores them.
void StoreLinesTogether(TGnlFat& document, std::vector<TGnlKalem> lines, TAltFat orderKind, TKarmaKoliForm& form);
