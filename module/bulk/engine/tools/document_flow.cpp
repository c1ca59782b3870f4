#include "module/bulk/engine/tools/document_flow.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kinds.h"

namespace {
struct TFlowKind {
    char code;
    int module, title;
    unsigned colour;
};
constexpr TFlowKind kFlowKinds[] = {{'1', 1, 1746, 0x8873B4}, {'2', 1, 1747, 0x8873B4}, {'3', 1, 1748, 0x0590C7},
    {'4', 1, 1749, 0x0590C7}, {'6', 1, 1750, 0xEF7E22}, {'7', 1, 1751, 0xEF7E22}, {'8', 1, 1753, 0x5f03ff},
    {'9', 1, 1752, 0x5f03ff}, {'C', 40, 7, 0xf53da5}, {'D', 40, 8, 0xE31C47}, {'G', 40, 9, 0xf53da5},
    {'H', 40, 10, 0xE31C47}, {'S', 1, 2176, 0xFBC70F}, {'Y', 1, 2177, 0x66A87A}};

const TFlowKind* FlowKindOf(const QString& code)
{
    const auto found = std::ranges::find_if(
        kFlowKinds, [&](const TFlowKind& kind) { return code == QChar(kind.code); });
    return found == std::end(kFlowKinds) ? nullptr : found;
}

QDateTime StoredDateOf(const TBelgeAkisItem& item)
{
    const auto kind = item.BelgeTip.size() == 1 ? KindOfLetter(item.BelgeTip[0]) : std::nullopt;
    TXQuery q;
    const bool found = kind
        && q.RecSQL(Sql("Select TARIH From %1 Where FTIRSIP = %2 And FATIRS_NO = %3 And CARI_KODU = %4",
            SqlPiece{AltFatUstTablo[*kind]}, item.BelgeTip, item.BelgeNo, item.CariKodu));
    return found ? q.Fields(0).AsDateTime() : item.Tarih;
}
}

QString TBelgeAkisItem::BelgeTipTitle() const
{
    const TFlowKind* kind = FlowKindOf(BelgeTip);
    return kind ? GetModuleMessageText(kind->title, kind->module) : QString();
}

unsigned TBelgeAkisItem::Renk() const
{
    const TFlowKind* kind = FlowKindOf(BelgeTip);
    return kind ? kind->colour : 0x3E8BB9;
}

TDocumentFlow::TDocumentFlow(TBelgeAkisItem centre)
{
    if (centre.BelgeTip == "A" || centre.BelgeTip == "E")  // invoiced, wholly or in part
        centre.BelgeTip = "3";
    else if (centre.BelgeTip == "B" || centre.BelgeTip == "F")
        centre.BelgeTip = "4";
    AddItem(std::move(centre));
    ReadLinks(true);
    ReadLinks(false);
}

size_t TDocumentFlow::AddItem(TBelgeAkisItem item)
{
    const QString key = QStringList{item.BelgeNo, item.BelgeTip, item.CariKodu}.join("|#|");
    if (const auto known = places.constFind(key); known != places.constEnd())
        return *known;
    if (item.Tarih.date() <= QDate(1900, 1, 1))
        item.Tarih = StoredDateOf(item);
    Items.push_back(std::move(item));
    return places[key] = Items.size() - 1;
}

// Oracle's procedures fill a temporary table.
void TDocumentFlow::ReadLinks(bool backwards)
{
    const SqlPiece call{Sql("BELGEBAGLANTIGETIR%1(%2, %3, %4)", SqlPiece{backwards ? "2" : ""}, Items[0].BelgeNo,
        Items[0].BelgeTip, Items[0].CariKodu)};
    const bool onOracle = NeededSession().Login().kind == dtOracle;
    TXQuery q;
    if (onOracle)
        q.Execute(Sql("BEGIN KSP_%1; END;", call));
    q.RecSQL(Sql("SELECT DISTINCT KAYNAK_BELGE, KAYNAK_BELGE_TIPI, KAYNAK_CARI, KAYNAK_TARIH, HEDEF_BELGE,"
                 " HEDEF_BELGE_TIPI, HEDEF_CARI, HEDEF_TARIH FROM %1 ORDER BY 1, 5",
        SqlPiece{onOracle ? "BAGLANTITABLE_TEMP" : Sql("KSF_%1", call)}));
    const auto item = [&](int first) {
        return AddItem({q.Fields(first).AsString(), q.Fields(first + 1).AsString(), q.Fields(first + 2).AsString(),
            q.Fields(first + 3).AsDateTime()});
    };
    for (; !q.Eof(); q.Next()) {
        const TLinkItem link{item(0), item(4)};
        if (link.from_ != link._to && !std::ranges::count(Links, link))
            Links.push_back(link);
    }
    if (onOracle)
        q.Execute("DELETE FROM BAGLANTITABLE_TEMP");
}

// No way is longer than the number of items, unless it runs in a circle.
std::vector<int> TDocumentFlow::Ranks() const
{
    std::vector<int> ranks(Items.size());
    for (bool moved = true; std::exchange(moved, false);)
        for (const TLinkItem& link : Links)
            if (const int least = ranks[link.from_] + 1; ranks[link._to] < least && size_t(least) < Items.size()) {
                ranks[link._to] = least;
                moved = true;
            }
    return ranks;
}
