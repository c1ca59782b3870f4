// Two users at one invoice, in every order of their steps, and a server that goes away: the books agree whatever
// happens, and the user reads what is true.
#include "module/core/settings/special_params.h"
#include "module/entry/exports.h"
#include "module/invoice/form/tests/form_clerk.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/database/tests/cut_connections.h"
#include "platform/ui/questions.h"
#include <QProcess>

// Plays two clerks, each with its own session and form, against one test database and compares
// what the tables hold with what the clerks were shown. A scenario takes a fresh number from
// TUsers, drives its forms step by step, reads the result with Stored, and in the larger scenarios
// also asks Disagreements whether the books still match. The box handlers set up in main fill this
// list, so a scenario clears it just before the step whose words it wants to judge. Started with
// four arguments, the same program is one of the many writers that ManyPrograms launches.
static QStringList told;  // by boxes

// What disagrees among headers, lines, stock totals, accounts and journal.
static QString Disagreements()
{
    // An empty answer means agreement: a subquery that finds nothing yields null, and concat_ws
    // skips nulls. Accounts, balance and journal are held against "booked", the total of the sales
    // invoices whose update_kodu is null, so an open invoice must not have reached them. The stock
    // has no such condition: it must follow the lines of open invoices too.
    return Value(R"(select concat_ws(', ',
        (select 'lines without a header' from sthar l where sthar_ftirsip='1'
            and not exists (select from fatuirs where ftirsip='1' and fatirs_no=l.fisno) limit 1),
        (select 'header and lines of '||fatirs_no from fatuirs h where ftirsip='1' and update_kodu is null and bruttutar
            is distinct from (select sum(sthar_gcmik*sthar_bf) from sthar where sthar_ftirsip='1' and fisno=h.fatirs_no) limit 1),
        (select 'a header without lines' from fatuirs h where not exists (select from sthar where fisno=h.fatirs_no) limit 1),
        (select 'the account' where booked <> (select coalesce(sum(borc-alacak),0) from cahar)),
        (select 'the balance' where booked <> (select cm_borct-cm_alact from casabit where cari_kod='120001')),
        (select 'the journal' where booked <> (select coalesce(-sum(tutar),0) from muhagec where kayittipi in (1,2) and heskod like '120%')),
        (select 'the stock' where (select coalesce(sum(top_cikis_mik),0) from tblstokph where depo_kodu=0)
            <> (select coalesce(sum(sthar_gcmik),0) from sthar where sthar_gckod='C')))
        from (select coalesce(sum(geneltoplam),0) booked from fatuirs where ftirsip='1' and update_kodu is null) invoices)");
}

static QString Stored(int number)  // "3 open", "2 saved" or "none"
{
    // The number is padded to the 15 digits of the key, so 7 is looked up as 000000000000007. The
    // kind of document is not asked for, which works as long as no two kinds share a number here.
    return Value(QString("select (select count(*) from sthar where fisno=fatirs_no)||case update_kodu when 'Y' then "
                         "' open' else ' saved' end from fatuirs where fatirs_no='%1'")
                     .arg(number, 15, 10, QChar('0')));
}

struct TUsers {
    TBasisClass &first, &second;
    // The last number handed out. Scenarios increment it before use, so that one does not stumble
    // over what another left behind.
    int number = 0;
};

// The first has the invoice open; a set bit of "turns" is a step of the second.
static void Interleave(TUsers& users, bool saved, std::vector<Step> ofFirst, std::vector<Step> ofSecond, unsigned turns)
{
    // The step lists come by value because the loop eats them up. "turns" is read from its lowest
    // bit and needs as many set bits as the second has steps, all within the total count of steps;
    // otherwise front() would be called on an empty list. With two and three steps, 21 (binary
    // 10101) plays B A B A B and 7 plays B B B A A.
    const int number = ++users.number;
    TFormClerk first(users.first, number), second(users.second, number);
    first.Begin();
    if (saved) {
        first.Do(Step::Confirm);
        first.Do(Step::Open);
    }
    QString story = saved ? "saved:" : "typed:";
    for (; !ofFirst.empty() || !ofSecond.empty(); turns >>= 1) {
        std::vector<Step>& steps = turns & 1 ? ofSecond : ofFirst;
        const Step step = steps.front();
        steps.erase(steps.begin());
        const QString before = Stored(number);
        (turns & 1 ? second : first).Do(step);
        story += QString(" %1 %2").arg(turns & 1 ? "B" : "A").arg(int(step));
        // Every step adds two spaces to the story, so a count of 2 marks the very first one. If
        // that is a change by the first user to an unsaved invoice, it has to show in the
        // database; a refusal would leave the books in agreement and go unnoticed.
        const bool alone = story.count(' ') == 2 && !saved && step != Step::Open;  // nothing stands in its way
        if (const QString fault = Disagreements(); !fault.isEmpty() || (alone && Stored(number) == before)) {
            std::printf("%s: %s; %s\n", qPrintable(story), qPrintable(fault), qPrintable(Stored(number)));
            std::exit(1);  // the next ones would only repeat it
        }
    }
    CloseAll();
}

static void EveryOrder(TUsers& users)
{
    for (unsigned turns = 0; turns < 32; turns++) {
        // Three of the five turns belong to the second user, which leaves 10 orders.
        if (std::popcount(turns) != 3)
            continue;
        // Each bit of the choice settles one step: 1 and 2 are the first user's change and end, 4
        // and 8 the second's. Choice 9 makes the first delete a line and confirm, while the second
        // adds a line and deletes the invoice.
        for (int choice = 0; choice < 16; choice++) {
            const auto change = [&](int bit) { return choice & bit ? Step::DeleteLine : Step::AddLine; };
            const auto end = [&](int bit) { return choice & bit ? Step::Delete : Step::Confirm; };
            Interleave(users, false, {change(1), end(2)}, {Step::Open, change(4), end(8)}, turns);
            // Passes for choices 1, 3, 9 and 11: the first deletes a line, the second adds one,
            // and all four pairs of endings are still played. That makes 40 runs beside the 160
            // with a typed invoice.
            if ((choice & 5) == 1)  // a saved invoice changes in memory: one pair of changes stands for all
                Interleave(users, true, {change(1), end(2)}, {Step::Open, change(4), end(8)}, turns);
        }
    }
}

// The same number, customer and count of writes, but another invoice.
static void NumberUsedAgain(TUsers& users)
{
    const int number = ++users.number;
    TFormClerk first(users.first, number), second(users.second, number);
    first.Begin();
    told.clear();
    second.Do(Step::Open);
    CHECK(told.size() == 1 && told[0].contains(NeededSession().State().KorvanUserName));  // whose it is
    // The second still has the deleted invoice on his form while the first types a new one under
    // its number. A check of number, customer and write count alone would take the two for the
    // same and let the second's line into the wrong invoice.
    first.Do(Step::Delete);
    first.Begin();
    told.clear();
    second.Do(Step::AddLine);
    CHECK(Stored(number) == "2 open" && told.join(' ').contains("başka bir kullanıcı"));
    first.Do(Step::Confirm);
    CHECK(Stored(number) == "2 saved");
    CloseAll();
}

// Both have the same paper of a supplier in hand. Sales get the next number; this one would be there twice.
static void OnePaperAtTwoDesks(TUsers& users)
{
    const int number = ++users.number;
    TFormClerk first(users.first, number, afAFat), second(users.second, number, afAFat);
    // Both must open the number before either writes a line, so that each form believes it is
    // unused. The first line then claims it, and the second desk has to be refused.
    first.Do(Step::Open);
    second.Do(Step::Open);
    first.Do(Step::AddLine);
    told.clear();
    second.Do(Step::AddLine);
    CHECK(told.join(' ').contains("numarası başka bir belgede kullanılmış"));
    // A second header under this number would make string_agg return it twice.
    Expect("purchases", "select string_agg(fatirs_no, ' ') from fatuirs where ftirsip = '2'",
        QString::number(number).rightJustified(15, '0'));
    CHECK(Stored(number) == "1 open");
    first.Do(Step::Delete);
    CloseAll();
}

// The number that "new" proposes is taken, and its series does not know yet.
static void NewLoadsNothing(TUsers& users)
{
    const int number = ++users.number;
    TFormClerk first(users.first, number), second(users.second, number - 1);
    first.Begin();
    // Sets the series one behind: if the first user holds 3, the table says 2 and the next
    // proposal would be 3 again. The second user must end up with 4, and the invoice 3 must keep
    // its two lines.
    NeededSession().Connection().run("update tblfatuno set numara=lpad($1,15,'0')", {std::to_string(number - 1)});
    second.Do(Step::Open);  // a saved one, whose customer is fixed
    second.Turn(second.form->UstTS);
    told.clear();
    second.Navigate(naInsert);
    CHECK(second.form->GnlFat->IsYeni() && second.form->ActiveControl() == second.form->CariKod);
    second.FillHeader();
    second.Do(Step::AddLine);
    second.Do(Step::Confirm);
    // The increment also books the number that the new invoice received, so the next scenario
    // starts after it.
    if (Stored(number) != "2 open" || Stored(++users.number) != "1 saved")
        std::printf("new: %s; %s\n", qPrintable(Stored(users.number)), qPrintable(told.join('|'))), failures++;
    CloseAll();
}

// He has opened it before it was locked.
static void LockedMeanwhile(TUsers& users)
{
    const int number = ++users.number;
    TFormClerk clerk(users.second, number);
    clerk.Begin();
    // The invoice is saved with two lines and opened again; the third line then waits in the form
    // until the next Confirm. That is why the refused save still finds "2 saved", and the one
    // after the lock is gone finds "3 saved" without typing the line again.
    for (const Step step : {Step::Confirm, Step::Open, Step::AddLine})
        clerk.Do(step);
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("insert into tbllockeddatamas (modul_no, program_no, keydata) select 1, 1,"
                 " fatirs_no || '#$$#' || cari_kodu from fatuirs where fatirs_no = lpad($1, 15, '0')",
        {std::to_string(number)});
    told.clear();
    clerk.Do(Step::Confirm);
    CHECK(Stored(number) == "2 saved" && told.join(' ').contains("Bu kayıt kilitli"));
    database.run("delete from tbllockeddatamas");
    clerk.Do(Step::Confirm);
    CHECK(Stored(number) == "3 saved");
    CloseAll();
}

// Eight programs, each a process, press F8 and save an invoice, again and again.
constexpr int kPrograms = 8, kInvoicesEach = 6;

static void TypeNewInvoices(TBasisClass& session)
{
    for (int round = 0; round < kInvoicesEach; round++) {
        // The clerk gets 0 because the number is not his to choose: the program gives one on
        // naInsert, and it is read back from the document below.
        TFormClerk clerk(session, 0);
        clerk.OpenForm();
        clerk.Navigate(naInsert);  // F8
        CHECK(clerk.form->GnlFat->IsYeni() && !clerk.form->KalemSayisi());
        clerk.FillHeader();
        clerk.Type("STK-001\n1\n100\n\n");
        const QString number = clerk.form->GnlFat->Ust.FatIrs_No;
        clerk.Do(Step::Confirm);
        if (Stored(number.toInt()) != "1 saved")
            std::printf(
                "%s: %s; %s\n", qPrintable(number), qPrintable(Stored(number.toInt())), qPrintable(told.join('|'))),
                failures++;
        told.clear();
        CloseAll();
    }
}

static void ManyPrograms(const db::Login& login)
{
    const QString count = "select count(*)::text from fatuirs where update_kodu is null and geneltoplam=120";
    // Counted beforehand, since earlier scenarios may have left invoices with the same total. A
    // line of 1 at 100 comes to 120, and 8 programs with 6 invoices each must add exactly 48.
    const int before = Value(count).toInt();
    std::array<QProcess, kPrograms> programs;
    // All are started before the first is waited for, otherwise they would run one after another
    // and never compete for a number.
    for (QProcess& program : programs) {
        program.setProcessChannelMode(QProcess::ForwardedChannels);
        program.start(
            "/proc/self/exe", {login.host.c_str(), login.database.c_str(), login.user.c_str(), login.company.c_str()});
    }
    for (QProcess& program : programs)
        CHECK(program.waitForFinished(-1) && program.exitStatus() == QProcess::NormalExit && !program.exitCode());
    CHECK(Value(count).toInt() == before + kPrograms * kInvoicesEach && Disagreements().isEmpty());
}

// ---- The server goes away

static bool Read(const QString& words)
{
    return told.join(' ').contains(words)
        || std::ranges::any_of(OpenForms(), [&](TGnlFatFrm* form) { return form->UstSB->Panel(5).contains(words); });
}

// At each call of the step in turn: it is refused, or never arrives, or its answer is lost.
static void TrueWords(TUsers& users, Step step, const QString& done, const QString& words)
{
    for (void (*trouble)() : {(void (*)()) nullptr, CutConnections<SHUT_RDWR>, CutConnections<SHUT_RD>}) {
        std::optional<TFormClerk> clerk;
        // The number of calls is found on the way: as long as the trouble was reached, one more
        // round is added. If a step needs 3 calls and breaks off at the troubled one, rounds 1 to
        // 3 raise the limit to 4, and round 4 runs undisturbed and ends the loop.
        for (int call = 1, calls = 1; call <= calls; call++) {
            if (!clerk) {
                CloseAll();
                clerk.emplace(users.first, ++users.number);
                clerk->Begin();
            }
            clerk->Turn(step == Step::Confirm ? clerk->form->KayitTS : clerk->form->UstTS);
            told.clear();
            {
                // Lives only in this block, so that the trouble is over before the checks below
                // ask the server themselves.
                const db::ServerCalls troubled(call, trouble);
                try {
                    clerk->Do(step);
                } catch (const std::exception& error) {  // on the screen a box shows it
                    told += error.what();
                }
                calls = std::max(calls, int(troubled.texts.size()) + (int(troubled.texts.size()) >= call));
            }
            Settle();
            // The database decides whether the step was done, not the form. With a lost answer it
            // may have been, and then the user must read the words of success; if it was not, he
            // must not read them but must be told something.
            const bool isDone = Stored(users.number) == done;
            if (Read(words) != isDone || (!isDone && told.isEmpty()) || !Disagreements().isEmpty())
                std::printf("call %d: %s, and the user read '%s'\n", call, qPrintable(Stored(users.number)),
                    qPrintable(told.join('|'))),
                    failures++;
            // A finished invoice cannot serve again. After a failure the same form is kept, so the
            // next round also shows that the user can repeat the step from there.
            if (isDone)
                clerk.reset();
        }
    }
    CloseAll();
}

int main(int argc, char** argv)
{
    std::setbuf(stdout, nullptr);
    const bool oneOfMany = argc == 5;
    std::optional<db::TestDatabase> database;
    // Only the program started by hand creates a database; its children log in to that one with
    // the arguments they are given.
    const db::Login login = oneOfMany
        ? db::Login{.host = argv[1], .database = argv[2], .user = argv[3], .company = argv[4]}
        : database.emplace().login();
    TBasisClass* first = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &login);
    TBasisClass* second = InvoiceModule()->OpenSession({.user = "memur", .password = "memur"}, &login);
    const auto readList = [](TForm& form) {
        auto* list = dynamic_cast<TErrorListForm*>(&form);
        if (list) {
            told += list->memAciklama->Text();
            list->TamamBtn->Click();
        }
        return list != nullptr;
    };
    const auto agree = [](const QString& text, int kind) {
        // Questions are agreed to and not recorded, so "told" holds only messages and the texts of
        // error lists.
        if (!IsQuestion(kind))
            told += text;
        return IsQuestion(kind) ? mrYes : mrOk;
    };
    const TPreparedAnswers answers({.Form = readList, .Question = agree});
    // The children write no settings: they find those of their parent in the shared database.
    for (TBasisClass* session : oneOfMany ? std::vector<TBasisClass*>() : std::vector{first, second}) {
        const SessionScope inForce(session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
    }
    // Declared in the condition, the scope covers both branches and ends before the sessions are
    // closed.
    if (const SessionScope inForce(first); oneOfMany)
        TypeNewInvoices(*first);
    else {
        TUsers users{*first, *second};
        NumberUsedAgain(users);
        OnePaperAtTwoDesks(users);
        NewLoadsNothing(users);
        LockedMeanwhile(users);
        EveryOrder(users);
        TrueWords(users, Step::Confirm, "2 saved", "numaralı belge kaydedildi");
        TrueWords(users, Step::Delete, "none", "numaralı belge silindi");
        ManyPrograms(login);
    }
    InvoiceModule()->ModulKapat(second);
    InvoiceModule()->ModulKapat(first);
    return failures;
}
