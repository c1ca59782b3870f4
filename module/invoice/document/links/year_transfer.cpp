/*
 * Finds out whether a day falls into the fiscal year of the company that is logged in, and words
 * the warning if it does not. YilDevirKontrol looks up the neighbouring companies and the first
 * day of the year and sets the state, from which UyariMesaji builds its text.
 */
#include "module/invoice/document/links/year_transfer.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

QString TEfaturaDevirManager::UyariMesaji() const
{
    const auto text = [](int number) { return GetModuleMessageText(number, 1); };
    // A message that is just a full stop is attached without a space, any other with one.
    const auto ending = [&](int number) { return text(number) == "." ? text(number) : ' ' + text(number); };
    switch (DevirDurum) {
    case eddDevirYapilmis:
        return text(2498) + ' ' + DevirHedef + '\n' + text(4580) + '\n' + text(4581) + ' ' + DevirHedef + ending(4582);
    case eddMaliBaslangic: return text(5035) + ' ' + DevirKaynak + ending(5036);
    default: return {};
    }
}

TEfaturaDevirManager YilDevirKontrol(const QDateTime& Simdi)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    TEfaturaDevirManager state;
    state.LoginSirket = NeededSession().State().DatabaseName;
    // The join looks for the company whose successor is this one, so one row tells both
    // neighbours.
    const CachedRows company(database.run("select c.devsirket, c.sirketyili, b.sirket kaynak from korvan.sirketler30 c "
                                          "left join korvan.sirketler30 b on b.devsirket=c.sirket where c.sirket=$1",
        {state.LoginSirket.toStdString()}));
    // Without a year nothing can be judged, and the state stays eddOK.
    if (!company.Found() || !company.Integer("SIRKETYILI"))
        return state;
    state.DevirHedef = company.Text("DEVSIRKET");
    state.DevirKaynak = state.DevirHedef.isEmpty() ? company.Text("KAYNAK") : QString();
    if (state.DevirHedef.isEmpty() && state.DevirKaynak.isEmpty())
        return state;
    // A year that does not begin in January is named after the one in which it ends.
    const CachedRows ledger(database.run("select basay from muhaprm", {}));
    // Year 2024 with BASAY 4 begins on 1 April 2023; with BASAY 1, or none, on 1 January 2024.
    const int month = std::max(ledger.Integer("BASAY"), 1), year = company.Integer("SIRKETYILI") - (month > 1);
    state.DonemBaslangicTarihi = DateOf(year, month, 1);
    const bool begun = Simdi >= state.DonemBaslangicTarihi, over = Simdi >= state.DonemBaslangicTarihi.addYears(1);
    if (!state.DevirHedef.isEmpty())
        state.DevirDurum = begun && !over ? eddOK : eddDevirYapilmis;
    else if (!begun)
        state.DevirDurum = eddMaliBaslangic;
    return state;
}
