/*
 * Ties forms that implement IIntegration to their vouchers in muhfis, by the key each form gives
 * for its record. PostedKey turns that key into the one the ledger has, and the lookups, the
 * change checks, the line list and the opening of the voucher start from it. CheckIntegratedChange
 * runs when a change is about to happen and may show dialogs or raise a warning; WhyChangeLocked
 * answers silently for the state of the form. Both let the handed-in period go before the rights
 * of the user.
 */
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/ledger/ledger_period.h"
#include "module/invoice/posting/ledger/printed_voucher.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/window_menu.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/grid_box.h"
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
// Lookups compare with the key cut to 50 characters. A form without the interface gives an empty
// key, for which FindVoucherByKey finds nothing.
QString GetIntegrationKey(const TForm* Form) { return Of(Form) ? Of(Form)->IntegrationKey().left(50) : QString(); }
bool IntegrationActive()
{
    return CurrentSession() && CurrentSession()->Company().MhHesEnt == 'E'
        && CurrentSession()->State().LedgerIntegration;
}

bool FindVoucherByKey(const QString& Anahtar, QDateTime* Tarih)
{
    if (Anahtar.isEmpty())
        return false;
    // Several rows may have the key; the latest date is the one the period and rights checks then
    // use. Tarih is left as it was when nothing is found.
    const CachedRows voucher(NeededSession().Connection().run(
        "select tarih from muhfis where entegrefkey=$1 order by tarih desc limit 1", {Anahtar.toStdString()}));
    if (voucher.Found() && Tarih)
        *Tarih = voucher.Date("TARIH");
    return voucher.Found();
}

// The key under which the ledger has the form's record: of a form that posts periods, the newest that fits.
static QString PostedKey(const TForm* form)
{
    // The key of a period form is a pattern for LIKE and goes in unescaped, so that its "%" works.
    // What comes back is a real key, which the exact comparisons elsewhere need.
    const QString key = GetIntegrationKey(form);
    if (!Of(form) || !Of(form)->PostsPeriods())
        return key;
    return CachedRows(NeededSession().Connection().run(
                          "select entegrefkey from muhfis where entegrefkey like $1 order by tarih desc limit 1",
                          {key.toStdString()}))
        .Text("ENTEGREFKEY");
}

// What stands in the ledger is changed by whoever has the right to post at once in this program, by others within their
// days.
static Verdict MayChangeVoucher(bool& posts, const QDateTime& date)
{
    // Both answers are handed back, as either one is enough to allow the change: the posting right
    // through posts, the date lock through the verdict.
    const TProgramNo program{NeededSession().Module(), NeededSession().Program()};
    posts = HasOnlinePostingRight(program);
    return CheckDateLockForDate(program, poChange, date);
}

static QString HandedIn(const QDateTime& date)
{
    return GetModuleMessageText(-6312).replace("%s", QString::number(date.date().month()));
}

bool CheckIntegratedChange(TForm* Form, bool, bool Sor, Connect_Rec*)
{
    const IIntegration& record = Needed(Form);
    QDateTime date;
    // The query stands last, so the database is asked only for a record that says it is posted and
    // not skipped. It also fills the date used below.
    if (!IntegrationActive() || !record.IsIntegrated() || record.IsIntegrationSkipped()
        || !FindVoucherByKey(PostedKey(Form), &date))
        return true;
    // Comes before the rights, because no right opens a month that was handed in. This leaves by a
    // warning, not by returning false.
    if (!IsLedgerPeriodOpen(date))
        RaiseWarning(HandedIn(date));
    bool posts = false;
    const Verdict may = MayChangeVoucher(posts, date);
    if (!posts && !may) {
        TellRefusal({NeededSession().Module(), NeededSession().Program()}, may);
        return false;
    }
    if (record.PostsPeriods())
        return !Sor || ShowMessageDialog(Msg(37204, "This period has a ledger voucher."), 1) == 6;
    // The question is put only if posts and may both hold and Sor is set; in the other cases that
    // get here the change goes on unasked.
    return !posts || !may || !Sor || ShowMessageDialog(Msg(9117, "This document has a ledger voucher."), 1) == 6;
}

QString WhyChangeLocked(const TForm* Form)
{
    // Unlike CheckIntegratedChange this does not ask IsIntegrated or IsIntegrationSkipped: a
    // voucher under the key is enough.
    QDateTime date;
    if (!IntegrationActive() || !FindVoucherByKey(PostedKey(Form), &date))
        return {};
    if (!IsLedgerPeriodOpen(date))
        return HandedIn(date);
    bool posts = false;
    const Verdict may = MayChangeVoucher(posts, date);
    // IsIntegratedChangeLocked takes any text as a lock, so the reason has to be empty whenever
    // the change is allowed.
    return posts ? QString() : may.reason;
}

bool IsIntegratedChangeLocked(const TForm* Form) { return !WhyChangeLocked(Form).isEmpty(); }

void SetIntegrationChangeState(TForm* Form)
{
    IIntegration& record = Needed(Form);
    if (!IntegrationActive())
        return;
    // The old mark is removed first, so repeated calls do not pile it up, and it goes away once
    // the voucher is gone.
    const QString mark = " -  " + Msg(9118, "In the ledger");
    QString caption = Form->Caption();
    caption.remove(mark);
    Form->SetCaption(FindVoucherByKey(PostedKey(Form), nullptr) ? caption + mark : caption);
    record.SetChangeLocked(IsIntegratedChangeLocked(Form));
}

// Credit is positive on waiting lines of the sources "..B", debit on all others.
void ShowIntegrationLines(const TForm& Form)
{
    const QString key = " WHERE ENTEGREFKEY=" + QuotedSQLStr(PostedKey(&Form));
    // The CASE has no ELSE and gives NULL for other lines; CONCAT skips NULL, so their description
    // stays as it is.
    const QString described = Sql(
        "CONCAT(CASE WHEN KAYITSEKLI='T' THEN %1 END, ACIKLAMA) AS ACIKLAMA", Msg(20102, "Reversal:") + ' ');
    // Posted lines have their side in BA, waiting ones in the sign of TUTAR and the end of MGECDK:
    // 100 under "DD" is debit 100, 100 under a source ending in B is credit 100, and -50 there is
    // debit 50. Waiting lines have no slip number and sort after the posted ones of the same day.
    TKorGridBoxParams lines{.Caption = GetModuleMessageText(-9782),
        .SQL = "SELECT TARIH, FISNO, SIRA, HES_KOD, " + described
            + ", CASE WHEN BA='1' THEN TUTAR END AS BORC, CASE WHEN "
              "BA='1' THEN NULL ELSE TUTAR END AS ALACAK FROM MUHFIS"
            + key + " UNION ALL SELECT TARIH, NULL, SIRA, HESKOD, " + described
            + ", CASE WHEN (TUTAR>0)<>(MGECDK LIKE '%B') THEN "
              "ABS(TUTAR) END,"
              " CASE WHEN (TUTAR>0)<>(MGECDK LIKE '%B') THEN NULL ELSE ABS(TUTAR) END FROM MUHAGEC"
            + key + " AND KAYITTIPI IN (1,2) ORDER BY 1, 2, 3",
        .Columns = {{.Caption = GetModuleMessageText(-9512), .FieldName = "TARIH", .FieldType = ftDate},
            {.Caption = Msg(1758, "Slip no"), .FieldName = "FISNO"},
            {.Caption = Msg(1341, "Account code"), .FieldName = "HES_KOD", .Width = 120},
            {.Caption = Msg(731, "Description"), .FieldName = "ACIKLAMA", .Width = 260},
            {.Caption = GetModuleMessageText(-9773),
                .FieldName = "BORC",
                .FieldType = ftFloat,
                .Width = 110,
                .NDSType = ndstTutar,
                .FooterKind = fkSum},
            {.Caption = GetModuleMessageText(-9774),
                .FieldName = "ALACAK",
                .FieldType = ftFloat,
                .Width = 110,
                .NDSType = ndstTutar,
                .FooterKind = fkSum}},
        .Width = 860};
    ShowKorGridBox(lines);
}

static bool Offered(TBasisKorForm& form)
{
    return IntegrationActive() && IntegrationSupported(&form) && CheckDateLockForDate({12, 4}, poView);
}
// The initializer registers both tools at program start, without a call from anywhere. The second
// needs no voucher, as it also shows lines that still wait.
static const bool offered =
    AddFormTool(
        {-1352, [](TBasisKorForm& form) { return Offered(form) && FindVoucherByKey(PostedKey(&form), nullptr); },
            [](TBasisKorForm& form) { OpenIntegrationVoucher(&form); }})
    && AddFormTool({-9782, Offered, [](TBasisKorForm& form) { ShowIntegrationLines(form); }});

std::optional<TFisNo> NewestVoucherOf(const QString& Anahtar)
{
    if (Anahtar.isEmpty())
        return {};
    // Newest means the highest islemsirano here, not the latest date as in FindVoucherByKey:
    // number 3 dated January goes before number 2 dated March. Rows without a number come last.
    const CachedRows voucher(NeededSession().Connection().run(
        "select yil_kodu, ay_kodu, fisno from muhfis where entegrefkey=$1 order by "
        "islemsirano desc nulls last, fisno desc limit 1",
        {Anahtar.toStdString()}));
    if (!voucher.Found())
        return {};
    return TFisNo{voucher.Integer("YIL_KODU"), voucher.Integer("AY_KODU"), voucher.Text("FISNO")};
}

bool OpenIntegrationVoucher(TForm* Form)
{
    const auto voucher = NewestVoucherOf(PostedKey(Form));
    // Year, month and number go in the order in which ShowLinkedVoucher reads the controls of its
    // link.
    if (voucher)
        TKorFormlinkFactory::GetKorLink(
            ActYevmiyeFis, {QString::number(voucher->Yil), QString::number(voucher->Ay), voucher->No})
            .LinkExecute();
    return voucher.has_value();
}

void ShowLinkedVoucher(const QString& LinkValues)
{
    const Verdict right = CheckDateLockForDate({12, 4}, poView);
    if (!right)
        return TellRefusal({12, 4}, right);
    const auto link = TKorFormLink::Deserilize(LinkValues);
    // Three controls are needed, since the first three are read below without further checks.
    if (!link || link->Controls.size() < 3)
        RaiseWarning(GetModuleMessageText(-9550));
    ShowVoucher(
        {link->Controls[0].CtrlValue.toInt(), link->Controls[1].CtrlValue.toInt(), link->Controls[2].CtrlValue});
}
