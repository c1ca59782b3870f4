/*
 * Prepares what goes to the ledger and takes back what waits for it. TakeBackRows marks the
 * waiting rows of a key as replaced and notes in reversalsWaited and linesWaited what they were;
 * TakeLines empties AccList and returns its lines rounded, completed and checked. StandingLines
 * builds the query for the postings still in force, and ReversalOf turns one posted row into the
 * line that answers it. Handed-in periods are checked before waiting rows are touched and before
 * lines are returned, and stop the work with a warning.
 */
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/posting_way.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/audit.h"
#include "module/data/writing/procedure_call.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/ledger/ledger_period.h"
#include "module/invoice/posting/ledger/voucher_rows.h"
#include "module/ui/controls/table_picker.h"
#include "platform/base/errors.h"

TKorvanBaseDbConnection& TLedgerProvider::Connection() const
{
    return options.ConnectInfo ? *ConnectionFor(*options.ConnectInfo) : NeededSession().Connection();
}

bool TLedgerProvider::Reverses()
{
    // Asked once and then kept, so one provider does not change its way of posting halfway.
    if (!way)
        way = PostingWayOf({NeededSession().Module(), NeededSession().Program()});
    return way->reverses;
}

// Keys of general vouchers are unique within their branch only.
static bool IsBranchKey(const QString& key) { return key.startsWith("11") && key.mid(3, 5) == "_____"; }

QString TLedgerProvider::KeyCondition(const QString& EntegrefKey) const
{
    // The %1 is filled with KeyValue, which must follow the same ExactSearchForEnRefKey: its "!"
    // marks and final "%" make sense only with this LIKE and its escape sign.
    return QString(" where entegrefkey") + (options.ExactSearchForEnRefKey ? "=%1" : " like %1 escape '!'")
        + (IsBranchKey(EntegrefKey) ? " and sube_kodu=" + QString::number(NeededSession().Branch()) : QString());
}

// "_" and "%" in a key stand for themselves.
QString TLedgerProvider::KeyValue(const QString& EntegrefKey) const
{
    // "!" has to be doubled first, or the marks added for "_" and "%" would be doubled as well.
    // "A_1!" becomes "A!_1!!%", which finds all keys that begin with "A_1!".
    QString key = EntegrefKey;
    return options.ExactSearchForEnRefKey ? key : key.replace('!', "!!").replace('_', "!_").replace('%', "!%") + '%';
}

// A group is the history of one record: each posting in it may be answered by a reversal, which has the number of what
// came next. What stands are its last lines. A record that got another key took its group along, so what has a key and
// stands no longer is history. Lines of old vouchers have no group.
QString StandingLines(const QString& key)
{
    // key is a whole where clause and is put in three times, so its columns must exist in muhfis
    // and in standing. Only lines with the highest number of their group that are not reversals
    // stand: after posting 1, reversal 2 and posting 2 it is the lines of posting 2; after posting
    // 1 and reversal 2 it is none.
    const QString last = "max(coalesce(islemsirano,0)) number from ",
                  stands = "=n.number and coalesce(f.kayitsekli,'D')<>'T'";
    return "with newest as (select guid, " + last + "tblmuhfis where guid in (select guid from muhfis" + key
        + ") group by guid), standing as (select f.* from newest n, " + kLinesOfGroup
        + " where coalesce(f.islemsirano,0)" + stands + "), single as (select entegrefkey, sube_kodu, " + last
        + "muhfis" + key
        + " and guid is null group by entegrefkey, sube_kodu) select * from standing where guid in (select guid from "
          "standing"
        + key
        + ") union all select f.* from tblmuhfis f join single n on f.guid is null and f.entegrefkey=n.entegrefkey and "
          "f.sube_kodu=n.sube_kodu and coalesce(f.islemsirano,0)"
        + stands + " order by islemsirano desc nulls last, fisno desc, sira";
}

void NeedOpenPeriod(const QDateTime& date, int branch)
{
    // IsLedgerPeriodOpen takes the branch from the session, so the scope has to last until the
    // check below is done. A negative branch means the current one.
    std::optional<BranchScope> there;
    if (branch >= 0 && branch != NeededSession().Branch() && IsLedgerPeriodControlled())
        there.emplace(branch);
    if (QString reason; !CheckLedgerPeriod(reason, date))
        RaiseWarning(reason);
}

// The row log of the database learns who writes, where the company keeps it.
static void Announce(TKorvanBaseDbConnection& connection)
{
    TKSPCall call;
    SendLogInformation(call.FXQuery, connection);
}

std::vector<std::unique_ptr<db::Result>> TLedgerProvider::TakeBackRows(
    const QString& EntegrefKey, const std::vector<db::Bound>& questions)
{
    Announce(Connection());
    const QString table = options.FromTable ? "tblmuhagec" : "muhagec";
    // Type 3 marks rows taken back earlier; leaving them out keeps their first time and user.
    const QString key = KeyValue(EntegrefKey), live = KeyCondition(EntegrefKey) + " and kayittipi<>3";
    if (IsLedgerPeriodControlled()) {
        // All dates are checked before the update, so a handed-in month leaves every row as it
        // was. A row with yedek5 'E' is checked for the branch in yedek9, others for the current
        // one. Type 5 rows are neither checked nor counted, but they are marked with the rest.
        const CachedRows dates(
            Connection().run(Bind("select distinct tarih, case yedek5 when 'E' then yedek9 else -1 end sube from "
                    + table + live + " and kayittipi<>5",
                key)));
        for (int i = 0; i < dates.RowCount(); i++)
            NeedOpenPeriod(dates.Date("TARIH", i), dates.Integer("SUBE", i));
    }
    // Nothing is deleted: rows get type 3 with time and user. PostgreSQL runs the update although
    // no one selects from it, and the counts still see the rows as they were before it.
    std::vector statements{
        Bind("with live as (select sira, kayittipi, kayitsekli from " + table + live + "), replaced as (update " + table
                + " set kayittipi=3, duzeltmetarihi=%2, duzeltmeyapankul=%3 where sira in (select sira from live))"
                  " select count(*) lines, count(*) filter (where kayitsekli='T') reversals from live where"
                  " kayittipi<>5",
            key, QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss"),
            NeededSession().State().KorvanUserName.left(12))};
    // The caller's questions go along in the same batch, behind the update. The first answer is
    // removed below, so the rest line up with the questions.
    std::ranges::copy(questions, std::back_inserter(statements));
    auto answers = Connection().runMany(statements);
    const CachedRows taken(std::move(answers.front()));
    reversalsWaited = taken.Integer("REVERSALS") > 0;
    linesWaited = taken.Integer("LINES") > 0;
    answers.erase(answers.begin());
    return answers;
}

Enteg_rec ReversalOf(const CachedRows& posted, int row)
{
    Enteg_rec line;
    line.MGecDK = posted.Text("MGECDK", row);
    line.RefKod = posted.Text("ISLEMTIPI", row);
    line.Tarih = posted.Date("TARIH", row);
    line.EvrakTarihi = posted.Date("EVRAKTARIHI", row);
    line.Kod = posted.Text("HES_KOD", row);
    line.Aciklama = posted.Text("ACIKLAMA", row);
    // Amount and source are copied unturned; what makes the line a reversal is KayitSekli 'T'.
    line.Tutar = posted.Float("TUTAR", row);
    line.Miktar = posted.Float("MIKTAR", row);
    line.Doviz_Tipi = uint8_t(posted.Integer("DOVIZTIP", row));
    line.DovTut = posted.Float("DOVIZTUT", row);
    line.MuhRefKod = posted.Text("REF_KOD", row);
    line.proje_kodu = posted.Text("PROJE_KODU", row);
    line.EntegrefKey = posted.Text("ENTEGREFKEY", row);
    line.Sube_Kodu = posted.Text("SUBE_KODU", row);
    line.GUID = posted.Text("GUID", row);
    line.Update_kodu = posted.Flag("UPDATEKODU", ' ', row);
    line.yontem = posted.Flag("YONTEM", ' ', row);
    line.Kull_Id = int16_t(NeededSession().User());
    line.KayitSekli = 'T';
    // One above the posting it answers: posting 4 gets reversal 5, so 4 is no longer the highest
    // number of its group and stops standing.
    line.IslemSiraNo = posted.Integer("ISLEMSIRANO", row) + 1;
    return line;
}

QString ProgramText() { return GetProgramName({NeededSession().Module(), NeededSession().Program()}); }

void NormalizeAccRecord(Enteg_rec& line)
{
    if (NeededSession().State().ProjeUygulamasiVar != 'E' || line.proje_kodu.trimmed().isEmpty())
        line.proje_kodu.clear();
    // Codes never set are null characters; they become the blank that ReversalOf also uses for
    // missing flags.
    for (QChar* code : {&line.yontem, &line.Update_kodu, &line.KayitSekli, &line.Yedek5})
        if (code->isNull())
            *code = ' ';
}

// The user's operation type of the day goes before that of the document. It may lead to another account, which must
// exist.
static void ApplyOperationTypes(std::vector<Enteg_rec>& lines, TKorvanBaseDbConnection& connection)
{
    const QString picked = SharedOperationType();
    QStringList changed;
    for (Enteg_rec& line : lines) {
        // Lines of source "DD" keep an operation type of their own; all others take the picked
        // one.
        if (!picked.isEmpty() && (line.MGecDK != "DD" || line.RefKod.isEmpty()))
            line.RefKod = picked;
        const QString account = ApplyIslemHesKodu(line.Kod, line.RefKod);
        if (account != line.Kod)
            changed += line.Kod = account;
    }
    changed.removeDuplicates();
    if (changed.isEmpty())
        return;
    // One query covers all changed accounts. Those it finds are struck off, and the first one left
    // is named in the warning.
    const auto known = connection.run(
        ("select hesap_kodu from muplan where agm='M' and hesap_kodu in " + MultiValueToSqlList(changed))
            .toStdString());
    for (size_t i = 0; i < known->rows(); i++)
        changed.removeAll(QString::fromUtf8(known->text(i, 0).value_or("")));
    if (!changed.isEmpty())
        RaiseWarning(GetModuleMessageText(-2140).replace("%s", changed.first()));
}

// A posting in a foreign currency adds up in it, too: lines that name none, such as cash, take their share at its rate.
static void ShareForeignAmount(std::vector<Enteg_rec>& lines, int decimals)
{
    // 1 is debit and -1 credit, by the same rule as the waiting lines in ShowIntegrationLines.
    const auto side = [](const Enteg_rec& line) { return (line.Tutar > 0) != IsCreditSource(line.MGecDK) ? 1 : -1; };
    uint8_t currency = 0;
    long double local = 0, foreign = 0;
    for (const Enteg_rec& line : lines) {
        if (!line.Doviz_Tipi)
            continue;
        // With two currencies there is no single rate, so the lines stay as they are.
        if (currency && currency != line.Doviz_Tipi)
            return;
        currency = line.Doviz_Tipi;
        local += side(line) * std::fabs(line.Tutar);
        foreign += side(line) * std::fabs(line.DovTut);
    }
    // A zero sum means the foreign lines balance among themselves, or there are none; it also must
    // not reach the division. Sums of opposite sign would give a negative rate.
    if (RoundToDecimals(foreign, decimals) == 0 || local / foreign <= 0)
        return;
    const long double rate = local / foreign;
    Enteg_rec* first = nullptr;
    for (Enteg_rec& line : lines) {
        if (line.Doviz_Tipi || !line.Tutar)
            continue;
        line.Doviz_Tipi = currency;
        line.DovTut = RoundToDecimals(std::fabs(line.Tutar) / rate, decimals);
        foreign += side(line) * line.DovTut;
        first = first ? first : &line;
    }
    // Debit 100 for 10 foreign gives rate 10. Credits of 33.33, 33.33 and 33.34 get 3.33 each with
    // two decimals, which leaves 0.01, and the first becomes 3.34.
    if (first)  // what rounding leaves
        first->DovTut = RoundToDecimals(first->DovTut - side(*first) * foreign, decimals);
}

std::vector<Enteg_rec> TLedgerProvider::TakeLines()
{
    Announce(Connection());
    // AccList is empty from here on; a warning raised further down does not put the lines back.
    std::vector<Enteg_rec> lines = std::exchange(AccList, {});
    const TNDSVal decimals = GetNDSVal();
    const bool unnamed = std::ranges::any_of(lines, [](const Enteg_rec& line) { return line.modulchoice.isEmpty(); });
    const QString program = unnamed ? ProgramText() : QString();
    for (Enteg_rec& line : lines) {
        line.Tutar = RoundToDecimals(line.Tutar, decimals[ndstTutar]);
        line.DovTut = RoundToDecimals(line.DovTut, decimals[ndstDovTutar]);
        if (line.modulchoice.isEmpty())
            line.modulchoice = program;
    }
    // Comes after the rounding, so that an amount of 0.004 with two decimals is dropped too. Log
    // lines stay without amounts.
    std::erase_if(lines, [](const Enteg_rec& line) { return line.KayitTipi != ktLog && !line.Tutar && !line.DovTut; });
    ShareForeignAmount(lines, decimals[ndstDovTutar]);
    std::pair<QDateTime, int> checked;
    // Neighbouring lines mostly share date and branch, so a check is repeated only where the pair
    // changes from one line to the next.
    for (const Enteg_rec& line : lines)
        if (const std::pair place(line.Tarih, line.Yedek5 == 'E' ? line.Yedek9 : -1); place != checked) {
            NeedOpenPeriod(place.first, place.second);
            checked = place;
        }
    ApplyOperationTypes(lines, Connection());
    return lines;
}
