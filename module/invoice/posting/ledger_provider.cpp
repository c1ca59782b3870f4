/*
 * Prepares collected lines for posting and takes back what was posted under a key. TakeLines
 * empties AccList, rounds the amounts, drops lines without any, checks the periods and settles the
 * accounts. TakeBackRows finds its rows through KeyCondition and marks them instead of deleting
 * them. Both refuse closed periods through NeedOpenPeriod and work on the connection the options
 * name, or else on that of the session.
 */
#include "module/invoice/posting/ledger_provider.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/accounts.h"
#include "module/invoice/posting/ledger_period.h"
#include "module/ui/controls/table_picker.h"
#include "platform/base/errors.h"

TKorvanBaseDbConnection& TLedgerProvider::Connection() const
{
    return options.ConnectInfo ? *ConnectionFor(*options.ConnectInfo) : NeededSession().Connection();
}

// Keys of general vouchers are unique within their branch only.
static bool IsBranchKey(const QString& key) { return key.startsWith("11") && key.mid(3, 5) == "_____"; }

// "_" and "%" in a key stand for themselves.
static QString BeginsWith(QString key)
{
    // "!" must be doubled first, otherwise the escapes added for "_" and "%" would be doubled as
    // well. "A_1!" becomes "A!_1!!%".
    key.replace('!', "!!").replace('_', "!_").replace('%', "!%");
    return " like " + QuotedSQLStr(key + '%') + " escape '!'";
}

QString TLedgerProvider::KeyCondition(const QString& EntegrefKey) const
{
    // Contains the word "where", so callers can only add further conditions with "and". Without
    // the exact search, longer keys that begin with this one are found too.
    return " where entegrefkey" + (options.ExactSearchForEnRefKey ? '=' + QuotedSQLStr(EntegrefKey) : BeginsWith(EntegrefKey))
        + (IsBranchKey(EntegrefKey) ? " and sube_kodu=" + QString::number(NeededSession().Branch()) : QString());
}

void NeedOpenPeriod(const QDateTime& date)
{
    if (QString reason; !CheckLedgerPeriod(reason, date))
        RaiseWarning(reason);
}

bool TLedgerProvider::TakeBackRows(const QString& EntegrefKey)
{
    const QString table = options.FromTable ? "tblmuhagec" : "muhagec";
    // Rows already taken back are left out, so a second call changes nothing and the first user
    // and time of the correction stay.
    const QString live = KeyCondition(EntegrefKey) + " and kayittipi<>3";
    // All dates are checked before the update, so one closed period stops the whole key and not
    // just a part of its rows.
    if (IsLedgerPeriodControlled()) {
        const auto dates = Connection().run(("select distinct tarih from " + table + live).toStdString());
        for (size_t i = 0; i < dates->rows(); i++)
            NeedOpenPeriod(QDateTime::fromString(QString::fromUtf8(dates->text(i, 0).value_or("")).left(10), "yyyy-MM-dd"));
        if (!dates->rows())
            return false;
    }
    // True when at least one row was marked.
    return Connection().run(("update " + table + " set kayittipi=3, duzeltmetarihi=" + DateTimeToLocalStr(QDateTime::currentDateTime())
                                 + ", duzeltmeyapankul=" + QuotedSQLStr(NeededSession().State().KorvanUserName.left(12)) + live).toStdString())->affected();
}

void NormalizeAccRecord(Enteg_rec& line)
{
    if (NeededSession().State().ProjeUygulamasiVar != 'E' || line.proje_kodu.trimmed().isEmpty())
        line.proje_kodu.clear();
    // An unset QChar is the character zero, and a blank takes its place.
    for (QChar* code : {&line.yontem, &line.Update_kodu, &line.KayitSekli, &line.Yedek5})
        if (code->isNull())
            *code = ' ';
}

// The user's operation type of the day goes before that of the document. It may lead to another account, which must exist.
static void ApplyOperationTypes(std::vector<Enteg_rec>& lines, TKorvanBaseDbConnection& connection)
{
    const QString picked = SharedOperationType();
    QStringList changed;
    for (Enteg_rec& line : lines) {
        // A "DD" line that has an operation type of its own keeps it. All other lines take the
        // picked one.
        if (!picked.isEmpty() && (line.MGecDK != "DD" || line.RefKod.isEmpty()))
            line.RefKod = picked;
        const QString account = ApplyIslemHesKodu(line.Kod, line.RefKod);
        if (account != line.Kod)
            changed += line.Kod = account;
    }
    // Only accounts that changed are looked up. Those found with agm='M' are struck from the list,
    // and the first one left is named in the message.
    changed.removeDuplicates();
    if (changed.isEmpty())
        return;
    const auto known = connection.run(("select hesap_kodu from muplan where agm='M' and hesap_kodu in " + MultiValueToSqlList(changed)).toStdString());
    for (size_t i = 0; i < known->rows(); i++)
        changed.removeAll(QString::fromUtf8(known->text(i, 0).value_or("")));
    if (!changed.isEmpty())
        RaiseWarning(GetModuleMessageText(-2140).replace("%s", changed.first()));
}

std::vector<Enteg_rec> TLedgerProvider::TakeLines()
{
    // The list is empty before anything is checked, so lines that are refused do not turn up again
    // in the next posting.
    std::vector<Enteg_rec> lines = std::exchange(AccList, {});
    const TNDSVal decimals = GetNDSVal();
    const QString program = GetProgramName({NeededSession().Module(), NeededSession().Program()});
    for (Enteg_rec& line : lines) {
        line.Tutar = RoundToDecimals(line.Tutar, decimals[ndstTutar]);
        line.DovTut = RoundToDecimals(line.DovTut, decimals[ndstDovTutar]);
        if (line.modulchoice.isEmpty())
            line.modulchoice = program;
    }
    // Must follow the rounding: with two decimals 0.004 becomes 0 and its line goes. Log lines
    // stay without an amount.
    std::erase_if(lines, [](const Enteg_rec& line) { return line.KayitTipi != ktLog && !line.Tutar && !line.DovTut; });
    QDateTime checked;
    // Neighbouring lines of the same date are checked once.
    for (const Enteg_rec& line : lines)
        if (line.Tarih != checked)
            NeedOpenPeriod(checked = line.Tarih);
    // Comes last, so that no account is demanded for a line that was dropped.
    ApplyOperationTypes(lines, Connection());
    return lines;
}
