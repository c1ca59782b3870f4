// What the last run has found.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/mrp/rules/run/results.h"
#include "module/mrp/screens/requirements/requirements_form.h"

void TfrmMalzemePlani::SetUpLists()
{
    const TMrpPar par = InitMrpPar(true);
    const bool ofOrders = par.SiparisMamulBazindaIsemriVePlanlama || par.SiparisBazindaSaticiSiparisiVePlanlama;
    const bool variants = NeededSession().Company().EsnekYap;
    const auto quantity = [](const char* title, const char* field) {
        return TStrColumn2{.Title = title, .DataField = field, .Width = 86, .NDSType = ndstMiktar};
    };
    const auto ifUsed = [](bool used, TStrColumn2 column) {
        column.ColVisible = used;
        return column;
    };
    grdGereksinim->StrColumns = {{"#30174", "STOK_KODU", 100}, {"#30267", "STOK_ADI", 200},
        ifUsed(variants, {"#-2228", "YAPKOD", 110}), {"#39781", "TARIH", 90}, {"#39715", "OLCU_BR1", 44},
        quantity("#39772", "URET_MIK"), quantity("#39773", "BRUT_GEREK"), quantity("#39774", "DEVIR_BAKIYE"),
        quantity("#39775", "NET_GEREK"), quantity("#39776", "BUGUN_GIRIS"), quantity("#39777", "BUGUN_BAKIYE")};
    grdNeIcin->StrColumns = {{"#39867", "MAMKOD", 100}, {"#30267", "STOK_ADI", 200},
        ifUsed(variants, {"#-2228", "MAMYAPKOD", 110}), {"#39781", "MAMTAR", 90}, quantity("#39728", "HAMMIK"),
        {"#39798", "TEPEMAM", 100}, {"#30255", "TEPETAR", 90}, {"#39730", "TEPESIPNO", 130},
        {"#39731", "TEPESIPKONT", 44}, {"#39799", "HATA", 110}};
    const auto late = [](const char* title, const char* field) {
        return TStrColumn2{.Title = title, .DataField = field, .Width = 70, .CustomColType = ctCheckBox};
    };
    grdOneri->StrColumns = {{"#30174", "STOK_KODU", 80}, {"#30267", "STOK_ADI", 150},
        ifUsed(variants, {"#-2228", "YAPKOD", 110}), {"#39778", "TIP", 110}, quantity("#39728", "SIPMIK"),
        {"#39715", "OLCU_BR1", 44}, {"#39781", "SIPTAR", 84}, {"#39783", "TESTAR", 84}, {"#39782", "TARIH", 84},
        late("#39785", "YUKLEGEC"), {"#39784", "HABERTAR", 84}, late("#39786", "HABERGEC"),
        {"#39779", "SATICI_KODU", 80}, {"#39780", "CARI_ISIM", 140}, ifUsed(ofOrders, {"#39730", "TEPESIPNO", 130}),
        ifUsed(ofOrders, {"#39731", "TEPESIPKONT", 44}), ifUsed(ofOrders, {"#39798", "TEPEMAM", 100})};
    for (TKorvanGrid2* list : {grdGereksinim.get(), grdNeIcin.get(), grdOneri.get()}) {
        list->CustomColumnsEnabled = list->RemoveWildCharFromQuery = list->Editable = false;
        list->InitGrid2();
    }
    grdGereksinim->OnAfterScroll = grdGereksinim->OnFocusedChanged = Method(this, &TfrmMalzemePlani::ShowNeed);
    grdOneri->OnCellLook = Method(this, &TfrmMalzemePlani::ProposalLook);
    grdKarsilama->Editable = false;
    grdKarsilama->BindToList(coverageRows);
    grdKarsilama->OnCellLook = Method(this, &TfrmMalzemePlani::CoverageLook);
    tsUyari->SetTabVisible(false);
}

static SqlPiece OfPlant(const TMRPPlants& plants, const QString& code)
{
    return plants.PlantCondition(plants.PlantFilter(code), "m.fabrika_kodu");
}

void TfrmMalzemePlani::ShowResults()
{
    shownPlant = plants.IsMultiPlantMRPActive() ? Fabrika->PlantCode() : QString();
    coverage.reset();
    const SqlPiece ofPlant = OfPlant(plants, shownPlant);
    grdGereksinim->SQL.SetText(
        Sql("select m.stok_kodu, s.stok_adi, m.yapkod, m.tarih, s.olcu_br1, m.uret_mik, m.brut_gerek, m.devir_bakiye,"
            " m.net_gerek, m.bugun_giris, m.bugun_bakiye from tblmrp m left join tblstsabit s"
            " on s.stok_kodu = m.stok_kodu where %1 order by m.stok_kodu, m.yapkod, m.tarih",
            ofPlant));
    grdOneri->SQL.SetText(Sql(
        "select m.stok_kodu, s.stok_adi, m.yapkod, case m.sip_isemri when 'I' then %2 when 'T' then %3 else %4 end tip,"
        " m.sipmik, s.olcu_br1, m.siptar, m.testar, m.tarih, m.yuklegec, m.habertar, m.habergec, m.satici_kodu,"
        " c.cari_isim, nullif(m.tepesipno, %5) tepesipno, nullif(m.tepesipkont, 0) tepesipkont, m.tepemam"
        " from tblmrpsip m left join tblstsabit s on s.stok_kodu = m.stok_kodu"
        " left join tblcasabit c on c.cari_kod = m.satici_kodu where %1 order by m.stok_kodu, m.tarih, m.inckeyno",
        ofPlant, Msg(39872, "Work order"), Msg(39791, "Purchase request"), Msg(32, "Supplier order"), NoOrder));
    grdGereksinim->Refresh();
    grdOneri->Refresh();

    const CachedRows found(Database().run(
        Sql("select (select count(*) from tblmrpsip m where %1 and 'E' in (m.yuklegec, m.habergec)) as late,"
            " exists (select from tblmrp_detail m where %1)::int as details",
            ofPlant)
            .toStdString()));
    tsNeIcin->SetTabVisible(found.Integer("DETAILS"));
    lbUyari->Items.SetText(QStringList(warnings.begin(), warnings.end()).join('\n'));
    tsUyari->SetTabVisible(!warnings.empty());
    if (const auto run = mrp::SonCalismaOku(plants, shownPlant))
        Tell(Msg(39795, "Planned on %1. Late proposals: %2")
                 .arg(DateTimeText(run->Baslangic))
                 .arg(found.Integer("LATE")));
    else
        Tell(Msg(39796, "Nothing has been planned yet."));
}

// ---- One need

void TfrmMalzemePlani::ShowNeed(TComponent*)
{
    const int rec = grdGereksinim->FocusedRecord();
    const auto cell = [&](const char* field) {
        return rec < 0 ? QVariant() : grdGereksinim->View().Value(rec, *grdGereksinim->GetColumnByPropName(field));
    };
    const QString stock = cell("STOK_KODU").toString(), variant = cell("YAPKOD").toString();
    const QDate day = cell("TARIH").toDate();
    const TStockKey key{ids.Of(stock), ids.Of(variant)};
    if (rec < 0)
        coverage.reset();
    else if (!coverage || coveredStock != key) {
        coverage = mrp::KarsilamaOku(plants, shownPlant, key, ids);
        coveredStock = key;
    }
    ShowCoverage(day);
    grdNeIcin->SQL.SetText(
        Sql("select m.mamkod, s.stok_adi, m.mamyapkod, m.mamtar, m.hammik, m.tepemam, m.tepetar,"
            " nullif(m.tepesipno, %5) tepesipno, nullif(m.tepesipkont, 0) tepesipkont, m.hata::date hata"
            " from tblmrp_detail m left join tblstsabit s on s.stok_kodu = m.mamkod where m.hamkod = %1"
            " and coalesce(m.hamyapkod, '') = %2 and m.hamtar = %3 and %4"
            " order by m.tepetar, m.tepesipno, m.tepesipkont, m.mamkod",
            stock, variant, day.startOfDay(), OfPlant(plants, shownPlant), NoOrder));
    grdNeIcin->Refresh();
}

static QString SourceOf(const TBaglantiBaseDataRec& link)
{
    const QString kind = link.BelgeTipi == btDepo ? Msg(39789, "Stock")
        : link.BelgeTipi == btIsemri              ? Msg(39872, "Work order")
        : link.BelgeTipi == btTalep
        ? Msg(39791, "Purchase request")
        : Msg(32, "Supplier order");
    return link.YeniBelgeNo > 0 ? Msg(39792, "%1 (proposal)").arg(kind) : kind;
}

void TfrmMalzemePlani::ShowCoverage(QDate day)
{
    coverageRows.clear();
    static const TMRPSipProcessData nothing;
    const TMRPSipProcessData* need = coverage ? coverage->Ihtiyac(day) : nullptr;
    if (!need)
        need = &nothing;
    QStringList suppliers;
    for (const auto& link : need->KarsilamaListesi()) {
        auto row = std::make_unique<TKarsilamaSatiri>();
        row->Kaynak = SourceOf(*link);
        row->Miktar = link->Miktar;
        row->BelgeMiktari = link->ToplamBelgeMiktari;
        if (link->SonucMRPProcessData)
            row->BelgeNo = ids.Text(link->SonucMRPProcessData->FInitBelgeNo);
        row->TeslimTarihi = link->TeslimTarihi.startOfDay();
        row->HaberTarihi = link->BildirimTar.startOfDay();
        row->CariKodu = ids.Text(link->CariKoduRec);
        row->Gec = link->YukleGec || link->HaberGec;
        if (!row->CariKodu.isEmpty())
            suppliers += row->CariKodu;
        coverageRows.push_back(std::move(row));
    }
    if (need->KalanMiktar() > 1e-7) {
        auto row = std::make_unique<TKarsilamaSatiri>();
        row->Kaynak = Msg(39793, "Not covered");
        row->Miktar = need->KalanMiktar();
        row->Gec = true;
        coverageRows.push_back(std::move(row));
    }
    if (!suppliers.isEmpty()) {
        const CachedRows names(Database().run(
            Sql("select cari_kod, cari_isim from tblcasabit where cari_kod in %1", suppliers).toStdString()));
        for (int i = 0; i < names.RowCount(); i++)
            for (const auto& row : coverageRows)
                if (row->CariKodu == names.Text("CARI_KOD", i))
                    row->CariAdi = names.Text("CARI_ISIM", i);
    }
    grdKarsilama->ApplyChanges();
}

// ---- What is late

void TfrmMalzemePlani::ProposalLook(int rec, const TGridCol*, TCellLook& look)
{
    for (const char* flag : {"YUKLEGEC", "HABERGEC"})
        if (grdOneri->View().Value(rec, *grdOneri->GetColumnByPropName(flag)).toBool())
            look.color = clRed;
}

void TfrmMalzemePlani::CoverageLook(int rec, const TGridCol*, TCellLook& look)
{
    if (const auto* row = grdKarsilama->GetItem<TKarsilamaSatiri>(rec); row && row->Gec)
        look.color = clRed;
}
