// The price difference of a long invoice, and opening the recycling contribution of one.
#include "bench/bench_database.h"
#include "module/core/format/dates.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/dialogs/packaging/gekap_form.h"
#include "module/invoice/engine/price_difference/price_dif.h"
#include "module/invoice/posting/tests/sample_document.h"

// Checks that two tasks on a stored purchase invoice don't ask the server more as the invoice
// grows. The first bills a price difference again and again from the same invoice, compares the
// round trips for 10 and 400 lines, and times the long one against saving a plain invoice of that
// length. The second counts the statements for opening the packaging dialog of 200 lines. Both
// begin with Purchase, which saves an invoice and reads it back.
static void Fill(TSampleDocument& invoice, const QString& number, int lines)
{
    invoice.Head(qPrintable(number.rightJustified(15, '0')), "320001");
    for (int i = 0; i < lines; i++)
        invoice.Line("STK-001", 1 + i, 65);
}

// The line count serves as the number too, so 400 lines become invoice 000000000000400. One object
// saves and another loads, so that stored holds what the database gives back.
static void Purchase(TSampleDocument& stored, int lines)
{
    TSampleDocument typed(afAFat);
    Fill(typed, QString::number(lines), lines);
    CHECK(typed.Save() || typed.Tell());
    CHECK(stored.fat.BulVeGetir(afAFat, typed.fat.Ust.FatIrs_No, "320001", true, false, false));
    CHECK(stored.fat.KalemleriGetir(false));
}

// Its round trips. The link is then taken away, so that the invoice can be billed again.
static size_t BillDifference(TGnlFat& source)
{
    // Goes on through all calls, whichever invoice is billed, so each difference invoice has a
    // fresh number from 1001 on.
    static int number = 1000;
    size_t trips = 0;
    {
        // Listens only within this block, so the delete below is not counted. The engine and the
        // found rows are also gone before source changes.
        const db::ServerCalls heard;
        TDifferences found(source, {InPrice, false, Today(), true});
        for (TDifferenceRow& row : found.Rows)
            row.selected = true;
        TPriceDif engine(source, afSFat);
        engine.FarkList = found.Items();
        engine.Faturano = QString::number(++number);
        engine.Tarih = Today();
        CHECK(engine.SaveInvoice());
        trips = heard.texts.size();
    }
    Database().run("delete from tblfiyfarkmas");
    source.FSurum.reset();
    return trips;
}

static int PriceDifference()
{
    TSampleDocument small(afAFat), large(afAFat), plain;
    Purchase(small, 10);
    Purchase(large, 400);
    // The result is dropped on purpose: what is read only the first time would otherwise raise the
    // figure for 10 lines and loosen the limit.
    BillDifference(small.fat);
    const size_t few = BillDifference(small.fat), many = BillDifference(large.fat);
    std::printf("round trips: %zu for 10 lines, %zu for 400\n", few, many);
    Fill(plain, "1", 400);
    // Numbers from 2001 on keep the plain invoices apart from the purchases of the same supplier,
    // 10 and 400.
    int number = 2000;
    const auto plainSave = [&] {
        TSampleDocument invoice;
        invoice.Head(qPrintable(QString::number(++number).rightJustified(15, '0')), "320001");
        invoice.fat.FGnlKalemler.Assign(&plain.fat.FGnlKalemler);
        CHECK(invoice.Save());
    };
    // Forty times the lines may cost one round trip more, no further.
    return (many > few + 1)
        + Compare("price difference of 400 lines", 1.5, 5, plainSave, [&] { BillDifference(large.fat); });
}

static int OpeningPackaging()
{
    TSampleDocument invoice(afAFat);
    Purchase(invoice, 200);
    // The number is that of the invoice of 200 lines above, padded to 15 digits. The next
    // statement joins on it, giving one contribution line for each invoice line.
    Database().run("insert into tblgekapbelgeler (tip,belgeno,cari_kodu) values (0,'000000000000200','320001')");
    Database().run(
        "insert into tblgekapkalemler (belgeid,tip,sira,stok_kodu,durum,miktar,olcu_br,stharinckeyno) select"
        " b.inckeyno,0,s.sira,s.stok_kodu,1,1,1,s.inckeyno from tblgekapbelgeler b join tblsthar s on fisno=belgeno");
    Database().run("insert into tblgekapambalaj (kalemid,stok_kodu,durum,miktar) select inckeyno,'STK-002',1,2 from "
                   "tblgekapkalemler");
    const auto open = [&] { NewDialog<TfrmGekapGiris>(nullptr)->FaturadanAc(btIthalat, invoice.fat.Ust); };
    // An opening before the count, so that the limit is held against a repeated one.
    open();
    const db::ServerCalls heard;
    open();
    std::printf("statements to open the contribution of 200 lines: %zu (limit 8)\n", heard.texts.size());
    return heard.texts.size() > 8;
}

int main()
{
    const TBenchSession bench;
    const AdministratorScope anyRight;
    const int missed = PriceDifference() + OpeningPackaging();
    return missed + failures;
}
