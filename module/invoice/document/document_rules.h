// Rules over a document in memory.
#pragma once
#include "module/invoice/document/document.h"
struct PARAM;
struct TAmountRules;

bool IsTevkifatUygulanir(const TGnlFat& Fat);                 // VAT is withheld
bool KdvSifirVar(const TGnlFat& Fat);                         // zero VAT somewhere
bool IstisnaGerekli(const TGnlFat& Fat);                      // needs an exemption code
bool SigaraKalemVar(const TGnlFat& Fat);                      // cigarette customer and line
bool KoliKalemVar(const TGnlKalemler& Kalemler);              // parcel lines
bool IsEIrsaliyeUygulanir(TAltFat AltFat, const PARAM& Prm);  // second customer code applies
bool IsEczaciBelgesi(const TUstBilgiler& Ust);                // pharmacist sale
bool IsGeciciKdvSifirlama(const TGnlFat& Fat);                // extra costs without VAT for now
// foreign flag and a foreign line: `Prm.DOVIZ_TAKIP` 'E' and `DovizliKalemVarMi`
bool HasDovizliKalem(const TGnlFat& Fat);
// The extra cost that withheld income tax (stopaj) stands in; 0: none. It comes back where its invoice withheld it.
int IncomeTaxCost(const TGnlFat& Fat);
struct TStayTax {
    int cost = 0;  // the extra cost that it stands in; 0: this document has none
    double rate = 0;
    int account = 0;  // among the other accounts of the stock's ledger detail
};
TStayTax AccommodationTax(const TGnlFat& Fat);  // comes back where its invoice had it
// Nobody may deduct the VAT of these goods. Their invoice is stored with it in its prices; what goes back states it.
bool VatIsCost(const TGnlFat& Fat);
bool PutsVatIntoPrices(const TGnlFat& Fat);
int GetLineExemptionCode(const TGnlFat& Fat, int KalemIndex);  // exemption code; -1 = of the document
// What the e-invoice of a sale registered for export will ask for, and who has booked it can no longer give; empty:
// nothing is missing
QString MissingForRegisteredExport(const TGnlFat& Fat);
bool IsOzelKodIstisna(const QString& Kod, TIhrIthTip Tip, int EBelgeTipi);  // code is a valid exemption
double RiskLimitTutar(TAltFat AltFat, double Oran, double Tutar);           // tolerance of customer orders
// its net price follows from the line: it has no part in what all lines share
bool HasOwnNetPrice(const TGnlFat& Fat, const TGnlKalem& Line);
bool IsSalesWaybillOption(const PARAM& Prm, TAltFat AltFat);  // special freight of sales waybills
// transfers stand on the account: all, or by a setting those with special code 2 "K"
bool TransferCariyeIslenir(const PARAM& Prm, const TUstBilgiler& Ust);
// The foreign-trade program, where there is one, keeps the invoices of what crosses the border.
bool KeptByForeignTrade(const TUstBilgiler& Ust);
bool IsIhracKayitli(const TGnlFat& Fat);     // export on which nobody owes the taxes
double OdenecekTutar(const TGnlFat& Fat);    // the total without taxes that nobody owes
bool KdvAyriIslenir(const TGnlFat& Fat);     // VAT is owed apart from the rest
bool MatchesOtherTotal(const TGnlFat& Fat);  // it may be rounded to what the other side wrote
// A saved invoice keeps the rules that it was saved with, whatever is set since. What comes back is worked out as it
// was when it went: by the rules of its invoice, else by those of the side that it has its prices from.
TAmountRules AmountRules(const TGnlFat& Fat);
bool CountsFreeGoods(const TGnlFat& Fat);  // apart from those that are paid for. Returns do, too, where VAT was paid
QString SavedRules(const TAmountRules& Rules);  // for its header: E or H for each, as settings say it, and the rounding
bool IsRounded(const TGnlFat& Fat);             // its rounding counts in the grand total
long double RoundingUnit(const TGnlFat& Fat);   // to which it is rounded: a lira, tens, hundreds and so on
double RoundingOf(const TGnlFat& Fat, long double exact);  // what rounds such a total to it
bool CanPostRounding(double rounding);  // of a purchase: there is an account for it, or nothing is posted
int PriceNumberOf(const TUstBilgiler& Ust, const PARAM& Prm);  // by special code 1, else the customer's; 0: neither
bool IsGeneralParamOn();                                       // mixed-parcel switch of the company (misleading name)
// condition on FATKALEMILISKI: what joins lines of the document; kinds without such lines match nothing
QString BelgeIliskileri(const TUstBilgiler& Ust);
bool CariHareketGerekli(const TGnlFat& Fat);  // movement is written although the total may be 0
double FiyatFarkHesapla(bool OranMi, double Yeni, double Eski, double Oran);  // difference, with tolerance
bool FiyatFarkPozitif(bool OranMi, double Yeni, double Eski, double Oran);    // it is above 0
double OranTutar(double a, double b, double c);                               // a × b × c / 100
bool FloatGreaterOrZero(double Deger, double Sinir);                          // limit 0, or value not below it
