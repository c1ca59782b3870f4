// Withholding of VAT: the codes with their shares and accounts, and what a document withholds by rate.
#pragma once
#include "module/core/containers/memory_index.h"
#include "module/invoice/document/header_record.h"
#include "platform/base/errors.h"
#include <functional>
#include <map>
#include <memory>
class TGnlFat;
class TXQuery;

struct TTevkifatKod {
    QString FKod;  // a value of special code 2
    QString FSatisHesapKodu, FAlisHesapKodu;
    double FPay = 0, FPayda = 0;            // withheld share: 9/10
    int FIsletmeKodu = -1, FSubeKodu = -1;  // -1: all
    QDateTime FBitisTarihi;                 // last day of its use; none: no end
    int FEDevletTevKod = 0;                 // what e-documents call it
    const QString& Hesap(QChar GC) const { return GC == 'G' ? FAlisHesapKodu : FSatisHesapKodu; }
};

// What somebody said of a document's totals. It stands beside what is worked out of it, so that each calculation does
// so anew. Reached by GivenOf (totals/given.h).
struct TGivenTotals {
    bool withheld = false;       // a share of the VAT, as -1 in the second extra cost asks for it
    double part = 0, whole = 0;  // that share, where the lines tell it, each its own; else both are 0
    bool LinesTell() const { return whole != 0; }
    bool ofWhole = false;       // all that the document was made of has one: so has what takes its place
    std::optional<double> vat;  // as a supplier's paper has it. It stands as long as the VAT that is calculated
    double calculatedVat = 0;   // is the same as then
    double vatOfLines = 0;      // the VAT that the last calculation yielded, whatever VAT took its place
    bool specialTax = false;    // withheld, of the stocks whose cards say so
    double rate = 1;            // of the currency that the totals are in: an e-invoice may have them in its own
    // By cost, and by an order or offer that had agreed another amount: this one stays when lines of that change.
    std::map<std::pair<int, QString>, std::optional<double>> costs{};
};

// One for each document. The table is read when the first code is asked for; most documents withhold nothing.
class TTevkifatManager {
public:
    TGivenTotals Given;
    TTevkifatManager() = default;
    explicit TTevkifatManager(std::vector<TTevkifatKod> codes)
        : rows(std::make_shared<const std::vector<TTevkifatKod>>(std::move(codes)))
    {}
    // The branch's own code before that of its business unit before that of all. Found: it becomes the active one.
    bool FindKey(int SubeKodu, const QString& OzelKod, const QDateTime& BelgeTarih);
    bool FindOfEDocument(int branch, int code, const QDateTime& day);  // by what e-documents call it
    TTevkifatKod FAktifTevKod;                                         // of the last successful search
private:
    const std::vector<TTevkifatKod>& Rows();
    bool Find(int branch, const QDateTime& day, const std::function<bool(const TTevkifatKod&)>& isWanted);
    std::shared_ptr<const std::vector<TTevkifatKod>> rows;
};

// Withheld VAT by rate (KdvOranMetni) and code; the code is empty where the whole document is withheld alike.
class TTevkifatKdvIndex : public TMemoryIndex<TTevkifatKdvDetay> {
public:
    TTevkifatKdvIndex() : TMemoryIndex(2) {}
};
inline QString KdvOranMetni(double KdvOran) { return QString::number(KdvOran, 'g', 15); }  // "20", "0.5"

struct TOzelKod2KdvSozluk : std::map<QString, TOzelKod2KdvHesap> {};  // VAT accounts by special code 2

// Special code 2 as withheld VAT asks for it: what bills a price difference has a mark of its own there, and withholds
// by the code of what it corrects.
QString WithholdingCodeOf(const TUstBilgiler& header);

void GetTevkifatHesapKodu(const QString& Kod, QChar GC, QString& Hesap);  // account of a code; empty when it is unknown
// valid for the document
void GetTevkifatHesapFromDoc(
    const QString& Kod, QString& Hesap, QChar GC, const QString& Varsayilan, const TGnlFat& Fat);
// Account of withheld VAT by rate: that of the code, else that of all codes; else the result stays as it is. The side
// is 'C' or 'G'.
void GetTevkifatKdvHesapKodu(const QString& Taraf, int Modul, const QString& TevKod, QString& Hesap, double KdvOrani);
// of deferred VAT
void GetTecilTerkinMuhKod(TXQuery& q, bool Satis, const QString& BorcAlacak, QString& Hesap, double KdvOrani);
