// Serials from the keyboard to the tables, and along with their goods through every document.
#include "module/core/format/dates.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/exports.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/parcel.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/stock/dialogs/serial_form.h"
#include "module/ui/framework/neighbours.h"
#include "platform/database/schema_files.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include <QDir>
#include <QScopeGuard>
#include <QTemporaryFile>

using TSerialWork = std::function<void(TSeriFrm&)>;
// Set in main from the test database, which outlives all the roads; InParcels reads it to add its
// parcel.
static const db::Login* company = nullptr;
// It grows until Heard empties it or a road clears it, so words from an earlier step stay in it
// and could satisfy a later check. Roads clear it where only the next step may answer.
static QStringList told;                                        // what boxes have said
// Each entry serves one opening: Answers takes it out before running it. A window that opens
// without an entry only leaves its name in told.
static std::map<QString, std::function<void(TForm&)>> windows;  // what the user does in them, by name

// Stands in for the user at modal windows and message boxes. The program calls back into it while
// it is still handling a key or a click, so the work for a window must be registered before the
// step that opens it.
static TAnswers Answers()
{
    TAnswers answers;
    answers.Form = [](TForm& box) {
        if (const auto* text = dynamic_cast<TWinControl*>(box.FindComponent("memAciklama")))
            told += text->Text();
        // Taking the entry out before it runs lets the work register another one under the same
        // name, for the next window of that kind. OfOrders does this for its second line. The
        // running function stays alive in the extracted node.
        if (auto work = windows.extract(box.Name()))
            work.mapped()(box);
        else
            told += box.Name();
        // A window whose work sets no result counts as accepted. A result that is already there is
        // kept, such as the one that leaving the empty row gives in In.
        if (!box.ModalResult)
            box.ModalResult = mrOk;
        return true;
    };
    answers.Question = [](const QString& text, int kind) {
        told += text;
        // Notices get OK and questions get Yes, but for two texts. ShelfLives needs the No to
        // 05.04.2016, because after it the cursor has to wait for another date.
        return !IsQuestion(kind) ? mrOk
            : text.contains("Belge silinsin mi") || text.contains("05.04.2016")
            ? mrNo
            : mrYes;
    };
    return answers;
}

// Checks and empties told in one go, so two calls in a row can't both find the same words:
// anything to be checked together must be looked for before the second call. On a miss it prints
// what was heard and gives false.
static bool Heard(const char* words)
{
    const QString all = std::exchange(told, {}).join('|');
    return all.contains(words) || (std::printf("heard: %s\n", qPrintable(all)), false);
}

static TStringGrid& GridOf(TForm& form, const char* name)
{
    // The cast is to a reference, so a component that is no grid throws std::bad_cast instead of
    // handing a null pointer to the caller.
    return dynamic_cast<TStringGrid&>(*form.FindComponent(name));
}
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Works the real entry form by keys, as a user would. The constructor opens a document, Line and
// ChangeFirstLine fill it, and Confirm takes it through the totals. A new clerk first closes the
// active forms, so a road goes on only with its latest clerk. Giving a stored number again opens
// that document for correction.
struct TClerk {
    using TFields = QHash<QString, QString>;  // the others keep what they have
    TGnlFatFrm* form = nullptr;

    TClerk(TAltFat kind, const char* number, const TFields& header)
    {
        // Messages are processed after each closing, so that one form is done with before the next
        // is asked to close.
        while (InvoiceModule()->CloseActiveModulForm(NeededSession()))
            ProcessMessages();
        const TProgramNo program = KindProgram(kind);
        // The local transfer is created directly; the other kinds are opened by the module and
        // program number that belong to them.
        if (kind == afLokalDepo)
            TGnlFatFrm::FormOlustur(nullptr, kind);
        else
            InvoiceModule()->OpenModulProgram(NeededSession(), program.module, program.program);
        ProcessMessages();
        // The opened form is not returned, so it is picked up as the active one, after the
        // messages that bring it forward have run.
        form = dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm());
        Press(QString(number) + '\n');
        Through(header);
    }
    QString At() const { return form->ActiveControl() ? form->ActiveControl()->Name() : QString(); }
    void Press(const QString& keys) const
    {
        form->Type(keys.toUtf8().constData());
        // Runs until no message is left, because one key can post further messages, and the next
        // step must see the focus and values they lead to.
        while (ProcessMessages()) {
        }
    }
    void Through(const TFields& fields) const  // with Enter to the stock field
    {
        // The header and line fields are found by the name of the focused control, so their order
        // doesn't matter to callers. A field that is not given gets a bare Enter. The limit of 30
        // ends the walk when a form refuses to go on, which Contract relies on to see that Kod is
        // not reached.
        for (int i = 0; i < 30 && At() != "Kod"; i++)
            Press(fields.value(At()) + '\n');
    }
    void Serials(const TSerialWork& work) const
    {
        // Nothing runs here: the work waits for the next serial window. The cast to a reference
        // throws if a form of another class comes under that name.
        windows["SeriFrm"] = [work](TForm& window) { work(dynamic_cast<TSeriFrm&>(window)); };
    }
    // Enters one line and walks on until the stock field has the focus again. An empty stock code
    // keeps the stock of the line that is already shown, which is how existing lines are changed.
    void Line(const char* stock, const char* quantity, const TSerialWork& work = {}, TFields fields = {}) const
    {
        if (work)
            Serials(work);
        // These two replace entries of the same name, so the quantity must come as its own
        // argument and the price is 50 for each line entered here, corrected ones included.
        fields.insert({{"Miktar", quantity}, {"Fiyat", "50"}});
        Press(QString(stock) + '\n');
        Through(fields);
        // An entry that is still there means that the serial window never opened. It is erased at
        // the same time, so it can't answer a window of a later line.
        CHECK(!windows.erase("SeriFrm"));
    }
    void ChangeFirstLine(const char* quantity, const TSerialWork& work) const
    {
        form->Key(VK_HOME, ssCtrl);
        Line("", quantity, work);
    }
    void Confirm() const
    {
        // F5 leads to the totals, and the messages have to run before their button can be found.
        // The second loop lets the saving, and whatever it asks, finish before the caller looks at
        // the database.
        form->Key(VK_F5);
        while (ProcessMessages()) {
        }
        CHECK(TypeInto("ToplamOKBtn", "\n"));
        while (ProcessMessages()) {
        }
    }
};
static const TClerk::TFields kCustomer{{"CariKod", "120001"}}, kSupplier{{"CariKod", "320001"}};

// Compares the serials of a document with a text such as "C1 N2=1 C1 P1=7": direction and
// warehouse, serial, quantity. Lines that use the same serial are summed, and C sorts before G.
// The 0 before the number keeps 101 from matching 1101.
static void Moved(const char* document, const char* expected)
{
    Expect(document,
        "select string_agg(concat(gckod,depokod,' ',seri_no,'=',trim_scale(miktar)),' ' order by gckod,seri_no) from "
        "(select gckod,depokod,seri_no,sum(miktar) miktar from seritra where miktar<>0 and belgeno like '%0"
            + QString(document) + "' group by 1,2,3) s",
        expected);
    // Each line has serials for its quantity, in its warehouse and under its number; none stands without a line.
    Expect(document,
        "select count(*) from (select * from sthar where stok_kodu like 'TKP%') h full join (select stra_inc,depokod,"
        "belgeno,sum(miktar) miktar from seritra group by 1,2,3) s on (s.stra_inc,s.depokod,s.belgeno)=(h.inckeyno,"
        "h.depo_kodu,h.fisno) where coalesce(s.miktar,0)<>coalesce(h.sthar_gcmik,0)",
        "0");
}

// What a waybill says of the serials that went on with its invoices, each named by theirs.
static void PassedOn(const char* what, const char* expected)
{
    Expect(what,
        "select string_agg(concat(seri_no,'=',trim_scale(miktar),'/',trim_scale(aktarilan_miktar)),' ' order by"
        " seri_no,aktarilan_miktar) from seritra t where belgetip='N' and belgeno like '%0401' and exists (select from"
        " seritra s where s.parent_id=t.inckeyno and s.seri_no=t.seri_no and s.miktar=t.aktarilan_miktar)",
        expected);
    // The first query shows only rows that have a matching successor. Counting the = signs gives
    // the number of rows expected, so a row of this type without a successor, or one of another
    // document, is found too. An empty text means none at all.
    Expect(what, "select count(*) from seritra where belgetip='N'", QString::number(QString(expected).count('=')));
}

static void Fifo(TSeriFrm& window) { window.Click(*window.tbFIFOSeri); }

// Brings in the stock on which the later roads draw: nine single serials, 25 pieces in lots, and
// two automatic numbers. The first line fills its nine in four ways: N1 and N2 typed, N3 and N4
// pasted, N5 to N8 generated, N9 imported.
static void In()
{
    const TClerk user(afAFat, "101", kSupplier);
    user.Line("TKP-001", "9", [](TSeriFrm& window) {
        window.Type("n1\nN1\nN2\n");  // the second is refused and typed over
        // Columns are parted by tabs. The last value of the first row is a barcode that belongs to
        // N3 alone; Out later types it in the stock field and gets that serial.
        TClipboard::SetAsText("N3\t\t1\t\t\t\t869001\nN4\n");
        window.Key('V', ssCtrl);
        // Four of nine serials are there, so the window must refuse to close and say that the
        // quantities are not equal.
        CHECK(!window.CloseQuery() && Heard("eşit değil"));
        window.SeriSheet->SelectPage(window.tsOtoSeri);
        window.Ondeger->SetFocus();
        // Prefix N, first number 5 and four pieces make N5 to N8, which brings the count to eight.
        window.Type("N\n5\n\n4\n\n\n");

        QTemporaryFile file(QDir::tempPath() + "/XXXXXX.csv");
        file.open();
        file.write("Seri No;Miktar\nN9;1\nN1;1\n");
        // Closing writes the rows out before the import reads them. The file itself stays until
        // the variable goes out of scope, so the import has to run inside this function.
        file.close();
        // Registered while the serial window is still being worked, as the import opens from
        // within it.
        windows["frmKorExcelImport"] = [](TForm& import) {
            for (int page = 2; page <= 3; page++)  // the second row is there already, and refused
                import.Click(dynamic_cast<TControl&>(*import.FindComponent("btnIleri")));
            import.Close();
        };
        window.DataImportWizardShow(file.fileName());
    });
    user.Line("TKP-002", "25", [](TSeriFrm& window) {
        window.SeriSheet->SelectPage(window.tsOtoSeri);
        window.Ondeger->SetFocus();
        // Lots of 10 for a quantity of 25 give P1=10, P2=10 and P3=5: the last one takes the rest.
        window.Type("P\n1\n\n\n10\n\n");
        // P1 and P3 get a date and P2 stays without one. Out depends on this: 12 pieces by first
        // expiry take all 5 of P3, which ends in 2027, then 7 of P1, and leave the undated P2
        // alone.
        for (const auto& [row, date] : {std::pair{1, "31122029\n"}, {3, "30062027\n"}}) {
            window.cgSeri->SelectAndFocusCell(row, TSeriFrm::cExpiry);
            window.Type(date);
        }
        window.cgSeri->SelectAndFocusCell(4, TSeriFrm::cSerial);  // the empty row
        window.Type("\n");
        CHECK(window.ModalResult != mrNone);
    });
    // The window must come up with its two numbers filled in, as this stock numbers itself.
    user.Line("TKP-003", "2", [](TSeriFrm& window) { CHECK(window.cgSeri->DataRowCount() == 2); });
    user.Confirm();
    // The numbers carry the current year, so the expected text is put together from today's date.
    const QString automatic = "G1 BO" + QString::number(YearOfDate(Today())) + "00000";
    Moved("101",
        qPrintable(automatic + "1=1 " + automatic
            + "2=1 G1 N1=1 G1 N2=1 G1 N3=1 G1 N4=1 G1 N5=1 G1 N6=1 G1 N7=1 G1 N8=1 G1 N9=1 G1 P1=10 G1 P2=10 G1 P3=5"));
}

// Sells by expiry, by barcode and by hand. The third line ends without a serial, so the totals
// must refuse the document and leave it marked Y, until a second clerk opens it and mends that
// line.
static void Out()
{
    const TClerk user(afSFat, "201", kCustomer);
    user.Line("TKP-002", "12", [](TSeriFrm& window) { window.Click(*window.tbFEFOSeri); });
    user.Line("869001", "1", [](TSeriFrm& window) { CHECK(window.cgSeri->Cells(TSeriFrm::cSerial, 1) == "N3"); });
    user.Line("TKP-001", "1", [](TSeriFrm& window) {
        // N3 is already taken by the line before, so it has no balance left, although nothing has
        // been confirmed yet.
        window.Type("N3\n");
        CHECK(window.lblUyari->Caption().contains("bakiyesi"));
        window.SeriSheet->SelectPage(window.tsOtoSeri);
        window.Ondeger->SetFocus();
        // N77 never came in, so the generated row is turned down and the line is left empty.
        window.Type("N\n77\n\n\n\n\n");
        CHECK(window.lblUyari->Caption().startsWith("1 satır alınmadı. İlki: N77"));
    });
    user.Confirm();
    CHECK(Heard("Seri numarası girilmemiş"));
    Expect("not saved", "select update_kodu from fatuirs where fatirs_no like '%201'", "Y");

    const TClerk again(afSFat, "201", kCustomer);
    again.form->KalemIlerle(1, 1);
    again.Line("", "1", [](TSeriFrm& window) {
        windows["RehFrm"] = [](TForm& picker) {
            // One heading and eight serials: nine came in, and N3 is on this document already. One
            // step down from N1 is N2.
            CHECK(GridOf(picker, "RehGrid").RowCount() == 9);
            picker.Key(VK_DOWN);
            picker.Key(VK_SPACE);
        };
        window.Key(VK_F2, ssCtrl);
    });
    again.Confirm();
    Moved("201", "C1 N2=1 C1 N3=1 C1 P1=7 C1 P3=5");
    ShowSeriInfo("TKP-001", "N2");
}

// Cancels a stored document without its form. The number is needed in full, with its leading
// zeros, and the program of its kind is in force during the call.
static void Cancel(TAltFat kind, const char* number)
{
    TSampleDocument d(kind);
    const ProgramScope program(KindProgram(kind));
    CHECK((d.Load(number) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
}

// Invoices a part of waybill 401: the first line holds the single serials and the second the lots.
// Two calls use it up, 1 and 2 of the 3 singles, 4 and 4 of the 8 pieces.
static void InvoicePart(const char* number, double singles, double lots)
{
    TSampleDocument waybill(afSIrs);
    CHECK(waybill.Load("000000000000401"));
    waybill.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = singles;
    waybill.fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = lots;
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo wanted = number, slip;
    TXQuery q;
    CHECK(waybill.fat.IrsParcali_Fat(afSFat, wanted, &next, Today(), slip, q) || waybill.Tell());
}

// Follows serials through a transfer, a waybill, its invoices, a return and the cancellations.
// Each step counts on the stock that the one before left behind, so the expected texts change with
// any change of order.
static void Along()
{
    // A transfer writes each serial twice, out of warehouse 1 and into 2. First in, first out
    // gives N1 and N4, since Out has sold N2 and N3.
    const TClerk transfer(afLokalDepo, "301", {});
    transfer.Line("TKP-001", "2", Fifo, {{"GDKod", "2"}});
    transfer.Confirm();
    Moved("301", "C1 N1=1 C1 N4=1 G2 N1=1 G2 N4=1");

    const TClerk correction(afLokalDepo, "301", {});
    correction.ChangeFirstLine("1", [](TSeriFrm& window) { window.Key(VK_DELETE); });
    Moved("301", "C1 N1=1 C1 N4=1 G2 N1=1 G2 N4=1");  // until the totals are confirmed
    correction.Confirm();
    Moved("301", "C1 N4=1 G2 N4=1");

    const TClerk waybill(afSIrs, "401", kCustomer);
    // N4 now lies in the other warehouse, so the next ones are N1, N5 and N6. Of the lots, P1 has
    // 3 left after the sale of 7, and P2 gives the other 5.
    waybill.Line("TKP-001", "3", Fifo);
    waybill.Line("TKP-002", "8", Fifo);
    waybill.Confirm();
    Moved("401", "C1 N1=1 C1 N5=1 C1 N6=1 C1 P1=3 C1 P2=5");

    InvoicePart("000000000000501", 1, 4);
    Moved("501", "C1 N1=1 C1 P1=3 C1 P2=1");
    const TClerk first(afSFat, "501", kCustomer);  // takes another serial of the waybill
    // N1 goes back to the waybill in exchange for N6, which is why the second invoice gets N1 and
    // N5.
    first.ChangeFirstLine("1", [](TSeriFrm& window) { window.Type("N6\n"); });
    first.Confirm();
    Moved("501", "C1 N6=1 C1 P1=3 C1 P2=1");
    InvoicePart("000000000000502", 2, 4);
    // Opened and confirmed without a change: the serials must stay as the conversion gave them.
    TClerk(afSFat, "502", kCustomer).Confirm();
    Moved("502", "C1 N1=1 C1 N5=1 C1 P2=4");
    // In each pair the first number is what the waybill still holds and the second what was passed
    // on. P2 stands twice because its 5 pieces went to two invoices, 1 and 4.
    PassedOn("in parts", "N1=0/1 N5=0/1 N6=0/1 P1=0/3 P2=0/1 P2=0/4");
    QStringList shown;
    const TClerk kept(afSIrs, "401", kCustomer);
    for (int line = 0; line < kept.form->KalemSayisi(); line++) {
        // Registered anew for each line, since an entry is used up by one window. The window must
        // show the quantities that were passed on, although the waybill rows themselves now hold
        // 0.
        kept.Serials([&](TSeriFrm& window) {
            for (int row = 1; row <= window.cgSeri->DataRowCount(); row++)
                shown += window.cgSeri->Cells(TSeriFrm::cSerial, row) + '='
                    + window.cgSeri->Cells(TSeriFrm::cQuantity, row);
        });
        kept.form->Extras->ShowSerials(*kept.form->GnlFat->FGnlKalemler.GetKalem(line));
    }
    shown.sort();  // serials have no order of their own
    CHECK(shown.join(' ') == "N1=1,000 N5=1,000 N6=1,000 P1=3,000 P2=1,000 P2=4,000");

    // The customer brings back N2 from sale 201. FromTheMenus later counts on it: two in, one out,
    // one left.
    const TClerk back(afAFat, "601", {{"CariKod", "120001"}, {"Tipi", "İade"}});
    back.Line("TKP-001", "1", [](TSeriFrm& window) { window.Type("N2\n"); }, {{"IadeMlyt", "40"}});
    back.Confirm();
    Moved("601", "G1 N2=1");

    Cancel(afSFat, "000000000000501");
    Moved("401", "C1 N6=1 C1 P1=3 C1 P2=1");
    Cancel(afSFat, "000000000000502");
    Moved("401", "C1 N1=1 C1 N5=1 C1 N6=1 C1 P1=3 C1 P2=5");
    PassedOn("taken back", "");

    TSampleDocument whole(afSIrs);
    TFaturaDocNumber next(&whole.errors);
    TGnlFatNo number = "503";
    // Here the whole waybill becomes the invoice and is not kept, so its serials move over and no
    // passed-on rows may remain.
    CHECK((whole.Load("000000000000401") && whole.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
        || whole.Tell());
    Moved("503", "C1 N1=1 C1 N5=1 C1 N6=1 C1 P1=3 C1 P2=5");
    PassedOn("a waybill that is not kept", "");
    Cancel(afLokalDepo, "000000000000301");
    Moved("301", "");
}

static void Finding()
{
    const TClerk purchase(afAIrs, "701", kSupplier);
    purchase.Line("TNR-001", "1");
    CHECK(Heard("Kolay alevlenir"));
    // Puts a function in place of the label printing, so that the menu item can be checked by what
    // lands in told. The plus turns the lambda into a plain function pointer.
    RegisterExport(
        "FaturaDizayn", "RiskliMalzemeBasim",
        +[](TBasisClass&, int, const QString& stock, const QString&, QString&) { told += "label of " + stock; });
    CHECK(purchase.form->Menus->Run("RiskliMalzemeEtiketBasm1") && Heard("label of TNR-001"));
    windows["frmMuavinKart"] = [](TForm& cards) { cards.Type("99"); };
    purchase.Line("VIT-001", "1");
    purchase.Confirm();
    // The line must be stored under the auxiliary card that was picked, not under the VIT-001 that
    // was typed.
    Expect("auxiliary", "select max(stok_kodu) from sthar where fisno like '%701'", "VIT-0012");

    Run("update tblsfatuprm set eksi_bakiye_gosterim='E', ekside_cikma='H'");
    RefreshFatParams();
    const TClerk sale(afSFat, "801", kCustomer);
    sale.Line("STK-001", "2");
    sale.Line("STK-002", "3");
    // The parameter changes between entry and confirmation: the lines go in under one setting, and
    // the totals must judge them by the other and stop the document. Sale 802 then shows that
    // goods which were bought still pass.
    Run("update tblsfatuprm set ekside_cikma='E'");
    RefreshFatParams();
    told.clear();
    TClerk(afSFat, "801", kCustomer).Confirm();
    CHECK(Heard("GridBox"));
    Expect("stopped", "select update_kodu from fatuirs where fatirs_no like '%801'", "Y");

    const TClerk covered(afSFat, "802", kCustomer);  // one was bought
    covered.Line("VIT-0012", "1");
    covered.Confirm();
    Expect("sold", "select count(*) from cahar where belge_no like '%802'", "1");
}

static void FromTheMenus()
{
    Run("update tblsfatuprm set eksi_bakiye_gosterim='H', ekside_cikma='H'");
    RefreshFatParams();
    const TClerk user(afSFat, "901", kCustomer);
    TFormMenus& menus = *user.form->Menus;
    CHECK(menus.Run("tbFullSearch"));
    auto& search = dynamic_cast<TForm&>(*user.form->FindComponent("frmHizliStokGet"));
    dynamic_cast<TWinControl&>(*search.FindComponent("edtStokAdi")).SetText("koltu");
    search.Key(VK_RETURN);
    GridOf(search, "StrGrdHizliGrid").DblClick();
    search.Close();
    // Types nothing; it only lets the messages of the double click and the closing run, so that
    // the line is there to be checked.
    user.Press("");
    CHECK(user.form->KalemSayisi() == 1 && user.form->GnlFat->FGnlKalemler.GetKalem(0)->STra_KOD == "STK-002");

    user.Press("TKP-001\n");
    QString seen;
    windows["SeriBakForm"] = [&](TForm& list) { seen += GridOf(list, "SeriBakGrid").Rows(1).join(' '); };
    windows["DepRehFrm"] = [&](TForm& list) { seen += " | " + GridOf(list, "Depo_Grid").Cells(7, 2); };
    windows["FiyatRehFrm"] = [](TForm& list) { GridOf(list, "FiyatListesi").MoveTo(4, 2); };
    // The first list shows N2 with 2 in, 1 out and 1 left. The second shows 5 in the warehouse:
    // N2, N4, N7, N8 and N9.
    CHECK(menus.Run("SeriBakIz") && menus.Run("DepoBakiyeleri") && seen == "N2 2,000 1,000 1,000 | 5,000");
    CHECK(menus.Run("FiyatListesi1") && user.form->Fiyat->AsFloat() == 27900);
    // No work is registered for the serial window, so it is accepted empty. The menu item then has
    // to find the serials, N2 and N4.
    user.Through({{"Miktar", "2"}});  // leaves the window without serials
    CHECK(menus.Run("FFOyagreseriolutur1"));
    user.Confirm();
    Moved("901", "C1 N2=1 C1 N4=1");
}

// Automatic serials follow a changed quantity; a correction hands serials from one line to the next.
static void Corrections()
{
    const TClerk receipt(afAFat, "1001", kSupplier);
    receipt.Line("TKP-003", "2", [](TSeriFrm&) {});
    // The quantity goes up from 2 to 4 and down to 1; the number of rows has to follow both ways,
    // and the window must agree to close.
    for (const int quantity : {4, 1})
        receipt.ChangeFirstLine(qPrintable(QString::number(quantity)),
            [=](TSeriFrm& window) { CHECK(window.cgSeri->DataRowCount() == quantity && window.CloseQuery()); });

    const TClerk sale(afSFat, "1002", kCustomer);
    sale.Line("TKP-001", "2", Fifo);
    sale.Confirm();
    Moved("1002", "C1 N7=1 C1 N8=1");
    const TClerk correction(afSFat, "1002", kCustomer);
    // Deleting the first row gives N7 back and keeps N8. The new line then gets N7 and N9: a
    // serial freed in this correction must be on offer before the correction is saved.
    correction.ChangeFirstLine("1", [](TSeriFrm& window) { window.Key(VK_DELETE); });
    correction.form->Key(VK_F8);
    correction.Line("TKP-001", "2", Fifo);
    correction.Confirm();
    Moved("1002", "C1 N7=1 C1 N8=1 C1 N9=1");
    Cancel(afSFat, "000000000001002");
}

// A lot that is put right on its receipt stays what it was on the sale: somebody has to hear of that.
static void RenamedLot()
{
    const TClerk receipt(afAFat, "1004", kSupplier);
    receipt.Line("TKP-002", "5", [](TSeriFrm& window) { window.Type("Q1\n\n5\n"); });
    receipt.Confirm();
    const TClerk sale(afSFat, "1005", kCustomer);
    sale.Line("TKP-002", "2", [](TSeriFrm& window) { window.Type("Q1\n\n2\n"); });
    sale.Confirm();
    told.clear();
    const TClerk correction(afAFat, "1004", kSupplier);
    correction.ChangeFirstLine("5", [](TSeriFrm& window) { window.Type("Q2\n"); });
    correction.Confirm();
    // Q1 has no receipt any more, yet 2 pieces of it were sold; the message has to name the lot,
    // the surplus and the sale.
    CHECK(Heard("Q1 lotundan (TKP-002) girenden 2 fazla çıkmış: 000000000001005"));
    Cancel(afSFat, "000000000001005");
    Cancel(afAFat, "000000000001004");
}

// The refusal at the totals leads to the line; the menu mends it. A change of nothing but serials is a change.
static void Afterwards()
{
    const TClerk sale(afSFat, "1003", kCustomer);
    // The window that the feed opens is left empty, so the line reaches the totals without a
    // serial.
    sale.Serials([](TSeriFrm&) {});
    CHECK(sale.form->Feed->Add({{"TKP-002", 1}}));
    // N8 is typed where a stock code belongs; the serial itself has to lead to its stock, TKP-001.
    sale.Line("N8", "1", [](TSeriFrm&) {});
    sale.Confirm();
    CHECK(Heard("Seri numarası girilmemiş"));
    CHECK(sale.form->retSeriNo.isEmpty() && sale.form->Menus->Run("FFOyagreseriolutur1"));
    sale.form->KalemGetir(1, false);
    sale.Serials([](TSeriFrm& window) { window.Type("N9\n"); });
    // Enter on an unchanged quantity opens the serial window again, so the typed N9 is the only
    // thing that differs when the document is confirmed.
    sale.form->Miktar->SetFocus();
    sale.Press("\n");
    sale.Confirm();
    Moved("1003", "C1 N9=1 C1 P2=1");
    Cancel(afSFat, "000000000001003");
}

// Turns an order into a warehouse issue and into a transfer. With the windows left empty the
// conversion must fail and leave the order fit to be loaded again; with serials given it must go
// through.
static void OfOrders()
{
    for (const TAltFat kind : {afAmbarC, afLokalDepo}) {
        const char* order = kind == afAmbarC ? "000000000001101" : "000000000001102";
        TSampleDocument d(afSSip);
        const ProgramScope program(KindProgram(afSSip));
        d.Head(order);
        d.Line("TKP-001", 1, 50);
        d.Line("TKP-001", 1, 60);
        CHECK(d.Save() || d.Tell());
        for (const bool gives : {false, true}) {
            TSampleDocument source(afSSip);
            CHECK(source.Load(order));
            source.fat.Ust.CikisYeri = 'F';
            for (const TGnlKalemPtr& line : source.fat.FGnlKalemler.KlmList())
                line->Gir_Depo_Kodu = 2;
            const auto fifo = [](TForm& window) { Fifo(dynamic_cast<TSeriFrm&>(window)); };
            // There are two lines of the same stock, each with its own window. The first work
            // registers the second, which must offer N8, as N7 is taken by the line before it.
            windows["SeriFrm"] = [&](TForm& first) {
                if (gives)
                    fifo(first), windows["SeriFrm"] = fifo;
            };
            TFaturaDocNumber next(&source.errors);
            const auto convert = kind == afAmbarC ? &TGnlFat::Sip_Ambar : &TGnlFat::Sip_DepTrans;
            CHECK((source.fat.*convert)(kind, order, &next, Today(), {}, true, TLineExtras::AskSerialsOf) == gives
                || source.Tell());
            CHECK(gives || source.errors.HataMesajiGetir().contains("Seri numarası girilmemiş"));
        }
        // Skips the eleven leading zeros, so 000000000001101 is compared as 1101. The new document
        // bears the number of its order.
        Moved(order + 11, kind == afAmbarC ? "C1 N7=1 C1 N8=1" : "C1 N7=1 C1 N8=1 G2 N7=1 G2 N8=1");
        Cancel(kind, order);
    }
}

// The text of a document brings its serials back. Whichever statement of that save fails, no serial stays behind.
static void RestoredWithFailures()
{
    const TClerk sale(afSFat, "1201", kCustomer);
    sale.Line("TKP-001", "2", Fifo);
    sale.Confirm();
    TSampleDocument saved;
    CHECK(saved.Load("000000000001201"));
    const QString json = saved.fat.FaturaToJson(false);
    Cancel(afSFat, "000000000001201");

    const QString rows = "select (select count(*) from seritra)||' '||(select count(*) from sthar)",
                  before = Value(rows);
    int refused = 0;
    // Each round lets a later statement fail. The highest number of statements seen so far moves
    // the end of the loop along, and it stops after a round whose failing statement lies beyond
    // the last one.
    for (size_t failing = 1, calls = 1; failing <= calls + 1; failing++) {
        // Made afresh from the text in each round, so that a half-finished save can't influence
        // the next attempt.
        const auto document = TGnlFat::JsonToFatura(json, false);
        THataForm errors;
        document->FHata = &errors;
        document->ToplamOlustur();
        TFaturaDocNumber next(&errors);
        bool done = false;
        try {
            const db::ServerCalls server{int(failing)};
            // Runs when the save throws as well, and before the server object it reads is
            // destroyed.
            const auto counted = qScopeGuard([&] { calls = std::max(calls, server.texts.size()); });
            done = document->HesaplaraIsle(&next);
        } catch (const std::exception&) {
        }
        if (done) {  // a block is tried again row by row, and what follows the commit undoes nothing
            Moved("1201", "C1 N7=1 C1 N8=1");
            Cancel(afSFat, "000000000001201");
        } else
            refused++;
        // Holds after both outcomes: a failed save must leave no rows, and a successful one has
        // just been cancelled.
        Expect("after a failure", rows, before);
    }
    // Makes sure that the failures did reach the save; without it, a loop in which nothing was
    // refused would pass.
    CHECK(refused > 10);
}

// A document of a contract opens again; a contract of the other side takes only returns.
static void Contract()
{
    TSampleDocument d;
    d.Head("000000000001301", "120002");
    d.fat.Ust.BaglantiNo = 1001;
    d.fat.Ust.FiyatTarihi = Today();
    d.Line("STK-001", 1, 100);
    CHECK(d.Save() || d.Tell());
    // With no header given, reaching the stock field means that the stored contract was accepted
    // as it stands. Below, after the change of side, the same walk must stop short of it.
    CHECK(TClerk(afSFat, "1301", {}).At() == "Kod");
    Run("update tblbaglanti set tipi='S'");
    told.clear();
    CHECK(TClerk(afSFat, "1301", {}).At() != "Kod" && Heard("iade"));
}

// A parcel asks for the lots of what it holds, and again when it holds more.
static void InParcels()
{
    AddParcel(*company);
    NeededSession().ParamDoldur();
    // Puts a stock with lots into the parcel in place of one without.
    Run("update tblstokkoli set bilesenstok_kodu='TKP-002' where bilesenstok_kodu='STK-001'");
    const TClerk purchase(afAFat, "1401", kSupplier);
    purchase.Line("TKP-002", "20", [](TSeriFrm& window) { window.Type("KL\n\n20\n\n\n\n\n"); });
    purchase.Confirm();
    const auto moved = [](const char* pieces) {
        Expect("lots of a parcel",
            "select trim_scale(sum(miktar))::text from seritra where stok_kodu='TKP-002' and belgeno like '%01402'",
            pieces);
    };
    const TClerk sale(afSFat, "1402", kCustomer);
    // Only the number of parcels is entered. Each holds 2 pieces of TKP-002, so 2 parcels take 4
    // from the lot and 3 parcels take 6.
    sale.Line("KOLI", "", Fifo, {{"Miktar2", "2"}});
    sale.Confirm();
    moved("4");
    const TClerk again(afSFat, "1402", kCustomer);
    again.form->Key(VK_HOME, ssCtrl);
    again.Line("", "", Fifo, {{"Miktar2", "3"}});
    again.Confirm();
    moved("6");
    told.clear();
    const TClerk none(afSFat, "1403", kCustomer);
    none.Line("KOLI", "", [](TSeriFrm&) {}, {{"Miktar2", "1"}});
    none.Confirm();
    CHECK(Heard("Seri numarası girilmemiş"));
}

// Numbers that are given by themselves expire with their shelf life, from the day on which they came, and come back as
// they were sold.
static void Back()
{
    Run("update tblstsabit set risk_suresi=90 where stok_kodu='TKP-003'");
    Run("update tblseriparam set skt_riske_gore_hesaplansin='E'");
    RefreshParamQuery(PRM_SERI);
    const auto daysAgo = [](int days) { return Today().addDays(-days).toString("dd.MM.yyyy"); };
    const TClerk receipt(afAFat, "901", {{"CariKod", "320001"}, {"Tarih", daysAgo(1)}});
    receipt.Line("TKP-003", "2", [](TSeriFrm&) {});
    receipt.Confirm();
    // Moving the receipt back a day must move the expiry too: received 2 days ago with 90 days of
    // life, the numbers end 88 days from today, which the last check writes as 2 - 90 days ago.
    TClerk(afAFat, "901", {{"CariKod", "320001"}, {"Tarih", daysAgo(2)}}).Confirm();

    const TClerk sale(afSFat, "902", kCustomer);
    sale.Line("TKP-003", "2", Fifo);
    sale.Confirm();
    // Read in order, because the first return must bring back the first number and the second
    // return the other one, and not the first again.
    TXQuery sold;
    CHECK(sold.RecSQL("select seri_no from seritra where belgeno like '%0902' order by seri_no"));
    for (const char* number : {"903", "904"}) {
        const TClerk back(afAFat, number, {{"CariKod", "120001"}, {"Tipi", "İade"}});
        // Compared as text, not as pointers. Return 903 names its sale at once; 904 names it only
        // in a correction, and must then exchange its numbers for the one that was sold.
        const bool later = number == QString("904");
        back.Line("TKP-003", "1", [](TSeriFrm&) {}, {{"IadeFatNo", later ? "" : "902"}});
        back.Confirm();
        if (later) {
            const TClerk again(afAFat, number, kCustomer);
            again.form->Key(VK_HOME, ssCtrl);
            again.Line("", "1", [](TSeriFrm&) {}, {{"IadeFatNo", "902"}});
            again.Confirm();
        }
        Moved(number, qPrintable("G1 " + sold.Fields(0).AsString() + "=1"));
        sold.Next();
    }
    Expect("shelf life",
        "select string_agg(distinct to_char(son_kullanma_tarihi,'DD.MM.YYYY'),' ') from seritra where belgeno like "
        "'%090_'",
        daysAgo(2 - 90));

    const TClerk twoLines(afSFat, "905", kCustomer);  // what was sold in two lines comes back in one
    twoLines.Line("TKP-003", "1", Fifo);
    twoLines.Line("TKP-003", "1", Fifo);
    twoLines.Confirm();
    const TClerk back(afAFat, "906", {{"CariKod", "120001"}, {"Tipi", "İade"}});
    back.Line("TKP-003", "2", [](TSeriFrm&) {}, {{"IadeFatNo", "905"}});
    back.Confirm();
    Expect("in one line",
        "select count(distinct seri_no)::text from seritra where belgeno like '%0905' and seri_no in (select seri_no"
        " from seritra where belgeno like '%0906')",
        "2");
}

// The shelf life proposes a date, reckoned from the day on which the goods came. What the pack says goes before it.
static void ShelfLives()
{
    Run("update tblstsabit set risk_suresi=90 where stok_kodu='TKP-002'");
    const auto daysAgo = [](int days) { return Today().addDays(-days).toString("dd.MM.yyyy"); };
    const auto received = [&](const char* number, int days, const char* lot) {
        const TClerk receipt(afAFat, number, {{"CariKod", "320001"}, {"Tarih", daysAgo(days)}});
        receipt.Line("TKP-002", "5", [=](TSeriFrm& window) { window.Type(lot); });
        receipt.Confirm();
    };
    const auto expires = [](const char* lot, const QString& date) {
        // The dates are gathered as distinct values, so a lot whose movements disagree gives two
        // dates and fails.
        Expect(lot,
            Sql("select string_agg(distinct to_char(son_kullanma_tarihi,'DD.MM.YYYY'),' ') from seritra where"
                " seri_no=%1",
                lot),
            date);
    };
    received("911", 5, "R1\n\n5\n\n\n05042031\n");
    expires("R1", "05.04.2031");
    received("912", 3, "R1\n\n5\n\n\n06042031\n");  // the same lot again: all of it, if he says so
    CHECK(Heard("R1 numaralı serinin tüm hareketlerinde"));
    expires("R1", "06.04.2031");

    received("910", 5, "R0\n\n5\n\n\n05042016\n05042036\n");  // he said no, and types the right year
    CHECK(Heard("05.04.2016 belge tarihinden önce"));
    expires("R0", "05.04.2036");
    // Only day and month are typed, and the year has to be found so that the date lies after the
    // receipt. Goods of 10 June with 0105 typed expire on 1 May of the next year. Starting from
    // the first of the month keeps the step back from landing on a shortened month.
    const QDate came = Today().addDays(-5).date(), monthBefore = QDate(came.year(), came.month(), 1).addMonths(-1);
    received("909", 5, qPrintable("R9\n\n5\n\n\n" + monthBefore.toString("ddMM") + "\n"));
    expires("R9", monthBefore.addYears(1).toString("dd.MM.yyyy"));

    received("913", 5, "R2\n\n5\n\n\n\n");
    received("914", 3, "R2\n\n5\n\n\n\n");
    // The second receipt doesn't move the proposed date: the lot counts from its earliest arrival,
    // 5 days ago. Once receipt 913 is moved to yesterday, 914 is the earliest, and the date counts
    // from 3 days ago.
    expires("R2", daysAgo(5 - 90));
    TClerk(afAFat, "913", {{"CariKod", "320001"}, {"Tarih", daysAgo(1)}}).Confirm();
    expires("R2", daysAgo(3 - 90));
    const TClerk both(afAFat, "914", {{"CariKod", "320001"}, {"Tarih", daysAgo(4)}});  // day and date at once
    both.ChangeFirstLine("5", [](TSeriFrm& window) {
        window.cgSeri->SelectAndFocusCell(1, TSeriFrm::cExpiry);
        window.Type("07042031\n");
    });
    both.Confirm();
    expires("R2", "07.04.2031");

    const TClerk waybill(afAIrs, "915", {{"CariKod", "320001"}, {"Tarih", daysAgo(5)}});
    waybill.Line("TKP-002", "5", [](TSeriFrm& window) { window.Type("R3\n\n5\n\n\n\n"); });
    waybill.Confirm();
    TSampleDocument billed(afAIrs);
    TFaturaDocNumber next(&billed.errors);
    TGnlFatNo number = "916";
    const QDateTime day = Today().addDays(-5);
    CHECK((billed.fat.BulVeGetir(afAIrs, "000000000000915", "320001", true, false, false)
              && billed.fat.KalemleriGetir(false) && billed.fat.Irs_Fat(number, afAFat, &next, day, day, false, 0))
        || billed.Tell());
    // The goods came with the waybill 5 days ago, so a later date on the invoice must move neither
    // the day of the serials nor their expiry.
    TClerk(afAFat, "916", {{"CariKod", "320001"}, {"Tarih", daysAgo(1)}}).Confirm();
    Expect("moved", "select to_char(max(tarih),'DD.MM.YYYY') from seritra where seri_no='R3'", daysAgo(5));
    expires("R3", daysAgo(5 - 90));
}

// The small ones are sold out of the lots of small ones, whatever expires first.
static void Sizes()
{
    Run("insert into tblesnyapmas (yapkod, yplndrstokkod, yapacik) values ('TS', 'TSR-001', 'S'), ('TL', 'TSR-001', "
        "'L');"
        "update tblstsabit set giris_seri='E', cikis_seri='E', seri_bak='E' where stok_kodu='TSR-001'");
    const auto received = [](const char* number, const char* size, const char* lot) {
        const TClerk receipt(afAFat, number, kSupplier);
        receipt.Line("TSR-001", "5", [=](TSeriFrm& window) { window.Type(lot); }, {{"dbeYapKod", size}});
        receipt.Confirm();
    };
    const auto fefo = [](TSeriFrm& window) { window.Click(*window.tbFEFOSeri); };
    const auto sold = [](const char* number, const char* lot) {
        Expect(number, Sql("select string_agg(seri_no,' ') from seritra where belgeno like %1", QString("%0") + number),
            lot);
    };
    // Runs the schema step again and checks what it makes of the data: E while the lots match the
    // sizes sold from them, H once a small one stands on the lot of large ones.
    const auto updated = [](const char* apart) {
        RunAsProgram(QString::fromStdString(db::ReadSchemaFile(db::SchemaFolder() + "company/9_sizes_in_lots.sql")));
        Expect("after an update", "select yapkodseri from seriparam", apart);
    };
    received("921", "TL", "Z1\n\n5\n\n\n05042041\n");
    received("922", "TS", "Z2\n\n5\n\n\n06042041\n");
    const TClerk sale(afSFat, "923", kCustomer);
    sale.Line("TSR-001", "2", fefo, {{"dbeYapKod", "TS"}});
    sale.Confirm();
    sold("923", "Z2");
    updated("E");

    // Lots that were chosen before sizes were told apart, or came before there were any.
    Run("update tblseritra set seri_no='Z1' where belgeno like '%0923'");
    updated("H");
    Run("update tblseriparam set yapkodseri='E'");
    // Its lot is of the other size by now, but only the date changes, and that must not be
    // refused.
    const TClerk later(afSFat, "923", {{"CariKod", "120001"}, {"Tarih", Today().addDays(-1).toString("dd.MM.yyyy")}});
    later.Confirm();
    Expect("corrected", "select to_char(max(tarih),'DD.MM.YYYY') from seritra where belgeno like '%0923'",
        Today().addDays(-1).toString("dd.MM.yyyy"));
    // A lot received without a size is open to each size, so the small one now takes Z1, which
    // expires first.
    Run("update tblsthar set yapkod=null where fisno like '%0921'");
    const TClerk old(afSFat, "924", kCustomer);
    old.Line("TSR-001", "1", fefo, {{"dbeYapKod", "TS"}});
    old.Confirm();
    sold("924", "Z1");

    // The other size has what is left of its lot, and then the next one.
    Run("update tblsthar set yapkod='TL' where fisno like '%0921'");
    received("925", "TL", "Z3\n\n5\n\n\n07042041\n");
    const TClerk other(afSFat, "926", kCustomer);
    // Z1 came with 5 and has lost 2 to sale 923 and 1 to 924. The 2 that remain go first, and Z3
    // gives the other 2.
    other.Line("TSR-001", "4", fefo, {{"dbeYapKod", "TL"}});
    other.Confirm();
    sold("926", "Z1 Z3");

    // Put right, it leaves out of its own.
    const TClerk mended(afSFat, "926", kCustomer);
    mended.form->Key(VK_HOME, ssCtrl);
    mended.Line("", "3", fefo, {{"dbeYapKod", "TS"}});
    mended.Confirm();
    sold("926", "Z2");

    // One lot may hold both: what a line takes of its size leaves the other one to the next line.
    received("927", "TS", "Z3\n\n5\n\n\n07042041\n");
    const TClerk both(afSFat, "928", kCustomer);
    both.Line("TSR-001", "1", [](TSeriFrm& window) { window.Type("Z3\n\n1\n"); }, {{"dbeYapKod", "TS"}});
    both.Confirm();
    const auto five = [](TSeriFrm& window) { window.Type("Z3\n\n5\n"); };
    const TClerk more(afSFat, "928", kCustomer);
    // Z3 now holds 5 of each size. Both lines can take 5 only if the balance is kept by size and
    // not for the lot as a whole.
    more.ChangeFirstLine("5", five);
    more.form->Key(VK_F8);
    more.Line("TSR-001", "5", five, {{"dbeYapKod", "TL"}});
    more.Confirm();
    sold("928", "Z3 Z3");
}

int main()
{
    // Without a buffer, what was printed last is still seen if a road ends the program.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    company = &database.login();
    // Set before the session opens, so that the session starts with sizes in use.
    db::Connect(*company)->run("update tblstokparam set esnekyap='E'");
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        // The inner block ends these scopes before the session is closed below.
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        const TPreparedAnswers answers(Answers());
        // The roads share one database, and the order is part of the test: In supplies the stock,
        // Out and Along leave the balances that FromTheMenus reads, and later roads cancel sales
        // to free their serials again. A road that is moved or run alone meets other balances.
        for (const auto road : {In, Out, Along, Finding, FromTheMenus, Corrections, RenamedLot, Afterwards, OfOrders,
                 RestoredWithFailures, Contract, Back, ShelfLives, Sizes, InParcels})
            road();
        // Prints whatever the boxes said and no check has used, as a lead to the failure.
        if (failures)
            Heard("what is left");
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
