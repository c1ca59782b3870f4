// Small things that the files of the line editor share. Layouts leave controls out: each of these passes over one that
// is missing.
#pragma once
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/feed/shared_reads.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/lines/line_in_hand.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

namespace line_editor {
inline QString Message(int number) { return GetModuleMessageText(number, 1); }
inline bool IsInvoiceOrWaybill(TAltFat kind) { return kind <= afAIrs; }
inline bool IsTrade(TAltFat kind) { return IsInvoiceOrWaybill(kind) || IsOrder(kind) || IsRequestOrOffer(kind); }

// Its price and terms are those of the invoice that it came with.
inline bool ReturnsInvoice(const TGnlFatFrm& f)
{
    return IsReturn(f.GnlFat->Ust.Tipi) && !f.FGnlKalem.KalemDetay.IadeFaturaNo.isEmpty();
}

// Most waybills come without prices: what they leave open is asked of card and lists.
inline bool SentWithoutPrice(const TGnlFatFrm& f)
{
    const TGnlKalem& sent = f.FEskiKalem;
    const bool named = sent.STra_KOD != kTemporaryStock;  // it has got a price with its name
    return f.AltFat == afAIrs
        && (named ? sent.KalemDetay.GelenFiyat == 0 : sent.STra_BF == 0 && sent.STra_DOVFIAT == 0);
}

// The goods of a received line get their name, or another one.
inline bool NamesSentGoods(const TGnlFatFrm& f)
{
    return f.FEskiKalem.STra_KOD == kTemporaryStock
        || (!f.OtherSize && f.LineCodeChanged(f.FGnlKalem.STra_KOD) && CameWithEDocument(*f.GnlFat, f.FEskiKalem));
}

// What their supplier has asked for stays.
inline bool StaysAsSent(const TGnlFatFrm& f)
{
    return NamesSentGoods(f) && (f.FEskiKalem.STra_KOD == kTemporaryStock || !SentWithoutPrice(f));
}

// What it takes of an order, without free goods.
inline double GoodsOf(const TGnlKalem& line)
{
    return line.KoliStok ? line.STra_GCMIK2 : line.STra_GCMIK + line.Stra_Exportmik;
}

// Nobody types the price 0 into an invoice. It comes with the goods.
inline bool CameForNothing(const TGnlFatFrm& f, const TGnlKalem& line, bool priceTyped)
{
    return MayCostNothing(*f.GnlFat, f.FEskiKalem) || (!priceTyped && MayCostNothing(*f.GnlFat, line));
}

// A value of the line being typed.
inline TField& Column(TXQuery& row, const char* column) { return row.FieldByName(column); }
inline double NumberIn(TXQuery& row, const char* column) { return row.FieldByName(column).AsFloat(); }
inline int IntegerIn(TXQuery& row, const char* column) { return row.FieldByName(column).AsInteger(); }
inline QString TextIn(TXQuery& row, const char* column) { return row.FieldByName(column).AsString(); }
}

// the values that the editor shows otherwise than the table holds them
void ShowTypedValues(TXQuery& row, const TGnlKalem& line);
void ShowLine(TGnlFatFrm& f, const TGnlKalem& line);  // in the row that is being edited
// One that was refused while others were stored with it: as it was typed, for another try. index: -1 for a new line
void ShowDetails(TGnlFatFrm& f, const TGnlKalem& line);  // the fields that no column feeds
void ShowRefusedLine(TGnlFatFrm& f, const TGnlKalem& typed, int index);
void ArrangeVariant(TDBEsnekYap& frame, bool inCell);  // in a cell of the grid view: without captions and description
// What a row of TBLSTHAR has moved; none: it is not written yet, so the line has moved nothing.
std::optional<TStoredMovement> StoredMovement(TGnlFatFrm& f, int key);
// What the line in hand, unless it is new, and deleted ones had taken there as they were stored. Balances lack it.
double TakenBefore(TGnlFatFrm& f, bool newLine, const QString& stock, const QString& variant, int depot);
// What the row of the line holds, and with it balances and sources: a saved document may have changed in memory since.
// A line without such a row holds what was typed.
double StoredGoods(TGnlFatFrm& f, const char* goods, double typed);
// How much there is in that warehouse; 0: in all of them. Nothing for goods with variants, unless the line has one.
void ShowBalance(TGnlFatFrm& f, const TGnlKalem& line, int depot = 0);
void ShowSourceNumbers(TGnlFatFrm& f);  // of orders, waybills and requests, once a line comes from one
// Whether each line of the slip names a cost centre of its own.
bool AsksCostCentre(const TGnlFatFrm& f);
// The warehouse that the settings give such a line, whatever the line before has; 0: none.
int UsualWarehouse(const TGnlFatFrm& f, const TGnlKalem& line);
void OfferWarehousesOf(TGnlFatFrm& f, const TGnlKalem& line);  // to the next one, if somebody chose them
void OfferCodesOf(TGnlFatFrm& f, const TGnlKalem& line);       // of orders, requests and references
void OfferWhatLinesHave(TGnlFatFrm& f);                        // that are there, once one has gone
void FollowBranch(TGnlFatFrm& f);  // a warehouse that the line's branch doesn't have gives way to its usual one
// Where none is agreed: a new line of an order has that of the line before.
QString UsualReference(const TGnlFatFrm& f);
void OpenLineFields(TGnlFatFrm& f);                             // once the stock is known: they follow it
void FocusAfterStock(TGnlFatFrm& f);                            // to the name of a service, else where Enter leads
TWinControl* NextStop(TGnlFatFrm& f, const TWinControl* from);  // where Enter leads from a field of the line
bool PassesDate(const TGnlFatFrm& f);  // the header's field in use follows the document's date: Enter goes on
// What a received document calls by names that nobody has matched yet keeps it out of the books: the work begins there,
// and goes on there after the line that the user has "done".
void OpenUnknownGoods(TGnlFatFrm& f, int done = -1);
void SettleUnit(
    const TGnlFat& document, const TGnlKalem& old, TGnlKalem& line);  // of a received line that was typed over
void ProposeProjectAndReference(
    TGnlFatFrm& f, const TGnlKalem& line, const QString& variant);  // those agreed for customer, stock and variant
