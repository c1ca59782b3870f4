// The accounts with which a user signs in to the carriers' web services.
#pragma once
#include "module/logistics/rules/cargo/cargo_data.h"

TCargoLogin LoadCargoAccount(TCargoCompany company);  // of the session's user in his branch; empty when he has none
void StoreCargoAccount(TCargoCompany company, const TCargoLogin& login);
