#include "module/invoice/document/links/posted_waybills.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/invoice/posting/posting_key.h"

QString PostedGoodsKey(const TUstBilgiler& invoice) { return PostingKey(invoice, invoice.Cari.Kod, "W"); }

// Waybills in the ledger, and the part of their worth that a document has: an invoice of what it bills, a waybill of
// itself, beside what invoices have taken.
static CachedRows PostedWaybills(const TGnlFat& document, const SqlPiece& condition)
{
    const TUstBilgiler& u = document.Ust;
    const SqlPiece own{u.FtIrSip == afAIrs ? Sql("sthar_ftirsip='4' and fisno=%1", u.FatIrs_No)
                                           : Sql("sthar_ftirsip in ('B','F') and irsaliye_no=%1", u.FatIrs_No)};
    return CachedRows(Database().run(
        Sql("select fisno, sum(worth) filter (where %3)/nullif(sum(worth),0) as part from (select *, sthar_nf*case "
            "when sthar_ftirsip='4' then %4 else coalesce(f_yedek3,0) end as worth from tblsthar where sube_kodu=%1 "
            "and sthar_aciklama=%2 and sthar_ftirsip in ('4','B','F') and coalesce(l_yedek9,0)<=0 and fisno in "
            "(select fisno from tblsthar w where sube_kodu=%1 and sthar_aciklama=%2 and %3 and exists (select from "
            "tblfatuirs h where h.sube_kodu=w.sube_kodu and h.ftirsip=w.sthar_ftirsip and h.fatirs_no=w.fisno and "
            "h.cari_kodu=w.sthar_aciklama and h.yedek='F'))) l where %5 group by fisno order by fisno",
            int(document.FSube_Kodu), u.Cari.Kod, own, SqlPiece{kPiecesOfRow}, condition)
            .toStdString()));
}

static QString WaybillKey(const TGnlFat& document, const QString& waybill)  // of its partner
{
    TUstBilgiler header = document.Ust;
    header.FtIrSip = afAIrs;
    header.FatIrs_No = waybill;
    return PostingKey(header);
}

static std::vector<Enteg_rec> LinesOfVoucher(const QString& key, int branch)
{
    const CachedRows rows(Database().run(Sql(
        "select f.hes_kod as account, f.tarih, f.aciklama, f.ref_kod, f.proje_kodu, f.doviztip, f.doviztut, case f.ba "
        "when '1' then f.tutar else -f.tutar end as amount, f.evraktarihi, e.belge_no, e.tarih as belge_tarih from "
        "tblmuhfis f left join tblmuhfisek e on e.muhyil_kodu=f.yil_kodu and e.muhay_kodu=f.ay_kodu and "
        "e.muhfisno=f.fisno and e.muhsira=f.sira and e.sube_kodu=f.sube_kodu where f.entegrefkey=%1 and "
        "f.sube_kodu=%2 and %3 union all select heskod, tarih, aciklama, muhrefkod, proje_kodu, doviztipi, "
        "abs(dovtut), tutar, evraktarihi, belge_no, belge_tarih from tblmuhagec w where entegrefkey=%1 and "
        "sube_kodu=%2 and %4 and not exists (select from tblmuhfis where entegrefkey=%1)",
        key, branch, StandsInLedger("f"), StandsAmongWaiting("w"))
                                             .toStdString()));
    std::vector<Enteg_rec> lines(size_t(rows.RowCount()));
    for (int row = 0; row < rows.RowCount(); row++) {
        Enteg_rec& line = lines[size_t(row)];
        line.Kod = rows.Text("account", row);
        line.Tarih = rows.Date("tarih", row);
        line.Aciklama = rows.Text("aciklama", row);
        line.MuhRefKod = rows.Text("ref_kod", row);
        line.proje_kodu = rows.Text("proje_kodu", row);
        line.Doviz_Tipi = uint8_t(rows.Integer("doviztip", row));
        line.DovTut = rows.Float("doviztut", row);
        line.Tutar = rows.Float("amount", row);
        line.EvrakTarihi = rows.Date("evraktarihi", row);
        line.Belge_No = rows.Text("belge_no", row);
        line.Belge_Tarih = rows.Date("belge_tarih", row);
    }
    return lines;
}

static std::vector<Enteg_rec> PartOfVoucher(const TGnlFat& document, const QString& key, double part)
{
    std::vector<Enteg_rec> lines = LinesOfVoucher(key, document.FSube_Kodu);
    long double left = 0;  // by rounding
    for (Enteg_rec& line : lines) {
        line.MGecDK = "DD";
        line.EntegrefKey = key;
        line.Belge_Tipi = "Fatura";
        line.Kull_Id = int16_t(NeededSession().User());
        line.KayitTipi = 1;
        line.yontem = 'E';
        line.DovTut *= std::abs(part);
        line.Tutar = RoundToDecimals(line.Tutar * part, document.NDSVal[ndstTutar]);
        left -= line.Tutar;
    }
    if (!lines.empty())
        lines.front().Tutar = RoundToDecimals(lines.front().Tutar + left, document.NDSVal[ndstTutar]);
    return lines;
}

static std::vector<Enteg_rec> OppositeLines(const TGnlFat& invoice, const QString& waybill, double part)
{
    const TUstBilgiler& u = invoice.Ust;
    std::vector<Enteg_rec> lines = PartOfVoucher(invoice, WaybillKey(invoice, waybill), -part);
    for (Enteg_rec& line : lines) {
        line.EntegrefKey = PostedGoodsKey(u);
        line.Tarih = IsZeroDate(u.Entegre_Trh) ? u.Tarih : u.Entegre_Trh;
        line.EvrakTarihi = line.Belge_Tarih = u.Tarih;
        line.Belge_No = u.Gib_Fatirs_No.isEmpty() ? QString(u.FatIrs_No) : QString(u.Gib_Fatirs_No);
    }
    return lines;
}

static void ReplaceVoucher(const QString& former, const std::vector<Enteg_rec>& lines, int branch)
{
    const auto provider = createARProvider({.LinesFollow = !lines.empty()});
    provider->ProcessOldRecord(former);
    for (const Enteg_rec& line : lines)
        provider->AddToAccList(line);
    if (!lines.empty())
        provider->ProcessNewRecord(QString::number(branch));
    provider->Finish();
}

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
    std::vector<Enteg_rec> lines;
    if (invoice.Ust.Yedek != 'F') {
        const CachedRows waybills = PostedWaybills(invoice, IsPosted(QuotedSQLStr(PostingKey(invoice.Ust)).toUtf8()));
        for (int row = 0; row < waybills.RowCount(); row++)
            std::ranges::move(OppositeLines(invoice, waybills.Text("fisno", row), waybills.Float("part", row)),
                std::back_inserter(lines));
    }
    const QString key = PostedGoodsKey(invoice.Ust),
                  former = invoice.EskiUst.FatIrs_No.isEmpty() ? key : PostedGoodsKey(invoice.EskiUst);
    const std::vector<Enteg_rec> standing = LinesOfVoucher(former, invoice.FSube_Kodu);
    if (Amounts(standing) == Amounts(lines) && (former == key || lines.empty()))
        return;
    ReplaceVoucher(former, lines, invoice.FSube_Kodu);
}

// What they took of the waybill has another worth by now, or its posting is gone.
static void FollowWaybill(const TGnlFat& waybill)
{
    const TUstBilgiler& u = waybill.Ust;
    const CachedRows invoices(Database().run(
        Sql("select distinct irsaliye_no from tblsthar where sube_kodu=%1 and sthar_aciklama=%2 and "
            "sthar_ftirsip in ('B','F') and fisno=%3 order by 1",
            int(waybill.FSube_Kodu), u.Cari.Kod, u.FatIrs_No)
            .toStdString()));
    for (int row = 0; row < invoices.RowCount(); row++) {
        TGnlFat invoice(waybill.FHata, GetFatParam(afAFat), afAFat, false, nullptr, waybill.FSube_Kodu);
        if (invoice.BulVeGetir(afAFat, invoices.Text("irsaliye_no", row), u.Cari.Kod, true, false, false))
            BalancePostedGoods(invoice);
    }
}

void BalancePostedGoods(const TGnlFat& document)
{
    if (document.FAltFat == afAFat)
        TakeBackPostedGoods(document);
    else if (document.FAltFat == afAIrs && (document.Ust.Yedek == 'F' || document.Flagler.contains(fgAlisIrsMuh)))
        FollowWaybill(document);
}

TShrunkPostings::TShrunkPostings(const TGnlFat& deleted) : branch(deleted.FSube_Kodu)
{
    const CachedRows waybills = PostedWaybills(deleted, {"true"});
    for (int row = 0; row < waybills.RowCount(); row++)
        if (const double part = waybills.Float("part", row); part < 1) {
            const QString key = WaybillKey(deleted, waybills.Text("fisno", row));
            vouchers.emplace_back(key, PartOfVoucher(deleted, key, 1 - part));
        }
}

void TShrunkPostings::Post() const
{
    for (const auto& [key, lines] : vouchers)
        ReplaceVoucher(key, lines, branch);
}
