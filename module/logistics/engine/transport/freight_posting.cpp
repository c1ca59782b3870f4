/*
 * Splits the cost of a transport into one share per stock line and writes the shares as cost rows
 * for the stocks. PrepareData must come first: it checks the documents, reads the lines with a
 * weight for each, rounds the total and lets DistributeCost split it. Lines and shares meet by
 * position in FGiderKalemleri, which WriteStockCosts reads later. Missing documents, lines,
 * weights or accounts raise a warning during preparation, before a cost row is written.
 */
#include "module/logistics/engine/transport/freight_posting.h"
#include "module/core/accounting/cost_shares.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/ledger/own_texts.h"
#include "platform/base/errors.h"

using enum TDagitimTip;

// Any type other than etKasa gives the voucher posting.
std::unique_ptr<TNakliyeBaseEntegrasyon> TEntegrasyonFactory::GetEntegrasyonEngine(TEntegrasyonTip type)
{
    if (type == etKasa)
        return std::make_unique<TKasaEntegrasyon>();
    return std::make_unique<TDekontEntegrasyon>();
}

double TNakliyeBaseEntegrasyon::RoundAmount(long double amount) const
{
    return RoundToDecimals(amount, GetNDSVal()[ndstTutar]);
}

double TNakliyeBaseEntegrasyon::RoundForeign(long double amount) const
{
    return DovizTipi ? RoundToDecimals(amount, GetNDSVal()[ndstDovTutar]) : 0;
}

QString TNakliyeBaseEntegrasyon::GetKalemAciklama(const gider_kalemi& line) const
{
    return Msg(3330, "Freight") + " ( " + line.BelgeNo + " ) ";
}

QString TNakliyeBaseEntegrasyon::OwnText(uint8_t kind, const QString& text) const
{
    if (!HasOwnTexts())
        return text;
    // Built at the first call and kept, since WriteStockCosts comes here for every line. The
    // condition never holds, so the query can match no row.
    if (!AckQ) {
        AckQ = std::make_shared<TXQuery>();
        AckQ->RecSQL("Select * From TBLNAKLIYE Where 1 = 2");
    }
    return GetCariMuhAciklama(kind, *AckQ, text);
}

// ---- The goods and their shares

void TNakliyeBaseEntegrasyon::PrepareData()
{
    ReadDocuments();
    std::vector<double> weights = ReadMovements();
    // Rounded before it is split, so that the shares are parts of the very total that is posted:
    // 1000 over three equal lines gives 333.34, 333.33 and 333.33.
    Tutar = RoundAmount(Tutar);
    const std::vector<double> shares = DistributeCost(Tutar, weights, GetNDSVal()[ndstTutar]);
    // Weights that add up to zero end here, such as goods without a unit weight when the cost goes
    // by weight.
    if (shares.empty())
        RaiseWarning(Msg(3337, "There is nothing to distribute the cost by"));
    for (size_t i = 0; i < shares.size(); i++)
        FGiderKalemleri[i].Tutar = shares[i];
    if (!DovizTipi)
        return;
    DovizTutar = RoundForeign(DovizTutar);
    // The weights are the same but the rounding is separate, so a foreign share need not equal the
    // local share divided by the rate.
    const std::vector<double> foreign = DistributeCost(DovizTutar, weights, GetNDSVal()[ndstDovTutar]);
    for (size_t i = 0; i < foreign.size(); i++)
        FGiderKalemleri[i].dovtut = foreign[i];
}

void TNakliyeBaseEntegrasyon::ReadDocuments()
{
    // The left join keeps a link whose document is gone, as a row of nulls. That separates a
    // transport without links (no rows) from one whose documents are all missing (rows without a
    // number). The customer is part of the join because two customers may have documents of the
    // same number.
    const CachedRows documents(Database().run(Sql(R"(
        select d.fatirs_no, d.proje_kodu, d.pla_kodu
        from nakliyebelgelink l
            left join tblfatuirs d on d.sube_kodu = l.sube_kodu and d.ftirsip = any(k_stored_kinds(l.belgetipi))
                and d.fatirs_no = l.belgeno and coalesce(d.cari_kodu, '000000000000000') = l.cari_kod
        where l.nakliyeno = %1 order by l.belgetipi, l.belgeno, l.cari_kod, d.ftirsip)",
        FisNo)
                                                  .toStdString()));
    if (!documents.Found())
        RaiseWarning(Msg(3328, "The transport carries no documents"));
    // Each column is searched by itself, so the project and the salesperson may come from
    // different documents.
    const auto first = [&](const char* column) {
        QString value;
        for (int i = 0; i < documents.RowCount() && value.isEmpty(); i++)
            value = documents.Text(column, i).trimmed();
        return value;
    };
    if (first("FATIRS_NO").isEmpty())
        RaiseWarning(Msg(3327, "The documents of the transport were not found"));
    ProjeKodu = first("PROJE_KODU");
    PlasiyerKodu = first("PLA_KODU");
}

// The query has no grouping, so it yields one row if every line is delivered and none otherwise.
// Without lines bool_and is null, which also means purchases. Place 0 is ALIS_HESABI, place 4
// SATIS_DIGER_1.
int UsualExpenseAccount(const QString& transport)
{
    constexpr int ofPurchases = 0, ofDeliveries = 4;
    const CachedRows delivered(Database().run(
        Sql("select 1 from nakliyehareket where nakliyeno = %1 having bool_and(gitti)", transport).toStdString()));
    return delivered.Found() ? ofDeliveries : ofPurchases;
}

// Answers what the cost is distributed by.
std::vector<double> TNakliyeBaseEntegrasyon::ReadMovements()
{
    // A stock without an account still comes back, with an empty HESAP, so that the warning below
    // can name it. The full ordering keeps line numbers and leftover cents the same from one
    // posting to the next.
    const CachedRows rows(Database().run(Sql(R"(
        select h.stok_kodu, h.belgeno, h.maliyetsube, h.maliyetdepo, h.proje_kodu, h.s_yedek1, h.agirlik, h.gitti,
            h.miktar * coalesce(h.sthar_bf, 0) as tutar, a.%1 as hesap
        from nakliyehareket h
            left join tblstmuhdetay a on a.sube_kodu = %2 and a.muh_detaykod = h.muh_detaykodu
        where h.nakliyeno = %3 order by h.belgetipi, h.belgeno, h.cari_kod, h.sira, h.inckeyno)",
        SqlPiece{GiderHesapKolonlari.at(size_t(GelirGiderHesap))}, NeededSession().Branch(), FisNo)
                                             .toStdString()));
    if (!rows.Found())
        RaiseWarning(Msg(3334, "The documents of the transport have no stock lines"));
    FGiderKalemleri.clear();
    std::vector<double> weights;
    QStringList withoutAccount;
    for (int i = 0; i < rows.RowCount(); i++) {
        const gider_kalemi& line = FGiderKalemleri.emplace_back(gider_kalemi{.kod = rows.Text("HESAP", i).trimmed(),
            .referans = rows.Text("S_YEDEK1", i),
            .proje_kodu = rows.Text("PROJE_KODU", i),
            .miktar = rows.Float("AGIRLIK", i),
            .StokKodu = rows.Text("STOK_KODU", i),
            .BelgeNo = rows.Text("BELGENO", i),
            .SubeKodu = rows.Integer("MALIYETSUBE", i),
            .DepoKodu = rows.Integer("MALIYETDEPO", i),
            .Gitti = rows.Text("GITTI", i) == u"t"});
        if (line.kod.isEmpty() && !withoutAccount.contains(line.StokKodu))
            withoutAccount += line.StokKodu;
        // dtAdet counts lines, not pieces: 10 lamps and 20 chairs on two lines pay the same.
        weights.push_back(DagitimTip == dtAdet ? 1 : DagitimTip == dtMiktar ? line.miktar : rows.Float("TUTAR", i));
    }
    if (!withoutAccount.isEmpty())
        RaiseWarning(Msg(3255, "Stocks without an expense account:") + ' ' + withoutAccount.join(", "));
    return weights;
}

// ---- What the freight adds to the cost of the stocks

void TNakliyeBaseEntegrasyon::WriteStockCosts() const
{
    const SqlPiece common{Sql("%1,%2,'E',%3", FisNo, Tarih, DovizTipi)};
    const int branch = NeededSession().Branch();
    QStringList rows;
    // The row belongs to the branch that has the goods. I_YEDEK8 names the posting branch only
    // where that is another one, which tells the row from that branch's own transport of the same
    // number. The amount fills both STHAR_NF and STHAR_BF.
    for (const gider_kalemi& line : FGiderKalemleri)
        rows += Sql("%1,%2,%3,%4,%5,%6,%6,%7,%8,%9", line.SubeKodu,
            line.SubeKodu == branch ? SqlPiece{"null"} : SqlPiece{QString::number(branch)}, common,
            line.Gitti ? 'C' : 'G', line.StokKodu, line.Tutar, line.dovtut, line.DepoKodu,
            OwnText(128, "Nakliye Maliyeti(" + line.BelgeNo + ')').left(35));
    Database().run(
        Sql("insert into tblsthar (sube_kodu, i_yedek8, fisno, sthar_tarih, sthar_htur, sthar_dovtip,"
            " sthar_gckod, stok_kodu, sthar_nf, sthar_bf, sthar_dovfiat, depo_kodu, sthar_aciklama) values (%1)",
            SqlPiece{rows.join("),(")})
            .toStdString());
}
