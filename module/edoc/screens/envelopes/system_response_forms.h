// System responses that the data transfer did not send: to an envelope that we do not have, and to received envelopes
// without one.
#pragma once
#include "module/edoc/engine/boxes/list_manager.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/grid/grid_control.h"

// A modal window for one response, typed by hand; ModalResult becomes mrOk only after sending.
class TFrmSysResponse : public TKorForm {
public:
    explicit TFrmSysResponse(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TKorEdit> neVNo{this, "neVNo", {.text = "Alıcı Vergi Numarası", .chars = 36, .max = 50, .exit = ON(neAdExit)}};
    // Shares its handler with the tax number, so leaving either field looks up the alias by the
    // tax number again.
    Ctl<TKorEdit> neAd{this, "neAd", {.text = "Alıcı Alias Bilgisi", .chars = 36, .max = 50, .exit = ON(neAdExit)}};
    Ctl<TKorEdit> neDosya{this, "neDosya", {.text = "Zarf ID", .chars = 36, .max = 180, .exit = ON(neDosyaExit)}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.text = "&Tamam", .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
private:
    void neAdExit(TComponent*);
    void neDosyaExit(TComponent*);
    void btnTamamClick(TComponent*);
};

class TTListDataSource : public TGridRows {  // the items of a list manager; the column's Tag is their column
public:
    // Keeps a reference and no copy: the manager must outlive this object, and what it fills in
    // later is seen here without handing it over.
    explicit TTListDataSource(const TZarfManager& manager) : items(manager.ZarfList) {}
    int Count() const override { return int(items.size()); }
    QVariant Get(int record, const TGridCol& col) const override
    {
        // A record outside the list gives an empty value. The check comes before the cast, as -1
        // would become a huge index.
        return record < 0 || record >= Count() ? QVariant() : items[size_t(record)]->GetValue(int(col.Tag));
    }
    // The list is only looked at: changes are ignored and deleting is refused.
    void Set(int, const TGridCol&, const QVariant&) override {}
    bool Delete(int) override { return false; }
private:
    const std::vector<std::unique_ptr<TListedItem>>& items;
};

class TSistemYanitGonder : public TFormChild {
public:
    explicit TSistemYanitGonder(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // The order of these members matters. The manager must exist when the data source takes its
    // list, and both stand before cxZarf, which is given the address of the data source and so is
    // destroyed first.
    TZarfManager fZarfManager{TSistemYanit};
    TTListDataSource FTListDataSource{fZarfManager};
    // clang-format off
    Ctl<TGroupBox> grpYanit{this, "grpYanit", {.text = "Sistem Yanıtları", .align = alClient}};
    Ctl<TGridControl> cxZarf{grpYanit, "cxZarf", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    // Sends for the whole list, whatever row is chosen.
    Ctl<TKorBitButton> btnYanit{pnlAlt, "btnYanit", {.text = "Yanıt Gönder", .click = ON(btnYanitClick)}};
    // clang-format on
private:
    void Fill();
    void btnYanitClick(TComponent*);
};
