// Business unit and branch of a record, for definitions that belong to one of them or, with -1, to all. Who works in a
// branch sees his own codes; the head office chooses among the branches of its business unit, the holding among
// everything.
//
// The form sets who the user is, calls IsletmeRehberiAyarla and SubeRehberiAyarla, and hands on the events of its
// dataset.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/container.h"

class TSubeIsletme : public TPanel {
public:
    TSubeIsletme(TComponent* owner, const char* name = "");
    bool OwnsParts() const override { return true; }
    void SetFields(TDataSource* source, const QString& DataFieldIsletme, const QString& DataFieldSube);
    void OfSession(
        TDataSource* source, const QString& unit, const QString& branch);  // sets all of it for an open dataset

    bool Merkezmi = false;                // the session's branch is the head office
    bool Holdingmi = false;               // the session has no business unit
    bool Entegre = false;                 // records belong to the session's business unit and all its branches
    int Sube_Kodu = 0, Isletme_Kodu = 0;  // of the session

    void IsletmeRehberiAyarla();
    void SubeRehberiAyarla();
    void AfterOpen(TXKorSet& set);  // shows itself only over a dataset that has both fields
    void AfterInsert(TXKorSet& set);
    void AfterDataChange(TXKorSet& set);
    enum TFault { Valid, UnitInvalid, BranchInvalid };
    TFault BeforePost(TXKorSet& set);  // the form puts the focus there and gives up the post

    // clang-format off
    Ctl<TDBNumber> IsletmeKodu{this, "IsletmeKodu", {.label = -9411, .chars = 8, .button = "IsletmeKoduRhb",
        .exit = ON(IsletmeKoduExit)}};
    Ctl<TKorSpeedButton> IsletmelerdeOrtakBtn{this, "IsletmelerdeOrtakBtn", {.click = ON(IsletmelerdeOrtakClick)}};
    Ctl<TLabel> IsletmeKoduAck{this, "IsletmeKoduAck", {.chars = 28}};
    Ctl<TDBNumber> SubeKodu{this, "SubeKodu", {.label = -9412, .chars = 8, .button = "SubeKoduRhb",
        .exit = ON(SubeKoduExit)}};
    Ctl<TKorSpeedButton> SubelerdeOrtakBtn{this, "SubelerdeOrtakBtn", {.click = ON(SubelerdeOrtakClick)}};
    Ctl<TLabel> SubeKoduAck{this, "SubeKoduAck", {.chars = 28}};
    Ctl<TKorLabel> SubeHaricLbl{this, "SubeHaricLbl", {.msg = -9413, .click = ON(SubeHaricClick)}};
    // clang-format on
private:
    QString unitField, branchField;
    void Open(bool unit, bool branch);
    void ShowNames();
    void SetRecord(int unit, int branch);
    TXKorSet* Record() const;
    QString UnitName(int code) const;  // empty: there is no such active one
    QString BranchName(int code, int unit) const;
    void IsletmeKoduExit(TComponent*);
    void SubeKoduExit(TComponent*);
    void IsletmeRehberi(TComponent*);
    void SubeRehberi(TComponent*);
    void IsletmelerdeOrtakClick(TComponent*);
    void SubelerdeOrtakClick(TComponent*);
    void SubeHaricClick(TComponent*);
};

// Branches that a record of all branches leaves out; the user ticks them.
void ShowSubeKisit(const QString& table, const QString& key, int businessUnit);
