// The filter as a condition.
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/costing/rules/filter/cost_filter.h"
#include "module/data/value_lists.h"
#include "module/invoice/document/kinds.h"

// Place n in the box is element n - 1 here, so this order must follow the box. The two also serve
// as the ends of a BETWEEN, so the one with the lower code stands first.
static constexpr TAltFat kOffered[] = {afSFat, afAFat};  // after "all" in the box of kinds

QStringList DocumentConditions(const TXMLFilterType& filter)
{
    const int kind = filter.FatuIrs.BelgeTipi, type = filter.FatuIrs.Tipi;
    QStringList conditions;
    // "All", "none" and a place past the end take the other branch, which still limits the kinds
    // to the two offered. BelgeTipi 2 picks kOffered[1].
    if (kind > 0 && kind <= int(std::size(kOffered)))
        conditions += Sql("FATUIRS_FTIRSIP = %1", AltFatKod[kOffered[kind - 1]]);
    else
        conditions += Sql("FATUIRS_FTIRSIP BETWEEN %1 AND %2", AltFatKod[kOffered[0]], AltFatKod[kOffered[1]]);
    if (type > 0)
        conditions += Sql("FATUIRS_TIPI = %1", type);
    return conditions;
}

namespace {
// An aggregate: FilterSql starts it in braces with the document's conditions, which a constructor
// or a private field would prevent.
class TConditions {
public:
    QStringList lines;
    // Blank values add no line. The column goes in unquoted, so it must come from the code; the
    // value becomes a literal, O'N giving 'O''N'.
    void Equal(const char* column, const QString& value)
    {
        if (!value.trimmed().isEmpty())
            lines += Sql("%1 = %2", SqlPiece{column}, value.trimmed());
    }
    void Between(const char* column, const TXMLFilterType::TRange& range)  // one end alone restricts nothing
    {
        if (!range.Baslangic.trimmed().isEmpty() && !range.Bitis.trimmed().isEmpty())
            lines += Sql("%1 BETWEEN %2 AND %3", SqlPiece{column}, range.Baslangic.trimmed(), range.Bitis.trimmed());
    }
    // Each code of a list is quoted anew: the list may have been typed.
    void OneOf(const char* column, const QString& codes)
    {
        if (IsMultiValueText(codes))
            lines += Sql("%1 IN %2", SqlPiece{column}, ValuesOfList(StripMultiValueMarks(codes)));
        else
            Equal(column, codes);
    }
    void Kull(const char* table, const TXMLFilterType::TKullFields& fields)
    {
        for (const TXMLFilterType::TKull& field : fields) {
            // The name goes into the statement unquoted, so one that does not fit the pattern is
            // skipped. The value is not trimmed here: "a b " keeps its last blank.
            if (!IsKullColumn(field.FieldName) || field.FieldVal.isEmpty())
                continue;
            const SqlPiece column{table + field.FieldName};
            // Number fields go through ParseAmount: "1.200,5" is compared as 1200.5, and "abc" as
            // 0.
            lines += field.FieldType == udftInteger
                ? Sql("%1 = %2", column, ParseAmount(field.FieldVal))
                : Sql("%1 = %2", column, field.FieldVal);
        }
    }
private:
    static bool IsKullColumn(const QString& name)  // KULL1N to KULL8S: it may come from a stored filter
    {
        // The length is tested first, which keeps name[4] and name[5] within the text.
        return name.size() == 6 && name.startsWith("KULL") && name[4] >= '1' && name[4] <= '8'
            && (name[5] == 'N' || name[5] == 'S');
    }
};
}

QString FilterSql(const TXMLFilterType& filter, const TFilterParts& parts)
{
    TConditions all{DocumentConditions(filter)};
    const auto& invoice = filter.FatuIrs;
    all.Between("FATUIRS_FATIRS_NO", invoice.BelgeNo);
    all.Between("FATUIRS_CARI_KODU", invoice.CariKod);
    all.Equal("FATUIRS_KOD1", invoice.Kod1);
    all.Equal("FATUIRS_KOD2", invoice.Kod2);
    all.Equal("CARI_GRUP", invoice.CariGrupKod);
    all.Equal("CARI_BAGLICARI", invoice.BagliCariKodu);
    // Unlike the text fields, the days are not tested for being empty: the caller must have set
    // both.
    if (parts.dates)
        all.lines += Sql("FATUIRS_TARIH BETWEEN %1 AND %2", invoice.Tarih.Baslangic, invoice.Tarih.Bitis);
    // Columns count from 1, so FatuEk[13] is compared with FATUEK_ACIK14.
    if (parts.notes)
        for (size_t i = 0; i < filter.FatuEk.size(); i++)
            all.Equal(("FATUEK_ACIK" + std::to_string(i + 1)).c_str(), filter.FatuEk[i]);

    const auto& stock = filter.StSabit;
    all.Between("STSABIT_STOK_KODU", stock.StokKod);
    all.OneOf("STSABIT_GRUP_KODU", stock.StokGrup);
    for (size_t i = 0; i < stock.StokKodlari.size(); i++)
        all.OneOf(("STSABIT_KOD_" + std::to_string(i + 1)).c_str(), stock.StokKodlari[i]);
    all.OneOf("STSABIT_SATICI_KODU", stock.CariSaticiKod);
    all.Kull("STSABITEK_", stock.Kull);
    all.Kull("CASABITEK_", filter.CaSabit.Kull);
    // The condition on the kind is always there, so the text is never empty and can follow a WHERE
    // or an AND.
    return all.lines.join("\r\nAND\r\n") + "\r\n";
}
