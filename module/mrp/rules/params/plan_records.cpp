/*
 * Reads the cards of stocks and the terms of their suppliers once, on construction, and answers
 * from memory afterwards. Each row of terms is stored once in "terms", while bySupplier and
 * byStock hold pointers to it, so stored rows must not move when more are added. The order in
 * which the query returns the terms is kept in both indexes, and the sum of shares and Limit
 * depend on it. Some lookups add an empty row for a stock that has none, so they are not const.
 */
#include "module/mrp/rules/params/plan_records.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/array_values.h"
#include "module/mrp/rules/params/rows.h"

TPlanKayitlariEngine::TPlanKayitlariEngine(TTextIds& ids, bool ForIUP, const std::optional<QStringList>& StokKodlari)
{
    // Without a list the cell is null, and the queries then take every stock.
    const db::Cell codes = StokKodlari ? ArrayCell(*StokKodlari) : db::Cell();
    // The cards must be there before the terms, because ReadTerms asks them whether a stock is a
    // product.
    ReadStocks(ids, codes);
    ReadTerms(ids, codes, ForIUP);
}

static TStockKey Stock(TRowReader& rows, TTextIds& ids)
{
    // Each call on the reader takes the next column, so this expects the stock and then its
    // variant, side by side in the select list.
    const TTextId stock = rows.Code(ids);
    return {stock, rows.Code(ids)};
}

static const TSpecialParam productScrapCounts{"MRP", "MAMULFIREORANI_DIKKATE_ALINSIN", 44105,
    "Planning adds the scrap on the card of a product to what is made."};

void TPlanKayitlariEngine::ReadStocks(TTextIds& ids, const db::Cell& codes)
{
    const bool withScrap = productScrapCounts.IsOn();
    const auto result = Database().run(
        "select stokkodu, yapkod, mamulmu, stok_planlanacak, otorec, formul_toplami, "
        "fireorani, stok_satici_kodu from tblesnstmas where $1::text[] is null or stokkodu = any($1)",
        {codes});
    for (TRowReader rows(*result); rows.Next();) {
        TEsnStmasRecord& record = stocks[Stock(rows, ids)];
        record.VAR = true;
        record.MAMULMU = rows.IsOn();
        record.STOK_PLANLANACAK = rows.IsOn('E');
        record.OTOREC = rows.IsOn();
        record.FORMUL_TOPLAMI = rows.Number();
        const double scrap = rows.Number();
        // With the setting on, a scrap of 5 percent gives the factor 1.05; with it off the factor
        // is 1 and the card's figure has no effect. The column is read either way, to keep the
        // reader in step.
        record.FIRE_ORANI = withScrap ? 1 + scrap / 100 : 1;
        record.STOK_SATICI_KODU = rows.Code(ids);
    }
}

void TPlanKayitlariEngine::ReadTerms(TTextIds& ids, const db::Cell& codes, bool ForIUP)
{
    // Within a supplier the newest start comes first and a row without a start last. Rows without
    // a stock code are read even when a list of codes is given.
    const auto result = Database().run(
        "select stok_kodu, yapkod, cari_kod, dagitim_orani, lot_size, minsiparismiktari, asgari_stok, azami_stok, "
        "siparis_politika, nakliye_suresi, yukleme_periyod_tipi, yukleme_gunu, extrainfo, haber_periyod_tipi, "
        "tedarik_suresi, tedarik_miktari, bastar, oncelik, kapasiteperyottipi, kapasite, fason, fason_isemri from "
        "tblcaristok "
        "where $1::text[] is null or stok_kodu is null or stok_kodu = any($1) "
        "order by stok_kodu, yapkod, cari_kod, bastar desc nulls last",
        {codes});
    for (TRowReader rows(*result); rows.Next();) {
        // The initialisers run from top to bottom and each takes the next column, so the select
        // list, this list and the declaration of the record must keep one order. A column added to
        // only one of them shifts all that follow.
        TCariStokRecord record{
            .stock = Stock(rows, ids),
            .CARI_KOD = rows.Code(ids),
            .DAGITIM_ORANI = rows.Number(),
            .LOT_SIZE = rows.Number(),
            .MINSIPARISMIKTARI = rows.Number(),
            .ASGARI_STOK = rows.Number(),
            .AZAMI_STOK = rows.Number(),
            .SIPARIS_POLITIKA = rows.Letter('K'),
            .NAKLIYE_SURESI = rows.Whole(),
            .YUKLEME_PERIYOD_TIPI = rows.Letter('G'),
            .YUKLEME_GUNU = rows.Whole(),
            .EXTRAINFO = rows.Text(),
            .HABER_PERIYOD_TIPI = rows.Letter('G'),
            .TEDARIK_SURESI = rows.Number(),
            .TEDARIK_MIKTARI = rows.Number(),
            .BASTAR = rows.Day(),
            .ONCELIK = rows.Whole(),
            .KAPASITEPERYOTTIPI = rows.Letter(' '),
            .KAPASITE = rows.Number(),
            .FASON = rows.IsOn(),
            .FASON_ISEMRI = rows.IsOn(),
        };
        // Creates an entry if the stock has terms but no card. VAR is set only in ReadStocks, so
        // such an entry can still be told from a real card.
        TEsnStmasRecord& stock = stocks[record.stock];
        // Asks getEsnStmasRec and not the entry itself, so a variant that is made by the recipe of
        // its product counts as made too. For it the delivery time goes to 0 and loading is
        // possible daily.
        if (ForIUP && getEsnStmasRec(record.stock).MAMULMU) {
            record.TEDARIK_SURESI = record.TEDARIK_MIKTARI = 0;
            record.YUKLEME_PERIYOD_TIPI = 'G';
            record.YUKLEME_GUNU = 0;
        }
        // A supplier whose terms have changed has one share, that of his newest row, which comes first.
        if (record.CARI_KOD && !bySupplier.contains({record.stock, record.CARI_KOD}))
            stock.DAGITIM_ORANI_TOPLAMI += record.DAGITIM_ORANI;
        // Has to come after the sum above: it enters the row in bySupplier, and the test there
        // would then find every supplier already known.
        Keep(std::move(record));
    }
}

void TPlanKayitlariEngine::Keep(TCariStokRecord record)
{
    // From here on the row is reached through this pointer, as the argument has been moved from.
    const TCariStokRecord* kept = &terms.emplace_back(std::move(record));
    bySupplier[{kept->stock, kept->CARI_KOD}].push_back(kept);
    byStock[kept->stock].push_back(kept);
}

// A variant without a recipe of its own is made, and planned, by that of its product.
TEsnStmasRecord TPlanKayitlariEngine::getEsnStmasRec(TStockKey stock) const
{
    const auto card = [&](TStockKey key) {
        const auto found = stocks.find(key);
        return found == stocks.end() ? TEsnStmasRecord() : found->second;
    };
    const TEsnStmasRecord own = card(stock);
    // Leaves the variant at 0, which is the card of the product itself.
    TEsnStmasRecord product = card({stock.stock});
    // The own card wins if it is made itself, or if the product is not made either.
    if (own.MAMULMU || !product.MAMULMU)
        return own;
    // The shares were summed from the variant's own terms, so they must not be replaced by those
    // of the product. Whether it is planned also stays its own decision, provided it has a card.
    product.DAGITIM_ORANI_TOPLAMI = own.DAGITIM_ORANI_TOPLAMI;
    if (own.VAR)
        product.STOK_PLANLANACAK = own.STOK_PLANLANACAK;
    return product;
}

TPlanKayitlariEngine::TRows TPlanKayitlariEngine::getDetailRecord(TStockKey stock, TTextId CariKod) const
{
    const auto found = bySupplier.find({stock, CariKod});
    return found == bySupplier.end() ? TRows() : TRows(found->second);
}

TPlanKayitlariEngine::TRows TPlanKayitlariEngine::getMasRecord(TStockKey stock)
{
    // The row made here has default terms and supplier 0. It goes into bySupplier only, so a
    // second call finds it again, while Limit still sees a stock without terms. Stock 0 gets no
    // row, and the answer is empty.
    if (stock.stock && !bySupplier.contains({stock, 0}))
        bySupplier[{stock, 0}].push_back(&terms.emplace_back(TCariStokRecord{.stock = stock}));
    return getDetailRecord(stock, 0);
}

TPlanKayitlariEngine::TRows TPlanKayitlariEngine::getCariList(TStockKey stock)
{
    // Rows with supplier 0 are among those found. Only a stock without any terms falls back to the
    // row of getMasRecord.
    const auto found = byStock.find(stock);
    return found == byStock.end() ? getMasRecord(stock) : TRows(found->second);
}

double TPlanKayitlariEngine::Limit(TStockKey stock, double TCariStokRecord::*limit, QDate day) const
{
    const auto rows = byStock.find(stock);
    if (rows == byStock.end())
        return 0;
    // The figure of the stock's own row, supplier 0, goes first; the largest of the suppliers
    // counts only where that is 0. With suppliers at 50 and 80 the answer is 80, but with an own
    // figure of 20 it is 20.
    double own = 0, beside = 0;
    std::optional<TTextId> last;  // of each supplier the newest row comes first
    // The date is tested before the exchange, so a row that starts after "day" does not use up its
    // supplier. With rows from June and January and a day in March, June is skipped and January
    // counts. Without a valid day the newest row counts.
    for (const TCariStokRecord* terms : rows->second)
        if ((!day.isValid() || !terms->BASTAR.isValid() || terms->BASTAR <= day)
            && std::exchange(last, terms->CARI_KOD) != terms->CARI_KOD) {
            double& found = terms->CARI_KOD ? beside : own;
            found = std::max(found, terms->*limit);
        }
    return own ? own : beside;
}
