// What an export e-invoice needs beyond the document: its dossier, payment type and transport, and the packing list
// (çeki listesi), which spreads the quantities of the lines over packages and containers.
#pragma once
#include "module/invoice/document/document.h"

struct TIhracatKalemItem {  // a line of the document
    int KalemInckeyno = 0;  // 0: it cannot be packed until the document is saved
    int Sira = 0;
    QString StokKodu, StokAdi, Gtip;
    double Miktar = 0;     // not packed yet
    double ilkMiktar = 0;  // of the line
};

struct TIhracatCekiItem {  // a row of the packing list
    int Inckeyno = -1;     // until it is saved
    int KalemInckeyno = 0, KalemSira = 0;
    QString StokKodu, StokAdi, Gtip;
    QString PaketNo, PaketTip, KonteynerTip, KonteynerNo;
    double Miktar = 0;  // written by SetMiktar alone
    double KapAdedi = 0;
};

// One exporter's way: several invoices share a dossier, which their reference names ("D-17&..."), each line is one
// package, and a line's second quantity is its price without freight and insurance.
bool IsExportByDossier();
QString DossierOfReference(const TUstBilgiler& header);  // empty when it names none

class TIhracatEfatObj {
public:
    // Reads all of it; a document without a dossier gets one. TeslimCari: the rows name the delivery customer.
    explicit TIhracatEfatObj(TGnlFat& document, bool TeslimCari = false);

    std::vector<std::unique_ptr<TIhracatKalemItem>> KalemItemList;
    std::vector<std::unique_ptr<TIhracatCekiItem>> CekiItemList;
    QString DosyaNo;
    QString NakliyeTipi = "0";  // to "9", the transport modes of UN/ECE Recommendation 19; 0: not said
    int OdemeTipi = 0;
    TEvent<> OnDataChanged;  // the packing list, or what is open of a line

    TIhracatCekiItem& NewCekiItem(const TIhracatKalemItem& line);  // at the end of the list, with nothing in it yet
    bool SetMiktar(TIhracatCekiItem& item, double quantity);  // false, and no change: the line does not hold so much
    void RemoveCekiItem(TIhracatCekiItem& item);
    TIhracatKalemItem* LineOf(const TIhracatCekiItem& item) const;
    void SaveAndUpdate();  // all or nothing; of two users the later one's list stands, whole

    // For the e-invoice; each is empty where nothing is known.
    QString GetGTip(int lineKey) const;
    QString GetPaketTypeCode(const QString& packageType) const { return packageTypes.value(packageType).PaketKod; }
    QString GetPaketMarka(const QString& packageType) const { return packageTypes.value(packageType).PaketMarka; }
    QString EfatOdemeTip() const;
private:
    struct TPaketItem {
        QString PaketKod, PaketMarka;
    };
    struct TValuePlace {  // the row that holds one of the dossier's values
        const char *table, *column;
        QString keyColumns, keyValues, condition;
    };
    QString OfDocument() const;
    TValuePlace PlaceInDocumentRow(const char* table, const char* column) const;
    TValuePlace TransportPlace() const;
    TValuePlace PaymentPlace() const;
    void PackWholeLines(const TGnlFat& document);
    void OpenDossier();
    void ReadLines(const TGnlFat& document);
    void ReadPackingList();
    void ReadPackageTypes();
    void WriteValue(const TValuePlace& place, const QString& value) const;
    void WritePackingList(const std::vector<int>& lineKeys) const;
    void TakeRowKeys(const std::vector<int>& lineKeys);

    const QString number, customer;
    const QChar kind;
    const int branch, decimals;
    const bool byDossier = IsExportByDossier();
    QHash<int, TIhracatKalemItem*> lineByKey;
    QHash<QString, TPaketItem> packageTypes;
};

QHash<QString, QString> TariffCodesOfStocks(const QStringList& stocks);  // GTIP as the cards name it, by stock code
