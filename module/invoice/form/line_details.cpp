// How the amounts of a line came about: one row a line, read only.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/invoice/form/line_editor.h"
using namespace line_editor;

namespace {
using TCell = std::function<QString(const TGnlKalem& line, const TGnlKalem& calculated)>;
// A column of the window together with the function that writes its cells. The function gets the
// line and its calculated copy and picks the one it needs. Entries with present false are removed
// before the grid is built; number decides between right and left alignment.
struct TDetailColumn { QString title; int width; bool present; TCell text; bool number = true; };

class TLineDetails : public TKorForm {
public:
    TLineDetails(TComponent* owner, const QString& title) : TKorForm(owner, "KalemDetay", {.width = 1200, .height = 600}) { SetCaption(title); }
    Ctl<TStrGrid> Liste{this, "Liste", {.align = alClient}};
};
}

// Lists all possible columns in display order and then drops those the settings do not call for.
// The cell functions keep a reference to the document, so the result must not outlive it.
static std::vector<TDetailColumn> Columns(const TGnlFatFrm& f)
{
    const TGnlFat& document = *f.GnlFat;
    const PARAM& prm = *f.GnlPrm;
    const TG_VClass& company = NeededSession().Company();
    const auto number = [&document](TNDSType kind, double value) { return FormatNDSValue(value, document.NDSVal[kind], document.NDSOndalikTipi); };
    // Four makers of cell functions: of and detail read the line itself, calculated and share read
    // the calculated copy. detail and share go one level deeper, into KalemDetay. Choosing the
    // wrong one still compiles but shows the figure from the other source.
    const auto of = [&](TNDSType kind, auto field) -> TCell { return [=](const TGnlKalem& line, const TGnlKalem&) { return number(kind, line.*field); }; };
    const auto calculated = [&](TNDSType kind, auto field) -> TCell { return [=](const TGnlKalem&, const TGnlKalem& copy) { return number(kind, copy.*field); }; };
    const auto detail = [&](TNDSType kind, double TGnlKalemDetay::* field) -> TCell { return [=](const TGnlKalem& line, const TGnlKalem&) { return number(kind, line.KalemDetay.*field); }; };
    const auto share = [&](TNDSType kind, double TGnlKalemDetay::* field) -> TCell { return [=](const TGnlKalem&, const TGnlKalem& copy) { return number(kind, copy.KalemDetay.*field); }; };
    using K = TGnlKalem;
    using D = TGnlKalemDetay;
    const bool foreign = prm.DOVIZ_TAKIP == 'E', discounts = prm.MAL_BAZI_ISKONTOSU == 'E';

    // Two cells guard or switch on a value. A unit index outside 1 to 5 falls back to the first
    // unit, and the first discount is formatted as an amount when Isk_Flag is itTutar, otherwise
    // as a rate.
    std::vector<TDetailColumn> columns = {
        {Message(500), 110, true, [](const K& line, const K&) { return QString(line.STra_KOD); }, false},
        {Message(1575), 220, true, [](const K& line, const K&) { return QString(line.MALADI); }, false},
        {Message(2554), 120, company.EsnekYap, [](const K& line, const K&) { return QString(line.Yapkod); }, false},
        {Message(501), 80, true, of(ndstMiktar, &K::STra_GCMIK)},
        {Message(522), 60, true, [](const K& line, const K&) { return QString(line.OBR[line.Olcubr >= 1 && line.Olcubr <= 5 ? line.Olcubr : 1]); }, false},
        {Message(2946), 60, foreign, [](const K& line, const K&) { return QString::number(line.STra_DOVTIP); }, false},
        {Message(1311), 80, foreign, detail(ndstKur, &D::Sthar_Kur)},
        {Message(933), 90, true, of(ndstFiyat, &K::STra_BF)},
        {Message(1614), 90, foreign, of(ndstDovFiyat, &K::STra_DOVFIAT)},
        {Message(504), 90, true, calculated(ndstFiyat, &K::STra_NF)},
        {Message(5760), 90, foreign, detail(ndstDovFiyat, &D::STHAR_DOVNF)},
        {Message(4226), 90, true, calculated(ndstTutar, &K::SatirKdvTutari)},
        {Message(5761), 90, true, calculated(ndstTutar, &K::Stra_Otv)},
        {Message(3933), 90, prm.FAT_ALTM2_VARMI == 'E' && prm.FAT_ALTM2_TANIM == "TEVKİFAT", share(ndstTutar, &D::STHAR_TEVKIFAT)},
        {Message(5762), 90, bool(prm.STOPAJUYGULAMASI), share(ndstTutar, &D::StopajTutar)},
        {Message(1617), 80, discounts, [=](const K& line, const K&) { return number(line.Isk_Flag == itTutar ? ndstTutar : ndstOran, line.STra_SatIsk); }}};
    const int steps = prm.KADEMELI;
    const std::pair<int, double K::*> further[] = {{1618, &K::STra_SatIsk2}, {537, &K::STra_SatIsk3}, {2127, &K::STra_SatIsk4}, {2128, &K::STra_SatIsk5}, {2129, &K::STra_SatIsk6}};
    // The array starts at the second discount, hence the offset of 2. With KADEMELI at 3, indexes
    // 0 and 1 pass (2 and 3 are within it), while index 2 would need 4.
    for (size_t i = 0; i < std::size(further); i++)
        columns.push_back({Message(further[i].first), 80, discounts && steps >= int(i) + 2, of(ndstOran, further[i].second)});
    columns.push_back({Message(1639), 90, prm.ISKONTO3 == 'E', share(ndstTutar, &D::GenIsk1)});
    columns.push_back({Message(1640), 90, prm.ISKONTO4 == 'E', share(ndstTutar, &D::GenIsk2)});
    columns.push_back({Message(1641), 90, prm.ISKONTO5 == 'E', share(ndstTutar, &D::GenIsk3)});
    // The remaining columns keep their order, so an index into this vector is also the offset of
    // the column in the grid.
    std::erase_if(columns, [](const TDetailColumn& column) { return !column.present; });
    return columns;
}

void TGnlFatFrm::KalemDetayIzleClick(TComponent*)
{
    if (!KalemSayisi())
        return;
    // Applies to new documents only. The discounts from the conditions have to be in the document
    // before the totals are formed, or the figures shown would lack them.
    if (GnlFat->IsYeni() && ConditionsApply() && ConditionDiscountsToApply())
        ApplyConditionGeneralDiscounts();
    // The totals are formed anew before any cell is read, so the window shows the document as it
    // stands now. Opening it is therefore not without effect on the document.
    GnlFat->ToplamOlustur(true, ConditionsApply(), nullptr);
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const std::vector<TDetailColumn> columns = Columns(*this);
    TLineDetails* window = TForm::New<TLineDetails>(this, Message(5759));
    TStrGrid& grid = *window->Liste;
    for (const TDetailColumn& column : columns)
        grid.AddColumn(column.title, column.width, column.number ? taRightJustify : taLeftJustify);
    grid.SetDataRowCount(lines.KalemAdedi());
    // Negative when the active line is not among the lines; the grid's selection is then left as
    // it is.
    const int chosen = lines.KalemIndex(FAktifKalem);
    for (int i = 0; i < lines.KalemAdedi(); i++) {
        const int row = grid.FixedRows() + i;
        const TGnlKalem& line = *lines.GetKalem(i);
        // Without a calculated copy the line stands in for it below, so the calculated columns
        // show the line's own values instead of failing on null.
        const TGnlKalem* calculated = lines.GetYedekKalem(i);
        grid.SetCells(0, row, QString::number(i + 1));
        // Data cells start after the fixed columns, the first of which holds the line number
        // counted from 1.
        for (size_t column = 0; column < columns.size(); column++)
            grid.SetCells(grid.FixedCols() + int(column), row, columns[column].text(line, calculated ? *calculated : line));
    }
    if (chosen >= 0)
        grid.SetRow(grid.FixedRows() + chosen);
    // Comes after the cells are filled, so that the widths can take the contents into account.
    grid.ApplyBestFit();
    window->ShowModal();
    // ShowModal returns once the window is closed. The grid reference belongs to the window and
    // must not be used after this.
    window->Free();
}
