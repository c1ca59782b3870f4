#include "module/invoice/engine/returns/return_matching.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/posting/accounts/document_cards.h"

// What the line adds to the return, with VAT: its discounts were never paid, so they are not refunded.
static double Refundable(const TGnlFat& document, const TGnlKalem& line, double netPrice)
{
    const TUstBilgiler& u = document.Ust;
    const long double withVat = 1 + line.STra_KDV / 100.0L;
    const long double gross = (u.KDV_Dahilmi ? 1 : withVat) * line.STra_GCMIK * line.STra_BF;
    const long double net = withVat * document.FGnlKalemler.GCMFMik(line) * netPrice;
    const bool discounted = u.Sat_IskT != 0 || u.Gen_Isk[1].Tutar != 0 || u.Gen_Isk[2].Tutar != 0
        || u.Gen_Isk[3].Tutar != 0;
    return RoundToDecimals(discounted ? std::min(gross, net) : gross, document.NDSVal[ndstTutar]);
}

TReturnMatching::TReturnMatching(const TGnlFat& returned) : document(returned)
{
    const TKartListe stored = document.Cards.IadeKartListesiGetir();
    const TGnlKalemler& lines = document.FGnlKalemler;
    QHash<const TGnlKalem*, double> netPrices;  // the calculated copies may stand in another order
    for (int i = 0; const TGnlKalem* copy = lines.GetYedekKalem(i); i++)
        netPrices[copy->GercekKalem] = copy->STra_NF;
    for (int i = 0; const TGnlKalem* line = lines.GetKalem(i); i++) {
        const double netPrice = netPrices.value(line, line->STra_NF);
        const QString named = line->KalemDetay.IadeFaturaNo;
        TReturnRow row{.line = line,
            .netPrice = netPrice,
            .amount = Refundable(document, *line, netPrice),
            .source = named.isEmpty() ? named : named.rightJustified(15, '0'),
            .sourceDate = line->KalemDetay.IadeFaturaTarihi};
        if (const auto match = std::ranges::find(stored.Iadeler, line, &TIadeKalemBilgi::Kalem);
            match != stored.Iadeler.end()) {
            row.source = match->IadeFaturaNo;
            row.sourceDate = {};
            row.storedKey = match->Entegrefkey;
            row.refunds = match->Satirlar;
        }
        Rows.push_back(std::move(row));
    }
    ReadSourceHeaders();
    FindYearBefore();
}

// A line may name its purchase by the official number, which has 16 characters.
void TReturnMatching::ReadSourceHeaders()
{
    QStringList numbers;
    for (const TReturnRow& row : Rows)
        if (!row.source.isEmpty())
            numbers += row.source;
    const CachedRows headers(Database().run(
        Sql("select fatirs_no, gib_fatirs_no, tarih from tblfatuirs where sube_kodu=%1 and ftirsip='2'"
            " and update_kodu is distinct from 'Y'"
            " and cari_kodu=%2 and (fatirs_no in %3 or gib_fatirs_no in %3)",
            document.Ust.Sube, document.Ust.Cari.Kod, numbers)
            .toStdString()));
    for (TReturnRow& row : Rows)
        for (int i = 0; i < headers.RowCount() && !row.source.isEmpty(); i++)
            if (row.source == headers.Text(row.source.size() == 16 ? "GIB_FATIRS_NO" : "FATIRS_NO", i)) {
                row.source = headers.Text("FATIRS_NO", i);
                if (IsZeroDate(row.sourceDate))
                    row.sourceDate = headers.Date("TARIH", i);
            }
}

void TReturnMatching::FindYearBefore()
{
    const CachedRows found(
        Database().run("select (select min(bastar) from tbldevirsizlog where extract(year from bastar)=$1) bastar,"
                       " (select min(sirket) from korvan.sirketler30 where devsirket=$2) sirket",
            {WholeCell(YearOfDate(document.Ust.Tarih) - 1), TextCell(NeededSession().State().DatabaseName)}));
    firstDay = found.Date("BASTAR");
    if (IsZeroDate(firstDay))
        companyBefore = found.Text("SIRKET");
}

std::vector<TPurchaseLine> TReturnMatching::Purchases(const TReturnRow& row, const QString& number) const
{
    QString sql = Sql("select fisno, sthar_tarih, sira, depo_kodu, sthar_gcmik, sthar_bf from tblsthartamam where"
                      " sube_kodu=%1 and sthar_ftirsip='2' and sthar_aciklama=%2 and stok_kodu=%3",
        document.Ust.Sube, document.Ust.Cari.Kod, row.line->STra_KOD);
    if (!number.isEmpty())
        sql += Sql(" and fisno=%1", number);
    else if (!IsZeroDate(firstDay))
        sql += Sql(" and sthar_tarih>=%1", firstDay);
    sql += " order by sthar_tarih desc, fisno, sira";
    std::vector<TPurchaseLine> lines;
    const auto read = [&](TKorvanBaseDbConnection& company) {
        const CachedRows rows(company.run(sql.toStdString()));
        for (int i = 0; i < rows.RowCount(); i++)
            lines.push_back({rows.Text("FISNO", i), rows.Date("STHAR_TARIH", i), rows.Integer("SIRA", i),
                rows.Integer("DEPO_KODU", i), rows.Float("STHAR_GCMIK", i), rows.Float("STHAR_BF", i)});
    };
    read(Database());
    if (!companyBefore.isEmpty()) {
        TXQuery there;
        there.SwitchMultiLogin(companyBefore);
        read(there.DataBase());
    }
    return lines;
}

void TReturnMatching::SetSource(TReturnRow& row, const QString& number, const QDateTime& date)
{
    if (number != row.source) {
        row.refunds.clear();
        row.storedKey.clear();
    }
    row.chosen = true;
    row.source = number;
    row.sourceDate = date;
}

const TReturnRow* TReturnMatching::WrongSource() const
{
    const auto wrong = std::ranges::find_if(Rows, [&](const TReturnRow& row) {
        return !row.source.isEmpty() && !row.chosen && row.storedKey.isEmpty() && Purchases(row, row.source).empty();
    });
    return wrong == Rows.end() ? nullptr : &*wrong;
}

bool TReturnMatching::RefundsEntered() const
{
    return std::ranges::none_of(
        Rows, [](const TReturnRow& row) { return !row.source.isEmpty() && row.amount != 0 && row.refunds.empty(); });
}

QString TReturnMatching::PurchaseKey(const TReturnRow& row) const
{
    return row.storedKey.isEmpty() ? ("012" + row.source + document.Ust.Cari.Kod).left(50) : row.storedKey;
}

TKartListe TReturnMatching::GetOdemeIadeList() const
{
    TKartListe list;
    for (const TReturnRow& row : Rows)
        if (!row.source.isEmpty())
            list.Iadeler.push_back({.Sira = row.line->Sira,
                .Stok = row.line->STra_KOD,
                .IadeFaturaNo = row.source,
                .IadeFaturaSira = 1,
                .Entegrefkey = PurchaseKey(row),
                .Satirlar = row.refunds,
                .Kalem = row.line});
    return list;
}

std::vector<TPaidCard> TReturnMatching::CardsOf(const TReturnRow& row) const
{
    std::vector<TPaidCard> cards = CardsThatPaid(PurchaseKey(row));
    const CachedRows others(Database().run(
        "select r.iadeturu, r.iadetutari from firmakkiade r join fatiadeesleme e on e.inckeyno=r.iadeeslemeinckey"
        " where e.entegrefkey=$1 and (e.fattip,e.cari_kodu,e.fatno)<>('1',$2,$3)",
        {TextCell(PurchaseKey(row)), TextCell(document.Ust.Cari.Kod), TextCell(document.Ust.FatIrs_No)}));
    const auto takeOff = [&](const QString& code, double amount) {
        if (const auto card = std::ranges::find(cards, code, &TPaidCard::code); card != cards.end())
            card->paid -= amount;
    };
    for (int i = 0; i < others.RowCount(); i++)
        takeOff(others.Text("IADETURU", i), others.Float("IADETUTARI", i));
    for (const TReturnRow& other : Rows)
        if (&other != &row && other.source == row.source)
            for (const TTahsilatList& refund : other.refunds)
                takeOff(refund.SozKodu, refund.Tutar);
    return cards;
}

std::vector<TPaidCard> CardsThatPaid(const QString& Entegrefkey)
{
    const CachedRows rows(Database().run(
        "select o.krtkodu, sum(o.tutar) tutar, max(o.taksitsay) taksitsay, max(k.c_yedek1) puan from odeme o"
        " left join krtmasfirma k using (krtkodu) where o.entegrefkey=$1 and coalesce(o.c_yedek1,'H')<>'E'"
        " and o.krtkodu<>'NAKİT' group by o.krtkodu order by o.krtkodu",
        {TextCell(Entegrefkey)}));
    std::vector<TPaidCard> cards;
    for (int i = 0; i < rows.RowCount(); i++)
        cards.push_back(
            {rows.Text("KRTKODU", i), rows.Float("TUTAR", i), rows.Integer("TAKSITSAY", i), rows.IsOn("PUAN", i)});
    return cards;
}
