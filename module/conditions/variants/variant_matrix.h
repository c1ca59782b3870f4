// Variants laid out in rows and columns: the values of one feature across, the other features down. With an assortment
// each row is a set, and its cells know what one set holds.
#pragma once
#include "module/conditions/variants/variant_features.h"

struct TVariantMatrix {
    struct TCell {
        QString YapKod;  // empty: there is no such variant
        double Bakiye = 0, SetMiktari = 0, Miktar = 0;
    };
    struct TRow {
        TVaryant Values;  // of RowFeatures
        std::vector<TCell> Cells;
        double Fiyat = 0;
        bool Dahil = true;  // a set that goes into the document
        double Total() const;
        double SetTotal() const;  // pieces of one set
        double Sets() const { return SetTotal() > 0 ? Total() / SetTotal() : 0; }
        void OrderSets(double count);
        double OrderTotal(double pieces);  // answers what they lack of whole sets; then nothing has changed
    };
    std::vector<TEsnOzellik> RowFeatures;
    TEsnOzellik ColumnFeature;
    QStringList Columns;
    std::vector<TRow> Rows;
    double ColumnTotal(size_t column) const;
};

// Without rows where the stock has no column feature or no variant with a code.
TVariantMatrix MatrixOfStock(const TEsnOzellikler& features, const TKnownVariants& known);
// Without rows where the assortment holds nothing.
TVariantMatrix MatrixOfAssortment(
    const QString& stock, const QString& assortment, const TEsnOzellikler& features, const TKnownVariants& known);
