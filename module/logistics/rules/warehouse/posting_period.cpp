/*
 * Turns a typed month or day into a range of dates and into the keys under which its ledger
 * postings stand, and finds the periods of given documents that are posted already. An empty Gun
 * marks a whole month, and the methods of the period branch on it. HoldPeriod and PostedPeriods
 * lock the same hash of schema and key, one exclusively and the other shared, so their texts must
 * stay alike.
 */
#include "module/logistics/rules/warehouse/posting_period.h"
#include "module/core/format/calendar.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/posting/posting_key.h"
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
    // All stocks: the condition adds nothing to the statement.
    default: return {};
    }
}

// Branch 3 gives 00003AMBARMUH.
QString SlipsOf(int branch) { return QString::number(branch).rightJustified(5, '0') + "AMBARMUH"; }
// The number of the enumerator becomes part of the key, tkHepsi giving 2DEPTRANSMUH. Reordering
// the enumeration would lose the postings that exist.
QString TransfersOf(TTurKisitlamasi TurKisit) { return QString::number(TurKisit) + "DEPTRANSMUH"; }

void HoldPeriod(const QString& key)
{
    // The lock ends with the transaction, so this belongs inside the one that posts. The schema is
    // hashed too, which keeps equal keys of different schemas apart.
    Database().run("select pg_advisory_xact_lock(hashtextextended(current_schema||$1,0))", {key.toStdString()});
}

static QString Padded(int number, int digits) { return QString::number(number).rightJustified(digits, '0'); }

TPostingPeriod TPostingPeriod::Of(QString year, QString month, int day)
{
    constexpr int firstYear = 1000;  // "26" is no year
    // Text that is no number becomes 0, and such a year fails the test below like one that is too
    // short.
    const int y = year.remove('_').trimmed().toInt(), m = month.remove('_').trimmed().toInt();
    // Day 0 is encoded as the first of the month; At then widens it to the whole month.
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

TPostingPeriod TPostingPeriod::LastMonth()
{
    // The day before the first of this month lies in the last one, whatever its length.
    return At(LocalizationConvert::GetFirstDayDateOfMonth(Today()).addDays(-1), true);
}

TPostingPeriod TPostingPeriod::MovedBy(const QDateTime& from, const QDateTime& to) const
{
    if (!Gun.isEmpty())
        return At(Ilk.addDays(from.date().daysTo(to.date())), false);
    // Counts months through the years, so that differences cross the end of a year. November 2025
    // moved from January to March 2025: 24310 + 24302 - 24300 = 24312, which is 2026 with
    // remainder 0, January 2026.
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
    // March 2026 has two keys, with 03 and with 3. October has one, and so has a single day.
    if (Gun.isEmpty() && Ay.startsWith('0'))
        keys += start + Ay.mid(1) + ending;
    return keys;
}

QStringList TPostingPeriod::KeysBeside(const QString& ending) const
{
    if (!Gun.isEmpty())
        return At(Ilk, true).Keys(ending);
    QStringList keys;
    // A month of 31 days gives 31 keys, one for each day.
    for (QDateTime day = Ilk; day <= Son; day = day.addDays(1))
        keys += At(day, false).Keys(ending);
    return keys;
}

SqlPiece TPostingPeriod::Condition() const
{
    // The end is the start of the following day and is excluded, so movements with a time on the
    // last day belong to the period.
    return {Sql("H.STHAR_TARIH >= %1 And H.STHAR_TARIH < %2", Ilk, Son.addDays(1))};
}

// Transfers within a branch are not posted, nor are slips that concern no cost centre.
static QStringList EndingsOf(const TUstBilgiler& document)
{
    // The document does not tell which kind of stock a run was limited to, so all three endings
    // are asked for.
    if (document.FtIrSip == afDepo)
        return {TransfersOf(tkHamAmbTicMal), TransfersOf(tkMamYarMamYarUr), TransfersOf(tkHepsi)};
    return IsSlip(document.FtIrSip) && document.CikisYeri == 'M' ? QStringList{SlipsOf(document.Sube)} : QStringList();
}

// Whoever posts one of them right now is waited for.
std::vector<TPostingPeriod> PostedPeriods(const std::vector<const TUstBilgiler*>& documents)
{
    // Keeps the period that each key came from, since the database answers bare keys. The month
    // comes before the day, and the result keeps this order.
    std::vector<std::pair<QString, TPostingPeriod>> asked;  // by key
    QStringList keys;
    for (const TUstBilgiler* document : documents)
        for (const bool wholeMonth : {true, false}) {
            const TPostingPeriod period = TPostingPeriod::At(document->Tarih, wholeMonth);
            for (const QString& ending : EndingsOf(*document))
                for (const QString& key : period.Keys(ending))
                    if (!keys.contains(key)) {
                        keys += key;
                        asked.emplace_back(key, period);
                    }
        }
    if (keys.isEmpty())
        return {};
    const db::Cell list = ArrayCell(keys);
    // The locks are taken by a statement of their own ahead of the question, so that the question
    // comes after the wait and can find what the other one has committed. They are shared: those
    // who ask do not hold up each other.
    const auto answers = Database().runMany(std::vector{
        Bind("select pg_advisory_xact_lock_shared(hashtextextended(current_schema||key,0)) from unnest(%1::text[]) key",
            list),
        Bind("select k.key from unnest(%1::text[]) k (key) where %2", list, IsPosted("k.key"))});
    QStringList standing;
    for (size_t i = 0; i < answers[1]->rows(); i++)
        standing += QString::fromUtf8(*answers[1]->text(i, 0));
    std::vector<TPostingPeriod> posted;
    // Several keys may lead to one period, by stock kind or by the spelling of the month; its name
    // lets it in once.
    for (const auto& [key, period] : asked)
        if (standing.contains(key) && std::ranges::find(posted, period.Name(), &TPostingPeriod::Name) == posted.end())
            posted.push_back(period);
    return posted;
}

QString PostAgain(const TPostingPeriod& period)
{
    return Msg(21919, "The period %1 was posted to the ledger before").arg(period.Name());
}

QString PostPeriodsAgain(const TUstBilgiler& document)
{
    QString text;
    const QString key = QuotedSQLStr(PostingKey(document));
    // Documents that belong to no such posting are sorted out first, without a question to the
    // database. One that has a posting under its own key gets an empty text.
    if (!EndingsOf(document).isEmpty()
        && !Database().run("select 1 where " + IsPosted(key.toUtf8()).text.toStdString())->rows())
        for (const TPostingPeriod& period : PostedPeriods({&document}))
            text += "\r\n" + PostAgain(period);
    return text;
}
