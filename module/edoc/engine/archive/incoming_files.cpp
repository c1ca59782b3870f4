/*
 * Stores invoice files one by one through a single envelope manager, counts the new ones, and
 * turns a duplicate or an EKorvanWarning into a line in problems. The sender lookup runs once
 * after the loop, so it also takes up invoices of the branch that an earlier run left waiting.
 */
#include "module/edoc/engine/archive/incoming_files.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/edoc/engine/records/rows.h"
#include <QFileInfo>

int ImportEArchiveFiles(const QStringList& files, QStringList& problems)
{
    TEnvelopeManager manager;
    int stored = 0;
    for (const QString& file : files)
        try {
            if (manager.AddEArchiveDocument(file, NeededSession().Branch()))
                ++stored;
            else
                problems << Msg(30422, "The invoice %1 is stored already.").arg(QFileInfo(file).fileName());
        } catch (const EKorvanWarning& error) {
            problems << error.what();
        }
    FindCardsOfIncomingSenders();
    return stored;
}

void FindCardsOfIncomingSenders()
{
    const CachedRows senders = edoc::Read(
        "select distinct cari_kodu from tblearsiv where sube_kodu = $1 and ftirsip = '2' "
        "and responsecode = 555 and cari_kodu is not null",
        {NeededSession().Branch()});
    for (int row = 0; row < senders.RowCount(); ++row) {
        const QString taxNumber = senders.Text("cari_kodu", row);
        // Clearing code 555 together with the swap keeps the new card code from being read as a
        // tax number next time. One update serves all waiting invoices of that sender.
        edoc::Run("update tblearsiv set cari_kodu = $1, responsecode = null, kayityapankul = $2 "
                  "where sube_kodu = $3 and ftirsip = '2' and responsecode = 555 and cari_kodu = $4",
            {FindCustomerByTaxNumber(taxNumber), edoc::UserName(), NeededSession().Branch(), taxNumber});
    }
}
