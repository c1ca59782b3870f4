/*
 * Brings a period's invoices from the service into the tables and reports on the way through a
 * callback. FetchIncomingEArchives cuts the period into weeks, and for each of them
 * GetIncomingEarchives reads what is stored, asks the service for the rest, saves one invoice
 * after another and then looks up the senders. The service user is kept enciphered, one row to a
 * branch.
 */
#include "module/edoc/engine/archive/incoming_manager.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/archive/incoming_files.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/system/secrets.h"

// ---- Who asks

std::optional<TIncomingEArchiveUserInfo> StoredIncomingUser()
{
    const auto row = GetCachedParamQuery(PRM_EARSIV);
    const auto read = [&](const char* column) { return DecipherSecret(row->Text(column)); };
    TIncomingEArchiveUserInfo user{
        read("MALIMUSKULKODU"), read("MALIMUSSIFRE"), read("MALIMUSVKN"), read("MALIMUSTCKN")};
    if (user.fUsername.isEmpty() || user.fPassword.isEmpty() || user.fUserVkn.isEmpty() || user.fUserTckn.isEmpty())
        return std::nullopt;
    return user;
}

void StoreIncomingUser(const TIncomingEArchiveUserInfo& user)
{
    edoc::Run("insert into tblearsivprm (sube_kodu, malimuskulkodu, malimussifre, malimusvkn, malimustckn) "
              "values ($1, $2, $3, $4, $5) on conflict (sube_kodu) do update set malimuskulkodu = $2, "
              "malimussifre = $3, malimusvkn = $4, malimustckn = $5",
        {NeededSession().Branch(), EncipherSecret(user.fUsername), EncipherSecret(user.fPassword),
            EncipherSecret(user.fUserVkn), EncipherSecret(user.fUserTckn)});
    // StoredIncomingUser reads through the cached query, which would otherwise still show the
    // values from before this write.
    RefreshParamQuery(PRM_EARSIV);
}

// ---- Storing

static QSet<TIncomingEArchiveKey> StoredIncomingInvoices(const TArsivKisit& filter)
{
    const CachedRows rows = edoc::Read(
        "select gib_fatirs_no, sendervno from tblearsiv where ftirsip = '2' and tarih between $1 and $2 "
        "and gib_fatirs_no is not null and sendervno is not null",
        {filter.beginDate.date(), filter.endDate.date()});
    QSet<TIncomingEArchiveKey> stored;
    for (int row = 0; row < rows.RowCount(); ++row)
        stored.insert({rows.Text("gib_fatirs_no", row), rows.Text("sendervno", row), {}});
    return stored;
}

// The service hands out UBL as it is, and documents as Base64.
static QByteArray BytesOfContent(const QString& content)
{
    const QByteArray text = content.trimmed().toUtf8();
    // Strict decoding is what tells the two apart: UBL starts with "<", which is no Base64
    // character, so decoding fails and the text is kept as it came. Without the flag Qt would skip
    // such characters and return garbage.
    const auto decoded = QByteArray::fromBase64Encoding(text, QByteArray::AbortOnBase64DecodingErrors);
    return decoded && !text.isEmpty() ? *decoded : text;
}

bool TGelenEArsivManager::GetIncomingEarchives(const TArsivKisit& filter)
{
    const TIncomingEArchiveResult fetched = fGelenEArsivService.FetchEArchiveRecordsFromAPI(
        filter.beginDate.date(), filter.endDate.date(), StoredIncomingInvoices(filter));
    // Told before the success check, so that the reason for a failed sign-in reaches the user too.
    for (const auto& [number, reason] : fetched.fErrors)
        fOnReportProgress(number.isEmpty() ? Msg(5929, "Error: %1").arg(reason)
                                           : Msg(5930, "Error in the invoice %1: %2").arg(number, reason));
    if (!fetched.fIsSuccessful)
        return false;

    TEFaturaFacade facade = GetEArsivFacade();
    int counter = 0;
    for (const auto& [key, content] : fetched.fIncomingEArchiveDict.asKeyValueRange()) {
        // Counts invoices tried, not stored, so duplicates and failures leave gaps in the numbers
        // shown.
        ++counter;
        try {
            const bool stored = facade.SaveIncomingEArchive(
                BytesOfContent(content), {key.fBelgeNo, key.fMukellefVknTckn, key.fBelgeTarih.date()});
            fOnReportProgress(stored ? QString("%1|#|%2").arg(counter).arg(fetched.fIncomingEArchiveDict.size())
                                     : Msg(30422, "The invoice %1 is stored already.").arg(key.fBelgeNo));
        } catch (const EKorvanWarning& error) {
            const QString line = Msg(5931, "The invoice %1 could not be stored: %2").arg(key.fBelgeNo, error.what());
            edoc::Log(edoc::lkArchive, line);
            fOnReportProgress(line);
        }
    }
    FindCardsOfIncomingSenders();
    return true;
}

// ---- A period

QDate FirstDayOfIncomingEArchives() { return QDate::currentDate().addMonths(-2); }

void FetchIncomingEArchives(TGelenEArsivManager& manager, TArsivKisit filter)
{
    // Kept apart because the loop overwrites filter.endDate with the end of each week.
    const QDateTime end = filter.endDate;
    filter.beginDate = std::max(filter.beginDate, FirstDayOfIncomingEArchives().startOfDay());
    for (; filter.beginDate.date() <= end.date(); filter.beginDate = filter.endDate.addDays(1)) {
        // Both ends are inclusive, hence six days and not seven. From 1 to 17 March the weeks are
        // 1 to 7, 8 to 14 and 15 to 17; the next start, the 18th, lies past the end and stops the
        // loop.
        filter.endDate = std::min(filter.beginDate.addDays(6), end);
        if (!manager.GetIncomingEarchives(filter))
            return;  // asked again and again, it would lock the user out
        manager.fOnReportProgress({});
    }
}
