// The record that a form shows, as its navigator, its menus and its keys work on it. Each form has its own: nothing
// here reaches that of another one.
#pragma once
#include "module/data/dataset/xquery.h"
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
    nkPrint,
    nkLog,
    nkTag,
    nkLink,
    nkLock,
    nkDataImport,
    nkDataVisualization,
    nkCount
};
using TButtonSet = std::array<uint8_t, 8>;  // of the first eight kinds: 0 closes, 1 opens, 2 leaves the button as it is

class TFormRecord : public TComponent {
public:
    explicit TFormRecord(TBasisKorForm& form);

    // A form binds its dataset when it becomes active.
    void SetDS(TDataSource* source);
    void SetDSNotDelete(TDataSource* source);
    void SetDSNotInsert(TDataSource* source);
    void SetDSOnlyIzle(TDataSource* source);                                 // looks only
    void SetParamDS(TDataSource* source);                                    // one row: post and cancel
    void SetCustomDS(const TButtonSet& buttons = {1, 1, 1, 1, 1, 1, 1, 1});  // no dataset: the form acts itself
    void ResetDS();
    // After the state of the dataset changed.
    void KorButonSet();
    void KorButonSetNotDelete();
    void KorButonSetNotInsert();
    void KorButonSetOnlyIzle();
    void KorButonSetParam();
    void KorButonSetOnlyPost();
    void DBButonlari(const TButtonSet& buttons);
    bool CheckAndGetLockButtonEnabled() const;
    void UpdateLockButtonEnabled();
    void RefreshTools();  // which of them the program of the form has
    void ShowStates();    // on the navigator
    void TellHost() const;

    TXQuery* GlobInQ() const { return bound.get(); }  // null: none, or the form acts itself
    bool ButtonEnabled(TNavKind kind) const { return enabled[kind]; }
    bool ButtonVisible(TNavKind kind) const { return visible[kind]; }
    void NavButtonClick(TNavKind kind);  // nothing while it is closed
    void NavigateDataset(TNavAction action);
private:
    void Bind(TDataSource* source);
    bool Editing() const;
    void RowWritten(TXKorSet& set, int kind);
    void KeyFieldsChanged(TXKorSet& set);
    void ShowRecordUsers();
    TBasisKorForm& form;
    TRef<TXQuery> bound;
    std::array<bool, nkCount> enabled{}, visible{};
};
