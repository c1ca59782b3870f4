#include "module/costing/engine/premium/premium_movements.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_values.h"
#include "module/costing/rules/premium/service_costs.h"
#include "platform/base/errors.h"
#include "platform/database/snapshot.h"
#include <QRegularExpression>
#include <charconv>
#include <numeric>

// ---- The statement

// A movement of several groups belongs to the one whose kind of restriction comes first.
static QString GroupOfMovement(const TPrimTanim& definition)
{
    static const QRegularExpression stockCode(R"((?<![.\w])STOK_KODU\b)");
    std::vector<int> order(definition.UrunGruplari.size());
    std::iota(order.begin(), order.end(), 0);
    const auto kindOf = [&](int group) { return definition.UrunGruplari[size_t(group)].KisitTipi; };
    std::ranges::stable_sort(order, {}, kindOf);
    QString text = "case";
    for (const int group : order) {
        QString condition = definition.UrunGruplari[size_t(group)].ToSql().text;
        text += " when (" + condition.replace(stockCode, "STHAR.STOK_KODU") + "\n) then " + QString::number(group);
    }
    return text + " end";
}

// The columns in the order in which TMovementReader takes them. A premium on purchases counts what came in, and the
// returns that went out again; one on sales the reverse.
static QString MovementStatement(const TPrimHareketManager& run)
{
    const bool ofMany = !run.CustomerChoice.text.trimmed().isEmpty();
    const SqlPiece customers{ofMany
            ? Sql("STHAR.STHAR_ACIKLAMA in (select CARI_KOD from CASABIT where CARI_KOD = $1 or (%1\n))",
                run.CustomerChoice)
            : QString("STHAR.STHAR_ACIKLAMA = $1")};
    const SqlPiece currency{
        run.PrimTanim.Dovizli ? Sql(" and STHAR.STHAR_DOVTIP = %1", run.PrimTanim.DovizTipi) : QString()};
    const SqlPiece order{ofMany ? "STHAR_ACIKLAMA, STHAR_FTIRSIP desc, FISNO desc, STOK_KODU, INCKEYNO"
                                : "STHAR_FTIRSIP desc, FISNO desc, STOK_KODU, INCKEYNO"};
    return Sql(
        "select * from (select STHAR.INCKEYNO, STHAR.STHAR_ACIKLAMA, STHAR.STOK_KODU, STSABIT.STOK_ADI, STHAR.FISNO,"
        " STSABIT.GRUP_KODU, STSABIT.KOD_1, STSABIT.KOD_2, STSABIT.KOD_3, STSABIT.KOD_4, STSABIT.KOD_5,"
        " STHAR.STHAR_TARIH::date, STHAR.STHAR_FTIRSIP, STHAR.STHAR_HTUR, STHAR.STHAR_GCKOD, STHAR.STHAR_GCMIK,"
        " STHAR.STHAR_GCMIK2, STHAR.CEVRIM, STHAR.OLCUBR, STHAR.STHAR_NF, STHAR.STHAR_BF, STHAR.STHAR_KDV,"
        " FATUIRS.KDV_DAHILMI, STHAR.STHAR_SATISK, STHAR.STHAR_SATISK2, STHAR.STRA_SATISK3, STHAR.STRA_SATISK4,"
        " STHAR.STRA_SATISK5, STHAR.STRA_SATISK6, STSABIT.PAY_1, STSABIT.PAYDA_1, STSABIT.PAY2, STSABIT.PAYDA2,"
        " STSABIT.OLCU_BR1, STSABIT.OLCU_BR2, STSABIT.OLCU_BR3, STHAR.STHAR_DOVTIP, STHAR.STHAR_DOVFIAT,"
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
        AlisSatisGCKod[TersAlisSatis(run.PrimTanim.Tipi)], currency, order);
}

// ---- Its rows

namespace {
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
        letter = cell.empty() ? QChar() : QChar(cell.front());
        return *this;
    }
    TMovementReader& operator>>(double& number) { return Number(number); }
    TMovementReader& operator>>(int& number) { return Number(number); }
    TMovementReader& operator>>(QDateTime& day)
    {
        const std::string_view cell = Cell();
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
        number = 0;
        std::from_chars(cell.data(), cell.data() + cell.size(), number);
        return *this;
    }
    const db::Result& rows;
    size_t row = 0, column = 0;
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

static std::vector<TPrimeEsasKalem> ReadMovements(const db::Result& rows, const TPrimTanim& definition)
{
    const QHash<int, QString> currencies = CurrencyNames();
    const QString lira = NeededSession().State().TamParaBr;
    std::vector<TPrimeEsasKalem> movements;
    movements.reserve(rows.rows());
    TMovementReader read(rows);
    for (size_t row = 0; row < rows.rows(); row++) {
        read.Next(row);
        TPrimeEsasKalem& m = movements.emplace_back();
        QChar direction, withVat;
        std::array<double, 4> units;
        read >> m.IncKeyNo >> m.CariKodu >> m.StokKodu >> m.StokAdi >> m.FisNo >> m.GrupKodu >> m.Kod1 >> m.Kod2
            >> m.Kod3 >> m.Kod4 >> m.Kod5 >> m.Tarih >> m.FaturaTipi >> m.HareketTuru >> direction >> m.GCMik
            >> m.GCMik2 >> m.Cevrim >> m.OlcuBirimi >> m.StharNF >> m.StharBF >> m.KDVOran >> withVat;
        for (double& discount : m.Iskonto.items)
            read >> discount;
        for (double& unit : units)
            read >> unit;
        for (QString& name : m.OlcuBirimiAdlari)
            read >> name;
        read >> m.DovizTipi >> m.DovizFiyati >> m.UrunGrubu;
        if (m.FaturaTipi.isNull() && direction == 'G')
            m.FaturaTipi = 'X';
        m.FaturaKDVDahilMi = withVat == 'E';
        if (m.Iskonto[1] <= 0.001)
            m.Iskonto[1] *= 100'000;  // some programs store it so
        m.OlcuBirimiDegerleri = {1, units[1] != 0 ? units[0] / units[1] : 1, units[3] != 0 ? units[2] / units[3] : 1};
        m.DovizIsim = m.DovizTipi < 1 ? lira : currencies.value(m.DovizTipi);
        m.DovizliHesapla = definition.Dovizli;
    }
    return movements;
}

// ---- What earlier premiums gave for them

static void ReadEarlierPremiums(std::vector<TPrimeEsasKalem>& movements, bool foreign)
{
    const auto [first, last] = std::ranges::minmax(movements, {}, &TPrimeEsasKalem::IncKeyNo);
    const CachedRows earlier(Database().run("select * from k_earlier_premiums($1, $2, $3)",
        {WholeCell(first.IncKeyNo), WholeCell(last.IncKeyNo), WholeCell(foreign)}));
    if (!earlier.Found())
        return;
    std::vector<int> places(size_t(last.IncKeyNo - first.IncKeyNo) + 1, -1);
    for (size_t i = 0; i < movements.size(); i++)
        places[size_t(movements[i].IncKeyNo - first.IncKeyNo)] = int(i);
    for (int row = 0; row < earlier.RowCount(); row++) {
        const double given = earlier.Float("PTUTAR", row), gross = earlier.Float("BRUTTOPLAM", row),
                     net = earlier.Float("NETTOPLAM", row);
        for (const int key : MovementKeys(earlier.Text("HAREKETLER", row))) {
            const size_t place = size_t(std::abs(key)) - size_t(first.IncKeyNo);
            if (place >= places.size() || places[place] < 0)
                continue;
            TPrimeEsasKalem& movement = movements[size_t(places[place])];
            movement.OncekiBrutPay += gross != 0 ? given / gross : 0;
            movement.OncekiNetPay += net != 0 ? given / net : 0;
        }
    }
}

// ---- The run

void TPrimHareketManager::LoadData()
{
    std::vector<int> excluded;
    for (const THizmetMaliyetMas& other :
        HaricTutulacakPrimler(PrimTanim, CustomerCode, BaslangicTarih, BitisTarih, CustomerChoice))
        for (const THizmetMaliyetTra& line : other.Kalemler)
            for (const int key : MovementKeys(line.StokHareketList))
                excluded.push_back(std::abs(key));
    LoadData(excluded);
}

void TPrimHareketManager::LoadData(const std::vector<int>& excluded)
{
    Kalemler.clear();
    db::InReadOnlySnapshot(Database(), [&] {
        const auto rows = Database().run(MovementStatement(*this).toStdString(),
            {CustomerCode.toStdString(), TextCell(FormatDateStr(BaslangicTarih)), TextCell(FormatDateStr(BitisTarih)),
                ArrayCell(excluded, [](int key) { return QString::number(key); })});
        Kalemler = ReadMovements(*rows, PrimTanim);
        if (!Kalemler.empty() && ReadSettingBool("HIZMETPRIM", "ONCEKIPRIM"))
            ReadEarlierPremiums(Kalemler, PrimTanim.Dovizli);
    });
}

void TPrimHareketManager::CheckCustomer() const
{
    bool fits = false;
    db::InReadOnlySnapshot(Database(), [&] {
        fits = Database()
                   .run(Sql("select 1 from CASABIT where CARI_KOD = $1 and (%1\n)", PrimTanim.GetCariKisitSql())
                            .toStdString(),
                       {CustomerCode.toStdString()})
                   ->rows();
    });
    if (!fits)
        RaiseWarning(Msg(40104, "Premium %1 is not for customer %2").arg(PrimTanim.PrimKodu, CustomerCode));
}
