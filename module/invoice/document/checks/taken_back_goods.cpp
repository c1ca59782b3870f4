#include "module/invoice/document/checks/taken_back_goods.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static QList<int> RowsThatCame(TGnlFat& document, bool waybillsStay)
{
    const TAltFat kind = document.Ust.FtIrSip;
    const bool transfer = IsTransfer(kind);
    const bool staying = kind == afAFat && waybillsStay && document.Prm.IrsSaklansin == 'E';
    if ((!transfer && kind != afAFat && kind != afAIrs && kind != afAmbarG)
        || (staying && document.Links.SaklananIrsaliyeVar()))
        return {};
    QList<int> rows = document.FGnlKalemler.SilinenSatirlar.values();
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!staying || line->Irs_Inckeyno <= 0)
            rows += transfer ? line->IncKeyNo2 : line->IncKeyNo;
    return rows;
}

TTakenBackGoods::TTakenBackGoods(const QList<int>& rows, int branch, const QDateTime& day)
    : balances({.Branch = branch,
        .DeleteControl = true,
        .Date = GetFatParam(afSFat).TarihselBakiye == 'E' ? day : QDateTime()})
{
    if (!rows.isEmpty() && GetFatParam(afSFat).EKSI_BAKIYE_GOSTERIM == 'E'
        && GetCachedParamQuery(PRM_STOK)->IsOn("GIR_IPT_EKSIBAKIYEKONTROL"))
        balances.AddMovements(rows, 'G');
}

TTakenBackGoods::TTakenBackGoods(TGnlFat& document, bool waybillsStay)
    : TTakenBackGoods(RowsThatCame(document, waybillsStay),
        IsTransfer(document.Ust.FtIrSip) ? TItemBalance::AllBranches : int(document.FSube_Kodu), document.Ust.Tarih)
{}

bool TTakenBackGoods::Suffices(bool gone, bool show, QString& shortfalls)
{
    if (balances.Empty())
        return true;
    balances.GetBalances(!gone);
    return balances.CheckBalances(show, shortfalls) || GetFatParam(afSFat).EKSIDE_CIKMA != 'E';
}

bool TTakenBackGoods::MayGo(bool show, QString& shortfalls) { return Suffices(false, show, shortfalls); }

void TTakenBackGoods::CheckGone()
{
    if (QString shortfalls; !Suffices(true, false, shortfalls))
        RaiseWarning(shortfalls);
}
