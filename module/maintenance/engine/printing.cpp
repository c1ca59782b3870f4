/*
 * Turns a maintenance order into the data that a printed design is filled with, and prints it. The
 * values of the head come from the order's design record, the lines from DesignRowsOf, which reads
 * operations, stocks and workers into one flat list. Printing hands the result to the design
 * library. A static entry at the end makes the kind of design known, together with a function that
 * supplies the newest order.
 */
#include "module/maintenance/engine/printing.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/maintenance/engine/orders.h"
#include "module/ui/designs/design_kinds.h"

// Each operation is followed by its stocks and its workers; a design knows them by the field that is filled.
static std::vector<TDesignRow> DesignRowsOf(const TBakimEmri& order)
{
    // An engine of its own, so that reading here does not replace the lists of an engine that the
    // caller works with.
    TBakimEmriKayitEngine engine;
    engine.PrepareBakimIslemList(order);
    std::vector<TDesignRow> rows;
    const auto add = [&](const TDesignRow& given) {
        TDesignRow row = given;
        // Every row ends up with all nine names. A stock brings Stok, Ad, Belge and Miktar, and
        // gets the other five as empty texts.
        for (const char* name : {"Sira", "Islem", "Aciklama", "Durum", "Stok", "Personel", "Ad", "Belge", "Miktar"})
            if (std::ranges::none_of(given, [&](const TDesignField& field) { return field.Name == name; }))
                row.push_back({name, QString()});
        rows.push_back(std::move(row));
    };
    int number = 0;
    for (const TBakimEmriIslemi& operation : engine.BakimIslemList) {
        // The number counts operations only and is not their FSiraNo. Stocks and workers get none,
        // so the operation after three stock rows is still number 2.
        add({{"Sira", QString::number(++number)}, {"Islem", operation.FIslemIsmi}, {"Aciklama", operation.FAciklama},
            {"Durum", IslemDurumuMetni(operation.FBakimEmriIslemDurumu)}});
        // This read leaves BakimIslemList alone, which the outer loop needs, as it is still
        // walking through it.
        engine.PrepareBakimIslemStoklariList(operation);
        for (const TBakimEmriIslemStogu& stock : engine.BakimIslemStoklariList)
            add({{"Stok", stock.FStokKodu}, {"Ad", stock.FStokAdi}, {"Belge", stock.FBelgeNo},
                {"Miktar", TDesignNumber{stock.FMiktar, -1}}});
        engine.PrepareBakimIslemPersonelleriList(operation);
        for (const TBakimEmriIslemPersoneli& worker : engine.BakimIslemPersonelleriList)
            add({{"Personel", worker.FPersonelKodu}, {"Ad", worker.FPersonelAdi}});
    }
    return rows;
}

TDesignData MaintenanceOrderDesignData(const TBakimEmri& order)
{
    const TWordsOnPaper turkish;
    const TMakBkmDnzRec record = order.GetMakBkmDesignRecord();
    // For anything but a machine, code and name are taken from the order itself. The other Makine
    // values come from the record in both cases.
    const bool machine = order.FMakTip == mtMakine;
    TDesignData data{.Title = Msg(43, 533, "Maintenance order") + ' ' + record.BELGENO,
        .LogKey = record.BELGENO,
        .Values = {{"No", record.BELGENO}, {"Durum", record.DURUMU}, {"BakimDurumu", record.DRMACIKLAMA},
            {"TalepTarihi", record.TLPBASTAR}, {"Baslangic", record.BKMBASTAR}, {"Bitis", record.BITTAR},
            {"TalepAciklama", record.TLPACIKLAMA}, {"BakimAciklama", record.BKMACIKLAMA},
            {"Makine.Kod", machine ? record.Makine.DEMIR_KODU : order.FKodu},
            {"Makine.Ad", machine ? record.Makine.DEMIR_ISMI : order.FIsmi}, {"Makine.SeriNo", record.Makine.MAKSERINO},
            {"Makine.Masraf", record.Makine.MASRAFKODU}, {"Makine.Istasyon", record.Makine.Istasyon.ISTISIM},
            {"Makine.Departman", record.Makine.Istasyon.DEPARTMAN}, {"Personel.Kod", record.Isci.SICILNO},
            {"Personel.Ad", record.Isci.ISIM}, {"Personel.Istasyon", record.Isci.Istasyon.ISTISIM},
            {"Ariza.Kod", record.ArizaKod.KODU}, {"Ariza.Ad", record.ArizaKod.ACIKLAMA}},
        .Lists = {{"Satirlar", DesignRowsOf(order)}}};
    AddCompanyFields(data.Values, record.SUBE_KODU);
    return data;
}

bool PrintMaintenanceOrder(const TBakimEmri& order)
{
    return PrintWithDesign(kMaintenanceDesigns, MaintenanceOrderDesignData(order));
}

static std::optional<TDesignData> NewestMaintenanceOrder(int)
{
    TBakimEmriKayitEngine engine;
    // The highest key counts as the newest. Without orders Max gives null, which equals no key, so
    // the list stays empty and the result is nullopt.
    engine.PrepareBakimEmriList({"BE.INCKEYNO = (Select Max(INCKEYNO) From BKMTALEP)"});
    return engine.BakimEmriList.empty()
        ? std::nullopt
        : std::optional(MaintenanceOrderDesignData(engine.BakimEmriList.front()));
}
// Nothing here uses the variable: constructing it at start-up is what matters.
static const TDesignKinds maintenanceDesignKinds{{kMaintenanceDesigns, 26082, NewestMaintenanceOrder}};
