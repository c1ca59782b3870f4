// What a line becomes when it goes from a request to an offer or an order, or from an offer to an order.
#pragma once
#include "module/invoice/document/header_record.h"
struct TGnlKalem;

inline bool IsRequest(TAltFat kind) { return kind == afAlTalep || kind == afSatTalep; }

// The line names what it comes from, so that the database can count what was ordered of it. An offer hands on the
// request behind it.
void LinkToSource(TGnlKalem& line, const TUstBilgiler& source);
void PlaceAsNewLine(TGnlKalem& line, const TUstBilgiler& header, int place);  // from 1

// Inside the transaction, after the order's lines: raises when more was ordered of one of these lines than it holds.
// A condition may have given more free goods.
void CheckOrderedLines(const TUstBilgiler& source, const QStringList& lineKeys, bool moreFreeGoods = false);
// Several suppliers offer what one request asks for. Where more of it would be ordered than it asks for, once these
// lines of offers are, the user decides. Before the transaction.
bool MayOrderOffers(const QStringList& lineKeys);
