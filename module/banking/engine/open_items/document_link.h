// The document behind a movement of an account. Its kind and the key of its posting tell which program has it.
#pragma once
#include "module/banking/engine/open_items/open_rows.h"
#include "module/ui/links/link_actions.h"

struct TMovementSource {
    TKorLinkAction Action = ActNone;  // ActNone: no program shows it
    QStringList Values{};
    TKorFormLink Link() const;
    bool operator==(const TMovementSource&) const = default;
};
TMovementSource SourceOfMovement(const TGridKayit& row);
