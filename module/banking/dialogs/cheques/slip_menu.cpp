// The menu of a slip: what is done to all its cheques or notes at once.
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/dialogs/cheques/tool_dialogs.h"
#include "module/banking/engine/cheques/slip_changes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

void TMusGiris::PrepareMenu()
{
    opluekGirii1->Caption = KindText(1096);
    if (IsCheque())
        VerenKoduDeiiklii1->Caption = Msg(9, 1243, "&Another giver");
    PopupMenu1->OnPopup = Method(this, &TMusGiris::PopupMenu1Popup);
    SetPopupMenu(PopupMenu1);
    CekSenet->SetPopupMenu(PopupMenu1);
}

// The menu of the list is about the row under it, unless another one is being typed.
void TMusGiris::GoToListedRow()
{
    const QString number = CekSenet->Cells(CekSenet->FixedCols(), CekSenet->Row());
    const bool begun = IsNew() ? !Column("VADETRH").IsNull() || !Column("TUTAR").IsNull() : Typing();
    if (!begun && !number.isEmpty() && (IsNew() || number != ColumnText("SC_NO")))
        ScNoAc(number);
}

void TMusGiris::PopupMenu1Popup(TComponent*)
{
    if (PopupMenu1->PopupComponent.get() == CekSenet.get() && giriz_input->Active())
        GoToListedRow();
    const bool slip = figures.Adet > 0;
    const bool stored = IsSaved();
    const bool open = giriz_input->Active() && ColumnText("SC_YERI") == "P" && ColumnText("SC_SONDUR") != "O";
    opluekGirii1->Enabled = slip && stored && open;
    VerenKoduDeiiklii1->Enabled = slip && stored && open && FEnable && !ColumnText("SC_VERENK").isEmpty();
    TopluProjeKoduDegisikligi->Enabled = slip && open && FEnable && NeededSession().State().ProjeUygulamasiVar == 'E';
    mnGirTarihDegis->Enabled = stored && open;
}

// What is typed in a stored row belongs to the slip that a tool works on.
void TMusGiris::SaveTypedRow()
{
    if (giriz_input->State() == dsEdit)
        giriz_input->Post();
}

// The slip as it is now, to be completed again.
void TMusGiris::SlipChanged()
{
    slipCompleted = false;
    if (IsNew())
        CekSenet->Refresh();  // a new row is being typed
    else
        ScNoAc(ColumnText("SC_NO"));
}

void TMusGiris::opluekGirii1Click(TComponent*)
{
    SaveTypedRow();
    const auto wish = TopluGirisSor(mcs);
    if (!wish)
        return;
    std::exception_ptr failure;
    try {
        CekSenetCogalt(mcs, ColumnText("SC_NO"), *wish);
    } catch (const std::exception&) {  // those before it are saved
        failure = std::current_exception();
    }
    SlipChanged();
    if (failure)
        std::rethrow_exception(failure);
}

void TMusGiris::VerenKoduDeiiklii1Click(TComponent*)
{
    SaveTypedRow();
    const QString giver = ColumnText("SC_VERENK");
    const auto next = YeniVerenSor(mcs, giver, Column("DOVTIP").AsInteger());
    if (!next || *next == giver)
        return;
    if (AltCariMi(*next))
        RaiseWarning(Msg(2020, "A sub-account of a customer takes no entries"));
    if (CheckIntegratedChange(this, true, true, nullptr))
        BordroyuTamamla(false, *next);
}

void TMusGiris::mnGirTarihDegisClick(TComponent*)
{
    SaveTypedRow();
    const auto day = GirisTarihiDegistir(mcs, Column("SC_GIRTRH").AsDateTime());
    const QString question = Msg(35254, "The entry date of the whole slip changes") + ' ' + Msg(-1427, "Go on?");
    if (!day || ShowMessageDialog(question, mkYesNo) != mrYes)
        return;
    BordroTarihiDegistir(mcs, openSlip, *day);
    SlipChanged();
}

void TMusGiris::TopluProjeKoduDegisikligiClick(TComponent*)
{
    SaveTypedRow();
    const auto project = ProjeKoduSor();
    const QString question = Msg(10, 1147, "The project of the whole slip changes") + ' ' + Msg(-1427, "Go on?");
    if (!project || ShowMessageDialog(question, mkYesNo) != mrYes)
        return;
    BordroProjesiDegistir(mcs, openSlip, *project);
    SlipChanged();
}
