// A note in one line that opens to three while somebody writes in it.
#pragma once
#include "platform/ui/controls/data_controls.h"

class TKorDBMemo : public TMemo {
public:
    explicit TKorDBMemo(TComponent* owner, const char* name = "");
    void DoEnter() override;
    void DoExit() override;
protected:
    void Change() override;
private:
    void Fit(bool open);
    int closed = 0;  // its height on the form
};
using TKorDBMemoUI = TDBMemo;
