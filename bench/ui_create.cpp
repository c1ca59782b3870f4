// A form of 600 controls without a display: creation, memory, the way to the next field, names.
// Wanted: created in under 2 ms, at most 700 bytes a control, the next field in under 0.1 ms.
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/list.h"
#include <malloc.h>

// Builds a form of 20 groups, each with 14 fields and a check box, and prints what it costs to
// create, hold, walk through, search and free. All forms made for the timing stay alive until the
// memory is read, and the first of them serves the later measurements. The results are only
// printed: no limit is checked and the exit code does not depend on them.
struct TLargeForm : TForm {
    explicit TLargeForm(TComponent* owner) : TForm(owner, "LargeForm")
    {
        for (size_t group = 0; group < 20; group++) {
            const std::string suffix = "_" + std::to_string(group);
            Add<TGroupBox>(this, "Grup" + suffix, {.text = "Grup"});
            // Add has just raised count, so the group box made on the line above is at count - 1.
            auto* box = static_cast<TWinControl*>(members[count - 1]);
            for (int i = 0; i < 14; i++) {
                const std::string name = "Alan" + std::to_string(i) + suffix;
                const TDef field{
                    .label = 900 + i, .text = "Açıklama", .max = 30, .exit = ON(Left), .change = ON(Changed)};
                // Of the 14 fields, 0 and 7 are combo boxes, 3, 6, 9 and 12 are masked, and the
                // other eight are plain edits.
                i % 7 == 0       ? Add<TComboBox>(box, name, field)
                    : i % 3 == 0 ? Add<TMaskEdit>(box, name, field)
                                 : Add<TEdit>(box, name, field);
            }
            Add<TCheckBox>(box, "Kutu" + suffix, {.text = "Evet"});
        }
    }
    template <class T> void Add(TWinControl* parent, const std::string& name, const TDef& def)
    {
        // SetupControl gets the address of this slot, so the slot must not move; the array has a
        // fixed place within the form. The groups fill 20 * 16 = 320 of its 400 slots.
        TComponent*& member = members[count++];
        member = new T(this, name.c_str());
        SetupControl(static_cast<T*>(member), parent, def, &member);
    }
    void Left(TComponent*) {}
    void Changed(TComponent*) {}
    std::array<TComponent*, 400> members{};
    size_t count = 0;
};

static double Milliseconds(const std::function<void()>& work, int times)
{
    double best = 1e9;
    for (int i = 0; i < times; i++) {  // the best run: others work on this machine, too
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(
            best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}
static size_t Memory()
{
    const auto info = mallinfo2();
    // Large blocks that malloc maps on their own are not part of uordblks, so they are added.
    return info.uordblks + info.hblkhd;
}

int main()
{
    std::vector<TForm*> forms;
    // A first form is made and freed before the memory is read, so that what is allocated only
    // once is not charged to the controls.
    TForm::New<TLargeForm>(nullptr)->Free();
    const size_t before = Memory();
    const double create = Milliseconds([&] { forms.push_back(TForm::New<TLargeForm>(nullptr)); }, 50);
    TForm& form = *forms.front();
    const int controls = form.ComponentCount();
    std::printf("%d controls: created in %.2f ms, %.0f bytes a control\n", controls, create,
        double(Memory() - before) / 50 / controls);
    std::printf("bytes of one: label %zu, edit %zu, masked edit %zu, combo box %zu, check box %zu, panel %zu\n",
        sizeof(TLabel), sizeof(TEdit), sizeof(TMaskEdit), sizeof(TComboBox), sizeof(TCheckBox), sizeof(TPanel));
    std::printf("next field: %.4f ms\n",
        Milliseconds(
            [&] {
                for (int i = 0; i < 300; i++)
                    form.SelectNext();
            },
            10)
            / 300);
    // A thousand searches taking x milliseconds make x microseconds for each, so the figure needs
    // no conversion.
    std::printf("a control by its name: %.2f us\n",
        Milliseconds(
            [&] {
                for (int i = 0; i < 1000; i++)
                    form.FindComponent("alan13_19_l");
            },
            10));
    // Frees from the back, 49 of the 50 forms, so the first one, to which form refers, survives.
    std::printf("freed in %.2f ms\n",
        Milliseconds(
            [&] {
                forms.back()->Free();
                forms.pop_back();
            },
            49));
}
