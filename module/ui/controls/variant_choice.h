// What a form gives the windows in which variants are chosen, and what it gets back.
#pragma once
#include <QDateTime>
#include <QHash>
#include <functional>
#include <optional>
#include <vector>

struct TCmbFrmInputRec {  // a line of the stock that the document has already, or a variant chosen for a new one
    QString YapKod;
    double Miktar = 0;
    int KeyValue = 0;  // above 0: how the form finds the line again; 0: there is none yet
    double Fiyat = 0, DovFiyat = 0;
    int DovTip = 0;
    QString AsortiKod;
    int DepoKod = 0;
    QString ProjeKod, FiyatKod;
};

struct TKombinasyonKalemRec {  // a variant that was chosen
    double Miktar = 0;         // 0: its line is to go
    double Fiyat = 0;          // 0: none was given
    QString YapKod;            // empty only inside the window: a variant that has no code yet
    int KeyValue = 0;          // of the line that it replaces; 0: a new one
    QStringList Degerler;      // a value for each feature of the stock, where the code is still to be made
    QString AsortiKod;
    int DepoKodu = 0;
    QString FiyatKodu, ProjeKodu;
    QString DegerRenkKod;   // the value of its row in an assortment
    int DovTip = 0;         // of the price, where a price group brought one
    bool OwnPrice = false;  // it is the one that the variant has by itself: nobody typed it
};

inline TCmbFrmInputRec OfferedAgain(const TKombinasyonKalemRec& chosen)
{
    const double typed = chosen.OwnPrice ? 0 : chosen.Fiyat;
    return {
        .YapKod = chosen.YapKod, .Miktar = chosen.Miktar, .Fiyat = typed, .DovFiyat = typed, .DovTip = chosen.DovTip};
}

struct TCombinationDocument {  // what balances of sets depend on
    QChar Direction = 'C';     // goods go out (C) or come in (G)
    bool CheckBalance = false;
};

struct TCombinationRequest {
    QString StokKodu, AsortiKodu;
    int DepoKodu = 0;
    QString FiyatGrubu, ProjeKodu;
    std::vector<TCmbFrmInputRec> Lines;  // none: a new entry
    // What one of a variant costs for those in a price group, and its currency. None: the window knows of no prices.
    std::function<std::pair<double, int>(const QString& variant, const QString& priceGroup)> PriceOf;
    QString Unit;  // in which the quantities count; none: the first one
    double PiecesInUnit = 1;
    std::optional<TCombinationDocument> Document;
};

// The window for several variants at once, put here by the part that knows how they are configured. Every variant
// comes back with its code. Nothing: the user gave up.
using TCombinationDialog = std::optional<std::vector<TKombinasyonKalemRec>> (*)(const TCombinationRequest&);
TCombinationDialog& CombinationDialog();

// The suite's wizard: the code for one value of each feature. Empty: none was made, or there is no wizard.
QString OpenFlexWizard(const QString& stock, int depot);
bool HasFlexWizard();
// Codes for those that have none yet. Each names a value for every feature; others are left out.
void MakeVariants(const QString& stock, const std::vector<QHash<QString, QString>>& wanted);
void ShowVariantCodeDetail(const QString& code);  // for users who may see variant codes
QString AssortmentColumn();  // of a stock movement, in which the company keeps the assortment of a line
