#include "module/logistics/rules/warehouse/posting_period.h"
#include "module/core/format/calendar.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/posting/ledger/posted.h"
#include "platform/base/errors.h"

SqlPiece AccountColumn(THesapTipi HesapTipi)
{
    switch (HesapTipi) {
    case htSatHes: return {"SATIS_HESABI"};
    case htSatDiger1: return {"SATIS_DIGER_1"};
    case htSatDiger2: return {"SATIS_DIGER_2"};
    case htSatDiger3: return {"SATIS_DIGER_3"};
    default: return {"ALIS_HESABI"};
    }
}

SqlPiece StockKindCondition(TTurKisitlamasi TurKisit)
{
    switch (TurKisit) {
    case tkHamAmbTicMal: return {" And E.TUR Not In ('Y', 'M', 'A')"};
    case tkMamYarMamYarUr: return {" And E.TUR In ('Y', 'M', 'A')"};
    default: return {};
    }
}

QString SlipsOf(int branch) { return QString::number(branch).rightJustified(5, '0') + "AMBARMUH"; }
QString TransfersOf(TTurKisitlamasi TurKisit) { return QString::number(TurKisit) + "DEPTRANSMUH"; }

void HoldPeriod(const QString& key, bool posts)
{
    Database().run(std::string("select pg_advisory_xact_lock") + (posts ? "" : "_shared")
            + "(hashtextextended(current_schema||$1,0))",
        {key.toStdString()});
}

static QString Padded(int number, int digits) { return QString::number(number).rightJustified(digits, '0'); }

TPostingPeriod TPostingPeriod::Of(QString year, QString month, int day)
{
    constexpr int firstYear = 1000;  // "26" is no year
    const int y = year.remove('_').trimmed().toInt(), m = month.remove('_').trimmed().toInt();
    const QDateTime date = y < firstYear ? QDateTime() : LocalizationConvert::EnCodeToLocalDate(y, m, day ? day : 1);
    if (!date.isValid())
        RaiseWarning(Msg(2839, "There is no such day or month."));
    return At(date, day == 0);
}

TPostingPeriod TPostingPeriod::At(const QDateTime& day, bool wholeMonth)
{
    TPostingPeriod period{.Yil = Padded(LocalizationConvert::GetLocalYearFromDateTime(day), 4),
        .Ay = Padded(LocalizationConvert::GetLocalMonthFromDateTime(day), 2),
        .Gun = {},
        .Ilk = day,
        .Son = day};
    if (wholeMonth) {
        period.Ilk = LocalizationConvert::GetFirstDayDateOfMonth(day);
        period.Son = LocalizationConvert::GetLastDayDateOfMonth(day);
    } else {
        period.Gun = Padded(LocalizationConvert::GetLocalDayFromDateTime(day), 2);
    }
    return period;
}

TPostingPeriod TPostingPeriod::MovedBy(const QDateTime& from, const QDateTime& to) const
{
    if (!Gun.isEmpty())
        return At(Ilk.addDays(from.date().daysTo(to.date())), false);
    const auto months = [](const QDateTime& time) {
        return 12 * LocalizationConvert::GetLocalYearFromDateTime(time)
            + LocalizationConvert::GetLocalMonthFromDateTime(time) - 1;
    };
    const int month = months(Ilk) + months(to) - months(from);
    return At(LocalizationConvert::EnCodeToLocalDate(month / 12, month % 12 + 1, 1), true);
}

QStringList TPostingPeriod::Keys(const QString& ending) const
{
    const QString start = ModulNoText(1) + Yil;
    QStringList keys{start + Ay + Gun + ending};
    if (Gun.isEmpty() && Ay.startsWith('0'))
        keys += start + Ay.mid(1) + ending;
    return keys;
}

QStringList TPostingPeriod::KeysBeside(const QString& ending) const
{
    if (!Gun.isEmpty())
        return At(Ilk, true).Keys(ending);
    QStringList keys;
    for (QDateTime day = Ilk; day <= Son; day = day.addDays(1))
        keys += At(day, false).Keys(ending);
    return keys;
}

SqlPiece TPostingPeriod::Condition() const
{
    return {Sql("H.STHAR_TARIH >= %1 And H.STHAR_TARIH < %2", Ilk, Son.addDays(1))};
}

// Transfers within a branch are not posted, nor are slips that concern no cost centre.
static QStringList EndingsOf(const TUstBilgiler& document)
{
    if (document.FtIrSip == afDepo)
        return {TransfersOf(tkHamAmbTicMal), TransfersOf(tkMamYarMamYarUr), TransfersOf(tkHepsi)};
    return IsSlip(document.FtIrSip) && document.CikisYeri == 'M' ? QStringList{SlipsOf(document.Sube)} : QStringList();
}

std::vector<TPostingPeriod> PostedPeriods(const TUstBilgiler& document, const QDateTime& day)
{
    const QStringList endings = EndingsOf(document);
    std::vector<TPostingPeriod> posted;
    for (const bool wholeMonth : {true, false}) {
        const TPostingPeriod period = TPostingPeriod::At(day, wholeMonth);
        const bool stands = std::ranges::any_of(endings, [&](const QString& ending) {
            const QStringList keys = period.Keys(ending);
            HoldPeriod(keys.first(), false);
            return std::ranges::any_of(keys, [](const QString& key) {
                return Database()
                    .run("select 1 where " + IsPosted(QuotedSQLStr(key).toUtf8()).text.toStdString())
                    ->rows();
            });
        });
        if (stands)
            posted.push_back(period);
    }
    return posted;
}

QString PostAgain(const TPostingPeriod& period)
{
    return Msg(21919, "The period %1 was posted to the ledger before").arg(period.Name());
}
