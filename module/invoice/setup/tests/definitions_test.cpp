// Numbers, cost centres, withholding codes and VAT accounts: typed as users do, read from the tables.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/invoice/setup/code_forms.h"
#include "module/invoice/setup/ledger_form.h"
#include "module/invoice/setup/number_form.h"
#include "module/invoice/setup/vat_accounts_form.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Texts of the messages shown, added by the prepared answers, so that a test can look at the last
// one.
static QStringList told;

// Puts a result into one string to compare: cells are parted by a space, rows by '|', and null
// shows as '-'. No rows give an empty string.
static QString Rows(const char* sql)
{
    const auto rows = NeededSession().Connection().run(sql);
    QStringList lines;
    for (size_t row = 0; row < rows->rows(); row++) {
        QStringList cells;
        for (size_t i = 0; i < rows->columns().size(); i++)
            cells += QString::fromUtf8(rows->text(row, i).value_or("-"));
        lines += cells.join(' ');
    }
    return lines.join('|');
}
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

template <class F, class... A> static F* Open(int program, A... arguments)
{
    // In force only while the form is built and its first messages are handled.
    const ProgramScope inForce(1, program);
    F* form = TForm::New<F>(nullptr, arguments...);
    ProcessMessages();
    return form;
}
// A tab in the text moves on to the next field, so "M1\tKira\t" fills two fields and leaves the
// second.
static void Enter(TForm& form, TWinControl& field, const char* text)
{
    form.FocusControl(&field);
    form.Type(text);
}
static void Shut(TForm& form)
{
    form.Close();
    ProcessMessages();
}

static void Numbers()
{
    Run("delete from tblfatuno; insert into tblfatuno (sube_kodu, tip, numara) values (0, '1', '000000000000041'), (0, "
        "'8', '000000000000007')");
    auto* form = Open<TFaturaNumaraDuzenleme>(17);
    CHECK(form->Sat_Fatura->Text() == "000000000000041" && form->Depo_Trans->Text() == "000000000000007"
        && form->ambar_cikis->Text() == "000000000000000");
    // Leaving the field fills the number up with zeros on the left.
    Enter(*form, *form->ambar_cikis, "123\t");
    CHECK(form->ambar_cikis->Text() == "000000000000123");
    // The form still shows 41. The check below expects 42 to survive, so saving must write only
    // the numbers changed in the form: here the new row 8 X.
    Run("update tblfatuno set numara='000000000000042' where tip='1'");  // meanwhile somebody saved an invoice
    form->Click(*form->btnTamam);
    ProcessMessages();
    CHECK(Rows("select tip, alttip, numara from tblfatuno order by 1, 2")
        == "1 - 000000000000042|8 X 000000000000123|8 - 000000000000007");

    // With series a letter in front names the row of that series.
    Run("update tblsfatuprm set faturada_seri_varmi='E'");
    // The parameter was changed by SQL, past the form, so the cached parameters have to be read
    // again.
    RefreshFatParams();
    form = Open<TFaturaNumaraDuzenleme>(17);
    Enter(*form, *form->Sat_Fatura, "a00000000000123\t");
    form->Click(*form->btnTamam);
    ProcessMessages();
    // The small letter is stored as a capital, in a row of its own, and the row without a series
    // keeps its 42. Nulls sort last in PostgreSQL, so that row comes second.
    CHECK(Rows("select seri, numara from tblfatuno where tip='1' order by seri")
        == "A A00000000000123|- 000000000000042");

    form = Open<TFaturaNumaraDuzenleme>(17);
    Enter(*form, *form->mus_sip, "X\t");
    form->Click(*form->btnTamam);
    // A letter without digits is refused: the form stays open at the field and no row is written.
    CHECK(form->ActiveControl() == form->mus_sip && told.last().contains("rakamla")
        && Rows("select count(*) from tblfatuno where tip='6'") == "0");
    Shut(*form);

    // Who may only look sees the numbers.
    const auto clerk = LogIn({"memur", "memur"}, NeededSession().Login());
    const SessionScope inForce(clerk.get());
    form = Open<TFaturaNumaraDuzenleme>(17);
    CHECK(!form->btnTamam->Enabled() && form->Depo_Trans->ReadOnly() && form->Depo_Trans->Text() == "000000000000007");
    Shut(*form);
}

static void CostCentres()
{
    auto* form = Open<TMasrafMerkezi>(18);
    // The account is typed without its dashes and is expected in the table as 120-01-001.
    Enter(*form, *form->MKod, "M1\tKira\t12001001\t");
    form->Click(*form->btnKaydet);
    ProcessMessages();
    CHECK(Rows("select mkod, aciklama, muhkod, satmuhkod, sube_kodu, isletme_kodu from masraf where mkod='M1'")
            == "M1 Kira 120-01-001 - 0 1"
        && form->ActiveControl() == form->MKod);
    Enter(*form, *form->MKod, "M2\tElektrik\t");
    form->Click(*form->btnKaydet);
    // the known code shows its record; a group account takes no postings
    Enter(*form, *form->MKod, "M1\tKira gideri\t120\t");
    // Account 120 is the group here. The save must stop at the account field and leave the stored
    // description as it was.
    CHECK_RAISES(EAbort, form->Event([&] { form->btnKaydet->Click(); }));
    CHECK(form->ActiveControl() == form->MuhKod && Rows("select aciklama from masraf where mkod='M1'") == "Kira");
    Enter(*form, *form->MuhKod, "\t");
    // With the account emptied the same save goes through, which shows that the account is not
    // required.
    form->Event([&] { form->MuhKod->Clear(); });
    form->Click(*form->btnKaydet);
    CHECK(Rows("select mkod, aciklama from masraf where mkod like 'M_' order by 1") == "M1 Kira gideri|M2 Elektrik");
    // what was given to it is posted by its account; a subcontractor may have the same code
    Run("insert into tblsthar (stok_kodu, sthar_ftirsip, c_yedek6, sthar_sip_turu, ekalan) values"
        " ('STK-001', '8', 'X', 'M', 'M1'), ('STK-001', '8', 'X', 'F', 'M4')");
    Enter(*form, *form->MKod, "M1\t");
    // M1 stands in a posting of kind M and must not be deleted. M4 appears only in one of kind F,
    // so its deletion further down succeeds.
    CHECK_RAISES(EKorvanWarning, form->Event([&] { form->btnSil->Click(); }));
    Enter(*form, *form->MKod, "M4\tFason\t");
    form->Click(*form->btnKaydet);
    Enter(*form, *form->MKod, "M4\t");
    form->Event([&] { form->btnSil->Click(); });
    CHECK(Rows("select count(*) from masraf where mkod='M4'") == "0");
    // Removes the postings again, so that they do not reach the tests that follow.
    Run("delete from tblsthar where ekalan in ('M1', 'M4')");
    Shut(*form);

    // What was typed is not lost without a question; a key alone, or a record that is only looked at, is no loss.
    const struct {
        const char* typed;
        bool asks;
    } cases[] = {{"M3\t", false}, {"M3\tSu\t", true}, {"M1\t", false}, {"M1\tSu\t", true}};
    // Each case presses Escape up to twice, first with No and then with Yes as the answer. A form
    // with something to lose must ask and stay open after No; the others close at once, without a
    // question.
    for (const auto& [typed, asks] : cases) {
        const TRef<TForm> open(form = Open<TMasrafMerkezi>(18));
        Enter(*form, *form->MKod, typed);
        QStringList asked;
        int answer = mrNo;
        {
            const TPreparedAnswers answers({.Question = [&](const QString& text, int) {
                asked += text;
                return answer;
            }});
            form->TForm::Key(VK_ESCAPE);
            ProcessMessages();
            CHECK(bool(open) == asks && asked.size() == int(asks));
            answer = mrYes;
            // Where no question was due the form is already gone and must not be touched.
            if (open)
                form->TForm::Key(VK_ESCAPE);
            ProcessMessages();
        }
        CHECK(!open);
    }
    // The same rows as before: neither M3 nor the description Su was stored on the way out.
    CHECK(Rows("select mkod, aciklama from masraf where mkod like 'M_' order by 1") == "M1 Kira gideri|M2 Elektrik");
}

static void WithholdingCodes()
{
    Run("insert into tblozelkod2 (ozelkod, aciklama) values ('T', 'Tevkifatlı') on conflict do nothing");
    auto* form = Open<TfrmTevkGiris>(77);
    // A share of 9 over 0 has to be refused at the lower field; with 10 in its place the record is
    // saved.
    Enter(*form, *form->OzelKod, "T\tTemizlik\t9\t0\t");
    CHECK_RAISES(EAbort, form->Event([&] { form->btnKaydet->Click(); }));
    CHECK(form->ActiveControl() == form->Payda);
    Enter(*form, *form->Payda, "10\t");
    Enter(*form, *form->SatisHesapKodu, "391-01-020\t");
    form->Click(*form->btnKaydet);
    CHECK(Rows("select ozelkod, sube_kodu, isletme_kodu, pay, payda, satis_hesap_kodu, aciklama from tbltevkifatkod")
        == "T 0 1 9 10 391-01-020 Temizlik");
    Enter(*form, *form->OzelKod, "T\t");  // the same for all branches: a second one
    form->Click(*form->SubeIsletme->SubelerdeOrtakBtn);
    form->Click(*form->btnKaydet);
    // The row of branch 0 stays, and the one for all branches stands beside it under -1 with the
    // same values.
    CHECK(Rows("select ozelkod, sube_kodu, pay, payda, aciklama from tbltevkifatkod order by 2")
        == "T -1 9 10 Temizlik|T 0 9 10 Temizlik");
    Shut(*form);
    Run("insert into tblozelkod2 (ozelkod, aciklama) values ('N', 'Taşıma') on conflict do nothing;"
        "insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, pay, payda) values ('N', -1, -1, 2, 10)");
    form = Open<TfrmTevkGiris>(77);
    Enter(*form, *form->OzelKod, "N\t");  // that of all branches counts here: no second one
    Enter(*form, *form->Pay, "3\t");
    form->Click(*form->btnKaydet);
    // One row with the new share: the shared record was changed in place instead of being copied
    // for this branch.
    CHECK(Rows("select sube_kodu, isletme_kodu, pay from tbltevkifatkod where ozelkod = 'N'") == "-1 -1 3");
    Shut(*form);
}

static void VatAccounts()
{
    // The two dialogs are opened from inside the calls below, so the typing is prepared here and
    // done when a form appears. It closes the form itself, which lets the call return.
    TPreparedAnswers answers(
        {.Form =
                [](TForm& shown) {
                    if (auto* rates = dynamic_cast<TfrmTecTerKodList*>(&shown)) {
                        rates->FocusControl(
                            rates->KdvOran);  // after the last field a record is saved and the next one begins
                        rates->Type("20\t39101020\t10\t391-01-010\t20\t391-01-001\t");  // 20 again: its record, not a
                                                                                        // second one
                    } else if (auto* codes = dynamic_cast<TfrmKdvMuavinKodList*>(&shown)) {
                        Enter(*codes, *codes->KdvOran, "20\tT\t");
                        Enter(*codes, *codes->HesapKodu, "391-01-020\t");
                        codes->Click(*codes->btnKaydet);
                        Enter(*codes, *codes->KdvOran, "20\t");
                        // Stands in for a single code: the record is then stored with -1, as the
                        // check below shows.
                        codes->Click(*codes->TumTevKod);
                        Enter(*codes, *codes->HesapKodu, "391-01-010\t");
                        codes->Click(*codes->btnKaydet);
                    }
                    shown.Close();
                    return true;
                },
            .Question =
                [](const QString& text, int) {
                    told += text;
                    return int(mrOk);
                }});
    // The dialogs are not opened through Open(), so the program has to be set here.
    const ProgramScope inForce(1, 10);
    TecTerKodGirisAc(nullptr, false, "1");
    // Three entries but two rows: the second 20 replaced account 391-01-020 by 391-01-001.
    CHECK(Rows("select sube_kodu, kdvoran, borcalacak, alissatis, muh_kod from tbltecilterkin order by kdvoran")
        == "0 10 1 S 391-01-010|0 20 1 S 391-01-001");
    KdvMuavinKodGirisAc(nullptr, true);
    CHECK(
        Rows(
            "select modulno, kdvoran, tevkod, satis_hesap_kodu, alis_hesap_kodu from tbltevkifatkdvkod order by tevkod")
        == "1 20 -1 G 391-01-010|1 20 T G 391-01-020");
}

// The next invoice is posted the new way.
static void WayToTheLedger()
{
    // Sets the way of posting through the form, as a user would, and saves it.
    const auto choose = [](TMuhasebeAktarimFrm::TWay way, bool print) {
        auto* form = Open<TMuhasebeAktarimFrm>(991);
        form->Yontem->SetItemIndex(way);
        form->FisBas->SetChecked(print);
        form->Click(*form->btnTamam);
        ProcessMessages();
    };
    // Two counts side by side: rows in muhagec of kinds 1 and 2, then rows in muhfis.
    const char* const posted =
        "select (select count(*) from muhagec where kayittipi in (1,2)), (select count(*) from muhfis)";
    const ProgramScope invoices(1, 1);
    TSampleDocument d;
    d.First();
    choose(TMuhasebeAktarimFrm::AtOnce, true);
    // Tell() runs only if saving failed. Posted at once, the document has its four rows in muhfis
    // and none in muhagec.
    CHECK((d.Save() || d.Tell()) && d.fat.Ledger.FCanPrintMuhFis && Rows(posted) == "0 4");
    choose(TMuhasebeAktarimFrm::Rows, false);
    // The same document saved again after the change: its four rows are now in muhagec and those
    // in muhfis are gone.
    CHECK((d.Save() || d.Tell()) && !d.fat.Ledger.FCanPrintMuhFis && Rows(posted) == "4 0");

    const auto clerk = LogIn({"memur", "memur"}, NeededSession().Login());
    const SessionScope inForce(clerk.get());
    auto* form = Open<TMuhasebeAktarimFrm>(991);
    CHECK(!form->btnTamam->Enabled() && !form->Yontem->Enabled());
    Shut(*form);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Yes to a question, OK to everything else. VatAccounts() puts its own answers in place while
    // it runs.
    const TPreparedAnswers answers({.Question = [](const QString& text, int kind) {
        told += text;
        return kind == mkYesNo ? int(mrYes) : int(mrOk);
    }});
    CostCentres();
    WithholdingCodes();
    VatAccounts();
    WayToTheLedger();
    // Comes last because it empties the table of numbers and leaves series switched on, which
    // invoices saved afterwards would meet.
    Numbers();
    return failures;
}
