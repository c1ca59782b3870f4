// Records that planning, premiums and maintenance read, typed with the keyboard alone and used by their engines. All
// figures by hand.
#include "module/costing/engine/premium/premium_movements.h"
#include "module/maintenance/engine/orders.h"
#include "module/mrp/engine/schedule/plan_choice.h"
#include "module/mrp/rules/calendar/capacity_time.h"
#include "module/mrp/rules/calendar/logistics.h"
#include "platform/ui/clipboard.h"
#include "suite/cards/tests/card_user.h"

static QString Refusal(TTypingUser& user, TCardForm& card)  // to save it
{
    return Refusal(user, [&] { card.Key(VK_F5); });
}

static void Saved(TTypingUser& user, TCardForm& card)
{
    // A refused save is printed with its reason and counted as a failure, but the test goes on.
    // The comma keeps both under the one condition.
    if (const QString why = Refusal(user, card); !why.isEmpty())
        std::printf("%s: %s\n", qPrintable(card.Name()), qPrintable(why)), failures++;
    card.Key(VK_F6);
    card.Close();
    ProcessMessages();
}

static void AForecastInTheSchedule(TTypingUser& user)
{
    // With this setting a period is a month: 3 and 4 of 2026 are March and April, and there is no
    // 13.
    Run("update tblmrp2param set mps_periyot_tipi = 'A', forecast_periyot_tipi = 'A'");
    Run("insert into tblesnstmas (stokkodu, mamulmu) values ('STK-002', 'E') on conflict (stokkodu, yapkod) do update "
        "set mamulmu = 'E'");
    TCardForm& forecast = Open({30, 994});
    Type(forecast, "SATIS26\nSatış tahmini\n\n");
    Type(forecast, "STK-002\n2026\n3\n40\n\n");
    // The year is left empty and taken from the line above, so the second line is of 2026 as well.
    // Its period 13 is wrong on purpose.
    Type(forecast, "STK-002\n\n13\n25\n\n");
    CHECK(Refusal(user, forecast).contains("böyle bir periyot yok"));
    // The refusal leaves the cursor in the wrong period, so the right one can be typed at once.
    Type(forecast, "4\n");
    Saved(user, forecast);
    // The header gets its dates from the lines: the first day of the earliest period, March, and
    // the last day of the latest, April.
    Expect("from the first day to the last",
        "select concat_ws(' ', baslama_tarihi::date, bitis_tarihi::date) from "
        "forecastmas_mps where planno = 'SATIS26'",
        "2026-03-01 2026-04-30");

    mps::TMPSSecimi choice;
    // The schedule starts a month before the forecast, so that a period without one is tested too.
    choice.Schedule.StartDate = QDate(2026, 2, 1);
    choice.Schedule.EndDate = QDate(2026, 4, 30);
    choice.Schedule.ForecastID = Value("select inckeyno from forecastmas_mps where planno = 'SATIS26'").toInt();
    mps::TMPSEngine schedule = mps::OpenSchedule(choice);
    QStringList expected;
    for (const mps::TPeriodItem& period : schedule.Stock({schedule.Ids.Of("STK-002"), 0}).Periods)
        expected += QString::number(period.Forecast.Amount);
    // February has no line and gives 0, March 40 and April 25.
    CHECK(expected.join(' ') == "0 40 25");

    TCardForm& again = Open({30, 994});
    Type(again, "SATIS26\n");
    // F7 deletes what has the focus: from a field of the header the whole record, from a grid a
    // line, as in ATemplateInAnOrder. Hence the focus is put on the first field.
    again.SetActiveControl(again.FirstField());
    again.Key(VK_F7);
    Expect("no schedule finds it any more", "select count(*) from forecastmas_mps where planno = 'SATIS26'", "0");
    again.Close();
    ProcessMessages();
}

// A morning of four hours, and an evening that ends on the next day.
static void ShiftsOfAStationAndAMachine(TTypingUser& user)
{
    TCardForm& shift = Open({30, 995});
    // Two spans, 8:00 to 10:00 and 10:15 to 12:15, make four hours; the quarter between them is
    // not worked.
    Type(shift, "SABAH\nSabah\n8:00\n10:00\n\n\n\n\n10:15\n12:15\n\n\n\n\n");
    Saved(user, shift);
    TCardForm& late = Open({30, 995});
    // The end is earlier than the start, so it is taken as the next day's: three hours, two before
    // midnight and one after.
    Type(late, "GEC\nGeç\n22:00\n1:00\n\n\n\n\n");
    Saved(user, late);

    TCardForm& plan = Open({30, 49});
    Type(plan, "Yaz\n");
    // The space ticks the box that makes this the standard plan. As there is one already, the save
    // is refused until VARSAYILAN is set back to H.
    plan.Key(' ');
    Type(plan, "\n");
    Type(plan, "I-KESIM\nSABAH\n\n1.6.2026\n\n");
    Type(plan, "M-TESTERE\nSABAH;GEC\n\n\n\n");
    CHECK(Refusal(user, plan).contains("Standart vardiya planı zaten"));
    plan.Field("VARSAYILAN").Set("H");
    Saved(user, plan);
    const int set = Value("select inckeyno from uretvardiyaplanitaslak where aciklama = 'Yaz'").toInt();
    const TERPShiftPlanEngine engine = TERPShiftPlanEngine::Load(set, false, true);
    const QDate monday(2026, 6, 1);
    // 1 June 2026 is a Monday and the first day on which the station's line holds.
    CHECK(engine.WorkingSeconds(monday, monday, {ertStation, "KESIM", "KESIM"}) == 4 * 3600);
    // Monday has 4 hours of the morning and 2 until midnight; Tuesday has the 1 left from Monday
    // night, then 4 and 2 of its own. That makes 13. The hour after Tuesday's midnight lies
    // outside the days asked for.
    CHECK(engine.WorkingSeconds(monday, monday.addDays(1), {ertMachine, "1", "KESIM"}) == (4 + 2 + 1 + 4 + 2) * 3600);
}

static void CalendarsOfStations(TTypingUser& user)
{
    // A shift of 6 hours in which 2 work at the same time gives 12 hours of capacity a day.
    Run("insert into tblistasyon (istkodu, istisim, vardiya1sure, std_vardiya1_eszaman_op) values ('PAKET', "
        "'Paketleme', "
        "6, 2)");
    TCardForm& calendar = Open({30, 997});
    // The first day is open, with 1, and the second closed, with 0.
    Type(calendar, "PAKET\n1.6.2026\n1\n\n2.6.2026\n0\n\n");
    Saved(user, calendar);
    TCapacityOptions options;
    options.fKapasitePlanKaynakVeri = kpkRecete;
    options.fStartDate = QDate(2026, 6, 1);
    options.fEndDate = QDate(2026, 6, 2);
    // Both days are asked for, and only the first counts: 6 times 2 is 12 hours. Without the
    // calendar's line for 2 June it would be 24.
    CHECK(TCapacityShiftPlanEngine::Load(options).CalculateCapacity(
              {ertStation, "PAKET", "PAKET"}, options.fStartDate, options.fEndDate)
        == 12 * 3600);
}

// Whatever may take the place of a part is planned as the part is, and how it does so is chosen from a list.
static void WhatTakesThePlaceOfAPart(TTypingUser& user)
{
    TCardForm& revision = Open({16, 990});
    Type(revision, "R1\nSunta\n1.6.2026\n\n\nSTK-001\n\nSTK-004\n3\n");
    Saved(user, revision);
    TCardForm& alternative = Open({16, 992});
    Type(alternative, "STK-001\n\nSTK-005\n\n");
    Saved(user, alternative);
    // trim_scale takes the zeros off the end of the stored quantity, so it reads 3 however many
    // decimals the column has.
    Expect("a revision's own quantity", "select concat_ws(' ', yenibil, yenidurum, trim_scale(yenimiktar)) from bildeg",
        "STK-004 M 3");
    Expect("both are planned",
        "select string_agg(stokkodu || bilesenmi, ' ' order by stokkodu) from esnstmas where stokkodu in ('STK-004', "
        "'STK-005')",
        "STK-004E STK-005E");
    // Goes through the line tables of every code card, not just the two typed above: wherever this
    // column occurs, it must offer at least four choices.
    for (const TCardDef& card : CodeCards())
        for (const TCardLinesDef& table : card.lines)
            for (const TCardField& field : table.fields)
                CHECK(!QString(field.column).contains("ALTERNATIF_POLITIKASI") || field.choices.size() >= 4);
}

// Goods leave on Mondays and Thursdays at 8:00, and are back on the next day at 17:00.
static void TripsOfASubcontractor(TTypingUser& user)
{
    TCardForm& machine = Open({30, 12});
    Type(machine, "BOYACI\nBoyacı\n");
    // Enter moves on until the grid has the focus. The limit of 20 lets the test end even if it
    // never gets there.
    for (int field = 0; field < 20 && !machine.Lines().Izgara->Focused(); field++)
        Type(machine, "\n");
    // The seven day cells come first, with H, for no, in the first and the rest passed over; then
    // the two times. A line without any day is refused.
    Type(machine, "H\n\n\n\n\n\n\n8:00\n\n17:00\n\n");
    CHECK(Refusal(user, machine).contains("günü seçiniz"));
    TKorCompGrid& lines = *machine.Lines().Izgara;
    // Back to the first cell that is no heading, which is Monday's. E goes into the first and the
    // fourth day, Monday and Thursday, and the times typed before stay.
    lines.SelectAndFocusCell(lines.FixedRows(), lines.FixedCols());
    Type(machine, "E\n\n\nE\n");
    Saved(user, machine);
    const auto engine = TERPSubcontractorLogisticEngine::Load();
    const auto days = [](const std::vector<TERPSubcontractorLogistic>& events) {
        QStringList texts;
        for (const TERPSubcontractorLogistic& event : events)
            texts += QString::number(event.FDayOfWeek) + event.FTime.toString(" HH:mm");
        return texts.join(", ");
    };
    const auto& trips = engine.Of(Value("select inckeyno from mrpmakine where demir_kodu = 'BOYACI'").toInt());
    // Days count from Monday as 1. Departures on 1 and 4 come back on 2 and 5.
    CHECK(days(trips.fDepartureList) == "1 08:00, 4 08:00" && days(trips.fArrivalList) == "2 17:00, 5 17:00");
}

// January: 10 lamps of the group AYDIN for 1000 and 5 chairs for 200. Lamps give 5 %, everything else 1 %.
static void APremiumOfAMonth(TTypingUser& user)
{
    // Each text starts with the new code and carries a second assignment, for the group, into the
    // same update. Copying the row of STK-001 fills all other columns with values that work.
    for (const char* change : {"'LAMBA', grup_kodu = 'AYDIN'", "'KOLTUK', grup_kodu = 'MOBILYA'"}) {
        Run("create temp table kart as select * from tblstsabit where stok_kodu = 'STK-001'");
        Run(QString("update kart set stok_kodu = %1").arg(change));
        Run("insert into tblstsabit select * from kart");
        // Dropped, as the next pass creates it again.
        Run("drop table kart");
    }
    Run("insert into tblstgrup (grup_kod, grup_isim) values ('AYDIN', 'Aydınlatma')");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values (0, '1', 'F1', "
        "'120001', "
        "'2026-01-05', 2)");
    Run("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_htur, sthar_gckod, "
        "sthar_tarih, sthar_gcmik, sthar_bf, sthar_nf) values (0, '1', 'F1', '120001', 'LAMBA', 'J', 'C', "
        "'2026-01-05', 10, 100, 100), (0, '1', 'F1', '120001', 'KOLTUK', 'J', 'C', '2026-01-05', 5, 40, 40)");
    TCardForm& premium = Open({1, 989});
    Type(premium, "CIRO\nCiro primi\n\n1.1.2026\n31.12.2026\n12\nSTK-001\n\nYOK\n");
    for (int field = 0; field < 20 && !premium.Lines().Izgara->Focused(); field++)
        Type(premium, "\n");
    // Tabs separate the cells and line ends the rows. The first row gives 1 % without any
    // condition, the second 5 % for the stock group AYDIN.
    TClipboard::SetAsText("1\t0\t1\n2\t0\t5\tStok Grup Kodları\tAYDIN\n");
    premium.Key('V', ssCtrl);
    // Once the restriction is to a customer, YOK has to be an existing one and is refused; the
    // code typed next replaces it.
    premium.Field("CARIKISITTIPI").Set("0");
    CHECK(Refusal(user, premium).contains("YOK tanımlı değil"));
    premium.Type("120001\n");
    Saved(user, premium);

    TPrimHareketManager january("CIRO");
    january.CustomerCode = "120001";
    january.BaslangicTarih = QDate(2026, 1, 1).startOfDay();
    january.BitisTarih = QDate(2026, 1, 31).startOfDay();
    january.LoadData();
    // 5 % of 1000 is 50 and 1 % of 200 is 2, together 52. If the general line counted for the
    // lamps as well, it would be 62. Rates are fractions in floating point, hence the tolerance.
    CHECK(std::abs(PrimHesapla(january.PrimTanim, january.Kalemler).ToplamPrimTutari() - 52) < 1e-9);
}

// An order takes over the operations of its template; its machine's contract names who is asked for parts.
static void ATemplateInAnOrder(TTypingUser& user)
{
    TCardForm& contract = Open({43, 992});
    // The contract ends a day before it begins, and is refused. The cursor stays on the end, so
    // only that date is typed again.
    Type(contract, "S-1\n320001\nTezgah bakımı\n1.1.2026\n31.12.2025\n");
    CHECK(Refusal(user, contract).contains("önce"));
    Type(contract, "31.12.2099\n");
    Saved(user, contract);

    TCardForm& plan = Open({43, 1});
    Type(plan, "AYLIK\nAylık bakım\n");
    for (int field = 0; field < 20 && !plan.Lines().Izgara->Focused(); field++)
        Type(plan, "\n");
    // Two operations with their kinds. The empty line at the end leaves this grid for the next
    // one, where the machine and its contract are typed.
    Type(plan, "Kızaklar yağlanır\nYAGLAMA\nKayış değişir\nDEGISIM\n\n");
    Type(plan, "TEZGAH-1\nS-1\n");
    Saved(user, plan);
    // The contract was typed by its number but is stored by its key, so the join must lead back to
    // S-1 and its supplier. Machine 2 is TEZGAH-1, the one the order below is for.
    Expect("who comes to the machine",
        "select s.sozlesmeno || ' ' || s.carikod from makbkm m join bkmsozmas s on s.inckeyno = m.sozinckeyno"
        " where m.makinckeyno = 2 and m.maktip = 0",
        "S-1 320001");

    // What an operation needs stands below it: two chairs, and a worker at his own rate.
    TCardForm& needs = Open({43, 1});
    Type(needs, "AYLIK\n");
    needs.Lines(2).Start();
    // A need names its operation by the text of it. Both belong to the second operation; the first
    // has none.
    Type(needs, "Kayış değişir\nSTK-002\n2\n\n\n");
    Type(needs, "Kayış değişir\nB-01\n\n\n");
    Saved(user, needs);

    TBakimEmri order;
    // The order names only the template, not its operations: those have to come from the template
    // when it is saved.
    order.FBakimEmriNo = "7";
    order.FMakKayId = 2;
    order.FPersonelId = 1;
    order.FDuruslu = true;
    order.FBakimId = Value("select inckeyno from bkmsb where bkmkodu = 'AYLIK'").toInt();
    TBakimEmriKayitEngine engine;
    CHECK(engine.BakimEmriKaydet(order));
    engine.PrepareBakimIslemList(order);
    CHECK(engine.BakimIslemList.size() == 2 && engine.BakimIslemList[0].FIslemKodu == u"YAGLAMA"
        && engine.BakimIslemList[1].FSiraNo == u"000000000000002");
    // The lists of needs are filled for one operation at a time: empty for the first, one stock
    // and one worker for the second.
    engine.PrepareBakimIslemStoklariList(engine.BakimIslemList[0]);
    CHECK(engine.BakimIslemStoklariList.empty());
    engine.PrepareBakimIslemStoklariList(engine.BakimIslemList[1]);
    engine.PrepareBakimIslemPersonelleriList(engine.BakimIslemList[1]);
    CHECK(engine.BakimIslemStoklariList.size() == 1 && engine.BakimIslemStoklariList[0].FStokKodu == u"STK-002"
        && engine.BakimIslemStoklariList[0].FMiktar == 2
        && engine.BakimIslemStoklariList[0].FHareketTipi == shtStokCikisi);
    // No rate was typed for B-01, so the 350 is the worker's own.
    CHECK(engine.BakimIslemPersonelleriList.size() == 1
        && engine.BakimIslemPersonelleriList[0].FSaatlikBirimUcret == 350);
    TCardForm& used = Open({43, 1});
    Type(used, "AYLIK\n");
    CHECK(used.Lines().Count() == 2 && used.Lines(1).Izgara->Cells(1, 1) == "TEZGAH-1");
    // Row 0 holds the headings, so row 2 is the second operation. Deleting it would leave its
    // chair and its worker without an operation, and the save is refused with its name.
    used.Lines().Izgara->SelectAndFocusCell(2, 1);
    used.Key(VK_F7);
    CHECK(Refusal(user, used).contains("Kayış değişir"));  // it has needs
    used.Key(VK_F6);
    used.Close();
    ProcessMessages();
}

// A white pair of 41 and one of 42. Sizes are no colours.
static void ASetOfShoes(TTypingUser& user)
{
    TCardForm& set = Open({4, 988});
    // Both properties are RENK, which is refused: they must differ for a pair to be told by colour
    // and size.
    Type(set, "IKILI\nİki çift\nRENK\nRENK\n");
    CHECK(Refusal(user, set).contains("başka olmalıdır"));
    set.Field("AOZKOD").Set("NUMARA");
    for (int field = 0; field < 20 && !set.Lines().Izgara->Focused(); field++)
        Type(set, "\n");
    // BYZ is sought among the colours, 41 and 42 among the sizes. The empty line ends the first
    // grid and must put the focus into the second, as the next text is typed without choosing a
    // place.
    Type(set, "BYZ\n41\n1\nBYZ\n42\n1\n\n");
    CHECK(set.Lines(1).Izgara->Focused());
    Type(set, "AYK-001\n\n");
    Saved(user, set);
    // Nobody typed these codes: saving the set joins the model with each colour and size, and
    // gives each variant its number of pairs.
    Expect("its variants",
        "select string_agg(yapkod || ' ' || asorti_miktar::int, ',' order by yapkod) from stokasortiyapkod where"
        " asortikod = 'IKILI'",
        "AYK-BYZ-41 1,AYK-BYZ-42 1");
}

int main()
{
    return WorkInDemo({AForecastInTheSchedule, ShiftsOfAStationAndAMachine, TripsOfASubcontractor, CalendarsOfStations,
        WhatTakesThePlaceOfAPart, APremiumOfAMonth, ATemplateInAnOrder, ASetOfShoes});
}
