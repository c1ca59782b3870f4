#include "module/banking/engine/cheques/approval.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/approval/workflow_tra.h"

TBordroOnayi BordroOnayDurumu(const std::vector<TCekSenetSatiri>& Satirlar)
{
    TBordroOnayi approval;
    if (!NeededSession().State().DeskhubVarmi)
        return approval;
    for (const TCekSenetSatiri& row : Satirlar) {
        approval.IlkBordro &= row.GIRIS_BORDRO != 'E';
        if (approval.OnayTipi == 'A' && row.ONAYTIPI != 'A' && row.ONAYNUM > 0) {
            approval.OnayTipi = row.ONAYTIPI;
            approval.OnayNum = row.ONAYNUM;
        } else if (approval.OnayNum <= 0)
            approval.OnayNum = row.ONAYNUM;
    }
    approval.YolSorulsunMu = approval.OnayTipi == 'A';
    return approval;
}

TBordroOnayi BordroOnayDurumu(int mdl, const QString& BordroNo)
{
    return BordroOnayDurumu(CekSenetSatirlari(CachedRows(Database().run(
        Sql("Select * From %1 Where SC_ALB_NO = %2", SqlPiece{CekSenetTabloAdi(mdl)}, BordroNo).toStdString()))));
}

void BordroIsAkisiKaydi(TBordroOnayi& Onay, const TBordroParametreleri& Params, bool CariMuh)
{
    Onay.OnayTipi = Onay.YeniMi() ? 'I' : 'U';
    TWorkFlowTra approval{.PATHKODU = Params.FRetPath,
        .ONAYNUMARASI = Onay.OnayNum,
        .MODULNO = Params.mdl,
        .PROGRAMNO = 3,
        .DURUMU = wfDBeklemede,
        .DBOPTYPE = Onay.OnayTipi == 'I' ? wfOpInsert : wfOpUpdate,
        .WFONTABLES = "Tbl" + CekSenetTabloAdi(Params.mdl),  // first, as whoever completes a slip locks it first
        .WFPROCESSTYPE = wfProInsert};
    if (CariMuh) {
        approval.WFONTABLES += ",TblCahar";
        if (NeededSession().Company().MhHesEnt == 'E')
            approval.WFONTABLES += ",TblMuhaGec";
    }
    approval.ILKACIKLAMA = approval.GetUpdInsValue() + '[' + Msg(9, 927, "Cheques and notes") + "] "
        + Msg(9, 201, "Slip no.") + ':' + Params.belgeno;
    approval.ExecMainProcess(wfProNone);
    Onay.OnayNum = approval.Number();
}
