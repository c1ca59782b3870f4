// From a request to offers to an order, and what becomes of the order: in the demo company as it is installed.
#include "module/core/format/dates.h"
#include "module/core/session/tests/as_program.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/window_user.h"
#include "module/orders/dialogs/revision_form.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/form/windows/document_views.h"
#include "module/orders/dialogs/fulfilment_form.h"
#include "module/orders/engine/revision/order_revision.h"
#include "module/orders/engine/tracking/document_links.h"
#include "module/orders/screens/offers/made_documents.h"
#include "module/orders/screens/offers/offer_forms.h"
#include "module/orders/screens/tracking/due_date_form.h"
#include "module/orders/screens/tracking/tracking_forms.h"
#include "module/ui/reports/result/report_thread.h"

// Closes module forms until none is left, so that the program opened next is the active form. The
// cast is to a reference and throws if another form came up, which ends the test there.
template <class F> static F& Open(TTypingUser& user, int module, int program)
{
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    InvoiceModule()->OpenModulProgram(user.session, module, program);
    ProcessMessages();
    return dynamic_cast<F&>(*Screen().ActiveForm());
}

// The click runs as an event of the form. Messages are handled before returning, so that what the
// click has queued is done when the caller checks the result.
static void Press(TForm& form, TControl* button)
{
    form.Event([button] { button->Click(); });
    ProcessMessages();
}

// Turning to this page makes the form read the open lines; callers that give no document number
// need it before they look at Lines.
static void List(TfrmTekSipOlus& form)
{
    form.Event([&] { form.OnSorguPCont->SelectPage(form.TSGosterim); });
}

// Reads open lines from the engine, without a form. They are copied, so a list keeps what it read
// even after an order has used up the same lines; OfferToOrder needs that to play two users.
static TChosenOfferLines OpenLines(TAltFat kind, const QString& number = {})
{
    TChosenOfferLines lines;
    for (const auto& line : ReadOpenOfferLines({.kind = kind, .offer = number}))
        lines.push_back(*line);
    return lines;
}

static void Groups()
{
    const auto line = [](const char* number, const char* customer, const char* project) {
        TBilgiGosterData made;
        std::tie(made.BelgeNo, made.CariKodu, made.ProjeKodu) = std::tuple(number, customer, project);
        return made;
    };
    // On the way to offers the request number does not part the lines: customers A and B give 2
    // groups, and projects make them A-P, A-Q and B-P. On the way to orders each offer stays
    // apart: 1, 2 and 3 give 3 groups, and the two projects of number 1 make it 4.
    const TChosenOfferLines lines{line("1", "A", "P"), line("1", "A", "Q"), line("2", "B", "P"), line("3", "A", "P")};
    for (const auto& [way, byProject, groups] : {std::tuple{fromAlTalepToTeklif, false, 2u},
             {fromAlTalepToTeklif, true, 3u}, {fromAlTeklifToSiparis, false, 3u}, {fromAlTeklifToSiparis, true, 4u}})
        CHECK(GroupOfferLines({.way = way, .number = {}, .date = {}, .byProject = byProject}, lines).size() == groups);
}

// Makes the three rival offers T00000000000001 to T00000000000003 that OfferToOrder and
// WithheldPart work on.
static void RequestToThreeSuppliers(TTypingUser& user)
{
    // The parameters are changed directly in the database, so they have to be read again before
    // the form uses them.
    Run("update tblteklifprm set caride_bolunsun = 'E'; update tblafatuprm set caride_bolunsun = 'E'");
    RefreshFatParams();
    // Gives the request two instalments of half its total, 9,216 / 2 = 4,608, and an attached
    // file. Both are looked for again at the order, two conversions later. The conflict clause
    // lets the insert work where the demo data already has such rows.
    Run("insert into tblfatuvade (sube_kodu, fkod, fatirsno, ckod, sirano, odemegunu, oran, tutar) values "
        "(0, 'C', 'A00000000000001', '320001', 1, 30, 50, 4608), (0, 'C', 'A00000000000001', '320001', 2, 60, 50, "
        "4608) "
        "on conflict (sube_kodu, fkod, fatirsno, ckod, sirano) do update set odemegunu = 30, oran = 50, tutar = 4608;"
        "insert into tblevrak (tablotipi, kod, dosyaadi) values (13, 'CA00000000000001320001', 'sartname.pdf')");
    auto& form = Open<TfrmTalTekOlus>(user, 40, 10);
    form.TalepNo->SetFocus();
    // Enter completes a short number, as Tracking checks with m301.
    form.Type("a1\n");
    List(form);
    Press(form, form.btnHepsi);
    // The number of the first offer; the offers after it count on from there.
    form.BelgeNo->SetText("T00000000000001");
    form.cbTalepKapat->SetChecked(true);
    Press(form, form.RaporBtn1);
    CHECK(form.ActiveControl() == form.TeklifCariKodu);  // nobody is asked yet
    // Four codes are entered but only three offers are expected: the unknown one must not become a
    // supplier.
    for (const char* supplier : {"320001", "no such", "320011", "320012"}) {
        form.TeklifCariKodu->SetText(supplier);
        Press(form, form.CariEkle);
    }
    Press(form, form.RaporBtn1);
    // 60 x 62 + 24 x 165 = 7,680, with 20 % VAT; the third gives 2 %
    Expect("offers",
        "select string_agg(right(fatirs_no, 1)||' '||cari_kodu||' '||trim_scale(geneltoplam), ', ' order by fatirs_no) "
        "from teklifmas where ftirsip = 'D' and update_kodu is distinct from 'Y'",
        "1 320001 9216, 2 320011 9216, 3 320012 9031.68");
    // Type 1 is a closed request and 2 an open one. Only the request that was converted is closed;
    // the other is needed by OffersOfOneBase.
    Expect(
        "requests", "select string_agg(tipi::text, ' ' order by fatirs_no) from teklifmas where ftirsip = 'C'", "1 2");
}

// Orders one line out of three rival offers, then lets two outdated screens compete for the other
// line. It needs the offers of RequestToThreeSuppliers.
static void OfferToOrder(TTypingUser& user)
{
    auto& form = Open<TfrmTekTalSipOlus>(user, 40, 7);
    List(form);
    // Three offers with two lines each, listed offer by offer, which is why index 2 below is the
    // first line of the second offer.
    CHECK(form.Lines.size() == 6);
    CHECK(form.cxgGosterim->GetColumnByPropName("StokKodu")->Caption == "Stok Kodu");
    form.Lines.at(2)->Selected = true;  // the lamps of the second offer
    form.BelgeNo->SetText("S00000000000101");
    // With these two ticks the order closes the lamps in all three offers, not just in the one
    // that was chosen.
    form.cbTalepKapat->SetChecked(true);
    form.cbKalemTeklifKapat->SetChecked(true);
    Press(form, form.RaporBtn1);
    // One letter for each line, by offer and then by line: K is closed, H is open. KHKHKH
    // therefore means that the lamps are closed in every offer and the chairs are open in every
    // offer.
    const char* states =
        "select string_agg(sthar_htur, '' order by fisno, sira) from tekliftra where sthar_ftirsip = 'D'";
    Expect("rival lamps", states, "KHKHKH");
    user.told.clear();  // where rivals stay open, whoever orders one of them reads what was ordered
    for (const char* line : {"2", "1"})
        CHECK(MayOrderOffers({Value(Sql(
            "select inckeyno from tbltekliftra where fisno='T00000000000003' and sira=%1", QString(line).toInt()))}));
    CHECK(user.told.size() == 1 && user.told.value(0).contains("S00000000000101"));
    // The order has only the lamps: 60 x 62 = 3,720, with 20 % VAT 4,464. Half of that is 2,232,
    // so the instalments were worked out anew and not copied from the request.
    Expect("instalments follow the total",
        "select string_agg(odemegunu||' '||trim_scale(tutar), ', ' order by sirano) from fatuvade where fatirsno = "
        "'S00000000000101'",
        "30 2232, 60 2232");
    // The file that was attached to the request has come along through the offer to the order.
    Expect("files", "select count(*) from tblevrak where tablotipi = 12 and kod = '7S00000000000101320011'", "1");

    // Two users have the chairs of rival offers on their screens.
    const TChosenOfferLines first = OpenLines(afAlTeklif, "T00000000000002"),
                            second = OpenLines(afAlTeklif, "T00000000000003");
    // Here the rivals are closed but closeSources is left out, so the offer line that is ordered
    // does not get closed itself.
    const TOfferRun run{.way = fromAlTeklifToSiparis,
        .number = "S00000000000102",
        .date = Today(),
        .delivery = Today(),
        .rivals = TRivalOffers::OfTheRequest};
    THataForm errors;
    CHECK(ConvertOfferLines(run, first, errors).size() == 1);
    // Both lists were read before the order was made. Ordering the same line again and ordering
    // its rival must both fail, with the message that no open quantity is left.
    for (const TChosenOfferLines& late : {first, second}) {
        CHECK(ConvertOfferLines(run, late, errors).empty());
        CHECK(errors.HataMesajiGetir().contains("açık miktar kalmadı"));
    }
    // Read in pairs this is KK, KH, KK: the chairs of the first and third offer are closed as
    // rivals, those of the second stay H. Hence the types 1 2 1, where just the second offer is
    // still open.
    Expect("all rivals", states, "KKKHKK");
    Expect(
        "offers", "select string_agg(tipi::text, ' ' order by fatirs_no) from teklifmas where ftirsip = 'D'", "1 2 1");
}

// The second order fails after its lines: the first stays, and only its request is closed.
static void FailedGroup()
{
    // A second sales request beside the one of the demo company, so that the run below has two
    // groups.
    TSampleDocument other(afSatTalep);
    other.Head("B00000000000002");
    other.Line("STK-001", 3, 100);
    other.fat.FGnlKalemler.GetKalem(0)->STra_SIPKONT = 1;
    other.fat.Ust.Tipi = ftYurtici;
    CHECK(other.Save() || other.Tell());
    // Type 1 is what closing writes, so the database refuses exactly one step: the closing of this
    // request, after the lines of its order have been written.
    RunAsProgram("alter table tblteklifmas add constraint broken check (fatirs_no <> 'B00000000000002' or tipi <> 1)");
    THataForm errors;
    const TOfferRun run{.way = fromSatTalepToSiparis,
        .number = "M00000000000101",
        .date = Today(),
        .delivery = Today(),
        .closeSources = true};
    // Two requests make two groups, numbered M00000000000101 and M00000000000102, but only the
    // first comes back as an order.
    CHECK(ConvertOfferLines(run, OpenLines(afSatTalep), errors).size() == 1);
    CHECK(errors.HataMesajiGetir().contains("M00000000000102 sipariş oluşturulamadı"));
    // Has to go before the next tests, which close documents again.
    RunAsProgram("alter table tblteklifmas drop constraint broken");
    // The underscore stands for one character, so the pattern would find both 101 and 102. A count
    // of 1 shows that nothing of the failed order was kept.
    Expect("orders", "select count(*) from sipamas where fatirs_no like 'M%10_'", "1");
    // The request whose order failed still has its line open. SalesRequestToOffer uses it later.
    CHECK(OpenLines(afSatTalep).size() == 1);
}

// Makes the order M00000000000201, which Revision needs as an order that came from an offer.
static void SalesOfferToOrder(TTypingUser& user)
{
    auto& form = Open<TfrmTekTalSipOlus>(user, 40, 9);
    List(form);
    Press(form, form.btnHepsi);
    form.BelgeNo->SetText("M00000000000201");
    Press(form, form.RaporBtn1);
    // After a successful run the result is shown in a report form and the list is empty, because
    // the offer has no open lines left.
    CHECK(form.ActiveRaporForm() && form.Lines.empty());
    Expect("order", "select trim_scale(geneltoplam)::text from sipamas where fatirs_no = 'M00000000000201'", "4500");
}

static void Revision()
{
    // Each line is written as the last three digits of its number, its state and its delivered
    // quantity: 301H30 is an open line of M00000000000301 with 30 delivered.
    const char* lines = "select string_agg(right(fisno, 3)||sthar_htur||trim_scale(coalesce(firma_dovtut, 0)), ' ' "
                        "order by fisno, sira) from sipatra where fisno in ('M00000000000003', 'M00000000000301')";
    // The same order is loaded twice before anything is changed. The second copy plays a user
    // whose screen is out of date.
    TSampleDocument order(afSSip), stale(afSSip);
    CHECK(order.Load("M00000000000003") && stale.Load("M00000000000003"));
    // Counted before the revision, because afterwards the links must hang on the new number in
    // full.
    const size_t links = ReadLinkDetails(order.fat.Ust, nullptr).size();
    CHECK(ReviseOrder(order.fat, {"M00000000000301"}) || order.Tell());
    // The old lines are closed with nothing delivered, and the new ones carry the 30 and the 9.
    // Otherwise a delivery would count for both orders or for none.
    Expect("deliveries move", lines, "003K0 003K0 301H30 301H9");
    CHECK(links >= 2 && ReadLinkDetails(order.fat.Ust, nullptr).size() == links);
    CHECK(EarlierRevisionsOf(order.fat.Ust, 2).at(0)->Miktar == 12);
    // The order was revised after this copy was loaded, so a revision from the copy is refused,
    // even with closed lines allowed. M00000000000302 is therefore never made.
    CHECK(!ReviseOrder(stale.fat, {.number = "M00000000000302", .closedLines = true}));

    TSampleDocument ofOffer(afSSip), offer(afSatTeklif);
    CHECK(ofOffer.Load("M00000000000201") && ReviseOrder(ofOffer.fat, {"M00000000000303"}));
    // On an offer line this field holds the quantity that has been ordered from it.
    const char* ordered = "select string_agg(trim_scale(coalesce(firma_dovtut, 0))::text, ' ' order by fisno, sira) "
                          "from tekliftra where sthar_ftirsip = 'H'";
    // The revised order replaces the first one, so the offer still has 25 and 6 ordered and not 50
    // and 12.
    Expect("counted once", ordered, "25 6");
    CHECK(offer.Load("K00000000000001") && ReviseOrder(offer.fat, {"K00000000000002"}));
    // After the offer is revised too, its old lines drop to 0 and the new ones take over the 25
    // and the 6.
    Expect("orders follow their offer", ordered, "0 0 25 6");
}

// Goes through the list of orders, the change of due dates, the report on one order and the profit
// status. The counts rest on the orders that Revision left behind.
static void Tracking(TTypingUser& user)
{
    auto& list = Open<TSiparis_izleme>(user, 1, 123);
    list.xBelge_no__1->SetFocus();
    list.Type("m301\n");
    // Enter has filled the short number up with zeros to its full length.
    CHECK(list.xBelge_no__1->Text() == "M00000000000301");
    list.xBelge_no__2->SetText("M00000000000399");
    Press(list, list.RaporBtn1);
    // From 301 to 399 there are M00000000000301 and M00000000000303.
    CHECK(list.FaturaListesi->RowCount() == 2);
    list.xBelge_no__1->SetText("M00000000000398");
    Press(list, list.RaporBtn1);
    // Nothing lies between 398 and 399. The grid keeps the two rows of the last search, and the
    // status bar says that nothing was found.
    CHECK(list.FaturaListesi->RowCount() == 2 && list.StatusBarInfo->SimpleText().contains("bulunamadı"));
    QString opened;
    {
        // Answers the window that the double click opens: it notes the name and cancels, as the
        // test would otherwise wait for a user. The braces limit the answer to this one click.
        const TPreparedAnswers viewer(
            {.Form = [&](TForm& box) { return opened = box.Name(), box.ModalResult = mrCancel, true; }});
        list.FaturaListesi->OnCellDblClick(list.FaturaListesi, 0, nullptr);
    }
    CHECK(opened == "FatDetFrm");

    auto& due = dynamic_cast<TFrmTerTarDeg&>(*erminTarihiDeiiklii1__1__74Click(*list.Owner()));
    due.xBelge_no__1->SetText("M00000000000301");
    due.xBelge_no__2->SetText("M00000000000301");
    due.Event([&] { due.OnSorguPCont->SelectPage(due.TSGosterim); });
    // Both ends of the range are the same order, so the rows are its two lines.
    CHECK(due.xgGosterim->RowCount() == 2);

    auto& single = Open<TTek_Siparis_isleme>(user, 1, 32);
    Press(single, single.RaporBtn1);
    const TRaporThread* report = FindRaporThread(single.ActiveRaporForm()->Handle());
    // The report runs in a thread of its own. Messages are handled until it stops, since
    // ErrorOccurred says nothing final before that.
    while (report->Running())
        ProcessMessages();
    CHECK(!report->ErrorOccurred);

    auto& question = Open<TSipKarDurSorgulama>(user, 1, 241);
    question.editStokKodu->SetText("STK-003");
    question.sipTeslimTarih->SetDate(Today().addDays(30));
    Press(question, question.btnTamam);
    // The button opens a second form for the answer, so the form has to be fetched from the screen
    // again.
    auto& status = dynamic_cast<TFrmSipKarDur&>(*Screen().ActiveForm());
    Press(status, status.BitBtn1);
    CHECK(status.SevkDetayGrid->RowCount() == 3);                       // one of them is delivered, but not closed
    CHECK(status.SevkIcmalGrid->GetCells(9, 0).toDouble() == 24 + 36);  // open
}

static void RevisionFromTheForm(TTypingUser& user)
{
    // The rows are deleted past the session, which has to load its parameters again to notice.
    Run("delete from korvan.prgozelprm where grupkod = 'BELGEREVIZYON'");
    NeededSession().ParamDoldur();
    Show(user, afSSip, "M00000000000301");
    // The first number belongs to an existing order: the dialog must stay open, which shows in a
    // ModalResult of 0. The second number is free and lets the revision through.
    Command<TGnlSipRevizyon>(user, "RevizeEdilsin1", [](TGnlSipRevizyon& dialog) {
        dialog.Numara->SetText("M00000000000003");  // in use
        dialog.TamamBtn->Click();
        CHECK(!dialog.ModalResult);
        dialog.Numara->SetText("M00000000000304");
        dialog.TamamBtn->Click();
    });
    TGnlFatFrm& form = *user.Form();
    // The form that showed M00000000000301 has moved on to the new order without being opened
    // again.
    CHECK(form.GnlFat->Ust.FatIrs_No == "M00000000000304");
    // Runs a menu command and counts the rows of the list it opens. A window without a grid of
    // that name gives 0 and so fails the checks below.
    const auto rows = [&](const char* command) {
        int count = 0;
        Command<TKorForm>(user, command, [&](TKorForm& list) {
            if (auto* grid = dynamic_cast<TKorvanCxGrid*>(list.FindComponent("DetayListesi")))
                count = grid->RowCount();
        });
        return count;
    };
    CHECK(rows("BalantDetayListesi1") >= 2);
    form.Event([&] { form.SayfaKontrol->SelectPage(form.Menus->PageOf("RevizeKalemListesi1")); });
    CHECK(rows("RevizeKalemListesi1") == 2);
    CHECK(rows("HareketDetayGster1") >= 1);
}

// From the request's own menu. The offers share a base, and a discount that the request asks for goes along.
static void OffersOfOneBase(TTypingUser& user)
{
    // With this setting the offers of one run share a number and differ in the ending, .001 and
    // .002.
    WriteSetting("TEKLIF", "TEKNUMARA", "E");
    Run("update tblteklifmas set gen_isk1o = 10 where fatirs_no = 'A00000000000002'");
    // Goes through the menu entry of the shown request, which hands over its number. That is why
    // the line is there without turning to the list first.
    CHECK(Show(user, afAlTalep, "A00000000000002", "320001").Menus->Run("SatnAlmaTalepTeklifletirme1__40__10"));
    ProcessMessages();
    auto& form = dynamic_cast<TfrmTalTekOlus&>(*Screen().ActiveForm());
    CHECK(form.Lines.size() == 1);
    Press(form, form.btnHepsi);
    // A letter alone is enough: the form completes it to the base U0000000001.
    form.BelgeNo->SetText("U");
    for (const char* supplier : {"320011", "320012"}) {
        form.TeklifCariKodu->SetText(supplier);
        Press(form, form.CariEkle);
    }
    Press(form, form.RaporBtn1);
    // 120 x 54 = 6,480, less 10 %
    Expect("one base",
        "select string_agg(fatirs_no||' '||trim_scale(gen_isk1t), ', ' order by fatirs_no) from teklifmas where "
        "fatirs_no like 'U%'",
        "U0000000001.001 648, U0000000001.002 648");
}

// The list of documents leads here. The order takes the due days of the supplier who is named for it.
static void RequestToOrder()
{
    WriteSetting("TEKLIF", "CARIVADEGUNU", "E");
    // The supplier gets 17 days and no condition, so the days on the order can come only from the
    // supplier's card.
    Run("update tblcasabit set vade_gunu = 17, kosulkodu = null where cari_kod = '320012'");
    TListConversionEntry::Open(nullptr, naOrderOfPurchaseRequest, "A00000000000002");
    ProcessMessages();
    auto& form = dynamic_cast<TfrmTekTalSipOlus&>(*Screen().ActiveForm());
    Press(form, form.btnHepsi);
    form.BelgeNo->SetText("S00000000000401");
    Press(form, form.RaporBtn1);
    // A request names no supplier for the order. The run stops at this field and makes nothing
    // until one is entered.
    CHECK(form.ActiveControl() == form.SipCariKodu);
    form.SipCariKodu->SetText("320012");
    Press(form, form.RaporBtn1);
    Expect("due days",
        "select sthar_aciklama||' '||(vade_tarihi::date - sthar_tarih::date) from sipatra where fisno = "
        "'S00000000000401'",
        "320012 17");
    // The request is fully ordered now, so the renewed list has no lines.
    CHECK(form.Lines.empty());
}

// Works on the sales request that FailedGroup left open; its single line becomes the single line
// of the offer.
static void SalesRequestToOffer(TTypingUser& user)
{
    auto& form = Open<TfrmTalTekOlus>(user, 40, 11);
    List(form);
    Press(form, form.btnHepsi);
    form.BelgeNo->SetText("K00000000000401");
    Press(form, form.RaporBtn1);
    CHECK(form.ActiveRaporForm() && OpenLines(afSatTeklif, "K00000000000401").size() == 1);
}

// An order of some lines bears their share of what the offer withholds: 3,720 of 7,680.
static void WithheldPart()
{
    // 768 is a tenth of the offer's 7,680. The offer and its lines were closed by the earlier
    // tests and are opened again here.
    Run("update tblafatuprm set fat_altm2_tanim = 'TEVKİFAT';"
        "update tblteklifmas set tipi = 2, fat_altm2 = -768 where fatirs_no = 'T00000000000001' and ftirsip = 'D';"
        "update tbltekliftra set sthar_htur = 'H' where fisno = 'T00000000000001' and sthar_ftirsip = 'D'");
    RefreshFatParams();
    THataForm errors;
    // Only the first line is ordered, 3,720. It bears 768 x 3,720 / 7,680 = 372, so the total is
    // 3,720 + 744 VAT - 372 = 4,092.
    ConvertOfferLines({.way = fromAlTeklifToSiparis, .number = "S00000000000501", .date = Today(), .delivery = Today()},
        {OpenLines(afAlTeklif, "T00000000000001").at(0)}, errors);
    Expect("withheld",
        "select trim_scale(fat_altm2)||' '||trim_scale(geneltoplam) from sipamas where fatirs_no = 'S00000000000501'",
        "-372 4092");
}

// Ten lamps were offered at 2 dollars of 45 lira, due in 5 days. The list says 100 lira, today's dollar 40, and the
// condition 30 days and a lamp for ten.
static void TermsOfTheOrder()
{
    // RequestToOrder switched this on; left on, the due days could come from the customer instead
    // of the offer.
    RemoveSetting("TEKLIF", "CARIVADEGUNU");
    Parameter("c_yedek16 = 'E', vade_gun = 'E', mal_fazlasi_iskonto = 'E'");  // each line has its own term
    Run("update doviz set dov_alis = 40, dov_satis = 40, eff_alis = 40, eff_satis = 40 where sira = 1;"
        "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, vadegunu, malfmiktar1, malfazlasi1)"
        " values ('OFISGRP', date '2020-01-01', 'STK-001', 1, 30, 10, 1)");
    // Without a setting the offer's rate holds: 2 x 45 = 90. With renewed rates it is 2 x 40 = 80.
    // FIYATGETIR takes the 100 of the list, and KOSULUYGULA brings the condition's 30 days and one
    // free lamp for ten.
    const struct {
        const char* setting;
        bool renewRates;
        const char* terms;  // price, days, free goods
    } cases[] = {{"", false, "90 5 0"}, {"", true, "80 5 0"}, {"FIYATGETIR", false, "100 5 0"},
        {"KOSULUYGULA", false, "90 30 1"}};
    for (int n = 0; const auto& [setting, renewRates, expected] : cases) {
        // Each round has a number of its own, used for the offer and for its order, so no round
        // meets lines that are already ordered.
        const QString number = QString("X0000000000060%1").arg(++n);
        TSampleDocument offer(afSatTeklif);
        offer.Head(qPrintable(number));
        offer.Line("STK-001", 10, 90);
        offer.fat.FGnlKalemler.GetKalem(0)->STra_SIPKONT = 1;
        offer.fat.Ust.Tipi = ftYurtici;
        CHECK(offer.Save() || offer.Tell());
        Run("update tbltekliftra set sthar_dovtip = 1, sthar_dovfiat = 2, sthar_odegun = 5, vade_tarihi = sthar_tarih "
            "+ "
            "interval '5 days' where fisno like 'X%'");
        if (setting == QString("KOSULUYGULA"))
            Run("update tblteklifmas set kosulkodu = 'OFISGRP', kosultarihi = tarih where fatirs_no like 'X%'");
        // Settings are not taken back between the rounds, so the last one runs with FIYATGETIR on
        // as well.
        if (*setting)
            WriteSetting("TEKLIF", setting, "E");
        THataForm errors;
        ConvertOfferLines({.way = fromSatTeklifToSiparis,
                              .number = number,
                              .date = Today(),
                              .delivery = Today(),
                              .renewRates = renewRates},
            OpenLines(afSatTeklif, number), errors);
        // The errors are part of the label, so a failed comparison also shows why the order was
        // not made.
        Expect(qPrintable(number + errors.HataMesajiGetir()),
            "select concat_ws(' ', trim_scale(sthar_bf), sthar_odegun, trim_scale(sthar_malfisk)) from sipatra"
            " where fisno = '"
                + number + "'",
            expected);
    }
}

// A request line of 24 in the second unit, which came to 12 of the first; beside it a stock that cannot be ordered.
static void HandedInAndMeasured(TTypingUser& user)
{
    TSampleDocument request(afSatTalep);
    request.Head("B00000000000077");
    request.Line("STK-001", 24, 100);
    request.Line("STK-002", 1, 100);
    for (const TGnlKalemPtr& line : request.fat.FGnlKalemler.KlmList())
        line->STra_SIPKONT = line->Sira;
    CHECK(request.Save() || request.Tell());
    // 24 in the second unit are 12 in the first, a factor of 2. The other stock is locked for
    // purchase and sales orders.
    Run("update tbltekliftra set olcubr = 2, sthar_gcmik2 = 12 where fisno = 'B00000000000077' and sira = 1;"
        "update tblstsabit set satinalmakilit = 'E', saticisipkilit = 'E' where stok_kodu = 'STK-002'");
    const TChosenOfferLines lines = OpenLines(afSatTalep, "B00000000000077");
    // Opens the conversion with one line handed in and writes a sign for each listed line of this
    // request: x for ticked, - for not. The form is closed again so that the next call starts
    // afresh.
    const auto listed = [&] {
        auto& form = dynamic_cast<TfrmTekSipOlus&>(*OpenOfferConversion(
            Open<TSiparis_izleme>(user, 1, 123).Owner(), fromSatTalepToSiparis, {}, {lines.at(0).SelectionKey()}));
        ProcessMessages();
        QString ticks;
        for (const auto& line : form.Lines)
            if (line->BelgeNo == "B00000000000077")
                ticks += line->Selected ? 'x' : '-';
        form.Close();
        ProcessMessages();
        return ticks;
    };
    CHECK(listed() == "x-");
    // For module 40, program 8, the form now lists only the lines handed in. Before, the second
    // line was listed too, without a tick.
    WriteSetting("GRID", "PERFORMANS", "40_8");
    CHECK(listed() == "x");

    auto& form = Open<TfrmTekTalSipOlus>(user, 40, 6);
    form.Event([&] { form.OnSorguPCont->SelectPage(form.tsOlusBelge); });
    form.SipCariKodu->SetFocus();
    // An unknown code may not be left standing: moving on to the number brings the focus back to
    // this field.
    form.SipCariKodu->SetText("NOBODY");
    form.BelgeNo->SetFocus();
    ProcessMessages();
    CHECK(form.ActiveControl() == form.SipCariKodu);

    Parameter("olcubirimitablodan = 'D'");
    THataForm errors;
    ConvertOfferLines({.way = fromSatTalepToSiparis, .number = "M00000000000777", .date = Today(), .delivery = Today()},
        {lines.at(0)}, errors);
    // The order is written in the first unit: quantity 12, factor 24 / 12 = 2, and nothing in the
    // second quantity.
    Expect("measured",
        "select concat_ws(' ', trim_scale(sthar_gcmik), trim_scale(cevrim), trim_scale(sthar_gcmik2)) from sipatra "
        "where fisno = 'M00000000000777'",
        "12 2 0");
}

int main()
{
    // The order of the tests matters: later ones use the offers, orders, open requests and
    // settings of earlier ones, so moving or dropping one changes what the others find.
    return WorkInShowcase({[](TTypingUser& user) {
        AddDemoDocuments(TDemoExtent::TwoMonths);
        Groups();
        RequestToThreeSuppliers(user);
        OfferToOrder(user);
        FailedGroup();
        SalesOfferToOrder(user);
        Revision();
        Tracking(user);
        RevisionFromTheForm(user);
        OffersOfOneBase(user);
        RequestToOrder();
        SalesRequestToOffer(user);
        WithheldPart();
        TermsOfTheOrder();
        HandedInAndMeasured(user);
    }});
}
