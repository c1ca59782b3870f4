// Questions about a document kind.
#pragma once
#include "module/core/session/session_state.h"
#include "module/invoice/document/document.h"

PARAM GetFatParam(TAltFat AltFat, int Sube_Kodu = -1);  // the parameters of a kind: for TGnlFat's constructor
// its entry program, for a ProgramScope; the session's own for kinds without one
TProgramNo KindProgram(TAltFat AltFat);
QChar GetStharHtur(TAltFat AltFat, TFatTip Tipi, QChar AmbHarTur);  // movement letter of a line
bool IsSiparisVeyaTeklif(TAltFat AltFat);                           // orders and offers
int BelgeTipiGrubu(QChar Kod);                                      // group 1 to 4 of a kind letter
int GetBelgeGrubu(const TGnlKalem& Kalem);                          // the same for a line
// where relations of lines look for them: 1 orders, 2 waybills, 3 invoices, 4 requests and offers
const char* KalemYeri(TAltFat AltFat);
TAltFat FindAltFatByCode(QChar Kod, QChar Yedek, bool Yedekkontrol);  // kind of a stored letter
QString GetAltFatCaption(TAltFat AltFat);                             // name of a kind
QString GetKodText(int TipKodu);                                      // name of a document type
QString GetExportTypeText(TIhrIthTip Tip);                            // name of a delivery term
// Customer whose exchange rate counts (a misleading name); an empty one leaves the result as it was
void GetDocTypeTexts(
    TAltFat AltFat, const QString& CikisYeri, const QString& CariKod, QString& Sonuc, const QString& CariKod2);
QString BelgeIslemTipi(TAltFat AltFat, TFatTip Tipi);  // operation type of its postings, where the company keeps them
QString KurCariKoduGetir(const TUstBilgiler& Ust);     // the customer whose exchange rates count; may be none
bool IsHizmetKodu(const QString& Kod);                 // begins with "HIZ"
