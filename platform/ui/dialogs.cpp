/*
 * Runs the dialogs of the system and tidies what comes back. The common Execute raises OnShow,
 * takes a prepared answer or else asks the desktop, and raises OnClose. File dialogs add the
 * default extension and fill the list of files, and the open dialog then checks that list against
 * its filter.
 */
#include "platform/ui/dialogs.h"
#include "platform/database/waiting.h"
#include "platform/ui/questions.h"

bool TCommonDialog::Execute()
{
    db::BeforeWaitingFor(Title.toStdString());
    OnShow(this);
    int result = mrNone;
    if (auto& answer = TAnswers::Mine().Dialog)
        result = answer(*this);
    // A result of 0 means that nobody has answered. Without a desktop nobody can, so a bulk run
    // stops here instead of hanging.
    if (!result && !Desktop)
        throw EUnanswered("no answer prepared for the dialog " + ClassName().toStdString() + ' ' + Name().toStdString()
            + ' ' + Title.toStdString());
    if (!result) {
        const TInterruption waits;
        InDisplayThread([&] { result = Desktop->Dialog(*this); });
    }
    OnClose(this);
    return result == mrOk;
}

std::vector<TFileDialog::TFilter> TFileDialog::Filters() const
{
    std::vector<TFilter> filters;
    const QStringList parts = Filter.split('|');
    // Names and patterns alternate, hence steps of two; a last name without patterns is dropped.
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        filters.push_back({parts[i].trimmed(), {}});
        for (const QString& pattern : parts[i + 1].split(';', Qt::SkipEmptyParts))
            filters.back().patterns.append(pattern.trimmed());
    }
    return filters;
}

bool TFileDialog::Execute()
{
    Files.clear();
    if (!TCommonDialog::Execute())
        return false;
    // Looks for a dot behind the last slash only: "a.b/report" with "pdf" becomes
    // "a.b/report.pdf".
    if (!FileName.isEmpty() && !DefaultExt.isEmpty() && !FileName.section('/', -1).contains('.'))
        FileName += (DefaultExt.startsWith('.') ? "" : ".") + DefaultExt;
    // With a single file the list is rebuilt, as the name may just have gained its extension.
    if (Files.size() < 2 && !FileName.isEmpty())
        Files = {FileName};
    return true;
}

bool TOpenDialog::Admits(const QString& file) const
{
    const QString name = file.section('/', -1);
    const QString extension = name.contains('.') ? name.section('.', -1) : QString();
    bool any = false;
    for (const TFilter& filter : Filters())
        for (const QString& pattern : filter.patterns) {
            any = true;
            // Compares what follows the last dot, so "*.xls" admits "A.XLS". A file without a dot
            // passes by the two patterns for everything.
            if (pattern == "*" || pattern == "*.*"
                || pattern.section('.', -1).compare(extension, Qt::CaseInsensitive) == 0)
                return true;
        }
    // A filter without patterns admits every file.
    return !any;
}

bool TOpenDialog::Execute()
{
    if (!TFileDialog::Execute())
        return false;
    for (const QString& file : Files)
        if (!Admits(file)) {
            AskUser(CommonText(6364).replace("%s", "." + file.section('.', -1)), mkNotice);
            return false;
        }
    return true;
}
