/*
 * Registers the supply screens in two static tables, built when the program starts, whose rows tie
 * a program number and its text keys to the function that opens the form; all rows but one open it
 * without a further check.
 */
#include "module/ui/framework/programs.h"
#include "module/invoice/document/kind_rules.h"
#include "module/orders/screens/supply/branch_setup_forms.h"
#include "module/orders/screens/supply/other_branch_form.h"
#include "module/orders/screens/supply/supplier_orders_form.h"
#include "module/orders/screens/supply/waybills_form.h"
#include "platform/base/errors.h"

// The check comes before OpenProgram, so if the parameter is not 'E' the warning ends the call and
// no form is made.
static TForm* OpenSupplierOrders(TComponent& owner)
{
    if (GetFatParam(afSSip).MusSipSatSipOlus != 'E')
        RaiseWarning(Msg(1890, "The sales parameters do not allow"));
    return OpenProgram<TfrmSipOlus>(owner);
}

static const TPrograms supplyPrograms(155,
    {
        {1, 51, "Islemler_Mi", "SiparistenOtomatikIrsaliye__1__51", 32330, OpenProgram<TSiparis_irsaliyeleme>},
        {1, 45, "Islemler_Mi", "SaticiSiparisiOlusturma__1__45", 32340, OpenSupplierOrders},
        {1, 167, "Islemler_Mi", "FarkliSubedenSiparisSevkiyati__1__167", 32350,
            OpenProgram<other_branch::TfrmDispatchOrderFromOtherBranch>},
    });
static const TPrograms supplySetup(250,
    {
        {1, 168, "Kayit_Mi", "FarkliSubeSevkDepoYetki__1__168", 32370,
            OpenProgram<TfrmOtherBranchWarehousePermissions>},
        {1, 169, "Kayit_Mi", "FarkliSubeSevkCariEslestirme__1__169", 32380, OpenProgram<TfrmBranchCustomerMatch>},
    });
