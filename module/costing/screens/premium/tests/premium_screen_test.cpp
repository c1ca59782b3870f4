// The road of a user: the next period, its movements, one left out, the document, and a period that cannot be deleted.
#include "module/core/session/login.h"
#include "module/costing/engine/premium/tests/january_sales.h"
#include "module/costing/screens/premium/premium_run_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

// The form reacts when a field is left, not when its text is set, so the test has to leave the
// field itself.
static void Enter(TKorEdit& field, const char* text)
{
    field.SetText(text);
    field.DoExit();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    PrepareSales();
    QStringList told;
    int answer = mrNo;
    // The answer is captured by reference, so the test can say no at first and yes later. Plain
    // notices get OK, and every text is collected for the checks.
    const TPreparedAnswers user({.Question = [&](const QString& text, int kind) {
        told += text;
        return IsQuestion(kind) ? answer : int(mrOk);
    }});

    TfrmPrimHesaplama& form = *TForm::New<TfrmPrimHesaplama>(nullptr);
    form.Show();
    CHECK(!form.btnOlustur->Enabled());
    Enter(*form.edtPrim, "CIRO");
    Enter(*form.edtCari, "120001");
    CHECK(form.edtBaslangic->Text() == "01.01.2026" && form.edtBitis->Text() == "31.01.2026");
    form.btnGetir->Click();
    // All three movements count at first. Without the second row, index 1, the premium falls from
    // 42,00 to 40,00, so the chairs earned 2,00.
    CHECK(form.grdHareket->RowCount() == 3 && form.lblDurum->Caption().contains("42,00 TL"));
    form.grdHareket->ToggleMark(1);  // the chairs
    CHECK(form.lblDurum->Caption().contains("40,00 TL"));
    form.edtBitis->SetDate(QDate(2026, 1, 19).startOfDay());
    form.edtBitis->DoExit();
    CHECK(form.grdHareket->RowCount() == 0 && !form.btnOlustur->Enabled());  // they were of other days
    // The field is not left here; loading reads the days from the screen. The earlier mark was
    // dropped with the list, so the chairs must be unticked anew.
    form.edtBitis->SetDate(QDate(2026, 1, 31).startOfDay());
    form.btnGetir->Click();
    form.grdHareket->ToggleMark(1);
    form.btnGetir->Click();  // again: the chairs stay out
    form.edtBelgeTarihi->SetDate(QDate(2026, 2, 2).startOfDay());
    form.btnOlustur->Click();
    CHECK(told.size() == 1 && told.last().contains("Satıcı Siparişi"));
    // The amount is that of the reduced choice, which shows that the second load kept the mark.
    Expect("what it paid", "select tutar::float from hizmetmaliyetmas", "40");
    CHECK(form.edtBaslangic->Text() == "01.02.2026" && form.grdDonem->RowCount() == 1 && !form.btnOlustur->Enabled());

    form.pcListe->SetActivePage(form.tsDonem);
    form.grdDonem->Select(0, true);
    CHECK(form.btnDonemSil->Enabled());
    // Gives the text of a refusal, or an empty string if the click went through.
    const auto remove = [&] {
        try {
            form.btnDonemSil->Click();
            return QString();
        } catch (const EKorvanWarning& warning) {
            return QString(warning.what());
        }
    };
    CHECK((remove() + told.last()).contains("Önce bu belgeyi silin."));
    // With its order gone, the record is no longer in use and the same click can delete it.
    Run("delete from tblsipamas where ftirsip = '7'");
    answer = mrYes;
    remove();
    Expect("deleted", "select count(*) from hizmetmaliyetmas", "0");
    // January is offered again, since its record no longer counts as an earlier period.
    CHECK(form.edtBaslangic->Text() == "01.01.2026");
    form.Close();
    return failures;
}
