/*
 * Gathers the period, ranges and options for posting warehouse slips, then either posts them at
 * once or makes a scheduler task of them. Settings() reads the fields into one TKorXAmbMuhFis for
 * both ways. Before posting, tamamClick checks the month, the date lock and whether the period may
 * be posted again, in that order. IntegrationKey() names the period by year, month and day, so a
 * change to these fields is followed by SetIntegrationChangeState.
 */
#include "module/logistics/screens/warehouse/slip_posting_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/logistics/engine/warehouse/posting_tasks.h"
#include "module/logistics/screens/warehouse/voucher_list_report.h"
#include "module/reports/screens/orders/order_report.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"

const TPickerDef Tambar_muh::Slips{"FATREHBER",
    {{"FATIRS_NO", "#1802"}, {"ACIKLAMA", "#731"}, {"TARIH", "#503"}, {"CARI_KODU", "#943"}}, "#1047",
    "FTIRSIP In ('8', '9') And YEDEK = 'X'"};

// The company works out its costs for all branches together: they are posted together, too.
static bool CostsOfAllBranches() { return GetCachedParamQueryBySQL("MALIYETPARAM")->IsOn("SUBE_DAHIL_MALIYET"); }

Tambar_muh::Tambar_muh(TComponent* owner)
    : TFormChild(owner, "ambar_muh", {.tag = 175, .border = bsToolWindow, .catalogue = 1})
{
    Position = poScreenCenter;
    AYKODU->SetEditMask("99;1;_");
    yilkodu->SetEditMask("9999;1;_");
    Gun->TypeOfField = taByte;
    grupkod.LinkLabel(4, 22, "grup_kod");
    neFisNo.LinkLabel(1, 75, "Numara");
    tamam->SetKorButtonType(kbtnOk);
    iptal->SetKorButtonType(kbtnCancel);
    iptal->Cancel = true;
}

// Scheduling is offered only where the library for it is present; this decides on both the button
// and the popup menu.
bool Tambar_muh::isSchedulerForm() const { return HasSuiteLibrary("Zamanlayici"); }

void Tambar_muh::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    const TPostingPeriod proposed = TPostingPeriod::LastMonth();
    AYKODU->SetText(proposed.Ay);
    yilkodu->SetText(proposed.Yil);
    // The box is open only to a head office with branches, and only if the cost setting has not
    // decided the matter already.
    SubeDahil->SetEnabled(!CostsOfAllBranches() && NeededSession().Company().MerkezMi && HasBranches());
    OfferChoices(*hesaptipi, kAccountTypeCaptions, htAlHes);
    OfferChoices(*rgTurKisitlamasi, kStockKindCaptions, tkHepsi);
    ChbMamulParcalamaDahil->SetEnabled(false);
    btnGorev->SetVisible(isSchedulerForm());
    if (isSchedulerForm())
        tamam->SetPopupMenu(PopupMenu1);
    // Stands after the month and year have been filled in, because IntegrationKey is built from
    // them.
    SetIntegrationChangeState(this);
}

QString Tambar_muh::IntegrationKey() const
{
    // Day 0 stands for the whole month and is left out. March 2026 gives the module number, then
    // 202603 and %AMBARMUH; with day 5 the middle part is 20260305.
    const int day = Gun->AsInteger();
    QString key = ModulNoText() + yilkodu->Text().trimmed().rightJustified(4, '0')
        + AYKODU->Text().trimmed().rightJustified(2, '0');
    if (day)
        key += QString::number(day).rightJustified(2, '0');
    return key + "%AMBARMUH";
}

// Leaving the window is always possible.
void Tambar_muh::aykoduExit(TComponent*)
{
    if (ActiveControl() == iptal)
        return;
    NeedMonth();
    SetIntegrationChangeState(this);
}

// Turns 3 into 03 and returns. An empty month, 13, or text that toInt reads as 0 brings a message
// and puts the focus back; EAbort then stops the caller too, so nothing after the call runs with a
// bad month.
void Tambar_muh::NeedMonth()
{
    const QString month = AYKODU->Text().trimmed();
    const bool none = month.isEmpty();
    if (!none && month.toInt() >= 1 && month.toInt() <= 12)
        return AYKODU->SetText(month.rightJustified(2, '0'));
    ShowMessageDialog(none ? Msg(300, "The month is missing.") : Msg(37212, "There are 12 months."), mkNotice);
    AYKODU->SetFocus();
    throw EAbort();
}

void Tambar_muh::GunExit(TComponent*)
{
    if (!IsIntegerText(Gun->Text()))
        return Gun->SetText("0");
    SetIntegrationChangeState(this);
}

// Products that were taken apart are posted by slip only. What was ticked before stays.
void Tambar_muh::fisno_kirilClick(TComponent*)
{
    ChbMamulParcalamaDahil->SetEnabled(fisno_kiril->Checked());
    if (fisno_kiril->Checked())
        ShowMessageDialog(Msg(2106, "Each slip gets lines of its own."), mkNotice);
}

TKorXAmbMuhFis Tambar_muh::Settings(TOrtam Ortam) const
{
    TKorXAmbMuhFis posting(Ortam);
    posting.FIntAy = AYKODU->Text().trimmed();
    posting.FIntYil = yilkodu->Text().trimmed();
    posting.FIntGun = Gun->AsInteger();
    posting.FAciklama = acik->Text();
    posting.FGrupKod1 = grupkod.From->Code();
    posting.FGrupKod2 = grupkod.To->Code();
    posting.FFisNo1 = neFisNo.From->Code();
    posting.FFisNo2 = neFisNo.To->Code();
    posting.FAmbFisNoKirilimliAktar = fisno_kiril->Checked();
    // A disabled box can still hold a tick, so Enabled is asked as well. Costs worked out for all
    // branches together override the box.
    posting.FSubelerDahil = (SubeDahil->Enabled() && SubeDahil->Checked()) || CostsOfAllBranches();
    // The index is cast straight to the enum, so the captions offered in FormCreate must keep the
    // order of the enumerators. The same goes for the stock kinds below.
    posting.FHesapTipi = THesapTipi(hesaptipi->ItemIndex());
    posting.FTurKisit = TTurKisitlamasi(rgTurKisitlamasi->ItemIndex());
    posting.MamulParcalamaDahil = ChbMamulParcalamaDahil->Checked();
    return posting;
}

void Tambar_muh::tamamClick(TComponent*)
{
    // Comes before Settings, which reads the month that is padded here.
    NeedMonth();
    TKorXAmbMuhFis posting = Settings(otInternal);
    const TPostingPeriod period = TPostingPeriod::Of(posting.FIntYil, posting.FIntAy, posting.FIntGun);
    const TProgramNo program{KorMdlNo, KorPrgNo};
    // The last day of the period is what is checked: for March 2026 without a day, 31.03.2026.
    if (const Verdict open = CheckDateLockForDate(program, poRecord, period.Son); !open) {
        TellRefusal(program, open);
        AYKODU->SetFocus();
        return;
    }
    if (!SlipsPostedAgain.IsOn()  // else the posting itself asks
        && !CheckIntegratedChange(this, false, true, nullptr))
        return;
    posting.Calistir();
    // The period may have become a posted one, so the form shows its state anew before it goes on.
    SetIntegrationChangeState(this);
    // With vouchers the list opens and the form stays. With none and no failure there was nothing
    // to post, and the form closes. After a failure it stays open, so that the user can change the
    // settings and try again.
    if (!posting.MuhFisList().empty())
        ShowVoucherList(posting.MuhFisList());
    else if (!posting.Failed())
        Close();
}

void Tambar_muh::ZamanGorevEkleClick(TComponent*) { GenerateSchedulerTask(TaskOf(Settings(otExternal))); }
