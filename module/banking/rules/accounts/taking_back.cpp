/*
 * Takes back what a record posted to customers and to the ledger, found by its key. The work is
 * done by the posting code of the invoice module, which is given a deletion or a note here.
 */
#include "module/banking/rules/accounts/taking_back.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/posting/accounts/customer_movement.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "platform/base/errors.h"

void DeleteCustomerMovements(const QString& EntegrefKey, bool LogYaz)
{
    TCariHareketRecord movement;
    movement.ENT_REF_KEY = EntegrefKey.trimmed();
    movement.Islem = 'D';
    QString locked;
    int key = 0;
    // The key is tested first, so an empty one never reaches the deletion. A refusal is raised
    // with the text left in locked.
    if (!movement.ENT_REF_KEY.isEmpty() && !CariHareketKaydet(movement, locked, key, LogYaz))
        RaiseWarning(locked + ' ' + Msg(-1369, "is locked for documents of this kind"));
}

Enteg_rec LedgerNote(const QDateTime& Tarih, const QString& Aciklama)
{
    Enteg_rec note;
    InitPostingRecord(note);
    note.KayitTipi = ktLog;
    note.MGecDK = "DD";
    note.Tarih = note.EvrakTarihi = Tarih;
    note.Aciklama = Aciklama;
    return note;
}

void WithdrawLedgerPosting(const QString& EntegrefKey, const Enteg_rec& Note, int Postings)
{
    if (!MustTakeBack(EntegrefKey))
        return;
    const auto provider = createARProvider();

    // A provider looks into the ledger only where no lines wait, and the one posting may wait while the other is there.
    bool found = false;
    for (int i = 0; i < Postings; i++) {
        provider->ProcessOldRecord(EntegrefKey);
        // Gathers over all postings, so a miss on the second does not undo a hit on the first.
        found |= provider->GetOldRecFound();
    }
    if (!found && NeededSession().Company().MhHesEnt == 'E') {
        provider->AddToAccList(Note);
        // LedgerNote leaves the key unset, so it is put on the copy that was just added.
        provider->GetLastAccountRecord()->EntegrefKey = EntegrefKey;
    }
    // Also runs when no note was added, to finish what ProcessOldRecord began.
    provider->ProcessNewRecord(QString::number(NeededSession().Branch()));
}
