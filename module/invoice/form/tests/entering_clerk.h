// Who may enter documents of all kinds, and neither change nor delete saved ones, for tests.
#pragma once
#include "module/core/session/login.h"
#include "platform/database/connection.h"

inline TLoginRequest EnteringClerk(const db::Login& company)
{
    db::Connect(company)->run("delete from tblkullanprogp where kullanici_no=2;"
                              "insert into tblkullanprogp (kullanici_no,sube_kodu,modul_no,program_no,sorgu,kayit)"
                              " select 2,0,m,p,'E','E' from unnest(array[1,40]) m, generate_series(1,80) p");
    return {.user = "memur", .password = "memur"};
}
