// From the dispatch order to the truck, its waybills, its lists and its paper, as the user goes.
#include "module/invoice/document/links/document_screens.h"
#include "module/dispatch/engine/printing.h"
#include "module/dispatch/engine/reports/print_fields.h"
#include "module/dispatch/screens/documents/loading_documents_form.h"
#include "module/dispatch/screens/loading/loading_form.h"
#include "module/dispatch/screens/loading/tests/shipped_goods.h"
#include "module/dispatch/screens/reports/loading_lists.h"
#include "module/dispatch/screens/reports/shipping_report_forms.h"
#include "module/reports/screens/tests/report_run.h"
#include "module/ui/designs/design_library.h"
#include "platform/ui/screen.h"
#include <QTemporaryDir>

// Works the real screens from dispatch order to loaded truck, invoice, lists and printouts, and
// compares what they show and store. The steps build on each other: the loading that LoadTheVan
// leaves is billed by MakeTheInvoice and listed by Lists, Report adds a second one, and Paper
// prints both, so their order in main is fixed. Message boxes are answered by the prepared answers
// in main, which note them in told and reply to questions with the current value of answer.
static QStringList told;
static int answer = mrYes;
static const QString kFirst = PaddedNumber("1");

// The cast is to a reference, so if another form is in front it throws instead of handing out a
// null pointer.
template <class Form> static Form& Open(int program)
{
    TFaturaMainForm::Of(NeededSession()).Run(1, program);
    ProcessMessages();
    return dynamic_cast<Form&>(*Screen().ActiveForm());
}

// Clears told first, so afterwards it holds only what this click brought up.
static void Press(TForm& form, TControl* button)
{
    told.clear();
    CHECK(button->Enabled());
    form.Event([&] { button->Click(); });
    ProcessMessages();
}

static QStringList Rows(TOnSorguForm& form, std::initializer_list<int> columns)
{
    // Strips the fourteen leading zeros of a padded number and an empty fraction: 10,000 becomes
    // 10, while 2,500 stays.
    static const QRegularExpression zeros("0{14}|,000\\b");
    return ReportRows(RunReport(form), columns).replaceInStrings(zeros, "");
}

// 30 lamps and 50 chairs for the first customer weigh 1,060 kg; the second has ordered 5 chairs.
static void LoadTheVan()
{
    Dispatch({SaveOrder("1", {{"STK-001", 30, 100}, {"STK-002", 50, 250}}),
        SaveOrder("2", {{"STK-002", 5, 200}}, "120002")});
    // Saved but not dispatched, so the loading screen does not offer it; Report finds it later.
    SaveOrder("3", {{"STK-003", 9, 80}}, "120002");
    WriteSetting("FATURA", "YUKLEMECARIKONTROL", "E");
    auto& form = Open<TFrmYukle>(60);
    Press(form, form.btnGetir);
    Press(form, form.btnHepsi);
    CHECK(form.sgSipDetay->RowCount() == 3 && !form.btnOlustur->Enabled());
    for (const int row : {0, 1, 2})
        form.sgSipDetay->ToggleMark(row);
    // The third row belongs to the other customer, and with the setting above a loading takes one
    // customer only, so its mark is refused.
    CHECK(form.sgSipDetay->Marked<TOpenDispatchLine>().size() == 2);
    Press(form, form.btnOlustur);
    form.dbNo->SetText("1");
    form.Kamyon->SetFocus();
    form.Kamyon->SetText("06 O'K 1");
    // Moving the focus runs KamyonExit, which checks the plate and clears the driver. The name can
    // therefore be set only afterwards.
    form.editSoforIsim->SetFocus();
    form.editSoforIsim->SetText("Can");  // of the other truck
    Press(form, form.btnIleri);
    CHECK(form.pcSevk->ActivePage() == form.tsUst && !form.Belge.Stored());
    form.editSoforIsim->SetText("Ali");
    Press(form, form.btnIleri);
    // 1,060 kg of goods and a tare of 2,000 exceed the 3,000 allowed, and the gauge stops at 100.
    CHECK(form.Belge.Lines().size() == 2 && form.Gauge->Position() == 100 && form.Gauge->Color() == clRed);

    answer = mrNo;
    Press(form, form.btnSevkTumSakla);
    // The answer was no, so the loading is stored but stays open.
    Expect("overloaded", "select updatekodu from tblsevkmas where tip = 3", "Y");
    answer = mrYes;
    form.Event([&] { form.KorDSMes(naLast); });
    form.dbMik->SetFocus();
    // Typing replaces only what is selected; without this the 10 would be added to the 50.
    form.dbMik->SelectAll();
    form.Type("10");
    form.Event([&] { form.KorDSMes(naPost); });
    CHECK(form.Gauge->Position() == 75 && form.Gauge->Color() == clNavy);  // 2,260 of 3,000 kg
    Press(form, form.btnSevkTumSakla);
    Expect("completed", "select updatekodu||kamyonno||soforisim from tblsevkmas where tip = 3", "E06 O'K 1Ali");
    // Within the capacity nothing is asked. Two rows remain to be loaded: the other 40 chairs of
    // the first order and the five of the second.
    CHECK(told.isEmpty() && form.sgSipDetay->RowCount() == 2);
    form.Close();
    ProcessMessages();
}

static void MakeTheInvoice()
{
    auto& form = Open<TYukToIrsFrm>(61);
    // The plate begins with 06 and lies below 34, so nothing is found and the form stays on its
    // query page.
    form.Kamyon.From->SetText("34");
    Press(form, form.btnIleri);
    CHECK(form.YukToIrsPgCnt->ActivePage() == form.OnSorguSheet);
    form.Kamyon.From->Clear();
    Press(form, form.btnIleri);
    CHECK(form.sgYukDetay->RowCount() == 2 && !form.IrsOlusBtn->Enabled());
    form.BelgeTipi->SetItemIndex(0);
    form.IrsNo->SetText("7");
    form.chbScrOpen->SetChecked(true);
    Press(form, form.HepsiBtn);
    Press(form, form.IrsOlusBtn);
    CHECK(form.sgYukDetay->RowCount() == 0 && form.IrsNo->Text() == PaddedNumber("8"));
    // 30 lamps at 100 and 10 chairs at 250 are 5,500, and 6,600 with 20 % VAT.
    Expect("invoice", "select trim_scale(geneltoplam)::text from tblfatuirs where ftirsip = '1'", "6600");
    form.Close();
    ProcessMessages();
}

static void Lists()
{
    // 30 lamps are two boxes of twelve and six loose. They weigh 60 kg and the ten chairs 200,
    // which gives the running total of 260.
    CHECK_ROWS(Rows(ShowPickingList(nullptr, kFirst), {1, 2, 6, 8, 10, 11}).mid(1), "Yükleme No|1||||",
        "Stok Kodu|Stok Adı|Br2 Mik.|Br1 Mik.|Kg|Toplam Kg", "STK-001|Masa lambası|2|6|60|60",
        "STK-002|Ofis koltuğu|0|10|200|260", "||2|16|260|260", "Toplam Ağırlık|260||||", "Toplam Hacim|2,500||||");

    auto& shipment = OpenReport<TfrmSevkiyat>(72);
    shipment.YukNo__1->SetText("1");
    CHECK_ROWS(Rows(shipment, {1, 3, 5}).mid(3, 4), "120001|7|", "||6.600,00", "||6.600,00", "Toplam Tutar||");
    CHECK_ROWS(Rows(shipment, {2}).mid(6), "6.600,00", "260", "2,500");
}

// Next day 15 more chairs are loaded: 40 remain of the order until they have their document.
static void Report()
{
    // Puts the first loading on the day before, so the two differ in date as well as in number.
    RunSql("update tblsevkmas set tarih = tarih - interval '1 day'");
    TShippingOrder second(stYukleme, GetFatParam(afSSip));
    second.Open(second.NextNumber());
    second.SaveLine({.SIPNO = kFirst, .SIPKONT = 2, .MIKTAR = 15});
    second.Complete();

    auto& form = OpenReport<TfrmSevkYukRaporu>(62);
    form.YuklemeDetay->SetChecked(true);
    form.cbSevkEmirSiparisBas->SetChecked(true);
    CHECK_ROWS(Rows(form, {6, 13, 15, 16, 17, 18, 19}).mid(1, 4), "STK-001|30|30|1|30|30|0", "STK-002|50|50|1|10|10|40",
        "|||2|15||", "STK-002|5|5||0|0|5");
    CHECK_ROWS(Rows(form, {6, 8, 10}).mid(8), "STK-003|3|9");
    form.BelgeTipi->SetItemIndex(1);
    // Called by hand after the index is set in code, so the form follows the new type.
    form.Event([&] { form.BelgeTipi->OnChange(form.BelgeTipi); });
    CHECK_ROWS(Rows(form, {13, 16, 17, 19}), "30|1|30|0", "50|1|10|40", "40|2|15|40");
    form.BelgeNo__1->SetText("2");
    CHECK_ROWS(Rows(form, {13, 16}), "40|2");
    form.BelgeNo__1->Clear();
    form.cbSadeceSevkEmirleri->SetChecked(true);
    form.CariKod__1->SetText("120002");
    form.CariKod__2->SetText("120002");
    CHECK_ROWS(Rows(form, {2, 6, 15}), "120002|STK-002|5");
}

static void Paper()
{
    const auto asText = GetModuleDLLProc<TDizaynBasimWithStream>(kDesignLibrary, "DizaynBasimWithStream");
    const QString loading = asText(NeededSession(), 23, ShippingDesignData({.SevkMi = false, .BelgeNo = kFirst}));
    CHECK(loading.contains("06 O'K 1") && loading.contains("Ofis koltuğu") && loading.contains("260,00"));
    // The second customer has ordered chairs only, so lamps on this slip would be the other
    // customer's goods.
    const QString ofOne = asText(NeededSession(), 22, ShippingDesignData({.BelgeNo = kFirst, .CariKodu = "120002"}));
    CHECK(ofOne.contains("Ofis koltuğu") && !ofOne.contains("Masa lambası"));

    const QTemporaryDir folder;
    // The unknown number in the middle must not stop the others: two documents are printed and one
    // failure is reported.
    const auto result = PrintShippingOrders(false, {kFirst, "NONE", PaddedNumber("2")}, folder.filePath("all.pdf"));
    CHECK(result.documents == 2 && result.failures.size() == 1 && result.printed);
    const auto asPdf = GetModuleDLLProc<TSevkYukEPostaBasim>(kShippingDesignLibrary, "EPostaBasimWithPDF");
    CHECK(QFile::exists(asPdf(NeededSession(), 22, {.BelgeNo = kFirst}, -1, folder.path())));

    // Static, because the exported function is a plain pointer made from a lambda without
    // captures.
    static QStringList printed;
    RegisterExport(
        kShippingDesignLibrary, "SevkYukBasimi", +[](TBasisClass&, int module, const TSevkYukYapi& key) {
            return printed += QString::number(module) + key.BelgeNo.back(), true;
        });
    auto& form = OpenReport<TfrmSevkYukBas>(76);
    form.Tarih__1->SetDate(Today().addDays(-1));
    form.BelgeTipi->SetItemIndex(1);
    Press(form, form.RaporBtn1);
    // 23 is the module number for loadings, followed by the last digit of each: numbers 1 and 2.
    CHECK((printed == QStringList{"231", "232"}));
}

// 36 lamps were ordered as three boxes. However often the field is entered, two boxes are 24 lamps. S9 names the
// dispatch order S00000000000009.
static void TypedInBoxes()
{
    static QString flow;
    // Stands in for the flow chart and notes what it is called with: the key, the last digit of
    // the number and the customer.
    const TScreenEntry chart{TDocScreen::DocumentFlow, [](const TScreenCall& call) {
                                 const TUstBilgiler& named = call.document.Ust;
                                 flow = QString(QChar(call.key)) + named.FatIrs_No.back() + named.Cari.Kod;
                                 return false;
                             }};
    const QString order = SaveOrder("4", {{"STK-001", 36, 100}});
    RunSql(Sql("update tblsipatra set olcubr = 2, cevrim = 1.0 / 12 where fisno = %1", order));
    const QString dispatch = Dispatch({order});
    // The number stands in the header and in the lines, and both must change or the order loses
    // its lines.
    for (const QString table : {"tblsevkmas", "tblsevktra"})
        RunSql(Sql("update " + table + " set belgeno = 'S00000000000009' where belgeno = %1", dispatch));
    Switch("CEVRIMYAP", true);
    auto& form = Open<TFrmYukle>(60);
    Press(form, form.btnYeni);
    form.Kamyon->SetFocus();
    form.Kamyon->SetText("06 TIR 2");
    form.editSoforIsim->SetFocus();
    form.editSoforIsim->SetText("Can");
    Press(form, form.btnIleri);
    form.dbSipNO->SetText("S9");
    form.dbKN->SetText("1");
    form.dbMik->SetFocus();
    CHECK(form.dbMik->AsFloat() == 3 && form.neSevkMik->Text().contains(" AD (3"));
    form.dbMik->SelectAll();
    form.Type("2");
    form.dbKAcik1->SetFocus();
    form.dbMik->SetFocus();
    form.Event([&] { form.KorDSMes(naPost); });
    // The line is stored in pieces, 2 times 12, although boxes were typed.
    CHECK(form.Belge.Lines().size() == 1 && form.Belge.Lines()[0].MIKTAR == 24);
    Press(form, form.btnBelgeAkis);
    // Two loadings exist already, so this one ends in 3.
    CHECK(flow == "Y3120001");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Forms are closed with OK, questions get the current answer, and plain notices get OK.
    const TPreparedAnswers user({.Form = [](TForm& box) { return told += box.Name(), box.ModalResult = mrOk, true; },
        .Question = [](const QString& text, int kind) { return told += text, IsQuestion(kind) ? answer : int(mrOk); }});
    AddTrucks();
    LoadTheVan();
    MakeTheInvoice();
    Lists();
    Report();
    Paper();
    TypedInBoxes();
    // The main form is ended while its session still exists.
    TFaturaMainForm::End(*session);
    return failures;
}
