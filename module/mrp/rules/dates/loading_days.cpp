/*
 * Steps a needed date back to the last loading day that still meets it, and reads and writes such
 * days as XML. Load parses the agreed terms once and keeps them under the keys of KeyOf, with
 * which FindIt looks them up again. UygunTarihBul takes off the travelling time, finds the loading
 * day for the kind of rule and adds the travelling time again. Damaged text is only marked while
 * it is read; the warning comes when a rule uses it.
 */
#include "module/mrp/rules/dates/loading_days.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/mrp/rules/production/quantities.h"
#include "platform/base/errors.h"
#include <QXmlStreamReader>
#include <algorithm>

// GUN, DEGER and SAAT are matched by name wherever they stand, so a text without the elements
// around them is read as well.
TYuklemeGunleri GetEKBILGILER(const QString& text)
{
    TYuklemeGunleri days;
    if (text.trimmed().isEmpty())
        return days;
    QXmlStreamReader xml(text);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        // The -1 marks a day whose number has not come yet. If none comes, the day is dropped
        // below and the text counts as damaged.
        if (xml.name() == u"GUN")
            days.Gunler.push_back({.Deger = -1});
        else if (xml.name() == u"DEGER" && !days.Gunler.empty()) {
            // toInt gives 0 for a word, which would pass as Sunday; only the flag tells them
            // apart.
            bool number = false;
            days.Gunler.back().Deger = xml.readElementText().toInt(&number);
            days.Okunamadi |= !number;
        } else if (xml.name() == u"SAAT" && !days.Gunler.empty())
            days.Gunler.back().Saat = xml.readElementText();
    }
    // After a parser error the list is not filtered, so Okunamadi has to be looked at before the
    // days.
    days.Okunamadi |= xml.hasError() || std::erase_if(days.Gunler, [](const auto& day) { return day.Deger < 0; }) > 0;
    return days;
}

QString NewEKBILGILER(const std::vector<TExtraInfoGunType>& days)
{
    QString rows;
    for (const TExtraInfoGunType& day : days)
        rows += QString("<GUN><DEGER>%1</DEGER><SAAT>%2</SAAT></GUN>")
                    .arg(QString::number(day.Deger), day.Saat.toHtmlEscaped());
    // No days give a bare element, which GetEKBILGILER reads back as an empty, undamaged list.
    return rows.isEmpty() ? "<EKBILGILER/>"
                          : "<EKBILGILER><YUKLEMEGUNLERI><GUNLUK>" + rows + "</GUNLUK></YUKLEMEGUNLERI></EKBILGILER>";
}

QString TStokCariKodu::Text() const
{
    QStringList codes{StokKodu, YapKod, CariKodu};
    codes.removeAll({});
    return codes.join(" / ");
}

// The separators keep the places of the codes apart: a customer alone is "##120001", a stock alone
// "STK-001##". Case and outer blanks make no difference.
static QString KeyOf(const QString& stock, const QString& variant, const QString& customer)
{
    return UpperCaseForDB(stock.trimmed() + '#' + variant.trimmed() + '#' + customer.trimmed());
}

// Terms whose newest row names no such days have none, whatever the older ones say.
TExtraInfoYuklemeGunuEngine TExtraInfoYuklemeGunuEngine::Load(const QDate& day)
{
    const CachedRows terms(Database().run(
        Sql("select stok_kodu, yapkod, cari_kod, extrainfo from %1 c"
            " where yukleme_periyod_tipi in ('C', 'X') order by bastar desc nulls last",
            GetCariStokJoinSQL(day.startOfDay()))
            .toStdString()));
    TExtraInfoYuklemeGunuEngine engine;
    for (int i = 0; i < terms.RowCount(); i++) {
        const QString key = KeyOf(terms.Text("STOK_KODU", i), terms.Text("YAPKOD", i), terms.Text("CARI_KOD", i));
        // The rows come with the newest start first and insert would overwrite, so this test is
        // what lets the newest win.
        if (!engine.rows.contains(key))
            engine.rows.insert(key, GetEKBILGILER(terms.Text("EXTRAINFO", i)));
    }
    return engine;
}

// The result points into rows and holds only as long as the engine lives.
const TYuklemeGunleri* TExtraInfoYuklemeGunuEngine::FindIt(const TStokCariKodu& code) const
{
    for (const QString& key : {KeyOf(code.StokKodu, code.YapKod, code.CariKodu), KeyOf({}, {}, code.CariKodu),
             KeyOf(code.StokKodu, code.YapKod, {})})
        if (const auto found = rows.constFind(key); found != rows.constEnd())
            return &*found;
    return nullptr;
}

// ---- The search

static QDate DayOfMonth(QDate month, int day)
{
    // Day 31 becomes the 30th in June.
    return {month.year(), month.month(), std::min(day, month.daysInMonth())};
}

// Goes back 0 to 6 days. Qt counts Monday as 1 and Sunday as 7: from a Thursday to weekday 1 it is
// (4 - 1 + 7) % 7 = 3 days, and from a Sunday to weekday 0 it is 14 % 7 = 0.
static QDate LastDayOfWeek(QDate before, int weekday)  // 0 is Sunday
{
    return before.addDays(-((before.dayOfWeek() - weekday + 7) % 7));
}

static QDate LastDayOfMonth(QDate before, int day)
{
    // Day 31 seen from the 20th of June is first the 30th, which is too late, so it becomes the
    // 31st of May.
    const QDate inMonth = DayOfMonth(before, day);
    return inMonth <= before ? inMonth : DayOfMonth(before.addMonths(-1), day);
}

// A day that the month lacks gives way to the others. Alone, it is the last of the month.
static QDate LastOfDaysOfMonth(QDate before, const std::vector<TExtraInfoGunType>& days)
{
    // With days 5 and 25, the 4th has reached neither, so the search goes to the 25th of the month
    // before. With 15 and 31, the 30th of June has reached only 15.
    int latest = 0, reached = 0;
    for (const TExtraInfoGunType& day : days) {
        latest = std::max(latest, day.Deger);
        if (day.Deger <= before.day())
            reached = std::max(reached, day.Deger);
    }
    return reached ? DayOfMonth(before, reached) : LastDayOfMonth(before, latest);
}

static void CheckDay(int day, int first, int last, const TStokCariKodu& code)
{
    if (day < first || day > last)
        RaiseWarning(Msg(39050, "The loading day %1 of %2").arg(QString::number(day), code.Text()));
}

static QDate LastLoadingDay(QDate before, bool ofWeek, const TYuklemeGunleri& days, const TStokCariKodu& code)
{
    // This comes before the test for an empty list; otherwise a text of which nothing could be
    // read would allow any day.
    if (days.Okunamadi)
        RaiseWarning(Msg(39051, "The loading days of %1").arg(code.Text()));
    // All days are checked, not just the one chosen, so a wrong number shows whatever the date.
    for (const TExtraInfoGunType& day : days.Gunler)
        CheckDay(day.Deger, ofWeek ? 0 : 1, ofWeek ? 6 : 31, code);
    if (days.Gunler.empty())
        return before;
    if (!ofWeek)
        return LastOfDaysOfMonth(before, days.Gunler);
    // LastDayOfWeek goes back 6 days at most, so any loading day is later than this start.
    QDate latest = before.addDays(-7);
    for (const TExtraInfoGunType& day : days.Gunler)
        latest = std::max(latest, LastDayOfWeek(before, day.Deger));
    return latest;
}

QDate UygunTarihBul(QDate IhtiyacTarihi, const TYuklemeKurali& Kural, const TStokCariKodu& Kod,
    const TExtraInfoYuklemeGunuEngine* Engine)
{
    // Needed on Wednesday the 17th with 3 days on the way, goods must leave by Sunday the 14th. If
    // they are loaded on Mondays, that is the 8th, and they arrive on the 11th.
    QDate loaded = IhtiyacTarihi.addDays(-Kural.NakliyeSuresi);
    const char kind = Kural.YuklemePeriyodu.toLatin1();
    if (kind == 'A') {
        CheckDay(Kural.YuklemeGunu, 1, 31, Kod);
        loaded = LastDayOfMonth(loaded, Kural.YuklemeGunu);
    } else if (kind == 'H') {
        // 0 passes here, unlike for A, because it stands for a missing day. The others count from
        // 1 and are lowered by one for LastDayOfWeek.
        CheckDay(Kural.YuklemeGunu, 0, 7, Kod);
        // Without a day, which cards may lack, it is the Saturday before.
        loaded =
            Kural.YuklemeGunu ? LastDayOfWeek(loaded, Kural.YuklemeGunu - 1) : LastDayOfWeek(loaded.addDays(-1), 6);
    } else if (kind == 'C' || kind == 'X') {
        // Agreed days replace those of the rule, but the kind still comes from the rule and
        // decides whether they are read as days of the week or the month.
        const TYuklemeGunleri* agreed = Engine ? Engine->FindIt(Kod) : nullptr;
        loaded = LastLoadingDay(loaded, kind == 'C', agreed ? *agreed : Kural.Gunler, Kod);
    }
    return loaded.addDays(Kural.NakliyeSuresi);
}
