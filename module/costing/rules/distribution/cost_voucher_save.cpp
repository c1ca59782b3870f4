// Writes a voucher, and takes it back.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/costing/rules/distribution/cost_voucher.h"
#include "module/data/writing/doc_number.h"
#include "platform/base/errors.h"
#include "platform/database/app_lock.h"
#include "platform/database/joined_transaction.h"

// ---- Its number

static const QString VoucherNumbers = "MALIYETFISDOC_";
static constexpr int NumberWidth = 15;

namespace {
class TMaliyetFisDocNumber : public TDocNumberController {
public:
    explicit TMaliyetFisDocNumber(const QString& number)
        : TDocNumberController(number, VoucherNumbers + ' ' + QString::number(NeededSession().Branch()))
    {
        if (GetNumberPrefix(number) == number)  // a series alone stands for its next number
            Number = NextNumber(GetLastNumber());
    }
protected:
    db::Bound UsedQuestion(const QString& number) override
    {
        return {"select 1 from hizmetmaliyetfismas where fisno=$1", {number.toStdString()}};
    }
    QString GetLastNumber() override  // AB0000000000000 when the series AB has none yet
    {
        const QString prefix = GetNumberPrefix(Number);
        const auto ofSeries = [&](char digit) { return prefix.leftJustified(NumberWidth, digit, true).toStdString(); };
        const auto last = Database().run(
            "select max(fisno) from hizmetmaliyetfismas where fisno between $1 and $2", {ofSeries('0'), ofSeries('9')});
        return QString::fromStdString(std::string(last->text(0, 0).value_or(ofSeries('0'))));
    }
};
}

// ---- Checks

// A voucher may have many costs: the warning names the document of this one.
[[noreturn]] static void RefuseCost(const TMaliyetFisTra& cost, const QString& reason)
{
    const QString& document = cost.StharIncKeyNo ? cost.HizmetSthar.FatuirsFatuNo : cost.SerbestBelgeNo;
    RaiseWarning(reason + "\r\n" + document + ' ' + cost.HizmetSthar.StSabitStokKodu);
}

static void CheckShares(const TMaliyetFisTra& cost, int decimals)
{
    const double shared = cost.KalemlerToplamDagitilacakTutari();
    if (shared == 0)
        RefuseCost(cost, Msg(3410, "Nothing is distributed yet"));
    double signedSum = 0;  // the same, or the goods would not gain what the cost gives
    for (const TMaliyetFisSthar& movement : cost.Hareketler)
        signedSum += movement.Tutar();
    const double whole = RoundToDecimals(cost.Tutar, decimals);
    if (RoundToDecimals(shared, decimals) != whole || RoundToDecimals(signedSum, decimals) != whole)
        RefuseCost(cost, Msg(3411, "The shares of the movements do not add up"));
}

// Whoever corrects or cancels one of these invoices holds its header first, so their lines now stay as they are.
static void HoldInvoices(const db::Cell& movements)
{
    Database().run("select from tblfatuirs where sube_kodu = $1 and (ftirsip, fatirs_no, cari_kodu) in"
                   " (select sthar_ftirsip, fisno, sthar_aciklama from tblsthar where inckeyno = any($2::int[]))"
                   " order by ftirsip, fatirs_no, cari_kodu for share",
        {std::to_string(NeededSession().Branch()), movements});
}

// The accounts and weights of a line are those of its stock.
static void HoldMovements(const std::vector<TMaliyetFisTra>& costs)
{
    std::vector<const THizmetSthar*> lines;
    for (const TMaliyetFisTra& cost : costs) {
        if (cost.StharIncKeyNo)
            lines.push_back(&cost.HizmetSthar);
        for (const TMaliyetFisSthar& movement : cost.Hareketler)
            lines.push_back(&movement.HizmetSthar);
    }
    const db::Cell keys = ArrayCell(
        lines, [](const THizmetSthar* line) { return QString::number(line->StharIncKeyNo); });
    HoldInvoices(keys);
    const auto asListed = Database().run("select from unnest($1::int[], $2::text[]) l(hareket, stok)"
                                         " join tblsthar t on t.inckeyno = l.hareket and t.stok_kodu = l.stok",
        {keys, ArrayCell(lines, [](const THizmetSthar* line) { return line->StSabitStokKodu; })});
    if (asListed->rows() != lines.size())
        RaiseWarning(Msg(40203, "Another user has changed one of these lines"));
}

void TMaliyetFisMas::CheckRemainingCosts() const
{
    QHash<int, long double> wanted;  // a voucher may have two costs of one expense
    for (const TMaliyetFisTra& cost : Masraflar)
        if (cost.StharIncKeyNo)
            wanted[cost.StharIncKeyNo] += cost.Tutar;
    if (wanted.isEmpty())
        return;
    const auto rows = Database().run(
        "select sthar_inckeyno, kalanmasraf from hizmetmasrafsthar where sthar_inckeyno = any($1::int[])",
        {ArrayCell(wanted.keys(), [](int key) { return QString::number(key); })});
    for (size_t row = 0; row < rows->rows(); row++) {
        const auto rest = QByteArray::fromStdString(std::string(rows->text(row, 1).value_or("0"))).toDouble();
        const int key = std::stoi(std::string(*rows->text(row, 0)));
        if (RoundToDecimals(rest, TutarOndalik) >= RoundToDecimals(wanted[key], TutarOndalik))
            wanted.remove(key);
    }
    for (const TMaliyetFisTra& cost : Masraflar)
        if (wanted.contains(cost.StharIncKeyNo))
            RefuseCost(cost, Msg(3412, "More is distributed than is left of the expense"));
}

// ---- Rows

static db::Cell Moment(const QDateTime& moment) { return moment.toString("yyyy-MM-dd HH:mm:ss").toStdString(); }

static int FirstKey(const db::Result& inserted) { return std::stoi(std::string(*inserted.text(0, 0))); }

int TMaliyetFisMas::InsertHeader(const QString& number, const QDateTime& moment) const
{
    return FirstKey(*Database().run("insert into hizmetmaliyetfismas (fisno, tarih, dagitimid, d_yedek1)"
                                    " values ($1, $2, nullif($3::int, 0), $4) returning inckeyno",
        {number.toStdString(), Moment(Tarih), std::to_string(DagitimId), Moment(moment)}));
}

std::vector<int> TMaliyetFisMas::InsertCosts(int header) const
{
    const auto column = [&](auto value) { return ArrayCell(Masraflar, value); };
    const auto inserted = Database().run(
        "insert into tblhizmetmaliyetfistra"
        " (masinckeyno, stharinckeyno, dagitimtipi, tutar, c_yedek1, s_yedek1, s_yedek2)"
        " select $1::int, nullif(hareket, 0), tip, tutar, yon, belge, cari"
        " from unnest($2::int[], $3::int[], $4::numeric[], $5::text[], $6::text[], $7::text[])"
        " with ordinality m(hareket, tip, tutar, yon, belge, cari, sira) order by sira returning inckeyno",
        {std::to_string(header), column([](const TMaliyetFisTra& c) { return QString::number(c.StharIncKeyNo); }),
            column([](const TMaliyetFisTra& c) { return QString::number(c.DagitimTipi); }),
            column([](const TMaliyetFisTra& c) { return FloatToSQLStr(c.Tutar); }),
            column([](const TMaliyetFisTra& c) { return QString::number(c.SerbestBelgeTipi); }),
            column([](const TMaliyetFisTra& c) { return c.SerbestBelgeNo; }),
            column([](const TMaliyetFisTra& c) { return c.SerbestCariKodu; })});
    std::vector<int> keys;
    for (size_t row = 0; row < inserted->rows(); row++)
        keys.push_back(std::stoi(std::string(*inserted->text(row, 0))));
    std::ranges::sort(keys);  // they were given in the order of the costs
    return keys;
}

// The comment of the table tells what a row holds. The quantity is that of the stored movement, so that the whole share
// arrives even where somebody corrected the movement after it was listed.
void TMaliyetFisMas::InsertShares(const std::vector<int>& costs, const QDateTime& moment) const
{
    struct TShareRow {
        int cost;
        const TMaliyetFisSthar& movement;
        double share;
        std::optional<double> left, pieces;  // after returns; none: the movement's own pieces
    };
    std::vector<TShareRow> rows;
    for (size_t i = 0; i < Masraflar.size(); i++) {
        const TMaliyetFisTra& cost = Masraflar[i];
        const bool byAmount = cost.DagitimTipi == dtTutar;
        for (const TMaliyetFisSthar& movement : cost.Hareketler) {
            TShareRow& row = rows.emplace_back(
                TShareRow{costs[i], movement, movement.Tutar() * GetCoefficient(cost, movement), {}, {}});
            const double left = byAmount ? movement.HizmetSthar.StharNetTut : movement.HizmetSthar.StharMiktar1;
            // Where nothing is left and the movement bears a cost all the same, it goes by all of its pieces.
            if (cost.IadeLIFO && (byAmount || left != 0 || row.share == 0))
                row.left = left;
            if (row.left && !byAmount && left != 0)
                row.pieces = left;
        }
    }
    const auto column = [&](auto value) { return ArrayCell(rows, value); };
    const auto number = [](std::optional<double> value) { return value ? FloatToSQLStr(*value) : QString(); };
    Database().run(
        "insert into tblhizmetmaliyetstharfistra (masinckeyno, stharinckeyno, dagitimyapilacak, tutar, c_yedek1,"
        " f_yedek1, kayityapankul, kayittarihi)"
        " select h.masraf, h.hareket, h.yapilacak,"
        " h.tutar / case when t.sthar_htur = 'E' or coalesce(t.sthar_gcmik, 0) = 0 then 1"
        " else coalesce(h.adet, t.sthar_gcmik) end,"
        " case when h.kalan is not null then 'E' end, h.kalan, $7, $8::date"
        " from unnest($1::int[], $2::int[], $3::text[], $4::numeric[], $5::numeric[], $6::numeric[])"
        " with ordinality h(masraf, hareket, yapilacak, tutar, kalan, adet, sira)"
        " left join tblsthar t on t.inckeyno = h.hareket order by h.sira",
        {column([](const TShareRow& r) { return QString::number(r.cost); }),
            column([](const TShareRow& r) { return QString::number(r.movement.StharIncKeyNo); }),
            column([](const TShareRow& r) { return QString(r.movement.DagitimYapilacak ? "E" : "H"); }),
            column([](const TShareRow& r) { return FloatToSQLStr(r.share); }),
            column([&](const TShareRow& r) { return number(r.left); }),
            column([&](const TShareRow& r) { return number(r.pieces); }),
            NeededSession().State().KorvanUserName.left(12).toStdString(), Moment(moment)});
}

// ---- The whole voucher

static std::string LockOfVouchers() { return (VoucherNumbers + NeededSession().Login().company.c_str()).toStdString(); }

void TMaliyetFisMas::Save()
{
    if (Masraflar.empty())
        RaiseWarning(Msg(3402, "No expense is chosen"));
    for (const TMaliyetFisTra& cost : Masraflar)
        CheckShares(cost, TutarOndalik);

    // One voucher at a time: what is left of an expense is read and taken under the lock.
    const db::AppLock alone(Database(), LockOfVouchers());
    TMaliyetFisDocNumber numbers(FisNo);
    db::JoinedTransaction transaction(Database());
    const QString number = numbers.GetUniqueNumber();
    const QDateTime now = QDateTime::currentDateTime(), moment = now.addMSecs(-now.time().msec());
    const int header = InsertHeader(number, moment);
    HoldMovements(Masraflar);
    CheckRemainingCosts();
    const std::vector<int> costs = InsertCosts(header);
    InsertShares(costs, moment);
    if (PostsToLedger())
        PostToLedger(GetEntegRefKey(number, DagitimId, moment, Tarih));
    Database().settleLostCommitBy([header] {
        return Database()
            .run("select 1 from tblhizmetmaliyetfismas where inckeyno = $1", {std::to_string(header)})
            ->rows();
    });
    transaction.commit();

    InckeyNo = header;
    FisNo = number;
    KayitTarihi = moment;
    for (size_t i = 0; i < costs.size(); i++)
        Masraflar[i].IncKeyNo = costs[i];
    if (OnAfterSave)
        OnAfterSave(*this);
}

// The row tells what it was posted under, whatever this object holds. When the object shows the voucher, only that one
// goes: another user may have cancelled it and saved his own under its number.
void TMaliyetFisMas::DeleteByFisNo(const QString& number)
{
    const std::string shown = std::to_string(number == FisNo ? InckeyNo : 0);
    db::JoinedTransaction transaction(Database());
    const auto movements = Database().run(
        "select array_agg(u.stharinckeyno) from hizmetmaliyetfismas f"
        " join tblhizmetmaliyetfistra m on m.masinckeyno = f.inckeyno"
        " join tblhizmetmaliyetstharfistra u on u.masinckeyno = m.inckeyno where f.fisno = $1",
        {number.toStdString()});
    HoldInvoices(std::string(movements->text(0, 0).value_or("{}")));
    const CachedRows voucher(Database().run(
        "with fis as (delete from hizmetmaliyetfismas where fisno = $1 and $2::int in (0, inckeyno)"
        "   returning inckeyno, dagitimid, tarih, d_yedek1),"
        " masraf as (delete from tblhizmetmaliyetfistra"
        "   where masinckeyno = (select inckeyno from fis) returning inckeyno),"
        " hareket as (delete from tblhizmetmaliyetstharfistra"
        "   where masinckeyno in (select inckeyno from masraf))"
        " select * from fis",
        {number.toStdString(), shown}));
    if (!voucher.Found())
        RaiseWarning(Msg(40201, "Cost voucher %1 was not found").arg(number));
    const QDateTime day = voucher.Date("TARIH");
    TakeBackLedger(GetEntegRefKey(number, voucher.Integer("DAGITIMID"), voucher.Date("D_YEDEK1"), day), number, day);
    Database().settleLostCommitBy([number] { return !FisNoExists(number); });
    transaction.commit();
}

void TMaliyetFisMas::Replace()
{
    const db::AppLock alone(Database(), LockOfVouchers());
    db::Transaction transaction(Database());
    DeleteByFisNo(FisNo);
    Save();
    transaction.commit();
}
