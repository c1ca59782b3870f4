// Saved documents are opened again: what was not touched stays, and what is touched is held against what is stored.
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/database/test_database.h"

struct TCorrector : TTypingUser {
    TGnlFatFrm& Start(TAltFat kind, const char* stored = nullptr, const char* customer = "320001")
    {
        for (TGnlFatFrm* form; (form = Form()); ProcessMessages())
            form->CloseForm();  // what was not confirmed is given up
        told.clear();
        TFormAcInfo request;
        request.GnlFatNo = stored ? QString(stored).rightJustified(15, '0') : QString();
        request.CariKod = QString(customer);
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
        ProcessMessages();
        return form;
    }
    void Type(TAltFat kind, const char* number, const char* stock, double quantity, const char* customer = "320001")
    {
        Start(kind);
        Header(number, customer);
        Enter("Kod");
        CHECK(Form()->Feed->Add({{stock, quantity, {{"Fiyat", 100.0}}}}));
        Save();
    }
    void Save() const
    {
        Enter("Kod");
        for (int i = 0; i < 4 && Form()->SayfaKontrol->ActivePage() == Form()->KalemTS; i++)
            Totals();  // F5 stores the line first, and shows the next one
        Form()->Toplamlar->ToplamOKBtn->Click();
        ProcessMessages();
    }
    bool Change(int line, const char* quantity) const  // false: it was refused
    {
        Enter("Kod");
        Form()->KalemGetir(line, true);
        ProcessMessages();
        Enter("Miktar", QString(quantity) + '\n');
        return TypeInto("Kod", "");
    }
};

// An invoice that was posted three days before its date keeps that day, until it gets another date itself.
static void PostingDate(TCorrector& user)
{
    const auto dates = [](const char* what, const char* expected) {
        Expect(what,
            "select concat_ws(' ',trim_scale(sthar_gcmik),tarih::date-current_date,siparis_test::date-current_date,"
            "(select max(tarih::date)-current_date from muhagec where kayittipi in (1,2))) from fatuirs join sthar on "
            "fisno=fatirs_no and "
            "sthar_ftirsip=ftirsip where fatirs_no like '%1' and ftirsip='1'",
            expected);
    };
    user.Type(afSFat, "1", "STK-001", 10, "120001");
    Run("update fatuirs set siparis_test=current_date-3");
    user.Start(afSFat, "1", "120001");
    CHECK(user.Change(0, "12"));
    user.Save();
    dates("quantity corrected", "12 0 -3 -3");
    user.Start(afSFat, "1", "120001");
    user.Enter("Tarih");
    user.Form()->Tarih->SetDate(Today().addDays(-1));
    user.Save();
    dates("date corrected", "12 -1 -1 -1");
}

// No stock below zero, and no receipt taken back whose goods are gone.
static void Watch(bool on)
{
    Run(QString("update tblsfatuprm set eksi_bakiye_gosterim='%1',ekside_cikma='%1'").arg(on ? "E" : "H"));
    if (on)
        Run("update tblstokparam set gir_ipt_eksibakiyekontrol='E'; update tblstokdp set "
            "c_yedek2='E',eksibakiye='E'");
    RefreshFatParams();
    ForgetParamQueries();
}

// Goods that have not arrived can't be missed: whoever mistypes their quantity corrects it, or gives them up.
static void NotArrived(TCorrector& user)
{
    user.Type(afAIrs, "31", "STK-004", 10);
    Watch(true);
    TGnlFatFrm& form = user.Start(afLokalDepo);
    form.Type("32\n");
    user.Enter("Kod", "STK-004\n");
    user.Enter("GDKod", "2\n");
    user.Enter("Miktar", "10\n");
    user.Enter("Kod");
    const char* const typed = "select string_agg(concat_ws(' ',sthar_gckod,sthar_htur,trim_scale(sthar_gcmik)),', ' "
                              "order by inckeyno) from sthar where fisno like '%32'";
    Expect("typed", typed, "C B 10");
    CHECK(user.Change(0, "5"));
    Expect("corrected", typed, "C B 5");
    user.Enter("Kod");
    CHECK(form.KalemGetir(0, true) && form.MayDeleteLine(0) && form.GnlFat->HeaderRows.GirisIptalBakiyeKontrol(false));
    user.Save();
    Expect("saved", typed, "C B 5, G B 5");
    user.Start(afLokalDepo, "32");
    user.Save();
    Expect("confirmed again", typed, "C B 5, G B 5");

    // A line that joins a saved receipt has brought nothing yet.
    user.Start(afAIrs, "31");
    user.Enter("Kod");
    CHECK(user.Form()->Feed->Add({{"STK-005", 8, {{"Fiyat", 100.0}}}}));
    CHECK(user.Change(1, "4") && user.Form()->KalemGetir(1, true) && user.Form()->MayDeleteLine(1));
    Watch(false);
}

// Twice ten came, sixteen are sold: four may go back, whatever steps lead there.
static void ShrunkReceipt(TCorrector& user)
{
    user.Start(afAIrs);
    user.Header("2", "320001");
    user.Enter("Kod");
    for (int line = 0; line < 2; line++)
        CHECK(user.Form()->Feed->Add({{"STK-002", 10, {{"Fiyat", 100.0}}}}));
    CHECK(user.Form()->Feed->Add({{"STK-003", 5, {{"Fiyat", 100.0}}}}));
    user.Save();
    user.Type(afSIrs, "2", "STK-002", 16, "120001");
    Watch(true);
    const auto came = [](const char* what, const char* expected) {
        Expect(what,
            "select string_agg(trim_scale(sthar_gcmik)::text,' ' order by sira) from sthar where sthar_ftirsip='4'",
            expected);
    };
    user.Start(afAIrs, "2");
    CHECK(user.Change(0, "7") && !user.Change(0, "5"));
    user.Start(afAIrs, "2");
    CHECK(user.Change(0, "7") && user.Change(1, "7"));
    user.Save();
    came("both lines together", "10 10 5");
    user.Start(afAIrs, "2");
    CHECK(user.Change(0, "20") && user.Change(0, "7"));  // enough, though much less than before
    user.Save();
    came("up and down", "7 10 5");

    TGnlFatFrm& form = user.Start(afAIrs, "2");
    user.Enter("Kod");
    CHECK(form.KalemGetir(0, true) && !form.MayDeleteLine(0));
    CHECK(form.KalemGetir(2, true));
    form.AskDeleteLine(2);
    user.Save();
    came("deleted", "7 10");

    user.Type(afAIrs, "16", "STK-003", 5);
    user.Type(afSIrs, "16", "STK-003", 2, "120001");
    user.Start(afAIrs, "16");
    CHECK(user.Change(0, "3") && user.Form()->KalemGetir(0, true) && !user.Form()->MayDeleteLine(0));
    for (const double left : {1, 2}) {  // a program asks, too, and whoever lowers it while others sell
        TSampleDocument receipt(afAIrs);
        CHECK(receipt.Load("000000000000016"));
        receipt.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = left;
        CHECK(receipt.Save() == (left >= 2) && (left >= 2 || receipt.errors.HataMesajiGetir().contains("STK-003")));
    }
    Watch(false);
}

// What a deleted line had taken is there for the one that takes its place.
static void TypedAgain(TCorrector& user)
{
    user.Type(afAIrs, "18", "STK-003", 3);
    const char* const balance =
        "select top_giris_mik-top_cikis_mik from tblstokph where stok_kodu='STK-003' and depo_kodu=1";
    const double there = Value(balance).toDouble();
    user.Start(afSIrs);
    user.Header("18");
    user.Enter("Kod");
    CHECK(user.Form()->Feed->Add({{"STK-003", there, {{"Fiyat", 100.0}}}, {"STK-001", 1, {{"Fiyat", 100.0}}}}));
    user.Save();
    Watch(true);
    TGnlFatFrm& form = user.Start(afSIrs, "18", "120001");
    user.Enter("Kod");
    CHECK(form.KalemGetir(0, true));
    form.AskDeleteLine(0);
    CHECK(form.Feed->Add({{"STK-003", there, {{"Fiyat", 100.0}}}}));
    CHECK(!user.Change(1, QByteArray::number(there + 1)));
    Watch(false);
}

// A transfer waits for whoever receives it, also after the sender has corrected it.
static void WaitingTransfer(TCorrector& user)
{
    Parameter("iskonto3_oranlansin='E'");
    const char* const waits = "select string_agg(concat_ws(' ',ftirsip,h.exporttype,h.update_kodu,l.exporttype,"
                              "trim_scale(sthar_gcmik),trim_scale(exportmik)),', ' order by ftirsip) from fatuirs h "
                              "join sthar l on fisno=fatirs_no and sthar_ftirsip=ftirsip where fatirs_no like '%3'";
    TGnlFatFrm& form = user.Start(afLokalDepo);
    form.Type("3\n");
    user.Enter("Kod", "STK-001\n");
    user.Enter("GDKod", "2\n");
    user.Enter("Miktar", "1\n");
    user.Save();
    const QString before = Value(waits);
    CHECK(before.contains("9 1"));
    user.Start(afLokalDepo, "3");
    user.Enter("Kod");
    user.Save();
    Expect("still waits", waits, before.toUtf8());
    Parameter("iskonto3_oranlansin='H'");
}

// The warehouse of all lines changes on the header page; the lines are asked for there.
static void LinesFollow(TCorrector& user)
{
    Parameter("satis_depo_kodu='E'");
    user.Type(afSIrs, "4", "STK-001", 2, "120001");
    TGnlFatFrm& form = user.Start(afSIrs, "4", "120001");
    CHECK(form.TOPLUDEPOKODU);
    if (form.TOPLUDEPOKODU)
        form.TOPLUDEPOKODU->SetText("2");
    user.Save();
    Expect("lines follow", "select depo_kodu from sthar where fisno like '%4'", "2");
    Parameter("satis_depo_kodu='H'");
}

// What was typed on the totals page is there when the document is opened and confirmed again.
static void TypedTotals(TCorrector& user)
{
    Parameter("vade_gun='E',kaplama='E',fat_altm1_varmi='E',fat_altm1_tanim='Nakliye'");
    user.Start(afSIrs);
    user.Header("5");
    user.Enter("Kod");
    CHECK(user.Form()->Feed->Add({{"STK-001", 1, {{"Fiyat", 100.0}}}}));
    user.Enter("Kod");
    user.Totals();
    user.Enter("altm1", "12,50\n");
    user.Enter("Vadegun", "20\n");
    user.Form()->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    const char* const totals = "select concat_ws(' ',trim_scale(fat_altm1),odemetarihi::date-tarih::date) from fatuirs "
                               "where ftirsip='3' and fatirs_no like '%5'";
    Expect("as typed", totals, "12.5 20");
    user.Start(afSIrs, "5", "120001");
    user.Save();
    Expect("confirmed again", totals, "12.5 20");
    Parameter("vade_gun='H',kaplama='H',fat_altm1_varmi='H'");
}

// The day on which an invoice is posted is typed where the company posts invoices.
static void TypedPostingDate(TCorrector& user)
{
    const QString day = Today().addDays(-2).toString("dd.MM.yyyy"), other = Today().addDays(-1).toString("dd.MM.yyyy");
    user.Start(afSFat);
    user.Header("6");
    user.Enter("FatEntTar", day + '\n');
    user.Enter("Kod");
    CHECK(user.Form()->Feed->Add({{"STK-001", 1, {{"Fiyat", 100.0}}}}));
    user.Save();
    const char* const posted =
        "select concat_ws(' ',(select tarih::date-current_date from fatuirs where ftirsip='1' "
        "and fatirs_no like '%6'),min(tarih::date)-current_date,max(tarih::date)-current_date) "
        "from muhagec where kayittipi in (1,2) and entegrefkey like '011%6120001'";
    Expect("posted on its day", posted, "0 -2 -2");
    TGnlFatFrm& form = user.Start(afSFat, "6", "120001");
    CHECK(form.FatEntTar && form.FatEntTar->Text() == day);
    user.Enter("FatEntTar", other + '\n');
    user.Save();
    Expect("posted on another", posted, "0 -1 -1");
    Run("update tblparam set satis_fatura_ent='H'");
    user.session.ParamDoldur();
    CHECK(!user.Start(afSFat).FatEntTar);
    Run("update tblparam set satis_fatura_ent='E'");
    user.session.ParamDoldur();
}

// Another key is given to the stored document: a date that was typed and not saved yet would be lost.
static void KeyBeforeTheDateIsSaved(TCorrector& user)
{
    user.Type(afSFat, "71", "STK-001", 1, "120001");
    TGnlFatFrm& form = user.Start(afSFat, "71", "120001");
    user.Enter("Tarih", DateText(Today().addDays(-1)) + '\n');
    user.told.clear();
    form.Menus->Run("KodDeg");
    ProcessMessages();
    CHECK(user.told.join(' ').contains("Önce belgeyi kaydedin"));
}

// A line is due with its document, also when the document's term changes later.
static void NewTerm(TCorrector& user)
{
    user.Type(afSFat, "7", "STK-001", 1, "120001");
    user.Start(afSFat, "7", "120001");
    user.Enter("Kod");
    user.Totals();
    user.Enter("Vadegun", "60\n");
    user.Form()->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    Expect(
        "due", "select sthar_odegun||' '||(vade_tarihi::date-current_date) from sthar where fisno like '%7'", "60 60");
}

// Of sales waybills and invoices, where the company wants it so.
static void FixedTerms(TCorrector& user)
{
    Parameter("isk_vade_mudahale='E',mal_bazi_iskontosu='E'");
    for (const auto& [kind, open] : {std::pair{afSFat, false}, {afSSip, true}}) {
        user.Start(kind);
        user.Header("8");
        user.Enter("Kod", "STK-001\n");
        CHECK(user.Form()->Iskonto1 && user.Form()->Iskonto1->Enabled() == open);
        user.Enter("Miktar", "1\n");
        user.Enter("Kod");
        user.Totals();
        CHECK(user.Form()->Toplamlar->Vadegun->Enabled() == open
            && user.Form()->Toplamlar->GenIsk1__1->ReadOnly() != open);
    }
    Parameter("isk_vade_mudahale='H'");
}

// Lines of a new order are numbered as they stand.
static void MovedOrderLines(TCorrector& user)
{
    user.Start(afSSip);
    user.Header("9");
    user.Enter("Kod");
    CHECK(user.Form()->Feed->Add({{"STK-001", 1}, {"STK-002", 1}, {"STK-003", 1}}));
    user.Enter("Kod");
    user.Form()->KalemGetir(2, true);
    const TPreparedAnswers answers({.Form = [](TForm& box) {
        if (auto* place = dynamic_cast<TWinControl*>(box.FindComponent("edtSira")))
            place->SetText("1");
        static_cast<TButton*>(box.FindComponent("btntamam"))->Click();
        return true;
    }});
    static_cast<TMenuItem*>(user.Form()->FindComponent("KalemSraDeitir1"))->Click();
    ProcessMessages();
    Expect("numbered",
        "select string_agg(stok_kodu||' '||stra_sipkont,',' order by sira) from sipatra where fisno like '%9'",
        "STK-003 1,STK-001 2,STK-002 3");
}

// The project of the header goes to all lines, without a question which, where the company wants it so.
static void ProjectOfAllLines(TCorrector& user)
{
    Run("insert into tblproje (proje_kodu,tur) values ('P','M'),('Q','M'),('R','M')");
    Run("update tblparam set yedek11='E'");
    user.session.ParamDoldur();
    for (const auto& [number, questions] : {std::pair{"12", 2}, {"13", 1}}) {
        user.Start(afSIrs);
        user.Header(number);
        user.Enter("ProjeUst", "P\n");
        user.Enter("Kod");
        CHECK(user.Form()->Feed->Add({{"STK-001", 1, {{"Proje", "P"}}}, {"STK-002", 1, {{"Proje", "Q"}}}}));
        user.Save();
        user.Start(afSIrs, number, "120001");
        user.told.clear();
        user.Enter("ProjeUst", "R\n");
        user.Enter("Kod");
        CHECK(user.told.filter("proje", Qt::CaseInsensitive).size() == questions);
        user.Save();
        Expect("projects",
            QString("select string_agg(proje_kodu,' ' order by sira) from sthar where fisno like '%%1' and "
                    "sthar_ftirsip='3'")
                .arg(number),
            "R R");
        WriteSetting("FATURA", "PROJEKODGUNCELLE", "1");
    }
    RemoveSetting("FATURA", "PROJEKODGUNCELLE");
    Run("update tblparam set yedek11='H'");
    user.session.ParamDoldur();
}

// Purchases are printed where the company wants it so.
static void PrintedPurchase(TCorrector& user)
{
    for (const char* printed : {"E", "H"}) {
        Run(QString("update tblafatuprm set alislar_basilsin='%1'").arg(printed));
        RefreshFatParams();
        user.Start(afAFat);
        user.Header("14", "320001");
        user.Enter("Kod");
        CHECK(user.Form()->Feed->Add({{"STK-001", 1, {{"Fiyat", 100.0}}}}));
        user.Enter("Kod");
        user.Totals();
        CHECK(user.Form()->Toplamlar->Basim->Checked() == (*printed == 'E'));
    }
}

// The date that was agreed on stays when the cursor passes it again.
static void AgreedDate(TCorrector& user)
{
    const QString agreed = Today().addDays(5).toString("dd.MM.yyyy");
    TGnlFatFrm& form = user.Start(afSSip);
    user.Header("10");
    user.Enter("TeslimTarihi", Today().addDays(20).toString("dd.MM.yyyy") + '\n');
    user.Enter("fiilitarihi", agreed + '\n');
    form.SayfaKontrol->SelectPage(form.UstTS);
    FocusAndSelect(form.TeslimTarihi, true);
    form.Type("\n");
    user.Enter("Kod");
    CHECK(form.fiilitarihi->Text() == agreed);
}

// Who types a day of January in December has that of the old year, and is asked about it once.
static void DeliveredBeforeOrdered(TCorrector& user)
{
    TGnlFatFrm& form = user.Start(afSSip);
    user.Header("11");
    user.Enter("TeslimTarihi", Today().addDays(-1).toString("dd.MM.yyyy") + '\n');
    for (int i = 0; i < 2; i++) {
        user.Enter("Kod");
        CHECK(user.told.filter("belge tarihinden önce").size() == 1);
        form.SayfaKontrol->SelectPage(form.UstTS);
    }
}

// The day that is proposed for the delivery never lies before that of the order, and comes back with it.
static void DeliveryFollowsOrder(TCorrector& user)
{
    const TGnlFatFrm& form = user.Start(afSSip);
    user.Header("11");
    for (const int days : {5, -1, 0}) {
        user.Enter("Tarih", Today().addDays(days).toString("dd.MM.yyyy") + '\n');
        CHECK(form.TeslimTarihi->Date() == Today().addDays(std::max(days, 0)));
    }
    user.Enter("TeslimTarihi", Today().addDays(10).toString("dd.MM.yyyy") + '\n');
    user.Line("STK-001", "1", "10");
    user.Save();
    const TGnlFatFrm& stored = user.Start(afSSip, "11");
    for (const int days : {20, 0}) {
        user.Enter("Tarih", Today().addDays(days).toString("dd.MM.yyyy") + '\n');
        CHECK(stored.TeslimTarihi->Date() == Today().addDays(std::max(days, 10)));
    }
}

// A supplier asked for whole lira, and his VAT lies two kurus beside ours.
static void WhatASupplierStated(TCorrector& user)
{
    TSampleDocument invoice(afAFat);
    invoice.Line("STK-001", 1, 1028.67);
    invoice.Head("0000000000000E7", "320001");
    invoice.fat.Ust.Gib_Fatirs_No = "ABC2026000000007";
    invoice.fat.Ust.Yuvarlama = -0.42;
    invoice.typedVat = 0.02;
    CHECK(invoice.Save() || invoice.Tell());
    for (const char* what : {"stated", "confirmed again"}) {
        Expect(what,
            "select concat_ws(' ',trim_scale(geneltoplam),trim_scale(kdv),trim_scale(yuvarlama)) from fatuirs where "
            "gib_fatirs_no='ABC2026000000007'",
            "1234 205.75 -0.42");
        user.Start(afAFat, "E7");
        user.Save();
    }
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TCorrector user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        for (const auto road : {PostingDate, ShrunkReceipt, TypedAgain, NotArrived, WaitingTransfer, LinesFollow,
                 TypedTotals, TypedPostingDate, KeyBeforeTheDateIsSaved, NewTerm, FixedTerms, MovedOrderLines,
                 AgreedDate, DeliveredBeforeOrdered, DeliveryFollowsOrder, ProjectOfAllLines, PrintedPurchase,
                 WhatASupplierStated}) {
            const int before = failures;
            road(user);
            if (failures > before)
                std::puts(qPrintable(user.told.join('\n')));
        }
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
