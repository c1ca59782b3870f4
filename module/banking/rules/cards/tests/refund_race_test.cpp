// A purchase was paid in cash. One user gives goods back and refunds them, another one changes the purchase at the same
// time: together they never refund more than was paid.
#include "module/banking/rules/cards/card_records.h"
#include "module/core/session/login.h"
#include "module/core/session/worker_thread.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

static constexpr char kPurchase[] = "P00000000000001";

// Inside the open transaction, if there is one.
static QString Save(TSampleDocument& d, TKartListe* payments, TKartListe* refunds)
{
    d.fat.ToplamOlustur();
    TFaturaDocNumber number(&d.errors);
    const bool own = !NeededSession().Connection().inTransaction();
    return d.fat.HesaplaraIsle(&number, {.ownTransaction = own, .paid = payments, .refunded = refunds})
        ? "done"
        : d.errors.HataMesajiGetir();
}

// Ten pieces, or another price for them: that moves no goods, so nobody waits at the stock.
static QString Buy(double price)
{
    const ProgramScope purchases(1, 2);
    TSampleDocument d(afAFat);
    d.fat.Prm.HIZLIODEME = 'E';
    if (d.Load(kPurchase))
        d.fat.FGnlKalemler.KlmList()[0]->STra_BF = d.fat.FGnlKalemler.KlmList()[0]->Yed_Bf = price;
    else {
        d.Head(kPurchase, "320001");
        d.Line("STK-001", 10, price);
    }
    d.fat.Ust.Tipi = ftKapali;
    TKartListe payment{.Satirlar = {{.Tutar = price * 12, .TahTipi = ttNakit}}};
    return Save(d, &payment, nullptr);
}

static QString Cancel()
{
    const ProgramScope purchases(1, 2);
    TSampleDocument d(afAFat);
    d.fat.Prm.HIZLIODEME = 'E';
    CHECK(d.Load(kPurchase));
    const bool own = !NeededSession().Connection().inTransaction();
    return d.fat.Iptal(nullptr, false, false, own, fiDefault) ? "done" : d.errors.HataMesajiGetir();
}

static QString GiveBack(const char* number)  // six of them at 100, 720 with VAT
{
    TSampleDocument purchase(afAFat), d;
    CHECK(purchase.Load(kPurchase));
    d.fat.Prm.ALISIADEDET = 'E';
    d.Head(number, "320001");
    d.fat.Ust.Tipi = ftIade;
    d.Line("STK-001", 6, 100);
    TKartListe refund{
        .Iadeler = {{.Sira = 1,
            .Stok = "STK-001",
            .IadeFaturaNo = kPurchase,
            .IadeFaturaSira = 1,
            .Entegrefkey = purchase.fat.BelgeEntegrefkey(),
            .Satirlar = {{.Tutar = 720, .TahTipi = ttNakit}}}}};
    return Save(d, nullptr, &refund);
}

// The second user begins while the first one has not committed yet.
static void Race(const char* what, const std::function<QString()>& first, const std::function<QString()>& second,
    const char* refusal, const char* paidAndRefunded)
{
    CHECK(Buy(100) == "done");
    db::Transaction open(NeededSession().Connection());
    if (const QString done = first(); done != "done")
        std::printf("%s, first: %s\n", what, qPrintable(done)), failures++;
    QString answer;
    TCoreThread other([&] { answer = second(); });
    const char* const waiting =
        "select count(*)::text from pg_locks where not granted and pg_backend_pid()=any(pg_blocking_pids(pid))";
    while (Value(waiting) == "0" && !other.Finished()) {
    }
    open.commit();
    other.Wait();
    if (!answer.contains(refusal))
        std::printf("%s, second: %s\n", what, qPrintable(answer)), failures++;
    Expect(what,
        "select (select sum(tutar)::float from odeme)||' '||(select coalesce(sum(iadetutari),0)::float from "
        "firmakkiade)",
        paidAndRefunded);
    TSampleDocument back;
    back.fat.Prm.ALISIADEDET = 'E';
    if (back.Load("R00000000000001"))
        CHECK(back.fat.Iptal(nullptr, false, false, true, fiDefault) || back.Tell());
    CHECK(Cancel() == "done");
}

// An open purchase sets no bound to its refunds. They set one to what is paid for it later.
static void PaidAfterARefund(const char* refusal)
{
    {
        const ProgramScope purchases(1, 2);
        TSampleDocument d(afAFat);
        d.Head(kPurchase, "320001");
        d.Line("STK-001", 10, 100);
        CHECK(Save(d, nullptr, nullptr) == "done");
    }
    CHECK(GiveBack("R00000000000001") == "done");
    CHECK(Buy(40).contains(refusal));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    const auto giveBack = [](const char* number) { return [number] { return GiveBack(number); }; };
    const auto correct = [] { return Buy(40); };
    const char* const tooMuch = "ödenen tutarı aşamaz";
    Race("corrected after a refund", giveBack("R00000000000001"), correct, tooMuch, "1200 720");
    Race("refunded after a correction", correct, giveBack("R00000000000001"), tooMuch, "480 0");
    Race("refunded twice", giveBack("R00000000000001"), giveBack("R00000000000002"), tooMuch, "1200 720");
    Race("cancelled after a refund", giveBack("R00000000000001"), Cancel, "silinemez", "1200 720");
    PaidAfterARefund(tooMuch);
    return failures;
}
