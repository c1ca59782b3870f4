// A range of project codes for reports, with the wish to break totals down by project. Companies without projects never
// see it.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/range_fields.h"
#include "platform/ui/form.h"

class TProjeRehber : public TFrame {
public:
    TProjeRehber(TComponent* owner, const char* name = "");
    void Loaded() override;
    QString SqlKisit() const { return Condition("PROJE_KODU"); }  // of the range; empty without one
    QString SqlTableNameKisit(const QString& table) const { return Condition(table + ".PROJE_KODU"); }
    bool HasProjeKisit() const;
    bool IsKirilim() const { return chkproje->Checked(); }
    void SetKirilimEnable(bool on);  // offers the break-down, at first not wanted
    QString State() const;           // for drafts of reports
    void SetState(const QString& state);

    // clang-format off
    Ctl<TKorEdit> edtProjealt{this, "edtProjealt", {.label = -1851, .max = 15, .button = "RhbProjealt",
        .lookup = &Projects, .exit = ON(edtProjealtExit)}};
    Ctl<TKorEdit> edtProjeust{this, "edtProjeust", {.label = -9132, .max = 15, .button = "rhbprojeust",
        .lookup = &Projects, .exit = ON(edtProjeustExit)}};
    Ctl<TCheckBox> chkproje{this, "chkproje", {.msg = -2143}};
    // clang-format on
private:
    static const TPickerDef Projects;
    QString Condition(const QString& column) const;
    void edtProjealtExit(TComponent*);
    void edtProjeustExit(TComponent*);
    TRangeBegin begin;
};
