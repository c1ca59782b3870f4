// What the forms that keep codes for e-documents must check.
#pragma once

bool EFatOzelKodExists(int code);  // among the authority's codes of withholding
