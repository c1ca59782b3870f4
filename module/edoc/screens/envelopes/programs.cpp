/*
 * Ties the program numbers of the envelope screens to the functions that open them. Both tables
 * are static objects, built at program start without a call from here. Program 98 has its own
 * opener, as its window is modal; the other entries use OpenProgram.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/edoc/screens/envelopes/envelope_box_form.h"
#include "module/edoc/screens/envelopes/integrator_form.h"
#include "module/edoc/screens/envelopes/log_form.h"
#include "module/edoc/screens/envelopes/system_response_forms.h"
#include "module/ui/framework/programs.h"

// The small window has the layout and the rights of program 93.
static TForm* AskSystemResponse(TComponent& owner)
{
    // The form is released through Free and not by delete, also when ShowModal ends with an
    // exception.
    const std::unique_ptr<TFrmSysResponse, void (*)(TFrmSysResponse*)> form(
        TBasisKorForm::DilCreate<TFrmSysResponse>({.module = 1, .program = 93}, &owner),
        [](TFrmSysResponse* shown) { shown->Free(); });
    form->ShowModal();
    // The window is gone by now, so there is no form to hand back.
    return nullptr;
}

// 115, the number of the outbox elsewhere, is that of the reflected discounts here.
static const TPrograms envelopePrograms(210,
    {{1, 112, "EFatura_Mi", "GelenKutusu__1__112", 31130, OpenProgram<TGelenKutusuForm>},
        {1, 965, "EFatura_Mi", "GidenKutusu__1__965", 31131, OpenProgram<TGidenKutusuForm>},
        {1, 129, "EIrsaliye_Mi", "IrsaliyeGelenKutusu__1__129", 31130, OpenProgram<TGelenIrsaliyeKutusuForm>},
        {1, 127, "EIrsaliye_Mi", "IrsaliyeGidenKutusu__1__127", 31131, OpenProgram<TGidenIrsaliyeKutusuForm>}});
// Each number here is the one a menu or a test opens the screen by, such as 134 for the
// differences.
static const TPrograms envelopeTools(290,
    {{1, 98, "EFatura_Mi", "SistemYanitiGonder__1__98", 31125, AskSystemResponse},
        {1, 99, "EFatura_Mi", "IletilmemisSistemYanitlari__1__99", 31126, OpenProgram<TSistemYanitGonder>},
        {1, 97, "EFatura_Mi", "EFaturaLogKayitlari__1__97", 31132, OpenProgram<TLogKayitlari>},
        {1, 134, "EFatura_Mi", "EntegratorFarkRaporu__1__134", 31128, OpenProgram<TEntegratorFark>}});
