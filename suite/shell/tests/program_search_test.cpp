// What people type, and the program that Enter then opens: also where the guide tells them what to type.
#include "platform/base/check.h"
#include "platform/system/paths.h"
#include "suite/shell/program_search.h"
#include <QDir>
#include <QFile>
#include <QRegularExpression>

// "**F4**, [`müşteri`](5/2)"
static void TheGuideFindsItsPrograms(const TProgramSearch& search)
{
    const QDir folder(SuiteFolder() + "../docs/kilavuz");
    for (const QString& name : folder.entryList({"*.md"})) {
        QFile page(folder.filePath(name));
        CHECK(page.open(QIODevice::ReadOnly));
        // The first group is what to type, the second the number it has to open: for the sample
        // above "müşteri" and "5/2". The pattern is static, so it is compiled once for the whole
        // guide.
        static const QRegularExpression step(R"(\[`([^`]+)`\]\((\d+/\d+)\))");
        for (const auto& found : step.globalMatch(QString::fromUtf8(page.readAll()))) {
            // The list of recent programs is empty, since the guide has to hold for somebody who
            // has not opened anything yet. Where nothing is found, opens stays empty and differs
            // from the captured number, which has at least a digit on each side.
            const auto programs = search.Find(found.captured(1), {});
            const QString opens = programs.empty() ? QString() : NumberOf(*programs[0].program);
            if (opens != found.captured(2))
                std::printf("%s: %s opens %s, not %s\n", qPrintable(name), qPrintable(found.captured(1)),
                    qPrintable(opens), qPrintable(found.captured(2))),
                    failures++;
        }
    }
}

int main()
{
    // The results of the search point into this vector, as the comparison with &programs[0] below
    // shows, so it has to outlive them and must not change meanwhile.
    const std::vector<TProgramInfo> programs = InvoiceModule()->Programs();
    const TProgramSearch search(programs);
    const struct {
        const char *typed, *opens, *recent;
    } cases[] = {
        {"müşteri", "5/2", ""},
        {"MUSTERI", "5/2", ""},
        {"müşteriler", "5/2", ""},
        {"tedarikçi", "5/2", ""},
        {"cari kart", "5/2", "5/9"},
        {"ürün", "4/16", ""},
        {"ekstre", "5/9", ""},
        {"müşterinin ekstresi", "5/9", ""},
        {"banka", "37/9", ""},
        {"banka hesabı", "37/9", ""},
        {"iban", "37/9", ""},
        {"kasa", "6/1", ""},
        {"tahsilat", "6/15", ""},
        {"iade", "1/1", ""},
        {"müşteriden iade", "1/2", ""},
        {"satış", "1/1", ""},
        {"satış faturası", "1/1", "1/10 1/962"},  // a name typed whole wins over what was opened last
        {"satis fat", "1/10", "1/10"},
        {"satış f", "1/1", ""},
        {"satış f", "1/1", "4/994"},  // the menu's name, though people call the price lists "satış fiyatı"
        {"alış f", "1/2", "4/994"},
        {"satış fi", "4/994", ""},
        {"müş", "5/2", ""},
        {"fatura satış", "1/1", ""},
        {"efatura kes", "1/80", ""},
        {"e-fatura kes", "1/80", ""},
        {"eft", "37/13", ""},
        {"döviz kuru", "18/2", ""},
        {"IRSALIYE", "1/3", ""},
        {"ırsalıye", "1/3", ""},
        {"1/9", "1/9", "1/99"},
        {"fatura listesini", "1/24", ""},
        {"yedek", "1/964", ""},
        {"devir", "11/990", ""},
        {"dizayn", "1/963", ""},
        {"şirket", "22/991", ""},
        {"zürafa", "", ""},
    };
    for (const auto& [typed, opens, recent] : cases) {
        // SkipEmptyParts makes an empty column an empty list; without it the list would hold one
        // empty number.
        const auto found = search.Find(typed, QString(recent).split(' ', Qt::SkipEmptyParts));
        const QString first = found.empty() ? QString() : NumberOf(*found[0].program);
        // An empty number in the table means that nothing may be found, as for "zürafa".
        if (first != opens)
            std::printf("%s opens %s, not %s\n", typed, qPrintable(first), opens), failures++;
    }

    TheGuideFindsItsPrograms(search);

    // A row of words that names no program is a slip of the pen.
    QFile words(SuiteFolder() + "program_words.txt");
    CHECK(words.open(QIODevice::ReadOnly));
    // The tab ends the number: without it a row for 1/10 would also pass as one for 1/1.
    for (const QByteArray& line : words.readAll().split('\n'))
        if (!line.isEmpty() && !line.startsWith('#')
            && std::ranges::none_of(programs,
                [&](const TProgramInfo& program) { return line.startsWith(NumberOf(program).toUtf8() + '\t'); }))
            std::printf("no program: %s\n", line.constData()), failures++;

    QFile subjects(SuiteFolder() + "menu_subjects.txt");
    CHECK(subjects.open(QIODevice::ReadOnly));
    // The numbers stand after the first tab; a line without a tab has none and passes.
    for (const QString& line : QString::fromUtf8(subjects.readAll()).split('\n'))
        for (const QString& number : line.section('\t', 1).split(' ', Qt::SkipEmptyParts))
            if (std::ranges::find(programs, number, NumberOf) == programs.end())
                std::printf("no program of %s: %s\n", qPrintable(line), qPrintable(number)), failures++;

    // Nothing typed finds every program: first the recent ones in the order given, then the rest
    // in the module's order, so that programs[0] comes third.
    const auto all = search.Find("", {"18/2", "5/2"});
    CHECK(all.size() == programs.size() && NumberOf(*all[0].program) == "18/2" && NumberOf(*all[1].program) == "5/2"
        && all[2].program == &programs[0]);
    // calledSo carries the word people use when that word has led to the program, and is empty
    // when its own name did.
    const auto called = search.Find("ekstre", {});
    CHECK(called[0].calledSo == "ekstre" && search.Find("cari kartı", {})[0].calledSo.isEmpty());
    return failures;
}
