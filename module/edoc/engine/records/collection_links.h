// Which invoices get a link for paying online: the company's rules, each a condition on an invoice's header.
#pragma once
#include <QString>

bool IsCollectionRule(const QString& condition);  // one condition, and nothing that does anything

// For statements on invoices: the alias of their table, any but FATUIRS. Without a rule it fits no invoice. Raises for
// a stored text that is no rule.
QString CollectionLinkCondition(const QString& alias);
