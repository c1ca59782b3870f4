// Exports of the report extension library for a form that is no pre-query: the values of its fields are kept as a draft
// under the form's identifier, and come back in the order of the fields.
#pragma once
#include <QString>
#include <vector>
class TBasisClass;
class TWinControl;

using TOnSorguAlanSakla = void(TBasisClass&, const QString& formId, const std::vector<TWinControl*>& fields);
using TOnSorguAlanOku = bool(TBasisClass&, const QString& formId, const std::vector<TWinControl*>& fields);  // loaded
