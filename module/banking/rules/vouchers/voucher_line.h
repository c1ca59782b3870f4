// One line of a general voucher, as DEKOTRA holds it, and the keys that its postings carry.
#pragma once
#include <QDateTime>
#include <vector>

struct TDekotraItem {
    QString SERI_NO{};
    int DEKONT_NO = 0, SIRA_NO = 0;
    QString C_M{}, KOD{};  // M ledger account, S stock, B bank account, else a customer
    QString B_A{};         // B debit, else credit
    double TUTAR = 0;      // without VAT
    double KDV_ORAN = 0;
    double YEDEK3 = 0, YEDEK4 = 0, YEDEK5 = 0;  // VAT, withheld income tax, SSDF
    double TEV_TUTAR = 0;                       // withheld VAT
    QString TEV_HESAP_KODU{}, TEVMUHKOD{};      // where it is owed, and where it is deducted
    int DOVTIP = 0;
    double DOVTUT = 0, KDVDOVIZ = 0;
    QString DOVTL{};  // D: typed in the foreign currency
    QDateTime TARIH{}, VALORTRH{};
    int VALORGUN = 0;
    double MIKTAR = 0, CEVRIM = 0;
    int OLCUBR = 0, DEPO_KODU = 0;
    QString YAPKOD{};
    QString FISNO{}, ACIKLAMA1{};
    QString REFERANS{}, PROJE_KODU{}, PLASIYER{}, CRAPKOD{};
    QString RAPOR_KODU2{};    // of a customer line: its order
    QString SUBEGIRILECEK{};  // E: the line belongs to the branch YEDEK9
    int YEDEK9 = 0;
    QString BELGE_TIPI{}, ODEME_TURU{};  // for the electronic ledger
    QString ENTEGREFKEY{};
    QString YEDEK1{}, BFORMCARI_KODU{};  // B form: E in it, K in it as an e-document, H not; and for whom
    QString INDKDV{};                    // E: the register of reduced VAT hears of it
    QString EXPORTREFNO{};
    int EXEXPENSETYPE = 0;  // 1 to 27, as ExportExpenseName tells
    QString CMISLENECEK{};  // E: posted to the ledger
    QString GENEL_KDV{};    // lines of a transport's cost: G costs, K VAT, F withheld VAT, C the carrier
    QString ACIKLAMA2{}, ACIKLAMA3{}, ACIKLAMA4{};

    bool IsDebit() const { return B_A == "B"; }
    double Signed(double amount) const { return IsDebit() ? amount : -amount; }
    QString DocumentNo() const { return SERI_NO + QString::number(DEKONT_NO); }
    QString StockDocumentNo() const { return SERI_NO + '/' + QString::number(DEKONT_NO); }
};

enum class TVoucherLineKind : uint8_t { Ledger, Stock, Bank, Customer };
TVoucherLineKind KindOf(const TDekotraItem& line);  // without bank integration a bank line is a customer's

bool SubeGirilebilir();  // lines may name a branch of their own
int GetRealBranchCode(int RecBranchCode, const QString& SubeGirilecek);
int BranchOf(const TDekotraItem& line);       // of its customer or bank movement
int StockBranchOf(const TDekotraItem& line);  // of its stock movement

QString DekontNoMetni(const QString& number);  // as keys hold it
// "11$", branch, series, number: the keys of the voucher's lines begin with it
QString VoucherKey(const QString& series, int number);
QString VoucherLineKey(const TDekotraItem& line, int lineNumber);

// Of the session's branch, in their order.
std::vector<TDekotraItem> ReadVoucherLines(const QString& series, int number);
void InsertVoucherLines(const std::vector<TDekotraItem>& lines);
