/*
 * Reads an assortment of a stock as a matrix, with a row for each A value and a cell for each B
 * value, and gets balances in sets from the database function ASORTIBAKIYEBUL. The constructor
 * builds the whole matrix, ReadBalances fills in one number for each row afterwards, and
 * TAsortiHelperClass keeps matrices that were already read.
 */
#include "module/conditions/variants/assortments.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

void TAozdeger::UpdateMiktar()
{
    // With 3 sets and 2 pieces of a size in each, the cell gets 6.
    for (TBozdeger& cell : fbozdegerArr)
        cell.miktar = fSetmik * cell.SetMiktari;
}

TStokAsortiYapkod::TStokAsortiYapkod(const QString& stock, const QString& assortment)
    : fStok_kodu(stock), fAsorti_kodu(assortment)
{
    TXQuery q;
    q.RecSQL(Sql("SELECT Y.*, AM.OZACIK AOZACIK, AD.DEGERACIK ADEGERACIK, BM.OZACIK BOZACIK, BD.DEGERACIK BDEGERACIK"
                 " FROM STOKASORTIYAPKOD Y"
                 " LEFT JOIN ESNOZMAS AM ON AM.OZKOD = Y.AOZKOD"
                 " LEFT JOIN ESNOZTRA AD ON AD.OZKOD = Y.AOZKOD AND AD.DEGERKOD = Y.AOZDEGERKOD"
                 " LEFT JOIN ESNOZMAS BM ON BM.OZKOD = Y.BOZKOD"
                 " LEFT JOIN ESNOZTRA BD ON BD.OZKOD = Y.BOZKOD AND BD.DEGERKOD = Y.BOZDEGERKOD"
                 " WHERE Y.STOK_KODU = %1 AND Y.ASORTIKOD = %2 ORDER BY Y.AOZKOD, Y.AOZDEGERKOD",
        stock, assortment));
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    // The first pass collects each B value once, sorted by its code. This gives all rows the same
    // columns, even where an A value lacks some of them.
    std::map<QString, TBozdeger> columns;
    for (; !q.Eof(); q.Next())
        columns[text("BOZDEGERKOD")] = {text("BOZKOD"), text("BOZACIK"), text("BOZDEGERKOD"), text("BDEGERACIK")};
    if (columns.empty())
        return;
    std::vector<TBozdeger> emptyRow;
    for (const auto& [value, column] : columns)
        emptyRow.push_back(column);
    // The first pass has run to the end of the result, so the second must go back to its start. A
    // matrix row begins where the A feature or value changes, which relies on the ORDER BY.
    for (q.First(); !q.Eof(); q.Next()) {
        if (fAozdegerList.empty() || fAozdegerList.back().Aozdeger != text("AOZKOD")
            || fAozdegerList.back().AozdegerKod != text("AOZDEGERKOD"))
            fAozdegerList.push_back(
                {text("AOZKOD"), text("AOZACIK"), text("AOZDEGERKOD"), text("ADEGERACIK"), 0, 0, 0, emptyRow});
        // The search always finds a cell, because the columns were made from these same records.
        TBozdeger& cell = *std::ranges::find(
            fAozdegerList.back().fbozdegerArr, text("BOZDEGERKOD"), &TBozdeger::BozdegerKod);
        cell.SetMiktari = q.FieldByName("ASORTI_MIKTAR").AsFloat();
        cell.Yapkod = text("YAPKOD");
    }
}

static void TakeNumbersByAValue(const QString& statement, std::vector<TAozdeger>& rows, double TAozdeger::*number)
{
    TXQuery q;
    // Rows whose A value is not in the result keep the number they had.
    for (q.RecSQL(statement); !q.Eof(); q.Next())
        for (TAozdeger& row : rows)
            if (row.AozdegerKod == q.Fields(0).AsString())
                row.*number = q.Fields(1).AsFloat();
}

void TStokAsortiYapkod::ReadBalances(int depot)
{
    TakeNumbersByAValue(Sql("SELECT AOZDEGERKOD, %1ASORTIBAKIYEBUL(%2,%3,AOZDEGERKOD,%4) FROM STOKASORTIYAPKOD"
                            " WHERE STOK_KODU = %2 AND ASORTIKOD = %3 GROUP BY AOZDEGERKOD",
                            SqlPiece{SQLOwnerPrefix()}, fStok_kodu, fAsorti_kodu, depot),
        fAozdegerList, &TAozdeger::fDepoBakiye);
}

const TStokAsortiYapkod& TAsortiHelperClass::Get(const QString& stock, const QString& assortment)
{
    // The constructor, and with it the statement, runs only for a new key. The reference stays
    // valid when more assortments are added, as a std::map does not move its elements.
    return read.try_emplace({stock, assortment}, stock, assortment).first->second;
}

double GetAsortiBakiye(
    const QString& stock, QChar direction, const QString& assortment, double sets, const QString& value, int depot)
{
    TXQuery q;
    q.RecSQL(Sql("SELECT %1ASORTIBAKIYEBUL(%2,%3,%4,%5)%6", SqlPiece{SQLOwnerPrefix()}, stock, assortment, value, depot,
        SqlPiece{SessionDatabase() == dtOracle ? " FROM DUAL" : ""}));
    // With 10 sets in the warehouse and 3 in the document, 'C' gives 7 and any other direction 13.
    return q.Fields(0).AsFloat() + (direction == 'C' ? -sets : sets);
}
