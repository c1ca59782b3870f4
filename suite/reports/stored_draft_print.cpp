// A result as plain text for a dot-matrix printer, laid out by settings that the user keeps for the report.
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/reports/result/base_report_form.h"
#include "platform/system/suite_libraries.h"
#include <QJsonDocument>
#include <QJsonObject>
#include <QScopeGuard>

namespace {
// --- the settings

void TaslakParamOku(TBasisClass&, TBasisRaporForm& form, TDraftParam& settings)
{
    // Nothing stored, or damaged text, gives a null document, and each setting below falls back to
    // its default: 0, false or empty, but one title row.
    const auto stored = QJsonDocument::fromJson(TUserValues::Read("Rapor_" + form.ReportUnqId, "Taslak").toUtf8());
    // The settings are bytes, so only the low eight bits are kept: 256 would become 0.
    const auto number = [&](const char* name, int byDefault = 0) { return uint8_t(stored[name].toInt(byDefault)); };
    // The blank appended to ColSpace makes sure there is a first character: an empty text gives a
    // blank, "|" stays "|".
    settings = {.TopSkipRow = number("TopSkipRow"),
        .RowDist = number("RowDist"),
        .SheetIntv1 = number("SheetIntv1"),
        .SheetIntv2 = number("SheetIntv2"),
        .NewPageOnBreak = stored["NewPageOnBreak"].toBool(),
        .TitleRow = number("TitleRow", 1),
        .Condense = stored["Condense"].toBool(),
        .ColSpace = (stored["ColSpace"].toString() + ' ').front(),
        .NewPageColNo = number("NewPageColNo"),
        .NewPageBegin = stored["NewPageBegin"].toString(),
        .PrinterCode = stored["PrinterCode"].toString()};
}

// Edits the settings of one report. Its controls bear the names under which TaslakParamOku looks
// for the values, so renaming a control here loses what users have stored.
class TTaslakAyarFrm : public TKorForm {
public:
    explicit TTaslakAyarFrm(const TDraftParam& settings);
    bool NeedsFormNavigator() const override { return false; }
    QJsonObject Settings() const;
private:
    // The constructor pairs this order with its array of values, position by position; change both
    // together.
    std::array<TKorEdit*, 6> Numbers() const
    {
        return {TopSkipRow, RowDist, TitleRow, SheetIntv1, SheetIntv2, NewPageColNo};
    }
    Ctl<TKorEdit> TopSkipRow{this, "TopSkipRow", {.label = 27613, .chars = 4, .max = 2}};
    Ctl<TKorEdit> RowDist{this, "RowDist", {.label = 27614, .chars = 4, .max = 1}};
    Ctl<TKorEdit> TitleRow{this, "TitleRow", {.label = 27615, .chars = 4, .max = 1}};
    Ctl<TKorEdit> SheetIntv1{this, "SheetIntv1", {.label = 27616, .chars = 4, .max = 2}};
    Ctl<TKorEdit> SheetIntv2{this, "SheetIntv2", {.label = 27617, .chars = 4, .max = 2}};
    Ctl<TKorEdit> ColSpace{this, "ColSpace", {.label = 27618, .chars = 4, .max = 1}};
    Ctl<TKorEdit> NewPageColNo{this, "NewPageColNo", {.label = 27619, .chars = 4, .max = 2}};
    Ctl<TKorEdit> NewPageBegin{this, "NewPageBegin", {.label = 27620, .chars = 24, .max = 30}};
    Ctl<TKorEdit> PrinterCode{this, "PrinterCode", {.label = 27621, .chars = 4, .max = 2}};
    Ctl<TCheckBox> NewPageOnBreak{this, "NewPageOnBreak", {.msg = 27622}};
    Ctl<TCheckBox> Condense{this, "Condense", {.msg = 27623}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = 27517}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -1313}};
};

TTaslakAyarFrm::TTaslakAyarFrm(const TDraftParam& s)
    : TKorForm(nullptr, "TaslakAyarFrm", {.tag = 27612, .border = bsDialog})
{
    Position = poMainFormCenter;
    btnTamam->ModalResult = mrOk;
    btnIptal->ModalResult = mrCancel;
    btnIptal->Cancel = true;
    const std::array values{s.TopSkipRow, s.RowDist, s.TitleRow, s.SheetIntv1, s.SheetIntv2, s.NewPageColNo};
    for (size_t i = 0; TKorEdit * edit : Numbers()) {
        edit->TypeOfField = taByte;
        edit->SetText(QString::number(values[i++]));
    }
    // A blank separator is shown as an empty field, and reading turns the empty text into a blank
    // again.
    ColSpace->SetText(QString(s.ColSpace).trimmed());
    NewPageBegin->SetText(s.NewPageBegin);
    PrinterCode->SetText(s.PrinterCode);
    NewPageOnBreak->SetChecked(s.NewPageOnBreak);
    Condense->SetChecked(s.Condense);
}

QJsonObject TTaslakAyarFrm::Settings() const
{
    QJsonObject settings{{"ColSpace", ColSpace->Text()}, {"NewPageBegin", NewPageBegin->Text()},
        {"PrinterCode", PrinterCode->Text()}, {"NewPageOnBreak", NewPageOnBreak->Checked()},
        {"Condense", Condense->Checked()}};
    // The control's name is the key, and the value is stored as a number, as TaslakParamOku
    // expects.
    for (const TKorEdit* edit : Numbers())
        settings[edit->Name()] = edit->AsInteger();
    return settings;
}

// Starts from the stored settings, or the defaults, and writes them back under the same key only
// after OK.
void TaslakGoster(TBasisClass& session, TBasisRaporForm& result)
{
    TDraftParam settings;
    TaslakParamOku(session, result, settings);
    auto* form = TForm::New<TTaslakAyarFrm>(settings);
    const auto free = qScopeGuard([&] { form->Free(); });
    if (form->ShowModal() == mrOk)
        TUserValues::Write(
            "Rapor_" + result.ReportUnqId, "Taslak", QJsonDocument(form->Settings()).toJson(QJsonDocument::Compact));
}

// --- the pages

class TStoredDraft {
public:
    // Does the whole layout: once it returns, pages is complete, and Bytes merely encodes it.
    explicit TStoredDraft(TBasisRaporForm& form);
    QByteArray Bytes() const;
    std::vector<QStringList> pages;
private:
    void Measure(const TBookSheet& sheet);
    void AddSheet(const TBookSheet& sheet);
    // Runs of white space, line breaks included, shrink to one blank, so a cell cannot spill over
    // into a second line.
    QString CellText(const TBookSheet& sheet, int row, int col) const
    {
        return book.ShownText(sheet.Find(row, col)).simplified();
    }
    QString Line(const TBookSheet& sheet, int row) const;
    bool BeginsPage(const TBookSheet& sheet, int row) const;
    // A reference to the form's book, which must therefore live as long as this object.
    const IRaporBook& book;
    const int pageLength;
    TDraftParam settings;
    // In characters, with column 1 at index 0. Shared by all sheets, so that their columns stand
    // under each other.
    std::vector<qsizetype> widths;
    QStringList pageHead;  // free lines and titles
};

// A Perfore outside 7 to 100 counts as 66. Two lines are then taken off: 66 gives pages of 64
// lines, 72 gives 70.
TStoredDraft::TStoredDraft(TBasisRaporForm& form)
    : book(*form.RaporBook), pageLength((form.Perfore < 7 || form.Perfore > 100 ? 66 : form.Perfore) - 2)
{
    // Has to come first, since the page head, the lines and the page breaks all use the settings.
    TaslakParamOku(*form.session, form, settings);
    // Every sheet is measured before the first line is made, because Line pads to these widths.
    // Sheets outside the chosen interval count as well.
    for (const TBookSheet& sheet : book.Sheets)
        Measure(sheet);
    // The head opens every page: empty lines first, then the title rows, which are taken from the
    // first sheet only.
    pageHead.fill({}, settings.TopSkipRow);
    for (int row = 1; row <= settings.TitleRow; row++)
        pageHead += Line(book.Sheets.front(), row);
    // A 0 leaves that end open. With 5 sheets, 0 and 0 print 1 to 5, and 2 and 9 print 2 to 5; 4
    // and 3 print nothing.
    const int last = settings.SheetIntv2 ? std::min<int>(settings.SheetIntv2, book.NumSheets()) : book.NumSheets();
    for (int sheet = std::max<int>(settings.SheetIntv1, 1); sheet <= last; sheet++)
        AddSheet(book.Sheets[size_t(sheet - 1)]);
}

void TStoredDraft::Measure(const TBookSheet& sheet)
{
    // Grows but never shrinks, so a narrower sheet keeps the widths found so far.
    widths.resize(std::max(widths.size(), size_t(sheet.lastCol)));
    for (int row = 1; row <= sheet.lastRow; row++)
        for (int col = 1; col <= sheet.lastCol; col++)
            widths[size_t(col - 1)] = std::max(widths[size_t(col - 1)], CellText(sheet, row, col).size());
}

QString TStoredDraft::Line(const TBookSheet& sheet, int row) const
{
    QStringList cells;
    for (int col = 1; col <= sheet.lastCol; col++) {
        if (sheet.ColumnAt(col).hidden)
            continue;
        const TBookCell* cell = sheet.Find(row, col);
        QString text = CellText(sheet, row, col);
        // One character replaces one, so the text keeps the length that Measure saw. Tabs and line
        // breaks are already gone; this catches others, such as code 27.
        std::ranges::replace_if(
            text, [](QChar c) { return c < ' '; }, ' ');  // nothing in a cell commands the printer
        const qsizetype width = widths[size_t(col - 1)];
        // Numbers are padded on the left so that their ends line up; other texts, and places
        // without a cell, are padded on the right.
        cells += cell && cell->IsNumber() ? text.rightJustified(width) : text.leftJustified(width);
    }
    return cells.join(settings.ColSpace);
}

// The title of an outermost group is black and underlined; so is its count of records, which ends it.
bool TStoredDraft::BeginsPage(const TBookSheet& sheet, int row) const
{
    const TCellFormat& format = book.FormatAt(sheet, row, 1);
    const QString first = CellText(sheet, row, 1);
    // The count line looks just like a title, so it is told apart by how its text begins;
    // otherwise a group's last line would start a new page.
    const bool groupTitle = format.FontUnderline && format.FontColor == clBlack && !first.isEmpty()
        && !first.startsWith(GetModuleMessageText(-1260));
    if (settings.NewPageOnBreak && (groupTitle || format.ProtectionHidden))
        return true;
    // Works independently of NewPageOnBreak. Column 0 switches it off, and so does an empty
    // beginning, with which every text would start.
    return settings.NewPageColNo && !settings.NewPageBegin.isEmpty()
        && CellText(sheet, row, settings.NewPageColNo).startsWith(settings.NewPageBegin);
}

void TStoredDraft::AddSheet(const TBookSheet& sheet)
{
    // The title rows of the first sheet are already in the page head. The sheet is recognised by
    // its address, so it must be passed as a reference into book.Sheets.
    const int first = &sheet == &book.Sheets.front() ? settings.TitleRow + 1 : 1;
    for (int row = first; row <= sheet.lastRow; row++) {
        if (sheet.RowHidden(row))
            continue;
        // Tests whether the spacing and one more line still fit. With 64 lines and RowDist 1, a
        // page of 62 takes the row and is full; a page of 63 does not. The test for no pages comes
        // first, as back() needs one.
        if (pages.empty() || pages.back().size() + settings.RowDist >= pageLength || BeginsPage(sheet, row))
            pages.push_back(pageHead);
        else
            pages.back() += QStringList(settings.RowDist, QString());
        // The spacing was added only between rows of one page, so the first row follows the head
        // directly.
        pages.back() += Line(sheet, row);
    }
}

// The printer's own code goes out first, then the choice of type width, then the pages.
QByteArray TStoredDraft::Bytes() const
{
    constexpr char escape = 27, condensed = 15, notCondensed = 18, formFeed = 12;
    QByteArray bytes;
    if (!settings.PrinterCode.isEmpty())
        bytes += escape + settings.PrinterCode.toLatin1();
    bytes += settings.Condense ? condensed : notCondensed;
    // Each page ends with a form feed, so short pages need no filling up with empty lines.
    for (const QStringList& page : pages)
        bytes += ConvertToDosTurkish(page.join("\r\n") + "\r\n") + formFeed;
    // Switches condensed type off again, so the next job does not inherit it.
    return bytes + notCondensed;
}

void PrintDraftReport(TBasisClass&, TBasisRaporForm& form)
{
    // The whole text is repeated for the copies, so they come out one complete copy after the
    // other, each with its own opening codes.
    if (!form.KacSayfaGoster())
        PrintRaw(form.RaporBook->PrinterName, form.Caption(), TStoredDraft(form).Bytes().repeated(form.KopyaSayisi));
}

// Lays out the complete report just to count it, so it follows the same settings as the print: 4
// pages in 3 copies give 12.
int NumberOfPage(TBasisRaporForm& form) { return int(TStoredDraft(form).pages.size()) * form.KopyaSayisi; }

// NumberOfPage is the one function here that takes no session argument.
const bool draftPrintExports = [] {
    RegisterExport(ReportExtensionLibrary, "TaslakParamOku", TaslakParamOku);
    RegisterExport(ReportExtensionLibrary, "TaslakGoster", TaslakGoster);
    RegisterExport(ReportExtensionLibrary, "PrintDraftReport", PrintDraftReport);
    RegisterExport(ReportExtensionLibrary, "NumberOfPage", NumberOfPage);
    return true;
}();
}
