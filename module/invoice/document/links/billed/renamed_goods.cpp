#include "module/invoice/document/links/billed/renamed_goods.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/billed/goods_to_take.h"
#include "module/invoice/document/links/billed/stored_lines.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include <set>

namespace {
struct TNamedGoods {
    int key = 0;
    int source = 0;         // of a line: the row that it was made of; of what is set aside: its "joined"
    QString waybill, name;  // what its supplier calls them
    int place = 0;          // on the waybill
    TGoodsCode goods;
    double pieces = 0;

    bool IsCalled(const TNamedGoods& other) const { return !name.isEmpty() && name == other.name; }
    bool IsSameRow(const TNamedGoods& other) const { return waybill == other.waybill && place == other.place; }
};

class TGoodsNames {
public:
    explicit TGoodsNames(const TGnlFat& invoice);
    void FollowExchanged();
    void FollowLines();

    std::vector<std::pair<int, int>> renamed;  // what is set aside, and its line
    QStringList waybills;                      // of these
private:
    bool Bills(const TNamedGoods& line, const TNamedGoods& row) const;
    void Rename(TNamedGoods& row, const TNamedGoods& line);

    std::vector<TNamedGoods> lines, aside, open;  // open: of the waybills that something is set aside of
    TPiecesOfGoods beyond;                        // what the lines bill beyond what is set aside
};
}

TGoodsNames::TGoodsNames(const TGnlFat& invoice)
{
    const QString statement = Sql(
        "with aside as (select * from %1 where parcel=0), others as (select * from tblsthar where %2 union all select "
        "* from tblsthar where sube_kodu=%3 and sthar_ftirsip='4' and sthar_aciklama=%4 and fisno in (select waybill "
        "from aside)) select 'aside' as kind, rank, key, joined as source, waybill, place, stock, variant, "
        "supplier_name, pieces from aside union all select case sthar_ftirsip when '4' then 'open' else 'line' end, "
        "sira, inckeyno, irs_inckeyno, fisno, stra_irskont, stok_kodu, yapkod, coalesce(nullif(ekalan1,''),ekalan), "
        "sthar_gcmik from others order by rank, key",
        GoodsAside(invoice), LinesOfInvoice(invoice), int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod);
    const CachedRows rows(Database().run(statement.toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString kind = rows.Text("kind", row);
        std::vector<TNamedGoods>& list = kind == "line" ? lines : kind == "open" ? open : aside;
        list.push_back({rows.Integer("key", row), rows.Integer("source", row), rows.Text("waybill", row),
            rows.Text("supplier_name", row), rows.Integer("place", row),
            {rows.Text("stock", row), rows.Text("variant", row)}, rows.Float("pieces", row)});
    }
    for (const TNamedGoods& line : lines)
        beyond[line.goods] += line.pieces;
    for (const TNamedGoods& row : aside)
        beyond[row.goods] -= row.pieces;
}

void TGoodsNames::Rename(TNamedGoods& row, const TNamedGoods& line)
{
    beyond[row.goods] += row.pieces;
    beyond[line.goods] -= row.pieces;
    row.goods = line.goods;
    renamed.emplace_back(row.key, line.key);
    waybills += row.waybill;
}

// Lines that have each other's names by now leave the sums as they are.
void TGoodsNames::FollowExchanged()
{
    std::vector<std::pair<TNamedGoods*, const TNamedGoods*>> changed;
    std::set<TGoodsCode> before;
    for (TNamedGoods& row : aside)
        for (const TNamedGoods& line : lines)
            if (line.source == row.key && line.goods != row.goods && std::abs(line.pieces - row.pieces) < 1e-8) {
                changed.emplace_back(&row, &line);
                before.insert(row.goods);
            }
    for (const auto& [row, line] : changed)
        if (before.contains(line->goods))
            Rename(*row, *line);
}

// A line that was made of no waybill has the goods that its supplier calls the same, unless another row of the waybill
// has them.
bool TGoodsNames::Bills(const TNamedGoods& line, const TNamedGoods& row) const
{
    if (line.source > 0)
        return line.source == row.key || line.source == row.source;
    return line.IsCalled(row) && std::ranges::none_of(open, [&](const TNamedGoods& other) {
        return other.goods == line.goods && other.IsCalled(row) && !other.IsSameRow(row);
    });
}

void TGoodsNames::FollowLines()
{
    for (TNamedGoods& row : aside) {
        if (beyond[row.goods] + row.pieces > 1e-8)  // of these a line still bills some
            continue;
        const auto line = std::ranges::find_if(
            lines, [&](const TNamedGoods& each) { return beyond[each.goods] > 1e-8 && Bills(each, row); });
        if (line != lines.end())
            Rename(row, *line);
    }
}

void RenameGoodsAside(TGnlFat& invoice)
{
    TGoodsNames names(invoice);
    names.FollowExchanged();
    names.FollowLines();
    if (names.renamed.empty())
        return;
    names.waybills.removeDuplicates();
    WaybillParking(invoice, WaybillParking::Whole).Rename(names.renamed, names.waybills);
}
