// The preview of the lines by assortment, in the place of their list.
#pragma once
#include "module/invoice/form/form_part.h"
class TFrameKalemGoster;

class TItemViews : public TFormPart {
public:
    explicit TItemViews(TGnlFatFrm& entry) : TFormPart(entry) {}
    bool ShowsAssortments() const { return wanted.value_or(false); }
    void ShowAssortments(bool on);
    void RefreshPerspectiveView();  // after the lines have changed

    TFrameKalemGoster* fFRM = nullptr;  // made when it is first shown
private:
    void MakePage();
    void EditLine(int index);
    void KalemSilExt(const std::vector<int>& places);

    TTabSheet* tsPvKod2 = nullptr;
    std::optional<bool> wanted;  // none: the company's choice has not been read
};
