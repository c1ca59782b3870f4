// One document becomes another, as far as the invoice, and each step can be taken back.
#include "module/core/session/login.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/posting/sample_document.h"
#include "platform/database/test_database.h"
#include <thread>

static QDateTime Today() { return QDate::currentDate().startOfDay(); }
using TState = std::map<std::string, std::string>;

static void Same(const char* step, const TState& before)
{
    for (const auto& [table, contents] : Tables())
        if (before.at(table) != contents)
            std::printf("%s: %s is not as it was\n", step, table.c_str()), failures++;
}

static void Cancel(const char* step, TAltFat kind, const char* number, const TState& before)
{
    TSampleDocument d(kind);
    const ProgramScope program(KindProgram(kind));
    CHECK((d.Load(number) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
    Same(step, before);
}

// What counts in the end: goods, debts, the ledger and the invoice itself.
static QString Books()
{
    return Value("select (select string_agg(concat_ws(' ',stok_kodu,depo_kodu,trim_scale(top_giris_mik),trim_scale(top_cikis_mik)),',' order by stok_kodu,depo_kodu) from stokph where top_giris_mik+top_cikis_mik<>0)"
                 "||' | '||(select string_agg(concat_ws(' ',cari_kod,tarih::date,vade_tarihi::date,trim_scale(borc),trim_scale(alacak),hareket_turu),',') from cahar)"
                 "||' | '||(select string_agg(concat_ws(' ',heskod,trim_scale(tutar),trim_scale(miktar),aciklama),',' order by heskod,tutar) from muhagec where kayittipi in (1,2))"
                 "||' | '||(select string_agg(concat_ws(' ',fatirs_no,trim_scale(bruttutar),trim_scale(sat_iskt),trim_scale(gen_isk1t),trim_scale(kdv),trim_scale(geneltoplam),update_kodu),',') from fatuirs where ftirsip='1')"
                 "||' | '||(select string_agg(concat_ws(' ',stok_kodu,trim_scale(sthar_gcmik),trim_scale(round(sthar_nf,8)),trim_scale(sthar_bf),sthar_kdv,vade_tarihi::date),',' order by sira) from sthar where sthar_ftirsip='1')");
}

static void WholeChain()
{
    const TState nothing = Tables();
    {
        TSampleDocument d;
        d.First();
        CHECK(d.Save() || d.Tell());
    }
    const QString typed = Books();
    Cancel("typed", afSFat, "A00000000000001", nothing);

    for (const QChar kept : {QChar('E'), QChar('H')}) {
        std::vector<TState> before{nothing};
        const auto step = [&](TAltFat from, const char* number, auto convert) {
            before.push_back(Tables());
            TSampleDocument d(from);
            TFaturaDocNumber next(&d.errors);
            d.fat.Prm.IrsSaklansin = kept;
            CHECK((d.Load(number) && convert(d.fat, &next)) || d.Tell());
        };
        {
            TSampleDocument request(afSatTalep);
            request.First("T00000000000001");
            CHECK(request.Save() || request.Tell());
        }
        step(afSatTalep, "T00000000000001", [](TGnlFat& d, auto* n) { return d.TalepTeklifDonustur(afSatTeklif, "O00000000000001", n, Today(), {}, true); });
        step(afSatTeklif, "O00000000000001", [](TGnlFat& d, auto* n) { return d.TalepTeklifDonustur(afSSip, "S00000000000001", n, Today(), {}, true); });
        Expect("ordered", "select string_agg(trim_scale(firma_dovtut)::text,',' order by sthar_ftirsip,sira) from tekliftra", "10,4,5,10,4,5");
        TXQuery q;
        step(afSSip, "S00000000000001", [&](TGnlFat& d, auto* n) { return d.Sip_IrsFat(afSIrs, "W00000000000001", n, Today(), {}, q, true); });
        Expect("delivered", "select string_agg(trim_scale(firma_dovtut)::text,',' order by sira) from sipatra", "10,4,5");
        {
            TSampleDocument waybill(afSIrs);
            CHECK((waybill.Load("W00000000000001") && waybill.Save()) || waybill.Tell());
        }
        TGnlFatNo number = "A00000000000001";
        step(afSIrs, "W00000000000001", [&](TGnlFat& d, auto* n) { return d.Irs_Fat(number, afSFat, n, Today(), Today(), false, 0); });
        const QString books = Books();
        if (books != typed)
            std::printf("typed:     %s\nconverted: %s\n", qPrintable(typed), qPrintable(books)), failures++;
        Expect("delivered still", "select string_agg(trim_scale(firma_dovtut)::text,',' order by sira) from sipatra", "10,4,5");
        Expect("links", "select string_agg(kaynak_belge_tipi||'>'||hedef_belge_tipi,' ' order by kaynak_belge_tipi desc) from belgebaglanti", kept == 'E' ? "17>6 16>17 6>3 3>1" : "17>6 16>17 6>1 3>1");

        if (kept == 'E') {
            Cancel("invoice", afSFat, "A00000000000001", before[4]);
            Cancel("waybill", afSIrs, "W00000000000001", before[3]);
        } else
            Cancel("invoice with its waybill", afSFat, "A00000000000001", before[3]);
        Cancel("order", afSSip, "S00000000000001", before[2]);
        Cancel("offer", afSatTeklif, "O00000000000001", before[1]);
        Cancel("request", afSatTalep, "T00000000000001", before[0]);
    }
}

// Waybill with lines that were picked; a quantity below zero takes the whole line.
struct TPick { const char* waybill; int line; double quantity; };
static bool Invoice(TSampleDocument& d, const char* number, const std::vector<TPick>& picks)
{
    TKalemListesi picked;
    for (const TPick& pick : picks) {
        if (!d.Load(pick.waybill))
            return false;
        TGnlKalemPtr& line = d.fat.FGnlKalemler.KlmList().at(size_t(pick.line));
        if (pick.quantity >= 0)
            line->STra_GCMIK = pick.quantity;
        picked.push_back(std::move(line));
    }
    d.fat.FGnlKalemler.KlmList() = std::move(picked);
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo wanted = number, slip;
    TXQuery q;
    if (!d.fat.IrsParcali_Fat(afSFat, wanted, &next, Today(), slip, q))
        return false;
    TSampleDocument invoice;                             // the user confirms its totals
    return invoice.Load(number) && (invoice.Save() || invoice.Tell());
}

static const char* const kWaybillLines = "select string_agg(concat_ws(' ',fisno,sthar_ftirsip,sira,trim_scale(sthar_gcmik),trim_scale(f_yedek3),irsaliye_no),',' order by fisno,sira,inckeyno) from sthar where fisno like 'W%'";

// Three invoices take a waybill, and lines of another one, step by step. Then they are cancelled, the middle one first.
static void InParts()
{
    const TState nothing = Tables();
    for (const char* number : {"W1", "W2"}) {
        TSampleDocument d(afSIrs);
        d.Head(number);
        d.Line("STK-001", 10, 100);
        d.Line("STK-002", 4, 250);
        CHECK(d.Save() || d.Tell());
    }
    const QString goods = "select string_agg(stok_kodu||' '||trim_scale(top_cikis_mik),',' order by stok_kodu) from stokph where depo_kodu=1 and top_cikis_mik<>0", out = "STK-001 20,STK-002 8";
    std::vector<TState> before;
    const auto step = [&](const char* number, const std::vector<TPick>& picks) {
        before.push_back(Tables());
        TSampleDocument d(afSIrs);
        CHECK(Invoice(d, number, picks) || d.Tell());
        Expect(number, goods, out);
    };
    const char *const w1 = "0000000000000W1", *const w2 = "0000000000000W2";
    step("A00000000000001", {{w1, 0, 6}, {w2, 1, -1}});
    Expect("first", "select string_agg(concat_ws(' ',ftirsip,fatirs_no),',' order by ftirsip,fatirs_no) from fatuirs", "1 A00000000000001,3 0000000000000W1,3 0000000000000W2,E 0000000000000W1,E 0000000000000W2");
    step("A00000000000002", {{w1, 0, 3}});
    step("A00000000000003", {{w1, 0, -1}, {w1, 1, -1}});
    Expect("nothing left of the first", "select string_agg(concat_ws(' ',ftirsip,fatirs_no),',' order by ftirsip,fatirs_no) from fatuirs where ftirsip<>'1'", "3 0000000000000W2,E 0000000000000W1,E 0000000000000W2");
    Expect("owed", "select trim_scale(sum(borc-alacak))::text from cahar", "3600");

    TSampleDocument again(afSIrs);
    CHECK(!Invoice(again, "A00000000000004", {{w2, 0, 11}}));
    CHECK(again.errors.HataMesajiGetir().contains("faturalandı"));

    // In the middle: its part is open again, that of the others is not.
    TSampleDocument second;
    CHECK((second.Load("A00000000000002") && second.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || second.Tell());
    Expect("second cancelled", goods, out);
    Expect("its part", "select string_agg(trim_scale(sthar_gcmik)::text,',') from sthar where sthar_ftirsip='3' and fisno='0000000000000W1'", "3");
    TSampleDocument third;
    CHECK((third.Load("A00000000000003") && third.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || third.Tell());
    Same("second and third cancelled", before[1]);
    Cancel("first", afSFat, "A00000000000001", before[0]);
    for (const char* number : {w2, w1}) {
        TSampleDocument d(afSIrs);
        CHECK((d.Load(number) && d.fat.Iptal(nullptr, true, false, true, fiDefault)) || d.Tell());
    }
    Same("parts", nothing);
}

// Two users deliver from one order at the same time. Together they get what was ordered, and not more.
static void TwoUsers(const db::TestDatabase& database)
{
    const TState nothing = Tables();
    TSampleDocument order(afSSip);
    order.First("S00000000000001");
    CHECK(order.Save() || order.Tell());
    const TState ordered = Tables();
    for (int round = 0; round < 5; round++) {
        std::atomic<int> ready = 0, done = 0;
        std::vector<std::thread> users;
        for (const char* number : {"W00000000000001", "W00000000000002"})
            users.emplace_back([&, number] {
                const auto session = LogIn({"demo", "demo"}, database.login());
                const SessionScope inForce(session.get());
                const ProgramScope waybills(1, 3);
                TSampleDocument d(afSSip);
                const bool loaded = d.Load("S00000000000001");
                for (ready++; ready < 2;)
                    std::this_thread::yield();
                TFaturaDocNumber next(&d.errors);
                TXQuery q;
                if (loaded && d.fat.Sip_IrsFat(afSIrs, number, &next, Today(), {}, q, true))
                    done++;
                else if (!d.errors.HataMesajiGetir().contains("S00000000000001"))
                    failures++;
            });
        for (std::thread& user : users)
            user.join();
        CHECK(done == 1);
        Expect("delivered once", "select string_agg(trim_scale(firma_dovtut)::text,',' order by sira) from sipatra", "10,4,5");
        TSampleDocument waybill(afSIrs);
        CHECK((waybill.Load("W00000000000001") || waybill.Load("W00000000000002")) && waybill.fat.Iptal(nullptr, true, false, true, fiDefault));
        Same("two users", ordered);
    }
    Cancel("order", afSSip, "S00000000000001", nothing);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    WholeChain();
    InParts();
    TwoUsers(database);
    return failures;
}
