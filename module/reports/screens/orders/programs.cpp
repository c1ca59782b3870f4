/*
 * Registers the order and waybill reports through the constructor of one static object, tying each
 * pair of numbers to the function that opens its form.
 */
#include "module/reports/screens/orders/item_forms.h"
#include "module/reports/screens/orders/line_forms.h"
#include "module/reports/screens/orders/order_forms.h"
#include "module/ui/framework/programs.h"

// The caption numbers 28500, 28501 and 87 are repeated in the constructors of their forms, and {1,
// 27} in the date lock check of MayPostOrderBalances, so change them together.
static const TPrograms orderPrograms(400,
    {
        {1, 27, "StandartRaporlar_Mi", "SiparisIcmali__1__27", 28500, OpenProgram<TSiparis_icmali>},
        {1, 28, "StandartRaporlar_Mi", "DetayliSiparisIcmali__1__28", 28501, OpenProgram<TSiparis_icmali_Detayli>},
        {1, 30, "StandartRaporlar_Mi", "TeslimDetaylSiparicmal__1__30", 87, OpenProgram<TTeslim_Detayli_sip_icm>},
        {1, 31, "StandartRaporlar_Mi", "TeslimBalantlSipariRaporu__1__31", 88,
            OpenProgram<TTeslim_Baglantili_siparis_Rap>},
        {1, 36, "StandartRaporlar_Mi", "MalBazindaSiparis__1__36", 1210, OpenProgram<TMal_Bazinda_siparis>},
        {1, 40, "StandartRaporlar_Mi", "MusteriBazindaSiparis__1__40", 100, OpenProgram<TMusteri_Bazinda_siparis>},
        {1, 52, "StandartRaporlar_Mi", "FaturalanmrsaliyeListesi1__1__52", 2085, OpenProgram<TFaturalanmisIrsRaporu>},
        {1, 156, "StandartRaporlar_Mi", "FaturalanmamisIrsaliyeListesi__1__156", 5415,
            OpenProgram<TFaturalanmamisIrsaliyeler>},
    });
