/*
 * Registers three order screens during static initialisation, each tied to the function that opens
 * it; two go through OpenProgram, the third brings an opener of its own.
 */
#include "module/orders/dialogs/fulfilment_form.h"
#include "module/orders/screens/tracking/tracking_forms.h"
#include "module/ui/framework/programs.h"

static const TPrograms programs(300,
    {
        {1, 32, "StandartRaporlar_Mi", "TekSiparisIsleme__1__32", 90, OpenProgram<TTek_Siparis_isleme>},
        {1, 123, "StandartRaporlar_Mi", "SiparisIzleme__1__123", 4029, OpenProgram<TSiparis_izleme>},
        {1, 241, "StandartRaporlar_Mi", "SiparisKarsilamaDurumu__1__241", 3348, TSipKarDurSorgulama::FormOlustur},
    });
