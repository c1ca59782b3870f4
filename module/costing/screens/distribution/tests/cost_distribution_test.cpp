// A user makes distribution keys and spreads the freight of a purchase, from the menu and from the invoice.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/costing/dialogs/distribution/premium_returns.h"
#include "module/costing/screens/distribution/distribution_form.h"
#include "module/costing/screens/distribution/key_form.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/tests/form_check.h"

using namespace cost_columns;

// Bought: 4 lamps of 2 kg for 240, 6 chairs of 8 kg for 60. Their freights: 120 and 45.
static void Prepare()
{
    // Detail code 91 is for goods and 92 for services. FromTheMenu later expects the posting on
    // their purchase accounts, 153-91 and 760-03-001.
    Run("insert into tblstmuhdetay (sube_kodu, muh_detaykod, alis_hesabi, satis_hesabi) values"
        " (0, 91, '153-91', '600-91'), (0, 92, '760-03-001', '602-01-001')");
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu, birim_agirlik, muh_detaykodu, olcu_br1,"
        " alis_kdv_kodu, pay_1, payda_1, pay2, payda2, fiat_birimi, depo_kodu, kilit, alistaltekkilit, saticisipkilit,"
        " satinalmakilit, yapilandir)"
        " select kod, ad, 0, 1, kg, hesap, 'AD', 20, 1, 1, 1, 1, 1, 1, 'H', 'H', 'H', 'H', 'H' from (values"
        " ('MAL-LAMBA', 'Lamba', 2, 91), ('MAL-KOLTUK', 'Koltuk', 8, 91), ('HIZ-NAK', 'Nakliye', 0, 92))"
        " v(kod, ad, kg, hesap)");
    Run("insert into tblstsabitek (stok_kodu, tur) select stok_kodu, 'M' from tblstsabit where muh_detaykodu > 90");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values"
        " (0, '2', 'A1', '320001', '2026-01-10', 2), (0, '2', 'N1', '320001', '2026-02-02', 2)");
    // The keys become 900001 for the lamps, 900002 for the chairs, and 900003 and 900004 for the
    // freights of 120 and 45. Premium refers to the goods by these keys, and ExpectPrices sorts by
    // them.
    Run("insert into tblsthar (inckeyno, sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama,"
        " fisno, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf)"
        " select 900000 + n, 0, 1, kod, 'J', '2', '320001', no, '2026-02-01', 'G', m, f, f from (values"
        " (1, 'MAL-LAMBA', 'A1', 4, 60), (2, 'MAL-KOLTUK', 'A1', 6, 10), (3, 'HIZ-NAK', 'N1', 1, 120),"
        " (4, 'HIZ-NAK', 'N1', 1, 45)) v(n, kod, no, m, f)");
    Run("update tblparam set maldagalisenteg = 'E', alis_hes_det = 'E'");
    // The session was opened before Prepare ran, so the changed parameters are loaded again after
    // the update.
    NeededSession().ParamDoldur();
    RefreshParamQuery(PRM_GENEL);
    NeededSession().SetWorkDate(DateOf(2026, 3, 1));
}

// Adds to the typing user what the cost screens need: an answer to the box of returns, a check of
// each opened form, and a way to test the messages heard.
struct TCostUser : TTypingUser {
    TAnswers Answers()
    {
        TAnswers answers = TTypingUser::Answers();
        // The inherited handler is copied into the lambda before it is replaced, so boxes of other
        // kinds still reach it.
        answers.Form = [others = answers.Form](TForm& box) {
            if (auto* returns = dynamic_cast<TPrimeEsasIade*>(&box))
                return box.Click(*returns->btnTamam);
            return others(box);
        };
        return answers;
    }
    template <class F> F& OpenCostProgram(int program)
    {
        TTypingUser::Open(program);
        // The cast to a reference throws when another form came up, which ends the test at once.
        // Faults in the layout are only printed and counted.
        F& form = dynamic_cast<F&>(*Screen().ActiveForm());
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
        return form;
    }
    // Looks for a part of the text in everything told since the last call, then empties the list
    // even after a miss. One message therefore cannot satisfy two expectations.
    void Heard(const char* words)
    {
        if (!told.join('\n').contains(words))
            std::printf("not told \"%s\" but \"%s\"\n", words, qPrintable(told.join('|'))), failures++;
        told.clear();
    }
};

static void Shows(const char* what, const QString& found, const char* expected)
{
    if (found != expected)
        std::printf("%s: \"%s\" instead of \"%s\"\n", what, qPrintable(found), expected), failures++;
}

// ---- Keys

static void Keys(TCostUser& user)
{
    // Makes one key for invoices and one for typed amounts, then checks that each brings back its
    // own restrictions. The later parts choose these two keys by name, so this has to run first.
    auto& form = user.OpenCostProgram<TfrmMaliyetDagitimAnahtari>(79);
    const auto& costs = *form.frmFilterDagitilacakMasraflar;
    const auto& goods = *form.frmFilterDagitilacakHareketler;
    user.Enter("Code", "NAKLIYE\n");
    user.Enter("Desc", "Alış nakliyesi");
    // F comes from AfterInsert, so a key just begun already allows cost restrictions.
    CHECK(form.rdgDagKaynak->ItemIndex() == 0 && costs.Usable());
    costs.pcUstKisitlar->SelectPage(costs.tsUstStokKisitlari);
    costs.Stok_Kod->SetFocus();
    form.Type("HIZ-PRIM\n");
    costs.Stok_Kod->SetFocus();
    costs.Stok_Kod->SelectAll();
    form.Type("HIZ-NAK\n");  // a corrected beginning is one service again
    // The end of the range was never typed. It has to follow the corrected beginning, and the
    // saved text is searched for it below.
    CHECK(costs.Stok_Kod_2->Text() == "HIZ-NAK");
    goods.BelgeTipi->SetFocus();
    goods.BelgeTipi->UserSelect(2);
    form.Click(*form.btnKaydet);
    // The result is the source letter followed by two booleans, which PostgreSQL writes as t,
    // hence Ftt.
    Expect("key",
        "select concat(c_yedek1, kaynakkisit like '%<Bitis>HIZ-NAK</Bitis>%', hedefkisit like"
        " '%<BelgeTipi>2</BelgeTipi>%') from tblhizmetmaliyetdagitimanahtar where kod = 'NAKLIYE'",
        "Ftt");

    user.Enter("Code", "SERBEST\n");
    user.Enter("Desc", "Elle girilen");
    // NAKLIYE was on the screen before, so this shows that beginning a new key clears both frames.
    CHECK(costs.Stok_Kod->Text().isEmpty() && goods.BelgeTipi->ItemIndex() == 0);
    form.rdgDagKaynak->UserSelect(1);
    CHECK(!costs.Usable() && goods.Usable());
    form.Click(*form.btnKaydet);

    user.Enter("Code", "NAKLIYE\n");
    CHECK(costs.Usable() && costs.Stok_Kod->Text() == "HIZ-NAK" && goods.BelgeTipi->ItemIndex() == 2);
    // An element without its end cannot be read as XML. The row is changed behind the form, so the
    // set has to be refreshed before the key is called up again.
    Run("update tblhizmetmaliyetdagitimanahtar set hedefkisit = '<Filter>' where kod = 'SERBEST'");
    form.Tanim->ReFresh();
    // Earlier messages are dropped, so that the complaint must come from loading this key.
    user.told.clear();
    user.Enter("Code", "SERBEST\n");
    user.Heard("Kısıtlar okunamadı");
    CHECK(goods.BelgeTipi->ItemIndex() == 0);
    goods.Kod1->SetFocus();  // whoever goes to the restrictions stores them with the key
    form.Click(*form.btnKaydet);
    // The broken text has nothing after its first tag and would not match, so SERBEST counts only
    // if it was written again. The three are NAKLIYE, SERBEST and one key not made here.
    Expect("mended", "select count(*) from tblhizmetmaliyetdagitimanahtar where hedefkisit like '<Filter><F%'", "3");
    form.Close();
}

// ---- Lists

static void EnterCell(TMaliyetGridFrame& list, int column, int row, const char* typed)
{
    // Keys go to the form, so the grid needs the focus first. F2 then opens the editor of the cell
    // and Return closes it.
    list.grid->SetFocus();
    list.grid->MoveTo(column, row);
    list.Form()->Key(VK_F2);
    list.Form()->Type(typed);
    list.Form()->Key(VK_RETURN);
}

static void ChooseInCell(TMaliyetGridFrame& list, int column, int row, int choice)
{
    list.grid->SetFocus();
    list.grid->MoveTo(column, row);
    list.Form()->Key(VK_F2);
    // With the editor open, the active control is the list inside the cell. The cast throws if
    // that cell has an editor of another kind.
    dynamic_cast<TComboBox&>(*list.Form()->ActiveControl()).UserSelect(choice);
    list.Form()->Key(VK_RETURN);
}

static void DoubleClick(TMaliyetGridFrame& list, int column, int row)
{
    list.grid->MoveTo(column, row);
    list.grid->DblClick();
}

static QString Column(const TMaliyetGridFrame& list, int column)
{
    // Row 0 is left out and the rest is joined by blanks, so two shares read as "72,00 48,00" in
    // the order of the rows.
    QStringList cells;
    for (int row = 1; row < list.grid->RowCount(); row++)
        cells += list.grid->Cells(column, row);
    return cells.join(' ');
}

static void Choose(TfrmMaliyetDagitim& form, const char* key)
{
    form.DagitimAnahtar->SetFocus();
    // The beginning of the item text is compared. If several items match, the last one stays
    // chosen; if none does, the choice is unchanged.
    for (int i = 0; i < form.DagitimAnahtar->Items.Count(); i++)
        if (form.DagitimAnahtar->Items[i].startsWith(key))
            form.DagitimAnahtar->UserSelect(i);
    // Taking the focus away leaves the list as a user would, before the callers look at the
    // restrictions of the key.
    form.Tarih->SetFocus();
}

static void Save(TCostUser& user, TfrmMaliyetDagitim& form)
{
    form.Click(*form.tbbKaydet);
    ProcessMessages();
    user.Heard("Maliyet dağıtımı kaydedildi");
}

// Calls up a saved voucher, checks that it can only be read or deleted, and deletes it. The flag
// typed says which cost grid the voucher must show, whatever its key says today.
static void Cancel(TCostUser& user, const char* number, bool typed = false)
{
    auto& form = user.OpenCostProgram<TfrmMaliyetDagitim>(78);
    user.Enter("FisNo", QString(number) + '\n');
    CHECK(form.ActiveMode() == amReadOnly && form.btnFisSil->Visible() && !form.tbbKaydet->Enabled());
    CHECK(form.FrmMaliyetSerbestGridMasraf->Visible() == typed);
    CHECK(!form.FrmMaliyetGridHareket->grid->Cells(mcKey, 1).isEmpty());
    if (TFrmMaliyetSerbestGrid& costs = *form.FrmMaliyetSerbestGridMasraf; typed) {  // its cells are chosen, not edited
        CHECK(costs.grid->MoveTo(fcAmount, 1));
        // The typed 5 must not get through: the cell still shows the saved 30,00.
        EnterCell(costs, fcAmount, 1, "5");
        Shows("as saved", Column(costs, fcAmount), "30,00");
    }
    form.Click(*form.btnFisSil);
    CHECK(form.ActiveMode() == amInsert);
    form.Close();
}

// Compares the present unit costs of A1, the lamp first because its movement has the lower key.
// Zeros at the end are trimmed, so a cost of 75.0000 reads as 75.
static void ExpectPrices(const char* when, const char* expected)  // of a lamp and a chair
{
    Expect(when,
        "select string_agg(trim_scale(round(sthar_nf, 4))::text, ' ' order by inckeyno) from stharekmaliyet"
        " where fisno = 'A1'",
        expected);
}

// ---- From the menu

static void FromTheMenu(TCostUser& user)
{
    // Follows one freight from the choice of a key to the posted voucher, trying the steps in the
    // wrong order on the way. It leaves voucher 1 saved, and Typed builds on its prices.
    auto& form = user.OpenCostProgram<TfrmMaliyetDagitim>(78);
    TFrmMaliyetGrid &costs = *form.FrmMaliyetGridMasraf, &goods = *form.FrmMaliyetGridHareket;
    Shows("number", form.FisNo->Text(), "000000000000001");
    form.Click(*form.tbbKaydet);
    user.Heard("anahtarı seçilmelidir");
    Choose(form, "NAKLIYE");
    Shows("restriction of the key", form.FrmMaliyetFilterMasraf->Stok_Kod->Text(), "HIZ-NAK");
    // Goods cannot be listed until a cost has been listed, so the first try only brings a message.
    form.Click(*form.FrmMaliyetFilterHareket->tbbUstFilterCalistir);
    user.Heard("masraf seçilmedi");
    form.Click(*form.FrmMaliyetFilterMasraf->tbbUstFilterCalistir);
    Shows("expenses", Column(costs, ecAmount), "45,00 120,00");
    costs.grid->SetFocus();
    costs.grid->MoveTo(ecStock, 1);
    form.Key(VK_DELETE);  // the other one stays out of this voucher
    Shows("left", Column(costs, ecAmount), "120,00");

    form.Click(*form.FrmMaliyetFilterHareket->tbbUstFilterCalistir);
    Shows("goods", Column(goods, mcStock), "MAL-KOLTUK MAL-LAMBA");
    // Without a way of spreading, the run is refused.
    DoubleClick(costs, ecRun, 1);
    user.Heard("dağıtım tipi seçilmelidir");
    // Shares of 120, chairs first. By quantity, 6 of 10 pieces give 72. By amount, 60 of 300 gives
    // 24. By weight, 48 of 56 kg gives 102.86. By quantity times amount, 360 of 1320 gives 32.73.
    for (const auto& [way, shares] : {std::pair{dtMiktar, "72,00 48,00"}, {dtTutar, "24,00 96,00"},
             {dtMiktarXAgirlik, "102,86 17,14"}, {dtMiktarXTutar, "32,73 87,27"}}) {
        ChooseInCell(costs, ecSpreading, 1, way);
        // Choosing another way has to wipe the old shares, so each pass starts from zero.
        Shows("not spread yet", Column(goods, mcShare), "0,00 0,00");
        DoubleClick(costs, ecRun, 1);
        Shows("shares", Column(goods, mcShare), shares);
    }
    // The double click takes the chairs in row 1 out, and the lamps then carry the whole 120.
    DoubleClick(goods, mcTakesPart, 1);
    DoubleClick(costs, ecRun, 1);
    Shows("without the chairs", Column(goods, mcShare), "0,00 120,00");

    EnterCell(costs, ecAmount, 1, "750");  // no more than there is
    Shows("too much", Column(costs, ecAmount), "120,00");
    EnterCell(costs, ecAmount, 1, "60");                        // half of it now
    // The amount is now 60 while the shares still add up to 120, so saving must raise until the
    // cost is spread again.
    CHECK_RAISES(EKorvanWarning, form.Click(*form.tbbKaydet));  // its shares are those of 120
    DoubleClick(costs, ecRun, 1);
    Save(user, form);
    // The chairs are still left out: 60 on 4 lamps adds 15 to the price of 60, and the chairs stay
    // at 10.
    ExpectPrices("60 on 4 lamps", "75 10");
    Expect("posted", "select string_agg(concat(heskod, ' ', tutar::float), ', ' order by sira) from tblmuhagec",
        "760-03-001 -60, 153-91 60");
    Shows("next number", form.FisNo->Text(), "000000000000002");
    form.Close();
}

static void Typed(TCostUser& user)
{
    auto& form = user.OpenCostProgram<TfrmMaliyetDagitim>(78);
    TFrmMaliyetSerbestGrid& costs = *form.FrmMaliyetSerbestGridMasraf;
    Choose(form, "SERBEST");
    CHECK(costs.Visible() && !form.FrmMaliyetGridMasraf->Visible() && !form.sbUstFilter->Visible());
    // The amount is refused while neither purchase nor sale is chosen, which is why it is entered
    // again further down.
    EnterCell(costs, fcAmount, 1, "30");
    user.Heard("alış ya da satış seçilmelidir");
    ChooseInCell(costs, fcKind, 1, dtAlis);
    EnterCell(costs, fcCustomer, 1, "320001");
    CHECK(!costs.grid->Cells(fcCustomerName, 1).isEmpty());
    ChooseInCell(costs, fcSpreading, 1, dtMiktar);
    EnterCell(costs, fcAmount, 1, "30");
    form.Click(*form.FrmMaliyetFilterHareket->tbbUstFilterCalistir);
    DoubleClick(costs, fcRun, 1);
    // Chairs get 30 * 6 / 10 = 18 and lamps 30 * 4 / 10 = 12.
    Shows("30 on 10 pieces", Column(*form.FrmMaliyetGridHareket, mcShare), "18,00 12,00");
    {
        // For this block alone the question is noted and answered with no, so the form must stay
        // open with its unsaved voucher.
        TAnswers stay = user.Answers();
        stay.Question = [&](const QString& text, int) { return user.told.append(text), int(mrNo); };
        const TPreparedAnswers answers(stay);
        form.Close();
        user.Heard("Ekran kapatılsın mı");
        CHECK(form.Visible());
    }
    Save(user, form);
    // This comes on top of voucher 1: 18 on 6 chairs and 12 on 4 lamps are 3 a piece, so 75
    // becomes 78 and 10 becomes 13.
    ExpectPrices("3 more each", "78 13");
    form.Close();
}

// ---- A premium

// The goods of A1 earned it, but one lamp went back.
static void Premium(TCostUser& user)
{
    // Lamp return R1 gets key 900005. In the list of movements behind the premium it stands with a
    // minus sign, between the lamps and the chairs that were bought.
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values"
        " (0, '1', 'R1', '320001', '2026-01-20', 4);"
        "insert into tblsthar (inckeyno, sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama,"
        " fisno, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf) values"
        " (900005, 0, 1, 'MAL-LAMBA', 'L', '1', '320001', 'R1', '2026-01-20', 'C', 1, 60, 60);"
        "insert into tblhizmetmaliyetmas (inckeyno, sube_kodu, primkodu, carikodu, kaynakfatura, kaynakfaturatipi)"
        " values (900000, 0, 'P', '320001', 'N1', '2');"
        "insert into tblhizmetmaliyettra (masinckeyno, stokhareketler) values (900000, '900001,-900005,900002')");
    auto& form = user.OpenCostProgram<TfrmMaliyetDagitim>(78);
    TFrmMaliyetGrid &costs = *form.FrmMaliyetGridMasraf, &goods = *form.FrmMaliyetGridHareket;
    Choose(form, "Prim");
    CHECK(form.pnlAltFilterPrimEsasHareketler->Visible() && !form.FrmMaliyetFilterHareket->BelgeTipi->Enabled());
    form.Click(*form.FrmMaliyetFilterMasraf->tbbUstFilterCalistir);
    user.Heard("prime esas hareketleri de getirilsin mi");
    costs.grid->MoveTo(ecStock, 2);
    Shows("premium", costs.grid->Cells(ecAmount, 2), "120,00");
    Shows("what earned it", Column(goods, mcStock), "MAL-KOLTUK MAL-LAMBA");
    ChooseInCell(costs, ecSpreading, 2, dtMiktar);
    costs.grid->MoveTo(ecStock, 2);
    CHECK(form.iadeLifo_Lbl->Enabled());
    form.Click(*form.iadeLifo_Lbl);
    DoubleClick(costs, ecRun, 2);
    // One of the 4 lamps went back, so 9 pieces share the 120: 6 chairs get 80 and 3 lamps get 40.
    Shows("on 6 chairs and 3 lamps", Column(goods, mcShare), "80,00 40,00");
    // Row 1 is the other freight, which is removed so that the voucher holds the premium alone.
    DoubleClick(costs, ecStock, 1);
    costs.DeleteSelectedRows();
    Save(user, form);
    // The lamps' 40 is divided by the 4 bought, not the 3 kept: 60 + 10 = 70. For the chairs, 80 /
    // 6 brings 10 to 23.3333.
    ExpectPrices("premium", "70 23.3333");
    form.Close();
    // The number is 1 again because the earlier vouchers were cancelled. Cancelling this one
    // brings the prices back to 60 and 10 for the invoice.
    Cancel(user, "1");
}

// ---- From the invoice

static void FromTheInvoice(TCostUser& user)
{
    user.Open(2);
    user.Header("F1", "320001");
    user.Line("HIZ-NAK", "1", "90");
    user.Totals();
    // This tick makes the distribution form come up once the invoice is confirmed.
    user.Form()->Toplamlar->cbMaliyetDagitim->SetChecked(true);
    user.Confirm();
    ProcessMessages();
    auto& form = dynamic_cast<TfrmMaliyetDagitim&>(*Screen().ActiveForm());
    Shows("this invoice alone", Column(*form.FrmMaliyetGridMasraf, ecAmount), "90,00");
    CHECK(form.DagitimAnahtar->Focused() && form.DagitimAnahtar->ItemIndex() == 0);
    Choose(form, "NAKLIYE");
    // The key brings its own restrictions, but must not replace the invoice number, which is
    // filled with zeros to 15 characters.
    Shows("its number stays", form.FrmMaliyetFilterMasraf->BelgeNo->Text(), "0000000000000F1");
    form.Click(*form.FrmMaliyetFilterHareket->tbbUstFilterCalistir);
    ChooseInCell(*form.FrmMaliyetGridMasraf, ecSpreading, 1, dtMiktar);
    DoubleClick(*form.FrmMaliyetGridMasraf, ecRun, 1);
    // Saving closes this form, after which the plain reference may no longer be used. The TRef
    // becomes empty instead and can still be asked.
    const TRef<TForm> open(&form);
    Save(user, form);
    CHECK(!open);  // back to the invoices
    // 90 on 10 pieces adds 9 to each, so 60 becomes 69 and 10 becomes 19.
    ExpectPrices("9 more each", "69 19");
}

int main()
{
    // Declared first and so destroyed last, after the session and the user that work on it.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    Prepare();
    TCostUser user{{*session}};
    const TPreparedAnswers answers(user.Answers());
    Keys(user);
    // Taken after Keys, so the new keys belong to the state that cancelling must restore.
    const TState before = Tables();
    FromTheMenu(user);
    Typed(user);
    Cancel(user, "1");
    // The key is switched to F although voucher 2 was typed under S. The voucher must still open
    // with the typed grid, and the S is put back before the tables are compared.
    Run("update tblhizmetmaliyetdagitimanahtar set c_yedek1 = 'F' where kod = 'SERBEST'");
    Cancel(user, "2", true);  // its key serves something else by now
    Run("update tblhizmetmaliyetdagitimanahtar set c_yedek1 = 'S' where kod = 'SERBEST'");
    ExpectPrices("as bought", "60 10");
    if (Tables() != before)
        std::printf("something is left of cancelled vouchers\n"), failures++;
    Premium(user);
    FromTheInvoice(user);
    return failures;
}
