/*
 * Reads from the database what a cost voucher is made of: expenses with an amount left to spread,
 * goods movements that can bear it, the vouchers of an invoice, and a stored voucher as a whole.
 * The lists are filled row by row through THizmetStharReader. A stored voucher takes two queries,
 * first the header with its costs, then the shares, which are hung on the costs already read. Both
 * are sorted by the key of the cost, and both must see the same state of the data.
 */
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/data/dataset/xquery.h"
#include "platform/database/snapshot.h"

// The brackets keep an Or within the filter from loosening the conditions before it: A Or B
// becomes And (A Or B). A blank filter adds nothing.
static SqlPiece AndFilter(const SqlPiece& filter)
{
    return {filter.text.trimmed().isEmpty() ? QString() : " And (" + filter.text + ")"};
}

std::vector<TMaliyetFisTra> DagitilabilirMasraflar(TMaliyetDagitimAnahtarTipi kind, const SqlPiece& filter)
{
    // The view is picked by the number of kind, so MasrafGorunumu must keep the order of the enum.
    // The rest is rounded before it is compared: with 2 decimals, a rest of 0.004 counts as 0 and
    // the expense is not offered.
    TXQuery rows;
    // The server subtracts exactly: 100.01 - 60 leaves no trifle that could never be spread.
    rows.RecSQL(Sql("Select %1, M.DAGITILANMASRAF, Round(M.KALANMASRAF, %4) KALAN From %2 M"
                    " Where Round(M.KALANMASRAF, %4) > 0%3"
                    " Order By M.FATUIRS_TARIH Desc, M.STHAR_INCKEYNO Desc",
        SqlPiece{THizmetStharReader::Columns("M", "")}, SqlPiece{MasrafGorunumu[kind]}, AndFilter(filter),
        GetNDSVal()[ndstTutar]));
    const THizmetStharReader reader(rows);
    std::vector<TMaliyetFisTra> costs;
    for (; !rows.Eof(); rows.Next()) {
        TMaliyetFisTra& cost = costs.emplace_back();
        reader.ReadInto(cost.HizmetSthar);
        cost.StharIncKeyNo = cost.HizmetSthar.StharIncKeyNo;
        cost.DagitilanMasraf = rows.FieldByName("DAGITILANMASRAF").AsFloat();
        cost.Tutar = rows.FieldByName("KALAN").AsFloat();
    }
    return costs;
}

std::vector<TMaliyetFisSthar> DagitimHareketleri(const SqlPiece& filter)
{
    TXQuery rows;
    // The condition 1 = 1 is there because AndFilter begins with And and needs something to
    // follow.
    rows.RecSQL(Sql("Select %1 From HIZMETSTHAR H Where 1 = 1%2 Order By H.FATUIRS_TARIH Desc, H.STHAR_INCKEYNO Desc",
        SqlPiece{THizmetStharReader::Columns("H", "")}, AndFilter(filter)));
    const THizmetStharReader reader(rows);
    std::vector<TMaliyetFisSthar> movements;
    movements.reserve(size_t(rows.RowCount()));
    for (; !rows.Eof(); rows.Next()) {
        TMaliyetFisSthar& movement = movements.emplace_back();
        reader.ReadInto(movement.HizmetSthar);
        movement.StharIncKeyNo = movement.HizmetSthar.StharIncKeyNo;
    }
    return movements;
}

std::vector<TDagitimFisi> BelgeyeAitDagitimFisleri(const QString& invoice, TAltFat kind, const QString& customer)
{
    // A voucher that spreads two lines of the invoice would come twice without Distinct. Number,
    // kind and customer identify the invoice together.
    TXQuery rows;
    rows.RecSQL(Sql("Select Distinct F.FISNO, F.TARIH From HIZMETMALIYETFISMAS F"
                    " Join HIZMETMALIYETFISTRA M On M.MASINCKEYNO = F.INCKEYNO"
                    " Join HIZMETMASRAFSTHAR S On S.STHAR_INCKEYNO = M.STHARINCKEYNO"
                    " Where S.FATUIRS_FTIRSIP = %1 And S.FATUIRS_FATIRS_NO = %2 And S.FATUIRS_CARI_KODU = %3"
                    " Order By F.FISNO",
        AltFatKod[kind], invoice, customer));
    std::vector<TDagitimFisi> vouchers;
    for (; !rows.Eof(); rows.Next())
        vouchers.push_back({rows.FieldByName("FISNO").AsString(), rows.FieldByName("TARIH").AsDateTime()});
    return vouchers;
}

// ---- A stored voucher

bool TMaliyetFisMas::FisNoExists(const QString& number)
{
    return Database().run("select 1 from hizmetmaliyetfismas where fisno = $1", {number.toStdString()})->rows();
}

// What the row holds of a share is mostly the price of one piece (see the comment of the table).
static double WholeShare(TDagitimTipi kind, const TMaliyetFisSthar& movement, double stored)
{
    const THizmetSthar& line = movement.HizmetSthar;
    // Here the row holds the whole share already, and there is no quantity to multiply by when it
    // is 0.
    if (line.StharHTur == 'E' || line.StharMiktar1 == 0)
        return stored;
    // A stored 2.5 for 10 pieces is a share of 25; if returns left 8 of them, it is 20. With
    // dtTutar the remainder is a net amount and not a quantity, so the full quantity is used.
    return stored * (movement.IadeLIFO && kind != dtTutar ? movement.DagitimaEsasTutMik : line.StharMiktar1);
}

static void ReadStoredCosts(TMaliyetFisMas& voucher, const QString& number)
{
    TXQuery rows;
    // The expense is joined with Left, so that a typed cost, or one whose line is not in the view,
    // is read all the same. The prefix MS_ keeps its columns apart from those of the voucher.
    rows.RecSQL(Sql("Select F.INCKEYNO, F.FISNO, F.TARIH, F.DAGITIMID, F.D_YEDEK1 KAYITTARIHI,"
                    " M.INCKEYNO MASRAF, M.STHARINCKEYNO, M.DAGITIMTIPI, M.TUTAR, M.C_YEDEK1, M.S_YEDEK1, M.S_YEDEK2,"
                    " S.DAGITILANMASRAF, %2"
                    " From HIZMETMALIYETFISMAS F"
                    " Join HIZMETMALIYETFISTRA M On M.MASINCKEYNO = F.INCKEYNO"
                    " Left Join HIZMETMASRAFSTHAR S On S.STHAR_INCKEYNO = M.STHARINCKEYNO"
                    " Where F.FISNO = %1 Order By M.INCKEYNO",
        number, SqlPiece{THizmetStharReader::Columns("S", "MS_")}));
    // Returns before a header field is touched, so an unknown number leaves the header as it was.
    if (rows.IsEmpty())
        return;
    const auto field = [&](const char* name) -> TField& { return rows.FieldByName(name); };
    voucher.InckeyNo = field("INCKEYNO").AsInteger();
    voucher.FisNo = field("FISNO").AsString();
    voucher.Tarih = field("TARIH").AsDateTime();
    voucher.DagitimId = field("DAGITIMID").AsInteger();
    voucher.KayitTarihi = field("KAYITTARIHI").AsDateTime();
    // The first cost decides for the whole voucher. GetCoefficient uses this when the shares are
    // read.
    voucher.SerbestDagitim = field("STHARINCKEYNO").IsNull();  // whatever became of its key
    const THizmetStharReader reader(rows, "MS_");
    for (; !rows.Eof(); rows.Next()) {
        TMaliyetFisTra& cost = voucher.Masraflar.emplace_back();
        reader.ReadInto(cost.HizmetSthar);
        cost.IncKeyNo = field("MASRAF").AsInteger();
        cost.StharIncKeyNo = field("STHARINCKEYNO").AsInteger();
        // Taken after the cost was added, so places count from 1.
        cost.SiraNo = int(voucher.Masraflar.size());
        cost.Tutar = field("TUTAR").AsFloat();
        cost.DagitilanMasraf = field("DAGITILANMASRAF").AsFloat();
        cost.DagitimTipi = TDagitimTipi(field("DAGITIMTIPI").AsInteger());
        cost.SerbestBelgeTipi = field("C_YEDEK1").AsString() == "1" ? dtSatis : dtAlis;
        cost.SerbestBelgeNo = field("S_YEDEK1").AsString();
        cost.SerbestCariKodu = field("S_YEDEK2").AsString();
    }
}

static void ReadStoredShares(TMaliyetFisMas& voucher)
{
    TXQuery rows;
    rows.RecSQL(Sql("Select H.MASINCKEYNO, H.STHARINCKEYNO, H.DAGITIMYAPILACAK, H.TUTAR, H.C_YEDEK1, H.F_YEDEK1, %2"
                    " From HIZMETMALIYETFISTRA M"
                    " Join HIZMETMALIYETSTHARFISTRA H On H.MASINCKEYNO = M.INCKEYNO"
                    " Left Join HIZMETSTHAR S On S.STHAR_INCKEYNO = H.STHARINCKEYNO"
                    " Where M.MASINCKEYNO = %1 Order By H.MASINCKEYNO, H.INCKEYNO",
        voucher.InckeyNo, SqlPiece{THizmetStharReader::Columns("S", "HS_")}));
    const THizmetStharReader reader(rows, "HS_");
    TField &ofCost = rows.FieldByName("MASINCKEYNO"), &key = rows.FieldByName("STHARINCKEYNO"),
           &takesPart = rows.FieldByName("DAGITIMYAPILACAK"), &share = rows.FieldByName("TUTAR"),
           &deducted = rows.FieldByName("C_YEDEK1"), &left = rows.FieldByName("F_YEDEK1");
    // One pass is enough, as costs and shares come in the same order. The inner loop skips costs
    // without shares. It has no end check: it relies on the cost of each share being in Masraflar,
    // and thus on both queries seeing the same data.
    for (auto cost = voucher.Masraflar.begin(); !rows.Eof(); rows.Next()) {
        while (cost->IncKeyNo != ofCost.AsInteger())
            ++cost;
        TMaliyetFisSthar& movement = cost->Hareketler.emplace_back();
        reader.ReadInto(movement.HizmetSthar);
        movement.StharIncKeyNo = key.AsInteger();
        // The flags must be set before SetTutar, which drops the value of a movement that takes no
        // part, and before WholeShare, which reads IadeLIFO and the remainder.
        movement.DagitimYapilacak = takesPart.AsString() == "E";
        movement.IadeLIFO = deducted.AsString() == "E";
        movement.DagitimaEsasTutMik = movement.IadeLIFO && movement.DagitimYapilacak ? left.AsFloat() : 0;
        // The row has the share without the direction of the goods; the coefficient restores it. A
        // stored 2.5 for 10 pieces on the opposite side becomes -25.
        movement.SetTutar(
            WholeShare(cost->DagitimTipi, movement, share.AsFloat()) * voucher.GetCoefficient(*cost, movement));
    }
}

bool TMaliyetFisMas::ReadByFisNo(const QString& number)
{
    // The readers append, so the costs of an earlier voucher must go first. They stay gone if the
    // number is not found.
    Masraflar.clear();
    const auto read = [&] {
        ReadStoredCosts(*this, number);
        if (!Masraflar.empty())
            ReadStoredShares(*this);
    };
    // The snapshot keeps a voucher that is replaced between the two queries from being read half
    // old and half new. Within a transaction of the caller the reading takes place there.
    Database().inTransaction() ? read() : db::InSnapshot(Database(), read);
    return !Masraflar.empty();
}
