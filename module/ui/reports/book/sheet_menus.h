// Menu items and tool buttons of a form that shows a book, with the commands that edit its sheets. The items belong to
// the form, which finds them by name.
#pragma once
#include "module/ui/reports/book/report_book.h"
#include "platform/ui/controls/tool_bar.h"

class TSheetMenus : public TComponent {
public:
    using TAction = std::function<void()>;
    TSheetMenus(TComponent& form, IRaporBook& book, TToolBar& tools) : TComponent(&form), book(book), tools(tools) {}
    TMenuItem& Add(TMenuItems& menu, const char* name, const QString& caption, TAction action = {});
    // with a button on the tool bar: "tbYaz" for "mnYaz"
    TMenuItem& Tool(TMenuItems& menu, const char* name, const QString& caption, const char* icon, TAction action);
    void Line(TMenuItems& menu);

    void AddEditMenu(TMenuItems& bar);
    void AddFormatMenu(TMenuItems& bar);
    void AddInsertMenu(TMenuItems& bar);
    void AddViewItems(TMenuItems& menu, const char* zoomName, const char* freezeName);
private:
    TAction Editing(TAction action) const;  // it acts only for who may change the book
    void AddSizeItems(TMenuItems& menu);
    void ItemClick(TComponent* item);
    IRaporBook& book;
    TToolBar& tools;
    QHash<const TComponent*, TAction> actions;
};

void ShowZoom(IRaporBook& book);
