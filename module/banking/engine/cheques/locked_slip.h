// A received slip while it is worked on: nobody else changes it until the transaction ends.
#pragma once
#include "module/banking/rules/cheques/paper_row.h"
#include "module/banking/rules/cheques/slip_parameters.h"
#include "module/data/dataset/xquery.h"
#include <QHash>

class TKilitliBordro {
public:
    TKilitliBordro(int mdl, const QString& BordroNo);  // EKorvanWarning: it has no cheques or notes
    const int mdl;
    const QString BordroNo;
    std::vector<TCekSenetSatiri> Satirlar;  // by number
    struct TTahsilEdilen {                  // one that pays an invoice
        QString ScNo, CariKod;
    };
    std::vector<TTahsilEdilen> TahsilEdilenler;

    const TCekSenetSatiri& Ilk() const { return Satirlar.front(); }
    const QString& VerenKod() const { return Ilk().SC_VERENK; }
    QString Kosul() const;   // on the rows of its table of all branches
    bool IslendiMi() const;  // an earlier completion posted it to the ledger

    // What the company's own library calls a posting of that row; the text where it has no word for it.
    QString KendiMetni(uint8_t Tur, size_t Satir, const QString& Metin);
private:
    TXQuery bul;  // its rows once more, for that library
};

struct TBordroCarisi {
    QString Isim{}, M_KOD{};
    QChar Tip = 'D';        // M and S are suppliers
    int DovizTipi = 0;      // the account is kept in this currency
    int YurtIciDovTip = 0;  // and takes no other
};

// What a customer is credited with at once: a cheque or note, or a part of a slip that was shared out.
struct TBordroKalemi {
    size_t Satir = 0;  // of a part, the slip's first
    const TParcalama* Parca = nullptr;
    QString CariKod{}, ProjeKodu{}, PlasiyerKodu{};
    double Tutar = 0;
    int DovTip = 0;
    double DovTut = 0;
};

struct TBordroIsi {  // what the postings of a slip are made from
    TKilitliBordro& Bordro;
    const TBordroParametreleri& Params;
    QHash<QString, TBordroCarisi> Cariler{};
    QHash<QString, QString> Hesaplar{};  // their ledger accounts, without a contract
    QString Kasa{};                      // the branch's first cash register, which every ledger line names
    std::vector<TBordroKalemi> Kalemler{};
    QChar OnayTipi = 'A';
    int OnayNum = 0;

    TBordroIsi(TKilitliBordro& Bordro, const TBordroParametreleri& Params);  // EKorvanWarning: a customer is missing
    QString Anahtar() const;
    QStringList CariKodlari() const { return Cariler.keys(); }
    // a contract is the giver's; a part may be another customer's
    int Baglanti(const TBordroKalemi& Kalem) const { return Kalem.CariKod == Bordro.VerenKod() ? Params.BagNo : 0; }
};
