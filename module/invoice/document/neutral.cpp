// Answers of features that are not in use yet. A real body in any other file takes the place of one: delete its line here.
#include "module/invoice/document/after_save.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/edocument_numbers.h"
#include "module/invoice/document/edocument_records.h"
#include "module/invoice/document/entry_rights.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_columns.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/number_series.h"
#include "platform/base/errors.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

UNTIL_BUILT void TGnlFat::BaglantiKontrol() {}
