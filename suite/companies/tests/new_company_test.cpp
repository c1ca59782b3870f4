// A new company: from one window to its first invoice, typed and printed; and everything that can keep it from being
// made.
#include "module/core/format/dates.h"
#include "module/edoc/rules/codes/code_lists.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/core/text/tax_number.h"
#include "module/entry/demo_exchange.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/framework/neighbours.h"
#include "platform/base/errors.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/page_view.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"
#include "suite/companies/tests/own_company.h"
#include <QFile>
#include <QTemporaryDir>

static const TNewCompany Acme = [] {
    TNewCompany company = OwnCompanyOfTests();
    company.EDocumentSeries = "AC";
    company.User = "ayşe";
    company.Password = "gizli parola";
    return company;
}();

static void NamesAndNumbers()
{
    for (const auto& [title, name] :
        {std::pair("Çınar Gıda A.Ş.", "CINAR_GIDA"), {"İŞ Yapı San. ve Tic. Ltd. Şti.", "IS_YAPI"},
            {"3 Kardeş'; drop schema demo; --", "KARDES_DROP_SCHEMA_D"}, {"A.Ş.", "A_S"}, {"...", ""}})
        CHECK(ShortNameOf(title) == name);
    for (const char* good : {"6490219552", "1234567890", "10000000146"})
        CHECK(TaxNumberIsValid(good));
    for (const char* bad : {"6490219553", "649021955", "10000000147", "00000000000", "649021955x", ""})
        CHECK(!TaxNumberIsValid(bad));
}

static void WhatIsRefused()
{
    const auto told = [](const std::function<void(TNewCompany&)>& change) {
        TNewCompany company = Acme;
        change(company);
        return FaultOf(company).has_value();
    };
    CHECK(!told([](TNewCompany&) {}));
    CHECK(told([](TNewCompany& c) { c.Title.clear(); }) && told([](TNewCompany& c) { c.TaxNumber = "6490219553"; })
        && told([](TNewCompany& c) { c.Email = "bilgi"; }) && told([](TNewCompany& c) { c.Password = "demo"; })
        && told([](TNewCompany& c) { c.Series = "AB"; }) && told([](TNewCompany& c) { c.EDocumentSeries = "A?"; }));
    for (const char* name : {"", "1A", "A\"B", "korvan", "KORVAN", "PG_TEMP", "ÇINAR", "A234567890123456789012"})
        CHECK(told([&](TNewCompany& c) { c.ShortName = name; }));

    const QTemporaryDir folder;
    QFile large(folder.filePath("logo.png")), text(folder.filePath("metin.png"));
    CHECK(large.open(QIODevice::WriteOnly) && large.resize(50 << 20) && text.open(QIODevice::WriteOnly)
        && text.write("logo") == 4);
    text.close();
    CHECK(Refusal([&] { ReadLogo(large.fileName()); }).contains("51200 KB"));
    CHECK(Refusal([&] { ReadLogo(text.fileName()); }).contains("PNG"));
    CHECK(!Refusal([&] { ReadLogo(folder.filePath("yok.png")); }).isEmpty());
}

// The server refuses in the middle of the work, and at its very end.
static void NothingIsLeftOfAFailure(const db::TestDatabase& database)
{
    const auto connection = db::Connect(database.login());
    const auto left = [&] {
        return connection
            ->run("select 1 from pg_namespace where nspname = 'acme' union all"
                  " select 1 from korvan.schema_files where company = 'acme' union all"
                  " select 1 from korvan.sirketler30 where sirket = 'ACME'")
            ->rows();
    };
    size_t calls = 0;
    {
        const db::ServerCalls heard(1 << 30);
        TNewCompany elsewhere = Acme;
        elsewhere.City = "Atlantis";
        CHECK(Refusal([&] { CreateCompany(elsewhere, database.login()); }).contains("Atlantis") && !left());
        calls = heard.texts.size();
    }
    for (const size_t at : {calls / 2, calls}) {
        const db::ServerCalls full(int(at), [] { db::RaiseDatabaseError("could not extend file", "", "53100"); });
        CHECK(Refusal([&] { CreateCompany(Acme, database.login()); }).contains("Diskte yer kalmadı"));
        CHECK(!left());
    }

    db::Login administrator = database.login(), guest = administrator;
    administrator.user = "postgres";
    guest.user = "guest";
    TNewCompany another = Acme;
    another.ShortName = "MISAFIR";
    const auto server = db::Connect(administrator);
    server->run("create role guest login");
    CHECK(Refusal([&] { CreateCompany(another, guest); }).contains("yetkiniz yok"));
    server->run("drop role guest");
    server->run("drop role korvan_reads_misafir");
}

static void TwoAtOnceMakeOne(const db::TestDatabase& database)
{
    QString told[2];
    {
        std::jthread other([&] { told[1] = Refusal([&] { CreateCompany(Acme, database.login()); }); });
        told[0] = Refusal([&] { CreateCompany(Acme, database.login()); });
    }
    CHECK(told[0].isEmpty() != told[1].isEmpty() && (told[0] + told[1]).contains("\"ACME\" adlı bir şirket var"));
}

static QString printed;
static TAnswers AtTheDesk(TTypingUser& user)
{
    TAnswers answers = user.Answers();
    answers.Form = [others = answers.Form](TForm& shown) {
        const auto* view = dynamic_cast<TPageView*>(shown.FindComponent("Sayfa"));
        if (!view)
            return others(shown);
        printed = view->Pages().at(0).PlainText();
        shown.Close();
        return true;
    };
    return answers;
}

static void SaveCard(
    const TCardLookup& kind, const char* code, std::initializer_list<std::pair<const char*, const char*>> fields)
{
    OpenProgramAt(kind.program, kind.control, code);
    ProcessMessages();
    auto& card = dynamic_cast<TCardForm&>(*Screen().ActiveForm());
    for (const auto& [column, text] : fields) {
        card.ShowField(column);
        static_cast<TWinControl*>(card.FindComponent(column))->SetFocus();
        card.Type(text);
    }
    card.Key(VK_F5);
    card.Close();
    ProcessMessages();
}

// Ten lamps at 100 lira, whose VAT rate is lowered to 10 %: 1,000 + 100.
static void FirstInvoice(TTypingUser& user)
{
    SaveCard(lookups::Customers, "M1", {{"CARI_ISIM", "İlk Müşteri"}, {"M_KOD", "120-01-001"}});
    SaveCard(lookups::Stocks, "LAMBA", {{"STOK_ADI", "Masa lambası"}, {"KDV_ORANI", "20"}, {"SATIS_FIAT1", "100"}});
    TGnlFatFrm* invoice = user.Open(1);
    CHECK(invoice->SayfaKontrol->ActivePage() != invoice->SipTS && invoice->ActiveControl() == invoice->Numara
        && invoice->Numara->Text() == "A00000000000001");
    invoice->Type("\n");
    user.Enter("CariKod", "M1\n");
    user.Enter("Kod", "LAMBA\n");
    user.Enter("Miktar", "10\n");
    CHECK(invoice->Fiyat->Text() == "100,0000");  // of the card
    user.Enter("SatKDV", "10\n");
    user.Enter("Kod");
    user.Totals();
    CHECK(user.told.join('\n').contains("LAMBA"));  // there are none in stock
    invoice->Toplamlar->Basim->SetChecked(true);
    user.Confirm();
    CHECK(printed.contains("Ödenecek Tutar (TL) | 1.100,00") && printed.contains("Acme Gıda Ticaret A.Ş.")
        && printed.contains("Kadıköy / İstanbul") && printed.contains("6490219552"));
    Expect("his number", "select fatirs_no || ' ' || replace(gib_fatirs_no, to_char(tarih, 'YYYY'), '!') from fatuirs",
        "ACA000000000001 ACA!000000001");  // he takes no e-invoices
    Expect("its voucher",
        "select string_agg(hes_kod || ' ' || tutar::float || case ba when '1' then 'B' else 'A' end, ', ' order by "
        "hes_kod)"
        " from muhfis",
        "120-01-001 1100B, 391-01-010 100A, 600-01-001 1000A");
}

// His goods leave with an e-waybill first. Its number and that of its invoice come from the company's series, too.
static void FirstWaybill(TTypingUser& user)
{
    TGnlFatFrm* waybill = user.Open(3);
    waybill->Type("\n");
    user.Enter("CariKod", "M1\n");
    user.Line("LAMBA", "1", "100");
    CHECK(waybill->Ebelge->Checked() && waybill->Numara->Text() == "ACI000000000001");
    user.Totals();
    waybill->IrsFat->FaturalastirBtn->Click();
    ProcessMessages();
    CHECK(waybill->IrsFat->YenFatNo->Text() == "ACA000000000002");
    CHECK(InOwnSeries(GetFatParam(afLokalDepo), afLokalDepo, true, "A00000000000001") == "ACI000000000002");
    PARAM nextYear = GetFatParam(afSFat);
    nextYear.EARSIVBIRIMKOD = "ADA";
    nextYear.EFATBIRIMKOD = "ADF";
    CHECK(InOwnSeries(nextYear, afSFat, false, "ACA000000000007") == "ADA000000000001"
        && InOwnSeries(nextYear, afSFat, true, "ACF000000000007") == "ADF000000000001");
    CHECK(TUnitCodeList().GetUnitCode("SA") == "HUR");  // what a card keeps of SAAT
}

// The new company sends ORTAK an e-invoice, which accepts and books it.
static void FirstEInvoice(TTypingUser& user, const db::TestDatabase& database)
{
    SaveCard(lookups::Customers, "M2",
        {{"CARI_ISIM", "Ortak Pazarlama Ltd. Şti."}, {"M_KOD", "120-01-001"}, {"VERGI_NUMARASI", "9876543217"},
            {"VERGI_DAIRESI", "Kavaklıdere"}, {"CARI_ADRES", "Tunalı Hilmi Caddesi 48"}, {"CARI_ILCE", "Çankaya"},
            {"CARI_IL", "Ankara"}, {"ULKE_KODU", "TR"}});
    CHECK(GetEfatCariTarih("M2", Today().addDays(-1)));  // the company was made today, and sends yesterday's invoices
    SaveCard(lookups::Stocks, "STK-001", {{"STOK_ADI", "Masa lambası"}, {"KDV_ORANI", "20"}, {"OLCU_BR1", "AD"}});
    TGnlFatFrm* invoice = user.Open(1);
    invoice->Type("\n");
    user.Enter("CariKod", "M2\n");
    user.Line("STK-001", "2", "100");
    user.Totals();
    user.Confirm();

    TBasisClass* buyer = InvoiceModule()->OpenSession(
        {.user = "DEMO", .password = Acme.Password, .company = "ORTAK"}, &database.login());
    {
        const SessionScope inForce(buyer);
        SaveCard(lookups::Customers, "S1",
            {{"CARI_ISIM", "Acme"}, {"CARI_TIP", "S"}, {"M_KOD", "320-01-001"}, {"VERGI_NUMARASI", "6490219552"}});
    }
    const QTemporaryDir authority;
    QStringList steps;
    steps += Refusal([&] {
        InvoiceModule()->ExchangeDemoInvoice(
            {user.session, *buyer, authority.path(), "ACF000000000001",  // of the series that the form proposed for him

                [&](const QString&, const QString& step) { steps += step; }});
    });
    if (steps.size() != 8 || !steps.last().isEmpty())
        std::printf("%s\n", qPrintable(steps.join('\n'))), failures++;
    {
        const SessionScope inForce(buyer);
        Expect("booked",
            "select string_agg(cari_kodu || ' ' || geneltoplam::float, ',') from fatuirs where ftirsip = '2'",
            "S1 240");
    }
    InvoiceModule()->ModulKapat(buyer);
}

int main()
{
    NamesAndNumbers();
    WhatIsRefused();
    const db::TestDatabase database(db::Companies::DemoAndPartner);
    NothingIsLeftOfAFailure(database);
    TwoAtOnceMakeOne(database);

    TBasisClass* session = InvoiceModule()->OpenSession(
        {.user = "ayşe", .password = "gizli parola", .company = "ACME"}, &database.login());
    {
        const SessionScope inForce(session);
        CHECK(InvoiceModule()->CompanyAndBranch(*session) == Acme.Title + " / Merkez");
        const ProgramScope invoices(1, 1);
        TTypingUser user{*session};
        const TPreparedAnswers answers(AtTheDesk(user));
        Expect("capacity goes by shift plans, failures get an order",
            "select kapasite_plan_verisi || (select drmkodu from bkmdurum where isdefault = 'E') from mrp2param",
            "CACIK");
        FirstInvoice(user);
        FirstWaybill(user);
        FirstEInvoice(user, database);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
