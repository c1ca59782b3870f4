/*
 * Reads the movements that a premium counts, each with its product group, stock card and
 * discounts, and lets earlier premiums weigh on them. One statement built from the definition
 * selects the rows, a reader takes their cells in column order, and the stock cards are then
 * fetched together for all rows. LoadData decides which movements are left out and hands them to
 * Read, which does the work. What it was given is remembered, so that ReadAgain can repeat the
 * same reading later and compare like with like.
 */
#include "module/costing/engine/premium/premium_movements.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/document_lines.h"
#include "module/costing/rules/premium/service_costs.h"
#include "platform/base/errors.h"
#include "platform/database/reader.h"
#include "platform/database/snapshot.h"
#include <QRegularExpression>
#include <QSet>
#include <charconv>
#include <numeric>
#include <ranges>

// ---- The statement

// A movement of several groups belongs to the one whose kind of restriction comes first.
static QString GroupOfMovement(const TPrimTanim& definition)
{
    // Both STHAR and STSABIT have a STOK_KODU, so a bare one would be ambiguous in the joined
    // statement. "STOK_KODU = 'A'" becomes "STHAR.STOK_KODU = 'A'", while "STSABIT.STOK_KODU" and
    // "STOK_KODU2" stay as they are.
    static const QRegularExpression stockCode(R"((?<![.\w])STOK_KODU\b)");
    std::vector<int> order(definition.UrunGruplari.size());
    std::iota(order.begin(), order.end(), 0);
    const auto kindOf = [&](int group) { return definition.UrunGruplari[size_t(group)].KisitTipi; };
    // Stable, so groups of one kind keep the order of the definition. Kinds 2, 0, 2 are tried as
    // groups 1, 0, 2; the number that the case yields remains the index in the definition, not the
    // place in this order.
    std::ranges::stable_sort(order, {}, kindOf);
    // There is no else: a movement that fits no group yields null, and the outer select drops it.
    QString text = "case";
    for (const int group : order) {
        // The line break before the parenthesis keeps it effective when a condition ends in a --
        // comment.
        QString condition = definition.UrunGruplari[size_t(group)].ToSql().text;
        text += " when (" + condition.replace(stockCode, "STHAR.STOK_KODU") + "\n) then " + QString::number(group);
    }
    return text + " end";
}

// The columns in the order in which TMovementReader takes them. A premium on purchases counts what came in, and the
// returns that went out again; one on sales the reverse.
static QString MovementStatement(const TPrimHareketManager& run)
{
    // With a choice of customers, $1 is one of them and the choice adds others; without it, $1 is
    // the only one.
    const bool ofMany = !run.CustomerChoice.text.trimmed().isEmpty();
    const SqlPiece customers{ofMany
            ? Sql("STHAR.STHAR_ACIKLAMA in (select CARI_KOD from CASABIT where CARI_KOD = $1 or (%1\n))",
                run.CustomerChoice)
            : QString("STHAR.STHAR_ACIKLAMA = $1")};
    // A premium in a foreign currency counts only movements in that currency, while one in lira
    // takes them whatever their currency.
    const SqlPiece currency{
        run.PrimTanim.Dovizli ? Sql(" and STHAR.STHAR_DOVTIP = %1", run.PrimTanim.DovizTipi) : QString()};
    const SqlPiece order{ofMany ? "STHAR_ACIKLAMA, STHAR_FTIRSIP desc, FISNO desc, STOK_KODU, INCKEYNO"
                                : "STHAR_FTIRSIP desc, FISNO desc, STOK_KODU, INCKEYNO"};
    // The group is computed in an inner select because a where clause cannot use a column name
    // given beside it. Movements of kind G never match a header in the left join, so their
    // UPDATE_KODU is null; "is distinct from" keeps them, where a plain <> would lose them. The
    // exclusion list only has to contain a key, so duplicates in it do no harm.
    return Sql(
        "select * from (select STHAR.INCKEYNO, STHAR.STHAR_ACIKLAMA, STHAR.STOK_KODU, STHAR.FISNO,"
        " STHAR.STHAR_TARIH::date, STHAR.STHAR_FTIRSIP, STHAR.STHAR_HTUR, STHAR.STHAR_GCMIK, STHAR.STHAR_GCMIK2,"
        " STHAR.CEVRIM, STHAR.OLCUBR, %7 STHAR_NF, STHAR.STHAR_BF, STHAR.STHAR_KDV, FATUIRS.KDV_DAHILMI,"
        " STHAR.STHAR_SATISK, STHAR.STHAR_SATISK2, STHAR.STRA_SATISK3, STHAR.STRA_SATISK4, STHAR.STRA_SATISK5,"
        " STHAR.STRA_SATISK6, STHAR.ISKTIPI, STHAR.STHAR_DOVTIP, STHAR.STHAR_DOVFIAT,"
        " %1 URUNGRUBUSIRANO"
        " from STHAR join STSABIT on STSABIT.STOK_KODU = STHAR.STOK_KODU"
        " left join FATUIRS on FATUIRS.FTIRSIP = STHAR.STHAR_FTIRSIP and FATUIRS.FATIRS_NO = STHAR.FISNO"
        "   and FATUIRS.CARI_KODU = STHAR.STHAR_ACIKLAMA and STHAR.STHAR_HTUR in ('J', 'I', 'L')"
        " where %2 and STHAR.STHAR_TARIH between $2 and $3"
        "   and (STHAR.STHAR_GCKOD = %3 and STHAR.STHAR_HTUR in ('J', 'I', 'G')"
        "     or STHAR.STHAR_GCKOD = %4 and STHAR.STHAR_HTUR = 'L')"
        "   and FATUIRS.UPDATE_KODU is distinct from 'Y'%5) PRIMEESASHAREKETLER"  // the others are still being typed
        " where URUNGRUBUSIRANO is not null"
        "   and not exists (select from unnest($4::int[]) haric where haric = INCKEYNO) order by %6",
        SqlPiece{GroupOfMovement(run.PrimTanim)}, customers, AlisSatisGCKod[run.PrimTanim.Tipi],
        AlisSatisGCKod[TersAlisSatis(run.PrimTanim.Tipi)], currency, order, NetPriceOf("STHAR"));
}

// ---- Its rows

namespace {
// The remembered cells are views into the result, not copies, so the result must outlive the
// reader. Every extraction uses up one cell, even a null one, which keeps the following columns
// aligned.
class TMovementReader {  // the cells of a row, one after the other
public:
    explicit TMovementReader(const db::Result& rows) : rows(rows) {}
    void Next(size_t to) { row = to, column = 0; }
    TMovementReader& operator>>(QString& text)
    {
        const std::string_view cell = Cell();
        if (cell.empty())
            text = {};
        else if (Known& known = last[column]; known.cell == cell)
            text = known.text;  // neighbours have much in common, and share it
        else
            text = (known = {cell, QString::fromUtf8(cell.data(), qsizetype(cell.size()))}).text;
        return *this;
    }
    TMovementReader& operator>>(QChar& letter)
    {
        const std::string_view cell = Cell();
        // An empty cell gives a null QChar, which ReadMovements tests for to recognise a movement
        // without a document kind.
        letter = cell.empty() ? QChar() : QChar(cell.front());
        return *this;
    }
    TMovementReader& operator>>(double& number) { return Number(number); }
    TMovementReader& operator>>(int& number) { return Number(number); }
    TMovementReader& operator>>(QDateTime& day)
    {
        const std::string_view cell = Cell();
        // Parsing a date is slow and neighbouring rows often share theirs, so only a change is
        // parsed. An empty cell gives an invalid time.
        if (cell != dayText) {
            dayText = cell;
            knownDay =
                QDate::fromString(QString::fromUtf8(cell.data(), qsizetype(cell.size())), Qt::ISODate).startOfDay();
        }
        day = knownDay;
        return *this;
    }
private:
    struct Known {
        std::string_view cell;
        QString text;
    };
    std::string_view Cell() { return rows.text(row, column++).value_or(std::string_view()); }
    template <class T> TMovementReader& Number(T& number)
    {
        const std::string_view cell = Cell();
        // from_chars leaves the number untouched when it finds none, so without this a null cell
        // would keep an old value. It ignores the locale and stops at the first character that
        // does not fit: "3.00" read into an int gives 3.
        number = 0;
        std::from_chars(cell.data(), cell.data() + cell.size(), number);
        return *this;
    }
    const db::Result& rows;
    size_t row = 0, column = 0;
    // The index is the column after Cell has moved on, so a text may stand in the 63rd column at
    // most.
    std::array<Known, 64> last{};
    std::string_view dayText;
    QDateTime knownDay;
};
}

static QHash<int, QString> CurrencyNames()
{
    const CachedRows rows(Database().run("select sira, isim from kur"));
    QHash<int, QString> names;
    for (int row = 0; row < rows.RowCount(); row++)
        names[rows.Integer("SIRA", row)] = rows.Text("ISIM", row);
    return names;
}

// One query for all codes, and one shared card for all movements of a stock. A code without a card
// is missing from the answer.
static QHash<QString, std::shared_ptr<const TPrimStok>> ReadStocks(const QStringList& codes)
{
    const CachedRows rows(
        Database().run("select * from stsabit where stok_kodu = any($1::text[])", {ArrayCell(codes)}));
    QHash<QString, std::shared_ptr<const TPrimStok>> stocks;
    for (int row = 0; row < rows.RowCount(); row++) {
        const auto text = [&](const char* column) { return rows.Text(column, row); };
        // How much of the first unit's measure the fraction gives: 1 over 12 is about 0.083. A
        // zero divisor, as in a card where the unit was never filled in, counts as 1.
        const auto unit = [&](const char* pieces, const char* of) {
            const double divisor = rows.Float(of, row);
            return divisor != 0 ? rows.Float(pieces, row) / divisor : 1;
        };
        stocks[text("STOK_KODU")] = std::make_shared<TPrimStok>(TPrimStok{
            .StokKodu = text("STOK_KODU"),
            .StokAdi = text("STOK_ADI"),
            .GrupKodu = text("GRUP_KODU"),
            .Kod1 = text("KOD_1"),
            .Kod2 = text("KOD_2"),
            .Kod3 = text("KOD_3"),
            .Kod4 = text("KOD_4"),
            .Kod5 = text("KOD_5"),
            .OlcuBirimiAdlari = {text("OLCU_BR1"), text("OLCU_BR2"), text("OLCU_BR3")},
            .OlcuBirimiDegerleri = {1, unit("PAY_1", "PAYDA_1"), unit("PAY2", "PAYDA2")},
        });
    }
    return stocks;
}

// Iskonto[1] leaves here as a percentage. An amount of 5 on a price of 200 becomes 100 x 5 / 200 =
// 2.5, and a stored rate of 0.0001 becomes 10. Where the kind is not named, 0.001 divides the two,
// as it is the stored form of 100 percent. An amount on a price of zero becomes 0 instead of a
// division by zero.
static std::vector<TPrimeEsasKalem> ReadMovements(const db::Result& rows, const TPrimTanim& definition)
{
    const QHash<int, QString> currencies = CurrencyNames();
    const QString lira = NeededSession().State().TamParaBr;
    std::vector<TPrimeEsasKalem> movements(rows.rows());
    QHash<QString, std::vector<size_t>> places;  // by stock
    TMovementReader read(rows);
    for (size_t row = 0; row < movements.size(); row++) {
        read.Next(row);
        TPrimeEsasKalem& m = movements[row];
        QString stock;
        QChar withVat, discountKind;
        read >> m.IncKeyNo >> m.CariKodu >> stock >> m.FisNo >> m.Tarih >> m.FaturaTipi >> m.HareketTuru >> m.GCMik
            >> m.GCMik2 >> m.Cevrim >> m.OlcuBirimi >> m.StharNF >> m.StharBF >> m.KDVOran >> withVat;
        for (double& discount : m.Iskonto.items)
            read >> discount;
        read >> discountKind >> m.DovizTipi >> m.DovizFiyati >> m.UrunGrubu;
        places[stock].push_back(row);
        if (m.FaturaTipi.isNull() && m.HareketTuru == 'G')
            m.FaturaTipi = 'X';
        // Rows without a joined header have an empty cell here and so count as prices without VAT.
        m.FaturaKDVDahilMi = withVat == 'E';
        // A rate is stored divided by 100000, an amount a piece as it is. Old rows do not name the kind.
        if (discountKind == 'T' || (discountKind != 'O' && m.Iskonto[1] > 0.001))
            m.Iskonto[1] = m.StharBF != 0 ? 100 * m.Iskonto[1] / m.StharBF : 0;
        else if (m.Iskonto[1] <= 0.001)
            m.Iskonto[1] *= 100'000;
        // Types below 1 mean the local currency, which takes its name from the session and not
        // from the table.
        m.DovizIsim = m.DovizTipi < 1 ? lira : currencies.value(m.DovizTipi);
        m.DovizliHesapla = definition.Dovizli;
    }
    // The cards can only be read now that all codes are known. The positions collected by stock
    // then bring each card back to its rows.
    const auto stocks = ReadStocks(places.keys());
    for (const auto& [stock, rowsOfIt] : places.asKeyValueRange())
        for (const size_t row : rowsOfIt)
            movements[row].Stok = stocks.value(stock);
    return movements;
}

// ---- What earlier premiums gave for them

// Their lists may name movements that this run does not count. These are read by key, for their turnover alone.
static std::vector<TPrimeEsasKalem> ReadOthers(
    const std::vector<TPrimeEsasKalem>& movements, const std::vector<TOncekiPrim>& earlier, bool foreign)
{
    // Keys in earlier lists may carry a sign, so they are compared by absolute value. The sets
    // also make sure that a movement named by several premiums is read once.
    QSet<int> own, missing;
    own.reserve(qsizetype(movements.size()));
    for (const TPrimeEsasKalem& movement : movements)
        own += movement.IncKeyNo;
    for (const TOncekiPrim& premium : earlier)
        for (const int key : premium.StokHarList)
            if (!own.contains(std::abs(key)))
                missing += std::abs(key);
    if (missing.isEmpty())
        return {};
    const CachedRows rows(Database().run(
        Sql("select INCKEYNO, STHAR_GCMIK, STHAR_BF, %1 STHAR_NF, STHAR_DOVFIAT from TBLSTHAR STHAR"
            " where INCKEYNO = any($1::int[])",
            NetPriceOf("STHAR"))
            .toStdString(),
        {ArrayCell(missing, [](int key) { return QString::number(key); })}));
    std::vector<TPrimeEsasKalem> others(size_t(rows.RowCount()));
    for (int row = 0; row < rows.RowCount(); row++) {
        TPrimeEsasKalem& other = others[size_t(row)];
        other.IncKeyNo = rows.Integer("INCKEYNO", row);
        other.GCMik = rows.Float("STHAR_GCMIK", row);
        other.StharBF = rows.Float("STHAR_BF", row);
        other.StharNF = rows.Float("STHAR_NF", row);
        other.DovizFiyati = rows.Float("STHAR_DOVFIAT", row);
        other.DovizliHesapla = foreign;
    }
    return others;
}

static void ReadEarlierPremiums(std::vector<TPrimeEsasKalem>& movements, bool foreign)
{
    // minmax needs at least one movement, which Read makes sure of before it calls this.
    const auto [first, last] = std::ranges::minmax(movements | std::views::transform(&TPrimeEsasKalem::IncKeyNo));
    // The overlap of key ranges is only a rough choice: a list with 10 and 50 is found for a run
    // of 20 to 30 although they share no key. Premiums without a document are left out, and the
    // order makes the oldest come first.
    const CachedRows rows(Database().run(
        "select t.tutar, t.stokhareketler from tblhizmetmaliyettra t"
        " join tblhizmetprimmaliyet m on m.inckeyno = t.masinckeyno and m.belgevar"
        " where k_movement_range(t.stokhareketler) && int4range($1, $2, '[]') order by t.inckeyno",
        {WholeCell(first), WholeCell(last)}));
    std::vector<TOncekiPrim> earlier;
    for (int row = 0; row < rows.RowCount(); row++)
        earlier.push_back({rows.Float("TUTAR", row), MovementKeys(rows.Text("STOKHAREKETLER", row))});
    OncekiPrimleriYansit(movements, ReadOthers(movements, earlier, foreign), earlier);
}

// ---- The run

void TPrimHareketManager::LoadData()
{
    // Tells ReadAgain that the exclusions were looked up here, so that it looks them up afresh and
    // notices a premium that was given in between.
    given.reset();
    std::vector<int> excluded;
    for (const THizmetMaliyetMas& other :
        HaricTutulacakPrimler(PrimTanim, CustomerCode, BaslangicTarih, BitisTarih, CustomerChoice))
        for (const THizmetMaliyetTra& line : other.Kalemler)
            for (const int key : MovementKeys(line.StokHareketList))
                excluded.push_back(std::abs(key));
    Read(excluded);
}

void TPrimHareketManager::LoadData(const std::vector<int>& excluded)
{
    // Kept because the caller chose this list: ReadAgain must use the same one, or its result
    // would differ without any change in the data.
    given = excluded;
    Read(excluded);
}

TPrimHareketManager TPrimHareketManager::ReadAgain() const
{
    TPrimHareketManager now(PrimTanim.PrimKodu);
    now.BaslangicTarih = BaslangicTarih;
    now.BitisTarih = BitisTarih;
    now.CustomerCode = CustomerCode;
    now.CustomerChoice = CustomerChoice;
    if (given)
        now.LoadData(*given);
    else
        now.LoadData();
    // Only after loading, which replaces the list and every mark in it.
    now.KeepChoice(Kalemler);
    return now;
}

// Movements are matched by key, and one that was not there before counts. If 812 was left out and
// 900 is new, 812 stays out and 900 goes in, so a comparison with the earlier result can show the
// change.
void TPrimHareketManager::KeepChoice(const std::vector<TPrimeEsasKalem>& before)
{
    QSet<int> leftOut;
    for (const TPrimeEsasKalem& movement : before)
        if (!movement.AddToCalculation)
            leftOut += movement.IncKeyNo;
    for (TPrimeEsasKalem& movement : Kalemler)
        movement.AddToCalculation = !leftOut.contains(movement.IncKeyNo);
}

static const TSpecialParam earlierPremiumsCount{
    "HIZMETPRIM", "ONCEKIPRIM", 43713, "Premiums that were given before count when new ones are worked"};

void TPrimHareketManager::Read(const std::vector<int>& excluded)
{
    // Emptied first, so that a statement that fails does not leave the movements of an earlier
    // choice behind.
    Kalemler.clear();
    // the definition's restrictions are somebody's own text
    const auto rows = db::CurrentReader().run(MovementStatement(*this).toStdString(),
        {CustomerCode.toStdString(), TextCell(FormatDateStr(BaslangicTarih)), TextCell(FormatDateStr(BitisTarih)),
            ArrayCell(excluded, [](int key) { return QString::number(key); })});
    // Currencies, stock cards and earlier premiums come from several queries; the snapshot makes
    // them see one state of the data.
    db::InSnapshot(Database(), [&] {
        Kalemler = ReadMovements(*rows, PrimTanim);
        if (!Kalemler.empty() && earlierPremiumsCount.IsOn())
            ReadEarlierPremiums(Kalemler, PrimTanim.Dovizli);
    });
}

// The customer must exist and also meet the definition's restriction; both failures give the same
// message. The restriction goes through the same reader as the movements do, since it too comes
// from the definition.
void TPrimHareketManager::CheckCustomer() const
{
    if (!db::CurrentReader()
             .run(
                 Sql("select 1 from CASABIT where CARI_KOD = $1 and (%1\n)", PrimTanim.GetCariKisitSql()).toStdString(),
                 {CustomerCode.toStdString()})
             ->rows())
        RaiseWarning(Msg(40104, "Premium %1 is not for customer %2").arg(PrimTanim.PrimKodu, CustomerCode));
}
