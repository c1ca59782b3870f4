#include "module/mrp/rules/recipes/recipe_engine.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/params/rows.h"

const char* const MaterialCardColumns = "s.alis_fiat1, s.stok_adi, s.olcu_br1, s.kilit, y.yapacik, e.otorec, e.mamulmu,"
                                        " e.cikis_seri, e.giris_seri, e.seri_gir_ot, s.seri_cik_ot, e.depo_kodu";

void TakeMaterialCard(TRowReader& row, TReceteKalem& line)
{
    line.AlisFiyati = row.Number();
    line.HammaddeStokAdi = row.Text();
    line.HammaddeOlcuBirimi = row.Text();
    line.Kilitli = row.IsOn();
    line.HammaddeYapKodAdi = row.Text();
    line.OTOMATIK_URETIM = row.IsOn();
    line.MamulMu = row.IsOn();
    line.CikisSeriVar = row.IsOn();
    line.GirisSeriVar = row.IsOn();
    line.SerilerOtomatik = row.IsOn();
    line.CikisSerilerOtomatik = row.IsOn();
    line.SarfDepo = row.Whole();
}

TReceteEngine::TReceteEngine(const TReceteEngineSorusu& asked)
    : question(asked),
      levels(ids,
          {.fReceteEngineOprBilType = asked.OprBil,
              .fRevizyonKontrol = !asked.RevNo.isEmpty(),
              .Gun = asked.Gun.isValid() ? asked.Gun : Today().date(),
              .OnlyAutomatic = !asked.OtoRecBakma,
              .OneLevel = !asked.OtomatigeDikkatEt})
{}

void TReceteEngine::Clear()
{
    lists.clear();
    levels.Clear();
    fromWorkOrder = false;
}

const TReceteEngine::TLines* TReceteEngine::Known(const TReceteKey& recipe) const
{
    const auto found = lists.find(recipe);
    return found == lists.end() || found->second.empty() ? nullptr : &found->second;
}

const TReceteEngine::TLines* TReceteEngine::FindIt(
    const QString& MKod, const QString& MYapKod, bool BastanYukle, int UstReceteId, int mAltRecNo)
{
    const TStockKey product{ids.Of(MKod), ids.Of(MYapKod)};
    if (!question.IsEmriNo.trimmed().isEmpty()) {
        const TReceteKey own{product, 0, ids.Of(question.IsEmriNo), UstReceteId, 0};
        if (BastanYukle && !lists.contains(own)) {
            Load(isIsEmriRec, own);
            fromWorkOrder = Known(own);
        }
        if (const TLines* lines = Known(own))
            return lines;
    }
    const TReceteKey usual{product, mAltRecNo, 0, 0, ids.Of(question.RevNo)};
    if (BastanYukle && !lists.contains(usual))
        Load(mAltRecNo > 0 ? isAltRec : isStokUrm, usual);
    return Known(usual);
}

void TReceteEngine::Load(TInckeynoSource table, const TReceteKey& recipe)
{
    levels.ReceteSeviyeGetir(table, {{recipe}});
    if (table == isAltRec)
        levels.ReceteSeviyeGetir(isStokUrm, std::vector<TReceteQueueItem>());
    TakeLoaded();
}

// The cards of all new materials are read at once.
void TReceteEngine::TakeLoaded()
{
    std::vector<TReceteKalem*> fresh;
    QStringList codes;
    for (const auto& [recipe, lines] : levels.All()) {
        const auto [place, isNew] = lists.try_emplace(recipe);
        if (!isNew)
            continue;
        for (const TCapacityReceteKalem& line : lines)
            place->second.push_back(Item(line));
        for (TReceteKalem& line : place->second) {
            fresh.push_back(&line);
            codes += line.Ham_Kodu;
        }
    }
    if (fresh.empty())
        return;
    codes.removeDuplicates();
    const auto result = Database().run(
        Sql("select s.stok_kodu, e.yapkod, %1 from stsabit s"
            " left join esnstmas e on e.stokkodu = s.stok_kodu"
            " left join esnyapmas y on y.yapkod = e.yapkod where s.stok_kodu in %2",
            SqlPiece{MaterialCardColumns}, codes)
            .toStdString());
    std::map<TStockKey, TReceteKalem> cards;
    for (TRowReader row(*result); row.Next();) {
        const TTextId stock = row.Code(ids), variant = row.Code(ids);
        TakeMaterialCard(row, cards[{stock, variant}]);
    }
    for (TReceteKalem* line : fresh) {
        if (const auto card = cards.find({ids.Of(line->Ham_Kodu), ids.Of(line->HamYapKod)}); card != cards.end()) {
            const TReceteKalem& known = card->second;
            line->AlisFiyati = known.AlisFiyati;
            line->Kilitli = known.Kilitli;
            line->CikisSeriVar = known.CikisSeriVar;
            line->GirisSeriVar = known.GirisSeriVar;
            line->SerilerOtomatik = known.SerilerOtomatik;
            line->CikisSerilerOtomatik = known.CikisSerilerOtomatik;
            line->SarfDepo = known.SarfDepo;
        }
        line->Sinif = ReceteSinifi(*line, question.OtoRecBakma);
    }
}

TReceteKalem TReceteEngine::Item(const TCapacityReceteKalem& line) const
{
    const auto text = [&](TTextId id) { return ids.Text(id); };
    const auto letter = [](char code) { return QChar(code); };
    TReceteKalem item;
    item.Ham_Kodu = text(line.Ham_Kodu);
    item.HamYapKod = text(line.HamYapKod);
    item.OprBil = letter(line.OprBil);
    item.IncKeyNo = line.IncKeyNo;
    item.UstReceteId = line.UstReceteId;
    item.IncKeyNoSource = line.InckeynoSource;
    item.MamulKodu = text(line.Mamul_Kodu);
    item.MamulYapKod = text(line.MamYapKod);
    item.ReceteYapKod = text(line.ReceteYapKod);
    item.OperasyonNo = text(line.OpNo);
    item.Miktar = line.Miktar;
    item.MamulFormulToplami = line.MamulFormulToplami;
    item.MiktarSabitle = line.MiktarSabitle;
    item.FireMiktari = line.FireMik;
    item.SabitFireMiktari = line.SabitFireMik;
    item.StokMaliyet = letter(line.StokMaliyet);
    if (line.InckeynoSource != isIsEmriRec) {
        item.USKPolitika = letter(line.USKPolitika);
        item.DATPolitika = letter(line.DATPolitika);
        item.ACFPolitika = letter(line.ACFPolitika);
        item.MRPPolitika = letter(line.ALTERNATIF_POLITIKASI_MRP);
        item.OncelikDegissin = line.OncelikDegissin;
        item.PlanlamaOrani = line.PLANLAMA_ORANI;
        item.Oncelik = line.ONCELIK;
    }
    item.GecSonSetNo = text(line.GEC_SON_SETNO);
    item.GecTar = line.GecTar;
    item.GecSonDurum = letter(line.GEC_SON_DURUM);
    item.Bilesen_Alternatif_Kodu = line.BILESEN_ALTERNATIF_KODU;
    item.Mamul_Alternatif_Kodu = line.AltRecNo;
    item.SarfMamul_Kodu = text(line.SarfMamul_Kodu);
    item.FiktifMi = line.FiktifMi;
    item.OnemliStok = line.OnemliStok;
    item.Istkodu = text(line.Istkodu);
    item.OpMik = line.Opmik;
    item.Setupsure = line.Setupsure;
    item.Uretsure = line.Uretsure;
    item.IsEmriRec_DepoKodu = line.IsEmriRec_DepoKodu;
    item.IsEmriRec_SeriNo = text(line.IsEmriRec_SeriNo);
    item.OTOMATIK_URETIM = line.OtoRec;
    item.MamulMu = line.MamulMu;
    item.HammaddeStokAdi = text(line.HamAdi);
    item.HammaddeYapKodAdi = text(line.HamYapAcik);
    item.HammaddeOlcuBirimi = text(line.HAM_OLCUBR1);
    item.MamulStokAdi = text(line.MamAdi);
    item.MamulYapKodAdi = text(line.MamYapAcik);
    item.MamulOlcuBirimi = text(line.MAM_OLCUBR1);
    return item;
}
