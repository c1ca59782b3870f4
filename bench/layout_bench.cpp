// The layout of a form of 600 controls: whole, and after a change of its size.
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"
#include <chrono>
#include <cstdio>

// Builds a form of six pages with two groups of 24 fields each, then times how long its controls
// take to be arranged. Measure repeats an action and compares its best average with a limit; main
// uses it for a plain realignment and for a change of width, and returns the number of limits
// missed.
struct TLargeForm : TForm {
    explicit TLargeForm(TComponent* owner) : TForm(owner, "Large")
    {
        for (int page = 0; page < 6; page++) {
            Ctl<TTabSheet> sheet(Pages, Name("Page", page));
            for (int group = 0; group < 2; group++) {
                Ctl<TGroupBox> box(sheet, Name("Group", page * 2 + group), {.text = "Bilgiler"});
                for (int i = 0; i < 24; i++)
                    Ctl<TEdit>(box, Name("Field", (page * 2 + group) * 24 + i), {.text = "Teslim Tarihi", .max = 15})
                        ->Member = nullptr;
                box->Member = nullptr;
            }
            sheet->Member = nullptr;
        }
    }
    static const char* Name(const char* kind, int i)
    {
        // One buffer serves all calls, so a name has to be used before the next call overwrites
        // it.
        static char name[32];
        std::snprintf(name, sizeof name, "%s%d", kind, i);
        return name;
    }
    Ctl<TPageControl> Pages{this, "Pages"};
};

static int failures = 0;
template <class F> static void Measure(const char* what, double limit, int runs, F&& work)  // milliseconds
{
    double best = 1e9;
    for (int round = 0; round < 7; round++) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < runs; i++)
            work();
        // The best of seven averages is kept, since other work on the machine can only add time.
        best = std::min(
            best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / runs);
    }
    std::printf("%-28s %8.4f ms (at most %g)\n", what, best, limit);
    failures += best > limit;
}

int main()
{
    auto* form = TForm::New<TLargeForm>(nullptr);
    form->Show();
    std::printf("%d controls\n", form->ComponentCount());
    Measure("laid out", 4, 10, [&] { form->Realign(); });
    int width = 1366;
    // The width swings between 1366 and 924, so that each run is a real change.
    Measure("resized", 4, 10, [&] { form->Event([&] { form->SetBounds(0, 0, width = 2290 - width, 680); }); });
    form->Free();
    return failures;
}
