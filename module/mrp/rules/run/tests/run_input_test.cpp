// What a planning run makes of cards, terms of suppliers and recipes before it calculates.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/mrp/rules/run/input.h"
#include "platform/base/check.h"
#include "platform/database/snapshot.h"
#include "platform/database/test_database.h"

// Fills a test database with plans, recipes, supplier terms, stock and orders, has GirdiOku read
// them, and compares the result with expected texts and figures. The scenarios share one database
// and follow a fixed order: rows stay until somebody deletes them, so a later scenario may build
// on an earlier one or has to clear its rows first. Each TRead holds the tables as they were when
// it was built, so a change in them needs a new one. A text that differs is printed and counted,
// and the run goes on; the count becomes the exit status.
static void Run(const std::string& sql) { Database().run(sql); }

// Does not stop at a difference, so one run shows all texts that differ. The name is the only hint
// at the place, so it should tell the cases of a scenario apart.
static void Check(const char* name, const QString& found, const char* expected)
{
    if (found != expected) {
        std::printf("%s: %s instead of %s\n", name, qPrintable(found), expected);
        failures++;
    }
}

// Reads the whole input in its constructor and renders parts of it as short texts, so that one
// comparison covers values, order and number of entries. Pointers and references taken from it
// hold only as long as it lives.
struct TRead {
    mrp::TGirdi input;
    // The input refers to stocks, variants and suppliers by ids, which only this table turns back
    // into texts. Both have to come from the same read.
    TTextIds ids;

    explicit TRead(const TMRPProcessOptions& options = {})
    {
        const TMRPPlants plants = TMRPPlants::Load();
        // Asked for anew with each read, because Capacities changes tblmrp2param between reads.
        const TMrpPar par = InitMrpPar(true);
        input = mrp::GirdiOku({options, par, plants, ids});
    }
    QString Name(int stock) const { return stock < 0 ? "-" : ids.Text(input.Stoklar[size_t(stock)].Stok.stock); }
    // Looks for code and variant together, so the same stock may be found once for each variant
    // that is planned separately. The result points into input.Stoklar, and is null if there is no
    // such pair.
    const mrp::TStokMas* Stock(const char* code, const char* variant = "") const
    {
        for (const mrp::TStokMas& each : input.Stoklar)
            if (ids.Text(each.Stok.stock) == code && ids.Text(each.Stok.variant) == variant)
                return &each;
        return nullptr;
    }
    // "320001 70% 25, ..." with least order, transport and notice
    QString Suppliers(const char* stock) const
    {
        QStringList texts;
        // The stock must be in the input, as the result of Stock is used at once. The order of
        // CariList is kept; in the texts expected below, the shares rise from entry to entry.
        for (const mrp::TStokCari& each : Stock(stock)->CariList)
            texts += QString("%1 %2% lot %3 %4+%5")
                         .arg(each.SipIsEmri ? QString("own") : ids.Text(each.CariKodu))
                         .arg(each.Oran)
                         .arg(each.Kural.LotSize)
                         .arg(each.Yukleme.NakliyeSuresi)
                         .arg(each.Haber.Sure);
        return texts.join(", ");
    }
    // "VIDA 10 (until 2030-03-09 B CIVATA), CIVATA 20 (from 2030-03-10)"
    QString Materials(size_t planRow = 0) const
    {
        // The plan row leads to its recipe by an index, and a recipe line to its stock in the same
        // way. Two plan rows for one product can therefore have different recipes.
        QStringList texts;
        const auto& lines = input.Receteler[size_t(input.Plan[planRow].Recete)].Hammaddeler;
        for (const mrp::THamMadde& line : lines) {
            QString text = Name(line.Stok) + ' ' + QString::number(line.Miktar);
            if (line.BasTar.isValid())
                text += " from " + line.BasTar.toString("yyyy-MM-dd");
            if (line.BitTar.isValid())
                text += " until " + line.BitTar.toString("yyyy-MM-dd");
            // Revizyon is the index of the following line within the same recipe, not of a stock;
            // a negative one means that nothing follows.
            if (line.Revizyon >= 0)
                text += QString(" then ") + QChar(line.MrpPol) + ' ' + Name(lines[size_t(line.Revizyon)].Stok);
            for (const mrp::TAlternatifMadde& other : line.Alternatifler)
                text += " or " + Name(other.Stok) + ' ' + QString::number(other.Miktar);
            texts += text;
        }
        return texts.join(", ");
    }
};

// A cupboard (DOLAP) of 4 boards, 10 screws and a lock. Bolts, panels and handles may come into it, too.
static void Prepare()
{
    // What these tables held before is removed, so that the expected texts depend on the rows
    // written here alone.
    for (const char* table : {"mrp2param", "mrpplan", "stokurm", "esnstmas", "caristok", "urmsubedepo", "isemri",
             "bildeg", "setnotar", "revyansno", "stokurmalt", "altrec", "configmas", "configtra", "configbelgeler"})
        Run(std::string("delete from tbl") + table);
    Run("insert into tblmrp2param (mrp_rezervasyon_sistemi) values ('H')");
    for (const char* stock : {"DOLAP", "TAHTA", "VIDA", "KILIT", "CIVATA", "PANEL", "KULP"}) {
        Run(std::string("insert into tblstsabit (stok_kodu, sube_kodu) values ('") + stock + "', 0)");
        Run(std::string("insert into tblesnstmas (stokkodu, mamulmu, formul_toplami) values ('") + stock + "', '"
            + (stock == std::string("DOLAP") ? "E" : "H") + "', 1)");
    }
    // The lines are numbered by opno in the order in which the expected texts name them.
    // Alternatives relies on TAHTA being at 0010.
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opno, opr_bil, gec_flag, gec_son_durum) values"
        " ('DOLAP', 'TAHTA', 4, '0010', 'B', 0, 'E'), ('DOLAP', 'VIDA', 10, '0020', 'B', 0, 'E'),"
        " ('DOLAP', 'KILIT', 1, '0030', 'B', 0, 'E')");
}

// Replaces the whole plan by one row of 10, or by several. The values are put in just before the
// closing bracket, so they may end the first row and open another: ", 'P1'), ('2030-03-20',
// 'DOLAP', 5, null" makes a row of 10 with P1 and a row of 5 without. The last row has to stay
// open.
static void Plan(const char* more = "", const char* values = "")
{
    Run("delete from tblmrpplan");
    Run(std::string("insert into tblmrpplan (tarih, mamul_kodu, miktar") + more + ") values ('2030-03-20', 'DOLAP', 10"
        + values + ")");
}

// 10 were ordered, and 1 of them was planned two days earlier. A plan that somebody typed is what he wants.
static void DeliveredMeanwhile()
{
    const auto wanted = [](const char* what, const char* expected) {
        QStringList rows;
        // The loop binds to a member of the temporary, which keeps the whole TRead alive until the
        // loop ends. A reference returned by a function would not do that in general.
        for (const mrp::TPlanSatiri& row : TRead().input.Plan)
            rows += row.Tarih.toString("dd") + ": " + QString::number(row.Miktar);
        Check(what, rows.join(", "), expected);
    };
    Run("delete from tblmrpplan");
    // The first two rows share position 2 of order S1, 1 + 9 = 10. The last one names the same
    // position but has no mpsflag, and keeps its 9 in all cases below.
    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar, sipno, sipkont, mpsflag) values"
        " ('2030-03-18', 'DOLAP', 1, 'S1', 2, 'X'), ('2030-03-20', 'DOLAP', 9, 'S1', 2, 'X'),"
        " ('2030-03-21', 'DOLAP', 5, '000000000000000', 0, 'X'), ('2030-03-22', 'DOLAP', 9, 'S1', 2, null)");
    wanted("an order that is gone", "21: 5, 22: 9");
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont, stok_kodu, sthar_gcmik)"
        " values (0, '6', 'S1', 2, 'DOLAP', 10)");
    wanted("nothing was delivered", "18: 1, 20: 9, 21: 5, 22: 9");
    // Deliveries use up the earliest row first: 1 of the 3 removes the row of the 18th, the other
    // 2 leave 9 - 2 = 7 on the 20th.
    Run("update tblsipatra set firma_dovtut = 3 where fisno = 'S1'");
    wanted("3 of 10", "20: 7, 21: 5, 22: 9");
    // Free pieces do not fulfil the order: 5 - 2 = 3, so the rows are the same as before.
    Run("update tblsipatra set firma_dovtut = 5, firma_dovmal = 2 where fisno = 'S1'");
    wanted("3 of 10 and 2 free ones that nobody ordered", "20: 7, 21: 5, 22: 9");
    // A closed position needs nothing more, whatever is still undelivered. This row stays closed
    // in the table for the scenarios that follow.
    Run("update tblsipatra set sthar_htur = 'K' where fisno = 'S1'");
    wanted("closed", "21: 5, 22: 9");
}

// One supplier has 60, and newer terms; another one 30. What is left goes to the usual one of the card.
static void Suppliers()
{
    Plan();
    // Gaps in the terms of a supplier for a stock are filled first from his terms for any stock,
    // then from those of the stock for any supplier. B has only his share: transport 3 and notice
    // 8 come from his general row, and the lot of 10 from the row without supplier. A keeps lot 25
    // and notice 5, and gets transport 1. The row of 2025 counts for nothing.
    Run("insert into tblcaristok (stok_kodu, cari_kod, bastar, dagitim_orani, lot_size, tedarik_suresi, nakliye_suresi,"
        " oncelik, siparis_politika) values ('VIDA', 'A', '2026-01-01', 60, 25, 5, 0, 2, 'S'),"
        " ('VIDA', 'A', '2025-01-01', 80, 99, 9, 0, 2, 'S'), ('VIDA', 'B', '2026-01-01', 30, 0, 0, 0, 1, 'S'),"
        " (null, 'B', '2026-01-01', 0, 0, 8, 3, 0, 'K'), ('VIDA', null, '2026-01-01', 50, 10, 4, 1, 0, 'K')");
    // The rest is 100 - 60 - 30 = 10. No usual supplier is known, so it stands under an empty name
    // with the general terms of the stock; its 50% is not used.
    Check("unknown usual supplier", TRead().Suppliers("VIDA"), " 10% lot 10 1+4, B 30% lot 10 3+8, A 60% lot 25 1+5");
    // A now gets the rest on top of his own share, 60 + 10 = 70, and no separate entry appears.
    Run("update tblesnstmas set stok_satici_kodu = 'A' where stokkodu = 'VIDA'");
    Check("usual supplier with a share", TRead().Suppliers("VIDA"), "B 30% lot 10 3+8, A 70% lot 25 1+5");
    Check("own production", TRead().Suppliers("DOLAP"), "own 100% lot 0 0+0");

    // These make 100, although their sum in binary is a hair below: nobody gets a least order for the hair.
    Run("insert into tblcaristok (stok_kodu, cari_kod, dagitim_orani, tedarik_suresi, minsiparismiktari) values"
        " ('KILIT', 'A', 40.3, 1, 500), ('KILIT', 'B', 23.9, 1, 500), ('KILIT', 'C', 35.8, 1, 500)");
    Check(
        "shares that make 100", TRead().Suppliers("KILIT"), "B 23.9% lot 0 3+1, C 35.8% lot 0 0+1, A 40.3% lot 0 0+1");
    Run("update tblcaristok set asgari_stok = 100 where stok_kodu = 'KILIT' and cari_kod = 'B'");
    CHECK(TRead().Stock("KILIT")->ASGARI_STOK == 100);  // whoever names the supplier types it beside him
    // The row without a supplier goes before the one of B, although its 40 is less than his 100.
    Run("insert into tblcaristok (stok_kodu, asgari_stok) values ('KILIT', 40)");
    CHECK(TRead().Stock("KILIT")->ASGARI_STOK == 40);
    Run("delete from tblcaristok where stok_kodu = 'KILIT'");
    Run("update tblesnstmas set stok_planlanacak = 'H' where stokkodu = 'KILIT'");
    Check("a lock that is not planned", TRead().Materials(), "TAHTA 4, VIDA 10");
    Run("update tblesnstmas set stok_planlanacak = 'E' where stokkodu = 'KILIT'");
}

// Where capacity decides, what the supplier was asked to deliver takes its part, delivered or not; of a closed order
// only what he delivered. The first week of 2030 begins on 31 December. A customer has terms for the stock, but
// delivers nothing.
static void Capacities()
{
    Run("update tblmrp2param set saticisecmeyontemi = 'K'");
    Run("update tblcaristok set kapasite = 500, kapasiteperyottipi = 'H' where cari_kod = 'B' and stok_kodu = 'VIDA'");
    // sthar_aciklama names the supplier. For B, the week of 31 December has 50, and the week of 7
    // January 30 + 40 + 5 = 75: two entries, 125 together. A4 belongs to C, and A6 lies a year
    // before the others.
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stok_kodu, sthar_aciklama, sthar_gcmik, firma_dovtut,"
        " sthar_testar, sthar_htur) values (0, '7', 'A1', 'VIDA', 'B', 30, 30, '2030-01-07', 'H'),"
        " (0, '7', 'A2', 'VIDA', 'B', 40, 0, '2030-01-07', 'H'), (0, '7', 'A3', 'VIDA', 'B', 50, 0, '2029-12-31', 'H'),"
        " (0, '7', 'A4', 'VIDA', 'C', 60, 0, '2030-01-07', 'H'), (0, '7', 'A5', 'VIDA', 'B', 70, 5, '2030-01-07', 'K'),"
        " (0, '7', 'A6', 'VIDA', 'B', 80, 0, '2028-12-31', 'H')");
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stok_kodu, sthar_aciklama, sthar_gcmik, sthar_testar)"
        " values (0, '7', 'A7', 'VIDA', 'B', 300, '2030-01-07')");  // nobody has finished it
    // The mark of an unfinished document is in its head, not in its lines. If it were ignored, the
    // sum would be 425 instead of 125.
    Run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu, update_kodu) values (0, '7', 'A7', 'B', "
        "'Y')");
    // The cari_tip of this row is what sets MUSTERI apart. C, who has terms but no such row here,
    // does become an entry further down.
    Run("insert into tblcasabit (cari_kod, cari_tip, sube_kodu, isletme_kodu) values ('MUSTERI', 'A', 0, 1)");
    Run("insert into tblcaristok (stok_kodu, cari_kod) values ('VIDA', 'MUSTERI'), ('DOLAP', 'MUSTERI')");
    const TRead read;
    // B comes first because of his smaller share, 30 against 70.
    const mrp::TStokCari& supplier = read.Stock("VIDA")->CariList[0];
    CHECK(read.input.Ayarlar.KapasiteyeGoreSatici && supplier.Kapasite == 500 && supplier.PeryotTipi == 'H'
        && supplier.Siparisler.size() == 2 && supplier.Siparisler[0].Miktar + supplier.Siparisler[1].Miktar == 125);
    Check("suppliers alone", read.Suppliers("VIDA"), "B 30% lot 10 3+8, A 70% lot 25 1+5");
    Check("own production alone", read.Suppliers("DOLAP"), "own 100% lot 0 0+0");
    // C has a capacity but no share, so he is listed with 0%, and own production is added with the
    // remaining 100%.
    Run("insert into tblcaristok (stok_kodu, cari_kod, kapasite, kapasiteperyottipi) values ('DOLAP', 'C', 100, 'A')");
    Check("own production takes the rest", TRead().Suppliers("DOLAP"), "C 0% lot 0 0+0, own 100% lot 0 0+0");
    Run("delete from tblcaristok where stok_kodu = 'DOLAP' and cari_kod = 'C'");
    Run("update tblmrp2param set saticisecmeyontemi = null");
}

// From 10 March on two bolts take the place of each screw, the lock goes, and panels come.
static void Revisions()
{
    Run("update tblstokurm set gecerlilik_tarihi = '2030-03-10', gec_son_durum = 'I' where ham_kodu = 'KILIT'");
    Check("a line ends on its day without a revision, too", TRead().Materials(),
        "TAHTA 4, VIDA 10, KILIT 1 until 2030-03-09");
    // A recipe line finds its revision through this number: gec_son_setno leads to yansitmano in
    // tblrevyansno, and its revno to the policy in tblsetnotar and to the exchanged materials in
    // tblbildeg.
    Run("update tblstokurm set gec_son_setno = 'SET1', gecerlilik_tarihi = '2030-03-10' where ham_kodu = 'VIDA'");
    Run("update tblstokurm set gec_son_setno = 'SET1', gecerlilik_tarihi = '2030-03-10', gec_son_durum = 'I'"
        " where ham_kodu = 'KILIT'");
    Run("insert into tblsetnotar (revno, revizyon_politikasi_mrp) values ('R1', 'B')");
    Run("insert into tblrevyansno (revno, yansitmano, kulamac, yedek1) values ('R1', 'SET1', 'R', 'T'),"
        " ('P1', null, 'P', 'T')");
    // The row for DOLAP goes before the one for any product, so CIVATA comes and not PANEL with 9.
    // With 'K' the quantity multiplies that of the old line, 10 * 2 = 20; with 'S' it stands by
    // itself, so KULP gets 3 and not 30.
    Run("insert into tblbildeg (revno, mamul_kodu, eskibil, yenibil, yenimiktar, miktar_kat_sabit) values"
        " ('R1', null, 'VIDA', 'PANEL', 9, 'K'), ('R1', 'DOLAP', 'VIDA', 'CIVATA', 2, 'K'),"
        " ('P1', null, 'VIDA', 'KULP', 3, 'S')");
    // PANEL starts on its date. KULP is a line with the same state but no date, and does not get
    // into the recipe at all.
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opno, opr_bil, gec_flag, gec_son_durum,"
        " gecerlilik_tarihi) values ('DOLAP', 'PANEL', 2, '0040', 'B', 0, 'K', '2030-03-10'),"
        " ('DOLAP', 'KULP', 2, '0050', 'B', 0, 'K', null)");
    // With policy B no date decides the change: the screws have no end and the bolts start on the
    // last day of 9999. The screw line names its follower instead. The lock still ends by its
    // date.
    Check("screws are used up", TRead().Materials(),
        "TAHTA 4, CIVATA 20 from 9999-12-31, VIDA 10 then B CIVATA, KILIT 1 until 2030-03-09, PANEL 2 from 2030-03-10");
    Run("update tblsetnotar set revizyon_politikasi_mrp = 'H'");
    // The old line ends on the day before the new one starts, so each day has exactly one of the
    // two.
    const char* const byDate = "TAHTA 4, CIVATA 20 from 2030-03-10, VIDA 10 until 2030-03-09 then H CIVATA,"
                               " KILIT 1 until 2030-03-09, PANEL 2 from 2030-03-10";
    Check("revision by date", TRead().Materials(), byDate);

    // Who asks for a revision by its number gets its materials; another row of the plan does not notice it.
    Plan(", yedek", ", 'P1'), ('2030-03-20', 'DOLAP', 5, null");
    const TRead both;
    // Only P1 is applied here: the lock has no end and the panels are absent, although R1 changes
    // both.
    Check("revision by number", both.Materials(0), "TAHTA 4, KULP 3, KILIT 1");
    Check("beside it", both.Materials(1), byDate);
    // Restores the recipe of Prepare. The added lines must go before the update, which turns every
    // state into 'E' and would make them ordinary lines.
    Run("delete from tblbildeg; delete from tblstokurm where gec_son_durum = 'K'; update tblstokurm set gec_son_setno "
        "= null, gecerlilik_tarihi = null, gec_son_durum = "
        "'E'");
}

// Blue cupboards are made by the recipe of all, with whatever stands in for its parts.
static void Alternatives()
{
    Plan(", yapkod", ", null), ('2030-03-20', 'DOLAP', 10, 'MAVI'");
    // With B, alternatives that have a priority count: KULP for this product and operation, then
    // PANEL, which is valid anywhere and has the same priority. VIDA belongs to operation 0020,
    // while TAHTA is used in 0010. With O, the one with a planning share counts, CIVATA. The
    // quantities are taken as they stand, not multiplied by the 4 boards.
    Run("insert into tblstokurmalt (mamulkodu, opno, bilesenkodu, altkodu, oncelik, planlama_orani, miktar) values"
        " (null, null, 'TAHTA', 'PANEL', 2, 0, 3), ('DOLAP', '0010', 'TAHTA', 'KULP', 2, 0, 5),"
        " ('DOLAP', '0020', 'TAHTA', 'VIDA', 1, 0, 7), (null, null, 'TAHTA', 'CIVATA', 0, 40, 6)");
    const struct {
        const char *policy, *expected;
    } cases[] = {{"H", "TAHTA 4, VIDA 10, KILIT 1"}, {"B", "TAHTA 4 or KULP 5 or PANEL 3, VIDA 10, KILIT 1"},
        {"O", "TAHTA 4 or CIVATA 6, VIDA 10, KILIT 1"}};
    for (const auto& each : cases) {
        Run(std::string("update tblstokurm set alternatif_politikasi_mrp = '") + each.policy
            + "' where ham_kodu = 'TAHTA'");
        const TRead both;
        Check(each.policy, both.Materials(0), each.expected);
        Check(each.policy, both.Materials(1), each.expected);
    }

    // An alternative recipe replaces the whole; one that does not exist leaves the usual one.
    Run("insert into tblaltrec (mamul_kodu, alternatif_kodu, ham_kodu, miktar, opr_bil) values"
        " ('DOLAP', 3, 'PANEL', 2, 'B')");
    Plan(", altrecno, yapkod", ", 3, 'MAVI'), ('2030-03-20', 'DOLAP', 5, 4, 'MAVI'");
    const TRead both;
    Check("alternative recipe", both.Materials(0), "PANEL 2");
    Check("unknown recipe", both.Materials(1), "TAHTA 4, VIDA 10, KILIT 1");
    // The boards keep the last policy, O, but without rows in tblstokurmalt it finds nothing.
    Run("delete from tblaltrec; delete from tblstokurmalt");
}

// The customer wants another lock and two handles.
static void Configured()
{
    // The key of the order line ties it to its configuration: 770077 is the belge_id in
    // tblconfigbelgeler, which leads to configuration 5 and its changes in tblconfigtra.
    Run("insert into tblsipatra (inckeyno, sube_kodu, sthar_ftirsip, fisno, stra_sipkont, stok_kodu) values"
        " (770077, 0, '6', 'S1', 1, 'DOLAP')");
    Run("insert into tblconfigmas (configmas_id, baz_mamul_kodu) values (5, 'DOLAP')");
    Run("insert into tblconfigbelgeler (configmas_id, belge_id, belge_tipi) values (5, 770077, '6')");
    // The exchanged part has quantity 0 and so takes over that of the lock, giving PANEL 1. The
    // added part brings its own 2.
    Run("insert into tblconfigtra (configmas_id, tip, mamul_kodu, ham_kodu, yeni_ham_kodu, yeni_miktar) values"
        " (5, 'BIL', 'DOLAP', 'KILIT', 'PANEL', 0), (5, 'EKP', 'DOLAP', null, 'KULP', 2)");
    // Position 2 was closed in DeliveredMeanwhile, but these rows have no mpsflag and stay in the
    // plan.
    Plan(", sipno, sipkont", ", 'S1', 1), ('2030-03-20', 'DOLAP', 5, 'S1', 2");
    const TRead both;
    Check("configured", both.Materials(0), "TAHTA 4, VIDA 10, PANEL 1, KULP 2");
    Check("not configured", both.Materials(1), "TAHTA 4, VIDA 10, KILIT 1");
}

// Blue screws are needed, and screws of any colour: what there is of the blue ones is for them alone.
static void Variants()
{
    Run("insert into tblesnstmas (stokkodu, yapkod, mamulmu) values ('VIDA', 'MAVI', 'H')");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, hamyapkod, miktar, opno, opr_bil, gec_flag, gec_son_durum)"
        " values ('DOLAP', 'VIDA', 'MAVI', 1, '0040', 'B', 0, 'E')");
    // SARI is not needed by itself, so its 2 join the 10 without variant: 12. The 5 of MAVI stay
    // out of that sum, as the recipe has a line for them. The orders are split alike, 3 and 4.
    Run("insert into tblstokph (stok_kodu, yapkod, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik) values"
        " ('VIDA', 'MAVI', 0, 0, 5, 0), ('VIDA', 'SARI', 0, 0, 2, 0), ('VIDA', null, 0, 0, 10, 0)");
    // The orders for VIDA from Capacities are still there and would add to the figures below. The
    // plan is the single row that OtherCompanies left.
    Run("delete from tblsipatra");
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stok_kodu, yapkod, sthar_gcmik, sthar_testar) values"
        " (0, '7', 'A1', 'VIDA', 'MAVI', 3, '2030-03-01'), (0, '7', 'A1', 'VIDA', 'SARI', 4, '2030-03-01')");
    TMRPProcessOptions options;
    options.SipKont = true;
    const TRead read(options);
    const mrp::TStokMas &blue = *read.Stock("VIDA", "MAVI"), &any = *read.Stock("VIDA");
    CHECK(blue.DEPBAK == 5 && blue.AcikBelgeler[0].Siparis == 3);
    CHECK(any.DEPBAK == 12 && any.AcikBelgeler[0].Siparis == 4);
    Run("delete from tblstokurm where hamyapkod = 'MAVI'");
}

// All colours of a cupboard are planned together, and made by one recipe.
// What is late may still come, in January, too. After a year nobody waits for it.
static void LateDocuments()
{
    Run("delete from tblsipatra");
    // The dates are relative, so the case holds on any day. In January, 40 days back always falls
    // into the year before.
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stok_kodu, sthar_gcmik, sthar_testar) values"
        " (0, '7', 'A1', 'VIDA', 3, current_date - 40), (0, '7', 'A2', 'VIDA', 99, current_date - 400)");
    TMRPProcessOptions options;
    options.SipKont = true;
    options.BasTar = QDate::currentDate();
    const TRead read(options);
    const auto& documents = read.Stock("VIDA")->AcikBelgeler;
    CHECK(documents.size() == 1 && documents[0].Siparis == 3);
    Run("delete from tblsipatra");
}

static void Families()
{
    Run(("insert into tblesnstmas (stokkodu, yapkod, mamulmu, formul_toplami) values ('DOLAP', '" + FamilyVariant
        + "', 'E', 1), ('DOLAP', 'MAVI', 'E', 1)")
            .toStdString());
    // All lines move to the family variant, so a blue cupboard can get its recipe only through its
    // family.
    Run(("update tblstokurm set mamyapkod = '" + FamilyVariant + "'").toStdString());
    Run("insert into tblstokph (stok_kodu, yapkod, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik) values"
        " ('DOLAP', 'MAVI', 0, 0, 3, 0), ('DOLAP', 'SARI', 0, 0, 4, 0)");
    // Only MAVI is planned, yet the family has to appear among the stocks as well.
    Plan(", yapkod", ", 'MAVI'");
    TMRPProcessOptions options;
    options.HasFamilySupport = true;
    const TRead read(options);
    // The text made from FamilyVariant lasts until the call is over, which is enough, as Stock
    // only compares it.
    const mrp::TStokMas *blue = read.Stock("DOLAP", "MAVI"),
                        *all = read.Stock("DOLAP", FamilyVariant.toStdString().c_str());
    // Aile is the index of the family in Stoklar, hence the difference of pointers. The family has
    // the stock of all colours, 3 + 4 = 7, while MAVI still shows its own 3.
    CHECK(blue && all && blue->Aile == int(all - read.input.Stoklar.data()) && all->DEPBAK == 7 && blue->DEPBAK == 3);
    Check("recipe of all colours", read.Materials(), "TAHTA 4, VIDA 10, KILIT 1");
}

// Another company's stock and orders count once, however often it is named; a stock that is needed in any variant has
// the orders of all.
static void OtherCompanies(const db::Login& login)
{
    const auto partner = LogIn({.user = "DEMO", .password = "demo", .company = "ORTAK"}, login);
    {
        // While this scope lives, Run writes to the partner's tables. It has to end before the
        // next insert, which is meant for the demo company.
        const SessionScope there(partner.get());
        Run("insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik) values"
            " ('KILIT', 0, 0, 30, 1)");
        Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stok_kodu, yapkod, sthar_gcmik, firma_dovtut,"
            " sthar_testar) values (0, '7', 'A1', 'KILIT', 'MAVI', 12, 2, '2030-03-01')");
    }
    Run("insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik) values"
        " ('KILIT', 0, 0, 4, 0)");
    Plan();
    TMRPProcessOptions options;
    options.SipKont = true;
    // The partner is named twice in different case, beside the company's own name and an empty
    // line. Stock is 30 - 1 + 4 = 33, and the open order 12 - 2 = 10. The order is for MAVI, which
    // no recipe line asks for separately, so it goes to the lock without variant.
    options.SecSirketListText = "ORTAK\nDEMO\n\nortak";
    const TRead read(options);
    const mrp::TStokMas& lock = *read.Stock("KILIT");
    CHECK(lock.DEPBAK == 33 && lock.AcikBelgeler.size() == 1 && lock.AcikBelgeler[0].Siparis == 10);
}

// Orders that are saved while the run reads do not come into it.
static void OneMoment()
{
    const auto count = [] { return std::string(*Database().run("select count(*) from tblmrpplan")->text(0, 0)); };
    // A second connection is needed, since a transaction sees its own inserts even in a snapshot.
    const auto other = Database().clone();
    db::InSnapshot(Database(), [&] {
        const std::string before = count();
        other->run("insert into tblmrpplan (mamul_kodu) values ('DOLAP')");
        CHECK(count() == before);
    });
    // One row is from the plan of Families, the other was added beside the snapshot. It must be
    // visible now, and the connection must be back at its usual isolation.
    CHECK(count() == "2");
    CHECK(*Database().run("show transaction_isolation")->text(0, 0) == "read committed");
}

int main()
{
    // Declared before the sessions, so it is destroyed after them. Prepare needs the session in
    // force, because Run goes through Database().
    const db::TestDatabase database(db::Companies::DemoAndPartner);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Prepare();
    DeliveredMeanwhile();
    Suppliers();
    Capacities();
    Revisions();
    Alternatives();
    Configured();
    OtherCompanies(database.login());
    Variants();
    LateDocuments();
    Families();
    OneMoment();
    return failures;
}
