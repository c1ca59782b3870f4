/*
 * Enters four programs for order states and prices in the program table when the program starts.
 * Three open their form directly, while repricing goes through a function that asks first and may
 * open nothing.
 */
#include "module/ui/framework/programs.h"
#include "module/orders/dialogs/states/order_closing_form.h"
#include "module/orders/screens/states/approval_form.h"
#include "module/orders/screens/states/range_closing_form.h"
#include "module/orders/screens/states/repricing_form.h"

static const TPrograms orderStatePrograms(150,
    {
        {1, 49, "Islemler_Mi", "SiparisOnay__1__49", 32064, OpenProgram<TSipOnay_form>},
        {1, 22, "Islemler_Mi", "SiparisAcKapa__1__22", 32063, OpenProgram<TSipAcKapa_Form>},
        {1, 70, "Islemler_Mi", "OtomatikSiparisAcKapa__1__70", 32065, OpenProgram<TfrmOtomatikSiparisAcKapat>},
        {1, 15, "Islemler_Mi", "SipIrsFiyatDuzenleme__1__15", 32069, OpenRepricing},
    });
