// The module's data module: it binds the dataset of the form in use to the record navigator, and answers the keys and
// buttons of it. One stands behind all forms of a session.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/ui/form.h"
class TBasisKorForm;
class TDataSource;

enum TNavKind : uint8_t {
    nkFirst,
    nkPrior,
    nkNext,
    nkLast,
    nkInsert,
    nkDelete,
    nkPost,
    nkCancel,
    nkUser,
    nkLastValue,
    nkLog,
    nkTag,
    nkLink,
    nkLock,
    nkDataImport,
    nkDataVisualization,
    nkCount
};
using TButtonSet = std::array<uint8_t, 8>;  // of the first eight kinds: 0 closes, 1 opens, 2 leaves the button as it is

class TBasGFrmDM;
struct TKorvanMainFormDispatcher {
    // The data module that owns the component, else that of the thread; null where there is none.
    static TBasGFrmDM* GetBasGFrm(const TComponent* component = nullptr);
};

class TBasGFrmDM : public TDataModule {
public:
    explicit TBasGFrmDM(TComponent* owner);
    static TBasGFrmDM* OfThread();  // null where nobody made one

    // A form binds its dataset when it becomes active, and lets go of it when it closes.
    void SetDS(TDataSource* source);
    void SetDSNotDelete(TDataSource* source);
    void SetDSNotInsert(TDataSource* source);
    void SetDSOnlyIzle(TDataSource* source);  // looks only
    void SetParamDS(TDataSource* source);     // one row: post and cancel
    // no dataset: the form acts itself
    void SetCustomDS(TBasisKorForm& form, const TButtonSet& buttons = {1, 1, 1, 1, 1, 1, 1, 1});
    void ResetDS();
    // After the state of the dataset changed.
    void KorButonSet();
    void KorButonSetNotDelete();
    void KorButonSetNotInsert();
    void KorButonSetOnlyIzle();
    void KorButonSetParam();
    void KorButonSetOnlyPost();
    void DBButonlari(const TButtonSet& buttons);
    bool CheckAndGetLockButtonEnabled(TBasisKorForm* form) const;
    void UpdateLockButtonEnabled();
    void ShowStates();  // on the navigator of the form in use
    // of the record: which are there for this form; null: the active one
    void RefreshTools(TBasisKorForm* form = nullptr);

    bool ButtonEnabled(TNavKind kind) const { return enabled[kind]; }
    bool ButtonVisible(TNavKind kind) const { return visible[kind]; }  // tools that the program of the form has
    void NavButtonClick(TNavKind kind);                                // nothing while it is closed
    void NavigateDataset(TNavAction action);
    void OnChildFormKeyDown(uint16_t key, unsigned shift, TBasisKorForm& form);
    TBasisKorForm* ActiveForm() const;  // of the screen, when it is one of the module
    TXQuery* GlobInQ() const { return bound.get(); }
    bool ServesForm(const TBasisKorForm& form) const;  // the bound dataset is that of this form
    void YazStatusBar(const QString& text);  // into the panel "StatusBarInfo" of the form in use, and to the host
    void NotifyDataForPlugins(int kind, const QString& json);
protected:
    ~TBasGFrmDM() override;
private:
    void Bind(TDataSource* source);
    bool Editing() const;
    void Enable(TNavKind kind, bool on);
    void RowWritten(TXKorSet& set, int kind);
    void KeyFieldsChanged(TXKorSet& set);
    void ShowRecordUsers();
    TRef<TXQuery> bound;
    std::array<bool, nkCount> enabled{}, visible{};
    bool custom = false;
};
