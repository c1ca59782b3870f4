/*
 * Pairs debits with credits of TBLCAHAR and stores the pairs in TBLOZELHESAP. SaveClosings
 * receives finished pairs and checks them against what is still open, while CloseByPayments works
 * its pairs out from balances that it reads itself. Both open a transaction, hold the movements
 * through K_HOLD_MOVEMENTS, and only then read balances and write; with the hold after the
 * reading, two sessions could close the same amount twice. PairColumns turns the pairs into six
 * arrays, so that one statement serves any number of them.
 */
#include "module/banking/rules/open_items/closing_pairs.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "platform/database/joined_transaction.h"
#include <charconv>
#include <map>
#include <optional>

// The text works only in a statement that names TBLCAHAR as CAHAR and the customer's card as C. A
// missing amount counts as 0, so that comparisons and subtractions on it never meet Null.
QString OpenItemAmount(bool debit)
{
    return Sql("Coalesce(Case When %1 Then CAHAR.DOVIZ_TUTAR Else %2 End, 0)", SqlPiece{kForeignMovement},
        SqlPiece{debit ? "CAHAR.BORC" : "CAHAR.ALACAK"});
}

// A setting of 0 still gives 2 decimals, and a setting of 4 gives 4.
int OpenItemDecimals() { return std::max<int>(GetNDSVal()[ndstTutar], 2); }

namespace {
// One column of all pairs, as the text of an array.
template <class T> db::Cell PairColumn(const std::vector<TClosingPair>& pairs, T TClosingPair::*member)
{
    // Each value is followed by a comma, and the last comma then becomes the closing brace: 3 and
    // 5 give "{3,5," and then "{3,5}". Without pairs the opening brace itself would be
    // overwritten, so callers must not come here with an empty list.
    std::string text = "{";
    for (const TClosingPair& pair : pairs) {
        char digits[32];
        // to_chars writes a decimal point whatever the locale, and the shortest digits that read
        // back as the same double.
        text.append(digits, std::to_chars(std::begin(digits), std::end(digits), pair.*member).ptr) += ',';
    }
    text.back() = '}';
    return text;
}

std::vector<db::Cell> PairColumns(const std::vector<TClosingPair>& pairs)
{
    // The order is that of the parameters $1 to $6 in WritePairs. PairsFit relies on it too: it
    // takes the first two columns as keys and the first four as keys with their amounts.
    return {PairColumn(pairs, &TClosingPair::BorcNo), PairColumn(pairs, &TClosingPair::AlacakNo),
        PairColumn(pairs, &TClosingPair::Tutar), PairColumn(pairs, &TClosingPair::TutarAlacak),
        PairColumn(pairs, &TClosingPair::KurBorc), PairColumn(pairs, &TClosingPair::KurAlacak)};
}

// Whoever was faster has committed by now: the rows are what they are.
bool PairsFit(const std::vector<db::Cell>& columns)
{
    // A statement of its own, before the balances are read, so that the reading sees what others
    // had committed while this one waited.
    Database().run("Select K_HOLD_MOVEMENTS($1::int[] || $2::int[])", std::span(columns).first(2));
    // Debits and credits go into one list and are summed by movement, since one movement may stand
    // in several pairs: 60 and 50 against 100 open are refused as 110. The outer join keeps a
    // wanted movement that is no longer there, with ACIK Null. Only misfits come back, so no rows
    // means that all pairs fit.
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

void WritePairs(const std::vector<db::Cell>& columns)
{
    // A pair that exists grows by the new amounts, and keeps its old rate unless a new one comes;
    // a rate of 0 is stored as Null. PostgreSQL refuses to update one row twice in such an Insert,
    // so a debit and credit may occur together only once in a call.
    Database().run(
        "Insert Into TBLOZELHESAP As P (BORCNO, ALACAKNO, TUTAR, TUTAR_ALACAK, KURBORC, KURALACAK, KAYITTARIHI)"
        " Select B, A, TB, TA, NullIf(KB, 0), NullIf(KA, 0), LocalTimestamp From Unnest($1::int[], $2::int[],"
        " $3::numeric[], $4::numeric[], $5::numeric[], $6::numeric[]) As PAIR (B, A, TB, TA, KB, KA)"
        " On Conflict (BORCNO, ALACAKNO) Do Update Set TUTAR = P.TUTAR + EXCLUDED.TUTAR,"
        " TUTAR_ALACAK = P.TUTAR_ALACAK + EXCLUDED.TUTAR_ALACAK, KAYITTARIHI = EXCLUDED.KAYITTARIHI,"
        " KURBORC = Coalesce(EXCLUDED.KURBORC, P.KURBORC),"
        " KURALACAK = Coalesce(EXCLUDED.KURALACAK, P.KURALACAK)",
        columns);
}

struct TOpenMovement {
    bool debit = false;
    int currency = 0;
    long double open = 0, rate = 1;  // in its currency; lira for one of it
};

// Held until the transaction ends.
std::map<int, TOpenMovement> OpenMovements(const std::vector<int>& keys)
{
    // The hold and the reading are sent together but stay two statements in this order; only the
    // second answer holds rows.
    const SqlPiece wanted{KeyList(keys)};
    auto answers = Database().runMany(std::vector{
        Sql("Select K_HOLD_MOVEMENTS(Array(Select INC_KEY_NUMBER From TBLCAHAR Where INC_KEY_NUMBER In %1))", wanted)
            .toStdString(),
        Sql("Select CAHAR.INC_KEY_NUMBER, CAHAR.BORC, Case When %1 Then CAHAR.DOVIZ_TURU End As CURRENCY,"
            " CAHAR.BORC + CAHAR.ALACAK As LIRA, Case When CAHAR.BORC > 0 Then %2 Else %3 End As AMOUNT,"
            " Coalesce(CAHAR.KAPATILMIS_TUTAR, 0) As CLOSED From TBLCAHAR CAHAR"
            " Join TBLCASABIT C On C.CARI_KOD = CAHAR.CARI_KOD Where CAHAR.INC_KEY_NUMBER In %4",
            SqlPiece{kForeignMovement}, SqlPiece{OpenItemAmount(true)}, SqlPiece{OpenItemAmount(false)}, wanted)
            .toStdString()});
    const CachedRows rows(std::move(answers[1]));
    std::map<int, TOpenMovement> found;
    // Rows without a positive amount or lira value are left out, which also keeps zero out of the
    // division for the rate. An amount of 100 worth 3000 lira, with 40 closed, gives open 60 and
    // rate 30.
    for (int i = 0; i < rows.RowCount(); i++)
        if (const long double amount = rows.Float("AMOUNT", i), lira = rows.Float("LIRA", i); amount > 0 && lira > 0)
            found[rows.Integer("INC_KEY_NUMBER", i)] = {.debit = rows.Float("BORC", i) > 0,
                .currency = rows.Integer("CURRENCY", i),
                .open = amount - rows.Float("CLOSED", i),
                .rate = lira / amount};
    return found;
}

// Takes from both balances as much as the smaller one allows and lowers them in place, so the next
// call for either movement starts from what is left. The result is empty where both are on the
// same side or nothing is open.
std::optional<TClosingPair> Close(int movement, TOpenMovement& own, int payment, TOpenMovement& paid, int decimals)
{
    const bool converted = paid.currency != own.currency;
    // The rate turns the payment's currency into the movement's. With 60 open at 30 lira and a
    // payment of 1500 lira, it is 1/30, the payment is worth 50, and 50 is taken from the one and
    // 1500 from the other.
    const long double rate = converted ? paid.rate / own.rate : 1, taken = std::min(own.open, paid.open * rate);
    // What stays open is rounded, so that shares add up.
    const auto take = [decimals](long double& open, long double amount) {
        // A share is the difference between two rounded balances, not a rounded amount. Taking
        // 3.333 three times from 10.00 leaves 6.67, 3.33 and 0.00, so the shares are 3.33, 3.34
        // and 3.33, which make 10.00.
        const long double before = RoundToDecimals(open, decimals);
        return RoundToDecimals(before - RoundToDecimals(open -= amount, decimals), decimals);
    };
    if (paid.debit == own.debit || taken <= 0)
        return {};
    const double ofOwn = take(own.open, taken), ofPaid = take(paid.open, taken / rate);
    // A share may round to nothing, as 0.01 lira does in a currency at 30, and a pair needs an
    // amount on both sides.
    if (ofOwn <= 0 || ofPaid <= 0)
        return {};
    TClosingPair pair{movement, payment, ofOwn, ofPaid};
    if (converted)
        pair.KurBorc = double(own.rate), pair.KurAlacak = double(paid.rate);
    // Here the payment is the debit, so numbers, amounts and rates all change sides together.
    return own.debit ? pair : TClosingPair{payment, movement, ofPaid, ofOwn, pair.KurAlacak, pair.KurBorc};
}
}

void SaveClosings(const std::vector<TClosingPair>& pairs)
{
    // PairColumn cannot write an empty array.
    if (pairs.empty())
        return;
    const std::vector<db::Cell> columns = PairColumns(pairs);
    db::JoinedTransaction transaction(Database());
    // Leaves before anything is written. One pair that does not fit refuses them all.
    if (!PairsFit(columns))
        throw EOpenItemsChanged(Msg(34530, "Somebody else has closed or changed these rows").toStdString());
    WritePairs(columns);
    transaction.commit();
}

// Order matters: documents are served in the order given, and each one's payments likewise. A
// movement of 100 with payments of 60 and 70 takes 60 and 40, and the 30 left over can still serve
// a later document.
void CloseByPayments(const std::vector<TPaidMovement>& documents)
{
    std::vector<int> keys;
    for (const TPaidMovement& document : documents) {
        keys.push_back(document.Movement);
        keys.insert(keys.end(), document.Payments.begin(), document.Payments.end());
    }
    // Must be open before OpenMovements, whose hold lasts as long as the transaction. That is why
    // the amounts need no PairsFit before they are written.
    db::JoinedTransaction transaction(Database());
    std::map<int, TOpenMovement> open = OpenMovements(keys);  // without those that somebody has corrected meanwhile
    std::vector<TClosingPair> pairs;
    // The contains tests come first because open[...] would insert an empty movement for a missing
    // key.
    for (const auto& [movement, payments] : documents)
        for (const int payment : payments)
            if (open.contains(movement) && open.contains(payment))
                if (const auto pair = Close(movement, open[movement], payment, open[payment], OpenItemDecimals()))
                    pairs.push_back(*pair);
    if (!pairs.empty())
        WritePairs(PairColumns(pairs));
    transaction.commit();
}
