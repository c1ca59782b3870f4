/*
 * Deletes recorded pairs of debits and credits, for whole rows or for one row against chosen
 * others. Both build a condition and share one transaction, which holds the movements first.
 */
#include "module/banking/engine/open_items/closings.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "platform/database/joined_transaction.h"

static void DeletePairsOf(const std::vector<int>& rows, const QString& condition)
{
    db::JoinedTransaction transaction(Database());
    HoldMovements("INC_KEY_NUMBER In " + KeyList(rows));
    Database().run(("Delete From TBLOZELHESAP Where " + condition).toStdString());
    transaction.commit();
}

void UndoClosingsOf(const TPickedRows& rows)
{
    std::vector<int> all, debits, credits;
    for (const TGridKayit* row : rows) {
        all.push_back(row->IncKeyNo);
        (row->IsDebit() ? debits : credits).push_back(row->IncKeyNo);
    }
    DeletePairsOf(all, "BORCNO In " + KeyList(debits) + " Or ALACAKNO In " + KeyList(credits));
}

// BORCNO is the debit of a pair, ALACAKNO the credit. A debit 5 with others 7 and 8 loses the
// pairs 5-7 and 5-8.
void UndoClosingsBetween(const TGridKayit& row, const std::vector<int>& others)
{
    DeletePairsOf({row.IncKeyNo},
        Sql(row.IsDebit() ? "BORCNO = %1 And ALACAKNO In %2" : "ALACAKNO = %1 And BORCNO In %2", row.IncKeyNo,
            SqlPiece{KeyList(others)}));
}
