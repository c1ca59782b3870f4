// The runs that write a slip, or its parts, into a report book.
#pragma once
#include "module/banking/rules/cheques/slip_parts.h"
#include "module/ui/reports/result/report_thread.h"

struct TBordroKagidi {  // a cheque or note of a slip, with who gave it
    QString No{}, Borclu{}, Yeri{}, Sube{}, IbanNo{}, HesapNo{}, Seri{}, VerenKod{}, VerenAdi{};
    QDateTime Giris{}, Vade{}, AdatTarihi{};
    double Tutar = 0, DovTutar = 0;
    int DovTip = 0;
    bool CiroEdildi = false;  // an endorsed cheque that has left the portfolio
};

class TSatirYazici {  // writes a book from its top down
public:
    explicit TSatirYazici(TRaporForm& form) : form(form) {}
    struct THucre {
        QVariant value{};  // a text or a number
        TNDSType kind = ndstNone;
    };
    int Satir = 1;
    void Ilerle(int lines = 1);
    void Yaz(int column, const THucre& cell);
    void Yaz(const std::vector<THucre>& cells, bool bold = false);  // a row
    void Baslik(const QString& text);                               // a line that stands across the columns
    void Baslik(const QString& label, const QString& value) { Baslik(label + " : " + value); }
private:
    TRaporForm& form;
};

namespace bordrodk {
struct TDokum {
    int Modul = 9;  // 7 notes received, 8 own notes, 9 cheques received, 10 own cheques
    QString BordroNo{};
    QChar SadeTl = 'H';  // E: in lira alone; H: the foreign amounts have titles too
    bool OrtalamaBas = false, AciklamaBas = false;
    QChar Siralama = 'V';  // C by number, G as they were entered, else by due date
    QStringList Aciklamalar{};
    bool KesideciBas = false, KurFarkiDahil = false, VerenAdiBas = true;
    bool KucukYazi = false;  // so that the columns of cheques fit on a page that stands upright
};

class TBordroThread : public TRaporThread {
public:
    TBordroThread(TRaporForm& form, TDokum wish);
protected:
    void DoWork() override;
    void FormatReport() override;
private:
    struct TColumn {
        QString title;
        std::function<TSatirYazici::THucre(const TBordroKagidi&)> value;
    };
    QString Metin(int number) const;
    void Read();
    void AddColumn(const QString& title, std::function<TSatirYazici::THucre(const TBordroKagidi&)> value);
    void DeclareColumns();
    void DeclareForeignColumns();
    void WriteFacts();
    void WritePaper(const TBordroKagidi& paper);
    void WriteTotals();
    void WriteTotalsInWords();
    const TDokum dokum;
    const TNDSVal decimals;
    TSatirYazici page;
    std::vector<TBordroKagidi> papers;
    QStringList giver;  // address, province and district, tax office and numbers
    std::vector<TColumn> columns;
    int amountColumn = 0, firstTableRow = 0;
    long double total = 0;
    std::map<int, long double> foreignTotals;  // by currency
};
}

namespace parcabas {
class TBordroThread : public TRaporThread {
public:
    TBordroThread(TRaporForm& form, int module, const QString& slip, TParcalamaList parts, bool explained);
protected:
    void DoWork() override;
    void FormatReport() override;
private:
    struct TMusteri {
        QString Isim{}, Adres{}, VergiDairesi{}, VergiNo{};
    };
    QString Metin(int number) const;
    const TBordroKagidi& PaperOf(const TParcalama& part) const;
    void WritePart(const TParcalama& part);
    const int module;
    const QString slip;
    const TParcalamaList parts;
    const bool explained;
    TSatirYazici page;
    std::vector<TBordroKagidi> papers;
    QHash<QString, TMusteri> customers;
};
}
