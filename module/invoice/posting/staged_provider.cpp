#include "module/invoice/posting/staged_provider.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/procedure_call.h"
#include "module/invoice/posting/ledger_period.h"
#include "module/ui/controls/table_picker.h"
#include "platform/base/errors.h"

// What a row is for the making of vouchers.
enum : uint8_t {
    ktYeni = 1,                                         // new
    ktDegisen = 2,                                      // takes the place of an earlier posting, or reverses it
    ktIptal = 3,                                        // replaced
    ktIslenmis = 4,                                     // the ledger has this record already
    ktLog = 5 };                                        // a message without amounts

TKorvanBaseDbConnection& TStagedProvider::Connection() const
{
    return options.ConnectInfo ? *ConnectionFor(*options.ConnectInfo) : NeededSession().Connection();
}

// ---- Earlier postings

// Keys of general vouchers are unique within their branch only.
static bool IsBranchKey(const QString& key) { return key.startsWith("11") && key.mid(3, 5) == "_____"; }

// "_" and "%" in a key stand for themselves.
static QString BeginsWith(QString key)
{
    key.replace('!', "!!").replace('_', "!_").replace('%', "!%");
    return " like " + QuotedSQLStr(key + '%') + " escape '!'";
}

QString TStagedProvider::KeyCondition(const QString& EntegrefKey) const
{
    return " where entegrefkey" + (options.ExactSearchForEnRefKey ? '=' + QuotedSQLStr(EntegrefKey) : BeginsWith(EntegrefKey))
        + (IsBranchKey(EntegrefKey) ? " and sube_kodu=" + QString::number(NeededSession().Branch()) : QString());
}

static std::unique_ptr<db::Result> Run(TKorvanBaseDbConnection& connection, const QString& sql) { return connection.run(sql.toStdString()); }

static void NeedOpenPeriod(const QDateTime& date)
{
    if (QString reason; !CheckLedgerPeriod(reason, date))
        RaiseWarning(reason);
}

bool TStagedProvider::TakeBack(const QString& EntegrefKey)
{
    const QString table = options.FromTable ? "tblmuhagec" : "muhagec";
    const QString live = KeyCondition(EntegrefKey) + " and kayittipi<>3";
    const bool stays = FForSecondRec && !IsBranchKey(EntegrefKey);
    if (stays || IsLedgerPeriodControlled()) {
        const auto dates = Run(Connection(), "select distinct tarih from " + table + live);
        for (size_t i = 0; i < dates->rows() && !stays; i++)
            NeedOpenPeriod(QDateTime::fromString(QString::fromUtf8(dates->text(i, 0).value_or("")).left(10), "yyyy-MM-dd"));
        if (stays || !dates->rows())
            return dates->rows();
    }
    return Run(Connection(), "update " + table + " set kayittipi=3, duzeltmetarihi=" + DateTimeToLocalStr(QDateTime::currentDateTime())
                                 + ", duzeltmeyapankul=" + QuotedSQLStr(NeededSession().State().KorvanUserName.left(12)) + live)->affected();
}

// ---- Rows

// Codes by which projects are kept only where the company keeps projects; a character that was never set is a blank.
static void Normalize(Enteg_rec& line)
{
    if (NeededSession().State().ProjeUygulamasiVar != 'E' || line.proje_kodu.trimmed().isEmpty())
        line.proje_kodu.clear();
    for (QChar* code : {&line.yontem, &line.Update_kodu, &line.KayitSekli, &line.Yedek5})
        if (code->isNull())
            *code = ' ';
}

static QString Row(const Enteg_rec& line, const QString& branch, TDataBaseType kind)
{
    const auto text = [](const QString& value) { return '$' + value; };
    const auto number = [](double value) { return '#' + FloatToSQLStr(value); };
    const auto date = [](const QDateTime& value) { return IsZeroDate(value) ? QString("%") : '$' + FormatDateStr(value); };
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

void TStagedProvider::Write(std::vector<Enteg_rec> lines, const QString& SubeKodu)
{
    std::vector<std::string> rows;
    for (Enteg_rec& line : lines) {
        Normalize(line);
        rows.push_back(Row(line, SubeKodu, Connection().kind()).toStdString());
    }
    if (!rows.empty())
        Connection().runMany(rows);
}

void TStagedProvider::ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage)
{
    for (Enteg_rec& line : AccList) {
        line.KayitTipi = ktLog;
        line.Aciklama = LogMessage.left(50);
        line.MGecDK = "DD";
        line.Ks_Kod = "00";
        line.yontem = 'E';
        line.Tarih = Today();
        line.Tutar = line.DovTut = line.Miktar = 0;
    }
    Write(std::exchange(AccList, {}), SubeKodu);
}

// The user's operation type of the day goes before that of the document. It may lead to another account, which must exist.
static void ApplyOperationTypes(std::vector<Enteg_rec>& lines, TKorvanBaseDbConnection& connection)
{
    const QString picked = SharedOperationType();
    QStringList changed;
    for (Enteg_rec& line : lines) {
        if (!picked.isEmpty() && (line.MGecDK != "DD" || line.RefKod.isEmpty()))
            line.RefKod = picked;
        const QString account = ApplyIslemHesKodu(line.Kod, line.RefKod);
        if (account != line.Kod)
            changed += line.Kod = account;
    }
    changed.removeDuplicates();
    if (changed.isEmpty())
        return;
    const auto known = Run(connection, "select hesap_kodu from muplan where agm='M' and hesap_kodu in " + MultiValueToSqlList(changed));
    for (size_t i = 0; i < known->rows(); i++)
        changed.removeAll(QString::fromUtf8(known->text(i, 0).value_or("")));
    if (!changed.isEmpty())
        RaiseWarning(GetModuleMessageText(-2140).replace("%s", changed.first()));
}

static std::vector<Enteg_rec> WithAmounts(std::vector<Enteg_rec> lines)
{
    std::erase_if(lines, [](const Enteg_rec& line) { return line.KayitTipi != ktLog && !line.Tutar && !line.DovTut; });
    const TNDSVal decimals = GetNDSVal();
    const QString program = GetProgramName({NeededSession().Module(), NeededSession().Program()});
    for (Enteg_rec& line : lines) {
        NeedOpenPeriod(line.Tarih);
        line.Tutar = RoundToDecimals(line.Tutar, decimals[ndstTutar]);
        line.DovTut = RoundToDecimals(line.DovTut, decimals[ndstDovTutar]);
        if (line.modulchoice.isEmpty())
            line.modulchoice = program;
    }
    return lines;
}

// ---- Vouchers are made from the rows alone

void TLegacyProvider::ProcessOldRecord(const QString& EntegrefKey) { OldRecFound = TakeBack(EntegrefKey); }

void TLegacyProvider::ProcessNewRecord(const QString& SubeKodu)
{
    std::vector<Enteg_rec> lines = WithAmounts(std::exchange(AccList, {}));
    ApplyOperationTypes(lines, Connection());
    Write(std::move(lines), SubeKodu);
}

// ---- The ledger may hold the earlier posting

void TOfflineARProvider::ProcessOldRecord(const QString& EntegrefKey)
{
    const TBasisClass& session = NeededSession();
    const bool staged = TakeBack(EntegrefKey);
    reversed = GetUserProgramYedek4Flag({session.Module(), session.Program()});
    OldRecFound = staged;
    if (reversed) {
        Reverse(EntegrefKey);
    } else if (!staged) {                               // posted straight into the ledger: the making of vouchers replaces it there
        const CachedRows posted(Run(Connection(), "select fisno, aciklama, entegrefkey from muhfis" + KeyCondition(EntegrefKey)));
        if (posted.Found()) {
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
    replaces = OldRecFound;
}

// Credit is positive on lines of the sources "..B", debit on all others.
static double ReversedAmount(const QString& source, bool debit, double amount)
{
    return debit == (source == "KB" || source == "CB" || source == "SB") ? amount : -amount;
}

void TOfflineARProvider::Reverse(const QString& EntegrefKey)
{
    const QString key = KeyCondition(EntegrefKey);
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
        line.IslemSiraNo = posted.Integer("ISLEMSIRANO", i) + 1;
        line.KayitTipi = ktDegisen;
        line.Ks_Kod = "00";
        line.Kull_Id = int16_t(NeededSession().User());
        NeedOpenPeriod(line.Tarih);
        lines.push_back(std::move(line));
    }
    OldRecFound |= !lines.empty();
    Write(std::move(lines), QString::number(NeededSession().Branch()));
}

void TOfflineARProvider::ProcessNewRecord(const QString& SubeKodu)
{
    struct Done { bool& a; bool& b; ~Done() { a = b = false; } } done{replaces, reversed};
    std::vector<Enteg_rec> lines = WithAmounts(std::exchange(AccList, {}));
    if (lines.empty())
        return;
    ApplyOperationTypes(lines, Connection());

    // All postings of a record share one group, which tells the making of vouchers what belongs together.
    const QString key = KeyCondition(lines.front().EntegrefKey);
    const auto known = Connection().runMany(std::vector{
        ("select guid, (select max(islemsirano) from muhagec g where g.guid=m.guid) from muhagec m" + key + " and guid is not null order by sira desc").toStdString(),
        ("select guid from muhfis" + key + " order by fisno desc").toStdString()});
    const bool staged = known[0]->rows(), inLedger = known[1]->rows();
    const QString group = staged ? QString::fromUtf8(*known[0]->text(0, 0)) : inLedger ? QString::fromUtf8(known[1]->text(0, 0).value_or("")) : QString();
    const int number = staged ? QByteArray::fromStdString(std::string(known[0]->text(0, 1).value_or("1"))).toInt() : 1;
    const QString guid = group.isEmpty() ? NewGuidText() : group;
    for (Enteg_rec& line : lines) {
        line.GUID = guid;
        line.IslemSiraNo = number;
        line.KayitSekli = 'D';
        if (line.KayitTipi != ktLog)
            line.KayitTipi = inLedger ? (reversed ? ktDegisen : ktIslenmis) : replaces ? (reversed || staged ? ktDegisen : ktIslenmis) : ktYeni;
    }
    Write(std::move(lines), SubeKodu);
}
