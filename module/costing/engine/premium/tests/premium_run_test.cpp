// A premium from the movements of a month to its document. All figures by hand.
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/costing/engine/premium/premium_invoice.h"
#include "module/costing/engine/premium/tests/january_sales.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include <thread>

static QDateTime Day(int month, int day) { return QDate(2026, month, day).startOfDay(); }

// Counts a failure instead of stopping, so that one run shows all wrong figures. The tolerance
// lets through what binary fractions add to a sum like 39.98.
static void ExpectNear(const char* what, double found, double expected)
{
    if (std::abs(found - expected) > 1e-9)
        std::printf("%s: %.12g instead of %.12g\n", what, found, expected), failures++;
}

// The end is the midnight with which 31 January begins, and a movement dated that day still
// belongs to the period.
static TPrimHareketManager January(const char* customer = "120001")
{
    TPrimHareketManager run("CIRO");
    run.BaslangicTarih = Day(1, 1);
    run.BitisTarih = Day(1, 31);
    run.CustomerCode = customer;
    return run;
}

static void Movements()
{
    // The constructor itself refuses these, before a period or a customer is set: a definition
    // without product groups, one with a period of 0, and a code that does not exist.
    Refused("BOS priminin ürün grubu", [] { TPrimHareketManager("BOS"); });
    Refused("SIFIR priminin kaç kere", [] { TPrimHareketManager("SIFIR"); });
    Refused("YOK kodlu prim", [] { TPrimHareketManager("YOK"); });

    TPrimHareketManager run = January();
    run.LoadData();
    // Holds run by reference, so each call shows what the latest LoadData left in Kalemler.
    const auto keys = [&] {
        QStringList keys;
        for (const TPrimeEsasKalem& each : run.Kalemler)
            keys += QString("%1 in %2").arg(each.IncKeyNo).arg(each.UrunGrubu);
        return keys.join(", ");
    };
    // 900003 is missing because its invoice is still typed, 900005 because it belongs to 120002,
    // and 900006 because it is of February. Later checks pick items by their place in this order.
    CHECK(keys() == "900004 in 1, 900002 in 0, 900001 in 1");
    const TPrimHesabi premium = PrimHesapla(run.PrimTanim, run.Kalemler);
    // Lamps: 10 x 100 less 2 x 100 returned is 800, of which 5 % are 40. Chairs: 5 x 40 is 200, of
    // which 1 % are 2.
    ExpectNear("5 % of 800 and 1 % of 200", premium.ToplamPrimTutari(), 42);
    // A return is listed with a minus before its key. Gruplar[0] holds the lamps although their
    // UrunGrubu is 1, so the two numberings must not be mixed.
    CHECK(premium.PrimDovIsim() == "TL" && MovementList(premium.Gruplar[0].StokHarList) == "-900004,900001");
    // 30 lira off each lamp, and 10 percent off a chair
    Run("update tblsthar set sthar_satisk = 30, isktipi = 'T' where inckeyno = 900001");
    Run("update tblsthar set sthar_satisk = 0.0001, isktipi = 'O' where inckeyno = 900002");
    run.LoadData();
    // Item 2 is 900001: 1000 less 10 x 30 leaves 700. Item 1 is 900002: 200 less a tenth leaves
    // 180. These discounts stay in the rows, and the later tests still expect a premium of 42, as
    // the net prices did not change.
    ExpectNear("an amount a piece", double(run.Kalemler[2].GetIskontoCiro(1)), 700);
    ExpectNear("a percentage", double(run.Kalemler[1].GetIskontoCiro(1)), 180);
    // The exclusion is the caller's and replaces the automatic one. The plain LoadData below
    // brings 900001 back.
    run.LoadData({900001});
    CHECK(keys() == "900004 in 1, 900002 in 0");
    // The definition's own condition, customers that begin with 12, takes in 120002 as well, so
    // 900005 joins.
    run.CustomerChoice = run.PrimTanim.GetCariKisitSql();
    run.LoadData();
    CHECK(keys() == "900004 in 1, 900002 in 0, 900001 in 1, 900005 in 1");
}

// With a number it asks for that one, and answers the one that it got.
static int Pay(const TPrimHareketManager& run, QString* number = nullptr)
{
    // The premium comes from the items as they were loaded, without reading them again.
    // ChangedMeanwhile and OneDocument depend on this to present an outdated state to
    // FaturaKaydet.
    const TPrimHesabi premium = PrimHesapla(run.PrimTanim, run.Kalemler);
    TPrimFatura document(run, premium);
    document.BelgeNo = TPrimFatura::GetSuitableInvoiceNumber(asSatis, number ? *number : QString());
    document.BelgeTarihi = Day(2, 2);
    static int invoices = 0;  // each has an official number of its own
    // Nine digits with leading zeros: the first is ABC2026000000001. A call that is then refused
    // has used up its number, too.
    document.ResmiBelgeNo = QString("ABC2026%1").arg(++invoices, 9, 10, QChar('0'));
    const int key = document.FaturaKaydet();
    // Read after saving, so that the caller learns the number under which the document was really
    // stored.
    if (number)
        *number = document.BelgeNo;
    return key;
}

// Four counts in one text: orders, order lines, records and record lines. A single comparison thus
// shows whether a failed payment left a row in one of them.
static const char* const Written =
    "select (select count(*) from tblsipamas where ftirsip = '7') || ' '"
    " || (select count(*) from tblsipatra) || ' ' || (select count(*) from tblhizmetmaliyetmas)"
    " || ' ' || (select count(*) from tblhizmetmaliyettra)";

static void ChangedMeanwhile()
{
    TPrimHareketManager run = January();
    run.LoadData();
    // The quantity changes after the items were read, so the premium of 42 no longer fits the
    // stored movements and must be refused. It is set back to 5 below, because the tests that
    // follow count on 200 for the chairs.
    Run("update tblsthar set sthar_gcmik = 4 where inckeyno = 900002");
    Refused("Yeniden getirin", [&] { Pay(run); });
    Run("update tblsthar set sthar_gcmik = 5 where inckeyno = 900002");
}

// The connection breaks when the order is written and its record is not.
static void ConnectionLost()
{
    const QString before = Value(Written);
    // This transaction holds the lock until its commit. A share lock lets others read the table
    // but makes an insert wait, so the payer gets as far as its record, with the order already
    // written in its own transaction.
    db::Transaction other(Database());
    Run("lock table tblhizmetmaliyetmas in share mode");
    std::atomic<bool> lost = false;
    {
        // The worker needs a connection of its own, since that is the one to be cut. Its session
        // is made on this thread, moved into the worker and put in force there.
        std::jthread paying(
            [&](std::unique_ptr<TBasisClass> session) {
                const SessionScope inForce(session.get());
                TPrimHareketManager run = January();
                run.LoadData();
                try {
                    Pay(run);
                } catch (const EKorDataBaseError&) {
                    lost = true;
                }
            },
            NeededSession().ForWorker());
        // other databases of the server have locks, too
        const QString waiting = "from pg_locks where not granted and relation = 'tblhizmetmaliyetmas'::regclass"
                                " and database = (select oid from pg_database where datname = current_database())";
        // Waits until the payer really hangs on the lock. Cutting earlier would find no backend to
        // end, and the payment would go through after the commit.
        while (Value("select count(*) " + waiting) == "0")
            std::this_thread::yield();
        Run(("select pg_terminate_backend(pid) " + waiting).toStdString());
    }
    // The payer has been joined at the brace above, so lost has its final value. Had the order
    // been kept without its record, the counts would differ from those taken before.
    other.commit();
    CHECK(lost);
    Expect("nothing was written", Written, before);
}

// One of two who pay January at once is refused.
static void OneDocument(const db::Login& login)
{
    // Loaded while January is still unpaid. It serves below as a third attempt that knows nothing
    // of the payment.
    TPrimHareketManager run = January();
    run.LoadData();
    std::atomic<int> paid = 0, refused = 0;
    std::vector<std::thread> users;
    for (int i = 0; i < 2; i++)
        users.emplace_back([&] {
            // Each user logs in for himself, so the two compete over separate connections, as two
            // workplaces would.
            const auto session = LogIn({"demo", "demo"}, login);
            const SessionScope inForce(session.get());
            TPrimHareketManager own = January();
            own.LoadData();
            try {
                Pay(own), paid++;
            } catch (const EKorvanWarning& warning) {
                // Adds 1 only if the refusal is the expected one. With another reason refused
                // stays 0 and the check below fails.
                refused += QString(warning.what()).contains("Bu dönemin primi ödendi");
            }
        });
    for (std::thread& user : users)
        user.join();
    CHECK(paid == 1 && refused == 1);
    Expect("an order to the customer",
        "select cari_kodu || ' ' || bruttutar::float from tblsipamas where ftirsip = '7'", "120001 42");
    Expect("its record", "select carikodu || ' ' || kaynakfaturatipi || ' ' || tutar::float from hizmetmaliyetmas",
        "120001 7 42");
    // 5 % of 800 for the lamps and 1 % of 200 for the chairs, each line with the movements that
    // earned it. The lines are ordered by key, so this also fixes that the special group is stored
    // before the general one.
    Expect("its lines",
        "select string_agg(kisit || ' ' || tutar::float || ' ' || stokhareketler, '; ' order by inckeyno) from "
        "hizmetmaliyettra",
        "Grup Kodu = AYDIN 40 -900004,900001; Hepsi 2 900002");
    Refused("Satıcı Siparişi", [&] { Pay(run); });
    // The wider choice mixes unpaid movements with paid ones, and the payment is refused as a
    // whole.
    TPrimHareketManager together = January("120002");  // his own are not paid, those of 120001 are
    together.CustomerChoice = together.PrimTanim.GetCariKisitSql();
    together.LoadData();
    Refused("Satıcı Siparişi", [&] { Pay(together); });
}

// The order is deleted and made again.
static void SameNumberAgain()
{
    QString number = Value("select fatirs_no from tblsipamas where ftirsip = '7'");
    Run("delete from tblsipamas where ftirsip = '7'");
    Run("delete from tblsipatra where sthar_ftirsip = '7'");
    TPrimHareketManager run = January();
    run.LoadData();
    Pay(run, &number);
    Expect("one record", "select string_agg(kaynakfatura, ',') from hizmetmaliyetmas", number);
    Expect("with its lines", "select count(*) from tblhizmetmaliyettra", "2");
}

static void Invoice()
{
    // From here on a premium becomes an invoice in tblfatuirs instead of an order in tblsipamas.
    // The setting stays for Dollars, which looks for its line in tblsthar.
    WriteSetting("HIZMETPRIM", "FATURA", "E");
    // Services are posted to the accounts of theirs.
    Run("update tblafatuprm set c_yedek1 = 'E', hizmetmuhdetay = 'E'");
    RefreshFatParams();
    TPrimHareketManager run = January("120002");
    run.LoadData();
    QString number;
    Pay(run, &number);
    // 120002 bought 7 lamps at 100, which makes 700.
    Expect("5 % of 700", "select bruttutar::float from tblfatuirs where ftirsip = '2' and cari_kodu = '120002'", "35");
    CHECK(Value("select kaynakfatura from hizmetmaliyetmas where carikodu = '120002'") == number);
    Expect("its ledger account", "select muh_kodu from tblsthar where stok_kodu = 'HIZ-PRIM'", "153-01-001");

    // Nothing was sold in March, so there is no premium to make a document of.
    run.BaslangicTarih = Day(3, 1);
    run.BitisTarih = Day(3, 31);
    run.LoadData();
    Refused("Bu dönemde prim kazanılmadı", [&] { Pay(run); });
    TPrimHareketManager supplier = January("320001");
    Refused("320001 carisi için tanımlı değil", [&] { supplier.CheckCustomer(); });
    // The change must come before february is constructed, since PrimTanim is read there and is
    // const. February has one lamp, so what gets refused is the missing stock card and not an
    // empty premium.
    Run("update tblhizmetprimtanim set faturastokkodu = 'HIZ-YOK'");
    TPrimHareketManager february = January();
    february.BaslangicTarih = Day(2, 1);
    february.BitisTarih = Day(2, 28);
    february.LoadData();
    Refused("HIZ-YOK", [&] { Pay(february); });
}

// January gave 40 for the lamps' 800 and 2 for the chairs' 200: 5 % and 1 % of each lira.
static void PaidBefore()
{
    TPrimHareketManager run = January();
    run.LoadData();
    ExpectNear("not asked for", PrimHesapla(run.PrimTanim, run.Kalemler).ToplamPrimTutari(), 42);
    // The setting takes effect with the next LoadData. Lamps: 800 less the 40 paid is 760, of
    // which 5 % are 38. Chairs: 200 less 2 is 198, of which 1 % are 1.98.
    WriteSetting("HIZMETPRIM", "ONCEKIPRIM", "E");
    run.LoadData();
    ExpectNear("5 % of 760 and 1 % of 198", PrimHesapla(run.PrimTanim, run.Kalemler).ToplamPrimTutari(), 39.98);
    // The order is kept aside and deleted while its record stays. The figure returns to 42, so a
    // premium is deducted only while its document exists. The order is then put back for the last
    // check.
    Run("create temp table paid as select * from tblsipamas where ftirsip = '7'");
    Run("delete from tblsipamas where ftirsip = '7'");
    run.LoadData();
    ExpectNear("its order was cancelled", PrimHesapla(run.PrimTanim, run.Kalemler).ToplamPrimTutari(), 42);
    Run("insert into tblsipamas select * from paid");
    // The definition now has another code and a new one takes over CIRO. January's payment thus
    // counts as another premium, and its movements are left out; only the February lamp, 900006,
    // remains.
    Run("update tblhizmetprimtanim set faturakisit = 'E', primkodu = 'YENI' where primkodu = 'CIRO'");
    Run("insert into tblhizmetprimtanim (primkodu, tipi) values ('CIRO', 'S')");
    TPrimHareketManager other("YENI");
    other.BaslangicTarih = Day(1, 1);
    other.BitisTarih = Day(2, 28);
    other.CustomerCode = "120001";
    other.LoadData();
    CHECK(other.Kalemler.size() == 1 && other.Kalemler[0].IncKeyNo == 900006);
}

// 3 lamps at 20 dollars, of which 5 % are 3 dollars; on the day of the document one is worth 30 lira.
static void Dollars()
{
    Run("insert into tblhizmetprimtanim (inckeyno, primkodu, cariraporkodu, tipi, bastarih, bittarih, hesapdonemi,"
        " faturastokkodu, dovizli, doviztipi) values (75, 'DOLAR', '120002', 'S', '2026-01-01', '2026-12-31', 1, "
        "'HIZ-PRIM',"
        " 'E', 1)");
    Run("insert into tblhizmettutarkapsamekr (priminckeyno, masinckeyno, kisittipi, ustsinir, iskonto)"
        " values (75, 75, 10, 0, 5)");
    Run("insert into tblsthar (inckeyno, sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_htur,"
        " sthar_gckod, sthar_tarih, sthar_gcmik, sthar_bf, sthar_nf, sthar_dovtip, sthar_dovfiat) values"
        " (900009, 0, '1', 'F9', '120002', 'MAL-LAMBA', 'J', 'C', '2026-01-10', 3, 580, 580, 1, 20)");
    // Without a rate the premium can still be calculated in dollars, but not paid, as the document
    // needs lira.
    Run("delete from doviz where sira = 1");
    TPrimHareketManager run("DOLAR");
    run.BaslangicTarih = Day(1, 1);
    run.BitisTarih = Day(12, 31);
    run.CustomerCode = "120002";
    run.LoadData();
    CHECK(run.Kalemler.size() == 1);  // F3 is in lira
    ExpectNear("in dollars", PrimHesapla(run.PrimTanim, run.Kalemler).ToplamPrimTutari(), 3);
    Refused("kur bulunamadı", [&] { Pay(run); });
    // The rate is dated 1 February and the document 2 February. The line carries both amounts: 3
    // dollars, and 3 x 30 = 90 lira.
    Run("insert into doviz (sira, tarih, dov_alis, dov_satis, eff_alis, eff_satis) values (1, '2026-02-01', 30, 30, "
        "30, 30)");
    Pay(run);
    Expect("the line",
        "select sthar_bf::float || ' ' || sthar_dovfiat::float from tblsthar where stok_kodu = 'HIZ-PRIM'"
        " and sthar_dovtip = 1",
        "90 3");
}

// The tests share one database and build on each other. Those before OneDocument need January
// unpaid, SameNumberAgain deletes the order that OneDocument made, and PaidBefore needs the one
// made after it. The exit code is the number of failures.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    PrepareSales();
    Movements();
    ChangedMeanwhile();
    ConnectionLost();
    OneDocument(database.login());
    SameNumberAgain();
    Invoice();
    Dollars();
    PaidBefore();
    return failures;
}
