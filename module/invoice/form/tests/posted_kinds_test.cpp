// What the books hold after a document of each kind: opened from the menu, typed, corrected and deleted, with rows for
// a ledger and with vouchers at once.
#include "module/core/settings/param_rows.h"
#include "module/entry/exports.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

static const TModuleExports& Module() { return *InvoiceModule(); }

struct TKind {
    const char* name;
    int program;
    QList<std::pair<QString, QString>> typed;  // into fields on the way; the others keep what they have
    // quantity by direction and warehouse; what the customer owes; cash taken; by account: Borç or Alacak
    const char *goods, *account, *cash, *journal;
    bool invoiced = false;       // a waybill that becomes an invoice from its totals
    const char* parameter = "";  // of documents, while it is typed
};

static const std::pair<QString, QString> kCustomer{"CariKod", "120001"}, kSupplier{"CariKod", "320001"},
    kReturn{"Tipi", "İade"}, kCash{"Tipi", "Kapalı"}, kPurpose{"CariKod", "OFIS"};
static const QList<std::pair<QString, QString>> kToBranch{
    {"TransDepoSube", " "}, {"GidDepo", "1"}, kCustomer, {"DCariKodu", "120002"}, {"GDKod", "2"}};
static const TKind kKinds[] = {
    {"sales invoice", 1, {kCustomer}, "C1 20", "120001 1200", "", "120 B 1200, 391 A 200, 600 A 1000"},
    {"paid at once", 1, {kCustomer, kCash}, "C1 20", "", "1200", "100 B 1200, 391 A 200, 600 A 1000"},
    {"sold to a passer-by", 1, {}, "C1 20", "", "1200", "100 B 1200, 391 A 200, 600 A 1000"},
    {"return to a supplier", 1, {kSupplier, kReturn}, "C1 20", "320001 1200", "", "153 A 1000, 320 B 1200, 391 A 200"},
    {"purchase invoice", 2, {kSupplier}, "G1 20", "320001 -1200", "", "153 B 1000, 191 B 200, 320 A 1200"},
    {"bought for cash", 2, {kSupplier, kCash}, "G1 20", "", "-1200", "100 A 1200, 153 B 1000, 191 B 200"},
    {"return of a customer", 2, {kCustomer, kReturn, {"IadeMlyt", "40"}}, "G1 20", "120001 -1200", "",
        "120 A 1200, 191 B 200, 610 B 1000"},
    {"sales waybill", 3, {kCustomer}, "C1 20", "", "", ""},
    {"purchase waybill", 4, {kSupplier}, "G1 20", "", "", ""},
    {"invoice of a waybill", 3, {kCustomer}, "C1 20", "120001 1200", "", "120 B 1200, 391 A 200, 600 A 1000", true},
    {"paid invoice of a waybill", 3, {kCustomer, kCash}, "C1 20", "", "1200", "100 B 1200, 391 A 200, 600 A 1000",
        true},
    {"export of a waybill", 3, {kCustomer, {"Tipi", "İhracat"}, {"IthIhr_tipi", "FOB"}}, "C1 20", "120001 1000", "",
        "120 B 1000, 600 A 1000", true, "ihrexportmik='E'"},
    {"invoice of a supplier's waybill", 4, {kSupplier}, "G1 20", "320001 -1200", "",
        "153 B 1000, 191 B 200, 320 A 1200", true},
    {"order of a customer", 7, {kCustomer}, "", "", "", ""},
    {"order to a supplier", 8, {kSupplier}, "", "", "", ""},
    {"transfer inside the branch", 11, {{"GDKod", "2"}}, "C1 20, G2 20", "", "", ""},
    {"transfer to another branch", 11, kToBranch, "C1 20, G2 20", "", "", "153 A 1000, 157 B 1000"},
    {"receipt slip", 12, {{"CikisYeri", "M"}, kPurpose}, "G1 20", "", "", "153 B 1000, 770 A 1000"},
    {"issue slip", 75, {{"CikisYeri", "M"}, kPurpose}, "C1 20", "", "", "153 A 1000, 770 B 1000"},
    // As companies may want it
    {"waybill on the account", 3, {kCustomer}, "C1 20", "120001 1200", "", "", false, "irs_cari='E'"},
    {"invoice of a waybill on the account", 3, {kCustomer}, "C1 20", "120001 1200", "",
        "120 B 1200, 391 A 200, 600 A 1000", true, "irs_cari='E'"},
    {"purchase waybill in the ledger", 4, {kSupplier}, "G1 20", "", "", "153 B 1000, 157 A 1000", false,
        "irsmuhlastir='E',irsmuhkod='157-01-001'"},
    {"and its invoice", 4, {kSupplier}, "G1 20", "320001 -1200", "", "157 B 1000, 191 B 200, 320 A 1200", true,
        "irsmuhlastir='E',irsmuhkod='157-01-001'"},
    {"transfer on the account", 11, kToBranch, "C1 20, G2 20", "120001 1000", "", "153 A 1000, 157 B 1000", false,
        "dep_trans_cariye='E'"},
    {"paid at once, through the account", 1, {kCustomer, kCash}, "C1 20", "120001 0", "1200",
        "100 B 1200, 120 A 0, 391 A 200, 600 A 1000", false, "kapalifaturacari='E'"},
    {"split by due dates", 1, {kCustomer}, "C1 20", "120001 1200", "", "120 B 1200, 391 A 200, 600 A 1000", false,
        "caride_bolunsun='E'"},
    {"on trial", 1, {kCustomer, {"OzelKod2", "X"}}, "C1 20", "120001 1200", "", "", false, "ozel_kod2='E'"},
    {"paid on trial", 1, {kCustomer, kCash, {"OzelKod2", "X"}}, "C1 20", "", "", "", false, "ozel_kod2='E'"},
};
static QStringList told;  // what boxes have said

struct TTypist {  // opens the program from the menu, types, moves on with Enter
    TBasisClass& session;
    const TKind& kind;
    TGnlFatFrm* form = nullptr;
    QString at{};  // the field with the cursor

    explicit TTypist(TBasisClass& session, const TKind& kind, int program = 0) : session(session), kind(kind)
    {
        while (Module().CloseActiveModulForm(session))
            Settle();
        Module().OpenModulProgram(session, 1, program ? program : kind.program);
        Settle();
        form = dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm());
    }
    static void Settle()
    {
        while (ProcessMessages()) {
        }
    }
    void Press(const QString& keys)
    {
        form->Type(keys.toUtf8().constData());
        Settle();
        at = form->ActiveControl() ? form->ActiveControl()->Name() : QString();
    }
    QString Typed() const
    {
        const auto text = std::ranges::find(kind.typed, at, &std::pair<QString, QString>::first);
        return text == kind.typed.end() ? QString() : text->second;
    }
    void Through(const std::function<QString()>& text)  // to the stock field
    {
        for (int i = 0; i < 30 && at != "Kod"; i++)
            Press(text() + '\n');
    }
    void Open(const QString& number)  // to the lines
    {
        Press(number + '\n');
        Through([&] { return Typed(); });
    }
    void Line(const char* stock)
    {
        Press(QString(stock) + '\n');
        Through([&] { return at == "Miktar" ? "10" : at == "Fiyat" ? "50" : Typed(); });
    }
    void Totals()
    {
        if (form->SayfaKontrol->ActivePage() != form->KayitTS)
            form->Key(VK_F5);
        Settle();
    }
    void Confirm()
    {
        Totals();
        TypeInto("ToplamOKBtn", "\n");
        Settle();
        if (Screen().ActiveForm() == form && form->SayfaKontrol->ActivePage() == form->VadelereBolTS)
            TypeInto("VadeTamamBtn", "\n");
        Settle();
    }
    QString Invoice(const QString& waybill)  // of the waybill; its number
    {
        Totals();
        form->IrsFat->FaturalastirBtn->Click();
        Settle();
        const QString number = 'F' + waybill.right(14);
        Put(form->IrsFat->YenFatNo, number);
        if (form->IrsFat->InvoiceKind() == afAFat)
            Put(form->IrsFat->GibIrsFat, waybill);
        form->IrsFat->IrsFatlastirBtn->Click();
        Settle();
        return number;
    }
    void Correct(const QString& number)  // the first quantity doubled
    {
        Open(number);
        form->Key(VK_HOME, ssCtrl);
        Press("\n");
        Through([&] { return QString(at == "Miktar" ? "20" : ""); });
        Confirm();
    }
    void Delete(const QString& number)
    {
        Press(number + '\n');
        if (at == "CariKod")
            Press(Typed() + '\n');
        form->Key(VK_F7);
        Settle();
    }
};

// Both kinds of ledger as one, with all amounts in shares of what was typed first.
static void Books(const TKind& kind, const char* step, const QString& number, double size)
{
    const QString share = "trim_scale(sum(%1)/" + QString::number(size) + ")", no = '\'' + number + '\'';
    const struct {
        const char* what;
        QString sql;
        const char* expected;
    } books[] = {
        {"goods",
            "select string_agg(x,', ' order by x) from (select sthar_gckod||depo_kodu||' '||" + share.arg("sthar_gcmik")
                + " x from tblsthar where fisno=" + no + " group by sthar_gckod,depo_kodu) g",
            kind.goods},
        {"account",
            "select string_agg(x,', ') from (select cari_kod||' '||" + share.arg("borc-alacak")
                + " x from cahar where belge_no=" + no + " group by cari_kod) c",
            kind.account},
        {"cash",
            "select nullif(" + share.arg("case io when 'G' then tutar else -tutar end")
                + ",0) from kasa where fisno=" + no,
            kind.cash},
        {"journal",
            "select string_agg(account||case when amount>0 then ' B ' else ' A ' end||trim_scale(abs(amount)/"
                + QString::number(size)
                + "),', ' order by account) from"
                  " (select left(account,3) account, sum(amount) amount from (select hes_kod account, entegrefkey, "
                  "case ba when '1' then tutar else -tutar end amount from tblmuhfis union all"
                  " select heskod, entegrefkey, case when mgecdk like '%B' then -tutar else tutar end from tblmuhagec "
                  "where kayittipi in (1,2,4)) l where entegrefkey like '%"
                + number + "%' group by 1) j",
            kind.journal}};
    for (const auto& [what, sql, expected] : books)
        if (const QString found = Value(sql), wanted = size ? expected : ""; found != wanted)
            std::printf(
                "%s %s, %s: '%s' instead of '%s'\n", kind.name, step, what, qPrintable(found), qPrintable(wanted)),
                failures++;
}

static void Parameter(const std::string& set)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        NeededSession().Connection().run(std::string("update ") + table + " set " + set);
    RefreshFatParams();
}

static void Walk(TBasisClass& session, const TKind& kind, const QString& number)
{
    if (*kind.parameter)
        Parameter(kind.parameter);
    QString document = number;
    TTypist user(session, kind);
    user.Open(number);
    user.Line("STK-001");
    user.Line("STK-002");
    if (!kind.invoiced || *kind.parameter)
        user.Confirm();
    if (kind.invoiced && *kind.parameter) {  // what the waybill posted is answered by its invoice
        TTypist later(session, kind);
        later.Open(number);
        document = later.Invoice(number);
    } else if (kind.invoiced)
        document = user.Invoice(number);
    Books(kind, "typed", document, 1);

    if (!kind.invoiced) {
        TTypist(session, kind).Correct(number);
        Books(kind, "corrected", document, 1.5);
    }
    TTypist last(session, kind, kind.invoiced ? kind.program - 2 : 0);
    last.Delete(document);
    if (told.removeAll(FormText(2026)))  // an export invoice is not deleted by the key
        last.form->Guard([&] { CHECK(last.form->CancelDocument()); });
    static TKind nothing = {"", 0, {}, "", "", "", ""};
    nothing.name = kind.name;
    Books(nothing, "deleted", document, 1);
    if (*kind.parameter)
        Parameter(QString(kind.parameter).replace("'E'", "'H'").toStdString());
}

static void TooLate(
    TBasisClass& session, const TKind& kind, const QString& document, const char* cause, const char* cure)
{
    const auto refused = [&](const char* step, const std::function<void(TTypist&)>& work) {
        told.clear();
        try {
            TTypist user(session, kind);
            work(user);
        } catch (const EKorvanWarning& reason) {  // on the screen a box shows it
            told += reason.what();
        }
        CHECK(!told.isEmpty());
        Books(kind, step, document, 1);
    };
    session.Connection().run(cause);
    ForgetParamQueries();
    refused("corrected too late", [&](TTypist& user) { user.Correct(document); });
    refused("deleted too late", [&](TTypist& user) { user.Delete(document); });
    session.Connection().run(cure);
    ForgetParamQueries();
}

// Refused with a reason that names what is in the way. Nothing is posted, the document stays on the form, and is saved
// when the reason is gone.
static void Refusals(const db::Login& login)
{
    static const TKind kSale = kKinds[0], kSlip = *std::ranges::find(kKinds, 75, &TKind::program),
                       kTransfer = *std::ranges::find(kKinds, kToBranch, &TKind::typed);
    const QDate today = QDate::currentDate();
    const QString month = today.toString("MM.yyyy"), day = today.toString("dd.MM.yyyy");
    const struct {
        const char* what;
        const TKind& kind;
        const char *user, *cause, *cure;
        QStringList reason;
        bool ofStored = false;
    } refusals[] = {
        {"account", kSlip, "demo", "update tblmuplan set agm='A' where hesap_kodu='770-01-010'",
            "update tblmuplan set agm='M'", {"770-01-010"}},
        {"month handed in", kSale, "demo",
            "with control as (insert into tblbformmas (sira,edefterbelgekontrol) values (1,'E')) insert into "
            "korvan.tbledefter (sirket,isletme_kodu,sube_kodu,yil_kodu,ay_kodu)"
            " values (upper(current_schema),1,0,extract(year from current_date),extract(month from current_date))",
            "with control as (delete from tblbformmas) delete from korvan.tbledefter", {month}, true},
        {"month that the other branch handed in", kTransfer, "demo",
            "with control as (insert into tblbformmas (sira,edefterbelgekontrol) values (1,'E')) insert into "
            "korvan.tbledefter"
            " values (upper(current_schema),1,1,extract(year from current_date),extract(month from current_date),0)",
            "with control as (delete from tblbformmas) delete from korvan.tbledefter", {month}, true},
        {"dates of a clerk", kSale, "memur", "update tblkullanprogp set yedek5=current_date-60,yedek6=current_date-30",
            "update tblkullanprogp set yedek5=null,yedek6=null", {day, today.addDays(-60).toString("dd.MM.yyyy")},
            true},
        {"right of a clerk", kSale, "memur", "update tblkullanprogp set kayit='H'",
            "update tblkullanprogp set kayit='E'", {"Kayıt", "yetkiniz yok"}},
    };
    int number = 700;
    for (const auto& [what, kind, name, cause, cure, reason, ofStored] : refusals) {
        TBasisClass* const session = Module().OpenSession({.user = name, .password = name}, &login);
        {
            const SessionScope inForce(session);
            TKorvanBaseDbConnection& books = session->Connection();
            const QString document = QString::number(++number).rightJustified(15, '0');
            books.run(cause);
            ForgetParamQueries();
            told.clear();
            TTypist user(*session, kind);
            const auto lines = [&] {
                if (user.at == "Kod" && !user.form->GnlFat->FGnlKalemler.KalemAdedi())
                    user.Line("STK-001"), user.Line("STK-002");
            };
            user.Open(document);
            lines();
            user.Totals();
            user.form->Toplamlar->ToplamOKBtn->Click();
            TTypist::Settle();
            const QString said = told.join('\n');
            if (std::ranges::any_of(reason, [&](const QString& part) { return !said.contains(part); })
                || Screen().ActiveForm() != user.form)
                std::printf("refused, %s: told '%s'\n", what, qPrintable(said)), failures++;
            if (const QString posted = Value("select (select count(*) from tblcahar where belge_no='" + document
                    + "')+(select count(*) from tblmuhfis where entegrefkey like '%" + document
                    + "%')+(select count(*) from tblmuhagec where kayittipi<>5 and entegrefkey like '%" + document
                    + "%')+(select count(*) from tblfatuirs where update_kodu is null and fatirs_no='" + document
                    + "')");
                posted != "0")
                std::printf("refused, %s: %s rows\n", what, qPrintable(posted)), failures++;
            books.run(cure);
            ForgetParamQueries();
            user.Through([&] { return user.Typed(); });
            lines();
            user.Confirm();
            Books(kind, "saved then", document, 1);
            if (ofStored)  // neither corrected nor deleted any more
                TooLate(*session, kind, document, cause, cure);
        }
        Module().ModulKapat(session);
    }
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = Module().OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        const SessionScope inForce(session);
        const TPreparedAnswers answers(Agreeing(told));
        TKorvanBaseDbConnection& books = session->Connection();
        books.run("update tblparam set depo_trans_ent='E', sat_hes_kod3='153-01-001'");
        books.run("insert into tblmuplan (hesap_kodu, hs_adi, agm) values ('157-01-001', 'Şubedeki mallar', 'M')");
        books.run("insert into tblsubeler (sube_kodu,isletme_kodu,unvan,merkezmi,aktif) values (1,1,'Şube','H','E')");
        for (const char* table : {"tblparam", "tblsfatuprm", "tblafatuprm", "tblstokdp", "tblstmuhdetay"}) {
            books.run(std::string("create temp table copied as select * from ") + table + " where sube_kodu=0");
            books.run("update copied set sube_kodu=1");
            books.run(std::string("insert into ") + table + " select * from copied");
            books.run("drop table copied");
        }
        books.run("update tblparam set sat_hes_kod3='157-01-001' where sube_kodu=1");
        books.run("update tblstokdp set i_yedek1=1 where sube_kodu=1");  // takes goods of other branches
        int number = 500;
        for (const bool atOnce : {false, true}) {
            books.run("update tblparam set muhenteg=$1, muhcevrimici=$1", {atOnce ? "1" : "0"});
            session->ParamDoldur();
            ForgetParamQueries();
            for (const TKind& kind : kKinds)
                Walk(*session, kind, QString::number(++number).rightJustified(15, '0'));
        }
        const QString ofVoucher = "Bu belgenin muhasebe fişi var. Değiştirilsin mi?";
        // once for each corrected invoice
        CHECK(told.count(ofVoucher)
            == std::ranges::count_if(kKinds, [](const TKind& kind) { return kind.program <= 2 && *kind.journal; }));
        CHECK(told.removeAll(FormText(22804)) == 4);  // before the first save of each trial document
        for (const QString& text : std::as_const(told))
            if (text != ofVoucher && !text.startsWith("Belge, bütün kayıtlarıyla birlikte silinecek.")
                && !text.startsWith("İhracat ") && !text.startsWith("Bu fatura, muhasebeleşmiş"))
                std::printf("told: %s\n", qPrintable(text)), failures++;
        Refusals(database.login());
    }
    Module().ModulKapat(session);
    return failures;
}
