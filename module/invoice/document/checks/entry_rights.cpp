#include "module/invoice/document/checks/entry_rights.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/invoice/document/error_list.h"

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

static bool Has(int program, TProgramOperation operation, const QDateTime& date)
{
    return NeededSession().State().KorvanUrunNumarasi == 0
        && CheckDateLockForDate({1, program}, operation, date).allowed;
}
bool CheckRight110(TProgramOperation Islem, const QDateTime& Tarih) { return Has(110, Islem, Tarih); }
bool CheckRight119(TProgramOperation Islem, const QDateTime& Tarih) { return Has(119, Islem, Tarih); }
bool CheckRight120(TProgramOperation Islem, const QDateTime& Tarih) { return Has(120, Islem, Tarih); }
bool CheckRight137(TProgramOperation Islem, const QDateTime& Tarih) { return Has(137, Islem, Tarih); }
