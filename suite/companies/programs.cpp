#include "module/ui/framework/programs.h"
#include "suite/companies/branch_form.h"
#include "suite/companies/parameters_form.h"
#include "suite/companies/user_form.h"

static const TMenuGroups administrationMenu(950, {{"Yonetim_Mi", 42013}});

static const TPrograms administrationPrograms(950,
    {
        {22, 991, "Yonetim_Mi", "SirketVeSubeler__22__991", 42010, OpenProgram<TSirketFrm>},
        {22, 992, "Yonetim_Mi", "Kullanicilar__22__992", 42011, OpenProgram<TKullaniciFrm>},
        {22, 994, "Yonetim_Mi", "SirketParametreleri__22__994", 42120, OpenProgram<TSirketParametreFrm>},
        {22, 993, "Yonetim_Mi", "Parolam__22__993", 42012, OpenProgram<TParolaFrm>},
    });
