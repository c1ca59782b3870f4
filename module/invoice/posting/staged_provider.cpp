/*
 * Turns postings into rows written through one stored procedure, and takes earlier ones back when
 * a record is saved again. In the offline provider, ProcessOldRecord looks for the earlier posting
 * in the staged rows and the ledger and leaves its findings in two flags. ProcessNewRecord uses
 * them to classify the new lines and then clears them, so the old record has to be processed
 * first.
 */
#include "module/invoice/posting/staged_provider.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/procedure_call.h"
#include "module/invoice/posting/ledger_period.h"

static std::unique_ptr<db::Result> Run(TKorvanBaseDbConnection& connection, const QString& sql) { return connection.run(sql.toStdString()); }

// ---- Rows

static QString Row(const Enteg_rec& line, const QString& branch, TDataBaseType kind)
{
    // The first character tells the kind of a value: $ for text and dates, # for numbers. A zero
    // date is sent as a bare % without a value.
    const auto text = [](const QString& value) { return '$' + value; };
    const auto number = [](double value) { return '#' + FloatToSQLStr(value); };
    const auto date = [](const QDateTime& value) { return IsZeroDate(value) ? QString("%") : '$' + FormatDateStr(value); };
    // The position in this list is the parameter's number, so a value added or removed in the
    // middle shifts all that follow. The given branch is used only where the line has none of its
    // own.
    const QString values[] = {
        '#' + (line.Sube_Kodu.isEmpty() ? branch : line.Sube_Kodu), text(line.MGecDK), text(line.Ks_Kod), date(line.Tarih), text(line.Kod), text(line.Aciklama),
        number(line.Miktar), number(line.Tutar), number(line.Kull_Id), date(line.EvrakTarihi), text(line.MuhRefKod), text(line.RefKod), text(line.EntegrefKey),
        number(line.KayitTipi), number(line.Doviz_Tipi), number(line.DovTut), text(line.Update_kodu), text(line.modulchoice), text(line.yontem), "#0",
        text(line.yedek), text(line.yedek1), "#0", "#0", text(line.Yedek5), "$ ", "#0", number(line.VadeGunu), number(line.Yedek9), "%", text(line.proje_kodu),
        text(NeededSession().State().KorvanUserName.left(12)), text(QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss")), "%", "%",
        text(line.OnayTipi < ' ' ? QChar('A') : line.OnayTipi), number(line.OnayNum), text(line.KayitSekli), text(line.GUID), number(line.IslemSiraNo), "$I",
        text(line.Belge_Tipi), text(line.Belge_No), date(line.Belge_Tarih), text(line.Odeme_Turu), text(line.KaynakDovKurBilgisi)};
    TKSPCall call;
    call.ProcedureName = "KSP_MUHAGEC_DBOP";
    for (int i = 0; i < int(std::size(values)); i++)
        call.SetParams(i, values[i]);
    return call.Text(kind);
}

// Takes the lines by value because they are normalized before they become rows. An empty list
// sends nothing.
void TStagedProvider::Write(std::vector<Enteg_rec> lines, const QString& SubeKodu)
{
    std::vector<std::string> rows;
    for (Enteg_rec& line : lines) {
        NormalizeAccRecord(line);
        rows.push_back(Row(line, SubeKodu, Connection().kind()).toStdString());
    }
    if (!rows.empty())
        Connection().runMany(rows);
}

void TStagedProvider::ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage)
{
    // The waiting lines become log rows with their amounts at zero, so they leave a trace without
    // changing a balance.
    for (Enteg_rec& line : AccList) {
        line.KayitTipi = ktLog;
        line.Aciklama = LogMessage.left(50);
        line.MGecDK = "DD";
        line.Ks_Kod = "00";
        line.yontem = 'E';
        line.Tarih = Today();
        line.Tutar = line.DovTut = line.Miktar = 0;
    }
    // Empties the list while handing it over, so the same lines cannot be written again as a
    // posting.
    Write(std::exchange(AccList, {}), SubeKodu);
}

// ---- Vouchers are made from the rows alone

void TLegacyProvider::ProcessOldRecord(const QString& EntegrefKey) { OldRecFound = TakeBackRows(EntegrefKey); }

void TLegacyProvider::ProcessNewRecord(const QString& SubeKodu)
{
    Write(TakeLines(), SubeKodu);
}

// ---- The ledger may hold the earlier posting

void TOfflineARProvider::ProcessOldRecord(const QString& EntegrefKey)
{
    const TBasisClass& session = NeededSession();
    const bool staged = TakeBackRows(EntegrefKey);
    // The flag of the running program decides how a posting in the ledger is undone: by opposite
    // lines now, or by replacement later.
    reversed = GetUserProgramYedek4Flag({session.Module(), session.Program()});
    OldRecFound = staged;
    if (reversed) {
        Reverse(EntegrefKey);
    } else if (!staged) {                               // posted straight into the ledger: the making of vouchers replaces it there
        const CachedRows posted(Run(Connection(), "select fisno, aciklama, entegrefkey from muhfis" + KeyCondition(EntegrefKey)));
        if (posted.Found()) {
            // Only a log row is written here, with the voucher number and text of the earlier
            // posting. It has no amount, and the ledger itself is not touched.
            Enteg_rec note;
            note.KayitTipi = ktLog;
            note.MGecDK = "DD";
            note.Ks_Kod = "00";
            note.Tarih = note.EvrakTarihi = Today();
            note.Aciklama = posted.Text("FISNO") + " / " + posted.Text("ACIKLAMA");
            note.EntegrefKey = posted.Text("ENTEGREFKEY");
            note.Kull_Id = int16_t(session.User());
            Write({note}, QString::number(session.Branch()));
            OldRecFound = true;
        }
    }
    // Kept for ProcessNewRecord, which has to know whether its lines follow an earlier posting.
    replaces = OldRecFound;
}

// Credit is positive on lines of the sources "..B", debit on all others.
static double ReversedAmount(const QString& source, bool debit, double amount)
{
    // The sign comes out opposite to the original. A debit of 100 is stored as -100 on an ordinary
    // source, so its reversal is +100 on a source such as "SB" and -100 on the others, where debit
    // is positive.
    return debit == (source == "KB" || source == "CB" || source == "SB") ? amount : -amount;
}

void TOfflineARProvider::Reverse(const QString& EntegrefKey)
{
    const QString key = KeyCondition(EntegrefKey);
    // Takes only the rows with the highest number, and of these only those marked 'D'. If that
    // number belongs to reversals ('T') alone, nothing is found and nothing is reversed a second
    // time.
    const CachedRows posted(Run(Connection(), "select * from muhfis" + key + " and kayitsekli='D' and islemsirano=(select max(islemsirano) from muhfis" + key + ')'));
    std::vector<Enteg_rec> lines;
    for (int i = 0; i < posted.RowCount(); i++) {
        Enteg_rec line;
        line.MGecDK = posted.Text("MGECDK", i);
        line.GUID = posted.Text("GUID", i);
        line.Tarih = posted.Date("TARIH", i);
        line.Kod = posted.Text("HES_KOD", i);
        line.Aciklama = posted.Text("ACIKLAMA", i);
        line.Miktar = posted.Float("MIKTAR", i);
        line.Tutar = ReversedAmount(line.MGecDK, posted.Text("BA", i) == "1", posted.Float("TUTAR", i));
        line.EvrakTarihi = posted.Date("EVRAKTARIHI", i);
        line.Doviz_Tipi = uint8_t(posted.Integer("DOVIZTIP", i));
        line.DovTut = posted.Float("DOVIZTUT", i);
        line.proje_kodu = posted.Text("PROJE_KODU", i);
        line.EntegrefKey = posted.Text("ENTEGREFKEY", i);
        line.Update_kodu = posted.Flag("UPDATEKODU", ' ', i);
        line.yontem = posted.Flag("YONTEM", ' ', i);
        line.KayitSekli = 'T';
        // A reversal is numbered one above what it reverses: posting 1 is reversed by lines
        // numbered 2. It keeps the original date and group.
        line.IslemSiraNo = posted.Integer("ISLEMSIRANO", i) + 1;
        line.KayitTipi = ktDegisen;
        line.Ks_Kod = "00";
        line.Kull_Id = int16_t(NeededSession().User());
        // The period is checked for each line while they are being collected. If the check raises,
        // no line of the reversal has been written yet.
        NeedOpenPeriod(line.Tarih);
        lines.push_back(std::move(line));
    }
    OldRecFound |= !lines.empty();
    Write(std::move(lines), QString::number(NeededSession().Branch()));
}

void TOfflineARProvider::ProcessNewRecord(const QString& SubeKodu)
{
    // Clears both flags on every way out, also on the early return and when something raises, so
    // that the findings for one record do not carry over to the next.
    struct Done { bool& a; bool& b; ~Done() { a = b = false; } } done{replaces, reversed};
    std::vector<Enteg_rec> lines = TakeLines();
    if (lines.empty())
        return;

    // All postings of a record share one group, which tells the making of vouchers what belongs together.
    const QString key = KeyCondition(lines.front().EntegrefKey);
    // Both lookups go in one call, after the old record was processed, so the first also sees
    // reversal rows written by then.
    const auto known = Connection().runMany(std::vector{
        ("select guid, (select max(islemsirano) from muhagec g where g.guid=m.guid) from muhagec m" + key + " and guid is not null order by sira desc").toStdString(),
        ("select guid from muhfis" + key + " order by fisno desc").toStdString()});
    const bool staged = known[0]->rows(), inLedger = known[1]->rows();
    // The group of the latest staged row comes first, then that of the latest ledger row. If
    // neither gives one, a new group is made below.
    const QString group = staged ? QString::fromUtf8(*known[0]->text(0, 0)) : inLedger ? QString::fromUtf8(known[1]->text(0, 0).value_or("")) : QString();
    // New lines take the highest number already staged in the group. After posting 1 and its
    // reversal 2, the new posting is also 2; without staged rows it starts at 1.
    const int number = staged ? QByteArray::fromStdString(std::string(known[0]->text(0, 1).value_or("1"))).toInt() : 1;
    const QString guid = group.isEmpty() ? NewGuidText() : group;
    for (Enteg_rec& line : lines) {
        line.GUID = guid;
        line.IslemSiraNo = number;
        line.KayitSekli = 'D';
        // Log rows keep their type. Otherwise a record in the ledger is changed if it was
        // reversed, else processed; one outside the ledger that replaces something is changed if
        // it was reversed or staged; a record with no earlier posting is new.
        if (line.KayitTipi != ktLog)
            line.KayitTipi = inLedger ? (reversed ? ktDegisen : ktIslenmis) : replaces ? (reversed || staged ? ktDegisen : ktIslenmis) : ktYeni;
    }
    Write(std::move(lines), SubeKodu);
}
