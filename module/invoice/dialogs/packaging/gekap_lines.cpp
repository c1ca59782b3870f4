// The pages of lines and of packaging.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/packaging/gekap_form.h"

static QString LineKindText(TKalemTip kind)
{
    return kind == ktBelge ? Msg(4, 3283, "Invoice line") : Msg(4, 3284, "By hand");
}

// The rows keep the order of KalemList, because FocusedItem finds the line by the row number
// alone. Kind and number come before the cells that packaging has too.
void TfrmGekapGiris::KalemleriGoster()
{
    std::vector<QStringList> rows;
    for (const TBelgeKalem& line : GekapEngine.KalemList)
        rows.push_back(QStringList{LineKindText(line.Tip), QString::number(line.Sira)} + GekapCells(line));
    FillGrid(*grdKalemler, rows);
}

// A tied line has the quantity of its invoice line. Packaging needs a line that is saved.
void TfrmGekapGiris::KalemGoster(const TBelgeKalem& line)
{
    // From here on the fields edit this copy; the entry in KalemList stays as it was.
    AktifKalem = line;
    lineFields.Show(line);
    // A line without a number, Sira 0, shows an empty field rather than a zero.
    edtSira->SetText(line.Sira ? QString::number(line.Sira) : QString());
    edtMiktar->SetEnabled(line.Tip == ktHarici);
    cmbOlcuBr->SetEnabled(line.Tip == ktHarici);
    // The key is 0 until the line has been saved, and packaging rows are read by that key. A new
    // line therefore stops here with the third page hidden.
    tsAmbalaj->SetTabVisible(line.INCKEYNO != 0);
    if (!line.INCKEYNO)
        return;
    lblKalem->SetCaption(
        QStringList{AktifBelge->BelgeNo, LineKindText(line.Tip) + ' ' + edtSira->Text(), line.StokKodu, line.StokAdi}
            .join("   "));
    // The list must be filled for this line before it is shown. AmbalajlariGoster also clears the
    // packaging fields, so no row of the previous line stays active.
    GekapEngine.FillAmbalajList(line.INCKEYNO);
    AmbalajlariGoster();
}

void TfrmGekapGiris::SeciliKalemiGoster(TComponent*)
{
    if (const TBelgeKalem* line = FocusedItem(*grdKalemler, GekapEngine.KalemList))
        KalemGoster(*line);
}

// With AktifKalem empty, KalemHesapla does nothing and KalemKaydet only moves the focus to the
// grid. The packaging page is hidden as well, because its handlers need an active line.
void TfrmGekapGiris::KalemTemizle(TComponent*)
{
    AktifKalem.reset();
    lineFields.Show({});
    edtSira->SetText({});
    edtMiktar->SetEnabled(false);
    cmbOlcuBr->SetEnabled(false);
    tsAmbalaj->SetTabVisible(false);
}

// Serves quantity, unit and status alike. The event can also come while no line is active, and
// then there is no item to calculate.
void TfrmGekapGiris::KalemHesapla(TComponent*)
{
    if (AktifKalem)
        lineFields.Calculate(*AktifKalem);
}

// The line stays on show: its packaging comes next.
void TfrmGekapGiris::KalemKaydet(TComponent*)
{
    if (!AktifKalem)
        return FocusLater(grdKalemler);
    // Asked for before anything can fail, so that a refusal by MayWrite also takes the focus out
    // of golgeText2.
    FocusLater(cmbDurum);
    // Take writes into AktifKalem even when it then reports a lacking field, so what has been
    // typed so far is kept for the next attempt.
    if (TWinControl* lacking = lineFields.Take(*AktifKalem))
        return FocusLater(lacking);
    TBelgeKalem line = *AktifKalem;
    // Key 0 means that the line will be added, any other key that it will be changed; MayWrite is
    // asked for the one that applies.
    if (!MayWrite(!line.INCKEYNO))
        return;
    GekapEngine.KalemKaydet(*AktifBelge, line);
    KalemleriGoster();
    KalemGoster(line);
    FocusLater(grdKalemler);
}

void TfrmGekapGiris::KalemSil(TComponent*)
{
    // The question comes only if there is a line to delete.
    if (!AktifKalem || !ConfirmDelete(Msg(-1398, "Delete the record?")))
        return;
    // The key is read before KalemTemizle empties AktifKalem.
    GekapEngine.KalemSil(AktifKalem->INCKEYNO);
    KalemleriGoster();
    KalemTemizle(nullptr);
}

// Takes a line of the invoice itself. If it already has a GEKAP line, that one is shown; otherwise
// a new one is prepared, which KalemKaydet writes later.
void TfrmGekapGiris::btnKalemEkleClick(TComponent*)
{
    const std::optional<TPickedRow> picked = ShowTablePicker({.table = "STHAR",
        .columns = {{"SIRA", "#23029"}, {"STOK_KODU", "#500"}, {"STHAR_TARIH", "#503"}, {"DEPO_KODU", "#508"},
            {"STHAR_GCMIK", "#501"}},
        .restriction = {"STHAR_FTIRSIP=$1 AND STHAR_ACIKLAMA=$2 AND FISNO=$3",
            {AktifBelge->Tip == btSatis ? "1" : "2", AktifBelge->CariKodu, AktifBelge->BelgeNo}},
        .returnColumns = {"INCKEYNO"},
        .caption = Msg(23025, "Lines")});
    if (!picked)
        return;
    const int key = (*picked)["INCKEYNO"].toInt();
    FocusLater(cmbDurum);
    // Read again before the search, so that the comparison is made with the present lines of the
    // document.
    GekapEngine.FillKalemList(AktifBelge->INCKEYNO);
    KalemleriGoster();
    // STHARINCKEYNO is the key of the invoice line that a GEKAP line is tied to. Finding it here
    // prevents a second GEKAP line for the same invoice line.
    if (const auto known = std::ranges::find(GekapEngine.KalemList, key, &TBelgeKalem::STHARINCKEYNO);
        known != GekapEngine.KalemList.end())
        return KalemGoster(*known);
    // The picker gave back only the key, so the other values are read here. If the row is gone by
    // now, the page stays as it was.
    const CachedRows row(Database().run(Sql("select * from tblsthar where inckeyno=%1", key).toStdString()));
    if (row.Found())
        KalemGoster(YeniKalemOlustur(
            {key, row.Integer("SIRA"), row.Text("STOK_KODU"), row.Float("STHAR_GCMIK"), row.Integer("OLCUBR")}));
}

void TfrmGekapGiris::btnStokEkleClick(TComponent*)
{
    const std::optional<TPickedRow> stock = ShowTablePicker({.table = "FATURASTSABIT",
        .columns = {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}},
        .restriction = {"STOKMEVZUAT=5"},
        .caption = Msg(23028, "Product")});
    if (!stock)
        return;
    // Only the stock code is known for such a line, with no invoice line to take a quantity from,
    // so the user goes on to the quantity.
    KalemGoster(YeniKalemOlustur({.stock = stock->Key()}));
    FocusLater(edtMiktar);
}

void TfrmGekapGiris::RehberBtn1Click(TComponent*)
{
    const std::vector<TBelgeKalem>& lines = GekapEngine.KalemList;
    TPickerRequest request{.columns = {{"TIPSTR", "#23036"}, {"SIRA", "#23029"}, {"STOK_KODU", "#500"},
                               {"STOK_ADI", "#1575"}, {"MIKTAR", "#501"}, {"OLCU_BR", "#23022"}},
        .returnColumns = {"INCKEYNO"},
        .caption = Msg(23025, "Lines")};
    for (const TBelgeKalem& line : lines)
        request.rows.push_back({LineKindText(line.Tip), QString::number(line.Sira), line.StokKodu, line.StokAdi,
            FormatAmount(line.Miktar), line.OlcuBrStr(), QString::number(line.INCKEYNO)});
    // An empty list opens no dialog and counts as nothing picked.
    const std::optional<TPickedRow> picked = lines.empty() ? std::nullopt : ShowTablePicker(request);
    for (const TBelgeKalem& line : lines)
        if (picked && line.INCKEYNO == (*picked)["INCKEYNO"].toInt())
            KalemGoster(line);
}

// ---- Packaging

void TfrmGekapGiris::AmbalajlariGoster()
{
    std::vector<QStringList> rows;
    for (const TAmbalaj& packaging : GekapEngine.AmbalajList)
        rows.push_back(GekapCells(packaging));
    FillGrid(*grdAmbalaj, rows);
    AmbalajTemizle(nullptr);
}

void TfrmGekapGiris::SeciliAmbalajiGoster(TComponent*)
{
    const TAmbalaj* packaging = FocusedItem(*grdAmbalaj, GekapEngine.AmbalajList);
    if (!packaging)
        return;
    AktifAmbalaj = *packaging;
    packagingFields.Show(*packaging);
    chkBirincil->SetChecked(packaging->BirincilAmbalaj);
}

void TfrmGekapGiris::AmbalajTemizle(TComponent*)
{
    AktifAmbalaj.reset();
    packagingFields.Show({});
    chkBirincil->SetChecked(false);
}

// Another code in a saved row changes that row.
void TfrmGekapGiris::edtAmbalajKodExit(TComponent*)
{
    const QString code = edtAmbalajKod->Text().trimmed();
    // An unchanged code must not load the item again, since that would replace the quantity and
    // status already entered.
    if (code.isEmpty() || (AktifAmbalaj && AktifAmbalaj->StokKodu == code))
        return;
    TAmbalaj packaging{NewGekapItem(code)};
    // A stock item that is not packaging is refused: the focus returns, and AktifAmbalaj keeps its
    // former item.
    if (packaging.StokMevzuat != kGekapPackaging) {
        edtAmbalajKod->SetFocus();
        return;
    }
    // The loaded item brings no row key. Taking over the old one makes the save change that row;
    // with 0 it adds one.
    packaging.INCKEYNO = AktifAmbalaj ? AktifAmbalaj->INCKEYNO : 0;
    AktifAmbalaj = packaging;
    packagingFields.Show(packaging);
}

void TfrmGekapGiris::AmbalajHesapla(TComponent*)
{
    if (AktifAmbalaj)
        packagingFields.Calculate(*AktifAmbalaj);
}

void TfrmGekapGiris::AmbalajKaydet(TComponent*)
{
    FocusLater(edtAmbalajKod);
    // The field can hold a code that was refused on exit. With A1 active and X9 in the field
    // nothing is saved, as the amounts would belong to A1.
    if (!AktifAmbalaj || AktifAmbalaj->StokKodu != edtAmbalajKod->Text().trimmed())
        return;
    if (TWinControl* lacking = packagingFields.Take(*AktifAmbalaj))
        return FocusLater(lacking);
    if (!MayWrite(!AktifAmbalaj->INCKEYNO))
        return;
    AktifAmbalaj->BirincilAmbalaj = chkBirincil->Checked();
    // AktifKalem is set whenever this page can be seen: KalemGoster shows the tab only for a saved
    // line, and KalemTemizle hides it.
    GekapEngine.AmbalajKaydet(*AktifKalem, *AktifAmbalaj);
    AmbalajlariGoster();
}

void TfrmGekapGiris::AmbalajSil(TComponent*)
{
    if (!AktifAmbalaj || !ConfirmDelete(Msg(-1398, "Delete the record?")))
        return;
    GekapEngine.AmbalajSil(AktifAmbalaj->INCKEYNO);
    AmbalajlariGoster();
}
