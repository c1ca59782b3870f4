// How far a document is, and what it was made of.
#pragma once
#include <cstdint>
class QString;
class TGnlFat;
struct TGnlKalem;
enum TAltFat : uint8_t;

// A document is stored while it is typed, or made of others, and finished when its totals are confirmed. Until then the
// rules of first entry hold, nothing is posted, and nobody is asked to approve it. Loading and saving alone move it on;
// a save does so with its commit.
enum class Stage : uint8_t { NotStored, Unfinished, Finished };
Stage StageOf(const TGnlFat& document);
bool IsStored(const TGnlFat& document);       // it has a header in the tables, for all that this object knows
QString FinishedAs(const TGnlFat& document);  // its number there, which may be corrected here; empty: it is unfinished

// Where the lines come from; the first one tells. Requests count as offers.
enum class Origin : uint8_t { ByHand, Orders, Waybills, Offers };
Origin OriginOf(const TGnlFat& document);
Origin OriginOf(TAltFat kind, const TGnlKalem& line);
Origin ConvertedFrom(const TGnlFat& document);  // as a whole: nobody is typing it here, and takes lines over
// A line keeps the waybill or the offer that it comes from. That of a waybill names the waybill itself.
// That of an invoice names no order where it only delivers what its waybill has brought for one.
QString NamedOrder(TAltFat kind, const TGnlKalem& line);
bool NamesItsSource(TAltFat kind, const QString& waybillNo);
QString SourceNumber(const TGnlFat& document, const TGnlKalem& line);  // the number of the order, waybill or offer
bool ReturnsGoodsOfInvoice(const TGnlFat& document, const TGnlKalem& line);
bool IsAgreedElsewhere(const TGnlFat& document, const TGnlKalem& line);  // its terms are those of its source
bool IsMadeOfDeliveries(const TGnlFat& document);                        // converted from orders or waybills
bool IsBeingMadeOf(const TGnlFat& document, Origin from);                // right now: nothing of it is stored

// Whoever makes a document in the place of a user says how in its Save (document.h): that belongs to one save, and is
// forgotten with its commit.
bool SaveLeavesUnfinished(const TGnlFat& document);  // somebody is still to go on in it and to confirm its totals
bool ConvertsWaybills(const TGnlFat& document);      // one by one, or in a bulk run
bool WaitsForItsUser(const TGnlFat& transfer);       // made for another branch, and not yet on its account

// It was read from the tables, not typed or made here: a form shows what stands there, and proposes nothing.
bool WasOpened(const TGnlFat& document);
