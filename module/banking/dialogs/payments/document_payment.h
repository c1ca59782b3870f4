// How a document is paid that is paid at once. Nothing is written here: the rows go to the document's save.
#pragma once
#include "module/banking/rules/cards/card_records.h"

// The rows, and the form's answers in the input; none: the user went back. TutarKontrol: they must add up to TopTutar.
std::optional<TKartListe> HizliTahsilatYap(TTahsilatFormInput& Input, bool TutarKontrol, TComponent* Owner);
std::optional<TKartListe> HizliOdemeYap(TTahsilatFormInput& Input, bool TutarKontrol, TComponent* Owner);

// Opens the one that the document needs. Where no window may open, a new document is paid in cash, and cash follows
// its total. Cards and transfers stay as they are stored: the save refuses them if they no longer fit.
std::optional<TKartListe> AskDocumentPayment(TComponent* owner, TGnlFat& document);
