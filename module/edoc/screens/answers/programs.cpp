/*
 * Registers the programs for answers and their reports through one static object, built before the
 * application uses it. Most entries open their form with OpenProgram; the waybill report needs its
 * own function.
 */
#include "module/edoc/screens/answers/answer_list.h"
#include "module/edoc/screens/answers/answer_report_forms.h"
#include "module/ui/framework/programs.h"

// It has the rights and settings of the report of invoices.
static TForm* OpenWaybillReport(TComponent& owner)
{
    // The form is created under number 106 although its entry below is 132.
    auto* form = TBasisKorForm::DilCreate<TYanitBazliIrsaliye_Form>({.module = 1, .program = 106}, &owner);
    form->Show();
    return form;
}

static const TPrograms answerPrograms(330,
    {{1, 87, "EFatura_Mi", "EFaturaYanit__1__87", 31611, OpenProgram<TResponseFaturaListesiForm>},
        {1, 106, "EFatura_Mi", "YanitBazliFaturaRaporu__1__106", 3945, OpenProgram<TYanitBazliFatura_Form>},
        {1, 131, "EIrsaliye_Mi", "IrsaliyeYanit__1__131", 4859, OpenProgram<TResponseIrsaliyeListesiForm>},
        {1, 132, "EIrsaliye_Mi", "YanitBekleyenIrsaliyeRaporu__1__132", 31612, OpenWaybillReport}});
