/*
 * Cancels a received slip inside one joined transaction. The slip is locked and checked first;
 * then its postings are taken back, its approvals ended and its waiting ledger rows marked, and
 * only then are its own rows deleted, because the earlier steps work from them. The commit is the
 * last step, so a warning raised on the way leaves before it.
 */
#include "module/banking/engine/cheques/deletion.h"
#include "module/banking/engine/cheques/cancellation_notices.h"
#include "module/banking/engine/cheques/taking_back.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/slip_master.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/ui/approval/workflow_tra.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

static void NeedWholePortfolio(const TKilitliBordro& slip)
{
    const bool returnedToo = ReturnedPapers.IsOn();
    for (const TCekSenetSatiri& row : slip.Satirlar) {
        const bool pending = row.SC_SONDUR == 'B' || (returnedToo && row.SC_SONDUR == 'I');
        if (row.SC_YERI != 'P' || !pending)
            RaiseWarning(row.SC_NO + ": " + Msg(-2578, "It has left the portfolio, so its slip stays"));
    }
}

// Rows that wait for the ledger under the keys of single cheques or notes.
static void CancelWaitingRows(const TKilitliBordro& slip)
{
    QStringList keys;
    // These keys are made from the single paper and its giver, unlike the key of the slip. The
    // rows stay in the table and are only marked as cancelled, with the day and the first 12
    // characters of the user's name.
    for (const TCekSenetSatiri& row : slip.Satirlar)
        keys += CekSenetAnahtari(slip.mdl, row.SC_NO, row.SC_VERENK);
    TXQuery().Execute(Sql("Update MUHAGEC Set KAYITTIPI = %1, DUZELTMETARIHI = %2, DUZELTMEYAPANKUL = %3"
                          " Where ENTEGREFKEY In %4 And KAYITTIPI In (1, 2, 5)",
        int(ktIptal), Today(), NeededSession().State().KorvanUserName.left(12), keys));
}

static void EndSlipApprovals(const TKilitliBordro& slip)
{
    QList<int> ended;
    if (NeededSession().State().DeskhubVarmi)
        for (const TCekSenetSatiri& row : slip.Satirlar)
            if (row.ONAYNUM > 0 && !ended.contains(row.ONAYNUM)) {
                TWorkFlowTra::DeleteCondition(row.ONAYNUM);
                ended += row.ONAYNUM;
            }
}

static void DeleteSlipRows(const TKilitliBordro& slip)
{
    const SqlPiece table{"TBL" + CekSenetTabloAdi(slip.mdl)};
    TXQuery q;
    q.Execute(Sql("Delete From %1 Where %2", table, SqlPiece{slip.Kosul()}));
    ParcalamaSil(slip.mdl, slip.BordroNo);
    if (slip.mdl == mdMusteriSenet)
        q.Execute(Sql("Delete From TBLKEFILTRA Where SUBE_KODU = %1 And BORDRO_NO = %2", NeededSession().Branch(),
            slip.BordroNo));
    TBordroMasKayit header;
    header.BordroNo = slip.BordroNo;
    header.ModulNo = slip.mdl;
    BordroMasSil(header);
}

void AlindiBordroSil(int mdl, const QString& BordroNo, int GorulenSatir)
{
    const ProgramScope program(mdl, 3);
    // Opened before the slip is read, so that the row locks last until the work is finished.
    db::JoinedTransaction transaction(Database());
    TKilitliBordro slip(mdl, BordroNo);
    // Compared only after locking, when the number of rows can no longer drop behind our back. A
    // user who saw 3 rows while 4 are there now is refused; -1 skips the comparison.
    if (GorulenSatir >= 0 && GorulenSatir != int(slip.Satirlar.size()))
        RaiseWarning(BordroNo + ": " + Msg(35002, "Another user has added to the slip or deleted from it meanwhile"));
    NeedWholePortfolio(slip);
    NeedUncollected(slip);
    NeedOpenDay(mdl, poDelete, slip.Ilk().SC_GIRTRH);
    BordroAlacaklilari(slip, poDelete);  // refuses where they were credited on a closed day

    // Gathered while the rows still exist, for the announcement after their deletion.
    const TBordroIptalHaberi news = BordroIptalHaberi(slip.mdl, slip.BordroNo);
    constexpr uint8_t txtSlipDeleted = 86;
    static const QHash<int, QString> kinds{
        {mdMusteriSenet, " MS"}, {mdBorcSenet, " BS"}, {mdMusteriCek, " MÇ"}, {mdBorcCek, " BÇ"}};
    BordroKayitlariniGeriAl(
        slip, txtSlipDeleted, BelgeNoDuzenle(BordroNo) + " nolu alındı bordrosu silindi." + kinds[mdl]);
    EndSlipApprovals(slip);
    CancelWaitingRows(slip);
    DeleteSlipRows(slip);
    BordroIptaliDuyur(news);
    transaction.commit();
}
