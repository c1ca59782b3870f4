#include "module/conditions/variants/variant_matrix.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/turkish.h"
#include <numeric>

double TVariantMatrix::TRow::Total() const
{
    return std::accumulate(
        Cells.begin(), Cells.end(), 0., [](double sum, const TCell& cell) { return sum + cell.Miktar; });
}

double TVariantMatrix::TRow::SetTotal() const
{
    return std::accumulate(
        Cells.begin(), Cells.end(), 0., [](double sum, const TCell& cell) { return sum + cell.SetMiktari; });
}

void TVariantMatrix::TRow::OrderSets(double count)
{
    for (TCell& cell : Cells)
        cell.Miktar = cell.SetMiktari * count;
    Dahil = count != 0;
}

double TVariantMatrix::TRow::OrderTotal(double pieces)
{
    const double sets = SetTotal() > 0 ? RoundToDecimals(pieces / SetTotal(), 8) : 0;
    if (sets != std::floor(sets))
        return SetTotal() * std::ceil(sets) - pieces;
    OrderSets(sets);
    return 0;
}

double TVariantMatrix::ColumnTotal(size_t column) const
{
    return std::accumulate(
        Rows.begin(), Rows.end(), 0., [&](double sum, const TRow& row) { return sum + row.Cells[column].Miktar; });
}

using TMatrixCells = std::map<TVaryant, std::map<QString, TVariantMatrix::TCell>>;  // by row, then by column

static void LayOutCells(TVariantMatrix& matrix, TMatrixCells& cells)
{
    for (const auto& [values, row] : cells)
        for (const auto& [column, cell] : row)
            if (!matrix.Columns.contains(column))
                matrix.Columns += column;
    std::ranges::sort(matrix.Columns, ComesBefore);
    for (auto& [values, row] : cells) {
        matrix.Rows.push_back({values});
        for (const QString& column : matrix.Columns)
            matrix.Rows.back().Cells.push_back(row[column]);
    }
}

TVariantMatrix MatrixOfStock(const TEsnOzellikler& features, const TKnownVariants& known)
{
    const auto across = std::ranges::find(features.Ozellikler, true, &TEsnOzellik::Sutun);
    if (across == features.Ozellikler.end())
        return {};
    const qsizetype place = across - features.Ozellikler.begin();
    TVariantMatrix matrix{features.Ozellikler, *across};
    matrix.RowFeatures.erase(matrix.RowFeatures.begin() + place);
    TMatrixCells cells;
    for (const auto& [values, variant] : known) {
        TVaryant down = values;
        const QString column = down.takeAt(place);
        cells[down][column] = {variant.YapKod, variant.Bakiye};
    }
    LayOutCells(matrix, cells);
    return matrix;
}

// An assortment that names no feature for its columns takes the values that the stock has entered for it.
static QString AssortmentCellsStatement(const QString& stock, const QString& assortment)
{
    return Sql(
        "SELECT M.BOZKOD, T.ANADEGERKOD, COALESCE(M.AOZKOD, S.ASORTIOZKOD), COALESCE(S.ASORTIOZDEGER, "
        "T.ASORTIDEGERKOD),"
        " T.MIKTAR, CASE WHEN M.AOZKOD IS NOT NULL THEN T.YAPKOD END"
        " FROM ASORTIMAS M INNER JOIN ASORTITRA T ON T.AKOD = M.ASORTIKOD AND T.ANAOZKOD = M.BOZKOD AND T.MIKTAR > 0"
        " LEFT JOIN STOKASORTITRA S ON M.AOZKOD IS NULL AND S.ASORTIKOD = M.ASORTIKOD AND S.STOK_KODU = %1"
        " WHERE M.ASORTIKOD = %2 AND (M.BDEGERKOD IS NULL OR T.ANADEGERKOD = M.BDEGERKOD)"
        " AND (T.ASORTIOZKOD = M.AOZKOD OR S.ASORTIOZDEGER IS NOT NULL)",
        stock, assortment);
}

TVariantMatrix MatrixOfAssortment(
    const QString& stock, const QString& assortment, const TEsnOzellikler& features, const TKnownVariants& known)
{
    TXQuery q;
    if (!q.RecSQL(AssortmentCellsStatement(stock, assortment)))
        return {};
    const std::vector<TEsnOzellik>& list = features.Ozellikler;
    const auto down = std::ranges::find(list, q.Fields(0).AsString(), &TEsnOzellik::Kod);
    const auto across = std::ranges::find(list, q.Fields(2).AsString(), &TEsnOzellik::Kod);
    if (down == list.end() || across == list.end())
        return {};
    std::map<std::pair<QString, QString>, TKnownVariant> ofStock;
    for (const auto& [values, variant] : known)
        ofStock.insert({{values[down - list.begin()], values[across - list.begin()]}, variant});
    TMatrixCells cells;
    for (; !q.Eof(); q.Next()) {
        const QString row = q.Fields(1).AsString(), column = q.Fields(3).AsString(), named = q.Fields(5).AsString();
        const TKnownVariant& own = ofStock[{row, column}];
        if (const QString code = named.isEmpty() ? own.YapKod : named; !code.isEmpty())
            cells[{row}][column] = {code, own.Bakiye, q.Fields(4).AsFloat()};
    }
    TVariantMatrix matrix{{*down}, *across};
    LayOutCells(matrix, cells);
    return matrix;
}
