#include "platform/base/errors.h"
#include "platform/base/timer.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include "suite/companies/company_fields.h"
#include "suite/companies/new_company.h"

namespace {
// The one window between the login and the first invoice. A refusal stands below, and what was typed stays.
class TYeniSirketFrm : public TForm {
public:
    explicit TYeniSirketFrm(const db::Login& database);
    TNewCompany Company;  // after mrOk
    // clang-format off
    Ctl<TGroupBox> SirketGrp{this, "SirketGrp", {.text = "Şirket"}};
    TSirketAlanlari Alanlar{SirketGrp};
    Ctl<TEdit> KisaAd{SirketGrp, "KisaAd", {.text = "&Kısa ad", .chars = 20, .max = 20, .change = ON(KisaAdChange)}};
    Ctl<TEdit> Logo{SirketGrp, "Logo", {.text = "Logo", .chars = 30}};
    Ctl<TButton> LogoSec{SirketGrp, "LogoSec", {.text = "Logo &seç...", .click = ON(LogoSecClick)}};

    Ctl<TGroupBox> BelgeGrp{this, "BelgeGrp", {.text = "Belgeler"}};
    Ctl<TEdit> Seri{BelgeGrp, "Seri", {.text = "&Belge serisi (bir harf)", .chars = 4, .max = 1}};
    Ctl<TCheckBox> EBelge{BelgeGrp, "EBelge", {.text = "E-fatura, e-arşiv ve e-irsaliye &gönderilecek", .click = ON(EBelgeClick)}};
    Ctl<TEdit> EBelgeSeri{BelgeGrp, "EBelgeSeri", {.text = "E-belge se&risi (iki harf)", .chars = 4, .max = 2}};

    Ctl<TGroupBox> YoneticiGrp{this, "YoneticiGrp", {.text = "Yönetici"}};
    Ctl<TEdit> Kullanici{YoneticiGrp, "Kullanici", {.text = "K&ullanıcı adı", .chars = 20, .max = 12}};
    Ctl<TEdit> Parola{YoneticiGrp, "Parola", {.text = "&Parola", .chars = 20, .max = 72}};
    Ctl<TEdit> ParolaTekrar{YoneticiGrp, "ParolaTekrar", {.text = "Par&ola, bir daha", .chars = 20, .max = 72}};

    Ctl<TLabel> Durum{this, "Durum", {.chars = 110}};
    Ctl<TButton> Tamam{this, "Tamam", {.text = "Ş&irketi aç", .click = ON(TamamClick)}};
    Ctl<TButton> Vazgec{this, "Vazgec", {.text = "Va&zgeç"}};
    // clang-format on
protected:
    bool DialogKey(uint16_t key, unsigned shift) override;
private:
    void UnvanChange(TComponent*);
    void KisaAdChange(TComponent*) { shortNameTyped = !proposing && !KisaAd->Text().isEmpty(); }
    void LogoSecClick(TComponent*);
    void EBelgeClick(TComponent*) { EBelgeSeri->SetEnabled(EBelge->Checked()); }
    void TamamClick(TComponent*);
    void Open(TComponent*);
    void Tell(const QString& text, bool refusal = true);
    void Busy(bool opens);  // nobody can give up what is half done
    void GoTo(QString TNewCompany::*where);
    TNewCompany Typed() const;

    const db::Login database;
    Own<TTimer> opening{this, "opening"};
    QByteArray logo;
    bool shortNameTyped = false, proposing = false;
};

TYeniSirketFrm::TYeniSirketFrm(const db::Login& server) : TForm(nullptr, "YeniSirketFrm"), database(server)
{
    SetCaption(InLanguage("Yeni şirket"));
    BorderStyle = bsDialog;
    Position = poScreenCenter;
    Alanlar.Unvan->OnChange = Method(this, &TYeniSirketFrm::UnvanChange);
    Logo->SetReadOnly(true);
    Logo->TabStop = LogoSec->TabStop = false;  // Enter would stop at its dialog
    Seri->SetText("A");
    EBelgeSeri->SetEnabled(false);
    Parola->SetPasswordChar(u'•');
    ParolaTekrar->SetPasswordChar(u'•');
    Durum->SetWordWrap(true);
    Tell("Faturalar ve e-belgeler bu bilgileri taşır. Yöneticinin parolası en az 6 karakterdir; programda hazır bir "
         "parola yoktur.",
        false);
    opening->SetEnabled(false);
    opening->SetInterval(50);
    opening->OnTimer = Method(this, &TYeniSirketFrm::Open);
    Vazgec->Cancel = true;
    Vazgec->ModalResult = mrCancel;
}

void TYeniSirketFrm::UnvanChange(TComponent*)
{
    if (shortNameTyped)
        return;
    proposing = true;
    KisaAd->SetText(ShortNameOf(Alanlar.Unvan->Text()));
    proposing = false;
}

void TYeniSirketFrm::Tell(const QString& text, bool refusal)
{
    Durum->SetCaption(InLanguage(text));
    Durum->SetFontColor(refusal ? TColor(0x1E26B3) : clDefault);
}

void TYeniSirketFrm::Busy(bool opens)
{
    for (TButton* button : {Tamam.get(), Vazgec.get()})
        button->SetEnabled(!opens);
}

// Enter goes on, as everywhere, and F5 is done with it.
bool TYeniSirketFrm::DialogKey(uint16_t key, unsigned shift)
{
    if (key == VK_F5 && !shift)
        return Click(*Tamam);
    if (key != VK_RETURN || shift || dynamic_cast<TButton*>(ActiveControl()))
        return TForm::DialogKey(key, shift);
    return SelectNext();
}

void TYeniSirketFrm::LogoSecClick(TComponent*)
{
    TOpenDialog dialog(this);
    dialog.Filter = "Resim (*.png;*.jpg;*.jpeg)|*.png;*.jpg;*.jpeg";
    if (!dialog.Execute())
        return;
    try {
        logo = ReadLogo(dialog.FileName);
        Logo->SetText(dialog.FileName.section('/', -1));
        Tell("");
    } catch (const EKorvanWarning& refusal) {
        Tell(refusal.what());
    }
}

TNewCompany TYeniSirketFrm::Typed() const
{
    const auto text = [](const Ctl<TEdit>& field) { return field->Text().simplified(); };
    TNewCompany company{.ShortName = text(KisaAd).toUpper(),
        .Logo = logo,
        .Series = text(Seri).toUpper(),
        .EDocumentSeries = EBelge->Checked() ? text(EBelgeSeri).toUpper().leftJustified(2, '?') : QString(),
        .User = text(Kullanici),
        .Password = Parola->Text()};
    Alanlar.Take(company);
    return company;
}

void TYeniSirketFrm::GoTo(QString TNewCompany::*where)
{
    TNewCompany company;
    std::vector<std::pair<TWinControl*, QString*>> fields{{KisaAd, &company.ShortName}, {Seri, &company.Series},
        {EBelgeSeri, &company.EDocumentSeries}, {Kullanici, &company.User}, {Parola, &company.Password}};
    std::ranges::copy(Alanlar.FieldsOf(company), std::back_inserter(fields));
    FocusLater(std::ranges::find(fields, &(company.*where), &std::pair<TWinControl*, QString*>::second)->first);
}

// The work takes seconds: the window says so first.
void TYeniSirketFrm::TamamClick(TComponent*)
{
    if (const auto fault = FaultOf(Typed())) {
        GoTo(fault->where);
        return Tell(fault->why);
    }
    if (Parola->Text() != ParolaTekrar->Text()) {
        FocusLater(ParolaTekrar);
        return Tell("İki parola birbirinden farklı.");
    }
    Tell("Şirket açılıyor. Bu birkaç saniye sürer...", false);
    Busy(true);
    opening->SetEnabled(true);
}

void TYeniSirketFrm::Open(TComponent*)
{
    opening->SetEnabled(false);
    const TBusyCursor busy;
    try {
        Company = Typed();
        CreateCompany(Company, database);
        ModalResult = mrOk;
    } catch (const EKorvanWarning& refusal) {
        Busy(false);
        Tell(refusal.what());
    } catch (...) {  // the server has gone
        Busy(false);
        throw;
    }
}

// The login of the new company's administrator; none when the user gave up.
std::optional<TLoginRequest> YeniSirket(const db::Login& database, const TLoginRequest& who)
{
    DemandCompanyRight(who, database);
    auto* form = TForm::New<TYeniSirketFrm>(database);
    const bool made = form->ShowModal() == mrOk;
    const TNewCompany company = form->Company;
    form->Free();
    if (!made)
        return {};
    return TLoginRequest{.user = company.User, .password = company.Password, .company = company.ShortName};
}
const bool registered = (RegisterExport("Sirket", "YeniSirket", YeniSirket), true);
}
