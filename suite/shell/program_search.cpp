/*
 * Finds programs for typed words and sorts them by fit. The constructor gives each program its
 * keys: the caption, the names people use, read from a file, and the number. Captions and names
 * pass through the same SearchKey as the typed text, so that both sides compare alike. Find runs
 * Search on the words as typed, and on shortened ones only if nothing fits. Entries point into the
 * caller's vector, which must not move its elements.
 */
#include "suite/shell/program_search.h"
#include "platform/base/turkish.h"
#include "platform/system/paths.h"
#include <QFile>
#include <QRegularExpression>

QString NumberOf(const TProgramInfo& program) { return QString("%1/%2").arg(program.module).arg(program.program); }

static QHash<QString, QStringList> NamesAmongPeople()
{
    QHash<QString, QStringList> names;
    QFile file(SuiteFolder() + "program_words.txt");
    if (file.open(QIODevice::ReadOnly))
        for (const QString& line : QString::fromUtf8(file.readAll()).split('\n'))
            if (!line.startsWith('#'))
                for (const QString& name : line.section('\t', 1).split(',', Qt::SkipEmptyParts))
                    names[line.section('\t', 0, 0)] += name.trimmed();
    return names;
}

// "E-Fatura" is found as "efatura"; of other signs only the stroke in a program's number counts.
static QString SearchKey(const QString& text)
{
    // A slash stays only between two digits: "1/7" is kept, while in "alış/satış" it becomes a
    // blank. The hyphen goes without leaving one, which joins its two sides.
    static const QRegularExpression signs(R"((?<!\d)/|/(?!\d)|[().,])");
    return SearchText(text).remove('-').replace(signs, " ").simplified();
}

TProgramSearch::TProgramSearch(const std::vector<TProgramInfo>& programs)
{
    const QHash<QString, QStringList> names = NamesAmongPeople();
    for (const TProgramInfo& program : programs) {
        const QString number = NumberOf(program);
        TEntry entry{&program, QStringList(program.caption) + names.value(number)};
        for (const QString& name : entry.names)
            entry.keys += SearchKey(name);
        // The number gets an empty name, which keeps `names` and `keys` equally long: Search uses
        // one index for both.
        entry.names += QString();
        entry.keys += number;
        entry.everything = entry.keys.join(' ') + ' ' + SearchKey(program.group);
        entries.push_back(std::move(entry));
    }
}

namespace {
// The order is the ranking: a smaller value is the better fit.
enum TFit { fiWhole, fiCalledSo, fiBegins, fiBeginsSo, fiWords, fiSomewhere, fiNone };

bool HasAll(const QString& text, const QStringList& parts, const QString& before)
{
    return std::ranges::all_of(parts, [&](const QString& part) { return text.contains(before + part); });
}

TFit FitOf(const QString& name, const QString& typed, const QStringList& words)
{
    return name == typed         ? fiCalledSo
        : name.startsWith(typed) ? fiBegins
        : HasAll(' ' + name, words, " ")
        ? fiWords
        : fiNone;
}
}

std::vector<TFoundProgram> TProgramSearch::Search(
    const QStringList& words, const QStringList& recent, const QString& before) const
{
    const QString typed = words.join(' ');
    using TPlace = std::tuple<TFit, size_t, qsizetype>;  // how it fits, its age, the length of the name
    std::vector<std::pair<TPlace, TFoundProgram>> found;
    for (const TEntry& entry : entries) {
        // Holds fit, length of the key and its index, and the smallest wins. With nothing typed
        // the length counts as 0, so it no longer sorts the programs, and `recent` and the menu's
        // order decide.
        std::tuple best(
            HasAll(' ' + entry.everything, words, before) ? fiSomewhere : fiNone, qsizetype(0), qsizetype(0));
        for (qsizetype i = 0; i < entry.keys.size(); i++)
            if (TFit fit = FitOf(entry.keys[i], typed, words); fit != fiNone) {
                if (fit == fiBegins && i > 0 && words.size() > 1)  // "satış f" reads on in the menu's name
                    fit = fiBeginsSo;
                best = std::min(best, {fit, typed.isEmpty() ? 0 : entry.keys[i].size(), i});
            }
        auto [fit, length, name] = best;
        if (fit == fiCalledSo && name == 0)
            fit = fiWhole;
        const size_t age = size_t(recent.indexOf(NumberOf(*entry.program)));  // never opened: the greatest
        if (fit != fiNone)
            found.push_back({{fit, age, length}, {entry.program, name > 0 ? entry.names[name] : QString()}});
    }
    std::ranges::stable_sort(found, {}, &std::pair<TPlace, TFoundProgram>::first);
    std::vector<TFoundProgram> programs;
    for (auto& [place, program] : found)
        programs.push_back(std::move(program));
    return programs;
}

std::vector<TFoundProgram> TProgramSearch::Find(const QString& typed, const QStringList& recent) const
{
    QStringList words = SearchKey(typed).split(' ', Qt::SkipEmptyParts);
    std::vector<TFoundProgram> found = Search(words, recent, "");
    if (!found.empty())
        return found;
    // Without their endings: "faturalar" for "faturası", "hesabı" for "hesapları".
    for (QString& word : words)
        word.truncate(std::max<qsizetype>(4, word.size() - 4));
    // "faturalar" has become "fatur", and "hesabı", which keeps the least of four letters, "hesa".
    // Such stumps would turn up inside many words, so here they must stand at the beginning of
    // one.
    return Search(words, recent, " ");
}
