#include "module/costing/rules/distribution/followed_amounts.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/costing/rules/distribution/cost_spreading.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/document/stage.h"

static constexpr double kNothing = 0.005;  // of a currency

// By what the movements have now. False: the shares are so already.
static bool Spread(TMaliyetFisMas& voucher)
{
    bool changed = false;
    for (TMaliyetFisTra& cost : voucher.Masraflar) {
        TMaliyetFisTra now = cost;
        Dagit(now, cost.DagitimTipi);
        for (size_t i = 0; i < now.Hareketler.size(); i++)
            changed = changed || std::abs(now.Hareketler[i].Tutar() - cost.Hareketler[i].Tutar()) > kNothing;
        cost = now;
    }
    return changed;
}

TSpreadOverInvoice::TSpreadOverInvoice(const TGnlFat& invoice, TKorBatchInsertUpdate& asked)
{
    if (!invoice.IsFatura() || StageOf(invoice) != Stage::Finished)
        return;
    asked.AddQuestion(
        Bind("select distinct m.fisno from tblsthar l join tblhizmetmaliyetstharfistra s on s.stharinckeyno=l.inckeyno "
             "join tblhizmetmaliyetfistra c on c.inckeyno=s.masinckeyno join hizmetmaliyetfismas m on "
             "m.inckeyno=c.masinckeyno where l.sube_kodu=%1 and l.sthar_ftirsip=%2 and l.fisno=%3 and "
             "l.sthar_aciklama=%4 and c.stharinckeyno is not null and not exists (select from "
             "tblhizmetmaliyetstharfistra r where r.masinckeyno=c.inckeyno and r.c_yedek1='E') order by 1",
            int(invoice.FSube_Kodu), AltFatKod[invoice.FAltFat], invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod),
        [this](std::unique_ptr<db::Result> rows) {
            const CachedRows found(std::move(rows));
            for (int row = 0; row < found.RowCount(); row++)
                if (TMaliyetFisMas voucher; voucher.ReadByFisNo(found.Text("fisno", row)) && !Spread(voucher))
                    vouchers += voucher.FisNo;
        });
}

void TSpreadOverInvoice::SpreadAgain() const
{
    for (const QString& number : vouchers) {
        TMaliyetFisMas voucher;
        if (!voucher.ReadByFisNo(number) || !Spread(voucher))
            continue;
        voucher.TutarOndalik = GetNDSVal()[ndstTutar];
        voucher.AccountIntegration = true;
        voucher.ModulChoice = GetProgramName({1, 78});
        voucher.Replace();
        QList<int> movements;
        for (const TMaliyetFisTra& cost : voucher.Masraflar)
            for (const TMaliyetFisSthar& movement : cost.Hareketler)
                movements += movement.StharIncKeyNo;
        FollowCostsOf(movements);
    }
}
