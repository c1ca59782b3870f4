// The inbox by invoice: 50,000 e-invoices, of which 5,000 are in the range that is asked for.
#pragma once
#include "bench/bench_database.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/screens/documents/invoice_list_form.h"
#include "platform/ui/screen.h"

// Fills the inbox tables with 50,000 received e-invoices and measures how the list by invoice
// opens on the 5,000 of today. FillInbox must come first. MeasureInbox then checks that a full
// list needs no more round trips than a narrow one, and times the opening against running the
// list's own query alone.
inline void FillInbox()
{
    // The order matters, as later statements read the rows of earlier ones: invoices take their
    // date from the envelopes, heads come from the invoices, and taxes from the heads. Envelopes
    // above 5,000 are dated 30 days back, and every fourth invoice gets an answer, 12,500 in all.
    for (const char* statement :
        {"insert into tblefatzarf (sube_kodu, zarfid, profileid, ftirsip, zarftip, tip, tarih, durum, gonderenvno) "
         "select 0, 'Z' || i, i % 2, 2, 1, 2, "
         "case when i > 5000 then now() - interval '30 days' else now() end, 1300, '9876543217' "
         "from generate_series(1, 50000) i",
            "insert into tblefatura (sube_kodu, ftirsip, gib_fatirs_no, uuid, zarfid, durum, sendervno, sendername, "
            "tarih, kayittarihi, profileid) select 0, '2', 'ORF2026' || lpad(i::text, 9, '0'), 'U' || i, 'Z' || i, 2, "
            "'9876543217', 'Ortak Pazarlama', z.tarih, z.tarih, i % 2 "
            "from generate_series(1, 50000) i join tblefatzarf z on z.zarfid = 'Z' || i",
            "insert into tblefatmas (efatinckeyno, sube_kodu, ftirsip, fatirs_no, cari_isim, tarih, durum, profileid, "
            "tipi, doviztip, geneltoplam, kdv) select inckeyno, 0, '2', gib_fatirs_no, sendername, tarih, 2, "
            "profileid, 0, 0, 1200, 200 from tblefatura where uuid like 'U%'",
            "insert into tblefatmastax (efatmasinc, name, taxtypecode, taxableamount, taxamount, taxpercent) "
            "select inckeyno, 'KDV', '0015', 1000, 200, 20 from tblefatmas where ftirsip = '2'",
            "insert into tblefatyanit (yanitid, zarfid, refzarfid, durum, yedek3) "
            "select 'Y' || i, 'Z' || i, 'U' || i, i % 2, 1 from generate_series(1, 50000, 4) i"})
        Database().run(statement);
    RunAsProgram("analyze");
}

inline int MeasureInbox()
{
    FillInbox();
    auto* list = TForm::New<TFaturaBazliListeleme>(nullptr, TFaturaBazliListeleme::Received);
    list->Show();
    // Opening counts as done once the messages are handled and the number of rows is known.
    const auto open = [&] {
        list->RefreshList();
        ProcessMessages();
        list->cxzarf2->RowCount();
    };
    // Once before any measurement, so that work done only at the first opening stays out of the
    // figures.
    open();
    std::printf("%d e-invoices in the range\n", list->cxzarf2->RowCount());
    // The same columns of the same rows, without codes in words, and without a list.
    const std::string plain = BuildEDocumentListSql(list->Filter()).toStdString();
    // Leaves its search text in the field, so the row count printed below is that of the narrow
    // search.
    const auto trips = [&](const char* part) {  // to the first rows
        list->txtGibNo->SetText(part);
        const db::ServerCalls heard;
        list->RefreshList();
        return heard.texts.size();
    };
    // The part occurs in the numbers of invoices 10 and 100 to 109, for instance 000000105.
    const size_t many = trips(""), few = trips("00000010");
    std::printf("round trips to open: %zu for all, %zu for %d\n", many, few, list->cxzarf2->RowCount());
    // The search is emptied again, for the plain query was built without it and both sides must
    // ask for the same rows.
    list->txtGibNo->SetText({});
    int missed = many > few;
    missed += Compare(
        "inbox by invoice", 1.5, 9, [&] { Database().run(plain); }, open);
    list->Close();
    return missed;
}
