// Returns are taken off the movements that earned a premium, before its cost is spread.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/costing/dialogs/distribution/premium_returns.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

static void Run(const char* sql) { Database().run(sql); }

// 5 lamps for 200 came back to the premium invoice P1, and 2 chairs for 90 that none of the movements holds.
static void Prepare()
{
    // R1 is the document that the returned goods came in on; the three movements below carry its
    // number.
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values"
        " (0, '2', 'R1', '120001', '2026-01-20', 4)");
    Run("insert into tblsthar (inckeyno, sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama,"
        " fisno, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf) values"
        " (900001, 0, 1, 'STK-001', 'J', '2', '120001', 'R1', '2026-01-20', 'G', 5, 40, 50),"
        " (900002, 0, 1, 'STK-002', 'J', '2', '120001', 'R1', '2026-01-20', 'G', 2, 45, 45),"
        " (900003, 0, 1, 'STK-001', 'J', '2', '120001', 'R1', '2026-01-20', 'G', 9, 1, 1)");
    Run("insert into hizmetmaliyetmas (inckeyno, carikodu, kaynakfatura, kaynakfaturatipi) values (1, '120001', 'P1', "
        "'2')");
    // The minus marks a returned movement. 900003 stands without one and must not be listed,
    // although it has the same stock code as the lamps; so the window is expected to show two
    // rows, not three.
    Run("insert into hizmetmaliyettra (masinckeyno, stokhareketler) values (1, '700,-900001'), (1, '900003,-900002')");
}

static TMaliyetFisTra Cost(TDagitimTipi kind)
{
    TMaliyetFisTra cost;
    cost.DagitimTipi = kind;
    // STK-001 comes twice, so that a return larger than the first movement has to go on into the
    // next one, and STK-003 has no return and must keep its figures.
    for (const auto& [stock, quantity, amount] :
        {std::tuple("STK-001", 3, 150), std::tuple("STK-003", 8, 80), std::tuple("STK-001", 4, 160)}) {
        // The reference is used up before the next emplace_back, which may move the elements.
        THizmetSthar& line = cost.Hareketler.emplace_back().HizmetSthar;
        line.StSabitStokKodu = stock;
        line.StharMiktar1 = quantity;
        line.StharNetTut = amount;
    }
    return cost;
}

static QString Left(const TMaliyetFisTra& cost)
{
    // Quantity and net amount per movement, as in "3 150, 8 80, 4 160" before anything is
    // deducted.
    QStringList left;
    for (const TMaliyetFisSthar& movement : cost.Hareketler)
        left += QString("%1 %2").arg(movement.HizmetSthar.StharMiktar1).arg(movement.HizmetSthar.StharNetTut);
    return left.join(", ");
}

int main()
{
    // These three depend on one another in this order, and they are destroyed in reverse.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Prepare();

    QString told, shown;
    bool confirms = true;
    // Plays the user: the form is read and one of its buttons clicked, and the text of the notice
    // is kept in told. A form of another type would fail at the cast.
    const TPreparedAnswers user({.Form =
                                     [&](TForm& form) {
                                         auto& window = dynamic_cast<TPrimeEsasIade&>(form);
                                         TStrGrid& list = *window.grdPrimIadeFat;
                                         shown.clear();
                                         // Takes the last row, without the two names in columns 3
                                         // and 6. With the titles in row 0, the number of data
                                         // rows is also the index of the last one.
                                         for (int column : {1, 2, 4, 5, 7, 8, 9})
                                             shown += list.Cells(column, list.DataRowCount()) + ' ';
                                         // Seven blank cells mean that there were no returns, and
                                         // then a single empty row is expected.
                                         CHECK(list.DataRowCount() == (shown.trimmed().isEmpty() ? 1 : 2));
                                         (confirms ? window.btnTamam : window.btnIptal)->Click();
                                         return true;
                                     },
        .Question = [&](const QString& text, int) { return told = text, mrOk; }});

    // By quantity, the 5 lamps use up the first 3 and take 2 of the 4, leaving 0 and 2 with the
    // amounts untouched. By amount, the 200 use up the first 150 and take 50 of the 160, leaving 0
    // and 110. The chairs find no movement and change nothing.
    const struct {
        TDagitimTipi kind;
        const char *left, *told;
    } cases[] = {{dtMiktar, "0 150, 8 80, 2 160", "miktarları"}, {dtMiktarXTutar, "0 150, 8 80, 2 160", "miktarları"},
        {dtTutar, "3 0, 8 80, 4 110", "net tutarları"}};
    for (const auto& c : cases) {
        TMaliyetFisTra cost = Cost(c.kind);
        CHECK(PrimeEsasIadeGoster("P1", "120001", '2', cost) && cost.IadeLIFO);
        CHECK(told.contains(c.told));
        if (Left(cost) != c.left)
            std::printf("%s instead of %s\n", qPrintable(Left(cost)), c.left), failures++;
    }
    // Left by the last of the cases: 5 lamps at 50 make 250 gross, and at 40 they make 200 net.
    if (shown != "R1 120001 20.01.2026 STK-001 5,000 250,00 200,00 ")
        std::printf("shown: %s\n", qPrintable(shown)), failures++;

    // Cancelling must leave both the movements and IadeLIFO alone, which is why the same cost can
    // be used again below.
    confirms = false;
    TMaliyetFisTra cost = Cost(dtMiktar);
    CHECK(!PrimeEsasIadeGoster("P1", "120001", '2', cost) && !cost.IadeLIFO && Left(cost).startsWith("3 150"));
    confirms = true;
    // P2 has no returns: confirming the blank list still succeeds and takes nothing away.
    CHECK(PrimeEsasIadeGoster("P2", "120001", '2', cost) && Left(cost).startsWith("3 150"));
    return failures;
}
