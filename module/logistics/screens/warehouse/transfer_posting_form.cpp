/*
 * Collects the month, the accounts and the manner in which depot transfers are posted to the
 * ledger, then runs the posting or makes a scheduler task of it. Settings turns the controls into
 * a posting object for both ways. Year, month and kind of stock also form the integration key, so
 * the locked state of the other controls is worked out again when the month or the kind is left.
 * The date lock and the integration check have to pass before anything is posted.
 */
#include "module/logistics/screens/warehouse/transfer_posting_form.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/logistics/engine/warehouse/posting_tasks.h"
#include "module/reports/screens/orders/order_report.h"
#include "module/ui/links/label_link.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"

// MuhExit tests typed accounts by the same condition, AGM = 'M', so a change here belongs there
// too.
const TPickerDef TDepTransFrm::Accounts{"MUPLAN", {{"HESAP_KODU", "#1341"}, {"HS_ADI", "#1342"}}, "#1341", "AGM = 'M'"};

TDepTransFrm::TDepTransFrm(TComponent* owner)
    : TFormChild(owner, "DepTransFrm", {.tag = 2269, .border = bsToolWindow, .catalogue = 1})
{
    Position = poScreenCenter;
    Kumule->SetColumns(2);
    LinkLabelOf(*Muh, {12, 2}, "HESAP_KODU");
    OKBtn->SetKorButtonType(kbtnOk);
    CikBtn->SetKorButtonType(kbtnCancel);
    CikBtn->Cancel = true;
}

bool TDepTransFrm::isSchedulerForm() const { return HasSuiteLibrary("Zamanlayici"); }

void TDepTransFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    const bool headOffice = NeededSession().Company().MerkezMi;
    const TPostingPeriod proposed = TPostingPeriod::LastMonth();
    yilKod->SetText(proposed.Yil);
    Ay->SetText(proposed.Ay);
    OfferChoices(*hesaptipi, kAccountTypeCaptions, htAlHes);
    OfferChoices(*cmbGirisTipi, kAccountTypeCaptions, htAlHes);
    OfferChoices(*rgTurKisitlamasi, kStockKindCaptions, tkHepsi);
    OfferChoices(*Kumule, {2537, 2536}, mtKumule);
    merkezde->SetVisible(headOffice);  // only there are all branches at hand
    btnGorev->SetVisible(isSchedulerForm() && headOffice);
    if (btnGorev->Visible())
        OKBtn->SetPopupMenu(PopupMenu1);
    // Comes last, because the key is built from the year, month and kind that were filled in
    // above.
    SetIntegrationChangeState(this);
}

void TDepTransFrm::SetChangeLocked(bool Kilitli)
{
    // The picker button of Muh is no member of its own and is found by name, so the name must stay
    // the same as in the declaration of Muh.
    for (TControl* control : std::initializer_list<TControl*>{Kumule, depolar, merkezde, Muh,
             dynamic_cast<TControl*>(FindComponent("MuhRehBtn")), hesaptipi, cmbGirisTipi, OKBtn})
        control->SetEnabled(!Kilitli);
}

QString TDepTransFrm::IntegrationKey() const
{
    // Year 2024, month 03 and all kinds give the module text followed by 202403%DEPTRANSMUH; for a
    // single kind its index stands in place of the percent sign.
    const int kind = rgTurKisitlamasi->ItemIndex();
    return ModulNoText() + yilKod->Text().trimmed() + Ay->Text().trimmed()
        + (kind == tkHepsi ? QString('%') : QString::number(kind)) + "DEPTRANSMUH";
}

void TDepTransFrm::CompleteMonth()
{
    const QString month = Ay->Text().trimmed();
    if (month.size() == 1)
        Ay->SetText('0' + month);
    LocalStrToInt(month);
}

void TDepTransFrm::AyExit(TComponent*)
{
    // The month is completed first, so that 3 and 03 lead to the same key.
    CompleteMonth();
    SetIntegrationChangeState(this);
}

void TDepTransFrm::MuhExit(TComponent*)
{
    const QString account = Muh->Text().trimmed();
    // The account may stay empty. An unknown one sends the focus back without a message.
    if (!account.isEmpty()
        && !TXQuery().RecSQL(Sql("Select 1 From MUPLAN Where AGM = 'M' And HESAP_KODU = %1", account)))
        Muh->SetFocus();
}

TKorXDepTransMuh TDepTransFrm::Settings(TOrtam Ortam) const
{
    TKorXDepTransMuh posting(Ortam);
    posting.FYilKodu = yilKod->Text().trimmed();
    posting.FAyKodu = Ay->Text().trimmed();
    posting.FMuhtelifTipHarDahEt = depolar->Checked();
    posting.FEntBilMerkezdeOlus = merkezde->Checked();
    posting.FFarkTransferMuhKodu = Muh->Text().trimmed();
    // Here and below the index of a choice is cast straight to its enum, so the choices must be
    // offered in the order of the enum values.
    posting.FCikisHesapTipi = THesapTipi(hesaptipi->ItemIndex());
    posting.FGirisHesapTipi = THesapTipi(cmbGirisTipi->ItemIndex());
    posting.FMuhTipi = TMuhasebelestirmeTipi(Kumule->ItemIndex());
    posting.FTurKisitlamasi = TTurKisitlamasi(rgTurKisitlamasi->ItemIndex());
    return posting;
}

void TDepTransFrm::OkBtnClick(TComponent*)
{
    // Must precede Settings, which copies the month as text: the button can be pressed while the
    // user is still in the month field.
    CompleteMonth();
    TKorXDepTransMuh posting = Settings(otInternal);
    const TProgramNo program{KorMdlNo, KorPrgNo};
    const TPostingPeriod period = TPostingPeriod::Of(posting.FYilKodu, posting.FAyKodu);
    if (const Verdict open = CheckDateLockForDate(program, poRecord, period.Son); !open)
        return TellRefusal(program, open);
    if (!CheckIntegratedChange(this, false, true, nullptr))
        return;
    posting.Calistir();
    // The form closes in either case; an empty reason means there is nothing to tell.
    if (!posting.WhyNot().isEmpty())
        ShowMessageDialog(posting.WhyNot(), mkNotice);
    Close();
}

// Posts nothing now: the same settings are handed to the scheduler, marked otExternal instead of
// otInternal.
void TDepTransFrm::ZamanGorevEkleClick(TComponent*) { GenerateSchedulerTask(TaskOf(Settings(otExternal))); }
