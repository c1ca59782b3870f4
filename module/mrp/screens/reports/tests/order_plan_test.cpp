// What the production plan report shows of an order: work orders, receipts, and operations as planned and as recorded.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/mrp/screens/reports/order_plan_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Builds one small order in a test database and checks the report on it twice, first through
// ReadOrderPlan and then through the form. Prepare has to come first, as Rows and Form both read
// what it inserts. Rows takes back the one record it adds itself, so that Form finds the order
// unchanged. The process ends with the number of failures as its exit code.
static void Run(const char* sql) { Database().run(sql); }

// Of 10 tables 4 are delivered, one of them by a depot transfer. Two came out of the first of two work orders, whose
// legs have one of their own, and 3 without any. The 5 tops are delivered in full.
static void Prepare()
{
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont, sira, stok_kodu, sthar_aciklama, "
        "sthar_htur,"
        " sthar_gckod, sthar_gcmik, firma_dovtut, f_yedek3, sthar_testar) values"
        " (0, '6', 'S00000000000001', 1, 1, 'MAS-001', '120001', 'H', 'C', 10, 4, 1, '2026-03-02'),"
        " (0, '6', 'S00000000000001', 2, 2, 'TBL-002', '120001', 'K', 'C', 5, 5, null, '1900-01-01')");
    // Only I1 and I2 make up the 10 that Rows expects, 6 + 4. I3 is closed, and I4 makes another
    // stock for I1.
    Run("insert into tblisemri (isemrino, siparis_no, sipkont, stok_kodu, miktar, kapali, refisemrino) values"
        " ('I1', 'S00000000000001', 1, 'MAS-001', 6, 'H', null), ('I2', 'S00000000000001', 1, 'MAS-001', 4, 'H', null),"
        " ('I3', 'S00000000000001', 1, 'MAS-001', 9, 'E', null), ('I4', 'S00000000000001', 1, 'GVD-001', 6, 'H', "
        "'I1')");
    // Received are 2 for I1 and 3 for the order itself, 5 together. The 9 of the last row, with
    // 'A' in both type columns, must not count.
    Run("insert into tblsthar (sube_kodu, stok_kodu, depo_kodu, sthar_gckod, sthar_gcmik, sthar_tarih, sthar_sipnum,"
        " stra_sipkont, sthar_htur, sthar_bgtip) values (0, 'MAS-001', 1, 'G', 2, '2026-02-01', 'I1', 0, 'C', 'U'),"
        " (0, 'MAS-001', 1, 'G', 3, '2026-02-01', 'S00000000000001', 1, 'C', 'U'), (0, 'MAS-001', 1, 'G', 9, "
        "'2026-02-01', 'S00000000000001', 1, "
        "'A', 'A')");
    Run("insert into tbluakisemrirhb (isemrino, refisemrino, siparis_no, sipkont, stok_kodu, miktar, jo_code, "
        "jo_job_index,"
        " si_machine_id, si_start_date, kapali) values ('I1', null, 'S00000000000001', 1, 'MAS-001', 6, 'KES', 1, 1, "
        "'2026-02-01 "
        "08:00', 'H'),"
        " ('I1', null, 'S00000000000001', 1, 'MAS-001', 6, 'PAK', 3, 1, '2026-02-02 08:00', 'H'),"
        " ('I4', 'I1', 'S00000000000001', 1, 'GVD-001', 6, 'KYN', 1, 2, '2026-01-30 08:00', 'H')");
    // KES is recorded twice and has to come out as one operation with 1 + 2 = 3 pieces, from 09:00
    // to 12:00. MNT was recorded without being planned, PAK planned without being recorded.
    Run("insert into tbluakmas (isemrino, stokkodu, opkodu, opsirano, mrpmakineno, uretilenmiktar, baslangictarih,"
        " bitistarihsaat) values ('I1', 'MAS-001', 'KES', 1, 1, 1, '2026-02-01 09:00', '2026-02-01 10:00'),"
        " ('I1', 'MAS-001', 'KES', 1, 1, 2, '2026-02-01 11:00', '2026-02-01 12:00'),"
        " ('I1', 'MAS-001', 'MNT', 2, 1, 2, '2026-02-01 13:00', '2026-02-01 14:00')");
}

static QString Operations(const TSipUretPlanMas& row)
{
    QStringList shown;
    // Recorded before planned quantity, in the order of the list, so that one comparison checks
    // the sorting, too.
    for (const auto& each : row.Detaylar)
        shown += each->IsEmriNo + ' ' + each->OpKodu + QString(" %1/%2").arg(each->GercekMiktar).arg(each->PlanMiktar);
    return shown.join(", ");
}

static void Rows()
{
    const TTextBounds order{"S00000000000001", "S00000000000001"};
    auto rows = ReadOrderPlan({.SipNo = order});
    CHECK(rows.size() == 2 && rows[0]->IsemriNo.isEmpty() && rows[0]->IsemriMik == 10 && rows[0]->UretimMik == 5);
    CHECK(rows[0]->TeslimatMik == 4 && rows[0]->SipBakiyeMik == 6 && rows[0]->UakMik == 3 && rows[0]->Tip == "Açık");
    CHECK(rows[0]->SipTesTar.isValid() && !rows[1]->SipTesTar.isValid() && rows[1]->Tip == "Kapalı");
    CHECK(ReadOrderPlan({.SipNo = order, .SadeceFarkVeren = true}).size() == 1);
    CHECK(ReadOrderPlan({.SipNo = order, .SipKont = {2, {}}}).size() == 1);
    CHECK(ReadOrderPlan({.SipNo = order, .SipTip = TSipUretPlanTip::Closed})[0]->StokKodu == "TBL-002");
    CHECK(ReadOrderPlan({.SipNo = order, .IsemriNo = {"I9", "I9"}}).size() == 2);  // counts only with details

    rows = ReadOrderPlan({.SipNo = order, .IsEmriDetay = true});
    CHECK(rows.size() == 3 && rows[0]->IsemriNo == "I1" && rows[0]->IsemriMik == 6 && rows[0]->UretimMik == 2);
    CHECK(rows[0]->UakMik == 3 && rows[1]->IsemriMik == 4 && rows[1]->Detaylar.empty() && rows[2]->IsemriNo.isEmpty());
    // The operation of I4 stands under I1, which it refers to, and after the operations of I1
    // itself.
    CHECK(Operations(*rows[0]) == "I1 KES 3/6, I1 MNT 2/0, I1 PAK 0/6, I4 KYN 0/6");
    // Refers into rows, so it may not be used once rows is read anew below.
    const TSipUretPlanTra& cut = *rows[0]->Detaylar[0];
    CHECK(cut.Tip != rows[0]->Detaylar[1]->Tip && cut.GercekBasTar.time().hour() == 9
        && cut.GercekBitTar.time().hour() == 12);

    // Asked for by its number, I4 gets a row of its own, and the order line without a work order
    // falls away.
    rows = ReadOrderPlan({.SipNo = order, .IsEmriDetay = true, .IsemriNo = {"I4", "I4"}});
    CHECK(rows.size() == 1 && Operations(*rows[0]) == "I4 KYN 0/6");

    // Up to here the order had no head record at all and was shown all the same; one with 'Y' in
    // update_kodu hides it.
    Run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu, update_kodu) values"
        " (0, '6', 'S00000000000001', '120001', 'Y')");
    CHECK(ReadOrderPlan({.SipNo = order}).empty());  // nobody has finished it
    Run("delete from tblsipamas where fatirs_no = 'S00000000000001'");
}

static void Form()
{
    auto* form = TSiparisUretimPlaniRapFrm::AlterCreate(nullptr, {.SipNo = "S00000000000001", .SipKont = 1});
    TKorvanCxGrid& orders = *form->cxgrdtblvwSipUretPlanMas;
    TKorvanCxGrid& operations = *form->cxgrdtblvwSipUretPlanTra;
    CHECK(orders.RowCount() == 1 && !operations.Visible() && !form->txtIsemriNo1->Enabled());

    form->txtSipKont2->SetText({});
    form->chkIsEmriDetayGosterilsin->Click();
    form->KorDSMes(naPost);
    CHECK(orders.RowCount() == 3 && operations.Visible() && operations.RowCount() == 4);
    // Row 1 is I2, for which no operations exist. The four shown before belonged to I1 in row 0.
    orders.FocusRow(1);
    CHECK(operations.RowCount() == 0);
    form->tbbKirilimlariAc->Click();
    // Four operations and one heading, that of I1, make five visible rows.
    CHECK(operations.RowCount() == 4 && operations.View().RowCount() == 5);  // below their order
    form->tbbKirilimlariTopla->Click();
    // Back to the focused row, still I2, and so to an empty list.
    CHECK(operations.RowCount() == 0);

    form->MenuItem1->Click();
    CHECK(form->txtSipNo1->Text().isEmpty() && !form->txtIsemriNo1->Enabled());
    form->txtSipNo1->SetFocus();
    // The tab leaves the field, which is what pads the number and copies it to the second field.
    form->Type("123\t");
    CHECK(form->txtSipNo1->Text() == "000000000000123" && form->txtSipNo2->Text() == "000000000000123");
    form->Free();
}

int main()
{
    // Locals are destroyed in reverse order: the scope ends before its session, and the session
    // before the database it was opened on.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    Prepare();
    Rows();
    Form();
    return failures;
}
