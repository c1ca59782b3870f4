// Goods that left by a warehouse issue slip come in again by a receipt slip with the same lines.
#pragma once
#include <QDateTime>
#include <optional>
class THataForm;

struct TIssuedGoods {  // an issue slip, and what is proposed for its receipt
    QDateTime date;
    QString receipt, project;
    int depot = 0;  // of the first line
};
std::optional<TIssuedGoods> FindIssueSlip(const QString& number);
QString IssueSlips();  // of this branch: a condition on TBLFATUIRS

struct TReceiptOfIssue {
    QString issue, receipt;      // numbers
    QDateTime date{};            // invalid: the issue slip's
    QString project{};           // empty: each line keeps its own
    std::optional<int> depot{};  // likewise
};
// The number that the receipt got; empty: it was not saved, and the list says why.
QString MakeReceiptOfIssue(const TReceiptOfIssue& wanted, THataForm& errors);
