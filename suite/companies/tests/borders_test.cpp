// A company of one's own sells and buys across the border, and opens a second branch. What it makes there it can open,
// correct and take back, and both branches know what is everybody's. All figures by hand.
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/drafting/candidates.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "suite/cards/tests/card_user.h"
#include "suite/companies/branches.h"
#include "suite/companies/parameters.h"
#include "suite/companies/tests/own_company.h"

// Pads with zeros from the left to fifteen characters, the length at which document numbers are
// compared here: "77" becomes "000000000000077". A longer text is returned unchanged.
static QString Padded(const char* number) { return QString(number).rightJustified(15, '0'); }

// Starts a new document in the given program by typing its number and then the customer. An empty
// number sends only Enter, and the program then numbers the document itself, which is why callers
// read the number back from the database.
static TGnlFatFrm& Begin(TTypingUser& user, int program, const char* number, const char* customer)
{
    TGnlFatFrm& form = *user.Open(program);
    form.Type(QByteArray(number) + '\n');
    user.Enter("CariKod", QString(customer) + '\n');
    return form;
}

// Books the open document from its totals page. The messages must be processed before the caller
// looks at the database or opens the next form, as the click may leave work in the queue.
static void Save(TTypingUser& user)
{
    user.Totals();
    user.Form()->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
}

static TGnlFatFrm& Reopen(TTypingUser& user, TAltFat kind, const QString& number, const char* customer)
{
    // Every open form is closed first, one per round, until none is left to close. The document is
    // thus read again from the database and not taken from a form that still shows it.
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    // Emptied before the form opens, so that whatever is found here later was said by this form or
    // after it.
    user.told.clear();
    const TFormAcInfo request{number, QString(customer), {}};
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
    ProcessMessages();
    return form;
}

static QString ExportWaybill(TTypingUser& user, const char* customer, TIhrIthTip terms)
{
    TGnlFatFrm& form = Begin(user, 3, "", customer);
    form.Tipi->SetFocus();
    form.DocumentType->Set(ftIhracat);
    Type(form, "\n");
    // The terms count from 1 and the entries of the list from 0, so TIhrIthTip(1) chooses the
    // first entry.
    Choose(form.IthIhr_tipi, terms - 1);
    Type(form, "\n");
    user.Line("MAL", "10", "100");
    Save(user);
    // The number was given by the program, so it is read back. The greatest one is the newest as
    // long as the numbers of a series rise and are filled with zeros to one length.
    return Value("select max(fatirs_no) from fatuirs where ftirsip='3'");
}

using TFields = std::map<QString, QByteArray>;  // what some get; Enter passes the others

// Makes an invoice of a saved waybill, on the page the waybill's own form has for it. The keys of
// typed are names of controls; a name that never gets the focus is passed over silently. Whether
// an invoice came of it is not checked here, because one caller expects a refusal.
static void Invoice(
    TTypingUser& user, TAltFat kind, const QString& waybill, const char* customer, const TFields& typed = {})
{
    TGnlFatFrm& form = Reopen(user, kind, waybill, customer);
    user.Enter("Kod");
    form.Event([&] { form.SayfaKontrol->SelectPage(form.KayitTS); });
    form.Click(kind == afAIrs ? *form.IrsFat->IthalatBtn : *form.IrsFat->FaturalastirBtn);
    ProcessMessages();
    CHECK(form.SayfaKontrol->ActivePage() == form.IrsFatlastirTS && form.IrsFat->FatTar->Date().isValid());
    // Walks from field to field as a user would, until the focus is on the button. The limit of 30
    // ends the walk if a field does not let go of the focus.
    for (int i = 0; i < 30 && form.ActiveControl() != form.IrsFat->IrsFatlastirBtn; i++) {
        const auto text = typed.find(form.ActiveControl()->Name());
        Type(form, (text == typed.end() ? QByteArray("\n") : text->second + '\n').constData());
    }
    form.Click(*form.IrsFat->IrsFatlastirBtn);
    ProcessMessages();
}

// Changes the quantity of the first line, saves, and then deletes the invoice. It needs exactly
// one invoice of this kind, and no other entries in cahar and muhfis, since the last check counts
// those tables whole. The quantity brings its own Enter, as in "4\n".
static void CorrectAndTakeBack(
    TTypingUser& user, TAltFat kind, const char* customer, const char* quantity, const char* owed)
{
    const QString letter(QChar(AltFatKod[kind])),
        invoice = Value("select fatirs_no from fatuirs where ftirsip='" + letter + "'");
    TGnlFatFrm& form = Reopen(user, kind, invoice, customer);
    CHECK(form.FEnable && user.told.isEmpty());
    user.Enter("Kod");
    form.Event([&] { form.KalemGetir(0, true), form.FocusControl(form.Miktar); });
    Type(form, quantity);
    user.Enter("Kod");
    Save(user);
    // The absolute value lets one check serve sales and purchases, which stand on opposite sides
    // of the account.
    Expect("corrected", "select trim_scale(sum(abs(borc-alacak))) from cahar where belge_no='" + invoice + '\'', owed);
    Reopen(user, kind, invoice, customer).Key(VK_F7);
    ProcessMessages();
    // Counts cannot be negative, so a sum of 0 means that each of the three is 0.
    Expect("taken back",
        "select (select count(*) from fatuirs where ftirsip='" + letter
            + "') + (select count(*) from cahar) + (select count(*) from muhfis)",
        "0");
}

// The e-invoice of an export is made of its waybill: the invoice that follows bears its numbers.
static void Exports(TTypingUser& user)
{
    Run("insert into tblefatseri (seri, c_yedek2) values ('ACX', 'I'); update tblefatprm set ihracat='E'");
    // The settings were changed by SQL, past the program, so what it remembers of them must be
    // dropped and read again.
    ForgetParamQueries(), RefreshFatParams();
    const QString waybill = ExportWaybill(user, "USA1", TIhrIthTip(1));
    CHECK(waybill == "ACX000000000001");
    Invoice(user, afSIrs, waybill, "USA1");
    // 4 pieces at 100 make 400, with no tax on top.
    CorrectAndTakeBack(user, afSFat, "USA1", "4\n", "400");

    const QString second = ExportWaybill(user, "USA1", TIhrIthTip(1));
    {
        // The draft is made from the waybill before there is an invoice, which is the order this
        // part is about.
        TEfaturaManager drafts;
        drafts.Ihracat = true;
        drafts.AltFat = afSIrs;
        drafts.FaturaToEfatura(second);
    }
    Invoice(user, afSIrs, second, "USA1");
    // The official number has three letters, the year and nine digits. Leaving out the middle
    // keeps the check good in any year.
    Expect("one number",
        "select fatirs_no || ' ' || left(gib_fatirs_no, 3) || right(gib_fatirs_no, 9) from fatuirs where ftirsip='1'",
        second + " ACX000000002");
    CHECK(!Reopen(user, afSFat, second, "USA1").FEnable);  // as it was sent
    Expect("sent twice",
        "select count(*) from (" + CandidatesSql({.EDocType = ebEArsiv, .YurtDisiBelge = true}) + ") archive", "0");
    // The parts that follow share this database and count or select without naming a document, so
    // nothing may stay behind.
    Run("delete from tblefatura; delete from sthar; delete from fatuirs; delete from cahar; delete from muhfis");
}

// Without its code the e-invoice could never be made. It names the e-waybill as the buyer knows it.
static void RegisteredExport(TTypingUser& user)
{
    Run("update tblmuplan set agm='M' where hesap_kodu in ('192', '392')");
    Parameter("tecterkdvkodu='392', borclukdvkodu='192'");
    const QString waybill = ExportWaybill(user, "M1", ftIhrKayit);
    CHECK(waybill == "ACI000000000001");
    // No code is typed the first time: the program must say so and book nothing. The same waybill
    // is then still free for the second attempt.
    Invoice(user, afSIrs, waybill, "M1");
    CHECK(user.told.join('\n').contains("Özel Kod Girilmelidir"));
    Expect("not booked", "select count(*) from fatuirs where ftirsip='1'", "0");
    Invoice(user, afSIrs, waybill, "M1", {{"edtIstisna", "701"}});
    TEfaturaManager drafts;
    drafts.IsEArsiv = true;
    const UblNode sent = UblNode::FromXml(
        drafts.FaturaToEfatura(Value("select fatirs_no from fatuirs where ftirsip='1'")));
    CHECK(sent.text("DespatchDocumentReference/ID") == Value("select gib_fatirs_no from fatuirs where ftirsip='A'"));
    Run("delete from tblearsiv; delete from sthar; delete from fatuirs; delete from cahar; delete from muhfis");
}

// On paper a waybill takes no official number away from the e-waybills. It stands in the company's series.
static void OnPaper(TTypingUser& user)
{
    TGnlFatFrm& form = Begin(user, 3, "", "M1");
    form.Ebelge->SetFocus();
    Type(form, "\t");
    form.Ebelge->SetFocus();
    form.Ebelge->SetChecked(false);
    Type(form, "\t");
    user.Line("MAL", "1", "100");
    Save(user);
    // An empty official number becomes null and concat_ws skips it. The company's number standing
    // alone therefore proves that no official one was given.
    Expect("on paper", "select concat_ws(' ', fatirs_no, nullif(gib_fatirs_no, '')) from fatuirs", "A00000000000001");
    Run("delete from sthar; delete from fatuirs");
}

// The waybill of the supplier knows another rate than customs. His number stays, whoever passes "B formu".
static void Imports(TTypingUser& user)
{
    Run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='S1';"
        " update tblafatuprm set doviz_takip='E', doviz_takip_hangisi='1'; delete from doviz;"
        " insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values (current_date, 1, 40, 40, "
        "40, 40)");
    RefreshFatParams();
    {
        const ProgramScope waybills(KindProgram(afAIrs));
        TSampleDocument waybill(afAIrs);
        waybill.Head("IR1", "S1");
        // The sample is filled without a form, so these dates are set by hand to that of the
        // document.
        waybill.fat.Ust.FiyatTarihi = waybill.fat.Ust.Siparis_Test = waybill.fat.Ust.Tarih;
        // 2000 is the 50 in foreign currency, set below, at the day's rate of 40.
        waybill.Line("MAL", 10, 2000);
        TGnlKalem& line = *waybill.fat.FGnlKalemler.GetKalem(0);
        line.STra_DOVTIP = 1, line.STra_DOVFIAT = 50;
        CHECK(waybill.Save() || waybill.Tell());
    }
    Invoice(user, afAIrs, Padded("IR1"), "S1",
        {{"YenFatNo", "77"}, {"GibIrsFat", "SSS2026000000077"}, {"IthalatKur", "45"}});
    // 10 pieces at 50 and the customs rate of 45 make 22500; the waybill's rate of 40 would have
    // given 20000.
    Expect("import", "select gib_fatirs_no || ' ' || trim_scale(geneltoplam) from fatuirs where ftirsip='2'",
        "SSS2026000000077 22500");
    TGnlFatFrm& form = Reopen(user, afAFat, Padded("77"), "S1");  // customs had another rate
    user.Enter("Kod");
    form.Event([&] { form.KalemGetir(0, true), form.FocusControl(form.DovKur); });
    Type(form, "40\n");
    user.Enter("Kod");
    Save(user);
    Expect("at another rate", "select trim_scale(geneltoplam) from fatuirs where ftirsip='2'", "20000");
    // 20 pieces at 50 and the corrected rate of 40 make 40000.
    CorrectAndTakeBack(user, afAFat, "S1", "20\n", "40000");
    // The next part buys from S1 at plain prices, so his currency is taken back.
    Run("update tblcasabit set dovizlimi='H', doviz_tipi=0 where cari_kod='S1'");
}

// First two branches of one company, which share cards but keep their own documents and
// warehouses, then a second company with cards of its own. The head office must buy and sell
// before the scope changes, because the branch runs into that purchase and takes back that sale.
static void Branches(TTypingUser& user)
{
    TBranchCard branch = ReadBranches().front();
    branch.Number = -1, branch.HeadOffice = false, branch.Title = "Ankara";
    SaveBranch(branch, {}, true);
    Card(user, lookups::Stocks, "YENI", {{"STOK_ADI", "Yeni"}});  // later, and theirs, too
    Expect("cards", "select string_agg(distinct sube_kodu::text, ',') from tblstsabit", "-1");

    Begin(user, 2, "100", "S1");
    user.Line("MAL", "10", "60");
    Save(user);
    Begin(user, 1, "", "M1");
    user.Line("MAL", "4", "90");
    Save(user);
    const QString sold = Value("select fatirs_no from fatuirs where ftirsip='1'");
    // The cards now name a warehouse the branch does not own. OwnWarehouse must answer 0 for it
    // there, and the returned goods must go to warehouse 2 all the same.
    Run("update tblstsabit set depo_kodu=1");  // of the head office
    {
        const BranchScope there(1);
        RefreshFatParams();
        TGnlFatFrm& again = Begin(user, 2, "100", "S1");
        again.Event([&] { again.SayfaKontrol->SelectPage(again.KalemTS); });
        // The form stays on its first page, since supplier and number are those of the head
        // office's purchase.
        CHECK(again.SayfaKontrol->ActivePage() == again.UstTS);
        CHECK(user.told.join('\n').contains("numaralı belge"));  // which the head office has already
        Expect("the supplier's number", "select count(distinct gib_fatirs_no) from tblfatuirs where ftirsip='2'", "1");
        TXQuery q;
        CHECK(OwnWarehouse(q, 1) == 0 && OwnWarehouse(q, 2) == 2);

        TGnlFatFrm& form = Begin(user, 2, "R1", "M1");
        form.DocumentType->Set(ftIade);
        user.Enter("Kod", "MAL\n");
        user.Enter("IadeFatNo", sold + '\n');
        user.Enter("Miktar", "1\n");
        user.Enter("Kod");
        Save(user);
        // The piece returns at the 60 it was bought for, not at the 90 it was sold for. The
        // pattern is needed because the stored number has zeros before R1.
        Expect("what came back",
            "select trim_scale(sthar_iaf) || ' in ' || depo_kodu from sthar where fisno like '%R1'", "60 in 2");
    }
    const TParameterValues asRead = ReadParameters();
    TParameterValues typed = asRead;
    for (size_t g = 0; g < typed.size(); g++)
        for (size_t p = 0; p < typed[g].size(); p++)
            if (!qstrcmp(Parameters()[g].parameters[p].column, "KDV_ORAN_5"))
                typed[g][p] = "8";
    // Only the one rate differs between the two sets, and saving it once must reach the rows of
    // both branches.
    SaveParameters(typed, asRead);
    Expect("a rate for both", "select string_agg(trim_scale(kdv_oran_5)::text, ',') from tblparam where sube_kodu >= 0",
        "8,8");

    // Another company, which does not want the first one's cards.
    branch.Unit = 2, branch.Title = branch.UnitTitle = "Beta", branch.TaxNumber = "1234567890";
    const int beta = SaveBranch(branch, {});
    // The card has -1 as its branch, like the shared ones, but belongs to unit 2. Each company
    // must therefore find its own card and miss the other's.
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu) values ('BETA', 'Beta', -1, 2)");
    CHECK(CodeExists(lookups::Stocks, "MAL") && !CodeExists(lookups::Stocks, "BETA"));
    const BranchScope there(beta);
    CHECK(CodeExists(lookups::Stocks, "BETA") && !CodeExists(lookups::Stocks, "MAL"));
    CHECK(!CodeExists(lookups::Customers, "M1"));
}

int main()
{
    const db::TestDatabase database(db::Companies::Demo);
    TNewCompany company = OwnCompanyOfTests();
    company.EDocumentSeries = "AC";
    CreateCompany(company, database.login());
    // The first road enters the customers and the stock card that the others use, so it has to
    // stay in front. All of them work on the same database.
    const TRoads roads{
        [](TTypingUser& user) {
            const auto customer = [&](const char* code, const char* kind, const char* account, const char* country,
                                      const char* taxNumber) {
                Card(user, lookups::Customers, code,
                    {{"CARI_ISIM", code}, {"CARI_TIP", kind}, {"M_KOD", account}, {"VERGI_NUMARASI", taxNumber},
                        {"ULKE_KODU", country}, {"CARI_ADRES", "1"}, {"CARI_ILCE", "Merkez"}, {"CARI_IL", "İzmir"}});
            };
            customer("USA1", "Alıcı", "120-01-001", "US", "2222222222");
            customer("M1", "Alıcı", "120-01-001", "TR", "1234567890");
            customer("S1", "Satıcı", "320-01-001", "TR", "3300000004");
            Card(user, lookups::Stocks, "MAL", {{"STOK_ADI", "Mal"}, {"GUMRUKTARIFEKODU", "123456789012"}});
        },
        Exports, RegisteredExport, OnPaper, Imports, Branches};
    return Work(database.login(), {.user = "demo", .password = "demodemo", .company = "ACME"}, roads);
}
