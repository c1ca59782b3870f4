// A customer whose condition is by the box: he types boxes, and whatever else brings a line counts in the main unit.
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/source_roads.h"
#include "module/ui/import/tests/importing_user.h"
#include "platform/system/suite_libraries.h"

static void ExpectLines(const char* what, const char* number, const char* quantities)
{
    Expect(what,
        QString("select string_agg(trim_scale(round(sthar_gcmik,8))::text,' ' order by sira)||' at '||"
                "string_agg(distinct trim_scale(round(sthar_bf,8))::text,' ') from sthar where fisno=lpad('%1',15,'0')")
            .arg(number),
        QString("%1 at 250").arg(quantities));
}

static TGnlFatFrm& Begin(TTypingUser& user, const char* number, const char* size)
{
    Run(QString("update tblstsabit set olcu_br2='KL', %1 where stok_kodu='STK-002'").arg(size));
    Begin(user, 1, number);
    user.Enter("Kosul_Kodu", "PESIN\n");
    user.Enter("Kod");
    return *user.Form();
}

// Whoever passes through its lines without typing changes none.
static void Pass(TTypingUser& user, const char* number, const char* expected)
{
    user.Totals();
    user.Confirm();
    TGnlFatFrm& form = *user.Open(1);
    form.Type(number);
    form.Type("\n");
    user.Enter("Kod");
    const int count = form.KalemSayisi();
    for (int line = 0; line < count; line++) {
        CHECK(form.KalemGetir(line, false));
        user.Enter("Miktar", "\n");
        user.Enter("Fiyat", "\n");
        Store(user);
    }
    user.Totals();
    user.Confirm();
    ExpectLines("passed", number, expected);
}

static void Boxes(TTypingUser& user, const char* number, const char* size, const char* expected)
{
    TGnlFatFrm& form = Begin(user, number, size);
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "6\n");
    user.Enter("Kod");
    form.Type("ofis kol\n");
    user.Enter("Miktar", "3\n");
    user.Enter("Kod");
    CHECK(form.Feed->Add({{"STK-002", 12}, {"STK-002", 3, {{"FarkliBirim", 1}}}}));
    CHECK(form.KalemGetir(2, false) && form.Menus->Run("KalemKopyala"));
    ProcessMessages();
    CHECK(ImportedStates(form, WorkbookOf({"Kod", "Miktar", "Fiyat"}, {{"STK-002", 10.0, 250.0}})) == "+");
    form.Show();
    user.Enter("Kod", "2700002015004\n");                       // 1.5 from the scales
    for (const char* barcode : {"8693\n", "8694\n", "8695\n"})  // of the stock, the piece, the box
        user.Enter("Kod", barcode);
    ExpectLines("entered", number, expected);
    Pass(user, number, expected);
}

// Stocks of a list wait in the grid view for a tick, which can be taken back.
static void Ticked(TTypingUser& user)
{
    CHECK(user.Open(1)->Menus->Run("GridGrnmDeitir1"));
    ProcessMessages();
    TGnlFatFrm& form = Begin(user, "104", "pay_1=1, payda_1=3");
    TLineGrid& view = *form.Grid;
    view.AddStockRows("STOK_KODU = 'STK-002'");
    const int row = TEntryRows::FirstRow;
    for (int times = 0; times < 3; times++) {
        CHECK(form.Press(*view.ncKalemGrid) && view.ncKalemGrid->MoveTo(TLineGrid::SelectColumn, row));
        form.Key(VK_RETURN);
    }
    CHECK(view.SaveTickedStocks());
    ExpectLines("ticked", "104", "3");
    CHECK(form.Menus->Run("GridGrnmDeitir1"));
    ProcessMessages();
}

// The supplier's stock had no card here when his invoice came.
static void Replaced(TTypingUser& user)
{
    TGnlFatFrm& form = Begin(user, "105", "pay_1=1, payda_1=4");
    form.GnlFat->Ust.Cari.EFaturaCari = true;
    CHECK(form.Feed->Add({{"STK-001", 7, {{"Fiyat", 250.0}}}}));
    form.GnlFat->FGnlKalemler.GetKalem(0)->STra_KOD = QString("EFATURA_STOK");
    CHECK(form.KalemGetir(0, false));
    user.Enter("Kod", "STK-002\n");
    Store(user);
    ExpectLines("replaced", "105", "7");

    // Two boxes of ten lamps, corrected to armchairs in boxes of four, stay two boxes.
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=10 where stok_kodu='STK-001'");
    Parameter("miktar_bir_gelsin='H'");
    TGnlFatFrm& boxes = Begin(user, "106", "pay_1=1, payda_1=4");
    CHECK(boxes.Feed->Add({{"STK-001", 2, {{"FarkliBirim", 1}, {"Fiyat", 250.0}}}}));
    CHECK(boxes.KalemGetir(0, false));
    boxes.Kod->SetFocus();
    boxes.Kod->SelectAll();
    user.Enter("Kod", "STK-002\n");
    Store(user);
    ExpectLines("other boxes", "106", "8");

    // A barcode names the unit on a line of the same goods, too: a box over seven pieces, a piece over two boxes.
    for (const auto& [number, held, unit, barcode, expected] :
        {std::tuple("107", 7, 0, "8695\n", "4"), {"108", 2, 1, "8694\n", "1"}}) {
        TGnlFatFrm& same = Begin(user, number, "pay_1=1, payda_1=4");
        CHECK(same.Feed->Add({{"STK-002", double(held), {{"FarkliBirim", unit}}}}));
        CHECK(same.KalemGetir(0, false));
        FocusAndSelect(same.Kod, true);
        user.Enter("Kod", barcode);
        user.Enter("Miktar", "1\n");
        Store(user);
        ExpectLines(barcode, number, expected);
    }
    Parameter("miktar_bir_gelsin='E'");
}

// The lists have a price for pieces in boxes. It counts whatever key ends the line, and gives way to a typed one.
static void PriceOfTheUnit(TTypingUser& user)
{
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=12 where stok_kodu='STK-003'");
    Run("delete from tblstokfiat where stokkodu='STK-003'");
    Run("insert into tblstokfiat (stokkodu, a_s, bastar, fiyat1, fiyatdoviztipi, olcubr, sube_kodu)"
        " select 'STK-003', 'S', '2020-01-01', price, 0, unit, -1 from (values (100, 1), (90, 2)) v(price, unit)");
    Run("update tblparam set fiat_sistemi='E', detayli_fiat_listesi='E'");
    NeededSession().ParamDoldur();
    Parameter("farkli_birimden_giri='E', c_yedek9='E'");
    QString number = "110";
    for (const auto& [typed, expected] : {std::pair("2", "24 at 90"), {"2\n", "24 at 90"}, {"2\n95", "24 at 95"}}) {
        Begin(user, 1, number.toLatin1());
        user.Enter("Kod", "STK-003\n");
        user.Enter("FarkliBirim", "KL\n");
        user.Form()->Type(typed);
        user.Form()->Key(VK_F5);
        ProcessMessages();
        user.Confirm();
        Expect(typed,
            "select trim_scale(sthar_gcmik)||' at '||trim_scale(sthar_bf) from sthar where fisno=lpad('" + number
                + "',15,'0')",
            expected);
        number = QString::number(number.toInt() + 1);
    }

    // What a piece once cost is taken for one, whichever unit the field in use counts in.
    RegisterExport(
        "GenelServis", "ShowStokHareket",
        +[](TBasisClass&, const QString&, const QString&, double* const& price) { *price = 80; });
    Parameter("fiyatolcubr='E'");
    for (const char* field : {"Miktar", "Fiyat"}) {
        Begin(user, 1, number.toLatin1());
        user.Enter("Kod", "STK-003\n");
        user.Enter("FarkliBirim", "KL\n");
        user.Enter("Miktar", "2\n");
        user.Enter(field);
        CHECK(user.Form()->Menus->Run("stokhariz"));
        user.Enter("Kod");
        user.Totals();
        user.Confirm();
        Expect(field,
            "select trim_scale(sthar_gcmik)||' at '||trim_scale(sthar_bf) from sthar where fisno=lpad('" + number
                + "',15,'0')",
            "24 at 80");
        number = QString::number(number.toInt() + 1);
    }
    Parameter("fiyatolcubr='H'");

    // On a stored line, too, a unit is chosen by its letters. What names none changes nothing.
    TGnlFatFrm& form = *user.Open(1);
    form.Type("110\n");
    user.Enter("Kod");
    CHECK(form.KalemGetir(0, false) && form.FarkliBirim->Text() == "AD" && form.Miktar->AsFloat() == 24);
    const auto shows = [&](const char* unit, double goods) {  // beside each other
        return form.FarkliBirim->Text() == unit && form.Miktar->AsFloat() == goods;
    };
    user.Enter("FarkliBirim");
    CHECK(shows("KL", 2));
    user.Enter("Fiyat");
    CHECK(shows("AD", 24));
    user.Enter("FarkliBirim", "x\n");
    CHECK(form.FarkliBirim->Text() == "KL");
    user.Enter("Miktar", "2\n");
    user.Enter("Miktar");  // after it stood the pieces
    CHECK(form.FarkliBirim->Text() == "KL" && form.Miktar->Text().startsWith('2'));
    user.Enter("FarkliBirim", "ad\n");
    CHECK(form.FarkliBirim->Text() == "AD");
    user.Enter("Miktar", "5\n");
    user.Enter("Kod");
    CHECK(form.GnlFat->FGnlKalemler.GetKalem(0)->STra_GCMIK == 5);
}

// Where documents ask for no unit a box is a box all the same: typed, passed again, and scanned.
static void WithoutUnits(TTypingUser& user)
{
    Parameter("farkli_birimden_giri='H', fiyatolcubr='H', miktar_bir_gelsin='H', barkodluislem='H'");
    TGnlFatFrm& form = Begin(user, "120", "pay_1=1, payda_1=4");
    CHECK(!form.FarkliBirim);
    user.Enter("Kod", "8695\n");
    user.Enter("Miktar", "2\n");
    FocusAndSelect(form.Miktar, true);
    CHECK(form.Miktar->AsFloat() == 2);
    form.Type("3\n");
    Store(user);
    user.Enter("Kod", "8694\n");
    user.Enter("Miktar", "3\n");
    Store(user);
    ExpectLines("typed", "120", "12 3");
    Pass(user, "120", "12 3");
    Parameter("miktar_bir_gelsin='E', barkodluislem='E'");
    Begin(user, "121", "pay_1=1, payda_1=4");
    for (const char* barcode : {"8694\n", "8695\n"})
        user.Enter("Kod", barcode);
    ExpectLines("scanned", "121", "1 4");
}

// A workbook counts as whoever types its codes: the barcode of a box brings boxes, unless its row names another unit.
static void BarcodesInWorkbook(TTypingUser& user)
{
    const QStringList titles{"Kod", "Miktar", "Fiyat"};
    for (const auto& [number, rules] : {std::pair("122", "farkli_birimden_giri='H', barkodluislem='H'"),
             {"123", "farkli_birimden_giri='E', barkodluislem='H'"},
             {"124", "farkli_birimden_giri='E', barkodluislem='E'"}}) {
        Parameter(rules);
        TGnlFatFrm& form = Begin(user, number, "pay_1=1, payda_1=4");
        CHECK(ImportedStates(form, WorkbookOf(titles, {{"8695", 3.0, 250.0}, {"8694", 3.0, 250.0}})) == "++");
        CHECK(ImportedStates(form, WorkbookOf(titles, {{"STK-002", 3.0, 250.0}})) == "+");
        if (form.FarkliBirim)
            CHECK(ImportedStates(form, WorkbookOf(titles + QStringList{"Birim"}, {{"8695", 3.0, 250.0, 1.0}})) == "+");
        form.Show();
        ExpectLines(rules, number, form.FarkliBirim ? "12 3 3 3" : "12 3 3");
    }
}

// Two boxes of four were sold. The supplier packs three by now: one of the boxes comes back with its four, whether it
// was typed before its invoice was named or after.
static void SoldInOtherBoxes(TTypingUser& user)
{
    Parameter("farkli_birimden_giri='E', barkodluislem='H', miktar_bir_gelsin='H', c_yedek16='H'");
    Run("update tblafatuprm set farkli_birimden_giri='E', barkoddosyadanmi='E'");
    RefreshFatParams();
    Run("update tblstsabit set pay_1=1, payda_1=4 where stok_kodu='STK-002'");
    Begin(user, 1, "130");
    user.Enter("Kod", "8695\n");
    user.Enter("Miktar", "2\n");
    user.Enter("Fiyat", "250\n");
    Finish(user);
    Run("update tblstsabit set payda_1=3 where stok_kodu='STK-002'");
    QString number = "131";
    for (const char* first : {"Miktar", "IadeFatNo"}) {
        Begin(user, 2, number.toLatin1());
        user.Form()->DocumentType->Set(ftIade);
        user.Enter("Kod", "8695\n");
        const bool typed = !qstrcmp(first, "Miktar");
        user.Enter(first, typed ? "1\n" : "130\n");
        user.Enter(typed ? "IadeFatNo" : "Miktar", typed ? "130\n" : "1\n");
        Finish(user);
        ExpectLines(first, number.toLatin1(), "4");
        number = "132";
    }
}

// Four boxes of four were ordered. What is delivered of them counts as whoever brings it says: the order has the price.
static void OfBoxesOrdered(TTypingUser& user)
{
    Parameter("farkli_birimden_giri='E', fat_siparis_takibi='E', ssipmaz='E'");
    Run("update tblstsabit set pay_1=1, payda_1=4 where stok_kodu='STK-002'");
    Begin(user, 7, "140");
    user.Enter("Kod", "8695\n");
    user.Enter("Miktar", "4\n");
    user.Enter("Fiyat", "250\n");
    Finish(user);
    Begin(user, 1, "141");
    user.Enter("Kod");
    TGnlFatFrm& form = *user.Form();
    const QStringList titles{"Kod", "Miktar", "Fiyat", "Sipariş No"};
    CHECK(ImportedStates(form, WorkbookOf(titles, {{"STK-002", 3.0, 250.0, "140"}, {"8695", 1.0, 250.0, "140"}}))
        == "++");
    form.Show();
    ExpectLines("delivered", "141", "3 4");
}

int main()
{
    return WorkInDemo(
        {PriceOfTheUnit, [](TTypingUser& user) {
             Run("insert into tblstokbar (barkod,stok_kodu,i_yedek1) values ('8694','STK-002',1),('8695','STK-002',2)");
             Run("update tblkosdetay set olcubr=2 where kosul_kod='PESIN' and stokkodu='STK-002'");
             Run("update tblstsabit set barkod1='8693', barkod2='2700002', c_yedek6='E' where stok_kodu='STK-002'");
             Parameter("farkli_birimden_giri='E', c_yedek16='E', barkoddosyadanmi='E', miktar_bir_gelsin='E',"
                       " barkodluislem='E', c_yedek3='E'");  // scans are stored at once, each as a line
             Boxes(user, "101", "pay_1=1, payda_1=4", "24 12 12 12 12 10 1.5 4 1 4");
             Boxes(user, "102", "pay_1=2, payda_1=5", "15 7.5 12 7.5 12 10 1.5 2.5 1 2.5");
             Parameter("fiyatolcubr='E'");  // prices follow the unit while they are typed
             Boxes(user, "103", "pay_1=1, payda_1=3", "18 9 12 9 12 10 1.5 3 1 3");
             Replaced(user);
             Ticked(user);
             WithoutUnits(user);
             BarcodesInWorkbook(user);
             SoldInOtherBoxes(user);
             OfBoxesOrdered(user);
         }});
}
