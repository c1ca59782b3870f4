// What the forms of a thread share: the screen, and the application with its error handler.
#pragma once
#include "platform/base/component.h"
#include <exception>
class TForm;
class TWinControl;

class TScreen {
public:
    ~TScreen();
    const std::vector<TForm*>& Forms() const { return forms; }  // the one used last comes first
    TForm* ActiveForm() const { return active; }
    TWinControl* ActiveControl() const;  // of the active form
    int Cursor() const { return cursor; }
    void SetCursor(int shape);  // crDefault or crHourGlass: busy or normal
    int Width() const;          // 1366 x 768 without a display
    int Height() const;
private:
    std::vector<TForm*> forms;
    TForm* active = nullptr;
    std::vector<TForm*> modal;  // the innermost one last
    int cursor = 0;
    friend class TForm;
};
TScreen& Screen();  // of this thread

class TBusyCursor {  // for the length of a block
public:
    TBusyCursor() : before(Screen().Cursor()) { Screen().SetCursor(-11); }
    ~TBusyCursor() { Screen().SetCursor(before); }
    TBusyCursor(const TBusyCursor&) = delete;
private:
    const int before;
};

class TApplication {
public:
    TRef<TForm> MainForm;  // closing it ends the program
    bool Terminated = false;
    void Terminate();
    void ProcessMessages();  // what was queued at the start
    // Inside a catch block: a silent abort passes, every other error goes to OnException, else into an error box. Where
    // nobody can see one it is raised again, so that a test or a bulk run hears of it.
    void HandleException(TComponent* sender);
    TEvent<TComponent*, const std::exception&> OnException;
};
TApplication& Application();  // of this thread
