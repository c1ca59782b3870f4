// What can be shipped through the marketplace, and by whom: sales invoices, sales waybills and depot transfers of the
// session's branch, and the cargo firms that it may use.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/data/dataset/xquery.h"
#include "module/logistics/engine/marketplace/records.h"

namespace marketplace {
struct TCargoBranch {      // a cargo firm, as one branch has a contract with it
    QString Provider{};    // by which the marketplace knows it
    QString BranchCode{};  // whose account at the marketplace is used
    int InckeyNo = 0;      // in TBLPAZARYERIKARGOFIRMA
    QString Name{};        // for the user
};
struct TCargoFirmList {
    std::vector<TCargoBranch> Firms;
    int Default = 0;  // its InckeyNo; 0: none
};
TCargoFirmList CargoFirms();

// "kind" is one of afDepo, afSIrs and afSFat; none stands for all three. The columns are those of FATUIRS.
QString CargoKindCondition(std::optional<TAltFat> kind, const QString& prefix = {});

// The receiver's account is the second one of a local transfer, and of any document with a delivery customer of its
// own.
bool GoesToSecondAccount(TAltFat kind, const QString& secondAccount);
// The letter of a kind in cargo records, where all sales waybills are one.
QChar CargoKindCode(TAltFat kind);

struct TCargoFilter {
    std::optional<TAltFat> Kind;
    TTextBounds Numbers{}, Customers{};  // numbers count for one kind only
    TDateBounds Dates{};
};
using TCargoList = std::vector<std::unique_ptr<TCargo>>;

class TCargoDocuments {  // in pages: the first is there at once
public:
    void Open(const TCargoFilter& filter);
    void Close() { query.Close(); }
    void ReadInto(TCargoList& list);  // the next page
    bool More() const { return taken < query.RowCount() || query.MoreRows(); }
private:
    TXQuery query;
    int taken = 0;
};
}
