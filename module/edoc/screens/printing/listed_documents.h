// Which stored invoices or waybills a screen lists, and which its picker of numbers offers.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/ui/controls/table_search.h"

struct TListedEDocuments {
    bool waybills = false, received = true;
    bool allBranches = false;  // at the head office
    QString dateKind{};        // as it was chosen
    TDateBounds dates{};
    TTextBounds numbers{}, customers{}, taxNumbers{};
    QString Sql() const;
    TTableCondition ForPicker() const;
};
