// Stored documents under another number or customer, and their copies.
#include "module/core/session/login.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

// Renames and copies stored documents and checks that each record which refers to them follows,
// while those of other documents stay. For renaming, Rows takes a picture of nearly the whole
// database before the change, and Moved expects the same picture afterwards with the old key
// replaced by the new one. Refused changes must leave the picture as it was. Copies are checked by
// queries on their lines, totals and postings, with rates, rounding and price lists set up for the
// purpose. Each test has a test case, a login and a session of its own, because many of them
// change the company's parameters.
static QDateTime Today() { return QDate::currentDate().startOfDay(); }

// Every row of every table as text, without row keys of postings, counters and times.
static std::map<QString, QString> Rows()
{
    std::map<QString, QString> contents;
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const auto names = database.run(
        "select table_name from information_schema.tables where table_schema=current_schema() and table_type='BASE "
        "TABLE' and "
        "table_name not in"
        " ('tblinternallog','tblkorvanlog','tblfatuno','tbldocnumber','tblmcekno','tblmsenno','tblmuharef','tblmuhagec'"
        ")");
    for (size_t i = 0; i < names->rows(); i++) {
        const std::string name(*names->text(i, 0));
        // A row becomes JSON text without the columns that change at each save. The expression
        // drops zeros at the end of decimals, 10.00 to 10 and 2.50 to 2.5, so that a number
        // written anew with another scale counts as equal. Rows are sorted by their text, which
        // makes their place in the table irrelevant.
        contents[QString::fromStdString(name)] = QString::fromUtf8(
            database
                .run(
                    R"(select coalesce(string_agg(r,chr(10) order by r),'') from (select regexp_replace((to_jsonb(t)-array['surum','duzeltmetarihi',
            'duzeltmeyapankul','kayittarihi','inc_key_number','incremental_no','inckeyno','entegreno'])::text,'(\d)\.0+\M|(\.\d*?[1-9])0+\M','\1\2','g') r from )"
                    + name + " t) q")
                ->text(0, 0)
                .value_or(""));
    }
    // Rows of type 3 tell the ledger what to take back.
    contents["ledger"] = Value("select string_agg(concat_ws(' ',entegrefkey,belge_no,heskod,tutar,aciklama),chr(10)) "
                               "from muhagec where kayittipi in (1,2)");
    return contents;
}

// The document is as if it had had its new key from the beginning, and so is everybody who knows it.
static void Moved(const char* step, const std::map<QString, QString>& before, const QString& from, const QString& to)
{
    for (const auto& [table, contents] : Rows()) {
        // The old key is replaced wherever it occurs in the text, so it has to be one that nothing
        // else contains. Both sides are sorted again, because another key can change the order of
        // the rows.
        QStringList expected = QString(before.at(table)).replace(from, to).split('\n'), found = contents.split('\n');
        expected.sort();
        found.sort();
        if (expected == found)
            continue;
        failures++;
        // Shows the first row that differs in each table: 100 characters, beginning 50 before the
        // first difference. value(i) gives an empty text past the end, so a row too many or too
        // few shows as well.
        for (qsizetype i = 0; i < std::max(found.size(), expected.size()); i++)
            if (const QString has = found.value(i), wants = expected.value(i); has != wants) {
                const qsizetype at = std::max(
                    qsizetype(std::ranges::mismatch(has, wants).in1 - has.begin()) - 50, qsizetype(0));
                std::printf("%s: %s has\n    %s\nnot %s\n", step, qPrintable(table), qPrintable(has.mid(at, 100)),
                    qPrintable(wants.mid(at, 100)));
                break;
            }
    }
}

static void Renumber(TAltFat kind, const QString& from, const QString& to)
{
    // The picture is taken before the document is loaded, so it holds the state that the change
    // starts from.
    const auto before = Rows();
    TSampleDocument d(kind);
    const ProgramScope program(KindProgram(kind));
    TKeyChange change{.number = to};
    CHECK((d.Load(qPrintable(from)) && ChangeDocumentKey(d.fat, change)) || d.Tell());
    Moved(qPrintable(from + " -> " + to), before, from, to);
}

// Request, offer, order, waybill and invoice, each of which knows the one before.
static void WholeChain()
{
    // Loads a stored document and converts it. The number object reports to the same list of
    // errors as the document, so Tell shows what either of them said.
    const auto step = [&](TAltFat from, const char* number, auto convert) {
        TSampleDocument d(from);
        TFaturaDocNumber next(&d.errors);
        CHECK((d.Load(number) && convert(d.fat, &next)) || d.Tell());
    };
    TSampleDocument request(afSatTalep);
    request.First("T00000000000001");
    CHECK(request.Save() || request.Tell());
    step(afSatTalep, "T00000000000001", [](TGnlFat& d, auto* n) {
        return d.TalepTeklifDonustur(afSatTeklif, "O00000000000001", n, Today(), {}, true);
    });
    step(afSatTeklif, "O00000000000001",
        [](TGnlFat& d, auto* n) { return d.TalepTeklifDonustur(afSSip, "S00000000000001", n, Today(), {}, true); });
    TXQuery q;
    step(afSSip, "S00000000000001",
        [&](TGnlFat& d, auto* n) { return d.Sip_IrsFat(afSIrs, "W00000000000001", n, Today(), {}, q, true); });
    // A transport names the waybill by number and customer, and must follow it.
    Database().run("insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) values"
                   " (0, 'N1', '3', 'W00000000000001', '120001')");
    Renumber(afSIrs, "W00000000000001", "W00000000000005");  // not finished yet
    TSampleDocument waybill(afSIrs);
    // The converted waybill is loaded under its new number and saved, which completes it before it
    // is billed.
    CHECK((waybill.Load("W00000000000005") && waybill.Save()) || waybill.Tell());
    TGnlFatNo number = "A00000000000001";
    step(afSIrs, "W00000000000005",
        [&](TGnlFat& d, auto* n) { return d.Irs_Fat(number, afSFat, n, Today(), Today(), false, 0); });

    // Cost records name documents by a type as well: '1' with the invoice's number and '6' with
    // the order's. Each must follow its own document when that is renamed.
    Database().run("insert into tblhizmetmaliyetmas (sube_kodu, carikodu, kaynakfatura, kaynakfaturatipi) values"
                   " (0, '120001', 'A00000000000001', '1'), (0, '120001', 'S00000000000001', '6')");  // premiums

    // Four documents of the chain are renamed in turn, each compared over all tables. Their
    // numbers begin with different letters, so replacing one cannot touch another.
    Renumber(afSFat, "A00000000000001", "A00000000000007");
    Renumber(afSSip, "S00000000000001", "S00000000000007");
    Renumber(afSatTeklif, "O00000000000001", "O00000000000007");
    Renumber(afSatTalep, "T00000000000001", "T#0000000000007");
    // The quantities delivered and ordered were reached through the old numbers; after the
    // renaming all three lines still have them, for the order as for the request and the offer.
    Expect("delivered", "select string_agg(trim_scale(firma_dovtut)::text,',' order by sira) from sipatra", "10,4,5");
    Expect("ordered",
        "select string_agg(trim_scale(firma_dovtut)::text,',' order by sthar_ftirsip,sira) from tekliftra",
        "10,4,5,10,4,5");

    // Who is bound to others keeps his customer.
    const auto before = Rows();
    for (const auto& [kind, stored] : {std::pair{afSFat, "A00000000000007"}, {afSSip, "S00000000000007"},
             {afSatTeklif, "O00000000000007"}, {afSatTalep, "T#0000000000007"}}) {
        TSampleDocument d(kind);
        TKeyChange change{.customer = "120002"};
        const QString told = !d.Load(stored) ? "not found"
            : ChangeDocumentKey(d.fat, change)
            ? "done"
            : d.errors.HataMesajiGetir();
        // "done" and "not found" do not contain this piece of the message, so a change that went
        // through is reported just like a wrong reason.
        if (!told.contains("arisi"))
            std::printf("%s: %s\n", stored, qPrintable(told)), failures++;
    }
    CHECK(Rows() == before);
}

// Each branch opens its own order of two that have one number, and another number of it leaves the other alone. Four of
// ten lamps bear 4 of the freight of 10, and five bear 5. The other branch's order has one of 100.
static void OneNumberInTwoBranches()
{
    AddBranch();
    const QString number = "S00000000000001";
    for (const TAltFat kind : {afSSip, afSIrs}) {
        TSampleDocument d(kind);
        d.Head(qPrintable(number));
        d.Line("STK-001", kind == afSSip ? 10 : 4, 100);
        TGnlKalem& line = *d.fat.FGnlKalemler.IlkKalem();
        line.STra_SIPKONT = 1;
        line.STra_SIPNUM = kind == afSSip ? QString() : number;
        d.fat.Ust.Fat_AltM[1] = kind == afSSip ? 10 : 4;
        CHECK(d.Save() || d.Tell());
    }
    // The order of the other branch is made by copying the rows through a temporary table. The
    // negated inckeyno gives the copied lines keys of their own, and 3 delivered instead of 4
    // tells them apart later.
    for (const char* sql : {"create temp table copied as select * from tblsipamas",
             "update copied set sube_kodu=1, fat_altm1=100", "insert into tblsipamas select * from copied",
             "drop table copied", "create temp table copied as select * from tblsipatra",
             "update copied set sube_kodu=1, firma_dovtut=3, masrafpayi1=100, inckeyno=-inckeyno",
             "insert into tblsipatra select * from copied"})
        Database().run(sql);
    for (const int branch : {0, 1}) {
        TSampleDocument order(afSSip, branch);
        CHECK(order.Load(qPrintable(number)) && order.fat.Ust.Sube == branch);
    }
    TSampleDocument delivery(afSIrs);
    CHECK(delivery.Load(qPrintable(number)));
    // Built while the waybill still has its stored quantity; Follow then works out the share for
    // the changed one, 10 * 5 / 10 = 5. Taken from the other branch's order, with 100 of freight,
    // it would be 50.
    const TTakenCosts costs(delivery.fat);
    delivery.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 5;
    CHECK(costs.Follow() && delivery.fat.Ust.Fat_AltM[1] == 5);

    TSampleDocument own(afSSip);
    TKeyChange change{.number = "S00000000000007"};
    const ProgramScope program(KindProgram(afSSip));
    CHECK((own.Load(qPrintable(number)) && ChangeDocumentKey(own.fat, change)) || own.Tell());
    // The renamed order keeps its 4 delivered, and the other branch's order has its old number and
    // its 3.
    Expect("delivered",
        "select string_agg(right(fisno,1)||': '||trim_scale(firma_dovtut),', ' order by sube_kodu) from tblsipatra",
        "7: 4, 1: 3");
}

static void AnotherCustomer()
{
    for (const char* number : {"A00000000000001", "A00000000000002"}) {
        TSampleDocument d;
        d.First(number);
        CHECK(d.Save() || d.Tell());
    }
    const auto before = Rows();
    TSampleDocument d;
    // Loads the invoice again for each attempt, so that nothing of a refused change is carried
    // into the next. An attempt that succeeds gives "done" and is reported as a failure.
    const auto refused = [&](TKeyChange change, const char* reason) {
        const QString told = !d.Load("A00000000000001") ? "not found"
            : ChangeDocumentKey(d.fat, change)
            ? "done"
            : d.errors.HataMesajiGetir();
        if (!told.contains(reason))
            std::printf("%s: %s\n", reason, qPrintable(told)), failures++;
    };
    // Refused are a number that another invoice has, the number that it has already, and a
    // customer who does not exist.
    refused({.number = "A00000000000002"}, "başka bir belgede");
    refused({.number = "A00000000000001"}, "Hiçbir şey değiştirilmedi");
    refused({.customer = "999999"}, "999999 kodlu cari");
    CHECK(Rows() == before);
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("insert into tblcarisk (carikod,risklimiti,fatriskdavran) values ('120002',2000,0)");
    database.run("update tblsfatuprm set musteri_risk_uyarisi='E'");
    RefreshFatParams();
    // A new picture, because the limit and the parameter have just changed the tables themselves.
    const auto withLimit = Rows();
    {
        TSampleDocument beyond;  // 2584 are more than he may owe
        TKeyChange change{.customer = "120002"};
        CHECK(beyond.Load("A00000000000001") && !ChangeDocumentKey(beyond.fat, change)
            && beyond.errors.HataMesajiGetir().contains("risk limiti"));
    }
    CHECK(Rows() == withLimit);
    // A limit of exactly the amount is enough: 2584 owed with 2584 allowed goes through.
    database.run("update tblcarisk set risklimiti=2584");

    TCariKodu customer = "120002";
    // Left empty, which keeps the invoice's number: the balance below stands under A00000000000001
    // for the new customer.
    TGnlFatNo number;
    CHECK((d.Load("A00000000000001")
              && d.fat.KodNumaraDegistir(nullptr, 1, number, customer, {}, false, false, false, true))
        || d.Tell());
    database.run("update tblsfatuprm set musteri_risk_uyarisi='H'");
    RefreshFatParams();
    Expect("owed", "select string_agg(cari_kod||' '||belge_no||' '||trim_scale(borc),',' order by belge_no) from cahar",
        "120002 A00000000000001 2584,120001 A00000000000002 2584");
    // The customer is part of the key in the ledger, so the waiting rows must have a key that ends
    // in 120002. The other invoice keeps its own.
    Expect("ledger",
        "select string_agg(entegrefkey,',' order by entegrefkey) from muhagec where heskod like '120%' and kayittipi "
        "in (1,2)",
        "011A00000000000001120002,011A00000000000002120001");
    Expect("lines", "select string_agg(distinct concat_ws(' ',fisno,sthar_aciklama,sthar_carikod),',') from sthar",
        "A00000000000001 120002 120002,A00000000000002 120001 120001");
    // The document is read, then saved through a second object. The first one is now out of date,
    // and its change must be refused with a message instead of going over the later save.
    TSampleDocument stale;  // somebody saved it since it was read
    CHECK(stale.Load("A00000000000002"));
    {
        TSampleDocument other;
        CHECK(other.Load("A00000000000002") && other.Save());
    }
    TKeyChange change{.number = "A00000000000009"};
    CHECK(!ChangeDocumentKey(stale.fat, change) && !stale.errors.HataMesajiGetir().isEmpty());
}

// A mistyped number leaves no gap, and records of others follow number and customer.
static void Corrected()
{
    for (const char* number : {"A00000000000010", "A00000000000900"}) {
        TSampleDocument d;
        d.First(number);
        CHECK(d.Save() || d.Tell());
    }
    // Asks for the number that would be offered next in series A; the queries compare it before
    // and after each change.
    const auto next = [] {
        TXQuery q;
        TGnlFatNo number;
        GetLastFaturaNo(q, 'A', GetFatParam(afSFat).FATURADA_SERI_VARMI == 'E', number, true, afSFat);
        return QString(number);
    };
    const auto change = [](TAltFat kind, const char* number, TKeyChange wanted) {
        TSampleDocument d(kind);
        const ProgramScope program(KindProgram(kind));
        CHECK((d.Load(number) && ChangeDocumentKey(d.fat, wanted)) || d.Tell());
    };
    CHECK(next() == "A00000000000901");
    // 900 was the highest number. Once it becomes 11 the series goes on with 12, and not with 901.
    change(afSFat, "A00000000000900", {.number = "A00000000000011"});
    CHECK(next() == "A00000000000012");
    change(afSFat, "A00000000000010", {.number = "A00000000000005"});  // not the last one
    CHECK(next() == "A00000000000012");
    // A higher number carries the series along: after 20 comes 21.
    change(afSFat, "A00000000000011", {.number = "A00000000000020"});
    CHECK(next() == "A00000000000021");

    Database().run("insert into tblearsiv (sube_kodu,ftirsip,fatirs_no,cari_kodu,tip) values "
                   "(0,'1','A00000000000020','120001','0')");
    {
        TSampleDocument sent;  // its buyer keeps it, on whichever of his accounts
        TKeyChange other{.customer = "120002"};
        CHECK(sent.Load("A00000000000020") && !ChangeDocumentKey(sent.fat, other));
    }
    // With one tax number both accounts belong to the same buyer. The change refused above now
    // goes through, and the archive record follows to the new account.
    Database().run("update tblcasabit set vergi_numarasi='1234567890' where cari_kod in ('120001','120002')");
    change(afSFat, "A00000000000020", {.customer = "120002"});
    Expect("e-archive", "select cari_kodu from tblearsiv where fatirs_no='A00000000000020'", "120002");

    TSampleDocument waybill(afSIrs);
    waybill.First("W00000000000001");
    const ProgramScope waybills(KindProgram(afSIrs));
    CHECK(waybill.Save() || waybill.Tell());
    // Two weighings name the same waybill number, for different customers. Only the one of the
    // waybill's own customer may follow.
    Database().run("insert into tbltartimblg (ilk,son,cari_kodu,irsaliye_kesildi,irsaliye_no) values "
                   "(1,2,'120001','E','W00000000000001'), (1,2,'120003','E','W00000000000001')");
    change(afSIrs, "W00000000000001", {.number = "W00000000000002", .customer = "120002"});
    Expect("weighed", "select string_agg(cari_kodu||' '||irsaliye_no,',' order by cari_kodu) from tartimblg",
        "120002 W00000000000002,120003 W00000000000001");
}

// Number and customer stay: so does whatever lies beside the document.
static void OfficialNumberAlone()
{
    TSampleDocument d;
    d.First("A00000000000001");
    // The official number is a field apart from the document's own number, and the change below
    // names it alone.
    d.fat.Ust.Gib_Fatirs_No = "GIB2026000000001";
    CHECK(d.Save() || d.Tell());
    Database().run("insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) values"
                   " (0, 'N1', '1', 'A00000000000001', '120001')");
    // Moved compares all tables with only the official number replaced, so the transport record
    // must keep both number and customer.
    const auto before = Rows();
    TKeyChange change{.official = "GIB2026000000002"};
    CHECK((d.Load("A00000000000001") && ChangeDocumentKey(d.fat, change)) || d.Tell());
    Moved("official number", before, "GIB2026000000001", "GIB2026000000002");
}

// The customer stays, and his goods go to another one: some lines had been sent to a third.
static void DeliveredElsewhere()
{
    // Both switches are needed here: one allows another receiver for the document, the other a
    // receiver for each line.
    Database().run("update tblsfatuprm set farkli_teslim_yeri='E', satirbaziteslimcari='E'");
    RefreshFatParams();
    TSampleDocument d;
    d.First("A00000000000001");
    CHECK(d.Save() || d.Tell());
    Database().run("update tblsthar set sthar_carikod='120003' where sira=2");
    const auto deliver = [](const char* receiver) {
        TSampleDocument read;
        const TKeyChange change{.customer = "120001", .delivery = TCariKodu(receiver)};
        return !read.Load("A00000000000001") ? "not found"
            : ChangeDocumentKey(read.fat, change)
            ? "done"
            : read.errors.HataMesajiGetir().trimmed();
    };
    const auto before = Value("select string_agg(concat_ws(' ',cari_kod,belge_no,borc),',') from cahar");
    // The second round starts from a document that is delivered elsewhere already: the lines that
    // went to 120002 now go to 320001.
    for (const char* receiver : {"120002", "320001"}) {
        CHECK(deliver(receiver) == "done");
        Expect(receiver,
            "select concat_ws(' ', cari_kodu, cari_kod2, (select string_agg(sthar_carikod, ' ' order by sira)"
            " from tblsthar)) from tblfatuirs",
            QString("120001 %1 %1 120003 %1").arg(receiver));
    }
    // The buyer stays the same, so his account shows what it did before.
    CHECK(Value("select string_agg(concat_ws(' ',cari_kod,belge_no,borc),',') from cahar") == before);
    // The receiver that it has already is no change, and an unknown one is refused by name.
    CHECK(deliver("320001") == "Hiçbir şey değiştirilmedi." && deliver("nobody").startsWith("nobody kodlu cari"));
    Database().run("insert into tblearsiv (sube_kodu,ftirsip,fatirs_no,cari_kodu,tip) values "
                   "(0,'1','A00000000000001','120001','0')");
    CHECK(deliver("120002").contains("e-belgesi gönderilmiş"));  // which names who gets the goods
}

// Two suppliers have the same number.
static void Suppliers()
{
    const ProgramScope waybills(KindProgram(afAIrs));
    for (const char* supplier : {"320001", "120001"}) {
        TSampleDocument d(afAIrs);
        d.First("000000000000077");
        // Called again to set the supplier; the lines made by First stay.
        d.Head("000000000000077", supplier);
        CHECK(d.Save() || d.Tell());
        // The inspection has the supplier's code as its own number, so the result shows whose
        // record has moved.
        Database().run("insert into tblkkmas (kkno,irsaliyeno,sthar_aciklama,v_yedek10) values "
                       "($1,'000000000000077',$1,'I')",
            {supplier});
    }
    TSampleDocument d(afAIrs);
    TKeyChange change{.number = "000000000000078"};
    // The number alone would fit two waybills, so this one is found by number and supplier
    // together. Its lines are fetched by a separate call and must be there before the change.
    CHECK((d.fat.BulVeGetir(afAIrs, "000000000000077", "320001", true, false, false) && d.fat.KalemleriGetir(false)
              && ChangeDocumentKey(d.fat, change))
        || d.Tell());
    Expect("inspected", "select string_agg(kkno||' '||ltrim(irsaliyeno,'0'),',' order by kkno) from kkmas",
        "120001 77,320001 78");
}

// Two suppliers each have a waybill 1, and another one that bills the difference of its price: 2, and 3.
static void PriceDifferences()
{
    const ProgramScope waybills(KindProgram(afAIrs));
    const auto number = [](int digit) { return QString::number(digit).rightJustified(15, '0'); };
    // Lists for each record the waybill, its supplier, the waybill of the difference and its
    // supplier, then the number noted in the line of the latter. concat_ws skips nulls, so a
    // record without farkcari_kodu has one word less.
    const QString linked = "select string_agg(concat_ws(' ',ltrim(m.fatirs_no,'0'),m.cari_kodu,ltrim(farkfatno,'0'),"
                           "farkcari_kodu,'line',ltrim(ekalan1,'0')),', ' order by m.inckeyno) from tblfiyfarkmas m"
                           " join tblsthar l on l.fisno=farkfatno and l.sthar_ftirsip='4'";
    const auto change = [&](int from, const char* supplier, TKeyChange to) {
        TSampleDocument d(afAIrs);
        CHECK((d.fat.BulVeGetir(afAIrs, number(from), supplier, true, false, false) && d.fat.KalemleriGetir(false)
                  && ChangeDocumentKey(d.fat, to))
            || d.Tell());
    };
    for (const auto& [supplier, difference] : {std::pair{"320001", 2}, {"120001", 3}}) {
        // Saves the plain waybill 1 and then the one for the difference, both for the same
        // supplier.
        for (const int each : {1, difference}) {
            TSampleDocument d(afAIrs);
            d.Head(qPrintable(number(each)), supplier);
            d.Line("STK-001", 10, 100);
            CHECK(d.Save() || d.Tell());
        }
        // Two statements go in one call, with the values written into the text by Sql; PostgreSQL
        // takes just one statement where values are passed as parameters.
        Database().run(Sql("insert into tblfiyfarkmas (sube_kodu,ftirsip,fatirs_no,cari_kodu,farkftirsip,farkfatno)"
                           " values (0,'4',%1,%2,'4',%3); update tblsthar set ekalan1=%1 where fisno=%3",
            number(1), supplier, number(difference))
                           .toStdString());
    }
    // The record of supplier 320001 must name 4 instead of 2. The other one, which has a waybill 1
    // too, does not move.
    change(2, "320001", {.number = number(4)});
    Expect("the difference has another number", linked, "1 320001 4 320001 line 1, 1 120001 3 line 1");
    // Number and supplier change at once, and the line of the difference must name 5. The new
    // supplier's own waybill 1 and its difference stay as they were.
    change(1, "320001", {.number = number(5), .customer = "120001"});
    Expect("its waybill has the other supplier", linked, "5 120001 4 320001 line 5, 1 120001 3 line 1");
}

static void Copies()
{
    TSampleDocument invoice;
    invoice.First();
    CHECK(invoice.Save() || invoice.Tell());
    const QString books = "select string_agg(cari_kod||' '||trim_scale(borc),',') from cahar";
    TDocumentCopy copy{.number = "A00000000000002", .customer = "120002", .date = Today().addDays(-3)};
    CHECK((invoice.Load("A00000000000001") && CopyDocument(invoice.fat, copy)) || invoice.Tell());
    // The copy has the new number, customer and date, and 'Y' in update_kodu as long as nobody has
    // saved it.
    Expect("copy",
        "select string_agg(concat_ws(' "
        "',fatirs_no,cari_kodu,update_kodu,tarih::date-current_date,trim_scale(geneltoplam)),',' order by fatirs_no) "
        "from fatuirs",
        "A00000000000001 120001 0 2584,A00000000000002 120002 Y -3 2584");
    // Until then the account shows the first invoice alone; the save below adds the second.
    Expect("nothing posted", books, "120001 2584");
    TSampleDocument made;  // its user confirms the totals
    CHECK((made.Load("A00000000000002") && made.fat.Ust.Cari.Kod == "120002" && made.fat.FGnlKalemler.KalemAdedi() == 3
              && made.Save())
        || made.Tell());
    Expect("posted", books, "120001 2584,120002 2584");

    // An order copied with what is still open; the earlier one is closed with it.
    TSampleDocument order(afSSip);
    order.First("S00000000000001");
    order.fat.Ust.Fat_AltM[1] = 46;  // for goods of 2,300
    CHECK(order.Save() || order.Tell());
    TXQuery q;
    {
        TSampleDocument part(afSSip);
        TFaturaDocNumber next(&part.errors);
        CHECK(part.Load("S00000000000001"));
        part.fat.FGnlKalemler.KalemSil(2);
        part.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 4;
        CHECK(part.fat.Sip_IrsFat(afSIrs, "W00000000000001", &next, Today(), {}, q, true) || part.Tell());
    }
    const ProgramScope orders(KindProgram(afSSip));
    // What is open is 6 of the first line and 5 of the third. They make the new order, marked 'H',
    // while all lines of the earlier one become 'K'.
    TDocumentCopy rest{.number = "S00000000000002", .onlyOpen = true, .closeSource = true};
    CHECK((order.Load("S00000000000001") && CopyDocument(order.fat, rest)) || order.Tell());
    Expect("rest",
        "select string_agg(concat_ws(' "
        "',fisno,stok_kodu,trim_scale(sthar_gcmik),trim_scale(firma_dovtut),sthar_htur),',' order by fisno,sira) from "
        "sipatra",
        "S00000000000001 STK-001 10 4 K,S00000000000001 STK-002 4 4 K,S00000000000001 STK-003 5 0 K,S00000000000002 "
        "STK-001 6 0 H,S00000000000002 STK-003 5 0 H");
    // The freight is shared by value: 46 * 940 / 2300 = 18.8.
    Expect("its share of the freight, for 940",
        "select trim_scale(fat_altm1)::text from sipamas where fatirs_no='S00000000000002'", "18.8");
    TSampleDocument whole(afSSip);
    TDocumentCopy none{.number = "S00000000000003", .onlyOpen = true};
    {
        TSampleDocument all(afSSip);
        TFaturaDocNumber next(&all.errors);
        // The copied order is saved before it is delivered, then read again, because the save has
        // changed what is stored.
        CHECK((all.Load("S00000000000002") && all.Save() && all.Load("S00000000000002")
                  && all.fat.Sip_IrsFat(afSIrs, "W00000000000002", &next, Today(), {}, q, true))
            || all.Tell());
    }
    // Everything has been delivered, so there is no line to copy, and the copy is refused with a
    // message.
    CHECK(whole.Load("S00000000000002") && !CopyDocument(whole.fat, none)
        && whole.errors.HataMesajiGetir().contains("kalem kalmadı"));

    // Of 10 and 4 free ones 5 and 2 are being loaded.
    TSampleDocument loading(afSSip);
    loading.Head("S00000000000004");
    loading.Line("STK-001", 10, 100);
    loading.fat.FGnlKalemler.GetKalem(0)->STra_MALFISK = 4;
    CHECK(loading.Save() || loading.Tell());
    // miktar includes the free goods: 7 are 5 sold and 2 free. What is left to copy is 10 - 5 and
    // 4 - 2.
    NeededSession().Connection().run("insert into tblsevktra (sube_kodu,tip,belgeno,sira,sipno,sipkont,miktar,malfisk) "
                                     "values (0,1,'Y1',1,'S00000000000004',1,7,2)");
    TDocumentCopy open{.number = "S00000000000005", .onlyOpen = true};
    CHECK((loading.Load("S00000000000004") && CopyDocument(loading.fat, open)) || loading.Tell());
    Expect("not loading",
        "select trim_scale(sthar_gcmik-sthar_malfisk)||' '||trim_scale(sthar_malfisk) from sipatra where "
        "fisno='S00000000000005'",
        "5 2");
}

// Every kind of document, with the tables of its own. The receiving side of a transfer goes with it.
static void EveryKind()
{
    for (const TAltFat kind : {afAFat, afSIrs, afAIrs, afDepo, afLokalDepo, afASip, afSSip, afAmbarG, afAmbarC,
             afAlTalep, afAlTeklif, afSatTalep, afSatTeklif, afSProforma}) {
        const ProgramScope program(KindProgram(kind));
        // Each kind has numbers of its own, so the replacement of text in Moved cannot reach
        // documents that an earlier round left.
        const QString number = "K000000000000" + QString::number(10 + kind),
                      moved = "L000000000000" + QString::number(10 + kind),
                      copied = "M000000000000" + QString::number(10 + kind);
        TSampleDocument d(kind);
        d.First(qPrintable(number));
        // A transfer between warehouses has no customer. Its lines need the warehouse that
        // receives them.
        if (kind == afDepo || kind == afLokalDepo) {
            d.fat.Ust.Cari = {};
            for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
                line->Gir_Depo_Kodu = 2;
        }
        CHECK(d.Save() || d.Tell());
        for (int i = 0; i < 2; i++)  // what a save fills in for the next one stands there
            CHECK((d.Load(qPrintable(number)) && d.Save()) || d.Tell());
        // The type must fit the kind, '1' for the purchase request and '3' for the issue from the
        // warehouse; the record then has to take over the new number.
        if (kind == afAmbarC || kind == afAlTalep)  // made for a maintenance order
            Database().run("insert into tblbkmsbisstoktra (harekettipi, belgeno) values ($1, $2)",
                {kind == afAlTalep ? "1" : "3", number.toStdString()});
        // The copy is made from the renamed document, which shows that it can be read under its
        // new number. The copy in turn must have its three lines and let itself be saved.
        Renumber(kind, number, moved);
        TSampleDocument stored(kind);
        TDocumentCopy copy{.number = copied};
        CHECK((stored.Load(qPrintable(moved)) && CopyDocument(stored.fat, copy)) || stored.Tell());
        TSampleDocument again(kind);
        CHECK((again.Load(qPrintable(copied)) && again.fat.FGnlKalemler.KalemAdedi() == 3 && again.Save())
            || again.Tell());
    }
}

// Whatever call the server refuses: the document has its old key in every table, or the new one.
static void Faults()
{
    TSampleDocument d;
    d.First();
    CHECK(d.Save() || d.Tell());
    const auto before = Rows();
    // Lets call 1, 3, 5 and so on fail, until the change needs fewer calls than that and succeeds.
    // Should it not succeed within the limit, the last query finds the old key and fails.
    for (int failing = 1, done = 0; !done && failing < 200; failing += 2) {
        // Read anew in each round, since a change that broke off may have left the object half
        // altered.
        TSampleDocument moving;
        CHECK(moving.Load("A00000000000001"));
        size_t calls = 0;
        {
            // Lives only for the change itself. It has to be gone before Rows is called, whose own
            // queries would otherwise be counted and could fail too.
            const db::ServerCalls server(failing);
            TKeyChange change{.number = "A00000000000002", .customer = "120002"};
            try {
                done = ChangeDocumentKey(moving.fat, change);
            } catch (const std::exception&) {
            }
            calls = server.texts.size();
        }
        // A change that was refused or thrown out must have left all tables as they were, the
        // first rows changed included.
        if (!done && Rows() != before)
            std::printf("call %d of %zu fails: something stays\n", failing, calls), failures++;
    }
    Expect("moved", "select fatirs_no||cari_kodu from fatuirs", "A00000000000002120002");
}

// Dollars, when one was worth 32 lira.
static void SellForDollars(const char* number, double quantity, double dollars, double rounding = 0)
{
    TSampleDocument d;
    d.Head(number);
    // All three dates lie on the day for which SetDollar stores the rate of 32, so price and rate
    // agree: 20 dollars are 640, with VAT 768.
    d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = d.fat.Ust.DovBazTar = Today().addDays(-10);
    d.fat.Ust.Yuvarlama = rounding;
    d.Line("STK-001", quantity, 32 * dollars);
    d.fat.FGnlKalemler.IlkKalem()->STra_DOVTIP = 1;
    d.fat.FGnlKalemler.IlkKalem()->STra_DOVFIAT = dollars;
    CHECK(d.Save() || d.Tell());
}

static void SetDollar(const char* today, const char* rounding = "1")
{
    // All rates are deleted and two days get one, today and ten days ago. Any other day is a day
    // without a rate.
    Database().run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
                   " (current_date - 10, 1, 32, 32, 32, 32)");
    Database().run("insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
                   " (current_date, 1, $1::numeric, $1::numeric, $1::numeric, $1::numeric)",
        {today});
    Database().run("update tblsfatuprm set doviz_takip='E', doviz_takip_hangisi=1, c_yedek12=$1", {rounding});
    RefreshFatParams();
}

// Today it is 40; a day without a rate makes no copy.
static void AnotherDay()
{
    SetDollar("40");
    SellForDollars("A00000000000001", 1, 20);
    const auto copied = [](const char* number, const QDateTime& day) {
        TSampleDocument source;
        TDocumentCopy copy{.number = number, .date = day};
        return source.Load("A00000000000001") && CopyDocument(source.fat, copy)
            ? QString("copied")
            : source.errors.HataMesajiGetir();
    };
    // Without a date the copy keeps the total of 768. Dated today it is worked out anew: 20 * 40 =
    // 800, with VAT 960.
    CHECK(copied("A00000000000002", {}) == "copied");
    CHECK(copied("A00000000000003", Today()) == "copied");
    // The refusal names the item that could not be converted, and no third copy appears among the
    // totals.
    CHECK(copied("A00000000000004", Today().addDays(-20)).contains("STK-001"));
    Expect("totals", "select string_agg(trim_scale(geneltoplam)::text, ' ' order by fatirs_no) from tblfatuirs",
        "768 768 960");
}

// The same driver, a week later. The paper that went with the first waybill is not that of the second.
static void CarriedOnAnotherDay()
{
    Database().run("update tblefatprm set irsaliye='E'");
    Database().run("insert into tbleirsseri (seri) values ('ACI') on conflict do nothing");
    RefreshFatParams();
    const ProgramScope waybills(KindProgram(afSIrs));
    TSampleDocument sent(afSIrs), source(afSIrs);
    sent.First("ACI000000000001");
    sent.fat.Ust.EBelgeKont = 1;
    sent.fat.Ust.Gib_Fatirs_No = "ACI2026000000001";
    sent.fat.EIrsEkBilgiler.DPERSON1FIRSTNAME = "Ali";
    // Shipped one day after the date of the waybill. The copy is dated a week later and must keep
    // this distance, not the day itself.
    sent.fat.EIrsEkBilgiler.SEVKTAR = sent.fat.Ust.Tarih.addDays(1);
    sent.fat.EIrsEkBilgiler.MATBUKULLANILSIN = 1;
    sent.fat.EIrsEkBilgiler.MATBUNO = "A 17";
    CHECK(sent.Save() || sent.Tell());
    TDocumentCopy copy{.number = "ACI000000000002", .date = sent.fat.Ust.Tarih.addDays(7)};
    CHECK((source.Load("ACI000000000001") && CopyDocument(source.fat, copy)) || source.Tell());
    // The join goes by the official number, so the copy needs one that differs from the first;
    // with the same number the two would make four rows. The paper's number is absent from the
    // second, and concat_ws leaves it out.
    Expect("carriers",
        "select string_agg(concat_ws(' ', e.dperson1firstname, e.sevktar::date-h.tarih::date, e.matbuno), ',' order by"
        " h.fatirs_no) from tbleirsek e join tblfatuirs h using (gib_fatirs_no)",
        "Ali 1 A 17,Ali 1");
}

// A price difference has no quantity, and goes up or down.
static void DifferenceOnAnotherDay()
{
    SetDollar("40");
    // 20 dollars at 40 are 800, with VAT 960, and 24 in dollars. A negative difference must give
    // the same figures with the sign turned.
    for (const auto& [dollars, expected] : {std::pair{20, "960 24"}, {-20, "-960 -24"}}) {
        // The comparison gives 0 or 1 as the last digit, so the two invoices have different
        // numbers. The copies begin with B.
        const QString number = QString("A0000000000000%1").arg(dollars < 0), copied = "B" + number.mid(1);
        SellForDollars(qPrintable(number), 0, dollars);
        TSampleDocument source, made;
        TDocumentCopy copy{.number = copied, .date = Today()};
        CHECK((source.Load(qPrintable(number)) && CopyDocument(source.fat, copy)) || source.Tell());
        CHECK((made.Load(qPrintable(copied)) && made.Save()) || made.Tell());
        Expect("difference",
            Sql("select trim_scale(geneltoplam)||' '||trim_scale(doviztut) from tblfatuirs where fatirs_no=%1", copied),
            expected);
    }
}

// The company rounds to tens. At 43.01, 20 dollars with VAT are 1,032.24, and 25 are 1,290.30.
static void RoundedAgain()
{
    SetDollar("43.01", "2");
    // A copy is rounded if its source was, be it by an amount, 768 + 2 = 770, or because the total
    // was round already, as 960. A source left at 768 shows that its user wanted no rounding, and
    // its copy gets none.
    const struct {
        const char* what;
        double dollars, rounding;
        const char* expected;
    } cases[] = {{"768, rounded", 20, 2, "1030 -2.24"}, {"960, which is round", 25, 0, "1290 -0.3"},
        {"768, left so by the user", 20, 0, "1032.24 0"}};
    for (char letter = 'A'; const auto& each : cases) {
        const QString number = QChar(letter++) + QString("00000000000001"), copied = number.left(14) + '2';
        SellForDollars(qPrintable(number), 1, each.dollars, each.rounding);
        TSampleDocument source;
        TDocumentCopy copy{.number = copied, .date = Today()};
        CHECK((source.Load(qPrintable(number)) && CopyDocument(source.fat, copy)) || source.Tell());
        Expect(each.what,
            Sql("select trim_scale(geneltoplam)||' '||trim_scale(yuvarlama) from tblfatuirs where fatirs_no=%1",
                copied),
            each.expected);
    }
}

// 3,456 are 3,460 in tens; at the other customer's prices 3,840 are round.
static void RoundedForAnotherCustomer()
{
    // The price lists differ: 120001 buys from list 2 at 90, the others from list 1 at 100.
    // Discounts are set to 0, so the totals follow from the prices alone.
    for (const char* sql : {"update tblsfatuprm set c_yedek12='2'",
             "update tblcasabit set iskonto_orani=0, liste_fiati=case cari_kod when '120001' then 2 else 1 end",
             "update tblstsabit set satis_fiat1=100, satis_fiat2=90 where stok_kodu='STK-001'"})
        Database().run(sql);
    RefreshFatParams();
    TSampleDocument d;
    d.Head("R00000000000001");
    // 32 pieces at 90 are 2,880, with VAT 3,456; the rounding of 4 makes it 3,460. At 100 they are
    // 3,200, with VAT 3,840, which is round, so the old 4 must not stay.
    d.Line("STK-001", 32, 90);
    d.fat.ToplamOlustur({.first = false});
    d.fat.Ust.Yuvarlama = 4;
    CHECK(d.Save() || d.Tell());
    TSampleDocument given;
    TKeyChange change{.customer = "120002"};
    CHECK((given.Load("R00000000000001") && ChangeDocumentKey(given.fat, change)) || given.Tell());
    Expect("rounded anew", "select trim_scale(geneltoplam)||' '||trim_scale(yuvarlama) from tblfatuirs", "3840 0");
}

int main()
{
    const db::TestDatabase database;
    for (const auto test : {WholeChain, OneNumberInTwoBranches, AnotherCustomer, Corrected, OfficialNumberAlone,
             DeliveredElsewhere, Suppliers, PriceDifferences, Copies, EveryKind, AnotherDay, CarriedOnAnotherDay,
             DifferenceOnAnotherDay, RoundedAgain, RoundedForAnotherCustomer, Faults}) {
        const db::TestCase nothingStays(database);
        // A login for each test, made inside its test case: parameters that an earlier test loaded
        // into its session do not reach the next one.
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        const ProgramScope invoices(1, 1);
        test();
    }
    return failures;
}
