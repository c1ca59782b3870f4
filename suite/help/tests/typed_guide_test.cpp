// What the guide says is true in a company of one's own: its examples, which stand beside its pages, are typed key by
// key into one that "Yeni şirket" has made, and the books are as they say. README.md tells how they are written.
#include "module/entry/exports.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/grid/custom_grid.h"
#include "suite/help/tests/guide_reader.h"
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QLocale>
#include <QTemporaryDir>
#include <map>

// As a shop's first weeks go, and its next January.
static const QStringList kPages{"ilk-sirket", "ilk-adimlar", "kartlar", "alis", "satis", "para", "acilis", "iade",
    "stok", "doviz", "cek", "e-fatura", "ay-sonu", "planlama", "yonetici", "siparis", "onay", "yurt-disi", "beden"};

namespace {
// A sentence of the page, the keys that bear it out and what they must change. Each entry of typed
// holds where to type and then the keys; the keys of expected are names from kBooks, or "Görünür"
// for texts that must be on the screen.
struct TExample {
    QString sentence;
    bool untrue = false;  // it is known, and waits for whoever mends it
    QList<QStringList> typed;
    std::map<QString, QString> expected;  // what changes, and what can be seen in the end
};
}

// Empty lines are dropped, but cells are not, so a leading tab survives for ExamplesOf. A file
// that can't be opened throws, and as main doesn't catch it, the whole run ends there.
static QStringList LinesOf(const QString& file)
{
    QFile read(SuiteFolder() + "../docs/kilavuz/" + file);
    if (!read.open(QIODevice::ReadOnly))
        throw std::runtime_error(qPrintable(file + ": " + read.errorString()));
    return QString::fromUtf8(read.readAll()).split('\n', Qt::SkipEmptyParts);
}

// A line that starts with text opens an example; a line that starts with a tab belongs to the one
// above it, so a sentence must come first. After the tab, a cell with a slash or one of the two
// special names is something to type, and other cells name an expectation. So "\t1/1\tA{Enter}"
// goes to typed and "\tCari\t120001 50" to expected.
static std::vector<TExample> ExamplesOf(const QString& page)
{
    std::vector<TExample> examples;
    for (const QString& line : LinesOf(page + ".txt")) {
        const QStringList cells = line.split('\t');
        if (line.startsWith('#'))
            continue;
        if (!cells[0].isEmpty())
            examples.push_back({.sentence = line});
        else if (cells.size() == 2 && cells[1] == "henüz")
            examples.back().untrue = true;
        else if (cells.value(1).contains('/') || cells.value(1) == "Yeni şirket" || cells.value(1) == "Giriş")
            examples.back().typed += cells.mid(1);
        else
            examples.back().expected[cells.value(1)] = cells.value(2);
    }
    return examples;
}

using TFigures = std::map<QString, double>;
// Each query gives a name and a figure per row, and grouping makes the name unique, which Read
// needs as it files figures by name. A book added here is compared after every example, also after
// those that don't mention it.
static const std::pair<const char*, const char*> kBooks[] = {
    {"Cari", "select cari_kod, sum(coalesce(borc, 0) - coalesce(alacak, 0)) from tblcahar group by 1"},
    {"Hesap", "select hes_kod, sum(case ba when '1' then tutar else -tutar end) from muhfis group by 1"},
    // of all warehouses, and what lies in others than the first
    {"Stok",
        "select stok_kodu || case depo_kodu when 0 then '' else ' (depo ' || depo_kodu || ')' end,"
        " sum(coalesce(top_giris_mik, 0) - coalesce(top_cikis_mik, 0)) from tblstokph where depo_kodu <> 1"
        " group by 1"}};

// Reads through the session in force, so a SessionScope has to stand around the call.
static TFigures Read(const char* sql)
{
    TFigures figures;
    const auto found = NeededSession().Connection().run(sql);
    for (size_t row = 0; row < found->rows(); row++)
        figures[QString::fromUtf8(*found->text(row, 0))] = QString::fromUtf8(*found->text(row, 1)).toDouble();
    return figures;
}

static QString Difference(TFigures now, const TFigures& before)
{
    for (const auto& [name, value] : before)
        now[name] -= value;
    QStringList changes;
    // Sums of doubles seldom cancel out exactly, so a remainder up to 0.0001 counts as no change.
    for (const auto& [name, change] : now)
        if (std::abs(change) > 0.0001)
            changes += name + ' '
                + QLocale(QLocale::Turkish)
                      .toString(std::round(change * 10000) / 10000, 'f', QLocale::FloatingPointShortest);
    return changes.join(", ");
}

// Some windows fill in the background.
static void ExpectToSee(const QStringList& expected, QStringList& faults)
{
    if (!Screen().ActiveForm()) {
        faults += "no window is open";
        return;
    }
    // Reads the window anew at each call and gives the first text that isn't there yet, or the end
    // when all are.
    const auto hidden = [&] {
        const QString seen = TGuideReader::VisibleText(*Screen().ActiveForm());
        return std::ranges::find_if(expected, [&](const QString& text) { return !seen.contains(text); });
    };
    // The limit turns a text that never appears into a fault instead of an endless wait.
    for (int i = 0; i < 100 && hidden() != expected.end(); i++)
        if (!ProcessMessages())
            WaitMessage(100);
    if (const auto text = hidden(); text != expected.end())
        faults += '"' + *text + "\" can't be seen in \"" + Screen().ActiveForm()->Caption()
            + "\": " + TGuideReader::VisibleText(*Screen().ActiveForm());
}

// Both outlive the single example: the pages work on in the same company, so an example may rely
// on what earlier ones have saved. The session is null until the first "Yeni şirket".
static TBasisClass* session = nullptr;
static QString company;

// What still asks was not saved.
static void CloseWindows(QStringList& faults)
{
    // A box at this point is a fault, but it is answered all the same, so that the loop below can
    // go on. Where cancelling is offered the answer is no, since cancelling would keep the window
    // open.
    const TPreparedAnswers leaves({.Question = [&](const QString& text, int kind) {
        faults += "in the end a box says \"" + text.simplified() + '"';
        return kind == mkYesNoCancel ? mrNo : IsQuestion(kind) ? mrYes : mrOk;
    }});
    while (InvoiceModule()->CloseActiveModulForm(*session))
        ProcessMessages();
}

// Name and password of somebody else, who types from here on.
static void LogIn(const QStringList& who, const db::TestDatabase& database)
{
    // The old session ends here, so the caller must have closed its windows and let go of its
    // SessionScope before. The keys "ALI{Enter}abc" arrive as the list ALI, abc; without a second
    // entry the password is empty.
    InvoiceModule()->ModulKapat(session);
    session = InvoiceModule()->OpenSession(
        {.user = who.value(0), .password = who.value(1), .company = company}, &database.login());
    InvoiceModule()->InitDll(*session);
}

// Takes the figures, types, looks at the screen, closes the windows and takes the figures again.
// What goes wrong on the way is gathered in reader.Faults, and only the end decides whether that
// counts as a failure.
static void TypeExample(const QString& page, const TExample& example, const db::TestDatabase& database)
{
    TGuideReader reader;
    const TPreparedAnswers answers(reader.Answers());
    std::optional<SessionScope> inForce;
    std::map<QString, TFigures> before;
    if (session)
        inForce.emplace(session);
    // Without a session there is nothing to read, and before stays empty. The example that makes
    // the company is then measured from zero.
    if (session)
        for (const auto& [name, sql] : kBooks)
            before[name] = Read(sql);
    try {
        for (const QStringList& program : example.typed) {
            if (program[0] == "Yeni şirket") {
                // The keys are handed over before the call, because it comes back only with its
                // result and nothing could be typed in between.
                reader.Expect(program.value(1));
                const auto make =
                    GetModuleDLLProc<std::optional<TLoginRequest>(const db::Login&, const TLoginRequest&)>(
                        "Sirket", "YeniSirket");
                const auto own = make(database.login(), {});
                if (!own)
                    throw std::runtime_error("no company was made");
                company = own->company;
                session = InvoiceModule()->OpenSession(*own, &database.login());
                InvoiceModule()->InitDll(*session);
                inForce.emplace(session);
            } else if (program[0] == "Giriş") {
                // The order matters: the windows belong to the old session, and the scope must not
                // point to it once LogIn has closed it. The company stays the same, so the figures
                // taken before still compare.
                CloseWindows(reader.Faults);
                inForce.reset();
                LogIn(program.value(1).split("{Enter}"), database);
                inForce.emplace(session);
            } else {
                // "1/1" opens program 1 of module 1.
                InvoiceModule()->OpenModulProgram(
                    *session, program[0].section('/', 0, 0).toInt(), program[0].section('/', 1).toInt());
                ProcessMessages();
                reader.Type(program.value(1));
            }
        }
        // Has to come before the windows are closed, as it reads the active one.
        if (const auto seen = example.expected.find("Görünür"); seen != example.expected.end())
            ExpectToSee(seen->second.split(", "), reader.Faults);
        CloseWindows(reader.Faults);
        for (const auto& [name, sql] : kBooks) {
            const auto expected = example.expected.find(name);
            // A book that the example doesn't name is wanted unchanged, so a side effect on it is
            // a fault too.
            const QString changed = Difference(Read(sql), before[name]),
                          wanted = expected == example.expected.end() ? QString() : expected->second;
            if (changed != wanted)
                reader.Faults += QString(name) + ": " + changed + " instead of " + wanted;
        }
    } catch (const std::exception& error) {
        // The exception may have left windows open, which would get the next example's keys.
        reader.Faults += error.what();
        if (session)
            CloseWindows(reader.Faults);
    }
    // An example passes without faults, or with faults when it is marked "henüz". A marked one
    // without faults fails, so the mark can't outlast its reason.
    if (reader.Faults.isEmpty() != example.untrue)
        return;
    failures++;
    std::printf("%s.md: \"%s\"\n", qPrintable(page), qPrintable(example.sentence));
    if (example.untrue)
        std::puts("  is true by now: take the \"henüz\" away");
    for (const QString& fault : reader.Faults)
        std::printf("  %s\n", qPrintable(fault));
}

// Leaves the words a reader sees: "[Cari](kartlar.md) **kart**" becomes "Cari kart", which a
// sentence in the examples can match.
static QString PlainText(QString text)
{
    static const QRegularExpression link("\\]\\([^)]*\\)");
    return text.remove(link).remove(QRegularExpression("[*`\\[]"));
}

// From the login, by the page of first steps, to the first invoice on paper.
static int KeysToFirstInvoice()
{
    // A name in braces is one key and any other character is one, so "12{Enter}" counts as three.
    static const QRegularExpression key("\\{[^}]+\\}|[^{]");
    int keys = 1;  // Alt+Y opens the company
    for (const char* page : {"ilk-sirket", "ilk-adimlar"})
        for (const TExample& example : ExamplesOf(page))
            for (const QStringList& program : example.typed) {
                for (auto found = key.globalMatch(program.value(1)); found.hasNext(); found.next())
                    keys++;
                // The invoice's own keys are already in the sum here; the examples after it don't
                // count.
                if (program[0] == "1/1")
                    return keys + 2;
                if (program[0] != "Yeni şirket")
                    keys += 3;  // Tab and Enter open a step, Esc leaves it
            }
    return keys;
}

int main()
{
    // Without a buffer, what was printed before a crash is still seen.
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database(db::Companies::Demo);
    const QTemporaryDir machine;  // where the folder lies that plays the tax authority
    qputenv("KORVAN_DATA", machine.path().toUtf8());
    const QDir guide(SuiteFolder() + "../docs/kilavuz");
    // A page with examples must be in kPages, or nobody would type them. A text file without a
    // page beside it is let through.
    for (const QString& file : guide.entryList({"*.txt"}))
        CHECK(kPages.contains(file.chopped(4)) || !guide.exists(file.chopped(4) + ".md"));
    for (const QString& page : kPages) {
        QElapsedTimer time;
        time.start();
        // Line breaks stay in the text, so a sentence must stand on one line of the page to be
        // found.
        const QString text = PlainText(LinesOf(page + ".md").join('\n'));
        for (const TExample& example : ExamplesOf(page)) {
            if (!text.contains(example.sentence))
                std::printf("%s.md doesn't say \"%s\"\n", qPrintable(page), qPrintable(example.sentence)), failures++;
            // Typed even if the page lacks the sentence, since later examples may need its
            // entries.
            TypeExample(page, example, database);
        }
        std::printf("%s: %lld ms\n", qPrintable(page), time.elapsed());
    }
    if (session)
        InvoiceModule()->ModulKapat(session);
    std::printf("%d keys to the first invoice\n", KeysToFirstInvoice());
    CHECK(KeysToFirstInvoice() <= 260);
    return failures;
}
