// International code lists that export e-invoices name; each entry is "code-name".
#pragma once
#include <span>

std::span<const char* const> PackageKinds();  // UN/ECE Recommendation 21
std::span<const char* const> PaymentMeans();  // UN/EDIFACT 4461
