/*
 * Lays pages out in one column and scrolls over them. Page sizes and tops are in millimetres,
 * while x, y and the bounds are scaled by Scale(). Moves go through ScrollTo, which keeps the
 * position in range and reports it.
 */
#include "platform/ui/controls/page_view.h"
#include "platform/ui/form.h"

static constexpr double kGap = 4;  // millimetres around a page

void TPageView::SetPages(TPages newPages)
{
    pages = std::move(newPages);
    // Holds one entry more than pages, the last being the full height: two pages of 297 give 4,
    // 305, 606.
    tops = {kGap};
    widest = 0;
    for (const TPage& page : pages) {
        tops.push_back(tops.back() + page.Height + kGap);
        widest = std::max(widest, page.Width);
    }
    ScrollTo(0, 0);
}

void TPageView::SetZoom(int percent)
{
    const int before = std::exchange(zoom, std::clamp(percent, 25, 400));
    // Keeps the same spot at the top edge, 600 becoming 900 from 100 to 150 percent, and centres
    // sideways.
    ScrollTo((Extent().w - Width()) / 2, int(double(y) * zoom / before));
}

TSize TPageView::Extent() const { return {int((widest + 2 * kGap) * Scale()), int(tops.back() * Scale())}; }

TBounds TPageView::PageBounds(int page) const
{
    const size_t i = size_t(page);
    const int width = int(pages[i].Width * Scale());
    return {(std::max(Extent().w, Width()) - width) / 2, int(tops[i] * Scale()), width, int(pages[i].Height * Scale())};
}

int TPageView::PageAt(int at) const
{
    const int above = int(std::ranges::upper_bound(tops, at / Scale()) - tops.begin());
    // A gap counts to the page above it; without pages the answer is 0.
    return std::max(0, std::min(above, int(pages.size())) - 1);
}

int TPageView::CurrentPage() const { return PageAt(y + Height() / 2); }

void TPageView::ShowPage(int page)
{
    if (page >= 0 && page < int(pages.size()))
        ScrollTo(x, int((tops[size_t(page)] - kGap) * Scale()));
}

void TPageView::ScrollTo(int newX, int newY)
{
    // The outer max gives 0 when the pages are smaller than the view.
    x = std::max(0, std::min(newX, Extent().w - Width()));
    y = std::max(0, std::min(newY, Extent().h - Height()));
    Changed(TChange::Scroll);
    OnScroll(this);
}

void TPageView::Resized()
{
    TWinControl::Resized();
    if (!pages.empty())
        ScrollTo(x, y);
}

bool TPageView::KeyAction(uint16_t key, unsigned)
{
    constexpr int step = 48;
    // Paging leaves one step of the old view visible.
    const int screen = std::max(step, Height() - step);
    switch (key) {
    case VK_UP: ScrollTo(x, y - step); break;
    case VK_DOWN: ScrollTo(x, y + step); break;
    case VK_LEFT: ScrollTo(x - step, y); break;
    case VK_RIGHT: ScrollTo(x + step, y); break;
    case VK_PRIOR: ScrollTo(x, y - screen); break;
    case VK_NEXT: ScrollTo(x, y + screen); break;
    case VK_HOME: ScrollTo(x, 0); break;
    case VK_END: ScrollTo(x, Extent().h); break;
    default: return false;
    }
    return true;
}
