// Takes back what a slip has posted, whoever had given its cheques then.
#pragma once
#include "module/banking/engine/cheques/locked_slip.h"

// Its customers' movements and its ledger lines. Where the ledger has none, a note tells it why: Metin, or what the
// company's own library has for that kind of text.
void BordroKayitlariniGeriAl(TKilitliBordro& Bordro, uint8_t MetinTuru, const QString& Metin);
