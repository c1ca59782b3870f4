#pragma once

// The authority has no tax code for the packaging contribution: it is a charge of the whole invoice, by this name.
inline constexpr const char* PackagingCharge = "GERİ KAZANIM KATILIM PAYI";
