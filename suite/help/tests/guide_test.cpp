// The pages of the user's guide are whole, and F1 finds them.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/framework/programs.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/screen.h"
#include "suite/help/guide.h"
#include <QDir>
#include <QDirIterator>
#include <QRegularExpression>

static bool IsProgram(const QString& number)
{
    // "5/2" asks for module 5, program 2. What is no number becomes 0, so "satis.md" asks for 0/0.
    return HasProgram(number.section('/', 0, 0).toInt(), number.section('/', 1).toInt());
}

static void PagesAreWhole()
{
    const QDir folder(SuiteFolder() + "../docs/kilavuz");
    for (const QString& file : folder.entryList({"*.md"})) {
        const QString name = file.chopped(3);
        const QString html = GuideHtml(name);  // raises for a picture that is missing
        // The lookahead lets through PNG data that stands in the page itself; a src of another
        // kind, such as a path to a file, is a failure.
        if (!HasGuidePage(name) || html.contains(QRegularExpression("src=\"(?!data:image/png)")))
            std::printf("%s: not in the table, or a picture with a strange name\n", qPrintable(file)), failures++;
        for (const auto& found : QRegularExpression("href=\"([^\"]*)\"").globalMatch(html)) {
            const QString link = found.captured(1);
            if (!(link.endsWith(".md") && folder.exists(link)) && !IsProgram(link))
                std::printf("%s leads to %s\n", qPrintable(file), qPrintable(link)), failures++;
        }
    }

    QFile table(folder.filePath("sayfalar.txt"));
    CHECK(table.open(QIODevice::ReadOnly));
    QStringList seen;
    for (const QString& line : QString::fromUtf8(table.readAll()).split('\n', Qt::SkipEmptyParts)) {
        if (line.startsWith('#'))
            continue;
        CHECK(folder.exists(line.section('\t', 0, 0) + ".md"));
        // From the third column on stand the numbers, parted by blanks. As seen runs over the
        // whole table, a number repeated within one row is reported as well.
        for (const QString& number : line.section('\t', 2).split(' ', Qt::SkipEmptyParts)) {
            if (!IsProgram(number) || seen.contains(number))
                std::printf("%s is no program, or stands in two rows\n", qPrintable(number)), failures++;
            seen += number;
        }
    }
}

// What the program can say or show: its messages, and the captions in its sources.
static QByteArray WordsOfTheProgram()
{
    QByteArray words;
    for (const char* house : {"messages", "../module", "../suite", "../platform"}) {
        QDirIterator files(
            SuiteFolder() + house, {"*.txt", "*.cpp", "*.h", "*.sql"}, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            QFile file(files.next());
            // The tests are left out: they quote captions themselves, and would vouch for a page
            // after the program has changed its words.
            if (!file.fileName().contains("/tests/") && file.open(QIODevice::ReadOnly))
                words += file.readAll();
        }
    }
    return words.replace("&", "");  // marks the key of a caption
}

// Quoted in a page are messages, in italics fields and windows.
static void PagesQuoteWhatTheProgramSays()
{
    const QByteArray words = WordsOfTheProgram();
    // Group 1 is a text in quotes, group 2 one between single asterisks; the lookarounds pass over
    // **bold**. Neither goes beyond a line.
    const QRegularExpression quoted(R"re("([^"\n]+)"|(?<!\*)\*([^*\n]+)\*(?!\*))re");
    static const QRegularExpression joined("…|\\. ");  // of several texts
    const QDir folder(SuiteFolder() + "../docs/kilavuz");
    for (const QString& name : folder.entryList({"*.md"})) {
        QFile page(folder.filePath(name));
        CHECK(page.open(QIODevice::ReadOnly));
        const QString text = QString::fromUtf8(page.readAll());
        // One of the two groups is empty, so their sum is the quoted text. "Kaydedildi. Devam" is
        // sought as "Kaydedildi" and as "Devam", each in one piece.
        for (const auto& found : quoted.globalMatch(text))
            for (const QString& part : (found.captured(1) + found.captured(2)).split(joined, Qt::SkipEmptyParts))
                if (!words.contains(part.trimmed().toUtf8()))
                    std::printf("%s quotes what nothing says: %s\n", qPrintable(name), qPrintable(part)), failures++;
    }
}

static void TheTaskAndThenTheFields()
{
    const ProgramScope program(1, 1);
    TComponent& owner = *new TComponent(nullptr);
    TForm& form = *std::ranges::find_if(ProgramTable(), [](const TProgramRow& row) {
        return row.module == 1 && row.program == 1;
    })->open(owner);
    form.Key(VK_F1);
    ProcessMessages();
    {
        TForm& help = *Screen().ActiveForm();
        auto& page = dynamic_cast<TKorWebBrowser&>(*help.FindComponent("Sayfa"));
        CHECK(help.ActiveControl() == &page);
        const QString text = TextOfHtml(page.Given());
        CHECK(text.startsWith("Satış\n") && text.indexOf("Satış Faturası (1/1)") > text.indexOf("Toplamlar ve kayıt"));
        CHECK(text.contains("Cari Kodu"));

        // False comes back for links that are followed, too, as "satis.md" below shows; so the
        // text of the page has to tell whether it changed.
        CHECK(!page.UserNavigate("file:///etc/passwd") && !page.UserNavigate("../../README.md"));
        CHECK(TextOfHtml(page.Given()) == text);
        CHECK(!page.UserNavigate("satis.md"));  // shown in the same window, without the fields
        CHECK(!TextOfHtml(page.Given()).contains("(1/1)"));
        help.Key(VK_LEFT, ssAlt);
        CHECK(TextOfHtml(page.Given()) == text);

        help.Key(VK_F1);  // it stays in view while its steps are typed
        CHECK(Screen().ActiveForm() == &form && help.Visible());
        // A second F1 has to bring back the same window with its page as it was, not open another.
        form.Key(VK_F1);
        ProcessMessages();
        CHECK(Screen().ActiveForm() == &help && TextOfHtml(page.Given()) == text);

        CHECK(!page.UserNavigate("5/4711"));
        ProcessMessages();
        CHECK(Screen().ActiveForm() == &help);
        CHECK(!page.UserNavigate("5/2"));
        ProcessMessages();
    }
    CHECK(Screen().ActiveForm()->Caption() == "Cari Kartı");
    owner.Free();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    PagesAreWhole();
    PagesQuoteWhatTheProgramSays();
    TheTaskAndThenTheFields();

    // GuideHtml follows the language of the session in force, so the pages are gone through again.
    // The quotes are not: that check reads the files themselves and would find the same.
    const auto english = LogIn({.user = "demo", .password = "demo", .language = 1}, database.login());
    const SessionScope reading(english.get());
    CHECK(TextOfHtml(GuideHtml("ilk-adimlar")).startsWith("First steps"));
    PagesAreWhole();
    return failures;
}
