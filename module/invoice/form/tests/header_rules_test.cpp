// Rules of the header page: electronic documents, foreign trade, the delivery customer, locks and links.
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/header/document_files.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/framework/control_rights.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/sources/order_tab.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

#define EXPECT_TOLD(message) user.ExpectTold(message, __LINE__)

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
    TGnlFatFrm& Begin(TAltFat kind, const char* number, const char* customer = "120001")
    {
        TGnlFatFrm& form = Start(kind);
        Header(number, customer);
        return form;
    }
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
    void ExpectTold(int message, int line)  // in a box or the status line; 0: nothing
    {
        if (Form() && Form()->UstSB->SimplePanel())
            told += Form()->UstSB->SimpleText();
        const QString all = std::exchange(told, {}).join(" | ");
        if (message ? !all.contains(FormText(message)) : !all.isEmpty())
            std::printf("line %d: '%s' instead of message %d\n", line, qPrintable(all), message), failures++;
    }
};

static void EDocumentParameter(const char* setting)
{
    Run(QString("update tblefatprm set ") + setting);
    RefreshFatParams();
}

static void Series(TClerk& user)
{
    Run("insert into tblefatseri (seri,c_yedek2) values ('EFA',null), ('IHR','I')");
    Run("insert into tbleirsseri (seri) values ('IRS')");
    Run("insert into tbleirscariekr (korcari) values ('120002')");
    EDocumentParameter("efatenteg='E', ihracat='E', irsaliye='E'");
    const struct {
        TAltFat kind;
        const char *number, *customer;
        TFatTip type;
        bool eWaybill, passes;
        int told;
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
        form.ChooseType(c.type);
        Choose(form.IthIhr_tipi, c.type == ftIhracat ? 0 : -1);
        Tick(form.Ebelge, c.eWaybill);
        CHECK(user.LeaveHeader() == c.passes);
        user.ExpectTold(c.told, int(&c - cases));
        CHECK(!c.official || TextOf(form.Gib_Numara).left(3) == c.official);
    }
}

static void Switches(TClerk& user)
{
    Run("insert into tblefatcariekr (korcari,efatvergi,efattarih) values ('120002','2','2020-01-01')");
    PARAM prm = GetFatParam(afSFat);
    prm.HALFATURASI = prm.IDISUYGULAMASI = true;
    for (const auto& [number, open] : {std::pair{"EFA000000000001", true}, {"AAA000000000001", false}}) {
        user.CloseAll();
        const TGnlFatFrm* form = TForm::New<TGnlFatFrm>(nullptr, afSFat, prm);
        ProcessMessages();
        user.Header(number, "120002");
        CHECK(form->cmbHalFat->Enabled() == open && form->chbIdis->Enabled() == open);
    }
    TGnlFatFrm& waybill = user.Start(afSIrs);
    waybill.Type("IRS000000000002\n");
    const TPreparedAnswers picks({.Form = [](TForm& list) { return list.Type("120002\n"), true; }});
    CHECK(waybill.Menus->Run("ErsaliyeCarileriSeimi1") && TextOf(waybill.CariKod) == "120002");
}

static void Transit(TClerk& user)
{
    Parameter("transit_irs='E'");
    Run("update tblafatuprm set transit_irs='E'");
    RefreshFatParams();
    Run("update tblfatuirs set aciklama='TRANSIT:00000003', cari_kod2='120001' where ftirsip='4'");
    CHECK(!user.Start(afAIrs, "8", "320001").Transit_irs->Enabled());
    EXPECT_TOLD(1825);
    Run("update tblfatuirs set aciklama=null, cari_kod2=null where ftirsip='4'");
    Run("update tblafatuprm set transit_irs='H'");
    Parameter("transit_irs='H'");
}

static void ReceivedInvoice(TClerk& user)
{
    Run("insert into tblefatcariekr (korcari,efatvergi,efattarih) values ('320001','1','2020-01-01')");
    TGnlFatFrm* form = &user.Begin(afAFat, "9", "320001");
    user.Enter("Gib_Numara", "ABC123\n");
    CHECK(TextOf(form->Gib_Numara) == "0000000000ABC123");

    const TScreenEntry list(TDocScreen::EDocumentChoice, [](const TScreenCall& call) {
        call.document.fFatnoLinkedEfatnoId = 77;
        call.document.Ust.Gib_Fatirs_No = QString("ABC2026000000009");
        return true;
    });
    form = &user.Begin(afAFat, "9", "320001");
    Put(form->Gib_Numara, QString());
    CHECK(user.LeaveHeader() && TextOf(form->Gib_Numara) == "ABC2026000000009");
    CHECK(form->GnlFat->fFatnoLinkedEfatnoId == 77);
    EXPECT_TOLD(4751);
    TScreenEntry(TDocScreen::EDocumentChoice, nullptr);
    Run("delete from tblefatcariekr");
    EDocumentParameter("efatenteg='H', ihracat='H', irsaliye='H'");
}

static void ForeignTrade(TClerk& user)
{
    WriteSetting("DISTICARET", "DOSYABILGILERIGOSTERME", "");  // that module is not installed
    user.Begin(afSSip, "1");
    user.Lamp();
    user.Save();
    user.CloseAll();
    TGnlFatFrm* form = TGnlFatFrm::DisTicFormOlustur(nullptr, afSSip, nullptr, "DOSYA@1");
    ProcessMessages();
    CHECK(form->KorMdlNo == 48 && form->KorPrgNo == 6 && LabelOf(form->CariKod)->Caption() == FormText(943));
    form->Type("1\n");
    EXPECT_TOLD(3668);
    CHECK(form->GnlFat->IsYeni() && form->Numara->Focused());
    user.Header("2");
    user.Enter("IthIhr_tipi", "\n");
    EXPECT_TOLD(22502);
    Choose(form->IthIhr_tipi, 0);
    user.Lamp();
    user.Save();
    Expect("order abroad", "select concat_ws(' ',tipi,exporttype,exportrefno) from sipamas where fatirs_no like '%02'",
        "6 1 DOSYA@1");
    CHECK(user.Form()->KorMdlNo == 48);
    form = &user.Start(afSSip, "2");
    CHECK(form->IthIhr_tipi->Visible() && TextOf(form->exportrefnumara) == "DOSYA@1");
}

static void Delivery(TClerk& user)
{
    Parameter("farkli_teslim_yeri='E'");
    WriteSetting("CARI", "TESLIMCARIGOSTERME", "1");
    Run("update tblcasabitek set baglicarikod='120001' where cari_kod='120002'");
    TGnlFatFrm* form = &user.Begin(afSIrs, "3");
    CHECK(!form->TesAdres->Enabled());
    user.Enter("TesKod", "YOK\n");
    EXPECT_TOLD(9231);
    user.Enter("TesKod", "320001\n");
    EXPECT_TOLD(5311);
    Put(form->TesKod, "1200");
    CHECK(form->Menus->Run("BalayanlarnSonuncusu1") && TextOf(form->TesKod) == "120002");
    form->Type("\n");
    CHECK(form->TesAdres->Enabled()
        && TextOf(form->TesIsim) == Value("select cari_isim from casabit where cari_kod='120002'"));
    user.Lamp();
    user.Save();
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
    RemoveSetting("CARI", "TESLIMCARIGOSTERME");
    Parameter("farkli_teslim_yeri='H'");
}

static void SubCode(TClerk& user)
{
    Run("insert into tblcarialtkod (cari_kod,caltkod,tip) values ('120001','120002',3)");
    TGnlFatFrm* form = &user.Start(afSSip);
    form->Type("5\n");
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
    const auto deleteIt = [&] {
        user.Start(afSFat, "6");
        user.told.clear();
        user.Form()->KorDSMes(naDelete);
        ProcessMessages();
    };
    Run("update tblfatuirs set tipi=6 where ftirsip='1'");
    deleteIt();
    EXPECT_TOLD(2026);
    Expect("an export invoice stays", "select count(*) from fatuirs where ftirsip='1'", "1");

    Run("update tblfatuirs set tipi=4 where ftirsip='1'");
    Run("update tblstsabitek set tur='F' where stok_kodu='STK-001'");
    TGnlFatFrm* form = &user.Start(afSFat, "6");
    form->ChooseType(ftAcik);
    CHECK(!user.LeaveHeader() && form->ChosenType() == ftIade);
    EXPECT_TOLD(1980);
    Run("update tblstsabitek set tur=null where stok_kodu='STK-001'");

    // The lines of a saved document are not in memory yet when its type changes.
    Parameter("iadetesmik='E'");
    Run("update tblsthar set sthar_sipnum='1' where sthar_ftirsip='1'");
    form = &user.Start(afSFat, "6");
    form->ChooseType(ftAcik);
    CHECK(!user.LeaveHeader());
    EXPECT_TOLD(4929);
    Run("update tblsthar set sthar_sipnum=null where sthar_ftirsip='1'");
    Run("update tblfatuirs set tipi=2 where ftirsip='1'");

    form = &user.Start(afSFat, "6");
    user.Enter("Kod");
    user.Totals();
    CHECK(form->Dosyalar->EkliDosyalarGrp->Visible() && form->Dosyalar->NIfatura->Code() == "1000000000000006120001");

    form = &user.Start(afSFat, "6");
    form->SetChangeLocked(true);
    CHECK(!form->FEnable && !form->Tipi->Enabled() && form->Tarih->ReadOnly() && form->Numara->Enabled());
    Put(form->Numara, "7");
    form->OpenNumber();
    CHECK(form->FEnable && form->Tipi->Enabled() && !form->Tarih->ReadOnly() && !form->baglantino->Enabled());

    user.Begin(afAIrs, "8", "320001");
    user.Lamp();
    user.Save();
    CHECK(!user.Start(afAIrs, "8", "320001").Tarih->ReadOnly());
    Run("insert into tblkkmas (kkno,irsaliyeno,sthar_gckod) values ('1','000000000000008','G')");
    Run("update tblfatuirs set exportrefno='X' where ftirsip='4'");
    Run("insert into tblproformamas (sube_kodu,ftirsip,fatirs_no,cari_kodu,exportrefno) select "
        "sube_kodu,'Q',fatirs_no,cari_kodu,'X' from tblfatuirs where ftirsip='4'");
    form = &user.Start(afAIrs, "8", "320001");
    CHECK(form->Tarih->ReadOnly() && form->FDisTicBelgesi);
}

static void RiskAtClosing(TClerk& user)
{
    Parameter("musteri_risk_uyarisi='E'");
    WriteSetting("FATURA", "RISKCARIENGEL", "");
    TGnlFatFrm& form = user.Begin(afSFat, "9");
    user.Lamp();
    Run("update tblcasabit set risk_siniri=1 where cari_kod='120001'");
    form.GnlFat->Ust.Cari.RISK_SINIRI = 1;
    bool closes = true;
    {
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
        SendMessage(form.Handle(), ToDesignedForm::ControlRights, reinterpret_cast<intptr_t>(&type));
    }
    user.Header("10");
    CHECK(!form.Tipi->Enabled());
}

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
    const auto click = [](TWinControl* field, const char* text) {
        Put(field, text);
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

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TClerk user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        for (const auto road : {Series, Switches, ReceivedInvoice, ForeignTrade, Delivery, SubCode, StoredDocuments,
                 Transit, RiskAtClosing, Requests, DesignedRights, Links})
            road(user);
        user.CloseAll();
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
