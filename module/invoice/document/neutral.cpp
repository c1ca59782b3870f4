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

UNTIL_BUILT void KulTanimSahaJsonAnahtarYaz(TUstBilgiler& Ust) {}
UNTIL_BUILT bool EfatDurumKontrol(TGnlFat& Fat, bool HakKontrol, int EBelgeTuru) { return true; }
UNTIL_BUILT bool IadeEslemeKontrol(TGnlFat& Fat, const PARAM& Prm, bool& Bagli) { return false; }
UNTIL_BUILT bool YkdvFaturaKullanildi(const TGnlFat& Fat) { return false; }
UNTIL_BUILT bool IsOzelKodIstisna(const QString& Kod, TIhrIthTip Tip, int EBelgeTipi) { return true; }
UNTIL_BUILT bool IsTeslimCariGoster() { return false; }
UNTIL_BUILT bool GetKullaniciSifre() { return false; }
UNTIL_BUILT bool IsFarkliSubeSipSevk() { return false; }
UNTIL_BUILT bool ShowDocDialog(const PARAM& Prm) { return true; }
UNTIL_BUILT bool CheckRight110(TProgramOperation Islem, const QDateTime& Tarih) { return false; }
UNTIL_BUILT bool ShowDisTicaretInvoice(TGnlFat& Fat, THataForm& Hata) { return false; }
UNTIL_BUILT bool PrintLineBarcode(TGnlFat& Fat, int KalemIndex, bool SeriEtiketi) { return false; }
UNTIL_BUILT void AfterSaveActions(TGnlFat& Fat, bool KalemlerYuklu, int KaynakTuru, int BasimSecimi) {}
UNTIL_BUILT bool BelgeYazdir(TGnlFat& Fat, const QString& Plaka, int DizaynNo, int YaziciIndex) { return false; }
UNTIL_BUILT void PrintCollectionReceipt(TGnlFat& Fat) {}
UNTIL_BUILT void ExportCollectionReceipt(TGnlFat& Fat) {}
UNTIL_BUILT bool PostOrderSubCodeTransfer(TGnlFat& Fat, bool Onayli) { return true; }
UNTIL_BUILT void SipSevkYetkiBildir(const TGnlFat& Fat) {}
UNTIL_BUILT bool SipSevkYetkiBakiyeYeterli(int Sube, int Depo, const QString& StokKodu, double Miktar, const QString& YapKod) { return true; }
UNTIL_BUILT bool IsEfaturaRecord(const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat, bool TabloKullan, const TCariKodu& CariKod2) { return false; }
UNTIL_BUILT bool IsEIrsaliyeRecord(const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat, const QString& IrsTipi, const TCariKodu& CariKod2) { return false; }
UNTIL_BUILT bool IsEArsivRecord(const TGnlFatNo& No, TAltFat AltFat, bool Tip1Haric) { return false; }
UNTIL_BUILT bool IsEArsivDocument(const TGnlFat& Fat) { return false; }
UNTIL_BUILT TEBelge GetEBelge(const TGnlFat& Fat) { return ebYok; }
UNTIL_BUILT bool IsEfatSeri(const PARAM& Prm, const TGnlFatNo& No, const QStringList* Seriler, bool EArsiv, bool IkinciTur, bool Ihracat, bool IhracatKisayoluYok) { return false; }
UNTIL_BUILT bool IsEIrsSeri(const TGnlFatNo& No, const QStringList* Seriler) { return false; }
UNTIL_BUILT void GetDocumentSeri(const PARAM& Prm, QString& Seri) { Seri.clear(); }
UNTIL_BUILT bool IsIhracatKayitli(const TGnlFat& Fat) { return false; }
UNTIL_BUILT bool IsIhracatSiparisKayitli(const TGnlFat& Fat) { return false; }
UNTIL_BUILT bool FiktifEfatStokVar(const TGnlFat& Fat) { return false; }
UNTIL_BUILT bool EfatYanitDurum(const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat) { return false; }
UNTIL_BUILT int GetEfatZarfDurum(const TGnlFatNo& No, TAltFat AltFat) { return 0; }
UNTIL_BUILT bool GibNoEfaturadaVar(TAltFat AltFat, const QString& GibNo) { return false; }
UNTIL_BUILT bool GetEfatCariTarih(const TCariKodu& CariKod, const QDateTime& Tarih) { return false; }
UNTIL_BUILT bool GetEfatVergiTarih(const QString& VergiNo, const QDateTime& Tarih) { return false; }
UNTIL_BUILT void GetEIrsDurum(const TGnlFatNo& No, const TCariKodu& CariKod, QString& Durum) { Durum.clear(); }
UNTIL_BUILT void GetEIrsYanitKalemDurum(const TGnlFatNo& No, const TCariKodu& CariKod, int Sira, QString& Durum) { Durum.clear(); }
UNTIL_BUILT void GetLastEfatNo(TXQuery& q, const QString& Seri, TAltFat AltFat, TGnlFatNo& No, bool Artir) { No.clear(); }
UNTIL_BUILT bool UpdateEfatNo(TXQuery& q, const QString& Seri, TAltFat AltFat, const TGnlFatNo& No) { return true; }
UNTIL_BUILT bool UpdateEfatNoTek(const QString& Seri, TAltFat AltFat, const TGnlFatNo& No) { return true; }
UNTIL_BUILT void UpdateEfaturaNo(TGnlFat& Fat) {}
UNTIL_BUILT void ReleaseEfaturaRecord(TGnlFat& Fat) {}
UNTIL_BUILT void GibFatIrsNoKontrol(const TGnlFatNo& No, const QString& Seri, bool Acik, QString& Sonuc, bool SeriTuret, const QDateTime& Tarih) { Sonuc = No; }
UNTIL_BUILT void GibFatIrsNoYilKontrol(const TGnlFatNo& No, const QString& Seri, bool Acik, QString& Sonuc, const QDateTime& Tarih) { Sonuc = No; }
UNTIL_BUILT void GibNoYilSonuKontrol(const TGnlFatNo& No, QString& Sonuc, const QDateTime& Tarih) { Sonuc = No; }
UNTIL_BUILT void GetGibFatIrsNo(TAltFat AltFat, const PARAM& Prm, const TCariKodu& CariKod, QString& Sonuc, bool NoKalsin, TIhrIthTip IhrTipi, TFatTip Tipi, const TGnlFatNo& No, const QDateTime& Tarih) { Sonuc = No; }
UNTIL_BUILT bool GibFatIrsNoVar(TAltFat AltFat, const QString& GibNo, bool Ihracat) { return false; }
UNTIL_BUILT bool GibNoKullanilmis(TAltFat AltFat, const QString& GibNo, bool Atla) { return false; }
UNTIL_BUILT bool EfatNumaraKontrol(TAltFat AltFat, const PARAM& Prm, const TCariKodu& CariKod, TIhrIthTip IhrTipi, TFatTip Tipi, const TGnlFatNo& No, const QDateTime& Tarih) { return false; }
UNTIL_BUILT bool BelgeTarihKontrol(const TGnlFatNo& No, QString& EksikNo, int EBelgeTuru, TAltFat AltFat, const QDateTime& Tarih) { return true; }
UNTIL_BUILT bool TGnlFat::KulTanimSahaBelgeler(TAltFat aAltFat) const { return false; }
UNTIL_BUILT void TGnlFat::IndKDVBilgiGiris() {}
UNTIL_BUILT void TGnlFat::IsEmriStatusGuncelle() {}
UNTIL_BUILT bool TGnlFat::SeriOnayGuncelle() { return true; }
UNTIL_BUILT void TGnlFat::KulTanimSahaOku() {}
UNTIL_BUILT void TGnlFat::SetExemptionCodeForPayerMarketPlace() {}
UNTIL_BUILT void TGnlFat::SilinenKayitYaz(const QString& Json) {}
UNTIL_BUILT void TGnlFat::KulTanimSahaUstYaz(TUstBilgiler& Ust) {}
UNTIL_BUILT void TGnlFat::SaveEHODBSInfo() {}
UNTIL_BUILT bool TGnlFat::StokBazRezervasyonKontrol(const TGnlKalem* aAktifKalem, const TGnlKalem* aEskiKalem, TXQuery& aQuery) { return true; }
UNTIL_BUILT bool TGnlFat::MRPRezerveSaticiSipKontrol(TMRPRezerveSiparisKontrolTip KontrolTip, double UpdateMiktar, int KalemIndex) { return true; }
UNTIL_BUILT bool TGnlFat::UretimSerbestMiktarKontrol(const QString& StokKodu, const QString& YapKod, int DepoKodu, double Miktar, double KalemMiktar) { return true; }
UNTIL_BUILT void TGnlFat::BaglantiKontrol() {}
UNTIL_BUILT bool TGnlFat::OKCBelgesiMi() const { return true; }
UNTIL_BUILT bool TGnlFat::IadeFirmaKrediHesaplaraIsle(QString& ErrMes, bool EntegBulundu, TBaseARProvider* ARP) { return true; }
UNTIL_BUILT bool TGnlFat::KrediKayitlariIptal(QString& ErrMes, bool KontrolYap) { return true; }
UNTIL_BUILT bool TGnlFat::FirmaKrediKayitlariIptal(QString& ErrMes, bool KontrolYap) { return true; }
UNTIL_BUILT bool TGnlFat::IadeFirmaKrediKayitlariIptal(QString& ErrMes, bool KontrolYap) { return true; }
UNTIL_BUILT bool TGnlFat::EnableEHODBS() const { return false; }
