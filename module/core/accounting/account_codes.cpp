#include "module/core/accounting/account_codes.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_sql.h"

bool FormatAccountCode(QString& Kod)
{
    const TMuhRec& shape = NeededSession().Company().AccountRecord;
    if (!shape.FixedLevels)
        return !Kod.isEmpty();
    QStringList levels = Kod.split('-');
    if (levels.size() == 1) {
        levels.clear();
        for (int level = 1, start = 0; start < Kod.size() && level <= shape.LevelCount;
             start += shape.Seviyeler[level++])
            levels += Kod.mid(start, level == shape.LevelCount ? -1 : shape.Seviyeler[level]);
    }
    if (levels.isEmpty() || levels.size() > shape.LevelCount)
        return false;
    for (int i = 0; i < levels.size(); i++)
        if (levels[i].size() != shape.Seviyeler[i + 1])
            return false;
    Kod = levels.join('-');
    return true;
}

TQuestion<QStringList> MissingAccountsQuestion(const QStringList& Kodlar)
{
    QStringList asked = Kodlar;
    asked.removeDuplicates();
    return {Bind("select hesap_kodu from muplan where agm='M' and hesap_kodu in (%1)", asked),
        [missing = asked](const CachedRows& known) mutable {
            for (int i = 0; i < known.RowCount(); i++)
                missing.removeAll(known.Text("HESAP_KODU", i));
            return missing;
        }};
}

QStringList MissingAccounts(const QStringList& Kodlar) { return Ask(MissingAccountsQuestion(Kodlar)); }
