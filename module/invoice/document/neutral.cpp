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

UNTIL_BUILT bool ShowDisTicaretInvoice(TGnlFat& Fat, THataForm& Hata) { return false; }
UNTIL_BUILT bool PrintLineBarcode(TGnlFat& Fat, int KalemIndex, bool SeriEtiketi) { return false; }
UNTIL_BUILT void AfterSaveActions(TGnlFat& Fat, bool KalemlerYuklu, int KaynakTuru, int BasimSecimi) {}
UNTIL_BUILT bool BelgeYazdir(TGnlFat& Fat, const QString& Plaka, int DizaynNo, int YaziciIndex) { return false; }
UNTIL_BUILT void PrintCollectionReceipt(TGnlFat& Fat) {}
UNTIL_BUILT void ExportCollectionReceipt(TGnlFat& Fat) {}
UNTIL_BUILT bool PostOrderSubCodeTransfer(TGnlFat& Fat, bool Onayli) { return true; }
UNTIL_BUILT void SipSevkYetkiBildir(const TGnlFat& Fat) {}
UNTIL_BUILT bool SipSevkYetkiBakiyeYeterli(int Sube, int Depo, const QString& StokKodu, double Miktar, const QString& YapKod) { return true; }
UNTIL_BUILT void TGnlFat::IndKDVBilgiGiris() {}
UNTIL_BUILT void TGnlFat::IsEmriStatusGuncelle() {}
UNTIL_BUILT bool TGnlFat::SeriOnayGuncelle() { return true; }
UNTIL_BUILT void TGnlFat::SetExemptionCodeForPayerMarketPlace() {}
UNTIL_BUILT bool TGnlFat::StokBazRezervasyonKontrol(const TGnlKalem* aAktifKalem, const TGnlKalem* aEskiKalem, TXQuery& aQuery) { return true; }
UNTIL_BUILT bool TGnlFat::MRPRezerveSaticiSipKontrol(TMRPRezerveSiparisKontrolTip KontrolTip, double UpdateMiktar, int KalemIndex) { return true; }
UNTIL_BUILT bool TGnlFat::UretimSerbestMiktarKontrol(const QString& StokKodu, const QString& YapKod, int DepoKodu, double Miktar, double KalemMiktar) { return true; }
UNTIL_BUILT void TGnlFat::BaglantiKontrol() {}
