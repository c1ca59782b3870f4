// Written orders to the bank, from a Word template of the user.
#pragma once
#include "module/banking/engine/transfer_print/transfer_rows.h"

// Each answers the merged document, which has been handed to the user; empty where no record was found.
QString TalimatBasim(const QString& templateFile, const QString& ReferansNo);
QString TalimatBasim(const QString& templateFile, const TTransferList& list, const TTransferChoice& choice);
