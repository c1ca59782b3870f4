// How the amounts of a line came about: one row a line, read only.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/invoice/form/lines/line_editor.h"
using namespace line_editor;

namespace {
using TCell = std::function<QString(const TGnlKalem& line, const TGnlKalem& calculated)>;
struct TDetailColumn {
    QString title;
    int width;
    bool present;
    TCell text;
    bool number = true;
};

class TLineDetails : public TKorForm {
public:
    TLineDetails(TComponent* owner, const QString& title)
        : TKorForm(owner, "KalemDetay", {.width = 1200, .height = 600})
    {
        SetCaption(title);
    }
    Ctl<TStrGrid> Liste{this, "Liste", {.align = alClient}};
};
}

static std::vector<TDetailColumn> Columns(const TGnlFatFrm& f)
{
    const TGnlFat& document = *f.GnlFat;
    const PARAM& prm = *f.GnlPrm;
    const TG_VClass& company = NeededSession().Company();
    const auto number = [&document](TNDSType kind, double value) {
        return FormatNDSValue(value, document.NDSVal[kind], document.NDSOndalikTipi);
    };
    const auto of = [&](TNDSType kind, auto field) -> TCell {
        return [=](const TGnlKalem& line, const TGnlKalem&) { return number(kind, line.*field); };
    };
    const auto calculated = [&](TNDSType kind, auto field) -> TCell {
        return [=](const TGnlKalem&, const TGnlKalem& copy) { return number(kind, copy.*field); };
    };
    const auto detail = [&](TNDSType kind, double TGnlKalemDetay::*field) -> TCell {
        return [=](const TGnlKalem& line, const TGnlKalem&) { return number(kind, line.KalemDetay.*field); };
    };
    const auto share = [&](TNDSType kind, double TGnlKalemDetay::*field) -> TCell {
        return [=](const TGnlKalem&, const TGnlKalem& copy) { return number(kind, copy.KalemDetay.*field); };
    };
    using K = TGnlKalem;
    using D = TGnlKalemDetay;
    const bool foreign = prm.DOVIZ_TAKIP == 'E', discounts = prm.MAL_BAZI_ISKONTOSU == 'E';

    std::vector<TDetailColumn> columns = {
        {Msg(500, "Stock code"), 110, true, [](const K& line, const K&) { return QString(line.STra_KOD); }, false},
        {Msg(1575, "Stock name"), 220, true, [](const K& line, const K&) { return QString(line.MALADI); }, false},
        {Msg(2554, "Variant code"), 120, company.EsnekYap, [](const K& line, const K&) { return QString(line.Yapkod); },
            false},
        {Msg(501, "Quantity"), 80, true,
            [=](const K& line, const K&) { return number(ndstMiktar, line.STra_GCMIK + line.Stra_Exportmik); }},
        {Msg(522, "Unit"), 60, true,
            [](const K& line, const K&) {
                return QString(line.OBR[line.Olcubr >= 1 && line.Olcubr <= 5 ? line.Olcubr : 1]);
            },
            false},
        {Msg(2946, "Currency"), 60, foreign, [](const K& line, const K&) { return QString::number(line.STra_DOVTIP); },
            false},
        {Msg(1311, "Exchange rate"), 80, foreign, detail(ndstKur, &D::Sthar_Kur)},
        {Msg(933, "Price"), 90, true, of(ndstFiyat, &K::STra_BF)},
        {Msg(1614, "Foreign price"), 90, foreign,
            [&document, number](const K& line, const K&) {
                return number(ndstDovFiyat, ForeignPriceOf(document, line));
            }},
        {Msg(504, "Net price"), 90, true, calculated(ndstFiyat, &K::STra_NF)},
        {Msg(5760, "Net foreign price"), 90, foreign, detail(ndstDovFiyat, &D::STHAR_DOVNF)},
        {Msg(4226, "VAT"), 90, true, calculated(ndstTutar, &K::SatirKdvTutari)},
        {Msg(5761, "Special consumption tax"), 90, true, calculated(ndstTutar, &K::Stra_Otv)},
        {Msg(3933, "Withholding"), 90, prm.FAT_ALTM2_VARMI == 'E' && prm.FAT_ALTM2_TANIM == "TEVKİFAT",
            share(ndstTutar, &D::STHAR_TEVKIFAT)},
        {Msg(5762, "Withholding tax"), 90, bool(prm.STOPAJUYGULAMASI), share(ndstTutar, &D::StopajTutar)},
        {Msg(1617, "Discount 1"), 80, discounts, [=](const K& line, const K&) {
             return number(line.Isk_Flag == itTutar ? ndstTutar : ndstOran, line.STra_SatIsk);
         }}};
    const int steps = prm.KADEMELI;
    const std::pair<int, double K::*> further[] = {{1618, &K::STra_SatIsk2}, {537, &K::STra_SatIsk3},
        {2127, &K::STra_SatIsk4}, {2128, &K::STra_SatIsk5}, {2129, &K::STra_SatIsk6}};
    for (size_t i = 0; i < std::size(further); i++)
        columns.push_back(
            {Message(further[i].first), 80, discounts && steps >= int(i) + 2, of(ndstOran, further[i].second)});
    columns.push_back({Msg(1639, "General discount 1"), 90, prm.ISKONTO3 == 'E', share(ndstTutar, &D::GenIsk1)});
    columns.push_back({Msg(1640, "General discount 2"), 90, prm.ISKONTO4 == 'E', share(ndstTutar, &D::GenIsk2)});
    columns.push_back({Msg(1641, "General discount 3"), 90, prm.ISKONTO5 == 'E', share(ndstTutar, &D::GenIsk3)});
    std::erase_if(columns, [](const TDetailColumn& column) { return !column.present; });
    return columns;
}

void TGnlFatFrm::KalemDetayIzleClick(TComponent*)
{
    if (!KalemSayisi())
        return;
    if (!GnlFat->Onaylandimi() && ConditionsApply() && ConditionDiscountsToApply())
        ApplyConditionGeneralDiscounts();
    GnlFat->ToplamOlustur({.conditions = ConditionsApply()});
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const std::vector<TDetailColumn> columns = Columns(*this);
    TLineDetails* window = TForm::New<TLineDetails>(this, Msg(5759, "Details of the lines"));
    TStrGrid& grid = *window->Liste;
    for (const TDetailColumn& column : columns)
        grid.AddColumn(column.title, column.width, column.number ? taRightJustify : taLeftJustify);
    grid.SetDataRowCount(lines.KalemAdedi());
    const int chosen = lines.KalemIndex(FAktifKalem);
    for (int i = 0; i < lines.KalemAdedi(); i++) {
        const int row = grid.FixedRows() + i;
        const TGnlKalem& line = *lines.GetKalem(i);
        const TGnlKalem* calculated = lines.GetYedekKalem(i);
        grid.SetCells(0, row, QString::number(i + 1));
        for (size_t column = 0; column < columns.size(); column++)
            grid.SetCells(
                grid.FixedCols() + int(column), row, columns[column].text(line, calculated ? *calculated : line));
    }
    if (chosen >= 0)
        grid.SetRow(grid.FixedRows() + chosen);
    grid.ApplyBestFit();
    window->ShowModal();
    window->Free();
}
