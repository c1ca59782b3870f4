// An order for several branches: the head office types and corrects it, each branch delivers its own lines, and the
// lists and reports know it as one document. Its header is everybody's (branch -1).
#include "module/dispatch/engine/open_orders.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/tests/source_roads.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/form/tests/window_user.h"
#include "module/invoice/lines/open_quantities.h"
#include "module/invoice/lines/source_documents.h"
#include "module/orders/engine/conversion/order_list.h"
#include "module/orders/engine/offers/offer_conversion.h"
#include "module/orders/engine/revision/order_revision.h"
#include "module/orders/engine/states/order_states.h"
#include "module/reports/dialogs/incomplete_documents.h"
#include "module/reports/screens/orders/line_forms.h"
#include "module/reports/screens/orders/order_forms.h"
#include "module/reports/screens/tests/report_run.h"
#include "module/core/settings/special_params.h"
#include "platform/database/test_database.h"

// Takes one order that is split between two branches through its life: typed, corrected, listed,
// delivered in part, closed, revised and delivered on. TTypingUser works the form, other steps
// call the engine directly, and Expect compares text read back from the database with the wanted
// one. The steps share the database and need the order main gives them: C1 is typed first, its
// revision C2 comes out of ClosedAndRevised, and NumberOfTheBranch needs the waybill W2. concat_ws
// leaves out nulls, so update_kodu shows up in the text below only while it is set.
static const char* const kOrder =
    "select (select concat_ws(' ',m.sube_kodu,m.isletme_kodu,m.kapatilmis,m.tipi,m.update_kodu,trim_scale(geneltoplam))"
    " from tblsipamas m where m.fatirs_no='0000000000000C1')||' | '||string_agg(concat_ws(' ',t.sube_kodu,t.stok_kodu,"
    "trim_scale(t.sthar_gcmik),trim_scale(t.firma_dovtut),t.sthar_htur),', ' order by t.sira) from tblsipatra t"
    " where t.fisno='0000000000000C1'";

// The header's branch comes last here. Quantity and firma_dovtut stand side by side, so 4 4 is a
// line delivered in full and 4 0 one still untouched.
static const char* const kRevised =
    "select string_agg(concat_ws(' ',sube_kodu,stok_kodu,trim_scale(sthar_gcmik),trim_scale(firma_dovtut)),', '"
    " order by sira)||' '||(select sube_kodu from tblsipamas where fatirs_no='0000000000000C2') from tblsipatra"
    " where fisno='0000000000000C2'";

// Each line's branch, warehouse and quantity, after the branch of the header.
static void ExpectPlaces(const char* step, const char* order, const char* expected)
{
    // %1 stands in the SQL twice and one arg fills both. "-1: 0 1 10, 1 101 4" reads: header of
    // branch -1, then 10 from warehouse 1 for branch 0 and 4 from warehouse 101 for branch 1.
    Expect(step,
        QString("select (select sube_kodu from tblsipamas where fatirs_no='%1')||': '||string_agg(concat_ws("
                "' ',sube_kodu,depo_kodu,trim_scale(sthar_gcmik)),', ' order by sira) from tblsipatra where fisno='%1'")
            .arg(Padded(order)),
        expected);
}

// Needs Farklisube ticked already: the newline after the code must put the focus on SubeKodu,
// since the branch is then typed without naming a field. The last Enter goes back to Kod, ready
// for the next line.
static void Line(TTypingUser& user, const char* stock, const char* branch, const char* quantity, const char* price)
{
    user.Enter("Kod", QString(stock) + '\n');
    CHECK(user.Form()->ActiveControl() == user.Form()->SubeKodu);
    user.Form()->Type(branch);
    user.Enter("Miktar", QString(quantity) + '\n');
    user.Enter("Fiyat", QString(price) + '\n');
    user.Enter("Kod");
}

static void Tell(TTypingUser& user)
{
    // exchange empties the list as it is read, so a message is counted once. Whatever is still
    // there is a failure; a step that expects messages has to clear or read them itself.
    for (const QString& text : std::exchange(user.told, {}))
        std::printf("told: %s\n", qPrintable(text)), failures++;
}

static void TypedAtTheHeadOffice(TTypingUser& user)
{
    Begin(user, 7, "C1");
    user.Enter("Kod", "STK-001\n");
    CHECK(!user.Form()->SubeKodu->CanFocus());  // it is for one branch so far
    Begin(user, 7, "C1");
    user.told.clear();  // the line was left
    user.Enter("Farklisube", " ");
    CHECK(user.Form()->Farklisube->Checked());
    Line(user, "STK-001", "0", "10", "100");
    Line(user, "STK-002", "1", "4", "250");
    // The lines are in the tables before the order is finished. Until Finish the header has
    // update_kodu Y and a total of 0; then the Y goes and the total is 10 x 100 + 4 x 250 = 2000
    // with a fifth on top, 2400.
    Expect("while it is typed", kOrder, "-1 1 P 2 Y 0 | 0 STK-001 10 0 H, 1 STK-002 4 0 H");
    Finish(user);
    Tell(user);
    Expect("typed", kOrder, "-1 1 P 2 2400 | 0 STK-001 10 0 H, 1 STK-002 4 0 H");
    ExpectPlaces("each from its branch's warehouse", "C1", "-1: 0 1 10, 1 101 4");
}

static void Corrected(TTypingUser& user)
{
    Reopen(user, 7, "C1");
    // Nothing ticks the box here: it has to come back from the saved order, and Line below relies
    // on it.
    CHECK(user.Form()->Farklisube->Checked() && user.Form()->GnlFat->FGnlKalemler.KalemAdedi() == 2);
    Line(user, "STK-005", "1", "100", "10");
    Finish(user);
    Tell(user);
    // The new line adds 100 x 10 with one percent on top: 2400 + 1010 = 3410.
    Expect("corrected", kOrder, "-1 1 P 2 3410 | 0 STK-001 10 0 H, 1 STK-002 4 0 H, 1 STK-005 100 0 H");
}

// A waybill of the order's open lines, made in the page of orders; no confirmation changes what it took.
static void Delivered(TTypingUser& user, const char* order, const char* number)
{
    // The button brings up TSipOnaylama, which the answer prepared in main fills in from its
    // waybill variable. The number passed here has to match that variable, or the check of Numara
    // fails.
    TGnlFatFrm* form = user.Open(3);
    user.Enter("SiparisNumarasi", QString(order) + '\n');
    form->Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    CHECK(TextOf(user.Form()->Numara) == QString(number).rightJustified(15, '0'));
    Finish(user);
    Tell(user);
}

// What each branch is offered of it: its own lines, under the one header.
static void Listed(TTypingUser&)
{
    const PARAM prm = GetFatParam(afSSip);
    // The first pair gives the braced list its type. Branch 0 has one of C1's lines and branch 1
    // the two others, while the header counts as one order in both.
    for (const auto& [branch, lines] : {std::pair(0, 1), {1, 2}}) {
        const BranchScope there(branch);
        CHECK(bulk_conversion::ReadOpenOrders(prm, {}, {}).size() == 1);
        CHECK(int(ListOpenOrderLines(prm, {}, TOpenOrderSort::ByLine).rows.size()) == lines);
        CHECK(ListOpenOrders(prm, {}).rows.size() == 1);
        TSampleDocument waybill(afSIrs);
        waybill.Head("W9");
        CHECK(int(waybill.fat.Sources.SipTesKalMikGetir({.GnlSipNo = "0000000000000C1"}).size()) == lines);
        Expect("pickers", "select count(*) from sipackaparehber where fisno='0000000000000C1'", "1");
        Expect("quick lines", "select count(*) from hizlikalemtra where fatirs_no='0000000000000C1'",
            QString::number(lines));
    }
}

// Left half typed it waits for the head office, which alone may change it.
static void LeftUnfinished(TTypingUser&)
{
    WriteSetting("FATURA", "TAMAMLANMAMISBELGE", "1");
    // Marks whatever orders there are. The mark is cleared again below, because later steps
    // compare the header without a Y.
    Run("update tblsipamas set update_kodu='Y'");
    CHECK(ShowFaturaOnayReh(afSSip).has_value());
    {
        const BranchScope there(1);
        CHECK(!ShowFaturaOnayReh(afSSip));
    }
    Run("update tblsipamas set update_kodu=null");
}

static void Reported(const char* delivered, const char* left)
{
    const QString row = QString("0000000000000C1|3.410,00|%1|%2").arg(delivered, left);
    CHECK_ROWS(ReportRows(RunReport(OpenReport<TSiparis_icmali>(27)), {1, 6, 7, 8}).mid(0, 1), row);
}

// Its lines close where they are, and the header with the last of them. A revision takes all of them along.
static void ClosedAndRevised(TTypingUser&)
{
    const ProgramScope program(KindProgram(afSSip));
    // The head office gets the state of its own line alone, so the keys of the three lines are
    // read by SQL below.
    CHECK(ReadOrderLineStates(afSSip, OfOrder("0000000000000C1")).size() == 1);  // of this branch
    std::vector<int> lines;
    TXQuery q;
    // No order is named, so lines[0] to lines[2] are STK-001, STK-002 and STK-005 only as long as
    // C1 is alone in the table.
    for (q.RecSQL("select inckeyno from tblsipatra order by sira"); !q.Eof(); q.Next())
        lines.push_back(q.Fields(0).AsInteger());
    SetOrderLinesState(afSSip, {lines[0], lines[1]}, TStateChange::Close);
    // The closed lines go from H to K at once, the header's tipi from 2 to 1 only with the third
    // line.
    Expect("partly closed", kOrder, "-1 1 P 2 3410 | 0 STK-001 10 10 K, 1 STK-002 4 0 K, 1 STK-005 100 0 H");
    SetOrderLinesState(afSSip, {lines[2]}, TStateChange::Close);
    Expect("closed", kOrder, "-1 1 P 1 3410 | 0 STK-001 10 10 K, 1 STK-002 4 0 K, 1 STK-005 100 0 K");
    SetOrderLinesState(afSSip, lines, TStateChange::Open);

    TSampleDocument order(afSSip);
    // Because of the ||, Tell runs only after a failure.
    CHECK(order.Load("0000000000000C1") || order.Tell());
    CHECK(ReviseOrder(order.fat, {.number = "0000000000000C2"}) || order.Tell());
    // What was delivered of C1 goes along: STK-001 arrives in C2 with 10 of 10.
    Expect("revised", kRevised, "0 STK-001 10 10, 1 STK-002 4 0, 1 STK-005 100 0 -1");
    CHECK(EarlierRevisionsOf(order.fat.Ust, 2).size() == 1);
}

// An offer for two branches becomes an order for both, and so does its copy: whose goods a line has stays.
static void MadeOfAnOffer()
{
    {
        const ProgramScope program(KindProgram(afSatTeklif));
        TSampleDocument offer(afSatTeklif);
        offer.Head("0000000000000T1");
        offer.fat.Ust.Tipi = ftYurtici;
        offer.fat.Ust.SipIrsFatFlag = 'P';
        // Both lines are of the same stock, so branch, warehouse and quantity tell them apart
        // later: 10 from warehouse 1 and 6 from 101. STra_SIPKONT numbers them 1 and 2.
        for (const int branch : {0, 1}) {
            offer.Line("STK-001", branch ? 6 : 10, 100);
            TGnlKalem& line = *offer.fat.FGnlKalemler.SonKalem();
            line.STra_SIPKONT = branch + 1;
            line.Stra_SubeKodu = int16_t(branch);
            line.DEPO_KODU = branch ? 101 : 1;
        }
        CHECK(offer.Save() || offer.Tell());
    }
    const ProgramScope program(KindProgram(afSSip));
    THataForm errors;
    for (const size_t orders : {1u, 0u}) {  // there is nothing left to order then
        TChosenOfferLines lines;
        for (const auto& line : ReadOpenOfferLines({.kind = afSatTeklif}))
            lines.push_back(*line);
        CHECK(ConvertOfferLines(
                  {.way = fromSatTeklifToSiparis, .number = "0000000000000T2", .date = Today(), .delivery = Today()},
                  lines, errors)
                  .size()
            == orders);
    }
    ExpectPlaces("ordered", "T2", "-1: 0 1 10, 1 101 6");
    TSampleDocument order(afSSip);
    TDocumentCopy copy{.number = "0000000000000T3"};
    CHECK((order.Load("0000000000000T2") && CopyDocument(order.fat, copy)) || order.Tell());
    ExpectPlaces("copied", "T3", "-1: 0 1 10, 1 101 6");
}

// It would begin a document here, and take a number from the branch's series.
static void NumberOfTheBranch(TTypingUser& user)
{
    // W2 is the waybill that branch 1 made in main, so this has to run after that.
    user.Open(3);
    user.told.clear();
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    user.Enter("Numara", "W2\n");
    user.Enter("CariKod", "120001\n");
    user.Enter("Kod");
    const QString told = user.told.join('\n');
    if (!told.contains("0000000000000W2 numaralı belge Şube şubesinde kayıtlı."))
        std::printf("the number of a branch's waybill is told as \"%s\"\n", qPrintable(told)), failures++;
}

// That of a supplier's paper is told at once: two branches can't enter the same one.
static void PaperOfTheBranch(TTypingUser& user)
{
    // Put into the table directly, as a paper of branch 1. The number is stored 15 long, so the
    // 123 typed below has to be found as 000000000000123.
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tipi, tarih) values (1, '2', "
        "'000000000000123', '320001', 2, current_date)");
    user.Open(2);
    user.told.clear();
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    user.Header("123", "320001");
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    // The page of lines doesn't open: the form stays on the header page.
    CHECK(user.Form()->SayfaKontrol->ActivePage() == user.Form()->UstTS);
    CHECK(user.told.join(' ').contains("Şube şubesinde kayıtlı. Başka bir belgeyse"));
}

int main()
{
    // Without a buffer, what was printed so far is not lost if a step crashes.
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        AddBranch();
        Run("update tblstsabit set sube_kodu=-1");
        Run("update tblcasabit set sube_kodu=-1");
        // Branch 1's warehouses are moved up by 100, which is where the 101 in the expected texts
        // comes from.
        Run("update tblstokdp set depo_kodu=depo_kodu+100 where sube_kodu=1; update tblparam set local_depo='E'");
        session->ParamDoldur();
        Parameter("fat_siparis_takibi='E',irssaklansin='E',irsaliyeparcalama='E'");
        TTypingUser user{*session};
        const char* waybill = "W1";
        TAnswers answers = user.Answers();
        // waybill is caught by reference, so setting it to W2 later reaches the answer that is
        // already prepared. others keeps the earlier answer for the remaining forms.
        answers.Form = [&waybill, others = answers.Form](TForm& box) {
            auto* delivery = dynamic_cast<TSipOnaylama*>(&box);
            if (!delivery)
                return others(box);
            delivery->UstNo->SetText(waybill);
            delivery->Tamam->Click();
            return true;
        };
        const TPreparedAnswers prepared(answers);
        TypedAtTheHeadOffice(user);
        Corrected(user);
        Listed(user);
        LeftUnfinished(user);
        Run("update tblsipamas set fat_altm1=300");  // freight, which each part bears by its value
        Delivered(user, "C1", "W1");
        Expect(
            "the head office's part", kOrder, "-1 1 P 2 3410 | 0 STK-001 10 10 H, 1 STK-002 4 0 H, 1 STK-005 100 0 H");
        // Delivered is 10 x 100 with a fifth on top, 1200; 3410 less that leaves 2210.
        Reported("1.200,00", "2.210,00");
        ClosedAndRevised(user);
        {
            const BranchScope there(1);
            waybill = "W2";
            Delivered(user, "C2", "W2");
        }
        Expect("the branch's part", kRevised, "0 STK-001 10 10, 1 STK-002 4 4, 1 STK-005 100 100 -1");
        // The goods are worth 1000 for branch 0 and 2000 for branch 1, so the 300 are split into
        // 100 and 200.
        Expect("freight", "select string_agg(trim_scale(fat_altm1)::text,' ' order by fatirs_no) from tblfatuirs",
            "100 200");
        MadeOfAnOffer();
        NumberOfTheBranch(user);
        PaperOfTheBranch(user);
    }
    InvoiceModule()->ModulKapat(session);
    // The count of failures is the exit code, so 0 means that the checks held.
    return failures;
}
