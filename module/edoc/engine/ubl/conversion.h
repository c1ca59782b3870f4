// What every builder of an e-document works in: the user's choices, the settings, the codes, the design's values and
// the step that it has reached.
#pragma once
#include "module/edoc/engine/ubl/design_values.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "module/invoice/document/extension_records.h"
#include <functional>

struct TEDocOptions {  // the caller's, for as many documents as he likes
    bool IsEArsiv = false;
    bool IsEarsivInternet = false;                  // sold over the internet
    bool IsGIBEArsiv = false;                       // the authority's portal gives the number
    bool YurtDisiEArsiv = false;                    // the customer may live abroad
    bool TeknolojiDestek = false;                   // a device bought with state support
    bool Iptal = false;                             // the e-archive invoice is a cancellation
    bool EpostaBas = false;                         // it goes out by e-mail
    bool Irsaliye = false;                          // an e-waybill is made
    bool IrsaliyeFiyatBas = false;                  // with its prices
    std::optional<TEIrsEkBilgiler> EirsEkBilgiler;  // carrier and drivers, in the place of the waybill's own
    bool Ihracat = false;                           // export
    bool BedelsizIhracat = false;                   // free of charge
    bool DovizliDegerBasilsin = false;              // amounts in the document's currency
    bool TeslimCariKullan = false;                  // the delivery customer is the buyer
    bool SiparisBas = false;                        // orders are named
    bool ETahsLinkEklensin = false;                 // a payment link is wanted
    bool EkMalKalemler = false;                     // extra costs are spread over the lines
    bool SatirIskDikkateAlinmasin = false;          // a line's amount is that before its discount
    bool KalemKumule = false;                       // like lines become one
    uint8_t OzelKumule = 0;                         // by the rule of one exporter
    bool SigaraFatOlus = false;                     // a tobacco invoice, whatever the cards say
    bool Anaset = true;                             // official numbers are derived from the documents' own
    bool FromAPI = false;                           // the document comes from the API tables
    bool Dorbex = false;                            // another program drives us, and names the design of API rows
    bool EfatAPI = false;                           // it hands its invoice over in memory, and no design is asked
    int TevkifatGenel = 0, TevkifatGenelArsiv = 0;  // withholding codes of documents that have none
    int UBLVersion = 1;                             // another one: the older rules

    bool OlderRules() const { return UBLVersion != 1; }
    int DefaultWithholdingCode() const { return IsEArsiv ? TevkifatGenelArsiv : TevkifatGenel; }
};

struct TEDocSettings {  // read once a document
    explicit TEDocSettings(bool olderRules = false);
    bool NetPrices;             // lines show net prices and no discounts
    bool MainUnit;              // quantities in the stock's main unit
    bool PriceUnit;             // in the unit of the price
    bool NegativePrices;        // keep their sign where they include VAT
    bool RoundLineAmounts;      // a line's amount gives way to the stored one when they are close
    bool LineOtv;               // lines show their special consumption tax
    bool LineBaseWithoutOtv;    // and the base of their VAT leaves it out
    bool CommunicationTax;      // that tax is the special communication tax
    bool PlainOtvName;          // "OTV" for all its lists
    bool SpecialVatBase;        // VAT on a part of the price only
    bool Packaging;             // lines of packaging show no discount
    bool ZoneLevies;            // the company is an organised industrial zone, whose levies are entered as lines
    bool FreightInSecondPrice;  // an exporter keeps the price without freight and insurance in the second quantity
};

// Codes and names that documents look up, each table read when it is first needed. Keep one for a run of documents.
class TEDocCodes {
public:
    TEDocCodes();
    ~TEDocCodes();
    int UBLVersion = 1;                        // of the conversion at work: the older rules call the lira TRL
    QString GetUnitCode(const QString& unit);  // "C62" for "AD"; raises when it is not matched
    QString GetCurrency(int currency, bool useDocumentCurrency);       // "TRY" unless that is asked for; raises too
    QString SpecialCodeDescription(int code);                          // of an exemption or special base; may be empty
    QString WithholdingDescription(int code);                          // likewise; some of these have the same numbers
    QString GetCountryName(const QString& country);                    // empty when it is unknown
    QString GetCityName(const QString& city, const QString& country);  // likewise
private:
    struct Tables;
    const std::unique_ptr<Tables> tables;
};

double RoundAmount(int decimals, long double value);

class TEDocConversion {
public:
    TEDocConversion(const TEDocOptions& options, TEDocCodes& codes, TDesignValues design = {}, int DovizTip = 0);
    const TEDocOptions Options;  // without those that its rules do not know
    TEDocCodes& Codes;
    TDesignValues Design;
    const TEDocSettings Settings;
    const TNDSVal NDSVal;
    const int DovizTip;  // the document's currency; 0: the company's

    bool InForeignCurrency() const { return DovizTip != 0 && (Options.DovizliDegerBasilsin || Options.FromAPI); }
    double DocumentAmount(long double local, long double foreign) const;  // the one that is shown, rounded
    double DocumentAmount(long double amount) const { return DocumentAmount(amount, amount); }
    const QString& Currency();         // of the document's amounts
    QString CurrencyOf(int currency);  // of a line's

    // A failure within InSteps is raised again as "Hata Kod:", the step and its message, so that support can tell
    // where it happened. Steps are numbered by stage, not in order of time.
    static constexpr int kUnitStep = 92;                                                 // has a message of its own
    void Step(int number, const QString& text = {}) { step = number, stepText = text; }  // a text is shown in its place
    void InSteps(const std::function<void()>& work);
private:
    int step = 0;
    QString stepText, currency;
};

struct TBuiltDocument {               // what a builder hands to whoever checks and stores it
    UblNode Document;                 // with its style sheet
    const TGnlFat* GnlFat = nullptr;  // the totals are those of the e-document's currency; none for API rows
    QString Fatirsno, CariKod;
    QString CariEposta;  // as it stands in the document
    QString AttachList;  // files that are still to be attached
};
using TEDocStore = std::function<QByteArray(TBuiltDocument&)>;  // answers the XML
