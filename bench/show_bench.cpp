// What the renderer costs: a form of 600 controls until it is painted, and a grid of 100,000 rows while it scrolls.
#include "platform/desktop/desktop.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/string_grid.h"
#include <QApplication>
#include <QWidget>
#include <chrono>

// Measures the time from showing a full form until it is painted, and the pictures a second a
// large grid reaches while it scrolls. Main builds this form seven times and keeps the shortest
// time, then fills one TGridForm and repaints it at 300 positions. Both forms are filled in their
// constructors, outside the measured time. The exit code is 1 above 60 ms or below 30 pictures a
// second.
struct TLargeForm : TForm {  // all on one page: the worst case
    TLargeForm() : TForm(nullptr, "LargeForm")
    {
        SetBounds(0, 0, 1366, 740);
        for (int group = 0; group < 20; group++) {
            auto* box = new TGroupBox(this, qPrintable("Grup" + QString::number(group)));
            box->SetCaption("Bilgiler");
            box->SetParent(this);
            // Twenty boxes stand in five columns and four rows, so group 7 is at 540, 184. The
            // last one ends at 1346, 732, inside the form, so none escapes painting.
            box->SetBounds(group % 5 * 270, group / 5 * 184, 266, 180);
            for (int i = 0; i < 15; i++) {
                auto* label = new TLabel(this);
                label->SetCaption("Açıklama");
                label->SetParent(box);
                // Positions count from the box, three pairs to a row: pair 7 has its label at 92,
                // 86.
                label->SetBounds(8 + i % 3 * 84, 26 + i / 3 * 30, 40, 18);
                // Pairs 0, 7 and 14 get a combo box and the other twelve an edit.
                TWinControl* field = i % 7 ? static_cast<TWinControl*>(new TEdit(this)) : new TComboBox(this);
                field->SetParent(box);
                field->SetBounds(50 + i % 3 * 84, 22 + i / 3 * 30, 40, 24);
                field->SetText("Yıldız");
            }
        }
    }
};

struct TGridForm : TForm {
    TGridForm() : TForm(nullptr, "GridForm")
    {
        SetBounds(0, 0, 1366, 740);
        // Grid is declared further down, but members are initialised before the constructor's body
        // runs, so it can be used here.
        Grid->SetColCount(14);
        Grid->SetRowCount(100'001);
        // Each cell gets its own text before the form is shown. Every third column holds a number,
        // 21.75 in row 3, and the others a text with letters outside ASCII.
        for (int row = 0; row < Grid->RowCount(); row++)
            for (int col = 0; col < Grid->ColCount(); col++)
                Grid->SetCells(
                    col, row, col % 3 ? "Çelik vida " + QString::number(row) : QString::number(row * 7.25, 'f', 2));
        for (int col = 0; col < Grid->ColCount(); col++)
            Grid->SetColWidths(col, 96);
    }
    Ctl<TStringGrid> Grid{this, "Grid", {.align = alClient}};
};

template <class F> static double Milliseconds(F&& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

int main(int argc, char** argv)
{
    // Qt chooses its platform when QApplication is constructed, so this has to come first. A
    // platform set from outside is kept.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    InstallDesktop();
    double shown = 1e9;
    int controls = 0;
    for (int i = 0; i < 7; i++) {
        auto* form = TForm::New<TLargeForm>();
        controls = form->ComponentCount();
        // Show alone may leave the painting to later events, so the pending ones are handled and a
        // repaint is forced before the clock stops.
        const double time = Milliseconds([&] {
            form->Show();
            QApplication::processEvents();
            WidgetOf(form)->repaint();
        });
        if (!i)
            std::printf("%-28s %8.1f ms\n", "the first form", time);
        shown = std::min(shown, time);
        form->Free();
        // Events left over from the freed form are handled here, so they do not fall into the next
        // round's time.
        QApplication::processEvents();
    }
    std::printf("%-28s %8.1f ms (%d controls; at most 60)\n", "shown and painted", shown, controls);

    auto* form = TForm::New<TGridForm>();
    form->Show();
    QApplication::processEvents();
    constexpr int pictures = 300;
    const double time = Milliseconds([&] {
        for (int i = 0; i < pictures; i++) {
            // The position moves on in each round, up to 89,700, so no picture repeats the one
            // before.
            form->Grid->ScrollVertically(i * 300);
            SettleDesktop();
            WidgetOf(form->Grid)->repaint();
        }
    });
    // The time is in milliseconds, so 300 pictures in 6000 ms are 50 a second.
    const double rate = pictures * 1000 / time;
    std::printf("%-28s %8.1f a second (at least 30)\n", "pictures of a large grid", rate);
    return shown > 60 || rate < 30;
}
