#include "module/core/format/calendar.h"
#include "module/core/session/session.h"

QString LocalizationConvert::GetLocalMonthName(int month)
{
    const TBasisClass* session = CurrentSession();
    return QLocale(session && session->State().AktifKorvanDilNo == 1 ? QLocale::English : QLocale::Turkish).standaloneMonthName(month);
}
