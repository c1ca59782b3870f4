// The one-time update of the reference keys of vouchers.
#pragma once

// Nothing happens once the update is done. Raises a warning where table or procedure is missing, or the user declines.
void EnsureDekontRefKeyUpdate(bool ask);
