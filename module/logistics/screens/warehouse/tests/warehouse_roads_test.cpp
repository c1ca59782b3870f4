// The warehouse tools from the menu, with keys and buttons.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/dialogs/warehouse/differences_form.h"
#include "module/logistics/screens/warehouse/depot_control_form.h"
#include "module/logistics/screens/warehouse/receipt_of_issue_form.h"
#include "module/logistics/screens/warehouse/slip_tracking_form.h"
#include "module/logistics/screens/warehouse/transfer_forms.h"
#include "platform/database/test_database.h"

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Calls ProcessMessages until it returns false, so that whatever the forms have put off is done
// before a check reads their state.
static void Settle()
{
    while (ProcessMessages()) {
    }
}

// Stores a sample document of the given kind with two lines, 4 at 100 and 2 at 250. The adapt
// function runs after head and lines are filled and before the save, so it can change both. The
// ProgramScope has to live until the save is over, which is why it is a named local.
static void Save(TAltFat kind, const char* number, const std::function<void(TGnlFat&)>& adapt = {})
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument d(kind);
    d.Head(number);
    d.Line("STK-001", 4, 100);
    d.Line("STK-002", 2, 250);
    if (adapt)
        adapt(d.fat);
    // Tell is reached only when Save has returned false, because of the short circuit.
    CHECK(d.Save() || d.Tell());
}

static void Slips(TMenuUser& user)
{
    Save(afAmbarC, "C00000000000001", [](TGnlFat& slip) {
        slip.Ust.CikisYeri = 'F';
        for (const TGnlKalemPtr& line : slip.FGnlKalemler.KlmList())
            line->Ekalan = QString("120001");
    });
    auto& form = user.Open<TAmbarGFisiOlusturma>(47);
    form.Click(*form.tamambtn);  // with an empty number it makes nothing of all slips
    user.Heard("numarasını girin");
    // A number that no slip has must leave the user in the same field and must not propose a
    // receipt number.
    form.Type("c9\n");
    Settle();
    CHECK(form.ActiveControl() == form.numara && form.AmbarG_No->Text().isEmpty());
    user.Heard("çıkış fişi yok");
    form.numara->SetText("C00000000000001");
    form.Type("\n");
    Settle();
    CHECK(form.ActiveControl() == form.AmbarG_No && form.Tarih__1->Date() == Today() && form.depo_kodu->Text() == "1");
    // The two typed digits are padded to fifteen places, so 55 becomes 000000000000055, and the
    // receipt is looked for under that number below.
    form.Type("55\n");  // Enter presses the button
    Settle();
    CHECK(form.Bord->SimpleText().contains("000000000000055") && form.ActiveControl() == form.iptalbtn);
    CHECK(!form.tamambtn->Enabled());
    form.Close();
    // The slip has two lines, so its receipt must have two stock movements.
    Expect("receipt", "select count(*) from tblsthar where fisno = '000000000000055' and sthar_ftirsip = '9'", "2");
}

static void Transfers(TMenuUser& user)
{
    // The setting is changed by plain SQL, behind the back of the parameter rows that were read
    // before, so these have to be forgotten before the transfer is saved.
    Run("update tblsfatuprm set iskonto3_oranlansin = 'E'");
    ForgetParamQueries();
    Save(afLokalDepo, "L00000000000001", [](TGnlFat& transfer) {
        transfer.Ust.Cari = {};
        transfer.Ust.Exporttype = TIhrIthTip(1);
        for (const TGnlKalemPtr& line : transfer.FGnlKalemler.KlmList())
            line->Gir_Depo_Kodu = 2;
    });
    // Gives '-' where update_kodu is null. The pattern L%1 finds the first transfer but not
    // L00000000000002, which the reversal makes later.
    const auto state = [] {
        return Value("select coalesce(update_kodu, '-') from tblfatuirs where ftirsip = '8' and fatirs_no like 'L%1'");
    };
    auto& form = user.Open<TDeptransonay>(46);
    // The reply is installed before the click, because the box opens while the click is still
    // being handled. The number is set anew each time, since a successful approval and a click on
    // the check box both empty the field.
    const auto answer = [&](const char* number, int agrees) {
        user.inDialog = [agrees](TForm& box) { box.ModalResult = agrees; };
        form.irsno->SetText(number);
        form.Click(*form.tamambtn);
        Settle();
    };
    answer("L00000000000001", mrOk);
    user.Heard("transfer yok");  // between branches
    form.TransDepoSube->Click();
    answer("L00000000000001", mrCancel);  // he looked at it, and went back
    CHECK(state() == "-" && user.told.isEmpty());
    // The short form L1 must be completed to L00000000000001. After success the form empties the
    // number for the next transfer.
    answer("L1", mrOk);
    CHECK(state() == "X" && form.irsno->Text().isEmpty());
    user.Heard("tamamlandı");
    answer("L00000000000001", mrOk);
    user.Heard("onaylanmış");
    // Index 1 is the second choice, taking the approval back, so the state must return from X to
    // '-'.
    form.rdgOnay->SetItemIndex(1);
    answer("L00000000000001", mrOk);
    CHECK(state() == "-");
    user.Heard("tamamlandı");
    Run("update tblfatuirs set cari_kodu = 'SUBE1' where ftirsip = '8' and fatirs_no like 'L%1'");  // not to be typed
    answer("L00000000000001", mrOk);
    user.Heard("saklanmış");
    Run("update tblfatuirs set cari_kodu = null where ftirsip = '8' and fatirs_no like 'L%1'");
    form.Close();

    auto& reversal = user.Open<TFrmDepTransOlustur>(53);
    // Enter leaves the number field, whose exit handler pads 7 to fifteen places and says that
    // there is no such local transfer.
    reversal.Type("7\n");
    Settle();
    user.Heard("000000000000007 numaralı");
    reversal.Numara->SetText("l1");  // as the transfer itself is opened
    reversal.Click(*reversal.TamamBtn);
    user.Heard("L00000000000002");
    CHECK(!reversal.TamamBtn->Enabled());
    reversal.Close();
}

static void Listed(TMenuUser& user)
{
    auto& form = user.Open<TAmbar_dat_izleme>(125);
    const auto list = [&](int kind) {
        form.xBelgeTipi->SetItemIndex(kind);
        form.Click(*form.RaporBtn1);
        Settle();
        return form.FaturaListesi->RowCount();
    };
    // The fields keep their content from one step to the next: 7 in the first fills the second
    // with 7, 9 typed in the second stays, passing through the first without typing keeps the 9,
    // and 8 in the first sets the second to 8.
    for (const auto& [field, typed, last] : {std::tuple{&*form.xBelge_no__1, "7\t", 7}, {&*form.xBelge_no__2, "9\t", 9},
             {&*form.xBelge_no__1, "\t", 9}, {&*form.xBelge_no__1, "8\t", 8}}) {  // a range ends where it begins
        form.FocusControl(field);
        form.Type(typed);
        CHECK(form.xBelge_no__2->Text().toInt() == last);
    }
    form.xBelge_no__1->SetText({});
    form.xBelge_no__2->SetText({});
    CHECK(list(0) == 1 && list(1) == 1 && list(2) == 2 && form.OnSorguPCont->ActivePage() == form.Faturalar);
    CHECK(list(3) == 2 && form.StatusBarInfo->SimpleText().contains("yok"));  // there is none, and the list stays
    int shown = 0;
    // Counts the detail windows alone, but closes every box, so an unexpected one cannot hold up
    // the test.
    user.inDialog = [&](TForm& box) {
        shown += box.ClassName() == "TFatDetFrm";
        box.ModalResult = mrCancel;
    };
    form.FaturaListesi->OnCellDblClick(form.FaturaListesi, 0, nullptr);
    CHECK(shown == 1);
    form.Close();
}

static void Control(TMenuUser& user)
{
    Save(afSIrs, "R00000000000001");
    Save(afSIrs, "R00000000000002");
    const auto marks = [] {
        return Value("select string_agg(case when kontroleden = -1 then 'K' when kontroleden > 0 then 'I' else '-' "
                     "end, '' order by"
                     " fatirs_no) from tblfatuirs where ftirsip = '3'");
    };
    auto& form = user.Open<TfrmDepokabul>(55);
    form.Click(*form.btnKalemler);
    user.Heard("cari kodunu girin");
    form.neCariKod->SetText("120001");
    form.Click(*form.btnKalemler);
    CHECK(form.IrsList->RowCount() == 2);
    form.IrsList->ToggleMark(1);
    form.Click(*form.btnDigerSayfa);
    Settle();
    CHECK(marks() == "I-" && form.IrsKalem->RowCount() == 2 && form.ActiveControl() == form.neStokKodu);
    form.Close();  // nothing is counted yet, so nobody is asked
    Settle();
    CHECK(marks() == "--" && user.told.isEmpty());

    auto& again = user.Open<TfrmDepokabul>(55);
    again.neBelgeNo->SetText("R00000000000002");
    again.Click(*again.btnKalemler);
    again.Click(*again.btnDigerSayfa);
    Settle();
    // Counts one piece of STK-001. The 4 entered further down would make 5, more than the 4 on the
    // note, so that entry is refused and the count stays at 1.
    again.Type("STK-001\n");
    Settle();
    again.Type("stk-9\n");
    Settle();
    user.Heard("yok");
    again.neStokKodu->Clear();
    again.Miktar->SetText("4");
    again.Type("STK-001\n");
    Settle();
    user.Heard("aşılıyor");
    int missing = 0;
    // The cast to a reference throws if any other kind of box comes up. Two rows are expected:
    // STK-001 with 1 of 4, and STK-002 with none of 2.
    user.inDialog = [&](TForm& box) {
        missing = dynamic_cast<TfrmFarkVerenler&>(box).FarkIrskalem->RowCount();
        box.ModalResult = missing ? mrOk : mrCancel;
    };
    again.Click(*again.BitBtn1);
    Settle();
    CHECK(missing == 2 && marks() == "-K" && again.pgKontrol->ActivePage() == again.tsonsorgu);
    user.Heard("kabul edildi");
    // The expected text is the code STK-001 followed directly by its quantity 1. STK-002 was not
    // counted and must not appear.
    Expect("what came",
        "select string_agg(stok_kodu || trim_scale(sthar_gcmik), ' ') from tblsthar where fisno = 'R00000000000002'",
        "STK-0011");
    again.Close();
}

// Listed saves nothing itself and counts what Slips and Transfers have left in the database, so
// the order of these calls matters. The number of failures becomes the exit code.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    TMenuUser user;
    Slips(user);
    Transfers(user);
    Listed(user);
    Control(user);
    return failures;
}
