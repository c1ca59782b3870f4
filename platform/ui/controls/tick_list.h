// A list of ticks that opens over a form, with a search above it, and closes when the focus leaves it.
#pragma once
#include "platform/ui/controls/list.h"

class TTickList : public TPanel {
public:
    struct TLine {
        QString text;
        bool on;
    };
    using TLines = std::function<std::vector<TLine>(const QString& part)>;  // those that hold the part
    using TTick = std::function<void(int line, bool on)>;  // of the lines given last; at once, with every tick

    explicit TTickList(TComponent* owner);
    // a place inside the control; its form shows the list
    void Open(TControl& below, const TBounds& at, TLines lines, TTick tick);
    void Close();  // the focus goes back to the control
    bool OwnsParts() const override { return true; }

    Ctl<TEdit> Ara{this, "Ara", {.align = alTop}};
    Ctl<TCheckListBox> Liste{this, "Liste", {.align = alClient}};
private:
    static constexpr int Most = 1000;  // lines; the search finds the others
    void Fill(TComponent*);
    void Ticked(TComponent*);
    void Left(TComponent*) { SetVisible(false); }
    void Key(uint16_t& key, unsigned shift);
    TRef<TWinControl> asker;
    TLines lines;
    TTick tick;
    std::vector<bool> shown;  // the ticks as the caller knows them
};
