/*
 * Answers whether a record or a customer is locked, by reading the lock tables at the moment of
 * the question. Record locks are built as an SQL condition, used here for one record and usable
 * inside statements on many. Customer locks are a question paired with a function that reads its
 * rows, so it can be asked at once or sent along with others.
 */
#include "module/core/rights/data_lock.h"
#include "module/core/rights/customer_locks.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

SqlPiece IsLocked(int module, const SqlPiece& program, const SqlPiece& key, TProgramOperation operation)
{
    // A lock row with 0 or null in kilitlenecek_islem stops both kinds of work, 1 stops saving and
    // 2 deleting. A row with 2 therefore lets a change pass, which looks for 0 or 1. A user listed
    // for the lock row is not stopped by it.
    return {
        Sql("exists (select 1 from tbllockeddatamas m where m.modul_no = %1 and m.program_no = %2 and m.keydata = %3"
            " and coalesce(m.kilitlenecek_islem, 0) in (0, %4) and not exists (select 1 from"
            " tbllockeddatayetkililer y where y.lockeddatamas_id = m.inckeyno and y.yetkili_kullanici_no = %5))",
            module, program, key, operation == poDelete ? 2 : 1,  // saving over a record changes it
            NeededSession().User())};
}

Verdict MayChange(TProgramNo program, const QString& key, TProgramOperation operation)
{
    if (key.isEmpty() || operation == poView || operation == poOther)
        return {};
    // The placeholders must keep step with the values given to run: $1 is the program, $2 the key.
    // The module is written into the condition itself. One row comes back when the record is
    // locked, none when it is free.
    const SqlPiece locked = IsLocked(program.module, {"$1"}, {"$2"}, operation);
    return NeededSession()
               .Connection()
               .run(
                   Sql("select 1 where %1", locked).toStdString(), {std::to_string(program.program), key.toStdString()})
               ->rows()
        ? Verdict{false, GetModuleMessageText(6198, 255)}
        : Verdict{};
}

void DeleteLockedData(TProgramNo program, const QString& key)
{
    NeededSession().Connection().run(LockedDataGone(program, key));
}

db::Bound LockedDataGone(TProgramNo program, const QString& key)
{
    // Both deletions are one statement, so they succeed or fail together. The lock rows hand their
    // inckeyno on, since afterwards nothing else would tell whose permissions have to go.
    return Bind(
        "with gone as (delete from tbllockeddatamas where modul_no=%1 and program_no=%2 and keydata=%3 returning"
        " inckeyno) delete from tbllockeddatayetkililer where lockeddatamas_id in (select inckeyno from gone)",
        program.module, program.program, key);
}

TQuestion<QString> LockedCustomerQuestion(const QStringList& customers, TProgramNo program, bool entry)
{
    const QString nobody = "000000000000000";
    // Locked customers come in order of their code, so the same list gives the same first one. A
    // customer without a card yields no row and counts as free.
    return {Bind("select cari_kod, c_yedek1, exists (select 1 from tblkilitdetay where cari_kodu=cari_kod and"
                 " modul_no=%2 and program_no=%3) as detay from tblcasabit where cari_kod in (%1) order by 1",
                customers, program.module, program.program),  // delivery customers too
        [entry, locked = customers.contains(nobody) ? nobody : QString()](const CachedRows& cards) {
            // If the list holds the fifteen zeros, locked is already filled and the loop does not
            // start.
            for (int i = 0; locked.isEmpty() && i < cards.RowCount(); i++) {
                const QChar lock = cards.Flag("C_YEDEK1", ' ', i);
                // C locks everywhere, B only when the caller asks for entries, D only for programs
                // listed in tblkilitdetay. The database writes a true boolean as "t".
                if (lock == 'C' || (lock == 'B' && entry) || (lock == 'D' && cards.Text("DETAY", i) == "t"))
                    return cards.Text("CARI_KOD", i);
            }
            return locked;
        }};
}

QString FirstLockedCustomer(const QStringList& customers, TProgramNo program, bool entry)
{
    return Ask(LockedCustomerQuestion(customers, program, entry));
}

bool GetCariKilitKey(const QString& customer, TProgramNo program, bool entry)
{
    return !FirstLockedCustomer({customer}, program, entry).isEmpty();
}
