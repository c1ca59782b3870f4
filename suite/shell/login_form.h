// The way in: user, password, company, branch. Shown at once, while the database still starts.
#pragma once
#include "module/entry/exports.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/questions.h"
#include <future>
#include <optional>

class TLoginForm : public TForm {
public:
    explicit TLoginForm(const TModuleExports& module, std::function<db::Login()> database);
    ~TLoginForm() override { LanguageAtLogin.reset(); }
    TBasisClass* Session = nullptr;               // after mrOk; the caller's
    bool Founded = false;                         // his company is new
    std::function<void(TBasisClass&)> OnSession;  // the work before the main window, while this one is still seen

    Ctl<TEdit> Kullanici{this, "Kullanici", {.label = -20200, .chars = 36, .max = 12}};
    Ctl<TEdit> Parola{this, "Parola", {.label = -20201, .chars = 36, .max = 72}};
    Ctl<TComboBox> Sirket{this, "Sirket", {.label = -20202, .chars = 36, .click = ON(SirketChange)}};
    Ctl<TComboBox> Sube{this, "Sube", {.label = -20203, .chars = 36}};
    Ctl<TComboBox> Dil{this, "Dil", {.label = -20204, .chars = 36, .click = ON(DilChange)}};
    Ctl<TLabel> Durum{this, "Durum"};  // what is going on, or why it does not
    Ctl<TButton> YeniSirket{this, "YeniSirket", {.msg = -20205, .click = ON(YeniSirketClick)}};
    Ctl<TButton> Giris{this, "Giris", {.msg = -20206, .click = ON(GirisClick)}};
    Ctl<TButton> Cikis{this, "Cikis", {.msg = -20207}};
protected:
    void DoShow() override;
    void WndProc(TMessage& message) override;
private:
    void GirisClick(TComponent*);
    void PrepareDatabase();  // in a thread of its own; DatabaseReady when it has ended
    void DatabaseReady();
    void SirketChange(TComponent*);
    void DilChange(TComponent*);
    void Speak(int language);
    void ReadCompanies();
    void YeniSirketClick(TComponent*);
    void ChooseCompany(const QString& name);
    void ReadBranches();
    TLoginRequest Typed() const;
    void LogIn();
    void Fail(const std::exception& reason);
    void Tell(const QString& text);

    const TModuleExports& module;
    const std::function<db::Login()> prepare;
    std::future<db::Login> coming;
    std::optional<db::Login> database;
    std::vector<int> branches;
    std::optional<int> language;  // that he has chosen; else the one that he chose before counts
    bool wanted = false;          // the user pressed the button before the database was there
};
