/*
 * Keeps one function per screen in a table that other areas fill through TScreenEntry; a later
 * entry replaces the earlier one.
 */
#include "module/invoice/document/links/document_screens.h"
#include <array>

static TDocumentScreen& EnteredScreen(TDocScreen screen)
{
    // Made at first use, so static entries elsewhere may come in any order; 256 places cover every
    // uint8_t.
    static std::array<TDocumentScreen, 256> screens{};
    return screens[size_t(screen)];
}

TScreenEntry::TScreenEntry(TDocScreen screen, TDocumentScreen open) { EnteredScreen(screen) = open; }
bool HasScreen(TDocScreen screen) { return screen == TDocScreen::None || EnteredScreen(screen); }
bool OpenScreen(TDocScreen screen, const TScreenCall& call)
{
    return EnteredScreen(screen) && EnteredScreen(screen)(call);
}
