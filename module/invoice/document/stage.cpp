#include "module/invoice/document/stage.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"

Stage StageOf(const TGnlFat& document)
{
    if (!IsStored(document))
        return Stage::NotStored;
    const TUstBilgiler& asStored = document.EskiUst;  // or the source, while an invoice is made of it
    const bool before = !asStored.FatIrs_No.isEmpty() && asStored.FtIrSip == document.Ust.FtIrSip,
               billed = OneOf(asStored.FtIrSip, {afSSIrs, afSAIrs, afSPSIrs, afSPAIrs});  // nobody goes on in it
    return before && (billed || asStored.Update_Kodu != 'Y') ? Stage::Finished : Stage::Unfinished;
}

QString FinishedAs(const TGnlFat& document)
{
    return StageOf(document) == Stage::Finished ? QString(document.EskiUst.FatIrs_No) : QString();
}

bool SaveLeavesUnfinished(const TGnlFat& document)
{
    const TFlagler& flags = document.Flagler;
    return document.Save.StaysUnfinished || (flags.contains(fgEfatura) && !flags.contains(fgEfaturaSakla));
}

bool ConvertsWaybills(const TGnlFat& document)
{
    return document.Save.Converts == Origin::Waybills
        || (document.Flagler.contains(fgTopluFat) && document.Save.Converts != Origin::Orders);
}

bool WaitsForItsUser(const TGnlFat& transfer)
{
    return transfer.FAltFat == afDepo && !TransferCariyeIslenir(transfer.Prm, transfer.Ust);
}

QString NamedOrder(TAltFat kind, const TGnlKalem& line)
{
    return IsInvoice(kind) && line.OrderOfWaybill > 0 ? QString() : QString(line.STra_SIPNUM);
}

Origin OriginOf(TAltFat kind, const TGnlKalem& line)
{
    if (IsOrder(kind) || IsRequestOrOffer(kind))
        return line.Irsaliyeno.isEmpty() && line.Ambarkabulno.isEmpty() ? Origin::ByHand : Origin::Offers;
    if (IsInvoice(kind) && !line.Irsaliyeno.isEmpty())  // the line of a waybill names the waybill itself
        return Origin::Waybills;
    return NamedOrder(kind, line).isEmpty() ? Origin::ByHand : Origin::Orders;
}

Origin OriginOf(const TGnlFat& document)
{
    const TGnlKalem* first = document.FGnlKalemler.IlkKalem();
    return first ? OriginOf(document.Ust.FtIrSip, *first) : Origin::ByHand;
}

bool NamesItsSource(TAltFat kind, const QString& waybillNo) { return !IsWaybill(kind) && !waybillNo.isEmpty(); }

QString SourceNumber(const TGnlFat& document, const TGnlKalem& line)
{
    return NamesItsSource(document.Ust.FtIrSip, line.Irsaliyeno)
        ? QString(line.Irsaliyeno)
        : NamedOrder(document.Ust.FtIrSip, line);
}

bool ReturnsGoodsOfInvoice(const TGnlFat& document, const TGnlKalem& line)
{
    return IsReturn(document.Ust.Tipi) && !line.KalemDetay.IadeFaturaNo.isEmpty();
}

bool IsAgreedElsewhere(const TGnlFat& document, const TGnlKalem& line)
{
    return !SourceNumber(document, line).isEmpty() || ReturnsGoodsOfInvoice(document, line);
}

Origin ConvertedFrom(const TGnlFat& document)
{
    const bool typedHere = IsStored(document) && !WasOpened(document);
    return typedHere ? Origin::ByHand : OriginOf(document);
}

bool IsMadeOfDeliveries(const TGnlFat& document)
{
    const Origin origin = ConvertedFrom(document);
    return origin == Origin::Orders || origin == Origin::Waybills;
}

bool IsBeingMadeOf(const TGnlFat& document, Origin from)
{
    return StageOf(document) == Stage::NotStored && OriginOf(document) == from;
}

bool WasOpened(const TGnlFat& document) { return document.Flagler.contains(fgDuzeltme); }
