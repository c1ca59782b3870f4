// Makes a large company of the demo company, by SQL: stocks S000001..., customers M000001..., and sales invoices
// 000000000000001... of five lines each, with their movements on the accounts and their journal rows. Every third
// customer is on the authority's list of registered users, fifty times as long as that of the customers.
#pragma once
#include "bench/bench_database.h"
#include "platform/database/connection.h"
#include <QString>
#include <cstdlib>
#include <map>

// Fills a database with generated cards, invoices and their postings in bulk, so that programs can
// be timed on a realistic amount of data. TCompanySize sets the amounts, and FillLargeCompany runs
// the steps in a fixed order: cards, registered users, invoices, totals. Later steps lean on
// earlier ones, as invoices refer to the codes of the cards and the totals are summed from the
// rows of the invoices. Values are computed from a row counter, so that a given size yields the
// same codes and names each time.
struct TCompanySize {
    int stocks = 100'000, customers = 20'000, invoices = 200'000;

    // Percent(100) equals the defaults; Percent(10) gives 10,000 stocks, 2,000 customers and
    // 20,000 invoices.
    static TCompanySize Percent(int percent) { return {1000 * percent, 200 * percent, 2000 * percent}; }
    // "some_bench 10" works on a tenth
    static TCompanySize OfArguments(int argc, char** argv) { return Percent(argc > 1 ? std::atoi(argv[1]) : 100); }
};

namespace large_company {
// Rows like the one that the condition finds, with other values in some columns; "i" counts them from 1.
inline std::string Copies(TKorvanBaseDbConnection& database, const std::string& table, const std::string& like,
    int count, const std::map<std::string, std::string>& values)
{
    // Both lists are built in the same column order, so that each selected value lands in its own
    // column. Values are SQL expressions and go in unquoted. A column that is not in the map keeps
    // the value of the source row, so a column that must be unique has to be listed.
    const auto columns = database.run("select attname from pg_attribute where attrelid=to_regclass($1) and attnum>0 "
                                      "and not attisdropped order by attnum",
        {table});
    std::string names, selected;
    for (size_t i = 0; i < columns->rows(); i++) {
        const std::string name(*columns->text(i, 0));
        names += (i ? "," : "") + name;
        selected += (i ? "," : "") + (values.contains(name) ? values.at(name) : name);
    }
    // The condition must find a single row; with two, the statement would insert twice the count.
    return "insert into " + table + '(' + names + ") select " + selected + " from " + table + ", generate_series(1,"
        + std::to_string(count) + ") i where " + like;
}

inline void FillCards(TKorvanBaseDbConnection& database, const TCompanySize& size)
{
    const std::string stock = "'S'||lpad(i::text,6,'0')", customer = "'M'||lpad(i::text,6,'0')";
    // Stock 996 becomes "Çelik boru kalın 996 mm": 996%7 is 2 and 996%5 is 1, and arrays count
    // from 1. As 7, 5 and 997 share no factor, names repeat only after 34,895 stocks.
    const std::string goods = "(array['Vida','Somun','Çelik boru','Şeker','Kâğıt','Işıldak','Düğme'])[1+i%7]"
                              "||' '||(array['ince','kalın','büyük','küçük','özel'])[1+i%5]||' '||i%997||' mm'",
                      firm = "(array['Anadolu','Ege','Çınar','Şahin','Güneş'])[1+i%5]||' Ticaret '||i||' A.Ş.'";
    database.run(Copies(
        database, "tblstsabit", "stok_kodu='STK-001'", size.stocks, {{"stok_kodu", stock}, {"stok_adi", goods}}));
    database.run(Copies(database, "tblstsabitek", "stok_kodu='STK-001'", size.stocks, {{"stok_kodu", stock}}));
    database.run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) "
                 "select stok_kodu,'S',date '2020-01-01',-1,100,0,1 from tblstsabit where stok_kodu ~ '^S[0-9]{6}$'");
    database.run(Copies(
        database, "tblcasabit", "cari_kod='120001'", size.customers, {{"cari_kod", customer}, {"cari_isim", firm}}));
    database.run(Copies(database, "tblcasabitek", "cari_kod='120001'", size.customers, {{"cari_kod", customer}}));
}

inline void FillRegisteredUsers(TKorvanBaseDbConnection& database, const TCompanySize& size)
{
    // M000003 gets the tax number 2000000003, which is also the first identifier inserted below,
    // as that one is built from 3*i. Both must keep the same prefix and padding, or no customer
    // would be found in the list.
    database.run(
        "update tblcasabit set vergi_numarasi='2'||lpad(substr(cari_kod,2),9,'0') where cari_kod ~ '^M[0-9]{6}$'");
    RunAsProgram(
        Sql("insert into tblefatcari (identifier,alias,title,tarih,profileid) select '2'||lpad((3*i)::text,9,'0'),"
            "'urn:mail:defaultpk@firma'||i||'.com.tr','Firma '||i,date '2020-01-01',1 from generate_series(1,%1) i",
            50 * size.customers));
}

// Each line is 2 pieces at 100 with 20 % VAT; the invoices are spread over the last 360 days.
inline void FillInvoices(TKorvanBaseDbConnection& database, const TCompanySize& size)
{
    const auto run = [&](const QString& sql) { database.run(sql.toStdString()); };
    // After arg() the %%2 is a modulo by the number of customers. 7919 is a prime that does not
    // divide 20,000, so 200,000 invoices give each customer ten; invoice 1 goes to M007920. Days
    // rise with the numbers: the first invoice is 359 days old, the middle one 180, and the last
    // is of today.
    run(QString(
        "create temp table made as select i, lpad(i::text,15,'0') as no, "
        "'M'||lpad((1+i*7919::bigint%%2)::text,6,'0') as customer, current_date-(360*(%1-i)::bigint/%1)::int as day "
        "from generate_series(1,%1) i")
            .arg(size.invoices)
            .arg(size.customers));
    run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,gib_fatirs_no,cari_kodu,tarih,tipi,bruttutar,kdv,"
        "geneltoplam,odemegunu,odemetarihi,kdv_dahilmi,c_yedek6,surum,kayityapankul,kdvoranlari) "
        "select 0,'1',no,no,customer,day,2,1000,200,1200,30,day+30,'H','X',1,'DEMO',"
        "'[{\"oran\":20,\"matrah\":1000,\"kdv\":200}]' from made order by i");
    // Numbering the lines through with i*5+line spreads a million of them evenly, ten to a stock.
    // The bigint is needed: a million times 7919 does not fit an int.
    run(QString("insert into tblsthar (sube_kodu,stok_kodu,fisno,sira,sthar_ftirsip,sthar_bgtip,sthar_htur,sthar_gckod,"
                "sthar_aciklama,sthar_carikod,sthar_tarih,sthar_gcmik,sthar_bf,sthar_nf,sthar_kdv,depo_kodu,olcubr) "
                "select 0,'S'||lpad((1+(i*5+line)*7919::bigint%%1)::text,6,'0'),no,line,'1','F','J','C',customer,"
                "customer,day,2,100,100,20,1,1 from made, generate_series(1,5) line order by i, line")
            .arg(size.stocks));
    run("insert into tblkalemdetay (sube_kodu,tablotipi,refinckeyno) select 0,1,inckeyno from tblsthar l "
        "where not exists (select from tblkalemdetay where refinckeyno=l.inckeyno and tablotipi=1)");
    run("insert into tblcahar (sube_kodu,cari_kod,tarih,vade_tarihi,belge_no,hareket_turu,borc,alacak,ent_ref_key) "
        "select 0,customer,day,day+30,no,'B',1200,0,'011'||no||customer from made order by i");
    // The three amounts add up to zero, and the key is built as in tblcahar, so that the journal
    // rows and the movement of an invoice share it.
    run("insert into tblmuhagec (sube_kodu,entegrefkey,kayittipi,tarih,heskod,tutar) "
        "select 0,'011'||no||customer,1,day,account,amount from made, "
        "(values ('120-01-001',-1200),('600-01-001',1000),('391-01-020',200)) posting (account,amount) order by i");
    // The last number used is set to the highest one made. The zeros in front make the greatest
    // text also the greatest number.
    run("delete from tblfatuno where tip='1'");
    run("insert into tblfatuno (sube_kodu,tip,numara) select 0,'1',max(no) from made");
    run("drop table made");
}

// What the triggers would have kept.
inline void FillTotals(TKorvanBaseDbConnection& database)
{
    // The pattern keeps to the generated stocks. Both depots, 0 and 1, get a row with the same
    // quantity sold.
    database.run("insert into tblstokph (stok_kodu,sube_kodu,depo_kodu,top_giris_mik,top_cikis_mik,stok_dagitim) "
                 "select stok_kodu,0,depot,0,sold,0 from (select stok_kodu,sum(sthar_gcmik) sold from tblsthar "
                 "where stok_kodu ~ '^S[0-9]{6}$' group by 1) stocks, generate_series(0,1) depot");
    database.run("update tblcasabit c set cm_borct=owed from (select cari_kod,sum(borc) owed from tblcahar group by 1) "
                 "m where m.cari_kod=c.cari_kod");
}
}

// For a fresh db::TestDatabase, outside a transaction.
inline void FillLargeCompany(TKorvanBaseDbConnection& database, const TCompanySize& size = {})
{
    // The setting lasts for the whole session, hence the reset below once the totals are written.
    database.run("set session_replication_role=replica");  // without triggers
    large_company::FillCards(database, size);
    large_company::FillRegisteredUsers(database, size);
    large_company::FillInvoices(database, size);
    large_company::FillTotals(database);
    database.run("reset session_replication_role");
    VacuumAnalyze();
}
