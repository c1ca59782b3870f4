// Rules of the header page: electronic documents, foreign trade, the delivery customer, locks and links.
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/conversion/tests/foreign_trade.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header/document_files.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/reports/rules/print/document_fields.h"
#include "module/ui/framework/control_rights.h"
#include "module/ui/links/link_actions.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

// Checks the header page by putting the database into a certain state, opening or typing a
// document and comparing which fields are open, whether the page may be left and which messages
// appeared. TClerk collects the messages in told, and ExpectTold empties it with each check, so a
// message that nobody expected turns up at the next one. The cases share one database and use each
// other's documents: StoredDocuments leaves invoice 6 and waybill 8 behind, which Transit and
// Links open. E-documents are switched on in Series and off again in ReceivedInvoice. The macro
// needs a variable named user where it is used.
#define EXPECT_TOLD(message) user.ExpectTold(message, __LINE__)

// Each way into a document begins with CloseAll, which also empties told. What a check finds after
// Start or Begin was therefore said by the opening itself and not by the closing of the form
// before.
struct TClerk : TTypingUser {
    void CloseAll()
    {
        for (TGnlFatFrm* form; (form = Form()); ProcessMessages())
            form->CloseForm();
        told.clear();
    }
    TGnlFatFrm& Start(TAltFat kind, const QString& stored = {}, const QString& customer = "120001")
    {
        CloseAll();
        const TFormAcInfo request{stored.isEmpty() ? QString() : stored.rightJustified(15, '0'), customer, {}};
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
        ProcessMessages();
        return form;
    }
    // Types number and customer as a user does, while Start with a stored number hands both over
    // in the request. The two roads can give different messages for the same document, as
    // LastYearsPurchase shows.
    TGnlFatFrm& Begin(TAltFat kind, const char* number, const char* customer = "120001")
    {
        TGnlFatFrm& form = Start(kind);
        Header(number, customer);
        return form;
    }
    // One at 90, with VAT 108: the smallest document that can be saved, and the source of the
    // 108,00 among the due dates.
    void Lamp()
    {
        Enter("Kod");
        CHECK(Form()->Feed->Add({{"STK-001", 1, {{"Fiyat", 90.0}}}}));
        ProcessMessages();
    }
    void Save()
    {
        Enter("Kod");
        Totals();
        Form()->Toplamlar->ToplamOKBtn->Click();
        ProcessMessages();
    }
    // The verdict is copied to allowed only after the handler has returned. If it breaks off with
    // an exception that Guard keeps, the result stays false, as a refusal.
    bool LeaveHeader() const
    {
        bool allowed = false;
        Form()->Guard([&] {
            bool answer = true;
            Form()->bdyaChanging(Form()->KalemTS, answer);
            allowed = answer;
        });
        return allowed;
    }
    // The text of the message only has to be contained in what was said, so others may stand
    // beside it. With 0 nothing at all may have been said. A failure is printed with the given
    // line and counted, and the test goes on.
    void ExpectTold(int message, int line)  // in a box or the status line; 0: nothing
    {
        if (Form() && Form()->UstSB->SimplePanel())
            told += Form()->UstSB->SimpleText();
        const QString all = std::exchange(told, {}).join(" | ");
        if (message ? !all.contains(FormText(message)) : !all.isEmpty())
            std::printf("line %d: '%s' instead of message %d\n", line, qPrintable(all), message), failures++;
    }
};

// The text goes into the update as it stands, so one call can set several columns, separated by
// commas. The parameters are then read again.
static void EDocumentParameter(const char* setting)
{
    Run(QString("update tblefatprm set ") + setting);
    RefreshFatParams();
}

static void Series(TClerk& user)
{
    Run("insert into tblefatseri (seri,c_yedek2) values ('EFA',null), ('IHR','I')");
    Run("insert into tbleirsseri (seri) values ('IRS')");
    Run("update tblcasabit set vergi_numarasi='2222222222' where cari_kod='120002'");
    Run("insert into tbleirscari (identifier,alias,tarih) values ('2222222222','pk','2020-01-01')");
    EDocumentParameter("efatenteg='E', ihracat='E', irsaliye='E'");
    const struct {
        TAltFat kind;
        const char *number, *customer;
        TFatTip type;
        bool eWaybill, passes;
        int told;
        // nullptr leaves the official number unchecked. An empty text demands that there is none,
        // since the first three characters are compared with it.
        const char* official;  // how it begins
    } cases[] = {
        {afSFat, "IHR000000000001", "120001", ftAcik, false, false, 4749, nullptr},
        {afSFat, "EFA000000000001", "120001", ftAcik, false, false, 4038, nullptr},
        {afSIrs, "AAA000000000001", "120001", ftIhracat, false, false, 4827, nullptr},
        {afSIrs, "IHR000000000001", "120001", ftIhracat, false, true, 0, "IHR"},
        {afSIrs, "IHR000000000001", "120001", ftAcik, false, false, 4055, nullptr},
        {afSIrs, "AAA000000000001", "120001", ftAcik, true, false, 4825, nullptr},
        {afSIrs, "IRS000000000001", "120002", ftAcik, true, true, 0, "IRS"},
        {afSIrs, "AAA000000000001", "120002", ftAcik, false, true, 5056, ""},
    };
    for (const auto& c : cases) {
        TGnlFatFrm& form = user.Begin(c.kind, c.number, c.customer);
        form.DocumentType->Set(c.type);
        // Only an export gets an export type, the first of the list. -1 takes the choice away.
        Choose(form.IthIhr_tipi, c.type == ftIhracat ? 0 : -1);
        Tick(form.Ebelge, c.eWaybill);
        CHECK(user.LeaveHeader() == c.passes);
        // Passes the place of the case in the table instead of a source line, counted from 0, so a
        // failure can be told apart within the loop.
        user.ExpectTold(c.told, int(&c - cases));
        CHECK(!c.official || TextOf(form.Gib_Numara).left(3) == c.official);
    }
}

static void Switches(TClerk& user)
{
    Run("update tblcasabit set vergi_numarasi='2222222222' where cari_kod='120002'");
    Run("insert into tblefatcari (identifier,alias,tarih) values ('2222222222','pk','2020-01-01')");
    PARAM prm = GetFatParam(afSFat);
    // Changes a copy of the parameters that is handed straight to the form below. The stored
    // parameters stay as they are, so nothing has to be put back.
    prm.HALFATURASI = prm.IDISUYGULAMASI = true;
    // Both fields depend on the series: EFA was entered as one for e-invoices in the case before
    // and opens them, AAA is unknown and keeps them closed.
    for (const auto& [number, open] : {std::pair{"EFA000000000001", true}, {"AAA000000000001", false}}) {
        user.CloseAll();
        const TGnlFatFrm* form = TForm::New<TGnlFatFrm>(nullptr, afSFat, prm);
        ProcessMessages();
        user.Header(number, "120002");
        CHECK(form->cmbHalFat->Enabled() == open && form->chbIdis->Enabled() == open);
    }

    // An accommodation tax and the fees of a market go when the invoice is of that kind no longer.
    user.CloseAll();
    prm.KONAKLAMA = 2;
    prm.KONVERORAN = 2;
    TGnlFatFrm& form = *TForm::New<TGnlFatFrm>(nullptr, afSFat, prm);
    ProcessMessages();
    user.Header("AAA000000000002", "120002");
    TUstBilgiler& header = form.GnlFat->Ust;
    header.Konaklama = 1;
    header.HalFaturasi = THalFatTip::ftHalKomisyon;
    // The array counts from 1, so 30, 20 and -106 stand in places 1, 2 and 3. Once both kinds are
    // taken away TakeHeader has to clear the last two and leave the 30.
    header.Fat_AltM = {{30, 20, -106}};
    Tick(form.chbKonaklama, false);
    Choose(form.cmbHalFat, 0);
    form.TakeHeader();
    CHECK(header.Fat_AltM[1] == 30 && header.Fat_AltM[2] == 0 && header.Fat_AltM[3] == 0);
    TGnlFatFrm& waybill = user.Start(afSIrs);
    waybill.Type("IRS000000000002\n");
    // Answers the next window by typing the code and Enter. The comma makes the lambda return true
    // whatever Type gives.
    const TPreparedAnswers picks({.Form = [](TForm& list) { return list.Type("120002\n"), true; }});
    CHECK(waybill.Menus->Run("ErsaliyeCarileriSeimi1") && TextOf(waybill.CariKod) == "120002");
}

static void Transit(TClerk& user)
{
    Parameter("transit_irs='E'");
    Run("update tblafatuprm set transit_irs='E'");
    RefreshFatParams();
    // Works on waybill 8 of StoredDocuments. The message is the same for both notes, but with the
    // one that begins with TRANSIT the field is closed, and with TRN it stays open.
    Run("update tblfatuirs set aciklama='TRANSIT:00000003', cari_kod2='120001' where ftirsip='4'");
    CHECK(!user.Start(afAIrs, "8", "320001").Transit_irs->Enabled());
    EXPECT_TOLD(1825);
    Run("update tblfatuirs set aciklama='TRN:T00000000000008' where ftirsip='4'");
    CHECK(user.Start(afAIrs, "8", "320001").Transit_irs->Enabled());
    EXPECT_TOLD(1825);
    Run("update tblfatuirs set aciklama=null, cari_kod2=null where ftirsip='4'");
    Run("update tblafatuprm set transit_irs='H'");
    Parameter("transit_irs='H'");
}

static void ReceivedInvoice(TClerk& user)
{
    Run("update tblcasabit set vergi_numarasi='1111111111' where cari_kod='320001'");
    Run("insert into tblefatcari (identifier,alias,tarih) values ('1111111111','pk','2020-01-01')");
    TGnlFatFrm* form = &user.Begin(afAFat, "9", "320001");
    user.Enter("Gib_Numara", "ABC123\n");
    // Ten zeros fill the six characters up to 16. Passing the header again must not change the
    // number any more.
    CHECK(TextOf(form->Gib_Numara) == "0000000000ABC123");
    form->SetActiveControl(form->Tarih);
    form->Type("\n");
    CHECK(TextOf(form->Gib_Numara) == "0000000000ABC123");

    form = &user.Begin(afAFat, "ABC2026000000009", "320001");  // the number on the invoice, whole
    // The official number has 16 places and the document's own 15, so the first digit of the year
    // is dropped: ABC, 026 and 000000009.
    CHECK(TextOf(form->Numara) == "ABC026000000009" && TextOf(form->Gib_Numara) == "ABC2026000000009");

    // Takes the place of the window in which a received invoice is picked. It declines when a
    // number is already there, and otherwise fills in both the number and the id 77.
    const TScreenEntry list(TDocScreen::EDocumentChoice, [](const TScreenCall& call) {
        if (!call.document.Ust.Gib_Fatirs_No.isEmpty())
            return false;
        call.document.fFatnoLinkedEfatnoId = 77;
        call.document.Ust.Gib_Fatirs_No = QString("ABC2026000000009");
        return true;
    });
    form = &user.Begin(afAFat, "9", "320001");
    // An empty official number lets leaving the header call the choice, which fills it. Typing a
    // different number afterwards must break the link, so the id goes back to 0 while the typed
    // number stays.
    Put(form->Gib_Numara, QString());
    CHECK(user.LeaveHeader() && TextOf(form->Gib_Numara) == "ABC2026000000009");
    CHECK(form->GnlFat->fFatnoLinkedEfatnoId == 77);
    EXPECT_TOLD(4751);
    Put(form->Gib_Numara, QString("ABC2026000000010"));  // it was another one
    CHECK(user.LeaveHeader() && TextOf(form->Gib_Numara) == "ABC2026000000010");
    CHECK(!form->GnlFat->fFatnoLinkedEfatnoId);
    TScreenEntry(TDocScreen::EDocumentChoice, nullptr);
    Run("delete from tblefatcari");
    EDocumentParameter("efatenteg='H', ihracat='H', irsaliye='H'");
}

// Each year the supplier begins with number 1. Last year's invoice is not the one that is typed, unless it is named.
static void TheSuppliersNextYear(TClerk& user)
{
    Run("delete from korvan.prgozelprm where anahtar = 'ALISFATNOYIL'");  // as in companies of earlier versions
    // The setting was deleted in the database only, so the session has to read its parameters
    // again before the form can notice.
    NeededSession().ParamDoldur();
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, gib_fatirs_no, tipi, tarih) values"
        " (0, '2', 'EGE000000000001', '320001', 'EGE2026000000001', 2, current_date)");
    // The stored invoice has an own number without a year. Typing its official number finds it,
    // and the own number shown is the stored one. The number of 2027 finds nothing and is
    // shortened in the usual way to EGE027000000001.
    for (const auto& [official, number, stored] :
        {std::tuple("EGE2027000000001", "EGE027000000001", false), {"EGE2026000000001", "EGE000000000001", true}}) {
        const TGnlFatFrm& form = user.Begin(afAFat, official, "320001");
        CHECK(TextOf(form.Numara) == number && TextOf(form.Gib_Numara) == official && IsStored(*form.GnlFat) == stored);
    }
    Run("delete from tblfatuirs where fatirs_no = 'EGE000000000001'");
    WriteSetting("EFATURA", "ALISFATNOYIL", "1");
}

// Who passes the number of a purchase has not entered one, however often he tries, and another supplier's bill keeps
// the number that was typed.
static void PassedNumber(TClerk& user)
{
    TGnlFatFrm* form = &user.Begin(afAFat, "", "320001");
    // Tried twice, because the first refusal must not leave a number behind that lets the second
    // attempt pass. Removing the zeros makes a field that was merely padded count as empty.
    for (int attempt = 0; attempt < 2; attempt++) {
        user.Enter("FiyatTarihi", "\n");
        CHECK(!user.LeaveHeader() && QString(TextOf(form->Numara)).remove('0').isEmpty());
        EXPECT_TOLD(9233);
        user.Enter("CariKod", "320001\n");
    }
    // Both numbers are filled up to 15 places, three digits with twelve zeros and twelve digits
    // with three. Changing the supplier afterwards may not give the document another number.
    for (const auto& [number, stored] :
        {std::pair("123", "000000000000123"), std::pair("510012345678", "000510012345678")}) {
        form = &user.Begin(afAFat, number, "320001");
        user.Enter("FiyatTarihi");
        form->CariKod->SetFocus();
        form->Type("120001\n");
        CHECK(TextOf(form->Numara) == stored);
    }
}

// With the mouse the day and the type may come first.
static void ChosenBeforeTheNumber(TClerk& user)
{
    // Typing the number looks for a stored document, and finding none must not reset the day and
    // the type chosen before. This holds for purchase and sale, invoice and waybill alike.
    for (const TAltFat kind : {afAFat, afAIrs, afSFat, afSIrs}) {
        TGnlFatFrm& form = user.Start(kind);
        form.Tarih->SetFocus();
        form.Tarih->SelectAll();
        form.Type("30122026");
        form.Tipi->SetFocus();
        form.DocumentType->Set(ftIade);
        form.Numara->SetFocus();
        form.Numara->SelectAll();
        form.Type("77\n");
        user.Enter("CariKod", kind == afAFat || kind == afAIrs ? "320001\n" : "120001\n");
        CHECK(TextOf(form.Numara) == "000000000000077" && form.GnlFat->Ust.FatIrs_No == "000000000000077");
        CHECK(DateOf(form.Tarih) == DateOf(2026, 12, 30) && form.DocumentType->Chosen() == ftIade);
    }
}

// Papers have short numbers, which come again.
static void LastYearsPurchase(TClerk& user)
{
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tipi, tarih) values (0, '2', "
        "'000000000000078', '320001', 2, '2019-01-10')");
    CHECK(IsStored(*user.Begin(afAFat, "78", "320001").GnlFat));
    // Who types a short number may mean a new paper, so he is told the date of the one that was
    // found. Who picks it from a list or comes by a link has already chosen it and hears nothing.
    CHECK(std::exchange(user.told, {}).join(' ').contains("10.01.2019"));
    CHECK(IsStored(*user.Start(afAFat, "78", "320001").GnlFat));  // picked from a list
    EXPECT_TOLD(0);
    TKorFormlinkFactory::GetKorLink(ActAlisFat, {"000000000000078", "320001"}).LinkExecute();
    ProcessMessages();
    CHECK(IsStored(*user.Form()->GnlFat));
    EXPECT_TOLD(0);
    Run("delete from tblfatuirs where fatirs_no = '000000000000078'");
}

static void ForeignTrade(TClerk& user)
{
    WriteSetting("DISTICARET", "DOSYABILGILERIGOSTERME", "");  // that module is not installed
    user.Begin(afSSip, "1");
    user.Lamp();
    user.Save();
    // The form below is created directly and not through Start, so the open one has to be closed
    // by hand.
    user.CloseAll();
    TGnlFatFrm* form = TGnlFatFrm::DisTicFormOlustur(nullptr, afSSip, nullptr, "DOSYA@1");
    ProcessMessages();
    CHECK(form->KorMdlNo == 48 && form->KorPrgNo == 6 && LabelOf(form->CariKod)->Caption() == FormText(943));
    // Order 1 was written without the file and may not be opened from it. The form stays new, with
    // the cursor in the number.
    form->Type("1\n");
    EXPECT_TOLD(3668);
    CHECK(form->GnlFat->IsYeni() && form->Numara->Focused());
    user.Header("2");
    // Passing the export type empty gives a message. The first entry, at index 0, is then stored
    // as exporttype 1, next to type 6 and the reference of the file.
    user.Enter("IthIhr_tipi", "\n");
    EXPECT_TOLD(22502);
    Choose(form->IthIhr_tipi, 0);
    user.Lamp();
    user.Save();
    Expect("order abroad", "select concat_ws(' ',tipi,exporttype,exportrefno) from sipamas where fatirs_no like '%02'",
        "6 1 DOSYA@1");
    CHECK(user.Form()->KorMdlNo == 48);
    // Opened in the ordinary way, without the file being named, the saved order still has to show
    // its export type and reference.
    form = &user.Start(afSSip, "2");
    CHECK(form->IthIhr_tipi->Visible() && TextOf(form->exportrefnumara) == "DOSYA@1");
}

static void Delivery(TClerk& user)
{
    Parameter("farkli_teslim_yeri='E'");
    WriteSetting("CARI", "TESLIMCARIGOSTERME", "1");
    // Only 120002 is tied to 120001. An unknown code and the untied 320001 are refused with
    // different messages, while the customer himself is accepted.
    Run("update tblcasabitek set baglicarikod='120001' where cari_kod='120002'");
    Run("update tblcasabit set isletme_kodu=-3 where cari_kod in ('120002', '320001')");
    TGnlFatFrm* form = &user.Begin(afSIrs, "3");
    CHECK(!form->TesAdres->Enabled());
    user.Enter("TesKod", "YOK\n");
    EXPECT_TOLD(9231);
    user.Enter("TesKod", "320001\n");
    EXPECT_TOLD(5311);
    user.Enter("TesKod", "120001\n");  // the customer himself
    CHECK(!form->TesKod->Focused() && form->GnlFat->Ust.TesCari.Kod == "120001");
    form->TesKod->SetFocus();
    // The beginning of a code is put in without leaving the field, and the menu completes it to
    // 120002, the last customer that begins with 1200.
    Put(form->TesKod, "1200");
    CHECK(form->Menus->Run("BalayanlarnSonuncusu1") && TextOf(form->TesKod) == "120002");
    form->Type("\n");
    CHECK(form->TesAdres->Enabled()
        && TextOf(form->TesIsim) == Value("select cari_isim from casabitteslim where cari_kod='120002'"));
    user.Lamp();
    user.Save();
    // Clears the delivery customer on the stored line, so that the value found at the end can only
    // come from the menu entry that copies it from the header.
    Run("update tblsthar set sthar_carikod=null where fisno like '%03'");
    form = &user.Start(afSIrs, "3");
    user.Enter("Kod");
    CHECK(form->Menus->Run("eslimCariyiKalemlereYanst1"));
    user.Save();
    Expect("on the lines", "select sthar_carikod from sthar where fisno like '%03'", "120002");

    form = &user.Start(afSIrs);
    form->Type("4\n");
    {
        const TPreparedAnswers picks({.Form = [](TForm& list) { return list.Type("120002\n"), true; }});
        CHECK(form->Menus->Run("BalantCariSeimi1"));
    }
    CHECK(TextOf(form->CariKod) == "120001" && TextOf(form->TesKod) == "120002");
    Run("update tblcasabit set isletme_kodu=1 where isletme_kodu=-3");
    RemoveSetting("CARI", "TESLIMCARIGOSTERME");
    Parameter("farkli_teslim_yeri='H'");
}

static void SubCode(TClerk& user)
{
    Run("insert into tblcarialtkod (cari_kod,caltkod,tip) values ('120001','120002',3)");
    TGnlFatFrm* form = &user.Start(afSSip);
    form->Type("5\n");
    // Put writes the code without the field being passed, so the check made on entry has not run.
    // Leaving the page has to catch the sub code on its own.
    Put(form->CariKod, "120002");  // never left forward
    CHECK(!user.LeaveHeader());
    EXPECT_TOLD(2010);
    Run("delete from tblcarialtkod");
}

static void StoredDocuments(TClerk& user)
{
    user.Begin(afSFat, "6");
    user.Lamp();
    user.Save();
    // Opens the invoice again before each attempt, as the tables were changed behind the form, and
    // drops what the opening said, so that only the refusal of the delete counts.
    const auto deleteIt = [&] {
        user.Start(afSFat, "6");
        user.told.clear();
        user.Form()->KorDSMes(naDelete);
        ProcessMessages();
    };
    InstallForeignTrade();
    Run("update tblfatuirs set tipi=6 where ftirsip='1'");
    deleteIt();
    EXPECT_TOLD(2026);
    Expect("an export invoice stays", "select count(*) from fatuirs where ftirsip='1'", "1");

    Run("update tblfatuirs set tipi=4 where ftirsip='1'");
    Run("update tblstsabitek set tur='F' where stok_kodu='STK-001'");
    // Opened as a return and turned into a sale, which the kind of its article forbids. The
    // refusal also has to put the type back to what it was.
    TGnlFatFrm* form = &user.Start(afSFat, "6");
    form->DocumentType->Set(ftAcik);
    CHECK(!user.LeaveHeader() && form->DocumentType->Chosen() == ftIade);
    EXPECT_TOLD(1980);
    Run("update tblstsabitek set tur=null where stok_kodu='STK-001'");

    // The lines of a saved document are not in memory yet when its type changes.
    Parameter("iadetesmik='E'");
    // The order number stands only on the stored line, so the refusal proves that the check reads
    // the lines from the database.
    Run("update tblsthar set sthar_sipnum='1' where sthar_ftirsip='1'");
    form = &user.Start(afSFat, "6");
    form->DocumentType->Set(ftAcik);
    CHECK(!user.LeaveHeader());
    EXPECT_TOLD(4929);
    Run("update tblsthar set sthar_sipnum=null where sthar_ftirsip='1'");
    Run("update tblfatuirs set tipi=2 where ftirsip='1'");

    form = &user.Start(afSFat, "6");
    user.Enter("Kod");
    user.Totals();
    // The key is made of the kind 1, the 15 places of the number and the customer 120001, joined
    // without separators.
    CHECK(form->Dosyalar->EkliDosyalarGrp->Visible() && form->Dosyalar->NIfatura->Code() == "1000000000000006120001");

    form = &user.Start(afSFat, "6");
    FocusAndSelect(form->Numara, true);
    form->Type("7\n");
    CHECK(form->CariKod->Focused());  // which the saved document had closed

    form = &user.Start(afSFat, "6");
    form->SetChangeLocked(true);
    // A locked document closes the type and makes the date read-only, but the number stays open,
    // since calling another document is the way out of it.
    CHECK(!form->FEnable && !form->Tipi->Enabled() && form->Tarih->ReadOnly() && form->Numara->Enabled());
    Put(form->Numara, "7");
    // Number 7 is a new document, so the lock of the former one must not stay on the fields.
    form->Choice->OpenNumber();
    CHECK(form->FEnable && form->Tipi->Enabled() && !form->Tarih->ReadOnly() && !form->baglantino->Enabled());

    user.Begin(afAIrs, "8", "320001");
    user.Lamp();
    user.Save();
    CHECK(!user.Start(afAIrs, "8", "320001").Tarih->ReadOnly());
    // Two things are tested with one opening: the row in tblkkmas makes the date read-only, and
    // the reference shared with the proforma marks the waybill as one of foreign trade.
    Run("insert into tblkkmas (kkno,irsaliyeno,sthar_gckod) values ('1','000000000000008','G')");
    Run("update tblfatuirs set exportrefno='X' where ftirsip='4'");
    Run("insert into tblproformamas (sube_kodu,ftirsip,fatirs_no,cari_kodu,exportrefno) select "
        "sube_kodu,'Q',fatirs_no,cari_kodu,'X' from tblfatuirs where ftirsip='4'");
    form = &user.Start(afAIrs, "8", "320001");
    CHECK(form->Tarih->ReadOnly() && form->FDisTicBelgesi);
}

static void ImportedPurchase(TClerk& user)
{
    user.Begin(afAFat, "19", "320001");
    user.Lamp();
    user.Save();
    // A row with an envelope in tblefatura would mean for a sale that it was sent. For a purchase
    // it says where the invoice came from, so the form must stay open to changes.
    Run("insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu,zarfid) "
        "values (0,'2','000000000000019','320001','Z')");
    TGnlFatFrm& form = user.Start(afAFat, "19", "320001");
    CHECK(!form.GnlFat->IsYeni() && form.FEnable && !form.Locks->IsSent());
    Run("delete from tblefatura");

    // Made of a waybill that is in the ledger: it stays as it is, once it was confirmed.
    Run("update tblfatuirs set yedek='F' where ftirsip='2'");
    CHECK(!user.Start(afAFat, "19", "320001").FEnable);
    Run("update tblfatuirs set update_kodu='Y' where ftirsip='2'");
    CHECK(user.Start(afAFat, "19", "320001").FEnable);
    Run("update tblfatuirs set yedek=null, update_kodu=null where ftirsip='2'");
}

static void CancelledEArchive(TClerk& user)
{
    user.Begin(afSFat, "61");
    user.Lamp();
    user.Save();
    // The 1 in the select list is the kind of the document, and %1 the type of the row. The row
    // with type 0 is still there when the one with type 1 is added, and then the second message
    // has to appear alone or beside the first.
    const QString row = "insert into tblearsiv (sube_kodu,ftirsip,fatirs_no,cari_kodu,tip,durum,earsivid) "
                        "select sube_kodu,'1',fatirs_no,cari_kodu,'%1',2,'A' from tblfatuirs "
                        "where ftirsip='1' and fatirs_no='000000000000061'";
    Run(row.arg(0));
    user.Start(afSFat, "61");
    EXPECT_TOLD(4512);
    Run(row.arg(1));
    user.Start(afSFat, "61");
    EXPECT_TOLD(31494);
    Run("delete from tblearsiv");
}

// Waybills that have gone out electronically, or move into another year.
static void StoredWaybills(TClerk& user)
{
    EDocumentParameter("efatenteg='E', ihracat='E', irsaliye='E'");
    user.Begin(afSIrs, "IRS000000000020");
    user.Lamp();
    user.Save();
    Run("insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu,yedek4) "
        "values (0,'3','IRS000000000020','120001',3)");
    // Without an envelope the row counts as a draft: the waybill is locked, and the mark for
    // electronic documents is set but cannot be taken away.
    TGnlFatFrm* form = &user.Start(afSIrs, "IRS000000000020");
    CHECK(user.told.join(' ').contains("taslağı"));
    CHECK(form->FisEfatura && !form->FEnable && form->Ebelge->Checked() && !form->Ebelge->Enabled());  // a draft
    Run("update tblefatura set zarfid='Z', durum=2");
    CHECK(!user.Start(afSIrs, "IRS000000000020").Ebelge->Enabled());
    EXPECT_TOLD(4840);
    // The answer refers to the waybill through the uuid, so that has to be filled before the row
    // in tblefatyanit can be found.
    Run("update tblefatura set uuid='U'");
    Run("insert into tblefatyanit (yanitid, refzarfid, durum) values ('Y', 'U', 3)");
    user.Start(afSIrs, "IRS000000000020");
    EXPECT_TOLD(31495);
    Run("delete from tblefatyanit");
    // With the answer gone the waybill counts as sent again. The right, given to the user of the
    // session for program 147, is then the only thing that opens the mark.
    Run(QString("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, duzeltme, silme) "
                "values (%1, -1, 1, 147, 'E', 'E', 'E')")
            .arg(NeededSession().User()));
    CHECK(user.Start(afSIrs, "IRS000000000020").Ebelge->Enabled());  // to whom the right was given
    Run("delete from tblefatura");

    // One that was invoiced is only shown, and whoever presses a key hears why.
    Run("update tblfatuirs set ftirsip='A' where fatirs_no='IRS000000000020'");
    form = &user.Start(afSIrs, "IRS000000000020");
    EXPECT_TOLD(2088);
    form->KorDSMes(naPost);
    ProcessMessages();
    CHECK(form->SayfaKontrol->ActivePage() == form->UstTS);
    EXPECT_TOLD(2088);

    form = &user.Begin(afSIrs, "IHR000000000021");
    form->DocumentType->Set(ftIhracat);
    Choose(form->IthIhr_tipi, 0);
    Tick(form->Ebelge, false);
    form->SayfaKontrol->SelectPage(form->KalemTS);
    ProcessMessages();
    user.Lamp();
    user.Save();
    form = &user.Start(afSIrs, "IHR000000000021");
    // Another year needs another official number: the series IHR, the four digits of the new year
    // and the last nine of the old number, 16 places together. The cursor stays in the date so
    // that the change is seen.
    const QDateTime later = DateOf(form->Tarih).addYears(1);
    Put(form->Tarih, later);
    form->Type("\n");
    ProcessMessages();
    EXPECT_TOLD(4062);
    CHECK(TextOf(form->Gib_Numara) == "IHR" + QString::number(later.date().year()) + "000000021");
    CHECK(DateOf(form->fiilitarihi) == later && form->Tarih->Focused());
    // Back in its own year the waybill gets the number under which it was stored, and not a newly
    // built one.
    Put(form->Tarih, later.addYears(-1));
    form->Type("\n");
    ProcessMessages();
    CHECK(TextOf(form->Gib_Numara) == form->GnlFat->Ust.Gib_Fatirs_No);
    EDocumentParameter("efatenteg='H', ihracat='H', irsaliye='H'");
}

static void ClosedInvoices(TClerk& user)
{
    // Tries to delete the open document and looks in the table whether it is still there. In the
    // pattern only %1 is replaced, so 22 gives '%22'. It empties told first, so a check after it
    // sees what the delete said.
    const auto staysAfterDelete = [&](const char* number) {
        user.told.clear();
        user.Form()->KorDSMes(naDelete);
        ProcessMessages();
        return Value(QString("select count(*) from fatuirs where fatirs_no like '%%1'").arg(number)) == "1";
    };
    user.Begin(afAFat, "22", "320001");
    user.Lamp();
    user.Save();
    Run("insert into tblfiyfarkmas (sube_kodu,ftirsip,fatirs_no,cari_kodu) values (0,'2','000000000000022','320001')");
    CHECK(!user.Start(afAFat, "22", "320001").FEnable && staysAfterDelete("22"));
    EXPECT_TOLD(3550);

    user.Begin(afSFat, "23");
    user.Lamp();
    user.Save();
    // Changes one mark at a time and opens the invoice again: first the one in externalrefid, then
    // the one in kapatilmis. The earlier is cleared with the same update, so each message has a
    // single cause.
    Run("update tblfatuirs set externalrefid='fgKurFarkiFat' where fatirs_no like '%23'");
    CHECK(!user.Start(afSFat, "23").FEnable);
    EXPECT_TOLD(5399);
    Run("update tblfatuirs set externalrefid=null, kapatilmis='X' where fatirs_no like '%23'");
    user.Start(afSFat, "23");
    EXPECT_TOLD(3074);
    Run("update tblfatuirs set kapatilmis=null where fatirs_no like '%23'");

    // Of an export through the buyer, only the one straight from an order may go. Its lines are read to know that.
    Run("update tblfatuirs set tipi=6, exporttype=5 where fatirs_no like '%23'");
    user.Start(afSFat, "23");
    CHECK(staysAfterDelete("23") && !user.LeaveHeader());
    EXPECT_TOLD(2026);
    Run("update tblfatuirs set tipi=2, exporttype=0 where fatirs_no like '%23'");

    // The reference belongs to the open form and ends with it, so it is used for the print log at
    // once, before the next Start.
    const TGnlFat& invoice = *user.Start(afSFat, "23").GnlFat;
    Run(Sql("insert into tbldznbasimlog (dizayntipi,anahtar) values (%1,%2)", int(DesignModuleOf(invoice)),
        PrintKeyOf(invoice)));
    WriteSetting("FATURA", "BASILMISEVRAKKILITLE", "");
    CHECK(!user.Start(afSFat, "23").FEnable && staysAfterDelete("23"));
    EXPECT_TOLD(3151);
    // The user on the list still finds the header fields closed and is told so, but he may delete.
    // That is why the invoice is gone after this check.
    WriteSetting("FATURA", "BASILMISEVRAKIZIN", QString::number(user.session.User()));
    CHECK(!user.Start(afSFat, "23")._FaturaSabitGrp->Enabled());
    EXPECT_TOLD(3151);
    CHECK(!staysAfterDelete("23"));
    RemoveSetting("FATURA", "BASILMISEVRAKKILITLE");
}

static void SetUpBySettings(TClerk& user)
{
    WriteSetting("FATURA", "OZELILETISIMVERGISI", "");
    PARAM prm = GetFatParam(afSFat);
    // Both switches are set in a copy of the parameters, for this form alone: saving then leads
    // over the page on which the amount is divided among due dates.
    prm.CARIDE_BOLUNSUN = prm.vade_gun = 'E';
    user.CloseAll();
    const TGnlFatFrm* form = TForm::New<TGnlFatFrm>(nullptr, afSFat, prm);
    ProcessMessages();
    CHECK(form->Toplamlar->OtvTut && LabelOf(form->Toplamlar->OtvTut)->Caption() == "ÖİV");
    RemoveSetting("FATURA", "OZELILETISIMVERGISI");
    user.Header("24");
    user.Lamp();
    user.Save();
    TStrGrid& dues = *form->Vadeler->VadeGunGrid;
    // The button of the totals has not finished the save yet. It stops at the due dates with the
    // whole 108,00 in the first row, and the button of that page completes it.
    CHECK(form->SayfaKontrol->ActivePage() == form->VadelereBolTS && dues.Cells(4, 1) == "108,00");
    CHECK(
        !dues.StrColumns(2).ColVisible() && dues.StrColumns(3).ColVisible() && !form->Vadeler->CariVadeGun->Enabled());
    form->Vadeler->VadeTamamBtn->Click();
    ProcessMessages();
    Expect("saved from the due dates", "select count(*) from cahar where belge_no like '%24'", "1");
}

// Runs in the second session, because the switch for projects was turned on only at the end of the
// first. The project agreed with 120001 has to be proposed as soon as the customer is entered.
static void SlipProject(TClerk& user)
{
    Run("insert into tblrefproje (cari_kod,proje_kodu) values ('120001','P1')");
    TGnlFatFrm& slip = user.Start(afAmbarC);
    slip.Type("25\n");
    ChooseByLetter(slip.CikisYeri, 'F');
    user.Enter("CariKod", "120001\n");
    CHECK(TextOf(slip.ProjeUst) == "P1");
}

// The registered function is a plain one and cannot capture anything, so it leaves its letter here
// for the test to fetch.
static QString package;
static void RunPackage(TBasisClass&, QString letter) { package = letter; }

static void Packages(TClerk& user)
{
    Run("insert into tblsablonmas (hareket_turu) values ('D')");
    RegisterExport("Paket", "PaketRunAc", RunPackage);
    for (const TAltFat kind : {afSFat, afAFat}) {
        auto* menu = static_cast<TPopupMenu*>(user.Start(kind).FindComponent("PencereMenu"));
        // The entry gets its visibility when the menu opens, so it is opened first. Only template
        // D of the sales side exists: for a purchase the entry is not clicked or runs nothing, and
        // the text stays empty.
        menu->Open(nullptr);
        if (TMenuItem* item = menu->Find("Paket Çalıştır"); item->Visible)
            item->Click();
        CHECK(std::exchange(package, {}) == (kind == afSFat ? "D" : ""));
    }
}

static void RiskAtClosing(TClerk& user)
{
    Parameter("musteri_risk_uyarisi='E'");
    WriteSetting("FATURA", "RISKCARIENGEL", "");
    TGnlFatFrm& form = user.Begin(afSFat, "9");
    user.Lamp();
    Run("update tblcasabit set risk_siniri=1 where cari_kod='120001'");
    // The customer was loaded when the header was typed, so the limit is lowered in the open
    // document as well as in the table. A lamp of 108 then exceeds the limit of 1.
    form.GnlFat->Ust.Cari.RISK_SINIRI = 1;
    bool closes = true;
    {
        // With No to every question the form has to stay open. These answers end with the block,
        // and with the usual ones back in force the second attempt closes the form and removes the
        // unconfirmed invoice.
        TAnswers no = user.Answers();
        no.Question = [&](const QString& text, int) { return user.told += text, mrNo; };
        const TPreparedAnswers answers(no);
        form.FormCloseQuery(nullptr, closes);
    }
    CHECK(!closes);
    EXPECT_TOLD(3128);
    form.FormCloseQuery(nullptr, closes);
    CHECK(closes);
    Expect("deleted", "select count(*) from fatuirs where fatirs_no like '%09'", "0");
    Parameter("musteri_risk_uyarisi='H'");
}

static void Requests(TClerk& user)
{
    WriteSetting("TEKLIF", "SUBE0", "320001");
    WriteSetting("FATURA", "KULLANICIADIKILITLI", "");
    // The supplier comes from the setting and not from the user, who types only the number. The
    // request belongs to whoever is logged in, and that field cannot be changed.
    TGnlFatFrm& form = user.Start(afAlTalep);
    form.Type("1\n");
    CHECK(TextOf(form.CariKod) == "320001" && !form.gbKullanici->Enabled());
    CHECK(user.LeaveHeader() && form.GnlFat->Ust.KullaniciNo == user.session.User());
}

static void DesignedRights(TClerk& user)
{
    TGnlFatFrm& form = user.Start(afSFat);
    for (const bool enabled : {false, true}) {  // the first word holds
        const TControlRights type{"Tipi", {.Enabled = enabled}};
        // SendMessage returns only after the form has handled the message, so handing over the
        // address of a local variable is enough. The later true must not undo the false, not even
        // when the header is typed afterwards.
        SendMessage(form.Handle(), ToDesignedForm::ControlRights, reinterpret_cast<intptr_t>(&type));
    }
    user.Header("10");
    CHECK(!form.Tipi->Enabled());
}

// Holds the last call of a linked form as text, such as 5/2 CARI_KOD=120001: module, program, then
// each value with its name. The exported function has no other way to hand it to the test.
static QString linked;
static void OpenLinked(TBasisClass&, int module, int program, QString values)
{
    linked = QString("%1/%2").arg(module).arg(program);
    for (const TControlValue& value : ControlValues(values))
        linked += ' ' + value.Name + '=' + value.Value;
}

static void Links(TClerk& user)
{
    RegisterExport("FormKoprusu", "DoExecuteKorvanForm", OpenLinked);
    // Clicking the label of a field follows its link. exchange empties the text for the next
    // click, so a label that opens nothing gives an empty text and not the former one.
    const auto click = [](TWinControl* field, const char* text) {
        Put(field, text);
        if (field)
            LabelOf(field)->Click();
        return std::exchange(linked, {});
    };
    TGnlFatFrm* form = &user.Start(afAmbarC);
    CHECK(click(form->CariKod, "M1") == "1/18 masraf_kodu=M1");
    form = &user.Begin(afSFat, "11");
    CHECK(click(form->CariKod, "120001") == "5/2 CARI_KOD=120001");
    if (TEdit* order = form->Siparisler->SiparisNumarasi)
        CHECK(click(order, "1") == "1/7 Numara=1");
    user.Enter("Kod");
    CHECK(click(form->Kod, "STK-001") == "4/16 STOK_KODUDB=STK-001");
    Parameter("fat_siparis_takibi='E', ssipmaz='E', iadetesmik='E'");
    Parameter("irssaklansin='E', irsaliyeparcalama='E', irs_cari='H'");
    // The same field leads to different orders: 1/7 for a sale, but 1/8 for a return. The loop
    // also switches between the pages before a number is typed and checks that the lines stay out
    // of reach.
    for (const auto& [type, order] : {std::pair{ftAcik, "1/7 Numara=1"}, {ftIade, "1/8 Numara=1"}}) {
        form = &user.Start(afSFat);
        form->SayfaKontrol->SelectPage(form->UstTS);
        form->SayfaKontrol->SelectPage(form->SipTS);
        CHECK(!form->KalemTS->TabVisible());  // no way round the header
        form->SayfaKontrol->SelectPage(form->UstTS);
        FocusAndSelect(form->Numara, true);
        user.Header("11");
        form->DocumentType->Set(type);
        user.Enter("Kod", "STK-001\n");
        CHECK(click(form->SiparisNo, "1") == order && click(form->IrsaliyeNo, "3") == "1/3 Numara=3");
    }
    Parameter("fat_siparis_takibi='H'");
    form = &user.Begin(afSatTeklif, "11");
    user.Enter("Kod", "STK-001\n");
    CHECK(click(form->TalepNo, "1") == QString("40/%1 Numara=1").arg(KindProgram(afSatTalep).program));
    form = &user.Begin(afAIrs, "11", "320001");
    user.Enter("Kod");
    form->GnlFat->Ust.Cari.EFaturaCari = true;
    // The line is prepared as one of a received e-invoice whose article is not known yet. The link
    // then opens a new card and takes the price along, written with a decimal comma as 12,5.
    form->FEskiKalem.STra_KOD = QString("EFATURA_STOK");
    form->FEskiKalem.STra_NF = 12.5;
    const QString newCard = click(form->Kod, "YENI");
    CHECK(newCard.startsWith("4/16 StokKodu=YENI") && newCard.contains(" Fiyat=12,5 "));

    // Hands over values as another form does, by name. A number alone opens the stored sale 6, and
    // the purchase waybill 8 comes with its supplier. Number 12 does not exist, so the document
    // stays new, keeps all four values and waits in the customer field.
    const auto arrive = [&](TAltFat kind, const char* values) {
        form = &user.Start(kind);
        form->TakeLinkValues(QString(R"({"Controls":[%1]})").arg(values));
        ProcessMessages();
    };
    arrive(afSFat, R"({"Name":"Numara","Value":"6"})");
    CHECK(form->GnlFat->Onaylandimi() && form->GnlFat->Ust.FatIrs_No == "000000000000006");
    arrive(afAIrs, R"({"Name":"Numara","Value":"8"},{"Name":"CariKod","Value":"320001"})");
    CHECK(form->GnlFat->Onaylandimi());
    arrive(afSFat,
        R"({"Name":"Numara","Value":"12"},{"Name":"CariKod","Value":"120001"},{"Name":"Tarih","Value":"02.01.2026"},)"
        R"({"Name":"Gib_Numara","Value":"ABC2026000000012"})");
    CHECK(form->GnlFat->IsYeni() && DateOf(form->Tarih) == DateOf(2026, 1, 2) && form->CariKod->Focused());
    CHECK(TextOf(form->CariKod) == "120001" && TextOf(form->Gib_Numara) == "ABC2026000000012");
}

static void SwitchProjectsOn(TClerk&) { Run("update tblparam set yedek11='E'"); }  // for the next session

static void InOneSession(db::TestDatabase& database, std::initializer_list<void (*)(TClerk&)> roads)
{
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    // The scope, the clerk and the answers live in the inner block and are gone before the session
    // is closed. CloseAll inside it makes sure that no form outlasts its session.
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TClerk user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        for (const auto road : roads)
            road(user);
        user.CloseAll();
    }
    InvoiceModule()->ModulKapat(session);
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    // Both sessions use one database. The last entry only writes the switch for projects, so the
    // second session reads it when it starts, and the cases before are not affected.
    InOneSession(database,
        {Series, Switches, ReceivedInvoice, TheSuppliersNextYear, PassedNumber, ChosenBeforeTheNumber,
            LastYearsPurchase, ForeignTrade, Delivery, SubCode, StoredDocuments, Transit, ImportedPurchase,
            CancelledEArchive, StoredWaybills, ClosedInvoices, SetUpBySettings, Packages, RiskAtClosing, Requests,
            DesignedRights, Links, SwitchProjectsOn});
    InOneSession(database, {SlipProject});
    return failures;
}
