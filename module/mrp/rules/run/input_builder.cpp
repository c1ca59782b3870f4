/*
 * Builds the input of a run from the plan and the tables. GirdiOku reads the plan and, if it has
 * rows, lets TGirdiKurucu do the rest: Kur enters the plan, follows the recipes and then reads
 * balances and open documents. StockNo gives each stock a number, its place in input.Stoklar, when
 * it is first asked for. The last two steps work on the stocks found by then, so they have to come
 * after the others.
 */
#include "module/mrp/rules/run/input_builder.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/mrp/rules/production/balance.h"
#include "module/mrp/rules/run/open_documents.h"
#include <algorithm>

namespace mrp {

static bool AsksForRevisions(const std::vector<TPlanKaydi>& plan)
{
    return std::ranges::any_of(plan, [](const TPlanKaydi& row) { return row.RevNo != 0; });
}

static const TSpecialParam materialScrapCounts{
    "MRP", "FIREORANI_DIKKATE_ALINSIN", 44113, "Planning adds the scrap of a material to what is needed."},
    onlyRecipesRows{
        "MRP", "BOSREVNORECETEDENGETIR", 44114, "Planning lets only revisions with recipe lines of their own"};

TGirdiKurucu::TGirdiKurucu(const TGirdiKaynagi& Kaynak, const std::vector<TPlanKaydi>& Plan)
    : source(Kaynak), options(Kaynak.Secenekler), plan(Plan), ids(Kaynak.Ids), family(ids.Of(FamilyVariant)),
      originalRecipe(ids.Of("00000000")), plansFamilies(options.HasFamilySupport && !options.YapKodKontrolEdilmesin),
      records(Kaynak),
      levels(ids,
          {.fReceteEngineOprBilType = obtBilesen,
              .fRevizyonKontrol = AsksForRevisions(Plan),
              .ToCome = true,
              .Names = false}),
      rules(TMalzemeKurallari::Oku(ids)), withScrap(materialScrapCounts.IsOn()), onlyOfRecipes(onlyRecipesRows.IsOn())
{
    // Stays empty unless a plan row has a configuration.
    if (std::ranges::any_of(Plan, [](const TPlanKaydi& row) { return row.ConfigMas_ID > 0; }))
        configured.emplace(ids, options.BasTar, options.Bittar, options.PlantCode);
}

TGirdi TGirdiKurucu::Kur()
{
    EnterPlan();
    FollowRecipes();
    ReadBalances();
    ReadOpenDocuments();
    // Moves the input out, so a builder can be used once.
    return std::move(input);
}

void TGirdiKurucu::EnterPlan()
{
    for (const TPlanKaydi& row : plan) {
        // Rows without a stock record are left out, so an index into input.Plan need not be that
        // of the row read.
        const int stock = StockNo(row.Mamul);
        if (stock < 0)
            continue;
        const TReceteIstegi wanted{.Recete = {.RevNo = row.RevNo}, .ConfigMas_ID = row.ConfigMas_ID, .Tepe = true};
        input.Plan.push_back({.Stok = stock,
            .Recete = RecipeNo(row.Mamul, row.AltRecNo, wanted),
            .Tarih = row.Tarih,
            .Miktar = row.Miktar,
            .SipNo = row.SipNo,
            .SipKont = row.SipKont,
            .BAKIYE_KONTROL = row.BAKIYE_KONTROL});
    }
}

int TGirdiKurucu::StockNo(TStockKey stock)
{
    // The key enters with -1 first. If there is no record, that stays as the answer, and the
    // tables are not asked again for the same stock.
    const auto [known, isNew] = stockNumbers.try_emplace(stock, -1);
    if (!isNew)
        return known->second;
    std::optional<TStokMas> record = records.Kur(stock);
    if (!record)
        return -1;
    const int number = int(input.Stoklar.size());
    // Set before the call for the family below, which adds to the same map and list.
    known->second = number;
    // Read here because the record is moved away in the next step.
    const bool isProduct = record->MAMULMU;
    input.Stoklar.push_back(std::move(*record));
    // The family itself fails this test, so the call goes one step deep. Without a family record
    // Aile becomes -1 and the variant is planned alone. The record is looked up by number after
    // the call, since push_back can move the records.
    if (isProduct && plansFamilies && stock.variant != family) {
        const int all = StockNo({stock.stock, family});
        input.Stoklar[size_t(number)].Aile = all;
    }
    return number;
}

// A product may be planned, and made, for all its variants at once.
TStockKey TGirdiKurucu::PlannedAs(TStockKey stock)
{
    const int number = StockNo(stock);
    const int all = number < 0 ? -1 : input.Stoklar[size_t(number)].Aile;
    return all < 0 ? stock : input.Stoklar[size_t(all)].Stok;
}

// ---- What there is, and what is to come

// What there is of a variant belongs to its own record, or to that of all variants. A stock that is needed in any
// variant has those without a record. Null: nobody needs it.
TStokMas* TGirdiKurucu::NettedAs(TStockKey stock)
{
    // The nearest record wins: the variant's own, then the family's, then that without a variant.
    // If the one found belongs to a family, the family's record is returned. The pointer holds
    // only until a stock is added.
    for (const TStockKey key : {stock, TStockKey{stock.stock, family}, TStockKey{stock.stock}})
        if (const auto known = stockNumbers.find(key); known != stockNumbers.end() && known->second >= 0) {
            TStokMas& record = input.Stoklar[size_t(known->second)];
            return record.Aile < 0 ? &record : &input.Stoklar[size_t(record.Aile)];
        }
    return nullptr;
}

void TGirdiKurucu::ReadBalances()
{
    std::vector<TStokYapKod> stocks;
    // The list keeps the order of input.Stoklar, as balances come back by position. The family is
    // asked for with an empty YapKod, since its variant is a mark of the planning and not a code
    // of the stock.
    for (const TStokMas& stock : input.Stoklar)
        stocks.push_back({.StokKodu = ids.Text(stock.Stok.stock),
            .YapKod = stock.Stok.variant == family ? QString() : ids.Text(stock.Stok.variant)});
    for (const QString& company : SirketListesi(options)) {
        const std::vector<double> balances = GetUretimStokBakiyeleri(
            stocks, {.UretimYerleri = true, .FabrikaKodu = options.PlantCode, .Sirket = company});
        // Adds up over the companies, so DEPBAK has to start from what the record brought along.
        for (size_t i = 0; i < balances.size(); i++)
            input.Stoklar[i].DEPBAK += balances[i];
    }
    // What a separately planned variant has is taken out of the wider records. If the family shows
    // 100 and such a variant 30, 70 are left for the family. Variants with an Aile are skipped, as
    // their balance has to stay with the family that is netted for them.
    for (const TStokMas& stock : input.Stoklar)  // nothing is there for two
        if (stock.Stok.variant && stock.Stok.variant != family && stock.Aile < 0)
            for (const TTextId all : {family, TTextId(0)})
                if (const auto known = stockNumbers.find({stock.Stok.stock, all});
                    known != stockNumbers.end() && known->second >= 0)
                    input.Stoklar[size_t(known->second)].DEPBAK -= stock.DEPBAK;
}

static void AddTo(std::vector<TAcikBelgeler>& documents, const TAcikBelgeler& more)
{
    // Keeps one entry for each day, in ascending order, which lower_bound relies on. With entries
    // for 3 and 7 May, one of 5 May goes between them and a second of 7 May is added to the first.
    const auto day = std::ranges::lower_bound(documents, more.Tarih, {}, &TAcikBelgeler::Tarih);
    if (day == documents.end() || day->Tarih != more.Tarih) {
        documents.insert(day, more);
        return;
    }
    day->Siparis += more.Siparis;
    day->IsEmri += more.IsEmri;
    day->Talep += more.Talep;
}

void TGirdiKurucu::ReadOpenDocuments()
{
    // Needs a plan with rows, which GirdiOku sees to: there is no maximum of an empty one.
    const QDate last = std::ranges::max(plan, {}, &TPlanKaydi::Tarih).Tarih;  // needs of materials lie before
    for (const TAcikBelge& document :
        AcikBelgeleriOku(source, AcikBelgeBaslangici(options.BasTar, QDate::currentDate()), last))
        if (TStokMas* stock = NettedAs(document.Stok))
            AddTo(stock->AcikBelgeler, document.Gelen);
    // Orders at suppliers are read only when suppliers are chosen by capacity.
    if (!KapasiteyeGoreMi())
        return;
    const QDate first = std::ranges::min(plan, {}, &TPlanKaydi::Tarih).Tarih;
    // Without a valid BasTar the earliest plan date gives the year. A start in 2024 reads orders
    // from 1 January 2023.
    const int year = (options.BasTar.isValid() ? options.BasTar : first).year();
    // The first week of a year begins in the one before, in which some materials have to come, too.
    for (const TSaticiSiparisi& order : SaticiSiparisleriniOku(source, {year - 1, 1, 1}))
        if (TStokMas* stock = order.CariKodu ? NettedAs(order.Stok) : nullptr) {
            // Orders count only for suppliers in the stock's own list; those of others are passed
            // over.
            const auto supplier = std::ranges::find(stock->CariList, order.CariKodu, &TStokCari::CariKodu);
            if (supplier != stock->CariList.end())
                supplier->Siparisler.push_back(order.Siparis);
        }
}

// ---- The whole

static const TSpecialParam automaticProductOrders{"MRP", "OTORECISEMRIURETME", 44115,
    "With E, parts that are made by themselves get work orders too.", TSpecialParam::Text};

// OTORECISEMRIURETME names the letter, perhaps as a literal of the database.
static bool MakesOrdersOfAutomaticProducts() { return automaticProductOrders.Value().remove('\'').trimmed() == "E"; }

static TAyarlar SettingsOf(const TGirdiKaynagi& source)
{
    // The settings by order line, SipSatir and SatMusSipSatir, hold only together with the wider
    // setting they refine. Switched on alone they stay without effect.
    const TMRPProcessOptions& options = source.Secenekler;
    const TMrpPar& par = source.Par;
    return {.BasTar = options.BasTar,
        .MamulKontrol = options.MamKont,
        .BakiyeKontrol = options.BakKont,
        .MinimumStokBakiye = options.MinStokBak,
        .MaxStokTamamla = options.MaxStokTamamla,
        .KapasiteyeGoreSatici = KapasiteyeGoreMi(),
        .DetayliRapor = options.DetayliRapor,
        .IsemMamul = par.SiparisMamulBazindaIsemriVePlanlama,
        .SipSatir = par.SiparisMamulBazindaIsemriVePlanlama && par.SiparisSatiriBazindaIsemriVePlanlama,
        .SatMusSip = par.SiparisBazindaSaticiSiparisiVePlanlama,
        .SatMusSipSatir = par.SiparisBazindaSaticiSiparisiVePlanlama
            && par.SiparisSatiriBazindaSaticiSiparisiVePlanlama,
        .TalepOlustur = par.MrpIcinSaticiSiparisiYerineSatinAlmaTalebiOlusturulsun,
        .OtoRecIsemriUret = MakesOrdersOfAutomaticProducts()};
}

TGirdi GirdiOku(const TGirdiKaynagi& Kaynak)
{
    const std::vector<TPlanKaydi> plan = PlanOku(Kaynak);
    TGirdi input;
    if (!plan.empty())
        input = TGirdiKurucu(Kaynak, plan).Kur();
    // Has to follow Kur, whose result replaces the whole input. An empty plan gets its settings
    // here too.
    input.Ayarlar = SettingsOf(Kaynak);
    return input;
}

}  // namespace mrp
