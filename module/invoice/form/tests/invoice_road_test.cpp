// Invoices from the keyboard to the tables, and what happens when a save goes wrong.
#include "module/core/settings/special_params.h"
#include "module/entry/exports.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/dialogs/lines/line_order_form.h"
#include "module/banking/dialogs/payments/collection_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// Drives the invoice entry form the way a typist would, with keys sent to named fields, and then
// reads the database tables to see what arrived there. A test opens a form, types a header and
// lines, goes on to the totals and confirms; the later steps rely on that order. Stored and Count
// look the result up by the document number, padded with zeros to 15 digits. Settings are switched
// with Parameter before a form is opened, and most tests switch them back at the end, because the
// next test works with the same user.
static void Stored(const char* number, const char* header, const char* account, const char* goods, const char* journal)
{
    // The journal is found by a key made of 011, the padded number and the customer 120001, so
    // this helper fits invoices of that customer and no other.
    const QString no = QString(number).rightJustified(15, '0'), key = "'011" + no + "120001'";
    // concat_ws leaves out a null, so an expected text of five numbers also proves that
    // update_kodu is null, which is how Count recognises a finished header.
    Expect(number,
        "select concat_ws(' "
        "',trim_scale(bruttutar),trim_scale(sat_iskt),trim_scale(gen_isk1t),trim_scale(kdv),trim_scale(geneltoplam),"
        "update_kodu) from fatuirs where fatirs_no='"
            + no + '\'',
        header);
    // Debit less credit, summed over the rows of the document: a row left over from an earlier
    // save would change the figure.
    Expect(number, "select trim_scale(sum(borc-alacak))::text from cahar where belge_no='" + no + '\'', account);
    Expect(number,
        "select string_agg(stok_kodu||' '||trim_scale(sthar_gcmik)||' '||trim_scale(round(sthar_nf,8)),',' order by "
        "sira) from sthar where fisno='"
            + no + '\'',
        goods);
    // The amounts are listed with their signs, so the expected rows of a balanced entry add up to
    // zero, as in -2584 + 38 + 361 + 2185.
    Expect(number,
        "select string_agg(heskod||' '||trim_scale(tutar),',' order by heskod) from muhagec where kayittipi in (1,2) "
        "and entegrefkey="
            + key,
        journal);
}

static void Examples(TTypingUser& user)
{
    // The lines come to 1000, 1000 and 400, and the first gives 100 away. 5 percent of the
    // remaining 2300 is 115, which leaves 2185. VAT is 20 percent of 855 + 950, that is 361, and
    // 10 percent of 380, that is 38. So the total is 2185 + 399 = 2584.
    user.Open(1);
    user.Header("1");
    user.Line("STK-001", "10", "100", "10");
    user.Line("STK-002", "4", "250");
    user.Line("STK-003", "5", "80");
    user.Totals();
    user.Enter("GenIsk1__2", "5\n");
    // The rate was typed in GenIsk1__2, and the amount that follows from it appears in GenIsk1__1.
    // The due date is the proposed one, 30 days after the invoice.
    CHECK(user.Form()->Toplamlar->GenIsk1__1->AsFloat() == 115
        && user.Form()->Toplamlar->geneltoplam->Text() == "2.584,00"
        && user.Form()->Toplamlar->VadeTarih->Date() == user.Form()->GnlFat->Ust.Tarih.addDays(30));
    user.Confirm();
    Stored("1", "2400 100 115 399 2584", "2584", "STK-001 10 85.5,STK-002 4 237.5,STK-003 5 76",
        "120-01-001 -2584,391-01-010 38,391-01-020 361,600-01-001 2185");

    Parameter("yuzde_sorulsun='E',kdv_sorulsun='E'");
    user.Open(1);
    user.Header("2");
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "3\n");
    user.Enter("Fiyat", "33,37\n");
    user.Enter("Tutarmi", " ");  // the discount is an amount a unit
    user.Enter("Iskonto1", "2,5\n");
    user.Line("STK-003", "7", "4,19");
    user.Line("STK-004", "1", "250");
    user.Totals();
    user.Enter("GenIsk1__2", "3,3\n");
    user.Confirm();
    // The discount of 2,5 a unit makes 7.5 for three units. 3,3 percent of 371.94 is 12.274,
    // rounded to 12.27, and it is this rounded amount that is spread over the lines: 30.87 * (1 -
    // 12.27 / 371.94) = 29.85162365, where the plain rate would give 29.85129. STK-004 bears no
    // VAT, so the journal has two VAT rows.
    Stored("2", "379.44 7.5 12.27 20.75 380.42", "380.42",
        "STK-001 3 29.85162365,STK-003 7 4.05177529,STK-004 1 241.75270205",
        "120-01-001 -380.42,391-01-010 2.84,391-01-020 17.91,600-01-001 359.67");

    user.Open(1);
    user.Header("3");
    // A space ticks the box, and from here on the typed prices contain the VAT.
    user.Enter("KDVDahil", " ");
    user.Line("STK-001", "2", "59,9");
    user.Line("STK-003", "3", "24,75");
    user.Line("STK-005", "1", "10,1");
    user.Totals();
    user.Confirm();
    // The VAT is taken out of each price: 59,9 / 1.2 = 49.91666667, 24,75 / 1.1 = 22.5 and 10,1 /
    // 1.01 = 10. The total must come back to what was typed, 119.80 + 74.25 + 10.10 = 204.15,
    // although net and VAT are rounded apart.
    Stored("3", "177.33 0 0 26.82 204.15", "204.15", "STK-001 2 49.91666667,STK-003 3 22.5,STK-005 1 10",
        "120-01-001 -204.15,391-01-001 0.1,391-01-010 6.75,391-01-020 19.97,600-01-001 177.33");
    // None of the three invoices may have caused a message. Whatever was told is printed below, so
    // that a failure can be understood.
    CHECK(user.told.isEmpty());
    for (const QString& text : std::as_const(user.told))
        std::printf("%s\n", qPrintable(text));
}

static TGnlFatFrm* Ready(TTypingUser& user, const char* number)  // at the confirmation of a small invoice
{
    // Messages of earlier invoices go first, so that the checks on told concern this one.
    user.told.clear();
    user.Open(1);
    user.Header(number);
    user.Line("STK-001", "2", "100");
    user.Totals();
    // This moves to the button without pressing it. The caller does that, after it has arranged
    // what is to go wrong.
    user.Enter("ToplamOKBtn");
    // The caller keeps this pointer to compare it with user.Form() later: the same form means that
    // the document was not accepted, another one that it was saved.
    return user.Form();
}
static QString Count(const char* number)  // finished headers, customer and journal rows
{
    // An ordinary invoice with one VAT rate gives "1 1 3": a header, a customer row, and journal
    // rows for customer, VAT and sales. "0 0 0" means that nothing was left behind.
    const QString no = QString(number).rightJustified(15, '0');
    return Value("select (select count(*) from fatuirs where update_kodu is null and fatirs_no='" + no
        + "')||' '||(select count(*) from cahar where belge_no='" + no
        + "')||' '||(select count(*) from muhagec where kayittipi in (1,2) and entegrefkey='011" + no + "120001')");
}

static void Troubles(TTypingUser& user)
{
    // A check refuses: the list says why, the document stays on the form, and the next try saves it.
    TGnlFatFrm* form = Ready(user, "11");
    // Renaming the sales account in the chart makes the posting miss it, while the document itself
    // stays correct.
    Run("update tblmuplan set hesap_kodu='600-01-00X' where hesap_kodu='600-01-001'");
    user.Form()->Type("\n");
    CHECK(user.Form() == form && !form->Toplamlar->fToplamOkFinished && user.told.join(' ').contains("600-01-001")
        && Count("11") == "0 0 0");
    Run("update tblmuplan set hesap_kodu='600-01-001' where hesap_kodu='600-01-00X'");
    // Nothing is typed again: the form must have kept enough of the document to save it at the
    // second click.
    form->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    CHECK(user.Form() != form && Count("11") == "1 1 3");

    // The first, second, ... call to the database fails: nothing is half written, the user is told, and the next try
    // saves the document, once. From the commit on it is saved whatever fails.
    QString number;
    form = nullptr;
    for (int call = 1; call <= 24; call++) {
        // A new invoice is begun only after the last one was saved. Until then the same form is
        // tried again with a later call failing, so 101 goes through one failure after another,
        // and its rows are counted after each of them.
        if (!form || user.Form() != form)
            form = Ready(user, qPrintable(number = QString::number(100 + call)));
        user.told.clear();
        try {
            // The failure lasts as long as this object, which ends with the try block. Count below
            // therefore reaches a working database.
            const db::ServerCalls failing(call);
            // Click is called directly here, so an exception can come out of it and is caught
            // below as if it had been shown.
            form->Toplamlar->ToplamOKBtn->Click();
        } catch (const EKorDataBaseError& error) {  // on the screen a box shows it
            user.told.append(error.what());
        }
        ProcessMessages();
        const QString count = Count(qPrintable(number));
        // If the form is still there, the user must have been told something and no row may exist.
        // If it is gone, the document must be there exactly once, whether or not something was
        // told.
        if (user.Form() == form ? user.told.isEmpty() || count != "0 0 0" : count != "1 1 3")
            std::printf("call %d: %s, told: %s\n", call, qPrintable(count), qPrintable(user.told.join('|'))),
                failures++;
    }

    // What goes wrong after the commit is a warning: the document is saved, once.
    struct TListener : TComponent {
        using TComponent::TComponent;
        // Not a database error, so the warning has to cover other exceptions as well.
        void Fail(TComponent*) { throw std::runtime_error("printer on fire"); }
    };
    auto* listener = new TListener(nullptr);
    form = Ready(user, "13");
    // The handler belongs to one form, so it can be set only after Ready has opened that form.
    form->FOnAfterSuccessSave = Method(listener, &TListener::Fail);
    user.Form()->Type("\n");
    CHECK(user.Form() != form && Count("13") == "1 1 3" && user.told.join(' ').contains("printer on fire"));
    // It was made without an owner, so it is freed by hand, and only after the save that calls it.
    listener->Free();

    // A second click while a box of the first one is open.
    Run("update tblearsivprm set earsiventeg='E'"), RefreshFatParams();
    WriteSetting("FATURA", "ISTISNAONDEGER", "0");  // no code is proposed
    user.Open(1);
    user.Header("14");
    user.Line("STK-004", "1", "250");  // free of VAT: the save asks
    user.Totals();
    int asked = 0;
    // Called while a box is open. The click is made the first time only; a box opened by the
    // second click would raise asked to 2 and fail the check below.
    user.during = [&](const QString&) {
        if (++asked == 1)
            user.Form()->Toplamlar->ToplamOKBtn->Click();
    };
    user.Confirm();
    // The handler refers to the local variable asked, so it must be gone before this function
    // returns.
    user.during = {};
    // Two journal rows here, not three, because a line without VAT brings no VAT row.
    CHECK(asked == 1 && Count("14") == "1 1 2");
    RemoveSetting("FATURA", "ISTISNAONDEGER");
    Run("update tblearsivprm set earsiventeg='H'"), RefreshFatParams();
}

// ---- The totals page

static void TotalsPage(TTypingUser& user)
{
    Parameter("fat_altm1_varmi='E',fat_altm2_varmi='E',iskonto4='E',nakliye_kdv_orani=20,sigorta_fon_kdv_oran=0");
    user.Open(1);
    // This customer has a discount of 5 percent, unlike the one used elsewhere, and it should turn
    // up on the totals page unasked.
    user.Header("21", "120002");
    user.Line("STK-001", "10", "100");
    user.Totals();
    TGnlFatFrm& form = *user.Form();
    // A reference to the header of the open document: the checks below read what the last key has
    // changed, without fetching it again.
    const TUstBilgiler& ust = form.GnlFat->Ust;
    CHECK(ust.Gen_Isk[1].Oran == 5 && ust.Gen_Isk[1].Tutar == 50);  // the customer's own discount is proposed
    user.Enter("GenIsk1__2", "1225\t");                             // no rate: the field is emptied, and he stays there
    CHECK(form.Toplamlar->GenIsk1__2->Focused() && form.UstSB->SimplePanel());
    // With the refused rate gone, no discount is left: 1000 and 20 percent VAT make 1200.
    CHECK(ust.Gen_Isk[1].Oran == 0 && ust.GenelToplam == 1200);
    user.Enter("GenIsk1__1", "100\n");
    // Here the amount is typed and the rate follows: 100 of 1000 is 10 percent, and 900 with VAT
    // is 1080.
    CHECK(ust.Gen_Isk[1].Oran == 10 && ust.GenelToplam == 1080);
    user.Enter("GenIsk2__1", "90\n");  // of what the first one left
    // 90 is 10 percent of the remaining 900, not 9 percent of 1000. 810 with VAT is 972.
    CHECK(ust.Gen_Isk[2].Oran == 10 && ust.GenelToplam == 972);
    user.Enter("altm2", "28\n");
    // The total grows by exactly 28, so this addition carries no VAT under the settings above.
    CHECK(ust.Fat_AltM[2] == 28 && ust.GenelToplam == 1000);
    user.Enter("Vadegun", "45\n");
    CHECK(form.Toplamlar->VadeTarih->Date() == ust.Tarih.addDays(45));

    // Back to the lines and here again: what was typed stays.
    form.SayfaKontrol->SelectPage(form.KalemTS);
    user.Line("STK-001", "10", "100");
    user.Totals();
    // The rates are kept and the amounts are worked out anew: 2000 less 10 percent is 1800, less
    // 10 percent again 1620, with VAT 1944, and 28 on top make 1972.
    CHECK(ust.Gen_Isk[1].Oran == 10 && ust.Gen_Isk[2].Oran == 10 && ust.Fat_AltM[2] == 28 && ust.GenelToplam == 1972);
    user.Enter("toplamkdv", "324,5\n");
    // The calculated VAT was 324. The typed 324,5 replaces it and moves the total by the same
    // half.
    CHECK(ust.KDV == 324.5 && ust.GenelToplam == 1972.5);
    Parameter("fat_altm1_varmi='H',fat_altm2_varmi='H',iskonto4='H'");

    // One more line in a saved invoice: its due date stays.
    user.Open(1);
    user.Header("22");
    user.Line("STK-001", "1", "100");
    user.Totals();
    // It must differ from the 30 days proposed by default, or the check after the second opening
    // would prove nothing.
    user.Enter("Vadegun", "45\n");
    user.Confirm();
    user.Open(1);
    // Typing the number of a stored document and Enter opens it for correction.
    user.Form()->Type("22\n");
    user.Line("STK-001", "10", "100");
    user.Totals();
    CHECK(user.Form()->Toplamlar->Vadegun->Text() == "45");

    // The VAT of the paper: it stays when the document is opened again, and goes with the next change.
    user.Enter("toplamkdv", "219,99\n");
    user.Confirm();
    user.Open(1);
    user.Form()->Type("22\n");
    user.Enter("Kod");
    user.Totals();
    // By the rates 1100 would bear 220. Reading 219,99 here shows that opening the document and
    // passing the totals did not calculate it again.
    CHECK(user.Form()->Toplamlar->toplamkdv->Text() == "219,99"
        && user.Form()->Toplamlar->geneltoplam->Text() == "1.319,99");
    user.Confirm();
    // The document has been saved three times by now; had an earlier save left its rows behind,
    // the account and the journal would show more than this.
    Stored("22", "1100 0 0 219.99 1319.99", "1319.99", "STK-001 1 100,STK-001 10 100",
        "120-01-001 -1319.99,391-01-020 219.99,600-01-001 1100");
}

// Enter and F5 pass totals whose text is selected. One digit there is asked about, and No brings the amount back.
static void StrayDigits(TTypingUser& user)
{
    Parameter("fat_altm1_varmi='E',c_yedek12='2'");
    user.Open(1);
    user.Header("24");
    user.Line("STK-001", "2", "100");
    user.Totals();
    const TUstBilgiler& ust = user.Form()->GnlFat->Ust;
    QString asked;
    // A copy of the usual answers, in which only the reply to questions is changed.
    TAnswers refusing = user.Answers();
    refusing.Question = [&](const QString& text, int kind) {
        asked = text;
        return IsQuestion(kind) ? int(mrNo) : int(mrOk);
    };
    {
        // In force until the end of this block. The entry of 3 after it gets the usual answers
        // again.
        const TPreparedAnswers answers(refusing);
        const struct {
            const char *field, *typed, *question;
        } slips[] = {{"altm1", "2000\n", "Maliyet (2.000,00) malların tutarından (200,00) fazla"},
            {"altm1", "-50\n", "Maliyet (-50,00) eksi"}, {"Yuvarlama", "150\n", "Yuvarlama 150,00 olacak"},
            {"toplamkdv", "3\n", "Yazılan KDV 3,00, oranlara göre hesaplanan 40,00"}};
        // The invoice is 200 net, 40 VAT, 240 in total. After each No these figures must be back
        // and the cursor must still be in the field. The four questions differ, so a text left
        // from the previous slip cannot pass for the expected one.
        for (const auto& slip : slips) {
            user.Enter(slip.field, slip.typed);
            if (!asked.startsWith(slip.question) || ust.GenelToplam != 240 || ust.KDV != 40 || ust.Fat_AltM[1] != 0)
                std::printf("%s asked \"%s\"\n", slip.field, qPrintable(asked)), failures++;
            CHECK(user.Form()->ActiveControl()->Name() == slip.field);
        }
        // The last slip asked the same question as F5 should, so the old text has to go before the
        // check means anything.
        asked.clear();
        // No Enter here: the value is still being typed when F5 takes the user away from the
        // field.
        user.Enter("toplamkdv", "3");
        user.Form()->Key(VK_F5);
        ProcessMessages();
        CHECK(asked.startsWith("Yazılan KDV 3,00") && ust.KDV == 40
            && user.Form()->Toplamlar->toplamkdv->Text() == "40,00");
    }
    user.Enter("toplamkdv", "3\n");  // he means it: one question
    user.told.clear();
    user.Confirm();
    // The odd VAT was accepted when it was typed; the confirmation must not bring it up again.
    CHECK(!user.told.join('|').contains("KDV"));
    Stored("24", "200 0 0 3 203", "203", "STK-001 2 100", "120-01-001 -203,391-01-020 3,600-01-001 200");
    Parameter("fat_altm1_varmi='H',c_yedek12='1'");
}

// ---- Due dates

static void Instalments(TTypingUser& user)
{
    Parameter("caride_bolunsun='E'");
    user.Open(1);  // asks about the document left behind
    // Opening the form may have asked something. From here to the end of the test nothing more may
    // be told.
    user.told.clear();
    user.Header("31");
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Confirm();  // opens the page of the due dates
    TGnlFatFrm& form = *user.Form();
    // The page starts with an empty first row, and its panel shows what is still to be shared out:
    // the whole 1200 now, and nothing once the instalments are made.
    CHECK(form.SayfaKontrol->ActivePage() == form.VadelereBolTS && form.Vadeler->VadeGunGrid->Cells(1, 1).isEmpty()
        && form.Vadeler->VadeBolSB->Panel(3) == "1.200,00");
    user.Enter("PesinatTutari", "200\n");
    user.Enter("Taksitsayisi", "3\n");
    user.Enter("BitBtn1", " ");
    const auto column = [&](int i) {
        QStringList texts;
        // Row 0 is passed over; the instalments start at row 1, as in the check above.
        for (int row = 1; row < form.Vadeler->VadeGunGrid->RowCount(); row++)
            texts += form.Vadeler->VadeGunGrid->Cells(i, row);
        return texts.join(' ');
    };
    // 1200 less 200 paid down leaves 1000 for three instalments. 333.33 three times is a cent
    // short, and the first instalment takes it.
    CHECK(column(1) == "0 30 60 90" && column(4) == "200,00 333,34 333,33 333,33"
        && form.Vadeler->VadeBolSB->Panel(3) == "0,00");
    user.Enter("VadeTamamBtn", "\n");
    Expect("instalments",
        "select string_agg(trim_scale(borc)||' '||(vade_tarihi::date-tarih::date),',' order by vade_tarihi) from cahar "
        "where belge_no='000000000000031'",
        "200 0,333.34 30,333.33 60,333.33 90");
    // The first and third rounds change nothing. The second adds 1000 and VAT, so the total is
    // 2400: the 200 paid down stay, and 2200 are split into 733.34 and twice 733.33.
    for (const auto& [another, expected] : {std::pair(false, "200 0,333.34 30,333.33 60,333.33 90"),
             {true, "200 0,733.34 30,733.33 60,733.33 90"}, {false, "200 0,733.34 30,733.33 60,733.33 90"}}) {
        user.Open(1);  // they follow the total, but for what was paid down, and stay when nothing changes
        user.Form()->Type("31\n");
        if (another)
            user.Line("STK-001", "10", "100");
        user.Totals();
        user.Confirm();
        user.Enter("VadeTamamBtn", "\n");
        Expect("instalments again",
            "select string_agg(trim_scale(borc)||' '||(vade_tarihi::date-tarih::date),',' order by vade_tarihi) from "
            "cahar where belge_no='000000000000031'",
            expected);
        // The same text is expected from the account, where the days are counted between two
        // dates, and from the due rows, where they are stored as a number.
        Expect("due rows",
            "select string_agg(trim_scale(tutar)||' '||odemegunu,',' order by sirano) from fatuvade where "
            "fatirsno='000000000000031'",
            expected);
    }
    // Those that were typed stay when the total moves; the last one takes the difference, while something is left of
    // it.
    const auto type = [&](const char* days, const char* amount) {  // and on, after the last field
        user.Enter("CariVadeGun", days);
        user.Enter("CariVadeTut", amount);
    };
    user.Open(1);
    user.Header("35");
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Confirm();
    type("10\n", "400\n");
    type("20\n", "800\n");
    // Without a key after it this only goes to the button: the document stays unsaved while lines
    // are added below.
    user.Enter("VadeTamamBtn");
    // One more unit adds 120 with VAT. The typed 400 stays, and the last instalment rises from 800
    // to 920 and then to 1040.
    for (const char* expected : {"10 400,20 920", "10 400,20 1040"}) {
        user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
        user.Line("STK-001", "1", "100");
        user.Totals();
        user.Confirm();
        const TStrGrid& dues = *user.Form()->Vadeler->VadeGunGrid;
        QStringList found;
        for (int row = 1; row < dues.RowCount(); row++)
            found += dues.Cells(1, row) + ' ' + QString::number(ParseAmount(dues.Cells(4, row)));
        // The amounts were parsed and written again as plain numbers, so the check does not hang
        // on separators and decimals in the grid.
        CHECK(found.join(',') == expected);
    }
    user.Enter("VadeTamamBtn", "\n");
    Expect("typed instalments",
        "select string_agg(trim_scale(borc)||' '||(vade_tarihi::date-tarih::date),',' order by vade_tarihi) from cahar "
        "where belge_no='000000000000035'",
        "400 10,1040 20");
    CHECK(user.told.isEmpty());
    Parameter("caride_bolunsun='H'");
}

// What was typed about due dates stays when the user goes on, and a corrected term reaches the account.
static void TypedTerms(TTypingUser& user)
{
    Parameter("caride_bolunsun='E'");
    const auto account = [](const char* number) {
        return QString("select string_agg(trim_scale(borc)||' '||(vade_tarihi::date-tarih::date),',' order by"
                       " vade_tarihi) from cahar where belge_no='%1'")
            .arg(QString(number).rightJustified(15, '0'));
    };
    user.Open(1);
    user.Header("32");
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Confirm();
    user.Enter("PesinatTutari", "300\n");
    user.Enter("Taksitsayisi", "1\n");
    user.Enter("BitBtn1", " ");
    // Back to the lines before anything is saved, so the instalments typed so far exist on the
    // form alone.
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Confirm();
    user.Enter("VadeTamamBtn", "\n");
    // The total has doubled to 2400. The 300 paid down stay, and the single instalment takes the
    // other 2100.
    Expect("account", account("32"), "300 0,2100 30");
    // The average is weighted by amount: (300 * 0 + 2100 * 30) / 2400 = 26.25, stored as 26.
    Expect("average of the days", "select odemegunu from fatuirs where fatirs_no='000000000000032'", "26");

    user.Open(1);
    user.Header("33");
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Confirm();
    user.Enter("VadeTamamBtn", "\n");
    Expect("account", account("33"), "1200 30");
    user.Open(1);
    user.Form()->Type("33\n");
    user.Enter("Kod");
    user.Totals();
    // The instalment saved before had 30 days. It must follow the new term, or the account would
    // keep the old date.
    user.Enter("Vadegun", "90\n");
    user.Confirm();
    user.Enter("VadeTamamBtn", "\n");
    Expect("account", account("33"), "1200 90");
    Parameter("caride_bolunsun='H'");
}

// VAT that is owed apart has instalments, too: those of the plan add up to the whole.
static void PlanWithVatApart(TTypingUser& user)
{
    // A plan of two halves. Both rows say 30 days, and the second counts from the first, so they
    // fall due after 30 and 60 days.
    Run("insert into tblcaodemas (odekod) values ('IKI');"
        "insert into tblcaodetra (odekod,sirano,vadetipi,gun,oran) values ('IKI',1,1,30,50), ('IKI',2,1,30,50)");
    Parameter("caride_bolunsun='E', kdv_ayrilsin='E', kdv_ozel_kodu='K', ozel_kod2='E'");
    user.Open(1);
    user.Header("34");
    // The same code as kdv_ozel_kodu above.
    user.Enter("OzelKod2", "K\n");
    user.Enter("OdemeKodu", "IKI\n");
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Confirm();
    user.Enter("VadeTamamBtn", "\n");
    // 1000 net and 200 VAT are halved separately, which gives two rows on each date. Sorting by
    // amount as well keeps their order fixed.
    Expect("net and VAT",
        "select string_agg(trim_scale(borc)||' '||(vade_tarihi::date-tarih::date),',' order by vade_tarihi, borc) from"
        " cahar where belge_no='000000000000034'",
        "100 30,500 30,100 60,500 60");
    Parameter("caride_bolunsun='H', kdv_ayrilsin='H', ozel_kod2='H'");
}

// ---- Fields of a line

static void LineFields(TTypingUser& user)
{
    Parameter("kademeli=6,doviz_takip='E',doviz_takip_hangisi=1,kdvdegis='E',iskfarklihesap='H'");
    // Currency 1 for the stock and for its list price of 10, so that the second invoice below
    // finds a foreign price to propose.
    Run("update tblstsabit set sat_dov_tip=1 where stok_kodu='STK-002'");
    Run("update tblstokfiat set fiyat1=10,fiyatdoviztipi=1 where stokkodu='STK-002'");
    user.Open(1);
    user.Header("41");
    user.Enter("Kod", "STK-001\n");
    TGnlFatFrm& form = *user.Form();
    user.Enter("Miktar", "10\n");
    // The first number does not fit into 32 bits. The second is 65536 + 1: cut to 16 bits it would
    // pass for depot 1, which exists and is accepted below.
    for (const auto& [depot, refusal] :
        {std::pair("999999999999\n", "çok büyük"), {"65537\n", "Depo kodu bulunamadı"}}) {
        user.told.clear();
        form.DepoKod->SetFocus();
        form.DepoKod->SelectAll();
        form.Type(depot);
        CHECK(form.ActiveControl() == form.DepoKod && user.told.join(' ').contains(refusal));
    }
    user.Enter("DepoKod", "1\n");
    // A pasted text with a null character inside must be refused as a whole.
    CHECK_RAISES(EKorvanWarning, form.Kod->InsertText(QString("a") + QChar() + 'b', TInsert::Pasted));
    user.Enter("Fiyat", "100\n");
    user.Enter("Iskonto1", "10\n");
    user.Enter("iskonto3", "9/");  // 9 off the 90 that the first one left
    // The slash marks an amount, but the field of the row holds a rate: 9 of 90 is 10 percent.
    CHECK(form.KalemQ->FieldByName("STRA_SATISK3").AsFloat() == 10);
    user.Enter("Iskonto4", "101\n");
    CHECK(form.ActiveControl() == form.Iskonto4 && form.UstSB->SimpleText() == "Oran 0 ile 100 arasında olmalıdır.");
    user.Enter("Iskonto4", "0\n");
    // Leaving for the code field finishes the line, after which it can be read from the document.
    user.Enter("Kod");
    const TGnlKalem& line = *form.GnlFat->FGnlKalemler.GetKalem(0);
    CHECK(line.STra_SatIsk == 10 && line.STra_SatIsk3 == 10 && line.STra_BF == 100);

    user.Open(1);  // all lines of a document have one currency
    user.Header("42");
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "2\n");
    user.Enter("DovTip", "\n");  // in dollars, as the price list has it
    // The rate of the day is proposed; it makes the price 10 * 42.3 = 423 below, and 846 for two.
    CHECK(user.Form()->DovKur->AsFloat() == 42.3);
    user.Enter("DovFiyat", "\n");
    user.Enter("DovKur", "-5\n");
    CHECK(user.Form()->ActiveControl() == user.Form()->DovKur && user.Form()->UstSB->SimpleText().contains("eksi"));
    user.Enter("DovKur", "42,3\n");
    user.Enter("Kod");
    const TGnlFat& document = *user.Form()->GnlFat;
    const TGnlKalem& foreign = *document.FGnlKalemler.GetKalem(0);
    CHECK(foreign.STra_DOVTIP == 1 && foreign.STra_DOVFIAT == 10 && foreign.STra_BF == 423);
    user.Totals();
    CHECK(document.Ust.BrutTutar == 846);

    // Yesterday gets rates unlike today's. The price becomes 400 and not 410, so it is dov_alis
    // that counts.
    Run("insert into doviz (tarih,sira,dov_alis,dov_satis) select current_date-1,1,40,41");
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    // The line break in the format passes through to the text and serves as the Enter key after
    // the date.
    user.Enter("DovBTar", QDate::currentDate().addDays(-1).toString("dd.MM.yyyy\n"));
    CHECK(user.told.last().startsWith("Dövizli kalemlerin fiyatları") && foreign.STra_BF == 400);
    Expect("rates of another day", "select trim_scale(sthar_bf)::text from sthar where fisno='000000000000042'", "400");
    user.Totals();
    user.Confirm();
    user.Open(1);  // the same in a saved document: the rows change with the totals
    user.Form()->Type("42\n");
    user.Enter("DovBTar", QDate::currentDate().toString("dd.MM.yyyy\n"));
    // The line on the form has the new price at once, while the table still holds 400 until the
    // user goes on.
    CHECK(user.Form()->GnlFat->FGnlKalemler.GetKalem(0)->STra_BF == 423);
    Expect(
        "not before the totals", "select trim_scale(sthar_bf)::text from sthar where fisno='000000000000042'", "400");
    user.Totals();
    user.Confirm();
    // Two units at 423 are 846, and with 20 percent VAT 1015.2: header and row have to agree after
    // the save.
    Expect("rates in a saved document",
        "select trim_scale(sthar_bf)||' '||(select trim_scale(geneltoplam) from fatuirs where fatirs_no=fisno) from "
        "sthar where fisno='000000000000042'",
        "423 1015.2");
    Parameter("doviz_takip='H'");
}

// ---- The order of the lines

static void Ordering(TTypingUser& user)
{
    const auto order = [&](const char* keys) {  // ^ moves the line up, _ down, > goes to the next one
        TAnswers answers = user.Answers();
        // Any other box gets false, as a box this handler did not deal with.
        answers.Form = [keys](TForm& box) {
            auto* lines = dynamic_cast<TfrmKalemleriSirala*>(&box);
            for (const char* key = keys; lines && *key; key++)
                *key == '>' ? lines->Key(VK_DOWN) : lines->Key(*key == '^' ? VK_UP : VK_DOWN, ssAlt);
            if (lines)
                lines->btnKaydet->Click();
            return lines != nullptr;
        };
        // Must outlive both the menu command and the confirmation, since either may open a box.
        const TPreparedAnswers prepared(answers);
        CHECK(user.Form()->Menus->Run("btnKalemleriSirala"));
        user.Confirm();
    };
    const char* const stored =
        "select string_agg(stok_kodu||' '||sira,',' order by sira) from sthar where fisno='000000000000051'";
    Parameter("siralama_turu='M'");
    user.Open(1);
    user.Header("51");
    for (const char* stock : {"STK-001", "STK-002", "STK-003"})
        user.Line(stock, "1", "10");
    user.Totals();
    // Two steps down reach STK-003, and one move up puts it before STK-002.
    order(">>^");
    Expect("lines in another order", stored, "STK-001 1,STK-003 2,STK-002 3");
    user.Open(1);
    user.Form()->Type("51\n");
    user.Enter("Kod");
    user.Totals();
    // The saved order is 1, 3, 2. STK-001 goes down twice, to 3, 2, 1, and up once, which gives 3,
    // 1, 2. The marked row moves along with its line.
    order("__^");
    Expect("and in a saved document", stored, "STK-003 1,STK-001 2,STK-002 3");
}

// ---- Paid at once: the form asks how, and a correction takes what was typed before

static void PaidAtOnce(TTypingUser& user)
{
    Parameter("hizlitahsilat='E'");
    int asked = 0;
    TAnswers answers = user.Answers();
    // The first box is cancelled, the second is filled in and accepted, and the third, from the
    // correction, is accepted as it stands. That way the third shows whether the earlier payment
    // was offered again.
    answers.Form = [&](TForm& box) {
        auto* payment = dynamic_cast<TfrmHizliTahsilat*>(&box);
        if (payment && ++asked == 2)
            CHECK(TypeInto("btnTamam"));  // Enter after Enter: all in cash
        if (payment)
            (asked > 1 ? payment->btnTamam : payment->btnIptal)->Click();
        return payment != nullptr;
    };
    const TPreparedAnswers prepared(answers);
    user.told.clear();
    user.Open(1);
    user.Header("61");
    user.Form()->Tipi->SetItemIndex(0);
    // The change handler is called by hand after the index is set in code, so that the form acts
    // on the new type.
    user.Form()->Tipi->OnChange(user.Form()->Tipi);
    user.Line("STK-001", "1", "100");
    user.Totals();
    user.Confirm();  // the user goes back from the payment
    // Going back from the payment gives up the whole save, not just the payment.
    CHECK(asked == 1 && Count("61") == "0 0 0");
    user.Form()->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    const char* const cash = "select string_agg(io||' '||trim_scale(tutar)||' '||gecerli,',' order by sira) from kasa "
                             "where fisno='000000000000061'";
    Expect("paid in cash", cash, "G 120 E");
    // No customer row this time, because nothing stays owed; the journal still has its three rows.
    CHECK(asked == 2 && Count("61") == "1 0 3");
    user.Open(1);
    user.Form()->Type("61\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    // The old payment is not deleted: it is marked H, a C row of the same amount takes it back,
    // also marked H, and a new row is valid with E.
    Expect("corrected", cash, "G 120 H,C 120 H,G 120 E");
    CHECK(asked == 3 && Count("61") == "1 0 3");
    for (const QString& text : std::as_const(user.told))
        std::printf("%s\n", qPrintable(text));
    Parameter("hizlitahsilat='H'");
}

// ---- A customer who takes e-invoices gets a number of their series, and the official one with it

static void EInvoices(TTypingUser& user)
{
    Run("delete from tblefatprm");
    Run("insert into tblefatprm (sube_kodu,birimkod,efatenteg) values (0,'ABC','E')");
    Run("insert into tblefatseri (seri) values ('ABC')");
    Run("insert into tblefatcari (identifier,alias,tarih) values ('1111111111','pk','2020-01-01')");
    // The customer counts as a taker of e-invoices through this tax number, which matches the
    // identifier just inserted.
    Run("update tblcasabit set vergi_numarasi='1111111111' where cari_kod='120001'");
    // The tables were changed behind the program's back, so the parameters have to be read again;
    // the same holds after the cleanup below.
    RefreshFatParams();
    user.told.clear();
    user.Open(1);
    user.Header("71");
    user.Enter("Kod");  // refused, with the number that comes next
    // The typed number is refused with a single message, and the customer already entered is still
    // there.
    CHECK(user.told.size() == 1 && user.told[0].contains("ABC") && user.Form()->CariKod->Text() == "120001");
    user.Line("STK-001", "1", "100");
    user.Totals();
    user.Confirm();
    // The document number is the series and 12 digits, the official one the series, the year and 9
    // digits. Both begin at 1.
    Expect("e-invoice", "select fatirs_no||' '||gib_fatirs_no from fatuirs where fatirs_no like 'ABC%'",
        "ABC000000000001 ABC" + QString::number(QDate::currentDate().year()) + "000000001");
    Expect("next one", "select numara from tblefatuno where seri='ABC'", "ABC000000000001");
    // The tests that follow type plain numbers for the same customer, so e-invoicing is switched
    // off again.
    Run("delete from tblefatcari");
    Run("update tblefatprm set efatenteg='H'");
    RefreshFatParams();
}

int main()
{
    // No two tests share a document number, and the checks find their rows by it. A new test needs
    // numbers of its own, apart from 101 to 124, which Troubles may use.
    return WorkInDemo({Examples, Troubles, PaidAtOnce, EInvoices, TotalsPage, StrayDigits, Instalments, TypedTerms,
        PlanWithVatApart, LineFields, Ordering});
}
