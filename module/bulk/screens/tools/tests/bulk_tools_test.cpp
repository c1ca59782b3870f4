// An order goes through a waybill into an invoice; the chart shows it, corrections and the period's end work on it.
#include "module/bulk/dialogs/flow/flow_chart.h"
#include "module/bulk/engine/tools/period_end.h"
#include "module/bulk/screens/tools/correction_forms.h"
#include "module/bulk/screens/tools/period_forms.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/text/text.h"
#include "module/dispatch/engine/tests/sample_orders.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "platform/database/test_database.h"

// The number in the form in which it is stored. main saves the order as plain "1", so SQL and
// direct calls have to use this one.
static const QString kOrder = PaddedNumber("1");

// Tell() is reached only when Save() has failed, so a failed check comes with the document's own
// reason.
static void SaveInvoice(const char* number)
{
    TSampleDocument invoice(afSFat);
    invoice.Head(qPrintable(PaddedNumber(number)), "120001");
    invoice.fat.Ust.Tipi = ftAcik;
    invoice.Line("STK-001", 2, 10, 0);
    CHECK(invoice.Save() || invoice.Tell());
}

// Builds a ring of six documents by SQL, cuts it at one place and checks the order in which the
// chart then puts them. The order itself is the one that main has saved.
static void Chart(TMenuUser& user)
{
    // The order has no links yet, so there is nothing to draw, and the user hears so instead of
    // seeing a chart.
    BelgeAkisGoster(kOrder, "6", "120001", {});
    user.Heard("veri yok");
    // The offer's link comes back from the invoice, and a number holds markup.
    RunSql(Sql("insert into tblbelgebaglanti (kaynak_belge_no, kaynak_belge_tipi, hedef_belge_no, hedef_belge_tipi,"
               " kaynak_carikodu, hedef_carikodu) select *, '120001', '120001' from (values ('<b>%', 17, %1, 6),"
               " ('Y1', 34, 'R1', 3), ('R1', 10, 'F1', 1), ('F1', 1, '<b>%', 17)) links;"
               "insert into tblsevkmas (sube_kodu, tip, belgeno) values (0, 1, 'S1'), (0, 3, 'Y1');"
               "insert into tblsevktra (tip, sipno, belgeno, tescari) values (1, %1, 'S1', '120001'),"
               " (3, 'S1', 'Y1', '120001')",
        kOrder));
    // The links run in a ring: offer, order, S1, Y1, R1, F1 and back to the offer. Following them
    // must come to an end and count each document once, which makes six.
    CHECK(TDocumentFlow({"R1", "A", "120001"}).Ranks().size() == 6);
    // Without the link from F1 back to the offer the ring becomes a chain with a first and a last
    // document, so the ranks below are definite.
    RunSql("delete from tblbelgebaglanti where kaynak_belge_no = 'F1'");
    // Has to be set before the chart is opened, because it acts while the dialog is up. Setting
    // ModalResult at its end is what closes the dialog.
    user.inDialog = [](TForm& form) {
        TKorWebBrowser& page = *dynamic_cast<TfrmBelgeAkis&>(form).FlowBrowser;
        // The offer's number must reach the page as escaped text. Unescaped, its <b> would turn
        // into markup.
        CHECK(page.Given().contains("&lt;b&gt;%") && !page.Given().contains("<b>"));
        page.Message("Node_2");
        // A message that names a node makes the browser load a page again, hence two loads by now.
        CHECK(page.Loads() == 2 && page.Given().count("class=\"link\"") == 5);
        form.ModalResult = mrOk;
    };
    BelgeAkisGoster("F1", "1", "120001", {});
    const TDocumentFlow flow({"Y1", "Y", "120001"});
    // Holds one string for each possible rank. Six documents in a chain have ranks 0 to 5, and a
    // higher one would lie outside the list.
    QStringList byRank(6);
    // Ranks() runs parallel to Items: entry i is the rank of item i.
    for (size_t i = 0; i < flow.Items.size(); i++)
        byRank[flow.Ranks()[i]] += flow.Items[i].BelgeTip;
    // Each document has a rank of its own here. Two of the same rank would stand together without
    // a space, and an empty rank would show as a double space.
    CHECK(byRank.join(' ') == "H 6 S Y 3 1");
    // These lines name the order that the later steps deliver, carry over and delete.
    RunSql("delete from tblsevktra");
}

// Changes the description and the salesperson of invoice 7 through the forms, then calls the
// engine directly for the cases that it must refuse.
static void Corrections(TMenuUser& user)
{
    auto& description = user.Open<TAciklamaDuzenleme>(19);
    description.sip_irs_Fat->SetItemIndex(2);
    // The short number is enough, and Enter moves on to the description, where the next text is
    // typed.
    CHECK(TypeInto("Belge_no", "7\n") && description.Aciklama->Focused());
    // The quotes show that the text reaches the database as a value and does not end the SQL
    // string.
    description.Type("yeni 'metin'");
    description.Click(*description.tamambtn);
    Expect("description", "select aciklama from tblfatuirs", "yeni 'metin'");
    description.Close();

    // The salesperson has to be on file first. The unknown code YOK is refused further down.
    RunSql("insert into tblcariplasiyer (sube_kodu, plasiyer_kodu) values (0, 'PX')");
    auto& salesperson = user.Open<TPlasiyerKoduDegistir>(20);
    salesperson.sip_irs_Fat->SetItemIndex(1);
    CHECK(TypeInto("Plasiyer_kodu", "PX\n") && TypeInto("Belge_no", "7\n"));
    salesperson.Click(*salesperson.tamambtn);
    user.Heard("tamamlandı");
    // The code must change in the header, the stock lines and the account lines alike. A missing
    // one would make the whole concatenation null, so it could not pass unseen.
    Expect("salesperson",
        "select pla_kodu || (select min(plasiyer_kodu) from tblsthar) || (select min(plasiyer_kodu) from tblcahar)"
        " from tblfatuirs",
        "PXPXPX");
    salesperson.Close();
    const TCorrectedDocument invoice = *FindCorrectedDocument(afSFat, "7");
    CHECK_RAISES(EKorvanWarning, ChangeSalesperson(invoice, "YOK"));
    // Locks the invoice by its key, which is made of number and customer. The row stays until
    // Deletions empties the table.
    RunSql(Sql("insert into tbllockeddatamas (modul_no, program_no, keydata) values (1, 1, %1)",
        JoinKeyValues({invoice.number, invoice.customer})));
    CHECK_RAISES(EKorvanWarning, ChangeDescription(invoice, "x"));
    // Number 8 is not covered by the lock on 7, so this refusal comes from the document not being
    // there.
    TCorrectedDocument gone = invoice;
    gone.number = "8";
    CHECK_RAISES(EKorvanWarning, ChangeDescription(gone, "x"));
}

// Carries two orders over, so that only what is still to be delivered remains. The first keeps two
// of its three lines; the second disappears, as one line is delivered in full and the other is
// closed.
static void CarryOver(TMenuUser& user)
{
    // The second order has 5 and 1 pieces. The quantities 10 and 1 occur once each among all
    // lines, which lets the updates below pick a line by its quantity.
    SaveOrder("2", {{"STK-001", 5}, {"STK-002", 1}});
    RunSql("insert into tbltekliftra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont) values (0, 'H', 'T1', 1);"
           "update tblsipatra set irsaliye_no = 'T1', i_yedek8 = 1 where sthar_gcmik = 10;"
           "update tblsipatra set sthar_htur = 'K' where sthar_gcmik = 1;"
           "update tblsipamas set fat_altm1 = 16, geneltoplam = geneltoplam + 16");  // of 160
    RunSql(Sql("insert into tblsevkmas (sube_kodu, tip, belgeno) values (0, 1, 'S9');"
               "insert into tblsevktra (sube_kodu, tip, belgeno, sira, sipno, sipkont, miktar) values"
               " (0, 1, 'S9', 1, %1, 1, 5)",
        PaddedNumber("2")));
    DeliverOrderLine(kOrder, 1, 3);
    DeliverOrderLine(kOrder, 2, 4);
    DeliverOrderLine(PaddedNumber("2"), 1, 6);
    for (int run = 0; run < 2; run++) {  // the second finds nothing to cut
        auto& form = user.Open<TSiparisDevri>(14);
        // A limit one year ahead takes in the orders that were entered just now.
        form.Sinir_trh->SetDate(Today().addYears(1));
        form.Click(*form.tamambtn);
        ProcessMessages();
        // 10 less 3 leaves 7, and the untouched line keeps its 2. The delivered quantity starts
        // again at 0, without which the second run would take the 3 off once more.
        Expect("lines",
            "select string_agg(trim_scale(sthar_gcmik)||'/'||trim_scale(coalesce(firma_dovtut, 0)), ' ' order by"
            " inckeyno) from tblsipatra",
            "7/0 2/0");
        // Two lines, 7 and 2 pieces at 10, make 90, with VAT of 18. The surcharge of 16 on 160
        // shrinks in proportion to 9 on 90, and 90 + 18 + 9 gives 117.
        Expect("headers",
            "select string_agg(concat_ws('/', fatkalem_adedi, trim_scale(bruttutar), trim_scale(kdv),"
            " trim_scale(fat_altm1), trim_scale(geneltoplam)), ' ') from tblsipamas",
            "2/90/18/9/117");
        // The offer's line stands at the 10 that were first ordered from it, not at the 7 that are
        // left.
        Expect("offer", "select trim_scale(firma_dovtut) from tbltekliftra", "10");
    }
    // Both the head and the line of S9 are closed with K, since their order line no longer exists.
    Expect("no dispatch order waits",
        "select m.c_yedek1||d.c_yedek1 from tblsevkmas m join tblsevktra d using (belgeno)"
        " where belgeno = 'S9'",
        "KK");
    // The entry form's own loading must still accept the order after its middle line has gone.
    TSampleDocument order(afSSip);
    CHECK(order.Load(qPrintable(kOrder)) && order.fat.FGnlKalemler.KalemAdedi() == 2);
}

// The limit lies within the user's days, the order before them: those of this program, or of that in which it was
// typed.
static void BeforeTheUsersDays()
{
    // User 77 may delete in program 16, the deletion of orders, and not in program 7, under which
    // main has saved the orders.
    RunSql("insert into tblkullanp (kullanici_no, sube_kodu) values (77, 0);"
           "insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, silme) values (77, -1, 1, 16, "
           "'E'), (77, -1, 1, 7, 'H')");
    // Starts from the state of the session in force and takes away the administrator's mark, so
    // that the rows of user 77 count.
    TSessionState state = NeededSession().State();
    state.AdminKullanici = false;
    state.KorvanUserId = 77;
    // Each round clears both ranges of days and then sets one, so the two programs are tried
    // separately. The days run from 180 to 730 days ahead: the limit, a year ahead, is inside,
    // while an order of today lies before them.
    for (const char* days : {"(1, 16)", "(1, 7)"}) {
        RunSql(QString("update tblkullanprogp set yedek5 = null, yedek6 = null where kullanici_no = 77;"
                       "update tblkullanprogp set yedek5 = current_date + 180, yedek6 = current_date + 730"
                       " where kullanici_no = 77 and (modul_no, program_no) = ")
            + days);
        TBasisClass clerk(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
            NeededSession().Login());
        // Puts the clerk's session in force for this round only; leaving the block brings back the
        // former one.
        const SessionScope inForce(&clerk);
        // This passes, which shows that the limit itself is allowed. The refusal in the next line
        // is therefore due to the order's own date.
        DeleteOldOrders(Today().addYears(1), {afASip});  // there is none
        CHECK_RAISES(EKorvanWarning, DeleteOldOrders(Today().addYears(1), {afSSip}));
    }
}

// A supplier's order and a later invoice have the number of what goes.
static void Deletions(TMenuUser& user)
{
    RunSql(Sql("insert into tbllockeddatamas (modul_no, program_no, keydata, kilitlenecek_islem) select 1, 7,"
               " fatirs_no || '#$$#' || cari_kodu, 2 from tblsipamas where fatirs_no = %1",
        kOrder));
    // One locked order is enough to refuse the run.
    CHECK_RAISES(EKorvanWarning, DeleteOldOrders(Today().addYears(1), {afSSip}));
    // Also removes the lock on invoice 7 that Corrections has left, which has to be deletable
    // below.
    RunSql("delete from tbllockeddatamas");
    DeliverOrderLine(kOrder, 1, 1);
    // Adds documents that must not be mixed up with those that go: a supplier's line that names
    // the same order number, a purchase invoice with the number of the sales invoice but a date
    // past the limit, and an old waybill R9 with one line.
    RunSql(Sql("insert into tblsthar (sube_kodu, sthar_ftirsip, sthar_gckod, sthar_sipnum, stra_sipkont) values"
               " (0, '4', 'G', %1, 1);"
               "insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih) values"
               " (0, '2', %2, '320001', '2099-01-01'), (0, 'A', 'R9', '120001', '2020-01-01');"
               "insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama) values (0, 'A', 'R9', '120001');"
               "insert into tblfatuek (sube_kodu, fkod, fatirsno, ckod) values (0, '2', %2, '320001')",
        kOrder, PaddedNumber("7")));
    auto& orders = user.Open<TSiparisDonemselSilme>(16);
    orders.Secim->SetItemIndex(0);
    orders.Sinir_trh->SetDate(Today().addYears(1));
    orders.Click(*orders.tamambtn);
    Expect("orders", "select (select count(*) from tblsipamas) + count(*) from tblsipatra", "0");
    // Only the supplier's line keeps its order number, for its order is another one that happens
    // to be numbered alike.
    Expect("deliveries", "select string_agg(sthar_ftirsip, '') from tblsthar where sthar_sipnum is not null", "4");

    // Puts three things into one string: the kinds of the documents left, the number of sales and
    // invoiced waybill lines, and the number of extra rows of the purchase invoice.
    const QString left =
        "select string_agg(ftirsip, '' order by ftirsip) || (select count(*) from tblsthar where"
        " sthar_ftirsip in ('1', 'A')) || (select count(*) from tblfatuek where fkod = '2') from tblfatuirs";
    // Every document gets a transport link, so the links that are left can be compared with the
    // documents that are left.
    RunSql(
        "insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) select sube_kodu, 'N1',"
        " k_open_kind(ftirsip), fatirs_no, cari_kodu from tblfatuirs");
    // The e-document is filed under kind 3, though waybill R9 is now of kind A. The deletion has
    // to find it all the same.
    RunSql("insert into tblefatura (sube_kodu, ftirsip, fatirs_no, cari_kodu, zarfid, durum, yedek4) values"
           " (0, '3', 'R9', '120001', 'Z0', 2, 3)");
    CHECK_RAISES(EKorvanWarning, DeleteOldDocuments(Today().addYears(1), true));  // it was an e-waybill
    RunSql("delete from tblefatura");
    DeleteOldDocuments(Today().addYears(1), true);
    // Documents 1 and 2 are left, then one line and one extra row. The waybill has taken its line
    // with it.
    Expect("invoiced waybills", left, "1211");
    Expect("what travelled", "select string_agg(belgetipi, '' order by belgetipi) from tblnakliyebelgelink",
        Value("select string_agg(ftirsip, '' order by ftirsip) from tblfatuirs"));

    // A colleague finishes his invoice once the others are locked.
    RunSql("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, update_kodu) values"
           " (0, '1', 'T1', '120001', '2020-01-01', 'Y')");
    {
        // Static, because the lambda below captures nothing and could not name a local variable
        // otherwise.
        static const db::Login login = NeededSession().Login();
        // The colleague works on a connection of his own, since his change must come from outside
        // the running deletion. The block ends the hook before the next deletion starts.
        const db::ServerCalls calls(6, [] {
            const auto colleague = db::Connect(login);
            colleague->set("k.sube", "0");
            colleague->run("update tblfatuirs set update_kodu = null where fatirs_no = 'T1'");
        });
        CHECK_RAISES(EKorvanWarning, DeleteOldDocuments(Today().addYears(1), false));
    }
    // Kinds 1, 1 and 2, one line and one extra row: the refusal has left no half of the work
    // behind.
    Expect("nothing yet", left, "11211");
    RunSql("delete from tblfatuirs where fatirs_no = 'T1'");

    // What went out as an e-document goes by a right that even administrators are given by name.
    RunSql("insert into tblefatura (sube_kodu, ftirsip, fatirs_no, cari_kodu, zarfid, durum) select sube_kodu, ftirsip,"
           " fatirs_no, cari_kodu, 'Z1', 2 from tblfatuirs where ftirsip = '1' limit 1");
    CHECK_RAISES(EKorvanWarning, DeleteOldDocuments(Today().addYears(1), false));
    Expect("nothing sent", left, "1211");
    // Gives the present user the right to delete in program 145, by which the same call then
    // succeeds.
    RunSql(Sql("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, silme) values"
               " (%1, -1, 1, 145, 'E')",
        NeededSession().User()));
    DeleteOldDocuments(Today().addYears(1), false);
    // Only the purchase invoice is left. The count of lines is still 1: the cleared invoice's line
    // stays in the stock records.
    Expect("all", left, "211");
}

// The lines and accounts of cleared documents stay. No other document may have them as its own.
static void NumbersOfClearedDocuments()
{
    // Gives back the number under which the document was saved, which may differ from the one
    // asked for, or else the error text. One comparison thus covers both outcomes.
    const auto save = [](TAltFat kind, const char* number, const char* customer, double price) {
        TSampleDocument document(kind);
        document.Head(number, customer);
        document.Line("STK-001", 1, price);
        return document.Save() ? QString(document.fat.Ust.FatIrs_No) : document.errors.HataMesajiGetir();
    };
    CHECK(save(afSFat, "F00000000000001", "120001", 800) == "F00000000000001");
    CHECK(save(afSFat, "F00000000000007", "120001", 800) == "F00000000000007");
    CHECK(save(afAFat, "F00000000000001", "320001", 800) == "F00000000000001");
    // A return that comes in by a waybill. Its cost record is marked L and has to keep that mark
    // when the document is gone.
    TSampleDocument returned(afAIrs);
    returned.Head("F00000000000002", "120001");
    returned.fat.Ust.Tipi = ftIade;
    returned.Line("STK-001", 1, 100);
    returned.fat.FGnlKalemler.SonKalem()->STra_IAF = 60;
    CHECK(returned.Save() || returned.Tell());
    const char* kept = "select maliyetturu from tblmaliyethareket where fisno = 'F00000000000002'";
    Expect("a return", kept, "L");
    DeleteOldDocuments(Today().addYears(1), false);
    Expect("cleared", "select count(*) from tblfatuirs where fatirs_no like 'F%'", "0");
    Expect("still a return", kept, "L");

    // The old lines of number 1 still exist, so the invoice moves on to the next number after the
    // highest used one, 7.
    CHECK(save(afSFat, "F00000000000001", "120001", 250) == "F00000000000008");
    TSampleDocument opened;
    // One line, and not two: none of the cleared documents' lines has been taken in.
    CHECK(opened.Load("F00000000000008") && opened.fat.FGnlKalemler.KalemAdedi() == 1);
    // The number of a purchase is the supplier's own and can't be replaced, so this is refused
    // with a reason. The same number from another supplier is no clash.
    CHECK(save(afAFat, "F00000000000001", "320001", 250).contains("dönemsel silme"));
    CHECK(save(afAFat, "F00000000000001", "120002", 250) == "F00000000000001");
    // The accounts of the cleared invoices still count. With VAT of 20 percent, 800 makes 960
    // twice and 250 makes 300, together 2220.
    Expect("what was owed", "select trim_scale(sum(borc)) from tblcahar where cari_kod='120001' and belge_no like 'F%'",
        "2220");
}

// The steps build on each other: the chart and the corrections need the first order and invoice 7,
// the carry-over shortens that order, and Deletions removes both.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 7);
    // STK-001 is there twice, so lines have to be told apart by their line number and not by the
    // goods.
    SaveOrder("1", {{"STK-001", 10}, {"STK-001", 4}, {"STK-002", 2}});
    SaveInvoice("7");
    TMenuUser user;
    Chart(user);
    Corrections(user);
    CarryOver(user);
    BeforeTheUsersDays();
    Deletions(user);
    NumbersOfClearedDocuments();
    // Has to come before the session ends, which it is given. The number of failed checks becomes
    // the exit code.
    TFaturaMainForm::End(*session);
    return failures;
}
