// Shows the messages of an error list one at a time, beginning with the first that stops the operation.
#pragma once
#include "module/invoice/document/error_list.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/picture.h"

class TErrorListForm : public TKorForm {
public:
    TErrorListForm(TComponent* owner, const std::vector<THataKayit>& list);

    Ctl<TImage> Image{this, "Image"};
    Ctl<TMemo> memAciklama{this, "memAciklama"};
    Ctl<TLabel> HataNo_L{this, "HataNo_L"};  // "2 / 5"
    Ctl<TEdit> HataKod1{this, "HataKod1", {.label = 863, .chars = 8}};
    Ctl<TEdit> hatakod2{this, "hatakod2", {.label = 864, .chars = 8}};
    Ctl<TButton> GeriBtn{this, "GeriBtn", {.msg = 2607, .click = ON(GeriBtnClick)}};
    Ctl<TButton> IleriBtn{this, "IleriBtn", {.msg = 2608, .click = ON(IleriBtnClick)}};
    Ctl<TButton> TamamBtn{this, "TamamBtn", {.msg = 1015}};
    void KeyPress(char16_t& key) override;
protected:
    void DoShow() override;
private:
    void GeriBtnClick(TComponent*) { ShowMessage(index - 1); }
    void IleriBtnClick(TComponent*) { ShowMessage(index + 1); }
    void ShowMessage(int newIndex);
    void Arrange();
    TControl* LabelOf(const TEdit* field);
    const std::vector<THataKayit>& messages;
    int index = 0;
};

// Gives an error list its window. A form that an import fills shows nothing.
class TErrorWindow : public TErrorListView {
public:
    explicit TErrorWindow(TComponent* owner) : owner(owner) {}
    int ShowModal(const std::vector<THataKayit>& list) override;
    std::vector<THataKayit> Unshown;  // what an import kept from the screen
private:
    TComponent* const owner;
};
