// What the line in the editor may take of orders, waybills, requests and offers.
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/waybills/pieces.h"

// Works out how much of each source line the document in the form may still take. QueryOf turns a
// source and a number into a search; OpenOnOrders and OpenOnWaybills start from stored quantities
// and correct them for lines that are new, changed or deleted in the form; OpenLines filters and
// sorts the result for the editor. For sources other than waybills TakenBy prepares that
// correction by link, and GiveBack subtracts the rows that the save replaces. The last methods use
// these results to limit free goods. Nothing here changes the line or the member taken.
TLineSources::TTaken TLineSources::TakenBySave(TSource source) const { return TakenBy(source, nullptr); }

TLineSources::TTaken TLineSources::TakenByOthers(TSource source) const { return TakenBy(source, form.FAktifKalem); }

// Sums are net of what the database already counts. If a row was stored with 4 and its line now
// has 7, the result is 7 less 4, thus 3. A line that is left out adds nothing, but its stored row
// is still given back.
TLineSources::TTaken TLineSources::TakenBy(TSource source, const TGnlKalem* leftOut) const
{
    const bool inParts = GnlFat->IsFatura() && GnlPrm->IrsaliyeParcalama == 'E';
    TTaken taken;
    QSet<int> replaced = GnlFat->FGnlKalemler.SilinenSatirlar;  // rows, by the save
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList()) {
        // Stored lines are skipped while the form's lines are those of the database, since the
        // source has their goods counted already. The line that is left out doesn't count as
        // stored, so that its row gets into replaced.
        const bool isLeftOut = line.get() == leftOut,
                   isStored = line->IncKeyNo > 0 && form.LinesAreStored() && !isLeftOut,
                   isOfWaybill = inParts && !line->Irsaliyeno.isEmpty();  // that delivered it, and keeps the rest
        if (isStored || isOfWaybill)
            continue;
        if (line->IncKeyNo > 0)
            replaced += line->IncKeyNo;
        const TLink link = LinkOf(source, *line);
        if (isLeftOut || link.number.isEmpty())
            continue;
        TPieces& pieces = taken[{link.number, link.lineNo}];
        pieces.goods += line_editor::GoodsOf(*line);
        pieces.freeGoods += FreeGoods(*line);
    }
    if (!replaced.isEmpty())
        GiveBack(source, replaced, taken);
    return taken;
}

void TLineSources::GiveBack(TSource source, const QSet<int>& rows, TTaken& taken) const
{
    const TFields fields = FieldsOf(source);
    TXQuery q;
    // Reads the stored goods of these rows, summed by source link. Where L_YEDEK9 is -1 the second
    // quantity counts, less its free goods in KKMALF. Rows without a source number are left out,
    // and so are rows whose IRS_INCKEYNO points to a movement of the kinds afSPSIrs or afSPAIrs.
    q.RecSQL(Sql("Select %3, %4, Sum(Case When L_YEDEK9 = -1 Then STHAR_GCMIK2 -"
                 " Coalesce(KKMALF, 0) Else STHAR_GCMIK + Coalesce(EXPORTMIK, 0) - Coalesce(STHAR_MALFISK, 0) End),"
                 " Sum(Case When L_YEDEK9 = -1 Then KKMALF Else STHAR_MALFISK End) From %5 L"
                 " Where INCKEYNO In %1 And %3 > '' And Not Exists (Select 1 From TBLSTHAR Where"
                 " INCKEYNO = L.IRS_INCKEYNO And STHAR_FTIRSIP In %2) Group By %3, %4",
        SqlPiece{KeyList(rows)}, QStringList{QChar(AltFatKod[afSPSIrs]), QChar(AltFatKod[afSPAIrs])},
        SqlPiece{fields.numberColumn}, SqlPiece{fields.lineColumn}, SqlPiece{KalemTablosu(AltFat)}));
    for (; !q.Eof(); q.Next()) {
        TPieces& pieces = taken[{q.Fields(0).AsString(), q.Fields(1).AsInteger()}];
        // An entry may become negative, and that is meant to be kept: a deleted row of 5 gives -5,
        // and subtracting this in OpenOnOrders makes 5 more available.
        pieces.goods -= q.Fields(2).AsFloat();
        pieces.freeGoods -= q.Fields(3).AsFloat();
    }
}

static const TSpecialParam slipsSeeOtherDeliveries{
    "FATURA", "SIPAMBARREHBER", 43543, "Where transfers are counted apart, warehouse slips are offered"};

TSipKalanSorgu TLineSources::QueryOf(TSource source, const QString& number) const
{
    const TUstBilgiler& header = GnlFat->Ust;
    const bool anyCustomer = AltFat == afLokalDepo || SlipKinds.contains(AltFat)
        || IsOrder(AltFat);  // whoever was offered something may order it under another code
    // Orders are searched without a contract, so that WhyNotOrder and Pick can find those of
    // another one and say so. Stock comes from the row in the editor; a caller that asks for
    // another line has to replace it, as OpenFor does.
    TSipKalanSorgu query{.GnlSipNo = number,
        .StokKod = TEditedRow{*form.KalemQ}.Text("STOK_KODU"),
        .SipAltFat = KindOf(source),
        .HTurControl = !IsOrder(AltFat),  // an offer may be closed once it is ordered
        .BaglantiNo = source == Order || IsOrder(AltFat) ? 0 : header.BaglantiNo,  // else refused by name
        .CariKod = anyCustomer ? TCariKodu() : header.Cari.Kod,
        .Local_Depo = TransferKinds.contains(AltFat) || (SlipKinds.contains(AltFat) && !slipsSeeOtherDeliveries.IsOn()),
        .SipIhrTipKont = source == Order && AltFat >= afDepo};
    // The delivery customer falls back to the customer of the document when Cari_Kod2 is empty.
    if (source != Waybill && AltFat != afDepo && !anyCustomer && GnlPrm->SATIRBAZITESLIMCARI == 'E')
        query.TesCariKod = header.Cari_Kod2.isEmpty() ? QString(header.Cari.Kod) : QString(header.Cari_Kod2);
    return query;
}

std::vector<TLineSources::TOpenLine> TLineSources::OpenOnOrders(
    TSource source, const TSipKalanSorgu& query, const TTaken& taken, bool tolerance) const
{
    const TUstBilgiler& header = GnlFat->Ust;
    const bool givesBack = source == Order && IadedeSaticiSipGetir();
    // A percentage made into a factor: 5 becomes 0.05. Returns that give back an order get no
    // tolerance.
    const double beyond = tolerance && source == Order && GnlPrm->FAZTESORANKONT && !givesBack
        ? GetFazTesOran(*form.Query2, header.Cari.Kod, query.StokKod, *GnlPrm, header.Tarih) / 100
        : 0;
    std::vector<TOpenLine> openLines;
    for (const TSipKalanKalem& line : GnlFat->Sources.SipTesKalMikGetir(query)) {
        // The tolerance goes by the ordered quantity, not by what is open: with 100 ordered, 60
        // open and a factor of 0.05, the line may take 65.
        TOpenLine openLine{line, line.Acik() + line.Miktar * beyond, line.AcikMalFazlasi() + line.MalFazlasi * beyond};
        // A return can take what the order has delivered, so the open quantity is replaced and not
        // added to.
        if (givesBack)
            openLine = {line, line.Delivered() - line.SevkKalanMiktar, line.DeliveredFree()};
        if (const auto pieces = taken.find({line.FisNo, line.KontNo}); pieces != taken.end()) {
            openLine.goods -= pieces->second.goods;
            openLine.freeGoods -= pieces->second.freeGoods;
        }
        openLines.push_back(openLine);
    }
    return openLines;
}

// Pieces of a line that is already listed are added to it. A second entry with the same link would
// have the goods of other invoice lines subtracted twice in OpenOnWaybills, once from each entry.
static void AddPieces(TSipKalanListe& lines, const TSipKalanListe& pieces)
{
    for (const TSipKalanKalem& piece : pieces) {
        const auto rest = std::ranges::find_if(lines,
            [&](const TSipKalanKalem& line) { return line.FisNo == piece.FisNo && line.KontNo == piece.KontNo; });
        if (rest == lines.end()) {
            lines.push_back(piece);
            continue;
        }
        rest->Miktar += piece.Miktar;
        rest->MalFazlasi += piece.MalFazlasi;
    }
}

// Waybills know what stored lines of invoices have set aside. The document in the form knows better: what its deleted
// lines held is open again, what its new ones hold is taken, and the line in the editor may have its own piece again.
std::vector<TLineSources::TOpenLine> TLineSources::OpenOnWaybills(const TSipKalanSorgu& query) const
{
    TSipKalanListe lines = GnlFat->Sources.SipTesKalMikGetir(query);
    AddPieces(lines, GivenUp->OpenAgain(query));
    const TJoinedGoods joined = JoinedBefore(GnlFat->Ust);
    const TGnlKalem& old = form.FEskiKalem;
    std::vector<TOpenLine> openLines;
    for (const TSipKalanKalem& line : lines) {
        const TLink link{line.FisNo, line.KontNo};
        TOpenLine& openLine = openLines.emplace_back(TOpenLine{line, line.Acik(), line.AcikMalFazlasi()});
        // Goods of joined lines are stored under other numbers and places. Each is searched with a
        // copy of the query, and what is open there is added to this line.
        if (const auto others = joined.find({line.FisNo, line.KontNo}); others != joined.end())
            for (const auto& [number, place] : others->second) {
                TSipKalanSorgu other = query;
                other.GnlSipNo = number;
                other.SipKontNo = place;
                for (const TSipKalanKalem& more : GnlFat->Sources.SipTesKalMikGetir(other)) {
                    openLine.goods += more.Acik();
                    openLine.freeGoods += more.AcikMalFazlasi();
                }
            }
        // Subtracts lines of this document that the stored counts don't know yet, which lack their
        // own key or that of the waybill line. The line in the editor is passed over, as it is the
        // one that asks.
        for (const TGnlKalemPtr& other : GnlFat->FGnlKalemler.KlmList())
            if ((other->Irs_Inckeyno <= 0 || other->IncKeyNo <= 0) && other.get() != form.FAktifKalem
                && LinkOf(Waybill, *other) == link) {
                openLine.goods -= other->STra_GCMIK;
                openLine.freeGoods -= other->STra_MALFISK;
            }
        if (old.IncKeyNo <= 0 || LinkOf(Waybill, old) != link)
            continue;
        // Gives back what the edited line held before. STHAR_GCMIK includes the free goods, so
        // they are taken off here and added apart: 12 with 2 free ones gives back 10 and 2.
        openLine.goods += old.KoliStok ? old.STra_GCMIK2
                                       : StoredGoods(form, "STHAR_GCMIK - Coalesce(STHAR_MALFISK, 0)", old.STra_GCMIK);
        openLine.freeGoods +=
            old.KoliStok ? old.KKMalF : StoredGoods(form, "Coalesce(STHAR_MALFISK, 0)", old.STra_MALFISK);
    }
    return openLines;
}

// The variant is compared here and not in the query. While the row has none, lines of all variants
// stay. A request that isn't being ordered keeps its lines even with nothing left, since its
// quantity is offered whole.
std::vector<TLineSources::TOpenLine> TLineSources::OpenLines(
    TSource source, const TSipKalanSorgu& query, bool tolerance) const
{
    const bool answers = source == Request && !IsOrder(AltFat);  // whole, by any number of offers
    std::vector<TOpenLine> openLines;
    if (answers)
        for (const TSipKalanKalem& line : GnlFat->Sources.SipTesKalMikGetir(query))
            openLines.push_back({line, line.Miktar, line.MalFazlasi});
    else
        openLines =
            source == Waybill ? OpenOnWaybills(query) : OpenOnOrders(source, query, TakenByOthers(source), tolerance);
    // Sums of doubles leave tiny remainders: 0.3 - 0.1 - 0.2 isn't exactly 0. Rounding to 8
    // decimals keeps such a line from counting as open, and a source that is overdrawn shows 0.
    for (TOpenLine& openLine : openLines) {
        openLine.goods = std::max(RoundToDecimals(openLine.goods, 8), 0.0);
        openLine.freeGoods = std::max(RoundToDecimals(openLine.freeGoods, 8), 0.0);
    }
    const QString variant = TEditedRow{*form.KalemQ}.Text("YAPKOD");
    std::erase_if(openLines, [&](const TOpenLine& openLine) {
        const bool isOther = !variant.isEmpty() && openLine.line.YapKod != variant;
        return isOther || (!answers && openLine.goods + openLine.freeGoods <= 0);
    });
    // Callers take the first line, so the order matters. The sort is stable, and within each group
    // lines stay as the search gave them.
    std::ranges::stable_sort(openLines, {}, &TOpenLine::OnlyFree);  // what is paid goes first
    return openLines;
}

// No value means that the line has no link, while an empty TOpenLine means that the link has
// nothing left. FreeGoodsLeft turns the first into no limit and the second into 0.
std::optional<TLineSources::TOpenLine> TLineSources::Linked(const TLinks& links) const
{
    const TSource source = GnlPrm->IrsaliyeParcalama == 'E' && links[Waybill].lineNo > 0 ? Waybill : Order;
    const TLink& link = links[source];
    if (link.lineNo <= 0)
        return {};
    TSipKalanSorgu query = QueryOf(source, link.number);
    query.SipKontNo = link.lineNo;
    const std::vector<TOpenLine> openLines = OpenLines(source, query);
    return openLines.empty() ? TOpenLine() : openLines.front();
}

double TLineSources::FreeGoodsLeft() const
{
    const std::optional<TOpenLine> source = Linked(taken);
    return source ? source->freeGoods : std::numeric_limits<double>::infinity();
}

TLineSources::TPieces TLineSources::OpenFor(TSource source, const TGnlKalem& line) const
{
    const TLink link = LinkOf(source, line);
    TSipKalanSorgu query = QueryOf(source, link.number);
    // The line may be another than the one in the editor, so its own stock replaces that of the
    // row.
    query.StokKod = line.STra_KOD;
    query.SipKontNo = link.lineNo;
    TPieces open;
    for (const TOpenLine& openLine :
        source == Waybill ? OpenOnWaybills(query) : OpenOnOrders(source, query, TakenBySave(source), false)) {
        open.goods += openLine.goods;
        open.freeGoods += openLine.freeGoods;
    }
    // Rounding and the floor of 0 come after the sum, so a shortage in one entry reduces what
    // another has left.
    return {std::max(RoundToDecimals(open.goods, 8), 0.0), std::max(RoundToDecimals(open.freeGoods, 8), 0.0)};
}

// Goods have to equal the remembered rest: if 10 and 2 free ones were left, 10 gives 2, and 9
// gives no value.
std::optional<double> TLineSources::FreeGoodsOfRest(double goods) const
{
    return goods > 0 && goods == rest.goods ? std::optional(rest.freeGoods) : std::nullopt;
}

// With 5 wanted, 2 had and 3 left, the answer is 3. With 1 left it stays at 2, since what the line
// has isn't cut. Wanting fewer than it has passes without a search, and without a source the
// infinite limit lets all 5 through.
double TLineSources::FreeGoodsUpTo(double wanted, double had) const
{
    return wanted > had ? std::max(had, std::min(wanted, FreeGoodsLeft())) : wanted;
}
