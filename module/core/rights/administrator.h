// Whether the session's user is an administrator now: what he was when he logged in may have ended since.
#pragma once

bool IsAdministrator();
