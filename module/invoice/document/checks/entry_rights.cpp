#include "module/invoice/document/checks/entry_rights.h"
#include "module/core/format/dates.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/posting/ledger/accounts.h"

bool CheckUserRight(int Modul, int Program, TProgramOperation Islem, const QString& Anahtar, const QString& Aciklama,
    const QDateTime& Tarih, THataForm* Hata)
{
    const TProgramNo program =
        Modul == -1 ? TProgramNo{NeededSession().Module(), NeededSession().Program()} : TProgramNo{Modul, Program};
    Verdict verdict = CheckDateLockForDate(program, Islem, Tarih);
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
    if (GoesToLedger(header.FtIrSip))
        for (const QDateTime& day : {header.Entegre_Trh, header.Siparis_Test})
            if (!IsZeroDate(day))
                return day;
    return header.Tarih;
}

static void AddDaysInBooks(const TUstBilgiler& header, QList<QDateTime>& days)
{
    for (const QDateTime& day : {QDateTime(header.Tarih), PostingDayOf(header)})
        if (std::ranges::none_of(days, [&](const QDateTime& known) { return known.date() == day.date(); }))
            days += day;
}

static QList<QDateTime> DaysInBooks(const TGnlFat& document, const TUstBilgiler& header)
{
    QList<QDateTime> days;
    AddDaysInBooks(header, days);
    if (document.Onaylandimi())
        AddDaysInBooks(document.EskiUst, days);
    return days;
}

bool CheckDocumentDays(const TGnlFat& document)
{
    for (const QDateTime& day : DaysInBooks(document, document.Ust))
        if (const Verdict open = CheckOpenDay(KindProgram(document.FAltFat), day); !open) {
            if (document.FHata)
                document.FHata->Ekle(false, 0, 0, THataTip::htAcik, open.reason);
            return false;
        }
    return true;
}

bool CheckDocumentRight(const TGnlFat& document, const TUstBilgiler& header, TProgramOperation Islem,
    const QString& Anahtar, THataForm* Hata, TProgramNo program)
{
    const QList<QDateTime> days = DaysInBooks(document, header);
    return std::ranges::all_of(days, [&](const QDateTime& day) {  // one lock for all of them
        return CheckUserRight(program.module, program.program, RightFor(document, Islem),
            &day == &days.back() ? Anahtar : QString(), {}, day, Hata);
    });
}

bool CheckDocumentRight(
    const TGnlFat& document, TProgramOperation Islem, const QString& Anahtar, THataForm* Hata, TProgramNo program)
{
    return CheckDocumentRight(document, document.Ust, Islem, Anahtar, Hata, program);
}

static bool Has(int program, TProgramOperation operation, const QDateTime& date)
{
    return NeededSession().State().KorvanUrunNumarasi == 0
        && CheckDateLockForDate({1, program}, operation, date).allowed;
}
bool CheckRight110(TProgramOperation Islem, const QDateTime& Tarih) { return Has(110, Islem, Tarih); }
bool CheckRight119(TProgramOperation Islem, const QDateTime& Tarih) { return Has(119, Islem, Tarih); }
bool CheckRight120(TProgramOperation Islem, const QDateTime& Tarih) { return Has(120, Islem, Tarih); }
bool CheckRight137(TProgramOperation Islem, const QDateTime& Tarih) { return Has(137, Islem, Tarih); }
