// A dashboard, a company's script and a backup, while others save invoices: nobody waits for them, and the backup holds
// whole invoices only.
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/dashboards/engine/widget_rows.h"
#include "module/ui/scripting/core_script.h"
#include "platform/database/backup.h"
#include "platform/database/test_database.h"
#include <QTemporaryDir>
#include <thread>

// Each invoice has its lines, its debt and its rows for the ledger, or none of them.
static QString Halves()
{
    // Full joins keep an invoice that has no debt or no lines: its null is distinct from the
    // total, or from the 3 lines that a sample has, so it counts. Characters 4 to 18 of
    // ent_ref_key are the invoice number.
    return Value("select count(*) from (select fatirs_no, geneltoplam from tblfatuirs where ftirsip = '1') h full join"
                 " (select substr(ent_ref_key, 4, 15) no, sum(borc) owed from tblcahar group by 1) c on no = fatirs_no"
                 " full join (select fisno, count(*) pieces from tblsthar group by 1) l on fisno = fatirs_no"
                 " where owed is distinct from geneltoplam or pieces is distinct from 3");
}

int main()
{
    const QTemporaryDir folder;
    const db::TestDatabase database;
    qputenv("KORVAN_DATA", folder.path().toLocal8Bit());
    const QString file = folder.filePath("yedek");
    int saved = 0;
    std::thread([&] {  // whose connections end with it
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        const ProgramScope invoices(1, 1);
        std::atomic<bool> done = false;
        std::atomic<int> count = 0;
        // User 4 makes the backup, 5 reads as a dashboard does, 6 runs the script, and the rest
        // save invoices until the backup is done.
        AtOnce(7, [&](int user) {
            if (user == 4) {
                while (count < 5)  // there is something to keep
                    std::this_thread::sleep_for(std::chrono::milliseconds(10));
                db::BackUp(database.login(), file);
                done = true;
                return;
            }
            // Three steps at least, so that each of them has worked even if the backup is over
            // quickly.
            for (int step = 0; !done || step < 3; step++) {
                if (user == 5) {
                    // The series repeats each invoice a thousand times, which gives the server
                    // more to read than the table holds.
                    ReadUserQuery("count(*), sum(geneltoplam) from fatuirs, generate_series(1, 1000)");
                    continue;
                }
                if (user == 6) {
                    KorvanCoreScript script;
                    script.ExecuteStatement("Set q = KorvanCore.KorLibDB.GetNewQuery : q.Execute \"update tblcasabit"
                                            " set cari_adres = 'x' where cari_kod = '320001'\"");
                    continue;
                }
                TSampleDocument invoice;
                // A letter for each user and a number for each step keep the invoices apart: user
                // 0 starts with L00000000000001, user 1 with M00000000000001.
                invoice.First(qPrintable(QString("%1%2").arg(QChar('L' + user)).arg(step + 1, 14, 10, QChar('0'))));
                CHECK(invoice.Save() || invoice.Tell());
                count++;
            }
        });
        saved = count;
        CHECK(saved && Halves() == "0");
    })
        .join();
    const QString before = db::Restore(database.login(), file);
    std::thread([&] {
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        const int restored = Value("select count(*) from tblfatuirs").toInt();
        // The backup began after five saves, and it can't hold more than were saved in all. Any
        // number between the two is right, since the others went on saving meanwhile.
        CHECK(restored >= 5 && restored <= saved && Halves() == "0");
        TSampleDocument next;  // and work goes on with it
        // The savers' letters start at L and end well before Z, so this number can't meet one that
        // came back with the backup.
        next.First("Z00000000000001");
        CHECK(next.Save() || next.Tell());
    }).join();
    db::Remove(database.login(), before);
    return failures;
}
