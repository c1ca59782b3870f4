// Serials that move from a document into the next one.
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_marks.h"
#include "module/invoice/lines/line_rules.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/database/schema.h"

// Every line that has none takes the oldest serials; a transfer hands them to its receiving side.
void FifoSeriOlustur(TGnlFat& Fat, TXQuery&)
{
    const bool transfer = Fat.FAltFat == afDepo || Fat.FAltFat == afLokalDepo;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList()) {
        if (line->SeriTakibi != 'E' || line->IncKeyNo <= 0 || line->Seriler || RunFifoSerialRecord(line->IncKeyNo) == 0)
            continue;
        if (transfer && line->IncKeyNo2 > 0)  // else the save makes that side
            CopyLineSerials(LoadLineSerials(line->IncKeyNo), line->IncKeyNo2);
    }
}

// The order lines are those of the branch that took the order. They bear the key of the transfer's line, since another
// branch may have a transfer of the same number.
static SqlPiece SentBy(const QString& transfer, const QList<int>& lines)
{
    return {Sql("tablotipi=2 and sevkbelgeno=%1 and %2", transfer,
        SqlPiece{lines.isEmpty() ? Sql("kalemistisna in (select inckeyno from sthar where fisno=%1)", transfer)
                                 : "kalemistisna in " + KeyList(lines)})};
}

void HoldOrdersSentBy(const QString& transfer, const QList<int>& lines)
{
    RaiseVersions(
        "TBLSIPATRA", {Sql("INCKEYNO In (Select refinckeyno From tblkalemdetay Where %1)", SentBy(transfer, lines))});
}

void ClearKalemDetaySevk(const TGnlFatNo& SevkNo, int Istisna)
{
    const QList<int> lines = Istisna == -1 ? QList<int>() : QList{Istisna};
    HoldOrdersSentBy(SevkNo, lines);
    Database().run(
        Sql("update tblkalemdetay set sevkbelgeno=null, kalemistisna=0 where %1", SentBy(SevkNo, lines)).toStdString());
}

bool DepHarVar(int HareketKey)
{
    return HareketKey > 0 && db::CatalogueOf("DEPHAR")
        && Database().run("select 1 from dephar where stharinc=$1", {std::to_string(HareketKey)})->rows();
}
