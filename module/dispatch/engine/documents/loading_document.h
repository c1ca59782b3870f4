// One document of a run, from its loading lines to the tables. Private to this folder.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_row.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/params/param_record.h"

class TLoadingDocument {
    THataForm errors;

public:
    TLoadingDocument(const TLoadingRun& run, const PARAM& prm);
    TGnlFat Fat;
    // Both inside the caller's transaction, which has locked the lines.
    bool Read(const std::vector<int>& keys);  // false: none of them waits any more
    bool Save(const QString& number);         // false: no stock of them has a card; raises with the reason

private:
    // loading_header.cpp
    void FillHeader(const QString& number);
    void TakeParties();
    void TakeOfficialNumber();
    void TakeTransferPlaces();
    void TakeNotes();
    QString DriverOf(const QString& plate) const;
    void TakeVehicle(const QString& plate, const QString& driver);
    void TakeTerms();

    // loading_lines.cpp
    void FillLines();
    QHash<QString, TGnlKalem> ReadCards();
    void ReadSources();
    void TakeQuantities(TGnlKalem& line, const TGnlKalem& ordered) const;
    void TakeTexts(TGnlKalem& line, const TGnlKalem& ordered);
    void TakePlaces(TGnlKalem& line, const TGnlKalem& ordered);
    void TakeOrderTerms(TGnlKalem& line, const TGnlKalem& ordered);
    void RenewTerms(const std::vector<TGnlKalem*>& lines);
    double Rate(int currency);
    void ReleaseFromParcels();
    void CheckBalances();
    void WaitForSerials();

    // loading_document.cpp
    void CheckPrices();
    void Complete();
    void SetExemptionCodes();
    void SetDueDate();
    bool CountsForRisk() const;
    void WriteTransferNotes();
    [[noreturn]] void Refuse(const QString& reason = {});

    const TLoadingRun& run;
    const PARAM& prm = Fat.Prm;
    TUstBilgiler& u = Fat.Ust;
    TXQuery rows;  // the order line's columns under their own names; those of the loading line begin with YUK_, of
    const LineRow row{rows};         // the order's header with UST_
    std::optional<Renewal> renewal;  // by its condition, where those count
    std::vector<int> taken;
    TSourceParts parts{Fat, afSSip};
    const TVatRates vat{Fat};
    QStringList loadings;
    QString reference = run.reference;  // the code under which the lines are posted
    QDateTime orderDue;                 // of the last line's order
    int orderDays = 0;
    bool typedTerm = false;  // somebody has typed them, though they be none
    const TRateOf rates{RatesOn(Fat, run.date)};
    QHash<int, QString> serviceAccounts;
    QHash<int, TGnlKalemDetay> details;  // that stand beside the lines of the orders, by their rows
};
