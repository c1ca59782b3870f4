// Invoices go through a file into the other company; they are cancelled in bulk, and come back from the archive.
#include "module/bulk/screens/deleted/archive_form.h"
#include "module/bulk/screens/transfer/transfer_forms.h"
#include "module/core/settings/param_rows.h"
#include "module/dispatch/engine/tests/sample_orders.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include <QTemporaryDir>

static const QString kBooks =
    "select (select string_agg(trim_scale(geneltoplam)::text, ' ' order by geneltoplam) from tblfatuirs"
    " where update_kodu is null) || '|' || (select trim_scale(sum(borc)) from tblcahar)"
    " || '|' || (select trim_scale(sum(sthar_gcmik)) from tblsthar where sthar_gckod = 'C')";

static void SaveInvoices()
{
    TSampleDocument first, second;
    first.First();
    first.Head("A00000000000001", "120100");
    CHECK(first.Save() || first.Tell());
    second.Head("A00000000000002", "120100");
    second.Line("STK-001", 3, 10);
    CHECK(second.Save() || second.Tell());
    Expect("saved", kBooks, "36 2584|2620|22");
}

static void ThroughAFile(TTwoCompanies& companies, TMenuUser& user, const QString& file)
{
    auto& form = user.Open<TfrmFatImportExport>(141);
    form.edtExpFilePath->SetText(file);
    form.Invoices->dtBasTar.SetDates({});
    for (auto* button : {&form.Invoices->btnKayitGetir, &form.Invoices->btnSelectAll, &form.Invoices->btnRun})
        form.Click(**button);
    CHECK(form.memExport->Text().contains(" 2 belge"));
    form.Close();
    companies.InPartner([&] {
        auto& there = user.Open<TfrmFatImportExport>(141);
        there.pcImportExport->SetActivePage(there.tsImport);
        there.edtImportEdit->SetText(file);
        user.inDialog = [](TForm& series) { series.Type("B\n"); };
        for (auto* button : {&there.btnImpKayitGetir, &there.btnImpSelectAll, &there.btnImpDosyaKaydet})
            there.Click(**button);
        CHECK(there.ImportMan.FaturaImportList[1]->KorvanBelgeNo == "B00000000000002");
        there.Click(*there.btnImpDosyaKaydet);  // nothing is chosen any more
        Expect("imported", kBooks, "36 2584|2620|22");
        there.Close();
        ProcessMessages();
        TFaturaMainForm::End(NeededSession());
    });
}

static void HostileFiles(const QString& file)
{
    const QByteArray good = ReadWholeFile(file);
    TImportFatManager manager;
    for (const QByteArray& text :
        {good.left(good.size() / 2), QByteArray("PK\3\4"), QByteArray(100'000, '['), QByteArray("{}")}) {
        WriteWholeFile(file, text);
        CHECK_RAISES(EKorvanWarning, manager.DosyaAl(file));
    }
    const std::tuple<const char*, const char*, TExportImportStatus> cases[] = {{"120100", "12'001", ieCariBulunamadi},
        {"STK-001", "x'; drop table tblsthar; --", ieHatali}, {R"("TopDepo":0)", R"("TopDepo":77)", ieDepoKoduTanimsiz},
        {R"("TopDepo":0)", R"("TopDepo":{})", ieHatali},
        {R"("Pla_Kodu":"")", R"("Pla_Kodu":"far too long a code")", ieHatali},
        {R"("Kalem":)", R"("Other":)", ieHatali}};
    for (const auto& [from, to, status] : cases) {
        CHECK(good.contains(from));
        WriteWholeFile(file, QByteArray(good).replace(from, to));
        manager.DosyaAl(file);
        for (const auto& row : manager.FaturaImportList)
            row->Secim = row->Secilebilir();
        CHECK(manager.ImportDoc({"C"}) == 0 && manager.FaturaImportList[0]->StatusFlag == status);
    }
    Expect("nothing of them", kBooks, "36 2584|2620|22");
}

static void CancelInBulk(TMenuUser& user)
{
    auto& form = user.Open<TfrmTopluBelgeSil>(148);
    form.Invoices->dtBasTar.SetDates({});
    form.Click(*form.Invoices->btnKayitGetir);
    form.Click(*form.Invoices->btnSelectAll);
    TFaturaDataList another = ListInvoices({.numbers = {"A00000000000002", {}}});
    another[0]->Secim = true;
    CHECK(DeleteDocuments(another, [](int) { return true; }).successfulCount == 1);
    form.Click(*form.Invoices->btnRun);
    form.Worker->WaitFor();
    user.Heard("1 belge silindi. 1 belge silinemedi.");
    Expect("cancelled", "select count(*) from tblfatuirs", "0");
    form.Close();
}

static void FromTheArchive(TMenuUser& user)
{
    auto kinds = OpenArchive(1);
    const TSilinenKayit stale = *kinds[0].SilinenKayitList.at(0);
    const auto staleDocument = SilinenFaturaGetir(stale);
    RunSql(
        "update tblsfatuprm set eksi_bakiye_gosterim = 'E', ekside_cikma = 'E'; update tblstokdp set eksibakiye = 'E'");
    RefreshFatParams();
    CHECK_RAISES(EKorvanWarning, RestoreDocument(stale, *SilinenFaturaGetir(stale)));  // there is no stock
    RunSql("update tblsfatuprm set ekside_cikma = 'H'");
    RefreshFatParams();

    auto& form = user.Open<TfrmSilinenBelgelerFatura>(136);
    CHECK(form.ActiveGrid().RowCount() == 2 && !form.btnBelgeyiGeriAl->Enabled());
    form.ActiveGrid().ToggleMark(1);
    form.ActiveGrid().ToggleMark(0);
    user.inDialog = [](TForm& dialog) {
        auto& numbers = dynamic_cast<TGnlFatGeriAl&>(dialog);
        CHECK(numbers.edtYeniBelgeNo->Text() == "A00000000000001");
        numbers.edtYeniBelgeNo->SetText("R00000000000009");
        numbers.Click(*numbers.TamamBtn);
    };
    form.Click(*form.btnBelgeyiGeriAl);
    CHECK(form.ActiveGrid().RowCount() == 1);
    Expect("unfinished", "select update_kodu || (select count(*) from tblcahar) from tblfatuirs", "Y0");
    CHECK_RAISES(EKorvanWarning, RestoreDocument(stale, *staleDocument));

    TSampleDocument restored;
    CHECK(restored.Load("R00000000000009") && (restored.Save() || restored.Tell()));
    Expect("confirmed", kBooks, "2584|2584|19");
    Expect("journal", "select trim_scale(sum(abs(tutar)) / 2) from tblmuhagec where kayittipi = 1", "2584");

    RunSql("update tblsilinenkayitlar set kayittarihi = localtimestamp - interval '31 days'");
    CHECK(OpenArchive(1)[0].SilinenKayitList.empty());
    Expect("purged", "select count(*) from tblsilinenkayitlar", "0");
}

int main()
{
    std::setbuf(stdout, nullptr);
    TTwoCompanies companies;
    const QTemporaryDir folder;
    const ProgramScope program(1, 1);
    const auto plainTrade = [] {
        RunSql("delete from tblefatprm; delete from tblearsivprm; delete from korvan.tblefatcari");
        RefreshFatParams();
    };
    plainTrade();
    companies.InPartner(plainTrade);
    RunSql("insert into silinenkayitlarparam values (1, 'E', 'E');"
           "insert into silinenkayitlar_belgetipi values (1, 1, 'E', 30, 'E')");
    ForgetParamQueries();
    SaveInvoices();
    TMenuUser user;
    ThroughAFile(companies, user, folder.filePath("new/invoices.json"));
    HostileFiles(folder.filePath("new/invoices.json"));
    CancelInBulk(user);
    FromTheArchive(user);
    TFaturaMainForm::End(NeededSession());
    return failures;
}
