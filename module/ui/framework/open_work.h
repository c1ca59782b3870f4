// Work that somebody has left half done. The host's main window shows it, so that nobody has to look for it. A folder
// that keeps such records registers how they are read:
//     static const TOpenWorkSource openSlips(ReadOpenSlips);
#pragma once
#include "module/ui/links/form_link.h"

struct TOpenWork {
    QString Number, Customer, Amount;
    TKorFormLink Link;  // its program decides who sees it
    QString Program{};  // the program's name; filled in for the host
};

struct TOpenWorkSource {
    explicit TOpenWorkSource(std::vector<TOpenWork> (*read)());
};
std::vector<TOpenWork> OpenWorkOfUser();  // what he may open; a few indexed statements
