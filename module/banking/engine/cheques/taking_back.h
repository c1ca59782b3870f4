// Takes back what a slip has posted, whoever had given its cheques then.
#pragma once
#include "module/banking/engine/cheques/locked_slip.h"
#include "module/core/rights/program_rights.h"
#include "module/invoice/posting/accounts/customer_movement.h"

// EKorvanWarning: the user may not do that in the program of cheques or notes, or not on that day.
void NeedOpenDay(int mdl, TProgramOperation Islem, const QDateTime& Gun);
// The customers who have credits of the slip. These are about to go, so their days must be open.
QStringList BordroAlacaklilari(const TKilitliBordro& Bordro, TProgramOperation Islem);

// EKorvanWarning: one of its cheques or notes pays an invoice, which counts on its credit.
void NeedUncollected(const TKilitliBordro& Bordro);
// ... and these, the slip's credits from now on, would take it from that invoice's customer.
void NeedCollectedCredits(const TKilitliBordro& Bordro, const std::vector<TCariHareketRecord>& Alacaklar);

// Its customers' movements and its ledger lines. Where the ledger has none, a note tells it why: Metin, or what the
// company's own library has for that kind of text.
void BordroKayitlariniGeriAl(TKilitliBordro& Bordro, uint8_t MetinTuru, const QString& Metin);
