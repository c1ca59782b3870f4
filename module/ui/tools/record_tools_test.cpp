// The tools of a record, on a document of the demo company: its log, tags, links and locks.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/data/xquery.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/navigator.h"
#include "module/ui/tools/record_log.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

static void Log()
{
    TXQuery q;
    const auto write = [&](const char* sql) { const ProgramScope program(1, 1); q.Execute(sql); };
    write("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, geneltoplam, aciklama) values (0, '1', 'L1', 'C1', 118, null)");
    write("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, geneltoplam) values (0, '3', 'L1', 'C1', 7)");
    write("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gcmik) values (0, '1', 'L1', 'C1', 'VIDA', 5)");
    write("update tblfatuirs set geneltoplam = 236, duzeltmetarihi = localtimestamp where fatirs_no = 'L1' and ftirsip = '1'");
    write("update tblfatuirs set duzeltmetarihi = localtimestamp where fatirs_no = 'L1'");      // nothing that a log should tell
    write("delete from tblsthar where fisno = 'L1'");

    const ProgramScope program(27, 99);
    auto* form = TForm::New<TKayitGecmisiFrm>(nullptr);
    form->TakeLinkValues(R"({"Controls":[{"Name":"neModul__1","Value":"1"},{"Name":"neProgram__1","Value":"1"},{"Name":"cbRaporTipi","Value":"1"},
        {"Name":"txtKey1","Value":"L1"},{"Name":"txtKey2","Value":"C1"},{"Name":"yok","Value":"x"}]})");
    const auto& entries = form->Kayitlar;
    CHECK(entries.size() == 4);
    CHECK(entries[0]->Islem == "Silindi" && entries[0]->Yer == "Kalem VIDA" && entries[0]->Kullanici == "DEMO" && entries[0]->Program == "Satış Faturası");
    CHECK(entries[1]->Islem == "Değişti" && entries[1]->Yer == "Belge" && entries[3]->Islem == "Eklendi");
    form->grdKayit->FocusRow(1);
    CHECK(form->Alanlar.size() == 1 && form->Alanlar[0]->Alan == "GENELTOPLAM" && form->Alanlar[0]->Eski == "118" && form->Alanlar[0]->Yeni == "236");

    // Without a log in the branch nothing is kept.
    q.Execute("update tbllogparam set logtutulsun = '0'");
    write("delete from tblfatuirs where fatirs_no = 'L1'");
    q.Execute("update tbllogparam set logtutulsun = '1'");
    form->btnListele->Click();
    CHECK(entries.size() == 4);
    form->Close();
    ProcessMessages();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    auto* module = TDataModule::New<TBasGFrmDM>(nullptr);
    Log();
    module->Free();
    return failures;
}
