// Approval of records, and orders that belong to another branch.
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

void TGnlFat::WFIslem(TUstBilgiler* Ust, bool YeniMi, int)
{
    const TBasisClass& session = NeededSession();
    if (!session.State().DeskhubVarmi || (!YeniMi && Ust->OnayTipi > ' ' && Ust->OnayTipi != 'A'))
        return;
    TProgramNo program = KindProgram(Ust->FtIrSip);
    const bool derived = Flagler.contains(fgIrsdenFata) || Flagler.contains(fgSipIrsFat) || Flagler.contains(fgTopluFat);
    if (derived && Ust->FtIrSip != afDepo && Ust->FtIrSip != afLokalDepo)
        program.program = Ust->FtIrSip + 1;
    const auto row = CreateHeaderQuery();
    if (!ShowWorkflowPath(program, AltFatUstTablo[Ust->FtIrSip], *row, YeniMi).isEmpty())
        NotBuilt();                                     // the approvals themselves
    if (!FRiskOnay)
        return;
    if (FHata)
        FHata->Ekle(false, 0, 0, THataTip::htIkaz, session.State().KorvanUserName + " kullanıcısı için iş akış kaydı bulunamamıştır!");
    Abort();
}

bool TGnlFat::SiparisMerkez() const
{
    if (IsYeni() || !IsSiparis() || Ust.Sube != -1)
        return false;
    const TG_VClass& company = NeededSession().Company();
    const bool wholeCompany = company.IsletmeKodu == 0;
    if (!company.MerkezMi)
        return true;
    if (Ust.Isletme_Kodu == -1 && wholeCompany)
        return false;
    return company.IsletmeKodu != Ust.Isletme_Kodu || wholeCompany;
}

bool TGnlFat::SiparisMerkezSameBranch() const
{
    if (!SiparisMerkez())
        return false;
    const TKalemListesi& lines = FGnlKalemler.KlmList();
    return !ReadSettingBool("FATURA", "FARKLISUBE_SIPARIS_GUNCELLE")
        || std::ranges::any_of(lines, [&](const TGnlKalemPtr& line) { return line->Stra_SubeKodu != lines.front()->Stra_SubeKodu; });
}
