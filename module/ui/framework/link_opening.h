// While a program opens on the record that a link names: it offers no other one first.
#pragma once

class TLinkOpening {
public:
    TLinkOpening() { open++; }
    ~TLinkOpening() { open--; }
    TLinkOpening(const TLinkOpening&) = delete;
    static bool Active() { return open > 0; }
private:
    static inline thread_local int open = 0;
};
