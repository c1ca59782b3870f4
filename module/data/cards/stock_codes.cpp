/*
 * Finds the stock that a typed or scanned text means by asking all possible sources in a single
 * statement. FindStokByBarkod collects one SELECT for each source that the search and the
 * company's settings allow, joins them with UNION ALL and reads the first row by rank.
 * FindStokKoduByCode keeps only the stock code of that answer, while GetSeriNoByBarkod asks for
 * the serial number of a stock already known.
 */
#include "module/data/cards/stock_codes.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

bool IsSerialBarcodeSearchOn()
{
    constexpr int serialParameters = 49, barcodes = 64;
    // The setting is a set of bits, and only the one worth 64 is tested: 65 turns the search on,
    // 63 does not.
    return NeededSession().Company().SeriTakibi == 'E'
        && GetCachedParamQuery(serialParameters)->Integer("OPSIYONEL_SAHALAR") & barcodes;
}

// One question; the source that counts first wins.
TStokBulunan FindStokByBarkod(const QString& code, const TStokArama& search)
{
    const QString text = code.trimmed();
    if (text.isEmpty())
        return {};
    const QString wanted = QuotedSQLStr(text);
    const TG_VClass& company = NeededSession().Company();
    QStringList sources;
    // Every SELECT of the union must have the same columns, so a source without a value gives this
    // typed null.
    const QString none = "CAST(NULL AS VARCHAR(50))";
    const auto add = [&](const QString& variant, const QString& serial, const QString& from, const QString& set = {}) {
        // The rank is the number of sources added before, so the order of the add calls below
        // decides which source wins. The first gets 0, whichever it is.
        sources += "SELECT STOK_KODU, " + variant + " YAPKOD, " + serial + " SERI_NO, " + (set.isEmpty() ? none : set)
            + " ASORTIKOD, " + QString::number(sources.size()) + " ONCELIK FROM " + from;
    };
    if (!search.Cari.trimmed().isEmpty())
        add("YAPKOD", none,
            "CARISTOK WHERE CARISTOK_KODU = " + wanted + " AND CARI_KOD = " + QuotedSQLStr(search.Cari.trimmed()));
    add(none, none, "STSABIT WHERE URETICI_KODU = " + wanted);
    for (const char* column : {"BARKOD1", "BARKOD2", "BARKOD3"})
        add(none, none, "STSABIT WHERE " + QString(column) + " = " + wanted);
    if (search.BarkodTablosu)
        add("YAPKOD", none, "STOKBAR WHERE BARKOD = " + wanted);
    if (search.Seriler && company.SeriTakibi == 'E') {
        add(none, "SERI_NO", "SERITRA WHERE GCKOD = 'G' AND SERI_NO = " + wanted);
        if (IsSerialBarcodeSearchOn())
            add(none, "SERI_NO", "SERITRA WHERE GCKOD = 'G' AND BARKOD = " + wanted);
    }
    if (search.StokKodu)
        add(none, none, "STSABIT WHERE STOK_KODU = " + wanted);
    if (company.EsnekYap)
        add(none, none, "STOKASORTITRA WHERE ASORTISTOKKOD = " + wanted, "ASORTIKOD");
    TXQuery query;
    // Several sources may match the same text; sorting by rank puts the strongest first, and only
    // that row is read.
    if (!query.RecSQL("SELECT * FROM (" + sources.join(" UNION ALL ") + ") BULUNAN ORDER BY ONCELIK"))
        return {};
    return {query.FieldByName("STOK_KODU").AsString(),
        company.EsnekYap ? query.FieldByName("YAPKOD").AsString().trimmed() : QString(),
        query.FieldByName("SERI_NO").AsString(), query.FieldByName("ASORTIKOD").AsString()};
}

QString FindStokKoduByCode(const QString& code, const TStokArama& search)
{
    return FindStokByBarkod(code, search).StokKodu;
}

QString GetSeriNoByBarkod(const QString& stock, const QString& barcode)
{
    TXQuery query;
    return query.RecSQL("SELECT SERI_NO FROM SERITRA WHERE GCKOD = 'G' AND STOK_KODU = " + QuotedSQLStr(stock)
               + " AND BARKOD = " + QuotedSQLStr(barcode))
        ? query.FieldByName("SERI_NO").AsString()
        : QString();
}
