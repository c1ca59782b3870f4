/*
 * Decides which debits and credits may close each other and for what amounts; it reads settings
 * and cards but writes nothing. TClosingRules::Of gathers the rules for a customer, and the other
 * functions take them as an argument. The checks raise a warning on a breach, while RowsToCover
 * and RowToClose pass over rows that do not fit. Lists are used in the order in which they come,
 * so the caller's sorting decides the result.
 */
#include "module/banking/engine/open_items/matching.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

namespace {
// A row without a due date counts from its own date. Whole day numbers make a difference of two a
// count of days.
qint64 DueDay(const TGridKayit& row)
{
    return (row.VadeTarihi.isValid() ? row.VadeTarihi : row.Tarih).date().toJulianDay();
}

// Averages days by amount: 100 at 10 days and 300 at 30 days give 10000 / 400 = 25. Average
// divides by the weight, so Empty is asked first.
class TWeightedDays {
public:
    void Add(qint64 days, double amount)
    {
        sum += static_cast<long double>(amount) * days;
        weight += amount;
    }
    bool Empty() const { return weight <= 0; }
    double Average() const { return RoundToDecimals(sum / weight, 6); }
private:
    long double sum = 0, weight = 0;
};

void CheckDelay(double days, const TClosingRules& rules)
{
    // No value means no limit, whereas 0 is a limit: the credit may then not fall due after the
    // debit.
    if (rules.OptionDays && days > *rules.OptionDays)
        RaiseWarning(Msg(5, 2241, "The credit falls due later than the option days allow."));
}

void CheckProjectAndCurrency(const TGridKayit& a, const TGridKayit& b, const TClosingRules& rules, bool oneCurrency)
{
    if (!rules.ProjeUygun(a.ProjeKodu, b.ProjeKodu))
        RaiseWarning(Msg(5, 2149, "Rows of different projects"));
    if (oneCurrency && a.DovTip != b.DovTip)
        RaiseWarning(Msg(5, 2150, "Rows in different currencies"));
}

// The currency has to match here even when the rules do not close by currency.
bool FitsDriver(const TGridKayit& driver, const TGridKayit& row, const TClosingRules& rules)
{
    return row.Bakiye > 0 && row.DovTip == driver.DovTip && rules.ProjeUygun(driver.ProjeKodu, row.ProjeKodu);
}

// "0" or empty: none; "1": the same days for everybody; else the column of the customer's card that has them.
QString OptionChoice()
{
    const QString choice = GetCachedParamQuery(PRM_CARI)->Text("OZHES_OPSIYON").trimmed();
    return choice == "0" ? QString() : choice;
}
}

bool ClosesByProject()
{
    return NeededSession().State().ProjeUygulamasiVar == 'E' && NeededSession().Company().Yedek17 == 'E';
}

bool ClosesByCurrency() { return GetCachedParamQuery(PRM_CARI)->IsOn("OZHES_DOVTIP"); }

static const TSpecialParam optionDaysColumn{"CARI", "OZELHESAP_OPSIYONGUNU", 44015,
    "Column of the customer's card that holds the days of grace", TSpecialParam::Text};

bool OzelHesapOpsiyonKontrol() { return optionDaysColumn.IsOn() || !OptionChoice().isEmpty(); }

// Ask OzelHesapOpsiyonKontrol first, as TClosingRules::Of does: without either setting there is no
// column to look for. The choice in PRM_CARI goes before the special parameter.
int OzelHesOpsGunAl(const QString& customer)
{
    const QString choice = OptionChoice();
    if (choice == "1")
        return GetCachedParamQuery(PRM_CARI)->Integer("OZHES_SABITGUN");
    const QString column = choice.isEmpty() ? optionDaysColumn.Value().trimmed() : choice;
    // The name goes into the statement as it stands, so a column that the catalogue does not know
    // is never queried. An empty field means 0 days; a text that is no number ends in the warning.
    bool isNumber = db::CatalogueOf("TBLCASABITEK")->column(column.toStdString());
    double days = 0;
    if (isNumber) {
        const CachedRows card(Database().run(
            Sql("Select %1 As GUN From CASABITEK Where CARI_KOD = %2", SqlPiece{column}, customer).toStdString()));
        if (const QString text = card.Text("GUN").trimmed(); !text.isEmpty())
            days = text.toDouble(&isNumber);
    }
    if (!isNumber)
        RaiseWarning(Msg(5, 2889, "The customer's option days cannot be read") + " (" + column + ')');
    return int(RoundToDecimals(days, 0));
}

TClosingRules TClosingRules::Of(const QString& customer)
{
    return {.ByProject = ClosesByProject(),
        .ByCurrency = ClosesByCurrency(),
        .OptionDays = OzelHesapOpsiyonKontrol() ? std::optional(OzelHesOpsGunAl(customer)) : std::nullopt,
        .Decimals = OpenItemDecimals()};
}

bool TClosingRules::ProjeUygun(const QString& first, const QString& second) const
{
    // Two rows without a project agree, and so do "p1" and "P1".
    return !ByProject || first.compare(second, Qt::CaseInsensitive) == 0;
}

void CheckPair(const TGridKayit& debit, const TGridKayit& credit, const TClosingRules& rules)
{
    // A credit due ten days after its debit passes with 10 option days and is refused with 9.
    CheckDelay(double(DueDay(credit) - DueDay(debit)), rules);
    CheckProjectAndCurrency(debit, credit, rules, rules.ByCurrency);
}

// Deals amounts out in order: driving rows of 100 and 50 against others of 70 and 80 give pairs of
// 70, 30 and 50. The two lists stand on opposite sides. A breach anywhere raises, and no pairs are
// returned.
std::vector<TClosingPair> ListeleriEsle(
    const TPickedRows& driving, const TPickedRows& others, const TClosingRules& rules)
{
    std::vector<TClosingPair> pairs;
    auto next = others.begin();
    const TGridKayit* other = nullptr;
    double otherOpen = 0;
    // Stays on the current row while some of it is open, also for the next driving row, and skips
    // rows with nothing open.
    const auto findOther = [&] {
        while (otherOpen <= 0 && next != others.end()) {
            other = *next++;
            otherOpen = other->Bakiye;
        }
        return otherOpen > 0;
    };
    for (const TGridKayit* row : driving) {
        // The limit holds for the average of each driving row: equal amounts at 0 and 20 days pass
        // with 10 option days, though CheckPair would refuse the second alone.
        TWeightedDays delay;  // of the credits after the debits
        for (double open = row->Bakiye; open > 0 && findOther();) {
            CheckProjectAndCurrency(*row, *other, rules, true);
            const TGridKayit &debit = row->IsDebit() ? *row : *other, &credit = row->IsDebit() ? *other : *row;
            const double amount = std::min(open, otherOpen);
            pairs.push_back({debit.IncKeyNo, credit.IncKeyNo, amount, amount});
            if (rules.OptionDays)
                delay.Add(DueDay(credit) - DueDay(debit), amount);
            // Without rounding, a tiny remainder of the subtraction would count as open and make a
            // pair of its own.
            open = RoundToDecimals(static_cast<long double>(open) - amount, rules.Decimals);
            otherOpen = RoundToDecimals(static_cast<long double>(otherOpen) - amount, rules.Decimals);
        }
        if (!delay.Empty())
            CheckDelay(delay.Average(), rules);
    }
    return pairs;
}

// The last row taken may reach beyond the amount: for 100, rows of 60 and 70 are both taken.
TPickedRows RowsToCover(
    const TGridKayit& driver, double amount, const TPickedRows& candidates, const TClosingRules& rules)
{
    TPickedRows taken;
    for (TGridKayit* row : candidates) {
        if (amount <= 0)
            break;
        if (FitsDriver(driver, *row, rules)) {
            taken.push_back(row);
            amount = RoundToDecimals(static_cast<long double>(amount) - row->Bakiye, rules.Decimals);
        }
    }
    return taken;
}

// Takes the first row that is large enough, not the closest: for 50 among 40, 80 and 60 it is 80.
// Null means that no single row suffices.
TGridKayit* RowToClose(const TGridKayit& driver, const TPickedRows& candidates, const TClosingRules& rules)
{
    const auto found = std::ranges::find_if(candidates,
        [&](const TGridKayit* row) { return FitsDriver(driver, *row, rules) && row->Bakiye >= driver.Bakiye; });
    return found == candidates.end() ? nullptr : *found;
}

double OpenTotalOf(const TPickedRows& rows)
{
    long double total = 0;
    for (const TGridKayit* row : rows)
        total += row->Bakiye;
    return RoundToDecimals(total, 6);
}

QDateTime AverageDueDate(const TPickedRows& rows)
{
    TWeightedDays due;
    for (const TGridKayit* row : rows)
        due.Add(DueDay(*row), row->Bakiye);
    // With nothing open there is no weight to divide by, so the due date of the last row stands.
    if (due.Empty())
        return rows.empty() ? QDateTime() : rows.back()->VadeTarihi;
    // The fraction of a day is cut off, so an average between two days gives the earlier one.
    return QDate::fromJulianDay(qint64(due.Average())).startOfDay();
}
