// The GEKAP records of invoices: a document, its lines, their packaging. They are written at once, but the row of a
// tied line always has the quantity of the invoice line's row: one that is being corrected comes with the invoice's
// save. Each list is read with one statement; a save or a deletion keeps its list up to date.
#pragma once
#include "module/invoice/lines/packaging/gekap_item.h"
#include <QDateTime>
#include <optional>

enum TGekapBelgeTip : uint8_t { btIthalat, btAlis, btSatis, btHepsi };  // import, purchase, sale; all, for the report

struct TBelgeItem {
    int INCKEYNO = 0;
    TGekapBelgeTip Tip = btAlis;
    QString BelgeNo, CariKodu;
    QDateTime Tarih;
    double StokTutar = 0, AmbalajTutar = 0;
};

struct TInvoiceLine {  // as far as GEKAP cares
    int key = 0, sira = 0;
    QString stock;
    double quantity = 0;  // in the first unit
    int unit = 1;
};

struct TGekapAmounts {
    double product = 0, packaging = 0;
};

class TGEKAPEngine {
public:
    std::vector<TBelgeItem> BelgeList;
    std::vector<TBelgeKalem> KalemList;
    std::vector<TAmbalaj> AmbalajList;

    void FillBelgeList(int most);  // the newest first
    // The range of numbers counts for one kind only; an empty first number or date is no limit.
    void FillBelgeListForReport(TGekapBelgeTip pTip, const QString& pFatNo1, const QString& pFatNo2,
        const QDateTime& Tar1, const QDateTime& Tar2);
    void FillKalemList(int BelgeID, int onlyOfLine = 0);
    void FillAmbalajList(int KalemID);

    // A record that another user has deleted meanwhile raises. A document and a tied line that he has made are used.
    void BelgeKaydet(TBelgeItem& Belge);
    void KalemKaydet(const TBelgeItem& Belge, TBelgeKalem& Kalem);
    void AmbalajKaydet(const TBelgeKalem& Kalem, TAmbalaj& Ambalaj);
    // With everything that belongs to it.
    void BelgeSil(int BelgeID);
    void KalemSil(int KalemID);
    void AmbalajSil(int AmbalajID);

    // The GEKAP line of an invoice line, made or brought up to its quantity; it is then the only one of KalemList.
    TBelgeKalem FollowInvoiceLine(const TBelgeItem& Belge, const TInvoiceLine& line);
};

std::optional<TBelgeItem> FindGekapDocument(TGekapBelgeTip kind, const QString& number, const QString& customer);
TGekapItem NewGekapItem(const QString& stock);  // an empty one where there is no such stock
TBelgeKalem YeniKalemOlustur(const TInvoiceLine& line);
std::optional<TGekapAmounts> GekapAmountsOf(const TInvoiceLine& line);     // nothing: it has no GEKAP line
void FollowStoredInvoice(const QString& number, const QString& customer);  // tied lines take the stored quantities
