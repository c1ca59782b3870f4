/*
 * Shows modal boxes and waits for the answer. ShowQuestion builds a Question and returns the code
 * of the button that was pressed; ShowDialog finds out which kind of request it was given and
 * passes it to the helper for that kind. The helpers fill a Qt dialog from the request, run it,
 * and write the choices back only after it was accepted, so a cancelled dialog leaves the request
 * as it was. A Translated object has to exist before a dialog is built, since Qt looks up its
 * words while building and showing it.
 */
#include "platform/desktop/dialogs.h"
#include "platform/desktop/menus.h"
#include "platform/desktop/style.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include <QApplication>
#include <QDialog>
#include <QFileDialog>
#include <QFileInfo>
#include <QFontDialog>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLibraryInfo>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>
#include <QStandardPaths>
#include <QTranslator>

namespace {

// Built whole in the constructor. A button ends exec with its own code through done, while closing
// the box without a button ends it with 0.
class Question : public QDialog {
public:
    Question(const QString& text, int kind) : QDialog(QApplication::activeWindow())
    {
        const bool asks = IsQuestion(kind);
        setWindowTitle(asks         ? Word(9201, "Onay")
                : kind == mkError   ? Word(9202, "Hata")
                : kind == mkWarning ? Word(9203, "Uyarı")
                                    : Word(9204, "Bilgi"));
        auto* icon = new QLabel;
        const char* const sign = asks ? "dialog-question"
            : kind == mkError         ? "dialog-error"
            : kind == mkWarning       ? "dialog-warning"
                                      : "dialog-information";
        icon->setPixmap(look::Icon(sign).pixmap(32, 32));
        message = new QLabel(text);
        // By default a label guesses the format, and a message with something like <b> in it would
        // lose those signs.
        message->setTextFormat(Qt::PlainText);
        message->setTextInteractionFlags(Qt::TextSelectableByMouse);
        message->setFocusPolicy(Qt::NoFocus);  // Enter answers, also after something was marked
        // Measures the widest line, counting line breaks in the text. A width of 100 gives a label
        // of 240, 300 gives 304, and 900 gives 520 with wrapping on.
        const int wide = message->fontMetrics().size(0, text).width();
        message->setWordWrap(wide > 520);
        message->setFixedWidth(qBound(240, wide + 4, 520));
        message->setMinimumHeight(32);
        message->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);

        auto* upper = new QHBoxLayout;
        upper->setSpacing(14);
        upper->addWidget(icon, 0, Qt::AlignTop);
        upper->addWidget(message, 1);
        auto* lower = new QHBoxLayout;
        lower->setSpacing(8);
        lower->addStretch(1);
        if (asks) {
            // The first button made is the default until a later one claims that place, so for
            // mkSaveChanges Enter means yes.
            lower->addWidget(Answer(Word(9205, "&Evet"), mrYes));
            // Enter takes the answer that changes nothing
            lower->addWidget(Answer(Word(9206, "&Hayır"), mrNo, kind == mkYesNoCancel || kind == mkYesNoLoss));
            if (kind == mkYesNoCancel || kind == mkSaveChanges)
                lower->addWidget(Answer(Word(9207, "&Vazgeç"), mrCancel));
        } else {
            lower->addWidget(Answer(Word(9208, "&Tamam"), mrOk));
        }
        auto* all = new QVBoxLayout(this);
        all->setContentsMargins(18, 18, 18, 14);
        all->setSpacing(16);
        all->addLayout(upper, 1);
        all->addLayout(lower);
        // The box takes the size its content asks for and cannot be resized by the user.
        all->setSizeConstraint(QLayout::SetFixedSize);
        first->setDefault(true);  // only now: a button has to be in the dialog for it
        first->setFocus();
    }
protected:
    void keyPressEvent(QKeyEvent* event) override  // the letter alone answers, too
    {
        // Compares a single character with what follows the & of each caption: "&Evet" gives
        // "Evet", so both e and E press it. Ctrl+C arrives as a control character, fits no caption
        // and reaches the copying below.
        for (auto* button : findChildren<QPushButton*>())
            if (event->text().size() == 1
                && button->text().section('&', 1).startsWith(event->text(), Qt::CaseInsensitive))
                return button->click();
        // Copies the marked part, or the whole message when nothing is marked. Qt separates lines
        // of a marked text by a paragraph sign, which other programs would not show as a line
        // break.
        if (event->matches(QKeySequence::Copy))
            return TClipboard::SetAsText(message->hasSelectedText()
                    ? message->selectedText().replace(QChar::ParagraphSeparator, '\n')
                    : message->text());
        QDialog::keyPressEvent(event);
    }
private:
    // The button is made without a parent; it joins the dialog when the layouts are set on it.
    // With usual it takes over the place of the default from a button made before.
    QPushButton* Answer(const QString& caption, int result, bool usual = false)
    {
        auto* button = new QPushButton(caption);
        button->setMinimumSize(92, 28);
        if (!first || usual)
            first = button;
        connect(button, &QPushButton::clicked, this, [this, result] { done(result); });
        return button;
    }
    QPushButton* first = nullptr;
    QLabel* message = nullptr;
};

class MissingWords : public QTranslator {  // that the toolkit has in English only
public:
    using QTranslator::QTranslator;
    // A QTranslator that has loaded no file calls itself empty, but this one has its words in the
    // code.
    bool isEmpty() const override { return false; }
    QString translate(const char*, const char* text, const char*, int) const override
    {
        // A null string means that this translator does not know the text, and Qt goes on to the
        // next. The %1 has to stay, as Qt puts the kind of file there.
        return qstrcmp(text, "Folder") == 0 ? "Klasör" : qstrcmp(text, "%1 File") == 0 ? "%1 dosyası" : QString();
    }
};

class Translated {  // the toolkit's own words, while one of its dialogs is open
public:
    Translated()
    {
        // Qt asks the translator installed last before the others. Installed in this order, the
        // words of the loaded file win and missing fills only the gaps.
        if (Speech().language() == QLocale::Turkish)
            QApplication::installTranslator(&missing);
        if (texts.load(Speech(), "qtbase", "_", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
            QApplication::installTranslator(&texts);
    }
private:
    QTranslator texts;  // these leave the application by themselves
    MissingWords missing;
};

int AskFile(TFileDialog& asked)
{
    const Translated words;
    // The same function opens, saves and picks folders; the type of the request tells saving from
    // opening.
    const bool saves = dynamic_cast<TSaveDialog*>(&asked), folder = asked.Options.contains(ofPickFolders);
    QFileDialog dialog(QApplication::activeWindow(), asked.Title, asked.InitialDir);
    if (asked.InitialDir.isEmpty() && dialog.directory() == QDir::current()) {  // the program's own folder
        // The system names a documents folder even where none exists, so it is looked for before
        // it is used.
        const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
        dialog.setDirectory(QFileInfo::exists(documents) ? documents : QDir::homePath());
    }
    dialog.setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    // The order of the tests decides: a folder comes before saving, and several files can be
    // chosen only when opening. AnyFile also takes a name that does not exist yet.
    dialog.setFileMode(folder                            ? QFileDialog::Directory
            : saves                                      ? QFileDialog::AnyFile
            : asked.Options.contains(ofAllowMultiSelect) ? QFileDialog::ExistingFiles
                                                         : QFileDialog::ExistingFile);
    // Qt asks before overwriting unless told not to, so the option is turned round here.
    dialog.setOption(QFileDialog::DontConfirmOverwrite, !asked.Options.contains(ofOverwritePrompt));
    QStringList filters;
    for (const auto& filter : asked.Filters()) {
        // Builds the form Qt expects. A name "Text (*.txt)" with the patterns *.txt and *.log
        // becomes "Text (*.txt *.log)". The pattern *.* becomes *, since it would leave out names
        // without a dot.
        QStringList patterns = filter.patterns;
        patterns.replaceInStrings("*.*", "*");
        filters += filter.name.section('(', 0, 0).trimmed() + " (" + patterns.join(' ') + ')';
    }
    if (!filters.isEmpty())
        dialog.setNameFilters(filters);
    // FilterIndex counts from one. Zero or a number past the end leaves the dialog's own choice,
    // and keeps the access below within the list.
    if (asked.FilterIndex > 0 && asked.FilterIndex <= filters.size())
        dialog.selectNameFilter(filters[asked.FilterIndex - 1]);
    if (!asked.FileName.isEmpty())
        dialog.selectFile(asked.FileName);
    if (dialog.exec() != QDialog::Accepted)
        return mrCancel;
    asked.Files = dialog.selectedFiles();
    asked.FileName = asked.Files.value(0);
    // Back to counting from one; a filter that is not in the list gives -1 and so 0.
    asked.FilterIndex = int(filters.indexOf(dialog.selectedNameFilter())) + 1;
    return mrOk;
}

int AskPrinter(TPrinterSetupDialog& asked)
{
    const Translated words;
    QPrinter printer;
    if (!asked.Printer.isEmpty())
        printer.setPrinterName(asked.Printer);
    // Null for a plain printer setup, where only the name of the printer goes in and comes out.
    auto* print = dynamic_cast<TPrintDialog*>(&asked);
    if (print) {
        printer.setCopyCount(print->Copies);
        printer.setFromTo(print->FromPage, print->ToPage);
    }
    QPrintDialog dialog(&printer, QApplication::activeWindow());
    if (!asked.Title.isEmpty())
        dialog.setWindowTitle(asked.Title);
    if (dialog.exec() != QDialog::Accepted)
        return mrCancel;
    // The dialog writes what was chosen into the printer object, so the results are read from
    // there.
    asked.Printer = printer.printerName();
    if (print) {
        print->Copies = printer.copyCount();
        print->FromPage = printer.fromPage();
        print->ToPage = printer.toPage();
        print->FileName = printer.outputFileName();
    }
    return mrOk;
}

int AskPaper(TPageSetupDialog& asked)
{
    const Translated words;
    QPrinter printer;
    printer.setPageOrientation(asked.Landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    // The request knows one margin for all four sides, in millimetres.
    const double margin = asked.Margin;
    printer.setPageMargins({margin, margin, margin, margin}, QPageLayout::Millimeter);
    QPageSetupDialog dialog(&printer, QApplication::activeWindow());
    if (dialog.exec() != QDialog::Accepted)
        return mrCancel;
    asked.Landscape = printer.pageLayout().orientation() == QPageLayout::Landscape;
    // Of the four sides the left one is read back, in whole millimetres: 12.7 becomes 13.
    asked.Margin = int(std::lround(printer.pageLayout().margins(QPageLayout::Millimeter).left()));
    return mrOk;
}

int AskFont(TFontDialog& asked)
{
    const Translated words;
    // An empty name stands for the font of the application. The dialog starts from this font, so
    // its style is set before the dialog is made.
    QFont font(asked.FontName.isEmpty() ? QApplication::font().family() : asked.FontName, asked.FontSize);
    font.setBold(asked.Bold);
    font.setItalic(asked.Italic);
    font.setUnderline(asked.Underline);
    font.setStrikeOut(asked.StrikeOut);
    QFontDialog dialog(font, QApplication::activeWindow());
    if (dialog.exec() != QDialog::Accepted)
        return mrCancel;
    font = dialog.selectedFont();
    asked.FontName = font.family();
    asked.FontSize = font.pointSize();
    asked.Bold = font.bold();
    asked.Italic = font.italic();
    asked.Underline = font.underline();
    asked.StrikeOut = font.strikeOut();
    return mrOk;
}

}

int ShowQuestion(const QString& text, int kind)
{
    const Translated words;  // of the menu in which the text can be copied
    Question question(text, kind);
    const int answer = question.exec();
    // Callers can get mrCancel also for a kind that shows no such button.
    return answer ? answer : mrCancel;  // closed with Esc
}

// The tests go by base types: a save dialog arrives as a TFileDialog and a print dialog as a
// TPrinterSetupDialog, and the helpers tell them apart. A request of another type is answered as
// if the user had cancelled.
int ShowDialog(TCommonDialog& asked)
{
    if (auto* file = dynamic_cast<TFileDialog*>(&asked))
        return AskFile(*file);
    if (auto* printer = dynamic_cast<TPrinterSetupDialog*>(&asked))
        return AskPrinter(*printer);
    if (auto* paper = dynamic_cast<TPageSetupDialog*>(&asked))
        return AskPaper(*paper);
    if (auto* font = dynamic_cast<TFontDialog*>(&asked))
        return AskFont(*font);
    return mrCancel;
}
