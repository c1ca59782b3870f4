// Invoices made in code, for tests and measurements.
#pragma once
#include "module/core/session/session.h"
#include "module/data/customer.h"
#include "module/data/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/number.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/params.h"
#include "platform/base/check.h"

// Builds a document step by step: Head first, because it loads the customer, then Line for each
// item, then Save. CHECK guards the reads of customer and stock, while Save and Load report
// through their result, with the reasons in errors.
struct TSampleDocument {
    explicit TSampleDocument(TAltFat kind = afSFat, int branch = -1) : fat(&errors, GetFatParam(kind), kind, false, &stocks, branch) {}
    void Head(const char* number, const char* customer = "120001")
    {
        fat.Ust.FatIrs_No = fat.Ust.Gib_Fatirs_No = number;
        CHECK(CariBilgiGetir(customer, fat.Ust.Cari, stocks));
        // The inner assignment runs first: the customer's days go to the header and are then added
        // to the date. The customer must be loaded by then.
        fat.Ust.OdemeTarihi = fat.Ust.Tarih.addDays(fat.Ust.OdemeGunu = int16_t(fat.Ust.Cari.VADE_GUNU));
    }
    void Line(const char* stock, double quantity, double price, double discount = 0)
    {
        TGnlKalem line;
        // Fills the line from the stock record, so quantity, price and discount are set
        // afterwards.
        CHECK(fat.KalemBulVeGetir(stock, 1, true, line, nullptr));
        line.STra_GCMIK = quantity;
        line.STra_BF = line.Yed_Bf = price;
        line.STra_SatIsk = discount;
        line.DEPO_KODU = 1;
        fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    }
    void First(const char* number = "A00000000000001")  // the first example invoice
    {
        // Before discounts the lines come to 1000, 1000 and 400, together 2400. The rate in
        // Gen_Isk is set last and still counts, as Save forms the totals.
        Head(number);
        Line("STK-001", 10, 100, 10);
        Line("STK-002", 4, 250);
        Line("STK-003", 5, 80);
        fat.Ust.Gen_Isk[1].Oran = 5;
    }
    bool Save()
    {
        fat.ToplamOlustur(true, false, nullptr);
        TFaturaDocNumber number(&errors);
        // The totals must stand before the checks, and a failed check keeps the document from
        // being posted.
        return fat.HesapOncesiKontroller(true, false, false, false, false, false) && fat.HesaplaraIsle(&number, true, nullptr, nullptr, nullptr);
    }
    bool Load(const char* number) { return fat.BulVeGetir(fat.FAltFat, number, "", true, false, false) && fat.KalemleriGetir(false); }
    // Returns false, so that it can follow a failed step in a condition: Save() || Tell().
    bool Tell() { return std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false; }
    // stocks and errors stand before fat, which gets their addresses: members are built in this
    // order and destroyed in reverse.
    TXQuery stocks;
    THataForm errors;
    TGnlFat fat;
};

inline QString Value(const QString& sql)
{
    TXQuery q;
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString("none");
}

inline void Expect(const char* what, const QString& sql, const QString& expected)
{
    // Compares as text, so "10" and "10.00" differ. A mismatch is counted and the run goes on.
    if (const QString found = Value(sql); found != expected)
        std::printf("%s: %s instead of %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}

// What every table holds, without logs, number series and the counters of saves.
inline std::map<std::string, std::string> Tables()
{
    std::map<std::string, std::string> contents;
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const auto names = database.run("select table_name from information_schema.tables where table_schema='demo' and table_type='BASE TABLE' and table_name not in"
                                    " ('tblinternallog','tblkorvanlog','tblfatuno','tbldocnumber','tblmuhagec','tblstokph')");
    for (size_t i = 0; i < names->rows(); i++) {
        const std::string name(*names->text(i, 0));
        // The row count, followed by a hash over the rows as JSON. The column surum is left out
        // and "5.00" is read as "5", so neither makes a difference. Rows are sorted by their text,
        // because the server promises no order. An empty table gives "0".
        contents[name] = *database.run("select count(*)||coalesce(md5(string_agg(regexp_replace((to_jsonb(t)-'surum')::text,'(\\d)\\.0+\\M','\\1','g'),'|' order by t::text)),'') from " + name + " t")->text(0, 0);
    }
    return contents;
}
