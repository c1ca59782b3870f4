// Lines out of a workbook, typed into the wizard and pasted into it.
#include "module/core/session/tests/as_program.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/ui/import/tests/importing_user.h"
#include "platform/system/files.h"
#include "platform/ui/clipboard.h"

// Drives the line import wizard as a user would: each test opens a document form, feeds it rows
// from a workbook or the clipboard, and compares the lines in the form, or the rows and balances
// stored from it, with literal text. AtLines brings a form to line entry, ImportFields runs the
// wizard and checks the state of each row, while LinesOf and Stored flatten lines of the form or
// of sthar into one string. The tests share one demo database and run in the order given in main:
// IntoASavedDocument reopens the invoice that DroppedWorkbook has confirmed.
static QString LinesOf(const TGnlFatFrm& form)
{
    QStringList lines;
    for (const TGnlKalemPtr& line : form.GnlFat->FGnlKalemler.KlmList())
        lines +=
            QString("%1 %2 %3 %4").arg(line->STra_KOD).arg(line->STra_GCMIK).arg(line->STra_BF).arg(line->STra_KDV);
    return lines.join(" | ");
}

// The program number picks the kind of document: 1 is an invoice, 3 a waybill and 7 an order. The
// header number has to be in before the cursor goes to Kod, where lines begin.
static TGnlFatFrm& AtLines(TTypingUser& user, const char* number, int program = 1)
{
    TGnlFatFrm& form = *user.Open(program);
    form.Event([&] { form.SayfaKontrol->SelectPage(form.UstTS); });
    user.Header(number);
    user.Enter("Kod");
    return form;
}

static void DroppedWorkbook(TTypingUser& user)
{
    TGnlFatFrm& form = AtLines(user, "A00000000000101");
    // The titles stand in another order than the form's fields, so columns must be matched by
    // title. Row 0 has its price as text with a decimal comma, row 1 a quantity that is no number,
    // row 2 a code with an apostrophe, and row 3 a price of zero.
    const QString file = WorkbookOf({"Fiyat", "Kod", "Miktar"},
        {{"1.234,50", "STK-001", 2.0}, {80.0, "STK-003", "beş"}, {5.0, "YOK'", 1.0}, {0.0, "STK-005", 1.0}});
    form.Event([&] { form.OnDropFiles({file}); });
    TfrmKorExcelImport& wizard = *TfrmKorExcelImport::Open();
    PressNext(wizard);
    // One letter stands for each row: r waits, F is refused, + went in. The unknown code of row 2
    // still passes here, as it is found out when its line is entered.
    CHECK(States(wizard) == "rFrF" && !wizard.btnIleri->Enabled());
    TypeCell(wizard, *wizard.grdPreview, 1, "FMiktar", "5");
    TypeCell(wizard, *wizard.grdPreview, 3, "FFiyat", "10");
    user.told.clear();
    PressNext(wizard);
    // The run halts at row 2 and leaves row 3 waiting. The reason stands on the row and not in a
    // message, and ImportDataFlag must be down again although the import is unfinished.
    CHECK(States(wizard) == "++Fr" && user.told.isEmpty() && !form.ImportDataFlag);
    CHECK(Reason(wizard, 2).contains("stok", Qt::CaseInsensitive) && wizard.btnIleri->Enabled());
    CHECK(LinesOf(form) == "STK-001 2 1234.5 20 | STK-003 5 80 10");

    TypeCell(wizard, *wizard.grdPreview, 0, "FMiktar", "9");  // it went in, and does not again
    TypeCell(wizard, *wizard.grdPreview, 2, "FStokKodu", "STK-002");
    PressNext(wizard);
    CHECK(States(wizard) == "++++" && !wizard.btnIleri->Enabled());
    wizard.Close();
    ProcessMessages();
    form.Show();
    // The balance is written on confirming: 2,474 x 1.20 = 2,968.80, 400 x 1.10 = 440 and 10 x
    // 1.01 = 10.10.
    user.Totals();
    user.Confirm();
    // 2469 + 5 at 20 %, 400 at 10 %, 10 at 1 %
    CHECK(Value("select round(borc, 2)::text from cahar where belge_no = 'A00000000000101'") == "3418.90");
}

static void FastEntryAndPaste(TTypingUser& user)
{
    TGnlFatFrm& form = AtLines(user, "A00000000000102");
    // No Enter follows the 4, so the line is still in the editor when the wizard opens; it has to
    // be stored before the pasted ones.
    form.Type("STK-003\n4");  // goes in first
    form.Event([&] { form.DataImportWizardShow(); });
    TfrmKorExcelImport& wizard = *TfrmKorExcelImport::Open();
    wizard.rgSelection->SetItemIndex(isFastEntry);
    PressNext(wizard);
    TGridView& fields = wizard.grdAssign->View();
    // The quantity has to be ticked for the three pasted columns to be read as code, quantity and
    // price. Its row is found by title, so the fields may change places.
    for (int i = 0; i < fields.RowCount(); i++)
        if (fields.Text(i, fields.Cols(0)) == "Miktar")
            wizard.grdAssign->Toggle(i, *fields.FindCol("Selected"));
    PressNext(wizard);
    // Tabs part the columns and line ends the rows. Numbers are read with a decimal comma: 1,5
    // becomes 1.5.
    TClipboard::SetAsText("STK-002\t3\t240\nSTK-001\t1,5\t99,9\n");
    wizard.Click(*wizard.KorBitButton1);
    PressNext(wizard);
    CHECK(States(wizard) == "++" && LinesOf(form) == "STK-003 4 80 10 | STK-002 3 240 20 | STK-001 1.5 99.9 20");
    wizard.Close();
    ProcessMessages();
}

// Its columns are given by the names of the fields, whatever the form calls them.
static void ImportFields(
    TGnlFatFrm& form, const QStringList& fields, const std::vector<QVariantList>& rows, const char* refusal = nullptr)
{
    // The wizard runs twice. This first pass goes as far as the preview, just to translate field
    // names into the captions that the workbook needs as titles.
    form.Event([&] { form.DataImportWizardShow(); });
    TfrmKorExcelImport& wizard = *TfrmKorExcelImport::Open();
    wizard.rgSelection->SetItemIndex(isFastEntry);
    PressNext(wizard, 2);
    QStringList titles;
    for (const QString& name : fields)
        if (const TGridCol* column = wizard.grdPreview->View().FindCol(name))
            titles += column->Caption;
        else if (!name.startsWith('F'))  // a field of the company's own, by its title
            titles += name;
    wizard.Close();
    ProcessMessages();
    // A name with a capital F that the preview doesn't know adds no title, and so fails here
    // instead of shifting the columns of the workbook.
    CHECK(titles.size() == fields.size());

    form.Event([&] { form.DataImportWizardShow(WorkbookOf(titles, rows)); });
    TfrmKorExcelImport& again = *TfrmKorExcelImport::Open();
    PressNext(again, 2);
    // Without a refusal every row must go in; with one, every row must be refused for a reason
    // that holds the text. An empty text is part of any reason, so "" accepts whichever is given.
    for (int row = 0; row < int(rows.size()); row++)
        if (refusal ? States(again)[row] != 'F' || !Reason(again, row).contains(refusal) : States(again)[row] != '+')
            std::printf("%s, row %d: %s\n", qPrintable(fields.last()), row, qPrintable(Reason(again, row))), failures++;
    again.Close();
    ProcessMessages();
    form.Show();
}

static QString Stored(const char* number, const char* columns)
{
    // The columns go into the query as they are, so expressions work too. concat_ws skips nulls,
    // and the number must be given in full, as it is compared without padding.
    return Value(QString("select string_agg(concat_ws(' ', %1), ' | ' order by sira, sthar_gckod) from sthar"
                         " where fisno = '%2'")
                     .arg(columns, number));
}

static void UnitsAndValuesThatDoNotFit(TTypingUser& user)
{
    // One TN of STK-001 is worth 12/1 of its first unit, so the 24 entered with FCevrim 2 are
    // stored as 24 / 12 = 2, while the 5 in unit 1 stay 5.
    Run("update tblstsabit set olcu_br2 = 'TN', pay_1 = 12, payda_1 = 1 where stok_kodu = 'STK-001'");
    Parameter("farkli_birimden_giri = 'E', ek_alan = 'E'");
    TGnlFatFrm& form = AtLines(user, "A00000000000104");
    const QStringList units{"FStokKodu", "FMiktar", "FFiyat", "FCevrim"};
    ImportFields(form, units, {{"STK-001", 24.0, 10.0, 2.0}, {"STK-001", 5.0, 10.0, 1.0}, {"STK-002", 1.0, 10.0, 1.0}});
    ImportFields(form, units, {{"STK-002", 24.0, 10.0, 3.0}}, "STK-002");
    ImportFields(form, {"FStokKodu", "FMiktar", "FFiyat", "FEkalan1"}, {{"STK-002", 1.0, 10.0, QString(300, 'x')}}, "");
    // Neither the unit 3 of STK-002 nor the text of 300 characters may leave a line behind: three
    // rows remain, and they are stored before the document is confirmed.
    CHECK(Stored("A00000000000104", "trim_scale(sthar_gcmik)") == "2 | 5 | 1");
    Parameter("farkli_birimden_giri = 'H'");
}

// Who may not type prices gets those of the cards. A sheet that names another one is refused.
static void PricesThatAreClosed(TTypingUser& user)
{
    Parameter("sat_fiata_mud_etme = 'E'");
    TGnlFatFrm& form = AtLines(user, "A00000000000111");
    ImportFields(form, {"FStokKodu", "FMiktar"}, {{"STK-002", 3.0}});
    ImportFields(form, {"FStokKodu", "FMiktar", "FFiyat"}, {{"STK-002", 1.0, 5.0}}, "Fiyat");
    CHECK(LinesOf(form) == "STK-002 3 250 20");
    Parameter("sat_fiata_mud_etme = 'H'");
}

// What the sheet says is its user's, also where the customer gets it anyway; the rest he is offered.
static void IntoASavedDocument(TTypingUser& user)
{
    Parameter("sabiskmalbaz = 'E'");
    Run("update tblcasabit set iskonto_orani = 50");
    TGnlFatFrm& form = *user.Open(1);
    form.Type("A00000000000101\n");
    form.Event([&] { form.SayfaKontrol->SelectPage(form.KalemTS); });
    ProcessMessages();
    // One piece at 200 less 50 % is 100, or 120 with VAT. The balance keeps its 3418.90 until the
    // correction is confirmed, and is 3538.90 then.
    ImportFields(form, {"FStokKodu", "FMiktar", "FFiyat", "fIskontoValue1"}, {{"STK-002", 1.0, 200.0, 50.0}});
    const QString owed = "select round(borc, 2)::text from cahar where belge_no = 'A00000000000101'";
    CHECK(form.KalemSayisi() == 5 && Value(owed) == "3418.90");
    user.Totals();
    user.Confirm();
    CHECK(Value(owed) == "3538.90");
    CHECK(
        Value("select left(soyleyen, 8) from sthar where fisno = 'A00000000000101' and sthar_bf = 200") == "EEHHHHHH");
    Parameter("sabiskmalbaz = 'H'");
    // The discount has to go again, as later tests reckon with full prices.
    Run("update tblcasabit set iskonto_orani = 0");
}

// Goods that come back are taxed as they were sold: 400, a quarter of special tax and 10 % of VAT on both.
static void ReturnedGoods(TTypingUser& user)
{
    Run("insert into tblstokotvkodtra (otvkod, altlimit, ustlimit, oran) values ('D1', 0, 100000, 25);"
        "update tblstsabitek set b_yedek1 = 1, otvkod = 'D1' where stok_kodu = 'STK-003'");
    AtLines(user, "A00000000000109");
    user.Line("STK-003", "10", "100");
    user.Totals();
    user.Confirm();
    // The rate rises between sale and return, which tells the two apart: (400 + 100) x 1.10 = 550
    // by the old one, 600 x 1.10 = 660 by the new.
    Run("update tblstokotvkodtra set oran = 50");
    TGnlFatFrm& form = *user.Open(2);
    user.Header("A00000000000110");
    form.DocumentType->Set(ftIade);
    user.Enter("Kod");
    ImportFields(form, {"FStokKodu", "FMiktar", "FFiyat", "FIadeMlyt", "FIadeFatNo"},
        {{"STK-003", 4.0, 100.0, 40.0, "A00000000000109"}});
    user.Totals();
    user.Confirm();
    CHECK(Value("select trim_scale(alacak)::text from cahar where belge_no = 'A00000000000110'") == "550");
    Run("update tblstsabitek set b_yedek1 = 0, otvkod = null where stok_kodu = 'STK-003'");
}

static void BetweenWarehouses(TTypingUser& user)
{
    TGnlFatFrm& form = *user.Open(11);
    form.Type("T00000000000101\n");
    user.Enter("Kod");
    const QStringList fields{"FStokKodu", "FMiktar", "FFiyat", "FDepoKodu", "FGDKod"};
    // FDepoKodu is where the goods leave and FGDKod where they arrive. Each line is stored as two
    // rows, C for the way out and G for the way in, hence C1 G2 for the first.
    ImportFields(form, fields, {{"STK-001", 2.0, 10.0, 1.0, 2.0}, {"STK-002", 3.0, 10.0, 2.0, 1.0}});
    ImportFields(form, fields, {{"STK-001", 2.0, 10.0, 1.0, 1.0}}, "");
    ImportFields(form, fields, {{"STK-001", 2.0, 10.0, 1.0, 77.0}}, "");
    user.Totals();
    user.Confirm();
    CHECK(Value("select string_agg(sthar_gckod || depo_kodu, ' ' order by stok_kodu, sthar_gckod) from sthar"
                " where fisno = 'T00000000000101'")
        == "C1 G2 C2 G1");
}

static void NotesAndTicks(TTypingUser& user)
{
    Parameter("c_yedek3 = 'E', siphertes = 'E', stok_ayir = 'E'");
    TGnlFatFrm& order = AtLines(user, "S00000000000102", 7);
    const QStringList fields{"FStokKodu", "FMiktar", "FFiyat", "FSatirAcik1", "FSatirAcik7", "FKesinPlan", "FSB"};
    // The apostrophe has to reach the database unharmed, and the empty note of the second row must
    // stay empty.
    ImportFields(
        order, fields, {{"STK-001", 1.0, 5.0, "Mavi", "O'nun", "P", "S"}, {"STK-002", 1.0, 5.0, {}, "Yedi", "K", "B"}});
    ImportFields(order, fields, {{"STK-001", 1.0, 5.0, {}, {}, "X"}}, "K (");
    user.Totals();
    user.Confirm();
    CHECK(Value("select string_agg(concat_ws(' ', c_yedek6, sthar_sip_turu, aciklama1, aciklama7), ' | ' order by sira)"
                " from sipatra left join ssatirac on fatno = fisno and sirano = sira where fisno = 'S00000000000102'")
        == "P S Mavi O'nun | K B Yedi");
    Parameter("c_yedek3 = 'H', siphertes = 'H', stok_ayir = 'H'");
}

static void OrderLinesAndForeignPrices(TTypingUser& user)
{
    Run(ReadWholeFile(SuiteFolder() + "schema/showcase/showcase_orders_and_currencies.sql"));
    RunAsProgram(ReadWholeFile(SuiteFolder() + "schema/showcase/own_fields.sql"));
    Run("update tblurtyenialantablo set zorunlu = 'H' where alanadi = 'MUSTERIREF'");
    Run("update tblstokparam set esnekyap = 'E'");
    Run("insert into tblesnyapmas (yapkod, yapacik, yplndrstokkod) values ('B-M', 'Beyaz, Orta', 'TSR-001')");
    Parameter("mikkont = 'H', ssipmaz = 'E', sipkn = 'E', irssaklansin = 'E', irsaliyeparcalama = 'E'");
    // The session is opened after the scripts and parameters above, and the rest of the test works
    // in it. The block makes sure that both scopes and the second user are gone before ModulKapat
    // closes it.
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &user.session.Login());
    {
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        TTypingUser second{*session};
        TGnlFatFrm& order = AtLines(second, "S00000000000101", 7);
        // Fields of the company's own go by their titles. The second row ends before Ambalaj, and
        // its line is stored with Karton.
        ImportFields(order, {"FStokKodu", "FMiktar", "FFiyat", "Koli sayısı", "Ambalaj"},
            {{"STK-001", 10.0, 90.0, 2.0, "Palet"}, {"STK-001", 4.0, 95.0, 7.0}});
        second.Totals();
        second.Confirm();
        CHECK(Value("select string_agg(kolisayisi_6 || ambalaj_6, ' ' order by kolisayisi_6) from tblsipatrasahaek")
            == "2Palet 7Karton");

        TGnlFatFrm& waybill = AtLines(second, "I00000000000101", 3);
        ImportFields(waybill, {"FStokKodu", "FMiktar", "FFiyat", "FSiparisNo", "FSipSiraNo"},
            {{"STK-001", {}, {}, "S00000000000101", 2.0}, {"STK-001", 3.0, {}, "S00000000000101", 1.0}});
        CHECK(LinesOf(waybill) == "STK-001 4 95 20 | STK-001 3 90 20");
        second.Totals();
        second.Confirm();

        TGnlFatFrm& billed = AtLines(second, "A00000000000105");
        ImportFields(billed, {"FStokKodu", "FMiktar", "FFiyat", "FIrsaliyeNo", "FIrsSiraNo"},
            {{"STK-001", 2.0, 91.0, "I00000000000101", 2.0}});
        CHECK(Stored("A00000000000105", "irsaliye_no, stra_irskont, trim_scale(sthar_gcmik), trim_scale(sthar_bf)")
            == "I00000000000101 2 2 91");

        TGnlFatFrm& invoice = AtLines(second, "A00000000000103");
        ImportFields(
            invoice, {"FStokKodu", "FMiktar", "FFiyat", "FDovtip", "fDovFiyat"}, {{"STK-004", 1.0, {}, 1.0, 10.0}});
        CHECK(LinesOf(invoice) == "STK-004 1 423 0");  // at the buying rate of the day, 42.30

        // The command turns line entry into a grid for the next form, so the same import is tried
        // by that road as well.
        CHECK(second.Open(1)->Menus->Run("GridGrnmDeitir1"));
        ProcessMessages();
        TGnlFatFrm& inGrid = AtLines(second, "A00000000000106");
        CHECK(inGrid.IsLineGridActive());
        const QStringList variant{"FStokKodu", "FMiktar", "FFiyat", "FYapkod"};
        ImportFields(inGrid, variant, {{"TSR-001", 2.0, 70.0, "B-M"}});
        ImportFields(inGrid, variant, {{"TSR-001", 2.0, 70.0, "YOK"}}, "");
        CHECK(Stored("A00000000000106", "yapkod, trim_scale(sthar_bf)") == "B-M 70");
    }
    InvoiceModule()->ModulKapat(session);
}

int main()
{
    // The orders and currencies come last, as their scripts and parameters stay in the database.
    return WorkInDemo({DroppedWorkbook, FastEntryAndPaste, IntoASavedDocument, UnitsAndValuesThatDoNotFit,
        PricesThatAreClosed, ReturnedGoods, BetweenWarehouses, NotesAndTicks, OrderLinesAndForeignPrices});
}
