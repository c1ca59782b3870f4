// Contracts as an invoice and a payment choose them.
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/banking/dialogs/contracts/contract_form.h"
#include "module/banking/screens/open_items/tests/open_item_accounts.h"
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/ui/framework/modal.h"
#include "platform/database/test_database.h"

// Texts of the messages and questions shown since the last call of Heard, which empties the list.
static QStringList told;
static int picked = 1;  // row of the list; 0: he gives up

// Takes the collected texts away as it looks, so a check sees just what was said since the one
// before. A second call for the same message would fail.
static bool Heard(const char* words) { return std::exchange(told, {}).join('\n').contains(words); }

// Stands in for the user in front of a window. In the contract list it goes to the picked row and
// presses Enter, or cancels if picked is 0; other windows are answered with OK.
static bool AnswerWindow(TForm& window)
{
    auto* list = dynamic_cast<TBaglantiFrm*>(&window);
    if (list && picked) {
        list->BaglantiListesi->SetRow(picked);
        list->Type("\n");
    } else
        window.ModalResult = list ? mrCancel : mrOk;
    return true;
}

static void OnAnInvoice()
{
    TTypingUser user{NeededSession()};
    // Sets the row before the header is typed, because the list opens while the customer is being
    // entered. The reference returned is to the header of the form just opened.
    const auto begin = [&](const char* number, int row) -> TUstBilgiler& {
        picked = row;
        user.Open(1);
        user.Header(number, "120202");
        return user.Form()->GnlFat->Ust;
    };
    // Nothing is used up yet, so the whole 250,000 is open.
    CHECK(begin("A00000000000001", 1).BaglantiNo == 2001 && Heard("Açık Bağlantı Tutarı :250.000"));
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Confirm();
    // 10 at 100 make 1,000, less the contract's 8 percent 920, and with a fifth added as tax
    // 1,104.
    Expect(
        "with its discount", "select baglanti_no||' '||borc::float8 from tblcahar where hareket_turu='B'", "2001 1104");
    // The first invoice now counts: 250,000 - 1,104 = 248,896.
    CHECK(begin("A00000000000002", 1).BaglantiNo == 2001 && Heard(":248.896"));
    // Giving up the list leaves the customer in the field, just without a contract.
    CHECK(begin("A00000000000003", 0).BaglantiNo == 0 && user.Form()->CariKod->Text() == "120202");
    // The second contract is used up. It is refused and the customer field is emptied.
    CHECK(begin("A00000000000004", 2).BaglantiNo == 0 && Heard("AŞILDI") && user.Form()->CariKod->Text().isEmpty());
    WriteSetting("FATURA", "FAZBAGLANTIGIR", "");
    // With the setting present the same refusal leaves the customer in place, but the header still
    // gets no contract.
    CHECK(begin("A00000000000005", 2).BaglantiNo == 0 && user.Form()->CariKod->Text() == "120202");
    RemoveSetting("FATURA", "FAZBAGLANTIGIR");
}

// He owes something: nothing more is sold to him under it, but he may pay, also in advance, and give goods back.
static void BalanceHoldsUpSalesOnly()
{
    // Gives the contract a ledger account and its balance check, and the customer a debt of 5
    // under it.
    Run("update tblbaglanti set alishesapkodu='340', chbakkontrol1='E';"
        "insert into tblcahar (cari_kod, baglanti_no, borc, alacak) values ('120202', 2001, 5, 0)");
    picked = 1;
    TBaglantiYapi contract;
    TSampleDocument sale, back(afAFat);
    sale.Head("A00000000000001", "120202");
    back.Head("A00000000000002", "120202");
    CHECK(!BaglantiSec(&sale.fat, "120202", true, contract) && Heard("borç bakiyesi"));
    // Goods given back are no sale, so the same debt does not stand in the way.
    CHECK(BaglantiSec(&back.fat, "120202", false, contract));
    CHECK(back.fat.Ust.BaglantiTipi == TFatTipler({ftIade, ftZIade}));
    // 900 paid against 5 owed puts the customer in credit; a further payment must still be
    // accepted.
    Run("update tblcahar set alacak=900 where baglanti_no=2001");
    CHECK(BaglantiSec(nullptr, "120202", false, contract));
}

// Itself, by a copy and as a sale: whoever is named has the terms of his contract.
static void InvoiceGoesToAnotherCustomer()
{
    TSampleDocument saved, bought(afAFat);
    saved.First();
    CHECK(saved.Save());
    bought.Head("B00000000000001", "320001");
    bought.Line("STK-001", 10, 60);
    CHECK(bought.Save());
    picked = 1;
    // The copy and the sale create new documents, the sale from the purchase invoice; the last
    // operation changes the customer of the saved invoice itself.
    for (const auto& [operation, number] :
        {std::pair(fiKopyala, "A00000000000002"), {fiSatFat, "A00000000000003"}, {fiKodDegis, "A00000000000001"}}) {
        TSampleDocument source(operation == fiSatFat ? afAFat : afSFat);
        CHECK(source.Load(operation == fiSatFat ? "B00000000000001" : "A00000000000001"));
        const auto dialog = NewDialog<TGnlFatExt>(nullptr, source.fat, operation);
        dialog->Show();
        // A change of customer keeps the invoice's number, so none is typed.
        if (operation != fiKodDegis)
            dialog->Numara->SetText(number);
        dialog->FocusControl(dialog->CariKod);
        dialog->CariKod->SetText("120202");
        // Leaving the field with Tab is what brings up the contract list.
        dialog->Type("\t");
        dialog->Event([&] { dialog->TamamBtn->Click(); });
        // The column bag_tutar carries the contract number here, and gen_isk1o the discount of 8
        // that comes with the contract.
        Expect(number,
            Sql("select bag_tutar::int || ' ' || gen_isk1o::float8 from tblfatuirs where cari_kodu = '120202' and "
                "fatirs_no = %1",
                number),
            "2001 8");
    }
    // The posting in the customer's account has to follow the invoice to the new customer and
    // contract.
    Expect("moved", "select cari_kod||' '||baglanti_no from tblcahar where belge_no='A00000000000001'", "120202 2001");
}

static void WaybillsOfTheInvoiceDoNotCount()
{
    TSampleDocument waybill(afSIrs), invoice;
    waybill.Head("I00000000000001", "120202");
    waybill.fat.Ust.BaglantiNo = 2001;
    waybill.Line("STK-001", 10, 100);
    CHECK(waybill.Save() || waybill.Tell());
    invoice.Head("A00000000000001", "120202");
    // The waybill takes 1,000 and a fifth as tax, 1,200 in all: 250,000 - 1,200 = 248,800.
    CHECK(BaglantiAcikTutarSthar(*ActiveContract(2001), invoice.fat) == 248800);
    // Once the invoice names the waybill as one of its own, its amount is no longer deducted, or
    // the same goods would count twice.
    invoice.fat.FGnlKalemler.IrsNoTarihler["I00000000000001"] = {};
    CHECK(BaglantiAcikTutarSthar(*ActiveContract(2001), invoice.fat) == 250000);
}

// 120200, who owes something, is made his account for invoices or for payments.
static void OnAPayment(const db::TestDatabase& database)
{
    // Gives 120202 two sub-accounts: kind 1 for invoices, kind 2 for payments.
    const auto split = [](const char* invoices, const char* payments) {
        return Sql("insert into tblcarialtkod values ('120202', %1, 1), ('120202', %2, 2);", invoices, payments);
    };
    const QString change = "update tblbaglanti set ",
                  paid = "insert into tblcahar (cari_kod, baglanti_no, borc, alacak) values ";
    // An earlier payment of 50,000 leaves 250,000 - 50,000 = 200,000 open, while one of 250,000
    // leaves nothing and is refused. A customer named by his invoice account still finds the
    // contract, and the money goes to his payment account. A contract with a ledger account of its
    // own keeps the customer instead. The debt of 5 counts there although it is posted without a
    // contract number. The last contract is not active, so nothing is offered.
    const struct {
        QString setup;
        const char *customer, *account, *words;  // no account: refused
    } cases[] = {{paid + "('120202', 2001, 0, 50000)", "120202", "120202", ":200.000"},
        {paid + "('120202', 2001, 0, 250000)", "120202", "", "AŞILDI"},
        {split("120001", "120002"), "120001", "120002", "Açık"},
        {split("120001", "120200") + change + "chbakkontrol2='E', tipi='S'", "120202", "120200", "Açık"},
        {split("120001", "120200") + change + "chbakkontrol2='E'", "120202", "", "borç bakiyesi"},
        {split("120200", "120002") + change + "chbakkontrol1='E'", "120202", "", "fatura hesabında"},
        {split("120001", "120002") + change + "alishesapkodu='340'", "120202", "120202", "Açık"},
        {paid + "('120202', null, 5, 0);" + change + "alishesapkodu='340', chbakkontrol1='E'", "120202", "",
            "borç bakiyesi"},
        {change + "status='K'", "120202", "", ""}};
    picked = 1;
    for (const auto& [setup, customer, account, words] : cases) {
        // Undoes the setup after each case, so that payments and sub-accounts do not add up from
        // one to the next.
        const db::TestCase undone(database);
        Run(setup);
        TBaglantiYapi contract;
        const bool taken = BaglantiSec(nullptr, customer, true, contract);
        // A refusal must leave both the contract number and the account unset.
        CHECK(taken == (contract.BaglantiNo == 2001) && contract.CariKod == account && Heard(words));
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Keeps the text of what is shown, then says yes to a question and OK to a plain message.
    const TPreparedAnswers answers({.Form = AnswerWindow,
        .Question = [](const QString& text, int kind) { return told += text, IsQuestion(kind) ? mrYes : mrOk; }});
    // Added outside a test case, so these customers stay for the tests that follow.
    AddOpenItemCustomers();
    // Stands outside the loop because it opens a test case of its own for each row of its table.
    OnAPayment(database);
    for (const auto& test :
        {OnAnInvoice, BalanceHoldsUpSalesOnly, InvoiceGoesToAnotherCustomer, WaybillsOfTheInvoiceDoNotCount}) {
        const db::TestCase undone(database);
        test();
        // Closes the forms while the test's data is still there; the undoing comes at the end of
        // the block.
        InvoiceModule()->CloseForms(*session);
    }
    return failures;
}
