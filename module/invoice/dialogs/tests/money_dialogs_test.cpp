// Price differences, the recycling contribution, refunds and market expenses, from their windows to the tables.
#include "module/banking/rules/cards/card_records.h"
#include "module/core/format/dates.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/market/expenses_form.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/dialogs/packaging/gekap_form.h"
#include "module/invoice/dialogs/price_difference/wizard.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/dialogs/returns/matching_form.h"
#include "module/invoice/dialogs/returns/refund_form.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/dialog_user.h"
#include "module/invoice/lines/line_rules.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

// Tell is reached only when the save fails, so that the reason is reported with the failed check.
static void Saved(TSampleDocument& document, TKartListe* payments = nullptr)
{
    CHECK(document.Save(nullptr, payments) || document.Tell());
}

// Takes the short number and pads it to 15 digits, \"1\" becoming 000000000000001. The account is
// fixed, so a document of another account is not found.
static void Load(TSampleDocument& document, const char* number)
{
    CHECK(document.fat.BulVeGetir(
              document.fat.FAltFat, QString(number).rightJustified(15, '0'), "320001", true, false, false)
        && document.fat.KalemleriGetir(false));
}

// Ordered: 10 lamps at 60, 4 chairs at 150, 5 bottles at 50. Billed: a line whose order is gone, then 65, 160 and 48.
static void DearerThanOrdered(const char* number)
{
    const QString full = QString(number).rightJustified(15, '0');
    TSampleDocument order(afASip), invoice(afAFat);
    order.Head(qPrintable(full), "320001");
    order.Line("STK-001", 10, 60);
    order.Line("STK-002", 4, 150);
    order.Line("STK-003", 5, 50);
    Saved(order);
    invoice.Head(qPrintable(full), "320001");
    invoice.Line("STK-005", 1, 7);
    invoice.Line("STK-001", 10, 65);
    invoice.Line("STK-002", 4, 160);
    invoice.Line("STK-003", 5, 48);
    Saved(invoice);
    Run(Sql(
        "update tblsthar set sthar_sipnum=fisno, stra_sipkont=case sira when 1 then 9 else sira-1 end where fisno=%1"
        " and sthar_ftirsip='2'",
        full));
}

static void WizardAgainstOrder(TDialogUser& user)
{
    DearerThanOrdered("1");
    // Taken after both documents are saved. The failed save and the later cancellation must both
    // lead back to this state.
    const TState before = Tables();
    // The steps are handed over first and run when the window opens, which happens in Menus->Run
    // further down.
    user.At<TfrmFiyatFarki>([&](TfrmFiyatFarki& wizard) {
        Press(wizard, *wizard.btnGirisIleri);
        // If the first page does not let go, the window is closed, so that the test goes on to its
        // checks instead of working on the wrong page.
        if (wizard.SayfaKontrol->ActivePage() == wizard.tsGiris)
            return wizard.Close();
        user.Look(wizard);
        // Cells takes the column before the row. Row 1 is the line whose order is gone, so STK-001
        // stands in row 2.
        CHECK(wizard.ncSip->Cells(2, 1).isEmpty() && wizard.ncSip->Cells(2, 2) == "STK-001");
        // Tries to tick all four rows, also the two that have nothing to bill.
        for (int row = 1; row <= 4; row++) {
            wizard.Key(VK_SPACE);
            wizard.Key(VK_DOWN);
        }
        // 10 * (65 - 60) + 4 * (160 - 150) = 90. The line without an order and the bottles billed
        // below their order add nothing.
        CHECK(wizard.stFark->Panel(3) == "90,00");
        Press(wizard, *wizard.btnOnIleri);
        user.Look(wizard);
        wizard.Numara->SetText("501");
        wizard.StokKodu->SetText("STK-004");
        wizard.chbKumule->SetChecked(true);
        Press(wizard, *wizard.btnOnIzle);
        // 90 and 20 % VAT.
        CHECK(wizard.wb->Given().contains("108,00"));

        // \"not valid\" spares the rows that are there, while check (false) refuses each new one.
        // The save thus breaks at the details of the difference.
        RunAsProgram("alter table tblfiyfarktra add constraint fails check (false) not valid");
        Press(wizard, *wizard.btnOnIzleKaydet);
        // After the failure the window must stay open with its entries, since the same window
        // saves again below.
        CHECK(wizard.ModalResult == mrNone && user.Heard("fails"));
        RunAsProgram("alter table tblfiyfarktra drop constraint fails");
        ExpectSame("failed save", before);
        Press(wizard, *wizard.btnOnIzleKaydet);
    });
    TGnlFatFrm* form = user.Open(2);
    user.Header("1", "320001");
    CHECK(form->Menus->Run("FiyatFarkFaturas1") && user.Heard("000000000000501"));
    // Both lines bear the stock typed in the wizard. Their sthar_gcmik is 0, the billed quantity
    // is in sthar_gcmik2, and the price is the whole difference of the line: 50 for the lamps, 40
    // for the chairs.
    Expect("a line for each stock that it corrects",
        "select string_agg(stok_kodu||' '||sthar_gcmik::float||' '||sthar_gcmik2::float||' '||sthar_bf::float,',')"
        " from sthar where fisno like '%501'",
        "STK-004 0 10 50,STK-004 0 4 40");
    Expect("posted", "select borc::float from cahar where belge_no like '%501'", "108");
    Expect("marked", "select kod2 from fatuirs where ftirsip='2'", "F");
    Expect("details", "select count(*) from fiyfarktra where sipinckeyno>0", "2");

    TSampleDocument source(afAFat), made(afSFat);
    Load(source, "1");
    // The source is marked by now, so a second difference for it is refused with a message.
    CHECK(!ShowPriceDifferenceForm(nullptr, source.fat) && user.Heard("daha önce"));
    Load(made, "501");
    TFaturaDocNumber numbers(&made.errors);
    CHECK(made.fat.Iptal(&numbers, true, false, true, fiDefault) || made.Tell());
    ExpectSame(
        "cancelled", before, [](const std::string& table) { return table.find("silinen") != std::string::npos; });
}

// Ten lamps, 20 % VAT: ordered at 60 and billed at 65, each with or without VAT in it.
static void OrderIncludesVatDifferently()
{
    const struct {
        bool order, invoice;
        double difference;
    } cases[] = {{true, false, 150}, {false, true, 0}, {true, true, 50}, {false, false, 50}};
    for (const auto& c : cases) {
        // The order is changed in its table, because the comparison reads it from there; the
        // invoice is changed only in the loaded document and never saved.
        Run(Sql("update tblsipamas set kdv_dahilmi=%1 where ftirsip='7'", c.order ? "E" : "H"));
        TSampleDocument source(afAFat);
        Load(source, "1");
        source.fat.Ust.KDV_Dahilmi = c.invoice;
        source.fat.FGnlKalemler.KlmList()[1]->STra_NF = c.invoice ? 65 / 1.2 : 65;
        // The difference is in the terms of the invoice. An order at 60 with VAT is 50 net, so 65
        // net is 15 dearer, 150 for ten. An order at 60 net is 72 with VAT, so 65 with VAT is not
        // dearer and gives 0. Row 0 is the line without an order.
        CHECK(TDifferences(source.fat, {InOrder}).Rows[1].difference == c.difference);
    }
}

static void EveryKindAgainstPriceList()
{
    // Against these prices the lamps were billed 10 * (65 - 63) = 20 too high, and the chairs 4 *
    // (160 - 172.5) = -50, so too low.
    Run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) values"
        " ('STK-001','A','2020-01-01',-1,63,0,1), ('STK-002','A','2020-01-01',-1,172.5,0,1)");
    for (const TAltFat kind : {afSFat, afAFat, afSIrs, afAIrs, afSSip, afASip}) {
        TSampleDocument source(afAFat), stale(afAFat), made(kind);
        Load(source, "1");
        // A second copy, loaded before the first is billed, stands for a user who still sees the
        // unbilled invoice.
        Load(stale, "1");
        // Without the last option a price below the list counts as 0; with it, as below, the
        // difference is kept with its sign.
        CHECK(TDifferences(source.fat, {InPrice, false, Today(), false}).Rows[2].difference == 0);
        TDifferences found(source.fat, {InPrice, false, Today(), true});
        CHECK(found.Rows[1].difference == 20 && found.Rows[2].difference == -50);
        // The order of the two calls matters: the first ticked row settles the sign, and a row of
        // the other sign is then refused. An outgoing document takes the positive row, an incoming
        // one the negative.
        CHECK(found.Toggle(GoesOut(kind) ? 1 : 2) && !found.Toggle(GoesOut(kind) ? 2 : 1));
        CHECK(found.Negative() != GoesOut(kind));
        TPriceDif first(source.fat, kind), second(stale.fat, kind);
        for (TPriceDif* engine : {&first, &second}) {
            engine->FarkList = found.Items();
            engine->Faturano = QString("502");
            engine->Tarih = Today();
        }
        CHECK(first.SaveInvoice() || !std::printf("%s\n", qPrintable(first.HataFrm.HataMesajiGetir())));
        // The first engine has billed the source since this copy was loaded, so the save has to
        // fail.
        CHECK(!second.SaveInvoice());
        Load(made, "502");
        // With 20 % VAT, 20 becomes 24 and 50 becomes 60. The amount is positive for the negative
        // differences too.
        CHECK(made.fat.Ust.GenelToplam == (GoesOut(kind) ? 24 : 60));
        TFaturaDocNumber numbers(&made.errors);
        CHECK(made.fat.Iptal(&numbers, true, false, true, fiDefault) || made.Tell());
        // The cancellation must free the source, or the next kind could not bill it again.
        CHECK(!HasPriceDifference(source.fat.Ust));
    }
}

// 10 at 66 with VAT, where the list says 63. Net of VAT they cost 55.
static void VatIsBilledOnce()
{
    TSampleDocument bought(afAFat);
    bought.Head("000000000000002", "320001");
    bought.fat.Ust.KDV_Dahilmi = true;
    bought.Line("STK-001", 10, 66);
    Saved(bought);
    // The third user field of the stock names the item to bill, which itUserDef1 + 2 selects
    // below.
    Run("update tblstsabitek set kull3s='STK-004' where stok_kodu='STK-001'");
    // With VAT the lamps are 10 * (66 - 63) = 30 too dear, and 30 is the total. Net they are 10 *
    // (55 - 63) = -80, which makes an incoming document of 80 and 20 % VAT, 96.
    for (const auto& [net, kind, total] : {std::tuple(false, afSFat, 30.0), {true, afAFat, 96.0}}) {
        TSampleDocument source(afAFat), made(kind);
        Load(source, "2");
        TDifferences found(source.fat, {InPrice, net, Today(), true});
        found.Toggle(0);
        TPriceDif engine(source.fat, kind);
        engine.FarkList = found.Items();
        // Tells the engine whether the differences contain VAT already. Without it the 30 would be
        // taxed again and come to 36.
        engine.KdvDahil = found.IncludeVat;
        engine.ItemType = TItemType(itUserDef1 + 2);
        engine.Faturano = QString("503");
        engine.Tarih = Today();
        CHECK(engine.SaveInvoice());
        Load(made, "503");
        CHECK(made.fat.Ust.GenelToplam == total && made.fat.FGnlKalemler.IlkKalem()->STra_KOD == "STK-004");
        CHECK(made.fat.Iptal(nullptr, true, false, true, fiDefault) || made.Tell());
    }
}

static void ListPriceInForeignCurrency()
{
    // All four rates are set to 40, so the result does not depend on which of them is used.
    Run("update doviz set dov_alis=40, dov_satis=40, eff_alis=40, eff_satis=40 where sira=1");
    Run("update tblstokfiat set fiyat1=1.5, fiyatdoviztipi=1 where stokkodu='STK-001' and a_s='A'");
    TSampleDocument source(afAFat);
    // Invoice 2 was left by VatIsBilledOnce, which must have run before.
    Load(source, "2");
    source.fat.FGnlKalemler.IlkKalem()->STra_DOVTIP = 1;
    source.fat.FGnlKalemler.IlkKalem()->STra_DOVFIAT = 1.65;
    CHECK(TDifferences(source.fat, {InPrice, false, Today(), true}).Rows[0].difference == 60);  // 10 * (66 - 1.5 * 40)
}

static void SeriesOfEInvoices(TDialogUser& user)
{
    Run("insert into tblefatseri (seri) values ('EFT')");
    // The series is put in capitals, and the digits are filled up to 15 characters in all: EFT7
    // gives EFT and a 7 behind eleven zeros.
    CHECK(NumberOfNew("eft", afSFat) == "EFT000000000001" && NumberOfNew("EFT7", afSFat) == "EFT000000000007");
    TSampleDocument source(afAFat);
    Load(source, "1");
    source.fat.EFaturaVar = true;
    user.At<TfrmFiyatFarki>([&](TfrmFiyatFarki& wizard) {
        Press(wizard, *wizard.btnGirisIleri);
        // Goes to the second row first, as the first line of this invoice has no order and nothing
        // to bill.
        wizard.Key(VK_DOWN);
        wizard.Key(VK_SPACE);
        Press(wizard, *wizard.btnOnIleri);
        wizard.Numara->SetText("EFT000000000001");
        Press(wizard, *wizard.btnOnIzleKaydet);
        wizard.Close();
    });
    // The steps above run inside ShowModal. The refused save leaves the window open, they close
    // it, and only then is the message looked for.
    CHECK(NewDialog<TfrmFiyatFarki>(nullptr, source.fat)->ShowModal() != mrOk && user.Heard("Bu Seri EFatura"));
}

static void ContributionAmounts()
{
    // GKP-001 costs 1.2 for one of unit 1, and unit 2 holds ten of them, so 30 and 3 both come to
    // 36. The other two statuses give 0 for stocks that otherwise cost something.
    const struct {
        const char* stock;
        double quantity;
        int unit;
        TGekapDurum status;
        double amount;
    } cases[] = {{"GKP-001", 30, 1, gdHesBey, 36}, {"GKP-001", 3, 2, gdHesBey, 36}, {"GKP-001", 3, 2, gdBey, 0},
        {"AMB-001", 8, 1, gdHesBey, 5}, {"AMB-001", 8, 1, gdYok, 0}, {"AMB-003", 8, 1, gdHesBey, 0}};
    for (const auto& row : cases) {
        TGekapItem item = NewGekapItem(row.stock);
        item.Miktar = row.quantity;
        item.OlcuBr = row.unit;
        item.GekapDurumu = row.status;
        item.GekapTutarHesapla();
        CHECK(std::abs(item.Tutar - row.amount) < 1e-9);
    }
    TGekapItem broken = NewGekapItem("GKP-001");
    // A unit with a denominator of zero must end in a warning that names the stock, not in a
    // division.
    broken.OlcuBrList[2].payda = 0;
    try {
        broken.SetQuantity(1, 1);
        // Reached only if SetQuantity accepts the broken unit.
        CHECK(false);
    } catch (const EKorvanWarning& refusal) {
        CHECK(QString(refusal.what()).contains("GKP-001"));
    }
}

static void PackagingOfALine(TDialogUser& user)
{
    Parameter("fat_siparis_takibi='H', gekap='E'");
    TGnlFatFrm* form = user.Open(1);
    user.Header("601");
    user.Line("GKP-001", "30", "50");
    user.At<TfrmGekapGiris>([&](TfrmGekapGiris& gekap) {
        // 30 * 1.2. The quantity belongs to the invoice line and cannot be changed here.
        CHECK(gekap.edtGSTutar->AsFloat() == 36 && !gekap.edtMiktar->Enabled());
        gekap.pgMain->SelectPage(gekap.tsAmbalaj);
        user.Look(gekap);
        for (const char* keys : {"AMB-001\n8\n", "AMB-002\n10\n"}) {
            gekap.FocusControl(gekap.edtAmbalajKod);
            gekap.Type(keys);
            // Each packaging is posted before the next is typed into the same fields.
            gekap.KorDSMes(naPost);
            ProcessMessages();
        }
        gekap.chkStharUpdate->SetChecked(true);
        gekap.Close();
    });
    CHECK(form->Menus->Run("Gekap1"));
    const QString sums = "select stoktutar::float||' '||ambalajtutar::float from gekapbelgelerekr";
    Expect("each summed apart", sums, "36 9");

    user.At<TfrmGekapGiris>([](TfrmGekapGiris& gekap) {
        gekap.chkStharUpdate->SetChecked(true);
        gekap.Close();
    });
    form->KalemGetir(0, true);
    user.Enter("Miktar", "50\n");
    form->StoreCurrentLine(form);
    user.Totals();
    // 50 * 1.2 = 60 for the new quantity, and the 9 for packaging stays as it was.
    CHECK(form->GnlFat->Ust.GekapTutar == 69);
    user.Confirm();
    Expect("another quantity", sums, "60 9");
    // (50 * 50 + 69) * 1.2: the contribution is part of the amount that VAT is charged on.
    Expect("with VAT", "select geneltoplam::float from fatuirs where fatirs_no like '%601'", "3082,8");

    Expect("the ledger", "select sum(tutar)::float from muhagec where heskod like '360-05%'",
        "69");  // on the side of the revenue

    form = user.Open(1);  // a correction that is given up
    form->Type("601\n");
    form->SayfaKontrol->SelectPage(form->KalemTS);
    form->KalemGetir(0, true);
    user.Enter("Miktar", "70\n");
    form->StoreCurrentLine(form);
    // 70 * 1.2 is in the lines in memory only. Opening the form anew drops it, so the tables still
    // hold 60.
    CHECK(form->GnlFat->FGnlKalemler.IlkKalem()->KalemDetay.GEKAPTutar == 84);
    user.Open(1);
    Expect("given up", sums, "60 9");

    const auto gekap = NewDialog<TfrmGekapGiris>(nullptr);  // as the program of the menu
    gekap->Show();
    user.Look(*gekap);
    CHECK(gekap->grdBelgeler->Cells(5, 1) == "60,00");
    TGEKAPEngine engine;
    TBelgeItem import{.Tip = btIthalat, .BelgeNo = "I1", .CariKodu = "320001"};
    engine.BelgeKaydet(import);
    // Two equal items are added to the same document and get the numbers 1 and 2; neither replaces
    // the other.
    for (const int expected : {1, 2}) {
        TBelgeKalem byHand = YeniKalemOlustur({.stock = "GKP-001", .quantity = 10});
        engine.KalemKaydet(import, byHand);
        CHECK(byHand.Sira == expected && byHand.Tutar == 12);
    }
    engine.FillBelgeListForReport(btSatis, "0", "1", Today(), Today());
    CHECK(engine.BelgeList.size() == 1 && engine.BelgeList[0].AmbalajTutar == 9);
    // With every kind and empty dates the import, which was given no date, is found as well.
    engine.FillBelgeListForReport(btHepsi, "0", "1", {}, {});
    CHECK(engine.BelgeList.size() == 2);
    engine.BelgeSil(import.INCKEYNO);
    // Together with the deletion of the import this must leave both child tables empty.
    Database().runMany(KalemEkleriniSil(afSFat, "select inckeyno from tblsthar where fisno like '%601'"));
    Expect("children go too", "select (select count(*) from gekapkalemler)+(select count(*) from gekapambalaj)", "0");
}

static void PackagingOfAnImport(TDialogUser& user)
{
    TSampleDocument bought(afAFat);
    bought.Head("000000000000602", "320001");
    bought.Line("STK-001", 1, 10);
    Saved(bought);
    // The type is set straight in the table, after the save, so the form meets it when it loads
    // the invoice.
    Run("update tblfatuirs set tipi=6 where fatirs_no like '%602'");
    TGnlFatFrm* form = user.Open(2);
    user.Header("602", "320001");
    user.At<TfrmGekapGiris>([](TfrmGekapGiris& gekap) {
        CHECK(gekap.pgMain->ActivePage() == gekap.tsKalemler);
        gekap.Close();
    });
    CHECK(form->Menus->Run("Gekap2"));
    Expect("its document", "select tip from gekapbelgeler where belgeno like '%602'", "0");
}

// Each line break in the keys is an Enter, so one text can fill several cells in a row. The
// messages are worked off before returning, so that the caller can check the result at once.
static void TypeCell(TForm& form, TKorCompGrid& grid, int col, int row, const char* keys)
{
    form.FocusControl(&grid);
    grid.MoveTo(col, row);
    form.Type(keys);
    ProcessMessages();
}

static void RefundToCardAndCash(TDialogUser& user)
{
    Run("update tblafatuprm set hizliodeme='E'");
    Parameter("alisiadedet='E'");
    TSampleDocument purchase(afAFat);
    purchase.Head("000000000000701", "320001");
    purchase.fat.Ust.Tipi = ftKapali;
    purchase.fat.Ust.KasaKodu = Value("select min(ksmas_kod) from kasamas");
    purchase.Line("STK-001", 10, 100);
    // 300 and 900 make the 1200 of the purchase, 10 * 100 and 20 % VAT. The card can therefore get
    // back 300 at most.
    TKartListe paid{
        .Satirlar = {{.SozKodu = "FKART", .TaksitSay = 1, .Tutar = 300, .TahTipi = ttKrediKarti}, {.Tutar = 900}}};
    Saved(purchase, &paid);
    TGnlFatFrm* entry = user.Open(1);
    user.Header("702", "320001");
    user.Enter("Tipi");
    entry->Tipi->UserSelect(entry->Tipi->Items.IndexOf("İade"));
    user.Line("STK-001", "5", "100");
    user.Totals();

    user.At<TFrmFirmaKKIadeTur>([&](TFrmFirmaKKIadeTur& refund) {
        // The return is worth 5 * 100 * 1.2 = 600. 350 is more than the card paid and is refused,
        // 250 is taken, 100 more would bring the card to 350 and is refused, and 350 in cash
        // completes the 600.
        for (const auto& [amount, kind, total] :
            {std::tuple(350.0, 1, 0.0), {250.0, 1, 250.0}, {100.0, 1, 250.0}, {350.0, 0, 600.0}}) {
            // Asked before the last step, when 250 of 600 is distributed: the window may not be
            // closed yet.
            CHECK(total != 600 || (!refund.CloseQuery() && user.Heard("dağıtılmadığı")));
            refund.neIadeTutar->SetFloat(amount);
            refund.cbIadeTur->UserSelect(kind);
            // Entering GolgeText is what takes the row, and it does so while the messages are
            // processed.
            refund.FocusControl(refund.GolgeText);
            ProcessMessages();
            CHECK(refund.neToplamIadeTut->AsFloat() == total);
        }
        Press(refund, *refund.TamamBtn);
    });
    // This window opens first; its OdemeBtn opens the refund window, whose steps were therefore
    // handed over before.
    user.At<TFrmIadeEsle>([&](TFrmIadeEsle& matching) {
        // No purchase has this number, so it is refused; 701 in the same cell is accepted.
        TypeCell(matching, *matching.IadeEslemeGrid, TFrmIadeEsle::colKalemEsle, 1, "999\n");
        CHECK(user.Heard("alınmamış"));
        TypeCell(matching, *matching.IadeEslemeGrid, TFrmIadeEsle::colKalemEsle, 1, "701\n");
        Press(matching, *matching.TamamBtn);
        CHECK(user.Heard("ödeme kaydı girilmemiştir"));
        Press(matching, *matching.OdemeBtn);
        // Up to here the refunds are only in memory. They are written with the document, so that
        // giving it up leaves none behind.
        Expect("nothing before the save", "select count(*) from firmakkiade", "0");
        Press(matching, *matching.TamamBtn);
    });
    user.Confirm();
    // A message that no step above expected fails the test and is printed.
    CHECK(user.told.isEmpty() || !std::puts(qPrintable(user.told.join(' '))));
    Expect("refunds", "select string_agg(iadeturu||iadetutari::float,' ' order by inckeyno) from firmakkiade",
        "FKART250 Nakit350");
    Expect("the supplier owes nothing", "select sum(borc-alacak)::float from cahar where belge_no like '%702'", "0");
    Expect("the ledger", "select sum(tutar)::float from muhagec where kayittipi in (1,2)", "0");
    // Only the 350 in cash may reach the cash desk, not the 250 for the card.
    Expect("cash", "select ksmas_kod||io||tutar::float from kasa where fisno like '%702'", "00G350");
    TSampleDocument back;
    Load(back, "702");
    // Built anew from the stored document, the matching must find both refunds again.
    CHECK(TReturnMatching(back.fat).Rows[0].refunds.size() == 2);

    back.fat.Ust.FatIrs_No = "another return";  // whose line names its purchase itself
    // The same purchase number is right for its own supplier and wrong for another one.
    for (const auto& [supplier, wrong] : {std::pair(QString(back.fat.Ust.Cari.Kod), false), {"320002", true}}) {
        back.fat.Ust.Cari.Kod = supplier;
        back.fat.FGnlKalemler.IlkKalem()->KalemDetay.IadeFaturaNo = QString("701");
        CHECK(bool(TReturnMatching(back.fat).WrongSource()) == wrong);
    }
}

static void PurchasesOfTheYearBefore(db::Login earlier)
{
    earlier.company = "once";
    db::BringUpToDate(earlier);
    // The replica role keeps triggers and foreign keys out of the way, since lines are copied
    // without their document. The copy is renamed to ESKI so that it can be told from the
    // original.
    RunAsProgram(
        "set session_replication_role=replica; insert into once.tblsthar select * from tblsthar where fisno like "
        "'%701';"
        " update once.tblsthar set fisno='ESKI'; reset session_replication_role");
    // Enters the second company with the current one as its devsirket, whether or not it has a row
    // already.
    RunAsProgram(Sql("insert into korvan.sirketler30 (sirket,devsirket) values ('once',%1)"
                     " on conflict (sirket) do update set devsirket=excluded.devsirket",
        NeededSession().State().DatabaseName));
    TSampleDocument back;
    Load(back, "702");
    // Builds the matching anew at each call, because the settings and dates are changed between
    // the two.
    const auto offered = [&] {
        const TReturnMatching matching(back.fat);
        QStringList numbers;
        for (const TPurchaseLine& line : matching.Purchases(matching.Rows[0]))
            numbers += line.number.right(4);
        return numbers.join(' ');
    };
    CHECK(offered() == "0001 0002 0701 ESKI");
    Run("insert into tbldevirsizlog values (date_trunc('year',current_date)-interval '1 year')");
    // The date logged above is the first of January of last year. Two years back from this year
    // lies before it on whatever day the test runs.
    Run("update tblsthar set sthar_tarih=sthar_tarih-interval '2 years' where fisno like '%0002'");
    CHECK(offered() == "0001 0701");
    RunAsProgram("delete from korvan.sirketler30 where lower(sirket)='once'");  // beside a company of one's own DEMO
                                                                                // stays closed
}

static void MarketExpenses(TDialogUser& user)
{
    Run("update tblafatuprm set fat_siparis_takibi='H'");
    RefreshFatParams();
    TGnlFatFrm* entry = user.Open(2);
    user.Header("801", "320001");
    user.Line("STK-001", "300", "100");
    entry->GnlFat->Ust.HalFaturasi = THalFatTip::ftHalKomisyon;
    TGnlKalemDetay& produce = entry->GnlFat->FGnlKalemler.IlkKalem()->KalemDetay;
    produce.KunyeNo = QString("1234567890123456789");
    produce.MalSahibi = QString("Üretici");
    produce.MalSahibiTCKNO = QString("11111111110");
    user.Totals();
    user.At<THalFatMasrafGiris>([](THalFatMasrafGiris& form) {
        TypeCell(form, *form.ncgHalMasraf, THalFatMasrafGiris::colRate, 1, "8\n20\n");
        // 8 % of 30000 is 2400, and 20 % VAT on it makes 2880.
        CHECK(form.ncgHalMasraf->Cells(THalFatMasrafGiris::colTotal, 1) == "2.880,00");
        TypeCell(form, *form.ncgHalMasraf, THalFatMasrafGiris::colAmount, 2, "100\n7\n");
        // After the last cell of a row the cursor must stand in the rate of the next one.
        CHECK(form.ncgHalMasraf->Row() == 3 && form.ncgHalMasraf->Col() == THalFatMasrafGiris::colRate);
        TypeCell(form, *form.ncgHalMasraf, THalFatMasrafGiris::colRate, 3, "2\n\n0\n");  // struck out again
        Press(form, *form.TamamBtn);
    });
    CHECK(entry->Menus->Run("HalFaturasMasrafGirii1"));
    user.Confirm();
    // 36000 with VAT less the expenses: 2880, and 100 with 7 % VAT, 107. The third row, struck
    // out, takes off nothing.
    Expect("owed", "select alacak::float from cahar where belge_no like '%801'", "33013");
    Expect("the ledger", "select sum(tutar)::float from muhagec where kayittipi in (1,2)", "0");
    TSampleDocument stored(afAFat);
    Load(stored, "801");
    // Worked out again from a rate rounded to 0.33, the 100 would become 99.
    stored.fat.Ledger.HalEkMalOlustur(false);  // 100 is a third of a per cent, and stays 100
    CHECK(stored.fat.Ust.Fat_AltM[3] == -2987);
}

// The tests share a database and build on each other. The first leaves invoice 1 for several that
// follow, VatIsBilledOnce leaves invoice 2, and RefundToCardAndCash leaves the 701 and 702 that
// PurchasesOfTheYearBefore needs.
int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        // The scopes stand in a block of their own, so that they have ended before the session is
        // closed.
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        TDialogUser user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        WizardAgainstOrder(user);
        OrderIncludesVatDifferently();
        EveryKindAgainstPriceList();
        VatIsBilledOnce();
        ListPriceInForeignCurrency();
        SeriesOfEInvoices(user);
        RefundToCardAndCash(user);
        PurchasesOfTheYearBefore(database.login());
    }
    InvoiceModule()->ModulKapat(session);

    db::AddShowcase(database.login());
    session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        const SessionScope inForce(session);
        // The showcase data came in after the first session, so parameters remembered from it must
        // be read again.
        ForgetParamQueries();
        RefreshFatParams();
        TDialogUser user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        ContributionAmounts();
        PackagingOfALine(user);
        MarketExpenses(user);
        PackagingOfAnImport(user);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
