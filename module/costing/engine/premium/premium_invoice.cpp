/*
 * Turns a calculated premium into a saved order or invoice and records which movements earned it.
 * The header is filled from the run and the caller's fields, the single line then copies from that
 * header, and the totals follow once both exist. Only then does a lock for the company begin,
 * under which the period and the movements are checked against the database again and the document
 * is saved. The record is inserted by a step of that save, because it needs the document's final
 * number.
 */
#include "module/costing/engine/premium/premium_invoice.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_approval.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/made_document.h"
#include "platform/base/errors.h"
#include "platform/database/app_lock.h"
#include <QSet>

// The order of the members in the class matters here: definition and errors are declared before
// fat, whose initializer uses both. The kind of document is settled now, so a later change of the
// setting does not reach this object.
TPrimFatura::TPrimFatura(const TPrimHareketManager& run, const TPrimHesabi& premium)
    : run(run), premium(premium), definition(run.PrimTanim),
      fat(&errors, GetFatParam(GetFaturaTipi(definition.Tipi)), GetFaturaTipi(definition.Tipi), false, nullptr)
{}

static const TSpecialParam premiumByInvoice{"HIZMETPRIM", "FATURA", 43712, "Premiums become invoices, not orders."};

TPrimBelgeTipi TPrimFatura::GetPrimBelgeTip() { return premiumByInvoice.IsOn() ? pbtFatura : pbtSiparis; }

// With series in use, "b" gives the next number of series B, while "B12" comes back as it is. A
// proposal of blanks counts as empty. Without series a single letter is an ordinary proposal and
// stays too.
QString TPrimFatura::GetSuitableInvoiceNumber(AlisSatis direction, const QString& proposed)
{
    const TAltFat kind = GetFaturaTipi(direction);
    const bool series = GetFatParam(kind).FATURADA_SERI_VARMI == 'E';
    if (proposed.trimmed().isEmpty()) {
        if (!series)
            return NextFaturaNo(kind);
        QString next;
        GetDefaultSeri(kind, next);
        return next;
    }
    // The first character exists, since a proposal without any left above. The range admits A to Z
    // only, so a letter such as Ç names no series.
    const char16_t letter = proposed[0].toUpper().unicode();
    if (!series || proposed.size() != 1 || letter < 'A' || letter > 'Z')
        return proposed;
    return NextFaturaNo(kind, letter);
}

// ---- The document

void TPrimFatura::UstBilgiHazirla()
{
    TUstBilgiler& u = fat.Ust;
    u.FatIrs_No = BelgeNo;
    u.Tipi = Tipi;
    SetDay(u, BelgeTarihi);
    if (!CariBilgiGetir(run.CustomerCode, u.Cari, fat.FQuery))
        RaiseWarning(Msg(40107, "There is no customer %1").arg(run.CustomerCode));
    if (IsCariKilitli(fat.FQuery, run.CustomerCode, 1, fat.FAltFat, 0))
        RaiseWarning(Msg(5, 2501, "The customer is locked:") + ' ' + run.CustomerCode);
    u.Cari.Kod = run.CustomerCode;
    TakeCardDefaults(fat);
    // This comes after the card's defaults, so the caller's project is the one that stays, even
    // when it is empty.
    if (NeededSession().State().ProjeUygulamasiVar == 'E')
        u.Proje_Kodu = ProjeKodu;
    u.KDV_Dahilmi = false;
    if (fat.IsSiparis())
        u.SipIrsFatFlag = 'S';
    else {
        u.Gib_Fatirs_No = ResmiBelgeNo.isEmpty() ? OfficialNumberInRun(fat, {}) : QString(ResmiBelgeNo);
        u.BForm = BForm ? "E" : "H";
    }
}

void TPrimFatura::KalemHazirla()
{
    TGnlKalem line;
    if (!fat.KalemBulVeGetir(definition.FaturaStokKodu, 1, true, line, nullptr))
        RaiseWarning(
            Msg(5, 2500, "The stock of the premium's document was not found:") + ' ' + definition.FaturaStokKodu);
    // A warehouse named by the caller goes before that of the stock, which is looked up only for
    // 0.
    if (NeededSession().Company().LocalDepo == 'E')
        line.DEPO_KODU = int16_t(DepoKodu ? DepoKodu : OwnWarehouse(fat.FQuery2, line.SabitDepKod));
    if (fat.Prm.SIPHERTES == 'E')
        line.STra_testar = line.Irsaliyetar = line.Stra_FiiliTar = BelgeTarihi;
    line.STra_GCMIK = 1;
    // One piece at the price of the whole premium: a premium of 250 becomes 1 x 250, however many
    // groups earned it.
    line.STra_BF = premium.ToplamPrimTutari();
    if (definition.Dovizli) {
        const int kind = fat.Prm.DOVIZ_TAKIP_HANGISI;  // 0: these documents are kept in lira, the premium is not
        const double rate = RateOn({.currency = definition.DovizTipi,
            .day = BelgeTarihi,
            .customer = run.CustomerCode,
            .kind = kind ? std::optional(kind) : std::nullopt});
        // A missing rate must stop the document here, as the price could not be converted with it.
        if (rate <= 0)
            RaiseWarning(Msg(40106, "There is no exchange rate for the premium"));
        GivePrice(line, {line.STra_BF, definition.DovizTipi}, rate);
    }
    // Copied after GivePrice, so that both fields hold the same price with or without a currency.
    line.Yed_Bf = line.STra_BF;
    NoteAllTerms(line, SaidBy::User);  // no list asks for it
    line.Stra_FiiliTar = BelgeTarihi;
    TakeLineDefaults(fat, {&line});
    line.ProjeKodu = fat.Ust.Proje_Kodu;
    line.Sira = 1;
    if (fat.IsSiparis())
        line.STra_SIPKONT = 1;
    fat.KalemiHazirla(line, fat.Ust, fat.Ust, false);
    fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
}

// ---- Saving

void TPrimFatura::HataMesajlariniTopla()
{
    // The place in this list is the value of HataTip, so the order must follow that enum, and a
    // kind added there needs its prefix here.
    static const char* const prefixes[] = {"(Info)", "(Acik)", "(Ikaz)"};
    QString text;
    for (const THataKayit& each : errors.Mesajlar())
        text += prefixes[int(each.HataTip)] + QString(each.Aciklama) + "\r\n";
    errors.HataMesajiGetir();  // empties the list
    // With nothing collected there is no text to show, so the save is simply broken off. Both ways
    // out throw, which the callers rely on.
    if (text.isEmpty())
        Abort();
    RaiseWarning(text);
}

// Under the lock: somebody may have paid for these days meanwhile, the customer himself or another one for his
// movements.
void TPrimFatura::CheckPeriod() const
{
    // The whole period must fit, both end days included. For a premium of 1 January to 30 June, a
    // run from 15 June to 10 July is refused.
    if (run.BaslangicTarih < definition.BasTarih || run.BitisTarih > definition.BitTarih
        || run.BitisTarih < run.BaslangicTarih)
        RaiseWarning(Msg(40105, "The period lies outside the premium's days"));
    // Keys are compared without their sign on both sides, so -812 in one list and 812 in another
    // mean the same movement.
    QSet<int> own;
    for (const TPrimEsasUrunGrubu& group : premium.Gruplar)
        for (const int key : group.StokHarList)
            own += std::abs(key);
    const auto paysOwn = [&](const THizmetMaliyetTra& line) {
        return std::ranges::any_of(
            MovementKeys(line.StokHareketList), [&](int key) { return own.contains(std::abs(key)); });
    };
    // A record of this premium for another customer matters only if one of its lines names a
    // movement that is counted here; one for the same customer matters in any case.
    for (const THizmetMaliyetMas& earlier : KesisenPrimler(definition.PrimKodu, run.BaslangicTarih, run.BitisTarih))
        if (earlier.CariKodu == run.CustomerCode || std::ranges::any_of(earlier.Kalemler, paysOwn))
            RefuseWhileUsed(earlier.IncKeyNo);
}

// A sale may have been cancelled since the movements were read, or have earned another premium that this one respects.
void TPrimFatura::CheckMovements() const
{
    const TPrimHareketManager again = run.ReadAgain();
    const TPrimHesabi now = PrimHesapla(again.PrimTanim, again.Kalemler);
    // Equal totals are not enough: one sale may have replaced another of the same value. So the
    // key lists of the groups must agree as well, in the same order. The tolerance only absorbs
    // rounding of the sums.
    if (std::abs(now.ToplamPrimTutari() - premium.ToplamPrimTutari()) > 0.001
        || !std::ranges::equal(
            now.Gruplar, premium.Gruplar, {}, &TPrimEsasUrunGrubu::StokHarList, &TPrimEsasUrunGrubu::StokHarList))
        RaiseWarning(Msg(40109, "The movements have changed"));
}

int TPrimFatura::InsertRecord() const
{
    // Its number may be that of an earlier document, which was deleted.
    THizmetMaliyetMas::DeleteOfDocument(fat.Ust.FatIrs_No, run.CustomerCode, fat.FAltFat);
    THizmetMaliyetMas record{
        .PrimKodu = definition.PrimKodu,
        .CariKodu = run.CustomerCode,
        .BasTarih = run.BaslangicTarih,
        .BitTarih = run.BitisTarih,
        .KaynakFatura = fat.Ust.FatIrs_No,
        .KaynakFaturaTipi = fat.FAltFat,
        .Tutar = premium.ToplamPrimTutari(),
    };
    // UrunGrubu is the group's index in the definition, as the statement that read the movements
    // numbered it.
    for (const TPrimEsasUrunGrubu& group : premium.Gruplar)
        record.Kalemler.push_back({.Kisit = definition.UrunGruplari[size_t(group.UrunGrubu)].ToString(),
            .Tutar = group.PrimTutar,
            .StokHareketList = MovementList(group.StokHarList)});
    return record.Insert();
}

int TPrimFatura::FaturaKaydet()
{
    if (premium.ToplamPrimTutari() <= 0)
        RaiseWarning(Msg(40108, "No premium was earned"));
    run.CheckCustomer();
    fat.Yenile();
    UstBilgiHazirla();
    KalemHazirla();
    fat.ToplamOlustur();
    SumQuantities(fat);
    // Asked before the lock is taken, so that however long the answer takes, no other premium of
    // the company waits for it.
    if (!fat.Approval.AskApprovalPath())
        Abort();

    // One premium may leave out what earned another: they are paid one after the other.
    const db::AppLock alone(Database(), "PRIM " + NeededSession().Login().company);
    // The lock lasts until this method returns and so covers the save too. With the checks before
    // it, another run could pay for the same movements between check and save.
    CheckPeriod();
    CheckMovements();
    int record = 0;
    SaveMade(fat,
        {.road = Road::Premium,
            .hasTotals = true,
            .before =
                [this] {
                    if (!fat.HesapOncesiKontroller({.countsTotal = false, .serials = false, .groupConditions = true}))
                        HataMesajlariniTopla();
                },
            .after =
                [&] {
                    record = InsertRecord();
                    // If the connection breaks during the commit, nobody knows whether it took
                    // effect. The record is written in the same transaction, so its presence
                    // answers for the document as well. The key is captured by value and does not
                    // depend on this method's variables.
                    Database().settleLostCommitBy([record] {
                        return Database()
                            .run("select 1 from hizmetmaliyetmas where inckeyno = $1", {std::to_string(record)})
                            ->rows();
                    });
                }});
    BelgeNo = fat.Ust.FatIrs_No;
    return record;
}
