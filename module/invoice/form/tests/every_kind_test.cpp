// A document of each kind, typed from its number to the confirmation, opened again, corrected and deleted.
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/entry/exports.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/form/tests/entering_clerk.h"
#include "module/invoice/params/params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/screen.h"
#include <QScopedValueRollback>

// Types a document for each row of kKinds through the entry form, corrects and deletes it, and
// after each step compares the tables with the strings of that row. main then has a clerk with
// fewer rights enter the same kinds, and ends with a delivery, freight that needs the delivery's
// order, and a slip at cost. A mismatch does not stop the run: it prints a line and raises
// failures, the exit code. Box texts gather in told; a stage that expects one empties it, as main
// counts what is left there as failures.
static QStringList told;  // what boxes have said

// "none" stands for no row. An aggregate over no rows still gives a row, so such a query comes
// back empty instead.
static QString Value(const QString& sql)
{
    TXQuery q;
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString("none");
}

// headers and rows name the tables Expect reads, and total is the sum before the correction. The
// goods strings run direction, warehouse and quantity together: "C1 10 C1 10" is two lines of ten
// with direction C at warehouse 1.
struct TKind {
    TAltFat kind;
    const char *name, *headers, *rows, *total;
    QList<std::pair<QString, const char*>> typed;  // into fields on the way; the others keep what they have
    const char* goods;                             // direction, warehouse and quantity of each line
    const char* correctedGoods;
};
static const std::pair<QString, const char*> kCustomer = {"CariKod", "120001"}, kTarget = {"GDKod", "2"},
                                             kPlace = {"CikisYeri", "F"}, kReturn = {"Tipi", "İade"};
// Two lines of 10 at 50 make 1000, and 1200 where 20% VAT is added. A transfer stores each typed
// line twice, as C in warehouse 1 and as G in warehouse 2. Keep the order of the rows: main
// numbers documents by it from 901, and its check of activities names 909 and 915, the ninth and
// fifteenth row.
static const TKind kKinds[] = {
    {afSFat, "sales invoice", "fatuirs", "sthar", "1200", {kCustomer}, "C1 10 C1 10", "C1 20 C1 10"},
    {afAFat, "purchase invoice", "fatuirs", "sthar", "1200", {kCustomer}, "G1 10 G1 10", "G1 20 G1 10"},
    {afSFat, "return to a supplier", "fatuirs", "sthar", "1200", {{"CariKod", "320001"}, kReturn}, "C1 10 C1 10",
        "C1 20 C1 10"},
    {afAFat, "return of a customer", "fatuirs", "sthar", "1200", {kCustomer, kReturn, {"IadeMlyt", "40"}},
        "G1 10 G1 10", "G1 20 G1 10"},
    {afSIrs, "sales waybill", "fatuirs", "sthar", "1200", {kCustomer}, "C1 10 C1 10", "C1 20 C1 10"},
    {afAIrs, "purchase waybill", "fatuirs", "sthar", "1200", {kCustomer}, "G1 10 G1 10", "G1 20 G1 10"},
    {afLokalDepo, "transfer", "fatuirs", "sthar", "1000", {kTarget}, "C1 10 C1 10 G2 10 G2 10",
        "C1 20 C1 10 G2 20 G2 10"},
    {afASip, "order to a supplier", "sipamas", "sipatra", "1200", {kCustomer}, "G1 10 G1 10", "G1 20 G1 10"},
    {afSSip, "order of a customer", "sipamas", "sipatra", "1200", {kCustomer}, "C1 10 C1 10", "C1 20 C1 10"},
    {afAmbarG, "receipt slip", "fatuirs", "sthar", "1000", {kPlace, kCustomer}, "G1 10 G1 10", "G1 20 G1 10"},
    {afAmbarC, "issue slip", "fatuirs", "sthar", "1000", {kPlace, kCustomer}, "C1 10 C1 10", "C1 20 C1 10"},
    {afAlTalep, "purchase request", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "G1 10 G1 10", "G1 20 G1 10"},
    {afAlTeklif, "offer of a supplier", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "G1 10 G1 10",
        "G1 20 G1 10"},
    {afSatTalep, "sales request", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "C1 10 C1 10", "C1 20 C1 10"},
    {afSatTeklif, "offer to a customer", "tblteklifmas", "tbltekliftra", "1200", {kCustomer}, "C1 10 C1 10",
        "C1 20 C1 10"}};

// concat_ws leaves out a null, so a plain "1200" also means that update_kodu is null. Lines are
// sorted by direction first, which puts a transfer's C lines before its G lines. A deleted
// document reads "none, ": no header row, then an empty aggregate of lines.
static void Expect(const TKind& kind, const char* what, const QString& number, const char* total, const char* goods)
{
    const QString found =
        Value(QString("select concat_ws(' ',trim_scale(geneltoplam),update_kodu) from %1 where fatirs_no='%2'")
                  .arg(kind.headers, number))
        + ", "
        + Value(QString("select string_agg(sthar_gckod||depo_kodu||' '||trim_scale(sthar_gcmik),' ' order by "
                        "sthar_gckod,depo_kodu,inckeyno) from %1 where fisno='%2'")
                    .arg(kind.rows, number));
    if (found != QString(total) + ", " + goods)
        std::printf("%s %s: %s\n", kind.name, what, qPrintable(found)), failures++;
}

// The form opens as soon as a typist is made. kind must stay declared before form, whose
// initializer reads it.
struct TTypist {
    const TKind& kind;
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, kind.kind);
    QString at{};  // the field with the cursor

    // Messages are drained before the cursor is read, since a key can set off work that moves it.
    // Empty keys only bring at up to date, after a direct Key or SetFocus.
    void Press(const QString& keys)
    {
        const TRef<TGnlFatFrm> open(form);  // the last key may have closed it
        form->Type(keys.toUtf8().constData());
        while (ProcessMessages()) {
        }
        at = open && form->ActiveControl() ? form->ActiveControl()->Name() : QString();
    }
    // text is asked anew at each field, so it can depend on at. A cursor already in Kod ends the
    // walk at once, so callers press something there first. The limit of 30 rounds keeps a form
    // that holds the cursor back from hanging the test.
    void Through(const std::function<QString()>& text)  // with Enter to the stock field
    {
        for (int i = 0; i < 30 && at != "Kod"; i++)
            Press(text() + '\n');
    }
    // Empty for a field the kind does not list, so Through presses Enter alone and the form's own
    // value stays.
    QString Typed() const
    {
        const auto text = std::ranges::find(kind.typed, at, &std::pair<QString, const char*>::first);
        return text == kind.typed.end() ? QString() : QString(text->second);
    }
    void Confirm()
    {
        form->Key(VK_F5);
        while (ProcessMessages()) {
        }
        if (!TypeInto("ToplamOKBtn", "\n"))
            std::printf("%s: no way to the confirmation\n", kind.name), failures++;
        while (ProcessMessages()) {
        }
    }
};

static void Type(const TKind& kind, const QString& number)
{
    TTypist user{kind};
    user.Press(number + '\n');
    user.Through([&] { return user.Typed(); });
    for (const char* stock : {"STK-001", "STK-002"}) {
        user.Press(QString(stock) + '\n');
        user.Through([&] { return user.at == "Miktar" ? "10" : user.at == "Fiyat" ? "50" : user.Typed(); });
    }
    user.Confirm();
    Expect(kind, "typed", number, kind.total, kind.goods);
}

// Opened by its number, the first quantity doubled.
static void Correct(const TKind& kind, const QString& number)
{
    TTypist user{kind};
    user.Press(number + '\n');
    user.Through([&] { return user.at == "CariKod" ? user.Typed() : QString(); });
    user.form->Key(VK_HOME, ssCtrl);
    // at still says Kod from the walk before, and Key does not change it. Without this Enter the
    // next Through would stop at once and no quantity would be typed.
    user.Press("\n");
    user.Through([&] { return QString(user.at == "Miktar" ? "20" : ""); });
    user.Confirm();
    // 20 and 10 at the saved price of 50 make 1500, and 1800 with 20% VAT. Kinds that began with
    // 1000 carry no VAT.
    Expect(kind, "corrected", number, QString(kind.total) == "1000" ? "1500" : "1800", kind.correctedGoods);
}

// Deleted on its header page: nothing of it is left.
static void Delete(const TKind& kind, const QString& number)
{
    // Gives what is left in cahar, in muhagec, and the number of stokph rows with movement.
    // coalesce is needed because one null would blank the whole joined text. The third figure is
    // not bound to the number, so it holds only while no other document has moved stock: main runs
    // this before AsClerk, whose documents stay.
    static const char* const kPostings =
        "select coalesce(sum(borc-alacak),0)||' '||(select coalesce(trim_scale(sum(tutar)),0) from muhagec where "
        "kayittipi in (1,2) and heskod='120-01-001' and entegrefkey like '%%1%')||' '||(select count(*) from stokph "
        "where sube_kodu=0 and (top_giris_mik<>0 or top_cikis_mik<>0)) from cahar where belge_no='%1'";
    TTypist user{kind};
    user.Press(number + '\n');
    if (user.at == "CariKod")
        user.Press(user.Typed() + '\n');
    user.form->Key(VK_F7);
    while (ProcessMessages()) {
    }
    Expect(kind, "deleted", number, "none", "");
    if (const QString postings = Value(QString(kPostings).arg(number)); postings != "0 0 0")
        std::printf("%s deleted, postings: %s\n", kind.name, qPrintable(postings)), failures++;
}

// Who may enter documents, and not change or delete them, puts right whatever he types until it is saved: at once, or
// later in the same document. From its save on it is closed to him.
static void TypeAsClerk(const TKind& kind, const QString& number)
{
    const ProgramScope program(KindProgram(kind.kind));
    // A document found under the number is passed with Enter alone, while a new one gets its
    // header typed.
    const auto open = [&] {
        TTypist user{kind};
        user.Press(number + '\n');
        user.Through([&] { return WasOpened(*user.form->GnlFat) ? QString() : user.Typed(); });
        return user;
    };
    const auto line = [](TTypist& user, const char* stock, const char* quantity) {
        user.Press(QString(stock) + '\n');
        user.Through([&] { return user.at == "Miktar" ? quantity : user.at == "Fiyat" ? "50" : user.Typed(); });
    };
    const auto press = [](TTypist& user, int key) {
        user.form->Key(uint16_t(key));
        user.Press({});
    };
    // Both rounds use the same number, so the first must leave nothing behind. Quantities go 5 5
    // 5, then 5 5 10, and the unconfirmed document is opened again. The second round deletes the
    // third line and sets the other two to 10, which gives the goods and total of the kind.
    for (const bool wanted : {false, true}) {
        TTypist typing = open();
        for (const char* stock : {"STK-001", "STK-002", "STK-001"})
            line(typing, stock, "5");
        press(typing, VK_PRIOR);
        line(typing, "", "10");
        typing.form->CloseForm();  // as the program ends
        ProcessMessages();
        TTypist later = open();
        if (!wanted) {
            // On the header page VK_F7 deletes the document, on the page of lines a single line,
            // so the page is chosen first.
            later.form->SayfaKontrol->SelectPage(later.form->UstTS);
            press(later, VK_F7);
            Expect(kind, "given up", number, "none", "");
            continue;
        }
        press(later, VK_PRIOR);  // the last line
        press(later, VK_F7);
        press(later, VK_PRIOR);
        line(later, "", "10");
        press(later, VK_PRIOR);
        press(later, VK_PRIOR);
        line(later, "", "10");
        later.Confirm();
    }
    Expect(kind, "a clerk's", number, kind.total, kind.goods);
    // Takes told and empties it, so that each check sees just the boxes since the last one. Only
    // the beginning is compared.
    const auto isTold = [&](const char* expected) {
        const QString found = std::exchange(told, {}).join('|');
        if (!found.startsWith(expected))
            std::printf("%s told: %s\n", kind.name, qPrintable(found)), failures++;
    };
    isTold("Kalem silinsin mi?");
    TTypist tooLate = open();
    // Looking at a saved document must raise no box; the reason stands in a caption instead. told
    // is cleared afterwards so that a failure here does not spoil the next check.
    if (const QString why = tooLate.form->Aciklamalar->Caption(); !told.isEmpty() || !why.contains("Düzeltme"))
        std::printf("%s looked at, told: %s%s\n", kind.name, qPrintable(told.join('|')), qPrintable(why)), failures++;
    told.clear();
    tooLate.form->SayfaKontrol->SelectPage(tooLate.form->UstTS);
    press(tooLate, VK_F7);
    isTold("İşlem: İptal\nBu işlem için yetkiniz yok.");
    Expect(kind, "not deleted", number, kind.total, kind.goods);
}

// The rights are written before the session opens, as EnteringClerk is an argument of OpenSession.
// The inner block ends SessionScope before ModulKapat closes the session. Numbers 801 to 815 keep
// apart from main's 901 to 915.
static void AsClerk(const db::Login& company)
{
    TBasisClass* const clerk = InvoiceModule()->OpenSession(EnteringClerk(company), &company);
    InvoiceModule()->InitDll(*clerk);
    {
        const SessionScope inForce(clerk);
        ChoosePapers = nullptr;  // the same goods on two papers moved twice
        int number = 800;
        for (const TKind& kind : kKinds)
            TypeAsClerk(kind, QString::number(++number).rightJustified(15, '0'));
    }
    InvoiceModule()->ModulKapat(clerk);
}

// Goods of an order: no more than are open.
static void Deliver(const TKind& order)
{
    static const TKind kInvoice = {afSFat, "delivery", "fatuirs", "sthar", "600", {kCustomer}, "", ""};
    Type(order, "000000000000980");
    TTypist user{kInvoice};
    user.form->Siparisler->SipAktarBtn->Click();  // no order is picked as a whole: on to the header
    user.Press("990\n");
    user.Through([&] { return user.Typed(); });
    user.Press("STK-001\n");
    // 11 is more than the 10 of the order line. It must be refused with the cursor back in Miktar,
    // where the next round takes 10.
    QStringList quantities{"11", "10"};
    user.Through([&] {
        return user.at == "SiparisNo" ? "980"
            : user.at == "SipKont"    ? "1"
            : user.at == "Miktar"     ? quantities.takeFirst()
            : user.at == "Fiyat"      ? "50"
                                      : QString();
    });
    user.Confirm();
    Expect(kInvoice, "of an order", "000000000000990", "600", "C1 10");
    const QString delivered = Value("select string_agg(trim_scale(sthar_gcmik)||' '||trim_scale(firma_dovtut),' ' "
                                    "order by inckeyno) from sipatra where fisno='000000000000980'");
    if (const QString link = Value(
            "select kaynak_belge_tipi||' '||(kaynak_tarih::date=current_date) from belgebaglanti "
            "where kaynak_belge_no='000000000000980' and hedef_belge_no='000000000000990'");
        link != "6 true")
        std::printf("linked to its order: %s\n", qPrintable(link)), failures++;
    // Per order line the ordered and the delivered quantity: 10 and 10, then 10 and 0. Exactly one
    // box, naming the 10, must have come up. Only then is told emptied; otherwise its texts stay
    // for main to print.
    if (delivered != "10 10 10 0" || told.size() != 1 || !told.value(0).contains("10"))
        std::printf("delivered: %s\n", qPrintable(delivered)), failures++;
    else
        told.clear();
}

// The order has 200 of freight for 40 kilos. Five pieces of 2 kilos bear 50, however often their quantity is left, and
// so does a box of five.
static void FreightOnce()
{
    // Needs order 980, so Deliver must run first. The order's second line still has 10 open: five
    // pieces take half of them, one box of five (pay_1 to payda_1) the rest. Either way 10 of 40
    // kilos bear 200 * 10 / 40 = 50.
    static const TKind kWaybill = {afSIrs, "freight", "fatuirs", "sthar", "", {kCustomer}, "", ""};
    NeededSession().Connection().run("update tblsipamas set fat_altm1=200,toplam_mik=40 where fatirs_no::int=980");
    NeededSession().Connection().run("update tblstsabit set birim_agirlik=2,nakliyet_tut=5,olcu_br2='KL',pay_1=1,"
                                     "payda_1=5 where stok_kodu='STK-002'");
    NeededSession().Connection().run("update tblsfatuprm set farkli_birimden_giri='E'");
    RefreshFatParams();
    WriteSetting("FATURA", "NAKLIYEDESTEGI", "");
    for (const auto& [number, quantity, unit] : {std::tuple("991", "5", 0), {"992", "1", 1}}) {
        TTypist user{kWaybill};
        user.form->Siparisler->SipAktarBtn->Click();
        user.Press(QString(number) + '\n');
        user.Through([&] { return user.Typed(); });
        user.Press("STK-002\n");
        int passes = 0;
        // passes counts the visits to Miktar. At the first arrival in Fiyat the cursor is put
        // back, at becomes Miktar, and the second condition raises passes to 2 in the same round,
        // so the two must keep this order. Freight added at each leaving would come to 100.
        user.Through([&] {
            if (user.at == "Fiyat" && passes == 1) {
                user.form->Miktar->SetFocus();
                user.Press({});
            }
            if (user.at == "Miktar" && passes++ == 0) {
                user.form->FarkliBirim->SetItemIndex(unit);
                user.form->FarkliBirimChange(user.form->FarkliBirim);
            }
            return user.at == "SiparisNo" ? "980" : user.at == "SipKont" ? "2" : user.at == "Miktar" ? quantity : "";
        });
        user.Confirm();
        const QString freight = Value("select trim_scale(fat_altm1)::text from fatuirs where fatirs_no='"
            + QString(number).rightJustified(15, '0') + '\'');
        if (passes != 2 || freight != "50")
            std::printf("freight of %s: %s, passed %d times\n", number, qPrintable(freight), passes), failures++;
    }
    RemoveSetting("FATURA", "NAKLIYEDESTEGI");
    NeededSession().Connection().run("update tblsfatuprm set farkli_birimden_giri='H'");
    RefreshFatParams();
}

// A slip starts with what the goods cost. It has no due dates, also where nobody may leave them out.
static void IssueAtCost()
{
    static const TKind kSlip = {afAmbarC, "issue at cost", "fatuirs", "sthar", "400", {kPlace, kCustomer}, "", ""};
    // The receipt of 20 at 40 is written straight into the table. No price is typed below, so the
    // expected 400 has to come from this cost: 10 at 40, without VAT.
    NeededSession().Connection().run(
        "insert into tblsthar "
        "(sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,sthar_gcmik,sthar_nf) "
        "values (0,1,'STK-003','985','G','J','2',current_date,20,40)");
    NeededSession().Connection().run(
        "update tblafatuprm set caride_bolunsun='E'; update tblsfatuprm set caride_bolunsun='E'");
    RefreshFatParams();
    WriteSetting("FATURA", "VADEBOSGECME", "H");
    TTypist user{kSlip};
    user.Press("985\n");
    user.Through([&] { return user.Typed(); });
    user.Press("STK-003\n");
    user.Through([&] { return user.at == "Miktar" ? "10" : user.Typed(); });
    user.Confirm();
    Expect(kSlip, "saved", "000000000000985", "400", "C1 10");
    RemoveSetting("FATURA", "VADEBOSGECME");
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        TAnswers agreeing = Agreeing(told);
        // The old answer is copied before the new one replaces it, or the lambda would call
        // itself. The question about deleting a document is answered here and not passed on, so it
        // does not reach told.
        agreeing.Question = [agree = agreeing.Question](const QString& text, int kind) {
            return text.startsWith("Belge, bütün kayıtlarıyla birlikte silinecek.") ? int(mrYes) : agree(text, kind);
        };
        const TPreparedAnswers answers(agreeing);
        session->Connection().run("update tblcrmparam set sipsataktolus='E', teksataktolus='E'");
        RefreshParamQuery(PRM_CRM);
        RefreshFatParams();
        int number = 900;
        for (const TKind& kind : kKinds) {
            const QString no = QString::number(++number).rightJustified(15, '0');
            Type(kind, no);
            Correct(kind, no);
            Delete(kind, no);
        }
        // The first save of an order or offer is an activity of the customer, later ones are not.
        CHECK(Value("select string_agg(concat_ws(' ',satakttipkod,sataktkod,cari_kod,sataktyapilan,durum),', ' order "
                    "by satakttipkod) from tblcrmsatakt")
            == "1 Teklif 000000000000915 120001 C K, 2 Sipariş 000000000000909 120001 C K");
        AsClerk(database.login());
        // Set only now: Deliver and FreightOnce begin with the button that passes the orders,
        // while the typists before them start with the number.
        session->Connection().run("update tblsfatuprm set fat_siparis_takibi='E',ssipmaz='E',sipkn='E'");
        RefreshFatParams();
        Deliver(*std::ranges::find(kKinds, afSSip, &TKind::kind));
        FreightOnce();
        IssueAtCost();
        for (const QString& text : std::as_const(told))
            std::printf("told: %s\n", qPrintable(text)), failures++;
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
