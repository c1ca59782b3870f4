/*
 * Shows the lines of an invoice as an HTML page of assortment groups and turns clicks on its links
 * into edits, deletions or a selection. DrawViewCollectionTable stores the document and its
 * groups, ShowPage has a TPreviewPage write the whole page, and nwbKalemlerBeforeNavigate2 catches
 * the links and reads the line or group number out of them. Those numbers are positions, so the
 * page must be drawn again after the lines change. ChooseAssortments runs the same frame in a
 * modal window for picking lines.
 */
#include "module/invoice/dialogs/views/line_preview.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/header_record.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include <numeric>

namespace {
// The script finds the lines of a group by the class "of" plus the group's number, and reads the
// state of a group from the text "[ + ]"; LineRow and GroupRow must write exactly these. The
// search passes over the title row, respects upper and lower case, and shows every row again when
// the term is empty.
constexpr const char* PreviewHead = R"html(<!DOCTYPE html><html><head><meta charset="utf-8"><style>
body { margin: 4px; background: white; color: #333333; font: 12px/1.5em Arial, Helvetica, sans-serif }
a, a:visited { color: #1f5fbf }
input { font: inherit }
th { padding-right: 10px }
#dataTable { width: 100% }
.Header { background: #dde3ea; font-weight: bold }
.GroupHeader, .FooterGroupHeader { background: #ffffe1; font-weight: bold }
.GroupHeaderCell, .KalemBorder { white-space: nowrap; border-bottom: 1px solid #dddddd; border-right: 1px solid #dddddd }
.FooterGroup { border: 1px solid #dddddd; width: 100% }
.Expander { cursor: pointer; white-space: nowrap; width: 1% }
</style><script>
function ExpandCollapse(group, clicked) {
    const open = clicked.innerText == '[ + ]';
    for (const row of document.getElementsByClassName('of' + group))
        row.style.display = open ? '' : 'none';
    clicked.innerText = open ? '[ - ]' : '[ + ]';
}
function doSearch() {
    const wanted = document.getElementById('searchTerm').value;
    for (const row of Array.from(document.getElementById('dataTable').rows).slice(1))
        row.style.display = row.textContent.includes(wanted) ? '' : 'none';
}
function handleEnter(e) { if (e.keyCode == 13) doSearch(); }
</script></head><body onkeypress="handleEnter(event)" oncontextmenu="return false">
<span>Arama</span> <input id="searchTerm" class="search_box"> <input type="button" value="Arama" onclick="doSearch();">
<table id="dataTable" cellspacing="1" cellpadding="1" border="0">)html";

// Blank text becomes a non-breaking space, so that the cell is not empty.
QString Escaped(const QString& text) { return text.trimmed().isEmpty() ? "&nbsp;" : text.toHtmlEscaped(); }
// Expects html to be escaped already. It is appended after the arg calls, so a percent sign in it
// is not taken for a placeholder. Key 3 with "$Delete" gives the address "3$Delete".
QString LinkTo(int key, const char* command, const QString& html)
{
    return QString("<a href=\"%1%2\">").arg(key).arg(command) + html + "</a>";
}
QString Described(const QString& code, const QString& description)
{
    return code.isEmpty() ? code : code + " [ " + description + " ]";
}
const char* AlignOf(TAlignment alignment)
{
    return alignment == taRightJustify ? "right" : alignment == taCenter ? "center" : "left";
}

// Writes one page and is then done with: Html appends to page, so a second call would repeat the
// content. It only borrows the document, the grid and the selection. A grid decides which columns
// appear, and a selection replaces the edit and delete links by ticks.
class TPreviewPage {
public:
    TPreviewPage(const TGnlFat& invoice, const TStrGrid* items, const QSet<int>* chosen)
        : document(invoice), grid(items), selected(chosen)
    {}
    QString Html(const std::vector<TViewMaster>& groups);
private:
    struct TColumn {
        QString title;  // HTML
        TAlignment alignment = taLeftJustify;
        // Filled only for columns taken from the grid, where LineRow uses it to read the cells.
        int gridColumn = 0;
    };
    void ChooseColumns();
    void Row(const QString& opening, const char* cellClass, const QStringList& cells);
    void GroupRow(int number, const TViewMaster& group);
    void LineRow(int number, const TViewMaster& group, int item);
    QStringList GroupValues(const TViewMaster& group) const;
    QString Tick(int key, const std::vector<int>& items) const;
    void Totals();

    const TGnlFat& document;
    const TStrGrid* const grid;
    const QSet<int>* const selected;  // null: the lines are edited
    std::vector<TColumn> columns;
    QString page = PreviewHead;
};

QString TPreviewPage::Tick(int key, const std::vector<int>& items) const
{
    // A group that is selected only in part shows an empty box, in step with Toggle, where the
    // next click completes it.
    const bool all = std::ranges::all_of(items, [&](int item) { return selected->contains(item); });
    return LinkTo(key, "$Select", all ? "[ X ]" : "[&nbsp;&nbsp;&nbsp;]");
}

void TPreviewPage::ChooseColumns()
{
    // ColAt turns a position into the grid's column number, which is kept for reading the cells
    // later. Fixed and hidden columns are left out.
    for (int place = grid ? grid->FixedCols() : 0; grid && place < grid->ColCount(); place++)
        if (const TStrColumn* column = grid->ColumnAt(grid->ColAt(place)); column && column->ColVisible())
            columns.push_back({Escaped(column->Title()), column->Alignment, grid->ColAt(place)});
    if (grid)
        return;
    // The order must match the cells of GroupRow and LineRow: code and name, six from GroupValues,
    // quantity and amount, then two for links or ticks.
    columns = {{"Kod"}, {"İsim"}, {"Asorti Kod [ Asorti Açıklama] "}, {"Renk Kod [ Renk Açıklama] "}, {"Fiyat Grubu "},
        {"Depo Kodu "}, {"Proje Kodu "}, {"Set Miktarı"}, {"Miktar", taRightJustify}, {"Tutar", taRightJustify},
        {selected ? LinkTo(0, "$All", Escaped(Msg(-779, "All"))) : "Düzenle", taCenter},
        {selected ? "" : "Sil", taCenter}};
}

void TPreviewPage::Row(const QString& opening, const char* cellClass, const QStringList& cells)
{
    page += opening;
    // Runs over the columns, not the cells, so a short list is filled up with blanks; LineRow
    // without a grid passes 10 cells for 12 columns. The expander cell is no column and has to
    // come with the opening.
    for (size_t i = 0; i < columns.size(); i++)
        page += QString("<td class=\"%1\" align=\"%2\">").arg(cellClass, AlignOf(columns[i].alignment))
            + cells.value(qsizetype(i), "&nbsp;") + "</td>";
    page += "</tr>\n";
}

QStringList TPreviewPage::GroupValues(const TViewMaster& group) const
{
    // Price code, warehouse and project are read from the first line. That holds for the whole
    // group in vtAssort2, where they are part of the group's code. Items has at least one entry,
    // as a group is only created for a line.
    const TGnlKalem& first = *document.FGnlKalemler.GetKalem(group.Items[0]);
    return {Escaped(Described(group.AsortiCode, group.AsortiDescription)),
        Escaped(Described(group.DegerKod, group.DegerDescription)), Escaped(first.KalemDetay.FIYATKODU),
        QString::number(first.DEPO_KODU), Escaped(first.ProjeKodu),
        group.AsortiCode.isEmpty() ? "&nbsp;" : FormatAmount(group.SetQuantity)};
}

void TPreviewPage::GroupRow(int number, const TViewMaster& group)
{
    const TGnlKalem& first = *document.FGnlKalemler.GetKalem(group.Items[0]);
    // The sign must agree with how LineRow writes the lines: visible with a grid, hidden without
    // one.
    const QString opening = QString(
                      "<tr class=\"GroupHeader\"><td class=\"Expander\" onclick=\"ExpandCollapse(%1, this);\">%2</td>")
                                .arg(number)
                                .arg(grid ? "[ - ]" : "[ + ]"),
                  quantity = FormatAmount(group.TotalQuantity), amount = FormatAmount(group.TotalAmount);
    // With a grid the columns are those of the lines, so the group gets one cell across all of
    // them, beside the expander.
    if (grid) {
        page += opening + QString("<td class=\"GroupHeaderCell\" colspan=\"%1\">").arg(columns.size())
            + Escaped(group.Code + "  -  " + first.MALADI) + "&nbsp;&nbsp;&nbsp;  Toplam Miktar : " + quantity
            + "&nbsp;&nbsp;&nbsp; Toplam Tutar : " + amount + "</td></tr>\n";
        return;
    }
    QStringList cells = QStringList{Escaped(first.STra_KOD), Escaped(first.MALADI)} + GroupValues(group)
        << quantity << amount;
    // The two links count differently: Edit carries the position of the group's first line, Delete
    // the number of the group. Edit is offered only where there is an assortment.
    if (selected)
        cells << Tick(number, group.Items);
    else
        cells << (group.AsortiCode.isEmpty() ? "&nbsp;" : LinkTo(group.Items[0], "$Edit", "Düzenle"))
              << LinkTo(number, "$Delete", "Sil");
    Row(opening, "GroupHeaderCell", cells);
}

void TPreviewPage::LineRow(int number, const TViewMaster& group, int item)
{
    const TGnlKalem& line = *document.FGnlKalemler.GetKalem(item);
    QStringList cells;
    if (grid)
        for (const TColumn& column : columns)
            cells << Escaped(grid->Cells(column.gridColumn, item + grid->FixedRows()));
    else
        cells << Escaped(line.Yapkod.isEmpty() ? QString(line.STra_KOD) : QString(line.Yapkod)) << Escaped(line.YapAcik)
              << GroupValues(group) << FormatAmount(line.STra_GCMIK + line.Stra_Exportmik)
              << FormatAmount(line.STra_NF);
    // The bare position without a command means editing this line. The check for an empty list
    // covers a grid without visible columns.
    if (!selected && !cells.isEmpty())
        cells[0] = LinkTo(item, "", cells[0]);
    Row(QString("<tr class=\"of%1\"%2><td>&nbsp;</td>").arg(number).arg(grid ? "" : " style=\"display:none\""),
        "KalemBorder", cells);
}

// Of a copy: the document's own totals wait for their page.
void TPreviewPage::Totals()
{
    // ToplamOlustur writes its results into the object it is called on, and the document shown
    // here may not be changed.
    TGnlFat copy(nullptr, document.Prm, document.FAltFat, true, nullptr, document.FSube_Kodu);
    copy.Assign(document);
    copy.FSurum = document.FSurum;  // as far as the document is
    copy.ToplamOlustur();
    const TUstBilgiler& u = copy.Ust;
    // Also closes the table row, so callers supply only its beginning.
    const auto money = [&](double amount) {
        return "<td align=\"right\">" + FormatNDSValue(amount, copy.NDSVal[ndstTutar]) + "</td></tr>";
    };
    // An amount of 0 gives no row at all, and a rate of 0 leaves the rate cell empty. For an
    // amount of 180 at rate 18 the row holds the caption, the rate behind a percent sign, and the
    // amount.
    const auto row = [&](const QString& caption, double amount, double rate = 0) {
        return amount == 0 ? QString()
                           : "<tr><td><b>" + caption + "</b></td><td>" + (rate ? '%' + FormatAmount(rate) : "")
                + "</td>" + money(amount);
    };
    QString discounts = row("Mal Fazlası İsk.", u.MFaz_IskT) + row("Satır İskontosu", u.Sat_IskT),
            taxes = row("ÖTV", u.OTV);
    for (int n = 1; n <= 3; n++)
        discounts += row(QString("Genel İsk. %1").arg(n), u.Gen_Isk[n].Tutar, u.Gen_Isk[n].Oran);
    for (const TKdvDetay& vat : u.KDVDetay.items)
        taxes += row("KDV", vat.Tutar, vat.Oran);
    // Gross and grand total bypass row, so they are shown even when they are 0.
    const std::pair<const char*, QString> blocks[] = {{"Brüt Toplam", "<tr>" + money(u.BrutTutar)},
        {"İskonto", discounts}, {"KDV", taxes + row("Toplam KDV", u.KDV)},
        {"Alt Maliyet", row("Ek Maliyet 1", u.Fat_AltM[1]) + row("Ek Maliyet 2", u.Fat_AltM[2])},
        {"Genel Toplam", "<tr>" + money(u.GenelToplam)}};
    page += "<table align=\"right\" cellpadding=\"3\"><tr><td class=\"Header\" colspan=\"5\">Toplamlar</td></tr><tr>";
    for (const auto& [caption, rows] : blocks)
        page += QString("<td valign=\"top\"><table class=\"FooterGroup\" cellspacing=\"1\" cellpadding=\"3\"><tr><td "
                        "class=\"FooterGroupHeader\" colspan=\"3\">%1</td></tr>")
                    .arg(caption)
            + rows + "</table></td>";
    page += "</tr></table>";
}

QString TPreviewPage::Html(const std::vector<TViewMaster>& groups)
{
    // Has to come first: the titles, the cells and the width of the group rows all depend on the
    // columns.
    ChooseColumns();
    page += "<tr class=\"Header\"><th>&nbsp;</th>";
    for (const TColumn& column : columns)
        page += QString("<th align=\"%1\">").arg(AlignOf(column.alignment)) + column.title + "</th>";
    page += "</tr>\n";
    if (groups.empty())
        page += "<tr><td colspan=\"9\">ilgili görünüm için kayıt bulunamadı.</td></tr>";
    // The number is the group's index in groups, which the click handler uses to find it again.
    for (int number = 0; const TViewMaster& group : groups) {
        GroupRow(number, group);
        for (const int item : group.Items)
            LineRow(number, group, item);
        number++;
    }
    page += "</table>";
    // Totals belong to the edit view and stand below the table, which must be closed before.
    if (!selected && !groups.empty())
        Totals();
    return page + "</body></html>";
}

class TAssortmentChoice : public TKorForm {
public:
    explicit TAssortmentChoice(TComponent* owner) : TKorForm(owner, "frmAsortiSecim", {.width = 1000, .height = 520})
    {
        SetCaption("Asorti Görünümü");
        Position = poScreenCenter;
        // Set before the first drawing, since the mode decides whether the page has ticks or edit
        // links.
        Frame->ViewMode = vwSelection;
        btnTamam->ModalResult = mrOk;
        btnIptal->ModalResult = mrCancel;
        btnIptal->Cancel = true;
    }
    Ctl<TFrameKalemGoster> Frame{this, "FRM2_FrameKalemGoster", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TButton> btnTamam{AltPnl, "btnTamam", {.text = "&Tamam"}};
    Ctl<TButton> btnIptal{AltPnl, "btnIptal", {.text = "İ&ptal"}};
};
}

TFrameKalemGoster::TFrameKalemGoster(TComponent* owner, const char* name) : TFrame(owner, name)
{
    nwbKalemler->OnBeforeNavigate2 = Method(this, &TFrameKalemGoster::nwbKalemlerBeforeNavigate2);
}

void TFrameKalemGoster::DrawViewCollectionTable(const TGnlFat& invoice, const TStrGrid* itemsGrid, TViewType viewType)
{
    document = &invoice;
    // The grid is used for vtAssort only. When it is null, that view is drawn and grouped as
    // vtAssort2. With the assortment view switched off there are no groups, and the page says that
    // nothing was found.
    grid = viewType == vtAssort ? itemsGrid : nullptr;
    groups = HasAssortmentView() ? GroupByAssortment(invoice.FGnlKalemler, grid ? vtAssort : vtAssort2)
                                 : std::vector<TViewMaster>();
    // Remembered so that a click on a page drawn for another number of lines can be recognised.
    lineCount = invoice.FGnlKalemler.KalemAdedi();
    ShowPage();
}

void TFrameKalemGoster::ShowPage()
{
    nwbKalemler->LoadFromString(
        TPreviewPage(*document, grid, ViewMode == vwSelection ? &Selected : nullptr).Html(groups));
}

void TFrameKalemGoster::Toggle(const std::vector<int>& lines)
{
    const QSet<int> these(lines.begin(), lines.end());
    Selected = Selected.contains(these) ? Selected - these : Selected + these;
    ShowPage();
}

// "12" and "12$Edit" name a line, "3$Delete" and "3$Select" a group.
void TFrameKalemGoster::nwbKalemlerBeforeNavigate2(TComponent*, const QString& address, bool& cancel)
{
    // Links are commands and must not load anything. Only an empty address and about:blank go
    // through, which are not commands.
    cancel = !address.isEmpty() && address != "about:blank";
    // "about:3$Delete" gives the link "3$Delete" with key 3 and command "Delete"; "12" gives key
    // 12 and an empty command.
    const QString link = QString(address).remove("about:").trimmed(), command = link.section('$', 1);
    bool isNumber = false;
    const int key = link.section('$', 0, 0).toInt(&isNumber);
    // If lines were added or removed since the drawing, the positions no longer fit and the click
    // does nothing.
    if (!isNumber || key < 0 || !document || lineCount != document->FGnlKalemler.KalemAdedi())
        return;
    // A key can name a line, a group or both, so this check counts only for the commands that act
    // on a group.
    const bool isGroup = key < int(groups.size());
    if (ViewMode == vwSelection && command == "All") {
        std::vector<int> all(static_cast<size_t>(lineCount));
        std::iota(all.begin(), all.end(), 0);
        // The key of "$All" plays no part. A second click clears the selection, as all lines are
        // then selected.
        Toggle(all);
    } else if (ViewMode == vwSelection && command == "Select" && isGroup)
        Toggle(groups[size_t(key)].Items);
    else if (ViewMode == vwEdit && command == "Delete" && isGroup)
        OnDeleteLines(std::vector(groups[size_t(key)].Items));  // the page may be drawn again meanwhile
    else if (ViewMode == vwEdit && (command.isEmpty() || command == "Edit") && key < lineCount)
        OnEditLine(key);
}

bool ChooseAssortments(TComponent* owner, const TGnlFat& lines, QSet<int>& selected)
{
    // The window is released through its own Free instead of delete, on each way out of the
    // function.
    const std::unique_ptr<TAssortmentChoice, void (*)(TForm*)> window(
        TForm::New<TAssortmentChoice>(owner), [](TForm* shown) { shown->Free(); });
    // Comes before the drawing, so that the page opens with the caller's lines ticked.
    window->Frame->Selected = selected;
    window->Frame->DrawViewCollectionTable(lines, nullptr, vtAssort2);
    // Ticks change only the frame's copy, so the caller's set stays as it was unless the user
    // confirms.
    if (window->ShowModal() != mrOk)
        return false;
    selected = window->Frame->Selected;
    return true;
}
