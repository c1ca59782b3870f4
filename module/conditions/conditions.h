// The engine of sales conditions. Hazirla prepares it for a document and its condition code; DetayVer then tells what
// each line gets.
#pragma once
#include "module/conditions/condition_records.h"
#include "module/invoice/document/document.h"
class TFiyatManager;
class LineRow;
struct TFiyatSorgusu;
struct TListPrice;
struct TStokFiyati;

struct TKosulDetaySorgusu {
    const TGnlKalem* Kalem = nullptr;  // null: the row IncKeyNo of the condition Kod
    int OdemeGun = 0;
    QDateTime Tarih;                   // rows valid on this day
    QDateTime VarsayilanFiyatTarihi;   // day of the price, unless the row names one
    uint8_t VarsayilanListeFiyat = 0;  // number of the price, where no row fits
    bool IskontoOkuma = false;         // without the discounts
    QString Kod;
    double IncKeyNo = -1;
    bool AnaKosulKullan = false;  // the line's own condition code does not count
};

bool IsUnderCondition(const TUstBilgiler& header);

class TKosul {
public:
    explicit TKosul(const TGnlFat& GnlFat);
    ~TKosul();
    bool Hazirla(const QString& Kod, const TGnlFat& GnlFat);  // false: no further conditions
    bool IsPreparedFor(const TUstBilgiler& header) const;     // its condition, customer and day
    void SetListeFiyat(uint8_t N) { listeFiyat = N; }         // this price list instead of the conditions'; 0: theirs
    void TakeListOfTerm(int days);                            // of the nearest one, where it has one for each
    // The same, and the list where none of its rows names one: that of the payment days, else of special code 1, the
    // customer or the condition itself.
    int ListFor(const TUstBilgiler& header);
    int ListOfCustomer(const TUstBilgiler& header);  // PriceNumberOf, which is read once
    int ListOfLines(const TUstBilgiler& header);     // by which the lines go, under a condition or not
    TKosulFlag ChosenDays() const;  // its user chooses them: for their list (fgVade), or their discount (fgIskFaiz)
    // the newest valid row, of the document or of a line, is closed
    bool GenelKontrol(bool Genel, const QString& Kod, const QDateTime& Tarih);
    void DetayVer(const TKosulDetaySorgusu& Sorgu, TKosulDetay& Sonuc);
    // discounts of the line that was evaluated last, ranges applied
    void IskontolariVer(const TGnlKalem& Kalem, TIskontolar& Isk) const;
    // What the terms make of a price of the lists, where the days until payment or the discounts are to be in it.
    double PriceUnder(const TKosulDetay& terms, const TGnlKalem& line, const TListPrice& listed) const;
    // discounts of the document in the first three
    void GenelIskontolariVer(const TGnlFat& GnlFat, TIskontolar& Isk) const;
    bool TakesDiscountOfCard() const;  // it names no first one, and leaves that to the customer's card
    TIskontolar DiscountsFor(const TDiscountBase& base) const;  // with that one
    TIskontolar DiscountsOf(const TGnlFat& document) const;

    // Turnover, of the line that was evaluated last.
    bool CiroUygulamasiVar(const PARAM& Prm) const;
    static bool CirodaMalFazlasiVarMi(const QString& S);  // this extra text marks free goods that are given by hand
    double GetCiroTopIsk(const TGnlKalem& Kalem, const TGnlFat& GnlFat);  // what lines before it have had of the budget
    double GetCiroMalFIsk(const TGnlKalem& Kalem, const TGnlFat& GnlFat);         // free quantity, or discount a unit
    double TurnoverBefore(const TGnlKalem& line, const TGnlFat& document) const;  // the same, whatever kind it is of
    bool TakesTurnover(const TGnlKalem& Kalem, const TGnlFat& GnlFat) const;
    double CiroButcesi() const;
    double CiroKullanimi(const TGnlKalem& Kalem) const;  // what a line costs the budget

    class TReadTogether {  // until the end of the block only these lines are evaluated, and read for all at once
    public:
        TReadTogether(TKosul& engine, const std::vector<const TGnlKalem*>& lines);
        ~TReadTogether();
        TReadTogether(const TReadTogether&) = delete;
    private:
        TKosul& engine;
    };

    class TClosedRows {  // until the end of the block they alone count: lines may have what they gave
    public:
        explicit TClosedRows(TKosul& of) : engine(of) { engine.byClosedRows = true; }
        ~TClosedRows() { engine.byClosedRows = false; }
        TClosedRows(const TClosedRows&) = delete;
    private:
        TKosul& engine;
    };

    // Of one of the stocks that are read together, or alone.
    TStokFiyati ListedPrice(const TFiyatSorgusu& wanted) const;
    TFiyatManager ListedFor(const TKosulDetay& terms, const TGnlKalem& line) const;  // in every currency
    // What was read for a line counts for its next questions, until another one is asked for or this says that it has
    // become old: whoever types a line leaves several fields that its terms go by.
    void ForgetLine();
    double WastageOf(const QString& stock) const;  // that of the stock times that of the customer

    int GetIlaveCount() const { return int(FEkListe.size()); }
    const TIlaveSartlar& GetIlave(int Index) const { return FEkListe.at(size_t(Index)); }

    TKosulMas FKosulMas, FEkKosulMas;  // of the document; read last for a line or a further condition
    TKosulGenel FKosulGenel;           // with the further conditions
    // of the last line: the result, and its row before the further conditions
    TKosulDetay FKosulDetay, FSatirKosulDetay;
    QStringList FEkKosulIncKeyNoList;  // rows for groups of lines among them
private:
    struct Evaluation;
    class Reads;
    double TurnoverOfOthers(const TGnlFat& document) const;
    double ReadTurnoverOfOthers(const TGnlFat& document) const;
    double RateOfDay(int currency) const;  // at which the lines of the document turn their prices into lira
    TIskontolar GeneralDiscounts(const TDiscountBase& base) const;
    bool ReadMaster(const QString& Kod, TKosulMas& Rec);
    TKosulMas NullKosulMas() const;
    bool ReadGeneral(const QString& Kod, TKosulGenel& Rec);
    TKosulDetay ReadDetail(const LineRow& row, const QString& Kod, bool forLine, bool IskontoOkuma) const;
    TKosulDetay NullKosulDetay() const;
    bool CollectExtra();
    void AddExtra(const TIlaveSartlar& extra);
    void RunScript(const TGnlKalem& Kalem, std::vector<TKosulDetay>& extra, TKosulDetay& Sonuc);

    const std::unique_ptr<TXQuery> FQuery;  // its rows are gone with the next read
    const std::unique_ptr<PARAM> GnlPrm;
    const std::unique_ptr<TUstBilgiler> FatUst;
    QHash<QString, TKosulMas> extraMasters;  // of the further conditions: read once for the document, as its own is
    Reads& ReadsOf(const TGnlKalem* line);
    std::unique_ptr<Reads> together, alone;
    std::vector<TIlaveSartlar> FEkListe;
    uint8_t listeFiyat = 0;
    bool byClosedRows = false;
    std::map<std::pair<QChar, int>, int> customersLists;  // by special code 1 and the customer's list
    QString KosulPolitikaVBCode;
    friend class TKDetayCOM;
};

double IskKademele(double A, double B);  // one rate on what the other left: 10 and 20 make 28
// a value of a further condition joined with the one so far
double KosulDegeri(TIlaveSekli Mod, double Ek, double Ana);
TKosulGenel GenelBirlestir(const TKosulGenel& Ana, const TKosulGenel& Ek, TIlaveSekli Mod);
TKosulDetay DetayBirlestir(const TKosulDetay& Ana, const TKosulDetay& Ek, const TIlaveSartlar& Ilave);
double KosulMalFazlasi(const TMalFazlasi& MalFazlasi, double Miktar, int Ondalik);  // free quantity for a quantity

enum class TCiroSekli : uint8_t { GoodsByValue, GoodsByQuantity, Discount };  // how a turnover budget is spent
struct TCiroDurumu {
    TCiroSekli Mode;
    double Remaining, MaxRate;  // of the budget; the percent of a line that it pays at most
    double Quantity, Price;
    int QuantityDecimals = 3, AmountDecimals = 2, RateDecimals = 2;
};
double CiroPayi(const TCiroDurumu& of);  // the free quantity of a line, or its discount a unit
// The customer gets what he asked for, and pays for less: the budget pays for the rest, as far as it goes. "engine" is
// prepared for the document.
void TakeTurnover(TKosul& engine, const TGnlFat& document, TGnlKalem& line);      // for goods that have had none of it
bool GiveBackTurnover(TKosul& engine, const TGnlFat& document, TGnlKalem& line);  // the whole again; false: it had none
void LeaveTurnover(TGnlKalem& line);                                              // of one that is known to have some
double& TurnoverShare(TGnlKalem& line);                                           // its free goods, or discount a unit
int TermOfTurnover();                                                             // that its share is (LineTerm)
// A line that is put right, or deleted, leaves more or less to those behind it. Where the budget has the same for a
// line as when it was asked last, that stays as it is.
void NoteTurnover(TKosul& engine, TGnlFat& document);    // what it has for lines that came from the tables
bool FollowTurnover(TKosul& engine, TGnlFat& document);  // false: all of them stay
void TakeTurnoverAnew(TGnlFat& document);                // of a copy: the budget has paid for the other one already
// Before lines are written, in their transaction: whoever draws on the same budget waits here. Raises when it no longer
// holds what was promised to the lines of the document, or to the one line.
void CheckTurnoverBudget(const TGnlFat& document, const TGnlKalem* line = nullptr);
bool CiroTutarIskontosu();       // the company spends budgets as discounts
bool CiroBelgesi(TAltFat kind);  // documents of this kind draw on them
