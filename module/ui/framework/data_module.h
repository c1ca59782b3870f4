// The module's data module: it owns the forms of a session, answers the keys that mean the same in all of them, and
// speaks for them to the host.
#pragma once
#include "module/ui/framework/message_numbers.h"
#include "platform/ui/form.h"
class TBasisKorForm;

class TBasGFrmDM;
struct TKorvanMainFormDispatcher {
    // The data module that owns the component, else that of the thread; null where there is none.
    static TBasGFrmDM* GetBasGFrm(const TComponent* component = nullptr);
};

class TBasGFrmDM : public TDataModule {
public:
    explicit TBasGFrmDM(TComponent* owner);
    static TBasGFrmDM* OfThread();  // null where nobody made one

    void OnChildFormKeyDown(uint16_t key, unsigned shift, TBasisKorForm& form);
    TBasisKorForm* ActiveForm() const;       // of the screen, when it is one of the module
    void YazStatusBar(const QString& text);  // into the panel "StatusBarInfo" of the form in use, and to the host
    void NotifyDataForPlugins(int kind, const QString& json);
protected:
    ~TBasGFrmDM() override;
};
