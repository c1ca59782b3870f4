// Lines made ready for the tables, and the rows that go with them.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Tests the step between a line in memory and its stored rows. One test prepares bare lines with
// KalemiHazirla, each under a different kind of document, and looks at the codes, prices and
// warehouses that result. The other carries three lines through preparation, a batch insert,
// reading back their keys, a correction and deletion, and checks that details, notes and order
// links stay with the right line. Both need the session that main opens, and the second depends on
// the order of its steps, since each one uses the rows and keys of the one before.
static void PreparedLines()
{
    // Each case starts from the same line, gross 100, net 90, VAT 20, and changes it through set;
    // fits then judges the result. second asks for the receiving side of a transfer. There,
    // Exporttype 1 moves the quantity of 4 into Stra_Exportmik and leaves 0 in STra_GCMIK, so
    // nothing is received yet.
    struct Case {
        const char* what;
        TAltFat kind;
        double quantity;
        bool second;
        void (*set)(TGnlFat&, TGnlKalem&);
        bool (*fits)(const TGnlKalem&);
    } cases[] = {
        {"a normal line takes the codes and terms of its header", afSFat, 2, false, [](TGnlFat&, TGnlKalem&) {},
            [](const TGnlKalem& k) {
                // The due date is the document's date plus the 30 days of its header: 5 February
                // 2026 leads to 7 March.
                return k.STra_FTIRSIP == '1' && k.STra_GC == 'C' && k.STra_HTUR == 'J' && k.STra_BGTIP == 'F'
                    && k.STra_ACIK == "120001" && k.STra_CARI_KOD == "120001" && k.STra_ODEGUN == 30
                    && k.Vadetar.date() == QDate(2026, 3, 7) && k.STra_NF == 90 && k.STra_BF == 100;
            }},
        {"a closed order line stays closed", afSSip, 2, false, [](TGnlFat&, TGnlKalem& k) { k.STra_HTUR = 'K'; },
            [](const TGnlKalem& k) { return k.STra_HTUR == 'K'; }},
        {"a line without quantity corrects a price", afSFat, 0, false,
            [](TGnlFat&, TGnlKalem& k) { k.STra_DOVFIAT = 5; },
            [](const TGnlKalem& k) {
                // The correction runs against the normal direction of a sale: the side turns from
                // C to G, and the net price and the currency price change sign. The gross price
                // stays positive.
                return k.STra_HTUR == 'E' && k.STra_GC == 'G' && k.STra_NF == -90 && k.STra_BF == 100
                    && k.STra_DOVFIAT == -5;
            }},
        {"but not on a customer's order", afSSip, 0, false, [](TGnlFat&, TGnlKalem&) {},
            [](const TGnlKalem& k) { return k.STra_HTUR == 'H' && k.STra_GC == 'C' && k.STra_NF == 90; }},
        {"VAT becomes part of the cost", afAFat, 1, false,
            [](TGnlFat& f, TGnlKalem&) {
                // With VAT outside the price both amounts grow by a fifth, 100 to 120 and 90 to
                // 108, and the rate becomes 0 so that it is not charged a second time.
                f.Prm.KDVEKLENSIN = 'E';
                f.Ust.KDV_Dahilmi = false;
            },
            [](const TGnlKalem& k) { return k.STra_BF == 120 && k.STra_NF == 108 && k.STra_KDV == 0; }},
        {"of a gross price that holds it already, too", afAFat, 1, false,
            [](TGnlFat& f, TGnlKalem&) {
                // Here the gross 100 contains the tax and stays as it is, while the net 90 still
                // grows to 108.
                f.Prm.KDVEKLENSIN = 'E';
                f.Ust.KDV_Dahilmi = true;
            },
            [](const TGnlKalem& k) { return k.STra_BF == 100 && k.STra_NF == 108 && k.STra_KDV == 0; }},
        {"a transfer names both warehouses", afLokalDepo, 4, false, [](TGnlFat&, TGnlKalem&) {},
            [](const TGnlKalem& k) { return k.DEPO_KODU == 1 && k.STra_ACIK == "1-3"; }},
        {"and the receiving side too", afLokalDepo, 4, true, [](TGnlFat&, TGnlKalem&) {},
            [](const TGnlKalem& k) {
                // The two warehouses change places on the receiving side, but the text 1-3 keeps
                // the direction of the transfer.
                return k.DEPO_KODU == 3 && k.Gir_Depo_Kodu == 1 && k.STra_ACIK == "1-3" && k.STra_FTIRSIP == '9'
                    && k.STra_GC == 'G' && k.STra_GCMIK == 4;
            }},
        {"which waits for its approval", afLokalDepo, 4, true,
            [](TGnlFat& f, TGnlKalem&) { f.Ust.Exporttype = TIhrIthTip(1); },
            [](const TGnlKalem& k) { return k.STra_GCMIK == 0 && k.Stra_Exportmik == 4; }},
        {"a box of twelve", afSFat, 2, false,
            [](TGnlFat&, TGnlKalem& k) {
                // Units count from 1 and the factors from 0, so unit 2 finds its twelve at index
                // 1.
                k.Olcubr = 2;
                k.BrCevrim[1] = 12;
            },
            [](const TGnlKalem& k) { return k.CEVRIM == 12; }}};
    for (const Case& c : cases) {
        TGnlFat document(nullptr, GetFatParam(c.kind), c.kind, false, nullptr);
        document.Ust.Cari.Kod = "120001";
        document.Ust.Tarih = QDateTime(QDate(2026, 2, 5), QTime(0, 0));
        document.Ust.OdemeGunu = 30;
        document.Ust.Update_Kodu = 'H';
        TGnlKalem line;
        line.STra_GCMIK = c.quantity;
        line.STra_BF = line.Yed_Bf = 100;
        line.STra_NF = 90;
        line.STra_KDV = 20;
        line.DEPO_KODU = 1;
        line.Gir_Depo_Kodu = 3;
        // The case runs after the common values so that it can replace them, and before the
        // preparation because it may also change the header from which KarsiUst is asked.
        c.set(document, line);
        document.KalemiHazirla(line, document.Ust, c.second ? document.KarsiUst() : document.Ust, c.second);
        if (!c.fits(line)) {
            std::printf("%s: kind %c, side %c, type %c, net %g, gross %g, warehouses %d %d, %s\n", c.what,
                line.STra_FTIRSIP.toLatin1(), line.STra_GC.toLatin1(), line.STra_HTUR.toLatin1(), line.STra_NF,
                line.STra_BF, line.DEPO_KODU, line.Gir_Depo_Kodu, qPrintable(line.STra_ACIK));
            failures++;
        }
    }
}

static void DetailsFollowTheirLine()
{
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    document.Ust.Cari.Kod = "120001";
    document.Ust.FatIrs_No = "F00000000000001";
    TGnlKalemler& lines = document.FGnlKalemler;
    // Quantity, weight and note all repeat the line's number, so a detail or note attached to the
    // wrong line is visible in a join.
    for (int i = 1; i <= 3; i++) {
        TGnlKalem line;
        line.STra_KOD = "STK-00" + QString::number(i);
        line.STra_GCMIK = i;
        line.Sira = i;
        line.KalemDetay.BRUTKG = i;
        line.KalemSatirAc.Aciklamalar[1] = "note " + QString::number(i);
        lines.KalemEkleDuzelt(line, nullptr, true);
    }

    // The keys do not exist until the server runs the batch, so the rows behind a line refer to
    // this variable instead of a number.
    TFatBatchInsertUpdate batch;
    batch.fVarForInckeyNO = "@ITEMINCKEYNO";
    batch.AddToVariableList("DECLARE @ITEMINCKEYNO INT");
    document.batchInsUpd = &batch;
    document.fEnableBatchInsUpd = true;
    document.FQuery.TableName = "STHAR";
    document.FQuery.MasterFields.Add("INCKEYNO");
    document.FQuery.RecSQL("select * from sthar where 1=2");
    // The order inside the loop matters. The line is prepared before it is written, its insert is
    // taken over without a Post, and the variable is set right after that. Notes and details
    // follow, because set any later the variable would still hold the key of the previous line.
    // AddToQueryList then closes the group.
    for (const TGnlKalemPtr& line : lines.KlmList()) {
        document.KalemiHazirla(*line, document.Ust, document.Ust, false);
        document.FQuery.Insert();
        lines.KalemYaz(document.FQuery, *line, document.Prm);
        batch.GetFromXQuery(document.FQuery, false, dsInsert);
        batch.AddToExpressionList("set @ITEMINCKEYNO=currval(STHAR_SEQ)");
        document.LineRows.InsertOrderedSatirAc(*line, false);
        document.LineRows.InsertOrderedKalemDetay(*line, false, true);
        batch.AddToQueryList();
    }
    batch.Execute();
    // From here on the detail and note calls write straight to the tables instead of into the
    // batch that has already run.
    document.fEnableBatchInsUpd = false;
    TXQuery q;
    // The count is 3 only if each line finds both its own detail, by key and weight, and its own
    // note, by number and text.
    CHECK(q.RecSQL("select count(*) from sthar l join kalemdetay d on d.refinckeyno=l.inckeyno and d.tablotipi=1 and "
                   "d.brutkg=l.sira"
                   " join ssatirac a on a.sirano=l.sira and a.fatno=l.fisno and a.aciklama1='note '||l.sira")
        && q.Fields(0).AsInteger() == 3);

    // Stored lines have keys; a correction changes the row that is there.
    document.LineRows.GetAllInckeyNo(q, afSFat, document.Ust.FatIrs_No, "120001", QChar(), false);
    CHECK(q.RowCount() == 3);
    // SIRA counts from 1 and the list from 0. Without these keys the lines would still look new,
    // and the calls below could not find their stored rows.
    for (; !q.Eof(); q.Next())
        lines.GetKalem(q.FieldByName("SIRA").AsInteger() - 1)->IncKeyNo = q.FieldByName("INCKEYNO").AsInteger();
    CHECK(document.LineRows.IncKeyNoAl(q, afSFat, document.Ust.FatIrs_No, "120001", QChar(), 2)
        == lines.GetKalem(1)->IncKeyNo);
    // A line number that is not in the document gives -1 and not an error.
    CHECK(document.LineRows.IncKeyNoAl(q, afSFat, document.Ust.FatIrs_No, "120001", QChar(), 4) == -1);
    lines.GetKalem(1)->KalemDetay.BRUTKG = 20;
    for (const TGnlKalemPtr& line : lines.KlmList())
        document.LineRows.InsertOrderedKalemDetay(*line, false, false);
    // The weights are now 1, 20 and 3, which make 24. Still counting three rows proves that the
    // second one was changed and not added again.
    CHECK(q.RecSQL("select count(*),sum(brutkg) from kalemdetay") && q.Fields(0).AsInteger() == 3
        && q.Fields(1).AsInteger() == 24);
    // Only the first line's key is passed, so two details remain. The notes are deleted by header
    // and go all at once.
    NeededSession().Connection().runMany(KalemEkleriniSil(afSFat, QString::number(lines.GetKalem(0)->IncKeyNo)));
    document.LineRows.DeleteSatirAc(document.Ust, false);
    CHECK(q.RecSQL("select (select count(*) from kalemdetay),(select count(*) from ssatirac)")
        && q.Fields(0).AsInteger() == 2 && q.Fields(1).AsInteger() == 0);

    // A corrected document is linked once to each order behind its lines.
    document.EskiUst.FatIrs_No = document.Ust.FatIrs_No;
    // The three lines name the same order, and the list is then written twice; both repetitions
    // must end in the single link that is checked below.
    for (const TGnlKalemPtr& line : lines.KlmList()) {
        line->STra_SIPNUM = "S00000000000001";
        document.LineRows.InsertOrderedKalemDetay(*line, false, false);
    }
    document.LineRows.BelgeBagListYaz();
    document.LineRows.BelgeBagListYaz();
    CHECK(q.RecSQL("select * from belgebaglanti") && q.RowCount() == 1
        && q.FieldByName("KAYNAK_BELGE_NO").AsString() == "S00000000000001"
        && q.FieldByName("KAYNAK_BELGE_TIPI").AsInteger() == 6 && q.FieldByName("HEDEF_BELGE_TIPI").AsInteger() == 1);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    for (const auto test : {PreparedLines, DetailsFollowTheirLine}) {
        // Made anew in each round, so that it ends with the test it surrounds and before the next
        // one starts.
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
