// Who of the users is meant.
#pragma once
#include "module/data/cards/users_directory.h"
#include <optional>
#include <QSet>

// Everybody comes once, with his single sign-on number; "ownBranch" leaves out those of other branches. Nothing: the
// user gave up.
std::optional<TKullanP> ShowLookupUser(bool ownBranch = false);
std::optional<std::vector<TKullanP>> ShowLookupUsers(const QSet<int>& tickedNumbers = {}, bool ownBranch = false);
