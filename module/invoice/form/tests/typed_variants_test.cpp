// A stock with variants in the editor of the lines: it asks for one, takes several at once or whole sets, and other
// stocks are left alone. What a line costs by its variant and its unit, unless somebody typed it.
#include "module/conditions/dialogs/combination_form.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "platform/base/tests/refusals.h"
#include <QScopedValueRollback>

// Drives the invoice form as a typing user would, then compares what the form shows, what its
// lines hold in memory and what reached sthar with expected values. One stock, TSR-001, carries
// the variants B-M and B-L and the set YAZ, all inserted by main before the tests run. Prepared
// handlers answer the windows that open on the way, and a test changes their orders through
// captured variables. The tests share one database and build on each other: the 20 that
// PriceOfVariant adds for size L is what makes B-L cost 170 in later ones. So their order in main
// matters, and a setting changed in one must be put back or set again for the next.
static const char* const kStored =
    "select string_agg(concat_ws(' ',stok_kodu,yapkod,trim_scale(sthar_gcmik),trim_scale(sthar_bf),ekalan1),', ' order "
    "by sira) from sthar";

// Fills one sales invoice from an empty header to four stored lines, so each expected text repeats
// the lines stored before it. B-L still costs 150 here, as nothing has yet been added for its
// size.
static void Variants(TTypingUser& user)
{
    WriteSetting("FATURA", "ASORTISAHA", "2");
    // Captured by reference, so each step can give the window new orders after the answers were
    // installed. It is empty until the first assignment, and calling an empty std::function
    // throws, so no TfrmComb may open before that.
    std::function<void(TfrmComb&)> choose;
    TAnswers answers = user.Answers();
    // The former handler is copied into the lambda because the assignment replaces the very member
    // it came from. Windows other than TfrmComb still get their usual answer through it.
    answers.Form = [&, others = answers.Form](TForm& form) {
        auto* window = dynamic_cast<TfrmComb*>(&form);
        return window ? choose(*window), true : others(form);
    };
    const TPreparedAnswers prepared(answers);
    QStringList& told = user.told;
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    TDBEsnekYap& variant = *form->dbyapkod;
    Type(*form, "7\n");
    Type(*form, "120001\n");
    // Enter walks through the header until the page changes. The limit of 20 makes a header that
    // can't be left end in a failed check instead of an endless loop.
    for (int i = 0; i < 20 && form->SayfaKontrol->ActivePage() == form->UstTS; i++)
        Type(*form, "\n");
    // Leaves the line by moving the focus, then handles messages until none are waiting, so that
    // what the move has queued is done before a check looks at the form or the table.
    const auto store = [&] {
        form->KalemEkleDuzeltEdit->SetFocus();
        while (ProcessMessages()) {
        }
    };
    Type(*form, "STK-001\n");
    CHECK(!variant.Enabled());
    form->Miktar->SetFocus();
    Type(*form, "1\n50\n");
    store();
    // concat_ws passes over nulls, so a line with neither variant nor set shrinks to stock,
    // quantity and price. The query has no filter by document: it shows all of sthar.
    Expect("without variants", kStored, "STK-001 1 50");

    Type(*form, "TSR-001\n");
    // With ASORTISAHA at 2 the line opens at the field of the set and hides that of the variant.
    // The click that follows swaps the two.
    CHECK(variant.Enabled() && variant.neAsortiKod->Focused() && !variant.dbeYapKod->Visible());
    variant.sbYapKodSec->Click();
    CHECK(variant.dbeYapKod->Focused() && !variant.neAsortiKod->Visible());
    form->Miktar->SetFocus();
    Type(*form, "1\n");
    store();
    CHECK(!told.isEmpty() && variant.dbeYapKod->Focused());  // it needs one
    told.clear();
    Refused("Stokun \"B-XL\" yapılandırma kodu yok.", [&] { Type(*form, "B-XL\n"); });
    CHECK(variant.dbeYapKod->Focused());
    // ESKI exists for this stock, so typing it is not refused as B-XL is. main marks it with
    // yapkodsatiskilit in tblesnstmas, and it is storing the line that aborts.
    Type(*form, "ESKI\n");
    CHECK_RAISES(EAbort, form->StoreCurrentLine(form));
    variant.dbeYapKod->SetFocus();
    variant.dbeYapKod->SelectAll();
    // Typed in small letters, the code is still stored as B-L.
    Type(*form, "b-l\n");
    store();
    Expect("one variant", kStored, "STK-001 1 50, TSR-001 B-L 1 150");

    // Two sets of the assortment that is usual for the stock.
    Type(*form, "TSR-001\n");
    // Two sets are typed, and the focus goes to the grid before OK so that the field of the number
    // is left first. A set holds one L and two M, so the quantity of the line becomes 2 * 3 = 6.
    choose = [](TfrmComb& sets) {
        sets.tsAsorti->neSetmik->SetFocus();
        sets.tsAsorti->neSetmik->SetText("2");
        sets.Page().Grid().SetFocus();
        sets.btnOK->Click();
    };
    variant.sbAsortiSec->Click();
    CHECK(variant.neAsortiKod->Focused() && variant.neAsortiKod->Text() == "YAZ");
    variant.neAsortiKod->SelectAll();
    Refused("Geçersiz değer: kış", [&] { Type(*form, "kış\n"); });
    Type(*form, "yaz\n");
    form->Miktar->SetFocus();
    CHECK(variant.neAsortiAck->Text() == "Yaz seti" && form->Miktar->AsFloat() == 6);
    // Five shirts are not a whole number of sets of three, so the line stays unstored and the
    // message names 6. Six are then split by the set into 2 B-L and 4 B-M, each a line of its own
    // marked YAZ.
    Type(*form, "5\n");
    store();
    CHECK(told.join("").contains("(6)"));
    told.clear();
    form->Miktar->SetFocus();
    form->Miktar->SelectAll();
    Type(*form, "6\n");
    store();
    Expect("sets", kStored, "STK-001 1 50, TSR-001 B-L 1 150, TSR-001 B-L 2 150 YAZ, TSR-001 B-M 4 150 YAZ");
    // Row 0 holds the titles, so row 4 is the fourth line, the B-M of the sets.
    CHECK(form->KalemListesi->Rows(4).contains("B-M") && form->KalemListesi->Rows(4).contains("Beyaz, Orta"));
    // From here on the window is closed without OK; the earlier orders would take two more sets.
    choose = [](TfrmComb& sets) { sets.Close(); };
    Type(*form, "TSR-YAZ\n");  // the assortment has a code of its own
    CHECK(form->Kod->Text() == "TSR-001" && variant.neAsortiKod->Focused() && variant.neAsortiKod->Text() == "YAZ");
    // Gives up the line begun with TSR-YAZ; the count at the end must still be 4.
    form->StartNewLine();
    // the list below shows its column
    CHECK(form->KalemGetir(0, true));
    for (const TWinControl* field : {static_cast<TWinControl*>(form->Fiyat), static_cast<TWinControl*>(form->Kod)})
        for (int i = 0; i < form->KalemListesi->StrColumnCount(); i++)
            if (form->KalemListesi->StrColumns(i).FocusControl.get() == field) {
                // The list is first scrolled away from the column, to the right for the code and
                // to the left for the price, so that only the focus can bring it back. A title
                // with no width counts as out of sight.
                form->KalemListesi->SetLeftCol(field == form->Kod ? 6 : 1);
                form->FocusControl(const_cast<TWinControl*>(field));
                const TBounds title = form->KalemListesi->CellRect(i + 1, 0);
                CHECK(title.w && title.x + title.w <= form->KalemListesi->Width());
            }
    // KombKalemler must be empty as well, or sizes picked for the dropped line would get into the
    // next one.
    CHECK(told.isEmpty() && form->KalemSayisi() == 4 && form->Kod->Focused() && variant.KombKalemler.empty());
}

// Each variant comes back at its own price.
static void Returned(TTypingUser& user)
{
    TSampleDocument sale;
    sale.Head("000000000000008");
    // Both sizes are on the same invoice at different prices, and B-L comes first. A search by
    // stock alone would find 150 where the return of B-M has to find 90.
    for (const auto& [variant, price] : {std::pair("B-L", 150), {"B-M", 90}}) {
        sale.Line("TSR-001", 1, price);
        sale.fat.FGnlKalemler.SonKalem()->Yapkod = QString(variant);
    }
    CHECK(sale.Save() || sale.Tell());
    const auto pressEnter = [](TForm& picker) {
        picker.Key(VK_RETURN);
        return true;
    };
    // The number of the invoice is given in two ways, by picking it from the list and by typing
    // it. The variant is entered before it both times, since it decides which sold line is meant.
    for (const bool typed : {false, true}) {  // though another size was sold before it
        TGnlFatFrm& form = *user.Open(2);
        user.Header("9");
        form.DocumentType->Set(ftIade);
        user.Enter("Kod", "TSR-001\n");
        form.dbyapkod->sbYapKodSec->Click();
        Type(form, "B-M\n");
        if (typed)
            user.Enter("IadeFatNo", "8\n");
        else {
            const TPreparedAnswers takesFirst({.Form = pressEnter});
            form.Click(*static_cast<TControl*>(form.FindComponent("IadeFatNoRehBtn")));
        }
        CHECK(form.KalemQ->FieldByName("YAPKOD").AsString() == "B-M" && form.Fiyat->AsFloat() == 90);
    }
    // This invoice holds B-L only. Naming it for a return of B-M must leave the variant as typed,
    // although the stock is the same.
    TSampleDocument large;  // never another size than the one that was typed
    large.Head("000000000000011");
    large.Line("TSR-001", 1, 150);
    large.fat.FGnlKalemler.SonKalem()->Yapkod = "B-L";
    CHECK(large.Save() || large.Tell());
    TGnlFatFrm& other = *user.Open(2);
    user.Header("12");
    other.DocumentType->Set(ftIade);
    user.Enter("Kod", "TSR-001\n");
    other.dbyapkod->sbYapKodSec->Click();
    Type(other, "B-M\n");
    user.Enter("IadeFatNo", "11\n");
    CHECK(other.KalemQ->FieldByName("YAPKOD").AsString() == "B-M");
    // Saved without the form, so it is the document itself that refuses: two B-M are returned, and
    // invoice 8 sold one.
    TSampleDocument back(afAFat);  // and no more of them than were sold
    back.Head("000000000000010");
    back.fat.Ust.Tipi = ftIade;
    back.Line("TSR-001", 2, 90);
    TGnlKalem& line = *back.fat.FGnlKalemler.SonKalem();
    line.Yapkod = "B-M";
    line.KalemDetay.IadeFaturaNo = "000000000000008";
    line.STra_IAF = 40;
    CHECK(!back.Save() && back.errors.HataMesajiGetir().contains("TSR-001 B-M stokundan 1 var"));
}

// Works on the current line and can be called again to correct it: SelectAll makes the typed code
// replace the one already there instead of being added to it.
static void ChooseVariant(TTypingUser& user, const char* code)
{
    TDBEsnekYap& frame = *user.Form()->dbyapkod;
    frame.sbYapKodSec->Click();
    frame.dbeYapKod->SelectAll();
    Type(*user.Form(), code);
    Type(*user.Form(), "\n");
}

// Reads the last line in memory, not in the table, so the line must have been left before the
// call. No line at all counts as -1 and fails. A difference is printed and counted without
// stopping, so the remaining cases still run.
static void ExpectPrice(const TTypingUser& user, const QString& what, double expected)
{
    const TGnlKalem* line = user.Form()->GnlFat->FGnlKalemler.SonKalem();
    const double price = line ? line->STra_BF : -1;
    if (std::abs(price - expected) > 1e-6) {
        std::printf("%s: %g instead of %g\n", qPrintable(what), price, expected);
        failures++;
    }
}

// The card says 150, and L costs 20 more. Ten have been bought at 40.
static void PriceOfVariant(TTypingUser& user)
{
    RemoveSetting("FATURA", "ASORTISAHA");
    // With the list prices gone, the card's 150 is the base. B-L has the value L for BEDEN and
    // gets 150 + 20 = 170, while B-M stays at 150. The purchase at 40 names no variant, so it
    // holds for both sizes.
    Run("delete from tblstokfiat where stokkodu='TSR-001';"
        "insert into tblesnyapfiyat (ozkod,degerkod,a_s,fiyat1) values ('BEDEN','L','S',20);"
        "delete from tblsthar where stok_kodu='TSR-001';"
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,"
        "sthar_gcmik,sthar_nf) values (0,1,'TSR-001','985','G','J','2',current_date,10,40)");
    // A price that the form found follows the variant: corrected from B-L to B-M it falls from 170
    // to 150, and the other way round it rises. A typed 120 outlives the correction. Between
    // warehouses goods go at the 40 they were bought for, whichever size is chosen.
    const struct {
        TAltFat kind;
        const char *variant, *price, *corrected;  // null: none is typed
        double expected;
    } cases[] = {{afSFat, "B-L", nullptr, nullptr, 170}, {afSFat, "B-M", nullptr, nullptr, 150},
        {afSFat, "B-L", nullptr, "B-M", 150}, {afSIrs, "B-M", nullptr, "B-L", 170}, {afSIrs, "B-L", "120", "B-M", 120},
        {afSSip, "B-L", nullptr, nullptr, 170}, {afLokalDepo, "B-L", nullptr, nullptr, 40},
        {afLokalDepo, "B-L", nullptr, "B-M", 40}};
    for (int number = 100; const auto& each : cases) {
        // Each case needs a form of its own, so the loop closes one after another until none is
        // left, handling messages in between.
        while (InvoiceModule()->CloseActiveModulForm(user.session))
            ProcessMessages();
        TGnlFatFrm::FormOlustur(nullptr, each.kind);
        user.Form()->Type(QByteArray::number(++number) + '\n');
        if (each.kind != afLokalDepo)
            user.Enter("CariKod", "120001\n");
        user.Enter("Kod", "TSR-001\n");
        ChooseVariant(user, each.variant);
        // A transfer between warehouses takes the other warehouse in its line, where the other
        // kinds took an account in the header.
        if (each.kind == afLokalDepo)
            user.Enter("GDKod", "2\n");
        user.Enter("Miktar", "3\n");
        if (each.price)
            user.Enter("Fiyat", QString(each.price) + '\n');
        if (each.corrected)
            ChooseVariant(user, each.corrected);
        // Going back to the stock code leaves the line, and only then is it the last one that
        // ExpectPrice reads.
        user.Enter("Kod");
        ExpectPrice(user, QString("kind %1, %2, %3").arg(each.kind).arg(each.variant, each.corrected), each.expected);
    }

    // What was paid last for this size: nobody says that the goods of a waybill cost as much.
    Run("insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,yapkod,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,"
        "sthar_tarih,sthar_gcmik,sthar_nf,sthar_bf) values "
        "(0,1,'TSR-001','B-L','986','G','J','2',current_date,10,60,60)");
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    TGnlFatFrm::FormOlustur(nullptr, afAIrs);
    user.Header("987", "320001");
    user.Enter("Kod", "TSR-001\n");
    ChooseVariant(user, "B-L");
    user.Enter("Miktar", "3\n");
    user.Enter("Kod");
    ExpectPrice(user, "as paid last", 60);
    CHECK(user.Form()->GnlFat->FGnlKalemler.SonKalem()->Soyleyen.startsWith('S'));

    // Chosen from a list that says 130, and then from the card for all lines.
    Run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) values"
        " ('TSR-001','S',current_date-9,-1,130,0,1)");
    TAnswers picks = user.Answers();
    // Only moves the selection in the price list to the row wanted; the former handler still
    // answers the window.
    picks.Form = [others = picks.Form](TForm& window) {
        if (auto* list = dynamic_cast<TStrGrid*>(window.FindComponent("FiyatListesi")))
            list->MoveTo(3, 1);
        return others(window);
    };
    const TPreparedAnswers prepared(std::move(picks));
    TGnlFatFrm& order = *user.Open(7);
    user.Header("120");
    user.Enter("Kod", "TSR-001\n");
    ChooseVariant(user, "B-L");
    user.Enter("Miktar", "3\n");
    order.Extras->ChooseListPrice();
    user.Enter("Kod");
    // The list's 130 gets the 20 for size L as the card's price does, which makes 150. After the
    // update from the card it is 150 + 20 = 170.
    ExpectPrice(user, "from the list", 150);
    user.Totals();
    CHECK(order.Menus->Run("FiyatGncelleme1"));
    ExpectPrice(user, "from the card", 170);
    // A list price left behind would take the place of the card's 150, on which the 170 of the
    // next test rests.
    Run("delete from tblstokfiat where stokkodu='TSR-001'");
}

// An order of five M at 90 was billed: what was agreed is not for L, which costs 170 and is not of it, however L comes
// into the line. M is its order's again.
static void OtherSizeThanOrdered(TTypingUser& user)
{
    Parameter("barkoddosyadanmi='E'");
    Run("insert into tblstokbar (barkod,stok_kodu,yapkod,i_yedek1) values ('8690','TSR-001','B-L',1)");
    TSampleDocument order(afSSip);
    order.Head("000000000000501");
    order.Line("TSR-001", 5, 90);
    order.fat.FGnlKalemler.SonKalem()->Yapkod = "B-M";
    CHECK(order.Save() || order.Tell());
    TAnswers answers = user.Answers();
    // Plays the third case: the existing row of B-M goes down to 2, and an added row gets quantity
    // 3, colour BYZ and size L. That is five shirts as before, now in two variants.
    answers.Form = [others = answers.Form](TForm& form) {
        auto* window = dynamic_cast<TfrmComb*>(&form);
        if (!window)
            return others(form);
        window->Page().Grid().MoveTo(1, 1);
        window->Type("2\n");
        window->tbEkle->Click();
        window->Type("3\nBYZ\nL\n");
        window->btnOK->Click();
        return true;
    };
    const TPreparedAnswers prepared(answers);
    // The order's number is the last part of each text and is empty for L, hence the space at the
    // end of "B-L 5 170 ". The user is told of the order only where no M is left in the line; two
    // M left in the table keep both its price and its number.
    const struct {
        const char* way;
        std::function<void(TGnlFatFrm&)> correct;
        const char* expected;      // size, quantity, price, order
        bool toldOfOrder = false;  // that it waits for M again
    } cases[] = {{"typed", [&](TGnlFatFrm&) { ChooseVariant(user, "B-L"); }, "B-L 5 170 ", true},
        {"by barcode", [](TGnlFatFrm& form) { form.Kod->SelectAll(), Type(form, "8690\n"); }, "B-L 5 170 ", true},
        {"in the table", [&](TGnlFatFrm& form) { form.dbyapkod->sbCombination->Click(); }, "B-M 2 90 501, B-L 3 170 "},
        {"and taken back",
            [&](TGnlFatFrm&) {
                ChooseVariant(user, "B-L");
                user.Enter("Miktar", "4\n");
                ChooseVariant(user, "B-M");
            },
            "B-M 4 90 501"}};
    // Each case corrects an invoice of its own, 502 to 505, all made from order 501, so no
    // correction meets the traces of another.
    for (int number = 502; const auto& each : cases) {
        const QByteArray sale = QByteArray::number(number++);
        TSampleDocument billed;
        billed.Head("000000000000" + sale);
        billed.Line("TSR-001", 5, 90);
        TGnlKalem& line = *billed.fat.FGnlKalemler.SonKalem();
        line.Yapkod = "B-M";
        line.STra_SIPNUM = "000000000000501";
        line.STra_SIPKONT = 1;
        CHECK(billed.Save() || billed.Tell());
        TGnlFatFrm& form = *user.Open(1);
        form.Type(sale + '\n');
        for (int i = 0; i < 20 && form.SayfaKontrol->ActivePage() == form.UstTS; i++)
            form.Type("\n");
        CHECK(form.KalemGetir(0, true));
        // Messages from opening the invoice are dropped, so that only those caused by the
        // correction count in the check below.
        user.told.clear();
        each.correct(form);
        CHECK(form.LeaveLine());
        // Compares two truths, so a message that comes when none is due fails as well as one that
        // is missing.
        CHECK(user.told.join(' ').contains("000000000000501") == each.toldOfOrder);
        QStringList lines;
        for (const TGnlKalemPtr& one : form.GnlFat->FGnlKalemler.KlmList())
            lines += QString("%1 %2 %3 %4")
                         .arg(one->Yapkod)
                         .arg(one->STra_GCMIK)
                         .arg(one->STra_BF)
                         .arg(one->STra_SIPNUM.right(3));
        if (lines.join(", ") != each.expected)
            std::printf("%s: %s\n", each.way, qPrintable(lines.join(", "))), failures++;
    }
}

// A lamp costs 100, and 90 a piece in lines in boxes of 12. A chair's price is that of a box. B-L has a price of its
// own, and all other T-shirts cost 140.
static void PriceOfUnit(TTypingUser& user)
{
    // The list price of STK-001 is for unit 2 and so counts only for lines in boxes; single lamps
    // keep the card's 100. STK-002 is priced by the box, 1080 / 12 = 90 a piece in either unit.
    // The 170 of B-L is its whole price: the 20 for size L is not added again.
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=12 where stok_kodu in ('STK-001','STK-002');"
        "update tblstsabit set fiat_birimi=2 where stok_kodu='STK-002';"
        "delete from tblstokfiat; insert into tblstokfiat"
        " (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr,yapkod) values"
        " ('STK-001','S',current_date-9,-1,90,0,2,null),('STK-002','S',current_date-9,-1,1080,0,1,null),"
        " ('TSR-001','S',current_date-9,-1,140,0,1,null),('TSR-001','S',current_date-5,-1,170,0,1,'B-L');"
        "update tblparam set detayli_fiat_listesi='E'; update tblsfatuprm set farkli_birimden_giri='E'");
    // The parameters were changed in the tables directly, so the session has to read them again
    // before a form opens.
    user.session.ParamDoldur();
    const struct {
        const char *stock, *variant;
        bool boxes;
        const char* price;
        double expected;
    } cases[] = {{"STK-001", nullptr, false, "", 100}, {"STK-001", nullptr, true, "", 90},
        {"STK-001", nullptr, true, "95", 95}, {"STK-002", nullptr, false, "", 90}, {"STK-002", nullptr, true, "", 90},
        {"TSR-001", "B-L", false, "", 170}, {"TSR-001", "B-M", false, "", 140}};
    // All cases are lines of one invoice, 201 and then 202, and the expected prices are the same
    // under both settings.
    for (int number = 200; const char* tick : {"H", "E"}) {  // also where other units change the price
        Parameter((std::string("c_yedek9='") + tick + '\'').c_str());
        user.Open(1);
        user.Header(QByteArray::number(++number));
        for (const auto& each : cases) {
            user.Enter("Kod", QString(each.stock) + '\n');
            if (each.variant)
                ChooseVariant(user, each.variant);
            // The unit is changed before quantity and price are entered, so the price offered is
            // already the one for boxes.
            if (each.boxes) {
                user.Form()->FarkliBirim->SetFocus();
                user.Form()->Key(VK_DOWN);
            }
            user.Enter("Miktar", "2\n");
            // An empty price types only Enter and keeps what the form found; 95 takes its place.
            user.Enter("Fiyat", QString(each.price) + '\n');
            user.Enter("Kod");
            ExpectPrice(user, QString("%1 %2, boxes %3, %4").arg(each.stock, each.variant).arg(each.boxes).arg(tick),
                each.expected);
        }
    }
}

// The window counts as the fields of the line do: in boxes of 12, whose price is typed as that of a box. So does it
// when their line is opened again, unless another one is not in whole boxes.
static void BoxesInWindow(TTypingUser& user)
{
    Parameter("fiyatolcubr='E', c_yedek9='E', farkli_birimden_giri='E'");
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=12 where stok_kodu='TSR-001'; delete from tblstokfiat");
    // Read by reference each time the window opens, so it has to be set before the click. When it
    // is empty, the window is opened and confirmed without a change.
    std::vector<std::pair<QString, QByteArray>> wanted;
    TAnswers answers = user.Answers();
    answers.Form = [&, others = answers.Form](TForm& form) {
        auto* window = dynamic_cast<TfrmComb*>(&form);
        if (!window)
            return others(form);
        window->tbSabitGec->Click();
        TKorCompGrid& grid = window->Page().Grid();
        // Rows are found by the variant's code in column 3 and not by their position; the quantity
        // goes into column 1.
        for (const auto& [code, quantity] : wanted)
            for (int row = 1; row < grid.RowCount(); row++)
                if (grid.Cells(3, row) == code) {
                    grid.MoveTo(1, row);
                    window->Type(quantity + '\n');
                }
        window->btnOK->Click();
        return true;
    };
    const TPreparedAnswers prepared(answers);
    // Saves the open invoice with F5 twice and then reads the lines of that one number, with their
    // unit, from the table. The quantities there are in pieces even when the unit is the box.
    const auto stored = [&](const char* what, const char* number, const char* expected) {
        user.Form()->Key(VK_F5);
        user.Form()->Key(VK_F5);
        Expect(what,
            QString("select string_agg(concat_ws(' ',yapkod,olcubr,trim_scale(sthar_gcmik),trim_scale(sthar_bf)),', '"
                    " order by sira) from sthar where right(fisno,3)='%1'")
                .arg(number),
            expected);
    };
    TGnlFatFrm& form = *user.Open(1);
    user.Header("301");
    user.Enter("Kod", "TSR-001\n");
    form.FarkliBirim->SetFocus();
    form.Key(VK_DOWN);
    user.Enter("Miktar", "7");  // what is being typed is replaced
    // The third opening puts 2 in place of the 5 typed for B-M and keeps the B-L of the second.
    // That leaves 1 + 2 = 3 boxes, or 36 pieces, and nothing of the 7 typed before.
    for (const auto& [code, quantity] :
        {std::pair("B-M", "5"), {"B-L", "1"}, {"B-M", "2"}}) {  // it opens as it was left
        wanted = {{code, quantity}};
        form.dbyapkod->sbCombination->Click();
    }
    CHECK(form.KalemQ->FieldByName("STHAR_GCMIK").AsFloat() == 36);
    user.Enter("Miktar");
    // The price typed is that of a box, so 1200 / 12 = 100 is stored for each piece.
    user.Enter("Fiyat", "1200\n");
    user.Enter("Kod");
    stored("boxes", "301", "B-L 2 12 100, B-M 2 24 100");
    user.Open(1)->Type("301\n");
    for (int i = 0; i < 20 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->UstTS; i++)
        user.Form()->Type("\n");
    CHECK(user.Form()->KalemGetir(0, true));
    // Only B-L is changed, to 3 boxes or 36 pieces; the line of B-M must keep its 24.
    wanted = {{"B-L", "3"}};
    user.Form()->dbyapkod->sbCombination->Click();
    stored("another box", "301", "B-L 2 36 100, B-M 2 24 100");

    user.Open(1);  // one size was named at first: the others don't cost what it does
    user.Header("302");
    Run("update tblstokph set top_giris_mik=25, top_cikis_mik=5 where stok_kodu='TSR-001' and yapkod='B-L'");
    user.Enter("Kod", "TSR-001\n");
    CHECK(user.Form()->MesajSB->Panels(15).Text().isEmpty());
    ChooseVariant(user, "B-L");
    // 25 came in and 5 went out, so 20 are left, shown with three decimals after a comma. Before a
    // variant was chosen the panel had to be empty.
    CHECK(user.Form()->MesajSB->Panels(15).Text() == "20,000");  // are in stock
    wanted = {{"B-M", "1"}, {"B-L", "1"}};
    user.Form()->dbyapkod->sbCombination->Click();
    user.Enter("Miktar");
    user.Enter("Kod");
    stored("each at its own price", "302", "B-L 1 1 170, B-M 1 1 150");
    user.Open(1)->Type("302\n");
    for (int i = 0; i < 20 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->UstTS; i++)
        user.Form()->Type("\n");
    CHECK(user.Form()->KalemGetir(0, true));
    // No Enter follows the 6, so the window opens while the number is still being typed.
    // Confirming it unchanged must store 6 and not the old 1.
    user.Enter("Miktar", "6");
    wanted = {};  // somebody only looks at them
    user.Form()->dbyapkod->sbCombination->Click();
    stored("what was typed before", "302", "B-L 1 6 170, B-M 1 1 150");

    user.Open(1);  // nor is it forgotten
    user.Header("303");
    user.Enter("Kod", "TSR-001\n");
    ChooseVariant(user, "B-L");
    user.Enter("Miktar", "3\n");
    // The window is only asked for B-M; the three B-L already in the line have to come through
    // beside it.
    wanted = {{"B-M", "4"}};
    user.Form()->dbyapkod->sbCombination->Click();
    user.Enter("Miktar");
    user.Enter("Kod");
    stored("with one that was typed", "303", "B-L 1 3 170, B-M 1 4 150");

    // Each leaves out of its own stock.
    Parameter("eksi_bakiye_gosterim='E'");
    Run("update tblstokph set top_giris_mik=case yapkod when 'B-L' then 4 else 5 end, top_cikis_mik=0"
        " where stok_kodu='TSR-001'");
    user.Open(1);
    user.Header("304");
    user.Enter("Kod", "TSR-001\n");
    // B-L uses up its 4 exactly and gives no warning, while B-M is short by 5 - 6 = -1. The
    // warnings are kept by stock code, so both variants would show in the same text.
    wanted = {{"B-L", "4"}, {"B-M", "6"}};
    user.Form()->dbyapkod->sbCombination->Click();
    user.Enter("Miktar");
    user.Enter("Kod");
    const QString warning = user.Form()->Balance->Warnings.value("TSR-001");
    CHECK(warning.contains("B-M -1") && !warning.contains("B-L"));
}

// Twenty-one lamps earn two shirts together. Nobody but the user knows in which size.
static void GiftOfAGroup(TTypingUser& user)
{
    Run("update tblstsabit set kod_5='OFIS' where stok_kodu='STK-001';"
        "update tblkosdetay set malfstokkodu='TSR-001' where kosul_kod='OFISGRP'");
    Parameter("c_yedek16='E', mal_fazlasi_iskonto='E', kosgrupuygulamayeri='3'");
    user.Open(1);
    user.Header("350");
    user.Enter("Kosul_Kodu", "OFISGRP\n");
    user.Line("STK-001", "21", "100");
    // Three shirts are sold and two are earned, so the line is split: two B-L wholly free and one
    // to be paid. The gift takes the size the user chose.
    user.Enter("Kod", "TSR-001\n");
    ChooseVariant(user, "B-L");
    user.Enter("Miktar", "3\n");
    user.Enter("Kod");
    Expect("two are free",
        "select string_agg(concat_ws(' ',stok_kodu,yapkod,trim_scale(sthar_gcmik),trim_scale(sthar_malfisk)),', '"
        " order by sira) from sthar where fisno like '%350'",
        "STK-001 21 0, TSR-001 B-L 2 2, TSR-001 B-L 1 0");
    // Puts the parameters back, or the following tests would hand out gifts too.
    Parameter("c_yedek16='H', mal_fazlasi_iskonto='H', kosgrupuygulamayeri=null");
}

// A set costs what is in it: L is 20 dearer. In the window Enter goes from one number of sets to the next.
static void WholeSets(TTypingUser& user)
{
    // PriceOfVariant removed this setting, so it has to be written again.
    WriteSetting("FATURA", "ASORTISAHA", "2");
    WriteSetting("FATURA", "ASORTIGRID2", "E");
    Parameter("fiyatolcubr='H', c_yedek9='H'");
    Run("update tblstokdp set i_yedek1=1");
    TAnswers answers = user.Answers();
    answers.Form = [others = answers.Form](TForm& form) {
        auto* window = dynamic_cast<TfrmComb*>(&form);
        if (!window)
            return others(form);
        CHECK(&window->Page() == window->TsAsorti2);
        // YAZ is the only set of the stock, so Enter after its number finds no further one and
        // ends at OK.
        window->Type("1\n");
        CHECK(window->btnOK->Focused());
        window->btnOK->Click();
        return true;
    };
    const TPreparedAnswers prepared(answers);
    TGnlFatFrm& form = *user.Open(1);
    user.Header("401");
    user.Enter("Kod", "TSR-001\n");
    // No button is clicked for the window here; it opens by itself on the way from the stock code
    // to the quantity.
    form.Miktar->SetFocus();
    user.Enter("Kod");
    Expect("one set",
        "select string_agg(concat_ws(' ',yapkod,trim_scale(sthar_gcmik),trim_scale(sthar_bf),ekalan1),', ' order by"
        " yapkod) from sthar where fisno like '%401'",
        "B-L 1 170 YAZ, B-M 2 150 YAZ");
}

// A waybill and an invoice that are tied, whichever comes first: shirts of another size enter the stock once more.
static void TiedInAnotherSize(TTypingUser&)
{
    // Replaces the question of which papers to tie by one that takes the first, and puts the old
    // one back at the end of the test. The unary plus turns the lambda into a plain function
    // pointer, so that both arguments give the template the same type.
    const QScopedValueRollback asked(
        ChoosePapers, +[](const QString&, std::vector<TOtherPaper>& papers) { return papers[0].chosen = true; });
    // Four rounds: either paper may come first, and the second has the same size or another. The
    // one already stored is B-M each time.
    for (const TAltFat first : {afAIrs, afAFat})
        for (const auto& [size, differs] : {std::pair("B-M", false), {"B-L", true}}) {
            Run("delete from tblsthar; delete from tblfatuirs");
            TSampleDocument there(first), here(first == afAIrs ? afAFat : afAIrs);
            for (TSampleDocument* paper : {&there, &here}) {
                paper->Head("000000000000451", "320001");
                paper->Line("TSR-001", 4, 100);
                paper->fat.FGnlKalemler.SonKalem()->Yapkod = paper == &here ? size : "B-M";
            }
            CHECK(there.Save() || there.Tell());
            QString told;
            // The answer is No, so a difference in size has to end in EAbort with no paper noted
            // as answered. With equal sizes the papers are tied without this message.
            const TPreparedAnswers no({.Question = [&](const QString& text, int) { return told = text, int(mrNo); }});
            const auto ask = [&] { AskForSameGoodsByNow(here.fat); };
            if (differs)
                CHECK_RAISES(EAbort, ask());
            else
                ask();
            CHECK(told.contains("burada 4 B-L, orada 4 B-M") == differs);
            CHECK(here.fat.Waybills.AnsweredPapers.isEmpty() == differs);
        }
}

// Enter leads from the size to the quantity there, too, past the warehouse.
static void InTheGrid(TTypingUser& user)
{
    // The first form serves only to save the choice; the one opened after it is the one that comes
    // up with a grid.
    TLineGrid::SaveLineViewChoice(*user.Open(1), true);
    TGnlFatFrm& form = *user.Open(1);
    user.Header("461");
    user.Enter("Kod", "TSR-001\n");
    form.dbyapkod->sbYapKodSec->Click();
    CHECK(form.Grid && form.dbyapkod->dbeYapKod->Focused());
    Type(form, "B-M\n");
    CHECK(form.Miktar->Focused());
    form.StartNewLine();
    // The choice is saved beyond this form, so it is turned off again.
    TLineGrid::SaveLineViewChoice(form, false);
}

int main()
{
    const db::TestDatabase company;
    const auto database = db::Connect(company.login());
    // The set YAZ is one L and two M in the colour BYZ, is the default of TSR-001 and has the
    // stock code TSR-YAZ. ESKI is a variant without colour or size that is locked for sales.
    for (const char* sql : {"update tblstokparam set esnekyap='E'",
             "insert into tblesnyapmas (yapkod,yapacik,yplndrstokkod) values ('B-M','Beyaz, "
             "Orta','TSR-001'),('B-L','Beyaz, Büyük','TSR-001'),('ESKI','Eski','TSR-001')",
             "insert into tblesnyaptra (yapkod,ozkod,degerkod) values "
             "('B-M','RENK','BYZ'),('B-M','BEDEN','M'),('B-L','RENK','BYZ'),('B-L','BEDEN','L')",
             "insert into tblasortitra (akod,anaozkod,anadegerkod,asortiozkod,asortidegerkod,miktar) values "
             "('YAZ','RENK','BYZ','BEDEN','L',1),('YAZ','RENK','BYZ','BEDEN','M',2)",
             "insert into tblesnstmas (stokkodu,yapkod,yapkodsatiskilit) values ('TSR-001','ESKI','E')",
             "insert into tblasortimas (asortikod,asortiacik,aozkod,bozkod) values ('YAZ','Yaz "
             "seti','BEDEN','RENK')",
             "insert into tblstokasortitra (stok_kodu,asortikod,asortistokkod,varsayilan) values "
             "('TSR-001','YAZ','TSR-YAZ','1')",
             "insert into tblstokasortiyapkod "
             "(stok_kodu,asortikod,aozkod,aozdegerkod,bozkod,bozdegerkod,asorti_miktar,yapkod) values "
             "('TSR-001','YAZ','RENK','BYZ','BEDEN','L',1,'B-L'),"
             "('TSR-001','YAZ','RENK','BYZ','BEDEN','M',2,'B-M')"})
        database->run(sql);
    return Work(company,
        {Variants, Returned, PriceOfVariant, OtherSizeThanOrdered, PriceOfUnit, BoxesInWindow, GiftOfAGroup, WholeSets,
            TiedInAnotherSize, InTheGrid});
}
