// What the last run has found.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/mrp/rules/run/results.h"
#include "module/mrp/screens/requirements/requirements_form.h"

// Fills the lists of the form from the tables of the last run and colours what is late. SetUpLists
// defines columns and events once; ShowResults sets the queries for the chosen factory and reads
// them. From then on each change of the focused need leads through ShowNeed to ShowCoverage and to
// the list of what the need is for. The coverage is kept between calls as long as the stock stays
// the same. The two Look methods are asked by the grids when a cell is drawn.
void TfrmMalzemePlani::SetUpLists()
{
    const TMrpPar par = InitMrpPar(true);
    const bool ofOrders = par.SiparisMamulBazindaIsemriVePlanlama || par.SiparisBazindaSaticiSiparisiVePlanlama;
    // A line number says nothing without its order, so the settings for lines count only together
    // with those for orders.
    const bool ofOrderLines = ofOrders
        && (par.SiparisSatiriBazindaIsemriVePlanlama || par.SiparisSatiriBazindaSaticiSiparisiVePlanlama);
    const auto quantity = [](const char* title, const char* field) {
        return TStrColumn2{.Title = title, .DataField = field, .Width = 88, .NDSType = ndstMiktar};
    };
    // Here on means hidden, so callers pass the condition the wrong way round: !ofOrders shows the
    // column when planning goes by orders.
    const auto hidden = [](TStrColumn2 column, bool on = true) {
        column.ColVisible = !on;
        return column;
    };
    // The second entry of a column has to match a name that the query of the same list returns,
    // here the one in ShowResults.
    grdGereksinim->StrColumns = {{"#30174", "STOK_KODU", 110}, {"#30267", "STOK_ADI", 240}, {"#-2228", "YAPKOD", 136},
        {"#30255", "TARIH", 90}, {"#39715", "OLCU_BR1", 50}, quantity("#39772", "URET_MIK"),
        quantity("#39773", "BRUT_GEREK"), quantity("#39716", "DEVSTOK"), quantity("#39774", "YOLDAKI"),
        quantity("#39775", "NET_GEREK"), quantity("#39776", "YENI"), quantity("#39777", "BUGUN_BAKIYE")};
    grdNeIcin->StrColumns = {{"#39867", "MAMKOD", 116}, {"#30267", "STOK_ADI", 234}, {"#-2228", "MAMYAPKOD", 136},
        {"#30255", "MAMTAR", 90}, quantity("#39728", "HAMMIK"), {"#39798", "TEPEMAM", 116}, {"#39781", "TEPETAR", 116},
        {"#39730", "TEPESIPNO", 136}, {"#39731", "TEPESIPKONT", 50}, {"#39799", "HATA", 100}};
    const auto late = [](const char* title, const char* field, int width) {
        return TStrColumn2{.Title = title, .DataField = field, .Width = width, .CustomColType = ctCheckBox};
    };
    grdOneri->StrColumns = {{"#30174", "STOK_KODU", 96}, {"#30267", "STOK_ADI", 160}, {"#-2228", "YAPKOD", 136},
        {"#39778", "TIP", 112}, quantity("#39728", "SIPMIK"), {"#39715", "OLCU_BR1", 50}, {"#39781", "SIPTAR", 114},
        {"#39783", "TESTAR", 88}, {"#39782", "TARIH", 88}, late("#39785", "YUKLEGEC", 100), {"#39784", "HABERTAR", 88},
        late("#39786", "HABERGEC", 84), hidden({"#39779", "SATICI_KODU", 104}), {"#39780", "CARI_ISIM", 126},
        hidden({"#39730", "TEPESIPNO", 136}, !ofOrders), hidden({"#39731", "TEPESIPKONT", 50}, !ofOrderLines),
        hidden({"#39798", "TEPEMAM", 116}, !ofOrders)};
    for (TKorvanGrid2* list : {grdGereksinim.get(), grdNeIcin.get(), grdOneri.get()}) {
        list->CustomColumnsEnabled = list->RemoveWildCharFromQuery = list->Editable = false;
        list->InitGrid2();
    }
    // Both events may fire for one move. The second call finds the same stock and does not read
    // the coverage again.
    grdGereksinim->OnAfterScroll = grdGereksinim->OnFocusedChanged = Method(this, &TfrmMalzemePlani::ShowNeed);
    grdOneri->OnCellLook = Method(this, &TfrmMalzemePlani::ProposalLook);
    grdKarsilama->Editable = false;
    // Done once for the life of the form, which is why ShowCoverage clears and refills the vector.
    grdKarsilama->BindToList(coverageRows);
    grdKarsilama->OnCellLook = Method(this, &TfrmMalzemePlani::CoverageLook);
    tsUyari->SetTabVisible(false);
}

static SqlPiece OfPlant(const TMRPPlants& plants, const QString& code)
{
    // The alias is fixed: a query that uses this condition must call its plan table m.
    return plants.PlantCondition(plants.PlantFilter(code), "m.fabrika_kodu");
}

void TfrmMalzemePlani::ShowResults()
{
    // Set before anything is read, since the queries here, ShowNeed and the question for the last
    // run go by it.
    shownPlant = plants.IsMultiPlantMRPActive() ? Fabrika->PlantCode() : QString();
    // Has to go before the lists are refreshed. ShowNeed compares only the stock, so after a new
    // run or another factory it would otherwise go on showing the old coverage.
    coverage.reset();
    const SqlPiece ofPlant = OfPlant(plants, shownPlant);
    // BUGUN_GIRIS holds the open work orders, too: here each piece stands in one column, so that they add up.
    grdGereksinim->SQL.SetText(
        Sql("select m.stok_kodu, s.stok_adi, m.yapkod, m.tarih, s.olcu_br1, m.uret_mik, m.brut_gerek, m.devstok,"
            " m.devsip + m.devtalep + m.devisem yoldaki, m.net_gerek,"
            " m.bugun_giris - m.devisem yeni, m.bugun_bakiye"
            " from tblmrp m left join tblstsabit s on s.stok_kodu = m.stok_kodu where %1"
            " order by m.stok_kodu, m.yapkod, m.tarih",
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

    // One query for two answers: the number of late proposals, and 1 or 0 for whether a need has a
    // variant. ProposalLook judges by the same three columns, so a change to what counts as late
    // belongs in both places.
    const CachedRows found(Database().run(
        Sql("select (select count(*) from tblmrpsip m where %1 and (m.yuklegec = 'E' or m.habergec = 'E'"
            " or m.habertar < %2)) as late,"
            " exists (select from tblmrp m where m.yapkod is not null and %1)::int as variants",
            ofPlant, Today())
            .toStdString()));
    const std::pair<TKorvanGrid2*, const char*> variants[] = {
        {grdGereksinim.get(), "YAPKOD"}, {grdNeIcin.get(), "MAMYAPKOD"}, {grdOneri.get(), "YAPKOD"}};
    // The needs alone decide for all three lists: without a variant among them, the variant
    // columns disappear everywhere.
    for (const auto& [list, field] : variants) {
        list->GetColumnByPropName(field)->Visible = found.Integer("VARIANTS");
        list->ApplyChanges();
    }
    lbUyari->Items.SetText(QStringList(warnings.begin(), warnings.end()).join('\n'));
    // Also hides the page again when a later run or another factory leaves no warnings.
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
        // Without a focused row the cells are null, which gives empty texts and an invalid day
        // below.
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
    // Called without a focused row, too, as this is what empties the list.
    ShowCoverage(day);
    // A null variant arrives from the grid as an empty text. In SQL null equals nothing, so
    // without coalesce a need without a variant would find none of its rows.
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
    // Tested one after the other; a type that is none of the first three counts as a supplier
    // order.
    const QString kind = link.BelgeTipi == btDepo ? Msg(39789, "Stock")
        : link.BelgeTipi == btIsemri              ? Msg(39872, "Work order")
        : link.BelgeTipi == btTalep
        ? Msg(39791, "Purchase request")
        : Msg(32, "Supplier order");
    // A number above 0 in YeniBelgeNo marks what the run itself proposes, for example "Work order
    // (proposal)".
    return link.YeniBelgeNo > 0 ? Msg(39792, "%1 (proposal)").arg(kind) : kind;
}

void TfrmMalzemePlani::ShowCoverage(QDate day)
{
    coverageRows.clear();
    // Stands in when there is no coverage or no need on that day, so that the code below does
    // without null checks. Static, as one empty need serves each call.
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
        // Not every link leads to such data; without it the document number stays empty.
        if (link->SonucMRPProcessData)
            row->BelgeNo = ids.Text(link->SonucMRPProcessData->FInitBelgeNo);
        row->TeslimTarihi = link->TeslimTarihi.startOfDay();
        row->HaberTarihi = link->BildirimTar.startOfDay();
        // Works because KarsilamaOku was given the same ids.
        row->CariKodu = ids.Text(link->CariKoduRec);
        row->Gec = link->YukleGec || link->HaberGec;
        if (!row->CariKodu.isEmpty())
            suppliers += row->CariKodu;
        coverageRows.push_back(std::move(row));
    }
    // Quantities are doubles, and sums leave tiny remainders: 0.00000001 counts as covered, 0.5
    // gets a row of its own.
    if (need->KalanMiktar() > 1e-7) {
        auto row = std::make_unique<TKarsilamaSatiri>();
        row->Kaynak = Msg(39793, "Not covered");
        row->Miktar = need->KalanMiktar();
        // Colours the row red like a late delivery, though no document stands behind it.
        row->Gec = true;
        coverageRows.push_back(std::move(row));
    }
    // Names are fetched in one query for the whole list. Without suppliers it is left out, as
    // there would be nothing to put into the list after "in".
    if (!suppliers.isEmpty()) {
        const CachedRows names(Database().run(
            Sql("select cari_kod, cari_isim from tblcasabit where cari_kod in %1", suppliers).toStdString()));
        // Goes on after a match, because one supplier may stand in several rows.
        for (int i = 0; i < names.RowCount(); i++)
            for (const auto& row : coverageRows)
                if (row->CariKodu == names.Text("CARI_KOD", i))
                    row->CariAdi = names.Text("CARI_ISIM", i);
    }
    // Comes last, when the names are filled in, and also after a plain clear, since the grid would
    // otherwise keep showing the rows just destroyed.
    grdKarsilama->ApplyChanges();
}

// ---- What is late: for the plan as it was made, and what should have been ordered since

void TfrmMalzemePlani::ProposalLook(int rec, const TGridCol*, TCellLook& look)
{
    const auto value = [&](const char* field) {
        return grdOneri->View().Value(rec, *grdOneri->GetColumnByPropName(field));
    };
    // A proposal without a notice day gives an invalid date, which sorts before today. Without the
    // test for isValid it would turn red.
    const QDate notice = value("HABERTAR").toDate();
    // The first two flags were fixed by the run; the notice day is compared with today, so a
    // proposal may turn red later without a new run. A notice of yesterday is late, one of today
    // is not.
    if (value("YUKLEGEC").toBool() || value("HABERGEC").toBool() || (notice.isValid() && notice < Today().date()))
        look.color = clRed;
}

void TfrmMalzemePlani::CoverageLook(int rec, const TGridCol*, TCellLook& look)
{
    // The column is ignored, so that the whole row turns red and not a single cell.
    if (const auto* row = grdKarsilama->GetItem<TKarsilamaSatiri>(rec); row && row->Gec)
        look.color = clRed;
}
