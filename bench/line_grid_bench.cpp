// The grid view of a long document: filled beside the classic list, and a cell left beside one of a short document.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/session/login.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/grid/line_grid.h"

// Saves an invoice of 10 lines and one of 2,000, opens both on their lines page and leaves cells
// and rows by typed keys, as a user would. Filling is judged by time, grid view against list.
// Leaving a cell is judged by counted work instead: statements, cells read through the grid's text
// callback, and calls of the operator new replaced here. The exit code is non-zero when the
// filling is too slow, a cell cannot be opened, or the large invoice exceeds the small one in one
// of the three counts.
static QString SavedInvoice(int lines)
{
    const auto invoice = CopyOf(*Invoice(lines));
    invoice->fat.Ust.FiyatTarihi = invoice->fat.Ust.DovBazTar = invoice->fat.Ust.Tarih;
    Post(*invoice);
    return invoice->fat.Ust.FatIrs_No;
}

// Waits for the loader and then handles the messages left over, so that late work does not fall
// into a later measurement. The caller frees the form.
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

// Counted per thread, so what other threads allocate stays out. It is never set back, so a reader
// takes the difference of two readings.
static thread_local size_t objectsMade;  // a line that is copied or priced again is one
void* operator new(size_t size)
{
    objectsMade++;
    // malloc(0) may return null, which would be taken for a lack of memory, so at least one byte
    // is asked for.
    void* memory = std::malloc(std::max<size_t>(size, 1));
    return memory ? memory : throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

static void LeaveCells(TGnlFatFrm& form)
{
    for (int i = 0; i < 20; i++) {
        form.Miktar->SetFocus();
        form.Type("5\n");
        ProcessMessages();
    }
}

// It is stored, and the totals follow.
static void LeaveRow(TGnlFatFrm& form)
{
    // Rises over both forms, so no two calls type the same quantity: 1, then 2, then 3.
    static int quantity;
    form.Grid->EditCell(form.Grid->ColumnOf(form.Miktar), form.KalemSayisi() + 1);
    form.Type(QByteArray::number(++quantity).constData());
    form.Key(VK_UP);
    ProcessMessages();
}

struct TWork {
    size_t statements, cells, objects;
};
static TWork WorkOfLeaving(TGnlFatFrm& form)
{
    auto& textAt = form.Grid->ncKalemGrid->TextAt;
    const auto own = textAt;
    size_t cells = 0;
    // Counts the read and passes it on to the grid's own callback. It refers to a local count, so
    // the own callback must be back before this method returns.
    textAt = [&](int col, int row) { return cells++, own(col, row); };
    const db::ServerCalls heard;
    const size_t before = objectsMade;
    LeaveCells(form);
    const TWork work{heard.texts.size(), cells, objectsMade - before};
    textAt = own;
    return work;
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

    // Both sides should cost the same, so noise would decide on times: the work is counted, and the times are told.
    TGnlFatFrm *small = AtLines(few), *large = AtLines(many);
    // LeaveCells types into an open edit, so one is opened in both forms first.
    for (TGnlFatFrm* form : {small, large})
        slow |= !form->Grid->EditCell(form->Grid->ColumnOf(form->Miktar), form->KalemSayisi() + 1);
    Compare(
        "leaving a cell of 2,000 lines, against 10", 1, 21, [&] { LeaveCells(*small); }, [&] { LeaveCells(*large); });
    const TWork ofSmall = WorkOfLeaving(*small), ofLarge = WorkOfLeaving(*large);
    std::printf("20 cells: %zu statements against %zu, %zu cells read against %zu, %zu objects made against %zu\n",
        ofLarge.statements, ofSmall.statements, ofLarge.cells, ofSmall.cells, ofLarge.objects, ofSmall.objects);
    Compare(
        "leaving a changed row of 2,000 lines, against 10", 1, 5, [&] { LeaveRow(*small); }, [&] { LeaveRow(*large); });
    small->Free();
    large->Free();
    return slow || ofLarge.statements > ofSmall.statements || ofLarge.cells > ofSmall.cells
        || ofLarge.objects > ofSmall.objects;
}
