// Printed pages below each other, to be scrolled and magnified.
#pragma once
#include "platform/printing/page.h"
#include "platform/ui/control.h"

class TPageView : public TWinControl {
public:
    TPageView(TComponent* owner, const char* name) : TWinControl(owner, name) { TabStop = true; }
    const TPages& Pages() const { return pages; }
    void SetPages(TPages newPages);
    int Zoom() const { return zoom; }  // per cent of the paper's size
    void SetZoom(int percent);
    int CurrentPage() const;  // from 0: the one in the middle of the window
    void ShowPage(int page);
    bool KeyAction(uint16_t key, unsigned shift) override;
    TNotifyEvent OnScroll;  // also after a change of pages or zoom

    // For the renderer, in pixels of all the pages together.
    double Scale() const { return zoom / 100.0 * 96 / 25.4; }  // pixels in a millimetre
    TSize Extent() const;
    TBounds PageBounds(int page) const;
    int PageAt(int y) const;
    int ScrollX() const { return x; }
    int ScrollY() const { return y; }
    void ScrollTo(int newX, int newY);
protected:
    void Resized() override;
private:
    TPages pages;
    std::vector<double> tops{0};  // millimetres; one more than there are pages
    double widest = 0;
    int zoom = 100, x = 0, y = 0;
};
