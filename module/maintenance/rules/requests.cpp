/*
 * Moves a failure request between its struct and a dataset row, and answers two small questions
 * about requests and states. Two lists name the columns: one for what is read and written, one for
 * what is just read. Both hand each column name with its member to a callback, so the callback
 * decides the direction, and the member's type decides the conversion.
 */
#include "module/maintenance/rules/requests.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

// What a request's own row holds: its columns are named as the members.
template <class T, class F> static void StoredColumns(T& talep, F&& column)
{
    // T is TTalep when reading and const TTalep when writing, so one list serves both ways. A new
    // stored column needs one line here, and must exist in the row that is read as well as in the
    // one that is written.
    column("CODE", talep.CODE);
    column("OWNER", talep.OWNER);
    column("DESCRIPTION", talep.DESCRIPTION);
    column("PREQDATE", talep.PREQDATE);
    column("CYEDEK1", talep.CYEDEK1);
    column("CYEDEK2", talep.CYEDEK2);
    column("IYEDEK1", talep.IYEDEK1);
    column("IYEDEK2", talep.IYEDEK2);
    column("FYEDEK1", talep.FYEDEK1);
    column("FYEDEK2", talep.FYEDEK2);
    column("DYEDEK1", talep.DYEDEK1);
    column("DYEDEK2", talep.DYEDEK2);
    column("STRYEDEK1", talep.STRYEDEK1);
    column("STRYEDEK2", talep.STRYEDEK2);
    column("MAKINCKEYNO", talep.MAKINCKEYNO);
    column("DEPARTMAN", talep.DEPARTMAN);
    column("KATEGORI", talep.KATEGORI);
    column("ONCELIK", talep.ONCELIK);
    column("ARIZAKODU", talep.ARIZAKODU);
    column("PERINCKEYNO", talep.PERINCKEYNO);
    column("MAKTIP", talep.MAKTIP);
}

template <class F> static void ReadColumns(TTalep& talep, F&& column)
{
    // Kept apart because SatiraYaz must not set these. STATUS is here too, since it is written
    // under a condition of its own.
    column("INCKEYNO", talep.INCKEYNO);
    column("ISLETME_KODU", talep.ISLETME_KODU);
    column("SUBE_KODU", talep.SUBE_KODU);
    column("STATUS", talep.STATUS);
    column("KAYITYAPANKUL", talep.KAYITYAPANKUL);
    column("KAYITTARIHI", talep.KAYITTARIHI);
    column("DUZELTMEYAPANKUL", talep.DUZELTMEYAPANKUL);
    column("DUZELTMETARIHI", talep.DUZELTMETARIHI);
    column("CLC_EMIRBELGENO", talep.CLC_EMIRBELGENO);
    column("CLC_BKMBASTARIH", talep.CLC_BKMBASTARIH);
    column("CLC_BKMBITTARIH", talep.CLC_BKMBITTARIH);
    column("CLC_BKM_ACIKLAMA", talep.CLC_BKM_ACIKLAMA);
    column("CLC_DEMIR_KODU", talep.CLC_DEMIR_KODU);
    column("CLC_DEMIR_ISMI", talep.CLC_DEMIR_ISMI);
    column("CLC_DURUM_KODU", talep.CLC_DURUM_KODU);
    column("CLC_DURUM_ACIKLAMA", talep.CLC_DURUM_ACIKLAMA);
    column("CLC_ARIZA_ACIKLAMA", talep.CLC_ARIZA_ACIKLAMA);
    column("CLC_SICILNO", talep.CLC_SICILNO);
    column("CLC_ISIM", talep.CLC_ISIM);
    column("CLC_OWNERNAME", talep.CLC_OWNERNAME);
    column("ONAY_DURUM", talep.ONAY_DURUM);
    column("KONTROL_ACIKLAMA", talep.KONTROL_ACIKLAMA);
    column("KONTROL_TARIHI", talep.KONTROL_TARIHI);
}

// Overload resolution picks the conversion by the member's type. A member of another type needs an
// overload of its own.
static void Take(const TField& field, QString& member) { member = field.AsString(); }
static void Take(const TField& field, int& member) { member = field.AsInteger(); }
static void Take(const TField& field, double& member) { member = field.AsFloat(); }
static void Take(const TField& field, QDateTime& member) { member = field.AsDateTime(); }

TTalep TTalep::SatirdanOku(TDataSet& row)
{
    TTalep talep;
    // FieldByName is asked for every name of both lists, so the row has to come from a source with
    // all of these columns.
    const auto read = [&row](const char* column, auto& member) { Take(row.FieldByName(column), member); };
    StoredColumns(talep, read);
    ReadColumns(talep, read);
    return talep;
}

void TTalep::SatiraYaz(TDataSet& row) const
{
    // Just sets the fields; opening the row and posting it is left to the caller.
    StoredColumns(*this, [&row](const char* column, const auto& member) { row.FieldByName(column).Set(member); });
    // A request that was read while its status was 0 would otherwise put 0 back over the 1 it got
    // meanwhile.
    if (!INCKEYNO)  // from then on it follows the order
        row.FieldByName("STATUS").Set(STATUS);
}

QString TalepOncelikMetni(int priority)
{
    // The cases are the numbers stored in ONCELIK.
    switch (priority) {
    case 0: return Msg(43, 429, "Normal");
    case 1: return Msg(43, 430, "Important");
    case 2: return Msg(43, 431, "Urgent");
    default: return {};
    }
}

int GetVarsayilanBakimDurumu()
{
    // If several states are marked as default, the smallest key wins, the same choice that the
    // order screen makes for a new order.
    return CachedRows(Database().run("select min(inckeyno) durum from bkmdurum where isdefault = 'E'"))
        .Integer("DURUM");
}
