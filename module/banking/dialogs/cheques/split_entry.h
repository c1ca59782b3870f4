// The window in which a slip is shared out among customers. It writes nothing.
#pragma once
#include "module/banking/rules/cheques/slip_parts.h"

// False: the user gave up, and Parcalar is as it was. ParBasim: he wants the parts printed.
bool ParcalamaGir(const TParcalanacak& Bordro, TParcalamaList& Parcalar, bool& ParBasim);
