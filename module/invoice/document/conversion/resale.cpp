#include "module/invoice/document/conversion/resale.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/vat_in_price.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"

namespace {
// Customer, dates and special code of the source decide the prices, and the day of the sale what a dollar is worth.
void KalemFiyatlariniYenile(TGnlFat& made, const TGnlFat& source)
{
    const TUstBilgiler& header = source.Ust;
    const int list = PriceNumberOf(header, source.Prm);
    const QDateTime day = IsZeroDate(header.FiyatTarihi) ? header.Tarih : header.FiyatTarihi;
    TListPrices prices(made.Prm, header.Tipi == ftIade ? 'A' : 'S', header.Cari, StocksOf(made.FGnlKalemler));
    const TRateOf rateOf = RatesOn(made, made.Ust.Tarih);
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
        NoteWhoSaid(*line, LineTerm::Price, SaidBy::Offer);
        line->Listeno.clear();
        line->KalemDetay.GelenMiktar = 0;
        const TListPrice price = AskedOfCustomer(made, *line, prices.ListPriceOf(*line, list, day), rateOf);
        if (!price && line->STra_BF != 0 && made.FHata)  // else it was free before
            made.FHata->Ekle(false, 0, 0, THataTip::htBilgi, Msg(21950, "Stock %1 has no price").arg(line->STra_KOD));
        if (!price.currency) {
            GivePrice(*line, price, 1);
            continue;
        }
        GivePrice(
            *line, price, RoundToDecimals(NeedRate(rateOf(price.currency), line->STra_KOD), made.NDSVal[ndstKur]));
        line->Yed_Bf = line->STra_BF = RoundToDecimals(line->STra_BF, made.NDSVal[ndstFiyat]);
    }
    TParcelFitter parcels(made);
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList())
        if (line->KoliStok && line->STra_BF != 0)  // else its goods have their own
            parcels.Fit(*line, *line, true);
}

// What a supplier charged, and what he gave, stays with the company: the customer gets the discount of his own card.
void LeaveSuppliersTerms(TGnlFat& made)
{
    TUstBilgiler& u = made.Ust;
    const double own = u.Cari.ISKONTO_ORANI;
    const bool byLine = made.Prm.SABISKMALBAZ == 'E';
    u.Fat_AltM = u.Fat_AltMDetay = {};
    GivenOf(made) = {};
    u.Gen_Isk = {};
    made.FGnlKalemler.RenewSpecialTax();
    if (!byLine && made.Prm.ISKONTO3 == 'E')
        u.Gen_Isk[1].Oran = own;
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
        NoteAllTerms(*line, SaidBy::Offer);
        LeaveDiscounts(*line);
        line->KalemDetay.Withheld = {};
        if (byLine)
            line->STra_SatIsk = own;
    }
}

// The lines bear the VAT of sales. Those that were sold before keep their rate, which may stand in their old price.
void TakeVatOfSale(TGnlFat& made, const TGnlFat& source)
{
    const bool sold = source.IsSatisTarafi() && !source.IsDepoBelgesi() && source.Ust.Tipi != ftIhracat;
    const TVatRates vat(made);
    const TEmptyLines cards =
        sold ? TEmptyLines() : EmptyLinesOf(made, StocksOf(made.FGnlKalemler), 0, false).value_or(TEmptyLines());
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
        if (sold && line->STra_KDV == 0)
            line->STra_KDV = VatInPrice(*line);
        line->KalemDetay.VatInPrice = 0;
        const auto card = cards.constFind(line->STra_KOD);
        if (card == cards.constEnd())
            continue;
        line->STra_KDV = vat.Usual(*card);
        line->KalemDetay.ExemptionCode = 0;  // why the supplier charged none
    }
}

void TurnIntoSale(TGnlFat& made, const TGnlFat& source)
{
    if (!GoesOut(source.FAltFat)) {
        LeaveSuppliersTerms(made);
        made.Ust.KDV_Dahilmi = made.Prm.KDV_DH != 'E';
        made.Ust.Yuvarlama = 0;
    }
    if (made.Ust.Tipi == ftIhracat)  // what was imported is sold at home
        made.Ust.Tipi = ftAcik;
    TakeVatOfSale(made, source);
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
