// What a document keeps of the terms of its source, and what is as of today, on every road.
#include "module/core/containers/record_tree.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/tests/foreign_trade.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/withheld_amount.h"
#include "module/invoice/posting/tests/conversion_roads.h"

static void Prepare(const char* parameters)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        Database().run(std::string("update ") + table + " set irssaklansin='E'," + parameters);
    RefreshFatParams();
}

static QString HeaderOf(const TRoad& road, const QString& columns)
{
    return Value(QString("select %1 from %2 h where ftirsip='%3' and fatirs_no like 'N%'")
                     .arg(columns, AltFatUstTablo[road.to])
                     .arg(QChar(AltFatKod[road.to])));
}

static QString LineOf(const TRoad& road, const QString& columns)
{
    return Value(QString("select %1 from %2 where sthar_ftirsip='%3' and fisno like 'N%' and sthar_gckod is distinct "
                         "from 'G'")
                     .arg(columns, KalemTablosu(road.to))
                     .arg(QChar(AltFatKod[road.to])));
}

using TAnswer = std::function<QString(const TRoad&)>;

// The source is saved, the VAT of its stock falls to 10 %, and the document is made of it.
static void Walk(
    const char* rule, const std::function<void(TGnlFat&)>& source, const TAnswer& found, const TAnswer& expected)
{
    for (const TRoad& road : kRoads) {
        const QString wanted = expected(road);
        if (wanted.isEmpty())
            continue;
        SaveSource(road.from, "S00000000000001", false, source);
        Database().run("update tblstsabit set kdv_orani=10 where stok_kodu='STK-001'");
        CHECK(road.take({{"S00000000000001"}, 0, "N00000000000001"}));
        if (const QString answer = found(road); answer != wanted)
            std::printf("%s, %s: %s instead of %s\n", rule, road.name, qPrintable(answer), qPrintable(wanted)),
                failures++;
        Database().run("update tblstsabit set kdv_orani=20 where stok_kodu='STK-001'");
        Forget();
    }
}

// A document has one type, one contract and so on: sources that differ in them are refused, or make two documents.
// Nobody pays for a transfer.
static void Apart()
{
    for (const auto& [difference, ofPayment] : {std::pair{"tipi=4", false}, {"kdv_dahilmi='E'", false},
             {"kod1='X'", false}, {"kod2='X'", false}, {"odekod='PLAN'", true}, {"genisk1tip=3", true}})
        for (const TRoad& road : kRoads) {
            if (!road.inParts || (ofPayment && IsTransfer(road.to)))
                continue;
            const QStringList sources{"S00000000000001", "S00000000000002"};
            for (const QString& number : sources)
                SaveSource(road.from, number, false);
            Database().run(QString("update %1 set %2 where fatirs_no='S00000000000002'")
                               .arg(AltFatUstTablo[road.from], difference)
                               .toStdString());
            road.take({sources, 0, "N00000000000001"});
            if (LineOf(road, "count(*)-count(distinct fisno)") != "0")  // each source has one line
                std::printf("%s, %s: one document\n", road.name, difference), failures++;
            Forget();
        }
}

// The company rounds its totals to hundreds: each part of a source is rounded for itself.
static void RoundedParts()
{
    for (const TRoad& road : kRoads) {
        if (!road.inParts)
            continue;
        SaveSource(road.from, "S00000000000001", false, [](TGnlFat& source) {
            source.ToplamOlustur({.first = false});
            const double total = source.Ust.GenelToplam;
            source.Ust.Yuvarlama = std::round(total / 100) * 100 - total;
        });
        CHECK(road.take({{"S00000000000001"}, 4, "N00000000000001"}));
        CHECK(road.take({{"S00000000000001"}, 0, "N00000000000002"}));
        if (const QString odd = HeaderOf(road, "string_agg(trim_scale(geneltoplam%100)::text,' ')"); odd != "0 0")
            std::printf("rounding, %s: %s\n", road.name, qPrintable(odd)), failures++;
        Forget();
    }
}

// Ten lamps for 2.50 dollars each, which cost 40 lira today and cost 47 yesterday.
static void CopiedAtAnotherRate()
{
    Database().run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
                   " (current_date, 1, 40, 40, 40, 40), (current_date - 1, 1, 47, 47, 47, 47)");
    SaveSource(afSIrs, "S00000000000001", false, [](TGnlFat& source) {
        source.FGnlKalemler.IlkKalem()->STra_DOVTIP = 1;
        source.FGnlKalemler.IlkKalem()->STra_DOVFIAT = 2.5;
        source.ToplamOlustur({.first = false});
        source.Ust.Yuvarlama = std::round(source.Ust.GenelToplam / 100) * 100 - source.Ust.GenelToplam;
    });
    TSampleDocument source(afSIrs);
    TDocumentCopy copy{.number = "N00000000000001", .date = Today().addDays(-1)};
    CHECK((source.Load("S00000000000001") && CopyDocument(source.fat, copy)) || source.Tell());
    Expect("rounded", "select string_agg(trim_scale(geneltoplam)::text, ' ' order by fatirs_no) from tblfatuirs",
        "1500 1300");
    Forget();
}

// Ten lamps left at 20 %, or were ordered. Who invoices them is asked about their card only where its rate would be
// another one, and not when they came back or were delivered ("gone").
static void AskedAboutVat(TAltFat kind, const char* gone)
{
    const QString number = "S00000000000001";
    SaveSource(kind, number, false);
    QString asked;
    const TPreparedAnswers answers({.Question = [&](const QString& text, int) {
        asked = text;
        return mrYes;
    }});
    for (const auto& [change, customer, named] : {std::tuple("select", "120001", ""),
             {"update tblstsabit set kdv_orani=10 where stok_kodu='STK-001'", "120001", "STK-001 (%20 → %10)"},
             {"select", "120002", ""},  // it has no such waybill
             {"insert into tblcasabitek (cari_kod, musteribazikdv) values ('120001', 'E') on conflict (cari_kod) do"
              " update set musteribazikdv='E';insert into tblcaristok (cari_kod, stok_kodu, bastar, satiskdvorani)"
              " values ('120001', 'STK-001', current_date, 20)",
                 "120001", ""},
             {"update tblcaristok set satiskdvorani=1 where satiskdvorani=20", "120001", "STK-001 (%20 → %1)"},
             {gone, "120001", ""}}) {
        Database().run(change);
        asked.clear();
        const bool taken = AsksForVatOfCards(GetFatParam(kind), kind, {number}, {customer}, {0});
        if (taken != (*named != 0) || !asked.contains(named))
            std::printf("%s: asked \"%s\"\n", change, qPrintable(asked)), failures++;
    }
    Database().run("delete from tblcaristok where satiskdvorani=1; update tblcasabitek set musteribazikdv='H';"
                   "update tblstsabit set kdv_orani=20 where stok_kodu='STK-001'");
    Forget();
}

// A customer's waybill withholds VAT. Who makes documents of others, or of another one with its number, isn't asked.
static void AskedAboutWithheld()
{
    NameCosts(true);
    SaveSource(afSIrs, "S00000000000001", true);
    const TPreparedAnswers answers({.Question = [](const QString&, int) { return mrYes; }});
    const auto asked = [](const QStringList& numbers, const QStringList& customers) {
        return AsksToKeepWithheld(GetFatParam(afSIrs), afSIrs, numbers, customers, QList<int>(numbers.size(), 0));
    };
    CHECK(asked({"S00000000000002", "S00000000000001"}, {"120002", "120001"}));
    CHECK(!asked({"S00000000000001", "S00000000000002"}, {"120002", "120001"}));
    Forget();
}

static bool OfWaybill(const TRoad& road) { return road.from == afSIrs; }
static bool Is(const TRoad& road, std::initializer_list<const char*> names)
{
    return std::ranges::any_of(names, [&](const char* name) { return QString(name) == road.name; });
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 1);
    NameAccounts(*session);

    Apart();
    Prepare("c_yedek12='3'");
    RoundedParts();
    CopiedAtAnotherRate();
    Prepare("c_yedek12='H', kdvdegis='E'");
    AskedAboutVat(afSIrs, "update tblfatuirs set tipi=4");
    AskedAboutVat(afSSip, "update tblsipatra set firma_dovtut=10");
    Prepare("kdvdegis='H'");

    // Another branch has sent the goods of an order: what is made of it has no exemption from VAT.
    Walk(
        "sent by another branch",
        [](TGnlFat& source) {
            source.FGnlKalemler.IlkKalem()->KalemDetay.SevkBelgeNo = "T1";
            source.FGnlKalemler.IlkKalem()->KalemDetay.KALEMISTISNA = 4711;
        },
        [](const TRoad& road) {
            return Value(QString("select concat('left: ', nullif(kalemistisna, 0), sevkbelgeno) from %1 l left join"
                                 " tblkalemdetay d on refinckeyno = l.inckeyno and tablotipi = 1 where fisno like 'N%'"
                                 " and sthar_gckod is distinct from 'G'")
                             .arg(KalemTablosu(road.to)));
        },
        [](const TRoad& road) { return road.from == afSSip && road.to != afSSip ? "left: " : ""; });

    // Ordered at 20 %. Goods that left at that rate are invoiced at it; copies and revisions are the same document, and
    // a transfer bears none.
    Prepare("fat_altm1_varmi='E'");
    Walk(
        "VAT of today", {}, [](const TRoad& road) { return LineOf(road, "trim_scale(sthar_kdv)::text"); },
        [](const TRoad& road) {
            return IsTransfer(road.to) ? "0"
                : OfWaybill(road) || Is(road, {"revision", "offer's revision"})
                ? "20"
                : "10";
        });

    // Goods that were ordered from abroad are out of the stock when customs have cleared them.
    InstallForeignTrade();
    Walk(
        "exports",
        [](TGnlFat& source) {
            source.Ust.Tipi = ftYurtDisi;
            source.Ust.Exporttype = ftFob;
        },
        [](const TRoad& road) { return LineOf(road, "trim_scale(sthar_gcmik)||'+'||trim_scale(exportmik)"); },
        [](const TRoad& road) { return road.from == afSSip && road.to == afSIrs ? "0+10" : ""; });

    // 2.50 dollars less 0.10, when a dollar cost 36 lira. Today it costs 40.
    Database().run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
                   " (current_date, 1, 40, 40, 40, 40)");
    Prepare("doviz_takip='E',doviz_takip_hangisi=1,sipkurguncelle='E'");
    Walk(
        "discount in dollars",
        [](TGnlFat& source) {
            TGnlKalem& line = *source.FGnlKalemler.IlkKalem();
            line.STra_DOVTIP = line.KalemDetay.IskontoDovTip = 1;
            line.STra_DOVFIAT = 2.5;
            line.STra_BF = line.Yed_Bf = 90;
            line.Isk_Flag = itTutar;
            line.STra_SatIsk = 3.6;
            line.KalemDetay.Iskonto1DovTut = 0.1;
        },
        [](const TRoad& road) { return LineOf(road, "trim_scale(sthar_bf)||' less '||trim_scale(sthar_satisk)"); },
        [](const TRoad& road) {
            return Is(road, {"order page", "loadings"}) ? "100 less 4" : "";
        });
    // Ordered at 40 for a list price of 100. The order's price holds, unless its condition sells at the terms of the
    // delivery. What somebody typed holds even then.
    Prepare("c_yedek16='E',doviz_takip='H',sipkurguncelle='E'");
    for (const auto& [condition, said, price] :
        {std::tuple("", "", "40"), {"KAMPANYA", "", "40"}, {"BAYI", "", "100"}, {"BAYI", "E", "40"}})
        Walk(
            "agreed price",
            [&](TGnlFat& source) {
                TGnlKalem& line = *source.FGnlKalemler.IlkKalem();
                line.STra_BF = line.Yed_Bf = 40;
                line.Soyleyen = said;
                source.Ust.KosulKodu = condition;
                source.Ust.KosulTarihi = source.Ust.FiyatTarihi = source.Ust.Tarih;
            },
            [](const TRoad& road) { return LineOf(road, "trim_scale(sthar_bf)::text"); },
            [&](const TRoad& road) {
                return road.from != afSSip || road.to != afSIrs ? ""
                    : Is(road, {"order page", "loadings"})
                    ? price
                    : "40";
            });
    // A condition that bills at the prices of the day names the second one, for a customer who has none of his own.
    Database().run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz, sipfyengectargun) values ('IKINCI', 'H', 'E');"
                   "insert into tblkosgenel (kosul_kod, baslangictar, listefiati) values ('IKINCI', current_date, 2);"
                   "update tblstsabit set satis_fiat2 = 80 where stok_kodu = 'STK-001';"
                   "update tblstokfiat set fiyat2 = 80 where stokkodu = 'STK-001';"
                   "update tblcasabit set liste_fiati = 0 where cari_kod = '120001'");
    Walk(
        "second price",
        [](TGnlFat& source) {
            source.Ust.KosulKodu = "IKINCI";
            source.Ust.KosulTarihi = source.Ust.FiyatTarihi = source.Ust.Tarih;
        },
        [](const TRoad& road) { return LineOf(road, "trim_scale(sthar_bf)::text"); },
        [](const TRoad& road) {
            return Is(road, {"order page", "loadings"}) ? "80" : "";
        });
    Database().run("update tblcasabit set liste_fiati = 1 where cari_kod = '120001'");
    Prepare("c_yedek16='H',sipkurguncelle='H'");

    // Two instalments of unequal size. Merged documents give theirs up, and a truck has the payment plan of its run.
    Prepare("caride_bolunsun='E',vade_gun='H',vade_tar='H'");
    Walk(
        "instalments",
        [](TGnlFat& source) {
            source.DueDates.CarideBolunsun = true;
            source.DueDates.VadeTop.Clear();
            source.DueDates.VadeTop.Add(source.DueDates.VadeProjeKey(1, {}), {.VadeGunu = 30, .Tutar = 100});
            source.DueDates.VadeTop.Add(source.DueDates.VadeProjeKey(2, {}), {.VadeGunu = 90, .Tutar = 300});
        },
        [](const TRoad& road) {
            return Value(QString("select string_agg(odemegunu||':'||round(tutar/(select sum(tutar) from tblfatuvade "
                                 "where fatirsno like 'N%')*100),' ' order by sirano) from tblfatuvade where fkod='%1' "
                                 "and fatirsno like 'N%'")
                             .arg(QChar(AltFatKod[road.to])));
        },
        [](const TRoad& road) {
            return Is(road, {"transfer", "loadings", "bulk orders", "bulk invoicing"}) ? "" : "30:25 90:75";
        });

    // Two lines with terms of their own keep them, where the source stays due on its day.
    Prepare("vade_gun='E',c_yedek20='H',alis_prm_ayri='H'");
    Walk(
        "terms by line",
        [](TGnlFat& source) {
            TGnlKalem second = *source.FGnlKalemler.IlkKalem();
            second.Sira = second.STra_SIPKONT = second.Stra_IrsKont = 2;
            source.FGnlKalemler.KalemEkleDuzelt(second, nullptr, true);
            for (int i = 0; TGnlKalem* line = source.FGnlKalemler.GetKalem(i); i++) {
                line->STra_ODEGUN = int16_t(30 * (i + 1));
                line->Vadetar = source.Ust.Tarih.addDays(line->STra_ODEGUN);
            }
        },
        [](const TRoad& road) {
            return LineOf(
                road, "string_agg(sthar_odegun||':'||(vade_tarihi::date-sthar_tarih::date),' ' order by sthar_odegun)");
        },
        [](const TRoad& road) { return road.from == afSIrs || Is(road, {"bulk orders"}) ? "30:30 60:60" : ""; });
    Prepare("caride_bolunsun='H',vade_gun='H'");

    // Ten days ago, due in thirty. Orders have a parameter of their own, which bulk runs do not ask; automatic waybills
    // bear the dates of their orders, and nobody owes a transfer.
    for (const bool ordersStay : {true, false}) {
        Prepare(ordersStay ? "c_yedek20='H',alis_prm_ayri='E'" : "c_yedek20='E',alis_prm_ayri='H'");
        Walk(
            ordersStay ? "due date of the order" : "due date of the waybill",
            [](TGnlFat& source) {
                TUstBilgiler& u = source.Ust;
                u.Tarih = u.Siparis_Tar = Today().addDays(-10);
                u.OdemeTarihi = u.Tarih.addDays(u.OdemeGunu = 30);
                TGnlKalem& line = *source.FGnlKalemler.IlkKalem();
                line.STra_TAR = u.Tarih;
                line.STra_ODEGUN = 30;
                line.Vadetar = u.OdemeTarihi;
            },
            [](const TRoad& road) {
                return HeaderOf(road, "odemegunu||' '||(odemetarihi::date-tarih::date)") + ' '
                    + LineOf(road, "(vade_tarihi::date-sthar_tarih::date)::text");
            },
            [&](const TRoad& road) {
                if (Is(road,
                        {"transfer", "automatic waybills", "single offer", "offer run", "copy", "revision",
                            "offer's revision"}))
                    return "";
                return (OfWaybill(road) || Is(road, {"bulk orders", "loadings"})) != ordersStay
                    ? "20 20 20"
                    : "30 30 30";
            });
    }

    // The condition named a day that has passed: nothing is due before its own date.
    Database().run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values ('GECMIS', 'H');"
                   "insert into tblkosgenel (kosul_kod, baslangictar, vadetarihi) values"
                   " ('GECMIS', current_date - 30, current_date - 5);"
                   "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, vadetarihi) values"
                   " ('GECMIS', current_date - 30, 'STK-001', 1, current_date - 5)");
    for (const char* terms : {"c_yedek16='E',vade_gun='H'", "c_yedek16='E',vade_gun='E'"}) {
        Prepare(terms);
        Walk(
            terms,
            [](TGnlFat& source) {
                source.Ust.KosulKodu = "GECMIS";
                source.Ust.KosulTarihi = source.Ust.FiyatTarihi = source.Ust.Tarih;
            },
            [](const TRoad& road) {
                return HeaderOf(road, "(odemegunu >= 0 and odemetarihi >= tarih)::text") + ' '
                    + LineOf(road, "(sthar_odegun >= 0 and vade_tarihi >= sthar_tarih)::text");
            },
            [](const TRoad& road) { return IsTransfer(road.to) ? "" : "true true"; });
    }

    // It names today: what was agreed for thirty days is due at once, on every road that asks the condition anew.
    WriteSetting("TEKLIF", "KOSULUYGULA", "E");
    Database().run("update tblkosgenel set vadetarihi = current_date where kosul_kod = 'GECMIS';"
                   "update tblkosdetay set vadetarihi = current_date where kosul_kod = 'GECMIS'");
    Prepare("c_yedek16='E',vade_gun='H'");
    Walk(
        "due today",
        [](TGnlFat& source) {
            TUstBilgiler& u = source.Ust;
            u.KosulKodu = "GECMIS";
            u.KosulTarihi = u.FiyatTarihi = u.Tarih;
            u.OdemeTarihi = u.Tarih.addDays(u.OdemeGunu = 30);
            TGnlKalem& line = *source.FGnlKalemler.IlkKalem();
            line.STra_ODEGUN = 30;
            line.Vadetar = u.OdemeTarihi;
        },
        [](const TRoad& road) {
            return HeaderOf(road, "odemegunu||' '||(odemetarihi::date-tarih::date)") + ' '
                + LineOf(road, "(vade_tarihi::date-sthar_tarih::date)::text");
        },
        [](const TRoad& road) {
            return IsTransfer(road.to)
                    || Is(road,
                        {"automatic waybills", "waybill lines", "single offer", "copy", "revision", "offer's revision"})
                ? ""
                : "0 0 0";
        });
    AskedAboutWithheld();
    return failures;
}
