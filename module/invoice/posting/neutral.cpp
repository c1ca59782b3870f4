// Answers of features that are not in use yet. A real body in any other file takes the place of one: delete its line here.
#include "module/invoice/posting/integration_forms.h"
#include "module/invoice/posting/voucher_balance.h"
#include "module/invoice/posting/nondeductible.h"
#include "platform/base/errors.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

UNTIL_BUILT void PrintIntegrationVoucher(int Program, const QString& FisNo, int Ay, int Yil) {}
UNTIL_BUILT bool IntegrationSupported(const TForm* Form) { return false; }
UNTIL_BUILT bool IntegrationActive() { return false; }
UNTIL_BUILT QString GetIntegrationKey(const TForm* Form) { return {}; }
UNTIL_BUILT bool FindVoucherByKey(const QString& Anahtar, QDateTime* Tarih) { return false; }
UNTIL_BUILT bool CheckIntegratedChange(TForm* Form, bool Bayrak, bool Sor, Connect_Rec* Giris) { return true; }
UNTIL_BUILT void SetIntegrationChangeState(TForm* Form) {}
UNTIL_BUILT bool IsIntegratedChangeLocked(const TForm* Form) { return false; }
UNTIL_BUILT bool TKKEGManager::IsMaliyetKalemFaturasi() { return false; }
UNTIL_BUILT bool TKKEGManager::IsGetAddKdvReflist(int index) { return false; }
UNTIL_BUILT void TKKEGManager::AddNormalKDV(int index, double KDVTutar) {}
UNTIL_BUILT void TKKEGManager::SetKKEGNormalKdv(int index, double value) {}
UNTIL_BUILT void TKKEGManager::AddAndCheckKalem(const QString& key, double fiyat, int kalemIndex, const TNDSVal& aNdsVal) {}
UNTIL_BUILT double TKKEGManager::GetGekapTutar() const { return 0; }
UNTIL_BUILT double TKKEGManager::GetGekapAmbTutar() const { return 0; }
UNTIL_BUILT void TKKEGManager::GetGekapSatisMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT void TKKEGManager::GetGekapSatisIadeMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT void TKKEGManager::GetGekapAlisMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT void TKKEGManager::GetGekapAlisIadeMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT void TKKEGManager::GetGekapSatisAmbMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT void TKKEGManager::GetGekapSatisIadeAmbMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT void TKKEGManager::GetGekapAlisAmbMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT void TKKEGManager::GetGekapAlisIadeAmbMuhKod(QString& Hesap) { Hesap.clear(); }
UNTIL_BUILT QString TKKEGManager::GetNazimMuhKod(QChar Taraf) const { return {}; }
UNTIL_BUILT double TKKEGManager::GetKKEGKDVsizToplam(int index) const { return 0; }
UNTIL_BUILT double TKKEGManager::GetKKEGKdv(int index) const { return 0; }
UNTIL_BUILT double TKKEGManager::GetKKEGNormalKdv(int index) const { return 0; }
UNTIL_BUILT double TKKEGManager::GetKKEGOTVToplam() const { return 0; }
UNTIL_BUILT double TKKEGManager::GetKKEGOtv(int index) const { return 0; }
