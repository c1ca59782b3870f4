#include "module/invoice/form/windows/payment_form.h"
#include "module/banking/card_object.h"
#include "module/banking/card_terms.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/questions.h"

static const TPickerDef kContracts{"KRTSOZMAS", {{"SOZKODU", "Kart"}, {"ACIKLAMA", "#509"}}, "Kredi Kartları"};
static const TPickerDef kCompanyCards{
    "KRTMASFIRMA", {{"KRTKODU", "Kart"}, {"ACIKLAMA", "#509"}}, "Firma Kredi Kartları"};

static double LeftOf(const TGnlFat& document, const std::vector<TTahsilatList>& lines)
{
    long double left = std::fabs(document.Ust.GenelToplam);
    for (const TTahsilatList& line : lines)
        left -= line.Tutar;
    return RoundToDecimals(left, document.NDSVal[ndstTutar]);
}

TfrmOdemeGiris::TfrmOdemeGiris(TComponent* owner, const TGnlFat& paid)
    : TKorForm(owner, "frmOdemeGiris", {.width = 640, .height = 420}), document(paid),
      company(paid.FirmaKrediKartiVar())
{
    SetCaption(company ? "Ödeme" : "Tahsilat");
    Position = poScreenCenter;
    btnIptal->ModalResult = mrCancel;
    btnIptal->Cancel = true;
    static_cast<TRehberBtn*>(FindComponent("KartKoduRehBtn"))->Lookup(company ? kCompanyCards : kContracts);
    Liste->AddColumn("Ödeme", 160);
    Liste->AddColumn("Taksit", 60, taRightJustify);
    Liste->AddColumn("Kart No", 160);
    Liste->AddColumn("Tutar", 120, taRightJustify).NDSType = ndstTutar;
    Liste->RefreshColumnsNDSValues();
    ShowLines();
}

double TfrmOdemeGiris::Left() const { return LeftOf(document, Satirlar); }

void TfrmOdemeGiris::ShowLines()
{
    Liste->SetDataRowCount(int(Satirlar.size()));
    for (int i = 0; i < int(Satirlar.size()); i++) {
        const TTahsilatList& line = Satirlar[size_t(i)];
        const int row = i + Liste->FixedRows(), column = Liste->FixedCols();
        Liste->SetCells(column, row, line.TahTipi == ttNakit ? QString("Nakit") : line.SozKodu);
        Liste->SetCells(column + 1, row, line.TaksitSay ? QString::number(line.TaksitSay) : QString());
        Liste->SetCells(column + 2, row, line.KartNo);
        Liste->SetNumber(column + 3, row, line.Tutar);
    }
    const QString left = FormatNDSValue(Left(), document.NDSVal[ndstTutar]);
    lblKalan->SetCaption("Kalan: " + left);
    Tutar->SetText(left);  // what is left is paid the same way, or another amount is typed
}

void TfrmOdemeGiris::KartKoduExit(TComponent*)
{
    const bool card = !KartKodu->Text().trimmed().isEmpty();
    Taksit->SetEnabled(card);
    KartNo->SetEnabled(card && !company);
}

// A contract has its terms for each number of instalments.
bool TfrmOdemeGiris::FindCard(TTahsilatList& line) const
{
    line.SozKodu = KartKodu->Text().trimmed();
    if (line.SozKodu.isEmpty())
        return true;
    line.TahTipi = ttKrediKarti;
    line.TaksitSay = std::max(StrToIntNoSeparators(Taksit->Text()), 1);
    line.KartNo = KartNoKodla(KartNo->Text());
    const CachedRows terms(NeededSession().Connection().run(company
            ? "select krtkodu from krtmasfirma where krtkodu=$1 and $2<>''"
            : "select m.inckeyno sozlesme, t.inckeyno detay from krtsozmas m join krtsoztra t on "
              "t.krtsozmasinckeyno=m.inckeyno where m.sozkodu=$1 and coalesce(t.taksitsay,1)=$2",
        {line.SozKodu.toStdString(), std::to_string(line.TaksitSay)}));
    if (!terms.Found()) {
        ShowMessageDialog(
            QString("%1 kartı %2 taksitle tanımlı değil.").arg(line.SozKodu).arg(line.TaksitSay), mkWarning);
        return false;
    }
    if (!company) {
        line.KrtSozMasIncKeyNo = terms.Integer("SOZLESME");
        line.KrtSozTraIncKeyNo = terms.Integer("DETAY");
    }
    return true;
}

void TfrmOdemeGiris::btnEkleClick(TComponent*)
{
    TTahsilatList line{.Tutar = ParseAmount(Tutar->Text()),
        .ProjeKodu = document.Ust.Proje_Kodu,
        .PlasiyerKodu = document.Ust.Pla_Kodu};
    if (line.Tutar <= 0 || line.Tutar > Left()) {
        ShowMessageDialog(QString("Tutar 0 ile kalan arasında olmalıdır."), mkWarning);
        return FocusAndSelect(Tutar, true);
    }
    if (!FindCard(line))
        return FocusAndSelect(KartKodu, true);
    Satirlar.push_back(std::move(line));
    for (TKorEdit* field : {KartKodu.get(), Taksit.get(), KartNo.get()})
        field->SetText({});
    ShowLines();
    if (Left() == 0)
        btnTamam->SetFocus();
    else
        FocusAndSelect(KartKodu, true);
}

void TfrmOdemeGiris::btnSilClick(TComponent*)
{
    const int line = Liste->Row() - Liste->FixedRows();
    if (line >= 0 && line < int(Satirlar.size()))
        Satirlar.erase(Satirlar.begin() + line);
    ShowLines();
}

// Nothing typed: all in cash.
void TfrmOdemeGiris::btnTamamClick(TComponent*)
{
    if (Satirlar.empty() && KartKodu->Text().trimmed().isEmpty())
        btnEkleClick(nullptr);
    if (Left() != 0 && !document.Ust.AcikFaturaTahsilat) {
        ShowMessageDialog("Ödenmeyen tutar: " + FormatNDSValue(Left(), document.NDSVal[ndstTutar]), mkWarning);
        return FocusAndSelect(Tutar, true);
    }
    if (!Satirlar.empty())
        ModalResult = mrOk;
}

std::optional<TKartListe> OdemeGir(TComponent* owner, const TGnlFat& document)
{
    const bool company = document.FirmaKrediKartiVar();
    std::vector<TTahsilatList> known =
        company ? OdemeKayitlariOku(document.BelgeEntegrefkey()) : TahsilatKayitlariOku(document.BelgeEntegrefkey());
    if (!known.empty()
        && (LeftOf(document, known) == 0 || (document.Ust.AcikFaturaTahsilat && LeftOf(document, known) > 0)))
        return TKartListe{.Satirlar = std::move(known)};
    if (NeededSession().State().NoUIMode)
        return TKartListe{.Satirlar = {{.Tutar = std::fabs(document.Ust.GenelToplam), .TahTipi = ttNakit}}};
    auto* dialog = TForm::New<TfrmOdemeGiris>(owner, document);
    std::optional<TKartListe> list;
    if (dialog->ShowModal() == mrOk)
        list = TKartListe{.Satirlar = dialog->Satirlar};
    dialog->Free();
    return list;
}
