#include "module/invoice/document/conversion/resale.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/price_lists.h"

namespace {
struct TResalePrice {
    double price = 0;
    int currency = 0;
};

// Customer, dates and special code of the source decide the prices.
class TResalePrices {
public:
    TResalePrices(const TGnlFat& source, const PARAM& prm);
    TResalePrice Of(const TGnlKalem& line) const;
private:
    void ReadCards(const QStringList& stocks);
    TResalePrice Listed(const TGnlKalem& line) const;

    const PARAM& prm;
    TFiyatSorgusu wanted;
    QHash<QString, TResalePrice> cards;
    QHash<QString, TStokFiyati> listed;
};

TResalePrices::TResalePrices(const TGnlFat& source, const PARAM& parameters) : prm(parameters)
{
    const TUstBilgiler& header = source.Ust;
    wanted = {.A_S = header.Tipi == ftIade ? 'A' : 'S',
        .CariKodu = header.Cari.Kod,
        .Tarih = header.FiyatTarihi.isValid() ? header.FiyatTarihi : header.Tarih,
        .FiyatNo = std::clamp(PriceNumberOf(header, source.Prm), 1, 4),
        .SubeKodu = NeededSession().Branch()};
    QStringList stocks;
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    stocks.removeDuplicates();
    ReadCards(stocks);
    listed = GetStockPrices(wanted, stocks);
}

void TResalePrices::ReadCards(const QStringList& stocks)
{
    const bool sales = wanted.A_S == 'S';
    TXQuery q;
    q.RecSQL(Sql("Select STOK_KODU, %1, %2 From STSABIT Where STOK_KODU In %3",
        SqlPiece{sales ? "SAT_DOV_TIP, DOV_SATIS_FIAT" : "ALIS_DOV_TIP, DOV_ALIS_FIAT"},
        SqlPiece{QString(sales ? "SATIS_FIAT%1" : "ALIS_FIAT%1").arg(wanted.FiyatNo)}, stocks));
    for (; !q.Eof(); q.Next()) {
        const int currency = q.Fields(1).AsInteger();
        cards[q.Fields(0).AsString()] = {q.Fields(currency ? 2 : 3).AsFloat(), currency};
    }
}

// A variant or another unit may have a row of its own.
TResalePrice TResalePrices::Listed(const TGnlKalem& line) const
{
    const TStokFiyati newest = listed.value(line.STra_KOD);
    if (newest.Bulundu && (!line.Yapkod.isEmpty() || line.Olcubr > 1)) {
        TFiyatManager rows;
        TFiyatSorgusu one = wanted;
        one.StokKodu = line.STra_KOD;
        one.FiyatManager = &rows;
        GetStockPrice(one);
        if (rows.SelectPrice(wanted.SubeKodu, line.Yapkod, QString::number(newest.DovTip), line.Olcubr))
            return {rows.GetSelectedPrice(), rows.SelectedFiyat()->DovTip};
    }
    return {newest.Fiyat, newest.DovTip};
}

TResalePrice TResalePrices::Of(const TGnlKalem& line) const
{
    const bool lists = NeededSession().Company().FiatSistemi == 'E';
    TResalePrice found = lists ? Listed(line) : TResalePrice();
    if (!lists || (found.price == 0 && prm.FiyatlarListeden == 'H'))
        found = cards.value(line.STra_KOD);
    if (line.Fiat_birimi >= 2 && line.Fiat_birimi <= 5 && line.BrCevrim[line.Fiat_birimi - 1] != 0)
        found.price *= line.BrCevrim[line.Fiat_birimi - 1];  // it was that of a larger unit
    return found;
}

void KalemFiyatlariniYenile(TGnlFat& made, const TGnlFat& source)
{
    const TResalePrices prices(source, made.Prm);
    Renewal rates(made, &TKosulMas::SipFiyatGuncellensin);
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
        const auto [price, currency] = prices.Of(*line);
        line->STra_DOVTIP = currency;
        line->STra_DOVFIAT = currency ? price : 0;
        line->STra_BF = price;
        if (currency) {
            const double rate = rates.Rate(made.Prm.DOVIZ_TAKIP_HANGISI, currency, true, source.Ust.Tarih);
            line->STra_BF = RoundToDecimals(
                (long double)price * RoundToDecimals(rate, made.NDSVal[ndstKur]), made.NDSVal[ndstFiyat]);
        }
        line->Yed_Bf = line->STra_BF;
    }
}

void TurnIntoSale(TGnlFat& made, const TGnlFat& source)
{
    if (made.Ust.Tipi == ftIhracat)  // what was imported is sold at home
        made.Ust.Tipi = ftAcik;
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
        line->STra_FTIRSIP = QChar(AltFatKod[made.FAltFat]);
        line->STra_GC = QChar(AltFatGC[made.FAltFat]);
        line->STra_ACIK = made.Ust.Cari.Kod;
        line->MuhasebeKodu.clear();  // an account of purchases
    }
    KalemFiyatlariniYenile(made, source);
}
}

bool SatisBelgesiOlustur(TGnlFat& source, TAltFat kind, TDocumentCopy& copy)
{
    const ProgramScope program(ProgramFor(kind));
    copy.kind = kind;
    copy.adapt = TurnIntoSale;
    return CopyDocument(source, copy);
}
