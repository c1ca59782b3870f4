// The cards that pay a document: they are asked before it is saved, and posted or given up with it.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/posting_key.h"
#include "module/invoice/posting/save/save_steps.h"

// Whoever saves a paid document again without its payment leaves that as it was, but for what goes with the document.
void DocumentSave::KeepPayments()
{
    if (!posted)
        return;
    const auto keep = [&](TKartListe*& list, std::vector<TTahsilatList> lines) {
        kept.Satirlar = std::move(lines);
        if (!kept.Satirlar.empty())
            list = &kept;
    };
    if (!entered.collected && fat.Cards.KrediKartiVar())
        keep(entered.collected, TahsilatKayitlariOku(fat.Cards.PaymentInput()));
    else if (!entered.paid && fat.Cards.FirmaKrediKartiVar())
        keep(entered.paid, OdemeKayitlariOku(fat.Cards.PaymentInput()));
    else if (!entered.refunded && fat.Cards.FirmaKrediKartiIadeVar()) {
        kept = fat.Cards.IadeKartListesiGetir();
        if (!kept.Iadeler.empty())
            entered.refunded = &kept;
        std::erase_if(kept.Iadeler, [](const TIadeKalemBilgi& match) { return !match.Kalem; });
    }
}

void DocumentSave::CheckCards()
{
    KeepPayments();
    if (Has(fgKasayaIsleme))
        return;
    QString reason;
    const auto check = [&](bool byCard, TKartListe* list, auto create) {
        if (byCard && fat.Ust.GenelToplam != 0 && !list && !SaveLeavesUnfinished(fat))
            Refuse(Msg(3116, "The card payments were not entered."));
        if (list && !(fat.Cards.*create)(reason, *list, false))
            Refuse(reason);
    };
    check(fat.Cards.KrediKartiVar(), entered.collected, &TDocumentCards::KrediKartiKayitlariOlustur);
    check(fat.Cards.FirmaKrediKartiVar(), entered.paid, &TDocumentCards::FirmaKrediKartiKayitlariOlustur);
    check(false, entered.refunded, &TDocumentCards::IadeFirmaKrediKayitlariOlustur);
}

// The payment of a document that is no longer paid so, is on trial now, or has another key. It goes before anything new
// stands under the key.
void DocumentSave::GiveUpCards()
{
    const TUstBilgiler& old = fat.EskiUst;
    if (!IsInvoice()
        || (old.Tipi != ftKapali && old.Tipi != ftMuhtelIf && !IsReturn(old.Tipi) && !old.AcikFaturaTahsilat))
        return;
    QString reason;
    const auto need = [&](bool ok) {
        if (!ok)
            Refuse(reason);
    };
    const TKayitliOdeme known = KayitliOdemeVar(PostingKey(fat.Ust));
    const bool refunded = fat.Cards.FirmaKrediKartiIadeVar();
    if ((known.Tahsilat || known.Odeme || refunded) && (IsTrial() || PostingKey(old) != PostingKey(fat.Ust)))
        KartHareketleriniGeriAl(PostingKey(old));
    if (known.Tahsilat && !fat.Cards.KrediKartiVar())
        need(fat.Cards.KrediKayitlariIptal(reason, false));
    if (known.Odeme && !fat.Cards.FirmaKrediKartiVar())
        need(fat.Cards.FirmaKrediKayitlariIptal(reason, false));
    const bool noReturnAnyMore = !refunded && fat.FAltFat == afSFat && old.Tipi != fat.Ust.Tipi && IsReturn(old.Tipi);
    if ((refunded && IsTrial()) || noReturnAnyMore)
        need(fat.Cards.IadeFirmaKrediKayitlariIptal(reason, false));
}

// Card rows that were entered with the document are posted with it.
void DocumentSave::PostCards(bool replaced, TBaseARProvider& provider)
{
    QString reason;
    const auto need = [&](bool ok) {
        if (!ok)
            Refuse(reason);
    };
    if (fat.PosBelgesiMi() && entered.collected && !Has(fgKasayaIsleme))
        need(fat.Cards.KrediKartiKayitlariOlustur(reason, *entered.collected, true));
    if (!Has(fgKasayaIsleme))
        need(fat.Cards.KrediKartiHesaplaraIsle(reason, replaced, &provider));
    if (!Has(fgKasayaIsleme))
        need(fat.Cards.FirmaKrediKartiHesaplaraIsle(reason, replaced, &provider));
    if (entered.refunded && !Has(fgKasayaIsleme))
        need(fat.Cards.IadeFirmaKrediHesaplaraIsle(reason, replaced, &provider));
}
