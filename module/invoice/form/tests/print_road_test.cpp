// Printing from the entry form: with the save, from the menu, and the lock that a print sets.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/form/windows/detail_viewer.h"
#include "module/invoice/document/form_helpers.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/framework/navigator.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/controls/page_view.h"
#include "platform/ui/dialogs.h"

// Plays a user who types invoices into the entry form, and checks what the preview shows, which
// prints reach the log and what the status line says. The answers that main installs catch a
// window with a page view, keep the text of its first page in previewed, press its PDF button only
// while keepsPdf is set, and close it. The checks read previewed afterwards, where a text stays
// until it is cleared or the next preview replaces it. Road runs the steps in one database, so its
// later numbers and counts build on the documents saved earlier.
static QString previewed;
static bool keepsPdf = false;

// The former Form answer is copied into the lambda before answers.Form is replaced, so passing a
// window on to others doesn't end up here again.
static TAnswers LookingAtPreviews(TAnswers answers)
{
    answers.Form = [others = answers.Form](TForm& shown) {
        const auto* view = dynamic_cast<TPageView*>(shown.FindComponent("Sayfa"));
        if (auto* viewer = dynamic_cast<TFatDetFrm*>(&shown))
            viewer->Basim->SetChecked(true);
        // A window without a page view named Sayfa, a detail window with its box just ticked among
        // them, is left to the former answers.
        if (!view)
            return others(shown);
        previewed = view->Pages().at(0).PlainText();
        if (keepsPdf)
            static_cast<TControl*>(shown.FindComponent("PdfKaydet"))->Click();
        shown.Close();
        return true;
    };
    // The cast to a reference throws for any other kind of dialog, so only a save dialog is ever
    // answered with OK.
    answers.Dialog = [](TCommonDialog& dialog) {
        dynamic_cast<TSaveDialog&>(dialog).FileName = NewTempFile("kept.pdf");
        return mrOk;
    };
    return answers;
}

static void TypeAndPrint(TTypingUser& user, const char* number)
{
    user.Open(1);
    user.Header(number);
    // 10 at 100 less 10 % come to 900, and with 20 % VAT to the 1.080,00 that the previews are
    // searched for.
    user.Line("STK-001", "10", "100", "10");
    user.Totals();
    user.Form()->Toplamlar->Basim->SetChecked(true);
    user.Confirm();
}

// The key prints from every page, and never what differs from the screen.
static void FromEveryPage(TTypingUser& user)
{
    // Clearing first makes it true only if this very key press has shown the amount.
    const auto print = [&] {
        previewed.clear();
        user.Form()->Key('P', ssCtrl);
        return previewed.contains("1.080,00");
    };
    TGnlFatFrm* form = user.Open(1);
    form->Type("1\n");
    user.Enter("Kod");
    CHECK(print());
    user.Totals();
    CHECK(print());
    form->Event([&] { form->SayfaKontrol->SelectPage(form->KalemTS); });
    // The second round types the saved 10 back and is refused like the 8: typing makes the line
    // differ from what is saved until it is confirmed again.
    for (const char* quantity : {"8\n", "10\n"}) {
        form->Event([&] { form->KalemGetir(0, true); });
        user.Enter("Miktar", quantity);
        user.Enter("Kod");
        CHECK_RAISES(EKorvanWarning, print());
        CHECK(previewed.isEmpty());
    }
    user.Totals();
    user.Confirm();
    CHECK(print());
}

// Nobody has confirmed totals yet: those of the lines are printed, also before the form has read them.
static void LeftHalfTyped(TTypingUser& user)
{
    user.Open(1);
    user.Header("9");
    user.Line("STK-001", "10", "100", "10");
    user.Form()->CloseForm();  // it stays as it is
    ProcessMessages();
    user.Open(1)->Type("9\n");
    previewed.clear();
    user.Form()->Key('P', ssCtrl);
    // The draft was never confirmed, so its page has to carry the mark for unsaved besides the
    // total of its one line.
    CHECK(previewed.contains("KAYDEDİLMEMİŞ") && previewed.contains("Ödenecek Tutar (TL) | 1.080,00"));
}

static void Road(TTypingUser& user)
{
    WriteSetting("FATURA", "BASILMISEVRAKKILITLE", "");
    TypeAndPrint(user, "1");
    CHECK(previewed.contains("Ödenecek Tutar (TL) | 1.080,00") && previewed.contains("Düzenleme Saati"));
    Expect("looking is no print", "select count(*) from tbldznbasimlog", "0");
    CHECK(user.Form()->UstSB->Panel(5) == "✓ 000000000000001 numaralı belge kaydedildi.");

    for (const bool byButton : {false, true}) {  // what was saved: the form is empty
        previewed.clear();
        byButton ? user.Form()->Click(user.Form()->FormNavigator()->Button(nkPrint)) : user.Form()->Key('P', ssCtrl);
        CHECK(previewed.contains("Ödenecek Tutar (TL) | 1.080,00") && previewed.contains("000000000000001"));
    }
    FromEveryPage(user);
    LeftHalfTyped(user);
    TGnlFatFrm* form = user.Open(1);
    CHECK(!form->Menus->Offered("BasmYap1"));
    form->Type("1\n");
    keepsPdf = true;
    CHECK(!form->Locks->IsPrinted(*form->GnlFat) && form->Menus->Run("BasmYap1")
        && form->Locks->IsPrinted(*form->GnlFat));
    // previewed still held the draft of LeftHalfTyped, which carries that mark; without it, the
    // text must come from this print.
    CHECK(previewed.contains("1.080,00") && !previewed.contains("KAYDEDİLMEMİŞ"));

    previewed.clear();
    keepsPdf = false;
    user.Open(2);  // lets the invoice go
    CHECK(InvoiceModule()->FatFormAc(user.session, afSFat, "000000000000001", "120001", true));
    CHECK(previewed.contains("Ödenecek Tutar (TL) | 1.080,00"));
    previewed.clear();
    FaturaDetayGosterFat(*LoadForPrinting(afSFat, {"000000000000001", "120001"}), true);
    CHECK(previewed.contains("Ödenecek Tutar (TL) | 1.080,00"));

    keepsPdf = true;
    TypeAndPrint(user, "2");
    CHECK(user.Form()->UstSB->Panel(5) == "✓ 000000000000002 numaralı belge kaydedildi. Çıktısı alındı.");

    // The line break pushes the bad word into the second line of the design, which is the line
    // that the message must name.
    Database().run("update tbldizaynsabit set metin='band head' || chr(10) || 'txet' where dizayntipi=1");
    TypeAndPrint(user, "3");
    CHECK(user.told.join('\n').contains("FATURA dizaynı, satır 2"));
    Expect("saved all the same", "select count(*) from cahar", "3");
    // The two are invoice 1 from the menu and invoice 2 with its save. Looking without the PDF and
    // the failed print of invoice 3 add none.
    Expect("not printed", "select count(*) from tbldznbasimlog", "2");
}

int main()
{
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        // The inner block ends the answers, the user and both scopes before the session that they
        // work with is closed.
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        TTypingUser user{*session};
        const TPreparedAnswers answers(LookingAtPreviews(user.Answers()));
        Road(user);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
