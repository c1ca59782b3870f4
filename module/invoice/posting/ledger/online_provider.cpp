/*
 * Takes a record's earlier postings out of the ledger and writes its new lines there as vouchers
 * at once. ProcessOldRecord finds what stands and notes the newest posting in former. It then
 * either writes opposite lines or queues the rows in leaving, which Finish deletes.
 * ProcessNewRecord prepares its lines, calls Finish, and decides by former whether they go on in
 * the old voucher or get another. The old record therefore has to be processed first, on the same
 * object. Inside a caller's transaction nothing is committed here.
 */
#include "module/invoice/posting/ledger/online_provider.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/text/text.h"
#include "module/invoice/posting/ledger/voucher_balance.h"
#include "platform/base/errors.h"

// Without the caller's transaction each call is one of its own.
struct TOwnTransaction {
    explicit TOwnTransaction(TKorvanBaseDbConnection& connection)
    {
        // Inside a caller's transaction own stays empty and Commit does nothing, so the caller
        // alone decides whether the work is kept.
        if (!connection.inTransaction())
            own.emplace(connection);
    }
    void Commit()
    {
        if (own)
            own->commit();
    }
    std::optional<db::Transaction> own;
};

// KB gives T, KA gives E and every other source M, so CB and SA are of the same kind.
static QChar VoucherType(const QString& source) { return source == "KB" ? 'T' : source == "KA" ? 'E' : 'M'; }
static TFisNo VoucherOf(const CachedRows& rows, int i)
{
    return {rows.Integer("YIL_KODU", i), rows.Integer("AY_KODU", i), rows.Text("FISNO", i)};
}

// ---- Earlier postings

// The whole history of a record that has nothing in the ledger any more.
static QString ReversedLines(const QString& key)
{
    // key is a whole where clause and is used twice, so last must carry the columns it tests. Of a
    // group only the lines with the highest number decide: numbers 1 (D) and 2 (T) give the lines
    // of both, newest first; a further number 3 (D) leaves the group out, because something of it
    // stands.
    return "with newest as (select guid, max(coalesce(islemsirano,0)) number from tblmuhfis where guid in (select guid "
           "from muhfis"
        + key + ") group by guid), last as (select f.* from newest n, " + kLinesOfGroup
        + " where coalesce(f.islemsirano,0)=n.number) select * from tblmuhfis where guid in (select guid from last"
        + key
        + ") and guid not in (select guid from last where coalesce(kayitsekli,'D')<>'T') order by islemsirano desc, "
          "fisno desc, sira";
}

static void NeedOpenPeriods(const CachedRows& posted)
{
    // Only the place checked last is remembered: lines of one date and branch in a row are asked
    // about once, while A, B, A is asked about three times.
    std::pair<QDateTime, int> checked;
    for (int i = 0; i < posted.RowCount(); i++)
        if (const std::pair place(posted.Date("TARIH", i), posted.Integer("SUBE_KODU", i)); place != checked) {
            NeedOpenPeriod(place.first, place.second);
            checked = place;
        }
}

void TOnlineARProvider::ProcessOldRecord(const QString& EntegrefKey)
{
    const TBasisClass& session = NeededSession();
    // Opened before TakeBackRows, so that taking rows back and what is done to the ledger in this
    // call are committed together.
    TOwnTransaction all(Connection());
    // with the lines that other branches have in these vouchers
    const QString condition = KeyCondition(EntegrefKey), key = KeyValue(EntegrefKey);
    const bool reverse = Reverses();
    const TQuestion<bool> archive = ArchiveQuestion();
    // The answers come in the order of the questions: 0 the standing lines, 1 whether deletions
    // are archived.
    auto answers = TakeBackRows(EntegrefKey, {Bind(StandingLines(condition), key), archive.Statement});
    archives = archive.Answer(CachedRows(std::move(answers[1])));
    auto found = std::move(answers[0]);
    // Where lines are deleted, a history that ended in a reversal is removed as well. Where they
    // are reversed it stays, since nothing is left to reverse.
    if (!found->rows() && !reverse)
        found = Connection().run(Bind(ReversedLines(condition), key));
    CachedRows posted(std::move(found));
    FOldRecFound = posted.Found() || linesWaited;  // these from when the company's vouchers were made later
    if (!posted.Found()) {
        // Committed even so, since TakeBackRows has already worked in this transaction.
        all.Commit();
        return;
    }
    // Of several calls before the new lines, the first decides where these go; ProcessNewRecord
    // empties former again.
    if (!former)
        NoteFormer(posted, reverse);
    if (reverse)
        ProcessOldByReversal(posted, QString::number(session.Branch()));
    else {
        // Checked for the whole posting before it is queued, so a closed month raises while its
        // lines are still there.
        NeedOpenPeriods(posted);
        leaving.push_back(std::move(posted));
        // With LinesFollow the deletion waits for ProcessNewRecord, which calls Finish in the
        // transaction that writes the new lines.
        if (!options.LinesFollow)
            Finish();
    }
    all.Commit();
}

// A document may have several postings. Rows come newest first; new lines go where the newest posting stood.
void TOnlineARProvider::NoteFormer(const CachedRows& posted, bool reverse)
{
    TFormerPosting& newest = former.emplace();
    // Only year, month and number are set here. lastLine comes later, from ProcessOldByRemoval or
    // AppendTo, and new lines need it to go on in this voucher.
    static_cast<TFisNo&>(newest.voucher) = VoucherOf(posted, 0);
    newest.closed = vouchers.IsClosed(Connection(), newest.voucher);
    newest.date = posted.Date("TARIH");
    newest.group = posted.Text("GUID");
    newest.source = posted.Text("MGECDK");
    newest.operationType = posted.Text("ISLEMTIPI");
    newest.user = posted.Integer("KULL_ID");
    // The number for the new lines. Anything below 1 counts as 1. After posting 3 is deleted they
    // are 3 again; after it is reversed they are 4.
    newest.number = std::max(posted.Integer("ISLEMSIRANO"), 1) + reverse;
    // Lines that replace deleted ones keep the name and time of the earlier writing; after a
    // reversal both stay empty.
    if (!reverse) {
        newest.writtenBy = posted.Text("KAYITYAPANKUL");
        newest.writtenOn = posted.Date("KAYITTARIHI");
    }
}

// ---- They go

void TOnlineARProvider::Finish()
{
    // The list is emptied before the work starts, so a second Finish finds nothing to delete
    // again.
    for (const CachedRows& posted : std::exchange(leaving, {}))
        ProcessOldByRemoval(posted);
}

// Lines of one posting have its group in common; older ones the key of their record.
static QString LinesOfPostings(const CachedRows& posted)
{
    // Each line becomes a triple of group or key, number and kind, so that other postings of the
    // same group are not touched. Ten lines of group G, number 2, kind D shrink to the one triple
    // (G,2,D).
    QStringList groups, keys;
    for (int i = 0; i < posted.RowCount(); i++) {
        const QString guid = posted.Text("GUID", i);
        (guid.isEmpty() ? keys : groups) += Sql("(%1,%2,%3)", guid.isEmpty() ? posted.Text("ENTEGREFKEY", i) : guid,
            posted.Integer("ISLEMSIRANO", i), posted.Flag("KAYITSEKLI", 'D', i));
    }
    groups.removeDuplicates();
    keys.removeDuplicates();
    const auto among = [](const char* column, const QStringList& values) {
        // An empty list would give "in ()", which is not valid SQL.
        return values.isEmpty()
            ? QString("false")
            : QString("(%1,coalesce(islemsirano,0),coalesce(kayitsekli,'D')) in (%2)").arg(column, values.join(','));
    };
    // A group is matched in all branches, a bare key only in the session's branch.
    return '(' + among("guid", groups) + " or (guid is null and sube_kodu=" + QString::number(NeededSession().Branch())
        + " and " + among("entegrefkey", keys) + "))";
}

// With their vouchers, where nobody else has lines in these.
void TOnlineARProvider::ProcessOldByRemoval(const CachedRows& posted)
{
    const QString lines = LinesOfPostings(posted);
    struct TLogged {
        TFisNo voucher;
        std::shared_ptr<TSilinenFis> log;
    };
    std::vector<TLogged> logs;
    QStringList numbers;
    for (int i = 0; i < posted.RowCount(); i++)
        if (const TFisNo voucher = VoucherOf(posted, i);
            std::ranges::find(logs, voucher, &TLogged::voucher) == logs.end()) {
            // The log has to be read now: after the delete below, the lines are gone.
            logs.push_back({voucher, archives ? ReadVoucherForLog(voucher, lines) : nullptr});
            numbers += Sql("(%1,%2,%3)", voucher.Yil, voucher.Ay, voucher.No);
        }
    // The lines are the posting's own. Whether they were the last of their voucher is known only under the lock.
    auto gone = Connection().runMany(std::vector<db::Bound>{
        {("with lines as (delete from tblmuhfis where " + lines
            + " returning yil_kodu, ay_kodu, fisno, sira)"
              " delete from tblmuhfisek e using lines l where e.muhyil_kodu=l.yil_kodu and e.muhay_kodu=l.ay_kodu and "
              "e.muhfisno=l.fisno and e.muhsira=l.sira")
                .toStdString()},
        vouchers.LockStatement(),
        {("delete from tblmuhmas m where (yil_kodu, ay_kodu, mas_fisno) in (" + numbers.join(',')
            + ") and (select max(sira) from tblmuhfis f where f.yil_kodu=m.yil_kodu and f.ay_kodu=m.ay_kodu and "
              "f.fisno=m.mas_fisno) is null"
              " returning yil_kodu, ay_kodu, mas_fisno fisno, to_jsonb(m) baslik")
                .toStdString()},
        LastLineStatement(former->voucher)});
    former->voucher.lastLine = WholeNumber(*gone[3], 0);
    const CachedRows headers(std::move(gone[2]));
    for (int i = 0; i < headers.RowCount(); i++) {
        // Every header returned was asked for through numbers, which was filled together with
        // logs, so the search finds its entry.
        const auto log = std::ranges::find(logs, VoucherOf(headers, i), &TLogged::voucher)->log;
        if (log)
            LogDeletedVoucher(log);
        // Kept as JSON for Write, which puts the header back if the new lines go on in this
        // voucher.
        if (VoucherOf(headers, i) == former->voucher) {
            former->header = headers.Text("BASLIK", i).toStdString();
            former->log = log;
        }
    }
}

// ---- They are reversed

static const TSpecialParam reversalApart{
    "MUH", "TERSKAYITAYRIFIS", 43748, "Reversals stand in a voucher of their own, with the date of today."};

// A line of the ledger with its side changed.
static TFisSatiri Opposite(const CachedRows& posted, int i)
{
    TFisSatiri line{.Kayit = ReversalOf(posted, i)};
    // BA 1 gives Borc false, anything else gives true.
    line.Borc = posted.Text("BA", i) != "1";
    line.HesapIsmi = posted.Text("HESAPISMI", i);
    line.FirmaDovTip = posted.Integer("FIRMADOVTIP", i);
    line.FirmaDovTut = posted.Float("FIRMADOVTUT", i);
    line.Yuvarlama = posted.Integer("YEDEK6", i) == 1;
    return line;
}

// Where the opposite lines go:
//
//   the voucher that holds the posting | the opposite lines        | new lines of the document
//   takes more lines                   | after its last one        | after these, if it is the newest
//   is closed                          | another of the same month | likewise another, if it is the newest
//   any, if reversals stand apart      | one of today              | another
void TOnlineARProvider::ProcessOldByReversal(const CachedRows& posted, const QString& branch)
{
    const bool apart = reversalApart.IsOn();
    std::pair<QDateTime, int> checked;
    std::vector<std::pair<TFisNo, std::vector<TFisSatiri>>> byVoucher;
    for (int i = 0; i < posted.RowCount(); i++) {
        TFisSatiri line = Opposite(posted, i);
        if (apart)
            line.Kayit.Tarih = Today();
        // The month that has to be open is that of the opposite line: today's, if reversals stand
        // apart.
        if (const std::pair place(line.Kayit.Tarih, posted.Integer("SUBE_KODU", i)); place != checked) {
            NeedOpenPeriod(place.first, place.second);
            checked = place;
        }
        // If reversals stand apart, all lines share the empty number and so fall into one group
        // for one voucher.
        const TFisNo holder = apart ? TFisNo{} : VoucherOf(posted, i);
        auto voucher = std::ranges::find(byVoucher, holder, [](const auto& known) { return known.first; });
        if (voucher == byVoucher.end())
            voucher = byVoucher.insert(voucher, {holder, {}});
        voucher->second.push_back(std::move(line));
    }
    for (auto& [holder, lines] : byVoucher) {
        const bool newest = holder == former->voucher;
        // NoteFormer has already asked about the newest voucher, so only others are asked about
        // here.
        const bool closed = newest ? former->closed : !apart && vouchers.IsClosed(Connection(), holder);
        if (!apart && !closed) {
            const int last = AppendTo(holder, std::move(lines), branch);
            if (newest)
                former->voucher.lastLine = last;
            continue;
        }
        // An empty voucher makes GoesOn refuse, so the new lines get theirs from VoucherFor.
        if (apart || newest)
            former->voucher = {};
        Write(vouchers.VoucherFor(Connection(), lines.front().Kayit, branch), lines, branch);
    }
}

int TOnlineARProvider::AppendTo(const TFisNo& holder, std::vector<TFisSatiri> lines, const QString& branch)
{
    // Stable, so that lines of the same date keep the order of the posting.
    std::ranges::stable_sort(lines, {}, [&](const TFisSatiri& line) { return line.Kayit.Tarih; });
    // The lock comes first, so that nobody else who takes it can add lines between the reading of
    // the last number and Write.
    const auto answers = Connection().runMany(std::vector{vouchers.LockStatement(), LastLineStatement(holder)});
    const TVoucher voucher{holder, WholeNumber(*answers[1], 0)};
    Write(voucher, lines, branch);
    return voucher.lastLine + int(lines.size());
}

// ---- New ones

void TOnlineARProvider::ProcessNewRecord(const QString& SubeKodu)
{
    const QString branch = SubeKodu.isEmpty() ? QString::number(NeededSession().Branch()) : SubeKodu;
    std::vector<TFisSatiri> lines;
    for (Enteg_rec& line : TakeLines()) {
        if (line.OnayNum > 0 && line.OnayTipi != 'A')
            RaiseWarning(GetModuleMessageText(297, 38));
        // Both amounts must be 0 for this: a line with Tutar 0 and DovTut 5 stays.
        if (!line.Tutar && !line.DovTut)  // a message: the ledger keeps none
            continue;
        lines.push_back(ToVoucherLine(std::move(line)));
    }
    if (!lines.empty()) {
        // The differences come before the balancing line, which has to take them into account.
        lines = WithInflationDifferences(std::move(lines));
        AddBalancingLine(lines, Connection());
    }
    // The lines are prepared before this point, so a warning raised there leaves queued postings
    // undeleted.
    TOwnTransaction all(Connection());
    // Must run before former is taken out and before GoesOn: the deletion reads former and fills
    // its lastLine, header and log.
    Finish();
    const std::optional<TFormerPosting> old = std::exchange(former, {});
    // Without new lines the deletions still have to be committed.
    if (lines.empty())
        return all.Commit();
    // The group passes from posting to posting and ties the history of the record together. Where
    // the earlier lines had none, a new group begins.
    const QString guid = old && !old->group.isEmpty() ? old->group : NewGuidText();
    for (TFisSatiri& line : lines) {
        NormalizeAccRecord(line.Kayit);
        line.Kayit.GUID = guid;
        line.Kayit.IslemSiraNo = old ? old->number : 1;
        line.Kayit.KayitSekli = 'D';
        if (old) {
            line.Kaydeden = old->writtenBy;
            line.KayitTarihi = old->writtenOn;
        }
    }
    // The first line, once normalized, stands for all of them in the choice of the voucher.
    const Enteg_rec first = lines.front().Kayit;
    const bool goesOn = old && GoesOn(*old, first);
    const TVoucher voucher = goesOn ? old->voucher : vouchers.VoucherFor(Connection(), first, branch);
    Write(voucher, lines, branch, goesOn ? old->header : std::string());
    // log is set only where the voucher was archived and deleted, and Write has just brought it
    // back.
    if (goesOn && old->log)
        old->log->Kaldi = true;
    FFisNo = voucher.No;
    FPrintAyKodu = voucher.Ay;
    FPrintYilKodu = voucher.Yil;
    all.Commit();
}

void TOnlineARProvider::ProcessLogRecord(const QString&, const QString&) { ClearAccList(); }

// ---- Vouchers

// New lines stand where the earlier ones did, unless they are of another kind of voucher by now.
bool TOnlineARProvider::GoesOn(const TFormerPosting& old, const Enteg_rec& first) const
{
    // Only the day counts, not the time. Kinds are compared, not sources: a change from CB to SB
    // goes on in the voucher, one from KB to KA does not.
    return !options.NewVoucher && !old.voucher.No.isEmpty() && !old.closed && old.date.date() == first.Tarih.date()
        && VoucherType(old.source) == VoucherType(first.MGecDK)
        && !(vouchers.byUser && old.user != NeededSession().User())
        && !(vouchers.byOperationType && old.operationType != first.RefKod);
}

static QString CreateVoucherHeader(const TFisNo& voucher, const Enteg_rec& first, const QString& branch)
{
    static constexpr std::pair<const char*, int> names[] = {
        {"KB", 1208}, {"KA", 1209}, {"CB", 1210}, {"CA", 1211}, {"SB", 1212}, {"SA", 1213}};
    // A source that is not in the list gets text 1214.
    const auto name = std::ranges::find_if(names, [&](const auto& of) { return first.MGecDK == of.first; });
    const TBasisClass& session = NeededSession();
    const QString user = session.Company().UserSor == 'E'
        ? GetModuleMessageText(1215, 13) + ' ' + QString::number(session.User())
        : QString();
    // The texts go in through a single arg call, which replaces all places at once; a "%1" inside
    // a name is then not taken for a place to fill.
    return QString("insert into tblmuhmas (yil_kodu, ay_kodu, mas_fisno, sube_kodu, fistip, masacik1, masacik3, "
                   "res_yevm_no, versiyon, yedek7, yedek8, kayityapankul, kayittarihi) values "
                   "(%1,%2,%3,%4,'%5',%6,%7,0,'5.0@0',%8,0,%9,localtimestamp)")
        .arg(voucher.Yil)
        .arg(voucher.Ay)
        .arg(QuotedSQLStr(voucher.No), branch, QString(VoucherType(first.MGecDK)),
            QuotedSQLStr(GetModuleMessageText(name == std::end(names) ? 1214 : name->second, 13)),
            user.isEmpty() ? "null" : QuotedSQLStr(user), ClosesVouchers() ? "'H'" : "null",
            QuotedSQLStr(session.State().KorvanUserName.left(12)));
}

void TOnlineARProvider::Write(
    const TVoucher& voucher, const std::vector<TFisSatiri>& lines, const QString& branch, std::string header)
{
    std::vector<db::Bound> statements;
    // The header goes in ahead of the lines. A new voucher needs at least one line, since its
    // header is drawn from the first.
    if (voucher.isNew)
        statements.push_back({CreateVoucherHeader(voucher, lines.front().Kayit, branch).toStdString()});
    else if (!header.empty())  // it went with its last line, and comes back as it was
        statements.push_back(
            {"insert into tblmuhmas select * from jsonb_populate_record(null::tblmuhmas, $1)", {std::move(header)}});
    std::ranges::move(VoucherStatements(voucher, voucher.lastLine, lines, branch, Connection().kind()),
        std::back_inserter(statements));
    Connection().runMany(statements);
}
