// What stands beside a line is saved, reopened and corrected as it was typed: cells, descriptions, special fields.
#include "module/core/settings/special_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/database/test_database.h"

using TFields = QMap<QString, QString>;
// Message texts and names of opened windows, in order, since the list was last emptied. Heard and
// the constructor of TClerk empty it.
static QStringList told;
// An entry serves one opening only: it is taken out when its window comes up, so a window that
// opens twice needs its work set twice.
static std::map<QString, std::function<void(TForm&)>> windows;  // what the user does in them next, by name

// Stands in for the user at each dialog. A box with a field memAciklama is a message and leaves
// its text in told; another window leaves its name, which lets a test check that it was opened.
static TAnswers Answers()
{
    TAnswers answers;
    answers.Form = [](TForm& box) {
        const auto* text = dynamic_cast<TWinControl*>(box.FindComponent("memAciklama"));
        told += text ? text->Text() : box.Name();
        // The entry is taken out of the map before it runs, so the work may itself register
        // something for the same name without destroying the function that is running.
        if (auto work = windows.extract(box.Name()))
            work.mapped()(box);
        // Applies only if the work did not already close the window: messages are accepted, the
        // question about the same goods is declined, other windows are cancelled.
        if (!box.ModalResult)
            box.ModalResult = text ? mrOk : box.Name() == "SameGoodsForm" ? mrNo : mrCancel;
        return true;
    };
    answers.Question = [](const QString& text, int kind) {
        told += text;
        // Questions get yes, so a test that needs a no has to put its own answers in force, as
        // Codes does for the second order.
        return IsQuestion(kind) ? mrYes : mrOk;
    };
    return answers;
}

// Looks for the words in all that was told and empties the list whether or not they are found, so
// a second call cannot find the same message. On a miss the comma expression prints what was heard
// and yields false, which lets the surrounding CHECK fail with a reason.
static bool Heard(const char* words)
{
    const QString all = std::exchange(told, {}).join('|');
    return all.contains(words) || (std::printf("heard: %s\n", qPrintable(all)), false);
}

// Works in one document by keyboard. The constructor opens it by number and walks through the
// header to the stock field; Line and ChangeFirstLine then walk through line fields, and Confirm
// stores and closes. Correcting a stored document takes a new TClerk with the same number.
struct TClerk {
    TGnlFatFrm* form;

    TClerk(TAltFat kind, const char* number, const std::function<void(TGnlFatFrm&)>& boxes = {}, TFields header = {})
    {
        told.clear();
        form = TGnlFatFrm::FormOlustur(nullptr, kind);
        ProcessMessages();
        form->SayfaKontrol->SelectPage(form->UstTS);
        FocusAndSelect(form->Numara, true);
        Press(QString(number) + '\n');
        // A stored document brings its account along, so one is typed only for a new document
        // whose cursor has stopped there: the supplier for the two purchase kinds, else the
        // customer.
        if (form->GnlFat->IsYeni() && At() == "CariKod")
            Press(kind == afAIrs || kind == afAFat ? "320001\n" : "120001\n");
        // Between the account and the walk, so that header fields which depend on these boxes are
        // met on the way.
        if (boxes)
            boxes(*form);
        // The walk must end in the stock field; a header field that refuses its text shows up
        // here.
        CHECK(Through(header) == "Kod");
    }
    QString At() const { return form->ActiveControl() ? form->ActiveControl()->Name() : QString(); }
    void Press(const QString& keys) const
    {
        form->Type(keys.toUtf8().constData());
        // Handles the messages that the keys caused, so that At sees where the cursor finally
        // rests.
        while (ProcessMessages()) {
        }
    }
    // With Enter to the stock field; returns the field in which the cursor stays.
    QString Through(TFields fields) const
    {
        // Stops at the stock field or at a field met for the second time, which means that it
        // refused its text or that the cursor was sent back. The name returned then tells which
        // one: an unknown account 999 gives "MuhasebeKodu".
        for (QStringList passed; At() != "Kod" && !passed.contains(At());) {
            passed += At();
            // A field that is not in the map yields an empty text and is passed with Enter alone,
            // which keeps its content. Those found are removed, so what remains at the end was not
            // met.
            const QString text = fields.take(At());
            // A text that ends in a tab leaves the field with that key, in place of Enter.
            Press(text.endsWith('\t') ? text : text + '\n');
        }
        // Reaching the stock field with texts left over means that the form never stopped at those
        // fields, for example because they are hidden or disabled. This counts as a failure, else
        // a test could pass without having typed its value.
        if (At() == "Kod" && !fields.isEmpty())
            std::printf("no way to %s\n", qPrintable(fields.firstKey())), failures++;
        return At();
    }
    QString Line(const char* stock, const TFields& fields) const
    {
        Press(QString(stock) + '\n');
        if (fields.contains("DepoKod")) {  // the cursor has passed what is filled
            Press("1");
            FocusAndSelect(form->DepoKod, true);
        }
        return Through(fields);
    }
    // Ctrl+Home goes to the first line and Tab into its fields. Fields that are not named keep
    // what they hold. The stored line changes only with Confirm, which several tests check in
    // between.
    QString ChangeFirstLine(const TFields& fields) const
    {
        form->Key(VK_HOME, ssCtrl);
        Press("\t");
        return Through(fields);
    }
    // Opens the totals with F5 and accepts them. Afterwards the member form points to a form that
    // is gone, so the clerk must not be used any further.
    void Confirm() const
    {
        form->Key(VK_F5);
        while (ProcessMessages()) {
        }
        const TRef<TGnlFatFrm> open(form);
        CHECK(TypeInto("ToplamOKBtn", "\n"));
        while (ProcessMessages()) {
        }
        // Should the form still be there, Heard is asked for words that no dialog says: it prints
        // the messages that may explain why, and fails the check.
        CHECK(!open || Heard("the form closed"));
    }
};

// Joins the asked columns with spaces and the lines with commas, in line order, and compares the
// whole. concat_ws leaves nulls out, so "Mavi O'nun" is a first and a third description with a
// null between. Columns may be taken from the line (l), its detail row (d) or its descriptions
// (n). The number is matched by its ending, so each document needs its own.
static void Stored(const char* number, const QString& columns, const char* expected, const QString& table = "sthar")
{
    Expect(number,
        "select string_agg(concat_ws(' '," + columns + "),', ' order by sira) from " + table
            + " l left join tblkalemdetay d on d.refinckeyno=l.inckeyno and d.tablotipi="
            + (table == "sthar" ? '1' : '2')
            + " left join ssatirac n on (n.fatno,n.bgtip,n.sirano)=(l.fisno,l.sthar_ftirsip,l.sira)"
              " where fisno like '%0"
            + number + '\'',
        expected);
}

// ---- Cells

// One quantity a row of the window; none: its proposal is taken.
static void ChooseCells(const QStringList& quantities = {})
{
    // Only prepares the work; the window opens later, hence the copy of the quantities. They go
    // into the last column from row 1 downwards, then the window is accepted.
    windows["frmDinamikDepo"] = [quantities](TForm& window) {
        auto& grid = dynamic_cast<TKorCompGrid&>(*window.FindComponent("Hucreler"));
        for (int row = 1; const QString& quantity : quantities) {
            grid.SelectAndFocusCell(row++, grid.ColCount() - 1);
            window.Type((quantity + '\n').toUtf8());
        }
        window.Click(dynamic_cast<TControl&>(*window.FindComponent("btnTamam")));
    };
}

// Adds up the quantities by direction and cell, G for what comes in and C for what goes out. An
// empty expectation means that nothing is booked.
static void Cells(const char* number, const char* expected)
{
    Expect(number,
        QString("select string_agg(concat(gc,' ',hucrekodu,'=',trim_scale(q)),', ' order by gc,hucrekodu) from (select"
                " gc,hucrekodu,sum(netmiktar) q from dephar d join sthar l on (l.inckeyno,l.fisno,l.sthar_gckod)="
                "(d.stharinc,d.depoharfisno,d.gc) where fisno like '%0")
            + number + "' group by 1,2) c",
        expected);
    // Asked on each call, over all documents: a cell booking must not outlive the line it belongs
    // to.
    Expect(
        "cells without a line", "select count(*) from dephar where stharinc not in (select inckeyno from sthar)", "0");
}

// Lays the ground for the roads that follow: they go on using the warehouses 5 and 6, their cells
// and the documents 801 to 803.
static void PlacedAndPicked()
{
    Run("update tblparam set seri_takibi='H'");  // cells need no serials
    // The table was changed directly, so the session has to load its parameters again before the
    // form can go by them.
    NeededSession().ParamDoldur();
    Run("insert into tblstokdp (sube_kodu,depo_kodu,depo_ismi,c_yedek1) values (0,5,'Raflı','E'), (0,6,'Soğuk','E')");
    Run("insert into tbldephucre values ('A',0,5,null), ('B',0,5,null), ('S',0,6,null)");
    // Stays in force for the next roads too, until CellsGivenUp removes it.
    WriteSetting("DINDEPO", "OTOMATIKISLEM", "0");
    const TClerk receipt(afAIrs, "801");
    ChooseCells({"4", "16"});
    receipt.Line("STK-001", {{"DepoKod", "5"}, {"Miktar", "20"}, {"Fiyat", "50"}});
    Cells("801", "G A=4, G B=16");
    receipt.Confirm();

    const TClerk waybill(afSIrs, "802");
    ChooseCells({"5", "5"});  // more than the first cell holds: the window stays, and is left
    waybill.Line("STK-001", {{"DepoKod", "5"}, {"Miktar", "10"}, {"Fiyat", "50"}});
    CHECK(Heard("A hücresinde"));
    // The refused window was cancelled, and nothing of the attempt may remain booked.
    Cells("802", "");
    waybill.form->Key(VK_HOME, ssCtrl);
    ChooseCells();
    // The menu opens the window again for the line under the cursor. Accepting its proposal
    // empties the first cell and takes the rest from the second: 4 + 6 = 10.
    CHECK(waybill.form->Menus->Run("DinamikDepoHcreYerletirme1"));
    Cells("802", "C A=4, C B=6");
    waybill.Confirm();
    Cells("802", "C A=4, C B=6");

    const TClerk correction(afSIrs, "802");
    ChooseCells();
    correction.ChangeFirstLine({{"Miktar", "9"}});
    // The change to 9 waits in the form, so the database still has 10. Confirming takes the
    // missing piece from the last cell: 4 + 5.
    Cells("802", "C A=4, C B=6");
    correction.Confirm();
    Cells("802", "C A=4, C B=5");

    const TClerk undoing(afAIrs, "801");
    undoing.form->Key(VK_HOME, ssCtrl);
    // Goods of this receipt have already been picked, so its placing can no longer be undone.
    CHECK(undoing.form->Menus->Run("DinamikDepoYerletirmeToplamaptali1") && Heard("sonradan toplanmış"));

    const TClerk transfer(afLokalDepo, "803");
    ChooseCells();
    transfer.Line("STK-001", {{"DepoKod", "5"}, {"GDKod", "6"}, {"Miktar", "3"}});
    transfer.Confirm();
    // Cell A is empty by now, so the 3 pieces leave from B and arrive in S, the cell of the other
    // warehouse.
    Cells("803", "C B=3, G S=3");
}

// Another user picks the rest while the window is open.
static void PickedMeanwhile()
{
    const TClerk late(afSIrs, "804");
    ChooseCells();
    // Wraps the work that ChooseCells has just registered: the other user's booking comes first,
    // then the proposal, by now out of date, is accepted.
    windows["frmDinamikDepo"] = [confirm = windows["frmDinamikDepo"]](TForm& window) {
        // Of the 16 pieces in B, 5 went to waybill 802 and 3 to transfer 803. Adding the remaining
        // 8 to the transfer leaves nothing to pick.
        Run("update tbldephar set netmiktar=netmiktar+8 where hucrekodu='B' and depoharfisno like '%0803'");
        confirm(window);
    };
    late.Line("STK-001", {{"DepoKod", "5"}, {"Miktar", "2"}, {"Fiyat", "50"}});
    // The line must be refused as a whole, not kept without its cells.
    CHECK(Heard("B hücresinde") && !late.form->KalemSayisi());
    Cells("804", "");
}

// The invoice takes over the cells of waybill 802, which holds 9 pieces (A 4, B 5), and the two
// must add up to these 9 after each step.
static void InvoicedInParts()
{
    Parameter("irsaliyeparcalama='E', irssaklansin='E'");
    const TClerk invoice(afSFat, "805");
    invoice.Press("STK-001\n");
    invoice.form->FocusControl(invoice.form->IrsaliyeNo);
    // The 6 pieces are taken in the order of the cells, 4 and 2, and the waybill keeps the 3 left
    // in B. This is checked before Confirm, so the line was booked as it was entered.
    invoice.Through({{"IrsaliyeNo", "802"}, {"Miktar", "6"}});
    Cells("805", "C A=4, C B=2");
    Cells("802", "C B=3");
    invoice.form->KalemGetir(0, false);
    invoice.form->AskDeleteLine(0);
    // Deleting the invoice line gives the waybill both cells back in full.
    Cells("802", "C A=4, C B=5");

    // Lines that wait in memory: one that is fed, and one that is corrected.
    CHECK(invoice.form->Feed->Add({{"STK-001", 5, {{"IrsaliyeNo", "802"}}}}));
    invoice.Confirm();
    Cells("805", "C A=4, C B=1");
    Cells("802", "C B=4");
    const TClerk correction(afSFat, "805");
    // Going from 5 to 3 frees one piece in A and one in B: the waybill grows from B 4 to A 1 and B
    // 5.
    correction.ChangeFirstLine({{"Miktar", "3"}});
    correction.Confirm();
    Cells("805", "C A=3");
    Cells("802", "C A=1, C B=5");
    Parameter("irsaliyeparcalama='H'");
}

// What the invoice takes from elsewhere leaves the cells there, and those of the waybill get theirs back.
static void InvoicedFromElsewhere()
{
    Parameter("irsaliyeparcalama='E', irssaklansin='E'");
    // Puts 10 pieces into each of the two warehouses, so that the sums at the end can be followed.
    for (const auto& [number, depot] : {std::pair{"891", "5"}, {"892", "6"}}) {
        const TClerk receipt(afAIrs, number);
        ChooseCells();
        receipt.Line("STK-003", {{"DepoKod", depot}, {"Miktar", "10"}, {"Fiyat", "50"}});
        receipt.Confirm();
    }
    const TClerk waybill(afSIrs, "893");
    ChooseCells();
    waybill.Line("STK-003", {{"DepoKod", "6"}, {"Miktar", "4"}, {"Fiyat", "80"}});
    waybill.Confirm();
    Cells("893", "C S=4");
    const TClerk invoice(afSFat, "894");
    invoice.Press("STK-003\n");
    invoice.form->FocusControl(invoice.form->IrsaliyeNo);
    invoice.Through({{"IrsaliyeNo", "893"}, {"Miktar", "4"}});
    invoice.Confirm();
    Cells("894", "C S=4");
    const TClerk correction(afSFat, "894");
    ChooseCells();
    // The line leaves the warehouse of its waybill. Its 4 pieces must now come from the cells of
    // warehouse 5.
    correction.ChangeFirstLine({{"DepoKod", "5"}});
    correction.Confirm();
    // For each warehouse the stock and the sum of its cells must agree: 5 falls from 10 to 6, and
    // 6 is back at 10.
    Expect("stock and cells of both warehouses",
        "select string_agg(concat_ws(' ',depo_kodu,trim_scale(top_giris_mik-top_cikis_mik),(select trim_scale(sum(case"
        " gc when 'G' then netmiktar else -netmiktar end)) from dephar d join dephucre c using (hucrekodu) where"
        " c.depo_kodu=p.depo_kodu and d.stokkodu=p.stok_kodu)),', ' order by depo_kodu) from stokph p where"
        " stok_kodu='STK-003' and depo_kodu in (5,6)",
        "5 6 6, 6 10 10");
    Parameter("irsaliyeparcalama='H'");
}

// The counterpart of the refusal in PlacedAndPicked: nothing was picked from this receipt, so its
// placing may be undone.
static void CellsGivenUp()
{
    const TClerk receipt(afAIrs, "806");
    ChooseCells();
    receipt.Line("STK-002", {{"DepoKod", "6"}, {"Miktar", "2"}, {"Fiyat", "50"}});
    receipt.Confirm();
    RemoveSetting("DINDEPO", "OTOMATIKISLEM");
    const TClerk undoing(afAIrs, "806");
    undoing.form->Key(VK_HOME, ssCtrl);
    CHECK(undoing.form->Menus->Run("DinamikDepoYerletirmeToplamaptali1"));
    // Undoing waits for Confirm like other corrections, so the booking is still there until then.
    Cells("806", "G S=2");
    undoing.Confirm();
    Cells("806", "");
}

// ---- Warehouses and pickers

// The first row of the list that the button opens.
static QString Picked(const TClerk& clerk, const char* button, const TWinControl* field, const char* search = "")
{
    TAnswers answers = Answers();
    answers.Form = [search](TForm& picker) {
        picker.Type(search);
        picker.Type("\n");
        return true;
    };
    // In force until the function returns. Meanwhile the list gets the search text and Enter, and
    // the usual answers do not record it.
    const TPreparedAnswers picking(answers);
    clerk.form->Click(dynamic_cast<TControl&>(*clerk.form->FindComponent(button)));
    return TextOf(field);
}

static void Warehouses()
{
    Run("update tblstokdp set depo_kilitle='E' where depo_kodu=6");
    Parameter("satis_depo_kodu='E'");
    const TClerk transfer(afLokalDepo, "851");
    TGnlFatFrm& f = *transfer.form;
    f.SayfaKontrol->SelectPage(f.UstTS);
    CHECK(Picked(transfer, "topludeporehbtn", f.TOPLUDEPOKODU, "Merkez") == "1");
    for (const char* refused : {"1", "6", "77"}) {  // the same, a locked one, none
        FocusAndSelect(f.TopluGDepo, true);
        transfer.Press(QString(refused) + '\n');
        // The cursor that stays in the field is the sign of refusal.
        CHECK(transfer.At() == "TopluGDepo");
    }
    CHECK(Picked(transfer, "TopluGDepoRehbtn", f.TopluGDepo, "Mağaza") == "2");
    CHECK(transfer.Through({}) == "Kod" && transfer.Line("STK-001", {{"Miktar", "1"}}) == "Kod");
    // The second figure is the warehouse the goods go to.
    Stored("851", "depo_kodu,l.i_yedek8", "1 2");
    Parameter("satis_depo_kodu='H'");
    Run("update tblstokdp set depo_kilitle='H'");

    const TClerk byLine(afLokalDepo, "852");
    byLine.Press("STK-001\n");
    CHECK(Picked(byLine, "DepoKodRehBtn", byLine.form->DepoKod, "Mağaza") == "2");
    CHECK(Picked(byLine, "GDKodRehBtn", byLine.form->GDKod, "Raflı") == "5");

    const TClerk slip(afAmbarC, "853", {}, {{"CariKod", "OFIS"}});
    slip.Press("STK-001\n");
    CHECK(Picked(slip, "AmbarEkAcikRehBtn", slip.form->AmbarEkAcik, "TANITIM") == "TANITIM");
}

// The warehouse and its stock figures must change branch together, as both tables carry the branch
// beside the warehouse.
static void GiveShelvesTo(const char* branch)  // warehouse 5
{
    for (const QString table : {"tblstokdp", "tblstokph"})
        Run("update " + table + " set sube_kodu=" + branch + " where depo_kodu=5");
}

static void ShippedByAnotherBranch()
{
    Parameter("farklisubesipsevk='E'");
    GiveShelvesTo("7");
    Run("insert into tblsipsevkyetki (yetsube_kodu,depo_kodu) values (0,5)");
    Run("update tblstsabit set sube_kodu=-1 where stok_kodu='STK-001'");
    Run("update tblcasabit set sube_kodu=-1 where cari_kod='120001'");
    const TClerk order(afSSip, "861");
    TGnlFatFrm& f = *order.form;
    order.Press("STK-001\n");
    order.Press("1");
    FocusAndSelect(f.edtsevksubedepo, true);
    order.Press("1\n");
    // The form does not take warehouse 1 here, while the list offers 5, for which the right was
    // entered above.
    CHECK(order.At() == "edtsevksubedepo");
    CHECK(Picked(order, "edtsevksubeDeporeh", f.edtsevksubedepo) == "5");
    CHECK(order.At() == "chkMusSevk");
    FocusAndSelect(f.Miktar, true);
    CHECK(order.Through({{"Miktar", "1"}, {"Fiyat", "5"}}) == "Kod");
    Stored("861", "sevksubedepo", "5", "sipatra");
    // Back to branch 0, in which the warehouse was created, for the roads that follow.
    GiveShelvesTo("0");
    Parameter("farklisubesipsevk='H'");
}

// The codes of a line must be known in the branch that delivers it.
static void DeliveredByAnotherBranch()
{
    Run("insert into tblsubeler (sube_kodu,isletme_kodu,unvan,merkezmi,aktif) values (7,1,'Ankara','H','E')");
    Run("insert into tblcariplasiyer (plasiyer_kodu,sube_kodu) values ('BURADA',0), ('ORADA',7)");
    Run("update tblparam set plasiyer_var='E'");
    NeededSession().ParamDoldur();
    const TClerk order(afSSip, "862", [](TGnlFatFrm& f) { Tick(f.Farklisube, true); }, {{"PlasKod", "BURADA"}});
    // Feeds a line for delivery by branch 7 with the given salesperson. The header has BURADA, who
    // is known only in branch 0, so a line that names him must fail, while ORADA passes.
    const auto fed = [&](const char* salesperson) {
        return order.form->Feed->Add(
            {{"STK-001", 1, {{"Fiyat", 5.0}, {"SubeKodu", 7}, {"stra_PlasKod", salesperson}}}});
    };
    // The first letter is left out so that the word is found with a capital or a small one.
    CHECK(!fed("BURADA") && Heard("lasiyer"));
    CHECK(fed("ORADA"));
    Stored("862", "l.sube_kodu,plasiyer_kodu", "7 ORADA", "tblsipatra");
    Run("update tblparam set plasiyer_var='H'");
    Run("delete from tblsubeler where sube_kodu=7");
    NeededSession().ParamDoldur();
}

static void OtherPickers()
{
    Parameter("yatirimtesvik='E', ambno_takibi='E'");
    Run("update tblstsabitek set stokmevzuat=10 where stok_kodu='STK-001'");
    const TClerk incentive(
        afSIrs, "871", [](TGnlFatFrm& f) { Tick(f.chbYatirimTesvik, true); }, {{"ambar_fisno", "42"}});
    // The number typed as 42 is filled up with zeros to 15 digits.
    CHECK(QString(incentive.form->GnlFat->Ust.AmbFisNo) == "000000000000042");
    incentive.Press("STK-001\n1");
    FocusAndSelect(incentive.form->KalemIstisnaKod, true);
    // With stokmevzuat 10 the stock does not accept 308; SpecialFields shows that code with 9, and
    // 339 with 10.
    incentive.Press("308\n");  // that of machines
    CHECK(incentive.At() == "KalemIstisnaKod");
    Picked(incentive, "KalemIstisnaKodRehBtn", incentive.form->KalemIstisnaKod);  // the last field: the line is whole
    CHECK(incentive.At() == "Kod" && GetLineExemptionCode(*incentive.form->GnlFat, 0) == 339);
    Run("update tblstsabitek set stokmevzuat=0 where stok_kodu='STK-001'");
    Parameter("yatirimtesvik='H', ambno_takibi='H'");

    // The purchase at 43 is what the list of the sale below has to offer.
    const TClerk purchase(afAFat, "872");
    purchase.Line("STK-001", {{"Miktar", "1"}, {"Fiyat", "43"}});
    purchase.Confirm();
    WriteSetting("FATURA", "OTVALISFIYAT", "1");
    const TClerk sale(afSFat, "873");
    sale.Press("STK-001\n1");
    sale.form->OTVFiyat->SetEnabled(true);  // as for a stock with the tax
    static_cast<TControl*>(sale.form->FindComponent("OTVFiyatRehBtn"))->SetEnabled(true);
    // Only the beginning is compared, since the field may show decimals after it.
    CHECK(Picked(sale, "OTVFiyatRehBtn", sale.form->OTVFiyat, "872").startsWith("43"));
    RemoveSetting("FATURA", "OTVALISFIYAT");
}

// The product in the editor gives way to its materials, which go from and to the same warehouses. What is made on the
// way is not sent.
static void RecipeIntoTransfer()
{
    Run("insert into tblesnstmas (stokkodu,mamulmu,otorec,formul_toplami) values ('STK-001','E','H',1),"
        " ('STK-002','E','E',1), ('STK-003','H','H',1), ('STK-005','H','H',1)");
    // One STK-001 takes 2 of STK-002 and 1 of STK-005, and one STK-002 takes 3 of STK-003. Four
    // pieces therefore need 4 * 2 * 3 = 24 of STK-003 and 4 of STK-005; STK-002 itself must not
    // appear.
    Run("insert into tblstokurm (mamul_kodu,ham_kodu,miktar,opr_bil) values ('STK-001','STK-002',2,'B'),"
        " ('STK-001','STK-005',1,'B'), ('STK-002','STK-003',3,'B')");
    Parameter("uret_recete='E',c_yedek4='E',mikkont='E'");
    const TClerk transfer(afLokalDepo, "881");
    TGnlFatFrm& f = *transfer.form;
    transfer.Press("STK-001\n");
    for (const auto& [field, text] :
        {std::pair<TWinControl*, const char*>{f.DepoKod, "1"}, {f.GDKod, "2"}, {f.Miktar, "4\n"}}) {
        FocusAndSelect(field, true);
        transfer.Press(text);
    }
    FocusAndSelect(f.Miktar, true);  // which must not stay empty
    // The name of the window in told proves that it was opened. It was cancelled, and the
    // materials are to come all the same.
    CHECK(f.Menus->Run("ReceteGetirme") && Heard("isemrinoform"));
    // Read without Confirm: the materials are stored as lines at once, each with both warehouses
    // of the product.
    Stored("881", "stok_kodu,trim_scale(sthar_gcmik),depo_kodu,l.i_yedek8", "STK-003 24 1 2, STK-005 4 1 2");

    const TClerk slip(afAmbarC, "882", {}, {{"CariKod", "OFIS"}});
    slip.Press("STK-001\n");
    FocusAndSelect(slip.form->Miktar, true);
    slip.Press("4\n");
    CHECK(slip.form->Menus->Run("ReceteGetirme") && Heard("isemrinoform"));
    Stored("882", "stok_kodu,trim_scale(sthar_gcmik)", "STK-003 24, STK-005 4");
    Run("delete from tblesnstmas where stokkodu like 'STK-%'");
    Parameter("uret_recete='H',c_yedek4='H',mikkont='H'");
}

// ---- Descriptions and special fields

static void Described()
{
    Parameter("c_yedek3='E'");
    // The row named BASLIK holds the captions of the description fields, so it must exist before
    // the form opens; its first text is expected on the label Lb_1.
    Run("insert into tblssatirac (sube_kodu,bgtip,fatno,ckod,sirano,aciklama1) values "
        "(0,'1','BASLIK','BASLIK',0,'Renk')");
    const char* notes = "n.aciklama1,n.aciklama2,n.aciklama3";
    const TClerk clerk(afSFat, "811");
    CHECK(static_cast<TLabel*>(clerk.form->FindComponent("Lb_1"))->Caption() == "Renk");
    // The second field is left empty by Tab, and the apostrophe must survive being written to the
    // database.
    clerk.Line("STK-001", {{"Acik1", "Mavi\t"}, {"Acik2", "\t"}, {"Acik3", "O'nun"}, {"Miktar", "1"}, {"Fiyat", "5"}});
    clerk.Line("STK-002", {{"Miktar", "1"}, {"Fiyat", "5"}});  // those of the line before stay
    WriteSetting("FATURA", "SATIRACIKLAMABOSGELSIN", "1");
    // The setting takes effect when a new line begins, so one is begun here; otherwise the editor
    // would still hold the descriptions carried over.
    clerk.form->StartNewLine();
    clerk.Line("STK-003", {{"Miktar", "1"}, {"Fiyat", "5"}});
    RemoveSetting("FATURA", "SATIRACIKLAMABOSGELSIN");
    Stored("811", notes, "Mavi O'nun, Mavi O'nun, ");
    clerk.Confirm();

    const TClerk correction(afSFat, "811");
    correction.form->Key(VK_HOME, ssCtrl);
    correction.Press("\t");
    CHECK(correction.At() == "Acik1");
    correction.Through({{"Acik1", "Sarı"}});
    correction.form->Key(VK_HOME, ssCtrl);  // the line shows what waits, not what is stored
    CHECK(TextOf(static_cast<TWinControl*>(correction.form->FindComponent("Acik1"))) == "Sarı");
    // The new text is visible in the form, yet the database keeps the old one until Confirm.
    Stored("811", notes, "Mavi O'nun, Mavi O'nun, ");
    correction.form->StartNewLine();
    correction.Confirm();
    // Only the corrected line changes, although the second one got its text from it.
    Stored("811", notes, "Sarı O'nun, Mavi O'nun, ");
    Parameter("c_yedek3='H'");
}

// Each case types its fields into a new document, stores it, corrects the first line and stores
// again. Only the named fields are changed, so the second result also shows that the others
// survive.
static void SpecialFields()
{
    const struct {
        const char *number, *parameters, *off;
        int legislation;
        TAltFat kind;
        std::function<void(TGnlFatFrm&)> boxes;
        TFields typed, corrected;
        const char *columns, *first, *second;
    } cases[] = {{"821", "sarjfaturasi='E'", "sarjfaturasi='H'", 0, afSFat, [](TGnlFatFrm& f) { Choose(f.cmbSarj, 2); },
                     {{"SarjSeri", "S-1"}}, {{"SarjSeri", "S-2"}}, "sarjseri", "S-1", "S-2"},
        {"822", "gekap='E'", "gekap='H'", 5, afSFat, {}, {{"gekapTutar", "1,5"}, {"gekapAmbTutar", "2"}},
            {{"gekapAmbTutar", "3"}}, "trim_scale(gekaptutar),trim_scale(gekapambalajtutar)", "1.5 2", "1.5 3"},
        {"828", "gekap='E'", "gekap='H'", 5, afSFat, {}, {{"gekapTutar", "1,5"}, {"gekapAmbTutar", "2"}},
            {{"Miktar", "4"}}, "trim_scale(gekaptutar),trim_scale(gekapambalajtutar)", "1.5 2", "3 4"},
        {"823", "yatirimtesvik='E'", "yatirimtesvik='H'", 9, afSFat,
            [](TGnlFatFrm& f) { Tick(f.chbYatirimTesvik, true); }, {{"KalemIstisnaKod", "308"}}, {{"Miktar", "3"}},
            "d.i_yedek1", "308", "308"},
        {"826", "tevkifatiade='E', kdvdegis='E'", "tevkifatiade='H'", 0, afSFat,
            [](TGnlFatFrm& f) {
                // The type is set and its handler called before the box is ticked; the handler
                // gets the control as its sender, as it would from the form.
                f.DocumentType->Set(ftIade);
                f.DocumentType->TipiChange(f.Tipi);
                Tick(f.TevkifatIade, true);
            },
            {{"kdvTutar", "7"}}, {{"kdvTutar", "8"}}, "trim_scale(kdvtutar)", "7", "8"},
        {"827", "yatirimtesvik='E'", "yatirimtesvik='H'", 10, afSIrs,
            [](TGnlFatFrm& f) { Tick(f.chbYatirimTesvik, true); }, {{"KalemIstisnaKod", "339"}}, {{"Miktar", "3"}},
            "d.i_yedek1", "339", "339"},
        {"824", "halfaturasi='E'", "halfaturasi='H'", 0, afSFat, [](TGnlFatFrm& f) { Choose(f.cmbHalFat, 2); },
            {{"KunyeNo", "1234567890123456789"}, {"MalSahibi", "Ali"}}, {{"MalSahibi", "Veli"}}, "kunyeno,malsahibi",
            "1234567890123456789 Ali", "1234567890123456789 Veli"},
        {"825", "ihrexportmik='E'", "ihrexportmik='H'", 0, afSIrs,
            [](TGnlFatFrm& f) {
                f.DocumentType->Set(ftIhracat);
                f.DocumentType->TipiChange(f.Tipi);
                // The list counts from 0, one below the value of the type.
                Choose(f.IthIhr_tipi, ftIhrKayit - 1);
                Put(f.exportrefnumara, "IHR-825");
            },
            {{"DiibNo", "D1"}, {"aliciDIIBNo", "A1"}}, {{"DiibNo", "D2"}},
            "diibno,alicidiibno,trim_scale(netkg),trim_scale(brutkg)", "D1 A1 2 2.5", "D2 A1 2 2.5"}};
    Run("update tblparam set gekapsatishes='770-01-010', gekapsatisambalajhes='770-01-010'");
    NeededSession().ParamDoldur();
    Run("update tblcasabitek set gekaphesaplanmasin='H' where cari_kod='120001'");
    // These two figures come back as netkg and brutkg in case 825: 2 and 2.5 for one piece, not
    // multiplied by the quantity of 2.
    Run("update tblstsabit set nakliyet_tut=2, birim_agirlik=2.5 where stok_kodu='STK-001'");
    for (const auto& c : cases) {
        Parameter(c.parameters);
        // The same stock serves all cases, so its legislation is set anew for each, before the
        // form reads the stock.
        Run(QString("update tblstsabitek set stokmevzuat=%1 where stok_kodu='STK-001'").arg(c.legislation));
        TFields typed = c.typed;
        // Each line starts with 2 pieces at 50, against which a corrected quantity counts. In case
        // 828 going from 2 to 4 doubles the amounts 1.5 and 2 to 3 and 4.
        typed.insert({{"Miktar", "2"}, {"Fiyat", "50"}});
        const TClerk clerk(c.kind, c.number, c.boxes);
        CHECK(clerk.Line("STK-001", typed) == "Kod");
        clerk.Confirm();
        Stored(c.number, c.columns, c.first);
        const TClerk correction(c.kind, c.number);
        CHECK(correction.ChangeFirstLine(c.corrected) == "Kod");
        // A correction that is not confirmed must not have reached the database.
        Stored(c.number, c.columns, c.first);
        correction.Confirm();
        Stored(c.number, c.columns, c.second);
        Parameter(c.off);
    }
}

// ---- Codes

static void Codes()
{
    Run("insert into tblproje (proje_kodu,proje_aciklama,tur) values ('P1','Köprü','M'), ('ANA','Ana','A')");
    Run("insert into tblmuharef (grup_kod) values ('R1')");
    Run("insert into tblmaligrup (grupkod,isim) values ('G1','Montaj')");
    Run("update tblstsabitek set tur='F' where stok_kodu='STK-002'");
    Run("update tblmuhaprm set ref='E'");
    Run("insert into tblstsabit (stok_kodu,stok_adi,olcu_br1,depo_kodu,sube_kodu,isletme_kodu) values "
        "('HIZ-1','Bakım','AD',1,0,1)");
    Run("insert into tblstsabitek (stok_kodu,tur) values ('HIZ-1','M')");
    Run("update tblafatuprm set c_yedek1='E', c_yedek11='E', hizmetdepo=1");
    // The parameters of purchase invoices were changed directly in their table, so they are read
    // again before a form is opened.
    RefreshFatParams();
    Run("update tblparam set yedek11='E'");
    NeededSession().ParamDoldur();
    const TClerk clerk(afAFat, "831", {}, {{"ProjeUst", "P1"}});
    // An account that does not exist keeps the cursor in its field.
    CHECK(clerk.Line("HIZ-1", {{"Miktar", "1"}, {"Fiyat", "5"}, {"MuhasebeKodu", "999"}}) == "MuhasebeKodu");
    // The account is typed without separators and stored as 770-01-010. Project ANA is of another
    // kind than P1 and is refused on the line.
    CHECK(clerk.Through({{"MuhasebeKodu", "77001010"}, {"Proje", "ANA"}}) == "Proje");
    // The reference is still empty, and the walk cannot get past it until R1 is given.
    CHECK(clerk.Through({{"Proje", "P1"}}) == "MuhRefKod");
    CHECK(clerk.Through({{"MuhRefKod", "R1"}}) == "Kod");

    CHECK(clerk.Line("STK-002", {{"Miktar", "1"}}) == "Miktar");  // its cost group was not given
    // The first code is unknown and brings the message checked below; the window stays open and
    // takes the second.
    windows["MaliGrupForm"] = [](TForm& window) { window.Type("NO\nG1\n"); };
    CHECK(clerk.Through({{"Fiyat", "5"}, {"MuhRefKod", "R1"}}) == "Kod" && Heard("Maliyet grubu bulunamadı"));
    Stored("831", "muh_kodu,proje_kodu,l.s_yedek1", "770-01-010 P1 R1, G1 P1 R1");

    // Where costs are kept in detail, the second list brings the work order along.
    Run("insert into tblmaliyetparam (siparis_bazinda_maliyet) values ('E')");
    Run("insert into tblisemrimaligrup values ('IE-1','G1',4)");
    // This window opens a list of its own, so other answers are put in force inside the work, for
    // as long as it runs.
    windows["MaliGrupForm"] = [](TForm& window) {
        TAnswers answers = Answers();
        answers.Form = [](TForm& picker) {
            auto& lists = dynamic_cast<TPageControl&>(*picker.FindComponent("pcRehber"));
            lists.SelectPage(lists.Pages(1));
            // Presses Enter until the list has closed, three times at most, so a list that does
            // not close cannot hang the test.
            for (int i = 0; i < 3 && !picker.ModalResult; i++)
                picker.Type("\n");
            return true;
        };
        const TPreparedAnswers picking(answers);
        window.Click(dynamic_cast<TControl&>(*window.FindComponent("rbIsemrino")));
        window.Click(dynamic_cast<TControl&>(*window.FindComponent("btnTamam")));
    };
    CHECK(clerk.Line("STK-002", {{"Miktar", "1"}, {"Fiyat", "5"}, {"MuhRefKod", "R1"}}) == "Kod");
    // Of the three lines only the last has a work order; the group alone was chosen for the
    // second.
    Stored("831", "muh_kodu,d.s_yedek1", "770-01-010, G1, G1 IE-1");
    Run("update tblparam set yedek11='H'");
    NeededSession().ParamDoldur();

    // An agreed reference is that of its stock alone; else a line of an order has that of the line before.
    Run("insert into tblmuharef (grup_kod) values ('R2')");
    Run("insert into tblrefproje (stok_kodu,referans_kodu) values ('STK-004','R2')");
    Parameter("c_yedek11='E'");
    const TClerk order(afSSip, "833");
    // Begins a line with the stock and returns the reference that the form proposes, leaving the
    // line unfinished. A following call replaces the stock in the same editor.
    const auto proposed = [&](const char* stock) {
        FocusAndSelect(order.form->Kod, true);
        order.Press(QString(stock) + '\n');
        return TextOf(order.form->MuhRefKod);
    };
    CHECK(proposed("STK-004") == "R2");
    // R2 was agreed for STK-004 only, so it must vanish when the stock changes.
    CHECK(proposed("STK-001").isEmpty());
    CHECK(
        order.Through({{"Miktar", "1"}, {"Fiyat", "5"}, {"MuhRefKod", "R1"}}) == "Kod" && proposed("STK-003") == "R1");
    CHECK(order.Through({{"Miktar", "1"}, {"Fiyat", "5"}}) == "Kod");
    Stored("833", "l.s_yedek1", "R1, R1", "sipatra");
    order.form->SayfaKontrol->SelectPage(order.form->UstTS);  // another order begins without it
    FocusAndSelect(order.form->Numara, true);
    {
        TAnswers answers = Answers();
        // Answers no, against the usual yes. The block ends these answers before the next check.
        answers.Question = [](const QString&, int) { return int(mrNo); };  // the first keeps its number
        const TPreparedAnswers other(answers);
        order.Press("834\n120001\n");
    }
    CHECK(order.Through({}) == "Kod" && proposed("STK-001").isEmpty());
    Parameter("c_yedek11='H'");
    Run("delete from tblrefproje");

    const TClerk slip(afAmbarC, "832", {}, {{"CariKod", "OFIS"}});
    slip.Press("STK-001\n");
    slip.form->FocusControl(slip.form->AmbarEkAcik);
    slip.Through({{"AmbarEkAcik", "TANITIM"}, {"Miktar", "1"}});
    // The account was not typed: it comes with the expense code TANITIM.
    Stored("832", "ekalan,muh_kodu", "TANITIM 760-01-010");
}

static void Quantities()
{
    Parameter("mikkont='H'");
    const TClerk clerk(afSFat, "841");
    clerk.Line("STK-001", {{"Miktar", "2"}, {"Fiyat", "5"}});
    clerk.Press("STK-002\n");
    clerk.Press("0\n");
    clerk.form->Key(VK_F5);
    // The line with quantity 0 is turned down when the totals are asked for, and the first line
    // remains the only one.
    CHECK(Heard("Miktarlı") && clerk.form->KalemSayisi() == 1);

    // 10 at 5 become 20 at 2.5
    WriteSetting("ITHALAT", "MIKTARDEGISIKLIGINDEGENELTOPLAMDEGISME", "1");
    const TClerk receipt(afAIrs, "842");
    receipt.Line("STK-001", {{"DepoKod", "1"}, {"Miktar", "10"}, {"Fiyat", "5"}});
    receipt.Confirm();
    const TClerk correction(afAIrs, "842");
    // The flag is switched on for this one change, which is meant to keep the total of 50 while
    // the quantity doubles.
    correction.form->FDisTicBelgesi = true;
    correction.ChangeFirstLine({{"Miktar", "20"}});
    correction.form->FDisTicBelgesi = false;
    correction.Confirm();
    Stored("842", "trim_scale(sthar_gcmik),trim_scale(sthar_bf)", "20 2.5");
}

int main()
{
    // Without a buffer the output so far is not lost if the program crashes.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    const TPreparedAnswers answers(Answers());
    {
        // Ends with the block, so the session is no longer in force when the module closes it
        // below.
        const SessionScope inForce(session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        // The order matters: the second and third roads use documents of the first, and its
        // warehouses and settings serve several later ones.
        for (const auto road : {PlacedAndPicked, PickedMeanwhile, InvoicedInParts, InvoicedFromElsewhere, CellsGivenUp,
                 Warehouses, ShippedByAnotherBranch, DeliveredByAnotherBranch, OtherPickers, RecipeIntoTransfer,
                 Described, SpecialFields, Quantities, Codes}) {
            const int before = failures;
            road();
            // Shown only for a road that failed: what the form said last often explains why.
            if (failures > before)
                std::printf("last heard: %s\n", qPrintable(told.join('|')));
        }
    }
    InvoiceModule()->ModulKapat(session);
    // The number of failures is the exit code, so 0 means success.
    return failures;
}
