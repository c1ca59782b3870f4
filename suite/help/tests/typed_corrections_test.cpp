// Whoever puts a mistake right has the books of the document that was typed straight. corrections.txt beside this says
// what clerks get wrong, and what they type.
//
//     typed_corrections_test my.txt    types cases of one's own in that company, and tells what each leaves in the
//     books; with ALOUD=1 also what boxes said meanwhile
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/exports.h"
#include "module/invoice/params/params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "suite/companies/new_company.h"
#include "suite/help/tests/guide_reader.h"
#include <QFile>
#include <ranges>
#include <sys/wait.h>
#include <unistd.h>

// Types the cases of corrections.txt into the program's own windows and compares what they leave
// in the database. A case whose name begins with '-' is a detour: it has to end with the same
// books as the last case without the dash. Ways reads the cases, Share deals them out to three
// processes, Type plays one through a TGuideReader, and Books and TellChange read and compare the
// result. The database is set back before each case, so that none builds on another. With a file
// on the command line a single process types the cases from there.
static const TNewCompany kCompany{.ShortName = "ACME",
    .Title = "Acme Gıda Ticaret A.Ş.",
    .TaxNumber = "6490219552",
    .TaxOffice = "Kadıköy",
    .Address = "Bahariye Caddesi No: 7",
    .District = "Kadıköy",
    .City = "istanbul",
    .Phone = "0216 555 00 00",
    .Email = "bilgi@acme.example",
    .EDocumentSeries = "AC",
    .User = "ayşe",
    .Password = "gizli parola"};

namespace {
// One case. Each entry of typed is a line of the file split at its tabs: first the program, as
// "1/1", or the word "Giriş", then what is typed there.
struct TWay {
    QString name;
    QList<QStringList> typed;
};
}

// Without a name: what the company has before the first case.
static std::vector<TWay> Ways(const QString& name)
{
    QFile file(name);
    CHECK(file.open(QIODevice::ReadOnly));
    // The nameless way is there from the start, so back() has something to give for lines that
    // come before a name, and ways[0] exists even for an empty file.
    std::vector<TWay> ways(1);
    for (const QString& line : QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts))
        if (line.startsWith('\t'))
            ways.back().typed += line.mid(1).split('\t');
        else if (!line.startsWith('#'))
            ways.push_back({line, {}});
    return ways;
}

static void InSession(
    const db::TestDatabase& database, const QStringList& who, const std::function<void(TBasisClass&)>& work)
{
    TBasisClass* const session = InvoiceModule()->OpenSession(
        {.user = who.value(0), .password = who.value(1), .company = kCompany.ShortName}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        // The scope has to end before the session it points to is closed below.
        const SessionScope inForce(session);
        work(*session);
    }
    InvoiceModule()->ModulKapat(session);
}

// He confirms what he is asked, unless the case says otherwise. Behind "Giriş" somebody else types, whose name and
// password stand there.
static void Type(const db::TestDatabase& database, TBasisClass& session, const TWay& way, QStringList& faults)
{
    for (qsizetype i = 0; i < way.typed.size(); i++) {
        const QStringList& program = way.typed[i];
        // The rest of the way is typed in the session of the other, and the return ends this loop:
        // the first user does not get his turn again. A further "Giriş" goes one session deeper.
        if (program[0] == "Giriş")
            return InSession(database, program.value(1).split("{Enter}"), [&](TBasisClass& other) {
                Type(database, other, {way.name, way.typed.mid(i + 1)}, faults);
            });
        // It stands outside the try because the answers call back into it, and because its faults
        // are still read after an exception. A new one for each program keeps unread typing from
        // running into the next.
        TGuideReader reader;
        try {
            // In force before the program opens, as opening it may already ask something.
            const TPreparedAnswers answers(reader.Answers());
            InvoiceModule()->OpenModulProgram(
                session, program[0].section('/', 0, 0).toInt(), program[0].section('/', 1).toInt());
            ProcessMessages();
            reader.Type(program.value(1));
        } catch (const std::exception& error) {  // the cases behind it are typed all the same
            reader.Faults += error.what();
        }
        // Whatever asks now has been left unsaved by the case, and that is a fault. No to a box
        // with three buttons lets the window go without saving; other questions get a yes, so that
        // closing goes on.
        const TPreparedAnswers leaves({.Question = [&](const QString& text, int kind) {
            reader.Faults += "not saved: " + text.simplified();
            return kind == mkYesNoCancel ? mrNo : IsQuestion(kind) ? mrYes : mrOk;
        }});
        while (InvoiceModule()->CloseActiveModulForm(session))
            ProcessMessages();
        // The prefix is the one TGuideReader::Answer writes for a box that the case did not
        // answer; whoever changes the words there must change them here.
        if (!qEnvironmentVariableIsSet("ALOUD"))
            reader.Faults.removeIf([](const QString& fault) { return fault.startsWith("a box says"); });
        for (const QString& fault : reader.Faults)
            faults += program.join(' ') + ": " + fault;
    }
}

// Each row becomes one line of text that begins with the name of its book. concat_ws passes over
// nulls, so what nullif empties leaves no trace, and trim_scale makes 10.00 and 10 alike. It reads
// through the session in force.
static QStringList Books()
{
    static const char* const statements[] = {
        "select concat_ws(' ', 'account', cari_kod, tarih::date, 'due', vade_tarihi::date, trim_scale(borc - alacak),"
        " doviz_turu, trim_scale(doviz_tutar), nullif(plasiyer_kodu, '')) from tblcahar",
        "select concat_ws(' ', 'contract', baglanti_no, trim_scale(sum(pieces)), trim_scale(sum(owed))) from"
        " (select baglanti_no, sthar_gcmik as pieces, 0 as owed from tblsthar union all"
        " select baglanti_no, sthar_gcmik, sthar_bf from tblsipatra union all"
        " select baglanti_no, 0, borc - alacak from tblcahar) of_all where baglanti_no > 0 group by baglanti_no",
        "select concat_ws(' ', 'ledger', hes_kod, tarih::date, trim_scale(sum(case ba when '1' then tutar else -tutar"
        " end)), doviztip, trim_scale(sum(doviztut))) from tblmuhfis group by hes_kod, tarih, doviztip",
        "select concat_ws(' ', 'cash', ksmas_kod, tarih::date, trim_scale(sum(case io when 'G' then tutar else -tutar "
        "end)),"
        " trim_scale(sum(doviztut))) from tblkasa where gecerli = 'E' group by ksmas_kod, tarih",
        "select concat_ws(' ', 'transfer', karsiheskod, aciklama) from tblbnklogtra",
        "select concat_ws(' ', 'goods', sthar_ftirsip, stok_kodu, sthar_tarih::date, trim_scale(sthar_gcmik), 'free ' "
        "|| trim_scale(nullif(sthar_malfisk, 0)), 'at',"
        " trim_scale(sthar_bf), trim_scale(round(sthar_nf, 2)), sthar_dovtip, trim_scale(sthar_dovfiat), olcubr, "
        "'cost',"
        " trim_scale(sthar_iaf)) from tblsthar where sthar_ftirsip <> 'B'",  // what a supplier's waybill had said
                                                                             // before its invoice
        "select concat_ws(' ', 'invoice', ftirsip, cari_kodu, trim_scale(geneltoplam), trim_scale(doviztut),"
        " case ftirsip when '1' then 'of ' || substr(gib_fatirs_no, 4, 4) end) from tblfatuirs"
        " where ftirsip in ('1', '2')",
        "select concat_ws(' ', 'project', proje_kodu, hes_kod) from tblmuhfis where proje_kodu > '0'",
        "select concat_ws(' ', 'exempt', stok_kodu, i_yedek1, d.s_yedek2) from tblkalemdetay d join tblsthar l on"
        " l.inckeyno = refinckeyno and tablotipi = 1 where i_yedek1 > 0 and (sthar_kdv = 0 or sthar_malfisk > 0)",
        "select concat_ws(' ', 'taken for', ekalan, muh_kodu, stok_kodu) from tblsthar where muh_kodu <> ''",
        "select concat_ws(' ', 'stock', stok_kodu, trim_scale(top_giris_mik - top_cikis_mik), 'in ' ||"
        " nullif(depo_kodu, 0)) from tblstokph where depo_kodu <> 1 and top_giris_mik is distinct from top_cikis_mik",
        "select concat_ws(' ', 'lot', seri_no, gckod, trim_scale(sum(miktar))) from tblseritra where miktar <> 0"
        " group by seri_no, gckod, stra_inc",
        "select concat_ws(' ', 'ordered', stok_kodu, trim_scale(sthar_gcmik), trim_scale(firma_dovtut)) from "
        "tblsipatra",
        "select concat_ws(' ', 'buyer', cari_isim, vergi_dairesi, vergi_numarasi, tckimlikno, cari_adres) from"
        " tblmuhtelifcasabit"};
    QStringList books;
    for (const char* sql : statements) {
        const auto rows = NeededSession().Connection().run(sql);
        for (size_t row = 0; row < rows->rows(); row++)
            books += QString::fromUtf8(rows->text(row, 0).value_or(""));
    }
    // The statements name no order; sorted, the differences are printed in a steady one.
    books.sort();
    return books;
}

// Compares with regard to number but not to order, since removeOne strikes out one line for each
// that matches. From a, a, b to a, c it tells "without a", "without b" and "with c", and returns
// true.
static bool TellChange(const QString& name, QStringList from, const QStringList& to)
{
    QStringList other;
    for (const QString& line : to)
        if (!from.removeOne(line))
            other += line;
    for (const QString& line : from)
        std::printf("%s: without %s\n", qPrintable(name), qPrintable(line));
    for (const QString& line : other)
        std::printf("%s: with %s\n", qPrintable(name), qPrintable(line));
    return !from.isEmpty() || !other.isEmpty();
}

static constexpr int kPrograms = 3;  // which share the cases: one alone would type for ten minutes

// Each case goes with its detours.
static std::vector<TWay> Share(const std::vector<TWay>& ways, int program)
{
    // Every process has a company of its own, so each needs what is typed before the first case.
    std::vector<TWay> share{ways[0]};
    int cases = 0;
    for (const TWay& way : ways | std::views::drop(1)) {
        // A detour does not raise the count and so stays with its case, whose books it is compared
        // with. Cases 1, 4 and 7 go to program 1, cases 3 and 6 to program 0.
        cases += !way.name.startsWith('-');
        if (cases % kPrograms == program)
            share.push_back(way);
    }
    return share;
}

int main(int count, char** arguments)
{
    // Several processes write to the same output; by lines, their messages do not wait in a buffer
    // and get mixed up in pieces.
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);
    const bool own = count > 1;
    int program = 0;
    pid_t next = 0;  // each starts the one behind it, and waits for it
    // In the child fork gives 0 and the loop goes on with the next number; the parent leaves it
    // with the child's pid. So 0 starts 1, and 1 starts 2, whose next stays 0.
    while (!own && program + 1 < kPrograms && (next = fork()) == 0)
        program++;
    // Made after the fork, so that each process sets up its own.
    const db::TestDatabase database(db::Companies::Demo);
    CreateCompany(kCompany, database.login());
    std::vector<TWay> ways = Ways(SuiteFolder() + "help/tests/corrections.txt");
    if (own) {
        // The preparation from corrections.txt stays; of the user's file, what stands before its
        // first name is dropped.
        ways.resize(1);
        std::ranges::move(Ways(QString::fromLocal8Bit(arguments[1])) | std::views::drop(1), std::back_inserter(ways));
    } else {
        ways = Share(ways, program);
    }
    QStringList faults;
    const QStringList founder{kCompany.User, kCompany.Password};
    InSession(database, founder, [&](TBasisClass& session) { Type(database, session, ways[0], faults); });
    // Made after the preparation has been typed, which thereby belongs to what Undo goes back to.
    const db::TestCase company(database);
    InSession(database, founder, [&](TBasisClass& session) {
        QStringList straight;
        const QStringList before = Books();
        for (size_t i = 1; i < ways.size(); i++) {
            company.Undo();
            // Undo changes the database beneath an open session, so the parameters are renewed
            // here, lest a case work with those of the one before.
            RefreshFatParams(), ForgetParamQueries(), NeededSession().ParamDoldur();
            Type(database, session, ways[i], faults);
            const QStringList books = Books();
            // However many lines differ, a detour counts as one failure. For a case without the
            // dash, straight is set even when own is false; with own the change against before is
            // told, but not counted.
            if (ways[i].name.startsWith('-'))
                failures += TellChange(ways[i].name, straight, books);
            else if (straight = books; own)
                TellChange(ways[i].name, before, books);
            // The exchange empties the list, so that the next case does not report these again.
            for (const QString& fault : std::exchange(faults, {}))
                std::printf("%s: %s\n", qPrintable(ways[i].name), qPrintable(fault)), failures++;
        }
    });
    int end = 0;
    // Each process adds the result of the one behind it to its own: with 2 failures in program 2
    // and 1 in program 1, the latter ends with 3, and program 0 adds those. One that did not exit
    // by itself counts as 1.
    if (next > 0 && waitpid(next, &end, 0) == next)
        failures += WIFEXITED(end) ? WEXITSTATUS(end) : 1;
    return failures;
}
