// A sales invoice without a form: saved, reopened, corrected and cancelled. After each step the books balance, and in the end nothing is left.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/data/customer.h"
#include "module/data/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/number.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// One document with what it needs to live without a form. The query and the error list are
// declared before the document because it is constructed with pointers to them and must be
// destroyed before them.
struct TDocument {
    explicit TDocument(TAltFat kind = afSFat) : fat(&errors, GetFatParam(kind), kind, false, &stocks) {}
    void Head(const char* number, const char* customer = "120001")
    {
        fat.Ust.FatIrs_No = fat.Ust.Gib_Fatirs_No = number;
        CHECK(CariBilgiGetir(customer, fat.Ust.Cari, stocks));
        // Sets the customer's payment term and the due date together, so the customer has to be
        // loaded first.
        fat.Ust.OdemeTarihi = fat.Ust.Tarih.addDays(fat.Ust.OdemeGunu = int16_t(fat.Ust.Cari.VADE_GUNU));
    }
    void Line(const char* stock, double quantity, double price, double discount = 0)
    {
        TGnlKalem line;
        CHECK(fat.KalemBulVeGetir(stock, 1, true, line, nullptr));
        line.STra_GCMIK = quantity;
        line.STra_BF = line.Yed_Bf = price;
        line.STra_SatIsk = discount;
        line.DEPO_KODU = 1;
        fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    }
    // Gross is 1000 + 1000 + 400 = 2400. The line discount of 10 percent leaves 2300 and the
    // general 5 percent leaves 2185; with 399 VAT the total is 2584, which Road expects.
    void First(const char* number = "A00000000000001")  // the first example invoice
    {
        Head(number);
        Line("STK-001", 10, 100, 10);
        Line("STK-002", 4, 250);
        Line("STK-003", 5, 80);
        fat.Ust.Gen_Isk[1].Oran = 5;
    }
    bool Save()
    {
        // Totals are built before the checks, and posting runs only if the checks pass. A false
        // result can come from either, and the error list tells why.
        fat.ToplamOlustur(true, false, nullptr);
        TFaturaDocNumber number(&errors);
        return fat.HesapOncesiKontroller(true, false, false, false, false, false) && fat.HesaplaraIsle(&number, true, nullptr, nullptr, nullptr);
    }
    bool Load(const char* number) { return fat.BulVeGetir(fat.FAltFat, number, "", true, false, false) && fat.KalemleriGetir(false); }
    // Returns false after printing, so that "Save() or Tell()" inside a CHECK shows the messages
    // and still fails.
    bool Tell() { return std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false; }
    TXQuery stocks;
    THataForm errors;
    TGnlFat fat;
};

static QString Value(const QString& sql)
{
    // A query without a row gives "none", which then shows up as a difference in Expect instead of
    // passing as an empty value.
    TXQuery q;
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString("none");
}

static void Expect(const char* what, const QString& sql, const QString& expected)
{
    if (const QString found = Value(sql); found != expected)
        std::printf("%s: %s instead of %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}

// What every table holds, without logs and number series.
static std::map<std::string, std::string> Tables()
{
    std::map<std::string, std::string> contents;
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const auto names = database.run("select table_name from information_schema.tables where table_schema='demo' and table_type='BASE TABLE' and table_name not in"
                                    " ('tblinternallog','tblfatuno','tbldocnumber','tblmuhagec','tblstokph')");
    for (size_t i = 0; i < names->rows(); i++) {
        const std::string name(*names->text(i, 0));
        // A table is reduced to its row count and a hash of its rows as sorted text, so the order
        // of rows does not matter. Zero decimals are cut first: 5.00 and 5 count as equal, while
        // 5.50 stays.
        contents[name] = *database.run("select count(*)||coalesce(md5(string_agg(regexp_replace(t::text,'(\\d)\\.0+\\M','\\1','g'),'|' order by t::text)),'') from " + name + " t")->text(0, 0);
    }
    return contents;
}

static void CheckBalance(const char* step, const char* total)
{
    // Live journal rows sum to zero, the customer owes the total, and the header says the same.
    Expect(step, "select coalesce(sum(tutar),0)::text from muhagec where kayittipi in (1,2)", "0");
    Expect(step, "select coalesce(sum(borc-alacak),0)::text from cahar", total);
    Expect(step, "select trim_scale(cm_borct-cm_alact)::text from tblcasabit where cari_kod='120001'", total);
}

static void Road()
{
    // Has to be taken before the first save, as the comparison at the end measures against it.
    const auto before = Tables();
    {
        TDocument d;
        d.First();
        d.fat.Ust.Kod2 = 'X';
        CHECK(d.Save() || d.Tell());
        CheckBalance("saved", "2584");
        Expect("saved lines", "select string_agg(stok_kodu||' '||sthar_gcmik||' '||round(sthar_nf,4),',' order by sira) from sthar", "STK-001 10 85.5000,STK-002 4 237.5000,STK-003 5 76.0000");
        Expect("saved header", "select bruttutar||' '||kdv||' '||geneltoplam||coalesce(update_kodu,'-') from fatuirs", "2400 399 2584-");
    }
    {                                                   // a line changed, one added, one deleted
        // Each step opens a new document, so it works on what the database holds and not on what
        // the previous step left in memory.
        TDocument d;
        CHECK(d.Load("A00000000000001") && d.fat.FGnlKalemler.KalemAdedi() == 3);
        d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 20;
        CHECK(d.fat.FGnlKalemler.KalemSil(1));
        d.Line("STK-005", 1, 10);
        CHECK(d.Save() || d.Tell());
        // The net is 20 x 85.5 + 5 x 76 + 9.5 = 2099.5, and VAT of 380.1 makes 2479.6.
        CheckBalance("corrected", "2479.6");
        // The remaining lines keep their order number and key, and the new line gets 4 instead of
        // filling the gap left by 2.
        Expect("corrected lines", "select string_agg(sira||' '||stok_kodu||' '||sthar_gcmik||' '||inckeyno,',' order by sira) from sthar", "1 STK-001 20 1,3 STK-003 5 3,4 STK-005 1 4");
        Expect("details", "select string_agg(refinckeyno::text,',' order by refinckeyno) from kalemdetay", "1,3,4");
        Expect("stock", "select string_agg(stok_kodu||' '||top_cikis_mik,',' order by stok_kodu) from stokph where depo_kodu=1 and top_cikis_mik<>0", "STK-001 20,STK-003 5,STK-005 1");
        const db::ServerCalls calls;
        CHECK(d.Save() || d.Tell());                    // again, without a change
        // Saving unchanged lines must not write them again. The searched words lack their first
        // letter so that they match with a capital or a small one.
        CHECK(std::ranges::none_of(calls.texts, [](const std::string& sql) { return sql.npos != sql.find("pdate tblsthar") || sql.npos != sql.find("nto tblsthar") || sql.npos != sql.find("kalemdetay S"); }));
        CheckBalance("saved again", "2479.6");
    }
    {
        TDocument d;
        CHECK((d.Load("A00000000000001") && d.fat.Iptal(nullptr, true, false, true, fiDefault)) || d.Tell());
        CheckBalance("cancelled", "0");
    }
    // After the cancellation each table must hold exactly what it held at the start, so leftover
    // rows count as failures just as missing ones do.
    for (const auto& [table, contents] : Tables())
        if (before.at(table) != contents)
            std::printf("%s is not as it was\n", table.c_str()), failures++;
}

int main()
{
    // The order matters: these objects are destroyed in reverse, so the session ends while its
    // database still exists.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    Road();
    return failures;
}
