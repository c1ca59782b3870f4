// The statement behind each list of envelopes and e-documents; for screens without a statement of their own, its rows
// as objects with their display columns.
//
//     TZarfManager inbox(TGelen);
//     grid.SQL.SetText(inbox.GetSQLtext(filter));
#pragma once
#include "module/edoc/engine/records/list_sql.h"
#include "platform/ui/control.h"
#include <QVariant>

enum TZarfType : uint8_t {
    TGiden,  // sent envelopes
    TGelen,
    TFatGiden,  // the documents that were sent
    TFatGelen,
    TLogZarf,     // every envelope
    TSistemYanit  // received envelopes without a system response
};

struct TZarfColumn {
    int Id;  // its place, which GetValue of an item takes
    QString Name, Caption;
    bool Visible = true;
    TAlignment Align = taLeftJustify;
    int Width = -1;  // -1: the screen decides
};

struct TListedItem {
    virtual ~TListedItem() = default;
    virtual QVariant GetValue(int column) const = 0;  // as it is shown; an empty text for other columns
};

struct TZarfItem : TListedItem {
    QString ZarfId, CariKodu, CariIsim, Aciklama;
    QDateTime Tarih;
    int ZarfTip = 0, Durum = 0, Yedek3 = 0, IncKeyno = 0, SubeKodu = 0;
    TZarfType MasterZarfTip = TGiden;
    QVariant GetValue(int column) const override;
};

struct TFatuItem : TListedItem {
    int FatInckeyNo = 0, IncKeyNo = 0, EFatIncKeyNo = 0;  // of the envelope, the header row and the e-document
    QString GibFatirsNo, FatirsNo, FtirSip, CariKod, SenderName, SenderVNo, CariIlce, CariIl;
    QDateTime Tarih, KayitTarihi, HariciFatIptalTarih;
    int DovizTip = 0, ProfileId = 0;
    QString DovizTipIsim;
    double DovizTutar = 0, GenelToplam = 0, Kdv = 0, Otv = 0;
    QString Yedek1, Durum, ZarfId, KullaniciIsim, KontrolAciklama, UUID, Yedek10;
    QVariant GetValue(int column) const override;
};

class TZarfManager {
public:
    explicit TZarfManager(TZarfType kind);
    QString GetSQLtext(TEFatKisit filter) const;
    // The filter of a list by document still holds the texts that were chosen in its boxes.
    QString GetFaturaBazliSQLtext(TEFatKisit filter) const;
    void FillList(bool subelerDahil, const QDateTime& from, const QDateTime& to);

    const TZarfType Kind;
    std::vector<std::unique_ptr<TListedItem>> ZarfList;
    std::vector<TZarfColumn> ZarfColumn;
};
