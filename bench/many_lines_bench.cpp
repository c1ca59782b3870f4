// Many lines at once: the first page of the quick fetch out of 100,000 lines, and the statements of a bulk update.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/invoice/dialogs/lines/bulk_update_form.h"
#include "module/invoice/dialogs/lines/quick_fetch_form.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/menus/form_menus.h"
#include "platform/ui/questions.h"

// Posts invoices of 10 and 400 lines and raises the prices of their lines through the bulk update
// dialog, counting the statements, then times the first page of the quick fetch against its bare
// query. The statement counts come first in main, because the quick fetch turns triggers off on
// its connection. More than ten extra statements for 400 lines fail the run, as does a slow first
// page.
static size_t StatementsOfBulkUpdate(int lines)
{
    const auto invoice = CopyOf(*Invoice(lines));
    invoice->fat.Ust.FiyatTarihi = invoice->fat.Ust.DovBazTar = invoice->fat.Ust.Tarih;
    Post(*invoice);
    TFormAcInfo request;
    request.GnlFatNo = invoice->fat.Ust.FatIrs_No;
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat, &request);
    form->SayfaKontrol->SelectPage(form->KalemTS);
    form->Loader->WaitFor();
    ProcessMessages();
    // Answers in place of the user when Run opens the dialog, so it must be there beforehand and
    // outlive that call. A window of another type makes the cast throw.
    const TPreparedAnswers user({.Form = [](TForm& window) {
        auto& dialog = dynamic_cast<TfrmTopluKalemGuncelleme&>(window);
        dialog.btnSelectAll->Click();
        dialog.Update.Apply("FFiyat", TBulkMethod::RaisePercent, "10");
        dialog.ModalResult = mrOk;
        return true;
    }});
    const db::ServerCalls heard;
    form->Menus->Run("TopluKalemGuncelle");
    // An update that leaves FDegistirildi unset returns the highest value instead of a count.
    const size_t statements = form->FDegistirildi ? heard.texts.size() : SIZE_MAX;
    form->Free();
    return statements;
}

static int FirstPageOfQuickFetch()
{
    // Makes 10,000 orders; the insert further down joins ten lines to each, which gives the
    // 100,000.
    Database().run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) select 0, '6', "
                   "lpad(n::text, 15, '0'), '120001', current_date, 2 from generate_series(1, 10000) n");
    // Ordinary triggers stay silent on this connection from here on, since the setting is not
    // taken back.
    Database().run("set session_replication_role = replica");  // no stock totals
    Database().run(
        "insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, stok_kodu, sthar_gcmik, "
        "sthar_bf) select 0, '6', fatirs_no, cari_kodu, n, 'STK-001', 10, 100 from tblsipamas, generate_series(1, 10) "
        "n");
    RunAsProgram("analyze");
    const auto target = Invoice(1);
    auto* dialog = TForm::New<THizliKalem>(nullptr, target->fat);
    dialog->Show();
    const std::string bare = (dialog->BuildLineQuery() + " Limit 250").toStdString();
    const int slow = Compare(
        "first page of 100,000 source lines, against the bare query", 2, 3, [&] { Database().run(bare); },
        [&] {
            dialog->btnNextToTable->Click();
            while (!dialog->cxgKalemler->GridQuery().Active())  // the reading follows the click
                ProcessMessages();
            // Closed so that the next round has to read again.
            dialog->cxgKalemler->GridQuery().Close();
        });
    dialog->Free();
    return slow;
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    const size_t few = StatementsOfBulkUpdate(10), many = StatementsOfBulkUpdate(400);
    std::printf("statements of a bulk update: %zu for 400 lines, %zu for 10\n", many, few);
    return FirstPageOfQuickFetch() || many > few + 10;
}
