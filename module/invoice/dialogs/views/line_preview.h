// The lines of a document as a page of HTML, by assortment (line_groups.h). Its commands are links, so it also serves
// where no browser engine runs. A link names a line or a group of the page that was drawn last, and nothing else.
#pragma once
#include "module/invoice/dialogs/views/line_groups.h"
#include "module/invoice/document/document.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/form.h"

enum TViewMode : uint8_t { vwEdit, vwSelection };

class TFrameKalemGoster : public TFrame {
public:
    explicit TFrameKalemGoster(TComponent* owner, const char* name = "");
    // With vtAssort the cells are those of the grid, whose rows are the lines. Without a grid vtAssort2 is drawn.
    void DrawViewCollectionTable(const TGnlFat& invoice, const TStrGrid* itemsGrid, TViewType viewType);

    TViewMode ViewMode = vwEdit;
    TEvent<int> OnEditLine;                         // its place
    TEvent<const std::vector<int>&> OnDeleteLines;  // their places
    QSet<int> Selected;                             // places of the lines, in vwSelection

    Ctl<TKorWebBrowser> nwbKalemler{this, "nwbKalemler", {.align = alClient}};
private:
    void nwbKalemlerBeforeNavigate2(TComponent*, const QString& address, bool& cancel);
    void Toggle(const std::vector<int>& lines);
    void ShowPage();

    const TGnlFat* document = nullptr;
    const TStrGrid* grid = nullptr;  // null: the twelve columns of vtAssort2
    std::vector<TViewMaster> groups;
    int lineCount = 0;
};

// In a window, for lines that wait to be delivered. False: given up.
bool ChooseAssortments(TComponent* owner, const TGnlFat& lines, QSet<int>& selected);
