// The key that joins everything a document posted: module, kind, number, customer.
#pragma once
#include "module/invoice/document/document.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_record.h"

// With a mark the second movement of an order that is posted to the account.
inline QString PostingKey(const TUstBilgiler& header, const QString& customer, const QString& mark = {})
{
    return ("01" + mark + QChar(AltFatKod[header.FtIrSip]) + header.FatIrs_No + customer).left(50);
}
inline QString PostingKey(const TUstBilgiler& header) { return PostingKey(header, header.Cari.Kod); }
// How the key of that second movement begins, on whichever account the order stood: its number is no other order's.
inline QString OrderTransferKey(const TUstBilgiler& header) { return PostingKey(header, {}, "S"); }

// Opening balances (11/990) begin with this, then branch and number of their voucher.
inline constexpr const char* OpeningKeys = "11A";
// What billed exchange differences under this number on an account. What a customer had at the opening is of that kind
// too, and may have any number.
inline SqlPiece BilledDifferences(const QString& number)
{
    return {Sql("HAREKET_TURU = 'A' And BELGE_NO = %1 And Coalesce(Left(ENT_REF_KEY, 3), '') <> %2", number,
        QString(OpeningKeys))};
}
