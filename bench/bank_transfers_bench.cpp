// 1,000 transfers with charge, tax and other charges, on one connection and on eight, beside the same rows as plain
// statements: a record, four bank movements, the customer's movement and eight ledger lines, one transaction each.
#include "bench/bench_database.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/core/session/login.h"
#include "module/core/session/worker_thread.h"
#include <atomic>

// Times 1,000 transfers saved by SaveNewTransfer against PlainTransfer, which writes the same
// kinds of rows in four statements. OnConnections deals the transfers out to one or to eight
// threads, and Compare alternates the two sides. Both draw their reference numbers from
// lastNumber, so at the end it also tells how many records must be in the table. A search for
// deadlocks closes the run.
static constexpr int Transfers = 1000;
// Atomic because up to eight threads draw numbers at once, and a number used twice would give two
// transfers the same reference and key.
static std::atomic<int> lastNumber = 0;
static const char* const Customers[] = {"120001", "120002", "320001"};

// Pads the number to 13 digits, so the first is HV0000000000001, 15 characters long.
static QString NextNumber() { return QString("HV%1").arg(++lastNumber, 13, 10, QChar('0')); }

static void PlainTransfer(const std::string& customer)
{
    // The number already stands in quotes. substr(1) drops the opening one, since the key brings
    // its own: '37013HV0000000000001'.
    const std::string number = '\'' + NextNumber().toStdString() + '\'', key = "'37013" + number.substr(1);
    std::string bank, ledger;
    for (const char* row : {"'GAR-TL',2,1000", "'GAR-TL',6,10", "'GAR-TL',6,0.5", "'GAR-TL2',6,3"})
        bank += (bank.empty() ? "(" : ",(") + std::string(row)
            + ",0,'A',current_date,current_date,current_date,'D1 EFT','D1','A'," + key + ')';
    // The eight amounts cancel out in pairs: 1000, 10, 0.5 and 3, each once with a minus and once
    // without.
    for (const char* row : {"'102-01-001',-1000", "'320-01-001',1000", "'102-01-001',-10", "'770-02-001',10",
             "'102-01-001',-0.5", "'770-02-002',0.5", "'102-01-002',-3", "'770-02-001',3"})
        ledger += (ledger.empty() ? "(" : ",(") + std::string(row)
            + ",0,'DD',1,current_date,current_date,'D1 EFT','D1','Dekont','A'," + key + ')';
    // The four inserts succeed or fail together; if one throws before the commit, nothing of this
    // transfer stays.
    db::Transaction whole(Database());
    Database().run(
        "insert into tblbnklogtra (referansno,sube_kodu,korheskodu,islemtipi,ba,bnkoptarih,effektiftarih,dekontno,"
        "tutar,karsiheskod,gelgidkorheskodu,gelgidmuhkodu,gelgidtutar,vergimuhkodu1,vergitutar1,"
        "digmaskorheskodu,digmasmuhkodu,digmastutar,entegrefkey) values ("
        + number + ",0,'GAR-TL',0,'A',current_date,current_date,'D1',1000,'" + customer
        + "','GAR-TL','770-02-001',10,'770-02-002',0.5,'GAR-TL2','770-02-001',3," + key + ')');
    Database().run(
        "insert into tblbnkhestra (korheskodu,harturu,tutar,sube_kodu,ba,tarih,vadetarih,effektiftarih,aciklama,"
        "belgeno,onaytipi,entegrefkey) values "
        + bank);
    Database().run(
        "insert into tblcahar (sube_kodu,cari_kod,tarih,vade_tarihi,belge_no,borc,alacak,hareket_turu,ent_ref_key)"
        " values (0,'"
        + customer + "',current_date,current_date,'D1',1000,0,'K'," + key + ')');
    Database().run(
        "insert into tblmuhagec (heskod,tutar,sube_kodu,mgecdk,kayittipi,tarih,evraktarihi,aciklama,belge_no,"
        "belge_tipi,onaytipi,entegrefkey) values "
        + ledger);
    whole.commit();
}

// Shares out the same 1,000 transfers whatever the count is, and returns when the last thread is
// done.
static void OnConnections(int count, const std::function<void(const char* customer)>& save)
{
    std::vector<std::unique_ptr<TCoreThread>> users;
    for (int user = 0; user < count; user++)
        users.push_back(std::make_unique<TCoreThread>([&, user] {
            // Each thread starts at its own index and steps by count. Of eight, thread 1 takes 1,
            // 9, 17 and so on, which are customers 1, 0 and 2, so different connections write for
            // the same customers at the same time.
            for (int i = user; i < Transfers; i += count)
                save(Customers[i % std::size(Customers)]);
        }));
    for (const auto& user : users)
        user->Wait();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const THavaleKaydi sample = TransferWithCharges();
    const auto save = [&](const char* customer) {
        // Works on a copy, because the threads share sample and each transfer needs its own number
        // and customer.
        THavaleKaydi record = sample;
        record.ReferansNo = NextNumber();
        record.KarsiHesKod = customer;
        SaveNewTransfer(record);
    };
    // Goes ahead uncounted, so that the count below leaves out what the first transfer alone has
    // to read.
    save(Customers[0]);
    {
        const db::ServerCalls calls;
        save(Customers[0]);
        std::printf("round trips of one transfer: %zu\n", calls.texts.size());
    }
    for (const int connections : {1, 8})
        failures += Compare(
            connections == 1 ? "1,000 transfers, one connection" : "1,000 transfers, eight connections", 2, 3,
            [&] { OnConnections(connections, PlainTransfer); }, [&] { OnConnections(connections, save); });
    // Both sides write one record for each number drawn: 2 from the saves above and 2 x 8 x 1,000
    // from the comparisons, 16,002 in all.
    Expect("saved", "select count(*) from tblbnklogtra", QString::number(lastNumber));
    Expect("deadlocks", "select deadlocks from pg_stat_database where datname=current_database()", "0");
    return failures;
}
