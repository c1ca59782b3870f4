/*
 * Runs the window in which a slip is completed, from proposing its values to printing it. DoShow
 * fills the fields from the parameters and the slip's own rows, and the click handlers keep the
 * boxes that depend on each other in step. On OK the checks run first, then TakeChoices copies the
 * fields into Params, Complete asks its questions and does the work, and AfterCompletion hands
 * over printing and notifications. Callers learn the outcome from Dogru, not from the modal
 * result.
 */
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/dialogs/cheques/completion_questions.h"
#include "module/banking/dialogs/cheques/slip_output.h"
#include "module/banking/engine/cheques/slip_changes.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"
#include "module/ui/services/after_commit.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// The small host of the suite neither shares slips out nor has designs for them.
static bool FullProgram() { return NeededSession().State().KorvanUrunNumarasi != 3; }

Tbortam::Tbortam(TComponent* owner, const TBordroParametreleri& params, const TTamamlamaYeri& place)
    : TKorForm(owner, "ortam", {.tag = 390, .border = bsDialog, .catalogue = 100}), Params(params), Yer(place)
{
    Position = poScreenCenter;
    OrtakIslemTipi = place.OrtakIslemTipi;
    toptut->SetEnabled(false);
    for (TKorMaskEdit* day : {adatt.get(), EntTar.get()})
        day->SetEditMask(GetDateEditMask());
    tamam->SetKorButtonType(kbtnOk);
    iptal->SetKorButtonType(kbtnCancel);
    MakeCancelButton(*iptal);
}

// ---- What is proposed

void Tbortam::DoShow()
{
    TKorForm::DoShow();
    if (!SenetMi(Params.mdl))
        static_cast<TControl*>(FindComponent("toptut_L"))->SetCaption(Msg(100, 397, "Total of the cheques"));
    TXQuery slip;
    // An aggregate returns one row even for a slip without papers. VerenKod is then empty, which
    // tamamClick takes as the sign of an empty slip.
    slip.RecSQL(Sql("Select Sum(TUTAR), Max(SC_VERENK) From %1 Where SC_ALB_NO = %2",
        SqlPiece{CekSenetTabloAdi(Params.mdl)}, Params.belgeno));
    toptut->SetFloat(slip.Fields(0).AsFloat());
    VerenKod = slip.Fields(1).AsString();
    SetUpPosting();
    SetUpPrinting();
}

void Tbortam::SetUpPosting()
{
    adatt->SetDate(Params.AdatTarihi);
    EntTar->SetDate(Params.EntegreTarihi);
    // The posting day matters only where the company posts to the ledger; tamamClick checks its
    // lock under the same condition.
    EntTar->SetEnabled(NeededSession().Company().MhHesEnt == 'E');
    EnableLabelOf(*EntTar);
    Rapor_kodu->SetText(Params.RaporKodu);
    Rap_Kod->SetText(Params.RapKod);
    for (TKorEdit* code : {Rapor_kodu.get(), Rap_Kod.get()}) {
        code->SetEnabled(Params.carid != 'E');  // each cheque has its own
        EnableLabelOf(*code);
    }
    ParcalaCB->SetVisible(FullProgram());
    // The FullProgram test comes first, so the small host does not look for parts. A slip that was
    // shared out before comes up with the box ticked.
    ParcalaCB->SetChecked(FullProgram() && ParcalamaVarMi(Params.mdl, Params.belgeno));
    carimuh->SetChecked(true);
}

static const TSpecialParam slipPrintProposed{
    "CEKSENET", "BORDROBASIMI", 44001, "The box for printing is ticked when a slip of cheques or notes"};

void Tbortam::SetUpPrinting()
{
    aciklamabas->SetChecked(GetCachedParamQuery(SenetMi(Params.mdl) ? PRM_MSEN : PRM_MCEK)->IsOn("BORD_SAT"));
    aciklamabas->SetEnabled(false);
    OzelBasim->SetEnabled(false);
    // This must be known before bordrobas is ticked below, because bordrobasClick reads it.
    ozelBasExist = FullProgram() && BordroDizayniVarMi();
    bordrobas->SetChecked(slipPrintProposed.IsOn());
}

// ---- What hangs on what

void Tbortam::bordrobasClick(TComponent*)
{
    // Both other boxes mean something only when the slip is printed. Where a design exists it is
    // proposed each time printing is ticked; without one, its box stays closed and empty.
    const bool prints = bordrobas->Checked();
    aciklamabas->SetEnabled(prints);
    if (!prints)
        aciklamabas->SetChecked(false);
    OzelBasim->SetEnabled(prints && ozelBasExist);
    OzelBasim->SetChecked(prints && ozelBasExist);
}

void Tbortam::OzelBasimClick(TComponent*)
{
    const bool byDesign = OzelBasim->Checked();
    // A design and the descriptions exclude each other. Unticking the design opens the box for
    // descriptions again but does not restore its tick.
    aciklamabas->SetEnabled(!byDesign && bordrobas->Checked());
    if (byDesign)
        aciklamabas->SetChecked(false);
}

void Tbortam::carimuhClick(TComponent*)
{
    // Parts are asked for only on the way that posts, so a slip that is not posted cannot keep
    // this tick.
    ParcalaCB->SetEnabled(carimuh->Checked());
    if (!carimuh->Checked())
        ParcalaCB->SetChecked(false);
}

// ---- The slip, as the ledger and the print log know it

QString Tbortam::IntegrationKey() const { return BordroAnahtari(Params.mdl, Params.belgeno, VerenKod); }

std::optional<TBasimKey> Tbortam::BasimListesi()
{
    // Without a slip number there is nothing to look up in the print log. Slip 12 would give the
    // key "<NO>12</NO>".
    if (Params.belgeno.isEmpty())
        return {};
    return TBasimKey{16, "<NO>" + Params.belgeno + "</NO>"};
}

// ---- Completing it

bool Tbortam::DayAllows(TKorMaskEdit& day)
{
    // The day must be both unlocked and valid. Either failure puts the user back in the field, but
    // only a lock has a reason to show.
    const Verdict verdict = CheckDateLockForDate({Params.mdl, NeededSession().Program()}, poRecord, day.Date());
    if (verdict && day.Date().isValid())
        return true;
    if (!verdict)
        ShowMessageDialog(verdict.reason, mkError);
    FocusLater(&day);
    return false;
}

void Tbortam::TakeChoices()
{
    Params.AdatTarihi = adatt->Date();
    Params.EntegreTarihi = EntTar->Date();
    // One character is kept, after the spaces are cut: " A" becomes "A".
    Params.RaporKodu = Rapor_kodu->Text().trimmed().left(1);
    Params.RapKod = Rap_Kod->Text();
}

void Tbortam::tamamClick(TComponent*)
{
    const bool posts = carimuh->Checked();
    // Locks count only when something is posted. The first day that is refused ends the attempt,
    // so the user deals with one at a time.
    if (posts && (!DayAllows(*adatt) || (NeededSession().Company().MhHesEnt == 'E' && !DayAllows(*EntTar))))
        return;
    if (VerenKod.isEmpty()) {
        ShowMessageDialog(
            SenetMi(Params.mdl) ? Msg(100, 416, "The slip has no notes") : Msg(100, 417, "The slip has no cheques"),
            mkError);
        // There is nothing to complete, so the window closes with Dogru still false.
        ModalResult = mrCancel;
        return;
    }
    // The user is asked only if the slip is posted already and is to be posted again. Params is
    // still untouched here, so a refusal costs nothing.
    if (posts && Yer.Uyar && !CheckIntegratedChange(this, true, true, nullptr))
        return;
    TakeChoices();
    try {
        // Exceptions of other types pass through, and then neither AfterCompletion nor the closing
        // with mrOk is reached.
        Complete();
    } catch (const EKorvanWarning& refusal) {  // nothing has changed, and what was typed stays
        ShowMessageDialog(QString::fromUtf8(refusal.what()), mkError);
        return;
    }
    AfterCompletion();
    ModalResult = mrOk;
}

// All questions come first. A slip that changes its giver is completed for the new one, or stays as it is.
void Tbortam::Complete()
{
    const bool posts = carimuh->Checked();
    if (posts)
        BordroSorulari(Params, ParcalaCB->Checked(), Yer.YeniVeren);
    else
        BordroYoluSor(Params);
    TBordroSonucu result;
    // The work is wrapped up so that it can run alone or be handed to BordroVereniDegistir, which
    // ties it to the change of giver. An unposted slip leaves the result empty.
    const auto complete = [&] {
        if (posts)
            result = BordroTamamlamaIsle(Params);
        else
            BordroTamamlamaEntegresiz(Params);
    };
    if (Yer.YeniVeren.isEmpty())
        complete();
    else
        BordroVereniDegistir(Params.mdl, Params.belgeno, Yer.YeniVeren, complete);
    // Set before the follow-up offers: if one of them fails, the slip still counts as completed.
    Dogru = true;
    // With the list emptied, BordroTamamlandi opens no closing of items, but it can still print
    // the parts.
    if (Yer.HizliTahsilat)  // the collection closes its items itself
        result.OzelHesList.clear();
    if (posts)
        BordroTamamlandi(Params, result);
}

void Tbortam::AfterCompletion()
{
    // Printing is queued before the notifications. The design wins over the standard printout,
    // which alone uses the box for descriptions.
    if (bordrobas->Checked())
        AfterSaved([this] {
            if (OzelBasim->Checked())
                BordroBasimDLL(Params.mdl, Params.belgeno);
            else
                BordroDokumuAc(Params.mdl, Params.belgeno, aciklamabas->Checked());
        });
    AfterSaved([this] { BordroBildirimleri(Params.mdl, Params.belgeno); });
}

bool BordroTamamla(const TBordroParametreleri& Params, const TTamamlamaYeri& Yer)
{
    const std::unique_ptr<Tbortam, TFreeDialog> form(
        TKorForm::DilCreate<Tbortam>({.module = Params.mdl}, nullptr, Params, Yer));
    form->ShowModal();
    return form->Dogru;
}
