#include "module/invoice/document/links/former_terms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/key_list.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/returned_goods.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/lines/line_costs.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "platform/ui/questions.h"

TFormerTerms::TLines TFormerTerms::Read(TAltFat kind, const QList<int>& keys)
{
    const CachedRows rows(Database().run(Sql(
        "select l.*, %1 price, h.odemegunu, h.tipi in (%2,%3) in_cash, h.update_kodu from %4 l join %5 h on %6 where "
        "l.inckeyno in %7",
        NetPriceOf("l", IsOrder(kind) ? 2 : 1), int(ftKapali), int(ftMuhtelIf), SqlPiece{KalemTablosu(kind)},
        SqlPiece{AltFatUstTablo[kind]}, LinesOfHeader("l", "h"), SqlPiece{KeyList(keys)})
                                             .toStdString()));
    TLines lines;
    for (int row = 0; row < rows.RowCount(); row++) {
        const auto number = [&](const char* column) { return rows.Float(column, row); };
        const double gross = number("sthar_bf"), goods = number("sthar_gcmik"), paid = goods - number("sthar_malfisk"),
                     price = number("price") * (goods > 0 && paid > 0 ? goods / paid : 1);  // it counts free ones, too
        lines[rows.Integer("inckeyno", row)] = {.document = rows.Text("fisno", row),
            .pieces = number("sthar_gcmik") + number("exportmik"),
            .gross = gross,
            .vat = number("sthar_kdv"),
            .price = price,
            .foreign = gross != 0 ? price * number("sthar_dovfiat") / gross : 0,
            .currency = rows.Integer("sthar_dovtip", row),
            .days = rows.Integer("odemegunu", row),
            .inCash = rows.Text("in_cash", row) == "t",
            .unfinished = rows.Text("update_kodu", row) == "Y",
            .costs = {number("masrafpayi1"), number("masrafpayi2"), number("masrafpayi3")}};
    }
    return lines;
}

TFormerTerms::TFormerTerms(TGnlFat& document) : document(document)
{
    const TAltFat kind = document.FAltFat;
    const bool order = IsOrder(kind), sale = GoesOut(kind);
    if (!(order || IsInvoice(kind)) || StageOf(document) != Stage::Finished)
        return;
    QList<int> keys;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        keys += line->IncKeyNo;
    const SqlPiece own{KeyList(keys)};
    const CachedRows rows(Database().run(
        (order ? Sql("select o.inckeyno, l.inckeyno made from tblsipatra o join sthar l on l.sthar_sipnum=o.fisno and "
                     "l.stra_sipkont=o.stra_sipkont and l.stok_kodu=o.stok_kodu and l.sthar_aciklama=o.sthar_aciklama "
                     "and l.sthar_ftirsip in %1 where o.inckeyno in %2",
             sale ? QStringList{"1", "3"} : QStringList{"2", "4"}, own)
               : Sql("select i.inckeyno, l.inckeyno made from (select * from tblsthar where %1) l join tblkalemdetay d "
                     "on d.refinckeyno=l.inckeyno and d.tablotipi=1 join tblsthar i on i.stok_kodu=l.stok_kodu and "
                     "i.sira=d.iadesirano where l.sthar_ftirsip in %2 and i.inckeyno in %3",
                   LinesReturning(document.EskiUst), sale ? QStringList{"2", "4"} : QStringList{"1", "3"}, own))
            .toStdString()));
    QList<int> others;
    for (int row = 0; row < rows.RowCount(); row++) {
        links.emplace_back(rows.Integer("inckeyno", row), rows.Integer("made", row));
        others += links.back().second;
    }
    if (links.empty())
        return;
    before = Read(kind, keys);
    made = Read(sale ? afSFat : afAFat, others);
}

// Less than that comes from rounding.
static constexpr double kKurus = 0.0101;

// A delivery may have the same dollars at another rate.
bool TFormerTerms::HadPrice(const TLine& made, const TLine& before, const TLine& now)
{
    const auto had = [&](double TLine::*price) {
        const auto differs = [&](const TLine& one, const TLine& other) {
            return std::fabs(one.*price - other.*price) * std::max(made.pieces, 1.0) > kKurus;
        };
        return !differs(made, before) && differs(now, before);
    };
    return had(&TLine::price)
        || (before.currency > 0 && made.currency == before.currency && now.currency == before.currency
            && had(&TLine::foreign));
}

void TFormerTerms::Tell() const
{
    if (links.empty())
        return;
    const bool order = IsOrder(document.FAltFat);
    const TUstBilgiler &was = document.EskiUst, &is = document.Ust;
    std::map<QString, QStringList> former;  // by document
    const auto note = [&](const TLine& line, const QString& what) {
        if (QStringList& noted = former[line.document]; !noted.contains(what))
            noted += what;
    };
    const bool otherTerm = order && was.OdemeGunu != is.OdemeGunu && !IsDueWithLines(document);
    const TLines now = Read(document.FAltFat, before.keys());
    for (const auto& [own, other] : links) {
        const auto line = now.find(own);
        if (line == now.end())
            continue;
        const TLine &had = before[own], &one = made[other];
        const bool renewsDiscounts = !order && one.unfinished && had.gross == line->gross;  // when it is opened
        if (HadPrice(one, had, *line) && !renewsDiscounts)
            note(one, Msg(22363, "price or discount"));
        if (one.vat == had.vat && line->vat != had.vat)
            note(one, Msg(22337, "VAT rate"));
        if (otherTerm && one.days == was.OdemeGunu && !one.inCash)
            note(one, Msg(22364, "term"));
    }
    const auto [missing, last] = UnchargedCosts(document);
    for (int i = 1; order && i <= 3; i++) {
        if (missing[i] > 0 && is.Fat_AltM[i] > was.Fat_AltM[i])
            former[last] += CostName(document.Prm, i);
        double charged = 0;
        for (const TLine& line : made)
            charged += line.costs[i];
        if (charged > is.Fat_AltM[i] + kKurus && charged <= was.Fat_AltM[i] + kKurus)
            for (const TLine& line : made)
                if (line.costs[i] > 0)
                    note(line, CostName(document.Prm, i));
    }
    std::map<QString, QStringList> alike;
    for (const auto& [name, what] : former)
        alike[what.join(", ")] += name;
    QStringList told;
    for (const auto& [what, names] : alike)
        told += (order ? Msg(22362, "%1 has the former terms of the order") : Msg(21975, "%1 gives goods back"))
                    .arg(names.join(", "), what);
    if (!told.isEmpty())
        Database().atEnd([text = told.join('\n')](bool committed) {
            if (committed)
                ShowMessageDialog(text, mkNotice);
        });
}
