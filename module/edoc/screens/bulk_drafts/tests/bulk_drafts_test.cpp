// The criteria screens of e-documents, the list of e-waybills, and the same runs as tasks of the scheduler.
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/dialogs/carrier/carrier_form.h"
#include "module/edoc/engine/drafting_waybills/draft_tasks.h"
#include "module/edoc/engine/drafting_waybills/waybill_candidates.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/bulk_drafts/archive_criteria_form.h"
#include "module/edoc/screens/bulk_drafts/invoice_criteria_form.h"
#include "module/edoc/screens/bulk_drafts/waybill_criteria_form.h"
#include "module/edoc/screens/bulk_drafts/waybill_list.h"
#include "module/edoc/screens/drafts/archive_list.h"
#include "module/edoc/screens/drafts/invoice_list.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/modal.h"
#include "module/ui/schedule/predefined_jobs.h"

// The date moves first because the year in Gib_Fatirs_No is taken from it: DMF000000000001 becomes
// DMF, the four digits of the year and 000000001, 16 characters in all. Tell runs only when the
// save has failed.
static void Save(TSampleDocument& document, const QString& number, const char* customer = "120100", int daysAgo = 0)
{
    document.fat.Ust.Tarih = document.fat.Ust.Tarih.addDays(-daysAgo);
    document.First();
    document.Head(qPrintable(number), customer);
    document.fat.Ust.Gib_Fatirs_No = number.left(3) + document.fat.Ust.Tarih.toString("yyyy") + number.right(9);
    // Only documents that are not invoices get the mark here; WhatFits shows that a waybill with
    // ebelge = 0 is never found.
    document.fat.Ust.EBelgeKont = !document.fat.IsFatura();
    CHECK(document.Save() || document.Tell());
}

// Padded with zeros to twelve digits: 7 gives DMI000000000007. Equal lengths let the numbers be
// compared as text in ranges.
static QString Waybill(int n) { return QString("DMI%1").arg(n, 12, 10, QChar('0')); }

static void SaveWaybill(int n, int daysAgo = 0)
{
    TSampleDocument waybill(afSIrs);
    TEIrsEkBilgiler& carrier = waybill.fat.EIrsEkBilgiler;
    carrier.DPERSON1FIRSTNAME = "Hasan", carrier.DPERSON1FAMILYNAME = "Demir", carrier.DPERSON1NID = "11111111110";
    // Taken before Save moves the document's date back, so with daysAgo 3 it stays three days
    // later than the document.
    carrier.SEVKTAR = waybill.fat.Ust.Tarih;
    Save(waybill, Waybill(n), "120100", daysAgo);
}

// Puts the grid into one string for comparison: cells are parted by a space, rows by a bar, in the
// order of the grid. An empty grid gives an empty string. The asked fields must exist as columns,
// since the result of FindCol is used at once.
static QString Shown(TKorvanGrid2& list, const QStringList& fields = {"FATIRS_NO"})
{
    QStringList rows;
    for (int record = 0; record < list.RowCount(); record++) {
        QStringList cells;
        for (const QString& field : fields)
            cells += list.View().Text(record, *list.View().FindCol(field));
        rows += cells.join(' ');
    }
    return rows.join('|');
}

static void Press(TDraftListForm& list, TToolButton& button)
{
    list.Click(button);
    // The run goes on after the click has returned, so messages are pumped until it ends, and once
    // more for those left over from its end. Without this the checks that follow would look at a
    // half-finished list.
    while (list.Run->IsWorking())
        ProcessMessages();
    ProcessMessages();
}

// "Rapor" opens the list, in which the user works until he closes it.
template <class L> static void Report(TMenuUser& user, TTopluEBelgeForm& criteria, const std::function<void(L&)>& work)
{
    // The work is done inside the handler, which runs only if a dialog appears. Without this flag
    // a click that opens nothing would skip every check in it and still pass.
    bool opened = false;
    user.inDialog = [&](TForm& form) {
        opened = true;
        CHECK_SAME(FormFaults(form).join('\n'), "");
        // The cast to a reference throws when another kind of form opened.
        work(dynamic_cast<L&>(form));
        // Ends the modal loop, so that the click on RaporBtn1 can return.
        form.ModalResult = mrCancel;
    };
    criteria.Click(*criteria.RaporBtn1);
    CHECK(opened);
}

// Goes through the focus and UserSelect as a user would, because the tests depend on the change
// handlers that enable and untick boxes.
static void Choose(TComboBox& list, int item)
{
    list.SetFocus();
    list.UserSelect(item);
    ProcessMessages();
}

// ---- Criteria

static void Invoices(TMenuUser& user)
{
    TSampleDocument now, before;
    Save(now, "DMF000000000001");
    Save(before, "DMF000000000002", "120100", 20);
    // The third kind is offered only to companies that export. The form reads this parameter in
    // its constructor, so the stored values have to be renewed before it is opened.
    edoc::Run("update tblefatprm set ihracat = 'E' where sube_kodu = 0");
    ForgetParamQueries();
    RefreshFatParams();

    auto& form = user.Open<TTopluEfaturaOlusturmaForm>(80);
    CHECK(form.OnSorguPCont->ActivePage() == form.tsTip && form.cmbIhracat->Items.Count() == 3);
    // The first kind is efYurtici, for which none of these boxes is on offer.
    CHECK(!form.chbDisTicaret->Enabled() && !form.chbEkMaliyet->Enabled() && !form.chbBedelsiz->Enabled());
    // Place 2 is efIhracat, the one kind for which all of them are on offer.
    Choose(*form.cmbIhracat, 2);
    CHECK(form.chbDisTicaret->Enabled() && form.chbEkMaliyet->Enabled() && form.cbNotForCustom->Enabled());
    for (TCheckBox* box : {form.chbDisTicaret.get(), form.chbEkMaliyet.get()})
        box->SetChecked(true);
    // Going back must untick as well as disable, or the ticks would still go into the wishes.
    Choose(*form.cmbIhracat, 0);
    CHECK(!form.chbDisTicaret->Checked() && !form.chbEkMaliyet->Checked());

    form.OnSorguPCont->SelectPage(form.TabCariKisit);
    // Leaving the first code fills the last one when that is empty, so A1 alone means A1 to A1.
    // The next line shows that it does not work backwards: B2 as the last code leaves A1 in place.
    CHECK(TypeInto("EdtKod3", "A1\n") && form.EdtKod3_2->Text() == "A1");
    CHECK(TypeInto("EdtKod3_2", "B2\n") && form.EdtKod3->Text() == "A1");
    // Emptied again, since a range of codes left behind would bind the lists opened below.
    form.EdtKod3->SetText({});
    form.EdtKod3_2->SetText({});

    // The dates begin as today, so the invoice of 20 days ago is left out.
    Report<TFaturaListesiForm>(user, form, [](auto& list) { CHECK_SAME(Shown(*list.cxFaturalar), "DMF000000000001"); });
    // The first day belongs to the range: a document dated exactly 20 days ago is found.
    form.xTrh__1->SetDate(Today().addDays(-20));
    Report<TFaturaListesiForm>(user, form, [](auto& list) {
        CHECK_SAME(Shown(*list.cxFaturalar), "DMF000000000002|DMF000000000001");
        // Row 0 is the older invoice, so the only draft now lies 20 days back. The checks on
        // drafts of other dates build on that.
        list.cxFaturalar->Select(0, true);
        Press(list, *list.tbEFaturaOlustur);
    });

    // of a draft he hears that lies outside of the dates, and of no other
    WriteSetting("FATURA", "ESKITASLAKVARMI", "E");
    // The range still begins 20 days ago and holds the draft, so nothing may be told.
    user.told.clear();
    Report<TFaturaListesiForm>(user, form, [](auto&) {});
    CHECK_SAME(user.told.join('|'), "");
    // One day later the range no longer reaches the draft dated 20 days ago, and the user is told
    // of it.
    form.xTrh__1->SetDate(Today().addDays(-19));
    Report<TFaturaListesiForm>(user, form, [](auto&) {});
    user.Heard("dışında taslaklar var");

    // An open end is refused by Wishes, not read as unbounded; the date is put back for the steps
    // that follow.
    form.xTrh__1->SetText({});
    CHECK(RefusalOf([&] { form.Wishes(); }).contains("ilk ve son"));
    form.xTrh__1->SetDate(Today());

    // what other programs handed in has no bounds
    form.OnSorguPCont->SelectPage(form.tsTip);
    Choose(*form.cmbTip, 1);
    // The page change is asked for and turned down, so the active page is still the first.
    form.OnSorguPCont->SelectPage(form.TabCariKisit);
    CHECK(form.OnSorguPCont->ActivePage() == form.tsTip && !form.chbAttach->Visible());
    CHECK(form.cmbIhracat->Items.Count() == 2);
    // With two kinds left, place 1 is now efIhracat; in the list of three it was efIhracKayitli.
    Choose(*form.cmbIhracat, 1);
    CHECK(form.Wishes().EFatBelgeTip == efIhracat && form.Wishes().ApiAratabloMu);
    Choose(*form.cmbIhracat, 0);
    // These invoices come from the rows that main asks for with WithApiRows, not from the ones
    // saved above.
    Report<TFaturaListesiForm>(user, form, [](auto& list) { CHECK(Shown(*list.cxFaturalar).startsWith("DMW")); });
    form.Close();
}

static void Archive(TMenuUser& user)
{
    TSampleDocument invoice;
    // The customer differs from the one of the e-invoices: 120101 leads to the e-archive list,
    // 120100 to the others.
    Save(invoice, "DMA000000000001", "120101");
    auto& form = user.Open<TTopluEArsivOlusturmaForm>(100);
    CHECK(form.cmbTip->Items.Count() == 2 && form.YurtDisiSecim->Items.Count() == 2);
    CHECK(!form.lblInternet->Visible());
    // The label follows its own box only, and the second click takes the tick away again before
    // the report is opened.
    form.Click(*form.chbInternet);
    CHECK(form.lblInternet->Visible() && !form.lblEposta->Visible());
    form.Click(*form.chbInternet);
    Choose(*form.YurtDisiSecim, 1);
    // Ticked while the second choice allows it, so that the return to the first has something to
    // untick.
    form.chbEkMaliyet->SetChecked(true);
    Choose(*form.YurtDisiSecim, 0);
    CHECK(!form.chbEkMaliyet->Checked() && !form.chbEkMaliyet->Enabled());
    Report<TEArsivListesiForm>(user, form, [](auto& list) { CHECK_SAME(Shown(*list.cxFaturalar), "DMA000000000001"); });
    form.Close();

    // With these two parameters turned round a single type is left, and its place 0 must then give
    // eaGIB. The form is opened afresh because the lists are looked at right after opening.
    edoc::Run("update tblearsivprm set earsiventeg = 'H', gibearsiv = 'E'");
    ForgetParamQueries();
    RefreshFatParams();
    auto& portal = user.Open<TTopluEArsivOlusturmaForm>(100);
    CHECK(portal.cmbTip->Items.Count() == 1 && portal.YurtDisiSecim->Items.Count() == 1);
    CHECK(portal.Wishes().EArsivBelgeTip == eaGIB);
    portal.Close();
    // Put back for the tests that follow; Tasks opens the archive screen again.
    edoc::Run("update tblearsivprm set earsiventeg = 'E', gibearsiv = 'H'");
    ForgetParamQueries();
    RefreshFatParams();
}

// ---- E-waybills

static void Waybills(TMenuUser& user, const TTwoCompanies& companies)
{
    for (const int n : {1, 2, 3})
        SaveWaybill(n);
    // Waybill 2 is made unfit for a draft and waybill 3 gets a foreign currency, so one run shows
    // a success, a failure and the message on currencies side by side.
    edoc::Run("update tblfatuirs set update_kodu = 'Y' where fatirs_no = $1", {Waybill(2)});
    edoc::Run("update tblfatuirs set doviztip = 1 where fatirs_no = $1", {Waybill(3)});

    auto& form = user.Open<TTopluEirsaliyeOlusturmaForm>(124);
    CHECK(form.chbSaklanmis->Enabled() && form.chbTeslimCari->Enabled());
    form.Click(*form.chbSaklanmis);
    // Place 3 is a kind that does not allow these boxes, so the tick set just before has to
    // vanish.
    Choose(*form.cmbIhracat, 3);
    CHECK(!form.chbSaklanmis->Checked() && !form.chbSaklanmis->Enabled() && !form.chbTeslimCari->Enabled());
    Choose(*form.cmbIhracat, 0);
    form.chbFiyatBas->SetChecked(true);

    Report<TIrsaliyeListesiForm>(user, form, [&](TIrsaliyeListesiForm& list) {
        CHECK_SAME(Shown(*list.cxFaturalar, {"FATIRS_NO", "CARI_KODU", "NETTUTAR", "DOVIZTIP"}),
            Waybill(1) + " 120100 2.185,00 TL|" + Waybill(2) + " 120100 2.185,00 TL|" + Waybill(3)
                + " 120100 2.185,00 USD");
        // The carrier form opens while the list's own handler is still running. Its handler takes
        // the place of that one for the single click and is then changed back.
        const auto outer = std::exchange(user.inDialog, [](TForm& shown) {
            auto& carrier = dynamic_cast<TEIrsEkBilgiForm&>(shown);
            CHECK_SAME(FormFaults(carrier).join('\n'), "");
            for (const auto& [field, text] : {std::pair{"DorsePlate1", "34TRL55"}, {"Driver1Name", "Ali"},
                     {"Driver1Surname", "Can"}, {"Driver1ID", "10000000146"}})
                dynamic_cast<TKorEdit&>(*carrier.FindComponent(field)).SetText(text);
            carrier.Click(*carrier.TamamBtn);
        });
        list.Click(*list.tbEkbilgi);
        user.inDialog = outer;

        list.Click(*list.tbSelectAll1);
        CHECK_SAME(list.stBarFatura->Panel(1), "Seçili İrsaliye Sayısı: 3");
        user.told.clear();
        Press(list, *list.tbEFaturaOlustur);
        CHECK(user.told.size() == 3 && user.told[1].startsWith("Dövizli") && user.told[2].startsWith("Girilen ek"));
        // What got a draft leaves the list, what failed stays: of 1, 2 and 3 only 2 is left.
        CHECK_SAME(Shown(*list.cxFaturalar), Waybill(2));  // it is not complete
        CHECK(list.InvoiceLog->Text().contains(Waybill(2) + " taslak oluşturulamadı:"));
        // The plate typed into the carrier form must be in the stored XML of both drafts that were
        // made, though it was entered once.
        CHECK_SAME(Cells("select count(*) from tblefatura where yedek4 = 3 and xmlveri like '%>34TRL55<%'"), "2");

        list.pc->SelectPage(list.tsTaslaklar);
        CHECK_SAME(Shown(*list.Taslaklar), Waybill(1) + '|' + Waybill(3));
        // Row 1 is waybill 3. Deleting it leaves waybill 1 as the only one to go into an envelope.
        list.Taslaklar->Select(1, true);
        Press(list, *list.tbTaslakSil);
        CHECK_SAME(Shown(*list.Taslaklar), Waybill(1));
        list.Click(*list.tbSelectAll2);
        Press(list, *list.tbZarfOlustur);
        // Once it is in an envelope a document is no longer listed among the drafts.
        CHECK_SAME(Shown(*list.Taslaklar), "");
    });
    CHECK_SAME(companies.InPartner(Transfer), "0 1");

    // those of other programs
    form.OnSorguPCont->SelectPage(form.tsTip);
    Choose(*form.cmbTip, 1);
    CHECK(!form.cmbIhracat->Enabled() && !form.chbSaklanmis->Enabled());
    // Reads the state of the handed-in row and whether it points to a draft. Making one gives 1
    // and t; deleting it must undo both, or the row could not be drafted again.
    const QString state = "select durum, efatinckeyno > 0 from tbleirsmas where fatirs_no like 'DMV%'";
    Report<TIrsaliyeListesiForm>(user, form, [&](TIrsaliyeListesiForm& list) {
        CHECK(Shown(*list.cxFaturalar).startsWith("DMV"));
        list.Click(*list.tbSelectAll1);
        user.told.clear();
        Press(list, *list.tbEFaturaOlustur);
        CHECK(user.told.size() == 1);  // it has no prices to show, and its own carrier
        CHECK_SAME(Cells(state), "1 t");
        list.pc->SelectPage(list.tsTaslaklar);
        list.Click(*list.tbSelectAll2);
        Press(list, *list.tbTaslakSil);
        CHECK_SAME(Cells(state), "0 f");
    });
    form.Close();
}

// Asks the query for candidates directly, without a screen. Each hit becomes the last two digits
// and the customer, so DMI000000000011 of 120100 reads 11:120100.
static QString Found(const TBatchEDocParams& params)
{
    const CachedRows rows = edoc::Read(WaybillCandidatesSql(params));
    QStringList numbers;
    for (int row = 0; row < rows.RowCount(); row++)
        numbers += rows.Text("FATIRS_NO", row).right(2) + ':' + rows.Text("CARI_KODU", row);
    return numbers.join(' ');
}

static void WhatFits()
{
    // Three days back keeps these eleven waybills apart from those that Waybills saved for today.
    const QDateTime day = Today().addDays(-3);
    for (int n = 11; n <= 21; n++)
        SaveWaybill(n, 3);
    // Only the number is bound; the change itself is put into the statement as text. Waybill 11 is
    // left as saved, to be the plain case.
    const auto set = [](int n, const char* change) {
        edoc::Run(QString("update tblfatuirs set %1 where fatirs_no = $1").arg(change), {Waybill(n)});
    };
    set(12, "tipi = 6, exporttype = 5");
    set(13, "tipi = 6, exporttype = 1");
    set(14, "ftirsip = '8', cari_kod2 = '120101'");
    set(15, "ftirsip = '8', yedek = 'D', cari_kod2 = '120101'");
    set(16, "ftirsip = '8', yedek = 'X', cari_kod2 = '120101'");
    set(17, "ftirsip = '8', yedek = 'X', cari_kod2 = '120101', c_yedek6 = 'F'");
    set(18, "ebelge = 0");
    set(19, "ftirsip = 'A'");  // invoiced
    set(20, "ftirsip = 'E'");  // invoiced in parts, the last one too
    set(21, "ftirsip = 'E'");  // a part is left
    // Gives waybill 21 a second header row with ftirsip 3 beside its E, which is all that sets it
    // apart from 20. The temporary table allows one column to be changed without naming the
    // others.
    edoc::Run("create temp table part as select * from tblfatuirs where fatirs_no = $1", {Waybill(21)});
    edoc::Run("update part set ftirsip = '3'");
    edoc::Run("insert into tblfatuirs select * from part");

    // The customer after the colon is part of the expectation: 15 and 16 are found under
    // cari_kod2, which is 120101, but 14 and 17 under 120100. Waybill 18 appears in no row, as it
    // is not marked for e-documents.
    const struct {
        TEIrsFlag kind;
        bool invoiced, inParts;
        const char* found;
    } cases[] = {
        {eiIrs, false, false, "11:120100 21:120100"},
        {eiIrs, false, true, "11:120100"},  // its e-waybill waits for the last part
        {eiIrs, true, false, "19:120100"},
        {eiIrs, true, true, "19:120100 20:120100"},
        {eiIhracKayitli, false, false, "12:120100"},
        {eiIhracat, false, false, "13:120100"},
        {eiDAT, false, false, "14:120100"},
        {eiLokalDepo, false, false, "15:120101"},
        {eiAmbarC, false, false, "16:120101 17:120100"},
    };
    edoc::Run("update tblsfatuprm set irsaliyeparcalama = 'E', irssaklansin = 'E', irs_cari = 'H'");
    ForgetParamQueries();
    RefreshFatParams();
    for (const auto& [kind, invoiced, inParts, found] : cases) {
        // Written or removed for each case, so that no case inherits the setting of the one
        // before.
        inParts ? WriteSetting("EFATURA", "PARCALIEIRSGETIR", "E") : RemoveSetting("EFATURA", "PARCALIEIRSGETIR");
        TBatchEDocParams params{.EDocType = ebEIrsaliye, .BasTarihi = day, .BitTarihi = day};
        params.EIrsBelgeTip = kind;
        params.FaturalanmisIrsaliyeler = invoiced;
        CHECK_SAME(Found(params), found);
    }
    RemoveSetting("EFATURA", "PARCALIEIRSGETIR");
    // Text comparison is enough for the range because the numbers are padded. Waybill 11 lies
    // outside of it and stays.
    edoc::Run("delete from tblfatuirs where fatirs_no between $1 and $2", {Waybill(12), Waybill(21)});
}

// Goods that go to another depot, to a depot at a customer's, and out of stock for him.
static void TransfersAndSlips()
{
    // Each case is saved as one type of document and looked for as another enumeration's kind;
    // typed makes the last changes for that type.
    const struct {
        TAltFat saved;
        TEIrsFlag kind;
        std::function<void(TSampleDocument&)> typed;
    } cases[] = {
        {afDepo, eiDAT,
            [](TSampleDocument& d) {
                d.fat.Ust.GirisCikisKod = {0, 0};
            }},
        {afLokalDepo, eiLokalDepo,
            [](TSampleDocument& d) {
                d.fat.Ust.GirisCikisKod = {0, 0};
            }},
        {afAmbarC, eiAmbarC, [](TSampleDocument& d) { d.fat.Ust.CikisYeri = 'M'; }},
    };
    for (int n = 61; const auto& [saved, kind, typed] : cases) {
        TSampleDocument document(saved);
        TEIrsEkBilgiler& carrier = document.fat.EIrsEkBilgiler;
        carrier.DPERSON1FIRSTNAME = "Hasan", carrier.DPERSON1FAMILYNAME = "Demir", carrier.DPERSON1NID = "11111111110";
        carrier.SEVKTAR = document.fat.Ust.Tarih;
        document.First();
        // Needs the lines that First has put into the document.
        for (const auto& line : document.fat.FGnlKalemler.KlmList())
            line->Gir_Depo_Kodu = 2, line->MuhasebeKodu = "770-01-010";
        document.Head(qPrintable(Waybill(n)), "120100");
        document.fat.Ust.Cari_Kod2 = "120100";
        document.fat.Ust.EBelgeKont = 1;
        document.fat.Ust.Gib_Fatirs_No = "DMI" + Today().toString("yyyy") + Waybill(n).right(9);
        // Comes after Head and the common fields, so that what the case sets is what gets saved.
        typed(document);
        CHECK(document.Save() || document.Tell());

        TBatchEDocParams params{.EDocType = ebEIrsaliye, .BasTarihi = Today(), .BitTarihi = Today()};
        params.EIrsBelgeTip = kind;
        // The counter moves on here, 61 to 63 over the three cases. Below this line n already
        // belongs to the next document.
        CHECK_SAME(Found(params), QString("%1:120100").arg(n++));
        const QString told = TDraftRun{.Params = params}.MakeAll(WaybillCandidatesSql(params));
        if (!told.startsWith("1 belgeden 1"))
            std::printf("%s\n", qPrintable(told)), failures++;
        // A document that has its draft is no longer a candidate.
        CHECK_SAME(Found(params), "");
    }
}

// A waybill is billed before its e-waybill is made: that one has the goods all the same.
static void AfterTheInvoice(TMenuUser& user)
{
    SaveWaybill(31);
    SaveWaybill(32);
    TBatchEDocParams params{.EDocType = ebEIrsaliye, .BasTarihi = Today(), .BitTarihi = Today()};
    // Only a lower bound: waybill 2 of today never got its draft and would otherwise be found as
    // well.
    params.BasBelgeNo = Waybill(31);
    // 32 gets its draft before it is billed and 31 does not, which is the difference the checks
    // below look at.
    CHECK(TDraftRun{.Params = params}.Make({{.Number = Waybill(32)}}) == 1);
    for (const auto& [waybill, invoice] : {std::pair{31, "DMF000000000031"}, {32, "DMF000000000032"}}) {
        TSampleDocument source(afSIrs);
        TFaturaDocNumber next(&source.errors);
        TGnlFatNo number = invoice;
        source.fat.Prm.IrsSaklansin = 'E';
        CHECK((source.Load(qPrintable(Waybill(waybill)))
                  && source.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
            || source.Tell());
    }
    // Both are billed by now, so the plain search finds neither. With the wish for invoiced ones
    // 31 appears, while 32 is left out because it has a draft.
    CHECK_SAME(Found(params), "");
    params.FaturalanmisIrsaliyeler = true;
    CHECK_SAME(Found(params), "31:120100");

    const auto list = NewDialog<TIrsaliyeListesiForm>(nullptr, params);
    // Shown without a modal loop, so the test can go on working with the list from here.
    list->Show();
    list->Click(*list->tbSelectAll1);
    Press(*list, *list->tbEFaturaOlustur);
    list->pc->SelectPage(list->tsTaslaklar);
    CHECK_SAME(Shown(*list->Taslaklar), Waybill(31) + '|' + Waybill(32));  // one was made before the invoice
    const QString quantities = Cells(
        "select xmlveri from tblefatura where yedek4 = 3 and fatirs_no = '" + Waybill(31) + '\'');
    // The signs around the numbers make each one a whole value of an element, so 10 is not found
    // inside 100.
    CHECK(quantities.contains(">10<") && quantities.contains(">4<") && quantities.contains(">5<"));
    list->Click(*list->tbSelectAll2);
    user.told.clear();
    Press(*list, *list->tbTaslakSil);
    CHECK_SAME(Shown(*list->Taslaklar), "");
    list->Close();
}

// Three of ten are billed first, then the rest: the goods went out together.
static void InvoicedInTwoSteps()
{
    SaveWaybill(36);
    TSampleDocument first;
    first.Head("DMF000000000036", "120100");
    first.Line("STK-001", 3, 100);
    TGnlKalem& line = *first.fat.FGnlKalemler.GetKalem(0);
    line.Irsaliyeno = Waybill(36);
    line.Stra_IrsKont = 1;
    TXQuery q, none;
    // This call takes the 3 out of the waybill's line of ten; the invoice itself is never saved.
    CHECK(first.fat.Waybills.IrsaliyeKalemSaklaGeriAl(nullptr, line, false, true, afSIrs, q, false, none));

    TBatchEDocParams params{.EDocType = ebEIrsaliye, .BasTarihi = Today(), .BitTarihi = Today()};
    // Both ends are set, so the run can find no other waybill than this one.
    params.BasBelgeNo = params.BitBelgeNo = Waybill(36);
    // Makes the draft, reads the delivered quantities from its XML and deletes it again. Without
    // the deletion the second call would find no candidate. The quantities are sorted as text,
    // which is enough for single digits.
    const auto quantities = [&] {
        CHECK_SAME(TDraftRun{.Params = params}.MakeAll(WaybillCandidatesSql(params)).section('\n', 0, 0),
            "1 belgeden 1 tanesinin taslağı oluşturuldu.");
        const QString found = Cells("select string_agg(q[1], ' ' order by q[1]) from tblefatura, "
                                    "regexp_matches(xmlveri, 'DeliveredQuantity[^>]*>([0-9.]+)<', 'g') q "
                                    "where yedek4 = 3 and fatirs_no = '"
            + Waybill(36) + '\'');
        edoc::Run("delete from tblefatura where yedek4 = 3 and fatirs_no = $1", {Waybill(36)});
        return found;
    };
    // The line of ten appears as its two parts, 3 billed and 7 left, beside the untouched lines of
    // 4 and 5.
    CHECK_SAME(quantities(), "3 4 5 7");

    TSampleDocument rest(afSIrs);
    TFaturaDocNumber next(&rest.errors);
    TGnlFatNo number = "DMF000000000037";
    rest.fat.Prm.IrsSaklansin = 'E';
    CHECK((rest.Load(qPrintable(Waybill(36))) && rest.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
        || rest.Tell());
    // Two header rows now share the number, one for each step of the billing.
    CHECK_SAME(Cells("select string_agg(ftirsip, ' ' order by ftirsip) from tblfatuirs where fatirs_no = '"
                   + Waybill(36) + '\''),
        "A E");
    // Nothing is left to bill, so the waybill is found only with this wish; the quantities must be
    // the same as before.
    params.FaturalanmisIrsaliyeler = true;
    CHECK_SAME(quantities(), "3 4 5 7");
}

// The foreign trade module sells by proformas.
static void FromProformas()
{
    TSampleDocument proforma(afSProforma);
    proforma.fat.Ust.Tipi = ftIhracat;
    proforma.fat.Ust.Exporttype = ftIhrKayit;
    proforma.First();
    for (const auto& line : proforma.fat.FGnlKalemler.KlmList())
        line->KalemDetay.ExemptionCode = 701;
    proforma.fat.Flagler += fgKalemDetay;
    proforma.Head("DMF000000000050", "120100");
    proforma.fat.Ust.Gib_Fatirs_No = "DMF" + Today().toString("yyyy") + "000000050";
    CHECK(proforma.Save() || proforma.Tell());
    TBatchEDocParams params{.EDocType = ebEFatura, .BasTarihi = Today(), .BitTarihi = Today()};
    params.EFatBelgeTip = efIhracKayitli;
    // An empty answer means that nothing fitted: proformas stay out until the wish for the foreign
    // trade module is set.
    CHECK_SAME(TDraftRun{.Params = params}.MakeAll(), "");
    params.DisTicaretModulunden = true;
    CHECK_SAME(TDraftRun{.Params = params}.MakeAll(),
        "1 belgeden 1 tanesinin taslağı oluşturuldu.\nDMF000000000050 taslağı oluşturuldu.");
}

// After a save the screen begins with the document, and closes with its list.
static void OfOneDocument(TMenuUser& user)
{
    TSampleDocument waybill(afSIrs);
    // Dated two days back, so the date on the screen can only have come from the document and not
    // from the default of today.
    Save(waybill, Waybill(41), "120100", 2);
    user.inDialog = [&](TForm& shown) {
        auto& form = dynamic_cast<TTopluEirsaliyeOlusturmaForm&>(shown);
        CHECK(form.OnSorguPCont->ActivePage() == form.GenelKisit0 && form.xTrh__1->Date() == Today().addDays(-2));
        Report<TIrsaliyeListesiForm>(user, form, [](auto& list) { CHECK_SAME(Shown(*list.cxFaturalar), Waybill(41)); });
        // Closing the list must close the criteria too; a result other than mrNone shows that this
        // was asked for.
        CHECK(form.ModalResult != mrNone);
    };
    CHECK(OpenScreen(TDocScreen::EWaybillDrafts, {.owner = nullptr, .document = waybill.fat}));
}

// ---- Tasks

struct TSchedulingHost : IHost {
    // Keeps the task for the checks instead of storing it, and answers that it was accepted.
    bool Schedule(TForm&, const TSchedulerTask& task) override { return tasks.push_back(task), true; }
    std::vector<TSchedulerTask> tasks;
};

static void Tasks(TMenuUser& user)
{
    TSchedulingHost host;
    // The global pointer refers to a local object, so it is cleared before any return from this
    // function.
    Host = &host;
    auto& invoices = user.Open<TTopluEfaturaOlusturmaForm>(80);
    invoices.xBelge_no__1->SetText("DMF000000000051");
    invoices.mniZamanlanmisGorevEkle->Click();
    auto& waybills = user.Open<TTopluEirsaliyeOlusturmaForm>(124);
    // Place 4 in the list is eiLokalDepo, which the task stores as 3: the value of the kind is
    // written, not its place.
    Choose(*waybills.cmbIhracat, 4);
    waybills.xBelge_no__1->SetText(Waybill(51));
    waybills.mniZamanlanmisGorevEkle->Click();
    auto& archive = user.Open<TTopluEArsivOlusturmaForm>(100);
    archive.Click(*archive.chbEposta);
    archive.xBelge_no__1->SetText("DMA000000000051");
    archive.mniZamanlanmisGorevEkle->Click();
    Host = nullptr;
    CHECK(host.tasks.size() == 3);
    // The checks below index the tasks directly, so a missing one has to end the test here.
    if (host.tasks.size() != 3)
        return;

    const TScheduleTaskSettings &ofInvoices = host.tasks[0].SETTINGS, &ofWaybills = host.tasks[1].SETTINGS;
    CHECK(host.tasks[0].DESCRIPTION == "Toplu E-Fatura Taslak Oluşturma" && ofInvoices.PREDEFINEDTASKTYPE == 31);
    // The number of parameters is fixed by the check, so one added or dropped shows up. The
    // spelling counts too: True in tasks for e-invoices, true in those for e-waybills.
    CHECK(ofInvoices.PARAMS.size() == 19 && ofInvoices.Value("eInvPrm.BasBelgeNo") == "DMF000000000051");
    CHECK(
        ofInvoices.Value("eInvPrm.BitTarihi") == DateText(Today()) && ofInvoices.Value("eInvPrm.SiparisBas") == "True");
    CHECK(ofWaybills.PARAMS.size() == 18 && ofWaybills.Value("eDisPrm.EIrsBelgeTip") == "3");
    CHECK(ofWaybills.Value("eDisPrm.DovizliDegerBas") == "true" && ofWaybills.Value("eDisPrm.DizaynNo").isEmpty());
    // The way back: a stored task must give the same wishes that the screen had.
    CHECK(ParamsOfDraftTask(host.tasks[1]).EIrsBelgeTip == eiLokalDepo);
    CHECK(ParamsOfDraftTask(host.tasks[2]).GonderimSekliEPosta && host.tasks[2].SETTINGS.PREDEFINEDTASKTYPE == 29);

    // Saved only after the tasks were made, since a task holds wishes and looks for documents when
    // it runs.
    TSampleDocument invoice, archived;
    Save(invoice, "DMF000000000051");
    Save(archived, "DMA000000000051", "120101");
    SaveWaybill(51);
    for (TSchedulerTask& task : host.tasks) {
        // The waybill saved here is a plain one, which the kind chosen on the screen would not
        // find; kind 0 fits it.
        for (TScheduleTaskParam& param : task.SETTINGS.PARAMS)
            if (param.KEY == "eDisPrm.EIrsBelgeTip")
                param.VALUE = "0";
        // Goes through the stored form and back, so what runs is what a scheduler would have read.
        const TSchedulerTask stored = TSchedulerTask::Deserialize(task.Serialize());
        const auto run = [&] {
            return TPredefinedJob::Find(stored.SETTINGS.PREDEFINEDTASKTYPE)->Run(stored, QDateTime::currentDateTime());
        };
        CHECK(run().startsWith("1 belgeden 1 tanesinin"));
        // The first run took the only document that fitted, and a repeated run has nothing to
        // tell.
        CHECK_SAME(run(), "");
    }
    TSchedulerTask damaged = host.tasks[1];
    // A value outside of its range must be refused when the task is read, before any search
    // starts.
    damaged.SETTINGS.PARAMS.at(1).VALUE = "9";
    CHECK(RefusalOf([&] { ParamsOfDraftTask(damaged); }).contains("geçersiz bir değer"));
}

int main()
{
    // Lives through all the tests and brings the rows of other programs that Invoices and Waybills
    // look for. Documents stay in the database from one test to the next, so each test uses
    // numbers of its own.
    const TTwoCompanies companies(TTwoCompanies::WithApiRows);
    TMenuUser user;
    Invoices(user);
    Archive(user);
    Waybills(user, companies);
    WhatFits();
    TransfersAndSlips();
    AfterTheInvoice(user);
    InvoicedInTwoSteps();
    FromProformas();
    OfOneDocument(user);
    Tasks(user);
    // The count of failed checks is the exit code, 0 when all have passed.
    return failures;
}
