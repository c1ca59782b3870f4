// Programs 25 and 35 from the menu to the cells, and with them the pre-query form, the frame and the drafts.
#include "module/core/format/dates.h"
#include "module/core/plugins/services.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/screens/invoice_summary_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/book/excel_writer.h"
#include "module/ui/reports/result/user_columns.h"
#include "module/ui/tools/tags.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include <QFile>
#include <QTemporaryDir>

using TIcmal = TFatura_irsaliye_icmali;

// F2 is in a currency at the rate 40; F3 an export free of charge, with freight; F4 goes to a walk-in customer.
static void AddDocuments()
{
    // R2 has no vergi_numarasi, so the lists have to fall back on the tckimlikno that the next
    // statement stores for it.
    Database().run("insert into tblcasabit (cari_kod, cari_isim, sube_kodu, vergi_numarasi, vergi_dairesi) values "
                   "('R1', 'Bir', -1, '1111111111', 'Konak'), ('R2', 'İki', -1, null, 'Şişli')");
    Database().run("insert into tblcasabitek (cari_kod, tckimlikno) values ('R2', '22222222222')");
    // Branch 77 takes its isletme_kodu from branch 0, so it belongs to the same business and F5
    // can join the list once branches are included.
    Database().run("insert into tblsubeler (sube_kodu, isletme_kodu, merkezmi) "
                   "select 77, isletme_kodu, 'H' from tblsubeler where sube_kodu = 0");
    // Amounts must agree within a row, since the expected reports are worked out from them: F1 is
    // 2400 - 100 - 115 = 2185 net, plus 399 VAT = 2584. F2's 1200 over 30 in currency gives the
    // rate 40. A1 differs by ftirsip '2' and must stay out of the lists of invoices; F6 carries
    // the current date, which keeps it out of March 2019 but inside the drafts with moving dates.
    Database().run(
        "insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi, bruttutar, sat_iskt, "
        "gen_isk1t, "
        "fat_altm1, kdv, geneltoplam, doviztip, doviztut, ambar_kblno) values "
        "(0, '1', 'F1', 'R1', '2019-03-01', 2, 2400, 100, 115, 0, 399, 2584, 0, 0, null), "
        "(0, '1', 'F2', 'R2', '2019-03-02', 2, 1000, 0, 0, 0, 200, 1200, 1, 30, null), "
        "(0, '1', 'F3', 'R1', '2019-03-03', 6, 500, 0, 0, 50, 0, 550, 0, 0, '999'), "
        "(0, '1', 'F4', '000000000000000', '2019-03-04', 1, 10, 0, 0, 0, 2, 12, 0, 0, null), "
        "(77, '1', 'F5', 'R1', '2019-03-05', 2, 7, 0, 0, 0, 0, 7, 0, 0, null), "
        "(0, '2', 'A1', 'R1', '2019-03-01', 2, 9, 0, 0, 0, 0, 9, 0, 0, null), "
        "(0, '1', 'F6', 'R2', current_date, 2, 5, 0, 0, 0, 1, 6, 0, 0, null)");
}

// The range takes in F1 to F5 by date and leaves out F6. The caller owns the form and has to free
// it or end the session that holds it.
static TIcmal& March(int program = 25)
{
    TIcmal& form = OpenReport<TIcmal>(program);
    form.xTrh__1->SetDate(DateOf(2019, 3, 1));
    form.xTrh__2->SetDate(DateOf(2019, 3, 31));
    return form;
}

// Goes through the same steps as a user: field, operator, value, link, confirm. The condition
// joins the list at ButtonTamam, so everything else has to be set before that click.
static void Restrict(TIcmal& form, const char* field, TRestrictionOperator op, const char* value, bool withAnd = true)
{
    form.OnSorguPCont->SelectPage(form.KisitTabSheet);
    ChooseLine(*form.SahaLB, field);
    // A field has been chosen but its condition is not finished, so the report must not be
    // startable here.
    CHECK(!form.RaporBtn1->Enabled());
    form.KisitTurCombo->UserSelect(op);
    form.Value1Edit->SetText(value);
    // Index 0 links with "and", 1 with "or"; the negated bool gives just these two.
    form.AndOrRG->SetItemIndex(!withAnd);
    form.ButtonTamam->Click();
}

// The field is first taken from OrderSahaLB into OrderLB and then selected there, because
// DegisTopCB applies to the line selected in OrderLB. With it ticked, the report gets a heading
// line and a subtotal for each customer.
static void BreakByCustomer(TIcmal& form)
{
    form.OnSorguPCont->SelectPage(form.SiralamaTabSheet);
    ChooseLine(*form.OrderSahaLB, "Cari Kodu");
    ChooseLine(*form.OrderLB, "Cari Kodu");
    form.DegisTopCB->SetChecked(true);
    form.SiraOKBtn->Click();
}

// Covers program 25 with its filters, then program 35 with currency, breaks and cumulative output.
// Expected rows are the chosen columns joined by "|", with the totals as a last row whose number
// is empty.
static void Lists()
{
    TIcmal& form = March();
    TRaporForm& all = RunReport(form);
    // The last row adds up the four documents: net 2185 + 1000 + 500 + 10 = 3695, total 2584 +
    // 1200 + 550 + 12 = 4346. F4 has the all-zero customer code, hence the general name and no tax
    // number.
    CHECK_ROWS(ReportRows(all, {1, 2, 4, 5, 6, 8, 16, 18}),
        "F1|01.03.2019|Bir|1111111111|2.400,00|100,00|2.185,00|2.584,00",
        "F2|02.03.2019|İki|22222222222|1.000,00|0,00|1.000,00|1.200,00",
        "F3|03.03.2019|Bir|1111111111|500,00|0,00|500,00|550,00", "F4|04.03.2019|Muhtelif Cari||10,00|0,00|10,00|12,00",
        "||||3.910,00|100,00|3.695,00|4.346,00");
    // Row 1 holds the headings, so row 3 is the second document, F2. Its link needs both number
    // and customer to identify the document.
    const std::optional<TKorFormLink> link = all.LinkAt(3, 1);
    CHECK(link && link->ProgramNo == 1 && link->ToString().contains("F2") && link->ToString().contains("R2"));

    // Including branches brings in F5 and fills column 21 with the branch; chkBedelsiz drops the
    // free export F3. The tax number then leaves R1 alone: 2584 + 7 = 2591.
    form.chk_subeler_dahil->SetChecked(true);
    form.chkBedelsiz->SetChecked(true);
    form.txtVKN__1->SetText("1111111111");
    CHECK_ROWS(ReportRows(RunReport(form), {1, 18, 21}), "F1|2.584,00|0", "F5|7,00|77", "|2.591,00|");
    form.Free();

    TIcmal& brief = March(35);
    brief.chk_doviz_basilsin->SetChecked(true);
    brief.xCari_kodu__1->SetText("R1");
    brief.xCari_kodu__2->SetText("R2");
    BreakByCustomer(brief);
    // Column 7 joins both kinds of discount, 100 + 115 = 215 for F1. R1's subtotal is 2584 + 550 =
    // 3134, and with R2's 1200 the grand total is 4334. F4 falls outside the range R1 to R2.
    // Column 12 is F2's 1000 / 40 = 25. A separate table by currency follows after an empty row.
    CHECK_ROWS(ReportRows(RunReport(brief), {1, 7, 8, 10, 12}), "R1||||", "F1|215,00|0,00|2.584,00|0,00",
        "F3|0,00|50,00|550,00|0,00", "|215,00|50,00|3.134,00|", "R2||||", "F2|0,00|0,00|1.200,00|25,00", "|||1.200,00|",
        "|215,00|50,00|4.334,00|", "||||", "Döviz Tipi||||", "1||||");
    CHECK(ReportRows(*brief.ActiveRaporForm(), {2, 3, 4}).last() == "25,00|5,00|30,00");
    // A run empties the lists of conditions and sort fields, so the next report on the same form
    // needs its order chosen again.
    CHECK(brief.KisitLB->Items.Count() == 0 && brief.OrderLB->Items.Count() == 0);

    // Cumulative needs no wish for totals.
    ChooseLine(*brief.OrderSahaLB, "Cari Kodu");
    // One line for each customer replaces the documents, with the same sums as the subtotals
    // above.
    brief.KumDokCB->SetChecked(true);
    brief.chk_doviz_basilsin->SetChecked(false);
    CHECK_ROWS(ReportRows(RunReport(brief), {1, 10}), "R1|3.134,00", "R2|1.200,00", "|4.334,00");
    brief.Free();
}

// Two lines with VAT of 20 and 10 %, and a general discount.
static void SaveWaybill(const char* number, double discount, double quantity, double price, double dollars = 0)
{
    // STK-001 is 10 pieces at 100 less 10 %, or at 200 without discount when a rate is given. The
    // parameter dollars is that rate, not an amount: with 40, a price of 200 becomes 5 in
    // currency. Zero means a waybill in local money.
    TSampleDocument waybill(afSIrs);
    waybill.Head(number);
    waybill.Line("STK-001", 10, dollars ? 200 : 100, dollars ? 0 : 10);
    waybill.Line("STK-003", quantity, price);
    if (dollars)
        for (const TGnlKalemPtr& line : waybill.fat.FGnlKalemler.KlmList()) {
            line->STra_DOVTIP = 1;
            line->STra_DOVFIAT = line->STra_BF / dollars;
        }
    // The general discount is a percentage on what the line discounts leave: for W3, 5 % of 1300 =
    // 65.
    waybill.fat.Ust.Gen_Isk[1].Oran = discount;
    CHECK(waybill.Save() || waybill.Tell());
}

// Invoices part of a saved waybill: first and second are the quantities to take from its two
// lines, and whatever exceeds them stays open on the waybill.
static void Bill(const char* waybill, const char* number, double first, double second)
{
    TSampleDocument d(afSIrs), invoice;
    CHECK(d.Load(waybill));
    d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = first;
    d.fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = second;
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo wanted = number, slip;
    CHECK(d.fat.IrsParcali_Fat(afSFat, wanted, &next, Today(), slip, d.stocks) || d.Tell());
    // The new invoice is loaded and saved once more. That must not take the quantities off the
    // waybill a second time: W1 still has to show 10 - 4 = 6 pieces afterwards, not 2.
    CHECK((invoice.Load(number) && invoice.Save()) || invoice.Tell());
}

// What invoices took of a waybill stands in their list; that of waybills has the rest.
static void PartlyBilledWaybills()
{
    const ProgramScope invoices(1, 1);
    SaveWaybill("W1", 5, 5, 80);
    SaveWaybill("W2", 10, 4, 400, 40);
    SaveWaybill("W3", 5, 5, 80);
    SaveWaybill("W4", 5, 5, 80);
    // W1 keeps 6 pieces of its first line, W2 keeps 6 and 3, and W4 is billed in full, so it must
    // vanish from the list. W3 is left unbilled as the comparison.
    Bill("0000000000000W1", "A00000000000001", 4, 5);
    Bill("0000000000000W2", "A00000000000002", 4, 1);
    Bill("0000000000000W4", "A00000000000003", 10, 5);

    TIcmal& form = OpenReport<TIcmal>(25);
    form.xTrh__1->SetDate(Today());
    form.xTrh__2->SetDate(Today());
    form.xCari_kodu__1->SetText("120001");
    form.xCari_kodu__2->SetText("120001");
    form.chk_doviz_basilsin->SetChecked(true);
    // Index 2 switches the list from invoices to waybills.
    form.xBelgeTipi->SetItemIndex(2);
    form.FocusControl(form.xBelge_no__1);
    // A 16-character number is cut to the 15 of the field when the tab leaves it: the year 2026
    // goes, and the nine digits after it are padded to twelve.
    form.Type("GIB2026000000123\t");
    CHECK(form.xBelge_no__1->Text() == "GIB000000000123");
    // Both ends are cleared, or the typed number would narrow the list that follows.
    form.xBelge_no__1->SetText({});
    form.xBelge_no__2->SetText({});
    // gross, line discounts, general discount, net, VAT, total; in currency gross, VAT and total
    CHECK_ROWS(ReportRows(RunReport(form), {1, 6, 8, 9, 16, 17, 18, 20, 21, 22}),
        "0000000000000W1|600,00|60,00|27,00|513,00|102,60|615,60|0,00|0,00|0,00",
        "0000000000000W2|2.400,00|0,00|240,00|2.160,00|324,00|2.484,00|60,00|8,10|62,10",
        "0000000000000W3|1.400,00|100,00|65,00|1.235,00|209,00|1.444,00|0,00|0,00|0,00",
        "|4.400,00|160,00|332,00|3.908,00|635,60|4.543,60|||", "|||||||||", "Döviz Tipi|||||||||", "1|||||||||");
    CHECK(ReportRows(*form.ActiveRaporForm(), {2, 3, 4}).last() == "60,00|8,10|62,10");

    SaveWaybill("M00000000000016", 5, 5, 80);
    Bill("M00000000000016", "A00000000000004", 10, 5);
    form.xBelge_no__1->SetFocus();
    // Short input is completed on Enter: the letter becomes a capital and zeros fill the gap up to
    // 15 characters.
    form.Type("m16\n");
    CHECK(form.xBelge_no__1->Text() == "M00000000000016");
    form.Free();
}

// Half of the VAT is withheld. What was sold is sold all the same, of an invoice and of what is left of its waybill.
static void WithheldVat()
{
    const ProgramScope invoices(1, 1);
    Database().run("update tblsfatuprm set fat_altm2_varmi = 'E', fat_altm2_tanim = 'TEVKİFAT'");
    // The table was changed directly by SQL, so the settings have to be read again, here and after
    // they are put back at the end. Later parts count on the original settings.
    RefreshFatParams();
    TSampleDocument waybill(afSIrs);
    waybill.Head("T5", "120002");
    waybill.Line("STK-001", 10, 100);
    waybill.Line("STK-001", 5, 80);
    // Both lines carry 20 % VAT: 1000 + 400 = 1400 gives 280, and half of it is entered as a
    // negative extra amount.
    waybill.fat.Ust.Fat_AltM[2] = -140;
    CHECK(waybill.Save() || waybill.Tell());
    Bill("0000000000000T5", "T00000000000005", 4, 5);

    TIcmal& form = OpenReport<TIcmal>(25);
    form.xTrh__1->SetDate(Today());
    form.xTrh__2->SetDate(Today());
    form.xCari_kodu__1->SetText("120002");
    form.xCari_kodu__2->SetText("120002");
    // The invoice took 4 x 100 + 5 x 80 = 800. VAT is shown whole at 160, while the total loses
    // the withheld half: 800 + 160 - 80 = 880.
    CHECK_ROWS(
        ReportRows(RunReport(form), {1, 16, 17, 18}), "T00000000000005|800,00|160,00|880,00", "|800,00|160,00|880,00");
    form.xBelgeTipi->SetItemIndex(2);
    // What is left is 6 x 100 = 600, and its share of the withheld amount is 60: 600 + 120 - 60 =
    // 660. The shares 80 and 60 add up to the 140 of the waybill.
    CHECK_ROWS(
        ReportRows(RunReport(form), {1, 16, 17, 18}), "0000000000000T5|600,00|120,00|660,00", "|600,00|120,00|660,00");
    form.Free();
    Database().run("update tblsfatuprm set fat_altm2_varmi = 'H', fat_altm2_tanim = null");
    RefreshFatParams();
}

// Builds "not (total < 1200.5) or tag = kasa or date in (2 March)". Each term lets in a different
// document: F1 by its 2584, F4 by its tag, F2 by its date. F3 with 550 meets none of them.
static void Restrictions()
{
    // A tag hangs on a document by program and key, the key being number and customer together.
    TKorvanTag{"kasa"}.SaveOrUpdate({.program = {1, 1}, .key = {"F4", "000000000000000"}});
    TIcmal& form = March();
    form.mnNotParAc->Click();
    Restrict(form, "Genel Toplam", roLess, "1200,5");
    CHECK(!form.RaporBtn1->Enabled());  // the bracket is open
    form.tbParBitir->Click();
    Restrict(form, "Etiket", roEqual, "kasa", false);

    // Done by hand and not through Restrict, because the values come from a pick list and not from
    // Value1Edit.
    ChooseLine(*form.SahaLB, "Belge Tarihi");
    form.KisitTurCombo->UserSelect(roIn);
    // The list opens on its first date, so one step down reaches 2 March; space ticks it and Enter
    // accepts. The prepared answer has to exist before RehBtn1 opens the window.
    const TPreparedAnswers ticks({.Form = [](TForm& list) {
        for (const uint16_t key : {VK_DOWN, VK_SPACE})
            list.Key(key);
        list.Key(VK_RETURN);
        return true;
    }});
    form.RehBtn1->Click();
    form.AndOrRG->SetItemIndex(1);
    form.ButtonTamam->Click();
    // The picked date is kept in ISO form, whatever format the screen shows.
    CHECK(form.Data.rows.back().values == QStringList("2019-03-02"));
    CHECK_ROWS(ReportRows(RunReport(form), {1}), "F1", "F2", "F4", "");
    form.Free();
}

// A user-defined field needs a column in the extra table, a definition and a link to that table.
// All are in place before the form opens, because the form offers the field under its caption and
// document kind.
static void UserDefinedFieldsAndThePageHeader()
{
    RunAsProgram("alter table tblfatuirssahaek add column arac_1 text");
    Database().run("insert into tblurtyenialan (tip, alanadi, alantipi, baslik) values (4, 'ARAC', 1, 'Araç')");
    Database().run("insert into tblurtyenialantablo (tabloadi, tip, alanadi) values ('TBLFATUIRSSAHAEK_1', 4, 'ARAC')");
    Database().run("insert into tblfatuirssahaek (sube_kodu, ftirsip, fatirs_no, cari_kodu, arac_1) "
                   "values (0, '1', 'F3', 'R1', 'TIR')");
    Database().run("update tblsubeler set ticaretsicilino = '123', ticaretsiciliadresi = 'İzmir'");
    TIcmal& form = March();
    Restrict(form, "Araç(Satış Faturası)", roEqual, "TIR");
    BreakByCustomer(form);
    form.SirketAdi->SetItemIndex(2);
    // In a page header "&" starts a code, such as &C for the centre section, so the one in the
    // title must come out doubled.
    form.Baslik->SetText("A&R");
    TRaporForm& result = RunReport(form);
    // One customer with one document: heading, F3, subtotal and grand total.
    CHECK_ROWS(ReportRows(result, {1}), "R1", "F3", "", "");
    CHECK(result.RaporBook->PrintHeader().endsWith("123/İzmir&C \nA&&R"));
    form.Free();
}

// A component of another type ends in std::bad_cast. The name must exist on the form, as the
// result of FindComponent is dereferenced at once.
template <class T> static T& Part(TForm& form, const char* name) { return dynamic_cast<T&>(*form.FindComponent(name)); }

// For the sales group, from the first day of the month in which it runs.
static bool DescribeDraft(TForm& form)
{
    if (form.FindComponent("txtAciklama")) {
        Part<TKorEdit>(form, "txtAciklama").SetText("Bu ay");
        Part<TComboBox>(form, "cbYetkilendirme").UserSelect(tytGrupBazinda);
        for (const char* button : {"btnYetkiDuzenleme", "btnDinamikTarih", "btnOk"})
            Part<TButton>(form, button).Click();
    } else if (form.FindComponent("kaydet")) {
        auto& grid = Part<TGridControl>(form, "DataGrid");
        // Record 0 is the start date and record 1 the end date. SetValue alone does not stand for
        // an edit by the user, so OnEdited is called as well.
        for (const auto& [record, policy] : {std::pair{0, dtpFirstDayofMonth}, {1, dtpLastDayofYear}}) {
            grid.View().SetValue(record, grid.View().Cols(1), TRaporTaslakDinamikTarih::DatePolicyToString(policy));
            grid.OnEdited(&grid, record, &grid.View().Cols(1));
        }
        Part<TButton>(form, "kaydet").Click();
    } else {
        // The remaining window is the list of groups: space ticks the current one, Enter accepts.
        form.Key(VK_SPACE);
        form.Key(VK_RETURN);
    }
    return true;
}

// Saves the same query either for the group with moving dates or as a private draft with the fixed
// March dates, and returns its number. Customer like R% and tax office Şişli together leave only
// R2.
static int SavedDraft(bool forTheGroup)
{
    TIcmal& form = March();
    Restrict(form, "Cari Kodu", roLike, "R%");
    BreakByCustomer(form);
    form.OnSorguPCont->SelectPage(form.TabSheet1);
    form.txtVergiDairesi->SetText("Şişli");
    form.PdfPassWordEdit->SetText("gizli");
    const TPreparedAnswers answers({.Form = [&](TForm& window) {
        if (forTheGroup)
            return DescribeDraft(window);
        window.Type("Özel");
        Part<TButton>(window, "btnOk").Click();
        return true;
    }});
    form.Event([&] { form.btnSakla->Click(); });
    // Read before Free, which ends the form that holds it.
    const int number = form.ReportIncKeyNo;
    form.Free();
    return number;
}

// The drafts belong to the logged-in user and are run as the clerk: on screen, with an added
// filter, and straight into files.
static void Drafts(TBasisClass& clerk)
{
    const int shared = SavedDraft(true), secret = SavedDraft(false);
    // The PDF password typed on the form must not end up in the stored draft.
    CHECK(!TRaporTaslakEngine::AuthorisedDraft(shared).RapForDataOnSorgu().contains("gizli"));
    const SessionScope asClerk(&clerk);
    TIcmal& form = OpenReport<TIcmal>(25);
    form.TaslakIDForRaporCalistir(shared);
    CHECK(form.xTrh__1->Date().date().day() == 1 && form.txtVergiDairesi->Text() == "Şişli");
    // With the saved March dates this would list F2. The moving range, from the first of this
    // month to the end of the year, gives F6 instead.
    CHECK_ROWS(ReportRows(RunReport(form), {1, 18}), "R2|", "F6|6,00", "|6,00", "|6,00");
    form.Free();

    // The filter is added to the draft's own conditions and does not replace them: R1 is not at
    // the tax office Şişli, so nothing is found.
    CHECK(RunFreeReport(shared, R"({"FILTERS": [{"FIELDNAME": "CARI_KODU", "OPR": "EQ", "VALUE": "R1"}]})"));
    auto* filtered = dynamic_cast<TRaporForm*>(Screen().ActiveForm());
    // The report fills in the background; its rows and status text can be read after this wait.
    filtered->WaitForReport();
    CHECK(ReportRows(*filtered, {1}).isEmpty()
        && filtered->RaporStatus->SimpleText().startsWith("Gösterilecek kayıt bulunamadı."));
    filtered->Owner()->Free();

    const QTemporaryDir folder;
    const auto run = [&](int program, int draft, int kind, const char* name) {
        InvoiceModule()->RaporCalistir(clerk, 1, program, draft, kind, folder.filePath(name));
    };
    run(25, shared, rctExcel, "a.xlsx");
    run(25, shared, rctPdf, "a.pdf");
    CHECK(QFile(folder.filePath("a.xlsx")).size() > 0 && QFile(folder.filePath("a.pdf")).size() > 0);
    run(25, shared, rctWebReport, "a.json");
    QFile web(folder.filePath("a.json"));
    CHECK(web.open(QIODevice::ReadOnly));
    const QString result = QString::fromUtf8(web.readAll());
    for (const char* column : {R"({"name":"Belge No","type":"Text"})", R"({"name":"Tarih","type":"DateTime"})",
             R"({"name":"KDV","type":"Double"})"})
        CHECK(result.contains(column));
    // The private draft is refused to the clerk, and a draft of program 25 is refused to program
    // 35. Neither may leave a file behind.
    CHECK_RAISES(EKorvanWarning, run(25, secret, rctPdf, "b.pdf"));
    CHECK_RAISES(EKorvanWarning, run(35, shared, rctPdf, "b.pdf"));
    CHECK(!QFile::exists(folder.filePath("b.pdf")));
    // Without the export right every output kind is refused, the web report included. The right is
    // given back below, since later parts export from program 25 again.
    Database().run("update tblkullanprogp set excel_aktarim = 'H' where program_no = 25");
    for (const int kind : {rctExcel, rctPdf, rctWebReport})
        CHECK_RAISES(EKorvanWarning, run(25, shared, kind, "c"));
    CHECK(!QFile::exists(folder.filePath("c")));
    Database().run("update tblkullanprogp set excel_aktarim = 'E' where program_no = 25");
    TFaturaMainForm::End(clerk);
}

// The owner's column reaches another user's file; where it cannot be made, the caller gets no file and nobody a
// question.
static void OwnColumnOfADraft(TBasisClass& clerk)
{
    const int number = SavedDraft(true);
    const TRaporTaslakBilgi draft = TRaporTaslakEngine::AuthorisedDraft(number);
    // Column 3 of the report supplies the key that the query joins to CARI_KOD; AD comes back as
    // the extra column "Daire".
    const auto define = [&](const char* field) {
        TUserDefinedReportFieldsManager columns;
        columns.UserDefinedKeyFieldList = {{.ColumnUsedQuery = 3}};
        columns.ResultFields = {{.FieldName = "AD", .Caption = "Daire"}};
        columns.QueryText =
            QString("SELECT %1 AD FROM TBLANAHTARSAHALAR A JOIN CASABIT B ON B.CARI_KOD = A.XANAHTAR1").arg(field);
        draft.SaveCustomColumn(columns.Serialize(true));
    };
    int told = 0;
    // The comma expression counts the question and then answers it with OK.
    const TPreparedAnswers answers({.Question = [&](const QString&, int) { return told++, int(mrOk); }});
    const QTemporaryDir folder;
    const QString file = folder.filePath("a.xlsx");
    const auto run = [&] { InvoiceModule()->RaporCalistir(clerk, 1, 25, number, rctExcel, file); };
    // The query names a column that CASABIT lacks, so the run has to fail by exception, with no
    // file and no question.
    define("B.YOK");
    CHECK_RAISES(EKorvanWarning, run());
    CHECK(!QFile::exists(file) && told == 0);
    define("B.VERGI_DAIRESI");
    run();
    const TWorkbook read = TExcelWriter(file).Book;
    // Row 1 is the headings and row 2 the break for R2, so F6 stands in row 3. The added column
    // comes at 21.
    CHECK(read.ValueText(read.Sheets[0].Find(3, 1)) == "F6" && read.ValueText(read.Sheets[0].Find(3, 21)) == "Şişli");
    TFaturaMainForm::End(clerk);

    // On screen the same kind of trouble is milder: one message, the report without the column,
    // and the wizard still enabled so that the column can be made anew.
    draft.SaveCustomColumn("damaged");
    TIcmal& form = OpenReport<TIcmal>(25);
    form.TaslakIDForRaporCalistir(number);
    TRaporForm& result = RunReport(form);
    CHECK(told == 1 && result.RaporBook->GetTextRC(3, 1) == "F6" && result.Item("mnCustomColWizard")->Enabled);
    form.Free();
}

// Where orders are tracked, the entry form begins on their page, not on that of the number.
static void IntoTheDocument(const db::Login& company)
{
    Database().run("update tblsfatuprm set fat_siparis_takibi = 'E'");
    Database().run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi, aciklama) "
                   "values (0, '1', '000000000000077', '120001', current_date, 2, 'Aranan')");
    // The cached settings are dropped before the new login, so that this session sees order
    // tracking switched on.
    ForgetParamQueries();
    const auto user = LogIn({.user = "demo", .password = "demo"}, company);
    const SessionScope asUser(user.get());
    TRaporForm& result = RunReport(OpenReport<TIcmal>(25));
    // Row 2 is the first document under the headings; the text "Aranan" below confirms that it is
    // the one inserted here.
    result.Event([&] { result.RunLink(2, 1); });
    auto* entry = dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm());
    // Coming from a report, the form must show the document's own header page and hold the saved
    // document, not a new one.
    CHECK(entry && entry->SayfaKontrol->ActivePage() == entry->UstTS && !entry->GnlFat->IsYeni());
    CHECK(entry && QString(entry->GnlFat->Ust.Aciklama) == "Aranan");
    TFaturaMainForm::End(*user);
}

// The preview is no way round the right to export.
static void WithoutTheExportRight(const db::Login& company)
{
    // The right is withdrawn before the login, so the clerk's session starts without it. Nothing
    // restores it.
    Database().run("update tblkullanprogp set excel_aktarim = 'H' where modul_no = 1 and program_no = 35");
    const auto clerk = LogIn({.user = "memur", .password = "memur"}, company);
    const SessionScope asClerk(clerk.get());
    const QTemporaryDir folder;
    TIcmal& form = March(35);
    TRaporForm& result = RunReport(form);
    int told = 0;
    // The dialog would supply a file name if it were asked, so a missing file shows that the save
    // was refused. Kapat has to be clicked too, to close the preview.
    const TPreparedAnswers answers({.Form =
                                        [](TForm& preview) {
                                            Part<TButton>(preview, "PdfKaydet").Click();
                                            Part<TButton>(preview, "Kapat").Click();
                                            return true;
                                        },
        .Question = [&](const QString&, int) { return told++, int(mrOk); },
        .Dialog =
            [&](TCommonDialog& dialog) {
                dynamic_cast<TFileDialog&>(dialog).FileName = folder.filePath("a.pdf");
                return int(mrOk);
            }});
    result.Event([&] { result.Item("mnOnIzle")->Click(); });
    CHECK(told == 1 && !QFile::exists(folder.filePath("a.pdf")));
    TFaturaMainForm::End(*clerk);
}

int main()
{
    // All parts share this one database and build on each other's rows. AddDocuments comes first,
    // and the two parts that leave settings or rights changed come last.
    const db::TestDatabase database;
    const auto clerk = LogIn({.user = "memur", .password = "memur"}, database.login());
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddDocuments();
    Lists();
    PartlyBilledWaybills();
    WithheldVat();
    Restrictions();
    UserDefinedFieldsAndThePageHeader();
    Drafts(*clerk);
    OwnColumnOfADraft(*clerk);
    IntoTheDocument(database.login());
    WithoutTheExportRight(database.login());
    TFaturaMainForm::End(*session);
    return failures;
}
