/*
 * Reads what many lines ask of the database in one query and keeps the answers. The first question
 * about a warehouse, a column or the movements loads the values for all lines of the document, and
 * later ones are answered from memory. Nothing here renews an answer, so it shows the document as
 * it was at the first question: a line added afterwards finds no movement, and a new stock has a
 * balance of 0. The functions outside the class keep nothing and query on each call.
 */
#include "module/invoice/form/feed/shared_reads.h"
#include "module/core/sql/key_list.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/balance.h"

bool TSharedReads::Answer(const QString& question, const std::function<bool()>& read)
{
    // An answer of false is kept as well. The text alone is the key, so two different reads must
    // not share one.
    if (!answers.contains(question))
        answers.insert(question, read());
    return answers.value(question);
}

double TSharedReads::Balance(const QString& stock, const QString& variant, int branch, int depot, bool reserved)
{
    // The place is entered before it is read, so isNew is true once for each branch, warehouse and
    // kind of reservation.
    const auto [place, isNew] = places.try_emplace({branch, depot, reserved});
    if (isNew) {
        std::vector<TBakiyeSorgusu> questions;
        for (const TGnlKalemPtr& each : document.FGnlKalemler.KlmList())
            questions.push_back({.StokKod = each->STra_KOD,
                .YapKod = each->Yapkod,
                .SubeKod = branch,
                .DepoKod = depot,
                .StokAyirma = reserved,
                .SiparisAyirma = !GoesOut(document.FAltFat),
                .Tarih = document.Prm.TarihselBakiye == 'E' ? document.Ust.Tarih : QDateTime()});
        const std::vector<double> balances = StokBakiyeleriGetir(document.FQuery2, questions);
        // The balances come in the order of the questions, so the index joins them.
        for (size_t i = 0; i < questions.size(); i++)
            place->second.insert({questions[i].StokKod, questions[i].YapKod}, balances[i]);
    }
    return place->second.value({stock, variant});
}

static QHash<int, TStoredMovement> ReadMovements(TXQuery& query, const QString& keys)
{
    // The last column becomes comesBack: 1 for a row with code 'C' whose delivery note is missing
    // or is the document itself.
    QHash<int, TStoredMovement> movements;
    for (bool found = query.RecSQL(Sql("Select INCKEYNO, STOK_KODU, YAPKOD, DEPO_KODU, STHAR_GCMIK, Case When"
                                       " STHAR_GCKOD = 'C' And (IRSALIYE_NO Is Null Or IRSALIYE_NO = FISNO) Then 1"
                                       " Else 0 End From TBLSTHAR Where INCKEYNO In %1",
             SqlPiece{keys}));
         found && !query.Eof(); query.Next())
        movements.insert(query.Fields(0).AsInteger(),
            {query.Fields(1).AsString(), query.Fields(2).AsString(), query.Fields(3).AsInteger(),
                query.Fields(4).AsFloat(), query.Fields(5).AsInteger() == 1});
    return movements;
}

static std::optional<TStoredMovement> Find(const QHash<int, TStoredMovement>& movements, int key)
{
    const auto found = movements.constFind(key);
    return found == movements.cend() ? std::nullopt : std::optional(*found);
}

std::optional<TStoredMovement> ReadStoredMovement(TXQuery& query, int key)
{
    // A key of 0 or less belongs to no stored row and costs no query.
    return key > 0 ? Find(ReadMovements(query, KeyList({key})), key) : std::nullopt;
}

double TakenByDeletedLines(
    const TGnlFat& document, TXQuery& query, const QString& stock, const QString& variant, int depot)
{
    const QSet<int>& deleted = document.FGnlKalemler.SilinenSatirlar;
    double taken = 0;
    // Only deleted rows that match stock, variant and warehouse count: with 3 and 4 in this
    // warehouse and 5 in another, 7 are taken.
    if (!deleted.isEmpty())
        for (const TStoredMovement& row : ReadMovements(query, KeyList(deleted)))
            if (row.comesBack && row.In(stock, variant, depot))
                taken += row.goods;
    return taken;
}

std::optional<TStoredMovement> TSharedReads::Movement(int key)
{
    if (!movements)
        movements = ReadMovements(document.FQuery2, KeyList(Keys()));
    return Find(*movements, key);
}

QList<int> TSharedReads::Keys() const
{
    QList<int> keys;
    // A line can have two stored rows, so both keys are asked.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        keys << line->IncKeyNo << line->IncKeyNo2;
    return keys;
}

std::optional<double> TSharedReads::Stored(const char* goods, int key)
{
    // Each column is read once, for all lines.
    const auto [read, isNew] = rows.try_emplace(goods);
    TXQuery& query = document.FQuery2;
    if (isNew)
        for (bool found = query.RecSQL(Sql("Select INCKEYNO, %1 From %2 Where INCKEYNO In %3", SqlPiece{goods},
                 SqlPiece{KalemTablosu(document.FAltFat)}, SqlPiece{KeyList(Keys())}));
             found && !query.Eof(); query.Next())
            read->second.insert(query.Fields(0).AsInteger(), query.Fields(1).AsFloat());
    const auto row = read->second.constFind(key);
    // Nothing is returned for a key without a row, which differs from a stored 0.
    return row == read->second.cend() ? std::nullopt : std::optional(*row);
}

bool TSharedReads::AnyLineHasStoredCells()
{
    return Answer("stored cells", [&] {
        return document.FQuery2.RecSQL(
            Sql("Select Distinct 1 From DEPHAR Where STHARINC In %1", SqlPiece{KeyList(Keys())}));
    });
}
