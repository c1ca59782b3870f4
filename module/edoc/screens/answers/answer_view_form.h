// The answer to one e-invoice. What its envelope's state allows can be done here: delete the answer, or send it again.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"

class TYanitGoruntulemeForm : public TKorForm {
public:
    // faturaId: the UUID; two senders may have the same number. ftirsip: "2" for a received one.
    TYanitGoruntulemeForm(
        TComponent* owner, const QString& gibFatirsNo, const QString& faturaId, const QString& ftirsip);
    bool NeedsFormNavigator() const override { return false; }
    bool FUpdated = false;  // the lists should be read again

    // clang-format off
    Ctl<TGroupBox> grpFatura{this, "grpFatura", {.msg = 31635}};
    Ctl<TKorEdit> ResmiBelgeNo{grpFatura, "ResmiBelgeNo", {.label = 3785, .chars = 42}};
    Ctl<TMemo> CariIsim{grpFatura, "CariIsim", {.label = 1122, .chars = 42}};
    Ctl<TKorEdit> VergiNo{grpFatura, "VergiNo", {.label = 31638, .chars = 42}};
    Ctl<TKorEdit> FaturaTarihi{grpFatura, "FaturaTarihi", {.label = 31639, .chars = 42}};
    Ctl<TKorEdit> FaturaId{grpFatura, "FaturaId", {.label = 3941, .chars = 42}};
    Ctl<TKorEdit> FaturaZarfId{grpFatura, "FaturaZarfId", {.label = 31640, .chars = 42}};
    Ctl<TKorEdit> Durumu{grpFatura, "Durumu", {.label = 31616, .chars = 42}};
    Ctl<TGroupBox> grpYanit{this, "grpYanit", {.msg = 31636}};
    Ctl<TKorEdit> YanitId{grpYanit, "YanitId", {.label = 3940, .chars = 42}};
    Ctl<TKorEdit> YanitZarfId{grpYanit, "YanitZarfId", {.label = 3944, .chars = 42}};
    Ctl<TMemo> YanitZarfDurumu{grpYanit, "YanitZarfDurumu", {.label = 3946, .chars = 42}};
    Ctl<TGroupBox> grpKullanici{this, "grpKullanici", {.msg = 31637}};
    Ctl<TKorEdit> KayitYapanKull{grpKullanici, "KayitYapanKull", {.label = 31641, .chars = 42}};
    Ctl<TKorEdit> KayitTarihi{grpKullanici, "KayitTarihi", {.label = -1551, .chars = 42}};
    Ctl<TPanel> pnlActions{this, "pnlActions", {.align = alBottom}};
    Ctl<TKorBitButton> btnYanitSil{pnlActions, "btnYanitSil", {.msg = 31642, .click = ON(btnYanitSilClick)}};
    Ctl<TKorBitButton> btnYanitTekrarGonder{pnlActions, "btnYanitTekrarGonder", {.msg = 31643,
        .click = ON(btnYanitTekrarGonderClick)}};
    // clang-format on

private:
    void Load(const QString& uuid, const QString& kind);
    void btnYanitSilClick(TComponent*);
    void btnYanitTekrarGonderClick(TComponent*);
    void Change(const QString& question, bool (*change)(const QString& answerId));
    QString FYanitId;
};
