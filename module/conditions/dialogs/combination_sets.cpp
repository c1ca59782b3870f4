// The page for whole sets: a row for each value of the assortment's first feature.
#include "module/conditions/dialogs/combination_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

// Fills the page in a fixed order. ReadPrices must run before TakeEarlierSets, because the prices
// of lines already entered replace the list prices and would otherwise be overwritten.
// PrepareHeader needs depot and pricedGroup, and ShowRows comes last, when the columns exist.
void TSetCombinations::Build(const TCombinationStock& of, TStokAsortiYapkod assortment)
{
    Prepare(of);
    sets = std::move(assortment);
    depot = of.Request.DepoKodu;
    pricedGroup = of.Request.FiyatGrubu;
    PrepareHeader();
    ReadPrices();
    sets->ReadBalances(depot);
    TakeEarlierSets();

    const TAozdeger& first = sets->fAozdegerList.front();
    neAsorti2SetMik->TypeOfField = taInteger;
    AddColumn(first.AozdegerAciklama.isEmpty() ? first.Aozdeger : first.AozdegerAciklama, 150, taLeftJustify);
    AddColumn(Msg(997, "Total quantity"), 104, taRightJustify);
    AddColumn("Asorti Fiyat", 96, taRightJustify, neAsorti2Fiyat);
    AddColumn("Asorti Miktarı", 104, taRightJustify, neAsorti2SetMik);
    AddColumn("Asorti Bakiye", 104, taRightJustify);
    // One column for each cell of the first row. ShowRows fills them by position, so the cells of
    // the other rows have to follow the same order.
    for (const TBozdeger& cell : first.fbozdegerArr)
        AddColumn(cell.BozdegerKod, 56, taRightJustify);
    FirstInputColumn = colSetMiktar;
    ncAsorti2->OnCellDone = Method(this, &TSetCombinations::CellDone);
    ShowRows();
}

void TSetCombinations::PrepareHeader()
{
    const auto picker = [this](const char* name) { return static_cast<TRehberBtn*>(FindComponent(name)); };
    pnlAsorti2->SetVisible(NeededSession().Company().LocalDepo == 'E');
    fiyatgrubu->SetText(pricedGroup);
    fiyatgrubu_isim->SetReadOnly(true);
    fiyatgrubu_isim->TabStop = false;
    neAsorti2DepoKodu->TypeOfField = taInteger;
    neAsorti2DepoKodu->SetText(QString::number(depot));
    PrjKod->SetText(stock->Request.ProjeKodu);
    picker("fgrupRehber")->Lookup({"FIATGRUP", {{"FGRUP", "#25004"}, {"GACIKLAMA", "#731"}}, "#25004"});
    picker("DepoKodRehBtn")
        ->Lookup({"STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#731"}}, "#508",
            "SUBE_KODU = k_sube() AND I_YEDEK1 = 1"});
    picker("rhbrPrjKod")
        ->Lookup({"PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#731"}}, "#1588", "TUR = 'M'"});
}

// The lines of the document tell the price of a row and how many sets it has.
void TSetCombinations::TakeEarlierSets()
{
    for (TAozdeger& row : sets->fAozdegerList) {
        // The entry is made before the row can be skipped, so that Take can look up earlierSets by
        // the position of the row.
        int& known = earlierSets.emplace_back(0);
        // The first cell that has pieces in a set speaks for the whole row, and its SetMiktari is
        // then above zero for the division below.
        const auto cell = std::ranges::find_if(
            row.fbozdegerArr, [](const TBozdeger& each) { return each.SetMiktari > 0; });
        if (cell == row.fbozdegerArr.end())
            continue;
        const TCmbFrmInputRec earlier = stock->InputValue(cell->Yapkod);
        if (earlier.Fiyat != 0)
            row.ffiyat = earlier.DovTip ? earlier.DovFiyat : earlier.Fiyat;
        // Pieces become sets: 12 pieces at 4 a set give 3, and 10 give 2, since the cast drops the
        // fraction. Rounding to 8 decimals first keeps a quotient like 2.9999999999 from being cut
        // to 2.
        row.fSetmik = int(RoundToDecimals(earlier.Miktar / cell->SetMiktari, 8));
        // Without a KeyValue the earlier sets count as zero, and Take then checks the balance for
        // the full number.
        known = earlier.KeyValue ? row.fSetmik : 0;
        row.UpdateMiktar();
    }
    // For a new entry the list prices stay the basis of comparison, so a different price taken
    // over from an earlier line counts as typed in FillOutList.
    if (!stock->IsNewEntry())
        KeepShownPrices();
}

void TSetCombinations::KeepShownPrices()
{
    shownPrices.clear();
    for (const TAozdeger& row : sets->fAozdegerList)
        shownPrices.push_back(row.ffiyat);
}

// That of the first size; others may cost more.
void TSetCombinations::ReadPrices()
{
    for (TAozdeger& row : sets->fAozdegerList)
        for (const TBozdeger& cell : row.fbozdegerArr)
            if (stock->Request.PriceOf && cell.SetMiktari > 0 && !cell.Yapkod.isEmpty()) {
                std::tie(row.ffiyat, currency) = stock->Request.PriceOf(cell.Yapkod, pricedGroup);
                break;
            }
    KeepShownPrices();
}

void TSetCombinations::ShowRows()
{
    ncAsorti2->SetDataRowCount(int(sets->fAozdegerList.size()));
    // Data rows count from 1 in the grid and from 0 in the list; Take goes back with at - 1.
    for (int at = 1; const TAozdeger& row : sets->fAozdegerList) {
        double total = 0;
        for (int col = colOzellikBas; const TBozdeger& cell : row.fbozdegerArr) {
            SetNumber(col++, at, cell.miktar);
            total += cell.miktar;
        }
        ncAsorti2->SetCells(colDeger, at, row.AozdegerKod + " [ " + row.AozdegerKodAciklama + " ]");
        SetNumber(colToplamMiktar, at, total);
        SetNumber(colFiyat, at, row.ffiyat);
        SetNumber(colSetMiktar, at, row.fSetmik);
        SetNumber(colBakiye, at++, row.fDepoBakiye);
    }
}

// A chosen price group fixes the price column; without one the user may type prices.
bool TSetCombinations::Editable(int col, int) const { return col != colFiyat || pricedGroup.isEmpty(); }

bool TSetCombinations::DepotUsable() const  // only warehouses that are marked for it keep assortments
{
    // With the panel hidden the depot passes without a query. A DEPO_KILITLE of NULL counts as not
    // locked.
    return !pnlAsorti2->Visible()
        || TXQuery().RecSQL(Sql("SELECT 1 FROM TBLSTOKDP WHERE SUBE_KODU = %1 AND DEPO_KODU = %2 AND I_YEDEK1 = 1"
                                " AND COALESCE(DEPO_KILITLE,'H') <> 'E'",
            NeededSession().Branch(), neAsorti2DepoKodu->AsInteger()));
}

void TSetCombinations::Take(int col, int at, TWinControl&)
{
    // Checked before anything is stored, so a refused depot leaves the row as it was.
    if (!DepotUsable()) {
        ShowMessageDialog("Tanımsız Asorti Depo Kodu!", mkNotice);
        return Form()->FocusLater(neAsorti2DepoKodu);
    }
    TAozdeger& row = sets->fAozdegerList[size_t(at - 1)];
    if (col == colFiyat)
        row.ffiyat = neAsorti2Fiyat->AsFloat();
    else
        row.fSetmik = std::max(neAsorti2SetMik->AsInteger(), 0);
    row.UpdateMiktar();
    ShowRows();
    const auto& document = stock->Request.Document;
    if (col != colSetMiktar || !document || !document->CheckBalance)
        return;
    // Only the sets beyond the earlier ones are asked for: 5 typed over 3 known, with 12
    // PiecesInUnit, asks for 24.
    const double rest = GetAsortiBakiye(sets->fStok_kodu, document->Direction, sets->fAsorti_kodu,
        (row.fSetmik - earlierSets[size_t(at - 1)]) * stock->Request.PiecesInUnit, row.AozdegerKod, depot);
    if (rest < 0)  // a warning: the sets are taken all the same
        ShowMessageDialog(sets->fAsorti_kodu + ' ' + row.AozdegerKodAciklama + " için  yetersiz Bakiye  [ "
                + FormatAmount(rest) + " ] ",
            mkError);
}

// Leaving the field unchanged returns at once, so typed prices survive. An empty group or a known
// new one has the prices read again over them; an unknown code gets the focus back and leaves
// pricedGroup alone.
void TSetCombinations::fiyatgrubuExit(TComponent*)
{
    const QString group = fiyatgrubu->Text().trimmed();
    if (group == pricedGroup)
        return;
    TXQuery q;
    fiyatgrubu_isim->Clear();
    if (!group.isEmpty()) {
        if (!q.RecSQL(Sql("SELECT GACIKLAMA FROM FIATGRUP WHERE FGRUP = %1", group))) {
            fiyatgrubu->SetFocus();
            return;
        }
        fiyatgrubu_isim->SetText(q.Fields(0).AsString());
    }
    pricedGroup = group;
    ReadPrices();
    ShowRows();
}

void TSetCombinations::neAsorti2DepoKoduExit(TComponent*)
{
    if (neAsorti2DepoKodu->AsInteger() == depot)
        return;
    if (!DepotUsable()) {
        neAsorti2DepoKodu->SetFocus();
        return;
    }
    // depot changes only after the new number has passed DepotUsable, since FillOutList writes it
    // to the lines.
    sets->ReadBalances(depot = neAsorti2DepoKodu->AsInteger());
    ShowRows();
}

void TSetCombinations::PrjKodExit(TComponent*)
{
    const QString project = PrjKod->Text().trimmed();
    if (!project.isEmpty()
        && !TXQuery().RecSQL(Sql("SELECT 1 FROM PROJE WHERE PROJE_KODU = %1 AND TUR = 'M'", project)))
        PrjKod->SetFocus();
}

// Makes a line of each cell that has a variant code, even at quantity zero. A row's price counts
// as typed when it differs from the one shown: 120 over a shown 100 gives 120, an untouched 100
// gives 0.
std::vector<TKombinasyonKalemRec> TSetCombinations::FillOutList()
{
    std::vector<TKombinasyonKalemRec> lines;
    for (size_t i = 0; const TAozdeger& row : sets->fAozdegerList) {
        const double typed = row.ffiyat != shownPrices[i++] ? row.ffiyat : 0;
        // With another group than the request's and no typed price, each variant is priced for
        // itself, as the grid shows the price of one size.
        const bool ofGroup = !typed && !SameCode(pricedGroup, stock->Request.FiyatGrubu) && stock->Request.PriceOf;
        for (const TBozdeger& cell : row.fbozdegerArr) {
            if (cell.Yapkod.isEmpty())
                continue;
            TKombinasyonKalemRec& line = lines.emplace_back(stock->Line(cell.Yapkod, cell.miktar));
            line.Fiyat = typed;
            line.DovTip = currency;
            if (ofGroup)
                std::tie(line.Fiyat, line.DovTip) = stock->Request.PriceOf(cell.Yapkod, pricedGroup);
            line.DepoKodu = depot;
            line.FiyatKodu = pricedGroup;
            line.ProjeKodu = PrjKod->Text().trimmed();
            line.DegerRenkKod = row.AozdegerKod;
        }
    }
    return lines;
}
