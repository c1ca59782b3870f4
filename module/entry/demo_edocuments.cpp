/*
 * Takes the two demo companies through one whole exchange of e-documents and notes in
 * korvan.schema_files how far it came. After a login, the session of the other company is opened,
 * the pair is put into a fixed order and the ordinary demo documents come first. Then the number
 * rows of each company are set aside, two traders enter, send, transfer and answer in turn, and
 * the numbers are put back whether that succeeds or raises. An application lock and the noted
 * steps keep a second program out and let an interrupted run go on.
 */
#include "module/entry/demo_edocuments.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/entry/demo_documents.h"
#include "module/entry/demo_steps.h"
#include "module/entry/demo_trader.h"
#include "platform/database/app_lock.h"

static bool AreEDocumentsMade()
{
    return Database().run("select 1 from korvan.schema_files where (company, file) = ('demo', 'edocuments')")->rows()
        > 0;
}

// One row is enough for a no: an e-invoice, an e-archive invoice, or an invoice numbered like DMF
// or ORA, from the prefixes given to the traders and the series letters of the sales.
static bool MayBegin(TBasisClass& company)
{
    const SessionScope inForce(&company);
    return !Database()
                .run("select 1 from tblefatura union all select 1 from tblearsiv union all select 1 from tblfatuirs "
                     "where ftirsip in ('1', '3') and fatirs_no ~ '^(DM|OR)[FIA]' limit 1")
                ->rows();
}

// Whoever types the next document goes on with the company's ordinary numbers, not with a series of e-documents. Until
// then these stand beside the steps: "edocuments numbers [{"tip": "1", "numara": ...}]".
static const std::string kKeptNumbers = "edocuments numbers ";

// All rows become one JSON array behind the prefix. An empty table gives "[]" and not null, so
// that a row is kept even then and giving back empties the table again.
static void KeepNumbers(TBasisClass& company)
{
    const SessionScope inForce(&company);
    Database().run(
        "insert into korvan.schema_files select $1, $2 || coalesce(jsonb_agg(n)::text, '[]') from tblfatuno n "
        "on conflict do nothing",  // a start may have ended right after it
        {company.Login().company, kKeptNumbers});
}

static void GiveNumbersBack(TBasisClass& company)
{
    const SessionScope inForce(&company);
    DoWhole("done", [&] {
        const auto kept = Database().run("select substr(file, length($2) + 1) from korvan.schema_files where "
                                         "company = $1 and starts_with(file, $2)",
            {company.Login().company, kKeptNumbers});
        // Nothing was set aside, as when the run was not allowed to begin. The delete below would
        // then cost the company its own numbers.
        if (!kept->rows())
            return;
        Database().run("delete from tblfatuno");
        Database().run("insert into tblfatuno select * from jsonb_populate_recordset(null::tblfatuno, $1::jsonb)",
            {std::string(*kept->text(0, 0))});
    });
}

// Each company is the buyer of the other, so a stage ends for both before the next one begins:
// nothing can be received, or answered, that the other has not sent.
static void MakeEDocuments(TBasisClass& demo, TBasisClass& partner)
{
    TDemoTrader both[] = {{demo, "DM"}, {partner, "OR"}};
    for (TDemoTrader& company : both)
        company.Enter();
    for (TDemoTrader& company : both)
        company.Send();
    for (TDemoTrader& company : both)
        company.Transfer("received");
    both[0].Answer(both[1]);
    both[1].Answer(both[0]);
    both[0].Transfer("answers");
    both[1].Transfer("answers");
    // The second company transferred after the first, so what it sent back meanwhile needs one
    // more round here.
    both[0].Transfer("system responses");
    for (TDemoTrader& company : both)
        company.SendLate();
    for (const TDemoTrader& company : both)
        company.SetBack(both);
}

bool AddDemoEDocuments(TBasisClass& demo, TBasisClass& partner)
{
    const SessionScope inDemo(&demo);
    const db::AppLock alone(Database(), "demo edocuments", std::try_to_lock);
    // Asked under the lock, since another program may have finished just before it was taken.
    if (!alone.Held() || AreEDocumentsMade())
        return false;
    const auto close = [&] {
        GiveNumbersBack(demo);
        GiveNumbersBack(partner);
        Database().run("insert into korvan.schema_files values ('demo', 'edocuments')");
    };
    // A run that was cut short has left documents, for which MayBegin would say no; the noted step
    // lets it go on.
    const bool begun = IsDemoStepDone("begun"), free = begun || (MayBegin(demo) && MayBegin(partner));
    if (free)
        try {
            if (!begun) {
                // Numbers are kept before "begun" is noted, so a noted start always has them to
                // give back.
                KeepNumbers(partner);
                KeepNumbers(demo);
                NoteDemoStep("begun");
            }
            MakeEDocuments(demo, partner);
        } catch (const std::exception&) {  // its reason may stay: the user is told once, not at each start
            close();
            throw;
        }
    // Also reached when the companies were not free: the row then spares later calls the question.
    close();
    return free;
}

void AddDemoEDocuments()
{
    TBasisClass& own = NeededSession();
    const bool demo = own.Login().company == "demo";
    if ((!demo && own.Login().company != "ortak") || own.Branch() != 0)
        return;
    db::Login other = own.Login();
    other.company = demo ? "ortak" : "demo";
    if (!Database().run("select 1 from korvan.schema_files where company = $1 limit 1", {other.company})->rows()
        || AreEDocumentsMade())
        return;
    const auto partner = LogInAs(1, 0, other);
    // The demo company comes first whichever of the two was logged in to, so each keeps its prefix
    // when a run is resumed from the other side.
    TBasisClass &first = demo ? own : *partner, &second = demo ? *partner : own;
    {
        const SessionScope inForce(&first);
        AddDemoDocuments();  // it finds no place in a company that has documents
    }
    AddDemoEDocuments(first, second);
}
