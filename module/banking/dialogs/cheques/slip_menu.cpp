// The menu of a slip: what is done to all its cheques or notes at once.
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/dialogs/cheques/tool_dialogs.h"
#include "module/banking/engine/cheques/slip_changes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

void TMusGiris::MenuyuHazirla()
{
    opluekGirii1->Caption = Metin(1096);
    if (Cek())
        VerenKoduDeiiklii1->Caption = Msg(9, 1243, "&Another giver");
    PopupMenu1->OnPopup = Method(this, &TMusGiris::PopupMenu1Popup);
    SetPopupMenu(PopupMenu1);
    CekSenet->SetPopupMenu(PopupMenu1);
}

// The menu of the list is about the row under it, unless another one is being typed.
void TMusGiris::ListedekiSatiraGit()
{
    const QString number = CekSenet->Cells(CekSenet->FixedCols(), CekSenet->Row());
    const bool begun = IsNew() ? !Alan("VADETRH").IsNull() || !Alan("TUTAR").IsNull() : Typing();
    if (!begun && !number.isEmpty() && (IsNew() || number != Yazi("SC_NO")))
        ScNoAc(number);
}

void TMusGiris::PopupMenu1Popup(TComponent*)
{
    if (PopupMenu1->PopupComponent.get() == CekSenet.get() && giriz_input->Active())
        ListedekiSatiraGit();
    const bool slip = ozet.Adet > 0;
    const bool stored = IsSaved();
    const bool open = giriz_input->Active() && Yazi("SC_YERI") == "P" && Yazi("SC_SONDUR") != "O";
    opluekGirii1->Enabled = slip && stored && open;
    VerenKoduDeiiklii1->Enabled = slip && stored && open && FEnable && !Yazi("SC_VERENK").isEmpty();
    TopluProjeKoduDegisikligi->Enabled = slip && open && FEnable && NeededSession().State().ProjeUygulamasiVar == 'E';
    mnGirTarihDegis->Enabled = stored && open;
}

// What is typed in a stored row belongs to the slip that a tool works on.
void TMusGiris::SatiriKaydet()
{
    if (giriz_input->State() == dsEdit)
        giriz_input->Post();
}

// The slip as it is now, to be completed again.
void TMusGiris::BordroDegisti()
{
    bordro = false;
    if (IsNew())
        CekSenet->Refresh();  // a new row is being typed
    else
        ScNoAc(Yazi("SC_NO"));
}

void TMusGiris::opluekGirii1Click(TComponent*)
{
    SatiriKaydet();
    const auto wish = TopluGirisSor(mcs);
    if (!wish)
        return;
    std::exception_ptr failure;
    try {
        CekSenetCogalt(mcs, Yazi("SC_NO"), *wish);
    } catch (const std::exception&) {  // those before it are saved
        failure = std::current_exception();
    }
    BordroDegisti();
    if (failure)
        std::rethrow_exception(failure);
}

void TMusGiris::VerenKoduDeiiklii1Click(TComponent*)
{
    SatiriKaydet();
    const QString giver = Yazi("SC_VERENK");
    const auto next = YeniVerenSor(mcs, giver, Alan("DOVTIP").AsInteger());
    if (!next || *next == giver)
        return;
    if (AltCariMi(*next))
        RaiseWarning(Msg(2020, "A sub-account of a customer takes no entries"));
    if (CheckIntegratedChange(this, true, true, nullptr))
        BordroyuTamamla(false, *next);
}

void TMusGiris::mnGirTarihDegisClick(TComponent*)
{
    SatiriKaydet();
    const auto day = GirisTarihiDegistir(mcs, Alan("SC_GIRTRH").AsDateTime());
    const QString question = Msg(35254, "The entry date of the whole slip changes") + ' ' + Msg(-1427, "Go on?");
    if (!day || ShowMessageDialog(question, mkYesNo) != mrYes)
        return;
    BordroTarihiDegistir(mcs, acikBordro, *day);
    BordroDegisti();
}

void TMusGiris::TopluProjeKoduDegisikligiClick(TComponent*)
{
    SatiriKaydet();
    const auto project = ProjeKoduSor();
    const QString question = Msg(10, 1147, "The project of the whole slip changes") + ' ' + Msg(-1427, "Go on?");
    if (!project || ShowMessageDialog(question, mkYesNo) != mrYes)
        return;
    BordroProjesiDegistir(mcs, acikBordro, *project);
    BordroDegisti();
}
