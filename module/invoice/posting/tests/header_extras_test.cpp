// Rows beside the header: fields that the company has added, and amounts that the bank collects.
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <QJsonDocument>
#include <QJsonObject>

// Saves documents with fields that were added to the tables, then an invoice for direct debit, and
// compares the rows beside the header after each step. UserFields takes three kinds through
// saving, correcting, renumbering and deleting, so that the row has to follow its document all the
// way. DirectDebit keeps one invoice open and calls SaveEHODBSInfo again after each change. Both
// add to failures, which main returns.
static void UserFields()
{
    // Orders have a table apart from the other two kinds, so both tables need the columns before
    // the first save.
    for (const char* table : {"tblfatuirssahaek", "tblsipamassahaek"})
        RunAsProgram(QString("alter table ") + table + " add column renk text, add column agirlik numeric");
    for (const TAltFat kind : {afSFat, afSSip, afAmbarC}) {
        const ProgramScope program(KindProgram(kind));
        // concat_ws leaves out nulls, so yedek shows only where it is filled: as the X of
        // afAmbarC.
        const QString rows =
            QString("select string_agg(concat_ws(' ',fatirs_no,renk,trim_scale(agirlik),yedek),',') from ")
            + (kind == afSSip ? "tblsipamassahaek" : "tblfatuirssahaek");
        TSampleDocument d(kind);
        d.First("K00000000000001");
        // There is no column for YOK. It has to be passed over and must not stop the save.
        d.fat.Ust.KulTanimSahaJson = R"({"RENK":"mavi","AGIRLIK":12.5,"YOK":1})";
        CHECK(d.Save() || d.Tell());
        const QString mark = kind == afAmbarC ? " X" : "";
        Expect("written", rows, "K00000000000001 mavi 12.5" + mark);
        TSampleDocument read(kind);
        CHECK(read.Load("K00000000000001"));
        QJsonObject fields = QJsonDocument::fromJson(read.fat.Ust.KulTanimSahaJson.toUtf8()).object();
        CHECK(fields["RENK"] == "mavi" && fields["AGIRLIK"] == 12.5);
        fields["RENK"] = "sarı";
        read.fat.Ust.KulTanimSahaJson = QString::fromUtf8(QJsonDocument(fields).toJson());
        CHECK(read.Save() || read.Tell());
        // The row has to move to the new number. If the old one stayed behind, the query would
        // show two.
        TKeyChange change{.number = "K00000000000002"};
        CHECK((read.Load("K00000000000001") && ChangeDocumentKey(read.fat, change)) || read.Tell());
        Expect("changed in place", rows, "K00000000000002 sarı 12.5" + mark);
        CHECK((read.Load("K00000000000002") && read.fat.Iptal(nullptr, true, false, true, fiDefault)) || read.Tell());
        Expect("deleted", rows, "");
    }

    // Each kind has a column of its own: what a waybill says of a field, its invoice says in its own.
    RunAsProgram("alter table tblfatuirssahaek add column santiye_1 text, add column santiye_3 text");
    TSampleDocument invoice;
    invoice.First("K00000000000003");
    // concat_ws skips a null but not an empty string, which would give "|Ankara". The expected
    // text therefore also says that santiye_1 is stored as null.
    invoice.fat.Ust.KulTanimSahaJson = R"({"SANTIYE_1":null,"SANTIYE_3":"Ankara"})";
    CHECK(invoice.Save() || invoice.Tell());
    Expect("of another kind", "select concat_ws('|', santiye_1, santiye_3) from tblfatuirssahaek", "Ankara");
}

static void DirectDebit()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // The second value is the number of days from the invoice to the due date. Ordering by key
    // shows which rows were kept and which were written later.
    const char* const rows =
        "select string_agg(concat_ws(' ',fatura_no,vade_tarihi::date-fatura_tarihi::date,dbs_durum,sirano),',' order "
        "by inckeyno) from ehodbs";
    TSampleDocument d;
    d.First();
    d.fat.Ust.Cari.EHODBSCarisi = d.fat.Ust.EHODBS = true;
    // With H the whole invoice is one row, due after 30 days, with sirano 0. With E below there is
    // one row for each instalment.
    d.fat.Prm.CARIDE_BOLUNSUN = 'H';
    CHECK(d.fat.HeaderRows.EnableEHODBS() && (d.Save() || d.Tell()));
    d.fat.HeaderRows.SaveEHODBSInfo();
    Expect("one", rows, "A00000000000001 30 0 0");
    d.fat.Prm.CARIDE_BOLUNSUN = 'E';
    // The instalment of 0 gets a row too, but no number of its own: it shares 1 with the one
    // before it, and the third gets 2.
    d.fat.DueDates.VadeTopAktar({{{.Tarih = d.fat.Ust.Tarih.addDays(10), .Tutar = 1000},
        {.Tarih = d.fat.Ust.Tarih.addDays(20), .Tutar = 0}, {.Tarih = d.fat.Ust.Tarih.addDays(40), .Tutar = 1584}}});
    d.fat.HeaderRows.SaveEHODBSInfo();
    Expect("instalments", rows, "A00000000000001 10 0 1,A00000000000001 20 0 1,A00000000000001 40 0 2");
    database.run("update tblehodbs set dbs_durum=1 where sirano=2");
    // The row with dbs_durum 1 is kept and the other two are written again after it. So the 40
    // days come first now, and they aren't there twice.
    d.fat.HeaderRows.SaveEHODBSInfo();
    Expect("collected once", rows, "A00000000000001 40 1 2,A00000000000001 10 0 1,A00000000000001 20 0 1");
    d.fat.Ust.EHODBS = false;
    d.fat.HeaderRows.SaveEHODBSInfo();  // what the bank has stays with it, and the user learns it
    Expect("given up", rows, "A00000000000001 40 1 2");
    CHECK(!d.errors.HataMesajiGetir().isEmpty());
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    UserFields();
    DirectDebit();
    return failures;
}
