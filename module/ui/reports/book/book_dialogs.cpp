// Finding, replacing, formatting cells, zooming.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/ui/reports/book/dialog_form.h"
#include "module/ui/reports/book/sheet_menus.h"

// The position is the link to the names: item i of message 27020 must name entry i here, or a
// choice yields another colour. Red, for example, is entry 2.
static constexpr TColor UsualColors[] = {
    clBlack, clMaroon, clRed, clOlive, clGreen, clTeal, clNavy, clBlue, clPurple, clGray, clSilver, clYellow, clWhite};

// Fills the box with the colour names and selects the first. ShowColor and ChosenColor rely on
// these items standing first and in table order.
void OfferColors(TComboBox& box)
{
    box.SetStyle(csDropDownList);
    box.Items.AddStrings(Msg(27020, "Black|Maroon").split('|'));
    box.SetItemIndex(0);
}

// Selects a usual colour by its position. Another colour is appended as hex text and selected
// through that text, so that ChosenColor can read it back.
void ShowColor(TComboBox& box, TColor color)
{
    const auto place = std::ranges::find(UsualColors, color);
    if (place != std::end(UsualColors))
        return box.SetItemIndex(int(place - UsualColors));
    box.Items.Add(ColorToHexStr(color));
    box.SetText(ColorToHexStr(color));
}

// The cast to size_t turns an index of -1 into a huge number, so no selection and an appended
// colour both take the second way and are parsed from the text. With 13 usual colours, index 2
// gives clRed and index 13 is read as hex.
TColor ChosenColor(const TComboBox& box)
{
    return size_t(box.ItemIndex()) < std::size(UsualColors) ? UsualColors[box.ItemIndex()] : HexStrToColor(box.Text());
}

namespace {
// One form for both tasks. Its handlers set no ModalResult, so it stays open after a search or a
// replacement and the user can go on with the same text.
class TBookFindForm : public TReportDialog {
public:
    TBookFindForm(IRaporBook& book, bool replaces)
        : TReportDialog("frmRaporBul", {.tag = replaces ? -345 : -343, .border = bsDialog}), book(book)
    {
        // These parts are looked up by name, so renaming a control below means changing the name
        // here too. They are hidden when the form only searches.
        for (const char* part : {"edtYeni", "edtYeni_L", "btnDegistir"})
            static_cast<TControl*>(FindComponent(part))->SetVisible(replaces);
        btnBul->Default = true;
        MakeCancel(*btnKapat);
    }
private:
    void btnBulClick(TComponent*)
    {
        if (!book.FindNext(edtAranan->Text()))
            ShowMessageDialog(Msg(27021, "The text was not found."), mkNotice);
    }
    void btnDegistirClick(TComponent*)
    {
        const int count = book.ReplaceAll(edtAranan->Text(), edtYeni->Text());
        ShowMessageDialog(Msg(27022, "%1 places were changed.").arg(count), mkNotice);
    }
    // A reference, so the book must outlive the dialog.
    IRaporBook& book;
    Ctl<TEdit> edtAranan{this, "edtAranan", {.label = 27023, .chars = 36}};
    Ctl<TEdit> edtYeni{this, "edtYeni", {.label = 27024, .chars = 36}};
    Ctl<TButton> btnBul{this, "btnBul", {.msg = 27025, .click = ON(btnBulClick)}};
    Ctl<TButton> btnDegistir{this, "btnDegistir", {.msg = 27026, .click = ON(btnDegistirClick)}};
    Ctl<TButton> btnKapat{this, "btnKapat", {.msg = 9712}};
};

// Only what the user changes is given to the selection: its cells keep their other differences.
class TCellFormatForm : public TReportDialog {
public:
    // Keeps the format found at opening in before and fills the controls from it. btnTamamClick
    // later compares the controls with this same snapshot, so each value must be shown here in the
    // way it is read there.
    explicit TCellFormatForm(IRaporBook& book)
        : TReportDialog("frmHucreBicimi", {.tag = -1289, .border = bsDialog}), book(book), before(book.GetCellFormat())
    {
        edtBoy->SetText(QString::number(before.FontSize));
        OfferColors(*cbRenk);
        ShowColor(*cbRenk, before.FontColor);
        OfferColors(*cbZemin);
        ShowColor(*cbZemin, FillOf(before));
        // The stored alignments count from 1 and the list items from 0. Value 3 is shown as item
        // 2, and btnTamamClick adds the 1 again. The clamp keeps the index inside the four
        // horizontal and three vertical items.
        Offer(*cbYatay, Msg(27027, "General|Left").split('|'), std::clamp<int>(before.AlignHorizontal, 1, 4) - 1);
        Offer(*cbDikey, Msg(27028, "Top|Middle").split('|'), std::clamp<int>(before.AlignVertical, 1, 3) - 1);
        cbSayi->Items.AddStrings({"0", "0.00", "#,##0", "#,##0.00", "#,##0.0000", "#,##0.##", "0%"});
        cbSayi->SetText(before.NumberFormat);
        for (const auto& [box, member] : Switches())
            box->SetChecked(before.*member);
        btnTamam->Default = true;
        MakeCancel(*btnIptal);
    }
private:
    // A cell without a fill is shown as white. Using the same rule for the comparison on OK keeps
    // an untouched choice from counting as a change.
    static TColor FillOf(const TCellFormat& format)
    {
        return format.Fill() == clNone ? TColor(clWhite) : format.Fill();
    }
    // Pairs each box with the format member it stands for. The constructor and btnTamamClick both
    // walk this list, so a further switch needs one entry here and its control below.
    std::vector<std::pair<TCheckBox*, bool TCellFormat::*>> Switches() const
    {
        return {{chkKalin, &TCellFormat::FontBold}, {chkEgik, &TCellFormat::FontItalic},
            {chkAltiCizili, &TCellFormat::FontUnderline}, {chkKaydir, &TCellFormat::WordWrap}};
    }
    void btnTamamClick(TComponent*)
    {
        // The size is read before ChangeFormat starts and is kept within 4 to 72: an entry of 99
        // becomes 72, and 2 becomes 4.
        const int size = std::clamp(LocalStrToInt(edtBoy->Text()), 4, 72);
        book.ChangeFormat([&](TCellFormat& format) {
            // Compares with the snapshot and not with the format being changed. If the dialog
            // opened with size 10 and still says 10, a selected cell of size 12 keeps its 12; if
            // it now says 14, both become 14. The value is cast to the member's own type before
            // comparing and storing.
            const auto take = [&]<class T>(T TCellFormat::*member, const auto& value) {
                if (before.*member != T(value))
                    format.*member = T(value);
            };
            take(&TCellFormat::FontSize, size);
            take(&TCellFormat::FontColor, ChosenColor(*cbRenk));
            take(&TCellFormat::AlignHorizontal, cbYatay->ItemIndex() + 1);
            take(&TCellFormat::AlignVertical, cbDikey->ItemIndex() + 1);
            take(&TCellFormat::NumberFormat, cbSayi->Text());
            for (const auto& [box, member] : Switches())
                take(member, box->Checked());
            // White stands for no fill, so it sets PatternStyle to 0 and another colour sets it to
            // 1. Both pattern colours get the same value.
            if (const TColor fill = ChosenColor(*cbZemin); fill != FillOf(before)) {
                format.PatternStyle = fill != clWhite;
                format.PatternFG = format.PatternBG = fill;
            }
        });
        book.Refresh();
        ModalResult = mrOk;
    }
    IRaporBook& book;
    const TCellFormat before;
    Ctl<TGroupBox> grpYazi{this, "grpYazi", {.msg = -171}};
    // The group box is passed as the parent, so it must be declared before its controls: members
    // are constructed in the order of their declaration.
    Ctl<TEdit> edtBoy{grpYazi, "edtBoy", {.label = 27029, .chars = 4, .max = 2}};
    Ctl<TComboBox> cbRenk{grpYazi, "cbRenk", {.label = 27030, .chars = 14}};
    Ctl<TCheckBox> chkKalin{grpYazi, "chkKalin", {.msg = -4128}};
    Ctl<TCheckBox> chkEgik{grpYazi, "chkEgik", {.msg = -4176}};
    Ctl<TCheckBox> chkAltiCizili{grpYazi, "chkAltiCizili", {.msg = 27031}};
    Ctl<TGroupBox> grpHucre{this, "grpHucre", {.msg = 27032}};
    Ctl<TComboBox> cbSayi{grpHucre, "cbSayi", {.label = 27033, .chars = 14}};
    Ctl<TComboBox> cbYatay{grpHucre, "cbYatay", {.label = -108, .chars = 14}};
    Ctl<TComboBox> cbDikey{grpHucre, "cbDikey", {.label = -109, .chars = 14}};
    Ctl<TComboBox> cbZemin{grpHucre, "cbZemin", {.label = 27034, .chars = 14}};
    Ctl<TCheckBox> chkKaydir{grpHucre, "chkKaydir", {.msg = 27035}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.msg = -44, .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = -25}};
};

class TKorFormZoom : public TReportDialog {
public:
    explicit TKorFormZoom(IRaporBook& book) : TReportDialog("KorFormZoom", {.tag = -46, .border = bsDialog}), book(book)
    {
        // Custom() expects its entry at index 2, and the others must be plain numbers, because
        // ButtonTamamClick parses the item text itself. Reordering them also changes what
        // SetItemIndex(3) selects, which is 100 now.
        Buyultme->Items.AddStrings({"200", "75", Msg(-50, "Custom"), "100", "50"});
        Buyultme->SetColumns(2);
        Buyultme->SetItemIndex(3);
        // The current scale waits in the disabled field and becomes editable when BuyultmeClick
        // sees the custom entry chosen.
        EditOzel->SetText(QString::number(book.ViewScale()));
        EditOzel->SetEnabled(false);
        ButtonTamam->Default = true;
        MakeCancel(*ButtonVazgec);
    }
private:
    bool Custom() const { return Buyultme->ItemIndex() == 2; }
    void BuyultmeClick(TComponent*) { EditOzel->SetEnabled(Custom()); }
    void ButtonTamamClick(TComponent*)
    {
        // Item 1 gives the text 75 and so a scale of 75; item 2 takes the number typed in
        // EditOzel.
        book.SetViewScale(LocalStrToInt(Custom() ? EditOzel->Text() : Buyultme->Items[Buyultme->ItemIndex()]));
        ModalResult = mrOk;
    }
    IRaporBook& book;
    Ctl<TRadioGroup> Buyultme{this, "Buyultme", {.text = "Büyültme", .click = ON(BuyultmeClick)}};
    Ctl<TEdit> EditOzel{this, "EditOzel", {.label = -50, .chars = 5, .max = 3}};
    Ctl<TButton> ButtonTamam{this, "ButtonTamam", {.msg = -44, .click = ON(ButtonTamamClick)}};
    Ctl<TButton> ButtonVazgec{this, "ButtonVazgec", {.msg = -25}};
};
}

void IRaporBook::FindDlg() { TReportDialog::Run<TBookFindForm>(*this, false); }
void IRaporBook::ReplaceDlg() { TReportDialog::Run<TBookFindForm>(*this, true); }
void IRaporBook::FormatCellsDlg() { TReportDialog::Run<TCellFormatForm>(*this); }
void ShowZoom(IRaporBook& book) { TReportDialog::Run<TKorFormZoom>(book); }
