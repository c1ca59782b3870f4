// The host of the module: the road from login to the main window, and what the module asks of its host.
#pragma once
#include "suite/shell/main_form.h"

class TShell : public TComponent, public IHost {
public:
    TShell(const TModuleExports& module, std::function<db::Login()> database);
    bool Start();  // asks for the user and shows the main window; false: he gave up, and what was open stays
    void End();    // after the main window has closed
    TMainForm* Main() const { return main; }
    TBasisClass* Session() const { return session; }
    std::function<bool(const QString& file)> OpenFile;  // with the desktop's program for it; false: there is none
    bool WithDemoDocuments = false;                     // a new demo company gets its documents after the first login

    void Deliver(const QString& file, const QString& verb) override;
    void ProgramActivated(int module, int program) override;
    void ModalChanged(bool open) override;
    void FormChanged(TForm& form, TFormEvent event) override;
    void KeyPressed(THostKey key, int value) override;
    void Notify(const QString& text) override;
    bool Schedule(TForm& form, const TSchedulerTask& task) override;
protected:
    ~TShell() override;
private:
    void ChangeCompany(TComponent*) { PostMessage(handle, WM_USER); }  // once the menu has closed
    void Prepare(TBasisClass& opened);
    void TellScheduler(const char* event);
    // The forms of scheduled tasks, in their worker, are none of the user's.
    bool InOwnThread() const { return std::this_thread::get_id() == thread; }
    const std::thread::id thread = std::this_thread::get_id();
    void Error(TComponent* sender, const std::exception& error);  // of a handler, a posted message or a timer
    const TModuleExports& module;
    const std::function<db::Login()> database;
    const THandle handle;
    TBasisClass* session = nullptr;
    TRef<TMainForm> main;
    bool tellsLoss = false;  // the user reads that the connection is lost
};
