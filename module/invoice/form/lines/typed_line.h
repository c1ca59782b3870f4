// What stands in the fields of the editor, as a line. TLineInHand::Record gives it as it is being typed.
#pragma once
#include "module/invoice/form/entry_form.h"

TGnlKalem LineToStore(TGnlFatFrm& form);  // as the document takes it, with who has said its terms
