// What stands behind a document and beside it: stock that others wait for, approvals, serials, and the libraries that
// hear of a save.
#include "module/core/format/dates.h"
#include "module/core/plugins/services.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/document_approval.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/linked_records.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/stock/auxiliary_card.h"
#include "module/stock/reservations.h"
#include "module/stock/serials/serial_records.h"
#include "module/ui/mail/send.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// Plants rows in a test database, runs the code that works around a document, and compares its
// answers, its messages or the rows it leaves. Settings changed by SQL are read again through
// RefreshParamQuery or ForgetParamQueries before they are relied on. Other libraries are played by
// functions given to RegisterExport, and the user by TPreparedAnswers. The functions share one
// database and one login, so rows stay for those that run later; where a test needs other session
// flags, it puts a changed copy of the session in force until it returns.
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static void Reservations()
{
    // The insert does nothing if the row is there already, so the update after it is what
    // guarantees 20 in and 0 out in both cases.
    Run("insert into tblstokph (stok_kodu,sube_kodu,depo_kodu,top_giris_mik,top_cikis_mik) values ('STK-004',0,1,20,0) "
        "on conflict do nothing");
    Run("update tblstokph set top_giris_mik=20, top_cikis_mik=0 where sube_kodu=0 and stok_kodu='STK-004' and "
        "depo_kodu=1");
    Run("insert into tblisemri (isemrino,siparis_no,sipkont) values ('IE1','S1',1), ('IE2','S2',1)");
    Run("insert into tblisemristokbakiye (isemri_no,stok_kodu,depo_kodu,rezerve_miktar,uretim_miktari,cikis_miktari) "
        "values ('IE1','STK-004',1,8,2,0), ('IE2','STK-004',1,5,5,3)");
    // IE1 still holds back 8 - 2 = 6 and IE2 holds back 5 - 5 = 0, which leaves 20 - 6 = 14 free.
    CHECK(GetUretimSerbestMiktar("STK-004", "", 1) == 14 && GetUretimSerbestMiktar("STK-005", "", 7) == 0);
    Run("insert into tblcaristok (stok_kodu,cari_kod,bastar,rezerv_bak_takip) values "
        "('STK-004',null,'2020-01-01','E')");
    TSampleDocument d;
    d.Head("X1");
    d.Line("STK-004", 7, 10);
    TGnlKalem& line = *d.fat.FGnlKalemler.GetKalem(0);
    line.STra_SIPNUM = "S1";
    line.STra_SIPKONT = 1;
    // Asks the reservation check under a given mode. The parameter row is replaced and read again
    // first, and HataMesajiGetir is called to drop older messages, so that a text read afterwards
    // belongs to this call. The quantity stays on the line when it returns.
    const auto fits = [&](QChar mode, double quantity, const TGnlKalem* before = nullptr) {
        NeededSession().Connection().run("delete from tblurmpar");
        NeededSession().Connection().run(
            "insert into tblurmpar (usk_isemribaktakip) values ($1)", {QString(mode).toStdString()});
        RefreshParamQuery(PRM_URETIM);
        line.STra_GCMIK = quantity;
        d.errors.HataMesajiGetir();
        return d.fat.GoodsChecks.StokBazRezervasyonKontrol(&line, before, d.fat.FQuery);
    };
    CHECK(fits('E', 700));  // reservations are not followed
    d.fat.Prm.MRP_REZERVASYON_SISTEMI = d.fat.Prm.REZERVASYON_BAKIYE_TAKIP = true;
    // Under 'E' the line may take what its own order S1 has reserved, 6. Under 'M' the 14 free
    // pieces count as well, so the limit is 20.
    CHECK(fits('E', 6) && !fits('E', 6.5) && d.errors.HataMesajiGetir().contains("STK-004") && fits('M', 20)
        && !fits('M', 20.5));
    // The line as it was before the change: its 100 pieces count as covered already, which moves
    // the limit from 6 to 106.
    TGnlKalem before = line;
    before.STra_GCMIK = 100;
    CHECK(fits('E', 100, &before) && fits('E', 106, &before) && !fits('E', 107, &before));

    // Ten are ordered and four delivered. Production has made the other six for this order.
    TSampleDocument sold(afSSip);
    sold.Head("S00000000000003");
    sold.Line("STK-004", 10, 10);
    sold.fat.FGnlKalemler.GetKalem(0)->STra_SIPKONT = 1;
    // Tell is reached only when the save fails, so its output appears just for a failing check.
    CHECK(sold.Save() || sold.Tell());
    Run("update tblsipatra set firma_dovtut=4 where fisno='S00000000000003';"
        "insert into tblisemri (isemrino,siparis_no,sipkont) values ('IE3','S00000000000003',1);"
        "insert into tblisemristokbakiye (isemri_no,stok_kodu,depo_kodu,rezerve_miktar) values ('IE3','STK-004',1,6)");
    CHECK(!fits('E', 100));
    // Ten ordered less four delivered leaves 6 to ship. With 5 reserved the conversion to a
    // waybill must be refused, with 6 it must go through. The refused round comes first and must
    // leave the order fit to be loaded and converted again.
    for (const int reserved : {5, 6}) {
        NeededSession().Connection().run(
            "update tblisemristokbakiye set rezerve_miktar=$1 where isemri_no='IE3'", {std::to_string(reserved)});
        TSampleDocument order(afSSip);
        CHECK(order.Load("S00000000000003"));
        // The switches set on d belong to that document's Prm, so the freshly loaded order is
        // given them too.
        order.fat.Prm.MRP_REZERVASYON_SISTEMI = order.fat.Prm.REZERVASYON_BAKIYE_TAKIP = true;
        TFaturaDocNumber next(&order.errors);
        TXQuery q;
        CHECK(order.fat.Sip_IrsFat(afSIrs, "W00000000000003", &next, Today(), {}, q, true) == (reserved == 6)
            || order.Tell());
    }

    // The line names IE2, so that work order alone gets its status; IE1 keeps null, shown as '-',
    // and the query leaves IE3 out.
    line.Irsaliyeno = "IE2";
    d.fat.Links.IsEmriStatusGuncelle();
    Expect("work orders",
        "select string_agg(coalesce(rezervasyon_status,'-'),'' order by isemrino) from isemri where isemrino<'IE3'",
        "-K");

    const ProgramScope orders(1, 8);
    TSampleDocument order(afASip);
    order.Head("P00000000000001");
    order.Line("STK-001", 10, 10);
    order.fat.FGnlKalemler.GetKalem(0)->STra_SIPKONT = 1;
    int asked = 0, answer = mrNo;
    // Both variables are captured by reference: asked counts the questions, and changing answer
    // later changes the reply without a new TPreparedAnswers.
    const TPreparedAnswers answers({.Question = [&](const QString&, int) { return asked++, answer; }});
    // With no plan set up yet, even deleting the document passes without a question.
    CHECK(order.fat.GoodsChecks.MRPRezerveSaticiSipKontrol(mrpsktBelgeDelete, 0, -1) && asked == 0);
    Run("delete from tblmrp2param");
    Run("insert into tblmrp2param (sat_sip_dengele) values ('E')");
    Run("insert into tblmgpmas (isletme_kodu,calismazamani) values (1,'2026-01-05 10:20:30')");
    RefreshParamQuery(PRM_MRP);
    // The log row needs the id of the plan run inserted just above, so GetMgpMasId can be called
    // only after that insert. Document number and sipkont match the order in memory, which is
    // never saved.
    NeededSession().Connection().run(
        "insert into tblmrpsipbelgelog (mgpmas_id,sat_sip_sube_kodu,belgeno,sipkont,oneri,ayrilan_miktar) values "
        "($1,0,'P00000000000001',1,'I',6)",
        {GetMgpMasId().toStdString()});
    // The plan has allotted 6. Changing the line to 6 asks nothing; 5 would fall short, so the
    // user is asked, and mrNo refuses the change.
    CHECK(order.fat.GoodsChecks.MRPRezerveSaticiSipKontrol(mrpsktKalemUpdate, 6, 0) && asked == 0
        && !order.fat.GoodsChecks.MRPRezerveSaticiSipKontrol(mrpsktKalemUpdate, 5, 0) && asked == 1);
    answer = mrYes;
    CHECK(order.fat.GoodsChecks.MRPRezerveSaticiSipKontrol(mrpsktBelgeDelete, 0, -1) && asked == 2);
}

static void Serials()
{
    TSampleDocument d(afSIrs);
    const ProgramScope waybills(1, 3);
    d.Head("W00000000000001");
    d.Line("STK-002", 3, 10);
    CHECK(d.Save() || d.Tell());
    TGnlKalem& line = *d.fat.FGnlKalemler.GetKalem(0);
    line.SeriTakibi = 'E';
    // Serial A came in and went out again, so nothing of it is left. B is the next in line and its
    // 5 cover the 3 pieces, so C is not touched.
    Run("insert into tblseritra (sube_kodu,stok_kodu,seri_no,gckod,miktar,depokod,kayit_tipi) values (0,'STK-002','A', "
        " 'G',1,1,'A'), (0,'STK-002','B','G',5,1,'A'), (0,'STK-002','A','C',1,1,'A'), (0,'STK-002','C','G',5,1,'A')");
    FifoSeriOlustur(d.fat, d.fat.FQuery);
    FifoSeriOlustur(d.fat, d.fat.FQuery);  // once
    const TSeriListesi given = LoadLineSerials(line.IncKeyNo);
    CHECK(given.size() == 1 && given[0].SeriNo == "B" && given[0].Miktar == 3);
    d.fat.Ust.OnayTipi = 'A';
    d.fat.Ust.OnayNum = 5;
    // The approval number reaches the serial row of this document only: B's receipt row keeps
    // none, or the result would list B twice.
    CHECK(d.fat.Links.SeriOnayGuncelle());
    Expect("approval", "select string_agg(seri_no||onaynum,',') from seritra where onaynum>0", "B5");
}

// Approvals: the path comes from the library, the document waits, and its amount follows.
static QString ChoosePath(TBasisClass&, TProgramNo, const QString&, TDataSet&, bool, TPathWish) { return "YOL"; }
static void Approvals()
{
    TSessionState state = NeededSession().State();
    state.DeskhubVarmi = true;
    // The session is copied with DeskhubVarmi on and is in force until the function ends; the one
    // from main is not altered.
    TBasisClass approving(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
        NeededSession().Login());
    const SessionScope inForce(&approving);
    TSampleDocument d;
    d.Head("O1");
    d.fat.Ust.GenelToplam = 10;
    d.fat.Approval.WFIslem(&d.fat.Ust, true, 0);
    CHECK(d.fat.Ust.OnayNum == 0);  // no library, no path
    // A document that needs approval for risk cannot go on without a path: the same call that did
    // nothing before now aborts.
    d.fat.Risk.FRiskOnay = true;
    CHECK_RAISES(EAbort, d.fat.Approval.WFIslem(&d.fat.Ust, true, 0));
    RegisterExport("IsAkis", "PathGoster", &ChoosePath);
    d.fat.Approval.WFIslem(&d.fat.Ust, true, 0);
    CHECK(d.fat.Ust.OnayTipi == 'I' && d.fat.Ust.OnayNum > 0);
    Expect("approval",
        "select pathkodu||durumu||dboptype||riskonay||(onaynumarasi=inckeyno)||wfontables from workflowtra",
        "YOLBIEtrueTblFatuIrs,TblStHar,TblCahar,TblMuhagec,TblSeritra");
    // Passing false follows up the request made above: the count stays at 1 and its text now
    // carries 77.
    d.fat.Ust.GenelToplam = 77;
    d.fat.Approval.WFIslem(&d.fat.Ust, false, 0);
    Expect("amount", "select count(*)||' '||(max(ilkaciklama) like '%:77 %') from workflowtra", "1 true");
}

static QStringList heard;
static bool Sms(
    TBasisClass&, bool, const QString& numbers, const QString& text, const QString&, const QString&, const QString&)
{
    return heard += numbers + ": " + text, true;
}
static bool Mail(TBasisClass&, const TEPosta& mail)
{
    // The comma operator adds the entry and then returns true, which reports the mail as sent. The
    // body is reduced to whether it names the line's stock.
    return heard += mail.To + '|' + mail.Subject + '|' + (mail.Body.contains("STK-001") ? "html" : ""), true;
}

static void Neighbours()
{
    TSampleDocument d(afSSip);
    d.Head("S00000000000001");
    d.fat.Ust.Tarih = DateOf(2026, 1, 5);
    d.fat.Ust.OdemeGunu = 10;
    d.fat.Ust.GenelToplam = 1234.5;
    d.Line("STK-001", 1, 10);
    const QString text = BuildDocumentSmsText(d.fat, 97);
    // The last date is the document's date plus OdemeGunu: 5 January and 10 days give 15 January.
    CHECK(text.contains("S00000000000001 numaralı, 05.01.2026 tarihli Müşteri Siparişi [İptal]")
        && text.contains("1.234,50 TL") && text.endsWith("15.01.2026."));

    Run("update tblsfatuprm set farklisubesipsevk='E'");
    Run("insert into tblsipsevkyetki (yetsube_kodu,depo_kodu,bilmestitle,bileposta,bilkullanici) values "
        "(0,-1,'Sevk','E','1;depo@example.com;99')");
    Run("update tblkullanp set email='a@example.com' where kullanici_no=1");
    RefreshParamQuery(PRM_SFATURA);
    const MailScope mailOn(true);
    RegisterExport("EPosta", "EPostaGonder", &Mail);
    RegisterExport("Sms", "SendSMS", &Sms);
    SipSevkYetkiBildir(d.fat);
    // Nobody is told while the line has no shipping depot and document number; both are filled in
    // below.
    CHECK(heard.isEmpty());
    TGnlKalemDetay& detail = d.fat.FGnlKalemler.GetKalem(0)->KalemDetay;
    detail.SevkSubeDepo = 3;
    detail.SevkBelgeNo = "B1";
    SipSevkYetkiBildir(d.fat);
    // User 1 is replaced by the mail address stored for that user, while the written address and
    // the 99 pass through unchanged. The row with depot -1 also serves depot 3.
    CHECK(heard == QStringList("a@example.com;depo@example.com;99|Sevk|html"));
    Run("insert into tblsipsevkyetki (yetsube_kodu,depo_kodu) values (0,1)");  // allowed twice, there once
    Run("delete from tblstokph where sube_kodu=97");
    Run("insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik)"
        " values ('STK-004', 7, 1, 10, 0)");  // the 14 that are here are not another branch's
    // Branch 7 holds 10: 9 is enough and 10 is not, so stock must exceed the quantity. Counting it
    // once for each of the two permission rows would give 20 and let 10 pass. Depot 0 is accepted
    // without looking at stock, even for an unknown code.
    CHECK(SipSevkYetkiBakiyeYeterli(0, 1, "STK-004", 9, "") && !SipSevkYetkiBakiyeYeterli(0, 1, "STK-004", 10, "")
        && SipSevkYetkiBakiyeYeterli(0, 0, "?", 99, "") && !SipSevkYetkiBakiyeYeterli(0, 5, "STK-004", 1, ""));

    TSampleDocument sale;
    sale.Head("V1");
    sale.Line("STK-001", 1, 10);
    sale.Line("STK-003", 2, 10);
    sale.Line("STK-003", 3, 10);
    // The two STK-003 lines become one record, 2 + 3 = 5 pieces with the goods named once, and
    // STK-001 gets none.
    const std::vector<TIndKDVKayit> records = IndKDVKayitlari(sale.fat);
    CHECK(records.size() == 1 && records[0].KdvOrani == 10 && records[0].Miktarlar.startsWith("5,00")
        && !records[0].Mallar.contains(','));

    Run("insert into tblindkdvprm (modultipi, indtip, c_yedek1, ihrkayitligetir) values ('F','A','E','H'), "
        "('D','B','E','H')");
    // What is registered for export is asked of sales invoices alone.
    CHECK(IndKDVParametreVarMi(false, true) && !IndKDVParametreVarMi(false, true, true));
    // Each planted row pairs one modultipi with one indtip. The first two arguments have to match
    // such a pair, so both true or both false finds nothing.
    CHECK(IndKDVParametreVarMi(true, false, true) && !IndKDVParametreVarMi(true, true)
        && !IndKDVParametreVarMi(false, false));
}

// A form over a record that has its voucher.
struct TRecordForm : TForm, IIntegration {
    TRecordForm() : TForm(nullptr, "record") { SetCaption("Fatura"); }
    void SetChangeLocked(bool kilitli) override { locked = kilitli; }
    QString IntegrationKey() const override { return "011V1"; }
    bool IsIntegrated() const override { return true; }
    // Starts as true, so that finding it false later proves SetChangeLocked was really called.
    bool locked = true;
};
static void Vouchers()
{
    auto* form = new TRecordForm;
    Run("insert into tblmuhfis (yil_kodu,ay_kodu,fisno,sira,sube_kodu,entegrefkey,tarih) values "
        "(2026,3,'5',1,0,'011V1','2026-03-05')");
    // The voucher exists already, but this session has no ledger integration, so the change is let
    // through.
    CHECK(CheckIntegratedChange(form, false, false, nullptr) && !IntegrationActive());
    TSessionState state = NeededSession().State();
    state.LedgerIntegration = true;
    TBasisClass posting(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
        NeededSession().Login());
    const SessionScope inForce(&posting);
    QDateTime date;
    CHECK(FindVoucherByKey("011V1", &date) && date == DateOf(2026, 3, 5) && !FindVoucherByKey("", nullptr));
    // Called twice on purpose: the caption compared below must carry its suffix once.
    SetIntegrationChangeState(form);
    SetIntegrationChangeState(form);
    Run("update tblmuhfis set hes_kod='120-01-001', ba='1', tutar=120 where entegrefkey='011V1'");
    Run("insert into tblmuhagec (sube_kodu, entegrefkey, kayittipi, tarih, heskod, mgecdk, tutar) values "
        "(0,'011V1',1,'2026-03-06','600-01-001','CB',100), (0,'011V1',3,'2026-03-06','old','CB',1)");
    {
        QStringList lines;  // what was posted, then what waits; not what was replaced
        // Plays the user when the list opens: reads the grid as text, then closes it with Escape.
        // Because simplified() squeezes out empty cells, the waiting row shows no gap where its
        // voucher number would be.
        const TPreparedAnswers answers({.Form = [&](TForm& box) {
            const TGridView& view = dynamic_cast<TGridControl*>(box.FindComponent("Grd"))->View();
            for (const int record : view.Records()) {
                QStringList cells;
                for (int col = 0; col < view.ColCount(); col++)
                    cells += view.Text(record, view.Cols(col));
                lines += cells.join(' ').simplified();
            }
            box.Key(VK_ESCAPE);
            return true;
        }});
        ShowIntegrationLines(*form);
        CHECK(lines == QStringList({"05.03.2026 5 120-01-001 120,00", "06.03.2026 600-01-001 100,00"}));
        // the ledger's own program is not installed: the voucher is shown as it is printed
        CHECK(OpenIntegrationVoucher(form));
        TForm* voucher = Screen().ActiveForm();
        CHECK(voucher && voucher->Caption() == "Mahsup Fişi 5");
        voucher->Close();
    }
    CHECK(!form->locked && form->Caption() == "Fatura -  Muhasebeleşmiş"
        && CheckIntegratedChange(form, false, false, nullptr));
    // The update serves a table that has its row and the insert an empty one, so the control is on
    // either way.
    Run("update tblbformmas set edefterbelgekontrol='E'");
    Run("insert into tblbformmas (sira,edefterbelgekontrol) select 1,'E' where not exists (select 1 from tblbformmas)");
    // Company and branch have to be those of the session in force, and the month that of the
    // voucher, March 2026, for the lock to apply.
    NeededSession().Connection().run(
        "insert into korvan.tbledefter (sirket,isletme_kodu,sube_kodu,yil_kodu,ay_kodu) values ($1,$2,0,2026,3)",
        {NeededSession().State().DatabaseName.toStdString(), std::to_string(NeededSession().Company().IsletmeKodu)});
    ForgetParamQueries();
    CHECK(IsIntegratedChangeLocked(form));  // the month was handed in
    CHECK_RAISES(EKorvanWarning, CheckIntegratedChange(form, false, false, nullptr));
    form->Free();

    // The price includes the tax: 120 / 1.20 = 100 and 240 / 1.20 = 200. Each new price gets its
    // own card, the main code followed by the next number.
    CHECK(CreateMuavinKart({.AnaKod = "STK-001", .Fiyat = 120, .KdvOrani = 20}) == "STK-0011"
        && CreateMuavinKart({.AnaKod = "STK-001", .Fiyat = 240, .KdvOrani = 20}) == "STK-0012");
    // The two booleans show that the name was copied from the main card and that a row in
    // stsabitek was written too.
    Expect("auxiliary cards",
        "select string_agg(s.stok_kodu||' '||trim_scale(s.satis_fiat1)||' '||(s.stok_adi=m.stok_adi)||(e.stok_kodu is "
        "not null),',' order by s.stok_kodu) from stsabit s join stsabit m on m.stok_kodu='STK-001'"
        " left join stsabitek e on e.stok_kodu=s.stok_kodu where s.uretici_kodu='STK-001'",
        "STK-0011 100 truetrue,STK-0012 200 truetrue");
}

static void VariantPrices()
{
    TG_VClass company = NeededSession().Company();
    company.EsnekYap = true;
    TBasisClass variants(NeededSession().State(), std::make_shared<TG_VClass>(company), NeededSession().Settings(),
        NeededSession().Login());
    const SessionScope inForce(&variants);
    Run("insert into tblesnyaptra (yapkod,ozkod,degerkod) values ('YT','RENK','K'), ('YT','BOY','XL')");
    // A price of the stock's own replaces the general one with a null stock code, the one from
    // 2090 is not yet valid, and a null start date does not keep a row out.
    Run("insert into tblesnyapfiyat (stokkodu,a_s,ozkod,degerkod,bastar,fiyat1,fiyat2) values "
        "(null,'S','RENK','K','2020-01-01',5,50), ('STK-001','S','RENK','K','2020-01-01',7,70), "
        "('STK-001','S','RENK','K','2090-01-01',9,90), (null,'S','BOY','XL',null,1.5,3)");
    TXQuery q;
    const auto price = [&](const char* stock, int list, QChar side = 'S') {
        return GetEnsFiyat(q, stock, "YT", "", 0, list, side, DateOf(2026, 1, 1));
    };
    // The features add up: 7 + 1.5 = 8.5 for STK-001 and 5 + 1.5 = 6.5 for STK-002. List 2 gives
    // 70 + 3 = 73, and list 0 uses the first price. Side 'A' has no rows and gives 0.
    CHECK(price("STK-001", 0) == 8.5 && price("STK-002", 1) == 6.5 && price("STK-001", 2) == 73
        && price("STK-001", 1, 'A') == 0);
}

int main()
{
    // Declared first and so destroyed last: the session and its scope must be gone before the
    // database is.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    Reservations();
    Serials();
    Approvals();
    Neighbours();
    Vouchers();
    VariantPrices();
    return failures;
}
