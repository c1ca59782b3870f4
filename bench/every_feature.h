// The demo company as it is installed, with all that adds a field, a page or a check to the sales invoice switched on.
#pragma once
#include "platform/database/connection.h"
#include "platform/database/schema.h"

inline void SwitchEveryFeatureOn(const db::Login& login)
{
    db::AddShowcase(login);
    std::string switches = "kademeli='6'";
    for (const char* name : {"ssipmaz", "sipkn", "irsaliyeparcalama", "irskn", "satirbazikosul", "farkli_teslim_yeri",
             "satirbaziteslimcari", "farkli_birimden_giri", "fiyatbirimisor", "ikinci_miktar_girils", "ek_alan",
             "ebat_girilecek", "c_yedek1", "c_yedek2", "c_yedek3", "c_yedek12", "yuzde_sorulsun", "kdvdegis",
             "vade_gun", "satir_bazi_fiat", "satistaek", "aciklama", "caride_bolunsun", "eksi_bakiye_gosterim",
             "musteri_risk_uyarisi", "halfaturasi", "sarjfaturasi", "ilacfaturasi", "yatirimtesvik", "idisfaturasi",
             "gekap", "tevkifatiade", "hizlitahsilat", "okcbilgi"})
        switches += std::string(", ") + name + "='E'";
    db::Connect(login)->run("update demo.tblsfatuprm set " + switches);
}
