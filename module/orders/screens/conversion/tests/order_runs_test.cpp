// The runs over orders from the menu, in the demo company as it comes.
#include "module/entry/demo_documents.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include "module/orders/screens/conversion/conversion_form.h"
#include "module/orders/screens/supply/branch_setup_forms.h"
#include "module/orders/screens/supply/other_branch_form.h"
#include "module/orders/screens/supply/supplier_orders_form.h"
#include "module/orders/screens/supply/waybills_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/database/schema.h"
#include "platform/ui/screen.h"
#include "suite/mail/tests/smtp_server.h"

static QStringList shown;                     // names of windows, and texts of boxes
static std::function<bool(TForm&)> atWindow;  // false: it is just confirmed

// Clears what was shown after the form is open, so a test sees only its own windows and texts. The
// cast to a reference throws if another form is the active one.
template <class Form> static Form& Open(int program)
{
    CHECK(TFaturaMainForm::Of(NeededSession()).Run(1, program));
    ProcessMessages();
    shown.clear();
    return dynamic_cast<Form&>(*Screen().ActiveForm());
}

// Queued messages are handled before it returns, so a check can follow at once.
static void Click(TControl* button)
{
    button->Form()->Event([&] { button->Click(); });
    ProcessMessages();
}

// Types key by key over the selected old text, so the field reacts as it does to a user, which
// SetText would not show. If the value is refused, the focus stays in the field, and callers check
// for that.
static void TypeAndLeave(TWinControl* field, const char* text)
{
    field->SetFocus();
    static_cast<TCustomEdit*>(field)->SelectAll();
    field->Form()->Type(text);
    field->Form()->Type("\n");
    ProcessMessages();
}

// Saves the filter under a name, changes the fields, and reads it back. The unknown customer
// "nobody" must hold the focus before a real one is accepted.
static void SavedFilter(bulk_conversion::TfrmSipToIrsFat& form)
{
    TypeAndLeave(form.edtFiltCustomer, "nobody");
    CHECK(form.ActiveControl() == form.edtFiltCustomer);
    TypeAndLeave(form.edtFiltCustomer, "120002");
    form.vkFilter->AddFilter("GENELTOPLAM", otGreater, "100");
    form.dtpFiltDate1->SetDateTime(Today());
    form.chkMergeOrders->SetChecked(true);
    // Serves both the saving and the reading window: the first empty edit gets the name, then the
    // default button is clicked. If that leaves the window without a result, false is returned and
    // it is simply confirmed.
    atWindow = [](TForm& window) {
        for (TWinControl* field : window.TabOrderList())
            if (dynamic_cast<TCustomEdit*>(field) && field->Text().isEmpty()) {
                field->SetText("Bugün");
                break;
            }
        for (TWinControl* field : window.TabOrderList())
            if (auto* button = dynamic_cast<TButton*>(field); button && button->Default)
                Click(button);
        return window.ModalResult != mrNone;
    };
    Click(form.btnWrite);
    // Three of these changes must be undone by the reading. The date of the new document is not
    // part of the filter, so tomorrow has to survive it.
    form.edtFiltCustomer->SetText({});
    form.vkFilter->SetXMLData({});
    form.chkMergeOrders->SetChecked(false);
    form.dtpNewDocDate->SetDateTime(Today().addDays(1));
    Click(form.btnRead);
    CHECK(form.edtFiltCustomer->Text() == "120002" && form.chkMergeOrders->Checked());
    CHECK(form.vkFilter->SQLTxt().contains("MAS.") && form.dtpNewDocDate->DateTime() > Today());
    form.dtpNewDocDate->SetDateTime(Today());
}

// Two orders become one invoice, because the filter read back in SavedFilter has chkMergeOrders
// ticked.
static void BulkInvoices()
{
    auto& form = Open<bulk_conversion::TfrmSipToIrsFat>(170);
    SavedFilter(form);
    Click(form.btnNext);
    // The second click is refused for want of a number; its message is the first one expected in
    // the list of shown texts below.
    Click(form.btnNext);
    CHECK(form.pcMain->ActivePage() == form.tsNewDocInfo);  // no number yet
    form.cmbNewDocType->SetFocus();
    form.Type("K");
    CHECK_TEXT(form.cmbNewDocType->Text(), "Kapalı");
    // Entries of the box count from 0 while the document types count from 1.
    form.cmbNewDocType->SetItemIndex(ftAcik - 1);
    form.dtpNewDocDate->SetFocus();
    // Yesterday is typed on purpose: the ledger check below expects -1, the day of the document
    // and not that of the run.
    form.Type(qPrintable(Today().addDays(-1).toString("ddMMyyyy")));
    TypeAndLeave(form.edtNewDocNo, "K00000000000001");
    form.chkApproveDocs->SetChecked(true);
    form.chkNotAskDesignCode->SetChecked(true);
    form.edtFiltOrderNo1->SetText("M00000000000008");
    Click(form.btnNext);
    // The worker fills the list of orders, so it must be done before the list is checked.
    form.bgWorker->WaitFor();
    CHECK(form.orderList.size() == 2 && form.btnCreateDocs->Enabled());
    // Only the entry form gets a real click on its own button; for other windows the null pointer
    // counts as false and they are confirmed.
    atWindow = [](TForm& window) {
        auto* entry = dynamic_cast<TGnlFatFrm*>(&window);
        if (entry)
            Click(entry->Toplamlar->ToplamOKBtn);
        return entry;
    };
    Click(form.btnSelectAll);
    Click(form.btnCreateDocs);
    form.bgWorker->WaitFor();
    // The first two entries were left by SavedFilter and are skipped.
    CHECK_TEXT(shown.mid(2).join('|'), "Belge numarası girilmelidir.|GnlFatFrm|frmKorGridBox|BaskiOnizlemeFrm");
    CHECK(form.orderList.empty() && !form.btnCreateDocs->Enabled());
    // Four lines for two orders, in one invoice with a gross total of 9560.
    Expect("invoice",
        "select fatkalem_adedi||' '||trim_scale(bruttutar) from fatuirs where fatirs_no='K00000000000001'", "4 9560");
    Expect("account", "select count(*) from cahar where belge_no like 'K%'", "1");
    Expect("posted on its day",
        "select string_agg(distinct (tarih::date-current_date)::text, ' ') from muhagec where entegrefkey like "
        "'%K00000000000001%'",
        "-1");
    CHECK_TEXT(form.edtNewDocNo->Text(), "K00000000000002");
}

// A supplier's number is typed whole, and is the official one. Ours has the year of the day that is typed after it.
static void OfficialNumbers()
{
    // Typed is the series EGE, the year 2026 and nine digits. The document number drops the year
    // and fills up to twelve digits, EGE000000000009. The official number keeps the year, which
    // for the sales waybill of program 171 changes to 2031 with the date typed afterwards, while
    // both purchase programs keep 2026.
    for (const auto& [program, official] :
        {std::pair{171, "EGE2031000000009"}, {172, "EGE2026000000009"}, {173, "EGE2026000000009"}}) {
        auto& form = Open<bulk_conversion::TfrmSipToIrsFat>(program);
        Click(form.btnNext);
        TypeAndLeave(form.edtNewDocNo, "EGE2026000000009");
        form.dtpNewDocDate->SetFocus();
        form.Type("05012031\n");
        CHECK_TEXT(
            form.edtNewDocNo->Text() + ' ' + form.edtNewDocGIBNo->Text(), QString("EGE000000000009 ") + official);
    }
}

// Whether the run mails the invoices or each save does: their customers get them, and who has no address is named.
template <bool byRun> static void Mailed()
{
    TTestSmtpServer server;
    Database().run("delete from tblcariemail");
    // The case has no else, so customers other than 120001 end up without an address.
    Database().run("update tblcasabit set email = case cari_kod when '120001' then 'bir@x.example' end");
    // Both variants run in the same database, so each has its own orders and its own series of
    // invoices, P or R.
    const QStringList orders = byRun ? QStringList{"901", "902"} : QStringList{"903", "904"};
    SaveOrder(orders[0], "120001", {{"STK-001", 1, 111}});
    SaveOrder(orders[1], "120002", {{"STK-001", 1, 222}});
    server.Take();  // the orders themselves
    auto& form = Open<bulk_conversion::TfrmSipToIrsFat>(170);
    TypeAndLeave(form.edtFiltOrderNo1, qPrintable(orders[0]));
    TypeAndLeave(form.edtFiltOrderNo2, qPrintable(orders[1]));
    Click(form.btnNext);
    TypeAndLeave(form.edtNewDocNo, byRun ? "P00000000000001" : "R00000000000001");
    // The one setting that differs between the variants.
    form.chkNotAskDesignCode->SetChecked(byRun);
    Click(form.btnNext);
    form.bgWorker->WaitFor();
    CHECK(form.orderList.size() == 2);
    Click(form.btnSelectAll);
    Click(form.btnCreateDocs);
    form.bgWorker->WaitFor();
    ProcessMessages();
    // The invoice of the customer without an address, whose number the closing message must name.
    const QString unreached = Value(
        QString("select fatirs_no from tblfatuirs where fatirs_no like '%1%' and cari_kodu = '120002'")
            .arg(byRun ? 'P' : 'R'));
    CHECK(shown.join('|').contains("gönderilmeyenler:\r\n" + unreached));
    const auto mails = server.Take();
    CHECK(mails.size() == 1 && mails[0].To == QStringList("bir@x.example"));
    // Mailed<false> runs after Mailed<true>, so it starts with this value already set.
    Database().run("update tblparam set epostavar = 'H'");
    NeededSession().ParamDoldur();
}

// The typed 77 must be padded to fifteen digits, and one order with two priced lines must result.
// Afterwards the list is empty and one entry stands in Hata.
static void SupplierOrder()
{
    auto& form = Open<TfrmSipOlus>(45);
    CHECK(!form.RaporBtn1->Enabled());
    form.Key(VK_F5);
    Click(form.btnHepsi);
    form.Key(VK_F5);
    TypeAndLeave(form.edtBelgeno, "77");
    CHECK_ROWS(ReportRows(RunReport(form), {1, 3}), "000000000000077|320001");
    CHECK(form.FSipList.empty() && form.Hata->Items.Count() == 1);
    Expect("lines", "select count(*) from sipatra where fisno='000000000000077' and sthar_bf>0", "2");
}

static void Waybills()
{
    auto& form = Open<TSiparis_irsaliyeleme>(51);
    form.SipTar__1->SetDate(Today().addDays(-30));
    form.TesTar__1->SetDate(Today().addDays(-30));
    form.TesTar__2->SetDate(Today().addDays(30));
    // The same short form is typed in both fields to see that they expand it alike.
    TypeAndLeave(form.siparisno__1, "m4");
    TypeAndLeave(form.Irsno, "m4");
    CHECK(form.Irsno->Text() == form.siparisno__1->Text());
    // With no waybill number given, the waybill takes the number of its order, M00000000000004, as
    // the last check shows.
    form.Irsno->SetText({});
    form.eksibakiye->SetChecked(true);
    Click(form.tamam);
    CHECK_TEXT(shown.join('|'), "İşlem tamamlandı.");
    Expect("waybill", "select count(*) from fatuirs where ftirsip='3' and fatirs_no='M00000000000004'", "1");
}

// Three programs in the order they depend on: the customer that stands for branch 5, the right to
// its warehouses, then the transfer itself.
static void OtherBranch()
{
    Database().run("delete from tblsipsevkcariesle");
    Database().run("update tblcasabit set sube_kodu=0 where cari_kod='120001'");
    auto& customers = Open<TfrmBranchCustomerMatch>(169);
    TypeAndLeave(customers.edtBranch, "5");
    TypeAndLeave(customers.edtCustomer, "120001");  // he belongs to one branch
    CHECK(customers.ActiveControl() == customers.edtCustomer);
    TypeAndLeave(customers.edtCustomer, "120900");
    Expect("match", "select hedefsube_kodu||cari_isim from sipsevkcariesleekr", "5Ankara Şubesi");

    auto& rights = Open<TfrmOtherBranchWarehousePermissions>(168);
    TypeAndLeave(rights.edtBranch, "5");
    // Warehouse 50 belongs to branch 5 and is refused, so the focus stays; -1 is accepted.
    TypeAndLeave(rights.edtWarehouse, "50");  // its own
    CHECK(rights.ActiveControl() == rights.edtWarehouse);
    TypeAndLeave(rights.edtWarehouse, "-1");
    rights.chkMail->SetFocus();
    rights.Type(" ");
    rights.tagUsers->SetFocus();
    rights.Type("demo,nobody,depo@demo.example,");
    Click(rights.btnKaydet);
    Expect("right", "select bileposta||bilkullanici from tblsipsevkyetki where depo_kodu=-1", "E1;depo@demo.example;");

    Database().run("insert into tbleirsseri (seri) values ('TRF')");
    auto& form = Open<other_branch::TfrmDispatchOrderFromOtherBranch>(167);
    atWindow = [](TForm& window) {
        auto* dialog = dynamic_cast<other_branch::TFrmFarkliSubeEkBilgi*>(&window);
        if (dialog) {
            TypeAndLeave(dialog->edtDocNo, "TRF");  // the next one of that series
            Click(dialog->btnOK);
        }
        // Only this dialog was answered here; any other window gets the plain confirmation.
        return dialog;
    };
    form.Key(VK_F5);
    ProcessMessages();
    CHECK(form.listOrders.size() == 1);
    Click(form.btnSelectAll);
    Click(form.btnCreateDAT);
    CHECK(form.listOrders.empty());
    // these 8, and the 10 of an earlier transfer
    Expect(
        "received", "select trim_scale(top_giris_mik)::text from tblstokph where sube_kodu=5 and depo_kodu=50", "18");
    Expect("the transfer, without VAT",
        "select fatirs_no||' '||trim_scale(coalesce(kdv, 0)) from tblfatuirs where ftirsip='8' and fatirs_no like "
        "'TRF%'",
        "TRF000000000001 0");
}

int main()
{
    const db::TestDatabase database;
    db::AddShowcase(database.login());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddDemoDocuments(TDemoExtent::WithWaitingOrders);
    Expect("ready to be loaded, and waiting for approval",
        "select string_agg(updatekodu||trim_scale(sevk_miktar), ' ' order by sira)||'; '||"
        "(select string_agg(fatirs_no, ' ') from tblsipamas where tipi = 3) from yuklemeview where siparisno like '%5'",
        "E6 E200; M00000000000007");
    // Notes each window and its memAciklama text before anything answers it, so even a window that
    // atWindow closes is listed. Without a handler, or when that returns false, the result is
    // mrOk.
    const auto window = [](TForm& form) {
        shown += form.Name();
        if (auto* text = dynamic_cast<TWinControl*>(form.FindComponent("memAciklama")))
            shown += text->Text();
        if (!atWindow || !atWindow(form))
            form.ModalResult = mrOk;
        return true;
    };
    // Questions are answered with yes, plain messages with OK, and the text of both is kept.
    const auto question = [](const QString& text, int kind) {
        shown += text;
        return IsQuestion(kind) ? int(mrYes) : int(mrOk);
    };
    const TPreparedAnswers answers({.Form = window, .Question = question});
    // The roads share one database and session, so each sees what the earlier ones left behind,
    // and their order matters.
    for (const auto road :
        {SupplierOrder, BulkInvoices, OfficialNumbers, Waybills, OtherBranch, Mailed<true>, Mailed<false>}) {
        const int before = failures;
        road();
        if (failures > before)
            std::printf("shown: %s\n", qPrintable(shown.join('|')));
        // Otherwise the handler of this road would answer the windows of the next.
        atWindow = {};
    }
    // Freed by hand while the session still exists, as the locals go only after this.
    TFaturaMainForm::Of(*session).Free();
    return failures;
}
