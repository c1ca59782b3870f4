// What is open of an order goes to another warehouse, or onto a slip that books it as an expense.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

namespace {
// The new document begins with the order's header, in which the user named the places, and with its lines.
class WarehouseConversion {
public:
    WarehouseConversion(TGnlFat& order, TAltFat kind, const TGnlFatNo& number, const QDateTime& date)
        : source(order), made(order.FHata, order.Prm, kind, false, nullptr, order.FSube_Kodu),
          header(HeaderFor(order, kind, number, date)), lines(made, header), parts(made, order.FAltFat)
    {
        made.Assign(order);
        made.Flagler = {};
        made.Save.Converts = Origin::Orders;
        made.Save.StaysUnfinished = WaitsForItsUser(made);
        header.Siparis_Numarasi = order.Ust.FatIrs_No;
    }
    bool TakeLines(bool watchStock);  // false: nothing is left to deliver
    bool Save(TFaturaDocNumber* number, bool ownTransaction, void (*askSerials)(TGnlFat&));
    TGnlFat& source;
    TGnlFat made;
    TUstBilgiler header;
private:
    OrderLines lines;
    TSourceParts parts;
    TSourceDocuments orders;
};
}

bool WarehouseConversion::TakeLines(bool watchStock)
{
    TGnlKalemler& all = made.FGnlKalemler;
    for (int i = 0; i < all.KalemAdedi(); i++) {
        if (watchStock)
            lines.FitToStock(i);
        lines.DropWhenDelivered(i);
    }
    orders = lines.RemoveMarked();
    parts.Read(all.KlmList(), MayHaveCosts(all.KlmList(), source.Ust));
    const TAltFat kind = header.FtIrSip;
    const TVatRates vat(made, header);
    const bool atCost = LeavesPricesOfOrders(made);
    for (int i = 0; TGnlKalem* line = all.GetKalem(i); i++) {
        const int row = line->IncKeyNo;
        ForgetRow(*line);
        line->Sira = i + 1;
        line->IncKeyNo2 = 0;
        RenewVat(vat, *line);
        line->STra_SIPNUM = line->STra_FATIRSNO;
        line->STra_FATIRSNO = header.FatIrs_No;
        line->STra_TAR = header.Tarih;
        line->STra_FTIRSIP = QChar(AltFatKod[kind]);
        line->STra_BGTIP = QChar(AltFatBGTip[kind]);
        line->STra_HTUR = QChar(AltFatHTur[kind]);
        line->Irsaliyeno.clear();
        line->Ambarkabulno.clear();
        line->Stra_IrsKont = 0;
        lines.TakeOpenPart(*line);
        parts.TakeLine(*line, row);
        if (header.Tipi == ftIhracat && CustomsHoldGoods(made.Prm))
            line->Stra_Exportmik = std::exchange(line->STra_GCMIK, 0);
        if (atCost)
            ValueAtCost(made, *line);
    }
    if (atCost)
        header.Gen_Isk = {};
    parts.GiveCosts(header);
    return !orders.empty();
}

bool WarehouseConversion::Save(TFaturaDocNumber* number, bool ownTransaction, void (*askSerials)(TGnlFat&))
{
    const ProgramScope program(ProgramFor(header.FtIrSip));
    made.Ust = header;
    made.EskiUst = {};
    if (askSerials)  // an order has none, and only now are the quantities known
        askSerials(made);
    made.ToplamOlustur();
    RenewRounding(made, source.Ust);
    return made.HesapOncesiKontroller()
        && SaveConverted({.source = source,
            .made = made,
            .road = Road::OrderPage,
            .number = number,
            .ownTransaction = ownTransaction,
            .sources = orders,
            .beside = [&] { CheckDeliveries(made); },
            .parts = &parts});
}

bool TGnlFat::Sip_DepTrans(TAltFat YeniAltFat, const TGnlFatNo& YeniNo, TFaturaDocNumber* DN,
    const QDateTime& YeniTarih, const TGnlFatNo&, bool AutoTransaction, void (*SerileriAl)(TGnlFat&))
{
    if (SiparisKapali())
        return Sources.SiparisKontrol(true, '1', true);
    WarehouseConversion transfer(*this, YeniAltFat, YeniNo, YeniTarih);
    TUstBilgiler& header = transfer.header;
    header.AmbHarTur = 'B';
    header.Tipi = Ust.Tipi == ftYurtDisi ? ftIhracat : ftAcik;
    return transfer.TakeLines(true) && transfer.Save(DN, AutoTransaction, SerileriAl);
}

bool TGnlFat::Sip_Ambar(TAltFat YeniAltFat, const TGnlFatNo& YeniNo, TFaturaDocNumber* DN, const QDateTime& YeniTarih,
    const TGnlFatNo&, bool AutoTransaction, void (*SerileriAl)(TGnlFat&))
{
    if (SiparisKapali())
        return Sources.SiparisKontrol(true, '1', true);
    WarehouseConversion slip(*this, YeniAltFat, YeniNo, YeniTarih);
    slip.header.Tipi = ftKapali;
    if (!slip.TakeLines(YeniAltFat == afAmbarC))
        return false;
    const auto refuse = [&](const QString& text) {
        if (FHata)
            FHata->Ekle(true, 0, 0, THataTip::htAcik, text);
        return false;
    };
    QString account;
    if (!GetMasrafAciklama(FQuery, Ust.CikisYeri, Ust.Cari.Kod, false, account))
        return refuse(Msg(3320, "There is no such expense code."));
    if (account.isEmpty() && Ust.CikisYeri == 'M')
        return refuse("Masraf Kodu - Muhasebe Kodu Girilmemiş!");
    for (const TGnlKalemPtr& line : slip.made.FGnlKalemler.KlmList())
        line->MuhasebeKodu = account;
    return slip.Save(DN, AutoTransaction, SerileriAl);
}
