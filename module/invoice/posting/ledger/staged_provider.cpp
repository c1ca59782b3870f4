/*
 * Writes postings as rows through KSP_MUHAGEC_DBOP and takes earlier ones back, for vouchers that
 * are made later. Lines collected in AccList are normalized, turned into one call each and sent
 * together by Write. The legacy provider just takes back and writes. The offline one also looks at
 * what the ledger holds: ProcessOldRecord reverses or takes back and leaves two flags, from which
 * ProcessNewRecord chooses the group and the kind of the new rows. A correction therefore needs
 * ProcessOldRecord first, on the same provider.
 */
#include "module/invoice/posting/ledger/staged_provider.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/text/text.h"
#include "module/data/writing/procedure_call.h"
#include "module/invoice/posting/ledger/online_provider.h"
#include "module/invoice/posting/ledger/posted.h"

// ---- Rows

static void FillMuhagecCall(TKSPCall& call, const Enteg_rec& line, const QString& branch, const QString& now)
{
    // The first character tells the kind of a value: $ for text and dates, # for numbers. A zero
    // date goes as a bare % instead.
    const auto text = [](const QString& value) { return '$' + value; };
    const auto number = [](double value) { return '#' + FloatToSQLStr(value); };
    const auto date = [](const QDateTime& value) {
        return IsZeroDate(value) ? QString("%") : '$' + FormatDateStr(value);
    };
    // The place in this array is the parameter number, so a value put in or left out shifts those
    // after it. A line's own branch goes before the one passed in.
    const QString values[] = {'#' + (line.Sube_Kodu.isEmpty() ? branch : line.Sube_Kodu), text(line.MGecDK),
        text(line.Ks_Kod), date(line.Tarih), text(line.Kod), text(line.Aciklama), number(line.Miktar),
        number(line.Tutar), number(line.Kull_Id), date(line.EvrakTarihi), text(line.MuhRefKod), text(line.RefKod),
        text(line.EntegrefKey), number(line.KayitTipi), number(line.Doviz_Tipi), number(line.DovTut),
        text(line.Update_kodu), text(line.modulchoice), text(line.yontem), "#0", text(line.yedek), text(line.yedek1),
        "#0", "#0", text(line.Yedek5), "$ ", "#0", number(line.VadeGunu), number(line.Yedek9), "%",
        text(line.proje_kodu), text(NeededSession().State().KorvanUserName.left(12)), text(now), "%", "%",
        text(line.OnayTipi < ' ' ? QChar('A') : line.OnayTipi), number(line.OnayNum), text(line.KayitSekli),
        text(line.GUID), number(line.IslemSiraNo), "$I", text(line.Belge_Tipi), text(line.Belge_No),
        date(line.Belge_Tarih), text(line.Odeme_Turu), text(line.KaynakDovKurBilgisi)};
    for (int i = 0; i < int(std::size(values)); i++)
        call.SetParams(i, values[i]);
}

void TStagedProvider::Write(std::vector<Enteg_rec> lines, const QString& SubeKodu)
{
    // Taken once, so that the rows of one posting carry the same time.
    const QString now = QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss");
    TKSPCall call;
    call.ProcedureName = "KSP_MUHAGEC_DBOP";
    std::vector<db::Bound> rows;
    for (Enteg_rec& line : lines) {
        NormalizeAccRecord(line);
        FillMuhagecCall(call, line, SubeKodu, now);
        rows.push_back(call.Call(Connection().kind()));
    }
    if (!rows.empty())
        Connection().runMany(rows);
}

bool TStagedProvider::TakeBackAll(const QString& EntegrefKey)
{
    TakeBackRows(EntegrefKey);
    // Waiting rows without waiting reversals settle the matter, and the ledger is not asked.
    // Otherwise the online provider takes back what stands there.
    if (linesWaited && !reversalsWaited)
        return true;
    TOnlineARProvider writer(options);
    writer.ProcessOldRecord(EntegrefKey);
    // No new lines go through this writer, so Finish has to release what it may have held back for
    // them under LinesFollow.
    writer.Finish();
    return linesWaited || writer.GetOldRecFound();
}

void TStagedProvider::ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage)
{
    // The collected lines become log rows with zero amounts and today's date, and keep their keys.
    // The document date stays unless it is null. With no lines collected, no message is written.
    for (Enteg_rec& line : AccList) {
        line.KayitTipi = ktLog;
        line.Aciklama = LogMessage.left(50);
        line.MGecDK = "DD";
        line.Ks_Kod = "00";
        line.yontem = 'E';
        line.Tarih = Today();
        if (line.EvrakTarihi.isNull())
            line.EvrakTarihi = line.Tarih;
        if (line.modulchoice.isEmpty())
            line.modulchoice = ProgramText();
        line.Tutar = line.DovTut = line.Miktar = 0;
    }
    Write(std::exchange(AccList, {}), SubeKodu);
}

// ---- Vouchers are made from the rows alone

void TLegacyProvider::ProcessOldRecord(const QString& EntegrefKey) { FOldRecFound = TakeBackAll(EntegrefKey); }

void TLegacyProvider::ProcessNewRecord(const QString& SubeKodu) { Write(TakeLines(), SubeKodu); }

// ---- The ledger may hold the earlier posting

void TOfflineARProvider::ProcessOldRecord(const QString& EntegrefKey)
{
    corrects = true;
    if (Reverses()) {
        TakeBackRows(EntegrefKey);
        // The reversal is called first, so that waiting rows cannot keep it from running.
        FOldRecFound = ProcessOldByReversal(EntegrefKey) || linesWaited;
    } else
        FOldRecFound = TakeBackAll(EntegrefKey);
    replaces = linesWaited;
}

QString TOfflineARProvider::Standing(const QString& EntegrefKey) const
{
    // Within a key and group just the highest islemsirano counts: of numbers 1 and 2, the lines of
    // 2. The comparison with "is not distinct from" lets lines without a guid form a group too,
    // which "=" would not.
    return " from muhfis f" + KeyCondition(EntegrefKey)
        + " and coalesce(kayitsekli,'D')<>'T' and coalesce(islemsirano,0)="
          "(select coalesce(max(islemsirano),0) from muhfis l where l.entegrefkey=f.entegrefkey and l.guid is not "
          "distinct from f.guid)";
}

bool TOfflineARProvider::ProcessOldByReversal(const QString& EntegrefKey)
{
    // A posting may have lines of several branches. Whoever takes it back for the first of them reverses all.
    const CachedRows posted(Connection().run(
        Bind("select * from (" + StandingLines(KeyCondition(EntegrefKey)) + ") f where not " + ReversalWaits("f").text,
            KeyValue(EntegrefKey))));
    const QString branch = QString::number(NeededSession().Branch());
    std::vector<Enteg_rec> lines;
    for (int i = 0; i < posted.RowCount(); i++) {
        Enteg_rec line = ReversalOf(posted, i);
        // The rows are written under the session's branch; the branch of the line moves to Yedek9,
        // with E in Yedek5 as the mark. In branch 1, a line of branch 3 becomes a row of branch 1
        // with Yedek9 = 3.
        if (line.Sube_Kodu != branch) {
            line.Yedek5 = 'E';
            line.Yedek9 = line.Sube_Kodu.toInt();
            line.Sube_Kodu.clear();
        }
        // The row has no side of its own here; the source implies it, and the sign makes up the
        // difference. BA 1 with a source that is not a credit one turns 100 into -100.
        if ((posted.Text("BA", i) == "1") != IsCreditSource(line.MGecDK))
            line.Tutar = -line.Tutar;
        line.KayitTipi = ktDegisen;
        line.Ks_Kod = "00";
        // The branch comes from the ledger row, as the line's own may have just been cleared. The
        // periods are checked before the first row is written.
        NeedOpenPeriod(line.Tarih, posted.Integer("SUBE_KODU", i));
        lines.push_back(std::move(line));
    }
    Write(std::move(lines), branch);
    return posted.Found();
}

void TOfflineARProvider::ProcessNewRecord(const QString& SubeKodu)
{
    // Reset even when there are no lines, so that one correction does not mark a later posting as
    // a replacement.
    const bool again = std::exchange(replaces, false);
    std::vector<Enteg_rec> lines = TakeLines();
    if (lines.empty())
        return;

    // All postings of a record share one group, which tells the making of vouchers what belongs together.
    const QString key = lines.front().EntegrefKey;
    std::vector<std::unique_ptr<db::Result>> known;
    if (corrects)
        known = Connection().runMany(std::vector{
            Bind("select guid, (select max(islemsirano) from muhagec g where g.guid=m.guid) from muhagec m"
                    + KeyCondition(key) + " and guid is not null order by sira desc",
                KeyValue(key)),
            Bind("select guid" + Standing(key) + " order by fisno desc", KeyValue(key))});
    // The list is empty unless this is a correction, so corrects has to be tested before an
    // element is read.
    const bool staged = corrects && known[0]->rows(), inLedger = corrects && known[1]->rows();
    const QString group = staged ? QString::fromUtf8(*known[0]->text(0, 0))
        : inLedger               ? QString::fromUtf8(known[1]->text(0, 0).value_or(""))
                                 : QString();
    // The group and number of staged rows go before those of the ledger. Without staged rows the
    // number is 1, even if the group comes from the ledger.
    const int number = staged ? QByteArray::fromStdString(std::string(known[0]->text(0, 1).value_or("1"))).toInt() : 1;
    const QString guid = group.isEmpty() ? NewGuidText() : group;
    // A posting found in the ledger is ktDegisen where the provider reverses, else ktIslenmis. One
    // that replaces waiting rows alone is ktDegisen, and the rest are ktYeni.
    const uint8_t kind = inLedger ? (Reverses() ? ktDegisen : ktIslenmis) : again ? ktDegisen : ktYeni;
    for (Enteg_rec& line : lines) {
        line.GUID = guid;
        line.IslemSiraNo = number;
        line.KayitSekli = 'D';
        if (line.KayitTipi != ktLog)
            line.KayitTipi = kind;
    }
    Write(std::move(lines), SubeKodu);
}
