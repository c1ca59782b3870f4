// Helpers of entry forms. The only header of this folder that knows controls.
#pragma once
#include "module/core/rights/field_rights.h"
#include "module/invoice/document/document.h"
class TRehberBtn;
struct TKorFormLink;
struct TSeriSozlugu;
class TStatusBar;
class TWinControl;

// Enables by field right
void ApplyControlRight(TWinControl* Kontrol, bool Varsayilan, const TFieldRights* Haklar);
void ApplyPickerRight(TRehberBtn* Dugme, bool Varsayilan, const TFieldRights* Haklar);  // a picker and its field
// Shows by field right
void SetControlVisibleRight(TWinControl* Kontrol, bool Varsayilan, const TFieldRights* Haklar);
bool RecordTreeHasCode(TWinControl* Kontrol, const TFieldRights* Haklar);  // field has a right
void SetControlLockTag(TWinControl* Kontrol, bool Kilit);                  // keeps the state from field rights
void FocusAndSelect(TWinControl* Kontrol, bool Sec);                       // focus, select all
void SetStatusText(TStatusBar* Hedef, const QString& Metin);               // status bar text
void WarnCodeMismatch(const TGnlFatNo& a, const TGnlFatNo& b);             // tells that the number changed
bool IsValidIntegerText(const QString& Metin);                             // empty or whole number, else a message
bool ShowDisTicaretInvoice(TGnlFat& Fat, THataForm& Hata);                 // opens the foreign-trade view
bool PrintLineBarcode(TGnlFat& Fat, int KalemIndex, bool SeriEtiketi);     // labels of lines
// Document viewer
void FaturaDetayGoster(const QString& Kod, const TGnlFatNo& No, const TCariKodu& CariKod, bool BasimVar, int Sube,
    int DepoTuru, const TSeriSozlugu* Seriler);
void FaturaDetayGosterFat(TGnlFat& Fat, bool BasimVar);     // viewer on a document in memory
TKorFormLink OpenLinkedDocument(TXQuery& q, bool Hareket);  // link to the row's document
