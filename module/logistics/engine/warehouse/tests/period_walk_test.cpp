// Slips, and transfers to the other branch, that are typed, corrected, moved to another month, renumbered and deleted,
// while the company posts them by themselves or by the month, in one ledger after the other. Once both months are
// posted again each of them stands in its month, once. "period_walk_test SEED DEEDS" goes on with others.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/engine/warehouse/slip_posting.h"
#include "module/logistics/engine/warehouse/transfer_posting.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <random>

// Plays a random run of deeds against a test database and keeps a plain list of the slips that
// should exist, then compares the ledgers with it. Type and Change alter a document and its entry
// in the list together, Settings switches the way of posting, and PostBoth posts months 3 and 4
// and checks four accounts. The draws come from one seeded generator, so a draw added or moved
// shifts the later ones and a known seed no longer repeats its run.
static std::mt19937 chance;
static int One(int of) { return int(chance() % unsigned(of)); }
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

struct TSlip {
    TAltFat kind;
    QString number;
    int month;
    double quantity, price;
};
static std::vector<TSlip> slips;
static int numbers = 0;

// Numbers count upwards and are not used again, even after a deletion: the first is
// S00000000000001, fifteen characters long.
static QString Next() { return "S" + QString::number(++numbers).rightJustified(14, '0'); }

static void Date(TGnlFat& fat, int month)
{
    // Days stop at 28, so that the date exists in whichever month is given. The lines take the
    // header's date, or a slip moved to another month would leave its goods behind.
    fat.Ust.Tarih = fat.Ust.Entegre_Trh = DateOf(2026, month, 1 + One(28));
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        line->STra_TAR = fat.Ust.Tarih;
}

static void Type()
{
    static constexpr TAltFat kinds[] = {afAmbarC, afAmbarC, afAmbarG, afDepo, afDepo, afDepo};
    // Month 3 or 4, quantity 1 to 9, price 10.00 to 19.99. Braces evaluate from left to right,
    // which keeps the order of the draws fixed.
    const TSlip slip{kinds[One(6)], Next(), 3 + One(2), 1.0 + One(9), 10 + One(1000) / 100.0};
    const ProgramScope program(KindProgram(slip.kind));
    TSampleDocument d(slip.kind);
    d.Head(qPrintable(slip.number));
    d.Line("STK-001", slip.quantity, slip.price);
    TGnlKalem& line = *d.fat.FGnlKalemler.IlkKalem();
    if (slip.kind == afDepo) {
        d.fat.Ust.Cari = {};
        d.fat.Ust.AmbHarTur = 'B';
        d.fat.Ust.GirisCikisKod = {0, 1};
        line.Gir_Depo_Kodu = 1;
    } else {
        d.fat.Ust.AmbHarTur = 'C';
        d.fat.Ust.CikisYeri = 'M';
        line.MuhasebeKodu = "770-01-010";
        line.Ekalan = "OFIS";
    }
    Date(d.fat, slip.month);
    CHECK(d.Save() || d.Tell());
    // The list gets the slip after saving; from here on PostBoth expects its worth in the ledgers.
    slips.push_back(slip);
}

static void Change(int deed)
{
    // Needs at least one slip, for One(0) would divide by zero; main types a new one while the
    // list is empty.
    const size_t i = size_t(One(int(slips.size())));
    TSlip& slip = slips[i];
    const ProgramScope program(KindProgram(slip.kind));
    TSampleDocument d(slip.kind);
    CHECK(d.Load(qPrintable(slip.number)) || d.Tell());
    if (deed == 0) {
        CHECK(d.fat.Iptal(nullptr, false, false, true, fiDefault) || d.Tell());
        slips.erase(slips.begin() + long(i));
    } else if (deed == 1) {
        slip.number = Next();
        TKeyChange change{.number = slip.number, .official = slip.number};
        CHECK(ChangeDocumentKey(d.fat, change) || d.Tell());
    } else {
        // 7 - month turns 3 into 4 and 4 into 3. Here and in the quantity below, one assignment
        // changes both the document and the list.
        if (deed == 2)
            Date(d.fat, slip.month = 7 - slip.month);
        else
            d.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = slip.quantity = 1.0 + One(9);
        CHECK(d.Save() || d.Tell());
    }
}

static void Settings()
{
    static constexpr const char* ways[] = {"muhenteg=0, muhcevrimici=0, muhterskayit=0",
        "muhenteg=1, muhcevrimici=1, muhterskayit=0", "muhenteg=1, muhcevrimici=0, muhterskayit=0",
        "muhenteg=1, muhcevrimici=1, muhterskayit=1", "muhenteg=1, muhcevrimici=0, muhterskayit=1"};
    Run(QString("update tblparam set depo_trans_ent='%1', %2").arg(QChar("HE"[One(2)])).arg(ways[One(5)]));
    // The row was changed by plain SQL, so the session's parameters are read again and the
    // remembered queries dropped before the next deed.
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

static void PostBoth(const QString& when)
{
    // Drawn once and kept for both months, while the grouping by slip number is drawn anew for
    // each month.
    const bool together = One(2);
    for (const int month : {3, 4}) {
        const ProgramScope program(1, 21);
        TKorXAmbMuhFis ofSlips(otExternal);
        ofSlips.FIntYil = "2026";
        ofSlips.FIntAy = QString::number(month);
        ofSlips.FAmbFisNoKirilimliAktar = One(2);
        ofSlips.Calistir();
        const ProgramScope transfers(1, 54);
        TKorXDepTransMuh ofTransfers(otExternal);
        ofTransfers.FYilKodu = "2026";
        ofTransfers.FAyKodu = QString::number(month);
        ofTransfers.FEntBilMerkezdeOlus = together;
        ofTransfers.FFarkTransferMuhKodu = "393-01-001";
        ofTransfers.Calistir();

        std::map<QString, double> left{{"153-01-001", 0}, {"157-01-001", 0}, {"393-01-001", 0}, {"770-01-010", 0}};
        for (const TSlip& slip : slips)
            if (slip.month == month) {
                // Five pieces at 12.50 issued are 62.50: minus on 153, plus on 770, or on 157 for
                // a transfer. A receipt slip turns both signs. 393 expects nothing.
                const double worth = (slip.kind == afAmbarG ? -1 : 1) * slip.quantity * slip.price;
                left["153-01-001"] -= worth;
                left[slip.kind == afDepo ? "157-01-001" : "770-01-010"] += worth;
            }
        for (auto& [account, amount] : left) {
            // Both ledgers are summed together, wherever the entries went. Posted once leaves
            // zero, not posted leaves the full worth, and posted twice leaves it with the opposite
            // sign.
            amount -= Value(
                Sql("select coalesce(sum(tutar),0)::text from (select tutar, tarih, heskod hesap from tblmuhagec where"
                    " kayittipi in (1,2,4) union all select case ba when '1' then tutar else -tutar end, tarih, hes_kod"
                    " from tblmuhfis) l where hesap=%1 and extract(month from tarih)=%2",
                    account, month))
                          .toDouble();
            // The tolerance grows with the list, for rounding: 19 slips allow 0.02.
            if (std::fabs(amount) > 0.001 * double(slips.size() + 1))
                std::printf("%s, month %d, %s: %.2f missing\n", qPrintable(when), month, qPrintable(account), amount),
                    failures++;
        }
    }
}

int main(int count, char** words)
{
    chance.seed(count > 1 ? unsigned(std::atoi(words[1])) : 2);
    const int deeds = count > 2 ? std::atoi(words[2]) : 120;
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Question = [](const QString&, int) { return int(mrYes); }});
    AddBranch();
    WriteSetting("FATURA", "AMBARGIRIS", "1");
    // The order matters: branch 1 gets its purchase account 157 first, and the next update copies
    // the purchase accounts into satis_diger_3.
    Run("insert into tblmuplan (hesap_kodu, hs_adi, agm) values ('157-01-001', 'Şubedeki mallar', 'M');"
        "update tblstmuhdetay set alis_hesabi='157-01-001' where sube_kodu=1;"
        "update tblstmuhdetay set satis_diger_3=alis_hesabi; update tblstokdp set eksibakiye='E';"
        "update tblparam set satis_hes_det='E', alis_hes_det='E'");
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
    QStringList done;
    for (int i = 0; i < deeds && !failures; i++) {
        // Of twelve, 0 to 3 type, 4 to 7 change, 8 and 9 switch settings, 10 and 11 post. The
        // deeds so far are printed with a difference, to retrace it.
        const int deed = One(12);
        done += QString::number(deed);
        if (deed < 4 || slips.empty())
            Type();
        else if (deed < 8)
            Change(deed - 4);
        else if (deed < 10)
            Settings();
        else
            PostBoth(done.join(' '));
    }
    PostBoth(done.join(' '));
    return failures;
}
