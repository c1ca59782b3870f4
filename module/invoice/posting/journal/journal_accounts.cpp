// Which ledger account an amount goes to.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/journal/journal_steps.h"

static bool HasCode(QChar code) { return code > ' '; }

TFisYeri JournalBuilder::Yer(const QString& Hesap, const QString& Referans, const QString& Proje)
{
    return {Hesap, RefKodluHesapMi(Hesap) ? Referans.trimmed() : QString(), Proje.trimmed(), Oturum.Branch()};
}

TFisYeri JournalBuilder::BelgeYeri(const QString& Hesap)
{
    return Yer(Hesap, Kalemler.empty() ? QString() : Kalemler[0]->ReferansKodu, Ust.Proje_Kodu);
}

// Accounts of certain marks take reference codes. Most companies have none.
bool JournalBuilder::RefKodluHesapMi(const QString& Hesap)
{
    const auto& marks = Sirket.ResHesKod.items;
    if (std::ranges::all_of(marks, [](const QString& mark) { return mark.trimmed().isEmpty(); }))
        return false;
    const auto [known, isNew] = RefKodlular.try_emplace(Hesap, false);
    if (isNew) {
        const auto account = Oturum.Connection().run(
            "select hs_blkz from muplan where hesap_kodu=$1", {Hesap.toStdString()});
        const QString mark = account->rows() ? QString::fromUtf8(account->text(0, 0).value_or("")) : QString();
        known->second = !mark.trimmed().isEmpty() && std::ranges::find(marks, mark) != marks.end();
    }
    return known->second;
}

// ---- Goods

bool JournalBuilder::DetayHesapli() const
{
    return Direction == 'G' ? Sirket.Ent_S.PurchaseAccDetail : Sirket.Ent_S.SalesAccDetail;
}
bool JournalBuilder::DetayliEntegre() const { return Oturum.State().ProjeUygulamasiVar == 'E' || Prm.RefSor == 'E'; }
bool JournalBuilder::HizmetSatiriMi(const TGnlKalem& Kalem) const
{
    const bool named = Prm.ServicesHaveAccounts()
        || (IadeMi() && !Kalem.MuhasebeKodu.isEmpty());  // where it was bought
    return named && Fat.IsFatura() && IsHizmetKodu(Kalem.STra_KOD);
}

// Special code 1 of the document may choose one of the other accounts, counted from 1. The last match counts, 0 is
// none.
int JournalBuilder::OzelKod1Secimi(bool Satis) const
{
    int chosen = 0;
    const auto choose = [&](QChar value, QChar account) {
        if (value == Ust.Kod1 && account >= '2' && account <= '9')
            chosen = account.digitValue() - 1;
    };
    if (!HasCode(Ust.Kod1))
        return 0;
    if (Satis)
        for (int n = 1; n <= 4; n++)
            choose(Sirket.Ent_F.CodeValue[n], Sirket.Ent_F.SalesCode[n]);
    else
        for (const auto& [value, account] :
            {std::pair(Prm.ALIS_KODUN_DEGERI_1, Prm.ALIS_KODU_1), {Prm.ALIS_KODUN_DEGERI_2, Prm.ALIS_KODU_2},
                {Prm.ALIS_KODUN_DEGERI_3, Prm.ALIS_KODU_3}, {Prm.ALIS_KODUN_DEGERI_4, Prm.ALIS_KODU_4}})
            choose(value, account);
    return chosen;
}

const QString& JournalBuilder::OzelKod1Hesabi()
{
    if (!Kod1Hesabi)
        Kod1Hesabi = Fat.FQuery.RecSQL("select hesap_kodu from ozelkod1 where ozelkod=" + QuotedSQLStr(Ust.Kod1))
            ? Fat.FQuery.Fields(0).AsString().trimmed()
            : QString();
    return *Kod1Hesabi;
}

// The company's one account for all goods. A return keeps the side of its kind: a sales invoice gives purchased goods
// back.
QString JournalBuilder::GenelMalHesabi() const
{
    const TStok_entegre& ent = Sirket.Ent_S;
    if (Direction == 'G')
        return IadeMi() ? ent.PurchaseReturnAcc : ent.PurchaseAcc;
    const QString* const others[] = {nullptr, &ent.SalesAcc1, &ent.SalesAcc2, &ent.SalesAcc3};
    int chosen = 0;
    if (Ust.Tipi == ftKapali || Ust.Tipi == ftAcik || Ust.Tipi == ftMuhtelIf)
        for (const bool sales : {true, false})
            if (sales ? Sirket.Ent_F.SpecialCode1SalesAcc : Prm.OKOD1_ALMUHKODD == 'E')
                if (const int other = OzelKod1Secimi(sales); other && other <= 3)
                    chosen = other;
    return chosen ? *others[chosen] : IadeMi() ? ent.SalesReturnAcc : ent.SalesAcc;
}

// Warehouses may have accounts of their own: their number stands in front of the detail.
int JournalBuilder::DetayAnahtari(const TGnlKalem& Kalem, bool Giren) const
{
    const int warehouse = Giren ? Kalem.Gir_Depo_Kodu : Kalem.DEPO_KODU;
    return Kalem.STMUHDKOD + (Prm.LOKAL_MUH == 'E' && warehouse > 0 ? 100 * warehouse : 0);
}

const TSDetay& JournalBuilder::StokDetayi(const TGnlKalem& Kalem, int Sube, bool Giren)
{
    return DetayOku(DetayAnahtari(Kalem, Giren), Sube);
}

const TSDetay& JournalBuilder::DetayOku(int Anahtar, int Sube)
{
    const auto [known, isNew] = Detaylar.try_emplace({Anahtar, Sube});
    if (isNew && !Fat.FGnlKalemler.StokDetayOku(DetailQuery, known->second, Anahtar, Sube, Ust.Tipi)) {
        QStringList stocks;
        for (const TGnlKalemPtr& line : Kalemler)
            if ((line->STMUHDKOD == Anahtar || DetayAnahtari(*line) == Anahtar || DetayAnahtari(*line, true) == Anahtar)
                && !stocks.contains(line->STra_KOD))
                stocks += line->STra_KOD;
        Durdur(1502, stocks.join(", ") + ' ' + GetModuleMessageText(-5474) + ' ' + QString::number(Anahtar) + ' ');
    }
    return known->second;
}

// What a customer gave back goes to him again, or what a supplier got back comes again: that return is taken back.
bool JournalBuilder::TakesReturnBack(const TGnlKalem& line)
{
    if (!IsReturn(Ust.Tipi) || line.KalemDetay.IadeFaturaNo.isEmpty())
        return false;
    if (!Returns)
        Returns = NamedReturns(Fat);
    return Returns->contains(QString(line.KalemDetay.IadeFaturaNo));
}

QString JournalBuilder::DetayHesabi(const TGnlKalem& Kalem)
{
    const bool again = TakesReturnBack(Kalem), incoming = Direction == 'G';
    if (!DetayHesapli())
        return !again ? GenelMalHesabi() : incoming ? Sirket.Ent_S.SalesReturnAcc : Sirket.Ent_S.PurchaseReturnAcc;
    const TSDetay& detail = StokDetayi(Kalem, Fat.SubeFiltresiz() ? Sube(Kalem) : -1);
    const bool byCode = HasCode(Ust.Kod1) && (incoming ? Prm.OKOD1_ALMUHKODD == 'E' : Sirket.Ent_F.SpecialCode1SalesAcc)
        && !(IadeMi() && Fat.Ledger.IadeOzelKod1HesapDegismesin());
    // A return stays one where the code names no other account.
    QString account = IadeMi() ? (incoming != again ? detail.Satis_Iade : detail.Alis_Iade)
        : incoming             ? detail.Alis_Kodu
                               : detail.Satis_Kodu;
    if (byCode) {
        if (const int other = OzelKod1Secimi(!incoming))
            account = detail.Sat_Hes_Kod[other];
        if (const QString& own = OzelKod1Hesabi(); !own.isEmpty())
            account = own;
    }
    if (Fat.Ledger.SatisKDVDetayli() && account.size() > 2)  // accounts of each VAT rate end in it
        account = account.chopped(2) + QString("%1").arg(KdvOranMetni(Kalem.STra_KDV), 2, '0');
    return account;
}

// ---- VAT of a rate; empty for a rate the company does not have

QString JournalBuilder::KdvHesabi(double Oran, bool incoming) const
{
    const TFatura_entegre& ent = Sirket.Ent_F;
    const TOzelKod2KdvHesap* own = nullptr;  // accounts of the document's special code 2
    if (ent.SpecialCode2BasedVAT && HasCode(Ust.Kod2))
        if (const auto found = Fat.Ledger.OzelKod2KdvHesapKodDict.find(QString(Ust.Kod2));
            found != Fat.Ledger.OzelKod2KdvHesapKodDict.end())
            own = &found->second;
    for (int n = 1; n <= (ent.MultipleVAT ? std::min<int>(ent.VATCount, 7) : 1); n++) {  // or one account for all rates
        if (ent.MultipleVAT && ent.VATRatio[n] != Oran)
            continue;
        if (own)
            return IadeMi() ? (incoming ? own->kod2_iade_kdv_ind : own->kod2_iade_kdv_ode)[n]
                            : (incoming ? own->kod2_ind_kdv_hes_kod : own->kod2_tahed_kdv_hes_kod)[n];
        return IadeMi() ? (incoming ? ent.ReturnDiscountedVATAccCode : ent.ReturnPayableVATAccCode)[n]
                        : (incoming ? ent.DiscountedVATAccCode : ent.PromiseVATAccCode)[n];
    }
    return {};
}
