/*
 * Shares the lines of a purchase invoice among the projects that the goods of its waybills came
 * for. The open rows of the waybills are read once, in a fixed order, and the lines use up pieces
 * of that one list in turn, so a later line finds what earlier ones have left. A line of one
 * project just gets its name; one of several is divided, its first part staying in its place and
 * the others going back to the caller. Nothing is written to the tables here.
 */
#include "module/invoice/document/links/billed/goods_of_projects.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/billed/goods_to_take.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/lines/line_list.h"

namespace {
struct TGoodsOfProject {
    TGoodsCode goods;
    QString project;
    double pieces = 0;
};
using TPiecesByProject = std::vector<std::pair<QString, double>>;
}

static std::vector<TGoodsOfProject> GoodsByProject(const TGnlFat& invoice)
{
    // An empty list stops both callers: AreOfSeveralProjects then answers false, and
    // ShareByProjects finds no project for a line.
    if (NeededSession().State().ProjeUygulamasiVar != 'E' || invoice.FAltFat != afAFat || invoice.Onaylandimi())
        return {};
    const QStringList waybills = WaybillsBeside(invoice);
    if (waybills.isEmpty())
        return {};
    std::vector<TGoodsOfProject> goods;
    // False sorts before true, so the waybills that WaybillsForOthers names come last. Rows
    // without a project are left out; what a line bills of them ends up in its last part.
    const QString statement = Sql("select stok_kodu, yapkod, proje_kodu, sthar_gcmik from tblsthar where %1 and "
                                  "proje_kodu<>'' order by fisno in %2, sthar_tarih, fisno, sira",
        OpenRows(invoice, waybills), WaybillsForOthers(invoice, waybills));
    const CachedRows rows(Database().run(statement.toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        goods.push_back({{rows.Text("stok_kodu", row), rows.Text("yapkod", row)}, rows.Text("proje_kodu", row),
            rows.Float("sthar_gcmik", row)});
    return goods;
}

bool AreOfSeveralProjects(const TGnlFat& invoice)
{
    const std::vector<TGoodsOfProject> goods = GoodsByProject(invoice);
    const auto isOfHeader = [&](const TGoodsOfProject& each) { return each.project == invoice.Ust.Proje_Kodu; };
    // Rows for P1 and P2 under a header of P3 answer false: one of them has to be of the header's
    // project, and another not.
    return std::ranges::any_of(goods, isOfHeader) && !std::ranges::all_of(goods, isOfHeader);
}

// Whose goods the line bills. It takes them of those that "came".
static TPiecesByProject TakeProjects(const TGnlKalem& line, std::vector<TGoodsOfProject>& came)
{
    // A line of 10 meets rows of 6 for P1, 3 for P2 and 4 for P1. It takes 6, 3 and 1, which makes
    // 7 for P1 and 3 for P2, and the last row keeps 3 for later lines.
    TPiecesByProject projects;
    double left = line.STra_GCMIK;
    for (TGoodsOfProject& each : came) {
        const double pieces = std::min(left, each.pieces);
        if (pieces <= 0 || each.goods != TGoodsCode(line.STra_KOD, line.Yapkod))
            continue;
        each.pieces -= pieces;
        left = RoundToDecimals((long double)left - pieces, 8);
        auto known = std::ranges::find(projects, each.project, &TPiecesByProject::value_type::first);
        // Adding may move the vector's storage, so the iterator that emplace answers replaces the
        // old one.
        if (known == projects.end())
            known = projects.emplace(known, each.project, 0);
        known->second += pieces;
    }
    return projects;
}

static std::vector<TGnlKalem> DivideByProjects(
    const TGnlFat& invoice, const TGnlKalem& line, const TPiecesByProject& projects)
{
    std::vector<TGnlKalem> parts;
    double left = line.STra_GCMIK;
    for (const auto& [project, pieces] : projects) {
        TGnlKalem& part = parts.emplace_back(line);
        part.ProjeKodu = project;
        part.STra_GCMIK = pieces;
        left = RoundToDecimals((long double)left - pieces, 8);
    }
    // The caller skips lines without a project, so there is a last part. Of 10 billed, with 6 for
    // P1 and 3 for P2, the part of P2 becomes 4.
    parts.back().STra_GCMIK += left;  // has come without a waybill
    // Until here the parts are full copies but for project and quantity. Serials and amounts
    // follow once the quantities are settled.
    DivideSerials(line, parts);
    ShareAmounts(invoice, parts);
    return parts;
}

std::vector<TGnlKalem> ShareByProjects(TGnlFat& invoice)
{
    std::vector<TGoodsOfProject> came = GoodsByProject(invoice);
    std::vector<TGnlKalem> others;
    for (const TGnlKalemPtr& line : invoice.FGnlKalemler.KlmList()) {
        if (line->ProjeKodu != invoice.Ust.Proje_Kodu || !line->Irsaliyeno.isEmpty() || line->STra_GCMIK <= 0)
            continue;  // somebody has said it
        // A line that stays whole takes its pieces, too, or the lines after it would count them
        // again.
        const TPiecesByProject projects = TakeProjects(*line, came);
        if (projects.empty())
            continue;
        const bool staysWhole = IsInOnePiece(*line) || line->STra_MALFISK != 0 || line->KoliStok || line->IsInParcel();
        if (staysWhole || projects.size() == 1) {
            // The project with the most pieces wins; of equal ones, the one met first.
            line->ProjeKodu = std::ranges::max(projects, {}, &TPiecesByProject::value_type::second).first;
            continue;
        }
        const std::vector<TGnlKalem> parts = DivideByProjects(invoice, *line, projects);
        *line = parts.front();
        // The copies bear the key of the stored line, which stays with the first part.
        for (size_t i = 1; i < parts.size(); i++)
            others.emplace_back(parts[i]).IncKeyNo = 0;
    }
    return others;
}
