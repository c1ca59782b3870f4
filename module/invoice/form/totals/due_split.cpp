// How the total falls due when the document is saved: as typed, or by the terms of its lines.
#include "module/core/containers/record_tree.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/small_windows.h"
#include "platform/base/errors.h"

static const TSpecialParam dueListRequired{
    "FATURA", "VADEBOSGECME", 43413, "Documents that are paid in instalments need them: H all, F", TSpecialParam::Text};

bool HasDueDatePage(const TGnlFat& document)
{
    return document.DueDates.CarideBolunsun && !document.Hediye && IsTradeKind(document.Ust.FtIrSip)
        && !IsTransfer(document.Ust.FtIrSip);
}

static bool NeedsDueList(const TGnlFat& document)
{
    const QString kinds = HasDueDatePage(document) ? dueListRequired.Value() : QString();
    const TAltFat kind = document.Ust.FtIrSip;
    return kinds == "H" || (kinds == "F" && document.IsFatura()) || (kinds == "I" && (kind == afSIrs || kind == afAIrs))
        || (kinds == "S" && document.IsSiparis());
}

void TVadeTab::TakeTypedDueList(bool useHook, const QDateTime& baseDate)
{
    TUstBilgiler& ust = GnlFat->Ust;
    const int rows = std::min(VadeGunGrid->RowCount() - 1, 30);
    long double sum = 0;
    GnlFat->DueDates.VadeTop.Clear();
    for (int i = 1; i <= rows; i++) {
        ust.Gunler[i] = StrToIntNoSeparators(VadeGunGrid->Cells(1, i));
        ust.Bolor[i] = TextToFloat(VadeGunGrid->Cells(4, i));
        ust.RaporKodu[i] = VadeGunGrid->Cells(5, i);
        ust.VProjeKodu[i] = VadeGunGrid->Cells(colVadePrjKod, i);
        if (useHook)
            ust.Gunler[i] = int(baseDate.daysTo(QuietDueDate(ust.Cari.Kod, 0, baseDate.addDays(ust.Gunler[i]))));
        sum += ust.Bolor[i];
    }
    if (GnlPrm->CARIDE_BOLUNSUN == 'E' && GnlPrm->vade_gun != 'E')
        for (int i = 30; i >= 1; i--)
            if (ust.Bolor[i] != 0) {  // the last one takes what the totals have moved since
                ust.Bolor[i] = RoundToDecimals(
                    ust.Bolor[i] - (sum - OdenecekTutar(*GnlFat)), GnlFat->NDSVal[ndstTutar]);
                break;
            }
    for (int i = 1; i <= rows; i++)
        if (ust.Bolor[i] != 0) {
            TVadeProje& due = GnlFat->DueDates.VadeTop[GnlFat->DueDates.VadeProjeKey(ust.Gunler[i], ust.VProjeKodu[i])];
            due = {.VadeGunu = ust.Gunler[i],
                .ProjeKodu = ust.VProjeKodu[i],
                .Tutar = due.Tutar + ust.Bolor[i],
                .RaporKodu = QString(ust.RaporKodu[i])};
        }
}

// Lines with the same term and project fall due together.
void TVadeTab::SplitDueDatesByLines()
{
    const TUstBilgiler& ust = GnlFat->Ust;
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const bool withoutVat = ust.FtIrSip == afSFat && ust.Tipi == ftIhracat
        && (ust.Exporttype == ftIhrKayit || ust.Exporttype == ftIhrKurFarki);
    long double sum = 0;
    for (const TGnlKalemPtr& line : lines.YedKlmList()) {
        const bool amountLine = line->STra_HTUR == 'E';
        const long double quantity = amountLine ? 1 : lines.GCMFMik(*line),
                          vat = withoutVat && !amountLine ? 1 : 1 + line->STra_KDV / 100;
        const int days = amountLine || GnlPrm->vade_gun == 'E' ? line->STra_ODEGUN : ust.OdemeGunu;
        TVadeProje& due = GnlFat->DueDates.VadeTop[GnlFat->DueDates.VadeProjeKey(days, line->ProjeKodu)];
        due.VadeGunu = days;
        due.ProjeKodu = line->ProjeKodu;
        due.Tutar += double(quantity * line->STra_NF * vat);
        sum += quantity * line->STra_NF * vat;
    }
    if (GnlFat->DueDates.VadeTop.Count() == 0 || sum == 0 || std::abs(sum - ust.GenelToplam) <= 0.00001L)
        return;
    long double left = ust.GenelToplam;
    for (auto& [key, due] : GnlFat->DueDates.VadeTop) {
        due.Tutar = double(due.Tutar * ust.GenelToplam / sum);
        left -= due.Tutar;
    }
    GnlFat->DueDates.VadeTop.At(0).value.Tutar += double(left);
}

static const TSpecialParam meanTermInHeader{
    "FATURA", "ORTVADEUSTYANSIT", 43414, "The mean of the instalments becomes the term of the document."};

void TVadeTab::VadeIslemleri(bool useHook, const QDateTime& baseDate)
{
    TUstBilgiler& ust = GnlFat->Ust;
    ust.Bolor = {};
    ust.Gunler = {};
    ust.RaporKodu = {};
    ust.VProjeKodu = {};
    const bool typed = VadeGunGrid && GnlFat->DueDates.CarideBolunsun && !VadeGunGrid->Cells(1, 1).isEmpty();
    if (!GnlFat->DueDates.CarideBolunsun && GnlPrm->vade_gun != 'E' && !GnlFat->Risk.RiskAsanlariVadele())
        GnlFat->DueDates.VadeTop.Clear();  // what an earlier try has left
    if (typed && GnlPrm->vade_gun != 'E')
        TakeTypedDueList(useHook, baseDate);
    if (GnlFat->DueDates.VadeTop.Count() == 0 && NeedsDueList(*GnlFat)) {
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, "Vade Listesi Boş Geçilemez!..");
        Abort();
    }
    if (GnlFat->DueDates.VadeTop.Count() == 0 && !typed)
        SplitDueDatesByLines();
    if (meanTermInHeader.IsOn()) {
        const int16_t average = int16_t(GnlFat->DueDates.ortalamavade());
        if (GnlFat->DueDates.CarideBolunsun && GnlFat->Prm.vade_gun == 'H' && GnlFat->Prm.vade_tar == 'H')
            for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.YedKlmList())
                line->STra_ODEGUN = average;
        ust.OdemeGunu = average;
        ust.OdemeTarihi = ust.Tarih.addDays(average);
    }
}
