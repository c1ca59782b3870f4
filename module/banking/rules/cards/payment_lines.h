// The ways to pay as they were typed (TAHSILAT, ODEME), and the keys and numbers of receipts.
#pragma once
#include "module/banking/rules/cards/card_records.h"

struct TKayitliOdeme {
    bool Tahsilat = false, Odeme = false;
};
TKayitliOdeme KayitliOdemeVar(const QString& Entegrefkey);  // what is stored, whatever the settings say by now
TQuestion<TKayitliOdeme> StoredPaymentQuestion(const QString& Entegrefkey);
bool IsPaymentPosted(const QString& Entegrefkey);
std::vector<TTahsilatList> TahsilatKayitlariOku(const QString& Entegrefkey);
std::vector<TTahsilatList> OdemeKayitlariOku(const QString& Entegrefkey);
std::vector<TTahsilatList> TahsilatKayitlariOku(const TTahsilatFormInput& Belge);  // as they go on with the document
std::vector<TTahsilatList> OdemeKayitlariOku(const TTahsilatFormInput& Belge);
// Money in a foreign currency is worth what it is on its day, unless somebody has typed the rate.
void FollowDay(TTahsilatList& line, const QDateTime& from, const QDateTime& to);

// These become the ways to pay of the key, inside the caller's transaction. Rows that it has keep their keys, new ones
// get theirs into the list. Refused: a cheque, note or transfer that is gone, changed, or taken by another row; a row
// that has paid protested cheques with more than it is worth by now. That a payment is not less than its refunds is for
// the caller to see to (card_refunds.h).
void TahsilatKayitlariYaz(const QString& Entegrefkey, const QString& CariKod, std::vector<TTahsilatList>& Satirlar);
void OdemeKayitlariYaz(const QString& Entegrefkey, std::vector<TTahsilatList>& Satirlar);
// The document gets another customer. Refused: a row has paid protested cheques or notes.
void TahsilatCariKontrol(const QString& Entegrefkey, const QString& EskiCari, const QString& YeniCari);

// Incoming transfers of the customer that are approved and not reversed, and that no collection of another key has: a
// condition on BNKLOGTRA.
QString FreeTransfers(const QString& CariKod, const QString& Entegrefkey);
// One of these, or a pending cheque or note that has credited the customer and that no other collection has, as a way
// to pay.
std::optional<TTahsilatList> FreeReceipt(
    TTahsilatTipi kind, const QString& number, const QString& CariKod, const QString& Entegrefkey);
QString WhyNotFree(TTahsilatTipi kind, const QString& number, const QString& Entegrefkey);
constexpr int ModuleOf(TTahsilatTipi kind) { return kind == ttSenet ? 7 : 9; }  // of cheques and notes (papers.h)

// "0615", the register and the day in 16 characters, the number in 15, the customer.
QString KartEntegRefKeyOlustur(const QString& KasaVeGun, const QString& CariKod, const QString& BelgeNo);
// The register of that first part. Several codes may fill it alike.
QString RegisterOfReceipt(const QString& KasaVeGun, const QString& likely);
QString TarihYilAyGun(const QDateTime& Tarih);  // 20240305
QString YeniKasaFisNo();                        // after the branch's highest receipt of a collection
