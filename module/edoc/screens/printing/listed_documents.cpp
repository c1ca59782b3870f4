/*
 * Turns the choices of a screen into the query for its list and into the condition for its number
 * picker. The query applies dates, ranges and branches, while the picker looks only at direction
 * and kind within the current branch.
 */
#include "module/edoc/screens/printing/listed_documents.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/boxes/list_manager.h"
#include "module/ui/pickers/card_pickers.h"

QString TListedEDocuments::Sql() const
{
    TEFatKisit filter;
    filter.TarihKisitTipi = dateKind;
    filter.ftirsip = received ? "2" : "1";
    filter.DbFatBasTar = dates.from;
    // Stretched to the end of the day, so documents recorded during the last day are included.
    filter.DbFatBitTar = dates.to.date().endOfDay();
    filter.Irsaliye = waybills;
    // Other branches come in only when the company record is that of the head office.
    filter.subelerDahil = allBranches && NeededSession().Company().MerkezMi;
    filter.BelgeNoBas = numbers.from, filter.BelgeNoBit = numbers.to;
    filter.CariKodBas = customers.from, filter.CariKodBit = customers.to;
    filter.VergiNoBas = taxNumbers.from, filter.VergiNoBit = taxNumbers.to;
    return TZarfManager(received ? TFatGelen : TFatGiden).GetFaturaBazliSQLtext(filter);
}

TTableCondition TListedEDocuments::ForPicker() const
{
    TTableCondition listed = cards::OfThisBranch();
    listed.And("DURUM <> 1230").And(received ? "ZARF_TIP = 2" : "ZARF_TIP = 1");
    if (waybills)
        return listed.And(
            received ? "FTIRSIP = '4' And ZARF_FTIRSIP = 4" : "FTIRSIP In ('3', '8') And ZARF_FTIRSIP = 3");
    // FTIRSIP '3' occurs among sent waybills too, so the envelope's kind separates them. Coalesce
    // keeps rows without that kind, since a null would fail Not In.
    return listed.And(received ? "FTIRSIP = '2'" : "FTIRSIP In ('1', 'P', '3')")
        .And("Coalesce(ZARF_FTIRSIP, 0) Not In (3, 4)");
}
