// Lines whose stock is followed by serial number, by cell or by permit have those records before the document is saved.
#include "module/core/diagnostics/profiler.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/billed/brought_goods.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/line_serials.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/cells.h"
#include "platform/database/schema.h"

// Those lines whose movement has no row in the table.
static std::vector<int> LinesWithout(
    TXQuery& q, const char* table, const char* column, const std::vector<std::pair<int, int>>& keysOfLines)
{
    // Each pair holds a line's index and the key of its movement. If there are no keys or the
    // table does not exist, nothing is found and all the given lines come back as missing.
    QStringList wanted;
    for (const auto& [line, key] : keysOfLines)
        wanted += QString::number(key);
    QSet<int> found;
    if (!wanted.isEmpty() && db::CatalogueOf(table))
        for (q.RecSQL(QString("Select Distinct %1 From %2 Where %1 In (%3)").arg(column, table, wanted.join(',')));
             !q.Eof(); q.Next())
            found.insert(q.Fields(0).AsInteger());
    // Keeps the order of the input, so the callers can take the front as the first faulty line.
    std::vector<int> lines;
    for (const auto& [line, key] : keysOfLines)
        if (!found.contains(key))
            lines.push_back(line);
    return lines;
}

bool TGoodsChecks::HesapOncesiSeriKontrol(int& KalemInd)
{
    const TProfiled timing("TGnlFat.HesapOncesiSeriKontrol");
    if (NeededSession().Company().SeriTakibi != 'E' || !document.FSeriListe
        || (document.Save.Converts == Origin::Waybills && Prm.IrsSaklansin == 'E') || Flagler.contains(fgSeriBakma)
        || !GetKKParam(FQuery2, Ust.FtIrSip, Ust.Tipi))
        return true;
    // Serials are looked for only in lines that are tracked, have a positive quantity and lie in a
    // warehouse where serials are kept.
    const TSerialLines serials(document);
    std::vector<std::pair<int, int>> lines;
    for (int i = 0; i < FGnlKalemler.KalemAdedi(); i++) {
        const TGnlKalem& line = *FGnlKalemler.GetKalem(i);
        if (!serials.Tracked(line) || SerialQuantityOf(line) <= 0 || !serials.KeptIn(line.DEPO_KODU))
            continue;
        // A null list means that serials were not loaded, so the stored ones are looked up by key.
        // A list that is there but empty gets key 0, so that stored serials do not speak for it. A
        // filled list needs no look-up.
        if (!line.Seriler)  // a line that is made of a waybill's gets those of the waybill
            lines.emplace_back(i, line.IncKeyNo > 0 ? line.IncKeyNo : line.Irs_Inckeyno);
        else if (line.Seriler->empty())
            lines.emplace_back(i, 0);
    }
    std::vector<int> missing = LinesWithout(FQuery2, "TBLSERITRA", "STRA_INC", lines);
    if (!missing.empty()) {
        // Lots brought beside the lines are used up stock by stock. With 10 brought, lines of 6
        // and 4 leave 4 and 0 and both are covered; a further 1 gives -1 and stays missing. A
        // stock without lots starts at 0. The small tolerance absorbs rounding in the fractions.
        QHash<QString, double> brought = LotsBeside(document);
        std::erase_if(missing, [&](int each) {
            const TGnlKalem& line = *FGnlKalemler.GetKalem(each);
            return (brought[line.STra_KOD] -= SerialQuantityOf(line)) > -1e-8;
        });
    }
    // KalemInd changes only on failure, when it points to the first line to correct.
    if (!missing.empty())
        KalemInd = missing.front();
    return missing.empty();
}

bool TGoodsChecks::CheckDinamikDepoUstTip() const
{
    return OneOf(Ust.FtIrSip, {afSFat, afAFat, afSIrs, afAIrs, afLokalDepo, afAmbarG, afAmbarC});
}

bool TGoodsChecks::DinamikDepoMu(int DepoKod, int SubeKodu)
{
    // A warehouse that cannot be read counts as one without cells.
    return ReadDepot(FQuery2, "C_YEDEK1", DepoKod, SubeKodu) && FQuery2.Fields(0).AsString().startsWith('E');
}

// Goods that move in or out of a warehouse with cells have their place there. A local transfer into one is followed on
// its receiving side.
bool TGoodsChecks::HesapOncesiDinamikDepoKontrol(int& KalemInd)
{
    const TProfiled timing("TGnlFat.HesapOncesiDinamikDepoKontrol");
    // KalemInd is input here and result below. An invoice whose line at that index names a waybill
    // is not checked.
    const TGnlKalem* first = FGnlKalemler.GetKalem(KalemInd);
    if (!CheckDinamikDepoUstTip() || (OneOf(Ust.FtIrSip, {afSFat, afAFat}) && first && !first->Irsaliyeno.isEmpty()))
        return true;
    // Remembers the answer for each warehouse, so many lines from the same one cost a single read.
    std::map<int, bool> cells;
    const auto hasCells = [&](int depot) {
        const auto known = cells.find(depot);
        return known != cells.end() ? known->second : (cells[depot] = DinamikDepoMu(depot, -1));
    };
    std::vector<std::pair<int, int>> moved;
    for (int i = 0; i < FGnlKalemler.KalemAdedi(); i++) {
        const TGnlKalem& line = *FGnlKalemler.GetKalem(i);
        // Lines that already have cells in memory need no look-up in the table.
        if (!GetOtomatikIslemDepo(line.DEPO_KODU, line.Gir_Depo_Kodu) || (line.Hucreler && !line.Hucreler->empty()))
            continue;
        // A list that is present but empty replaces the stored cells, so key 0 is looked up
        // instead of the line's own.
        const bool givenUp = bool(line.Hucreler);  // its stored ones go with the save
        if (hasCells(line.DEPO_KODU))
            moved.emplace_back(i, givenUp ? 0 : line.IncKeyNo);
        else if (Ust.FtIrSip == afLokalDepo && hasCells(line.Gir_Depo_Kodu))
            moved.emplace_back(i, givenUp ? 0 : line.IncKeyNo2);
    }
    const std::vector<int> missing = LinesWithout(FQuery2, "DEPHAR", "STHARINC", moved);
    if (!missing.empty())
        KalemInd = missing.front();
    return missing.empty();
}

bool TGnlFat::HesapOncesiGiibBakiyeKontrol(int& KalemInd, const QStringList& fDiibList, const QStringList& fOldDiibList,
    QString& HataliDiib, double fOldMiktar)
{
    const TGnlKalem* line = FGnlKalemler.GetKalem(KalemInd);
    if (!line || !db::CatalogueOf("IHRDIIBMAS"))
        return true;
    // With ADET 100 and F_YEDEK1 90, a quantity of 10 still fits and 15 exceeds. A permit without
    // a row for this GTIP_NO on the document's date does not count as exceeded.
    const auto exceeds = [&](const QString& permit, double quantity) {
        return FQuery2.RecSQL("Select ADET, F_YEDEK1 From IHRDIIBMAS Where DIIB_NO = " + QuotedSQLStr(permit)
                   + " And GTIP_NO = " + QuotedSQLStr(line->KalemDetay.STHAR_GTIP)
                   + " And BAS_TAR <= " + SQLDateLiteral(Ust.Tarih) + " And BIT_TAR >= " + SQLDateLiteral(Ust.Tarih))
            && quantity + FQuery2.Fields(1).AsFloat() > FQuery2.Fields(0).AsFloat();
    };
    // Without a list the line's own permit is tested, with the growth over the old quantity alone.
    // HataliDiib is not filled on this road.
    if (fDiibList.isEmpty())
        return !exceeds(line->KalemDetay.DIIBNO, line->STra_GCMIK - fOldMiktar);
    // Only permits that were not in the old list are tested, each against the full quantity of the
    // line. The first one exceeded is named and ends the search.
    for (const QString& permit : fDiibList)
        if (!permit.isEmpty() && !fOldDiibList.contains(permit) && exceeds(permit, line->STra_GCMIK)) {
            HataliDiib = permit;
            return false;
        }
    return true;
}

// Orders of marketplaces are invoiced with the series of internet sales.
bool TGoodsChecks::CheckPayerInternetEArchiveSerial(
    const PARAM& aGnlPrm, const QString& aInvoiceNo, const QStringList& aOrderNoList, const QString& aIsSerialValid)
{
    if (aOrderNoList.isEmpty() || aGnlPrm.EARSIVUYGULANSIN != 'E' || !db::CatalogueOf("TBLPAZARYERISIPARISLER")
        || !GetKullaniciSifre() || !GetCachedParamQuery(PRM_PAZARYERI)->IsOn("SIPINTERNETFAT"))
        return true;
    TXQuery q;
    // Rows of the current branch and of branch -1 both count. If none of the orders is found
    // there, any series is accepted.
    if (!q.RecSQL("Select KORVANFISNO From TBLPAZARYERISIPARISLER Where KORVANFISNO In "
            + MultiValueToSqlList(aOrderNoList) + " And SUBEKODU In (-1," + QString::number(NeededSession().Branch())
            + ")"))
        return true;
    // A caller that already knows the answer passes it, and only "E" is a yes. An empty text has
    // the series examined here.
    return aIsSerialValid.isEmpty()
        ? IsEfatSeri(aGnlPrm, aInvoiceNo, nullptr, true, true, false, false)
        : aIsSerialValid == "E";
}

bool TGoodsChecks::CheckPayerInternetEArchiveSerial(
    const PARAM& aGnlPrm, const QString& aInvoiceNo, const QString& aOrderNo, const QString& aIsSerialValid)
{
    // The list always has one element, even for an empty order number, so the test for an empty
    // list does not apply on this road.
    return CheckPayerInternetEArchiveSerial(aGnlPrm, aInvoiceNo, QStringList{aOrderNo}, aIsSerialValid);
}
