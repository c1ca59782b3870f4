#include "module/orders/engine/offers/order_terms.h"
#include "module/conditions/customer_terms.h"
#include "module/conditions/general_discounts.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static const TSpecialParam offersTakeConditions{
    "TEKLIF", "KOSULUYGULA", 43649, "Orders that are made of offers take the sales condition anew."};

bool OffersTakeConditions() { return offersTakeConditions.IsOn(); }

namespace {
class TOrderTerms {
public:
    explicit TOrderTerms(TGnlFat& order) : fat(order), u(order.Ust)
    {
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
            lines.push_back(line.get());
            stocks += line->STra_KOD;
        }
    }
    void CheckStocks();
    void TakeSubAccount();
    void ChooseCondition();
    void ApplyCondition();
    void TakeListPrices();
    void TakeCustomersTerm();
    void FollowRun(const TOfferRun& run);
private:
    TGnlFat& fat;
    TUstBilgiler& u;
    std::vector<TGnlKalem*> lines;
    QStringList stocks;
};

// The newest row of customer and stock counts.
void TOrderTerms::CheckStocks()
{
    if (fat.FQuery2.RecSQL(Sql("Select STOK_KODU From TBLCARISTOK K Where CARI_KOD = %1 And STOK_KODU In %2 And "
                               "KILIT = 'E' And Not Exists (Select 1 From TBLCARISTOK N Where N.CARI_KOD = K.CARI_KOD "
                               "And N.STOK_KODU = K.STOK_KODU And N.BASTAR > K.BASTAR)",
            QString(u.Cari.Kod), stocks)))
        RaiseWarning(fat.FQuery2.Fields(0).AsString() + " stok kodu kilitlidir !..");
}

// The orders of a customer who has sub-codes are posted to the one for deliveries.
void TOrderTerms::TakeSubAccount()
{
    TXQuery& q = fat.FQuery2;
    if (!q.RecSQL(
            Sql("Select O.CARI_KOD, D.CALTKOD From CARIALTKOD O Left Join CARIALTKOD D On D.CARI_KOD = O.CARI_KOD "
                "And D.TIP = 4 Where O.CALTKOD = %1 And O.TIP = 3",
                QString(u.Cari.Kod))))
        return;
    u.Siparis.ChKod = q.Fields(0).AsString();
    if (q.Fields(1).IsNull())
        return;
    u.Yedek = 'S';
    u.Siparis.ChKod = q.Fields(1).AsString();
    QString account;
    GetCariMuhKod(q, u.Siparis.ChKod, account);
    u.Siparis.ChKodMKod = account;
}

void TOrderTerms::ChooseCondition()
{
    u.FiyatTarihi = u.Tarih;
    if (fat.Prm.Kosul_Uygula != 'E')
        u.KosulKodu.clear();
    else if (!OffersTakeConditions() && !u.Cari.KosulKodu.isEmpty()) {
        u.KosulKodu = u.Cari.KosulKodu;
        u.KosulTarihi = u.Tarih;
    }
}

void TOrderTerms::ApplyCondition()
{
    if (u.KosulKodu.isEmpty())
        return;
    TKosul engine(fat);
    engine.Hazirla(u.KosulKodu, fat);
    const TKosulGenel& general = engine.FKosulGenel;
    if (const auto fixed = DaysToFixedDate(general.SabitVadeTar, u.Tarih)) {
        u.OdemeGunu = *fixed;
        u.OdemeTarihi = u.Tarih.addDays(u.OdemeGunu);
        if (*fixed == 0)
            KeepTypedTerm(u);  // else the customer's own days take its place
    }
    TCustomerTerms(fat, u).FollowLines(Occasion::OrderOfOffer, {.prices = !engine.FKosulMas.SipFiyatGuncellensin});
    TakeConditionDiscounts(fat, engine);
}

// A stock that nothing prices keeps what was agreed.
void TOrderTerms::TakeListPrices()
{
    TTermsNow now(fat);
    for (TGnlKalem* line : lines)
        now.RenewByLists(*line);
}

void TOrderTerms::TakeCustomersTerm()
{
    if (!u.KosulKodu.isEmpty() || u.Cari.VADE_GUNU <= 0)
        return;
    u.OdemeGunu = int16_t(u.Cari.VADE_GUNU);
    u.OdemeTarihi = u.Tarih.addDays(u.OdemeGunu);
    for (TGnlKalem* line : lines) {
        line->STra_ODEGUN = u.OdemeGunu;
        line->Vadetar = u.OdemeTarihi;
    }
}

void TOrderTerms::FollowRun(const TOfferRun& run)
{
    const TRateOf known = RatesOn(fat, u.Tarih);
    const TRateOf rates = [&](int currency) {
        const double rate = known(currency);
        if (rate <= 0)
            RaiseWarning(Msg(32750, "Currency %1 has no rate on %2.").arg(currency).arg(DateText(u.Tarih)));
        return rate;
    };
    for (TGnlKalem* line : lines) {
        if (run.reserveStock)
            line->STra_SIP_TURU = 'S';
        if (run.renewRates && line->STra_DOVTIP)
            RenewRate(fat, *line, rates);
        if (run.deliveryToLines)
            line->STra_testar = run.delivery;
        if (run.loading.isValid())
            line->Irsaliyetar = run.loading;
    }
}
}

static const TSpecialParam orderTakesLists{
    "TEKLIF", "FIYATGETIR", 43650, "Orders that are made of offers take the prices of the lists anew."},
    orderTakesTerm{"TEKLIF", "CARIVADEGUNU", 43419, "Orders that are made of offers take the term of the customer."};

void GiveOrderTerms(TGnlFat& order, const TOfferRun& run)
{
    TOrderTerms terms(order);
    terms.CheckStocks();
    terms.TakeSubAccount();
    terms.ChooseCondition();
    if (OffersTakeConditions())
        terms.ApplyCondition();
    else {
        if (orderTakesLists.IsOn())
            terms.TakeListPrices();
        if (orderTakesTerm.IsOn())
            terms.TakeCustomersTerm();
    }
    terms.FollowRun(run);
}
