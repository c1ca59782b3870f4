// Transports from the menu: vehicles, the documents that go along, the cost, its posting, and everything taken back.
#include "module/core/session/login.h"
#include "module/dispatch/engine/open_dispatches.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/rules/transport/transport_numbers.h"
#include "module/logistics/screens/transport/transport_form.h"
#include "module/logistics/screens/transport/vehicle_forms.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Types as a user does. A tab in the text leaves the field and sets off its checks, and what
// follows the tab goes into the next field, so one text can fill several.
static void Enter(TForm& form, TWinControl& field, const char* text)
{
    form.FocusControl(&field);
    form.Type(text);
}

// Stores a document with a single line at a price of 100. Tell is reached only if the saving
// failed.
static void Save(TAltFat kind, const char* number, const char* customer, const char* stock, double quantity)
{
    // The program that belongs to the kind of document has to be in force while the document is
    // made and saved.
    const ProgramScope program(KindProgram(kind));
    TSampleDocument document(kind);
    document.Head(number, customer);
    document.Line(stock, quantity, 100);
    CHECK(document.Save() || document.Tell());
}

// Leaves behind what the later tests build on: vehicle V1 with the plate 41 A 1, a unit cost of 3,
// the carrier 120002 and the single driver Can.
static void VehiclesAndDrivers(TMenuUser& user)
{
    auto& types = user.Open<TAracTip>(65);
    Enter(types, *types.TipKod, "TIR\tUzun\t3\t24000\t");
    types.Click(*types.btnKaydet);
    // Storing empties the form and returns to the code, ready for the next kind.
    CHECK(types.ActiveControl() == types.TipKod && types.TipKod->Text().isEmpty());
    Enter(types, *types.TipKod, "TIR\t");  // known: it is there to be changed
    CHECK(types.Aciklama->Text() == "Uzun");
    types.Close();

    auto& vehicles = user.Open<TKamyon>(66);
    Enter(vehicles, *vehicles.AracKodu, "V1\t41 A 1\t");
    // A kind that does not exist keeps the focus in its field.
    Enter(vehicles, *vehicles.TipKod, "YOK\t");
    CHECK(vehicles.ActiveControl() == vehicles.TipKod);
    // A known kind brings its text and its unit cost of 3 with it.
    Enter(vehicles, *vehicles.TipKod, "TIR\t");
    CHECK(vehicles.Aciklama->Text() == "Uzun" && vehicles.BirimMaliyet->AsFloat() == 3);
    Enter(vehicles, *vehicles.BirimMaliyet, "4\t");
    Enter(vehicles, *vehicles.TipKod, "\t");  // passed: the vehicle's own cost stays
    CHECK(vehicles.BirimMaliyet->AsFloat() == 4);
    // Typed anew, the kind replaces the vehicle's own cost of 4 by its 3. That is the unit cost
    // which Calculate expects later.
    Enter(vehicles, *vehicles.TipKod, "TIR\t");
    CHECK(vehicles.BirimMaliyet->AsFloat() == 3);
    Enter(vehicles, *vehicles.FirmaKodu, "120002\t");
    CHECK(vehicles.FirmaIsmi->Text() == "Deneme Ticaret Ltd. Şti.");
    vehicles.Click(*vehicles.btnKaydet);
    // The capacity of 24000 was not typed for the vehicle; it came from the kind TIR.
    Expect("vehicle",
        "select concat_ws(' ', plaka, istihabadedi::int, isletme_kodu, sube_kodu, ruh_tar = current_date) from tblarac "
        "where arackodu = 'V1'",
        "41 A 1 24000 1 0 t");

    // Replaces the drivers of the plate by the given names, all with the number E7, and returns
    // what the first row of the vehicle list shows for name and number.
    const auto shownDriver = [&](const char* names) {
        Run("delete from tblkamyonsofor");
        for (const QString& name : QString(names).split(',', Qt::SkipEmptyParts))
            Run(Sql("insert into tblkamyonsofor (plaka, soforisim, ehl_no) values ('41 A 1', %1, 'E7')", name));
        // The list is read again when the window becomes active, so the window is left and entered
        // once to make it see the new rows.
        vehicles.SetActive(false);
        vehicles.SetActive(true);
        return vehicles.Liste->Cells(9 + vehicles.Liste->FixedCols(), 1) + '/'
            + vehicles.Liste->Cells(10 + vehicles.Liste->FixedCols(), 1);
    };
    // No driver leaves both cells blank, one shows name and number, and several show a fixed text
    // without a number.
    CHECK(shownDriver("") == "/" && shownDriver("Ali") == "Ali/E7" && shownDriver("Ali,Veli") == "Birden çok şoför/");

    Enter(vehicles, *vehicles.AracKodu, "V1\t");
    vehicles.Click(*vehicles.btnSofor);
    auto& drivers = dynamic_cast<TKamyonSoforFrm&>(*Screen().ActiveForm());
    // Ali was stored with E7 by the step before, so his name alone brings the number. Can is new
    // and needs his number typed.
    Enter(drivers, *drivers.SoforIsim, "Ali\t");
    CHECK(drivers.EhlNo->Text() == "E7");
    Enter(drivers, *drivers.SoforIsim, "Can\tE9\t");
    drivers.Click(*drivers.btnKaydet);
    Expect("drivers", "select string_agg(soforisim, ' ' order by 1) from tblkamyonsofor where plaka = '41 A 1'",
        "Ali Can Veli");
    drivers.Close();
    CHECK(ReadTruck("41 A 1") && IsDriverOf("41 A 1", "Can"));  // loading orders know them
    // A single driver is left, since Load expects the vehicle to bring the name Can with it.
    Run("delete from tblkamyonsofor where soforisim <> 'Can'");
    vehicles.Close();

    // The link is given a plate, yet the form that opens has found the vehicle's code V1 by it.
    TKorFormlinkFactory::GetKorLink(ActKamyonSabit, {"41 A 1"}).LinkExecute();  // the plate in a list of loading orders
    ProcessMessages();
    auto& linked = dynamic_cast<TKamyon&>(*Screen().ActiveForm());
    CHECK(linked.AracKodu->Text() == "V1" && linked.BirimMaliyet->AsFloat() == 3);
    linked.Close();
}

// A proposed number is one above the highest of its series in the same direction, and goes on from
// there while the number is taken in the other direction. The highest incoming Z is 41, which
// gives 42 although 43 went out. The highest incoming Y is 9, but 10 went out, which gives 11. A
// series without numbers begins at 1, and a blank stands for numbers of digits alone.
static void Numbers()
{
    Run("insert into tblnakliye (sube_kodu, nakliyeno, giriscikis) values (0, 'Z00000000000041', 'G'), (0, "
        "'Z00000000000043', 'C'),"
        " (0, 'Y00000000000009', 'G'), (0, 'Y00000000000010', 'C'), (0, '000000000000001', 'G')");
    const std::tuple<char, bool, const char*> cases[] = {{'Z', true, "Z00000000000042"},
        {'Z', false, "Z00000000000044"}, {'Y', true, "Y00000000000011"},  // the next one has gone out already
        {'X', true, "X00000000000001"}, {' ', true, "000000000000002"}};
    for (const auto& [series, incoming, number] : cases)
        CHECK(ProposedTransportNumber(QChar(series), incoming) == number);
    Run("delete from tblnakliye");
}

// A new transport out, with what it carries marked.
static TNakliye& Load(TMenuUser& user, const char* number, int documents)
{
    auto& form = user.Open<TNakliye>(64);
    // The direction is chosen before the number, because it decides which number is proposed and
    // can't be changed once the transport is stored.
    form.rgGirisCikis->UserSelect(1);
    Enter(form, *form.NakliyeNo, number);
    // The page of documents stays hidden as long as the transport is not stored.
    CHECK(!form.tsBelge->TabVisible());
    // The code of the vehicle fills in plate, driver and carrier as VehiclesAndDrivers left them.
    Enter(form, *form.AracKodu, "V1\t");
    CHECK(form.PlakaNo->Text() == "41 A 1" && form.Sofor->Text() == "Can" && form.NakCarKod->Text() == "120002");
    for (const auto& [typed, number] :  // there is none yet, it is on paper, or electronic
        {std::pair("\t", ""), {"7\t", "000000000000007"}, {"nak2026000000007\t", "NAK2026000000007"}}) {
        // The number of a paper invoice is filled with zeros to 15 digits, an electronic one of 16
        // characters is put in capitals, and an empty one stays empty.
        Enter(form, *form.NakFatNo, typed);
        CHECK(form.NakFatNo->Text() == number);
    }
    // Reaching this control stores the transport, turns to the page of documents and thereby fixes
    // the direction.
    form.FocusControl(form.golge_text);
    CHECK(form.pcNakliye->ActivePage() == form.tsBelge && !form.rgGirisCikis->Enabled());
    // The range is wide enough that the dates of the documents don't matter.
    form.neTar.SetDates({DateOf(2020, 1, 1), DateOf(2040, 1, 1)});
    form.Click(*form.btnGetir);
    CHECK(form.sgTumBelgeler->RowCount() == documents);
    form.sgTumBelgeler->MarkAll(true);
    return form;
}

// Expects the two waybills of Road: a weight of 10 * 2 + 4 * 20 = 100, and a distance of 120, the
// greater of the two customers' 120 and 80 and not their sum. The cost can't be confirmed before
// there is one.
static void Calculate(TNakliye& form)
{
    form.Key(VK_F5);
    ProcessMessages();
    CHECK(form.ToplamMesafe->AsFloat() == 120 && form.ToplamAgirlik->AsFloat() == 100
        && form.BirimMaliyet->AsFloat() == 3 && !form.btnTamam->Enabled());
    // By method: 3 * 100 kg = 300, 3 * 120 of distance = 360, 3 * 100 * 120 = 36000, and 15 from
    // each of the two waybills = 30.
    const double gross[] = {300, 360, 36000, 30};
    // The methods run backwards so that method 0 comes last and its 300 stays in the form.
    for (int method : {3, 2, 1, 0}) {
        form.HesSekGrp->UserSelect(method);
        form.Click(*form.btnHesapla);
        CHECK(form.Costs[0].amount->AsFloat() == gross[method] && form.Costs[1].amount->AsFloat() == gross[method]);
    }
    // An extra cost of 50 on top of the 300 makes the 350 that Road finds posted.
    Enter(form, *form.Costs[2].amount, "50\t");
    CHECK(form.btnTamam->Enabled());
}

// Nor does he type it later without a question.
static void TypeHisInvoice(TMenuUser& user)
{
    // The number and the carrier are those that the transport already holds, so the user is told
    // the transport that has this invoice.
    auto& purchase = user.Open<TGnlFatFrm>(2);
    Enter(purchase, *purchase.Numara, "NAK2026000000007\t120002\t");
    purchase.Key(VK_F5);
    user.Heard("K00000000000001");
    purchase.Close();
}

// Follows one transport from its first number to its deletion: paid in cash, paid again, posted by
// voucher, protected against changes, then deleted. At the end the tables must be as they were
// before it.
static void Road(TMenuUser& user)
{
    Run("update tblstsabit set birim_agirlik = case stok_kodu when 'STK-001' then 2 else 20 end");
    Run("update tblcasabit set nakliye_katsayisi = case cari_kod when '120001' then 120 else 80 end");
    Save(afSIrs, "R00000000000001", "120001", "STK-001", 10);
    Save(afSIrs, "R00000000000002", "120002", "STK-002", 4);
    // The amount that the last method of Calculate adds up, 15 on each waybill.
    Run("update tblfatuirs set fat_altm1 = 15");
    // Taken once the waybills are stored and before the transport begins, so that the comparison
    // at the end covers all that the transport did.
    const TState before = Tables();

    // A single letter is enough as a number: it names the series, and the form completes it with
    // the first free number.
    TNakliye& form = Load(user, "k\t", 2);
    CHECK(form.NakliyeNo->Text() == "K00000000000001");
    // The key puts the marked documents on the transport, which moves them from the free list to
    // the chosen one.
    form.Key(VK_F5);
    CHECK(form.sgTumBelgeler->RowCount() == 0 && form.xgSecilmisBelgeler->RowCount() == 2
        && form.xgSecilmisBelgeler->GetItem<TTransportDocument>(0)->Miktar == 10);
    // One waybill is taken off, is free again, and is put back, because Calculate needs the weight
    // of both.
    form.xgSecilmisBelgeler->ToggleMark(1);
    form.Click(*form.btnCikar);
    CHECK(form.sgTumBelgeler->RowCount() == 1);
    form.sgTumBelgeler->MarkAll(true);
    form.Click(*form.btnEkle);
    Calculate(form);

    // Compares the state of the posting in four parts: count and sum of the cash entries, count of
    // the voucher rows, the shares of freight added to the stock movements, and how many
    // transports have a key that a posting shares. A payment of 350 split by weights of 20 and 80
    // reads 1:350 0 70+280 1.
    const auto posted = [](const char* expected) {
        Expect("posted",
            "select concat_ws(' ', (select count(*)||':'||coalesce(sum(tutar), 0)::float8 from tblkasa),"
            " (select count(*) from tbldekotra), (select string_agg(sthar_nf::float8::text, '+' order by sthar_nf)"
            " from tblsthar where sthar_htur = 'E' and sthar_ftirsip is null and fisno = 'K00000000000001'),"
            " (select count(*) from tblnakliye n where exists (select from tblkasa where entegrefkey = n.entegrefkey)"
            " or exists (select from tbldekotra where entegrefkey = n.entegrefkey)))",
            expected);
    };
    form.cmbkayitSecim->UserSelect(1);
    form.cmbDagitim->UserSelect(1);  // by weight: 20 and 80 of 100
    // A payment needs a cash register, so the first confirmation posts nothing and leads to that
    // field.
    form.Click(*form.btnTamam);
    CHECK(form.ActiveControl() == form.neKasaKod);
    Enter(form, *form.neKasaKod, "00\t");
    form.Key(VK_F5);
    posted("1:350 0 70+280 1");
    // A posted transport leaves the form, which is then ready for a new one.
    CHECK(form.pcNakliye->ActivePage() == form.tsSabit && form.NakliyeNo->Text().isEmpty());

    // Paid again, within the same second: the first payment is taken back.
    for (int again = 0; again < 3; again++) {
        // ShowRecord resets the kind of posting when it opens a posted transport, so each round
        // has to choose it again. The expected text stays at one payment and two shares, which
        // shows that the rounds don't add up.
        Enter(form, *form.NakliyeNo, "K00000000000001\t");
        form.pcNakliye->SelectPage(form.tsToplamlar);
        form.cmbkayitSecim->UserSelect(1);
        form.cmbDagitim->UserSelect(1);
        Enter(form, *form.neKasaKod, "00\t");
        form.Click(*form.btnTamam);
        posted("1:350 0 70+280 1");
    }

    // Confirmed again, now by voucher: the payment is taken back. His invoice is among the purchases, which he hears.
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, gib_fatirs_no, cari_kodu, tipi)"
        " values (0, '2', 'NAK026000000007', 'NAK2026000000007', '120002', 2)");
    Enter(form, *form.NakliyeNo, "K00000000000001\t");
    CHECK(form.tsToplamlar->TabVisible() && form.pcNakliye->SelectPage(form.tsToplamlar));
    form.cmbkayitSecim->UserSelect(2);
    CHECK(form.cmbalishesabi->ItemIndex() == 4);  // what was sold bears it no more
    form.cmbDagitim->UserSelect(1);
    // The rate of 20 chooses the tax account that ends in 020.
    Enter(form, *form.edtKdvOran, "20\t");
    CHECK(form.edtHesapKod->Text() == "191-01-020");
    form.cmbalishesabi->UserSelect(11);  // an account that the stocks lack: the earlier posting stands
    // The earlier payment is taken back and the new posting made as one whole: when an account is
    // missing, the payment and the shares are still there afterwards.
    CHECK_RAISES(EKorvanWarning, form.Event([&] { form.btnTamam->Click(); }));
    posted("1:350 0 70+280 1");
    form.cmbalishesabi->UserSelect(4);
    form.Click(*form.btnTamam);
    user.Heard("aynı nakliyeyi ikinci kez");
    // The purchase is removed so that the question in TypeHisInvoice can come from the transport
    // alone.
    Run("delete from tblfatuirs where fatirs_no = 'NAK026000000007'");
    // The payment is gone, four voucher rows have taken its place, and the goods still bear 70 and
    // 280 once.
    posted("0:0 4 70+280 1");
    TypeHisInvoice(user);
    Expect("account of the freight", "select string_agg(distinct kod, ' ') from tbldekotra where kod like '760%'",
        "760-03-001");

    // Opened again, no kind of posting is chosen yet; nothing is taken back unasked.
    Enter(form, *form.NakliyeNo, "K00000000000001\t");
    CHECK(form.pcNakliye->SelectPage(form.tsToplamlar) && form.cmbkayitSecim->ItemIndex() == 0);
    {
        // The user answers no to whatever is asked, and the posting has to stay exactly as it was.
        const TPreparedAnswers refusal(
            {.Form = {}, .Question = [](const QString&, int) { return int(mrNo); }, .Dialog = {}});
        form.Click(*form.btnTamam);
    }
    posted("0:0 4 70+280 1");

    {  // Whoever deletes a waybill reads that its goods bear a part of the freight.
        QString asked;
        const TPreparedAnswers refusal({.Question = [&asked](const QString& text, int) {
            asked = text;
            return int(mrNo);
        }});
        // The question must name the transport, and after a no the waybill is not deleted.
        TSampleDocument waybill(afSIrs);
        CHECK(waybill.Load("R00000000000001") && !waybill.fat.Iptal(nullptr, true, true, true, fiDefault)
            && asked.contains("K00000000000001"));
    }

    // A cost that was posted is not saved without its posting.
    Enter(form, *form.Costs[2].amount, "60\t");
    form.pcNakliye->SelectPage(form.tsSabit);
    // The extra cost of 60 instead of 50 changes the total of a posted transport. BeforePost
    // refuses that, tells the user to confirm, and shows the page of totals where this is done.
    CHECK_RAISES(EAbort, form.Event([&] { form.xqNakliye->Post(); }));
    user.Heard("Tamam ile onaylayın");
    CHECK(form.pcNakliye->ActivePage() == form.tsToplamlar);
    form.pcNakliye->SelectPage(form.tsSabit);

    // Typing the same number again drops the refused change, so the deletion starts from the
    // stored record.
    Enter(form, *form.NakliyeNo, "K00000000000001\t");
    // The exception is the normal end here: the form deletes the transport itself and then stops
    // the deletion that the dataset had begun.
    CHECK_RAISES(EAbort, form.Event([&] { form.xqNakliye->Delete(); }));
    ExpectSame("deleted", before, [](const std::string& table) {  // numbers that were given stay so
        return table == "tbldekono" || table == "tblkasanum" || table == "dekontupdateresult";
    });
    form.Close();
}

// Two users at once: each document travels once, each number is given once, and who comes second is told.
static void SecondUsers(TMenuUser& user)
{
    TNakliye& form = Load(user, "K00000000000005\t", 2);
    // Another transport takes one of the waybills after this form has listed it as free.
    Run("insert into tblnakliyebelgelink values (0, 'K00000000000009', '3', 'R00000000000002', '120002')");
    form.Click(*form.btnEkle);
    user.Heard("R00000000000002");
    // The taken waybill is in neither list, while the other one was added all the same.
    CHECK(form.xgSecilmisBelgeler->RowCount() == 1 && form.sgTumBelgeler->RowCount() == 0);
    form.Click(*form.btnToplamlar);
    form.Click(*form.btnHesapla);
    // The key changes behind the form's back, as if another user had posted the transport, and the
    // confirmation has to notice that its record is out of date.
    Run("update tblnakliye set entegrefkey = 'other' where nakliyeno = 'K00000000000005'");
    CHECK_RAISES(EKorvanWarning, form.Event([&] { form.btnTamam->Click(); }));
    form.pcNakliye->SelectPage(form.tsSabit);
    Enter(form, *form.NakliyeNo, "K00000000000005\t");  // as he was told: it is read again
    CHECK(form.xqNakliye->FieldByName("ENTEGREFKEY").AsString() == "other");

    // Cancelling begins a new transport, into which the next number can be typed.
    form.Event([&] { form.xqNakliye->Cancel(); });
    Enter(form, *form.NakliyeNo, "K00000000000006\t");
    // The number is taken after it was typed and before the record is stored. Storing then moves
    // on to 7 and tells the user.
    Run("insert into tblnakliye (sube_kodu, nakliyeno, giriscikis) values (0, 'K00000000000006', 'G')");
    form.FocusControl(form.golge_text);
    user.Heard("K00000000000007");
    Expect("stored", "select count(*) from tblnakliye where nakliyeno = 'K00000000000007'", "1");

    form.pcNakliye->SelectPage(form.tsSabit);
    Enter(form, *form.NakliyeNo, "K00000000000020\t");
    // A plain post stores the new transport too and makes its page of documents available.
    form.Event([&] { form.xqNakliye->Post(); });  // the button above the form
    CHECK(form.tsBelge->TabVisible());
    form.Close();
}

// With a branch the goods go from branch 0 to that one; with 0 they move between warehouses of the
// same branch. Either way 3 pieces travel.
static void Transfer(const char* number, int16_t branch)
{
    const ProgramScope program(KindProgram(afDepo));
    TSampleDocument document(branch ? afDepo : afLokalDepo);
    document.fat.Ust.FatIrs_No = document.fat.Ust.Gib_Fatirs_No = number;
    document.fat.Ust.GirisCikisKod = {0, branch};
    document.Line("STK-001", 3, 10);
    document.fat.FGnlKalemler.GetKalem(0)->Gir_Depo_Kodu = 1;
    CHECK(document.Save() || document.Tell());
}

// What can travel which way; and a waybill that is invoiced on the way stays what it was.
static void Documents(TBasisClass& session)
{
    // The links go first and then the transports, so the waybills that Road saved are free again
    // for this test.
    Run("delete from tblnakliyebelgelink; delete from tblnakliye");
    AddBranch();
    session.ParamDoldur();
    Save(afSFat, "F00000000000001", "120001", "STK-001", 1);
    Transfer("D00000000000001", 1);
    Transfer("D00000000000002", 0);
    // Strings together the kinds of the free documents, one character for each, so 33 means two
    // waybills.
    const auto found = [](bool incoming, TCarriedKind kind) {
        QString kinds;
        for (const auto& document :
            ListFreeDocuments({.incoming = incoming, .kind = kind, .dates = {}, .numbers = {}, .customers = {}}))
            kinds += document->BelgeTipi;
        return kinds;
    };
    using enum TCarriedKind;
    // In all there are one invoice, two waybills and two transfers, each going out. Nothing can
    // come in to this branch.
    CHECK(found(false, Waybills) == "33" && found(false, Transfers) == "88" && found(false, Invoices) == "1"
        && found(false, All) == "13388" && found(true, All) == "");
    Run("update tblsthar set irs_inckeyno = (select min(inckeyno) from tblsthar where sthar_ftirsip = '3') where "
        "sthar_ftirsip = '1'");  // made of a waybill that is there, too
    // Among all documents the invoice is left out, since its goods would be listed twice, once
    // with the waybill. Asked for by itself it is still offered.
    CHECK(found(false, All) == "3388" && found(false, Invoices) == "1");
    Run("insert into tblnakliyebelgelink values (0, 'T0', '1', 'F00000000000001', '120001');"
        "update tblfatuirs set ftirsip = 'A' where fatirs_no = 'R00000000000001';"
        "update tblsthar set sthar_ftirsip = 'A', irsaliye_no = 'F00000000000001' where fisno = 'R00000000000001'");
    // The invoice travels already, so the waybill that was turned into it is no longer free
    // either. The other waybill and the two transfers remain.
    CHECK(found(false, All) == "388" && found(false, Waybills) == "3");
    Run("delete from tblnakliyebelgelink; update tblfatuirs set ftirsip = '3' where ftirsip = 'A';"
        "update tblsthar set sthar_ftirsip = '3', irsaliye_no = null where sthar_ftirsip = 'A'");
    Run("update tblsthar set irs_inckeyno = null where sthar_ftirsip = '1'");
    Run("update tblfatuirs set yedek = 'X' where fatirs_no = 'D00000000000002'");  // as a warehouse slip has it
    // A slip with another mark than D is no transfer that can travel, so one of the two is left.
    // The mark is put back afterwards for the steps below.
    CHECK(found(false, Transfers) == "8");
    Run("update tblfatuirs set yedek = 'D' where fatirs_no = 'D00000000000002'");
    {
        const BranchScope there(1);
        // Seen from the receiving branch, the transfer between branches comes in, under the kind
        // 9. The local one and the waybills belong to the other branch.
        CHECK(found(true, All) == "9" && found(false, All) == "");
    }

    Run("insert into tblnakliye (sube_kodu, nakliyeno, giriscikis) values (0, 'T1', 'C')");
    const TTransportDocuments all = ListFreeDocuments(
        {.incoming = false, .kind = All, .dates = {}, .numbers = {}, .customers = {}});
    // The pointers are borrowed from the list above, which has to live until the documents have
    // been added.
    std::vector<TTransportDocument*> chosen;
    for (const auto& document : all)
        chosen.push_back(document.get());
    // An empty answer means that no document was refused. What the transport carries is no longer
    // free.
    CHECK(AddCarriedDocuments("T1", chosen).isEmpty() && found(false, All) == "");
    const auto weight = [] { return MeasureTransport("T1", false, "V1").weight; };
    // The five documents weigh 20 + 80 + 2 + 6 + 6 = 114.
    CHECK(weight() == 10 * 2 + 4 * 20 + 1 * 2 + 3 * 2 + 3 * 2);
    // Invoicing a waybill moves its quantity to another column and leaves 0 behind. The weight
    // must still be 114, and the invoiced waybill must not become free again.
    Run("update tblsthar set sthar_ftirsip = 'A', f_yedek3 = sthar_gcmik, sthar_gcmik = 0 where fisno = "
        "'R00000000000001'");
    Run("update tblfatuirs set ftirsip = 'A' where fatirs_no = 'R00000000000001'");
    CHECK(weight() == 114 && found(false, All) == "");

    Run("delete from tblnakliyebelgelink where belgeno <> 'D00000000000001'");  // it has no customer
    const auto posting = TEntegrasyonFactory::GetEntegrasyonEngine(etKasa);
    posting->FisNo = "T1";
    posting->Tutar = 9;
    posting->PrepareData();
    // The transfer has no customer, yet it yields a line of cost that bears the whole amount of 9.
    CHECK(posting->GiderKalemleri().size() == 1 && posting->GiderKalemleri()[0].Tutar == 9);
}

// Whoever deletes an invoice with its waybill reads it, too.
static void WithItsInvoice()
{
    // The waybill travels with a transport that has a posting key, and is then turned into an
    // invoice.
    Save(afSIrs, "R00000000000009", "120001", "STK-001", 10);
    Run("insert into tblnakliye (sube_kodu, nakliyeno, entegrefkey) values (0, 'K00000000000009', 'POSTED');"
        "insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) values"
        " (0, 'K00000000000009', '3', 'R00000000000009', '120001')");
    const ProgramScope invoices(1, 1);
    TSampleDocument waybill(afSIrs), invoice;
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo number = "F00000000000009";
    CHECK(waybill.Load("R00000000000009")
        && waybill.fat.Irs_Fat(number, afSFat, &next, waybill.fat.Ust.Tarih, waybill.fat.Ust.Tarih, false, 0));
    QStringList asked;
    // Says yes to questions and closes mere messages, so the deletion runs through, and keeps each
    // text for the check below.
    const TPreparedAnswers both({.Question = [&asked](const QString& text, int kind) {
        asked += text;
        return int(IsQuestion(kind) ? mrYes : mrOk);
    }});
    CHECK(
        (invoice.Load("F00000000000009") && invoice.fat.Iptal(nullptr, true, true, true, fiDefault)) || invoice.Tell());
    // Invoice and waybill are deleted together, but the transport is named just once.
    CHECK(asked.filter("K00000000000009").size() == 1);
    Expect("gone", "select count(*) from tblfatuirs where fatirs_no in ('F00000000000009', 'R00000000000009')", "0");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    TMenuUser user;
    // The order matters: the transports need the vehicle of the first test, and SecondUsers and
    // Documents use the two waybills that Road saves and leaves in place.
    VehiclesAndDrivers(user);
    Numbers();
    Road(user);
    SecondUsers(user);
    Documents(*session);
    WithItsInvoice();
    TFaturaMainForm::Of(*session).Free();
    return failures;
}
