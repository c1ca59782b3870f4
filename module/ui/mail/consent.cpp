/*
 * Sorts the recipients of a message into those who may get it and those who may not.
 * GetKontrolSonuc loads the register for its channel once and checks both address lists against
 * it. Registered and given addresses pass through the same ConsentEntries and ConsentKey, or they
 * would not match.
 */
#include "module/ui/mail/consent.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include <QSet>
#include <QRegularExpression>

namespace {
// Whichever way "info@" was put into capitals, it is the same address; so is a number with or without its prefixes.
QString ConsentKey(const QString& address)
{
    static const QRegularExpression telephone(R"(\A[-+()\d]+\z)"), signs(R"(\D)");
    // Numbers are compared by their last ten digits: "+901234567890" and "01234567890" both become
    // "1234567890".
    return address.contains(telephone)
        ? QString(address).remove(signs).right(10)
        : address.toUpper().replace(u'İ', 'I');
}

// Blanks divide addresses, but not the groups of digits in a telephone number.
QStringList ConsentEntries(const QString& text, TKontrolTipi channel)
{
    QStringList entries = SplitToList(';', channel == tipSMS ? QString(text).remove(' ') : text);
    entries.removeAll("");
    return entries;
}

struct ConsentRegister {
    QSet<QString> agreed, refused, expired;

    explicit ConsentRegister(TKontrolTipi channel)
    {
        TXQuery q;
        q.RecSQL(Sql("Select EMAIL_TELNO, IZIN_DURUMU, BASLANGIC_TARIHI, BITIS_TARIHI From ILETISIMGONDERIKONTROL"
                     " Where IZIN_TIPI = %1",
            channel == tipSMS ? 'T' : 'E'));
        const QDate today = QDate::currentDate();
        for (; !q.Eof(); q.Next()) {
            const QString state = q.Fields(1).AsString();
            // Both end days count as valid, and a missing date leaves that side open.
            const bool valid = (q.Fields(2).IsNull() || q.Fields(2).AsDateTime().date() <= today)
                && (q.Fields(3).IsNull() || q.Fields(3).AsDateTime().date() >= today);
            // Outside its dates a row counts only with the state "V", and then as expired.
            if (!valid && state != "V")
                continue;
            QSet<QString>& addresses = !valid ? expired : SameCode(state, "Y") ? refused : agreed;
            for (const QString& address : ConsentEntries(q.Fields(0).AsString(), channel))
                addresses += ConsentKey(address);
        }
    }

    // A refusal outweighs an agreement, and an agreement an expired entry. Unknown addresses pass
    // only when no consent is needed.
    bool Permits(const QString& address, bool consentNeeded) const
    {
        const QString key = ConsentKey(address);
        return !refused.contains(key) && (agreed.contains(key) || (!consentNeeded && !expired.contains(key)));
    }
};
}

void TIletisimIzinKontrol::GetKontrolSonuc()
{
    const ConsentRegister known(channel);
    const auto divide = [&](QString& addresses, QStringList& blocked) {
        QStringList permitted;
        for (const QString& address : ConsentEntries(addresses, channel))
            (known.Permits(address, consentNeeded) ? permitted : blocked) += address;
        // The list keeps only permitted addresses; the others are appended to the blocked ones.
        addresses = permitted.join(';');
    };
    divide(NewAdressStr, InhibitedAdressList);
    divide(NewCCAdressStr, InhibitedCCAdressList);
    GlobalInhibitedAdressList = InhibitedAdressList + InhibitedCCAdressList;
}
