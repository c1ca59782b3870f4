// The reports of transports: their costs by goods (67), and their list (68).
#pragma once
#include "module/logistics/engine/transport/transport_reports.h"
#include "module/reports/screens/accounts/list_forms.h"
#include "module/ui/controls/range_fields.h"

// What both reports ask for, and the checks on it. Field names are part of the logic: CodeExit
// reads the range and its "__1" or "__2" from them and finds the partner by name, so renaming a
// field means changing the checks too.
class TNakliyeRaporForm : public TOnePageReportForm {
protected:
    static const TPickerDef Documents, Accounts, Transports, Vehicles, Plates;
    TNakliyeRaporForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId);
    void FormCreate(TComponent* sender) override;
    bool ShowTagField() const override { return false; }
    // Covers the shared fields only; the freight report adds its documents and its level of detail
    // itself.
    TNakliyeSecimi Secim() const;
    void CodeExit(TComponent* edit);  // an unknown code keeps the focus; the first of a range fills the second
private:
    void DateExit(TComponent* edit);
public:
    // clang-format off
    Ctl<TGroupBox> grpGenel{TabSheet1, "grpGenel", {.msg = 2996}};
    // Members are built in the order they are declared, and each control names its parent, so
    // grpGenel has to stay above the fields placed in it.
    Ctl<TKorMaskEdit> Tarih__1{grpGenel, "Tarih__1", {.label = 27572, .chars = 12, .exit = ON(DateExit)}};
    Ctl<TKorMaskEdit> Tarih__2{grpGenel, "Tarih__2", {.chars = 12, .exit = ON(DateExit)}};
    Ctl<TNumberRangeEdit> NakliyeNo__1{grpGenel, "NakliyeNo__1", {.label = 2357, .chars = 17,
        .button = "NakliyeNoReh1", .lookup = &Transports, .exit = ON(CodeExit)}};
    Ctl<TNumberRangeEdit> NakliyeNo__2{grpGenel, "NakliyeNo__2", {.chars = 17, .button = "NakliyeNoReh2",
        .lookup = &Transports, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> CariKod__1{grpGenel, "CariKod__1", {.label = 943, .chars = 17, .max = 15, .button = "CariKodReh1",
        .lookup = &Accounts, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> CariKod__2{grpGenel, "CariKod__2", {.chars = 17, .max = 15, .button = "CariKodReh2",
        .lookup = &Accounts, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> AracKodu{grpGenel, "AracKodu", {.label = 2358, .chars = 17, .max = 15, .button = "AracKoduReh",
        .lookup = &Vehicles, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> Plaka{grpGenel, "Plaka", {.label = 2359, .chars = 17, .max = 15, .button = "PlakaReh",
        .lookup = &Plates, .exit = ON(CodeExit)}};
    // Gets its two choices in the constructor; Secim turns the position into 'G' or 'C', so their
    // order matters.
    Ctl<TRadioGroup> GirisCikis{TabSheet1, "GirisCikis", {.msg = 2514}};
    // clang-format on
};

// Its document fields sit in the group of the base form, which is complete by the time they are
// built. For the same reason the base constructor cannot touch them.
class TfrmNakMalBazGidDagRapor : public TNakliyeRaporForm {
public:
    explicit TfrmNakMalBazGidDagRapor(TComponent* owner);
    // clang-format off
    Ctl<TNumberRangeEdit> BelgeNo__1{grpGenel, "BelgeNo__1", {.label = 1114, .chars = 17, .button = "BelgeNoReh1",
        .lookup = &Documents, .exit = ON(CodeExit)}};
    Ctl<TNumberRangeEdit> BelgeNo__2{grpGenel, "BelgeNo__2", {.chars = 17, .button = "BelgeNoReh2",
        .lookup = &Documents, .exit = ON(CodeExit)}};
    Ctl<TRadioGroup> BelgeTipi{TabSheet1, "BelgeTipi", {.msg = 1112}};
    // The second choice, index 1, sums up by goods; the first lists the movements under their
    // documents.
    Ctl<TRadioGroup> DetayTipi{TabSheet1, "DetayTipi", {.msg = 37105}};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
};

// Adds no controls of its own: it relabels the shared account range and shows the tabs
// KisitTabSheet and SiralamaTabSheet.
class TfrmGenNakRap : public TNakliyeRaporForm {
public:
    explicit TfrmGenNakRap(TComponent* owner);
protected:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
};
