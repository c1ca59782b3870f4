#include "module/banking/engine/cheques/copies.h"
#include "module/banking/engine/cheques/saving.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/calendar.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/neighbours.h"
#include "platform/base/errors.h"

QDateTime KopyaVadesi(const QDateTime& Vade, const TTopluGiris& Istek, int Kopya)
{
    if (!Istek.SabitVade)
        return Vade.addDays(qint64(Istek.VadeGun) * Kopya);
    const QCalendar calendar = SessionCalendar();
    const auto due = calendar.partsFromDate(Vade.date());
    const QDate month = calendar.dateFromParts(due.year, due.month, 1).addMonths(Kopya, calendar);
    return month.addDays(std::min(Istek.VadeGun, month.daysInMonth(calendar)) - 1).startOfDay();
}

QString KopyaSerisi(const QString& Seri, int Kopya)
{
    if (!std::ranges::all_of(Seri, [](QChar c) { return c >= '0' && c <= '9'; }))
        RaiseWarning(Msg(35240, "The serial number is no number:") + ' ' + Seri);
    QString digits = Seri;
    qint64 carry = Kopya;
    for (qsizetype i = digits.size() - 1; carry > 0; i--) {
        if (i < 0)
            digits.prepend('0'), i = 0;
        carry += digits[i].digitValue();
        digits[i] = QChar('0' + int(carry % 10));
        carry /= 10;
    }
    return digits;
}

void CekSenetCogalt(int mdl, const QString& ScNo, const TTopluGiris& Istek)
{
    TXQuery q;
    if (!q.RecSQL(Sql("Select * From %1 Where SC_NO = %2", SqlPiece{CekSenetTabloAdi(mdl)}, ScNo)))
        RaiseWarning(ScNo + ' ' + Msg(35100, "was deleted by another user meanwhile"));
    TSatirDegerleri source = SatirDegerleri(q);
    // What has happened to it, and its slip, since it was received.
    source["SC_YERI"] = "P";
    source["SC_SONDUR"] = "B";
    for (const char* later : {"SC_CIKTRH", "SC_VERB_NO", "SC_VERILENK", "SC_VERYCM", "KURFARKI", "GIRIS_BORDRO",
             "CIKIS_BORDRO", "YEDEK6", "YEDEK10", "ONAYTIPI", "ONAYNUM", "VONAYTIPI", "VONAYNUM"})
        source.remove(later);
    if (source["RAP_KOD"].toString() == SharedOutCode)
        source["RAPOR_KODU"] = source["RAP_KOD"] = QVariant();
    const QDateTime due = source["VADETRH"].toDateTime();
    const QString serial = source["CEKSERI"].toString().trimmed();
    KopyaSerisi(serial, 1);  // refuses before the first copy

    for (int copy = 1; copy <= Istek.Adet; copy++) {
        TSatirDegerleri row = source;
        const QDateTime day = KopyaVadesi(due, Istek, copy), paid = VadeBul({}, 0, day);
        row["VADETRH"] = day;
        row["SC_ODETRH"] = paid.isValid() ? paid : day;
        if (!serial.isEmpty())
            row["CEKSERI"] = KopyaSerisi(serial, copy);
        try {
            CekSenetEkle(mdl, row);
        } catch (const std::exception& failure) {
            RaiseWarning(QString::fromUtf8(failure.what()) + "\r\n" + Msg(35241, "Saved before that:") + ' '
                + QString::number(copy - 1));
        }
    }
}
