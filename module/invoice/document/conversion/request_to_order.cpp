// A request becomes an offer or an order, an offer an order.
#include "module/core/diagnostics/profiler.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/params/param_record.h"

static bool IsRequest(TAltFat kind) { return kind == afAlTalep || kind == afSatTalep; }

// The line names what it comes from, so that the database can count what was ordered of it. An offer hands on the
// request behind it.
static void Link(TGnlKalem& line, const TUstBilgiler& source)
{
    if (IsRequest(source.FtIrSip)) {
        line.Ambarkabulno = source.FatIrs_No;
        line.Stra_IrsKont = line.STra_SIPKONT;
        line.Irsaliyeno.clear();
        line.Gir_Depo_Kodu = 0;
    } else {
        line.Irsaliyeno = source.FatIrs_No;
        line.Gir_Depo_Kodu = int16_t(line.STra_SIPKONT);
    }
}

// Inside the transaction: nobody ordered the same from this offer meanwhile. Offers take nothing of a request.
static void CheckOrdered(TGnlFat& order, const TUstBilgiler& source)
{
    const bool tolerance = GetFatParam(source.FtIrSip).c_yedek6 == 'E';
    if (tolerance || !order.IsSiparis())
        return;
    const QString held = "Case When L_YEDEK9 = -1 Then STHAR_GCMIK2 Else STHAR_GCMIK End";
    if (order.FQuery2.RecSQL("Select STOK_KODU From TBLTEKLIFTRA Where STHAR_FTIRSIP = "
            + QuotedSQLStr(QChar(AltFatKod[source.FtIrSip])) + " And FISNO = " + QuotedSQLStr(source.FatIrs_No)
            + " And SUBE_KODU = " + QString::number(order.FSube_Kodu) + " And FIRMA_DOVTUT > " + held))
        RefuseDelivery(source.FatIrs_No, order.FQuery2.Fields(0).AsString());
}

bool TGnlFat::TalepTeklifDonustur(TAltFat YeniAltFat, const TGnlFatNo& YeniNo, TFaturaDocNumber* DN,
    const QDateTime& YeniTarih, const TCariKodu& YeniCari, bool AutoTransaction)
{
    const TProfiled timing("TGnlFat.TalepTeklifDonustur");
    if (!MayConvert(*this, YeniAltFat))
        return false;
    TGnlFat made(FHata, GetFatParam(YeniAltFat), YeniAltFat, false, nullptr, FSube_Kodu);
    const PARAM own = made.Prm;
    made.Assign(*this);
    made.Prm = own;
    made.Flagler = {fgYeni};
    made.EskiUst = {};
    TUstBilgiler header = HeaderFor(*this, YeniAltFat, YeniNo, YeniTarih);
    header.Siparis_Test = Ust.Siparis_Test;  // wanted by the customer
    header.Siparis_Tar = YeniTarih;
    if (!YeniCari.isEmpty() && YeniCari != Ust.Cari.Kod && !CariBilgiGetir(YeniCari, header.Cari, FQuery2))
        return false;

    OrderLines lines(made, header);
    for (int i = 0; i < made.FGnlKalemler.KalemAdedi(); i++)
        lines.DropWhenDelivered(i);
    const TSourceDocuments sources = lines.RemoveMarked();
    if (sources.empty())
        return false;
    for (int i = 0; TGnlKalem* line = made.FGnlKalemler.GetKalem(i); i++) {
        Link(*line, Ust);
        lines.TakeOpenPart(*line);
        line->IncKeyNo = line->IncKeyNo2 = 0;
        line->Sira = line->STra_SIPKONT = i + 1;
        line->STra_FATIRSNO = header.FatIrs_No;
        line->STra_TAR = YeniTarih;
        line->STra_FTIRSIP = QChar(AltFatKod[YeniAltFat]);
        line->STra_HTUR = QChar(AltFatHTur[YeniAltFat]);
    }
    made.Ust = header;
    made.ToplamOlustur(true, false, nullptr);
    const TUstBilgiler source = Ust;
    const ProgramScope program(ProgramFor(YeniAltFat));
    return made.HesapOncesiKontroller(true, false, true, false, true, false)
        && SaveConverted({.source = *this,
            .made = made,
            .number = DN,
            .ownTransaction = AutoTransaction,
            .sources = sources,
            .beside = [&] { CheckOrdered(made, source); }});
}
