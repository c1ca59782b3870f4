// Non-deductible expenses (KKEG) of a purchase invoice, and the packaging contribution (GEKAP) of any document.
#pragma once
#include "module/invoice/document/document.h"
#include <map>
#include <set>
struct TNDSVal;

struct TKKEGDetails {                     // of one line, or summed for one ledger account
    double NormalKDV = 0, NormalOTV = 0;  // the line's whole taxes
    double KKEGKDV = 0;                   // VAT that stays deductible
    double KKEGOTV = 0;                   // special tax that goes into the expense, negative
    double KKEGToplam = 0;                // not deductible
    double KKEGKDVsizToplam = 0;          // taken off the goods amount
    double KKEGGiderToplam = 0;           // expense
    double KKEGFarkKDV = 0;               // VAT that is not deductible
    double KKEGStokIndToplam = 0, KKEGKDVIndKdvsizToplam = 0, KKEGNazimToplam = 0;
    QString StokDetHes, ProjeKodu, ReferansKodu;
};

struct TExpenseLimits {  // of purchases; what goes back to a supplier was split by those of the day of its invoice
    double rent = 0, carTaxes = 0, share = 0;
};
TExpenseLimits ExpenseLimitsOf(const TGnlFat& document, const TGnlKalem& line);
// Bought, or given back to its supplier, and not deducted as other goods are.
bool IsLimitedExpense(const TGnlFat& document, const TGnlKalem& line);
// What may be deducted of the VAT of such a line.
double DeductibleVat(const TExpenseLimits& limits, const TGnlKalem& line, double vat, double quantity);

// As long as it lives, the document's VAT is lower by what may not be deducted.
class TKKEGManager {
public:
    explicit TKKEGManager(TGnlFat& gnlFat) : fat(gnlFat) {}
    ~TKKEGManager();
    TKKEGManager(const TKKEGManager&) = delete;

    bool IsMaliyetKalemFaturasi();                   // cost-item invoice
    bool IsGetAddKdvReflist(int index);              // line qualifies: it gets an entry
    void AddNormalKDV(int index, double KDVTutar);   // line's VAT
    void SetKKEGNormalKdv(int index, double value);  // changes it, when there is an entry
    // computes a line, once
    void AddAndCheckKalem(const QString& key, double fiyat, int kalemIndex, const TNDSVal& aNdsVal);

    double GetKKEGToplam(int index) const { return Of(index).KKEGToplam; }
    // non-deductible amount without VAT
    double GetKKEGKDVsizToplam(int index) const { return Of(index).KKEGKDVsizToplam; }
    double GetKKEGKdv(int index) const { return Of(index).KKEGKDV; }          // its VAT
    double GetKKEGNormalKdv(int index) const { return Of(index).NormalKDV; }  // full VAT of the line
    double GetKKEGOtv(int index) const { return Of(index).KKEGOTV; }          // special tax, line
    double GetKKEGOTVToplam() const { return Sum(&TKKEGDetails::KKEGOTV); }   // special tax, document
    double GetIndKdvKKEGMatrah() const { return Sum(&TKKEGDetails::KKEGKDVIndKdvsizToplam); }
    double GetKKEGGenelFarkKDVToplami() const { return Sum(&TKKEGDetails::NormalKDV) - Sum(&TKKEGDetails::KKEGKDV); }
    // Of the whole document, or of the lines of a project and reference code.
    double GetKKEGGenelToplam() const { return Sum(&TKKEGDetails::KKEGToplam); }
    double GetKKEGGenelToplam(const QString& aProje, const QString& aReferans) const
    {
        return Sum(&TKKEGDetails::KKEGToplam, aProje, aReferans);
    }
    double GetKKEGGenelGiderToplam() const { return Sum(&TKKEGDetails::KKEGGiderToplam); }
    double GetKKEGGenelGiderToplam(const QString& aProje, const QString& aReferans) const
    {
        return Sum(&TKKEGDetails::KKEGGiderToplam, aProje, aReferans);
    }
    double GetKKEGKDVFark() const { return Sum(&TKKEGDetails::KKEGFarkKDV); }
    double GetKKEGKDVFark(const QString& aProje, const QString& aReferans) const
    {
        return Sum(&TKKEGDetails::KKEGFarkKDV, aProje, aReferans);
    }
    double GetKKEGNazimToplam() const { return Sum(&TKKEGDetails::KKEGNazimToplam); }
    double GetKKEGNazimToplam(const QString& aProje, const QString& aReferans) const
    {
        return Sum(&TKKEGDetails::KKEGNazimToplam, aProje, aReferans);
    }

    // Accounts of the company. Where MuhStokBaz holds they come from the stocks, and the sums stand here by account.
    bool MuhStokBaz() const { return Code("KKEGSTOKBAZINDA") == "E"; }
    bool NazimHesapKullan() const { return Code("KKEGNAZIMKULLAN") == "E"; }  // memorandum accounts are used
    QString GetIndMuhKod() const { return OfCompany("KKEGKDV"); }             // non-deductible amount
    QString GetGiderMuhKod() const { return OfCompany("KKEGGIDER"); }         // expense
    QString GetIndKDVMuhKod() const { return OfCompany("KKEGDETAYKDV"); }     // non-deductible VAT
    QString GetNazimMuhKod(QChar Taraf) const;                                // memorandum account, 'B' or 'A'
    std::map<QString, TKKEGDetails> DictKDVHes, DictKDVDetHes, DictGiderHes, DictNazimBorcHes, DictNazimAlacakHes;

    double GetGekapTutar() const;                                                          // packaging contribution
    double GetGekapAmbTutar() const;                                                       // its packaging part
    void GetGekapSatisMuhKod(QString& Hesap) { Hesap = Code("GEKAPSATISHES"); }            // its account: sales
    void GetGekapSatisIadeMuhKod(QString& Hesap) { Hesap = Code("GEKAPSATISIADEHES"); }    // sales returns
    void GetGekapAlisMuhKod(QString& Hesap) { Hesap = Code("GEKAPALISHES"); }              // purchases
    void GetGekapAlisIadeMuhKod(QString& Hesap) { Hesap = Code("GEKAPALISIADEHES"); }      // purchase returns
    void GetGekapSatisAmbMuhKod(QString& Hesap) { Hesap = Code("GEKAPSATISAMBALAJHES"); }  // packaging, sales
    // packaging, sales returns
    void GetGekapSatisIadeAmbMuhKod(QString& Hesap) { Hesap = Code("GEKAPSATISIADEAMBALAJHES"); }
    void GetGekapAlisAmbMuhKod(QString& Hesap) { Hesap = Code("GEKAPALISAMBALAJHES"); }  // packaging, purchases
    // packaging, purchase returns
    void GetGekapAlisIadeAmbMuhKod(QString& Hesap) { Hesap = Code("GEKAPALISIADEAMBALAJHES"); }
private:
    const TKKEGDetails& Of(int index) const;
    double Sum(double TKKEGDetails::*amount) const;
    double Sum(double TKKEGDetails::*amount, const QString& project, const QString& reference) const;
    void TaxLimit(TKKEGDetails& line, double quantity, double price) const;
    void CostItem(TKKEGDetails& line, double quantity, double price) const;
    void Rent(TKKEGDetails& line, double quantity, double price) const;
    void ExpenseShare(TKKEGDetails& line, double quantity, double price) const;
    void LowerVat(double rate, double amount);
    void AddToAccounts(const TKKEGDetails& line, int stockDetail);
    QString Code(const char* column) const;  // of the company's parameters
    QString OfCompany(const char* column) const { return MuhStokBaz() ? QString() : Code(column); }

    TGnlFat& fat;
    TExpenseLimits limits;
    std::map<int, TKKEGDetails> lines;  // by line index
    std::set<int> computed;
    std::map<double, double> lowered;          // VAT by rate
    mutable std::map<QString, QString> codes;  // read when the first one is asked for
};
