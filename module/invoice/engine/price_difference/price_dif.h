// The document that bills the price differences of a saved purchase invoice. Its lines move no goods: each has an
// amount as its price, and the quantity that it concerns as its second quantity.
#pragma once
#include "module/invoice/document/error_list.h"
#include "module/invoice/engine/price_difference/differences.h"

// Which stock a new line carries: one for all, its source's, or the one named in a user field of the source's card.
enum TItemType : uint8_t { itConstant, itSelf, itUserDef1, itUserDef8 = itUserDef1 + 7 };

class TPriceDif {
public:
    TPriceDif(TGnlFat& Fat, TAltFat DocType) : FAltFat(DocType), FGnlFat(Fat) {}

    const TAltFat FAltFat;  // of the new document
    std::vector<TDiffItem> FarkList;
    bool KdvDahil = false;  // their amounts include VAT
    TGnlFatNo Faturano;     // after a save the number that it got
    QDateTime Tarih;
    TItemType ItemType = itSelf;
    QString ConstItem;
    bool Kumule = false;  // one line for each stock and VAT rate
    QString OzelKod1;
    bool BForm = false;
    bool ReferansKaynakBelgeden = false;  // lines keep the reference code of their source
    QString ReferansKodu;
    bool IadeHesapKullan = false;  // posted to the accounts of returns

    QString GetInvoicePreview();  // HTML; empty without lines
    // Saves and posts the document, marks the source and links the two, all or nothing. False: HataFrm says why.
    bool SaveInvoice();
    THataForm HataFrm;
private:
    struct TStock {
        QString code, name;
    };
    bool PrepareInvoice();  // false: there are no lines
    void PrepareHeader();
    QHash<QString, TStock> ReadItemStocks() const;  // by the stock of the source line
    TGnlKalem DifferenceLine(const TGnlKalem& source, const TStock& stock, double amount) const;
    QString MarkSource() const;  // answers what stood in the place of the mark
    void SaveDiffLinks(const QString& formerMark) const;

    TGnlFat& FGnlFat;
    std::unique_ptr<TGnlFat> FYeniFat;
};

void ClearAmountsAndLinks(TGnlKalem& line);  // a copy of a line keeps nothing that belongs to its own document
QString PreviewPage(const TGnlFat& document);
