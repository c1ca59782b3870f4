// Transfers out of a workbook: why a row is refused, and the way through the form's wizard.
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/banking/engine/transfer_import/transfer_import.h"
#include "module/core/plugins/services.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/import/tests/importing_user.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

using TRow = TBnkHavaleExcelData;
// A sound IBAN. Refusals turns its closing 123 into 124, which breaks the check digits.
static const char* const supplierIban = "TR230004600000000000880123";

// For statements that give one value under the name r. The longer ones join their rows into one
// ordered text, so a missing, surplus or changed row shows in a single comparison.
static QString Stored(const char* statement) { return CachedRows(Database().run(statement)).Text("R"); }

// Calls TransferOfRow directly, without a form. Each case takes a fresh sound row, changes what it
// is about and looks for a part of the refusal's text.
static void Refusals()
{
    // The first fault met is the one reported, so the order of the steps in
    // TImportedTransfer::Make counts: a row with amount 0 and an unknown customer must complain of
    // the amount. 1e-9 is refused because it rounds to 0, and NAN because it fails the comparison
    // with the upper limit.
    const struct {
        void (*change)(TRow&);
        const char* reason;  // empty: it passes
        int kind = dtCariHvl;
    } cases[] = {{[](TRow&) {}, ""}, {[](TRow& r) { r.KorHesKodu = "GAR-VADE"; }, "bulunamadı"},
        {[](TRow& r) { r.RGTipi = "2"; }, "Yön"}, {[](TRow& r) { r.MuhRefKod = "YOK"; }, "Referans Kodu"},
        {[](TRow& r) { r.Tutar = 0, r.KarsiHesKod = "YOK"; }, "Tutar 0"},
        {[](TRow& r) { r.DovizTipi = 1; }, "Döviz tutarı 0"}, {[](TRow& r) { r.KorHesKodu = "GAR-USD"; }, "GAR-USD"},
        {[](TRow& r) { r.DovizTipi = 1, r.DovizTutar = 1e-9; }, "Döviz tutarı 0"},
        {[](TRow& r) { r.Tutar = 1e30; }, "Tutar"}, {[](TRow& r) { r.GelGidTutar = NAN; }, "Tutar"},
        {[](TRow& r) { r.DovizTipi = 99, r.DovizTutar = 2; }, "Döviz Tipi"},
        {[](TRow& r) { r.KarsiHesKod = "YOK"; }, "Cari kodu"}, {[](TRow& r) { r.KarsiHesKod = "120002"; }, "kilitli"},
        {[](TRow& r) { r.KarsiHesKod = "120001"; }, "başka bir döviz"},
        {[](TRow& r) { r.KarsiHesKod = "120001", r.DovizTipi = 1, r.DovizTutar = 2.5; }, ""},
        {[](TRow& r) { r.IbanNo.clear(); }, "TCMB"}, {[](TRow& r) { r.IbanNo.replace("123", "124"); }, "IBAN"},
        {[](TRow& r) { r.IbanNo.clear(), r.KarsiBankaKodu = "0046", r.KarsiSubeKodu = "00012"; }, "hesap numarası"},
        {[](TRow& r) { r.GelGidMuhKodu = "770-02-001"; }, "tutarı girilmemiş"},
        {[](TRow& r) { r.GelGidTutar = 10, r.GelGidKorHesKodu = "IS-TL"; }, "uygun değil"},
        {[](TRow& r) { r.GelGidTutar = 10, r.GelGidKorHesKodu = "GAR-USD"; }, "döviz tutarı"},
        {[](TRow& r) { r.GelGidTutar = 10, r.GelGidKorHesKodu = "GAR-TL2", r.GelGidMuhKodu = "999"; }, "muhasebe kodu"},
        {[](TRow& r) { r.VergiTutar1 = 5; }, "BSMV Muhasebe Kodu"},
        {[](TRow& r) { r.KarsiHesKod = "GAR-TL2"; }, "uygun değil", dtBankaHvl},
        {[](TRow& r) { r.KarsiHesKod = "IS-TL"; }, "", dtBankaHvl},
        {[](TRow& r) { r.KarsiHesKod = "IS-TL"; }, "uygun değil", dtVirman},
        {[](TRow& r) { r.KarsiHesKod = "GAR-USD"; }, "başka bir döviz", dtVirman}};
    // Prepares the locked customer that the "kilitli" case expects.
    Database().run("update tblcasabit set c_yedek1='C' where cari_kod='120002'");
    // This customer is kept in currency 1: a row in lira is refused, one with 2.5 of that currency
    // passes.
    Database().run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120001'");
    for (const auto& one : cases) {
        TRow row;
        row.KarsiHesKod = "320001", row.IbanNo = supplierIban, row.Tutar = 100;
        one.change(row);
        QString reason;
        try {
            // The import names GAR-TL as account, so a case that sets KorHesKodu also shows that
            // the row's own account goes first.
            TransferOfRow(row, {one.kind, "GAR-TL"});
        } catch (const EKorvanWarning& refusal) {
            reason = refusal.what();
        }
        // printf returns the number of characters written, which is not 0 here; its negation is
        // false, so the check still fails but first prints the case and the text it got.
        CHECK((*one.reason ? reason.contains(one.reason) : reason.isEmpty())
            || !std::printf("case %d: %s\n", int(&one - cases), qPrintable(reason)));
    }
}

// Takes seven rows through the form and its wizard, corrects one in the preview, lets another fail
// at posting, and then compares the states shown with what was stored.
static void ThroughTheWizard()
{
    Database().run("update tblparam set deskhubvarmi='E'");
    NeededSession().ParamDoldur();
    Database().run("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', 1, 2)");
    // Chooses path P for amounts above 1000 only. Of the rows below just the one of 2000 takes it;
    // 1000 is not above the limit. The plus sign turns the lambda into a plain function pointer.
    RegisterExport(
        "IsAkis", "PathGoster", +[](TBasisClass&, TProgramNo, const QString&, TDataSet& row, bool, TPathWish) {
            return QString(row.FieldByName("TUTAR").AsFloat() > 1000 ? "P" : "");
        });
    // Row by row: a transfer with a charge, an unknown customer, an account spoilt later, the
    // first number again with the same amount, the first number with 999, a series of characters
    // that mean something in SQL, and an incoming row in currency with the series EX.
    const QString file = WorkbookOf(
        {"Hesabımızın Kodu", "Yön (0 Gelen, 1 Gönderilen)", "Referans No", "Cari Kodu", "IBAN", "Döviz Tipi",
            "Döviz Tutarı", "Tutar", "İşlem Masrafı Banka Hesap Kodu", "İşlem Masrafı Tutar"},
        {{"GAR-TL", "1", "EX0000000000001", "320001", supplierIban, {}, {}, 1000, "GAR-TL2", 10},
            {"GAR-TL", "1", {}, "YOK", supplierIban, {}, {}, 5}, {"IS-TL", "1", {}, "320001", supplierIban, {}, {}, 7},
            {"GAR-TL", "1", "EX0000000000001", "320001", supplierIban, {}, {}, 1000},
            {"GAR-TL", "1", "EX0000000000001", "320001", supplierIban, {}, {}, 999},
            {"GAR-TL", "1", "%_'\\", "320001", supplierIban, {}, {}, 2},
            {"GAR-USD", "0", "EX", "120001", "TR680006200000000006655443", 1, 50, 2000}});
    const ProgramScope program(37, 13);
    TFrmBnkHavale& form = *TFrmBnkHavale::FrmBnkHavaleCreate(nullptr, dtCariHvl);
    form.Show();
    form.Event([&] { form.DataImportWizardShow(file); });
    TfrmKorExcelImport& wizard = *TfrmKorExcelImport::Open();
    // A page that will not give way adds a failure in each round, so the limit of five keeps the
    // loop from running for ever.
    while (wizard.pcMain->ActivePage() != wizard.tsPreview && failures < 5) {
        const TTabSheet* before = wizard.pcMain->ActivePage();
        PressNext(wizard);
        CHECK(wizard.pcMain->ActivePage() != before);
    }
    // One letter for each row. Only the second, with the customer YOK, is marked before the
    // import.
    CHECK(States(wizard) == "rFrrrrr"
        || !std::printf("%s %s\n", qPrintable(States(wizard)), qPrintable(Reason(wizard, 0))));
    // Rows count from 0, so this mends the unknown customer.
    TypeCell(wizard, *wizard.grdPreview, 1, "KarsiHesKod", "320001");
    Database().run("update bnkhessabit set kormuhkodu=null where korheskodu='IS-TL'");  // only posting finds that
    PressNext(wizard);
    // The third row fails at posting. The fourth repeats the first one's number and amount and
    // gets "o"; the fifth has that number with another amount and gets "-".
    CHECK(States(wizard) == "++-o-++"
        || !std::printf("%s %s\n", qPrintable(States(wizard)), qPrintable(Reason(wizard, 0))));
    CHECK(Reason(wizard, 2).startsWith("IS-TL "));
    // Only the four rows marked "+" are here, plus the charge of 10 on its own account. Outgoing
    // rows stand under A, the incoming one under B.
    CHECK(Stored("select string_agg(concat_ws(' ', korheskodu, ba, tutar::float, doviztutar::float), '; ' order by"
                 " korheskodu, tutar) r from bnkhestra")
        == "GAR-TL A 2 0; GAR-TL A 5 0; GAR-TL A 1000 0; GAR-TL2 A 10 0; GAR-USD B 2000 50");
    // The series EX became the number after the one that the first row brought. The workbook has
    // no descriptions, so these are the usual ones.
    CHECK(Stored("select string_agg(referansno||' '||aciklama, '; ' order by referansno) r from tblbnklogtra"
                 " where referansno like 'EX%'")
        == "EX0000000000001 EFT Örnek Tedarik A.Ş.; EX0000000000002 HAVALE Demo Müşteri A.Ş.");
    // Without any ledger rows the sum would be null, so 0 means that there are rows and that they
    // balance.
    CHECK(Stored("select sum(tutar)::float r from tblmuhagec") == "0");
    CHECK(Stored("select string_agg(korheskodu, ' ') r from bnkhestra where onaytipi='I'") == "GAR-USD");
    // The form is left on the last transfer of the workbook, an incoming one.
    CHECK(form.Hesap.KorHesKodu == "GAR-USD" && form.Gelen() && form.BasimListesi());
    form.Free();
    CHECK(!TfrmKorExcelImport::Open());
}

// A workbook with one number of its own and none for the other rows comes a second time, with a new row.
static void TheSameWorkbookAgain()
{
    const ProgramScope program(37, 13);
    TFrmBnkHavale& form = *TFrmBnkHavale::FrmBnkHavaleCreate(nullptr, dtCariHvl);
    form.Show();
    // The lambda holds both by reference: a later change of answer alters the reply, and questions
    // shows that the user is asked once for a workbook, not once for each row.
    int answer = mrNo, questions = 0;
    const TPreparedAnswers user({.Question = [&](const QString&, int) { return questions++, answer; }});
    const auto imported = [&](double last) {
        form.Event([&] {
            form.DataImportWizardShow(
                WorkbookOf({"Hesabımızın Kodu", "Yön (0 Gelen, 1 Gönderilen)", "Cari Kodu", "IBAN", "Tutar"},
                    {{"GAR-TL", "1", "320001", supplierIban, 10}, {"GAR-TL", "1", "320001", supplierIban, 10},
                        {"GAR-TL", "1", "320001", supplierIban, last}}));
        });
        TfrmKorExcelImport& wizard = *TfrmKorExcelImport::Open();
        // At most five steps to the preview; the press after the loop starts the import itself.
        for (int i = 0; i < 5 && wizard.pcMain->ActivePage() != wizard.tsPreview; i++)
            PressNext(wizard);
        PressNext(wizard);
        const QString states = States(wizard);
        wizard.Close();
        ProcessMessages();
        return states;
    };
    // Two equal rows within one workbook are both saved, without a question.
    CHECK(imported(20) == "+++" && questions == 0);
    // The answer no leaves out the two rows that came before and saves only the one of 30.
    CHECK(imported(30) == "oo+" && questions == 1);
    answer = mrYes;
    CHECK(imported(30) == "+++" && questions == 2);
    // Three rows, then one, then three make seven. Rows left by an earlier test would show here as
    // well.
    CHECK(Stored("select string_agg(trim_scale(tutar)::text, ' ' order by tutar) r from bnkhestra")
        == "10 10 10 10 20 30 30");
    form.Free();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto& test : {Refusals, ThroughTheWizard, TheSameWorkbookAgain}) {
        // Needs its name: an unnamed object would end before the test runs instead of after it.
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
