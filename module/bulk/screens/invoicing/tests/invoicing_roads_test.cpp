// Programs 5 and 6 from the menu.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/bulk/screens/invoicing/invoicing_dialogs.h"
#include "module/bulk/screens/invoicing/invoicing_form.h"
#include "module/core/settings/param_rows.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/mail/send.h"
#include "module/ui/reports/result/report_thread.h"
#include "platform/system/files.h"
#include "suite/mail/tests/smtp_server.h"
#include <QProcess>

using namespace bulk_invoicing;
// Set by main before the first test and pointing to a local of main, so it holds for as long as
// the tests run. Mailed needs it for its test case.
static const db::TestDatabase* database;

// Three presses take a properly filled form from its first page to the list of waybills. When a
// page refuses, the form stays there, so callers look at the active page afterwards to learn how
// far it came.
static void ToTheList(TTopFatFrm& form)
{
    for (int page = 0; page < 3; page++)
        form.Click(*form.TamamBtn);
}

// The quantities 1, 2, 4, 8 and 16 at one price make the total of an invoice tell which waybills
// went into it. Two of the five are made unfit for invoicing, and the dialog for one customer is
// declined, which leaves a single waybill to be invoiced.
static void Confirmed(TMenuUser& user)
{
    SaveWaybill("1", {{"STK-001", 1, 100}});
    SaveWaybill("2", {{"STK-001", 2, 100}});
    SaveWaybill("3", {{"STK-001", 4, 100}}, "120002");
    SaveWaybill("4", {{"STK-001", 8, 100}}, "120002");
    SaveWaybill("5", {{"STK-001", 16, 100}}, "120002");
    // Waybill 4 moves to tomorrow and so lies after the date of the invoice.
    Database().run("update tblfatuirs set tarih=tarih+interval '1 day' where fatirs_no like '%4'");
    Database().run("update tblfatuirs set ebelge=1 where fatirs_no like '%5'");  // and its customer refused it
    Database().run("insert into tblefatura (ftirsip,fatirs_no,cari_kodu,uuid) select ftirsip,fatirs_no,cari_kodu,'r5' "
                   "from tblfatuirs where fatirs_no like '%5'");
    // refzarfid repeats the uuid 'r5' of the row above, which ties the refusal to waybill 5.
    Database().run("insert into tblefatyanit (yanitid,refzarfid,durum) values ('y5','r5',1)");
    auto& form = user.Open<TTopFatFrm>(5);
    // The range has to reach tomorrow, or waybill 4 would not be among the five rows expected
    // below.
    form.IrsTar.SetDates({Today(), Today().addDays(1)});
    form.FatNo->SetText("0");
    ToTheList(form);
    user.Heard("kullanılamaz");
    CHECK(form.SayfaKontrol->ActivePage() == form.IrsKisitTS);
    form.FatNo->SetText("F00000000000007");
    ToTheList(form);
    CHECK(form.Rows.size() == 5);
    form.Click(*form.TamamBtn2);
    user.Heard("seçilmedi");
    // The last row is waybill 5, and marking it must bring the message about the customer's
    // refusal.
    form.IrsListesi->ToggleMark(4);
    user.Heard("reddetmiş");
    // Of the other four, the one dated tomorrow is turned down with a message. Waybills 1, 2 and 3
    // are left for the run, and they belong to two customers.
    for (int row = 0; row < 4; row++)
        form.IrsListesi->ToggleMark(row);
    user.Heard("fatura tarihinden sonra");

    int shown = 0;
    // Set before the click, because the entry forms open while the click is being handled.
    user.inDialog = [&](TForm& dialog) {  // he declines the first
        auto& entry = dynamic_cast<TGnlFatFrm&>(dialog);
        // The old value of the counter decides: 0 for the first form, which is cancelled, and 1
        // for the second, which is confirmed through its totals.
        if (shown++)
            entry.Toplamlar->ToplamOKBtnClick(entry.Toplamlar->ToplamOKBtn);
        else
            entry.ModalResult = mrCancel;
    };
    form.Click(*form.TamamBtn2);
    ProcessMessages();
    // The one invoice is that of waybill 3: 4 x 100 = 400, and 480 with the tax. It carries the
    // first number, so the declined invoice used none up.
    Expect("invoices",
        "select string_agg(fatirs_no||' '||trim_scale(geneltoplam),',') from tblfatuirs where ftirsip='1'",
        "F00000000000007 480");
    // Five were saved and one was invoiced. The two behind the declined form stay open, as do the
    // two that could not be marked.
    Expect("open", "select count(*) from tblfatuirs where ftirsip='3'", "4");
}

static void Imported(TMenuUser& user)
{
    // Gives the first line a foreign currency and a price of 1 in it, beside the local price of
    // 30.25.
    const auto inDollars = [](TGnlFat& waybill) {
        waybill.FGnlKalemler.IlkKalem()->STra_DOVTIP = 1;
        waybill.FGnlKalemler.IlkKalem()->STra_DOVFIAT = 1;
    };
    SaveWaybill("1", {{"STK-001", 10, 30.25}}, "120001", inDollars, afAIrs);
    SaveWaybill("2", {{"STK-001", 10, 30.25}}, "120002", inDollars, afAIrs);
    auto& form = user.Open<TTopFatFrm>(6);
    form.FatNo->SetText("77");
    form.TopOnay->SetChecked(false);
    ToTheList(form);
    form.Click(*form.btnHepsi);
    form.cbIthalat->SetChecked(true);
    user.inDialog = [](TForm& box) {
        auto& dialog = dynamic_cast<TIthalatFrm&>(box);
        // The two waybills together are worth 2 x 10 x 30.25 = 605.
        CHECK(FormFaults(dialog).isEmpty() && dialog.amounts[6]->AsFloat() == 605);
        dialog.amounts[1]->SetFloat(60);
        dialog.Click(*dialog.TamamBtn2);
        CHECK(dialog.ModalResult != mrOk);  // the cost has no account
        dialog.accounts[1]->SetText("760-01-010");
        dialog.Click(*dialog.TamamBtn2);
        // Removes the lines of the second waybill after the dialog has accepted the costs, so the
        // run meets a waybill that has changed since it was listed.
        Database().run("delete from tblsthar where sthar_ftirsip='4' and fisno like '%2'");
    };
    form.Click(*form.TamamBtn2);
    // The cost of 60 is shared by both waybills, although one has lost its lines: half of it is
    // 30, or 3 for each of 10 pieces, and 30.25 + 3 = 33.25. Put on the first waybill alone it
    // would give 36.25.
    Expect("landed price", "select trim_scale(sthar_nf)::text from tblsthar where sthar_ftirsip='2'", "33.25");
    TRaporForm* report = nullptr;
    // Nobody hands the report over, so it is looked for among the open forms; the first one of
    // that type is kept.
    for (TForm* each : Screen().Forms())
        report = report ? report : dynamic_cast<TRaporForm*>(each);
    CHECK(report && report->Visible());
}

// Passing a field changes nothing: not the day of posting, nor the number of a supplier's e-invoice.
static void PassedFields(TMenuUser& user)
{
    Database().run("update tblefatprm set efatenteg='E'");
    // Parameters are remembered between queries, so a change made directly in the table must be
    // followed by this call to be seen.
    ForgetParamQueries();
    auto& form = user.Open<TTopFatFrm>(6);
    form.FatNo->SetText("78");
    form.EFatCariGetir->SetChecked(true);
    form.FocusControl(form.ResmiBelgeNumarasi);
    form.Type("\t");
    CHECK(form.ResmiBelgeNumarasi->Text().isEmpty());
    // Yesterday differs from the dates in the other fields, so a posting date overwritten on
    // leaving one of them would show.
    const QDateTime posted = Today().addDays(-1);
    form.EntTar->SetDate(posted);
    for (TWinControl* passed : {static_cast<TWinControl*>(form.IrsTar.To), static_cast<TWinControl*>(form.FatTar)}) {
        form.FocusControl(passed);
        form.Type("\t");
        CHECK(form.EntTar->Date() == posted);
    }
    form.IrsTar.To->SetFocus();
    form.Type("31112026");  // there is no such day
    // The impossible date must stop the step and leave the user in the field he mistyped, on the
    // same page.
    CHECK_RAISES(EKorvanWarning, form.Key(VK_F5));
    CHECK(form.SayfaKontrol->ActivePage() == form.IrsKisitTS && form.ActiveControl() == form.IrsTar.To);
    form.IrsTar.To->SetDate(Today());
    // The supplier's e-invoice number is still empty, so the form goes no further and puts the
    // focus there.
    ToTheList(form);
    CHECK(form.SayfaKontrol->ActivePage() == form.IrsKisitTS && form.ActiveControl() == form.ResmiBelgeNumarasi);
    form.FocusControl(form.FatNo);
    // The 16 characters typed are one too many for the document number. It keeps 15 by dropping
    // the first digit of the year, 2026 becoming 026, while the full number goes to
    // ResmiBelgeNumarasi.
    form.Type("ORT2026000000007\t");
    CHECK(form.FatNo->Text() == "ORT026000000007" && form.ResmiBelgeNumarasi->Text() == "ORT2026000000007");
    ToTheList(form);
    CHECK(form.SayfaKontrol->ActivePage() == form.IrsListeTS);
    form.Close();
    // Puts the parameter back and drops the remembered value, since the tests that follow use the
    // same database.
    Database().run("update tblefatprm set efatenteg='H'");
    ForgetParamQueries();
}

// Runs pdftotext on a file written for it; the dash sends the text to standard output. The wait
// has no time limit. If the program cannot be started the result is empty, and the caller's check
// for the expected amount fails.
static QByteArray TextOfPdf(const QByteArray& pdf)
{
    const QString file = NewAttachmentPath("read.pdf");
    WriteWholeFile(file, pdf);
    QProcess reader;
    reader.start("pdftotext", {file, "-"});
    reader.waitForFinished(-1);
    return reader.readAllStandardOutput();
}

// Each customer gets his own invoice, and who has no address on his card is named: whether the run mails them, or each
// save does.
static void Mailed(TMenuUser& user, bool byRun)
{
    // Both passes save the same waybill and invoice numbers, so nothing of the first may remain
    // when the second begins.
    const db::TestCase nothingStays(*database);
    TTestSmtpServer server;
    // With this table emptied, the address on the customer's card is the one left to use. The case
    // below has no else, so 120002 and the other customers get null.
    Database().run("delete from tblcariemail");
    Database().run("update tblcasabit set email = case cari_kod when '120001' then 'bir@x.example' when '320001' then "
                   "'uc@x.example' end");
    // Sets aside the waybills left open by earlier tests, heads and lines alike, so that btnHepsi
    // marks just the three saved here.
    Database().run("update tblfatuirs set ftirsip = 'A' where ftirsip = '3'");
    Database().run("update tblsthar set sthar_ftirsip = 'A' where sthar_ftirsip = '3'");
    // A different price for each customer shows whose invoice a PDF holds.
    for (const auto& [number, customer, price] :
        {std::tuple{"11", "120001", 111}, {"12", "120002", 222}, {"13", "320001", 333}})
        SaveWaybill(number, {{"STK-001", 1, double(price)}}, customer);
    server.Take();  // the waybills themselves
    auto& form = user.Open<TTopFatFrm>(5);
    form.FatNo->SetText("P00000000000001");
    form.TopOnay->SetChecked(false);
    form.BasimYapilsin->SetChecked(false);
    form.DizaynKodSorma->SetChecked(byRun);
    ToTheList(form);
    form.Click(*form.btnHepsi);
    user.told.clear();
    form.Click(*form.TamamBtn2);
    ProcessMessages();
    // The run hands out the numbers, so the invoice of the customer without an address is looked
    // up instead of assumed.
    const QByteArray unreached =
        Value("select fatirs_no from tblfatuirs where fatirs_no like 'P%' and cari_kodu='120002'").toUtf8();
    user.Heard(("gönderilmeyenler:\r\n" + unreached).constData());
    const auto mails = server.Take();
    CHECK(mails.size() == 2);
    for (const TReceivedMail& mail : mails) {
        // The mails may arrive in either order, so the recipient decides which amount is expected.
        // Each PDF must hold its own customer's amount and neither of the other two.
        const bool first = mail.To == QStringList("bir@x.example");
        const QByteArray pdf = TextOfPdf(mail.Parts().value(1));
        CHECK(first || mail.To == QStringList("uc@x.example"));
        CHECK(pdf.contains("111,00") == first && pdf.contains("333,00") == !first && !pdf.contains("222,00"));
    }
}

// A clerk needs the right to record on the day of the invoices, and to delete where the waybills go.
static void Rights(const db::TestDatabase& database)
{
    const auto session = LogIn({"memur", "memur"}, database.login());
    const SessionScope inForce(session.get());
    Database().run("update tblsfatuprm set irssaklansin='H'");
    Database().run(
        "insert into tblkullanprogp (kullanici_no,sube_kodu,modul_no,program_no,sorgu) values (2,0,1,5,'E')");
    ForgetParamQueries();
    TMenuUser user;
    auto& form = user.Open<TTopFatFrm>(5);
    form.FatNo->SetText("F00000000000009");
    // The cases build on one another, since each update leaves the other columns as they were. The
    // third sets only silme, as kayit is 'E' from the second, and its period of January 2020 shuts
    // out today. The fourth lifts the period and so leaves both rights in force.
    for (const auto& [rights, allowed] : {std::pair{"kayit='H', silme='E'", false}, {"kayit='E', silme='H'", false},
             {"silme='E', yedek5='2020-01-01', yedek6='2020-01-31'", false}, {"yedek5=null, yedek6=null", true}}) {
        Database().run(std::string("update tblkullanprogp set ") + rights + " where program_no=5");
        ToTheList(form);
        // A permitted clerk reaches the list without a message; a refused one must both stay
        // behind and be told. The messages are then cleared so that they do not count in the next
        // case.
        CHECK((form.SayfaKontrol->ActivePage() == form.IrsListeTS) == allowed && user.told.isEmpty() == allowed);
        user.told.clear();
    }
    // The main form belongs to the session and has to go while the session still exists; the
    // session ends with this function.
    TFaturaMainForm::Of(*session).Free();
}

int main()
{
    const db::TestDatabase own;
    database = &own;
    const auto session = LogIn({"demo", "demo"}, own.login());
    const SessionScope inForce(session.get());
    TMenuUser user;
    // The order matters. Mailed sets aside the waybills that earlier tests left open, and Rights
    // comes last because it changes parameters and rights without putting them back.
    Confirmed(user);
    Imported(user);
    PassedFields(user);
    Mailed(user, true);
    Mailed(user, false);
    // Releases the demo user's main form before Rights logs another user in.
    TFaturaMainForm::Of(*session).Free();
    Rights(own);
    return failures;
}
