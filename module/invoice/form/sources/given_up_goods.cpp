/*
 * Keeps a list of source lines that the document's lines have let go, and ties goods to them again
 * when they are typed anew. Changes and deletions enter through NoteGivenBack, Keep writes the
 * list into the header's JSON, and Recall reads it back when another document number is in hand.
 * Take, FollowQuantity and TakeGift compare the list with what is still open at the sources and
 * pass the match to the form's source part. Pieces of waybills that wait for a save are handled
 * apart, by WaitsForSave and OpenAgain.
 */
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/conditions/line_relations.h"
#include "module/conditions/variants/variant_codes.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/waybills/pieces.h"
#include <QJsonArray>

// ---- Noting them

void TGivenUpGoods::NoteGivenBack(const TGnlKalem& before, const TGnlKalem* now)
{
    // A null now counts as other goods. The later conditions test this first, since they would
    // dereference it.
    const bool other = !now || now->STra_KOD != before.STra_KOD || now->Yapkod != before.Yapkod;
    const TSource source = other || GnlPrm->IrsaliyeParcalama == 'E'
        ? form.Sources->SourceOf(before)
        : TLineSources::Order;  // whose rest is open
    const TLink link = TLineSources::LinkOf(source, before);
    // An order line cut from 10 to 6 counts as less, one raised from 6 to 10 doesn't. With another
    // code, or deleted, it counts whatever its quantity.
    const bool less = other || TLineSources::LinkOf(source, *now) != link
        || line_editor::GoodsOf(*now) < line_editor::GoodsOf(before),
               beside = source == TLineSources::Waybill
        && !other;  // what is typed beside a line that stays didn't come with it
    // The source line must be one that can be asked for again, so it needs a document number and a
    // line number above 0. Lines in a parcel are left out.
    if (less && !beside && (IsInvoice(AltFat) || IsWaybill(AltFat) || IsOrder(AltFat)) && !link.number.isEmpty()
        && link.lineNo > 0 && !before.IsInParcel())
        Note({before.STra_KOD, source, link, before.IncKeyNo});
}

void TGivenUpGoods::Note(const TGoods& given)
{
    // This has to come before the entry is added: with a new document number it empties the list,
    // and a later call would take the entry along.
    Recall();
    // Equality includes the row, so two deleted rows of one source line both stand here. Keep,
    // which leaves the row out, stores them once.
    if (std::ranges::find(givenUp, given) == givenUp.end())
        givenUp.push_back(given);
}

// What a line has earned by its own quantity, it has already.
void TGivenUpGoods::HandOnFreeGoods(const TGnlKalem& before, const TGnlKalem* now)
{
    const TSource source = form.Sources->SourceOf(before);
    const auto isOfThese = [&](const TGnlKalem& line) {
        return line.STra_KOD == before.STra_KOD && line.Yapkod == before.Yapkod
            && form.Sources->SourceOf(line) == source
            && TLineSources::LinkOf(source, line) == TLineSources::LinkOf(source, before);
    };
    // A line that stays with the same stock, variant and source line keeps its free goods itself,
    // so nothing is handed on. Nor is it where the old line lacked goods, free goods or a source
    // line.
    if (FreeGoods(before) <= 0 || Goods(before) <= 0 || TLineSources::LinkOf(source, before).lineNo <= 0
        || !form.Malfazlasi || (now && isOfThese(*now)))
        return;
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    const auto next = std::ranges::find_if(lines, [&](const TGnlKalemPtr& line) {
        return isOfThese(*line) && Goods(*line) > 0 && !line->IsInParcel()
            && !(form.ConditionsApply() && form.Kosullar->HasFreeGoodsAsGiven(*line));
    });
    if (next == lines.end())
        return;
    // With 5 free goods on the old line and 3 open at its order, 3 are handed on; from a waybill
    // it is all 5.
    const double free = source == TLineSources::Waybill  // which has them back as they were billed
        ? FreeGoods(before)
        : std::min(FreeGoods(before), form.Sources->OpenFor(source, before).freeGoods);
    if (free <= 0)
        return;
    TGnlKalem line = **next;
    // The ratio is read before the free goods grow, because FollowFreeGoods is given the one from
    // before the change. All this happens on a copy, which ChangeLines then puts in the place of
    // the listed line.
    const double pieces = PiecesPerPaid(line);
    TakePieces(line, Goods(line), FreeGoods(line) + free);
    FollowFreeGoods(*GnlFat, line, pieces);
    form.Feed->ChangeLines({{int(next - lines.begin()), line}});
}

// Goes by source and link alone, so several entries for one source line leave together, whatever
// their stock or row.
void TGivenUpGoods::Forget(TSource source, const TLink& link)
{
    std::erase_if(givenUp, [&](const TGoods& one) { return one.source == source && one.link == link; });
}

// The reference is to the list itself, so a later Note, Forget or change of document shows through
// it.
const std::vector<TGivenUpGoods::TGoods>& TGivenUpGoods::All()
{
    Recall();
    return givenUp;
}

// Recall looks for this name in headers that Keep has written, so stored documents depend on its
// spelling.
static constexpr char kGivenUp[] = "GivenUp";

// Under its kind and number: a copy has given up nothing.
static QString KeyOfGivenUp(TAltFat kind, const QString& number) { return QChar(AltFatKod[kind]) + number; }
static QString KeyOfGivenUp(const TUstBilgiler& document) { return KeyOfGivenUp(document.FtIrSip, document.FatIrs_No); }

void TGivenUpGoods::Recall()
{
    const TUstBilgiler& header = GnlFat->Ust;
    // The exchange notes the new number and yields the old one. If they are equal the list is
    // loaded already, and reading it again would lose what was noted since.
    if (std::exchange(givenUpBy, header.FatIrs_No) == header.FatIrs_No)
        return;
    givenUp.clear();
    // The places 0 to 3 are those that Keep writes: stock, source, number, line number. The row
    // isn't stored, so recalled goods have row 0 and WaitsForSave is false for them. A header
    // without this key adds nothing.
    const auto recall = [&](const QString& externalRefId, const QString& key) {
        for (const QJsonValue& each : HeaderJson(externalRefId)[kGivenUp][key].toArray())
            givenUp.push_back({each[0].toString(), TSource(each[1].toInt()), {each[2].toString(), each[3].toInt()}});
    };
    recall(header.ExternalRefId, KeyOfGivenUp(header));
    QStringList waybills;
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
        if (GnlFat->IsFatura() && !line->Irsaliyeno.isEmpty())
            waybills += line->Irsaliyeno;
    if (waybills.isEmpty())
        return;
    const TAltFat kind = form.IrsAltFat;  // what its waybills had given up, the invoice lacks as well
    TXQuery q;
    // The waybills may be found under one of several kinds, but their entries are looked up under
    // the key of form.IrsAltFat in each case.
    for (q.RecSQL(Sql("Select FATIRS_NO, EXTERNALREFID From TBLFATUIRS Where SUBE_KODU = %1 And FTIRSIP In %2 And "
                      "FATIRS_NO In %3 And CARI_KODU = %4 And EXTERNALREFID Is Not Null",
             int(GnlFat->FSube_Kodu), SetAsideKinds(GnlFat->IsSatisTarafi()) << QChar(AltFatKod[kind]), waybills,
             QString(header.Cari.Kod)));
         !q.Eof(); q.Next())
        recall(q.Fields(1).AsString(), KeyOfGivenUp(kind, q.Fields(0).AsString()));
}

void TGivenUpGoods::Keep()
{
    // Needed even if nothing was given up in this visit: the header is written below, and an
    // unread list would replace the stored one with an empty one.
    Recall();
    QJsonArray kept;
    for (const auto& [stock, source, link, gone] : givenUp) {
        const QJsonArray each{stock, int(source), link.number, link.lineNo};
        // Source lines that a line of the document names again are dropped here, so the stored
        // list holds just what is still missing.
        if (!kept.contains(each) && std::ranges::none_of(GnlFat->FGnlKalemler.KlmList(), [&](const TGnlKalemPtr& line) {
                return TLineSources::LinkOf(source, *line) == link;
            }))
            kept.append(each);
    }
    KeepInHeader(GnlFat->Ust, kGivenUp, kept.isEmpty() ? QJsonValue() : QJsonObject{{KeyOfGivenUp(GnlFat->Ust), kept}});
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    if (GnlFat->IsFatura() && GnlPrm->IrsaliyeParcalama == 'E'
        && (!lines.SilinenSatirlar.isEmpty() || std::ranges::any_of(lines.KlmList(), [](const TGnlKalemPtr& line) {
               return line->Iliskiler.IrsaliyeDegisti;
           })))
        KeepJoinedGoods(*GnlFat);
}

// ---- What is open of them

bool TGivenUpGoods::WaitsForSave(const TGoods& one) const
{
    // Both row and link must match. A line that kept its row but now names another waybill line
    // has let go of this piece too.
    const auto stays = [&](const TGnlKalemPtr& line) {
        return line->IncKeyNo == one.row && TLineSources::LinkOf(TLineSources::Waybill, *line) == one.link;
    };
    return one.source == TLineSources::Waybill && one.row > 0 && !form.LinesAreStored()
        && std::ranges::none_of(GnlFat->FGnlKalemler.KlmList(), stays);
}

// Reads the list as it is loaded. Entries from a stored header have row 0 and don't match, which
// leaves the goods noted in this visit.
bool TGivenUpGoods::WaitFrom(const QString& waybill) const
{
    return std::ranges::any_of(
        givenUp, [&](const TGoods& one) { return one.link.number == waybill && WaitsForSave(one); });
}

// What the invoice has set aside of waybills for lines that are gone is open for it alone: until it is saved where it
// bills them in parts, and from then on where it has them whole.
TSipKalanListe TGivenUpGoods::OpenAgain(TSipKalanSorgu query) const
{
    TSipKalanListe lines;
    if (givenUp.empty())
        return lines;
    const auto isBilled = [this](int row, const TLink& link) {
        return std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(), [&](const TGnlKalemPtr& line) {
            return line->Irs_Inckeyno == row && TLineSources::LinkOf(TLineSources::Waybill, *line) == link;
        });
    };
    // Keyed by the row of the set-aside piece. A joined row with F_YEDEK3 at 12 and F_YEDEK4 at 2
    // adds 10 goods and 2 free goods; a piece with nothing joined has 0 and 0, but still counts as
    // found.
    std::map<int, TLineSources::TPieces> joined;  // what the same line billed, too
    TXQuery q;
    for (q.RecSQL(Sql("Select W.INCKEYNO, W.FISNO, W.STRA_IRSKONT, Coalesce(Sum(J.F_YEDEK3 - Coalesce(J.F_YEDEK4, 0)),"
                      " 0), Coalesce(Sum(J.F_YEDEK4), 0) From TBLSTHAR W Left Join TBLSTHAR J On J.YEDEK13 = W.INCKEYNO"
                      " And J.IRSALIYE_NO = W.IRSALIYE_NO And J.STHAR_FTIRSIP In %3 Where W.IRSALIYE_NO = %1 And"
                      " W.STHAR_ACIKLAMA = %2 And W.STHAR_FTIRSIP In %3 And W.STOK_KODU = %4 And"
                      " W.SUBE_KODU = %5 And Coalesce(W.YEDEK13, 0) = 0 Group By W.INCKEYNO, W.FISNO, W.STRA_IRSKONT",
             GnlFat->Ust.FatIrs_No, GnlFat->Ust.Cari.Kod, SetAsideKinds(GnlFat->IsSatisTarafi()), query.StokKod,
             int(GnlFat->FSube_Kodu)));
         !q.Eof(); q.Next())
        if (const int row = q.Fields(0).AsInteger(); !isBilled(row, {q.Fields(1).AsString(), q.Fields(2).AsInteger()}))
            joined[row] = {q.Fields(3).AsFloat(), q.Fields(4).AsFloat()};
    if (joined.empty())
        return lines;
    const bool sale = GnlFat->IsSatisTarafi();
    // The open quantity is asked for once in each of the two kinds of this side, and lines that
    // aren't pieces found above are passed over. A piece with 4 open and 10 joined comes back with
    // 14.
    for (const TAltFat kind : {sale ? afSSIrs : afSAIrs, sale ? afSPSIrs : afSPAIrs}) {
        query.SipAltFat = kind;
        for (TSipKalanKalem& line : GnlFat->Sources.SipTesKalMikGetir(query))
            if (const auto piece = joined.find(line.IncKeyNo); piece != joined.end()) {
                line.Miktar += piece->second.goods;
                line.MalFazlasi += piece->second.freeGoods;
                lines.push_back(line);
            }
    }
    return lines;
}

// ---- Typed again

void TGivenUpGoods::Take()
{
    Recall();
    // A saved line that needs more could neither be stored then nor leave its order: he is asked before the save.
    const double needed = TEditedRow{*form.KalemQ}.IsNew() ? 0 : form.Line->Goods();
    // The first source that fits is taken and ends the search. A saved line of 8 passes over a
    // source with 5 pieces open, unless the form has a field for that source, and takes one with
    // 10, keeping 8 as the typed quantity. A new line needs 0, so it fits at once.
    for (const auto& [source, openLine] : Open())
        if (form.Sources->HasField(source) || RoundToDecimals(needed - openLine.Pieces(), 8) <= 0) {
            if (needed > 0 && needed < openLine.goods)
                form.QuantityTyped = needed;  // a part stays one: only its code was wrong
            return form.Sources->TakeAgain(source, openLine);
        }
}

void TGivenUpGoods::FollowQuantity()
{
    if (form.Feed->IsFeeding() || !form.LineCodeChanged(TEditedRow{*form.KalemQ}.Text("STOK_KODU")))
        return;
    Recall();
    // A source that is taken but isn't among the given-up goods was named otherwise, and is left
    // alone. So is a line with a typed price.
    const auto wasNamed = [&](const TLink& link) {
        return link.lineNo > 0 && std::ranges::none_of(givenUp, [&](const TGoods& one) { return one.link == link; });
    };
    if (givenUp.empty() || std::ranges::any_of(form.Sources->Taken(), wasNamed) || form.Line->Record().HasTypedPrice())
        return;
    const auto isTaken = [&](const TOpen& each) {
        return form.Sources->Taken()[each.source] == TLink{each.openLine.line.FisNo, each.openLine.line.KontNo};
    };
    std::optional<TOpen> fits;
    // With 5 typed, and 8 and 5 open, the exact 5 wins and ends the loop. Without an exact match
    // the first source with enough is chosen, unless a later one that is already taken has enough
    // too. If none has enough, the line stays as it is.
    for (const TOpen& each : Open()) {
        const double left = RoundToDecimals(each.openLine.Pieces() - form.QuantityTyped, 8);
        if (left == 0 || (left > 0 && (!fits || isTaken(each))))
            fits = each;
        if (left == 0)
            break;
    }
    if (fits && !isTaken(*fits))
        form.Sources->TakeAgain(fits->source, fits->openLine);
}

std::vector<TGivenUpGoods::TOpen> TGivenUpGoods::Open() const
{
    const TEditedRow row{*form.KalemQ};
    const bool sent = line_editor::StaysAsSent(form);  // with its waybill
    std::vector<TOpen> open;
    for (const auto& [stock, source, link, gone] : givenUp) {
        // A new line gets no proposal here from a source that has its own field on the form,
        // waybills excepted.
        const bool proposes = row.IsNew() && source != TLineSources::Waybill
            && form.Sources->HasField(source);  // its own
        if (stock != row.Text("STOK_KODU") || proposes || (sent && source == TLineSources::Waybill))
            continue;
        TSipKalanSorgu query = form.Sources->QueryOf(source, link.number);
        // Narrowed to one source line, so the front of the answer is the line that was given up.
        // If nothing of it is open, the entry is skipped but stays in the list.
        query.SipKontNo = link.lineNo;
        if (const std::vector<TOpenLine> openLines = form.Sources->OpenLines(source, query); !openLines.empty())
            open.push_back({source, openLines.front()});
    }
    return open;
}

void TGivenUpGoods::TakeGift(const TGnlKalem& earner, const QString& stock, double missing)
{
    Recall();
    const TSource source = form.Sources->SourceOf(earner);
    const QString number = TLineSources::LinkOf(source, earner).number;
    const bool inVariants = NeededSession().Company().EsnekYap && IsStockConfigurable(stock);
    for (const TAgreedGift& gift : GiftsThere(*GnlFat, earner)) {
        const auto isThis = [&](const TGoods& one) {
            return one.stock == stock && one.source == source && one.link == TLink{number, gift.place};
        };
        // A configurable stock is added just where this very gift line was given up before, since
        // its variant can't be known otherwise.
        if (gift.stock != stock || (inVariants && std::ranges::none_of(givenUp, isThis)))
            continue;
        // The condition serves as the count: one new line while something is missing, none after
        // that. With 5 missing and two gifts that have 3 and 4 open, the first line takes 3 and
        // the second 2.
        form.Feed->AddEach(missing > 0, [&](size_t) {
            if (!form.Feed->TypeStock(stock))
                return;
            TSipKalanSorgu query = form.Sources->QueryOf(source, number);
            query.SipKontNo = gift.place;
            const std::vector<TOpenLine> open = form.Sources->OpenLines(source, query);
            if (open.empty() || !open[0].OnlyFree())
                return;
            TOpenLine openLine = open[0];
            openLine.freeGoods = std::min(missing, openLine.freeGoods);
            form.Line->SetVariant(openLine.line.YapKod);
            form.Sources->TakeAgain(source, openLine);
            form.StoreCurrentLine(&form);
            missing -= openLine.freeGoods;
        });
    }
}
