/*
 * Two modal windows edit the customs data that a line keeps in KalemDetay: one replaces tariff
 * codes, the other shows weights and takes two descriptions. Each gets the line and its document
 * by reference, and its OK handler writes the values and adds fgKalemDetay to the document's
 * Flagler. The entries at the end tie each window to a TDocScreen value through one shared
 * template.
 */
#include "module/invoice/dialogs/export/line_trade_forms.h"
#include "module/data/dataset/xquery.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/engine/export/export_data.h"
#include "module/invoice/lines/line_list.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"

// Takes the fields out of the tab order too, so the keyboard reaches only what can be changed.
static void OnlyShown(std::initializer_list<TKorEdit*> fields)
{
    for (TKorEdit* field : fields) {
        field->SetReadOnly(true);
        field->TabStop = false;
    }
}

// --- tariff codes

TfrmGtipDegisiklik::TfrmGtipDegisiklik(TComponent* owner, TGnlKalem& line, TGnlFat& document)
    : TKorForm(owner, "frmGtipDegisiklik", {.tag = 23630, .width = 540, .height = 270, .catalogue = 1}), fkalem(line),
      fGnlFat(document)
{
    txtStokKodu->SetText(line.STra_KOD);
    txtStokAdi->SetText(line.MALADI);
    OldGtip->SetText(line.KalemDetay.STHAR_GTIP);
    OnlyShown({txtStokKodu, txtStokAdi, OldGtip});
    MakeCancelButton(*btnIptal);
    new TTypedFields(*this);
}

bool TfrmGtipDegisiklik::CheckGtipNumeric()
{
    // OK runs this check even when chbStokKarti has emptied the field, so that way depends on
    // empty text being accepted here.
    if (IsValidIntegerText(txtNewGtip->Text()))
        return true;
    FocusLater(txtNewGtip);
    return false;
}

void TfrmGtipDegisiklik::txtNewGtipExit(TComponent*)
{
    if (ActiveControl() != btnIptal)
        CheckGtipNumeric();
}

void TfrmGtipDegisiklik::chbStokKartiClick(TComponent*)
{
    // A typed code and the codes of the cards exclude each other. Clearing the tick enables the
    // field again but does not bring back the old text.
    if (chbStokKarti->Checked())
        txtNewGtip->SetText({});
    txtNewGtip->SetEnabled(!chbStokKarti->Checked());
}

void TfrmGtipDegisiklik::btnOkClick(TComponent*)
{
    if (!CheckGtipNumeric())
        return;
    std::vector<TGnlKalem*> lines;
    QStringList stocks;
    // The line is recognised by its address and not by its stock code, so another line with the
    // same stock stays untouched unless all are chosen.
    for (const TGnlKalemPtr& line : fGnlFat.FGnlKalemler.KlmList())
        if (chkAllStok->Checked() || line.get() == &fkalem) {
            lines.push_back(line.get());
            stocks += line->STra_KOD;
        }
    const bool fromCards = chbStokKarti->Checked();
    // The stocks were gathered first so that one call reads the codes for all chosen lines.
    const QHash<QString, QString> ofCards = fromCards ? TariffCodesOfStocks(stocks) : QHash<QString, QString>();
    // A stock that is absent from ofCards yields an empty text, which then replaces the code the
    // line had.
    for (TGnlKalem* line : lines)
        line->KalemDetay.STHAR_GTIP = fromCards ? ofCards.value(line->STra_KOD) : txtNewGtip->Text();
    fGnlFat.Flagler += fgKalemDetay;
    ModalResult = mrOk;
}

// --- weights and descriptions

TfrmDisTicKalemInfo::TfrmDisTicKalemInfo(TComponent* owner, TGnlKalem& shown, TGnlFat& itsDocument)
    : TKorForm(owner, "frmDisTicKalemInfo", {.tag = 23634, .width = 560, .height = 480, .catalogue = 1}), line(shown),
      document(itsDocument)
{
    OnlyShown({txtStokKodu, txtStokAdi, txtGTIP, txtBrutKg, txtNetKg, txttotBurutKg, txttotNetKg});
    MakeCancelButton(*btnIptal);
    new TTypedFields(*this);
}

void TfrmDisTicKalemInfo::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    TXQuery card;  // it keeps the net weight in NAKLIYET_TUT
    card.RecSQL(Sql("SELECT GUMRUKTARIFEKODU, BIRIM_AGIRLIK, NAKLIYET_TUT FROM STSABIT WHERE STOK_KODU = %1",
        QString(line.STra_KOD)));
    gross = card.Fields(1).AsFloat();
    net = card.Fields(2).AsFloat();
    const TGnlKalemDetay& detail = line.KalemDetay;
    // Both quantities count for the totals: at 1.5 kg a unit, 10 and 2 units give 18 kg.
    const double quantity = line.STra_GCMIK + line.Stra_Exportmik;
    txtStokKodu->SetText(line.STra_KOD);
    txtStokAdi->SetText(line.MALADI);
    // The code of the card is only a proposal for a line that has neither an IncKeyNo nor a code.
    // A line with an IncKeyNo shows its own code even when that is empty.
    txtGTIP->SetText(
        line.IncKeyNo || !detail.STHAR_GTIP.isEmpty() ? QString(detail.STHAR_GTIP) : card.Fields(0).AsString());
    txtBrutKg->SetFloat(gross);
    txtNetKg->SetFloat(net);
    txttotBurutKg->SetFloat(gross * quantity);
    txttotNetKg->SetFloat(net * quantity);
    txtAciklama->SetText(detail.EKBILGI1);
    txtAciklama2->SetText(detail.EKBILGI2);
}

void TfrmDisTicKalemInfo::btnTamamClick(TComponent*)
{
    TGnlKalemDetay& detail = line.KalemDetay;
    // The foreign price goes into exactly one of the two fields and the other is set to 0, so a
    // changed delivery type leaves no old amount behind.
    const bool cif = line.Stra_Exporttype == int(ftCIf);
    detail.STHAR_CIF = cif ? line.STra_DOVFIAT : 0;
    detail.STHAR_FOB = cif ? 0 : line.STra_DOVFIAT;
    // Stores the code as shown, so one that was proposed from the card now becomes the line's own.
    detail.STHAR_GTIP = txtGTIP->Text();
    // Weights of one unit, taken from the members and not from the formatted fields. The totals
    // are only shown.
    detail.BRUTKG = gross;
    detail.NETKG = net;
    detail.EKBILGI1 = txtAciklama->Text();
    detail.EKBILGI2 = txtAciklama2->Text();
    document.Flagler += fgKalemDetay;
    ModalResult = mrOk;
}

// Fits a form whose constructor takes owner, line and document in this order. The call must carry
// a line, as it is dereferenced without a test.
template <class F> static bool ChangeLineInForm(const TScreenCall& call)
{
    return ShowModalForm<F>(call.owner, *call.line, call.document) == mrOk;
}
static const TScreenEntry lineTradeScreens[] = {{TDocScreen::LineTariffCode, ChangeLineInForm<TfrmGtipDegisiklik>},
    {TDocScreen::LineTradeDetails, ChangeLineInForm<TfrmDisTicKalemInfo>}};
