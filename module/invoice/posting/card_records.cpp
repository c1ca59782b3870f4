// Which documents are paid by card, and the key under which everything of a document is found.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/posting_key.h"
#include "platform/base/errors.h"

QString TGnlFat::BelgeEntegrefkey() const { return PostingKey(Ust); }

bool TGnlFat::KrediKartiVar(const TUstBilgiler& aUst) const
{
    if (Flagler.contains(fgTahsilatIsleme))
        return false;
    return (Prm.HIZLITAHSILAT == 'E' && ((aUst.FtIrSip == afSFat && aUst.Tipi == ftKapali) || (aUst.FtIrSip == afAFat && aUst.Tipi == ftIade)))
        || (Prm.MuhtelifHizliTahsilat == 'E' && aUst.FtIrSip == afSFat && aUst.Tipi == ftMuhtelIf) || aUst.AcikFaturaTahsilat;
}

bool TGnlFat::FirmaKrediKartiVar(const TUstBilgiler& aUst) const
{
    return aUst.FtIrSip == afAFat && ((Prm.HIZLIODEME == 'E' && aUst.Tipi == ftKapali) || (Prm.MuhtelifHizliTahsilat == 'E' && aUst.Tipi == ftMuhtelIf));
}

bool TGnlFat::KrediKartiVar() const { return KrediKartiVar(Ust); }
bool TGnlFat::FirmaKrediKartiVar() const { return FirmaKrediKartiVar(Ust); }
bool TGnlFat::FirmaKrediKartiIadeVar() const { return Ust.FtIrSip == afSFat && (Ust.Tipi == ftIade || Ust.Tipi == ftZIade) && Prm.ALISIADEDET == 'E'; }
bool TGnlFat::AlisIadeTahsilat() const { return Prm.HIZLITAHSILAT == 'E' && Ust.FtIrSip == afAFat && Ust.Tipi == ftIade; }

// The rows of the cards themselves are not kept yet: a document that needs them is refused, so that no payment is lost.
static bool NeedsNone(bool byCard, const TGnlFat& fat, QString& ErrMes)
{
    if (!byCard || fat.Ust.GenelToplam == 0 || fat.IsKasayaIslemeFlagSet())
        return true;
    ErrMes = GetModuleMessageText(9111, 1);
    return false;
}

bool TGnlFat::KrediKartiKayitlariOlustur(QString& ErrMes, TKartListe&, bool) { return NeedsNone(KrediKartiVar(), *this, ErrMes); }
bool TGnlFat::FirmaKrediKartiKayitlariOlustur(QString& ErrMes, TKartListe&, bool) { return NeedsNone(FirmaKrediKartiVar(), *this, ErrMes); }
bool TGnlFat::IadeFirmaKrediKayitlariOlustur(QString& ErrMes, TKartListe&, bool) { return NeedsNone(FirmaKrediKartiIadeVar(), *this, ErrMes); }
bool TGnlFat::KrediKartiHesaplaraIsle(QString& ErrMes, bool, TBaseARProvider*) { return NeedsNone(KrediKartiVar(), *this, ErrMes); }
bool TGnlFat::FirmaKrediKartiHesaplaraIsle(QString& ErrMes, bool, TBaseARProvider*) { return NeedsNone(FirmaKrediKartiVar(), *this, ErrMes); }
