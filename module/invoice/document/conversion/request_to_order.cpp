// A request becomes an offer or an order, an offer an order.
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/conditions/line_relations.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

void LinkToSource(TGnlKalem& line, const TUstBilgiler& source)
{
    if (IsRequest(source.FtIrSip)) {
        line.Ambarkabulno = source.FatIrs_No;
        line.Stra_IrsKont = line.STra_SIPKONT;
        line.Irsaliyeno.clear();
        line.OfferLine() = 0;
    } else {
        line.Irsaliyeno = source.FatIrs_No;
        line.OfferLine() = int16_t(line.STra_SIPKONT);
    }
}

void PlaceAsNewLine(TGnlKalem& line, const TUstBilgiler& header, int place)
{
    ForgetRow(line);
    line.IncKeyNo2 = 0;
    line.Sira = line.STra_SIPKONT = place;
    line.STra_FATIRSNO = header.FatIrs_No;
    line.STra_TAR = header.Tarih;
    line.STra_FTIRSIP = QChar(AltFatKod[header.FtIrSip]);
    line.STra_HTUR = QChar(AltFatHTur[header.FtIrSip]);
}

// His contract, and what the company noted for him in fields of its own.
static void LeaveOldCustomer(TGnlFat& made, TUstBilgiler& header)
{
    header.BaglantiNo = 0;
    header.KulTanimSahaJson.clear();
    header.KulTanimSahaSQLText.clear();
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
        line->BaglantiNo = 0;
        line->KulTanimSahaJson.clear();
    }
}

void CheckOrderedLines(const TUstBilgiler& source, const QStringList& lineKeys, bool moreFreeGoods)
{
    const char* const gifts = "Greatest(FIRMA_DOVMAL - Coalesce(Case When L_YEDEK9 = -1 Then KKMALF Else STHAR_MALFISK"
                              " End, 0), 0)";
    TXQuery q;
    if (q.RecSQL(Sql("Select STOK_KODU From TBLTEKLIFTRA Where INCKEYNO In %1 And "
                     "FIRMA_DOVTUT - %2 > Case When L_YEDEK9 = -1 Then STHAR_GCMIK2 Else STHAR_GCMIK End",
            lineKeys, SqlPiece{moreFreeGoods ? gifts : "0"})))
        RefuseDelivery(source.FatIrs_No, q.Fields(0).AsString());
}

bool MayOrderOffers(const QStringList& lineKeys)
{
    QStringList lines;
    TXQuery q;
    for (q.RecSQL(Sql(
             "Select R.FISNO, R.STOK_KODU, R.STHAR_GCMIK, Coalesce(R.FIRMA_DOVTUT,0), Sum(O.STHAR_GCMIK - "
             "Coalesce(O.FIRMA_DOVTUT,0)), (Select Max(S.FISNO) From TBLSIPATRA S Where S.SUBE_KODU = R.SUBE_KODU And "
             "S.STHAR_FTIRSIP = (Case R.STHAR_FTIRSIP When 'C' Then '7' Else '6' End)::bpchar And S.AMBAR_KABULNO = "
             "R.FISNO And "
             "S.STRA_IRSKONT = R.STRA_SIPKONT) From TBLTEKLIFTRA O Join TBLTEKLIFTRA R On R.SUBE_KODU = O.SUBE_KODU "
             "And R.STHAR_FTIRSIP = (Case O.STHAR_FTIRSIP When 'D' Then 'C' Else 'G' End)::bpchar And R.FISNO = "
             "O.AMBAR_KABULNO "
             "And R.STRA_SIPKONT = O.STRA_IRSKONT Where O.INCKEYNO In %1 And O.STHAR_FTIRSIP In ('D','H') And "
             "Coalesce(O.L_YEDEK9,0) = 0 Group By R.INCKEYNO, R.FISNO, R.STOK_KODU, R.STHAR_GCMIK, R.FIRMA_DOVTUT, "
             "R.SUBE_KODU, R.STHAR_FTIRSIP, R.STRA_SIPKONT Having Coalesce(R.FIRMA_DOVTUT,0) + Sum(O.STHAR_GCMIK - "
             "Coalesce(O.FIRMA_DOVTUT,0)) > R.STHAR_GCMIK Order By R.FISNO, R.STRA_SIPKONT",
             lineKeys));
         !q.Eof(); q.Next())
        lines +=
            Msg(32835, "Request %1 asks for %3 of %2")
                .arg(q.Fields(0).AsString(), q.Fields(1).AsString(), FormatAmount(q.Fields(2).AsFloat()),
                    FormatAmount(q.Fields(3).AsFloat()), q.Fields(5).AsString(), FormatAmount(q.Fields(4).AsFloat()));
    return lines.isEmpty()
        || ShowMessageDialog(lines.join('\n') + '\n' + Msg(32836, "Order them all the same?"), mkYesNoLoss) == mrYes;
}

bool TGnlFat::TalepTeklifDonustur(TAltFat YeniAltFat, const TGnlFatNo& YeniNo, TFaturaDocNumber* DN,
    const QDateTime& YeniTarih, const TCariKodu& YeniCari, bool AutoTransaction)
{
    const TProfiled timing("TGnlFat.TalepTeklifDonustur");
    if (!MayConvert(*this, YeniAltFat, YeniCari))
        return false;
    TGnlFat made(FHata, GetFatParam(YeniAltFat), YeniAltFat, false, nullptr, FSube_Kodu);
    const PARAM own = made.Prm;
    made.Assign(*this);
    made.Prm = own;
    made.Flagler = {};
    made.EskiUst = {};
    TUstBilgiler header = HeaderFor(*this, YeniAltFat, YeniNo, YeniTarih);
    header.Siparis_Test = Ust.Siparis_Test;  // wanted by the customer
    header.Siparis_Tar = YeniTarih;
    if (!YeniCari.isEmpty() && YeniCari != Ust.Cari.Kod) {
        if (!CariBilgiGetir(YeniCari, header.Cari, FQuery2))
            return false;
        LeaveOldCustomer(made, header);
    }

    OrderLines lines(made, header);
    for (int i = 0; i < made.FGnlKalemler.KalemAdedi(); i++)
        lines.DropWhenDelivered(i);
    const TSourceDocuments sources = lines.RemoveMarked();
    if (sources.empty())
        return false;
    TSourceParts parts(made, FAltFat);
    parts.Read(made.FGnlKalemler.KlmList(), HasCosts(Ust));
    KeepFreeGoodsLinked(Ust, made);
    const TVatRates vat(made, header);
    QStringList taken;
    for (int i = 0; TGnlKalem* line = made.FGnlKalemler.GetKalem(i); i++) {
        taken += QString::number(line->IncKeyNo);
        LinkToSource(*line, Ust);
        lines.TakeOpenPart(*line);
        RenewVat(vat, *line);
        parts.TakeLine(*line, line->IncKeyNo);
        PlaceAsNewLine(*line, header, i + 1);
    }
    parts.GiveCosts(header);
    made.Ust = header;
    const TUstBilgiler source = Ust;
    TCompletion completion(made, {.withholding = tctCalcWithOrderValue, .ofOffers = true});
    completion.AddOnlySource(source);
    completion.Calculate();
    const bool counted = made.IsSiparis() && !Prm.OrdersMayBeExceeded();  // offers take nothing of a request
    const ProgramScope program(ProgramFor(YeniAltFat));
    return made.HesapOncesiKontroller()
        && SaveConverted({.source = *this,
            .made = made,
            .number = DN,
            .ownTransaction = AutoTransaction,
            .sources = sources,
            .beside =
                [&] {
                    if (counted)
                        CheckOrderedLines(source, taken);
                },
            .parts = &parts});
}
