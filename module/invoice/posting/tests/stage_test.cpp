// How far a document is, and what that decides.
#include "module/core/plugins/services.h"
#include "module/core/session/login.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/posting/save/typed_document.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

// Takes sample documents through typing, leaving, opening, confirming, correcting and converting,
// and checks after the steps how far each is and what it was made of. RewriteTypedDocument leaves
// a document unfinished in the tables, while Save finishes it. StateOf puts stage and origin into
// words, and Is compares them and counts a mismatch in failures without stopping the run. The two
// variables here are written by ChoosePath, which the approval test registers as an export and
// then reads back; main runs that test last.
static int timesAsked = 0, programAsked = 0;
// Stands in for the dialog that chooses an approval path, and gives the same path to all. Silent
// calls are not counted, but they do set programAsked.
static QString ChoosePath(TBasisClass&, TProgramNo program, const QString&, TDataSet&, bool, TPathWish wish)
{
    timesAsked += !wish.silent;
    programAsked = program.program;
    return "YOL";
}

// Whoever approves decides on what was confirmed, once, and as on something new.
static void ApprovalBeginsWithTheFinishedDocument()
{
    // Approval is switched on in a copy of the state, and a session built on it is in force until
    // this function ends. Company, settings and login are those of the session around it.
    TSessionState state = NeededSession().State();
    state.DeskhubVarmi = true;
    TBasisClass approving(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
        NeededSession().Login());
    const SessionScope inForce(&approving);
    // Gives the kind of operation and the last number in the description for each entry, in the
    // order they were made, such as "I 240".
    const auto approvals = [] {
        return Value("select string_agg(dboptype||' '||substring(ilkaciklama from '([0-9.]+) [^0-9]*$'),',' order by "
                     "inckeyno) from workflowtra");
    };
    {
        TSampleDocument order(afSSip);
        order.Head("S00000000000001");
        order.Line("STK-001", 10, 100);
        CHECK(order.Save() || order.Tell());
    }
    {
        TSampleDocument typed;
        typed.Head("A00000000000001");
        typed.Line("STK-001", 1, 100);
        RewriteTypedDocument(typed.fat);
    }
    // Registered only now, so the order saved above was not put to ChoosePath.
    RegisterExport("IsAkis", "PathGoster", &ChoosePath);
    {
        TSampleDocument order(afSSip);
        TFaturaDocNumber number(&order.errors);
        TXQuery q;
        CHECK(order.Load("S00000000000001")
            && order.fat.Sip_IrsFat(
                afSFat, "A00000000000002", &number, QDate::currentDate().startOfDay(), {}, q, true));
    }
    // Neither a typed invoice that was left nor one made of an order is confirmed yet, so nobody
    // has been asked.
    CHECK(approvals().isEmpty() && !timesAsked);
    for (const char* number : {"A00000000000001", "A00000000000002"}) {
        TSampleDocument invoice;
        CHECK(invoice.Load(number));
        // The price is changed before confirming, so the approval has to show the confirmed
        // amount: 1 x 200 with VAT is 240, and 10 x 200 is 2400. At the old price they would be
        // 120 and 1200.
        invoice.fat.FGnlKalemler.GetKalem(0)->STra_BF = invoice.fat.FGnlKalemler.GetKalem(0)->Yed_Bf = 200;
        CHECK(invoice.Save() || invoice.Tell());
    }
    // Both entries are I, although the invoices already had rows before they were confirmed, and
    // each invoice asked once.
    CHECK(approvals() == "I 240,I 2400" && timesAsked == 2);
    {  // a slip is approved by those who approve slips, whatever it was made of
        TSampleDocument second(afSSip), order(afSSip);
        second.Head("S00000000000002");
        second.Line("STK-001", 1, 100);
        CHECK((second.Save() && order.Load("S00000000000002")) || second.Tell());
        // The first order exists and the second number was not saved, so the reasons differ.
        CHECK(WhyNoOrder(afSSip, "S00000000000002") == 947 && WhyNoOrder(afSSip, "S00000000000009") == 1783);
        // The slip goes to an expense instead of a customer, so the code that header and line name
        // below has to exist.
        Database().run("insert into tblmasraf (mkod,muhkod,aciklama) values ('NUMUNE','760-01-001','Numune')");
        order.fat.Ust.CikisYeri = 'M';
        order.fat.Ust.Cari.Kod = order.fat.FGnlKalemler.IlkKalem()->Ekalan = "NUMUNE";
        order.fat.Ust.AmbHarTur = 'C';
        TFaturaDocNumber number(&order.errors);
        CHECK(order.fat.Sip_Ambar(afAmbarC, "C00000000000001", &number, QDate::currentDate().startOfDay(), {}, true)
            || order.Tell());
        // The conversion starts from an order, yet the program asked for must be that of the slip.
        CHECK(programAsked == KindProgram(afAmbarC).program);
    }
    Database().run("update tblsipatra set onaytipi='U' where fisno='S00000000000001'");  // changed: it waits again
    TSampleDocument delivered(afSSip);
    // The order was delivered as A00000000000002, so cancelling must fail even though its row is
    // marked as changed.
    CHECK(delivered.Load("S00000000000001") && !delivered.fat.Iptal(nullptr, true, false, true, fiDefault));
}

static QString StateOf(const TGnlFat& document)
{
    // Both arrays are indexed by the values of their enumerations, so their order has to follow
    // those.
    static const char* const stages[] = {"not stored", "unfinished", "finished"};
    static const char* const origins[] = {"", ", of orders", ", of waybills", ", of offers"};
    const Stage stage = StageOf(document);
    // Holds the older questions to the stage: IsYeni is true just for a document that is neither
    // finished nor opened from the tables, and Onaylandimi just for a finished one.
    CHECK(document.IsYeni() == (stage != Stage::Finished && !WasOpened(document))
        && document.Onaylandimi() == (stage == Stage::Finished));
    return QString(stages[int(stage)]) + origins[int(OriginOf(document))];
}

static void Is(TAltFat kind, const char* step, const TGnlFat& document, const QString& expected)
{
    if (const QString found = StateOf(document); found != expected)
        std::printf("kind %d, %s: %s\n", kind, step, qPrintable(found)), failures++;
}

static void EveryKind()
{
    for (const TAltFat kind : {afSFat, afAFat, afSIrs, afAIrs, afDepo, afLokalDepo, afASip, afSSip, afAmbarG, afAmbarC,
             afAlTalep, afAlTeklif, afSatTalep, afSatTeklif, afSProforma, afAProforma}) {
        const ProgramScope program(KindProgram(kind));
        const char* const number = "K00000000000001";
        TSampleDocument typed(kind), corrected(kind);
        typed.Head(number);
        typed.Line("STK-001", 3, 10);
        // A transfer has no customer. It stays within branch 0, and its line names the warehouse
        // where the goods arrive.
        if (IsTransfer(kind)) {
            typed.fat.Ust.Cari = {};
            typed.fat.Ust.GirisCikisKod = {0, 0};
            typed.fat.FGnlKalemler.GetKalem(0)->Gir_Depo_Kodu = 2;
        }
        Is(kind, "typed", typed.fat, "not stored");
        {
            // Not committed, so the end of the block rolls it back. The document object lives on
            // and must then count as not stored again, though it was written once.
            db::Transaction givenUp(Database());
            RewriteTypedDocument(typed.fat);
            Is(kind, "in the tables", typed.fat, "unfinished");
        }
        Is(kind, "rolled back", typed.fat, "not stored");
        // Written once more, this time to stay, so that another object can open it.
        RewriteTypedDocument(typed.fat);
        {
            TSampleDocument opened(kind);
            CHECK(opened.Load(number));
            Is(kind, "opened again", opened.fat, "unfinished");
        }
        CHECK(typed.Save() || typed.Tell());
        Is(kind, "confirmed", typed.fat, "finished");
        CHECK(corrected.Load(number));
        Is(kind, "opened to be corrected", corrected.fat, "finished");
        // Typed by hand, the line is bound to no earlier document.
        CHECK(!IsAgreedElsewhere(corrected.fat, *corrected.fat.FGnlKalemler.IlkKalem()));
        CHECK(corrected.Save() || corrected.Tell());
        Is(kind, "corrected", corrected.fat, "finished");
        // Cancelled because the next kind uses the same number.
        CHECK(corrected.fat.Iptal(nullptr, true, false, true, fiDefault) || corrected.Tell());
    }
}

// Each road makes a document of one that is finished; it is looked at as the next user opens it. Both have the same
// number where they may.
static void EveryRoad()
{
    struct Road {
        TAltFat from, to;
        const char* expected;
        std::function<bool(TGnlFat&, TFaturaDocNumber*)> convert;
    };
    const QDateTime today = QDate::currentDate().startOfDay();
    // The lambdas hold this by reference and so see the number that the loop gives it for each
    // road.
    TGnlFatNo made = "M00000000000000";
    TXQuery q;
    // The inner lambda copies to, since the parameter is gone by the time a road is taken.
    const auto ordered = [&](TAltFat to) {
        return [&, to](TGnlFat& d, TFaturaDocNumber* n) { return d.TalepTeklifDonustur(to, made, n, today, {}, true); };
    };
    const auto delivered = [&](TAltFat to) {
        return [&, to](TGnlFat& d, TFaturaDocNumber* n) { return d.Sip_IrsFat(to, made, n, today, {}, q, true); };
    };
    const Road roads[] = {{afSatTalep, afSatTeklif, "finished, of offers", ordered(afSatTeklif)},
        {afSatTeklif, afSSip, "finished, of offers", ordered(afSSip)},
        {afSSip, afSIrs, "unfinished, of orders", delivered(afSIrs)},
        {afSSip, afSFat, "unfinished, of orders", delivered(afSFat)},
        {afASip, afAFat, "unfinished, of orders", delivered(afAFat)},
        {afSIrs, afSFat, "finished, of waybills",
            [&](TGnlFat& d, TFaturaDocNumber* n) {
                // Passed as a copy, so that made still holds the number that is opened afterwards.
                TGnlFatNo number = made;
                return d.Irs_Fat(number, afSFat, n, today, today, false, 0);
            }},
        {afAIrs, afAFat, "unfinished, of waybills", [&](TGnlFat& d, TFaturaDocNumber* n) {
             TGnlFatNo number = made, slip;
             return d.IrsParcali_Fat(afAFat, number, n, today, slip, q);
         }}};
    for (const Road& road : roads) {
        const ProgramScope program(KindProgram(road.from));
        TSampleDocument source(road.from), given(road.from), opened(road.to);
        made = IncBelgeNo15(made);
        // A sales waybill and its invoice cannot share a number, so that source gets one of its
        // own.
        const TGnlFatNo from = road.from == afSIrs ? "S00000000000001" : made;
        source.Head(qPrintable(from));
        source.Line("STK-001", 3, 10);
        CHECK(source.Save() || source.Tell());
        TFaturaDocNumber number(&given.errors);
        CHECK((given.Load(qPrintable(from)) && road.convert(given.fat, &number)) || given.Tell());
        // A fresh object reads the result from the tables, so nothing that the conversion left in
        // memory can help.
        CHECK(opened.Load(qPrintable(made)));
        Is(road.to, "opened", opened.fat, road.expected);
        // What was made of a request is not yet agreed; on the other six roads the line is bound
        // by the document before it.
        CHECK(IsAgreedElsewhere(opened.fat, *opened.fat.FGnlKalemler.IlkKalem()) == (road.from != afSatTalep));
    }
}

// Freight by weight belongs to the first entry, however often the user leaves it: 10 pieces of 2 kg at 3 lira. What
// was confirmed stays as it is.
static void FreightOfFirstEntry()
{
    for (const bool finished : {false, true}) {
        TSampleDocument typed, opened;
        const char* const number = finished ? "F00000000000002" : "F00000000000001";
        typed.Head(number);
        typed.Line("STK-001", 10, 100);
        if (finished)
            CHECK(typed.Save() || typed.Tell());
        else
            RewriteTypedDocument(typed.fat);
        CHECK(opened.Load(number));
        // Freight is switched on only in the opened document, so none was stored. An unfinished
        // one gets 10 x 2 x 3 = 60 when its totals are reckoned, and a finished one keeps 0.
        opened.fat.Prm.FAT_ALTM1_VARMI = opened.fat.Prm.FAT_ALTM1_HESAPLANSI = 'E';
        opened.fat.Ust.Cari.NAKLIYE_KATSAYISI = 3;
        TGnlKalem& line = *opened.fat.FGnlKalemler.GetKalem(0);
        line.ST_BRAGIR = 2;
        line.ST_NAKT = 1;
        opened.fat.ToplamOlustur();
        CHECK(opened.fat.Ust.Fat_AltM[1] == (finished ? 0 : 60));
    }
}

// Everything in the rows but keys, counters and times.
static QString Rows(const QString& table)
{
    // The pattern matches anywhere in a column name, so refinckeyno is left out too. Rows are
    // sorted by their text, so the order of storing does not count.
    return Value("select string_agg(row, ' ' order by row) from (select (select jsonb_object_agg(key, value) from "
                 "jsonb_each(to_jsonb(t)) where key !~ 'surum|inckey|kayit|duzeltme')::text as row from "
        + table + " t) rows");
}

// A document is the same whichever way its user finished it.
static void EveryWay()
{
    enum TWay { Typed, SavedTwice, LeftAndOpened };
    for (const TAltFat kind : {afSFat, afAIrs, afSSip, afSatTeklif}) {
        const ProgramScope program(KindProgram(kind));
        QString typed;
        // Typed has to come first, because its rows are the measure for the other two ways.
        for (const TWay way : {Typed, SavedTwice, LeftAndOpened}) {
            TSampleDocument first(kind), opened(kind);
            first.First("W00000000000001");
            if (way == LeftAndOpened)
                RewriteTypedDocument(first.fat);
            else
                CHECK((first.Save() && (way == Typed || first.Save())) || first.Tell());
            CHECK(opened.Load("W00000000000001") && (way != LeftAndOpened || opened.Save() || opened.Tell()));
            // Both tables are read whole. Rows of other documents do no harm as long as they are
            // the same for all three ways, which is why each pass ends by cancelling its own.
            const QString rows = Rows(AltFatUstTablo[kind]) + Rows(KalemTablosu(kind));
            if (way == Typed)
                typed = rows;
            else if (rows != typed)
                std::printf("kind %d, way %d:\n%s\nand not\n%s\n", kind, way, qPrintable(rows), qPrintable(typed)),
                    failures++;
            CHECK(opened.fat.Iptal(nullptr, true, false, true, fiDefault) || opened.Tell());
        }
    }
}

// What is open of an order can be delivered, however many of its lines are closed.
static void NewLineOfAnOrder()
{
    const ProgramScope program(KindProgram(afSSip));
    TSampleDocument order(afSSip), opened(afSSip);
    order.Head("L00000000000001");
    order.Line("STK-001", 1, 100);
    CHECK(order.Save() || order.Tell());
    // Closes the one line there is. The line added below is then the only open one, and it must be
    // enough for the order to count as open.
    Database().run("update tblsipatra set sthar_htur='K' where fisno='L00000000000001'");
    CHECK(opened.Load("L00000000000001"));
    opened.Line("STK-002", 1, 50);
    CHECK(opened.Save() || opened.Tell());
    Expect("order with a new line", "select tipi from sipamas where fatirs_no='L00000000000001'", "2");
}

// An order goes to a branch that keeps its stock by warehouse: whoever confirms the transfer says where it arrives.
static void ReceivingWarehouses()
{
    AddBranch();
    Database().run("update tblparam set local_depo='E' where sube_kodu=1");
    {
        const ProgramScope program(KindProgram(afSSip));
        TSampleDocument typed(afSSip), order(afSSip);
        typed.Head("D00000000000001");
        typed.Line("STK-001", 2, 100);
        CHECK((typed.Save() && order.Load("D00000000000001")) || typed.Tell());
        // From branch 0 to branch 1, which was just set to keep its stock by warehouse. No
        // receiving warehouse is named yet.
        order.fat.Ust.GirisCikisKod = {0, 1};
        TFaturaDocNumber number(&order.errors);
        CHECK(order.fat.Sip_DepTrans(afDepo, "D00000000000002", &number, QDate::currentDate().startOfDay(), {}, true)
            || order.Tell());
    }
    const ProgramScope program(KindProgram(afDepo));
    TSampleDocument transfer(afDepo);
    CHECK(transfer.Load("D00000000000002") && StateOf(transfer.fat) == "unfinished, of orders");
    // Save may refuse by returning false or by throwing EAbort. After a throw the header row must
    // still carry Y.
    try {
        CHECK(!transfer.Save());
    } catch (const EAbort&) {
        Expect("refused", "select update_kodu from fatuirs where fatirs_no='D00000000000002'", "Y");
    }
    // The refused object is used again: once the warehouse is named, the same transfer can be
    // confirmed.
    transfer.fat.FGnlKalemler.GetKalem(0)->Gir_Depo_Kodu = 1;
    CHECK(transfer.Save() || transfer.Tell());
    Expect("arrived", "select depo_kodu from tblsthar where sube_kodu=1 and fisno='D00000000000002'", "1");
}

// ReceivingWarehouses adds a branch and changes its parameters, and the approval test registers an
// export; neither is undone, so both come after the others.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    EveryKind();
    EveryRoad();
    FreightOfFirstEntry();
    EveryWay();
    NewLineOfAnOrder();
    ReceivingWarehouses();
    ApprovalBeginsWithTheFinishedDocument();
    return failures;
}
