// Periods that were calculated before, and the next one.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/invoice/document/kind_rules.h"
#include "platform/database/reader.h"

// Folds the rows of the join into records: a new one starts whenever the key changes, so rows with
// keys 7, 7, 5 give two records, the first with two lines. The rows of a record must therefore
// stand together, which the order in ReadRecords ensures.
static std::vector<THizmetMaliyetMas> RecordsOf(const CachedRows& rows)
{
    std::vector<THizmetMaliyetMas> records;
    for (int row = 0; row < rows.RowCount(); row++) {
        if (const int key = rows.Integer("INCKEYNO", row); records.empty() || records.back().IncKeyNo != key) {
            // Where GERCEKFATURA is filled, number and kind both come from that pair of columns,
            // otherwise both from the KAYNAKFATURA pair; they must not be mixed.
            const bool invoiced = !rows.Text("GERCEKFATURA", row).isEmpty();
            records.push_back({
                .IncKeyNo = key,
                .PrimKodu = rows.Text("PRIMKODU", row),
                .PrimAciklama = rows.Text("PRIMACIKLAMA", row),
                .CariKodu = rows.Text("CARIKODU", row),
                .CariIsim = rows.Text("CARI_ISIM", row),
                .BasTarih = rows.Date("BASTARIH", row),
                .BitTarih = rows.Date("BITTARIH", row),
                .KaynakFatura = rows.Text(invoiced ? "GERCEKFATURA" : "KAYNAKFATURA", row),
                .KaynakFaturaTipi = FindAltFatByCode(
                    rows.Flag(invoiced ? "GERCEKFATURATIPI" : "KAYNAKFATURATIPI", {}, row), {}, false),
                .Tutar = rows.Float("TUTAR", row),
            });
        }
        // The left join gives a record without lines one row with an empty KALEM. It keeps the
        // record but must not become a line.
        if (!rows.IsNull("KALEM", row))
            records.back().Kalemler.push_back({rows.Integer("KALEM", row), rows.Text("KISIT", row),
                rows.Float("KALEMTUTARI", row), rows.Text("STOKHAREKETLER", row)});
    }
    return records;
}

// $1 is the customer; an empty one is anybody of the selection.
static QString OfCustomer(const SqlPiece& selection)
{
    if (selection.text.trimmed().isEmpty())
        return "m.carikodu = $1";
    // The line break before the bracket ends a "--" comment in the selection, which would
    // otherwise swallow the rest. A record fits if the customer is its own or is named in
    // sthar_aciklama of one of its movements; abs is needed because movement keys may carry a
    // minus.
    return Sql("m.carikodu in (select CARI_KOD from CASABIT where (%1\n)) and ($1 = '' or m.carikodu = $1"
               " or exists (select from tblhizmetmaliyettra x cross join fn_split(x.stokhareketler, ',') k"
               "   join tblsthar s on s.inckeyno = abs(k.value::int)"
               "   where x.masinckeyno = m.inckeyno and s.sthar_aciklama = $1))",
        selection);
}

// With their lines, the newest first. The values of the condition are bound. A selection is somebody's own text.
static std::vector<THizmetMaliyetMas> ReadRecords(
    const SqlPiece& selection, const QString& condition, std::initializer_list<db::Cell> values)
{
    TKorvanBaseDbConnection& connection = selection.text.isEmpty() ? Database() : db::CurrentReader();
    // The newest period comes first, and NextDonemAraligi relies on that. The record's key comes
    // next in the order, so that two records ending on the same day do not mix their rows. The
    // condition goes in as text and must hold placeholders, not values.
    return RecordsOf(CachedRows(connection.run(
        Sql("select m.*, t.inckeyno kalem, t.kisit, t.tutar kalemtutari, t.stokhareketler"
            " from hizmetprimmaliyet m left join tblhizmetmaliyettra t on t.masinckeyno = m.inckeyno"
            " where %1 order by m.bittarih desc, m.inckeyno desc, t.inckeyno",
            SqlPiece{condition})
            .toStdString(),
        values)));
}

// In the initialisers "definition" is the parameter, so Donemler can be read from it whatever the
// order of the members.
TOncekiPrimler::TOncekiPrimler(const TPrimTanim& definition, const QString& customer, const SqlPiece& selection)
    : Donemler(ReadRecords(selection, OfCustomer(selection) + " and m.primkodu = $2",
        {customer.toStdString(), definition.PrimKodu.toStdString()})),
      definition(definition)
{
    for (THizmetMaliyetMas& record : Donemler)
        for (THizmetMaliyetTra& line : record.Kalemler)
            line.StokHareketList.clear();
}

std::vector<THizmetMaliyetMas> HaricTutulacakPrimler(const TPrimTanim& definition, const QString& customer,
    const QDateTime& first, const QDateTime& last, const SqlPiece& selection)
{
    if (!definition.FaturaKisitiVarMi)
        return {};
    // Other premiums of the same type, with both their first and last day inside the period. One
    // from 15 January to 15 February is not found for January.
    return ReadRecords(selection,
        OfCustomer(selection)
            + " and m.belgevar and m.primkodu <> $2 and m.tipi = $3"
              " and m.bastarih between $4 and $5 and m.bittarih between $4 and $5",
        {customer.toStdString(), definition.PrimKodu.toStdString(), std::string(1, AlisSatisKod[definition.Tipi]),
            TextCell(FormatDateStr(first)), TextCell(FormatDateStr(last))});
}

// Finds periods that share at least one day with the given one, for whatever customer: one that
// ends on 31 January meets one that starts that day.
std::vector<THizmetMaliyetMas> KesisenPrimler(const QString& premium, const QDateTime& first, const QDateTime& last)
{
    return ReadRecords({}, "m.primkodu = $1 and m.bastarih <= $3 and m.bittarih >= $2",
        {premium.toStdString(), TextCell(FormatDateStr(first)), TextCell(FormatDateStr(last))});
}

bool GetPrimHesaplamasiYapilmis(const QString& premium)
{
    return Database()
        .run("select 1 from hizmetmaliyetmas where primkodu = $1 limit 1", {premium.toStdString()})
        ->rows();
}

double TOncekiPrimler::ToplamKalemTutari() const
{
    long double sum = 0;
    for (const THizmetMaliyetMas& record : Donemler)
        sum += record.ToplamKalemTutari();
    return double(sum);
}

bool TOncekiPrimler::GetCalculationDateExistsInList(const QDateTime& day) const
{
    // Both ends belong to the period; a day in a gap between two periods is not found.
    return std::ranges::any_of(
        Donemler, [&](const THizmetMaliyetMas& each) { return each.BasTarih <= day && day <= each.BitTarih; });
}

TDonemAraligi TOncekiPrimler::NextDonemAraligi() const
{
    // The first record is the newest, so the next period starts on the day after its end. Without
    // records it starts with the definition.
    return GetNextDonemAraligiFromBasisStartDate(
        Donemler.empty() ? definition.BasTarih : Donemler.front().BitTarih.addDays(1));
}

TDonemAraligi TOncekiPrimler::GetNextDonemAraligiFromBasisStartDate(const QDateTime& first) const
{
    const int calculated = int(Donemler.size()), times = definition.KacKereHesaplanacak;
    // An empty range means that nothing is left to calculate. Past this line times is at least 1,
    // so the division by it below is sound.
    if (calculated >= times || first > definition.BitTarih)
        return {};
    // The day before the same date so many months on: from 1 January one month ends on 31 January.
    // addMonths falls back to the last day of a shorter month, so from 31 January 2024 it ends on
    // 28 February.
    const auto months = [&](int count) { return first.addMonths(count).addDays(-1); };
    QDateTime last;
    switch (definition.DonemTipi()) {
    case dtAylik: last = months(1); break;
    case dt3Aylik: last = months(3); break;
    case dt6Aylik: last = months(6); break;
    case dtYillik: last = months(12); break;
    case dtOzel: last = definition.BitTarih; break;
    case dtGenel: {  // all the days in equal parts
        // Whole days in each part: the year 2023 in 5 parts gives 365 / 5 = 73. With one period
        // calculated, the next ends 145 days after 1 January, on 26 May.
        const int days = int(definition.BasTarih.daysTo(definition.BitTarih) + 1) / times;
        // Earlier periods may already reach beyond this part; the end is then the first day
        // itself, never a day before it.
        last = std::max(first, definition.BasTarih.addDays((calculated + 1) * days - 1));
        break;
    }
    }
    // No period runs past the definition: a yearly one that starts on 1 July ends on 31 December
    // if the definition does.
    return {first, std::min(last, definition.BitTarih), false};
}
