/*
 * Decides whether the user may act on a document, by joining the date lock, the right together
 * with the record lock, and the days closed for the document's kind. The days on which a document
 * stands in the books are gathered first, then asked one after another, and the first refusal ends
 * the round. Its reason goes to the error list if the caller passed one; without a list only the
 * answer comes back.
 */
#include "module/invoice/document/checks/entry_rights.h"
#include "module/core/format/dates.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/posting/ledger/accounts.h"

static TProgramNo OrThatOfSession(TProgramNo program)
{
    // Only the module is tested: with -1 the program number passed in is dropped, too, and both
    // come from the session.
    return program.module == -1 ? TProgramNo{NeededSession().Module(), NeededSession().Program()} : program;
}

bool CheckUserRight(int Modul, int Program, TProgramOperation Islem, const QString& Anahtar, const QString& Aciklama,
    const QDateTime& Tarih, THataForm* Hata)
{
    const TProgramNo program = OrThatOfSession({Modul, Program});
    Verdict verdict = CheckDateLockForDate(program, Islem, Tarih);
    // A closed day ends the matter before MayChange sees the key, so no record lock is asked for
    // where the date forbids the deed anyway.
    if (verdict)
        verdict = MayChange(program, Anahtar, Islem);
    if (!verdict && Hata)
        Hata->Ekle(
            false, 0, 0, THataTip::htAcik, Aciklama.isEmpty() ? verdict.reason : verdict.reason + '\n' + Aciklama);
    return verdict.allowed;
}

TProgramOperation RightFor(const TGnlFat& document, TProgramOperation deed)
{
    return document.Onaylandimi() || deed == poView ? deed : poRecord;
}

QDateTime PostingDayOf(const TUstBilgiler& header)
{
    // Entegre_Trh goes before Siparis_Test: with the first zero and the second on 2 February, a
    // document of 31 January is posted on 2 February.
    if (GoesToLedger(header.FtIrSip))
        for (const QDateTime& day : {header.Entegre_Trh, header.Siparis_Test})
            if (!IsZeroDate(day))
                return day;
    return header.Tarih;
}

static void AddDaysInBooks(const TUstBilgiler& header, QList<QDateTime>& days)
{
    // Days are compared without their time, so two times on one date are asked once. The header's
    // own day always enters an empty list, which is why DaysInBooks never returns an empty one.
    for (const QDateTime& day : {QDateTime(header.Tarih), PostingDayOf(header)})
        if (std::ranges::none_of(days, [&](const QDateTime& known) { return known.date() == day.date(); }))
            days += day;
}

static QList<QDateTime> DaysInBooks(const TGnlFat& document, const TUstBilgiler& header)
{
    QList<QDateTime> days;
    AddDaysInBooks(header, days);
    // A confirmed document moved from 31 January to 1 February yields both days, and January must
    // still be open for it to leave.
    if (document.Onaylandimi())
        AddDaysInBooks(document.EskiUst, days);
    return days;
}

// A month is closed where documents of this kind are entered: that holds for the other programs that change them, too.
static bool CheckDaysOfKind(TAltFat kind, const QList<QDateTime>& days, THataForm* errors)
{
    for (const QDateTime& day : days)
        if (const Verdict open = CheckOpenDay(KindProgram(kind), day); !open) {
            if (errors)
                errors->Ekle(false, 0, 0, THataTip::htAcik, open.reason);
            return false;
        }
    return true;
}

bool CheckDocumentDays(const TGnlFat& document)
{
    return CheckDaysOfKind(document.FAltFat, DaysInBooks(document, document.Ust), document.FHata);
}

bool CheckDocumentRight(const TGnlFat& document, const TUstBilgiler& header, TProgramOperation Islem,
    const QString& Anahtar, THataForm* Hata, TProgramNo program)
{
    const QList<QDateTime> days = DaysInBooks(document, header);
    const TProgramNo asked = OrThatOfSession(program), own = KindProgram(document.FAltFat);
    // The key goes along with the last day only, so the record is locked once and not before the
    // earlier days have passed. The last day is recognised by its address, so the loop must keep
    // running over references into the list.
    for (const QDateTime& day : days)  // one lock for all of them
        if (!CheckUserRight(asked.module, asked.program, RightFor(document, Islem),
                &day == &days.back() ? Anahtar : QString(), {}, day, Hata))
            return false;
    // Under the document's own program the loop has already asked the date lock of that program.
    // Under another one the days are asked again for the program of the kind.
    return (asked.module == own.module && asked.program == own.program)
        || CheckDaysOfKind(document.FAltFat, days, Hata);
}

bool CheckDocumentRight(
    const TGnlFat& document, TProgramOperation Islem, const QString& Anahtar, THataForm* Hata, TProgramNo program)
{
    return CheckDocumentRight(document, document.Ust, Islem, Anahtar, Hata, program);
}

static bool Has(int program, TProgramOperation operation, const QDateTime& date)
{
    // The product is tested first, and only the date lock follows, without MayChange or a key. The
    // reason is dropped, so callers learn just yes or no.
    return NeededSession().State().KorvanUrunNumarasi == 0
        && CheckDateLockForDate({1, program}, operation, date).allowed;
}
bool CheckRight110(TProgramOperation Islem, const QDateTime& Tarih) { return Has(110, Islem, Tarih); }
bool CheckRight119(TProgramOperation Islem, const QDateTime& Tarih) { return Has(119, Islem, Tarih); }
bool CheckRight120(TProgramOperation Islem, const QDateTime& Tarih) { return Has(120, Islem, Tarih); }
bool CheckRight137(TProgramOperation Islem, const QDateTime& Tarih) { return Has(137, Islem, Tarih); }
