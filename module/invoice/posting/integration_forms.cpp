/*
 * Ties an entry form to the ledger voucher that was made from it, with the integration key as the
 * link. A form takes part only if it also implements IIntegration, which is found by dynamic_cast.
 * The key is looked up in muhfis, and the date of the voucher found there decides, with the ledger
 * period and the user's rights, whether the record may still change. SetIntegrationChangeState
 * shows that result on the form. While integration is inactive, changes are allowed, nothing is
 * locked and no voucher is opened.
 */
#include "module/invoice/posting/integration_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/ledger_period.h"
#include "module/invoice/posting/voucher_balance.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/errors.h"
#include "platform/ui/form.h"

static const IIntegration* Of(const TForm* form) { return dynamic_cast<const IIntegration*>(form); }
static IIntegration& Needed(TForm* form)
{
    if (auto* integration = dynamic_cast<IIntegration*>(form))
        return *integration;
    throw std::logic_error("Integration Interface is not supported!");
}

bool IntegrationSupported(const TForm* Form) { return Of(Form); }
// A null form or one without the interface gives an empty key, which FindVoucherByKey answers with
// false without a query. CheckIntegratedChange cuts its key to the same 50 characters, so both
// look for the same voucher.
QString GetIntegrationKey(const TForm* Form) { return Of(Form) ? Of(Form)->IntegrationKey().left(50) : QString(); }
bool IntegrationActive() { return CurrentSession() && CurrentSession()->Company().MhHesEnt == 'E' && CurrentSession()->State().LedgerIntegration; }

bool FindVoucherByKey(const QString& Anahtar, QDateTime* Tarih)
{
    if (Anahtar.isEmpty())
        return false;
    const CachedRows voucher(NeededSession().Connection().run("select tarih from muhfis where entegrefkey=$1 order by tarih desc limit 1", {Anahtar.toStdString()}));
    if (voucher.Found() && Tarih)
        *Tarih = voucher.Date("TARIH");
    return voucher.Found();
}

// What stands in the ledger is changed by whoever may post at once in this program, within his days.
static bool MayChangeVoucher(bool& posts, const QDateTime& date)
{
    const TProgramNo program{NeededSession().Module(), NeededSession().Program()};
    posts = GetUserProgramYedek3Flag(program);
    return CheckDateLockForDate(program, poChange, date).allowed;
}

bool CheckIntegratedChange(TForm* Form, bool, bool Sor, Connect_Rec*)
{
    const IIntegration& record = Needed(Form);
    QDateTime date;
    // The lookup stands last, so the query runs only for integrated records that are not skipped,
    // and date is filled whenever the code below is reached.
    if (!IntegrationActive() || !record.IsIntegrated() || record.IsIntegrationSkipped() || !FindVoucherByKey(record.IntegrationKey().left(50), &date))
        return true;
    if (!IsLedgerPeriodOpen(date))
        RaiseWarning(GetModuleMessageText(-6312).replace("%s", QString::number(date.date().month())));
    bool posts = false;
    const bool may = MayChangeVoucher(posts, date);
    return !posts ? may : !may || !Sor || ShowMessageDialog(GetModuleMessageText(9117, 1), 1) == 6;
}

bool IsIntegratedChangeLocked(const TForm* Form)
{
    QDateTime date;
    if (!IntegrationActive() || !FindVoucherByKey(GetIntegrationKey(Form), &date))
        return false;
    bool posts = false;
    const bool may = MayChangeVoucher(posts, date);
    return !IsLedgerPeriodOpen(date) || (!posts && !may);
}

void SetIntegrationChangeState(TForm* Form)
{
    // Taken before the test for active integration, so a form without the interface throws even
    // where integration is off.
    IIntegration& record = Needed(Form);
    if (!IntegrationActive())
        return;
    const QString mark = " -  " + GetModuleMessageText(9118, 1);
    QString caption = Form->Caption();
    // Removing the mark first lets this run repeatedly on one form: the caption carries it once at
    // most, and loses it when the voucher is gone.
    caption.remove(mark);
    Form->SetCaption(FindVoucherByKey(GetIntegrationKey(Form), nullptr) ? caption + mark : caption);
    record.SetChangeLocked(IsIntegratedChangeLocked(Form));
}

void OpenIntegrationVoucher(TForm* Form)
{
    if (!IntegrationActive() || !Of(Form))
        return;
    // A key can match several rows, and the highest islemsirano wins. PostgreSQL sorts nulls first
    // in descending order, so "nulls last" keeps unnumbered rows from being picked before numbered
    // ones.
    const CachedRows voucher(NeededSession().Connection().run("select yil_kodu, ay_kodu, fisno from muhfis where entegrefkey=$1 order by islemsirano desc nulls last, fisno desc limit 1", {GetIntegrationKey(Form).toStdString()}));
    if (voucher.Found())
        GetKorLink(ActYevmiyeFis, {voucher.Text("YIL_KODU"), voucher.Text("AY_KODU"), voucher.Text("FISNO")}).LinkExecute();
}

void PrintIntegrationVoucher(int, const QString& FisNo, int Ay, int Yil) { (void)FisBasim(FisNo.toInt(), Ay, Yil); }
