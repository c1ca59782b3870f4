// The reports of transports, opened from the menu and run.
#include "module/logistics/screens/transport/report_forms.h"
#include "module/reports/screens/tests/report_run.h"

// N1 went out with a waybill of 30 and 70 kg, N2 with the first of the two stocks again and with 60 kg that no line
// weighs, N3 came in. N1's vehicle has no capacity, N2's is gone.
static void Fill()
{
    // The unit weights of 3 and 7 give the lines of I1 12 kg (4 pieces), 18 kg (6) and 70 kg (10),
    // together the 100 that N1 stores. I2 weighs 20 * 3 = 60, while N2 stores 120. F3 weighs 3,
    // while N3 stores 0. The extra costs of each transport are 80 + 70 + 40 + 10 = 200, which
    // added to the freight make the total.
    Database().run(R"(
        update tblstsabit set birim_agirlik = case stok_kodu when 'STK-001' then 3 else 7 end;
        insert into tblarac (arackodu, plaka, istihabadedi) values ('A1', '34 A 1', 0), ('A3', '34 A 3', 9000);
        insert into tblnakliye (sube_kodu, nakliyeno, nakliyetarihi, giriscikis, arackodu, plakano, nakcarkod, nakfatno, toplamagirlik, tasimanetmaliyet,
            ekmaliyet1, ekmaliyet2, ekmaliyet3, ekmaliyet4, toplammaliyet)
        select 0, 'N' || n, make_date(extract(year from current_date)::int, 5, n), way, 'A' || n, '34 A ' || n, '320001', invoice, weight, net, 80, 70, 40, 10, net + 200
        from (values (1, 'C', 100, 1000, 'F1'), (2, 'C', 120, 600, null), (3, 'G', 0, 50, null)) as t (n, way, weight, net, invoice);
        insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu) values
            (0, '3', 'I1', '120001'), (0, '3', 'I2', '000000000000000'), (0, '1', 'F3', '120001');
        insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sthar_tarih, stok_kodu, sthar_gcmik, sira) values
            (0, '3', 'I1', '120001', '2026-05-01', 'STK-001', 4, 1), (0, '3', 'I1', '120001', '2026-05-01', 'STK-001', 6, 2),
            (0, '3', 'I1', '120001', '2026-05-01', 'STK-002', 10, 3),
            (0, '3', 'I2', '000000000000000', '2026-05-02', 'STK-001', 20, 1), (0, '1', 'F3', '120001', '2026-05-03', 'STK-001', 1, 1);
        insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) values
            (0, 'N1', '3', 'I1', '120001'), (0, 'N2', '3', 'I2', '000000000000000'), (0, 'N3', '1', 'F3', '120001'))");
}

// Runs the report with whatever the form has selected and returns the given columns of its rows.
// The result is closed before the return, so the same form can be changed and run again.
static QStringList Shares(TfrmNakMalBazGidDagRapor& form, std::initializer_list<int> columns)
{
    TRaporForm& result = RunReport(form);
    const QStringList rows = ReportRows(result, columns);
    result.Close();
    return rows;
}

static void CostsByGoods()
{
    auto& form = OpenReport<TfrmNakMalBazGidDagRapor>(67);
    // shares of 12, 18 and 70 of 100; then 60 of 120
    CHECK_ROWS(Shares(form, {1, 2, 4, 5, 6, 7}), "Belge No :|I1|120001|Belge Tipi :|İrsaliye|",
        "Tarih|Stok Kodu|Ağırlık|Taşıma Maliyeti|Ek Maliyet|Toplam Maliyet",
        "01.05.2026|STK-001|12,000|120,00|24,00|144,00", "01.05.2026|STK-001|18,000|180,00|36,00|216,00",
        "01.05.2026|STK-002|70,000|700,00|140,00|840,00", "|||1.000,00|200,00|1.200,00", "|||||", "Nakliye No :|N2||||",
        "Belge No :|I2||Belge Tipi :|İrsaliye|", "Tarih|Stok Kodu|Ağırlık|Taşıma Maliyeti|Ek Maliyet|Toplam Maliyet",
        "02.05.2026|STK-001|60,000|300,00|100,00|400,00", "|||300,00|100,00|400,00");
    // One row for each stock instead of each line: the 12 and 18 kg of STK-001 become 30. The half
    // of N2 that no line weighs is still left out, so its rows add up to 400 of 800.
    form.DetayTipi->SetItemIndex(1);
    CHECK_ROWS(Shares(form, {1, 2, 3, 4, 5, 6}), "Stok Kodu|Stok Adı|Ağırlık|Taşıma Maliyeti|Ek Maliyet|Toplam Maliyet",
        "STK-001|Masa lambası|30,00|300,00|60,00|360,00", "STK-002|Ofis koltuğu|70,00|700,00|140,00|840,00",
        "|||1.000,00|200,00|1.200,00", "|||||", "Nakliye No :|N2||||",
        "Stok Kodu|Stok Adı|Ağırlık|Taşıma Maliyeti|Ek Maliyet|Toplam Maliyet",
        "STK-001|Masa lambası|60,00|300,00|100,00|400,00", "|||300,00|100,00|400,00");

    // The outgoing transports carry waybills alone, so this kind of document finds no row among
    // them.
    form.BelgeTipi->SetItemIndex(2);
    CHECK_ROWS(Shares(form, {4, 5, 6}));
    form.GirisCikis->SetItemIndex(0);  // it weighs nothing as a whole
    // The document kind of the step before still holds, and now finds F3. Its 3 kg are set against
    // a stored weight of 0, and the shares come out as 0 although N3 cost 250.
    CHECK_ROWS(Shares(form, {1, 3, 4, 5, 6}), "Stok Kodu|Ağırlık|Taşıma Maliyeti|Ek Maliyet|Toplam Maliyet",
        "STK-001|3,00|0,00|0,00|0,00", "||0,00|0,00|0,00");
    form.Close();
}

// One form serves all the runs, so what a step selects stays in force until a later step takes it
// back.
static void TheList()
{
    auto& form = OpenReport<TfrmGenNakRap>(68);
    const auto rows = [&] {
        TRaporForm& result = RunReport(form);
        const QStringList found = ReportRows(result, {2, 3, 4, 5, 6, 7, 8, 9, 10, 11});
        result.Close();
        return found;
    };
    // The column after the invoice is the vehicle's capacity. It is blank both for A1, whose
    // capacity is 0, and for A2, which has no vehicle row; below, A3 shows its 9000.
    CHECK_ROWS(rows(), "N1|A1|34 A 1|320001|F1||100,000|1.000,00|200,00|1.200,00",
        "N2|A2|34 A 2|320001|||120,000|600,00|200,00|800,00", "|||||||1.600,00|400,00|2.000,00");
    form.NakliyeNo__1->SetText("N2");
    CHECK_ROWS(rows(), "N2|A2|34 A 2|320001|||120,000|600,00|200,00|800,00", "|||||||600,00|200,00|800,00");
    // The number has to be emptied before the direction is changed, since N2 is not among the
    // incoming ones.
    form.NakliyeNo__1->SetText({});
    form.GirisCikis->SetItemIndex(0);
    CHECK_ROWS(rows(), "N3|A3|34 A 3|320001||9.000,000|0,000|50,00|200,00|250,00", "|||||||50,00|200,00|250,00");
    form.GirisCikis->SetItemIndex(1);

    // The user's own restriction, and sums for each carrier in the place of the totals.
    form.OnSorguPCont->SelectPage(form.KisitTabSheet);
    // Both outgoing transports have extra costs of 200, so the restriction keeps both and only has
    // to work together with the other selections.
    ChooseLine(*form.SahaLB, "Ek Maliyet");
    form.Value1Edit->SetText("200");
    form.ButtonTamam->Click();
    form.OnSorguPCont->SelectPage(form.SiralamaTabSheet);
    ChooseLine(*form.OrderSahaLB, "Nakliyeci");
    ChooseLine(*form.OrderLB, "Nakliyeci");
    // Both transports have the carrier 320001, so there is a single group, and its sum repeats the
    // total of the whole report.
    form.DegisTopCB->SetChecked(true);
    form.SiraOKBtn->Click();
    CHECK_ROWS(rows(), "|||||||||", "N1|A1|34 A 1|320001|F1||100,000|1.000,00|200,00|1.200,00",
        "N2|A2|34 A 2|320001|||120,000|600,00|200,00|800,00", "|||||||1.600,00|400,00|2.000,00",
        "|||||||1.600,00|400,00|2.000,00");
    form.Close();
}

// An unknown code keeps the focus, the first of a range fills the second.
static void Fields()
{
    auto& form = OpenReport<TfrmNakMalBazGidDagRapor>(67);
    // Types a code, moves on to another control and tells whether the focus could leave. The
    // messages are processed first, so that what leaving the field set off has happened before the
    // focus is read.
    const auto leave = [&](TKorEdit& edit, const char* text) {
        edit.SetFocus();
        edit.SetText(text);
        form.DetayTipi->SetFocus();
        ProcessMessages();
        return form.ActiveControl() != &edit;
    };
    CHECK(leave(*form.CariKod__1, "120001") && form.CariKod__2->Text() == "120001");
    // An unknown code is refused in the second field of the range as well as in the vehicle and
    // the plate.
    CHECK(!leave(*form.CariKod__2, "NONE") && !leave(*form.AracKodu, "NONE") && !leave(*form.Plaka, "NONE"));
    // An empty plate is no unknown one and lets the focus go.
    CHECK(leave(*form.AracKodu, "A1") && leave(*form.Plaka, "34 A 1") && leave(*form.Plaka, ""));
    form.Close();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Fill();
    // The three tests read the same data of Fill and change none of it, so each can count on the
    // amounts given there.
    CostsByGoods();
    TheList();
    Fields();
    TFaturaMainForm::End(*session);
    return failures;
}
