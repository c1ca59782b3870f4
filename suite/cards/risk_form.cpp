#include "suite/cards/risk_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

TRiskBilgiFrm::TRiskBilgiFrm(const QString& customer)
    : TKorForm(nullptr, "RiskBilgiFrm", {.tag = 30260, .border = bsDialog, .catalogue = 1}), code(customer)
{
    Position = poMainFormCenter;
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;
    btnKapat->ModalResult = mrCancel;
    for (TWinControl* control : TabOrderList())
        if (auto* figure = dynamic_cast<TKorEdit*>(control)) {
            figure->SetReadOnly(true);
            figure->TabStop = false;
            figure->Comma = figure != Cari;
        }
}

void TRiskBilgiFrm::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    TXQuery card;
    if (!card.RecSQL(Sql("SELECT CARI_ISIM, CM_BORCT, CM_ALACT, TEMINATI, RISK_SINIRI, RISKLIMITI, CARIKOD,"
                         " CARISKBUL('', '', CARI_KOD, %2, '', '') BEYOND"
                         " FROM CASABIT LEFT JOIN CARISK R ON R.CARIKOD = CARI_KOD WHERE CARI_KOD = %1",
            code, FormatDateStr(Today()))))
        RaiseWarning(Msg(30170, "%1 is not defined.").arg(code));
    const auto figure = [&](const char* column) { return card.FieldByName(column).AsFloat(); };
    const bool hasLimits = !card.FieldByName("CARIKOD").IsNull();
    const double balance = figure("CM_BORCT") - figure("CM_ALACT");
    const double risk = figure("BEYOND") + figure("RISKLIMITI");
    const double limit = figure(hasLimits ? "RISKLIMITI" : "RISK_SINIRI");
    Cari->SetText(code + "  " + card.FieldByName("CARI_ISIM").AsString());
    Borc->SetFloat(figure("CM_BORCT"));
    Alacak->SetFloat(figure("CM_ALACT"));
    Bakiye->SetFloat(balance);
    Belgeler->SetFloat(risk - balance);
    Risk->SetFloat(risk);
    Limit->SetFloat(limit);
    Kalan->SetFloat(limit - risk);
    Teminat->SetFloat(figure("TEMINATI"));
    if (!hasLimits)
        lblNot->SetCaption(Msg(30261, "No risk limits are defined; the limit of the"));
}
