// The e-archive outbox: the statement of its list, and what a user may do with a row. Doing it is the work of
// records/archive_records.h and exchange/facade.h.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/edoc/engine/records/archive_records.h"
#include "platform/base/value_types.h"

// A row for each invoice, cancellation and objection that the service has had, the newest first; through the
// authority's portal when the branch uses that.
QString BuildEArchiveOutboxSQL(const TArsivKisit& filter);

enum TOutboxCommand : uint8_t {
    ocChangeBranch,
    ocMarkChecked,
    ocCancel,
    ocDeleteSale,
    ocDeleteRecord,
    ocRestore,
    ocObject
};

struct TOutboxRow {
    int type = 0;  // TBLEARSIV.TIP
    int state = 0, response = 0;
    bool cancelled = false, objected = false;
    bool IsInvoice() const { return type == 0 || type == 3; }
    bool IsAccepted() const { return state == 2 && (response == 30 || response == 40); }
    static TOutboxRow Read(int key);  // as it is now; raises when it has gone
};

struct TOutboxRights {  // each is a program of its own
    bool changeBranch = false, markChecked = false, deleteRecord = false;
    static TOutboxRights OfUser();
};

TSetOf<TOutboxCommand> OutboxCommands(const TOutboxRow& row, const TOutboxRights& rights, bool portal);
TSetOf<TOutboxCommand> OutboxCommands(int key);        // for the session's user
void NeedOutboxCommand(int key, TOutboxCommand wish);  // raises when somebody has been at the row meanwhile

Verdict MayCancelEArchive();  // and take a cancellation back
Verdict MayObjectToEArchive();
QDate CancellationDay(int key);  // of the invoice with this row's UUID; invalid: it is not cancelled
