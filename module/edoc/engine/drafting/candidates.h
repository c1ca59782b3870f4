// The statements of bulk runs: the documents that wait for their e-document, and the drafts that wait to be sent. They
// have the columns SUBE_KODU, FATIRS_NO, TARIH, CARI_KODU, CARI_ISIM, BRUTTUTAR, NETTUTAR, KDV, OTV, GENELTOPLAM,
// DOVIZTIP, DOVIZTUTAR, DOVIZBRUTTUTAR, KAYITYAPANKUL, INCKEYNO (of the API row, or of the draft) and YERLI (1: it is
// in the company's currency). Candidates add MATCHESTAHSLINKKURAL (a payment link is wanted), drafts YEDEK1 (it is
// printed), GIB_FATIRS_NO, GONDERIM (the way of delivery) and EPOSTAADR. `engine/drafting_waybills` has those of
// e-waybills.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/edoc/engine/drafting/batch_params.h"

QString CandidatesSql(const TBatchEDocParams& params);
QString DraftsSql(const TBatchEDocParams& params);
// Drafts that fit in everything but their date, which lies outside of the bounds: the criteria screens tell of them.
bool HasDraftsOfOtherDates(const TBatchEDocParams& params);

// What the pieces of such a statement share. The header is M, the customer's card C.
TFilterConditions BoundsOf(const TBatchEDocParams& params, bool withDates = true);
QString BuyerOf(const TBatchEDocParams& params);       // the code: his, or that of whom the goods go to
QString AmountColumns(bool netWithSpecialTax = true);  // BRUTTUTAR to GENELTOPLAM and DOVIZTUTAR
QString CurrencyName(const char* column);              // "TL" for 0, else the code that e-documents have for it
QString YesOrNo(const QString& condition);             // "Evet" or "Hayır", as people read it
QString WantedText(bool wanted);                       // of MATCHESTAHSLINKKURAL
