/*
 * Keeps a second voucher beside that of a purchase invoice, which takes back what posted waybills
 * had entered for the goods that the invoice now holds. BalancePostedGoods is the way in: for an
 * invoice it works that voucher out anew, and for a waybill it does so for the invoices that hold
 * its goods. Vouchers are read as signed lines, summed by place, and replaced where the result
 * differs from what stands. For deletions, TShrunkPostings works out what remains of the waybills'
 * vouchers while the document can still be read, and posts it in a later step.
 */
#include "module/invoice/document/links/posted_waybills.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/invoice/posting/posting_key.h"

bool IsPostedWaybill(const TUstBilgiler& header) { return header.FtIrSip == afAIrs && header.Yedek == 'F'; }

// The "W" sets this voucher apart from the one under PostingKey(header), so that it can be
// replaced while the invoice's own stays.
QString PostedGoodsKey(const TUstBilgiler& invoice) { return PostingKey(invoice, invoice.Cari.Kod, "W"); }

static QString WaybillKey(const TGnlFat& document, const QString& waybill)  // of its partner
{
    // A copy, so that the caller's document keeps its own kind and number; the partner comes along
    // with the header.
    TUstBilgiler header = document.Ust;
    header.FtIrSip = afAIrs;
    header.FatIrs_No = waybill;
    return PostingKey(header);
}

// ---- Lines of vouchers: debits above 0, in the foreign currency as well

static std::vector<Enteg_rec> LinesOfVoucher(const QString& key, int branch)
{
    // The waiting table answers only when no line with this key stands in the ledger, or a voucher
    // would count twice. Ledger amounts get their sign here from BA; those of the waiting table
    // are taken with the sign they have.
    const CachedRows rows(Database().run(Bind(
        "select f.hes_kod as account, f.tarih, f.aciklama, f.ref_kod, f.proje_kodu, f.doviztip, f.doviztut, case f.ba "
        "when '1' then f.tutar else -f.tutar end as amount, f.evraktarihi, e.belge_no, e.tarih as belge_tarih from "
        "tblmuhfis f left join tblmuhfisek e on e.muhyil_kodu=f.yil_kodu and e.muhay_kodu=f.ay_kodu and "
        "e.muhfisno=f.fisno and e.muhsira=f.sira and e.sube_kodu=f.sube_kodu where f.entegrefkey=%1 and "
        "f.sube_kodu=%2 and %3 union all select heskod, tarih, aciklama, muhrefkod, proje_kodu, doviztipi, "
        "abs(dovtut), tutar, evraktarihi, belge_no, belge_tarih from tblmuhagec w where entegrefkey=%1 and "
        "sube_kodu=%2 and %4 and not exists (select from tblmuhfis f where f.entegrefkey=%1 and %3)",
        key, branch, StandsInLedger("f"), StandsAmongWaiting("w"))));
    std::vector<Enteg_rec> lines(size_t(rows.RowCount()));
    for (int row = 0; row < rows.RowCount(); row++) {
        Enteg_rec& line = lines[size_t(row)];
        line.Kod = rows.Text("account", row);
        line.Tarih = rows.Date("tarih", row);
        line.Aciklama = rows.Text("aciklama", row);
        line.MuhRefKod = rows.Text("ref_kod", row);
        line.proje_kodu = rows.Text("proje_kodu", row);
        line.Doviz_Tipi = uint8_t(rows.Integer("doviztip", row));
        line.Tutar = rows.Float("amount", row);
        // The currency amount takes the sign of the main one: a credit of 100 with 5 in currency
        // becomes -100 and -5, so both can be summed alike.
        line.DovTut = std::copysign(rows.Float("doviztut", row), line.Tutar);
        line.EvrakTarihi = rows.Date("evraktarihi", row);
        line.Belge_No = rows.Text("belge_no", row);
        line.Belge_Tarih = rows.Date("belge_tarih", row);
    }
    return lines;
}

// Account, reference code and project together make the place by which lines are matched and
// summed.
static bool SamePlace(const Enteg_rec& one, const Enteg_rec& other)
{
    return one.Kod == other.Kod && one.MuhRefKod == other.MuhRefKod && one.proje_kodu == other.proje_kodu;
}

// Answers the first line at that place, or null. The pointer leads into the vector and holds until
// that grows.
static Enteg_rec* Find(std::vector<Enteg_rec>& lines, const Enteg_rec& place)
{
    const auto found = std::ranges::find_if(lines, [&](const Enteg_rec& line) { return SamePlace(line, place); });
    return found == lines.end() ? nullptr : &*found;
}

// Sums by place into "sums"; a sign of -1 takes the lines off. A place that is not there yet
// starts at zero with the other fields of the line, so taking 100 off an empty list leaves -100.
// Places that come to zero stay in the list, and callers drop them after rounding. The two lists
// must not be the same one, as "sums" may grow during the loop.
static void Add(std::vector<Enteg_rec>& sums, const std::vector<Enteg_rec>& lines, int sign = 1)
{
    for (const Enteg_rec& line : lines) {
        Enteg_rec* sum = Find(sums, line);
        if (!sum) {
            sum = &sums.emplace_back(line);
            sum->Tutar = sum->DovTut = 0;
        }
        sum->Tutar += sign * line.Tutar;
        sum->DovTut += sign * line.DovTut;
    }
}

// The former key is dealt with before new lines are added, also when both keys are the same.
// Without lines nothing new is posted under "key". The lines come by value because they are
// completed here.
static void ReplaceVoucher(const QString& former, const QString& key, std::vector<Enteg_rec> lines, int branch)
{
    const auto provider = createARProvider({.LinesFollow = !lines.empty()});
    provider->ProcessOldRecord(former);
    for (Enteg_rec& line : lines) {
        line.MGecDK = "DD";
        line.EntegrefKey = key;
        line.Belge_Tipi = "Fatura";
        line.Kull_Id = int16_t(NeededSession().User());
        line.KayitTipi = 1;
        line.yontem = 'E';
        // Undoes the sign that LinesOfVoucher has set: from here on Tutar alone tells debit from
        // credit.
        line.DovTut = std::abs(line.DovTut);
        provider->AddToAccList(line);
    }
    if (!lines.empty())
        provider->ProcessNewRecord(QString::number(branch));
    provider->Finish();
}

// ---- What a waybill has posted, and who holds its goods

namespace {
// Shares the voucher of one waybill among those who hold its goods. It keeps a reference to the
// document, which must outlive it, and "voucher" is loaded by "key", which therefore has to be
// declared first.
class TPostedWaybill {
public:
    TPostedWaybill(const TGnlFat& document, const QString& number);
    // Of the voucher, what was posted for the goods that this invoice holds; without a number: that nobody holds
    std::vector<Enteg_rec> PartOf(const QString& invoice) const;
    const QString key;
    const std::vector<Enteg_rec> voucher;

private:
    void ReadGoods(const QString& number);
    void GiveRest(const QString& number);
    struct TGoods {
        QString invoice;
        Enteg_rec place;
    };
    const TGnlFat& partner;
    std::vector<TGoods> goods;  // by invoice; open ones are the last
};
}

TPostedWaybill::TPostedWaybill(const TGnlFat& document, const QString& number)
    : key(WaybillKey(document, number)), voucher(LinesOfVoucher(key, document.FSube_Kodu)), partner(document)
{
    if (voucher.empty())
        return;
    ReadGoods(number);
    GiveRest(number);
    // PartOf relies on this order: the goods of one invoice stand together, and what comes before
    // them is the same on each call, so the shares of several invoices follow one another along a
    // voucher line.
    std::ranges::stable_sort(
        goods, {}, [](const TGoods& each) { return std::pair(each.invoice.isEmpty(), each.invoice); });
}

void TPostedWaybill::ReadGoods(const QString& number)
{
    TGnlFat waybill(nullptr, GetFatParam(afAIrs), afAIrs, false, nullptr, partner.FSube_Kodu);
    if (!waybill.BulVeGetir(afAIrs, number, partner.Ust.Cari.Kod, true, false, false))
        return;
    // Rows of the first kind are still the waybill's own and count as held by nobody. Those of the
    // other two were set aside, and name in Irsaliyeno the invoice that holds them.
    for (const TAltFat kind : {afAIrs, afSAIrs, afSPAIrs}) {
        waybill.Ust.FtIrSip = kind;
        if (!waybill.KalemleriGetir(false))
            continue;
        waybill.FGnlKalemler.KalemBackUp();
        const std::vector<Enteg_rec> places = waybill.Ledger.PlacesOfGoods();
        // Places and lines are matched by index, so both must keep the same order and number.
        for (size_t i = 0; i < places.size(); i++)
            goods.emplace_back(
                kind == afAIrs ? QString() : QString(waybill.FGnlKalemler.GetKalem(int(i))->Irsaliyeno), places[i]);
    }
}

// An invoice that keeps no waybills has what the others left.
void TPostedWaybill::GiveRest(const QString& number)
{
    // Looks for a linked invoice, made of posted waybills, for which no row of this one was set
    // aside. Without such a link the goods stay as ReadGoods found them.
    const CachedRows invoice(Database().run(
        Sql("select hedef_belge_no from tblbelgebaglanti l join tblfatuirs i on i.sube_kodu=%1 and i.ftirsip='2' and "
            "i.fatirs_no=hedef_belge_no and i.cari_kodu=hedef_carikodu and i.yedek='F' where hedef_belge_tipi=2 and "
            "kaynak_belge_tipi=4 and kaynak_belge_no=%2 and kaynak_carikodu=%3 and not exists (select from tblsthar "
            "where sube_kodu=%1 and sthar_ftirsip in ('B','F') and fisno=%2 and sthar_aciklama=%3 and "
            "irsaliye_no=hedef_belge_no)",
            int(partner.FSube_Kodu), number, partner.Ust.Cari.Kod)
            .toStdString()));
    if (!invoice.Found())
        return;
    // Needs the result of ReadGoods: of a debit of 1000, where other goods account for 300, the
    // invoice gets 700. Credits and places that have been used up are not above zero and are
    // passed over.
    std::vector<Enteg_rec> rest = voucher;
    for (const TGoods& each : goods)
        Add(rest, {each.place}, -1);
    for (const Enteg_rec& place : rest)
        if (place.Tutar > 0)
            goods.emplace_back(invoice.Text("hedef_belge_no"), place);
}

// Each line of the voucher is shared by the goods whose account it has. Cards may have got others since: their goods
// share the lines that no card leads to any more.
std::vector<Enteg_rec> TPostedWaybill::PartOf(const QString& invoice) const
{
    struct TShare {
        long double before = 0, taken = 0, whole = 0;
        double Of(double amount, int decimals) const
        {
            return whole > 0 ? ShareOf(amount, before, taken, whole, decimals) : 0;
        }
    };
    // Say the voucher has debits of 1000 on A and 500 on B, and a credit of 1500. If the invoice
    // holds goods worth 400 of the 1000 on A and none on B, its part is 400 on A, 0 on B and -400
    // on the credit side.
    std::vector<Enteg_rec> part = voucher;
    std::vector<TShare> shares(part.size() + 1);  // the last: of goods without a line
    TShare all;
    const auto share = [&](const Enteg_rec& place) -> TShare& {
        const Enteg_rec* line = Find(part, place);
        return shares[line ? size_t(line - part.data()) : part.size()];
    };
    bool passed = false;
    // For each place and for the whole, this sums what lies before the goods of the invoice, what
    // it takes, and the total. Goods after its own add to the total alone.
    for (const TGoods& each : goods) {
        const bool taken = each.invoice == invoice;
        passed |= taken;
        for (TShare* sum : {&share(each.place), &all}) {
            sum->whole += each.place.Tutar;
            if (taken || !passed)
                (taken ? sum->taken : sum->before) += each.place.Tutar;
        }
    }
    const TShare& moved = shares.back().whole > 0 ? shares.back() : all;
    long double left = 0;
    for (size_t i = 0; i < part.size(); i++) {
        // Credits follow the share in all goods, since goods lead to debit places. A debit without
        // goods of its own follows the goods that found no line, or all goods if there are none of
        // those.
        const TShare& its = part[i].Tutar < 0 ? all : shares[i].whole > 0 ? shares[i] : moved;
        part[i].Tutar = its.Of(part[i].Tutar, partner.NDSVal[ndstTutar]);
        part[i].DovTut = its.Of(part[i].DovTut, partner.NDSVal[ndstDovTutar]);
        left -= part[i].Tutar;
    }
    // Each line is rounded by itself, so the part may miss zero by a little. The line with the
    // lowest amount in the voucher, its largest credit, takes the difference: 33.33 and 33.33
    // against -66.67 leave 0.01, and the credit becomes -66.66.
    Enteg_rec& waits = part[size_t(std::ranges::min_element(voucher, {}, &Enteg_rec::Tutar) - voucher.begin())];
    waits.Tutar = RoundToDecimals(waits.Tutar + left, partner.NDSVal[ndstTutar]);
    return part;
}

// Those whose goods a document has. An invoice that was made of posted ones may have kept none of their lines.
static std::vector<TPostedWaybill> PostedWaybills(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    std::vector<TPostedWaybill> waybills;
    // A waybill stands for itself, whoever holds its goods.
    if (u.FtIrSip == afAIrs) {
        waybills.emplace_back(document, u.FatIrs_No);
        return waybills;
    }
    // Rows that were set aside lead to waybills whose header is marked as posted. Links count as
    // well when the invoice itself has that mark. The union drops duplicates: a waybill found both
    // ways would otherwise be taken back twice.
    const CachedRows numbers(Database().run(Bind(
        "select distinct fisno from tblsthar l where sube_kodu=%1 and sthar_aciklama=%2 and sthar_ftirsip in "
        "('B','F') and irsaliye_no=%3 and exists (select from tblfatuirs h where h.sube_kodu=l.sube_kodu and "
        "h.ftirsip=l.sthar_ftirsip and h.fatirs_no=l.fisno and h.cari_kodu=l.sthar_aciklama and h.yedek='F') union "
        "select kaynak_belge_no from tblbelgebaglanti where %4 and hedef_belge_no=%3 and hedef_carikodu=%2 and "
        "hedef_belge_tipi=2 and kaynak_belge_tipi=4 order by 1",
        int(document.FSube_Kodu), u.Cari.Kod, u.FatIrs_No, SqlPiece{u.Yedek == 'F' ? "true" : "false"})));
    for (int row = 0; row < numbers.RowCount(); row++)
        waybills.emplace_back(document, numbers.Text("fisno", row));
    return waybills;
}

// ---- The voucher beside that of an invoice

// The invoice of posted waybills has its goods on the account where they waited. They go from there to their own.
static std::vector<Enteg_rec> FromWhereTheyWaited(const TGnlFat& invoice)
{
    QString account = invoice.Ust.AlisIrsKarsiKod;
    FormatAccountCode(account);
    std::vector<Enteg_rec> waited = LinesOfVoucher(PostingKey(invoice.Ust), invoice.FSube_Kodu), places;
    // What is wanted is the debit on the waiting account in the invoice's own voucher; its other
    // lines are left alone.
    std::erase_if(waited, [&](const Enteg_rec& line) { return line.Kod != account || line.Tutar <= 0; });
    TGnlFat bought(nullptr, GetFatParam(afAFat), afAFat, false, nullptr, invoice.FSube_Kodu);
    if (waited.empty() || !bought.BulVeGetir(afAFat, invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod, true, false, false)
        || !bought.KalemleriGetir(false))
        return {};
    bought.FGnlKalemler.KalemBackUp();
    Add(places, bought.Ledger.PlacesOfGoods());
    long double whole = 0, before = 0;
    for (const Enteg_rec& place : places)
        whole += place.Tutar;
    std::vector<Enteg_rec> moved;
    // The waiting amount is divided by the worth of the goods at each place: 900 over goods of 600
    // and 300 gives debits of 600 and 300, and the step after the loop sets -900 against them on
    // the waiting account.
    for (const Enteg_rec& place : places) {
        Enteg_rec line = waited.front();
        line.Kod = place.Kod;
        line.MuhRefKod = place.MuhRefKod;
        line.proje_kodu = place.proje_kodu;
        line.Tutar = ShareOf(waited.front().Tutar, before, place.Tutar, whole, invoice.NDSVal[ndstTutar]);
        line.DovTut = ShareOf(waited.front().DovTut, before, place.Tutar, whole, invoice.NDSVal[ndstDovTutar]);
        before += place.Tutar;
        moved.push_back(line);
    }
    Add(moved, {waited.front()}, -1);
    return moved;
}

// Makes two vouchers comparable whatever the order of their lines. Account, day and amount count,
// and amounts must be equal to the last digit, so the caller rounds its own before.
static std::vector<std::tuple<QString, QDate, double>> Amounts(const std::vector<Enteg_rec>& lines)
{
    std::vector<std::tuple<QString, QDate, double>> amounts;
    for (const Enteg_rec& line : lines)
        amounts.emplace_back(line.Kod, line.Tarih.date(), line.Tutar);
    std::ranges::sort(amounts);
    return amounts;
}

static void TakeBackPostedGoods(const TGnlFat& invoice)
{
    const TUstBilgiler& u = invoice.Ust;
    std::vector<Enteg_rec> lines;
    // When there are no posted waybills, or the query for the invoice's own posting says no,
    // "lines" stays empty. The function still goes on, because a voucher from an earlier save may
    // have to go.
    if (const std::vector<TPostedWaybill> waybills = PostedWaybills(invoice);
        !waybills.empty() && Ask(PostedQuestion(PostingKey(u)))) {
        if (u.Yedek == 'F')
            Add(lines, FromWhereTheyWaited(invoice));
        // Taken off with -1, the part is turned round: a waybill's 400 on debit and -400 on credit
        // become -400 and 400.
        for (const TPostedWaybill& waybill : waybills)
            Add(lines, waybill.PartOf(u.FatIrs_No), -1);
    }
    std::erase_if(lines, [&](Enteg_rec& line) {
        line.Tutar = RoundToDecimals(line.Tutar, invoice.NDSVal[ndstTutar]);
        // The date of posting goes first, and the day of the invoice stands in where that is not
        // set.
        line.Tarih = IsZeroDate(u.Entegre_Trh) ? u.Tarih : u.Entegre_Trh;
        line.EvrakTarihi = line.Belge_Tarih = u.Tarih;
        line.Belge_No = u.Gib_Fatirs_No.isEmpty() ? QString(u.FatIrs_No) : QString(u.Gib_Fatirs_No);
        return line.Tutar == 0;
    });
    // After a change of number the old voucher still stands under the key of the former header, so
    // that is the one to compare and replace.
    const QString key = PostedGoodsKey(u),
                  former = invoice.EskiUst.FatIrs_No.isEmpty() ? key : PostedGoodsKey(invoice.EskiUst);
    const std::vector<Enteg_rec> standing = LinesOfVoucher(former, invoice.FSube_Kodu);
    // An unchanged voucher is not written again. A new key forces it even with equal amounts,
    // unless there is nothing to post.
    if (Amounts(standing) != Amounts(lines) || (former != key && !lines.empty()))
        ReplaceVoucher(former, key, lines, invoice.FSube_Kodu);
}

// What they took of the waybill has another worth by now, or its posting is gone.
static void FollowWaybill(const TGnlFat& waybill)
{
    // Each invoice is loaded from storage and balanced as if it had been saved itself; one that is
    // not found is passed over. The call back into BalancePostedGoods ends there, as an invoice
    // does not lead on to waybills.
    for (const QString& number : InvoicesHolding({waybill.Ust.FatIrs_No}, waybill)) {
        TGnlFat invoice(waybill.FHata, GetFatParam(afAFat), afAFat, false, nullptr, waybill.FSube_Kodu);
        if (invoice.BulVeGetir(afAFat, number, waybill.Ust.Cari.Kod, true, false, false))
            BalancePostedGoods(invoice);
    }
}

// Other kinds of documents change nothing. The flag lets a waybill through that lacks the mark
// 'F', so that its invoices can follow when its posting is gone.
void BalancePostedGoods(const TGnlFat& document)
{
    if (document.FAltFat == afAFat)
        TakeBackPostedGoods(document);
    else if (document.FAltFat == afAIrs && (document.Ust.Yedek == 'F' || document.Flagler.contains(fgAlisIrsMuh)))
        FollowWaybill(document);
}

// ---- What stays when a document is deleted

TShrunkPostings::TShrunkPostings(const TGnlFat& deleted) : branch(deleted.FSube_Kodu)
{
    // An empty holder means the goods that nobody holds: with a waybill its open goods go, while
    // those that invoices have taken keep their part of the voucher.
    const QString holder = deleted.Ust.FtIrSip == afAIrs ? QString() : QString(deleted.Ust.FatIrs_No);
    for (const TPostedWaybill& waybill : PostedWaybills(deleted)) {
        std::vector<Enteg_rec> lines = waybill.voucher;
        // Of a voucher of 1000 against -1000, from which the deleted invoice held 400, 600 against
        // -600 stays.
        Add(lines, waybill.PartOf(holder), -1);
        std::erase_if(lines, [&](Enteg_rec& line) {
            return (line.Tutar = RoundToDecimals(line.Tutar, deleted.NDSVal[ndstTutar])) == 0;
        });
        // A voucher of which nothing remains is not kept here, so Post does not touch it.
        if (!lines.empty())
            vouchers.emplace_back(waybill.key, lines);
    }
}

void TShrunkPostings::Post() const
{
    // Works from the copies made at construction and reads nothing of the deleted document. The
    // key stays the same, so the smaller voucher takes the place of the full one.
    for (const auto& [key, lines] : vouchers)
        ReplaceVoucher(key, key, lines, branch);
}
