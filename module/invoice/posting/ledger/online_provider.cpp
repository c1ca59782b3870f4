#include "module/invoice/posting/ledger/online_provider.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/text/text.h"
#include "module/invoice/posting/ledger/voucher_balance.h"
#include "platform/base/errors.h"

static const TSpecialParam invoicesShareVoucher{"MUHASEBE", "EDEFTERFATURAAYNIFIS", 43746,
    "Invoices share a ledger voucher. The value is days;count: 1;50", TSpecialParam::Text};

TOnlineARProvider::TOnlineARProvider(const TProviderOptions& options) : TLedgerProvider(options)
{
    const auto ledger = GetCachedParamQuery(PRM_MUHASEBE);
    gunBazinda = ledger->IsOn("GUNBAZAKTARIM");
    gunFisNo = ledger->IsOn("GUNBAZFISNO");
    subeBazinda = ledger->IsOn("YEDEK3") || NeededSession().Company().MuhYedek4;
    kulbazinda = ledger->IsOn("KULBAZAKTARIM");
    islemtipbazinda = ledger->IsOn("ISLEMTIPIBAZAKTARIM");
    const QStringList grouped = invoicesShareVoucher.Value().split(';');
    if (grouped.size() == 2 && grouped[0].toInt() > 0) {
        EDefterFatGun = grouped[0].toInt();
        EDefterFatAdet = grouped[1].toInt();
    }
}

// Without the caller's transaction each call is one of its own.
struct TOwnTransaction {
    explicit TOwnTransaction(TKorvanBaseDbConnection& connection)
    {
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

// Asked while others wait. For max() the server may read the voucher of a whole day; this takes the end of the index.
static db::Bound LastLineStatement(const TFisNo& voucher)
{
    return Bind(
        "select coalesce((select sira from tblmuhfis where yil_kodu=%1 and ay_kodu=%2 and fisno=%3 order by sira"
        " desc limit 1),0)",
        voucher.Yil, voucher.Ay, voucher.No);
}
static int Whole(const db::Result& row, size_t column) { return std::stoi(std::string(*row.text(0, column))); }
static QChar VoucherType(const QString& source) { return source == "KB" ? 'T' : source == "KA" ? 'E' : 'M'; }
static TFisNo VoucherOf(const CachedRows& rows, int i)
{
    return {rows.Integer("YIL_KODU", i), rows.Integer("AY_KODU", i), rows.Text("FISNO", i)};
}
static TFisNo MonthOf(const QDateTime& date) { return {int(YearOfDate(date)), int(MonthOfDate(date)), {}}; }

static const TSpecialParam checkedVouchersClosed{
    "MUHASEBE", "DOGRUDANAKTARIMDENETLE", 43747, "Ledger vouchers that are marked as checked take no more postings."};

// A voucher that somebody looked through and marked takes no more postings.
static bool ClosesVouchers() { return checkedVouchersClosed.IsOn(); }

// Shared vouchers take the lines of one posting after the other. One lock for all of them: nobody ever holds one and
// waits for the next.
db::Bound TOnlineARProvider::LockStatement() const
{
    return {IsShared() ? "select pg_advisory_xact_lock(hashtextextended(current_schema||'muhfis',0))" : "select 1"};
}

// ---- Earlier postings

// The whole history of a record that has nothing in the ledger any more.
static QString ReversedLines(const QString& key)
{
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
    TOwnTransaction all(Connection());
    // with the lines that other branches have in these vouchers
    const QString condition = KeyCondition(EntegrefKey), key = KeyValue(EntegrefKey);
    const bool reverse = Reverses();
    auto found = TakeBackRows(EntegrefKey, Bind(StandingLines(condition), key));
    if (!found->rows() && !reverse)
        found = Connection().run(Bind(ReversedLines(condition), key));
    CachedRows posted(std::move(found));
    FOldRecFound = posted.Found() || linesWaited;  // these from when the company's vouchers were made later
    if (!posted.Found()) {
        all.Commit();
        return;
    }
    if (!eski) {  // a document may have several postings; the new lines follow the last of them, for which this one
                  // stands
        eski.emplace();
        static_cast<TFisNo&>(eski->Fis) = VoucherOf(posted, 0);
        eski->Tarih = posted.Date("TARIH");
        eski->Guid = posted.Text("GUID");
        eski->Tur = posted.Text("MGECDK");
        eski->IslemTipi = posted.Text("ISLEMTIPI");
        eski->Kullanici = posted.Integer("KULL_ID");
        eski->IslemSira = std::max(posted.Integer("ISLEMSIRANO"), 1) + reverse;
        if (!reverse) {
            eski->Kaydeden = posted.Text("KAYITYAPANKUL");
            eski->KayitTarihi = posted.Date("KAYITTARIHI");
        }
        eski->Kapali = IsClosed(eski->Fis);
    }
    if (reverse)
        ProcessOldByReversal(posted, QString::number(session.Branch()));
    else {
        NeedOpenPeriods(posted);
        leaving.push_back(std::move(posted));
        if (!options.LinesFollow)
            Finish();
    }
    all.Commit();
}

void TOnlineARProvider::Finish()
{
    for (const CachedRows& posted : std::exchange(leaving, {}))
        ProcessOldByRemoval(posted);
}

bool TOnlineARProvider::IsClosed(const TFisNo& voucher) const
{
    return IsShared() && ClosesVouchers()
        && Connection()
               .run(Bind("select 1 from tblmuhmas where yedek7='E' and yil_kodu=%1 and ay_kodu=%2 and mas_fisno=%3",
                   voucher.Yil, voucher.Ay, voucher.No))
               ->rows();
}

void TOnlineARProvider::ProcessOldByRemoval(const CachedRows& posted)
{
    QStringList groups, keys;
    for (int i = 0; i < posted.RowCount(); i++) {
        const QString guid = posted.Text("GUID", i);
        (guid.isEmpty() ? keys : groups) += Sql("(%1,%2,%3)", guid.isEmpty() ? posted.Text("ENTEGREFKEY", i) : guid,
            posted.Integer("ISLEMSIRANO", i), posted.Flag("KAYITSEKLI", 'D', i));
    }
    groups.removeDuplicates();
    keys.removeDuplicates();
    const auto among = [](const char* column, const QStringList& values) {
        return values.isEmpty()
            ? QString("false")
            : QString("(%1,coalesce(islemsirano,0),coalesce(kayitsekli,'D')) in (%2)").arg(column, values.join(','));
    };
    const QString posting = '(' + among("guid", groups) + " or (guid is null and sube_kodu="
        + QString::number(NeededSession().Branch()) + " and " + among("entegrefkey", keys) + "))";
    std::vector<std::pair<TFisNo, std::shared_ptr<TSilinenFis>>> logs;
    QStringList vouchers;
    for (int i = 0; i < posted.RowCount(); i++)
        if (const TFisNo voucher = VoucherOf(posted, i);
            std::ranges::find(logs, voucher, &std::pair<TFisNo, std::shared_ptr<TSilinenFis>>::first) == logs.end()) {
            logs.emplace_back(voucher, ReadVoucherForLog(voucher, posting));
            vouchers += QString("(%1,%2,%3)").arg(voucher.Yil).arg(voucher.Ay).arg(QuotedSQLStr(voucher.No));
        }
    // The lines are the posting's own. Whether they were the last of their voucher is known only under the lock.
    auto gone = Connection().runMany(std::vector<db::Bound>{
        {("with lines as (delete from tblmuhfis where " + posting
            + " returning yil_kodu, ay_kodu, fisno, sira)"
              " delete from tblmuhfisek e using lines l where e.muhyil_kodu=l.yil_kodu and e.muhay_kodu=l.ay_kodu and "
              "e.muhfisno=l.fisno and e.muhsira=l.sira")
                .toStdString()},
        LockStatement(),
        {("delete from tblmuhmas m where (yil_kodu, ay_kodu, mas_fisno) in (" + vouchers.join(',')
            + ") and (select max(sira) from tblmuhfis f where f.yil_kodu=m.yil_kodu and f.ay_kodu=m.ay_kodu and "
              "f.fisno=m.mas_fisno) is null"
              " returning yil_kodu, ay_kodu, mas_fisno fisno, to_jsonb(m) baslik")
                .toStdString()},
        LastLineStatement(eski->Fis)});
    eski->Fis.SonSira = Whole(*gone[3], 0);
    const CachedRows headers(std::move(gone[2]));
    for (int i = 0; i < headers.RowCount(); i++) {
        const auto log =
            std::ranges::find(logs, VoucherOf(headers, i), &std::pair<TFisNo, std::shared_ptr<TSilinenFis>>::first)
                ->second;
        if (log)
            LogDeletedVoucher(log);
        if (VoucherOf(headers, i) == eski->Fis) {
            eski->Baslik = headers.Text("BASLIK", i).toStdString();
            eski->Silinen = log;
        }
    }
}

static const TSpecialParam reversalApart{
    "MUH", "TERSKAYITAYRIFIS", 43748, "Reversals stand in a voucher of their own, with the date of today."};

// With their sides changed, each in the voucher that holds it: that is the month, and with vouchers of a day the day,
// in which the ledger has it.
void TOnlineARProvider::ProcessOldByReversal(const CachedRows& posted, const QString& branch)
{
    const bool apart = reversalApart.IsOn();
    std::pair<QDateTime, int> checked;
    std::vector<std::pair<TFisNo, std::vector<TFisSatiri>>> vouchers;
    for (int i = 0; i < posted.RowCount(); i++) {
        TFisSatiri row{.Kayit = ReversalOf(posted, i)};
        Enteg_rec& line = row.Kayit;
        if (apart)
            line.Tarih = Today();
        if (const std::pair place(line.Tarih, posted.Integer("SUBE_KODU", i)); place != checked) {
            NeedOpenPeriod(place.first, place.second);
            checked = place;
        }
        row.Borc = posted.Text("BA", i) != "1";
        row.HesapIsmi = posted.Text("HESAPISMI", i);
        row.FirmaDovTip = posted.Integer("FIRMADOVTIP", i);
        row.FirmaDovTut = posted.Float("FIRMADOVTUT", i);
        row.Yuvarlama = posted.Integer("YEDEK6", i) == 1;
        const TFisNo holder = apart ? TFisNo{} : VoucherOf(posted, i);
        auto voucher = std::ranges::find(vouchers, holder, [](const auto& known) { return known.first; });
        if (voucher == vouchers.end())
            voucher = vouchers.insert(voucher, {holder, {}});
        voucher->second.push_back(std::move(row));
    }
    for (auto& [holder, lines] : vouchers) {
        const bool latest = holder == eski->Fis;
        if (apart || (latest ? eski->Kapali : IsClosed(holder))) {  // that voucher stays as it is
            if (apart || latest)
                eski->Fis = {};
            Write(ChooseVoucher(lines.front().Kayit, branch), lines, branch);
            continue;
        }
        std::ranges::stable_sort(lines, {}, [&](const TFisSatiri& line) { return line.Kayit.Tarih; });
        TFis voucher{holder};
        voucher.SonSira = Whole(*Connection().runMany(std::vector{LockStatement(), LastLineStatement(holder)})[1], 0);
        Write(voucher, lines, branch);
        if (latest)
            eski->Fis.SonSira = voucher.SonSira + int(lines.size());
    }
}

// ---- New ones

void TOnlineARProvider::ProcessNewRecord(const QString& SubeKodu)
{
    const QString branch = SubeKodu.isEmpty() ? QString::number(NeededSession().Branch()) : SubeKodu;
    std::vector<TFisSatiri> lines;
    for (Enteg_rec& line : TakeLines()) {
        if (line.OnayNum > 0 && line.OnayTipi != 'A')
            RaiseWarning(GetModuleMessageText(297, 38));
        if (!line.Tutar && !line.DovTut)  // a message: the ledger keeps none
            continue;
        lines.push_back(ToVoucherLine(std::move(line)));
    }
    if (!lines.empty()) {
        lines = WithInflationDifferences(std::move(lines));
        AddBalancingLine(lines);
    }
    TOwnTransaction all(Connection());
    Finish();
    const std::optional<TEski> old = std::exchange(eski, {});
    if (lines.empty())
        return all.Commit();
    const QString guid = old && !old->Guid.isEmpty() ? old->Guid : NewGuidText();
    for (TFisSatiri& line : lines) {
        NormalizeAccRecord(line.Kayit);
        line.Kayit.GUID = guid;
        line.Kayit.IslemSiraNo = old ? old->IslemSira : 1;
        line.Kayit.KayitSekli = 'D';
        if (old) {
            line.Kaydeden = old->Kaydeden;
            line.KayitTarihi = old->KayitTarihi;
        }
    }
    const Enteg_rec first = lines.front().Kayit;
    const bool goesOn = old && GoesOn(*old, first);
    const TFis voucher = goesOn ? old->Fis : ChooseVoucher(first, branch);
    Write(voucher, lines, branch, goesOn ? old->Baslik : std::string());
    if (goesOn && old->Silinen)
        old->Silinen->Kaldi = true;
    FFisNo = voucher.No;
    FPrintAyKodu = voucher.Ay;
    FPrintYilKodu = voucher.Yil;
    all.Commit();
}

void TOnlineARProvider::ProcessLogRecord(const QString&, const QString&) { ClearAccList(); }

static const TSpecialParam cashNamesParts{
    "ENTEGRE", "KASAACIKLAMADETAY", 43749, "Cash postings name the VAT, exchange difference and withheld"};

// What the cash was paid for besides, where the company wants to read it.
static QString PartsOfCash(const std::vector<TFisSatiri>& lines)
{
    QString parts;
    if (cashNamesParts.IsOn())
        for (const char* part : {"KDVSI", "KUR FARKI", "STOPAJ", "SSDF"})
            if (std::ranges::any_of(lines, [&](const TFisSatiri& line) { return line.Kayit.Aciklama.contains(part); }))
                parts += QString(parts.isEmpty() ? " " : ", ") + part;
    return parts;
}

// The other side of cash is its register. Elsewhere only rounding is evened out.
void TOnlineARProvider::AddBalancingLine(std::vector<TFisSatiri>& lines) const
{
    const int decimals = GetNDSVal()[ndstTutar];
    double foreign = 0;
    const double difference = VoucherDifference(lines, decimals, &foreign);
    if (difference == 0)
        return;
    const Enteg_rec& first = lines.front().Kayit;
    if (first.MGecDK.startsWith('K')) {
        const QString branch =
            first.Sube_Kodu.isEmpty() ? QString::number(NeededSession().Branch()) : QString(first.Sube_Kodu);
        const CachedRows cash(
            Connection().run("select muh_kod, doviztipi from tblkasamas where ksmas_kod=$1 and sube_kodu=$2",
                {first.Ks_Kod.toStdString(), branch.toStdString()}));
        if (cash.Text("MUH_KOD").isEmpty())
            RaiseWarning(GetModuleMessageText(-6315).replace("%s", first.Ks_Kod));
        TFisSatiri line = lines.front();
        line.Kayit.Kod = cash.Text("MUH_KOD");
        line.Kayit.Aciklama = GetModuleMessageText(first.MGecDK == "KB" ? 1201 : 1202, 13) + PartsOfCash(lines);
        line.Kayit.Tutar = std::fabs(difference);
        line.Kayit.Miktar = 0;
        if (const int own = cash.Integer("DOVIZTIPI"))
            line.Kayit.Doviz_Tipi = uint8_t(own);
        line.Kayit.DovTut = std::fabs(foreign);
        line.Borc = difference < 0;
        lines.push_back(std::move(line));
        return;
    }
    if (BalanceVoucher(lines, ReadBalanceRule(), decimals) == TDenge::FarkBuyuk)
        RaiseWarning(GetModuleMessageText(-6316).replace(
            "%s", FormatAmount(std::fabs(difference), {.decimals = decimals, .fixed = true})));
}

// ---- Vouchers

bool TOnlineARProvider::GoesOn(const TEski& old, const Enteg_rec& first) const
{
    return !options.NewVoucher && !old.Fis.No.isEmpty() && !old.Kapali && old.Tarih.date() == first.Tarih.date()
        && VoucherType(old.Tur) == VoucherType(first.MGecDK) && !(kulbazinda && old.Kullanici != NeededSession().User())
        && !(islemtipbazinda && old.IslemTipi != first.RefKod);
}

static bool IsInvoiceLine(const Enteg_rec& line)
{
    const QString key = line.EntegrefKey, source = line.MGecDK;  // of customers C, of suppliers S
    return ((source == "CB" || source == "SB") && key.startsWith("011"))
        || ((source == "CA" || source == "SA") && key.startsWith("012"))
        || (line.MGecDK == "DD" && key.startsWith("11$") && key.mid(8, 2) == "FT");
}

// Conditions on the lines of a voucher that the posting may join. The month is cut into periods of so many days.
static QString FindEDefterInvoiceVoucher(QDate date, int days)
{
    const int from = (date.day() - 1) / days * days + 1, to = std::min(from + days - 1, date.daysInMonth());
    return QString(" and tarih between '%1' and '%2' and (entegrefkey like '011%' or entegrefkey like '012%' or "
                   "entegrefkey like '11$_____FT%')")
        .arg(QDate(date.year(), date.month(), from).toString(Qt::ISODate),
            QDate(date.year(), date.month(), to).toString(Qt::ISODate));
}

static QString FindDayVoucher(const Enteg_rec& first)
{
    const QString day = " and tarih=" + SQLDateLiteral(first.Tarih) + " and ",
                  source = "mgecdk=" + QuotedSQLStr(first.MGecDK);
    if (first.MGecDK.startsWith('K'))
        return day + '(' + source + " or (mgecdk is null and aciklama like 'GÜNLÜK KASA%'))";
    return day + source
        + (first.MGecDK == "DD" && first.Aciklama.contains("TALEP FISI") ? " and aciklama like '%TALEP FISI%'" : "");
}

// A voucher that takes more lines, with its last one; empty: the posting has one of its own.
QString TOnlineARProvider::SharedVoucher(const Enteg_rec& first, const QString& branch) const
{
    const bool ofDays = EDefterFatGun && IsInvoiceLine(first);
    if (!gunBazinda && !ofDays)
        return {};
    const TFisNo month = MonthOf(first.Tarih);
    QString which = QString("yil_kodu=%1 and ay_kodu=%2 and sube_kodu=%3").arg(month.Yil).arg(month.Ay).arg(branch);
    which += ofDays ? FindEDefterInvoiceVoucher(first.Tarih.date(), EDefterFatGun) : FindDayVoucher(first);
    if (kulbazinda)
        which += " and kull_id=" + QString::number(NeededSession().User());
    if (islemtipbazinda)
        which += " and coalesce(islemtipi,'')=" + QuotedSQLStr(first.RefKod);
    if (ClosesVouchers())
        which += " and not exists (select from tblmuhmas m where m.yil_kodu=f.yil_kodu and m.ay_kodu=f.ay_kodu and "
                 "m.mas_fisno=f.fisno and m.yedek7='E')";
    const QString last = "select f.fisno, (select max(sira) from tblmuhfis s where s.yil_kodu=f.yil_kodu and "
                         "s.ay_kodu=f.ay_kodu and s.fisno=f.fisno) from tblmuhfis f where "
        + which + " order by fisno desc limit 1";
    return !ofDays ? last
                   : "select * from (" + last
            + QString(") v where (select count(distinct entegrefkey) from tblmuhfis s where s.yil_kodu=%1 and "
                      "s.ay_kodu=%2 and s.fisno=v.fisno)<%3")
                  .arg(month.Yil)
                  .arg(month.Ay)
                  .arg(EDefterFatAdet);
}

TOnlineARProvider::TFis TOnlineARProvider::ChooseVoucher(const Enteg_rec& first, const QString& branch)
{
    TFis voucher;
    static_cast<TFisNo&>(voucher) = MonthOf(first.Tarih);
    const int series = subeBazinda ? branch.toInt() : NeededSession().Company().MerkezSubeKodu;
    const QString start = QString("%1").arg(series, 5, 10, QChar('0'))
        + (gunFisNo ? first.Tarih.toString("MMdd") : QString());
    const QString shared = SharedVoucher(first, branch);
    const auto found = Connection().runMany(std::vector<db::Bound>{LockStatement(),
        {(shared.isEmpty() ? QString("select 1 where false") : shared).toStdString()},
        Bind("select k_fisno(%1,%2,%3)", voucher.Yil, voucher.Ay, start)});
    voucher.Yeni = !found[1]->rows();
    voucher.No = QString::fromUtf8(*found[voucher.Yeni ? 2 : 1]->text(0, 0));
    if (!voucher.Yeni)
        voucher.SonSira = Whole(*found[1], 1);
    return voucher;
}

static QString CreateVoucherHeader(const TFisNo& voucher, const Enteg_rec& first, const QString& branch)
{
    static constexpr std::pair<const char*, int> names[] = {
        {"KB", 1208}, {"KA", 1209}, {"CB", 1210}, {"CA", 1211}, {"SB", 1212}, {"SA", 1213}};
    const auto name = std::ranges::find_if(names, [&](const auto& of) { return first.MGecDK == of.first; });
    const TBasisClass& session = NeededSession();
    const QString user = session.Company().UserSor == 'E'
        ? GetModuleMessageText(1215, 13) + ' ' + QString::number(session.User())
        : QString();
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
    const TFis& voucher, const std::vector<TFisSatiri>& lines, const QString& branch, std::string header)
{
    std::vector<db::Bound> statements;
    if (voucher.Yeni)
        statements.push_back({CreateVoucherHeader(voucher, lines.front().Kayit, branch).toStdString()});
    else if (!header.empty())  // it went with its last line, and comes back as it was
        statements.push_back(
            {"insert into tblmuhmas select * from jsonb_populate_record(null::tblmuhmas, $1)", {std::move(header)}});
    std::ranges::move(VoucherStatements(voucher, voucher.SonSira, lines, branch, Connection().kind()),
        std::back_inserter(statements));
    Connection().runMany(statements);
}
