// Companies that number their e-documents under several unit codes keep these here.
#pragma once
#include "module/edoc/engine/incoming/links.h"
#include "module/ui/controls/combos.h"
#include "module/ui/definitions/definition_form.h"

// Each shows its list and returns when the user closes it.
void CokluSeriListesiAc(TComponent* owner, TSeriesKind kind);
void OpenEWaybillSeriesList(TComponent* owner);

// One class serves every kind of series. The kind comes in through the constructor and is const,
// so an open form can't be turned to another kind; a new one has to be made.
class TfrmCokluSeriList : public TTanimFrm {
public:
    TfrmCokluSeriList(TComponent* owner, TSeriesKind kind);
    // clang-format off
    Ctl<TKorEdit> dbedtSeri{UstPnl, "dbedtSeri", {.label = 3791, .chars = 6, .max = 3, .button = "rhbrBirimKod",
        .lookup = &Series, .exit = ON(dbedtSeriExit), .change = ON(dbedtSeriChange)}};
    // Bound to its column through TanimDS, unlike dbedtSeri above, which names no field. The
    // series text therefore passes between control and record in the form's own code, while this
    // one follows the record by itself.
    Ctl<TDBKEdit> dbedtAciklama{UstPnl, "dbedtAciklama", {.label = 509, .chars = 30, .max = 50, .source = TanimDS,
        .field = "ACIKLAMA"}};
    Ctl<TKorDbCheckBox> chbInternet{UstPnl, "chbInternet", {.text = "İnternet Fatura Serisi", .source = TanimDS,
        .field = "C_YEDEK2"}};
    // clang-format on
    static const TPickerDef Series;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return dbedtSeri; }
    void ShowRecord() override;
    void Check() override;
private:
    QString OfKind() const;
    void dbedtSeriChange(TComponent*);
    void dbedtSeriExit(TComponent*);
    void xgSeriWriteData(int row);
    const TSeriesKind kind;
};

// The waybill list has no kinds, and its series field has an exit handler but no change handler.
class TfrmCokluIrsaliyeSeriList : public TTanimFrm {
public:
    explicit TfrmCokluIrsaliyeSeriList(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> dbedtSeri{UstPnl, "dbedtSeri", {.label = 3791, .chars = 6, .max = 3, .button = "rhbrBirimKod",
        .lookup = &Series, .exit = ON(dbedtSeriExit)}};
    Ctl<TDBKEdit> dbedtAciklama{UstPnl, "dbedtAciklama", {.label = 509, .chars = 30, .max = 50, .source = TanimDS,
        .field = "ACIKLAMA"}};
    // Saved as E in C_YEDEK1. One series at a time may carry it: ticking a second one is refused,
    // saving the marked one again is not.
    Ctl<TKorDbCheckBox> chbYanitSeri{UstPnl, "chbYanitSeri", {.text = "E-İrsaliye Yanıt Serisi", .source = TanimDS,
        .field = "C_YEDEK1"}};
    // clang-format on
    static const TPickerDef Series;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return dbedtSeri; }
    void ShowRecord() override;
    void Check() override;
private:
    void dbedtSeriExit(TComponent*);
};
