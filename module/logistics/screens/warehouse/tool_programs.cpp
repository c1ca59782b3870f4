/*
 * Enters five warehouse forms in the program table while static objects are constructed, so
 * nothing has to call this code. The second number of a row is the one a program is opened by,
 * such as 46 for TDeptransonay.
 */
#include "module/logistics/screens/warehouse/depot_control_form.h"
#include "module/logistics/screens/warehouse/receipt_of_issue_form.h"
#include "module/logistics/screens/warehouse/slip_tracking_form.h"
#include "module/logistics/screens/warehouse/transfer_forms.h"
#include "module/ui/framework/programs.h"

static const TPrograms warehouseTools(170,
    {
        {1, 46, "Islemler_Mi", "DepolarArasiTransferOnayi__1__46", 37306, OpenProgram<TDeptransonay>},
        {1, 47, "Islemler_Mi", "AmbarGirisFisiOlusturma__1__47", 1941, OpenProgram<TAmbarGFisiOlusturma>},
        {1, 53, "Islemler_Mi", "DepolarArasiTransferTersIslem__1__53", 2096, OpenProgram<TFrmDepTransOlustur>},
        {1, 55, "Islemler_Mi", "DepoKabul__1__55", 2161, OpenProgram<TfrmDepokabul>},
        {1, 125, "StandartRaporlar_Mi", "AmbarFisiDatIzleme__1__125", 37312, OpenProgram<TAmbar_dat_izleme>},
    });
