// The grid view of a long document: filled beside the classic list, and a cell left beside one of a short document.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/session/login.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/grid/line_grid.h"

static QString SavedInvoice(int lines)
{
    const auto invoice = CopyOf(*Invoice(lines));
    invoice->fat.Ust.FiyatTarihi = invoice->fat.Ust.DovBazTar = invoice->fat.Ust.Tarih;
    Post(*invoice);
    return invoice->fat.Ust.FatIrs_No;
}

static TGnlFatFrm* AtLines(const QString& invoice)
{
    TFormAcInfo request;
    request.GnlFatNo = invoice;
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat, &request);
    form->SayfaKontrol->SelectPage(form->KalemTS);
    form->Loader->WaitFor();
    ProcessMessages();
    return form;
}

static void ChooseView(bool grid)
{
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    TLineGrid::SaveLineViewChoice(*form, grid);
    form->Free();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    const QString few = SavedInvoice(10), many = SavedInvoice(2000);
    const auto fill = [&](bool grid) {
        ChooseView(grid);
        AtLines(many)->Free();
    };
    int slow = Compare(
        "2,000 lines in the grid view, against the list", 1.5, 3, [&] { fill(false); }, [&] { fill(true); });

    TGnlFatFrm *small = AtLines(few), *large = AtLines(many);
    size_t statements[2] = {};
    const auto leaveCells = [&](TGnlFatFrm* form) {
        const db::ServerCalls heard;
        for (int i = 0; i < 20; i++) {
            form->Miktar->SetFocus();
            form->Type("5\n");
        }
        statements[form == large] = heard.texts.size();
    };
    for (TGnlFatFrm* form : {small, large})
        slow |= !form->Grid->EditCell(form->Grid->ColumnOf(form->Miktar), form->KalemSayisi() + 1);
    slow |= Compare(  // the limit leaves room for noise
        "leaving a cell of 2,000 lines, against 10", 1.1, 21, [&] { leaveCells(small); }, [&] { leaveCells(large); });
    std::printf("statements for 20 cells: %zu against %zu\n", statements[1], statements[0]);
    small->Free();
    large->Free();
    return slow || statements[1] > statements[0];
}
