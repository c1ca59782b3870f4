// Conditions of pickers over tables that hold the codes of all branches: what those of the session's may use.
#pragma once

namespace own_codes {
// as TTevkifatManager::FindKey chooses
inline constexpr char Withholding[] =
    "SUBE_KODU IN (-1, k_sube())"
    " AND ISLETME_KODU IN (-1, (SELECT ISLETME_KODU FROM TBLSUBELER WHERE SUBE_KODU = k_sube()))";
}
