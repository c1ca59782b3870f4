#include "module/invoice/document/links/billed/goods_of_projects.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/lines/as_sent.h"
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/lines/line_list.h"

namespace {
struct TGoodsOfProject {
    std::pair<QString, QString> goods;  // stock and variant
    QString project;
    double pieces = 0;
};
}

static std::vector<TGoodsOfProject> GoodsByProject(const TGnlFat& invoice)
{
    if (NeededSession().State().ProjeUygulamasiVar != 'E' || invoice.FAltFat != afAFat || invoice.Onaylandimi())
        return {};
    const QStringList waybills = WaybillsBeside(invoice);
    if (waybills.isEmpty())
        return {};
    std::vector<TGoodsOfProject> goods;
    const CachedRows rows(Database().run(Sql("select stok_kodu, yapkod, proje_kodu, sthar_gcmik from tblsthar where %1 "
                                             "and proje_kodu<>'' order by fisno in %2, sthar_tarih, fisno, sira",
        OpenRows(invoice, waybills), WaybillsForOthers(invoice, waybills))
                                             .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        goods.push_back({{rows.Text("stok_kodu", row), rows.Text("yapkod", row)}, rows.Text("proje_kodu", row),
            rows.Float("sthar_gcmik", row)});
    return goods;
}

bool AreOfSeveralProjects(const TGnlFat& invoice)
{
    const std::vector<TGoodsOfProject> goods = GoodsByProject(invoice);
    const auto isOfHeader = [&](const TGoodsOfProject& each) { return each.project == invoice.Ust.Proje_Kodu; };
    return std::ranges::any_of(goods, isOfHeader) && !std::ranges::all_of(goods, isOfHeader);
}

std::vector<TGnlKalem> ShareByProjects(TGnlFat& invoice)
{
    std::vector<TGoodsOfProject> came = GoodsByProject(invoice);
    std::vector<TGnlKalem> others;
    for (const TGnlKalemPtr& line : invoice.FGnlKalemler.KlmList()) {
        if (line->ProjeKodu != invoice.Ust.Proje_Kodu || !line->Irsaliyeno.isEmpty() || line->STra_GCMIK <= 0)
            continue;  // somebody has said it
        std::vector<std::pair<QString, double>> projects;
        double left = line->STra_GCMIK;
        for (TGoodsOfProject& each : came)
            if (const double pieces = std::min(left, each.pieces);
                pieces > 0 && each.goods == std::pair(QString(line->STra_KOD), QString(line->Yapkod))) {
                each.pieces -= pieces;
                left = RoundToDecimals((long double)left - pieces, 8);
                auto known = std::ranges::find(projects, each.project, &std::pair<QString, double>::first);
                if (known == projects.end())
                    known = projects.emplace(known, each.project, 0);
                known->second += pieces;
            }
        if (projects.empty())
            continue;
        if (IsInOnePiece(*line) || line->STra_MALFISK != 0 || line->KoliStok || line->Koli_Inc > 0)
            projects = {std::ranges::max(projects, {}, &std::pair<QString, double>::second)};
        else
            projects.back().second += left;  // has come without a waybill
        std::vector<TGnlKalem> pieces;
        for (const auto& [project, quantity] : projects) {
            pieces.push_back(*line);
            pieces.back().ProjeKodu = project;
            if (projects.size() > 1)
                pieces.back().STra_GCMIK = quantity;
        }
        if (pieces.size() > 1) {
            DivideSerials(*line, pieces);
            ShareSentGoods(pieces);
        }
        *line = pieces.front();
        for (size_t i = 1; i < pieces.size(); i++)
            others.emplace_back(pieces[i]).IncKeyNo = 0;
    }
    return others;
}
