#include "module/banking/engine/open_items/closings.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "platform/database/joined_transaction.h"
#include <charconv>

namespace {
// One column of all pairs, as the text of an array.
template <class T> db::Cell PairColumn(const std::vector<TClosingPair>& pairs, T TClosingPair::*member)
{
    std::string text = "{";
    for (const TClosingPair& pair : pairs) {
        char digits[32];
        text.append(digits, std::to_chars(std::begin(digits), std::end(digits), pair.*member).ptr) += ',';
    }
    text.back() = '}';
    return text;
}

// Whoever was faster has committed by now: the rows are what they are.
bool PairsFit(const std::vector<db::Cell>& columns)
{
    Database().run("Select K_HOLD_MOVEMENTS($1::int[] || $2::int[])", std::span(columns).first(2));
    const QString statement = Sql(
        "With WANTED As (Select NUMARA, Sum(TUTAR) As TUTAR From Unnest($1::int[] || $2::int[], $3::numeric[] ||"
        " $4::numeric[]) As PAIR (NUMARA, TUTAR) Group By NUMARA),"
        " HELD As (Select CAHAR.INC_KEY_NUMBER As NUMARA,"
        " Case When CAHAR.BORC > 0 Then %1 Else %2 End - Coalesce(CAHAR.KAPATILMIS_TUTAR, 0) As ACIK"
        " From TBLCAHAR CAHAR Join TBLCASABIT C On C.CARI_KOD = CAHAR.CARI_KOD"
        " Where CAHAR.INC_KEY_NUMBER In (Select NUMARA From WANTED))"
        " Select NUMARA From WANTED Full Join HELD Using (NUMARA)"
        " Where ACIK Is Null Or TUTAR > Round(ACIK::numeric, %3)",
        SqlPiece{OpenItemAmount(true)}, SqlPiece{OpenItemAmount(false)}, OpenItemDecimals());
    return Database().run(statement.toStdString(), std::span(columns).first(4))->rows() == 0;
}

void DeletePairsOf(const std::vector<int>& rows, const QString& condition)
{
    db::JoinedTransaction transaction(Database());
    HoldMovements("INC_KEY_NUMBER In " + KeyList(rows));
    Database().run(("Delete From TBLOZELHESAP Where " + condition).toStdString());
    transaction.commit();
}
}

void SaveClosings(const std::vector<TClosingPair>& pairs)
{
    if (pairs.empty())
        return;
    const std::vector<db::Cell> columns{PairColumn(pairs, &TClosingPair::BorcNo),
        PairColumn(pairs, &TClosingPair::AlacakNo), PairColumn(pairs, &TClosingPair::Tutar),
        PairColumn(pairs, &TClosingPair::TutarAlacak), PairColumn(pairs, &TClosingPair::KurBorc),
        PairColumn(pairs, &TClosingPair::KurAlacak)};
    db::JoinedTransaction transaction(Database());
    if (!PairsFit(columns))
        throw EOpenItemsChanged(Msg(34530, "Somebody else has closed or changed these rows").toStdString());
    Database().run(
        "Insert Into TBLOZELHESAP As P (BORCNO, ALACAKNO, TUTAR, TUTAR_ALACAK, KURBORC, KURALACAK, KAYITTARIHI)"
        " Select B, A, TB, TA, NullIf(KB, 0), NullIf(KA, 0), LocalTimestamp From Unnest($1::int[], $2::int[],"
        " $3::numeric[], $4::numeric[], $5::numeric[], $6::numeric[]) As PAIR (B, A, TB, TA, KB, KA)"
        " On Conflict (BORCNO, ALACAKNO) Do Update Set TUTAR = P.TUTAR + EXCLUDED.TUTAR,"
        " TUTAR_ALACAK = P.TUTAR_ALACAK + EXCLUDED.TUTAR_ALACAK, KAYITTARIHI = EXCLUDED.KAYITTARIHI,"
        " KURBORC = Coalesce(EXCLUDED.KURBORC, P.KURBORC),"
        " KURALACAK = Coalesce(EXCLUDED.KURALACAK, P.KURALACAK)",
        columns);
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

void UndoClosingsBetween(const TGridKayit& row, const std::vector<int>& others)
{
    DeletePairsOf({row.IncKeyNo},
        Sql(row.IsDebit() ? "BORCNO = %1 And ALACAKNO In %2" : "ALACAKNO = %1 And BORCNO In %2", row.IncKeyNo,
            SqlPiece{KeyList(others)}));
}
