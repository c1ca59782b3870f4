// How the amounts of a line came about: one row a line, read only.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/form/conditions/conditions_tab.h"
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
        {Msg(5761, "Special consumption tax"), 90, true, calculated(ndstTutar, &K::SpecialTaxOfPiece)},
        {Msg(3933, "Withholding"), 90, prm.FAT_ALTM2_VARMI == 'E' && prm.FAT_ALTM2_TANIM == "TEVKİFAT",
            share(ndstTutar, &D::STHAR_TEVKIFAT)},
        {Msg(5466, "Accommodation tax"), 90,
            prm.KONAKLAMA && document.IsFatura() && document.Ust.Konaklama && GetLineExemptionCode(document, -1) <= 0,
            [&document, &prm, number](const K& line, const K&) {
                const double own = line.KalemDetay.AccommodationRate;
                return number(ndstTutar,
                    line.Stra_OTVFiyat * document.FGnlKalemler.HesMik(line) * (own > 0 ? own : prm.KONVERORAN) / 100);
            }},
        {Msg(5762, "Withholding tax"), 90, bool(prm.STOPAJUYGULAMASI), share(ndstTutar, &D::StopajTutar)},
        {Msg(1617, "Discount 1"), 80, discounts, [=](const K& line, const K&) {
             return number(line.Isk_Flag == itTutar ? ndstTutar : ndstOran, line.STra_SatIsk);
         }}};
    const int steps = prm.KADEMELI;
    columns.push_back(
        {Msg(5763, "Discount 1 in currency"), 90, discounts && foreign, detail(ndstDovTutar, &D::SatDovIsk1)});
    const struct {
        int title;
        double K::*rate;
        int foreignTitle;
        double D::*foreign;
    } further[] = {{1618, &K::STra_SatIsk2, 5764, &D::SatDovIsk2}, {537, &K::STra_SatIsk3, 5765, &D::SatDovIsk3},
        {2127, &K::STra_SatIsk4, 5766, &D::SatDovIsk4}, {2128, &K::STra_SatIsk5, 5767, &D::SatDovIsk5},
        {2129, &K::STra_SatIsk6, 5768, &D::SatDovIsk6}};
    for (int step = 2; const auto& each : further) {
        const bool present = discounts && steps >= step++;
        columns.push_back({Message(each.title), 80, present, of(ndstOran, each.rate)});
        columns.push_back({Message(each.foreignTitle), 90, present && foreign, detail(ndstDovTutar, each.foreign)});
    }
    const struct {
        int title;
        bool present;
        double D::*amount;
        int foreignTitle;
        double D::*foreign;
    } general[] = {{1639, prm.ISKONTO3 == 'E', &D::GenIsk1, 4149, &D::GenDovIsk1},
        {1640, prm.ISKONTO4 == 'E', &D::GenIsk2, 4150, &D::GenDovIsk2},
        {1641, prm.ISKONTO5 == 'E', &D::GenIsk3, 4151, &D::GenDovIsk3}};
    for (const auto& each : general) {
        columns.push_back({Message(each.title), 90, each.present, share(ndstTutar, each.amount)});
        columns.push_back(
            {Message(each.foreignTitle), 90, each.present && foreign, detail(ndstDovTutar, each.foreign)});
    }
    std::erase_if(columns, [](const TDetailColumn& column) { return !column.present; });
    return columns;
}

void TGnlFatFrm::KalemDetayIzleClick(TComponent*)
{
    if (!KalemSayisi())
        return;
    Kosullar->GiveDiscounts();
    GnlFat->ToplamOlustur();
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const std::vector<TDetailColumn> columns = Columns(*this);
    const int chosen = Kod->Text().isEmpty() ? -1 : lines.KalemIndex(FAktifKalem);  // in the editor: it alone
    std::vector<int> shown;
    for (int i = 0; i < lines.KalemAdedi(); i++)
        if (chosen < 0 || i == chosen)
            shown.push_back(i);
    TLineDetails* window = TForm::New<TLineDetails>(this, Msg(5759, "Details of the lines"));
    TStrGrid& grid = *window->Liste;
    for (const TDetailColumn& column : columns)
        grid.AddColumn(column.title, column.width, column.number ? taRightJustify : taLeftJustify);
    grid.SetDataRowCount(int(shown.size()));
    for (int row = grid.FixedRows(); const int i : shown) {
        const TGnlKalem& line = *lines.GetKalem(i);
        const TGnlKalem* calculated = lines.GetYedekKalem(i);
        grid.SetCells(0, row, QString::number(i + 1));
        for (size_t column = 0; column < columns.size(); column++)
            grid.SetCells(
                grid.FixedCols() + int(column), row, columns[column].text(line, calculated ? *calculated : line));
        row++;
    }
    grid.ApplyBestFit();
    window->ShowModal();
    window->Free();
}
