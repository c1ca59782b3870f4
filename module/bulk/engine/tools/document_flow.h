// A document among those that it was made from and those made from it.
#pragma once
#include <QDateTime>
#include <vector>

struct TBelgeAkisItem {
    QString BelgeNo;
    QString BelgeTip;  // its FTIRSIP; "S" a dispatch order, "Y" a loading order
    QString CariKodu;
    QDateTime Tarih{};
    QString BelgeTipTitle() const;
    unsigned Renk() const;  // 0xRRGGBB
};

struct TLinkItem {
    size_t from_, _to;  // places in the list of items
    bool operator==(const TLinkItem&) const = default;
};

struct TDocumentFlow {
    explicit TDocumentFlow(TBelgeAkisItem centre);
    std::vector<TBelgeAkisItem> Items;  // the centre is the first
    std::vector<TLinkItem> Links;
    std::vector<int> Ranks() const;  // of each item: its column, to the right of all that it was made from
private:
    size_t AddItem(TBelgeAkisItem item);
    void ReadLinks(bool backwards);
    QHash<QString, size_t> places;
};
