/*
 * Gives a posting line its starting values and completes it once it is entered.
 */
#include "module/invoice/posting/ledger/posting_record.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"

void InitPostingRecord(Enteg_rec& line, const QString& cashRegister)
{
    line = {};
    line.Ks_Kod = cashRegister;
    line.Kull_Id = int16_t(NeededSession().User());
    line.Update_kodu = line.yontem = ' ';
    line.OnayTipi = 'A';  // approved
}

void SetPostingRecordEntered(Enteg_rec& line)
{
    line.yontem = 'E';
    // Tarih has to be set before, as it fills in a missing document date.
    if (IsZeroDate(line.EvrakTarihi))
        line.EvrakTarihi = line.Tarih;
}
