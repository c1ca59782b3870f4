/*
 * Shows the print settings of a book in a dialog and writes them back when the user confirms or
 * prints. Header and footer are typed as texts with placeholders in braces, which turn into
 * spreadsheet header codes only on the way to the book. An optional library can remember the typed
 * texts of a report and supply them the next time. The dialog's own fields reach the book through
 * Apply, which OK and printing both call first.
 */
#include "module/ui/reports/book/page_setup.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/reports/book/dialog_form.h"
#include "module/ui/reports/book/draft_print.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"

namespace {
struct TPlaceholder {
    int name;  // message
    const char* code;
};
// The first two must stay in front: THeaderCells joins them into a ready entry, page number /
// number of pages.
constexpr TPlaceholder HeaderOptions[] = {
    {-137, "&P"}, {-138, "&N"}, {-139, "&D"}, {-140, "&T"}, {-141, "&F"}, {-142, "&A"}};
// Understood when typed, but not offered in the lists.
constexpr TPlaceholder HeaderStyles[] = {{-143, "&B"}, {-144, "&I"}, {-145, "&U"}, {-146, "&S"}};
constexpr int HeaderPrefixes[] = {-147, -148};  // "{Boy 12}" is "&12"

std::optional<QString> CodeOf(const QString& placeholder)
{
    // The messages are compared with the braces included, so a translation must keep them.
    for (const auto list : {std::span<const TPlaceholder>(HeaderOptions), std::span<const TPlaceholder>(HeaderStyles)})
        for (const TPlaceholder& each : list)
            if (placeholder == InvoiceText(each.name))
                return each.code;
    for (const int prefix : HeaderPrefixes)
        if (placeholder.startsWith(InvoiceText(prefix)))
            return '&' + placeholder.mid(InvoiceText(prefix).size()).chopped(1).trimmed();
    return std::nullopt;
}
}

QString TranslatePlaceholders(QString text)
{
    // Must come before any code is put in: a typed "&" is doubled so that it prints as itself,
    // while the "&" of a code must stay single.
    text.replace('&', "&&");
    // Each round removes a closing brace, so searching from the start again comes to an end. An
    // open brace without a closing one stays as text.
    for (qsizetype open, close; (open = text.indexOf('{')) >= 0 && (close = text.indexOf('}', open)) > 0;) {
        const QString part = text.mid(open, close - open + 1);
        std::optional<QString> code = CodeOf(part);
        const QString question = Msg(-157, "The placeholder") + ' ' + part + ' ' + Msg(-158, "is unknown.") + ' ' + part
            + ' ' + Msg(-159, "stays as a text?");
        // An unknown placeholder only loses its braces after a yes and vanishes after a no.
        if (!code && ShowMessageDialog(question, mkYesNo) == mrYes)
            code = part.mid(1).chopped(1);
        text.replace(open, part.size(), code.value_or(QString()));
    }
    return text;
}

namespace {
// Four lines of three texts. Each is typed, or chosen from the placeholders.
class THeaderCells {
public:
    THeaderCells(TWinControl& group, const char* name, TNotifyEvent fontClick)
    {
        QStringList options;
        for (const TPlaceholder& option : HeaderOptions)
            options += InvoiceText(option.name);
        options += options[0] + " / " + options[1];
        // Three to a row: 0 to 11 are text boxes, 12 to 14 the font buttons beneath. In the header
        // i = 7 gives "Ust3C" at 12+206 = 218 across and 28+60 = 88 down.
        for (int i = 0; i < 15; i++) {
            const QByteArray part = name + QByteArray::number(i / 3 + 1) + "LCR"[i % 3];
            const TBounds at{12 + i % 3 * 206, 28 + i / 3 * 30, 200, 26};
            if (i < 12) {
                cells[size_t(i)] = new TComboBox(group.Form(), part);
                SetupControl(cells[size_t(i)], &group, {.at = at, .max = 40}, nullptr);
                cells[size_t(i)]->Items.AddStrings(options);
            } else {
                buttons[size_t(i % 3)] = new TButton(group.Form(), part);
                SetupControl(buttons[size_t(i % 3)], &group, {.msg = -171, .at = at}, nullptr);
                buttons[size_t(i % 3)]->OnClick = fontClick;
            }
        }
    }
    TPageTexts::TCells Texts() const
    {
        TPageTexts::TCells texts;
        for (size_t i = 0; i < cells.size(); i++)
            texts[i / 3][i % 3] = cells[i]->Text();
        return texts;
    }
    void SetTexts(const TPageTexts::TCells& texts)
    {
        for (size_t i = 0; i < cells.size(); i++)
            cells[i]->SetText(texts[i / 3][i % 3]);
        // The baseline for Changed, so a text filled in by the program does not count as an edit.
        shown = texts;
    }
    // A chosen font counts as a change by itself, since the texts do not show it.
    bool Changed() const { return Texts() != shown || fonts != std::array<QString, 3>(); }
    QString Coded() const
    {
        QString coded;
        // Goes line by line, so the code of a section, such as "&L", comes again for each line
        // with a text in it. The blank after the font keeps a text that begins with digits out of
        // the size: "&10" and "24" would read as "&1024".
        for (size_t i = 0; i < cells.size(); i++)
            if (const QString text = cells[i]->Text(); !text.isEmpty())
                coded += QString("&") + "LCR"[i % 3] + fonts[i % 3] + ' ' + TranslatePlaceholders(text) + '\n';
        return coded.trimmed();
    }
    void ChooseFont(const TComponent* button)
    {
        // FontClick asks both groups. In the one without the button the search ends at 3, and
        // testing that before Execute keeps a second dialog from opening.
        const size_t section = size_t(std::ranges::find(buttons, button) - buttons.begin());
        if (TFontDialog font(nullptr); section < 3 && font.Execute())
            fonts[section] = QString("&\"%1\"&%2").arg(font.FontName).arg(std::min(font.FontSize, 99))
                + (font.Bold ? "&B" : "") + (font.Italic ? "&I" : "") + (font.Underline ? "&U" : "")
                + (font.StrikeOut ? "&S" : "");
    }
private:
    std::array<TComboBox*, 12> cells;
    std::array<TButton*, 3> buttons;
    std::array<QString, 3> fonts;  // as codes
    TPageTexts::TCells shown;
};

class TPrinterForm : public TReportDialog {
public:
    TPrinterForm(IRaporBook& book, const QString& reportCaption, const QString& reportId)
        : TReportDialog("PrinterForm", {.tag = -103, .width = 690, .height = 530, .border = bsDialog}), book(book),
          reportId(reportId)
    {
        for (const auto& [edit, inches] : Margins())
            edit->SetText(FormatAmount(*inches));
        for (const auto& [box, on] : Switches())
            box->SetChecked(*on);
        PrintScale->SetText(QString::number(book.PrintScale));
        Sat1Bas->SetChecked(book.TitleRows());
        Sut1Bas->SetChecked(book.TitleColumns());
        SayfaSiraGB->Items.AddStrings({Msg(-128, "Down, then right"), Msg(-129, "Right, then down")});
        // False and true pick entries 0 and 1, so the order of the two texts above must match what
        // Apply reads.
        SayfaSiraGB->SetItemIndex(book.PrintLeftToRight);
        TPageTexts texts{reportId};
        // A default that the library may replace. Being shown does not by itself make Apply write
        // it to the book.
        texts.HCells[0][1] = reportCaption;
        const auto read = GetModuleDLLProc<bool(TBasisClass&, TPageTexts&)>(ReportExtensionLibrary, "SayfaDuzeniOku");
        // Without the library or a report id the default stays and nothing counts as remembered.
        remembered = read && !reportId.isEmpty() && read(*session, texts);
        header.SetTexts(texts.HCells);
        footer.SetTexts(texts.FCells);
        OKBtn->Default = true;
        MakeCancel(*CancelBtn);
    }
private:
    // Pairs of control and setting, walked in both directions: the constructor fills the controls,
    // Apply stores their values. A new pair is served by both.
    std::vector<std::pair<TEdit*, double*>> Margins()
    {
        return {{TopM, &book.PrintTopMargin}, {BottomM, &book.PrintBottomMargin}, {LeftM, &book.PrintLeftMargin},
            {RightM, &book.PrintRightMargin}};
    }
    std::vector<std::pair<TCheckBox*, bool*>> Switches()
    {
        return {{YatayOrt, &book.PrintHCenter}, {DuseyOrt, &book.PrintVCenter}, {GridLines, &book.PrintGridLines},
            {BlackWhite, &book.PrintNoColor}, {SatNo, &book.PrintRowHeading}, {SutNo, &book.PrintColHeading},
            {YatayKagit, &book.PrintLandscape}, {Sigdir, &book.PrintScaleFitToPage}};
    }
    void Apply()
    {
        // Input outside 0 to 3 is pulled to the nearer limit: 4.5 becomes 3.
        for (const auto& [edit, inches] : Margins())
            *inches = std::clamp(TextToFloat(edit->Text()), 0.0, 3.0);
        for (const auto& [box, on] : Switches())
            *on = box->Checked();
        book.PrintLeftToRight = SayfaSiraGB->ItemIndex() == 1;
        const int scale = std::clamp(LocalStrToInt(PrintScale->Text()), 10, 400);
        // A new scale switches fitting to the page off, even if its box is checked. This has to
        // follow the loop over the switches, which has just set it from that box.
        if (std::exchange(book.PrintScale, scale) != scale)
            book.PrintScaleFitToPage = false;
        // Both boxes share one setting, so Sut1Bas wins when both are checked. Column IV is the
        // 256th.
        book.PrintTitles = Sut1Bas->Checked() ? "$A$1:$IV$16384" : Sat1Bas->Checked() ? "$A$1:$IV$1" : "";
        // An untouched header is written only if it was remembered; otherwise the book keeps its
        // own.
        if (header.Changed() || remembered)
            book.SetPrintHeader(header.Coded());
        // A remembered but empty footer does not wipe the book's own; one that the user has just
        // emptied does, as it counts as changed.
        if (footer.Changed() || (remembered && footer.Texts() != TPageTexts::TCells()))
            book.PrintFooter = footer.Coded();
        const auto keep = GetModuleDLLProc<void(TBasisClass&, const TPageTexts&)>(
            ReportExtensionLibrary, "SayfaDuzeniSakla");
        // Kept as typed, with placeholders rather than codes, so that the dialog can show them
        // again. Chosen fonts are not passed on.
        if (keep && !reportId.isEmpty() && (header.Changed() || footer.Changed()))
            keep(*session, {reportId, header.Texts(), footer.Texts()});
    }
    void OKBtnClick(TComponent*)
    {
        Apply();
        ModalResult = mrOk;
    }
    void YazBtnClick(TComponent*)
    {
        Apply();
        // The dialog closes only when FilePrintEx returns true; the settings are in the book
        // either way.
        if (book.FilePrintEx(true))
            ModalResult = mrOk;
    }
    void YazAyarBtnClick(TComponent*) { book.FilePrintSetupDlg(); }
    void FontClick(TComponent* button)
    {
        header.ChooseFont(button);
        footer.ChooseFont(button);
    }

    IRaporBook& book;
    const QString reportId;
    bool remembered = false;
    // clang-format off
    Ctl<TPageControl> SayfaDuzenPControl{this, "SayfaDuzenPControl"};
    // Members are built in the order of declaration, so each parent must stand above the controls
    // it holds.
    Ctl<TTabSheet> KenarBosTSheet{SayfaDuzenPControl, "KenarBosTSheet", {.msg = -104}};
    Ctl<TGroupBox> KenarGB{KenarBosTSheet, "KenarGB", {.msg = 27040}};
    Ctl<TEdit> TopM{KenarGB, "TopM", {.label = -1269, .chars = 6, .max = 16}};
    Ctl<TEdit> BottomM{KenarGB, "BottomM", {.label = -1271, .chars = 6, .max = 16}};
    Ctl<TEdit> LeftM{KenarGB, "LeftM", {.label = -1266, .chars = 6, .max = 16}};
    Ctl<TEdit> RightM{KenarGB, "RightM", {.label = -1268, .chars = 6, .max = 16}};
    Ctl<TGroupBox> OrtalaGB{KenarBosTSheet, "OrtalaGB", {.msg = 27041}};
    Ctl<TCheckBox> YatayOrt{OrtalaGB, "YatayOrt", {.msg = -108}};
    Ctl<TCheckBox> DuseyOrt{OrtalaGB, "DuseyOrt", {.msg = -109}};
    Ctl<TGroupBox> KagitGB{KenarBosTSheet, "KagitGB", {.msg = 27042}};
    Ctl<TCheckBox> YatayKagit{KagitGB, "YatayKagit", {.msg = 27043}};
    Ctl<TCheckBox> Sigdir{KagitGB, "Sigdir", {.msg = 27044}};
    Ctl<TEdit> PrintScale{KagitGB, "PrintScale", {.label = 27045, .chars = 4, .max = 3}};
    Ctl<TTabSheet> HeaderFooterTSheet{SayfaDuzenPControl, "HeaderFooterTSheet", {.msg = -110}};
    Ctl<TGroupBox> Header_List{HeaderFooterTSheet, "Header_List", {.msg = -111, .at = {8, 8, 636, 186}}};
    Ctl<TGroupBox> Footer_List{HeaderFooterTSheet, "Footer_List", {.msg = -113, .at = {8, 202, 636, 186}}};
    // The prefixes keep the generated control names of the two groups apart.
    THeaderCells header{*Header_List, "Ust", Method(this, &TPrinterForm::FontClick)};
    THeaderCells footer{*Footer_List, "Alt", Method(this, &TPrinterForm::FontClick)};
    Ctl<TTabSheet> RaporTSheet{SayfaDuzenPControl, "RaporTSheet", {.msg = 27048}};
    Ctl<TGroupBox> BaslikGB{RaporTSheet, "BaslikGB", {.msg = 27046}};
    Ctl<TCheckBox> Sat1Bas{BaslikGB, "Sat1Bas", {.msg = -120}};
    Ctl<TCheckBox> Sut1Bas{BaslikGB, "Sut1Bas", {.msg = -121}};
    Ctl<TGroupBox> SecenekGB{RaporTSheet, "SecenekGB", {.msg = -2367}};
    Ctl<TCheckBox> GridLines{SecenekGB, "GridLines", {.msg = -123}};
    Ctl<TCheckBox> BlackWhite{SecenekGB, "BlackWhite", {.msg = -124}};
    Ctl<TCheckBox> SatNo{SecenekGB, "SatNo", {.msg = -125}};
    Ctl<TCheckBox> SutNo{SecenekGB, "SutNo", {.msg = -126}};
    Ctl<TRadioGroup> SayfaSiraGB{RaporTSheet, "SayfaSiraGB", {.msg = 27047}};
    Ctl<TButton> OKBtn{this, "OKBtn", {.msg = -44, .click = ON(OKBtnClick)}};
    Ctl<TButton> YazBtn{this, "YazBtn", {.msg = -2367, .click = ON(YazBtnClick)}};
    Ctl<TButton> YazAyarBtn{this, "YazAyarBtn", {.msg = -134, .click = ON(YazAyarBtnClick)}};
    Ctl<TButton> CancelBtn{this, "CancelBtn", {.msg = -25}};
    // clang-format on
};
}

void ShowPageSetup(IRaporBook& book, const QString& reportCaption, const QString& reportId)
{
    // For any other book the call does nothing.
    if (book.IsClassic())
        TReportDialog::Run<TPrinterForm>(book, reportCaption, reportId);
}
