/*
 * Shows the last number of seven kinds of document and stores those the user changed. The table
 * Numbers ties each edit to its kind and drives set-up, loading and saving alike. What was loaded
 * is remembered per edit in read, so saving can tell a changed number from an untouched one. The
 * changed numbers are stored together in one transaction.
 */
#include "module/invoice/setup/number_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/params/params.h"
#include "platform/base/errors.h"

namespace {
// The edit is given as a pointer to member, so the table can be constant and is applied to a form
// with this->*edit.
struct TNumber {
    Ctl<TEdit> TFaturaNumaraDuzenleme::*edit;
    TAltFat kind;
};
// A further kind needs only its edit in the form and a row here.
constexpr TNumber Numbers[] = {{&TFaturaNumaraDuzenleme::Sat_Fatura, afSFat},
    {&TFaturaNumaraDuzenleme::Sat_irsaliye, afSIrs}, {&TFaturaNumaraDuzenleme::mus_sip, afSSip},
    {&TFaturaNumaraDuzenleme::Sat_sip, afASip}, {&TFaturaNumaraDuzenleme::Depo_Trans, afDepo},
    {&TFaturaNumaraDuzenleme::ambar_giris, afAmbarG}, {&TFaturaNumaraDuzenleme::ambar_cikis, afAmbarC}};
}

TFaturaNumaraDuzenleme::TFaturaNumaraDuzenleme(TComponent* owner)
    : TFormChild(owner, "FaturaNumaraDuzenleme", {.tag = 38, .border = bsToolWindow})
{
    Position = poScreenCenter;
    btnTamam->SetKorButtonType(kbtnOk);
    btnIptal->SetKorButtonType(kbtnCancel);
    btnIptal->Cancel = true;
    for (const auto& [edit, kind] : Numbers)
        (this->*edit)->SetCharCase(ecUpperCase);
}

void TFaturaNumaraDuzenleme::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    const bool mayChange = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange).allowed;
    btnTamam->SetEnabled(mayChange);
    // Must be known before the loop, since the numbers are looked up with it; btnTamamClick uses
    // the same value for storing.
    SatTakip = GetFatParam(afSFat).FATURADA_SERI_VARMI == 'E';
    for (const auto& [member, kind] : Numbers) {
        TEdit& edit = *(this->*member);
        TGnlFatNo last;
        GetLastFaturaNo(*QNumara, QChar(), SatTakip, last, false, kind);
        // Padding to 15 places turns 123 into 000000000000123.
        edit.SetText(PadLeftChar(last, 15, '0'));
        edit.SetReadOnly(!mayChange);
        // Taken back from the edit, so the later comparison is with the text exactly as the
        // control holds it.
        read[&edit] = edit.Text();
    }
}

void TFaturaNumaraDuzenleme::NumberExit(TComponent* sender)
{
    auto* edit = static_cast<TEdit*>(sender);
    edit->SetText(PadLeftChar(edit->Text().trimmed(), 15, '0'));
}

void TFaturaNumaraDuzenleme::btnTamamClick(TComponent*)
{
    DemandRight({KorMdlNo, KorPrgNo}, poChange);
    std::vector<std::pair<TAltFat, TGnlFatNo>> changed;
    for (const auto& [member, kind] : Numbers) {
        TEdit* edit = this->*member;
        // The button can be reached without the edit having been left, so the padding is repeated
        // before comparing. It also turns an empty edit into zeros, so the text has a last and a
        // first character below.
        NumberExit(edit);
        if (edit->Text() == read[edit])  // another user may have taken further numbers meanwhile
            continue;
        // The number has to be able to count on from its end. Returning here stores nothing, not
        // even the edits already gone through.
        if (!edit->Text().back().isDigit()) {
            ShowMessageDialog(GetModuleMessageText(9719), mkWarning);
            return FocusLater(edit);
        }
        changed.emplace_back(kind, edit->Text());
    }
    // All changed numbers are stored or none: a refused one raises the warning before the commit
    // is reached.
    db::Transaction together(QNumara->DataBase());
    // The first character of the padded number is passed as its series.
    for (const auto& [kind, number] : changed)
        if (!UpdateFaturaNo(*QNumara, QString(number)[0], SatTakip, number, kind))
            RaiseWarning(GetModuleMessageText(9720));
    together.commit();
    typed->Begin();
    Close();
}
