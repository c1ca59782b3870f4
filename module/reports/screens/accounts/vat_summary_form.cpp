/*
 * Prints the VAT of a period, with purchases, sales and the two kinds of returns side by side.
 * RaporBtn1Click copies the form's choices into an options struct and starts a TKdvIcmalRaporu on
 * a new report form. DoWork reads the figures into summary, and FormatReport writes them: for each
 * group a heading, the rates with their totals, and the balance of VAT. SatirNo is the shared row
 * cursor that the writing methods move on, so the order of their calls decides the layout. With
 * the withholding option a sheet of details follows.
 */
#include "module/reports/screens/accounts/vat_summary_form.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/reports/engine/accounts/vat_summary.h"
#include "module/reports/screens/module_report.h"

namespace {
// The four kinds of invoices stand side by side, each in a block of columns.
class TKdvIcmalRaporu : public TRaporThread {
public:
    TKdvIcmalRaporu(TRaporForm& form, const TKdvIcmalSecenekleri& chosen) : TRaporThread(form), options(chosen) {}
private:
    void DoWork() override { summary = ReadKdvIcmali(options); }
    void FormatReport() override;
    void GrupBaslikYaz(const QString& project, int branch);
    void OranSatirlariYaz(const TKdvBloklari<TKdvOranlari>& blocks);
    void KdvOzetiYaz(const TKdvBloklari<TKdvOranlari>& blocks);
    void TevkifatDetayYaz();
    void Titles(const QStringList& columns, int kindColumn);
    void Amounts(int row, size_t block, const QString& name, const TKdvTutarlari& amounts);
    void Text(int row, int col, const QString& text)
    {
        RapFrm.RaporBas(text, row, {.col = col, .countsRecord = false});
    }
    void Amount(int row, int col, long double value)
    {
        RapFrm.RaporBas(double(value), row, {.col = col, .nds = ndstTutar});
    }
    // rows is the full height of the block. On row 1 it is written whatever its size, as a new
    // sheet would offer no more room and leave an empty one behind. With a MaxRow of 60, a block
    // of 22 rows may start at row 39, since 39 + 22 - 1 = 60; from row 40 it moves to a new sheet.
    void Begin(size_t rows)  // a block that stays on one sheet
    {
        if (SatirNo == 1 || SatirNo + int(rows) - 1 <= RapFrm.MaxRow())
            return;
        RapFrm.RaporBook->AddSheet();
        SatirNo = 1;
    }
    // A block has a rate, a base and a VAT column, and two more with the withholding option. Block
    // 2 starts at column 2 * 3 + 1 = 7, or at 2 * 5 + 1 = 11. The titles that GrupBaslikYaz
    // collects must keep to these widths.
    int FirstColumn(size_t block) const { return int(block) * (options.TevkifatDetayli ? 5 : 3) + 1; }
    // Four significant digits without trailing zeros: 18.0 becomes 18 and 8.25 stays 8.25.
    static QString Rate(double rate) { return QString::number(rate, 'g', 4); }
    // A copy, so later changes on the prequery form do not reach a running report.
    const TKdvIcmalSecenekleri options;
    TKdvIcmali summary;
    int SatirNo = 1;
};

static size_t RatesOf(const TKdvOranlari& block) { return block.rates.size(); }

void TKdvIcmalRaporu::FormatReport()
{
    if (RapFrm.Kapaniyor)
        return;
    RapFrm.RaporBook->SetSheetName(1, "KDV icmali");
    for (const auto& [group, blocks] : summary.groups) {
        // These are the largest heights. The headings are the date, project and branch lines and
        // two rows of titles; the totals are the total and the difference; the footer is what
        // KdvOzetiYaz can use: 3 skipped rows, 3 fixed lines, 5 optional ones, the result and 1
        // row after it. A line added to one of those methods must be counted here, or a group may
        // run past the end of its sheet.
        constexpr size_t headings = 5, totals = 2, footer = 13;
        // The blocks share their rows, so the one with the most rates sets the height.
        Begin(headings + std::ranges::max(blocks, {}, RatesOf).rates.size() + totals + footer);
        GrupBaslikYaz(group.first, group.second);
        OranSatirlariYaz(blocks);
        KdvOzetiYaz(blocks);
    }
    if (options.TevkifatDetayli)
        TevkifatDetayYaz();
    RapFrm.RapFormat();
    RapFrm.RaporBook->SetSheet(1);
}

// Writes the names of the kinds over the column titles and leaves SatirNo two rows further down.
// kindColumn shifts the name within its block: with 5 columns and a shift of 1, the names stand in
// columns 2, 7, 12 and 17.
void TKdvIcmalRaporu::Titles(const QStringList& columns, int kindColumn)
{
    for (int col = 1; const int kind : {1274, 1275, 1276, 1277}) {
        Text(SatirNo, col + kindColumn, InvoiceText(kind));
        for (const QString& title : columns)
            Text(SatirNo + 1, col++, title);
    }
    RapFrm.StyleRow(SatirNo++, rlTitle);
    RapFrm.StyleRow(SatirNo, rlTitle);
    for (int col = 1; const QString& title : columns + columns + columns + columns) {
        if (title != columns[0] && title != Msg(28001, "Withheld share"))  // above amounts
            RapFrm.RaporBook->ChangeFormat(
                {SatirNo, col, SatirNo, col}, [](TCellFormat& format) { format.AlignHorizontal = haRight; });
        col++;
    }
    SatirNo++;
}

void TKdvIcmalRaporu::GrupBaslikYaz(const QString& project, int branch)
{
    const auto heading = [this](const QString& name, const QString& value, TBasisRaporForm::TLinkMaker link = {}) {
        Text(SatirNo, 1, name);
        RapFrm.RaporBas(value, SatirNo, {.col = 2, .link = std::move(link), .countsRecord = false});
        RapFrm.StyleRow(SatirNo++, rlTotal);
    };
    heading(Msg(503, "Date"), DateText(options.Bas_Trh) + " - " + DateText(options.Bit_Trh));
    // A single project gets a link to its card, while a range is plain text. With neither, the
    // line is left out and the group is one row shorter.
    if (options.byProject)
        heading(
            Msg(3172, "Project"), project, [project] { return TKorFormlinkFactory::GetKorLink(ActProje, {project}); });
    else if (!options.projectRange.isEmpty())
        heading(Msg(3172, "Project"), options.projectRange);
    if (!options.SubelerdeKumulatif)
        heading(Msg(3173, "Branch"), QString::number(branch));
    QStringList columns{Msg(1278, "Rate"), Msg(1279, "Base"), Msg(1280, "VAT")};
    if (options.TevkifatDetayli)
        columns += {Msg(3933, "Withholding"), Msg(-7513, "VAT less withholding")};
    Titles(columns, 1);
}

void TKdvIcmalRaporu::Amounts(int row, size_t block, const QString& name, const TKdvTutarlari& amounts)
{
    const int col = FirstColumn(block);
    Text(row, col, name);
    Amount(row, col + 1, amounts.base);
    Amount(row, col + 2, amounts.vat);
    if (options.TevkifatDetayli) {
        Amount(row, col + 3, amounts.withheld);
        Amount(row, col + 4, amounts.vat - amounts.withheld);
    }
}

// The blocks start at the same row but can have different numbers of rates, so below ends up under
// the longest. With 3 rates in one block and 1 in the others from row 6 on, the totals stand in
// row 9, the difference in row 10, and SatirNo becomes 11.
void TKdvIcmalRaporu::OranSatirlariYaz(const TKdvBloklari<TKdvOranlari>& blocks)
{
    int below = SatirNo;
    for (size_t block = 0; block < blocks.size(); block++) {
        int row = SatirNo;
        for (const auto& [rate, amounts] : blocks[block].rates)
            Amounts(row++, block, "% " + Rate(rate), amounts);
        below = std::max(below, row);
    }
    for (size_t block = 0; block < blocks.size(); block++) {
        const TKdvTutarlari& total = blocks[block].total;
        if (total.vat <= 0)
            continue;
        Amounts(below, block, Msg(1247, "Total"), total);
        // block ^ 1 pairs 0 with 1 and 2 with 3, so purchases are set against sales and the two
        // returns against each other. The larger side shows the surplus: with a VAT of 100 bought
        // and 180 sold, block 1 gets 80 and block 0 nothing.
        if (const long double more = total.vat - blocks[block ^ 1].total.vat; more > 0) {  // than the other side
            Text(below + 1, FirstColumn(block), Msg(1246, "Difference"));
            Amount(below + 1, FirstColumn(block) + 2, more);
        }
    }
    RapFrm.StyleRow(below, rlTotal);
    SatirNo = below + 2;
}

void TKdvIcmalRaporu::KdvOzetiYaz(const TKdvBloklari<TKdvOranlari>& blocks)
{
    SatirNo += 3;
    Text(SatirNo, 2, Msg(1243, "VAT totals"));
    RapFrm.StyleRow(SatirNo++, rlTotal);
    Text(SatirNo, 2, Msg(1244, "Purchase VAT"));
    Amount(SatirNo++, 3, blocks[0].total.vat);
    Text(SatirNo, 2, Msg(1245, "Sales VAT"));
    Amount(SatirNo++, 3, blocks[1].total.vat);
    // The buyer pays what he withholds; a return counts on the other side.
    const auto& [bought, sold, fromCustomers, toSuppliers] = blocks;
    // The names above depend on the order of the blocks. For example, VAT of 180 sold, 100 bought,
    // 10 returned by customers and 5 returned to suppliers, with 20 withheld, nothing deferred and
    // 3 not deducted, gives 180 - 100 - 10 + 5 - 20 - 0 + 3 = 58 payable.
    const long double withheld = sold.total.withheld - fromCustomers.total.withheld,
                      deferred = sold.total.unclaimed - fromCustomers.total.unclaimed,
                      notDeducted = bought.total.unclaimed - toSuppliers.total.unclaimed,
                      owed = sold.total.vat - bought.total.vat - fromCustomers.total.vat + toSuppliers.total.vat
        - withheld - deferred + notDeducted;
    // Zero amounts are left out, so between none and five lines appear here.
    for (const auto& [name, value] : {std::pair(InvoiceText(1276), fromCustomers.total.vat),
             {InvoiceText(1277), toSuppliers.total.vat}, {Msg(3933, "Withholding"), withheld},
             {Msg(28077, "Deferred VAT of exports"), deferred}, {Msg(28078, "VAT that is not deducted"), notDeducted}})
        if (value) {
            Text(SatirNo, 2, name);
            Amount(SatirNo++, 3, value);
        }
    Text(SatirNo, 2, owed < 0 ? Msg(28076, "VAT carried over") : Msg(28075, "VAT payable"));
    // The label carries the sign: -40 is printed as 40 beside the text for VAT carried over.
    Amount(SatirNo, 3, std::abs(owed));
    RapFrm.StyleRow(SatirNo++, rlTotal);
    SatirNo++;
}

// Comes after the groups because it opens a sheet of its own at the end and resets SatirNo. Titles
// leaves the cursor at row 3, where the entries of each kind begin; a kind takes 4 columns, so
// they start at columns 1, 5, 9 and 13.
void TKdvIcmalRaporu::TevkifatDetayYaz()
{
    IRaporBook& book = *RapFrm.RaporBook;
    book.AddSheet();
    book.SetSheetName(book.NumSheets(), Msg(-7512, "Withholding details"));
    SatirNo = 1;
    Titles({Msg(1278, "Rate"), Msg(28001, "Withheld share"), Msg(1279, "Base"), Msg(3933, "Withholding")}, 0);
    for (int col = 1; const auto& entries : summary.withholding) {
        for (int row = SatirNo; const auto& [key, amounts] : entries) {
            Text(row, col, Rate(key.first) + '%');
            Text(row, col + 1, key.second);
            Amount(row, col + 2, amounts.base);
            Amount(row++, col + 3, amounts.withheld);
        }
        col += 4;
    }
}
}

TKDV_icmali::TKDV_icmali(TComponent* owner)
    : TFaturaRap_OnSorguForm(owner, "KDV_icmali", 5023, "75E2F95B-5F0A-4891-A5BC-B5D4BD39FB4C", fsNone)
{
    LandScape->SetItemIndex(1);  // upright, so many columns would be too small to read
    const int year = QDate::currentDate().year();
    Trh__1->SetEditMask(GetDateEditMask());
    Trh__2->SetEditMask(GetDateEditMask());
    // The period starts out as the whole current calendar year.
    Trh__1->SetDate(DateOf(year, 1, 1));
    Trh__2->SetDate(DateOf(year, 12, 31));
    chkAllSube->SetVisible(NeededSession().Company().MerkezMi);
}

void TKDV_icmali::FormCreate(TComponent* sender)
{
    TFaturaRap_OnSorguForm::FormCreate(sender);
    // The choices of this report sit on TabSheet1, so these pages of the base form are hidden once
    // it has been created.
    for (TTabSheet* page : {&*GenelKisit0, &*KisitTabSheet, &*SiralamaTabSheet})
        page->SetTabVisible(false);
    OnSorguPCont->SetActivePage(TabSheet1);
    // Enables the breakdown that RaporBtn1Click asks for with IsKirilim.
    PrjReh->SetKirilimEnable(true);
}

void TKDV_icmali::RaporBtn1Click(TComponent*)
{
    // If either date is invalid no report starts, and the focus goes to the first date even when
    // the second is the wrong one.
    if (!Trh__1->Date().isValid() || !Trh__2->Date().isValid())
        return FocusLater(Trh__1);
    // projectCondition is the restriction for the query, with D as the table name, while
    // projectRange is the text that GrupBaslikYaz prints.
    const TKdvIcmalSecenekleri options{.Bas_Trh = Trh__1->Date(),
        .Bit_Trh = Trh__2->Date(),
        .byProject = PrjReh->IsKirilim(),
        .projectCondition = PrjReh->SqlTableNameKisit("D"),
        .projectRange =
            PrjReh->HasProjeKisit() ? PrjReh->edtProjealt->Text() + '-' + PrjReh->edtProjeust->Text() : QString(),
        .SifirKdvDokulsun = SifirKdvDok->Checked(),
        .SubelerdeKumulatif = chkAllSube->Checked(),
        .TevkifatDetayli = chkTevkifatDetayli->Checked()};
    TRaporThread::Start(std::make_unique<TKdvIcmalRaporu>(NewRaporForm(), options));
}
