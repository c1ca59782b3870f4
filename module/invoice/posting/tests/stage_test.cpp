// How far a document is, and what that decides.
#include "module/core/plugins/services.h"
#include "module/core/session/login.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/posting/save/typed_document.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

static int timesAsked = 0;
static QString ChoosePath(TBasisClass&, TProgramNo, const QString&, TDataSet&, bool, TPathWish wish)
{
    timesAsked += !wish.silent;
    return "YOL";
}

// Whoever approves decides on what was confirmed, once, and as on something new.
static void ApprovalBeginsWithTheFinishedDocument()
{
    TSessionState state = NeededSession().State();
    state.DeskhubVarmi = true;
    TBasisClass approving(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
        NeededSession().Login());
    const SessionScope inForce(&approving);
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
    RegisterExport("IsAkis", "PathGoster", &ChoosePath);
    {
        TSampleDocument order(afSSip);
        TFaturaDocNumber number(&order.errors);
        TXQuery q;
        CHECK(order.Load("S00000000000001")
            && order.fat.Sip_IrsFat(
                afSFat, "A00000000000002", &number, QDate::currentDate().startOfDay(), {}, q, true));
    }
    CHECK(approvals().isEmpty() && !timesAsked);
    for (const char* number : {"A00000000000001", "A00000000000002"}) {
        TSampleDocument invoice;
        CHECK(invoice.Load(number));
        invoice.fat.FGnlKalemler.GetKalem(0)->STra_BF = invoice.fat.FGnlKalemler.GetKalem(0)->Yed_Bf = 200;
        CHECK(invoice.Save() || invoice.Tell());
    }
    CHECK(approvals() == "I 240,I 2400" && timesAsked == 2);
}

static QString StateOf(const TGnlFat& document)
{
    static const char* const stages[] = {"not stored", "unfinished", "finished"};
    static const char* const origins[] = {"", ", of orders", ", of waybills", ", of offers"};
    const Stage stage = StageOf(document);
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
        if (IsTransfer(kind)) {
            typed.fat.Ust.Cari = {};
            typed.fat.Ust.GirisCikisKod = {0, 0};
            typed.fat.FGnlKalemler.GetKalem(0)->Gir_Depo_Kodu = 2;
        }
        Is(kind, "typed", typed.fat, "not stored");
        {
            db::Transaction givenUp(Database());
            RewriteTypedDocument(typed.fat);
            Is(kind, "in the tables", typed.fat, "unfinished");
        }
        Is(kind, "rolled back", typed.fat, "not stored");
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
        CHECK(corrected.Save() || corrected.Tell());
        Is(kind, "corrected", corrected.fat, "finished");
        CHECK(corrected.fat.Iptal(nullptr, true, false, true, fiDefault) || corrected.Tell());
    }
}

// Each road makes a document of one that is finished; it is looked at as the next user opens it.
static void EveryRoad()
{
    struct Road {
        TAltFat from, to;
        const char* expected;
        std::function<bool(TGnlFat&, TFaturaDocNumber*)> convert;
    };
    const QDateTime today = QDate::currentDate().startOfDay();
    TGnlFatNo made = "M00000000000000", from = "S00000000000000";
    TXQuery q;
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
        from = IncBelgeNo15(from);
        source.Head(qPrintable(from));
        source.Line("STK-001", 3, 10);
        CHECK(source.Save() || source.Tell());
        TFaturaDocNumber number(&given.errors);
        CHECK((given.Load(qPrintable(from)) && road.convert(given.fat, &number)) || given.Tell());
        CHECK(opened.Load(qPrintable(made)));
        Is(road.to, "opened", opened.fat, road.expected);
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
        opened.fat.Prm.FAT_ALTM1_VARMI = opened.fat.Prm.FAT_ALTM1_HESAPLANSI = 'E';
        opened.fat.Ust.Cari.NAKLIYE_KATSAYISI = 3;
        TGnlKalem& line = *opened.fat.FGnlKalemler.GetKalem(0);
        line.ST_BRAGIR = 2;
        line.ST_NAKT = 1;
        opened.fat.ToplamOlustur(true, false, nullptr);
        CHECK(opened.fat.Ust.Fat_AltM[1] == (finished ? 0 : 60));
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    EveryKind();
    EveryRoad();
    FreightOfFirstEntry();
    ApprovalBeginsWithTheFinishedDocument();
    return failures;
}
