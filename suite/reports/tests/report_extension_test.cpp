// What the result form and the pre-query ask of this library, tried through program 25.
#include "module/core/format/dates.h"
#include "module/core/settings/param_rows.h"
#include "module/reports/screens/invoice_summary_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "module/ui/reports/book/page_setup.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/result/user_columns.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include "suite/mail/tests/smtp_server.h"
#include "suite/reports/prequery_json.h"
#include <QTemporaryDir>

using TIcmal = TFatura_irsaliye_icmali;

// Both invoices that main inserts, of 1 and 2 March 2019, fall inside these dates. Ordering by
// customer with a sum puts F1 and F2 in groups of their own, which the page breaks of the text
// draft depend on.
static TIcmal& ByCustomer()
{
    TIcmal& form = OpenReport<TIcmal>(25);
    form.xTrh__1->SetDate(DateOf(2019, 3, 1));
    form.xTrh__2->SetDate(DateOf(2019, 3, 31));
    form.Data.order = {{.column = form.Data.ColumnOf("CARI_KODU"), .sum = true}};
    return form;
}

// The cast is to a reference, so a component of another type ends the test with std::bad_cast
// instead of handing on a null pointer.
template <class T> static T& Part(TForm& form, const char* name) { return dynamic_cast<T&>(*form.FindComponent(name)); }

static void AStoredPreQueryIsTakenWholeOrNotAtAll()
{
    TIcmal& form = ByCustomer();
    // A quote and a letter outside ASCII have to come back unchanged, and so does a condition that
    // stands inside a negated bracket.
    form.Data.rows = {
        {.kind = rkOpenNot}, {form.Data.ColumnOf("KOD1"), roIn, {"'", "İ"}, false, false}, {.kind = rkClose}};
    form.Data.scales[ndstTutar] = 1000;
    form.xBelgeTipi->UserSelect(2);
    const TPreQuery chosen = form.Data;
    const QByteArray json = PreQueryJson(form);

    TIcmal& other = OpenReport<TIcmal>(25);
    // Each pair spoils one thing in a fresh copy of the JSON: the version, a column name with SQL
    // added, an operator, a row kind, and lastly every closing brace. A pattern that no longer
    // occurs leaves the JSON whole, the load succeeds and the check fails, so these spellings have
    // to follow the writer.
    for (const auto& [right, wrong] : {std::pair{"\"version\":1", "\"version\":2"}, {":\"KOD1\"", ":\"1=1 OR KOD1\""},
             {"\"operator\":9", "\"operator\":12"}, {"\"kind\":250", "\"kind\":254"}, {"}", ""}}) {
        CHECK_RAISES(EKorvanWarning, LoadPreQueryJson(other, QByteArray(json).replace(right, wrong)));
        // The same form takes all the spoilt texts in turn. Rows or a document type left behind by
        // a refused one would show here.
        CHECK(other.Data.rows.empty() && other.xBelgeTipi->ItemIndex() == 0);
    }
    LoadPreQueryJson(other, json);
    CHECK(other.Data.rows == chosen.rows && other.Data.order == chosen.order && other.Data.scales == chosen.scales);
    // Loading must act on the window like the user's own choice: document type 2 is selected and
    // the checkbox that depends on it is disabled.
    CHECK(other.xBelgeTipi->ItemIndex() == 2 && !other.chkBedelsiz->Enabled());
    other.Free();
    form.Free();
}

// A run empties the lists of the window. Saved afterwards, the draft holds what has run.
static void ADraftSavedAfterARunKeepsItsChoices()
{
    TIcmal& form = ByCustomer();
    form.Data.rows = {{form.Data.ColumnOf("CARI_KODU"), roEqual, {"120001"}}};
    form.Data.scales[ndstTutar] = 1000;
    form.ShowChoices();
    const TPreQuery chosen = form.Data;
    const TPreparedAnswers answers({.Form =
                                        [](TForm& entry) {
                                            entry.Type("Bir cari");
                                            entry.ModalResult = mrOk;
                                            return true;
                                        },
        .Question = [](const QString&, int) { return int(mrYes); }});  // replaces the draft that it saved before
    int draft = 0;
    // In the first round draft is 0, so any positive key passes. In the second the key must be the
    // same one, which shows that saving replaced the draft and did not add another.
    for (int times = 0; times < 2; times++) {
        RunReport(form);
        CHECK(form.Data.rows.empty() && form.KisitLB->Items.Count() == 0);
        form.Event([&] { form.btnSakla->Click(); });
        CHECK(form.ReportIncKeyNo > 0 && (!draft || form.ReportIncKeyNo == draft) && form.KisitLB->Items.Count() == 1);
        draft = form.ReportIncKeyNo;
        // The draft is read into a newly opened form, so nothing left over in the first one can
        // make the comparison succeed.
        TIcmal& other = OpenReport<TIcmal>(25);
        other.TaslakIDForRaporCalistir(draft);
        CHECK(other.Data.rows == chosen.rows && other.Data.order == chosen.order && other.Data.scales == chosen.scales);
        other.Free();
    }
    form.Free();
}

// Filled by the PrintRaw hook. It stands outside the test because the hook stays set after the
// test returns and must not refer to a local variable.
static QByteArray printed;

static void TextDraftByStoredSettings()
{
    TIcmal& form = ByCustomer();
    form.TaslakCB->SetChecked(true);
    form.cbSakTas->SetChecked(true);
    TRaporForm& result = RunReport(form);
    const TPreparedAnswers answers({.Form = [](TForm& settings) {
        Part<TCheckBox>(settings, "NewPageOnBreak").SetChecked(true);
        Part<TKorEdit>(settings, "ColSpace").SetText("|");
        Part<TButton>(settings, "btnTamam").Click();
        return true;
    }});
    result.Item("mnTaslakAyar")->Click();
    // The hook has to be in place before DraftYaz, or the bytes would go past the test and printed
    // would stay empty.
    PrintRaw = [](const QString&, const QString&, const QByteArray& bytes) { printed = bytes; };
    int counted = 0;
    result.DraftYaz(counted);
    const QByteArrayList pages = printed.split('\f');
    // Two form feeds give three pieces: the page of F1, the page of F2 and what follows. The
    // separator typed into the settings stands directly behind each column, and F2 is padded to
    // eight characters, the length of the heading "Belge No".
    CHECK(pages.size() == 3 && pages[1].startsWith("Belge No|") && pages[1].contains("F2      |02.03.2019|"));
    CHECK(pages[0].contains("F1") && !pages[0].contains("F2"));
    form.Free();
}

static void PrivateResultAndMail(const QTemporaryDir& folder)
{
    TTestSmtpServer server;
    const MailScope mailIsOn(true);
    TIcmal& form = ByCustomer();
    form.PdfPassWordEdit->SetText("gizli");
    TRaporForm& result = RunReport(form);
    const TPreparedAnswers answers({.Form =
                                        [](TForm& mail) {
                                            mail.Type("patron@example.com");
                                            Part<TButton>(mail, "btnGonder").Click();
                                            return true;
                                        },
        .Dialog =
            [&](TCommonDialog& dialog) {
                dynamic_cast<TFileDialog&>(dialog).FileName = folder.filePath("own.vts");
                return int(mrOk);
            }});
    result.Item("mnEPosta")->Click();
    const std::vector<TReceivedMail> mails = server.Take();
    CHECK(mails.size() == 1 && mails.at(0).To == QStringList("patron@example.com"));
    // The attachment is the last part of the mail. A PDF that is protected by a password names its
    // encryption dictionary with /Encrypt.
    CHECK(mails.at(0).Parts().last().startsWith("%PDF") && mails.at(0).Parts().last().contains("/Encrypt"));

    // The right is refused first and then given back, with the same click and the same file name
    // both times. The missing file is therefore due to the right and not to the dialog.
    const auto right = std::exchange(result.RaporBook->OnExcelExportRightCheck, [] { return false; });
    result.Item("mnOzelSakla")->Click();
    CHECK(!QFile::exists(folder.filePath("own.vts")));
    result.RaporBook->OnExcelExportRightCheck = right;
    result.Item("mnOzelSakla")->Click();
    result.Item("mnOzelOku")->Click();
    // Opening the stored file makes a second result window, which is the active one by now. It has
    // to finish loading before its rows can be compared.
    auto& read = dynamic_cast<TRaporForm&>(*Screen().ActiveForm());
    read.WaitForReport();
    CHECK(&read != &result && ReportRows(read, {1, 18}) == ReportRows(result, {1, 18}));
    form.Free();
}

static void PageTexts()
{
    TPageTexts texts{.ReportUnqId = "A"}, read{.ReportUnqId = "A"}, other{.ReportUnqId = "B"};
    texts.HCells[1][2] = "Şube";
    texts.FCells[3][0] = "&P";
    GetModuleDLLProc<void(TBasisClass&, const TPageTexts&)>("RaporEk", "SayfaDuzeniSakla")(NeededSession(), texts);
    const auto load = GetModuleDLLProc<bool(TBasisClass&, TPageTexts&)>("RaporEk", "SayfaDuzeniOku");
    CHECK(load(NeededSession(), read) && read.HCells == texts.HCells && read.FCells == texts.FCells);
    // Texts are kept by ReportUnqId, so a report that has stored none gets false.
    CHECK(!load(NeededSession(), other));
}

// The default draft, with a column of the user's own; it is a user report too, and its results are kept.
static void ADraftFromTheMenuAndTheHistory(const QTemporaryDir& folder)
{
    Database().run("update tblparam set raporsonuclari = 'E', raporsayisi = 3, raporkayityolu = $1",
        {folder.path().toStdString()});
    // The settings were changed by plain SQL, so they have to be read again before the forms below
    // can see them.
    RefreshParamQuery(PRM_GENEL);
    TIcmal& first = ByCustomer();
    const ProgramScope program(1, 25);
    TRaporTaslakBilgi draft;
    draft.RapForDataRapno = first.StorageKey();
    draft.RapForDataAciklama = "Mart";
    draft.SetRapForDataOnSorgu(PreQueryJson(first));
    draft.VarsayilanTaslak = draft.ModulRaporunaEkle = true;
    draft.ModulRaporunaEklenecekModulNo = 1;
    CHECK(TRaporTaslakEngine().RaporTaslakBilgiKaydet(draft));
    TUserDefinedReportFieldsManager columns;
    columns.UserDefinedKeyFieldList = {{.Id = 1, .ColumnUsedQuery = 1}};
    // The query finds each invoice through the key in XANAHTAR1 and adds its remark. The result
    // shows it as column 21, behind the report's own columns.
    columns.QueryText = "select F.ACIKLAMA from TBLANAHTARSAHALAR A join FATUIRS F on F.FATIRS_NO = A.XANAHTAR1";
    columns.ResultFields = {{.Id = 1, .FieldName = "ACIKLAMA", .Caption = "Not"}};
    draft.SaveCustomColumn(columns.Serialize(true));
    // The main form is ended and asked for again below, so that its menu of user reports is one
    // made after the draft was stored.
    TFaturaMainForm::End(NeededSession());

    TFaturaMainForm::Of(NeededSession()).mnUserReports->Find("Mart")->Click();
    auto& result = dynamic_cast<TRaporForm&>(*Screen().ActiveForm());
    result.WaitForReport();
    const QStringList rows = ReportRows(result, {1, 18, 21});
    CHECK(rows.size() == 7 && rows.contains("F1|120,00|acil"));

    TIcmal& form = OpenReport<TIcmal>(25);
    // Nothing is chosen by hand here: the default draft has to bring its key and its one order
    // entry along when the report opens.
    CHECK(form.ReportIncKeyNo == draft.RapForDataSirano && form.OrderLB->Items.Count() == 1);
    form.Event([&] {
        form.OnSorguPCont->SelectPage(form.tsGecmis);
        form.btnRGSec->Click();
        form.btnRGSecAc->Click();
    });
    form.ActiveRaporForm()->WaitForReport();
    // The result opened from the history must show the same rows as the run that was started from
    // the menu, the user's column included.
    CHECK_ROWS(ReportRows(*form.ActiveRaporForm(), {1, 18, 21}), rows);
    CHECK(form.ActiveRaporForm()->RaporBook->LastCol() == 21);
}

int main()
{
    // Locals go in reverse order, so the session ends before the database that it is logged in to.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const QTemporaryDir folder;
    Database().run("insert into tblfatuirs (ftirsip, fatirs_no, cari_kodu, tarih, geneltoplam, aciklama) values "
                   "('1', 'F1', '120001', '2019-03-01', 120, 'acil'), ('1', 'F2', '120002', '2019-03-02', 240, null)");
    AStoredPreQueryIsTakenWholeOrNotAtAll();
    ADraftSavedAfterARunKeepsItsChoices();
    TextDraftByStoredSettings();
    PrivateResultAndMail(folder);
    PageTexts();
    // This one comes last: it changes the general settings and leaves a default draft for report
    // 25, which would fill the forms that the other tests expect to open empty.
    ADraftFromTheMenuAndTheHistory(folder);
    TFaturaMainForm::End(*session);
    return failures;
}
