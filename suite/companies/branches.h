// The company and its branches: what invoices, e-documents and prints say of whoever sends them. Branches of one
// business unit share its title and logo.
#pragma once
#include "platform/database/connection.h"
#include <QString>

struct TBranchCard {
    int Number = -1;  // -1: not stored yet
    int Unit = 1;
    QString UnitTitle, Logo;  // the company's; the logo is a picture file in Base64
    QString Title;            // as e-documents bear it
    QString TaxNumber, TaxOffice, Address, District, City, Phone, Email, Website, RegisterNo, RegisterAddress;
    bool HeadOffice = false, Active = true;
    bool operator==(const TBranchCard&) const = default;
};

std::vector<TBranchCard> ReadBranches();
// A new branch begins with the parameters, accounts and users of its head office and with a warehouse, a cash register
// and series of its own. "shareCards": customers and stocks of the head office become everybody's; without it a new
// business unit has its own alone. EKorvanWarning when somebody has changed the branch since it was read. Returns its
// number.
int SaveBranch(const TBranchCard& branch, const TBranchCard& asRead, bool shareCards = false);
bool HasGoods(int branch);

// Also for a company that is just being made, over its connection.
QString CityCode(TKorvanBaseDbConnection& connection, const QString& city);  // the number of the province's plate
void WriteBranch(TKorvanBaseDbConnection& connection, const TBranchCard& branch);
