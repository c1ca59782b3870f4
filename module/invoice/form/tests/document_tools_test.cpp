// From the menus of a document: revisions, resale, linked waybills, many lines at once, groups and assortments.
#include "module/core/format/dates.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/dialogs/document/revision_dialog.h"
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/invoice/dialogs/document/waybill_link_form.h"
#include "module/invoice/dialogs/lines/bulk_update_form.h"
#include "module/invoice/dialogs/lines/line_order_form.h"
#include "module/invoice/dialogs/lines/quick_fetch_form.h"
#include "module/invoice/dialogs/views/group_conditions_form.h"
#include "module/invoice/dialogs/views/history_frame.h"
#include "module/invoice/dialogs/views/line_preview.h"
#include "module/invoice/document/conversion/resale.h"
#include "module/invoice/document/links/revisions.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/extras/item_views.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/window_user.h"
#include "module/invoice/lines/customer_prices.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Reads the stored lines of one document in the order of sira and compares them with one string: a
// stock code, then the chosen columns, with commas between lines. A document without lines gives
// an empty string. concat_ws skips nulls, so "null" for columns leaves bare stock codes. The
// filter is the number alone, not the kind, so two kinds that share a number would be mixed.
static void ExpectLines(const char* number, const char* columns, const char* expected)
{
    Expect(number,
        QString(
            "select coalesce(string_agg(concat_ws(' ',stok_kodu,%1),',' order by sira),'') from sthar where fisno='%2'")
            .arg(columns, Padded(number)),
        expected);
}

// Stores a document of two lines without the form. With the defaults it is 5 * 70 less 10 % and 2
// * 180: 315 + 360 = 675, or 810 with 20 % VAT, which is the sum Preview looks for. Tell runs only
// when Save has failed.
static void Save(TAltFat kind, const char* number, const char* customer = "120001", double quantity = 5)
{
    TSampleDocument document(kind);
    document.Head(qPrintable(Padded(number)), customer);
    document.Line("STK-001", quantity, 70, 10);
    document.Line("STK-002", 2, 180);
    CHECK(document.Save() || document.Tell());
}

// Whatever is written to that table fails, until the end of the block.
struct TFailingTable {
    explicit TFailingTable(const char* name) : table(name)
    {
        // "not valid" keeps the server from testing the rows that are there already, so the
        // constraint can be added to a filled table. A later insert or update fails.
        RunAsProgram("alter table " + table + " add constraint broken check (false) not valid");
    }
    ~TFailingTable() { RunAsProgram("alter table " + table + " drop constraint broken"); }
    const QString table;
};

// Makes two revisions of an order by its menu, then walks through the backups. The order of steps
// counts: the two attempts that must leave no trace come first, while the snapshot still describes
// the whole database.
static void Revisions(TTypingUser& user)
{
    WriteSetting("BELGEREVIZYON", "ALTERNATIF", "E");
    Save(afSSip, "S1");
    // Without confirm the note is typed, but OK is never pressed, as when the user gives up.
    const auto revise = [&](const char* note, bool confirm = true) {
        Command<TGnlBelgeRevizyon>(user, "RevizeEdilsin1", [&](TGnlBelgeRevizyon& dialog) {
            dialog.REVACIK->SetText(note);
            if (confirm)
                dialog.btnOk->Click();
        });
    };
    Show(user, afSSip, "S1");
    const TState before = Tables();
    revise("given up", false);
    {
        // In a block of its own, so that the constraint is gone again before the tables are
        // compared and the next revision is made.
        const TFailingTable failing("tblfaturev");
        revise("fails");
    }
    ExpectSame("revisions that were not made", before);
    revise("price");
    revise("term");
    // The predicate is true for the tables left out of the comparison. Two revisions do add rows
    // elsewhere, so just tblstokph and tblcahar are held to the snapshot: a backup must count
    // neither as ordered goods nor as a movement of the account.
    ExpectSame("backups order nothing", before,
        [](const std::string& table) { return table != "tblstokph" && table != "tblcahar"; });
    // Backups are numbered from zero in a series of their own. A leftover update_kodu would show
    // behind the type, so the bare 1 also proves that they were finished.
    Expect("backups",
        "select string_agg(fatirs_no||' '||tipi||coalesce(update_kodu,''),',' order by 1) from sipamas where fatirs_no "
        "like 'REV%'",
        "REV000000000000 1,REV000000000001 1");
    Expect("closed lines", "select string_agg(distinct sthar_htur,'') from sipatra where fisno like 'REV%'", "K");
    // Notes add up: the second revision carries the text of the first above its own.
    Expect("notes", "select revacik from faturev where revno=2",
        QString("\nRev:1 Rev.Tar:%1\nprice\n\nRev:2 Rev.Tar:%1\nterm").arg(DateText(Today())));
    // Starts from the order itself, which is newer than its backups. Two steps back reach the
    // oldest, number 0; two steps forward end at the order again.
    const std::pair<const char*, const char*> steps[] = {{"ncekiSipari1", "REV000000000001"},
        {"ncekiSipari1", "REV000000000000"}, {"SonrakiSipari1", "REV000000000001"},
        {"SonrakiSipari1", "0000000000000S1"}};
    for (const auto& [command, shown] : steps) {
        CHECK(user.Form()->Menus->Run(command));
        ProcessMessages();
        CHECK(user.Form()->Numara->Text() == shown);
    }

    TSampleDocument late(afSSip);  // opened the dialog before the second revision
    CHECK(late.Load("0000000000000S1") && MakeRevision(late.fat, 2, "late").isEmpty());
    // The order and its two backups. The late caller asks for revision 2, which exists by now, and
    // gets an empty answer instead of a fourth document.
    Expect("once", "select count(*) from sipamas", "3");
}

// Sells the goods of one purchase twice, once as an invoice and once as a waybill. P1, F1 and I1
// stay in the database, and Waybills, ManyLines and ResalePrices build on them.
static void Resale(TTypingUser& user)
{
    Run("update tblafatuprm set alistansatisbelge='E'");
    RefreshFatParams();
    Save(afAFat, "P1", "320001");
    // Set after the purchase has been saved, so that it meets the sales alone. It adds 10 to each
    // lamp, which is why the sum below counts 110 where the line says 100.
    Run("update tblstsabitek set b_yedek1=1, f_yedek1=10 where stok_kodu='STK-001'");  // a special tax of sales
    for (const auto& [command, number] : {std::pair{"SatFaturas1", "F1"}, {"Satrsaliyesi1", "I1"}}) {
        Show(user, afAFat, "P1", "320001");
        Command<TGnlFatExt>(user, command, [number](TGnlFatExt& dialog) {
            dialog.Numara->SetText(number);
            // An unknown customer must leave the dialog open with what was typed, so the second
            // click needs just the customer corrected.
            dialog.CariKod->SetText("nobody");
            dialog.TamamBtn->Click();
            CHECK(dialog.ModalResult == mrNone);
            dialog.CariKod->SetText("120001");
            dialog.TamamBtn->Click();
        });
        CHECK(user.Form()->Numara->Text() == Padded(number));
        user.Enter("Kod");
        user.Totals();
        user.Confirm();
        // Prices are those of the sales list, 100 and 250, not the 70 and 180 that were paid. The
        // direction turns from G to C.
        ExpectLines(
            number, "sthar_gckod,trim_scale(sthar_bf),sthar_aciklama", "STK-001 C 100 120001,STK-002 C 250 120001");
    }
    // (5 * 110 + 2 * 250) * 1.2: the 10 % on the lamps were the supplier's
    Expect("owed", "select trim_scale(sum(borc))::text from cahar where cari_kod='120001'", "1260");
    Run("update tblstsabitek set b_yedek1=0, f_yedek1=0 where stok_kodu='STK-001'");
    // One sale, one purchase and one waybill, as ftirsip 1, 2 and 3. An update_kodu left on one of
    // them would stand between the digits.
    Expect("finished", "select string_agg(ftirsip||coalesce(update_kodu,''),'' order by ftirsip) from fatuirs", "123");
    // The purchase has been read twice and must be as it was.
    ExpectLines("P1", "sthar_gckod,trim_scale(sthar_bf)", "STK-001 G 70,STK-002 G 180");
}

// Links the waybills on offer to an invoice, or releases those it has, in the separate window for
// it. What is passed as meanwhile runs after the choice and before OK, so another window can take
// the same waybills first. Whoever passes it expects OK to fail.
static void LinkInProgram(const char* invoice, bool link, const std::function<void()>& meanwhile = {})
{
    InvoiceModule()->OpenModulProgram(NeededSession(), 1, 23);
    ProcessMessages();
    const TRef<TIrsSorFrm> form = dynamic_cast<TIrsSorFrm*>(Screen().ActiveForm());
    form->Type(invoice);
    form->Irsaliyeler->SetFocus();
    (link ? form->Irsaliyeler : form->IrsListe)->SelectAll();
    (link ? form->EkleBtn : form->CikarBtn)->Click();
    if (meanwhile)
        meanwhile();
    form->OKBtn->Click();
    ProcessMessages();
    // The reference becomes empty when the window has closed and gone. After a refusal it still
    // points to the open window, which then has to be freed here.
    CHECK(bool(form) == bool(meanwhile));  // after a failure it stays
    if (form)
        form->Free();
}

static void Waybills(TTypingUser& user)
{
    // One entry for each waybill, I1 before I2: the last two characters of the invoice it is
    // linked to, or a dash.
    const char* const links =
        "select string_agg(coalesce(right(s_yedek1,2),'-'),',' order by fatirs_no) from fatuirs where ftirsip='3'";
    Save(afSIrs, "I2");
    Save(afSFat, "F2");
    // The outer window has chosen both waybills for F1, but the inner one saves them for F2 before
    // it presses OK. Its save must fail as a whole and leave both with F2.
    LinkInProgram("F1", true, [] { LinkInProgram("F2", true); });
    Expect("the first wins", links, "F2,F2");
    LinkInProgram("F2", false);
    Expect("released", links, "-,-");

    // A linked waybill is billed: no run bills it again, and it is free when its invoice goes.
    const auto open = [] {
        QStringList numbers;
        for (const auto& waybill : TSampleInvoicing().Listed())
            numbers += waybill.FATIRS_NO.right(2);
        return numbers.join(',');
    };
    Save(afSFat, "F3");
    LinkInProgram("F3", true);
    CHECK(open().isEmpty());
    // Cancelling the invoice has to clear the links too. Otherwise the waybills would point to an
    // invoice that is gone, and no run would bill them.
    Cancel("0000000000000F3");
    Expect("free again", links, "-,-");
    CHECK(open() == "I1,I2");

    // With this parameter the entry form itself asks for waybills, as soon as the user goes on
    // from the header to the lines.
    Parameter("c_yedek8='E'");
    Show(user, afSFat, "F2");
    With<TIrsSorFrm>(
        user,
        [](TIrsSorFrm& dialog) {
            // Row 1 is the second waybill, I2. That is why the link appears in the second place
            // once the invoice is saved.
            dialog.Irsaliyeler->UserSelect(1);
            dialog.EkleBtn->Click();
            dialog.OKBtn->Click();
        },
        [&] { user.Enter("Kod"); });
    // The choice is held in the form until then. Whoever leaves the invoice unconfirmed has linked
    // nothing.
    Expect("waits for the save", links, "-,-");
    user.Totals();
    user.Confirm();
    Expect("saved", links, "-,F2");
    LinkInProgram("F2", false);
    Parameter("c_yedek8='H'");

    WriteSetting("FATURA", "IRSBAGLAVESIL", "E");
    const char* const goods =
        "select trim_scale(sum(top_cikis_mik))::text from stokph where depo_kodu=1 and stok_kodu='STK-001'";
    // I1, I2, F1 and F2 each took 5 lamps out of the depot, so 20 are booked. Linking both
    // waybills to F2 takes their 10 away, and releasing them books these again.
    Expect("two waybills, two invoices", goods, "20");
    LinkInProgram("F2", true);
    Expect("the invoice moves their goods", goods, "10");
    LinkInProgram("F2", false);
    Expect("they move them again", goods, "20");
    Expect("and are free", links, "-,-");
}

// Fills one new invoice by several dialogs in turn, each working on the lines the one before has
// left. It must run before other purchases are stored, since the fetch dialog is expected to list
// exactly the two lines of P1.
static void ManyLines(TTypingUser& user)
{
    user.Open(1);
    user.Header("M1");
    user.Line("STK-003", "1", "80");
    Command<THizliKalem>(user, "Hzl1", [](THizliKalem& dialog) {
        dialog.xBelgeTipi->UserSelect(5);  // purchase invoices
        dialog.btnNextToTable->Click();
        ProcessMessages();
        TKorvanGrid2& list = *dialog.cxgKalemler;
        CHECK(list.RowCount() == 2);
        list.CheckAll(*list.GetColumnByPropName("SECIM"), true);
        dialog.KorBitButton1->Click();
        static_cast<TComboBox*>(dialog.FindComponent("ComboBox8"))->UserSelect(2);
        dialog.KorBitButton3->Click();
        CHECK(dialog.ModalResult == mrNone);  // the fixed quantity is missing
        // Goes to whatever has the focus. The refusal must therefore have put the user into the
        // field of the missing quantity.
        dialog.Type("3");
        dialog.KorBitButton3->Click();
    });
    const char* const values = "trim_scale(sthar_gcmik),trim_scale(sthar_bf)";
    // The fetched lines follow the typed one and take the prices of the purchase, 70 and 180. They
    // can be read from the table although the invoice has not been confirmed.
    ExpectLines("M1", values, "STK-003 1 80,STK-001 3 70,STK-002 3 180");

    // Whoever may not open purchases reads no prices of suppliers here.
    for (const char* administrator : {"H", "E"}) {
        // The administrator comes last, so the user goes on with full rights. The change is made
        // behind the program's back, hence AskAboutUser.
        Run(QString("update tblkullanp set adminmi='%1' where kullanici_no=1").arg(administrator));
        AskAboutUser();
        auto* dialog = TForm::New<THizliKalem>(nullptr, *user.Form()->GnlFat);
        CHECK(dialog->BuildLineQuery().contains("FTIRSIP = '1'"));
        CHECK(dialog->BuildLineQuery().contains("FTIRSIP = '2'") == (*administrator == 'E'));
        dialog->Free();
    }

    Command<TfrmTopluKalemGuncelleme>(user, "TopluKalemGuncelle", [](TfrmTopluKalemGuncelleme& dialog) {
        dialog.btnSelectAll->Click();
        dialog.cmbGuncellenecekAlan->UserSelect(dialog.cmbGuncellenecekAlan->Items.IndexOf("Fiyat"));
        dialog.Deger->SetText("10");
        dialog.tbKalemlereYansit->Click();
        // Undo works on the chosen lines. The first alone is still chosen, so it goes from 80 to
        // 88 and back, while the others keep their 10 %: 70 becomes 77 and 180 becomes 198.
        dialog.Update.Lines[1]->Secim = dialog.Update.Lines[2]->Secim = false;
        dialog.tbGeriAl->Click();
        dialog.tbKaydet->Click();
    });
    ExpectLines("M1", values, "STK-003 1 80,STK-001 3 77,STK-002 3 198");

    Command<TfrmKalemSira>(user, "KalemSraDeitir1", [](TfrmKalemSira& dialog) {
        // There are three lines, so place 4 does not exist and the dialog stays open.
        dialog.Type("4\n");
        CHECK(dialog.ModalResult == mrNone);
        dialog.edtSira->SetText("2");
        dialog.btntamam->Click();
    });
    CHECK(Value("select string_agg(stok_kodu,',' order by sira) from sthar where fisno like '%M1'")
        != "STK-003,STK-001,STK-002");
}

// Of a saved document. 0: it was refused.
static size_t StatementsOfBulkUpdate(TTypingUser& user, TAltFat kind, int lines, const char* member, const char* value)
{
    // Counts over all calls, so that each one gets a number of its own: B1, B2 and so on.
    static int documents = 0;
    const QByteArray number = 'B' + QByteArray::number(++documents);
    TSampleDocument document(kind);
    document.Head(qPrintable(Padded(number)), kind == afAFat ? "320001" : "120001");
    TUstBilgiler& header = document.fat.Ust;
    header.FiyatTarihi = header.DovBazTar = header.Siparis_Test = header.Tarih;
    for (int i = 0; i < lines; i++)
        document.Line(qPrintable(QString("STK-00%1").arg(i % 3 + 1)), 2, 10);
    CHECK(document.Save() || document.Tell());
    TGnlFatFrm& form = Show(user, kind, number, qPrintable(QString(document.fat.Ust.Cari.Kod)));
    form.SayfaKontrol->SelectPage(form.KalemTS);
    ProcessMessages();
    // Listens from here on, after the form has been shown and the pending messages are done.
    // Loading the document would otherwise be counted as part of the update.
    const db::ServerCalls heard;
    Command<TfrmTopluKalemGuncelleme>(user, "TopluKalemGuncelle", [&](TfrmTopluKalemGuncelleme& dialog) {
        dialog.btnSelectAll->Click();
        dialog.Update.Apply(member, TBulkMethod::Set, value);
        dialog.tbKaydet->Click();
    });
    // A refused update leaves the form unchanged. This is what tells it from one that was made,
    // since it too may have asked the server something.
    return form.FDegistirildi ? heard.texts.size() : 0;
}

// The number of statements must not grow with the number of lines: twelve lines may need no more
// than two. This holds for a price, a quantity and a depot, and for several kinds of documents.
static void BulkStatements(TTypingUser& user)
{
    Save(afAFat, "P9", "320001", 500);
    // Leaves 1000 pieces free of each stock that has a balance, enough for the small quantities
    // below. The next statement does the same for depot 2, where the lines of the waybill are
    // moved.
    Run("update tblstokph set top_giris_mik=top_cikis_mik+1000");
    Run("insert into tblstokph (sube_kodu,depo_kodu,stok_kodu,top_giris_mik,top_cikis_mik) select 0,2,stok_kodu,1000,0 "
        "from stsabit where stok_kodu like 'STK-00%' on conflict do nothing");
    Parameter("eksi_bakiye_gosterim='E',ekside_cikma='E'");
    const std::tuple<TAltFat, const char*, const char*> cases[] = {{afSFat, "FFiyat", "11"}, {afSFat, "FMiktar", "3"},
        {afSIrs, "FDepoKodu", "2"}, {afSSip, "FFiyat", "11"}, {afAFat, "FMiktar", "1"}};
    for (const auto& [kind, member, value] : cases) {
        const size_t few = StatementsOfBulkUpdate(user, kind, 2, member, value),
                     many = StatementsOfBulkUpdate(user, kind, 12, member, value);
        // Zero for many lines is a refusal and fails as well. Should the small document alone be
        // refused, few is zero and many is greater, so that does not slip through either.
        if (!many || many > few)
            std::printf("kind %d, %s: %zu statements, %zu for two lines\n", kind, member, many, few), failures++;
    }
    // The other side of the same check: 5000 pieces of a stock that had 1000 free are refused.
    CHECK(StatementsOfBulkUpdate(user, afSFat, 2, "FMiktar", "5000") == 0);  // more than there is
    Parameter("eksi_bakiye_gosterim='H',ekside_cikma='H'");
}

// Prices in foreign currency come at the day's rate; a return is sold on at purchase prices.
static void ResalePrices()
{
    // The list price becomes 10 in currency 1. At the rate of 40 set next, the line must show 400,
    // and keep the 10 beside it.
    Run("update tblstokfiat set fiyat1=10,fiyatdoviztipi=1 where stokkodu='STK-002' and a_s='S'");
    Run("update doviz set dov_alis=40,dov_satis=40,eff_alis=40,eff_satis=40");
    Run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) select stok_kodu,'A',"
        "'2021-01-01',-1,61,0,1 from stsabit where stok_kodu in ('STK-001','STK-002')");
    // Discounts and extra sums of the purchase must not reach the customer. He has 2 % of his own,
    // so each resale is expected to end with 0, 2 and 0 instead of 100, 10 and 5.
    Run("update tblfatuirs set fat_altm1=100,gen_isk1o=10 where fatirs_no like '%P1'");  // between him and us
    Run("update tblsthar set sthar_satisk=5 where fisno like '%P1'");
    Run("update tblcasabit set iskonto_orani=2 where cari_kod='120001'");
    for (const auto& [number, expected] :
        {std::pair{"R1", "STK-001 100 0 0,STK-002 400 1 10"}, {"R2", "STK-001 61 0 0,STK-002 61 0 0"}}) {
        TSampleDocument purchase(afAFat);
        CHECK(purchase.Load("0000000000000P1"));
        TDocumentCopy copy{.number = Padded(number), .customer = "120001"};
        CHECK(SatisBelgesiOlustur(purchase.fat, afSFat, copy) || purchase.Tell());
        ExpectLines(number, "trim_scale(sthar_bf),sthar_dovtip,trim_scale(sthar_dovfiat)", expected);
        Expect("the customer's terms",
            QString("select concat_ws(' ',trim_scale(fat_altm1),trim_scale(gen_isk1o),trim_scale(sat_iskt)) from "
                    "tblfatuirs where fatirs_no='%1'")
                .arg(Padded(number)),
            "0 2 0");
        // Turns the purchase into a return after the first round. The second round sells the same
        // lines at 61, the price of the purchase list, and without currency.
        Run("update tblfatuirs set tipi=4 where fatirs_no like '%P1'");
    }
}

// A supplier charged 10 % VAT for a lamp at 50, in one way or another. It is sold for 100 and 20 %, and goes back to
// him for 61 and his 10 %.
static void ResaleVat()
{
    Run("update tblstsabit set alis_kdv_kodu=10, kdv_orani=20 where stok_kodu='STK-001'");
    // Takes back the 2 % that ResalePrices gave him. With them the total would not be 120.
    Run("update tblcasabit set iskonto_orani=0 where cari_kod='120001'");
    Parameter("c_yedek12='2'");  // totals are rounded to tens
    // Each row changes the purchase between its lines and its save. The first four differ in how
    // the VAT or the rounding was written down, yet the sale must be the same: 100 and 20 % are
    // 120. The last is a return, where 61 and 10 % are 67.1.
    const struct {
        const char* what;
        void (*terms)(TGnlFat&);
        const char* expected;
    } cases[] = {{"beside the price", [](TGnlFat&) {}, "100 20 120"},
        {"as a part of the cost", [](TGnlFat& purchase) { purchase.Prm.KDVEKLENSIN = 'E'; }, "100 20 120"},
        {"in the price", [](TGnlFat& purchase) { purchase.Ust.KDV_Dahilmi = true; }, "100 20 120"},
        {"rounded", [](TGnlFat& purchase) { purchase.Prm.Yuvarlama = 2, purchase.Ust.Yuvarlama = 5; }, "100 20 120"},
        {"of a return",
            [](TGnlFat& purchase) {
                purchase.Ust.Tipi = ftIade;
                purchase.FGnlKalemler.IlkKalem()->STra_IAF = 50;
            },
            "61 10 67.1"}};
    for (char letter = 'A'; const auto& each : cases) {
        // The letter moves on in the second name, after the first has used it, so a purchase and
        // its sale share one: V...A is sold as Y...A.
        const QString bought = "V0000000000000" + QString(letter), sold = "Y0000000000000" + QString(letter++);
        // The sale is made from a second object that loads the purchase again. It sees what was
        // stored, and nothing that only the first object knew.
        TSampleDocument purchase(afAFat), opened(afAFat);
        purchase.Head(qPrintable(bought), "320001");
        purchase.Line("STK-001", 1, 50);
        each.terms(purchase.fat);
        CHECK(purchase.Save() || purchase.Tell());
        TDocumentCopy copy{.number = sold, .customer = "120001"};
        CHECK((opened.Load(qPrintable(bought)) && SatisBelgesiOlustur(opened.fat, afSFat, copy)) || opened.Tell());
        Expect(each.what,
            Sql("select concat_ws(' ', trim_scale(sthar_bf), trim_scale(sthar_kdv), trim_scale(geneltoplam)) from"
                " tblsthar join tblfatuirs on fatirs_no=fisno and ftirsip=sthar_ftirsip where fisno=%1",
                sold),
            each.expected);
    }
    Parameter("c_yedek12='1'");
}

// What stands against another number or customer. The dialog stays, and the user is in the field that is meant.
static void KeyRefusals(TTypingUser& user)
{
    Save(afSFat, "K1");
    // The states build on each other, so the order of rows matters. The row put into tblearsiv for
    // K2 is later moved to K1, and K3 is free for the last case because an earlier row has emptied
    // tblefatura. A message of 0 means that the text is looked for instead.
    const struct {
        const char* state;
        TGnlFatIslem operation;
        const char *number, *customer;
        int message;
        const char* text = "";
    } cases[] = {{"select 1", fiNoDegis, "K1", "120001", 4046}, {"select 1", fiKopyala, "K2", "nobody", 3179},
        {"insert into tblearsiv (sube_kodu,ftirsip,fatirs_no) values (0,'1','0000000000000K2')", fiKopyala, "K2",
            "120001", 4026},
        {"with refused as (insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu,uuid)"
         " values (0,'1','0000000000000K3','120001','REFUSED'))"
         " insert into tblefatyanit (yanitid,refzarfid,durum) values ('ANSWER','REFUSED',1)",
            fiKopyala, "K3", "120001", 21920},
        {"update tblearsiv set fatirs_no='0000000000000K1'", fiKodDegis, "K1", "120002", 4063},
        {"insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu) values (0,'1','0000000000000K1','120001')",
            fiKodDegis, "K1", "120002", 5319},
        {"with a as (delete from tblearsiv), b as (delete from tblefatura) update tblcasabit set dovizlimi='E',"
         "doviz_tipi=1 where cari_kod='120002'",
            fiKodDegis, "K1", "120002", 1866},
        {"update tblefatprm set efatenteg='E', birimkod='GIB'", fiKopyala, "GIB000000000001", "120001", 0,
            "Bu Seri EFatura Carileri"},
        {"with a as (update tblefatprm set efatenteg='H'), b as (update tblearsivprm set earsiventeg='E', "
         "birimkod='GIB', belgekont=2)"
         " insert into tblearsiv (sube_kodu,ftirsip,fatirs_no) values (0,'1','GIB000000000001')",
            fiKopyala, "GIB000000000003", "120001", 0, "GIB000000000002"},
        {"with a as (update tblearsivprm set earsiventeg='H') update tblcasabit set c_yedek1='B' where "
         "cari_kod='120002'",
            fiKopyala, "K3", "120002", 3293}};
    Parameter("doviz_takip='E'");
    for (const auto& each : cases) {
        Run(each.state);
        // The states are written straight to the tables. Without these two calls the dialog would
        // judge by parameters that were read for an earlier case.
        ForgetParamQueries();
        RefreshFatParams();
        TGnlFatFrm& form = Show(user, afSFat, "K1");
        form.GnlFat->KalemleriGetir(false);
        // The dialog is made here and not by a menu command, because each row names the operation
        // it is opened for.
        With<TGnlFatExt>(
            user,
            [&](TGnlFatExt& dialog) {
                dialog.Numara->SetText(each.number);
                dialog.CariKod->SetText(each.customer);
                dialog.TamamBtn->Click();
                CHECK(dialog.ModalResult == mrNone);
            },
            [&] { TForm::New<TGnlFatExt>(&form, *form.GnlFat, each.operation)->ShowModal(); });
        if (!user.told.join(' ').contains(each.message ? GetModuleMessageText(each.message, 1) : each.text))
            std::printf("%d was not told: %s\n", each.message, qPrintable(user.told.join(' '))), failures++;
    }
    // The last case blocked customer 120002, whom later parts need again.
    Run("update tblcasabit set c_yedek1=null");
}

// The customer stays, and his goods go to somebody else, as far as the entry form would let them.
static void DeliveredElsewhere(TTypingUser& user)
{
    Save(afSFat, "D1");
    Parameter("farkli_teslim_yeri='E'");
    // The first two rows are a pair: the same receiver is refused while he is blocked, and taken
    // as soon as he is not. The third is refused for his isletme_kodu.
    const struct {
        const char *state, *receiver;
        int message;  // 0: he gets them
    } cases[] = {{"update tblcasabit set c_yedek1='B' where cari_kod='120002'", "120002", 2348},
        {"update tblcasabit set c_yedek1=null where cari_kod='120002'", "120002", 0},
        {"update tblcasabit set isletme_kodu=-3 where cari_kod='320001'", "320001", 5311}};
    for (const auto& each : cases) {
        Run(each.state);
        if (each.message == 5311)  // each belongs to the customer who pays for him
            WriteSetting("CARI", "TESLIMCARIGOSTERME", "1");
        TGnlFatFrm& form = Show(user, afSFat, "D1");
        form.GnlFat->KalemleriGetir(false);
        With<TGnlFatExt>(
            user,
            [&](TGnlFatExt& dialog) {
                dialog.Click(*dialog.chbTeslimCariDegissin);
                dialog.edtTesKod->SetText(each.receiver);
                dialog.Click(*dialog.TamamBtn);
                CHECK((dialog.ModalResult == mrOk) == !each.message);
            },
            [&] { TForm::New<TGnlFatExt>(&form, *form.GnlFat, fiKodDegis)->ShowModal(); });
        if (each.message && !user.told.join(' ').contains(GetModuleMessageText(each.message, 1)))
            std::printf("%d was not told: %s\n", each.message, qPrintable(user.told.join(' '))), failures++;
    }
    // The invoice keeps its customer, and the receiver stands beside him. It is still the one from
    // the second row, so the refusal that came after has changed nothing.
    Expect("receiver", "select cari_kodu||' '||cari_kod2 from tblfatuirs where fatirs_no like '%D1'", "120001 120002");
    Run("update tblcasabit set isletme_kodu=1 where isletme_kodu=-3");
    RemoveSetting("CARI", "TESLIMCARIGOSTERME");
    Parameter("farkli_teslim_yeri='H'");
}

// Another number, for the document or its copy, is typed as that of a new one: short, or as the paper has it.
static void TypedNumbers(TTypingUser& user)
{
    // A short number is put in capitals and filled with zeros: abc7 becomes ABC000000000007. A
    // long one loses its year: ABC2026000000251 becomes ABC000000000251. On documents of suppliers
    // the long form is kept as well. Rows depend on earlier ones: the first renames N1 to the
    // number that the next three start from, and the fourth renames it away.
    const struct {
        TAltFat kind;
        const char *stored, *customer;
        TGnlFatIslem operation;
        const char *typed, *number, *official;  // an empty one: whatever follows from the number
    } cases[] = {{afSFat, "N1", "120001", fiNoDegis, "abc7", "ABC000000000007", ""},
        {afSFat, "ABC000000000007", "120001", fiKopyala, "ABC8", "ABC000000000008", ""},
        {afSFat, "ABC000000000007", "120001", fiKopyala, "ABC2026000000251", "ABC000000000251", ""},
        {afSFat, "ABC000000000007", "120001", fiNoDegis, "ABC2026000000252", "ABC000000000252", ""},
        {afSIrs, "N1", "120001", fiNoDegis, "ABI2026000000251", "ABI000000000251", ""},
        {afAFat, "N1", "320001", fiNoDegis, "EGE2026000000124", "EGE000000000124", "EGE2026000000124"},
        {afAFat, "EGE000000000124", "320001", fiKopyala, "EGE2026000000125", "EGE000000000125", "EGE2026000000125"},
        {afAIrs, "N1", "320001", fiNoDegis, "EGI2026000000126", "EGI000000000126", "EGI2026000000126"}};
    for (const auto& each : cases) {
        // Rows with another stored number use a document that an earlier row has left behind.
        if (!qstrcmp(each.stored, "N1"))
            Save(each.kind, each.stored, each.customer);
        TGnlFatFrm& form = Show(user, each.kind, each.stored, each.customer);
        form.GnlFat->KalemleriGetir(false);
        With<TGnlFatExt>(
            user,
            [&](TGnlFatExt& dialog) {
                // The number is selected and typed over key by key, since what is tested is the
                // way the field takes typing, not a text set from outside.
                dialog.FocusControl(dialog.Numara);
                dialog.Numara->SelectAll();
                dialog.Type(each.typed);
                dialog.Click(*dialog.TamamBtn);
                CHECK(dialog.ModalResult == mrOk);
            },
            [&] { TForm::New<TGnlFatExt>(&form, *form.GnlFat, each.operation)->ShowModal(); });
        Expect(each.typed,
            QString("select string_agg(case '%2' when '' then '' else gib_fatirs_no end, ',') from fatuirs where"
                    " fatirs_no='%1' and ftirsip='%3'")
                .arg(each.number, each.official, QChar(AltFatKod[each.kind])),
            each.official);
    }
}

// An invoice goes to a customer who takes e-invoices, back to one who does not, and is copied for the first: each time
// it gets the next number of the series that is his.
static void SeriesOfCustomer(TTypingUser& user)
{
    // Collects what the customer has in the two series. One result each time also proves that a
    // renamed invoice has left him and was not copied.
    const QString stored = "select string_agg(fatirs_no||' '||gib_fatirs_no, ',') from tblfatuirs where"
                           " left(fatirs_no, 3) in ('KRV', 'ARS') and cari_kodu = '%1'";
    Run("with a as (update tblefatprm set efatenteg='E', birimkod='KRV') update tblearsivprm set earsiventeg='E',"
        " birimkod='ARS'");
    Run("update tblcasabit set vergi_numarasi=case cari_kod when '120001' then '1111111111' else '2222222222' end,"
        " dovizlimi='H', doviz_tipi=0 where cari_kod in ('120001', '120002')");
    Run("update tblsubeler set vno='9999999999' where sube_kodu=0");
    // Customer 120001 and the branch itself are on the list of those who take e-invoices, and
    // 120002 is not. So KRV is the series for the one and ARS for the other.
    Run("insert into tblefatcari (identifier,alias,tarih) values ('1111111111','pk','2020-02-01'),"
        " ('9999999999','pk','2020-02-01')");
    ForgetParamQueries();
    RefreshFatParams();
    Save(afSFat, "ARS000000000007", "120002");
    const QString year = QString::number(Today().date().year());
    // Each round starts from the result of the one before. ARS 7 becomes KRV 1 and then ARS 8,
    // although 7 is free again by then; the copy gets KRV 2, although KRV 1 was renamed.
    for (const auto& [of, from, operation, customer, number] :
        {std::tuple{"ARS000000000007", "120002", fiKodDegis, "120001", "KRV000000000001"},
            {"KRV000000000001", "120001", fiKodDegis, "120002", "ARS000000000008"},
            {"ARS000000000008", "120002", fiKopyala, "120001", "KRV000000000002"}}) {  // no series begins again
        TGnlFatFrm& form = Show(user, afSFat, of, from);
        form.GnlFat->KalemleriGetir(false);
        With<TGnlFatExt>(
            user,
            [&](TGnlFatExt& dialog) {
                dialog.CariKod->SetFocus();
                dialog.CariKod->SetText(customer);
                dialog.Click(*dialog.TamamBtn);
                CHECK(dialog.ModalResult == mrOk);
            },
            [&] { TForm::New<TGnlFatExt>(&form, *form.GnlFat, operation)->ShowModal(); });
        // The long form puts the year between the series and the last nine digits: in 2026,
        // KRV000000000001 is KRV2026000000001.
        Expect(number, stored.arg(customer),
            QString("%1 %2").arg(number, QString(number).left(3) + year + QString(number).right(9)));
    }

    // So it is while it is being typed, with its lines.
    user.Open(1);
    user.Header("ARS9", "120002");
    user.Line("STK-001", "1", "10");
    // Back to the header after a line has been entered. The change of customer has to reach the
    // number and the line as well.
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    user.Enter("CariKod", "120001\n");
    user.Enter("Kod");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    // The number is not known beforehand, so the invoice is found by its total: one lamp at 10
    // with 20 % VAT is 12. The line must name the new customer too.
    Expect("the document that is being typed",
        "select left(fatirs_no, 3) || ' ' || (select sthar_aciklama from sthar where fisno = fatirs_no) from tblfatuirs"
        " where geneltoplam = 12",
        "KRV 120001");
}

// Somebody else has taken the offered number meanwhile. It stays the same document, whose header may be corrected.
static void NumberTakenMeanwhile(TTypingUser& user)
{
    // KeyRefusals has left this customer with a foreign currency, which would stand in the way of
    // an ordinary invoice.
    Run("update tblcasabit set dovizlimi = 'H', doviz_tipi = 0 where cari_kod = '120002'");
    user.Open(1);
    user.Form()->Type("\n");
    const QByteArray offered = user.Form()->Numara->Text().toUtf8();
    user.Enter("CariKod", "120001\n");
    // Stored past the form, while the user still has the same number on his screen.
    Save(afSFat, offered.constData(), "120001");
    user.Line("STK-001", "3", "10");
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    user.Enter("CariKod", "120002\n");
    user.Enter("Kod");
    // He is told that the number has been used. He must not be asked about deleting, as the
    // document under that number belongs to somebody else.
    CHECK(user.told.join(' ').contains("kullanılmış") && !user.told.join(' ').contains("silinsin"));
    user.Totals();
    user.Confirm();
    // Looks for the first invoice behind the offered number. Its customer is the corrected one, so
    // the change of header and the change of number have both been saved.
    Expect("it has the next one",
        "select cari_kodu from tblfatuirs where geneltoplam > 0 and ftirsip = '1' and fatirs_no > "
        "'" + offered
            + "' order by fatirs_no limit 1",
        "120002");
}

// Two groups meet on a line, and give 10 % and 5 % in the same place.
static void GroupPolicies()
{
    TSampleDocument document;
    document.First();
    TGnlKalem& line = *document.fat.FGnlKalemler.GetKalem(1);
    TGroupConditions groups(2);
    for (TGrupKosulInfo& group : groups) {
        group.KosDet.DetayRangeIskonto.Varmi = true;
        group.KosDet.DetayRangeIskonto.HangiIsk = 2;
        group.Discounted = {&line};
        group.IskOran = &group == &groups[0] ? 10 : 5;
    }
    // B takes the greater, K the smaller, T the sum and S the last. T stands twice in a row: a
    // second run must find 15 again and not add to what the first has written.
    for (const auto& [policy, expected] : {std::pair{'B', 10}, {'K', 5}, {'T', 15}, {'T', 15}, {'S', 5}}) {
        document.fat.Prm.GRPKOSISKPOLITIKA = policy;
        WriteGroupDiscounts(document.fat, groups);
        CHECK(line.STra_SatIsk2 == expected);
    }
}

// A parcel and its contents move as one, and nothing may come between them. Each case opens a new
// form on the same list and expects the old order at the start, so dragging must not touch the
// list itself.
static void Dragging()
{
    TKalemListesi lines;
    for (const char* stock : {"A", "P", "p", "B", "C"}) {  // P is a parcel that holds p
        TGnlKalem& line = *lines.emplace_back(new TGnlKalem);
        line.STra_KOD = stock;
        line.Koli_Inc = *stock == 'p';
    }
    // A dropped on P lands behind p. P takes p along to the end. C and P, chosen in that order,
    // still arrive as P, p, C, the order they had. Dragging p alone, or B in between P and p,
    // changes nothing.
    const struct {
        std::vector<int> chosen;
        int to;
        const char* expected;
    } cases[] = {{{0}, 1, "PpABC"}, {{1}, 4, "ABCPp"}, {{4, 1}, 0, "PpCAB"}, {{2}, 0, "APpBC"}, {{3}, 2, "APpBC"}};
    for (const auto& [chosen, to, expected] : cases) {
        auto* form = TForm::New<TfrmKalemleriSirala>(nullptr, lines);
        form->cxGridKalem->ClearSelection();
        for (const int row : chosen)
            form->cxGridKalem->Select(row, true);
        form->cxGridKalem->OnRowMoved(form->cxGridKalem, chosen[0], to);
        QString order;
        for (const TGnlKalem* line : form->Lines())
            order += line->STra_KOD;
        CHECK(order == expected);
        form->Free();
    }
}

// Applies single bulk changes to three lines at 100, 250 and 80, of which the second is 10 in
// foreign currency. The column shown is often not the one that was changed, so that the values
// that follow from it are tested too.
static void BulkRules()
{
    using enum TBulkMethod;
    TSampleDocument document;
    document.First();
    TGnlKalem& foreign = *document.fat.FGnlKalemler.GetKalem(1);
    foreign.STra_DOVTIP = 1;
    foreign.STra_DOVFIAT = 10;  // at 25
    // Twice the price of 250 is 500, and at 25 that is 20 in currency. Adding 2 to the currency
    // price gives 12 and so 300, while the lines without currency stay at 100 and 80. VAT of 100
    // is the last value that is accepted.
    const struct {
        const char* member;
        TBulkMethod method;
        QString value;
        const char* shown;
        const char* expected;  // null: refused
    } cases[] = {{"FFiyat", LowerPercent, "10", "FFiyat", "90 225 72"},
        {"FFiyat", Multiply, "2", "FDovFiyat", "0 20 0"}, {"FDovFiyat", Add, "2", "FFiyat", "100 300 80"},
        {"FDovTip", Set, "0", "FDovFiyat", "0 0 0"},
        {"FVadeTarihi", Set, DateText(Today().addDays(-10)), "FVadeGunu", "-10 -10 -10"},
        {"FKDVOrani", Set, "100", "FKDVOrani", "100 100 100"}, {"FKDVOrani", Set, "100,5"}, {"FFiyat", Divide, "0"},
        {"FFiyat", Add, "x"}, {"FIsk[1]", Add, "95"}, {"FDepoKodu", Set, "77"}, {"FProjeKodu", Set, "' or ''='"},
        {"FDovTip", Set, "99"}, {"FSipTesTarih", Set, "31.02.2026"}};
    for (const auto& each : cases) {
        // Made anew for each case, from a document that is not written to here. No case sees the
        // changes of another.
        TBulkUpdate update(document.fat);
        for (const auto& line : update.Lines)
            line->Secim = true;
        QStringList found;
        try {
            update.Apply(each.member, each.method, each.value);
            for (const TGridField& column : GridFieldsOf(update.Lines[0].get()))
                for (const auto& line : update.Lines)
                    if (each.shown && QString(column.name) == each.shown)
                        found += column.get(line.get()).toString();
            // Reached when nothing was thrown, so a row that should have been refused fails here.
            CHECK(each.expected);
        } catch (const EKorvanWarning&) {
            // A refusal is complete: not even the lines that would have been fine may count as
            // changed.
            CHECK(update.Changed().empty());
        }
        if (found.join(' ') != QString(each.expected))
            std::printf("%s %s: %s\n", each.member, qPrintable(each.value), qPrintable(found.join(' '))), failures++;
    }
    TBulkUpdate update(document.fat);
    update.Lines[1]->Secim = true;
    update.Apply("FFiyat", Set, "300");
    update.Changed()[0].PutInto(foreign);
    // 300 was typed in lira and has to stay. At the old rate it was 12 in currency; at 30 it is
    // 10, so the currency price follows.
    GiveRates(document.fat, foreign, 1, [](int) { return 30; });  // on another day
    CHECK(foreign.STra_BF == 300 && foreign.STra_DOVFIAT == 10);
}

// Takes one invoice through the conditions of a group: new, run twice, enlarged after it was
// saved, and made smaller. Each run has to replace what the last one gave. G1 is kept for the
// history in Preview.
static void Groups(TTypingUser& user)
{
    Run("update tblstsabit set kod_5='OFIS' where stok_kodu in ('STK-001','STK-002')");
    Parameter("c_yedek16='E',mal_fazlasi_iskonto='E',kosgrupuygulamayeri='3',grpkosmalfbag='E'");
    user.Open(1);
    user.Header("G1");
    user.Enter("Kosul_Kodu", "OFISGRP\n");
    user.Line("STK-001", "15", "100");
    user.Line("STK-002", "6", "250");
    Command<TfrmKosGrp>(user, "GrupKoullarnaltr1", [](TfrmKosGrp& dialog) {
        // Both stocks were put into the group above, so one offer covers the two lines.
        CHECK(dialog.Offered.size() == 1);
        dialog.Key(VK_SPACE);
        dialog.tbTumKaydet->Click();
        dialog.btnTamam->Click();
    });
    // 21 pieces earn two, 3,000 lira 3 %
    const char* const values = "trim_scale(sthar_gcmik),trim_scale(sthar_malfisk),trim_scale(sthar_satisk2)";
    const char* const earned = "STK-001 15 0 3,STK-002 6 0 3,STK-003 2 2 0";
    ExpectLines("G1", values, earned);
    Command<TfrmKosGrp>(user, "GrupKoullarnaltr1", [](TfrmKosGrp& dialog) {  // a second run gives nothing more
        dialog.Key(VK_SPACE);
        dialog.tbTumKaydet->Click();
        dialog.btnTamam->Click();
    });
    user.Totals();
    user.Confirm();
    ExpectLines("G1", values, earned);
    // 3,000 less 3 % is 2,910, and with 20 % VAT 3,492. The free pieces add nothing to it.
    Expect("saved", "select trim_scale(geneltoplam)||coalesce(update_kodu,'') from fatuirs where fatirs_no like '%G1'",
        "3492");
    Expect("relations", "select string_agg(tip||update_kodu,',') from fatkalemiliski where tip<>'K'", "MX");

    // Saved, and corrected to 36 pieces and 6,750 lira: a third piece and 6 %.
    Show(user, afSFat, "G1");
    user.Enter("Kod");
    user.Form()->StartNewLine();
    user.Line("STK-002", "15", "250");
    Command<TfrmKosGrp>(user, "GrupKoullarnaltr1", [](TfrmKosGrp& dialog) {
        dialog.Key(VK_SPACE);
        dialog.tbTumKaydet->Click();
        dialog.btnTamam->Click();
    });
    // G1 is a saved document now, so its rows keep the old state until it is confirmed. At the
    // first run it was new, and its lines could be read at once.
    ExpectLines("G1", values, earned);
    user.Totals();
    user.Confirm();
    ExpectLines("G1", values, "STK-001 15 0 6,STK-002 6 0 6,STK-003 2 2 0,STK-002 15 0 6,STK-003 1 1 0");

    // Of the 36 pieces 16 are left: the second run gives back what they no longer earn.
    TGnlFatFrm& less = Show(user, afSFat, "G1");
    user.Enter("Kod");
    // The first line goes down to 10 pieces. The fourth, the 15 added later, is deleted with F7,
    // so its quantity here is not used. 10 and 6 are left, worth 2,500: one free piece and 3 %.
    for (const auto& [line, quantity] : {std::pair{0, "10\n"}, {3, "0\n"}}) {
        less.Event([&] { less.KalemGetir(line, true); });
        if (line)
            less.Key(VK_F7);
        else
            user.Enter("Miktar", quantity);
        user.Enter("Kod");
    }
    // Nothing is marked with the space bar this time. The group has been given before, and it is
    // worked out again all the same.
    Command<TfrmKosGrp>(user, "GrupKoullarnaltr1", [](TfrmKosGrp& dialog) {
        dialog.tbTumKaydet->Click();
        dialog.btnTamam->Click();
    });
    user.Totals();
    user.Confirm();
    ExpectLines("G1", values, "STK-001 10 0 3,STK-002 6 0 3,STK-003 1 1 0");
    Parameter("c_yedek16='H'");
}

static void Preview(TTypingUser& user)
{
    WriteSetting("FATURA", "ASORTISAHA", "2");
    WriteSetting("FATURA", "ASORTIGRID2", "E");
    // A name with markup in it has to appear in the page as text and not as a tag.
    Run("update tblstsabit set stok_adi='<b>Lamba' where stok_kodu='STK-001'");
    TGnlFatFrm& form = Show(user, afSFat, "F2");
    user.Enter("Kod");
    ProcessMessages();
    TKorWebBrowser& page = *form.ItemViews->fFRM->nwbKalemler;
    CHECK(page.Given().contains("&lt;b&gt;Lamba") && page.Given().contains("810,00"));
    // Neither a place outside the two lines, nor an unknown command, nor a foreign address may do
    // anything: no line becomes active, and none is lost.
    for (const char* link : {"7", "-1$Edit", "9$Delete", "0$Select", "http://example.com"})
        CHECK(!page.UserNavigate(link) && !form.FAktifKalem && form.KalemSayisi() == 2);
    // Places count from zero, so this opens the second line.
    page.UserNavigate("about:1");
    CHECK(form.Kod->Text() == "STK-002");
    page.UserNavigate("0$Delete");
    // The page is written again with the messages that follow. Before that it could still show the
    // deleted line.
    ProcessMessages();
    CHECK(form.KalemSayisi() == 1 && !page.Given().contains("Lamba"));
    ExpectLines("F2", "null", "STK-001,STK-002");  // until it is confirmed

    auto* history = new TfrHistory(&form);
    history->ShowStokInfo("STK-002", {}, form.GnlFat->Ust, true);
    QStringList listed;
    // Starts behind the heading in row 0.
    for (int row = 1; row < history->FaturaListesi->RowCount(); row++)
        listed += history->FaturaListesi->Cells(2, row).right(2);
    // F2 sells the same stock, but it is the document on the screen and is not listed in its own
    // history.
    CHECK(listed.join(',') == "G1,F1");
    form.CloseForm();
}

// Works out from loose lines how many whole sets they make, for each colour or for the assortment
// as a whole.
static void Sets()
{
    TSampleDocument document;
    for (const auto& [variant, quantity] : {std::pair{"AYK-LCV-41", 7}, {"AYK-LCV-40", 3}, {"AYK-BYZ-40", 2}}) {
        TGnlKalem& line = *document.fat.FGnlKalemler.KlmList().emplace_back(new TGnlKalem);
        line.STra_KOD = "AYK-001";
        line.Yapkod = variant;
        // The code of the assortment may be in either of two fields. One line has it in the first
        // and the others in the second, and they must still come together.
        if (quantity == 7)  // as it was typed
            line.AsortiKod = "DORTLU";
        else
            line.Ekalan1 = "DORTLU";
        line.STra_GCMIK = quantity;
    }
    QStringList found;
    for (const TViewMaster& group : GroupByAssortment(document.fat.FGnlKalemler, vtAssort2))
        found += QString("%1 %2 %3").arg(group.DegerKod).arg(group.SetQuantity).arg(group.TotalQuantity);
    // Of LCV there are 3 and 7 pieces. With two of size 41 in a set, 7 are enough for three, and
    // the 3 of size 40 for three as well; the odd piece counts in the total of 10 alone.
    CHECK(found.join(',') == "BYZ 2 2,LCV 3 10");  // a set has two of size 41
    CHECK(GroupByAssortment(document.fat.FGnlKalemler, vtAssort).size() == 1);
}

// Runs everything on one database and in one session, and returns the number of failures, so zero
// is success. The database is declared first and so outlives the session and the user that work on
// it.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    TTypingUser user{*session};
    const TPreparedAnswers answers(user.Answers());
    // The order is part of the test. Waybills needs the documents of Resale, and Preview those of
    // Waybills and Groups; SeriesOfCustomer comes last because it switches on the two electronic
    // series.
    for (const auto road : {Revisions, Resale, Waybills, ManyLines, Groups, Preview, BulkStatements, KeyRefusals,
             DeliveredElsewhere, TypedNumbers, NumberTakenMeanwhile, SeriesOfCustomer}) {
        const int before = failures;
        road(user);
        // What the user was told often explains a failure, so it is printed for a part that had
        // one.
        if (failures > before)
            std::printf("the user was told: %s\n", qPrintable(user.told.join(" | ")));
    }
    // These work without the form, but still within the session and on what is stored:
    // ResalePrices needs P1, and ResaleVat the purchase price of 61 that ResalePrices adds.
    ResalePrices();
    ResaleVat();
    GroupPolicies();
    Dragging();
    BulkRules();
    Sets();
    return failures;
}
