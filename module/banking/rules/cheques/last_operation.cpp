/*
 * Builds the question for the newest log entry of a cheque or note and gives its operation a
 * readable name. DEVIR decides how: if it is empty, the code is looked up in operationNames,
 * otherwise in TBLCSISLEMTIP with the texts of the kind's own module.
 */
#include "module/banking/rules/cheques/last_operation.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

namespace {
struct TLogKind {
    const char* table;
    int module;  // whose texts name the operations that were carried over
};
// In the order of Turu, which is the index plus one.
constexpr TLogKind logKinds[] = {{"MCEK", 9}, {"MSEN", 7}, {"BCEK", 10}, {"BSEN", 8}};
struct TOperationName {
    int cheque, note;  // messages of the notes' module
};
// The position is the operation code: 6 is message 1236 for a cheque and 1237 for a note. Entry 0
// only fills the place.
constexpr TOperationName operationNames[] = {{0, 0}, {1231, 1231}, {548, 548}, {1233, 1233}, {1234, 1234}, {1235, 1235},
    {1236, 1237}, {1238, 1238}, {1239, 1239}, {1240, 1241}, {1232, 1232}};
}

static QString NameOfOperation(int operation, int kind)
{
    if (operation <= 0 || operation >= int(std::size(operationNames)))
        return {};
    const TOperationName& name = operationNames[operation];
    // Odd kinds, 1 and 3, are cheques.
    return GetModuleMessageText(kind % 2 ? name.cheque : name.note, 7);
}

static QString NameOfCarriedOver(int operation, int module)
{
    TXQuery q;
    return q.RecSQL(Sql("Select ISLEMACIK From TBLCSISLEMTIP Where ISLEMTURU = %1", operation))
        ? GetModuleMessageText(q.Fields(0).AsInteger(), module)
        : QString();
}

TQuestion<TCekSenetSonIslem> CekSenetSonIslemQuestion(const QString& ScNo, int Turu)
{
    const TLogKind& kind = logKinds[Turu - 1];
    // The highest INCKEYNO decides, not the latest date.
    return {Sql("Select l.TARIH, l.ISLEM, l.DEVIR From CEKSENLOG l Join %1 p On p.SC_NO = l.SC_NO"
                " Where l.TURU = %2 And l.SC_NO = %3 Order By l.INCKEYNO Desc Limit 1",
                SqlPiece{kind.table}, Turu, ScNo),
        [=](const CachedRows& rows) {
            const int operation = rows.Integer("ISLEM");
            return TCekSenetSonIslem{.IslemAdi = rows.Text("DEVIR").isEmpty()
                    ? NameOfOperation(operation, Turu)
                    : NameOfCarriedOver(operation, kind.module),
                .Tarih = rows.Date("TARIH"),
                .IslemKodu = operation};
        }};
}
